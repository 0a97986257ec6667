/*
 * Collects the names of the symbol libraries that were set, so that they can be unset together
 * later.
 */
#include "base/kit/symbol_libraries.h"

#include <set>

#include "base/kit/groups.h"
#include "plana/presentation_model.h"

namespace {
std::set<std::string>& usedLibraries() {
    static std::set<std::string> names;
    return names;
}
}  // namespace

bool kit_dxg_setsymbollibrary(const std::string& name) {
    // Noted before the kit is asked, so also when it fails.
    usedLibraries().insert(name);
    grprPresentationModelHelper_ci::SetSymbolLibrary(name);
    return kit_calls::dxg_setsymbollibrary(name.c_str()) == 0;
}

void kit_unset_symbol_libraries() {
    for (const std::string& name : usedLibraries())
        if (name != "bramix") kit_dxg_unsetsymbollibrary(name.c_str());
}

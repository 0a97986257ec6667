// Numbers that stay the same as long as what they were made from does, in every session.

#include "plana/digests/digest.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/phase_of.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "plana/digests/answers.h"
#include "plana/state.h"

namespace drawings {

// Turns what drawings depend on into numbers that can be compared between sessions, by feeding a
// Hash_c that the caller owns. The attribute names that attributesIn reads from the sources are
// what addAttributes and addOrder go by. In both, an empty list of names adds nothing. Outlines of
// profiles are hashed on their own and kept in a table that lives as long as the catalog's
// revision stays the same. The order in which a caller adds things is part of the result, since
// the hash chains them.
std::vector<std::string> attributesIn(const std::vector<Source_s>& sources) {
    std::vector<std::string> names;
    for (const Source_s& source : sources)
        if (source.kind == ATTRIBUTES) {
            std::istringstream in(source.filter);
            for (std::string name; in >> name;) names.push_back(name);
        }
    return names;
}

// An attribute that the object lacks adds nothing, not even its name, so it counts only from the
// moment it is set. Lengths go through AddLength, which rounds to hundredths of a millimetre.
void addAttributes(Hash_c& hash, int object, const std::vector<std::string>& names) {
    const model::store::Object_s* row = names.empty() ? nullptr : model().Find(object);
    for (const std::string& name : row ? names : std::vector<std::string>())
        if (const model::store::Value_t* value = row->Attribute(name)) {
            hash.Add(name);
            if (const auto* text = std::get_if<std::string>(value)) hash.Add(*text);
            if (const auto* number = std::get_if<int32_t>(value)) hash.Add(uint64_t(*number));
            if (const auto* length = std::get_if<double>(value)) hash.AddLength(*length);
        }
}

// Phase, lot and class change no shape: only a mark that tells them is out of date.
void addOrder(Hash_c& hash, int object, const std::vector<std::string>& names) {
    // Part of a name is enough: one that merely contains PHASE makes the phase count.
    const auto isTold = [&](std::string_view what) {
        return std::ranges::any_of(names, [what](const std::string& name) { return name.find(what) != std::string::npos; });
    };
    const model::store::Object_s* row = names.empty() ? nullptr : model().Find(object);
    const auto* common = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    if (!common) return;
    if (isTold("PHASE")) hash.Add(uint64_t(model::PhaseIn(model(), *row)));
    if (isTold("LOT")) hash.Add(uint64_t(common->lot));
    if (const auto* part = dynamic_cast<const db_part_s*>(common); part && isTold("CLASS")) hash.Add(part->group);
}

// 0 stands for no catalog or no profile manager.
uint64_t catalogRevision() {
    catalogs::ProfileManager_i* profiles = state().profiles ? state().profiles->GetProfileManager() : nullptr;
    return profiles ? profiles->Revision() : 0;
}

uint64_t outlineOf(const std::string& profile) {
    static std::map<std::string, uint64_t> known;
    static uint64_t revision = 0;
    // The table holds for one revision only. Without clearing it here, a profile that was edited
    // under the same name would keep its former hash.
    if (const uint64_t now = catalogRevision(); now != revision) {
        known.clear();
        revision = now;
    }
    // One lookup serves both cases: a new profile gets a 0 that is replaced below, a known one is
    // returned without asking the library.
    const auto [found, isNew] = known.try_emplace(profile, 0);
    if (isNew) {
        Hash_c hash;
        const model::ProfileOutline_s outline = state().modelLibrary->GetProfileOutline(profile);
        for (const Vector_c& p : outline.outer) hash.Add(p);
        for (const auto& hole : outline.holes)
            for (const Vector_c& p : hole) hash.Add(p);
        found->second = hash.value;
    }
    return found->second;
}

// An object without a number adds nothing.
void addNumber(Hash_c& hash, int object) {
    if (const db_number_s* number = numberOf(object)) {
        hash.Add(number->prefix);
        hash.Add(uint64_t(number->number));
    }
}

}  // namespace drawings

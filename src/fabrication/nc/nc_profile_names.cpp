#include "fabrication/nc/nc_profile_names.h"

#include <algorithm>

#include "base/model_library.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {
bool usesFlatDesignation = false;
}

std::function<void(bool)> ncMakeFlatDesignationListener() {
    return [](bool on) { usesFlatDesignation = on; };
}
bool NcUseFlatDesignation() { return usesFlatDesignation; }

std::string NcProfileText(int part) {
    const std::string stored = drawings::Drawings_i::Get()->GetPartInfoText(part, 1);
    std::string name = models().ProfileToCurrent(stored);
    std::erase(name, '"');
    if (stored.find('*') == stored.npos) std::ranges::replace(name, '*', 'X');
    return name;
}

std::string NcProfileSizeText(double mm, int decimals) {
    std::string text = tools::FormatText("%.*f", decimals, mm);
    if (text.find('.') != text.npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    const std::string named = models().ProfileToCurrent("PL25.4*" + text);  // as the width of any plate
    text = named.substr(named.find('*') + 1);
    std::erase(text, '"');
    return text;
}

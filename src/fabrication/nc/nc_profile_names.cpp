/*
 * Gives the names of profiles and single sizes as printed, and holds the switch for flat
 * designation.
 */
#include "fabrication/nc/nc_profile_names.h"

#include "fundora/text.h"
#include "indexa/printed_names.h"
#include "plana/drawings.h"

namespace {
bool usesFlatDesignation = false;
}

std::function<void(bool)> ncMakeFlatDesignationListener() {
    return [](bool on) { usesFlatDesignation = on; };
}
bool NcUseFlatDesignation() { return usesFlatDesignation; }

std::string NcProfileText(int part) { return catalogs::PrintedProfile(drawings::Drawings_i::Get()->GetPartInfoText(part, 1)); }

std::string NcProfileSizeText(double mm, int decimals) {
    std::string text = tools::FormatText("%.*f", decimals, mm);
    // Zeros go only behind a decimal point: 12.50 becomes 12.5 and 12.00 becomes 12, but 100
    // without decimals stays 100.
    if (text.find('.') != text.npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    const std::string named = catalogs::PrintedProfile("PL25.4*" + text, "*");  // as the width of any plate
    // Without a '*', npos + 1 is 0 and the whole text comes back.
    return named.substr(named.find('*') + 1);
}

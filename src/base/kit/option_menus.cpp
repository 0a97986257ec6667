/*
 * Passes one array of pointers as labels and values; they point into the caller's texts, nothing
 * is copied here.
 */
#include "base/kit/option_menus.h"

#include "base/kit/dialog_kit_helpers.h"

bool diaSetOptionMenuTexts(const std::string& field, const std::vector<std::string>& texts) {
    std::vector<const char*> items;
    for (const std::string& text : texts) items.push_back(text.c_str());
    return diaSetOptionMenuStrings(field.c_str(), items.data(), items.data(), static_cast<int>(items.size()));
}

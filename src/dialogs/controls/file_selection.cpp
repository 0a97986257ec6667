/*
 * Shows the kit's file box with what was set in the object before, and trims filter texts to
 * pairs.
 */
#include "dialogs/controls/file_selection.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

diaFileSelection::diaFileSelection() {
    std::error_code ignored;
    currentFolder = std::filesystem::current_path(ignored);
}

diaFileSelection::~diaFileSelection() {
    std::error_code ignored;
    std::filesystem::current_path(currentFolder, ignored);
}

bool diaFileSelection::SetTitleKey(const char* labelKey) {
    title = diaGetLabelText(labelKey);
    return true;
}

int diaFileSelection::Show(int (*selected)(const char* path)) const {
    kit_dad_setfileselectionparameters(folder, filter, extension);
    return kit_dad_displayfileselectionbox(title, selected);
}

bool NormaliseFileFilter(std::string& filter) {
    if (filter.empty()) return false;
    // An odd count means a text without its closed pattern, so the cut goes after the last bar but
    // one: "A|*.a|B|" has three and becomes "A|*.a|".
    const auto bars = std::ranges::count(filter, '|');
    if (bars < 2)
        filter.clear();
    else if (bars % 2)
        filter.resize(filter.rfind('|', filter.rfind('|') - 1) + 1);
    return true;
}

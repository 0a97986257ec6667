/*
 * Looks up buttons in a constant table of group, dialog and field, to set an attribute in open
 * dialogs or to list the groups of one dialog.
 */
#include "drawings/editor/dependent_buttons.h"

#include <string_view>

#include "base/kit/dialog_kit_helpers.h"

namespace {

struct Button_s {
    const char *group, *dialog, *field;
} constexpr buttons[] = {
#include "drawings/editor/dependent_buttons.inc"
};

}  // namespace

bool gr_w_group_set_attribute(const char* group, int attribute, int value) {
    bool isAnySet = false;
    for (const Button_s& button : buttons) {
        if (std::string_view(button.group) != group || !diaIsDialogDisplayed(button.dialog)) continue;
        const diaCurrentDialogScope_c dialog{button.dialog};
        diaSetFieldAttributeFlag(button.field, attribute, value);
        isAnySet = true;
    }
    return isAnySet;
}

// Only a repeat of the last name is dropped, so a dialog's rows of one group must follow each
// other for the name to come once.
std::vector<const char*> gr_w_group_names(const char* dialog) {
    std::vector<const char*> names;
    for (const Button_s& button : buttons)
        if (std::string_view(button.dialog) == dialog && (names.empty() || std::string_view(names.back()) != button.group))
            names.push_back(button.group);
    return names;
}

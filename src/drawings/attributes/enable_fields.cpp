/*
 * Switches the check boxes beside the fields of drawing dialogs, singly or all together. For the
 * latter it remembers by name which dialogs were last switched all on, and where the boxes differ
 * this memory helps to decide. SwitchEnableFields works in the current dialog, so its caller has
 * to set the scope first, as the callback here does.
 */
#include "drawings/attributes/enable_fields.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/touched_fields.h"
#include "fundora/log.h"

namespace {

std::set<std::string, std::less<>> switchedOn;  // dialogs whose check boxes were last switched all on

int gr_on_off_attr_cb(const char* dialog) {
    if (!qzAssert(dialog, "pDialog")) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    // The dialog is also given as the object to search in, which takes in the whole of it.
    SwitchEnableFields(dialog, CollectEnableCheckButtons(dialog, dialog));
    return 0;
}

}  // namespace

int gr_switch_on_enable_field(const char* dialog, const char* field, const char* enable) { return diaEnableOnCB(dialog, field, enable); }

void gr_switch_off_enable_field(const char* enable) {
    const int off = 0;
    if (diaIsCheckBoxOn(enable)) diaSetFieldValue(enable, &off);
}

DA_CALLBACK_AS(gr_enable_on_cb, gr_switch_on_enable_field);
DA_CALLBACK(gr_on_off_attr_cb);

bool IsAnyEnableFieldOn(const std::vector<std::string>& fields) {
    return std::ranges::any_of(fields, [](const std::string& field) { return diaIsCheckBoxOn(field.c_str()); });
}

bool SwitchEnableFields(const std::string& dialog, const std::vector<std::string>& fields) {
    int reference = fields.empty() ? 1 : 0;
    if (!fields.empty() && !diaGetFieldValue(fields.front().c_str(), &reference)) reference = 0;
    // A box that can't be read counts as being like the first.
    const bool areAlike = !fields.empty() && std::ranges::all_of(fields, [=](const std::string& field) {
        int value = reference;
        return !diaGetFieldValue(field.c_str(), &value) || value == reference;
    });
    // Boxes 1, 1 go to 0, and 0, 0 go to 1. Mixed 1, 0 go to 0 if the dialog was last switched on,
    // else to 1 like the first; mixed 0, 1 go to 0 either way. With no fields the answer
    // alternates, beginning with 1.
    const int now = areAlike ? !reference : !switchedOn.contains(dialog) && reference;
    for (const std::string& field : fields) diaSetFieldValue(field.c_str(), &now);
    if (now)
        switchedOn.insert(dialog);
    else
        switchedOn.erase(dialog);
    return now;
}

std::vector<std::string> CollectEnableCheckButtons(const char* dialog, const char* object) {
    return diaCheckBoxesBesideFields(dialog, object);
}

std::vector<std::string> CollectEnableCheckButtonsExcept(const char* dialog, const char* object, const std::set<std::string>& excluded) {
    std::vector<std::string> found = CollectEnableCheckButtons(dialog, object);
    std::erase_if(found, [&](const std::string& name) { return excluded.contains(name); });
    return found;
}

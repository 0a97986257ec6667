/*
 * Carries open dialogs over a change of units in two passes, one before and one after the options
 * are written. Both walk the kit's frames and dialogs, make each one current in turn and restore
 * the current dialog at the end. The first applies the values of object dialogs while their texts
 * still match the units. The second fills them again, stores the text fields anew and renames the
 * unit labels. The helpers go down the tree of kit objects by calling themselves.
 */
#include "dialogs/options/unit_change.h"

#include <algorithm>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "components/autoconnection/rules_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/object_dialogs.h"
#include "openapi/plugins/dialog_events.h"

namespace {

constexpr int kitRoot = 1, fromStart = 3;  // for kit_dao_findobject

template <class Function>
void forEachObject(int parent, const char* cls, Function function) {
    // Each search continues from the object just handled, so the function must not delete it.
    for (int object = kit_dao_findobject(parent, cls, nullptr, fromStart); object;
         object = kit_dao_findobject(parent, cls, nullptr, object))
        function(object);
}

int quantityOfLabel(const std::string& name) {  // 0 when it is no unit label
    // "Unitlabel_3_width" gives 3. With fewer or more than three parts, or another first one, the
    // result is 0.
    const auto parts = StdStringSplit(name, '_', true);
    return parts.size() == 3 && parts[0] == "Unitlabel" ? tool_atoi(parts[1].c_str()) : 0;
}

// Runs a function for each class of the dialog's object dialog, if it has one.
void forEachClass(const std::string& dialog, int (*function)(int, od_class_s**)) {
    // This is the address of a pointer that the whole program shares. Selecting an object dialog
    // moves it, so the former value is put back, even if there was none to select.
    od_class_s** const current = od_current_object_dialog();
    od_class_s* const before = *current;
    const bool exists = od_select_object_dialog_for_dialog(dialog.c_str());
    for (int number = 1; exists && number <= 3; ++number) function(number, current);
    *current = before;
}

// A field keeps its exact value, whatever it shows. Stored anew it shows the unit of now. The dialog's record stays as it is: that may hold
// what is applied, and nobody has pressed Apply.
void showFieldsAnew(int parent) {
    forEachObject(parent, nullptr, [](int object) {
        std::string type, name;
        dao_getobjecttype(object, &type);
        // Whatever is no text field may contain some, so the search goes on inside it.
        if (type != "text") return showFieldsAnew(object);
        if (dao_getobjectname(object, &name) != FNK_ERROR_OK) return;
        // The value is moved as raw bytes of the field's own size, without passing through text
        // that would round it. At least one byte keeps the buffer's address valid when the kit
        // reports no size.
        std::vector<char> value(std::max(dad_getfieldsize(name.c_str()), 1));
        if (diaGetFieldValue(name.c_str(), value.data())) diaSetFieldValue(name.c_str(), value.data());
    });
}

template <class Function>
void forEachOpenDialog(const char* excluded, Function function) {
    // untOpenDialogName makes every dialog it names the current one; this puts the earlier one
    // back when the loop is done.
    const diaCurrentDialogScope_c restored;
    for (const int dialog : untListDialogs())
        if (const std::string name = untOpenDialogName(dialog, excluded); !name.empty()) function(dialog, name);
}

}  // namespace

void untReadBackDialogsAfterUnitChange(const char* excluded) {
    forEachOpenDialog(excluded, [](int, const std::string& name) { forEachClass(name, od_find_class_and_apply); });
}

void untRefreshDialogsAfterUnitChange(const char* excluded) {
    forEachOpenDialog(excluded, [](int dialog, const std::string& name) {
        // Object dialogs first get their values by class; the fields stored anew after that then
        // show these.
        forEachClass(name, od_set_dialog_fieldvalues_by_class);
        showFieldsAnew(dialog);
        untRefreshUnitLabels(dialog, "textlabel");
        if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->SendCommand(name, "REFRESH_TABLE_DATA");
    });
    // These are not reached by the loop above and are told once, whichever dialog was excluded.
    dotdiaNotifySetSettings();
    diaRefreshAutoConnectionRules();
    diaRefreshAutoDefaultRules();
}

int untRefreshUnitLabels(int parent, const char* type) {
    int count = 0;
    forEachObject(parent, nullptr, [&](int object) {
        std::string objectType, name;
        dao_getobjecttype(object, &objectType);
        if (objectType != type) {
            count += untRefreshUnitLabels(object, type);
        } else if (dao_getobjectname(object, &name) == FNK_ERROR_OK) {
            // Other names give quantity 0. Without a label for the quantity the object keeps its
            // text and isn't counted, nor is one whose change the kit rejects.
            const std::string label = untGetUnitLabel(quantityOfLabel(name));
            if (!label.empty()) count += kit_dao_setattributes(object, {{"LABEL", label}}) == FNK_ERROR_OK;
        }
    });
    return count;
}

std::vector<int> untListDialogs() {
    std::vector<int> dialogs;
    // Collected before anything is done with them, so that making dialogs current doesn't disturb
    // the search.
    forEachObject(kitRoot, "frame", [&](int frame) { forEachObject(frame, "dialog", [&](int dialog) { dialogs.push_back(dialog); }); });
    return dialogs;
}

std::string untOpenDialogName(int dialog, const char* excluded) {
    std::string name;  // that of its frame; its own is that of its definition
    // Null excludes nothing: it is compared as an empty name, for which the result is empty
    // anyway.
    if (dao_getobjectname(dao_getobjectparent(dialog), &name) != FNK_ERROR_OK || name == (excluded ? excluded : "")) return {};
    diaDialogManager_c* const manager = diaGetDialogManager();
    // The kit is told directly when there is no manager or the manager doesn't display this
    // dialog.
    if (!manager || !manager->IsDialogDisplayed(name)) kit_dad_setcurrentdialog(name.c_str());
    return name;
}

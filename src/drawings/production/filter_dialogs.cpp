/*
 * Opens the filter dialogs with the texts kept for each filter type, and takes those texts back
 * when a button is pressed. show() hands a dialog the two callbacks built for its type and then
 * the kept rules. Both callbacks begin with takeDialogText(), which renews gratFilterTexts(type),
 * and act on what it stored. A dialog shown again therefore starts from the rules taken last.
 */
#include "drawings/production/filter_dialogs.h"

#include <array>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/editor/command_groups.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/properties/drawing_modification.h"
#include "drawings/properties/views/view_filters.h"
#include "groups/dialogs/object_group.h"
#include "plana/drawings.h"
#include "plana/records.h"

namespace {

diaDialogManager_c& manager() { return *diaGetDialogManager(); }

// The rules are fetched first: if the dialog does not answer, the result is false and the kept
// texts stay as they were.
bool takeDialogText(int type) {
    const char* dialog = gratFilterDialog(type).instance;
    std::string rules;
    if (!manager().SendCommandData(dialog, "GetSerializedRuleTable", &rules)) return false;
    gratFilterTexts_s& texts = gratFilterTexts(type);
    texts.dialog = rules;
    // The field calls below name no dialog, so this scope says which one they read. A field that
    // cannot be read leaves its kept name unchanged.
    const diaCurrentDialogScope_c scope{dialog};
    char name[256] = "";
    if (diaGetFieldValue("get_menu", name)) texts.loadName = name;
    if (diaGetFieldValue("saveas_file", name)) texts.saveAsName = name;
    return true;
}

// The buttons of a filter dialog call a function that knows no dialog: one for each type.
template <int type>
bool onApply(const char*) {
    if (!takeDialogText(type)) return false;
    // Other types keep their rules only as the dialog text; here the selection filter also gets
    // them as its applied text.
    if (type == GRAT_SELECTION_FILTER) gratFilterTexts(type).applied = gratFilterTexts(type).dialog;
    grTickButtonAbove(gratFilterDialog(type).properties, gratFilterDialog(type).instance);
    return true;
}

template <int type>
void onModify() {  // the drawings or views that are there
    if (!takeDialogText(type)) return;
    const gratFilterDialog_s& dialog = gratFilterDialog(type);
    const std::string& rules = gratFilterTexts(type).dialog;
    const bool ofNeighbours = dialog.partType == GRAT_NEIGHBOR_PART;
    // View properties go through their own function and leave here; what follows changes drawings.
    if (dialog.properties == std::string_view("view_dial")) return void(gr_view_filter_to_selected(rules, ofNeighbours));
    gr_change_drawings(dialog.properties, [&](drDrawing_s& drawing) -> unsigned {
        // A drawing whose filter setter returns false yields 0, so no modification is asked for
        // it.
        return gr_drawing_set_filter(rules, ofNeighbours, drawing) ? drawings::DrawingCreation_i::MODIFY_LOOK : 0;
    });
}

struct Buttons_s {
    diaObjectGroupApplyCB_t apply;
    diaObjectGroupModifyCB_t modify;
};
// The position in the array is the filter type: onApply<0> and onModify<0> come first, up to
// GRAT_LAST_FILTER - 1. show() relies on this when it indexes by type.
constexpr auto buttons = []<size_t... type>(std::index_sequence<type...>) {
    return std::array{Buttons_s{onApply<int(type)>, onModify<int(type)>}...};
}
(std::make_index_sequence<GRAT_LAST_FILTER>());

void show(int type) {
    if (!diaGetDialogManager()) return;
    const char* dialog = gratFilterDialog(type).instance;
    if (!manager().ShowDialogByName(dialog)) return;
    gratFilterTexts_s& texts = gratFilterTexts(type);
    // A copy, because the commands below are given the addresses of its members.
    Buttons_s called = buttons[size_t(type)];
    bool isModelEdited = drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_MODEL;
    manager().SendCommandData(dialog, "SetApplyCB", &called.apply);
    if (type != GRAT_SELECTION_FILTER) manager().SendCommandData(dialog, "SetModifyCB", &called.modify);
    manager().SendCommandValue(dialog, "SetRuleTable", texts.dialog);
    manager().SendCommandValue(dialog, "RuleTableChanged", dialog);
    manager().SendCommandData(dialog, "SetModelEditMode", &isModelEdited);
    // An empty name is not sent, so the field then keeps what the dialog put there.
    if (!texts.loadName.empty()) manager().SendCommandValue(dialog, "SetSaveLoadField", texts.loadName);
    if (!texts.saveAsName.empty()) manager().SendCommandValue(dialog, "SetSaveAsField", texts.saveAsName);
    gr_init_command_groups();
}

// A null instance counts as an empty name. A name that belongs to no filter opens nothing, and the
// answer is 0 all the same.
int gratDisplayFilterAttribCB(const char*, const char*, const char* instance) {
    if (const int type = gratFilterTypeFromDialogName(instance ? instance : ""); type != GRAT_UNKNOWN_FILTER) show(type);
    return 0;
}

}  // namespace

DA_CALLBACK(gratDisplayFilterAttribCB);
DA_CALLBACK_AS(gratDisplayViewFilterAttribCB, gratDisplayFilterAttribCB);

int gratShowSelectionFilterDialog() {
    show(GRAT_SELECTION_FILTER);
    return 0;
}

void CloseDrawingObjectGroupDialogs() {
    // The manager is asked for in every round, so the loop ends as soon as there is none.
    for (int type = 0; type < GRAT_LAST_FILTER && diaGetDialogManager(); ++type) diaCloseDialogByName(gratFilterDialog(type).instance);
}

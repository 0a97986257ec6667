/*
 * Holds the table of what to do with each kind of difference between a plan and the model, and
 * runs the dialog that edits it. The dialog works on one copy of the settings while the rest of
 * the program asks the other, and Apply copies the first over the second. Reading a plan's
 * attributes sets both. Whether the model is displayed is kept apart from the two, since a menu
 * switch shares it.
 */
#include "dialogs/model/plan_setup.h"

#include <algorithm>
#include <bit>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "view/libio/draw_views.h"

struct dia_plan_setup_t {
    int32_t display[3] = {0, 1, 0};                                          // the first has no effect, and so no field
    int32_t actions[16] = {1, 2, 0, 0, 1, 2, 0, 0, 0, 0, 3, 3, 1, 2, 0, 0};  // rows and columns: new, changed, deleted, unchanged
};

namespace {

constexpr char dialog[] = "plan_setup_dialog";
constexpr int deleted = 2;
dia_plan_setup_t current, shown;
bool isModelDisplayed = true;

#define FIELD(name, member) DA_FIELD(dia_plan_setup_t, "Optionmenu" name, member)
// The names follow no order, so each pair counts. Indexes 2, 6, 10 and 14, the column for deleted,
// have no field.
constexpr da_field_t fields[] = {
    FIELD("", display[1]),    FIELD("_1", display[2]),   FIELD("_273", actions[0]), FIELD("_14", actions[1]), FIELD("_12", actions[3]),
    FIELD("_17", actions[4]), FIELD("_11", actions[5]),  FIELD("_9", actions[7]),   FIELD("_16", actions[8]), FIELD("_8", actions[9]),
    FIELD("_6", actions[11]), FIELD("_15", actions[12]), FIELD("_5", actions[13]),  FIELD("_2", actions[15]), {}};

int dia_plan_set_action_default_cb() {
    // Takes in what is on the screen first; otherwise writing the fields back would undo display
    // choices not yet applied.
    diaGetFieldValues();
    const dia_plan_setup_t defaults;
    std::ranges::copy(defaults.actions, shown.actions);
    diaSetFieldValues();
    return 0;
}

int dia_plan_setup_apply_cb() {
    const bool displaysModel = diaIsCheckBoxOn("display_model");
    // Compared before the copy below makes both records equal, so that views are redrawn only for
    // a real change.
    const bool looksDifferent = displaysModel != isModelDisplayed || shown.display[1] != current.display[1] ||
                                shown.display[2] != current.display[2] || !std::ranges::equal(shown.actions, current.actions);
    current = shown;
    diaPlanApplyDisplayModel(displaysModel);
    if (looksDifferent) io_redraw_model();
    return 0;
}

}  // namespace

// The low four bits give the row and the next four the column, with the lowest set bit winning.
// Flags 0x22 give row 1 and column 1, so actions[5], by default 2. 0x40 is masked out, and a
// missing row or column means 0.
int diaPlanGetAction(unsigned flags) {
    const unsigned rows = flags & 0xf, columns = flags >> 4 & 0xf & ~(1u << deleted);
    return rows && columns ? current.actions[4 * std::countr_zero(rows) + std::countr_zero(columns)] : 0;
}

// Leaves out the column for deleted, so 16 entries become 12. The defaults give 1 2 0, 1 2 0, 0 0
// 3, 1 2 0.
std::array<int, 12> diaPlanGetActionList() {
    std::array<int, 12> list;
    for (int from = 0, to = 0; from < 16; ++from)
        if (from % 4 != deleted) list[to++] = current.actions[from];
    return list;
}

bool diaPlanReadActions(int plan) {
    constexpr int modelDatabase = 1;
    const std::string states[] = {"new", "mod", "del", "old"};
    const int before = models().SetCurrentDatabase(modelDatabase);
    bool areAllRead = true;
    // Index 7 is row 1, column 3, and so reads "rc_mod_old".
    for (int i = 0; i < 16; ++i)
        if (int action = 0; models().GetAttribute(plan, "rc_" + states[i / 4] + '_' + states[i % 4], action))
            current.actions[i] = action;
        else
            areAllRead = false;
    if (before) models().SetCurrentDatabase(before);
    // With the dialog already open, its record would otherwise still hold the former actions and
    // Apply would bring them back.
    shown = current;
    return areAllRead;
}

int diaPlanGetSetting1() { return current.display[1]; }
int diaPlanGetSetting2() { return current.display[2]; }
void diaPlanApplyDisplayModel(bool isDisplayed) {
    diaSetCheckValue("display_model", isModelDisplayed = isDisplayed);
    io_set_draw_model_too(isDisplayed);
}

int diaPlanShowSetupDialog() {
    if (!diaIsDialogDisplayed(dialog)) shown = current;  // "Default actions" that were then cancelled are not in force
    diaDisplayKitDialog(dialog, dialog, &shown);
    // The menu switch has the last word; the applied value is the starting point.
    int isOn = isModelDisplayed;
    diaGetCheckValue("display_model", &isOn);
    // The check box is not part of the record, so it is set once the dialog is there.
    diaPlanSetDisplayModelField(isOn);
    return 1;
}

bool diaPlanSetDisplayModelField(int value) {
    const diaCurrentDialogScope_c scope(dialog);
    return scope && diaFieldSetInt("display_model", value);
}

DA_RECORD(dia_plan_setup_t);
DA_DIALOG(plan_setup_dialog, fields);
DA_CALLBACK_AS(dia_display_plan_setup_cb, diaPlanShowSetupDialog);
DA_CALLBACK(dia_plan_set_action_default_cb);
DA_CALLBACK(dia_plan_setup_apply_cb);

/*
 * Settings that belong to a dialog but lie outside its own attributes are shown, applied, moved,
 * saved and loaded here. The name of the dialog decides what is done: classifier dialogs have a
 * table of their kind, while those of drawings and views have classifier rows and filters. A
 * dialog that is neither passes through without effect.
 */
#include "drawings/production/standard_settings.h"

#include <algorithm>
#include <string_view>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_filters.h"

namespace {

bool isOfDrawings(const gr_attr_dialog_t& row) {
    constexpr std::string_view dialogs[] = {"wdraw_dial", "adraw_dial", "gdraw_dial", "cudraw_dial", "view_dial"};
    // As string views the names are compared by their text, not by address. mdraw_dial is not
    // among them, so its filters and rows are left alone.
    return std::ranges::find(dialogs, row.pDialogName) != std::end(dialogs);
}
bool isClassifier(const gr_attr_dialog_t& row) { return IsClassifierDialogName(row.pDialogName); }
int kindOf(const gr_attr_dialog_t& row) { return gratClassifierKindFromDialogName(row.pDialogName); }

}  // namespace

void grShowSettingsBeside(const gr_attr_dialog_t& row) {
    if (isClassifier(row)) gratShowClassifierTable(kindOf(row));
    if (!isOfDrawings(row)) return;
    gratFillClassifierDialogRows(row.pDialogName);
    gratFillFilterDialogTexts(row.pDialogName);
    gratUpdateObjectLevelSettingsSwitch(row.pDialogName);
}

void grApplySettingsBeside(const gr_attr_dialog_t& row) {
    if (isClassifier(row)) gratTakeClassifierTable(kindOf(row));
    if (!isOfDrawings(row)) return;
    gratTakeClassifierDialogRows(row.pDialogName);
    gratTakeFilterDialogTexts(row.pDialogName);
}

void grMoveSettingsBeside(const gr_attr_dialog_t& row) {
    if (isOfDrawings(row)) gratForgetOldFilters(row);
}

void grSaveSettingsBeside(const gr_attr_dialog_t& row, const std::string& file) {
    // Either kind of dialog writes a classifier file; filters follow only for drawings and views.
    if (isClassifier(row) || isOfDrawings(row)) gratSaveClassifierFile(row, file);
    if (isOfDrawings(row)) gratSaveDrawingFilters(row, file);
}

void grLoadSettingsBeside(const gr_attr_dialog_t& row, const std::string& file) {
    if (isClassifier(row)) gratLoadClassifierTable(kindOf(row), file);
    if (!isOfDrawings(row)) return;
    bool hasOwnRows = false;
    // The call can set hasOwnRows, so the switch below has to wait for it. If it stays false,
    // GRAT_ROWS_TURN_IT_ON is passed.
    if (gratLoadDialogClassifierFile(row.pDialogName, file, hasOwnRows)) gratShowClassifierTable(kindOf(row));
    gratLoadDrawingFilters(row, file);
    // Whether they count is in the setting, too, but for those that follow from the names of files.
    gratUpdateObjectLevelSettingsSwitch(row.pDialogName, hasOwnRows ? GRAT_SWITCH_TELLS_WHAT_IS : GRAT_ROWS_TURN_IT_ON);
}

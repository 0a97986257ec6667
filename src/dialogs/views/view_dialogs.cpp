/*
 * Runs the dialog of view properties and opens the other view dialogs by name. Showing fills a
 * shared record from the settings for the next view or from the first selected view; Modify reads
 * the fields back and applies the ticked ones to each selected view, then commits once. Apply
 * instead keeps the values as settings and touches no view. The rules of the view filter live
 * outside the record as text, which the filter dialog also reads and replaces, so they have to be
 * kept in step with the record.
 */
#include "dialogs/views/view_dialogs.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "catalogs/sketch/editor_view.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/views/display_settings.h"
#include "dialogs/views/grid_views_dialog.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_openers.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "groups/applied_representation.h"
#include "groups/object_group_files.h"
#include "plana/drawings.h"
#include "view/drawers/representation_cache.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/table/label_content.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"
#include "view/world/world_views.h"

namespace {

using Record = dia_view1_dialog_t;

constexpr const char* filterDialog = "diaViewObjectGroup";
std::string currentRules;  // of the view filter that is edited, or was applied last
std::string shownRules;    // of the view that the dialog shows

// The record belongs to the view settings and is shared, so a change through this reference is
// seen by the other users of it.
Record& values() { return *diaGetViewDialogRecord(); }

// --- Showing

// What is chosen is in the menu even without a file: Modify must not change it unasked.
void fillFileMenu(const char* field, std::initializer_list<const char*> extensions, const std::string& chosen) {
    grNames_t names;
    // A name found under several extensions is listed once, and a single blank is left out. An
    // empty choice does become an entry, which for filters means the rules without a file.
    const auto add = [&](const std::string& name) {
        if (name != " " && !std::ranges::count(names, name)) names.push_back(name);
    };
    for (const char* extension : extensions) std::ranges::for_each(ListAttributeFilesToVector(extension), add);
    add(chosen);
    diaSetOptionMenuTexts(field, names);
    diaSetFieldValue(field, chosen.c_str());
}

// Making both texts equal marks the rules as unedited. A view without a filter leaves both as they
// were.
void takeRulesOf(const applView_t& view) {
    if (const auto filter = sel_get_view_filter(view)) currentRules = shownRules = filter->GetRowsAsText();
}

// Refreshes the dialog from a view that it already shows; diaGetViewFromSelection hands this over
// together with the view's number. A view that no longer exists leaves the fields alone.
void showViewAgain(int number) {
    applView_t view;
    wrld_invalidate_view_record_cache();
    if (!wrld_get_view_record(number, view)) return;
    // The settings for the next view are put back after the conversion, so showing an existing
    // view can't alter them.
    const Record before = values(), ofNextView = diaSharedViewSettings();
    diaViewRecordToSettings(&view, &values());
    diaSharedViewSettings() = ofNextView;
    // Display settings the user still has pending are copied back over those of the view.
    // Otherwise the view's own are taken and noted as shown, for later comparison.
    if (diaHasUngivenDisplaySettings(before)) {
        diaCopyDisplaySettings(before, values());
    } else {
        diaDisplaySettingsRecord() = values();
        diaNoteShownDisplaySettings(&values());
    }
    // The texts differ once the user has edited or loaded other rules, and those must survive the
    // refresh.
    if (currentRules == shownRules) takeRulesOf(view);
    diaSetFieldValues();
}

void showProperties() {
    // Asked before the dialog is shown, as afterwards the answer would be yes every time; the menu
    // of files below is filled only on a first showing.
    const bool wasDisplayed = diaIsDialogDisplayed(diaViewPropertiesDialog);
    diaSetViewEnables(&diaSharedViewSettings(), diaGetDialogEnableState());
    // The three records start out equal, so that the properties and the display settings show the
    // same values.
    values() = diaDisplaySettingsRecord() = diaSharedViewSettings();
    diaNoteShownDisplaySettings(&values());
    if (!diaShowKitDialog(diaViewPropertiesDialog, diaViewPropertiesDialog, &values()) || !diaSetCurrentDialog(diaViewPropertiesDialog))
        return;
    const bool hasWireFrames = optOptions_c::Get().GetBool("QZ_ENABLE_WIRE_FRAME");
    for (const char* field : {"v1_view_type", "v1_view_type_enable"}) diaSetFieldAttributeFlag(field, diaFieldVisible, hasWireFrames);
    for (const char* field : {"v1_share", "v1_share_enable"}) diaSetFieldAttributeFlag(field, diaFieldVisible, models().IsShared());
    diaWriteViewEnableFields(diaGetDialogEnableState());
    if (!wasDisplayed) FillAttributeFileOptionMenu("get_menu", ".mvi");
    diaFillViewFilterMenu();
    diaFillRepresentationMenu(nullptr);
    diaShowViewTypeFields();
    // The fields now describe the next view and not an existing one; diaGetViewFromSelection
    // replaces this note when a view is selected.
    diaNoteShownObject(diaNextObject);
    if (applView_t view; wrld_get_view_record(wrld_get_current_world(), view)) takeRulesOf(view);
}

void showPropertiesOfSelected() {  // without a selected view those of the next one
    showProperties();
    diaGetViewFromSelection();
}

// --- Modify

constexpr const char* usualRepresentation = "standard";  // that of a view without one

void applyRepresentation(const Record& record, applView_t& view) {
    // The menu shows "standard" for a view that has no representation. Taking that over would
    // change such a view although the user chose nothing, so it stays empty.
    if (record.ViewUpdateRepresentationEnable &&
        !(view.representation.empty() && record.Representation == std::string_view(usualRepresentation)))
        view.representation = record.Representation;
}

void applyPlacing(const Record& record, applView_t& view) {
    if (record.v1_depth_up_enable) view.depth_up = record.v1_depth_up;
    if (record.v1_depth_down_enable) view.depth_down = record.v1_depth_down;
    if (record.v1_rotate_z_enable) view.rotate_z = record.v1_rotate_z;
    if (record.v1_rotate_x_enable) view.rotate_x = record.v1_rotate_x;
    // Perspective gives 1. Without it the result depends on the snap plane: 0 if picks lie in the
    // view's plane, 2 for the others.
    if (record.v1_perspective_enable) view.projection = record.v1_perspective ? 1 : diaGetSnapPlane() == 1 ? 0 : 2;
    if (record.v1_projection_enable) {
        // All three bits are cleared first, so the old projection can't remain beside the new one.
        // A value other than 0 or 1 leaves them cleared.
        view.flags_e &= ~(diaViewOrthogonal | diaViewPerspective | diaViewDisplayFlag);
        if (record.v1_projection == 0) view.flags_e |= diaViewOrthogonal | diaViewDisplayFlag;
        if (record.v1_projection == 1) view.flags_e |= diaViewPerspective;
    }
    // Has to follow the assignments above, since the corners are worked out from the new depths.
    if ((record.v1_depth_up_enable || record.v1_depth_down_enable) &&
        optOptions_c::Get().GetBool("QZ_CHANGE_WORKAREA_WHEN_MODIFYING_VIEW_DEPTH"))
        applUpdateViewCornersFromDepth(view);
}

// Refuses with a message if the model doesn't allow the change; a view of the editor keeps its
// type without one.
void applyType(const Record& record, applView_t& view) {
    if (!record.v1_view_type_enable || record.v1_view_type == view.view_type) return;
    if (!models().IsViewTypeChangeAllowed())
        msgShowInfo("dialog_err", "view_type_modify_not_allowed");
    else if (!edobIsEditorViewName(view.name.c_str()))
        view.view_type = record.v1_view_type;
}

void applyFilter(const Record& record, applView_t& view) {
    // Whether the filter is active is independent of its rules, so this is stored even when the
    // rest returns early or the file isn't found.
    view.flags_e &= ~diaViewFilterActive;
    if (record.filter_active) view.flags_e |= diaViewFilterActive;
    const std::string name = record.view_filter;
    selViewFilter_c filter;
    // Without a name the rules come from the edited text, with one from the file, so edits that
    // weren't saved under that name don't count.
    if (name.empty()) filter.SetRowsFromText(currentRules);
    if (name.empty() || filter.LoadFromFile(name, ".VObjGrp")) {
        const auto present = sel_get_view_filter(view);
        // An equal filter isn't set again. Both name and rules must match, because the file may
        // have changed under the same name.
        if (present && name == view.view_filter && filter.GetRowsAsText() == present->GetRowsAsText()) return;
        view.view_filter = name;
        sel_set_view_filter(view, filter);
    } else if (FindObjectGroupFile(name, ".VObjGrp").empty())
        ReportMissingObjectGroup(name);
}

// The other type of view needs another kind of window. Storing the row opens that where the old one was.
void closeForReopening(applView_t& view) {
    // The geometry must be saved while the window still exists; it goes into the row that reopens
    // it.
    applSaveViewWindowGeometry(view.view_number, view.geometry);
    // Closing must not delete a temporary view here, as its row is about to be stored again. The
    // former setting is put back afterwards.
    const int before = applSetDeleteTemporaryViewsOnClose(0);
    wrld_close_modelling_world(view.view_number);  // what follows belongs to the same step of undo
    applSetDeleteTemporaryViewsOnClose(before);
}

// Applies the ticked values to one view and answers whether its row was stored. The record is a
// copy, since the display settings are adjusted to this view and must not carry over to the next
// one.
bool modifyView(Record record, int number) {
    applView_t old;
    wrld_invalidate_view_record_cache();
    if (!wrld_get_view_record(number, old)) return false;
    if (record.v1_show_enable) diaKeepUnchangedDisplaySettings(old, record);

    // Changes go into a copy, so that the old row remains for comparing type, depth and
    // representation below.
    applView_t view = old;
    applyPlacing(record, view);
    applyType(record, view);
    if (record.v1_name_enable) {
        view.name = record.v1_name;
        // The name may be altered to keep it unique, and the user is told when it differs from
        // what was typed.
        applMakeViewNameUnique(view, number);
        if (view.name != record.v1_name) msgShowInfo("info", "view_name_is_taken");
    }
    if (record.v1_show_enable) diaWriteDisplaySettings(record, view);
    applyRepresentation(record, view);
    if (record.v1_share_enable) view.share = record.v1_share;
    if (record.v1_filter_enable) applyFilter(record, view);

    const bool isOtherType = view.view_type != old.view_type;
    // The tolerance keeps rounding in the dialog's fields from counting as a new depth.
    const bool isOtherDepth = std::abs(view.depth_up - old.depth_up) > 0.0001 || std::abs(view.depth_down - old.depth_down) > 0.0001;
    if (isOtherType) closeForReopening(view);
    const bool hasNewLabel = record.v1_show_enable && applSetLabelContent(view.id, record.label_content);
    // Reset before the redraw below, which would otherwise meet entries made for the old
    // representation.
    if (view.representation != old.representation) drResetRepresentationCache();
    // The depths are added, so 100 up and -100 down leave nothing between them. The user is only
    // told; the view is stored all the same.
    if (isOtherDepth && view.depth_up + view.depth_down <= 0) msgShowInfo("info", "view_without_depth");
    if (!applUpdateViewRowAndRedraw(view)) return false;

    if (hasNewLabel) applPostOpenView(number);
    if (record.ViewUpdateRepresentationEnable) diaApplySavedRepresentation(diaFindAttributeFile(".rep", record.Representation).c_str());
    // The flag tells the following call whether type or depth changed, and goes back to 1
    // afterwards.
    wrld_set_view_modify_flag(isOtherType || isOtherDepth);
    wrld_modify_view(view);
    wrld_set_view_modify_flag(1);
    // The view was closed and opened again, so it is selected anew and a further Modify still
    // finds it.
    if (isOtherType) selt_select_object(SELT_ADD, number, 0, DB_VIEW);
    return true;
}

// --- Buttons and fields

std::pair<Record, bool> valuesFor(const std::vector<int>& views) {  // true: others than the shown one keep what the user hasn't changed
    // Reads the fields once for Modify. If the dialog isn't shown, the record is used as it
    // stands.
    const diaCurrentDialogScope_c scope{diaViewPropertiesDialog};
    if (!scope) return {values(), false};
    std::pair<Record, bool> given;
    // The guard lives only as long as this statement: the first reading and the copy happen under
    // it, and the second reading comes after it has ended. Moving the copy out would lose the
    // effect of the guard.
    if (const diaWithoutUntouched_c othersKeepTheirs(views); diaGetFieldValues()) given = {values(), bool(othersKeepTheirs)};
    diaGetFieldValues();  // the record, too, has its ticks again
    return given;
}

void dia_view_modify_cb() {
    const drawings::DatabaseScope database("Model");
    const std::vector<int> selected = diaGetSelectedViews();
    const auto [given, areOthersKept] = valuesFor(selected);
    if (selected.empty()) return msgShowInfo("info", "no_view_is_selected");
    bool isChanged = false;
    // The |= calls modifyView for every selected view, even after one has succeeded; a
    // short-circuiting || would stop at the first.
    for (const int view : selected) isChanged |= modifyView(given, view);
    if (isChanged) diaNoteTakenFields(diaViewPropertiesDialog);
    if (isChanged && areOthersKept) diaTellOfUntouched();
    diaRefreshViewLists();
    // One commit after the loop covers all the views.
    if (isChanged) models().CommitChanges();
}

int dia_view_cancel_cb() {
    if (diaIsDialogDisplayed(diaDisplaySettingsDialog)) diaDeleteKitDialog(diaDisplaySettingsDialog);
    return 0;
}

// Keeps the fields and the edited rules as settings without changing a view. The button "v1_ok"
// goes on to close the display settings.
int dia_view_apply_cb(const char*, const char* button) {
    if (const diaCurrentDialogScope_c scope{diaViewPropertiesDialog}) diaGetFieldValues();
    diaRestoreViewSettings(values());
    sel_set_default_view_filter_text(currentRules);
    return button && std::string_view(button) == "v1_ok" ? dia_view_cancel_cb() : 0;
}

int dia_view_all_values_cb() {
    // Alternates the ticks: the first press passes 0, the second 1, and so on. It isn't turned
    // over while the dialog isn't shown.
    static int next = 0;
    const diaCurrentDialogScope_c scope{diaViewPropertiesDialog};
    if (!scope) return 0;
    // Values typed so far are read first, or writing the fields back would undo them.
    diaGetFieldValues();
    diaSetViewEnables(&values(), next);
    diaSetFieldValues();
    next = !next;
    return 0;
}

int diaViewTypeChangedCB(const char* dialog, const char* field) {
    diaShowViewTypeFields();
    return diaEnableOnCB(dialog, field, "v1_view_type_enable");
}

std::string chooseIn(const char* menu, const char* checkBox) {  // what it shows; Modify will apply that
    std::string name;
    diaEnableOnCB(diaViewPropertiesDialog, menu, checkBox);
    if (const diaCurrentDialogScope_c scope{diaViewPropertiesDialog}) diaFieldGetString(menu, name);
    return name;
}

void diaLoadViewObjectGroupCB() {
    const std::string name = chooseIn("view_filter", "v1_filter_enable");
    // If loading fails, for an empty name say, the rules edited so far stay.
    if (selViewFilter_c filter; filter.LoadFromFile(name, ".VObjGrp")) currentRules = filter.GetRowsAsText();
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->IsDialogOpen(filterDialog)) return;
    // The filter dialog gets the table first and then the notice of it, so that it doesn't refresh
    // from the old rules.
    manager->SendCommandValue(filterDialog, "SetRuleTable", currentRules.c_str());
    manager->SendCommand(filterDialog, "RuleTableChanged");
    manager->SendCommandValue(filterDialog, "SetSaveLoadField", name.c_str());
    if (name.empty()) manager->SendCommand(filterDialog, "TableChanged");
}

// Called by the filter dialog on Apply. It fetches the rules as text and reports false if it
// can't; the view itself changes only with Modify.
bool takeAppliedFilter(const char* name) {
    if (!diaGetDialogManager()->SendCommandData(filterDialog, "GetSerializedRuleTable", &currentRules)) return false;
    // The name goes into the record before the menu is filled, because the menu takes its choice
    // from there.
    if (diaIsDialogDisplayed(diaViewPropertiesDialog))
        tool_strncpy_safe(values().view_filter, name ? name : "", sizeof Record::view_filter);
    diaFillViewFilterMenu();
    return true;
}

int diaDisplayViewObjectGroupDialogCB() {
    // Static because its address, not its value, is passed to the filter dialog and must stay
    // valid after this function has returned.
    static bool (*onApply)(const char* name) = takeAppliedFilter;
    if (!diaShowDialogByName(filterDialog)) return 0;
    // Needs the dialog to be open already, since it sends nothing to a closed one.
    diaLoadViewObjectGroupCB();
    diaGetDialogManager()->SendCommandData(filterDialog, "SetApplyCB", &onApply);
    return 0;
}

void diaDisplayObjectRepresentationDialogCB() {
    diaLoadAllAttributes("diaObjectRepresentation", chooseIn("Representation", "ViewUpdateRepresentationEnable").c_str());
    diaShowObjectRepresentationDialog();
    diaInitializeObjectRepresentationDialog();
    diaSetObjectRepresentationParent("dia_view_dialog");
}

}  // namespace

DA_CALLBACK(dia_view_modify_cb);
DA_CALLBACK(dia_view_apply_cb);
DA_CALLBACK(dia_view_cancel_cb);
DA_CALLBACK(dia_view_all_values_cb);
DA_CALLBACK_AS(dia_view_get_cb, diaGetViewFromSelection);
DA_CALLBACK(diaViewTypeChangedCB);
DA_CALLBACK(diaLoadViewObjectGroupCB);
DA_CALLBACK(diaDisplayViewObjectGroupDialogCB);
DA_CALLBACK(diaDisplayObjectRepresentationDialogCB);
DA_CALLBACK(dia_display_view_show_dialog);

// Looks the name up in a table and calls the function beside it. A null or unknown name is only
// logged; the result is 0 in each case.
int diaDisplayViewDialog(const char* dialog) {
    constexpr std::pair<std::string_view, void (*)()> dialogs[] = {
        {diaViewPropertiesDialog, showPropertiesOfSelected}, {diaDisplaySettingsDialog, diaDisplayDisplaySettings},
        {diaCreateViewDialog, diaDisplayCreateView},         {diaNamedViewsDialog, diaDisplayNamedViews},
        {diaWorkFloorDialog, diaDisplayWorkFloor},           {diaGridViewsDialog, diaDisplayGridViews}};
    for (const auto& [name, display] : dialogs)
        if (dialog && name == dialog) {
            display();
            return 0;
        }
    logPrintf(1, "Warning: FILE '%s' LINE %d: %s\n", "dia_e3view", __LINE__, "Unknown dialog");
    return 0;
}

// Unlike diaDisplayViewDialog with the same dialog, this shows the settings for the next view and
// ignores the selection.
int diaShowViewPropertiesDialog() {
    showProperties();
    return 1;
}

int dia_display_view_show_dialog() {
    diaDisplayViewDialog(diaDisplaySettingsDialog);
    return 1;
}

int diaShowCreateViewDialog() {
    diaDisplayViewDialog(diaCreateViewDialog);
    return 1;
}

int diaShowNamedViewsDialog() {
    diaDisplayViewDialog(diaNamedViewsDialog);
    return 1;
}

int diaShowWorkFloorDialog() {
    diaDisplayViewDialog(diaWorkFloorDialog);
    return 0;
}

int diaShowGridViewsDialog() {
    diaDisplayViewDialog(diaGridViewsDialog);
    return 1;
}

std::vector<int> diaGetSelectedViews() {
    std::vector<int> views;
    const int cursor = selt_open_select_cursor();
    // Other kinds of objects in the selection are passed over, so the result may be empty though
    // something is selected.
    for (int id, type; selt_fetch_row(cursor, &id, nullptr, &type);)
        if (type == DB_VIEW && id > 0) views.push_back(id);
    sel_close_cursor(cursor);
    return views;
}

// Shows the first of the selected views; without one, or if its record can't be read, everything
// stays as it was. Modify still applies to all of them.
void diaGetViewFromSelection() {
    const std::vector<int> selected = diaGetSelectedViews();
    applView_t view;
    wrld_invalidate_view_record_cache();
    if (selected.empty() || !wrld_get_view_record(selected.front(), view)) return;
    diaViewRecordToSettings(&view, &values());
    takeRulesOf(view);
    diaSetViewEnables(&values(), diaGetDialogEnableState());
    // The display settings dialog has its own record and must follow, or it would go on showing
    // the former view.
    diaDisplaySettingsRecord() = values();
    diaNoteShownDisplaySettings(&values());
    diaRefreshDisplaySettings();
    if (const diaCurrentDialogScope_c scope{diaViewPropertiesDialog}) diaSetFieldValues();
    diaFillViewFilterMenu();
    diaFillRepresentationMenu(nullptr);
    diaShowViewTypeFields();
    if (const diaCurrentDialogScope_c scope{diaViewPropertiesDialog})
        diaNoteShownObject(selected.front(), [view = selected.front()] { showViewAgain(view); });
}

// Enables what suits the type of view: projection and object display for type 1, the limits and
// size ranges for type 0. The type comes from the field if the properties are shown, so a choice
// not yet applied counts, and otherwise from the record.
void diaShowViewTypeFields() {
    int type = values().v1_view_type;
    if (const diaCurrentDialogScope_c scope{diaViewPropertiesDialog}) {
        diaGetFieldValue("v1_view_type", &type);
        for (const char* field : {"v1_projection_enable", "v1_projection"}) diaSetFieldAttributeFlag(field, diaFieldSensitive, type == 1);
    }
    if (const diaCurrentDialogScope_c scope{diaDisplaySettingsDialog}) {
        for (const char* field : {"sd_autostick", "AutoStick_near", "AutoStick_far", "point_limit_range", "part_limit_range",
                                  "short_part_limit_range", "screw_limit_range", "Points", "Parts", "Short_parts", "Bolts"})
            diaSetFieldAttributeFlag(field, diaFieldSensitive, type == 0);
        for (const char* field : {"sd_object_display_type", "sd_joint_object_display_type", "In_joints"})
            diaSetFieldAttributeFlag(field, diaFieldSensitive, type == 1);
    }
}

int diaFillViewFilterMenu() {
    const diaCurrentDialogScope_c scope{diaViewPropertiesDialog};
    if (scope) fillFileMenu("view_filter", {".VObjGrp", ".ObjGroup"}, values().view_filter);
    return bool(scope);
}

// A null argument keeps the representation in the record. An empty one is shown as "standard"
// while the record itself stays empty. Returns 0 if the dialog isn't shown.
int diaFillRepresentationMenu(const char* chosen) {
    const diaCurrentDialogScope_c scope{diaViewPropertiesDialog};
    if (!scope) return 0;
    if (chosen) tool_strncpy_safe(values().Representation, chosen, sizeof Record::Representation);
    fillFileMenu("Representation", {".rep"}, *values().Representation ? values().Representation : usualRepresentation);
    return 1;
}

// Answers -1 if the current world has no view record, which callers must tell apart from a set of
// bits.
int diaGetCurrentViewDisplayTypes() {
    applView_t view;
    return wrld_get_view_record(wrld_get_current_world(), view) ? int(view.flags_c) : -1;
}

int diaApplyRepresentationToView(const char* representation, int number) {
    applView_t view;
    if (!wrld_get_view_record(number, view)) return 0;
    // Null becomes an empty name, and a longer one is cut after 256 characters.
    view.representation = std::string(representation ? representation : "").substr(0, 256);
    // Puts the changed record into the cache only; unlike modifyView, this doesn't store the row
    // or commit.
    wrld_put_view_record_cache(view);
    diaApplySavedRepresentation(diaFindAttributeFile(".rep", view.representation.c_str()).c_str());
    return 1;
}

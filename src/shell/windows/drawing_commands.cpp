#include "shell/windows/drawing_commands.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/menu_commands.h"
#include "drawings/editor/test_commands.h"
#include "drawings/layout/layout_dialog.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/properties/marks/revision_mark_dialog.h"
#include "drawings/properties/object_dialogs.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/directory.h"
#include "model/operations/inquiry.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }
void update() { library().Update(); }

bool is(const char* parameter, std::string_view word) { return parameter && parameter == word; }

drSelection_t selection() { return grseSelectionInfo_c().Items(); }

int checkValue(const char* entry) {
    int value = 0;
    kit_dam_getcheckvalue(entry, &value);
    return value;
}

enum Hidden_e { IN_VIEW = 2, IN_DRAWING = 3 };

// What is hidden can't be picked: unless it is still selected, all of the selected views is meant, or of the drawing.
drSelection_t hiddenOnes(Hidden_e where) {
    const auto isHidden = [where](int id) {
        const auto object = library().GetObjectById(id);
        return object && object->IsHidden(where);
    };
    const drSelection_t chosen = selection();
    drSelection_t hidden = chosen;
    std::erase_if(hidden,
                  [&](const drSelected_s& s) { return !isHidden(s.id) && std::ranges::none_of(library().GetMembers(s.id), isHidden); });
    if (!hidden.empty()) return hidden;
    std::set<int> worlds;
    for (const drSelected_s& s : chosen)
        if (s.type == GR_O_DRAWING_VIEWS) worlds.insert(library().GetWorldOfView(s.id));
    for (const int id : library().GetObjectIds(0))
        if (isHidden(id) && (worlds.empty() || worlds.contains(library().GetViewOfObject(id))))
            hidden.push_back({id, 0, library().GetObjectType(id)});
    return hidden;
}

struct gr_rotate_view_dialog_t {
    double angle = 0;  // degrees
} rotation;
constexpr da_field_t rotationFields[] = {DA_FIELD(gr_rotate_view_dialog_t, "rotate_view_angle", angle), {}};

}  // namespace

DA_RECORD(gr_rotate_view_dialog_t);
DA_DIALOG(gr_rotate_view, rotationFields);

// A command and its binding. The parameter is the text that the menu or button gives, null without one; the kit looks at no answer.
#define DRAWING_COMMAND(name, parameter) \
    static void name parameter;          \
    DA_CALLBACK(name);                   \
    static void name parameter

// Views
DRAWING_COMMAND(acmdAdd3dView, ()) {
    gr_add_named_view("3d");
    update();
}
DRAWING_COMMAND(acmd_add_back_view, ()) {
    gr_add_named_view("back");
    update();
}
DRAWING_COMMAND(acmd_add_down_view, ()) {
    gr_add_named_view("down");
    update();
}
DRAWING_COMMAND(acmd_add_front_view, ()) {
    gr_add_named_view("front");
    update();
}
DRAWING_COMMAND(acmd_add_up_view, ()) {
    gr_add_named_view("up");
    update();
}

DRAWING_COMMAND(acmdPlaceSelectedViews, ()) {
    if (gr_place_selected_views()) update();
}

DRAWING_COMMAND(acmd_place_drawing_views, ()) {
    const bool haveRoom = library().PlaceViews();
    update();
    if (!haveRoom) msgShowInfo("info", "no_room_for_views");
}
DRAWING_COMMAND(acmdRenumberSectionViews, ()) {
    gr_renumber_section_views();
    update();
}

DRAWING_COMMAND(acmdMoveToDrawing, ()) {
    gr_show_drawing_list_dialog();
    kit_dad_displaydialog_direct("gr_MoveViewToDrawing", "gr_MoveViewToDrawing", nullptr);
    kit_daf_raiseframe("MoveDialogInstance");
}

DRAWING_COMMAND(acmd_include_drawing_views, (const char* views)) {
    if (!library().IncludeViews(views)) msgShowByMode("info", "no_views_included", msgPromptAndBell);
    library().RefreshLinks(library().GetActiveDrawingId());
    model::Model_i::Get()->CommitChanges();
    update();
}

DRAWING_COMMAND(acmd_display_rotate_view_dialog, ()) { diaDisplayKitDialog("gr_rotate_view", "gr_rotate_view", &rotation); }

DRAWING_COMMAND(acmd_rotate_selected_views, ()) {
    std::vector<int> views;
    bool isRefused = false;
    for (const drSelected_s& item : selection()) {
        if (item.type != GR_O_DRAWING_VIEWS) continue;
        if (library().IsViewRotatable(item.id))
            views.push_back(item.id);
        else
            isRefused = true;
    }
    if (views.empty() && isRefused)
        msgShowMessageDialog("drawing", "cannot_rotate_anchor_bolt_plane_enlarged_views");
    else if (views.empty())
        msgShowByMode("drawing", "select_a_view_first", msgPromptAndBell);
    const grseHighlightPause_c pause;
    if (!views.empty()) library().RotateViews(views, rotation.angle);
    update();
}

// Marks
DRAWING_COMMAND(acmd_create_marks_all, ()) {
    library().CreateAllMarks();
    update();
}
DRAWING_COMMAND(acmd_create_marks_selected, (const char* parameter)) {
    gr_create_marks_for_selected(parameter);
    update();
}
DRAWING_COMMAND(acmd_update_marks_all, ()) {
    library().UpdateMarks(7);
    update();
}
DRAWING_COMMAND(acmd_update_marks_selected, ()) {
    library().UpdateSelectedMarks();
    update();
}

DRAWING_COMMAND(acmd_update_marks_in_selected_drawings, ()) {
    std::vector<int> selected;
    drawings::callbacks().GetDrawingListSelection(selected);
    if (std::erase_if(selected, [](int drawing) { return library().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED; }))
        msgShowByMode("drawing", "locked_drawings_not_updated", msgPrompt);
    library().UpdateMarksInDrawings(selected);
    update();
}

DRAWING_COMMAND(acmd_update_drawing_weldings, ()) {
    library().UpdateDrawingWelds();
    update();
}
DRAWING_COMMAND(acmdMergeSelectedMarks, ()) {
    library().MergeMarks(selection());
    update();
}
DRAWING_COMMAND(acmdSplitSelectedMarks, ()) {
    library().SplitMarks(selection());
    update();
}

DRAWING_COMMAND(acmdRemoveAllMarkChangeSymbols, ()) {
    if (library().RemoveAllChangeSymbols(GR_O_MARK)) update();
}

DRAWING_COMMAND(acmdRemoveAllAssociativeNoteChangeSymbols, ()) {
    if (library().RemoveAllChangeSymbols(GR_O_TEXT)) update();
}

// Dimensions
DRAWING_COMMAND(acmdLinkDimensionLines, ()) {
    library().LinkDimensions();
    gr_dimension_links_have_changed();
    update();
}
DRAWING_COMMAND(acmdUnlinkDimensionLines, ()) {
    library().UnlinkDimensions();
    gr_dimension_links_have_changed();
    update();
}
DRAWING_COMMAND(acmd_combine_dims, ()) {
    library().CombineDimensions();
    update();
}
DRAWING_COMMAND(acmdRedimensionDrawing, ()) {
    library().RedimensionDrawing();
    update();
}

DRAWING_COMMAND(acmdRemoveAllDimPointClouds, ()) {
    if (library().RemoveAllDimensionPointClouds()) update();
}

DRAWING_COMMAND(acmdGAPartToGridDimensioning, (const char* direction)) {
    gr_part_to_grid_dimensioning(is(direction, "X") ? 1 : is(direction, "Y") ? 2 : 7);
}

DRAWING_COMMAND(acmdSetAssociativity, ()) {
    library().SetAssociativity(true, true, true);
    update();
}
DRAWING_COMMAND(acmdSetAssociativityForUpperLeftPoint, ()) {
    library().SetAssociativity(true, false, false);
    update();
}
DRAWING_COMMAND(acmdSetAssociativityForLowerRightPoint, ()) {
    library().SetAssociativity(false, true, false);
    update();
}
DRAWING_COMMAND(acmdSetAssociativityForZeroPoint, ()) {
    library().SetAssociativity(false, false, true);
    update();
}

// Selected objects
DRAWING_COMMAND(acmd_freeplace_selected, ()) {
    library().FreePlace(false, selection());
    update();
}
DRAWING_COMMAND(acmdReFreeplaceSelected, ()) {
    library().FreePlace(true, selection());
    update();
}

DRAWING_COMMAND(acmd_delete_selected_dr, ()) {
    const drSelection_t objects = selection();
    grseClearSelection();
    library().DeleteObjects(objects);
    update();  // a step of its own to undo
}

DRAWING_COMMAND(acmdDrawingHideObject, (const char* where)) {
    if (!where) return;
    if (is(where, "view") && !library().HideInView(selection()))
        kit_dad_displayquestiondialog(kit_das_getstring("albl_Hide_object"), "main_frame", "win_message",
                                      kit_das_getstring("albl_Hiding_of_the_object_is_not_supported_"), kit_das_getstring("albl__OK"),
                                      nullptr, nullptr, nullptr, nullptr, nullptr);
    if (is(where, "drawing")) library().HideInDrawing(selection());
    update();
}

DRAWING_COMMAND(acmdDrawingUnhideObject, (const char* where)) {
    if (!where) return;
    if (is(where, "view")) library().ShowInView(hiddenOnes(IN_VIEW));
    if (is(where, "drawing")) library().ShowInDrawing(hiddenOnes(IN_DRAWING));
    update();
}

DRAWING_COMMAND(acmdInsertAdditCastUnit, ()) {
    gr_insert_additional_cast_unit();
    update();
}
DRAWING_COMMAND(acmdRemoveAdditCastUnit, (const char* which)) {
    gr_remove_additional_cast_unit(which);
    update();
}

DRAWING_COMMAND(acmd_grInquireSelectedObject, ()) {
    if (const drSelection_t selected = selection(); !selected.empty()) {
        const int object = library().GetModelObject(selected.front().id);
        if (!object) msgShowByMode("drawing", "stands_for_nothing_in_the_model", msgPromptAndBell);
        if (const drawings::DatabaseScope model("Model"); object && model) InquireObject(object, 0);
    }
    update();
}

// New drawings
DRAWING_COMMAND(acmd_create_dim_part_drawings, ()) {
    CreateDrawingsForSelection(drawings::KIND_SINGLE_PART);
    update();
}
DRAWING_COMMAND(acmdCreateSinglePartDrawingFromSelected, ()) {
    CreateDrawingsForSelection(drawings::KIND_SINGLE_PART);
    update();
}
DRAWING_COMMAND(acmd_create_dim_assembly_drawings, ()) {
    CreateDrawingsForSelection(drawings::KIND_ASSEMBLY);
    update();
}
DRAWING_COMMAND(acmdCreateCastUnitDrawing, ()) {
    CreateDrawingsForSelection(drawings::KIND_CAST_UNIT_ALONE);
    update();
}

DRAWING_COMMAND(acmd_create_multi_assembly_drawing, (const char* mode)) {
    if (CreateMultiDrawing(mode)) update();
}

DRAWING_COMMAND(acmd_copy_drawing_to_new_sheet, ()) {
    if (CopySelectedDrawingsToNewSheets()) update();
}

DRAWING_COMMAND(acmd_create_dim_general_assembly_drawing, ()) {
    diaShowGADrawingDialog();
    update();
}
DRAWING_COMMAND(acmd_create_drawings_auto, ()) { diaShowAutoDrawingsDialog(); }
DRAWING_COMMAND(acmdRenumberGADrawing, ()) { gr_renumber_ga_drawings(drawings::KIND_GENERAL); }

// Dialogs
DRAWING_COMMAND(acmd_display_attr_dialog, (const char* dialog)) { gr_show_attr_dialog_cb(dialog); }
DRAWING_COMMAND(acmd_display_dr_attr, ()) { ShowOpenDrawingProperties(); }
DRAWING_COMMAND(acmd_display_layout_dialog, ()) { gr_show_layout_dialog(); }
DRAWING_COMMAND(acmd_display_part_attr, (const char* dialog)) { gr_display_part_attr(dialog); }
DRAWING_COMMAND(acmdDisplayChamferAttr, (const char* dialog)) { gr_display_part_attr(dialog); }
DRAWING_COMMAND(acmd_display_rebar_attr, (const char* dialog)) { gr_display_rebar_attr(dialog); }
DRAWING_COMMAND(acmd_display_selected_drawing_object_dialog, ()) { gr_display_selected_object_attr(); }
DRAWING_COMMAND(acmdDisplayObjectSelectDialog, (const char* dialog)) {
    gr_show_attr_dialog_cb(dialog);
    SetDrawingIdFieldEnabled();
}

DRAWING_COMMAND(acmdDisplayAnyLinkPropertiesAndStartCommand, (const char* kind)) {
    constexpr const char* dialogs[][2] = {
        {"asc", "fo_asc_dial"}, {"dwg", "fo_dwg_dial"}, {"link", "fo_link_dial"}, {"link_drawing", "link_drawing_dial"}};
    for (const auto& [name, dialog] : dialogs)
        if (is(kind, name)) gr_show_attr_dialog_cb(dialog);
    kit_das_startcommand("ail_draw_fo", kind);
}

DRAWING_COMMAND(acmdDisplayAnyRevisionMarkAndStartCommand, (const char* parameter)) {
    gr_show_attr_dialog_cb("revision_dial");
    grShowRevisionNumber(0);  // it may have stayed open from another drawing
    kit_das_startcommand("ail_create_revision", parameter);
}

// The editor
int acmd_close_drawing_editor(const char*) {
    gr_close_drawing_editor();
    return 0;
}

DA_CALLBACK(acmd_close_drawing_editor);
DRAWING_COMMAND(acmd_save_database_edit_drawing, ()) { gr_save_open_drawing(); }

DRAWING_COMMAND(acmdCheckOptionCallback, (const char* toggle)) {
    if (toggle) gr_check_option_changed(toggle);
}

DRAWING_COMMAND(acmd_draw_protect, (const char* mode)) {
    library().SetProtectDrawing(is(mode, "toggle") ? !library().GetProtectDrawing() : checkValue("draw_protect"));
}

DRAWING_COMMAND(acmdToggleProtectAreaDebugDrawer, ()) { library().SetProtectDrawing(!library().GetProtectDrawing()); }
DRAWING_COMMAND(acmd_set_draw_freeplace, ()) { library().SetFreePlacing(checkValue("draw_freeplace")); }

DRAWING_COMMAND(acmdToggleUsePartCuts, (const char* toggle)) {
    int value;
    if (toggle && kit_dam_getcheckvalue(toggle, &value) == FNK_ERROR_OK) library().SetUsePartCuts(value);
}

DRAWING_COMMAND(amcdCreatePreviewImageCB, (const char* parameter)) { library().CreatePreview(parameter); }

// For developers and tests
DRAWING_COMMAND(acmdCheckDrawingDatabase, ()) { grcmdTestCheckDrawingDatabase(); }
DRAWING_COMMAND(acmdCompareResults, ()) { grcmdTestCompareTestData(); }
DRAWING_COMMAND(acmdSaveComparisonData, ()) { grcmdTestSaveTestData("TestComparison"); }
DRAWING_COMMAND(acmdSaveReferenceData, ()) { grcmdTestSaveTestData("TestReference"); }
DRAWING_COMMAND(acmdDeleteAllMarks, ()) { grcmdTestDeleteAllMarks(); }
DRAWING_COMMAND(acmdGenerateAllReportsForAllDrawings, ()) { grcmdTestGenerateAllReports(); }
DRAWING_COMMAND(acmdGetSelectedObjectsIdAndType, ()) { grcmdTestShowSelectedObject(); }

DRAWING_COMMAND(acmdPrintDrawingDatabaseRowCount, (const char* asFiles)) {
    is(asFiles, "1") ? grcmdTestWriteRowCountFiles() : grcmdTestLogRowCounts();
}

DRAWING_COMMAND(acmdPrintDrawingViewsDrawingLinks, ()) { grcmdTestLogViewLinks(); }
DRAWING_COMMAND(acmdPrintViewSummary, ()) { grcmdTestLogViewSummary(); }
DRAWING_COMMAND(acmdPrintSummaryOfPlugins, ()) { grcmdTestPluginSummary(); }
DRAWING_COMMAND(acmdTakeDrawingScreenshot, ()) { grcmdTestTakeScreenshot(); }
DRAWING_COMMAND(acmdPrintIntelligenceForSelected, ()) { library().PrintIntelligence(); }
DRAWING_COMMAND(acmdRefreshIntelligence, ()) { library().RefreshIntelligence(); }
DRAWING_COMMAND(acmdRepairDrawingLinks, ()) { gr_repair_drawing_links(); }
DRAWING_COMMAND(acmdRepairInvalidStrings, ()) { gr_repair_invalid_strings(); }
DRAWING_COMMAND(acmdInitDebugLogByUser, ()) { library().StartDebugLog(db_get_project_directory_name()); }
DRAWING_COMMAND(acmdEnableAutomaticDrawingMessageLog, ()) { library().SetMessageLog(true, db_get_project_directory_name()); }
DRAWING_COMMAND(acmdSaveDrawingMessageLog, ()) { library().SaveMessageLog(); }

/*
 * Exercises the view dialogs from creation to deletion by pressing their buttons and comparing the
 * stored view rows, frame titles and selection afterwards. Every test starts from a new model
 * whose single view is Plan with number 1. Values travel from a dialog record into the view rows
 * with Modify and back with Get, and the selected views decide which rows are touched. Undo and
 * Redo are run between steps to show that a button press is one step, so later expectations depend
 * on the state these leave.
 */
#include "dialogs/views/view_dialogs.h"

#include <gtest/gtest.h>

#include "catalogs/sketch/sketch_editor.h"
#include "corpa/records/types.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_openers.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/frames.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_model.h"
#include "support/system.h"
#include "view/selection/filters/compiled_filter.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/work_area_zoom.h"

namespace drive = fenestra::drive;

namespace {

// A missing row is reported as a failure with the view number, but the test goes on with the row
// as it was constructed.
applView_t rowOf(int view) {
    applView_t row;
    EXPECT_TRUE(applGetViewRecord(row, view)) << view;
    return row;
}

// Writes rows in stored order, closed ones by name alone: "Plan:1, GRID 6" is an open Plan and a
// closed GRID 6. One comparison thus covers names, order and open state.
std::string views() {  // open ones with their number
    std::string text;
    for (const applView_t& row : applReadAllViewRows())
        text += (text.empty() ? "" : ", ") + row.name + (row.view_number > 0 ? ':' + std::to_string(row.view_number) : "");
    return text;
}

// Takes a point in the system of the view to global coordinates, which shows both where the view
// plane lies and how its axes run.
std::array<double, 3> inModel(int view, const Vector_c& point) {
    const Vector_c global = geometry::TransformPoint(rowOf(view).view_system.toGlobal, point);
    return {global.x, global.y, global.z};
}

class ViewDialogs : public testing::Test {
protected:
    ViewDialogs() { system.NewModel(); }
    // Adds to the selection and does not replace it: after Select(1) and Select(2) both views are
    // selected, which several tests rely on.
    void Select(int view) { selt_select_object(SELT_ADD, view, 0, SEL_VIEW); }

    System system;
};

}  // namespace

TEST_F(ViewDialogs, ANewModelHasItsStandardViewAlsoWhenItIsOpenedAgain) {
    EXPECT_EQ(views(), "Plan:1");
    EXPECT_GT(rowOf(1).box_max.x, 30000) << "the work area holds the grid";
    ASSERT_TRUE(system.SaveModel() && system.OpenModel());
    EXPECT_EQ(views(), "Plan:1");
    EXPECT_STREQ(daf_getframetitle("View_01 window_1"), "View 1 - Plan");
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    // Opening must leave no undo step of its own, otherwise this Undo would take the standard view
    // away.
    drive::RunAction("Undo");
    EXPECT_EQ(views(), "Plan:1");
}

TEST_F(ViewDialogs, CreateViewsOnAChosenPlaneUntilNineAreOpen) {
    ASSERT_TRUE(drive::RunAction("ViewProperties") && drive::Type(diaViewPropertiesDialog, "v1_name", "Side"));
    // Accepts the name Side for views created later without touching Plan, which keeps its name in
    // the list below.
    system.Press(diaViewPropertiesDialog, "v1_ok");
    ASSERT_TRUE(drive::RunAction("CreateView") && drive::Choose(diaCreateViewDialog, "v1_floor", "2") &&
                drive::Type(diaCreateViewDialog, "v1_coordinate", "500"));
    // The second view finds the name Side taken and becomes (Side).
    for (int i = 0; i < 2; ++i) system.Press(diaCreateViewDialog, "v1_create");
    EXPECT_EQ(views(), "Plan:1, Side:2, (Side):3");
    // The coordinate 500 ends up as global x. The local 10 goes to y as -10 and the local 20 to z,
    // so the view looks at an upright plane.
    EXPECT_EQ(inModel(2, {10, 20, 0}), (std::array<double, 3>{500, -10, 20}));
    int x = 0, y = 0;
    daf_getframelocation("View_03 window_1", &x, &y);
    EXPECT_EQ(std::pair(x, y), std::pair(44, 44));
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(applGetOpenViewIds(), (std::vector{1, 2}));

    // Undo has left views 1 and 2 open, so seven more reach the limit of nine.
    for (int i = 0; i < 7; ++i) system.Press(diaCreateViewDialog, "v1_create");
    EXPECT_EQ(applGetOpenViewIds().size(), 9u);
    ASSERT_TRUE(drive::RunAction("GridViews"));
    // Drops what was logged so far, so that the first check below can find only a message caused
    // by the tenth view.
    system.TakeLog();
    // Takes the log with each call, so each of the four ways to open a view has to give the
    // message itself.
    const auto tells = [&] { return system.TakeLog().find("maximum number of views") != std::string::npos; };
    system.Press(diaCreateViewDialog, "v1_create");
    EXPECT_TRUE(tells());
    drive::RunAction("ViewToWorkPlane");
    EXPECT_TRUE(tells());
    system.Press(diaGridViewsDialog, "grid_views_create");
    EXPECT_TRUE(tells());
    edobStartNewCrossSectionSketch();
    EXPECT_TRUE(tells());
}

TEST_F(ViewDialogs, TheViewBeforeIsActiveAgainWhenOneCloses) {
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(drive::RunAction("ViewToWorkPlane"));
    // View 1 is activated right before view 3, which makes it the one to return to, although view
    // 2 was opened later than view 1.
    daw_mdi_activate("View_01 window_1");
    daw_mdi_activate("View_03 window_1");
    // Both corners name the frame of view 3, and the zoom window carries that name in its own
    // title.
    const waPoint_t corners[] = {{{0, 0, 0}, "View_03 window_1"}, {{3000, 2000, 0}, "View_03 window_1"}};
    ASSERT_TRUE(waZoomNewWindow(corners[0], &corners[1]));
    drive::CloseFrame("View_03 window_1");
    // The events of closing have to be processed before the window states are read.
    das_processevents(0);
    EXPECT_EQ(daw_getworkareastate("Zoom 1 - View_03 window_1"), 1) << "it showed a part of that view";
    EXPECT_STREQ(dau_getactiveworkareaname(), "View_01 window_1");
}

TEST_F(ViewDialogs, ModifyAppliesWhatIsSwitchedOnAndReopensAViewOfAnotherType) {
    Select(1);
    ASSERT_TRUE(drive::RunAction("ViewProperties"));
    EXPECT_EQ(drive::Text(diaViewPropertiesDialog, "v1_name"), "Plan") << "Modify would give it the values of another one";
    system.Press(diaViewPropertiesDialog, "v1_get");
    // The depth up is typed and left switched on, the depth down is typed as 1 and then switched
    // off. Modify therefore writes 700 but leaves the stored 1000.
    ASSERT_TRUE(drive::Type(diaViewPropertiesDialog, "v1_depth_up", "700") && drive::Type(diaViewPropertiesDialog, "v1_name", "Roof") &&
                drive::Type(diaViewPropertiesDialog, "v1_depth_down", "1") &&
                drive::SetCheck(diaViewPropertiesDialog, "v1_depth_down_enable", false));
    system.Press(diaViewPropertiesDialog, "v1_modify");
    EXPECT_EQ(std::tuple(rowOf(1).depth_up, rowOf(1).depth_down, rowOf(1).projection), std::tuple(700, 1000, 0));
    EXPECT_STREQ(daf_getframetitle("View_01 window_1"), "View 1 - Roof");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_STREQ(daf_getframetitle("View_01 window_1"), "View 1 - Plan");
    // Brings the name Roof back, which the loop below expects.
    ASSERT_TRUE(drive::RunAction("Redo"));

    // A size set by hand shows whether the frame that is opened again takes over the old one's
    // size.
    daf_setframesize("View_01 window_1", 640, 480);
    // Going to type 1 and back to 0 changes the type both times. Number, name, size and selection
    // have to survive each change.
    for (const int type : {1, 0}) {
        ASSERT_TRUE(drive::Choose(diaViewPropertiesDialog, "v1_view_type", std::to_string(type)));
        system.Press(diaViewPropertiesDialog, "v1_modify");
        int width = 0, height = 0;
        daf_getframesize("View_01 window_1", &width, &height);
        EXPECT_EQ(std::tuple(views(), applGetViewType(1), width, height), std::tuple("Roof:1", type, 640, 480));
        EXPECT_EQ(diaGetSelectedViews(), std::vector{1});
    }
}

TEST_F(ViewDialogs, AFilterWithoutANameStaysThroughGetAndModify) {
    ASSERT_TRUE(drive::RunAction("ViewToWorkPlane"));
    applView_t view = rowOf(2);
    selViewFilter_c columns;
    const ObjectGroupRules_t rules{{0, true, "co_part", "proNAME", "proNAME", "==", "", "COLUMN", 0, ""}};
    columns.SetRowsFromText(sel_rules_to_text(rules));
    // With the name cleared, the filter is held by its rows alone, so it cannot be found again by
    // name.
    view.view_filter.clear();
    ASSERT_TRUE(sel_set_view_filter(view, columns) && applUpdateViewRow(view));
    ASSERT_EQ(sel_get_view_filter(rowOf(2))->GetRowsAsText(), columns.GetRowsAsText());
    // The dialog is opened while view 1 is active, so its fields do not start with the filter of
    // view 2. Get has to fetch that filter, and Modify has to write it back unharmed.
    daw_mdi_activate("View_01 window_1");
    ASSERT_TRUE(drive::RunAction("ViewProperties"));
    Select(2);
    for (const char* button : {"v1_get", "v1_modify"}) system.Press(diaViewPropertiesDialog, button);
    EXPECT_EQ(sel_get_view_filter(rowOf(2))->GetRowsAsText(), columns.GetRowsAsText());
}

TEST_F(ViewDialogs, ViewsGetOnlyTheDisplaySettingsThatWereChanged) {
    ASSERT_TRUE(drive::RunAction("ViewToWorkPlane"));
    const auto shows = [](int view) {
        dia_view1_dialog_t record;
        diaReadDisplaySettings(rowOf(view), record);
        return std::tuple(record.sd_weldings, record.sd_cuts, record.PartReferenceLine);
    };
    // Changes one box, applies it and cancels the dialog, so that the next call opens it anew and
    // no earlier change is carried along.
    const auto hide = [&](const char* field, const char* button) {
        ASSERT_TRUE(drive::RunAction("DisplaySettings") && drive::SetCheck(diaDisplaySettingsDialog, field, false));
        for (const char* one : {button, "sd_cancel"}) system.Press(diaDisplaySettingsDialog, one);
    };
    Select(1);
    hide("sd_weldings", "sd_modify");
    // View 1 is still selected, so the cuts are hidden in both views, while the weldings were
    // hidden in view 1 alone. That gives (0, 0, 0) and (1, 0, 0).
    Select(2);
    hide("sd_cuts", "sd_modify");
    EXPECT_EQ(std::pair(shows(1), shows(2)), std::pair(std::tuple(0, 0, 0), std::tuple(1, 0, 0)));

    ASSERT_TRUE(drive::RunAction("ViewProperties"));
    system.Press(diaViewPropertiesDialog, "v1_show");
    ASSERT_TRUE(drive::SetCheck(diaDisplaySettingsDialog, "PartReferenceLine", true));
    // OK passes the change on to the view properties, and their Modify writes it. The reference
    // line becomes 1 in both views, yet the weldings still differ, because untouched settings are
    // not written.
    system.Press(diaDisplaySettingsDialog, "sd_ok");
    system.Press(diaViewPropertiesDialog, "v1_modify");
    EXPECT_EQ(std::pair(shows(1), shows(2)), std::pair(std::tuple(0, 0, 1), std::tuple(1, 0, 1)));
}

TEST_F(ViewDialogs, DisplaySettingsAreStoredInTheirBitsAndComeBack) {
    Select(1);
    ASSERT_TRUE(drive::RunAction("ViewProperties"));
    system.Press(diaViewPropertiesDialog, "v1_show");
    // The box for everything goes first, as it would otherwise overwrite the single settings that
    // follow.
    ASSERT_TRUE(drive::SetCheck(diaDisplaySettingsDialog, "SdEnableDisableAll", false) &&
                drive::SetCheck(diaDisplaySettingsDialog, "chkButPourBreakVisibility", true) &&
                drive::Choose(diaDisplaySettingsDialog, "sd_part_display_type", "4") &&
                drive::DragScale(diaDisplaySettingsDialog, "part_limit_range", 3));
    system.Press(diaDisplaySettingsDialog, "sd_modify");
    const applView_t row = rowOf(1);
    // The masks pick out the bits under test from flags_c and flags_e, whereas flags_a and the
    // limit ranges are compared whole.
    EXPECT_EQ(std::tuple(row.flags_a, row.flags_c & 0x203, row.flags_e & 0x60, row.limit_ranges),
              std::tuple(0x80004000, 0x200, 0x60, 0x8838));

    // Sets the dialog apart from the stored row, so that the zeros for grids and parts below can
    // come only from Get.
    ASSERT_TRUE(drive::SetCheck(diaDisplaySettingsDialog, "SdEnableDisableAll", true));
    system.Press(diaDisplaySettingsDialog, "sd_get");
    const dia_view1_dialog_t& shown = diaDisplaySettingsRecord();
    EXPECT_EQ(std::tuple(shown.sd_grids, shown.sd_parts, shown.chkButPourBreakVisibility), std::tuple(0, 0, 1));

    ASSERT_TRUE(drive::SetCheck(diaDisplaySettingsDialog, "sd_grids", true));
    system.Press(diaDisplaySettingsDialog, "sd_ok");
    system.Press(diaViewPropertiesDialog, "v1_modify");
    // The bit stands for hidden, the box for shown: switching the box on has to clear the bit.
    EXPECT_FALSE(rowOf(1).flags_e & diaViewGridsHidden) << "the view properties bring hidden grids back, too";
}

TEST_F(ViewDialogs, ThePartLabelIsPutTogetherFromItsElements) {
    Select(1);
    ASSERT_TRUE(drive::RunAction("ViewProperties"));
    system.Press(diaViewPropertiesDialog, "v1_show");
    // Works on the row number in the table of available elements, counted from 1, and appends the
    // element to the label.
    const auto add = [&](int element) {
        ASSERT_TRUE(drive::SelectRows(diaDisplaySettingsDialog, "ElementsTable", {element}));
        system.Press(diaDisplaySettingsDialog, "add_element");
    };
    add(6);
    add(8);
    // Element 8 needs the name of an attribute, which is asked for in a dialog of its own before
    // the element is added.
    ASSERT_TRUE(drive::Type("dia_part_label_user_defined_attribute", "PartLabelText", "comment"));
    system.Press("dia_part_label_user_defined_attribute", "ok");
    // Row 1 was there before the two additions. Without it, elements 6 and 8 remain, read back
    // below as PROFILE and comment.
    ASSERT_TRUE(drive::SelectRows(diaDisplaySettingsDialog, "SelectedElementsTable", {1}));  // the assembly position, from the beginning
    system.Press(diaDisplaySettingsDialog, "remove_element");
    system.Press(diaDisplaySettingsDialog, "sd_modify");
    // Switched off, so that this Modify leaves the label alone that the display settings have just
    // written.
    ASSERT_TRUE(drive::SetCheck(diaViewPropertiesDialog, "v1_show_enable", false));
    system.Press(diaViewPropertiesDialog, "v1_modify");  // has another label, which is not to be taken
    *diaDisplaySettingsRecord().label_content = 0;
    // The label in the record was emptied just before, so what is parsed below must have come from
    // the view.
    system.Press(diaDisplaySettingsDialog, "sd_get");
    std::vector<drMarkElement_s> label;
    ASSERT_TRUE(drawings::Drawings_i::Get()->ParseMarkContent(diaDisplaySettingsRecord().label_content, 1, label));
    ASSERT_EQ(label.size(), 2u);
    EXPECT_EQ(label[0].name + '|' + label[1].name, "PROFILE|comment");
}

TEST_F(ViewDialogs, ViewsAlongGridLinesAreOpenedClosedAndDeletedInTheList) {
    // With YDir at 0 there are two views per press, one across X and one across Z.
    ASSERT_TRUE(drive::RunAction("GridViews") && drive::Choose(diaGridViewsDialog, "XDir", "2") &&
                drive::Choose(diaGridViewsDialog, "YDir", "0") && drive::Choose(diaGridViewsDialog, "ZDir", "1"));
    // The second press meets names already in use and appends -1 to both. The new views stay
    // closed.
    for (int i = 0; i < 2; ++i) system.Press(diaGridViewsDialog, "grid_views_create");
    EXPECT_EQ(views(), "Plan:1, GRID 6, PLAN +0, GRID 6-1, PLAN +0-1");
    EXPECT_STREQ(diaSharedViewSettings().v1_name, "Plan");
    // One Undo removes both views of the second press, since a press is a single step.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(views(), "Plan:1, GRID 6, PLAN +0");
    ASSERT_TRUE(drive::RunAction("Redo"));

    // The list is ordered by name, unlike views(): GRID 6, GRID 6-1, PLAN +0, PLAN +0-1. Rows 1
    // and 3 are therefore GRID 6 and PLAN +0.
    ASSERT_TRUE(drive::SelectRows(diaNamedViewsDialog, "dia_named_view_list", {1, 3}));
    // The button that closes views cannot be pressed while the selection is in the list of closed
    // ones.
    EXPECT_FALSE(drive::PressButton(diaNamedViewsDialog, "ViewToNamedButton"));
    system.Press(diaNamedViewsDialog, "ViewToVisibleButton");
    EXPECT_EQ(views(), "Plan:1, GRID 6:2, PLAN +0:3, GRID 6-1, PLAN +0-1");
    EXPECT_EQ(inModel(2, {10, 20, 0}), (std::array<double, 3>{30000, 10, 20}));
    EXPECT_STREQ(daf_getframetitle("View_03 window_1"), "View 3 - PLAN +0");

    // Activating a row in the list of open views closes that view; GRID 6 comes first by name.
    ASSERT_TRUE(drive::ActivateRow(diaNamedViewsDialog, "dia_visible_view_list", 1));
    EXPECT_EQ(views(), "Plan:1, GRID 6, PLAN +0:3, GRID 6-1, PLAN +0-1");
    diaSelectVisibleView(3);
    // Three closed views are left, and rows 1 and 2 are GRID 6 and GRID 6-1. With the open view 3
    // selected as well, the deletion takes views from both lists.
    ASSERT_TRUE(drive::SelectRows(diaNamedViewsDialog, "dia_named_view_list", {1, 2}));
    // The answer has to be laid ready first, because the question comes up during the press.
    system.Answer("delete", 1);
    system.Press(diaNamedViewsDialog, "DeleteSelectedViewsButton");
    EXPECT_EQ(views(), "Plan:1, PLAN +0-1");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(views(), "Plan:1, GRID 6, PLAN +0:3, GRID 6-1, PLAN +0-1") << "all of them";
}

TEST_F(ViewDialogs, TheBasicViewTakesItsOwnSetAndLeavesTheSettings) {
    int view = 0;
    ASSERT_TRUE(diaCreateBasicView(&view));
    const applView_t row = rowOf(view);
    EXPECT_EQ(std::tuple(row.name, row.view_type, row.projection, row.flags_a & 1), std::tuple("(Basic View)", 1, 1, 0));
    EXPECT_GT(row.depth_up, 7200);
    // The name (Basic View) must not leak into the settings from which the next view is created.
    EXPECT_STREQ(diaSharedViewSettings().v1_name, "Plan");
    EXPECT_STREQ(diaGetViewDialogRecord()->v1_name, "Plan");

    ASSERT_TRUE(diaSaveAllAttributes(diaViewPropertiesDialog, "mine", true));
    *diaGetViewDialogRecord()->label_content = 0;
    // The label was emptied after saving, so the default text below can come back only from the
    // saved set.
    ASSERT_TRUE(diaLoadAllAttributes(diaViewPropertiesDialog, "mine"));
    EXPECT_STREQ(diaSharedViewSettings().label_content, dia_view1_dialog_t().label_content);
}

TEST_F(ViewDialogs, ASelectionSwitchChangesTheOthers) {
    // Each constant stands for the bits that change together: the cuts take three neighbouring
    // bits, the modes two separate ones.
    constexpr int joints = 1 << 6, parts = 1 << 3, cuts = 7 << 7, modes = 1 << 1 | 1 << 20;
    const struct {
        const char *toggle, *value;
        int mask;
    } steps[] = {{"sel_all", "0", modes | parts},
                 {"sel_cuts", "1", modes | cuts},
                 {"sel_joints", "1", modes | joints},
                 {"sel_joints", "0", modes | joints},  // the last one stays
                 {"select_objects_in_tasks", "1", 1 << 1 | 1 << 28 | joints},
                 {"sel_grid_line", "1", 1 << 1 | 1 << 28}};
    ASSERT_TRUE(drive::SetToolOption("main_frame", "sel_components", "0"));
    // The steps run on one state, each from the mask the step before has left. Cuts replace parts,
    // and joints replace cuts. Selecting in tasks exchanges bit 20 for bit 28 but keeps the
    // joints, and the grid lines then remove the joints without a bit of their own in this mask.
    for (const auto& step : steps) {
        ASSERT_TRUE(drive::SetToolOption("main_frame", step.toggle, step.value));
        EXPECT_EQ(diaGetSelectionSwitchMask(), step.mask) << step.toggle;
    }
    EXPECT_EQ(selt_get_selectable_types(), sel_get_selectable_types(sel_get_select_switches()));
    // The switches are reached by reference and shared, so they are reset here.
    sel_get_select_switches() = {};
    diaSetAnalysisSwitchMask(7);
}

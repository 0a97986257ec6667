// A drawing is opened from the list, selected in, changed, saved and closed, with the mouse and the menus.

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/drawing_server.h"
#include "corpa/objects/co_part.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/model/plan_mode.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_services.h"
#include "drawings/properties/object_dialogs.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/frames.h"
#include "fenestra/inside/pointer.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/workareas.h"
#include "fundora/directory.h"
#include "geometry/vector_math.h"
#include "groups/selection_filter.h"
#include "model/operations/selected_objects.h"
#include "model/operations/view_commands.h"
#include "os/input.h"
#include "plana/drawings.h"
#include "plana/records/grids.h"
#include "plana/records/list_entry.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_script.h"
#include "shell/views/user_setup.h"
#include "support/folders.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"

namespace drive = fenestra::drive;

namespace {

constexpr char window[] = "View_10 window_1";
// A bit of the modifier keys that go with a click, as is the 4 called shift in the tests. It isn't
// a key code: for the keyboard, Ctrl is 17.
constexpr int control = 8;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Each test starts with a saved model of one beam, 6000 long along x, and with the only drawing of
// it open in the editor. Helpers read the drawing through the script listing, act through script
// lines or the pointer, and read again.
class DrawingEditor : public testing::Test {
protected:
    // The order matters: the beam is numbered before its drawing is made, SelectAll gives the
    // command its part, and UnselectAll keeps that selection from reaching the test. The list of
    // drawings must be up before Open can use it.
    DrawingEditor() {
        system.NewModel();
        for (const char* line : {"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "action NumberModified", "action SelectAll",
                                 "action CreateSinglePartDrawings", "action UnselectAll", "action acmd_save_model", "action DrawingList"})
            Do(line);
        Open();
    }
    // Runs before the member system is destroyed, so the editor closes while its model still
    // exists.
    ~DrawingEditor() override { gr_close_drawing_and_editor(); }

    // A refused line is reported but doesn't stop the test. Where a refusal is wanted, the tests
    // call vgRunScriptLine themselves.
    static void Do(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

    // Takes the first row of the list, so the dialog has to be displayed, and with several
    // drawings it opens whichever is listed first.
    static void Open() {
        drive::Idle(50);  // until the list is shown
        Do("activate Drawing_selection dia_draw_select_list 1");
    }

    // The place is in sheet coordinates, the same that clicks and drags take, so it can be handed
    // on without conversion.
    struct Object_s {
        int id = 0;
        double x = 0, y = 0;
    };
    // Each line of the listing begins with kind, number, x and y. Lines that don't parse that way
    // are passed over. If the kind is missing, the test fails and zeros come back, so a click that
    // follows goes to the corner of the sheet.
    static Object_s Find(const std::string& kind) {  // the first of the kind, as a script reads it
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            std::string word;
            Object_s found;
            if (words >> word >> found.id >> found.x >> found.y && word == kind) return found;
        }
        ADD_FAILURE() << "no " << kind << " in\n" << applGetDrawingObjects();
        return {};
    }
    static Object_s Click(const std::string& kind, int keys = 0) {
        const Object_s object = Find(kind);
        EXPECT_TRUE(drive::Click(window, object.x, object.y, 1, keys));
        return object;
    }
    // The click before it selects the object, and the drag then starts from the same point. The
    // returned place is the one before the move, ready to be given to ExpectMoved.
    static Object_s Drag(const std::string& kind, double dx, double dy, int keys = 0) {  // answers where it was
        const Object_s object = Click(kind);
        EXPECT_TRUE(drive::Drag(window, object.x, object.y, object.x + dx, object.y + dy, 1, keys));
        return object;
    }
    // The listing gives places with one decimal. Two rounded readings can each be off by 0.05,
    // together 0.1, which the tolerance just admits.
    static void ExpectMoved(const std::string& kind, const Object_s& from, double dx, double dy) {
        const Object_s now = Find(kind);
        EXPECT_NEAR(now.x, from.x + dx, 0.11) << kind;
        EXPECT_NEAR(now.y, from.y + dy, 0.11) << kind;
    }
    // Returns the bytes of the image file, so comparing two results compares whole pictures. The
    // file is removed again, and its name has the process number in it.
    static std::string Picture(const std::string& of = window) {
        const std::string file = testing::TempDir() + "drawing_" + std::to_string(getpid()) + ".png";  // the others run, too
        Do("picture " + file + " \"" + of + "\"");
        const std::string picture = readFile(file);
        std::filesystem::remove(file);
        return picture;
    }
    static drSelection_t Selected() { return grseSelectionInfo_c().Items(); }

    // The time of writing is included, so equal results mean that no file was written again, even
    // with the same contents.
    static std::string Files() {  // of the model's drawings, with their sizes and times
        std::string all;
        for (const auto& file : std::filesystem::directory_iterator(db_get_project_directory_name() + "/drawings"))
            if (file.is_regular_file())
                all += file.path().filename().string() + ' ' + std::to_string(file.file_size()) + ' ' +
                       std::to_string(file.last_write_time().time_since_epoch().count()) + '\n';
        return all;
    }
    // The mode alone isn't enough: a drawing must also be visible.
    static bool IsEditing() { return plana().GetEditorMode() == drawings::EDITOR_DRAWING && plana().gr_get_drawing_visibility(); }

    System system;
};

}  // namespace

TEST_F(DrawingEditor, ASheetSeenWholeStaysSoWhenItGrowsAndAPieceOfItStaysInSight) {
    // The area is left, bottom, right, top, so element 2 less element 0 is the visible width.
    const auto seen = [] {
        std::array<double, 4> area{};
        daw_getworkareacoordinates(window, area.data());
        return area;
    };
    const auto take = [](const char* size) {
        Do(std::string("set wdraw_dial gr_dl_sheet ") + size);
        Do("push wdraw_dial modify");
    };
    Do("action DrawingProperties");
    Do("tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/Layout\"");
    Do("set wdraw_dial gr_size_searching_mode Fixed");
    take("A1");
    // An A1 sheet is 841 mm wide, so more than 800 is visible only if the view has grown with the
    // sheet.
    EXPECT_GT(seen()[2] - seen()[0], 800) << "all of it";
    Do("action ZoomIn");
    // After zooming in, the area no longer follows the sheet: changing to A3 must leave all four
    // numbers as they are.
    const auto piece = seen();
    take("A3");
    EXPECT_EQ(seen(), piece);
}

TEST_F(DrawingEditor, HidesThePartThatABrowserHasSelected) {
    const int beam = productmodel::Structural().ObjectIds(DB_PART).front();
    Do("action ModelBrowser");
    // Walks down the rows of the tree until the one that selects the beam is found. The assertion
    // ends the loop when there is no further row.
    for (int row = 1'000'000; selt_get_selected_ids() != Ids_t{beam}; ++row)
        ASSERT_TRUE(drive::SelectTreeRow("diaModelBrowser", "model_tree", row));
    Do("action DrawingHide");
    constexpr int inView = 2;
    std::set<int> hidden;
    for (const int id : plana().GetObjectIds(0))
        if (const auto object = plana().GetObjectById(id); object && object->IsHidden(inView)) {
            // Whatever else is hidden must also belong to the beam, so hiding too much fails here
            // and not only in the set of types.
            EXPECT_EQ(plana().GetModelObject(id), beam);
            hidden.insert(plana().GetObjectType(id));
        }
    EXPECT_EQ(hidden, (std::set<int>{GR_O_DRAWING_PART, GR_O_MARK})) << "the part with its mark";
    drive::CloseFrame("diaModelBrowser");
}

TEST_F(DrawingEditor, UnselectsWithAClickWhatABrowserHasSelected) {
    const int beam = productmodel::Structural().ObjectIds(DB_PART).front();
    const Object_s part = Find("DRAWING_PART");
    // The beam is selected by its number in the model, as a browser does it, and the selection of
    // the drawing tells it as the drawing part.
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);
    EXPECT_EQ(Selected().front(), (drSelected_s{part.id, 0, GR_O_DRAWING_PART}));
    // Ctrl toggles. The first click takes the part out although it was selected elsewhere, and the
    // second puts it back as an ordinary selection.
    drive::Click(window, part.x, part.y, 1, control);
    EXPECT_EQ(Selected(), drSelection_t());
    drive::Click(window, part.x, part.y, 1, control);
    EXPECT_EQ(Selected(), (drSelection_t{{part.id, 0, GR_O_DRAWING_PART}}));
}

TEST_F(DrawingEditor, DialogsOfTheModelPassOverWhatIsSelectedInTheDrawing) {
    const int beam = productmodel::Structural().ObjectIds(DB_PART).front();
    // The dialogs are filled in while no drawing is open, so that later only their buttons have to
    // be pressed.
    for (const char* line :
         {"action CloseDrawing", "action PartProperties", "set part_attrib profile IPE300", "action MoveTranslate", "set Move dz 500"})
        Do(line);
    Open();
    // The row has the number of the beam but the type of a view. Whoever looks at the number alone
    // would change the beam.
    selt_select_object(SELT_ADD, beam, 0,
                       GR_O_DRAWING_VIEWS);  // views stand under their worlds, and a large drawing has one of this number
    // The revision of the store tells of any change, so it proves that the refused buttons altered
    // nothing at all.
    const uint64_t before = model::store::Db().Revision();
    for (const char* line : {"push part_attrib modify", "push Move dia_move_apply"}) EXPECT_FALSE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_EQ(model::store::Db().Revision(), before);
    std::vector<int> ids, subs, types;
    EXPECT_EQ(model::callbacks().GetSelectionArrays(ids, subs, types), 0) << "for phases and numbers of welds";
    EXPECT_EQ(mopGetSelectedContent(), Ids_t());
    selt_unselect_all();

    // Now the part is selected as the drawing shows it. Reading commands may follow it to the
    // beam, while the dialog that modifies the model must still refuse.
    Click("DRAWING_PART");
    EXPECT_EQ(mopGetSelectedContent(), Ids_t{beam}) << "lists and files may have what the drawing shows";
    gr_drawing_list_t list;
    EXPECT_EQ(gr_drawings_of_selected_objects(list), 1);
    EXPECT_FALSE(vgRunScriptLine("push part_attrib modify", nullptr));
    EXPECT_EQ(model::store::Db().Revision(), before);

    selt_unselect_all();
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);  // as a browser does
    Do("push part_attrib modify");
    db_part_s part;
    ASSERT_TRUE(models().ReadObjectRecord(beam, DB_PART, part));
    EXPECT_EQ(part.profile, "IPE300");
    Do("action Undo");
    // The undo has to keep the selection, or the next change would have nothing to work on.
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{beam}) << "for the next try";
    for (const char* dialog : {"part_attrib", "Move"}) drive::CloseFrame(dialog);
}

TEST_F(DrawingEditor, SelectsByClicksAndBands) {
    ASSERT_TRUE(IsEditing());
    const int mark = Click("MARK").id;
    EXPECT_EQ(Selected(), (drSelection_t{{mark, 0, GR_O_MARK}}));
    EXPECT_TRUE(dam_isactionenabled("DrawingDelete"));

    // The listing tells single dimensions, but a click selects the set they belong to, so the
    // expected number is looked up from the dimension.
    const int set = plana().GetDimensionSetOf(Click("DIMENSION", control).id);
    EXPECT_EQ(Selected(), (drSelection_t{{mark, 0, GR_O_MARK}, {set, 0, GR_O_DIM_SET}})) << "a dimension stands for its line";
    drive::Click(window, Find("MARK").x + 12, Find("MARK").y, 1, control);  // beside its handle
    EXPECT_EQ(Selected(), (drSelection_t{{set, 0, GR_O_DIM_SET}}));
    EXPECT_TRUE(dam_isactionenabled("AddDimensionPoint"));

    Do("option main_frame gr_sel_drawing_view 0");
    Do("option main_frame gr_sel_drawing_view 1");  // and nothing else: the part lies along its frame
    const int view = Click("DRAWING_VIEWS").id;
    EXPECT_EQ(Selected(), (drSelection_t{{view, 0, GR_O_DRAWING_VIEWS}}));
    Do("option main_frame gr_sel_all 1");
    drive::Click(window, 150, 100);
    EXPECT_TRUE(Selected().empty()) << "a click on nothing";
    EXPECT_FALSE(dam_isactionenabled("DrawingDelete"));

    const drFrame_s frame = plana().GetViewFrame(view);
    // The band reaches 15 beyond the view on the left and right and 20 below and above, hence the
    // 30 and 40 added to its size.
    const double x0 = frame.origin.x - 15, x1 = x0 + frame.width + 30, y0 = frame.origin.y - 20, y1 = y0 + frame.height + 40;
    drive::Drag(window, x0, y0, x1, y1);
    const size_t enclosed = Selected().size();
    EXPECT_GE(enclosed, 4u) << "view, part, mark and dimensions";
    // The same band stops in the middle of the view. What it only cuts, such as the view itself,
    // must not be taken.
    drive::Drag(window, x0, y0, frame.origin.x + frame.width / 2, y1);
    EXPECT_LT(Selected().size(), enclosed) << "only what lies inside";

    Do("option main_frame gr_sel_text 1");
    Do("option main_frame gr_sel_mark 0");
    Click("MARK");
    EXPECT_TRUE(Selected().empty()) << "marks are switched off";
    // Switches everything off and on again, so that no single switch changed above stays behind.
    Do("option main_frame gr_sel_all 0");
    Do("option main_frame gr_sel_all 1");
}

TEST_F(DrawingEditor, KeepsWhatIsSavedAndNothingElse) {
    // The files are compared before and after an edit that is given up. Undo and redo come
    // between, and the deletion is in force when the drawing is closed.
    const std::string before = Files();
    const auto marks = [] { return plana().GetObjectIds(GR_O_MARK).size(); };
    const size_t all = marks();
    Click("MARK");
    Do("action DrawingDelete");
    EXPECT_EQ(marks(), all - 1);
    Do("action Undo");
    EXPECT_EQ(marks(), all);
    Do("action Redo");
    EXPECT_EQ(marks(), all - 1);

    Do("action CloseDrawing");
    EXPECT_TRUE(IsEditing()) << "the question waits";
    // Closing only puts the question. It is the answer that closes the editor, here without
    // writing a file.
    Do("push gr_close_dr_editor_confirm_instance gr_close_save_dr_editor_no");
    EXPECT_FALSE(IsEditing());
    EXPECT_EQ(Files(), before);
    // The work area must be gone with the editor, or a later test could click into a window that
    // shows nothing.
    EXPECT_FALSE(daw_getworkareapointer(window));

    Open();
    EXPECT_EQ(marks(), all) << "given up";
    Click("MARK");
    Do("action DrawingDelete");
    Do("action SaveDrawing");
    Do("action CloseDrawing");
    EXPECT_FALSE(IsEditing()) << "nothing is unsaved, so nothing is asked";
    Open();
    EXPECT_EQ(marks(), all - 1);

    Drag("DIMENSION", 0, -15);
    Do("action CloseDrawing");
    // The check box is set before the button is pressed, because the answer reads it as the dialog
    // closes.
    Do("set gr_close_dr_editor_confirm_instance gr_close_save_dr_editor_freeze 1");
    Do("push gr_close_dr_editor_confirm_instance gr_close_save_dr_editor_yes");
    EXPECT_TRUE(plana().IsDrawingFrozen(plana().GetAllDrawingIds().front()));
}

TEST_F(DrawingEditor, OtherDistancesLeaveALineWhereItWasPutByHand) {
    // Moving the line by hand is what should exempt it from the new spacing. Its place after the
    // drag is the reference, not the one it was made with.
    Drag("DIMENSION", 0, -15);
    const Object_s dragged = Find("DIMENSION");
    const std::string before = applGetDrawingObjects();
    // The dialog is first filled from the drawing, so that modify changes nothing but the spacing.
    // The spacing is set in a dialog of its own, whose ok hands it back before modify applies it.
    for (const char* line :
         {"action SinglePartDrawingProperties", "push wdraw_dial get",
          "tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"",
          "push wdraw_dial gr_wdraw_dim", "set wdd_dial DimensionLinesSpacing 30", "push wdd_dial ok", "push wdraw_dial modify"})
        Do(line);
    ExpectMoved("DIMENSION", dragged, 0, 0);
    EXPECT_NE(applGetDrawingObjects(), before) << "the others follow";
}

TEST_F(DrawingEditor, SavesItsDrawingWithTheModel) {
    const auto marks = [] { return plana().GetObjectIds(GR_O_MARK).size(); };
    const size_t all = marks();
    Click("MARK");
    Do("action DrawingDelete");
    // The Save of the model's menu has to write the open drawing as well, so nothing may be
    // unsaved afterwards although SaveDrawing was never called.
    Do("menu edit_draw_menu File/Save");
    EXPECT_FALSE(plana().HasUnsavedChanges());
    const std::string saved = Files();
    // A second save with no edit between must not touch the files, which the unchanged times of
    // writing show.
    Do("menu edit_draw_menu File/Save");
    EXPECT_EQ(Files(), saved) << "a drawing without changes is not edited again";
    Do("action CloseDrawing");
    Open();
    EXPECT_EQ(marks(), all - 1);
}

TEST_F(DrawingEditor, ShowsTheOpenDrawingAsItWasMadeAnew) {
    const size_t marks = plana().GetObjectIds(GR_O_MARK).size();
    Click("MARK");
    Do("action DrawingDelete");
    // With 1 the drawing is made anew and the deleted mark returns. Compare the call with 0 in
    // WorkByHandOutlivesAFileThatWasMissingForAMoment, after which a deletion is kept.
    ASSERT_TRUE(gr_update_drawings_ex(1, plana().GetActiveDrawingId()));
    EXPECT_TRUE(IsEditing());
    EXPECT_EQ(plana().GetObjectIds(GR_O_MARK).size(), marks);
    // Saving and opening again shows that the editor held the new drawing and didn't write its old
    // contents over it.
    Do("action SaveDrawing");
    Do("action CloseDrawing");
    Open();
    EXPECT_EQ(plana().GetObjectIds(GR_O_MARK).size(), marks);
}

TEST_F(DrawingEditor, IsSavedWithTheModelBeforeAnotherOneOpens) {
    const auto marks = [] { return plana().GetObjectIds(GR_O_MARK).size(); };
    const size_t all = marks();
    const std::string folder = db_get_jobname().folder;
    Click("MARK");
    Do("action DrawingDelete");
    Do("action FileOpen");
    // This answer alone doesn't close anything. The drawing stays open until a model has been
    // chosen in the dialog.
    Do("push close_confirm_dialog close_confirm_save");
    EXPECT_TRUE(IsEditing()) << "the user may still change his mind";
    // The same model is opened again, so the drawing that was saved on the way can be looked at.
    Do("set OpenModelDialog ModelNameOptionMenu \"" + folder + '"');
    Do("push OpenModelDialog OpenModelOkButton");
    EXPECT_FALSE(IsEditing());
    Do("action DrawingList");
    Open();
    EXPECT_EQ(marks(), all - 1);

    Click("DIMENSION");
    Do("action DrawingDelete");
    Do("action SaveDrawing");
    Do("action FileOpen");
    EXPECT_TRUE(diaIsDialogDisplayed("OpenModelDialog")) << "without a question: all is saved";
    const auto dimensions = [] { return plana().GetObjectIds(GR_O_DIMENSION).size(); };
    const size_t left = dimensions();
    // The dialog was let through without a question, as everything was saved. An edit made while
    // it is open has to bring the question up when the button is pressed.
    Click("DIMENSION");
    Do("action DrawingDelete");
    // Prepares the answer before the button is pressed, because the question comes up within that
    // script line.
    Do("answer first 1");
    Do("push OpenModelDialog OpenModelOkButton");
    Do("action DrawingList");
    Open();
    EXPECT_EQ(dimensions(), left - 1) << "it asks about what was drawn beside the dialog";
}

TEST_F(DrawingEditor, BringsThePanelOfComponentsBackUnlessItWasClosed) {
    constexpr char panel[] = "ElementCatalogDialog";
    Do("action CloseDrawing");
    Do("action ComponentCatalog");
    Open();
    // CloseFrame tells whether there was such a frame to close, so false means that the panel
    // isn't displayed.
    EXPECT_FALSE(drive::CloseFrame(panel)) << "it gives way to the drawing";
    Do("action CloseDrawing");
    // This closes the panel as the user would, which is why it must not return after the next
    // drawing.
    EXPECT_TRUE(drive::CloseFrame(panel)) << "it is back";
    Open();
    Do("action CloseDrawing");
    EXPECT_FALSE(drive::CloseFrame(panel)) << "the user has closed it";
}

TEST_F(DrawingEditor, LeavesTheNextSessionItsToolbars) {
    // A toolbar without a VISIBLE value counts as shown. Only an explicit FALSE means hidden.
    const auto isShown = [] {
        const char* isVisible = nullptr;
        dao_getattributes(dao_findobject(diaGetMainFrameObject(), "toolbar", "qz_model1_toolbar", 0), {{"VISIBLE", &isVisible}});
        return !isVisible || std::string_view(isVisible) != "FALSE";
    };
    EXPECT_FALSE(isShown());
    // The callback takes the place of the end of the process, so that control comes back here and
    // the toolbars can be checked. It is removed right afterwards.
    vgSetVGApplicationExitCompleteCallback([](int) { return 0; });
    vgApplicationExit(0);  // as a script ends
    vgSetVGApplicationExitCompleteCallback(nullptr);
    EXPECT_TRUE(isShown());
}

TEST_F(DrawingEditor, EachEditorKeepsItsSwitches) {
    // Either kind of lock counts, as the numeric snap settings tell of both.
    const auto isOrtho = [] {
        dia_snap_numeric_values_t values;
        diaNumericSnapGetValues(&values);
        return values.lock_ortho || values.lock_semi_ortho;
    };
    Do("action CloseDrawing");
    const int snapsInModel = IsSnapModeActive();
    Open();
    // Toggles only if both editors happen to have the same state. From here on they differ, so a
    // mix-up between them would show.
    if (IsSnapModeActive() == snapsInModel) Do("callback acmdToggleBsnapState");
    dam_setcheckvalue("ortho_pick", 1);
    dia_ortho_snap_cb();
    Do("action CloseDrawing");
    EXPECT_EQ(IsSnapModeActive(), snapsInModel);
    EXPECT_FALSE(isOrtho());

    // In the model a filter is saved under a name and chosen. The drawing editor then resets its
    // own filter, and the model has to get its own back on closing.
    Do("action SelectionFilter");
    Do("set diaSelectObjectGroup saveas_file mine");
    Do("push diaSelectObjectGroup attrib_saveas");
    Do("push diaSelectObjectGroup dia_pa_ok");
    ASSERT_EQ(GetSelectionToolbarFilter(), "mine");
    Open();
    EXPECT_NE(IsSnapModeActive(), snapsInModel);
    EXPECT_TRUE(isOrtho());
    dam_setcheckvalue("ortho_pick", 0);
    ResetSelectionFilterToStandard();
    Do("action CloseDrawing");
    EXPECT_EQ(GetSelectionToolbarFilter(), "mine");

    diaSetSnapSettingsBits(1);
    Open();
    // Opens a drawing over the one that is open, without going back to the model. The snap bit set
    // in the model has to survive that, too.
    ASSERT_TRUE(gr_open_drawing(plana().GetActiveDrawingId(), true));
    // Written while a drawing is open, the file of the user must hold the model's snap settings
    // and not those of the editor.
    applWriteViewSetup();
    EXPECT_NE(readFile(db_get_project_directory_name() + "/qz_user." + applGetUserName()).find("\nPICK 1\n"), std::string::npos)
        << "the model's, also after one drawing has taken the place of another";
}

TEST_F(DrawingEditor, TheTitleBlockAndTheLabelsTellOfNewViews) {
    Do("action DetailView");
    constexpr int shift = 4;
    // The first click finds no view and is passed over. The other four make the detail: its
    // centre, its edge, the place of the label and the place of the new view.
    for (const auto& [x, y] : {std::pair{80, 30}, {80, 230}, {88, 230}, {95, 215}, {80, 100}}) drive::Click(window, x, y, 1, shift);
    Do("key 27");
    const Ids_t marks = plana().GetObjectIds(GR_O_DETAIL_MARK);
    ASSERT_EQ(marks.size(), 1u) << "the first point lay in no view";
    drView_s view;
    // The mark stores the number of the view that it made, and through it the label of that view
    // is reached.
    ASSERT_TRUE(plana().ReadRecord(plana().GetDetailMark(marks[0])->Fields().made_view, view));
    EXPECT_NE(plana().GetStoredText(view.label.value.tags[0].content).find("DETAIL "), std::string::npos);
    for (const char* line :
         {"action CreateRevisionMark", "set revision_dial gr_revh_mark C", "push revision_dial apply", "push revision_dial cancel"})
        Do(line);
    drive::Click(window, 200, 80, 1, shift);
    Do("key 27");
    const std::string shown = Picture();
    for (const char* line : {"action SaveDrawing", "action CloseDrawing"}) Do(line);
    Open();
    // The picture after opening is compared with the one shown before saving, so whatever was only
    // drawn and not stored would be missing.
    EXPECT_TRUE(Picture() == shown) << "also scales and revisions in the title block";
}

TEST_F(DrawingEditor, DragsWhatIsSelectedAndTakesItBack) {
    const std::string before = Picture();
    const Object_s mark = Drag("MARK", 25, -20);
    // The three drags are in different directions and stay in force together, so the sums further
    // down can tell them apart.
    ExpectMoved("MARK", mark, 25, -20);
    const Object_s line = Drag("DIMENSION", 3, -25);
    ExpectMoved("DIMENSION", line, 0, -25);  // it only goes out and in
    const std::string dragged = Picture();
    Do("action UnselectAll");
    // Selecting the line again draws its handles anew. If the earlier ones had stayed behind at
    // the old place, the pictures would differ.
    Click("DIMENSION");
    EXPECT_TRUE(Picture() == dragged) << "its handles have gone along";
    // This pair leaves only views to be picked, and switching gr_sel_all on ends that. Without it,
    // a click on the frame could take something that lies along it.
    Do("option main_frame gr_sel_drawing_view 0");
    Do("option main_frame gr_sel_drawing_view 1");
    const Object_s view = Drag("DRAWING_VIEWS", 12, -40);
    Do("option main_frame gr_sel_all 1");
    ExpectMoved("DRAWING_VIEWS", view, 12, -40);
    // The mark goes along with its view: 25 + 12 = 37 to the right, and -20 - 40 = -60 down.
    ExpectMoved("MARK", mark, 37, -60);
    // One undo for each of the three drags.
    for (int i = 0; i < 3; ++i) Do("action Undo");
    ExpectMoved("DIMENSION", line, 0, 0);
    // Handles would show in the picture, and there were none in the first one.
    Do("action UnselectAll");
    EXPECT_EQ(Picture() == before, true) << "not a pixel differs";
    for (int i = 0; i < 3; ++i) Do("action Redo");
    ExpectMoved("MARK", mark, 37, -60);
}

TEST_F(DrawingEditor, AViewTakesItsContentsAlongOnce) {  // also when they are selected with it
    // The view and its contents are all selected. The drag holds the mark, which must end 12 and
    // -40 away. Moved by itself and again with its view, it would be 24 and -80 away.
    grseSelectAll(false);
    std::map<std::string, Object_s> before;
    for (const char* kind : {"DRAWING_VIEWS", "MARK", "DIMENSION"}) before[kind] = Find(kind);
    const Object_s& from = before["MARK"];
    EXPECT_TRUE(drive::Drag(window, from.x, from.y, from.x + 12, from.y - 40));
    for (const auto& [kind, object] : before) ExpectMoved(kind, object, 12, -40);
}

TEST_F(DrawingEditor, ADraggedViewShowsItsPartsWhereTheUserWantsThat) {
    constexpr char option[] = "QZ_VISUALIZE_VIEW_CONTENT_WHEN_DRAGGING";
    Do("option main_frame gr_sel_all 0");
    Do("option main_frame gr_sel_drawing_view 1");
    std::string during[2], after[2];
    for (const bool isOn : {false, true}) {
        optOptions_c::Get().SetBool(option, isOn);
        const Object_s view = Click("DRAWING_VIEWS");
        const fenestra::WorldPoint_s from{view.x, view.y}, to{view.x + 12, view.y - 40};
        // The button is pressed and the pointer moved, but not released, so the picture below
        // catches the drag halfway.
        ASSERT_TRUE(fenestra::PressPointer(window, from, 1, 0) && fenestra::MovePointer(window, to, 0));
        during[isOn] = Picture();
        fenestra::ReleasePointer(window, to, 1, 0);
        // The option may only change what is seen during the drag. Once the button is released,
        // both ways must give the same picture.
        after[isOn] = Picture();
        Do("action Undo");
        Do("action UnselectAll");
    }
    // Options outlast the test, so this one goes back to its default.
    optOptions_c::Get().ResetToDefault(option);
    Do("option main_frame gr_sel_all 1");
    EXPECT_FALSE(during[0] == during[1]);
    EXPECT_TRUE(after[0] == after[1]) << "nothing of it stays";
}

TEST_F(DrawingEditor, OptionsFixWhatIsDraggedAndAskBeforeClosing) {
    constexpr const char* names[] = {"QZ_CHANGE_DRAGGED_DIMENSIONS_TO_FIXED", "QZ_CHANGE_DRAGGED_VIEWS_TO_FIXED",
                                     "QZ_ALWAYS_CONFIRM_SAVE_WHEN_CLOSING_DRAWING", "QZ_DO_NOT_CREATE_ASSEMBLY_DRAWINGS_FOR_LOOSE_PARTS"};
    // Adds up the modes of the dimensions and the flags of the views. The mode needn't be 1, so
    // the first sum is only compared with zero, while the one view gives exactly 0 or 1.
    const auto fixedOnes = [] {  // dimensions and views
        std::pair<int, int> count;
        for (const int id : plana().GetObjectIds(GR_O_DIMENSION)) count.first += plana().GetDimension(id)->Dimension().placing.mode;
        for (const int id : plana().GetViews()) count.second += plana().GetViewObject(id, 0)->Fields().fixed;
        return count;
    };
    // The round with the options off comes first, because the one with them on leaves its
    // dimensions and view fixed.
    for (const bool isOn : {false, true}) {
        for (const char* name : names) optOptions_c::Get().SetBool(name, isOn);
        Drag("DIMENSION", 0, -15);
        Do("option main_frame gr_sel_drawing_view 0");
        Do("option main_frame gr_sel_drawing_view 1");
        Drag("DRAWING_VIEWS", 12, -40);
        Do("option main_frame gr_sel_all 1");
        EXPECT_EQ(fixedOnes().first > 0, isOn);
        EXPECT_EQ(fixedOnes().second, isOn);
        Do("action SaveDrawing");
        Do("action CloseDrawing");
        // Everything has been saved by now. With the option on the question comes all the same and
        // the editor waits for an answer.
        EXPECT_EQ(IsEditing(), isOn);
        if (isOn) Do("push gr_close_dr_editor_confirm_instance gr_close_save_dr_editor_no");
        Do("action SelectAll");
        EXPECT_EQ(gr_selected_for_drawings(drawings::KIND_ASSEMBLY).empty(), isOn) << "the beam stands for itself";
        Do("action UnselectAll");
        // Gives the second round its drawing. After that round it stays closed.
        if (!isOn) Open();
    }
    for (const char* name : names) optOptions_c::Get().SetBool(name, false);
}

TEST_F(DrawingEditor, KeepsEditsByHandWhileTheBeamGrows) {
    const int beam = plana().GetModelObject(Find("DRAWING_PART").id);
    // Both are moved by hand before the beam grows. Their old places are kept, so the offsets can
    // be checked against the drawing that is updated later.
    const Object_s mark = Drag("MARK", 25, -40), line = Drag("DIMENSION", 0, -15);
    constexpr int shift = 4;  // picks anywhere
    for (const char* action : {"CreateText", "CreateSymbol"}) {
        Do(std::string("action ") + action);
        drive::Click(window, 100, 120, 1, shift);
        Do("key 27");
    }
    const Object_s text = Find("TEXT");
    EXPECT_NEAR(text.x, 100, 2);
    EXPECT_NEAR(text.y, 120, 2);
    const size_t texts = plana().GetObjectIds(GR_O_TEXT).size();
    // A symbol is stored as an object of the same type as a text, so one text and one symbol make
    // two.
    ASSERT_EQ(texts, 2u);
    Do("action UnselectAll");  // the new text, whose properties ask what it is to say
    // With Ctrl a drag copies what is selected. Nothing is, so the number of texts must stay the
    // same.
    drive::Drag(window, text.x, text.y, text.x + 50, text.y, 1, control);
    EXPECT_EQ(plana().GetObjectIds(GR_O_TEXT).size(), texts) << "nothing was selected";
    Click("TEXT");
    drive::Drag(window, text.x, text.y, text.x + 50, text.y, 1, control);
    EXPECT_EQ(plana().GetObjectIds(GR_O_TEXT).size(), texts + 1) << "a copy";

    Do("action SaveDrawing");
    Do("action CloseDrawing");
    ASSERT_FALSE(IsEditing());
    // The beam is lengthened in the model while the drawing is closed. It has to be committed and
    // numbered before the drawing is opened and brought up to date.
    coPart_c part;
    ASSERT_TRUE(part.Select(beam));
    part.SetPoints({0, 0, 0}, {6500, 0, 0});
    ASSERT_TRUE(part.Modify());
    models().CommitChanges();
    Do("action NumberModified");
    Open();
    ASSERT_TRUE(IsEditing());
    EXPECT_NE(std::string(applGetDrawingObjects()).find("6500"), std::string::npos) << applGetDrawingObjects();
    // The moves by hand are checked against the places before the first drag, so an update that
    // put the objects back to their automatic places would fail.
    ExpectMoved("MARK", mark, 25, -40);
    ExpectMoved("DIMENSION", line, 0, -15);
    ExpectMoved("TEXT", text, 0, 0);
    EXPECT_EQ(plana().GetObjectIds(GR_O_TEXT).size(), texts + 1);
}

TEST_F(DrawingEditor, ANewTextAsksWhatItIsToSay) {
    // The text is the last column of a listing line. Asking for the two spaces before it and the
    // line break after it keeps longer texts from matching.
    const auto isShown = [](const std::string& text) {
        return std::string(applGetDrawingObjects()).find("  " + text + '\n') != std::string::npos;
    };
    constexpr int shift = 4;  // picks anywhere
    const auto place = [&](double x) {
        Do("action CreateTextWithLeader");
        drive::Click(window, x, 120, 1, shift);
    };
    place(100);
    Do("set text_dial text_io \"Cut on site\"");
    // Modify changes only the text that was just placed. The ok further down also sets what later
    // texts will say, so the third one is placed without the dialog.
    Do("push text_dial modify");
    EXPECT_TRUE(isShown("Cut on site") && !isShown("text")) << applGetDrawingObjects();
    place(150);
    Do("set text_dial text_io \"Weld on site\"");
    Do("push text_dial ok");  // for all that come from now on
    place(200);
    Do("key 27");
    EXPECT_FALSE(diaIsDialogDisplayed("text_dial"));
    EXPECT_TRUE(isShown("Weld on site")) << applGetDrawingObjects();
    // Puts the preset text back to what it was, as it would otherwise reach the texts of other
    // tests.
    for (const char* line : {"action TextProperties", "set text_dial text_io text", "push text_dial ok"}) Do(line);
}

TEST_F(DrawingEditor, ASectionReachesAsFarAsItsBoxIsPulled) {
    constexpr int shift = 4;
    drSelection_t made;
    // The extent in z of the new view's box is its depth in model units.
    const auto depth = [&] {
        const drBox_s box = plana().GetViewObject(made.at(0).id, 0)->GetExtrema();
        return box.max.z - box.min.z;
    };
    for (const int corner : {82, 75}) {  // beside the line, and on its other side
        Do("action CutView");
        for (const auto& [x, y] : {std::pair{80, 258}, {80, 203}, {corner, 255}, {100, 205}, {200, 100}}) {
            Do("option main_frame gr_free_tb 1");
            drive::Click(window, x, y, 1, shift);
        }
        Do("key 27");
        made = Selected();
        // The depth runs from the cutting line at x = 80 or from the picked corner, whichever lies
        // further back, to 100, in a scale of 1:5. For 82 it is 5 * 20 = 100 and for 75 it is 5 *
        // 25 = 125.
        EXPECT_NEAR(depth(), 5 * (100 - std::min(corner, 80)), 5);
    }
    const double before = depth();
    drive::Drag(window, 100, 205, 150, 205);  // a handle of its box, where it was cut
    // Pulling the handle from 100 to 150 adds 50 on the sheet and so 5 * 50 = 250 in the model.
    EXPECT_NEAR(depth(), before + 250, 5) << "50 mm in a scale of 1:5";
    Do("action Undo");
    EXPECT_DOUBLE_EQ(depth(), before);
}

TEST_F(DrawingEditor, AViewThatCannotBeMadeLeavesNothingToUndoOrSave) {
    constexpr int shift = 4;
    for (const char* action : {"CutView", "DetailView", "ViewFromView"}) {
        Do(std::string("action ") + action);
        // All picks fall on the same point, so the line, box or circle has no size and no view can
        // come of it. A command that had already stored something would show up as an unsaved
        // change.
        for (int i = 0; i < 5; ++i) drive::Click(window, 80, 230, 1, shift);  // without any extent
        Do("key 27");
        EXPECT_FALSE(plana().HasUnsavedChanges()) << action;
    }
}

TEST_F(DrawingEditor, ACurvedSectionIsReshapedWhereItWasCut) {
    Do("action CurvedCutView");
    constexpr int shift = 4;
    for (const auto& [x, y] : {std::pair{40, 230}, {80, 235}, {120, 230}, {80, 225}, {80, 245}, {100, 100}}) {
        Do("option main_frame gr_free_tb 1");
        drive::Click(window, x, y, 1, shift);
    }
    Do("key 27");
    // The view just made has the highest number. Its curve holds the first three points clicked,
    // which is why three are expected.
    const int view = std::ranges::max(plana().GetViews(false));
    const auto curve = [=] { return plana().GetViewObject(view, 0)->GetCurvePoints(); };
    const std::vector<Vector_c> before = curve();
    ASSERT_EQ(before.size(), 3u);
    const auto mark = [] { return plana().GetSectionMark(plana().GetObjectIds(GR_O_SECTION_MARK).front())->GetSectionStart(); };
    const Vector_c start = mark();

    Do("option main_frame gr_sel_drawing_view 0");
    Do("option main_frame gr_sel_drawing_view 1");
    const drFrame_s frame = plana().GetViewFrame(view);
    // A click on the lower edge of the frame selects the new view, and with it the handles at the
    // place where it was cut.
    drive::Click(window, frame.origin.x + frame.width / 2, frame.origin.y);
    drive::Drag(window, 40, 230, 38, 238);
    // The point moves by 2 and 8 on the sheet, about 8.2. In a scale of 1:5 that is about 41 in
    // the model, just over the limit.
    EXPECT_GT(geometry::Distance(curve()[0], before[0]), 40) << "the arc is wider";
    EXPECT_GT(geometry::Distance(mark(), start), 40) << "and its mark follows";
    Do("action Undo");
    EXPECT_EQ(curve(), before);
    Do("option main_frame gr_sel_all 1");
    Do("option main_frame gr_free_tb 0");
}

TEST_F(DrawingEditor, PartsCanBeHidden) {
    const int part = Click("DRAWING_PART").id;
    // Reads the record anew at each call, so each check sees what the last command stored.
    const auto hidden = [part] { return plana().GetPart(part)->Fields().hidden; };
    Do("action DrawingHide");
    EXPECT_EQ(hidden(), DR_HIDDEN_IN_VIEW);
    Do("action Undo");
    EXPECT_EQ(hidden(), 0u);
    // The suffix makes DrawingHide and DrawingHideEverywhere out of the same lines, and likewise
    // for unhiding.
    for (const char* where : {"", "Everywhere"}) {
        Click("DRAWING_PART");
        Do(std::string("action DrawingHide") + where);
        EXPECT_NE(hidden(), 0u);
        // The command for unhiding starts from this selection, so a selected dimension has to be
        // enough to bring the part back.
        Click("DIMENSION");  // the hidden part can't be picked any more
        Do(std::string("action DrawingUnhide") + where);
        EXPECT_EQ(hidden(), 0u);
    }
}

TEST_F(DrawingEditor, TheKeysOfTheModelMeanTheOpenDrawing) {
    const size_t parts = productmodel::Structural().ObjectIds(DB_PART).size();
    const int mark = Click("MARK").id;
    constexpr int deleteKey = 46;
    // The first press deletes only the selected mark. The count of parts taken before it is
    // compared at the end, as the same key deletes parts in the model.
    drive::Key(deleteKey, true);
    EXPECT_FALSE(plana().IsValidObject(mark));
    Do("action Undo");
    EXPECT_TRUE(plana().IsValidObject(mark));

    // Ctrl is held while A is pressed and then let go, as it would otherwise turn the next key
    // into a shortcut.
    drive::HoldKey(17, true);
    drive::Key(65, true);
    drive::HoldKey(17, false);
    EXPECT_GT(Selected().size(), 3u);
    drive::Key(deleteKey, true);
    EXPECT_FALSE(plana().IsValidObject(mark));
    // Everything in the drawing was selected and deleted, and the model must still have all its
    // parts.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts);
}

TEST_F(DrawingEditor, TheEndOfADimensionLineIsPulledAlone) {
    const Object_s line = Click("DIMENSION");
    // Fetches the object again at each call, since a drag or an undo changes the stored one. The
    // result is null if it isn't a straight dimension, which the assertion below excludes.
    const auto dimension = [&] {
        auto object = plana().GetObjectById(line.id);
        return std::unique_ptr<drStraightDimension_c>(dynamic_cast<drStraightDimension_c*>(object.release()));
    };
    ASSERT_TRUE(dimension());
    const auto endOnSheet = [&] {
        // The scope makes the dimension's own view the current one while its end point is
        // projected, before the result is taken to the sheet.
        const drawings::ViewScope view(dimension()->GetViewId());
        return plana().GroupToSheet(plana().ProjectPoint(dimension()->GetEndPoint()));
    };
    const Vector_c end = endOnSheet();
    const double distance = dimension()->GetDistance();
    drive::Click(window, end.x, end.y);
    drive::Drag(window, end.x, end.y, end.x + 20, end.y + 9);
    // Of the drag by 20 and 9 only the part along the line counts. The end reaches 20 further, and
    // the distance of the line stays as it was.
    EXPECT_NEAR(dimension()->GetEndReach(2), 20, 1);
    EXPECT_DOUBLE_EQ(dimension()->GetDistance(), distance);
    Do("action Undo");
    EXPECT_EQ(dimension()->GetEndReach(2), 0);
}

TEST_F(DrawingEditor, SectionsGetLettersOfTheirOwn) {
    constexpr int shift = 4;
    for (const int x : {80, 120}) {
        Do("action CutView");
        // The y values and the offsets from x are the same for both sections, so they differ only
        // in where they cut.
        for (const auto& [dx, y] : {std::pair{0, 258}, {0, 203}, {-5, 255}, {20, 205}, {0, 100}}) drive::Click(window, x + dx, y, 1, shift);
        Do("key 27");
    }
    const auto letters = [] {
        std::string text;
        // Puts the labels together in the order of the objects, so "AB" tells both the letters and
        // which mark has which.
        for (const int id : plana().GetObjectIds(GR_O_SECTION_MARK)) {
            drSectionMark_s mark;
            plana().ReadRecord(id, mark);
            text += mark.label_text;
        }
        return text;
    };
    EXPECT_EQ(letters(), "AB");
    grseClearSelection();
    ASSERT_TRUE(grseSelectObjects(Ids_t{plana().GetObjectIds(GR_O_SECTION_MARK).back()}));
    Do("action acmd_display_selected_drawing_object_dialog");
    // A name replaces the letter of the second mark only. Emptying the field gives it its B again,
    // so the letter must have been kept for it.
    for (const char* name : {"Roof", ""}) {
        EXPECT_TRUE(drive::Type("csym_dial", "label_text", name)) << drive::Dump("csym_dial");
        Do("push csym_dial modify");
        EXPECT_EQ(letters(), *name ? "ARoof" : "AB") << "without a name it is told by its letter";
    }

    drSectionMark_s first;
    plana().ReadRecord(plana().GetObjectIds(GR_O_SECTION_MARK).front(), first);
    grseClearSelection();
    ASSERT_TRUE(grseSelectObjects(Ids_t{first.made_view}));
    Do("action DrawingDelete");
    // Deleting the view takes its mark along. The other one keeps its B until renumbering gives it
    // the free A.
    EXPECT_EQ(letters(), "B");
    Do("action RenumberSectionViews");
    EXPECT_EQ(letters(), "A");
    // The first undo takes back the renumbering and the second the deletion, so the two have to be
    // separate steps.
    Do("action Undo");
    EXPECT_EQ(letters(), "B") << "the deletion is a step of its own";
    Do("action Undo");
    EXPECT_EQ(letters(), "AB");

    first.drawing = 1;  // the view moves there, and is called A there, too
    plana().WriteRecord(first);
    grseClearSelection();
    ASSERT_TRUE(grseSelectObjects(Ids_t{first.made_view}));
    Do("action DrawingDelete");
    Do("action RenumberSectionViews");
    EXPECT_EQ(letters(), "AB");
}

TEST_F(DrawingEditor, WorkByHandOutlivesAFileThatWasMissingForAMoment) {
    const size_t all = plana().GetObjectIds(GR_O_MARK).size();
    Click("MARK");
    for (const char* action : {"DrawingDelete", "SaveDrawing", "CloseDrawing"}) Do(std::string("action ") + action);
    const int drawing = plana().GetAllDrawingIds().front();
    db_drawing_c_tag entry;
    ASSERT_TRUE(plana().ReadDrawingEntry(drawing, entry));
    const std::string file = db_get_project_directory_name() + "/drawings/" + entry.file;
    // Hides the file of the saved drawing, so that opening fails, and then puts it back unchanged.
    std::filesystem::rename(file, file + ".away");
    EXPECT_FALSE(gr_open_drawing(drawing, true));
    std::filesystem::rename(file + ".away", file);
    const int counted = plana().GetDrawingsSinceAutosave();
    EXPECT_TRUE(gr_update_drawings_ex(0, drawing));
    // The update counts as one more drawing since the last autosave, and the drawing must not be
    // left marked as empty by the failed opening.
    EXPECT_EQ(plana().GetDrawingsSinceAutosave(), counted + 1);
    EXPECT_FALSE(plana().GetDrawingStatus(drawing) & drawings::STATUS_EMPTY);
    Open();
    // The deleted mark is still missing, so the update built on the saved file and didn't start
    // from nothing.
    EXPECT_EQ(plana().GetObjectIds(GR_O_MARK).size(), all - 1);
}

TEST_F(DrawingEditor, DrawingsOfPartsThatSwapTheirMarksSwapTheirNames) {
    for (const char* line : {"action CloseDrawing", "action CreateBeam", "keyin 0,3000,0", "keyin 5000,3000,0", "action NumberModified",
                             "action SelectAll", "action CreateSinglePartDrawings"})
        Do(line);
    const Ids_t ids = plana().GetAllDrawingIds();
    ASSERT_EQ(ids.size(), 2u);
    const std::string names[] = {plana().GetDatabaseNameOfDrawing(ids[0]), plana().GetDatabaseNameOfDrawing(ids[1])};
    // The names are exchanged by way of a third one, so that at no moment two drawings have the
    // same name.
    plana().ReRegisterDrawing(ids[0], "aside", drawings::KIND_SINGLE_PART);
    plana().ReRegisterDrawing(ids[1], names[0], drawings::KIND_SINGLE_PART);
    plana().ReRegisterDrawing(ids[0], names[1], drawings::KIND_SINGLE_PART);
    // The registered names no longer fit the parts that the drawings show. This call has to notice
    // that and give each drawing its first name again.
    plana().AfterNumbering();
    EXPECT_TRUE(gr_update_drawings_ex(0, ids[0]));
    for (const int i : {0, 1}) {
        EXPECT_EQ(plana().GetDatabaseNameOfDrawing(ids[i]), names[i]);
        EXPECT_FALSE(plana().GetDrawingStatus(ids[i]) & drawings::STATUS_MARK_CHANGED);
    }
}

TEST_F(DrawingEditor, ANoteGoesOnPointingToItsPart) {
    const Object_s part = Find("DRAWING_PART");
    Do("action CreateNoteWithLeader");
    // The first click, on the part, sets where the leader points, and the second sets where the
    // text stands.
    drive::Click(window, part.x, part.y);
    drive::Click(window, part.x + 20, part.y - 60);
    Do("key 27");
    const Object_s note = Find("TEXT");
    ASSERT_EQ(plana().GetAssociatedObject(note.id), part.id);
    // The leader is a child of the note. Its last point is at the part and its first one at the
    // text.
    const auto leader = [&] {
        drLeaderLine_s line;
        const Ids_t lines = grdbRelation_c::GetIDsOfChildren(note.id, GR_O_LEADERLINE);
        EXPECT_TRUE(!lines.empty() && plana().ReadRecord(lines[0], line) && !line.points.empty());
        return line;
    };
    const Vector_c end = leader().points.back(), start = leader().points.front();
    Click("TEXT");
    Do("action DrawingMove");
    drive::Click(window, 210, 90);
    drive::Click(window, 220, 80);
    ExpectMoved("TEXT", note, 10, -10);
    // The text was moved by 10 and -10. The leader's first point has to follow it while the last
    // one stays exactly at the part.
    EXPECT_EQ(leader().points.back(), end);
    EXPECT_NE(leader().points.front(), start);
}

TEST_F(DrawingEditor, OpensWhereTheOptionsWantIt) {
    const std::map<std::string, int> place{{"QZ_DRAWING_SHEET_POSITION_X", 40},
                                           {"QZ_DRAWING_SHEET_POSITION_Y", 30},
                                           {"QZ_DRAWING_SHEET_WIDTH", 640},
                                           {"QZ_DRAWING_SHEET_HEIGHT", 480}};
    // The options are read when the window is opened, so the one from the constructor has to be
    // closed first.
    gr_close_drawing_and_editor();
    for (const auto& [option, value] : place) optOptions_c::Get().SetInt(option, value);
    Open();
    int x = 0, y = 0, width = 0, height = 0;
    daf_getframelocation(window, &x, &y);
    daf_getframesize(window, &width, &height);
    EXPECT_EQ((std::array{x, y, width, height}), (std::array{40, 30, 640, 480}));
    // The values would otherwise outlast the test and place the windows of later ones, too.
    for (const auto& [option, value] : place) optOptions_c::Get().SetInt(option, -1);
}

TEST_F(DrawingEditor, AHandleIsGrabbedInItsMiddle) {
    Do("action DrawLine");
    drive::Click(window, 40, 60);
    drive::Click(window, 70, 60);
    Do("key 27");
    const int line = Click("GRAPHIC_OBJECT").id;
    // The line is already selected. This click takes the handle at its end, so that the drag pulls
    // this end and not the whole line.
    drive::Click(window, 70, 60);
    drive::Drag(window, 70, 60, 75, 75);
    drGraphic_s record;
    ASSERT_TRUE(plana().ReadRecord(line, record));
    // The first end must still be at 60. Had the whole line been moved, it would be at 75 like the
    // other.
    EXPECT_NEAR(record.points.front().point.y, 60, 0.3);
    EXPECT_NEAR(record.points.back().point.y, 75, 0.3);
}

TEST_F(DrawingEditor, ALevelMarkTellsTheLevelToWhichItsArrowIsPulled) {
    const Object_s part = Find("DRAWING_PART");
    const double x = part.x + 10, y = part.y, down = 15;
    Do("option main_frame gr_free_tb 1");
    Do("action CreateLevelMark");
    drive::Click(window, x, y);
    Do("key 27");
    const auto mark = plana().GetText(Click("TEXT").id);
    const double before = mark->Fields().level;
    drive::Click(window, x, y);  // its handle
    drive::Drag(window, x, y, x, y - down);
    // The object keeps the fields from when it was read, so it has to be read again after the
    // drag.
    ASSERT_TRUE(mark->Select(mark->GetId()));
    const double scale = plana().GetViewScale(mark->GetViewId()), arrow = mark->Fields().first.x;
    // The arrow goes down 15 on the sheet, and the level falls by 15 times the scale of the view,
    // which would be 75 at 1:5.
    EXPECT_NEAR(mark->Fields().level, before - down * scale, 2);

    constexpr int shift = 4, aside = 20;
    Do("action UnselectAll");
    Drag("TEXT", aside, 0, shift);
    ASSERT_TRUE(mark->Select(mark->GetId()));
    // The arrow's place is kept in the coordinates of the view, so the 20 on the sheet are
    // multiplied by its scale here as well.
    EXPECT_NEAR(mark->Fields().first.x, arrow + aside * scale, 2 * scale) << "with Shift the arrow comes along";
    Do("option main_frame gr_free_tb 0");  // other tests of this process snap
}

TEST_F(DrawingEditor, WithCtrlASnapshotAlsoStandsInTheModelsViews) {
    // The drawing is closed and only selected in the list, so the snapshot has to be made from its
    // saved file.
    for (const char* line : {"action SaveDrawing", "action CloseDrawing", "view3d", "select Drawing_selection dia_draw_select_list 1"})
        Do(line);
    const auto picture = [] { return Picture("View_02 window_1"); };
    const std::string before = picture();
    constexpr int controlKey = 17;
    // The callback asks for the state of the key and isn't told about it, so the key is set as
    // held around the call and released at once.
    os::SetKeyState(controlKey, true);
    Do("callback grdrShowPreviewDrawingCB");
    os::SetKeyState(controlKey, false);
    EXPECT_FALSE(picture() == before);
    // Closing the preview has to take the snapshot out of the model's view as well, so the first
    // picture must return.
    Do("close PreviewWindow_UniqueName435345");
    EXPECT_TRUE(picture() == before);
}

TEST_F(DrawingEditor, ADragThatIsCancelledChangesNothing) {
    const std::string before = Picture();
    const Object_s mark = Click("MARK");
    // Turns a place on the sheet into pixels for raw pointer events. Pixels count downwards from
    // the top, hence area[3] - y. With a visible width of 400 shown in 800 pixels, a place 100
    // from the left edge is at pixel 200.
    const auto point = [&](drive::PointerInput_s::Kind_e kind, double x, double y) {
        double area[4];
        int width = 0, height = 0;
        daw_getworkareacoordinates(window, area);
        daw_getworkareasize(window, &width, &height);
        drive::PointerInput_s input;
        input.kind = kind;
        input.button = 1;
        input.x = static_cast<int>((x - area[0]) / (area[2] - area[0]) * width);
        input.y = static_cast<int>((area[3] - y) / (area[3] - area[1]) * height);
        EXPECT_TRUE(drive::Pointer(window, input));
    };
    point(drive::PointerInput_s::Press, mark.x, mark.y);
    // The mouse moves twice before anything is cancelled, so the drag has really begun and the
    // mark is shown away from its place.
    point(drive::PointerInput_s::Move, mark.x + 20, mark.y - 20);
    point(drive::PointerInput_s::Move, mark.x + 40, mark.y - 40);
    EXPECT_NE(Picture(), before) << "it follows the mouse";
    Do("key 27");
    // The button comes up only after the key has ended the drag, and this late release must not
    // move the mark after all.
    point(drive::PointerInput_s::Release, mark.x + 40, mark.y - 40);
    Do("action UnselectAll");
    ExpectMoved("MARK", mark, 0, 0);
    EXPECT_TRUE(Picture() == before);
}

TEST_F(DrawingEditor, GivesAViewPropertiesOfItsOwn) {
    // Views whose type is 0 are left out. One view with hidden lines on, in a scale of 1:5, is
    // told as "1 1:5|".
    const auto told = [] {  // hidden lines and scale of each view
        std::string all;
        for (const int id : plana().GetViews()) {
            drView_s view;
            plana().ReadRecord(id, view);
            if (view.view_type) all += std::to_string(view.parts.value.draw_hidden) + " 1:" + std::to_string(int(view.scale)) + '|';
        }
        return all;
    };
    const std::string before = told();
    Do("option main_frame gr_sel_drawing_view 0");
    Do("option main_frame gr_sel_drawing_view 1");
    const Object_s view = Click("DRAWING_VIEWS");
    const std::string picture = Picture();
    ASSERT_TRUE(drive::DoubleClick(window, view.x, view.y));
    Do("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Objects/Part\"");
    Do("set view_dial vp.draw_hidden No");
    system.Press("view_dial", "modify");
    EXPECT_EQ(told(), "0 1:5|");
    EXPECT_TRUE(Picture() == picture) << "it stays selected, and a beam from the front hides nothing";

    // The field is set to something that the view doesn't have, so that get has to fetch the
    // stored value to show No again.
    Do("set view_dial vp.draw_hidden Yes");
    system.Press("view_dial", "get");
    EXPECT_EQ(drive::Text("view_dial", "vp.draw_hidden"), "No");
    Do("action Undo");
    EXPECT_EQ(told(), before);
    EXPECT_TRUE(Picture() == picture);

    Do("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Attributes\"");
    Do("set view_dial gr_view_scale 0");
    // A scale of 0 would leave the view without a size, so the modification has to be refused and
    // nothing may change.
    system.Press("view_dial", "modify");
    EXPECT_EQ(told(), before) << "refused";
    Do("set view_dial gr_view_scale 10");
    system.Press("view_dial", "modify");
    // Hidden lines are on again after the undo, and only the scale is new.
    EXPECT_EQ(told(), "1 1:10|");
    system.Press("view_dial", "cancel");
    Do("option main_frame gr_sel_all 1");
}

TEST_F(DrawingEditor, ASheetGrowsForTheScaleOfItsView) {
    const auto width = [] {
        drExtents_s sheet;
        EXPECT_TRUE(plana().GetDrawingExtents(sheet));
        return sheet.width;
    };
    const double before = width();
    Do("option main_frame gr_sel_drawing_view 0");
    Do("option main_frame gr_sel_drawing_view 1");
    const Object_s view = Click("DRAWING_VIEWS");
    ASSERT_TRUE(drive::DoubleClick(window, view.x, view.y));
    Do("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Attributes\"");
    // From 1:5 to 1:2 the view grows by 5 / 2 = 2.5 times, more than the sheet has room for.
    Do("set view_dial gr_view_scale 2");
    system.Press("view_dial", "modify");
    system.Press("view_dial", "cancel");
    EXPECT_GT(width(), 1.3 * before);
    // The sheet must be wide enough for all that stands on it, not merely wider than before.
    EXPECT_TRUE(plana().GetViewsBeyondSheet().empty());
    Do("option main_frame gr_sel_all 1");
}

TEST_F(DrawingEditor, ADoubleClickIntoTheModelOpensNoDialogOfTheDrawing) {
    // The place is on the beam, in the middle of its length, so the double click does hit
    // something that has properties.
    ASSERT_TRUE(drive::DoubleClick("View_01 window_1", 3000, 0));
    vgRunScriptLine("dialogs", [](const char* text) { EXPECT_EQ(std::string(text).find("draw_dial"), std::string::npos) << text; });
}

TEST_F(DrawingEditor, ModifyReachesTheSelectedObjectsOfItsKind) {
    constexpr int shift = 4;
    for (const int x : {60, 160}) {
        Do("action CreateText");
        drive::Click(window, x, 120, 1, shift);
        Do("key 27");
    }
    const auto height = [](int id) {
        drText_s text;
        EXPECT_TRUE(plana().ReadRecord(id, text));
        return text.height;
    };
    const Object_s text = Find("TEXT");
    const Ids_t texts = plana().GetObjectIds(GR_O_TEXT);
    // The listing and the list of numbers needn't have the same order, so the text that isn't
    // selected is found by comparing.
    const int other = texts[0] == text.id ? texts[1] : texts[0];
    const double before = height(other);
    drive::DoubleClick(window, text.x, text.y);
    // With Ctrl the line of dimensions joins the text in the selection. The text dialog has to
    // pass over it without failing or unselecting it.
    Click("DIMENSION", control);
    ASSERT_EQ(Selected().size(), 2u) << "a text and a line of dimensions";
    Do("set text_dial height 9");
    Do("push text_dial modify");
    EXPECT_DOUBLE_EQ(height(text.id), 9);
    // The text that wasn't selected shows that modify doesn't reach each text of the drawing.
    EXPECT_DOUBLE_EQ(height(other), before);
    EXPECT_EQ(Selected().size(), 2u);
    Do("action Undo");
    EXPECT_DOUBLE_EQ(height(text.id), before);
}

TEST_F(DrawingEditor, TypedPositionsCountOnTheSheet) {
    // The @ counts from the last point: 200 + 30 gives an end at 230, 60. The listing tells the
    // middle, so x is 215.
    for (const char* line : {"action DrawLine", "keyin 200,60", "keyin @30,0", "key 27"}) Do(line);
    const Object_s line = Find("GRAPHIC_OBJECT");
    EXPECT_NEAR(line.x, 215, 0.1);
    EXPECT_NEAR(line.y, 60, 0.1);

    Do("action DrawLine");
    drive::Click(window, 100, 100);
    // The pointer only gives the direction, here straight up from 100, 100. The typed 20 then ends
    // the line at y = 120 and not at the pointer.
    fenestra::MovePointer(window, {100, 150}, 0);
    Do("keyin 20");
    drGraphic_s upright;
    ASSERT_TRUE(plana().ReadRecord(std::ranges::max(plana().GetObjectIds(GR_O_GRAPHIC_OBJECT)), upright));
    EXPECT_NEAR(upright.points.back().point.y, 120, 0.1) << "a distance towards the pointer";
}

TEST_F(DrawingEditor, MovesAndCopiesWhereTheUserClicks) {
    Do("action DrawLine");
    drive::Click(window, 200, 60);
    drive::Click(window, 230, 60);
    Do("key 27");
    const Object_s line = Click("GRAPHIC_OBJECT");
    Do("action DrawingMove");
    // The two clicks define the move by their difference, 10 and 15. They don't have to touch the
    // line.
    drive::Click(window, 210, 90);
    drive::Click(window, 220, 105);  // nothing is near, and "any position" is off
    ExpectMoved("GRAPHIC_OBJECT", line, 10, 15);

    Do("action DrawingCopyRotate");
    drive::Click(window, 240, 120);
    Do("set grCopyRotate angle 90");
    Do("set grCopyRotate no_of_copies 3");
    Do("push grCopyRotate apply");
    // Three copies and the line itself make four. All copies go with a single undo, although they
    // were made by one press.
    EXPECT_EQ(plana().GetObjectIds(GR_O_GRAPHIC_OBJECT).size(), 4u);
    Do("push grCopyRotate cancel");
    Do("action Undo");
    EXPECT_EQ(plana().GetObjectIds(GR_O_GRAPHIC_OBJECT).size(), 1u) << "one deed";
}

TEST_F(DrawingEditor, AlignsWhatIsSelected) {
    // The rectangles stand at uneven distances and at slightly different heights, 23, 25.2 and 31
    // at the bottom, so both kinds of alignment have something to move.
    for (const double x : {30., 52., 110.}) {
        Do("action DrawRectangle");
        drive::Click(window, x, 20 + x / 10);
        drive::Click(window, x + 10, 30 + x / 10);
        Do("key 27");
    }
    // Tells the first corner of each frame, rounded to whole units, so that small differences from
    // clicking don't count.
    const auto corners = [] {
        std::vector<std::array<double, 2>> all;
        for (const int id : plana().GetObjectIds(GR_O_GRAPHIC_OBJECT)) {
            drGraphic_s frame;
            plana().ReadRecord(id, frame);
            all.push_back({std::round(frame.points[0].point.x), std::round(frame.points[0].point.y)});
        }
        return all;
    };
    const auto before = corners();
    ASSERT_EQ(before.size(), 3u);
    // The band reaches from 15 to 45 in height and from 20 to 130 across, which encloses all three
    // frames, the highest of which ends at 41.
    drive::Drag(window, 20, 45, 130, 15);
    Do("action EqualHorizontalDistance");
    // The outer frames stay at 30 and 110, and the middle one goes halfway between them, to 70.
    EXPECT_EQ(corners()[1][0], 70);
    Do("action AlignTop");
    EXPECT_EQ(corners()[0][1], corners()[2][1]);
    EXPECT_EQ(corners()[2], before[2]) << "the others come to the uppermost";
    Do("action Undo");
    Do("action Undo");
    EXPECT_EQ(corners(), before);
}

TEST_F(DrawingEditor, ADimensionFollowsThePointer) {
    // Takes pixels of the window and not sheet coordinates, unlike the clicks.
    const auto moveTo = [](int x, int y) {
        EXPECT_TRUE(drive::Pointer(window, {.x = x, .y = y}));
        return Picture();
    };
    const size_t before = plana().GetObjectIds(GR_O_DIMENSION, 11).size();
    Do("action DimensionX");
    drive::Click(window, 22.3, 200.3);
    drive::Click(window, 328.9, 200.3);  // just outside the view, by the corners of the beam
    // Both ends are picked but the line isn't placed yet. Two places of the pointer must give two
    // pictures, as the preview goes along with it.
    const std::string above = moveTo(300, 300);
    EXPECT_TRUE(above != moveTo(300, 400));
    // The middle button places the line and so ends the dimension.
    drive::Click(window, 100, 150, 2);
    Do("key 27");
    EXPECT_EQ(plana().GetObjectIds(GR_O_DIMENSION, 11).size(), before + 1) << "it counts on the sheet";
}

TEST_F(DrawingEditor, ALayoutGetsASizeAndAKeyPlan) {
    // Looks a row up by its text, since its number depends on what else is in the list. Rows count
    // from 1, hence the 1 added. The scope makes the dialog the current one for the list
    // functions.
    const auto choose = [](const char* dialog, const char* list, const std::string& text) {
        const diaCurrentDialogScope_c scope{dialog};
        std::vector<int> keys;
        std::vector<std::string> texts;
        dad_listgetitems(list, &keys);
        dad_listitemstostrings(list, keys.data(), int(keys.size()), &texts);
        const auto found = std::ranges::find(texts, text);
        ASSERT_NE(found, texts.end()) << text;
        EXPECT_TRUE(drive::SelectRows(dialog, list, {int(found - texts.begin()) + 1}));
    };
    Do("action SaveDrawing");
    Do("action DrawingLayout");
    choose("gr_main_lay", "gr_layout_list", "A3");
    // Each dialog is opened from the one before and closed again with ok, from the inside out.
    // Only the last ok of the main dialog comes after all of them.
    for (const char* line : {"set gr_main_lay gr_selected_layout Mine", "push gr_main_lay gr_add_layout", "push gr_main_lay gr_ml_fixed",
                             "set gr_fixed_size gr_selected_fixed_size Strip", "set gr_fixed_size gr_fixed_size_width 405",
                             "set gr_fixed_size gr_fixed_size_height 250", "push gr_fixed_size add", "push gr_fixed_size ok",
                             "push gr_main_lay gr_ml_sheet", "select gr_sheet gr_sheet_list 1", "push gr_sheet tables"})
        Do(line);
    choose("gr_sheet_table", "gr_table_avail", "Key plan");
    for (const char* line : {"push gr_sheet_table gr_table_add", "select dia_keyplan_dialog dia_drawing_list 1",
                             "push dia_keyplan_dialog add", "push dia_keyplan_dialog close", "set gr_sheet_table gr_table_scale 0.2",
                             "push gr_sheet_table ok", "push gr_sheet ok", "push gr_main_lay ok"})
        Do(line);

    drLayout_c* layout = plana().OpenLayout("Mine");
    ASSERT_TRUE(layout);
    // The new size and the new table were added last, so they are looked for at the end of their
    // lists.
    EXPECT_EQ(plana().ListFixedSizes(layout).back().width, 405);
    EXPECT_EQ(plana().ListTables(layout).back().scale, 0.2);

    // The open drawing takes the layout, on the new size.
    Do("action DrawingProperties");
    Do("tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/Layout\"");
    Do("set wdraw_dial gr_layout Mine");
    Do("push wdraw_dial modify");
    double width = 0, height = 0;
    plana().GetSheet()->GetSize(width, height);
    // The fixed size of the layout has to reach the sheet of the open drawing once modify has been
    // pressed.
    EXPECT_EQ(width, 405);
}

TEST_F(DrawingEditor, TheSheetGetsFramesAndFoldMarks) {
    constexpr char dialog[] = "dia_drframe_dialog";
    // Starts with the picture before any change, and each round adds one. After the two rounds,
    // entry 1 is the sheet with its frame but without fold marks.
    std::vector<std::string> pictures{Picture()};
    for (const char* mark : {"drframe2_en", "fold_en"}) {
        ASSERT_TRUE(drive::ChooseMenu("edit_draw_menu", "File/DrawingFrames"));
        for (const auto& [field, size] : {std::pair("x1_2", "20"), {"fold_width", "210"}}) ASSERT_TRUE(drive::Type(dialog, field, size));
        ASSERT_TRUE(drive::SetCheck(dialog, mark, true));
        system.Press(dialog, "ok");
        pictures.push_back(Picture());
        // Compares with the picture of the round before, so each of the two marks has to change
        // something by itself.
        EXPECT_NE(pictures.back(), *(pictures.end() - 2)) << mark;
    }
    Do("action Undo");
    EXPECT_EQ(Picture(), pictures[1]) << "each is a step of its own";
}

TEST_F(DrawingEditor, ASymbolIsChosenFromItsTable) {
    Do("callback grDisplayAttrDialog symbol_dial");
    Do("push symbol_dial select_symbol");
    // The click goes into the area of the table. Symbols count from 0, so the second one has the
    // number 1.
    ASSERT_TRUE(drive::Click("SelectSymbolArea", 58, 506));
    EXPECT_EQ(drive::Text("symbol_dial", "symbol_number"), "1") << "the second one";
    EXPECT_EQ(drive::Text("symbol_dial", "symbol_io"), "bramix");
    // Apply makes the chosen symbol the one that the next CreateSymbol places.
    Do("push symbol_dial apply");
    constexpr int shift = 4;
    Do("action CreateSymbol");
    drive::Click(window, 100, 120, 1, shift);
    Do("key 27");
    drText_s symbol;
    const Ids_t made = plana().GetObjectIds(GR_O_TEXT);
    ASSERT_EQ(made.size(), 1u);
    ASSERT_TRUE(plana().ReadRecord(made[0], symbol));
    EXPECT_EQ(symbol.symbol, 1);
    EXPECT_EQ(symbol.text, "bramix");
}

TEST_F(DrawingEditor, APlanOpenedBesideItLeavesTheModelUsable) {
    model::PlanService_c& plans = models().Plans();
    // Opens and closes a plan while the drawing is still open. Both switch the mode of the
    // program, and closing the drawing last must lead back to the model and not to a mode
    // remembered from before.
    const int plan = plans.Create("week 12", 1);
    ASSERT_TRUE(plans.Import(system / "hall/hall.db1") && plans.Open(plan));
    diaPlanEnterPlanMode();
    EXPECT_TRUE(plans.Close(false));
    diaPlanLeavePlanMode();
    EXPECT_TRUE(gr_close_drawing_and_editor());
    EXPECT_EQ(plana().GetEditorMode(), 1);
    EXPECT_FALSE(sel_is_drawing_mode()) << "nothing of the model could be selected";
}

TEST_F(DrawingEditor, ADoubleClickOnATableOffersItsTemplate) {
    const auto properties = [] { return drive::Dump("wdraw_dial"); };
    // The prepared answer belongs to the question about the template, so the first double click
    // asks it and doesn't open the properties.
    system.Answer("Open the template of this table", 2);
    ASSERT_TRUE(drive::DoubleClick(window, 246.8, 28.4)) << "on the title block";
    EXPECT_EQ(properties(), "");
    ASSERT_TRUE(drive::DoubleClick(window, 100, 60)) << "on paper";
    EXPECT_NE(properties(), "");
}

TEST_F(DrawingEditor, TellsWhoElseWorksOnTheDrawing) {
    // Plays the server in this process. It answers with the lock set for the kind of question, or
    // with false if there is none, and writes down the number of each report, so that their order
    // can be read from one string.
    struct Server_s : model::ServerClient_i, model::DrawingServer_i {
        std::map<int, model::DrawingLock_s> locks;  // by what is asked: 1 opening, 2 closing
        std::string reports;
        bool Connect(const std::string&) override { return true; }
        bool GetDrawingLock(const std::string&, const std::string& drawing, int mode, int, model::DrawingLock_s& lock) override {
            // Names without a bracket are answered as not locked, so only questions about named
            // drawings meet the locks set below.
            if (drawing.find('[') == drawing.npos || !locks.contains(mode)) return false;
            lock = locks[mode];
            return true;
        }
        bool ReportDrawing(const std::string&, const std::string&, model::DrawingReport_e report, int) override {
            reports += std::to_string(report);
            return true;
        }
    };
    const int drawing = plana().GetActiveDrawingId();
    ASSERT_TRUE(gr_close_drawing_and_editor());
    auto client = std::make_unique<Server_s>();
    // The model takes ownership of the server, so this reference serves to change it later. It may
    // be used only until the client is replaced at the end.
    Server_s& server = *client;
    models().SetServerClient(std::move(client));
    ASSERT_TRUE(models().ConnectServer());
    models().SetMultiUser(true);

    server.locks[1] = {1, "anna", 1'699'950'000};
    system.Answer("being edited by anna\nOpened at 14.11.2023", 2);
    EXPECT_FALSE(gr_open_drawing_by_id(drawing));
    EXPECT_FALSE(plana().gr_get_drawing_visibility());
    // An opening that was given up must not be reported, or others would be told that the drawing
    // is in use here.
    EXPECT_EQ(server.reports, "");
    // A lock of the second kind only warns. With the first answer the user goes on, and the
    // opening is reported.
    server.locks[1].kind = 2;
    system.Answer("been edited by anna", 1);
    EXPECT_TRUE(gr_open_drawing_by_id(drawing)) << "anyway";
    EXPECT_EQ(server.reports, "1");

    // The answer is prepared for a drawing that is already open. Declining has to leave it open
    // and visible.
    system.Answer("being edited by bo", 2);  // what is open stays open
    server.locks[1] = {1, "bo", 1'699'950'000};
    EXPECT_FALSE(gr_open_drawing_by_id(drawing));
    EXPECT_TRUE(plana().gr_get_drawing_visibility());

    // This lock is asked for when the drawing is saved, and it is the saving that adds the 2 to
    // the reports.
    server.locks[2] = {3, "anna", 1'699'950'000};
    system.Answer("been saved by anna", 1);
    EXPECT_TRUE(gr_save_open_drawing());
    EXPECT_EQ(server.reports, "12");
    server.locks.clear();
    EXPECT_TRUE(gr_close_drawing_and_editor());
    // Closing adds the 0. Read from the left, the string tells one opening, one saving and one
    // closing.
    EXPECT_EQ(server.reports, "120");
    // Each prepared question must have been asked, since an answer left over means that a warning
    // never came.
    EXPECT_EQ(drive::UnusedAnswers(), 0);
    // Takes the model back to a single user and drops the server, which ends the life of the
    // object behind the reference.
    models().SetMultiUser(false);
    models().SetServerClient(nullptr);
}

namespace {

// Makes a script line out of a place on the sheet. The window is in quotes as its name has a space
// in it, and tests append " 4" to hold Shift.
std::string at(double x, double y, int button = 1) {  // a click there
    return "pick \"" + std::string(window) + "\" " + std::to_string(x) + ' ' + std::to_string(y) + " 0 " + std::to_string(button);
}

}  // namespace

// Adds a way to draw a line by script and to read it back, on top of the open drawing that the
// base class prepares.
class DrawnLine : public DrawingEditor {
protected:
    // Interrupt ends the command and UnselectAll drops the new line, so a test starts with nothing
    // selected.
    void DrawLine(const Vector_c& from, const Vector_c& to) {
        for (const std::string& line : {std::string("action DrawLine"), at(from.x, from.y), at(to.x, to.y), std::string("action Interrupt"),
                                        std::string("action UnselectAll")})
            Do(line);
    }
    // Returns nothing if there is no such line. Callers use at(), so a missing line fails the test
    // instead of being read past the end.
    static std::vector<Vector_c> Line(size_t i = 0) {  // its ends; none: it is gone
        const Ids_t all = plana().GetObjectIds(GR_O_GRAPHIC_OBJECT);
        drGraphic_s line;
        if (i >= all.size() || !plana().ReadRecord(all[i], line)) return {};
        return {line.points.front().point, line.points.back().point};
    }
};

TEST_F(DrawnLine, AClickTakesTheHandleInWhoseMiddleItIs) {  // those of a short line cover each other
    DrawLine({150, 60, 0}, {162, 60, 0});
    Do(at(156, 60));
    // The first click selects the line. This one takes the handle at its end, 6 away from the
    // middle.
    Do(at(162, 60));
    drive::Drag(window, 162, 60, 162, 80);
    EXPECT_NEAR(geometry::Distance(Line().at(1), {162, 80, 0}), 0, 0.2) << "its end";
    EXPECT_NEAR(geometry::Distance(Line().at(0), {150, 60, 0}), 0, 0.2);
}

TEST_F(DrawnLine, AClickAfterASplitTakesThePieceThatIsThere) {
    DrawLine({80, 80, 0}, {80, 120, 0});
    // The line from 80 to 120 is selected, split at 90 and clicked at 105, on the upper piece.
    // After the deletion the rest must end at 90, so the click didn't take the piece selected
    // before.
    for (const std::string& line :
         {at(80, 85), std::string("action DrawingSplit"), at(80, 90), at(80, 105), std::string("action DrawingDelete")})
        Do(line);
    ASSERT_EQ(plana().GetObjectIds(GR_O_GRAPHIC_OBJECT).size(), 1u);
    EXPECT_NEAR(std::max(Line().at(0).y, Line().at(1).y), 90, 0.2) << "the upper piece was clicked";
}

TEST_F(DrawnLine, ADialogThatPicksForItsFieldsLeavesTheDrawingUsableWhenItIsClosed) {
    DrawLine({150, 60, 0}, {190, 60, 0});
    for (const std::string name : {"MoveRotate", "CopyRotate", "MoveMirror", "CopyMirror"}) {
        Do(at(170, 60));
        Do("action Drawing" + name);
        // Closes the dialog while it is still waiting for its picks. If the waiting went on, the
        // next click would go there and select nothing.
        system.Press("gr" + name, "cancel");
        Do("action UnselectAll");
        Do(at(170, 60));
        EXPECT_EQ(Selected().size(), 1u) << name;
    }
}

TEST_F(DrawnLine, AScriptTellsOfADrawingThatItLeavesUnsaved) {
    // The script may end quietly while nothing has been changed, is told off after the line is
    // drawn, and may end again once the drawing is saved.
    EXPECT_TRUE(vgEndScript(nullptr));
    DrawLine({150, 60, 0}, {190, 60, 0});
    EXPECT_FALSE(vgEndScript(nullptr));
    Do("action SaveDrawing");
    EXPECT_TRUE(vgEndScript(nullptr));
}

TEST_F(DrawingEditor, ACloudMayBeginBesideTheViewThatItReachesOver) {
    Do("action DrawCloud");
    for (const auto& [x, y] : {std::pair{100, 190}, {100, 260}, {140, 260}, {140, 190}}) Do(at(x, y));
    // The middle button ends the cloud at its fourth corner without adding a fifth, as the count
    // below shows.
    Do(at(140, 190, 2));
    drGraphic_s cloud;
    ASSERT_TRUE(plana().ReadRecord(plana().GetObjectIds(GR_O_GRAPHIC_OBJECT).front(), cloud));
    ASSERT_EQ(cloud.points.size(), 4u);
    constexpr int sheet = 10;
    EXPECT_NE(cloud.view, sheet) << "it goes with the view";
    Vector_c corner = cloud.points[2].point;
    // The points are stored in the coordinates of the view that the cloud belongs to, so the third
    // one is converted to the sheet before it is compared with the click.
    plana().ConvertPoint(cloud.view, sheet, corner);
    EXPECT_NEAR(geometry::Distance(corner, {140, 260, 0}), 0, 2);
}

TEST_F(DrawingEditor, ADimensionLineMayStandAboveTheHeightsThatItTells) {
    Do("action DimensionY");
    // The picks near the corners of the beam snap to them, and the third click, with the middle
    // button, puts the line at x = 10. Its y of 290 lies above both heights.
    for (const std::string& click : {at(24.5, 258.7), at(24.5, 202), at(10, 290, 2)}) Do(click);
    // The corners are 290 apart, which is 58 on a sheet in 1:5. Between about 201.3 and 259.3 the
    // middle is 230.3, where the dimension has to be listed.
    EXPECT_NE(applGetDrawingObjects().find("10.0  230.3  290"), std::string::npos) << applGetDrawingObjects();
}

TEST_F(DrawingEditor, AModelIsWholeAfterAnUndoOfWhatASavedDrawingShows) {
    Do("action CloseDrawing");
    // The second beam is made after the general arrangement drawing, and that drawing is then
    // updated and saved with it, so undoing the beam takes away something that a saved file shows.
    for (const char* line :
         {"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list 1", "push \"Create GA-drawing\" create",
          "close \"Create GA-drawing\"", "action CreateBeam", "keyin 0,3000,0", "keyin 6000,3000,0", "action Interrupt"})
        Do(line);
    Open();
    ASSERT_NE(applGetDrawingObjects().find("  Plan"), std::string::npos) << "it shows the new beam, too";
    Do("action SaveDrawing");
    Do("action CloseDrawing");
    Do("action Undo");
    EXPECT_EQ(models().CountProblems(), 0);
    // Redo and undo once more, as the links between drawing and beam have to come and go just as
    // they did the first time.
    Do("action Redo");
    Do("action Undo");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    // Empties the log, so that what is searched below comes from opening the model and from
    // nothing before it.
    system.TakeLog();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(system.TakeLog().find("missing object"), std::string::npos);
}

TEST_F(DrawingEditor, LinkedDimensionLinesCanBeUnlinkedAtOnce) {
    Do("action DimensionY");
    for (const std::string& click : {at(24.5, 258.7), at(24.5, 202), at(340, 290, 2)}) Do(click);
    Do("action Interrupt");
    Do("action UnselectAll");
    // The listing is copied before the loop, because the clicks change the selection while its
    // lines are still being read.
    std::istringstream lines(applGetDrawingObjects());
    for (std::string line, kind, id, x, y, text; std::getline(lines, line);)
        if (std::istringstream(line) >> kind >> id >> x >> y >> text && text == "290") Do(at(std::stod(x), std::stod(y)) + " 4");
    // Unlinking follows linking with no new selection between, so the linked lines must stay
    // selected and be found by the next command.
    for (const char* action : {"LinkDimensions", "UnlinkDimensions", "LinkDimensions"}) Do("action " + std::string(action));
}

TEST_F(DrawingEditor, ASectionLineBeginsOutsideThePart) {
    Do("action CutView");
    // The line starts at 190 and ends at 270, below and above the part, so neither end lies on it.
    // The section has to be found by what the line crosses.
    for (const auto& [x, y] : {std::pair{80, 190}, {80, 270}, {70, 190}, {90, 270}, {80, 100}}) Do(at(x, y));
    Do("action Interrupt");
    ASSERT_EQ(plana().GetObjectIds(GR_O_SECTION_MARK).size(), 1u);
    EXPECT_NE(applGetDrawingObjects().find("A  -  A"), std::string::npos) << applGetDrawingObjects();
}

TEST_F(DrawingEditor, ASectionBegunBetweenTwoViewsIsOfTheOneThatItCrosses) {
    Do("action ViewFromView");
    for (const auto& [x, y] : {std::pair{60, 205}, {250, 255}, {170, 130}}) Do(at(x, y));
    Do("action Interrupt");
    const Ids_t views = plana().GetViews();
    ASSERT_EQ(views.size(), 2u);
    // The new view is the last one in the list. Its frame serves to find places between it and its
    // source.
    const drFrame_s copy = plana().GetViewFrame(views.back());
    EXPECT_LT(copy.width, 250) << "shortened as its source";
    EXPECT_NEAR(copy.origin.x + copy.width / 2, 170, 1);

    // Five above the upper edge of the copy is still below the first view, so this place belongs
    // to neither.
    const double between = copy.origin.y + copy.height + 5;
    Do("action CutSymbol");
    // Both lines begin at the same place between the views. The first goes up through the source
    // and the second down through the copy, so only the direction decides whose mark it is.
    for (const double y : {between, 270.0, between, copy.origin.y - 5}) Do(at(100, y));
    Do("action Interrupt");
    std::set<int> cut;
    for (const int mark : plana().GetObjectIds(GR_O_SECTION_MARK)) cut.insert(plana().GetViewOfObject(mark));
    EXPECT_EQ(cut.size(), 2u) << "one mark in each view";
}

TEST_F(DrawingEditor, ADetailShowsWhatItsMarkEncloses) {
    const auto pick = [](int x, int y) { Do(at(x, y) + " 4"); };
    Do("action DetailView");
    // The centre is at 280, 230 and the edge at 290, so the circle has a radius of 10. It encloses
    // 20 on the sheet, which is 100 in the model at 1:5.
    for (const auto& [x, y] : {std::pair{280, 230}, {290, 230}, {300, 250}, {300, 120}}) pick(x, y);
    Do("key 27");
    const auto widths = [] {  // of the mark and of what its view shows
        const auto detail = plana().GetDetailMark(plana().GetObjectIds(GR_O_DETAIL_MARK).front());
        const drBox_s box = plana().GetViewObject(detail->Fields().made_view, 0)->GetExtrema();
        return std::pair(detail->GetMaximum().x - detail->GetMinimum().x, box.max.x - box.min.x);
    };
    Do("action UnselectAll");
    Do(at(280, 240));
    Do(at(290, 230));
    // The handle goes from a radius of 10 to 20. The circle is then 40 wide on the sheet, 200 in
    // the model, and the detail has to show as much.
    drive::Drag(window, 290, 230, 300, 230);  // the circle
    EXPECT_NEAR(widths().first, 200, 2);
    EXPECT_NEAR(widths().second, 200, 2);
    Do("action Undo");
    EXPECT_NEAR(widths().second, 100, 2);
    Do("action UnselectAll");
    Do(at(280, 240));
    Do(at(290, 240));
    // Pulling one corner out by 20 widens the view from 20 to 40 on the sheet, again 200 in the
    // model. This time it is the mark that has to follow the view.
    drive::Drag(window, 290, 240, 310, 250);  // a corner of the view
    EXPECT_NEAR(widths().first, 200, 2);
    EXPECT_NEAR(widths().second, 200, 2);
}

TEST_F(DrawingEditor, ChangesOfALayoutThatAreCancelledShapeNoDrawing) {
    const Object_s before = Find("DRAWING_VIEWS");
    // The ok of the inner dialog only hands the margin to the outer one, and that one is
    // cancelled. Making the drawing anew shows whether the margin was kept somewhere all the same.
    for (const char* line :
         {"action DrawingLayout", "select gr_main_lay gr_layout_list 9", "push gr_main_lay gr_ml_sheet", "select gr_sheet gr_sheet_list 1",
          "set gr_sheet gr_sheet_margin_h 50", "push gr_sheet ok", "push gr_main_lay cancel", "answer \"Make drawings anew\" 1",
          "select Drawing_selection dia_draw_select_list 1", "action RecreateDrawing"})
        Do(line);
    ExpectMoved("DRAWING_VIEWS", before, 0, 0);
}

TEST_F(DrawingEditor, ASizeWhoseSheetIsDeletedHasNone) {
    // The new sheet is applied before a size is told to use it, and deleted while that size still
    // names it. The field has to be blank afterwards instead of keeping a name that no longer
    // exists.
    for (const char* line :
         {"action DrawingLayout", "select gr_main_lay gr_layout_list 1", "push gr_main_lay gr_ml_sheet", "push gr_main_lay gr_ml_calc",
          "set gr_sheet gr_selected_sheet Extra", "push gr_sheet apply", "set gr_calc_size gr_calc_size_sheet1 Extra",
          "push gr_calc_size apply", "push gr_sheet delete", "push gr_sheet apply"})
        Do(line);
    EXPECT_EQ(drive::Text("gr_calc_size", "gr_calc_size_sheet1"), " ");
}

TEST_F(DrawingEditor, UndoTakesBackTheNameOfTheDrawing) {
    // Reads the entry in the list of drawings and not the open drawing itself, since the name is
    // kept in both and they have to change together.
    const auto nameInList = [] {
        db_drawing_c_tag entry;
        plana().ReadDrawingEntry(plana().GetActiveDrawingId(), entry);
        return entry.name;
    };
    const std::string before = Picture();
    for (const char* line : {"action DrawingProperties", "set wdraw_dial gr_wdraw_description \"FLOOR BEAM\"", "push wdraw_dial modify",
                             "push wdraw_dial cancel"})
        Do(line);
    EXPECT_EQ(nameInList(), "FLOOR BEAM");
    Do("action Undo");
    EXPECT_EQ(nameInList(), "BEAM");
    EXPECT_EQ(Picture(), before) << "the title block, too";
    Do("action Redo");
    EXPECT_EQ(nameInList(), "FLOOR BEAM");
}

TEST_F(DrawingEditor, ADimensionBesideACornerMeasuresToIt) {  // not to where the lines of another dimension begin, 1 mm from there
    Do("action DimensionX");
    for (const std::string& pick : {at(22.1, 259.3), at(328, 259.3), at(100, 280, 2)}) Do(pick);
    std::string told;
    std::istringstream lines(applGetDrawingObjects());
    // Keeps the last dimension of the listing, which is the one just made.
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("DIMENSION")) told = line;
    // The picks are only about 306 apart on the sheet, as the view is shortened. The full 6000
    // comes out only if both ends snapped to the corners of the beam.
    EXPECT_TRUE(told.ends_with(" 6000")) << told;
}

TEST_F(DrawingEditor, ADimensionBeginsAtNoPlaceThatNothingMarks) {
    Do("option main_frame gr_free_tb 0");
    Do("action DimensionX");
    // Calls the script directly, since here the pick has to be refused. With any position allowed,
    // the same pick goes through below.
    EXPECT_FALSE(vgRunScriptLine(at(100, 245).c_str(), nullptr)) << "in the middle of a web";
    Do("option main_frame gr_free_tb 1");
    Do(at(100, 245));
    Do("option main_frame gr_free_tb 0");
}

TEST_F(DrawingEditor, ATextHasAsManyLinesAsItNeeds) {
    Do("run grDisplayAttrDialog text_dial");
    drive::Type("text_dial", "text_io", "first\nsecond");
    // Ok sets the text for all that come, so it has to be pressed before the command starts, and
    // both lines must reach the new text.
    Do("push text_dial ok");
    Do("action CreateText");
    Do(at(60, 100));
    drText_s text;
    ASSERT_TRUE(plana().ReadRecord(plana().GetObjectIds(GR_O_TEXT).front(), text));
    EXPECT_EQ(text.text, "first\nsecond");
}

TEST_F(DrawingEditor, ThePointerShowsWhatAPickWouldTake) {
    Do("option main_frame gr_free_tb 0");
    Do("action DimensionX");
    const auto pictureAt = [](double x, double y) {
        EXPECT_TRUE(fenestra::MovePointer(window, {x, y}, 0));
        return Picture();
    };
    // The two pointer places near the corner lie about 2 apart. Their pictures can only be equal
    // if the mark is drawn at the corner that would be picked and not at the pointer.
    const std::string besideAll = pictureAt(100, 245), atCorner = pictureAt(26, 258);
    EXPECT_TRUE(atCorner != besideAll);
    EXPECT_TRUE(atCorner == pictureAt(25, 260)) << "the same corner";
}

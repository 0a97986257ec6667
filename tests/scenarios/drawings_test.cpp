// The frame of the demonstration gets its workshop drawings, and they follow the model.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <utility>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/parts/part_values.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/view_creation.h"
#include "drawings/production/classifier.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_list_sort.h"
#include "drawings/production/setting_scope.h"
#include "drawings/production/wizard_run.h"
#include "drawings/properties/drawing_attributes.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/frames.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "plana/classes/texts.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/making/sheet.h"
#include "plana/records/list_entry.h"
#include "plana/records/objects.h"
#include "plana/view_map.h"
#include "reports/content/report_run.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/filters/filter_rule.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Drives the whole application by script lines, as a user would by its menus and dialogs, and
// checks what the drawings show. The constructor builds a frame and numbers it, so a test begins
// with marks but no drawings. A test then selects parts, runs an action, opens the list of
// drawings and compares the text that Listed makes of it; for what stands inside a drawing it
// opens that one and reads its records. Attribute sets, numbering options and dialog values
// outlive a test, so whoever changes them puts them back.
class Drawings : public testing::Test {
protected:
    // The values of the part dialogs are kept before the script runs, because its lines change
    // them and the next test would begin with the profiles of this one. The numbering comes last
    // and gives the marks that the tests count on: P\1 for the columns, P\2 for the girders and
    // P\3 for the eaves beams.
    Drawings() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        // The loop above stops with "action SelectAll" already read, so that line has to be run
        // before the next is fetched; hence do and while. The line that begins with "say Numbered"
        // ends the loop and is not run itself.
        do Do(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
        Do("action NumberModified");
    }
    // Puts back by index what the constructor kept. This holds as long as dia_part_dialogs() gives
    // the same dialogs in the same order both times.
    ~Drawings() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    // Expects instead of asserting: a line that fails is reported with its text, and the lines
    // after it still run. It is static, so lambdas without a capture can call it. Where a line may
    // rightly fail, a test calls vgRunScriptLine itself.
    static void Do(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
    static void Play(std::initializer_list<const char*> lines) {
        for (const char* line : lines) Do(line);
    }

    // The grid views have to exist before "PLAN +0" can be chosen, and the property that makes it
    // an anchor plan has to be accepted with ok before the drawing is created, for it holds for
    // new drawings. Afterwards the list is open, and callers take the plan from
    // gr_get_dialog_drawings().
    static void CreateAnchorPlan() {  // of the ground floor
        for (const char* line :
             {"action NumberModified", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view",
              "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok", "action GridViews",
              "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
              "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"", "push \"Create GA-drawing\" create", "action DrawingList"})
            Do(line);
        // Called for its drive::Idle, not for its text: the dialog gets time to fill its table
        // before anyone reads the rows. Many tests below do the same.
        Listed();
    }

    // Joins type, mark and change of each row. A change of a single blank means that there is none
    // and adds nothing: type W, mark [P\1] and " " give "W [P\1]|", while "Quantity decreased"
    // gives "W [P\1] Quantity decreased|". The rows are those that the dialog shows now, so a
    // search or a filter of the list shortens the text.
    static std::string Listed() {  // "W [P/1] Parts modified|…", in the order of the table
        drive::Idle(50);
        std::string all;
        for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings())
            all += std::string(row.type) + ' ' + row.mark + (row.changes == std::string(" ") ? "" : std::string(" ") + row.changes) + '|';
        return all;
    }
    // Rows count from 1 here, but from 0 in gr_get_dialog_drawings(): Select({3}) takes the
    // drawing that .at(2) gives.
    static void Select(std::vector<int> rows) { EXPECT_TRUE(drive::SelectRows(drawingListDialog, drawingListTable, rows)); }
    // Takes the first part of that name in the order of the ids and stops, so of six columns one
    // is selected. The old selection is dropped when a part is found, not before; a name that no
    // part has leaves the selection as it was.
    static void SelectOne(const char* name) {
        for (const int id : productmodel::Structural().ObjectIds())
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == name) {
                selt_unselect_all();
                selt_select_object(SELT_ADD, id, 0, SEL_PART);
                break;
            }
    }
    // Changes one part of several equal ones and numbers the model again. That splits a mark: the
    // part leaves, the others keep the mark, and their drawing has a smaller quantity than it was
    // made for.
    static void ChangeOne(const char* name, const char* profile) {
        SelectOne(name);
        Do("action PartProperties");
        Do(std::string("set part_attrib profile ") + profile);
        Do("push part_attrib modify");
        Do("action NumberModified");
    }

    // Makes the text of a filter with one rule for each name, joined by "||", so a part passes
    // when its name equals one of them. Named({"GIRDER", "EAVES"}) gives two rules and lets the
    // girders and the eaves beams through, but no column.
    static std::string Named(std::initializer_list<const char*> names) {  // a row for each
        ObjectGroupRules_t rows;
        for (const char* name : names)
            rows.push_back({.category = "co_part",
                            .property = "proNAME",
                            .propertyText = "albl_Name",
                            .condition = "==",
                            .conditionText = "albl_Equals",
                            .value = name,
                            .joint = "||"});
        return sel_rules_to_text(rows);
    }
    // The file is called "girders" each time, and the extension says what it is a filter for. The
    // tests pair .wdf with settings in .wdp for single part drawings, .vf with .vp for views and
    // .gdf with .gdp for general arrangements; .SObjGrp serves the wizard's set_filter.
    static void FilterGirders(const char* extension) { EXPECT_TRUE(gratWriteFilterFile(Named({"GIRDER"}), "girders", extension)); }
    // Reads the colour of the first part in each of the three single part drawings, which all have
    // to exist. "154 160 154 " therefore says that the girder has its own look and the other two
    // have the usual one. Each drawing is closed before the next is opened.
    static std::string Colours() {  // of column, girder and eaves beam in their drawings
        auto& all = *drawings::Drawings_i::Get();
        std::string colours;
        for (const char* key : {"W [P\\1]", "W [P\\2]", "W [P\\3]"}) {
            drPart_s part;
            EXPECT_TRUE(all.OpenDrawing(all.FindDrawing(key), 3) && all.ReadRecord(all.GetObjectIds(GR_O_DRAWING_PART).at(0), part)) << key;
            colours += std::to_string(part.visible_colour) + ' ';
            all.CloseBackgroundDrawing();
        }
        return colours;
    }

    System system;
    // One entry for each part dialog, in the order of dia_part_dialogs(). The type is taken from
    // the dialogs themselves, so it follows when their values change their type.
    std::vector<decltype(dia_part_dialogs().front().values)> applied;
};

}  // namespace

// The frame has 13 parts: 6 columns, 3 girders and 4 eaves beams. Equal parts share a mark and a
// mark has one drawing, so three drawings are expected. The test then takes them through a change,
// a lock, an update, saving, deletion and undo, and each step builds on the state that the one
// before it left.
TEST_F(Drawings, OneForEachMarkAndTheyFollowTheModel) {
    const std::string all = "W [P\\1]|W [P\\2]|W [P\\3]|";
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    EXPECT_EQ(Listed(), all);
    Do("action CreateSinglePartDrawings");
    EXPECT_EQ(Listed(), all) << "they are there already";
    EXPECT_TRUE(qzRunReportTemplate("drawing_list", "./drawings.qzr", false)) << qzGetReportFailure();
    const std::string list = tools::LoadFile(qzResolveReportPath("./drawings.qzr")).value_or("");
    // The newline in front ties the text to the start of a row, and the blanks after the mark pin
    // the column in which the name stands.
    EXPECT_NE(list.find("\nW [P\\2]             GIRDER "), list.npos) << list;

    // One of the four eaves beams leaves the mark P\3, so three are left and its drawing counts
    // one too many.
    ChangeOne("EAVES", "IPE240");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Quantity decreased|") << "the other two are right";

    // A locked drawing survives.
    Select({3});
    // The lock goes on the row selected above, and both the update and the deletion then try that
    // same row. If the update had got through, the row would say "Drawing updated"; if the
    // deletion had, the row would be gone.
    Do("run gr_lock_on_mcb");
    Do("run dia_update_drawing_cb");
    // An answer has to be given before the button is pressed, because the question comes up while
    // the press is still being handled. The first argument is matched with the question, the
    // second is the number of the button.
    system.Answer("Delete", 1);
    system.Press(drawingListDialog, "dia_draw_select_delete");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Quantity decreased|");
    Do("run gr_lock_off_mcb");
    system.Press(drawingListDialog, "dia_draw_select_update");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|") << "it stays with the three beams that keep its mark";

    // Saving, closing and opening shows that the state of a drawing is stored in the model and not
    // just held by the dialog. The list has to be opened again afterwards.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    Do("action DrawingList");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|");
    Select({1});
    system.Answer("Delete", 1);
    system.Press(drawingListDialog, "dia_draw_select_delete");
    EXPECT_EQ(Listed(), "W [P\\2]|W [P\\3] Drawing updated|");
    Do("action Undo");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|");

    // Deletes the drawing once more, so the model that is saved holds the trace of a deletion. The
    // count of these traces before closing is then compared with the one after opening, and a
    // model that was just opened must have nothing to save.
    Do("action Redo");
    ASSERT_TRUE(system.SaveModel());
    const size_t traces = model::store::Db(1).Count(DB_DELETED_TRACE);
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(model::store::Db(1).Count(DB_DELETED_TRACE), traces) << "opening deletes nothing";
    EXPECT_FALSE(models().HasUnsavedChanges());
}

// A connection is selected instead of a part. The connections have to be made first and the model
// numbered after them, because they add plates, and assemblies take their marks with what is
// joined to them.
TEST_F(Drawings, OfAssembliesAreMadeForASelectedComponentToo) {
    for (const char* line : {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
                             "action SelectAll", "action NumberModified"})
        Do(line);
    const Ids_t joints = model::store::Db(1).Ids(DB_JOINT);
    // Asserted, not just expected, for front() of an empty list below would be undefined.
    ASSERT_FALSE(joints.empty());
    Do("objects " + std::to_string(joints.front()));
    Do("action CreateAssemblyDrawings");
    EXPECT_FALSE(drawings::Drawings_i::Get()->GetAllDrawingIds().empty()) << "of what it joins to its end plate";
}

TEST_F(Drawings, AreFoundByTheirObjectsAndTheObjectsByThem) {
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    // Assemblies come before single parts. The rows picked by number further down depend on this
    // order.
    ASSERT_EQ(Listed(), "A [A\\1]|A [A\\2]|A [A\\3]|W [P\\1]|W [P\\2]|W [P\\3]|");

    // Both buttons start from the selection in the model: show_by_parts keeps the drawings of the
    // selected girder, and show_others then turns the list around to the four that were hidden.
    SelectOne("GIRDER");
    system.Press(drawingListDialog, "show_by_parts");
    EXPECT_EQ(Listed(), "A [A\\2]|W [P\\2]|");
    system.Press(drawingListDialog, "show_others");
    EXPECT_EQ(Listed(), "A [A\\1]|A [A\\3]|W [P\\1]|W [P\\3]|");
    // The selection is emptied first, so the count below holds just what select_parts adds. Row 3
    // of the four that are shown is W [P\1], whose parts are the six columns.
    selt_unselect_all();
    Select({3});
    system.Press(drawingListDialog, "select_parts");
    EXPECT_EQ(selt_count_selected(false), 6) << "the columns";

    // A search can be stored, and comes back with the model.
    Do("set Drawing_selection diaDrawingListSearchCriteria p*3");
    // The pattern was typed in small letters and finds P\3 all the same. A\3 has no p and stays
    // out, so one row is left of six.
    system.Press(drawingListDialog, "diaDrawingListSearch");
    EXPECT_EQ(Listed(), "W [P\\3]|");
    system.Press(drawingListDialog, "diaStoreDrawingListSearch");
    Do("set StoreDrawingListSearchInst txtFldNewCollection Eaves");
    system.Press("StoreDrawingListSearchInst", "ok");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    Do("action DrawingList");
    // Choosing the stored search runs it at once; the button for searching is not pressed again
    // after the model was opened.
    Do("set Drawing_selection diaSavedSearchOptionMenu Eaves");
    EXPECT_EQ(Listed(), "W [P\\3]|");
    system.Press(drawingListDialog, "show_others");
    // Of the five others the last row is W [P\2]. Locking changes that drawing while the list is
    // narrowed, and the list must not drop it or fall back to another choice of rows.
    Select({5});
    Do("run gr_lock_on_mcb");
    EXPECT_EQ(Listed(), "A [A\\1]|A [A\\2]|A [A\\3]|W [P\\1]|W [P\\2]|") << "a change takes none away";
}

// Counts the model objects that a plan takes over, first with no filter, then with one on the
// model view, and then with one on the drawings too.
TEST_F(Drawings, OfAModelViewShowWhatItShows) {
    // Each call creates one more drawing from the first model view and looks at the last row,
    // where the newest one stands. The number is that of the model objects behind the drawing,
    // read without opening it.
    const auto shown = [&] {
        Do("action CreateGADrawing");
        EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1})) << drive::Dump("Create GA-drawing");
        system.Press("Create GA-drawing", "create");
        Do("action DrawingList");
        Listed();
        return drawings::Drawings_i::Get()->GetModelObjects(gr_get_dialog_drawings().back().id).size();
    };
    EXPECT_EQ(shown(), 13u);
    ASSERT_TRUE(gratWriteFilterFile(Named({"GIRDER", "EAVES"}), "beams", ".VObjGrp"));
    selt_unselect_all();
    // The filter belongs to the view, so the model view itself is selected and not the parts in
    // it. With girders and eaves beams let through, 3 + 4 = 7 parts are left of 13.
    selt_select_object(SELT_ADD, 1, 0, GR_O_MODEL_VIEW);
    for (const char* line : {"action ViewProperties", "set dia_view_dialog view_filter beams", "push dia_view_dialog v1_modify"}) Do(line);
    EXPECT_EQ(shown(), 7u);
    // A reference to the text that is in force for drawings of this kind, so assigning to it is
    // enough to set the filter. The view lets girders and eaves beams through, the drawing columns
    // and girders; both agree on the 3 girders.
    std::string& ofDrawings = gratFilterTexts(gratFilterTypeFromDrawingType(drawings::KIND_GENERAL, GRAT_PART)).applied;
    ofDrawings = Named({"COLUMN", "GIRDER"});
    EXPECT_EQ(shown(), 3u) << "what both let through";
    // The text outlives this test, and the plans of the next one would lose their eaves beams by
    // it.
    ofDrawings.clear();
}

TEST_F(Drawings, OfPlansFollowWhatIsNumberedBesideWhatStandsThereAlready) {
    // Returns the id of the newest part, which stands last among the ids. "action Interrupt" ends
    // the command, or the next points would make further beams.
    const auto createBeam = [&](const char* from, const char* to) {
        Play({"action CreateBeam", from, to, "action Interrupt"});
        return productmodel::Structural().ObjectIds(DB_PART).back();
    };
    system.NewModel("extension");
    createBeam("keyin 0,0,3600", "keyin 6000,0,3600");
    const int added = createBeam("keyin 0,5000,3600", "keyin 6000,5000,3600");
    // Numbers the second beam alone. The first one is never selected for it and stands on the plan
    // as it was created, and the plan has to count as up to date nevertheless.
    const auto numberIt = [&] {
        selt_unselect_all();
        selt_select_object(SELT_ADD, added, 0, SEL_PART);
        Do("action NumberSelected");
    };
    numberIt();
    Play({"action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
          "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +3600\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close"});
    auto& all = *drawings::Drawings_i::Get();
    const int plan = all.FindDrawing("G   [1]");
    EXPECT_TRUE(all.IsNumberingUpToDate(plan));
    // This also selects the beam, and the selection is what the move below takes 100 along x.
    numberIt();
    Play({"action MoveTranslate", "set Move dx 100", "push Move dia_move_apply", "push Move dia_move_ok"});
    numberIt();
    // The profile, the length and so the mark of the beam are what they were. The place alone has
    // changed, and on a plan that matters.
    EXPECT_TRUE(all.GetDrawingStatus(plan) & drawings::STATUS_PARTS_CHANGED);
    Play({"action DrawingList"});
    Listed();
    Play({"push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
    EXPECT_FALSE(all.GetDrawingStatus(plan) & drawings::STATUS_PARTS_CHANGED);
}

// Raises the storey from 3600 to 6000: the grid gets its new level, and all is moved by 2400, for
// 3600 + 2400 = 6000. The plan that was made at +3600 must find its parts at the new level and
// must be called after it.
TEST_F(Drawings, OfPlansGoWithTheirLevelAndItsName) {
    Play({"action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
          "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +3600\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close"});
    auto& all = *drawings::Drawings_i::Get();
    const int plan = all.FindDrawing("G   [1]");
    // Gives the name of the first view and the number of parts in the drawing. Both are copied
    // before the drawing is closed, so they can be compared later with those of another opening.
    const auto shown = [&] {
        drView_s view;
        EXPECT_TRUE(all.OpenDrawing(plan, 3) && all.ReadRecord(all.GetViews().at(0), view));
        const size_t parts = all.GetObjectIds(GR_O_DRAWING_PART).size();
        all.CloseBackgroundDrawing();
        return std::pair(view.name, parts);
    };
    // Taken before the move. The update has to bring the same number of parts, or the view has
    // stayed at a level where the parts no longer are.
    const size_t parts = shown().second;
    Play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"0 6000\"", "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action SelectAll", "action MoveTranslate",
          "set Move dz 2400", "push Move dia_move_apply", "push Move dia_move_ok", "action DrawingList"});
    Listed();
    Play({"push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
    EXPECT_EQ(shown(), std::pair(std::string("PLAN +6000"), parts));
    // The name stands in two places, in the view and in the entry of the drawing that the list
    // reads, and both have to follow the level.
    db_drawing_c_tag entry;
    EXPECT_TRUE(all.ReadDrawingEntry(plan, entry) && entry.name == "PLAN +6000") << entry.name;
}

// A second beam runs along y from -4000 to -300, outside the grid, and is moved three times. As
// long as the program chose the size of the view, the view grows with the beam. Once the user has
// set it, it stays, and a warning names the parts that lie wholly beyond it.
TEST_F(Drawings, OfPlansFitWhatMovesOutAndTellItWhereTheUserGaveTheirSize) {
    system.NewModel("balcony");
    // The view gets its name after the setting "storey" is loaded, so that no name in the setting
    // can replace it; the drawing is created from the view by this name. Both answers stand before
    // the line whose question they answer.
    Play({"action SelectAll",
          "action CreateGrid",
          "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
          "set dia_grid_dialog dia_grid_ycoord \"0 6000\"",
          "set dia_grid_dialog dia_grid_zcoord 0",
          "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close",
          "action CreateBeam",
          "keyin 0,0,0",
          "keyin 6000,0,0",
          "answer \"Objects outside work area\" 1",
          "keyin 1000,-4000,0",
          "keyin 1000,-300,0",
          "action Interrupt",
          "action FitWorkArea",
          "action ViewProperties",
          "set dia_view_dialog get_menu storey",
          "push dia_view_dialog v1_load",
          "set dia_view_dialog v1_name \"MY PLAN\"",
          "push dia_view_dialog v1_ok",
          "action CreateView",
          "push \"Modelling create view\" v1_create",
          "push \"Modelling create view\" v1_cancel",
          "action NumberModified",
          "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"MY PLAN\"",
          "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close",
          "action DrawingList"});
    Listed();
    auto& all = *drawings::Drawings_i::Get();
    const int plan = all.FindDrawing("G   [1]"), balcony = productmodel::Structural().ObjectIds(DB_PART).back();
    // Moves, numbers and updates. The distances add up, since each move starts where the last one
    // ended.
    const auto moveBy = [&](const char* distance) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, balcony, 0, SEL_PART);
        Play({"action MoveTranslate", "answer \"Objects outside work area\" 1"});
        Do(std::string("set Move dy ") + distance);
        Play({"push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified"});
        Listed();
        Do("push Drawing_selection select_all");
        vgRunScriptLine("push Drawing_selection dia_draw_select_update", nullptr);  // what it warns of counts as a failure
    };
    const auto top = [&] {
        drView_s view;
        EXPECT_TRUE(all.OpenDrawing(plan, 3) && all.ReadRecord(all.GetViews().at(0), view));
        all.CloseBackgroundDrawing();
        return view.box.max.y;
    };
    // The far end goes from -300 to -300 + 14000 = 13700, and the upper edge of the view has to
    // follow it there.
    moveBy("14000");
    EXPECT_NEAR(top(), 13700, 2);

    // Opens the plan in the editor as a user does, not in the background, so the change of the
    // view below counts as the user's own and can be saved by the menu.
    Do("activate Drawing_selection dia_draw_select_list 1");
    const auto view = all.GetViewObject(all.GetViews().at(0), 0);
    // A copy: nothing changes in the drawing until SetRecord takes it back and Modify is called.
    // The upper edge goes from 13700 to 12000, so the beam, which now runs from 10000 to 13700, is
    // cut off.
    drView_s smaller = view->GetRecord();
    smaller.box.max.y = 12000;
    view->SetRecord(smaller);
    view->Modify();
    all.Update();
    Play({"action SaveDrawing", "action CloseDrawing"});
    const auto told = [] { return drive::Dump("Parts beyond their view dialog"); };
    // The beam now runs from 11000 to 14700. It still crosses the edge at 12000, so a piece of it
    // is to be seen and no warning is due.
    moveBy("1000");
    EXPECT_EQ(told().find("BEAM"), std::string::npos) << "the user has seen that it is cut off";
    // From 20000 to 23700 the beam lies wholly beyond 12000. The edge stays where the user has put
    // it, and the warning names the view and the part.
    moveBy("9000");
    EXPECT_NEAR(top(), 12000, 2);
    EXPECT_NE(told().find("MY PLAN: BEAM"), std::string::npos) << told();
}

// The footing runs from -400 to 12400, so its middle is at 6000, just where a grid line crosses
// it. A dimension picked there could hold on to either of them. When the grid moves and the
// footing doesn't, its length tells which one it took.
TEST_F(Drawings, OfPlansMeasureFromTheGridWhereItsLinesCross) {  // also over the middle of a footing
    system.NewModel("strip");
    // The coordinates "0 2*6000" are distances and give lines at 0, 6000 and 12000. The dialog of
    // the grid is not closed here; the later change sets its fields again without opening it anew.
    Play({"action SelectAll",
          "action CreateGrid",
          "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
          "set dia_grid_dialog dia_grid_ycoord \"0 2*6000\"",
          "set dia_grid_dialog dia_grid_zcoord 0",
          "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify",
          "action CreateStripFooting",
          "keyin 0,-400,0",
          "keyin 0,12400,0",
          "keyin 0,12400,0",
          "action Interrupt",
          "action NumberModified",
          "action GridViews",
          "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel",
          "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
          "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close",
          "action DrawingList"});
    Listed();
    Do("activate Drawing_selection dia_draw_select_list 1");
    auto& all = *drawings::Drawings_i::Get();
    const std::vector<int> before = all.GetObjectIds(GR_O_DIM_SET);
    // The map turns points of the model into points of the paper for this view. It is made once,
    // before the picks, from the record that the view has then.
    const drawings::ViewMap_c map(all.GetViewObject(all.GetViews().at(0), 0)->GetRecord());
    // A pick takes window coordinates, which are those of the sheet: the place of the point in the
    // view plus the origin of the view. The text of the button is put behind them, empty for a
    // plain pick and " 2" for the one that ends the series.
    const auto pick = [&map](const Vector_c& p, const char* button) {
        const Vector_c at = map.ToPaper(p), view = map.Origin();
        Do("pick \"View_10 window_1\" " + std::to_string(view.x + at.x) + ' ' + std::to_string(view.y + at.y) + " 0" + button);
    };
    Do("action DimensionY");
    pick({0, 0, 0}, "");
    pick({0, 6000, 0}, "");
    pick({2000, 3000, 0}, " 2");
    Do("action Interrupt");
    ASSERT_EQ(all.GetObjectIds(GR_O_DIM_SET).size(), before.size() + 1);
    // The id of the new set has to survive saving, the update and opening again, for length()
    // reads the same set at the end.
    const int set = all.GetObjectIds(GR_O_DIM_SET).back();
    const auto length = [&] {
        drDimension_s d;
        EXPECT_TRUE(all.ReadRecord(all.GetMembers(set).at(0), d));
        return std::abs(d.points.at(1).y - d.points.at(0).y);
    };
    EXPECT_NEAR(length(), 6000, 0.1);
    // The drawing is saved and closed before the grid changes, so the update works on the stored
    // one. The distances 0, 6450 and 5550 put the lines at 0, 6450 and 12000. A dimension held by
    // the middle of the footing would still say 6000.
    Play({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "set dia_grid_dialog dia_grid_ycoord \"0 6450 5550\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action NumberModified",
          "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
          "activate Drawing_selection dia_draw_select_list 1"});
    EXPECT_NEAR(length(), 6450, 0.1);
}

TEST_F(Drawings, OfModelViewsTakeTheirScaleAndAreAnchorPlansAsTheirPropertiesSay) {
    // Creates a plan with the given properties and returns its scale and its number of parts. The
    // scale 60 differs from the usual ones, so it can't be there by chance. ok accepts the
    // properties for new drawings, which is why it is pressed before the drawing is created.
    const auto made = [&](const char* isPlan) {
        Do("action GADrawingProperties");
        system.Press("gdraw_dial", "gr_gdraw_view");
        Do("set gdv_dial gr_dv_main_scale 60");
        Do(std::string("set gdv_dial optMnuIsAnchorPlanDrawing ") + isPlan);
        for (const char* line : {"push gdv_dial ok", "push gdraw_dial ok", "action CreateGADrawing"}) Do(line);
        EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
        system.Press("Create GA-drawing", "create");
        Do("action DrawingList");
        Listed();
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().back().id, 3));
        drView_s view;
        EXPECT_TRUE(all.ReadRecord(all.GetViews().at(0), view));
        const std::pair<int, size_t> told(int(view.scale), all.GetObjectIds(GR_O_DRAWING_PART).size());
        all.CloseBackgroundDrawing();
        return told;
    };
    EXPECT_EQ(made("No"), std::pair(60, size_t(13)));
    // An anchor plan shows what has a base with anchors, and the frame of the constructor has
    // none.
    EXPECT_EQ(made("Yes").second, 0u) << "no column stands on a base";
}

TEST_F(Drawings, OfAnchorsHaveThoseOfLeaningColumnsToo) {
    // Four members: an upright one, a column leaning from x = 9000 at its foot to 8383 at its
    // head, and two struts rising 2300 over 4000 and 2500 over 2000, which are 30 and 51 degrees.
    // The leaning column is drawn from its head down. A base is put on by picking the member where
    // it passes: at height 2000 the leaning one is at 9000 - 617 * 2000 / 3500 = 8647.
    for (const char* line : {"action PartProperties",
                             "set part_attrib profile HEB240",
                             "set part_attrib position_depth Middle",
                             "push part_attrib ok",
                             "action CreateBeam",
                             "keyin 3000,9000,0",
                             "keyin 3000,9000,3500",
                             "keyin 8383,9000,3500",
                             "keyin 9000,9000,0",
                             "keyin 6000,10500,0",
                             "keyin 10000,10500,2300",
                             "keyin 4700,9500,0",
                             "keyin 4700,11500,2500",
                             "action Interrupt",
                             "action \"Detail 1101\"",
                             "pick \"View_01 window_1\" 3000 9000 2000",
                             "keyin 3000,9000,0",
                             "pick \"View_01 window_1\" 8647 9000 2000",
                             "keyin 9000,9000,0",
                             "pick \"View_01 window_1\" 8000 10500 1150",
                             "keyin 6000,10500,0",
                             "pick \"View_01 window_1\" 4700 10500 1250",
                             "keyin 4700,9500,0",
                             "action Interrupt"})
        Do(line);
    CreateAnchorPlan();
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().front().id, 3));
    std::vector<std::string> names;
    // Keeps the first four characters and what follows the comma, so a base gives its count and
    // its bolts. "PLAN +0" has no comma: find gives npos, npos + 1 is 0, and the whole name is
    // added once more, which makes "PLANPLAN +0". Sorting frees the comparison from the order of
    // the views.
    for (const int id : all.GetViews())
        if (drView_s view; all.ReadRecord(id, view)) names.push_back(view.name.substr(0, 4) + view.name.substr(view.name.find(',') + 1));
    std::ranges::sort(names);
    // Three views of bases for four members, because equal bases share one: two are drawn for one
    // member each and the third for two.
    EXPECT_EQ(names, (std::vector<std::string>{"1 x  4 M20x400", "1 x  4 M20x400", "2 x  4 M20x400", "PLANPLAN +0"}));
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), 4u) << "both columns, and struts of 30 and 51 degrees";
    // Tells whether some point of a dimension lies within 1 mm of x. A point that can't be read
    // counts as none.
    const auto standsAt = [&all](double x) {
        return std::ranges::any_of(all.GetObjectIds(GR_O_DIMENSION), [&](int id) {
            drDimension_s d;
            return all.ReadRecord(id, d) && std::ranges::any_of(d.points, [x](const Vector_c& p) { return std::abs(p.x - x) < 1; });
        });
    };
    EXPECT_TRUE(standsAt(3000) && standsAt(4700) && standsAt(6000) && standsAt(9000)) << "where each meets its base";
    EXPECT_FALSE(standsAt(8383)) << "its head is in another plan";
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, OfAnchorsDimensionEachBaseByItsOwnBolts) {  // 15 mm from the next one
    // The second column stands 30 to the side of the first and 515 further on. The bolts of the
    // two bases come so close that a dimension could easily take one from its neighbour.
    Play({"action ColumnProperties", "set column_attrib profile HEA400", "set column_attrib bottom 0", "set column_attrib top 3000",
          "push column_attrib ok", "action CreateColumn", "keyin 0,9000", "keyin 30,9515", "action Interrupt", "action \"Detail 1101\"",
          "pick \"View_01 window_1\" 195 9000 2000", "keyin 0,9000,0", "pick \"View_01 window_1\" 225 9515 2000", "keyin 30,9515,0",
          "action Interrupt"});
    CreateAnchorPlan();
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().front().id, 3));
    std::multiset<std::string> places;  // of the bolts across
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        drView_s view;
        // The dimension knows its view by the world, so the id of the view has to be looked up
        // from that first. What can't be read is left out, and a missing one shows in the
        // comparison below.
        if (!all.ReadRecord(id, d) || !all.ReadRecord(all.GetIdentifierOfWorld(all.GetViewOfObject(id)), view)) continue;
        // Views of bolts only, and of their dimensions those whose points differ in x: direction
        // stands across the distance that is measured, so a large direction.x belongs to a
        // distance in y.
        if (view.view_type != GR_V_BOLT || std::abs(d.direction.x) > 0.5) continue;
        std::string text;
        for (const Vector_c& p : d.points) text += std::to_string(std::lround(p.x)) + ' ';
        places.insert(text);
    }
    // The bolts are 245 to either side of their column. For the first that gives -245 and 245 from
    // the line at 0, for the second 30 - 245 = -215 and 30 + 245 = 275. A multiset, so a dimension
    // that is there twice would fail too.
    EXPECT_EQ(places, (std::multiset<std::string>{"-245 0 ", "0 245 ", "-215 0 ", "0 275 "}));
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, OfAnchorsShowNoPostThatStandsOnABeam) {
    // Two columns with bases, a beam between them at 420, and a post that begins at that height in
    // the middle of the beam. AutoConnection joins the post to the beam, so it has a plate at its
    // foot but no anchors.
    Play({"action ColumnProperties",
          "set column_attrib profile HEA160",
          "set column_attrib top 1000",
          "push column_attrib apply",
          "action CreateColumn",
          "keyin 0,9000",
          "keyin 6000,9000",
          "action Interrupt",
          "action \"Detail 1101\"",
          "pick \"View_01 window_1\" 0 9000 600",
          "keyin 0,9000,0",
          "pick \"View_01 window_1\" 6000 9000 600",
          "keyin 6000,9000,0",
          "action Interrupt",
          "action PartProperties",
          "set part_attrib profile IPE160",
          "push part_attrib ok",
          "action CreateBeam",
          "keyin 0,9000,420",
          "keyin 6000,9000,420",
          "action Interrupt",
          "set column_attrib profile HEA100",
          "set column_attrib bottom 420",
          "set column_attrib top 2600",
          "push column_attrib ok",
          "action CreateColumn",
          "keyin 3000,9000",
          "action Interrupt",
          "action SelectAll",
          "action AutoConnection",
          "push diaAutoConnection connect",
          "push diaAutoConnection close"});
    // Begins with a numbering of its own, so the parts of the connections made just before have
    // marks when the plan is drawn.
    CreateAnchorPlan();
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().front().id, 3));
    // Both bases are equal and share one view. The post would show as a third view or as a third
    // mark below.
    EXPECT_EQ(all.GetViews().size(), 2u) << "the plan and the base of both columns";
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), 2u);
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, OfAnchorsTellTheLevelOfEachBaseAndTheirMarksGoWithTheColumns) {
    // The second column starts 750 higher. Its base is put at that height too, and its mark has to
    // tell the level in metres: 750 gives +0.750.
    for (const char* line : {"action ColumnProperties", "set column_attrib profile HEA240", "set column_attrib bottom 0",
                             "set column_attrib top 4500", "push column_attrib apply", "action CreateColumn", "keyin 0,9000",
                             "action Interrupt", "set column_attrib bottom 750", "push column_attrib ok", "action CreateColumn",
                             "keyin 6000,9000", "action Interrupt", "action \"Detail 1101\"", "pick \"View_01 window_1\" 115 9000 1700",
                             "keyin 0,9000,0", "pick \"View_01 window_1\" 6115 9000 1700", "keyin 6000,9000,750", "action Interrupt"})
        Do(line);
    CreateAnchorPlan();
    auto& all = *drawings::Drawings_i::Get();
    const int plan = gr_get_dialog_drawings().front().id;
    std::map<std::string, std::pair<double, double>> leaders;  // by level: from the column to its mark
    double line = 0;
    // Notes for each mark how far its text stands from the column, by the level that stands in
    // brackets, and the y of the columns in line. The asserts leave just this lambda when they
    // fail; the map was emptied before, so the checks after the call then fail as well.
    const auto look = [&] {
        leaders.clear();
        ASSERT_TRUE(all.OpenDrawing(plan, 3));
        for (const int id : all.GetObjectIds(GR_O_MARK))
            if (drMark_s mark; all.ReadRecord(id, mark)) {
                const Vector_c &text = mark.position, &column = mark.base.point;
                // The key is the text from the bracket on. The distance is rounded, because a mark
                // may come back from an update with a tiny difference.
                leaders[mark.shown.substr(mark.shown.find('('))] = {std::round(text.x - column.x), std::round(text.y - column.y)};
                line = column.y;
            }
        all.CloseBackgroundDrawing();
    };
    look();
    EXPECT_TRUE(leaders.size() == 2 && leaders.contains("(+0.000)") && leaders.contains("(+0.750)")) << testing::PrintToString(leaders);
    const auto before = leaders;
    const double lineBefore = line;
    // All moves 600 along y. The marks have to go along: the line of the columns moves by 600 and
    // the distance of each text from its column stays the same.
    for (const char* command :
         {"action SelectAll", "action MoveTranslate", "set Move dy 600", "push Move dia_move_apply", "push Move dia_move_ok",
          "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"})
        Do(command);
    look();
    EXPECT_NEAR(line, lineBefore + 600, 1);
    EXPECT_EQ(leaders, before);
}

TEST_F(Drawings, OfArrangementsLookAsNewAtTheScaleThatIsAskedFor) {
    // Returns the id of the drawing that it creates, which is the last row. The dialog is closed
    // again, so the next call opens it afresh.
    const auto create = [&] {
        Do("action CreateGADrawing");
        EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
        system.Press("Create GA-drawing", "create");
        system.Press("Create GA-drawing", "close");
        Do("action DrawingList");
        Listed();
        return gr_get_dialog_drawings().back().id;
    };
    // The scale and the places of all marks as one text, rounded to whole millimetres, so two
    // drawings can be compared at once. It depends on the marks coming in the same order in both.
    const auto marksOf = [](int drawing) {  // from the middle of the view, on paper
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(drawing, 3));
        drView_s view;
        EXPECT_TRUE(all.ReadRecord(all.GetViews().at(0), view));
        std::string marks = "1:" + std::to_string(std::lround(view.scale));
        for (const int id : all.GetObjectIds(GR_O_MARK))
            if (drMark_s mark; all.ReadRecord(id, mark))
                marks += '|' + std::to_string(std::lround(mark.position.x)) + ' ' + std::to_string(std::lround(mark.position.y));
        all.CloseBackgroundDrawing();
        return marks;
    };
    // The scale field is set although it shows 50 already: what counts as asked for is a field
    // that was set, not the value it has. "modify" changes the selected drawing, while "apply"
    // keeps the properties for new ones.
    const auto ask = [&](const char* button) {
        Do("action GADrawingProperties");
        system.Press("gdraw_dial", "gr_gdraw_view");
        Do("set gdv_dial gr_dv_main_scale 50");  // which it shows
        system.Press("gdv_dial", "ok");
        system.Press("gdraw_dial", button);
    };
    const int old = create();
    const std::string before = marksOf(old);
    // The first plan was made smaller than wanted to fit its sheet. When the user asks for 50 it
    // must get 50, and afterwards a drawing modified to 50 has to look like one that is made at
    // 50.
    EXPECT_FALSE(before.starts_with("1:50|")) << "there was no room";
    Select({int(gr_get_dialog_drawings().size())});
    ask("modify");
    const std::string now = marksOf(old);
    ask("apply");
    EXPECT_TRUE(now.starts_with("1:50|")) << now;
    EXPECT_EQ(now, marksOf(create()));
}

TEST_F(Drawings, OfElevationsGoWithTheirLineAlsoWhereAnotherOneTakesItsPlace) {
    // Line B lies at 6000 at first. "3*6000" without a leading 0 puts the first three lines at
    // 6000, 12000 and 18000, and all parts move by 6000 with them. The elevation has to go with
    // its line B to 12000 and must not stay at 6000, where line A has come to lie.
    for (const char* line :
         {"action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
          "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"GRID B\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close", "action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_ycoord \"3*6000\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action SelectAll",
          "action MoveTranslate", "set Move dy 6000", "push Move dia_move_apply", "push Move dia_move_ok", "action DrawingList"})
        Do(line);
    Listed();
    for (const char* line : {"push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"}) Do(line);
    auto& all = *drawings::Drawings_i::Get();
    drView_s view;
    ASSERT_TRUE(all.OpenDrawing(all.FindDrawing("G   [1]"), 3) && all.ReadRecord(all.GetViews().at(0), view));
    EXPECT_EQ(view.name, "GRID B");
    EXPECT_NEAR(view.system.origin.y, 12000, 0.1) << "line A lies at 6000 now";
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, OfElevationsReachDownToTheFeetOfAnchors) {
    // The work area is fitted after the base is there, and the grid views are made after that, so
    // the anchors exist when the views get their size.
    for (const char* line :
         {"action \"Detail 1101\"", "pick \"View_01 window_1\" 120 0 2000", "keyin 0,0,0", "action Interrupt", "action FitWorkArea",
          "action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
          "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list 1", "push \"Create GA-drawing\" create",
          "action DrawingList"})
        Do(line);
    Listed();
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().front().id, 3));
    drView_s view;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().at(0), view));
    constexpr double length = 400, aboveThePlate = 51;
    // The y of the view points up, so the lower edge in the model is origin.z + box.min.y. The
    // anchors begin 51 above and are 400 long, so their feet are at 51 - 400 = -349 and the view
    // has to reach below that.
    EXPECT_LT(view.system.origin.z + view.box.min.y, aboveThePlate - length);
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, OfArrangementsMarkASectionAsTheViewThatItCuts) {
    Do("action CreateGADrawing");
    EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    Do("action DrawingList");
    Listed();
    Do("activate Drawing_selection dia_draw_select_list 1");
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_FALSE(all.GetViews().empty());
    const drView_s plan = all.GetViewObject(all.GetViews().front(), 0)->GetRecord();
    // Cuts through the whole plan at half its height. The function returns the world of the new
    // view, with 0 for a failure, so the view is fetched by its world and not by its id as
    // elsewhere.
    const auto cut = [&] {
        const Vector_c &low = plan.box.min, &high = plan.box.max;
        const double middle = (low.y + high.y) / 2;
        const int world =
            gr_create_cut_view({low.x, middle, 0}, {high.x, middle, 0}, {low.x, low.y, 0}, {high.x, high.y, 0}, {}, plan.world);
        EXPECT_TRUE(world);
        return all.GetViewObject(0, world)->GetRecord();
    };
    const drView_s section = cut();
    const auto isMarkedAsPlan = [&](const drView_s& view) {
        return view.part_mark.value == plan.part_mark.value && view.weld_marks.value == plan.weld_marks.value;
    };
    EXPECT_TRUE(isMarkedAsPlan(section) && section.bolt_mark.value == plan.bolt_mark.value);
    // Applying the dialog of views without a change must not count as a choice of the user: the
    // next section still takes its marks from the plan.
    Do("action DrawingViewProperties");
    system.Press("view_dial", "apply");
    EXPECT_EQ(cut().bolt_mark.value, plan.bolt_mark.value);
    // Writes to the stored attributes directly, as if the colour had been set in the dialog. Only
    // the marks of bolts differ then, and the parts and welds must still follow the plan.
    static_cast<gr_view_at_t*>(FindAttributeDialog("view_dial")->pStoredAttributes)->vsm.line_colour = 160;
    const drView_s own = cut();
    EXPECT_TRUE(isMarkedAsPlan(own) && own.bolt_mark.value.line_colour == 160) << "what the user has set counts";

    // Views that find no room stay where they are. Those that never had a place don't lie on one another.
    const auto view = all.GetViewObject(plan.id, 0), inserted = all.GetViewObject(section.id, 0), another = all.GetViewObject(own.id, 0);
    // At scale 1 the plan is as large as the building and fits on no sheet, so PlaceViews has to
    // report failure. The two sections get an empty origin, which stands for a view that was never
    // placed; those it has to lay side by side while the plan keeps its place.
    view->Fields().scale = 1;
    for (const auto& one : {inserted.get(), another.get()}) one->SetOrigin({});
    ASSERT_TRUE(view->Modify() && inserted->Modify() && another->Modify());
    EXPECT_FALSE(all.PlaceViews());
    EXPECT_EQ(all.GetViewObject(plan.id, 0)->GetOrigin(), plan.origin);
    const drFrame_s a = all.GetViewFrame(section.id), b = all.GetViewFrame(own.id);
    // One frame has to end before the other begins, whichever of them lies on the left.
    EXPECT_TRUE(a.origin.x + a.width < b.origin.x || b.origin.x + b.width < a.origin.x);
    gr_close_drawing_and_editor();
    InitDrawingAttributeSets();
}

// The drawing of the eaves beams is out of date when all three are to get a title. On cancel the
// two that are right are modified and the third is left alone; on the other button the third is
// updated first and then takes the title too.
TEST_F(Drawings, ThatAreNotUpToDateAreUpdatedBeforeTheyAreModified) {
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    ChangeOne("EAVES", "IPE240");
    Do("action DrawingList");
    Listed();
    Select({1, 2, 3});
    Do("action SinglePartDrawingProperties");
    Do("set wdraw_dial Text_288 Frame");
    // The title is read from the drawings and not from the dialog, so it shows what was saved. An
    // empty title leaves just the bar.
    const auto titles = [] {
        auto& all = *drawings::Drawings_i::Get();
        std::string told;
        for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings()) {
            EXPECT_TRUE(all.OpenDrawing(row.id, 3));
            told += all.GetDrawing()->GetTitle(0) + '|';
            all.CloseBackgroundDrawing();
        }
        return told;
    };
    constexpr int updateAll = 1, cancel = 2;
    system.Answer("Drawings that are not up to date", cancel);
    system.Press("wdraw_dial", "modify");
    EXPECT_EQ(titles(), "Frame|Frame||");
    system.Answer("Drawings that are not up to date", updateAll);
    system.Press("wdraw_dial", "modify");
    EXPECT_EQ(titles(), "Frame|Frame|Frame|");
}

TEST_F(Drawings, OfSelectedPartsStandTogetherOnOneSheet) {
    SelectOne("EAVES");
    Do("action CreateMultidrawingOfParts");
    Do("action DrawingList");
    const std::string listed = Listed();
    EXPECT_NE(listed.find("M [1]"), listed.npos) << listed;
}

TEST_F(Drawings, OfOtherDrawingsTakeTitlesToo) {
    SelectOne("EAVES");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    Listed();
    Select({1});
    Do("action CreateMultidrawing");
    const std::string listed = Listed();
    ASSERT_NE(listed.find("M [1]"), listed.npos) << listed;
    // Two drawings are listed and the multidrawing may be either of them. row counts from 0 for
    // gr_get_dialog_drawings(), Select needs one more.
    const int row = listed.starts_with("M") ? 0 : 1;
    Select({row + 1});
    Do("action MultidrawingProperties");
    Do("set mdraw_dial Text_288 Overview");
    system.Press("mdraw_dial", "modify");
    const auto title = [row] {
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().at(row).id, 3));
        const std::string text = all.GetDrawing()->GetTitle(0);
        all.CloseBackgroundDrawing();
        return text;
    };
    EXPECT_EQ(title(), "Overview");
    // Typed but not modified. "get" has to replace it with the title that the drawing has, so the
    // field shows "Overview" again.
    Do("set mdraw_dial Text_288 Other");
    system.Press("mdraw_dial", "get");
    EXPECT_EQ(drive::Text("mdraw_dial", "Text_288"), "Overview");
}

// Goes through the ways in which a drawing takes properties: fields of the dialog, a dialog opened
// from a panel, and attributes of the user's own. The third drawing is locked from the start and
// is the measure for what must not change.
TEST_F(Drawings, TakeWhatIsModifiedInTheirProperties) {
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Select({3});
    Do("run gr_lock_on_mcb");
    // An empty title leaves two blanks between name and scale, as in "COLUMN  1:10".
    const auto told = [](int row) {  // name, first title, scale
        auto& all = *drawings::Drawings_i::Get();
        const gr_drawing_list_table_t drawing = gr_get_dialog_drawings().at(row);
        EXPECT_TRUE(all.OpenDrawing(drawing.id, 3));
        drView_s view;
        all.ReadRecord(all.GetViews().at(0), view);
        const std::string text =
            all.GetDrawing()->GetName() + ' ' + all.GetDrawing()->GetTitle(0) + " 1:" + std::to_string(int(view.scale));
        all.CloseBackgroundDrawing();
        return text;
    };
    EXPECT_EQ(told(0) + '|' + told(2), "COLUMN  1:10|EAVES  1:10");

    Select({1, 2, 3});
    Do("action AssemblyDrawingProperties");
    Do("set adraw_dial Text_288 Frame");
    // Fields can be set while their panel is shown, so the tree goes to the panel first.
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"");
    Do("set adraw_dial gr_dv_main_scale 20");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(told(0) + '|' + told(1) + '|' + told(2), "COLUMN Frame 1:20|GIRDER Frame 1:20|EAVES  1:10") << "the last one is locked";

    system.Press("adraw_dial", "modify");  // they have all of it already: nothing is saved, and there is no step more to undo
    // A single undo takes title and scale back on both drawings. Had the second press of Modify
    // made a step of its own, this undo would have met that one and the title would still be
    // there.
    Do("action Undo");
    EXPECT_EQ(told(0) + '|' + told(1), "COLUMN  1:10|GIRDER  1:10");

    Select({1});
    system.Press("adraw_dial", "get");
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/Titles\"");
    EXPECT_NE(drive::Dump("adraw_dial").find("COLUMN"), std::string::npos);

    // A dialog below a panel: what it applies is taken, and nothing else of it
    const auto height = [](int row) {
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().at(row).id, 3));
        const double text = all.GetDrawing()->Fields().dimensions.dim_text_height;
        all.CloseBackgroundDrawing();
        return text;
    };
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"");
    // The height is accepted in the lower dialog with ok and reaches the drawing with Modify in
    // the upper one. Row 1 alone is selected, so the second drawing keeps its height.
    system.Press("adraw_dial", "gr_adraw_dim");
    Do("set add_dial dim_text_height 7");
    system.Press("add_dial", "ok");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(height(0), 7);
    EXPECT_NE(height(1), 7);

    const auto hasGrid = [](int row) {
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().at(row).id, 3));
        const int isOn = all.GetDrawing()->Fields().grid.grid_on;
        all.CloseBackgroundDrawing();
        return isOn;
    };
    // The grid is set to the opposite of what it is, so the check holds whichever way new drawings
    // begin.
    const int isOn = hasGrid(0);
    system.Press("adraw_dial", "gr_adraw_grid");
    Do(std::string("set adgrid_dial gr_drawing_grid_on ") + (isOn ? "\"Not shown\"" : "Shown"));
    system.Press("adgrid_dial", "ok");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(hasGrid(0), !isOn);

    // Attributes of the user's own
    const auto comment = [](int row) {
        std::string text;
        models().GetAttribute(gr_get_dialog_drawings().at(row).id, "comment", text);
        return text;
    };
    Select({1, 2});
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/User-defined attributes\"");
    Do("set adraw_dial comment urgent");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(comment(0) + '|' + comment(1) + '|' + comment(2), "urgent|urgent|");
    // Typed and not applied; "get" brings the attribute of the drawing back into the field.
    Do("set adraw_dial comment late");
    system.Press("adraw_dial", "get");
    EXPECT_EQ(drive::Text("adraw_dial", "comment"), "urgent");
    system.Press("adraw_dial", "cancel");
    // The attributes shown must be those of the selected drawing. The third has none, so the field
    // has to become empty although it showed "urgent" for another drawing before.
    Select({3});
    Do("action DrawingListAttributes");
    EXPECT_EQ(drive::Text("adraw_dial", "comment"), "") << "of the drawing that is selected";
    Select({2});
    Do("action DrawingListAttributes");
    EXPECT_EQ(drive::Text("adraw_dial", "comment"), "urgent");
    Do("action Undo");
    EXPECT_EQ(comment(0), "");
}

TEST_F(Drawings, KeepTheirListOfViewsWhenTheyAreNotMadeAnew) {
    SelectOne("GIRDER");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Select({1});
    Do("action AssemblyDrawingProperties");
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"");
    // "get" reloads the dialog from the drawing first, so the label cut out of the dump is the one
    // that the drawing has and not what was typed. It stands between the front view's words and
    // the next " |".
    const auto label = [this] {
        system.Press("adraw_dial", "get");
        const std::string shown = drive::Dump("adraw_dial"), before = "Front view | Auto | ";
        const size_t begin = shown.find(before) + before.size();
        return shown.substr(begin, shown.find(" |", begin) - begin);
    };
    // The default 0 stands for no question being expected, and then no answer is prepared. What is
    // returned was read back from the drawing.
    const auto modify = [&](const char* text, int answer = 0) {
        EXPECT_TRUE(drive::EditCell("adraw_dial", "table_ViewsTable", 1, "col_ViewLabel", text));
        if (answer) system.Answer("views of drawings change", answer);
        system.Press("adraw_dial", "modify");
        return label();
    };
    enum { Yes = 1, No };
    // Fills the table of views; without it there would be no first row whose cell could be edited.
    label();
    EXPECT_EQ(modify("Ahead", Yes), "Ahead");
    EXPECT_EQ(modify("Behind", No), "Ahead");
    // A frozen drawing doesn't get its views made anew, so no question comes up and the label
    // stays, while the scale set beside it is accepted.
    Do("run gr_freeze_on_mcb");
    Do("set adraw_dial gr_dv_main_scale 20");  // which a frozen one takes
    EXPECT_EQ(modify("Behind"), "Ahead");
    Do("run gr_freeze_off_mcb");

    // The same again with the drawing open in the editor. Who answers no leaves it without unsaved
    // changes, and who answers yes can undo it there.
    Do(std::string("activate ") + drawingListDialog + ' ' + drawingListTable + " 1");
    EXPECT_EQ(modify("Behind", No), "Ahead");
    EXPECT_FALSE(drawings::Drawings_i::Get()->HasUnsavedChanges());
    EXPECT_EQ(modify("Behind", Yes), "Behind");
    Do("action Undo");
    EXPECT_EQ(label(), "Ahead");
}

TEST_F(Drawings, BeginWithTheUserAttributesOfTheirDialogs) {
    Do("action AssemblyDrawingProperties");
    Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/User-defined attributes\"");
    Do("set adraw_dial comment urgent");
    system.Press("adraw_dial", "ok");
    const auto comments = [] {
        std::string all;
        for (const auto& row : gr_get_dialog_drawings()) {
            std::string text;
            models().GetAttribute(row.id, "comment", text);
            all += text + '|';
        }
        return all;
    };
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    EXPECT_EQ(comments(), "urgent|urgent|urgent|");
    Do("action Undo");
    // The undo takes the drawings away together with their attributes, so the list is empty. Redo
    // brings them back, and they are needed for the multidrawing below.
    EXPECT_EQ(comments(), "");
    Do("action Redo");

    for (const char* line :
         {"action GADrawingProperties", "push gdraw_dial gr_gdraw_more", "set gadrawing_1 comment plan", "push gadrawing_1 OK_button",
          "push gdraw_dial ok", "action CreateGADrawing", "action MultidrawingProperties", "push mdraw_dial gr_mdraw_more",
          "set multidrawing_1 comment both", "push multidrawing_1 OK_button", "push mdraw_dial ok"})
        Do(line);
    Listed();
    Select({1, 2});
    Do("action CreateMultidrawing");
    Do("action CreateGADrawing");
    EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    // Read from the model and not from the list, so it doesn't matter what the list shows. A set,
    // because three assembly drawings say the same; each kind has to have the text of its own
    // dialog.
    std::set<std::string> all;
    for (const int id : productmodel::Structural().ObjectIds(DB_DRAWING))
        if (std::string text; models().GetAttribute(id, "comment", text)) all.insert(text);
    EXPECT_EQ(all, (std::set<std::string>{"both", "plan", "urgent"}));
}

TEST_F(Drawings, TakeTheUserAttributesThatWereTouchedAndNoOthers) {
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Listed();
    // Touches one field in the given rows and closes the dialog, so each call starts with a dialog
    // in which nothing is touched.
    const auto modify = [&](std::vector<int> rows, const char* field, const char* value) {
        Select(rows);
        Do("action DrawingListProperties");
        Do("tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/User-defined attributes\"");
        Do(std::string("set adraw_dial ") + field + " \"" + value + '"');
        system.Press("adraw_dial", "modify");
        system.Press("adraw_dial", "cancel");
    };
    const auto texts = [](const char* name) {
        std::string all;
        for (const auto& row : gr_get_dialog_drawings()) {
            std::string text;
            models().GetAttribute(row.id, name, text);
            all += text + '|';
        }
        return all;
    };
    modify({1}, "comment", "one");
    modify({2}, "comment", "two");
    // Two drawings with different comments get one more attribute together. The dialog can show
    // the comment of one of them at most, so writing all its fields would have made them equal.
    modify({1, 2}, "USER_FIELD_1", "both");
    EXPECT_EQ(texts("comment"), "one|two||") << "each keeps what it had";
    EXPECT_EQ(texts("USER_FIELD_1"), "both|both||");
    // An emptied field is touched as well and has to clear the attribute.
    modify({2}, "comment", "");
    EXPECT_EQ(texts("comment"), "one|||");

    // The third drawing never had a comment. When it is deleted and made anew, it must not get one
    // that was typed for another drawing.
    Select({3});
    Do("answer elete 1");
    Do("push Drawing_selection dia_draw_select_delete");
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Listed();
    EXPECT_EQ(texts("comment"), "one|||") << "Modify says nothing about new drawings";
}

TEST_F(Drawings, TakeOnlyTheTickedRowsOfALoadedSetting) {
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Select({1});
    Do("action AssemblyDrawingProperties");
    Do("set adraw_dial gr_adraw_saveas_file mine");
    system.Press("adraw_dial", "save_as");
    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_adraw_get_menu", "mine"));
    system.Press("adraw_dial", "load");
    const auto name = [] {
        db_drawing_c_tag entry;
        EXPECT_TRUE(drawings::Drawings_i::Get()->ReadDrawingEntry(gr_get_dialog_drawings().at(0).id, entry));
        return entry.name;
    };
    const std::string tree = "tree adraw_dial gratCastUnitDrawingAttributesMenuTree ";
    // Unticks the root of the tree, so no row of the loaded setting is taken and Modify leaves the
    // drawing as it is.
    Do(tree + "uncheck \"Assembly drawing properties\"");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(name(), "COLUMN");

    // The number of the sheet is part of the mark.
    const std::string all = Listed();
    // Back to the properties of the drawing, with its rows ticked again. The sheet number then
    // changes the mark from [A\1] to [A\1 - 3] and leaves the name alone.
    system.Press("adraw_dial", "get");
    Do("set adraw_dial txtFldSheetNumber 3");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(Listed(), "A [A\\1 - 3]|A [A\\2]|A [A\\3]|");
    EXPECT_EQ(name(), "COLUMN");
    Do("action Undo");
    EXPECT_EQ(Listed(), all);
}

TEST_F(Drawings, LookAsTheirOwnPropertiesSayWhereNobodyHasSavedOthersForViews) {
    // Makes the drawing of the girder and tells in one text whether each view is cut short,
    // followed by its marks. The drawing belongs to the assembly, so it is found through the
    // assembly of the selected part.
    const auto marks = [&] {
        SelectOne("GIRDER");
        Do("action CreateAssemblyDrawings");
        auto& all = *drawings::Drawings_i::Get();
        int girder = 0;
        for (const int id : selt_get_selected_ids()) girder = id;
        EXPECT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(models().GetAssemblyOf(girder)), 3));
        std::string text;
        for (const int id : all.GetViews()) text += all.GetViewObject(id, 0)->GetRecord().cut_on ? "short " : "whole ";
        for (const int id : all.GetObjectIds(GR_O_MARK))
            if (drMark_s mark; all.ReadRecord(id, mark) && mark.kind == 0) text += mark.shown + '|';
        all.CloseBackgroundDrawing();
        return text;
    };
    for (const char* line : {"action AssemblyDrawingProperties",
                             "tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"",
                             "set adraw_dial gr_view_cut_on No", "push adraw_dial gr_adraw_pmark", "select adpm_dial gr_mark_elements 4",
                             "push adpm_dial gr_add_element", "push adpm_dial ok", "push adraw_dial ok"})
        Do(line);
    const std::string made = marks();
    // The start shows that there is a view at all and that it is whole; the search for "short"
    // covers the remaining ones.
    EXPECT_TRUE(made.starts_with("whole ")) << made;
    EXPECT_EQ(made.find("short"), made.npos) << made;
    EXPECT_NE(made.find("S355JR|"), made.npos) << "with their material: " << made;
    EXPECT_NE(made.find("IPE"), made.npos) << "beside what marks usually say: " << made;
}

TEST_F(Drawings, AWizardMakesThem) {
    const auto run = [&](int row) {
        Do("action CreateDrawings");
        EXPECT_TRUE(drive::SelectRows("dia_auto_drawings", "auto_drawings_list", {row})) << drive::Dump("dia_auto_drawings");
        system.Press("dia_auto_drawings", "auto_drawings_create_selected");
        Do("action DrawingList");
        return Listed();
    };
    Do("action SelectAll");
    EXPECT_EQ(run(4), "A [A\\1]|A [A\\2]|A [A\\3]|W [P\\1]|W [P\\2]|W [P\\3]|");
    EXPECT_EQ(run(4), "A [A\\1]|A [A\\2]|A [A\\3]|W [P\\1]|W [P\\2]|W [P\\3]|") << "they are there already";
}

// Girders get thick lines, by a filter and a file of the settings of parts.
TEST_F(Drawings, GiveObjectsOfAFilterTheirOwnLook) {
    FilterGirders(".wdf");
    writeFile(system / "hall/attributes/red.wdp", "visible_colour 160\n");
    writeFile(system / "hall/attributes/mine.dproc", "set_drawing_type(single) set_classifier(Part, girders, red) create_drawings(all)");
    // The wizard works on its own choice of parts, and the selection of the user has to be there
    // again afterwards.
    const int selected = selt_count_selected(false);
    bool ok = false;
    ASSERT_TRUE(RunDrawingWizardOnSelection("all", "mine.dproc", ok, true)) << system.TakeLog();
    EXPECT_EQ(selt_count_selected(false), selected);
    EXPECT_EQ(Colours(), "154 160 154 ");
}

// The same by the names of files alone, for a view with settings of its own.
TEST_F(Drawings, GiveObjectsInAViewTheirOwnLook) {
    FilterGirders(".vf");
    // The name is the link: filter, then the setting of the view, then the filter to apply. The
    // wizard's file names plain.wd, which gives the front view the setting "plain"; plain.vi says
    // that object-level settings count, and so girders.vf and this file are found.
    writeFile(system / "hall/attributes/filter_plain_girders.vp", "visible_colour 160\n");
    writeFile(system / "hall/attributes/plain.vi", "UseDetailedObjectLevelSettings 1\n");
    writeFile(system / "hall/attributes/plain.wd", "dv.aDrawingViews \"1;1;Front;plain\"\n");
    writeFile(system / "hall/attributes/mine.dproc", "set_drawing_type(single) set_drawing_attributes(plain) create_drawings(all)");
    bool ok = false;
    ASSERT_TRUE(RunDrawingWizardOnSelection("all", "mine.dproc", ok, true)) << readFile(system / "hall/wizard.log");
    EXPECT_EQ(Colours(), "154 160 154 ");
}

TEST_F(Drawings, AreClonedForSimilarParts) {
    // The texts of a drawing, joined. A drawing that doesn't open gives an empty text, so a check
    // that something is missing should go with one that the drawing is there.
    const auto texts = [&](const char* key) {
        auto& all = *drawings::Drawings_i::Get();
        std::string found;
        if (!all.OpenDrawing(all.FindDrawing(key), 3)) return found;
        for (const int id : all.GetObjectIds(GR_O_TEXT))
            if (drText_s text; all.ReadRecord(id, text)) found += text.text + '|';
        all.CloseBackgroundDrawing();
        return found;
    };
    SelectOne("GIRDER");
    Do("action CreateSinglePartDrawings");
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(all.FindDrawing("W [P\\2]"), 4));
    grclaText_c note;
    note.Fields().text = "Paint it blue";
    note.Fields().view = 10;
    ASSERT_TRUE(note.Insert());
    // Saved before it is closed, since cloning starts from the stored drawing.
    ASSERT_TRUE(all.SaveDrawing(all.GetActiveDrawingId()));
    all.CloseBackgroundDrawing();

    Do("action DrawingList");
    Select({1});
    Do("action CloneDrawing");
    // With nothing selected there is nothing to clone for, and the button has to be greyed.
    selt_unselect_all();
    EXPECT_NE(drive::Dump("diaDrawingCloning").find("\"Clone for selected objects\" (greyed)"), std::string::npos)
        << drive::Dump("diaDrawingCloning");
    // Two selections work together: the row in the list is the drawing to copy, and the part in
    // the model is the one to draw.
    SelectOne("EAVES");
    system.Press("diaDrawingCloning", "clone_selected_pb");
    EXPECT_EQ(Listed(), "W [P\\2]|W [P\\3] Cloned|");
    EXPECT_NE(texts("W [P\\3]").find("Paint it blue"), std::string::npos);

    // Who leaves the texts out has them left out for good.
    Do("set diaDrawingCloning object_text Ignore");
    Select({1});
    SelectOne("EAVES");
    system.Press("diaDrawingCloning", "clone_selected_pb");
    EXPECT_EQ(texts("W [P\\3]").find("Paint it blue"), std::string::npos);
    Select({2});
    // A clone is made anew by cloning it again, not from the properties alone. The text that was
    // left out must not come back with it.
    system.Answer("Clone it anew", 1);
    Do("action RecreateDrawing");
    EXPECT_EQ(texts("W [P\\3]").find("Paint it blue"), std::string::npos);
    Do("action CloneDrawing");
    Do("set diaDrawingCloning object_text Clone");  // the dialog remembers it
    system.Press("diaDrawingCloning", "close");
}

TEST_F(Drawings, AreCalledAfterTheirPartsUntilTheyGetAnotherName) {
    const auto names = [] {
        std::string all;
        Listed();
        for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings()) all += row.name + std::string("|");
        return all;
    };
    // Selects all parts of one name and renames them together, so they stay equal and keep one
    // mark. Renaming one of them would split the mark.
    const auto rename = [](const char* before, const std::string& name) {
        std::string ids;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == before) ids += ' ' + std::to_string(id);
        for (const std::string& line : {"objects" + ids, std::string("action PartProperties"), "set part_attrib name " + name,
                                        std::string("push part_attrib modify"), std::string("action NumberModified")})
            Do(line);
    };
    SelectOne("GIRDER");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    Select({1});
    SelectOne("EAVES");
    Do("action CloneDrawing");
    system.Press("diaDrawingCloning", "clone_selected_pb");
    EXPECT_EQ(names(), "GIRDER|EAVES|");

    auto& all = *drawings::Drawings_i::Get();
    db_drawing_c_tag entry;
    ASSERT_TRUE(all.ReadDrawingEntry(all.FindDrawing("W [P\\3]"), entry));
    // Written to the entry itself, which makes it a name given by the user. From here on it must
    // outlast updates, while the other drawing goes on taking the name of its part.
    entry.name = "NORTH SIDE";
    ASSERT_TRUE(all.WriteDrawingEntry(entry));
    for (const auto& [before, name] : {std::pair("GIRDER", "RAFTER"), std::pair("EAVES", "PURLIN")}) rename(before, name);
    const auto update = [this] {
        Do("push Drawing_selection select_all");
        system.Press(drawingListDialog, "dia_draw_select_update");
    };
    update();
    EXPECT_EQ(names(), "RAFTER|NORTH SIDE|");

    rename("RAFTER", "TRUSS");
    Select({1});
    system.Answer("Make this drawing anew?", 1);
    Do("action RecreateDrawing");
    EXPECT_EQ(names(), "TRUSS|NORTH SIDE|");
    // After being made anew, the first drawing still has to follow its part: making it anew must
    // not turn the name it has into a given one.
    rename("TRUSS", "TIE");
    update();
    EXPECT_EQ(names(), "TIE|NORTH SIDE|");
}

TEST_F(Drawings, KeepTheirNamesInTheEditorWhenTheirOwnPartGetsAnotherMark) {
    auto& all = *drawings::Drawings_i::Get();
    SelectOne("COLUMN");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    const int drawing = all.FindDrawing("W [P\\1]");
    db_drawing_c_tag entry;
    db_part_s part;
    // The drawing is opened in the editor before its part changes, and stays open through the
    // numbering. The entry tells which of the six columns it was made from.
    ASSERT_TRUE(gr_open_drawing(drawing, true) && all.ReadDrawingEntry(drawing, entry));
    ASSERT_TRUE(models().ReadObjectRecord(entry.object, DB_PART, part));
    part.name = "STAY";
    part.profile = "HEA100";
    ASSERT_TRUE(model::store::Db(1).Update(part));
    models().CommitChanges();
    Do("action NumberModified");
    // The changed column was the one that the drawing was made from. The drawing stays with the
    // mark and the five other columns, so it keeps their name and doesn't become "STAY".
    EXPECT_EQ(Listed(), "W [P\\1] Quantity decreased|") << "five are left";
    Select({1});
    Do("action UpdateDrawing");
    EXPECT_EQ(all.GetDrawing()->Fields().name, "COLUMN");
    gr_close_drawing_and_editor();
}

TEST_F(Drawings, AndMarksStandInLogsThatTheMenuShows) {
    // The report is closed if it came up, so the next log doesn't read the lines of this one.
    const auto log = [](const char* action) {
        Do(std::string("action ") + action);
        const std::string lines = drive::Dump("qz_report");
        if (!lines.empty()) Do("close qz_report");
        return lines;
    };
    EXPECT_NE(log("NumberingLog").find("P\\2"), std::string::npos);
    Do("action acmd_save_model");
    EXPECT_NE(log("HistoryLog").find(db_get_username()), std::string::npos);
}

TEST_F(Drawings, TakeTheObjectLevelSettingsOfTheirDialog) {
    FilterGirders(".wdf");
    writeFile(system / "hall/attributes/red.wdp", "visible_colour 160\n");
    Do("action SinglePartDrawingProperties");
    Do("tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"");
    system.Press("wdraw_dial", "object_level_settings");
    system.Press("wclassifier_dial", "AddRow");
    EXPECT_NE(drive::Dump("wclassifier_dial").find("girders"), std::string::npos) << drive::Dump("wclassifier_dial");
    EXPECT_NE(drive::Dump("wclassifier_dial").find("modify \"Modify\" (greyed)"), std::string::npos) << "no drawing is selected";
    system.Press("wclassifier_dial", "ok");
    EXPECT_NE(drive::Dump("wdraw_dial").find("\"Object-level settings\" = \"Yes\""), std::string::npos) << drive::Dump("wdraw_dial");
    Do("set wdraw_dial gr_wdraw_saveas_file mine");
    system.Press("wdraw_dial", "save_as");
    system.Press("wdraw_dial", "ok");
    EXPECT_NE(readFile(system / "hall/attributes/mine.wd.copt").find("girders"), std::string::npos);
    // The row has to stay in the dialog even when the file of its filter is gone. The filter is
    // written again below, because the drawings can't find the girders without it.
    std::filesystem::remove(system / "hall/attributes/girders.wdf");
    Do("action SinglePartDrawingProperties");
    system.Press("wdraw_dial", "object_level_settings");
    EXPECT_NE(drive::Dump("wclassifier_dial").find("girders | Part | red | .wdf | "), std::string::npos) << drive::Dump("wclassifier_dial");
    system.Press("wclassifier_dial", "cancel");
    system.Press("wdraw_dial", "cancel");
    FilterGirders(".wdf");

    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    EXPECT_EQ(Colours(), "154 160 154 ");
    // The rows that were accepted with ok hold for all new drawings, also for those of later
    // tests.
    InitDrawingAttributeSets();  // the next test begins with its own
}

TEST_F(Drawings, ThatAreThereTakeObjectLevelSettings) {
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    Select({1, 2, 3});
    FilterGirders(".wdf");
    writeFile(system / "hall/attributes/red.wdp", "visible_colour 160\n");
    Do("action SinglePartDrawingProperties");
    Do("tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"");
    system.Press("wdraw_dial", "object_level_settings");
    system.Press("wclassifier_dial", "AddRow");
    // Drawings that exist have to be made anew for this, so a question comes first. Button 2
    // declines and leaves the colours; button 1 accepts, and a single undo takes it back.
    system.Answer("made anew", 2);
    system.Press("wclassifier_dial", "modify");
    EXPECT_EQ(Colours(), "154 154 154 ") << "the user said no";
    system.Answer("made anew", 1);
    system.Press("wclassifier_dial", "modify");
    EXPECT_EQ(Colours(), "154 160 154 ");
    Do("action Undo");
    EXPECT_EQ(Colours(), "154 154 154 ");
    InitDrawingAttributeSets();
}

TEST_F(Drawings, AnOpenViewTakesObjectLevelSettings) {
    FilterGirders(".vf");
    writeFile(system / "hall/attributes/red.vp", "visible_colour 160\n");
    SelectOne("GIRDER");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    ASSERT_EQ(Listed(), "W [P\\2]|");
    Do("activate Drawing_selection dia_draw_select_list 1");
    auto& all = *drawings::Drawings_i::Get();
    const int part = all.GetObjectIds(GR_O_DRAWING_PART).at(0);
    const auto colour = [&] {
        drPart_s record;
        EXPECT_TRUE(all.ReadRecord(part, record));
        return int(record.visible_colour);
    };
    drPart_s record;
    // The settings belong to the view, so the view is selected: the record of the part names its
    // world, and that leads to the id of the view.
    ASSERT_TRUE(all.ReadRecord(part, record) && grseSelectObjects(std::array{all.GetIdentifierOfWorld(record.view)}));
    Do("action DrawingViewProperties");
    Do("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Attributes\"");
    system.Press("view_dial", "object_level_settings");
    system.Press("vclassifier_dial", "AddRow");
    system.Press("vclassifier_dial", "ok");
    system.Press("view_dial", "modify");
    EXPECT_EQ(colour(), 160);
    // Loads the rows that the view has taken, then switches them off. The part has to return to
    // 154 with its id unchanged, for colour() reads the same part each time.
    system.Press("view_dial", "get");
    Do("set view_dial radioboxYesNo No");
    system.Press("view_dial", "modify");
    EXPECT_EQ(colour(), 154);
    gr_close_drawing_and_editor();
    InitDrawingAttributeSets();
}

// Which objects, how some of them look, and what the setting is called
TEST_F(Drawings, ThatAreThereTakeAllOfALoadedSetting) {
    Do("action CreateGADrawing");
    EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    Do("action DrawingList");
    Listed();
    Select({1});
    const int drawing = gr_get_dialog_drawings().at(0).id;
    // The name of the setting, then how many parts have which colour, in the order of the colours
    // since a map sorts them. Thus "beams: 4 x 154 3 x 160" is 7 parts, of which the 3 girders
    // have a look of their own.
    const auto shown = [&] {
        auto& all = *drawings::Drawings_i::Get();
        if (!all.OpenDrawing(drawing, 3)) return std::string("none");
        std::map<int, int> colours;
        for (const int id : all.GetObjectIds(GR_O_DRAWING_PART))
            if (drPart_s part; all.ReadRecord(id, part)) ++colours[part.visible_colour];
        std::string told = all.GetDrawing()->Fields().style + ':';
        for (const auto& [colour, count] : colours) told += ' ' + std::to_string(count) + " x " + std::to_string(colour);
        all.CloseBackgroundDrawing();
        return told;
    };
    const std::string before = shown();
    EXPECT_TRUE(before.starts_with("standard: 13 x ")) << before;
    FilterGirders(".gdf");
    writeFile(system / "hall/attributes/red.gdp", "visible_colour 160\n");
    writeFile(system / "hall/attributes/beams.gd", "UseDetailedObjectLevelSettings 1\n");
    // Both files are named after the setting they belong to, beams.gd. The filter reduces the plan
    // to girders and eaves beams, and the rows give the girders among them the look of red.gdp.
    ASSERT_TRUE(gratWriteFilterFile(Named({"GIRDER", "EAVES"}), "beams.gd", ".filter"));
    ASSERT_TRUE(gratWriteClassifierFile("beams.gd", {gratMakeRow("girders", "albl_Part", "red")}));
    Do("action GADrawingProperties");
    ASSERT_TRUE(drive::Choose("gdraw_dial", "gr_gdraw_get_menu", "beams"));
    system.Press("gdraw_dial", "load");
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(shown(), "beams: 4 x 154 3 x 160");
    // Turns the look off and keeps the filter, so 7 parts are left and all have the usual colour.
    // Turned on again, the rows are still there.
    Do("set gdraw_dial radioboxYesNo No");
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(shown(), "beams: 7 x 154");
    Do("set gdraw_dial radioboxYesNo Yes");
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(shown(), "beams: 4 x 154 3 x 160");

    writeFile(system / "hall/attributes/beams.gd", "UseDetailedObjectLevelSettings 0\n");
    // "standard" is loaded in between, so nothing in the dialog is left from the first time that
    // "beams" was loaded, and what shows afterwards comes from the changed file.
    for (const char* setting : {"standard", "beams"}) {
        ASSERT_TRUE(drive::Choose("gdraw_dial", "gr_gdraw_get_menu", setting));
        system.Press("gdraw_dial", "load");
    }
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(shown(), "beams: 7 x 154") << "its rows are there, but it says that they don't count";
    InitDrawingAttributeSets();
}

TEST_F(Drawings, KeepTheListOfPartsFreeWhenAnUpdateAddsDimensions) {
    db_part_s girder, cut;
    girder.profile = "IPE300";
    girder.material = "S235JR";
    girder.name = "LONGER";
    cut.profile = "PL400";
    // The beam ends at 6000 and the cut reaches from 5900 to 6100, so it takes the corner off its
    // end. The bolts give the drawing dimensions to begin with.
    const int id = models().CreateBeam(girder, {0, 0, 0}, {6000, 0, 0});
    ASSERT_TRUE(models().CreatePolygonCut(cut, id, {{5900, 90, 0}, {6100, 90, 0}, {6100, 200, 0}, {5900, 200, 0}}));
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.distX = "70";
    bolts.distY = "60";
    bolts.shape = 1;
    ASSERT_TRUE(models().CreateBolts(bolts, {id}, {50, 0, 0}, {500, 0, 0}));
    models().CommitChanges();
    Do("action NumberModified");
    SelectOne("LONGER");
    Do("action CreateSinglePartDrawings");
    ASSERT_TRUE(models().ReadObjectRecord(id, DB_PART, girder));
    // The end moves out by 500 to 6500, and the cut from 5900 to 6100 now lies within the beam.
    // That needs more dimensions than before, and the views must still keep clear of the tables on
    // the sheet.
    girder.place.d2[0] = 500;  // the cope becomes a notch
    ASSERT_TRUE(model::store::Db(1).Update(girder));
    models().CommitChanges();
    Do("action NumberModified");
    Do("action DrawingList");
    Listed();
    Select({1});
    system.Press(drawingListDialog, "dia_draw_select_update");
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().at(0).id, 3));
    EXPECT_TRUE(drawings::areViewsClearOfTables());
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, GetTheSheetThatIsChosenByItsName) {
    SelectOne("GIRDER");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Listed();
    Do("activate Drawing_selection dia_draw_select_list 1");
    // The sheet is searched for automatically unless the mode is Fixed, so that is set before A2
    // is chosen.
    for (const char* line :
         {"action DrawingProperties", "tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/Layout\"",
          "set adraw_dial gr_size_searching_mode Fixed", "set adraw_dial gr_dl_sheet A2", "push adraw_dial modify"})
        Do(line);
    drExtents_s sheet;
    ASSERT_TRUE(drawings::Drawings_i::Get()->GetDrawingExtents(sheet));
    // An A2 sheet is 594 by 420; both are 10 less here.
    EXPECT_EQ(std::pair(sheet.width, sheet.height), std::pair(584.0, 410.0));
    gr_close_drawing_and_editor();
}

// Stands outside the fixture, because it needs a model without the frame. So it has a System of
// its own and runs its lines without Do, which belongs to the fixture. The truss is 60 m long; at
// 1:10 that would be 6 m on paper.
TEST(DrawingsOfAVeryLongTruss, TakeASmallerScaleThanIsWanted) {
    System system;
    system.NewModel();
    for (const std::string line : {"answer \"Objects outside\" 1",
                                   "action PartProperties",
                                   "set part_attrib profile SHS200*8",
                                   "push part_attrib ok",
                                   "action CreateBeam",
                                   "keyin 0,0,0",
                                   "keyin 60000,0,0",
                                   "keyin 0,0,2000",
                                   "keyin 60000,0,2000",
                                   "keyin 300,0,0",
                                   "keyin 300,0,2000",
                                   "keyin 59700,0,0",
                                   "keyin 59700,0,2000",
                                   "action Interrupt",
                                   "action SelectAll",
                                   "action AutoConnection",
                                   "push diaAutoConnection connect",
                                   "push diaAutoConnection close",
                                   "action NumberModified",
                                   "action SelectAll",
                                   "action CreateAssemblyDrawings",
                                   "action DrawingList"})
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    auto& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.OpenDrawing(gr_get_dialog_drawings().at(0).id, 3));
    drExtents_s sheet;
    ASSERT_TRUE(all.GetDrawingExtents(sheet));
    ASSERT_FALSE(all.GetViews().empty());
    for (const int id : all.GetViews()) {
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(id, view));
        // The box is measured from the origin of the view, so the origin is added before it is
        // compared with the edges of the sheet, 0 and its width.
        const drBox_s box = drawings::ViewMap_c(view).PaperBox();
        EXPECT_GT(view.origin.x + box.min.x, 0);
        EXPECT_LT(view.origin.x + box.max.x, sheet.width);
    }
    EXPECT_TRUE(drawings::areViewsClearOfTables());
    all.CloseBackgroundDrawing();
}

TEST_F(Drawings, StayWhenTheirOwnPartIsDeleted) {
    SelectOne("COLUMN");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    // The selection still holds the column that the drawing was made from. Deleting it leaves the
    // drawing with the other five, and no numbering is needed for the list to say so.
    Do("action DeleteSelected");
    EXPECT_EQ(Listed(), "W [P\\1] Quantity decreased|") << "five are left";
    Select({1});
    system.Press(drawingListDialog, "dia_draw_select_update");
    EXPECT_EQ(Listed(), "W [P\\1] Drawing updated|");
    // The deletion is undone, but the drawing was updated for five columns. With six there again
    // it counts one too few.
    Do("action Undo");
    EXPECT_EQ(Listed(), "W [P\\1] Quantity increased|");
}

TEST_F(Drawings, AndNcFilesHoldUntilTheirPieceDiffersByTheToleranceOfTheNumbering) {
    for (const char* line : {"action CreateBeam", "keyin 3000,3000,0", "keyin 6000,3000,0", "action Interrupt", "action NumberModified"})
        Do(line);
    const int beam = productmodel::Structural().ObjectIds(DB_PART).back();
    const std::string object = "objects " + std::to_string(beam);
    for (const char* line : {"action CreateSinglePartDrawings", "action CreateAssemblyDrawings", "action DrawingList"}) {
        Do(object);
        Do(line);
    }
    const std::string drawn = Listed(), mark = drawings::Drawings_i::Get()->GetPositionText(beam, 2);
    std::string name = "/DSTV_Profiles/" + mark + ".nc1";
    // The mark has a backslash, which can't stand in the name of a file: P\4 is written as
    // P_4.nc1.
    std::ranges::replace(name, '\\', '_');
    // Makes the NC file again each time and returns its contents, or an empty text if there is
    // none.
    const auto written = [&] {
        for (const std::string& line : {object, std::string("action CreateNCFiles"), std::string("push diaNCFilesDialog create")}) Do(line);
        return tools::LoadFile(db_get_project_directory_name() + name).value_or("");
    };
    const std::string issued = written();
    EXPECT_NE(issued.find("3000.00"), issued.npos) << name;
    // Both values are measured from the first length of 3000: 0.7 is within the tolerance and 1.4
    // is beyond it. The second step is again just 0.7 longer than the first. If the piece were
    // compared with its last state and not with the one that was issued, both steps would pass and
    // the beam could grow without end.
    for (const auto& [longer, isSame] : {std::pair("0.7", true), {"1.4", false}}) {  // in two steps that are less each
        for (const std::string& line : {object, std::string("action PartProperties"), std::string("set part_attrib dx2 ") + longer,
                                        std::string("push part_attrib modify"), std::string("action NumberModified")})
            Do(line);
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        // The status bar names the mark when it has changed, so its absence and the unchanged list
        // and file all have to agree.
        EXPECT_EQ(told.find(mark) == told.npos, isSame) << told;
        EXPECT_EQ(Listed() == drawn, isSame) << longer << ": " << Listed();
        EXPECT_EQ(written() == issued, isSame) << longer;
    }
}

// Two equal beams share an assembly mark, and the drawing is made from the first. When that is
// deleted, the drawing goes on with the second, and a change of the second must then be noticed
// too.
TEST_F(Drawings, TellWhenTheLastOfTheirPiecesIsAnotherOne) {
    for (const char* line : {"action CreateBeam", "keyin 3000,3000,0", "keyin 6000,3000,0", "keyin 3000,4000,0", "keyin 6000,4000,0",
                             "action Interrupt", "action NumberModified"})
        Do(line);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const std::string first = std::to_string(parts.end()[-2]), second = std::to_string(parts.back());
    for (const std::string& line : {"objects " + first, std::string("action CreateAssemblyDrawings"), std::string("action DrawingList"),
                                    "objects " + first, std::string("action DeleteSelected")})
        Do(line);
    EXPECT_TRUE(Listed().ends_with("] Quantity decreased|")) << Listed();
    Do("objects " + second);
    for (const char* line : {"action PartProperties", "set part_attrib dx2 500", "push part_attrib modify", "action NumberModified"})
        Do(line);
    EXPECT_TRUE(Listed().ends_with("] Parts modified|")) << "it has kept the mark: " << Listed();
}

TEST_F(Drawings, StayWithTheirMarkWhenOneOfEqualPlatesIsNumberedAnew) {
    // The plates are written straight into the model with all that decides a mark, so two calls
    // with another y give equal pieces with one mark, the fourth after the three of the frame.
    const auto plate = [](double y) {
        db_part_s part;
        part.profile = "PL10";
        part.material = "S235JR";
        part.name = "PLATE";
        part.partNumber.prefix = "P";
        part.assemblyNumber.prefix = "A";
        return models().CreatePlate(part, {{0, y, 0}, {300, y, 0}, {300, y + 200, 0}, {0, y + 200, 0}});
    };
    // Numbers just the plate that was changed. The other one is not selected, and its drawing must
    // still learn that the mark has one piece less.
    const auto thicken = [](int id, const char* profile) {
        db_part_s part;
        ASSERT_TRUE(models().ReadObjectRecord(id, DB_PART, part));
        part.profile = profile;
        ASSERT_TRUE(model::store::Db(1).Update(part));
        models().CommitChanges();
        Do("objects " + std::to_string(id));
        Do("action NumberModified");
    };
    auto& all = *drawings::Drawings_i::Get();
    const int first = plate(0), second = plate(1000);
    models().CommitChanges();
    Do("action NumberModified");
    Do("objects " + std::to_string(first));
    Do("action CreateSinglePartDrawings");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    const std::string made = "A [A\\4]|W [P\\4]|", fewer = "A [A\\4] Quantity decreased|W [P\\4] Quantity decreased|";
    ASSERT_EQ(Listed(), made);
    const int drawing = all.GetDrawingOfObject(first, drawings::KIND_SINGLE_PART);

    thicken(first, "PL12");
    EXPECT_EQ(Listed(), fewer);
    EXPECT_EQ(all.GetDrawingOfObject(second, drawings::KIND_SINGLE_PART), drawing);
    EXPECT_EQ(all.GetDrawingOfObject(first, drawings::KIND_SINGLE_PART), 0) << "its new mark has none yet";
    // Two steps, since the change of the thickness and the numbering are undone one by one. The
    // drawings have to follow in both directions.
    for (const char* step : {"action Undo", "action Undo"}) Do(step);
    EXPECT_EQ(Listed(), made);
    for (const char* step : {"action Redo", "action Redo"}) Do(step);
    EXPECT_EQ(Listed(), fewer);

    // The second plate is now alone with its mark, so it can keep it: the drawing isn't short of a
    // piece but shows the wrong thickness.
    thicken(second, "PL15");
    EXPECT_EQ(Listed(), "A [A\\4] Parts modified|W [P\\4] Parts modified|") << "the last one keeps its mark";
    Select({1, 2});
    system.Press(drawingListDialog, "dia_draw_select_update");
    EXPECT_EQ(Listed(), "A [A\\4] Drawing updated|W [P\\4] Drawing updated|");
    // The first plate gave the drawing its start but has another mark now. After the update only
    // the second may stand behind it.
    for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings()) EXPECT_EQ(all.GetModelObjects(row.id), Ids_t{second}) << row.mark;
    Do("objects " + std::to_string(first));
    Do("action CreateSinglePartDrawings");
    EXPECT_EQ(Listed(), "A [A\\4] Drawing updated|W [P\\4] Drawing updated|W [P\\5]|");
}

TEST_F(Drawings, HaveTheNamesAndStatesThatBelongToTheMarksOfNow) {
    // Changes the first count eaves beams in the order of the ids. With 4 the whole mark changes
    // at once; with 1 it is the same beam in each call, so a later call can take an earlier one
    // back.
    const auto changeEaves = [](size_t count, const char* profile) {
        std::string ids;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (db_part_s part; count && models().ReadObjectRecord(id, DB_PART, part) && part.name == "EAVES") {
                ids += ' ' + std::to_string(id);
                --count;
            }
        Do("objects" + ids);
        Do("action PartProperties");
        Do(std::string("set part_attrib profile ") + profile);
        Do("push part_attrib modify");
        Do("action NumberModified");
    };
    const auto update = [&] {
        Do("push Drawing_selection select_all");
        system.Press(drawingListDialog, "dia_draw_select_update");
    };
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");

    const auto numberModified = [&](const std::string& how) {
        for (const std::string& line : {std::string("action NumberingSettings"), "set m3_dialog m3_modified_options_om \"" + how + '"',
                                        std::string("push m3_dialog m3_ok")})
            Do(line);
    };
    numberModified("Take new number");
    // Runs the same story twice, because creating drawings again has to do for a drawing out of
    // date what an update does. The second round can start where the first ends: the beams have
    // their old mark again.
    for (const bool isCreatedAgain : {false, true}) {
        changeEaves(4, "IPE240");
        EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Parts modified|");
        EXPECT_EQ(told().find("No drawing yet"), std::string::npos) << told() << ": it goes with them";
        isCreatedAgain ? Do("action CreateSinglePartDrawings") : update();
        EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\4] Drawing updated|");
        // The undos take back the numbering and the profile, but not the drawing: it still stands
        // under P\4 and is out of date. The next update brings it back to P\3.
        for (const char* step : {"action Undo", "action Undo"}) Do(step);
        EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\4] Parts modified|");
        update();
        EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|") << "they have their old mark";
    }

    numberModified("Compare to old");
    // One beam alone gets a new mark, which no drawing goes with, and the status bar says so.
    changeEaves(1, "IPE270");
    EXPECT_NE(told().find("No drawing yet: W [P\\"), std::string::npos) << told();
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|W [P\\4]|");
    // The same beam gets the profile of the other three again and returns to P\3. That mark gains
    // a piece, and P\4 is left with a drawing and no parts. The update can't help that one and
    // tells it.
    changeEaves(1, "IPE200");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Quantity increased|W [P\\4] No parts with this mark|") << "nothing is called P4 now";
    update();
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Drawing updated|W [P\\4] No parts with this mark|");
    EXPECT_NE(told().find("whose parts are gone"), std::string::npos) << told();
}

TEST_F(Drawings, GoWithTheirPartsWhenAllGetNewMarks) {
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    ASSERT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3]|");
    std::string columns = "objects";
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == "COLUMN") columns += ' ' + std::to_string(id);
    Do(columns);
    // With the columns gone, numbering all anew gives the girders P\1 and the eaves beams P\2.
    // Their drawings have to go with them, although each of these marks belonged to another
    // drawing before.
    for (const char* line : {"action DeleteSelected", "action NumberingSettings", "set m3_dialog m3_renumber_all 1", "push m3_dialog m3_ok",
                             "answer \"Confirm renumbering\" 1", "action NumberModified"})
        Do(line);
    // The option is shared by all tests and would renumber everything at the next numbering.
    m3_options.m3_renumber_all = 0;
    EXPECT_EQ(Listed(), "W [P\\1 - 2] All parts deleted|W [P\\2] Parts modified|W [P\\3] Parts modified|");
    Do("push Drawing_selection select_all");
    system.Press(drawingListDialog, "dia_draw_select_update");
    // The drawing of the girders has taken P\1. That of the deleted columns keeps its old mark as
    // a second sheet, so the two can be told apart.
    EXPECT_EQ(Listed(), "W [P\\1] Drawing updated|W [P\\1 - 2] All parts deleted|W [P\\2] Drawing updated|");
}

TEST_F(Drawings, StayThoseOfTheirMarksWhenPiecesChangePlaces) {  // as gussets do when a bracing moves to the next bay
    const auto beam = [](const char* profile, const std::string& y) {
        for (const std::string& line :
             {std::string("action PartProperties"), std::string("set part_attrib profile ") + profile, std::string("push part_attrib ok"),
              std::string("action CreateBeam"), "keyin 0," + y + ",0", "keyin 6000," + y + ",0", std::string("action Interrupt")})
            Do(line);
        return std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
    };
    // Changes the profile without numbering. Several changes can thus come together in one
    // numbering, and this test is about pieces that change places within one.
    const auto give = [](const std::string& part, const char* profile) {
        for (const std::string& line : {"objects " + part, std::string("action PartProperties"),
                                        std::string("set part_attrib profile ") + profile, std::string("push part_attrib modify")})
            Do(line);
    };
    const std::string first = beam("HEA300", "7000"), second = beam("HEB300", "8000");
    Do("action NumberModified");
    Do("objects " + first + ' ' + second);
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    ASSERT_EQ(Listed(), "W [P\\4]|W [P\\5]|");
    // The piece of P\5 is deleted, that of P\4 becomes what P\5 was, and a new one becomes what
    // P\4 was. Each mark still means the same piece, so both drawings are right although neither
    // has the part it was made from.
    Do("objects " + second);
    Do("action DeleteSelected");
    give(first, "HEB300");
    const std::string third = beam("HEA300", "9000");
    Do("action NumberModified");
    EXPECT_EQ(Listed(), "W [P\\4]|W [P\\5]|");

    give(first, "HEB320");
    Do("action NumberModified");
    ASSERT_EQ(Listed(), "W [P\\4]|W [P\\5] Parts modified|");
    // The same exchange once more, but the drawing of P\5 still shows an HEB300 when its piece is
    // already an HEB320. A new piece with that mark must not make it look up to date.
    Do("objects " + first);
    Do("action DeleteSelected");
    give(third, "HEB320");
    beam("HEA300", "10000");
    Do("action NumberModified");
    EXPECT_EQ(Listed(), "W [P\\4]|W [P\\5] Parts modified|") << "it was out of date when its piece went";
}

TEST_F(Drawings, GoToThePartThatGetsTheNumberOfADeletedOne) {
    for (const char* line : {"action PartProperties", "set part_attrib name FIRST", "set part_attrib profile HEA300", "push part_attrib ok",
                             "action CreateBeam", "keyin 0,7000,0", "keyin 6000,7000,0", "action Interrupt", "action NumberModified"})
        Do(line);
    const auto selectLast = [] { Do("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back())); };
    selectLast();
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    // From here on a new part may take the number of a deleted one. The option is put back below,
    // as the other tests expect new numbers.
    m3_options.m3_use_old_numbers = 1;
    const auto replaceLast = [&](const std::string& name, const std::string& profile) {
        selectLast();
        for (const std::string& line :
             {std::string("action DeleteSelected"), std::string("action PartProperties"), "set part_attrib name " + name,
              "set part_attrib profile " + profile, std::string("push part_attrib ok"), std::string("action CreateBeam"),
              std::string("keyin 0,8000,0"), std::string("keyin 6000,8000,0"), std::string("action Interrupt"),
              std::string("action NumberModified")})
            Do(line);
    };
    // The new beam is equal to the deleted one and gets its number, so the drawing fits it as it
    // is. The next one gets the number too but is another piece, and the drawing has to say so and
    // take its name when it is updated.
    replaceLast("FIRST", "HEA300");
    EXPECT_EQ(Listed(), "W [P\\4]|") << "it is right for the new one";
    replaceLast("SECOND", "HEB550");
    m3_options.m3_use_old_numbers = 0;
    EXPECT_EQ(Listed(), "W [P\\4] Parts modified|");
    Select({1});
    system.Press(drawingListDialog, "dia_draw_select_update");
    EXPECT_EQ(Listed(), "W [P\\4] Drawing updated|");
    EXPECT_STREQ(gr_get_dialog_drawings().front().name, "SECOND");
}

TEST_F(Drawings, GetFurtherSheetsThatAreCopiedAgainWhenTheyAreMadeAnew) {
    SelectOne("GIRDER");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    Select({1});
    Do("action CopyDrawingToNewSheet");
    EXPECT_EQ(Listed(), "W [P\\2]|W [P\\2 - 2] Cloned|");
    Select({2});
    // A copied sheet is made anew from the first sheet, which the question names, and not from its
    // part.
    system.Answer("Copy it anew from [P\\2]?", 1);
    Do("action RecreateDrawing");
    EXPECT_EQ(Listed(), "W [P\\2]|W [P\\2 - 2] Cloned|");
}

// A filter judges assemblies by their main parts, and single parts each for itself.
TEST_F(Drawings, MadeAnewKeepThePropertiesThatTheyWereMadeWith) {
    auto& all = *drawings::Drawings_i::Get();
    // Two things are compared: filter, rows and scale as readable text, and the whole set of
    // attributes byte by byte. The string is made with its size, since the bytes may hold zeros.
    const auto properties = [&] {  // with what stands beside them
        EXPECT_TRUE(all.OpenDrawing(all.FindDrawing("W [P\\2]"), 3));
        const auto set = std::make_unique<gr_wdr_at_t>();
        const auto drawing = all.GetDrawing();
        gr_fill_drawing_attribute_subsets(*set, drawing->Fields());
        const std::string beside = drawing->GetFilterText(false) + '|' + all.GetClassifierText() + '|' + std::to_string(set->dv.main_scale);
        all.CloseBackgroundDrawing();
        return std::pair(beside, std::string(reinterpret_cast<const char*>(set.get()), sizeof *set));
    };
    FilterGirders(".wdf");
    writeFile(system / "hall/attributes/red.wdp", "visible_colour 160\n");
    writeFile(system / "hall/attributes/mine.wd",
              "dv.main_scale 20\ndl.layout \"A1\"\ndp.visible_colour 158\nUseDetailedObjectLevelSettings 1\n");
    ASSERT_TRUE(gratWriteFilterFile(Named({"GIRDER"}), "mine.wd", ".filter"));
    ASSERT_TRUE(gratWriteClassifierFile("mine.wd", {gratMakeRow("girders", "albl_Part", "red")}));
    SelectOne("GIRDER");
    // The setting is wanted just while this scope lasts, that is for this one creation. When the
    // drawing is made anew nobody asks for "mine" any more, so the properties can only come from
    // the drawing itself.
    if (const grSettingScope_c wanted("wdraw_dial", "mine"); true) Do("action CreateSinglePartDrawings");
    const auto before = properties();
    EXPECT_TRUE(before.first.find("GIRDER") != before.first.npos && before.first.find("girders") != before.first.npos &&
                before.first.ends_with("|20.000000"))
        << before.first;

    Do("action DrawingList");
    Select({1});
    system.Answer("Make this drawing anew?", 1);
    Do("action RecreateDrawing");
    const auto after = properties();
    EXPECT_EQ(after.first, before.first);
    // Compared within EXPECT_TRUE, so a difference doesn't print the raw bytes.
    EXPECT_TRUE(after.second == before.second);
}

TEST_F(Drawings, KeepTheirNamesWhenSeveralGetALook) {
    const auto names = [] {
        std::string all;
        for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings()) {
            db_drawing_c_tag entry;
            EXPECT_TRUE(drawings::Drawings_i::Get()->ReadDrawingEntry(row.id, entry));
            all += entry.name + '|';
        }
        return all;
    };
    Do("action SelectAll");
    Do("action CreateAssemblyDrawings");
    Do("action DrawingList");
    Listed();
    const std::string before = names();
    ASSERT_EQ(before, "COLUMN|GIRDER|EAVES|");
    // The setting is saved from a drawing that has a name. It goes to three drawings afterwards,
    // and each of them has to keep its own.
    Select({1});
    Do("action AssemblyDrawingProperties");
    system.Press("adraw_dial", "get");
    Do("set adraw_dial gr_adraw_saveas_file firm");
    system.Press("adraw_dial", "save_as");
    EXPECT_EQ(readFile(system / "hall/attributes/firm.ad").find("COLUMN"), std::string::npos) << "new drawings would be called after it";
    Select({1, 2, 3});
    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_adraw_get_menu", "firm"));
    system.Press("adraw_dial", "load");
    system.Press("adraw_dial", "modify");
    EXPECT_EQ(names(), before);
    system.Press("adraw_dial", "cancel");

    for (const char* name : {"Ground floor", "First floor"}) {
        Do("action GADrawingProperties");
        Do(std::string("set gdraw_dial gr_gdraw_description \"") + name + '"');
        system.Press("gdraw_dial", "ok");
        Do("action CreateGADrawing");
        EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
        system.Press("Create GA-drawing", "create");
    }
    Do("action DrawingList");
    Listed();
    const std::string named = "Ground floor|First floor|" + before;
    ASSERT_EQ(names(), named);
    Select({1, 2});
    Do("action GADrawingProperties");
    system.Press("gdraw_dial", "get");
    // "get" has filled in the name of the first plan. The title alone was changed, so the second
    // plan takes the title and not the name of the first.
    Do("set gdraw_dial Text_288 Hall");
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(names(), named);
    Do("close gdraw_dial");
    InitDrawingAttributeSets();
    // After the attributes were set back, the dialog has neither name nor title. Modify must not
    // empty those that the two plans have.
    Select({1, 2});
    Do("action GADrawingProperties");  // of new ones: its name and titles are empty
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(names(), named);
    for (const int row : {0, 1})
        EXPECT_EQ(drawings::Drawings_i::Get()->GetDrawing(gr_get_dialog_drawings().at(row).id)->GetTitle(0), "Hall");
    InitDrawingAttributeSets();  // the next test begins with its own
}

TEST_F(Drawings, AreMadeByAWizardOfWhatItsFilterPasses) {
    FilterGirders(".SObjGrp");
    writeFile(system / "hall/attributes/mine.dproc",
              "set_filter(girders) set_drawing_type(assembly) create_drawings(a) set_drawing_type(single) create_drawings(b)");
    Do("action SelectAll");
    bool ok = false;
    // All parts are selected, and the filter reduces them. It is set once and has to hold for both
    // creations in the file.
    ASSERT_TRUE(RunDrawingWizardOnSelection("", "mine.dproc", ok, true)) << readFile(system / "hall/wizard.log");
    Do("action DrawingList");
    EXPECT_EQ(Listed(), "A [A\\2]|W [P\\2]|");
}

TEST_F(Drawings, ThatWereFinishedStayWhenTheWizardFails) {
    // The first half makes the single part drawings; the second names a drawing to clone that
    // doesn't exist and fails. What the first half made has to stay and be counted in the log.
    writeFile(system / "hall/attributes/mine.dproc",
              "set_drawing_type(single) create_drawings(parts) set_template_drawing(\"hall\" : \"[no such]\") create_drawings(clones)");
    Do("action SelectAll");
    bool ok = false;
    EXPECT_FALSE(RunDrawingWizardOnSelection("", "mine.dproc", ok, true));
    const std::string log = readFile(system / "hall/wizard.log");
    EXPECT_NE(log.find("3 drawings created"), log.npos) << log;
    EXPECT_NE(drive::Dump("qz_report"), "") << "the log is shown";
    Do("action DrawingList");
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3]|");
}

TEST_F(Drawings, ThatWereFinishedStayWhenTheWizardIsCancelled) {
    const auto done = [](auto...) { return 1; };
    // The function in the middle is called as the work goes on and presses cancel at once, so the
    // wizard stops after its first drawing. Stopping on request is no failure, and the call
    // returns true.
    cnclRegisterProgressDialogCallbacks(
        done, done, done,
        [](int, int) {
            cnclPressForTest();
            return 1;
        },
        [] { return 0; });
    Do("action SelectAll");
    bool ok = false;
    EXPECT_TRUE(RunDrawingWizardOnSelection("", "Workshop drawings.dproc", ok, true));
    // Taken out again, or each later progress dialog would cancel itself.
    cnclRegisterProgressDialogCallbacks({}, {}, {}, {}, {});
    Do("action DrawingList");
    EXPECT_EQ(Listed(), "A [A\\1]|") << "the first one; nobody waits for the others";
}

TEST_F(Drawings, AreClonedFromAnotherModel) {
    SelectOne("GIRDER");
    Do("action CreateSinglePartDrawings");
    ASSERT_TRUE(system.SaveModel());
    // Copied after saving, so the folder holds the drawing. It is deleted in this model
    // afterwards, and the clone can then only come from the copy.
    std::filesystem::copy(system / "hall", system / "old hall", std::filesystem::copy_options::recursive);
    Do("action DrawingList");
    Select({1});
    system.Answer("Delete", 1);
    system.Press(drawingListDialog, "dia_draw_select_delete");
    Listed();
    SelectOne("GIRDER");
    Do("action CloneDrawing");
    Do("set diaDrawingCloning radiobox_CloningSource \"Another model\"");
    ASSERT_TRUE(drive::Type("diaDrawingCloning", "txtCloningTemplateDirectory", system / "old hall"));
    system.Press("diaDrawingCloning", "Pushbutton_SelectTemplate");
    ASSERT_TRUE(drive::SelectRows("diaDrawingTemplateList", "TableDrawingTemplates", {1})) << drive::Dump("diaDrawingTemplateList");
    system.Press("diaDrawingCloning", "clone_selected_pb");
    EXPECT_EQ(Listed(), "W [P\\2] Cloned|");
    Do("set diaDrawingCloning radiobox_CloningSource \"This model\"");  // the dialog remembers it
    system.Press("diaDrawingCloning", "close");
    writeFile(system / "hall/attributes/mine.dproc",
              "set_drawing_type(single) set_template_drawing(\"old hall\" : \"[P\\2]\") create_drawings(clones)");
    Do("action SelectAll");
    bool ok = false;
    EXPECT_TRUE(RunDrawingWizardOnSelection("", "mine.dproc", ok, true)) << readFile(system / "hall/wizard.log");
    EXPECT_EQ(Listed(), "W [P\\1] Cloned|W [P\\2] Cloned|W [P\\3] Cloned|");
    const int drawing = gr_get_dialog_drawings().at(1).id;
    // The clone must refer to the part of this model that it was made for, with none of the
    // objects of the other model behind it.
    EXPECT_EQ(drawings::Drawings_i::Get()->GetModelObjects(drawing).size(), 1u);
}

TEST_F(Drawings, OfAMarkThatWasSplitAreClonedAfterNumbering) {
    Do("action SelectAll");
    Do("action CreateSinglePartDrawings");
    Do("action DrawingList");
    // The option is on for this one numbering and gets its former value back right after it. The
    // beam that leaves P\3 becomes P\4, and its drawing is cloned from that of P\3 without any
    // action to create it.
    const int cloning = std::exchange(m3_options.m3_automatic_cloning, 1);
    ChangeOne("EAVES", "IPE240");
    m3_options.m3_automatic_cloning = cloning;
    EXPECT_EQ(Listed(), "W [P\\1]|W [P\\2]|W [P\\3] Quantity decreased|W [P\\4] Cloned|");
}

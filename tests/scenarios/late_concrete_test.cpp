// Concrete drawings when the building changes late: what a sheet says after its update is what a new one would say.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records/objects.h"
#include "support/steps.h"

namespace {

// Steps shared by the tests. A typical test builds a model with Play, makes a drawing, changes the
// model, calls Update and then reads the records of the drawing that Update leaves open. The
// helpers are static and keep no state, so lambdas without captures can call them too.
class LateConcrete : public Steps {
protected:
    // Numbers the parts and creates the grid views first, because the drawing is chosen by the
    // name of such a view, for example "PLAN +3600" or "GRID A". The drawing stays open, so its
    // objects can be read at once; tests that go on to change the model close it first.
    static void OpenDrawingOf(const std::string& view) {
        Play(
            "action NumberModified\n"
            "action GridViews\n"
            "push dia_grid_views_dialog grid_views_create\n"
            "push dia_grid_views_dialog grid_views_cancel\n"
            "action CreateGADrawing\n"
            "select \"Create GA-drawing\" dia_view_name_list \"" +
            view +
            "\"\n"
            "set \"Create GA-drawing\" dia_open_drawing 1\n"
            "push \"Create GA-drawing\" create");
    }
    // Needs the grid dialog to be open on the grid in question. Levels are given as steps and
    // names as sums: "0 5000 3600" goes with "+0 +5000 +8600", since 5000 + 3600 = 8600. Both
    // lists need an entry for each level. The answer comes before the push that raises its
    // question.
    static void SetLevels(const std::string& levels, const std::string& names) {
        Play("set dia_grid_dialog chkbutMagnetic_1 1\nset dia_grid_dialog dia_grid_zcoord \"" + levels +
             "\"\nset dia_grid_dialog dia_grid_ztext \"" + names +
             "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
    }
    // Numbers again before updating, as the model has changed since the last numbering. It updates
    // whatever the list holds but opens just row 1, and that is the drawing which All() reads
    // afterwards.
    static void Update() {
        Play(
            "action NumberModified\n"
            "action DrawingList\n"
            "push Drawing_selection select_all\n"
            "push Drawing_selection dia_draw_select_update\n"
            "activate Drawing_selection dia_draw_select_list 1");
    }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    // Collects the lengths that the dimensions of the open drawing tell, rounded to whole
    // millimetres so that tests can compare them as integers. Equal lengths are kept, and the last
    // element is the longest. A dimension whose record can't be read is left out.
    static std::multiset<int> Told() {
        std::multiset<int> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) told.insert(int(std::lround(drToldLength(d))));
        return told;
    }
    // Takes the view by its place in GetViews(); at() throws if there are fewer views. The check
    // is an EXPECT because a gtest ASSERT can't be used in a function that returns a value.
    static drView_s View(size_t number) {
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().at(number), view));
        return view;
    }
};

}  // namespace

TEST_F(LateConcrete, KeepAWallUprightWhoseFootSlopesMore) {
    // The wall is entered as an upright polygon whose foot falls from 2500 at one end to 0 at the
    // other, over a length of 25000. CreateGrid comes last and brings up the dialog that SetLevels
    // fills in.
    Play(
        "action CreateConcreteSlab\n"
        "keyin 0,0,2500\n"
        "keyin 25000,0,0\n"
        "keyin 25000,0,3600\n"
        "keyin 0,0,3600\n"
        "keyin 0,0,2500\n"
        "action Interrupt\n"
        "action SelectAll\n"
        "action NumberModified\n"
        "action CreateCastUnitDrawings\n"
        "action CreateGrid");
    SetLevels("0 5000 3600", "+0 +5000 +8600");
    Update();
    const std::multiset<int> told = Told();
    EXPECT_TRUE(told.contains(25000));
    // A foot that drops 2500 over 25000 is about 25125 long, so a dimension along such a slope
    // would exceed the level length and become the last element.
    EXPECT_EQ(*told.rbegin(), 25000) << "nothing is measured along the slope";
}

TEST_F(LateConcrete, KeepTheSectionAtACorbelThatMovesAlongItsWall) {
    Play(
        "action ConcreteBeamProperties\nset diaConcreteBeam profile 400*300\nset diaConcreteBeam position_depth Behind\n"
        "push diaConcreteBeam ok\naction CreateConcreteBeam\nkeyin 3000,300,2000\nkeyin 3000,600,2000\naction Interrupt\n"
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*300\nset diaConcretePanel position_plane Left\n"
        "push diaConcretePanel ok\naction CreateConcretePanel\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 6000,0,0\naction Interrupt");
    // The beam is created before the panel, so the first part in the model is the corbel. Swapping
    // the two actions above would make this the wall.
    const int corbel = model::store::Db().Ids(DB_PART).front();
    const std::string select = "objects " + std::to_string(corbel);
    // The corbel is selected twice: once to join the wall's cast unit, and again for the move,
    // because SelectAll has replaced the selection in between. The move of 500 exceeds both sides
    // of the 400*300 profile, so a section that stayed where it cut the corbel would no longer cut
    // it.
    Play(select +
         "\naction AddToCastUnit\npick \"View_01 window_1\" 500 0 500\naction Interrupt\naction NumberModified\naction SelectAll\n"
         "action CreateCastUnitDrawings\n" +
         select + "\naction MoveTranslate\nset Move dx 500\npush Move dia_move_apply\npush Move dia_move_ok");
    Update();
    // One section is enough, whatever its index. The corbel counts as shown if its part record can
    // be read in the world of that view; the view's own record must be read first, as the later
    // conditions use it.
    EXPECT_TRUE(std::ranges::any_of(All().GetViews(), [corbel](int id) {
        drView_s view;
        drPart_s drawn;
        return All().ReadRecord(id, view) && view.view_type == GR_V_SECTION && All().ReadPartRecord(corbel, view.world, drawn);
    }));
}

TEST_F(LateConcrete, ShowThePlanOfAStoreyAtItsNewLevelWhateverOtherGridsHave) {
    // The last steps create a second grid from the values of the picked one, moved to x -30000. It
    // keeps its level at 3600 while the first grid changes, so the old level still exists
    // somewhere in the model when the drawing is updated.
    Play(
        "action CreateConcretePanel\n"
        "keyin 0,0,3600\n"
        "keyin 6000,0,3600\n"
        "keyin 6000,0,3600\n"
        "action Interrupt\n"
        "plan\n"
        "pick \"View_02 window_1\" 6000 3000 0\n"
        "action acmd_display_selected_object_dialog\n"
        "set dia_grid_dialog dia_grid_x0 -30000\n"
        "push dia_grid_dialog grid_create");
    OpenDrawingOf("PLAN +3600");
    // Picks the first grid again and gets its values into the dialog, which was last used for the
    // grid at -30000. SetLevels changes just the levels and leaves the other fields as they are.
    Play(
        "action SaveDrawing\n"
        "action CloseDrawing\n"
        "pick \"View_02 window_1\" 6000 3000 0\n"
        "push dia_grid_dialog grid_get");
    SetLevels("0 3900 3600", "+0 +3900 +7500");
    Update();
    EXPECT_EQ(View(0).name, "PLAN +3900");
}

TEST_F(LateConcrete, TakeLevelsAndDetailsAlongWithAWindow) {
    // The opening runs from 2000 to 3510 along the wall and from 900 to 2410 in height. The
    // expected values at the end of the test derive from these numbers.
    Play(
        "action ConcretePanelProperties\n"
        "set diaConcretePanel profile 3000*240\n"
        "push diaConcretePanel ok\n"
        "action CreateConcretePanel\n"
        "keyin 0,0,0\n"
        "keyin 12000,0,0\n"
        "keyin 12000,0,0\n"
        "action Interrupt\n"
        "view3d 0 0\n"
        "action CutWithPolygon\n"
        "pick \"View_02 window_1\" 5000 0 500\n"
        "keyin 2000,0,900\n"
        "keyin 3510,0,900\n"
        "keyin 3510,0,2410\n"
        "keyin 2000,0,2410\n"
        "keyin 2000,0,900\n"
        "action Interrupt");
    OpenDrawingOf("GRID A");
    // The picks are places on the sheet, so they depend on its layout and on the window's size.
    // The level mark and the detail are 30.2 apart at the same height, which at 1:50 is 1510, the
    // width of the window: they sit at its two lower corners.
    Play(
        "action CreateLevelMark\n"
        "pick \"View_10 window_1\" 138.4 197.5 0\n"
        "action Interrupt\n"
        "action DetailView\n"
        "pick \"View_10 window_1\" 108.2 197.5 0\n"
        "pick \"View_10 window_1\" 115 197.5 0\n"
        "pick \"View_10 window_1\" 95 190 0\n"
        "pick \"View_10 window_1\" 340 120 0\n"
        "action Interrupt");
    // View 1 is the detail, view 0 the view it was taken from. The origin has to be read while the
    // drawing is still open.
    const Vector_c before = View(1).system.origin;
    // The pick lies on the opening's left edge, at x 2000 between 900 and 2410, to move the
    // opening within the wall rather than the wall itself.
    Play(
        "action SaveDrawing\n"
        "action CloseDrawing\n"
        "pick \"View_02 window_1\" 2000 0 1500\n"
        "action MoveTranslate\n"
        "set Move dx 300\n"
        "set Move dz 100\n"
        "push Move dia_move_apply\n"
        "close Move");
    Update();
    const Vector_c way = View(1).system.origin - before;
    EXPECT_NEAR(way.x, 300, 0.1) << "the detail";
    EXPECT_NEAR(way.z, 100, 0.1);
    std::vector<double> levels;
    for (const int id : All().GetObjectIds(GR_O_TEXT))
        if (drText_s text; All().ReadRecord(id, text) && text.has_level) levels.push_back(text.level);
    // Stops the test unless there is exactly one level, since the next line reads the first
    // element. The sill was at 900 and has risen by 100, hence 1000.
    ASSERT_EQ(levels.size(), 1u);
    EXPECT_NEAR(levels[0], 1000, 0.1);
}

TEST_F(LateConcrete, ShowFloorsAndBeamsThatFallOrRiseOutOfThePlanWholly) {
    // A floor or beam that starts at height near where x is 0 and reaches height far at x =
    // length. "falls" drops from 2400 to 1200, below the plan's level of 3600; the others start at
    // that level and rise above it.
    struct Case_s {
        std::string name, kind;
        int length, near, far;
    };
    for (const Case_s& c : {Case_s{"falls", "Slab", 25000, 2400, 1200}, Case_s{"rises", "Slab", 25000, 3600, 4800},
                            Case_s{"roof", "Slab", 5000, 3600, 4600}, Case_s{"beam", "Beam", 25000, 3600, 4800}}) {
        // Each case gets a model of its own, so that parts and drawings of the case before don't
        // count.
        system.NewModel(c.name);
        // The height follows from x alone: any point with x other than 0 lies at far. For "roof",
        // x 5000 gives 4600 and x 0 gives 3600.
        const auto keyin = [&c](int x, int y) {
            return "keyin " + std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(x ? c.far : c.near) + '\n';
        };
        // A slab needs its outline closed back to the first point, while a beam is done after two
        // points.
        const std::string back = c.kind == "Slab" ? keyin(c.length, 10000) + keyin(0, 10000) + keyin(0, 0) : "";
        Play("action CreateConcrete" + c.kind + '\n' + keyin(0, 0) + keyin(c.length, 0) + back + "action Interrupt");
        if (c.name == "rises") Play("plan\naction CreateSurfacingByPart\npick \"View_02 window_1\" 5000 0 0\naction Interrupt");
        OpenDrawingOf("PLAN +3600");
        const double scale = View(0).scale;
        std::set<long> upright;  // where lines run across it
        for (const int id : All().GetObjectIds(GR_O_DRAWING_PART))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    const auto box = grprGetExtrema(piece);
                    // Takes pieces that are practically without width but have some height, that
                    // is, lines across the span. Scale turns the sheet position into model size,
                    // and dividing by 100 makes steps of 100 mm, so edges that fall into the same
                    // step count once.
                    if (box.max.x - box.min.x < 0.1 && box.max.y - box.min.y > 1) upright.insert(std::lround(box.min.x * scale / 100));
                });
        // An end cut off at the plan's limits would shift or add a position. This must be an
        // ASSERT, because the next line dereferences both ends of the set. A length of 25000 gives
        // a distance of 250 steps, with 2 steps allowed.
        ASSERT_EQ(upright.size(), 2u) << "both ends alone: " << c.name;
        EXPECT_NEAR(double(*upright.rbegin() - *upright.begin()), c.length / 100.0, 2);
        Play("action CloseDrawing");
    }
}

TEST_F(LateConcrete, MarkOnlyTheWallsAndColumnsOfTheStoreyThatAPlanShows) {
    // Four kinds of upright objects stand on two storeys each: panels, slabs entered as upright
    // polygons, concrete columns and steel columns. The lower columns are larger than those above
    // them (400 against 300, HEA300 against HEA200), so their outlines reach beyond the upper ones
    // when seen from above.
    Play(
        "action ConcretePanelProperties\n"
        "set diaConcretePanel profile 3400*240\n"
        "push diaConcretePanel ok\n"
        "action CreateConcretePanel\n"
        "keyin 3000,1000,0\n"
        "keyin 3000,9000,0\n"
        "keyin 3000,9000,0\n"
        "keyin 3000,1000,3600\n"
        "keyin 3000,9000,3600\n"
        "keyin 3000,9000,3600\n"
        "action Interrupt\n"
        "action ConcreteSlabProperties\n"
        "set diaConcreteSlab profile 240\n"
        "set diaConcreteSlab assembly_number_prefix W\n"
        "push diaConcreteSlab ok\n"
        "action CreateConcreteSlab\n"
        "keyin 0,1000,0\n"
        "keyin 0,5000,0\n"
        "keyin 0,5000,3600\n"
        "keyin 0,1000,3600\n"
        "keyin 0,1000,0\n"
        "keyin 0,1000,3600\n"
        "keyin 0,5000,3600\n"
        "keyin 0,5000,6600\n"
        "keyin 0,1000,6600\n"
        "keyin 0,1000,3600\n"
        "action Interrupt\n"
        "action ConcreteColumnProperties\n"
        "set diaConcreteColumn profile 400*400\n"
        "set diaConcreteColumn bottom 0\n"
        "set diaConcreteColumn top 3600\n"
        "push diaConcreteColumn apply\n"
        "action CreateConcreteColumn\n"
        "keyin 6000,0\n"
        "action Interrupt\n"
        "set diaConcreteColumn profile 300*300\n"
        "set diaConcreteColumn bottom 3600\n"
        "set diaConcreteColumn top 6600\n"
        "push diaConcreteColumn ok\n"
        "action CreateConcreteColumn\n"
        "keyin 6000,0\n"
        "action Interrupt\n"
        "action ColumnProperties\n"
        "set column_attrib profile HEA300\n"
        "set column_attrib bottom 0\n"
        "set column_attrib top 3600\n"
        "push column_attrib apply\n"
        "action CreateColumn\n"
        "keyin 6000,5000\n"
        "action Interrupt\n"
        "set column_attrib profile HEA200\n"
        "set column_attrib bottom 3600\n"
        "set column_attrib top 6600\n"
        "push column_attrib ok\n"
        "action CreateColumn\n"
        "keyin 6000,5000\n"
        "action Interrupt");
    OpenDrawingOf("PLAN +3600");
    const Ids_t marks = All().GetObjectIds(GR_O_MARK);
    // Of the eight objects, one of each kind gets a mark. The check on merged makes sure that no
    // mark stands for several objects, which would hide a wrong number.
    EXPECT_EQ(marks.size(), 4u);
    for (const int id : marks) {
        drMark_s mark;
        ASSERT_TRUE(All().ReadRecord(id, mark));
        EXPECT_TRUE(mark.merged.empty());
        const auto box = model::Model_i::Get()->GetReferenceLine(mark.model);
        EXPECT_GE(std::ranges::max(box, {}, &Vector_c::z).z, 3600);
    }
}

TEST_F(LateConcrete, MarkTheWallsOfAStoreyThatIsBuiltAfterThePlan) {
    // Creates a wall along the same line at the given level and returns its id. The last point is
    // entered twice to end the input. The id is that of the newest part, so it must be asked for
    // before anything else is created.
    const auto wall = [](const std::string& level) {
        Play("action CreateConcretePanel\nkeyin 0,0," + level + "\nkeyin 6000,0," + level + "\nkeyin 6000,0," + level +
             "\naction Interrupt");
        return model::Model_i::Get()->db_last_object_id(DB_PART);
    };
    // Lists the model objects behind the marks of the open drawing. Comparing the whole list with
    // a single id checks both the number of marks and their target.
    const auto marked = [] {
        std::vector<int> objects;
        for (const int id : All().GetObjectIds(GR_O_MARK)) objects.push_back(All().GetModelObject(id));
        return objects;
    };
    // A height of 3600 lets the lower wall end exactly where the upper one starts.
    Play("action ConcretePanelProperties\nset diaConcretePanel profile 3600*240\npush diaConcretePanel ok");
    const int below = wall("0");
    OpenDrawingOf("PLAN +3600");
    EXPECT_EQ(marked(), std::vector{below});
    Play("action SaveDrawing\naction CloseDrawing");
    const int above = wall("3600");
    Update();
    EXPECT_EQ(marked(), std::vector{above});
    // With the upper wall deleted, the lower one is again the topmost at this place, and the
    // updated plan has to return to marking it.
    Play("action SaveDrawing\naction CloseDrawing\nobjects " + std::to_string(above) + "\naction DeleteSelected");
    Update();
    EXPECT_EQ(marked(), std::vector{below}) << "which shows again";
}

TEST_F(LateConcrete, MarkPedestalsWhichNoOtherPlanShows) {
    // The pedestal reaches from -1200 to 0, right under the steel column. Objects below a plan's
    // storey otherwise go without a mark, but there is no lower plan here to carry this one, so
    // both are expected. The answer precedes the point that raises the question.
    Play(
        "action CreateColumn\n"
        "keyin 0,0\n"
        "action Interrupt\n"
        "action ConcreteColumnProperties\n"
        "set diaConcreteColumn profile 500*500\n"
        "set diaConcreteColumn bottom -1200\n"
        "set diaConcreteColumn top 0\n"
        "push diaConcreteColumn ok\n"
        "action CreateConcreteColumn\n"
        "answer \"Objects outside\" 1\n"
        "keyin 0,0\n"
        "action Interrupt");
    OpenDrawingOf("PLAN +0");
    EXPECT_EQ(All().GetObjectIds(GR_O_MARK).size(), 2u);
}

TEST_F(LateConcrete, AndSteelKeepAPlateSquareWhoseFirstCornerIsClippedMore) {
    // create holds the script after its first "action "; pickOne selects the part and pickTwo its
    // corner point, which then moves by way. length and width are the full outline, which the move
    // leaves alone.
    struct Case_s {
        std::string name, create, drawings, pickOne, pickTwo, way;
        int length, width;
        size_t views;
    };
    // The outline starts with the clipped corner, so its first edge is the clip itself, from 0,300
    // to 300,0. The rib begins with an Interrupt to end the plate's input, and its weld joins both
    // into one assembly.
    const std::string plate = "CreateContourPlate\nkeyin 0,300\nkeyin 300,0\nkeyin 1200,0\nkeyin 1200,800\nkeyin 0,800\nkeyin 0,300",
                      rib =
                          "\naction Interrupt\naction PartProperties\nset part_attrib profile PL10*100\npush part_attrib ok\n"
                          "action CreateBeam\nkeyin 600,100\nkeyin 600,700\naction Interrupt\n"
                          "action CreateWeld\npick \"View_02 window_1\" 900 0 0\npick \"View_02 window_1\" 600 400 0",
                      slab = "CreateConcreteSlab\nkeyin 0,900\nkeyin 600,0\nkeyin 6000,0\nkeyin 6000,3000\nkeyin 0,3000\nkeyin 0,900";
    for (const Case_s& c : {Case_s{"plate", plate, "CreateSinglePartDrawings", "900 0 0", "300 0 0", "200", 1200, 800, 1},
                            Case_s{"bracket", plate + rib, "CreateAssemblyDrawings", "900 0 0", "300 0 0", "200", 1200, 800, 2},
                            Case_s{"slab", slab, "CreateCastUnitDrawings", "3000 0 0", "600 0 0", "300", 6000, 3000, 2}}) {
        system.NewModel(c.name);
        Play("plan\naction " + c.create + "\naction Interrupt\naction SelectAll\naction NumberModified\naction " + c.drawings +
             "\npick \"View_02 window_1\" " + c.pickOne + "\npick \"View_02 window_1\" " + c.pickTwo +
             "\naction MoveTranslate\nset Move dx " + c.way + "\npush Move dia_move_apply\nclose Move");
        // Turns the whole assembly after its drawing was made; the sheet must still tell the same
        // length and width.
        if (c.name == "bracket")
            Play(
                "action SelectAll\n"
                "action MoveRotate\n"
                "set Move/rotate rot_angle 90\n"
                "push Move/rotate dia_move_rotate_apply\n"
                "push Move/rotate dia_move_rotate_ok");
        Update();
        const std::multiset<int> told = Told();
        EXPECT_TRUE(told.contains(c.length) && told.contains(c.width)) << c.name << testing::PrintToString(told);
        // With the corner moved to 500,0, a sheet aligned to the clip would measure the plate as
        // about 1441 instead of 1200, so a larger value here means that the view was turned to the
        // wrong edge.
        EXPECT_EQ(*told.rbegin(), c.length) << c.name;
        EXPECT_EQ(All().GetViews().size(), c.views) << "the section stays at the rib: " << c.name;
        Play("action CloseDrawing");
    }
}

TEST_F(LateConcrete, AndSteelTakeDetailsAndTextsAlongWithAnOpening) {
    Play(
        "action PartProperties\n"
        "set part_attrib profile HEB1000\n"
        "push part_attrib ok\n"
        "action CreateBeam\n"
        "keyin 0,0,1000\n"
        "keyin 12000,0,1000\n"
        "action Interrupt\n"
        "view3d 0 0\n"
        "action CutWithPolygon\n"
        "pick \"View_02 window_1\" 5000 0 500\n"
        "keyin 2000,0,300\n"
        "keyin 3000,0,300\n"
        "keyin 3000,0,700\n"
        "keyin 2000,0,700\n"
        "keyin 2000,0,300\n"
        "action Interrupt");
    OpenDrawingOf("GRID A");
    // These sheet positions depend on the layout as well. The detail and the text are 20 apart
    // across and 8 in height, which at 1:50 is 1000 by 400: opposite corners of the opening.
    Play(
        "action DetailView\n"
        "pick \"View_10 window_1\" 99.6 237.5 0\n"
        "pick \"View_10 window_1\" 106 237.5 0\n"
        "pick \"View_10 window_1\" 88 225 0\n"
        "pick \"View_10 window_1\" 340 120 0\n"
        "action Interrupt\n"
        "action CreateTextWithLeader\n"
        "pick \"View_10 window_1\" 119.6 245.5 0\n"
        "action Interrupt");
    // Reads the first text of whichever drawing is open, so it serves both before and after the
    // update. The position is in model size, as a move of 500 shows up as 500.
    const auto placeOfText = [] {
        drText_s text;
        EXPECT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_TEXT).at(0), text));
        return text.position;
    };
    const Vector_c before = View(1).system.origin, text = placeOfText();
    Play(
        "action SaveDrawing\n"
        "action CloseDrawing\n"
        "pick \"View_02 window_1\" 2000 0 500\n"
        "action MoveTranslate\n"
        "set Move dx 500\n"
        "push Move dia_move_apply\n"
        "close Move");
    Update();
    EXPECT_NEAR((View(1).system.origin - before).x, 500, 0.1);
    EXPECT_NEAR(placeOfText().x - text.x, 500, 0.1);
}

TEST_F(LateConcrete, SectionsEndTheLinesOfDimensionsAtWhatTheyShowOfSlopingBars) {
    // The slab is 1200 wide, from y -600 to 600, and climbs 2500 over its length with bars that
    // follow the slope. Nothing changes afterwards, so the drawing is simply opened from the list
    // without an update.
    Play(
        "action ConcreteSlabProperties\n"
        "set diaConcreteSlab profile 1200\n"
        "push diaConcreteSlab ok\n"
        "action CreateConcreteSlab\n"
        "keyin 0,0,0\n"
        "keyin 4000,0,2500\n"
        "keyin 4000,0,2700\n"
        "keyin 0,0,200\n"
        "keyin 0,0,0\n"
        "action Interrupt\n"
        "action CreateRebarGroup\n"
        "pick \"View_01 window_1\" 2000 -600 1350\n"
        "keyin 0,-600,0\n"
        "keyin 4000,-600,2500\n"
        "keyin 4000,-600,2500\n"
        "keyin 0,-600,0\n"
        "keyin 0,600,0\n"
        "action SelectAll\n"
        "action NumberModified\n"
        "action CreateCastUnitDrawings\n"
        "action DrawingList\n"
        "activate Drawing_selection dia_draw_select_list 1");
    size_t lines = 0;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        const bool isOfBars = All().ReadRecord(id, d) && std::abs(drToldLength(d) - 600) < 10;  // from the edges to the bar
        // Dimensions of other lengths get no presentation and are skipped. Half the slab's width
        // is 600, the distance from either edge to a bar in the middle.
        const auto tree = isOfBars ? All().CreatePresentation(*All().GetObjectById(id)) : nullptr;
        if (!tree) continue;
        grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
            const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
            // Leaves the lambda for this piece alone; the walk goes on with the next. What remains
            // are upright lines, which would be long if they ran to the end of a bar that rises
            // 2500 instead of to the piece the section shows.
            if (!line || std::abs(line->m_Start.x - line->m_End.x) > 0.1) return;
            ++lines;
            EXPECT_LT(std::abs(line->m_Start.y - line->m_End.y), 30);
        });
    }
    // Without this count the test would pass when no dimension or line matched, since the check on
    // length would never run.
    EXPECT_GE(lines, 2u);
}

// What is selected is copied, moved and deleted.

#include <gtest/gtest.h>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "clashcheck/clash_objects.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/schedule.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "model/copy_move/movement.h"
#include "model/operations/copy_move.h"
#include "model/operations/delete_objects.h"
#include "model/operations/hide_objects.h"
#include "model/operations/members.h"
#include "model/operations/selection_commands.h"
#include "shell/lifecycle/undo_redo.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/filters/related_objects.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"

namespace {

// Each test begins with nothing selected, a new model and one beam, which runs from (0, 0, 0) to
// (6000, 0, 0). Expected coordinates in the tests follow from that length. The selection is
// reached through free functions and isn't a member here, so the fixture empties it on both sides
// of a test.
class SelectedObjects : public testing::Test {
protected:
    SelectedObjects() {
        selt_unselect_all();
        system.NewModel();
        beam = addBeam(0);
    }
    // The body of a destructor runs before the members are destroyed, so the selection is emptied
    // while the system still exists.
    ~SelectedObjects() override { selt_unselect_all(); }
    static std::vector<Vector_c> Axis(int part) { return models().GetAxisPoints(part); }

    static Ids_t All(int type) { return productmodel::Structural().ObjectIds(type); }
    // Replaces the selection by whole objects: the 0 is the place of the handle. Tests that need
    // one handle, one grid line or one bolt call selt_select_object themselves with its number,
    // counted from 1.
    static void Select(std::initializer_list<int> ids) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    }
    // The record comes by value, and storing it writes the new id into this copy. The caller's own
    // record therefore doesn't learn the id and has to use the result.
    template <class Record_t>
    static int Insert(Record_t record) {
        EXPECT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Insert(record));
        models().CommitChanges();
        return record.id;
    }
    static int AddGrid() {
        db_grid_s grid;
        // Read as a first line at 0 and two more at steps of 5000, which gives lines at 0, 5000
        // and 10000.
        grid.coordinates[0] = grid.coordinates[1] = "0 2*5000";
        grid.coordinates[2] = "0";
        return Insert(grid);
    }
    static int AddFitting(int part, double x) {
        // Three points at the same x span a plane square to the axis of the beam.
        const Vector_c plane[] = {{x, 0, 0}, {x, 1000, 0}, {x, 0, 1000}};
        return models().CreateFitting(part, plane);
    }
    // The bolts stand 100 apart, and their positions count from the start of the group and not of
    // the model: four bolts have the places 0, 100, 200 and 300. The beam is the first of the
    // connected parts, and others may follow it.
    int AddBolts(int count, const Ids_t& others = {}) {
        db_bolt_s bolts;
        bolts.size = 20;
        for (int i = 0; i < count; ++i) bolts.positions.push_back({100.0 * i, 0, 0});
        Ids_t parts{beam};
        parts.insert(parts.end(), others.begin(), others.end());
        return models().CreateBolts(bolts, parts, {1000, 0, 0}, {2000, 0, 0});
    }
    // Places are rounded to whole millimetres so that tests can compare the lists for equality.
    static std::vector<double> BoltPlaces(int id) {
        db_bolt_s bolts;
        models().ReadObjectRecord(id, DB_SCREW, bolts);
        std::vector<double> places;
        for (const Vector_c& p : bolts.positions) places.push_back(std::round(p.x));
        return places;
    }
    // A beam that is added while a component is the edit context becomes its member. The former
    // context is put back at once, as what the test adds later would otherwise belong to the
    // component too.
    static int AddMember(int component, double y) {
        const int before = models().SetEditContext(component), member = addBeam(y);
        models().SetEditContext(before);
        return member;
    }

    System system;
    int beam;
};

}  // namespace

TEST_F(SelectedObjects, AnAssemblyHasItsBolts) {
    // The view is needed further down, where the test looks for the drawn segment of the bolts.
    system.OpenView(1);
    const int bolts = AddBolts(2), assembly = models().GetAssemblyOf(beam);
    std::vector<int> related;
    EXPECT_TRUE(GetRelatedObjects("co_assembly", bolts, related));
    EXPECT_EQ(related, Ids_t{assembly}) << "for filters";

    Select({assembly});
    // Counted and not just found, since bolts that were collected twice would pass a plain search.
    EXPECT_EQ(std::ranges::count(expClashCheckCollect().ours, bolts), 1);
    // The phase has to exist in the model before anything is moved to it.
    db_phase_c_tag phase;
    phase.number = 2;
    Insert(phase);
    // These bolts join two assemblies, the beam's and the neighbour's. They keep phase 1 after the
    // first move, when only the beam's assembly has gone to phase 2, and change when the
    // neighbour's assembly follows. The first bolts hold the beam alone and go with it at once.
    const int neighbour = addBeam(200), between = AddBolts(2, {neighbour});
    ASSERT_TRUE(models().CreatePhaseHandler()->MoveSelection(2));
    EXPECT_EQ(models().GetPhaseOfObject(bolts), 2);
    EXPECT_EQ(models().GetPhaseOfObject(between), 1) << "the neighbour is still erected in this phase";
    Select({models().GetAssemblyOf(neighbour)});
    ASSERT_TRUE(models().CreatePhaseHandler()->MoveSelection(2));
    EXPECT_EQ(models().GetPhaseOfObject(between), 2) << "it follows the last one";
    Select({assembly});
    // The world of view 1 is made current before each search, so that the answer doesn't depend on
    // which world a command has left current.
    const auto areShown = [&] {
        wrld_set_current_world(1);
        return wrld_segment_hash_find(bolts, 0) != nullptr;
    };
    ASSERT_TRUE(areShown());
    ASSERT_TRUE(HideSelectedObjects());
    EXPECT_FALSE(areShown());
    // Only the beam is selected now and not its assembly, yet the bolts have to come back with it.
    Select({beam});
    ASSERT_TRUE(DisplaySelectedAssembly());
    EXPECT_TRUE(areShown());
}

TEST_F(SelectedObjects, GoWhereTheUserPicksInATurnedWorkPlane) {
    // In this plane a step of (5000, 0, 0) is a global step of (0, 5000, 0). The beam therefore
    // lands at y = 5000, and the copy, made from there with a step of 1000, at y = 6000.
    const int plane = models().CreateWorkPlane({{{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}});  // its x is the global y
    ASSERT_TRUE(models().SetWorkPlane(plane));
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);
    cmdCopyMoveByVector({0, 0, 0}, {5000, 0, 0}, "MOVE");
    cmdCopyMoveByVector({0, 0, 0}, {1000, 0, 0}, "COPY");
    EXPECT_EQ(models().GetWorkPlane(), plane);
    // The expected values are global, so the turned plane is left before the axes are read.
    models().ResetWorkPlanes();
    ASSERT_TRUE(models().SetWorkPlane(1));
    ASSERT_EQ(beams(), 2);
    EXPECT_NEAR(Axis(beam)[0].y, 5000, 0.01);
    EXPECT_NEAR(Axis(productmodel::Structural().ObjectIds(DB_PART)[1])[0].y, 6000, 0.01);
}

TEST_F(SelectedObjects, AreCopiedInPlaceOnlyWhenTheUserWantsIt) {
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);
    // Answers are laid ready before the command that asks. A step of 0.0005 counts as no step at
    // all, hence the question, and answer 2 declines: one beam remains.
    system.Answer("Copy them all the same?", 2);
    cmdCopyMoveByVector({0, 0, 0}, {0.0005, 0, 0}, "COPY");
    EXPECT_EQ(beams(), 1);
}

TEST_F(SelectedObjects, AMovedHandleLeavesTheOtherEnd) {
    // The 2 is the handle at the second end. Only that end may rise by 500, which leaves the beam
    // sloping.
    selt_select_object(SELT_ADD, beam, 2, SEL_PART);
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "MOVE");
    EXPECT_NEAR(Axis(beam)[0].z, 0, 0.01);
    EXPECT_NEAR(Axis(beam)[1].z, 500, 0.01);
}

// One end of a beam is moved past, onto or away from a cut or fitting near it, and the cut has to
// follow only where it shapes that end. Places are measured from the old end at x = 6000. In the
// first case the cut lies at 5900 and the end moves by 1000, so the cut is expected at 6900, which
// is 900 from the old end.
TEST_F(SelectedObjects, CutsGoWithTheEndThatTheyShape) {
    const double end = Axis(beam)[1].x;
    const struct {
        int type;
        // Negative places lie inside the beam and positive ones beyond its end.
        double place;  // behind the end
        int handle;
        double by, now;
        bool isTold;
    } cases[] = {
        {DB_CUT, -100, 2, 1000, 900, false},         // longer
        {DB_FITTING, -100, 2, -1000, -1100, false},  // shorter
        {DB_FITTING, -100, 1, 500, -100, false},     // the other end
        {DB_FITTING, -100, 2, -100, -100, false},    // the end is put onto it
        {DB_FITTING, 100, 2, 150, 100, true},        // it was moved first, and the end comes after
        {DB_CUT, 100, 2, 1000, 100, false},          // it cut nothing
    };
    for (const auto& [type, place, handle, by, now, isTold] : cases) {
        const double x = end + place;
        const Vector_c plane[] = {{x, 0, 0}, {x, 1000, 0}, {x, 0, 1000}};
        const int cut = type == DB_CUT ? models().CreateLineCut(beam, plane) : AddFitting(beam, x);
        models().CommitChanges();
        selt_unselect_all();
        selt_select_object(SELT_ADD, beam, handle, SEL_PART);
        // The status bar keeps its text, so a message from the case before could otherwise be
        // taken for one of this case.
        msgClearPrompt();
        cmdCopyMoveByVector({0, 0, 0}, {by, 0, 0}, "MOVE");
        models().CommitChanges();
        db_cut_s moved;
        ASSERT_TRUE(models().ReadObjectRecord(cut, type, moved));
        EXPECT_NEAR(moved.p[0].x - end, now, 0.01) << place << " by " << by;
        EXPECT_EQ(std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("has stayed") != std::string::npos, isTold) << by;
        // The cut goes first and the end is then moved back by the same step. The handle is still
        // selected from above, so every case starts with the same beam of 6000.
        models().DeleteObjects({cut});
        cmdCopyMoveByVector({0, 0, 0}, {-by, 0, 0}, "MOVE");
    }
}

TEST_F(SelectedObjects, AGridIsDeletedOnlyAlone) {
    db_grid_s grid;
    grid.coordinates[0] = grid.coordinates[1] = "0 2*5000";
    grid.coordinates[2] = "0";
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    ASSERT_TRUE(records->Insert(grid));
    models().CommitChanges();
    // A new model already has one grid, which is taken off the count.
    const auto grids = [] { return productmodel::Structural().ObjectIds(DB_RASTER).size() - 1; };  // beside the standard one
    selt_select_object(SELT_ADD, grid.id, 0, SEL_GRID);
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);
    // The answer waits for the second deletion. The first removes the beam without touching the
    // grid, though it counts both; the grid stays selected, and when it is the only one left the
    // question comes and it goes.
    system.Answer("Delete", 1);  // of the grid alone
    EXPECT_EQ(DeleteSelectedObjects(), 2) << "both were dealt with";
    EXPECT_EQ(beams(), 0);
    EXPECT_EQ(grids(), 1u);
    EXPECT_EQ(DeleteSelectedObjects(), 1) << "it is still selected";
    EXPECT_EQ(grids(), 0u);
}

TEST_F(SelectedObjects, AMovedCornerLeavesTheRestOfALoadOrConstructionLine) {
    db_load_s load;
    load.type = DB_AREA_LOAD;
    load.points = {{0, 0, 0}, {4000, 0, 0}, {4000, 3000, 0}};
    const int area = Insert(load);
    // The handle is the number of the corner, counted from 1. The second corner goes from x = 4000
    // to 4500 and the other two stay.
    selt_select_object(SELT_ADD, area, 2, SEL_LOAD);
    cmdCopyMoveByVector({0, 0, 0}, {500, 0, 0}, "MOVE");
    ASSERT_TRUE(models().ReadObjectRecord(area, DB_AREA_LOAD, load));
    EXPECT_EQ(load.points, (std::vector<Vector_c>{{0, 0, 0}, {4500, 0, 0}, {4000, 3000, 0}}));

    db_construction_s line;
    line.p = {{{0, 0, 0}, {0, 8000, 0}}};
    // Beams that begin on a magnetic line are carried along with it. The fixture's beam begins at
    // one end of this line and the beam at y = 8000 at the other.
    line.magnetic = 1;
    const int onLine = addBeam(8000), guide = Insert(line);
    selt_unselect_all();
    selt_select_object(SELT_ADD, guide, 1, SEL_LINE);
    cmdCopyMoveByVector({0, 0, 0}, {-2000, 0, 0}, "MOVE");
    EXPECT_EQ(Axis(guide), (std::vector<Vector_c>{{-2000, 0, 0}, {0, 8000, 0}}));
    // The line is slanted now, and the wide tolerance leaves open which point of it the beam
    // takes. The foot of the perpendicular from the old place, for example, lies at x of about
    // -1882, still within 300 of -2000.
    EXPECT_NEAR(Axis(beam)[0].x, -2000, 300) << "it follows the line";
    EXPECT_EQ(Axis(onLine)[0], (Vector_c{0, 8000, 0})) << "at the end that stays";

    line.p = {{{0, 20000, 0}, {0, 28000, 0}}};
    const int amid = addBeam(26000), whole = Insert(line);
    selt_unselect_all();
    // With both handles selected the line is shifted as a whole. A beam that begins between its
    // ends, at y = 26000, must make exactly the same step and keep its y.
    for (const int handle : {1, 2}) selt_select_object(SELT_ADD, whole, handle, SEL_LINE);
    cmdCopyMoveByVector({0, 0, 0}, {-2000, 0, 0}, "MOVE");
    EXPECT_EQ(Axis(whole), (std::vector<Vector_c>{{-2000, 20000, 0}, {-2000, 28000, 0}}));
    EXPECT_EQ(Axis(amid)[0], (Vector_c{-2000, 26000, 0})) << "it doesn't slide along the line";

    db_construction_s circle;
    circle.type = DB_CIRCLE;
    // The first point is the centre and the other two lie on the circle, so the radius is 1000.
    circle.p = {{{0, 0, 9000}, {1000, 0, 9000}, {0, 1000, 9000}}};
    const int round = Insert(circle);
    // Handle 2 goes first and widens the circle: its point moves from 1000 to 1500, and the third
    // point follows to y = 1500 to keep the radius equal. Handle 1 is the centre and takes both
    // others along by 500, which gives 500, 2000 and (500, 1500).
    for (const int handle : {2, 1}) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, round, handle, SEL_LINE);
        cmdCopyMoveByVector({0, 0, 0}, {500, 0, 0}, "MOVE");
    }
    ASSERT_TRUE(models().ReadObjectRecord(round, DB_CIRCLE, circle));
    EXPECT_EQ(circle.p, (std::array<Vector_c, 3>{{{500, 0, 9000}, {2000, 0, 9000}, {500, 1500, 9000}}}));
    // Handle 1 is still selected from the loop, so this adds the second one. Together they shift
    // the circle by 500 and leave its radius at 1500; if each handle acted by itself, the radius
    // would change again.
    selt_select_object(SELT_ADD, round, 2, SEL_LINE);
    cmdCopyMoveByVector({0, 0, 0}, {500, 0, 0}, "MOVE");
    ASSERT_TRUE(models().ReadObjectRecord(round, DB_CIRCLE, circle));
    EXPECT_EQ(circle.p, (std::array<Vector_c, 3>{{{1000, 0, 9000}, {2500, 0, 9000}, {1000, 1500, 9000}}})) << "both handles";
}

TEST_F(SelectedObjects, ATaskStandsForWhatItHolds) {
    const int other = addBeam(1000);
    db_task_s task;
    task.name = "Erection";
    // One beam is held directly and the other through its assembly, and both ways have to lead to
    // the part.
    task.objects = {beam, models().GetAssemblyOf(other)};
    const int id = Insert(task);
    selt_select_object(SELT_ADD, id, 0, SEL_TASK);
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "MOVE");
    for (const int each : {beam, other}) EXPECT_NEAR(Axis(each)[0].z, 500, 0.01);
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "COPY");
    // Both beams are copied, which makes four, but the task itself is not.
    EXPECT_EQ(beams(), 4);
    EXPECT_EQ(All(DB_TASK).size(), 1u);
}

TEST_F(SelectedObjects, BothEndsMoveEvenOntoEachOther) {
    for (const int handle : {1, 2}) selt_select_object(SELT_ADD, beam, handle, SEL_PART);
    // The step is as long as the beam, so the start lands where the end was. If the two ends were
    // moved one after the other, the beam would have no length in between.
    cmdCopyMoveByVector({0, 0, 0}, {6000, 0, 0}, "MOVE");
    EXPECT_NEAR(Axis(beam)[0].x, 6000, 0.01);
    EXPECT_NEAR(Axis(beam)[1].x, 12000, 0.01);
}

TEST_F(SelectedObjects, OfAHandleItsPointIsCopied) {
    selt_select_object(SELT_ADD, beam, 2, SEL_PART);
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "COPY");
    db_point_s point;
    // The newest point is the last in the list. It is the beam's end at (6000, 0, 0), raised by
    // 500, and no second beam is made.
    ASSERT_TRUE(models().ReadObjectRecord(All(DB_POINT).back(), DB_POINT, point));
    EXPECT_EQ(point.p, (Vector_c{6000, 0, 500}));
    EXPECT_EQ(point.kind, 1) << "it is drawn";
    EXPECT_EQ(beams(), 1);
}

// Selected objects that move with another selected one must not appear beside it in the list, or
// they would be moved or copied twice.
TEST_F(SelectedObjects, WhatGoesAlongIsNotListedAgain) {
    const int fitting = AddFitting(beam, 5000), bolts = AddBolts(2), grid = AddGrid(), macro = Insert(db_macro_c_tag());
    const int member = AddMember(macro, 2000), assembly = models().GetAssemblyOf(beam);
    const struct {
        std::initializer_list<int> selected;
        // Entries hold the id, the handle, which is 0 for the whole object, and a number that goes
        // with the kind of object, such as 4 for the beam. The order is compared as well: bolts
        // that are selected before the beam are listed after it.
        drSelection_t listed;
    } cases[] = {
        {{beam, fitting}, {{beam, 0, 4}}},
        {{fitting}, {{fitting, 0, 9}}},
        {{bolts, beam}, {{beam, 0, 4}, {bolts, 0, 65}}},  // they would not go by themselves when they hold another part too
        {{grid, beam}, {{beam, 0, 4}}},
        {{grid}, {{grid, 0, 54}}},
        {{member, macro}, {{macro, 0, 6}}},
        {{assembly}, {{beam, 0, 4}}},
        {{models().GetAssemblyOf(member)}, {{macro, 0, 6}}},
    };
    for (const auto& [selected, listed] : cases) {
        Select(selected);
        drSelection_t list;
        sel_get_objects_to_copy_or_move(list);
        EXPECT_EQ(list, listed) << "first selected: " << *selected.begin();
    }
}

TEST_F(SelectedObjects, AGridLineIsMovedAndDeletedAlone) {
    const int grid = AddGrid();
    // The line is looked up by its number each time. After the second line is deleted, number 2
    // means the one that was third, so the result goes from 6000 to 10000 and not back to 5000.
    const auto secondLine = [&] { return Axis(models().GetSubObject(grid, 2))[0].x; };
    selt_select_object(SELT_ADD, grid, 2, SEL_GRID);
    cmdCopyMoveByVector({0, 0, 0}, {1000, 0, 0}, "MOVE");
    EXPECT_NEAR(secondLine(), 6000, 0.01);
    system.Answer("Delete", 1);
    DeleteSelectedObjects();
    EXPECT_NEAR(secondLine(), 10000, 0.01);
    // If the row stayed selected, the next deletion would take the line at 10000, which nobody has
    // picked.
    EXPECT_EQ(selt_count_selected(true), 0) << "its number is that of the next line now";
}

TEST_F(SelectedObjects, TakeAlongWhatIsLockedToThem) {
    const int other = addBeam(1000);
    // Only the beam is selected, and the grouped one still moves and is deleted with it. The
    // selection itself must not grow: after the move it names the beam alone.
    ASSERT_TRUE(models().GroupObjects({beam, other}));
    Select({beam});
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "MOVE");
    EXPECT_NEAR(Axis(other)[0].z, 500, 0.01);
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{beam});
    DeleteSelectedObjects();
    EXPECT_EQ(beams(), 0);
}

TEST_F(SelectedObjects, SingleBoltsAreMovedAndDeletedButNotCopied) {
    const int bolts = AddBolts(4);
    // For bolts the handle is the number of the single bolt within its group.
    for (const int bolt : {1, 2}) selt_select_object(SELT_ADD, bolts, bolt, SEL_BOLT);
    cmdCopyMoveByVector({0, 0, 0}, {10, 0, 0}, "COPY");
    // The count is of groups. A copy of single bolts would have to make a second group, and none
    // is made.
    EXPECT_EQ(All(DB_SCREW).size(), 1u);
    cmdCopyMoveByVector({0, 0, 0}, {10, 0, 0}, "MOVE");
    // The first two bolts move from 0 and 100 to 10 and 110. Deleting them leaves 200 and 300, and
    // the selection is emptied, since the numbers 1 and 2 would now mean the bolts that remain.
    EXPECT_EQ(BoltPlaces(bolts), (std::vector<double>{10, 110, 200, 300}));
    DeleteSelectedObjects();
    EXPECT_EQ(BoltPlaces(bolts), (std::vector<double>{200, 300}));
    EXPECT_EQ(selt_count_selected(true), 0);
}

TEST_F(SelectedObjects, AComponentGoesWithItsLastMembers) {
    const int macro = Insert(db_macro_c_tag());
    const int members[] = {AddMember(macro, 1000), AddMember(macro, 2000), AddMember(macro, 3000)};
    Select({members[0]});
    DeleteSelectedObjects();
    // The component survives the loss of one member: its other two and the fixture's beam are
    // there.
    EXPECT_EQ(beams(), 3);
    // With the last two members the component has nothing left to hold, so it goes as well, and
    // only the beam outside it remains.
    Select({members[1], members[2]});
    DeleteSelectedObjects();
    EXPECT_EQ(All(DB_MACRO), Ids_t());
    EXPECT_EQ(All(DB_PART), Ids_t{beam});
}

TEST_F(SelectedObjects, GoFromPlaneToPlaneOrNotAtAll) {
    const int other = addBeam(1000);
    Select({beam});
    selt_select_object(SELT_ADD, other, 2, SEL_PART);
    // The first call only records the plane to start from. It stays in force through the two
    // refused targets below, so the last call needs no new start.
    cmdCopyMovePlaneToPlane({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, "SET_START_PLANE");
    // The three points lie on one line and span nothing.
    cmdCopyMovePlaneToPlane({{0, 0, 500}, {1, 0, 500}, {2, 0, 500}}, "MOVE_P2P");  // no plane
    cmdCopyMovePlaneToPlane({{0, 0, 2e9}, {1, 0, 2e9}, {0, 1, 2e9}}, "MOVE_P2P");  // out there nothing would be seen
    EXPECT_NEAR(Axis(other)[1].z, 0, 0.01) << "the handle had been moved already";
    // Nothing may be waiting to be committed, which shows that the refusals came before the first
    // change and not halfway through the selection.
    EXPECT_FALSE(models().CommitChanges());

    // The target turns x into y and lies 500 higher, so the beam's end goes from (6000, 0, 0) to
    // (0, 6000, 500). The other beam is selected only by a handle, and its end just makes the step
    // of 500.
    cmdCopyMovePlaneToPlane({{0, 0, 500}, {0, 1, 500}, {-1, 0, 500}}, "MOVE_P2P");
    EXPECT_LT(geometry::Distance(Axis(beam)[1], {0, 6000, 500}), 0.01);
    EXPECT_LT(geometry::Distance(Axis(other)[1], {6000, 1000, 500}), 0.01) << "handles are not turned";
}

TEST_F(SelectedObjects, AreCopiedFromOnePartToAnother) {
    const int fitting = AddFitting(beam, 5000), target = addBeam(1000);
    Select({beam, fitting});
    // The beam is the part to copy from, so although it is selected it is not copied. Only its
    // fitting is made again on the target, and the original stays where it was.
    cmdCopyMoveToObject(beam, target, "COPY2OBJECT");
    EXPECT_EQ(beams(), 2);
    EXPECT_EQ(models().GetAttachedObjects(target).size(), 1u);
    EXPECT_EQ(models().GetAttachedObjects(beam), Ids_t{fitting});
}

TEST_F(SelectedObjects, TheContentOfAnAssemblyIsCopiedOntoAnother) {
    const int welded = addBeam(300), target = addBeam(5000);
    AddFitting(beam, 5000);
    db_weld_s weld;
    // This puts the welded beam into the assembly of the first one, which is what the copy below
    // relies on.
    weld.connectAssemblies = 1;
    ASSERT_TRUE(models().CreateWeld(weld, beam, welded));
    ASSERT_EQ(models().GetAssemblyOf(welded), models().GetAssemblyOf(beam));
    cmdCopyContentToObject(models().GetAssemblyOf(beam), target, false);
    // Three beams become four: the target takes the part of the main beam, and only the welded one
    // is copied. It lay 300 beside the main beam, so its copy lies 300 beside the target, at 5300,
    // with a weld and the fitting of its own.
    ASSERT_EQ(beams(), 4);
    const int copy = All(DB_PART).back();
    EXPECT_NEAR(Axis(copy)[0].y, 5300, 0.01);
    EXPECT_EQ(models().GetAssemblyOf(copy), models().GetAssemblyOf(target));
    EXPECT_EQ(models().GetWelds(target).size(), 1u);
    EXPECT_EQ(models().GetAttachedObjects(target).size(), 1u);
}

TEST_F(SelectedObjects, WhatBecomesOfDuplicatesBelongsToTheSameStep) {
    const int second = addBeam(1000);
    // The beams lie at 0 and 1000 and are copied by 1000, so one copy falls onto the second beam.
    // Keeping it gives four beams, deleting it three, and cancelling leaves the two.
    for (const auto& [answer, expected] : {std::pair(1, 4), std::pair(2, 3), std::pair(3, 2)}) {  // keep, delete, cancel
        Select({beam, second});
        system.Answer("Similar objects", answer);
        cmdCopyMoveByVector({0, 0, 0}, {0, 1000, 0}, "COPY");
        EXPECT_EQ(beams(), expected);
        // A single undo has to take back both the copies and the deletion of the duplicate. After
        // a cancel there is no step to undo, and an undo would reach back to something earlier.
        if (answer != 3) cmdPerformUndo();
        EXPECT_EQ(beams(), 2) << answer;
    }
}

TEST_F(SelectedObjects, WhatIsLockedStaysAsItIs) {
    const int other = addBeam(1000);
    // The lock is an attribute of the part. Moves and deletions pass over such a part and still
    // treat the rest of the selection.
    ASSERT_TRUE(models().SetAttribute(beam, "OBJECT_LOCKED", 1));
    models().CommitChanges();
    const std::vector<Vector_c> before = Axis(beam);

    Select({beam, other});
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "MOVE");
    EXPECT_NEAR(Axis(other)[0].z, 500, 0.01);
    EXPECT_EQ(Axis(beam), before);

    // The selection is handed over directly here, without the selection table, as the lock has to
    // hold on this way too. Mirroring is tried after the handles have been replaced by points,
    // which must not get round it either.
    drSelection_t handle{{beam, 2, 4}};
    EXPECT_FALSE(cmdCopyMoveSelected(handle, cmdMovement_t{.kind = cmdMovement_t::Translate, .by = {0, 0, 500}}).isChanged);
    cmdReplacePartHandlesByPoints(handle);  // as the dialogs do that turn and mirror
    EXPECT_FALSE(cmdCopyMoveSelected(handle, cmdMovement_t{.kind = cmdMovement_t::Mirror, .y = 2000}).isChanged);
    EXPECT_EQ(Axis(beam), before);

    Select({beam});
    // Copying leaves the locked part as it is and is therefore allowed. The copy doesn't inherit
    // the lock, so the deletion below takes it along with the other beam.
    cmdCopyMoveByVector({0, 0, 0}, {0, 3000, 0}, "COPY");
    ASSERT_EQ(beams(), 3);
    Select({beam, other, All(DB_PART).back()});
    DeleteSelectedObjects();
    EXPECT_EQ(All(DB_PART), Ids_t{beam}) << "its copy was not locked";
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{beam});
}

TEST_F(SelectedObjects, PoursAreRefusedButJoinWhenTheirBreakGoes) {
    db_part_s slab;
    slab.profile = "250";
    slab.material = "C25/30";
    slab.castUnitType = 1;
    ASSERT_TRUE(models().CreatePlate(slab, {{0, 1000, 0}, {4000, 1000, 0}, {4000, 3000, 0}, {0, 3000, 0}}, model::PLATE_SLAB));
    db_pour_break_s across;
    // The break stands upright at x = 1000 and reaches beyond the slab on both sides, from y = 900
    // to 3100 where the slab has 1000 to 3000. It divides the slab completely, which gives two
    // pours.
    across.vertices = {{1000, 900, -500}, {1000, 3100, -500}, {1000, 3100, 500}, {1000, 900, 500}};
    across.faces = {{{0, 1, 2, 3}}};
    const int pourBreak = Insert(across);
    models().UpdatePours(pourBreak);
    models().CommitChanges();
    const Ids_t pours = All(DB_POUR_OBJECT);
    ASSERT_EQ(pours.size(), 2u);

    // One answer is for the copy and one for the deletion. Answer 2 gives up the whole command, so
    // the beam that is selected with the pour is neither copied nor deleted.
    for (int i = 0; i < 2; ++i) system.Answer("Pour objects", 2);
    Select({beam, pours[0]});
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "COPY");
    Select({beam, pours[0]});
    EXPECT_EQ(DeleteSelectedObjects(), 0);
    // These are the beam and the slab.
    EXPECT_EQ(All(DB_PART).size(), 2u);
    EXPECT_EQ(All(DB_POUR_OBJECT), pours);

    Select({pourBreak});
    DeleteSelectedObjects();
    EXPECT_EQ(All(DB_POUR_OBJECT).size(), 1u);
}

TEST_F(SelectedObjects, AHandleThatSpoilsABarMovesWithAWarning) {
    db_rebar_s bar;
    bar.part = beam;
    bar.size = "12";
    bar.polygons = {{{{0, 0, 0}, {1000, 0, 0}, {1000, 0, 500}}}};
    const int id = Insert(bar);
    selt_select_object(SELT_ADD, id, 3, SEL_REBAR);
    // The last leg of the bar is 500 long. The first move shortens it to 250, which is still a
    // valid shape. The second brings it to 0, so that the last two points coincide: now the bar is
    // invalid and the warning appears.
    for (const bool isSpoilt : {false, true}) {
        cmdCopyMoveByVector({0, 0, 0}, {0, 0, -250}, "MOVE");
        EXPECT_EQ(models().IsRebarValid(id), !isSpoilt);
        EXPECT_EQ(fenestra::drive::Dump("rebar_warning_message_dialog_instance").find("shape is not valid") != std::string::npos, isSpoilt);
    }
}

TEST_F(SelectedObjects, PartsThatDifferAreCombinedWhenTheUserSaysSo) {
    const auto add = [&](double from, double to, double y, const char* profile) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        const int id = models().CreateBeam(part, {from, y, 0}, {to, y, 0});
        models().CommitChanges();
        return id;
    };
    // Each beam differs from what goes before in one way that needs a question: a gap of 500,
    // another profile, or an axis 300 to the side. The second one fits exactly and is joined
    // without asking.
    const int first = add(0, 1000, 9000, "HEA300"), next = add(1000, 2000, 9000, "HEA300"), apart = add(2500, 3000, 9000, "HEA300"),
              other = add(3000, 4000, 9000, "HEA200"), beside = add(4000, 5000, 9300, "HEA300");
    EXPECT_EQ(CombineMembers({first, next}), first);
    // The order counts, since the first beam grows with each round and the next part has to meet
    // its new end. Declining returns 0 and keeps the part; agreeing returns the first beam, which
    // reaches x = 5000 after the last round.
    for (const auto& [part, question] : {std::pair(apart, "gap"), {other, "profiles"}, {beside, "line"}}) {
        system.Answer(question, 2);
        EXPECT_EQ(CombineMembers({first, part}), 0);
        EXPECT_TRUE(models().dbGetObjectType(part));
        system.Answer(question, 1);
        EXPECT_EQ(CombineMembers({first, part}), first);
    }
    EXPECT_NEAR(Axis(first).back().x, 5000, 1e-6);

    const int made = add(5000, 6000, 9000, "HEA300");
    db_joint_c_tag component;
    model::store::HeaderChange_s change;
    // The component becomes the father of the part through its header, so the part counts as made
    // by it. No answer is laid ready: the part is refused although it fits in line and profile.
    change.father = model::store::Db().Insert(component);
    model::store::Db().SetHeader(made, change);
    EXPECT_EQ(CombineMembers({first, made}), 0) << "its component would make it again";
    EXPECT_TRUE(models().dbGetObjectType(made));
}

TEST_F(SelectedObjects, ParentsTakeTheirPlace) {
    db_joint_c_tag joint;
    joint.joint_no = 144;
    // The connection joins two beams that existed before it, so it isn't their parent.
    const int connection = models().InsertComponent(joint, beam, {addBeam(500)}, {});
    ASSERT_TRUE(connection);
    int made = 0;
    {
        // What is added while this object lives belongs to the connection. The braces end the run
        // before anything is selected.
        const model::ComponentRun run(connection);
        made = addBeam(700);
    }
    // Only the made beam has a parent, and the connection replaces the whole selection. For the
    // first beam alone there is none, and the selection ends up empty.
    EXPECT_EQ(SelectParents({beam, made}), 1);
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{connection});
    EXPECT_EQ(SelectParents({beam}), 0);
    EXPECT_FALSE(selt_has_rows());
}

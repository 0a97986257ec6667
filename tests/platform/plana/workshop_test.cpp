/*
 * Runs drawings from model to paper and compares them with figures that follow from the model's
 * measurements. A test builds beams, plates, holes, welds or bars, numbers them, makes a drawing
 * or a plan, opens it, and reads the dimension chains, the words of the marks and the records of
 * the views. Chains and words come back as multisets, so order plays no part but a chain told
 * twice is a failure. Tests of updates close the drawing with "save", change the model, update and
 * open again, while closing with "no" drops what was done in between. The model database, the open
 * drawing and the settings that the fixture hands out are shared state, so values that a helper or
 * case changes have to be put back or set anew before the next step relies on them.
 */
#include <filesystem>
#include <map>
#include <numbers>

#include "corpa/objects/rules.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "plana/callbacks.h"
#include "plana/cast_units.h"
#include "plana/contents.h"
#include "plana/dimension_line.h"
#include "plana/making/chain_texts.h"
#include "plana/making/grid_labels.h"
#include "plana/making/making.h"
#include "plana/making/sheet.h"
#include "plana/marks.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "plana/view_bits.h"
#include "workshop_fixture.h"

using namespace drawings;

// The figures of a chain add up to the length it runs along, which is the quickest check when one
// changes: 3200 + 300 + 2350 + 150 and 1200 + 80 + 4720 are the beam's 6000, and 20 + 1995 + 4005
// is 6020, the beam with its 20 mm end plate. The chain 60 175 65 40 starts at the beam's edge, 20
// inside the plate: 20 + 60 + 175 gives 255, 65 more is the other edge of the 300 deep beam at
// 320, and 40 more the last row at 360.
TEST_F(WorkshopDrawings, TellAllOfTheReferenceBeamOnce) {
    MakeReferenceBeam();
    // Asserted, not merely expected, because what follows reads from the open drawing and would
    // otherwise report a row of failures with no use.
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("beam");
    // Figures are told to one decimal. The stiffener is 66.45 wide and stands 5 inside a flange of
    // 150, so 78.5, 66.5 and 5 still add up to 150, and 10.7 + 278.6 + 10.7 is the depth of 300
    // with its two flanges.
    EXPECT_EQ(Chains(), (Lines_t{"6000", "6020", "300", "150",                 // overall
                                 "3200 300 2350 150", "90 100 110", "260 40",  // opening and cope
                                 "5950 50", "75 70 70 85",                     // holes in the web,
                                 "1200 80 4720", "32 86 32",                   // in the flange,
                                 "20 110 20", "60 175 65 40",                  // in the end plate
                                 "20 1995 4005", "25 150 25", "20 300 80",     // plates along the beam; the end plate
                                 "10.7 278.6 10.7", "78.5 66.5 5"}));          // the stiffener
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"3 Ø22", "4 Ø14", "6 Ø26", "/1", "IPE300", "P/1", "PL20*200", "P/2", "PL10*66.45"}));
    // Two equal entries are two marks with the same text. In a plain set one of them would vanish,
    // and a missing mark would go unnoticed.
    EXPECT_EQ(Words(GR_O_WELD), (Lines_t{"4", "4", "6"}));
    drView_s front;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().front(), front));
    EXPECT_EQ(front.cuts_x.size(), 4u);
    // A gap is a stretch of the beam that the shortened view leaves out. The opening runs from
    // 3200 to 3500, so a gap has to end before its start or begin behind its end; one from 3100 to
    // 3300 fails both conditions.
    for (const drGap_s& gap : front.cuts_x) EXPECT_TRUE(gap.to < 3200 || gap.from > 3500) << "the opening keeps its shape";
}

// The same plate as in the assembly, measured from its own edges now: 80 + 175 + 105 + 40 is its
// height of 400, with rows at 80, 255 and 360. The pairs 170 30 and 370 30 take off 30 in both
// directions, and 45 + 110 + 45 is its width of 200.
TEST_F(WorkshopDrawings, TellAllOfAPlate) {
    MakeReferenceBeam();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, endPlate), 0));
    ExpectLegible("plate");
    EXPECT_EQ(Chains(), (Lines_t{"200", "400", "170 30", "370 30", "45 110 45", "80 175 105 40"}));
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"6 Ø26", "P/1", "PL20*200"}));
}

// Runs one change after the other against two drawings, of the whole assembly and of the end plate
// alone. Every change is committed, judged and undone, so each case starts from the same model and
// a new one can be put anywhere in the table. The expected value tells both directions: what a
// drawing shows has to outdate it, and what it doesn't show must leave it alone.
TEST_F(WorkshopDrawings, AreOutdatedByWhatTheyShowAndByNothingElse) {
    MakeReferenceBeam();
    const int whole = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), plate = MakeDrawing(KIND_SINGLE_PART, endPlate);
    // Taken before the cases run. Undoing a deletion has to bring an object back under its old
    // number, for later cases go on using the same ids, as the class case does with the plate that
    // the case before it deleted.
    const int weld = library->GetWelds(stiffener).front();
    // Closes the step in which model and drawings were made. Without it the first undo in the loop
    // would take back more than the change of the first case.
    Commit();
    const struct {
        const char* name;
        std::function<void()> change;
        // The status expected of each drawing, in the order assembly, plate. They bear the names
        // of the outer ids, so in the loop `whole` is the drawing and `c.whole` its expected
        // status.
        int whole, plate;
    } cases[] = {
        {"profile", [&] { Edit<db_part_s>(beam, [](db_part_s& p) { p.profile = "IPE330"; }); }, CHANGE_PARTS, CHANGE_NONE},
        {"material", [&] { Edit<db_part_s>(endPlate, [](db_part_s& p) { p.material = "S355JR"; }); }, CHANGE_PARTS, CHANGE_PARTS},
        {"new holes",
         [&] {
             // One spacing of 100 gives two holes, and a spacing of 0 across leaves them in one
             // row. The end plate isn't touched, so its own drawing has to stay up to date.
             Holes(beam, {600, 0, 0}, {1, 0, 0}, {0, 1, 0}, "100", "0", 18);
         },
         CHANGE_PARTS, CHANGE_NONE},
        {"end point",
         [&] {
             // The two vectors are shifts of the start and the end, not new positions. Only the
             // end goes 20 further, so the beam grows from 6000 to 6020 and its drawing is out of
             // date.
             MoveEnds(beam, {}, {20, 0, 0});
         },
         CHANGE_PARTS, CHANGE_NONE},
        {"cut deleted", [&] { model::store::Db(1).Erase(opening); }, CHANGE_PARTS, CHANGE_NONE},
        {"weld size", [&] { Edit<db_weld_s>(weld, [](db_weld_s& w) { w.seams[0].size = 5; }); }, CHANGE_PARTS, CHANGE_NONE},
        {"plate deleted", [&] { library->DeleteObject(endPlate); }, CHANGE_PARTS, CHANGE_ALL_DELETED},
        {"class", [&] { Edit<db_part_s>(endPlate, [](db_part_s& p) { p.group = "7"; }); }, CHANGE_NONE, CHANGE_NONE},
        {"phase", [&] { Edit<db_part_s>(endPlate, [](db_part_s& p) { p.phase = 2; }); }, CHANGE_NONE, CHANGE_NONE},
        {"attribute that no mark tells", [&] { model::store::Db(1).SetAttribute(endPlate, "NOTE", "paint"); }, CHANGE_NONE, CHANGE_NONE},
        {"view",
         [] {
             // A view of the model is stored in the same database as the parts. Its insertion is a
             // change like the others, yet no drawing shows it, so both have to stay as they are.
             applView_t view = Level0();
             model::store::Db(1).Insert(view);
         },
         CHANGE_NONE, CHANGE_NONE},
        {"name", [&] { Edit<db_part_s>(endPlate, [](db_part_s& p) { p.name = "CAP"; }); }, CHANGE_PARTS, CHANGE_PARTS},
        {"finish", [&] { Edit<db_part_s>(beam, [](db_part_s& p) { p.finish = "PAINT"; }); }, CHANGE_PARTS, CHANGE_NONE},
        {"holes of the plate alone", [&] { Edit<db_bolt_s>(library->GetBolts(endPlate).front(), [](db_bolt_s& b) { b.hole = 30; }); },
         CHANGE_PARTS, CHANGE_PARTS},
        {"another beam",
         [&] {
             // This beam is a new object with a length of 2000. It doesn't equal the 6000 long
             // one, so it changes neither the content nor the quantity of the drawings.
             Beam({0, 900, 0}, {2000, 900, 0});
         },
         CHANGE_NONE, CHANGE_NONE},
    };
    for (const auto& c : cases) {
        c.change();
        Commit();
        EXPECT_EQ(Status(whole), c.whole) << c.name;
        EXPECT_EQ(Status(plate), c.plate) << c.name;
        // Takes back the change of this case, where 0 stands for success. It is asserted because a
        // failed undo would leave the change in the model and falsify all the cases that follow.
        ASSERT_EQ(model::store::Db(1).Journal().Step(0), 0);
        // Both states are joined by "or", so a single comparison shows that neither drawing kept a
        // flag besides the one that says it exists.
        EXPECT_EQ(all.GetDrawingStatus(whole) | all.GetDrawingStatus(plate), STATUS_EXISTS) << c.name << ", undone";
    }

    // The second half asks the same across a save and a load. What a drawing was made from has to
    // be stored with it, since nothing held in memory may be needed to see that the beam is now
    // longer.
    MoveEnds(beam, {}, {20, 0, 0});
    Commit();
    ASSERT_TRUE(model::store::Db(1).Save(folder / "model.db1"));
    ASSERT_TRUE(model::store::Db(1).Load(folder / "model.db1"));
    EXPECT_EQ(Status(whole), CHANGE_PARTS) << "also in the next session";
    EXPECT_EQ(Status(plate), CHANGE_NONE);
}

// A single-part drawing belongs to a mark, not to a place in the model. The first half moves and
// turns the one beam, the second adds one that equals it and one that doesn't, and the last part
// shows what a refresh of the texts alone can and can't do.
TEST_F(WorkshopDrawings, BelongToAllPartsOfTheirMarkWhereverTheyLie) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    // The shifts put the ends at 500, 700 and 500, 3700. The length stays 3000 and the direction
    // turns from x to y, so a drawing that compared coordinates instead of shape would be called
    // outdated here.
    MoveEnds(beam, {500, 700, 0}, {-2500, 3700, 0});  // moved and turned
    EXPECT_EQ(Status(drawing), CHANGE_NONE);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    // The picture is asked for with the model already moved. It can only be there if the view is
    // tied to the part's own system; a view left at the old place would look past the beam.
    const auto part = all.GetObjectById(all.GetObjectIds(GR_O_DRAWING_PART).front());
    const auto picture = all.CreatePresentation(*part);
    ASSERT_TRUE(picture) << "its view went with it";
    EXPECT_NEAR(grprGetExtrema(*picture).min.y, -16.5, 0.1);
    all.CloseDrawing("no");

    // The twin has the length of 3000 and gets the same mark, the other one has 2000 and another
    // mark. The checks below need both: the drawing has to answer for the twin and must not answer
    // for the other.
    const int twin = Beam({0, 9000, 0}, {3000, 9000, 0}), other = Beam({0, 8000, 0}, {2000, 8000, 0});
    Number();
    EXPECT_EQ(all.GetDrawingOfObject(twin), drawing);
    EXPECT_EQ(all.GetDrawingOfObject(other), 0);
    EXPECT_EQ(Status(drawing), CHANGE_QUANTITY_INCREASED);
    // With `false` the refresh is enough for a changed quantity, which is a matter of texts. After
    // the beam's end has moved, the same call still succeeds but has to leave the status at
    // changed parts.
    ASSERT_TRUE(all.RefreshDrawing(drawing, false));
    EXPECT_EQ(Status(drawing), CHANGE_UPDATED);
    MoveEnds(beam, {}, {0, 100, 0});
    ASSERT_TRUE(all.RefreshDrawing(drawing, false));
    EXPECT_EQ(Status(drawing), CHANGE_PARTS) << "new texts make no new picture";
}

// Counts how often parts are drawn while a drawing is changed and saved. A new title must cost no
// drawing at all, and a new colour of the parts must cost some; the second check shows that the
// counter does count.
TEST_F(WorkshopDrawings, FindNoHiddenLinesAgainForAnotherTitle) {
    using Factory_t = grprGraphicalPresentationFactory_ci;
    MakeReferenceBeam();
    // Switched on so that the count of zero below also covers what saving does for a snapshot.
    state().settings.createSnapshot = true;
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    int drawn = 0;
    // Replaces the function that draws parts for the whole program, not just for this drawing. It
    // counts and then hands on to the usual one, so the pictures stay the same.
    Factory_t::Register(GR_O_DRAWING_PART, [&](const drObject_c& part) {
        ++drawn;
        return drawModelObject(part);
    });
    // Opens, changes, saves and closes in the background and returns the number of parts drawn. A
    // function that returns a value can't use the asserting macros of GoogleTest, which is why it
    // has EXPECT where other places have ASSERT.
    const auto partsDrawn = [&](unsigned what, const std::function<void(drDrawing_s&)>& change) {
        EXPECT_TRUE(all.OpenDrawing(drawing, OPEN_WITHOUT_PRESENTATION));
        drDrawing_s d = all.GetDrawing()->Fields();
        change(d);
        // Set back after opening and just before the change, so that what opening may draw isn't
        // counted as a cost of the title.
        drawn = 0;
        EXPECT_TRUE(all.ModifyDrawing(d, what) && all.SaveDrawing(drawing));
        all.CloseBackgroundDrawing();
        return drawn;
    };
    EXPECT_EQ(partsDrawn(0, [](drDrawing_s& d) { d.titles[0] = "Hall 3"; }), 0);
    EXPECT_EQ(partsDrawn(0, [](drDrawing_s& d) { d.titles[0] = "Hall 4"; }), 0);
    EXPECT_GT(partsDrawn(DrawingCreation_i::MODIFY_LOOK, [](drDrawing_s& d) { d.parts.visible_colour = 160; }), 0);
    // Puts the usual function back. The registered one holds a reference to the local counter, so
    // it must not outlive this test; the checks since it was registered are EXPECTs, which don't
    // leave the test before this line is reached.
    Factory_t::Register(GR_O_DRAWING_PART, drawModelObject);
}

// Three equal girders, lying at different places and in different directions, share one mark and
// one drawing. When the one it was made for is deleted, the drawing has to go on with another: the
// same chains, marks and welds before an update, after it, and with the parts now found in the
// other girder.
TEST_F(WorkshopDrawings, PassToAnotherOfTheirMarkWhenTheirOwnObjectIsDeleted) {
    const auto girder = [&](const Vector_c& origin, const Vector_c& x, const Vector_c& y) {  // a beam with a drilled plate
        // While this scope lives, beams and plates are given in the girder's own system. The holes
        // are not: they take points and directions of the model, hence the sums with origin, x and
        // y below.
        const geometry::SystemScope place(geometry::CoordinateSystem(origin, x, y));
        const int whole = Beam({0, 0, 0}, {3000, 0, 0}),
                  plate = Plate("PL10", {{2000, -139, 4}, {2000, -139, 70}, {2000, 139, 70}, {2000, 139, 4}});
        Weld(whole, plate, 4, false);
        const Vector_c z = geometry::Cross(x, y);
        // For the second girder x is 0, 1, 0 and y is -1, 0, 0, so z is again 0, 0, 1. Its first
        // hole lies at 500 + 70, 9000 + 2000, 40, that is at 570, 11000, 40, where the girder's
        // own system has 2000, -70, 40.
        Holes(plate, origin + x * 2000.0 - y * 70.0 + z * 40.0, y, z, "140", "0", 22);
        return whole;
    };
    const int first = girder({0, 0, 0}, {1, 0, 0}, {0, 1, 0}), second = girder({500, 9000, 0}, {0, 1, 0}, {-1, 0, 0});
    girder({0, 5000, 0}, {1, 0, 0}, {0, 1, 0});
    Commit();
    Number();
    Commit();
    const int assembly = library->GetAssemblyOf(first), drawing = MakeDrawing(KIND_ASSEMBLY, assembly);
    // The rest of the test means something only if the girders really were numbered alike, so this
    // is asserted before any of them is deleted.
    ASSERT_EQ(all.GetPositionText(assembly, 1), all.GetPositionText(library->GetAssemblyOf(second), 1));
    Commit();
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    // Taken from the open drawing as the pattern for later comparison. The test doesn't care which
    // figures they are, only that they are the same for the girder that takes over.
    const Lines_t chains = Chains(), marks = Words(GR_O_MARK), welds = Words(GR_O_WELD);
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The list is copied first, because the loop deletes the very objects it walks through and the
    // list of the assembly may change under it.
    for (const int part : std::vector(library->GetAssemblyService()->GetAssemblyObjectsAll(assembly))) library->DeleteObject(part);
    Commit();
    // Two of the three girders are left, so the drawing has lost one of its pieces but not its
    // subject. It must not be reported as one whose parts are all deleted.
    EXPECT_EQ(Status(drawing), CHANGE_QUANTITY_DECREASED);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Chains(), chains) << "also before it is updated";
    EXPECT_TRUE(all.CloseDrawing("no"));
    ASSERT_TRUE(all.RefreshDrawing(drawing, false));
    EXPECT_EQ(Status(drawing), CHANGE_UPDATED);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("passed on");
    EXPECT_EQ(Chains(), chains);
    EXPECT_EQ(Words(GR_O_MARK), marks);
    EXPECT_EQ(Words(GR_O_WELD), welds);
    // Equal texts alone would not show that the drawing has moved on, as old ones could have been
    // kept. Each part in it has to point to an object that the model still holds.
    for (const int part : all.GetObjectIds(GR_O_DRAWING_PART)) EXPECT_TRUE(model::store::Db(1).Find(all.GetModelObject(part)));
    EXPECT_TRUE(all.CloseDrawing("no"));
    // The undo brings the deleted girder back. The drawing was refreshed for two pieces in the
    // meantime, so three now count as an increase, not as the state it had at first.
    ASSERT_EQ(model::store::Db(1).Journal().Step(0), 0);
    EXPECT_EQ(Status(drawing), CHANGE_QUANTITY_INCREASED) << "undone";

    // The same once more for a single part: the drilled plate of one girder is deleted, its equals
    // in the other girders remain, and an ordinary update is enough to pass the drawing on.
    const int plate = library->GetAssemblyService()->GetAssemblyObjectsAll(assembly).back(), single = MakeDrawing(KIND_SINGLE_PART, plate);
    Commit();
    library->DeleteObject(plate);
    EXPECT_EQ(Status(single), CHANGE_QUANTITY_DECREASED);
    EXPECT_TRUE(Update(single));
    EXPECT_EQ(Status(single), CHANGE_UPDATED);
}

// What the user took away or added has to survive when a drawing passes to an equal part that lies
// elsewhere and in another direction. A notched beam stands for dimensions placed by hand, an arch
// for a shape that is told by a radius.
TEST_F(WorkshopDrawings, StayAsTheUserHasThemWhenTheyPassToAnother) {
    const auto notched = [&](const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
        const geometry::SystemScope place(geometry::CoordinateSystem(origin, x, y));
        const int whole = Beam({0, 0, 0}, {3000, 0, 0});
        Cut(whole, 2900, 90, 3100, 200);
        Cut(whole, 1000, -50, 1200, 50);
        // The holes take points of the model although the beam and its cuts above are given in the
        // local system, so the place is built from origin and direction: 2000 along the beam, on
        // its axis.
        Holes(whole, origin + x * 2000.0, x, y, "70 70", "0", 22);
        return whole;
    };
    const auto arch = [&](const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
        const geometry::SystemScope place(geometry::CoordinateSystem(origin, x, y));
        db_part_s part;
        part.profile = "IPE300";
        part.material = "S235JR";
        part.name = "ARCH";
        // Three points fix the arc: a chord of 4000 and a rise of 500. The radius is (2000² +
        // 500²) / (2 · 500) = 4250, the figure looked for further down.
        return library->CreateCurvedBeam(part, {0, 0, 0}, {2000, 500, 0}, {4000, 0, 0});
    };
    // The first element spells out the type of the list. The second stands in braces and takes no
    // part in finding that type, so the lambda is converted to the same kind of function.
    for (const auto& make : {std::function<int(Vector_c, Vector_c, Vector_c)>(notched), {arch}}) {
        const int first = make({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
        // Two more equal pieces, one turned by 90 degrees and one merely shifted. Whichever of
        // them takes over, its coordinates differ from those the drawing was made with.
        make({500, 9000, 0}, {0, 1, 0}, {-1, 0, 0});
        make({0, 5000, 0}, {1, 0, 0}, {0, 1, 0});
        Commit();
        Number();
        Commit();
        const int drawing = MakeDrawing(KIND_SINGLE_PART, first);
        Commit();
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        // The mark is deleted in both rounds, for the left side of the condition runs first. The
        // name tells the right side: the first beam is not curved, and a dimension by hand makes
        // sense.
        const bool isNotched = all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front()) && !library->IsCurvedBeam(first);
        if (isNotched) {
            ASSERT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_DIM_SET).front()));
            const int world = all.GetWorldOfView(all.GetViews().front());
            // From the corner of one notch at 1000 to that of the other at 2900, measured along x,
            // which makes 1900. The third point only tells where the line stands, 400 below the
            // axis.
            ASSERT_TRUE(all.CreateDimension(world, {{1000, -50, 0}, {2900, 90, 0}, {0, -400, 0}}, "x"));
        }
        const Lines_t chains = Chains(), marks = Words(GR_O_MARK);
        EXPECT_EQ(chains.count(isNotched ? "1900" : "R 4250"), 1u);
        ASSERT_TRUE(all.CloseDrawing("save"));

        library->DeleteObject(first);
        Commit();
        // One update passes the drawing on, the next starts from a drawing that already belongs to
        // the new part. What the user did has to be known after both, so a single round wouldn't
        // be enough.
        for (const char* when : {"after the first update", "after the second one"}) {
            ASSERT_TRUE(Update(drawing));
            ASSERT_TRUE(all.OpenDrawing(drawing, 0));
            ExpectLegible("passed on");
            EXPECT_EQ(Chains(), chains) << when;
            EXPECT_EQ(Words(GR_O_MARK), marks) << when;
            ASSERT_TRUE(all.CloseDrawing("no"));
        }
    }
}

// An update has to merge three things: new holes get their dimensions, those of deleted or changed
// holes go, and the chain that the user removed stays away. The expected chains are those of the
// first drawing, changed step by step along with the model.
TEST_F(WorkshopDrawings, AnUpdateTellsWhatIsNewAndForgetsWhatIsGone) {
    MakeReferenceBeam();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    Lines_t expected = Chains();
    ASSERT_TRUE(all.DeleteObjectById(all.GetObjectIds(GR_O_DIM_SET).back()));
    // The erase returns how many entries it removed. Asserting it makes sure that the deleted set
    // was the one with this chain; otherwise the comparison at the end would fail for a reason
    // that is hard to see.
    ASSERT_TRUE(expected.erase("20 300 80")) << "the user wants none there";
    ASSERT_TRUE(all.CloseDrawing("save"));

    // Two holes 30 above the axis of a 300 deep beam, so their chain across is 150 + 30 = 180 and
    // 120. Along the beam they share a line with the web holes: 600, 100, 5250 and the 50 that was
    // there before.
    Holes(beam, {600, 30, 0}, {1, 0, 0}, {0, 1, 0}, "100", "0", 18);
    // Two by two holes in the lower flange at y = -150, which the front view shows from the side.
    // They yield 4500 + 60 + 1440 = 6000 along the beam and 35 + 80 + 35 = 150 across the flange.
    Holes(beam, {4500, -150, 0}, {1, 0, 0}, {0, 0, 1}, "60", "80", 12);  // needs a view from below
    // The positions are computed from the spacings, so both have to be written and in this order.
    // With three spacings there are four holes, and their chain goes from 75 70 70 85 to 75 70 70
    // 30 55, still 300.
    Edit<db_bolt_s>(webHoles, [&](db_bolt_s& b) {
        b.distX = "70 70 30";
        b.positions = library->MakeBoltPositions(b.distX, b.distY, 1);
    });
    library->DeleteObject(opening);
    Number();
    ASSERT_TRUE(Update(drawing));
    EXPECT_EQ(Status(drawing), CHANGE_UPDATED);
    EXPECT_TRUE(std::filesystem::exists(all.GetSnapshotName(drawing)));

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("updated");
    // Along the beam the opening is gone but the cope stays, so 3200 300 2350 150 becomes 5850
    // 150. The 5950 50 of the web holes goes into the longer chain that now begins with the new
    // holes at 600.
    for (const char* gone : {"3200 300 2350 150", "90 100 110", "75 70 70 85", "5950 50"}) expected.erase(gone);
    expected.insert({"5850 150", "75 70 70 30 55", "600 100 5250 50", "180 120", "4500 60 1440", "35 80 35"});
    EXPECT_EQ(Chains(), expected);
    const Lines_t marks = Words(GR_O_MARK);
    for (const char* holes : {"2 Ø18", "4 Ø12", "4 Ø22"}) EXPECT_EQ(marks.count(holes), 1u) << holes;
}

// A part or weld seen in two views gets one mark. If the view with the mark is deleted, the other
// has to take it over; if the user deletes the marks themselves, none may come back. Both are
// asked of a general plan with two equal levels and of an assembly drawing with two views.
TEST_F(WorkshopDrawings, MarkWhatSeveralViewsShowOnceWhicheverOfThemGoes) {
    const int column = Beam({0, 0, -300}, {0, 0, 3000}, "HEA200"), bracket = Beam({100, 0, 0}, {600, 0, 0}, "IPE200");
    Weld(column, bracket, 6, true);
    Commit();
    Number();
    Commit();
    // Exactly two views are wanted, so end views and sections are switched off and the view from
    // above is forced, 2 being the value for one that is made in any case.
    Set([](drDrawing_s& d) {
        d.views.cre_top_view = 2;
        d.views.cre_end_views = d.views.cre_cuts = 0;
    });
    const auto plans = [&] {
        return Draw("G   [1]", [&] {
            all.CreateDrawing("G   [1]", 0, KIND_GENERAL, "", {"Plan", "", "", ""});
            for (int i = 0; i < 2; ++i) {
                // The view has to be inserted into the model before the drawing can refer to it,
                // for the last line of this loop passes its id on. Both rounds add the same level,
                // so both views show the same two parts.
                applView_t level = Level0();
                level.depth_up = level.depth_down = 500;
                model::store::Db(1).Insert(level);
                grclaView_c pattern;
                all.PrepareGAView(pattern);
                EXPECT_TRUE(all.AddModelViews({level.id}, pattern));
            }
        });
    };
    const auto views = [&] { return MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column)); };
    // Returns the number of part marks and of weld marks. It opens and closes by itself, so it can
    // be called only while no other drawing is being worked on.
    const auto marks = [&](int drawing) {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        const std::pair found(all.GetObjectIds(GR_O_MARK).size(), all.GetObjectIds(GR_O_WELD).size());
        EXPECT_TRUE(all.CloseDrawing("no"));
        return found;
    };
    for (const auto& make : {std::function<int()>(plans), {views}})
        for (const bool isViewDeleted : {true, false}) {
            const int drawing = make();
            const std::pair before = marks(drawing);
            // One mark for the column and one for the bracket, though both stand in two views;
            // four would mean that each view had marked them for itself.
            EXPECT_EQ(before.first, 2u);
            ASSERT_TRUE(all.OpenDrawing(drawing, 0));
            EXPECT_EQ(all.GetViews().size(), 2u);
            if (isViewDeleted) all.DeleteObjectById(all.GetViews().front());
            // In the round in which the view was deleted the inner list is empty, so the loop does
            // nothing there and the remaining marks are left for the update to deal with.
            for (const int type : {GR_O_MARK, GR_O_WELD})
                for (const int id : isViewDeleted ? Ids_t() : all.GetObjectIds(type)) all.DeleteObjectById(id);
            ASSERT_TRUE(all.CloseDrawing("save") && Update(drawing));
            // With a view gone the old numbers are expected, since the view that remains has to
            // tell all. With the marks deleted it is none of either kind, for the drawing respects
            // what the user took away.
            EXPECT_EQ(marks(drawing), isViewDeleted ? before : std::pair(size_t(0), size_t(0)));
            all.DeleteDrawing(drawing);
        }
}

// A drawing with frozen marks is updated after a second welded plate was added. While the lock is
// on there are no new marks; once it is lifted the next update has to make up for them.
TEST_F(WorkshopDrawings, GetNoNewWeldMarksWhileTheyAreFrozen) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const auto addPlate = [&](double x) {
        // The plate fits between web and flanges of the beam: 139.3 is half the depth of 300 less
        // the flange of 10.7, and 3.55 is half the thickness of the web.
        Weld(beam, Plate("PL10", {{x, -139.3, 3.55}, {x, -139.3, 70}, {x, 139.3, 70}, {x, 139.3, 3.55}}), 4, false);
        Commit();
        Number();
        Commit();
    };
    addPlate(500);
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    all.SetDrawingLocks(drawing, 2);
    addPlate(2500);
    // Updates the closed drawing first and then counts in it. The model doesn't change between the
    // two calls, so the difference between them comes from the lock alone.
    const auto marks = [&] {
        EXPECT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
        const std::pair found(all.GetObjectIds(GR_O_MARK).size(), all.GetObjectIds(GR_O_WELD).size());
        all.CloseDrawing("no");
        return found;
    };
    // The beam, the first plate and one weld, as before the second plate came. Without the lock
    // the result is 3 and 2, one mark and one weld mark more.
    EXPECT_EQ(marks(), std::pair(size_t(2), size_t(1)));
    all.SetDrawingLocks(drawing, 0);
    EXPECT_EQ(marks(), std::pair(size_t(3), size_t(2)));
}

// Three equal plates share a chain, and the first of them, from which it would be natural to
// measure, is deleted. The chain has to start anew at the beam's end: the plates are 10 thick, so
// the one at 1200 begins at 1195, the next 200 further, and 3000 - 1395 leaves 1605.
TEST_F(WorkshopDrawings, TellWhereEqualPlatesLieAlsoWhenTheFirstOneGoes) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    std::vector<int> plates;
    for (const double x : {1000, 1200, 1400})
        Weld(beam, plates.emplace_back(Plate("PL10", {{x, -139.3, 3.55}, {x, -139.3, 70}, {x, 139.3, 70}, {x, 139.3, 3.55}})), 4, false);
    Commit();
    Number();
    Set([](drDrawing_s& d) { d.views.cre_cuts = 0; });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    library->DeleteObject(plates[0]);
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("two are left");
    EXPECT_EQ(Chains(), (Lines_t{"150", "300", "3000", "1195 200 1605", "10.7 278.6 10.7", "78.5 66.5 5"}));
}

// Updating a drawing that is open in the editor has two outcomes. If the user has changed nothing,
// the update is stored at once and the drawing is up to date; if there are unsaved changes, it
// stays in memory and the list goes on calling the drawing outdated until the user saves.
TEST_F(WorkshopDrawings, AnUpdateInTheEditorLeavesSavingToTheUser) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    // Asks the entry in the list of drawings, not the open drawing. The two differ as long as an
    // update hasn't been saved, and that difference is what is tested here.
    const auto isOutdated = [&] { return (all.GetDrawingStatus(drawing) & STATUS_PARTS_CHANGED) != 0; };
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    MoveEnds(beam, {}, {100, 0, 0});
    ASSERT_TRUE(Update(drawing));
    EXPECT_FALSE(all.HasUnsavedChanges() || isOutdated()) << "the user has changed nothing";
    // The update was the program's work, so the drawing must not be listed as one that was edited
    // by hand.
    EXPECT_FALSE(all.GetDrawingStatus(drawing) & STATUS_EDITED);

    const size_t marks = all.GetObjectIds(GR_O_MARK).size();
    // Makes a change by hand, then one in the model, then updates. True means that the update went
    // through, that something is left to save and that the stored drawing still counts as
    // outdated.
    const auto deleteAndUpdate = [&] {
        all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front());
        MoveEnds(beam, {}, {100, 0, 0});
        return Update(drawing) && all.HasUnsavedChanges() && isOutdated();
    };
    ASSERT_TRUE(deleteAndUpdate());
    // Dropping the changes drops the update with them: the deleted mark is there again, and the
    // drawing on file is as old as before, so it has to be shown as outdated.
    all.CloseDrawing("no");
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks);
    EXPECT_TRUE(isOutdated());

    ASSERT_TRUE(deleteAndUpdate() && all.SaveDrawing(drawing));
    EXPECT_FALSE(isOutdated());
    // One step back in the drawing's own journal takes back the update but not the deletion before
    // it, so one mark is still missing. Had both been put into one step, the full number would be
    // back.
    ASSERT_EQ(state().current->store.Journal().Step(0), 0);
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks - 1) << "the update alone is one step";
    // Saving after the undo puts the state before the update on file, so the drawing has to become
    // outdated again although it was up to date a moment ago.
    ASSERT_TRUE(all.SaveDrawing(drawing));
    EXPECT_TRUE(isOutdated());
}

// Three kinds of damage are tried: an empty file, one cut in half and one of the right length with
// wrong content. Opening and updating have to refuse, the user is told which file it is, a new
// drawing can be made for the same part, and the damaged file stays on disk as it was.
TEST_F(WorkshopDrawings, ADamagedFileIsToldAndKept) {
    struct : DrawingOpenFeedback_i {
        // The last message, overwritten each time. The longer form of the message passes the
        // file's path as its argument, so the path is what remains here.
        std::string told;
        void ShowMessage(const std::string& key) override { told = key; }
        void ShowMessage(const std::string&, const std::string& argument) override { told = argument; }
        void WorldLost() override {}
        bool IsCancelled() override { return false; }
    } user;
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    for (const int damage : {0, 1, 2}) {
        db_drawing_c_tag entry;
        // Makes a drawing in each round and reads its entry for the file name. The one of the
        // round before has a damaged file, so this also works with such entries in the list.
        ASSERT_TRUE(all.ReadDrawingEntry(MakeDrawing(KIND_SINGLE_PART, beam), entry));
        const std::string path = folder / ("drawings/" + entry.file), whole = readFile(path);
        const std::string damaged = damage == 0 ? "" : damage == 1 ? whole.substr(0, whole.size() / 2) : std::string(whole.size(), 'x');
        writeFile(path, damaged);
        EXPECT_FALSE(all.OpenDrawing(entry.id, 0, &user));
        EXPECT_EQ(user.told, path);
        EXPECT_FALSE(Update(entry.id));
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0)) << "made anew";
        all.CloseDrawing("no");
        // The damaged content is still there after another drawing was made and opened for the
        // beam. The new one must therefore have gone into a file of its own.
        EXPECT_EQ(readFile(path), damaged);
    }
}

// The base plate is 30 thick with its middle at -15, so it ends where the column starts and 30 +
// 4000 gives 4030. In plan the column of 190 by 200 stands in the middle of 400 by 400: 105 + 190
// + 105 and 100 + 200 + 100.
TEST_F(WorkshopDrawings, TellAllOfAColumnWithItsBasePlate) {
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEA200");
    const int base = Plate("PL30", {{-200, -200, -15}, {200, -200, -15}, {200, 200, -15}, {-200, 200, -15}});
    Weld(column, base, 8, true);
    // The first hole of the row lies at -150 and the spacing of 300 leads to 150. Across the row
    // the two lines lie evenly on both sides of the given point, at -150 and 150, so the pattern
    // is centred and its chains are a bare 300.
    Holes(base, {-150, 0, -15}, {1, 0, 0}, {0, 1, 0}, "300", "300", 30);
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column)), 0));
    ExpectLegible("column");
    EXPECT_EQ(Chains(), (Lines_t{"30 4000", "4030", "190", "100 200 100", "105 190 105", "300", "300"}));
    EXPECT_EQ(Words(GR_O_WELD), Lines_t{"8"});
}

// The end plate stands askew, and its measures have to be told along its own face, not as they
// appear in the front view. After an update to a deeper beam the same must hold with the new
// figures.
TEST_F(WorkshopDrawings, TellASkewedEndPlateInItsTrueLength) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    // The direction -0.28, 0.96 has the length 1, and 0.96, 0.28 is at right angles to it. The
    // middle of the plate is the beam's end shifted by 10 along that, which is half its thickness
    // of 20: 3009.6 and 2.8.
    const Vector_c up{-0.28, 0.96, 0}, middle{3009.6, 2.8, 0}, across{0, 0, 100};
    const Vector_c end[3] = {Vector_c{3000, 0, 0} + up * 100, Vector_c{3000, 0, 0} - up * 100, Vector_c{3000, 0, -100}};
    ASSERT_TRUE(library->CreateFitting(beam, end));
    // The plate is 2 · 196.25 = 392.5 high. The beam, 300 deep and cut askew, covers 300 / 0.96 =
    // 312.5 of it, which leaves 40 above and below.
    const int plate = Plate("PL20", {middle - up * 196.25 - across, middle - up * 196.25 + across, middle + up * 196.25 + across,
                                     middle + up * 196.25 - across});
    Weld(beam, plate, 6, true);
    Holes(plate, middle - up * 96.25, up, {0, 0, 1}, "192.5", "100", 22);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    // Only chains that tell of the skewed plate are looked for, each exactly once. An assertion
    // that fails here leaves just this helper, not the test.
    const auto expectEachOnce = [&](std::initializer_list<const char*> wanted) {
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        ExpectLegible("skewed end plate");
        const Lines_t chains = Chains();
        for (const char* chain : wanted) EXPECT_EQ(chains.count(chain), 1u) << chain << testing::PrintToString(chains);
        ASSERT_TRUE(all.CloseDrawing("save"));
    };
    expectEachOnce({"100 192.5 100", "40 312.5 40", "25 100 25"});
    // With a depth of 330 the slanting cut is 330 / 0.96 = 343.75 long and leaves 24.375 on both
    // sides, told as 24.4 343.7 24.4. The holes belong to the plate, so their chain doesn't
    // change.
    Edit<db_part_s>(beam, [](db_part_s& p) { p.profile = "IPE330"; });
    Commit();
    Number();
    ASSERT_TRUE(Update(drawing));
    expectEachOnce({"100 192.5 100", "24.4 343.7 24.4", "20 160 20"});
}

// Shapes that need more than a row of round holes: a round opening is told by its middle and its
// diameter, a notch in one flange by both its sides, slots and oversized holes by their marks, and
// a gusset by its place and how far it reaches.
TEST_F(WorkshopDrawings, TellRoundOpeningsNotchesSlotsAndGussets) {
    beam = Beam({0, 0, 0}, {4000, 0, 0});
    ASSERT_TRUE(library->CutPartWithPart(beam, Beam({1000, 0, -300}, {1000, 0, 300}, "D120")));
    db_part_s notch;  // through the upper flange only
    // The cutting plate is 60 thick around y = 150, so it reaches from 120 to 180 and takes the
    // upper flange but not the web's middle. Across it starts at 30, which leaves 75 + 30 = 105 of
    // the flange's 150 and removes 45.
    notch.profile = "PL60";
    ASSERT_TRUE(library->CreatePolygonCut(notch, beam, {{3880, 150, 30}, {4100, 150, 30}, {4100, 150, 100}, {3880, 150, 100}}));
    Edit<db_bolt_s>(Holes(beam, {60, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "100", 18), [](db_bolt_s& b) {
        b.slots = 1;
        // The slot is 20 longer than the hole of 18 is wide, hence the mark with 38x18.
        b.slotX = 20;
    });
    // Its upper edge lies on the beam's lower one at -150, and it reaches down to -400, hence 250
    // beside the beam's 300. Being 12 thick on the axis, it starts 75 - 6 = 69 from one flange
    // edge and 81 from the other.
    const int gusset = Plate("PL12", {{2000, -150, 0}, {2400, -150, 0}, {2300, -400, 0}, {2000, -400, 0}});
    Weld(beam, gusset, 5, false);
    Edit<db_bolt_s>(Holes(gusset, {2080, -330, 0}, {1, 0, 0}, {0, 1, 0}, "70 70", "0", 22), [](db_bolt_s& b) {
        b.slots = b.slotType = 1;
        // An oversized hole stays round and only grows by this amount: 22 + 4 is the 26 of its
        // mark.
        b.slotX = 4;  // oversized
    });
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("gusset");
    // The holes of beam and gusset share one line along the beam: 60 for the slots, then 2080,
    // 2150 and 2220 for the gusset, and 1780 to the end, 4000 in all.
    EXPECT_EQ(Chains(), (Lines_t{"4000", "150", "940 60 60 2940", "90 60 60 90", "3880 120", "45 105", "60 2020 70 70 1780", "100 100 100",
                                 "180", "2000 400 1600", "250 300", "69 81", "Ø 120"}));
    for (const char* mark : {"2 Ø38x18", "3 Ø26"}) EXPECT_EQ(Words(GR_O_MARK).count(mark), 1u) << mark;
    // Two slots have two rounded ends each. The drawing must show them as arcs of half a circle,
    // which the loop recognises by an arc value of 0.5 in either direction.
    int ends = 0;  // of the slots
    for (const int id : all.GetObjectIds(GR_O_DRAWING_PART))
        if (const auto tree = all.CreatePresentation(*all.GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto* arc = dynamic_cast<const grprArcSegmentPrimitive_ci*>(&piece);
                ends += arc && std::abs(std::abs(arc->m_ArcValue) - 0.5) < 1e-6;
            });
    EXPECT_EQ(ends, 4) << "half circles";
}

// The same column is drawn with three lists of scales on a sheet of fixed size. At a smaller scale
// the parts shrink while the figures keep their size, so chains that stood apart would run into
// each other; the check of legibility is the whole test.
TEST_F(WorkshopDrawings, KeepTheirChainsApartAtASmallerScale) {
    const int column = Beam({0, 0, 0}, {0, 0, 5200}, "HEA300");
    const int base = Plate("PL20", {{-250, -250, -10}, {250, -250, -10}, {250, 250, -10}, {-250, 250, -10}});
    const int gusset = Plate("PL10", {{0, 5, 180}, {0, 200, 180}, {0, 452, 490}, {0, 386, 566}, {0, 5, 566}});
    Weld(column, base, 6, true);
    Weld(column, gusset, 6, false);
    Holes(base, {-200, -200, -10}, {1, 0, 0}, {0, 1, 0}, "400", "400", 22);
    // The row of holes follows the slanting edge of the gusset: 0.8 and 0.6 along it and -0.6 and
    // 0.8 across, both of length 1 and at right angles.
    Holes(gusset, {0, 230, 375}, {0, 0.8, 0.6}, {0, -0.6, 0.8}, "60 60", "0", 18);
    Commit();
    Number();
    for (const char* scales : {"10 15", "20", "40"}) {
        Set([scales](drDrawing_s& d) {
            d.dimensioning.main_part_bevel = 2;
            d.layout.autoscale = 1;
            d.layout.view_scales = scales;
            d.layout.als_width = 410;
            d.layout.als_height = 287;
            d.layout.size_searching_mode = 1;
            d.layout.width = 410;
            d.layout.height = 287;
        });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column)), 0));
        ExpectLegible(std::string("scaled ") + scales);
        all.CloseDrawing("no");
    }
}

// Levels are told in metres with a sign and three decimals: -230 becomes -0.230 and 4000 becomes
// +4.000. They can only stand on a drawing as long as all of its pieces lie at one height, and
// unlike most content they depend on where the part is.
TEST_F(WorkshopDrawings, TellLevelsWhereAllPiecesLieAtOneHeight) {
    Set([](drDrawing_s& d) {
        d.dimensioning.create_elevation_dims = 1;
        d.layout.size_searching_mode = 1;
        d.layout.width = 287;
        d.layout.height = 200;
        d.layout.autoscale = 1;
        d.layout.view_scales = "20";  // it does not fit at the first one
    });
    const int column = Beam({0, 0, -230}, {0, 0, 4000}, "HEA200");
    Number();
    Commit();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column));
    // Reads the texts of the drawing without changing it, so it can be asked again after each
    // update.
    const auto levels = [&] {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        ExpectLegible("levels");
        const Lines_t words = Words(GR_O_TEXT);
        EXPECT_TRUE(all.CloseDrawing("no"));
        return words;
    };
    EXPECT_EQ(levels(), (Lines_t{"-0.230", "+4.000"}));
    // Both ends go up by 500, so shape and mark stay the same. A drawing without levels would
    // still be valid after that, but this one would tell -0.230 where +0.270 is right.
    MoveEnds(column, {0, 0, 500}, {0, 0, 500});
    Commit();
    EXPECT_EQ(Status(drawing), CHANGE_PARTS) << "what it tells of the height is wrong";
    ASSERT_TRUE(Update(drawing));
    EXPECT_EQ(levels(), (Lines_t{"+0.270", "+4.500"}));
    // It is 4230 long, as is the first one from -230 to 4000, and so gets the same mark. Standing
    // at another height it makes any level wrong for one of the two, and the update has to remove
    // them.
    Beam({3000, 0, 0}, {3000, 0, 4230}, "HEA200");
    Number();
    Commit();
    EXPECT_EQ(Status(drawing), CHANGE_PARTS) << "it serves a second height";
    ASSERT_TRUE(Update(drawing));
    EXPECT_EQ(levels(), Lines_t());
}

// A long beam is shown with pieces left out, and new holes force some of them to be shown, which
// shifts everything behind them on paper. The marks of the plate at 8000 have to shift as well, or
// their leader lines would stretch across the sheet.
TEST_F(WorkshopDrawings, KeepShortLeaderLinesWhenTheirBreakLinesMove) {
    beam = Beam({0, 0, 0}, {9000, 0, 0});
    const int plate = Plate("PL10", {{8000, -139, 4}, {8000, -139, 70}, {8000, 139, 70}, {8000, 139, 4}});
    Weld(beam, plate, 4, false);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    // Four holes at 3000, 3100, 4300 and 4400, in a stretch that had nothing to show until now.
    Holes(beam, {3000, 0, 0}, {1, 0, 0}, {0, 1, 0}, "100 1200 100", "0", 18);  // more of the beam has to be shown
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("other breaks");
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all.GetObjectIds(type)) {
            drMark_s mark;
            drWeldMark_s weld;
            // Reading into a record of the wrong kind returns false, which tells part marks from
            // weld marks; the assertion then makes sure that it was one of the two.
            const bool isMark = all.ReadRecord(id, mark);
            ASSERT_TRUE(isMark || all.ReadRecord(id, weld));
            // Points are projected with the view that is in scope, including what that view leaves
            // out. Without the scope the distance would not be the one on paper.
            const drawings::ViewScope scope(all.GetViewOfObject(id));
            const Vector_c tip = all.ProjectPoint(isMark ? mark.base.point : weld.base.point),
                           text = all.ProjectPoint(isMark ? mark.position : weld.position);
            // Millimetres on paper, measured from the tip of the leader line to the text.
            EXPECT_LT(geometry::Distance(tip, text), 45) << (isMark ? mark.shown : "weld");
        }
}

// Two notes stand 700 from the two ends of a beam that then grows at one end after the other. Each
// has to keep its distance from its own end, whatever the view leaves out in between.
TEST_F(WorkshopDrawings, NotesStayAtTheEndThatTheyTellOf) {  // also where a longer piece of the part is left out now
    beam = Beam({0, 0, 0}, {4000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    std::map<int, double> fromEnd;  // of the beam, by note
    for (const double x : {700, 3300}) {
        const auto note = all.GetText(0, all.GetWorldOfView(all.GetViews().front()));
        note->SetText("here");
        note->SetPosition({x, 300, 0});
        note->SetPlacingPoint(0, {x, 100, 0});
        ASSERT_TRUE(note->Insert());
        // The sign tells the end: 700 is measured from the start, 3300 becomes -700 and is
        // measured back from the end at 4000.
        fromEnd[note->GetId()] = x < 2000 ? x : x - 4000;
    }
    ASSERT_TRUE(all.CloseDrawing("save"));
    double start = 0, end = 4000;
    // In the first round the start goes to -1000 and the end stays, in the second the end goes to
    // 5000. The notes are expected at -300 and 3300 first, then at -300 and 4300.
    for (const auto& [before, behind] : {std::pair(-1000, 0), {0, 1000}}) {
        MoveEnds(beam, {double(before), 0, 0}, {double(behind), 0, 0});
        start += before;
        end += behind;
        ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
        for (const auto& [id, distance] : fromEnd)
            EXPECT_NEAR(state().current->store.Get<drText_s>(id)->first.x, distance + (distance > 0 ? start : end), 1);
        ASSERT_TRUE(all.CloseDrawing("no"));
    }
}

// Sections and details refer to a certain piece of the beam, which must therefore stay visible
// when the view is shortened. The beam grows from 4000 to 7000, so there is a lot to leave out,
// but nothing around the section at 400 or the detail at 3700.
TEST_F(WorkshopDrawings, NoLengthIsLeftOutWhereTheUserHasCut) {
    beam = Beam({0, 0, 0}, {4000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int front = all.GetViews().front();
    const auto mark = all.GetSectionMark(0, all.GetWorldOfView(front));
    mark->SetSectionStart({400, 200, 0});
    mark->SetSectionEnd({400, -200, 0});
    grclaView_c section;
    // The slice of the section is given along the beam, from 300 to 500 with the line in its
    // middle.
    section.Fields().box.min = {300, 0, 0};
    section.Fields().box.max = {500, 0, 0};
    ASSERT_TRUE(all.InsertSectionView(section, *mark));
    drDetailMark_s detail;
    detail.view = all.GetWorldOfView(front);
    detail.shape = 1;
    detail.centre = {3700, 0, 0};
    // The boundary lies 100 to the right of the centre, so the detail shows the beam from 3600 to
    // 3800, which is the second stretch checked below.
    detail.boundary = {3800, 100, 0};
    drView_s enlarged;
    enlarged.scale = 5;
    // The detail view has to be made first, for only then does it have the id that its mark stores
    // in the next line.
    ASSERT_TRUE(makeDetail(enlarged, detail));
    detail.made_view = enlarged.id;
    ASSERT_TRUE(state().current->Insert(detail) && all.CloseDrawing("save"));
    MoveEnds(beam, {-1500, 0, 0}, {1500, 0, 0});
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    const std::vector<drGap_s> gaps = state().current->ViewById(front)->cuts_x;
    // The checks in the loop would pass on an empty list without looking at anything, so there
    // have to be gaps at all.
    EXPECT_FALSE(gaps.empty());
    for (const drGap_s& gap : gaps)
        for (const auto& [from, to] : {std::pair(350, 450), std::pair(3600, 3800)})
            EXPECT_FALSE(gap.from < to && gap.to > from) << gap.from << " to " << gap.to;
}

// A brace that lies askew to all axes of the model has to be drawn as if it lay along x. Its end
// is cut over 100 on a depth of 200, which gives atan(100 / 200) = 26.57 degrees, and 60 + 70 +
// 4870 is its length of 5000.
TEST_F(WorkshopDrawings, TellASkewedBraceInItsTrueLength) {
    // The two directions have the length 1 and are at right angles: 0.48 · 0.8 - 0.64 · 0.6 = 0.
    // Beam and cut below are given in this system, while the holes are converted to that of the
    // model.
    const geometry::SystemScope skewed(geometry::CoordinateSystem({100, 200, 300}, {0.6, 0.48, 0.64}, {0, 0.8, -0.6}));
    const int brace = Beam({0, 0, 0}, {5000, 0, 0}, "IPE200");
    const Vector_c slope[3] = {{4900, 100, 0}, {5000, -100, 0}, {4900, 100, -100}};
    ASSERT_TRUE(library->CreateFitting(brace, slope));
    Holes(brace, geometry::ToGlobal({60, 0, 0}), geometry::DirectionToGlobal({1, 0, 0}), geometry::DirectionToGlobal({0, 1, 0}), "70", "0",
          18);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, brace), 0));
    ExpectLegible("brace");
    EXPECT_EQ(Chains(), (Lines_t{"5000", "200", "4900 100", "60 70 4870", "100 100", "26.57°"}));
}

// The end of the tube slopes in two directions and the other end is cut out by a round pipe. Two
// views are enough, one for each slope, and the curve of the cut must not flood the chains with a
// figure for each of its facets.
TEST_F(WorkshopDrawings, TellTheEndsOfATubeByTheEdgesInFront) {
    const int arm = Beam({0, 0, 0}, {2000, 0, 0}, "RHS100*60*5");
    // The plane falls back by 10 on 50 upwards and by 3 on 30 sideways, which are slopes of 0.2
    // and 0.1.
    const Vector_c slope[3] = {{2000, 0, 0}, {1990, 50, 0}, {1997, 0, 30}};  // skewed both ways
    ASSERT_TRUE(library->CreateFitting(arm, slope) && library->CutPartWithPart(arm, Beam({0, -300, -100}, {0, 300, 100}, "CHS114.3*5")));
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, arm), 0));
    ExpectLegible("arm");
    EXPECT_EQ(all.GetViews().size(), 2u) << "each tells one slope";
    // Spaces part the figures of a chain, so fewer than seven spaces means at most seven figures.
    for (const std::string& chain : Chains()) EXPECT_LT(std::ranges::count(chain, ' '), 7) << chain;  // none for each facet
}

// The same sloping plane cuts a beam whose flanges are then taken off at the end, so just the web
// is left to show both slants. They are atan(10 / 50) = 11.31 and atan(3 / 30) = 5.71 degrees.
TEST_F(WorkshopDrawings, TellBothSlantsOfTheEndOfANotchedBeam) {  // a rafter that meets its ring askew, with the web alone
    const int rafter = Beam({0, 0, 0}, {2000, 0, 0}, "IPE240");
    const Vector_c slope[3] = {{2000, 0, 0}, {1990, 50, 0}, {1997, 0, 30}};
    ASSERT_TRUE(library->CreateFitting(rafter, slope));
    // The two cuts leave the web from -70 to 70 over the last 100 of the beam.
    Cut(rafter, 1900, 70, 2100, 200);
    Cut(rafter, 1900, -200, 2100, -70);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, rafter), 0));
    const Lines_t told = Chains();
    EXPECT_TRUE(told.contains("11.31°") && told.contains("5.71°")) << testing::PrintToString(told);
}

// Three tapers: a welded girder, a cone and a pyramid. The small end is told as a step within the
// large one, 150 + 300 + 150 = 600, and holes are measured from the axis, since the edges slope
// and give no fixed distance.
TEST_F(WorkshopDrawings, TellTheSmallEndOfATaperAndMeasureItsHolesFromTheAxis) {
    const int girder = Beam({0, 0, 0}, {3000, 0, 0}, "HI300-600-10-15*200"), cone = Beam({0, 2000, 0}, {1000, 2000, 0}, "SPD800*400*10"),
              pyramid = Beam({0, 4000, 0}, {1000, 4000, 0}, "P200*100-100*60*5");
    const int holes = Holes(girder, {60, 40, 0}, {1, 0, 0}, {0, 1, 0}, "70", "0", 22);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, girder);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("girder");
    EXPECT_EQ(Chains(), (Lines_t{"600", "3000", "150 300 150", "40", "60 70 2870"}));
    // The point that the girder's mark touches. Half the depth grows from 150 to 300 over 3000, so
    // at x the edge lies at 150 + x / 20, and the tip has to lie on that line above or below the
    // axis.
    const Vector_c tip = *markedPoint(girder, *state().current->ViewById(all.GetViews().front()));
    EXPECT_NEAR(std::abs(tip.y), 150 + tip.x / 20, 0.1) << "on its edge";
    ASSERT_TRUE(all.CloseDrawing("save"));

    // Two rows 60 apart around the old one at 40 lie at 10 and 70. The chain from the axis becomes
    // 10 60, in one line; a separate 10 would show that the update had set up a second line.
    Edit<db_bolt_s>(holes, [&](db_bolt_s& b) {
        b.distY = "60";
        b.positions = library->MakeBoltPositions(b.distX, b.distY, 1);
    });
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_TRUE(Chains().count("10 60") == 1 && !Chains().count("10")) << "the new row stands in the line of the old one";
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The remaining two need no update and are only compared: the cone steps from 800 to 400, and
    // the pyramid from 200 by 100 to 100 by 60.
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, cone), 0));
    EXPECT_EQ(Chains(), (Lines_t{"800", "1000", "200 400 200"}));
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, pyramid), 0));
    EXPECT_EQ(Chains(), (Lines_t{"1000", "200", "50 100 50", "100", "20 60 20"}));
}

// Five plates stand round a pipe like the steps of a spiral stair. A section for each would say
// little, so a single view along the pipe tells the angles between them, and distances are
// measured from the axis.
TEST_F(WorkshopDrawings, TellPartsRoundATubeByTheirAngles) {
    const int pole = Beam({0, 0, 0}, {2000, 0, 0}, "CHS114.3*5");
    // Corners of a plate that reaches from 50 to 350 away from the axis and 40 to both sides,
    // turned about the pipe by the given angle. Those distances are the chains 50 300 and 40 40
    // below.
    const auto outline = [](double x, double degrees) {
        const double c = std::cos(degrees * std::numbers::pi / 180), s = std::sin(degrees * std::numbers::pi / 180);
        std::vector<Vector_c> corners;
        for (const auto& [out, aside] : {std::pair(50, -40), std::pair(350, -40), std::pair(350, 40), std::pair(50, 40)})
            corners.push_back({x, out * c - aside * s, out * s + aside * c});
        return corners;
    };
    int last = 0;
    for (int i = 0; i < 5; ++i) {
        // The plates stand at 25, 55, 85, 115 and 145 degrees. That gives 30 between neighbours
        // four times, and the first is told against the upright: 90 - 25 = 65. The id of the last
        // one is kept for the change further down.
        last = Plate("PL10", outline(400 + 300 * i, 25 + 30 * i));
        Weld(pole, last, 5, true);
    }
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(pole));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("steps");
    EXPECT_EQ(all.GetViews().size(), 2u) << "no section for each";
    // Keeps only the chains with a degree sign, so lengths can change without touching the
    // comparison of angles.
    const auto figures = [this] {
        Lines_t told = Chains();
        std::erase_if(told, [](const std::string& chain) { return chain.find("°") == chain.npos; });
        return told;
    };
    EXPECT_EQ(figures(), (Lines_t{"65°", "30°", "30°", "30°", "30°"}));
    EXPECT_TRUE(Chains().contains("50 300") && Chains().contains("40 40")) << "from the axis";
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The last plate turns from 145 to 155 degrees, which makes its step 155 - 115 = 40. The new
    // corners are written one by one over the old ones, so the outline has to have the same number
    // of corners in the same order.
    Edit<db_part_s>(last, [&](db_part_s& part) {
        const std::vector<Vector_c> now = outline(1600, 25 + 130);
        for (size_t i = 0; i < now.size(); ++i) part.contour[i].p = now[i];
    });
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_EQ(figures(), (Lines_t{"65°", "30°", "30°", "30°", "40°"}));
}

// A twisted beam fills a larger box than its profile, and dimensions of that box would mislead the
// workshop. Its length is told as a chain and the twist in the mark.
TEST_F(WorkshopDrawings, TellATwistInPlaceOfTheBoxAroundIt) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    const auto twist = [beam](double start, double end) {
        Edit<db_part_s>(beam, [=](db_part_s& part) {
            part.warping1 = start;
            part.warping2 = end;
        });
    };
    twist(0, 30);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Chains(), (Lines_t{"3000"}));
    EXPECT_TRUE(Words(GR_O_MARK).contains("30"));
    ASSERT_TRUE(all.CloseDrawing("save"));
    // The mark tells the end less the start: -12.5 - 10 = -22.5. In the first round it was 30 - 0.
    twist(10, -12.5);
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_TRUE(Words(GR_O_MARK).contains("-22.5"));
}

// The user has changed the scale of the only view to 25, and then an update needs a second view
// for holes that are seen from above. It has to take over that scale and find a place with some
// distance to the first.
TEST_F(WorkshopDrawings, AViewThatAnUpdateAddsHasTheScaleOfTheOthersAndRoom) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    // A copy is changed and written back, which leaves the record in the store untouched until the
    // update of the store.
    drView_s front = *state().current->ViewById(all.GetViews().front());
    front.scale = 25;
    state().current->store.Update(front);
    ASSERT_TRUE(all.CloseDrawing("save"));
    Holes(beam, {600, 150, 0}, {1, 0, 0}, {0, 0, -1}, "80", "86", 14);  // seen from above
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    ASSERT_EQ(all.GetViews().size(), 2u);
    std::vector<Rect_s> places;
    for (const int id : all.GetViews()) {
        const drView_s& view = *state().current->ViewById(id);
        EXPECT_EQ(view.scale, 25);
        // The box of a view with its notes is relative to the view's origin. The origin has to be
        // added before boxes of different views can be compared.
        const Rect_s own = annotatedBox(view);
        places.push_back({own.x0 + view.origin.x, own.y0 + view.origin.y, own.x1 + view.origin.x, own.y1 + view.origin.y});
    }
    // One box is enlarged by 3 mm on paper, so the views may not even come as close as that.
    EXPECT_FALSE(places[0].Grown(3).Touches(places[1])) << "nor does it stand right against them";
}

// A pipe cuts a saddle into the end of a tube. Its curve is made of many short pieces, and a chain
// that told them would be full of tiny figures that nobody can measure; nothing below 2 mm may
// appear.
TEST_F(WorkshopDrawings, TellASaddleByWhatAWorkshopMeasures) {
    const int branch = Beam({0, 0, 0}, {2000, 0, 0}, "RHS100*60*5");
    ASSERT_TRUE(library->CutPartWithPart(branch, Beam({0, -300, -100}, {0, 300, 100}, "CHS114.3*5")));
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, branch), 0));
    ExpectLegible("saddle");
    for (const std::string& chain : Chains()) {
        std::istringstream figures(chain);
        // Reads number after number and stops at the first text that isn't one, so a chain that
        // starts with a letter is passed over.
        for (double figure = 0; figures >> figure;) EXPECT_GE(figure, 2) << chain;
    }
}

// The beam grows by 15 mm ten times, and the drawing is saved and updated after each step. Small
// errors in the distance between views would add up over the rounds, which a single update could
// not show.
TEST_F(WorkshopDrawings, ViewsKeepTheirDistanceWhenOneGrows) {
    beam = Beam({0, 0, 0}, {1000, 0, 0});
    endPlate = Plate("PL20", {{-10, -170, -100}, {-10, -170, 100}, {-10, 170, 100}, {-10, 170, -100}});
    Weld(beam, endPlate, 6, true);
    Holes(endPlate, {-10, -90, 0}, {0, 1, 0}, {0, 0, 1}, "175", "110", 26);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    for (int longer = 0; longer < 150; longer += 15) {
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        const std::vector<int> views = all.GetViews();
        ASSERT_GT(views.size(), 1u);
        std::vector<Rect_s> places;
        for (const int id : views) {
            const drView_s& view = *state().current->ViewById(id);
            // Each box is enlarged by 1.5 mm, so two that don't touch are at least 3 mm apart on
            // paper.
            const Rect_s own = annotatedBox(view).Grown(1.5);
            places.push_back({own.x0 + view.origin.x, own.y0 + view.origin.y, own.x1 + view.origin.x, own.y1 + view.origin.y});
        }
        // The inner loop ends before the outer index, so every pair is compared once and no view
        // with itself.
        for (size_t i = 0; i < places.size(); ++i)
            for (size_t other = 0; other < i; ++other) EXPECT_FALSE(places[i].Touches(places[other])) << longer << " mm longer";
        ASSERT_TRUE(all.CloseDrawing("save"));
        MoveEnds(beam, {}, {15, 0, 0});
        Number();
        ASSERT_TRUE(Update(drawing));
    }
}

// Bars with everything but their shape. The caller has to add two polygons before inserting them:
// the line of one bar, and the line along which the group is spread. With spacing type 2 the one
// value is the number of bars, distributed evenly, not a distance.
static db_rebar_s threeBarsIn(int beam) {
    db_rebar_s bars;
    bars.part = beam;
    bars.assembly = model::Model_i::Get()->GetAssemblyOf(beam);
    bars.kind = 1;
    bars.size = "16";
    bars.grade = "A500HW";
    bars.series = {"R", 1};
    bars.spacingType = 2;
    bars.spacings = {3};
    return bars;
}

// A concrete beam grows from 600 to 900 in depth and its bars move down with the lower face. The
// section must go on showing them, and the marks in the view from the side must stay off the beam
// although it now covers more of the sheet.
TEST_F(WorkshopDrawings, ShowTheBarsOfABeamThatGrows) {
    db_part_s concrete;
    concrete.profile = "600*300";
    concrete.material = "C30/37";
    concrete.name = "BEAM";
    const int grown = library->CreateBeam(concrete, {0, 0, 0}, {6000, 0, 0});
    db_rebar_s bars = threeBarsIn(grown);
    // The first polygon is a bar along the beam, the second leads from the first bar to the last
    // across its width. The heights used here, -260 and -410, both lie 40 above the lower face at
    // -300 and -450.
    const auto layAt = [](db_rebar_s& its, double y) {
        its.polygons = {{{{50, y, -100}, {5950, y, -100}}}, {{{50, y, -100}, {50, y, 100}}}};
    };
    Set([](drDrawing_s& d) { d.views.cre_cuts = 2; });
    layAt(bars, -260);
    ASSERT_TRUE(model::store::Db(1).Insert(bars));
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_CAST_UNIT, bars.assembly);
    // The first number counts groups of bars in sections, the second marks whose text overlaps the
    // beam in the front view. One and zero are expected both before and after the change.
    const auto told = [&] {  // how many groups its sections show, and marks that lie on the beam from the side
        std::pair<int, int> counts;
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        for (const int id : all.GetViews()) {
            const drView_s& view = *state().current->ViewById(id);
            if (view.view_type == GR_V_SECTION)
                for (const int part : all.GetObjectIds(GR_O_DRAWING_PART, view.world))
                    counts.first += state().current->store.Get<drPart_s>(part)->kind == GR_K_REBAR;
            if (view.view_type != GR_V_FRONT) continue;
            const drBox_s box = ViewMap_c(view).PaperBox();
            for (const int mark : all.GetObjectIds(GR_O_MARK, view.world))
                counts.second += std::ranges::any_of(textsOf(mark), [&](const Rect_s& text) {
                    // The box of the beam is reduced by 0.2 mm, so a text that just meets its edge
                    // isn't counted as lying on it.
                    return text.Touches(Rect_s{box.min.x, box.min.y, box.max.x, box.max.y}.Grown(-0.2));
                });
        }
        EXPECT_TRUE(all.CloseDrawing("save"));
        return counts;
    };
    EXPECT_EQ(told(), std::pair(1, 0));
    Edit<db_part_s>(grown, [](db_part_s& p) { p.profile = "900*300"; });
    Edit<db_rebar_s>(library->GetRebars(grown).at(0), [&](db_rebar_s& its) { layAt(its, -410); });
    Commit();
    Number();
    ASSERT_TRUE(Update(drawing));
    EXPECT_EQ(told(), std::pair(1, 0));
}

// A figure that stands on a bar can't be read, so the bar is interrupted there. Two dimensions are
// placed so that their figures fall on a bar, one upright and one slanting, and the bar has to
// give way to both.
TEST_F(WorkshopDrawings, KeepBarsOutOfFigures) {
    db_part_s concrete;
    concrete.profile = "600*300";
    concrete.material = "C30/37";
    const int beam = library->CreateBeam(concrete, {0, 0, 0}, {3000, 0, 0});
    db_rebar_s bars = threeBarsIn(beam);
    bars.polygons = {{{{50, -100, -100}, {2950, -100, -100}}}, {{{50, -100, -100}, {50, -100, 100}}}};
    ASSERT_TRUE(model::store::Db(1).Insert(bars));
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, bars.assembly), 0));
    // Kept in a variable, because the search below returns a position within this list, and a
    // temporary one would be gone by the time that position is used.
    const Ids_t views = all.GetViews();
    const auto front = std::ranges::find_if(views, [](int id) { return state().current->ViewById(id)->view_type == GR_V_FRONT; });
    ASSERT_NE(front, views.end());
    const drView_s view = *state().current->ViewById(*front);
    // The pieces of the bars as they are drawn now, longer than 5 mm on paper, which keeps out
    // short strokes. It is called again after dimensions were added, to be compared with the first
    // result.
    const auto lines = [&] {  // along the bars
        std::vector<Segment_s> found;
        for (const int id : all.GetObjectIds(GR_O_DRAWING_PART, view.world))
            if (state().current->store.Get<drPart_s>(id)->kind == GR_K_REBAR)
                grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
                    const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                    if (line && geometry::Distance(line->m_Start, line->m_End) > 5) found.push_back({line->m_Start, line->m_End});
                });
        return found;
    };
    const std::vector<Segment_s> whole = lines();
    ASSERT_FALSE(whole.empty());
    const ViewMap_c map(view);
    // The height of a bar in the view, turned back from paper, so that the dimensions below can be
    // centred on it without knowing how the view is laid out.
    const double level = map.FromPaper(whole.front().a).y;
    for (const double slope : {0.0, 40.0}) {  // the middle of the figure lies on the bar
        // The dimension reaches 150 above and below the bar, so its middle lies on it. For the
        // slanting one the place along the beam is 1500 + 15 · 40 = 2100, clear of the first at
        // 1500.
        const Vector_c half{slope, 150, 0}, at{1500 + 15 * slope, level, 0};
        const int set = all.CreateDimension(view.world, {at - half, at + half, at + half}, "free");
        ASSERT_TRUE(set);
        const std::vector<Rect_s> figure = textsOf(all.GetMembers(set).front());
        ASSERT_EQ(figure.size(), 1u);
        const Vector_c middle{(figure[0].x0 + figure[0].x1) / 2, (figure[0].y0 + figure[0].y1) / 2, 0};
        // A square of 2 mm around the middle of the figure, well inside the digits. The first
        // check shows that the whole bar would run through it, the second that no remaining piece
        // does.
        const Rect_s digits = Rect_s{middle.x, middle.y, middle.x, middle.y}.Grown(1);
        const auto isCrossed = [&](const Segment_s& line) { return digits.IsCrossedBy(line.a, line.b); };
        EXPECT_TRUE(std::ranges::any_of(whole, isCrossed)) << slope;
        EXPECT_TRUE(std::ranges::none_of(lines(), isCrossed)) << slope;
    }
    // Two figures cut a bar into three pieces, so there have to be at least three times as many
    // lines as before. Bars that simply vanished would pass the check above but not this one.
    EXPECT_GE(lines().size(), 3 * whole.size()) << "the bars go on beside them";
}

// Two equal beams have equal bars, and the one the drawing was made for is deleted with its bars.
// The marks have to pass to the bars of the other beam without being signed as changed, since they
// tell the same as before.
TEST_F(WorkshopDrawings, SignNoBarsOfTheEqualBeamThatTheyGoOnWith) {
    db_part_s concrete;
    concrete.profile = "600*300";
    concrete.material = "C30/37";
    std::vector<int> beams;
    for (const double y : {0.0, 5000.0}) {
        const int beam = beams.emplace_back(library->CreateBeam(concrete, {0, y, 0}, {3000, y, 0}));
        // Three groups that differ in size and height, so that each has a counterpart in the other
        // beam that can't be mistaken.
        for (const auto& [size, height] : {std::pair("16", -100.0), std::pair("12", 100.0), std::pair("20", 0.0)}) {
            db_rebar_s bars;
            bars.part = beam;
            bars.assembly = library->GetAssemblyOf(beam);
            bars.kind = 1;
            bars.size = size;
            bars.grade = "A500HW";
            bars.series = {"R", 1};
            bars.spacingType = 2;
            bars.spacings = {2};
            bars.polygons = {{{{50, y - 100, height}, {2950, y - 100, height}}}, {{{50, y - 100, height}, {50, y + 100, height}}}};
            ASSERT_TRUE(model::store::Db(1).Insert(bars));
        }
    }
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(beams[0]));
    for (const int bars : library->GetRebars(beams[0])) library->DeleteObject(bars);
    library->DeleteObject(beams[0]);
    Commit();
    Number();
    FollowNumbers();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    int marks = 0;
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        const auto& mark = *state().current->store.Get<drMark_s>(id);
        const auto* bars = model::store::Db(1).Get<db_rebar_s>(mark.model);
        // Counts the marks that now belong to bars of the second beam. Without this a drawing that
        // had lost its marks would pass, as there would be no mark that is signed.
        marks += bars && bars->part == beams[1];
        EXPECT_FALSE(mark.changed) << mark.shown;
    }
    EXPECT_GE(marks, 3);
}

// The mark of a bar may stay the same while its length changes, and the reader has to be warned of
// it. Of two groups just one is lengthened, and just its mark may be signed.
TEST_F(WorkshopDrawings, SignBarsThatHaveAnotherLengthUnderTheSameMark) {
    db_part_s concrete;
    concrete.profile = "600*300";
    concrete.material = "C30/37";
    const int beam = library->CreateBeam(concrete, {0, 0, 0}, {3000, 0, 0});
    for (const auto& [size, height] : {std::pair("16", -100.0), std::pair("12", 100.0)}) {
        db_rebar_s bars;
        bars.part = beam;
        bars.assembly = library->GetAssemblyOf(beam);
        bars.kind = 1;
        bars.size = size;
        bars.grade = "A500HW";
        bars.series = {"R", 1};
        bars.spacingType = 2;
        bars.spacings = {2};
        bars.polygons = {{{{50, -100, height}, {2550, -100, height}}}, {{{50, -100, height}, {50, 100, height}}}};
        ASSERT_TRUE(model::store::Db(1).Insert(bars));
    }
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(beam));
    const int longer = library->GetRebars(beam).at(0);
    // Updates, reads and saves. The result tells for each bar size whether one of its marks is
    // signed, joined by "or" because a group may have more than one mark.
    const auto signs = [&] {
        EXPECT_TRUE(Update(drawing));
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        std::map<std::string, bool> signs;  // by size
        for (const int id : all.GetObjectIds(GR_O_MARK)) {
            const auto& mark = *state().current->store.Get<drMark_s>(id);
            if (const auto* bars = model::store::Db(1).Get<db_rebar_s>(mark.model)) signs[bars->size] |= mark.changed;
        }
        EXPECT_TRUE(all.CloseDrawing("save"));
        return signs;
    };
    EXPECT_EQ(signs(), (std::map<std::string, bool>{{"12", false}, {"16", false}}));
    // The end of the bar goes from 2550 to 2950, so it is 2900 long instead of 2500.
    Edit<db_rebar_s>(longer, [](db_rebar_s& its) { its.polygons[0].points[1].x += 400; });
    Commit();
    Number();
    EXPECT_EQ(signs(), (std::map<std::string, bool>{{"12", false}, {"16", true}}));
}

// A footing of 2000 by 1600 by 500 with eight bent bars of 16. Distances are measured to the
// outside of the bars, not to their axis: the bar's line is 60 from the end, less half its
// thickness of 8 gives 52, and 52 + 1896 + 52 makes 2000.
TEST_F(WorkshopDrawings, TellAFootingWithItsBars) {
    db_part_s concrete;
    concrete.profile = "500*1600";
    concrete.material = "C30/37";
    concrete.name = "FOOTING";
    const int footing = library->CreateBeam(concrete, {0, 0, 0}, {2000, 0, 0});
    db_rebar_s bars;
    bars.part = footing;
    bars.assembly = library->GetAssemblyOf(footing);
    bars.kind = 1;
    bars.size = "16";
    bars.grade = "A500HW";
    bars.series = {"R", 1};
    bars.spacingType = 2;
    bars.spacings = {8};
    bars.bendingRadii = {40};
    // One bar goes down at 60, along the bottom at -190 and up again at 1940, and the group
    // spreads from -700 to 700. Across, the lower cover is 250 - 190 - 8 = 52 and the open ends
    // stay 100 below the top.
    bars.polygons = {{{{60, 150, -700}, {60, -190, -700}, {1940, -190, -700}, {1940, 150, -700}}}, {{{60, -190, -700}, {60, -190, 700}}}};
    ASSERT_TRUE(model::store::Db(1).Insert(bars));
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_CAST_UNIT, bars.assembly);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("footing");
    EXPECT_EQ(Chains(), (Lines_t{"2000", "500", "1600", "52 1896 52", "52 348 100", "100 1400 100"}));
    // The distance of 198 agrees with a group that is 1400 wide over its outer bars: less one
    // thickness of 16 that is 1384, and divided by the seven gaps between eight bars 197.7.
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"/1", "500*1600", "8", " Ø", "16", "R/1", " c/c ", "198"}));
    // Builds a mark that asks for the number of visible bars and evaluates it for the given view.
    // The mark isn't placed in the drawing, so the counts of marks elsewhere in this test aren't
    // affected.
    const auto visible = [&](int world) {
        drMarkElement_s number;
        number.kind = 16;
        number.name = "NUMBER_VISIBLE";
        return plainText(all.StoreText(0, all.BuildMarkContent({number})), {library->GetRebars(footing).at(0), world, 0, {}});
    };
    const drView_s front = *state().current->ViewById(all.GetViews().front());
    EXPECT_EQ(visible(front.world), "8");
    // The front view's own record is turned into a thin section for a moment. It keeps its id and
    // world, so the same question now gets the answer for the slice: three of the eight bars lie
    // between 90 and 510.
    drView_s slice = front;
    slice.view_type = GR_V_SECTION;
    slice.box.min.z = 90;  // bars lie at -700, -500 … 700
    slice.box.max.z = 510;
    ASSERT_TRUE(state().current->store.Update(slice));
    EXPECT_EQ(visible(front.world), "3");
    // Puts the record back before saving, or the drawing would be stored with a front view that
    // calls itself a section.
    ASSERT_TRUE(state().current->store.Update(front));
    ASSERT_TRUE(all.CloseDrawing("save"));
    // Changes how the same group is spread. With type 1 the list holds the single distances, with
    // type 2 the number of bars.
    const auto spread = [&](int type, const std::vector<double>& spacings) {
        Edit<db_rebar_s>(library->GetRebars(footing).at(0), [&](db_rebar_s& its) {
            its.spacingType = type;
            its.spacings = spacings;
        });
        Number();
    };
    // Equal neighbours are put together and rounded to full millimetres: three times 100, twice
    // 299.6 told as 300, and twice 100.
    spread(1, {100, 100, 100, 299.6, 299.6, 100, 100});
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Words(GR_O_MARK).count("3*100 2*300 2*100"), 1u) << "the widest spacing isn't that of all";
    // Gathers the stored content of the marks instead of what they show. The name of the property
    // has to be in there next to its value, for plain text would no longer follow the bars.
    std::string prepared;
    for (const int id : all.GetObjectIds(GR_O_MARK))
        if (std::string one; all.PrepareContentText(id, one)) prepared += one;
    EXPECT_NE(prepared.find(R"("CC_MAX" value="3*100 2*300 2*100")"), std::string::npos) << "it goes on following the bars: " << prepared;
    all.CloseDrawing("no");
    // Sixteen distances form eight groups of two. They are too long for one line and break after
    // the fifth, so the two counts below have to add up to 2.
    spread(1, {60, 60, 90, 90, 60, 60, 90, 90, 60, 60, 90, 90, 60, 60, 90, 90});
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Words(GR_O_MARK).count("2*60 2*90 2*60 2*90 2*60") + Words(GR_O_MARK).count("2*90 2*60 2*90"), 2u) << "in two lines";
    all.CloseDrawing("no");
    // Back to eight evenly spread bars, since the chains compared below are those of the first
    // drawing again, with a word in the place of the figure.
    spread(2, {8});

    // A mark in their line stands for the number, and looks as a file says.
    settings.file = "dimension_mark";
    // The settings file gives its own colour to the dimensions it is used for. The colour then
    // serves to tell which dimensions took their look from it.
    settings.own = [](model::store::Record_s& record) { static_cast<drDimension_s&>(record).line_colour = 160; };
    Set([&](drDrawing_s& d) {
        drMarkElement_s word;
        word.kind = 1;
        word.text = "BARS";
        d.dimensioning.RebarDimensioningOn = d.dimensioning.RebarDimensionTagMarkLocation = d.dimensioning.CloseRebarDimMarkToFather = 1;
        d.dimensioning.RebarDimensionMark.content[3] = all.StoreText(0, all.BuildMarkContent({word}));
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, bars.assembly), 0));
    EXPECT_EQ(Chains(), (Lines_t{"2000", "500", "1600", "52 BARS 52", "52 BARS 100", "100 BARS 100"}));
    size_t ofBars = 0;
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) ofBars += all.GetDimension(id)->Dimension().line_colour == 160;
    // Three chains of three dimensions each carry the colour; those for length, height and width
    // don't belong to the bars and are left out.
    EXPECT_EQ(ofBars, 9u);
}

// A column that is cast in place is drawn standing, with its section as a plan, while one made in
// a factory may lie. The plan at the end asks where the marks of a column and the footing below it
// point.
TEST_F(WorkshopDrawings, AColumnCastWhereItStandsIsDrawnSo) {
    constexpr int concreteColumn = 50, padFooting = 30;
    db_part_s part;
    part.profile = "400*400";
    part.material = "C30/37";
    part.name = "COLUMN";
    // Set once and kept for the footing as well, because the same record is reused and only
    // profile, name and kind are replaced.
    part.castUnitType = 1;
    part.kind = concreteColumn;
    const int column = library->CreateBeam(part, {0, 0, 0}, {0, 0, 3000});
    part.profile = "1800*1800";
    part.name = "PAD";
    part.kind = padFooting;
    const int pad = library->CreateBeam(part, {0, 0, -500}, {0, 0, 0});
    Commit();
    Number();
    Set([](drDrawing_s& d) { d.views.cre_cuts = 2; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(column)), 0));
    std::string upwards;  // the level of each view's y
    for (const int id : all.GetViews()) {
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(id, view));
        // The point on the y axis is one unit from the origin, so its height tells how the view is
        // held: near 1 for an upright view and near 0 for a level one.
        upwards += view.system.yPoint.z > view.system.origin.z + 0.5 ? "up " : "level ";
    }
    EXPECT_EQ(upwards, "up level ") << "its section is a plan";
    all.CloseDrawing("no");

    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        ASSERT_TRUE(all.ReadRecord(id, mark));
        // Compares two answers: whether the tip lies more than 200 from the middle, and whether
        // the mark is that of the footing. The column is 400 wide, so within 200 it hides the
        // footing, and a mark pointing there would seem to mean the column.
        EXPECT_EQ(std::abs(mark.base.point.x) > 200, mark.model == pad) << "the column covers the middle of the footing";
    }
}

// A view of the model that was turned by the user is shown with its own direction instead of being
// laid flat. Its y axis is 0, 0.6, 0.8, so it rises by 0.8 for one unit, and no marks are set in
// such a view.
TEST_F(WorkshopDrawings, ATurnedModelViewIsDrawnAsItIsSeen) {
    Beam({0, 0, 0}, {6000, 0, 0});
    Commit();
    applView_t turned = Level0();
    turned.projection = 1;
    turned.display_system = geometry::CoordinateSystem({}, {1, 0, 0}, {0, 0.6, 0.8});
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50, turned), 0));
    drView_s view;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().at(0), view));
    EXPECT_NEAR(view.system.yPoint.z - view.system.origin.z, 0.8, 1e-9);
    EXPECT_TRUE(all.GetObjectIds(GR_O_MARK).empty());
}

// The section of a concrete beam has to be complete by itself: marks of its bars, cover on both
// sides and its size. The test then moves the depth of the section so that it meets stirrups or
// misses them, and adds embedded plates.
TEST_F(WorkshopDrawings, ASectionOfConcreteIsReadAlone) {
    db_part_s concrete;
    concrete.profile = "500*300";
    concrete.material = "C30/37";
    concrete.name = "BEAM";
    const int beam = library->CreateBeam(concrete, {0, 0, 0}, {6000, 0, 0});
    // Adds a group from the shape of its first bar. The second polygon leads from the first point
    // of that shape to the same point of the last bar, so only the end of the range has to be
    // given.
    const auto bars = [&](const char* size, int number, const std::vector<Vector_c>& shape, const Vector_c& to) {
        db_rebar_s group;
        group.part = beam;
        group.assembly = library->GetAssemblyOf(beam);
        group.kind = 1;
        group.size = size;
        group.grade = "A500HW";
        group.series = {"R", 1};
        group.spacingType = 2;
        group.spacings = {double(number)};
        group.bendingRadii = {16};
        group.polygons = {{shape}, {{shape[0], to}}};
        ASSERT_TRUE(model::store::Db(1).Insert(group));
    };
    bars("20", 3, {{40, -202, -102}, {5960, -202, -102}}, {40, 202, -102});
    // The stirrups' line lies at 216 and 116, and with half their thickness of 8 they reach 220
    // and 120. In a beam of 500 by 300 this leaves 30 all round: 30 440 30 and 30 240 30. The bars
    // of 20 at 202 and 102 lie right inside them.
    bars("8", 30, {{50, -216, -116}, {50, 216, -116}, {50, 216, 116}, {50, -216, 116}, {50, -216, -116}}, {5950, -216, -116});
    Commit();
    // Makes a new drawing of the same beam with another depth of the section. It closes the last
    // one first and numbers again, so embeds added in between are taken into account.
    const auto draw = [&](double depth) {
        all.CloseDrawing("no");
        Number();
        Set([depth](drDrawing_s& d) {
            d.views.cre_cuts = 2;
            d.dimensioning.assembly_extrema = 3;
            d.dimensioning.RebarDimensioningOn = d.dimensioning.CloseRebarDimMarkToFather = 1;
            d.cut.cut_depth_plus = d.cut.cut_depth_minus = depth;
        });
        return all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(beam)), 0);
    };
    ASSERT_TRUE(draw(300));
    ExpectLegible("section");
    std::multiset<std::string> marked;  // by view
    for (const Text_s& text : Texts(GR_O_MARK)) marked.insert(text.text);
    // One mark is in the view from the side and one in the section. Without the second the reader
    // of the section would have to look elsewhere to learn which bar it shows.
    EXPECT_EQ(marked.count("R/1"), 2u) << "also in the section";
    const Lines_t chains = Chains();
    for (const char* cover : {"30 440 30", "30 240 30"}) EXPECT_EQ(chains.count(cover), 1u) << cover << testing::PrintToString(chains);
    EXPECT_EQ(chains.count("500"), 2u) << "and how large it is";

    // The 30 stirrups are 5900 / 29 = 203.4 apart, so the 14th stands at 50 + 13 · 203.4 = 2694.8.
    // With the section at the middle of the beam, 3000, this depth of 305.2 ends exactly in its
    // plane.
    const double inPlane = 3000 - (50 + 13 * 5900.0 / 29);  // of the 14th stirrup, which would be cut lengthwise
    ASSERT_TRUE(draw(inPlane));
    // Counts the pieces with which stirrups are drawn in sections. A stirrup that was sliced along
    // its plane would leave just a few strokes, while one that is seen as a whole has straight
    // sides and bends.
    size_t lines = 0;
    for (const int view : all.GetViews())
        if (const int world = state().current->ViewById(view)->world; state().current->ViewById(view)->view_type == GR_V_SECTION)
            for (const int id : all.GetObjectIds(GR_O_DRAWING_PART, world))
                if (const auto* bar = model::store::Db(1).Get<db_rebar_s>(all.GetModelObject(id)); bar && bar->size == "8")
                    if (const auto picture = all.CreatePresentation(*all.GetObjectById(id)))
                        grprForEach(*picture, [&](const grprPrimitive_c&, auto*) { ++lines; });
    EXPECT_GT(lines, 8u) << "a stirrup in the plane of the section is seen";

    // With a depth of 50 the section reaches from 2950 to 3050, but the nearest stirrups stand at
    // 2898 and 3102. The cover still has to be told, so a stirrup outside the given depth must be
    // found.
    ASSERT_TRUE(draw(50));
    EXPECT_EQ(Chains().count("30 240 30"), 1u) << "though its middle lies between two stirrups";
    // A thin plate in the middle of the beam, made part of the cast unit. It draws a section to
    // itself, which then has to show a stirrup as well.
    const int embed = Plate("PL10", {{3000, -50, 100}, {3000, 50, 100}, {3000, 50, 200}, {3000, -50, 200}});
    model::objects::JoinAssembly(embed, library->GetAssemblyOf(beam));
    ASSERT_TRUE(draw(300));
    EXPECT_EQ(Chains().count("30 240 30"), 1u) << "one through an embed reaches as far as the next stirrup";

    // It differs from the first embed in thickness and size and stands 150 behind it. One section
    // for both would show two different plates on top of each other, so two sections are expected.
    const int behind = Plate("PL12", {{3150, -80, 100}, {3150, 80, 100}, {3150, 80, 200}, {3150, -80, 200}});
    model::objects::JoinAssembly(behind, library->GetAssemblyOf(beam));
    ASSERT_TRUE(draw(300));
    const auto isSection = [](int id) { return state().current->ViewById(id)->view_type == GR_V_SECTION; };
    EXPECT_EQ(std::ranges::count_if(all.GetViews(), isSection), 2) << "a different embed close behind has its own";
}

// Three faces of a beam get a named treatment, and each has to be marked once, in a view from
// which its face can be read.
TEST_F(WorkshopDrawings, EachSurfaceTreatmentIsMarkedWhereItsFaceIsSeen) {
    db_part_s concrete;
    concrete.profile = "500*300";
    concrete.material = "C30/37";
    concrete.name = "BEAM";
    const int beam = library->CreateBeam(concrete, {0, 0, 0}, {4000, 0, 0});
    for (const solids::Face_s& face : solids::GetQueryInterface()->sol_create(beam)->faces) {
        db_surface_s treatment;
        treatment.part = beam;
        treatment.assembly = library->GetAssemblyOf(beam);
        treatment.face = face.name;
        treatment.thickness = 1;
        // The direction of a face decides its name: up is the top, and the two sides are told
        // apart by the sign of y. The ends and the underside get an empty name.
        treatment.surfacingName = face.normal.z > 0.9 ? "top" : face.normal.y < -0.9 ? "right" : face.normal.y > 0.9 ? "left" : "";
        // The left side is true for unnamed faces and ends the condition there, so nothing is
        // inserted for them. For the others the insertion has to succeed.
        EXPECT_TRUE(treatment.surfacingName.empty() || model::store::Db(1).Insert(treatment));
    }
    Commit();
    Number();
    Set([](drDrawing_s& d) {
        d.surfacing_mark.create = 1;
        d.surfacing_mark.in_all_views = 0;
        d.views.cre_top_view = 2;
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(beam)), 0));
    // Pairs of treatment and type of view. As a multiset it would also show a treatment that was
    // marked twice in the same view.
    std::multiset<std::pair<std::string, int>> marks;
    for (const int id : all.GetObjectIds(GR_O_MARK))
        if (const auto* treatment = model::store::Db(1).Get<db_surface_s>(all.GetModelObject(id)))
            marks.emplace(treatment->surfacingName, state().current->View(all.GetMark(id)->GetViewId())->view_type);
    // The left side is seen by no view; the first one, from above, shows it as a line.
    EXPECT_EQ(marks, (std::multiset<std::pair<std::string, int>>{{"left", GR_V_FRONT}, {"right", GR_V_DOWN}, {"top", GR_V_FRONT}}));
}

// A slab gets a view of one side by default and of both when both are asked for. Asking for one of
// them, whichever it is, gives the same view, so the slab isn't turned over by the setting.
TEST_F(WorkshopDrawings, ASlabIsSeenFromBothSidesWhereSomebodyWantsBoth) {
    db_part_s concrete;
    concrete.profile = "200*1200";
    concrete.material = "C30/37";
    const int slab = library->CreateBeam(concrete, {0, 0, 0}, {6000, 0, 0});
    Commit();
    Number();
    const auto sides = [&](int top, int bottom) {
        Set([&](drDrawing_s& d) {
            d.views.cre_top_view = top;
            d.views.cre_bottom_view = bottom;
        });
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(slab)), 0));
        std::set<int> types;
        for (const int id : all.GetViews()) types.insert(state().current->ViewById(id)->view_type);
        // The first value tells whether there is a view from one side, the second from the other.
        // A set of types is enough because only their presence matters.
        return std::pair(types.contains(GR_V_UP), types.contains(GR_V_DOWN));
    };
    constexpr int never = 0, always = 2;
    EXPECT_EQ(sides(always, never), std::pair(false, true)) << "its top stays up";
    EXPECT_EQ(sides(never, always), std::pair(false, true));
    EXPECT_EQ(sides(always, always), std::pair(true, true));
}

// The kicker is 300 high, but its bars reach up to 1775. The middle of everything would be near
// 890, where there are bars but no concrete, so the section has to be placed by the concrete
// alone.
TEST_F(WorkshopDrawings, ASectionGoesThroughTheConcreteHoweverLongItsStarterBarsAre) {
    db_part_s concrete;
    concrete.profile = "400*400";
    concrete.material = "C30/37";
    concrete.name = "KICKER";
    const int kicker = library->CreateBeam(concrete, {0, 0, 0}, {0, 0, 300});
    db_rebar_s bars;
    bars.part = kicker;
    bars.assembly = library->GetAssemblyOf(kicker);
    bars.kind = 1;
    bars.size = "20";
    bars.grade = "A500HW";
    bars.series = {"R", 1};
    bars.spacingType = 2;
    bars.spacings = {2};
    bars.bendingRadii = {40};
    bars.polygons = {{{{-150, -150, 30}, {-150, -150, 1775}}}, {{{-150, -150, 30}, {150, -150, 30}}}};
    ASSERT_TRUE(model::store::Db(1).Insert(bars));
    Commit();
    Number();
    Set([](drDrawing_s& d) { d.views.cre_cuts = 2; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, bars.assembly), 0));
    ExpectLegible("kicker");
    std::vector<size_t> shown;  // in each section: the concrete and its bars
    for (const int id : all.GetViews())
        if (const drView_s& view = *state().current->ViewById(id); view.view_type == GR_V_SECTION)
            shown.push_back(all.GetObjectIds(GR_O_DRAWING_PART, view.world).size());
    // One section with two parts in it, the concrete and its group of bars. A section above the
    // concrete would show the bars only.
    EXPECT_EQ(shown, std::vector<size_t>{2});
    const std::vector<int> lines = all.GetObjectIds(GR_O_SECTION_MARK);
    ASSERT_EQ(lines.size(), 1u);
    const double at = state().current->store.Get<drSectionMark_s>(lines[0])->start.x;
    EXPECT_TRUE(at > 0 && at < 300) << "its line lies at " << at;
}

// A round hole runs lengthwise into the slab and ends inside. It starts outside at -100 and
// reaches 4000 of the 6000, so the chain tells 4000 2000, and its place in the section is told in
// both directions.
TEST_F(WorkshopDrawings, TellACoreByHowFarItReaches) {
    db_part_s concrete;
    concrete.profile = "200*1200";
    concrete.material = "C30/37";
    concrete.name = "SLAB";
    const int slab = library->CreateBeam(concrete, {0, 0, 0}, {6000, 0, 0});
    // With a diameter of 150 around 100 it lies from 25 to 175 beside the middle of the 1200 wide
    // slab. From the far edge that is 600 + 25 = 625, then 150, then 425; in the thickness it is
    // 25 150 25.
    ASSERT_TRUE(library->CutPartWithPart(slab, Beam({-100, 0, 100}, {4000, 0, 100}, "D150")));
    Commit();
    Number();
    Set([](drDrawing_s& d) {
        d.views.cre_cuts = 2;
        d.dimensioning.assembly_extrema = 3;
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(slab)), 0));
    ExpectLegible("core");
    EXPECT_EQ(Chains(), (Lines_t{"6000", "200", "4000 2000", "25 150 25", "200", "1200", "25 150 25", "625 150 425"}))
        << "also in the section";
}

// Several pieces cast as one unit have to be told apart in its dimensions: a column with a corbel
// and a wall of three leaves. Only the chains that show this are looked for, as others depend on
// different settings.
TEST_F(WorkshopDrawings, TellWhatIsCastTogether) {
    Set([](drDrawing_s& d) {
        d.dimensioning.assembly_extrema = 3;
        d.dimensioning.SubassemblyPosition = 1;
    });
    const auto concrete = [&](const std::string& profile, double z, double length) {
        db_part_s part;
        part.profile = profile;
        part.material = "C30/37";
        part.name = "CAST";
        return library->CreateBeam(part, {0, 0, z}, {length, 0, z});
    };
    const int column = concrete("400*400", 0, 7400);
    db_part_s plate;
    plate.profile = "PL400";
    plate.material = "C30/37";
    plate.name = "CORBEL";
    // The corbel slants from 3200 to 3450 and is straight to 3700, which together with the
    // column's length gives 3200 250 250 3700, or 7400 in all. It stands out 300 from the 400 wide
    // column.
    const int corbel = library->CreatePlate(plate, {{3200, 200, 0}, {3450, 500, 0}, {3700, 500, 0}, {3700, 200, 0}});
    // The leaves touch each other: 150 around 9000 ends at 9075, 120 around 9135 goes on to 9195,
    // and 70 around 9230 to 9265. Their chain is 150 120 70 with a total of 340.
    const int leaves[] = {concrete("3000*150", 9000, 5000), concrete("3000*120", 9135, 5000), concrete("3000*70", 9230, 5000)};
    const int units[] = {library->CreateCastUnit({column, corbel}, {}), library->CreateCastUnit({leaves[0], leaves[1], leaves[2]}, {})};
    Commit();
    Number();
    const std::vector<const char*> wanted[] = {{"3200 250 250 3700", "400 300", "700"}, {"150 120 70", "340"}};  // from below
    for (const int i : {0, 1}) {
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, units[i]), 0));
        ExpectLegible(i ? "leaves" : "corbel");
        const Lines_t chains = Chains();
        for (const char* chain : wanted[i]) EXPECT_EQ(chains.count(chain), 1u) << chain << testing::PrintToString(chains);
        all.CloseDrawing("no");
    }
}

// A plan shows grid lines with their distances and a mark for each beam at its level. When beams
// are added or a grid line is moved it becomes outdated and follows, while a beam far above it
// makes no difference.
TEST_F(WorkshopDrawings, APlanHasItsGridAndFollowsIt) {
    // The figures are steps from line to line, not coordinates, so the lines stand at 0, 6000 and
    // 13200. Every later figure of the test follows from this.
    Grid({"0 6000 7200", "0 5000", "0"}, {"1 2 3", "A B"});
    for (const double y : {0, 5000}) {
        Beam({0, y, 0}, {6000, y, 0});
        Beam({6000, y, 0}, {13200, y, 0});
    }
    // Five beams across, which with the four along the two rows make the nine marks expected
    // below. The one at a height of 4000 isn't among them.
    for (const double x : {0, 3000, 6000, 9600, 13200}) beam = Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    const int roof = Beam({0, 0, 4000}, {1000, 0, 4000});
    Number();
    const int plan = MakePlan(50);
    Commit();
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("plan");
    EXPECT_EQ(Chains(), (Lines_t{"6000 7200", "13200", "5000"}));
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "3", "A", "B"}));
    EXPECT_EQ(Words(GR_O_MARK).size(), 9u);
    all.CloseDrawing("no");

    MoveEnds(roof, {}, {500, 0, 0});
    EXPECT_EQ(Status(plan), CHANGE_NONE) << "it lies above the view";
    Beam({1500, 0, 0}, {1500, 5000, 0}, "IPE200");
    Number();
    EXPECT_EQ(Status(plan), CHANGE_PARTS);
    ASSERT_TRUE(Update(plan));
    for (const int id : model::store::Db(1).Ids(DB_PLANE))
        Edit<db_plane_s>(id, [](db_plane_s& plane) {
            for (Vector_c& p : plane.p) p.x += plane.name == "2" ? 200 : 0;
        });
    EXPECT_EQ(Status(plan), CHANGE_PARTS);
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(Chains(), (Lines_t{"6200 7000", "13200", "5000"}));
    EXPECT_EQ(Words(GR_O_MARK).size(), 10u);
}

// A plan covers an area of the model but shows only as much of it as is built. When a bay is added
// within the area the view has to grow, and one beyond it must be left out. Later the user pulls
// the view, and from then on its size is fixed.
TEST_F(WorkshopDrawings, APlanShowsWhatIsBuiltOnBesideIt) {
    Grid({"0 6000 6000 6000", "0 5000", "0"}, {"1 2 3 4", "A B"});
    for (const double x : {0, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    applView_t level = Level0();
    level.box_min = {-2000, -2000, -2000};
    level.box_max = {15000, 7000, 2000};
    const int plan = MakePlan(50, level);
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    const int moved = all.GetObjectIds(GR_O_MARK).front();
    drMark_s mark;
    ASSERT_TRUE(all.ReadRecord(moved, mark));
    // Stores the new place in the mark and keeps a copy of it, against which the mark is compared
    // after the view has grown.
    const Vector_c place = mark.position = mark.position + Vector_c{300, 400, 0};
    all.WriteRecord(mark);
    all.CloseDrawing("save");

    Beam({12000, 0, 0}, {12000, 5000, 0});
    Beam({18000, 0, 0}, {18000, 5000, 0});  // beyond the area of the view
    Number();
    EXPECT_EQ(Status(plan), CHANGE_PARTS);
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("bay");
    const int world = all.GetWorldOfView(all.GetViews().front());
    EXPECT_EQ(all.GetObjectIds(GR_O_DRAWING_PART, world).size(), 3u);
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "3", "A", "B"}));
    EXPECT_EQ(Chains(), (Lines_t{"6000 6000", "12000", "5000"}));
    EXPECT_TRUE(all.ReadRecord(moved, mark) && mark.position == place) << "as the user has put it";

    const auto view = all.GetViewObject(all.GetViews().front(), 0);
    // The flag says that the user has given the view its size. Set together with a new box it
    // stops the view from following its area, and cleared it lets the view follow again.
    view->Fields().placement |= DR_VIEW_OWN_SIZE;
    view->Fields().box.max.x += 100;
    ASSERT_TRUE(view->Modify() && !followsArea(view->Fields()));
    view->Fields().placement &= ~DR_VIEW_OWN_SIZE;
    ASSERT_TRUE(view->Modify() && followsArea(view->Fields())) << "it fits to its parts again";
    // This time only the box is changed, without the flag. Modifying the view has to recognise
    // that as a size given by the user, which the number of parts after the last update shows.
    view->Fields().box.max.x += 100;  // pulled with the mouse
    ASSERT_TRUE(view->Modify());
    const auto cut = all.GetSectionMark(0, world);
    // The line of the section runs beyond the beams on both sides, up to 14500. The section made
    // from it has to show the new beam at 14000 although the pulled plan doesn't.
    cut->SetSectionStart({-500, 2500, 0});
    cut->SetSectionEnd({14500, 2500, 0});
    grclaView_c section;
    section.Fields().box.min = {0, 2000, 0};
    section.Fields().box.max = {0, 3000, 0};
    ASSERT_TRUE(all.InsertSectionView(section, *cut));
    all.CloseDrawing("save");
    Beam({14000, 0, 0}, {14000, 5000, 0});
    Number();
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(all.GetObjectIds(GR_O_DRAWING_PART, world).size(), 3u) << "the user has said how large it is";
    EXPECT_EQ(all.GetObjectIds(GR_O_DRAWING_PART, section.GetWorld()).size(), 4u) << "the line of the section runs on";
}

// A new beam is laid exactly through the place of a mark, which has to give way. The mark changes
// to the other side of its own beam instead of moving off along a longer leader line.
TEST_F(WorkshopDrawings, MarksInAPlanMakeWayForNewParts) {
    for (const double x : {0, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    const int plan = MakePlan(50);
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    drMark_s mark;
    ASSERT_TRUE(all.ReadRecord(all.GetObjectIds(GR_O_MARK).front(), mark));
    const Vector_c place = mark.position;
    all.CloseDrawing("no");
    Beam({0, place.y, 0}, {6000, place.y, 0});
    Number();
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ASSERT_TRUE(all.ReadRecord(mark.id, mark));
    // The beam of this mark lies at x = 0, so the product of the old and the new x is negative
    // only if the mark has changed sides.
    EXPECT_LT(mark.position.x * place.x, 0) << "on the other side of its beam";
    // The mark must also know its new place as the one chosen by the program, or the next update
    // would take it for a mark that the user has moved.
    EXPECT_EQ(mark.position, mark.beside);
}

// Marks that have found a place keep it as long as it is still good. One beam first forces them
// off their usual places and is then deleted, so a program that placed them anew would put them
// back, and the comparison would show it.
TEST_F(WorkshopDrawings, MarksInAPlanStayOnNewSlabsAndBesideNewBraces) {
    for (const double x : {0, 3000, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    const int inTheWay = Beam({-1000, 2500, 0}, {7000, 2500, 0}, "IPE100");  // of their usual places
    Number();
    const int plan = MakePlan(50);
    std::map<int, Vector_c> places;
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    for (const int id : all.GetObjectIds(GR_O_MARK))
        if (all.GetModelObject(id) != inTheWay) places[id] = state().current->store.Get<drMark_s>(id)->position;
    all.CloseDrawing("no");
    ASSERT_EQ(places.size(), 3u);
    library->DeleteObject(inTheWay);
    // A slab below the beams covers the whole plan. Marks may stand on it, so it must not count as
    // an obstacle that drives them away.
    Plate("PL200", {{-1000, -1000, -300}, {7000, -1000, -300}, {7000, 6000, -300}, {-1000, 6000, -300}});
    Beam({0, 0, 0}, {3000, 5000, 0}, "IPE100");
    Beam({3000, 0, 0}, {6000, 5000, 0}, "IPE100");
    Number();
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("braces");
    for (const auto& [id, place] : places) EXPECT_EQ(state().current->store.Get<drMark_s>(id)->position, place);
}

// The user first makes the view smaller, so that the second beam is outside, then turns it and
// finally lets it fit to its parts. The area has to be turned along with the view, otherwise the
// second beam would not be found.
TEST_F(WorkshopDrawings, APlanThatWasSizedAndTurnedFitsToItsPartsAgain) {
    for (const double x : {0, 12000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    applView_t level = Level0();
    level.box_min = {-2000, -2000, -2000};
    level.box_max = {15000, 7000, 2000};
    const int plan = MakePlan(50, level);
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    const int id = all.GetViews().front();
    const auto pulled = all.GetViewObject(id, 0);
    pulled->Fields().box.max.x = 8000;  // with the mouse
    ASSERT_TRUE(pulled->Modify() && !followsArea(pulled->Fields()));
    ASSERT_TRUE(all.RotateViews({id}, 90));
    // Fetched again after the turn. The object from before still holds the fields of the view that
    // wasn't turned and would write them back.
    const auto turned = all.GetViewObject(id, 0);
    turned->Fields().placement &= ~DR_VIEW_OWN_SIZE;
    ASSERT_TRUE(turned->Modify());
    followModel();
    EXPECT_EQ(all.GetObjectIds(GR_O_DRAWING_PART, turned->GetWorld()).size(), 2u);
    const drBox_s box = state().current->ViewById(id)->box;
    // A quarter turn takes x, y to -y, x. The beams, 5000 long and 12000 apart, then lie between
    // -5000 and 0 in x and between 0 and 12000 in y.
    EXPECT_TRUE(box.min.x < -4900 && box.max.x < 500 && box.min.y > -500 && box.max.y > 12000) << "where its beams lie now";
}

// A plan at 1:50 grows by a bay of 6000, which is 120 mm on paper. Of two sections that the user
// placed beside it one is now in the way and has to move, while the plan's corner and the distant
// section stay where they are.
TEST_F(WorkshopDrawings, AGrowingPlanLeavesTheOtherViewsWhereTheUserHasPutThem) {
    Set([](drDrawing_s& d) {
        d.layout.size_searching_mode = 1;
        d.layout.width = 841;
        d.layout.height = 594;
    });
    Grid({"0 6000 6000 6000", "0 5000", "0"}, {"1 2 3 4", "A B"});
    for (const double x : {0, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    applView_t level = Level0();
    level.box_min = {-2000, -2000, -2000};
    level.box_max = {15000, 7000, 2000};
    const int drawing = MakePlan(50, level);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int plan = all.GetViews().front();
    const auto placeOf = [](int view) { return state().current->ViewById(view)->origin; };
    const auto addSection = [&](const Vector_c& origin) {
        const auto cut = all.GetSectionMark(0, all.GetWorldOfView(plan));
        // The number of views grows with each section, so the lines lie at 1000 and 2000 and the
        // two sections don't coincide.
        const double y = 1000 * static_cast<double>(all.GetViews().size());
        cut->SetSectionStart({-500, y, 0});
        cut->SetSectionEnd({5500, y, 0});  // those that run through all of the plan grow with it
        grclaView_c section;
        section.Fields().box.min = {0, y - 500, 0};
        section.Fields().box.max = {0, y + 500, 0};
        EXPECT_TRUE(all.InsertSectionView(section, *cut));
        // Place and scale are set after the insertion and written with a second call, since
        // inserting the view may arrange it by itself.
        section.Fields().origin = origin;
        section.Fields().scale = 50;
        EXPECT_TRUE(section.Modify());
        return section.GetId();
    };
    // With the new bay the plan is at least 12000 / 50 = 240 mm wide, so a view that starts 230
    // beside its corner is covered, and one far to the right isn't.
    const Vector_c corner = placeOf(plan), beside = corner + Vector_c{230, 50, 0}, far{650, 100, 0};
    const int inTheWay = addSection(beside), aside = addSection(far);
    ASSERT_TRUE(viewsHaveRoom());
    all.CloseDrawing("save");

    Beam({12000, 0, 0}, {12000, 5000, 0});
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("views");
    EXPECT_TRUE(viewsHaveRoom());
    EXPECT_EQ(placeOf(plan), corner);
    EXPECT_EQ(placeOf(aside), far);
    EXPECT_FALSE(placeOf(inTheWay) == beside);
}

// The views overlap from the start, because a note of the plan reaches into its neighbour. That
// must not keep the program from moving the plan when it grows towards the border of the sheet.
TEST_F(WorkshopDrawings, AGrowingPlanStaysClearOfTheBorderWhateverItsNotesReachOver) {
    for (const double x : {0, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    applView_t level = Level0();
    level.box_min = {-2000, -2000, -2000};
    level.box_max = {15000, 15000, 2000};
    const int drawing = MakePlan(50, level);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int plan = all.GetViews().front();
    drView_s other = *state().current->ViewById(plan);
    // A copy of the plan's view becomes a new one by clearing its id, state and world; kept, they
    // would point to the existing view.
    other.id = other.state = other.world = 0;
    other.name.clear();
    other.origin += Vector_c{150, 0, 0};
    grclaView_c beside;
    beside.Fields().Assign(other);
    ASSERT_TRUE(beside.Insert());
    const auto note = all.GetText(0, all.GetWorldOfView(plan));
    note->SetText("reaches into the view beside it");
    note->SetPosition({7000, 2500, 0});
    ASSERT_TRUE(note->Insert());
    const Arrangement_s before = arrangementOfViews();
    ASSERT_TRUE(!viewsHaveRoom() && all.CloseDrawing("save"));

    Beam({0, 6000, 0}, {6000, 6000, 0});
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    const Arrangement_s now = arrangementOfViews();
    const double border = before.sheet.height - before.places.at(plan).y1;
    // The beam at 6000 adds 1000 to the plan, which is 20 mm at 1:50. Asking for more than 10
    // makes sure that the plan really has grown, since otherwise the next check would prove
    // nothing.
    EXPECT_GT(now.places.at(plan).Height(), before.places.at(plan).Height() + 10);
    // The distance to the upper border may shrink to the sheet's margin but not below it. If it
    // was smaller before, that smaller distance is what has to be kept.
    EXPECT_GE(now.sheet.height - now.places.at(plan).y1, std::min(border, marginsOf(now.sheet).y) - 0.02);
}

// The title stands outside the view and can be pushed off the sheet, by a note at the border that
// it has to avoid or by a text that is wider than the view.
TEST_F(WorkshopDrawings, TheTitleOfAPlanStaysOnTheSheet) {
    for (const double x : {0, 6000}) Beam({x, 0, 0}, {x, 5000, 0});
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    const int plan = all.GetViews().front();
    const auto isOnSheet = [&] {
        drExtents_s sheet;
        EXPECT_TRUE(all.GetDrawingExtents(sheet));
        const std::vector<Text_s> titles = Texts(GR_O_DRAWING_VIEWS);
        // The list is checked for being empty first, since a condition on all elements is true
        // when there are none, and a missing title would pass.
        return !titles.empty() && std::ranges::all_of(titles, [&](const Text_s& title) {
            return title.box.min.x > -0.01 && title.box.min.y > -0.01 && title.box.max.x < sheet.width + 0.01 &&
                   title.box.max.y < sheet.height + 0.01;
        });
    };
    const auto note = all.GetText(0, all.GetWorldOfView(plan));
    note->SetText("at the border");
    note->SetPosition({3000, 7500, 0});
    ASSERT_TRUE(note->Insert());
    EXPECT_TRUE(isOnSheet()) << "below a note at the border";
    const auto view = all.GetViewObject(plan, 0);
    view->Fields().name = "The first floor between the lines A and D of the eastern part";
    ASSERT_TRUE(view->Modify());
    EXPECT_TRUE(isOnSheet()) << "wider than its view";
}

// The user has moved the section aside. After the beam has got high plates and the sheet has
// grown, the section has to be where it was put, the other views in line, and the same has to come
// out for drawings without the flag and for a clone.
TEST_F(WorkshopDrawings, ViewsStayAsTheUserHasArrangedThem) {
    MakeReferenceBeam();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    std::map<int, int> views;  // by type
    for (const int id : all.GetViews()) views[state().current->ViewById(id)->view_type] = id;
    const int front = views[GR_V_FRONT], above = views[GR_V_UP], section = views[GR_V_SECTION];
    // Moved by 200 mm to the right and 10 mm down on paper. The arrangement is then stored as the
    // measure for everything that follows.
    ASSERT_TRUE(all.MoveObjects({{.id = section, .type = GR_O_DRAWING_VIEWS}}, {}, 0, {200, -10, 0}, 0));
    const Arrangement_s before = arrangementOfViews();
    ASSERT_TRUE(viewsHaveRoom() && before.areClear);
    ASSERT_TRUE(all.CloseDrawing("save"));

    Weld(beam, Plate("PL10", {{1000, 150, 0}, {1400, 150, 0}, {1400, 600, 0}, {1000, 600, 0}}), 5, false);
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("arranged by hand");
    Arrangement_s now = arrangementOfViews();
    EXPECT_TRUE(viewsHaveRoom() && now.areClear);
    EXPECT_GT(now.sheet.height, before.sheet.height);
    EXPECT_NEAR(now.places[section].x0, before.places.at(section).x0, 0.01);
    EXPECT_LT(now.places[section].y1, now.places[above].y0);
    // Front view and view from above show the same beam, so their origins must have the same x,
    // whichever way the sheet was rearranged.
    EXPECT_EQ(state().current->ViewById(front)->origin.x, state().current->ViewById(above)->origin.x) << "in line";

    // Without the flag the program can't know who placed the view. The section still has to keep
    // its place, which the check after the next update shows.
    for (const int id : all.GetViews()) {  // as drawings of earlier releases
        drView_s view = *state().current->ViewById(id);
        view.placement &= ~DR_VIEW_PLACED_BY_HAND;
        state().current->store.Update(view);
    }
    ASSERT_TRUE(all.CloseDrawing("save"));
    Weld(beam, Plate("PL10", {{2500, 150, 0}, {2900, 150, 0}, {2900, 700, 0}, {2500, 700, 0}}), 5, false);
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_NEAR(arrangementOfViews().places[section].x0, before.places.at(section).x0, 0.01);
    ASSERT_TRUE(all.CloseDrawing("no"));

    const int longer = Beam({0, 3000, 0}, {8000, 3000, 0}, "IPE400");
    Weld(longer, Plate("PL10", {{2000, 2800, 3.55}, {2000, 2800, 70}, {2000, 3200, 70}, {2000, 3200, 3.55}}), 4, false);
    Number();
    // Returns the number of drawings made, one here. The longer beam gets a drawing patterned on
    // this one, and its section may differ by 10 mm from the place in the pattern, as the views
    // differ in length.
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {longer}, KIND_ASSEMBLY, drawing, nullptr), 1);
    ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(library->GetAssemblyOf(longer), KIND_ASSEMBLY), 0));
    now = arrangementOfViews();
    const auto isSection = [](const auto& view) { return state().current->ViewById(view.first)->view_type == GR_V_SECTION; };
    const auto its = std::ranges::find_if(now.places, isSection);
    ASSERT_NE(its, now.places.end());
    EXPECT_NEAR(its->second.x0, before.places.at(section).x0, 10) << "in a clone, too";
}

// Views fit themselves to their parts on the sides that nobody has touched. The user has pulled
// one side of the front view to 3000, and this side has to stay there through updates, in a clone
// and after a turn, while the others follow the profile.
TEST_F(WorkshopDrawings, ViewsGrowWithTheirPartsButForSidesThatWerePulled) {
    MakeReferenceBeam();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const auto viewOf = [&](int type) {
        const Ids_t views = all.GetViews();
        return *std::ranges::find_if(views, [type](int id) { return state().current->ViewById(id)->view_type == type; });
    };
    const auto front = all.GetViewObject(viewOf(GR_V_FRONT), 0);
    // Shows just a part of the 6000 long beam. Only this side becomes fixed, the height of the
    // view goes on following the beam.
    front->Fields().box.max.x = 3000;  // with the mouse
    ASSERT_TRUE(front->Modify() && all.CloseDrawing("save"));

    // Each profile comes with half its depth, larger, then smaller, then the first one again. The
    // views thus have to shrink as well as grow, and the clone below starts from the usual
    // profile.
    for (const auto& [profile, half] : {std::pair("IPE450", 225.0), {"IPE200", 100.0}, {"IPE300", 150.0}}) {
        Edit<db_part_s>(beam, [&](db_part_s& part) { part.profile = profile; });
        Number();
        ASSERT_TRUE(Update(drawing));
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        const drBox_s section = state().current->ViewById(viewOf(GR_V_SECTION))->box,
                      pulled = state().current->ViewById(front->GetId())->box;
        EXPECT_NEAR(section.max.y, half, 2) << "with both flanges";
        EXPECT_NEAR(section.min.y, -half, 2);
        EXPECT_EQ(pulled.max.x, 3000);
        EXPECT_LE(pulled.min.y, -half);
        ASSERT_TRUE(all.CloseDrawing("no"));
    }

    const int larger = Beam({0, 3000, 0}, {8000, 3000, 0}, "IPE450");
    Number();
    ASSERT_EQ(all.GetCloner("drawing_cloning.log")->CloneForObjects({}, {larger}, KIND_ASSEMBLY, drawing, nullptr), 1);
    const int clone = all.GetDrawingOfObject(library->GetAssemblyOf(larger), KIND_ASSEMBLY);
    ASSERT_TRUE(all.OpenDrawing(clone, 0));
    const int its = viewOf(GR_V_FRONT);
    EXPECT_EQ(state().current->ViewById(its)->box.max.x, 3000) << "as in its pattern";
    EXPECT_LE(state().current->ViewById(its)->box.min.y, -225) << "with both flanges";
    // After a quarter turn the pulled side is no longer on the right but at the top. The fixed
    // side has to be found at y = 3000, and the depth of the profile, 600, shows in x with at
    // least 300.
    ASSERT_TRUE(all.RotateViews({its}, 90) && all.CloseDrawing("save"));
    Edit<db_part_s>(larger, [](db_part_s& part) { part.profile = "IPE600"; });
    Number();
    ASSERT_TRUE(Update(clone));
    ASSERT_TRUE(all.OpenDrawing(clone, 0));
    EXPECT_NEAR(state().current->ViewById(its)->box.max.y, 3000, 1e-6) << "the side turns with the view";
    EXPECT_GE(state().current->ViewById(its)->box.max.x, 300);
}

// The second grid has a line at 5000 as the first one has. Their labels would lie on each other,
// so one is set behind the other, and when the front one is hidden the stroke of the second has to
// fill the space.
TEST_F(WorkshopDrawings, TwoGridsMayShareALine) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    // The steps put P1 and P2 at 2000 and 4000 and PA and PB at 5000 and 7000, which makes PA fall
    // on line B.
    Grid({"2000 2000", "5000 2000", "0"}, {"P1 P2", "PA PB"});
    Beam({0, 0, 0}, {6000, 7000, 0});
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "A", "B", "P1", "P2", "PA", "PB"}));
    ExpectLegible("two grids");

    std::map<std::string, drGridLine_s> lines;
    for (const int id : all.GetObjectIds(GR_O_GRID_LINE))
        if (drGridLine_s line; all.ReadRecord(id, line)) lines[line.text] = line;
    // Adds up the straight pieces of the line named PA on paper. With B in front its stroke leaves
    // out the room that the label of B takes.
    const auto drawn = [&] {  // mm of the line whose label stands behind that of B
        double length = 0;
        grprForEach(*all.CreatePresentation(*all.GetObjectById(lines["PA"].id)), [&](const grprPrimitive_c& piece, auto*) {
            if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
                length += geometry::Distance(line->m_Start, line->m_End);
        });
        return length;
    };
    const double before = drawn();
    ASSERT_TRUE(all.HideInView({{lines["B"].id, 0, GR_O_GRID_LINE}}));
    // The gain has to be exactly the distance at which the label of B stood plus the length of
    // that label.
    EXPECT_NEAR(drawn(), before + lines["B"].offset + gridLabelLength(lines["B"]), 0.01) << "its stroke begins at the line again";
}

// An elevation has the upright grid lines and the levels, but not the line A, which lies in its
// own plane. Three columns, four beams and a brace give eight marks.
TEST_F(WorkshopDrawings, AnElevationTellsItsLevels) {
    Grid({"0 6000 6000", "0", "0 3600 3600"}, {"1 2 3", "A", "+0 +3600 +7200"});
    for (const double x : {0, 6000, 12000}) Beam({x, 0, 0}, {x, 0, 7200}, "HEA200");
    for (const double z : {3600, 7200})
        for (const double x : {0, 6000}) Beam({x, 0, z}, {x + 6000, 0, z});
    Beam({0, 0, 0}, {6000, 0, 3600}, "IPE200");
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeElevation(50), 0));
    ExpectLegible("elevation");
    EXPECT_EQ(Chains(), (Lines_t{"6000 6000", "12000", "3600 3600", "7200"}));
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "3", "+0", "+3600", "+7200"}));
    EXPECT_EQ(Words(GR_O_MARK).size(), 8u);
}

// An arch is told by its radius. With a chord of 4000 and a rise of 500 that is (2000² + 500²) /
// 1000 = 4250, told just once.
TEST_F(WorkshopDrawings, TellABentBeamByItsRadius) {
    db_part_s part;
    part.profile = "IPE300";
    part.material = "S235JR";
    part.name = "ARCH";
    beam = library->CreateCurvedBeam(part, {0, 0, 0}, {2000, 500, 0}, {4000, 0, 0});
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    ExpectLegible("arch");
    EXPECT_EQ(Chains().count("R 4250"), 1u);
}

// Goes through the settings of dimensioning one by one on the same beam. Each case names a chain
// that has to be there and one that has to be gone, so a setting without effect is noticed as well
// as one that does too much.
TEST_F(WorkshopDrawings, AreDimensionedAsTheirSettingsSay) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "110 110 110", "0", 18);
    // The end slants by 100 over the depth of 300, which is atan(100 / 300) = 18.43 degrees
    // against the upright and 71.57 against the length.
    const Vector_c slope[3] = {{2900, 150, 0}, {3000, -150, 0}, {2900, 150, -100}};
    ASSERT_TRUE(library->CreateFitting(beam, slope));
    Number();
    using Dimensioning_t = drPartDimensioning_s;
    const struct {
        const char* name;
        std::function<void(Dimensioning_t&)> change;
        // For cases where nothing has to disappear the second text is "none", which no chain
        // contains, so that check is always met.
        const char *there, *gone;
    } cases[] = {
        {"as made", [](Dimensioning_t&) {}, "300 110 110 110 2370", "18.43°"},
        {"no length",
         [](Dimensioning_t& d) {
             // Both settings are needed to get rid of the length. The depth of 300 stays and shows
             // that the drawing has dimensions at all.
             d.main_part_extrema = 2;
             d.assembly_extrema = 0;
         },
         "300", "3000"},
        {"no shape", [](Dimensioning_t& d) { d.main_part_shape = 0; }, "3000", "2900 100"},
        {"angles", [](Dimensioning_t& d) { d.main_part_bevel = 2; }, "18.43°", "71.57°"},
        {"from the length",
         [](Dimensioning_t& d) {
             d.main_part_bevel = 2;
             d.main_part_bevel_angle = 1;
         },
         "71.57°", "18.43°"},
        {"no holes", [](Dimensioning_t& d) { d.screw_main_internal = 0; }, "3000", "300 110 110 110 2370"},
        {"holes among themselves", [](Dimensioning_t& d) { d.main_part_screw_pos = 0; }, "110 110 110", "300 110 110 110 2370"},
        {"open", [](Dimensioning_t& d) { d.close_dim = 0; }, "300 110 110 110", "300 110 110 110 2370"},
        {"combined", [](Dimensioning_t& d) { d.combine_bolt_dim = 2; }, "300 3x110=330 2370", "300 110 110 110 2370"},
        {"running", [](Dimensioning_t& d) { d.DimTypeInXDirection = 2; }, "300 410 520 630 3000", "300 110 110 110 2370"},
        {"from the other end",
         [](Dimensioning_t& d) {
             // Measured from the far end, the four holes at 300, 410, 520 and 630 are at 2700,
             // 2590, 2480 and 2370, and the running chain ends with the full 3000.
             d.DimTypeInXDirection = 2;
             d.ReversedDirection = 1;
         },
         "2370 2480 2590 2700 3000", "none"},
        {"first to last hole", [](Dimensioning_t& d) { d.extreme_bolts = 1; }, "330", "none"},
    };
    for (const auto& c : cases) {
        // Each call starts from the usual settings, not from those of the case before. The
        // expectations rely on it: the length of 3000 is switched off in one case and wanted again
        // in the next.
        Set([&](drDrawing_s& d) { c.change(d.dimensioning); });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0)) << c.name;
        const Lines_t chains = Chains();
        EXPECT_GE(chains.count(c.there), 1u) << c.name << testing::PrintToString(chains);
        EXPECT_EQ(chains.count(c.gone), 0u) << c.name << testing::PrintToString(chains);
        all.CloseDrawing("no");
    }
}

// The angle of a slanting cut must not depend on how the view lies on the sheet. Four turns are
// tried, plain and reflected, and in each the profile is changed while the drawing is open, as
// following the model could lose or double the angle.
TEST_F(WorkshopDrawings, TellTheAngleOfACutAlsoInATurnedView) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const Vector_c slope[3] = {{2900, 150, 0}, {3000, -150, 0}, {2900, 150, -100}};
    ASSERT_TRUE(library->CreateFitting(beam, slope));
    Number();
    // Changes the beam and lets the open drawing follow. The cutting plane stays as it is, so the
    // angle has to remain 18.43 degrees with a depth of 400 as well.
    const auto resize = [&](const char* profile) {
        db_part_s part = *model::store::Db(1).Get<db_part_s>(beam);
        part.profile = profile;
        ASSERT_TRUE(model::store::Db(1).Update(part));
        followModel();
    };
    for (const int reflected : {0, 1})
        for (const double degrees : {180, 90, -90, 30}) {
            Set([reflected](drDrawing_s& d) {
                d.dimensioning.main_part_bevel = 2;
                d.views.Reflected = reflected;
            });
            ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
            ASSERT_TRUE(all.RotateViews(all.GetViews(), degrees));
            EXPECT_EQ(Chains().count("18.43°"), 1u) << degrees << testing::PrintToString(Chains());
            resize("IPE400");
            EXPECT_EQ(Chains().count("18.43°"), 1u) << degrees << testing::PrintToString(Chains());
            // Back to the first profile, so that the next turn starts with the same beam.
            resize("IPE300");
            all.CloseDrawing("no");
        }
}

// A reflected view looks from the other side, but the workshop needs the same figures from it.
// First the chains of a beam are compared in both ways, then the arrows of a section line in a
// reflected assembly.
TEST_F(WorkshopDrawings, TellTheSameInReflectedViews) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 50, 0}, {1, 0, 0}, {0, 1, 0}, "110", "0", 18);
    const Vector_c slope[3] = {{2900, 150, 0}, {3000, -150, 0}, {2900, 150, -100}};
    ASSERT_TRUE(library->CreateFitting(beam, slope));
    Number();
    Lines_t chains[2];
    for (const int reflected : {0, 1}) {
        Set([reflected](drDrawing_s& d) {
            d.dimensioning.main_part_bevel = 2;
            d.views.Reflected = reflected;
        });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
        ExpectLegible(reflected ? "reflected" : "not reflected");
        chains[reflected] = Chains();
        all.CloseDrawing("no");
    }
    EXPECT_EQ(chains[1].count("18.43°"), 1u);
    // The comparison with each other would also hold if both had lost the angle, which is why the
    // line before asks for it by its value.
    EXPECT_EQ(chains[1], chains[0]);

    MakeReferenceBeam();  // with a section
    Set([](drDrawing_s& d) { d.views.Reflected = 1; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("reflected assembly");
    const auto mark = all.GetObjectById(all.GetObjectIds(GR_O_SECTION_MARK).front());
    // Where the section line stands on paper, in millimetres. Pieces that aren't text pass the
    // check in the loop, so only the letters have to lie to the right of it.
    const double line = mapOf(mark->GetViewId()).ToPaper(static_cast<const drSectionMark_s&>(mark->Record()).start).x;
    grprForEach(*drawSectionMark(*mark), [&](const grprPrimitive_c& piece, auto*) {
        const auto* letter = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
        EXPECT_TRUE(!letter || letter->m_Position.x > line) << "the arrow looks to the stiffener, which lies at the left";
    });
}

// The angle belongs to a corner that a cut has made. An update for a hole elsewhere on the beam
// must not lose it.
TEST_F(WorkshopDrawings, AnAngleAtACutStaysWhenTheDrawingIsUpdated) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Cut(beam, 2800, 100, 3100, 200);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int world = all.GetWorldOfView(all.GetViews().front());
    // The first point is the corner, the next two lie along the horizontal and the upright edge,
    // which gives 90 degrees, and the last one says where the arc is drawn.
    ASSERT_TRUE(all.CreateDimension(world, {{2800, 100, 0}, {3000, 100, 0}, {2800, 150, 0}, {2900, 140, 0}}, "angle"));
    ASSERT_TRUE(all.CloseDrawing("save"));
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "0", 18);
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Chains().count("90°"), 1u);
}

// The dimension starts at a height of 40, where the beam has no corner, only its end faces. It has
// to be tied to those faces, so that it grows with the beam from 3000 to 3500.
TEST_F(WorkshopDrawings, DimensionsByHandGoWithTheEdgesOnWhichTheyBegin) {  // between corners, as where lines of two parts cross
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int set = all.CreateDimension(all.GetWorldOfView(all.GetViews().front()), {{0, 40, 0}, {3000, 40, 0}, {0, -900, 0}}, "x");
    all.CloseDrawing("save");
    MoveEnds(beam, {}, {500, 0, 0});
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    drDimension_s d;
    ASSERT_TRUE(all.ReadRecord(all.GetMembers(set).at(0), d));
    EXPECT_NEAR(drToldLength(d), 3500, 0.1);
}

// The user has measured the angle at the corner of a cut, picking its legs at corners, on an edge
// or at a free point. The cut then moves one way and back, and the angle has to go with it and
// still tell 90 degrees.
TEST_F(WorkshopDrawings, AnglesByHandGoWithTheirCorner) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const int cut = Cut(beam, 2800, 100, 3100, 200);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    const Vector_c corner{2800, 100, 0}, end{3000, 100, 0}, top{2800, 150, 0}, onEdge{2900, 100, 0}, outside{2800, 120, 0};
    for (const auto& [first, second] : {std::pair(end, top), std::pair(onEdge, top), std::pair(onEdge, outside)})
        for (const bool isOld : {false, true}) {  // older drawings don't know where their centre belongs
            ASSERT_TRUE(all.OpenDrawing(drawing, 0));
            const int world = all.GetWorldOfView(all.GetViews().front());
            const int set = all.CreateDimension(world, {corner, first, second, {2900, 140, 0}}, "angle"), id = all.GetMembers(set).front();
            drDimension_s d;
            ASSERT_TRUE(all.ReadRecord(id, d));
            if (isOld) {
                d.bases.pop_back();
                d.objects.pop_back();
                all.WriteRecord(d);
            }
            // Free means that neither leg is tied to an object and the centre isn't known either.
            // Nothing then links the angle to the cut, so it may stay where it was drawn.
            const bool isFree = isOld && !d.objects[0] && !d.objects[1];
            ASSERT_TRUE(all.CloseDrawing("save"));
            // The cut goes 100 to the left and 20 down, then the same way back. After the second
            // step it is where it was, so the next round begins with the same beam.
            for (const double by : {-100.0, 100.0}) {
                Edit<db_part_s>(cut, [by](db_part_s& part) {
                    for (db_corner_s& c : part.contour) {
                        c.p.x += by;
                        c.p.y += by / 5;
                    }
                });
                Commit();
                ASSERT_TRUE(Update(drawing));
                ASSERT_TRUE(all.OpenDrawing(drawing, 0));
                ExpectLegible("angle at a cut");
                EXPECT_EQ(Chains().count("90°"), 1u) << first.x << ' ' << second.y << ' ' << isOld << testing::PrintToString(Chains());
                ASSERT_TRUE(all.ReadRecord(id, d));
                // The corner lies at 2700 after the first step and at 2800 after the second. A
                // free angle is expected at 2800 both times.
                EXPECT_NEAR(d.centre.x, by < 0 && !isFree ? 2700 : 2800, 0.01);
                // Removed at the end of the round, as the next one adds an angle of its own and
                // expects to find just one.
                if (by > 0) all.DeleteObjectById(set);
                ASSERT_TRUE(all.CloseDrawing("save"));
            }
        }
}

// The view leaves out a piece of the beam, so on paper a sloping line is steeper and shorter than
// it is. The figures have to come from the model: from 0, -150 to 2800, 100 it is atan(250 / 2800)
// = 5.1 degrees and a length of 2811.1.
TEST_F(WorkshopDrawings, TellTrueAnglesAndSlopesInAShortenedView) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const int cut = Cut(beam, 2800, 100, 3100, 200);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const drView_s view = *state().current->ViewById(all.GetViews().front());
    // Without a piece left out, true and drawn values would be the same and the test would prove
    // nothing.
    ASSERT_FALSE(view.cuts_x.empty());
    ASSERT_TRUE(all.CreateDimension(view.world, {{0, -150, 0}, {2800, 100, 0}, {3000, -150, 0}, {900, -130, 0}}, "angle"));
    ASSERT_TRUE(all.CreateDimension(view.world, {{0, -150, 0}, {2800, 100, 0}, {1000, 250, 0}}, "free"));
    const auto expect = [this](const char* angle, const char* length) {
        const Lines_t chains = Chains();
        EXPECT_TRUE(chains.contains(angle) && chains.contains(length)) << testing::PrintToString(chains);
    };
    expect("5.1°", "2811.1");
    ASSERT_TRUE(all.CloseDrawing("save"));
    // The corner goes down by 150 to 2800, -50, which leaves a rise of 100: the angle is 2
    // degrees, and the length √(2800² + 100²) = 2801.8.
    Edit<db_part_s>(cut, [](db_part_s& part) {
        for (db_corner_s& corner : part.contour) corner.p.y -= 150;
    });
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    expect("2°", "2801.8");
}

// A row of holes rises at 45 degrees and its distances are told along the slope. When the row is
// replaced by two, some of the points are gone, and what is left must still tell 70 along the
// slope, not the 49.5 that it makes in x.
TEST_F(WorkshopDrawings, TellAsBeforeHowFarSlopingHolesAreApartWhenTheirRowBecomesTwo) {
    beam = Beam({0, 0, 0}, {3000, 0, 0}, "HEA600");
    const double c = std::sqrt(0.5);
    const int holes = Holes(beam, {300, -100, 0}, {c, c, 0}, {-c, c, 0}, "70 70 70", "0", 18);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int world = all.GetWorldOfView(all.GetViews().front());
    std::vector<Vector_c> points;
    // The four points follow the row in steps of 70 along the diagonal and lie on the holes, so
    // the dimension can be tied to them.
    for (int i = 0; i < 4; ++i) points.push_back(Vector_c{300, -100, 0} + Vector_c{c, c, 0} * (70 * i));
    points.push_back({200, 150, 0});
    const int set = all.CreateDimension(world, points, "free");
    // The distance between the two points at right angles to the direction of their extension
    // lines, which is what a dimension tells. The cross product gives it for any slope, provided
    // that the direction has length 1.
    const auto told = [&] {
        std::string text;
        for (const int id : all.GetMembers(set)) {
            const drDimension_s d = all.GetDimension(id)->Dimension();
            text += std::to_string(std::lround(geometry::Length(geometry::Cross(d.points[1] - d.points[0], d.direction)))) + ' ';
        }
        return text;
    };
    EXPECT_EQ(told(), "70 70 70 ");
    ASSERT_TRUE(all.CloseDrawing("save"));
    Edit<db_bolt_s>(holes, [this](db_bolt_s& bolts) {
        bolts.distY = "100";
        bolts.positions = library->MakeBoltPositions(bolts.distX, bolts.distY, bolts.shape);
    });
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(told(), "70 ");
}

// An angle by hand follows an edge that turns. The cut's upper end is moved, so the slant goes
// from 100 over 300 to 300 over 300 and the angle from 71.6 to 45 degrees, while its legs stay as
// long as the user had made them.
TEST_F(WorkshopDrawings, AnglesByHandTurnWithTheEdgesOnWhichTheyWerePicked) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const Vector_c slope[3] = {{2900, 150, 0}, {3000, -150, 0}, {2900, 150, -100}};
    const int end = library->CreateFitting(beam, slope);
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const int world = all.GetWorldOfView(all.GetViews().front());
    // The second point lies on the slanting edge: 20 back and 60 up from the corner has the same
    // slope as 100 on 300. It isn't a corner, so the dimension has to remember its distance along
    // the edge.
    const int set = all.CreateDimension(world, {{3000, -150, 0}, {2980, -90, 0}, {2500, -150, 0}, {2900, -100, 0}}, "angle");
    ASSERT_EQ(Chains().count("71.6°"), 1u) << testing::PrintToString(Chains());
    const auto reach = [&] {
        const drDimension_s d = all.GetDimension(all.GetMembers(set).front())->Dimension();
        return geometry::Distance(d.points[0], d.centre) + geometry::Distance(d.points[1], d.centre);
    };
    const double before = reach();
    ASSERT_TRUE(all.CloseDrawing("save"));
    // Two of the three points lie at the upper edge, one behind the other. Moving both by the same
    // amount keeps the cutting plane upright to the view.
    Edit<db_cut_s>(end, [](db_cut_s& cut) { cut.p[0].x = cut.p[2].x = 2700; });
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Chains().count("45°"), 2u) << testing::PrintToString(Chains());
    EXPECT_NEAR(reach(), before, 0.01) << "it starts where the user has picked it";
}

// The same holes as running figures, counted from the start, and as ordinary ones from hole to
// hole: 300 410 520 3000 against 300 110 110 2480. First the whole drawing is switched to and fro,
// then each dimension for itself.
TEST_F(WorkshopDrawings, ChangeFromRunningDimensionsToOrdinaryOnesAndBack) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "110 110", "0", 18);
    Number();
    constexpr int ordinary = 1, running = 2;
    Set([](drDrawing_s& d) { d.dimensions.dim_type = running; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    // The running chain comes first, so the comparison with the ordinary type, which is 0 or 1,
    // picks the right text.
    const char* const told[] = {"300 410 520 3000", "300 110 110 2480"};
    EXPECT_EQ(Chains().count(told[0]), 1u) << testing::PrintToString(Chains());
    for (const int type : {ordinary, running}) {  // of the whole drawing
        drDrawing_s d = state().current->Properties();
        d.dimensions.dim_type = type;
        ASSERT_TRUE(all.ModifyDrawing(d, DrawingCreation_i::MODIFY_LOOK));
        EXPECT_EQ(Chains().count(told[type == ordinary]), 1u) << testing::PrintToString(Chains());
    }
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {  // and one after the other
        const auto dimension = all.GetDimension(id);
        dimension->Dimension().sub_type.Take(ordinary);
        dimension->Modify();
    }
    // The single changes have been written, but what depends on them is done when the events are
    // handled. The chains are read after that.
    all.DispatchEvents();
    EXPECT_EQ(Chains().count(told[1]), 1u) << testing::PrintToString(Chains());
}

// A hole is deleted from the middle of a chain. In an ordinary chain the text that the user put
// before a figure has to survive the merging of two distances, and in a running one the point from
// which it counts must stay.
TEST_F(WorkshopDrawings, AChainThatLosesAPointKeepsItsTextsAndItsZero) {
    for (const int type : {1, 2}) {
        // Another profile in the second round gives the beam a mark of its own, so its drawing has
        // nothing to do with that of the first.
        beam = Beam({0, 0, 0}, {3000, 0, 0}, type == 1 ? "IPE300" : "IPE200");
        const int first = Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "0", 18);
        const int second = Holes(beam, {1000, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "0", 18);
        Number();
        Set([type](drDrawing_s& d) { d.dimensions.dim_type = type; });
        const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        int set = 0;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
            const auto dimension = all.GetDimension(id);
            drDimension_s& d = dimension->Dimension();
            // Looks for the dimension along the beam that ends at the second hole; those with a
            // direction along x measure across the beam and are passed over.
            if (d.objects.back() != second || std::abs(d.direction.x) > 0.5) continue;
            if (type == 1) {
                d.prefix.kind = 1;
                d.prefix.text = "min ";
            }
            dimension->Modify();
            set = d.set;
        }
        if (type == 2) {
            // The order of the points decides where a running chain counts from, which is the hole
            // at 1000 here. After the hole at 300 is gone, 1000 to the start and 2000 to the end
            // are left.
            std::vector<Feature_s> points;
            for (const Vector_c& p : {Vector_c{1000, 0, 0}, {0, -100, 0}, {300, 0, 0}, {3000, -100, 0}})
                points.push_back(nearestOf(featuresIn(*state().current->View(all.GetViewOfObject(set))), p));
            giveSetPoints(set, points);
        }
        ASSERT_TRUE(all.CloseDrawing("save"));
        library->DeleteObject(first);
        Number();
        ASSERT_TRUE(Update(drawing));
        ASSERT_TRUE(all.OpenDrawing(drawing, 0));
        EXPECT_EQ(Chains().count(type == 1 ? "min 1000 2000" : "1000 2000"), 1u) << testing::PrintToString(Chains());
        all.CloseDrawing("no");
    }
}

// Two columns of holes at 300 and 450 can be told in one chain across the beam or in two. In one
// it is 95 25 60 25 95, in two 95 110 95 and 120 60 120, each adding up to 300.
TEST_F(WorkshopDrawings, ShareLinesAndLeaveOutWhatIsCentred) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "110", 18);
    Holes(beam, {450, 0, 0}, {1, 0, 0}, {0, 1, 0}, "0", "60", 18);
    Number();
    using Dimensioning_t = drPartDimensioning_s;
    const struct {
        const char* name;
        std::function<void(Dimensioning_t&)> change;
        Lines_t across;
    } cases[] = {
        {"as made", [](Dimensioning_t&) {}, {"95 110 95", "120 60 120"}},
        {"shared", [](Dimensioning_t& d) { d.prog_no = 1; }, {"95 25 60 25 95"}},
        {"too far apart",
         [](Dimensioning_t& d) {
             d.prog_no = 1;
             // The two columns are 150 apart, just more than the 140 allowed here, so they may not
             // share a chain although sharing is switched on.
             d.subgroup_distance = 140;
         },
         {"95 110 95", "120 60 120"}},
        {"too long",
         [](Dimensioning_t& d) {
             d.prog_no = 1;
             d.subgroup_length = 140;
         },
         {"95 110 95", "120 60 120"}},
        {"centred", [](Dimensioning_t& d) { d.pos_cent_screw = 0; }, {"110", "60"}},
    };
    for (const auto& c : cases) {
        Set([&](drDrawing_s& d) { c.change(d.dimensioning); });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0)) << c.name;
        Lines_t expected = c.across;
        // The chains along the beam and its overall sizes are the same in all cases, so the table
        // lists only those across it.
        expected.insert({"300 150 2550", "3000", "300"});
        EXPECT_EQ(Chains(), expected) << c.name;
        all.CloseDrawing("no");
    }
}

// Distances of little more than 30 are too narrow for their figures and are drawn wider than they
// are. What one takes up the next has to leave, and the check of legibility fails if figures meet.
TEST_F(WorkshopDrawings, NarrowDimensionsDrawnWiderMakeWayForEachOther) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "31.5 32.5 33.5 34.5", "0", 14);
    Number();
    Set([](drDrawing_s& d) { d.dimensions.Exaggeration = 1; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    ExpectLegible("drawn wider");
}

// The overall length can be wanted above or below the view. The direction of its dimension tells
// the side: 1 is above, -1 below.
TEST_F(WorkshopDrawings, TellTheWholeLengthOnTheWantedSide) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    for (const auto& [side, up] : {std::pair(0, -1.0), {3, 1.0}, {4, -1.0}}) {
        Set([side](drDrawing_s& d) { d.dimensioning.main_dimension_side = side; });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
        std::vector<double> found;
        // Of all dimensions only the one over the whole 3000 is of interest. Comparing the
        // complete list with one value also makes sure that the length isn't told on both sides.
        for (const int id : all.GetObjectIds(GR_O_DIMENSION))
            if (const drDimension_s d = all.GetDimension(id)->Dimension(); std::abs(d.points[0].x - d.points[1].x) > 2999)
                found.push_back(d.direction.y);
        EXPECT_EQ(found, std::vector{up}) << side;
        all.CloseDrawing("no");
    }
}

// Settings for other parts than the main one: a filter that leaves plates out, sizes of the parts
// themselves, which of their edges is measured to, and no place for what is centred.
TEST_F(WorkshopDrawings, LeaveOutPartsOfAFilterAndTellSizesWhereTheyAreWanted) {
    MakeReferenceBeam();
    int number = 0;
    const auto chains = [&](const std::function<void(drDrawing_s&)>& change) {
        Set(change);
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
        ExpectLegible("other parts " + std::to_string(++number));
        const Lines_t found = Chains();
        all.CloseDrawing("no");
        return found;
    };
    const auto ofStiffener = [](const Lines_t& lines) { return lines.count("20 1995 4005"); };
    EXPECT_EQ(ofStiffener(chains([](drDrawing_s&) {})), 1u);
    // The settings file named in the next line excludes plates. It is put into the fixture first,
    // because the drawing asks for it while its dimensions are made.
    settings.properties = [](drDimension_s& d) { d.exclude_filter = drawings::Drawings_i::Get()->StoreText(0, "PLATE"); };
    EXPECT_EQ(ofStiffener(chains([](drDrawing_s& d) { d.dimensioning.aStraightDimensionsAttributeName = "no plates"; })), 0u);
    // Emptied again, or the filter would still be offered to the drawings that follow.
    settings.properties = {};
    const Lines_t sizes = chains([](drDrawing_s& d) {
        d.dimensioning.PartPositionTo = 2;
        d.dimensioning.part_internal = 1;
    });
    for (const char* size : {"278.6", "66.5", "400", "200"}) EXPECT_EQ(sizes.count(size), 1u) << size << testing::PrintToString(sizes);
    for (const int to : {1, 3}) {  // and where each lies by the same edge
        const Lines_t both = chains([to](drDrawing_s& d) {
            d.dimensioning.PartPositionTo = to;
            d.dimensioning.part_internal = 1;
        });
        for (const char* size : {"278.6", "66.5", "400", "200"}) EXPECT_EQ(both.count(size), 1u) << size << testing::PrintToString(both);
        // The stiffener is 10 thick. To its near side it is 1995 from the beam's end, behind the
        // 20 of the end plate; to its far side 2005, with 3995 left to make 6000.
        EXPECT_EQ(both.count(to == 1 ? "20 1995 4005" : "2005 3995"), 1u) << testing::PrintToString(both);
    }
    const Lines_t centred = chains([](drDrawing_s& d) { d.dimensioning.pos_cent_part = 1; });
    EXPECT_EQ(centred.count("278.6"), 1u) << testing::PrintToString(centred);
    EXPECT_EQ(centred.count("10.7 278.6 10.7"), 0u);
}

// The beam is drawn between its reference points 3000 apart, but a cut ends it at 2980. The
// missing 20 is told either in a chain with the length or alone.
TEST_F(WorkshopDrawings, TellHowMuchShorterAPartIsThanItsReferenceLine) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    const Vector_c square[3] = {{2980, 150, 0}, {2980, -150, 0}, {2980, 150, -100}};
    ASSERT_TRUE(library->CreateFitting(beam, square));
    Number();
    for (const int type : {0, 1}) {
        Set([type](drDrawing_s& d) {
            d.dimensioning.create_knock_off_dims = 1;
            d.dimensioning.KnockOffDimensionsType = type;
        });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
        EXPECT_EQ(Chains().count(type ? "20" : "2980 20"), 1u) << testing::PrintToString(Chains());
        all.CloseDrawing("no");
    }
}

// Three equal plates are told by one chain with a tag that gives number and mark, and lose their
// single marks. Two equal ones are too few for that. Then one plate changes from the thin sort to
// the thick one, and the groups swap roles.
TEST_F(WorkshopDrawings, DimensionWhatIsAlikeTogether) {
    beam = Beam({0, 0, 0}, {6000, 0, 0});
    Ids_t stiffeners;
    const auto stiffen = [&](double x, const char* profile) {
        stiffeners.push_back(Plate(profile, {{x, -139.3, 3.55}, {x, -139.3, 70}, {x, 139.3, 70}, {x, 139.3, 3.55}}));
        Weld(beam, stiffeners.back(), 4, false);
    };
    for (const double x : {1000, 2000, 3000}) stiffen(x, "PL10");
    for (const double x : {4000, 5000}) stiffen(x, "PL20");
    Commit();
    Number();
    Commit();
    const int assembly = library->GetAssemblyOf(beam);
    // The marks that numbering gave to the two sorts. They are read rather than written into the
    // test, so the numbers themselves don't matter.
    const std::string thin = all.GetPositionText(stiffeners[0], 2), thick = all.GetPositionText(stiffeners[3], 2);
    Set([](drDrawing_s& d) {
        d.dimensioning.ActivatePartGrouping = 1;
        d.dimensioning.MinNumberForParts = 3;
        d.dimensioning.DisplayTags = d.dimensioning.IncludePartCountInTag = d.dimensioning.DontDisplayMarksForGroupedItems = 1;
    });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, assembly);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("alike");
    const auto endsWith = [](const Lines_t& lines, const std::string& end) {
        return std::ranges::count_if(lines, [&](const std::string& line) { return line.ends_with(end); });
    };
    EXPECT_EQ(endsWith(Chains(), " 3 x " + thin), 1) << testing::PrintToString(Chains());
    EXPECT_EQ(endsWith(Chains(), thick), 0) << "two are too few";
    // Filled by a function that is called on the spot, so the list can be constant. It holds the
    // model object of each mark in the drawing.
    const Ids_t marked = [&] {
        Ids_t objects;
        for (const int id : all.GetObjectIds(GR_O_MARK)) objects.push_back(all.GetModelObject(id));
        return objects;
    }();
    EXPECT_EQ(std::ranges::count(marked, stiffeners[0]), 0) << "its line says what it is";
    EXPECT_EQ(std::ranges::count(marked, stiffeners[3]), 1);
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The first thin plate becomes a thick one, so there are two thin and three thick. The texts
    // are asked for again afterwards, as the new numbering may have changed them.
    for (const int thicker : {stiffeners[0]}) Edit<db_part_s>(thicker, [](db_part_s& p) { p.profile = "PL20"; });
    Commit();
    Number();
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(endsWith(Chains(), " 3 x " + all.GetPositionText(stiffeners[3], 2)), 1) << testing::PrintToString(Chains());
    EXPECT_EQ(endsWith(Chains(), all.GetPositionText(stiffeners[1], 2)), 0) << testing::PrintToString(Chains());
}

// Two groups of four equal holes are told in one chain with the tag 8 x Ø18. The two larger holes
// are not part of it and keep their own mark.
TEST_F(WorkshopDrawings, TellOfAllEqualHolesAtOnce) {
    beam = Beam({0, 0, 0}, {6000, 0, 0});
    for (const double x : {1000, 3000}) Holes(beam, {x, -50, 0}, {1, 0, 0}, {0, 1, 0}, "100", "100", 18);
    Holes(beam, {5000, 0, 0}, {1, 0, 0}, {0, 1, 0}, "100", "0", 26);
    Number();
    Set([](drDrawing_s& d) { d.dimensioning.ActivateBoltGrouping = 1; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    ExpectLegible("holes");
    const Lines_t chains = Chains();
    EXPECT_EQ(std::ranges::count_if(chains, [](const std::string& line) { return line.ends_with(" 8 x Ø18"); }), 1)
        << testing::PrintToString(chains);
    EXPECT_EQ(Words(GR_O_MARK).count("2 Ø26"), 1u) << testing::PrintToString(Words(GR_O_MARK));
}

// A column to which the beam is bolted can be shown in the beam's drawing as a neighbour: with
// other lines, without mark and dimensions. The user may also add it, which makes it look like a
// part of the drawing, and welding makes it one.
TEST_F(WorkshopDrawings, ShowNeighboursWhereTheyAreWanted) {
    MakeReferenceBeam();
    const int column = Beam({-130, -1500, 0}, {-130, 1500, 0}, "HEA240");
    db_bolt_s bolts = *model::store::Db(1).Get<db_bolt_s>(library->GetBolts(endPlate).front());
    // The bolts of the end plate now go through the column too. This joint is what makes the
    // column a neighbour, as it doesn't belong to the beam's assembly.
    bolts.parts = {endPlate, column};
    bolts.structure = 0;
    ASSERT_TRUE(model::store::Db(1).Update(bolts));
    db_rebar_s bars;
    bars.part = column;
    bars.assembly = library->GetAssemblyOf(column);
    bars.kind = 1;
    bars.size = "16";
    bars.grade = "A500HW";
    bars.spacingType = 2;
    bars.spacings = {2};
    bars.bendingRadii = {40};
    bars.polygons = {{{{-200, -1000, -50}, {-200, 1000, -50}}}, {{{-200, -1000, -50}, {-200, -1000, 50}}}};
    ASSERT_TRUE(model::store::Db(1).Insert(bars));
    Commit();
    Number();
    const int assembly = library->GetAssemblyOf(beam);
    // The objects shown as neighbours, each named once even if several views show it, in the order
    // in which the drawing holds them.
    const auto neighbours = [&] {
        Ids_t found;
        for (const int id : all.GetObjectIds(GR_O_DRAWING_PART))
            if (drPart_s part; all.ReadRecord(id, part) && part.neighbour && !std::ranges::count(found, part.model))
                found.push_back(part.model);
        return found;
    };
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, assembly), 0));
    EXPECT_EQ(neighbours(), Ids_t());
    all.CloseDrawing("no");

    Set([](drDrawing_s& d) {
        d.neighbours.np_which = 4;
        d.neighbours.visible_linetype = 4;
    });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, assembly);
    Commit();
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("neighbour");
    EXPECT_EQ(neighbours(), (Ids_t{column, bars.id}));
    EXPECT_EQ(Chains().count("6000"), 1u) << "neighbours get no dimensions";

    // Puts the look of the column into one short text: the line type in each view, then the number
    // of its marks. So before and after can be compared as a whole.
    const auto look = [&] {  // line types in the views, and the number of marks
        std::string types;
        for (const int id : all.GetObjectIds(GR_O_DRAWING_PART))
            if (drPart_s part; all.ReadRecord(id, part) && part.model == column) types += std::to_string(part.visible_linetype);
        const auto isOfColumn = [&](int id) { return all.GetModelObject(id) == column; };
        return types + ", " + std::to_string(std::ranges::count_if(all.GetObjectIds(GR_O_MARK), isOfColumn));
    };
    const std::string before = look();
    EXPECT_TRUE(before.starts_with("4") && before.ends_with(", 0")) << before;
    // Added by the user, the column gets full lines, a mark and no longer counts as a neighbour;
    // its bars have to change with it.
    ASSERT_TRUE(drawings::SetAdditional(column, true));
    all.Update();
    const std::string added = look();
    EXPECT_TRUE(added.starts_with("1") && added.ends_with(", 1")) << added;
    for (const int id : all.GetObjectIds(GR_O_DRAWING_PART)) {
        drPart_s part;
        EXPECT_TRUE(all.ReadRecord(id, part) && !drawings::isNeighbour(part)) << "its bars go with it";
    }
    ASSERT_TRUE(all.CloseDrawing("save"));
    Edit<db_part_s>(beam, [](db_part_s& p) { p.profile = "HEA280"; });
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    // The choice is the user's and is stored in the drawing, so an update for another profile must
    // not undo it. Taking it back gives exactly the look from before.
    EXPECT_EQ(look(), added) << "also when the drawing follows the model";
    ASSERT_TRUE(drawings::SetAdditional(column, false));
    EXPECT_EQ(look(), before);
    all.CloseDrawing("no");
    // Although it is only a neighbour the drawing shows its outline, so a new profile outdates the
    // drawing.
    Edit<db_part_s>(column, [](db_part_s& p) { p.profile = "HEA260"; });
    EXPECT_EQ(Status(drawing), CHANGE_PARTS);

    Weld(beam, column, 5, true);
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(neighbours(), Ids_t());
    EXPECT_EQ(look(), added) << "welded on it belongs to the assembly";
}

// A leader line must end on something that its view shows. It is tried with a neighbour that is
// far longer than the view, with a detail of the beam's end and with a plan that covers just its
// beginning.
TEST_F(WorkshopDrawings, MarksPointToWhatTheViewShows) {
    MakeReferenceBeam();
    const int column = Beam({-130, -1500, 0}, {-130, 1500, 0}, "HEA240");
    Edit<db_bolt_s>(library->GetBolts(endPlate).front(), [&](db_bolt_s& b) {
        b.parts = {endPlate, column};
        b.structure = 0;
    });
    Number();
    const auto expectShown = [&](const char* what, size_t least) {
        size_t count = 0;
        for (const int id : all.GetObjectIds(GR_O_MARK)) {
            drMark_s mark;
            ASSERT_TRUE(all.ReadRecord(id, mark));
            geometry::Extrema_c box = state().current->View(mark.view)->box;
            box.Grow(1);
            // The depth of the tip is replaced by the middle of the view's box, so only its place
            // on the sheet is judged, not how far in front or behind it lies.
            const Vector_c tip{mark.base.point.x, mark.base.point.y, (box.min.z + box.max.z) / 2};
            EXPECT_TRUE(box.Contains(tip)) << what << ": " << mark.shown << " points to " << tip.x << ", " << tip.y;
            ++count;
        }
        // The check in the loop says nothing if there are no marks, so a least number is asked for
        // as well.
        EXPECT_GE(count, least) << what;
    };
    Set([](drDrawing_s& d) {
        d.neighbours.np_which = 4;
        d.neighbour_mark.create = 1;
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    expectShown("the column that it is bolted to", 4);
    const int front = all.GetWorldOfView(all.GetViews().front());
    const auto detail = all.GetDetailMark(0, front);
    detail->SetBoxBoundary({5700, -200, 0}, {6050, 200, 0});
    grclaView_c end;
    takeSettings(end.Fields(), state().current->Properties());
    end.Fields().scale = 5;
    ASSERT_TRUE(all.CreateDetailView({150, 100, 0}, end, *detail));
    markView(end.GetId());
    expectShown("a detail of its end", 6);
    ExpectLegible("detail");
    all.CloseDrawing("no");

    applView_t level = Level0();
    level.box_min = {-1000, -1000, -1000};
    level.box_max = {2500, 1000, 1000};
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20, level), 0));
    expectShown("a plan of its beginning", 2);
    ExpectLegible("beginning");
}

// The box around a slanting pipe is mostly empty, and a mark that points to its border points at
// nothing. The tip has to lie on the pipe itself.
TEST_F(WorkshopDrawings, MarksOfDiagonalsPointToThemNotToTheBorderOfTheirBox) {
    const int chord = Beam({0, 0, 0}, {6000, 0, 0}, "HEA240");
    const std::map<int, std::pair<Vector_c, Vector_c>> diagonals{
        {Beam({500, 0, 115}, {2500, 0, 2115}, "CHS60.3*4"), {{500, 0, 115}, {2500, 0, 2115}}},
        {Beam({2600, 0, 115}, {5900, 0, 815}, "CHS60.3*4"), {{2600, 0, 115}, {5900, 0, 815}}}};
    for (const auto& [id, ends] : diagonals) Weld(chord, id, 4, false);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(chord)), 0));
    size_t count = 0;
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        ASSERT_TRUE(all.ReadRecord(id, mark));
        const auto one = diagonals.find(mark.model);
        if (one == diagonals.end()) continue;
        const auto& [start, end] = one->second;
        // The tip is turned from the view into the model and moved into the plane of the frame, so
        // the distance is measured as the front view shows it.
        Vector_c tip = geometry::TransformPoint(systemOf(state().current->View(mark.view)->system).toGlobal, mark.base.point);
        tip.y = 0;
        // The cross product with a direction of length 1 is the distance from the pipe's axis. The
        // radius is 60.3 / 2 = 30.15, so less than 31 means on the pipe or at its edge.
        EXPECT_LT(geometry::Length(geometry::Cross(tip - start, geometry::Normalised(end - start))), 31) << mark.shown;
        ++count;
    }
    EXPECT_EQ(count, diagonals.size());
}

// The beam climbs by 4000 over 12000 and passes the plan's depth of 500 up and down where its
// height is between -500 and 500, from 7500 to 10500. Drawing and mark have to keep to that
// stretch, with 300 allowed on each side for the depth of the profile.
TEST_F(WorkshopDrawings, APlanMarksASlopingPartWhereItShowsIt) {  // its line from 7500 to 10500
    Beam({0, 0, -3000}, {12000, 0, 1000});
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    const auto isThere = [](double x) { return x > 7200 && x < 10800; };
    const Ids_t marks = all.GetObjectIds(GR_O_MARK), parts = all.GetObjectIds(GR_O_DRAWING_PART);
    ASSERT_TRUE(marks.size() == 1 && parts.size() == 1);
    drMark_s mark;
    ASSERT_TRUE(all.ReadRecord(marks[0], mark));
    EXPECT_TRUE(isThere(mark.position.x)) << mark.position.x;
    const auto picture = all.CreatePresentation(*all.GetObjectById(parts[0]));
    ASSERT_TRUE(picture);
    const geometry::Extrema_c drawn = grprGetExtrema(*picture);
    // The picture is in millimetres on paper. Times 50, the scale of the plan, it can be compared
    // with the model.
    EXPECT_TRUE(isThere(drawn.min.x * 50) && isThere(drawn.max.x * 50)) << drawn.min.x * 50 << " to " << drawn.max.x * 50;
}

// The axis starts at 550, above the plan's limit of 500, but the beam is 300 deep and its
// underside is at about 400 there. Only the first 500 or so reach into the plan, and this is where
// the mark has to point.
TEST_F(WorkshopDrawings, APlanMarksASlopingPartAtTheEndThatReachesIntoIt) {  // its line begins above the plan
    Beam({0, 0, 550}, {12000, 0, 3000});
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    const Ids_t marks = all.GetObjectIds(GR_O_MARK);
    drMark_s mark;
    ASSERT_TRUE(marks.size() == 1 && all.ReadRecord(marks[0], mark));
    EXPECT_LT(mark.base.point.x, 1000);
}

// A line of the classifier links a filter with a settings file. Parts that meet the filter for
// plates get colour 160 from it, and the beam keeps its usual 154.
TEST_F(WorkshopDrawings, GiveSingleObjectsTheirOwnSettings) {
    MakeReferenceBeam();
    settings.file = "thin.adp";
    settings.own = [](model::store::Record_s& record) {
        if (auto* view = dynamic_cast<drView_s*>(&record)) view->parts.value.visible_colour = 160;
    };
    Set([&](drDrawing_s& d) { d.classifier = all.StoreText(0, "DefaultDisabled,Part,PLATE.adf,thin.adp"); });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    for (const int id : all.GetObjectIds(GR_O_DRAWING_PART)) {
        drPart_s part;
        if (!all.ReadRecord(id, part) || part.kind != GR_K_PART) continue;
        EXPECT_EQ(part.visible_colour, part.model == beam ? 154 : 160);
    }
}

// One mark was rewritten by hand, then the content of all marks is changed for the whole drawing.
// The new content goes to the others, and the one with the user's words stays.
TEST_F(WorkshopDrawings, MarksKeepWhatTheUserHasWritten) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    for (const double x : {500, 2500}) Weld(beam, Plate("PL10", {{x, -150, 0}, {x, -150, 200}, {x, -300, 200}, {x, -300, 0}}), 5, true);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    const auto saying = [&](const char* text) {
        drMarkElement_s words;
        words.text = text;
        return all.BuildMarkContent({words});
    };
    // The object is kept in a variable while the mark is used, because the cast yields a plain
    // pointer into it.
    const auto object = all.GetObjectById(all.GetObjectIds(GR_O_MARK).front());
    auto* mark = dynamic_cast<grclaMark_c*>(object.get());
    ASSERT_TRUE(mark && mark->SetContent(saying("drill on site")) && mark->Modify());
    const size_t count = all.GetObjectIds(GR_O_MARK).size();
    drDrawing_s d = state().current->Properties();
    d.part_mark.content[0] = all.StoreText(0, saying("part"));
    ASSERT_TRUE(all.ModifyDrawing(d, DrawingCreation_i::MODIFY_LOOK));
    Lines_t expected{"drill on site"};
    while (expected.size() < count) expected.insert("part");
    EXPECT_EQ(Words(GR_O_MARK), expected);
}

// A view may have dimensioning rules of its own that outweigh those of the drawing. The rule names
// a settings file that leaves out the length, so 3000 goes and the depth of 300 stays.
TEST_F(WorkshopDrawings, AViewIsDimensionedByItsRules) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    settings.file = "bare";
    settings.own = [](model::store::Record_s& record) {
        if (auto* d = dynamic_cast<drDrawing_s*>(&record)) d->dimensioning.main_part_extrema = 2;
    };
    Set([](drDrawing_s& d) { d.dimensioning.assembly_extrema = 0; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    EXPECT_EQ(Chains().count("3000"), 1u);
    const auto view = all.GetViewObject(all.GetViews().front(), 0);
    view->Fields().dimensioning_rules = all.StoreText(0, all.FormatDimensioningRules({{"", "albl_General", "bare"}}));
    ASSERT_TRUE(view->Modify());
    EXPECT_EQ(Chains().count("3000"), 0u) << testing::PrintToString(Chains());
    EXPECT_EQ(Chains().count("300"), 1u);
}

// Which attributes outdate a drawing depends on what its marks tell. Here they contain a note and
// the phase, so a change of either counts, although the phase made no difference to the drawings
// without it.
TEST_F(WorkshopDrawings, AreOutdatedByTheAttributesInTheirMarks) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    drMarkElement_s note, phase;
    note.kind = phase.kind = 16;
    note.name = "SHOP_NOTE";
    phase.name = "PHASE";
    Set([&](drDrawing_s& d) { d.part_mark.content[0] = all.StoreText(0, all.BuildMarkContent({note, phase})); });
    model::store::Db(1).SetAttribute(beam, "SHOP_NOTE", "drill first");
    Commit();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    // An attribute that no mark contains is written after the drawing was made. It has to leave
    // the drawing as it is.
    model::store::Db(1).SetAttribute(beam, "OTHER_NOTE", "paint last");
    Commit();
    EXPECT_EQ(Status(drawing), CHANGE_NONE);
    Edit<db_part_s>(beam, [](db_part_s& p) { p.phase = 2; });
    Commit();
    EXPECT_EQ(Status(drawing), CHANGE_PARTS) << "phase";
    ASSERT_EQ(model::store::Db(1).Journal().Step(0), 0);
    EXPECT_EQ(Status(drawing), CHANGE_NONE);
    model::store::Db(1).SetAttribute(beam, "SHOP_NOTE", "drill last");
    Commit();
    EXPECT_EQ(Status(drawing), CHANGE_PARTS);
}

// Four bases stand on the corners of the grid, two each of two sorts. The plan sets out each sort
// once in an enlarged view: the one with 300 by 300 gives 150 150 twice, the one with 300 by 200
// gives 150 150 and 100 100.
TEST_F(WorkshopDrawings, AnchorPlansSetOutEachSortOfBaseOnce) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    for (const double x : {0, 6000})
        for (const double y : {0, 5000}) {
            const int column = Beam({x, y, 0}, {x, y, 4000}, "HEA200");
            const int base =
                Plate("PL30", {{x - 200, y - 200, -15}, {x + 200, y - 200, -15}, {x + 200, y + 200, -15}, {x - 200, y + 200, -15}});
            Weld(column, base, 8, true);
            // The bases at y = 5000 get a spacing of 200 across instead of 300. That is the only
            // difference, so it alone makes the second sort.
            Holes(base, {x - 150, y, -15}, {1, 0, 0}, {0, 1, 0}, "300", y > 0 ? "200" : "300", 30);
        }
    Beam({0, 0, 0}, {6000, 0, 0});
    Number();
    Set([](drDrawing_s& d) {
        d.views.IsAnchorPlanDrawing = 1;
        d.object_dimensioning.GridLineDims = 1;
        d.layout.autoscale = 1;
        d.layout.view_scales = "100";
    });
    ASSERT_TRUE(all.OpenDrawing(MakePlan(10), 0));
    ExpectLegible("anchors");
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "150 150", "150 150", "150 150", "100 100"}));
    std::vector<double> scales;
    for (const int id : all.GetViews()) scales.push_back(all.GetViewScale(all.GetWorldOfView(id)));
    EXPECT_EQ(scales, (std::vector<double>{100, 25, 25})) << "a plan that finds no room leaves its bases large";
}

// A base on two long anchors, seen from above and from the side. Its title tells number, size and
// length, and the side view has to reach down to the end of the anchors.
TEST_F(WorkshopDrawings, AnchorPlansTellWhatAnchorsTheyNeedAndHowDeepTheyReach) {
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEA200");
    const int base = Plate("PL30", {{-200, -200, -15}, {200, -200, -15}, {200, 200, -15}, {-200, 200, -15}});
    Weld(column, base, 8, true);
    const int anchors = Bolts({base}, {-150, 0, 0}, {150, 0, 0}, "300");
    // The anchors stick out 460 below the plate of 30, which makes the length of 490 in the title
    // and the first two figures of the chain 460 30 13.
    Edit<db_bolt_s>(anchors, [](db_bolt_s& b) { b.extraLength = 460; });
    Number();
    drMarkElement_s title;
    title.kind = 82;
    title.name = "NAME";
    Set([&](drDrawing_s& d) {
        d.views.IsAnchorPlanDrawing = d.views.CreateDetailViews = 1;
        d.views.label.tags[0].content = all.StoreText(0, all.BuildMarkContent({title}));
    });
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    std::set<std::string> told;
    for (const int id : all.GetViews())
        if (const drView_s& view = *state().current->ViewById(id); view.view_type == GR_V_BOLT) {
            // Cuts the name at the first comma, so that only what follows the name of the base is
            // compared.
            told.insert(view.name.substr(view.name.find(',')));
            EXPECT_TRUE(isFromAbove(view) || view.box.min.y < -460) << view.box.min.y;
        }
    EXPECT_EQ(told, (std::set<std::string>{", 2 M20x490", ", 2 M20x490, albl_from_the_side"}));
    EXPECT_EQ(Chains().count("460 30 13"), 1u) << testing::PrintToString(Chains());
    const auto isTold = [this](const char* scale) {
        return std::ranges::any_of(Texts(GR_O_DRAWING_VIEWS), [scale](const Text_s& t) { return t.text.ends_with(scale); });
    };
    EXPECT_TRUE(isTold("  1:25")) << "a sheet with several scales tells that of each view";
    // When all views have the same scale, the sheet as a whole can tell it and the single titles
    // must not repeat it.
    for (const int id : all.GetViews()) {
        const auto view = all.GetViewObject(id, 0);
        view->SetScale(50);
        view->Modify();
    }
    EXPECT_FALSE(isTold("  1:50"));
}

// The views of the bases have to follow the model: equal bases share a view, and when one of them
// changes or a new one comes that stands off its line, they part. What the user has drawn into
// such a view stays, and files without the stored link between views and bases still work.
TEST_F(WorkshopDrawings, AnchorPlansFollowTheirBases) {
    Grid({"0 6000 6000", "0", "0"}, {"1 2 3", "A"});
    const auto stand = [this](double x) {
        const int column = Beam({x, 0, 0}, {x, 0, 4000}, "HEA200");
        const int base = Plate("PL30", {{x - 200, -200, -15}, {x + 200, -200, -15}, {x + 200, 200, -15}, {x - 200, 200, -15}});
        Weld(column, base, 8, true);
        Holes(base, {x - 150, 0, -15}, {1, 0, 0}, {0, 1, 0}, "300", "300", 30);
        return base;
    };
    const int first = stand(0);
    stand(12000);
    Number();
    Set([](drDrawing_s& d) { d.views.IsAnchorPlanDrawing = d.grid.grid_on = 1; });
    const int plan = MakePlan(100);
    Commit();
    // The first word of each title is the number of bases that the view stands for, so the result
    // shows how they are grouped.
    const auto bases = [&] {
        std::multiset<std::string> names;
        for (const int id : all.GetViews())
            if (const drView_s& view = *state().current->ViewById(id); view.view_type == GR_V_BOLT)
                names.insert(view.name.substr(0, view.name.find(' ')));
        return names;
    };
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(bases(), (std::multiset<std::string>{"2"}));
    EXPECT_EQ(Chains(), (Lines_t{"150 150", "150 150"}));
    const int line = AddLine(all.GetWorldOfView(all.GetViews().back()), {0, 0, 0}, {50, 50, 0});
    ASSERT_TRUE(all.CloseDrawing("save"));

    stand(5900);  // beside its grid line
    // One more hole at -100, 0 in the first base. Its chain along x goes over -150, -100, 0 and
    // 150, that is 50 100 150, and it no longer equals the base at 12000.
    Holes(first, {0, -100, -15}, {1, 0, 0}, {0, 1, 0}, "0", "0", 30);
    Number();
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("changed bases");
    EXPECT_EQ(bases(), (std::multiset<std::string>{"1", "1", "1"}));
    EXPECT_EQ(Chains(), (Lines_t{"150 150", "50 100 150", "250 50", "150 150", "150 150", "150 150"}));
    EXPECT_TRUE(all.GetObjectById(line)) << "what the user has drawn there stays";
    // Views from the side are switched on and off for a drawing that exists already. Three bases
    // then have six views and again three, and the line drawn by hand has to outlast both changes.
    for (const int fromTheSide : {1, 0}) {
        drDrawing_s d = state().current->Properties();
        d.views.CreateDetailViews = fromTheSide;
        ASSERT_TRUE(all.ModifyDrawing(d, 0));
        EXPECT_EQ(bases().size(), fromTheSide ? 6u : 3u);
        ExpectLegible(fromTheSide ? "bases from the side" : "bases from above");
    }
    EXPECT_TRUE(all.GetObjectById(line));

    // Removes the stored link between a view and its bases. The next update has to find out for
    // itself which view belongs to which base, and must not add a second set.
    for (const int id : all.GetViews())
        state().current->store.SetMeta("bases of view " + std::to_string(id), std::nullopt);  // an older file
    ASSERT_TRUE(all.CloseDrawing("save"));
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("bases of an older file");
    EXPECT_EQ(bases().size(), 3u);
}

// The holes are turned by 30 degrees against the grid, so their dimension lines run slantwise into
// the space where grid labels usually stand. The labels have to give way.
TEST_F(WorkshopDrawings, AnchorPlansKeepTheirLabelsOffTheFiguresOfTurnedBases) {
    Grid({"0 6000", "0", "0"}, {"10 20", "A"});
    const int column = Beam({0, 0, 0}, {0, 0, 4000}, "HEA200");
    const int base = Plate("PL30", {{-250, -250, -15}, {250, -250, -15}, {250, 250, -15}, {-250, 250, -15}});
    Weld(column, base, 8, true);
    Holes(base, {-57.4, -200.6, -15}, {0.866, 0.5, 0}, {-0.5, 0.866, 0}, "300", "290", 30);
    Number();
    Set([](drDrawing_s& d) {
        d.views.IsAnchorPlanDrawing = d.grid.grid_on = 1;
        d.grid.places = 4;  // above
    });
    ASSERT_TRUE(all.OpenDrawing(MakePlan(100), 0));
    ExpectLegible("turned base");
}

TEST_F(WorkshopDrawings, PlansTellWhatLeavesTheGrid) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    int last = 0;
    for (const double x : {0, 6000}) last = Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Number();
    Set([&](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
    });
    const int plan = MakePlan(50);
    Commit();
    MoveEnds(last, {-200, 0, 0}, {-200, 0, 0});
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "5800 200"}));
}

// A rule names the group whose members are set out between the grid lines. The beams at 1500 and
// 3000 divide the 6000, and a new one at 4000 divides the last 3000 into 1000 and 2000.
TEST_F(WorkshopDrawings, PlansDimensionTheGroupsThatAreNamed) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    for (const double x : {0, 1500, 3000, 6000}) beam = Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Number();
    Set([&](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
    });
    const int plan = MakePlan(50);
    Commit();
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    ExpectLegible("groups");
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "1500 1500 3000"}));
    all.CloseDrawing("no");
    Beam({4000, 0, 0}, {4000, 5000, 0}, "IPE200");
    Number();
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "1500 1500 1000 2000"}));
}

// The plan is asked for at 1:20 but the sheet forces 1:100. Distances between chains are meant for
// paper, so they have to be worked out with the final scale, or the lines would be five times too
// close.
TEST_F(WorkshopDrawings, ChainsOfAPlanStayApartAtTheScaleThatFitsTheSheet) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    for (const double x : {0, 1500, 6000}) Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Plate("PL10", {{2000, -1500, 0}, {3000, -1500, 0}, {3000, -500, 0}, {2000, -500, 0}});  // beyond what is measured
    Number();
    Set([&](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
        d.layout.autoscale = 1;
        d.layout.view_scales = "20 100";
        d.layout.als_width = 420;
        d.layout.als_height = 297;
    });
    ASSERT_TRUE(all.OpenDrawing(MakePlan(20), 0));
    const double scale = state().current->ViewById(all.GetViews().at(0))->scale;
    ASSERT_EQ(scale, 100);
    std::set<long> lines;  // how far down on paper
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        if (const auto& d = *state().current->store.Get<drDimension_s>(id); d.direction.y < -0.5)
            lines.insert(std::lround(d.distance - d.reference.y / scale));
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_GE(*lines.rbegin() - *lines.begin(), 8);
}

// One row of beams is near the lower edge of the plan, the others 7000 and more above it.
// Depending on how long extension lines may be, all are told in one chain at the border, the far
// ones in a chain of their own beside them, or every row for itself.
TEST_F(WorkshopDrawings, PlansDimensionFarPartsBesideThem) {
    Grid({"0 6000", "0 12000", "0"}, {"1 2", "A B"});
    for (const double x : {0, 2000, 6000}) beam = Beam({x, 0, 0}, {x, 3000, 0}, "IPE200");
    for (const double x : {1500, 4500}) Beam({x, 8000, 0}, {x, 12000, 0}, "IPE200");
    Beam({2500, 7000, 0}, {2500, 9000, 0}, "IPE200");
    Number();
    const struct {
        const char* name;
        std::function<void(drObjectDimensioning_s&)> change;
        Lines_t chains;
    } cases[] = {
        {"all beyond", [](drObjectDimensioning_s&) {}, {"1500 500 500 2000 1500"}},
        {"far ones beside them", [](drObjectDimensioning_s& s) { s.OutsideDimMaxLeaderLen = 50; }, {"2000 4000", "1500 1000 2000 1500"}},
        {"each row",
         [](drObjectDimensioning_s& s) {
             s.OutsideDimMaxLeaderLen = 50;
             // With a shorter limit for chains inside the plan the beam at 2500 no longer shares
             // one with those at 1500 and 4500, as their rows start 1000 apart.
             s.InsideDimMaxLeaderLen = 10;
         },
         {"2000 4000", "2500 3500", "1500 3000 1500"}},
    };
    for (const auto& c : cases) {
        Set([&](drDrawing_s& d) {
            d.grid.grid_on = 1;
            d.object_dimensioning.DimPartialParts = 1;
            d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
            c.change(d.object_dimensioning);
        });
        ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
        ExpectLegible(std::string("far parts, ") + c.name);
        EXPECT_EQ(Chains(), c.chains) << c.name;
        all.CloseDrawing("no");
    }
}

TEST_F(WorkshopDrawings, TellWhereAllPiecesLieInTheGrid) {
    Grid({"0 6000 6000", "0", "0"}, {"1 2 3", "A"});
    beam = Beam({150, 80, 0}, {5800, 80, 0});
    Beam({6150, 80, 0}, {11800, 80, 0});
    Number();
    Set([](drDrawing_s& d) { d.dimensioning.GridToPartEnds = d.dimensioning.GridToCenterline = 1; });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    const auto chains = [&] {
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        ExpectLegible("in the grid");
        const Lines_t found = Chains();
        all.CloseDrawing("no");
        return found;
    };
    EXPECT_EQ(chains(), (Lines_t{"150 1 5650 200 2", "80 A", "300"}));
    const auto moveLine = [](const char* name, double by) {
        for (const int id : model::store::Db(1).Ids(DB_PLANE))
            Edit<db_plane_s>(id, [&](db_plane_s& plane) {
                for (Vector_c& p : plane.p) p.x += plane.name == name ? by : 0;
            });
    };
    EXPECT_EQ(Status(drawing), CHANGE_NONE);
    Grid({"50000", "50000", "50000"}, {"4", "B", "roof"});
    EXPECT_EQ(Status(drawing), CHANGE_NONE) << "a line that is far away";
    moveLine("1", -50);
    EXPECT_EQ(Status(drawing), CHANGE_PARTS);
}

// Dimensions that are placed freely have to respect their own properties: a fixed one doesn't
// move, one with a least distance goes out to it, and one that is allowed on the other side only
// goes there.
TEST_F(WorkshopDrawings, FreeLinesStandWhereTheirPropertiesWantThem) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    Holes(beam, {300, 0, 0}, {1, 0, 0}, {0, 1, 0}, "110 110", "0", 18);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    struct Line_s {
        int set = 0;
        double up = 0, distance = 0;
    };
    // Finds the chain of the holes by its number of dimensions, the four of 300 110 110 2480. With
    // a function it changes all four before telling where the line is now; without one it only
    // reads.
    const auto lineOf = [&](const std::function<void(drDimension_s&)>& change) {  // of the holes
        Line_s line;
        for (const int set : all.GetObjectIds(GR_O_DIM_SET))
            for (const int id : all.GetMembers(set).size() == 4 ? all.GetMembers(set) : Ids_t()) {
                const auto object = all.GetDimension(id);
                if (change) {
                    change(object->Dimension());
                    object->Modify();
                }
                line = {set, object->Dimension().direction.y, object->Dimension().distance};
            }
        return line;
    };
    const Line_s before = lineOf({});
    ASSERT_GT(before.up, 0);
    // The set is addressed by the id from the first reading, since the chain may move to the other
    // side but remains the same object.
    const auto place = [&] { return all.FreePlace(false, {{before.set, 0, GR_O_DIM_SET}}); };
    lineOf([](drDimension_s& d) {
        d.placing.min = 40;
        d.placing.mode = 1;
    });
    EXPECT_FALSE(place()) << "it is fixed";
    EXPECT_EQ(lineOf({}).distance, before.distance);
    lineOf([](drDimension_s& d) { d.placing.mode = 0; });
    EXPECT_TRUE(place());
    EXPECT_GE(lineOf({}).distance, 40);
    lineOf([](drDimension_s& d) {
        d.sides = 2;
        d.placing.min = 5;
    });
    EXPECT_TRUE(place());
    EXPECT_LT(lineOf({}).up, 0);
    ExpectLegible("free lines");
}

// A pour break is an upright face between two castings. Seen from above it is one line, its upper
// edge of 3000, which is 60 mm on paper at 1:50.
TEST_F(WorkshopDrawings, PlansShowWhereConcreteIsDivided) {
    db_pour_break_s across;
    // Four corners in order, the lower edge first, and one face that names them by their index.
    across.vertices = {{1000, 0, -200}, {1000, 3000, -200}, {1000, 3000, 0}, {1000, 0, 0}};
    across.faces = {{{0, 1, 2, 3}}};
    ASSERT_TRUE(model::store::Db(1).Insert(across));
    Commit();
    ASSERT_TRUE(all.OpenDrawing(MakePlan(50), 0));
    const Ids_t shown = all.GetObjectIds(GR_O_DRAWING_PART);
    ASSERT_EQ(shown.size(), 1u);
    std::vector<double> lengths;
    grprForEach(*drawModelObject(*all.GetObjectById(shown[0])), [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
        if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
            lengths.push_back(geometry::Distance(line->m_Start, line->m_End));
    });
    ASSERT_EQ(lengths.size(), 1u) << "its upper edge";
    EXPECT_NEAR(lengths[0], 60, 0.01);
}

// Everything on the drawing is moved a little by hand and a note is added. Then two holes are
// drilled into the stiffener: their mark has to appear, and nothing that the user placed may move.
TEST_F(WorkshopDrawings, AreOnlyChangedWhereTheModelIs) {
    MakeReferenceBeam();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    std::map<int, Vector_c> places;  // on paper, where the user put them
    // The place of an object on paper, whatever its kind. A dimension has no single point, so its
    // distance is put into x and all kinds can be compared in the same way.
    const auto placeOf = [&](int id) {
        drMark_s mark;
        drText_s text;
        drDimension_s dimension;
        const drawings::ViewScope scope(all.GetViewOfObject(id));
        if (all.ReadRecord(id, mark)) return all.ProjectPoint(mark.position);
        if (all.ReadRecord(id, text)) return all.ProjectPoint(text.position);
        EXPECT_TRUE(all.ReadRecord(id, dimension)) << "it is there";
        return Vector_c{dimension.distance, 0, 0};
    };
    for (const int type : {GR_O_MARK, GR_O_DIMENSION})
        for (const int id : all.GetObjectIds(type)) {
            drMark_s mark;
            drDimension_s dimension;
            if (all.ReadRecord(id, mark)) {
                mark.position += Vector_c{70, 130, 0};
                all.WriteRecord(mark);
            }
            if (all.ReadRecord(id, dimension)) {
                dimension.distance += 3;
                all.WriteRecord(dimension);
            }
            // Read back after writing rather than computed, so the comparison starts from what the
            // drawing really holds.
            places[id] = placeOf(id);
        }
    const auto note = all.GetText(0, all.GetWorldOfView(all.GetViews().front()));
    note->SetText("Paint last");
    note->SetPosition({500, 400, 0});
    ASSERT_TRUE(note->Insert());
    places[note->GetId()] = placeOf(note->GetId());
    ASSERT_TRUE(all.CloseDrawing("save"));

    Holes(stiffener, {2000, 0, 40}, {0, 1, 0}, {0, 0, 1}, "100", "0", 14);
    Number();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Words(GR_O_MARK).count("2 Ø14"), 1u);
    for (const auto& [id, place] : places) EXPECT_LT(geometry::Distance(placeOf(id), place), 0.01) << id;
}

// Grid lines can be switched on for a drawing and then off and on for one view with a colour of
// its own. Once they are shown, the place of the beam matters.
TEST_F(WorkshopDrawings, ShowTheGridWhereItIsWanted) {
    db_grid_s grid = Grid({"0 5000", "0", "0"}, {"1 2", "A", "+0"});
    beam = Beam({0, 0, 0}, {6000, 0, 0});
    Number();
    Set([](drDrawing_s& d) { d.grid.grid_on = 1; });
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    Commit();
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    ExpectLegible("with grid");
    // The grid has a level as well, but a view from above sees it edge on as a plane and doesn't
    // show it.
    const Lines_t lines{"1", "2", "A"};  // seen from above
    EXPECT_EQ(Words(GR_O_GRID_LINE), lines);
    const auto show = [&](int isShown) {
        const auto view = all.GetViewObject(all.GetViews().front(), 0);
        drGridSet_s settings = view->Fields().grid;
        settings.grid_on = isShown;
        settings.line_colour = 160;
        view->Fields().grid = settings;
        EXPECT_TRUE(view->Modify());
    };
    show(0);
    EXPECT_EQ(Words(GR_O_GRID_LINE), Lines_t());
    show(1);
    EXPECT_EQ(Words(GR_O_GRID_LINE), lines);
    drGridLine_s line;
    ASSERT_TRUE(all.ReadRecord(all.GetObjectIds(GR_O_GRID_LINE).front(), line));
    EXPECT_EQ(line.line_colour, 160);
    ASSERT_TRUE(all.CloseDrawing("no"));
    // Both ends are moved by 100, so the beam itself is the same and another drawing of it would
    // stay valid. This one shows how it lies among the lines.
    MoveEnds(beam, {100, 0, 0}, {100, 0, 0});
    EXPECT_EQ(Status(drawing), CHANGE_PARTS) << "its place among the lines";
}

// The user has coloured one grid line, pulled its end, deleted another and moved the dimensions.
// Then a line moves in the model, and the update has to bring the new distances without touching
// any of that.
TEST_F(WorkshopDrawings, AGridKeepsWhatTheUserMadeOfIt) {
    Grid({"0 6000 7200", "0 5000 1000", "0"}, {"1 2 3", "A B C"});
    beam = Beam({0, 0, 0}, {13200, 0, 0});
    Beam({0, 6000, 0}, {13200, 6000, 0});
    Number();
    const int plan = MakePlan(50);
    Commit();
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    for (const int id : all.GetObjectIds(GR_O_GRID_LINE)) {
        drGridLine_s line;
        ASSERT_TRUE(all.ReadRecord(id, line));
        if (line.text == "2") {
            line.line_colour = 160;
            line.pulled[0] = {5, -5, 0};
            all.WriteRecord(line);
        }
        if (line.text == "B") all.DeleteObjectById(id);
    }
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        ASSERT_TRUE(all.ReadRecord(id, d));
        d.distance += 7;
        all.WriteRecord(d);
    }
    const Lines_t chains = Chains();
    drDimension_s before, after;
    ASSERT_TRUE(all.ReadRecord(all.GetObjectIds(GR_O_DIMENSION).front(), before));
    ASSERT_TRUE(all.CloseDrawing("save"));
    for (const int id : model::store::Db(1).Ids(DB_PLANE))
        Edit<db_plane_s>(id, [](db_plane_s& plane) {
            for (Vector_c& p : plane.p) p.x += plane.name == "2" ? 200 : 0;
        });
    ASSERT_TRUE(Update(plan));
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "3", "A", "C"}));
    EXPECT_EQ(Chains().count("6200 7000"), 1u) << testing::PrintToString(Chains());
    ASSERT_TRUE(all.ReadRecord(before.id, after));
    EXPECT_EQ(after.distance, before.distance);
    for (const int id : all.GetObjectIds(GR_O_GRID_LINE)) {
        drGridLine_s line;
        ASSERT_TRUE(all.ReadRecord(id, line));
        EXPECT_EQ(line.line_colour == 160, line.text == "2");
        EXPECT_EQ(line.pulled[0] == Vector_c(), line.text != "2");
    }
}

// Bent parts need the length of each leg, measured to the outside or to the axis, and the angle at
// each bend. The three cases are a folded plate, a cranked beam and a handrail of pipe.
TEST_F(WorkshopDrawings, TellWhereBeamsAreBent) {
    db_part_s part;
    part.profile = "PL10*150";
    part.material = "S235JR";
    part.name = "BENT";
    // The plate is 10 thick and its middle goes up by 400, so the height over all is 410. Between
    // the legs of 300 the upright one takes 5 to both sides: 295 10 295.
    const int plate = library->CreatePolybeam(part, {{0, 0, 0}, {300, 0, 0}, {300, 0, 400}, {600, 0, 400}});
    part.profile = "IPE200";
    // The second leg climbs 1000 on 2500, which is 21.8 degrees, told as 180 - 21.8 = 158.2. The
    // section is 100 wide in the plane of the bend, so its slanting end reaches 50 · sin 21.8° =
    // 18.6 beyond 5000.
    const int cranked = library->CreatePolybeam(part, {{0, 3000, 0}, {2500, 3000, 0}, {5000, 3000, 1000}});
    part.profile = "CHS42.4*3.2";
    // The pipe's radius is 21.2, so legs that are measured over the outside get that much more:
    // 1600 becomes 1621.2, and 4000 with a radius on both sides 4042.4.
    const int rail = library->CreatePolybeam(part, {{1100, 6000, 0}, {0, 6000, 0}, {0, 10000, 0}, {1600, 10000, 0}});
    Number();
    const struct {
        int part;
        Lines_t chains;
    } cases[] = {{plate, {"600", "150", "410", "295 10 295", "90°", "90°"}},
                 {cranked, {"200", "5018.6", "1096.4", "2500 2518.6", "4981.5 37.1", "92.8 1003.6", "1046.4 50", "158.2°"}},
                 {rail, {"1100", "1621.2", "21.2 1600", "21.2 4000 21.2", "4042.4", "90°", "90°"}}};
    for (const auto& c : cases) {
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, c.part), 0));
        ExpectLegible("bent");
        EXPECT_EQ(Chains(), c.chains);
        all.CloseDrawing("no");
    }
}

// Three distances of 120, 50 and 120 at 1:15 are 8, 3.3 and 8 mm on paper. The outer two have room
// for their figures, which must stay in the middle and not be pushed outwards by the narrow one
// between them.
TEST_F(WorkshopDrawings, FiguresThatFitStayOverWhatTheyMeasure) {  // and off the flanges
    Draw("G   [1]", [&] {
        const int world = AddView({0, 0, 0}, 15);
        std::vector<Feature_s> points;
        for (const int at : {0, 120, 170, 290}) points.push_back({0, 0, {0, double(at), 0}});
        const int set = tiedSet(world, points, {1, 0, 0}, 10, {});
        const ViewMap_c map(*state().current->View(world));
        const Ids_t members = all.GetMembers(set);
        ASSERT_EQ(members.size(), 3u);
        for (const int id : {members.front(), members.back()}) {
            const Rect_s figure = textsOf(id).front();
            const auto* d = state().current->store.Get<drDimension_s>(id);
            EXPECT_NEAR((figure.y0 + figure.y1) / 2, (map.ToPaper(d->points[0]).y + map.ToPaper(d->points[1]).y) / 2, 0.1);
        }
    });
}

// The outer distances of 50 are too narrow at 1:15, so their figures go beyond the ends of the
// chain. There the extension lines of the next chain pass at 0 and 490, and the figures must not
// stand on them.
TEST_F(WorkshopDrawings, FiguresBeyondTheirChainKeepOffTheLinesOfTheNextOne) {
    Draw("G   [1]", [&] {
        const int world = AddView({0, 0, 0}, 15);
        const auto chain = [world](std::initializer_list<double> places, double distance) {
            std::vector<Feature_s> points;
            for (const double at : places) points.push_back({0, 0, {0, at, 0}});
            return tiedSet(world, points, {1, 0, 0}, distance, {});
        };
        const int holes = chain({50, 100, 390, 440}, 10);
        chain({0, 100, 390, 490}, 20);
        const ViewMap_c map(*state().current->View(world));
        const Ids_t members = all.GetMembers(holes);
        for (const auto& [id, edge] : {std::pair(members.front(), 0.0), {members.back(), 490.0}}) {
            // Reduced by half a millimetre, so a line that only touches the border of the figure
            // is allowed.
            const Rect_s figure = textsOf(id).front().Grown(-0.5);
            const double line = map.ToPaper({0, edge, 0}).y;
            EXPECT_TRUE(line < figure.y0 || line > figure.y1) << edge;
        }
    });
}

// Compares two ways to know which places are taken by figures: one that is kept up to date while
// chains are added and deleted, and one that is worked out from the drawing each time. After every
// step both have to agree.
TEST_F(WorkshopDrawings, KnowWhatIsTakenWhileChainsComeAndGo) {
    Draw("G   [1]", [&] {
        const int world = AddView({0, 0, 0}, 10);
        ChainTexts_c chains(*state().current->View(world));
        // Sorts the rectangles as plain lists of numbers. Only sorted lists can be compared
        // without regard to order, and the test for inclusion below requires it as well.
        const auto inOrder = [](const std::vector<Rect_s>& rects) {
            std::vector<std::array<double, 4>> list;
            for (const Rect_s& r : rects) list.push_back({r.x0, r.y0, r.x1, r.y1});
            std::ranges::sort(list);
            return list;
        };
        std::vector<int> sets;
        int moved = 0;
        for (int i = 0; i < 40; ++i) {  // their extension lines run through the figures of those nearer to the parts
            // Two of three chains run along x and stand above, the third runs along y and changes
            // between right and left. The direction along the chain is the upward one turned by 90
            // degrees.
            const Vector_c up = i % 3 ? Vector_c{0, 1, 0} : Vector_c{i % 2 ? 1.0 : -1.0, 0, 0}, along{up.y, -up.x, 0};
            std::vector<Feature_s> points;
            // The points are spread without chance, so each run is the same. For i = 1 they lie at
            // 0, 37, 453 and 1000.
            for (const int at : {0, 37 * i % 400, 400 + 53 * i % 500, 1000}) points.push_back({0, 0, along * at});
            drDimension_s pattern;
            pattern.combine = i % 5 == 0;
            const auto before = inOrder(takenIn(world));
            sets.push_back(tiedSet(world, points, up, 10 + 17 * i % 90, pattern));
            // Every seventh round an earlier chain is deleted: after round 6 the one with index 3,
            // after round 13 that with index 6. None is deleted twice.
            if (i % 7 == 6) all.DeleteObjectById(sets[size_t(i / 2)]);
            const auto now = inOrder(takenIn(world));
            // Counts the rounds in which a rectangle from before is no longer there. If figures
            // never moved the comparison would be too easy, so more than ten such rounds are asked
            // for.
            moved += !std::ranges::includes(now, before);
            ASSERT_EQ(inOrder(chains.Taken(DR_COVER_DIMENSION_TEXT)), now) << "after chain " << i;
        }
        EXPECT_GT(moved, 10) << "figures step aside";
    });
}

// A plan with 180 beams at 1:500 has no room for all marks. Some may be left out, but none may be
// put far from its beam; at 1:50 all have to be there. Bolts are drawn only where they would be
// more than a dot.
TEST_F(WorkshopDrawings, MarksOfAPlantStayAtTheirBeamsWhereNoRoomIs) {  // bolts and their holes are less than dots there
    constexpr int rows = 30;
    int beam = 0;
    for (int i = 0; i < 6 * rows; ++i) {  // equal ones would share a mark
        // Six beams in a row and thirty rows. The lengths grow by 5 from beam to beam, as beams of
        // the same mark could be told by one mark together.
        const Vector_c start{i % 6 * 5000., i / 6 * 1000., 0};
        beam = Beam(start, start + Vector_c{4000. + 5 * i, 0, 0}, "IPE200");
    }
    const int plate = Plate("PL10", {{24900, 28950, 0}, {24900, 29050, 0}, {25200, 29050, 0}, {25200, 28950, 0}});
    Edit<db_bolt_s>(Holes(beam, {29000, 29000, 0}, {1, 0, 0}, {0, 1, 0}, "70", "0", 22), [&](db_bolt_s& bolts) {
        bolts.structure = 0;
        bolts.parts.push_back(plate);
    });
    Commit();
    Number();
    Commit();
    for (const double scale : {500., 50.}) {
        const int plan = MakePlan(scale);
        ASSERT_TRUE(all.OpenDrawing(plan, 0));
        const Ids_t marks = all.GetObjectIds(GR_O_MARK);
        if (scale < 100)
            EXPECT_GE(marks.size(), size_t(6 * rows));
        else
            EXPECT_LT(marks.size(), size_t(6 * rows)) << "they would lie on each other";
        for (const int id : marks) {
            const auto& mark = *state().current->store.Get<drMark_s>(id);
            // Taken from the tip to the text and divided by the scale, so the limit of 45 is in
            // millimetres on paper for both scales.
            const Vector_c away = mark.position - mark.base.point;
            ASSERT_LT(std::hypot(away.x, away.y) / scale, 45) << "1:" << scale << ", " << mark.shown;
        }
        size_t bolts = 0;
        for (const int id : all.GetObjectIds(GR_O_DRAWING_PART))
            if (const auto* part = state().current->store.Get<drPart_s>(id); part->kind == GR_K_BOLT)
                bolts += all.CreatePresentation(*all.GetObjectById(id)) != nullptr;
        // A hole of 22 is 0.44 mm wide at 1:50 and 0.04 mm at 1:500, so the bolts have a picture
        // in the first case and none in the second.
        EXPECT_EQ(bolts, scale < 100 ? 1u : 0u);
        all.CloseDrawing("no");
        all.DeleteDrawing(plan);
    }
}

// One group rule covers a floor with an opening and a stair that comes up through it. The plan has
// to set out the edges of the floor, those of the opening and the place where the stair ends.
TEST_F(WorkshopDrawings, PlansSetOutOpeningsFloorsAndStairs) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C25/30";
    slab.name = "SLAB";
    const int floor = library->CreatePlate(slab, {{-200, -200, 0}, {6200, -200, 0}, {6200, 5200, 0}, {-200, 5200, 0}});
    db_part_s cut;
    cut.profile = "PL1000";
    library->CreatePolygonCut(cut, floor, {{1500, 1000, 0}, {2500, 1000, 0}, {2500, 3000, 0}, {1500, 3000, 0}});
    // It climbs 3300 over 4000, so its axis comes up to -500 at 1000 + 2500 / 0.825 = 4030. This
    // is where the plan begins to show it, and where the last check expects the measuring point.
    const int stringer = Beam({1000, 4000, -3000}, {5000, 4000, 300}, "PL200*10");
    // Takes the name of the floor so that the rule for that group applies to the stair as well.
    Edit<db_part_s>(stringer, [](db_part_s& part) { part.name = "SLAB"; });
    Commit();
    Number();
    Set([this](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"SLAB", 3, 0, 0, ""}}));
    });
    const int plan = MakePlan(50);
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    std::set<long> across, up;
    double stair = 0;
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
        const auto& d = *state().current->store.Get<drDimension_s>(id);
        const bool isLevel = std::abs(d.direction.y) > 0.5;
        // A dimension whose lines go up or down measures along x, the others along y. The one
        // matching coordinate of each point goes into the set for that direction, where points
        // used twice count once.
        for (const Vector_c& p : d.points) (isLevel ? across : up).insert(std::lround(isLevel ? p.x : p.y));
        for (const Vector_c& p : d.points) stair = std::lround(p.y) == 4000 ? p.x : stair;
    }
    EXPECT_EQ(across, (std::set<long>{-200, 0, 1500, 2500, 5000, 6000, 6200})) << "the stair ends at 5000";
    EXPECT_EQ(up, (std::set<long>{-200, 0, 1000, 3000, 4000, 5000, 5200}));
    EXPECT_NEAR(stair, 4030, 10) << "measured where the plan shows it";
}

// The 200 beams would fit on the sheet at 1:50, but their marks would not. Of the given scales the
// program has to choose the one at which the marks can be read and the views still fit, which is
// 20.
TEST_F(WorkshopDrawings, APlanTakesTheSheetOnWhichItsMarksCanBeRead) {
    for (int i = 0; i < 200; ++i) {
        // Ten beams in a row, 600 apart, and twenty rows with 300 between them. With lengths from
        // 300 to 499 no two are equal, so each needs its own mark. At 1:20 the field is about 295
        // mm wide.
        const Vector_c start{i % 10 * 600., i / 10 * 300., 0};
        Beam(start, start + Vector_c{300. + i, 0, 0}, "IPE80");
    }
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) {
        d.layout.autoscale = 1;
        d.layout.view_scales = "5 10 20 50 1000";
        d.layout.als_width = 420;  // larger sheets are for what needs them
        d.layout.als_height = 297;
    });
    const int plan = MakePlan(5);
    ASSERT_TRUE(all.OpenDrawing(plan, 0));
    EXPECT_EQ(state().current->ViewById(all.GetViews().at(0))->scale, 20) << "it would fit at 1:50 on A3";
    EXPECT_TRUE(all.GetViewsBeyondSheet().empty());
}

// At 1:1000 there is no room for marks and the dimensions of single beams, so they are left out.
// When the user gives the view a larger scale, they have to appear without a new drawing being
// made.
TEST_F(WorkshopDrawings, AnOverviewGetsItsMarksAndDimensionsAtALargerScale) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    for (const double y : {500, 4500})
        Edit<db_part_s>(Beam({0, y, 0}, {y + 500, y, 0}, "IPE200"), [](db_part_s& part) { part.name = "JOIST"; });
    Commit();
    Number();
    Commit();
    Set([this](drDrawing_s& d) {
        d.object_dimensioning.GridLineDims = 1;
        d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"JOIST", 3, 0, 0, ""}}));
    });
    ASSERT_TRUE(all.OpenDrawing(MakePlan(1000), 0));
    const auto count = [&] { return std::pair(all.GetObjectIds(GR_O_MARK).size(), all.GetObjectIds(GR_O_DIM_SET).size()); };
    // The numbers at the small scale: no marks, and the sets that the grid has even there. At 1:50
    // both beams get their mark, and one more set tells where they lie.
    const auto before = count();
    EXPECT_EQ(before.first, 0u);
    const auto view = all.GetViewObject(all.GetViews().at(0), 0);
    view->Fields().scale = 50;
    EXPECT_TRUE(view->Modify());
    EXPECT_EQ(count(), std::pair(size_t(2), before.second + 1));
}

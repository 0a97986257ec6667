// What views add to their parts or leave out, and what stays away once the user has deleted it.

#include <gtest/gtest.h>

#include "corpa/records/part.h"
#include "plana/making/making.h"
#include "plana/making/untangle.h"
#include "plana/state.h"
#include "workshop_fixture.h"

using namespace drawings;

namespace {

// Counts what a part is drawn with in the front view, so that a test can compare the drawing with
// and without a setting. PiecesWith makes a new drawing for each setting and PiecesOf takes the
// counts from the open one. The member beam has to be set first, since the drawing is made of its
// assembly.
struct Signs : WorkshopDrawings {
    // Whatever is neither a line nor a text counts as an area. The comparison is generated so that
    // whole results can be compared at once.
    struct Pieces_s {
        size_t lines = 0, areas = 0, texts = 0;
        bool operator==(const Pieces_s&) const = default;
    };
    Pieces_s PiecesOf(int part) {  // in the front view
        Pieces_s pieces;
        drView_s front;
        drPart_s drawn;
        // A part that the front view does not show gives three zeros, not a failure.
        if (!all.ReadRecord(all.GetViews().front(), front) || !all.ReadPartRecord(part, front.world, drawn)) return pieces;
        grprForEach(*all.CreatePresentation(*all.GetObjectById(drawn.id)), [&](const grprPrimitive_c& piece, auto*) {
            if (dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
                ++pieces.lines;
            else
                ++(dynamic_cast<const grprTextPrimitive_ci*>(&piece) ? pieces.texts : pieces.areas);
        });
        return pieces;
    }
    // The settings have to be in place before the drawing is made. It is closed without saving, so
    // one call leaves no changes in a drawing for the next. A part of 0 stands for the beam
    // itself.
    Pieces_s PiecesWith(uint32_t wanted, int part = 0) {  // settings of main parts, as drPartClass_s has them
        Set([&](drDrawing_s& d) { d.parts.classes.classes[0] = wanted; });
        EXPECT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
        const Pieces_s pieces = PiecesOf(part ? part : beam);
        all.CloseDrawing("no");
        return pieces;
    }
};

}  // namespace

TEST_F(Signs, AreDrawnWhereTheyAreWanted) {
    beam = Beam({0, 0, 0}, {600, 0, 0});  // north is up
    db_chamfer_s chamfer;
    chamfer.part = beam;
    chamfer.start = {0, 150, 75};
    chamfer.end = {600, 150, 75};
    chamfer.x = chamfer.y = 5;
    // The chamfer goes straight into the store, and its id is needed below to count its own
    // pieces.
    ASSERT_TRUE(model::store::Db(1).Insert(chamfer));
    const int rib = Plate("PL10", {{300, -139, 4}, {300, -139, 70}, {300, 139, 70}, {300, 139, 4}});
    Weld(beam, rib, 4, false);
    // The handler is kept by the library and holds this, so it has to be replaced before the test
    // ends. For parts other than the beam the first point is moved to 1000 in z, far away from
    // them.
    library->SetMarkPointHandlers(
        [this](int part, std::vector<Vector_c>& points) {
            points = {{100, 0, part == beam ? 3.55 : 1e3}, {200, 0, -3.55}};  // the second one on the other side of the web
            return 2;
        },
        {});
    Number();
    // The other counts are compared with this one, so the cases do not depend on how many lines
    // the beam itself has.
    const Pieces_s plain = PiecesWith(0);
    const struct {
        const char* name;
        uint32_t wanted;
        size_t lines, areas, texts;  // more than without
    } cases[] = {{"north", 2, 1, 1, 1}, {"pop marks", 0x2000, 2, 0, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(PiecesWith(c.wanted), (Pieces_s{plain.lines + c.lines, plain.areas + c.areas, plain.texts + c.texts})) << c.name;
    // The beam must be unchanged by this setting, while the chamfer, asked for by its own id,
    // shows one line.
    EXPECT_EQ(PiecesWith(0x4000), plain) << "a chamfer draws its inner line itself, in its own colour";
    EXPECT_EQ(PiecesWith(0x4000, chamfer.id).lines, 1u);
    library->SetMarkPointHandlers([](int, std::vector<Vector_c>&) { return 0; }, {});  // other tests have none
}

// One drawing stands for two beams with the same number. It may show north only if both lie the
// same way, since it would be wrong for one of them otherwise.
TEST_F(Signs, NorthIsToldOfPiecesThatAllLieAlike) {
    const struct {
        const char* plate;
        double side;  // of the second piece's rib: on the other one it is the first piece turned round
        size_t signs;
    } cases[] = {{"PL10", 1, 1}, {"PL12", -1, 0}};
    std::vector<int> beams;
    double y = 0;
    // Each case adds two beams, so case i has the indexes 2 * i and 2 * i + 1. They lie 1000 apart
    // in y, and the different plate thickness keeps the two cases from sharing a number.
    for (const auto& c : cases)
        for (const double side : {1.0, c.side}) {
            const int one = Beam({0, y, 0}, {600, y, 0});
            const int rib = Plate(c.plate, {{300, y + 4 * side, -130}, {300, y + 70 * side, -130}, {300, y + 70 * side, 130}});
            Weld(one, rib, 4, false);
            beams.push_back(one);
            y += 1000;
        }
    Number();
    for (size_t i = 0; i < std::size(cases); ++i) {
        beam = beams[2 * i];
        // Both pieces must have got the same number, or the drawing would speak for one beam alone
        // and the case would test nothing.
        ASSERT_EQ(all.GetPositionText(beam, 1), all.GetPositionText(beams[2 * i + 1], 1));
        EXPECT_EQ(PiecesWith(2).texts - PiecesWith(0).texts, cases[i].signs) << cases[i].plate;
    }
}

TEST_F(Signs, TellWhereAPlateIsWeldedOrBolted) {
    beam = Beam({0, 0, 0}, {600, 0, 0});
    const int end = Plate("PL20", {{610, -75, -75}, {610, -75, 75}, {610, 150, 75}, {610, 150, -75}});
    Weld(beam, end, 6, true);
    // The cleat is 10 thick and centred at -5, so it lies against the beam's start. It is held by
    // bolts alone, whereas the plate at the other end is held by a weld alone.
    const int cleat = Plate("PL10", {{-5, -80, -50}, {-5, -80, 50}, {-5, 80, 50}, {-5, 80, -50}});
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 22;
    bolts.standard = "7990";
    bolts.distX = "60";
    bolts.distY = "0";
    bolts.shape = 1;
    bolts.structure = 0x3e;
    bolts.assemblyType = bolts.connectAssemblies = 1;
    bolts.cutLength = 60;
    // The bolts are placed in a system on the outer face of the cleat, at x = -10, with its axes
    // along y and z. The bolts then run along the beam.
    const geometry::SystemScope face(geometry::CoordinateSystem({-10, -30, 0}, {0, 1, 0}, {0, 0, 1}));
    library->CreateBolts(bolts, {beam, cleat}, {}, {60, 0, 0});
    // The first scope lasts to the end of the test, so a second one on top of it brings back the
    // global system for the numbering and the drawings.
    const geometry::SystemScope global{geoTransformation_t()};
    Number();
    for (const auto& [plate, marks] : {std::pair(end, 1u), {cleat, 1u}, {beam, 0u}}) {
        size_t areas[2];
        // The flag is both the index of the count and the factor for the setting 8. The difference
        // of the two counts is what the setting adds: one area on each attached plate, none on the
        // beam.
        for (const uint32_t isWanted : {0u, 1u}) {
            Set([&](drDrawing_s& d) { d.parts.classes.classes[0] = 8 * isWanted; });
            ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
            areas[isWanted] = PiecesOf(plate).areas;
            all.CloseDrawing("no");
        }
        EXPECT_EQ(areas[1] - areas[0], marks) << plate;
    }
}

TEST_F(Signs, TheInsideOfATubeCanBeLeftOut) {
    beam = Beam({0, 0, 0}, {400, 0, 0}, "SHS100*5");
    Number();
    // In this test the name all is a count of lines and hides the member with the drawings.
    // Setting 0x40 drops two lines, those of the inner faces of the walls.
    const size_t all = PiecesWith(0).lines, outside = PiecesWith(0x40).lines;
    EXPECT_EQ(all - outside, 2u);
}

TEST_F(Signs, MarksThatWereDeletedStayAway) {
    MakeReferenceBeam();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const size_t marks = all.GetObjectIds(GR_O_MARK).size(), welds = all.GetObjectIds(GR_O_WELD).size();
    all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front());
    all.DeleteObjectById(all.GetObjectIds(GR_O_WELD).front());
    // This makes the marks of the open drawing anew, which must not bring back the two that were
    // deleted.
    ASSERT_TRUE(all.ModifyDrawing(state().current->Properties(), DrawingCreation_i::MODIFY_DIMENSIONS));
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks - 1);
    EXPECT_EQ(all.GetObjectIds(GR_O_WELD).size(), welds - 1);
    // The deletion is stored here, before the drawing is closed without saving. The update below
    // then starts from a drawing that lacks the two marks.
    ASSERT_TRUE(all.SaveDrawing(drawing, 0));
    all.CloseDrawing("no");
    Edit<db_part_s>(stiffener, [](db_part_s& p) { p.profile = "PL12"; });
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks - 1) << "after an update";
    EXPECT_EQ(all.GetObjectIds(GR_O_WELD).size(), welds - 1);
}

TEST_F(Signs, MarksThatStandCrosswiseChangePlaces) {
    MakeReferenceBeam();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    const drView_s front = *state().current->ViewById(all.GetViews().front());
    const std::vector<int> marks = all.GetObjectIds(GR_O_MARK, front.world);
    ASSERT_GT(marks.size(), 1u);
    const std::vector<int> two{marks[0], marks[1]};
    // Puts the two marks at given places, while what they point to stays at x = 0 and x = 1000.
    // Both are copies of the first one with their own ids.
    const auto stand = [&](std::array<double, 2> places) {  // above what they point to
        for (const size_t i : {0, 1}) {
            drMark_s mark = *state().current->store.Get<drMark_s>(two[0]);  // of one size
            mark.id = two[i];
            mark.merged.clear();
            mark.base.point = {1000.0 * i, 0, 0};
            mark.position = {places[i], 1000, 0};
            state().current->store.Update(mark);
        }
    };
    // The first pair is crossed, each mark over the other's point, and has to be swapped. The
    // second is already in order and has to stay. Both end at 0 and 1000.
    for (const std::array<double, 2> places : {std::array{1000.0, 0.0}, {0.0, 1000.0}}) {
        stand(places);
        untangle(two, front);
        EXPECT_NEAR(state().current->store.Get<drMark_s>(two[0])->position.x, 0, 1e-6);
        EXPECT_NEAR(state().current->store.Get<drMark_s>(two[1])->position.x, 1000, 1e-6);
    }
}

TEST_F(Signs, AViewWhoseMarksAreTurnedOnStaysClearOfTheOthers) {
    MakeReferenceBeam();
    // The views start without marks and with few dimensions, so they need little room. Marks that
    // are turned on later then make each view grow towards its neighbours.
    Set([](drDrawing_s& d) {
        d.views.cre_front_view = d.views.cre_top_view = d.views.cre_bottom_view = d.views.cre_back_view = 2;
        d.part_mark.create = d.bolt_mark.create = d.weld_marks.create = 0;
        d.dimensioning = {};
        d.dimensioning.main_part_extrema = d.dimensioning.assembly_extrema = d.dimensioning.screw_main_internal =
            d.dimensioning.screw_sec_internal = d.dimensioning.main_part_shape = 0;
        d.dimensioning.pos_sec = 2;
    });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    for (const int id : all.GetViews()) {
        const auto view = all.GetViewObject(id, 0);
        drView_s& settings = view->Fields();
        settings.part_mark.value.create = settings.part_mark.value.in_all_views = 1;
        settings.bolt_mark.value.create = settings.bolt_mark.value.in_all_views = settings.weld_marks.value.create = 1;
        // The view has to stop following the drawing, whose marks are switched off, for its own
        // settings to count.
        settings.part_mark.follow = settings.bolt_mark.follow = settings.weld_marks.follow = false;
        ASSERT_TRUE(view->Modify());
        all.DispatchEvents();
        // The room is checked after each view and not just at the end, so a clash that a later
        // change happens to resolve is still found. The events have to be dispatched first.
        EXPECT_TRUE(viewsHaveRoom());
    }
    // If no marks had appeared, the views would not have grown and the checks above would pass for
    // nothing.
    EXPECT_FALSE(all.GetObjectIds(GR_O_MARK).empty());
}

TEST_F(Signs, AViewThatIsTurnedStaysClearOfTheOthers) {
    MakeReferenceBeam();
    Set([](drDrawing_s& d) { d.views.cre_front_view = d.views.cre_end_views = d.views.Create3dView = 2; });
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    const Vector_c front = state().current->ViewById(all.GetViews().front())->origin;
    for (const int id : all.GetViews())
        if (const auto view = all.GetViewObject(id, 0); view->Fields().view_type == GR_V_3D) {
            // The 3D view is put right on the front view and turned as well, so the two overlap
            // until the change is carried out.
            view->SetOrigin(front);
            view->Turn(0, 60);
            ASSERT_TRUE(view->Modify());
            all.DispatchEvents();
        }
    EXPECT_TRUE(viewsHaveRoom());
}

TEST_F(Signs, HolesInBothFlangesSaySo) {
    beam = Beam({0, 0, 0}, {600, 0, 0});
    const int bolts = Holes(beam, {200, 150, 0}, {1, 0, 0}, {0, 0, -1}, "80", "86", 22);
    // A length of 700 goes through the whole height of 300 and thus through both flanges. The
    // second group keeps its length and is expected to be marked without the addition.
    Edit<db_bolt_s>(bolts, [](db_bolt_s& b) { b.cutLength = 700; });
    Holes(beam, {450, 150, 0}, {1, 0, 0}, {0, 0, -1}, "0", "86", 18);
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, beam), 0));
    const Lines_t marks = Words(GR_O_MARK);
    // The mark counts the pattern seen from one side: two rows 80 apart with two holes each make
    // 4, not 8.
    EXPECT_EQ(marks.count("4 Ø22 albl_on_both_sides"), 1u) << testing::PrintToString(marks);
    EXPECT_EQ(marks.count("2 Ø18"), 1u) << testing::PrintToString(marks);
    all.CloseDrawing("no");

    const int tube = Beam({0, 900, 0}, {600, 900, 0}, "SHS100*5");  // seen from the front only
    const int before = Holes(tube, {100, 900, 50}, {1, 0, 0}, {0, 1, 0}, "80", "30", 14),
              behind = Holes(tube, {300, 900, -50}, {1, 0, 0}, {0, 1, 0}, "80", "30", 18);
    // With 20 the holes pass the wall of 5 but do not get to the opposite one, so each group
    // belongs to one side of the tube: z = 50 in front, z = -50 behind.
    for (const int holes : {before, behind}) Edit<db_bolt_s>(holes, [](db_bolt_s& b) { b.cutLength = 20; });
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, tube), 0));
    const Lines_t ofTube = Words(GR_O_MARK);
    EXPECT_EQ(ofTube.count("4 Ø14") + ofTube.count("4 Ø18 albl_on_the_far_side"), 2u) << testing::PrintToString(ofTube);
}

TEST_F(Signs, ACountersinkInASlopedLegSaysSo) {
    db_part_s part;
    part.profile = "PL10*150";
    part.material = "S235JR";
    part.place.rotation = 1;
    // The sloped leg goes 200 along and 150 up, so it is 250 long. The hole sits at its middle,
    // (400, 75), with its x axis along the leg.
    const int plate = library->CreatePolybeam(part, {{0, 0, 0}, {300, 0, 0}, {500, 150, 0}, {800, 150, 0}});
    const int holes = Holes(plate, {400, 75, 0}, {0.8, 0.6, 0}, {0, 0, 1}, "0", "0", 14);
    Edit<db_bolt_s>(holes, [](db_bolt_s& b) { b.standard = "10642-8.8"; });
    Number();
    // The result must not depend on whether an unfolded view is asked for.
    for (const bool isFlat : {false, true}) {
        Set([&](drDrawing_s& d) { d.views.Unfolded = isFlat; });
        ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, plate), 0));
        const Lines_t marks = Words(GR_O_MARK);
        EXPECT_TRUE(std::ranges::any_of(marks, [](const auto& mark) { return mark.starts_with("1 Ø14, albl_countersunk"); }))
            << isFlat << testing::PrintToString(marks);
        const Lines_t chains = Chains();
        // Flat, the plate is 300 + 250 + 300 = 850 long, and the hole in the middle divides it
        // into twice 425.
        EXPECT_GT(std::ranges::count(chains, "425 425"), 0) << isFlat << testing::PrintToString(chains);  // else flat beside its views
        all.CloseDrawing("no");
    }
}

TEST_F(Signs, BoltsSeenEndOnShowTheirHeadsAlone) {
    beam = Beam({0, 0, 0}, {600, 0, 0});
    // The plate is 10 thick around z = 8.55, so it lies from 3.55, the face of the web, to 13.55,
    // where the bolts' system has its origin.
    const int plate = Plate("PL10", {{100, -80, 8.55}, {300, -80, 8.55}, {300, 80, 8.55}, {100, 80, 8.55}});
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 22;
    bolts.standard = "7990";
    bolts.distX = "100";
    bolts.distY = "80";
    bolts.shape = 1;
    bolts.structure = 0x3e;
    bolts.assemblyType = bolts.connectAssemblies = 1;
    bolts.cutLength = 60;
    const geometry::SystemScope web(geometry::CoordinateSystem({150, 0, 13.55}, {1, 0, 0}, {0, 1, 0}));
    const int group = library->CreateBolts(bolts, {beam, plate}, {}, {100, 0, 0});
    const geometry::SystemScope global{geoTransformation_t()};
    Number();
    Set([](drDrawing_s&) {});
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("bolts");
    drView_s front;
    drPart_s drawn;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().front(), front) && all.ReadPartRecord(group, front.world, drawn));
    size_t visible = 0, dashed = 0;
    // A line type above 1 counts as hidden. The front view looks along the four bolts, so there
    // must be more than one visible piece for each on average, and nothing dashed from the parts
    // behind the plate.
    grprForEach(*all.CreatePresentation(*all.GetObjectById(drawn.id)),
                [&](const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci* pen) { ++(pen->m_LineType > 1 ? dashed : visible); });
    EXPECT_GT(visible, 4u);
    EXPECT_EQ(dashed, 0u);
}

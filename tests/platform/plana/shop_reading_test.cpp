// What a foreman would phone about: which end a view shows, how far a notch reaches, where north is.

#include <gtest/gtest.h>

#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_map.h"
#include "workshop_fixture.h"

using namespace drawings;

namespace {

// Adds to the workshop tests what a reader of the drawing looks for. Both helpers work on the
// member beam, so a test has to set it first, and EndNames needs an open drawing.
struct ReadInTheShop : WorkshopDrawings {
    int DrawingOfBeam() { return MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)); }
    Lines_t EndNames() {
        Lines_t names;
        for (const int id : all.GetViews())
            if (const drView_s& view = *state().current->ViewById(id); isEndView(view)) names.insert(view.name);
        return names;
    }
};

}  // namespace

TEST_F(ReadInTheShop, EndsThatDifferHaveNamesUntilTheUserTakesThemOff) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    int plate = 0;
    // The plates are 20 thick and centred 10 beyond the ends, so they touch the beam. After the
    // loop, plate is the one at 3010, which drill changes later.
    for (const double x : {-10.0, 3010.0}) {
        plate = Plate("PL20", {{x, -160, -80}, {x, -160, 80}, {x, 160, 80}, {x, 160, -80}});
        Weld(beam, plate, 6, true);
        Holes(plate, {x, -100, 0}, {0, 1, 0}, {0, 0, 1}, "200", "100", 22);
    }
    Commit();
    Number();
    const int drawing = DrawingOfBeam();
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(EndNames(), (Lines_t{"", ""})) << "both ends are alike";
    // The mark takes the letter A, so the names for the ends have to begin at B.
    drSectionMark_s moved;  // its section stands in another drawing
    // The view has to be read before MakeDrawing below turns to another drawing. For the same
    // reason the assembly drawing is opened again before the mark is inserted.
    moved.view = state().current->ViewById(all.GetViews().front())->world;
    moved.end = {0, 100, 0};
    moved.label_text = "A";
    moved.drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    ASSERT_TRUE(all.OpenDrawing(drawing, 0) && state().current->Insert(moved));
    ASSERT_TRUE(all.CloseDrawing("save"));

    // One more hole in the right plate alone makes the ends differ, and the update then has to
    // decide about their names anew.
    const auto drill = [&](double height) {
        Holes(plate, {3010, height, 0}, {0, 1, 0}, {0, 0, 1}, "0", "0", 14);
        Commit();
        Number();
        ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    };
    drill(-130);
    EXPECT_EQ(EndNames(), (Lines_t{"B", "C"}));
    ExpectLegible("ends with names");
    // The record is a copy, so the emptied name counts only once the store is updated with it.
    for (const int id : all.GetViews())
        if (drView_s view = *state().current->ViewById(id); isEndView(view)) {
            view.name.clear();
            state().current->store.Update(view);
        }
    ASSERT_TRUE(all.CloseDrawing("save"));
    drill(130);
    // The ends still differ, with a second extra hole in the same plate, but the names that the
    // user emptied must not come back.
    EXPECT_EQ(EndNames(), (Lines_t{"", ""}));
}

TEST_F(ReadInTheShop, NotchesAreToldByTheirEdgesAndOneRadius) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    // The cuts reach 100 past the beam's ends, so each notch is 100 long, and from 120 up to the
    // edge at 150 it is 30 deep. The corner is the index of the contour point that lies inside the
    // beam.
    for (const auto& [from, to, corner] : {std::tuple(-100.0, 100.0, 1), std::tuple(2900.0, 3100.0, 0)})  // into the root of the flange
        Edit<db_part_s>(Cut(beam, from, 120, to, 200), [corner](db_part_s& cut) {
            cut.contour[size_t(corner)].chamfer = 2;
            cut.contour[size_t(corner)].x = 10;
        });
    Cut(beam, -100, -200, 100, -120);
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(DrawingOfBeam(), 0));
    // The lower notch has a sharp corner, so only two radii are counted. The lengths are 100 +
    // 2800 + 100 = 3000 and the heights 30 + 240 + 30 = 300.
    EXPECT_EQ(Chains(), (Lines_t{"3000", "300", "100 2800 100", "30 240 30", "2x R 10"}));
}

TEST_F(ReadInTheShop, TheArrowToTheNorthMakesWayForFigures) {
    Set([](drDrawing_s& d) { d.parts.classes.classes[0] = 2; });
    beam = Beam({0, 0, 0}, {600, 0, 0});  // north is up
    Number();
    Commit();
    ASSERT_TRUE(all.OpenDrawing(DrawingOfBeam(), 0));
    const drView_s front = *state().current->ViewById(all.GetViews().front());
    const std::vector<Rect_s> before = signsIn(front);
    ASSERT_EQ(before.size(), 1u);
    // The third point lies three times the scale above the upper edge at 150, which keeps the
    // figure at the same distance on paper whatever scale the view got.
    const int set = all.CreateDimension(front.world, {{200, 150, 0}, {400, 150, 0}, {0, 150 + 3 * front.scale, 0}}, "x");
    const Rect_s figure = textsOf(all.GetMembers(set).front()).front(), now = signsIn(front).front();
    // Without this the last check would prove nothing: the figure has to fall on the arrow's old
    // place, so that only an arrow that moved stays clear of it.
    ASSERT_TRUE(before.front().Touches(figure));
    EXPECT_FALSE(now.Touches(figure));
}

TEST_F(ReadInTheShop, AStairIsToldByItsRisersAndItsWaist) {
    db_part_s stair;
    stair.profile = "1200";
    stair.material = "C30/37";
    std::vector<Vector_c> outline{{0, 0, 0}};
    const double slope = std::hypot(280, 175);
    // Each step adds two points, first up and then along: (0, 175), (280, 175), (280, 350) and so
    // on to (1120, 700).
    for (int step = 1; step <= 4; ++step)
        for (const double x : {(step - 1) * 280.0, step * 280.0}) outline.push_back({x, 0, step * 175.0});
    // The underside runs parallel to the line through the inner corners, 150 away from it at right
    // angles. With a slope length of 330.2 per step that is 176.9 straight down at the upper end
    // and 283 along the floor at the lower end.
    outline.insert(outline.end(), {{1120, 0, 700 - 150 * slope / 280}, {150 * slope / 175, 0, 0}});
    beam = library->CreatePlate(stair, outline);
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_CAST_UNIT, library->GetAssemblyOf(beam)), 0));
    const Lines_t chains = Chains();
    for (const char* chain : {"175 175 175 175", "280 280 280 280", "150"})
        EXPECT_EQ(chains.count(chain), 1u) << chain << testing::PrintToString(chains);
}

TEST_F(ReadInTheShop, DiagonalsAreSetByTheirLines) {
    beam = Beam({0, 0, 0}, {4000, 0, 0}, "SHS100*5");
    for (const int part : {Beam({0, 1000, 0}, {4000, 1000, 0}, "SHS100*5"), Beam({500, 50, 0}, {1700, 950, 0}, "SHS100*5")})
        Weld(beam, part, 5, true);
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(DrawingOfBeam(), 0));
    // The diagonal is placed by the ends of its axis, at 500 and 1700, and not by the corners of
    // the tube: 500 + 1200 + 2300 = 4000.
    EXPECT_EQ(Chains(), (Lines_t{"4000", "1100", "100", "100 900 100", "100 900", "500 1200 2300"}));
}

TEST_F(ReadInTheShop, ASkewedEndIsToldByItsOutermostPoints) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    // The plane holds the y direction and moves 30 in x for 100 in z. At the flange tips, 75 to
    // either side, the end therefore lies at 2877.5 and 2922.5, which are 45 apart, and the angle
    // is 16.7 degrees.
    const Vector_c end[3] = {{2900, 0, 0}, {2900, 100, 0}, {2930, 0, 100}};
    ASSERT_TRUE(library->CreateFitting(beam, end));
    Commit();
    Number();
    ASSERT_TRUE(all.OpenDrawing(DrawingOfBeam(), 0));
    EXPECT_EQ(Chains(), (Lines_t{"2922.5", "300", "150", "2877.5 45", "16.7°"}));
}

TEST_F(ReadInTheShop, APartThatGrowsStrikesNoMarkOut) {
    beam = Beam({0, 0, 0}, {3000, 0, 0}, "HEA200");
    Weld(beam, Plate("PL20", {{-10, -200, -200}, {-10, -200, 200}, {-10, 200, 200}, {-10, 200, -200}}), 6, true);
    Holes(beam, {2000, 60, 0}, {1, 0, 0}, {0, 1, 0}, "100", "0", 22);
    Commit();
    Number();
    const int drawing = DrawingOfBeam();
    Edit<db_part_s>(beam, [](db_part_s& part) { part.profile = "HEA260"; });
    Commit();
    Number();
    ASSERT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
    const drView_s& front = *state().current->ViewById(all.GetViews().front());
    // These are the outer edges of the HEA260, which is 250 high. The marks were placed around the
    // smaller HEA200, so the new edges could run through their texts.
    for (const double edge : {-125.0, 125.0}) {
        const Vector_c from = mapOf(front.world).ToPaper({0, edge, 0}), to = mapOf(front.world).ToPaper({3000, edge, 0});
        // The box of each text is made smaller by 0.5 on its sides, so an edge that just brushes
        // it is allowed.
        for (const int mark : all.GetObjectIds(GR_O_MARK, front.world))
            for (const Rect_s& text : textsOf(mark)) EXPECT_FALSE(text.Grown(-0.5).IsCrossedBy(from, to)) << all.GetModelObject(mark);
    }
}

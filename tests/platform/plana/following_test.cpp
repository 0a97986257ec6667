// What the dimensions of a drawing come to when the grid, the settings or the scale change after it was made.

#include "corpa/objects/magnets.h"
#include "corpa/records/grid.h"
#include "fundora/text.h"
#include "plana/commands/helpers.h"
#include "plana/dimension_line.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "workshop_fixture.h"

using namespace drawings;

namespace {

// The tests below change the model while the drawing is closed, bring the drawing up to date and
// compare its chains with the expected ones. A chain is written as its figures from point to
// point, separated by blanks, so "6000 200" has three points. Save closes the drawing, which it
// must be before the next Updated opens it again.
struct FollowingDrawings : WorkshopDrawings {
    // Shifts the planes of that name and adds a zero vector to the rest. Beams keep their places,
    // so a test can part a line from a beam that stood on it.
    static void MoveLine(const std::string& name, const Vector_c& by) {  // alone
        for (const int id : model::store::Db(1).Ids(DB_PLANE))
            Edit<db_plane_s>(id, [&](db_plane_s& plane) {
                for (Vector_c& p : plane.p) p += plane.name == name ? by : Vector_c();
            });
        Commit();
    }
    static void ChangeGrid(const std::string& x, const std::string& labels) {  // as its dialog does
        // A copy and not a reference, because FollowGrid compares the grid as it was with the
        // record that Edit has changed by then.
        const db_grid_s before = *model::store::Db(1).Get<db_grid_s>(model::store::Db(1).Ids(DB_RASTER).front());
        Edit<db_grid_s>(before.id, [&](db_grid_s& grid) {
            grid.coordinates[0] = x;
            grid.labels[0] = labels;
        });
        model::objects::FollowGrid(before, *model::store::Db(1).Get<db_grid_s>(before.id));
        Commit();
    }
    void Open(int drawing) { ASSERT_TRUE(all.OpenDrawing(drawing, 0)); }
    void Save() { ASSERT_TRUE(all.CloseDrawing("save")); }
    Lines_t Updated(int drawing, const std::string& picture) {  // its chains; it stays open
        // The drawing is opened only if the update has succeeded, and stays open for the caller to
        // read.
        EXPECT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
        ExpectLegible(picture);
        return Chains();
    }
    int World() { return all.GetWorldOfView(all.GetViews().front()); }
    // Gives the set its old points and the new one as bare coordinates, then marks it as kept. The
    // points are sorted by x, so this suits sets that measure along x.
    static void AddPoint(int set, const Vector_c& p) {  // as the user does it
        std::vector<Vector_c> points = pointsOfSet(set);
        points.push_back(p);
        std::ranges::sort(points, {}, &Vector_c::x);
        std::vector<Feature_s> free;
        for (const Vector_c& one : points) free.push_back({0, 0, one});
        giveSetPoints(set, free);
        keepSet(set);
    }
    void Round(size_t corner, double radius) {  // of the opening
        // The member opening must hold the identifier of a cut before this is called, and corner
        // counts the points of that cut's contour from zero.
        Edit<db_part_s>(opening, [&](db_part_s& part) {
            part.contour[corner].chamfer = 2;
            part.contour[corner].x = radius;
        });
    }
    // Has to come before the plan is made, since it changes the properties from which new drawings
    // are made. The rules are kept as a stored text, so the field takes the identifier that
    // StoreText answers.
    void DimensionGroups(int type) {
        Set([this, type](drDrawing_s& d) {
            d.dimensions.dim_type = type;
            d.object_dimensioning.GridLineDims = 1;
            d.object_dimensioning.rules = all.StoreText(0, all.FormatObjectGroupRules({{"BEAM", 1, 0, 0, ""}}));
        });
    }
};

}  // namespace

TEST_F(FollowingDrawings, RunningDimensionsCountFromALineThatHasMoved) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    for (const double x : {0, 1000, 6000}) Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Number();
    DimensionGroups(2);
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    ASSERT_TRUE(all.CreateGridDimensions(World()));
    // Of the sets that CreateGridDimensions has made and kept, the one that runs along y is
    // deleted. The other one becomes a running dimension with a point of the user's at 3000 and is
    // then turned round.
    for (const int id : all.GetObjectIds(GR_O_DIM_SET))
        if (isSetKept(id)) {
            drDimension_s d;
            ASSERT_TRUE(all.ReadRecord(all.GetMembers(id).front(), d));
            if (std::abs(d.points[1].x - d.points[0].x) < 1) {
                all.DeleteObjectById(id);
                continue;
            }
            d.sub_type = 2;
            all.WriteRecord(d);
            AddPoint(id, {3000, 500, 0});
            ASSERT_TRUE(all.FlipDimensionSet(id, nullptr));
        }
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "1000 6000", "3000 6000"}));
    Save();
    MoveLine("1", {500, 0, 0});
    EXPECT_EQ(Updated(plan, "running from a moved line"), (Lines_t{"5500", "5000", "500 1000 6000", "2500 5500"}));
}

// One flat is drawn and then gets a longer second leg, the other has that shape from the start.
// After the update both drawings must show the same chains and the same sections, so the second
// serves as the pattern and no figures need to be written down.
TEST_F(FollowingDrawings, ABentFlatIsCutAlongItsLegsAsInANewDrawing) {
    const auto drill = [&](int part, const Vector_c& from, const Vector_c& to) {
        // The group of holes is centred on the middle of the leg and runs along it, so it depends
        // on where the leg ends.
        return Holes(part, (from + to) / 2, geometry::Normalised(to - from), {0, 0, 1}, "100", "75", 13);
    };
    const auto flat = [&](const Vector_c& start, const Vector_c& end) {
        db_part_s part;
        part.profile = "PL8*160";
        part.material = "S235JR";
        part.place.rotation = 1;  // on its edge
        const Vector_c corner = start + Vector_c{800, -100, 0};
        const int id = library->CreatePolybeam(part, {start, corner, start + end});
        drill(id, start, corner);
        // The holes of the second leg are answered with the part, because they must be replaced
        // when that leg changes.
        return std::pair(id, drill(id, corner, start + end));
    };
    const Vector_c before{1600, 0, 0}, after{2400, 400, 0}, corner{800, -100, 0};
    Set([](drDrawing_s& d) { d.views.cre_cuts = 1; });
    const auto [bent, holes] = flat({}, before);
    const int pattern = flat({0, 5000, 0}, after).first;
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, bent), anew = MakeDrawing(KIND_SINGLE_PART, pattern);
    Commit();
    // Point 2 of the contour is the free end. It goes from 1600, 0 to 2400, 400, which lengthens
    // the leg from about 806 to about 1676 and turns it. The old holes would stay at the middle of
    // the old leg, so they are deleted and drilled again.
    Edit<db_part_s>(bent, [&](db_part_s& part) { part.contour[2].p = after; });
    library->DeleteObject(holes);
    drill(bent, corner, after);
    Commit();
    // Reads whichever drawing is open and gives the size of each section's box in whole units, so
    // that differences in position do not count.
    const auto sections = [&] {  // what they show of the part
        std::vector<std::string> boxes;
        for (const int id : all.GetViews())
            if (drView_s view; all.ReadRecord(id, view) && view.view_type == GR_V_SECTION)
                boxes.push_back(tools::FormatText("%.0f x %.0f", view.box.max.x - view.box.min.x, view.box.max.y - view.box.min.y));
        return boxes;
    };
    const Lines_t chains = Updated(drawing, "a longer leg");
    // Has to be read before Save closes the drawing.
    const std::vector<std::string> seen = sections();
    Save();
    Open(anew);
    EXPECT_EQ(chains, Chains());
    EXPECT_EQ(seen, sections());
}

TEST_F(FollowingDrawings, ALineThatPassesAPartTurnsNoDimensionBackwards) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    int last = 0;
    for (const double x : {0, 6200}) last = Beam({x, 0, 0}, {x, 5000, 0}, "IPE200");
    Beam({0, 2500, 0}, {6500, 2500, 0}, "IPE200");
    Number();
    DimensionGroups(1);
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    // The points 0, 6000 and 6200 give "6000 200": the line comes before the beam.
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000", "6000 200"}));
    Save();
    MoveLine("2", {500, 0, 0});
    // With the line at 6500 the order is 0, 6200, 6500. If the points kept their old order, the
    // last figure would run backwards from 6500 to 6200.
    EXPECT_EQ(Updated(plan, "a line has passed a beam"), (Lines_t{"6500", "5000", "6200 300"}));
    Save();
    MoveLine("2", {-300, 0, 0});  // onto the beam …
    // Line and beam both stand at 6200, so the beams' chain would say nothing but the 6200 that
    // the grid's chain already tells, and it is gone.
    EXPECT_EQ(Updated(plan, "a line on a beam"), (Lines_t{"6200", "5000"}));
    Save();
    // The beam goes from 6200 to 6000, back to 6200 and on to 5900. The chain that had vanished
    // must come back when the two part, and the last state reads 5900 and then 300 up to the line.
    for (const double by : {-200, 200, -300}) {  // … which comes back and leaves it again
        MoveEnds(last, {by, 0, 0}, {by, 0, 0});
        Commit();
        Updated(plan, "a beam leaves its line");
        Save();
    }
    Open(plan);
    EXPECT_EQ(Chains(), (Lines_t{"6200", "5000", "5900 300"}));
}

TEST_F(FollowingDrawings, NewLinesComeIntoTheChainsThatTheUserHasMade) {
    Grid({"0 6000 7200", "0 5000", "0"}, {"1 2 3", "A B"});
    for (const double y : {0, 5000}) Beam({0, y, 0}, {20000, y, 0});
    Number();
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    int changed = 0;
    // The chain with two members is the one over the three lines at 0, 6000 and 13200. Sets whose
    // two points have the same x run along y and are deleted, to leave the chains along x for the
    // comparison.
    for (const int id : all.GetObjectIds(GR_O_DIM_SET)) {
        if (all.GetMembers(id).size() == 2) changed = id;
        if (pointsOfSet(id).size() == 2 && std::abs(pointsOfSet(id)[1].x - pointsOfSet(id)[0].x) < 1) all.DeleteObjectById(id);
    }
    ASSERT_TRUE(changed);
    AddPoint(changed, {3000, 0, 0});
    // The user's point at 3000 divides the first span of 6000 into two halves, and the total stays
    // 13200.
    EXPECT_EQ(Chains(), (Lines_t{"3000 3000 7200", "13200"}));
    Save();
    ChangeGrid("0 6000 7200 5000", "1 2 3 4");
    // The new line at 18200 must be added to a chain that the user has changed, without losing the
    // point at 3000.
    EXPECT_EQ(Updated(plan, "another line"), (Lines_t{"3000 3000 7200 5000", "18200"}));
    Save();
    ChangeGrid("0 13200 5000", "1 3 4");
    // The line at 6000 is gone and its point with it, so the span from 3000 now reaches to 13200,
    // which gives 10200.
    EXPECT_EQ(Updated(plan, "a line less"), (Lines_t{"3000 10200 5000", "18200"}));
}

TEST_F(FollowingDrawings, WhatIsMeasuredFromALineOfTheGridFollowsIt) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    beam = Beam({6200, 0, 0}, {6200, 5000, 0}, "IPE200");
    Beam({0, 0, 0}, {9000, 0, 0});
    Number();
    Set([](drDrawing_s& d) { d.grid.grid_on = 1; });
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    ASSERT_TRUE(all.CreateDimension(World(), {{6000, 3000, 0}, {6200, 0, 0}, {6100, 3500, 0}}, "x"));  // picked on the line
    ASSERT_TRUE(all.DimensionPartsToGrid({all.GetDrawingObjectOf(beam, World())}, 1));
    // One 200 comes from the dimension by hand and the other from DimensionPartsToGrid. Both must
    // follow the line and the beam in the same way from here on.
    EXPECT_EQ(Chains(), (Lines_t{"200", "200"}));
    Save();
    MoveLine("2", {-500, 0, 0});
    // The line is at 5500 and the beam still at 6200.
    EXPECT_EQ(Updated(plan, "a line moves alone"), (Lines_t{"700", "700"}));
    Save();
    // The line goes to 6200 and the beam to 5500. Points that were found again by their old places
    // would now be exchanged. The distance is 700 either way, without a sign.
    MoveLine("2", {700, 0, 0});  // to the beam, which goes to its old place
    MoveEnds(beam, {-700, 0, 0}, {-700, 0, 0});
    EXPECT_EQ(Updated(plan, "a line and a beam change places"), (Lines_t{"700", "700"}));
    Save();
    MoveEnds(beam, {700, 0, 0}, {700, 0, 0});
    // With both at 6200 the dimensions read 0 and stay. Were they deleted here, nothing could show
    // 100 after the next step.
    EXPECT_EQ(Updated(plan, "a beam on its line"), (Lines_t{"0", "0"}));
    Save();
    MoveEnds(beam, {100, 0, 0}, {100, 0, 0});
    EXPECT_EQ(Updated(plan, "and beside it"), (Lines_t{"100", "100"}));
}

TEST_F(FollowingDrawings, DimensioningAnewKeepsTheUsersOwnDimensions) {
    MakeReferenceBeam();
    Open(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)));
    // From 1000 to 1777 gives 777, a figure that does not come from the beam's own measures and so
    // marks the user's dimension.
    ASSERT_TRUE(all.CreateDimension(World(), {{1000, 0, 0}, {1777, 0, 0}, {1500, 50, 0}}, "x"));
    const Lines_t chains = Chains();
    ASSERT_EQ(chains.count("777"), 1u);
    all.RedimensionDrawing();
    EXPECT_EQ(Chains(), chains);
}

// The scale is chosen from the list so that the view fits the sheet of 584 by 410. At 10 the beam
// of 7000 would take 700, which is too wide, and at 15 it takes about 467. A scale then set by
// hand must win over this choice.
TEST_F(FollowingDrawings, AnotherScaleReachesViewsThatWereMadeSmallerForTheirSheet) {
    Set([](drDrawing_s& d) {
        d.views.ViewShorteningOn = 0;
        d.layout.autoscale = 1;
        d.layout.view_scales = "10 15 20 30";
        d.layout.size_searching_mode = 1;
        d.layout.width = 584;
        d.layout.height = 410;
    });
    beam = Beam({0, 0, 0}, {7000, 0, 0});
    Number();
    Open(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)));
    const auto scale = [&] { return state().current->ViewById(all.GetViews().front())->scale; };
    ASSERT_EQ(scale(), 15);
    drDrawing_s d = state().current->Properties();
    // 25 is not in the list of view scales, so the result cannot come from another search through
    // that list.
    d.views.main_scale = 25;
    ASSERT_TRUE(all.ModifyDrawing(d, DrawingCreation_i::MODIFY_SCALE));
    EXPECT_EQ(scale(), 25);
    ExpectLegible("another scale");
}

TEST_F(FollowingDrawings, ViewsThatTheUserHasScaledAreAsLegible) {
    MakeReferenceBeam();
    Open(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)));
    for (const double scale : {20.0, 10.0, 15.0}) {
        for (const int id : all.GetViews()) {
            // A view is found by its identifier or by its world, and zero stands for the one that
            // is not given.
            const auto view = all.GetViewObject(id, 0);
            view->SetScale(scale);
            ASSERT_TRUE(view->Modify());
        }
        // The events of the changed views are worked off before the views are arranged, so that
        // the arrangement sees the contents at the new scale.
        all.DispatchEvents();
        arrangeViews(state().current->Properties(), true);
        ExpectLegible("scaled by hand to " + std::to_string(int(scale)));
    }
}

// Runs once without scales for sections and once with a list of them. The beam grows from 3500 to
// 8500: at 10 that is 850, too wide for 584, and at 20 it is 425. The detail must keep its 5 in
// both rounds.
TEST_F(FollowingDrawings, DetailsAndSectionsStayLargeWhenTheRestGetsSmaller) {
    for (const char* ofSections : {"", "5 12 15"}) {
        Set([ofSections](drDrawing_s& d) {
            d.layout.autoscale = 1;
            d.layout.view_scales = "10 20 50";
            d.layout.cut_scales = ofSections;
            d.views.ViewShorteningOn = 0;
            d.layout.als_width = 584;
            d.layout.als_height = 410;
            d.layout.size_searching_mode = 1;
            d.layout.width = 584;
            d.layout.height = 410;
        });
        // The beam of the first round is still in the model when the second one is made, and the
        // two differ in profile.
        beam = Beam({0, 0, 0}, {3500, 0, 0}, *ofSections ? "IPE300" : "IPE330");
        Weld(beam, Plate("PL10", {{1000, 150, 0}, {1400, 150, 0}, {1400, 400, 0}, {1000, 400, 0}}), 5, false);
        Number();
        const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
        Open(drawing);
        const auto mark = all.GetDetailMark(0, World());
        mark->SetBoxBoundary({900, 100, 0}, {1500, 450, 0});
        grclaView_c detail;
        detail.Fields().scale = 5;
        // The view has to exist before its mark is inserted, because the mark is given the world
        // of that view.
        ASSERT_TRUE(all.CreateDetailView({100, 100, 0}, detail, *mark) && all.InsertDetailMark(*mark, detail.GetWorld()));
        const auto section = all.GetSectionMark(0, World());
        section->SetSectionStart({2000, -300, 0});
        section->SetSectionEnd({2000, 300, 0});
        grclaView_c cut;
        cut.Fields().scale = 10;
        ASSERT_TRUE(all.InsertSectionView(cut, *section));
        arrangeViews(state().current->Properties(), true);
        // In the order main view, detail, section.
        const auto scales = [&] {
            std::vector<double> found;
            for (const int id : {all.GetViews().front(), detail.GetId(), cut.GetId()})
                found.push_back(state().current->ViewById(id)->scale);
            return found;
        };
        EXPECT_EQ(scales(), (std::vector<double>{10, 5, 10}));
        Save();
        MoveEnds(beam, {}, {5000, 0, 0});
        Commit();
        Number();
        Updated(drawing, std::string("a longer beam with sections at ") + ofSections);
        // Without a list the section goes to 20 along with the main view. With "5 12 15" it takes
        // 12, the next entry above its former 10.
        EXPECT_EQ(scales(), (std::vector<double>{20, 5, *ofSections ? 12.0 : 20.0}));
        Save();
    }
}

TEST_F(FollowingDrawings, AnglesBetweenLinesOfTheGridGoWithTheirCrossing) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    // No beam lies on line A at y 0, so the angle has the lines of the grid alone to hold on to.
    for (const double y : {-1000, 5000}) Beam({0, y, 0}, {9000, y, 0});
    Number();
    Set([](drDrawing_s& d) { d.grid.grid_on = 1; });
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    ASSERT_TRUE(all.CreateAngleDimension(World(), {{{0, 0, 0}, {3000, 0, 0}, {0, 300, 0}, {1000, 1000, 0}}}, ""));
    const Lines_t before = Chains();
    Save();
    MoveLine("A", {0, 500, 0});
    // Line A moves to y 500 parallel to itself. The crossing moves with it but the angle between
    // the lines stays, so the texts must be the same as before.
    EXPECT_EQ(Updated(plan, "an angle at a line that has moved"), before);
}

TEST_F(FollowingDrawings, LevelsAreToldOnceHoweverOftenTheDimensionsAreMadeAnew) {
    Set([](drDrawing_s& d) { d.dimensioning.create_elevation_dims = 1; });
    const int column = Beam({0, 0, -230}, {0, 0, 4000}, "HEA200");
    Number();
    Commit();
    Open(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column)));
    // On, off and on again: the levels must go away without a rest and come back once, not twice.
    // The column's ends at -230 and 4000 are told in metres with three decimals.
    for (const int isOn : {1, 0, 1}) {
        drDrawing_s d = state().current->Properties();
        d.dimensioning.create_elevation_dims = isOn;
        ASSERT_TRUE(all.ModifyDrawing(d, DrawingCreation_i::MODIFY_DIMENSIONS));
        EXPECT_EQ(Words(GR_O_TEXT), isOn ? (Lines_t{"-0.230", "+4.000"}) : Lines_t());
    }
    ExpectLegible("levels again");
}

TEST_F(FollowingDrawings, AChainStaysBesideItsGussetWhenThePartGetsAnotherProfile) {
    beam = Beam({0, 0, 0}, {4000, 0, 0});
    const int gusset = Plate("PL12", {{2000, -150, 0}, {2400, -150, 0}, {2300, -400, 0}, {2000, -400, 0}});
    Weld(beam, gusset, 5, false);
    Holes(gusset, {2080, -330, 0}, {1, 0, 0}, {0, 1, 0}, "70 70", "0", 22);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    Open(drawing);
    // The gusset reaches from -150 down to -400, which is 250, and the profile is 300 high.
    ASSERT_EQ(Chains().count("250 300"), 1u) << "from the gusset, and from edge to edge";
    Save();
    Edit<db_part_s>(beam, [](db_part_s& part) { part.profile = "IPE330"; });
    Commit();
    Number();
    EXPECT_EQ(Updated(drawing, "a gusset at another profile").count("250 330"), 1u) << "it goes with the flange";
    // Points that are tied to the upper or lower edge of the profile could lie anywhere along the
    // beam. They must lie between 2000 and 2400, where the gusset is, or their extension lines
    // would begin far away from the chain.
    int edges = 0;
    for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        ASSERT_TRUE(all.ReadRecord(id, d));
        for (size_t i = 0; i < d.bases.size(); ++i) {
            if (d.bases[i].word != LOWER_EDGE && d.bases[i].word != UPPER_EDGE) continue;
            ++edges;
            EXPECT_TRUE(d.points[i].x >= 2000 && d.points[i].x <= 2400) << "its extension line begins at " << d.points[i].x;
        }
    }
    // Without this count the test would also pass if no point were tied to an edge.
    EXPECT_GT(edges, 2);
}

TEST_F(FollowingDrawings, LinkedLinesStayInLineWhenThePartGrows) {
    beam = Beam({0, 0, 0}, {4000, 0, 0});
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    Open(drawing);
    // The first set measures between the ends of the beam and so depends on the part. The second
    // one has its points within the length, and both have their line placed at y 250.
    const int atPart = all.CreateDimension(World(), {{0, 150, 0}, {4000, 150, 0}, {0, 250, 0}}, "x"),
              free = all.CreateDimension(World(), {{500, 100, 0}, {900, 100, 0}, {0, 250, 0}}, "x");
    ASSERT_TRUE(all.CreateDimensionLink(atPart, free)->Insert());
    // Gives the y of the dimension line of the set's first member, which stands for the whole set.
    const auto levelOf = [&](int set) { return drLineOf(all.GetDimension(all.GetMembers(set).front())->Dimension()).Place().y; };
    ASSERT_NEAR(levelOf(atPart), levelOf(free), 0.01);
    Save();
    // Higher first and then lower, since the linked line has to follow in both directions.
    for (const char* profile : {"IPE400", "IPE300"}) {
        Edit<db_part_s>(beam, [&](db_part_s& part) { part.profile = profile; });
        Commit();
        ASSERT_TRUE(Update(drawing));
        Open(drawing);
        EXPECT_NEAR(levelOf(atPart), levelOf(free), 0.01) << profile;
        Save();
    }
}

TEST_F(FollowingDrawings, SignsOfChangedPointsGoAlongWithThem) {
    const int column = Beam({0, 0, 0}, {0, 0, 5000}, "HEA200");
    Holes(column, {90, 0, 4800}, {0, 0, 1}, {0, 1, 0}, "70", "80", 18);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(column));
    // The changes add up: the column is 6000, then 5500, then 5700 long. The holes keep their
    // places, so nothing but the end of the column moves.
    for (const double longer : {1000, -500, 200}) {
        MoveEnds(column, {}, {0, 0, longer});
        Commit();
        Number();
        Updated(drawing, "a column whose length has changed by " + std::to_string(int(longer)));
        size_t signs = 0;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
            drDimension_s d;
            ASSERT_TRUE(all.ReadRecord(id, d));
            signs += d.clouds.size();
            // A sign is stored as a copy of a point of its dimension. When an update moves the
            // point, the sign has to move too, or it would stand at the former end.
            for (const Vector_c& p : d.clouds)
                EXPECT_TRUE(std::ranges::count(d.points, p)) << "a sign at " << p.x << ", where nothing ends";
        }
        // The same count after each of the three changes shows that signs of earlier updates are
        // not left behind.
        EXPECT_EQ(signs, 2u) << "the length, and from the last hole to the end";
        Save();
    }
}

TEST_F(FollowingDrawings, PlansSignWhatStandsElsewhere) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    std::map<int, int> beams;
    for (const int x : {0, 3000, 6000}) beams[x] = Beam({double(x), 0, 0}, {double(x), 5000, 0}, "IPE200");
    Number();
    DimensionGroups(1);
    const int plan = MakePlan(50);
    Commit();
    // Two neighbouring dimensions can carry a sign at the same point, so the places are gathered
    // in a set and rounded to whole numbers.
    const auto signs = [&] {
        std::set<long> places;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; all.ReadRecord(id, d))
                for (const Vector_c& p : d.clouds) places.insert(std::lround(p.x));
        return std::vector<long>(places.begin(), places.end());
    };
    Open(plan);
    // A new plan has nothing to compare with and so carries no signs.
    EXPECT_EQ(signs(), std::vector<long>());
    Save();
    MoveEnds(beams[3000], {300, 0, 0}, {300, 0, 0});
    Number();
    Updated(plan, "a beam that has moved");
    // The beam from 3000 stands at 3300 now. The spans on both sides of it have changed, but the
    // sign belongs to the place that moved and not to its neighbours.
    EXPECT_EQ(signs(), std::vector<long>{3300});
    Save();
    MoveEnds(beams[6000], {-200, 0, 0}, {-200, 0, 0});  // away from the line of the grid that told where it stood
    Number();
    Updated(plan, "another one");
    EXPECT_EQ(signs(), (std::vector<long>{3300, 5800}));
}

TEST_F(FollowingDrawings, ChainsOfPlansThatTheUserHasChangedTakeInWhatIsNew) {
    Grid({"0 2000 4000", "0 5000", "0"}, {"1 1a 2", "A B"});
    std::map<int, int> beams;
    for (const int x : {0, 1500, 3000, 6000}) beams[x] = Beam({double(x), 0, 0}, {double(x), 5000, 0}, "IPE200");
    Number();
    DimensionGroups(1);
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    const Ids_t sets = all.GetObjectIds(GR_O_DIM_SET);
    // The chain of the beams has the most members, which tells it apart from the two chains of the
    // grid.
    const int chain = std::ranges::max(sets, {}, [this](int set) { return all.GetMembers(set).size(); });
    ASSERT_TRUE(addPoint(chain, {0, 0, {5000, 0, 0}}));
    ASSERT_TRUE(all.RemoveDimensionPoint(0, {1500, 0, 0}, all.GetMembers(chain).front()));
    ASSERT_TRUE(all.RemoveDimensionPoint(0, {2000, 0, 0}, all.GetMembers(chain).front()));  // on a line of the grid
    // The chain starts with points at 0, 1500, 2000, 3000 and 6000. With 5000 added and 1500 and
    // 2000 removed, the points 0, 3000, 5000 and 6000 are left.
    EXPECT_EQ(Chains(), (Lines_t{"2000 4000", "5000", "3000 2000 1000"}));
    Save();
    MoveEnds(beams[3000], {200, 0, 0}, {200, 0, 0});
    Beam({4000, 0, 0}, {4000, 5000, 0}, "IPE200");
    Number();
    // The moved beam is at 3200 and the new one at 4000, so the points are 0, 3200, 4000, 5000 and
    // 6000. What the user has removed, at 1500 and 2000, must not come back although the beam and
    // the line are still there.
    EXPECT_EQ(Updated(plan, "a changed chain"), (Lines_t{"2000 4000", "5000", "3200 800 1000 1000"}));
    Save();
    MoveLine("2", {500, 0, 0});
    Beam({4500, 0, 0}, {4500, 5000, 0}, "IPE200");
    Number();
    EXPECT_EQ(Updated(plan, "a changed chain and a line that has moved"), (Lines_t{"2000 4500", "5000", "3200 800 500 500 1000 500"}));
}

TEST_F(FollowingDrawings, PlansGoOnMeasuringWhereAPartIsMadeAnew) {
    Grid({"0 6000", "0 5000", "0"}, {"1 2", "A B"});
    const auto beamAt = [this](double x) { return Beam({x, 0, 0}, {x, 5000, 0}, "IPE200"); };
    std::map<int, int> beams;
    for (const int x : {0, 1500, 3000, 6000}) beams[x] = beamAt(x);
    Number();
    DimensionGroups(1);
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    const Lines_t chains = Chains();
    Save();
    for (const std::vector<int>& replaced : {std::vector{1500}, std::vector{1500, 3000}}) {
        for (const int x : replaced) {
            // The new beam stands in the same place but has another identifier, so the chain
            // cannot find it by the tie to the deleted one. The map takes the new identifier, as
            // the next round deletes the beam at 1500 once more.
            library->DeleteObject(beams[x]);
            beams[x] = beamAt(x);
        }
        Number();
        EXPECT_EQ(Updated(plan, "beams in the place of others"), chains);
        Save();
    }
}

TEST_F(FollowingDrawings, PlansReachToTheLinesFromWhichTheirBeamsAreSetOut) {
    Grid({"0 6000 6000", "0 5000", "0"}, {"1 2 3", "A B"});
    // The beams end 160 short of the lines at 0 and 6000. The last one, at y 5000, stays in the
    // member beam and is made longer below.
    for (const double y : {0, 5000}) beam = Beam({160, y, 0}, {5840, y, 0}, "IPE200");  // between columns that end below
    Number();
    Set([](drDrawing_s& d) { d.grid.grid_on = d.object_dimensioning.GridLineDims = 1; });
    const int plan = MakePlan(50);
    Commit();
    Open(plan);
    ExpectLegible("beams between columns");
    EXPECT_EQ(Words(GR_O_GRID_LINE), (Lines_t{"1", "2", "A", "B"}));
    // The chain tells 6000 from line to line, not the beam's own length of 5680.
    EXPECT_EQ(Chains(), (Lines_t{"6000", "5000"}));
    Save();
    MoveEnds(beam, {}, {6000, 0, 0});
    Commit();
    EXPECT_EQ(Updated(plan, "a longer beam between columns"), (Lines_t{"6000 6000", "5000"}));
}

TEST_F(FollowingDrawings, TheSignOfAChangedMarkCoversNoneBesideIt) {
    for (const double y : {0, 1000, 2000}) Beam({0, y, 0}, {6000, y, 0}, "IPE200");
    Number();
    Set([](drDrawing_s&) {});
    constexpr double scale = 50;
    const int plan = MakePlan(scale);
    Open(plan);
    const Ids_t marks = all.GetObjectIds(GR_O_MARK);
    ASSERT_EQ(marks.size(), 3u);
    const Rect_s first = textsOf(marks[0]).front();
    drMark_s mark;
    ASSERT_TRUE(all.ReadRecord(marks[0], mark));
    const Vector_c from = mark.position;
    for (size_t i = 1; i < marks.size(); ++i) {  // in a row, with little between them
        ASSERT_TRUE(all.ReadRecord(marks[i], mark));
        // The width of a text is measured on the sheet and positions are in the model, so the
        // width and the gap of 0.5 are multiplied by the scale. The marks then stand so close that
        // a sign set beside the middle one without care would cover a neighbour.
        mark.position = from + Vector_c{i * (first.Width() + 0.5) * scale, 0, 0};
        mark.changed = i == 1;
        ASSERT_TRUE(all.WriteRecord(mark));
    }
    // The texts are read after the dispatch, so that they are those of the changed records.
    all.DispatchEvents();
    const std::vector<Rect_s> changed = textsOf(marks[1]);
    EXPECT_EQ(changed.size(), 2u) << "its text and the sign";
    // The boxes are made smaller by 0.5 before they are compared, so that texts which merely meet
    // at their edges do not count as covering.
    for (const int other : {marks[0], marks[2]})
        for (const Rect_s& text : textsOf(other))
            for (const Rect_s& own : changed) EXPECT_FALSE(own.Grown(-0.5).Touches(text.Grown(-0.5)));
    ExpectLegible("a changed mark between others");
}

TEST_F(FollowingDrawings, CloudsAroundChangedFiguresCoverNoneBesideThem) {
    Set([](drDrawing_s&) {});
    Open(MakePlan(10));
    const int world = state().current->ViewById(all.GetViews().at(0))->world;
    // Makes a chain over the given places and puts a sign at the last point of the members listed
    // in changed. The sign of up tells on which side of its points the chain lies.
    const auto chainOf = [&](const std::vector<double>& places, const std::set<size_t>& changed, double up) {
        std::vector<Feature_s> features;
        for (const double x : places) features.push_back({0, 0, {x, 0, 0}});
        const Ids_t chain = all.GetMembers(tiedSet(world, features, {0, up, 0}, 20, {}));
        for (const size_t i : changed) {
            drDimension_s d;
            EXPECT_TRUE(all.ReadRecord(chain.at(i), d));
            d.clouds = {d.points.back()};
            EXPECT_TRUE(all.WriteRecord(d));
        }
        return chain;
    };
    const struct {
        std::vector<double> places;
        std::set<size_t> changed;
        int clouds;
        // Gives the side above the line unless a case says otherwise, as the last one does with
        // -1.
        double up = 1;
    } cases[] = {{{0, 100, 103, 203}, {0, 2}, 1},
                 {{0, 60, 120, 180}, {1}, 1},
                 {{0, 500, 1000, 1500}, {0, 2}, 2},
                 {{0, 104, 107, 211}, {0, 1, 2}, 2, -1}};  // one below the line has its own: there the next line has its figures
    for (const auto& [places, changed, clouds, up] : cases) {
        std::vector<Rect_s> figures;
        int drawn = 0;
        const Ids_t chain = chainOf(places, changed, up);
        for (const int id : chain) std::ranges::copy(textsOf(id), std::back_inserter(figures));
        // One figure for each member, so that no figure escapes the comparison with the arcs.
        ASSERT_EQ(figures.size(), chain.size());
        for (const int id : chain) {
            // Clouds are recognised by their arcs, as nothing else in these presentations is
            // looked for. A member counts once however many arcs its cloud has.
            bool hasArcs = false;
            grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
                if (!dynamic_cast<const grprArcSegmentPrimitive_ci*>(&piece)) return;
                hasArcs = true;
                const geometry::Extrema_c arc = grprGetExtrema(piece);
                for (const Rect_s& figure : figures)
                    EXPECT_FALSE(figure.Grown(-0.5).Touches({arc.min.x, arc.min.y, arc.max.x, arc.max.y}))
                        << places[1] << ": " << arc.min.x << ' ' << arc.min.y << " - " << arc.max.x << ' ' << arc.max.y << " | "
                        << figure.x0 << ' ' << figure.y0 << " - " << figure.x1 << ' ' << figure.y1;
            });
            drawn += hasArcs;
        }
        EXPECT_EQ(drawn, clouds) << places[1];
    }
}

// At a scale of 20 the beam of 30000 takes 1500 on the sheet, and it is then moved by 100000. A
// view that kept its old origin would lie far outside, so the titles of the views must still be
// between the two sides of the sheet.
TEST_F(FollowingDrawings, APlanThatIsTooLargeForItsSheetStaysInSight) {
    beam = Beam({0, 0, 0}, {30000, 0, 0}, "IPE200");
    Number();
    Set([](drDrawing_s&) {});
    const int plan = MakePlan(20);
    Commit();
    MoveEnds(beam, {-100000, 0, 0}, {-100000, 0, 0});
    Commit();
    ASSERT_TRUE(Update(plan));
    Open(plan);
    drExtents_s sheet;
    ASSERT_TRUE(all.GetDrawingExtents(sheet));
    const std::vector<Text_s> titles = Texts(GR_O_DRAWING_VIEWS);
    // The loop below would say nothing if there were no titles.
    ASSERT_FALSE(titles.empty());
    for (const Text_s& title : titles) EXPECT_TRUE(title.box.min.x > 0 && title.box.max.x < sheet.width) << title.text << title.box.min.x;
}

TEST_F(FollowingDrawings, DimensionsInAPlanFollowCutsAndPartsThatLieAskew) {
    beam = Beam({0, 0, 0}, {6000, 0, 0});
    const int askew = Beam({0, 1000, 0}, {3000, 2000, 0}, "HEA200");
    opening = Cut(beam, 2600, -60, 2900, 40);
    Number();
    const int plan = MakePlan(50);
    Commit();
    const auto updated = [&] {
        Commit();
        EXPECT_TRUE(Update(plan) && all.OpenDrawing(plan, 0));
        return Chains();
    };
    Open(plan);
    ASSERT_TRUE(all.CreateDimension(World(), {{0, 150, 0}, {2600, 40, 0}, {2900, 40, 0}, {0, 400, 0}}, "x"));
    // The unit vector along the beam, turned to its left and multiplied by 95, leads from the axis
    // to the edge, as an HEA200 is 190 high. Both picked points are therefore real corners of the
    // slanting beam and not corners of its box.
    const Vector_c along = geometry::Normalised(Vector_c{3000, 1000, 0}),
                   corner = Vector_c{0, 1000, 0} + Vector_c{-along.y, along.x, 0} * 95;
    ASSERT_TRUE(all.CreateDimension(World(), {corner, corner + Vector_c{3000, 1000, 0}, {0, 2500, 0}}, "x"));
    EXPECT_EQ(Chains(), (Lines_t{"2600 300", "3000"}));
    Save();
    Edit<db_part_s>(opening, [](db_part_s& part) {
        // Moves the whole cut by 200 along the beam and keeps its width, so 2600 becomes 2800 and
        // the 300 stays.
        for (db_corner_s& c : part.contour) c.p.x += 200;
    });
    // The end goes on in the same direction, three along to one across. The dimension measures
    // along x, so 3000 becomes 3600.
    MoveEnds(askew, {}, {600, 200, 0});
    EXPECT_EQ(updated(), (Lines_t{"2800 300", "3600"}));
    Save();
    library->DeleteObject(opening);
    // With the cut its corners are gone, so the chain that held on to them is deleted, while the
    // one at the slanting beam stays.
    EXPECT_EQ(updated(), Lines_t{"3600"});
}

TEST_F(FollowingDrawings, DimensionsInAPlanStayAtTheCornerOfAPartThatIsTurned) {
    const int plate = Plate("PL10", {{1000, 1000, 0}, {1400, 1000, 0}, {1400, 1200, 0}, {1000, 1200, 0}});
    Beam({0, 0, 0}, {3000, 0, 0});
    Number();
    const int plan = MakePlan(20);
    Commit();
    Open(plan);
    // Runs from the start of the beam at x 0 to corner 1 of the plate at 1400, 1000.
    ASSERT_TRUE(all.CreateDimension(World(), {{0, 1000, 0}, {1400, 1000, 0}, {0, 2500, 0}}, "x"));
    EXPECT_EQ(Chains(), Lines_t{"1400"});
    Save();
    // The direction given is that of the first edge afterwards and does not add to an earlier
    // turn. Corner 0 stays at 1000, 1000, and the others are set out from it with 400 and 200.
    const auto turn = [&](double x, double y) {  // about its first corner
        Edit<db_part_s>(plate, [&](db_part_s& part) {
            const Vector_c along = geometry::Normalised(Vector_c{x, y, 0}), across{-along.y, along.x, 0}, corner = part.contour[0].p;
            part.contour[1].p = corner + along * 400;
            part.contour[2].p = corner + along * 400 + across * 200;
            part.contour[3].p = corner + across * 200;
        });
        Commit();
        EXPECT_TRUE(Update(plan) && all.OpenDrawing(plan, 0));
        const Lines_t told = Chains();
        Save();
        return told;
    };
    // The edge has the direction 0.8, 0.6, so corner 1 is at 1000 + 0.8 * 400 = 1320.
    EXPECT_EQ(turn(4, 3), Lines_t{"1320"}) << "the box ends there, too";
    // Corner 1 is again at 1320, but corner 2 now lies 0.6 * 200 = 120 further out. The dimension
    // must stay at the corner that was picked and not jump to the outermost one.
    EXPECT_EQ(turn(4, -3), Lines_t{"1320"}) << "the box ends at 1440";
}

TEST_F(FollowingDrawings, RadiiAndDiametersByHandAreThoseOfTheirRoundingOrHole) {
    for (const int kind : {KIND_SINGLE_PART, KIND_ASSEMBLY, KIND_GENERAL}) {
        // Each kind gets a beam of its own at another y. A plan shows it at that y, which the
        // picked points have to take into account.
        const double y = 1000 * kind, top = kind == KIND_GENERAL ? y : 0;  // the other drawings count from the start of the beam
        beam = Beam({0, y, 0}, {3000, y, 0});
        opening = Cut(beam, 1000, y - 60, 1400, y + 60);
        for (const size_t corner : {0, 1, 2, 3}) Round(corner, 30);
        webHoles = Holes(beam, {500, y, 0}, {1, 0, 0}, {0, 1, 0}, "70 70", "0", 22);
        Commit();
        Number();
        const int drawing =
            kind == KIND_GENERAL ? MakePlan(20) : MakeDrawing(kind, kind == KIND_ASSEMBLY ? library->GetAssemblyOf(beam) : beam);
        Commit();
        Open(drawing);
        // The centre of a rounding lies 30 inside both sides of the opening, so the corner at
        // 1400, 60 has its centre at 1370, 30. A negative r takes the three points on the opposite
        // side of the centre, as the corner at 1000, -60 needs. The point at four times the
        // distance places the text.
        const auto radius = [&](double x, double dy, double r) {  // on the side of the centre to which r points
            const Vector_c centre{x, top + dy, 0}, middle{r * std::sqrt(0.5), r * std::sqrt(0.5), 0};
            return all.CreateRadiusDimension(
                World(), {centre + Vector_c{r, 0, 0}, centre + middle, centre + Vector_c{0, r, 0}, centre + middle * 4}, "");
        };
        // Two roundings, the radius of the middle hole at 570, and the diameter of that same hole
        // from 559 to 581.
        const std::vector<int> sets{radius(1370, 30, 30), radius(1030, -30, -30), radius(570, 0, 11),
                                    all.CreateDimension(World(), {{559, top, 0}, {581, top, 0}, {0, top + 250, 0}}, "x")};
        const auto told = [&] {
            std::vector<double> values;
            for (const int set : sets) {
                drDimension_s d;
                EXPECT_TRUE(all.ReadRecord(all.GetMembers(set).front(), d)) << kind;
                // A radius may keep one point beside its centre, while the diameter has a point at
                // each end. The distance is taken accordingly.
                values.push_back(std::round(geometry::Distance(d.points.front(), d.points.size() > 1 ? d.points.back() : d.centre)));
            }
            return values;
        };
        EXPECT_EQ(told(), (std::vector<double>{30, 30, 11, 22}));
        Save();
        // Corner 2 is the one of the first dimension. Its radius becomes 50 and must not touch the
        // dimension at the opposite corner, which stays at 30.
        Round(2, 50);
        Edit<db_bolt_s>(webHoles, [](db_bolt_s& bolts) { bolts.hole = 26; });
        Commit();
        ASSERT_TRUE(Update(drawing));
        Open(drawing);
        EXPECT_EQ(told(), (std::vector<double>{50, 30, 13, 26})) << kind;
        // Part drawings count equal roundings by themselves: of four, three still have 30. The
        // plan has no such dimension.
        EXPECT_EQ(Chains().count("3x R 30"), size_t(kind != KIND_GENERAL)) << testing::PrintToString(Chains());
        // Those whose value has changed have a sign at each of their points. The second radius is
        // unchanged and must have none.
        for (const auto& [set, isOther] : {std::pair(sets[0], true), {sets[1], false}, {sets[2], true}}) {
            drDimension_s d;
            ASSERT_TRUE(all.ReadRecord(all.GetMembers(set).front(), d));
            EXPECT_EQ(d.clouds, isOther ? d.points : std::vector<Vector_c>()) << "the sign of a change";
        }
        Save();
    }
}

TEST_F(FollowingDrawings, LevelMarksByHandGoUpAndDownWithTheirPart) {
    beam = Beam({0, 0, 3600}, {6000, 0, 3600});
    Number();
    const int elevation = MakeElevation(50);
    Commit();
    Open(elevation);
    drText_s text;
    text.view = World();
    text.category = GR_T_LEVEL_MARK;
    text.kind = 16;
    text.model = beam;
    text.precision = 3;
    // In an elevation the y of the view is the height in the model, so the mark stands 75 above
    // the beam's axis at 3600.
    text.first = text.second = text.third = text.position = {3000, 3675, 0};
    double level = 0, second = 0;
    ASSERT_TRUE(all.GetLevelValues(text.first, beam, text.view, level, second));
    grclaText_c mark;
    mark.Fields() = text;
    mark.SetLevel(level, second);
    ASSERT_TRUE(mark.Insert());
    mark.GetLeaderLineContainer().Prepare();
    ASSERT_TRUE(all.FreePlace(true, {{mark.GetId(), 0, GR_O_TEXT}})) << "it stands elsewhere than the edge whose level it tells";
    EXPECT_EQ(Words(GR_O_TEXT), Lines_t{"+3.675"});
    Save();
    // The moves add up: 3675 + 500 = 4175, and 4175 - 700 = 3475. The mark must follow upwards and
    // downwards.
    for (const auto& [by, told] : {std::pair(500.0, "+4.175"), {-700.0, "+3.475"}}) {
        MoveEnds(beam, {0, 0, by}, {0, 0, by});
        Commit();
        ASSERT_TRUE(Update(elevation));
        Open(elevation);
        EXPECT_EQ(Words(GR_O_TEXT), Lines_t{told});
        Save();
    }
}

TEST_F(FollowingDrawings, NotesAndTextsWithALeaderLineGoAlongWithTheirPartWhereverTheUserHasPutThem) {
    beam = Beam({0, 0, 3600}, {6000, 0, 3600});
    Number();
    const int elevation = MakeElevation(50);
    Commit();
    Open(elevation);
    constexpr int noteWithLeader = 10002, textWithLeader = 1;
    // The first is a note tied to the beam by its model and its drawing object. The second is a
    // plain text without a model, which has nothing but the point of its leader line to tell where
    // it belongs.
    grclaText_c texts[2];
    for (grclaText_c& made : texts) {
        const bool isNote = &made == texts;
        drText_s& text = made.Fields();
        text.view = World();
        text.category = isNote ? GR_T_NOTE : GR_T_TEXT;
        text.kind = isNote ? noteWithLeader : textWithLeader;
        text.model = isNote ? beam : 0;
        text.associated = isNote ? all.GetDrawingObjectOf(beam, text.view) : 0;
        text.first = text.second = text.third = text.position = {2000, 3600, 0};
        ASSERT_TRUE(made.Insert());
        made.GetLeaderLineContainer().Prepare();
        ASSERT_TRUE(made.Modify());
    }
    const Vector_c byHand[] = {{300, 400, 0}, {300, 0, 0}};  // texts take their leader lines along
    Vector_c tips[] = {texts[0].Fields().first, texts[1].Fields().first};
    for (const Vector_c& by : {Vector_c{1000, 0, 200}, {0, 0, -500}}) {
        // Taken anew in every round, since the texts have been moved by hand at the end of the
        // round before.
        const Vector_c before[] = {texts[0].Fields().position, texts[1].Fields().position};
        Save();
        MoveEnds(beam, by, by);
        Commit();
        ASSERT_TRUE(Update(elevation));
        Open(elevation);
        // The elevation shows the model's x and z, so a move of 1000, 0, 200 becomes 1000, 200 in
        // the view.
        const Vector_c way{by.x, by.z, 0};
        for (size_t i = 0; i < 2; ++i) {
            grclaText_c& text = texts[i];
            // Closing and opening the drawing has replaced its content, so the objects kept here
            // must read their records again before they are compared.
            ASSERT_TRUE(text.Select(text.GetId()));
            EXPECT_LT(geometry::Distance(text.Fields().position, before[i] + way), 0.01) << i;
            EXPECT_LT(geometry::Distance(text.GetLeaderLineContainer().Get(0)->GetPoints().back(), tips[i] + way), 0.01) << i;
            ASSERT_TRUE(all.MoveObjects({{text.GetId(), 0, GR_O_TEXT}}, {}, World(), byHand[i], World()));
            ASSERT_TRUE(text.Select(text.GetId()));
            // The tips are read back rather than reckoned, because a move by hand does not treat
            // the leader lines of both kinds alike.
            tips[i] = text.GetLeaderLineContainer().Get(0)->GetPoints().back();
        }
    }
}

TEST_F(FollowingDrawings, LevelMarksStayBesideTheStructureAndOnThePartToWhichTheyWereCopied) {
    beam = Beam({0, 0, 3600}, {6000, 0, 3600});
    const int next = Beam({8000, 0, 3600}, {12000, 0, 3600});
    Number();
    const int elevation = MakeElevation(50);
    Commit();
    Open(elevation);
    grclaText_c mark;
    drText_s& text = mark.Fields();
    text.view = World();
    text.category = GR_T_LEVEL_MARK;
    text.kind = 16;
    text.model = beam;
    // The mark stands 2000 to the left of the beam, where there is no part beneath it. It can find
    // its height by the beam in its model field alone.
    text.first = text.second = text.third = text.position = {-2000, 3675, 0};
    mark.SetLevel(3675, 3675);
    ASSERT_TRUE(mark.Insert());
    // 12000 to the right puts the copy at x 10000, which lies on the second beam between 8000 and
    // 12000.
    ASSERT_TRUE(all.CopyObjects({{mark.GetId(), 0, GR_O_TEXT}}, {}, World(), {12000, 0, 0}, World()));
    const int copy = all.GetObjectIds(GR_O_TEXT).back();
    Save();
    const auto expectAt = [&](double markHeight, double copyHeight) {
        Commit();
        ASSERT_TRUE(Update(elevation));
        Open(elevation);
        for (const auto& [id, at] : {std::pair(mark.GetId(), Vector_c{-2000, markHeight, 0}), {copy, {10000, copyHeight, 0}}}) {
            drText_s now;
            ASSERT_TRUE(all.ReadRecord(id, now));
            EXPECT_LT(geometry::Distance(now.first, at), 0.01) << now.first.x << ' ' << now.first.y;
        }
        Save();
    };
    // An update without a change in the model must leave both where they are.
    expectAt(3675, 3675);
    MoveEnds(beam, {0, 0, 500}, {0, 0, 500});
    // The first beam takes its own mark along. The copy stays, although it was made from a mark of
    // that beam.
    expectAt(4175, 3675);
    MoveEnds(next, {0, 0, -300}, {0, 0, -300});
    // Now the second beam goes down by 300 and takes the copy from 3675 to 3375, while the
    // original keeps its 4175.
    expectAt(4175, 3375);
}

TEST_F(FollowingDrawings, ACountOfRoundingsThatTheUserHasCorrectedStays) {
    beam = Beam({0, 0, 0}, {3000, 0, 0});
    opening = Cut(beam, 1000, -60, 1400, 60);
    for (const size_t corner : {0, 1, 2, 3}) Round(corner, 30);
    Commit();
    Number();
    const int drawing = MakeDrawing(KIND_SINGLE_PART, beam);
    Commit();
    // Keeps the chains that end in "R 30". The dimension of a corner that has been changed to 50
    // drops out of the comparison.
    const auto told = [&] {
        Lines_t chains = Chains();
        std::erase_if(chains, [](const std::string& chain) { return !chain.ends_with("R 30"); });
        return chains;
    };
    const auto updated = [&] {
        Commit();
        EXPECT_TRUE(Update(drawing) && all.OpenDrawing(drawing, 0));
        return told();
    };
    Open(drawing);
    EXPECT_EQ(told(), Lines_t{"4x R 30"});
    Save();
    Round(2, 50);
    // Corner 2 has 50 now, so the count that the program has made itself goes from 4 to 3.
    EXPECT_EQ(updated(), Lines_t{"3x R 30"});
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; all.ReadRecord(id, d) && d.prefix.text == "3x R ") {
            // A wrong number on purpose: 6 cannot come from counting the four corners, so finding
            // it later proves that the user's text was kept.
            d.prefix.text = "6x R ";
            all.WriteRecord(d);
        }
    Save();
    EXPECT_EQ(updated(), Lines_t{"6x R 30"});
    Save();
    Round(1, 50);
    // Two corners with 30 are left, yet the text is not set back to "2x", even though the
    // roundings themselves have changed.
    EXPECT_EQ(updated(), Lines_t{"6x R 30"});
}

TEST_F(FollowingDrawings, ACopiedNoteTellsOfThePartToWhichItPoints) {
    const int first = Beam({0, 0, 0}, {2000, 0, 0}, "IPE300");
    Beam({0, 1000, 0}, {2000, 1000, 0}, "IPE200");
    Number();
    const int plan = MakePlan(20);
    Commit();
    Open(plan);
    drMarkElement_s profile;
    profile.kind = 24;
    profile.name = "PROFILE";
    drText_s note;
    note.view = World();
    note.category = GR_T_NOTE;
    note.kind = 10001;
    note.model = first;
    // The content holds an element and not a finished word, so the profile is read from the part
    // to which the note belongs. That is how a copy can show another text.
    note.content = all.StoreText(0, all.BuildMarkContent({profile}));
    note.associated = all.GetDrawingObjectOf(first, note.view);
    note.first = note.second = note.third = {500, 75, 0};
    note.position = {700, 400, 0};  // on its upper edge
    ASSERT_TRUE(state().current->Insert(note));
    // The tip starts at 500, 75. The copies have theirs at y 85, 1075 and 575, so the first is
    // still close to the first beam, the second close to the one at y 1000, and the third close to
    // neither.
    for (const double y : {10.0, 1000.0, 500.0})  // along its part, to the other one, beside both
        ASSERT_TRUE(all.CopyObjects({{note.id, 0, GR_O_TEXT}}, {}, note.view, {300, y, 0}, note.view));
    // One copy tells of the second beam. The copy that points to nothing near it keeps the part of
    // the original, which makes three with IPE300.
    EXPECT_EQ(Words(GR_O_TEXT), (Lines_t{"IPE200", "IPE300", "IPE300", "IPE300"}));
    // The model object and the object in the drawing have to change together in a copy, or a later
    // update would follow one beam and tell of the other.
    for (const int id : all.GetObjectIds(GR_O_TEXT))
        EXPECT_EQ(all.GetAssociatedObject(id), all.GetDrawingObjectOf(all.GetModelObject(id), note.view));
}

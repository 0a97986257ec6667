/*
 * Checks how an assembly drawing tells a row of equal plates welded to a beam: with one mark, one
 * weld sign and one chain of dimensions. Each test builds the beam and its treads, numbers the
 * model, makes the drawing and compares its texts. The first one also changes the model and
 * updates the drawing, to see that the counts follow.
 */
#include "workshop_fixture.h"

// The treads of a flight: what stands in a row is marked, welded and dimensioned once.
TEST_F(WorkshopDrawings, TellARowOfEqualPartsOnce) {
    beam = Beam({0, 0, 0}, {3600, 0, 0});
    std::vector<int> treads, welds;
    // This gives six treads, at 500 to 2500. Each is 160 by 120 in the view, thus 200 wide.
    for (double x = 500; x < 2600; x += 400) {
        treads.push_back(Plate("PL6", {{x, -60, 4}, {x + 160, 60, 4}, {x + 160, 60, 800}, {x, -60, 800}}));
        welds.push_back(Weld(beam, treads.back(), 4, true));
    }
    Commit();
    Number();
    Commit();
    Set([](drDrawing_s& d) {
        d.part_mark.merge = true;
        d.dimensioning.combine_part_dimensions = 2;
        d.dimensioning.min_parts_num_to_combine = 3;
    });
    const int drawing = MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"6x", "P/1", "PL6*200", " N/S", "/1", "IPE300"}));
    EXPECT_EQ(Words(GR_O_WELD), (Lines_t{"4", "6x"}));
    // Half the thickness of 6, laid across the slope, moves the edge by 1.8 in x and 2.4 in y: 500
    // - 1.8 = 498.2, and 120 + 4.8 = 124.8.
    EXPECT_EQ(Chains(), (Lines_t{"498.2 5x400=2000 1101.8", "87.6 124.8 87.6", "725 71 79", "3600", "300", "150", "36.87°"}));
    ExpectLegible("flight");
    all.CloseDrawing("no");

    Edit<db_weld_s>(welds[1], [](db_weld_s& weld) { weld.seams[0].size = 6; });
    library->DeleteObject(treads[4]);
    Commit();
    ASSERT_TRUE(Update(drawing));
    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"5x", "P/1", "PL6*200", " N/S", "/1", "IPE300"}));
    // Of six welds one went with its tread and one is now 6 thick, so four remain.
    EXPECT_EQ(Words(GR_O_WELD), (Lines_t{"4", "4x", "6"})) << "the thicker one is marked by itself";
    all.CloseDrawing("no");
}

// Their rise is rounded, so each lies a little higher over the stringer than the one before.
TEST_F(WorkshopDrawings, TellWhereAFlightBeginsAndEnds) {
    beam = Beam({0, 0, 0}, {3600, 0, 0});
    const auto tread = [&](double x, double y) {
        return Plate("PL8", {{x, y, 4}, {x + 200, y - 150, 4}, {x + 200, y - 150, 800}, {x, y, 800}});
    };
    for (int i = 0; i < 8; ++i) Weld(beam, tread(400 + 350 * i, 100 + 0.8 * i), 4, true);
    Commit();
    Number();
    Set([](drDrawing_s&) {});
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("even");
    // The last tread lies 7 * 0.8 = 5.6 higher than the first, so two height chains are needed:
    // 96.8 + 5.6 = 102.4.
    EXPECT_EQ(Chains(), (Lines_t{"397.6 350 350 350 350 350 350 350 752.4", "96.8 156.4 46.8", "102.4 156.4 41.2", "725 71 79", "3600",
                                 "300", "150", "36.87°"}));
}

TEST_F(WorkshopDrawings, TellEqualTreadsByThemselvesWherePostsStandAmongThem) {
    beam = Beam({0, 0, 0}, {3600, 0, 0});
    for (int i = 0; i < 8; ++i) {
        const double x = 400 + 350 * i;
        Weld(beam, Plate("PL8", {{x, 100, 4}, {x + 200, -50, 4}, {x + 200, -50, 800}, {x, 100, 800}}), 4, true);
    }
    // The first two posts stand within the length of a tread, the third behind the last tread.
    for (const double x : {500, 1810, 3120}) Weld(beam, Beam({x, 150, 0}, {x, 1150, 0}, "HEA100"), 4, true);
    Commit();
    Number();
    Set([](drDrawing_s&) {});
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("posts");
    EXPECT_TRUE(Chains().contains("397.6 7x350=2450 752.4")) << testing::PrintToString(Chains());
}

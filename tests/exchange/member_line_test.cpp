/*
 * Checks the lines, cuts and outlines that are derived from parts for export, by building small
 * parts whose results can be worked out by hand. The parts are created in the model first and then
 * changed there by fittings, cuts or attachments, while the same record goes on serving to ask for
 * the line. Planes are given by three points each.
 */
#include "exchange/detailing/member_line.h"

#include "base/options/opt_options.h"
#include "exchange/api/member_axis.h"
#include "exchange/exchange_run.h"

TEST(MemberLine, RunsThroughTheCardinalPointAndEndsAtFittings) {
    System system;
    system.NewModel();
    db_part_s beam = part("IPE200");  // 200 x 100, to the left of its line and below it
    beam.place = {1, 1, 2, 0, 0, 0, {}, {}};
    ASSERT_TRUE(models().CreateBeam(beam, {0, 1000, 0}, {6000, 1000, 0}));
    const auto expectNear = [](const Vector_c& a, const Vector_c& b) {
        EXPECT_LT(geometry::Distance(a, b), 0.01) << a.x << " " << a.y << " " << a.z;
    };

    pmlLine_s line;
    ASSERT_TRUE(pml_member_line(beam, true, line));
    expectNear(line.ends[0], {0, 1000, 0});
    expectNear(line.ends[1], {6000, 1000, 0});
    expectNear(line.up, {0, 0, 1});
    // With false the line runs through the middle of the section: half the width, 50, to the left
    // of y = 1000 and half the height, 100, below.
    ASSERT_TRUE(pml_member_line(beam, false, line));
    expectNear(line.ends[0], {0, 1050, -100});
    EXPECT_FALSE(pml_member_cuts(beam, line.ends).isCut);

    const Vector_c plane[] = {{500, 0, 0}, {500, 1000, 0}, {500, 0, 1000}};
    ASSERT_TRUE(models().CreateFitting(beam.id, plane));
    // The option is on for this one call and is turned off before any check can leave the test, so
    // that other tests do not inherit it.
    optOptions_c::Get().SetBool("QZ_PML_EXPORT_USE_ADDITIONAL_CUT_DIST", true);
    const pmlCuts_s cuts = pml_member_cuts(beam, line.ends);
    optOptions_c::Get().SetBool("QZ_PML_EXPORT_USE_ADDITIONAL_CUT_DIST", false);
    EXPECT_EQ(std::pair(cuts.isCut, cuts.freeEnd), std::pair(true, 2));
    // pml_member_cuts moves the ends it is given: to the fitting at x = 500, and then 1 outwards
    // at both ends, which makes 499 and 6001.
    expectNear(line.ends[0], {499, 1050, -100});
    expectNear(line.ends[1], {6001, 1050, -100});
    expectNear(cuts.outwards[0], {-1, 0, 0});

    std::vector<Vector_c> section = pml_plate_outline(beam);
    EXPECT_NEAR(pml_center_plate_outline(beam, section, line.ends), 5501, 0.01);
    ASSERT_FALSE(section.empty());
    // The outline is moved to the middle of the line: (499 + 6001) / 2 = 3250.
    EXPECT_NEAR(section[0].x, 3250, 1);

    db_part_s plate = part("PL12");
    ASSERT_TRUE(models().CreatePlate(plate, {{0, 0, 0}, {300, 0, 0}, {300, 200, 0}, {0, 200, 0}}));
    EXPECT_EQ(pml_plate_thickness(plate), 12);
    ASSERT_TRUE(pdms_member_line(plate, line));
    // The line of a plate runs through its thickness, so it is 12 long and not 300.
    EXPECT_NEAR(geometry::Distance(line.ends[0], line.ends[1]), 12, 0.01);
}

TEST(MemberLine, TheLineOfATeeIsThatOfTheWholeSection) {  // which is the one that the file names
    System system;
    system.NewModel();
    db_part_s tee = part("HEA300");
    tee.place = {0, 1, 2, 0, 0, 0, {}, {}};  // below its line
    models().CreateBeam(tee, {0, 0, 0}, {6000, 0, 0});
    pmlLine_s before, after;
    ASSERT_TRUE(pml_member_line(tee, true, before));
    // The HEA300 is 290 high and hangs below its line, so a level plane at z = -145 halves it.
    const Vector_c lengthwise[] = {{0, 0, -145}, {0, 1000, -145}, {1000, 0, -145}};
    ASSERT_TRUE(models().CreateLineCut(tee.id, lengthwise));
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(tee.id, 0, box));
    // Makes sure that the cut took effect; otherwise equal lines before and after would prove
    // nothing.
    ASSERT_NEAR(box.max.z - box.min.z, 145, 1);
    ASSERT_TRUE(pml_member_line(tee, true, after));
    EXPECT_LT(geometry::Distance(before.ends[0], after.ends[0]) + geometry::Distance(before.ends[1], after.ends[1]), 0.01);
}

TEST(MemberLine, PiecesOfAPolybeamFollowItsArcs) {
    System system;
    system.NewModel();
    db_part_s bent = part("IPE200");
    ASSERT_TRUE(models().CreatePolybeam(bent, {{0, 0, 0}, {1000, 1000, 0}, {2000, 0, 0}, {2000, -500, 0}}));
    // Changes the record alone, after the polybeam was created; the pieces are worked out from
    // this record. The second point then lies on an arc from the first to the third.
    bent.contour[1].chamfer = 4;
    double length = 0;
    for (const db_part_s& piece : qzStraightPieces(bent)) length += geometry::Distance(piece.contour[0].p, piece.contour[1].p);
    // The circle through the first three points has its centre at (1000, 0) and a radius of 1000,
    // so half of it is 3141.6 long, and 500 go straight on. Chords are shorter than the arc, hence
    // the tolerance of 10.
    EXPECT_NEAR(length, 1000 * M_PI + 500, 10) << "a half circle, and on";
}

TEST(MemberLine, EndsWhereAnotherPartCutsItAlsoWithAHaunchAtItsSide) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA300"), haunch = part("PL20*200"), cutter = part("PL1000*1000");
    models().CreateBeam(beam, {0, 0, 0}, {6000, 0, 0});
    models().CreateBeam(haunch, {3000, 0, 200}, {3300, 0, 200});
    models().CreateBeam(cutter, {5500, 0, 0}, {6500, 0, 0});
    // The cutter covers the whole section from x = 5500 on. It is deleted once it has cut, and the
    // cut has to remain without it.
    ASSERT_TRUE(models().CutPartWithPart(beam.id, cutter.id) && models().DeleteObject(cutter.id));
    ASSERT_TRUE(models().AttachToPart(beam.id, haunch.id));
    pmlLine_s line;
    ASSERT_TRUE(pml_member_line(beam, false, line));
    // The haunch lies between 3000 and 3300 and above the beam, so it must not affect the length
    // of 5500.
    EXPECT_NEAR(geometry::Distance(line.ends[0], line.ends[1]), 5500, 0.1);
}

TEST(MemberLine, ACutAlsoEndsAMemberThatAFittingMakesLonger) {
    System system;
    system.NewModel();
    db_part_s beam = part("IPE200");
    ASSERT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0}));
    const Vector_c farther[] = {{-100, 0, 0}, {-100, 100, 0}, {-100, 0, 100}}, cut[] = {{50, 0, 0}, {50, 100, 0}, {50, 0, 100}};
    ASSERT_TRUE(models().CreateFitting(beam.id, farther));
    ASSERT_TRUE(models().CreateLineCut(beam.id, cut));
    // The setback counts from the end passed in, x = 0, to the cut at 50. Counted from the fitting
    // at -100 it would be 150.
    EXPECT_NEAR(qzFindCutEnds(beam, {{{0, 0, 0}, {3000, 0, 0}}})[0].setback, 50, 0.01);
}

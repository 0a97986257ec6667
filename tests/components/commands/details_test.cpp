// The figures are worked out by hand: HEA300 is 290 x 300 with flanges of 14, IPE300 is 300 x 150.

#include <numbers>

#include "command_model.h"
#include "components/commands/bolt_commands.h"
#include "components/commands/catalog_queries.h"
#include "components/commands/coordinate_systems.h"
#include "components/commands/cut_commands.h"
#include "components/commands/geometry_queries.h"
#include "components/commands/model_changes.h"
#include "components/commands/object_lists.h"
#include "components/commands/object_queries.h"
#include "components/commands/part_queries.h"
#include "components/commands/plate_commands.h"
#include "components/commands/ucmd_welding.h"
#include "corpa/objects/seams.h"
#include "corpa/records/connectors.h"
#include "fundora/log.h"

using namespace component;

namespace {

// Each test runs twice with the same figures, once in the global plane and once in the skew one. A
// command that mixes up local and global coordinates can pass the first run but not the second.
class DetailCommands : public CommandModel, public testing::WithParamInterface<bool> {
protected:
    // The member plane is declared below but is initialised before this body runs, and the base
    // has made the new model by then.
    DetailCommands() { geometry::SetCurrent(plane); }
    const geoTransformation_t plane = GetParam() ? Skew() : geoTransformation_t();

    // The corners are taken by value because the command may rewrite the list it is given, as the
    // clockwise plate further down shows.
    static int Plate(std::vector<Vector_c> corners, const char* profile = "PL10") {
        return ucmd_create_contour_plate(Part(profile), int(corners.size()), corners);
    }
};

}  // namespace

// The suffix makes a failure tell at once which of the two planes it happened in.
INSTANTIATE_TEST_SUITE_P(Planes, DetailCommands, testing::Bool(), [](const auto& info) { return info.param ? "Skew" : "Global"; });

// Half of 290 puts the column face at x = 145. A plate of 20 reaches from there to 165, which is
// where the beam has to end. The steps build on each other: fitting, plate, bolts, then the weld
// between beam and plate.
TEST_P(DetailCommands, MakeAnEndPlate) {
    const int column = Beam("HEA300", {}, {0, 4000, 0}), beam = Beam("IPE300", {0, 3000, 0}, {6000, 3000, 0});
    // Taken before bolting, because the holes are checked later as the difference to this volume.
    const double wholeColumn = models().GetMass(column).volume;
    std::array<Vector_c, 32> points;
    int count = 0;
    double inside = 0;
    // At z = 100 the line misses the web and passes through the two flanges only, entering at 145
    // and leaving at 131, then entering at -131. The length inside is 2 x 14 = 28. The two points
    // given are just 1 apart and lie far outside the column.
    ucmd_durchstosz(column, {6000, 3000, 100}, {5999, 3000, 100}, count, inside, points);
    ASSERT_EQ(count, 4) << "the line has no ends";
    EXPECT_TRUE(IsAt(points[0], {145, 3000, 100}));
    EXPECT_TRUE(IsAt(points[2], {-131, 3000, 100}));
    EXPECT_NEAR(inside, 28, 1e-6);

    // Three points give the plane x = 165. The side towards the column goes, and the part from 165
    // to 6000 stays.
    ASSERT_TRUE(ucmd_create_fitting(beam, std::array<Vector_c, 3>{{{165, 0, 0}, {165, 1, 0}, {165, 0, 1}}}));
    Box_t box{};
    EXPECT_EQ(ucmd_extrema(beam, box[0], box[1], box[2], box[3], box[4], box[5], count), 0);
    EXPECT_TRUE(Fills(beam, {165, 6000, 2850, 3150, -75, 75}));
    EXPECT_TRUE(Fills(beam, box));
    // The beam was made from x = 0, yet this line begins at the fitted end.
    ASSERT_EQ(ucmdGetPartReferenceLine(beam, 1, count, points), 1);
    EXPECT_TRUE(IsAt(points[0], {165, 3000, 0}));

    // The plate's own plane stays current: x upward, y across, z along the beam.
    ucmd_part_record_t record = Part("PL20*170");
    record.Set(record.depth, 1);
    const int plate = ucmd_create_beam(record, {145, 2840, 0}, {145, 3160, 0}, {145, 2840, 100}, 1);
    // These places are in the plate's own plane, whose origin is the plate's start at y = 2840.
    // The last one, 260 and 45, therefore lies at y = 2840 + 260 = 3100 and z = 45 in the plane of
    // the test.
    const int bolts =
        ucmd_create_bolt(Bolts({{60, -45, 0}, {60, 45, 0}, {260, -45, 0}, {260, 45, 0}}), Joining({column, plate}), {}, {1000, 0, 0});
    ucmd_weld_record_t fillet;
    // The seam has a size but no type, and a weld must still come of it.
    fillet.Set(fillet.seams[0].type, UnsetInteger);
    fillet.Set(fillet.seams[0].size, 6);
    fillet.Set(fillet.around, 1);
    fillet.Set(fillet.shop, 1);
    fillet.Set(fillet.connectAssemblies, 1);
    const int weld = ucmd_create_welding(fillet, Joining({beam, plate}));
    ASSERT_TRUE(plate && bolts && weld);
    // Creating the plate left its own plane current. Without this step the figures below would be
    // compared in the wrong coordinates.
    ASSERT_TRUE(ucmd_xc_goto_plane(plane));

    EXPECT_TRUE(Fills(plate, {145, 165, 2840, 3160, -85, 85}));
    // The full plate has 1,088,000 and the holes of radius 11 take about 30,411. A polygon differs
    // a little from its circle, hence the wide tolerance.
    EXPECT_NEAR(models().GetMass(plate).volume, 20 * (320 * 170 - 4 * std::numbers::pi * 11 * 11), 1500) << "four holes, as polygons";
    // One flange loses about 21,287. Holes through both flanges would take twice that and fall far
    // outside the tolerance.
    EXPECT_NEAR(wholeColumn - models().GetMass(column).volume, 14 * 4 * std::numbers::pi * 11 * 11, 1000) << "in one flange";
    const std::vector<model::BoltPlace_s> places = models().GetBoltPositions(bolts);
    ASSERT_EQ(places.size(), 4u);
    EXPECT_NEAR(places[3].at.y, 3100, 1e-4);
    EXPECT_NEAR(places[3].at.z, 45, 1e-4);
    EXPECT_EQ(places[3].parts, 2);
    // The sum is 14 + 20 + 8 + 19 = 61, and 65 is the next length in the catalog.
    EXPECT_EQ(places[3].length, 65) << "the next length after grip 14 + 20, washer 8 and nut 19";
    geometry::Extrema_c boltBox;
    ASSERT_TRUE(models().GetSolidExtrema(bolts, boltBox));
    EXPECT_NEAR(boltBox.min.x, 165 - 65, 1e-4) << "the head lies on the plate, the far flange is not bolted";

    double length = 0;
    // The seam paths are in global coordinates, so a point is turned to the current plane before
    // its x is compared. Lengths are the same in both and need no turning. The sum comes near the
    // full outline of the section only if the weld runs all the way round.
    for (const WeldCrossSection_s& seam : model::objects::SeamOf(*ucmdRead<db_weld_s>(weld), 1))
        for (size_t i = 1; i < seam.path.size(); ++i) {
            length += geometry::Distance(seam.path[i - 1], seam.path[i]);
            EXPECT_NEAR(geometry::ToLocal(seam.path[i]).x, 165, 1e-3);
        }
    EXPECT_NEAR(length, 1160, 8) << "the tables give IPE300 a surface of 1.16 m2/m";

    qz_list_t members, types;
    EXPECT_EQ(ucmd_get_assembly_list(plate, members, types), 2);
    EXPECT_EQ(ucmd_get_assembly_primary_part(plate), beam);
    // Plate and column share the face at x = 145, which counts as contact and not as a clash.
    EXPECT_EQ(ucmd_clash_checking(plate, column), model::TOUCHING);
    EXPECT_EQ(ucmd_get_screw_type(bolts), 1);
}

// The flags given to a modify command choose which fields of the record are written. Fields that
// were set but not chosen must leave the object as it was.
TEST_P(DetailCommands, ChangeWhatTheyHaveRead) {
    const int beam = Beam("IPE300", {}, {3000, 0, 0}), plate = Beam("PL20*200", {0, 0, 85}, {300, 0, 85});
    qz_part_t part;
    ASSERT_TRUE(ucmd_select_part(beam, part));
    EXPECT_EQ(part.Get(part.profileType), 1);
    EXPECT_EQ(part.Get(part.profileValues[1]), 150);
    part.Set(part.profile, "HEA300");
    part.Set(part.group, 5);
    part.Set(part.plane, 1);
    part.Set(part.endOffset, {100, 0, 0});
    // With no flag there is nothing to write, and the call reports failure.
    EXPECT_FALSE(ucmd_modify_part_object(part, 0));
    // HEA300 is set in the record but not chosen by these flags, so the box keeps the 300 x 150 of
    // IPE300. The new plane moves it from -150..150 to 0..300 in y, and the end offset lengthens
    // it from 3000 to 3100.
    ASSERT_TRUE(ucmd_modify_part_object(part, 2 | 4));
    EXPECT_TRUE(Fills(beam, {0, 3100, 0, 300, -75, 75}));
    EXPECT_EQ(ucmdRead<db_part_s>(beam)->group, "5");
    part.Set(part.profile, "nothing");
    // Flag 1 does write the profile, so an unknown name is refused here.
    EXPECT_FALSE(ucmd_modify_part_object(part, 1));

    const int bolts = ucmd_create_screw(Bolts({{50, 20, 0}, {150, 20, 0}}), Joining({beam, plate}), {}, {1000, 0, 0});
    const db_bolt_s stored = ucmdRead<db_bolt_s>(bolts).value();
    // The positions are stored next to the spacings, and the two must agree, or remaking them from
    // the spacings would move the bolts.
    EXPECT_EQ(models().MakeBoltPositions(stored.distX, stored.distY, stored.shape), stored.positions) << "what its dialog would make of it";
    qz_screw_t screw;
    ASSERT_TRUE(ucmd_select_screw(bolts, screw));
    screw.Set(screw.size, 16);
    screw.Set(screw.holeSize, 18);
    screw.Set(screw.planeOffset, 30);
    ASSERT_TRUE(ucmd_modify_screw_object(screw, 4 | 8));
    const model::BoltPlace_s second = models().GetBoltPositions(bolts).at(1);
    // The offset of 30 takes y from 20 to 50 while x stays at 150. The hole diameter travels as
    // the third coordinate so that one comparison covers all three.
    EXPECT_TRUE(IsAt({second.at.x, second.at.y, second.hole}, {150, 50, 18}));

    ucmd_weld_record_t weld;
    weld.Set(weld.seams[1].type, 1003);
    weld.Set(weld.seams[1].throat, 4);
    weld.Set(weld.preparation, 3);
    weld.Set(weld.direction, {0, 0, 5});
    const int id = ucmd_create_welding(weld, Joining({beam, plate}));
    weld.Set(weld.seams[1].size, 8);
    // Changed in the record only: with the flags used below the weld keeps its first direction,
    // which is read back as 0, 0, 1000 whatever its length was when sent.
    weld.Set(weld.direction, {1, 0, 0});
    weld.Set(weld.reference, std::string(27, 'r'));
    ASSERT_TRUE(ucmdModifyWelding(id, weld, 1, 0));
    ucmd_weld_select_t selected;
    ucmd_weld_attributes_t all;
    ASSERT_TRUE(ucmd_select_welding(id, selected) && ucmdSelectWeldingAttributes(id, all));
    // Reading by byte offset checks the layout itself. A member that has shifted would still agree
    // with itself if it were written and read by name.
    EXPECT_EQ(selected.Get(Int_t{52}), 3);
    EXPECT_EQ(selected.Get(Double_t{56}), 8);
    EXPECT_TRUE(IsAt(selected.Get(Point_t{152}), {0, 0, 1000}));
    EXPECT_EQ(all.Get(Int_t{44}), 1003);
    EXPECT_EQ(all.Get(Double_t{232}), 4);
    EXPECT_EQ(all.Get(Int_t{216}), 3);
    // The text was sent with 27 characters and is cut to 23.
    EXPECT_EQ(all.Get(all.reference).size(), 23u);
}

TEST_P(DetailCommands, CleanTheCornersOfPlates) {
    // Whether a corner is dropped depends on neither its distance nor its slope alone. A corner
    // 0.5 off a line of 1000 goes while 0.2 off a line of 10 stays, yet a slope of 0.05 in 5 goes
    // while 2 in 500 stays. Near duplicates and a repeated first corner go too. With fewer than
    // three corners left, the count is 0.
    const struct {
        std::vector<Vector_c> corners;
        int left;
    } cases[] = {
        {{{0, 0}, {500, 0.5}, {1000, 0}, {1000, 1000}, {0, 1000}}, 4},
        {{{0, 0}, {500, 2}, {1000, 0}, {1000, 1000}, {0, 1000}}, 5},
        {{{0, 0}, {5, 0.05}, {10, 0}, {10, 10}, {0, 10}}, 4},
        {{{0, 0}, {5, 0.2}, {10, 0}, {10, 10}, {0, 10}}, 5},
        {{{0, 0}, {90, 0}, {90, 0.2}, {90, 90}, {0, 0}}, 3},
        {{{0, 0}, {90, 0}, {90, 0.2}}, 0},
        {{{0, 0}, {100, 0}, {200, 0}, {300, 0}}, 0},
    };
    for (const auto& [corners, left] : cases)
        EXPECT_EQ(models().GetCornerCount(Plate(corners)), left) << corners[1].x << " " << corners[1].y;

    std::vector<Vector_c> clockwise = {{0, 0}, {0, 1000}, {1000, 1000, 5}, {1000, 0}};
    // The command turns the list round in place, so the order as sent has to be kept for the
    // chamfer call below.
    const std::vector<Vector_c> asSent = clockwise;
    const int plate = ucmd_create_contour_plate(Part("PL10"), 4, clockwise);
    // The same ring now runs anticlockwise and begins at what was the second corner. The height of
    // 5 is still in the list, but the plate itself is flat, from -5 to 5.
    EXPECT_EQ(clockwise, (std::vector<Vector_c>{{0, 1000}, {0, 0}, {1000, 0}, {1000, 1000, 5}}));
    EXPECT_TRUE(Fills(plate, {0, 1000, 0, 1000, -5, 5}));

    // The corner is numbered as in the list sent, whose order differs from the stored one. The
    // command has to match it by its coordinates.
    ASSERT_TRUE(ucmd_chamfer_polygon_vertex(plate, 1, 1, 100, 100, 4, asSent));
    int type = 0;
    double x = 0, y = 0;
    EXPECT_TRUE(ucmdGetPolygonPlateCornerChamferData(plate, 1, type, x, y) && x == 100) << "the corner is found by its place";
    // The chamfer takes a triangle of 100 x 100 / 2 = 5000 from the area.
    EXPECT_NEAR(models().GetMass(plate).volume, 10 * (1e6 - 5000), 1);
    EXPECT_FALSE(ucmdGetPolygonPlateCornerChamferData(plate, 4, type, x, y) || x);

    // Any three points share some plane, so the refusal at 5 and -5 shows that height over the
    // current plane is what counts.
    for (const double z : {0.0, 5.0, -5.0}) {
        std::vector<Vector_c> legs = {{0, 0}, {200, 0}, {200, 100, z}};
        EXPECT_EQ(ucmd_create_folded_plate(Part("PL10*80"), 3, legs) != 0, z == 0) << z;
    }
}

TEST_P(DetailCommands, TubesCountAsSolidBarsWhereThatIsWanted) {
    const int tube = Beam("SHS100*5", {}, {1000, 0, 0});
    const double hollow = models().GetMass(tube).volume;
    // The switch names no part, so it holds for later measurements as well and has to be set back.
    // Solid, the bar is 100 x 100 x 1000 = 1e7, less a little for rounded corners.
    ucmdSetInnerContoursExcluded(1);
    EXPECT_NEAR(models().GetMass(tube).volume, 1e7, 1e5);
    ucmdSetInnerContoursExcluded(0);
    EXPECT_EQ(models().GetMass(tube).volume, hollow);
}

TEST_P(DetailCommands, CutCopyAndSplit) {
    const int bar = Beam("PL100*100", {}, {1000, 0, 0}), cutter = Beam("PL20*20", {500, -200, 0}, {500, 200, 0});
    int failed = 0;
    // The cutter is deleted straight away, and the cut has to outlast it.
    ASSERT_TRUE(ucmd_create_part_cut(bar, cutter, 0) && ucmd_delobj(cutter, failed));
    ASSERT_TRUE(ucmd_create_line_cut(bar, std::array<Vector_c, 3>{{{900, 0, 0}, {900, 1, 0}, {900, 0, 1}}}));
    // 9,000,000 remain after the line cut at 900, and the square hole takes 40,000 of them.
    EXPECT_NEAR(models().GetMass(bar).volume, 900 * 100 * 100 - 20 * 20 * 100, 1);

    qz_points_t loop;
    ASSERT_EQ(ucmd_get_face_edge_points(bar, {0, 10, 0}, {1000, 10, 0}, UnsetInteger, 1, loop), 4) << "the hole";
    // The hole has corners at x = 490 and 510 and at z = -10 and 10. Taking absolute values folds
    // all four onto one expected point.
    for (const Vector_c& p : loop.Items()) EXPECT_TRUE(IsAt({std::abs(p.x - 500), p.y, std::abs(p.z)}, {10, 10, 10}));
    ASSERT_EQ(ucmd_get_face_edge_points(bar, {}, {0.05, 0, 0}, 1, 1, loop), 4) << "the current plane cuts it in two";
    // Two equal points give no direction, so there is no result.
    EXPECT_EQ(ucmd_get_face_edge_points(bar, {}, {}, 1, 0, loop), 0);

    std::vector<qz_solid_edge_t> edges(16);
    int count = 0;
    // No room for edges gives -1, which is not the same as finding none.
    EXPECT_EQ(ucmdGetSolidEdges(bar, 0, edges, count, 0), -1);
    EXPECT_TRUE(ucmdGetSolidEdges(bar, 0, edges, count, 16) == 1 && count == 8);

    const std::array<int, 256> ids = {bar};
    // The factors add up from copy to copy, so the third lies 1 + 1 + 2 = 4 steps of 100 away. The
    // second vector shifts it by 50 just once.
    const std::array<double, 256> factors = {1, 1, 2};
    qz_list_t parts;
    // 300 copies would need more factors than the 256 in the array. The count of four parts below
    // shows that this refusal copied nothing.
    EXPECT_FALSE(ucmdCopyObjectsByVectors(ids, 1, factors, 300, {100, 0, 0}, {}));
    ASSERT_TRUE(ucmdCopyObjectsByVectors(ids, 1, factors, 3, {100, 0, 0}, {0, 50, 0}));
    ucmd_xc_select_model_parts(parts);
    ASSERT_EQ(parts.count, 4);
    EXPECT_TRUE(Fills(parts.items[3], {400, 1300, 0, 100, -50, 50}));

    // The old x axis goes to y, the old y axis to -x, and the origin rises by 500. The length of
    // 900 therefore appears along y.
    const int turned = ucmdCopyObjectByThreePoints(bar, {}, {1, 0, 0}, {0, 1, 0}, {0, 0, 500}, {0, 1, 500}, {-1, 0, 500});
    EXPECT_TRUE(Fills(turned, {-50, 50, 0, 900, 450, 550}));
    const int rest = ucmdSplitMember(bar, {300, 0, 0});
    EXPECT_TRUE(Fills(rest, {300, 900, -50, 50, -50, 50}));
    // The turned copy is not in line with the bar and cannot be joined to it, whereas the piece
    // just split off can, under the id of the bar.
    EXPECT_EQ(ucmdCombineMember(bar, turned), 0);
    EXPECT_EQ(ucmdCombineMember(bar, rest), bar);
    EXPECT_TRUE(Fills(bar, {0, 900, -50, 50, -50, 50}));
}

TEST_P(DetailCommands, LeaveNothingWhenRefused) {
    const int a = Beam("IPE300", {}, {1000, 0, 0}), b = Beam("IPE300", {0, 300, 0}, {1000, 300, 0});
    // Counted after the two valid beams. A refused command that had already stored some record
    // before it gave up would show in the comparison at the end.
    const uint64_t before = model::store::Db().Count();
    ucmd_part_record_t offset = Part("IPE300");
    offset.Set(offset.dy2, NAN);
    EXPECT_FALSE(ucmd_create_beam(offset, {}, {1000, 0, 0}, {}, 0));
    EXPECT_FALSE(Beam("IPE300", {}, {NAN, 0, 0}));
    EXPECT_FALSE(Beam("IPE300", {}, {}));
    EXPECT_FALSE(Beam("StdLib.IPE300", {}, {1000, 0, 0}));
    // Three points are sent but only two are counted, and the count decides.
    EXPECT_FALSE(ucmd_create_polybeam(Part("IPE300"), 2, std::array<Vector_c, 3>{{{}, {1000, 0, 0}, {1000, 1000, 0}}}));
    EXPECT_FALSE(ucmd_create_screw(Bolts({{}}), Joining({a, b}), {}, {INFINITY, 0, 0}));
    EXPECT_FALSE(ucmd_create_bolt(Bolts({{}}), Joining({a, 10}), {}, {1000, 0, 0}));
    EXPECT_FALSE(ucmd_create_bolt(Bolts({{}}), Joining({a, 99999}), {}, {1000, 0, 0}));
    EXPECT_FALSE(ucmd_create_fitting(a, std::array<Vector_c, 3>{{{}, {0, 1e11, 0}, {0, 0, 1}}}));
    // A part cannot be welded to itself, and the reason is written to the log.
    EXPECT_FALSE(ucmd_create_welding({}, Joining({a, a})));
    EXPECT_NE(system.TakeLog().find("Illegal connections for welding"), std::string::npos);
    EXPECT_EQ(model::store::Db().Count(), before);
}

TEST_P(DetailCommands, CarryPointsBetweenPlanes) {
    qz_points_t points;
    points.Add({100, 200, 300});
    int failed = 0;
    // The angle at the origin is about 0.57 degrees, which is too flat to fix a plane.
    EXPECT_EQ(ucmd_ebene({}, {1000, 0, 0}, {1000, 10, 0}, failed), 1) << "less than a degree";
    ASSERT_TRUE(ucmd_xc_change_plane({100, 0, 0}, {100, 1, 0}, {100, 0, 1}, points));
    // The new origin is at x = 100, its x axis is the old y and its y axis the old z. So 100, 200,
    // 300 becomes 200, 300, 0 in the same list.
    EXPECT_TRUE(IsAt(points.items[0], {200, 300, 0}));
    // A matrix of zeros is refused and must change neither plane nor points, or the way back below
    // would not end at the first coordinates.
    EXPECT_FALSE(ucmd_change_to_plane(geoTransformation_t{.toGlobal = {.r = {}, .t = {}}, .toLocal = {}}, points));
    ASSERT_TRUE(ucmd_change_to_plane(plane, points));
    EXPECT_TRUE(IsAt(points.items[0], {100, 200, 300}));

    const int column = Beam("HEA300", {}, {0, 4000, 0}), beam = Beam("IPE300", {5000, 3000, 0}, {0, 3000, 0});
    std::array<qz_coordsys_t, 3> systems;
    ASSERT_TRUE(ucmd_select_coordsys(beam, systems[0]));
    // This beam runs towards -x, so its second axis points to -y, one unit from the start.
    EXPECT_TRUE(IsAt(systems[0].Get(qz_coordsys_t::points[2]), {5000, 2999, 0}));
    ASSERT_TRUE(ucmd_get_joint_coord_system(column, beam, 0, {}, {}, {}, systems, failed));
    // The beam is drawn towards the column, yet the joint's x axis points the other way, from 0 to
    // 1.
    EXPECT_TRUE(IsAt(systems[0].Get(qz_coordsys_t::points[1]), {1, 3000, 0})) << "along the beam, away from the column";
}

// What .NET code joins parts with and cuts from them: each is read back as it was given, changed, and refused where it can't be.

#include <gtest/gtest.h>

#include <numeric>

#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/parts/product_finishes.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "openapi/model/assembly_exports.h"
#include "openapi/model/attached_exports.h"
#include "openapi/model/bolt_exports.h"
#include "openapi/model/component_exports.h"
#include "openapi/model/grid_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/weld_exports.h"
#include "openapi/plugins/plugin_exports.h"
#include "support/component_length.h"
#include "support/system.h"

namespace {

// Makes a part through the same export that .NET code calls and answers its new id, or 0 when the
// export refuses it. What isn't set here stays zero from the braces. The id is written back into
// the record that was handed in.
int part(int type, const char* profile, const std::vector<Vector_c>& points, const char* material = "S235JR") {
    dotContour_t contour{};
    dotPart_t record{};
    record.head.type = type;
    dotWrite(record.profile, profile);
    dotWrite(record.material, material);
    dotWrite(record.name, "PART");
    // The count comes from the call that writes the coordinates, so the two can't disagree.
    contour.nPoints = dotWritePoints(points, contour.points);
    return dotExportCreatePart(&contour, &record) ? record.head.object.id : 0;
}
// A square of 400 by 400 at height z. The tests make one at 0 and one at 20, so that two PL20
// plates lie on each other and can be bolted or welded.
int plate(double z) { return part(DOT_CONTOUR_PLATE, "PL20", {{0, 0, z}, {400, 0, z}, {400, 400, z}, {0, 400, z}}); }
// Runs 6000 along x. A different y sets several beams side by side without touching.
int beam(double y = 0) { return part(DOT_BEAM, "HEA300", {{0, y, 0}, {6000, y, 0}}); }

// Serves as the measure of whether a cut took material away or gave it back. std::get throws if
// the report value holds another type than double, so a wrong type ends the test instead of giving
// a wrong number.
double weightOf(int id) {
    model::Value_t weight;
    EXPECT_TRUE(models().GetReportValue(id, "WEIGHT_NET", weight));
    return std::get<double>(weight);
}

// Compared before and after a run of refused calls: an equal number shows that none of them wrote
// to the model.
uint64_t revision() { return model::store::Db(model::store::DB_MODEL).Revision(); }

// The exports take the pattern and the group as two records that belong together. Both start
// zeroed, so a test sets just the fields it is about.
struct Bolts_s {
    dotBoltShape_t shape{};
    dotBoltGroup_t group{};
};
// A valid group that the tests read back or spoil in one place. The two spacings along x give
// three columns and the one along y gives two rows, 3 * 2 = 6 bolts. The points lie 200 apart
// along x, which gives the pattern its direction.
Bolts_s boltsThrough(int first, int second) {
    Bolts_s bolts;
    dotBoltGroup_t& group = bolts.group;
    group.head.type = DOT_BOLT_ARRAY;
    group.size = 20;
    group.tolerance = 2;
    group.cutLength = 150;
    group.hasBolts = 1;
    // One entry in the middle of each array is set, so that reading it back at the same index also
    // shows that the order of the flags is kept.
    group.items[3] = 1;
    group.slotted[1] = 1;
    dotWrite(group.standard, "7990");
    group.holeType = 1;
    group.rotateSlots = 2;
    group.slotX = 10;
    group.boltedTo.id = first;
    group.toBeBolted.id = second;
    group.first = {100, 200, 20};
    group.second = {300, 200, 20};
    bolts.shape.xCount = 2;
    bolts.shape.x[0] = 50;
    bolts.shape.x[1] = 75;
    bolts.shape.yCount = 1;
    bolts.shape.y[0] = 100;
    return bolts;
}
// Takes the bolts by reference because the export writes the new id into the head of the group,
// where the tests look for it afterwards.
int createBolts(Bolts_s& bolts) { return dotExportCreateBoltGroup(&bolts.shape, &bolts.group); }
// Reads into fresh records, so nothing can seem to be read that was merely left over. The type
// tells which pattern the caller expects, and 0 leaves that open.
Bolts_s selectBolts(int id, int type) {
    Bolts_s bolts;
    bolts.group.head.object.id = id;
    bolts.group.head.type = type;
    EXPECT_EQ(dotExportSelectBoltGroup(&bolts.shape, &bolts.group), 1);
    return bolts;
}

}  // namespace

TEST(NetBolts, ComeBackAsTheyWereGivenAndStandWhereTheyShould) {
    System system;
    system.NewModel();
    const int lower = plate(0), upper = plate(20);
    Bolts_s given = boltsThrough(lower, upper);
    ASSERT_EQ(createBolts(given), 1);
    // The id is taken from the record that was given, where creating has put it.
    Bolts_s read = selectBolts(given.group.head.object.id, DOT_BOLT_ARRAY);
    const dotBoltGroup_t &a = given.group, &b = read.group;
    EXPECT_EQ(std::tuple(b.size, b.tolerance, b.cutLength, b.slotX), std::tuple(20, 2, 150, 10));
    EXPECT_EQ(std::tuple(b.holeType, b.rotateSlots, b.hasBolts, b.slotted[1], b.items[3]), std::tuple(1, 2, 1, 1, 1));
    EXPECT_EQ(std::pair(b.boltedTo.id, b.toBeBolted.id), std::pair(lower, upper));
    EXPECT_EQ(std::pair(b.first, b.second), std::pair(a.first, a.second));
    EXPECT_EQ(std::tuple(read.shape.xCount, read.shape.x[1], read.shape.yCount, read.shape.y[0]), std::tuple(2, 75, 1, 100));
    // An ASSERT, since the next lines look through the first six places of x and y and mean
    // nothing with fewer bolts.
    ASSERT_EQ(b.positionCount, 6);
    // The pattern starts at its first point: 100 + 50 + 75 = 225 is the last column. Across, it is
    // centred on the line between the points: with one spacing of 100 the rows stand at 200 - 50
    // and 200 + 50, which makes 250 the highest.
    EXPECT_NEAR(*std::max_element(b.x, b.x + 6), 100 + 50 + 75, 0.01);
    EXPECT_NEAR(*std::max_element(b.y, b.y + 6), 250, 0.01);

    // A bolt that the user has moved stays where it is while the pattern does
    const int id = b.head.object.id;
    models().MoveBolt(id, 1, {5, 0, 0});
    read = selectBolts(id, DOT_BOLT_ARRAY);
    const double moved = read.group.x[0];
    // The size changes from 20 to 24 and the spacings stay as read, so the place of the moved bolt
    // is compared exactly and not with a tolerance.
    read.group.size = 24;
    EXPECT_EQ(dotExportModifyBoltGroup(&read.shape, &read.group), 1);
    EXPECT_EQ(selectBolts(id, DOT_BOLT_ARRAY).group.x[0], moved);

    read = selectBolts(id, 0);  // whoever asks need not know its pattern, and writes back what he has read
    EXPECT_EQ(std::pair(read.group.head.type, read.shape.xCount), std::pair(int(DOT_BOLT_ARRAY), 2));
    EXPECT_EQ(dotExportModifyBoltGroup(&read.shape, &read.group), 1);
    EXPECT_EQ(selectBolts(id, DOT_BOLT_ARRAY).group.positionCount, 6);

    // The pattern can change with a modification of the same object. Positions then follow from
    // the circle: 8 bolts, where the array had 6, although the spacings of the array are still in
    // the shape.
    read.group.head.type = DOT_BOLT_CIRCLE;
    read.shape.boltCount = 8;
    read.shape.diameter = 120;
    EXPECT_EQ(dotExportModifyBoltGroup(&read.shape, &read.group), 1);
    const Bolts_s circle = selectBolts(id, DOT_BOLT_CIRCLE);
    EXPECT_EQ(std::tuple(circle.shape.boltCount, circle.shape.diameter, circle.group.positionCount), std::tuple(8, 120, 8));
}

TEST(NetBolts, LeaveTheModelAloneWhenTheirRecordsAreBroken) {
    System system;
    system.NewModel();
    const int lower = plate(0), upper = plate(20);
    const uint64_t before = revision();
    // Each case starts from a new valid group and spoils it in one place, so a refusal can be
    // traced to that place and not to an earlier case.
    const auto refused = [&](auto&& spoil) {
        Bolts_s bolts = boltsThrough(lower, upper);
        spoil(bolts);
        return createBolts(bolts) == 0;
    };
    // The second point is a mere 1.4 from the first, too near to give the pattern a direction.
    // Equal points are not the only ones that must be refused.
    EXPECT_TRUE(refused([](Bolts_s& b) {
        b.group.second = b.group.first;
        b.group.second.x += 1.4;
    }));
    // The count comes from the caller and no record could hold so many entries, so it has to be
    // checked before anything is read by it.
    EXPECT_TRUE(refused([](Bolts_s& b) { b.group.otherCount = 2'000'000'000; }));
    EXPECT_TRUE(refused([](Bolts_s& b) { b.group.boltedTo.id = 12345; }));
    // NAN compares false with every limit, so a check such as "less than zero" lets it pass. It
    // has to be looked for by itself.
    EXPECT_TRUE(refused([](Bolts_s& b) { b.group.size = NAN; }));
    // The valid group has 2 here and is accepted, so 3 is the first value beyond the range. The
    // log must name the field as well.
    EXPECT_TRUE(refused([](Bolts_s& b) { b.group.rotateSlots = 3; }));
    EXPECT_NE(system.TakeLog().find("Erroneous value for Rotate Slots encountered"), std::string::npos);
    EXPECT_TRUE(refused([](Bolts_s& b) { b.shape.x[0] = INFINITY; }));
    // Covers the refusals above in one go, because the number was taken after both plates were
    // made.
    EXPECT_EQ(revision(), before);
}

TEST(NetWelds, KeepTheirSeamsDirectionPolygonAndLinks) {
    System system;
    system.NewModel();
    const int lower = plate(0), upper = plate(20);
    dotWeld_t weld{};
    weld.head.type = DOT_WELD;
    weld.main.object.id = lower;
    weld.secondary.object.id = upper;
    weld.sizeAbove = 6;
    weld.typeAbove = 10;
    weld.sizeBelow = 4;
    weld.position = 3;
    weld.shape = 2;
    weld.isStitched = 1;
    weld.code = 9;
    dotWrite(weld.reference, "as shown");
    dotWrite(weld.prefixAbove, "a");
    dotWrite(weld.text2, "second");
    dotPutClientPoints(weld.client, {{0, 0, 0}, {100, 0, 0}, {100, 50, 0}});  // left by something else
    ASSERT_EQ(dotExportCreateWeld(&weld), 1);
    // Reads a weld by its id alone. The polygon doesn't travel in the record but is handed over
    // under the client value, so the reader has one of its own, {3, 3}, and can't pick up points
    // that were put there for creating.
    const auto select = [](int id) {
        dotWeld_t read{};
        read.head.object.id = id;
        read.client = {{3, 3}};
        EXPECT_EQ(dotExportSelectWeld(&read), 1);
        return read;
    };
    // Points were waiting when this weld was created, but a weld of the plain type must not take
    // them for its path. Reading it therefore hands over none.
    dotWeld_t read = select(weld.head.object.id);
    EXPECT_TRUE(dotTakeClientPoints(read.client).empty()) << "it follows no polygon";
    EXPECT_EQ(std::tuple(read.sizeAbove, read.typeAbove, read.sizeBelow, read.position, read.shape), std::tuple(6, 10, 4, 3, 2));
    EXPECT_EQ(std::tuple(dotRead(read.reference), dotRead(read.prefixAbove), dotRead(read.text2), read.code),
              std::tuple("as shown", "a", "second", 9));
    EXPECT_EQ(std::pair(read.main.object.id, read.secondary.type), std::pair(lower, int(DOT_CONTOUR_PLATE)));
    EXPECT_EQ(read.direction, Vector_c()) << "the position tells it";
    // A direction that is given replaces what the position tells, and comes back with its length
    // of 5, not as a unit vector.
    weld.direction = {0, 0, 5};
    EXPECT_EQ(dotExportModifyWeld(&weld), 1);
    EXPECT_EQ(select(weld.head.object.id).direction, (Vector_c{0, 0, 5}));

    // A second one along a polygon, which joins the first
    std::vector<Vector_c> path(25);
    // A zigzag of 25 points: x runs from 0 to 240 in steps of 10, y changes between 0 and 10, and
    // z stays on the upper plate's 20. No point lies in line with its neighbours, so none can be
    // dropped unnoticed.
    for (int i = 0; i < 25; ++i) path[i] = {10.0 * i, i % 2 * 10.0, 20};
    dotPutClientPoints(weld.client = {{3, 4}}, path);
    // Kept aside because creating the second weld from the same record overwrites the id in its
    // head.
    const int first = weld.head.object.id;
    weld.head.type = DOT_POLYGON_WELD;
    weld.linked[0] = first;
    ASSERT_EQ(dotExportCreateWeld(&weld), 1);
    read = select(weld.head.object.id);
    // With a single link both fields name the same weld.
    EXPECT_EQ(std::pair(read.linked[0], read.onlyLinked), std::pair(first, first));
    EXPECT_EQ(dotTakeClientPoints(read.client), path);
    EXPECT_EQ(dotExportCreateWeld(&weld), 0) << "the first one is joined already";

    dotWeldGeometry_t pieces{};
    pieces.object.id = read.head.object.id;
    // Room for 10 points in each answer, so the 25 points of the path need three calls: 10, 10 and
    // 5.
    pieces.seam = 1;
    pieces.capacity = 10;
    std::string answers;
    // The same record goes into each call, because it carries how far the reading has come. The
    // count is set back to 0 first, so a call that fails shows as 0 and not as the last answer.
    // Each turn adds at least two characters, so the limit of 99 ends the loop even if hasMore
    // stays set.
    do {
        pieces.returned = 0;
        dotExportGetWeldGeometry(&pieces);
        answers += std::to_string(pieces.returned) + ' ';
    } while (pieces.hasMore && answers.size() < 99);
    EXPECT_EQ(answers, "10 10 5 ");
}

TEST(NetCuts, CutTheirPartAndCanBeReadAndMoved) {
    System system;
    system.NewModel();
    const int whole = beam(), other = beam(3000);
    const double weight = weightOf(whole);
    dotBooleanPart_t cut{};
    cut.father.object.id = whole;
    cut.operation = 2;
    cut.operative.type = DOT_BEAM;
    // The cutting part has the same profile and runs from 5000 to 7000, so it overlaps the last
    // 1000 of the beam. That is why the weight must drop.
    cut.operative.object.id = part(DOT_BEAM, "HEA300", {{5000, 0, 0}, {7000, 0, 0}});
    ASSERT_EQ(dotExportCreateBooleanPart(&cut), 1);
    EXPECT_LT(weightOf(whole), weight);
    dotBooleanPart_t read{};
    read.head.object.id = cut.head.object.id;
    ASSERT_EQ(dotExportSelectBooleanPart(&read), 1);
    EXPECT_EQ(std::tuple(read.father.object.id, read.father.type, read.operation), std::tuple(whole, int(DOT_BEAM), 2));
    // Giving the cut another father takes it off the first beam, which must get its full weight
    // back.
    read.father.object.id = other;
    EXPECT_EQ(dotExportModifyBooleanPart(&read), 1);
    EXPECT_NEAR(weightOf(whole), weight, 0.1);
    cut.operation = 3;
    EXPECT_EQ(dotExportCreateBooleanPart(&cut), 0);

    // Both kinds share one record and differ by type. The order matters for the weight at the end,
    // since the plane of the second round cuts what the fitting of the first has left.
    for (const int type : {DOT_FITTING, DOT_CUT_PLANE}) {
        dotFittingOrCutPlane_t plane{};
        plane.father.id = whole;
        plane.type = type;
        plane.points[0] = {4000, 0, 0};
        plane.points[1] = {4000, 1000, 0};
        plane.points[2] = {4000, 0, 1000};
        ASSERT_EQ(dotExportCreateFittingOrCutPlane(&plane), 1);
        dotFittingOrCutPlane_t back{};
        back.head.object.id = plane.head.object.id;
        ASSERT_EQ(dotExportSelectFittingOrCutPlane(&back), 1);
        EXPECT_EQ(std::tuple(back.father.id, back.fatherType, back.points[0]), std::tuple(whole, int(DOT_BEAM), plane.points[0]));
        if (type == DOT_FITTING) {  // however its points turn, the longer side stays
            const double fitted = weightOf(whole);
            // Swapping these points turns the normal from +x to -x. The weight must stay the same:
            // at 4000 the side of 4000 is kept and not the one of 2000.
            std::swap(plane.points[1], plane.points[2]);
            EXPECT_EQ(dotExportModifyFittingOrCutPlane(&plane), 1);
            EXPECT_NEAR(weightOf(whole), fitted, 0.1);
        }
        // x changes alike for the three points, so the plane stays square to the beam and is
        // merely shifted along it.
        for (Vector_c& point : back.points) point.x = type == DOT_FITTING ? 3500 : 3000;
        EXPECT_EQ(dotExportModifyFittingOrCutPlane(&back), 1);
        // Two equal points span no plane, so the change must be refused.
        back.points[2] = back.points[1];
        EXPECT_EQ(dotExportModifyFittingOrCutPlane(&back), 0);
    }
    // The fitting ends the beam at 3500, then the plane, moved from 4000 to 3000, cuts it again.
    // 3000 of 6000 are left, half the weight.
    EXPECT_NEAR(weightOf(whole), weight / 2, weight * 0.01);
}

TEST(NetTreatments, AndChamfersBelongToTheirPart) {
    System system;
    system.NewModel();
    const int slab = part(DOT_CONTOUR_PLATE, "250", {{0, 0, 0}, {4000, 0, 0}, {4000, 4000, 0}, {0, 4000, 0}}, "C25/30");
    dotSurfaceTreatment_t tiles{};
    tiles.type = 3;
    tiles.father = slab;
    // More decimals than are kept: it reads back as 12.346, rounded to three places.
    tiles.thickness = 12.3456;
    tiles.colour = 16;
    tiles.depth = 1;
    dotWrite(tiles.name, "TILES");
    // A finish that isn't known doesn't prevent the treatment from being created. It reads back as
    // empty text.
    dotWrite(tiles.finish, "no such finish");
    // Lies at 125, half the slab's thickness of 250 above the plane of its contour.
    const std::vector<Vector_c> polygon{{0, 0, 125}, {1000, 0, 125}, {1000, 1000, 125}, {0, 1000, 125}};
    tiles.polygon.nPoints = dotWritePoints(polygon, tiles.polygon.points);
    tiles.polygon.chamfer[2] = 1;
    tiles.polygon.x[2] = tiles.polygon.y[2] = 50;
    ASSERT_EQ(dotExportCreateSurfaceTreatment(&tiles), 1);
    dotSurfaceTreatment_t read{};
    read.head.object.id = tiles.head.object.id;
    ASSERT_EQ(dotExportSelectSurfaceTreatment(&read), 1);
    EXPECT_EQ(std::tuple(read.type, read.father, read.thickness, read.colour), std::tuple(3, slab, 12.346, 16));
    EXPECT_EQ(dotReadPoints(read.polygon.nPoints, read.polygon.points), polygon);
    EXPECT_EQ(std::pair(read.polygon.chamfer[2], read.polygon.x[2]), std::pair(1, 50.0));
    EXPECT_EQ(dotRead(read.finish), "");
    read.father = 12;
    EXPECT_EQ(dotExportModifySurfaceTreatment(&read), 0) << "it stays on its part";
    read.father = slab;
    // The first point repeated at the end closes the polygon. Five points are given and four are
    // read back, so the repeated one isn't stored.
    std::vector<Vector_c> closed = polygon;
    closed.push_back(polygon[0]);
    read.polygon.nPoints = dotWritePoints(closed, read.polygon.points);
    EXPECT_EQ(dotExportModifySurfaceTreatment(&read), 1);
    EXPECT_EQ(dotExportSelectSurfaceTreatment(&read), 1);
    EXPECT_EQ(dotReadPoints(read.polygon.nPoints, read.polygon.points), polygon);

    // Reads the database record itself, past the exports, to see fields such as the code, the
    // name, the face and the kind as they are stored.
    const auto stored = [](int id) {
        db_surface_s surface;
        EXPECT_TRUE(models().ReadObjectRecord(id, DB_SURFACING, surface));
        return surface;
    };
    // An entry of the list reads as a code, " - " and a name. The name starts three characters
    // after the place where the separator is found.
    const std::string finish = diaGetProductFinishes(read.type).back(), name = finish.substr(finish.find(" - ") + 3);
    // A program may give the whole entry or just the name, and both must store the same code and
    // name. SURFACING is written before each, so the second round can't pass on what the first one
    // left.
    for (const std::string& given : {finish, name}) {
        for (const std::string& one : {std::string("SURFACING"), given}) {
            dotWrite(read.finish, one);
            ASSERT_EQ(dotExportModifySurfaceTreatment(&read), 1);
        }
        const db_surface_s surface = stored(read.head.object.id);
        EXPECT_EQ(surface.code + " - " + surface.surfacingName, finish) << "as the dialog stores it";
    }

    // Made by the model and not by an export, on a face and with no polygon. Changing its
    // thickness from 5 to 8 must leave the face and the kind as they were.
    db_surface_s onFace;
    onFace.face = "a";
    onFace.thickness = 5;
    ASSERT_TRUE(models().CreateSurface(onFace, slab, {}));
    dotSurfaceTreatment_t paint{};
    paint.head.object.id = onFace.id;
    ASSERT_EQ(dotExportSelectSurfaceTreatment(&paint), 1);
    paint.thickness = 8;
    EXPECT_EQ(dotExportModifySurfaceTreatment(&paint), 1) << "without a polygon of its own";
    EXPECT_EQ(std::tuple(stored(onFace.id).face, stored(onFace.id).kind, stored(onFace.id).thickness), std::tuple("a", 0, 8.0));

    dotEdgeChamfer_t chamfer{};
    chamfer.father.id = slab;
    chamfer.x = chamfer.y = 20;
    chamfer.type = 1;
    chamfer.firstEndType = 2;
    chamfer.firstEndSize = 7;
    // The other end is left at zero, so this edge is 1.4999 long, too short to be chamfered. With
    // 4000 it runs along the first edge of the slab, and the same record is accepted.
    chamfer.second = {1.4999, 0, 0};
    EXPECT_EQ(dotExportCreateEdgeChamfer(&chamfer), 0);
    chamfer.second = {4000, 0, 0};
    ASSERT_EQ(dotExportCreateEdgeChamfer(&chamfer), 1);
    dotEdgeChamfer_t back{};
    back.head.object.id = chamfer.head.object.id;
    ASSERT_EQ(dotExportSelectEdgeChamfer(&back), 1);
    EXPECT_EQ(std::tuple(back.father.id, back.x, back.second, back.firstEndSize), std::tuple(slab, 20, chamfer.second, 7));
}

TEST(NetGrids, TakeNewPlanesAsLinesOfTheirOwn) {
    System system;
    system.NewModel();
    dotGrid_t grid{};
    // Coordinates are distances from one line to the next: "0 6000 6000" puts lines at 0, 6000 and
    // 12000. Each has a label at the same place in the other list.
    for (const auto& [axis, coordinates, labels] : {std::tuple(0, "0 6000 6000", "1 2 3"), {1, "0 5000", "A B"}, {2, "0 3000", "+0 +3"}}) {
        dotWrite(grid.coordinates[axis], coordinates);
        dotWrite(grid.labels[axis], labels);
    }
    // Set on one side to see that a new line among the coordinates leaves the extensions alone.
    grid.extensions[0][1] = 1500;
    ASSERT_EQ(dotExportCreateGrid(&grid), 1);
    const int id = grid.head.object.id;

    dotGridPlane_t plane{};
    plane.grid.id = id;
    dotWrite(plane.label, "1a");
    plane.points[0] = {2000, 0, 0};
    plane.points[1] = {2000, 1000, 0};
    plane.points[2] = {2000, 0, 1000};
    ASSERT_EQ(dotExportCreateGridPlane(&plane), 1);
    EXPECT_EQ(dotExportCreateGridPlane(&plane), 0) << "there is a plane already";
    const auto select = [&] {
        dotGrid_t read{};
        read.head.object.id = id;
        EXPECT_EQ(dotExportSelectGrid(&read), 1);
        return read;
    };
    std::vector<double> at;
    models().ParseList(dotRead(select().coordinates[0]), at);
    // The new line splits the first distance of 6000 into 2000 and 4000, so the lines behind it
    // stay where they were. Its label goes in at the same place, between 1 and 2.
    EXPECT_EQ(at, (std::vector<double>{0, 2000, 4000, 6000}));
    EXPECT_EQ(dotRead(select().labels[0]), "1 1a 2 3");
    EXPECT_EQ(select().extensions[0][1], 1500);

    ASSERT_EQ(dotExportSelectGridPlane(&plane), 1);
    EXPECT_EQ(std::pair(plane.grid.id, dotRead(plane.label)), std::pair(id, std::string("1a")));
    // Shifts the plane as a whole, so it stays parallel to its grid and the distance before it
    // grows from 2000 to 2500.
    for (Vector_c& point : plane.points) point.x += 500;
    EXPECT_EQ(dotExportModifyGridPlane(&plane), 1);
    models().ParseList(dotRead(select().coordinates[0]), at);
    EXPECT_EQ(at[1], 2500);
    // Moving one point alone tilts the plane, and a line of the grid can't describe that.
    plane.points[1].x += 500;
    EXPECT_EQ(dotExportModifyGridPlane(&plane), 0) << "oblique to its grid";

    for (const int type : {DOT_CONTROL_CIRCLE, DOT_CONTROL_LINE, DOT_CONTROL_PLANE, DOT_CONTROL_POINT}) {
        dotControlObjectRecord_s object{};
        object.head.type = type;
        object.isMagnetic = type == DOT_CONTROL_PLANE;
        object.points[0] = {10, 0, 0};
        object.points[1] = {10, 500, 0};
        object.points[2] = {10, 0, 500};
        dotWrite(object.name, "MINE");
        ASSERT_EQ(dotExportCreateControlPlane(&object), 1) << type;
        // With y = 100 the points are still apart and not in one line, so the change is valid for
        // a circle and a plane as well as for a line and a point.
        object.points[0].y = 100;
        EXPECT_EQ(dotExportModifyControlPlane(&object), 1) << type;
        dotControlObjectRecord_s back{};
        back.head = object.head;
        EXPECT_EQ(dotExportSelectControlPlane(&back), 1) << type;
        EXPECT_EQ(back.points[0], object.points[0]) << type;
        // Asks for the object under a type it doesn't have: a line as a circle, the others as
        // lines. An id that exists is not enough.
        back.head.type = type == DOT_CONTROL_LINE ? DOT_CONTROL_CIRCLE : DOT_CONTROL_LINE;
        EXPECT_EQ(dotExportSelectControlPlane(&back), 0) << type;
    }
}

TEST(NetGrids, LevelsThatAreLiftedGetTheirNewHeightAsLabelAndTheLogTellsWhatWentAlong) {
    System system;
    system.NewModel();
    dotGrid_t grid{};
    for (const auto& [axis, coordinates, labels] :
         {std::tuple(0, "0 6000", "1 2"), {1, "0 5000", "A B"}, {2, "0 3000 3000", "+0 +3000 ROOF"}}) {
        dotWrite(grid.coordinates[axis], coordinates);
        dotWrite(grid.labels[axis], labels);
    }
    grid.isMagnetic = 1;
    ASSERT_EQ(dotExportCreateGrid(&grid), 1);
    // The column ends at 3000, on the level that is lifted below. As the grid is magnetic, the
    // column must go along.
    ASSERT_NE(part(DOT_BEAM, "HEA300", {{0, 0, 0}, {0, 0, 3000}}), 0);
    // Reads the grid, changes the distances of its levels and answers the labels that are stored
    // afterwards. Without labels the ones just read are written back, as a program does that cares
    // for the heights alone.
    const auto lift = [&](const char* coordinates, const char* labels) {
        dotGrid_t record{};
        record.head.object.id = grid.head.object.id;
        EXPECT_EQ(dotExportSelectGrid(&record), 1);
        dotWrite(record.coordinates[2], coordinates);
        if (labels) dotWrite(record.labels[2], labels);
        EXPECT_EQ(dotExportModifyGrid(&record), 1);
        EXPECT_EQ(dotExportSelectGrid(&record), 1);
        return dotRead(record.labels[2]);
    };
    // Empties the log, so what is found next was told by the lift.
    system.TakeLog();
    // The level goes from 3000 to 3200, and its label gave the old height, so it gets the new one.
    // ROOF is a name and stays, although that level rises from 6000 to 6200. The column grows by
    // the same 200.
    EXPECT_EQ(lift("0 3200 3000", nullptr), "+0 +3200 ROOF");
    EXPECT_NE(system.TakeLog().find("1 PART: 200 longer"), std::string::npos);
    // Labels that come with the change are kept as given, even where the level they stand for is
    // lifted again.
    EXPECT_EQ(lift("0 3400 3000", "GF FIRST ROOF"), "GF FIRST ROOF");
}

TEST(NetAssemblies, ChangeTheirMembersAndMainPart) {
    System system;
    system.NewModel();
    const int first = beam(), second = beam(3000), third = beam(6000);
    // Finds the assembly by one of its members, so the tests needn't know its id and can ask by
    // whichever part they like.
    const auto select = [](int member) {
        auto read = std::make_unique<dotAssembly_t>();
        read->member.id = member;
        EXPECT_EQ(dotExportSelectAssembly(read.get()), 1);
        return read;
    };
    auto assembly = select(first);
    // A beam that was joined to nothing is the main part of an assembly of its own.
    EXPECT_EQ(std::pair(assembly->mainPart, assembly->secondaryCount), std::pair(first, 0));
    assembly->secondaries[assembly->secondaryCount++] = second;
    assembly->secondaries[assembly->secondaryCount++] = third;
    dotWrite(assembly->name, "FRAME");
    dotWrite(assembly->series, "F");
    assembly->startNumber = 100;
    ASSERT_EQ(dotExportModifyAssembly(assembly.get()), 1);

    assembly = select(third);
    // Asked for by its third member, the assembly still names the first as its main part.
    EXPECT_EQ(std::tuple(assembly->mainPart, assembly->secondaryCount, assembly->startNumber), std::tuple(first, 2, 100));
    EXPECT_EQ(dotRead(assembly->name), "FRAME");
    assembly->mainPart = second;
    // The old main part has to be listed among the secondaries to stay a member. Entries beyond
    // the count don't matter, so a count of 1 leaves the third beam out.
    assembly->secondaries[0] = first;
    assembly->secondaryCount = 1;  // without the third
    ASSERT_EQ(dotExportModifyAssembly(assembly.get()), 1);
    assembly = select(first);
    EXPECT_EQ(std::tuple(assembly->mainPart, assembly->secondaryCount, assembly->secondaries[0]), std::tuple(second, 1, first));
    // A part that is taken out doesn't stay behind in the old assembly.
    EXPECT_NE(models().GetAssemblyOf(third), assembly->head.object.id);

    auto below = select(third);
    // Naming a father puts the whole assembly below another one. The father then lists it as a
    // subassembly, not among its secondaries.
    below->father = assembly->head.object.id;
    ASSERT_EQ(dotExportModifyAssembly(below.get()), 1);
    assembly = select(first);
    EXPECT_EQ(std::pair(assembly->subAssemblyCount, assembly->subAssemblies[0]), std::pair(1, below->head.object.id));
    // Adds the id of a point, an object that exists but is no part.
    assembly->secondaries[assembly->secondaryCount++] = models().StorePoint({});
    EXPECT_EQ(dotExportModifyAssembly(assembly.get()), 0) << "no part, and not added";
}

TEST(NetComponents, TakeValuesAndInputsOnceAndCanBeReadAndChanged) {
    System system;
    system.NewModel();
    const int column = part(DOT_BEAM, "HEA240", {{0, 0, 0}, {0, 0, 4000}}),
              girder = part(DOT_BEAM, "IPE400", {{0, 0, 3000}, {6000, 0, 3000}});
    // Values for a component are put on a stack first, and the next component that is created or
    // modified takes them. So they have to be added before that call.
    dotComponentAttribute_s value{};
    dotWrite(value.name, "tpl1");
    value.type = 0;
    value.integer = 15;  // a double in the component
    EXPECT_EQ(dotExportAddComponentAttributeToStack(&value), 1);
    // The tests here use 0 for an integer, 1 for a double and 2 for text. 3 is none of them and
    // must be refused with a message.
    value.type = 3;
    EXPECT_EQ(dotExportAddComponentAttributeToStack(&value), 0);
    EXPECT_NE(system.TakeLog().find("Erroneous attribute type encountered when adding component attributes"), std::string::npos);

    dotComponentRecord_s joint{};
    joint.head.type = DOT_CONNECTION;
    joint.number = 101;
    joint.main = column;
    joint.secondaryCount = 1;
    joint.secondaries[0] = girder;
    joint.upType = 99;
    joint.group = -100;
    dotWrite(joint.code, "E1");
    ASSERT_EQ(dotExportCreateComponent(&joint), 1);
    // Kept because the same record creates a second joint further down, which puts another id in
    // its head.
    int32_t id = joint.head.object.id;
    // Takes the id by value because the export wants the address of one. Answers 0 when the
    // component has no such value.
    const auto thickness = [&](int32_t component) {
        dotComponentAttribute_s read{};
        dotWrite(read.name, "tpl1");
        read.type = 1;
        return dotExportGetComponentAttribute(&component, &read) ? read.number : 0;
    };
    EXPECT_EQ(thickness(id), 15);
    dotComponentRecord_s read{};
    read.head = joint.head;
    ASSERT_EQ(dotExportSelectComponent(&read), 1);
    EXPECT_EQ(std::tuple(read.number, read.main, read.secondaryCount, read.secondaries[0]), std::tuple(101, column, 1, girder));
    EXPECT_EQ(dotRead(read.code), "E1");

    value.type = 1;
    value.number = 20;
    dotExportAddComponentAttributeToStack(&value);
    // This word in place of a code is not stored as one: E1 is still there after the change.
    dotWrite(read.code, "CodeFromAttrFile");
    read.upType = 99;
    EXPECT_EQ(dotExportModifyComponent(&read), 1);
    EXPECT_EQ(thickness(id), 20);
    ASSERT_EQ(dotExportSelectComponent(&read), 1);
    EXPECT_EQ(dotRead(read.code), "E1");
    // With -1 the component is looked up by its name, and one that isn't found makes the change
    // fail.
    read.number = -1;
    dotWrite(read.name, "no such connection");
    EXPECT_EQ(dotExportModifyComponent(&read), 0);
    // Nothing was put on the stack for this joint, so finding 20 here would mean that the value of
    // the earlier change was still waiting.
    ASSERT_EQ(dotExportCreateComponent(&joint), 1);
    EXPECT_NE(thickness(joint.head.object.id), 20) << "values serve once";

    dotComponentRecord_s detail{};  // stands at its point
    detail.head.type = DOT_DETAIL;
    detail.number = 1101;
    detail.main = column;
    detail.upType = 99;
    detail.group = -100;
    detail.pointCount = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}}, detail.points);
    ASSERT_EQ(dotExportCreateComponent(&detail), 1);
    // Coordinates are kept as separate arrays for x, y and z, so this moves the first point 500 up
    // the column.
    detail.points.z[0] = 500;
    EXPECT_EQ(dotExportModifyComponent(&detail), 1);
    dotComponentRecord_s moved{};
    moved.head = detail.head;
    ASSERT_EQ(dotExportSelectComponent(&moved), 1);
    EXPECT_EQ(std::pair(moved.pointCount, moved.points.z[0]), std::pair(1, 500.0));
    constexpr int couldNotBeBuilt = 2;
    EXPECT_NE(detail.status, couldNotBeBuilt);
    // The column stands at x = 0. The change itself is accepted and answers 1, and that nothing
    // could be built is told by the status and the log. A caller has to look at more than the
    // answer.
    detail.points.x[0] = 6000;  // aside of its column
    EXPECT_EQ(dotExportModifyComponent(&detail), 1);
    EXPECT_EQ(detail.status, couldNotBeBuilt);
    EXPECT_NE(system.TakeLog().find("could not be built"), std::string::npos);

    dotComponentRecord_s custom{};
    custom.head.type = DOT_CUSTOM_PART;
    custom.number = -1;
    custom.pointCount = 3;
    dotWrite(custom.name, "no such part");
    EXPECT_EQ(dotExportCreateComponent(&custom), 0);
    // Tried again with one point, the number a custom part is placed with elsewhere in these
    // tests, so that the refusal is due to the unknown name and not to the count.
    custom.pointCount = 1;
    EXPECT_EQ(dotExportCreateComponent(&custom), 0);
}

TEST(NetComponents, BasePlatesOfProgramsHaveAnchorsThatReachThroughTheGrout) {
    System system;
    system.NewModel();
    // The two rounds stand 3000 apart, so the second base plate doesn't meet the first one's
    // foundation.
    for (const bool hasPoint : {true, false}) {  // without one it stands at the start
        const double x = hasPoint ? 0 : 3000;
        // The foundation starts 42 below the foot of the column, and this gap is the grout. It is
        // 600 deep.
        part(DOT_BEAM, "1400*1400", {{x, 0, -42}, {x, 0, -642}}, "C25/30");
        dotComponentAttribute_s length{};
        dotWrite(length.name, "extralen");
        length.type = 1;
        length.number = 150;
        dotExportAddComponentAttributeToStack(&length);
        dotComponentRecord_s plate{};
        plate.number = 1101;
        plate.main = part(DOT_BEAM, "HEA120", {{x, 0, 0}, {x, 0, 3000}});
        plate.upType = 99;
        plate.group = -100;
        plate.head.type = DOT_DETAIL;
        if (hasPoint) plate.pointCount = dotWritePoints(std::vector<Vector_c>{{x, 0, 0}}, plate.points);
        ASSERT_EQ(dotExportCreateComponent(&plate), 1);
        Vector_c low, high;
        for (const int anchors : models().GetChildren(plate.head.object.id, DB_SCREW))
            ASSERT_EQ(dotExportGetPartExtrema(anchors, &low, &high), 1);
        // The anchors have to pass the gap of 42 and go 150 into the concrete, so they reach down
        // to -192 or lower. If the length were measured from the foot of the column, they would
        // end too high.
        EXPECT_LE(low.z, -42 - 150) << x;
    }
}

TEST(NetComponents, PlaceTheCustomPartsOfTheModel) {
    System system;
    system.NewModel();
    const int post = part(DOT_BEAM, "HEA240", {{0, 0, 0}, {0, 0, 1000}});
    ASSERT_GT(models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true), 0);
    dotComponentRecord_s custom{};
    custom.head.type = DOT_CUSTOM_PART;
    custom.number = -1;
    custom.rotation = 2;
    custom.planeOffset = 12.5;
    dotWrite(custom.name, "Post");
    custom.pointCount = dotWritePoints(std::vector<Vector_c>{{5000, 0, 0}}, custom.points);
    // The name is found but belongs to a custom part, so each of these types is refused, and the
    // message tells the caller which type to use.
    for (const int type : {DOT_CONNECTION, DOT_COMPONENT, DOT_DETAIL}) {
        custom.head.type = type;
        EXPECT_EQ(dotExportCreateComponent(&custom), 0);
        EXPECT_NE(system.TakeLog().find("\"Post\" is a custom part: it has the type 43"), std::string::npos) << type;
    }
    custom.head.type = DOT_CUSTOM_PART;
    ASSERT_EQ(dotExportCreateComponent(&custom), 1);
    // Answers the middle of the custom part in x, or -1 unless it consists of exactly one part
    // whose extent can be read. None of the expected places is near -1.
    const auto foot = [&] {
        const Ids_t parts = models().GetChildren(custom.head.object.id, DB_PART);
        Vector_c low, high;
        return parts.size() == 1 && dotExportGetPartExtrema(parts[0], &low, &high) ? (low.x + high.x) / 2 : -1;
    };
    EXPECT_NEAR(foot(), 5000, 0.1);
    Vector_c low, high;
    dotExportGetPartExtrema(models().GetChildren(custom.head.object.id, DB_PART)[0], &low, &high);
    // Rotation 2 is half a turn: the post was defined from 0 up to 1000 and now hangs from 0 down
    // to -1000. The offset of 12.5 shows in y, and its sign is left open because the turn can
    // reverse it.
    EXPECT_NEAR(low.z, -1000, 0.1) << "turned over";
    EXPECT_NEAR(std::abs(low.y + high.y) / 2, 12.5, 0.1);
    dotComponentRecord_s read{};
    read.head = custom.head;
    ASSERT_EQ(dotExportSelectComponent(&read), 1);
    EXPECT_EQ(std::tuple(dotRead(read.name), read.pointCount, read.points.x[0], read.rotation, read.planeOffset),
              std::tuple("Post", 1, 5000, 2, 12.5));
    read.points.x[0] = 7000;
    ASSERT_EQ(dotExportModifyComponent(&read), 1);
    EXPECT_NEAR(foot(), 7000, 0.1);

    {
        // Makes another system current for this block: 500 higher and turned a quarter, with x
        // along the old y. Setting the code must not place the custom part anew in it. The block
        // ends before the place is measured, so that is done in the old system again.
        const geometry::SystemScope turned{geometry::CoordinateSystem({0, 0, 500}, {0, 1, 0}, {-1, 0, 0})};
        dotConnectionCodeRecord_s code{};
        code.id = custom.head.object.id;
        dotWrite(code.code, "C7");
        EXPECT_EQ(dotExportSetConnectionCode(&code), 1);
    }
    EXPECT_NEAR(foot(), 7000, 0.1) << "in whatever system the code is set";

    dotComponentInputRecord_s input{};
    input.component = read.head.object.id;
    // The first input is the point it was placed at. It comes back with type 0, and with x = 7000
    // after the change, not the 5000 it was created with.
    input.index = 1;
    ASSERT_EQ(dotExportGetComponentInput(&input), 1);
    EXPECT_EQ(std::tuple(input.type, input.pointCount, input.points.x[0]), std::tuple(0, 1, 7000));
}

TEST(NetComponents, TellWhichValuesACustomPartDoesNotTake) {
    System system;
    system.NewModel();
    const int post = part(DOT_BEAM, "HEA240", {{0, 0, 0}, {0, 0, 1000}});
    const int first = models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true);
    // Ties the length of the post to a value named Height, 1000 unless another is given. The
    // definition is stored again afterwards, so that the parts placed from it have this value.
    addLength(first, "Height", post, 1000, {0, 0, 1});
    ASSERT_TRUE(models().StoreDefinition(first, "Post", {}));
    const struct {
        const char* name;
        int type;
        double number;
        const char* text;
        // The answer expected from creating. The length after it is that of the part made, and 0
        // stands for no part at all.
        int made;
        double length;
        // What the log must contain. Empty means that it must not complain of an unknown value.
        const char* told;
    } cases[] = {{"Height", 1, 300, "", 1, 300, ""},
                 {"Heigth", 1, 300, "", 1, 1000, "has no value \"Heigth\""},
                 {"Height", 2, 0, "300", 1, 300, ""},
                 {"Height", 2, 0, "abc", 0, 0, "\"Height\" takes a number, not \"abc\""},
                 {"Height", 1, 0, "", 1, 0, "could not be built"}};
    // A misspelt name is reported but the part is still made, with its own 1000. The text "300"
    // counts as a number, while "abc" refuses the whole part. A height of 0 creates the component
    // with nothing in it and reports that.
    for (const auto& [name, type, number, text, made, length, told] : cases) {
        SCOPED_TRACE(std::string(name) + text);
        // Throws away what the case before has told, so each message is found in its own case.
        system.TakeLog();
        dotComponentAttribute_s value{};
        dotWrite(value.name, name);
        dotWrite(value.text, text);
        value.type = type;
        value.number = number;
        dotExportAddComponentAttributeToStack(&value);
        dotComponentRecord_s custom{};
        custom.head.type = DOT_CUSTOM_PART;
        custom.number = -1;
        dotWrite(custom.name, "Post");
        custom.pointCount = dotWritePoints(std::vector<Vector_c>{{5000, 0, 0}}, custom.points);
        EXPECT_EQ(dotExportCreateComponent(&custom), made);
        const Ids_t parts = made ? models().GetChildren(custom.head.object.id, DB_PART) : Ids_t();
        EXPECT_NEAR(parts.empty() ? 0 : models().GetLength(parts[0]), length, 0.01);
        const std::string log = system.TakeLog();
        // Checks both ways with one line: a text that is expected must be found, and where none is
        // expected "has no value" must be absent.
        EXPECT_EQ(log.find(*told ? told : "has no value") != std::string::npos, *told != '\0') << log;
        // The cases share one place, so each component is removed before the next is made there.
        if (made) models().DeleteObject(custom.head.object.id);
    }
}

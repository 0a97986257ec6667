// Reinforcement that .NET code makes: read back as it was given, with the bars that it should have.

#include <gtest/gtest.h>

#include <numeric>

#include "base/model_library.h"
#include "corpa/store/store.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/rebar_exports.h"
#include "openapi/model/rebar_mesh_exports.h"
#include "support/system.h"

namespace {

// The beam's axis runs along x through the middle of its section, so its faces lie at y = -200 and
// 200 and at z = -300 and 300. The positions in the tests count on this. A failed creation gives
// 0.
int concreteBeam() {
    dotContour_t contour{};
    dotPart_t record{};
    record.head.type = DOT_BEAM;
    dotWrite(record.profile, "600*400");
    dotWrite(record.material, "C25/30");
    dotWrite(record.name, "BEAM");
    contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
    return dotExportCreatePart(&contour, &record) ? record.head.object.id : 0;
}

// Fills what all reinforcement records share, for any record with a base. make_unique sets the
// rest to zero, so a test has to set only what its kind of reinforcement needs. The client id is
// the key under which lists too long for a record are handed over.
template <class Record>
std::unique_ptr<Record> fresh(int father) {
    auto record = std::make_unique<Record>();
    dotReinforcement_t& base = record->base;
    base.father.id = father;
    base.number = 3;
    base.startNumber = 7;
    base.client = {{5, 5}};
    dotWrite(base.grade, "A500HW");
    dotWrite(base.size, "12");
    dotWrite(base.name, "BAR");
    dotWrite(base.prefix, "R");
    return record;
}

// Record is deduced from the export passed in, so a call needs only the function and the id. The
// client id differs from the one in fresh(), so a list taken after reading can't be the one that
// was handed in. The check is an EXPECT because ASSERT can't be used in a function that returns a
// value.
template <class Record>
std::unique_ptr<Record> select(int (*read)(Record*), int id) {
    auto record = std::make_unique<Record>();
    record->base.head.object.id = id;
    record->base.client = {{6, 6}};
    EXPECT_EQ(read(record.get()), 1);
    return record;
}

// Stirrups around the section of concreteBeam(), repeated towards x = 6000. The polygon is closed
// by repeating its first point, so it has five points for four corners. Tests change single fields
// of this valid group.
auto stirrups(int father) {
    auto group = fresh<dotRebarGroup_t>(father);
    group->kind = 1;
    group->exclude = 1;
    group->polygonCount = 1;
    group->pointCount = 5;
    const std::vector<Vector_c> polygon{{0, -200, -300}, {0, 200, -300}, {0, 200, 300}, {0, -200, 300}, {0, -200, -300}};
    for (int i = 0; i < 5; ++i) {
        group->x[i] = polygon[i].x;
        group->y[i] = polygon[i].y;
        group->z[i] = polygon[i].z;
    }
    group->end = {6000, 0, 0};
    group->spacingType = 1;
    // The count is the sum of the repeats, 3 + 1 = 4, and not the number of entries. Four
    // spacings, three of 200 and one of 150, make five bars.
    group->spacingCount = 4;
    group->repeats[0] = 3;
    group->spacings[0] = 200;
    group->repeats[1] = 1;
    group->spacings[1] = 150;
    group->base.radiusCount = 1;
    group->base.radii[0] = 24;
    group->base.onPlaneCount = 1;
    group->base.onPlaneOffsets[0] = 25;
    return group;
}

// Goes through all pages with one record. The export finds the next page from what the previous
// call left in it, so the record must not be cleared in between. Both ends are inclusive: a page
// from 0 to 197 has 198 bars. The limit of 10,000 ends the loop if hasMore should never be
// cleared.
int countBars(int id) {
    auto page = std::make_unique<dotRebarGeometries_t>();
    page->object.id = id;
    int bars = 0;
    do {
        EXPECT_EQ(dotExportSelectRebarGeometries(page.get()), 1);
        bars += page->last - page->first + 1;
    } while (page->hasMore && bars < 10'000);
    return bars;
}

}  // namespace

TEST(NetRebars, AreCoveredFromTheFaceOnWhichTheyAreLaid) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    // The same cover has to point inwards from either face, so the sign of the offset can't be a
    // fixed direction in z.
    for (const double face : {-300, 300}) {
        const auto group = stirrups(beam);
        // Turns the stirrups into straight bars: two points along the beam at y = -200, repeated
        // across it to y = 200.
        group->pointCount = 2;
        group->x[0] = group->y[0] = 0;
        group->x[1] = 6000;
        group->y[0] = group->y[1] = group->start.y = -200;
        group->z[0] = group->z[1] = group->start.z = group->end.z = face;
        group->end.x = 0;
        group->end.y = 200;
        group->spacings[0] = group->spacings[1] = 50;
        group->base.onPlaneOffsets[0] = group->base.planeOffset = 50;
        ASSERT_EQ(dotExportCreateRebarGroup(group.get()), 1);
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(group->base.head.object.id, 0, box));
        // Measures from the face to the nearest surface of the bars. At the lower face min.z
        // should be -250, and -250 + 300 = 50; at the upper one max.z should be 250, and 300 - 250
        // = 50.
        EXPECT_NEAR(face < 0 ? box.min.z + 300 : 300 - box.max.z, 50, 0.1) << face;
    }
}

TEST(NetRebars, GroupsComeBackAsTheyWereGiven) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    const auto unknown = stirrups(beam);
    dotWrite(unknown->base.size, "13");
    EXPECT_EQ(dotExportCreateRebarGroup(unknown.get()), 0) << "no catalog has these";
    auto given = stirrups(beam);
    // The third value is the length and the fourth the shape, which are read back below as 90 and
    // 4. The end hook is left at zero and has to come back so.
    given->startHook = {135, 30, 90, 4, 0};
    ASSERT_EQ(dotExportCreateRebarGroup(given.get()), 1);
    const int id = given->base.head.object.id;
    auto read = select(dotExportSelectRebarGroup, id);
    // This refers into the record that read owns. Once read is given a new record further down,
    // the reference is dangling and must not be used.
    const dotReinforcement_t& base = read->base;
    EXPECT_EQ(std::tuple(base.father.id, base.fatherType, base.number, base.startNumber, base.radii[0], base.onPlaneOffsets[0]),
              std::tuple(beam, int(DOT_BEAM), 3, 7, 24, 25));
    EXPECT_EQ(std::tuple(dotRead(base.grade), dotRead(base.size), dotRead(base.name), dotRead(base.prefix)),
              std::tuple("A500HW", "12", "BAR", "R"));
    EXPECT_EQ(std::tuple(read->polygonCount, read->pointCount, read->kind, read->form, read->exclude), std::tuple(1, 5, 1, 0, 1));
    EXPECT_EQ(std::tuple(read->y[1], read->z[2], read->end), std::tuple(200, 300, given->end));
    EXPECT_EQ(std::tuple(read->spacingCount, read->repeats[0], read->spacings[0], read->repeats[1], read->spacings[1]),
              std::tuple(4, 3, 200, 1, 150));
    EXPECT_EQ(std::tuple(read->startHook.shape, read->startHook.length, read->endHook.shape), std::tuple(4, 90, 0));
    EXPECT_EQ(countBars(id), 5);

    // With type 2 the first spacing entry is the number of bars instead of a distance. Of these
    // 31, exclude = 4 leaves out two, hence the 29 below; the value 1 used before leaves out none.
    read->spacingType = 2;
    read->spacingCount = 1;
    read->spacings[0] = 31;
    read->exclude = 4;
    ASSERT_EQ(dotExportModifyRebarGroup(read.get()), 1);
    // The polygon's five points can also be taken under the client's id, even though they fit in
    // the record.
    EXPECT_EQ(dotTakeClientPoints(read->base.client).size(), 5u);
    read = select(dotExportSelectRebarGroup, id);
    EXPECT_EQ(std::pair(read->spacingType, read->spacings[0]), std::pair(2, 31.0));
    EXPECT_EQ(countBars(id), 29);
}

TEST(NetRebars, FormsFollowTheNumberOfPolygons) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    // Each row has the number of polygons, the form given and the form to be read back.
    for (const auto& [count, form, read] :
         {std::tuple(1, 1, 1), {2, 0, 0}, {3, 2, 2}, {3, 0, 0}, {12, 0, 0}}) {  // 12 don't fit in the record
        auto group = stirrups(beam);
        std::vector<Vector_c> list;
        for (int p = 0; p < count; ++p)
            for (int i = 0; i < 5; ++i) {
                // Each polygon lies 500 further along x and is 10% higher than the first one, so
                // no two are alike. The third has x = 1000 and a top at 300 * 1.2 = 360.
                list.push_back({p * 500.0, group->y[i], group->z[i] * (1 + p * 0.1)});
                // The record keeps 99 places for each polygon, however few points it has. Point 4
                // of the third polygon is therefore at 2 * 99 + 4 = 202. Writing the places of
                // more than ten polygons would run past the arrays.
                if (count <= 10) {
                    group->x[p * 99 + i] = list.back().x;
                    group->y[p * 99 + i] = list.back().y;
                    group->z[p * 99 + i] = list.back().z;
                }
            }
        group->polygonCount = count;
        group->form = form;
        // The list has to be there under the group's client id before the creation looks for it.
        // Here it holds 12 * 5 = 60 points, which the count of polygons and the count of points
        // divide up again.
        if (count > 10) dotPutClientPoints(group->base.client, list);
        ASSERT_EQ(dotExportCreateRebarGroup(group.get()), 1) << count;
        const auto back = select(dotExportSelectRebarGroup, group->base.head.object.id);
        EXPECT_EQ(std::tuple(back->polygonCount, back->pointCount, back->form), std::tuple(count, 5, read));
        if (count > 10) {
            EXPECT_EQ(dotTakeClientPoints(back->base.client), list);
        }
        if (count == 3) {
            EXPECT_EQ(back->x[2 * 99 + 4], 1000);
        }
    }
}

TEST(NetRebars, LeaveTheModelAloneWhenTheirRecordsAreBroken) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    // Taken after the beam is made, so any later write, even one that was undone by hand, would
    // show as a different revision.
    const uint64_t before = model::store::Db(model::store::DB_MODEL).Revision();
    // Each case starts from a group that is accepted elsewhere and spoils it in one way, so the
    // refusal can be put down to that change alone.
    const auto refused = [&](auto&& spoil) {
        auto group = stirrups(beam);
        spoil(*group);
        return dotExportCreateRebarGroup(group.get()) == 0;
    };
    EXPECT_TRUE(refused([](auto& g) { dotWrite(g.base.grade, ""); }));
    EXPECT_TRUE(refused([](auto& g) { g.base.number = -1; }));
    EXPECT_TRUE(refused([](auto& g) { g.base.father.id = 12345; }));
    EXPECT_TRUE(refused([](auto& g) { g.form = 3; }));
    // Counts like this have to be checked before they are used in a product or as an index:
    // 2,000,000,000 * 5 no longer fits in an int.
    EXPECT_TRUE(refused([](auto& g) { g.polygonCount = 2'000'000'000; }));
    EXPECT_TRUE(refused([](auto& g) { g.pointCount = 2'000'000'000; }));
    EXPECT_TRUE(refused([](auto& g) { g.spacingCount = g.repeats[0] = 2'000'000'000; }));
    // The repeats add up to 3 + 1 = 4, so a count of 9 has no entries for the other five.
    EXPECT_TRUE(refused([](auto& g) { g.spacingCount = 9; })) << "more than its entries tell";
    // Every ordered comparison with NaN is false, so a check that only looks for values outside a
    // range would let it through.
    EXPECT_TRUE(refused([](auto& g) { g.x[2] = NAN; }));
    EXPECT_EQ(model::store::Db(model::store::DB_MODEL).Revision(), before);
}

TEST(NetRebars, SingleBarsStrandsAndSplices) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    const auto bar = [&](double from, double to) {
        auto record = fresh<dotSingleRebar_t>(beam);
        record->pointCount = dotWritePoints(std::vector<Vector_c>{{from, 0, -250}, {to, 0, -250}}, record->points);
        return dotExportCreateSingleRebar(record.get()) ? record->base.head.object.id : 0;
    };
    // The bars lie in one line and meet at x = 3000, which is where the splice joins them.
    const int first = bar(0, 3000), second = bar(3000, 6000);
    ASSERT_TRUE(first && second);
    auto read = select(dotExportSelectSingleRebar, second);
    read->points.x[1] = 5500;
    // A single bar may lose its father and stay in the model. The strands at the end of this test
    // may not.
    read->base.father.id = 0;
    EXPECT_EQ(dotExportModifySingleRebar(read.get()), 1);
    read = select(dotExportSelectSingleRebar, second);
    EXPECT_EQ(std::tuple(read->pointCount, read->points.x[1], read->base.father.id), std::tuple(2, 5500, 0));
    EXPECT_EQ(dotExportSelectSingleRebarApliedAttributes(read.get()), 1);
    EXPECT_NE(dotRead(read->base.grade), "");

    dotRebarSplice_t splice{};
    splice.first.head.object.id = first;
    splice.second.head.object.id = second;
    splice.type = 1;
    splice.lapLength = 480;
    splice.offset = 10;
    splice.barPositions = 1;
    ASSERT_EQ(dotExportCreateRebarSplice(&splice), 1);
    dotRebarSplice_t back{};
    // Only the head is copied, so every value compared below must have come from the model.
    back.head = splice.head;
    ASSERT_EQ(dotExportSelectRebarSplice(&back), 1);
    EXPECT_EQ(std::tuple(back.first.head.object.id, back.second.head.object.id, back.type, back.lapLength, back.offset, back.barPositions),
              std::tuple(first, second, 1, 480, 10, 1));
    // A negative end offset lets a bar run on past its end, so the sign is turned to get the lap.
    // The first bar carries all of it: a lap of 480 is an end offset of -480.
    const auto lapOf = [](int id) { return -select(dotExportSelectSingleRebar, id)->base.endOffset; };
    EXPECT_EQ(lapOf(first), 480) << "which runs on beside the second one";
    back.lapLength = 600;
    EXPECT_EQ(dotExportModifyRebarSplice(&back), 1);
    EXPECT_EQ(lapOf(first), 600);
    // The beam exists but is no reinforcing bar, so the splice can't take it as its second one.
    back.second.head.object.id = beam;
    EXPECT_EQ(dotExportModifyRebarSplice(&back), 0);

    auto strands = fresh<dotRebarStrand_t>(beam);
    strands->tension = 1000;
    strands->polygonCount = 1;
    strands->pointCount = 3;
    strands->end = {6000, 0, 0};
    // Here each point is the place of one strand and not a corner: three strands at y = 0, 50 and
    // 100, all running to x = 6000.
    for (int i = 0; i < 3; ++i) {
        strands->y[i] = 50 * i;
        strands->z[i] = -250;
    }
    // One entry for strand 2, which is unbonded over 700 from its start and 800 from its end.
    strands->unbondingCount = 1;
    strands->strands[0] = 2;
    strands->fromStart[0] = 700;
    strands->fromEnd[0] = 800;
    ASSERT_EQ(dotExportCreateRebarStrand(strands.get()), 1);
    auto strandsBack = select(dotExportSelectRebarStrand, strands->base.head.object.id);
    EXPECT_EQ(std::tuple(strandsBack->tension, strandsBack->polygonCount, strandsBack->pointCount, strandsBack->y[2], strandsBack->end),
              std::tuple(1000, 1, 3, 100, strands->end));
    EXPECT_EQ(std::tuple(strandsBack->strands[0], strandsBack->fromStart[0], strandsBack->fromEnd[0]), std::tuple(2, 700, 800));
    strandsBack->base.father.id = 0;
    EXPECT_EQ(dotExportModifyRebarStrand(strandsBack.get()), 0);
}

TEST(NetRebars, MeshesOfAllTypesComeBackAsTheyWereGiven) {
    System system;
    system.NewModel();
    const int beam = concreteBeam();
    // The bars expected are longitudinal plus cross. For types 1 and 2, (1000 - 30 - 40) / 150
    // gives 6 whole spacings and 7 bars, and (2000 - 10 - 20) / 200 gives 9 and 10 bars. Type 3
    // follows the outline, 2000 + 1000 + 2000 = 5000 long, and is 1500 wide: 1430 / 150 gives 10
    // bars and 4970 / 200 gives 25.
    for (const auto& [type, bars] : {std::pair(1, 7 + 10), {2, 7 + 10}, {3, 10 + 25}}) {
        auto mesh = fresh<dotRebarMesh_t>(beam);
        const std::vector<Vector_c> outline{{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}};
        mesh->type = type;
        mesh->pointCount = dotWritePoints(outline, mesh->points);
        mesh->end = type == 3 ? Vector_c{0, 0, 1500} : Vector_c{2000, 0, 0};
        // With type 2 the spacing is repeated as often as it fits. The repeats of 3 set below
        // don't limit it, or there would be only four bars each way.
        mesh->spacingType = 2;
        mesh->longitudinalCount = mesh->crossCount = 3;
        mesh->longitudinalRepeats[0] = mesh->crossRepeats[0] = 3;
        mesh->longitudinalSpacings[0] = 150;
        mesh->crossSpacings[0] = 200;
        mesh->longitudinalLeft = 10;
        mesh->longitudinalRight = 20;
        mesh->crossLeft = 30;
        mesh->crossRight = 40;
        dotWrite(mesh->longitudinalSize, "8");
        dotWrite(mesh->crossSize, "10");
        dotWrite(mesh->catalogName, "MINE");
        ASSERT_EQ(dotExportCreateRebarMesh(mesh.get()), 1) << type;
        const int id = mesh->base.head.object.id;
        auto read = select(dotExportSelectRebarMesh, id);
        EXPECT_EQ(std::tuple(read->type, read->spacingType, read->crossCount, read->crossRepeats[0], read->crossSpacings[0]),
                  std::tuple(type, 2, 3, 3, 200));
        EXPECT_EQ(dotReadPoints(read->pointCount, read->points), outline);
        EXPECT_EQ(std::tuple(read->longitudinalLeft, read->longitudinalRight, read->crossLeft, read->crossRight),
                  std::tuple(10, 20, 30, 40));
        EXPECT_EQ(std::tuple(dotRead(read->longitudinalSize), dotRead(read->crossSize), dotRead(read->catalogName)),
                  std::tuple("8", "10", "MINE"));
        EXPECT_EQ(countBars(id), bars) << type;
        read->spacingType = 1;
        read->longitudinalSpacings[0] = 500;
        EXPECT_EQ(dotExportModifyRebarMesh(read.get()), 1);
        EXPECT_LT(countBars(id), bars) << type;
    }

    dotIdentifier_t father{beam, 0, {}};
    auto placed = std::make_unique<dotRebarMesh_t>();
    // The first two points become the outline and the last one the end. Only type 3 can be made
    // from them. The call fills the record but stores nothing, so the id stays 0.
    const Vector_c points[] = {{0, 0, 0}, {1000, 0, 0}, {0, 0, 0}, {0, 0, 800}};
    placed->type = 2;
    EXPECT_EQ(dotExportCreateRebarMeshFromInputValues(points, 4, &father, placed.get()), 0);
    placed->type = 3;
    ASSERT_EQ(dotExportCreateRebarMeshFromInputValues(points, 4, &father, placed.get()), 1);
    EXPECT_EQ(std::tuple(placed->pointCount, placed->end, placed->base.head.object.id), std::tuple(2, points[3], 0));
}

TEST(NetRebars, BarsComeInPages) {
    System system;
    system.NewModel();
    auto group = stirrups(concreteBeam());
    // Asks for 500 bars, more than one page holds.
    group->spacingType = 2;
    group->spacingCount = 1;
    group->spacings[0] = 500;
    ASSERT_EQ(dotExportCreateRebarGroup(group.get()), 1);
    auto page = std::make_unique<dotRebarGeometries_t>();
    page->object.id = group->base.head.object.id;
    ASSERT_EQ(dotExportSelectRebarGeometries(page.get()), 1);
    EXPECT_EQ(std::tuple(page->first, page->last, page->hasMore, page->pointCounts[0], page->diameters[7]), std::tuple(0, 197, 1, 5, 12));
    // The points of all bars follow each other, five to a bar, so points[5] is the first point of
    // the second bar. 500 bars have 499 gaps between them.
    EXPECT_NEAR(page->points[5].x - page->points[0].x, 6000.0 / 499, 0.1);
    EXPECT_EQ(page->radii[0], 24);
    EXPECT_EQ(countBars(page->object.id), 500);
    // The bars are numbered from 0 to 499, so a page that begins at 500 has nothing to give.
    page->first = 500;
    page->last = 0;
    EXPECT_EQ(dotExportSelectRebarGeometries(page.get()), 0);
}

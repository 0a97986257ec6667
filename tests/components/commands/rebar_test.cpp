/*
 * Creates reinforcement through the command records and checks the bars that the model then holds.
 * A test fills a record with the fixture's helpers, passes it to a create call and reads the
 * resulting bars back by id, comparing their lengths along the axis. Select and modify calls then
 * work on the same id, which must be set in a record before it is selected. The beam that owns the
 * bars is created with the fixture, so its id is ready when a record is built.
 */
#include "corpa/records/rebar.h"
#include "armora/bars.h"
#include "command_model.h"
#include "components/commands/rebar_commands.h"
#include "corpa/objects/co_rebar.h"

using namespace component;

namespace {

class RebarCommands : public CommandModel {
protected:
    using Points_t = std::vector<Vector_c>;

    template <class R>
    R Bars() {  // of 10 mm
        R record;
        record.Set(R::father, slab);
        record.Set(R::common.size, "10");
        record.Set(R::common.grade, "B500B");
        return record;
    }
    // Writes the count and the items together so that they cannot disagree. T is deduced from the
    // field alone, which lets callers pass a braced list; an empty list writes only a count of 0.
    template <class T>
    static void Put(auto& record, const ListField_s<T>& list, const std::vector<T>& items) {
        record.Set(list.count, int(items.size()));
        for (size_t i = 0; i < items.size(); ++i) record.Set(list.items[i], items[i]);
    }
    ucmdRebarGroup_t Group(const std::vector<Points_t>& polygons) {  // 1,000 between the axes of its outer bars
        auto group = Bars<ucmdRebarGroup_t>();
        group.Set(group.polygons.count, int(polygons.size()));
        // The 1010 is the distance of 1000 between the axes plus half a diameter of 10 at each
        // end.
        group.Set(group.end, {0, 1010, 0});
        for (size_t i = 0; i < polygons.size(); ++i) Put(group, group.polygons[i], polygons[i]);
        return group;
    }
    static std::vector<double> Lengths(int id) {  // to a tenth of a millimetre
        std::vector<double> lengths;
        // The number of lengths gathered so far is also the index of the next bar. The loop ends
        // at the first index without geometry, so an id that has no bars gives an empty vector.
        for (ucmdRebarGeometry_t read; ucmdGetRebarGeometry(id, int(lengths.size()), read);) {
            reinforcement::Bar_s bar{{}, {}, read.Get(read.diameter)};
            for (int i = 0; i < read.Get(read.points.count); ++i) bar.points.push_back(read.Get(read.points.items[i]));
            for (int i = 0; i < read.Get(read.radii.count); ++i) bar.radii.push_back(read.Get(read.radii.items[i]));
            lengths.push_back(std::round(reinforcement::Length(bar) * 10) / 10);
        }
        return lengths;
    }

    const int slab = Beam("400*400", {}, {3000, 0, 0}, "C30/37");
    const Points_t straight = {{0, 0, 0}, {2000, 0, 0}};
};

}  // namespace

TEST_F(RebarCommands, BendASingleBarInAnyPlane) {
    geometry::SetCurrent(Skew());
    auto bar = Bars<ucmdSingleRebar_t>();
    Put(bar, bar.polygon, {{0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}});
    Put(bar, bar.radii, {20});
    Put(bar, bar.offsets.onPlane, {25});
    const int id = ucmdRebar_ci::CreateSingleRebar(bar);
    // The other leg's cover of 25 and half the diameter take 30 off each leg. The bend is round 20
    // + 5 = 25 on the axis, and its quarter circle measures 25 * pi / 2 = 39.3.
    EXPECT_EQ(Lengths(id), std::vector{1429.3});  // legs of 970 and 470 on the axis, bent round 25: 945 + 445 + 39.3

    ucmdSingleRebar_t read;
    read.Set(read.id, id);
    ASSERT_TRUE(ucmdRebar_ci::SelectSingleRebar(read));
    EXPECT_EQ(read.Get(read.father), slab);
    EXPECT_TRUE(IsAt(read.Get(read.polygon.items[2]), {1000, 500, 0}));
    read.Set(read.offsets.startType, 1);
    read.Set(read.offsets.start, 40);
    read.Set(read.endHook.shape, 4);
    read.Set(read.endHook.angle, 90);
    read.Set(read.endHook.radius, 20);
    read.Set(read.endHook.length, 100);
    ASSERT_TRUE(ucmdRebar_ci::ModifySingleRebar(read));
    // The start offset shortens the first leg to 970 - 40 - 25 = 905. The second now ends in a
    // bend on both sides, 470 - 2 * 25 = 420, and the hook adds its straight 100.
    EXPECT_EQ(Lengths(id), std::vector{1503.5});  // 905 + 420 + 100 + 2 * 39.3

    read.Set(read.common.size, "");
    // Modifying can also remove the bar: the call still succeeds, but afterwards neither the raw
    // record nor a select finds the id.
    EXPECT_TRUE(ucmdRebar_ci::ModifySingleRebar(read));
    EXPECT_FALSE(ucmdRead<db_object_s>(id) || ucmdRebar_ci::SelectSingleRebar(read));
}

TEST_F(RebarCommands, SpaceTheBarsOfAGroup) {
    // The outer axes are 1000 apart. One spacing of 300 is repeated and rounded up to 4 gaps,
    // hence 5 bars, while 100 and 200 are taken as two gaps. Type 2 uses the given count, with 2
    // bars when it is 0. A spacing of 250 would make 5 bars, of which mode 4 leaves 3. An absurd
    // count or a spacing that is not a number gives no bars.
    const struct {
        int type, given, mode;
        std::vector<double> spacings;
        size_t bars;
    } cases[] = {{0, 0, 0, {300}, 5}, {0, 0, 0, {100, 200}, 3}, {0, 0, 0, {}, 0},    {2, 7, 0, {}, 7},
                 {2, 0, 0, {}, 2},    {2, 1 << 30, 0, {}, 0},   {3, 0, 4, {250}, 3}, {3, 0, 0, {NAN}, 0}};
    for (const auto& [type, given, mode, spacings, bars] : cases) {
        ucmdRebarGroup_t group = Group({straight});
        group.Set(group.spacingType, type);
        group.Set(group.barCount, given);
        group.Set(group.mode, mode);
        Put(group, group.spacings, spacings);
        EXPECT_EQ(Lengths(ucmdRebar_ci::CreateRebarGroup(group)), std::vector(bars, 2000.)) << type << " " << bars;
    }
}

TEST_F(RebarCommands, TaperAGroupAndMakeItPlainAgain) {
    // The polygons shape the first and the last bar, and those between are interpolated: the
    // middle one runs from 250 to 1750, which is 1500 long.
    ucmdRebarGroup_t group = Group({straight, {{500, 1000, 0}, {1500, 1000, 0}}}), read;
    group.Set(group.spacingType, 2);
    group.Set(group.barCount, 3);
    group.Set(group.offsets.fromPlane, -5);
    const int id = ucmdRebar_ci::CreateRebarGroup(group);
    EXPECT_EQ(Lengths(id), (std::vector{2000., 1500., 1000.}));
    read.Set(read.id, id);
    ASSERT_TRUE(ucmdRebar_ci::SelectRebarGroup(read));
    EXPECT_TRUE(IsAt(read.Get(read.polygons[1].items[1]), {1500, 1000, 0}));
    read.Set(read.polygons.count, 11);
    EXPECT_FALSE(ucmdRebar_ci::ModifyRebarGroup(read));
    // With a single polygon left there is nothing to interpolate towards, so the three bars all
    // get its length of 2000.
    read.Set(read.polygons.count, 1);
    ASSERT_TRUE(ucmdRebar_ci::ModifyRebarGroup(read));

    ucmdSingleRebar_t otherKind;  // without a size: it would delete a single bar
    otherKind.Set(otherKind.id, id);
    EXPECT_FALSE(ucmdRebar_ci::ModifySingleRebar(otherKind));
    EXPECT_EQ(Lengths(id), std::vector(3, 2000.));
}

TEST_F(RebarCommands, BendArcsAndRings) {
    // Three points on a circle of radius 530 describe the bar. The offset of 25 and half the
    // diameter bring the axis to 500, so the half circle is 500 * pi and the full ring from the
    // same points twice that. No count is set, which gives two bars.
    ucmdRebarGroup_t group = Group({{{530, 0, 0}, {0, 0, 530}, {-530, 0, 0}}});
    group.Set(group.spacingType, 2);
    Put(group, group.offsets.onPlane, {25});  // the axis has a radius of 500
    EXPECT_EQ(Lengths(ucmdRebar_ci::CreateCurvedRebarGroup(group)), std::vector(2, 1570.8));
    EXPECT_EQ(Lengths(ucmdRebar_ci::CreateCircularRebarGroup(group)), std::vector(2, 3141.6));
}

TEST_F(RebarCommands, LayAMeshToItsEdges) {
    for (const int type : {0, 1}) {
        auto mesh = Bars<ucmdRebarMesh_t>();
        Put(mesh, mesh.polygon, {{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}});
        Put(mesh, mesh.spacings[0], {500});
        Put(mesh, mesh.spacings[1], {600});
        mesh.Set(mesh.type, type);
        mesh.Set(mesh.end, {1, 0, 0});
        mesh.Set(mesh.longitudinalLeft, 50);
        mesh.Set(mesh.longitudinalRight, 150);
        ucmdRebarMesh_t read;
        read.Set(read.id, ucmdRebar_ci::CreateRebarMesh(mesh));
        // The width of 1000 holds two gaps of 500, so three long bars. The overhangs of 50 and 150
        // leave 1800 of the length, three gaps of 600, so four cross bars.
        EXPECT_EQ(Lengths(read.Get(read.id)), (std::vector<double>{2000, 2000, 2000, 1000, 1000, 1000, 1000}));
        ASSERT_TRUE(ucmdRebar_ci::SelectRebarMesh(read));
        EXPECT_EQ(read.Get(read.type), type);
        EXPECT_EQ(read.Get(read.longitudinalRight), 150);
        for (const int spacing : {0, 8}) {  // written back unchanged it stays the same
            // The spacing type is changed on the stored object itself, because the point is that a
            // select followed by a modify must not reset it. The object is owned here, and the
            // cast throws if the id is of another kind.
            const std::unique_ptr<coCommonObject_c> own(models().GetObject(read.Get(read.id)));
            auto& stored = dynamic_cast<coRebarMesh_c&>(*own);
            EXPECT_TRUE(stored.SetSpacingType(spacing) && stored.Modify() && ucmdRebar_ci::SelectRebarMesh(read) &&
                        ucmdRebar_ci::ModifyRebarMesh(read));
            EXPECT_EQ(ucmdRead<db_rebar_s>(read.Get(read.id))->spacingType, spacing);
        }
    }
}

TEST_F(RebarCommands, DebondAStrand) {
    auto strands = Bars<ucmdStrandGroup_t>();
    strands.Set(strands.polygons.count, 1);
    Put(strands, strands.polygons[0], {{0, -50, 0}, {0, 50, 0}});
    strands.Set(strands.end, {3000, 0, 0});
    strands.Set(strands.unbondingCount, 1);
    strands.Set(strands.unbondedStrand, 2);
    strands.Set(strands.fromStart, 400);
    strands.Set(strands.fromEnd, 100);
    ucmdStrandGroup_t read;
    read.Set(read.id, ucmdRebar_ci::CreateStrandGroup(strands));
    // The first strand is whole. The second is debonded for 400 at its start and 100 at its end,
    // so it comes back as three pieces with 3000 - 400 - 100 = 2500 between them.
    EXPECT_EQ(Lengths(read.Get(read.id)), (std::vector<double>{3000, 400, 2500, 100}));
    ASSERT_TRUE(ucmdRebar_ci::SelectStrandGroup(read));
    EXPECT_EQ(read.Get(read.fromEnd), 100);
    EXPECT_EQ(read.Get(read.polygons.pointCount), 2);
}

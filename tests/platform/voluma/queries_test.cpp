/*
 * Checks the questions that can be asked of finished solids, and the cache that builds them on
 * demand. The first group makes boxes and beams directly and compares intersections, relations,
 * distances, meshes and clipped volumes with numbers worked out by hand. The later tests install a
 * `Model_c` as the source: `sol_create` then asks it for the state and the description of an
 * object, and that description may call `sol_create` again for the cutters. The query interface is
 * shared by the tests, so a test that sets a source takes it away again before its local model
 * ends. After a part that was already built is changed, its state must be raised, or the old solid
 * may be returned.
 */
#include "voluma/queries.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ctime>
#include <map>

#include "geometry/current_system.h"
#include "platform/voluma/bodies.h"
#include "voluma/form.h"
#include "voluma/in_box.h"
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

using namespace bodies;

namespace {

Body_s beam(double height, double width, const Vector_c& a, const Vector_c& b) { return bodies::beam(rectangle(height, width), a, b); }

class Model_c : public SolidSource_i {  // parts with their state, some cut by others
public:
    struct Part_s {
        Body_s body;
        std::vector<int> cutBy;
        uint64_t state = 1;
    };
    std::map<int, Part_s> parts;
    int described = 0;

    // Fills in the body and notes in `madeFrom` which objects went into it. `described` counts the
    // calls, by which a test can tell a cached answer from a new description.
    bool Describe(int object, unsigned mode, int, int, Body_s& body, std::vector<int>& madeFrom) override {
        ++described;
        const Part_s& part = parts.at(object);
        body = part.body;
        for (const int cutter : part.cutBy) {
            if (!(mode & ModeCutParts)) break;
            // The mode holds until the end of this pass, so a cutter is asked for in another mode
            // than the part it cuts. The test with two parts that cut each other depends on this.
            const SolidMode raw(7);
            Cut_s cut;
            cut.kind = Cut_s::Subtract;
            cut.body = GetQueryInterface()->sol_create(cutter);
            cut.source = cutter;
            if (!cut.body) continue;
            body.cuts.push_back(cut);
            // Without this note a change of the cutter would go unnoticed, since the state of the
            // part itself stays the same.
            madeFrom.push_back(cutter);
        }
        return true;
    }
    // States begin at 1, so 0 can stand for an object that does not exist. `Describe` would throw
    // for such a number.
    uint64_t Modification(int object) override { return parts.contains(object) ? parts.at(object).state : 0; }
};

}  // namespace

TEST(SolidQueries, SeeALineInTheMaterialWhoseCourseTouchesAnEdgeFartherOn) {
    Body_s window = beam(rectangle(100, 100), {500, 100, -1}, {500, 100, 101});
    // Turned by 45 degrees about its upright axis, the window has corners 50 * sqrt 2 = 70.7 from
    // its middle at (500, 100).
    window.up = {std::sqrt(0.5), std::sqrt(0.5), 0};  // it stands on a corner
    const Solid_t s = Subtract(box({0, 0, 0}, {1000, 200, 100}), Build(window));
    ASSERT_TRUE(s);
    // The line passes exactly through one corner of the window, at x 500, but none of the
    // stretches asked about reaches that place. The touched edge must not upset the count of what
    // is inside: from 900 to 1100 only the 100 up to the end at 1000 count.
    for (const double side : {-1.0, 1.0})
        for (const auto& [from, to, length] : {std::tuple(100, 200, 100), {-200, -100, 0}, {800, 900, 100}, {900, 1100, 100}}) {
            std::vector<Vector_c> points;
            double inside = 0;
            const double y = 100 + side * 50 * std::sqrt(2);
            IntersectLine(s, {double(from), y, 50}, {double(to), y, 50}, points, &inside);
            EXPECT_NEAR(inside, length, 1e-6) << from << ' ' << side;
        }
}

TEST(SolidQueries, AnswerInTheCurrentSystem) {
    const Solid_t s = Subtract(box({0, 0, 0}, {1000, 200, 100}), box({400, 50, -1}, {600, 150, 101}));  // a plate with a window
    ASSERT_TRUE(s);
    // A point (x, y) of this system lies at global (1000 - y, x). The window, from 400 to 600
    // along global x, is thus from 400 to 600 along y here as well, but seen from the other end.
    const geometry::SystemScope scope(
        geometry::CoordinateSystem({1000, 0, 0}, {0, 1, 0}, {-1, 0, 0}));  // x along global y, y against global x

    std::vector<Vector_c> points;
    double inside = 0;
    // The line runs at global y 100 through the middle of the window. It meets 0, 400, 600 and
    // 1000, which leaves 400 + 400 inside.
    ASSERT_TRUE(IntersectLine(s, {100, -100, 50}, {100, 2000, 50}, points, &inside));
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(points[0].y, 0, 1e-6);
    EXPECT_NEAR(points[1].y, 400, 1e-6);
    EXPECT_NEAR(inside, 800, 1e-6);
    // The length inside is that of the given stretch and not of the whole line: from 350 to 450
    // only the 50 before the window count.
    for (const auto& [from, to, length] : {std::tuple(50, 350, 300), {450, 550, 0}, {350, 450, 50}, {-90, -10, 0}}) {
        IntersectLine(s, {100, double(from), 50}, {100, double(to), 50}, points, &inside);
        EXPECT_NEAR(inside, length, 1e-6) << from;
    }
    EXPECT_TRUE(IntersectLine(s, {-10, 10, 90}, {10, -10, 90}, points));
    EXPECT_EQ(points.size(), 1u) << "an edge that is only touched";
    ASSERT_TRUE(IntersectLine(s, {100, 1e15, 50}, {100, -100, 50}, points, &inside));
    ASSERT_EQ(points.size(), 4u) << "from very far away";
    // The points follow the direction of the line. Coming from the far end, it meets 1000 first
    // and then 600.
    EXPECT_NEAR(points[1].y, 600, 1e-6);

    const Vector_c plane[3] = {{0, 0, 50}, {1, 0, 50}, {0, 1, 50}};
    Section_s section = IntersectPlane(s, plane);
    ASSERT_EQ(section.polygons.size(), 1u);
    ASSERT_EQ(section.polygons[0].loops.size(), 2u);
    EXPECT_EQ(section.polygons[0].loops[0].points.size(), 4u);
    // The edges of the second loop come from the walls of the window, so the faces they name must
    // stand upright.
    for (const SectionEdge_s& edge : section.polygons[0].loops[1].edges) EXPECT_NEAR(edge.face->normal.z, 0, 1e-9);
    const Vector_c onFace[3] = {{0, 0, 100}, {1, 0, 100}, {0, 1, 100}};
    // A plane that lies in the top face still gives its outline; one that is 1 higher gives
    // nothing.
    EXPECT_EQ(IntersectPlane(s, onFace).polygons.size(), 1u);
    const Vector_c above[3] = {{0, 0, 101}, {1, 0, 101}, {0, 1, 101}};
    EXPECT_TRUE(IntersectPlane(s, above).polygons.empty());

    // This is global (500, 0, 100), on the edge between the top and a side, so two faces meet
    // there. The next point lies 20 inside the top and has only one.
    const auto [first, second] = FacesAt(s, {0, 500, 100});
    EXPECT_TRUE(first && second);
    EXPECT_FALSE(FacesAt(s, {20, 500, 100}).second);
    // The same plate given twice casts one shadow: 200000 less the window of 200 by 100. In the
    // next line the direction is global y, from where the window cannot be seen.
    EXPECT_NEAR(ShadowArea(std::vector{s, s}, {0, 0, 1}), 200000 - 20000, 1);
    EXPECT_NEAR(ShadowArea(std::vector{s}, {1, 0, 0}), 100000, 1);
}

TEST(SolidQueries, RelationsOfPairs) {
    const Solid_t s = box({0, 0, 0}, {100, 100, 100});
    struct Case_s {
        const char* name;
        Vector_c min, max;
        int relation;
        double distance;
    };
    // The gaps of the first box are 30 and 40 along two axes, so the shortest way is 50. Wherever
    // the solids touch or share material, the distance is 0.
    for (const Case_s& c : {Case_s{"apart", {130, 140, 0}, {200, 200, 100}, SolidsApart, 50},
                            {"face on face", {100, 20, 20}, {200, 60, 60}, SolidsTouch, 0},
                            {"corner on corner", {100, 100, 100}, {200, 200, 200}, SolidsTouch, 0},
                            {"through", {-10, 40, 40}, {110, 60, 60}, SolidsOverlap, 0},
                            {"around", {-10, -10, -10}, {110, 110, 110}, FirstInside, 0},
                            {"within", {10, 10, 10}, {20, 20, 20}, SecondInside, 0}}) {
        const Solid_t t = box(c.min, c.max);
        EXPECT_EQ(TestSolids(s, t), c.relation) << c.name;
        EXPECT_NEAR(Distance(s, t), c.distance, 1e-6) << c.name;
    }
    Body_s bolt;  // a shank that goes through its nut, and both partly into the cube
    bolt.shapes = {box({50, 40, 40}, {200, 60, 60}), box({90, 30, 30}, {110, 70, 70})};
    EXPECT_EQ(TestSolids(Build(bolt), s), SolidsOverlap);
    // The shapes of a body are not joined, so the shank and the nut each give a piece of their
    // own.
    EXPECT_EQ(OverlapBoxes(s, Build(bolt)).size(), 2u);
    std::vector<Vector_c> points;
    double inside = 0;
    ASSERT_TRUE(IntersectLine(Build(bolt), {-1000, 50, 50}, {1000, 50, 50}, points, &inside));
    // From 50 to 200 the line is in the bolt. The 20 within the nut lie in the shank too and must
    // not be counted twice, which would give 170.
    EXPECT_NEAR(inside, 150, 1e-6) << "from the head to the tip, and nothing before the bolt";
    const auto boxes =
        OverlapBoxes(box({0, 0, 0}, {1000, 100, 100}), Subtract(box({100, 50, 50}, {900, 200, 200}), box({300, 0, 0}, {600, 300, 300})));
    ASSERT_EQ(boxes.size(), 2u) << "two pieces in common";
    const auto touching = FindTouching(box({100, 20, 20}, {200, 60, 60}), s, 1);
    EXPECT_EQ(touching.size(), 4u);
}

// Most pairs are told without a Boolean. What that would say, it says of all of them.
TEST(SolidQueries, QuickRelationsAreThoseOfTheBoolean) {
    // An H section along x: flanges from 130 to 150 on both sides in y and a web from -6 to 6 in
    // z.
    const Solid_t column = Subtract(Subtract(box({0, -150, -150}, {3000, 150, 150}), box({-1, -130, 6}, {3001, 130, 151})),
                                    box({-1, -130, -151}, {3001, 130, -6}));
    const Solid_t tip = Subtract(box({0, -50, -50}, {800, 50, 50}), box({-1, -40, -40}, {801, 40, 40}));
    Body_s bolts;  // shanks with their heads
    for (const double y : {-40., 40.}) {
        bolts.shapes.push_back(box({0, y - 8, -8}, {60, y + 8, 8}));
        bolts.shapes.push_back(box({-5, y - 15, -15}, {8, y + 15, 15}));
    }
    std::map<int, int> relations;
    for (const Solid_t& other : {tip, Build(bolts)})
        for (const double turn : {0., 0.5})
            for (const double x : {-30., 1000.})
                for (const double y : {0., 125., 149.8, 170.})
                    for (const double z : {-800., 5.7, 6., 60., 110., 149.8}) {
                        geoMatrix4x3_t place;  // its start lies at x, y, z, and it points to z
                        place.r[0][0] = place.r[2][2] = std::sin(turn);
                        place.r[0][2] = -(place.r[2][0] = std::cos(turn));
                        place.t = {x, y, z};
                        const Solid_t there = Transform(other, place);
                        Overlap_s overlap;
                        ASSERT_TRUE(FindOverlap(column, there, overlap));
                        const int quick = TestSolids(column, there);
                        // The relations are ordered, so anything above touching means material in
                        // common, for which there must be pieces.
                        EXPECT_EQ(quick > SolidsTouch, !OverlapBoxes(column, there).empty())
                            << "the Boolean itself, at " << turn << ": " << x << " " << y << " " << z;
                        EXPECT_EQ(TestOverlap(column, there), overlap.relation);
                        // The Boolean finds no common material when solids only touch and reports
                        // them as apart, so that answer is translated before the comparison.
                        EXPECT_EQ(quick == SolidsTouch ? SolidsApart : quick, overlap.relation)
                            << turn << ": " << x << " " << y << " " << z;
                        ++relations[quick];
                    }
    // The loops make 192 pairs. Should changed sizes leave one of these relations out, the
    // agreement above would say little about it.
    for (const int relation : {SolidsApart, SolidsTouch, SolidsOverlap}) EXPECT_GT(relations[relation], 5) << relation;
}

// A curve may have a thousand segments. To compare each face with each of another one takes minutes.
TEST(SolidQueries, ManyFacesTakeNoLongTime) {
    Body_s curve = bodies::beam(rectangle(100, 100, 40), {0, 0, 0}, {6000, 0, 0}, -1);
    curve.radius = 4000;
    curve.segments = 1000;
    const Solid_t s = Build(curve);
    ASSERT_GT(s->faces.size(), 30000u);
    // The copy is lifted by more than the section is high, so the gap is the lift less 100.
    const auto above = [&](double height) { return Transform(s, {.t = {0, 0, height}}); };
    const std::clock_t before = std::clock();
    EXPECT_NEAR(SurfaceDistance(s, above(1234)), 1134, 1e-6);
    EXPECT_NEAR(Distance(above(1234), s), 1134, 1e-6);
    EXPECT_EQ(TestSolids(s, above(100)), SolidsTouch);
    EXPECT_EQ(TestSolids(s, above(50)), SolidsOverlap);
    double length = 0;  // of both edges of the side on which they stand
    // The flat side is 100 - 2 * 40 = 20 wide, so the limit of 20 leaves out the edges across the
    // ends. The pieces along the curve are about 6.8 long.
    for (const Touch_s& touch : FindTouching(s, above(100), 0.1))
        if (geometry::Distance(touch.a, touch.b) < 20) length += geometry::Distance(touch.a, touch.b);
    // Half the length over the radius is 3000 / 4000, so an arc spans 2 * asin 0.75 and is about
    // 6785 long.
    EXPECT_NEAR(length, 4 * std::asin(0.75) * 4000, 100) << "two arcs";
    EXPECT_LT(double(std::clock() - before) / CLOCKS_PER_SEC, 6) << "seconds";
}

TEST(SolidQueries, MeshesAndMirrors) {
    const Solid_t s = Subtract(box({0, 0, 0}, {300, 200, 100}), box({100, 50, 50}, {200, 250, 150}));
    geoMatrix4x3_t mirror;
    // Maps x to 50 - x. A mirror turns the loops inside out, so they must be reversed for the
    // solid to stay closed and its volume positive.
    mirror.r[0][0] = -1;
    mirror.t = {50, 0, 0};
    const Solid_t mirrored = Transform(s, mirror);
    ASSERT_TRUE(mirrored && IsClosed(*mirrored));
    EXPECT_NEAR(GetMass(mirrored).volume, GetMass(s).volume, 1e-3);
    // The moment over the volume is the centre of mass, which must be mirrored like any point.
    EXPECT_NEAR(GetMass(mirrored).moment.x / GetMass(s).volume, 50 - GetMass(s).moment.x / GetMass(s).volume, 1e-6);

    std::string error;
    geometry::PolymeshData_s mesh = ToMesh(s);
    const Solid_t again = FromMesh(mesh, &error);
    ASSERT_TRUE(again) << error;
    EXPECT_EQ(again->faces.size(), s->faces.size());
    mesh.faces.pop_back();
    EXPECT_FALSE(FromMesh(mesh, &error));
    EXPECT_EQ(error, "the faces do not close");
    mesh.faces[0][0][0] = 10000;
    EXPECT_FALSE(FromMesh(mesh, &error));
}

TEST(SolidQueries, ABoxMayCutThroughTheAxisOfBolts) {
    Outline_s hexagon{{{}}}, round{{{}}};
    for (int i = 0; i < 12; ++i) {
        const double angle = i * pi / 6;
        // Even steps of 30 degrees give the six corners of the head; the shank takes all twelve.
        if (i % 2 == 0) hexagon.loops[0].push_back({15 * std::cos(angle), 15 * std::sin(angle)});
        round.loops[0].push_back({8 * std::cos(angle), 8 * std::sin(angle)});
    }
    for (const geoTransformation_t& system : {geoTransformation_t(), turned(30, 10, {1e5, 2e4, 7000})}) {
        Body_s group;  // two bolts, each with a head that touches its shank
        for (const double x : {0, 70})
            for (const auto& [section, from, to] : {std::tuple(hexagon, 0, 10), {round, 10, 60}})
                group.shapes.push_back(Build(placed(beam(section, {x, double(from), 500}, {x, double(to), 500}), system)));
        const Solid_t bolts = Build(group);
        ASSERT_TRUE(bolts);
        const struct {
            geometry::Extrema_c box;
            double share;
        } cases[] = {{{{-100, -100, 0}, {100, 100, 500}}, 0.5},
                     {{{-100, -100, 500}, {0, 100, 1000}}, 0.125},
                     {{{-100, -100, 0}, {100, 100, 1000}}, 1},
                     {{{-100, -100, 600}, {100, 100, 1000}}, 0}};
        for (const auto& [room, share] : cases) EXPECT_NEAR(volume(InBox(bolts, system, room)), share * volume(bolts), 1) << share;
    }
}

TEST(SolidQueries, MeshesFromFilesAreALittleInexact) {
    const Solid_t angle = Subtract(box({0, 0, 0}, {300, 200, 100}), box({50, 50, -1}, {301, 201, 101}));
    const geometry::PolymeshData_s exact = ToMesh(angle);
    for (size_t corner = 0; corner < exact.vertices.size(); ++corner) {
        geometry::PolymeshData_s mesh = exact;
        // One corner at a time leaves its plane, so a face with more than three corners is no
        // longer flat. The mesh must still become a closed solid of nearly the same area.
        mesh.vertices[corner].z += 0.05;
        // Repeats the first corner at the end of the loop, a second way of writing a closed
        // outline that has to be understood as well.
        for (auto& face : mesh.faces) face[0].push_back(face[0][0]);  // closed by its first corner
        const Solid_t solid = FromMesh(mesh);
        ASSERT_TRUE(solid && IsClosed(*solid)) << corner;
        EXPECT_NEAR(GetMass(solid).area, GetMass(angle).area, 20) << "corner " << corner << " lies off its face";
    }
}

TEST(SolidCache, BuildsOnceAndFollowsChanges) {
    Model_c model;
    Query_i* query = GetQueryInterface();
    query->SetSolidSource(&model);
    model.parts[11].body = beam(200, 100, {0, 0, 0}, {1000, 0, 0});
    model.parts[12].body = beam(50, 500, {500, 0, 0}, {600, 0, 0});
    model.parts[11].cutBy = {12};
    const auto volume = [&](int id) { return GetMass(query->sol_create(id)).volume; };
    // The cutter is 100 long and 50 high and wider than the beam, so it takes 100 * 50 * 100 out
    // of 2e7.
    EXPECT_NEAR(volume(11), 2e7 - 50 * 100 * 100, 1);
    const int described = model.described;
    const Solid_t first = query->sol_create(11);
    EXPECT_EQ(query->sol_create(11), first);
    // The second request must come from the cache, without asking the model to describe anything
    // again.
    EXPECT_EQ(model.described, described);

    {
        const SolidMode raw(ModeRaw);
        EXPECT_NEAR(volume(11), 2e7, 1);
    }
    EXPECT_EQ(query->sol_create(11), first) << "each mode has its own solid";

    model.parts[12].body = beam(50, 500, {500, 0, 0}, {700, 0, 0});  // the cutter grows
    // Only the state of the cutter is raised. The beam must be built anew all the same, because
    // the cutter was noted as one of its sources.
    ++model.parts[12].state;
    EXPECT_NEAR(volume(11), 2e7 - 50 * 100 * 200, 1);
    EXPECT_EQ(query->sol_create(13), nullptr);

    model.parts[12].cutBy = {11};  // a circle: each is cut by the other as it is without it
    ++model.parts[12].state;
    EXPECT_NEAR(volume(11), 2e7 - 50 * 100 * 200, 1);

    // The limit is too small for more than one solid, so only one may be left.
    query->SetCacheLimit(1);
    query->sol_create(11);
    EXPECT_EQ(query->Statistics().solids, 1u);
    // Restores a roomy cache, since the interface goes on serving the other tests.
    query->SetCacheLimit(size_t(256) << 20);
    query->SetSolidSource(nullptr);
    EXPECT_EQ(query->sol_create(11), nullptr);
}

TEST(SolidCache, EqualBodiesAtOtherPlacesAreAsIfBuiltThere) {
    Model_c model;
    Query_i* query = GetQueryInterface();
    query->SetSolidSource(&model);
    const Body_s plain = beam(200, 100, {0, 0, 0}, {1000, 0, 0});
    Body_s curved = plain;
    curved.radius = 3000;
    Cut_s second = hole({700, 0, -100}, {700, 0, 100}, 22);
    second.source = 8;
    const Body_s bodies[] = {plain, curved,
                             with(plain, {plane(Cut_s::Fitting, {900, 0, 0}, {1, 1, 0}, {0, 0, 1}), hole({500, 0, -100}, {500, 0, 100}, 22),
                                          second, cutBy(box({-50, 50, -60}, {100, 150, 60}))})};
    const Vector_c by{123456.789, -8000, 3333.3};
    int id = 100;
    for (const Body_s& first : bodies) {
        // The axes stay as they are, so this is a shift alone, by which the form must not change.
        Body_s other = placed(first, geometry::CoordinateSystem(by, {1, 0, 0}, {0, 1, 0}));
        for (Cut_s& cut : other.cuts) {
            // Other source numbers must not make another form either. The names of the faces,
            // compared below, must nevertheless be those of a body built with its own numbers.
            cut.source += 1000;
            if (cut.body) std::ranges::fill(cut.p, Vector_c());  // only planes and holes have points, as the model library tells them
        }
        model.parts[++id].body = first;
        model.parts[++id].body = other;
        const Solid_t like = query->sol_create(id - 1), moved = query->sol_create(id), built = Build(other);
        EXPECT_EQ(FormOfObject(id - 1).key, FormOfObject(id).key);
        ASSERT_TRUE(like && moved && built);
        ASSERT_EQ(moved->vertices.size(), built->vertices.size());
        ASSERT_EQ(moved->faces.size(), built->faces.size());
        for (size_t i = 0; i < built->vertices.size(); ++i) EXPECT_LT(geometry::Distance(moved->vertices[i], built->vertices[i]), 1e-6);
        for (size_t i = 0; i < built->faces.size(); ++i) {
            EXPECT_EQ(moved->faces[i].name, built->faces[i].name);
            // A face points back to its solid. In a moved copy this must be the copy, or it would
            // refer to the solid it was taken from.
            EXPECT_EQ(moved->faces[i].solid, moved.get());
            // The distance of a plane from the origin changes with a shift, so it has to be worked
            // out again.
            EXPECT_NEAR(moved->faces[i].distance, built->faces[i].distance, 1e-6);
        }
        EXPECT_TRUE(IsClosed(*moved));

        model.parts[id].body.start.loops[0][0].y -= 1;  // the one that differs, by whatever, differs alone
        ++model.parts[id].state;
        EXPECT_NE(FormOfObject(id - 1).key, FormOfObject(id).key);
        // The same pointer as before: changing one of two equal bodies must not rebuild or alter
        // the other.
        EXPECT_EQ(query->sol_create(id - 1), like);
        EXPECT_NE(GetMass(query->sol_create(id)).volume, GetMass(moved).volume);
    }
    query->SetSolidSource(nullptr);
}

TEST(SolidShapes, LayBentPartsFlat) {
    Model_c model;
    Query_i* query = GetQueryInterface();
    query->SetSolidSource(&model);
    Body_s& body = model.parts[11].body;  // a folded sheet of 10 mm, 300 wide, with a hole in its second leg
    body = beam(10, 300, {0, 0, 0}, {500, 0, 0});
    // The corner is rounded with a radius of 100, which shortens both legs of 500 to 400 and puts
    // an arc of 100 * pi / 2 = 157.08 between them.
    body.path = {{{0, 0, 0}}, {{500, 0, 0}, 2, 100, 0}, {{500, 500, 0}}};
    Cut_s hole;
    hole.kind = Cut_s::Hole;
    hole.size = 20;
    hole.p[0] = {480, 400, 0};
    hole.p[1] = {520, 400, 0};
    hole.p[2] = {480, 400, 1};
    body.cuts = {hole};
    const int shape = MakeUnfolded(11);
    ASSERT_GT(shape, 0);
    // From here on the object is answered by its flat shape, until that is released.
    ASSERT_TRUE(SelectShape(shape));
    const Solid_t flat = query->sol_create(11);
    ASSERT_TRUE(flat);
    EXPECT_NEAR(flat->box.max.x, 400 + 400 + 157.08, 0.1) << "the bend by its length at half the thickness";
    EXPECT_NEAR(flat->box.max.y - flat->box.min.y, 10, 1e-6);
    std::vector<Vector_c> points;
    // The hole is at y 400, which is 300 beyond the end of the bend at y 100. In the flat sheet it
    // therefore lies at 400 + 157.08 + 300, and a line through its middle meets no material.
    EXPECT_FALSE(IntersectLine(flat, {400 + 157.08 + 300, -50, 0}, {400 + 157.08 + 300, 50, 0}, points)) << "the hole came along";
    ReleaseShape(shape);
    EXPECT_LT(query->sol_create(11)->box.max.x, 506);
    query->SetSolidSource(nullptr);
}

TEST(SolidShapes, UnwrapTubes) {
    Model_c model;
    Query_i* query = GetQueryInterface();
    query->SetSolidSource(&model);
    Body_s& body = model.parts[11].body;  // a tube of 200 x 10 with a hole on top and an end cut at 45 degrees
    for (const double r : {100.0, 90.0})
        body.start.loops.push_back({{-r, -r, 2, r, r}, {r, -r, 2, r, r}, {r, r, 2, r, r}, {-r, r, 2, r, r}});
    body.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
    Cut_s hole, end;
    hole.kind = Cut_s::Hole;
    hole.size = 40;
    hole.p[0] = {300, 0, 50};
    hole.p[1] = {300, 0, 150};
    hole.p[2] = {301, 0, 50};
    // The three points give the plane x = 900 - z. The tube is thus cut at 800 on its top and at
    // 1000 on its underside.
    end.p[0] = {900, 0, 0};
    end.p[1] = {900, 1, 0};
    end.p[2] = {899, 0, 1};
    body.cuts = {hole, end};
    // Adds to the mode in force instead of replacing it, and holds until the end of the test.
    const SolidMode unwrapped(GetSolidMode() | ModeUnwrapped);
    const Vector_c middle[3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    const Section_s section = IntersectPlane(query->sol_create(11), middle);
    ASSERT_EQ(section.polygons.size(), 1u);
    ASSERT_EQ(section.polygons[0].loops.size(), 2u);
    geometry::Extrema_c plate, opening;
    for (const Vector_c& p : section.polygons[0].loops[0].points) plate.Add(p);
    for (const Vector_c& p : section.polygons[0].loops[1].points) opening.Add(p);
    // The plate is as wide as the tube is round at half its wall: 2 * pi * 95 = 596.9.
    EXPECT_NEAR(plate.max.y - plate.min.y, 2 * 3.14159265 * 95, 0.1);
    EXPECT_NEAR(plate.max.x, 1000, 0.1) << "the long side of the cut lies below, at the seam";
    EXPECT_NEAR(opening.max.x, 320, 0.2);
    // The hole reaches 20 to the side, which at the outer radius of 100 is an angle of asin 0.2.
    // Laid flat at radius 95 this makes 19.1.
    EXPECT_NEAR(opening.max.y, 95 * std::asin(0.2), 0.2);
    EXPECT_NEAR(opening.min.y, -opening.max.y, 0.01);

    body.cuts.push_back(cutBy(nullptr));
    ++model.parts[11].state;
    // A cutter without a solid does not stop the build: the part is still returned, but marked,
    // and one error is recorded.
    EXPECT_TRUE(query->sol_create(11)->flags & SolidCutLeftOut) << "the workshop must not get it";
    EXPECT_EQ(GetErrors().size(), 1u);
    query->SetSolidSource(nullptr);
}

/*
 * Checks what the model can tell about its objects: collisions, duplicates, faces, weld numbers,
 * report values and bolt distances. Each test opens a model of its own, places objects by
 * coordinates and compares the answer with what follows from their geometry. Cases that differ
 * just in numbers stand in tables, and the row's text or profile is printed on failure.
 * Coordinates are read in the current work plane, so the test that changes it sets it back before
 * using global ones.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "corpa/objects/bolts.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/part_forms.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

int beam(const Vector_c& a, const Vector_c& b, const std::string& profile) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    return Model_i::Get()->CreateBeam(part, a, b);
}

// Takes the place of a stored part record and counts each visit to its fields, which shows how
// much work a search does without measuring time.
struct CountedPart_s : db_part_s {  // tells how often parts are read
    explicit CountedPart_s(const db_part_s& part) : db_part_s(part) {}
    static void Replace(int id) {  // behind the back of the store, which takes no record of another class
        // The new record is a full copy under the same id, so the search sees the same part. The
        // copy is complete before the assignment lets go of the old record.
        const_cast<store::Object_s*>(store::Db().Find(id))->record = std::make_shared<CountedPart_s>(*store::Db().Get<db_part_s>(id));
    }
    void Visit(store::FieldVisitor_i& visitor) override {
        ++reads;
        db_part_s::Visit(visitor);
    }
    // One count for all parts together, so it has to be set to zero before a search is measured.
    static inline size_t reads = 0;
};

}  // namespace

TEST(Checks, CollisionsOfBodies) {
    const OpenModel m;
    const int first = beam({0, 0, 0}, {6000, 0, 0}, "HEA300");
    // The HEA300 is 290 high. A plate 10 thick with its axis at 150 therefore has its lower face
    // at exactly 145, which must count as touching and not as a collision.
    const double half = 145;  // of its height
    const struct {
        const char* what;
        Vector_c a, b;
        const char* profile;
        int result;
    } table[] = {
        {"far away", {0, 2000, 0}, {6000, 2000, 0}, "HEA300", APART},
        {"boxes overlap, bodies don't: between the flanges", {3000, 0, 80}, {3500, 0, 80}, "PL10*10", APART},
        {"on its flange", {3000, half + 5, 0}, {3500, half + 5, 0}, "PL10*10", TOUCHING},
        {"through the web", {3000, 0, -500}, {3000, 0, 500}, "PL10*10", COLLIDE},
        {"inside the web", {3000, 0, 0}, {3500, 0, 0}, "PL2*2", B_IN_A},
        {"round it", {-100, 0, 0}, {6100, 0, 0}, "PL400*400", A_IN_B},
    };
    for (const auto& row : table) {
        const int other = beam(row.a, row.b, row.profile);
        ASSERT_GT(other, 0) << row.what;
        // Both values of the third argument have to give the same answer for each row.
        EXPECT_EQ(m->TestCollision(first, other, true, 0), row.result) << row.what;
        EXPECT_EQ(m->TestCollision(first, other, false, 0), row.result) << row.what;
    }
    EXPECT_EQ(m->TestCollision(first, 999'999, true, 0), UNKNOWN_SOLID);
}

TEST(Checks, ABarTiedIntoABendClashesOnlyWhereThatIsWiderThanThoseOfLinks) {
    const OpenModel m;
    const auto bar = [](const char* size, const std::vector<Vector_c>& axis, double radius = 16) {
        // One bending radius suits the link, which has a single corner; the upright bars have
        // none. A setter that fails stops the chain before the insertion and fails the test.
        const auto one = std::make_unique<coRebar_c>();
        one->Record().bendingRadii = {radius};
        EXPECT_TRUE(one->SetSize(size) && one->SetGrade("A500HW") && one->SetPolygon(1, axis) && one->Insert());
        return one->GetId();
    };
    // The legs run along x = 0 and y = 300 and meet at (0, 300). A link of 8 and a bar of 20 touch
    // when their axes are 4 + 10 = 14 apart, so (14, 286) touches both legs. A bend cuts the
    // corner and comes closer to that point, which is accepted for the radius of 16 and is a clash
    // for 40.
    const std::vector<Vector_c> corner{{0, 0, 0}, {0, 300, 0}, {300, 300, 0}};
    const int usual = bar("8", corner), wide = bar("8", corner, 40), round = bar("8", corner, 250);
    const struct {
        const char* what;
        int link;
        double x, y;
        bool clashes;
    } table[] = {{"against both legs", usual, 14, 286, false},
                 {"in a leg", usual, 8, 150, true},
                 {"in the bend", usual, 10, 290, true},
                 {"apart", usual, 100, 100, false},
                 {"where a wide bend runs", wide, 14, 286, true},
                 {"inside that", wide, 25, 275, false},
                 {"in a ring", round, 74, 226, true},
                 {"outside of that", round, 50, 250, false}};
    for (const auto& row : table) {
        // 10 is half of the bar's size, so the table can give the position of its axis.
        const double y = row.y + 10;  // upright bars are set by their face
        EXPECT_EQ(m->TestDistance(row.link, bar("20", {{row.x, y, -500}, {row.x, y, 500}}), 0, 0), row.clashes) << row.what;
    }
}

TEST(Checks, LoadsOnOneLineAreNoDuplicatesUnlessTheyAreEqual) {
    const OpenModel m;
    const auto load = [](int group, double force) {
        db_load_s line;
        line.type = DB_LINE_LOAD;
        line.loadGroup = group;
        line.points = {{0, 0, 0}, {6000, 0, 0}};
        line.magnitudes[0].z = line.magnitudes[1].z = force;
        return store::Db().Insert(line);
    };
    db_loadgroup_s snow;
    snow.name = "Snow";
    const int group = store::Db().Insert(snow);
    // These share one line, but the second differs in force and the third in its group, so none is
    // a duplicate. The load added below equals the second, and the later one of the two is to be
    // removed.
    Ids_t loads{load(0, -2), load(0, -3), load(group, -2)}, remove, keep;
    EXPECT_FALSE(m->FindDuplicates(loads, 0, remove, keep));
    loads.push_back(load(0, -3));
    ASSERT_TRUE(m->FindDuplicates(loads, 0, remove, keep));
    EXPECT_EQ(remove, Ids_t{loads.back()});
}

TEST(Checks, DuplicatesAreFoundOnceAlsoDrawnTheOtherWay) {
    const OpenModel m;
    // Drawn from the other end and 0.4 off at one point, it still counts as the same beam. Another
    // profile, or a length that is 10 shorter, does not.
    const int old = beam({0, 0, 0}, {6000, 0, 0}, "HEA300"), same = beam({6000, 0.4, 0}, {0, 0, 0}, "HEA300");
    const int other = beam({0, 0, 0}, {6000, 0, 0}, "HEA200"), shorter = beam({0, 0, 0}, {5990, 0, 0}, "HEA300");
    Ids_t remove, keep;
    ASSERT_TRUE(m->FindDuplicates(Ids_t{old, same, other, shorter}, 0, remove, keep));
    EXPECT_EQ(remove, Ids_t{same});
    EXPECT_EQ(keep, Ids_t{old});
    EXPECT_FALSE(m->FindDuplicates(Ids_t{other}, 0, remove, keep));

    Ids_t drawings;  // all of them lie at the origin
    for (const char* file : {"ground.dxf", "first floor.dxf"}) {
        db_reference_s reference;
        reference.file = file;
        drawings.push_back(store::Db().Insert(reference));
    }
    // The two records differ in nothing but their file, and that must be enough to keep both.
    EXPECT_FALSE(m->FindDuplicates(drawings, 0, remove, keep));

    // Drawn the other way, a single bolt sits at the other end of the line, so the groups differ.
    // With a distance of 6000 there is a bolt at 0 and one at 6000 either way, so they are
    // duplicates.
    for (const char* distances : {"", "6000"}) {  // one bolt where the line begins, one at each end
        const auto bolts = [&](const Vector_c& from, const Vector_c& to) {
            db_bolt_s group;
            group.size = 20;
            group.standard = "7990";
            group.shape = objects::BOLTS_IN_ARRAY;
            group.distX = distances;
            return m->CreateBolts(group, {old, other}, from, to);
        };
        const int here = bolts({0, 0, 0}, {6000, 0, 0}), there = bolts({6000, 0, 0}, {0, 0, 0});
        ASSERT_TRUE(here && there);
        EXPECT_EQ(m->FindDuplicates(Ids_t{here, there}, 0, remove, keep), *distances != 0) << distances;
        // Otherwise the groups of the first round would still lie there in the second and could be
        // found as duplicates.
        EXPECT_TRUE(m->DeleteObjects({here, there}));
    }

    // Nothing lies far out yet, so the call reports false. The beam at 2e7 then gives exactly one
    // line in the file.
    EXPECT_FALSE(m->WriteDistantObjects(m.folder + "/far.txt"));
    beam({2e7, 0, 0}, {2.0001e7, 0, 0}, "HEA300");
    EXPECT_TRUE(m->WriteDistantObjects(m.folder + "/far.txt"));
    EXPECT_EQ(std::ranges::count(readFile(m.folder + "/far.txt"), '\n'), 1);
}

TEST(Planes, TheWorkPlaneIsTheSystemOfAllCommands) {
    const OpenModel m;
    EXPECT_EQ(m->CreateWorkPlane({{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}}), 0) << "on a line";
    // The first point is the origin, the second gives the direction of x and the third that of y.
    // The local end (500, 0, 0) thus becomes the global (1000, 500, 0), which is how the point is
    // stored.
    const int plane = m->CreateWorkPlane({{{1000, 0, 0}, {1000, 1, 0}, {1000, 0, 1}}});  // x = global y, y = global z
    ASSERT_GT(plane, 1);
    ASSERT_TRUE(m->SetWorkPlane(plane));
    const int id = beam({0, 0, 0}, {500, 0, 0}, "HEA300");
    const auto* end = store::Db().Get<db_point_s>(store::Db().Get<db_part_s>(id)->end);
    EXPECT_NEAR(geometry::Distance(end->p, {1000, 500, 0}), 0, 1e-9);
    // Plane 1 is the global system. It is set before the other plane is released; trying to set
    // the released one fails and leaves plane 1 in force.
    ASSERT_TRUE(m->SetWorkPlane(1));
    m->ReleaseWorkPlane(plane);
    EXPECT_FALSE(m->SetWorkPlane(plane));
    EXPECT_EQ(m->GetWorkPlane(), 1);

    FacePolygon_s face;
    // Looks straight down at the middle of the beam, which runs along global y from 0 to 500 at x
    // = 1000. The face hit first is its top, so all its points share one height. At x = 9000 the
    // ray meets nothing and the result is 0.
    ASSERT_GT(m->FindFace({1000, 250, 5000}, {0, 0, -1}, 0, {}, face), 0);
    EXPECT_EQ(face.part, id);
    ASSERT_GE(face.points.size(), 3u);
    for (const Vector_c& p : face.points) EXPECT_NEAR(p.z, face.points[0].z, 1e-6) << "the upper face";
    EXPECT_EQ(m->FindFace({9000, 250, 5000}, {0, 0, -1}, 0, {}, face), 0);

    const int above = beam({1000, 0, 1000}, {1000, 500, 1000}, "HEA300");
    // With 0 no part is left out, and the upper beam is hit first. Leaving that one out must let
    // the ray through to the lower beam.
    for (const int hidden : {0, above}) {
        ASSERT_GT(m->FindFace(
                      {1000, 250, 5000}, {0, 0, -1}, 0, [=](int part) { return part != hidden; }, face),
                  0);
        EXPECT_EQ(face.part, hidden ? id : above) << "what isn't shown hides nothing";
    }
}

TEST(Numbering, WeldsGetNumbersOnce) {
    const OpenModel m;
    const int a = beam({0, 0, 0}, {6000, 0, 0}, "HEA300"), b = beam({3000, 0, 0}, {3000, 0, 3000}, "HEA200");
    Ids_t welds;
    for (int i = 0; i < 3; ++i) {
        db_weld_s weld;
        welds.push_back(m->CreateWeld(weld, a, b));
        ASSERT_GT(welds.back(), 0);
    }
    const auto numbers = [&] {
        std::vector<int> all;
        for (const int id : welds) all.push_back(store::Db().Get<db_weld_s>(id)->number);
        return all;
    };
    // The welds get 10, 11 and 12 in the order they were made. A second run with the same start
    // changes none of them, and the next free number is 13.
    ASSERT_EQ(m->NumberWelds(10, false, false, false, false), 1);
    EXPECT_EQ(numbers(), (std::vector<int>{10, 11, 12}));
    m->NumberWelds(10, false, false, false, false);
    EXPECT_EQ(numbers(), (std::vector<int>{10, 11, 12})) << "those that have one keep it";
    EXPECT_EQ(m->GetWeldStartNumber(), 13);
}

TEST(Checks, DuplicatesOfABeamThatLiesBesideItsPoints) {
    const OpenModel m;
    db_part_s part;
    part.profile = "HEA300";
    // Offsets of 1000 move the body away from the line between its points, so a search that looks
    // for the body there would miss it.
    part.place.planeOffset = part.place.depthOffset = 1000;
    part.place.plane = part.place.depth = 1;
    const int old = m->CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
    const Ids_t copies = m->CopyObjects({old}, {0, 0, 0}, 1);
    Ids_t remove, keep;
    // Just the copy is passed in, yet the original comes back as the one to keep: the search
    // compares with the whole model, not merely with the given ids.
    EXPECT_TRUE(m->FindDuplicates(copies, 0, remove, keep));
    EXPECT_EQ(keep, Ids_t{old});
}

TEST(Checks, PartsSideBySideOnTheSamePointsAreNoDuplicates) {
    const OpenModel m;
    db_part_s part;
    part.profile = "L80*80*8";
    // Two places from the start, as the call below writes the second id straight into parts[1].
    Ids_t parts(2);
    parts[0] = m->CreateTwinProfile(part, {0, 0, 0}, {3000, 4000, 0}, 10, 0, parts[1]);
    part.profile = "PL10";
    // The two plates have the same outline and differ in depth alone, so they lie beside each
    // other and neither is a duplicate.
    for (const int depth : {1, 2}) {
        part.place.depth = depth;
        parts.push_back(m->CreatePlate(part, {{0, 0, 0}, {200, 0, 0}, {200, 200, 0}}));
    }
    Ids_t remove, keep;
    EXPECT_FALSE(m->FindDuplicates(parts, 0, remove, keep));
    const Ids_t copies = m->CopyObjects(parts, {0, 0, 0}, 1);
    ASSERT_TRUE(m->FindDuplicates(copies, 0, remove, keep));
    // Each copy has to be matched with its own original, in the order given, and not with the
    // neighbour on the same points.
    EXPECT_EQ(keep, parts);
}

TEST(TwinProfiles, MirroredOnesStandBackToBackWhereverTheirGapLies) {
    const OpenModel m;
    // Mirrors the corners of the first part and looks for each among those of the second, in
    // whatever order they come and within 0.01. An empty list fails, as two empty ones would
    // otherwise match.
    const auto isImage = [&m](int first, int second, double Vector_c::*axis) {
        std::vector<Vector_c> image = m->GetVertices(first), other = m->GetVertices(second);
        for (Vector_c& p : image) p.*axis *= -1;
        return !image.empty() && std::ranges::is_permutation(
                                     image, other, [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.01; });
    };
    // A gap given as dx lies along y and one given as dy along z, so the mirror axis changes with
    // it.
    for (const auto& [dx, dy, axis] : {std::tuple(10.0, 0.0, &Vector_c::y), std::tuple(0.0, 10.0, &Vector_c::z)})
        for (const int plane : {0, 1}) {
            db_part_s part;
            part.profile = "L100*50*8";
            part.place.plane = plane;
            int second = 0;
            const int first = m->CreateTwinProfile(part, {0, 0, 0}, {3000, 0, 0}, dx, dy, second);
            TwinSettings_s settings;
            ASSERT_TRUE(ReadTwinProfile(first, part, settings));
            settings.arrangement = TWIN_MIRRORED;
            ASSERT_TRUE(WriteTwinProfile(part, settings));
            EXPECT_TRUE(isImage(first, second, axis)) << dx << ' ' << dy << ' ' << plane;

            db_part_s old = *store::Db().Get<db_part_s>(second);  // as earlier models have it
            const int rotation = old.place.rotation = store::Db().Get<db_part_s>(first)->place.rotation;
            // The second part now has the same rotation as the first. Reading the settings and
            // writing them back unchanged must not turn it.
            ASSERT_TRUE(m->db_update_Interface(old) && ReadTwinProfile(first, part, settings) && WriteTwinProfile(part, settings));
            EXPECT_EQ(store::Db().Get<db_part_s>(second)->place.rotation, rotation) << "it stays as it was drawn and made";
        }
}

TEST(Reports, ACamberedBeamIsAsLongAsItsBar) {
    const OpenModel m;
    const int id = beam({0, 0, 0}, {6000, 0, 0}, "IPE300");
    db_part_s cambered = *store::Db().Get<db_part_s>(id);
    cambered.cambering = 50;
    ASSERT_TRUE(store::Db().Update(cambered));
    for (const char* name : {"LENGTH", "LENGTH_NET", "LENGTH_GROSS"}) {
        store::Value_t length;
        ASSERT_TRUE(m->GetReportValue(id, name, length));
        // An arc that rises 50 over 6000 is about 1.1 longer than its chord, far more than the
        // tolerance, so a length measured along the curve would fail.
        EXPECT_NEAR(std::get<double>(length), 6000, 0.01) << name;
    }
}

TEST(Reports, OnlyTheOutsideOfTubesIsPainted) {
    const OpenModel m;
    // Perimeter is the outline seen from outside. For HK400-10-20*300 it is 2 * (400 + 300) =
    // 1400, without the inner faces of the webs; its section is two flanges of 20 * 300 and two
    // webs of 10 * 360, in all 19200.
    const struct {
        const char* profile;
        double perimeter, section;
    } table[] = {{"CHS60.3*4", M_PI * 60.3, M_PI * 56.3 * 4},
                 {"SHS100*5", 387, 1870},
                 {"HEA300", 1717, 11253},
                 {"HK400-10-20*300", 1400, 19200},
                 {"HQ300-10-20*200-20*400", 1400, 17200}};
    for (const auto& row : table) {
        store::Value_t area;
        ASSERT_TRUE(m->GetReportValue(beam({0, 0, 0}, {6000, 0, 0}, row.profile), "AREA", area)) << row.profile;
        // The painted area is the outline along the length plus both end faces.
        const double expected = row.perimeter * 6000 + 2 * row.section;
        EXPECT_NEAR(std::get<double>(area), expected, expected * 5e-3) << row.profile;
    }
}

TEST(Checks, EdgeDistancesOfBoltsAreMeasuredInTheirLeg) {
    const OpenModel m;
    const int girder = beam({0, 0, 0}, {2000, 0, 0}, "HEA200");  // 190 by 200
    const auto distances = [&](int rotation) {
        db_bolt_s group;
        group.size = 20;
        group.standard = "7990";
        group.shape = objects::BOLTS_IN_ARRAY;
        group.distX = "70";
        group.distY = "100";
        group.place.rotation = rotation;
        const int bolts = m->CreateBolts(group, {girder}, {300, 0, 0}, {1000, 0, 0});
        double edge = 0, end = 0;
        int part = 0;
        m->mnc_check_screw_edge_distances(bolts, 0, edge, end, part);
        return std::pair(std::round(edge), std::round(end));
    };
    // Across the beam the bolts stand 100 apart. In the height of 190 that leaves (190 - 100) / 2
    // = 45 to the edge, and after a quarter turn in the width of 200 it leaves 50. The nearer end
    // is 300 away, where the first bolts sit.
    EXPECT_EQ(distances(0), std::pair(45.0, 300.0));
    EXPECT_EQ(distances(1), std::pair(50.0, 300.0));
}

TEST(Checks, CopiesThatOverlapAreReadOnceEach) {
    constexpr size_t count = 3000;
    // 0.6 apart, every other copy stays: the next one is no duplicate of what is left.
    for (const auto& [step, duplicates] : {std::pair(0.0, count), std::pair(0.6, count / 2), std::pair(2.0, size_t(0))}) {
        const OpenModel m;
        const int old = beam({0, 0, 0}, {6000, 0, 0}, "HEA300");
        const Ids_t copies = m->CopyObjects({old}, {step, 0, 0}, count);
        for (const int id : copies) CountedPart_s::Replace(id);
        Ids_t remove, keep;
        CountedPart_s::reads = 0;
        m->FindDuplicates(copies, 0, remove, keep);
        EXPECT_EQ(remove.size(), duplicates) << step;
        // The lower bound proves that the counting records were really read. The upper one, 9000
        // reads, rules out comparing each copy with each other, which would take millions.
        EXPECT_GE(CountedPart_s::reads, count) << step;
        EXPECT_LE(CountedPart_s::reads, 3 * count) << step;
    }
}

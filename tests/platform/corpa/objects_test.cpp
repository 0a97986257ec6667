/*
 * Checks a structural model through its interface: objects are created, copied, moved, mirrored,
 * divided, joined, locked, deleted and listed, and the records, bodies and report values that
 * result are compared with expected numbers. The fixture clears the store, resets the work plane
 * and registers one global builder, whose switches decide what a connection makes. Calls go
 * through `m`; the tests then read copies of the records, or take the whole store as one text to
 * see that nothing has changed. Where undo, locks or bars that follow their part matter, changes
 * are committed before they are compared. The last test stands outside the fixture and needs no
 * model.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <optional>
#include <set>
#include <tuple>

#include "bendra/rebar_shapes.h"
#include "corpa/inquire/content_value.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/formulas.h"
#include "corpa/model/model.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/classes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/connection_rules.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/rule_trees.h"
#include "corpa/records/sketch.h"
#include "fundora/text.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "platform/corpa/store_content.h"
#include "platform/indexa/catalog_fixture.h"
#include "voluma/form.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"

using namespace model;

namespace {

// Builds what a connection of the application would: a plate on the main part, bolted to the secondary one.
struct Builder_c : ModelCB_i {
    // Read only at the end of the plate branch, after the plate and all else has been made, so the
    // tests see what becomes of the objects of a run that reports failure. The holder, the tool
    // and the divider return earlier: a holder succeeds even while the connection within it fails.
    bool fails = false;
    // Counts the calls of ExecuteJoint, those for connections within a holder included. SetUp
    // doesn't reset it, so a test must set it to 0 or remember it before it compares.
    int runs = 0;
    int held = 1;                        // connections in the holder, one for each secondary part
    // Three states: without a value no weld is made, false makes a weld that leaves both parts in
    // their own assemblies, and true one that brings them together.
    std::optional<bool> isWeldedInShop;  // the main part to the secondary one
    bool beginsWithCutter = false;       // a plate that goes again
    bool trims = false;                  // the secondary part, 100 mm from the main one
    bool hasRail = false;                // 4 m along x
    bool hasHoop = false;                // 2 m along x, then 2 m along y
    bool hasRib = false;                 // another plate, 50 mm from the first one
    double boltSize = 20;
    // These three select a branch of ExecuteJoint by joint_no. Another number, such as the 144
    // that the tests use, gets the plate with its bolts and whatever extras are switched on.
    static constexpr int divider = 145;  // a connection that only divides its main part
    static constexpr int holder = 146;   // one that has another one in it
    static constexpr int tool = 147;     // one that only leaves parts behind
    // Called when a connection is inserted and again when it is rebuilt. A plain connection places
    // its objects from the first vector of the joint's frame; only the divider's point and the
    // edge of the fitting are fixed coordinates. Parts are made in one order, plate, rail, hoop,
    // rib, and the tests pick them from GetChildren by their index, so that order must stay. 0
    // means failure.
    int ExecuteJoint(db_joint_c_tag& joint) override {
        ++runs;
        Model_i* const m = Model_i::Get();
        if (joint.joint_no == holder) {
            // Each inner connection gets one secondary part of its own, by index and unchecked: a
            // holder must be connected with at least `held` secondary parts.
            for (int i = 0; i < held; ++i) {
                db_joint_c_tag inner;
                inner.joint_no = 144;
                m->InsertComponent(inner, joint.main, {joint.secondaries[size_t(i)]}, {});
            }
            return 1;
        }
        // Leaves a copy of the main part 500 mm higher and then dissolves the joint while it is
        // still being built. The copy must outlive it.
        if (joint.joint_no == tool) return !m->CopyObjects({joint.main}, {0, 0, 500}, 1).empty() && m->ExplodeComponent(joint.id);
        // `runs` was raised above and thus isn't 0, so this branch succeeds even when there is
        // nothing to split at that point. Split itself gives 0 in that case.
        if (joint.joint_no == divider) return m->Split(joint.main, {1000, 0, 2000}) || runs;
        db_part_s plate;
        plate.profile = "PL10";
        const Vector_c& o = joint.frame[0];
        // A square of 200 mm in a plane of constant x. With the frame at (0, 0, 2000) it reaches
        // from y 0 to 200 and from z 2000 to 2200, which the tests rely on when they cut it by
        // lines or weld a lug to its top.
        const std::vector<Vector_c> corners{o, o + Vector_c{0, 200, 0}, o + Vector_c{0, 200, 200}, o + Vector_c{0, 0, 200}};
        // The plate that goes again is made under another keep status than the one that stays.
        // With it a run begins with one more object than the run before, and the lasting plate
        // must still be recognised and keep its id.
        m->SetKeepStatus(1);
        const int cutter = beginsWithCutter ? m->CreatePlate(plate, corners) : 0;
        m->SetKeepStatus(0);
        const int id = m->CreatePlate(plate, corners);
        // Without beginsWithCutter the id is 0 and nothing is to be deleted; the result is ignored
        // for that reason.
        m->DeleteObject(cutter);
        db_bolt_s bolts;
        bolts.size = boltSize;
        bolts.standard = "7990";
        // `at` throws when a joint has no secondary part, so this branch needs at least one. The
        // plate comes first in the list of bolted parts, the secondary part second.
        EXPECT_GT(m->CreateBolts(bolts, {id, joint.secondaries.at(0)}, o, o + Vector_c{0, 100, 0}), 0);
        db_weld_s weld;
        weld.connectAssemblies = isWeldedInShop.value_or(false);
        // This asks whether the optional holds a value, not whether the value is true. With false
        // a weld is made all the same, one that doesn't connect the assemblies.
        if (isWeldedInShop) m->CreateWeld(weld, joint.main, joint.secondaries[0]);
        // Three points of the plane x = 100 in model coordinates, not measured from the joint. The
        // tests that use `trims` therefore have their post at x = 0, and a beam from there to 5000
        // is left with 4900 mm.
        const Vector_c edge[] = {{100, 0, 0}, {100, 0, 1000}, {100, 1000, 0}};
        // In this and the like lines below the call is reached only when the switch is on, as `||`
        // stops at a true left side. The expectation then demands an id other than 0.
        EXPECT_TRUE(!trims || m->CreateFitting(joint.secondaries[0], edge));
        db_part_s rail;
        rail.profile = "IPE200";
        EXPECT_TRUE(!hasRail || m->CreateBeam(rail, o, o + Vector_c{4000, 0, 0}));
        EXPECT_TRUE(!hasHoop || m->CreatePolybeam(rail, {o, o + Vector_c{2000, 0, 0}, o + Vector_c{2000, 2000, 0}}));
        // The rib has the profile and outline of the plate and differs only by 50 mm in x. The
        // tests tell the two apart by that distance from the frame.
        std::vector<Vector_c> rib = corners;
        for (Vector_c& p : rib) p.x += 50;
        EXPECT_TRUE(!hasRib || m->CreatePlate(plate, rib));
        return fails ? 0 : 1;
    }
} builder;

// Compares two bodies by volume, surface and centre of gravity without looking at vertices, whose
// number and order may differ. Volume and area may differ by one part in ten million of what is
// expected, the centre by 0.0001 mm. The volumes must not be 0, since the moments are divided by
// them.
void expectSameMass(const solids::Mass_s& mass, const solids::Mass_s& expected, const std::string& what) {
    const double tolerance = 1e-7;
    EXPECT_NEAR(mass.volume, expected.volume, tolerance * expected.volume) << what;
    EXPECT_NEAR(mass.area, expected.area, tolerance * expected.area) << what;
    EXPECT_LT(geometry::Distance(mass.moment / mass.volume, expected.moment / expected.volume), 1e-4) << what;
}

class Objects : public DeliveredCatalogs {
protected:
    // Brings each test to the same start. The builder is global and keeps its switches from test
    // to test, so they are set back here; a new switch in Builder_c must be added to this list, or
    // a test that turns it on changes those that run after it.
    void SetUp() override {
        DeliveredCatalogs::SetUp();
        // The model keeps this pointer for its later calls, which works because `builder` has
        // static storage and outlives the tests.
        ModelCB_i::RegisterModelCB(&builder);
        builder.fails = false;
        builder.held = 1;
        builder.boltSize = 20;
        builder.isWeldedInShop = {};
        builder.beginsWithCutter = builder.trims = builder.hasRail = builder.hasHoop = builder.hasRib = false;
        objects::UseRules();
        // Ids, records and the work plane are left over from the test before. Only the model's
        // store is cleared here: tests that fill the library of shapes clear that one themselves.
        store::Db().Clear();
        geometry::SetCurrent({});
    }

    // A part from a to b, which gives its id or 0 if it was refused. The default section HEA300 is
    // the one whose figures the tests count with, 88.3348 kg for each metre and 290 mm of height.
    int Beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "HEA300") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        return m->CreateBeam(part, a, b);
    }
    // A group of bolts that begins at a and is directed to b. The order of `parts` is kept in the
    // record, and the tests look at it after copying, dividing and deleting.
    int Bolts(const Ids_t& parts, const Vector_c& a, const Vector_c& b) {
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.standard = "7990";
        return m->CreateBolts(bolts, parts, a, b);
    }
    // Inserts a connection by number. The default 144 is none of the builder's special numbers and
    // so makes a plate with bolts; Builder_c::holder, tool and divider reach the other branches.
    int Connect(int main, const Ids_t& others, int number = 144) {  // by `builder`
        db_joint_c_tag joint;
        joint.joint_no = number;
        return m->InsertComponent(joint, main, others, {});
    }
    // Adds up volumes and moments, so that the pieces of a part can be compared with the whole
    // wherever the joint lies. The area isn't added, as a joint brings new faces. Give
    // expectSameMass either two results of this method or two of GetMass, never one of each.
    solids::Mass_s Together(const Ids_t& ids) {
        solids::Mass_s sum;
        for (const int id : ids) {
            const solids::Mass_s mass = m->GetMass(id);
            sum.volume += mass.volume;
            sum.moment += mass.moment;
        }
        return sum;
    }
    // Puts a chamfer of 20 by 10 mm on the first edge longer than 4000 mm that the body lists, and
    // gives its id, or 0 if no edge is that long. Off a straight edge between square faces it
    // takes 20 * 10 / 2 = 100 mm2 times the length.
    int ChamferLongEdge(int part) {
        // The body is held in a variable while its edges are walked through, since the loop refers
        // to them in place.
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
        for (const solids::Edge_s& edge : solid->edges)
            if (const solids::EdgeGeometry_s line = solids::GetQueryInterface()->sol_edge(&edge);
                geometry::Distance(line.a, line.b) > 4000) {
                db_chamfer_s chamfer;
                chamfer.part = part;
                chamfer.x = 20;
                chamfer.y = 10;
                chamfer.start = line.a;
                chamfer.end = line.b;
                return store::Db().Insert(chamfer);
            }
        return 0;
    }
    // The whole store as one text. Two equal texts show that no record was added, lost or altered
    // in between, which is more than a test could ask field by field.
    static std::string Content() { return contentOf(store::Db()); }
    // Closes a step of the journal. What follows forms the next step, and Step(0) takes back just
    // that one, Step(1) does it again.
    static void Commit() { store::Db().Journal().Commit(); }
    // Gives a copy, so a record read before a change keeps the old values for comparison. For a
    // missing id the test is marked as failed and a default record returned, which lets the test
    // go on without a null pointer.
    template <class R>
    static R Read(int id) {
        const R* record = store::Db().Get<R>(id);
        EXPECT_TRUE(record) << id;
        return record ? *record : R();
    }
    // Parts hold the ids of their end points, not coordinates. This follows such an id to the
    // position that the point has now.
    static Vector_c At(int point) { return Read<db_point_s>(point).p; }

    Model_i* const m = Model_i::Get();
};

// Each call has one thing wrong with it and must give 0 and leave the store as it was. The table
// holds functions rather than results, so that the calls run one by one in the loop and each is
// compared for itself.
TEST_F(Objects, RefuseWhatDoesNotFitAndLeaveNothingBehind) {
    // Two sound parts serve as partners in the calls below, so that only the one unsound argument
    // can be the reason for a refusal.
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}), other = Beam({0, 500, 0}, {5000, 500, 0});
    db_part_s part, plate, unknown, none;
    part.profile = "HEA300";
    plate.profile = "PL20";
    unknown.profile = "NO SUCH PROFILE";
    db_bolt_s bolt;
    db_weld_s weld;
    db_surface_s surface;
    db_joint_c_tag joint;
    int second = 0;
    // Comparisons with NaN are false, so a test such as "shorter than the least length" lets it
    // pass. It needs a check of its own, here for beams and for points.
    const double nan = std::nan("");
    // `onLine` gives three points that span no plane, `plane` three that span x = 9.
    const Vector_c onLine[3] = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, plane[3] = {{9, 0, 0}, {9, 1, 0}, {9, 0, 1}};
    const std::vector<std::pair<const char*, std::function<int()>>> calls = {
        {"beam of no length",
         [&] {
             // 0.05 mm, not 0: a length that is merely close to nothing is refused as well.
             return m->CreateBeam(part, {0, 0, 0}, {0.05, 0, 0});
         }},
        {"beam of an unknown profile",
         [&] {
             return m->CreateBeam(unknown, {0, 0, 0}, {500, 0, 0});
         }},
        {"beam without a profile",
         [&] {
             return m->CreateBeam(none, {0, 0, 0}, {500, 0, 0});
         }},
        {"beam that ends nowhere",
         [&] {
             return m->CreateBeam(part, {0, 0, 0}, {nan, 0, 0});
         }},
        {"column without a direction",
         [&] {
             return m->CreateColumn(part, {0, 0, 0}, {0, 0, 0}, 0, 3000);
         }},
        {"column of no height",
         [&] {
             // Bottom and top are both at 3000, which leaves a height of 0 although the direction
             // is sound.
             return m->CreateColumn(part, {0, 0, 0}, {0, 0, 1}, 3000, 3000);
         }},
        {"curved beam through a line", [&] { return m->CreateCurvedBeam(part, onLine[0], onLine[1], onLine[2]); }},
        {"curved beam of more than a half circle",
         [&] {
             // Half the chord is 2000 and the rise 3000, so the radius is (2000 * 2000 + 3000 *
             // 3000) / (2 * 3000) = 2167 mm. The rise is larger than that, hence the arc is longer
             // than half a circle.
             return m->CreateCurvedBeam(part, {0, 0, 0}, {2000, 3000, 0}, {4000, 0, 0});
         }},
        {"twins of no length",
         [&] {
             return m->CreateTwinProfile(part, {0, 0, 0}, {0, 0, 0}, 10, 0, second);
         }},
        {"polybeam of one point",
         [&] {
             // There are two points in the list, but they are the same one.
             return m->CreatePolybeam(part, {{0, 0, 0}, {0, 0, 0}});
         }},
        {"plate of two points",
         [&] {
             return m->CreatePlate(plate, {{0, 0, 0}, {100, 0, 0}});
         }},
        {"plate on a line",
         [&] {
             return m->CreatePlate(plate, {onLine[0], onLine[1], onLine[2]});
         }},
        {"plate that crosses itself",
         [&] {
             // The first side runs from (0, 0) to (100, 100) and the third from (100, 0) to (0,
             // 100), so they cross at (50, 50).
             return m->CreatePlate(plate, {{0, 0, 0}, {100, 100, 0}, {100, 0, 0}, {0, 100, 0}});
         }},
        {"plate of a beam's profile",
         [&] {
             return m->CreatePlate(part, {{0, 0, 0}, {100, 0, 0}, {0, 100, 0}});
         }},
        {"point nowhere",
         [&] {
             return m->CreatePoint({nan, 0, 0});
         }},
        {"fitting along a line", [&] { return m->CreateFitting(beam, onLine); }},
        {"fitting of nothing", [&] { return m->CreateFitting(12345, plane); }},
        {"cut with itself", [&] { return m->CutPartWithPart(beam, beam); }},
        {"cut with nothing", [&] { return m->CutPartWithPart(beam, 12345); }},
        {"cut of no contour",
         [&] {
             return m->CreatePolygonCut(plate, beam, {{0, 0, 0}, {100, 0, 0}});
         }},
        {"treatment of nothing", [&] { return m->CreateSurface(surface, 12345, {}); }},
        {"bolts in a missing part",
         [&] {
             return m->CreateBolts(bolt, {beam, 12345}, {0, 0, 0}, {100, 0, 0});
         }},
        {"bolts without a direction",
         [&] {
             return m->CreateBolts(bolt, {beam, other}, {0, 0, 0}, {0, 0, 0});
         }},
        {"bolts beyond all reason",
         [&] {
             // The numbers are finite, so a check for NaN or infinity doesn't catch them; 1e11 mm
             // is refused for its size.
             return m->CreateBolts(bolt, {beam, other}, {0, 0, 1e11}, {100, 0, 1e11});
         }},
        {"weld to itself", [&] { return m->CreateWeld(weld, beam, beam); }},
        {"weld to nothing", [&] { return m->CreateWeld(weld, beam, 12345); }},
        {"weld along a point",
         [&] {
             return m->CreatePolygonWeld(weld, beam, other, {{0, 0, 0}});
         }},
        {"connection with nothing", [&] { return m->InsertComponent(joint, beam, {12345}, {}); }},
        {"line of no length",
         [&] {
             db_construction_s line;
             return m->CreateConstructionLine(line);
         }},
        {"crossing of parallels",
         [&] {
             return m->CreateLineIntersection({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0});
         }},
        {"bar without a shape", [&] { return coRebar_c().CreateObject(); }},
    };
    // Taken after the two beams were made, as they belong to what must remain.
    const std::string before = Content();
    for (const auto& [what, call] : calls) {
        EXPECT_EQ(call(), 0) << what;
        // Ends the test at the first call that leaves a trace. Otherwise all calls after it would
        // be blamed for the same difference.
        ASSERT_EQ(Content(), before) << what;
    }
}

// Deletes one beam and looks at what depended on it: a cut, a fitting, a pair of bolted parts and
// a connection go, while bolts that still join two others lose only the beam. Undo and redo must
// then give exactly the two texts of the store.
TEST_F(Objects, DeletedWithWhatHangsOnThemAndBroughtBack) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}), post = Beam({5000, 0, 0}, {5000, 0, 3000}), loose = Beam({0, 900, 0}, {9000, 900, 0});
    db_part_s hole;
    hole.profile = "PL500";
    const int cut = m->CreatePolygonCut(hole, beam, {{100, 0, 0}, {200, 0, 0}, {200, 50, 0}});
    const Vector_c end[3] = {{4800, 0, 0}, {4800, 100, 0}, {4800, 0, 100}};
    const int fitting = m->CreateFitting(beam, end);
    // `bolts` goes through three parts and can do without one of them; `pair` goes through two and
    // has nothing left to join.
    const int bolts = Bolts({beam, post, loose}, {4700, 0, 0}, {4900, 0, 0}), pair = Bolts({beam, post}, {4700, 50, 0}, {4900, 50, 0});
    const int connection = Connect(post, {beam});
    ASSERT_TRUE(beam && post && cut && fitting && bolts && pair && connection);
    const Ids_t members = m->GetChildren(connection);
    EXPECT_GE(members.size(), 2u);
    // Without this step of its own, taking back the deletion would also take back the making of
    // the parts.
    Commit();

    const std::string before = Content();
    EXPECT_TRUE(m->DeleteObject(beam));
    for (const int id : {beam, cut, fitting, pair, connection, members[0], members[1]}) EXPECT_EQ(m->GetObjectType(id), 0) << id;
    EXPECT_EQ(Read<db_bolt_s>(bolts).parts, (Ids_t{post, loose}));  // still joins the other two
    // Looks through all records that are left for references to ids that no longer exist. This
    // finds objects that the list above doesn't name.
    for (const int id : store::Db().Ids())
        for (const int target : store::ReferencesOf(*store::Db().Find(id)->record))
            EXPECT_TRUE(store::Db().Find(target)) << id << " refers to " << target;
    Commit();
    const std::string after = Content();
    EXPECT_EQ(store::Db().Journal().Step(0), 0);
    EXPECT_EQ(Content(), before);
    EXPECT_EQ(store::Db().Journal().Step(1), 0);
    EXPECT_EQ(Content(), after);
}

// Copies of two parts must be joined with each other as the originals are, by bolts and welds of
// their own, and must not be tied to the originals.
TEST_F(Objects, CopiesKeepWhatHoldsThemTogether) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}), post = Beam({5000, 0, 0}, {5000, 0, 3000});
    const int bolts = Bolts({beam, post}, {4700, 0, 0}, {4900, 0, 0});
    db_weld_s weld;
    weld.connectAssemblies = 1;
    const int seam = m->CreateWeld(weld, beam, post);
    const Ids_t copies = m->CopyObjects({beam, post}, {0, 4000, 0}, 2);
    ASSERT_EQ(copies.size(), 4u);
    // The ids come copy by copy: beam and post of the first, then beam and post of the second. So
    // i is 0 and 2, and the beams stand at y = 4000 and 8000.
    for (size_t i = 0; i < 4; i += 2) {
        const Ids_t between = m->GetBolts(copies[i]);
        ASSERT_EQ(between.size(), 1u);
        EXPECT_EQ(Read<db_bolt_s>(between[0]).parts, (Ids_t{copies[i], copies[i + 1]}));
        EXPECT_EQ(m->GetWelds(copies[i]).size(), 1u);
        EXPECT_EQ(At(Read<db_part_s>(copies[i]).start), (Vector_c{0, i ? 8000.0 : 4000.0, 0}));
        EXPECT_EQ(m->GetAssemblyOf(copies[i]), m->GetAssemblyOf(copies[i + 1]));
    }
    // The original bolts must not have gained the copied parts.
    EXPECT_EQ(Read<db_bolt_s>(bolts).parts, (Ids_t{beam, post}));
    ASSERT_TRUE(m->SetSequenceNumber({"delivery", beam, 7}, false) && m->SetAttribute(beam, "comment", "by crane"));
    int number = 0;
    std::string comment;
    const int another = m->CopyObjects({beam}, {0, 0, 900}, 1).at(0);
    EXPECT_FALSE(m->GetAttribute(another, "delivery", number)) << "a running number belongs to one object";
    EXPECT_TRUE(m->GetAttribute(another, "comment", comment));
    // Alone and far away, bolts and welds would hold nothing.
    const size_t all = store::Db().Count();
    // The result has an entry for each object that was asked for, 0 where no copy was made, so its
    // indices still match those of the request.
    EXPECT_EQ(m->CopyObjects({bolts, seam}, {0, 90000, 0}), (Ids_t{0, 0}));
    EXPECT_EQ(store::Db().Count(), all);
}

// Carries out each kind of movement and then its inverse, and compares positions, directions and
// settings. An angle with unequal legs and a plate without symmetry are among the parts, so that a
// side changed on the way doesn't go unseen.
TEST_F(Objects, MovementsThatEndWhereTheyBeganChangeNothing) {
    db_part_s plate;
    plate.profile = "PL20";
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}, "L100*50*8"), post = Beam({5000, 0, 0}, {5000, 0, 3000}),
              sheet = m->CreatePlate(plate, {{0, 0, 0}, {300, 0, 0}, {300, 200, 0}, {0, 100, 0}}),
              bolts = Bolts({beam, post}, {4700, 0, 0}, {4900, 0, 0});
    const Ids_t ids = {beam, post, sheet, bolts};
    // Turns all that places the objects into one list of vectors, in a fixed order, for comparison
    // item by item. The bolts are taken by their positions, so it doesn't matter how the group
    // describes them.
    const auto places = [&] {
        std::vector<Vector_c> points;
        for (const int id : {beam, post, sheet}) {
            const db_part_s part = Read<db_part_s>(id);
            // `up` is a direction. Multiplied by 1000 it is held to one part in 10^9 by the common
            // tolerance of 1e-6.
            points.insert(points.end(), {At(part.start), At(part.end), part.up * 1000});
            for (const db_corner_s& corner : part.contour) points.push_back(corner.p);
            // The three settings are whole numbers, so packed into a vector any change makes a
            // distance of at least 1.
            points.push_back({double(part.place.plane), double(part.place.rotation), double(part.place.depth)});
        }
        for (const BoltPlace_s& bolt : m->GetBoltPositions(bolts)) points.push_back(bolt.at);
        return points;
    };
    // A failed ASSERT leaves only this lambda; the movements after it are tried all the same.
    const auto same = [&](const std::vector<Vector_c>& a, const char* what) {
        const std::vector<Vector_c> b = places();
        ASSERT_EQ(a.size(), b.size());
        for (size_t i = 0; i < a.size(); ++i) EXPECT_LT(geometry::Distance(a[i], b[i]), 1e-6) << what << " " << i;
    };
    const std::vector<Vector_c> before = places();
    // Three points for the plane to leave and three for the one to reach, each as origin, a point
    // along x and a point along y. Here x goes to y and y to z, with the origin 500 mm along x.
    // `back` holds the same halves exchanged, which makes it the inverse.
    const Vector_c planes[6] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {500, 0, 0}, {500, 1, 0}, {500, 0, 1}},
                   back[6] = {planes[3], planes[4], planes[5], planes[0], planes[1], planes[2]};
    EXPECT_TRUE(m->MoveObjects(ids, {10, 20, 30}) && m->MoveObjects(ids, {-10, -20, -30}));
    same(before, "moved");
    EXPECT_TRUE(m->RotateMove(ids, {7, 7, 0}, {7, 7, 1}, 0.3) && m->RotateMove(ids, {7, 7, 0}, {7, 7, 1}, -0.3));
    same(before, "turned");
    EXPECT_TRUE(m->MoveByPlanes(ids, planes) && m->MoveByPlanes(ids, back));
    same(before, "from plane to plane");
    // A mirror is its own inverse, so the second pass must restore everything. Moving must also
    // give back the same ids, not those of copies.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(m->Mirror(ids, MIRROR_MOVE, 100, 0, 0.4), ids);
    same(before, "mirrored twice");
}

// First checks that arcs pass through their middle point in whatever plane they lie and however
// the section is turned, then that the mirror image of each body has the mirrored centre of
// gravity.
TEST_F(Objects, CurvedBeamsRunThroughTheirPointsAndMirrorImagesAreImages) {
    const auto middleOf = [&](int id) {
        geometry::Extrema_c box;
        EXPECT_TRUE(m->GetSolidExtrema(id, box));
        return (box.min + box.max) / 2;
    };
    Ids_t ids;
    for (const Vector_c& top : {Vector_c{2000, 600, 0}, {2000, 0, 600}, {2000, 500, 500}})
        for (int rotation = 0; rotation < 4; ++rotation) {
            db_part_s part;
            part.profile = "CHS60.3*4";
            part.material = "S235JR";
            part.place.rotation = rotation;
            ids.push_back(m->CreateCurvedBeam(part, {0, 0, 0}, top, {4000, 0, 0}));
            // The arc begins and ends at y = z = 0 and is highest in `top`, so the middle of its
            // box is at half of that: for (2000, 500, 500) at (2000, 250, 250). The 3 mm are for
            // the chords of which the arc is made.
            EXPECT_LT(geometry::Distance(middleOf(ids.back()), {2000, top.y / 2, top.z / 2}), 3) << rotation;
        }
    // A slanting plane near the start and a square one near the end, so that fittings and line
    // cuts are mirrored along with the beams.
    const Vector_c skew[3] = {{500, 0, 0}, {600, 300, 0}, {500, 0, 100}}, front[3] = {{3000, 0, 0}, {3000, 1, 0}, {3000, 0, 1}};
    for (const char* profile : {"IPE300", "L100*50*8"}) {
        ids.push_back(Beam({0, 0, 0}, {4000, 700, 300}, profile));
        EXPECT_TRUE(m->CreateFitting(ids.back(), skew) && m->CreateLineCut(ids.back(), front));
    }
    for (const int id : ids) {
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id),
                              image = solids::GetQueryInterface()->sol_create(m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0));
        ASSERT_TRUE(solid && image);
        // The mirror plane is y = 0: the moment about it changes its sign, while volume, area and
        // the other two moments stay.
        solids::Mass_s expected = solids::GetMass(solid);
        expected.moment.y = -expected.moment.y;
        expectSameMass(solids::GetMass(image), expected, std::to_string(id));
    }
}

// Compares vertices in place of masses, since a twist in the wrong sense, or paint on the opposite
// face, can leave volume and centre as they were. It goes through symmetrical and unsymmetrical
// sections, four rotations, and beams with and without twist.
TEST_F(Objects, MirrorImagesHaveTheirTwistAndTreatmentsWhereTheOriginalHasThem) {
    for (const char* profile : {"400*200", "UPN200", "L100*50*8"})
        for (int rotation = 0; rotation < 4; ++rotation)
            for (const double twist : {0, 20}) {
                db_part_s given;
                given.profile = profile;
                given.material = "C30/37";
                given.place.rotation = rotation;
                given.warping2 = twist;
                // sqrt(4000 * 4000 + 700 * 700 + 300 * 300) is about 4072 mm, just enough for the
                // edges of the straight beam to pass the 4000 mm that ChamferLongEdge asks for.
                const int part = m->CreateBeam(given, {0, 0, 0}, {4000, 700, 300});
                db_surface_s paint;
                paint.thickness = 10;
                paint.face = twist == 0 ? "s1" : "a";
                ASSERT_TRUE(m->CreateSurface(paint, part, {}));
                ASSERT_TRUE(twist != 0 || ChamferLongEdge(part));
                // With side -1 the vertices come already mirrored in y = 0, so one function gives
                // both what is there and what is expected.
                const auto places = [](int id, double side) {
                    std::vector<Vector_c> points = solids::GetQueryInterface()->sol_create(id)->vertices;
                    for (Vector_c& p : points) p.y *= side;
                    return points;
                };
                // The vertices of an image may come in another order, so each is looked for among
                // all of the expected ones.
                const auto expectImage = [&](int id, const std::vector<Vector_c>& original) {
                    for (const Vector_c& p : places(id, 1))
                        ASSERT_TRUE(std::ranges::any_of(original, [&](const Vector_c& q) { return geometry::Distance(p, q) < 0.01; }))
                            << profile << " " << rotation << ", turned by " << twist;
                };
                // Taken now, because the part itself is moved into the mirror further down and no
                // longer shows its first place then.
                const std::vector<Vector_c> expected = places(part, -1), treated = places(paint.id, -1);
                // Copies are made before the part is moved: both the turned one and the image must
                // start from the first position.
                const int turned = m->RotateCopy({part}, {0, 0, 0}, {0, 0, 1}, 0.02).at(0);
                std::vector<Vector_c> around;
                for (const Vector_c& p : places(part, 1))
                    around.push_back({p.x * std::cos(0.02) - p.y * std::sin(0.02), p.x * std::sin(0.02) + p.y * std::cos(0.02), p.z});
                expectImage(turned, around);
                const int image = m->Mirror({part}, MIRROR_COPY, 0, 0, 0).at(0);
                // Now the part itself goes into the mirror. Copy and original must then lie in the
                // same place, which is why one loop checks both.
                ASSERT_TRUE(m->Mirror({part}, MIRROR_MOVE, 0, 0, 0).size());
                for (const int id : {image, part}) {
                    expectImage(id, expected);
                    expectImage(store::Db().Referrers(id, DB_SURFACING).at(0), treated);
                }
                EXPECT_TRUE(given.profile != "400*200" || Read<db_part_s>(image).place.rotation == rotation) << "top stays top";
            }
}

// The bar runs in three directions, so one cover value in its plane and one beside it are not
// enough to place it. CoverInSpace prepares the record; the bar, its mirror image and its turned
// copy must then keep the cover from each face.
TEST_F(Objects, BarsThatAreBentInSpaceLieBehindTheirCoverOnEachFace) {
    db_rebar_s bar;  // along the lower edge of a beam of 500*300, across its end, and up the other corner
    bar.size = "16";
    bar.grade = "B500B";
    bar.bendingRadii = {32};
    bar.onPlaneOffsets = {30};
    bar.fromPlaneOffset = 30;
    bar.polygons = {{{{4000, -150, -500}, {6000, -150, -500}, {6000, 150, -500}, {6000, 150, -100}}}};
    const auto cornersOf = [](const db_rebar_s& one) { return objects::MakeBars(one).longitudinal.at(0).points; };
    // The axis lies behind the cover of 30 and half the diameter of 16, thus by 38 mm: -150
    // becomes -112, -500 becomes -462 and 6000 becomes 5962. Start and end of the bar keep their
    // 4000 and -100 along it.
    const std::vector<Vector_c> before = cornersOf(bar),
                                expected{{4000, -112, -462}, {5962, -112, -462}, {5962, 112, -462}, {5962, 112, -100}};
    EXPECT_GT(geometry::Distance(before[1], expected[1]), 5) << "those of older models stay where they are";
    // Changes only the record in memory, so it has to come before Insert. `before` was taken
    // without it, to show that records which lack this mark keep their old places.
    objects::CoverInSpace(bar);
    const int id = store::Db().Insert(bar);
    const int turned = m->RotateCopy({id}, {0, 0, 0}, {0, 0, 1}, 0.3).at(0), image = m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0);
    for (size_t i = 0; i < expected.size(); ++i) {
        const Vector_c& p = expected[i];
        EXPECT_LT(geometry::Distance(cornersOf(Read<db_rebar_s>(id))[i], p), 0.01) << i;
        EXPECT_LT(geometry::Distance(cornersOf(Read<db_rebar_s>(image))[i], {p.x, -p.y, p.z}), 0.01) << i;
        const Vector_c around{p.x * std::cos(0.3) - p.y * std::sin(0.3), p.x * std::sin(0.3) + p.y * std::cos(0.3), p.z};
        EXPECT_LT(geometry::Distance(cornersOf(Read<db_rebar_s>(turned))[i], around), 0.01) << i;
    }
}

// Here a row is meant: the first polygon gives the bar, the second the line along which the row
// goes. The distance from the start of that line must be kept by the first bar.
TEST_F(Objects, RowsOfBarsThatAreBentInSpaceBeginBehindTheirOwnCover) {
    db_rebar_s bars;  // along a wall, around its corner, and up; one over the other
    bars.kind = REBAR_GROUP;
    bars.size = "16";
    bars.grade = "B500B";
    bars.bendingRadii = {32};
    bars.onPlaneOffsets = {30};
    bars.fromPlaneOffset = 50;
    bars.spacings = {200};
    bars.polygons = {{{{4000, -150, 0}, {6000, -150, 0}, {6000, 150, 0}, {6000, 150, 300}}}, {{{0, 0, 0}, {0, 0, 1000}}}};
    objects::CoverInSpace(bars);
    const int id = store::Db().Insert(bars), image = m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0);
    // Sideways 30 + 8 = 38 mm as for a single bar, so 5962 and 112. Upwards the whole bar is
    // shifted by 50 + 8 = 58 mm, which takes its bottom from 0 to 58 and its tip from 300 to 358.
    const std::vector<Vector_c> expected{{4000, -112, 58}, {5962, -112, 58}, {5962, 112, 58}, {5962, 112, 358}};
    for (size_t i = 0; i < expected.size(); ++i)
        for (const auto& [row, side] : {std::pair(id, 1), std::pair(image, -1)}) {
            const Vector_c p = objects::MakeBars(Read<db_rebar_s>(row)).longitudinal.at(0).points.at(i);
            EXPECT_LT(geometry::Distance(p, {expected[i].x, side * expected[i].y, expected[i].z}), 0.01) << i << ' ' << side;
        }
}

// Divides a beam of 12 m at 5500 and checks how a row of strands and one of stirrups are shared
// out. Precast pieces get their own strands; in a beam that is cast in place the strands remain
// one, and only the stirrups are divided.
TEST_F(Objects, PiecesOfAPrecastBeamHaveTheirOwnBarsAndStrands) {
    db_part_s given;
    given.profile = "600*400";
    given.material = "C50/60";
    for (const bool isInPlace : {false, true}) {
        given.castUnitType = isInPlace;
        const int beam = m->CreateBeam(given, {}, {12000, 0, 0});
        db_rebar_s strands;
        strands.part = beam;
        strands.kind = REBAR_STRAND;
        strands.size = "12";
        strands.grade = "A500HW";
        strands.polygons = {{{{0, -50, -250}, {0, 50, -250}}}, {{{0, 0, 0}, {12000, 0, 0}}}};
        // After the first number come the lengths without bond, a at the start, b and c before and
        // after the middle, d at the end. The middle is at 6000, so b and c cover 5000 to 6500.
        strands.unbonding = {{2, 1500, 1000, 500, 700}};
        db_rebar_s stirrups;
        stirrups.part = beam;
        stirrups.kind = REBAR_GROUP;
        stirrups.size = "10";
        stirrups.grade = "B500B";
        // With this type the spacing is a number of bars: 11 over the length, the outer ones half
        // a diameter inside the ends, at 5 and 11995, and thus 1199 mm apart.
        stirrups.spacingType = 2;
        stirrups.spacings = {11};
        stirrups.polygons = {{{{0, -200, -300}, {0, 200, -300}, {0, 200, 300}, {0, -200, 300}, {0, -200, -300}}},
                             {{{0, 0, 0}, {12000, 0, 0}}}};
        // The strands go in first. The second piece's bars are read in the same order below,
        // strands at 0 and stirrups at 1.
        const int ofFirst[] = {store::Db().Insert(strands), store::Db().Insert(stirrups)};
        m->CommitChanges();
        const int second = m->Split(beam, {5500, 0, 0});
        m->CommitChanges();
        const Ids_t bars = store::Db().Referrers(second, DB_REBAR);
        if (isInPlace) {
            EXPECT_EQ(bars.size(), 1u) << "the stirrups; tendons go on through the joint";
            continue;
        }
        ASSERT_EQ(bars.size(), 2u);
        const db_rebar_s first = Read<db_rebar_s>(ofFirst[0]), other = Read<db_rebar_s>(bars[0]);
        EXPECT_EQ(first.polygons[1].points[1].x, 5500);
        EXPECT_EQ(other.polygons[0].points[1], (Vector_c{5500, 50, -250}));
        const auto sleeves = [](const db_rebar_s& one) {
            const db_unbonding_s& row = one.unbonding.at(0);
            // An array, because it can be compared as a whole with what is expected.
            return std::array{row.a, row.b, row.c, row.d};
        };
        // The joint at 5500 falls into the stretch without bond from 5000 to 6500. The first piece
        // gets 500 mm of it at its end, the second 1000 mm at its start; neither has anything left
        // in its middle, so b and c are 0.
        EXPECT_EQ(sleeves(first), (std::array{1500., 0., 0., 500.})) << "5000 to 6500 of the whole had none in the middle";
        EXPECT_EQ(sleeves(other), (std::array{1000., 0., 0., 700.}));
        const db_rebar_s rows[] = {Read<db_rebar_s>(ofFirst[1]), Read<db_rebar_s>(bars[1])};
        EXPECT_EQ(rows[0].polygons[1].points[1].x, 5500);
        // Only the x of each bar's first point, rounded to whole millimetres. The bars of both
        // pieces together must be those of the undivided row: 4801 is the last before the joint,
        // 6000 the first after it.
        const auto places = [&](int row) {
            std::vector<long> found;
            for (const auto& bar : objects::MakeBars(rows[row]).longitudinal) found.push_back(std::lround(bar.points[0].x));
            return found;
        };
        EXPECT_EQ(places(0), (std::vector<long>{5, 1204, 2403, 3602, 4801}));
        EXPECT_EQ(places(1), (std::vector<long>{6000, 7199, 8398, 9597, 10796, 11995}));
    }
}

// Each kind of mesh is divided with its slab by lines across, along and askew. In both pieces the
// wires must end 25 mm from the joint, and at the outer edges they must reach as far as before.
TEST_F(Objects, PiecesOfAPrecastSlabHaveTheirOwnMesh) {
    db_part_s given;
    given.profile = "PL200";
    given.material = "C30/37";
    const std::vector<Vector_c> outline{{0, 0, 0}, {6000, 0, 0}, {6000, 3000, 0}, {0, 3000, 0}};
    db_rebar_s mesh;
    mesh.size = mesh.crossSize = "8";
    mesh.grade = "B500A";
    mesh.onPlaneOffsets = {25};
    mesh.spacingType = 1;
    mesh.spacings = mesh.crossSpacings = {200};
    // The three copies share size, cover and spacing, and differ in how their outline is given: as
    // a polygon, as a length and width, or as a bent line with a second line for its width.
    db_rebar_s polygon = mesh, rectangle = mesh, bent = mesh;
    polygon.kind = REBAR_MESH_POLYGON;
    polygon.polygons = {{outline}, {{{0, 0, 0}, {6000, 0, 0}}}};
    rectangle.kind = REBAR_MESH_RECTANGLE;
    rectangle.polygons = {{{{0, 0, 0}, {6000, 0, 0}, {6000, 6000, 0}}}, {{{0, 0, 0}, {6000, 0, 0}}}};
    rectangle.startOffset = 25;
    // 6000 and 3000 less a cover of 25 at either side. With the offset of 25 at the start, this
    // mesh covers the same field as the one given by its outline.
    rectangle.length = 5950;
    rectangle.width = 2950;
    bent.kind = REBAR_MESH_BENT;
    bent.polygons = {{{{0, 0, 300}, {0, 0, 0}, {6000, 0, 0}, {6000, 0, 300}}}, {{{0, 0, 0}, {0, 3000, 0}}}};
    bent.fromPlaneOffset = bent.secondFromPlaneOffset = bent.startOffset = bent.endOffset = 25;
    const std::array<Vector_c, 2> across{{{2000, -100, 0}, {2000, 3100, 0}}}, along{{{-100, 1000, 0}, {6100, 1000, 0}}},
        askew{{{2000, -100, 0}, {3000, 3100, 0}}};
    const std::tuple<const db_rebar_s*, std::array<Vector_c, 2>, const char*> cases[] = {
        {&polygon, across, "polygon, across"},   {&polygon, askew, "polygon, askew"},     {&rectangle, across, "rectangle, across"},
        {&rectangle, along, "rectangle, along"}, {&rectangle, askew, "rectangle, askew"}, {&bent, across, "bent, across"},
        {&bent, along, "bent, along"},
    };
    for (const auto& [whole, line, name] : cases) {
        SCOPED_TRACE(name);
        db_rebar_s one = *whole;
        one.part = m->CreatePlate(given, outline, PLATE_SLAB);
        store::Db().Insert(one);
        m->CommitChanges();
        const int second = m->SplitByPolygon(one.part, {line[0], line[1], line[1]});  // as a user ends it
        m->CommitChanges();
        geometry::Extrema_c all;
        // The part that was divided keeps its id and is one of the pieces; the other is what
        // SplitByPolygon gave.
        for (const int part : {one.part, second}) {
            const Ids_t pieces = store::Db().Referrers(part, DB_REBAR);
            ASSERT_EQ(pieces.size(), 1u);
            geometry::Extrema_c concrete;
            ASSERT_TRUE(m->GetExtrema(part, 3, concrete));
            // A horizontal direction square to the joint. For the line along y at x = 2000 it is
            // -x, so the piece on the left, with its middle near x = 1000, has positive distances
            // and the one on the right negative ones. `side` turns the latter round.
            const Vector_c way = geometry::Normalised(geometry::Cross({0, 0, 1}, line[1] - line[0]));
            const double side = geometry::Dot((concrete.min + concrete.max) / 2 - line[0], way) < 0 ? -1 : 1;
            // Begins with a number far above any distance in the slab, so the first point replaces
            // it.
            double nearest = 1e9;
            for (const auto& wire : objects::MakeBars(Read<db_rebar_s>(pieces[0])).longitudinal)
                for (const Vector_c& p : wire.points) {
                    all.Add(p);
                    nearest = std::min(nearest, side * geometry::Dot(p - line[0], way));
                }
            EXPECT_NEAR(nearest, 25, 1.5) << "from the joint, with all of its width";
        }
        // The wires of both pieces together, whatever the joint, must fill 25 to 5975 and 25 to
        // 2975. Heights are left out, since the ends of the bent mesh rise to 300.
        EXPECT_LT(
            geometry::Distance({all.min.x, all.min.y, 0}, {25, 25, 0}) + geometry::Distance({all.max.x, all.max.y, 0}, {5975, 2975, 0}),
            10);
    }
}

// The joint, drawn on without an end, would cross the bar, but it lies in another leg of the same
// part. Only what the joint really divides may be cut.
TEST_F(Objects, BarsInAnotherLegThanTheJointStayWhole) {
    db_part_s given;
    given.profile = "PL200";
    given.material = "C30/37";
    // Adds a bar from x = 1000 to 5000, has the part divided by the function that is handed in,
    // and tells whether the bar's line has changed. The function must succeed, or an untouched bar
    // would prove nothing.
    const auto isDivided = [&](int part, const std::function<int()>& divide) {
        db_rebar_s bar;  // in the leg along the x axis
        bar.part = part;
        bar.size = "16";
        bar.grade = "B500B";
        bar.polygons = {{{{1000, 200, 0}, {5000, 200, 0}}}};
        const int id = store::Db().Insert(bar);
        m->CommitChanges();
        EXPECT_TRUE(divide());
        return Read<db_rebar_s>(id).polygons[0].points != bar.polygons[0].points;
    };
    // Two strips, y from 0 to 1000 and from 2000 to 3000, joined by a bridge beyond x = 5000. The
    // line at x = 3000 runs from y = 1900 to 3100 and crosses the upper strip only, while the bar
    // is at y = 200.
    const int slab = m->CreatePlate(
        given, {{0, 0, 0}, {6000, 0, 0}, {6000, 3000, 0}, {0, 3000, 0}, {0, 2000, 0}, {5000, 2000, 0}, {5000, 1000, 0}, {0, 1000, 0}},
        PLATE_SLAB);
    EXPECT_FALSE(isDivided(slab, [&] { return m->SplitByPolygon(slab, {{3000, 1900, 0}, {3000, 3100, 0}}); }));
    given.profile = "400*200";
    // The same with a beam of three legs: the joint is in the last one at y = 3000, the bar beside
    // the first one at y = 200, and both have x = 3000 in common.
    const int beam = m->CreatePolybeam(given, {{0, 200, 0}, {6000, 200, 0}, {6000, 3000, 0}, {0, 3000, 0}});
    EXPECT_FALSE(isDivided(beam, [&] { return m->Split(beam, {3000, 3000, 0}); }));
}

// The same corners, once open and once with the first one repeated at the end. The depth setting
// moves the section to one side of the line, and it must be the same side for both, so their
// heights have to agree.
TEST_F(Objects, PartsAlongAClosedLineLieAsThoseAlongAnOpenOne) {
    const std::vector<Vector_c> corners{{0, 0, 0}, {12000, 0, 0}, {12000, 8000, 0}, {0, 8000, 0}};
    std::vector<Vector_c> closed = corners;
    closed.push_back(corners[0]);
    geometry::Extrema_c open, ring;
    for (const auto& [points, box] : {std::pair(&corners, &open), {&closed, &ring}}) {
        db_part_s strip;
        strip.profile = "300*600";
        strip.material = "C25/30";
        strip.place.depth = 2;
        EXPECT_TRUE(m->GetExtrema(m->CreatePolybeam(strip, *points), 0, *box));
    }
    EXPECT_NEAR(ring.min.z, open.min.z, 0.1);
    EXPECT_NEAR(ring.max.z, open.max.z, 0.1);
}

// Divides a beam twice, joins it again and demands the bars of the beginning point by point, with
// the same ids. The four sorts of bars need different things to be restored: lengths without bond,
// an end that stands out, the number in a row, and a row that lies wholly in one of the pieces.
TEST_F(Objects, ADividedPrecastBeamThatBecomesOneAgainHasItsBarsAsBefore) {
    db_part_s given;
    given.profile = "600*400";
    given.material = "C50/60";
    const int beam = m->CreateBeam(given, {}, {12000, 0, 0});
    db_rebar_s strands, starter, stirrups;
    strands.kind = REBAR_STRAND;
    strands.size = "12";
    strands.grade = "A500HW";
    strands.polygons = {{{{0, -50, -250}, {0, 50, -250}}}, {{{0, 0, 0}, {12000, 0, 0}}}};
    strands.unbonding = {{2, 1500, 1000, 500, 700}};
    starter.size = "20";
    starter.grade = "B500B";
    starter.startOffset = 40;
    // A negative offset lengthens the bar: it stands out 600 mm beyond the end, to x = 12600.
    starter.endOffset = -600;
    starter.startOffsetType = starter.endOffsetType = 1;
    starter.polygons = {{{{0, -150, 250}, {12000, -150, 250}}}};
    stirrups.kind = REBAR_GROUP;
    stirrups.size = "10";
    stirrups.grade = "B500B";
    stirrups.spacingType = 2;
    stirrups.spacings = {13};
    stirrups.polygons = {{{{0, -200, -300}, {0, 200, -300}, {0, 200, 300}, {0, -200, 300}, {0, -200, -300}}}, {{{0, 0, 0}, {12000, 0, 0}}}};
    // The offset of 9600 puts this row into the last piece, which begins at 9000. The other pieces
    // have none of its bars, and its line must still become whole again.
    db_rebar_s dense = stirrups;  // along the same line, at the end
    dense.fromPlaneOffset = 9600;
    dense.spacings = {9};
    for (db_rebar_s* one : {&strands, &starter, &stirrups, &dense}) {
        one->part = beam;
        store::Db().Insert(*one);
    }
    m->CommitChanges();
    // The id goes with each point, so bars that are merely replaced by equal ones count as a
    // difference. Sorting makes the order in which they are made irrelevant.
    const auto bars = [&](int part) {
        std::vector<std::array<long, 4>> points;
        for (const int id : store::Db().Referrers(part, DB_REBAR))
            for (const auto& bar : objects::MakeBars(Read<db_rebar_s>(id)).longitudinal)
                for (const Vector_c& p : bar.points) points.push_back({id, std::lround(p.x), std::lround(p.y), std::lround(p.z)});
        std::ranges::sort(points);
        return points;
    };
    // Reads the record again by the id that Insert has put into `one`; the local record itself
    // still has the lines from before.
    const auto lines = [&](const db_rebar_s& one) {
        std::vector<std::vector<Vector_c>> all;
        for (const db_polygon_s& polygon : Read<db_rebar_s>(one.id).polygons) all.push_back(polygon.points);
        return all;
    };
    const auto before = bars(beam);
    const std::vector linesBefore{lines(strands), lines(starter), lines(stirrups), lines(dense)};

    // The first division leaves 0 to 5500 in the beam, the second parts the rest at 9000.
    const int second = m->Split(beam, {5500, 0, 0}), third = m->Split(second, {9000, 0, 0});
    m->CommitChanges();
    // The last range ends at 12600, not at 12000, for the bar that stands out. A bar that was
    // shared out wrongly shows as a point beyond the limits of its piece.
    for (const auto& [part, from, to] : {std::tuple(beam, 0, 5500), {second, 5500, 9000}, {third, 9000, 12600}})
        for (const auto& [id, x, y, z] : bars(part)) EXPECT_TRUE(x >= from && x <= to) << id << ' ' << x << ": only the starter stands out";

    // Neighbours are joined first, then the result with the beam. Combine keeps its first
    // argument, so the beam has its own id at the end.
    ASSERT_EQ(m->Combine(second, third), second);
    ASSERT_EQ(m->Combine(beam, second), beam);
    m->CommitChanges();
    EXPECT_EQ(bars(beam), before);
    EXPECT_EQ((std::vector{lines(strands), lines(starter), lines(stirrups), lines(dense)}), linesBefore) << "they follow its ends again";
    const db_unbonding_s sleeves = Read<db_rebar_s>(strands.id).unbonding.at(0);
    EXPECT_EQ((std::array{sleeves.a, sleeves.b, sleeves.c, sleeves.d}), (std::array{1500., 1000., 500., 700.}));

    const auto placesOf = [&](const db_rebar_s& row) {
        std::vector<long> places;
        for (const auto& bar : objects::MakeBars(Read<db_rebar_s>(row.id)).longitudinal) places.push_back(std::lround(bar.points[0].x));
        return places;
    };
    // A second round, in which the user changes a row while the beam is in two: the first bar is
    // left out of it. Joining must keep that choice and not bring back the row as it was before
    // the division.
    std::vector<long> places = placesOf(stirrups);
    const int rest = m->Split(beam, {5500, 0, 0});
    db_rebar_s row = Read<db_rebar_s>(stirrups.id);
    row.excludeType = 2;
    store::Db().Update(row);
    m->CommitChanges();
    ASSERT_EQ(m->Combine(beam, rest), beam);
    // What is expected is the old row without its first place, not a row spread anew over the same
    // length.
    places.erase(places.begin());
    EXPECT_EQ(placesOf(stirrups), places) << "without the one that was left out meanwhile";
}

// The break is an upright face over four vertices. Taking one of its ends must move the upper and
// the lower vertex together, or the face would be twisted.
TEST_F(Objects, AnEndOfAPourBreakMovesAndItStaysAPlane) {
    db_pour_break_s between;
    between.vertices = {{1000, 0, 0}, {1000, 3000, 0}, {1000, 3000, -250}, {1000, 0, -250}};
    between.faces = {{{0, 1, 2, 3}}};
    const int id = store::Db().Insert(between);
    // The end at y = 3000 goes 500 mm along x with both its vertices, and the 40 mm of height are
    // dropped. The face has two ends, so handle 3 is refused.
    ASSERT_TRUE(m->CanMoveSubObject(59) && m->MoveSubObject(id, 2, 59, {500, 0, 40}));
    EXPECT_FALSE(m->MoveSubObject(id, 3, 59, {500, 0, 0}));
    EXPECT_EQ(Read<db_pour_break_s>(id).vertices,
              (std::vector<Vector_c>{{1000, 0, 0}, {1500, 3000, 0}, {1500, 3000, -250}, {1000, 0, -250}}));
}

// The tiles lie outside the wall, beyond the faces of what cuts it. The test measures how much of
// them an opening takes, for a cut by a polygon and for one by a plate that is just as thick as
// the wall.
TEST_F(Objects, WindowsGoThroughThickTiles) {
    db_part_s given;
    given.profile = "3000*150";
    given.material = "C30/37";
    const std::vector<Vector_c> opening{{1000, -600, 0}, {2000, -600, 0}, {2000, 600, 0}, {1000, 600, 0}};
    Ids_t tiled;
    // Builds a wall with a treatment of 12 mm on each of its four long faces and puts their ids
    // into `tiled`, which `volume` reads. Each call thus lets `volume` measure the newest wall.
    const auto addWall = [&] {
        const int wall = m->CreateBeam(given, {0, 0, 0}, {5000, 0, 0});
        tiled.clear();
        for (const char* face : {"s1", "s2", "s3", "s4"}) {
            db_surface_s tiles;
            tiles.thickness = 12;
            tiles.face = face;
            tiles.cutByFatherCuts = 1;
            tiled.push_back(m->CreateSurface(tiles, wall, {}));
        }
        return wall;
    };
    const auto volume = [&] {
        double all = 0;
        for (const int id : tiled) all += solids::GetMass(solids::GetQueryInterface()->sol_create(id)).volume;
        return all;
    };
    // All openings below are compared with the tiles of this first, whole wall; the later ones
    // have the same size.
    const int wall = addWall();
    const double whole = volume();
    db_part_s window;
    ASSERT_TRUE(m->CreatePolygonCut(window, wall, opening, 1, 5));
    // The opening is 1000 by 1200 and goes through two of the tiled faces: 2 * 1000 * 1200 * 12 =
    // 28.8 million mm3. The tiles on the narrow faces lose nothing.
    EXPECT_NEAR(whole - volume(), 2 * 1000 * 1200 * 12, 1) << "inside and outside";

    db_part_s plate;  // as thick as the wall
    plate.profile = "PL150";
    plate.material = "C30/37";
    for (const double turn : {0.1, 0.2, 0.3, 0.4}) {
        // Wall and cutter are drawn in a work plane that is turned and shifted, so that their
        // faces no longer fit the axes of the model and meet only within rounding.
        const geometry::SystemScope askew(geometry::CoordinateSystem({100, 200, 300}, {std::cos(turn), 0, std::sin(turn)}, {0, 1, 0}));
        const int other = addWall(), cutter = m->CreatePlate(plate, opening);
        ASSERT_TRUE(m->CutPartWithPart(other, cutter));
        EXPECT_NEAR(whole - volume(), 2 * 1000 * 1200 * 12, 1) << turn;
        // A plane through the middle of the opening, which reaches from 1000 to 2000. The cutter
        // is stored as a part of its own, and trimming it leaves 500 mm of width on two faces,
        // half of the volume from before.
        const Vector_c half[] = {{1500, 0, 0}, {1500, 1000, 0}, {1500, 0, 1000}};
        ASSERT_TRUE(m->CreateFitting(store::Db().Referrers(other, DB_ANTIMATERIAL).at(0), half));
        EXPECT_NEAR(whole - volume(), 1000 * 1200 * 12, 1) << "what trims the cutter holds for the tiles, too";
    }
}

// A table of what happens to six kinds of records that refer to a beam when it is copied, moved
// and deleted. Loads, for example, move with it but aren't copied, and a temperature load goes
// with it while a force stays behind.
TEST_F(Objects, GoAlongWithAPartAsTheyAreTiedToIt) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0});
    db_cut_s cut;
    db_rebar_s bar;
    db_load_s force, warmth;
    db_equation_s formula;
    db_task_s task;
    warmth.type = DB_TEMPERATURE_LOAD;
    // The field has another name in the formula, so pointers to the fields are walked through in
    // place of the records.
    for (int* const part : {&cut.part, &bar.part, &force.part, &warmth.part, &formula.object}) *part = beam;
    task.objects = {beam};
    force.points = warmth.points = {{1000, 0, 0}};
    bar.polygons = {{{{100, 0, 0}, {200, 0, 0}}}};
    // Holds references, not copies: Insert writes the new id into the record, and the loops below
    // look the record up by it.
    const struct {
        store::Record_s& record;
        bool moves, isCopied, isDeleted;
    } rows[] = {{cut, true, true, true},     {bar, true, true, true},       {force, true, false, false},
                {warmth, true, false, true}, {formula, false, false, true}, {task, false, false, false}};
    for (const auto& row : rows) ASSERT_TRUE(store::Db().Insert(row.record));

    ASSERT_EQ(m->CopyObjects({beam}, {0, 1000, 0}, 1).size(), 1u);
    // Copying comes first, while each record is there once: two of a kind mean that it was copied.
    for (const auto& [record, moves, isCopied, isDeleted] : rows)
        EXPECT_EQ(store::Db().Count(record.type), isCopied ? 2u : 1u) << TypeName(record.type);
    ASSERT_TRUE(m->MoveObjects({beam}, {0, 0, 500}));
    // A record that was changed after it had been inserted has a modification above 0; this is
    // what shows that the movement reached it.
    for (const auto& [record, moves, isCopied, isDeleted] : rows)
        EXPECT_EQ(store::Db().Find(record.id)->modification > 0, moves) << TypeName(record.type);
    ASSERT_TRUE(m->DeleteObject(beam));
    for (const auto& [record, moves, isCopied, isDeleted] : rows)
        EXPECT_EQ(!store::Db().Find(record.id), isDeleted) << TypeName(record.type);
}

// The reach of a load is given along the axes of the model, so a turn by a right angle exchanges
// its x and y.
TEST_F(Objects, TurnedLoadsReachThePartsThatTheyReached) {
    db_load_s load;
    load.type = DB_POINT_LOAD;
    load.points = {{1000, 0, 0}};
    load.reach = {50, 2000, 100};
    const int id = store::Db().Insert(load);
    ASSERT_TRUE(m->RotateMove({id}, {0, 0, 0}, {0, 0, 1000}, M_PI / 2, 0));
    EXPECT_EQ(Read<db_load_s>(id).reach, (std::array<double, 3>{2000, 50, 100}));
    // Insert has put the first id into the record. It is cleared so that the same load can go in
    // as another one.
    load.id = 0;
    load.reach = {500, 500, 500};
    const int other = store::Db().Insert(load);
    // Five turns of 0.5 rad end at 2.5 rad, no multiple of a right angle. Taking the box around
    // the turned reach each time would let it grow, by the first turn already from 500 to 500 *
    // (0.878 + 0.479) = 678.
    for (int i = 0; i < 5; ++i) ASSERT_TRUE(m->RotateMove({other}, {0, 0, 0}, {0, 0, 1000}, 0.5, 0));
    EXPECT_EQ(Read<db_load_s>(other).reach, (std::array<double, 3>{500, 500, 500}));
}

TEST_F(Objects, MirroredLoadsGridsAndBentHandrailsAreImages) {
    // In the plane y = 0 an arrow changes its y, a turn its x and z.
    db_load_s point, line;
    point.type = DB_POINT_LOAD;
    point.points = {{100, 200, 0}};
    point.moment = {1, 2, 3};
    line.type = DB_LINE_LOAD;
    line.points = {{0, 0, 0}, {5000, 0, 0}};
    line.moment.x = 7;
    line.moment2.x = 8;
    store::Db().Insert(point);
    store::Db().Insert(line);
    // Both loads in one call: their copies come back in the same order, the point load at 0.
    const Ids_t loads = m->Mirror({point.id, line.id}, MIRROR_COPY, 0, 0, 0);
    EXPECT_LT(geometry::Distance(Read<db_load_s>(loads.at(0)).moment, {-1, 2, -3}), 1e-9);
    EXPECT_LT(geometry::Distance(Read<db_load_s>(loads.at(1)).moment, {-7, 0, 0}), 1e-9);
    EXPECT_LT(geometry::Distance(Read<db_load_s>(loads.at(1)).moment2, {-8, 0, 0}), 1e-9);

    db_grid_s grid;
    grid.coordinates[0] = "0 6000";
    grid.coordinates[1] = "0 4000 2000";
    grid.coordinates[2] = "0 3000";
    // The two sides are lengthened by different amounts, or else an exchange of left and right in
    // the mirror wouldn't show.
    for (auto& [left, right] : grid.extensions) {
        left = 500;
        right = 3000;
    }
    ASSERT_TRUE(objects::Insert(grid));
    // Reduces each line to its limits in x and y and the sum of its heights, and sorts them.
    // Neither the direction of a line nor the order within the grid counts in the comparison.
    const auto ends = [](int id) {
        std::vector<std::array<double, 5>> all;
        for (const GridLine_s& one : objects::LinesOf(Read<db_grid_s>(id)))
            all.push_back({std::min(one.a.x, one.b.x), std::max(one.a.x, one.b.x), std::min(one.a.y, one.b.y), std::max(one.a.y, one.b.y),
                           one.a.z + one.b.z});
        std::ranges::sort(all);
        return all;
    };
    std::vector<std::array<double, 5>> expected = ends(grid.id);
    // The mirror turns the limits low and high into -high and -low. Both are computed into a pair
    // before either is overwritten.
    for (auto& [left, right, low, high, height] : expected) std::tie(low, high) = std::pair(-high, -low);
    std::ranges::sort(expected);
    EXPECT_EQ(ends(m->Mirror({grid.id}, MIRROR_COPY, 0, 0, 0).at(0)), expected);
    // An odd number of mirrorings is the same as one, so the grid itself must end where its copy
    // stands, without lines that creep from time to time.
    for (int i = 0; i < 3; ++i) ASSERT_FALSE(m->Mirror({grid.id}, MIRROR_MOVE, 0, 0, 0).empty());
    EXPECT_EQ(ends(grid.id), expected);

    // Checks a part by the masses of two copies, one in the mirror y = 0 and one turned by a right
    // angle about z. The turn takes (x, y) to (-y, x), and the moments go the same way.
    const auto expectImageAndTurn = [&](int id, const std::string& what) {
        const auto massOf = [](int part) { return solids::GetMass(solids::GetQueryInterface()->sol_create(part)); };
        const solids::Mass_s mass = massOf(id);
        solids::Mass_s image = mass, turned = mass;
        image.moment.y = -mass.moment.y;
        turned.moment.x = -mass.moment.y;
        turned.moment.y = mass.moment.x;
        expectSameMass(massOf(m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0)), image, what);
        expectSameMass(massOf(m->RotateCopy({id}, {}, {0, 0, 1}, M_PI / 2).at(0)), turned, what);
    };
    const std::vector<Vector_c> lying{{0, 500, 0}, {3000, 500, 0}, {3000, 2000, 0}, {5000, 3000, 0}},
        fromAPost{{0, 500, 0}, {0, 500, 1000}, {3000, 500, 1000}, {3000, 2000, 1500}};
    for (const std::vector<Vector_c>& way : {lying, fromAPost})
        for (const Vector_c& offset : {Vector_c(), Vector_c{80, 30, 20}}) {
            db_part_s rail;
            rail.profile = "L100*50*8";
            rail.material = "S235JR";
            rail.place.d1 = {offset.x, offset.y, offset.z};
            const int bent = m->CreatePolybeam(rail, way);
            // The chamfer of the second corner is put into the stored record, 100 along one leg
            // and 400 along the other. An image that exchanges the two has another centre of
            // gravity.
            db_part_s chamfered = Read<db_part_s>(bent);
            chamfered.contour[1].chamfer = geometry::CornerLine;
            chamfered.contour[1].x = 100;
            chamfered.contour[1].y = 400;
            ASSERT_TRUE(store::Db().Update(chamfered));
            expectImageAndTurn(bent, std::to_string(way[1].z) + " " + std::to_string(offset.x));
        }
    const int raised = Beam({0, 0, 0}, {3000, 0, 0}, "L100*50*8");
    // The end goes from (3000, 0, 0) to (0, 0, 3000), so a beam that was drawn lying now stands
    // upright. Its section must still be mirrored and turned correctly.
    ASSERT_TRUE(m->MoveSubObject(raised, 2, 0, {-3000, 0, 3000}));
    expectImageAndTurn(raised, "raised by its end");
}

// The camber is 20 mm upwards in the model, not in the axes of the section. For each of the four
// rotations the box must grow by that in z and not at all in y.
TEST_F(Objects, CambersOfOlderModelsRiseWhicheverWayTheSectionIsTurned) {
    for (int rotation = 0; rotation < 4; ++rotation) {
        geometry::Extrema_c boxes[2];
        for (const int cambering : {0, 20}) {
            db_part_s part;
            part.profile = "IPE300";
            part.material = "S235JR";
            part.place.rotation = rotation;
            part.cambering = cambering;
            const int beam = m->CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
            // Removes the mark that new beams get, which leaves the record as an older model has
            // it.
            store::Db().SetAttribute(beam, objects::LiesStraight, std::nullopt);
            // The straight beam fills the first box, the cambered one the second.
            ASSERT_TRUE(m->GetSolidExtrema(beam, boxes[cambering != 0]));
        }
        EXPECT_NEAR(boxes[1].max.z, boxes[0].max.z + 20, 1) << rotation;  // the arc has chords
        EXPECT_NEAR(boxes[1].max.y, boxes[0].max.y, 0.1) << rotation;
    }
}

// An item refers to a shape in the library. Its hull, its body and its picture are computed
// separately and must agree about where the offsets and the turn by 30 degrees put it.
TEST_F(Objects, ShapesAreFoundWhereTheirOffsetsPutThem) {
    db_shape_s cube;
    cube.box = {0, 0, 0, 100, 100, 100};
    // The bits of i choose the corner: 1 for x, 2 for y and 4 for z, so vertex 5 is (100, 0, 100).
    // The faces below name the vertices by these numbers.
    for (int i = 0; i < 8; ++i) cube.vertices.push_back({i & 1 ? 100. : 0, i & 2 ? 100. : 0, i & 4 ? 100. : 0});
    cube.faces = {{{0, 2, 3, 1}}, {{4, 5, 7, 6}}, {{0, 1, 5, 4}}, {{2, 6, 7, 3}}, {{0, 4, 6, 2}}, {{1, 3, 7, 5}}};
    db_part_s item;
    item.kind = 5;
    // For this kind the profile holds the id of the shape as a text, not the name of a section.
    item.profile = std::to_string(store::Db(store::DB_LIBRARY).Insert(cube));
    item.place.planeOffset = 500;
    item.place.depthOffset = 200;
    item.place.rotationOffset = 30;
    const int id = objects::InsertPart(item, {0, 0, 0}, {1000, 0, 0});
    geometry::Extrema_c hull, solid;
    for (const Vector_c& p : objects::HullOf(id)) hull.Add(p);
    ASSERT_TRUE(m->GetSolidExtrema(id, solid));
    EXPECT_LT(geometry::Distance(hull.min, solid.min) + geometry::Distance(hull.max, solid.max), 1e-6);

    store::Value_t height, type;
    // The cube is turned about its own axis, but its height is reported as that of the shape, 100.
    EXPECT_TRUE(m->GetReportValue(id, "HEIGHT", height) && std::abs(std::get<double>(height) - 100) < 0.01);
    EXPECT_FALSE(m->GetReportValue(id, "PROFILE_TYPE", type)) << "the number of its shape is no thickness";

    const int next = objects::InsertPart(item, {7000, 0, 0}, {8000, 0, 0});
    ASSERT_TRUE(m->GetSolidExtrema(next, hull));
    EXPECT_LT(geometry::Distance(hull.min, solid.min + Vector_c{7000, 0, 0}), 1e-6);
    EXPECT_TRUE(solids::FormOfObject(id)) << "thousands of gratings share one picture";
    // Equal items at different places must have equal keys: the form doesn't depend on where the
    // item stands.
    EXPECT_EQ(solids::FormOfObject(id).key, solids::FormOfObject(next).key);

    // Three times as high gives 100 * 100 * 300 = 3e6 mm3. The item's own record isn't touched, so
    // a form kept from before would show here with 1e6.
    for (Vector_c& p : cube.vertices) p.z *= 3;
    ASSERT_TRUE(store::Db(store::DB_LIBRARY).Update(cube));
    EXPECT_NEAR(m->GetMass(id).volume, 3e6, 1) << "the item shows what its shape is now";
    // SetUp clears the model's store only, so the library is emptied here for the tests that
    // follow.
    store::Db(store::DB_LIBRARY).Clear();
}

// The part crosses itself and can't be united with the others into one body. Its concrete has to
// count all the same.
TEST_F(Objects, APourHasTheConcreteOfAPartThatCannotBeUnited) {
    db_shape_s crossed;  // two cubes that go through each other
    db_part_s item;
    // One cube from 0 to 100 and one from 50 to 150 in all three directions. Both go into one
    // record, and nothing tells that they overlap.
    for (const double at : {0, 50}) {
        const int first = int(crossed.vertices.size());
        for (int i = 0; i < 8; ++i) crossed.vertices.push_back({at + (i & 1 ? 100. : 0), at + (i & 2 ? 100. : 0), at + (i & 4 ? 100. : 0)});
        for (const auto& face : {std::vector{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}}) {
            crossed.faces.push_back({face});
            // The faces are listed for vertices 0 to 7. For the second cube `first` is 8, which
            // makes them point to its own vertices.
            for (int& v : crossed.faces.back()[0]) v += first;
        }
    }
    item.kind = 5;
    item.material = "C25/30";
    item.profile = std::to_string(store::Db(store::DB_LIBRARY).Insert(crossed));
    db_pour_s pour;
    pour.parts = {Beam({-1000, 75, 75}, {1000, 75, 75}, "20*20"), objects::InsertPart(item, {0, 0, 0}, {1000, 0, 0})};
    const double beam = m->GetMass(pour.parts[0]).volume, crossing = m->GetMass(pour.parts[1]).volume;
    // The beam passes through the place where the cubes overlap, and yet the plain sum of both
    // parts is expected: nothing is taken off where a union isn't possible.
    EXPECT_NEAR(m->GetMass(store::Db().Insert(pour)).volume, beam + crossing, 1);
    store::Db(store::DB_LIBRARY).Clear();
}

// The arm ends on the axis of the tube. If only the wall of the tube were taken off, a stub would
// stay in its hollow and reach to x = 1000.
TEST_F(Objects, ATubeCutsAllThatItsOutsideTakesUp) {
    const int arm = Beam({0, 0, 0}, {1000, 0, 0}, "RHS100*60*5"), tube = Beam({1000, -500, 0}, {1000, 500, 0}, "CHS114.3*5");
    ASSERT_TRUE(m->CutPartWithPart(arm, tube));
    geometry::Extrema_c box;
    ASSERT_TRUE(m->GetSolidExtrema(arm, box));
    // The outside has a radius of 57.15. Even 50 mm off the axis it begins 27.7 mm before x =
    // 1000, thus at 972, and nothing of the arm may reach beyond 990.
    EXPECT_LT(box.max.x, 990) << "no piece of it stays inside the tube";
}

// What cuts another part may itself be shortened. Only the part as it is now takes material away,
// not the full length between its points.
TEST_F(Objects, APartCutsOnlyWhereItIs) {
    const int rib = Beam({-500, 0, 0}, {500, 0, 0}, "CHS48.3*4"), tube = Beam({0, -1000, 0}, {0, 1000, 0}, "CHS114.3*5");
    const int beam = Beam({-500, 3000, 0}, {500, 3000, 0}), shortened = Beam({0, 1000, 0}, {0, 4000, 0});
    // The mitre halves the tube at the origin, where the rib crosses it. The second plane ends the
    // other beam at y = 2600, well before the beam at 3000, whose flanges begin at 2850, though
    // its end point is at 4000.
    const Vector_c mitre[] = {{0, 0, 0}, {100, 100, 0}, {0, 0, 100}}, before[] = {{0, 2600, 0}, {100, 2600, 0}, {0, 2600, 100}};
    ASSERT_TRUE(m->CreateFitting(tube, mitre) && m->CreateFitting(shortened, before));
    ASSERT_TRUE(m->CutPartWithPart(beam, shortened) && m->CutPartWithPart(rib, tube));
    EXPECT_NEAR(m->GetMass(beam).volume, m->GetMass(Beam({-500, 9000, 0}, {500, 9000, 0})).volume, 1) << "the other ends before it";
    // The share of a whole metre of the same tube. Each call makes a new uncut beam to compare
    // with.
    const auto left = [&](int part) { return m->GetMass(part).volume / m->GetMass(Beam({0, 0, 0}, {1000, 0, 0}, "CHS48.3*4")).volume; };
    const double cut = left(rib);
    // A whole tube of 114.3 mm would take up to 11 per cent of the 1000 mm. The mitre leaves about
    // half of that.
    EXPECT_GT(cut, 1 - 0.1) << "half a tube takes less than a whole one";
    EXPECT_LT(cut, 1 - 0.05);

    // The rest of the rib beyond 300 is clear of the tube. The cut must neither be lost in the
    // division nor take anything twice.
    const int rest = m->Split(rib, {300, 0, 0});
    EXPECT_NEAR(left(rib) + left(rest), cut, 1e-6);
}

// A cut that was made from a part has ends of its own. Moving one end must lengthen it by just as
// much, though the fitting that shortened the part was copied with it.
TEST_F(Objects, ACutIsLengthenedByItsEnd) {  // also when the part from which it was made had been shortened there
    const int block = Beam({-500, 0, 0}, {500, 0, 0}, "800*800"), post = Beam({0, -1000, 0}, {0, 1000, 0}, "100*100");
    const Vector_c mitre[] = {{0, 0, 0}, {100, 100, 0}, {0, 0, 100}};
    ASSERT_TRUE(m->CreateFitting(post, mitre));
    const int cut = m->CutPartWithPart(block, post);
    // Measured after the cut was made, so `taken` counts from there and begins at 0.
    const double before = m->GetMass(block).volume;
    // The post has a section of 100 by 100, so the volume divided by that is the length in mm by
    // which the cut has grown in the block.
    const auto taken = [&] { return (before - m->GetMass(block).volume) / (100 * 100); };

    ASSERT_TRUE(m->MoveSubObject(cut, 2, 0, {0, 50, 0}));
    EXPECT_NEAR(taken(), 50, 1e-3);
    // This end is at y = -1000, and the block reaches only to -400. Lengthening it there takes
    // nothing from the block.
    ASSERT_TRUE(m->MoveSubObject(cut, 1, 0, {0, -50, 0}));
    EXPECT_NEAR(taken(), 50, 1e-3) << "the other end stands outside the block";
    ASSERT_TRUE(m->MoveObjects({Read<db_part_s>(cut).end}, {0, 30, 0})) << "its point, picked by itself";
    EXPECT_NEAR(taken(), 80, 1e-3);
    // The end stood 50 + 30 = 80 mm further than at first. Moved back by 80 as a whole, the cut
    // ends where it began, while its other end is still outside the block.
    ASSERT_TRUE(m->MoveObjects({cut}, {0, -80, 0}));
    EXPECT_NEAR(taken(), 0, 1e-3) << "as a whole it keeps its length";
}

// The same for cuts made from a plate and from a bent beam that had been shortened. The corners
// that are moved lie beyond the plane that shortened them, and the end of the opening must move
// with them nonetheless.
TEST_F(Objects, ACutFollowsItsCornersThoughItsPlateOrPolybeamHadBeenCut) {
    const int block = Beam({-500, 0, 0}, {500, 0, 0}, "800*800");
    const double before = m->GetMass(block).volume;
    const auto taken = [&] { return (before - m->GetMass(block).volume) / (100 * 100); };
    db_part_s part;
    part.profile = "PL100";
    part.material = "S235JR";
    const int plate = m->CreatePlate(part, {{0, 0, 0}, {300, 0, 0}, {300, 100, 0}, {0, 100, 0}});
    const Vector_c end[] = {{200, 0, 0}, {200, 100, 0}, {200, 0, 100}};
    ASSERT_TRUE(m->CreateLineCut(plate, end));
    const int opening = m->CutPartWithPart(block, plate);
    // The plate of 300 mm was cut at x = 200, so the opening is 200 long, 100 wide and 100 deep.
    EXPECT_NEAR(taken(), 200, 1e-3);
    // The outline must still have its four corners, as they are what the user takes hold of.
    ASSERT_EQ(Read<db_part_s>(opening).contour.size(), 4u);
    // Corners are counted from 1 here: 2 and 3 are the two at x = 300. Moving both by 50 lengthens
    // the opening from 200 to 250, although they themselves go from 300 to 350.
    for (const int corner : {2, 3}) ASSERT_TRUE(m->MoveSubObject(opening, corner, 0, {50, 0, 0}));
    EXPECT_NEAR(taken(), 250, 1e-3);
    ASSERT_TRUE(m->DeleteObject(opening));

    part.profile = "100*100";
    // Two legs, of which the second runs along x at y = 200 to x = 0 and is ended at -100 by the
    // fitting.
    const int bent = m->CreatePolybeam(part, {{-300, 0, 0}, {-300, 200, 0}, {0, 200, 0}});
    const Vector_c stop[] = {{-100, 0, 0}, {-100, 100, 0}, {-100, 0, 100}};
    ASSERT_TRUE(m->CreateFitting(bent, stop));
    const int channel = m->CutPartWithPart(block, bent);
    const double first = taken();
    ASSERT_TRUE(m->MoveSubObject(channel, 3, 0, {50, 0, 0}));
    EXPECT_NEAR(taken(), first + 50, 1e-3);
    // The channel lies wholly inside the block before and after, so moving it as a whole must not
    // change what it takes.
    ASSERT_TRUE(m->MoveObjects({channel}, {50, 0, 0}));
    EXPECT_NEAR(taken(), first + 50, 1e-3);
}

// Goes through both ways to write the profile, four work planes and three directions of the second
// leg. The larger of the two measures, 900, must be the width, square to the plane in which the
// plate is bent.
TEST_F(Objects, AFoldedPlateIsBentOverItsWidth) {  // whatever its profile names first, and wherever it is drawn
    const double slope = std::sqrt(0.5);
    for (const char* profile : {"FPL6*900", "FPL900*6"})
        for (const Vector_c& y : {Vector_c{0, 1, 0}, {0, 0, 1}, {0, slope, slope}, {0, 0.6, 0.8}})
            for (const Vector_c& to : {Vector_c{400, 0, 0}, {0, 0, 400}, {200, 0, 300}}) {  // also out of the work plane
                // Stands for the work plane in which the user draws; the coordinates of the plate
                // below are read in it.
                const geometry::SystemScope plane(geometry::CoordinateSystem({}, {1, 0, 0}, y));
                db_part_s part;
                part.profile = profile;
                part.material = "S235JR";
                const int id = m->CreatePlate(part, {{0, 0, 0}, {0, 300, 0}, Vector_c{0, 300, 0} + to}, PLATE_FOLDED);
                // A second system for measuring, with its axes along the two legs. Its points are
                // given in global coordinates, hence the conversion from the work plane that is
                // still current at this moment. Its z is the direction of the width.
                const geometry::SystemScope corners(geometry::CoordinateSystem(geometry::ToGlobal({0, 0, 0}),
                                                                               geometry::DirectionToGlobal({0, 1, 0}),
                                                                               geometry::DirectionToGlobal(geometry::Normalised(to))));
                geometry::Extrema_c box;
                ASSERT_TRUE(m->GetSolidExtrema(id, box)) << profile;
                // z shows the width, and y how far the second leg reaches, which is the length of
                // `to`.
                EXPECT_NEAR(box.max.z - box.min.z, 900, 0.1) << profile;
                EXPECT_NEAR(box.max.y, geometry::Length(to), 0.1) << profile;
            }
}

// Looks at an upright channel from both sides of its web. From the open side the inner edges of
// the two flanges are seen, from the back none; a picture without hidden edges must show the
// difference.
TEST_F(Objects, AChannelShowsOnWhichSideItsFlangesAre) {
    db_part_s part;
    part.profile = "UPN200";
    part.material = "S235JR";
    part.place.rotation = 1;
    const solids::Solid_t channel = solids::GetQueryInterface()->sol_create(m->CreateBeam(part, {0, 0, 0}, {1000, 0, 0}));
    ASSERT_TRUE(channel);
    std::multiset<int> lines;  // of the flanges, from either side of the web
    for (const double x : {1.0, -1.0}) {
        const auto seen = solids::HiddenLines(std::array{channel}, geometry::CoordinateSystem({}, {x, 0, 0}, {0, 0, 1}));
        // Counts lines over nearly the whole length of 1000 mm that lie within 95 mm of the
        // middle. The section is 200 high, so its outer edges at 100 are left out.
        lines.insert(int(std::ranges::count_if(
            seen, [](const solids::HiddenEdge_s& e) { return std::abs(e.a.x - e.b.x) > 990 && std::abs(e.a.z) < 95; })));
    }
    // A multiset, since it doesn't matter which of the two views is the open side.
    EXPECT_EQ(lines, (std::multiset<int>{0, 2}));
}

// Follows one connection through its life: moved along, rebuilt, failed, repaired and dissolved.
// The plate must be the same object throughout, so that its comment and whatever else hangs on it
// survive.
TEST_F(Objects, ComponentsFollowTheirInputsAndKeepWhatTheyMadeWhenTheyFail) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    const int connection = Connect(post, {beam});
    const Ids_t members = m->GetChildren(connection);
    ASSERT_EQ(members.size(), 2u);
    // The connection has two members, the plate and its bolts, and only the type tells which is
    // which.
    const int plate = m->GetObjectType(members[0]) == DB_PART ? members[0] : members[1];
    EXPECT_TRUE(m->SetAttribute(plate, "comment", std::string("mine")) && m->GetFather(plate) == connection);
    Commit();

    builder.runs = 0;
    // Both inputs move by the same vector, so the members can be moved with them and the builder
    // needn't run.
    EXPECT_TRUE(m->MoveObjects({post, beam}, {0, 1000, 0}));
    EXPECT_EQ(builder.runs, 0) << "what moves along need not be built anew";
    EXPECT_NEAR(Read<db_part_s>(plate).contour[0].p.y, 1000, 1e-6);
    // Now only one input moves and the shape may change, which calls for exactly one run. The
    // joint rises from 2000 to 2300.
    EXPECT_TRUE(m->MoveObjects({beam}, {0, 0, 300}));
    EXPECT_EQ(builder.runs, 1);
    EXPECT_EQ(m->GetChildren(connection), members);  // the same objects, elsewhere
    EXPECT_NEAR(Read<db_part_s>(plate).contour[0].p.z, 2300, 1e-6);
    std::string comment;
    EXPECT_TRUE(m->GetAttribute(plate, "comment", comment));

    // The run makes and deletes another plate before the lasting one. The members must still be
    // matched to what they were, not to the object that came first.
    builder.beginsWithCutter = true;
    EXPECT_TRUE(m->RunComponent(connection));
    EXPECT_EQ(m->GetChildren(connection), members);

    const db_part_s standing = Read<db_part_s>(plate);
    // The run that fails has already made its objects when it says so. They must go, and the
    // earlier ones come back at their old place, while the movement of the beam itself stands.
    builder.fails = true;
    EXPECT_TRUE(m->MoveObjects({beam}, {0, 0, 200}));
    EXPECT_EQ(m->GetChildren(connection), members);
    EXPECT_EQ(Read<db_part_s>(plate).contour[0].p, standing.contour[0].p);
    // The status stays at 2 until a run succeeds, and is 0 from then on.
    EXPECT_EQ(m->GetJointStatus(connection), 2);
    builder.fails = false;
    EXPECT_TRUE(m->RunComponent(connection));
    EXPECT_EQ(m->GetJointStatus(connection), 0);
    // 2000 + 300 + 200: the good run also catches up with the movement during which the builder
    // had failed.
    EXPECT_NEAR(Read<db_part_s>(plate).contour[0].p.z, 2500, 1e-6);
    EXPECT_TRUE(m->ExplodeComponent(connection));
    // An object that belongs to nothing is its own father.
    EXPECT_EQ(m->GetFather(plate), plate);
}

// The tool dissolves its joint from within its own run. Three parts are left, post, beam and the
// copy of the post, and no joint.
TEST_F(Objects, AComponentMayLeaveWhenItsWorkIsDone) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    Connect(post, {beam}, Builder_c::tool);
    EXPECT_EQ(store::Db().Ids(DB_PART).size(), 3u);
    EXPECT_TRUE(store::Db().Ids(DB_JOINT).empty());
}

// An input holds two lists that belong together, the parts that were picked and a number for the
// piece of each. When a part goes, its number must go with it.
TEST_F(Objects, ComponentsKnowThePickedPiecesOfTheInputsThatAreLeft) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    Ids_t picked;
    for (const double x : {1000, 2000, 3000}) picked.push_back(Beam({x, 0, 0}, {x, 0, 1000}));
    db_joint_c_tag joint;
    joint.joint_no = 144;
    joint.main = post;
    joint.secondaries = {beam};
    joint.inputs = {{4, picked, {7, 8, 9}}};
    // Put straight into the store, as only the references of the record matter here and nothing
    // has to be built.
    const int connection = store::Db().Insert(joint);
    ASSERT_TRUE(m->DeleteObject(picked[1]));
    const db_input_s left = Read<db_joint_c_tag>(connection).inputs.at(0);
    // The middle one of three was deleted. If only the ids were shortened, the third part would be
    // left with the number 8 of the second.
    EXPECT_EQ(left.values, (Ids_t{picked[0], picked[2]}));
    EXPECT_EQ(left.seconds, (std::vector{7, 9}));
}

// Walks through the ways in which parts come to be delivered together: welds, nested assemblies,
// attached material, and back again. After each step the main parts must fit what still holds the
// parts.
TEST_F(Objects, AssembliesFollowTheWelds) {
    const int main = Beam({0, 0, 0}, {5000, 0, 0}), rib = Beam({100, 0, 0}, {100, 0, 200}), lug = Beam({100, 0, 200}, {100, 0, 300});
    db_weld_s first, second, site;
    first.connectAssemblies = second.connectAssemblies = 1;
    EXPECT_TRUE(m->CreateWeld(first, rib, lug));
    EXPECT_EQ(m->GetMainPart(lug), rib);
    EXPECT_TRUE(m->CreateWeld(second, main, rib));
    // The assembly of rib and lug is taken over as a whole, and its own record goes: one assembly
    // is left.
    EXPECT_EQ(m->GetMainPart(lug), main) << "the rib brings its lug";
    EXPECT_EQ(store::Db().Count(DB_ASSEMBLY), 1u);
    EXPECT_TRUE(m->DeleteObject(second.id));
    EXPECT_EQ(m->GetMainPart(main), main);
    // Without the second weld the rib and its lug are still welded to each other and stay
    // together, apart from the main part.
    EXPECT_EQ(m->GetAssemblyOf(rib), m->GetAssemblyOf(lug));
    EXPECT_NE(m->GetAssemblyOf(rib), m->GetAssemblyOf(main));
    // This weld has connectAssemblies as it is by default, and the number of assemblies stays at
    // 2.
    EXPECT_TRUE(m->CreateWeld(site, main, rib));
    EXPECT_EQ(store::Db().Count(DB_ASSEMBLY), 2u);

    const int beam = Beam({0, 9000, 0}, {5000, 9000, 0});
    const auto delivered = [&] {  // what belongs to what
        return std::array{m->GetMainPart(beam), m->GetMainPart(lug)};
    };
    // The rib becomes added material of the beam and is no part any more. The weld to the lug now
    // leads to the beam.
    ASSERT_TRUE(m->AttachToPart(beam, rib));
    EXPECT_EQ(delivered(), (std::array{beam, beam})) << "the lug is welded to what is the beam's now";
    EXPECT_EQ(m->GetAssemblyService()->RemoveFromAssembly({lug}), 0) << "the weld holds it";
    ASSERT_TRUE(m->DeleteObject(first.id));
    EXPECT_EQ(delivered(), (std::array{beam, lug}));
    // The same weld is made anew, this time to the attached piece itself. The lug must again count
    // as the beam's.
    ASSERT_TRUE(m->CreateWeld(first, store::Db().Ids(DB_ADDMATERIAL).at(0), lug));
    EXPECT_EQ(delivered(), (std::array{beam, beam}));
    ASSERT_TRUE(m->ExplodePart(beam));
    // Dissolving makes a part of the attached piece, the last in the list of parts, and the weld
    // to the lug follows it there.
    EXPECT_EQ(delivered(), (std::array{beam, store::Db().Ids(DB_PART).back()})) << "the rib is a part again, and has its lug";
}

// The user has painted a connection's plate and welded a lug to it. When the connection runs
// again, is copied, deleted or welded to something else, these additions must keep their assembly.
TEST_F(Objects, WhatTheUserAddsToAConnectionsPlateStaysWithIt) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), lug = Beam({0, 0, 2200}, {0, 0, 2300}),
              holder = Beam({0, 500, 2000}, {0, 900, 2000});
    const int connection = Connect(post, {beam}), plate = m->GetChildren(connection, DB_PART).at(0), own = m->GetAssemblyOf(plate);
    db_surface_s paint;
    db_weld_s toLug, toHolder;
    toLug.connectAssemblies = toHolder.connectAssemblies = 1;
    ASSERT_TRUE(m->CreateSurface(paint, plate, {}) && m->CreateWeld(toLug, plate, lug));
    // A set, so that one entry shows at once that plate, paint and lug belong to the same
    // assembly.
    const auto assemblies = [&] {  // of those three
        return std::set<int>{m->GetAssemblyOf(plate), m->GetAssemblyOf(paint.id), m->GetAssemblyOf(lug)};
    };
    // Checks the links both ways: the main part of each assembly must name that assembly as its
    // own, and the assembly that a part names must exist.
    const auto expectSound = [](const char* when) {
        for (const int id : store::Db().Ids(DB_ASSEMBLY))
            EXPECT_EQ(Read<db_part_s>(Read<db_assembly_s>(id).mainObject).assembly, id) << when;
        for (const int id : store::Db().Ids(DB_PART)) EXPECT_TRUE(store::Db().Get<db_assembly_s>(Read<db_part_s>(id).assembly)) << when;
    };
    ASSERT_TRUE(m->RunComponent(connection));
    EXPECT_EQ(assemblies(), std::set{own}) << "its mark and drawing stay, too";
    ASSERT_EQ(m->CopyObjects({post, beam}, {0, 5000, 0}, 1).size(), 2u);
    // There are five parts before: post, beam, lug, holder and the plate. Copying the two inputs
    // adds these and a plate for the copied connection.
    EXPECT_EQ(store::Db().Count(DB_PART), 5u + 3) << "the lug was not asked for";

    Commit();
    ASSERT_TRUE(m->DeleteObject(connection));
    EXPECT_EQ(m->GetMainPart(lug), lug);
    expectSound("without the connection");
    // This and the commit before the deletion make it one step that can be taken back, so the test
    // can go on with the connection in place.
    Commit();
    ASSERT_EQ(store::Db().Journal().Step(0), 0);

    // Now the plate is the secondary part of a weld to the holder. Its assembly passes to the
    // holder, and the next run must not pull it back.
    ASSERT_TRUE(m->CreateWeld(toHolder, holder, plate) && m->RunComponent(connection));
    EXPECT_EQ(assemblies(), std::set{m->GetAssemblyOf(holder)});
    expectSound("welded to a part of the user's");
}

// Dividing the plate of a connection makes the piece a member as well. The next run restores the
// whole plate, so the piece has to vanish without a trace.
TEST_F(Objects, PiecesOfAConnectionsPlateGoWithIt) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    const int connection = Connect(post, {beam}), plate = m->GetChildren(connection, DB_PART).at(0);
    // All ids, not only those of parts: bolts, points and assemblies left over from the piece
    // would show as well.
    const Ids_t whole = store::Db().Ids();
    int piece = 0;
    {
        // The axes of this work plane lie in the plate, with the origin at its lower corner. The
        // line at 120 thus divides its height of 200 into 120 and 80. The scope ends before the
        // connection runs.
        const geometry::SystemScope alongPlate(geometry::CoordinateSystem({0, 0, 2000}, {0, 1, 0}, {0, 0, 1}));
        piece = m->SplitByPolygon(plate, {{-50, 120, 0}, {250, 120, 0}});
    }
    ASSERT_TRUE(piece);
    EXPECT_EQ(m->GetFather(piece), connection);
    ASSERT_TRUE(m->RunComponent(connection));
    EXPECT_EQ(store::Db().Ids(), whole) << "the plate is whole again, and nothing is left of the piece";
}

// A rail and a plate made by one connection are divided, and the user welds and connects other
// things to the pieces. When the next run makes them whole again, whatever was tied to a piece
// must go over to the whole.
TEST_F(Objects, WhatIsOnPiecesOfAComponentsPartsStaysWhenItRunsAgain) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}),
              lug = Beam({3000, 0, 2000}, {3000, 0, 2900}), hanger = Beam({3500, 0, 0}, {3500, 0, 2000});
    builder.hasRail = true;
    const int connection = Connect(post, {beam}), plate = m->GetChildren(connection, DB_PART).at(0),
              rail = m->GetChildren(connection, DB_PART).at(1);
    const solids::Mass_s whole = m->GetMass(rail);
    // The rail starts at x = 0, so the pieces are 1000, 1500 and 1500 mm long. The first keeps the
    // id of the rail.
    const int middle = m->Split(rail, {1000, 0, 2000}), end = m->Split(middle, {2500, 0, 2000});
    ASSERT_TRUE(middle && end);
    geometry::SetCurrent(geometry::CoordinateSystem({0, 0, 2000}, {0, 1, 0}, {0, 0, 1}));
    const int top = m->SplitByPolygon(plate, {{-50, 120, 0}, {250, 120, 0}});
    geometry::SetCurrent({});
    ASSERT_TRUE(top);
    db_weld_s seam, toEnd, toTop;
    // The seam between two pieces has nothing to join once they are one, and must go. The other
    // two welds lead to the lug and must stay.
    ASSERT_TRUE(m->CreateWeld(seam, middle, end) && m->CreateWeld(toEnd, end, lug) && m->CreateWeld(toTop, top, lug));
    db_joint_c_tag other;
    other.joint_no = 144;
    // Switched off while the second connection is inserted, because the builder would otherwise
    // give that one a rail of its own.
    builder.hasRail = false;
    const int below = m->InsertComponent(other, end, {hanger}, {});
    ASSERT_TRUE(below);

    builder.hasRail = true;
    // Copied while the rail is still in pieces. The welds of the copied lug have to find their way
    // to the copied connection's parts in the same manner.
    const Ids_t copies = m->CopyObjects({post, beam, lug}, {0, 5000, 0}, 1);
    ASSERT_TRUE(m->RunComponent(connection));
    expectSameMass(m->GetMass(rail), whole, "in one piece");
    for (const int gone : {middle, end, top, seam.id}) EXPECT_EQ(m->GetObjectType(gone), 0);
    EXPECT_EQ(Read<db_weld_s>(toEnd.id).main, rail);
    EXPECT_EQ(Read<db_weld_s>(toTop.id).main, plate);
    EXPECT_EQ(Read<db_joint_c_tag>(below).main, rail);

    EXPECT_EQ(store::Db().Referrers(copies.at(2), DB_WELDING).size(), 2u) << "the copied lug, too";
}

// After the division the connection has an additional plate, and from the next run on the builder
// makes one more as well. The new rib must get an id of its own and not be mistaken for the piece.
TEST_F(Objects, ANewPlateOfAConnectionIsNoPieceOfTheOneThatWasDivided) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), lug = Beam({50, 0, 2200}, {50, 0, 2300});
    const int connection = Connect(post, {beam}), plate = m->GetChildren(connection, DB_PART).at(0);
    {
        const geometry::SystemScope alongPlate(geometry::CoordinateSystem({0, 0, 2000}, {0, 1, 0}, {0, 0, 1}));
        ASSERT_TRUE(m->SplitByPolygon(plate, {{-50, 120, 0}, {250, 120, 0}}));
    }
    builder.hasRib = true;
    ASSERT_TRUE(m->RunComponent(connection));
    const int rib = m->GetChildren(connection, DB_PART).at(1);
    db_weld_s weld;
    // At x = 47 the plane passes through the rib, which stands at 50, and misses the plate at 0.
    const Vector_c slice[] = {{47, 0, 2000}, {47, 100, 2000}, {47, 0, 2100}};
    ASSERT_TRUE(m->CreateWeld(weld, rib, lug) && m->CreateLineCut(rib, slice));
    // Two runs, since the first may match the objects correctly and yet leave records that mislead
    // the second. The cut must neither be lost nor doubled.
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->RunComponent(connection));
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, rib);
        EXPECT_EQ(store::Db().Count(DB_CUT), 1u);
    }
}

// Between two runs parts are added and dropped ahead of the rib, so its place in the order
// changes. It must be recognised by what it is, or the lug would be found on another plate.
TEST_F(Objects, WhatIsOnAPlateStaysWithItWhenItsConnectionHasMoreOrFewerThanBefore) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), lug = Beam({50, 0, 2200}, {50, 0, 2300});
    builder.hasRail = builder.hasRib = true;
    const int connection = Connect(post, {beam});
    const Ids_t made = m->GetChildren(connection, DB_PART);  // a plate, a rail, a rib
    ASSERT_EQ(made.size(), 3u);
    const int rib = made[2];
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, rib, lug));
    // Runs the connection twice each time and checks that the rib is still itself: its weld, its
    // profile, its 50 mm from the frame and its phase.
    const auto expectRib = [&](const char* when, size_t parts) {
        for (int run = 0; run < 2; ++run) {
            ASSERT_TRUE(m->RunComponent(connection));
            EXPECT_EQ(m->GetChildren(connection, DB_PART).size(), parts) << when;
            EXPECT_EQ(Read<db_weld_s>(weld.id).main, rib) << when;
            EXPECT_EQ(Read<db_part_s>(rib).profile, "PL10") << when;
            EXPECT_NEAR(Read<db_part_s>(rib).contour.at(0).p.x - Read<db_joint_c_tag>(connection).frame[0].x, 50, 1e-6) << when;
            EXPECT_EQ(Read<db_part_s>(rib).phase, 1) << when;
        }
    };
    Commit();
    const std::string before = Content();
    // A plain DeleteObject counts as no decision of the user: the plate is built again and there
    // are three parts. The next test shows the other way, with DeletionByUser_c.
    ASSERT_TRUE(m->DeleteObject(made[0]) && m->MoveObjects({post}, {-700, 0, 0}));
    expectRib("a plate was deleted, and the post moved", 3);
    Commit();
    // The deletion, the movement and both runs lie in one step, and taking it back must restore
    // the store to the letter.
    ASSERT_EQ(store::Db().Journal().Step(0), 0);
    EXPECT_EQ(Content(), before);
    ASSERT_EQ(store::Db().Journal().Step(1), 0);
    builder.hasRail = false;
    expectRib("without the rail", 2);
    builder.hasRail = true;
    expectRib("with the rail again", 3);
    // Another secondary part changes the frame and the number of parts at once. With that the rib
    // has neither its old position nor its old index.
    db_joint_c_tag moved = Read<db_joint_c_tag>(connection);
    moved.secondaries = {Beam({1500, 0, 2000}, {1500, 5000, 2000})};
    builder.hasRail = false;
    ASSERT_TRUE(objects::Update(moved));
    expectRib("at another beam, without the rail", 2);

    const size_t parts = store::Db().Count(DB_PART);
    store::Db().Journal().SetLogging(false);  // what can't be taken back isn't built twice
    // With logging off there is no step to return to. The deleted plate must still come back, so
    // that the number of parts is as before.
    EXPECT_TRUE(m->DeleteObject(m->GetChildren(connection, DB_PART)[0]) && m->RunComponent(connection));
    store::Db().Journal().SetLogging(true);
    EXPECT_EQ(store::Db().Count(DB_PART), parts);
}

// The user has deleted the rib. The later runs still make it, with more or fewer parts before it,
// and each time it must be taken away again without touching the plate that looks just like it.
TEST_F(Objects, APlateThatTheUserHasDeletedStaysAwayWhenItsConnectionHasMoreOrFewerThanBefore) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    builder.hasRail = builder.hasRib = true;
    const int connection = Connect(post, {beam});
    const Ids_t made = m->GetChildren(connection, DB_PART);  // a plate, a rail, a rib
    ASSERT_EQ(made.size(), 3u);
    {
        // While this object lives, the deletion of what it was given counts as the user's own. It
        // therefore encloses the deletion and nothing else.
        const objects::DeletionByUser_c byUser({made[2]});
        ASSERT_TRUE(m->DeleteObject(made[2]));
    }
    // Moves the post by 100 mm, which makes the connection run, and then compares the profiles of
    // its parts in their order.
    const auto expectParts = [&](const char* when, const std::vector<std::string>& profiles) {
        ASSERT_TRUE(m->MoveObjects({post}, {-100, 0, 0}));
        std::vector<std::string> found;
        for (const int id : m->GetChildren(connection, DB_PART)) {
            found.push_back(Read<db_part_s>(id).profile);
            // Plate and rib have the same profile. Only the distance from the frame tells that it
            // is the plate which is left: 0, and not 50.
            if (found.back() != "PL10") continue;
            EXPECT_NEAR(Read<db_part_s>(id).contour.at(0).p.x, Read<db_joint_c_tag>(connection).frame[0].x, 1e-6) << when;
        }
        EXPECT_EQ(found, profiles) << when;
        // Post and beam, and the parts that are expected: this also finds a rib that was made and
        // then left without a father.
        EXPECT_EQ(store::Db().Count(DB_PART), 2 + profiles.size()) << when;
        EXPECT_TRUE(store::Db().Find(made[0])) << when;
    };
    expectParts("as before", {"PL10", "IPE200"});
    builder.hasRail = false;
    expectParts("without the rail", {"PL10"});
    builder.hasRail = true;
    expectParts("with the rail again", {"PL10", "IPE200"});
    // A run that fails brings back the earlier parts. The deleted rib must not return among them.
    builder.fails = true;
    expectParts("not built", {"PL10", "IPE200"});
    builder.fails = false;
    expectParts("built again", {"PL10", "IPE200"});
}

// As before, but one level deeper: the holder makes two connections, and the user deletes one of
// them whole and one plate of the other. Both decisions must outlast the runs of the outer
// connection.
TEST_F(Objects, WhatTheUserHasDeletedWithinAnotherConnectionStaysAwayToo) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), upper = Beam({0, 0, 2700}, {5000, 0, 2700});
    builder.held = 2;
    builder.hasRib = true;
    const int connection = Connect(post, {beam, upper}, Builder_c::holder);
    const Ids_t inner = m->GetChildren(connection, DB_JOINT);
    ASSERT_EQ(inner.size(), 2u);
    const Ids_t plates = m->GetChildren(inner[1], DB_PART);
    ASSERT_EQ(plates.size(), 2u);
    // One scope for each deletion, so that each object is marked for itself.
    for (const int id : {inner[0], plates[0]}) {
        const objects::DeletionByUser_c byUser({id});
        ASSERT_TRUE(m->DeleteObject(id));
    }
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->MoveObjects({post}, {-100, 0, 0}));
        EXPECT_EQ(m->GetChildren(connection, DB_JOINT), Ids_t{inner[1]});
        EXPECT_EQ(m->GetChildren(inner[1], DB_PART), Ids_t{plates[1]});
        // Post, two beams and the rib that was left in the second connection.
        EXPECT_EQ(store::Db().Count(DB_PART), 3u + 1);
    }
}

// The inner connection is built anew by each run of the outer one. Counting all parts of the model
// shows that no plates of earlier runs are left behind, however the number changes.
TEST_F(Objects, NothingIsLeftOfAConnectionWithinAnotherThatHasMoreOrFewerPlatesOrFails) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    builder.hasRail = builder.hasRib = true;
    const int connection = Connect(post, {beam}, Builder_c::holder);
    ASSERT_EQ(store::Db().Count(DB_PART), 2u + 3);
    const auto expectParts = [&](const char* when, size_t parts) {
        // Twice each time, once after the change and once without one.
        for (int run = 0; run < 2; ++run) {
            ASSERT_TRUE(m->RunComponent(connection));
            const Ids_t inner = m->GetChildren(connection, DB_JOINT);
            ASSERT_EQ(inner.size(), 1u) << when;
            EXPECT_EQ(m->GetChildren(inner[0], DB_PART).size(), parts) << when;
            EXPECT_EQ(store::Db().Count(DB_PART), 2 + parts) << when;
        }
    };
    builder.hasRail = false;
    expectParts("without the rail", 2);
    builder.hasRail = true;
    expectParts("with the rail again", 3);
    // Only the inner connection fails, as the holder returns before `fails` is read. It stays as
    // an object without parts, and there is something to rebuild when the builder works again.
    builder.fails = true;
    expectParts("the inner one fails", 0);
    builder.fails = false;
    expectParts("and is built again", 3);
}

// A weld sits on a rib that belongs to a connection within another. Neither the inner connection
// nor its rib may get another id, whatever else is made before them.
TEST_F(Objects, WhatIsOnAPlateStaysWithItAlsoInAConnectionWithinAnother) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), lug = Beam({50, 0, 2200}, {50, 0, 2300});
    builder.hasRail = builder.hasRib = true;
    const int connection = Connect(post, {beam}, Builder_c::holder), inner = m->GetChildren(connection, DB_JOINT).at(0),
              rib = m->GetChildren(inner, DB_PART).at(2);
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, rib, lug));
    // Both states twice in a row, so that each change is followed by a run in which nothing
    // changes.
    for (const bool hasRail : {false, false, true, true}) {
        builder.hasRail = hasRail;
        ASSERT_TRUE(m->RunComponent(connection));
        EXPECT_EQ(m->GetChildren(inner, DB_PART).size(), hasRail ? 3u : 2u);
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, rib);
        EXPECT_NEAR(Read<db_part_s>(rib).contour.at(0).p.x - Read<db_joint_c_tag>(inner).frame[0].x, 50, 1e-6) << hasRail;
    }
}

// Of two inner connections the first is deleted without the mark of a deletion by the user, so the
// next run makes it again. The weld must stay with the second and not pass to the new one, which
// is built first.
TEST_F(Objects, WhatIsOnAConnectionWithinAnotherStaysWhenTheOneBesideItWasDeleted) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), upper = Beam({0, 0, 2700}, {5000, 0, 2700}),
              lug = Beam({50, 0, 2800}, {50, 0, 2900});
    builder.held = 2;
    const int connection = Connect(post, {beam, upper}, Builder_c::holder);
    const Ids_t inner = m->GetChildren(connection, DB_JOINT);
    ASSERT_EQ(inner.size(), 2u);
    const int plate = m->GetChildren(inner[1], DB_PART).at(0);
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, plate, lug) && m->DeleteObject(inner[0]));
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->RunComponent(connection));
        // The holder and its two connections. In the next line four beams and the lug's like are
        // followed by one plate for each connection.
        EXPECT_EQ(store::Db().Count(DB_JOINT), 1u + 2);
        EXPECT_EQ(store::Db().Count(DB_PART), 4u + 2);
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, plate);
        EXPECT_EQ(m->GetFather(plate), inner[1]);
    }
}

// A plate is cut into three strips, the middle one is deleted and the user's weld sits on an outer
// one. The next run has to make one plate of what is left, also in a mirrored copy and at another
// place.
TEST_F(Objects, OfAPlateInThreeTheNextRunMakesOneAlsoWithoutTheMiddle) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}), lug = Beam({0, 0, 2190}, {0, 0, 2300});
    const int connection = Connect(post, {beam}), plate = m->GetChildren(connection, DB_PART).at(0);
    geometry::SetCurrent(geometry::CoordinateSystem({0, 0, 2000}, {0, 1, 0}, {0, 0, 1}));
    // The plate is 200 high, so the cuts at 180 and 20 leave strips of 20, 160 and 20. The second
    // cut divides the piece that came from the first.
    const int lower = m->SplitByPolygon(plate, {{-50, 180, 0}, {250, 180, 0}}),
              other = m->SplitByPolygon(lower, {{-50, 20, 0}, {250, 20, 0}});
    geometry::SetCurrent({});
    db_weld_s weld;
    ASSERT_TRUE(lower && other);
    // Which of the two pieces is the middle depends on the side that SplitByPolygon gives as the
    // new one. The volume tells: 160 mm of height against 20.
    const bool isMiddle = m->GetMass(lower).volume > m->GetMass(other).volume;
    ASSERT_TRUE(m->CreateWeld(weld, isMiddle ? other : lower, lug) && m->DeleteObject(isMiddle ? lower : other));
    ASSERT_EQ(m->Mirror({post, beam}, MIRROR_COPY, 0, 9000, 0).size(), 2u);
    ASSERT_TRUE(m->MoveObjects({post}, {-700, 0, 0}));
    for (const int id : store::Db().Ids(DB_JOINT)) {
        ASSERT_TRUE(m->RunComponent(id));
        EXPECT_EQ(m->GetChildren(id, DB_PART).size(), 1u);
    }
    EXPECT_EQ(m->GetChildren(connection, DB_PART), Ids_t{plate});
    EXPECT_EQ(Read<db_weld_s>(weld.id).main, plate);
    // Post, beam and plate of both connections and the lug, of which no copy was asked for.
    EXPECT_EQ(store::Db().Count(DB_PART), 4u + 3);
}

// A second connection divides the rail that the first one has made. When the first runs, the rail
// is whole for a moment and then divided again, and the weld on the far piece must find that
// piece.
TEST_F(Objects, WhatIsOnAPartStaysAlsoWhenAnotherConnectionHasDividedIt) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}),
              hanger = Beam({1000, 0, 0}, {1000, 0, 2000}), lug = Beam({3000, 0, 2000}, {3000, 0, 2900});
    db_joint_c_tag joint, divider;
    joint.joint_no = 144;
    divider.joint_no = Builder_c::divider;
    builder.hasRail = true;
    const int connection = m->InsertComponent(joint, post, {beam}, {}), rail = m->GetChildren(connection, DB_PART).at(1);
    // The builder divides the rail at x = 1000, so the first connection has a plate, the rail and
    // the new piece, in this order.
    ASSERT_TRUE(m->InsertComponent(divider, rail, {hanger}, {}));
    ASSERT_EQ(m->GetChildren(connection, DB_PART).size(), 3u);
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, m->GetChildren(connection, DB_PART)[2], lug));
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->RunComponent(connection));
        const Ids_t parts = m->GetChildren(connection, DB_PART);
        ASSERT_EQ(parts.size(), 3u) << "and divides it again";
        ASSERT_EQ(m->GetObjectType(weld.id), DB_WELDING);
        // Compared with the list as it is now: the piece may have another id than before, but the
        // weld must be on it.
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, parts[2]);
    }
}

// The rail is divided three times over, each time with something else done to the pieces. Pieces
// still in line are joined, while one that the user has moved aside stays there as it is, also
// after the connection is gone.
TEST_F(Objects, OfADividedRailWhatWasMovedAwayStaysAndWhatIsInLineIsJoined) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}),
              lug = Beam({3500, 0, 2000}, {3500, 0, 2900});
    builder.hasRail = true;
    const int connection = Connect(post, {beam}), rail = m->GetChildren(connection, DB_PART).at(1);
    const solids::Mass_s whole = m->GetMass(rail);
    // The far cut comes first: the rail keeps its id with the near part, so the second cut at 1000
    // still meets it. The result is the pieces from 3000 on and from 1000 to 3000.
    const auto divide = [&] {
        const int end = m->Split(rail, {3000, 0, 2000});
        return std::pair(end, m->Split(rail, {1000, 0, 2000}));
    };
    db_weld_s weld;
    {
        const auto [end, middle] = divide();
        ASSERT_TRUE(end && middle && m->CreateWeld(weld, end, lug) && m->DeleteObject(middle));
        ASSERT_TRUE(m->RunComponent(connection));
        expectSameMass(m->GetMass(rail), whole, "a gate was closed");
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, rail);
        EXPECT_EQ(m->GetObjectType(end), 0);
    }
    const auto [end, middle] = divide();
    ASSERT_TRUE(end && middle);
    // Shortens the end piece by 100 mm and moves it 800 mm aside. Its mass from then on shows
    // whether a run has restored its length or its place.
    const Vector_c edge[] = {{3900, 0, 2000}, {3900, 1000, 2000}, {3900, 0, 3000}};
    ASSERT_TRUE(m->CreateFitting(end, edge) && m->MoveObjects({end}, {0, 800, 0}));
    const solids::Mass_s apart = m->GetMass(end);
    EXPECT_EQ(Read<db_weld_s>(weld.id).main, end);
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->RunComponent(connection));
        expectSameMass(m->GetMass(rail), whole, "in one piece");
        expectSameMass(m->GetMass(end), apart, "as the user has placed it");
        EXPECT_EQ(m->GetObjectType(middle), 0);
        EXPECT_EQ(Read<db_weld_s>(weld.id).main, end);
    }

    // This time the piece that has the rail's own id is moved away. The rest has to take its place
    // in the connection, and the rib that is switched on changes the number of parts as well.
    const auto [last, second] = divide();
    builder.hasRib = true;
    ASSERT_TRUE(last && second && m->MoveObjects({rail}, {0, -800, 0}));
    const solids::Mass_s first = m->GetMass(rail);
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(m->RunComponent(connection));
        const Ids_t parts = m->GetChildren(connection, DB_PART);
        // The plate, the rest of the rail made whole, and the rib.
        ASSERT_EQ(parts.size(), 3u);
        EXPECT_EQ(std::ranges::count(parts, rail), 0);
        // Of the pieces still in line the one with the lower id is kept and gets the full length.
        expectSameMass(m->GetMass(std::min(last, second)), whole, "in one piece, without the first one");
        expectSameMass(m->GetMass(rail), first, "as the user has placed it");
    }
    // What was moved aside no longer belongs to the connection, so deleting that must not take it
    // along.
    ASSERT_TRUE(m->DeleteObject(connection));
    for (const auto& [part, mass] : {std::pair(end, apart), std::pair(rail, first)})
        expectSameMass(m->GetMass(part), mass, "without the component");
}

// The divided rail is made whole in a run that puts it somewhere else at the same time. Its pieces
// then can't be recognised by their old positions alone.
TEST_F(Objects, ADividedRailIsWholeAgainAlsoWhenItsConnectionStandsElsewhere) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000}),
              other = Beam({1500, 0, 2000}, {1500, 5000, 2000});
    builder.hasRail = true;
    const int connection = Connect(post, {beam}), rail = m->GetChildren(connection, DB_PART).at(1);
    const solids::Mass_s whole = m->GetMass(rail);
    const size_t parts = store::Db().Count(DB_PART);
    // Compares only the number of parts and the volume, because the centre of gravity differs with
    // each place.
    const auto expectWhole = [&](const char* when) {
        EXPECT_EQ(store::Db().Count(DB_PART), parts) << when;
        EXPECT_NEAR(m->GetMass(rail).volume, whole.volume, 1e-7 * whole.volume) << when;
    };
    // Finds the direction of the rail from its centre of gravity, as seen from the frame. So it
    // cuts at 3000 and 1000 mm from the start wherever the rail has got to.
    const auto divide = [&] {
        const Vector_c start = Read<db_joint_c_tag>(connection).frame[0],
                       way = geometry::Normalised(m->GetMass(rail).moment / m->GetMass(rail).volume - start);
        return m->Split(rail, start + way * 3000) && m->Split(rail, start + way * 1000);
    };
    ASSERT_TRUE(divide());
    db_joint_c_tag changed = Read<db_joint_c_tag>(connection);
    changed.secondaries = {other};
    // Nothing calls RunComponent here: Update itself must have the connection built.
    ASSERT_TRUE(objects::Update(changed));
    EXPECT_NEAR(Read<db_joint_c_tag>(connection).frame[0].x, 1500, 200);
    expectWhole("with another secondary part");

    ASSERT_TRUE(divide());
    // The run fails when the other beam moves, so both additional pieces remain. The next good run
    // has to know them still.
    builder.fails = true;
    ASSERT_TRUE(m->MoveObjects({other}, {1500, 0, 0}));
    EXPECT_EQ(store::Db().Count(DB_PART), parts + 2) << "as it was before it failed";
    builder.fails = false;
    ASSERT_TRUE(m->RunComponent(connection));
    expectWhole("after a run that failed");
}

// The cut runs along the beam, so it goes through both pieces when the beam is divided. Both need
// it, and joining must make one of the two again.
TEST_F(Objects, BothPiecesOfABeamThatWasCutAlongStayAsNarrow) {
    const Vector_c strip[] = {{200, 0, 20}, {700, 0, 20}, {200, 1000, 20}};  // picked near the start
    const int beam = Beam({0, 0, 0}, {6000, 0, 0});
    const solids::Mass_s uncut = Together({beam});
    ASSERT_TRUE(m->CreateLineCut(beam, strip));
    const solids::Mass_s whole = Together({beam});
    ASSERT_LT(whole.volume, uncut.volume);
    const int piece = m->Split(beam, {3000, 0, 0});
    ASSERT_TRUE(piece);
    expectSameMass(Together({beam, piece}), whole, "in two");
    ASSERT_EQ(m->Combine(beam, piece), beam);
    expectSameMass(Together({beam}), whole, "in one piece again");
    // Equal masses wouldn't show a cut that is there twice.
    EXPECT_EQ(store::Db().Count(DB_CUT), 1u);
}

// A bent bar has been shortened and sawn along its length by the user, then divided with a gap at
// the joint. The run must close the gap and keep the user's own two cuts.
TEST_F(Objects, AGapInAComponentsBentBarClosesWhenItIsMadeWholeAgain) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    builder.hasHoop = true;
    const int connection = Connect(post, {beam}), hoop = m->GetChildren(connection, DB_PART).at(1);
    const auto fit = [&](int part, double x) {
        const Vector_c plane[] = {{x, 0, 0}, {x, 1000, 0}, {x, 0, 1000}};
        return m->CreateFitting(part, plane);
    };
    const Vector_c lowerHalf[] = {{0, 0, 1980}, {1000, 0, 1980}, {0, 1000, 1980}};
    // These two are made before `whole` is measured and must survive.
    ASSERT_TRUE(fit(hoop, 50) && m->CreateLineCut(hoop, lowerHalf));
    const solids::Mass_s whole = m->GetMass(hoop);
    const int piece = m->Split(hoop, {1000, 0, 2000});
    // The pieces are ended at 990 and 1010, and with that 20 mm are missing.
    ASSERT_TRUE(piece && fit(hoop, 990) && fit(piece, 1010));
    // The two legs have 4000 mm, less the 50 at the start 3950. Without the gap the pieces
    // together must lack just 20 of these; the tolerance is a thousandth.
    EXPECT_NEAR(m->GetMass(hoop).volume + m->GetMass(piece).volume, whole.volume * (1 - 20 / 3950.0), whole.volume / 1000);
    ASSERT_TRUE(m->RunComponent(connection));
    expectSameMass(m->GetMass(hoop), whole, "in one piece");
}

// The connection trims a floor plate along x = 100. Both pieces touch that line, so both must keep
// the cut, also the one that the post doesn't stand on.
TEST_F(Objects, BothPiecesOfAPlateKeepTheCutOfAConnection) {
    db_part_s floor;
    floor.profile = "PL20";
    for (const double joint : {1000.0, 3000.0}) {  // the post is on the one or the other piece
        const int post = Beam({0, 2000, -3000}, {0, 2000, 0}),
                  plate = m->CreatePlate(floor, {{0, 0, 0}, {3000, 0, 0}, {3000, 4000, 0}, {0, 4000, 0}});
        db_joint_c_tag connection;
        connection.joint_no = 144;
        builder.trims = true;
        ASSERT_TRUE(m->InsertComponent(connection, post, {plate}, {}));
        const solids::Mass_s whole = Together({plate});
        // 3000 mm less the 100 of the fitting, by 4000, by 20 of thickness.
        EXPECT_NEAR(whole.volume, 2900.0 * 4000 * 20, 1);
        // The post is at y = 2000. A joint at 1000 leaves it on the upper piece, one at 3000 on
        // the lower.
        const int piece = m->SplitByPolygon(plate, {{-100, joint, 0}, {3100, joint, 0}});
        ASSERT_TRUE(piece);
        expectSameMass(Together({plate, piece}), whole, "in two");
        // InsertComponent has put the id into the local record. The run finds one secondary part,
        // yet must trim both pieces.
        ASSERT_TRUE(m->RunComponent(connection.id));
        expectSameMass(Together({plate, piece}), whole, "built again");
        store::Db().Clear();
    }
}

// The weld of the earlier run joined beam and post to one assembly. When a run makes it another
// kind of weld or none, that must be undone, and done again when the weld returns.
TEST_F(Objects, PartsThatAConnectionNoLongerWeldsInTheShopAreDeliveredApart) {
    const int post = Beam({0, 0, 0}, {0, 0, 3000}), beam = Beam({0, 0, 2000}, {5000, 0, 2000});
    builder.isWeldedInShop = true;
    const int connection = Connect(post, {beam});
    EXPECT_EQ(m->GetMainPart(beam), post);
    // First a weld that doesn't connect the assemblies, then no weld at all.
    for (const std::optional<bool> other : {std::optional(false), std::optional<bool>()}) {
        builder.isWeldedInShop = other;
        ASSERT_TRUE(m->RunComponent(connection));
        EXPECT_EQ(m->GetMainPart(beam), beam);
        builder.isWeldedInShop = true;
        ASSERT_TRUE(m->RunComponent(connection));
        EXPECT_EQ(m->GetMainPart(beam), post);
    }
}

// A bar belongs to the assembly of the part that it lies in. This follows it through a copy,
// another part, none, and a part that becomes added material of another one.
TEST_F(Objects, BarsAndTreatmentsAreListedWithTheirPart) {
    db_part_s concrete;
    concrete.profile = "400*200";
    concrete.material = "C30/37";
    const int beam = m->CreateBeam(concrete, {0, 0, 0}, {5000, 0, 0}), other = m->CreateBeam(concrete, {0, 0, 200}, {5000, 0, 200});
    const auto made = std::make_unique<coRebar_c>();
    ASSERT_TRUE(made->SetFather(beam) && made->SetSize("12") && made->SetGrade("A500HW") &&
                made->SetPolygon(1, {{500, 0, 0}, {4500, 0, 0}}));
    const int bar = made->CreateObject();
    ASSERT_TRUE(bar);
    const auto expectWith = [&](int part, int id, const char* what) { EXPECT_EQ(m->GetAssemblyOf(id), m->GetAssemblyOf(part)) << what; };
    expectWith(beam, m->CopyObjects({bar}, {0, 50, 0}, 1).at(0), "copied alone");
    ASSERT_TRUE(m->AttachRebar(other, bar));
    expectWith(other, bar, "given to another part");
    ASSERT_TRUE(m->DetachRebar(bar));
    // A bar without a part has assembly 0.
    EXPECT_EQ(m->GetAssemblyOf(bar), 0);
    // Attaching makes `other` a piece of the beam. The bar then counts for the beam, though it
    // still lies in the piece.
    ASSERT_TRUE(m->AttachRebar(other, bar) && m->AttachToPart(beam, other));
    expectWith(beam, bar, "on added material");
    ASSERT_TRUE(m->ExplodePart(beam));
    EXPECT_NE(m->GetAssemblyOf(bar), m->GetAssemblyOf(beam));
    EXPECT_EQ(store::Db().Count(DB_ASSEMBLY), 2u);
}

// The lines of a grid are planes of their own. With `magnetic` on, moving one takes along the ends
// of parts and loads that lie on it, except for locked parts, and deleting one changes the grid's
// record.
TEST_F(Objects, GridsKeepTheirPlanesAndDragWhatLiesOnThem) {
    const std::unique_ptr<grdGrid_c> grid(GetCoCreatorInterface()->CreateGrid());
    // 0 and three times 6000 give lines at 0, 6000, 12000 and 18000. With the two of the other
    // direction that makes six planes.
    grid->Record().coordinates[0] = "0 3*6000";
    grid->Record().coordinates[1] = "0 5000";
    grid->Record().labels[0] = "1 2 3 4";
    grid->Record().magnetic = 1;
    ASSERT_TRUE(grid->Insert());
    Ids_t planes;
    for (const GridLine_s& line : grid->GetLines()) planes.push_back(line.plane);
    ASSERT_EQ(planes.size(), 6u);
    EXPECT_EQ(m->GetSubObject(grid->GetId(), 2), planes[1]);
    EXPECT_EQ(Read<db_plane_s>(planes[2]).name, "3");

    const int beam = Beam({6000, 0, 0}, {12000, 0, 0}), elsewhere = Beam({12000, 0, 0}, {12000, 5000, 0}),
              locked = Beam({6000, 0, 0}, {6000, 5000, 0});
    // Both of its ends lie on the plane that will move, so it goes with it as a whole.
    const int along = Beam({6000, 0, 100}, {6000, 5000, 100});
    const auto load = [](int part, std::vector<Vector_c> points) {
        db_load_s line;
        line.type = DB_LINE_LOAD;
        line.part = part;
        line.points = std::move(points);
        return store::Db().Insert(line);
    };
    // The first load belongs to no part and has one end on the plane. The second is tied to the
    // beam that moves: it must go by 500 once, not once for the beam and once for the plane.
    const int onBeam = load(0, {{6000, 0, 0}, {12000, 0, 0}}), attached = load(along, {{6000, 0, 100}, {6000, 5000, 100}});
    db_part_s notch;
    notch.profile = "PL400";
    const int cut = m->CreatePolygonCut(notch, locked, {{6000, 1000, 0}, {6100, 1000, 0}, {6100, 1100, 0}, {6000, 1100, 0}}, 0, 0);
    for (const int id : {elsewhere, locked}) EXPECT_TRUE(m->SetAttribute(id, "OBJECT_LOCKED", 1));
    // The list of refused objects fills up until it is taken. Emptied here, it shows only what the
    // next call has refused.
    productmodel::TakeRefused();
    EXPECT_TRUE(m->MoveObjects({planes[1]}, {500, 0, 0}));
    // `elsewhere` is locked as well but lies on another line, so it isn't named.
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t{locked});
    EXPECT_EQ(At(Read<db_part_s>(locked).start), (Vector_c{6000, 0, 0}));
    // The cut touches the plane, too, yet moving it would change the shape of the locked beam.
    EXPECT_EQ(Read<db_part_s>(cut).contour[0].p, (Vector_c{6000, 1000, 0}));
    EXPECT_EQ(At(Read<db_part_s>(beam).start), (Vector_c{6500, 0, 0}));
    EXPECT_EQ(At(Read<db_part_s>(beam).end), (Vector_c{12000, 0, 0}));
    EXPECT_EQ(Read<db_load_s>(onBeam).points, (std::vector<Vector_c>{{6500, 0, 0}, {12000, 0, 0}}));
    EXPECT_EQ(Read<db_load_s>(attached).points, (std::vector<Vector_c>{{6500, 0, 100}, {6500, 5000, 100}}));

    ASSERT_TRUE(grid->Select(grid->GetId()));
    EXPECT_TRUE(m->DeleteObject(planes[2]));
    // The grid object holds its record from before; it must be read again to show what the
    // deletion of the plane has changed.
    ASSERT_TRUE(grid->Select(grid->GetId()));
    EXPECT_EQ(grid->Record().labels[0], "1 2 4");
    EXPECT_EQ(grid->GetLines().size(), 5u);
    EXPECT_TRUE(m->DeleteObject(grid->GetId()));
    // Planes don't outlive their grid.
    EXPECT_EQ(store::Db().Count(DB_PLANE), 0u);
}

// A beam with fittings, a notch over the joint, bolts and welded parts is divided and joined. What
// hangs on it must go with the right piece and then come back, without doubles.
TEST_F(Objects, PartsAreCutInTwoAndJoined) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}), other = Beam({0, 0, 0}, {0, 5000, 0}),
              bolts = Bolts({beam, other}, {4000, 0, 0}, {4100, 0, 0});
    const Vector_c ends[][3] = {{{200, 0, 0}, {200, 1000, 0}, {200, 0, 1000}}, {{4800, 0, 0}, {4800, 1000, 0}, {4800, 0, 1000}}};
    for (const auto& end : ends) ASSERT_TRUE(m->CreateFitting(beam, end));
    db_part_s notch;
    notch.profile = "PL20";
    // The notch reaches from 1900 to 2100, so the joint at 2000 goes through it and both pieces
    // get a cut.
    ASSERT_TRUE(m->CreatePolygonCut(notch, beam, {{1900, -500, 0}, {2100, -500, 0}, {2100, 0, 0}, {1900, 0, 0}}, 1, 5));
    const int rib = Beam({4500, 0, 0}, {4500, 0, 300}), lug = Beam({4500, 0, 300}, {4500, 0, 400});
    db_weld_s first, second;
    first.connectAssemblies = second.connectAssemblies = 1;
    ASSERT_TRUE(m->CreateWeld(first, beam, rib) && m->CreateWeld(second, rib, lug));
    const int piece = m->Split(beam, {2000, 0, 0});
    ASSERT_TRUE(piece);
    // The rib stands at 4500 and is on the new piece. Its lug touches neither piece and follows
    // only by its weld.
    EXPECT_EQ(m->GetMainPart(rib), piece);
    EXPECT_EQ(m->GetMainPart(lug), piece) << "held by the rib";
    EXPECT_EQ(At(Read<db_part_s>(beam).end), (Vector_c{2000, 0, 0}));
    // The bolts are at 4000, beyond the joint, so they now hold the piece in place of the beam.
    EXPECT_EQ(Read<db_bolt_s>(bolts).parts[0], piece) << "bolts stay where they were";
    // 0 allows joining. The two beams that stand at right angles give a reason other than 0.
    EXPECT_EQ(m->CheckCombine(beam, other), 4);
    EXPECT_EQ(m->CheckCombine(beam, piece), 0);
    EXPECT_EQ(m->Combine(beam, piece), beam);
    EXPECT_EQ(m->GetMainPart(rib), beam);
    EXPECT_EQ(m->GetMainPart(lug), beam);
    EXPECT_EQ(At(Read<db_part_s>(beam).end), (Vector_c{5000, 0, 0}));
    EXPECT_EQ(Read<db_bolt_s>(bolts).parts[0], beam);
    // The ends made by the joint itself are gone, and the fittings at 200 and 4800 are both on the
    // beam again.
    EXPECT_EQ(store::Db().Referrers(beam, DB_FITTING).size(), 2u) << "its outer ends stay fitted";
    EXPECT_EQ(store::Db().Referrers(beam, DB_ANTIMATERIAL).size(), 1u) << "a cut over the joint is one again";
    EXPECT_EQ(m->GetObjectType(piece), 0);

    int twin = 0;
    db_part_s angles = Read<db_part_s>(beam);
    // Twins refer to each other. When one takes in the other, its reference has to be cleared, or
    // it would name a part that no longer exists.
    const int angle = m->CreateTwinProfile(angles, {0, 9000, 0}, {3000, 9000, 0}, 10, 0, twin);
    ASSERT_TRUE(angle && twin);
    EXPECT_EQ(m->Combine(angle, twin), angle) << "which looks like a cut that both have";
    EXPECT_EQ(Read<db_part_s>(angle).twin, 0);
}

// The post cuts the first block at its full length and, after the fitting, the second one at half
// of it. Both cuts have the same section and points, and only the fitting tells that they must not
// be made one.
TEST_F(Objects, PartsThatBecomeOneKeepCutsThatDifferOnlyInWhatEndsThem) {
    const int first = Beam({-500, 0, 0}, {0, 0, 0}, "800*800"), second = Beam({0, 0, 0}, {500, 0, 0}, "800*800"),
              post = Beam({0, -1000, 0}, {0, 1000, 0}, "100*100");
    const Vector_c end[] = {{0, 0, 0}, {100, 0, 0}, {0, 0, 100}};
    ASSERT_TRUE(m->CutPartWithPart(first, post) && m->CreateFitting(post, end) && m->CutPartWithPart(second, post));
    ASSERT_TRUE(m->Combine(first, second));
    EXPECT_EQ(store::Db().Referrers(first, DB_ANTIMATERIAL).size(), 2u);
}

// When two beams become one, a connection between them at the joint loses its purpose, while one
// at an outer end must stay and still trim the beam. A connection with a third part keeps that
// one.
TEST_F(Objects, AConnectionGoesWhereItsBeamsBecomeOneAndStaysAtTheOuterEnd) {
    builder.trims = true;
    const struct {
        double start, joint;
        size_t connections;
        double length;
    } rows[] = {{-5000, 0, 0, 10000}, {0, 2000, 1, 4900}};
    // In the first row the beams meet on the post and become 10000 mm long. In the second they
    // meet at 2000, away from it, and 5000 less the trimmed 100 are left.
    for (const auto& row : rows)
        for (const bool isFirstKept : {true, false}) {
            const int post = Beam({0, 0, 0}, {0, 0, 3000}), first = Beam({row.start, 0, 2000}, {row.joint, 0, 2000}),
                      second = Beam({row.joint, 0, 2000}, {5000, 0, 2000});
            // Post and beams have the same section, so a volume divided by this gives the length
            // in mm.
            const double ofPost = Together({post}).volume / 3000;  // of 1 mm
            db_joint_c_tag joint;
            joint.joint_no = 144;
            // For the joint on the post both beams are secondary parts, otherwise only the one
            // that begins there.
            ASSERT_TRUE(m->InsertComponent(joint, post, row.joint == 0 ? Ids_t{second, first} : Ids_t{first}, {}));
            const int whole = isFirstKept ? m->Combine(first, second) : m->Combine(second, first);
            ASSERT_TRUE(whole);
            EXPECT_NEAR(Together({whole}).volume / ofPost, row.length, 1e-3);
            EXPECT_EQ(store::Db().Count(DB_JOINT), row.connections);
            EXPECT_EQ(store::Db().Count(DB_SCREW), row.connections) << "with its plate and bolts";
            store::Db().Clear();
        }

    const int post = Beam({0, 0, 0}, {0, 0, 3000}), first = Beam({-5000, 0, 2000}, {0, 0, 2000}),
              second = Beam({0, 0, 2000}, {5000, 0, 2000}), brace = Beam({0, 0, 2000}, {0, 5000, 0});
    db_joint_c_tag joint;
    joint.joint_no = 144;
    // The brace runs in another direction and is no part of the joined beam; the connection is
    // left with it alone.
    ASSERT_TRUE(m->InsertComponent(joint, post, {first, second, brace}, {}) && m->Combine(first, second));
    ASSERT_EQ(store::Db().Count(DB_JOINT), 1u);
    EXPECT_EQ(Read<db_joint_c_tag>(store::Db().Ids(DB_JOINT)[0]).secondaries, Ids_t{brace}) << "still has its own";
}

// Plates and tiles are laid to one side of their outline, and that side depends on the outline's
// sense, the work plane and the record's own direction. The loops combine these, and each result
// must have its image and its turned copy in the right place.
TEST_F(Objects, WhatLiesOnOneSideOfItsOutlineIsThereInTheMirrorAndTurnedAsWell) {
    constexpr double skew = 0.3;
    const struct {
        const char* what;
        // The work planes range from plan to a slanting one without any axis along the model's.
        // The one without numbers is the system of the model itself.
        geoTransformation_t workPlane;
    } planes[] = {{"in plan", {}},
                  {"upright along y", geometry::CoordinateSystem({}, {0, 1, 0}, {0, 0, 1})},
                  {"upright along x", geometry::CoordinateSystem({50, 20, 0}, {1, 0, 0}, {0, 0, 1})},
                  {"upright and skew", geometry::CoordinateSystem({50, 20, 0}, {std::cos(skew), std::sin(skew), 0}, {0, 0, 1})},
                  {"askew", geometry::CoordinateSystem({50, 20, 7}, geometry::Normalised({2, 1, 1}), geometry::Normalised({-1, 2, 0}))}};
    // Gives the vertices of a body after `where` has been applied to each, so that the expected
    // places are computed from the original and not from the model's own movement.
    const auto pointsOf = [](int id, const std::function<Vector_c(const Vector_c&)>& where) {
        std::vector<Vector_c> points = solids::GetQueryInterface()->sol_create(id)->vertices;
        std::ranges::transform(points, points.begin(), where);
        return points;
    };
    const auto asIs = [](const Vector_c& p) { return p; };
    const auto inMirror = [](const Vector_c& p) { return Vector_c{p.x, -p.y, p.z}; };
    // A right angle about x: y becomes z, and z becomes -y.
    const auto turned = [](const Vector_c& p) { return Vector_c{p.x, -p.z, p.y}; };
    // Compares the number of vertices as well, so an image can't pass by being only part of the
    // body.
    const auto expectAt = [&](int id, const std::vector<Vector_c>& places, const std::string& what) {
        const std::vector<Vector_c> points = pointsOf(id, asIs);
        EXPECT_EQ(points.size(), places.size()) << what;
        for (const Vector_c& p : points)
            ASSERT_TRUE(std::ranges::any_of(places, [&](const Vector_c& q) { return geometry::Distance(p, q) < 0.01; })) << what;
    };
    for (const auto& [plane, workPlane] : planes)
        for (const bool isDrawnInIt : {true, false})
            for (const int kind : {int(PLATE_CONTOUR), int(PLATE_SLAB), int(PLATE_FOLDED)})
                for (const int side : {1, 2})
                    for (const bool runsBack : {false, true}) {
                        std::vector<Vector_c> corners{{0, 0, 0}, {300, 0, 0}, {200, 150, 0}, {0, 100, 0}};
                        // The same outline the other way round, for which the side must still be
                        // the one that was asked for.
                        if (runsBack) std::ranges::reverse(corners);
                        db_part_s plate;
                        plate.profile = kind == PLATE_FOLDED ? "PL10*80" : "PL10";
                        plate.material = "S235JR";
                        plate.place.depth = plate.place.plane = side;
                        db_surface_s tiles;
                        tiles.kind = 2;
                        tiles.thickness = 5;
                        tiles.depth = side;
                        int id = 0;
                        {
                            const geometry::SystemScope scope(workPlane);
                            // The corners are converted while the inclined plane is still current.
                            // The scope after it then makes the model's own system current, and
                            // the same plate is drawn by global points.
                            if (!isDrawnInIt)
                                for (Vector_c& p : corners) p = geometry::ToGlobal(p);
                            const geometry::SystemScope drawn(isDrawnInIt ? workPlane : geoTransformation_t());
                            id = m->CreatePlate(plate, corners, kind);
                            if (!isDrawnInIt && kind != PLATE_FOLDED) {  // as earlier models have it, also where it tells no side
                                db_part_s earlier = Read<db_part_s>(id);
                                earlier.up = {0, 0, 1};
                                ASSERT_TRUE(store::Db().Update(earlier));
                            }
                            ASSERT_TRUE(id && (kind == PLATE_FOLDED || m->CreateSurface(tiles, id, corners)));
                        }
                        const std::string what = std::string(plane) + " " + std::to_string(kind) + " " + std::to_string(side) +
                                                 (runsBack ? " back" : "") + (isDrawnInIt ? "" : " by global points");
                        // The folded plate has no tiles here, so only its own body is compared.
                        for (const int one : kind == PLATE_FOLDED ? Ids_t{id} : Ids_t{id, tiles.id}) {
                            // A treatment is copied with its plate and isn't named in the result.
                            // It is found as the one that refers to the copied plate.
                            const auto copyOf = [&](int copy) {
                                return one == id ? copy : store::Db().Referrers(copy, DB_SURFACING).at(0);
                            };
                            const std::vector<Vector_c> here = pointsOf(one, asIs), image = pointsOf(one, inMirror);
                            const int copy = m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0);
                            expectAt(copyOf(copy), image, what + " mirrored" + (one == id ? "" : " tiles"));
                            // The image of the image must be the original again, so a side that is
                            // changed only in one direction shows here.
                            expectAt(copyOf(m->Mirror({copy}, MIRROR_COPY, 0, 0, 0).at(0)), here, what + " mirrored twice");
                            expectAt(copyOf(m->RotateCopy({id}, {}, {1, 0, 0}, M_PI / 2).at(0)), pointsOf(one, turned),
                                     what + " turned" + (one == id ? "" : " tiles"));
                        }
                    }
}

// The outline of the treatment begins exactly at a corner of the slab, where the side can't be
// read from the first point alone. Tiles on top and below must lie outside, whichever way the
// outline runs.
TEST_F(Objects, ATreatmentThatBeginsAtACornerOfItsPartLiesOutside) {
    // A turned work plane, so that coordinates of corners are rounded and don't match the model's
    // axes.
    const geometry::SystemScope turned(geometry::CoordinateSystem({3000, 500, 0}, {0.8, 0.6, 0}, {-0.6, 0.8, 0}));
    db_part_s given;
    given.profile = "200";
    given.material = "C30/37";
    std::vector<Vector_c> corners{{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}};
    const int slab = m->CreatePlate(given, corners, PLATE_SLAB);
    for (const double side : {100, -100}) {
        for (Vector_c& p : corners) p.z = side;
        for (const bool isTurnedRound : {false, true}) {
            db_surface_s tiles;
            tiles.kind = 2;
            tiles.thickness = 20;
            tiles.depth = 1;
            ASSERT_TRUE(m->CreateSurface(tiles, slab, corners));
            // The slab is 200 thick with its faces at 100 and -100. Tiles of 20 mm outside have
            // their middle at 110, which is the side times 1.1; inside it would be 90.
            EXPECT_NEAR(Together({tiles.id}).moment.z / Together({tiles.id}).volume, side * 1.1, 1e-3) << isTurnedRound;
            // Turns the sense of the outline but leaves its first corner in place. After the
            // second pass it runs as at the beginning.
            std::ranges::reverse(corners.begin() + 1, corners.end());
        }
    }
    const Ids_t images = m->Mirror({slab}, MIRROR_COPY, 0, 0, 0);
    ASSERT_EQ(images.size(), 1u);
    const Ids_t tiles = store::Db().Referrers(images[0], DB_SURFACING);
    EXPECT_EQ(tiles.size(), 4u);
    for (const int id : tiles) EXPECT_NEAR(std::abs(Together({id}).moment.z / Together({id}).volume), 110, 1e-3);
}

// Divides and joins beams, haunches, slabs, a disc and a bent tube. The volume and the centre of
// the pieces together must be those of the whole, and joining must restore the record's own
// settings.
TEST_F(Objects, PiecesOfAPartAreTogetherWhatItWas) {
    const geoTransformation_t turned =
        geometry::CoordinateSystem({3000, 500, 70}, geometry::Normalised({2, 1, 1}), geometry::Normalised({-1, 2, 0}));
    for (const geoTransformation_t& plane : {geoTransformation_t(), turned}) {
        const geometry::SystemScope workPlane(plane);
        db_part_s given;
        given.profile = "400*200";
        given.material = "C30/37";
        // The ends are shifted by different amounts, so the beam slants against its points. Each
        // piece has to get the offsets for its part of that slope.
        given.place.d1 = {10, 0, 0};
        given.place.d2 = {-20, 30, -200};
        const int beam = m->CreateBeam(given, {0, 0, 0}, {5000, 0, 0});
        db_surface_s paint, atEnd, atSide;
        paint.kind = 1;
        atEnd.face = "b";
        atSide.face = "s2";
        for (db_surface_s* one : {&paint, &atEnd, &atSide}) {
            one->thickness = 10;
            ASSERT_TRUE(m->CreateSurface(*one, beam, {}));
        }
        // The offsets leave the beam close to 5000 mm long, so it has edges over 4000 for the
        // chamfer.
        ASSERT_TRUE(ChamferLongEdge(beam));
        const auto treatments = [] { return store::Db().Ids(DB_SURFACING); };
        const db_part_s before = Read<db_part_s>(beam);
        const solids::Mass_s whole = Together({beam}), treated = Together(treatments());
        const int piece = m->Split(beam, {2000, 0, 0});
        ASSERT_TRUE(piece);
        const Ids_t both{beam, piece};
        // Two new end faces of 400 by 200 are covered 10 mm thick: 2 * 400 * 200 * 10 = 1.6
        // million mm3 more than before.
        EXPECT_NEAR(Together(treatments()).volume, treated.volume + 2 * 400 * 200 * 10, 1e-6 * treated.volume) << "and the joint";
        expectSameMass(Together(both), whole, "in two");
        EXPECT_EQ(m->CheckCombine(beam, piece), 0);
        // A connection between the two pieces. When they become one, it would join the beam with
        // itself, so it has to go with its bolts.
        db_joint_c_tag splice;
        splice.joint_no = 144;
        ASSERT_TRUE(m->InsertComponent(splice, beam, {piece}, {}));
        ASSERT_EQ(m->Combine(beam, piece), beam);
        EXPECT_EQ(store::Db().Count(DB_JOINT) + store::Db().Count(DB_SCREW), 0u) << "nothing joins a beam with itself";
        expectSameMass(Together({beam}), whole, "joined again");
        expectSameMass(Together(treatments()), treated, "its treatments");
        // The offsets of both ends must return to what was given, not only to something that gives
        // the same body.
        for (const auto& [now, then] :
             {std::pair(Read<db_part_s>(beam).place.d1, before.place.d1), {Read<db_part_s>(beam).place.d2, before.place.d2}})
            for (int i = 0; i < 3; ++i) EXPECT_NEAR(now[i], then[i], 1e-5);
        EXPECT_EQ(store::Db().Referrers(beam, DB_CHAMFER).size(), 1u);
        store::Db().Clear();
    }

    // A section that changes evenly along the part has its measures at the joint worked out in
    // proportion. At 2000 of 5000 a height from 300 to 600 is 300 + 300 * 2000 / 5000 = 420, and
    // 200 by 100 going to 100 by 50 is 160 by 80.
    const struct {
        const char *profile, *ofSecond;
        double offset;  // of its start
        int plane, depth;
    } haunches[] = {{"HI300-600-8-12*200", "HI420-600-8-12*200", 0, 0, 0},
                    {"HI300-600-8-12*200", "HI450-600-8-12*200", -1000, 0, 0},
                    {"HI300-600-8-12*200", "HI420-600-8-12*200", 0, 0, 2},
                    {"P200*100-100*50*5", "P160*80-100*50*5", 0, 1, 2}};
    for (const auto& row : haunches) {
        db_part_s given;
        given.profile = row.profile;
        given.material = "S235JR";
        // With the start 1000 mm further back the part is 6000 long and the joint lies 3000 from
        // its start, in the middle: 450 in place of 420.
        given.place.d1[0] = row.offset;
        given.place.plane = row.plane;
        given.place.depth = row.depth;
        const int tapered = m->CreateBeam(given, {0, 0, 0}, {5000, 0, 0});
        const solids::Mass_s haunch = Together({tapered});
        const int deep = m->Split(tapered, {2000, 0, 0});
        ASSERT_TRUE(deep) << row.profile;
        EXPECT_EQ(Read<db_part_s>(deep).profile, row.ofSecond);
        expectSameMass(Together({tapered, deep}), haunch, "a haunch in two");
        EXPECT_EQ(m->CheckCombine(deep, tapered), 0);
        // The second piece is the one kept here, so it must take over the start and the whole
        // range of heights from the first.
        ASSERT_TRUE(m->Combine(deep, tapered));
        expectSameMass(Together({deep}), haunch, "a haunch joined again");
        EXPECT_EQ(Read<db_part_s>(deep).profile, row.profile);
    }

    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    // The slab isn't a rectangle, and it has one chamfer and tiles on both faces and all four
    // sides. The joint runs askew.
    const int field = m->CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {2000, 4000, 0}}, PLATE_SLAB);
    ASSERT_TRUE(ChamferLongEdge(field));
    Ids_t tiles;
    for (const char* face : {"a", "b", "s0", "s1", "s2", "s3"}) {
        db_surface_s tile;
        tile.thickness = 20;
        tile.face = face;
        tiles.push_back(m->CreateSurface(tile, field, {}));
    }
    const solids::Mass_s whole = Together({field}), treated = Together(tiles);
    // The line ends well outside the slab on both sides. The new faces at the joint get no tiles,
    // as the sum below shows.
    const int piece = m->SplitByPolygon(field, {{3500, -100, 0}, {3000, 5000, 0}});
    ASSERT_TRUE(piece);
    expectSameMass(Together({field, piece}), whole, "a slab in two");
    expectSameMass(Together(store::Db().Ids(DB_SURFACING)), treated, "its tiles");

    // Corners 1 and 3 are arc points, which makes a circle with a radius of 500 out of four
    // corners.
    db_part_s disc = slab;
    disc.contour.resize(4);
    disc.contour[1].chamfer = disc.contour[3].chamfer = 4;
    const int round = m->CreatePlate(disc, {{500, 0, 0}, {0, 500, 0}, {-500, 0, 0}, {0, -500, 0}}, PLATE_SLAB);
    const double area = Together({round}).volume;
    const int half = m->SplitByPolygon(round, {{100, -600, 0}, {200, 600, 0}});
    ASSERT_TRUE(half);
    EXPECT_NEAR(Together({round, half}).volume, area, 0.002 * area) << "arcs stay arcs";
    // Both outlines together may have ten corners at most. If the arcs were broken up into chords,
    // there would be far more.
    EXPECT_LE(Read<db_part_s>(round).contour.size() + Read<db_part_s>(half).contour.size(), 10u);

    db_part_s rail, hole;
    rail.profile = "RHS100*60*5";
    hole.profile = "PL20";
    // The hole is in the last leg, at x from 500 to 700, and the joint in the first leg at x =
    // 1000. Told by x alone, the hole would go to the first piece; along the beam it is in the
    // second.
    const int bent = m->CreatePolybeam(rail, {{0, 0, 0}, {3000, 0, 0}, {3000, 2000, 0}, {0, 2000, 0}});
    ASSERT_TRUE(m->CreatePolygonCut(hole, bent, {{500, 1900, 0}, {700, 1900, 0}, {700, 2100, 0}, {500, 2100, 0}}, 1, 5));
    const solids::Mass_s before = Together({bent});
    const int rest = m->Split(bent, {1000, 0, 0});
    ASSERT_TRUE(rest);
    expectSameMass(Together({bent, rest}), before, "a hole in the last leg");
}

// Distances are written as texts, with a star for repetition. Text, positions and text again must
// lead to the same pattern, even where the second text is written differently.
TEST_F(Objects, BoltPositionsAsTextsAndBack) {
    const struct {
        const char *x, *y;
        int shape;
        // Distances lie between bolts, so there is one bolt more than distances: 2*80 gives 3 and
        // 3*60 gives 4, together 12. For shape 2 the first text is the number of bolts on a
        // circle.
        size_t count;
    } rows[] = {{"0", "0", 1, 1}, {"100", "0", 1, 2}, {"2*80", "3*60", 1, 12}, {"50 70", "40", 1, 6}, {"6", "200", 2, 6}};
    for (const auto& row : rows) {
        const std::vector<Vector_c> points = m->MakeBoltPositions(row.x, row.y, row.shape);
        EXPECT_EQ(points.size(), row.count) << row.x << " / " << row.y;
        std::string x, y;
        int shape = 0;
        double offset[2];
        // The texts give only the pattern around its middle. What separates that from the given
        // points comes back in `offset` and has to be added again.
        m->DescribeBoltPositions(points, x, y, shape, offset);
        const std::vector<Vector_c> again = m->MakeBoltPositions(x, y, shape);
        ASSERT_EQ(again.size(), points.size()) << x << " / " << y;
        for (const Vector_c& p : points)
            EXPECT_TRUE(std::ranges::any_of(again,
                                            [&](const Vector_c& q) {
                                                return geometry::Distance(p, q + Vector_c{offset[0], offset[1], 0}) < 1e-6;
                                            }))
                << x << " / " << y;
    }

    const int beam = Beam({0, 0, 0}, {5000, 0, 0});
    db_bolt_s uneven;
    uneven.size = 20;
    uneven.standard = "7990";
    uneven.shape = 1;
    uneven.distX = "100";
    // The uneven distances put the rows at -70, 10 and 70 about their middle, and in the mirror at
    // 70, -10 and -70. An even pattern would look the same from both sides.
    uneven.distY = "80 60";
    ASSERT_TRUE(m->CreateBolts(uneven, {beam}, {0, 0, 0}, {100, 0, 0}) && !m->Mirror({uneven.id}, MIRROR_MOVE, 0, 0, 0).empty());
    const std::unique_ptr<coCommonObject_c> group(GetCoCreatorInterface()->CreateFromObject(uneven.id));
    // Changing the other direction makes the group compute its positions anew. That must not lose
    // the mirroring.
    ASSERT_TRUE(group->SetProperty("proBOLT_GROUP_DISTX", std::string("120")) && group->Modify());
    std::multiset<int> places;
    for (const BoltPlace_s& bolt : m->GetBoltPositions(uneven.id)) places.insert(int(std::lround(bolt.at.y)));
    EXPECT_EQ(places, (std::multiset<int>{-70, -70, -10, -10, 70, 70})) << "still mirrored";
}

// Objects give and take coordinates in the current work plane, while records are global. Reading
// and writing back in a slanted plane must therefore change nothing, not even by rounding.
TEST_F(Objects, AnotherWorkPlaneLeavesRecordsAlone) {
    const int beam = Beam({100, 200, 300}, {5000, 700, 0}), post = Beam({0, 0, 0}, {0, 0, 3000});
    const int bolts = Bolts({beam, post}, {4000, 0, 0}, {4100, 30, 0});
    Commit();
    const std::string before = Content();
    {
        const geometry::SystemScope slanted(
            geometry::CoordinateSystem({123.4, -5, 77}, {std::cos(0.3), std::sin(0.3), 0}, {-std::sin(0.3), std::cos(0.3), 0}));
        for (const int id : store::Db().Ids()) {
            const std::unique_ptr<coCommonObject_c> object(GetCoCreatorInterface()->CreateFromObject(id));
            ASSERT_TRUE(object) << id;
            // Modify without any change still converts all coordinates to the work plane and back.
            EXPECT_TRUE(object->Modify()) << object->GetKindName();
        }
        coBolt_c group;
        ASSERT_TRUE(group.Select(bolts));
        Vector_c a, b;
        EXPECT_TRUE(group.GetPoints(a, b));
        // GetPoints answers in the slanted system, so the result is converted before it is
        // compared with the global point.
        EXPECT_LT(geometry::Distance(geometry::ToGlobal(a), {4000, 0, 0}), 1e-6);
    }
    EXPECT_EQ(Content(), before);
}

// Every property that stands for a field takes a value and gives it back; so does the record.
TEST_F(Objects, PropertiesReadBackWhatWasSet) {
    // Counts the properties that were really set, for the check at the end.
    int tested = 0;
    for (const int type : {DB_PART,        DB_SCREW,          DB_WELDING,    DB_REBAR,     DB_REBAR_SPLICE, DB_ASSEMBLY,
                           DB_RASTER,      DB_PLANE,          DB_LINE,       DB_JOINT,     DB_PARAMETER,    DB_DISTANCE,
                           DB_SURFACING,   DB_CHAMFER,        DB_AREA_LOAD,  DB_LOADGROUP, DB_TASK,         DB_HIERARCHIC_OBJECT,
                           DB_POUR_OBJECT, DB_FOREIGN_OBJECT, DB_SKETCH_ITEM}) {
        const std::unique_ptr<coCommonObject_c> object(objects::ClassOf(type, 0)->make()), copy(objects::ClassOf(type, 0)->make());
        ASSERT_TRUE(object) << type;
        for (const PropertyEntry_s& entry : object->GetProperties()) {
            PropertyValue_s before, value, after;
            if (!object->GetProperty(entry.name, before)) continue;
            // A new value for each kind: whole numbers change between 0 and 1, other numbers grow
            // by 2.5. So the value to be read differs from the one before, and a setter that does
            // nothing is found.
            value.kind = entry.kind;
            value.integer = 1 - before.integer;
            // For whole numbers both fields hold the same value, so it doesn't matter which of
            // them the setter takes.
            value.number = entry.kind == 0 ? value.integer : before.number + 2.5;
            value.text = entry.kind == 2 ? "text" : std::to_string(value.number);
            value.point = {1, 2, 3};
            value.list = {4, 5};
            int status = -1;
            // A property may refuse to be set, but must then say so by this status and not by
            // another one.
            if (!object->SetProperty(entry.name, value, &status)) {  // read only
                EXPECT_EQ(status, PROPERTY_REFUSED) << entry.name;
                continue;
            }
            ++tested;
            ASSERT_TRUE(object->GetProperty(entry.name, after)) << entry.name;
            // Only the field that belongs to the kind is compared with what was set. For the
            // others the value is compared with itself and passes.
            EXPECT_EQ(after.integer, entry.kind == 0 ? value.integer : after.integer) << type << " " << entry.name;
            EXPECT_EQ(after.number, entry.kind == 1 ? value.number : after.number) << type << " " << entry.name;
            EXPECT_EQ(after.text, entry.kind == 2 ? value.text : after.text) << type << " " << entry.name;
            EXPECT_EQ(after.point, entry.kind == 4 ? value.point : after.point) << type << " " << entry.name;
            EXPECT_EQ(after.list, entry.kind == 5 ? value.list : after.list) << type << " " << entry.name;
        }
        int status = 0;
        // A name that doesn't exist has another status than one that can only be read.
        EXPECT_FALSE(object->SetProperty("proNoSuchThing", 1, &status));
        EXPECT_EQ(status, PROPERTY_UNKNOWN);
    }
    // Were all properties refused, the loops would pass without testing anything. This sets a
    // lower limit.
    EXPECT_GT(tested, 150);

    const int beam = Beam({0, 0, 0}, {5000, 0, 0});
    const std::unique_ptr<coCommonObject_c> part(GetCoCreatorInterface()->CreateFromObject(beam));
    // Names are matched without regard to capitals, and one that stands for no field is kept as an
    // attribute of the user's.
    EXPECT_TRUE(part->SetProperty("proprofile", "HEA200") && part->SetProperty("proClass", 7) && part->SetProperty("my comment", "hello"));
    // As texts these are no usable numbers: not finite, too large for a double, or with something
    // after the digits.
    for (const char* number : {"nan", "inf", "1e999", "7 m"}) EXPECT_FALSE(part->SetProperty("proAngle", number)) << number;
    EXPECT_EQ(Read<db_part_s>(beam).profile, "HEA300") << "not before Modify";
    EXPECT_TRUE(part->Modify());
    EXPECT_EQ(Read<db_part_s>(beam).profile, "HEA200");
    EXPECT_EQ(Read<db_part_s>(beam).group, "7");
    std::string comment;
    EXPECT_TRUE(part->GetProperty("my comment", comment));
    EXPECT_EQ(comment, "hello");
    EXPECT_TRUE(m->SetAttribute(beam, "OBJECT_LOCKED", 1));
    // The lock is looked at when the object is written, though it was opened before that. The
    // deletion is refused, too, but the list names the beam once.
    EXPECT_FALSE(part->Modify());
    EXPECT_FALSE(m->DeleteObject(beam));
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t{beam});
}

// The wall turns a corner, and its centre of gravity is about 800 mm beside the first leg. Judged
// by that, both faces of the leg would have their inside in the same direction, and one cover
// would point out of the concrete.
TEST_F(Objects, BarsLieInTheWallAlsoWhereItsMiddleIsBesideIt) {
    db_part_s wall;
    wall.profile = "200*200";
    wall.material = "C30/37";
    const int angled = m->CreatePolybeam(wall, {{0, 0, 0}, {6000, 0, 0}, {6000, -4000, 0}});
    for (const double face : {-100, 100}) {
        const std::unique_ptr<coRebarGroup_c> bars(GetCoCreatorInterface()->CreateRebarGroup(REBAR_GROUP));
        bars->Record().onPlaneOffsets = {30};
        EXPECT_TRUE(bars->SetFather(angled) && bars->SetSize("12") && bars->SetGrade("A500HW") && bars->SetSpacingType(2) &&
                    bars->SetBarCount(2) && bars->SetPolygon(1, {{500, face, -50}, {5000, face, -50}}) &&
                    bars->SetPolygon(2, {{500, face, -50}, {500, face, 50}}));
        bars->CoverFromPicks();
        // 100 less the cover of 30 and half of the diameter of 12 is 64, on whichever side the
        // face lies.
        EXPECT_NEAR(bars->GetBarPolylines(0).at(0).points.at(0).y, face * 0.64, 0.1);
    }
}

// A table of objects and report fields with the values that are expected. It covers plain fields,
// those reached through another object such as the main part, and weights and areas before and
// after cuts.
TEST_F(Objects, AnswerReports) {
    // The post is 3150 mm long, which gives the 3.15 in the weight of the assembly.
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}), post = Beam({5000, 0, -150}, {5000, 0, 3000});
    db_part_s plate, hole;
    plate.profile = "PL20";
    plate.material = "S235JR";
    plate.partNumber.prefix = "P";
    hole.profile = "PL400";
    const int sheet = m->CreatePlate(plate, {{0, 1000, 0}, {300, 1000, 0}, {300, 1200, 0}, {0, 1200, 0}});
    // Takes a corner of 100 by 100 off the sheet of 300 by 200. Net and gross values differ by
    // that, and the centre moves to (60000 * 150 - 10000 * 50) / 50000 = 170.
    ASSERT_TRUE(m->CreatePolygonCut(hole, sheet, {{0, 1000, 0}, {100, 1000, 0}, {100, 1100, 0}, {0, 1100, 0}}));
    const int shortened = m->CreatePlate(plate, {{0, 2000, 0}, {300, 2000, 0}, {300, 2200, 0}, {0, 2200, 0}});
    ASSERT_TRUE(m->CreatePolygonCut(hole, shortened, {{250, 1900, 0}, {400, 1900, 0}, {400, 2300, 0}, {250, 2300, 0}}));
    // A triangle, drawn along its longest side and along another one, is one plate.
    const int triangle = m->CreatePlate(plate, {{0, 3000, 0}, {500, 3000, 0}, {180, 3240, 0}}),
              again = m->CreatePlate(plate, {{0, 4000, 0}, {300, 4000, 0}, {0, 4400, 0}}),
              wider = m->CreatePlate(plate, {{0, 6000, 0}, {300.125 + 1e-7, 6000, 0}, {0, 6400, 0}});
    db_part_s sheetMetal;
    sheetMetal.profile = "PL3*6000";
    sheetMetal.material = "S235JR";
    // The sheet is 6000 wide and bent over 50 + 350 mm, so its width is the longest measure and
    // counts as the length.
    const int flashing = m->CreatePolybeam(sheetMetal, {{0, 20000, 0}, {50, 20000, 0}, {50, 20000, 350}});
    db_part_s tube;
    tube.profile = "PD200*100*8";
    tube.material = "S235JR";
    // The tube narrows from 200 to 100 with a wall of 8. Its mean diameter of 150 gives pi * 142 *
    // 8 * 7.85e-3 = 28.0 kg for each metre.
    const int cone = m->CreateBeam(tube, {0, 9000, 0}, {1000, 9000, 0});
    db_part_s concrete, opening;
    concrete.profile = "500*300";
    concrete.material = "C30/37";
    opening.profile = "PL400";
    const int wall = m->CreateBeam(concrete, {0, 5000, 0}, {2000, 5000, 0});
    // Goes through the full height of the wall from 500 to 1000 and leaves two blocks. The area
    // counts the outline of 1.6 m over 1.5 m and four ends of 0.15 m2.
    ASSERT_TRUE(m->CreatePolygonCut(opening, wall, {{500, 4000, 0}, {1000, 4000, 0}, {1000, 6000, 0}, {500, 6000, 0}}));
    db_weld_s weld;
    weld.connectAssemblies = 1;
    weld.seams[0].size = 5;
    weld.seams[0].type = 10;
    ASSERT_TRUE(m->CreateWeld(weld, beam, post));
    const int bolts = Bolts({beam, post}, {4700, 0, 0}, {4900, 0, 0});

    const std::unique_ptr<coRebarGroup_c> bars(GetCoCreatorInterface()->CreateRebarGroup(REBAR_GROUP));
    EXPECT_TRUE(bars->SetFather(beam) && bars->SetSize("12") && bars->SetGrade("A500HW") && bars->SetSpacingType(2) &&
                bars->SetBarCount(5));
    EXPECT_TRUE(bars->SetPolygon(1, {{0, 0, 0}, {1000, 0, 0}}) && bars->SetPolygon(2, {{0, 0, 0}, {0, 800, 0}}) && bars->Insert());

    InitializeRebarShapeEvaluatorContainer();
    const double sheetWeight = (300 * 200 - 100 * 100) * 20 * 7.85e-6;
    const struct {
        int id;
        const char* name;
        store::Value_t value;
    } rows[] = {
        {beam, "PROFILE", "HEA300"},
        {beam, "LENGTH", 5000.0},
        {beam, "HEIGHT", 290.0},
        {beam, "WEIGHT", 88.3348 * 5},
        {beam, "PROFILE.WEB_THICKNESS", 8.5},
        {beam, "END_X", 5000.0},
        {beam, "BOUNDING_BOX_MAX_Z", 150.0},
        {post, "MAINPART.PROFILE", "HEA300"},
        {post, "ASSEMBLY.MAINPART.ID", beam},
        {post, "ASSEMBLY.WEIGHT", 88.3348 * (5 + 3.15)},
        {sheet, "PROFILE", "PL20*200"},
        {sheet, "PART_POS", "P(?)"},
        {sheet, "WEIGHT_NET", sheetWeight},
        {sheet, "WEIGHT_GROSS", 300 * 200 * 20 * 7.85e-6},
        {wall, "WEIGHT", (2.0 - 0.5) * 0.5 * 0.3 * 2500},  // nobody pours or lifts what is cut out
        {wall, "WEIGHT_GROSS", 2 * 0.5 * 0.3 * 2500},
        {wall, "AREA", (1.6 * 1.5 + 4 * 0.15) * 1e6},  // of two pieces
        {shortened, "LENGTH", 300.0},
        {shortened, "LENGTH_NET", 250.0},
        {triangle, "PROFILE", "PL20*300"},
        {triangle, "LENGTH", 400.0},
        {triangle, "ASSEMBLY.LENGTH", 400.0},
        {flashing, "ASSEMBLY.LENGTH", 6000.0},
        {again, "PROFILE", "PL20*300"},
        {wider, "PROFILE", "PL20*300.12"},  // as one of 300.125
        {again, "LENGTH", 400.0},
        {cone, "PROFILE_WEIGHT", 28.0},  // a tube of 200 would have 37.9
        {sheet, "PROFILE_WEIGHT", 300 * 200 * 20 * 7.85e-6},
        {sheet, "WEIGHT_M", 200 * 20 * 7.85e-3},
        {sheet, "AREA_PGZ", 50000.0},
        {sheet, "AREA_PROJECTION_GXY_NET", 50000.0},
        {sheet, "AREA_PROJECTION_GXY_GROSS", 60000.0},
        {sheet, "COG_X", (60000 * 150 - 10000 * 50) / 50000.0},
        {sheet, "TOP_LEVEL_GLOBAL", 10.0},
        {weld.id, "SIZE1", 5.0},
        {weld.id, "PRIMARY.LENGTH", 5000.0},
        {bolts, "DIAMETER", 20.0},
        {bolts, "SECONDARY_1.ID", post},
        {bars->GetId(), "NUMBER", 5},
        {bars->GetId(), "LENGTH", 1000.0},
        {bars->GetId(), "DIM_A", 1000.0},
        {bars->GetId(), "TOTAL_WEIGHT", 5 * 0.888},
        {bars->GetId(), "PART.PROFILE", "HEA300"},
    };
    for (const auto& row : rows) {
        store::Value_t value;
        ASSERT_TRUE(m->GetReportValue(row.id, row.name, value)) << row.name;
        // The type of the value must fit as well: a whole number where a decimal one is expected
        // would make std::get fail below.
        ASSERT_EQ(value.index(), row.value.index()) << row.name;
        // Decimal numbers may differ by 0.2 per cent, texts and whole numbers must be equal. The
        // small constant lets an expected 0 pass.
        if (const auto* number = std::get_if<double>(&row.value))
            EXPECT_NEAR(std::get<double>(value), *number, std::abs(*number) * 2e-3 + 1e-6) << row.name;
        else
            EXPECT_EQ(value, row.value) << row.name;
    }
    store::Value_t value;
    // An unknown field gives no value, also when it is asked for through another object.
    EXPECT_FALSE(m->GetReportValue(beam, "NO_SUCH_THING", value) || m->GetReportValue(beam, "ASSEMBLY.NO_SUCH_THING", value));

    // The kind of content is asked for separately from the id: a beam has no answer to a question
    // about bolts.
    EXPECT_EQ(GetContentValue("BOLT", beam, "BOLT_STANDARD"), std::nullopt);
    EXPECT_EQ(GetContentValue("BOLT", bolts, "BOLT_STANDARD"), store::Value_t("7990"));
}

// A material may have a density of its own for plates. It applies to a strip drawn as a beam and
// to a contour plate alike, but not to a rolled section.
TEST_F(Objects, WhatIsCutFromSheetsWeighsByTheirDensity) {
    mdbMaterialManager_i& materials = *::catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    // Changes an item of the catalogue and writes it back; the parts made below look it up by its
    // name.
    const auto setDensity = [&](double ofPlates) {
        const auto steel = materials.GetMaterialItem("S235JR");
        return steel->SetDoubleProperty("PLATE_DENSITY", ofPlates) && materials.UpdateMaterialItem(*steel);
    };
    ASSERT_TRUE(setDensity(8000));
    db_part_s part;
    part.profile = "PL20*200";
    part.material = "S235JR";
    const int strip = m->CreateBeam(part, {0, 0, 0}, {1000, 0, 0});
    part.profile = "PL20";
    const int plate = m->CreatePlate(part, {{0, 1000, 0}, {1000, 1000, 0}, {1000, 1200, 0}, {0, 1200, 0}});
    part.profile = "HEA300";
    const int beam = m->CreateBeam(part, {0, 2000, 0}, {1000, 2000, 0});
    // 1000 * 200 * 20 mm is 0.004 m3, times 8000 is 32 kg, for both. The beam keeps its weight by
    // the usual density.
    for (const auto& [id, weight] : {std::pair{strip, 32.0}, {plate, 32.0}, {beam, 88.33}}) {
        store::Value_t value;
        EXPECT_TRUE(m->GetReportValue(id, "WEIGHT", value));
        EXPECT_NEAR(std::get<double>(value), weight, 0.01);
    }
    // The catalogue isn't part of the store that SetUp clears, so the density is set back here.
    EXPECT_TRUE(setDensity(7850));
}

// A weld has no length of its own here: it follows from where the two parts touch. The table goes
// through caps, tubes, copes, notches and laps, with the part of the outline that a welder
// reaches.
TEST_F(Objects, SeamsAreAsLongAsTheOutlineOfWhatTouches) {
    // A square or rectangle given by its middle and half its sides. For z above 0 it stands
    // upright at x; otherwise it lies at the height z, with y as half the side in both directions.
    const auto plate = [&](const char* profile, double x, double y, double z) {  // half as wide and high as told, or lying
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        return m->CreatePlate(part, z > 0 ? std::vector<Vector_c>{{x, -y, -z}, {x, y, -z}, {x, y, z}, {x, -y, z}}
                                          : std::vector<Vector_c>{{x - y, -y, z}, {x + y, -y, z}, {x + y, y, z}, {x - y, y, z}});
    };
    // The heights are chosen so that faces touch: the plate of 20 mm at -100 and the sheet of 2 mm
    // at -89 meet at -90. The plates at 5000 and 5400, each 400 wide, meet edge to edge at 5200.
    const int beam = Beam({0, 0, 0}, {1000, 0, 0}, "PL20*100"), tube = Beam({0, 0, 0}, {1000, 0, 0}, "SHS100*5"),
              pipe = Beam({0, 3000, 0}, {1000, 3000, 0}, "PD114.3*5"), sleeve = Beam({400, 3000, 0}, {600, 3000, 0}, "PD133*8"),
              flat = plate("PL20", 5000, 200, -100), thin = plate("PL2", 5000, 50, -89), equal = plate("PL20", 5400, 200, -100);
    db_part_s collar;
    collar.profile = "PD133*8";
    collar.material = "S235JR";
    // Turned by 45 degrees, the flat facets of the collar no longer lie on those of the pipe,
    // though it is the same contact.
    collar.place.rotationOffset = 45;
    const int turned = m->CreateBeam(collar, {700, 3000, 0}, {900, 3000, 0});
    const int chord = Beam({0, 6000, 0}, {1000, 6000, 0}, "PD168.3*8"), square = Beam({500, 0, 0}, {500, 0, 900}, "SHS60*5"),
              inclined = Beam({500, 0, 0}, {900, 0, 400}, "SHS60*5"), coped = Beam({500, 0, 0}, {900, 0, 400}, "SHS60*5");
    // A branch that was already cut by its chord touches it along the same line as one that runs
    // on inside, and the table expects the same length for both.
    ASSERT_TRUE(m->CutPartWithPart(coped, tube));

    const int column = Beam({0, 0, -1000}, {0, 0, 1000}), joist = Beam({0, 0, 0}, {0, 2000, 0}, "IPE200"),
              notched = Beam({5, 0, 0}, {2000, 0, 0}, "IPE300"), shortened = Beam({-60, 0, 0}, {2000, 0, 0}, "PD114.3*5");
    ASSERT_TRUE(m->CutPartWithPart(joist, column));
    const int askew = Beam({0, 0, 500}, {2000, 400, 500}, "IPE200"), between = Beam({0, 0, 500}, {2000, 0, 500}, "IPE200");
    // The web of the column lies between its flanges, and the cut leaves scrap of the joists
    // there. Only the outer contact counts for the seam.
    for (const int cut : {askew, between}) ASSERT_TRUE(m->CutPartWithPart(cut, column));
    db_part_s cutter;
    cutter.profile = "PL400";
    cutter.material = "S235JR";
    ASSERT_TRUE(m->CreatePolygonCut(cutter, notched, {{-50, 110, 0}, {150, 110, 0}, {150, 400, 0}, {-50, 400, 0}}));
    ASSERT_TRUE(m->CreatePolygonCut(cutter, shortened, {{-100, 0, -200}, {5, 0, -200}, {5, 0, 200}, {-100, 0, 200}}));
    const int post = Beam({0, 0, -100}, {0, 0, 900}, "PL10*200");
    // With `around` the whole outline is expected on the first side and 0 on the second; without
    // it each side has its own length. A plate of 20 by 100 gives 2 * (20 + 100) = 240, and a lap
    // of 80 by 200 gives 2 * 80 + 2 * 200.
    const struct {
        const char* what;
        int main, secondary, around;
        double above, below;
    } cases[] = {{"start, plate as high as the beam", plate("PL10", -5, 50, 50), beam, 1, 240, 0},
                 {"its end", plate("PL10", 1005, 50, 50), beam, 1, 240, 0},
                 {"a wider plate", plate("PL10", 1005, 60, 60), beam, 1, 240, 0},
                 {"nobody welds inside a tube", plate("PL10", 1005, 60, 60), tube, 1, 385.9, 0},
                 {"nor behind a smaller cap", tube, plate("PL10", 1005, 47, 47), 1, 376, 0},
                 {"thin sheet on a plate", flat, thin, 1, 400, 0},
                 {"end to end", flat, equal, 0, 400, 400},
                 {"the other way round", equal, flat, 0, 400, 400},
                 {"sleeve around a tube", pipe, sleeve, 1, 715.2, 0},
                 {"a tube in its sleeve", sleeve, pipe, 1, 715.2, 0},
                 {"turned against it", turned, pipe, 1, 715.2, 0},
                 {"branch from the axis of its chord", tube, square, 1, 225.9, 0},
                 {"the other way round", square, tube, 1, 225.9, 0},
                 {"at 45 degrees", tube, inclined, 1, 273.1, 0},
                 {"coped by it", tube, coped, 1, 273.1, 0},
                 {"as wide as its chord", tube, Beam({500, 0, 0}, {500, 0, 900}, "SHS100*5"), 1, 393.2, 0},
                 {"round on round", chord, Beam({500, 6000, 0}, {500, 6000, 900}, "PD88.9*5"), 1, 281.7, 0},
                 {"thin tubes of one size", Beam({0, 9000, 0}, {1000, 9000, 0}, "PD42.4*2.6"),
                  Beam({500, 9000, 0}, {500, 9000, 900}, "PD42.4*2.6"), 1, 156.3, 0},
                 {"gusset in the slot of a tube", plate("PL10", 1000, 100, 0), tube, 1, 440, 0},
                 {"end plate on a notched beam", plate("PL10", 0, 200, 200), notched, 1, 806.6, 0},
                 {"tube cut back to its end plate", plate("PL10", 0, 200, 200), shortened, 1, 357.6, 0},
                 {"beam cut by its column", column, joist, 1, 766.3, 0},
                 {"and scrap left between the flanges", column, between, 1, 766.3, 0},
                 {"askew", column, askew, 1, 774, 0},
                 {"lapped plates", plate("PL10", 0, 100, -500), plate("PL10", 120, 100, -510), 1, 2 * 80 + 2 * 200, 0},
                 {"lapped crosswise", plate("PL10", 0, 100, -600), plate("PL10", 120, 50, -610), 1, 2 * 30 + 2 * 100, 0},
                 {"lapped, an end on either side", plate("PL10", 0, 100, -700), plate("PL10", 120, 100, -710), 0, 200, 200},
                 {"pad on a plate", plate("PL10", 0, 100, -800), plate("PL10", 10, 50, -810), 1, 400, 0},
                 {"plate that stands upright", plate("PL20", 0, 200, -110), post, 0, 200, 200}};
    for (const auto& [what, main, secondary, around, above, below] : cases) {
        db_weld_s weld;
        weld.around = around;
        // Both sides get a size, so a 0 for the second one in the results comes from the geometry
        // or from `around`, not from a missing seam.
        for (db_seam_s* seam : {&weld.seams[0], &weld.seams[1]}) {
            seam->size = 5;
            seam->type = 10;
        }
        ASSERT_TRUE(m->CreateWeld(weld, main, secondary));
        const auto length = [&](const char* name) { return std::get<double>(GetContentValue("WELD", weld.id, name).value()); };
        EXPECT_NEAR(length("WELD_LENGTH1"), above, 0.1) << what;
        EXPECT_NEAR(length("WELD_LENGTH2"), below, 0.1) << what;
    }
}

// The shell and the pads are made of flat facets that end at different angles, so their faces
// coincide only roughly. The seam must still go all round the pad.
TEST_F(Objects, PadsOnTheShellOfATankAreWeldedAroundWhereverTheirFacetsEnd) {
    constexpr double outer = 1508;
    const auto ring = [&](const char* profile, double radius, double from, double to) {
        const auto at = [&](double degrees) {
            return Vector_c{radius * std::cos(degrees * M_PI / 180), radius * std::sin(degrees * M_PI / 180), 1000};
        };
        // The section is 8 or 10 mm thick and stands upright. At a radius of outer - 4 the shell
        // reaches to 1508 outside, and a pad at outer + 5 begins just there.
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.place.rotation = 1;  // upright
        return m->CreateCurvedBeam(part, at(from), at((from + to) / 2), at(to));
    };
    const int shell = ring("PL8*2000", outer - 4, 0, 180);
    // Start and width in degrees. The odd angles put the ends of the pads between those of the
    // shell's facets.
    for (const auto& [from, degrees] : {std::pair(84.0, 12.0), {20.3, 30.0}, {101.9, 5.0}}) {
        db_weld_s weld;
        weld.around = 1;
        weld.seams[0].size = 5;
        weld.seams[0].type = 10;
        ASSERT_TRUE(m->CreateWeld(weld, shell, ring("PL10*250", outer + 5, from, from + degrees)));
        // The curved side of the pad: for 12 degrees 1508 * 12 * pi / 180 = 316 mm, so with a
        // height of 250 the seam is 2 * (250 + 316) = 1132 mm.
        const double round = outer * degrees * M_PI / 180;
        EXPECT_NEAR(std::get<double>(GetContentValue("WELD", weld.id, "WELD_LENGTH1").value()), 2 * (250 + round), 0.02 * round) << from;
    }
}

// The same fin on the same flange, turned about the vertical axis. The box of the weld must stay
// small around the fin, although the boxes of the parts themselves grow when they stand askew.
TEST_F(Objects, WeldsReachNoFartherWherePartsStandAskew) {
    for (const double angle : {0.0, 17.0, 45.0, 90.0}) {  // a fin of 10 mm on a flange of 200 mm
        const double c = std::cos(angle * M_PI / 180), s = std::sin(angle * M_PI / 180);
        // Turns a point of the sketch by `angle` about z and puts it at x = 1000, so that the
        // contact remains at one place for all four angles.
        const auto at = [&](double x, double y, double z) { return Vector_c{1000 + x * c - y * s, x * s + y * c, z}; };
        db_part_s flange, fin;
        flange.profile = "PL20";
        fin.profile = "PL10";
        flange.material = fin.material = "S235JR";
        flange.place.depth = 2;
        db_weld_s weld;
        ASSERT_TRUE(m->CreateWeld(weld, m->CreatePlate(flange, {at(0, -100, 0), at(0, 100, 0), at(0, 100, 900), at(0, -100, 900)}),
                                  m->CreatePlate(fin, {at(0, 0, 300), at(150, 0, 300), at(150, 0, 500), at(0, 0, 500)})));
        geometry::Extrema_c box;
        // The box is taken along the model's axes. It should be a little wider than the fin of 10
        // mm and about as high as the contact of 200.
        ASSERT_TRUE(m->GetExtrema(weld.id, 3, box));
        EXPECT_NEAR((box.min.x + box.max.x) / 2, 1000, 8) << angle;
        EXPECT_NEAR(box.max.x - box.min.x, 16, 12) << angle;
        EXPECT_NEAR(box.max.y - box.min.y, 16, 12) << angle;
        EXPECT_NEAR(box.max.z - box.min.z, 205, 6) << angle;
    }
}

// The length that is welded in a listing depends on the seams above and below the line, on gaps
// between stitches and on a given number of them. The second half checks on which side of the rib
// a seam lies.
TEST_F(Objects, WeldedLengthsCountWhatIsWelded) {
    db_part_s plate;
    plate.profile = "PL10";
    plate.material = "S235JR";
    // The foot is 10 mm thick with its top at z = 0, where the rib begins. The rib is 1000 long
    // and 10 thick, with its faces at y = 95 and 105.
    const int foot = m->CreatePlate(plate, {{0, 0, -5}, {1000, 0, -5}, {1000, 200, -5}, {0, 200, -5}}),
              rib = m->CreatePlate(plate, {{0, 100, 0}, {1000, 100, 0}, {1000, 100, 80}, {0, 100, 80}});
    db_seam_s none, fillet, stitches, three;
    for (db_seam_s* seam : {&fillet, &stitches, &three}) {
        seam->type = 10;
        seam->size = 5;
    }
    // Stitches of 50 mm every 150 mm begin at 0, 150 and so on to 900: seven of them on 1000 mm,
    // thus 350 on one side and 700 on both. With a given number of three it is 150.
    for (db_seam_s* seam : {&stitches, &three}) {
        seam->length = 50;
        seam->pitch = 150;
    }
    three.increments = 3;
    const struct {
        const char* what;
        int around;
        db_seam_s above, below;
        // All round it is 2 * (1000 + 10) = 2020, with the two ends of the rib included.
        double length;
    } cases[] = {{"both sides", 0, fillet, fillet, 2000},
                 {"only above the line", 0, fillet, none, 1000},
                 {"only below it", 0, none, fillet, 1000},
                 {"around, below the line", 1, none, fillet, 2020},
                 {"stitches on both sides", 0, stitches, stitches, 700},
                 {"around", 1, stitches, stitches, 700},
                 {"as many as told", 0, three, none, 150}};
    for (const auto& [what, around, above, below, length] : cases) {
        db_weld_s weld;
        weld.around = around;
        weld.seams[0] = above;
        weld.seams[1] = below;
        ASSERT_TRUE(m->CreateWeld(weld, foot, rib));
        EXPECT_NEAR(std::get<double>(GetContentValue("WELD", weld.id, "LENGTH").value()), length, 0.1) << what;
    }
    db_weld_s below, drawn;
    below.seams[1] = fillet;
    ASSERT_TRUE(m->CreateWeld(below, foot, rib));
    solids::Mass_s mass;
    EXPECT_TRUE(m->GetMassProperties(below.id, mass));
    // A fillet of 5 mm has a section of 5 * 5 / 2 and is 1000 long. Twice that would mean a seam
    // on the side that has none.
    EXPECT_NEAR(mass.volume, 5 * 5 / 2. * 1000, 1) << "nothing above the line";
    // Remembered because the options are exchanged for a local table in the loop and must be put
    // back.
    common::Option_i* const options = model::options::Instance();
    OptionTable_c aisc;
    aisc.values["QZ_AISC_WELD_MARK"] = "TRUE";
    // The distance of the seam from the middle of the rib, by convention and by the side of the
    // line. Only its sign tells the side.
    double sides[2][2];
    for (const int isAisc : {0, 1})
        for (const int isBelow : {0, 1}) {
            if (isAisc) model::options::SetInstance(&aisc);
            db_weld_s weld;
            weld.seams[isBelow] = fillet;
            ASSERT_TRUE(m->CreateWeld(weld, foot, rib) && m->GetMassProperties(weld.id, mass));
            EXPECT_NEAR(mass.volume, 5 * 5 / 2. * 1000, 1);
            // The rib's middle is at y = 100.
            sides[isAisc][isBelow] = mass.moment.y / mass.volume - 100;
            model::options::SetInstance(options);
        }
    // The two sides mirror each other about the rib, and the other convention exchanges them.
    EXPECT_NEAR(sides[0][0], -sides[0][1], 0.1);
    EXPECT_GT(std::abs(sides[0][0]), 5) << "beside the rib";
    EXPECT_NEAR(sides[1][0], sides[0][1], 0.1) << "the arrow's side is below the line";
    EXPECT_NEAR(sides[1][1], sides[0][0], 0.1);

    drawn.seams[0] = drawn.seams[1] = fillet;
    // Drawn along the face of the rib at y = 95 for 400 mm. Both seams count, which gives 800.
    ASSERT_TRUE(m->CreatePolygonWeld(drawn, foot, rib, {{0, 95, 0}, {400, 95, 0}}));
    EXPECT_NEAR(std::get<double>(GetContentValue("WELD", drawn.id, "LENGTH").value()), 800, 0.1);
}

// The area must be computed from the beam as it is when asked, not as it was when the paint was
// applied.
TEST_F(Objects, TreatmentsAreMeasuredAsTheirPartIsNow) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0});
    db_surface_s paint;
    paint.kind = 1;
    paint.thickness = 1;
    ASSERT_TRUE(m->CreateSurface(paint, beam, {}));
    const auto area = [&] { return std::get<double>(GetContentValue("SURFACING", paint.id, "AREA").value()); };
    const double before = area();
    // Moves the end point itself from 5000 to 10000 without opening the beam or its treatment. The
    // area doubles but for the two end faces, which the tolerance allows for.
    ASSERT_TRUE(objects::PlacePoint(Read<db_part_s>(beam).end, {10000, 0, 0}));
    EXPECT_NEAR(area(), 2 * before, 0.02 * before);
}

// What solids are made of: one of each kind, with the volume that it must have.
TEST_F(Objects, BentBeamsAreAsLongAsTheirCentreLine) {
    // The area of the section. For a body swept along a line the volume is this area times the way
    // of its centre, so dividing by it gives the true length.
    const double flat = 20 * 200;
    for (const double offset : {0.0, 150.0}) {  // of the section from the line by which the beam was drawn
        db_part_s part;
        part.profile = "PL20*200";
        part.material = "S235JR";
        part.place.planeOffset = part.place.depthOffset = offset;
        // One beam follows half a circle, the other has a sharp corner. With the offset of 150 the
        // section runs beside the line that was drawn, and the length must be that of the
        // section's middle.
        const int curved = m->CreateCurvedBeam(part, {0, 2000, 0}, {1000, 3000, 0}, {2000, 2000, 0}),
                  folded = m->CreatePolybeam(part, {{0, 4000, 0}, {1000, 4000, 0}, {1000, 5000, 0}});
        for (const int id : {curved, folded}) {
            const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
            ASSERT_TRUE(solid);
            const double length = solids::GetMass(solid).volume / flat;
            EXPECT_NEAR(m->GetLength(id), length, length * 0.01) << offset;
        }
    }
}

// Lengths and weights in lists for parts that are bent, rounded, lengthened by fittings or have
// something attached. The weight always comes from the stretched length, whichever way the bend
// was given.
TEST_F(Objects, ListsFollowBendsArcsFittingsAndWhatIsAttached) {
    db_part_s bar, round, arc, plate;
    bar.profile = "PL20*200";
    plate.profile = "PL20";
    bar.material = plate.material = "S235JR";
    arc = round = bar;
    // Only the corner settings are given in the record; the positions come with the call that
    // creates the part, so the sizes must match.
    round.contour.resize(3);
    arc.contour.resize(3);
    round.contour[1].chamfer = geometry::CornerRounding;
    round.contour[1].x = 500;
    arc.contour[1].chamfer = geometry::CornerArcPoint;
    db_part_s again = round, disc = plate;
    disc.contour.resize(4);
    disc.contour[1].chamfer = disc.contour[3].chamfer = geometry::CornerArcPoint;

    const std::vector<Vector_c> angle = {{0, 0, 0}, {2000, 0, 0}, {2000, 1500, 0}};
    const int rail = m->CreatePolybeam(round, angle), fitted = m->CreatePolybeam(again, angle),
              half = m->CreatePolybeam(arc, {{0, 0, 0}, {1000, 1000, 0}, {2000, 0, 0}}),
              curved = m->CreateCurvedBeam(bar, {0, 2000, 0}, {1000, 3000, 0}, {2000, 2000, 0}),
              flange = m->CreatePlate(disc, {{400, 300, 0}, {-300, 400, 0}, {-400, -300, 0}, {300, -400, 0}}),
              beam = Beam({0, 0, 900}, {5000, 0, 900}),
              bracket = m->CreatePlate(plate, {{0, 0, 0}, {300, 0, 0}, {300, 0, 200}, {0, 0, 200}});
    // Both planes lie 200 mm beyond the end of their part, so these fittings make it longer.
    const Vector_c beyond[3] = {{2000, 1700, 0}, {2000, 1700, 100}, {2100, 1700, 0}},
                   below[3] = {{2000, 1800, 0}, {2100, 1800, 0}, {2000, 1800, 100}};
    ASSERT_TRUE(m->CreateFitting(fitted, beyond) && m->CreateFitting(curved, below) && m->AttachToPart(beam, bracket));

    // The rounding of 500 takes 500 off either leg and adds a quarter of a circle: 2000 - 500 =
    // 1500, 500 * pi / 2 = 250 * pi, and 1500 - 500 = 1000, together 3285 mm.
    const double perMetre = 20 * 200 * 7.85e-3, bent = 1500 + 250 * M_PI + 1000;
    const struct {
        const char* what;
        int id;
        double length, weight;
    } rows[] = {
        {"a rounded corner", rail, bent, perMetre * bent / 1000},
        {"the same, made longer by a fitting", fitted, bent + 200, perMetre * (bent + 200) / 1000},
        {"half a circle through an arc point", half, 1000 * M_PI, perMetre * M_PI},
        {"a curved beam, made longer by a fitting", curved, 1000 * M_PI + 200, perMetre * (M_PI + 0.2)},
        {"a disc", flange, 1000, M_PI * 500 * 500 * 20 * 7.85e-6},
        {"a beam with a bracket", beam, 5000, 88.3348 * 5 + 300 * 200 * 20 * 7.85e-6},
    };
    for (const auto& row : rows) {
        const auto value = [&](const char* name) { return std::get<double>(GetContentValue("PART", row.id, name).value()); };
        EXPECT_NEAR(value("LENGTH"), row.length, row.length * 1e-4) << row.what;
        // None of these parts has a cut, so the three weights must agree.
        for (const char* weight : {"WEIGHT", "WEIGHT_NET", "WEIGHT_GROSS"})
            EXPECT_NEAR(value(weight), row.weight, row.weight * 3e-3) << row.what << ": " << weight;
    }
    // The bracket is added material now and no longer in the list of parts. Twice the thickness
    // must show in the weight of the beam that carries it.
    db_part_s thicker = Read<db_part_s>(store::Db().Ids(DB_ADDMATERIAL).at(0));
    thicker.profile = "PL40";
    ASSERT_TRUE(store::Db().Update(thicker));
    EXPECT_NEAR(std::get<double>(GetContentValue("PART", beam, "WEIGHT").value()), 88.3348 * 5 + 300 * 200 * 40 * 7.85e-6, 1);
    EXPECT_EQ(GetContentValue("PART", flange, "PROFILE"), store::Value_t("PL20*1000"));
    // The point is 467 mm from the middle, within the radius of 500. Measured square to the
    // nearest line between two corners it is at 373, while that line is at 354.
    const int rim = Bolts({flange}, {330, 330, 0}, {430, 330, 0});
    EXPECT_EQ(m->GetBoltPositions(rim).at(0).parts, 1) << "it goes through the disc beside the lines from corner to corner";
}

// One object of each sort that has a body. The body must be closed, have the volume that follows
// from the given measures, and agree with the properties that are computed without going through
// it here.
TEST_F(Objects, HaveBodies) {
    const double flat = 20 * 200;  // section of the beams
    const auto beam = [&](const Vector_c& a, const Vector_c& b) { return Beam(a, b, "PL20*200"); };
    const auto part = [](const char* profile) {
        db_part_s record;
        record.profile = profile;
        record.material = "S235JR";
        return record;
    };
    db_part_s curved = part("PL20*200"), folded = part("PL20*200"), bent = part("PL20*200"), plate = part("PL20"), slab = part("250"),
              warped = part("PL20*200"), hole = part("PL500"), lump = part("PL20*200"), corner = part("PL20"), slope = part("250");
    // Entries of the contour may carry settings alone, as the points follow in the call. This one
    // raises the top and lowers the underside of the second corner by 30 mm each.
    slope.contour.resize(2);
    slope.contour[1].dz1 = 30;
    slope.contour[1].dz2 = -30;
    warped.warping2 = 30;
    corner.contour.resize(1);
    corner.contour[0].chamfer = 1;
    corner.contour[0].x = corner.contour[0].y = 50;
    const std::vector<Vector_c> square = {{0, 9000, 0}, {300, 9000, 0}, {300, 9200, 0}, {0, 9200, 0}};

    const int fitted = beam({0, 100, 0}, {1000, 100, 0}), sawn = beam({0, 200, 0}, {1000, 200, 0}),
              holed = beam({0, 300, 0}, {1000, 300, 0}), notched = beam({0, 400, 0}, {1000, 400, 0}),
              enlarged = beam({0, 500, 0}, {1000, 500, 0}),
              treated = m->CreatePlate(plate, {{0, 0, 900}, {300, 0, 900}, {300, 200, 900}, {0, 200, 900}});
    // Planes at x = 900 and x = 600. The longer side of the beam is the one that stays, which
    // gives the 900 and 600 in the table.
    const Vector_c end[3] = {{900, 0, 0}, {900, 1, 0}, {900, 0, 1}}, middle[3] = {{600, 0, 0}, {600, 1, 0}, {600, 0, 1}};
    EXPECT_TRUE(m->CreateFitting(fitted, end) && m->CreateLineCut(sawn, middle));
    db_bolt_s screws;
    screws.size = 20;
    screws.hole = 22;
    screws.standard = "7990";
    // One distance means two bolts, hence two holes of 22 mm in the plate of 20.
    screws.distX = "100";
    screws.shape = 1;
    const int bolts = m->CreateBolts(screws, {holed}, {300, 300, 0}, {500, 300, 0});
    EXPECT_TRUE(m->CreatePolygonCut(hole, notched, {{0, 300, 0}, {100, 300, 0}, {100, 500, 0}, {0, 500, 0}}));
    const int extra = m->CreateBeam(lump, {1000, 500, 0}, {1200, 500, 0});
    EXPECT_TRUE(m->AttachToPart(enlarged, extra));
    db_surface_s surface;
    surface.thickness = 5;
    surface.kind = 2;
    const int treatment = m->CreateSurface(surface, treated, {{0, 0, 910}, {100, 0, 910}, {100, 100, 910}, {0, 100, 910}});
    const int foot = beam({0, 700, 0}, {1000, 700, 0}), wall = Beam({500, 700, 10}, {500, 700, 500}, "PL20*100");
    db_weld_s weld;
    weld.around = 1;
    weld.seams[0].size = 6;
    weld.seams[0].type = 10;
    EXPECT_TRUE(m->CreateWeld(weld, foot, wall));
    const auto bar = std::make_unique<coRebar_c>();
    EXPECT_TRUE(bar->SetSize("20") && bar->SetGrade("A500HW") && bar->SetPolygon(1, {{0, 0, 5000}, {1000, 0, 5000}}) && bar->Insert());

    const struct {
        const char* what;
        int id;
        // A share of the expected volume. Exact bodies keep the default; arcs, bends and round
        // bars are made of facets and need more.
        double volume, tolerance = 1e-6;  // 0: any above 0
    } rows[] = {
        {"beam", beam({0, 0, 0}, {1000, 0, 0}), flat * 1000},
        {"upright", beam({0, 0, 0}, {0, 0, 1000}), flat * 1000},
        {"curved beam", m->CreateCurvedBeam(curved, {0, 2000, 0}, {1000, 3000, 0}, {2000, 2000, 0}), flat * 1000 * M_PI, 0.01},
        {"polybeam", m->CreatePolybeam(folded, {{0, 4000, 0}, {1000, 4000, 0}, {1000, 5000, 0}}), flat * 2000, 0.03},
        {"folded plate", m->CreatePlate(bent, {{0, 6000, 0}, {1000, 6000, 0}, {1000, 7000, 0}}, PLATE_FOLDED), flat * 2000, 0.03},
        {"warped beam", m->CreateBeam(warped, {0, 8000, 0}, {1000, 8000, 0}), flat * 1000, 0.02},
        {"plate", m->CreatePlate(plate, square), 300 * 200 * 20.},
        {"chamfered plate", m->CreatePlate(corner, square), (300 * 200 - 50 * 25) * 20.},
        {"slab", m->CreatePlate(slab, square, PLATE_SLAB), 300 * 200 * 250.},
        {"slab with a high corner", m->CreatePlate(slope, square, PLATE_SLAB), 300 * 200 * (250 + 60 / 4.), 0.02},
        {"fitted beam", fitted, flat * 900},
        {"sawn beam", sawn, flat * 600},
        {"beam with holes", holed, flat * 1000 - 2 * M_PI * 11 * 11 * 20, 1e-3},
        {"notched beam", notched, flat * 900},
        {"beam with added material", enlarged, flat * 1200},
        {"bolts", bolts, 0, 0},
        {"weld", weld.id, 0, 0},
        {"bar", bar->GetId(), M_PI * 100 * 1000, 0.15},
        {"treatment", treatment, 100 * 100 * 5.},
    };
    for (const auto& row : rows) {
        ASSERT_TRUE(row.id) << row.what;
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(row.id);
        ASSERT_TRUE(solid) << row.what;
        // A body with a gap in its surface could still yield a plausible volume.
        EXPECT_TRUE(solids::IsClosed(*solid)) << row.what;
        const double volume = solids::GetMass(solid).volume;
        EXPECT_GT(volume, 0) << row.what;
        EXPECT_TRUE(row.tolerance == 0 || std::abs(volume - row.volume) < row.volume * row.tolerance)
            << row.what << ": " << volume << " in place of " << row.volume;
        solids::Mass_s mass;
        EXPECT_TRUE(m->GetMassProperties(row.id, mass)) << row.what;
        expectSameMass(mass, m->GetMass(row.id), row.what);
    }
    // A change of what shapes it shows in the body at once.
    EXPECT_TRUE(m->DeleteObject(bolts));
    // Deleting the bolts fills their holes at once, without the beam being touched.
    EXPECT_NEAR(m->GetMass(holed).volume, flat * 1000, 1);
}

// Masses of plain parts are worked out from the section. This compares them with those of the body
// for all profiles of the catalogue and some that are only given by their measures.
TEST_F(Objects, OfEveryProfileWeighWhatTheirSolidsDo) {  // no solid is built for a plain part
    std::vector<std::string> names = {"PL20*200", "600*300", "D20", "HI300-8-12*200", "HI300-600-8-12*200"};
    for (const auto& [name, kind] : profiles->ListProfiles(0)) names.push_back(name);
    db_part_s part;
    part.material = "S235JR";
    // Rotation, offsets and different shifts at both ends, so that an error in any of them moves
    // the centre of gravity.
    part.place = {1, 3, 2, 15, 20, -35, {10, 20, 30}, {-40, 50, -60}};  // turned, beside its points and askew
    for (const std::string& profile : names) {
        part.profile = profile;
        // Far from the origin and in no axis direction, which also shows the loss of digits in
        // large coordinates.
        const int id = m->CreateBeam(part, {1e5, -2e5, 3000}, {1e5 + 2000, -2e5 + 1500, 4000});
        solids::Mass_s mass;
        if (!id || !m->GetMassProperties(id, mass)) ADD_FAILURE() << profile;
        expectSameMass(mass, m->GetMass(id), profile);
    }
}

// Formulas form a chain: b takes twice the angle of a, and c takes that of b plus one. Changing a
// must reach c, in the right order.
TEST_F(Objects, FormulasFollowWhatTheyUse) {
    const int a = Beam({0, 0, 0}, {5000, 0, 0}), b = Beam({0, 900, 0}, {5000, 900, 0}), c = Beam({0, 1800, 0}, {5000, 1800, 0});
    const std::string ofA = m->GetPropertyReferenceText("proAngle", a), ofB = m->GetPropertyReferenceText("proAngle", b);
    // The formula of c is set first, before b has one. The order in which they are written must
    // not matter.
    EXPECT_TRUE(m->SetEquation(c, 0, "proAngle", "=" + ofB + " + 1") && m->SetEquation(b, 0, "proAngle", "=2 * " + ofA));
    // A formula that can't be read is refused, and the one from before stays, as the next results
    // show.
    EXPECT_FALSE(m->SetEquation(b, 0, "proAngle", "=2 *"));
    const std::unique_ptr<coCommonObject_c> part(GetCoCreatorInterface()->CreateFromObject(a));
    EXPECT_TRUE(part->SetProperty("proAngle", 5.0) && part->Modify());
    // a is 5, so b is 10 and c is 11.
    EXPECT_EQ(Read<db_part_s>(b).warping1, 10);
    EXPECT_EQ(Read<db_part_s>(c).warping1, 11);
    std::string fault;
    // An empty formula removes the one that is there and leaves its last value.
    EXPECT_TRUE(SetFormula(0, b, "proAngle", "", fault));
    EXPECT_TRUE(part->SetProperty("proAngle", 7.0) && part->Modify());
    EXPECT_EQ(Read<db_part_s>(b).warping1, 10);

    // What speaks of a deleted part leaves its value.
    EXPECT_TRUE(m->SetEquation(c, 0, "proAngle", "=" + ofA + " + " + ofB));
    EXPECT_TRUE(m->DeleteObject(b) && part->SetProperty("proAngle", 9.0) && part->Modify());
    // 7 + 10 from the time when both were there. With b deleted, the new angle of 9 must not lead
    // to a value made from half of the formula.
    EXPECT_EQ(Read<db_part_s>(c).warping1, 17);
}

TEST_F(Objects, RulesChooseConnections) {
    // Beams with a thin web take connection 11, others detail 1012; what is at a flange or a column is left alone.
    autoJointRule_t thinWeb;
    thinWeb.property = 18;
    thinWeb.upper = 10;
    thinWeb.text = "DEF";
    autoJointRule_t deflector;
    deflector.property = 3;
    deflector.text = "DEFLECTOR";
    autoJointNode_t named, thin, thick;
    // The nodes form a chain in which the first one whose rules fit decides. No beam here has the
    // name that the first asks for.
    named.rules = &deflector;
    named.next = &thin;
    named.component = 12;
    thin.rules = &thinWeb;
    thin.next = &thick;
    thin.component = 11;
    // This node has no rules and so takes what the others have left.
    thick.component = 1012;
    autoJointRoot_t root;
    root.name = "usual";
    root.branches.resize(1);
    root.branches[0].framing = 1;
    root.branches[0].nodes = &named;
    m->SetRuleTrees(&root, nullptr);
    m->SetAutoSettings({});
    const auto upright = [&](const Vector_c& a, const Vector_c& b, const char* profile) {
        db_part_s part;
        part.profile = profile;
        part.place.rotation = 1;
        return m->CreateBeam(part, a, b);
    };
    // The web of the main beam is 8.5 mm, below the limit of 10, that of the heavy one 20. The
    // column stands under the main beam and must not be taken for a joist.
    const int main = upright({0, 0, 0}, {5000, 0, 0}, "HEA300"), heavy = upright({0, 9000, 0}, {5000, 9000, 0}, "HI300-20-30*300"),
              column = Beam({2000, 0, -9000}, {2000, 0, -200}), side = Beam({2500, 0, 0}, {2500, 3000, 0}),
              other = Beam({2500, 9000, 0}, {2500, 7000, 0});
    const Ids_t made = m->ConnectAutomatically({main, heavy, column, side, other});
    ASSERT_EQ(made.size(), 2u);
    for (const int id : made) {
        const db_joint_c_tag joint = Read<db_joint_c_tag>(id);
        // Told apart by their main part, since nothing is said about the order in which the
        // connections are made.
        EXPECT_EQ(joint.joint_no, joint.main == main ? 11 : 1012);
        EXPECT_EQ(joint.points.size(), joint.main == main ? 0 : 1) << "a detail stands at a point";
        EXPECT_EQ(joint.secondaries, Ids_t{joint.main == main ? side : other});
        EXPECT_EQ(m->GetRuleInfo(joint).group, "usual");
    }
    // The same parts a second time: what has its connection must not get another.
    EXPECT_TRUE(m->ConnectAutomatically({main, heavy, column, side, other}).empty()) << "they are connected";
    // The trees are local to this test, so the model is told to forget them.
    m->SetRuleTrees(nullptr, nullptr);
}

// A rule may ask for the angles and the force at the end of a beam. They must be those at the
// support, whichever way the beam was drawn.
TEST_F(Objects, RulesMeasureHowABeamMeetsItsSupport) {
    const auto bar = [&](const Vector_c& a, const Vector_c& b, int rotation) {
        db_part_s part;
        part.profile = "HEA300";
        part.place.rotation = rotation;
        return m->CreateBeam(part, a, b);
    };
    // A rise of 500 over 5000 mm, about 5.7 degrees.
    const double slope = std::atan(0.1) * 180 / M_PI;
    const struct {
        Vector_c at, to;
        double skew, slope;
    } beams[] = {{{0, 0, 3000}, {5000, 0, 3000}, 0, 0},
                 {{0, 0, 3000}, {4000, 3000, 3000}, 36.87, 0},
                 {{0, 0, 3000}, {5000, 0, 3500}, 0, slope},
                 {{5000, 0, 3500}, {0, 0, 3000}, 0, slope}};
    for (const auto& [from, to, skew, rise] : beams) {
        const int column = bar({0, 0, 0}, {0, 0, 4000}, 1), beam = bar(from, to, 1);
        // The force is set at the end that meets the column, which is the start for beams drawn
        // from x = 0 and the end for the last one. It is negative, and the result is compared
        // without the sign.
        m->SetAttribute(beam, from.x == 0 ? "AD_start_axial" : "AD_end_axial", -5000.0);
        const auto meeting = objects::FindMeeting(column, {beam});
        ASSERT_TRUE(meeting);
        const objects::EndValues_s end = objects::EndValues(*meeting);
        // For the second beam the skew is the angle whose tangent is 3000 / 4000, thus 36.87
        // degrees. The fourth runs downwards as drawn but has the same rising slope as the third.
        EXPECT_NEAR(end.skew, skew, 0.01);
        EXPECT_NEAR(end.slope, rise, 0.01);
        EXPECT_NEAR(end.cant, 0, 0.01);
        EXPECT_EQ(end.axial, 5000);
        m->DeleteObject(column);
        m->DeleteObject(beam);
    }
}

// Slabs cast in place that touch form one pour. Breaks divide it, and taking them away unites it
// again; the concrete must add up and the user's number must survive.
TEST_F(Objects, PoursFormWhereConcreteTouches) {
    db_part_s slab;
    slab.profile = "250";
    slab.material = "C25/30";
    slab.castUnitType = 1;
    const auto field = [&](double x) {
        return m->CreatePlate(slab, {{x, 0, 0}, {x + 4000, 0, 0}, {x + 4000, 3000, 0}, {x, 3000, 0}}, PLATE_SLAB);
    };
    // The first two meet at x = 4000 and make one pour, the third stands apart and makes its own.
    const int a = field(0), b = field(4000), far = field(20000);
    m->UpdatePours(0);
    const int pour = m->GetPourAt(a, {100, 100, 0});
    db_pour_s given = Read<db_pour_s>(pour);
    given.number = "7";
    ASSERT_TRUE(store::Db().Update(given));
    EXPECT_EQ(m->GetPourMembers(pour), (Ids_t{a, b}));
    EXPECT_NE(m->GetPourAt(far, {20100, 100, 0}), pour);

    // A break across the first field: three pieces of concrete, and nothing is lost.
    const auto across = std::make_unique<coPourBreak_c>();
    // The break crosses the first field at x = 1000. Its outline has a corner pointing inwards, so
    // it mustn't be taken for a convex one.
    across->Record().vertices = {{1000, -100, -500}, {1000, 1500, -400}, {1000, 3100, -500}, {1000, 3100, 500}, {1000, -100, 500}};
    across->Record().faces = {{{0, 1, 2, 3, 4}}};  // its second corner points inwards
    ASSERT_TRUE(across->Insert());
    m->UpdatePours(across->GetId());
    EXPECT_EQ(store::Db().Count(DB_POUR_OBJECT), 3u);
    double volume = 0;
    for (const int id : store::Db().Ids(DB_POUR_OBJECT)) volume += m->GetMass(id).volume;
    // Three fields of 4000 by 3000 by 250: the break itself takes no concrete away.
    EXPECT_NEAR(volume, 3 * 4000. * 3000 * 250, 1e4);
    EXPECT_NE(m->GetPourAt(a, {100, 100, 0}), m->GetPourAt(a, {3000, 100, 0}));
    EXPECT_EQ(Read<db_pour_s>(pour).number, "7") << "one half keeps it";
    geometry::Extrema_c box;
    EXPECT_TRUE(m->GetExtrema(m->GetPourAt(a, {100, 100, 0}), 3, box));
    EXPECT_NEAR(box.max.x, 1000, 0.01) << "up to the break";
    EXPECT_TRUE(across->Delete());
    m->UpdatePours(0);
    EXPECT_EQ(Read<db_pour_s>(m->GetPourAt(a, {100, 100, 0})).number, "7");
    EXPECT_EQ(store::Db().Count(DB_POUR_OBJECT), 2u);

    // Drawn in an elevation: a level one through the middle of the slab.
    const auto level = std::make_unique<coPourBreak_c>();
    EXPECT_TRUE(m->GetExtrema(a, 3, box));
    const double middle = (box.min.z + box.max.z) / 2;
    // The break is drawn as a short level line, and this is the direction in which it extends. It
    // has to be set before the points are given.
    level->SetDepthDirection({0, 1, 0});
    ASSERT_TRUE(level->SetInput(0, Ids_t{a}) && level->SetInput(1, {{1000, -500, middle}, {2000, -500, middle}}));
    ASSERT_TRUE(level->Insert());
    m->UpdatePours(level->GetId());
    EXPECT_TRUE(m->GetExtrema(m->GetPourAt(a, {100, 100, box.min.z + 10}), 3, box));
    EXPECT_NEAR(box.max.z, middle, 0.01);

    // Two side by side make three pours of a slab, none of them empty.
    const size_t before = store::Db().Count(DB_POUR_OBJECT);
    // Both lie in the third field, which reaches from 20000 to 24000. The second break divides
    // only the piece in which it lies, so two pours are added and not three.
    for (const double x : {21000., 22000.}) {
        const auto one = std::make_unique<coPourBreak_c>();
        one->Record().vertices = {{x, -100, -500}, {x, 3100, -500}, {x, 3100, 500}, {x, -100, 500}};
        one->Record().faces = {{{0, 1, 2, 3}}};
        ASSERT_TRUE(one->Insert());
        m->UpdatePours(one->GetId());
    }
    EXPECT_EQ(store::Db().Count(DB_POUR_OBJECT), before + 2);
}

// Moves ends and corners by their handles, divides plates and treatments by drawn lines, and
// checks how groups of objects change when members are grouped again.
TEST_F(Objects, AreHeldByTheirHandles) {
    db_part_s plate;
    plate.profile = "PL20";
    const int beam = Beam({0, 0, 0}, {5000, 0, 0}),
              sheet = m->CreatePlate(plate, {{0, 1000, 0}, {300, 1000, 0}, {300, 1200, 0}, {0, 1200, 0}});
    // Handles are asked for by the number of the point, 2 for the end. Numbers that don't exist
    // are refused, as the last call of this part shows.
    EXPECT_TRUE(m->MoveSubObject(beam, m->GetHandleNumber(beam, 2), 0, {1000, 0, 0}));
    EXPECT_EQ(At(Read<db_part_s>(beam).end), (Vector_c{6000, 0, 0}));
    EXPECT_TRUE(m->MoveSubObject(sheet, m->GetCornerNumbers(sheet).at(2) + 1, 0, {100, 100, 0}));
    EXPECT_EQ(Read<db_part_s>(sheet).contour[2].p, (Vector_c{400, 1300, 0}));
    EXPECT_FALSE(m->MoveSubObject(beam, 99, 0, {1, 0, 0}));

    // A plate in two, by a line across it: its bolts and cuts stay where they are.
    const int below = Beam({0, 1050, -100}, {300, 1050, -100}), bolts = Bolts({sheet, below}, {50, 1050, 0}, {150, 1050, 0});
    db_part_s hole;
    hole.profile = "PL20";
    ASSERT_TRUE(m->CreatePolygonCut(hole, sheet, {{200, 1020, 0}, {250, 1020, 0}, {250, 1060, 0}}, 1, 5));
    const int piece = m->SplitByPolygon(sheet, {{-10, 1100, 0}, {500, 1100, 0}});
    ASSERT_TRUE(piece);
    store::Value_t one, other;
    EXPECT_TRUE(m->GetReportValue(sheet, "VOLUME_NET", one) && m->GetReportValue(piece, "VOLUME_NET", other));
    // The moved corner makes the sheet 85000 mm2 large. The triangle takes 50 * 40 / 2 = 1000 and
    // the bolt hole of 20 mm about 312, and the thickness is 20.
    EXPECT_NEAR(std::get<double>(one) + std::get<double>(other), (85000 - 1000 - 312) * 20, 50) << "less a cut and a bolt hole";
    // Bolts and cut are both below y = 1100, on the side that has become the new piece.
    EXPECT_EQ(Read<db_bolt_s>(bolts).parts[0], piece);
    EXPECT_EQ(Read<db_part_s>(hole.id).part, piece);

    // A line that comes and goes through one edge takes a piece out of it; treatments are divided as plates are.
    db_surface_s paint;
    ASSERT_TRUE(m->CreateSurface(paint, beam, {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}));
    for (const bool turned : {false, true}) {
        // The line enters and leaves through the edge y = 0. It takes out a rectangle of four
        // corners and leaves a notch that gives the outline four more, so 8 after the first and 12
        // after the second.
        std::vector<Vector_c> line{{200, -100, 0}, {200, 300, 0}, {400, 300, 0}, {400, -100, 0}};
        // The second line runs from right to left, since the result must not depend on the
        // direction.
        if (turned) line = {{900, -100, 0}, {900, 300, 0}, {600, 300, 0}, {600, -100, 0}};
        const int out = m->SplitByPolygon(paint.id, line);
        ASSERT_TRUE(out);
        EXPECT_EQ(Read<db_surface_s>(out).contour.size(), 4u);
        EXPECT_EQ(Read<db_surface_s>(paint.id).contour.size(), turned ? 12u : 8u);
    }

    // Grouped objects go together.
    const int friendly = Beam({0, 9000, 0}, {5000, 9000, 0});
    EXPECT_TRUE(m->GroupObjects({beam, friendly}));
    EXPECT_EQ(m->MapSelection({beam}), (Ids_t{beam, friendly}));
    EXPECT_TRUE(m->ReleaseGroup({friendly, beam}));
    EXPECT_EQ(m->MapSelection({beam}), Ids_t{beam});
    const int left = Beam({0, 9500, 0}, {5000, 9500, 0});
    // Each new group takes its members out of the old ones. The first contained `left`, which must
    // not return when the other two are grouped again.
    for (const Ids_t& group : {Ids_t{beam, left}, Ids_t{friendly, beam}, Ids_t{beam, friendly}}) ASSERT_TRUE(m->GroupObjects(group));
    EXPECT_EQ(m->MapSelection({beam}), (Ids_t{beam, friendly})) << "who was left behind doesn't come back";
}

// Four equal bars become a group, which is divided, joined and dissolved. Number, length and the
// user's comment must be right at each step.
TEST_F(Objects, BarsAreGroupedAndDivided) {
    const int beam = Beam({0, 0, 0}, {5000, 0, 0});
    Ids_t bars;
    for (int i = 0; i < 4; ++i) {
        const auto bar = std::make_unique<coRebar_c>();
        EXPECT_TRUE(bar->SetFather(beam) && bar->SetSize("12") && bar->SetGrade("A500HW") &&
                    bar->SetPolygon(1, {{0, i * 100., 0}, {4000, i * 100., 0}}));
        bars.push_back(bar->CreateObject());
        EXPECT_TRUE(m->SetAttribute(bars.back(), "comment", "by crane"));
    }
    // Gives the number of bars and the length of one, and checks on the way that the comment is
    // still there.
    const auto length = [&](int id) {
        std::string comment;
        EXPECT_TRUE(m->GetAttribute(id, "comment", comment) && comment == "by crane") << id;
        store::Value_t number, each;
        EXPECT_TRUE(m->GetReportValue(id, "NUMBER", number) && m->GetReportValue(id, "LENGTH", each)) << id;
        return std::pair(std::get<int32_t>(number), std::round(std::get<double>(each)));
    };
    int group = 0;
    ASSERT_TRUE(m->CreateRebarGroup(bars, group));
    EXPECT_EQ(length(group), std::pair(4, 4000.));
    EXPECT_EQ(store::Db().Count(DB_REBAR), 1u);
    ASSERT_TRUE(m->SetSequenceNumber({"delivery", group, 7}, false));
    const int rest = m->SplitRebar(group, {1500, -100, 0}, {1500, 1000, 0});
    int running = 0;
    EXPECT_FALSE(m->GetAttribute(rest, "delivery", running)) << "a running number belongs to one object";
    ASSERT_TRUE(rest);
    // The cut is at 1500 of 4000 and goes through all four bars, so both groups still have four.
    EXPECT_EQ(length(group), std::pair(4, 1500.));
    EXPECT_EQ(length(rest), std::pair(4, 2500.));
    EXPECT_EQ(m->CombineRebars(group, rest), group);
    EXPECT_EQ(length(group), std::pair(4, 4000.));
    Ids_t single;
    EXPECT_TRUE(m->UngroupRebars(group, single));
    EXPECT_EQ(single.size(), 4u);
    for (const int id : single) EXPECT_EQ(length(id), std::pair(1, 4000.));
    EXPECT_EQ(m->GetRebars(beam).size(), 4u);
}

// Dividing and joining groups must give back exactly the same bars, in either order of the
// arguments. Splices have to follow the end at which they are.
TEST_F(Objects, DividedBarsAreCombinedAgainAndKeepTheirSplices) {
    // Sums up groups in a text: number of bars, total length and box. One comparison then shows a
    // bar too many, a wrong offset or a changed end.
    const auto shape = [](const Ids_t& ids) {
        std::string text;
        for (const int id : ids) {
            const std::vector<BarLine_s> lines = std::unique_ptr<coRebar_c>(GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines();
            double length = 0;
            geometry::Extrema_c box;
            for (const BarLine_s& line : lines)
                for (size_t i = 0; i < line.points.size(); ++i) {
                    box.Add(line.points[i]);
                    length += i ? geometry::Distance(line.points[i - 1], line.points[i]) : 0;
                }
            text += tools::FormatText("%zu: %.0f, x %.0f to %.0f, z %.0f to %.0f; ", lines.size(), length, box.min.x, box.max.x, box.min.z,
                                      box.max.z);
        }
        return text;
    };
    const auto make = [](int count, double from, double to, double low, double high) {
        const std::unique_ptr<coRebarGroup_c> bars(GetCoCreatorInterface()->CreateRebarGroup(1));
        bars->SetSize("10");
        bars->SetGrade("A500HW");
        bars->SetFromPlaneOffset(20);
        bars->SetSecondFromPlaneOffset(20);
        bars->SetPolygon(1, {{from, 0, low}, {to, 0, low}});
        bars->SetPolygon(2, {{from, 0, low}, {from, 0, high}});
        bars->SetSpacingType(2);
        bars->SetBarCount(count);
        bars->SetOnPlaneOffsets({25});
        bars->SetStartOffset(30);
        bars->SetEndOffset(40);
        return bars->CreateObject();
    };
    int wall = make(11, 0, 6000, 0, 1050);
    const std::string whole = shape({wall});
    // Each bar is 6000 - 30 - 40 = 5930 long, eleven of them 65230. Upwards they lie 20 + 5 = 25
    // mm inside 0 and 1050, so from 25 to 1025.
    EXPECT_EQ(whole, "11: 65230, x 30 to 5960, z 25 to 1025; ");
    // Across the bars each is cut, along them the row is divided. Either way the parts are joined
    // once with the first and once with the rest as the one to be kept.
    for (const bool isAcross : {true, false})
        for (const bool isFirst : {true, false}) {  // combined with the other one, or the other one with it
            const int rest =
                isAcross ? m->SplitRebar(wall, {4000, -50, 0}, {4000, -50, 1000}) : m->SplitRebar(wall, {0, -50, 700}, {6000, -50, 700});
            ASSERT_TRUE(rest);
            EXPECT_NE(shape({wall}), whole);
            wall = isFirst ? m->CombineRebars(wall, rest) : m->CombineRebars(rest, wall);
            ASSERT_EQ(shape({wall}), whole) << isAcross << isFirst;
        }
    // Rows that don't fit together, bars side by side: refused, and nothing is lost.
    const int unlike = make(6, 6000, 9000, 0, 1050), beside = make(11, 0, 5000, 2000, 3050);
    const std::string before = shape({wall, unlike, beside});
    EXPECT_FALSE(m->CombineRebars(wall, unlike));
    EXPECT_FALSE(m->CombineRebars(wall, beside));
    EXPECT_EQ(shape({wall, unlike, beside}), before);

    // Splices stay at the end where they are.
    const int next = make(11, 6000, 9000, 0, 1050);
    db_splice_s lap;
    lap.first = wall;
    lap.second = next;
    ASSERT_TRUE(store::Db().Insert(lap));
    const int far = m->SplitRebar(wall, {4000, -50, 0}, {4000, -50, 1000});
    // The lap is at x = 6000, the end that now belongs to the piece beyond the cut.
    EXPECT_EQ(Read<db_splice_s>(lap.id).first, far);
    EXPECT_EQ(m->CombineRebars(wall, far), wall);
    EXPECT_EQ(Read<db_splice_s>(lap.id).first, wall);
    EXPECT_EQ(m->CombineRebars(wall, next), wall);
    // Joining the two spliced groups leaves bars without a lap, so the splice has nothing to refer
    // to.
    EXPECT_FALSE(store::Db().Find(lap.id));
}

// Bars that come out of a group must be equal to single ones made with the same shape, or they
// would get another mark. Straight bars and stirrups are tried, with a hook and with the concrete
// on either side.
TEST_F(Objects, BarsOfADissolvedGroupKeepTheirMark) {
    const std::vector<Vector_c> straight{{0, 0, 0}, {4000, 0, 0}}, stirrup{{0, 0, 0}, {0, 300, 0}, {0, 300, 500}, {0, 0, 500}, {0, 0, 0}};
    for (const std::vector<Vector_c>& shape : {straight, stirrup})
        for (const double inside : {0., 150.}) {
            const std::unique_ptr<coRebarGroup_c> group(GetCoCreatorInterface()->CreateRebarGroup(1));
            group->SetSize("12");
            group->SetGrade("A500HW");
            group->SetOnPlaneOffsets({25});
            group->SetFromPlaneOffset(60);
            group->SetBendingRadii({24});
            group->SetStartHook({4, 135, 24, 100});
            group->SetStartOffset(30);
            group->SetPolygon(1, shape);
            group->SetPolygon(2, {{0, 0, 0}, shape == straight ? Vector_c{0, 900, 0} : Vector_c{4000, 0, 0}});
            group->SetSpacingType(2);
            group->SetBarCount(3);
            group->Record().inside = {inside, inside, inside};
            const int id = group->CreateObject(), copy = m->CopyObjects({id}, {0, 0, 5000}, 1).at(0);
            const std::vector<BarLine_s> before = group->GetBarPolylines();
            // A copy of the group is turned into a single bar by hand. It serves as the pattern
            // with which the dissolved ones are compared.
            db_rebar_s oneOfThem = Read<db_rebar_s>(copy);
            oneOfThem.kind = REBAR_SINGLE;
            oneOfThem.spacings = {1};
            ASSERT_TRUE(store::Db().Update(oneOfThem));
            Ids_t single;
            ASSERT_TRUE(m->UngroupRebars(id, single) && single.size() == 3);
            for (size_t i = 0; i < single.size(); ++i) {
                const std::unique_ptr<coRebar_c> bar(GetCoCreatorInterface()->OpenRebar(single[i]));
                const std::vector<Vector_c> points = bar->GetBarPolylines().at(0).points;
                ASSERT_EQ(points.size(), before[i].points.size());
                // Each bar must also lie where it lay in the group, hook and covers included.
                for (size_t p = 0; p < points.size(); ++p) EXPECT_LT(geometry::Distance(points[p], before[i].points[p]), 0.1) << i;
                constexpr int otherSpacings = 0x200;  // the last thing that is compared
                EXPECT_EQ(m->CompareRebars({}, single[i], copy), otherSpacings) << shape.size() << inside;
            }
        }
}

// The first strand has no bond for 500 mm at the start and 800 at the end. It is still a strand of
// 6000 mm, and lists must say so for the group, each strand and the single bars.
TEST_F(Objects, StrandsAreWholeInListsAlsoWhereTheyHaveNoBond) {
    coRebarStrand_c strands;
    ASSERT_TRUE(strands.SetSize("12") && strands.SetGrade("A500HW") && strands.SetPolygon(1, {{0, 0, 0}, {0, 100, 0}}) &&
                strands.SetPolygon(2, {{0, 0, 0}, {6000, 0, 0}}) && strands.SetUnbonding({{1, 500, 0, 0, 800}}));
    const int id = strands.CreateObject();
    const auto length = [&](int one, int strand = 0) {
        const auto value = GetContentValue("REBAR", one, "LENGTH", strand);
        return value ? std::get<double>(*value) : 0;
    };
    for (const int strand : {0, 1, 2}) EXPECT_NEAR(length(id, strand), 6000, 0.1) << strand;
    Ids_t single;
    ASSERT_TRUE(m->UngroupRebars(id, single));
    ASSERT_EQ(single.size(), 2u);
    EXPECT_NEAR(length(single[0]), 6000, 0.1);
}

// The lines for the division are drawn on the face of the wall, 50 mm in front of the bars. They
// count as seen from there, although they don't touch any bar.
TEST_F(Objects, BarGroupsInAWallAreSplitByLinesOnItsFace) {
    const std::unique_ptr<coRebarGroup_c> bars(GetCoCreatorInterface()->CreateRebarGroup(1));
    bars->SetSize("10");
    bars->SetGrade("A500HW");
    bars->SetFromPlaneOffset(20);
    bars->SetSecondFromPlaneOffset(20);
    bars->SetPolygon(1, {{0, 0, 0}, {6000, 0, 0}});
    bars->SetPolygon(2, {{0, 0, 0}, {0, 0, 1050}});
    bars->SetSpacingType(2);
    bars->SetBarCount(11);
    const int id = bars->CreateObject();
    ASSERT_TRUE(id);
    const auto boxes = [](const Ids_t& ids) {
        std::string text;
        for (const int one : ids) {
            const std::unique_ptr<coRebar_c> piece(GetCoCreatorInterface()->OpenRebar(one));
            const std::vector<BarLine_s> lines = piece->GetBarPolylines();
            // The start of the first bar and the end of the last one give the extent of the whole
            // row.
            const Vector_c &from = lines.front().points.front(), &to = lines.back().points.back();
            text += tools::FormatText("%zu: x %.0f to %.0f, z %.0f to %.0f; ", lines.size(), from.x, to.x, from.z, to.z);
        }
        return text;
    };
    EXPECT_EQ(boxes({id}), "11: x 0 to 6000, z 25 to 1025; ");
    const int right = m->SplitRebar(id, {4000, -50, 0}, {4000, -50, 1000});
    EXPECT_EQ(boxes({id, right}), "11: x 0 to 4000, z 25 to 1025; 11: x 4000 to 6000, z 25 to 1025; ");
    const int upper = m->SplitRebar(id, {0, -50, 700}, {6000, -50, 700});
    // The bars are 100 mm apart from 25 on. Below the line at 700 lie seven, up to 625, and above
    // it four, from 725 to 1025.
    EXPECT_EQ(boxes({id, upper}), "7: x 0 to 4000, z 25 to 625; 4: x 0 to 4000, z 725 to 1025; ");
}

// Limits the number of wires, both for new meshes and for changes. A mesh that already exceeds it
// in an older model can still be opened and given another name.
TEST_F(Objects, NoMeshGetsMoreWiresThanAreMade) {
    const auto handle = std::make_unique<coRebarMesh_c>(REBAR_MESH_RECTANGLE);
    auto& mesh = dynamic_cast<coRebarMesh_c&>(*handle);
    const auto setCrossWires = [&](double apart) {
        mesh.SetSpacings({150}, 1);
        mesh.SetSpacings({apart}, 2);
    };
    mesh.SetSizeTexts("8", "8");
    mesh.SetPolygon(1, {{0, 0, 0}, {6000, 0, 0}, {6000, 2000, 0}});
    mesh.SetPolygon(2, {{0, 0, 0}, {6000, 0, 0}});
    // Half a millimetre over 6000 would mean 12000 cross wires.
    setCrossWires(0.5);
    EXPECT_FALSE(mesh.CreateObject());
    setCrossWires(200);
    const int id = mesh.CreateObject();
    ASSERT_TRUE(id);
    setCrossWires(0.5);
    EXPECT_FALSE(mesh.Modify());
    // The refused change must not have reached the record.
    EXPECT_EQ(Read<db_rebar_s>(id).crossSpacings, std::vector<double>{200});

    db_rebar_s old = Read<db_rebar_s>(id);  // as models from before hold it
    old.crossSpacings = {0.5};
    ASSERT_TRUE(store::Db().Update(old) && mesh.Select(id));
    EXPECT_TRUE(mesh.SetName("OLD") && mesh.Modify());
}

// Bars have sides: covers, hooks and the plane of a bent shape. The test moves single bars, a
// group and meshes in several ways and compares each point with where the movement must take it.
TEST_F(Objects, BarsHooksAndCoversTurnWithTheirPart) {
    using Points_t = std::vector<Vector_c>;
    // Takes over the object that it is given and deletes it after the record was made; only the id
    // goes back. What is special to groups and meshes is set after a look at the actual class.
    const auto make = [](coRebar_c* given, const std::vector<Points_t>& polygons) {
        const std::unique_ptr<coRebar_c> bar(given);
        EXPECT_TRUE(bar->SetSize("12") && bar->SetGrade("A500HW") && bar->SetOnPlaneOffsets({25}) && bar->SetFromPlaneOffset(60));
        for (size_t i = 0; i < polygons.size(); ++i) EXPECT_TRUE(bar->SetPolygon(int(i) + 1, polygons[i]));
        bar->SetStartHook({4, 90, 30, 100});
        if (auto* group = dynamic_cast<coRebarGroup_c*>(bar.get())) {
            group->SetSpacingType(2);
            group->SetBarCount(4);
        }
        if (auto* mesh = dynamic_cast<coRebarMesh_c*>(bar.get())) {
            mesh->SetSpacings({150}, 1);
            mesh->SetSpacings({200}, 2);
            mesh->SetSizeTexts("12", "8");
            mesh->Record().width = 1000;
        }
        return bar->CreateObject();
    };
    // Upright and slanting bars are included because for them the direction of the cover can't be
    // read from a horizontal plane.
    auto* const creator = GetCoCreatorInterface();
    const Points_t lying{{0, 0, 0}, {4000, 700, 0}}, upright{{0, 0, 0}, {0, 0, 3000}}, aside{{0, 0, 0}, {0, 900, 0}},
        stirrup{{0, 0, 0}, {0, 300, 0}, {0, 300, 500}, {0, 0, 500}}, corner{{0, 0, 0}, {4000, 0, 0}, {4000, 2000, 0}},
        edge{{0, 0, 0}, {4000, 0, 0}};
    const Ids_t bars{make(new coRebar_c, {lying}),
                     make(new coRebar_c, {upright}),
                     make(new coRebar_c, {stirrup}),
                     make(creator->CreateRebarGroup(1), {lying, aside}),
                     make(new coRebarMesh_c(6), {corner, edge}),
                     make(new coRebarMesh_c(6), {upright, upright})};
    const auto points = [](int id) {
        std::vector<Vector_c> all;
        for (const BarLine_s& line : std::unique_ptr<coRebar_c>(GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines())
            all.insert(all.end(), line.points.begin(), line.points.end());
        return all;
    };
    const geoTransformation_t skew =
        geometry::CoordinateSystem({100, 20, 3}, geometry::Normalised({2, 1, 1}), geometry::Normalised({-1, 2, 0}));
    // The planes are named by points: origin, x and y of the model's system, then the same three
    // points after the movement.
    const Vector_c planes[6] = {{0, 0, 0},
                                {1, 0, 0},
                                {0, 1, 0},
                                skew.toGlobal.t,
                                geometry::TransformPoint(skew.toGlobal, {1, 0, 0}),
                                geometry::TransformPoint(skew.toGlobal, {0, 1, 0})};
    for (const int id : bars) {
        ASSERT_TRUE(id);
        const std::vector<Vector_c> before = points(id);
        ASSERT_FALSE(before.empty());
        // `where` computes the expected place of each point from the original. The order must fit
        // as well, so a bar that was turned end for end isn't accepted.
        const auto expect = [&](int moved, const char* how, const std::function<Vector_c(const Vector_c&)>& where) {
            const std::vector<Vector_c> now = points(moved);
            ASSERT_EQ(now.size(), before.size()) << id << " " << how;
            for (size_t i = 0; i < now.size(); ++i)
                ASSERT_LT(geometry::Distance(now[i], where(before[i])), 0.001) << id << " " << how << " " << i;
        };
        expect(m->CopyByPlanes({id}, planes).at(0), "skew", [&](const Vector_c& p) { return geometry::TransformPoint(skew.toGlobal, p); });
        expect(m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0), "mirrored", [](const Vector_c& p) { return Vector_c{p.x, -p.y, p.z}; });
        expect(m->RotateCopy({id}, {0, 0, 0}, {1, 0, 0}, M_PI, 0, 1).at(0), "over", [](const Vector_c& p) {
            return Vector_c{p.x, -p.y, -p.z};
        });
        const geometry::SystemScope workPlane(skew);
        // The bar isn't moved here. Read in another work plane it must give its points in that
        // plane's coordinates.
        expect(id, "in a work plane", [](const Vector_c& p) { return geometry::ToLocal(p); });
    }

    // The concrete lies along this bar. Not until its end has moved does that tell the side of the cover, then also of a mirrored one.
    db_rebar_s along = Read<db_rebar_s>(bars[0]);
    // The inner point lies on the bar's own line, so it tells no side at first.
    along.inside = {500, 0, 0};
    along.polygons = {{edge}};
    const int id = store::Db().Insert(along);
    for (const int one : {id, m->Mirror({id}, MIRROR_COPY, 0, 0, 0).at(0)}) {
        db_rebar_s moved = Read<db_rebar_s>(one);
        EXPECT_EQ(objects::IsMirrorImage(moved), one != id);
        moved.polygons[0].points[1].y = 3000;
        ASSERT_TRUE(store::Db().Update(moved));
        EXPECT_FALSE(objects::IsMirrorImage(moved)) << "or equal parts would get two marks";
        // After the movement the bar runs along (0.8, 0.6), and the inner point lies on its side
        // (0.6, -0.8). The cover of 60 and half of 12 give 66 mm, of which 66 * 0.6 go into x.
        EXPECT_NEAR(points(one).back().x, 4000 + 66 * 0.6, 0.1);
    }
}

// Chamfers are stored by coordinates but belong to an edge. When the section, the length or the
// outline changes, they must follow that edge over its full length.
TEST_F(Objects, ChamfersStayOnTheEdgesOfAChangedPart) {
    // Copies the part far aside and removes the chamfers from the copy. The difference in volume
    // is what the chamfers take away.
    const auto volumes = [&](int id) {  // with and without chamfers
        const int plain = m->CopyObjects({id}, {0, 20000, 0}, 1).at(0);
        for (const int chamfer : store::Db().Referrers(plain, DB_CHAMFER)) m->DeleteObject(chamfer);
        const auto volume = [](int one) { return solids::GetMass(solids::GetQueryInterface()->sol_create(one)).volume; };
        return std::pair(volume(id), volume(plain));
    };
    // A chamfer of 20 by 10 takes 100 mm2 times its length, for 5000 mm thus 500000 mm3. A smaller
    // value means that it covers only a part of the edge or has left it.
    const auto expectWholeChamfer = [&](int id, double length, const char* what) {
        const auto [chamfered, plain] = volumes(id);
        EXPECT_NEAR(plain - chamfered, length * 20 * 10 / 2, 1) << what;
    };
    db_part_s square, slab;
    square.profile = "400*400";
    square.material = slab.material = "C30/37";
    slab.profile = "PL250";
    const Vector_c along{0.6, 0.8, 0};
    const int beam = m->CreateBeam(square, {}, along * 5000);
    const int floor = m->CreatePlate(slab, {{0, 0, 0}, {5000, 0, 0}, {5000, 3000, 0}, {0, 3000, 0}}, PLATE_SLAB);
    ASSERT_TRUE(ChamferLongEdge(beam) && ChamferLongEdge(floor));
    m->CommitChanges();
    expectWholeChamfer(beam, 5000, "as made");
    const std::unique_ptr<coCommonObject_c> part(GetCoCreatorInterface()->CreateFromObject(beam));
    ASSERT_TRUE(part->Select(beam) && part->SetProperty("proPROFILE", "500*600") && part->Modify());
    // The direction has a length of 1, so the beam grows from 5000 to 7000.
    ASSERT_TRUE(m->MoveSubObject(beam, m->GetHandleNumber(beam, 2), 0, along * 2000));
    m->CommitChanges();
    expectWholeChamfer(beam, 7000, "another profile, and longer");
    ASSERT_TRUE(m->MoveObjects({beam}, {0, 0, 1000}) && !m->Mirror({beam}, MIRROR_MOVE, 0, 0, 0).empty());
    m->CommitChanges();
    expectWholeChamfer(beam, 7000, "moved as a whole");

    db_part_s wider = Read<db_part_s>(floor);
    // Moves all four corners at once, so no edge stays in its old place. The chamfered one of 5000
    // becomes 6000.
    for (db_corner_s& corner : wider.contour) corner.p = {corner.p.x > 0 ? 6000. : 0, corner.p.y > 0 ? 3500. : -500, 0};
    ASSERT_TRUE(store::Db().Update(wider));
    m->CommitChanges();
    expectWholeChamfer(floor, 6000, "a wider slab");
}

// Bars follow a changed part in one of several ways, set for each bar. The test changes length and
// height of a beam, moves and divides it, and then goes on to a slab and a column.
TEST_F(Objects, BarsFollowTheirPart) {
    using Points_t = std::vector<Vector_c>;
    // A negative adaptivity leaves the bar at the default of the model.
    const auto bar = [&](int part, int adaptivity, const Points_t& points) {
        const auto made = std::make_unique<coRebar_c>();
        EXPECT_TRUE(made->SetFather(part) && made->SetSize("12") && made->SetGrade("A500HW") && made->SetPolygon(1, points));
        const int id = made->CreateObject();
        EXPECT_TRUE(adaptivity < 0 || m->SetAdaptivity(id, adaptivity));
        return id;
    };
    const auto expectAt = [](int id, const Points_t& expected) {
        const Points_t points = Read<db_rebar_s>(id).polygons[0].points;
        ASSERT_EQ(points.size(), expected.size());
        for (size_t i = 0; i < points.size(); ++i) EXPECT_LT(geometry::Distance(points[i], expected[i]), 0.01) << id << ": " << i;
    };
    // A skewed beam: along it 0 to 5000, then to 7500 and 200 mm higher.
    const Vector_c along{0.6, 0.8, 0};
    // Points by their distance along the skewed beam and their height. The expected numbers can be
    // read as if the beam ran along x.
    const auto at = [&](double x, double up) { return along * x + Vector_c{0, 0, up}; };
    db_part_s upright;
    upright.profile = "400*200";
    upright.material = "C30/37";
    upright.place.rotation = 1;
    const int beam = m->CreateBeam(upright, {}, at(5000, 0));
    m->CommitChanges();
    const Points_t points{at(500, 150), at(4900, 150)};
    // 0 leaves a bar in its place, 1 keeps its proportions and 2 its distances from the faces. The
    // fourth one shows the default, which gives the same as 0.
    const int stays = bar(beam, 0, points), inProportion = bar(beam, 1, points), keeps = bar(beam, 2, points),
              usual = bar(beam, -1, points);
    m->CommitChanges();
    const std::unique_ptr<coCommonObject_c> part(GetCoCreatorInterface()->CreateFromObject(beam));
    ASSERT_TRUE(m->MoveSubObject(beam, m->GetHandleNumber(beam, 2), 0, along * 2500));
    ASSERT_TRUE(part->Select(beam) && part->SetProperty("proPROFILE", "600*200") && part->Modify());
    m->CommitChanges();
    expectAt(stays, points);
    // The length grows by 7500 / 5000 and the height by 600 / 400, both 1.5: 500 becomes 750, 4900
    // becomes 7350 and 150 becomes 225.
    expectAt(inProportion, {at(750, 225), at(7350, 225)});
    // 500 from the start, 100 from the end and 50 below the top, as before: 7500 - 100 = 7400 and
    // 300 - 50 = 250.
    expectAt(keeps, {at(500, 250), at(7400, 250)});
    expectAt(usual, points);

    // Bars go with their part once, and stay where they are when it is divided: each piece has those that lie in it.
    ASSERT_TRUE(m->MoveObjects({beam}, {0, 0, 1000}));
    m->CommitChanges();
    expectAt(keeps, {at(500, 1250), at(7400, 1250)});
    const int second = m->Split(beam, at(3000, 1000));
    m->CommitChanges();
    expectAt(keeps, {at(500, 1250), at(3000, 1250)});
    const Ids_t ofSecond = store::Db().Referrers(second, DB_REBAR);
    EXPECT_EQ(ofSecond.size(), 4u);
    // The order of the new bars isn't known, so the continuation is searched for: from the joint
    // at 3000 to the old end at 7400, exactly once.
    EXPECT_EQ(std::ranges::count_if(ofSecond,
                                    [&](int id) {
                                        const Points_t points = Read<db_rebar_s>(id).polygons[0].points;
                                        return geometry::Distance(points[0], at(3000, 1250)) < 0.01 &&
                                               geometry::Distance(points[1], at(7400, 1250)) < 0.01;
                                    }),
              1);

    // One edge of a slab moves out: the ends at it follow, the others stay.
    db_part_s slab;
    slab.profile = "PL250";
    slab.material = "C30/37";
    const int floor = m->CreatePlate(slab, {{0, 0, 0}, {4000, 0, 0}, {4000, 3000, 0}, {0, 3000, 0}}, PLATE_SLAB);
    const int inFloor = bar(floor, 2, {{100, 40, 0}, {3960, 40, 0}});
    m->CommitChanges();
    db_part_s longer = Read<db_part_s>(floor);
    // Only the edge at x = 4000 moves. The bar's end was 40 mm from it and must be so again, at
    // 4960, while its start stays.
    longer.contour[1].p.x = longer.contour[2].p.x = 5000;
    ASSERT_TRUE(store::Db().Update(longer));
    m->CommitChanges();
    expectAt(inFloor, {{100, 40, 0}, {4960, 40, 0}});

    // A column is laid down: cover and hook of its straight bar turn with it.
    db_part_s square;
    square.profile = "400*400";
    square.material = "C30/37";
    const int column = m->CreateBeam(square, {}, {0, 0, 3000});
    // The bar lies exactly in a corner of the column, along its whole length.
    const int inColumn = bar(column, 2, {{-200, -200, 0}, {-200, -200, 3000}});
    db_rebar_s covered = Read<db_rebar_s>(inColumn);
    covered.onPlaneOffsets = {25};
    covered.fromPlaneOffset = 60;
    covered.startHook = {4, 90, 30, 100};
    ASSERT_TRUE(store::Db().Update(covered));
    m->CommitChanges();
    // Gives the bar's points in the axes of the column. In these nothing may change when the
    // column is laid down, as bar, cover and hook turn with it.
    const auto inItsPart = [&] {
        objects::PartAxes_s axes;
        EXPECT_TRUE(objects::PlacePart(Read<db_part_s>(column), axes));
        const geoTransformation_t system = geometry::CoordinateSystem(axes.frame.start, axes.frame.x, axes.frame.y);
        Points_t seen;
        for (const BarLine_s& line : std::unique_ptr<coRebar_c>(GetCoCreatorInterface()->OpenRebar(inColumn))->GetBarPolylines())
            for (const Vector_c& p : line.points) seen.push_back(geometry::TransformPoint(system.toLocal, p));
        return seen;
    };
    const Points_t before = inItsPart();
    // Takes the upper end from (0, 0, 3000) to (0, 3000, 0), so the column keeps its length and
    // now lies along y.
    ASSERT_TRUE(m->MoveSubObject(column, m->GetHandleNumber(column, 2), 0, {0, 3000, -3000}));
    m->CommitChanges();
    const Points_t after = inItsPart();
    ASSERT_EQ(after.size(), before.size());
    for (size_t i = 0; i < after.size(); ++i) EXPECT_LT(geometry::Distance(after[i], before[i]), 0.01) << i;
}

// A lock protects the shape of a part, and that can also be changed through others: bolts, cuts,
// attached pieces and connections. The table lists such changes; each must fail, leave the store
// as it was and name the girder as the reason.
TEST_F(Objects, LockedPartsKeepTheirShapeWhateverElseIsChanged) {
    const int girder = Beam({0, 0, 0}, {6000, 0, 0}), column = Beam({0, 0, -3000}, {0, 0, 0}),
              lug = Beam({950, 60, 150}, {1150, 60, 150}, "PL10*100"), ear = Beam({950, 60, 160}, {1150, 60, 160}, "PL10*100");
    // The first group goes through the locked girder, the second only through the two plates, and
    // must stay free.
    const int bolts = Bolts({girder, lug}, {1000, 60, 140}, {1100, 60, 140}), free = Bolts({lug, ear}, {1000, 60, 140}, {1100, 60, 140});
    const Vector_c end[] = {{5900, 0, 0}, {5900, 1000, 0}, {5900, 0, 1000}};
    const int cut = m->CreateFitting(girder, end), connection = Connect(column, {girder}),
              outer = Connect(Beam({4000, 0, -3000}, {4000, 0, 0}), {girder}, Builder_c::holder);
    db_part_s notch;
    const int opening = m->CreatePolygonCut(notch, girder, {{3000, 0, 100}, {3200, 0, 100}, {3200, 0, 200}, {3000, 0, 200}}, 1);
    ASSERT_TRUE(bolts && free && cut && connection && outer && opening && m->AttachToPart(girder, Beam({2000, 0, 200}, {2500, 0, 200})));
    const int haunch = store::Db().Ids(DB_ADDMATERIAL).at(0);
    // Locked last, since nothing of the above could be made otherwise.
    ASSERT_TRUE(m->SetAttribute(girder, "OBJECT_LOCKED", 1));
    Commit();
    const std::string before = Content();
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    // Changes a copy of the record and writes it by the same way as a program that works with
    // records would.
    const auto changeBolts = [&](auto change) {
        db_bolt_s changed = Read<db_bolt_s>(bolts);
        change(changed);
        return records->Update(changed);
    };

    const std::pair<const char*, std::function<bool()>> refused[] = {
        {"new bolts",
         [&] {
             return Bolts({girder, ear}, {2000, 60, 140}, {2100, 60, 140}) != 0;
         }},
        {"other parts",
         [&] {
             return m->SetBoltParts(bolts, {lug, ear});
         }},
        {"one bolt less", [&] { return m->RemoveBolt(bolts, 1); }},
        {"one bolt moved",
         [&] {
             return m->MoveBolt(bolts, 1, {10, 0, 0});
         }},
        {"larger holes", [&] { return changeBolts([](db_bolt_s& b) { b.size = b.hole = 24; }); }},
        {"bolts turned",
         [&] {
             return m->MoveSubObject(bolts, m->GetHandleNumber(bolts, 2), 0, {0, 50, 0});
         }},
        {"bolts moved",
         [&] {
             return m->MoveObjects({bolts}, {100, 0, 0});
         }},
        {"bolts copied",
         [&] {
             // The result has an entry for the bolts, and it is 0 as no copy was made.
             return m->CopyObjects({bolts}, {1000, 0, 0}, 1)[0] != 0;
         }},
        {"bolts deleted", [&] { return m->DeleteObject(bolts); }},
        {"what is bolted to it deleted", [&] { return m->DeleteObject(lug); }},
        {"its fitting deleted", [&] { return m->DeleteObject(cut); }},
        {"what is attached to it moved",
         [&] {
             coPart_c piece(DB_ADDMATERIAL);
             return piece.Select(haunch) && piece.SetPoints({2100, 0, 200}, {2600, 0, 200}) && piece.Modify();
         }},
        {"one more piece like that",
         [&] {
             coPart_c piece(DB_ADDMATERIAL);
             return piece.Select(haunch) && piece.Insert();
         }},
        {"a corner of its opening rounded",
         [&] {
             return m->SetCornerChamfer(opening, 0, {{}, 2, 0, 30, 0});
         }},
        {"what is attached to it cut",
         [&] {
             const Vector_c edge[] = {{2400, 0, 0}, {2400, 1000, 0}, {2400, 0, 1000}};
             return m->CreateFitting(haunch, edge) != 0;
         }},
        {"what is attached to it detached", [&] { return m->DetachFromPart(haunch); }},
        {"its connection deleted", [&] { return m->DeleteObject(connection); }},
        {"a connection moved that holds another one",
         [&] {
             return m->MoveObjects({outer}, {0, 0, 100});
         }},
        {"the other part of its connection deleted", [&] { return m->DeleteObject(column); }},
    };
    for (const auto& [name, change] : refused) {
        // Empties the list, so that what is found there after the change comes from this change.
        productmodel::TakeRefused();
        EXPECT_FALSE(change()) << name;
        // Committed first, so that work which is done only at that point is compared as well.
        Commit();
        EXPECT_EQ(Content(), before) << name;
        EXPECT_EQ(productmodel::TakeRefused(), Ids_t{girder}) << name;
    }

    // Its connection may be built anew as long as the holes stay as they are.
    const solids::Solid_t body = solids::GetQueryInterface()->sol_create(girder);
    // The column moves, so the connection has to run. With bolts of 20 the holes stay as they are
    // and the run is accepted; with 24 it would change the girder, and the connection counts as
    // failed.
    for (const bool areLarger : {false, true}) {
        builder.boltSize = areLarger ? 24 : 20;
        const int runs = builder.runs;
        ASSERT_TRUE(m->MoveSubObject(column, m->GetHandleNumber(column, 2), 0, {0, 0, 5}));
        Commit();
        EXPECT_GT(builder.runs, runs);
        EXPECT_EQ(productmodel::TakeRefused(), areLarger ? Ids_t{girder} : Ids_t());
        EXPECT_EQ(m->TakeFailedComponents().size(), size_t(areLarger));
        EXPECT_EQ(solids::GetQueryInterface()->sol_create(girder)->vertices, body->vertices);
    }

    // The rest is as free as before.
    EXPECT_TRUE(m->SetBoltParts(bolts, {girder, lug, ear}) && changeBolts([](db_bolt_s& b) { b.extraLength = 5; }));
    EXPECT_TRUE(m->MoveBolt(free, 1, {10, 0, 0}) && m->DeleteObject(free));
    EXPECT_EQ(productmodel::TakeRefused(), Ids_t());
}

}  // namespace

TEST(AlikeMeasures, GoOnBeingAlikeWhateverComesBetween) {
    model::objects::AlikeMeasures_c alike;
    EXPECT_EQ(alike(100.7), 100.7);
    EXPECT_EQ(alike(100.3), 100.7);
    EXPECT_EQ(alike(100.1), 100.1);
    EXPECT_EQ(alike(100.3), 100.7);
}

/*
 * Builds small models of beams, turns them into custom components and checks what definitions and
 * instances keep when either is changed. DefineCustomPart makes the given objects the first
 * instance; place() inserts a bare record that names the definition, and UpdateInstance then gives
 * it members. Edits to the first instance reach others only after StoreDefinition and a new update
 * of them. The helpers take nothing but ids, because they read the store that the open model
 * shares, so every test opens an OpenModel before it calls them. Later tests do the same with
 * formulas, nested components, passwords and packages.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "corpa/model/component_names.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/component_input.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "platform/corpa/open_model.h"
#include "support/component_length.h"

using namespace model;

namespace {

// Returns the id of the new part. Tests that look at profiles pass a plate such as "PL10*100", so
// that it can be told from the default.
int beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "HEA300") {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    return Model_i::Get()->CreateBeam(part, a, b);
}
// The id must be that of a stored part, since the pointer is dereferenced without a check.
const db_part_s& part(int id) { return *store::Db().Get<db_part_s>(id); }
// A part holds the id of its start point, not coordinates, so this takes two look-ups and shows
// where the point record stands now.
Vector_c startOf(int id) { return store::Db().Get<db_point_s>(part(id).start)->p; }

// Gives direct members only: the parts of a component nested inside are not counted, nor are welds
// or joints. The tests index the result and rely on it following the order in which members were
// given to the definition.
Ids_t partsIn(int component) {
    Ids_t parts = store::Db().Children(component);
    std::erase_if(parts, [](int id) { return store::Db().Find(id)->type != DB_PART; });
    return parts;
}

// Inserts the record first, as UpdateInstance needs its id to build the members. A failure is
// reported with EXPECT because ASSERT cannot be used in a function that returns a value; the id is
// then returned all the same.
int place(const std::string& name, const Vector_c& at) {
    db_macro_c_tag component;
    component.name = name;
    component.joint_no = -1;
    component.definition = Model_i::Get()->FindDefinition(name);
    component.points = {at};
    // The frame is three points, not directions: the origin, one along x and one along y. For
    // {5000, 0, 0} they are {5000, 0, 0}, {5001, 0, 0} and {5000, 1, 0}, so the instance is
    // shifted but not turned.
    component.frame = {at, at + Vector_c{1, 0, 0}, at + Vector_c{0, 1, 0}};
    const int id = store::Db().Insert(component);
    EXPECT_TRUE(Model_i::Get()->UpdateInstance(id));
    return id;
}

}  // namespace

// The beam starts at {1000, 500, 0} although the points of the component are near the origin.
// Running the first instance again must not pull it there, whether the definition is exact or not.
TEST(Definitions, TheFirstInstanceStaysWhereItWasDefined) {
    const OpenModel m;
    // The two rounds use different names, since a name that is taken is refused with 0.
    for (const bool exact : {true, false}) {
        const int first = m->DefineCustomPart(exact ? "At the points" : "In the middle", "", {beam({1000, 500, 0}, {2000, 500, 0})},
                                              {{0, 0, 0}, {0, 0, 100}}, exact);
        ASSERT_TRUE(m->RunComponent(first));
        EXPECT_LT(geometry::Distance(startOf(partsIn(first).at(0)), {1000, 500, 0}), 0.01) << exact;
    }
}

TEST(Definitions, InstancesFollowAndKeepWhatTheUserSet) {
    const OpenModel m;
    const int lower = beam({0, 0, 0}, {1000, 0, 0}), upper = beam({0, 200, 0}, {1000, 200, 0});
    const int first = m->DefineCustomPart("Bracket", "two beams", {lower, upper}, {{0, 0, 0}}, true);
    ASSERT_GT(first, 0);
    EXPECT_EQ(partsIn(first), (Ids_t{lower, upper})) << "the objects stay and belong to the first instance";
    EXPECT_EQ(m->DefineCustomPart("bracket", "", {beam({}, {500, 0, 0})}, {{}}, true), 0) << "the name is taken";

    // The variable is a child of the first instance, and the equation finds it by its name. The
    // beams were made as HEA300, so a HEA200 in a placed instance can come only from this formula.
    db_parameter_s size;
    size.name = "Size";
    size.value = std::string("HEA200");
    store::Db().Insert(size, first);
    db_equation_s equation;
    equation.object = lower;
    equation.property = "proPROFILE";
    equation.formula = "Size";
    store::Db().Insert(equation, first);
    // The value equals the present offset of the upper beam, so nothing moves at first. An
    // instance at y = 9000 gets its upper beam at 9000 + 200 = 9200.
    db_distance_s distance;
    distance.name = "Gap";
    distance.object = upper;
    distance.value = 200;
    distance.direction = {0, 1, 0};
    store::Db().Insert(distance, first);
    // Takes the variable, the equation and the distance into the definition. Without it, instances
    // placed below would be copies of the two bare beams.
    ASSERT_TRUE(m->StoreDefinition(first, "Bracket", {}));

    // The second name is in capitals, so the look-up of a definition must ignore case just as the
    // refusal of "bracket" above does.
    const int near = place("Bracket", {5000, 0, 0}), far = place("BRACKET", {0, 9000, 0});
    ASSERT_EQ(partsIn(near).size(), 2u);
    EXPECT_EQ(part(partsIn(near)[0]).profile, "HEA200");
    EXPECT_NEAR(startOf(partsIn(near)[1]).x, 5000, 1e-6);
    EXPECT_NEAR(startOf(partsIn(far)[1]).y, 9200, 1e-6);

    // An attribute with the name of a variable or distance overrides its default for this instance
    // alone.
    store::Db().SetAttribute(near, "Size", "IPE300");
    store::Db().SetAttribute(near, "Gap", 350.0);
    ASSERT_TRUE(m->UpdateInstance(near));
    // Used before and after the definition changes: only the number of parts may differ, while
    // IPE300 and 350 must survive the rebuild.
    const auto check = [&](size_t parts) {
        ASSERT_EQ(partsIn(near).size(), parts);
        EXPECT_EQ(part(partsIn(near)[0]).profile, "IPE300");
        EXPECT_NEAR(startOf(partsIn(near)[1]).y, 350, 1e-6);
    };
    check(2);

    // Making the first instance the father of a new beam adds it as a third member, which the
    // other instances get once the definition is stored and they are updated.
    store::HeaderChange_s joins;
    joins.father = first;
    store::Db().SetHeader(beam({0, 0, 500}, {1000, 0, 500}), joins);
    ASSERT_TRUE(m->StoreDefinition(first, "Bracket", {}));
    for (const int instance : {near, far}) {
        EXPECT_TRUE(m->IsOlderThanDefinition(instance));
        EXPECT_TRUE(m->UpdateInstance(instance));
        EXPECT_FALSE(m->IsOlderThanDefinition(instance));
    }
    check(3);
    // The third argument leaves the first instance out of the list. The definition cannot be
    // deleted while instances of it exist.
    EXPECT_EQ(m->GetInstances("Bracket", 0, first), (Ids_t{near, far}));
    EXPECT_FALSE(m->DeleteDefinition("Bracket"));
}

// A profile is put together from text and a number: 25 gives "PL25*100", which can be made, and 0
// gives "PL0*100", which cannot. The run must then fail as a whole and leave the last good profile
// in place.
TEST(Definitions, AFormulaThatGivesNoProfileLeavesTheComponentAsItStands) {
    const OpenModel m;
    const int plate = beam({0, 0, 0}, {1000, 0, 0}), stay = beam({0, 200, 0}, {1000, 200, 0});
    const int first = m->DefineCustomPart("Cap", "", {plate, stay}, {{0, 0, 0}}, true);
    db_parameter_s thickness;
    thickness.name = "Thickness";
    thickness.value = 20.0;
    store::Db().Insert(thickness, first);
    std::string fault;
    ASSERT_TRUE(SetFormula(first, plate, "proPROFILE", "\"PL\" + Thickness + \"*100\"", fault)) << fault;
    ASSERT_TRUE(m->StoreDefinition(first, "Cap", {}));
    const int cap = place("Cap", {5000, 0, 0});
    // Empties the list of failures before the run, so that what is taken from it afterwards
    // belongs to this value alone.
    const auto give = [&](double value) {
        m->TakeFailedComponents();
        store::Db().SetAttribute(cap, "Thickness", value);
        return m->RunComponent(cap);
    };
    ASSERT_TRUE(give(25));
    EXPECT_FALSE(give(0));
    EXPECT_EQ(part(partsIn(cap).at(0)).profile, "PL25*100");
    const auto failed = m->TakeFailedComponents();
    ASSERT_EQ(failed.size(), 1u);
    EXPECT_EQ(failed[0].reason, "A formula gives \"PL0*100\", which is no profile");

    // The same 0 is now no failure: the condition is false, so the plate is left out and its
    // profile formula does not matter. The one part that remains is the second beam.
    ASSERT_TRUE(SetFormula(first, plate, MemberCreation, "Thickness > 0", fault)) << fault;
    ASSERT_TRUE(m->StoreDefinition(first, "Cap", {}));
    EXPECT_TRUE(give(0)) << "what is left out needs no profile";
    EXPECT_EQ(partsIn(cap).size(), 1u);
}

TEST(Definitions, ADistanceThatLeavesAPartNoLengthIsTold) {
    const OpenModel m;
    const int arm = beam({0, 0, 0}, {400, 0, 0}), first = m->DefineCustomPart("Arm", "", {arm}, {{0, 0, 0}}, true);
    addLength(first, "Reach", arm, 400, {1, 0, 0});
    ASSERT_TRUE(m->StoreDefinition(first, "Arm", {}));
    const int other = place("Arm", {5000, 0, 0});
    // The order matters: 300 builds a good arm, then 0 must fail and leave that arm at 300, which
    // is why both rounds expect the same length. Failures are cleared in each round, so only the
    // second one is left to be read below.
    for (const double value : {300.0, 0.0}) {
        m->TakeFailedComponents();
        store::Db().SetAttribute(other, "Reach", value);
        EXPECT_EQ(m->RunComponent(other), value > 0);
        EXPECT_NEAR(m->GetLength(partsIn(other).at(0)), 300, 1e-6);
    }
    const auto failed = m->TakeFailedComponents();
    ASSERT_EQ(failed.size(), 1u);
    EXPECT_EQ(failed[0].reason, "No part can be made with Reach = 0");
}

// Selecting the grouped originals gives both, but selecting one member of the placed instance
// gives just that one, without its neighbour and without the originals.
TEST(Definitions, MembersThatAreGroupedAreSoInTheirInstanceOnly) {
    const OpenModel m;
    const Ids_t pair{beam({0, 0, 0}, {1000, 0, 0}), beam({0, 200, 0}, {1000, 200, 0})};
    ASSERT_TRUE(m->GroupObjects(pair));
    ASSERT_TRUE(m->DefineCustomPart("Pair", "", pair, {{0, 0, 0}}, true));
    const Ids_t others = partsIn(place("Pair", {5000, 0, 0}));
    EXPECT_EQ(m->MapSelection(pair), pair);
    EXPECT_EQ(m->MapSelection({others.at(0)}), Ids_t{others.at(0)});
}

TEST(Definitions, BarsTurnWithTheirHooksAndCovers) {
    const OpenModel m;
    // Reads the bar lines while the component's own system is current, so that instances turned in
    // different ways give the same coordinates. The scope must outlive the loop, as the polylines
    // are read inside it.
    const auto barsIn = [](int component) {  // seen from the component
        const auto& frame = store::Db().Get<db_macro_c_tag>(component)->frame;
        const geometry::SystemScope own(
            geometry::CoordinateSystem(frame[0], geometry::Normalised(frame[1] - frame[0]), geometry::Normalised(frame[2] - frame[0])));
        std::vector<Vector_c> points;
        for (const int id : store::Db().Children(component))
            if (store::Db().Find(id)->type == DB_REBAR)
                for (const BarLine_s& line : std::unique_ptr<coRebar_c>(GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines())
                    points.insert(points.end(), line.points.begin(), line.points.end());
        return points;
    };
    // The offsets of 25 and 60 and the hook at one end only make the bar lopsided, so a wrong turn
    // or a swapped side shows up in the points.
    coRebar_c bar;
    ASSERT_TRUE(bar.SetSize("12") && bar.SetGrade("A500HW") && bar.SetPolygon(1, {{0, 0, 0}, {4000, 0, 0}}) &&
                bar.SetOnPlaneOffsets({25}) && bar.SetFromPlaneOffset(60) && bar.SetStartHook({4, 90, 30, 100}));
    const int id = bar.CreateObject();
    const int first = m->DefineCustomPart("Edge", "", {beam({0, 0, 0}, {4000, 0, 0}), id}, {{0, 0, 0}, {4000, 0, 0}}, true);
    const std::vector<Vector_c> expected = barsIn(first);
    // The polygon has two points; the start hook adds a third.
    ASSERT_EQ(expected.size(), 3u);
    // The ways are along y, straight up, backwards and down a slope. All are 4000 long, as the
    // definition is, so nothing is stretched: for the slope, 2400² + 3200² = 4000².
    for (const Vector_c& way : {Vector_c{0, 4000, 0}, {0, 0, 4000}, {-4000, 0, 0}, {2400, 0, -3200}}) {
        db_macro_c_tag component = *store::Db().Get<db_macro_c_tag>(first);
        // With id 0 the copy is inserted as a new record instead of standing for the first
        // instance.
        component.id = 0;
        component.points = {{0, 9000, 0}, Vector_c{0, 9000, 0} + way};
        // The frame copied from the first instance does not fit the new points, so it has to be
        // set before the record is inserted and built.
        objects::PlaceComponent(component);
        ASSERT_TRUE(store::Db().Insert(component) && m->UpdateInstance(component.id));
        const std::vector<Vector_c> bars = barsIn(component.id);
        ASSERT_EQ(bars.size(), expected.size()) << way.x << ' ' << way.z;
        for (size_t i = 0; i < bars.size(); ++i) EXPECT_LT(geometry::Distance(bars[i], expected[i]), 0.01) << way.x << ' ' << way.z;
    }
}

// The number belongs to one weld in the model, not to the definition: running the first instance
// keeps 7, while the weld of a new instance starts at 0.
TEST(Definitions, WeldsKeepTheNumberThatDrawingsAndInspectorsKnow) {
    const OpenModel m;
    const int column = beam({0, 0, 0}, {0, 0, 3000}), rib = beam({0, 0, 1000}, {0, 0, 1200});
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, column, rib));
    weld.number = 7;
    ASSERT_TRUE(store::Db().Update(weld));
    const int first = m->DefineCustomPart("Ribbed", "", {column, rib, weld.id}, {{0, 0, 0}}, true);
    ASSERT_TRUE(m->RunComponent(first));
    place("Ribbed", {5000, 0, 0});
    const Ids_t welds = store::Db().Ids(DB_WELDING);
    ASSERT_EQ(welds.size(), 2u);
    for (const int id : welds) EXPECT_EQ(store::Db().Get<db_weld_s>(id)->number, id == weld.id ? 7 : 0);
}

TEST(Definitions, WhatIsOnARibStaysWithItWhenAnotherOneIsDeletedOrNoLongerDefined) {
    const OpenModel m;
    // Makes upright plates at the given x positions, in that order, so that index 2 is the rib at
    // 800.
    const auto ribs = [](std::initializer_list<double> places) {
        Ids_t ids;
        for (const double x : places) ids.push_back(beam({x, 0, 0}, {x, 0, 300}, "PL10*100"));
        return ids;
    };
    const int first = m->DefineCustomPart("Ribs", "", ribs({0, 400, 800}), {{0, 0, 0}}, true), instance = place("Ribs", {0, 5000, 0});
    db_weld_s weld;
    const int last = partsIn(instance).at(2);
    // This weld joins a member to a beam outside the component. If the last rib were made anew or
    // exchanged with another, the weld would be lost or would hold the wrong rib.
    ASSERT_TRUE(m->CreateWeld(weld, last, beam({800, 5000, 0}, {800, 6000, 0})));
    // Runs twice, because a member may be matched rightly in the run that follows the change and
    // wrongly in the next. The rib must keep both its id and its place at x = 800.
    const auto expectLast = [&](const char* when, size_t count) {
        for (int run = 0; run < 2; ++run) {
            ASSERT_TRUE(m->RunComponent(instance));
            EXPECT_EQ(partsIn(instance).size(), count) << when;
            ASSERT_TRUE(store::Db().Find(weld.id)) << when;
            EXPECT_EQ(store::Db().Get<db_weld_s>(weld.id)->main, last) << when;
            EXPECT_NEAR(startOf(last).x, 800, 0.1) << when;
        }
    };
    // The missing rib comes back with the next run, so three are expected. Matching the two left
    // over by their position in the list would move the last rib from 800 to 400.
    ASSERT_TRUE(m->DeleteObject(partsIn(instance).at(0)));
    expectLast("deleted", 3);
    // Now the middle rib is gone from the definition as well, so the instance drops its own and is
    // left with two.
    ASSERT_TRUE(m->DeleteObject(partsIn(first).at(1)) && m->StoreDefinition(first, "Ribs", {}));
    expectLast("defined without it", 2);
}

// Plate is inside Bracket and Bracket inside Frame. The list of what contains Plate therefore
// names Frame too, though only through Bracket.
TEST(Definitions, StayWhileOthersContainThem) {
    const OpenModel m;
    const int plate = m->DefineCustomPart("Plate", "", {beam({0, 0, 0}, {300, 0, 0}, "PL10*100")}, {{0, 0, 0}}, true);
    const int bracket = m->DefineCustomPart("Bracket", "", {beam({0, 0, 0}, {1000, 0, 0}), plate}, {{0, 0, 0}}, true);
    const int frame = m->DefineCustomPart("Frame", "", {beam({0, 0, 0}, {0, 0, 3000}), bracket}, {{0, 0, 0}}, true);
    EXPECT_EQ(componentsContaining(m->FindDefinition("Plate")), (std::vector<std::string>{"Bracket", "Frame"}));
    // Deleting the outer instance takes the nested ones with it. Plate then has no instance left,
    // but it is still needed by the other definitions and may not be deleted.
    ASSERT_TRUE(m->DeleteObjects({frame}));
    ASSERT_TRUE(m->GetInstances("Plate", 0).empty());
    EXPECT_FALSE(m->DeleteDefinition("Plate") || m->DeleteDefinition("Bracket"));
    // Frame can still be built from definitions alone, with no instance left to copy from.
    place("Frame", {0, 5000, 0});
    ASSERT_TRUE(m->DeleteObjects(m->GetInstances("Frame", 0)));
    // Works only from the outside in, as each definition is free once the one that contains it is
    // gone.
    for (const char* name : {"Frame", "Bracket", "Plate"}) EXPECT_TRUE(m->DeleteDefinition(name)) << name;
}

TEST(Definitions, StandardConnectionsInsideThemKeepTheirPlates) {
    const OpenModel m;
    const int column = beam({0, 0, 0}, {0, 0, 3000}), girder = beam({0, 0, 2000}, {4000, 0, 2000});
    db_joint_c_tag joint;
    joint.joint_no = 101;
    joint.main = column;
    joint.secondaries = {girder};
    const int connection = store::Db().Insert(joint), plate = beam({155, 0, 1850}, {155, 0, 2150}, "PL20*200");
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, girder, plate));
    // Makes the plate and its weld members of the connection, so the frame holds them only through
    // the joint.
    for (const int id : {plate, weld.id}) store::Db().SetHeader(id, {.father = connection});
    const int first = m->DefineCustomPart("Frame", "", {column, girder, connection}, {{0, 0, 0}}, true);
    // Describes the members of the joints in a frame by profile instead of id, so that copies can
    // be compared as text. The plate gives "PL20*200 " and its weld "welded to HEA300, PL20*200 ".
    const auto told = [&](int frame) {
        std::string text;
        for (const int id : store::Db().Children(frame))
            if (store::Db().Find(id)->type == DB_JOINT)
                for (const int member : store::Db().Children(id)) {
                    const int type = store::Db().Find(member)->type;
                    if (type == DB_PART) text += part(member).profile + " ";
                    if (const auto* seam = store::Db().Get<db_weld_s>(member))
                        text += "welded to " + part(seam->main).profile + ", " + part(seam->secondary).profile + " ";
                }
        return text;
    };
    const std::string whole = told(first);
    EXPECT_NE(whole.find("PL20*200"), std::string::npos) << whole;
    EXPECT_EQ(told(place("Frame", {0, 5000, 0})), whole);
    ASSERT_TRUE(m->RunComponent(first));
    EXPECT_EQ(told(first), whole);
}

TEST(Definitions, WhatJoinsAnInnerComponentStays) {
    const OpenModel m;
    // Gives the first part of the first nested component, or 0 if there is none.
    const auto innerPart = [](int component) {
        for (const int id : store::Db().Children(component))
            if (store::Db().Find(id)->type == DB_MACRO) return partsIn(id).at(0);
        return 0;
    };
    const int plate = m->DefineCustomPart("Plate", "", {beam({0, 0, 0}, {300, 0, 0}, "PL10*100")}, {{0, 0, 0}}, true);
    const int girder = beam({0, 0, 0}, {1000, 0, 0});
    db_weld_s weld;
    ASSERT_TRUE(m->CreateWeld(weld, girder, partsIn(plate).at(0)));
    const int first = m->DefineCustomPart("Bracket", "", {girder, plate, weld.id}, {{0, 0, 0}}, true);
    // Looks for exactly one weld between the girder and the inner plate, so both a lost and a
    // doubled weld fail. Comparing the main part leaves out the lug welds added below, in which
    // the inner plate is the main part.
    const auto isWelded = [&](int bracket) {
        const Ids_t welds = store::Db().Referrers(innerPart(bracket), DB_WELDING);
        return std::ranges::count_if(welds, [&](int id) { return store::Db().Get<db_weld_s>(id)->main == partsIn(bracket).at(0); }) == 1;
    };
    // Adds a new lug with each call and then runs the bracket. The inner plate must keep its id,
    // or both the weld of the definition and that of the user would lose their part.
    const auto check = [&](int bracket) {
        EXPECT_TRUE(isWelded(bracket));
        const int inner = innerPart(bracket), lug = beam({0, 0, 0}, {0, 0, 300});
        db_weld_s own;
        ASSERT_TRUE(m->CreateWeld(own, inner, lug));
        ASSERT_TRUE(m->RunComponent(bracket));
        EXPECT_EQ(innerPart(bracket), inner) << "drawings know it";
        EXPECT_TRUE(isWelded(bracket));
        EXPECT_TRUE(store::Db().Find(own.id)) << "what the user has welded to it";
    };
    check(first);
    check(place("Bracket", {0, 5000, 0}));
    ASSERT_TRUE(m->StoreDefinition(first, "Bracket", {}));  // now with the inner members, as from the editor
    check(first);
    const int next = place("Bracket", {0, 9000, 0});
    check(next);
    // The girder alone is a direct member; storing the definition again must not lift the inner
    // plate up to the bracket.
    EXPECT_EQ(partsIn(next).size(), 1u);
}

TEST(Definitions, PartsStayAsTheUserHasTurnedThem) {
    const OpenModel m;
    // The arc cosine of 0 is half of pi, a quarter turn in radians.
    const double quarter = std::acos(0);
    // Two directions are needed, since a turn of a part about its own axis does not show in the
    // first. Rounding to whole numbers hides small errors and a minus zero, but it suits only
    // directions along the axes.
    const auto wayOf = [](int component) {  // of its first part, and of the upper edge of that
        const int id = partsIn(component).at(0);
        const Vector_c way = geometry::Normalised(store::Db().Get<db_point_s>(part(id).end)->p - startOf(id));
        const Vector_c other = geometry::Normalised(startOf(partsIn(component).at(1)) - startOf(id));
        const auto round = [](const Vector_c& v) {
            return std::to_string(std::lround(v.x)) + " " + std::to_string(std::lround(v.y)) + " " + std::to_string(std::lround(v.z));
        };
        return round(way) + ", " + round(other);
    };
    const struct {
        const char* name;
        std::vector<Vector_c> points;
        Vector_c axis;
        // A quarter turn about z takes x to y and y to -x, hence "0 1 0, -1 0 0" for the post. The
        // points lie on the axis of the turn in all three cases, so they do not move and cannot
        // tell how far the component was turned.
        const char *before, *after;
    } cases[] = {{"Post", {{0, 0, 0}}, {0, 0, 1}, "1 0 0, 0 1 0", "0 1 0, -1 0 0"},
                 {"Arm", {{0, 0, 0}}, {0, 1, 0}, "1 0 0, 0 1 0", "0 0 -1, 0 1 0"},
                 {"Rail", {{0, 0, 0}, {1000, 0, 0}}, {1, 0, 0}, "1 0 0, 0 1 0", "1 0 0, 0 0 1"}};
    for (const auto& [name, points, axis, before, after] : cases) {
        const int first = m->DefineCustomPart(name, "", {beam({0, 0, 0}, {1000, 0, 0}), beam({0, 200, 0}, {1000, 200, 0})}, points, true);
        EXPECT_EQ(wayOf(first), before);
        // The copy is made while the original is still unturned, and the original is turned by
        // itself afterwards. Both must end up the same.
        const Ids_t copies = m->RotateCopy({first}, {}, axis, quarter);
        m->CommitChanges();
        ASSERT_EQ(copies.size(), 1u);
        EXPECT_EQ(wayOf(copies[0]), after) << name;
        ASSERT_TRUE(m->RotateMove({first}, {}, axis, quarter));
        m->CommitChanges();
        store::Db().SetAttribute(first, "Rotation", 1);  // by the values of its dialog, there and back
        ASSERT_TRUE(m->RunComponent(first));
        store::Db().SetAttribute(first, "Rotation", 0);
        // Both are run again, because a turn kept only in the members would be lost when they are
        // rebuilt.
        for (const int id : {first, copies[0]}) {
            ASSERT_TRUE(m->RunComponent(id));
            EXPECT_EQ(wayOf(id), after) << name;
        }
    }
    const int arm = m->GetInstances("Arm", 0).at(0);
    // Turns the arm back so that it points along x again; its mirror image must then point along
    // -x. Only the first six characters are compared, which are the direction of the first part.
    ASSERT_TRUE(m->RotateMove({arm}, {}, {0, 1, 0}, -quarter));
    const Ids_t image = m->Mirror({arm}, MIRROR_COPY, 0, 0, quarter);
    m->CommitChanges();
    EXPECT_EQ(wayOf(image.at(0)).substr(0, 6), "-1 0 0") << "it reaches to the other side";
}

TEST(Definitions, ExplodedOnesLeaveNoVariables) {
    const OpenModel m;
    const int first = m->DefineCustomPart("Stub", "", {beam({0, 0, 0}, {1000, 0, 0})}, {{0, 0, 0}}, true);
    db_parameter_s thickness;
    thickness.name = "Thickness";
    thickness.value = 20.0;
    ASSERT_TRUE(store::Db().Insert(thickness, first));
    // The beam stays as an ordinary part, but the variable must go with the component and not turn
    // up among those that belong to none, listed under 0.
    ASSERT_TRUE(m->ExplodeComponent(first));
    EXPECT_EQ(store::Db().Count(DB_PART), 1u);
    EXPECT_TRUE(m->GetParameterRecords(0).empty());
}

TEST(Definitions, FormulasSetPropertiesOfMembers) {
    const OpenModel m;
    const int lower = beam({0, 0, 0}, {1000, 0, 0}), upper = beam({0, 200, 0}, {1000, 200, 0});
    const int first = m->DefineCustomPart("Pair", "", {lower, upper}, {{0, 0, 0}}, true);
    db_parameter_s thickness;
    thickness.name = "Thickness";
    thickness.value = 20.0;
    const int variable = store::Db().Insert(thickness, first);
    // The texts name the profile of one certain beam and can be used inside a formula. The content
    // is noted last, so that it is the state that refused formulas must leave untouched.
    const std::string ofUpper = m->GetPropertyReferenceText("proPROFILE", upper),
                      ofLower = m->GetPropertyReferenceText("proPROFILE", lower), before = modelContent();
    std::string fault;
    // Besides the read-only property, these are an unknown profile, a misspelt variable, a call
    // that is refused, a beam that refers to itself and a text without its closing quote.
    const struct {
        const char* property;
        std::string formula;
    } refused[] = {{"proLENGTH", "5000"},  // only read
                   {"proPROFILE", "\"none such\""},
                   {"proPROFILE", "\"PL\" + Thicknes + \"*100\""},
                   {"proPROFILE", "\"PL\" + fix(Thickness) + \"*100\""},
                   {"proPROFILE", ofLower},
                   {"proPROFILE", "\"PL"}};
    for (const auto& [property, formula] : refused) {
        EXPECT_FALSE(SetFormula(first, lower, property, formula, fault)) << formula;
        EXPECT_EQ(modelContent(), before) << formula;
    }
    // The lower beam now follows the upper one, so the reverse is refused. Its formula is set
    // before that of the upper beam, yet it must end up with the value that one gives: 20 makes
    // the upper beam "PL20*100", and the lower one takes that over.
    ASSERT_TRUE(SetFormula(first, lower, "proPROFILE", ofUpper, fault)) << fault;
    EXPECT_FALSE(SetFormula(first, upper, "proPROFILE", ofLower, fault)) << "in a circle";
    ASSERT_TRUE(SetFormula(first, upper, "proPROFILE", "\"PL\" + Thickness + \"*100\"", fault)) << fault;
    ASSERT_TRUE(m->RefreshParameters(first));
    EXPECT_EQ(part(lower).profile, "PL20*100");
    EXPECT_TRUE(IsUsedInFormulas(first, "Thickness"));
    // Names count only as a whole, so "Thick" is not found inside "Thickness", and the variable is
    // not found outside its component.
    EXPECT_FALSE(IsUsedInFormulas(first, "Thick") || IsUsedInFormulas(0, "Thickness"));
    ASSERT_TRUE(m->StoreDefinition(first, "Pair", {}));

    const int other = place("Pair", {5000, 0, 0});
    store::Db().SetAttribute(other, "Thickness", 15.0);
    ASSERT_TRUE(m->UpdateInstance(other));
    // In a copy the reference must lead to the copied upper beam. If it still led to the original,
    // the lower beam here would be PL20*100.
    for (const int id : partsIn(other)) EXPECT_EQ(part(id).profile, "PL15*100") << "each speaks of its own neighbour";
    EXPECT_EQ(part(lower).profile, "PL20*100");

    // With the variable gone the formula has no value. The profile stays as it was and does not
    // become "PL0*100".
    store::Db().Erase(variable);
    EXPECT_TRUE(m->RefreshParameters(first));
    EXPECT_EQ(part(lower).profile, "PL20*100") << "an unknown name is no 0";
}

TEST(Definitions, AFlightHasAsManyTreadsAsItsVariableSays) {
    const OpenModel m;
    // The order is three treads, the rail, then the weld between rail and last tread. The indexes
    // used below depend on it.
    Ids_t members;
    for (const double x : {0, 300, 600}) members.push_back(beam({x, 0, x}, {x, 1000, x}, "PL10*250"));
    const int last = members.back(), rail = beam({0, 0, 600}, {900, 0, 600}, "PL10*100");
    db_weld_s post, weld;
    ASSERT_TRUE(m->CreateWeld(post, rail, last));
    members.insert(members.end(), {rail, post.id});
    const int first = m->DefineCustomPart("Flight", "", members, {{0, 0, 0}}, true);
    db_parameter_s treads;
    treads.name = "Treads";
    treads.value = 3.0;
    store::Db().Insert(treads, first);
    std::string fault;
    // Whether a member is made has to be a condition or a number; a text is refused.
    EXPECT_FALSE(SetFormula(first, last, MemberCreation, "\"yes\"", fault));
    // The last tread needs more than 2 and the middle one more than 1, while the first has no
    // condition. The second formula gives 1 or 0 instead of a comparison, and both forms must
    // work.
    ASSERT_TRUE(SetFormula(first, last, MemberCreation, "Treads > 2", fault) &&
                SetFormula(first, members[1], MemberCreation, "if (Treads > 1) then 1 else 0 endif", fault));
    ASSERT_TRUE(m->RefreshParameters(first) && m->StoreDefinition(first, "Flight", {}));

    // Index 3 is the rail, after the three treads. The variable has its default of 3 here, so no
    // tread is missing.
    const int other = place("Flight", {0, 5000, 0}), own = partsIn(other).at(3);
    ASSERT_TRUE(m->CreateWeld(weld, own, beam({900, 5000, 600}, {900, 6000, 600})));
    // The counts repeat, grow, shrink and jump, so treads are both removed and made again. There
    // is one part more than the count, for the rail. Welds are the one in the first flight, the
    // user's own and, only with a third tread, the one of this instance.
    for (const double count : {1, 1, 2, 3, 1, 3}) {
        store::Db().SetAttribute(other, "Treads", count);
        ASSERT_TRUE(m->UpdateInstance(other));
        EXPECT_EQ(partsIn(other).size(), count + 1);
        EXPECT_EQ(store::Db().Ids(DB_WELDING).size(), count > 2 ? 3u : 2u) << "none without its tread";
        ASSERT_TRUE(store::Db().Find(weld.id)) << "what the user has joined to the rail stays";
        EXPECT_LT(geometry::Distance(startOf(own), {0, 5000, 600}), 0.1) << "the rail is still the same";
    }
    const int edited = m->CreateEditInstance(m->FindDefinition("Flight"), {});
    store::Db().SetAttribute(edited, "Treads", 1.0);
    EXPECT_TRUE(m->RefreshParameters(edited));
    // Three treads and the rail are there although Treads is 1, so the conditions are not applied
    // in an instance made for editing.
    EXPECT_EQ(partsIn(edited).size(), 4u) << "the editor shows all";
}

TEST(Definitions, OneThatFailsLeavesTheOldMembers) {
    const OpenModel m;
    const int first = m->DefineCustomPart("Chain", "", {beam({0, 0, 0}, {1000, 0, 0})}, {{0, 0, 0}}, true);
    const int other = place("Chain", {5000, 0, 0});
    // Building such a component would never end, so the update has to notice it and fail.
    db_macro_c_tag itself = *store::Db().Get<db_macro_c_tag>(other);  // the definition gets itself as a member
    itself.id = 0;
    ASSERT_TRUE(store::Db().Insert(itself, first));
    ASSERT_TRUE(m->StoreDefinition(first, "Chain", {}));
    EXPECT_FALSE(m->UpdateInstance(other)) << "now the component says that it failed";
    // Taken after the first failure, since that one may still change the record by marking it.
    // From then on a failed update must leave the content exactly as it is.
    const std::string before = modelContent();
    EXPECT_FALSE(m->UpdateInstance(other));
    EXPECT_EQ(modelContent(), before);
    EXPECT_FALSE(m->TakeFailedComponents().empty());
}

TEST(Definitions, RebuildingWhatIsStillTheSameChangesNothingForOthers) {
    const OpenModel m;
    m->DefineCustomPart("Stub", "", {beam({0, 0, 0}, {1000, 0, 0})}, {{0, 0, 0}}, true);
    const int instance = place("Stub", {5000, 0, 0}), member = partsIn(instance).at(0);
    m->CommitChanges();
    // The stamp is read after a commit, so that the changes made so far count as old and only
    // later ones are seen.
    int stamp = 0, unused = 0;
    m->GetModificationStamps(stamp, unused);
    EXPECT_TRUE(m->UpdateInstance(instance));
    m->CommitChanges();
    for (const int id : {member, part(member).start}) EXPECT_FALSE(m->ChangedAfter(id, stamp, 0)) << "a shared model would send it";
    // The counter-check: a real move must be seen as a change, or the expectations above would
    // prove nothing.
    ASSERT_TRUE(m->MoveObjects({instance}, {0, 100, 0}));
    m->CommitChanges();
    EXPECT_TRUE(m->ChangedAfter(part(member).start, stamp, 0));
}

TEST(Definitions, PartsAreAsLongAsTheyArePicked) {
    const OpenModel m;
    // Along x the girder lies at both ends, the plate covers 5990 to 6000 at the far end and the
    // cleat sits around the middle at 3000. They show how the far end, the cut and the middle each
    // follow a new length.
    const int girder = beam({10, 0, 0}, {5990, 0, 0}), endPlate = beam({5995, 0, -200}, {5995, 0, 200}, "PL200*10"),
              cleat = beam({2950, 0, 150}, {3050, 0, 150}, "PL10*100");
    // Three points of the plane x = 5900, which shortens the girder from 5990 to 5900.
    const Vector_c cut[] = {{5900, 0, 0}, {5900, 100, 0}, {5900, 0, 100}};
    ASSERT_TRUE(m->CreateFitting(girder, cut));
    m->DefineCustomPart("Girder", "", {girder, endPlate, cleat}, {{0, 0, 0}, {6000, 0, 0}}, true);
    // Gives the lowest and highest y of each member, measured from the first point, in the order
    // girder, plate, cleat. The component is laid along y, so the definition's x values turn up
    // here as y.
    const auto build = [&](double length) {  // along y
        db_macro_c_tag part;
        part.name = "Girder";
        part.joint_no = -1;
        part.definition = m->FindDefinition("Girder");
        part.points = {{0, 1000, 0}, {0, 1000 + length, 0}};
        const int id = m->InsertMacro(part, macroInput_t(), nullptr);
        std::vector<int> ends;
        for (const int member : partsIn(id)) {
            geometry::Extrema_c box;
            for (const Vector_c& p : m->GetVertices(member)) box.Add(p);
            for (const double y : {box.min.y, box.max.y}) ends.push_back(int(std::lround(y - 1000)));
        }
        return ends;
    };
    EXPECT_EQ(build(6000), (std::vector<int>{10, 5900, 5990, 6000, 2950, 3050}));
    // With 3000 more between the points, the far end and the cut move by 3000, from 5900 to 8900,
    // and the cleat in the middle by half of it, from 2950 to 4450. The near end stays at 10.
    EXPECT_EQ(build(9000), (std::vector<int>{10, 8900, 8990, 9000, 4450, 4550}));
    // Shortening works the same way: 4000 less takes the cut from 5900 to 1900 and the cleat from
    // 2950 to 950.
    EXPECT_EQ(build(2000), (std::vector<int>{10, 1900, 1990, 2000, 950, 1050}));
    // Without this attribute the members keep the lengths they were defined with, even when the
    // points are 9000 apart.
    store::Db(2).SetAttribute(m->FindDefinition("Girder"), "__format", std::nullopt);  // in models of before
    EXPECT_EQ(build(9000), (std::vector<int>{10, 5900, 5990, 6000, 2950, 3050}));
}

TEST(Definitions, PasswordsAreKeptAsHashes) {
    const OpenModel m;
    ASSERT_TRUE(m->DefineCustomPart("Secret", "", {beam({0, 0, 0}, {1000, 0, 0})}, {{0, 0, 0}}, true));
    EXPECT_FALSE(m->HasPassword("Secret"));
    // As long as no password is set, whatever is entered is accepted.
    EXPECT_TRUE(m->CheckPassword("Secret", "anything"));
    ASSERT_TRUE(m->SetPassword("Secret", "open sesame"));
    EXPECT_TRUE(m->CheckPassword("Secret", "open sesame"));
    EXPECT_FALSE(m->CheckPassword("Secret", "Open sesame"));
    // One word of the password is enough to search for, so that a part of it left in the content
    // is found too.
    EXPECT_EQ(modelContent().find("sesame"), std::string::npos);
    store::Db(2).SetAttribute(m->FindDefinition("Secret"), "__password", "plain");  // an old model
    // A value stored as plain text is still accepted. After this check the content may no longer
    // show it, and the second check proves that what is kept instead still fits the same password.
    EXPECT_TRUE(m->CheckPassword("Secret", "plain"));
    EXPECT_EQ(modelContent().find("plain"), std::string::npos);
    EXPECT_TRUE(m->CheckPassword("Secret", "plain"));
}

TEST(Packages, CarryDefinitionsToAnotherModel) {
    // Notes results in the order they arrive, "+" for a success and "-" for a failure, so that one
    // string shows both outcome and order.
    struct Log_c : cieLogWriter_i {
        std::string text;
        void Import(const std::string&) override {}
        void Delete(const std::string&) override {}
        void Succeeded(const std::string& name) override { text += "+" + name; }
        void Failed(const std::string& name) override { text += "-" + name; }
        void WriteLine(const std::string&) override {}
    } log;
    const OpenModel m;
    const int inner = m->DefineCustomPart("Plate", "", {beam({0, 0, 0}, {300, 0, 0}, "PL10*100")}, {{0, 0, 0}}, true);
    ASSERT_TRUE(m->DefineCustomPart("Bracket", "", {beam({0, 0, 0}, {1000, 0, 0}), inner}, {{0, 0, 0}}, true));
    const std::string first[] = {"Bracket"}, package = m.folder + "/out.uel", note = m.folder + "/out_ec_uel.txt";
    // Asking for Bracket alone must also give Plate, because Bracket cannot be built without it.
    const std::vector<std::string> names = m->GetExportList(first);
    ASSERT_EQ(names, (std::vector<std::string>{"Bracket", "Plate"}));
    writeFile(note, "catalog");
    const auto writer = m->CreatePackageWriter(package, m.folder);
    // Bracket was defined as a custom part, so it is taken by AddCustomPart and refused here.
    EXPECT_FALSE(writer->AddComponent("Bracket"));
    for (const std::string& name : names) EXPECT_TRUE(writer->AddCustomPart(name));
    writer->AddCompanionFile(note);
    ASSERT_TRUE(writer->Write());
    // Gives null when the file cannot be opened or its version is not accepted, so callers need to
    // test only the pointer. The reader is handed the log by reference, which is why that is
    // declared before it.
    const auto read = [&](const std::string& path) {
        auto reader = m->CreatePackageReader(path, m.folder, log);
        return reader->Open(nullptr) && reader->IsVersionAccepted() ? std::move(reader) : nullptr;
    };

    ASSERT_TRUE(openModel(m.folder + "/other.db1", true));
    // The other model already has a plate, written in small letters and 20 instead of 10 thick.
    // The import has to replace its content without giving it a new id.
    ASSERT_TRUE(m->DefineCustomPart("plate", "ours", {beam({0, 0, 0}, {500, 0, 0}, "PL20*100")}, {{0, 0, 0}}, true));
    const int ours = m->FindDefinition("Plate"), instance = place("Plate", {0, 5000, 0});
    const auto reader = read(package);
    ASSERT_TRUE(reader);
    EXPECT_EQ(readFile(reader->GetCatalogTextPath()), "catalog");
    EXPECT_EQ(reader->GetContents().GetIds().size(), 2u);
    std::vector<PackageComponent_c> imported;
    EXPECT_EQ(reader->Import(reader->GetContents().GetIds(), nullptr, imported), 2);
    // Plate comes first although the export list began with Bracket: what is contained has to be
    // there before the component that uses it.
    EXPECT_EQ(log.text, "+Plate+Bracket");
    EXPECT_EQ(m->FindDefinition("Plate"), ours) << "instances know it by its identifier";
    // The import changes the definitions; the instances that already exist are passed to the
    // callback one by one and rebuilt there. The plate placed before then changes from PL20*100 to
    // PL10*100.
    for (const PackageComponent_c& component : imported) component.UpdateInstances([&](int id) { EXPECT_TRUE(m->UpdateInstance(id)); });
    EXPECT_EQ(part(partsIn(instance).at(0)).profile, "PL10*100");
    const int bracket = place("Bracket", {9000, 0, 0});
    // The girder only. The plate is inside the nested component, which is looked up among the
    // members below.
    EXPECT_EQ(partsIn(bracket).size(), 1u);
    const Ids_t members = store::Db().Children(bracket);
    const auto nested = std::ranges::find_if(members, [](int id) { return store::Db().Find(id)->type == DB_MACRO; });
    ASSERT_NE(nested, members.end());
    EXPECT_EQ(partsIn(*nested).size(), 1u);

    const std::string before = modelContent(), bytes = readFile(package);
    // An empty file, one of another kind and one cut off in the middle must be refused on opening,
    // and none of them may change the model.
    for (const std::string& broken : {std::string(), std::string("text"), bytes.substr(0, bytes.size() / 2)}) {
        writeFile(m.folder + "/broken.uel", broken);
        EXPECT_FALSE(read(m.folder + "/broken.uel"));
    }
    EXPECT_EQ(modelContent(), before);
}

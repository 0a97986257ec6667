// The engine that ships, against the closed forms of the textbooks. Metres and newtons.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <nlohmann/json.hpp>
#include <numbers>

#include "support/folders.h"

using nlohmann::json;

namespace {

constexpr double e = 210e9, area = 5381e-6, iy = 8356e-8, iz = 604e-8, wy = 557e-6, torsion = 20.1e-8, strength = 235e6;  // IPE300
constexpr double p = 10000;
// Indices into the six values of a movement, a reaction or the forces in a member. As a force, x
// is positive when pulled; aboutY is positive at a clamped end and negative where a beam sags.
enum { x, y, z, aboutX, aboutY, aboutZ };

// Takes one character per direction, in the order of the enum above; whatever is neither 'x' nor
// '.' becomes a spring. One stiffness fills the six places, so two springs at the same end are
// equally stiff.
json freedom(std::string_view codes, double spring = 0) {  // "xxx..s": fixed, free, spring
    json code = json::array();
    for (const char c : codes) code.push_back(c == 'x' ? 0 : c == '.' ? 1 : 2);
    return {{"code", code}, {"spring", std::vector(6, spring)}};
}

// Collects a frame as JSON, has the engine calculate it in a process of its own and reads the
// results back. Ids are positions in nodes and members, and the results are indexed by them, so a
// test may clear a list or drop its last entry, but not take one from the middle.
struct Solver : testing::Test {
    int Node(std::array<double, 3> at, std::string_view support = "......", double spring = 0) {
        const int id = static_cast<int>(nodes.size());
        nodes.push_back({{"id", id}, {"at", at}, {"support", freedom(support, spring)}});
        return id;
    }
    int Member(int a, int b, std::string_view start = "xxxxxx", std::string_view end = "xxxxxx", double spring = 0) {
        const int id = static_cast<int>(members.size());
        members.push_back({{"id", id}, {"nodes", {a, b}}, {"section", 0}, {"material", 0}, {"up", {0, 0, 1}}});
        members.back()["release"] = {freedom(start, spring), freedom(end, spring)};
        return id;
    }
    int Chain(int from, std::array<double, 3> step, int count) {
        for (int i = 0; i < count; ++i) {
            // A copy, as Node appends to nodes and may move what it holds.
            std::array<double, 3> at = nodes[from]["at"];
            const int next = Node({at[0] + step[0], at[1] + step[1], at[2] + step[2]});
            Member(std::exchange(from, next), next);
        }
        return from;
    }

    // If the engine fails, cases still holds the results of the run before, so a test has to make
    // sure of an empty return before it reads them. Place 0 of cases is load case 1 as it is,
    // place 1 is 1.5 times and place 2 is -1 times that, unless design replaces the lists.
    std::string Run(const std::vector<json>& loads) {  // the error, if any
        const json section{{"area", area}, {"shearArea", 0}, {"torsion", torsion}, {"Iy", iy},     {"Iz", iz},
                           {"Wy", wy},     {"Wz", 80.5e-6},  {"height", 0.3},      {"width", 0.15}};
        const json material{{"e", e}, {"poisson", 0.3}, {"thermal", 12e-6}, {"strength", strength}};
        json input{{"nodes", nodes}, {"members", members}, {"links", links}};
        input["sections"].push_back(section);
        input["materials"].push_back(material);
        input["cases"].push_back({{"id", 1}, {"loads", loads}});
        // Load case 7 is not in the input; the combination still has to come out as 1.5 times case
        // 1.
        input["combinations"].push_back({{"id", 2}, {"factors", {{1, 1.5}, {7, 1.0}}}});
        input["combinations"].push_back({{"id", 3}, {"factors", {{1, -1.0}}}});
        input.update(design);
        writeFile(folder.path() / "input.json", input.dump());
        const std::string command = "cd '" + folder.path().string() + "' && '" + runFolder() + "/bin/girdex-frame' >told";
        if (std::system(command.c_str()) != 0) return readFile(folder.path() / "told");
        const json results = json::parse(readFile(folder.path() / "results.json"));
        cases = results["cases"];
        if (results.contains("reinforcement")) reinforcement = results["reinforcement"][0]["area"];
        return "";
    }
    double Moved(int node, int direction) { return cases[0]["nodes"][node]["moved"][direction]; }
    // Place 0 is the start of the member, place 5 its middle.
    double Force(int member, int place, int direction) { return cases[0]["members"][member]["forces"][place][direction]; }
    double Utility(int member, int loadCase = 0) { return cases[loadCase]["members"][member]["utility"]; }

    static json On(int node, std::array<double, 3> force, std::array<double, 3> moment = {}) {
        return {{"node", node}, {"force", force}, {"moment", moment}};
    }
    static json Spread(int member, double length, std::array<double, 3> force) {
        return {{"member", member}, {"from", 0}, {"to", length}, {"force", force}, {"forceTo", force}};
    }

    TemporaryFolder folder;
    json nodes = json::array(), members = json::array(), links = json::array(), cases, design = json::object();
    double reinforcement = 0;
};

}  // namespace

// The tolerance is a share of the wanted value and would be none at all for zero, so such values
// take EXPECT_NEAR with a bound of their own.
#define EXPECT_CLOSE(value, wanted) EXPECT_NEAR(value, wanted, std::abs(wanted) * 1e-6)
#define EXPECT_TOLD(error, piece) EXPECT_PRED_FORMAT2(testing::IsSubstring, piece, error)

TEST_F(Solver, BendsASkewMastOfManyMembersOnAStubFarFromTheOrigin) {
    // From the inside out: 100 members of 0.1 m, a stub of 1 mm and 100 more of 0.1 m, 20.001 m in
    // line. Bending stiffness goes with 1/l³, so the stub is a million times as stiff as its
    // neighbours, which must not cost the result its digits.
    const int tip =
        Chain(Chain(Chain(Node({1000, 2000, 0}, "xxxxxx"), {0.06, 0.08, 0}, 100), {0.0006, 0.0008, 0}, 1), {0.06, 0.08, 0}, 100);
    ASSERT_EQ(Run({On(tip, {0, 0, -p})}), "");
    EXPECT_CLOSE(Moved(tip, z), -p * std::pow(20.001, 3) / (3 * e * iy));
    EXPECT_CLOSE(Force(0, 0, aboutY), p * 20.001);
}

TEST_F(Solver, CarriesThroughRigidLinks) {
    const int tip = Chain(Node({0, 0, 0}, "xxxxxx"), {3, 0, 0}, 1), arm = Node({6, 0, 0});
    links.push_back({arm, tip});
    // A foot that three bolts clamp, none of which resists turning
    const int foot = Node({0, 5, 0}), top = Chain(foot, {0, 0, 4}, 1);
    for (const auto& at : {std::array{0.2, 5.0, 0.0}, {-0.2, 5.2, 0.0}, {-0.2, 4.8, 0.0}}) links.push_back({foot, Node(at, "xxx...")});
    ASSERT_EQ(Run({On(arm, {0, 0, -p}), On(top, {p, 0, 0})}), "");
    EXPECT_CLOSE(Force(0, 0, aboutY), 6 * p);
    // The outer 3 m are stiff. A beam bending over the full 6 m would sink by 216 / 3; the outer
    // half's own bending, 27 / 3, falls away, which leaves 63 p / (e iy).
    EXPECT_CLOSE(Moved(arm, z), -p * (216 - 27) / (3 * e * iy));
    EXPECT_CLOSE(Moved(top, x), p * 64 / (3 * e * iy));
}

TEST_F(Solver, GivesEachOfTheLinkedSupportsItsOwn) {
    const int left = Node({0, 0, 0}, "xxxxxx"), right = Node({0.3, 0, 0}, "xxxxxx");
    const int leftTop = Chain(left, {0, 0, 4}, 1), rightTop = Chain(right, {0, 0, 4}, 1);
    links.push_back({left, right});
    // A foot between four bolts, which hold its moment by pull and pressure
    const int foot = Node({0, 5, 0}), top = Chain(foot, {0, 0, 4}, 1);
    int bolts[4];
    for (int i = 0; i < 4; ++i) links.push_back({foot, bolts[i] = Node({i % 2 ? 0.1 : -0.1, i / 2 ? 5.1 : 4.9, 0}, "xxx...")});
    ASSERT_EQ(Run({On(leftTop, {0, 0, -p}), On(rightTop, {0, 0, -2 * p}), On(top, {p, 0, -p})}), "");
    const auto reaction = [this](int node, int direction) -> double { return cases[0]["nodes"][node]["reaction"][direction]; };
    EXPECT_CLOSE(reaction(left, z), p);
    EXPECT_CLOSE(reaction(right, z), 2 * p);
    EXPECT_NEAR(reaction(left, aboutY), 0, 1e-3);
    for (int i = 0; i < 4; ++i) {
        EXPECT_CLOSE(reaction(bolts[i], x), -p / 4);
        // The push at 4 m height makes 40 kNm. Two rows of two bolts, 0.2 m apart, take it with 40
        // / (0.2 · 2) = 100 kN per bolt, pressed towards +x and pulled on the other side; the
        // vertical load adds 2.5 kN to each.
        EXPECT_CLOSE(reaction(bolts[i], z), p / 4 + (i % 2 ? 1 : -1) * 4 * p / 0.4);
        EXPECT_NEAR(reaction(bolts[i], aboutY), 0, 1e-3);
    }
}

TEST_F(Solver, KnowsBeamsByTheirEnds) {
    // The beams lie on top of each other without sharing a node, which keeps them independent in
    // one run. Springs of 2 e iy / l halve the end moment of a clamped beam from 1/12 to 1/24, and
    // the middle gets 1/8 - 1/24 = 1/12.
    const struct {
        const char *start, *end;
        double spring, atStart, inMiddle;  // of w·l²
    } beams[] = {{"xxxxxx", "xxxxxx", 0, 1.0 / 12, -1.0 / 24},
                 {"xxxxxx", "xxxx..", 0, 1.0 / 8, -1.0 / 16},
                 {"xxx...", "xxx...", 0, 0, -1.0 / 8},
                 {"xxxxsx", "xxxxsx", 2 * e * iy / 6, 1.0 / 24, -1.0 / 12}};
    std::vector<json> loads;
    for (const auto& beam : beams) {
        const int start = Node({0, 0, 0}, "xxxxxx"), end = Node({6, 0, 0}, "xxxxxx");
        loads.push_back(Spread(Member(start, end, beam.start, beam.end, beam.spring), 6, {0, 0, -p}));
    }
    ASSERT_EQ(Run(loads), "");
    for (int i = 0; const auto& beam : beams) {
        EXPECT_NEAR(Force(i, 0, aboutY), beam.atStart * p * 36, 1e-3) << beam.end;
        EXPECT_NEAR(Force(i++, 5, aboutY), beam.inMiddle * p * 36, 1e-3) << beam.end;
    }
}

TEST_F(Solver, MovesAnEndThatSlidesWithItsMemberNotWithItsNode) {
    // sags is how far a cantilever's free end sinks under the even load, asStiff how firmly that
    // end resists a force. An end that may slide and turn sinks by all of sags, one that can't
    // turn by a third, one on a spring of asStiff by half.
    const double sags = -p * std::pow(6, 4) / (8 * e * iy), asStiff = 3 * e * iy / 216;
    constexpr double sinks = -0.01;
    struct Beam_s {
        const char *start, *end;
        double spring, change, onBeam;  // the latter per metre
        int way;
        double moved;
    };
    const Beam_s beams[] = {
        {"xxxxxx", "xx.x..", 0, 0, -p, z, sags},           {"xx.x..", "xxxxxx", 0, 0, -p, z, sags},
        {"xxxxxx", "xx.xxx", 0, 0, -p, z, sags / 3},       {"xxxxxx", "xxsx..", asStiff, 0, -p, z, sags / 2},
        {"xxxx..", ".xxx..", 0, 30, 0, x, 12e-6 * 30 * 6}, {"xxxxxx", "xx.x..", 0, 0, 0, z, 0},  // though its node sinks
        {"xxxxxx", "xxsx..", asStiff, 0, 0, z, sinks / 2}};                                      // which pulls it down
    std::vector<json> loads;
    for (const Beam_s& beam : beams) {
        const double row = static_cast<double>(members.size());
        const bool isPulled = beam.change == 0 && beam.onBeam == 0;
        // The spring of 1e12 N/m is millions of times stiffer than the beam with its 2.4e5 N/m, so
        // a load of sinks · 1e12 lowers the node by 1 cm, whatever the beam adds.
        const int end = Node({6, row, 0}, isPulled ? "xxsxxx" : "xxxxxx", 1e12);
        const int member = Member(Node({0, row, 0}, "xxxxxx"), end, beam.start, beam.end, beam.spring);
        if (isPulled) loads.push_back(On(end, {0, 0, sinks * 1e12}));
        if (beam.change != 0) loads.push_back({{"member", member}, {"change", beam.change}});
        if (beam.onBeam != 0) loads.push_back(Spread(member, 6, {0, 0, beam.onBeam}));
    }
    ASSERT_EQ(Run(loads), "");
    for (size_t i = 0; i < std::size(beams); ++i)
        EXPECT_NEAR(cases[0]["members"][i]["moved"]["by"][beams[i].way].get<double>(), beams[i].moved, 1e-7) << i;
}

TEST_F(Solver, RestsOnASpring) {
    const int root = Node({0, 0, 0}, "xxxxxx"), tip = Node({3, 0, 0}, "..s...", 3 * e * iy / 27);
    Member(root, tip);
    ASSERT_EQ(Run({On(tip, {0, 0, -p})}), "");
    EXPECT_CLOSE(Force(0, 0, aboutY), 3 * p / 2) << "the spring is as stiff as the beam";
}

TEST_F(Solver, LetsTheNodesOfATrussTurnUnlessALoadTurnsThem) {
    for (const char* hinge : {"xxxx..", "xxx..."}) {
        nodes.clear();
        members.clear();
        // Its members are hinged, so nothing resists the turning of this node, which is allowed
        // while no moment acts on it. Feet 3 m out and a top 4 m up make bars of 5 m: each takes p
        // / 3 · 5/4.
        const int top = Node({0, 0, 4});
        for (const double angle : {0.3, 0.3 + 2 * M_PI / 3, 0.3 - 2 * M_PI / 3})
            Member(Node({3 * std::cos(angle), 3 * std::sin(angle), 0}, "xxx..."), top, hinge, hinge);
        ASSERT_EQ(Run({On(top, {0, 0, -p})}), "") << hinge;
        EXPECT_CLOSE(Force(1, 5, x), -p / 3 * 5 / 4);
        EXPECT_CLOSE(Moved(top, z), -p * 125 / (3 * 16 * e * area));
        EXPECT_TOLD(Run({On(top, {0, 0, -p}, {0, 100, 0})}), "nothing carries the load about");
    }
}

TEST_F(Solver, NamesTheNodeOfAMechanismAlsoWhereNoLoadMovesIt) {
    for (const int count : {1, 7, 200, 1000})
        for (const auto& step : {std::array{0.3, 0.0, 0.0}, {0.31, 0.07, 0.11}}) {
            nodes.clear();
            members.clear();
            // The foot can turn about y, so the whole chain swings, but the load points along the
            // chain and does not set it off. The engine has to find this from the stiffness, with
            // 1000 members as with one.
            const int tip = Chain(Node({0, 0, 0}, "xxxx.x"), step, count);
            // The line end keeps NODE$7 from matching NODE$70.
            EXPECT_TOLD(Run({On(tip, step)}), "moves freely along z at NODE$" + std::to_string(tip) + '\n');
        }
}

// A girder of two halves, hinged where they meet: joists that end on it would have to be twisted. A beam that carries a balcony is.
TEST_F(Solver, LetsNoBeamStandByTheTorsionOfWhatEndsOnIt) {
    struct Case_s {
        const char* name;
        const char* middle;    // the joint between the halves
        const char* joist;     // its joint at the girder
        const char* expected;  // none: it stands
    };
    // "xxxx.." frees bending but still holds a member's twist. By that a hinged joist could keep
    // half the girder from turning about y, and it must not count.
    constexpr const char *clamped = "xxxxxx", *hinged = "xxxx..";
    for (const Case_s& one : {Case_s{"no column", hinged, hinged, "moves freely along z at NODE$2"},
                              {"in one piece", clamped, hinged, ""},
                              {"a joist that is clamped to it", hinged, clamped, ""}}) {
        nodes.clear();
        members.clear();
        const int start = Node({0, 0, 0}, "xxxx.x"), at = Node({2, 0, 0}), middle = Node({5, 0, 0}), end = Node({10, 0, 0}, "xxxx.x");
        Member(start, at, hinged);
        Member(at, middle, clamped, one.middle);
        Member(middle, end, one.middle, hinged);
        const int between = Node({2, 3, 0});
        Member(at, between, one.joist);
        // Compares pointers, which works because the cases take their joists from hinged and
        // clamped and not from literals of their own.
        Member(between, Node({2, 6, 0}, clamped), clamped, hinged == one.joist ? hinged : clamped);
        const std::string told = Run({On(middle, {0, 0, -p})});
        if (*one.expected)
            EXPECT_TOLD(told, one.expected);
        else
            EXPECT_EQ(told, "") << one.name;
    }
    nodes.clear();
    members.clear();
    const int root = Node({3, 0, 0}), tip = Node({3, -1, 0});
    Member(Node({0, 0, 0}, clamped), root, hinged);
    Member(root, Node({6, 0, 0}, clamped), clamped, hinged);
    Member(root, tip);
    EXPECT_EQ(Run({On(tip, {0, 0, -p})}), "") << "a balcony";
}

TEST_F(Solver, LosesNoLoad) {
    // lonely is tied to nothing. The first run shows that this is accepted; a load on it is not.
    const int start = Node({0, 0, 0}, "xxxxxx"), end = Node({6, 0, 0}, "xxxxxx"), lonely = Node({9, 0, 0});
    const int sliding = Member(start, end, ".xxxxx", ".xxxxx");
    EXPECT_EQ(Run({Spread(sliding, 6, {0, 0, -p})}), "");
    EXPECT_TOLD(Run({Spread(sliding, 6, {p, 0, 0})}), "move freely under its load");
    EXPECT_TOLD(Run({On(lonely, {0, 0, -p})}), "nothing carries the load along z at NODE$2");
}

TEST_F(Solver, BendsAwayFromTheWarmSide) {
    const int tip = Chain(Node({0, 0, 0}, "xxxxxx"), {3, 0, 0}, 1);
    // The first value warms the whole section, the others are differences across its width and
    // height. Over the height of 0.3 m the curvature is 12e-6 · 10 / 0.3 = 4e-4 per metre, times
    // l² / 2 = 4.5 gives 1.8 mm.
    ASSERT_EQ(Run({{{"member", 0}, {"change", 30}, {"acrossY", 10}, {"acrossZ", 10}}}), "");
    EXPECT_CLOSE(Moved(tip, x), 12e-6 * 30 * 3);
    EXPECT_CLOSE(Moved(tip, y), -12e-6 * 10 / 0.15 * 9 / 2);
    EXPECT_CLOSE(Moved(tip, z), -12e-6 * 10 / 0.3 * 9 / 2);
}

TEST_F(Solver, FindsTheGreatestStressUnderAForceAndFromTorsion) {
    const int left = Node({0, 0, 0}, "xxxx.."), right = Node({6, 0, 0}, ".xx..."), beam = Member(left, right);
    const int twisted = Chain(Node({0, 5, 0}, "xxxxxx"), {3, 0, 0}, 1);
    // Without an end the load acts at one point, 0.3 m from the start, where the moment is 10 ·
    // 0.3 · 5.7 / 6 = 2.85 kNm. The even places are 0.6 m apart and miss it, hence the look at the
    // peaks.
    ASSERT_EQ(Run({{{"member", beam}, {"from", 0.3}, {"force", {0, 0, -p}}}, On(twisted, {}, {1000, 0, 0})}), "");
    EXPECT_CLOSE(Utility(beam), p * 0.3 * 5.7 / 6 / wy / strength);
    EXPECT_CLOSE(Utility(beam, 1), 1.5 * Utility(beam));
    double most = 0;
    for (const json& peak : cases[0]["members"][beam]["peaks"]) most = std::min(most, peak["forces"][aboutY].get<double>());
    EXPECT_CLOSE(most, -p * 0.3 * 5.7 / 6) << "between the even places";
    // The input has no thickness of the flanges, so the engine has to get it from the other
    // values; the wider tolerance leaves room for that. The shear stress of 53 MPa, times √3, is
    // about 0.39 of the strength.
    EXPECT_NEAR(Utility(1), std::sqrt(3) * 1000 * 0.0107 / torsion / strength, 0.01) << "flanges of 10.7 mm";
}

// IPE300, 6 m, held in the middle against buckling about z: by slendernesses of 0.513 and 0.953 it keeps 0.920 and 0.627 of 1265 kN.
TEST_F(Solver, ComparesPressedPartsWithTheirBucklingStrength) {
    const int foot = Node({0, 0, 0}, "xxxxxx"), top = Node({0, 0, 6}), column = Member(foot, top);
    design["struts"].push_back(
        {{"members", {column}}, {"length", {6, 3}}, {"inertia", {iy, iz}}, {"imperfection", {0.21, 0.34}}, {"yield", strength}});
    constexpr double wz = 80.5e-6;
    // Pressure alone gives 500 / 792.3 = 0.63 by the weak axis. The 20 kNm are 0.153 of what the
    // section bears, grow by 1 + 0.6 · 500 / 1163.7 = 1.26 and bring it to 0.82. Pulled, the
    // column can't buckle and its plain area counts: 0.40.
    const struct {
        double pressure, aboutY, aboutZ, utility;
    } loads[] = {{500e3, 0, 0, 500 / 792.3},
                 {500e3, 20e3, 0, 500 / 792.3 + (1 + 0.6 * 500 / 1163.7) * 20e3 / (wy * strength)},
                 {500e3, 0, 3e3, 500 / 792.3 + (1 + 0.6 * 500 / 792.3) * 3e3 / (wz * strength)},
                 {-500e3, 0, 0, 500e3 / (area * strength)}};
    for (const auto& [pressure, aboutY, aboutZ, utility] : loads) {
        // aboutY and aboutZ are the row's moments here and hide the indices of the enum. The
        // column is upright, so the moment about its own z axis is given about x of the frame.
        ASSERT_EQ(Run({On(top, {0, 0, -pressure}, {aboutZ, aboutY, 0})}), "");
        EXPECT_NEAR(Utility(column), utility, 2e-3 * utility) << aboutY << ' ' << aboutZ;
    }
}

// Half way up, what holds a column has to be stiffer than 2 P (1/a + 1/b). Few of this frame lie near it.
TEST_F(Solver, BucklesOnPastWhatIsTooSoftToHoldIt) {
    // This is 200 kN/m. Load case 1 by itself would need 133 kN/m, so its 6 m at a stiffness of
    // 190 kN/m show that the heaviest combination sets the buckling length for it, too.
    constexpr double pressure = 100e3, needed = 2 * 1.5 * pressure * (1 / 3.0 + 1 / 3.0);  // by the first combination
    for (const double stiffness : {0.95 * needed, 1.05 * needed}) {
        nodes = members = design = json::array();
        const int foot = Node({0, 0, 0}, "xxx..x"), half = Node({0, 0, 3}, "s.....", stiffness), top = Node({0, 0, 6}, "xx....");
        const std::vector<int> column{Member(foot, half), Member(half, top)};
        Chain(top, {0, 1, 0}, 100);
        design = {
            {"struts", {{{"members", column}, {"length", {3, 3}}, {"inertia", {iy, iz}}, {"imperfection", {0, 0}}, {"yield", strength}}}}};
        design["stays"].push_back({{"axis", 1}, {"way", {1, 0, 0}}, {"at", {0, 3, 6}}, {"sure", {1, 1, 1}}, {"nodes", {foot, half, top}}});
        design["stays"][0]["arms"] = json::array({{0, 0, 0}, {0, 0, 0}, {0, 0, 0}});
        design["stays"][0]["members"] = json::array({json::array(), {column[0]}, {column[1]}});
        ASSERT_EQ(Run({On(top, {0, 0, -pressure})}), "");
        EXPECT_EQ(cases[0]["members"][column[0]]["governs"][1], stiffness < needed ? 6 : 3) << stiffness;
    }
}

// 300 by 500 mm of C25/30 with B500, bars 50 mm from the surface. With the neutral axis in the middle, 1000 mm² at each face yield, and the
// concrete takes 1000 kN: together 323.9 kNm about y, by the same sums 177 kNm about z.
TEST_F(Solver, ReinforcesConcrete) {
    const int foot = Node({0, 0, 0}, "xxxxxx"), top = Node({0, 0, 1}), column = Member(foot, top);
    // About y the steel gives 1000 mm² · 434.8 MPa · 0.4 m = 173.9 kNm and the concrete, pressed
    // over 0.8 of its 250 mm, 1000 kN · 0.15 m = 150 kNm. In the second row half of each moment
    // adds up to the same need. The pull is left to the steel: 869.6 kN / 434.8 MPa = 2000 mm².
    // The last two are least amounts for a column: 0.002 of 150000 mm², and a tenth of the force,
    // 200 kN / 434.8 MPa.
    const struct {
        double pressure, aboutY, aboutZ, length;
        bool isColumn;
        double area;
    } loads[] = {{1000, 323.91, 0, 0.001, false, 2000},
                 {1000, 323.91 / 2, 176.96 / 2, 0.001, false, 2000},
                 {1000, 323.91 - 15 - 53.92, 0, 6, true, 2000},  // 6 m / 400 crooked, 54 mm by the second order
                 {-869.6, 0, 0, 0.001, false, 2000},
                 {0, 1, 0, 0.001, false, 360.2},  // twice 0.26 · 2.565 / 500 of the effective section
                 {0, 1, 0, 0.001, true, 300},
                 {2000, 1, 0, 0.001, true, 460}};
    // An empty list replaces the combinations of Run; the one of 1.5 would ask for more steel than
    // the rows expect.
    design["combinations"] = json::array();
    for (const auto& [pressure, aboutY, aboutZ, length, isColumn, area] : loads) {
        design["concrete"] = {{{"members", {column}},
                               {"height", 0.5},
                               {"width", 0.3},
                               {"edge", {0.05, 0.05}},
                               {"length", {length, 0.001}},
                               {"fck", 25e6},
                               {"fcd", 25e6 / 1.5},
                               {"fyk", 500e6},
                               {"fyd", 500e6 / 1.15},
                               {"isColumn", isColumn}}};
        ASSERT_EQ(Run({On(top, {0, 0, -1000 * pressure}, {1000 * aboutZ, 1000 * aboutY, 0})}), "");
        EXPECT_NEAR(reinforcement * 1e6, area, 2e-3 * area) << pressure << ' ' << aboutY << ' ' << length;
    }
}

TEST_F(Solver, CountsThatLoadsGoAlong) {  // on a mast of ten pieces: H / P (tan kL / k - L), up to the load of Euler
    const double length = 4, stiff = e * iy, euler = std::pow(std::numbers::pi / length / 2, 2) * stiff;
    const int foot = Node({0, 0, 0}, "xxxxxx"), head = Chain(foot, {0, 0, length / 10}, 10);
    // Held along y, the mast can sway just in the plane of the load, and with up along x it bends
    // about its strong axis, as euler assumes.
    nodes[head]["support"] = freedom(".x....");
    for (json& member : members) member["up"] = {1, 0, 0};
    design["secondOrder"] = {{"turns", 20}, {"accuracy", 1e-4}};
    for (const double share : {0.15, 0.35}) {
        const double load = share * euler, k = std::sqrt(load / stiff);
        ASSERT_EQ(Run({On(head, {p, 0, -load})}), "");
        // At a share of 0.35, k · length is 0.93 and the way 1.53 times that of the first order,
        // close to 1 / (1 - 0.35).
        const double way = p / load * (std::tan(k * length) / k - length);
        EXPECT_NEAR(Moved(head, x), way, 0.003 * way);
        EXPECT_NEAR(std::abs(cases[0]["nodes"][foot]["reaction"][aboutY].get<double>()), p * length + load * way, 0.003 * p * length);
    }
    EXPECT_TOLD(Run({On(head, {p, 0, -1.1 * euler})}), "the frame buckles");
}

TEST_F(Solver, TellsOfEachFrameThatFallsUnderItsAxialForces) {
    constexpr double length = 4, euler = std::numbers::pi * std::numbers::pi * e * iz / (length * length), rodsPerArea = 1e-3;
    const json soft{{"e", e * rodsPerArea}, {"poisson", 0.3}, {"thermal", 12e-6}, {"strength", 0}};
    // A free mast buckles like a column of twice its length, hence a quarter of euler; with its
    // head kept from turning it reaches euler. The hinged frame leans on one rod, whose sideways
    // stiffness times the height gives about 400 kN. That is below the 782 kN of a hinged column,
    // so it sways before a column bends.
    const struct {
        const char *how, *foot, *head;
        bool hasRods;
        double bears;
    } frames[] = {{"a mast", "xxxxxx", "......", false, euler / 4},
                  {"a column that sways with its beams", "xxxxxx", "...xxx", false, euler},
                  {"hinged columns between two rods that cross, of which one is slack", "xxx..x", ".x....", true,
                   2 * e * area * rodsPerArea / (4 * std::numbers::sqrt2)}};
    for (const auto& [how, foot, head, hasRods, bears] : frames)
        for (const double share : {0.85, 1.0}) {
            nodes = members = json::array();
            const int feet[] = {Node({0, 0, 0}, foot), Node({length, 0, 0}, foot)},
                      heads[] = {Node({0, 0, length}, head), Node({length, 0, length}, head)};
            for (const int side : {0, 1}) Member(feet[side], heads[side]);
            if (hasRods) {
                Member(heads[0], heads[1]);
                for (const int side : {0, 1}) {
                    Member(feet[side], heads[1 - side]);
                    members.back().update({{"onlyCarries", 1}, {"material", 1}});
                }
                // Comes before the mast is added, whose members have to stay clamped.
                for (json& member : members) member["release"] = {freedom("xxxx.."), freedom("xxxx..")};
            }
            // Beside it a tie holds an arm that is free to turn sideways, under a load of its own
            const int mast = Node({0, 9, 0}, "xxxxxx"), top = Chain(mast, {0, 0, 1}, 2), tip = Node({2, 9, 1});
            // mast + 1 is the node half way up, as Chain numbers its nodes in a row.
            Member(mast + 1, tip, "xxxx..");
            Member(top, tip, "xxxx..", "xxxx..");
            for (json& member : members) member["up"] = {0.6, 0.8, 0.1};
            json& pressed = design["cases"] = json::array();
            const double load = share * bears;
            pressed.push_back({{"id", 1}, {"loads", {On(heads[0], {load / 10, 0, -load}), On(heads[1], {0, 0, hasRods ? 0 : -load / 2})}}});
            pressed.push_back({{"id", 2}, {"loads", {On(tip, {0, 0, -p})}}});
            design["combinations"] = json::array();
            // The factor 0 marks the combination that presses the frame; the four before it load
            // just the arm beside it. Ids run from -1 to -5, so LOAD$-5 is the one that can
            // buckle.
            for (const double factor : {1.0, 1.2, 1.3, 1.4, 0.0})
                design["combinations"].push_back(
                    {{"id", -1 - static_cast<int>(design["combinations"].size())}, {"factors", {{1, factor == 0 ? 1 : 0}, {2, factor}}}});
            design["materials"] = {{{"e", e}, {"poisson", 0.3}, {"thermal", 12e-6}, {"strength", 0}}, soft};
            // The cases in design replace the one that Run makes, so it gets no loads. Buckling
            // does not fail the run here: the engine tells of it in its output and still writes
            // results.
            ASSERT_EQ(Run({}), "") << how;
            EXPECT_EQ(readFile(folder.path() / "told").find("LOAD$-5: the frame buckles") != std::string::npos, share == 1)
                << how << ' ' << share;
        }
}

TEST_F(Solver, HoldsPressedColumnsByRodsOfWhichOneIsSlack) {  // the more firmly the frame is pressed, the more the other one carries
    const int feet[] = {Node({0, 0, 0}, "xxx..."), Node({4, 0, 0}, "xxx...")},
              heads[] = {Node({0, 0, 4}, ".x...."), Node({4, 0, 4}, ".x....")};
    for (const int side : {0, 1}) Member(feet[side], heads[side], "xxxx..", "xxxx..");
    Member(heads[0], heads[1], "xxxx..", "xxxx..");
    for (const int side : {0, 1}) {
        Member(feet[side], heads[1 - side], "xxxx..", "xxxx..");
        members.back()["onlyCarries"] = 1;
    }
    design["secondOrder"] = {{"turns", 20}, {"accuracy", 1e-4}};
    ASSERT_EQ(Run({On(heads[0], {p, 0, -50 * p}), On(heads[1], {0, 0, -50 * p})}), "");
    for (const auto& [loadCase, factor] : {std::pair(0, 1.0), {1, 1.5}}) {
        const json& found = cases[loadCase];
        // Member 3 is the pulled rod, after two columns and the beam. Its force over √2 is the
        // horizontal part: the push p, and what the 100 p on the columns add by leaning by way
        // over 4 m.
        const double way = found["nodes"][heads[1]]["moved"][x], rod = found["members"][3]["forces"][0][0].get<double>() / std::sqrt(2);
        EXPECT_GT(way, 0);
        EXPECT_NEAR(rod, factor * (p + 100 * p * way / 4), 0.01 * p) << "what the columns push it on, too";
        EXPECT_NEAR(found["members"][4]["forces"][0][0].get<double>(), 0, 0.01 * p);
    }
}

TEST_F(Solver, LeavesSlackWhatOnlyCarriesTheOtherWay) {
    const int left = Node({0, 0, 0}, "xxx.x."), right = Node({4, 0, 0}, "xxx.x."), topLeft = Node({0, 0, 3}, "..x..."),
              topRight = Node({4, 0, 3}, "......");
    nodes[topLeft]["support"] = nodes[topRight]["support"] = freedom(".x....");
    for (const auto& [a, b] : {std::pair(left, topLeft), {right, topRight}, {topLeft, topRight}}) Member(a, b, "xxxx..", "xxxx..");
    const int rising = Member(left, topRight, "xxxx..", "xxxx.."), falling = Member(topLeft, right, "xxxx..", "xxxx..");
    members[rising]["onlyCarries"] = members[falling]["onlyCarries"] = 1;
    ASSERT_EQ(Run({On(topLeft, {p, 0, 0})}), "");
    // A push along +x stretches the rising rod, one along -x the falling one. Both are 5 m long
    // over a width of 4 m, hence 5/4 of the push.
    for (const auto& [loadCase, push] : {std::pair(0, p), {1, 1.5 * p}, {2, -p}}) {
        const auto force = [&](int member) -> double { return cases[loadCase]["members"][member]["forces"][0][0]; };
        EXPECT_NEAR(force(push > 0 ? rising : falling), std::abs(push) * 5 / 4, 1e-3 * p) << loadCase;
        EXPECT_NEAR(force(push > 0 ? falling : rising), 0, 1e-3 * p) << loadCase;
    }
    // falling is the last member, so the ids still match their places. The remaining rod holds a
    // push along +x; combination 3 turns the load round and leaves it slack.
    members.erase(falling);
    EXPECT_TOLD(Run({On(topLeft, {p, 0, 0})}), "ERROR: LOAD$3: only members that are slack would hold the frame");
}

// It waits for its input here, as it would calculate for minutes.
TEST(Program, EndsWithTheOneThatStartedIt) {
    const TemporaryFolder folder;
    // Opening the pipe blocks the engine, as nobody writes to it. The shell notes its process id,
    // and kill -0, which asks whether it still runs after half a second, gives the exit status of
    // the whole command.
    const std::string command = "cd '" + folder.path().string() + "' && mkfifo input.json && { '" + runFolder() +
                                "/bin/girdex-frame' & echo $! >engine; sleep 0.5; kill -0 $(cat engine); }";
    ASSERT_EQ(std::system(command.c_str()), 0) << "it runs as long as the shell";
    // An ended process may linger as a zombie, so its state is looked at: running, sleeping or
    // waiting for the disk is alive, a zombie or a missing entry in /proc is gone. The pause gives
    // the engine time to notice that its shell has ended.
    const std::string isGone = "sleep 0.5; ! grep -qs 'State:.[RSD]' /proc/$(cat '" + folder.path().string() + "/engine')/status";
    EXPECT_EQ(std::system(isGone.c_str()), 0);
}

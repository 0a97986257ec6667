/*
 * Checks how the axis of a bar becomes a shape code and named measures. MakeBarShape prepares the
 * bar; ShapeCode, Evaluate and EvaluateGroup then ask the evaluators in a container shared by the
 * whole process. Evaluators read from rule files are asked before the built-in one, which answers
 * for shapes and values the files leave open. The tests first pin down the built-in answers, then
 * the rules, and last arcs, spirals and hooks, where several bends count as one.
 */
#include "bendra/rebar_shapes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "support/folders.h"

using namespace bendra;

namespace {

// The L values are the straight parts between the bends, so the formulas add the inner radius and
// the diameter to arrive at outer lengths. Shape 21 wants all bends to one side through
// twists="0"; shape 99 fixes only the first angle.
const char* rules = R"(<RebarShapeRules version="1">
  <Shape code="11"><Match legs="2" angles="90"/><Value name="DIM_A" formula="L1 + R1 + D"/></Shape>
  <Shape code="21">
    <Match legs="3" angles="90 90" twists="0" tolerance="1"/>
    <Value name="DIM_A" formula="L1 + R1 + D"/>
    <Value name="DIM_B" formula="L2 + R1 + R2 + 2*D"/>
    <Value name="DIM_C" formula="L3 + R2 + D"/>
    <Value name="DIM_L" formula="DIM_A + DIM_B + DIM_C - R1 - 2*D" round="5"/>
  </Shape>
  <Shape code="99"><Match legs="4" angles="90 * *"/></Shape>
</RebarShapeRules>)";

// One radius serves all bends: 24 inside and 6 for half the diameter, so the axis bends around 30.
BarShape_s bar(std::vector<Vector_c> axis) { return MakeBarShape(axis, std::vector<double>{24}, 12, 0.888); }

class RebarShapes : public testing::Test {
protected:
    // The container outlives a test, so rules left in it would change the codes that the next test
    // gets.
    void TearDown() override { ClearRebarShapeEvaluatorContainer(); }
    TemporaryFolder folder;
};

}  // namespace

TEST_F(RebarShapes, BuiltInEvaluatorKnowsEveryBar) {
    InitializeRebarShapeEvaluatorContainer();
    // A second call on a filled container must do no harm.
    InitializeRebarShapeEvaluatorContainer();
    // C and D differ only in the side to which the last leg turns, and Z leaves the plane. The
    // second G begins and ends with hooks, which must not hide the closed stirrup.
    const std::pair<BarShape_s, const char*> shapes[] = {
        {bar({{0, 0, 0}, {1000, 0, 0}}), "A"},
        {bar({{0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}}), "B"},
        {bar({{0, 300, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}}), "C"},
        {bar({{0, 300, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, -500, 0}}), "D"},
        {bar({{0, 0, 0}, {500, 0, 0}, {500, 300, 0}, {0, 300, 0}, {0, 0, 0}, {100, 0, 0}}), "G"},
        {bar({{200, 60, 0}, {0, 60, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, 60, 0}, {800, 60, 0}}), "H"},  // hooks of 180 degrees
        {bar({{400, 60, 0},
              {300, 60, 0},
              {300, 0, 0},
              {500, 0, 0},
              {500, 300, 0},
              {0, 300, 0},
              {0, 0, 0},
              {400, 0, 0},
              {400, 60, 0},
              {300, 60, 0}}),
         "G"},
        {bar({{0, 300, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, 0, 500}}), "Z"},
    };
    for (const auto& [shape, code] : shapes) {
        EXPECT_EQ(InternalShape(shape), code);
        EXPECT_EQ(ShapeCode(shape), code);
    }
    const BarShape_s& hooked = shapes[1].first;  // its axis bends around 30
    EXPECT_NEAR(*Evaluate(hooked, "DIM_A"), 1006, 1e-9) << "the outer length of the first leg";
    // The bend takes 30 from both legs and adds a quarter circle of 15 * pi, about 1487.1 in all.
    EXPECT_NEAR(*Evaluate(hooked, "DIM_L"), 1500 - 60 + 15 * std::numbers::pi, 1e-9);
    // The weight is given per metre and the lengths are in millimetres, hence the factor of a
    // thousandth.
    EXPECT_NEAR(*Evaluate(hooked, "WEIGHT"), *Evaluate(hooked, "DIM_L") * 0.888e-3, 1e-12);
    EXPECT_NEAR(*Evaluate(hooked, "DIM_X"), 1006, 0.1) << "from the end, which is cut square, to the outer face";
    EXPECT_NEAR(*Evaluate(hooked, "DIM_Y"), 506, 0.1);
    EXPECT_EQ(*Evaluate(hooked, "ANG_S"), 90);
    // An unknown name gives an empty result, so a value may be dereferenced only where the name is
    // known.
    EXPECT_FALSE(Evaluate(hooked, "COLOUR"));
    const std::vector<BarShape_s> group{shapes[1].first, shapes[0].first};
    // Both spellings work, MAX_ in front or _MIN behind, whatever the order of the bars in the
    // group.
    EXPECT_NEAR(*EvaluateGroup(group, "MAX_DIM_A"), 1006, 1e-9);
    EXPECT_NEAR(*EvaluateGroup(group, "DIM_A_MIN"), 1000, 1e-9);
    ClearRebarShapeEvaluatorContainer();
    EXPECT_EQ(ShapeCode(hooked), "UNKNOWN");
}

TEST_F(RebarShapes, RuleFilesComeFirst) {
    writeFile(folder / "rules.xml", rules);
    // The file is added before the built-in evaluator here and after it in the spiral test, and
    // its rules win both times, so the order of these calls does not decide.
    ASSERT_TRUE(AddRebarShapeEvaluator(folder / "rules.xml"));
    InitializeRebarShapeEvaluatorContainer();
    const BarShape_s stirrup = bar({{0, 300, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}});
    EXPECT_EQ(ShapeCode(stirrup), "21");
    // L1 is 500 - 30 = 470, which gives 506. In the same way DIM_B is 1012 and DIM_C 306, so DIM_L
    // comes to 506 + 1012 + 306 - 24 - 24 = 1776 and is rounded to 1775.
    EXPECT_NEAR(*Evaluate(stirrup, "DIM_A"), 500 - 30 + 24 + 12, 1e-9) << "read from the end with the longer first leg";
    EXPECT_NEAR(*Evaluate(stirrup, "DIM_L"), 1775, 1e-9) << "rounded to 5";
    EXPECT_NEAR(*Evaluate(stirrup, "DIM_R"), 24, 1e-9) << "a value that the file does not name comes from the next evaluator";
    // Legs and angles fit shape 21, but the last leg turns to the other side, so the twist rules
    // it out and the built-in letter is given.
    EXPECT_EQ(ShapeCode(bar({{0, 300, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, -500, 0}})), "D");
    EXPECT_EQ(ShapeCode(bar({{0, 0, 0}, {500, 0, 0}, {500, 300, 0}, {900, 700, 0}, {900, 900, 0}})), "99");

    writeFile(folder / "rules.xml", "<RebarShapeRules version=\"1\"><Shape code=\"new\"><Match legs=\"3\"/></Shape></RebarShapeRules>");
    // Reads the registered files again. Without angles or twists, the new rule takes any bar of
    // three legs.
    EXPECT_TRUE(UpdateRebarShapeEvaluators());
    EXPECT_EQ(ShapeCode(stirrup), "new");
    writeFile(folder / "rules.xml", "<RebarShapeRules");
    EXPECT_FALSE(UpdateRebarShapeEvaluators());
    EXPECT_EQ(ShapeCode(stirrup), "new") << "the old rules stay";
}

// Covers an empty text, a foreign root, another version, a shape without a match, an angle that is
// no number, a third leg in a shape of two, and a formula that breaks off. One such entry is
// enough for the file to be refused.
TEST_F(RebarShapes, RefusesIllFormedRules) {
    for (const char* text :
         {"", "<Foreign/>", "<RebarShapeRules version=\"2\"/>", "<RebarShapeRules version=\"1\"><Shape code=\"1\"/></RebarShapeRules>",
          "<RebarShapeRules version=\"1\"><Shape code=\"1\"><Match legs=\"2\" angles=\"x\"/></Shape></RebarShapeRules>",
          "<RebarShapeRules version=\"1\"><Shape code=\"1\"><Match legs=\"2\"/><Value name=\"DIM_A\" formula=\"L1 + "
          "L3\"/></Shape></RebarShapeRules>",
          "<RebarShapeRules version=\"1\"><Shape code=\"1\"><Match legs=\"2\"/><Value name=\"DIM_A\" formula=\"L1 "
          "+\"/></Shape></RebarShapeRules>"}) {
        writeFile(folder / "bad.xml", text);
        EXPECT_FALSE(AddRebarShapeEvaluator(folder / "bad.xml")) << text;
    }
    EXPECT_FALSE(AddRebarShapeEvaluator(folder / "missing.xml"));
}

TEST_F(RebarShapes, ArcsAreNoPolygons) {
    InitializeRebarShapeEvaluatorContainer();
    const auto arc = [](double degrees, int bends) {  // its centre line has a radius of 300, its ends are tangents
        constexpr double degree = std::numbers::pi / 180;
        const auto at = [](double angle, double radius) { return Vector_c{radius * std::cos(angle), radius * std::sin(angle), 0}; };
        const double step = degrees * degree / bends;
        std::vector<Vector_c> axis{at(0, 300)};
        // The corners lie outside the circle at 300 / cos(step / 2), so that each leg touches it
        // at its middle. With an axis radius of 294 + 6 = 300 the bends then meet without a
        // straight piece between them.
        for (int i = 0; i < bends; ++i) axis.push_back(at((i + 0.5) * step, 300 / std::cos(step / 2)));
        axis.push_back(at(degrees * degree, 300));
        return MakeBarShape(axis, std::vector<double>{294}, 12, 0.888);
    };
    const double round = 600 * std::numbers::pi;
    for (const bool hasRules : {false, true}) {
        // The condition skips the call in the first round, so the same bars are checked with the
        // built-in evaluator alone and then with the rules added.
        ASSERT_TRUE(!hasRules || AddRebarShapeEvaluator(runFolder() + "/environments/common/system/RebarShapeRules.xml"));
        const struct {
            BarShape_s bar;
            const char *letter, *code;
            double a, b, length;
        } cases[] = {{arc(360, 8), "G", "75", 612, 0, round},
                     {arc(450, 10), "G", "75", 612, round / 4, round * 1.25},
                     {arc(120, 3), "B", "67", round / 3, 0, round / 3}};
        for (const auto& one : cases) {
            EXPECT_EQ(ShapeCode(one.bar), hasRules ? one.code : one.letter);
            EXPECT_NEAR(*Evaluate(one.bar, "DIM_A"), one.a, 1e-6);
            EXPECT_NEAR(*Evaluate(one.bar, "DIM_B"), one.b, 1e-6);
            EXPECT_EQ(*Evaluate(one.bar, "DIM_C"), 0);
            EXPECT_NEAR(*Evaluate(one.bar, "DIM_L"), one.length, 1e-6);
        }
    }
}

TEST_F(RebarShapes, ARoundSpiralIsOneArcOfAllItsTurns) {
    InitializeRebarShapeEvaluatorContainer();
    constexpr double pi = std::numbers::pi, turns = 3, rise = 100, step = pi / 4;
    const auto at = [](double angle, double radius) {
        return Vector_c{radius * std::cos(angle), rise * angle / 2 / pi, radius * std::sin(angle)};
    };
    std::vector<Vector_c> axis{at(0, 300)};
    // Three turns in steps of 45 degrees make 24 corners, which rise evenly along y.
    for (double angle = step / 2; angle < turns * 2 * pi; angle += step) axis.push_back(at(angle, 300 / std::cos(step / 2)));
    axis.push_back(at(turns * 2 * pi, 300));
    const BarShape_s spiral = MakeBarShape(axis, std::vector<double>{294}, 12, 0.888);
    for (const char* code : {"O", "77"}) {
        EXPECT_EQ(ShapeCode(spiral), code);
        const std::pair<const char*, double> measures[] = {
            {"DIM_A", 612}, {"DIM_B", rise}, {"DIM_C", turns}, {"DIM_L", turns * std::hypot(600 * pi, rise)}};
        for (const auto& [name, value] : measures) EXPECT_NEAR(*Evaluate(spiral, name), value, 0.01) << name;
        // Added at the end of the first pass, so "O" is the built-in answer and "77" that of the
        // rules.
        ASSERT_TRUE(AddRebarShapeEvaluator(runFolder() + "/environments/common/system/RebarShapeRules.xml"));
    }
}

TEST_F(RebarShapes, TheRulesThatShipAreRead) {
    ASSERT_TRUE(AddRebarShapeEvaluator(runFolder() + "/environments/common/system/RebarShapeRules.xml"));
    EXPECT_EQ(ShapeCode(bar({{0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}})), "11");
    EXPECT_EQ(ShapeCode(bar({{0, 0, 0}, {1000, 0, 0}, {1200, 200, 0}, {2000, 200, 0}})), "26");
    EXPECT_EQ(ShapeCode(bar({{450, 60, 0}, {500, 0, 0}, {500, 300, 0}, {0, 300, 0}, {0, 0, 0}, {500, 0, 0}, {450, 70, 0}})), "51");
    // The sign makes one hook or the other longer by a hair, which can turn around the direction
    // in which the bar is read.
    for (const double digit : {-1e-9, 1e-9}) {               // equal stirrups have the same measures, whichever hook comes out longer
        constexpr double beyond = 30 * std::numbers::sqrt2;  // the corner of a hook
        // A bend of 135 degrees around 30 needs a tangent of 30 + 30 * sqrt(2). With the corner
        // this far out, the bend starts 30 before the corner of the stirrup, as a square one
        // would, and the outer measures stay at 500 + 12 and 300 + 12.
        const Vector_c first{500, -beyond, 0}, last{500 + beyond, 0, 0}, hook{-100, 100, 0};
        const BarShape_s stirrup = bar({first + hook * (1 + digit), first, {500, 300, 0}, {0, 300, 0}, {0, 0, 0}, last, last + hook});
        EXPECT_NEAR(*Evaluate(stirrup, "DIM_A"), 512, 1e-6);
        EXPECT_NEAR(*Evaluate(stirrup, "DIM_B"), 312, 1e-6);
        EXPECT_EQ(*Evaluate(stirrup, "DIM_E"), 0) << "it has no such side";
    }
    // The two bends use up the middle leg, 30 + 30 = 60, and so form one half circle. The length
    // is 970 + 170 and 30 * pi for the arc, about 1234.2.
    const BarShape_s hooked = bar({{1000, 0, 0}, {0, 0, 0}, {0, 60, 0}, {200, 60, 0}});  // by 180 degrees, in two bends
    EXPECT_EQ(ShapeCode(hooked), "13");
    InitializeRebarShapeEvaluatorContainer();
    const std::pair<const char*, double> measures[] = {
        {"DIM_A", 1006}, {"DIM_B", 72}, {"DIM_C", 206}, {"DIM_L", 970 + 170 + 30 * std::numbers::pi}};
    for (const auto& [name, value] : measures) EXPECT_NEAR(*Evaluate(hooked, name), value, 1e-9) << name;
    // With 61 a straight piece of 1 remains between the bends, and the bar counts as one with
    // three legs.
    EXPECT_EQ(ShapeCode(bar({{1000, 0, 0}, {0, 0, 0}, {0, 61, 0}, {200, 61, 0}})), "21");
}

/*
 * Checks the tree of drawing primitives: that it survives writing and reading, that damaged data
 * ends the reading, that the boxes of arcs are right and that drawing calls are gathered into
 * groups. One helper builds a nested sample of the primitives and another turns a tree into bytes.
 * Trees are compared through these bytes, so no comparison of the primitives themselves is needed.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <sstream>

#include "plana/presentation_file.h"
#include "plana/presentation_model.h"

namespace {

std::unique_ptr<grprGraphicalSegment_ci> everyKind() {
    grprDrawState state;
    grprDrawState_Init(state, 155, 1);
    state.brush.families = {{0.5, 1, 2, 0, 3, {4, -1, 0}}};
    auto segment = std::make_unique<grprGraphicalSegment_ci>(4711, uint8_t(3), int16_t(9), uint8_t(2), state, int16_t(4), int16_t(-311));
    segment->Add(new grprLineSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}));
    segment->Add(new grprArcSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}, 0.5));
    segment->Add(new grprCirclePrimitive_ci({5, 5, 0}, 2));
    // Each call builds a new closed path, a line from (0, 0) to (4, 0) and an arc back, because
    // the segment, the area and its inner loop each take one over.
    const auto path = [] {
        auto p = std::make_unique<grprPathPrimitive_ci>();
        p->Add(new grprLineSegmentPrimitive_ci({0, 0, 0}, {4, 0, 0}));
        p->Add(new grprArcSegmentPrimitive_ci({4, 0, 0}, {0, 0, 0}, 0.25));
        return p;
    };
    segment->Add(path());
    auto area = std::make_unique<grprAreaPrimitive_ci>(path());
    area->AddInner(path());
    segment->Add(std::move(area));
    segment->Add(new grprTextPrimitive_ci("Größe & <b>", "romsim", {1, 2, 0}, 0.5, 2.5, 0));
    segment->Add(new grprSymbolPrimitive_ci("bramix", 37, {3, 3, 0}, 4, 5, 6, 7));
    segment->Add(new grprPointPrimitive_ci({8, 8, 0}));
    segment->Add(new grprBitmapPrimitive_ci({1, 1, 0}, 20, 10, "logo.png"));
    auto view = std::make_unique<grprView_ci>(12, Vector_c{100, 50, 0}, geoFrame4{}, 0.1);
    view->m_SplitX = {10, 20};
    view->m_Shift = 3;
    view->Add(new grprGraphicalPrimitiveGroup_ci(1, 2, 3, grprDrawState{}));
    segment->Add(std::move(view));
    return segment;
}

std::string written(const grprPrimitive_c& tree, const grprBinaryHeader_s& header = {}) {
    std::ostringstream stream;
    grprBinarySerializer_c file(static_cast<std::ostream&>(stream));
    EXPECT_TRUE(file.SerializeHeader(header) && file.Serialize(tree));
    return stream.str();
}

}  // namespace

TEST(Presentations, AreWrittenAndReadUnchanged) {
    grprBinaryHeader_s header;
    header.width = 410;
    header.drawingName = "W [P/1]";
    const std::string bytes = written(*everyKind(), header);
    std::istringstream stream(bytes);
    grprBinarySerializer_c file(static_cast<std::istream&>(stream));
    EXPECT_EQ(file.DeserializeHeader().GetDrawingName(), "W [P/1]");
    const auto tree = file.Deserialize();
    ASSERT_TRUE(tree);
    // Writing the tree that was read must give the same bytes, and so must a clone of it. The
    // header is passed again because it is part of the bytes.
    EXPECT_EQ(written(*tree, header), bytes);
    EXPECT_EQ(written(*tree->Clone(), header), bytes);
    EXPECT_FALSE(file.Deserialize()) << "the end";
}

TEST(Presentations, BrokenFilesEndCleanly) {
    const std::string bytes = written(*everyKind());
    // Counts the trees in the data. The count stops at 100, so data that yields trees without end
    // makes the test fail instead of hang.
    const auto read = [](const std::string& data) {
        std::istringstream stream(data);
        grprBinarySerializer_c file(static_cast<std::istream&>(stream));
        file.DeserializeHeader();
        int trees = 0;
        while (file.Deserialize() && trees < 100) ++trees;
        return trees;
    };
    ASSERT_EQ(read(bytes), 1);
    // Each position is tried twice: with the data cut off before it, and with the data whole but
    // all bits of that byte inverted. A cut may leave no tree or one.
    for (size_t i = 0; i < bytes.size(); ++i) {
        EXPECT_LT(read(bytes.substr(0, i)), 2);
        std::string flipped = bytes;
        flipped[i] = static_cast<char>(~flipped[i]);
        EXPECT_LT(read(flipped), 100);
    }
}

TEST(Presentations, KnowTheBoxOfTheirArcs) {
    // The value arc is the height of the arc over its chord, divided by the chord: 0.5 on the
    // chord of 10 rises 5, a half circle. A positive value bulges to the right of the way from
    // start to end, here downwards, so ymin is negative.
    struct Case_s {
        double arc, ymin, ymax, xmin, xmax;
    };
    // This is the sine and cosine of 45 degrees. The quarter circle has the radius 5 / root = 7.07
    // and rises 7.07 * (1 - root) = 2.07, so arc is 0.207. Three quarters rise 12.07 and reach
    // past the ends of the chord, from -2.07 to 12.07 in x.
    const double root = std::sqrt(0.5);
    for (const Case_s& c :
         {Case_s{0.5, -5, 0, 0, 10},                                                 // a half circle, counter-clockwise
          Case_s{-0.5, 0, 5, 0, 10},                                                 // clockwise
          Case_s{(1 - root) / (2 * root), -10 * (1 - root) / (2 * root), 0, 0, 10},  // a quarter
          Case_s{(1 + root) / (2 * root), -10 * (1 + root) / (2 * root), 0, 5 - 5 / root, 5 + 5 / root}}) {  // three quarters
        const geometry::Extrema_c box = grprGetExtrema(grprArcSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}, c.arc));
        EXPECT_NEAR(box.min.y, c.ymin, 1e-9) << c.arc;
        EXPECT_NEAR(box.max.y, c.ymax, 1e-9) << c.arc;
        EXPECT_NEAR(box.min.x, c.xmin, 1e-9) << c.arc;
        EXPECT_NEAR(box.max.x, c.xmax, 1e-9) << c.arc;
    }
}

TEST(Presentations, CollectDrawingCalls) {
    EXPECT_EQ(grprPresentationModelHelper_ci::LineTo(1, 1), 0) << "nobody collects: nothing happens";
    grprPresentationModelHelper_ci helper;
    ASSERT_TRUE(helper.OpenSegment(7, 3, 264, 0));
    helper.SetColor(3);
    helper.MoveTo(0, 0);
    helper.LineTo(10, 0);
    helper.SetColor(3);  // as before: no new group
    helper.LineTo(10, 10);
    helper.SetColor(4);
    helper.Circle(2);
    const auto segment = helper.GetCreatedSegment();
    ASSERT_TRUE(segment);
    EXPECT_EQ(segment->GetId(), 7);
    std::string drawn;
    // Each primitive comes with the group that holds it, so the colour can be read from the group.
    grprForEach(*segment, [&](const grprPrimitive_c& p, const grprGraphicalPrimitiveGroup_ci* group) {
        drawn += (dynamic_cast<const grprCirclePrimitive_ci*>(&p) ? "circle" : "line") + std::to_string(group->m_LineColour) + " ";
    });
    EXPECT_EQ(drawn, "line3 line3 circle4 ");
    // One group holds the two lines in colour 3, the other the circle in colour 4.
    EXPECT_EQ(segment->GetChildCount(), 2);
}

#include "mensura/chains.h"

#include <gtest/gtest.h>

using namespace dimensioning;

namespace {
std::vector<double> numbers(const Chain_s& chain) {
    std::vector<double> list;
    for (const ChainValue_s& value : chain.values) list.push_back(value.value), list.push_back(value.count);
    return list;
}
}  // namespace

TEST(Chains, MeasurePointsInOrder) {
    const std::vector<Vector_c> points{{300, 50, 0}, {0, 0, 0}, {300, 10, 0}, {900, 0, 0}, {600, 20, 0}};
    EXPECT_EQ(SortAlong(points, {1, 0, 0}), (std::vector<int>{1, 2, 4, 3})) << "of two points at one place the one near the line";
    const Chain_s chain = MakeChain(points, {2, 0, 0}, 100, true);
    EXPECT_EQ(numbers(chain), (std::vector<double>{300, 1, 300, 1, 300, 1}));
    for (const Vector_c& foot : chain.feet) EXPECT_EQ(foot.y, 120);
    EXPECT_EQ(numbers(MakeChain(points, {1, 0, 0}, -100, false)), (std::vector<double>{300, 1, 600, 1, 900, 1}));
    EXPECT_EQ(MakeChain(points, {1, 0, 0}, -100, false).feet[0].y, -100);
    EXPECT_TRUE(MakeChain({}, {1, 0, 0}, 100, true).points.empty());
}

TEST(Chains, MergeOnOneLineAndGroupEqualValues) {
    const std::vector<Vector_c> a{{0, 0, 0}, {200, 0, 0}, {400, 0, 0}}, b{{600, 0, 0}, {400, 0, 0}, {750, 0, 0}}, c{{0, 0, 0}, {0, 300, 0}};
    const auto merged = Merge({MakeChain(a, {1, 0, 0}, 50, true), MakeChain(b, {-1, 0, 0}, -50, true), MakeChain(c, {0, 1, 0}, 50, true)});
    ASSERT_EQ(merged.size(), 2u);
    EXPECT_EQ(numbers(merged[0]), (std::vector<double>{200, 3, 150, 1}));
}

TEST(Chains, StackAroundAnObject) {
    const Box2_s object{0, 0, 1000, 500};
    const std::vector<Vector_c> whole{{0, 500, 0}, {1000, 500, 0}}, part{{200, 500, 0}, {400, 500, 0}}, below{{0, 0, 0}, {1000, 0, 0}},
        side{{0, 0, 0}, {0, 500, 0}};
    std::vector<Chain_s> chains{MakeChain(whole, {1, 0, 0}, 10, true), MakeChain(part, {1, 0, 0}, 10, true),
                                MakeChain(below, {1, 0, 0}, -10, true), MakeChain(side, {0, 1, 0}, 10, true)};
    Stack(chains, object, 100, 60);
    EXPECT_EQ(chains[0].feet[0].y, 660) << "the long one outside";
    EXPECT_EQ(chains[1].feet[0].y, 600);
    EXPECT_EQ(chains[2].feet[0].y, -100);
    EXPECT_EQ(chains[3].feet[0].x, -100);
}

TEST(Chains, TextsGoWhereTheyFit) {
    EXPECT_EQ(PlaceText(100, 30, 5, TextFree).place, TextPlace_s::Between);
    EXPECT_FALSE(PlaceText(100, 30, 5, TextFree).arrowsOutside);
    EXPECT_TRUE(PlaceText(35, 30, 5, TextFree).arrowsOutside);
    const TextPlace_s outside = PlaceText(20, 30, 5, TextFree);
    EXPECT_EQ(outside.place, TextPlace_s::OutsideRight);
    EXPECT_EQ(outside.offset, 20 + 5 + 15);
    EXPECT_EQ(PlaceText(20, 30, 5, TextOutsideLeft).offset, -20);
    EXPECT_EQ(PlaceText(2, 60, 5, TextFree).place, TextPlace_s::AboveWithLeader);
}

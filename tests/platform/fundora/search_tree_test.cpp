/*
 * Compares searches for boxes with a plain walk over a map, and checks temporary trees, cursors
 * and turned search boxes. For tree 1 the test only marks ids as changed, and the search fetches
 * kind and box through the provider. Other trees are filled leaf by leaf after they were made the
 * current one. Tree, transformation and provider are shared state, so the order of the calls
 * matters.
 */
#include "fundora/search_tree.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "geometry/vector_math.h"

namespace {

// The fixed seed gives the same run each time. The helpers and the test draw from this one
// sequence, so a further draw changes all later ones.
std::mt19937 generator(3);
double number(double from, double to) { return std::uniform_real_distribution<double>(from, to)(generator); }

geometry::Extrema_c randomBox(double size) {
    geometry::Extrema_c box;
    const Vector_c corner{number(0, 1000), number(0, 1000), number(0, 1000)};
    box.Add(corner);
    // The second corner lies up to size further along each axis, so the box is never inside out.
    box.Add(corner + Vector_c{number(0, size), number(0, size), number(0, size)});
    return box;
}

}  // namespace

TEST(SearchTree, FindsWhatABoxMeetsWhileObjectsChange) {
    std::map<int, std::pair<int, geometry::Extrema_c>> model;
    int asked = 0;
    // Returning false tells the tree that the object is gone.
    srchSetBoxProvider(1, [&](int id, int& kind, geometry::Extrema_c& box) {
        ++asked;
        if (!model.contains(id)) return false;
        std::tie(kind, box) = model[id];
        return true;
    });
    for (int round = 0; round < 30; ++round) {
        for (int i = 0; i < (round % 2 ? 3 : 50); ++i) {  // a few are inserted one by one, many make a new tree
            const int id = 1 + static_cast<int>(generator() % 300);
            // Kinds are bits: this turns 1 into 2 and back, or 4 into 7. The box stays, so the
            // tree has to notice a new kind without a move.
            if (i == 0 && model.contains(id))
                model[id].first ^= 1 | 2;  // stays where it is
            else if (generator() % 4)
                model[id] = {1 << generator() % 3, randomBox(100)};
            else
                model.erase(id);
            srchMarkChanged(1, id);
        }
        const geometry::Extrema_c wanted = randomBox(400);
        // Every third round accepts all kinds, the others only those with bit 2 or 4.
        const int mask = round % 3 ? 2 | 4 : -1;
        std::vector<int> expected, found;
        for (const auto& [id, object] : model)
            if (object.first & mask && object.second.Overlaps(wanted)) expected.push_back(id);
        EXPECT_EQ(srchGetObjectsFromSearchTree(wanted, found, mask), !expected.empty());
        // The map runs by ascending id, so the search must return its ids in that order too.
        EXPECT_EQ(found, expected);
    }
    // The rounds mark 15 * 50 + 15 * 3 = 795 changes, well below this limit. Asking for up to 300
    // objects again in each round could take 9000 calls.
    EXPECT_LE(asked, 30 * 50) << "nothing is computed twice";

    geometry::Extrema_c all, extents;
    for (const auto& [id, object] : model) all.Add(object.second);
    EXPECT_TRUE(gettreeminmax(extents));
    // Objects that were erased or moved must no longer widen the extents.
    EXPECT_EQ(extents.min, all.min);
    EXPECT_EQ(extents.max, all.max);
    srchClearSearchTree(1);
    // The extents were filled before, so the call has to empty them as well.
    EXPECT_FALSE(gettreeminmax(extents));
    EXPECT_TRUE(extents.IsEmpty());
    srchSetBoxProvider(1, {});
}

TEST(SearchTree, TemporaryTreesStandApart) {
    ASSERT_TRUE(srchCreateSearchTree(5) && srchSetCurrentSearchTree(5));
    // The boxes stand in a row along x: 10 to 20, 20 to 30, 30 to 40 and 40 to 50. The search ends
    // at 30, where the third begins.
    for (int id = 1; id <= 4; ++id) insert_new_leaf(id, 1, {{10.0 * id, 0, 0}, {10.0 * id + 10, 1, 1}});
    geometry::Extrema_c everywhere;
    everywhere.min = {-geometry::Extrema_c::big, -geometry::Extrema_c::big, 0};
    everywhere.max = {30, geometry::Extrema_c::big, 0};
    SearchCursor_t cursor = srchStartSearch(0, everywhere);
    srchClearSearchTree(5);  // the walk goes on over what was there
    // nextleaf returns 0 at the end, which therefore can't be the id of a leaf.
    std::string walked;
    while (const int id = nextleaf(cursor)) walked += std::to_string(id);
    EXPECT_EQ(walked, "123") << "touching counts";

    // A search box in a work plane that is turned by 45 degrees: a diagonal strip
    srchClearSearchTree(5);
    insert_new_leaf(1, 1, {{100, 100, 0}, {101, 101, 1}});
    insert_new_leaf(2, 1, {{100, 0, 0}, {101, 1, 1}});
    const double h = std::sqrt(0.5);
    const auto plane = geometry::CoordinateSystem({0, 0, 0}, {h, h, 0}, {-h, h, 0}).toLocal;
    // The rotation is handed over column by column, followed by the origin.
    const double columns[12] = {plane.r[0][0],
                                plane.r[1][0],
                                plane.r[2][0],
                                plane.r[0][1],
                                plane.r[1][1],
                                plane.r[2][1],
                                plane.r[0][2],
                                plane.r[1][2],
                                plane.r[2][2],
                                0,
                                0,
                                0};
    srch_set_search_tree_transformation(columns);
    // In the plane the first box starts near (141, 0), inside the strip, and the second near (71,
    // -71), outside. Without the turn only the second would be found.
    EXPECT_EQ(srchStartSearch(0, {{0, -5, -5}, {200, 5, 5}}).ids, std::vector<int>{1});
    const double identity[12] = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    srch_set_search_tree_transformation(identity);

    // Tree 1 can't be deleted. It becomes the current one again when the current tree is deleted.
    EXPECT_FALSE(srchDeleteSearchTree(1));
    EXPECT_TRUE(srchDeleteSearchTree(5));
    EXPECT_EQ(srchGetCurrentSearchTree(), 1);
    EXPECT_FALSE(srchSetCurrentSearchTree(5));
}

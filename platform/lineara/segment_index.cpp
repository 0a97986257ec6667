/*
 * Keeps the segments of a group in an R-tree of boxes that is filled late. Insert merely notes a
 * segment in a waiting map, and Find moves what waits into the tree before it queries, so a
 * segment moved many times between two searches does not pay for a tree insertion each time.
 * Remove tries the map first and the tree second.
 */
#include "lineara/segment_index.h"

#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <boost/iterator/function_output_iterator.hpp>
#include <unordered_map>

namespace lineara {

namespace {

namespace bg = boost::geometry;
using Corner_t = bg::model::point<double, 2, bg::cs::cartesian>;
using Rectangle_t = bg::model::box<Corner_t>;
using Entry_t = std::pair<Rectangle_t, dxksegment_s*>;
using Rtree_t = bg::index::rtree<Entry_t, bg::index::quadratic<16>>;

Rectangle_t rectangle(const Box_s& b) { return {{b.x0, b.y0}, {b.x1, b.y1}}; }

constexpr size_t bulk = 1000;  // from here on a new tree is faster than single insertions

}  // namespace

struct SegmentIndex_c::Tree_s {
    Rtree_t entries;
    std::unordered_map<dxksegment_s*, Box_s> waiting;  // inserted since the last search
};

SegmentIndex_c::SegmentIndex_c() : tree(std::make_unique<Tree_s>()) {}
SegmentIndex_c::~SegmentIndex_c() = default;

void SegmentIndex_c::Insert(const Box_s& box, dxksegment_s* segment) {
    if (!box.IsEmpty()) tree->waiting[segment] = box;
}

void SegmentIndex_c::Remove(const Box_s& box, dxksegment_s* segment) {
    // The tree matches box and pointer together, so the box must equal the one inserted; for a
    // waiting segment the pointer is enough.
    if (!box.IsEmpty() && !tree->waiting.erase(segment)) tree->entries.remove(Entry_t(rectangle(box), segment));
}

void SegmentIndex_c::Clear() {
    tree->entries.clear();
    tree->waiting.clear();
}

std::vector<dxksegment_s*> SegmentIndex_c::Find(const Box_s& box) {
    // With 1000 waiting they still go in one by one; 1001 rebuild the tree from old and new
    // entries together.
    if (tree->waiting.size() > bulk) {
        std::vector<Entry_t> all(tree->entries.begin(), tree->entries.end());
        all.reserve(all.size() + tree->waiting.size());
        for (const auto& [segment, place] : tree->waiting) all.emplace_back(rectangle(place), segment);
        tree->entries = Rtree_t(all.begin(), all.end());
    } else {
        for (const auto& [segment, place] : tree->waiting) tree->entries.insert(Entry_t(rectangle(place), segment));
    }
    tree->waiting.clear();

    std::vector<dxksegment_s*> found;
    tree->entries.query(bg::index::intersects(rectangle(box)),
                        boost::make_function_output_iterator([&found](const Entry_t& entry) { found.push_back(entry.second); }));
    return found;
}

}  // namespace lineara

/*
 * Builds a binary tree over boxes by halving them at the median along the longest side, and
 * answers questions by skipping subtrees whose enclosing box can't match. The boxes stay where
 * they are; only `order` is permuted. A node's range in it isn't stored but worked out again from
 * the root down, so building and searching must split with the same `middle` and leaf size.
 * Overlap and layer searches share one recursive walk, while the search by distance keeps a stack
 * of its own and goes nearest first.
 */
#include "geometry/geo_box_index.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <utility>

#include "geometry/vector_math.h"

namespace {

constexpr size_t leafSize = 4;  // the tree halves its ranges until they are this short

size_t middle(size_t first, size_t last) { return first + (last - first) / 2; }

std::vector<geometry::Extrema_c> boxesOf(const std::vector<Vector_c>& points) {
    std::vector<geometry::Extrema_c> boxes;
    boxes.reserve(points.size());
    for (const Vector_c& p : points) boxes.push_back({p, p});
    return boxes;
}

}  // namespace

double geometry::GapBetween(const Extrema_c& a, const Extrema_c& b) {
    // One of the two differences is positive when the boxes are apart along this axis. Gaps of 3
    // in x and 4 in y give a distance of 5.
    const auto along = [&](double Vector_c::*axis) { return std::max({0.0, b.min.*axis - a.max.*axis, a.min.*axis - b.max.*axis}); };
    return std::hypot(along(&Vector_c::x), along(&Vector_c::y), along(&Vector_c::z));
}

geoBoxIndex_c::geoBoxIndex_c(std::vector<geometry::Extrema_c> all) : boxes(std::move(all)), order(boxes.size()) {
    // Nine boxes give 2 * bit_ceil(3) = 8 nodes: nine split into four and five, five into two and
    // three, and the last node used is 6.
    nodes.resize(2 * std::bit_ceil(boxes.size() / leafSize + 1));
    std::iota(order.begin(), order.end(), 0u);
    if (!boxes.empty()) Build(0, 0, boxes.size());
}

geoBoxIndex_c::geoBoxIndex_c(const std::vector<Vector_c>& points) : geoBoxIndex_c(boxesOf(points)) {}

void geoBoxIndex_c::Build(size_t node, size_t first, size_t last) {
    geometry::Extrema_c& whole = nodes[node];
    for (size_t i = first; i < last; ++i) whole.Add(boxes[order[i]]);
    if (last - first <= leafSize) return;

    const Vector_c size = whole.max - whole.min;
    double Vector_c::*const axis = size.x >= size.y && size.x >= size.z ? &Vector_c::x : size.y >= size.z ? &Vector_c::y : &Vector_c::z;
    const size_t half = middle(first, last);
    const auto at = [this](size_t i) { return order.begin() + static_cast<std::ptrdiff_t>(i); };
    // The halves only have to be separated, not sorted, which nth_element does in linear time. Min
    // plus max is twice the centre and orders just as well.
    std::nth_element(at(first), at(half), at(last), [&](uint32_t a, uint32_t b) {
        return boxes[a].min.*axis + boxes[a].max.*axis < boxes[b].min.*axis + boxes[b].max.*axis;
    });
    Build(2 * node + 1, first, half);
    Build(2 * node + 2, half, last);
}

template <class Meets>
std::vector<uint32_t> geoBoxIndex_c::FindAll(const Meets& meets) const {
    std::vector<uint32_t> found;
    if (!boxes.empty()) Search(meets, 0, 0, boxes.size(), found);
    // The walk finds them in the order of the tree; callers are promised ascending indices.
    std::ranges::sort(found);
    return found;
}

template <class Meets>
void geoBoxIndex_c::Search(const Meets& meets, size_t node, size_t first, size_t last, std::vector<uint32_t>& found) const {
    if (!meets(nodes[node])) return;
    if (last - first <= leafSize) {
        for (size_t i = first; i < last; ++i)
            if (meets(boxes[order[i]])) found.push_back(order[i]);
        return;
    }
    const size_t half = middle(first, last);
    Search(meets, 2 * node + 1, first, half, found);
    Search(meets, 2 * node + 2, half, last, found);
}

std::vector<uint32_t> geoBoxIndex_c::Find(const geometry::Extrema_c& box) const {
    return FindAll([&](const geometry::Extrema_c& other) { return other.Overlaps(box); });
}

std::vector<uint32_t> geoBoxIndex_c::FindAround(const Vector_c& point, double distance) const {
    const Vector_c margin{distance, distance, distance};
    return Find({point - margin, point + margin});
}

void geoBoxIndex_c::FindNearer(const geometry::Extrema_c& box, const double& distance, const std::function<void(uint32_t)>& ask) const {
    struct Range_s {
        double gap;
        size_t node, first, last;
    };
    // The root starts with gap 0. Without boxes its range is empty and counts as a leaf, so no
    // node is read.
    std::vector<Range_s> open{{0, 0, 0, boxes.size()}};
    const auto rangeOf = [&](size_t node, size_t first, size_t last) {
        return Range_s{geometry::GapBetween(nodes[node], box), node, first, last};
    };
    while (!open.empty()) {
        const auto [gap, node, first, last] = open.back();
        open.pop_back();
        // `distance` is a reference and may have dropped since this range was pushed, so it is
        // compared again here.
        if (gap >= distance) continue;
        if (last - first <= leafSize) {
            for (size_t i = first; i < last; ++i)
                if (geometry::GapBetween(boxes[order[i]], box) < distance) ask(order[i]);
            continue;
        }
        const size_t half = middle(first, last);
        const auto [nearer, farther] = std::minmax({rangeOf(2 * node + 1, first, half), rangeOf(2 * node + 2, half, last)},
                                                   [](const Range_s& one, const Range_s& other) { return one.gap < other.gap; });
        // The nearer half goes on top to be taken next: what it finds may lower `distance` and
        // spare the farther one.
        open.push_back(farther);
        open.push_back(nearer);
    }
}

std::vector<uint32_t> geoBoxIndex_c::FindBetween(const std::vector<Layer_s>& layers) const {
    return FindAll([&](const geometry::Extrema_c& box) {
        const Vector_c centre = (box.min + box.max) / 2, half = (box.max - box.min) / 2;
        return std::ranges::all_of(layers, [&](const Layer_s& layer) {
            const Vector_c& n = layer.normal;
            // The box covers at - reach to at + reach along the normal. With normal (1, 0, 0),
            // centre 5 and half width 2 that is 3 to 7, which still meets a layer from 7 to 9.
            const double at = geometry::Dot(n, centre), reach = std::fabs(n.x) * half.x + std::fabs(n.y) * half.y + std::fabs(n.z) * half.z;
            return at + reach >= layer.low && at - reach <= layer.high;
        });
    });
}

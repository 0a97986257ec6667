/*
 * Puts points in order along a direction in the plane z = 0 and thins out those that lie too close
 * together. SortAlong works on indices, and SortedAlong turns its result into points.
 */
#include "mensura/chains.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/vector_math.h"

namespace dimensioning {

using geometry::Dot;
using geometry::Normalised;

std::vector<int> SortAlong(std::span<const Vector_c> points, const Vector_c& direction, double near) {
    const Vector_c way = Normalised({direction.x, direction.y, 0}), left{-way.y, way.x, 0};
    std::vector<int> order(points.size());
    std::iota(order.begin(), order.end(), 0);
    // Stable, so that of points at the same position the first one given comes first.
    std::ranges::stable_sort(order, {}, [&](int i) { return Dot(points[size_t(i)], way); });
    if (order.size() < 3) {
        if (order.size() == 2 && Dot(points[size_t(order[1])] - points[size_t(order[0])], way) < near) order.pop_back();
        return order;
    }
    // Of points at one place the one closest to the line through the outermost ones
    const Vector_c &first = points[size_t(order.front())], &last = points[size_t(order.back())];
    const double length = Dot(last - first, way);
    const auto off = [&](int i) {
        const Vector_c d = points[size_t(i)] - first;
        // Outermost points closer than the tolerance define no line; the offset across the
        // direction counts then.
        return std::fabs(Dot(d, left) - (length > near ? Dot(last - first, left) * Dot(d, way) / length : 0));
    };
    std::vector<int> kept;
    for (const int i : order) {
        // The distance is taken from the last point kept: at 0, 0.006 and 0.012 the third stays if
        // the first was kept.
        if (kept.empty() || Dot(points[size_t(i)] - points[size_t(kept.back())], way) >= near)
            kept.push_back(i);
        else if (off(i) < off(kept.back()) - 1e-9)
            kept.back() = i;
    }
    return kept;
}

std::vector<Vector_c> SortedAlong(std::span<const Vector_c> points, const Vector_c& direction) {
    std::vector<Vector_c> sorted;
    for (const int i : SortAlong(points, direction)) sorted.push_back(points[size_t(i)]);
    return sorted;
}

}  // namespace dimensioning

// By which of its corners a cut is told.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

// Nobody marks a curve by points that lie closer together than this along the axis: of such, the outermost stay.
std::vector<Feature_s> Gatherer_c::Telling(const Cut_s& whole, Axis_t axis) const {
    if (const auto line = lineOfEnd(whole)) return *line;
    if (!whole.isCurved) return whole.corners;
    Cut_s cut = whole;
    if (settings.main_part_radius_dims) LeaveToRadii(cut, axis);
    constexpr double little = 2;
    const double middle = (cut.box.min.*axis + cut.box.max.*axis) / 2;
    std::vector<Feature_s> corners = cut.corners, told;
    std::ranges::stable_sort(corners, std::greater(), [&](const Feature_s& f) { return std::abs(f.point.*axis - middle); });
    std::vector<double> places{main.min.*axis, main.max.*axis};
    for (const Feature_s& corner : corners) {
        const double at = corner.point.*axis;
        const auto isAt = [at](double place) { return std::abs(at - place) < same; };
        const auto isBeside = [at](double place) { return std::abs(at - place) < little; };
        if (std::ranges::none_of(places, isAt) && std::ranges::any_of(places, isBeside)) continue;
        places.push_back(at);
        told.push_back(corner);
    }
    return told;
}

// Of a skewed end that the view shows as a line its outermost points tell all: those of the web between them lie on it. Bends may lie
// in a line, too, as those of a flat pattern, and each has its place.
std::optional<std::vector<Feature_s>> Gatherer_c::lineOfEnd(const Cut_s& cut) {
    if (cut.isCurved || !cut.edgeOn || cut.corners.size() < 3 || cut.name == "bend") return {};
    const Vector_c &low = cut.box.min, &high = cut.box.max;
    for (const auto& [a, b] : {std::pair(low, high), std::pair(Vector_c{low.x, high.y, 0}, Vector_c{high.x, low.y, 0})}) {
        const Vector_c along = geometry::Normalised(Vector_c{b.x - a.x, b.y - a.y, 0}), across{-along.y, along.x, 0};
        const auto isOnLine = [&](const Feature_s& f) { return std::abs(Dot(f.point - Vector_c{a.x, a.y, 0}, across)) < same; };
        if (!std::ranges::all_of(cut.corners, isOnLine)) continue;
        const auto [first, last] = std::ranges::minmax(cut.corners, {}, [&](const Feature_s& f) { return Dot(f.point, along); });
        return std::vector{first, last};
    }
    return {};
}

// Between two square edges a rounding is told by its radius, and its edges by where they lie: not by where they end.
void Gatherer_c::LeaveToRadii(Cut_s& cut, Axis_t axis) const {
    if (cut.corners.empty()) return;
    const Axis_t other = axis == X ? Y : X;
    const int part = cut.corners.front().object, word = cut.corners.front().word / cornersOfACut;
    const double largest = doubleOption("QZ_MAX_AUTOMATIC_RADIUS_DIMENSION", 0);
    std::vector<Feature_s> left = cut.corners;
    for (const Round_s& round : roundsOf(part, view.system)) {
        if (round.word / cornersOfACut != word || (largest > 0 && round.radius > largest)) continue;
        const auto isEndOf = [&](Axis_t along, Axis_t across) {  // of the edge along this axis
            return [&, along, across](const Feature_s& f) {
                return std::abs(f.point.*along - round.centre.*along) < same &&
                       std::abs(std::abs(f.point.*across - round.centre.*across) - round.radius) < same;
            };
        };
        const auto ends = isEndOf(axis, other);
        if (std::ranges::count_if(cut.corners, ends) == 1 && std::ranges::count_if(cut.corners, isEndOf(other, axis)) == 1)
            std::erase_if(left, ends);
    }
    cut.corners = left;
}

bool Gatherer_c::IsRound(const Cut_s& cut) {
    const auto isTold = [&cut](const Feature_s& corner, Axis_t axis) {
        const double low = cut.box.min.*axis, high = cut.box.max.*axis, at = corner.point.*axis;
        return std::min({std::abs(at - low), std::abs(at - high), std::abs(at - (low + high) / 2)}) < same;
    };
    return cut.isCurved && cut.corners.size() == 4 &&
           std::ranges::all_of(cut.corners, [&](const Feature_s& corner) { return isTold(corner, X) && isTold(corner, Y); });
}

}  // namespace drawings

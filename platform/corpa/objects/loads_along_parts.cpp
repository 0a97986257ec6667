/*
 * Decides how a line or a single force goes with the bars that lie along it. WaysAlongParts picks
 * those bars by their former axes, asks whether any of them went aside, and gives every point the
 * way of its nearest bar. If the bars then no longer agree with the moved line, it stays and those
 * that went away are named. Plates and parts with a father take no part in this.
 */
#include "corpa/objects/loads_along_parts.h"

#include <utility>

#include "corpa/objects/access.h"

using geometry::Distance, geometry::Dot, geometry::Length;

namespace model::objects {

namespace {

// A cosine: up to about 11 degrees between the two still counts as parallel.
constexpr double Parallel = 0.98;

Vector_c nearestOn(const Carrier_s& part, const Vector_c& p) {
    return part.then[0] + (part.then[1] - part.then[0]) * geometry::PlaceOnSegment(p, part.then[0], part.then[1]);
}

// The middle of what the part has of the line
std::optional<Vector_c> sharedWith(const Carrier_s& part, const Points_t& line) {
    if (line.size() == 1) return line[0];
    const Vector_c along = geometry::Normalised(line[1] - line[0]);
    if (std::abs(Dot(part.OutOf(1), along)) < Parallel) return {};
    // Both ends of the part are measured along the line from its first point. On a line of 5000, a
    // part from -1000 to 3000 shares 0 to 3000, and the middle is at 1500. Sharing 100 or less is
    // no lying along.
    const auto [least, most] = std::minmax({Dot(part.then[0] - line[0], along), Dot(part.then[1] - line[0], along)});
    const double from = std::max(least, 0.0), to = std::min(most, Distance(line[0], line[1]));
    return to - from > AtCorner ? std::optional(line[0] + along * ((from + to) / 2)) : std::nullopt;
}

std::vector<const Carrier_s*> partsAlong(const Points_t& line, const std::vector<Carrier_s>& carriers) {
    constexpr double beside = 50;
    std::vector<std::pair<double, const Carrier_s*>> found;
    for (const Carrier_s& one : carriers) {
        const auto shared = one.IsPlate() || find(one.part)->father ? std::nullopt : sharedWith(one, line);
        if (!shared) continue;
        const Vector_c away = *shared - nearestOn(one, *shared);
        if (Length(InPlan(away)) < AtCorner && std::abs(away.z) < UnderLoad) found.emplace_back(Length(away), &one);
    }
    std::vector<const Carrier_s*> parts;
    for (const auto& [distance, part] : found)
        if (distance < std::ranges::min(found).first + beside) parts.push_back(part);
    return parts;
}

// Along its axis only as far as both ends: a longer beam leaves what lies between them.
Vector_c wayOn(const Carrier_s& part, const Vector_c& p) {
    for (const size_t end : {0, 1})
        if (Distance(nearestOn(part, p), part.then[end]) < AtCorner) return part.WayOf(end);
    const Vector_c out = part.OutOf(1), start = part.WayOf(0), end = part.WayOf(1);
    const Vector_c way = start + (end - start) * geometry::PlaceOnSegment(p, part.then[0], part.then[1]);
    const auto [least, most] = std::minmax({Dot(start, out), Dot(end, out)});
    // Replaces the interpolated movement along the axis by the one nearest to zero within those of
    // both ends: 0 and 500 give 0, 200 and 500 give 200, -300 and -100 give -100. Movement across
    // the axis stays interpolated.
    return way + out * (std::clamp(0.0, least, most) - Dot(way, out));
}

bool goesAside(const Carrier_s& part) {  // or as a whole
    const Vector_c start = part.WayOf(0), end = part.WayOf(1), out = part.OutOf(1);
    const bool isWhole = Distance(start, end) < Same && Length(start) > Same;
    // The axis has length 1, so the cross product is as long as the movement across it.
    return isWhole || std::max(Length(geometry::Cross(start, out)), Length(geometry::Cross(end, out))) > Same;
}

// Whether the part lies at the line as before
bool isStillAlong(const Carrier_s& part, const Points_t& then, const Points_t& now) {
    constexpr double even = 20;
    const auto besideLine = [](const Points_t& line, const Vector_c& p) {
        const Vector_c along = geometry::Normalised(line.back() - line.front()), to = p - line.front();
        return to - along * Dot(to, along);
    };
    for (const size_t end : {0, 1}) {
        const Vector_c at = part.then[end];
        // Compares the offset from the line, not the position along it, so a part that slides or
        // gets longer still fits. The offset may change by 20 at either end.
        if (Distance(besideLine(then, at), besideLine(now, at + part.WayOf(end))) > even) return false;
    }
    return true;
}

}  // namespace

std::optional<WaysAlong_s> WaysAlongParts(const Points_t& line, const std::vector<Carrier_s>& carriers) {
    const std::vector<const Carrier_s*> parts = partsAlong(line, carriers);
    if (parts.empty()) return {};
    if (std::ranges::none_of(parts, [](const Carrier_s* one) { return goesAside(*one); })) return WaysAlong_s{};
    WaysAlong_s along;
    Points_t now = line;
    for (Vector_c& p : now) {
        const auto distance = [&p](const Carrier_s* one) { return Distance(p, nearestOn(*one, p)); };
        // The nearest bar is sought while p is still at its old place, since nearestOn works on
        // former axes; only then is p moved.
        along.ways.push_back(wayOn(**std::ranges::min_element(parts, {}, distance), p));
        p += along.ways.back();
    }
    const auto fits = [&](const Carrier_s* one) {
        return line.size() > 1 ? isStillAlong(*one, line, now) : Distance(wayOn(*one, line[0]), along.ways[0]) < Same;
    };
    if (std::ranges::all_of(parts, fits)) return along;
    const bool isForce = line.size() == 1;
    // A line gets zero ways and so stays. A force gets none at all, by which the caller knows that
    // it has to decide otherwise.
    along.ways.assign(isForce ? 0 : line.size(), {});
    for (const Carrier_s* const one : parts)
        if (std::max(Length(one->WayOf(0)), Length(one->WayOf(1))) > AtCorner) along.torn.push_back(one->part);
    return along;
}

}  // namespace model::objects

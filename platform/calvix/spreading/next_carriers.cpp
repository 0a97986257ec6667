/*
 * Searches a panel for what carries at a point: bars and walls are searched apart, and FirstOf
 * chooses between the two hits. Towards looks along a direction, through the short list of bars
 * that RowOf gives, while Nearest looks to all sides. Behind starts beyond a hit already found and
 * looks for the next one. Bars in panel.leaving answer where the search meets no other bar. RowOf
 * fills panel.rows at its first use and keeps them, so panel.bars must be complete before the
 * first call of Towards.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/segments.h"
#include "geometry/vector_math.h"

// The next bar or wall from a place of a panel, and the one behind it.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

// With one hit missing the other is returned, and with both missing the wall, which then does not
// exist. A bar flagged isBeyond yields to a wall at whatever distance. A bar 900 away still goes
// before a wall 600 away if their places are 300 apart in plan.
Hit_s Spreader_c::FirstOf(const Hit_s& bar, const Hit_s& wall) const {
    if (!bar.Exists() || !wall.Exists()) return bar.Exists() ? bar : wall;
    const double between = awayInPlan(frame.bars[static_cast<size_t>(bar.bar)].At(bar.place), wall.at, wall.at);
    return !bar.isBeyond && (bar.distance <= wall.distance || between < 500) ? bar : wall;  // a bar in a wall or along it carries
}

// The nearest bar or wall from p along the way, which lies in the panel
Hit_s Spreader_c::Towards(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
    return FirstOf(TowardsOneOf(RowOf(panel, p, way), panel, p, way), TowardsWall(panel, p, way));
}

// The rows are strips side by side along the direction across the way, so a line that runs along
// the primary or the secondary direction stays in one strip and can cross the bars of that strip
// alone. The two directions have rows of their own.
const std::vector<int>& Spreader_c::RowOf(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
    const bool isAlongPrimary = std::abs(Dot(way, panel.primary)) > 0.7;
    const Vector_c& side = isAlongPrimary ? panel.secondary : panel.primary;
    Panel_s::Rows_s& rows = panel.rows[isAlongPrimary ? 0 : 1];
    const auto rowAt = [&rows](double place) {
        // Clamped before the cast, as a negative double has no valid size_t; places outside fall
        // into the end rows. With first 0, width 500 and four rows, 1200 gives row 2 and 2600
        // gives row 3.
        return static_cast<size_t>(std::clamp((place - rows.first) / rows.width, 0.0, static_cast<double>(rows.bars.size() - 1)));
    };
    if (rows.bars.empty()) {
        double least = 1e300, most = -1e300;
        for (const int i : panel.bars)
            for (const Vector_c& end : {frame.bars[static_cast<size_t>(i)].a, frame.bars[static_cast<size_t>(i)].b}) {
                least = std::min(least, Dot(end, side));
                most = std::max(most, Dot(end, side));
            }
        constexpr size_t mostRows = 200;
        // One row for four bars, within 1 and 200: 10 bars make 2 rows. A panel without bars gets
        // one empty row, so that rowAt has something to point to.
        rows.bars.resize(std::clamp<size_t>(panel.bars.size() / 4, 1, mostRows));
        rows.first = least;
        // At least 1, or rowAt would divide by zero where the bars end on one line.
        rows.width = std::max((most - least) / static_cast<double>(rows.bars.size()), 1.0);
        for (const int i : panel.bars) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const auto [from, to] = std::minmax({Dot(bar.a, side), Dot(bar.b, side)});
            // A bar stands in each row that it spans, widened by 1 at both ends: from 499.5 to 900
            // with rows of 500 it is in rows 0 and 1. A point just across the edge of a row still
            // finds it.
            for (size_t row = rowAt(from - 1); row <= rowAt(to + 1); ++row) rows.bars[row].push_back(i);
        }
    }
    return rows.bars[rowAt(Dot(p, side))];
}

Hit_s Spreader_c::TowardsWall(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
    double least = 1e300;
    const Wall_s* wall = nullptr;
    Vector_c at;
    const Vector_c aside = geometry::Cross(panel.normal, way);
    const double most = panel.margin > 0 ? panel.margin : 15000;
    for (const Side_s& side : panel.sides) {
        const double a = Dot(side.a - p, aside), b = Dot(side.b - p, aside);
        if (std::abs(a - b) < 1 || a * b > 0) continue;
        // The ends lie at a and b to either side of the line through p: with 300 and -100 the
        // crossing is at 300 / 400 = 0.75 of the side.
        const Vector_c met = side.a + (side.b - side.a) * (a / (a - b));
        const double distance = Dot(met - p, way);
        // Up to half its thickness behind p a wall still counts, since p then stands in it; the
        // distance is then taken as 0.
        if (distance < -side.wall->thickness / 2 || distance > most || distance >= least) continue;
        least = std::max(distance, 0.0);
        wall = side.wall;
        at = met;
    }
    return wall ? On(*wall, at, least) : Hit_s();
}

Hit_s Spreader_c::NearestWall(const Panel_s& panel, const Vector_c& p) const {
    double least = 1e300;
    const Wall_s* wall = nullptr;
    Vector_c at;
    for (const Side_s& side : panel.sides) {
        const Vector_c met = side.a + (side.b - side.a) * geometry::PlaceOnSegment(p, side.a, side.b);
        if (const double distance = Distance(met, p); distance < least) {
            least = distance;
            wall = side.wall;
            at = met;
        }
    }
    return wall ? On(*wall, at, least) : Hit_s();
}

Hit_s Spreader_c::TowardsOneOf(const std::vector<int>& bars, const Panel_s& panel, const Vector_c& p, const Vector_c& way) const {
    Hit_s best, beyond;  // beyond: where it has left the plane
    double least = 1e300;
    const Vector_c side = geometry::Cross(panel.normal, way);
    for (const int i : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double a = Dot(bar.a - p, side), b = Dot(bar.b - p, side);
        if (std::abs(a - b) < 1 || a * b > 0) continue;
        const double place = a / (a - b), distance = Dot(bar.At(place) - p, way);
        const double above = Dot(bar.At(place) - p, panel.normal), beside = Dot(bar.toMiddle, panel.normal);
        // Height off the plane at the crossing, of the axis or of the middle of the part,
        // whichever is less.
        const double away = panel.CarriesAtAnyHeight(i) ? 0 : std::min(std::abs(above), std::abs(above + beside));
        if (distance < 0) continue;
        if (panel.leaving.contains(i) || away > panel.reach + std::max(bar.reach, 0.0)) {
            if (distance < beyond.distance) beyond = {i, place, distance, true};
        } else if (distance + away < least) {  // of a beam and a brace below it, the beam
            // Height counts in the comparison but not in the stored distance: a beam in the plane
            // at 1000 wins over a brace at 900 that lies 150 lower, as 1000 is less than 1050.
            best = {i, place, distance};
            least = distance + away;
        }
    }
    return best.bar >= 0 ? best : beyond;
}

Hit_s Spreader_c::Nearest(const Panel_s& panel, const Vector_c& p) const {
    // The short list is enough while its hit is within the margin by which PanelOf chose it.
    // Farther off, a bar outside the list may be nearer, so the whole panel is searched.
    const Hit_s near = NearestOf(panel, panel.near, p);
    return FirstOf(near.distance <= panel.margin ? near : NearestOf(panel, panel.bars, p), NearestWall(panel, p));
}

// A leaving bar is returned if there is no other, however near it lies. Unlike in TowardsOneOf it
// is not flagged as beyond, so FirstOf weighs it against a wall by distance.
Hit_s Spreader_c::NearestOf(const Panel_s& panel, const std::vector<int>& bars, const Vector_c& p) const {
    Hit_s best, leaving;
    for (const int i : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const auto inPlane = [&](const Vector_c& at) {
            // Laid into the plane through p, so that the height of such a bar adds nothing to its
            // distance.
            return panel.CarriesAtAnyHeight(i) ? at - panel.normal * Dot(at - p, panel.normal) : at;
        };
        const double place = geometry::PlaceOnSegment(p, inPlane(bar.a), inPlane(bar.b));
        Hit_s& nearest = panel.leaving.contains(i) ? leaving : best;
        if (const double distance = Distance(inPlane(bar.At(place)), p); distance < nearest.distance) nearest = {i, place, distance};
    }
    return best.bar >= 0 ? best : leaving;
}

// Another bar that runs across it, as on the diagonal of a corner where both stick out: else their order would decide
Hit_s Spreader_c::EquallyNear(const Panel_s& panel, const Vector_c& p, const Hit_s& nearest) const {
    if (nearest.bar < 0) return {};
    const Vector_c along =
        geometry::Normalised(frame.bars[static_cast<size_t>(nearest.bar)].b - frame.bars[static_cast<size_t>(nearest.bar)].a);
    for (const int i : panel.near) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (i == nearest.bar || panel.leaving.contains(i) || runsAlong(bar, along)) continue;
        const double place = geometry::PlaceOnSegment(p, bar.a, bar.b), distance = Distance(bar.At(place), p);
        if (std::abs(distance - nearest.distance) < 1) return {i, place, distance};
    }
    return {};
}

// What holds a floor behind the bar or wall over which it reaches out to p, and how far behind that it is
Hit_s Spreader_c::Behind(const Panel_s& panel, const Vector_c& p, const Hit_s& hit) const {
    constexpr double least = 500;
    const Vector_c at = hit.bar < 0 ? hit.at : frame.bars[static_cast<size_t>(hit.bar)].At(hit.place);
    const Vector_c away = at - p, inPlane = away - panel.normal * Dot(away, panel.normal);
    const double reach = geometry::Length(inPlane);
    // With p on the hit itself there is no direction in which to look behind it.
    if (reach < 1 || !panel.arching.empty()) return {};
    const Vector_c way = inPlane / reach;
    // With p 1200 out, a hold 500 behind would be lifted by 1200 / 500 = 2.4 times the load, one
    // 1200 behind by no more than the load. So the search starts 1200 behind, and at 500 if that
    // finds nothing.
    for (const double gap : {std::max(least, reach), least}) {  // what is very near would be lifted by much more than there is
        const Vector_c from = p + way * (reach + gap);
        // The way may run askew to the panel, where a single row would miss bars, hence the full
        // list.
        Hit_s next = FirstOf(TowardsOneOf(panel.bars, panel, from, way), TowardsWall(panel, from, way));
        if (!next.Exists() || next.isBeyond) continue;
        next.distance += gap;
        return next;
    }
    return {};
}

}  // namespace analysis::spreading

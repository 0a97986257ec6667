/*
 * Computes the places of all grid points from the records of a BUS file. SetCounts has to come
 * first, as it sizes the points and names that the other functions index. Spans then give x and y,
 * and ComputeLevels turns the heights into z and keeps copies of the finished regular grid. The
 * remaining functions shift single points away from it, finding lines and levels by name through
 * Find.
 */
#include "exchange/bus/bus_grid.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"

namespace {

// Lengths in the file are multiplied by this: a span of 600 becomes 6000 in the grid.
constexpr double centimetre = 10;
// The counts are those of spans, so they must stay below this: 49 spans have 50 lines, numbered 0
// to 49.
constexpr int mostLines = 50;  // and levels

double& coordinate(Vector_c& p, busGrid_c::Axis_e axis) { return axis == busGrid_c::X ? p.x : p.y; }

// At `at`, on the line through two places
double between(double from, double to, double valueFrom, double valueTo, double at) {
    // Places that coincide would lead to a division by zero, so the second value is taken.
    // Otherwise, from 0 to 6000 with the values 0 and 300, the place 2000 gives 100.
    return std::abs(to - from) < 1e-6 ? valueTo : valueFrom + (valueTo - valueFrom) * (at - from) / (to - from);
}

}  // namespace

bool busGrid_c::SetCounts(const busFields_c& fields) {
    std::array<int, 3> counts;
    for (size_t i = 0; i < 3; ++i) {
        counts[i] = fields.Integer(i).value_or(-1);
        if (counts[i] < 0 || counts[i] >= mostLines) return false;
    }
    // Taken over only when all three counts are sound; until then last stays at -1 and Find has
    // nothing to search.
    last = counts;
    for (size_t axis = 0; axis < 3; ++axis)
        for (int i = 0; i <= last[axis]; ++i) usualNames[axis].push_back(std::to_string(i + (axis == X ? 101 : 1)));
    names = usualNames;
    points.resize((last[X] + 1) * (last[Y] + 1) * (last[Levels] + 1));
    return true;
}

bool busGrid_c::SetSpans(Axis_e axis, const busFields_c& fields) {
    double at = 0;
    bool isWhole = true;
    for (int line = 1; line <= last[axis]; ++line) {
        const std::optional<double> span = fields.Number(line - 1);
        at += centimetre * span.value_or(0);
        isWhole &= span.has_value();
        for (int other = 0; other <= last[Across(axis)]; ++other)
            for (int level = 0; level <= last[Levels]; ++level) coordinate(points[PointAt(axis, line, other, level)], axis) = at;
    }
    return isWhole;
}

void busGrid_c::SetNames(Axis_e axis, const busFields_c& fields) {
    for (int i = 0; i <= last[axis]; ++i) names[axis][i] = fields.Text(i).substr(0, 3);
}

bool busGrid_c::SetHeights(const busFields_c& fields) {
    for (int story = 0; story < last[Levels]; ++story) {
        const std::optional<double> height = fields.Number(story);
        if (!height) return false;
        heights.push_back(*height);
    }
    return true;
}

void busGrid_c::SetOtherHeights(const busFields_c& fields) {
    // The heights may have ended early, and they are the substitutes for what is missing in this
    // record.
    heights.resize(last[Levels]);
    for (int story = 0; story < last[Levels]; ++story) otherHeights.push_back(fields.Number(story).value_or(heights[story]));
}

void busGrid_c::SetAddedHeights(const busFields_c& fields) {
    for (int story = 0; story < last[Levels] && fields.Number(story); ++story) addedHeights.push_back(*fields.Number(story));
}

void busGrid_c::ComputeLevels(bool beamsBehind) {
    // Asked before the resize below, which would make addedHeights look as if it had been given.
    const bool hasOther = !otherHeights.empty(), hasAdded = !addedHeights.empty();
    heights.resize(last[Levels]);
    addedHeights.resize(last[Levels]);
    double z = 0;
    for (int level = 1; level <= last[Levels]; ++level) {
        const int story = level - 1;
        double height = heights[story];
        // With heights of 350, other heights of 340 and added ones of 20, a story measures 340 +
        // 20 / 2 = 350 here. If the beams are not behind, it measures 340, or 350 + 20 = 370 when
        // there are no other heights.
        if (beamsBehind && hasOther && hasAdded) height = otherHeights[story] + addedHeights[story] / 2;
        if (!beamsBehind) height = hasOther ? otherHeights[story] : height + addedHeights[story];
        z += centimetre * height;
        for (int x = 0; x <= last[X]; ++x)
            for (int y = 0; y <= last[Y]; ++y) points[PointAt(X, x, y, level)].z = z;
    }
    // From here on base stays unchanged, while reference collects offsets.
    base = reference = points;
}

void busGrid_c::MoveCorners(const busFields_c& fields) {
    for (int level = 0; level <= last[Levels]; ++level) {
        for (int corner = 0; corner < 4; ++corner) {
            // Corners 0 to 3 are (0, 0), (last X, 0), (0, last Y) and (last X, last Y), with two
            // fields for each.
            Vector_c& p = points[PointAt(X, corner % 2 * last[X], corner / 2 * last[Y], level)];
            p += Vector_c{fields.Number(2 * corner).value_or(0), fields.Number(2 * corner + 1).value_or(0), 0} * centimetre;
        }
        for (const Axis_e axis : {Y, X})  // the lines at the edges now run straight from corner to corner
            for (const int edge : {0, last[axis]})
                for (int other = 1; other < last[Across(axis)]; ++other) {
                    Vector_c &p = points[PointAt(axis, edge, other, level)], from = points[PointAt(axis, edge, 0, level)],
                             to = points[PointAt(axis, edge, last[Across(axis)], level)];
                    const Axis_e along = Across(axis);
                    coordinate(p, axis) = between(coordinate(from, along), coordinate(to, along), coordinate(from, axis),
                                                  coordinate(to, axis), coordinate(p, along));
                }
    }
}

bool busGrid_c::MoveLines(const busFields_c& fields) {
    const int lower = Find(Levels, fields.Text(0)), upper = Find(Levels, fields.Text(1));
    const Axis_e axis = Find(X, fields.Text(2)) >= 0 ? X : Y;
    const int first = Find(axis, fields.Text(2)), end = Find(axis, fields.Text(3));
    if (lower < 0 || upper < 0 || first < 0) return false;
    for (int level = lower; level <= upper; ++level)
        for (int other = 0; other <= last[Across(axis)]; ++other)
            for (int line = first; line <= end; ++line)
                if (const std::optional<double> offset = fields.Number(4 + other)) {
                    const int point = PointAt(axis, line, other, level);
                    // Offsets for the same point add up over several records: 5 and then 3 move it
                    // by 80. EndMovedLines ends this by setting reference back.
                    coordinate(reference[point], axis) += centimetre * *offset;
                    coordinate(points[point], axis) = coordinate(reference[point], axis);
                }
    return true;
}

bool busGrid_c::FindRange(const busFields_c& fields, Range_s& range) const {
    range.axis = Find(X, fields.Text(0)) >= 0 ? X : Y;
    range.line = Find(range.axis, fields.Text(0));
    range.lower = Find(Levels, fields.Text(1));
    range.upper = Find(Levels, fields.Text(2));
    range.first = Find(Across(range.axis), fields.Text(3));
    range.last = Find(Across(range.axis), fields.Text(4));
    return std::min({range.line, range.lower, range.upper, range.first, range.last}) >= 0;
}

bool busGrid_c::InclineLine(const busFields_c& fields) {
    Range_s range;
    if (!FindRange(fields, range)) return false;
    if (range.lower > range.upper) return true;
    for (int other = range.first; other <= range.last; ++other) {
        const auto at = [&](int level) { return PointAt(range.axis, range.line, other, level); };
        const double offset = centimetre * fields.Number(5).value_or(0);
        // The upper end takes the whole offset and the lower end stays. Levels between them are
        // put on the straight line by their z: halfway up, an offset of 100 gives 50.
        for (auto* grid : {&points, &reference}) coordinate((*grid)[at(range.upper)], range.axis) += offset;
        Vector_c &from = reference[at(range.lower)], &to = reference[at(range.upper)];
        for (int level = range.lower + 1; level < range.upper; ++level) {
            const double place = between(from.z, to.z, coordinate(from, range.axis), coordinate(to, range.axis), points[at(level)].z);
            for (auto* grid : {&points, &reference}) coordinate((*grid)[at(level)], range.axis) = place;
        }
    }
    return true;
}

bool busGrid_c::RaiseLine(const busFields_c& fields) {
    Range_s range;
    if (!FindRange(fields, range)) return false;
    for (int level = range.lower; level <= range.upper; ++level)
        for (int other = range.first; other <= range.last; ++other)
            points[PointAt(range.axis, range.line, other, level)].z += centimetre * fields.Number(5).value_or(0);
    return true;
}

// A line answers to its own name and to its usual one, so the first X line is found as 101 even
// after SetNames. An empty name finds nothing, although SetNames may have stored one.
int busGrid_c::Find(Axis_e axis, const std::string& name) const {
    if (name.empty()) return -1;
    for (int i = 0; i <= last[axis]; ++i)
        if (name == names[axis][i] || name == usualNames[axis][i]) return i;
    return -1;
}

/*
 * Finds free spots on paper by trying candidates in a fixed order until one collides with nothing.
 * For a mark on a leader line the candidates fan out around the tip at growing lengths. For a
 * plain rectangle they come from the edges of what is taken, and each column of them is swept so
 * that blocked stretches are skipped whole. Comparisons are strict, so neighbours may share an
 * edge. Nothing is kept between calls, and an empty result means that no candidate fitted.
 */
#include "plana/making/room.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "geometry/vector_math.h"

namespace drawings {

std::optional<std::pair<double, double>> Rect_s::Clip(const Vector_c& a, const Vector_c& b) const {
    // Each axis narrows the stretch of the line that lies within the rectangle. From x = -10 to x
    // = 30 against edges at 0 and 10, the x axis leaves 0.25 to 0.5. Contact at a mere corner
    // leaves no length and counts as a miss.
    double from = 0, to = 1;
    const auto limit = [&](double start, double way, double low, double high) {
        // Parallel to these edges there is nothing to divide by: the line is between them all
        // along or not at all, and one that runs on an edge is outside.
        if (std::abs(way) < 1e-9) return start > low && start < high;
        const double s = (low - start) / way, t = (high - start) / way;
        from = std::max(from, std::min(s, t));
        to = std::min(to, std::max(s, t));
        return from < to;
    };
    if (!limit(a.x, b.x - a.x, x0, x1) || !limit(a.y, b.y - a.y, y0, y1)) return {};
    return std::pair(from, to);
}

bool areCrossing(const Segment_s& a, const Segment_s& b) {
    // The sign tells on which side of the line the point lies. Segments that only touch, or lie in
    // one line, give a product of 0 and so don't cross.
    const auto side = [](const Segment_s& line, const Vector_c& p) { return geometry::Cross(line.b - line.a, p - line.a).z; };
    return side(a, b.a) * side(a, b.b) < 0 && side(b, a.a) * side(b, a.b) < 0;
}

std::optional<Vector_c> findRoomAround(const Vector_c& tip, const Rect_s& shape, double leader, const Obstacles_s& in,
                                       const Allowed_s& allowed) {
    // The length is the outermost loop, so a short leader line at a poor slope wins over a longer
    // one at a good slope.
    for (double length = allowed.from; length <= allowed.to; length += 1.5)
        for (const double slope : {60, 45, 75, 30, 52, 68, 37, 82, 20, 10})  // never along the lines of the drawing
            for (const double up : {1, -1})
                for (const double side : {1, -1}) {
                    if (!allowed.HasQuarter(side, up)) continue;
                    const double angle = slope * std::numbers::pi / 180;
                    const Vector_c knee{tip.x + side * length * std::cos(angle), tip.y + up * length * std::sin(angle), 0};
                    // Puts the side of the shape that faces the tip on the knee. With a shape from
                    // -2 to 20, the tip at x = 0 and a length of 6 at 60 degrees to the right, the
                    // knee is at 3, the position at 5, and the shape begins at 3.
                    const Vector_c at{knee.x - (side > 0 ? shape.x0 : shape.x1), knee.y - leader, 0};
                    const Rect_s own{at.x + shape.x0, at.y + shape.y0, at.x + shape.x1, at.y + shape.y1};
                    constexpr double blank = 1.5;  // else texts in one line would read as one
                    const Rect_s apart{own.x0 - blank, own.y0, own.x1 + blank, own.y1};
                    const auto isInWay = [&](const Rect_s& text) {
                        // A leader line that ends inside a text can't help crossing it, so that
                        // text only has to stay clear of the mark itself.
                        return text.Touches(apart) || (text.IsCrossedBy(knee, tip) && !text.Holds({tip.x, tip.y, tip.x, tip.y}));
                    };
                    if (allowed.HasPlace(own) && std::ranges::none_of(in.bodies, [&](const Rect_s& r) { return r.Touches(own); }) &&
                        std::ranges::none_of(in.texts, isInWay) &&
                        std::ranges::none_of(in.lines, [&](const Segment_s& s) { return own.IsCrossedBy(s.a, s.b); }))
                        return at;
                }
    return {};
}

namespace {

struct Line_s {  // of places that are tried, and how far it runs from the wanted one
    double at, away;
    size_t number;
};

// Each once, by their coordinate.
std::vector<Line_s> linesAt(const std::vector<double>& coordinates, double size, double wanted, double low, double high, double reach) {
    std::vector<Line_s> lines;
    for (size_t i = 0; i < coordinates.size(); ++i)
        if (const double at = coordinates[i], away = std::abs(at - wanted); away <= reach && at >= low && at + size <= high + 1e-9)
            lines.push_back({at, away, i});
    // Stable, so that of equal coordinates the one with the lowest number survives; the wanted one
    // was pushed first and has 0.
    std::ranges::stable_sort(lines, {}, &Line_s::at);
    const auto same = std::ranges::unique(lines, {}, &Line_s::at);
    lines.erase(same.begin(), same.end());
    return lines;
}

}  // namespace

// The nearest free place lies against an edge of something taken, or at the wanted place itself: only such coordinates are tried, column by
// column. What is taken blocks a range of rows in each column that it reaches.
std::optional<Vector_c> findRoom(double width, double height, const Vector_c& wanted, const Rect_s& inside,
                                 const std::vector<Rect_s>& taken, double reach) {
    if (const Rect_s own{wanted.x, wanted.y, wanted.x + width, wanted.y + height};
        inside.Holds(own) && std::ranges::none_of(taken, [&own](const Rect_s& r) { return r.Touches(own); }))
        return Vector_c{wanted.x, wanted.y, 0};
    std::vector<double> xs{wanted.x, inside.x0, inside.x1 - width}, ys{wanted.y, inside.y0, inside.y1 - height};
    std::vector<Rect_s> near;
    const Rect_s range{wanted.x - reach, wanted.y - reach, wanted.x + reach + width, wanted.y + reach + height};
    for (const Rect_s& r : taken)
        if (r.Touches(range)) {
            near.push_back(r);
            xs.insert(xs.end(), {r.x0 - width, r.x1});
            ys.insert(ys.end(), {r.y0 - height, r.y1});
        }
    constexpr double touching = 1e-9;
    std::vector<Line_s> columns = linesAt(xs, width, wanted.x, inside.x0, inside.x1, reach);
    // Nearest first: the loop over the columns may then stop at the first one that is too far away
    // by itself.
    std::ranges::stable_sort(columns, {}, &Line_s::away);
    const std::vector<Line_s> rows = linesAt(ys, height, wanted.y, inside.y0, inside.y1, reach);
    struct Blocked_s {
        double x0, x1;
        size_t from, to;  // rows
    };
    std::vector<Blocked_s> blocked;
    for (const Rect_s& r : near) {
        // Rows are sorted, so what a rectangle blocks is one unbroken range, without its end. With
        // a height of 10 and a rectangle from 20 to 30, rows at 10 and 30 stay free and one at 15
        // is blocked.
        const auto from = std::ranges::partition_point(rows, [&](const Line_s&row) { return row.at + height - touching <= r.y0; }),
                   to = std::ranges::partition_point(rows, [&](const Line_s&row) { return row.at + touching < r.y1; });
        if (from < to) blocked.push_back({r.x0, r.x1, size_t(from - rows.begin()), size_t(to - rows.begin())});
    }
    std::ranges::sort(blocked, {}, &Blocked_s::from);
    const auto wantedRow = size_t(std::ranges::partition_point(rows, [&](const Line_s& row) { return row.at < wanted.y; }) - rows.begin());

    std::optional<Vector_c> found;
    std::tuple<double, size_t, size_t> nearest{reach, xs.size(), ys.size()};  // of equally near ones the first
    for (const Line_s& column : columns) {
        if (column.away > std::get<0>(nearest)) break;
        // False once a row is farther than the best place so far. Rows are visited outwards, so
        // those behind it are farther still and the walk can end.
        const auto isNearEnough = [&](size_t row) {
            const std::tuple place{std::hypot(column.away, rows[row].away), column.number, rows[row].number};
            if (std::get<0>(place) > std::get<0>(nearest)) return false;
            if (place < nearest) {
                nearest = place;
                found = Vector_c{column.at, rows[row].at, 0};
            }
            return true;
        };
        const auto lookBetween = [&](size_t from, size_t to) {  // from the wanted row outwards
            if (from >= to) return;
            const size_t start = std::clamp(wantedRow, from, to);
            for (size_t row = start; row < to && isNearEnough(row);) ++row;
            for (size_t row = start; row > from && isNearEnough(row - 1);) --row;
        };
        size_t free = 0;  // the first row that may be
        for (const Blocked_s& b : blocked) {
            if (b.x0 >= column.at + width - touching || column.at + touching >= b.x1) continue;
            lookBetween(free, b.from);
            // Ranges may overlap. With 2 to 5 and 3 to 4 blocked, free must stay at 5 after the
            // second one, or row 4 would be tried.
            free = std::max(free, b.to);
        }
        lookBetween(free, rows.size());
    }
    return found;
}

}  // namespace drawings

/*
 * Joins lines that go on in each other, and ranks the lines of a part by how far out they lie in
 * plan. Ranking rests on the convex hull of all ends and middles of arcs: what lies on it is
 * outermost, what is open on one side belongs to the outline, the rest lies within. The ranks of a
 * line and of its two ends are packed into its flags, from which rankOf later rates a point. For
 * roundings at the hull rankLines also appends the corner where the sides would meet.
 */
#include "plana/places_meant.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <optional>
#include <utility>

#include "geometry/convex_hull.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"

namespace drawings {

namespace {

using Lines_t = std::vector<drSnapLine_s>;

// Serves as the least length of a line and as the greatest distance at which places count as one.
constexpr double same = 0.05;
constexpr size_t mostCompared = 500;  // lines, each with all others: nobody finds his way in more of them anyway

Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }
double across(const Vector_c& way, const Vector_c& p) { return way.x * p.y - way.y * p.x; }  // above 0: left of the way
// Height is left out, so an edge that runs straight up counts as a point.
bool isPoint(const drSnapLine_s& line) { return geometry::Length(flat(line.end - line.start)) < same; }
bool isStraight(const drSnapLine_s& line) { return IsStraight(line.bulge / 2); }

bool join(drSnapLine_s& line, const drSnapLine_s& other) {  // false: they don't go on in each other
    const Vector_c way = flat(line.end - line.start);
    const double length = geometry::Length(way);
    if (!isStraight(line) || !isStraight(other) || length < same || isPoint(other)) return false;
    const Vector_c along = way / length;
    double from = 0, to = length;
    // The ends given are kept, not computed anew from the distances, so they stay exact and keep
    // their heights.
    Vector_c first = line.start, last = line.end;
    for (const Vector_c& p : {other.start, other.end})
        if (std::abs(across(along, flat(p - line.start))) > same) return false;
    const double a = geometry::Dot(along, flat(other.start - line.start)), b = geometry::Dot(along, flat(other.end - line.start));
    if (std::min(a, b) > length + same || std::max(a, b) < -same) return false;
    for (const auto& [at, p] : {std::pair(a, other.start), std::pair(b, other.end)}) {
        if (at < from) {
            from = at;
            first = p;
        }
        if (at > to) {
            to = at;
            last = p;
        }
    }
    line.start = first;
    line.end = last;
    // If the line taken in is outermost, the joined one starts as outermost too, at both ends.
    // Other ranks of it are dropped in favour of those the first line has.
    if (!ranksOf(other).line) setRanks(line, {});
    return true;
}

class Outside_c {  // of all that is drawn of a part
public:
    // Keeps a reference, so the lines must outlive this object and none may be added or removed
    // while it is in use. Changing their flags is no matter, for the hull goes by places.
    explicit Outside_c(const Lines_t& lines) : lines(lines) {
        std::vector<Vector_c> points;
        for (const drSnapLine_s& line : lines) {
            points.push_back(flat(line.start));
            points.push_back(flat(line.end));
            // The middle lets an arc that bulges outwards count with its real reach.
            if (!isStraight(line)) points.push_back(flat(ArcOf(line.start, line.end, line.bulge / 2).Middle()));
        }
        hull = geometry::HullInPlan(std::move(points));
    }

    bool HasCorner(const Vector_c& p) const {
        static const double leastTurn = std::sin(30 * std::numbers::pi / 180);  // less is the facet of a rounding
        for (size_t i = 0, count = hull.size(); i < count; ++i) {
            if (std::hypot(hull[i].x - p.x, hull[i].y - p.y) > same) continue;
            const Vector_c in = geometry::Normalised(hull[i] - hull[(i + count - 1) % count]),
                           out = geometry::Normalised(hull[(i + 1) % count] - hull[i]);
            // The sine falls again beyond a right angle: a turn of 160 degrees has 0.34, just as
            // one of 20 degrees. The negative product of the directions tells the sharp corner
            // from the facet.
            if (across(in, out) > leastTurn || geometry::Dot(in, out) < 0) return true;
        }
        return false;
    }
    bool HasLine(const drSnapLine_s& line) const {
        const Vector_c way = geometry::Normalised(flat(line.end - line.start));
        // A line belongs to the hull if at least one of its sides has no point of the hull farther
        // away than the tolerance.
        const auto isBeyond = [&](double side) {
            return std::ranges::any_of(hull, [&](const Vector_c& p) { return side * across(way, p - line.start) > same; });
        };
        return !isBeyond(1) || !isBeyond(-1);
    }
    bool IsOpenBeside(const drSnapLine_s& line) const {  // nothing else is drawn on one of its sides
        const Vector_c way = geometry::Normalised(flat(line.end - line.start)), middle = (line.start + line.end) / 2;
        bool isLeft = false, isRight = false;
        for (const drSnapLine_s& other : lines) {
            // Looks along the perpendicular through the middle of the line and notes on which side
            // others cross it.
            const double a = geometry::Dot(way, flat(other.start - middle)), b = geometry::Dot(way, flat(other.end - middle));
            // Both ends lie before or both behind the perpendicular, so there is no crossing. This
            // also keeps a - b from being 0 below.
            if ((a > 0) == (b > 0)) continue;
            // With a = -2, b = 6, left = 1 and right = 5 the crossing is a quarter of the way
            // along, at 1 + 4 * 0.25 = 2. The line itself crosses at 0 and isn't counted.
            const double left = across(way, other.start - middle), right = across(way, other.end - middle),
                         at = left + (right - left) * a / (a - b);
            (at > 0 ? isLeft : isRight) |= std::abs(at) > same;
        }
        return !isLeft || !isRight;
    }

    // Where its sides would meet: a tube is measured there.
    std::optional<Vector_c> CornerOfRounding(const drSnapLine_s& line) const {
        const Arc_s arc = ArcOf(line.start, line.end, line.bulge / 2);
        const double half = std::abs(arc.sweep) / 2, whole = std::min(Size(&Vector_c::x), Size(&Vector_c::y));
        const Vector_c middle = arc.Middle();
        const bool isOutside =
            std::ranges::any_of(hull, [&](const Vector_c& p) { return std::hypot(p.x - middle.x, p.y - middle.y) < same; });
        // The arc must lie on the hull, sweep 60 to 120 degrees and have a radius of at most a
        // quarter of the smaller size. Otherwise it is a shape in its own right, such as a round
        // end, and has no corner.
        if (!isOutside || half < std::numbers::pi / 6 || half > std::numbers::pi / 3 || 4 * arc.radius > whole) return {};
        // For a quarter circle of radius 10 this lies 10 / cos 45° = 14.14 from the centre, which
        // is the corner of a square of side 10.
        return arc.centre + (middle - arc.centre) / std::cos(half);
    }

private:
    double Size(double Vector_c::*axis) const {
        const auto [least, most] = std::ranges::minmax(hull, {}, axis);
        return most.*axis - least.*axis;
    }

    const Lines_t& lines;
    std::vector<Vector_c> hull;
};

}  // namespace

LineRanks_s ranksOf(const drSnapLine_s& line) { return {line.flags & 3, line.flags >> 2 & 3, line.flags >> 4 & 3}; }
void setRanks(drSnapLine_s& line, const LineRanks_s& ranks) { line.flags = ranks.line | ranks.start << 2 | ranks.end << 4; }

int rankOf(const Lines_t& lines, const drSnapPoint_s& point) {
    // Above all real ranks, so that the first match wins over it.
    constexpr int none = WITHIN + 1;
    int rank = none;
    const auto isThere = [&point](const Vector_c& p) { return geometry::Distance(p, point.point) < 0.01; };
    for (const drSnapLine_s& line : lines) {
        if (line.id != point.id) continue;
        // Where several places of the part coincide, the lowest rank counts. The centre of an arc
        // is rated WITHIN whatever the ranks of its line.
        const LineRanks_s ranks = ranksOf(line);
        if (isThere(line.start)) rank = std::min(rank, ranks.start);
        if (isThere(line.end)) rank = std::min(rank, ranks.end);
        if (isThere((line.start + line.end) / 2)) rank = std::min(rank, ranks.line);
        if (!isStraight(line) && isThere(ArcOf(line.start, line.end, line.bulge / 2).centre)) rank = std::min<int>(rank, WITHIN);
    }
    return rank == none ? OUTERMOST : rank;
}

Lines_t joinedLines(Lines_t lines) {
    if (lines.size() > mostCompared) return lines;
    for (size_t i = 0; i < lines.size(); ++i)
        for (size_t k = i + 1; k < lines.size();)
            if (join(lines[i], lines[k])) {
                lines.erase(lines.begin() + std::ptrdiff_t(k));
                // Lines passed over before may touch now. Of 0 to 1, 2 to 3 and 1 to 2, the first
                // takes the third and then needs a second look at 2 to 3.
                k = i + 1;  // it reaches farther now
            } else {
                ++k;
            }
    return lines;
}

void rankLines(Lines_t& lines) {
    const Outside_c outside(lines);
    for (drSnapLine_s& line : lines) {
        if (isPoint(line)) continue;
        const int given = ranksOf(line).line;
        const bool isOpen = lines.size() > mostCompared || outside.IsOpenBeside(line);
        // A rank other than OUTERMOST that came with the line is kept. Beyond the limit the
        // comparison of all with all is skipped and lines off the hull count as outline.
        const int rank = given || outside.HasLine(line) ? given : isOpen ? ON_OUTLINE : WITHIN;
        // At a corner of the hull an end keeps the rank that came with the line. Elsewhere it is
        // ON_OUTLINE at best, even if its line runs along the hull.
        const auto rankOfEnd = [&](const Vector_c& end) { return outside.HasCorner(end) ? given : std::max<int>(rank, ON_OUTLINE); };
        setRanks(line, {rank, rankOfEnd(line.start), rankOfEnd(line.end)});
    }
    // Gathered apart, because adding to the lines would break the loop over them and change what
    // the reference in outside shows.
    Lines_t corners;
    for (const drSnapLine_s& line : lines)
        if (const auto corner = isStraight(line) ? std::nullopt : outside.CornerOfRounding(line))
            corners.push_back({*corner, *corner, 0, line.id, 0});
    std::ranges::copy(corners, std::back_inserter(lines));
}

}  // namespace drawings

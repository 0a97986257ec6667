/*
 * Draws temporary dimensions for lengths, angles, arcs and bolt groups. A length is first reduced
 * to a line in the XY plane with the offsets of its measured points, and that is drawn as a
 * dimension line or an arrow, with its values as text if wanted. Angles and arcs are drawn
 * directly as sectors. Bolt groups switch to their own coordinate system, collect and sort the
 * places along both axes, and draw one length dimension for each gap. Inputs too small to measure
 * are refused before anything is drawn.
 */
#include "misc/construction/help_dimensions.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "base/tools/tool_sort.h"
#include "base/tools/unit_settings.h"
#include "fundora/conversion.h"
#include "geometry/current_system.h"
#include "geometry/geo_matrix.h"
#include "geometry/geo_three_point_arc.h"
#include "geometry/geo_transformation.h"
#include "view/drawers/dr_kernel.h"
#include "view/space/view_state.h"

namespace {

constexpr double degree = std::numbers::pi / 180;

struct DimensionLine_s {  // in the XY plane
    Vector_c start, end;
    // Signed: negative when the point lies to the right of the line as seen from start to end.
    double startOffset, endOffset;  // how far to its left the measured points lie
};

Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }
double direction(const Vector_c& v) { return std::atan2(v.y, v.x); }

std::optional<DimensionLine_s> drHelpDimensionGeometry(char kind, Vector_c a, Vector_c b, const Vector_c& place) {
    if (kind == 'x') {
        if (std::abs(b.x - a.x) < 1) return {};
        // The line runs towards +x, so its left is +y and the offsets are differences in y.
        if (a.x > b.x) std::swap(a, b);
        return DimensionLine_s{{a.x, place.y, 0}, {b.x, place.y, 0}, a.y - place.y, b.y - place.y};
    }
    if (kind == 'y') {
        if (std::abs(b.y - a.y) < 1) return {};
        // The line runs downwards, unlike the x case, because its left is then +x and a.x -
        // place.x has the right sign.
        if (a.y < b.y) std::swap(a, b);
        return DimensionLine_s{{place.x, a.y, 0}, {place.x, b.y, 0}, a.x - place.x, b.x - place.x};
    }
    Vector_c left = geoLeftInPlan(b - a);
    // Points that coincide in plan have no direction, even if their heights differ.
    if (!geoSetLength(left)) return {};
    // How far the place lies to the left of the line from a to b. With a at (0, 0), b at (10, 0)
    // and the place at (4, 5) this is 5: the line runs from (0, 5) to (10, 5), and both offsets
    // are -5.
    const double aside = geometry::Dot(place - a, left);
    return DimensionLine_s{flat(a) + left * aside, flat(b) + left * aside, -aside, -aside};
}

double drHelpTickSize(double length) {
    const double size = wrld_view_double();
    // With a view size of 400, a length of 1000 gives 50, a length of 200 gives 25 and a length of
    // 16 gives 3. Short dimensions thus get ticks that suit their length, not the view.
    return size <= length ? size / 8 : length <= 20 ? 3 : length / 8;
}

void drDimensionLine(const DimensionLine_s& line) {
    const Vector_c x = (line.end - line.start).GetNormal(), y = geoLeftInPlan(x);
    const double length = geometry::Distance(line.start, line.end), t = drHelpTickSize(length);
    // Extension lines run past the dimension line by one tick, on the side away from the measured
    // point: an offset of 30 gives -t.
    const auto beyond = [t](double offset) { return offset > 0 ? -t : t; };
    // One stroke, as distances along and across the line. It goes from the first measured point
    // over the dimension line, back for the slanted tick, along the line with an overrun of t at
    // both ends, then does the same in reverse at the other end. The returns to {0, 0} and
    // {length, 0} keep it connected, so the order matters.
    const std::pair<double, double> corners[] = {{0, line.startOffset},
                                                 {0, beyond(line.startOffset)},
                                                 {0, 0},
                                                 {-t, -t},
                                                 {t, t},
                                                 {0, 0},
                                                 {-t, 0},
                                                 {length + t, 0},
                                                 {length, 0},
                                                 {length - t, -t},
                                                 {length + t, t},
                                                 {length, 0},
                                                 {length, beyond(line.endOffset)},
                                                 {length, line.endOffset}};
    std::vector<Vector_c> points;
    for (const auto& [along, across] : corners) points.push_back(line.start + x * along + y * across);
    ndr_polyline(points, 1);
}

void drArrow(const Vector_c& from, const Vector_c& to) {
    // The head takes a quarter of the arrow, up to 200: a length of 400 gives 100, a length of
    // 2000 gives 200. Each side of it is 62.5 wide at full size. The shaft ends at the base of the
    // head.
    const double head = std::min(200.0, geometry::Distance(from, to) / 4);
    const Vector_c x = (to - from).GetNormal(), base = to - x * head, aside = geoLeftInPlan(x) * (head * 62.5 / 200);
    ndr_polyline(std::array{to, base + aside, base - aside, to}, 1);
    ndr_polyline(std::array{from, base}, 1);
}

void sortAndThin(std::vector<double>& places) {
    int count = 0;
    tool_doubles_sort_unique(places.data(), static_cast<int>(places.size()), 1.0, &count);
    // Cuts off what lies behind the values that were kept. The callers count on ascending order.
    places.resize(count);
}

}  // namespace

bool drHelpDimension(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place, int colour, bool withText,
                     const char* textFormat, int mode) {
    const std::optional<DimensionLine_s> line = kind ? drHelpDimensionGeometry(*kind, start, end, place) : std::nullopt;
    // Also catches a null kind, which must not be read below.
    if (!line) return false;
    drSetColour(colour);
    if (mode == 0) drDimensionLine(*line);
    if (mode == 1) drArrow(line->start, line->end);
    if (!withText) return true;

    const bool isAlongAxis = *kind == 'x' || *kind == 'y';
    // Along an axis the line itself is measured; otherwise the original points are, with their
    // heights. From (0, 0, 0) to (30, 40, 120), kind "o" gives 130 although the line is only 50
    // long in plan.
    const Vector_c span = isAlongAxis ? line->end - line->start : end - start, middle = (line->start + line->end) / 2;
    const double values[] = {geometry::Length(span), std::abs(span.x), std::abs(span.y), std::abs(span.z)};
    // The angle is taken from the ends as displayed, so that the text follows the line on the
    // screen. Kinds other than x, y and o pass all four values.
    ndr_draw_value_text(middle.x, middle.y, direction(drToDisplay(line->end) - drToDisplay(line->start)) / degree,
                        {values, isAlongAxis || *kind == 'o' ? 1u : 4u}, -1, textFormat);
    return true;
}

bool drHelpAngleDimension(const Vector_c& centre, const Vector_c& from, const Vector_c& to, const char* textFormat) {
    const auto areNear = [](const Vector_c& a, const Vector_c& b) { return std::abs(a.x - b.x) < 10 && std::abs(a.y - b.y) < 1; };
    if (areNear(centre, from) || areNear(centre, to) || areNear(from, to)) return false;
    const double radius = geometry::Length(flat(from - centre)), first = direction(from - centre);
    double second = direction(to - centre);
    if (std::abs(second - first) < 0.09 * degree) return false;
    // Angles from atan2 jump at 180 degrees. From 170 to -170, the second becomes 190: the sweep
    // is 20 and the text stands at 180. The arc thus always runs counter-clockwise.
    if (first > second) second += 360 * degree;
    const auto at = [&](double angle) { return flat(centre) + Vector_c{std::cos(angle), std::sin(angle), 0} * radius; };
    const double chord = geometry::Distance(at(first), at(second));
    // Also keeps the division by the chord below away from 0.
    if (chord < 1) return false;

    drSetSystemColour(10);
    ndr_polyline(std::array{centre, at(first)}, 1);
    const Vector_c arcEnd = drToDisplay(at(second)), middle = at((first + second) / 2);
    // The last argument is the height of the arc over its chord. A quarter circle of radius 100
    // has 29.3 over 141.4, so 0.207. Only the end is passed, so the arc goes on from where the
    // polyline stopped.
    kit_dxg_arc_world(arcEnd.x, arcEnd.y, radius * (1 - std::cos((second - first) / 2)) / chord);
    ndr_draw_to(flat(centre));
    conversion::set_no_of_input(1);  // an angle is never feet and inches
    ndr_draw_value_text(middle.x, middle.y, 0, std::array{models().GetAngle(centre, from, to)}, 3, textFormat);
    conversion::set_no_of_input(0);
    return true;
}

bool drMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length) {
    const geometry::ThreePointArc_c arc(start, between, end);
    radius = length = 0;
    if (arc.isStraight) return false;
    radius = geometry::Length(arc.axisX);
    length = arc.length;
    // Radius and length are still returned, but so small an arc is not drawn.
    if (radius < 1) return true;

    constexpr int steps = 72, lengthQuantity = 10;  // in pieces, because an arc that is seen at a slant is none on the screen
    // The first and the last entry stay at the centre, which closes the sector. The 73 points of
    // the arc lie between them, from 1 to 73, with the middle of the arc at 37.
    std::vector<Vector_c> sector(steps + 3, arc.centre);
    for (int i = 0; i <= steps; ++i) arc.GetPointAt(double(i) / steps, sector[i + 1]);
    drSetSystemColour(10);
    ndr_polyline(sector, 1);
    for (const auto& [at, value] : {std::pair{sector[1 + steps / 2], length}, {(start + arc.centre) / 2, radius}})
        ndr_draw_text(at.x, at.y, 0, untFormatUnitValue(lengthQuantity, value, 1).substr(0, 87));
    return true;
}

bool drBoltGroupDimensions(int bolts, int part) {
    const geometry::SystemScope restored(geometry::Current());
    Vector_c plane[3];
    if (!models().GetCoordinateSystem(bolts, plane) || !geo_set_transformation_by_three_points(plane[0], plane[1], plane[2])) return false;

    std::vector<double> xs, ys;
    const auto add = [&](const Vector_c& p) {
        xs.push_back(p.x);
        ys.push_back(p.y);
    };
    for (const model::BoltPlace_s& bolt : models().GetBoltPositions(bolts)) add(bolt.at);
    if (xs.empty()) return false;
    // Taken before the part's box is added, so that the dimensions along x start from the lowest
    // bolts and not from the edge of the part.
    const double y0 = std::ranges::min(ys);
    // The box adds the edges to the places. Bolts at x 50 and 150 in a part from 0 to 200 give the
    // dimensions 50, 100 and 50. Without a box only the bolt spacings are left.
    if (geometry::Extrema_c box; models().GetExtrema(part, 0, box)) {
        add(box.min);
        add(box.max);
    }
    sortAndThin(xs);
    sortAndThin(ys);

    constexpr int colour = 3;
    // The lines stand 100 below the lowest bolts and 100 to the left of the first place in x.
    const Vector_c corner{xs[0], y0, 0}, place = corner - Vector_c{100, 100, 0};
    for (size_t i = 1; i < xs.size(); ++i) drHelpDimension("x", {xs[i - 1], corner.y, 0}, {xs[i], corner.y, 0}, place, colour, true);
    for (size_t i = 1; i < ys.size(); ++i) drHelpDimension("y", {corner.x, ys[i - 1], 0}, {corner.x, ys[i], 0}, place, colour, true);
    return true;
}

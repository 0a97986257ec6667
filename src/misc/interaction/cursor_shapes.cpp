#include "misc/interaction/cursor_shapes.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <utility>

#include "base/kit/groups.h"
#include "drawings/attributes/detail_attributes.h"
#include "geometry/geo_circle.h"
#include "geometry/geo_polygon.h"

namespace {

using Points_t = std::span<const Vector_c>;
using geometry::Distance;

// --- Strokes

void drawPath(std::initializer_list<Vector_c> points) {
    kit_dxg_move_world(points.begin()->x, points.begin()->y);
    for (const Vector_c* p = points.begin() + 1; p != points.end(); ++p) kit_dxg_line_world(p->x, p->y);
}

void drawCrossHair(const Vector_c& p) {
    constexpr double arm = 10000;
    drawPath({{p.x - arm, p.y}, {p.x + arm, p.y}});
    drawPath({{p.x, p.y - arm}, {p.x, p.y + arm}});
}

void drawCircle(const Vector_c& centre, double radius) {
    kit_dxg_move_world(centre.x, centre.y);
    kit_dxg_circle(radius);
}

void drawArc(const Vector_c& start, const Vector_c& end, const Vector_c& centre, bool counterClockwise) {
    kit_dxg_move_world(start.x, start.y);
    kit_dxg_arc_world(end.x, end.y, geo_arc_height_ratio_from_centre(start, end, centre, counterClockwise));
}

void drawLabelMarker(const Vector_c& p, double size) {  // a square that points to its right and upwards
    const auto at = [&](double x, double y) { return Vector_c{p.x + x * size, p.y + y * size}; };
    drawPath({at(1, 0), at(1, 1), at(0, 1), at(0, 0), at(1, 0), at(1.3, 0.5), at(1, 1), at(0.5, 1.3), at(0, 1)});
}

void drawArrowHead(const Vector_c& from, const Vector_c& tip, double length, double width) {
    Vector_c along = tip - from;
    if (!geoSetLength(along)) return;
    const Vector_c base = tip - along * length, across = geoLeftInPlan(along) * (width / 2);
    drawPath({tip, base + across, base - across, tip});
}

// An arrow that stands at the end of a short line in the direction and points to its left, or to its right for a negative size.
void drawDirectionArrow(const Vector_c& p, Vector_c direction, double size) {
    if (!geoSetLength(direction, std::abs(size))) return;
    const Vector_c left = geoLeftInPlan(direction) * std::copysign(1, size);
    const auto at = [&](double x, double y) { return p + direction * x + left * y; };
    drawPath({at(0, 0), at(2, 0), at(2, 2), at(2.5, 1), at(1.5, 1), at(2, 2)});
}

void drawArcEndArrows(const Vector_c& start, const Vector_c& between, const Vector_c& end, double size) {  // both to the left of the way
    Vector_c back, onwards;
    if (!geo_arc_end_directions(start, between, end, back, onwards)) return;
    drawDirectionArrow(start, back, -size);
    drawDirectionArrow(end, onwards, size);
}

// --- In model views

void curLine(Points_t p, double) {
    if (p.size() > 1) drawPath({p[0], p[1]});
}

void curTwoLines(Points_t p, double) {
    curLine(p, 0);
    if (p.size() > 3) drawPath({p[2], p[3]});
}

void curAngleMeasure(Points_t p, double) {
    curLine(p, 0);
    if (p.size() > 2) drawPath({p[0], p[2]});
}

void curCircleAndLine(Points_t p, double) {
    if (p.size() > 1) drawCircle(p[0], Distance(p[0], p[1]));
    if (p.size() > 3) drawPath({p[2], p[3]});
}

void curRubberBox(Points_t p, double) {
    if (p.size() > 1) drawPath({p[0], {p[0].x, p[1].y}, p[1], {p[1].x, p[0].y}, p[0]});
}

void curSection(Points_t p, double size) {  // at both ends an arrow to the left
    if (p.size() < 2) return;
    drawPath({p[0], p[1]});
    Vector_c along = p[1] - p[0];
    if (!geoSetLength(along, size)) return;
    const Vector_c left = geoLeftInPlan(along);
    for (const Vector_c& end : {p[0], p[1]}) {
        const Vector_c tip = end + left * 2;
        drawPath({end, tip, end + left + along * 0.5, end + left - along * 0.5, tip});
    }
}

void curPlane(Points_t p, double size) {  // its two axes; then a line and another one from the same point
    if (p.size() < 2) return;
    for (size_t i = 1; i < std::min<size_t>(p.size(), 3); ++i) {
        drawPath({p[0], p[i]});
        drawArrowHead(p[0], p[i], size, size / 2);
    }
    for (size_t i = 4; i < std::min<size_t>(p.size(), 6); ++i) drawPath({p[3], p[i]});
}

void curMultiPolygon(Points_t p, double) {  // a polygon ends where a point stands again
    for (size_t i = 0; i + 1 < p.size(); ++i) {
        const bool isEnd = std::any_of(p.begin(), p.begin() + i, [&](const Vector_c& q) { return Distance(p[i], q) < 0.1; });
        if (!isEnd) drawPath({p[i], p[i + 1]});
    }
}

// --- In drawings

void curDrawingCircle(Points_t p, double) {
    drawCrossHair(p.back());
    if (p.size() > 1) drawCircle(p[0], Distance(p[0], p[1]));
}

void curDrawingCircle3p(Points_t p, double) {
    drawCrossHair(p.back());
    if (p.size() == 2) drawPath({p[0], p[1]});
    Vector_c centre;
    if (p.size() > 2 && geo_arc_from_three_points(centre, p[0], p[1], p[2])) drawCircle(centre, Distance(centre, p[0]));
}

void curDrawingArcCentre(Points_t p, double) {  // as the command makes it, counter-clockwise
    drawCrossHair(p.back());
    if (p.size() == 2) drawPath({p[0], p[1]});
    if (p.size() > 2) drawArc(p[0], p[1], p[2], true);
}

void curDrawingArc3p(Points_t p, double) {
    drawCrossHair(p.back());
    if (p.size() == 2) drawPath({p[0], p[1]});
    if (p.size() > 2) drArcThroughThreePoints(p[0], p[1], p[2]);
}

void curDrawingRectangle(Points_t p, double size) {
    if (p.size() < 3) drawCrossHair(p.back());
    if (p.size() == 2) drawPath({{p[0].x, p[1].y}, p[0], {p[1].x, p[0].y}});
    if (p.size() < 3) return;
    curRubberBox(p, size);
    drawLabelMarker(p[2], size);
}

void curDrawingDetail(Points_t p, double size) {
    if (p.size() > 1) {
        if (gratIsDetailBoundaryRectangle())
            curRubberBox(p, size);
        else
            drawCircle(p[0], std::hypot(p[1].x - p[0].x, p[1].y - p[0].y));
    }
    if (p.size() > 2) drawPath({p[1], p[2]});
    if (p.size() > 3) drawLabelMarker(p[3], size);
}

void curDrawingCut(Points_t p, double size) {
    if (p.size() < 2) return;
    Vector_c along = p[1] - p[0];
    if (!geoSetLength(along)) return;
    const Vector_c right = -geoLeftInPlan(along);
    const double length = Distance(p[0], p[1]);
    const auto place = [&](double x, double y) { return p[0] + along * x + right * y; };
    const auto local = [&](const Vector_c& q) { return Vector_c{geometry::Dot(q - p[0], along), geometry::Dot(q - p[0], right)}; };

    // Its arrows point to the side of the third point.
    const double side = p.size() > 2 && local(p[2]).y > 0 ? size : -size;
    for (const auto& [end, out] : {std::pair(0.0, -size), std::pair(length, size)}) {
        drawPath({place(end, 0), place(end + out, 0), place(end + out, 2 * side)});
        drawPath({place(end + out, 2 * side), place(end + 0.5 * out, side), place(end + 1.5 * out, side), place(end + out, 2 * side)});
    }

    const auto drawDepth = [&](const Vector_c& a, const Vector_c& b) {
        drawPath({place(a.x, a.y), place(b.x, a.y), place(b.x, b.y), place(a.x, b.y), place(a.x, a.y)});
    };
    if (p.size() == 3) drawDepth({}, local(p[2]));
    if (p.size() > 3) {
        const Vector_c near = local(p[2]), far = local(p[3]);
        const bool isAcross = std::min(near.y, far.y) < 0 && std::max(near.y, far.y) > 0;  // the cut lies between both
        drawDepth(near, {far.x, isAcross ? far.y : 0});
    }
    if (p.size() > 4) drawLabelMarker(p[4], size);
}

void drawDepthOfCurvedCut(Points_t p, const Vector_c& centre, const Vector_c& a, const Vector_c& b, double size) {
    const auto towards = [&](const Vector_c& direction, double radius) {
        Vector_c way = direction - centre;
        geoSetLength(way, radius);
        return centre + way;
    };
    const double radiusA = Distance(centre, a), radiusB = Distance(centre, b);
    const Vector_c &outer = radiusA < radiusB ? b : a, &inner = radiusA < radiusB ? a : b;
    Vector_c band[6] = {outer, {}, towards(inner, std::max(radiusA, radiusB)), inner, {}, towards(outer, std::min(radiusA, radiusB))};
    if (!geo_arc_mid_point_from_centre(band[1], band[0], band[2], centre) ||
        !geo_arc_mid_point_from_centre(band[4], band[3], band[5], centre))
        return;
    drCurvedBand(band);

    // Arrows at the ends of the cut between both directions, which runs as the cut does.
    const double radius = Distance(centre, p[0]);
    Vector_c start = towards(a, radius), end = towards(b, radius), middle;
    if (!geo_arc_mid_point_from_centre(middle, start, end, centre)) return;
    if (geo_triangle_is_clockwise(start, middle, end) != geo_triangle_is_clockwise(p[0], p[1], p[2])) std::swap(start, end);
    drawArcEndArrows(start, middle, end, size);
}

void curDrawingCurvedCut(Points_t p, double size) {
    if (p.size() == 2) drawPath({p[0], p[1]});
    Vector_c centre;
    if (p.size() < 3 || !geo_arc_from_three_points(centre, p[0], p[1], p[2])) return;
    if (p.size() == 3) {
        drArcThroughThreePoints(p[0], p[1], p[2]);
        drawArcEndArrows(p[0], p[1], p[2], size);
    }
    if (p.size() == 4) drawDepthOfCurvedCut(p, centre, p[0], p[3], size);
    if (p.size() > 4) drawDepthOfCurvedCut(p, centre, p[3], p[4], size);
    if (p.size() > 5) drawLabelMarker(p[5], size);
}

void curRebarLocation(Points_t p, double size) {  // the bar of a group that is shown
    if (p.size() != 1) return;
    const double arm = size / 2;
    drawPath({{p[0].x - arm, p[0].y}, {p[0].x + arm, p[0].y}});
    drawPath({{p[0].x, p[0].y - arm}, {p[0].x, p[0].y + arm}});
    drawCircle(p[0], arm / 2);
}

}  // namespace

void drArcThroughThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end) {
    Vector_c centre;
    if (geo_arc_from_three_points(centre, start, between, end))
        drawArc(start, end, centre, !geo_triangle_is_clockwise(start, between, end));
}

void drCurvedBand(const Vector_c (&corners)[6]) {
    drArcThroughThreePoints(corners[0], corners[1], corners[2]);
    drArcThroughThreePoints(corners[3], corners[4], corners[5]);
    drawPath({corners[0], corners[5]});
    drawPath({corners[2], corners[3]});
}

bool curDrawShape(std::string_view kind, std::span<const Vector_c> points, double pixelSize) {
    constexpr double symbolSize = 30;  // pixels
    static constexpr struct {
        std::string_view kind;
        void (*draw)(Points_t, double size);
    } shapes[] = {{"rubber_box", curRubberBox},
                  {"section_cursor", curSection},
                  {"plane_cursor", curPlane},
                  {"tangent_cursor", curCircleAndLine},
                  {"circle_line_intersection_cursor", curCircleAndLine},
                  {"line_line_intersection_cursor", curTwoLines},
                  {"point_projection_cursor", curLine},
                  {"plane_cut_cursor", curLine},
                  {"angle_measure_cursor", curAngleMeasure},
                  {"circle_cursor", curDrawingCircle},
                  {"circle_3p_cursor", curDrawingCircle3p},
                  {"arc_2pc_cursor", curDrawingArcCentre},
                  {"arc_3p_cursor", curDrawingArc3p},
                  {"rectangle_cursor", curDrawingRectangle},
                  {"drawing_cut_cursor", curDrawingCut},
                  {"DrawingCurvedCutCursor", curDrawingCurvedCut},
                  {"DrawingDetailCursor", curDrawingDetail},
                  {"multi_polygon_cursor", curMultiPolygon},
                  {"customize_rebar_location_cursor", curRebarLocation}};
    const auto shape = std::ranges::find(shapes, kind, [](const auto& row) { return row.kind; });
    if (shape == std::end(shapes)) return false;
    if (!points.empty()) shape->draw(points, symbolSize * pixelSize);
    return true;
}

/*
 * Keeps plane outlines as lists of edges and finds which way they run by turning curves into short
 * straight lines. Flatten empties the list and feeds the edges back, polylines by way of addLines
 * and arcs of both kinds by way of addChords. IsClockwise does this on a copy, so asking leaves
 * the contour as it was. ContourRegion goes by that answer, so an outline needs its final
 * direction before it is handed over.
 */
#include "view/containers/contours.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "geometry/vector_math.h"

namespace GeometryObjectLib {

namespace {

constexpr double degree = std::numbers::pi / 180;

// Looks for members rather than kinds, so an edge type with a start and an end needs no case of
// its own.
Vector_c pointOf(const ContourEdge& edge, bool isEnd) {
    return std::visit(
        [&](const auto& e) {
            if constexpr (requires { e.start; }) return isEnd ? e.end : e.start;
            if constexpr (requires { e.points; })
                if (!e.points.empty()) return isEnd ? e.points.back() : e.points.front();
            return Vector_c();
        },
        edge);
}

void addChords(Contour& to, const ContourEdgeEllipticArc& arc, double step) {
    constexpr double mostChords = 1e5;
    // Written as a negation so that a step or sweep that is not a number is refused too.
    if (!(step >= degree && step <= 90 * degree && std::abs(arc.sweep) / step < mostChords)) return;
    const auto& m = arc.transform;
    const auto turned = [&](double x, double y) { return Vector_c{m.a * x + m.c * y, m.b * x + m.d * y, 0}; };
    // Rounded to the nearest count, at least one: 100 degrees in steps of 15 give 6.67, so 7
    // chords of about 14.3 degrees.
    const int count = std::max(static_cast<int>(std::abs(arc.sweep) / step + 0.5), 1);
    const auto angle = [&](int i) { return arc.startAngle + arc.sweep * i / count; };
    const auto tangent = [&](int i) { return turned(-std::sin(angle(i)), std::cos(angle(i))) * (arc.sweep < 0 ? -1 : 1); };
    const auto point = [&](int i) {
        const Vector_c onArc = arc.centre + Vector_c{arc.radius1 * std::cos(angle(i)), arc.radius2 * std::sin(angle(i)), 0};
        // The stored ends are used as they are, since rounding in sine and cosine could open a gap
        // to the neighbouring edges.
        const Vector_c& p = i == 0 ? arc.start : i == count ? arc.end : onArc;
        return turned(p.x, p.y) + Vector_c{m.e, m.f, 0};
    };
    for (int i = 0; i < count; ++i) to.Add(ContourEdgeLine{point(i), point(i + 1), tangent(i), tangent(i + 1)});
}

void addLines(Contour& to, const std::vector<Vector_c>& points) {
    for (size_t i = 1; i < points.size(); ++i) {
        const Vector_c way = points[i] - points[i - 1], tangent = geometry::Normalised(way);
        if (geometry::Length(way) > 1e-8) to.Add(ContourEdgeLine{points[i - 1], points[i], tangent, tangent});
    }
}

}  // namespace

Vector_c StartOf(const ContourEdge& edge) { return pointOf(edge, false); }
Vector_c EndOf(const ContourEdge& edge) { return pointOf(edge, true); }

void Reverse(ContourEdge& edge) {
    std::visit(
        [](auto& e) {
            if constexpr (requires { e.start; }) std::swap(e.start, e.end);
            if constexpr (requires { e.startTangent; }) e.startTangent = -std::exchange(e.endTangent, -e.startTangent);
            // An arc from 0 sweeping by 90 degrees becomes one from 90 sweeping by -90.
            if constexpr (requires { e.sweep; }) e.startAngle += std::exchange(e.sweep, -e.sweep);
            if constexpr (requires { e.points; }) std::ranges::reverse(e.points);
        },
        edge);
}

bool Contour::Add(ContourEdge edge) {
    if (std::holds_alternative<ContourEdgeInvalid>(edge)) return false;
    edges.push_back(std::move(edge));
    return true;
}

void Contour::Flatten(double step) {
    for (const ContourEdge& edge : std::exchange(edges, {})) {
        if (const auto* polyline = std::get_if<ContourEdgePolyline>(&edge))
            addLines(*this, polyline->points);
        else if (const auto* arc = std::get_if<ContourEdgeArc>(&edge))
            addChords(*this, {{}, arc->centre, arc->radius, arc->radius, arc->startAngle, arc->sweep, arc->start, arc->end}, step);
        else if (const auto* ellipse = std::get_if<ContourEdgeEllipticArc>(&edge))
            addChords(*this, *ellipse, step);
        else
            Add(edge);
    }
}

bool Contour::IsClockwise() const {
    Contour flat = *this;
    flat.Flatten(15 * degree);
    const auto corner = [&](size_t i) { return StartOf(flat.edges[i]) - StartOf(flat.edges[0]); };
    double area = 0;
    // Adds the doubled signed areas of triangles fanned out from the first start: a
    // counter-clockwise unit square gives 1 + 1 = 2. Without area the answer is not clockwise, so
    // such an outline can be an outer one but no hole.
    for (size_t i = 2; i < flat.edges.size(); ++i) area += geometry::Cross(corner(i - 1), corner(i)).z;
    return area < 0;
}

bool ContourRegion::SetOuter(const Contour& contour) {
    if (contour.IsClockwise()) return false;
    outer = contour;
    return true;
}
bool ContourRegion::AddHole(const Contour& contour) {
    if (!contour.IsClockwise()) return false;
    holes.push_back(contour);
    return true;
}

}  // namespace GeometryObjectLib

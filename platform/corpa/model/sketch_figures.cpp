/*
 * Turns the items of a sketch into polylines to draw, and judges whether its closed contours can
 * serve as a section. Calls that take a sketch number fetch the items afresh through
 * `sketchItemsInWork`, so nothing is kept between calls. Figures come from `figureOf`, which
 * chooses a shape by kind once `isSketchItemSound` has agreed. Contours come from `loopsOf`, and
 * the test for holes relies on the outer one being first, as `sketchOutlines` sorts them.
 */
#include "corpa/model/sketch_figures.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>

#include "corpa/model/sketch_solver.h"
#include "corpa/model/sketches.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "indexa/outline.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model {

namespace {

constexpr double turn = 2 * std::numbers::pi;
constexpr int chordsOfCircle = 72;

// The end is measured counter-clockwise from the start, from 0 up to a full turn. If the point
// between lies beyond it, the arc runs the other way: with the end at 90° and that point at 200°,
// the sweep becomes 90 - 360 = -270°.
std::vector<Vector_c> alongArc(const db_sketch_item_s& item) {
    const Vector_c centre = sketchHandle(item, 2), start = sketchHandle(item, 0) - centre;
    const auto angleTo = [&](const Vector_c& p) {
        return std::fmod(std::atan2(Cross(start, p - centre).z, Dot(start, p - centre)) + turn, turn);
    };
    double sweep = item.kind == SKETCH_CIRCLE ? turn : angleTo(item.points[1]);
    if (item.kind == SKETCH_ARC && angleTo(item.points[2]) > sweep) sweep -= turn;
    // A circle gets 72 + 1 = 73 chords, the last point falling on the first. The added one keeps a
    // very short arc from a count of 0, by which the loop would divide.
    const int count = static_cast<int>(std::abs(sweep) / turn * chordsOfCircle) + 1;
    std::vector<Vector_c> points;
    for (int i = 0; i <= count; ++i)
        points.push_back(centre + start * std::cos(sweep * i / count) + Cross({0, 0, 1}, start) * std::sin(sweep * i / count));
    return points;
}

std::vector<Vector_c> acrossSketch(const db_sketch_item_s& line, const SketchItems_t& items) {
    const Vector_c at = sketchHandle(line, 0);
    geometry::Extrema_c box;
    box.Add(at);
    for (const auto& [id, item] : items)
        if (item.kind == SKETCH_LINE || item.kind == SKETCH_ARC || item.kind == SKETCH_CIRCLE)
            for (const Vector_c& p : item.points) box.Add(p);
    if (line.kind == SKETCH_POSITION_X) return {{at.x, box.min.y, 0}, {at.x, box.max.y, 0}};
    return {{box.min.x, at.y, 0}, {box.max.x, at.y, 0}};
}

std::vector<Vector_c> anchorsOf(const db_sketch_item_s& item, const SketchItems_t& items) {
    const db_sketch_item_s& first = items.at(item.items[0]);
    if (item.kind == SKETCH_RADIUS) return {sketchHandle(first, 2), first.points[first.kind == SKETCH_ARC ? 2 : 1]};
    const auto [a, b] = sketchEnds(item, items);
    return {a, b};
}

// Through the point where the user has put it; without one, a little to the right of what it measures.
std::vector<Vector_c> dimensionLine(const db_sketch_item_s& item, const Vector_c& a, const Vector_c& b) {
    const Vector_c along = item.kind == SKETCH_HORIZONTAL_DISTANCE ? Vector_c{b.x < a.x ? -1.0 : 1.0, 0, 0}
                           : item.kind == SKETCH_VERTICAL_DISTANCE ? Vector_c{0, b.y < a.y ? -1.0 : 1.0, 0}
                                                                   : Normalised(b - a);
    // With a at (0, 0) and b at (80, 0), `along` is (1, 0, 0), the cross product (0, -1, 0), and
    // the line lies at y = -10.
    const Vector_c place = item.points.empty() ? a + Cross(along, {0, 0, 1}) * (Distance(a, b) / 8) : item.points[0];
    // The ends are the feet of a and b on the line through `place`, so moving that point along the
    // line changes nothing.
    return {place + along * Dot(a - place, along), place + along * Dot(b - place, along)};
}

std::vector<Vector_c> legsOf(const db_sketch_item_s& angle, const SketchItems_t& items) {
    const db_sketch_item_s &first = items.at(angle.items[0]), &second = items.at(angle.items[1]);
    const Vector_c a = sketchLeg(angle, 0, items), b = sketchLeg(angle, 1, items);
    const double sine = Cross(a, b).z;
    const Vector_c vertex =
        std::abs(sine) < 1e-9 ? first.points[0] : first.points[0] + a * (Cross(second.points[0] - first.points[0], b).z / sine);
    // A negative sine means that b lies clockwise of a; swapping the legs keeps the order
    // counter-clockwise.
    return {vertex, vertex + (sine < 0 ? b : a), vertex + (sine < 0 ? a : b)};
}

SketchFigure_s figureOf(int id, const db_sketch_item_s& item, const SketchItems_t& items) {
    SketchFigure_s figure{id, item.kind, {}, item.items, {}, item.value, item.name, !item.visible && isSketchGeometry(item.kind)};
    // An unsound item still gets a figure, but without points or anchors, since the helpers below
    // index its points and items unchecked.
    if (!isSketchItemSound(item, items)) return figure;
    // Has to come before the switch, where lengths and radii are drawn from the anchors.
    if (!isSketchGeometry(item.kind)) figure.anchors = anchorsOf(item, items);
    figure.isAboutHidden = std::ranges::any_of(item.items, [&](int other) { return items.contains(other) && !items.at(other).visible; });
    figure.isChamfered = std::ranges::any_of(
        items, [&](const auto& other) { return other.second.kind == SKETCH_CHAMFER && std::ranges::count(other.second.items, id); });
    switch (item.kind) {
        case SKETCH_LINE: figure.points = {sketchHandle(item, 0), sketchHandle(item, 1)}; break;
        case SKETCH_ARC:
        case SKETCH_CIRCLE: figure.points = alongArc(item); break;
        case SKETCH_POSITION_X:
        case SKETCH_POSITION_Y: figure.points = item.points.size() == 2 ? item.points : acrossSketch(item, items); break;
        case SKETCH_DISTANCE:
        case SKETCH_HORIZONTAL_DISTANCE:
        case SKETCH_VERTICAL_DISTANCE: figure.points = dimensionLine(item, figure.anchors[0], figure.anchors[1]); break;
        case SKETCH_RADIUS: figure.points = figure.anchors; break;
        case SKETCH_ANGLE: figure.points = legsOf(item, items); break;
    }
    return figure;
}

using Loop_t = std::vector<Vector_c>;  // ends where it began

bool doCross(const Loop_t& one, const Loop_t& other) {
    const auto side = [](const Vector_c& a, const Vector_c& b, const Vector_c& p) { return Cross(b - a, p - a).z; };
    for (size_t i = 1; i < one.size(); ++i)
        for (size_t k = 1; k < other.size(); ++k) {
            const Vector_c &a = one[i - 1], &b = one[i], &c = other[k - 1], &d = other[k];
            // Each segment must have the ends of the other on both sides of it; with `<=` a mere
            // touch counts as well.
            if (side(a, b, c) * side(a, b, d) <= 0 && side(c, d, a) * side(c, d, b) <= 0) return true;
        }
    return false;
}

// Takes a copy because it sets the position lines to (0, 0), which makes the origin zero. The y
// and z of an outline point are then the sketch's own x and y.
std::vector<Loop_t> loopsOf(SketchItems_t items) {
    for (auto& [id, item] : items)  // the outlines stay where they were drawn
        if (item.kind == SKETCH_POSITION_X || item.kind == SKETCH_POSITION_Y) item.points.assign(1, {});
    std::vector<Loop_t> loops;
    for (const auto& loop : ::catalogs::WithoutChamfers(sketchOutlines(items), 0.1, chordsOfCircle)) {
        if (loop.empty()) continue;
        Loop_t& points = loops.emplace_back();
        for (const ::catalogs::OutlinePoint_s& p : loop) points.push_back({p.y, p.z, 0});
        points.push_back(points.front());
    }
    return loops;
}

}  // namespace

bool areSketchHolesInside(const SketchItems_t& items) {
    const std::vector<Loop_t> loops = loopsOf(items);
    for (size_t i = 1; i < loops.size(); ++i) {
        // One point is enough to tell inside from outside, as `doCross` rules out contours that
        // are partly both. Holes are also tested against each other, both ways round, since either
        // could contain the other.
        if (!geometry::IsInPlan(loops[i][0], loops[0])) return false;
        for (size_t k = 0; k < i; ++k)
            if (doCross(loops[i], loops[k]) ||
                (k && (geometry::IsInPlan(loops[i][0], loops[k]) || geometry::IsInPlan(loops[k][0], loops[i]))))
                return false;
    }
    return true;
}

std::vector<SketchFigure_s> GetSketchFigures(int sketch, int only) {
    const SketchItems_t items = sketchItemsInWork(sketch);
    std::vector<SketchFigure_s> figures;
    for (const auto& [id, item] : items)
        if (!only || id == only) figures.push_back(figureOf(id, item, items));
    return figures;
}

bool IsProfileOfSketch(const std::string& profile, const std::string& sketch) {
    if (sketch.empty() || !profile.starts_with(sketch)) return false;
    // The digit keeps longer names apart: "LIP200*75" belongs to LIP, "LIPS200" does not. The cast
    // is needed because `isdigit` is undefined for negative characters.
    return profile.size() == sketch.size() || std::isdigit(static_cast<unsigned char>(profile[sketch.size()]));
}

bool IsSketchOutlineLegal(int sketch) {
    const SketchItems_t items = sketchItemsInWork(sketch);
    // Counts what `sketchOutlines` would yield if every visible item were in a closed contour.
    // Four lines and a circle make 4 + 4 = 8; one more loose line raises `expected` to 9 while
    // `closed` stays 8. An empty sketch fails too.
    size_t expected = 0, closed = 0;  // corners
    for (const auto& [id, item] : items)
        if (item.visible) expected += item.kind == SKETCH_LINE ? 1 : item.kind == SKETCH_ARC ? 2 : item.kind == SKETCH_CIRCLE ? 4 : 0;
    ::catalogs::Outlines_t outlines = sketchOutlines(items);
    for (const auto& loop : outlines) closed += loop.size();
    return expected && closed == expected && ::catalogs::CleanOutline(outlines) && areSketchHolesInside(items);
}

std::vector<std::vector<Vector_c>> GetSketchOutlines(int sketch) { return loopsOf(sketchItemsInWork(sketch)); }

}  // namespace model

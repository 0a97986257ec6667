/*
 * Builds temporary figures for distances, angles, arcs and bolt spacings. Each function fills a
 * Measure_c with lines and texts, which turns them into global coordinates as they come in, and
 * Show then makes one object of them. The current coordinate system may therefore change between
 * calls that add, but it must match the points at each of them. Distances are worked out in the
 * view's system and bolt spacings in the work plane's, while angles and arcs stay in the caller's.
 */
#include "view/dgl/measures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_sort.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/place.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_three_point_arc.h"
#include "geometry/vector_math.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/figures.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_records.h"
#include "view/scene/scene_tables.h"
#include "view/space/view_state.h"
#include "view/world/world_views.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised, geometry::ToGlobal;

namespace {

constexpr double degree = std::numbers::pi / 180;
constexpr int measureType = 90, angleQuantity = 5;

class Measure_c {  // collects the figure; what is added is in the coordinate system that is current at the time
public:
    explicit operator bool() const { return glSelectWindowRow(World()); }
    int World() const { return context->world; }

    // Segments of 0.01 or less are dropped, so coinciding points, such as the end of an arc and
    // the leg's end in AddSector, leave no degenerate line.
    void AddLine(std::span<const Vector_c> points) {
        for (const auto& [a, b] : dglSegmentsOf(points))
            if (Distance(a, b) > 0.01) lines.push_back({ToGlobal(a), ToGlobal(b)});
    }
    void AddText(const Vector_c& at, std::string text) { texts.push_back({ToGlobal(at), std::move(text)}); }

    // The dimension line from a2 to b2 with its ticks, and the witness lines from a and b. Aside: their direction, a unit vector.
    void AddDimension(const Vector_c& a, const Vector_c& b, const Vector_c& a2, const Vector_c& b2, const Vector_c& aside,
                      std::string text) {
        // Ticks shrink with short dimensions: a length of 1000 at scale 100 gives 12.5, a length
        // of 40 gives 5, and up to 20 it is fixed at 3.
        const double length = Distance(a2, b2), tick = length <= 20 ? 3 : std::min(context->scale, length) / 8;
        const Vector_c along = Normalised(b2 - a2) * tick, across = aside * tick;
        AddLine(std::array{a2 - along, b2 + along});
        for (const auto& [from, to] : {std::pair{a, a2}, {b, b2}}) {
            // The witness line runs one tick past the dimension line, away from the measured
            // point, on whichever side of it the dimension lies.
            AddLine(std::array{from, to, Dot(to - from, aside) < 0 ? to - across : to + across});
            AddLine(std::array{to - along - across, to + along + across});
        }
        AddText((a2 + b2) / 2, std::move(text));
    }

    // Projects the dimension on one axis: its ends take that coordinate from a and b and the
    // others from place. With a (0, 0, 0), b (300, 50, 0) and place (0, 200, 0) along x, the line
    // runs from (0, 200, 0) to (300, 200, 0) and reads 300. Spans below 1 are left out.
    void AddAlongAxis(bool isX, const Vector_c& a, const Vector_c& b, const Vector_c& place) {
        const auto axis = isX ? &Vector_c::x : &Vector_c::y;
        const double span = std::abs(b.*axis - a.*axis);
        Vector_c a2 = place, b2 = place;
        a2.*axis = a.*axis;
        b2.*axis = b.*axis;
        if (span >= 1) AddDimension(a, b, a2, b2, isX ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0}, dglMeasureText({&span, 1}));
    }

    // Outlines the sector as one chain: centre, points on the arc, last, and back to the centre.
    // The angle is in radians and the chords span about 9 degrees: 95 degrees gives 10 of them, 5
    // degrees gives 1.
    void AddSector(const Vector_c& centre, double angle, const Vector_c& last, auto pointAt) {  // pointAt: from 0 to 1
        const int steps = std::max(static_cast<int>(angle / (9 * degree)), 1);
        std::vector<Vector_c> points{centre};
        for (int i = 0; i <= steps; ++i) points.push_back(pointAt(double(i) / steps));
        points.insert(points.end(), {last, centre});
        AddLine(points);
    }

    // An empty measure still answers 1. The colours must be set before the texts are added, as
    // that call also fills ink. The first text uses the object's own number and later ones take
    // new marker numbers.
    int Show() const {
        const auto object = glNewObject(dglNoObject, dglNextTextMarkerId(), 0, measureType, dglTemporaryFlags, World(),
                                        GL_LAYER_VIEW_LIBRARY | GL_LAYER_VIEW_CONTAINERS);
        if (!object) return 0;
        dglFloatColour_t ink;
        const int material = dglSetDimensionColours(*object, ink);
        if (!lines.empty() && !dglAddLineFigure(*object, lines, material)) return 0;
        for (size_t i = 0; i < texts.size(); ++i)  // a number has room for one text
            dglAddText(*object, i ? dglNextTextMarkerId() : object->SubId, texts[i].second, texts[i].first, ink, 0,
                       GL_LAYER_VIEW_CONTAINERS);
        return 1;
    }

private:
    dglContext_t context = dglOpenWorldContext(0);
    std::vector<glSegment_t> lines;
    std::vector<std::pair<Vector_c, std::string>> texts;
};

// Takes differences from a common centre, so it tells whether both legs lie in a plane parallel to
// XY of the current system.
bool areLevel(const Vector_c& a, const Vector_c& b) { return std::max(std::abs(a.z), std::abs(b.z)) <= 0.01; }

geoTransformation_t workPlane() {
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    return plane;
}

}  // namespace

// Fewer than four values give the first alone. With seven, the two triples are compared within
// 0.001: if they agree, or the option is neither "work" nor "both", the view's differences are
// shown; "work" replaces them and "both" puts the work plane's after them. Numbers are cut to 19
// characters when there are triples, since up to seven then share one text.
std::string dglMeasureText(std::span<const double> values, int quantity) {
    const auto format = [&](size_t i) { return untFormatUnitValue(quantity, values[i], 1).substr(0, values.size() < 4 ? 87 : 19); };
    const auto triple = [&](size_t i) { return " (" + format(i) + ", " + format(i + 1) + ", " + format(i + 2) + ")"; };
    if (values.size() < 4) return values.empty() ? "" : format(0);

    const std::string plane = tools::AsciiLower(optOptions_c::Get().GetString("QZ_VIEW_FREE_MEASURE_PLANE"));
    const auto areEqual = [](double a, double b) { return std::abs(a - b) < 0.001; };
    const bool differ = values.size() >= 7 && !std::ranges::equal(values.subspan(1, 3), values.subspan(4, 3), areEqual);
    return format(0) + (differ && plane == "work" ? triple(4) : differ && plane == "both" ? triple(1) + triple(4) : triple(1));
}

int dglMeasureDistance(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place) {
    Measure_c measure;
    geoTransformation_t view;
    if (!measure || !wrld_get_view_transformation(measure.World(), view)) return 0;
    // The arguments are in the caller's system, so they must become global before the view's
    // system takes over.
    const Vector_c global[] = {ToGlobal(start), ToGlobal(end), ToGlobal(place)};
    const geometry::SystemScope system(view);
    const Vector_c a = geometry::ToLocal(global[0]), b = geometry::ToLocal(global[1]), third = geometry::ToLocal(global[2]);

    const char letter = kind ? *kind : 0;
    // A null kind gives letter 0, which like any unknown letter fails the assertion below; nothing
    // is added and the answer is still that of Show.
    if (letter == 'x' || letter == 'y') {
        measure.AddAlongAxis(letter == 'x', a, b, third);
    } else if (qzAssert(letter == 'f' || letter == 'b', "0") && Distance(a, b) >= 1) {
        const Vector_c span = b - a, inPlane = geometry::TransformDirection(workPlane().toLocal, global[1] - global[0]);
        // The offset is the part of third - a that is square to the span, so the dimension line is
        // parallel to it and passes through the chosen place. For a (0, 0, 0), b (100, 0, 0) and
        // third (30, 40, 0) it is (0, 40, 0).
        const Vector_c along = Normalised(span), offset = third - a - along * Dot(third - a, along);
        // Stands in for the offset when the place lies on the measured line and gives no
        // direction. A span along z has no usable cross product with z, so x is taken there.
        const Vector_c level = std::abs(along.z) < 0.999 ? Cross({0, 0, 1}, along) : Vector_c{1, 0, 0};
        const double values[] = {Length(span),        std::abs(span.x),    std::abs(span.y),   std::abs(span.z),
                                 std::abs(inPlane.x), std::abs(inPlane.y), std::abs(inPlane.z)};
        measure.AddDimension(a, b, a + offset, b + offset, Normalised(Length(offset) > 0.01 ? offset : level), dglMeasureText(values));
    }
    return measure.Show();
}

// Outside the XY plane there is no side to count from, so the angle comes from cross and dot
// product and lies between 0 and 180. This form stays accurate near both ends, where an arc cosine
// would not.
double dglAngleBetween(const Vector_c& centre, const Vector_c& from, const Vector_c& to) {
    const Vector_c first = from - centre, second = to - centre;
    if (areLevel(first, second)) return models().GetAngle(centre, from, to);
    return std::atan2(Length(Cross(first, second)), Dot(first, second)) / degree;
}

int dglMeasureAngle(const Vector_c& centre, const Vector_c& from, const Vector_c& to) {
    Measure_c measure;
    if (!measure) return 0;
    const Vector_c first = from - centre, second = to - centre;
    const double turn = dglAngleBetween(centre, from, to), degrees = std::min(turn, 360 - turn);  // as the status line tells it
    if (Length(first) > 1 && Length(second) > 1 && degrees >= 0.09 && degrees <= 360 - 0.09) {
        // The normal decides which way the arc turns from the first leg. A level turn of 270 is
        // shown as 90 degrees, so its normal points down and the arc takes the short way round.
        Vector_c normal = areLevel(first, second) ? Vector_c{0, 0, turn > 180 ? -1.0 : 1.0} : Cross(first, second);
        // Opposite legs have no cross product of their own; any direction square to the first leg
        // will do, and x replaces z when that leg is itself along z.
        if (Length(normal) < 0.01) normal = Cross(first, std::hypot(first.x, first.y) > 1 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0});
        // Square to the first leg and as long as it, so the cosine and sine below trace a circle
        // whose radius is the first leg's length.
        const Vector_c across = Cross(Normalised(normal), first);
        const auto pointAt = [&](double share) {
            const double angle = share * degrees * degree;
            return centre + first * std::cos(angle) + across * std::sin(angle);
        };
        measure.AddSector(centre, degrees * degree, to, pointAt);
        // The setting outlasts the call, so it has to be put back to 0 once the text is formatted.
        conversion::set_no_of_input(1);  // an angle is never feet and inches
        measure.AddText(pointAt(0.5), dglMeasureText({&degrees, 1}, angleQuantity));
        conversion::set_no_of_input(0);
    }
    return measure.Show();
}

int dglMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length) {
    const geometry::ThreePointArc_c arc(start, between, end);
    // Radius and length are set before the view is tested, so the caller has them even when the
    // answer is 0. For a straight arc the length is 0 and nothing is drawn.
    radius = Length(arc.axisX);
    length = arc.isStraight ? 0 : arc.length;
    Measure_c measure;
    if (!measure) return 0;
    if (!arc.isStraight) {
        const auto pointAt = [&](double share) {
            Vector_c point;
            arc.GetPointAt(share, point);
            return point;
        };
        measure.AddSector(arc.centre, arc.sweepAngle, end, pointAt);
        measure.AddText(pointAt(0.5), dglMeasureText({&length, 1}));
        measure.AddText((arc.centre + start) / 2, dglMeasureText({&radius, 1}));
    }
    return measure.Show();
}

// The bolt points are read in the global system and then seen from the work plane. Along each of
// its axes, places closer than 1 count as one, and each gap between neighbours gets a dimension: x
// places 0, 0, 80 and 160 give two of 80.
int dglMeasureBolts(int bolts, int) {
    Measure_c measure;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto record = drReadRecord<db_bolt_s>(bolts);
    if (!measure || !record) return 0;
    const std::vector<Vector_c> points = model::objects::BoltPoints(*record);

    const geometry::SystemScope plane(workPlane());
    geometry::Extrema_c box;
    for (const Vector_c& point : points) box.Add(geometry::ToLocal(point));
    constexpr double clearance = 100;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        std::vector<double> places;
        for (const Vector_c& point : points) places.push_back(geometry::ToLocal(point).*axis);
        int count = 0;
        tool_doubles_sort_unique(places.data(), static_cast<int>(places.size()), 1.0, &count);
        for (int i = 1; i < count; ++i) {
            // The witness lines start at the upper edge of the box around the bolts, and the
            // dimension line lies 100 beyond it: above for x, to the side for y.
            Vector_c a = box.max, b = box.max;
            a.*axis = places[i - 1];
            b.*axis = places[i];
            measure.AddAlongAxis(axis == &Vector_c::x, a, b, box.max + Vector_c{clearance, clearance, 0});
        }
    }
    return measure.Show();
}

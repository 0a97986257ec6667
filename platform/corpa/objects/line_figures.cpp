/*
 * Turns loads, planes and registered kinds of objects into lines and texts to be drawn. AddFigure
 * asks the registered makers first, by type, then tries the object as a load and last as a plane,
 * all in the global system. The size of a load's arrows comes from the model's limits through
 * heightOf and scaleOf, and combs of arrows make up line and area loads. RegisteredFigurePoints
 * goes the same way, but only for registered types, and keeps just the ends of the lines.
 */
#include "corpa/objects/line_figures.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/loaded_points.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

// Created on first use, so makers may register while other static objects are still being set up.
std::map<int, FigureMaker_t>& makers() {
    static std::map<int, FigureMaker_t> all;
    return all;
}

// A unit vector square to the given one. Close to vertical the y axis takes over, as the product
// with z would shrink to nothing there.
Vector_c across(const Vector_c& unit) { return Normalised(Cross(unit, std::abs(unit.z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1})); }

void addHead(DrawnObject_s& figure, const Vector_c& tip, const Vector_c& shaft) {  // to be seen from all sides
    const Vector_c along = Normalised(shaft), u = across(along), v = Cross(along, u);
    // A shaft of 400 gets a head of 100, one of 1000 only 150.
    const double size = std::min(Length(shaft) / 4, 150.0);
    for (const Vector_c& side : {u, v, -u, -v}) figure.lines.push_back({tip, tip - along * size + side * (size / 3)});
}

void addArrow(DrawnObject_s& figure, const Vector_c& tip, const Vector_c& shaft) {
    // So short a shaft has no useful direction. Where a load falls to zero its comb simply has no
    // arrow.
    if (Length(shaft) < 1) return;
    figure.lines.push_back({tip - shaft, tip});
    addHead(figure, tip, shaft);
}

void addMoment(DrawnObject_s& figure, const Vector_c& at, const Vector_c& moment) {  // three quarters of a turn about its vector
    if (!(Length(moment) > 0)) return;
    const Vector_c u = across(Normalised(moment)) * 300, v = Cross(Normalised(moment), u);
    std::vector<Vector_c> arc;
    // 18 steps of 15 degrees make 270.
    for (int i = 0; i <= 18; ++i) arc.push_back(at + u * std::cos(i * std::numbers::pi / 12) + v * std::sin(i * std::numbers::pi / 12));
    AddPolyline(figure, arc);
    // Only the direction of the last piece matters; the length of 400 gives a head of 100.
    addHead(figure, arc.back(), Normalised(arc.back() - arc.end()[-2]) * 400);
}

// How high a load is drawn, by the model's limits for its kind
double heightOf(const db_load_s& load, double magnitude, double otherwise) {
    double limits[20] = {};
    Model_i::Get()->GetLoadLimits(limits);
    constexpr int temperature = 4;
    // Four numbers for each kind, found by how far its type lies from DB_POINT_LOAD. This depends
    // on the order of those constants; temperature has the fixed place 4, from limits[16] on.
    const double* own = limits + 4 * (load.type == DB_TEMPERATURE_LOAD ? temperature : load.type - DB_POINT_LOAD);
    const double least = own[0], lowest = own[1], most = own[2], highest = own[3];
    if (!(most > least && highest > 0)) return otherwise;
    // With limits of 10 at 200 and 50 at 1000, a magnitude of 30 is halfway and is drawn 600 high.
    // Beyond the limits the height stays at the nearer one.
    return std::lerp(lowest, highest, std::clamp((magnitude - least) / (most - least), 0.0, 1.0));
}

// Millimetres for a unit of force. The load's largest force has the height of the load; the others keep their proportion.
double scaleOf(const db_load_s& load, size_t forces) {
    double largest = 0;
    for (size_t i = 0; i < std::min(forces, load.magnitudes.size()); ++i) largest = std::max(largest, Length(load.magnitudes[i]));
    if (!(largest > 0)) return 0;
    // A line load of 0.01 for a millimetre is held against the limits as 10. The result is divided
    // by the plain value again, so that callers can multiply the stored forces: at a height of 600
    // the scale is 60000, and 0.01 gives 600.
    const double byTheMetre = largest * (load.type == DB_POINT_LOAD ? 1 : load.type == DB_LINE_LOAD ? 1e3 : 1e6);  // as limits are
    return heightOf(load, byTheMetre, load.type == DB_POINT_LOAD ? 1000 : 600) / largest;
}

void addComb(DrawnObject_s& figure, const Vector_c& a, const Vector_c& b, const Vector_c& atA, const Vector_c& atB) {
    figure.lines.push_back({a, b});
    figure.lines.push_back({a - atA, b - atB});
    // About one arrow for every 600: a length of 6000 has 10 gaps, while one of 1000 still gets 2.
    const int gaps = static_cast<int>(std::clamp(Distance(a, b) / 600, 2.0, 20.0));
    for (int i = 0; i < gaps; ++i) addArrow(figure, a + (b - a) * i / gaps, atA + (atB - atA) * i / gaps);  // that at b is the next one's
}

void addLineLoad(DrawnObject_s& figure, const db_load_s& load) {
    const Vector_c along = Normalised(load.points[1] - load.points[0]);
    const Vector_c a = load.points[0] + along * load.distances[0], b = load.points[1] - along * load.distances[1];
    const double scale = scaleOf(load, 2);
    const Vector_c first = load.magnitudes[0] * scale, second = load.magnitudes[1] * scale;
    // This form has its first force at both ends and the second in the middle, so two combs are
    // drawn, mirrored.
    if (constexpr int roof = 1004; load.form == roof) {
        addComb(figure, a, (a + b) / 2, first, second);
        addComb(figure, (a + b) / 2, b, second, first);
        addArrow(figure, b, first);
        return;
    }
    addComb(figure, a, b, first, second);
    addArrow(figure, b, load.magnitudes[1] * scale);
    addMoment(figure, a, along * load.moment.x);
    addMoment(figure, b, along * load.moment2.x);
}

void addAreaLoad(DrawnObject_s& figure, const db_load_s& load) {
    const std::vector<Vector_c> corners = CornersOfLoad(load);
    const bool isUniform = load.type == DB_UNIFORM_LOAD;
    const double scale = scaleOf(load, isUniform ? 1 : corners.size());
    // A uniform load has one force for all corners. Otherwise corners after the fourth take the
    // fourth's.
    const auto force = [&](size_t i) { return load.magnitudes[isUniform ? 0 : std::min<size_t>(i, 3)] * scale; };
    for (size_t i = 0; i < corners.size(); ++i) {
        // Since the last side returns to the first corner, each corner gets its arrow from the
        // side that starts there.
        const size_t next = (i + 1) % corners.size();
        addComb(figure, corners[i], corners[next], force(i), force(next));
    }
}

void addTemperatureLoad(DrawnObject_s& figure, const db_load_s& load) {  // a zigzag along its line
    const auto& [change, acrossY, acrossZ, elongation] = load.temperatures;
    const double height = heightOf(load, std::max({std::abs(change), std::abs(acrossY), std::abs(acrossZ)}), 250);
    const Vector_c a = load.points[0], way = load.points[1] - a, up = Cross(across(Normalised(way)), Normalised(way)) * height;
    // An even number, so that the zigzag ends on its line again: a length of 4000 gives 20 steps
    // and 10 teeth. Closing it draws the line itself.
    const int steps = 2 * static_cast<int>(std::clamp(Length(way) / 400, 2.0, 40.0));
    std::vector<Vector_c> zigzag;
    for (int i = 0; i <= steps; ++i) zigzag.push_back(a + way * i / steps + up * (i % 2));
    AddPolyline(figure, zigzag, true);
}

void addLoad(DrawnObject_s& figure, const db_load_s& load) {
    const db_loadgroup_s* group = read<db_loadgroup_s>(load.loadGroup);
    figure.colour = group && group->colour > 1 ? group->colour : 2;
    if (load.points.empty()) return;
    if (load.type == DB_POINT_LOAD || load.points.size() == 1) {
        if (load.type != DB_TEMPERATURE_LOAD) addArrow(figure, load.points[0], load.magnitudes[0] * scaleOf(load, 1));
        addMoment(figure, load.points[0], load.moment);
        // Tells whether an arrow or a moment was drawn, so the figure must come in without lines.
        if (!figure.lines.empty()) return;
        for (const Vector_c& arm : {Vector_c{250, 0, 0}, Vector_c{0, 250, 0}, Vector_c{0, 0, 250}})  // one without a size is still seen
            figure.lines.push_back({load.points[0] - arm, load.points[0] + arm});
    } else {
        (load.type == DB_LINE_LOAD ? addLineLoad : load.type == DB_TEMPERATURE_LOAD ? addTemperatureLoad : addAreaLoad)(figure, load);
    }
}

void addPlane(DrawnObject_s& figure, const db_plane_s& plane) {
    const auto& [origin, x, y] = plane.p;
    figure.colour = plane.colour > 1 ? plane.colour : 7;
    // `x` and `y` are points, not directions: an origin of (0, 0) with (4, 0) and (0, 3) has its
    // fourth corner at (4, 3).
    AddPolyline(figure, std::array{origin, x, x + y - origin, y}, true, 2);
    if (!plane.name.empty()) figure.texts.push_back({origin, 0, plane.name});
}

}  // namespace

void AddPolyline(DrawnObject_s& figure, std::span<const Vector_c> points, bool isClosed, int lineType) {
    for (size_t i = 1; i < points.size(); ++i) figure.lines.push_back({points[i - 1], points[i], lineType});
    // With two points the closing line would only repeat the first.
    if (isClosed && points.size() > 2) figure.lines.push_back({points.back(), points.front(), lineType});
}

// A later maker for the same type takes the place of the earlier one.
void RegisterFigure(int type, FigureMaker_t maker) { makers()[type] = maker; }

bool AddFigure(DrawnObject_s& figure) {
    const geometry::SystemScope global{geoTransformation_t()};
    if (const auto other = makers().find(figure.type); other != makers().end()) {
        other->second(figure);
        return true;
    }
    if (const db_load_s* load = read<db_load_s>(figure.id)) {
        addLoad(figure, *load);
        return true;
    }
    const db_plane_s* plane = read<db_plane_s>(figure.id);
    // A plane that belongs to a grid is refused here, and the caller is told so by false.
    if (!plane || plane->grid) return false;
    addPlane(figure, *plane);
    return true;
}

std::vector<Vector_c> RegisteredFigurePoints(int id) {
    DrawnObject_s figure;
    figure.id = id;
    figure.type = typeOf(id);
    std::vector<Vector_c> points;
    // The type is checked first, as AddFigure() would also draw loads and planes. Points where two
    // lines meet come out twice.
    if (!makers().contains(figure.type) || !AddFigure(figure)) return points;
    for (const DrawnObject_s::Line_s& line : figure.lines) points.insert(points.end(), {line.a, line.b});
    return points;
}

}  // namespace model::objects

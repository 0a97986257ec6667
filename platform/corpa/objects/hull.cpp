/*
 * Turns objects of the model into a few points around them, which stand for their extent. HullOf
 * looks up the record and goes by its type; parts differ by plate, library item, bent or straight
 * bar, and welds and pours are worked out from the hulls of the parts they refer to. BoxOf and
 * HullWithMembers build on it, the latter going down through assemblies, components, grids and
 * sketches. A missing object, or a plate or bar that can't be placed, gives no points rather than
 * an error. LayPlate turns the axes of a plate to the smallest rectangle along one of its sides.
 */
#include "corpa/objects/hull.h"

#include <algorithm>

#include "corpa/model/reference_shapes.h"
#include "corpa/objects/access.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/line_figures.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_box.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/splices.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/records/sketch.h"
#include "corpa/store/as.h"
#include "geometry/corner_chamfer.h"

namespace model::objects {

namespace {

void addSection(std::vector<Vector_c>& points, const Vector_c& at, const Vector_c& y, const Vector_c& z) {
    for (const double a : {-1.0, 1.0})
        for (const double b : {-1.0, 1.0}) points.push_back(at + y * a + z * b);
}

void addBox(std::vector<Vector_c>& points, const Vector_c& at, double reach) {
    for (const double z : {-reach, reach}) addSection(points, at + Vector_c{0, 0, z}, {reach, 0, 0}, {0, reach, 0});
}

// What a plane leaves of the convex body around the points.
std::vector<Vector_c> onOneSide(std::vector<Vector_c> points, const BreakPlane_s& plane, int side) {
    constexpr size_t many = 64;  // each cut may square their number: from here on their box will do
    if (points.size() > many) {
        geometry::Extrema_c box;
        for (const Vector_c& p : points) box.Add(p);
        points.clear();
        for (const double x : {box.min.x, box.max.x})
            for (const double y : {box.min.y, box.max.y})
                for (const double z : {box.min.z, box.max.z}) points.push_back({x, y, z});
    }
    // `side` turns the sign: 1 keeps what is on the side of the normal, -1 the other.
    const auto height = [&](const Vector_c& p) { return geometry::Dot(p - plane.on, plane.normal) * side; };
    std::vector<Vector_c> left;
    for (const Vector_c& p : points) {
        const double above = height(p);
        if (above < 0) continue;
        left.push_back(p);
        // Each kept point is joined with each one that is cut off, not just along edges: in a
        // convex body these lines stay inside, so the surplus points do no harm. With p 3 above
        // and q 1 below, the cut is at 3 / (3 + 1) = 0.75 of the way from p to q. Of 8 points with
        // 4 on either side 4 + 16 = 20 are left.
        for (const Vector_c& q : points)
            if (const double below = height(q); below < 0) left.push_back(p + (q - p) * (above / (above - below)));
    }
    return left;
}

std::vector<Vector_c> partHull(const db_part_s& part) {
    std::vector<Vector_c> points;
    if (isPlate(part)) {
        PlateFrame_s frame;
        if (!PlacePlate(part, frame)) return points;
        for (const Vector_c& p : OutlinePoints(part.contour))
            for (const double at : {frame.from, frame.to}) points.push_back(p + frame.normal * at);
        return points;
    }
    if (isItem(part)) {
        // The profile of an item is the number of its shape in the library; without that shape its
        // two end points stand for it.
        const db_shape_s* shape = store::Db(store::DB_LIBRARY).Get<db_shape_s>(std::atoi(part.profile.c_str()));
        if (!shape) return {pointAt(part.start), pointAt(part.end)};
        const solids::PartFrame_s frame = PlaceItem(part);
        const geoMatrix4x3_t place = geometry::CoordinateSystem(frame.start, frame.x, frame.y).toGlobal;
        for (const double x : {shape->box[0], shape->box[3]})
            for (const double y : {shape->box[1], shape->box[4]})
                for (const double z : {shape->box[2], shape->box[5]}) points.push_back(geometry::TransformPoint(place, {x, y, z}));
        return points;
    }
    PartAxes_s axes;
    if (!PlacePart(part, axes)) return points;
    const geometry::Extrema_c& section = GetProfileBox(part.profile);
    const Vector_c off = axes.frame.start - axes.a;
    if (isPolybeam(part) || part.radius != 0) {
        const bool isCurved = part.contour.empty();
        const std::vector<Vector_c> line = isCurved ? MiddleOfCurve(part) : OutlinePoints(part.contour, 1);
        // The section turns with the line: what it reaches on the first leg to one side, it may reach on another to any.
        const double reach = std::max({-section.min.x, -section.min.y, section.max.x, section.max.y});
        // Cubes around the points of the line, wide enough for the section in any turn. The points
        // of a contour are taken to lie on the axis, so they still need the offset of the section,
        // while those of MiddleOfCurve are used as they come.
        for (const Vector_c& p : line) addBox(points, isCurved ? p : p + off, reach);
        return points;
    }
    points.reserve(8);
    // The section need not be centred on the axis: from -20 to 80 gives a middle of 30 and a half
    // of 50, so the corners are set out from the middle.
    const Vector_c middle = (section.min + section.max) / 2, half = section.max - middle;
    const Vector_c aside = axes.frame.y * middle.x + axes.frame.z * middle.y;
    for (const Vector_c& end : {axes.frame.start, axes.frame.end})
        addSection(points, end + aside, axes.frame.y * half.x, axes.frame.z * half.y);
    return points;
}

geometry::Extrema_c boxIn(const geoTransformation_t& system, const std::vector<Vector_c>& points) {
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(geometry::TransformPoint(system.toLocal, p));
    return box;
}

// Where the edges of one box run within another
void addEdgesWithin(std::vector<Vector_c>& points, const geometry::Extrema_c& box, const geoTransformation_t& system,
                    const geometry::Extrema_c& other, const geoTransformation_t& otherSystem) {
    constexpr double Vector_c::*axes[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};
    for (int edge = 0; edge < 12; ++edge) {
        Vector_c a = box.min;
        // edge / 4 is the direction, the two low bits the place across it: edge 6 runs along y,
        // with z at its minimum and x at its maximum.
        const auto along = axes[edge / 4], second = axes[(edge / 4 + 1) % 3], third = axes[(edge / 4 + 2) % 3];
        if (edge & 1) a.*second = box.max.*second;
        if (edge & 2) a.*third = box.max.*third;
        Vector_c b = a;
        b.*along = box.max.*along;
        for (Vector_c* end : {&a, &b})
            *end = geometry::TransformPoint(otherSystem.toLocal, geometry::TransformPoint(system.toGlobal, *end));
        const Vector_c way = b - a;
        // Shares of the way from a to b, narrowed axis by axis to what lies in the other box. For
        // a at -10, a way of 40 and a box from 0 to 20 they become 0.25 and 0.75.
        double from = 0, to = 1;
        for (const auto axis : axes) {
            if (std::abs(way.*axis) < 1e-9) {
                // Parallel to these faces there is nothing to divide by: outside them, -1 puts
                // `to` below `from`, and the edge drops out.
                if (a.*axis < other.min.*axis || a.*axis > other.max.*axis) to = -1;
                continue;
            }
            const double low = (other.min.*axis - a.*axis) / way.*axis, high = (other.max.*axis - a.*axis) / way.*axis;
            from = std::max(from, std::min(low, high));
            to = std::min(to, std::max(low, high));
        }
        if (from > to) continue;
        for (const double at : {from, to}) points.push_back(geometry::TransformPoint(otherSystem.toGlobal, a + way * at));
    }
}

// A weld lies where both parts reach, as boxes along their own axes.
std::vector<Vector_c> weldHull(const db_weld_s& weld) {
    if (!weld.polygon.empty()) return weld.polygon;
    const std::vector<Vector_c> main = HullOf(weld.main), secondary = HullOf(weld.secondary);
    if (main.empty() || secondary.empty()) return {};
    const auto common = [&](const geoTransformation_t& mainSystem, const geoTransformation_t& secondarySystem) {
        geometry::Extrema_c one = boxIn(mainSystem, main), other = boxIn(secondarySystem, secondary);
        // Parts that only touch share no volume; 5 more on each side lets their boxes overlap.
        one.Grow(5);
        other.Grow(5);
        std::vector<Vector_c> points;
        points.reserve(48);  // of 24 edges
        addEdgesWithin(points, one, mainSystem, other, secondarySystem);
        // Needed both ways: where a small box ends in the face of a large one, the edges of the
        // large one miss the small.
        addEdgesWithin(points, other, secondarySystem, one, mainSystem);
        return points;
    };
    geoTransformation_t mainSystem, secondarySystem;
    if (FrameOf(weld.main, mainSystem) && FrameOf(weld.secondary, secondarySystem))
        if (std::vector<Vector_c> points = common(mainSystem, secondarySystem); !points.empty()) return points;
    if (std::vector<Vector_c> points = common({}, {}); !points.empty()) return points;  // a fitting may have lengthened one of them
    const geometry::Extrema_c one = boxIn({}, main), other = boxIn({}, secondary);
    // Middle of the overlap, or of the gap if there is none: 0 to 10 and 30 to 50 give (30 + 10) /
    // 2 = 20.
    const auto between = [](double a, double b, double c, double d) { return (std::max(a, c) + std::min(b, d)) / 2; };
    return {{between(one.min.x, one.max.x, other.min.x, other.max.x), between(one.min.y, one.max.y, other.min.y, other.max.y),
             between(one.min.z, one.max.z, other.min.z, other.max.z)}};  // over a gap: it is still to be seen and picked
}

}  // namespace

std::vector<Vector_c> OutlinePoints(const std::vector<db_corner_s>& outline, double tolerance) {
    std::vector<geometry::Corner_s> corners;
    // Points of an arc keep their role; other chamfers count as sharp, so the outline keeps the
    // full corner.
    for (const db_corner_s& corner : outline)
        corners.push_back({corner.p, corner.chamfer == geometry::CornerArcPoint ? geometry::CornerArcPoint : geometry::CornerSharp});
    std::vector<Vector_c> points;
    for (const geometry::ChamferedPoint_s& point : geometry::ApplyChamfers(corners, true, tolerance)) points.push_back(point.p);
    return points;
}

bool LayPlate(const db_part_s& plate, PlateFrame_s& frame) {
    if (!PlacePlate(plate, frame)) return false;
    const std::vector<Vector_c> outline = OutlinePoints(plate.contour, 0.001);
    // Taken before the loop writes to frame.x and frame.y, so that each candidate is turned about
    // the same normal.
    const Vector_c normal = geometry::Cross(frame.x, frame.y);
    std::vector<Vector_c> corners;  // an arc from one to the next has its chord as a side
    for (const db_corner_s& corner : plate.contour)
        if (corner.chamfer != geometry::CornerArcPoint) corners.push_back(corner.p);
    double smallest = 0, longest = 0;  // area and longer side of the best rectangle so far
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c side = corners[(i + 1) % corners.size()] - corners[i];
        const Vector_c x = geometry::Normalised(side - normal * geometry::Dot(side, normal)), y = geometry::Cross(normal, x);
        if (geometry::Length(x) < 0.5) continue;  // doubled corners
        geometry::Extrema_c box;
        for (const Vector_c& p : outline) box.Add(Vector_c{geometry::Dot(p - frame.origin, x), geometry::Dot(p - frame.origin, y), 0});
        const Vector_c size = box.max - box.min;
        const double area = size.x * size.y, longer = std::max(size.x, size.y);
        // Those of a right triangle are equally large: the one along its legs is what one measures.
        const bool isEqual = std::abs(area - smallest) <= smallest * 1e-5;
        // A right triangle with legs of 300 and 400 gives 300 * 400 = 120000 along a leg and 500 *
        // 240 = 120000 along the long side; 400 is less than 500, so a leg wins. Among like ones
        // the first stays. While `smallest` is 0 there is none yet.
        if (smallest > 0 && (isEqual ? longer > longest - 0.01 : area > smallest)) continue;
        smallest = area;
        longest = longer;
        frame.x = x;
        frame.y = y;
    }
    if (TreatedSide(plate.id, normal) < 0) frame.y = -frame.y;  // it lies with its ribs up
    return true;
}

std::vector<Vector_c> HullOf(int id) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    const store::Record_s* record = row->record.get();
    std::vector<Vector_c> points;
    if (const auto* part = store::As<db_part_s>(record)) return partHull(*part);
    if (const auto* point = store::As<db_point_s>(record)) return {point->p};
    if (const auto* bolt = store::As<db_bolt_s>(record)) {
        const Vector_c axis = geometry::TransformDirection(BoltSystem(*bolt).toGlobal, {0, 0, 1});
        // With a size of 20 and 300 of extra length the two cubes are at 40 and -340 along the
        // axis; a negative extra length counts as 0. Two cubes of 8 points make the 16 for each
        // place below.
        const double head = 2 * bolt->size, foot = -head - std::max(bolt->extraLength, 0.0);  // anchors stand far out of what they hold
        const std::vector<Vector_c> places = BoltPoints(*bolt);
        points.reserve(16 * places.size());
        for (const Vector_c& at : places)
            for (const double reach : {foot, head}) addBox(points, at + axis * reach, bolt->size);
        return points;
    }
    if (const auto* cut = store::As<db_cut_s>(record)) return {cut->p.begin(), cut->p.end()};
    if (const auto* chamfer = store::As<db_chamfer_s>(record)) return {chamfer->start, chamfer->end};
    if (const auto* plane = store::As<db_plane_s>(record)) {
        // A plane of a grid is as long as its line there; its own points serve if the grid or that
        // line is missing.
        if (const db_grid_s* grid = read<db_grid_s>(plane->grid))
            for (const GridLine_s& line : LinesOf(*grid))
                if (line.plane == id) return {line.a, line.b};
        return {plane->p.begin(), plane->p.end()};
    }
    if (const auto* line = store::As<db_construction_s>(record)) {
        if (record->type == DB_LINE) return {line->p[0], line->p[1]};
        // Taken as a circle: the first point is its middle, the second is on it and the third
        // gives its plane. The result is the four corners of the square around it.
        const double radius = geometry::Distance(line->p[0], line->p[1]);
        const Vector_c normal = geometry::Normalised(geometry::Cross(line->p[1] - line->p[0], line->p[2] - line->p[0]));
        const Vector_c x = geometry::Normalised(line->p[1] - line->p[0]) * radius, y = geometry::Cross(normal, x);
        addSection(points, line->p[0], x, y);
        return points;
    }
    if (const auto* weld = store::As<db_weld_s>(record)) return weldHull(*weld);
    if (const auto* rebar = store::As<db_rebar_s>(record)) {
        for (const db_polygon_s& polygon : rebar->polygons) points.insert(points.end(), polygon.points.begin(), polygon.points.end());
        return points;
    }
    if (const auto* surface = store::As<db_surface_s>(record)) {
        if (surface->contour.empty()) return HullOf(surface->part);
        return OutlinePoints(surface->contour);
    }
    if (const auto* load = store::As<db_load_s>(record)) return load->points;
    if (const auto* pour = store::As<db_pour_s>(record)) {
        for (const int part : pour->parts) {
            const std::vector<Vector_c> corners = HullInPour(part, *pour);
            points.insert(points.end(), corners.begin(), corners.end());
        }
        return points;
    }
    if (const auto* pourBreak = store::As<db_pour_break_s>(record)) return pourBreak->vertices;
    if (const auto* reference = store::As<db_reference_s>(record)) {
        const geometry::Extrema_c box = GetReferenceBox(id);
        return box.IsEmpty() ? std::vector{reference->p} : std::vector{box.min, box.max};
    }
    if (const auto* item = store::As<db_sketch_item_s>(record)) return item->points;
    if (const auto* component = dynamic_cast<const db_component_fields_s*>(record)) return {component->frame[0]};
    if (const auto* splice = store::As<db_splice_s>(record))
        if (const auto joint = JointOfSplice(*splice)) return {joint->position};
    return RegisteredFigurePoints(id);
}

geometry::Extrema_c BoxOf(int id) {
    geometry::Extrema_c box;
    for (const Vector_c& p : HullOf(id)) box.Add(p);
    return box;
}

std::vector<Vector_c> HullInPour(int part, const db_pour_s& pour) {
    std::vector<Vector_c> corners = HullOf(part);
    // breaks[i] goes with sides[i], and one without a partner is ignored. Each cut works on what
    // the one before has left; a break that can't be read cuts nothing.
    for (size_t i = 0; i < pour.breaks.size() && i < pour.sides.size(); ++i)
        if (const auto* between = read<db_pour_break_s>(pour.breaks[i])) corners = onOneSide(corners, PlaneOf(*between), pour.sides[i]);
    return corners;
}

// The plane of the largest face stands for the whole break, however that is bent.
BreakPlane_s PlaneOf(const db_pour_break_s& pourBreak) {
    BreakPlane_s best;
    double largest = 0;
    for (const auto& face : pourBreak.faces) {
        if (face.empty() || face[0].size() < 3) continue;
        Vector_c area;
        const Vector_c on = pourBreak.vertices[face[0][0]];
        // A fan of triangles from the first corner: the sum of their cross products is twice the
        // area, along the normal, and holds for outlines with hollows, too, where some triangles
        // count against the rest. The factor does no harm, as faces are compared only with each
        // other.
        for (size_t i = 1; i + 1 < face[0].size(); ++i)
            area += geometry::Cross(pourBreak.vertices[face[0][i]] - on, pourBreak.vertices[face[0][i + 1]] - on);
        if (geometry::Length(area) > largest) {
            largest = geometry::Length(area);
            best = {on, geometry::Normalised(area)};
        }
    }
    return best;
}

std::vector<Vector_c> HullWithMembers(int id) {
    std::vector<Vector_c> points = HullOf(id);
    const int type = typeOf(id);
    const auto add = [&](int member) {
        // An object that lists itself would lead to an endless descent. Beyond that, the descent
        // relies on containment being free of rings.
        if (member == id || typeOf(member) == DB_POINT) return;
        const std::vector<Vector_c> more = HullWithMembers(member);
        points.insert(points.end(), more.begin(), more.end());
    };
    if (type == DB_ASSEMBLY) {
        for (const int member : MembersOf(id)) add(member);
        // Being referred to is not enough: only an assembly that has this one as its parent lies
        // below it.
        for (const int below : db().Referrers(id, DB_ASSEMBLY))
            if (read<db_assembly_s>(below)->parent == id) add(below);
    } else if (IsComponentType(type)) {
        for (const int member : db().Children(id)) add(member);
    } else if (const db_grid_s* grid = read<db_grid_s>(id)) {
        for (const GridLine_s& line : LinesOf(*grid)) {
            points.push_back(line.a);
            points.push_back(line.b);
        }
    } else if (type == DB_SKETCH) {
        for (const int item : db().Referrers(id, DB_SKETCH_ITEM)) add(item);
    }
    return points;
}

}  // namespace model::objects

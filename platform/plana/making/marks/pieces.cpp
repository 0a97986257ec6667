// Where a view shows but a piece of a part, its mark points to that.

#include "plana/making/marks/marked_point.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/openings.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

// A slope may reach into the depth of a view by its edge alone: that shows at the end from where its line comes nearest.
std::optional<Vector_c> nearestToDepth(const drView_s& view, const std::vector<Vector_c>& line) {
    const auto shown = line.size() == 2 ? within(frameOf(view), line.front(), line.back()) : std::nullopt;
    if (!shown || std::abs(shown->first.z - shown->second.z) < 1) return {};
    const auto away = [&view](const Vector_c& p) { return std::max(view.box.min.z - p.z, p.z - view.box.max.z); };
    return away(shown->first) < away(shown->second) ? shown->first : shown->second;
}

}  // namespace

bool isInFrame(const Vector_c& p, const drView_s& view) {
    return p.x >= view.box.min.x && p.x <= view.box.max.x && p.y >= view.box.min.y && p.y <= view.box.max.y;
}

// Details, and plans of a part of the building, cut off what stands out of them: a mark points to the piece that is there.
std::optional<Vector_c> middleOfPiece(int part, const drView_s& view) {
    geometry::Extrema_c own, room = view.box;
    room.Grow(1);
    if (!model().Get<db_part_s>(part) || Curve_c(view) || !extentIn(view, part, own) || !own.Overlaps(room)) return {};
    const bool isCut = own.min.x < room.min.x || own.min.y < room.min.y || own.max.x > room.max.x || own.max.y > room.max.y;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
        own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
    }
    const Vector_c middle = (own.min + own.max) / 2;
    const geometry::SystemScope scope(systemOf(view.system));
    if (state().modelLibrary->IsContourPlate(part)) {
        const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
        // A flight of stairs that a plan cuts
        if (geometry::Extrema_c shown; isFromAbove(view) && std::abs(normalOfOutline(corners).z) < 0.01 && extentBetween(view, part, shown))
            if (const Vector_c at = (shown.min + shown.max) / 2; std::hypot(at.x - middle.x, at.y - middle.y) > 1)
                return Vector_c{at.x, at.y, 0};
        if (!isCut) return {};
        std::vector<Vector_c> outline;
        for (const db_corner_s& corner : corners) outline.push_back(corner.p);
        bool isOn = false;
        for (size_t i = 0, before = outline.size() - 1; i < outline.size(); before = i++) {
            const Vector_c &a = outline[before], &b = outline[i];
            if ((a.y > middle.y) != (b.y > middle.y) && middle.x < a.x + (b.x - a.x) * (middle.y - a.y) / (b.y - a.y)) isOn = !isOn;
        }
        if (!outline.empty()) outline.push_back(outline.front());
        return isOn ? middle : middleWithin(frameOf(view), outline).value_or(middle);
    }
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
    const double along = std::hypot(way.x, way.y), straight = 0.001 * along;
    if (!isCut && std::min(along, std::abs(way.z)) < 1) return {};  // what rises through the depth of the view shows a piece, too
    auto on = middleWithin(view.box, line);
    if (!on) on = nearestToDepth(view, line);
    if (!on) on = middleWithin(frameOf(view), line);
    if (!on) return middle;
    // The line may run along an edge of the part, whose middle is that of its box.
    return Vector_c{std::abs(way.x) <= straight ? middle.x : on->x, std::abs(way.y) <= straight ? middle.y : on->y, 0};
}

Vector_c middleOfLongestLeg(int part, const drView_s& view, const std::vector<Vector_c>& line) {
    size_t longest = 0;
    const auto length = [&line](size_t leg) { return std::hypot(line[leg].x - line[leg - 1].x, line[leg].y - line[leg - 1].y); };
    for (size_t i = 1; i < line.size(); ++i)
        if (!longest || length(i) > length(longest)) longest = i;
    return longest ? middleOfLeg(part, view, line[longest - 1], line[longest]) : line.front();
}

// In a plan the middle of a footing lies under what it carries: its mark points to a corner.
std::optional<Vector_c> cornerOfFooting(int object, const drView_s& view, const Vector_c& middle) {
    const auto* part = view.part_id ? nullptr : model().Get<db_part_s>(object);
    const geoTransformation_t system = systemOf(view.system);
    const bool isFromAbove = std::abs(geometry::TransformDirection(system.toLocal, {0, 0, 1}).z) > 0.99;
    if (!part || !isAnyFooting(familyOf(*part)) || !isFromAbove || !state().solids) return {};
    const solids::Solid_t solid = state().solids->sol_create(object);
    if (!solid || solid->vertices.empty()) return {};
    std::vector<Vector_c> corners;
    for (const Vector_c& p : solid->vertices) corners.push_back(geometry::TransformPoint(system.toLocal, p));
    const Vector_c corner = std::ranges::max(corners, {}, [](const Vector_c& p) { return p.x + p.y; });
    return middle + (corner - middle) * 0.75;
}

// A section may cut a floor or a wall beside the middle of the box around it.
std::optional<Vector_c> besideWhatIsSeen(int part, const drView_s& view, const Vector_c& at) {
    const bool mayTurn = state().modelLibrary->IsContourPlate(part) || state().modelLibrary->IsPolybeam(part);
    const solids::Solid_t solid = mayTurn && !isFromAbove(view) && state().solids ? state().solids->sol_create(part) : nullptr;
    geometry::Extrema_c own;
    if (!solid || !extentIn(view, part, own)) return {};
    const double from = std::max(own.min.z, view.box.min.z), to = std::min(own.max.z, view.box.max.z);
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> crossings;
    double inside = 0;
    solids::IntersectLine(solid, {at.x, at.y, from - 1}, {at.x, at.y, to + 1}, crossings, &inside);
    if (to <= from || inside > 0) return {};
    const double z = (from + to) / 2;
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    std::optional<Vector_c> found;
    double widest = 0;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(solid, plane).polygons) {
        geometry::Extrema_c box;
        for (const solids::SectionLoop_s& loop : polygon.loops)
            for (const Vector_c& p : loop.points) box.Add(p);
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            box.min.*axis = std::max(box.min.*axis, view.box.min.*axis);
            box.max.*axis = std::min(box.max.*axis, view.box.max.*axis);
        }
        const double width = std::min(box.max.x - box.min.x, box.max.y - box.min.y) > 0 ? box.max.x - box.min.x : 0;
        if (width <= widest) continue;
        widest = width;
        found = (box.min + box.max) / 2;
    }
    return found;
}

}  // namespace drawings

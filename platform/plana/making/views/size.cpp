// How large a view is: around its object, or around what stands in its part of the building.

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_faces.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/own_grid.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Cross;
using geometry::Normalised;

namespace drawings {

namespace {

// Each visible grid plane is carried into the view's system and gives one x or one y position. The
// result stays empty unless lines run both ways, and limitBox then leaves the view as it was.
geometry::Extrema_c gridExtent(const drView_s& view) {  // in x and y; with room for the ends of its lines
    const geoTransformation_t system = systemOf(view.system);
    geometry::Extrema_c extent, x, y;
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(id);
        if (!plane || !plane->visible || !plane->grid) continue;
        const Vector_c normal = geometry::TransformDirection(system.toLocal,
                                                             Normalised(Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]))),
                       on = geometry::TransformPoint(system.toLocal, plane->p[0]);
        // A normal with almost no z means that the plane is seen edge on, as a line. A normal near
        // (1, 0, 0) gives a place in x, one near (0, 1, 0) a place in y. A level seen in plan has
        // a normal along z and is passed over.
        if (std::abs(normal.z) < 0.01) (std::abs(normal.x) > std::abs(normal.y) ? x : y).Add(on);
    }
    if (x.IsEmpty() || y.IsEmpty()) return extent;
    // Depth comes from the view itself, so the final clamp in limitBox does not cut it.
    extent.Add(Vector_c{x.min.x, y.min.y, view.box.min.z});
    extent.Add(Vector_c{x.max.x, y.max.y, view.box.max.z});
    extent.Grow(1000);
    return extent;
}

// What others have built right beside the parts belongs to the picture, or as far as the view has room for neighbours. Where it goes on far
// beyond that it is cut off.
geometry::Extrema_c withPiecesBeside(const drView_s& view, const std::vector<int>& objects, const geometry::Extrema_c& content) {
    // At least 1000, or more when the view is set to show more around it.
    const double reach = std::max(1000.0, view.np_extrema_size);
    const geoTransformation_t system = systemOf(view.system);
    // The window near stays fixed while whole grows, so a piece that is taken in cannot draw in
    // the next one behind it.
    geometry::Extrema_c near = content, whole = content;
    // In depth a piece has to meet the content within 1; the long reach is added in x and y alone.
    near.Grow(1);
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        near.min.*axis -= reach;
        near.max.*axis += reach;
    }
    // Pieces count from 1. Objects that are no references have a count of 0 and are passed over.
    for (const int object : objects)
        for (int piece = 1, count = model().Get<db_reference_s>(object) ? model::GetReferencePieceCount(object) : 0; piece <= count;
             ++piece) {
            const geometry::Extrema_c global = model::GetReferenceBox(object, piece);
            const geometry::Extrema_c box = global.IsEmpty() ? global : geometry::TransformBox(system.toLocal, global);
            if (box.IsEmpty() || !box.Overlaps(near)) continue;
            // Each side is judged by itself. With content from 0 to 5000 and a reach of 1000, the
            // window runs from -1001 to 6001: a piece from 4000 to 5800 moves the end to 5800,
            // while one from 4000 to 9000 leaves it at 5000.
            for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
                if (box.min.*axis > near.min.*axis) whole.min.*axis = std::min(whole.min.*axis, box.min.*axis);
                if (box.max.*axis < near.max.*axis) whole.max.*axis = std::max(whole.max.*axis, box.max.*axis);
            }
        }
    return whole;
}

// The record is read without a test, so the place must name a plane that exists, as those from
// ownGridPlaces are expected to.
int gridOf(const GridPlace_s& place) { return model().Get<db_plane_s>(place.plane)->grid; }

// Beams often end short of the axis of their columns: they are set out from its line all the same. So is what stands beside the building,
// as long as a tape reaches there.
void reachGridLines(const drView_s& view, geometry::Extrema_c& content) {
    constexpr double tape = 50'000;
    const bool hasGrid = !view.part_id && view.grid.value.grid_on && view.view_type != GR_V_3D && view.curve.empty();
    if (!hasGrid) return;
    // Taken before either axis is widened, so the lines for y are looked up in the same area as
    // those for x.
    const drBox_s area = content;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const std::vector<GridPlace_s> places = ownGridPlaces(view.system, axis, area);
        std::set<int> grids;
        const auto reach = [&](const GridPlace_s& line) {
            content.min.*axis = std::min(content.min.*axis, line.at);
            content.max.*axis = std::max(content.max.*axis, line.at);
            grids.insert(gridOf(line));
        };
        // Positive outside the content, negative within. For content from 0 to 6000 a line at
        // -1500 gives 1500 and one at 2000 gives -2000. A line inside therefore wins, and reaching
        // it widens nothing but still notes its grid.
        const auto away = [box = content, axis](const GridPlace_s& line) {
            return std::max(box.min.*axis - line.at, line.at - box.max.*axis);
        };
        const auto nearest = std::ranges::min_element(places, {}, away);
        if (nearest != places.end() && away(*nearest) < tape) reach(*nearest);
        // Both ends are copied before the loop starts, so widening at the first does not change
        // where the second looks.
        for (const double end : {content.min.*axis, content.max.*axis})
            if (const GridPlace_s* line = nearestOf(places, end)) reach(*line);
        if (!state().current->Properties().views.IsAnchorPlanDrawing) continue;
        // Grids that no line was reached from stay out, so a foreign grid does not widen the view.
        for (const GridPlace_s& place : places)  // the walls of a building may stand on several levels: each plan tells how far apart
            if (grids.contains(gridOf(place))) reach(place);
    }
}

// Compares rise with run: a ratio between 0.03 and 2, about 2 to 63 degrees, counts as a slope.
// Level floors and upright columns or walls fall outside. A brace that rises 1000 over 4000 has
// 0.25 and is one.
bool isSlope(int id) {  // a ramp, a stair or a brace: most of it may lie beyond the storey of a plan
    constexpr double level = 0.03, steep = 2;
    if (!model().Get<db_part_s>(id)) return false;
    // Contour and reference line are read in the system of the building while this scope lives, so
    // that z is upright below.
    const geometry::SystemScope global{geoTransformation_t()};
    if (state().modelLibrary->IsContourPlate(id)) {
        const std::vector<db_corner_s> contour = state().modelLibrary->GetContour(id);
        if (contour.size() < 3) return false;
        // The tilt of a plane is read from its normal: level gives no x or y, upright gives no z.
        // A ramp of 1 in 4 has a normal along (-1, 0, 4), hence rise 1 and run 4. The length of
        // the normal cancels out.
        const Vector_c normal = Cross(contour[1].p - contour[0].p, contour[2].p - contour[0].p);
        const double rise = std::hypot(normal.x, normal.y), run = std::abs(normal.z);
        return rise > level * run && rise < steep * run;
    }
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(id);
    // An empty line leaves a zero vector, and 0 > 0 fails, so such a part is no slope.
    const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
    const double rise = std::abs(way.z), run = std::hypot(way.x, way.y);
    return rise > level * run && rise < steep * run;
}

}  // namespace

// Sets the box afresh from the extents of the objects in the view's system, then adds room for
// neighbours. If no object has an extent, the view is left untouched.
void fitBox(drView_s& view, const std::vector<int>& objects) {
    geometry::Extrema_c box;
    for (const int object : objects) {
        geometry::Extrema_c own;
        const int type = model().Find(object) ? model().Find(object)->type : 0;
        const auto* bolts = model().Get<db_bolt_s>(object);
        constexpr int site = 0;
        const bool isLeftOut = bolts && (bolts->structure & 1 || (bolts->assemblyType == site && !isStud(object)));  // holes alone, anchors
        const bool isNothing = type == DB_WELDING || isLeftOut;
        if (!isNothing && extentIn(view.system, object, own)) box.Add(own);
    }
    if (box.IsEmpty()) return;
    const drParts_s& neighbours = view.neighbours.value;
    const double room = std::max(view.np_extrema_size, neighbours.extension);  // in which neighbours show
    // With no room set, views that show neighbours of a kind above 1 get 200, others 1. A set room
    // of 350 is taken as it is.
    box.Grow(room < 1 && neighbours.np_which > 1 ? 200.0 : std::max(room, 1.0));
    view.box = box;
    view.display_system = view.system;
    view.display_box = view.box;
}

// Shrinks the box to what stands in it and never widens it. Content is sought in order: the
// objects, else the references, else the grid. If all are empty the box stays. Slopes wait for a
// second pass because they are measured against the rest.
void limitBox(drView_s& view, const std::vector<int>& objects) {
    geometry::Extrema_c content, references;  // what others have drawn may reach far beyond
    const bool isOfBuilding = !view.part_id && view.curve.empty(),
               isThroughBuilding = isOfBuilding && (isSection(view) || !isFromAbove(view));
    // True for what passes the front or back of the view's depth.
    const auto standsOut = [&view](const geometry::Extrema_c& box) { return box.min.z < view.box.min.z || box.max.z > view.box.max.z; };
    std::vector<int> slopes;
    const bool isStorey = isOfBuilding && !isThroughBuilding && isFromAbove(view);
    for (const int object : objects) {
        geometry::Extrema_c own, piece;
        if (!extentIn(view, object, own)) continue;
        const auto* bars = model().Get<db_rebar_s>(object);
        // Bars are judged by the part they belong to. Those of a slope are dropped altogether,
        // since the slope itself is added later.
        if (isStorey && standsOut(own) && isSlope(bars ? bars->part : object)) {
            if (!bars) slopes.push_back(object);  // they lie in it
            continue;
        }
        // In sections the piece within the depth replaces the whole extent; if there is none, the
        // whole is kept.
        if (isThroughBuilding && standsOut(own) && extentBetween(view, object, piece)) own = piece;  // of a slope
        (model().Get<db_reference_s>(object) ? references : content).Add(own);
    }
    // Content grows as slopes are added, so an earlier slope can make a later one count as within.
    for (const int object : slopes) {
        geometry::Extrema_c own, piece;
        extentIn(view, object, own);
        const bool isWithin = !content.IsEmpty() && own.min.x >= content.min.x && own.min.y >= content.min.y &&
                              own.max.x <= content.max.x && own.max.y <= content.max.y;
        const bool isWhole = own.min.z > bottomShownOf(view, object) && own.max.z < topShownOf(view, object);
        // A slope counts whole if it widens nothing in x and y, or if its full height is shown.
        // Otherwise just the piece between the levels counts, so that a long ramp does not stretch
        // the plan.
        content.Add(!isWithin && !isWhole && extentBetween(view, object, piece) ? piece : own);
    }
    if (!content.IsEmpty() && isOfBuilding) content = withPiecesBeside(view, objects, content);
    if (content.IsEmpty()) content = references;
    if (content.IsEmpty()) content = gridExtent(view);
    if (content.IsEmpty()) return;
    reachGridLines(view, content);
    content.Grow(1);
    // Intersects the box with the content on all three axes, depth included.
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        view.box.min.*axis = std::max(view.box.min.*axis, content.min.*axis);
        view.box.max.*axis = std::min(view.box.max.*axis, content.max.*axis);
    }
}

}  // namespace drawings

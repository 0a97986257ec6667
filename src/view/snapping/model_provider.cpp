/*
 * Supplies the snap search with the points and lines of the objects under the pointer. Each Get
 * method reduces the query's hits to distinct objects with objectsOf(), fetches their geometry in
 * the current system, and passes most of it through Add(), which drops what the clip planes remove
 * and moves the rest onto the target plane if one was given. Planes and target are fixed when the
 * provider is made. Where a clip plane cuts an object, the cut itself yields extra points and
 * lines, marked as clipped.
 */
#include "view/snapping/model_provider.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "view/dgl/temporary_graphics.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/hit_lists.h"
#include "view/snapping/object_lines.h"
#include "view/table/view_table.h"

using namespace snapping;
using geometry::ToGlobal, geometry::ToLocal;

namespace {

constexpr int lowestObject = -10;  // below: temporary graphics

struct Object_s : seltSource_t {
    int type;
};

// An object hit several times keeps the class of its first hit. The flag chooses between temporary
// graphics and all other objects, never both.
std::vector<Object_s> objectsOf(const seltSnapQuery_t& query, bool areTemporary = false) {  // each once
    const auto isInComponent = [](int type) { return type > 100 && type != SEL_POUR && type != SEL_POUR_PART; };
    std::vector<Object_s> objects;
    std::unordered_set<int> known;
    for (const seltHit_t& hit : *query.hits)
        if ((hit.id < lowestObject) == areTemporary && known.insert(hit.id).second)
            objects.push_back({{hit.id, isInComponent(hit.type) ? GR_HIT_COMPONENT : GR_HIT_OBJECT}, models().dbGetObjectType(hit.id)});
    return objects;
}

// Pieces are told apart by the sub number of the hit, so a piece hit twice gives its lines once.
seltLineItems_t linesOfPieces(const seltSnapQuery_t& query, int referenceModel) {  // that lie under the pointer
    seltLineItems_t lines;
    std::unordered_set<int> known;
    for (const seltHit_t& hit : *query.hits)
        if (hit.id == referenceModel && known.insert(hit.sub).second)
            std::ranges::copy(io_get_reference_piece_lines(hit.id, hit.sub), std::back_inserter(lines));
    return lines;
}

seltSource_t clipped(const seltSource_t& source) { return {source.id, source.hitClass | GR_HIT_CLIPPED}; }

seltLineItems_t near(seltLineItems_t lines, const Vector_c& point, double tolerance) {
    // Arcs are kept at any distance, because only the chord could be measured: a pointer on top of
    // a half circle of radius 100 is 100 away from it.
    std::erase_if(lines, [&](const auto& line) { return !line.arcPoint && distanceToSegment(seen(point), seen(line.ends)) >= tolerance; });
    return lines;
}
seltLineItems_t near(seltLineItems_t lines, const seltSnapQuery_t& query) { return near(std::move(lines), query.point, query.tolerance); }

}  // namespace

int io_limit_lines_in_tolerance(const Vector_c& point, double tolerance, seltLineItems_t& lines) {
    const int limit = optOptions_c::Get().GetInt("QZ_NLINES_INSIDE_PICK_TOLERANCE_LIMIT");
    // The first pass always runs with the full tolerance; further ones quarter it while too many
    // lines are left: 40, 10, 2.5. Ten passes are the most, and as arcs are not removed the result
    // can still exceed the limit.
    for (int pass = 0; pass < 10 && (pass == 0 || std::ssize(lines) > limit); ++pass, tolerance /= 4)
        lines = near(std::move(lines), point, tolerance);
    return int(lines.size());
}

// Decides whether lines of two objects may be paired. Different objects always may; one object
// with itself only if it is not of a listed type, whose own edges would otherwise pair up at
// random places.
bool io_snap_pair_filter(int a, int b) {
    constexpr int bodies[] = {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_CIRCLE, DB_SURFACING, DB_POUR_OBJECT};
    return a != b || !std::ranges::count(bodies, models().dbGetObjectType(a));
}

ioPickObjectsProvider_ci::ioPickObjectsProvider_ci(int view, const std::optional<geoTransformation_t>& onto) : view(view), onto(onto) {
    // A plane that cannot be read is skipped. The list is not refreshed later, so a provider must
    // not outlive a change of the planes.
    for (const int id : glGetClipPlanes(view))
        if (ClipPlane_s plane; glGetClipPlane(view, id, plane.point, plane.normal)) clipPlanes.push_back(plane);
}

bool ioPickObjectsProvider_ci::IsCutAway(const Line_t& line) const {
    constexpr double onPlane = 0.1;
    double from = 0, to = 1;  // what is left of it
    for (const ClipPlane_s& plane : clipPlanes) {
        const auto above = [&](const Vector_c& end) {
            // Positive is the side that is cut away. The 0.1 of slack keeps geometry lying on the
            // plane, among it the cut points that GetEndPoints() makes.
            return geometry::Dot(ToGlobal(end) - plane.point, geometry::Normalised(plane.normal)) - onPlane;
        };
        const double first = above(line[0]), second = above(line[1]);
        if (first > 0 && second > 0) return true;
        // The share of the line in front of the plane is taken off. Heights 300 and -100 give from
        // 0.75; a second plane with -100 and 300 gives to 0.25, so nothing is left although
        // neither plane removes the whole line. The divisor is not zero, as just one end is above.
        if (first > 0) from = std::max(from, first / (first - second));
        if (second > 0) to = std::min(to, first / (first - second));
    }
    return from > to;
}

Vector_c ioPickObjectsProvider_ci::Dropped(const Vector_c& point) const {
    // The way leads through global, since the point comes in the current system and the plane is
    // given in global terms.
    return onto ? ToLocal(outOf(*onto, seen(into(*onto, ToGlobal(point))))) : point;
}

void ioPickObjectsProvider_ci::Add(seltPointItems_t& items, const Vector_c& point, const seltSource_t& source,
                                   const seltSnapQuery_t& query) const {
    // Distance and clipping are judged at the true place; only then is the point dropped, as the
    // plane may lie on the side that is cut away.
    if (seenDistance(point, query.point) < query.tolerance && !IsCutAway(point)) items.push_back({Dropped(point), source});
}

void ioPickObjectsProvider_ci::Add(seltLineItems_t& items, const seltLineItems_t& lines, const seltSource_t& source) const {
    // Arcs skip the clipping test, which knows straight lines only. Distance is not tested here,
    // so callers filter with near() where they need it.
    for (const seltLineItem_t& line : lines)
        if (line.arcPoint || !IsCutAway(line.ends))
            items.push_back({{Dropped(line.ends[0]), Dropped(line.ends[1])},
                             line.arcPoint ? std::optional(Dropped(*line.arcPoint)) : std::nullopt,
                             line.flags,
                             source});
}

seltPointItems_t ioPickObjectsProvider_ci::GetReferencePoints(const seltSnapQuery_t& query) {
    seltPointItems_t items;
    for (const Object_s& object : objectsOf(query)) {
        if (db_point_s point; object.type == DB_POINT && drReadRecord(object.id, point)) Add(items, point.p, object, query);
        if (object.type == DB_FOREIGN_OBJECT)  // what a surveyor has measured is there to be picked, the edges around it only on demand
            for (const seltLineItem_t& line : linesOfPieces(query, object.id))
                if (line.ends[0] == line.ends[1]) Add(items, line.ends[0], object, query);
        if (object.type != DB_RASTER) continue;
        const seltLineItems_t lines = near(io_get_grid_lines(object.id, view), query);
        // Starting k at i + 1 takes each pair once: three lines give three pairs. Add() then drops
        // crossings that are too far from the pointer.
        for (size_t i = 0; i < lines.size(); ++i)
            for (size_t k = i + 1; k < lines.size(); ++k)
                if (const auto point = seenCrossing(lines[i].ends, lines[k].ends, 0.0001)) Add(items, *point, object, query);
    }
    return items;
}

seltPointItems_t ioPickObjectsProvider_ci::GetCenterPoints(const seltSnapQuery_t& query) {
    seltPointItems_t items;
    // Add() is bypassed because a centre usually lies far from the pointer, which touches the
    // object elsewhere; only clipping is tested.
    for (const Object_s& object : objectsOf(query))
        if (const auto centre = db_class_get_center_point(object.id); centre && !IsCutAway(*centre))
            items.push_back({Dropped(*centre), object});
    return items;
}

seltLineItems_t ioPickObjectsProvider_ci::GetReferenceLines(const seltSnapQuery_t& query) {
    seltLineItems_t items;
    // Grid lines are narrowed to those near the pointer, the lines of other objects are passed on
    // whatever their distance. Points have no lines to give.
    for (const Object_s& object : objectsOf(query))
        if (object.type == DB_RASTER)
            Add(items, near(io_get_grid_lines(object.id, view), query), object);
        else if (object.type != DB_POINT)
            Add(items, io_get_reference_lines(object.id), object);
    return items;
}

seltPointItems_t ioPickObjectsProvider_ci::GetEndPoints(const seltSnapQuery_t& query) {
    seltPointItems_t items;
    for (const Object_s& object : objectsOf(query)) {
        for (const Vector_c& point : io_get_end_points(object.id)) Add(items, point, object, query);
        if (object.type == DB_FOREIGN_OBJECT)
            for (const seltLineItem_t& line : linesOfPieces(query, object.id))
                for (const Vector_c& end : line.ends) Add(items, end, object, query);
        // Where a clip plane cuts an edge, a new end appears. piercing() treats the edge as
        // unbounded, so the distance test rejects hits beyond its ends. The result is global and
        // has to go back to the current system.
        for (const ClipPlane_s& plane : clipPlanes)
            for (const glToleratedEdges_t& piece : glGetToleratedEdges(object.id))
                for (const Line_t& edge : piece.segments)
                    if (const auto point = piercing(edge, plane.point, plane.normal); point && distanceToSegment(*point, edge) < 0.001)
                        Add(items, ToLocal(*point), clipped(object), query);
    }
    return items;
}

seltLineItems_t ioPickObjectsProvider_ci::GetGeometryLines(const seltSnapQuery_t& query) {
    seltLineItems_t items;
    for (const Object_s& object : objectsOf(query)) {
        Add(items, near(io_get_geometry_lines(object.id), query), object);
        if (object.type == DB_FOREIGN_OBJECT && applGetViewType(view) == DR_VIEW_2D)  // the scene of a rendered view has offered them
            Add(items, near(linesOfPieces(query, object.id), query), object);
        // The outline of the cut counts as geometry as well, so that the visible face of a clipped
        // object can be snapped to.
        for (const ClipPlane_s& plane : clipPlanes)
            Add(items, near(io_get_section_lines(object.id, plane.point, plane.normal), query), clipped(object));
    }
    // Comes after the loop so that the limit applies to the lines of all objects together and not
    // to each one.
    io_limit_lines_in_tolerance(query.point, query.tolerance, items);
    return items;
}

seltLineItems_t ioPickObjectsProvider_ci::GetGraphicLines(const seltSnapQuery_t& query) {
    seltLineItems_t items;
    for (const Object_s& object : objectsOf(query, true)) {
        seltLineItems_t lines;
        // The visitor hands out global ends, whereas near() and Add() expect the current system.
        dglVisitTemporaryLines(object.id, [&](int, const Vector_c& a, const Vector_c& b) { lines.push_back({{ToLocal(a), ToLocal(b)}}); });
        Add(items, near(std::move(lines), query), object);
    }
    return items;
}

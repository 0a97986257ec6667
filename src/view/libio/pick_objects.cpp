/*
 * Turns a click or a rectangle in a view into the ids of what was meant, with the point where it
 * happened. io_pick_objects clears the answer, guards the pick state with a scope and takes one of
 * three ways: corners of polygons, the nearest face, or objects of the wanted types. The last of
 * these sets the kinds, settles whether a transparent part comes before its bars, picks, warns of
 * doubt, and finally puts parts in place of pours. Where a hit doesn't tell which part or face is
 * meant, a line of sight is sent through the model library.
 */
#include "view/libio/pick_objects.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "view/dgl/temporary_materials.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/hit_lists.h"
#include "view/selection/pick_state.h"
#include "view/selection/select_switches.h"
#include "view/table/view_table.h"
#include "view/windows/current_face.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"
#include "view/world/world_coordinates.h"

namespace {

// Outlasts the single pick: it holds until io_set_pick_object_filter is called again.
int onlyCornersOf = 0;

// One pick, with its names borrowed from the caller. For a click the second corner equals the
// first, so code that takes the middle or the extent of the rectangle works for both.
struct Pick_s {
    const char *world, *workarea;
    double x1, y1, x2, y2;
    bool isArea;
    int event;

    int View() const { return applGetViewNumberFromName(world, x1, y1); }
    seltHitList_c Hits(bool keepsAll) const { return selt_pick_hits(world, workarea, x1, y1, x2, y2, keepsAll, event); }
};

void append(ioPickedObjects_t& picked, const seltHit_t& hit) {
    // Must come before the push: only while the list is empty is this hit the first.
    if (picked.ids.empty()) picked.depth = hit.depth;
    picked.ids.push_back(hit.id);
    picked.subIds.push_back(hit.sub);
}

// --- The line of sight through the click, or through the middle of the rectangle

struct Ray_s {
    Vector_c from, direction;  // global
};

// Seen through a camera, the line goes through the closest hit; otherwise it runs straight into
// the display system of the view. Empty if there is no hit or the view lacks a transformation or
// range; callers must cope with that.
std::optional<Ray_s> lineOfSight(const Pick_s& pick) {
    constexpr double beforeEverything = 1e7, beforeHit = 100;
    const GlWindowRow* window = selt_is_3d_view(pick.world) ? glSelectWindowRow(pick.View()) : nullptr;
    if (const auto camera = window ? glGetCamera(*window) : std::nullopt) {
        Vector_c at;
        // Before the hit is read, and for clicks only; a rectangle goes by the hit that is already
        // there.
        if (!pick.isArea) glRepeatSnapToleration(false, true);
        if (!glGetClosestPickHit(at)) return {};
        // In perspective each point has its own direction, from the eye; in a parallel view they
        // share the camera's.
        const Vector_c way = camera->projection == GL_PERSPECTIVE ? geometry::Normalised(at - camera->eye) : camera->direction;
        // Starts 100 before the hit, so that the surface which was hit lies ahead of the start and
        // not on it.
        return Ray_s{at - way * beforeHit, way};
    }
    geoTransformation_t display;
    if (!applGetViewDisplayTransformation(pick.View(), display)) return {};
    const Vector_c way = geometry::TransformDirection(display.toGlobal, {0, 0, -1});
    const Vector_c at = geometry::TransformPoint(display.toGlobal, {(pick.x1 + pick.x2) / 2, (pick.y1 + pick.y2) / 2, 0});
    geoTransformation_t plane;  // what lies above the depth of the view hides nothing
    double up = 0, down = 0;
    if (!applGetViewTransformation(pick.View(), plane) || !applGetViewRange(pick.View(), up, down)) return {};
    // rise is the height gained above the view's plane per unit of going back. The start is to lie
    // 1 above the upper depth: with up 500 and height 0 that is 501 back at rise 1, 1002 at rise
    // 0.5. A line nearly parallel to the plane would divide by almost nothing, so it starts far
    // out instead.
    const double rise = -geometry::TransformDirection(plane.toLocal, way).z, height = geometry::TransformPoint(plane.toLocal, at).z;
    return Ray_s{at - way * (rise > 0.01 ? (up + 1 - height) / rise : beforeEverything), way};
}

// --- Objects

// Whatever lies behind the best hit is no doubt; another object exactly as near is.
bool isAmbiguous(const Pick_s& pick) {
    // A scope of its own, inside that of io_pick_objects: the trial pick runs without action and
    // area filter, and the caller's come back afterwards. The hit list filter stays, so the trial
    // obeys the same rule as the real pick.
    const seltPickStateScope_c restored;
    selt_set_hit_action(nullptr);
    selt_set_area_hit_filter(nullptr);
    const seltHitList_c hits = pick.Hits(true);
    // front() is read only inside the predicate, which doesn't run for an empty list. Another
    // piece of the same object is no doubt, nor is an object of another type.
    return std::ranges::any_of(hits, [&](const seltHit_t& hit) {
        return hit.id != hits.front().id && hit.type == hits.front().type && selt_compare_hits(hit, hits.front()) == 0;
    });
}

// A part in which bars were just made is transparent, so that they are seen. The next ones are for it, too, not for what lies behind.
void takePartsBeforeTheirBars(std::span<const int> types, const Pick_s& pick) {
    // Requests such as IO_ANY_OBJECT (1001) lie above this limit and don't count as a wish for
    // parts.
    constexpr int anyObject = 1000;
    const bool isOfParts = !types.empty() && std::ranges::none_of(types, [](int type) { return type == DB_REBAR || type >= anyObject; });
    if (!isOfParts || pick.isArea || pick.event == FNK_EVENT_ROLLOVER || !selt_is_3d_view(pick.world)) return;
    const seltPickStateScope_c restored;
    selt_set_hit_action(nullptr);
    selt_set_area_hit_filter(nullptr);
    glRepeatSnapToleration(false, true);
    const seltHitList_c hits = pick.Hits(false);
    // The toleration was repeated with true for the trial pick. It stays so only if the best hit
    // has a temporary material; otherwise it is repeated with false before the real pick.
    if (hits.empty() || !dglHasTemporaryMaterial(hits.front().id, 0)) glRepeatSnapToleration(false, false);
}

// A view of pours shows these in place of parts. Who wants a part gets that whose concrete was picked.
bool takesPoursForParts(std::span<const int> types, const Pick_s& pick) {
    const auto has = [&](int type) { return std::ranges::count(types, type) > 0; };
    return selt_is_3d_view(pick.world) && has(DB_PART) && !has(DB_POUR_OBJECT) && !has(DB_ASSEMBLY) && !has(IO_ANY_OBJECT);
}

// parts must not be empty: its first one is the answer when there is no choice, no line of sight,
// or no face on the line.
int partAt(const Pick_s& pick, const Ids_t& parts) {
    const auto ray = parts.size() > 1 ? lineOfSight(pick) : std::nullopt;
    if (!ray) return parts.front();
    const bool wasTracking = models().IsFaceTracking();
    model::FacePolygon_s face;
    const int found = models().FindFace(
        geometry::ToLocal(ray->from), geometry::DirectionToLocal(ray->direction), 0,
        [&](int part) { return std::ranges::count(parts, part) > 0; }, face);
    // Tracking that was already on before the search is left alone.
    if (!wasTracking) models().ResetFaceTracking();
    return found ? face.part : parts.front();
}

// Rebuilds the lists from a copy, in the order of the hits, and keeps the depth of the first hit.
// Two pours that share a part give it once. A pour without members stays as it is.
void replacePours(const Pick_s& pick, ioPickedObjects_t& picked) {
    const ioPickedObjects_t hits = picked;
    picked.ids.clear();
    picked.subIds.clear();
    const auto add = [&](int id, int sub) {
        // For an id that comes twice the first sub id wins.
        if (!std::ranges::count(picked.ids, id)) {
            picked.ids.push_back(id);
            picked.subIds.push_back(sub);
        }
    };
    for (size_t i = 0; i < hits.ids.size(); ++i) {
        const bool isPour = models().dbGetObjectType(hits.ids[i]) == DB_POUR_OBJECT;
        const Ids_t parts = isPour ? models().GetPourMembers(hits.ids[i]) : Ids_t();
        if (parts.empty())
            add(hits.ids[i], hits.subIds[i]);
        else if (pick.isArea)
            for (const int part : parts) add(part, 0);
        else
            add(partAt(pick, parts), 0);
    }
}

void io_pick_objects_of_types(std::span<const int> types, const Pick_s& pick, ioPickedObjects_t& picked) {
    std::vector<int> wanted(types.begin(), types.end());
    const bool takesPours = takesPoursForParts(types, pick);
    // Only the list for the pick is extended. The original types go to takePartsBeforeTheirBars,
    // which judges by what the command asked for.
    if (takesPours) wanted.push_back(DB_POUR_OBJECT);
    if (!io_set_pick_kinds_from_types(wanted, pick.world, pick.x1, pick.y1)) return;
    takePartsBeforeTheirBars(types, pick);
    for (const seltHit_t& hit : pick.Hits(pick.isArea)) append(picked, hit);
    // The test for doubt costs a second pick, so it comes last in the condition and is spared for
    // rectangles and a resting pointer. It needs the kinds and the rule set above.
    if (!picked.ids.empty() && !pick.isArea && pick.event != FNK_EVENT_ROLLOVER && isAmbiguous(pick))
        msgShowNumbered(msgFirstOfSeveralShown, msgPromptAndBell);
    // While the pointer only rests, the pour itself stays in the answer.
    if (takesPours && pick.event != FNK_EVENT_ROLLOVER) replacePours(pick, picked);
}

// --- Corners of polygons

bool isCorner(const seltHit_t& hit, bool isArea) {
    // Corners count from 1; sub id 0 stands for no corner.
    if (!hit.sub || (onlyCornersOf > 0 && hit.id != onlyCornersOf)) return false;
    const int type = models().dbGetObjectType(hit.id);
    // Bars and uniform loads pass for a click even without a corner count, but not in a rectangle.
    return type == DB_PART || models().GetCornerCount(hit.id) > 0 || (!isArea && (type == DB_REBAR || type == DB_UNIFORM_LOAD));
}

// A 2-D view draws the corners of a polygon as pieces only while it is selected.
seltHitList_c cornersIn2dView(const Pick_s& pick) {
    seltHitList_c objects, corners;
    // The larger x goes first, whether the rectangle was drawn to the left or to the right.
    selt_collect_hits(objects, pick.world, pick.workarea, std::max(pick.x1, pick.x2), pick.y1, std::min(pick.x1, pick.x2), pick.y2,
                      pick.isArea);
    geoTransformation_t display;
    if (!applGetViewDisplayTransformation(pick.View(), display)) return corners;
    // Contours are read in the display system, so that they can be compared with the coordinates
    // of the pick.
    const geometry::SystemScope there(display);
    // 0 within the range, otherwise the signed distance to its nearer end: for 10 to 20, the value
    // 25 gives 5 and 8 gives -2. For a click the range is a single point.
    const auto gap = [](double value, double a, double b) { return value - std::clamp(value, std::min(a, b), std::max(a, b)); };
    for (seltHit_t hit : objects) {
        const std::vector<db_corner_s> contour = models().GetContour(hit.id, false);
        // An object without a contour keeps its hit unchanged; isCorner decides about it later.
        if (contour.empty()) corners.Add(hit);
        for (hit.sub = 1; const db_corner_s& corner : contour) {
            hit.distance = std::hypot(gap(corner.p.x, pick.x1, pick.x2), gap(corner.p.y, pick.y1, pick.y2));
            // In a rectangle a corner must lie inside, for a click within the tolerance of the
            // hit. The sub id goes up for corners that fail, too, so it stays the position in the
            // contour.
            if (hit.distance <= (pick.isArea ? 0 : hit.tolerance)) corners.Add(hit);
            ++hit.sub;
        }
    }
    return corners;
}

// Zoomed out, several corners of a part lie under the pointer. The nearest to it is meant, as it was drawn or as one sees it, not the one
// in front.
seltHit_t nearestLike(const seltHit_t& first, const seltHitList_c& hits, const Pick_s& pick) {
    // In a 2-D view there is no ray, and the distance found in the drawing decides alone.
    const GlWindowRow* window = selt_is_3d_view(pick.world) ? glSelectWindowRow(pick.View()) : nullptr;
    const auto ray = window ? glGetPointerRay(*window) : std::nullopt;
    // The pointer's ray is compared with the contour, so both must be in the global system.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<db_corner_s> contour = models().GetContour(first.id, false);
    const auto away = [&](const seltHit_t& hit) {
        const size_t corner = size_t(hit.sub) - 1;
        return ray && corner < contour.size()
                   ? std::min(hit.distance, geometry::Length(geometry::Cross(contour[corner].p - ray->origin, ray->direction)))
                   : hit.distance;
    };
    seltHit_t nearest = first;
    // Another corner must be nearer by more than 1, so near ties stay with the earlier hit:
    // against 5, a distance of 4.5 loses and 3.9 wins.
    for (const seltHit_t& hit : hits)
        if (hit.id == first.id && isCorner(hit, false) && away(hit) < away(nearest) - 1) nearest = hit;
    return nearest;
}

void io_pick_members(const Pick_s& pick, ioPickedObjects_t& picked) {
    std::vector<int> kinds;
    sel_add_part_like_types(kinds);
    selt_set_pick_types(kinds);
    seltHitList_c hits;
    if (selt_is_3d_view(pick.world))
        selt_collect_hits(hits, pick.world, pick.workarea, pick.x1, pick.y1, pick.x2, pick.y2, pick.isArea);
    else
        hits = cornersIn2dView(pick);
    // A click stops at the first corner, so the best hits have to come first.
    hits.Sort();
    for (const seltHit_t& found : hits) {
        if (!isCorner(found, pick.isArea)) continue;
        const seltHit_t hit = pick.isArea ? found : nearestLike(found, hits, pick);
        append(picked, hit);
        // These hits are collected rather than picked through Pick_s::Hits, so the hit action is
        // called here for each one taken.
        if (const seltHitAction_t action = selt_get_hit_action(); action && pick.event != FNK_EVENT_ROLLOVER) action(hit);
        if (!pick.isArea) break;
    }
    ziv_w_flush();
}

// --- Faces: the nearest one

void io_pick_face(const Pick_s& pick, ioPickedObjects_t& picked) {
    if (pick.event == FNK_EVENT_ROLLOVER) return;  // current_face.h shows it
    int face = 0;
    // A plane that was already picked in the 3-D view answers at once. Only if face stays 0 is a
    // line of sight sent.
    if (selt_is_3d_view(pick.world) && !pick.isArea) glTakePickedPlane(face);
    if (const auto ray = face ? std::nullopt : lineOfSight(pick)) {
        // Unlike partAt, this ends tracking that is already on, so the search starts afresh.
        if (models().IsFaceTracking()) models().ResetFaceTracking();
        const int view = pick.View();
        // The world of the view is made current before the line is converted and the faces are
        // searched.
        if (view != wrld_get_current_world()) wrld_set_current_world(view);
        model::FacePolygon_s polygon;
        face = models().FindFace(
            geometry::ToLocal(ray->from), geometry::DirectionToLocal(ray->direction), 0,
            [view](int part) { return glShowsFacesOf(part, view); }, polygon);
    }
    if (face) append(picked, {{face, 0, 0}});
}

// --- Where it was

Vector_c io_drawing_pick_point(const Pick_s& pick) {
    // In 3-D the last tolerated point is the answer. The screen coordinates count only in flat
    // views.
    if (selt_is_3d_view(pick.world)) return glGetLastToleratedPoint();
    Vector_c point{pick.x1, pick.y1, 0};
    if (!applIsDrawingViewIndex(pick.View())) {
        pio_project_screen_point(pick.world, pick.workarea, pick.x1, pick.y1, point);
        return point;
    }
    // The scope makes the picked view the one to which the two conversions below refer, from sheet
    // to group and then out of the projection.
    const drawings::ViewScope view(pick.View());
    return drawings::Drawings_i::Get()->UnprojectPoint(drawings::Drawings_i::Get()->SheetToGroup(point));
}

}  // namespace

bool io_pick_objects(std::span<const int> types, const char* world, const char* workarea, int points, double x1, double y1, double x2,
                     double y2, int event, ioPickedObjects_t& picked) {
    // First of all, so that the early return leaves no result of an earlier pick behind.
    picked = {};
    if (!world || !workarea) return false;
    kit_daw_setcurrentworld(world);
    const bool isArea = points >= 2;
    // For a click x2 and y2 are not read.
    const Pick_s pick{world, workarea, x1, y1, isArea ? x2 : x1, isArea ? y2 : y1, isArea, event};
    const seltPickStateScope_c restored;
    // Corners and faces are served only when asked for alone; a list of IO_FACE and DB_PART goes
    // the way of objects.
    const int onlyType = types.size() == 1 ? types[0] : 0;
    if (onlyType == IO_POLYGON_CORNER)
        io_pick_members(pick, picked);
    else if (onlyType == IO_FACE)
        io_pick_face(pick, picked);
    else
        io_pick_objects_of_types(types, pick, picked);
    if (!picked.ids.empty()) picked.point = io_drawing_pick_point(pick);
    return !picked.ids.empty();
}

// A negative value is stored but works like 0, as isCorner tests for more than 0.
bool io_set_pick_object_filter(int object) { return (onlyCornersOf = object) > 0; }

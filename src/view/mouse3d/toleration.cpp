/*
 * Turns the pointer's place in a 3-D view into a point of the model and keeps what was found for
 * later questions. A pick clears the list of hits, runs the kit over a region and lets a listener
 * append rows, either for a point or for a rectangle. The point then comes from the closest hit,
 * else from the snap plane, else from the ray alone, and the running command may still move it.
 * The last point, the tolerance, the covering faces and the reference edges are file-wide state
 * that later calls overwrite, so ask for them before tolerating again.
 */
#include "view/mouse3d/toleration.h"

#include <map>
#include <numbers>
#include <set>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "commands/cursors.h"
#include "fundora/text.h"
#include "lumora/renderers.h"
#include "view/dgl/snap_symbols.h"
#include "view/kit/dzx_symbols.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/clipped_lines.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/scene_hits.h"
#include "view/mouse3d/view_events.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/view_switches.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/windows/interaction.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

using geometry::Dot, geometry::Length;

namespace {

constexpr double nearReach = 50, farReach = 1000;  // in perspective: how far from the ray things are looked for at most

// lastView is the view that glRepeatSnapToleration tolerates again. lastPoint is also the way back
// from the running command, which can replace it through glSetLastToleratedPoint.
int lastView = 0, lastStatus = GL_ON_RAY;
Vector_c lastPoint, pickedPoint;
std::optional<Vector_c> referencePoint;
std::optional<std::array<Vector_c, 2>> pointPair;
int snapSymbol = 0;
bool redrawsSnapSymbol = false, showsStatus = false;
// 0 stands for a rectangle: glGetWorldPickTolerance then returns 0 without looking for a window or
// a camera.
double worldTolerance = 100;
std::map<int, std::vector<glToleratedEdges_t>> toleratedEdges;

// Faces beyond this number aren't kept, so glIsCovered can answer false for a point that only one
// of those hides.
constexpr size_t mostCovering = 2000;  // zoomed far out, a whole plant lies below the pointer
struct Covers_s {                      // the opaque faces at the pointer
    std::vector<std::array<Vector_c, 3>> faces;
    glPickRegion_t clipPlanes;
    glRay_t ray;
    std::optional<Vector_c> eye;  // in perspective
} covers;

// Made from {}, it reads the crossing switch at that moment, so a change of the switch takes
// effect with the next toleration.
struct Rules_s {
    bool isCrossing = glCrossingSelectionOn();
    bool withTransparentFaces = false;
};

void append(const glSceneHit_t& object, const glPickHit_t& hit) {
    object.isGridLine ? glAppendPointRowHit(hit) : glAppendObjectRowHit(hit);
}

// Through a translucent part one picks what is behind it, but not through a bar or the cone of a connection.
bool isPickedWhenTranslucent(const glSceneHit_t& object) { return object.isBar || glIsLibraryLayerType(object.record.layerType); }

// ---- Under the pointer: of each object of the kit its best edge and its best face

class PointHits_c : public glPickListener_i {
public:
    // Besides its own members the constructor resets the shared covers, before the kit reports
    // anything, so that glIsCovered doesn't mix the faces of two picks.
    PointHits_c(const GlWindowRow& window, const glRay_t& ray, const Rules_s& rules) : window(window), ray(ray), rules(rules) {
        Vector_c point, normal;
        // The normals are turned round, so that a negative distance from a plane means cut away.
        // Offer and glIsCovered both rely on this sign.
        for (const int plane : glGetClipPlanes(window.ViewNum))
            if (glGetClipPlane(window.ViewNum, plane, point, normal)) clipPlanes.push_back(glPlaneThrough(point, -normal));
        const auto camera = glGetCamera(window);
        covers = {{}, clipPlanes, ray, {}};
        if (camera && camera->projection == GL_PERSPECTIVE) covers.eye = camera->eye;
    }

    // Starts a new object and drops the candidates of the one before. The callbacks below
    // dereference object unchecked, so they must not run for an object whose box was answered with
    // nonzero.
    int OnBox(const DxHit_s& hit, const Vector_c&, const Vector_c&) override {
        object = glFindSceneObjectRow(window, hit);
        edge = face = rim = std::nullopt;
        return !object;
    }

    int OnSegment(const DxHit_s&, const Vector_c& a, const Vector_c& b, int) override {
        // Invisible edges are left out only while the view has no clip planes; with planes they
        // are offered as well.
        if (glTransparencyClass(object->edgeOpacity) != GL_INVISIBLE || !clipPlanes.empty()) Offer(edge, glApproachSegment(ray, a, b));
        return 0;
    }

    int OnTriangle(const DxHit_s&, const Vector_c (&corners)[3]) override {
        const int transparency = glTransparencyClass(object->faceOpacity);
        if (transparency == GL_INVISIBLE ||
            (transparency == GL_TRANSPARENT && !isPickedWhenTranslucent(*object) && !rules.withTransparentFaces))
            return 0;
        auto met = glIntersectTriangle(ray, corners, object->isBar);
        if (transparency == GL_OPAQUE && !object->record.isShadow && glIsObjectLayerType(object->record.layerType)) {
            // Kept even if the ray misses the triangle, because glIsCovered later asks about
            // points beside the pointer, not only on the ray.
            if (covers.faces.size() < mostCovering) covers.faces.push_back({corners[0], corners[1], corners[2]});
            // Only for a triangle that the ray misses: rim keeps the nearest of all its sides, so
            // that a body can still be caught just outside its outline. OnObject uses it when
            // there is neither an edge nor a face.
            for (int i = 0; i < 3 && !met; ++i)
                if (const auto side = glApproachSegment(ray, corners[i], corners[(i + 1) % 3]);
                    side && (!rim || side->distance < rim->distance))
                    rim = side;
        }
        // A face turned away from the viewer counts only if it is two-sided or if clip planes
        // exist, since a cut can open the view to the inside of a body.
        if (!met || (Dot(met->normal, ray.direction) > 0 && !object->isTwoSided && clipPlanes.empty())) return 0;
        // All faces get the same distance, so two faces of one object can differ only in depth
        // when Offer compares them.
        met->distance = worldTolerance;
        Offer(face, met);
        return 0;
    }

    // The object is complete here. It can give two rows, one for its edge and one for its face,
    // each with the transparency of that part.
    int OnObject(const DxHit_s&) override {
        if (edge) Record(GL_HIT_EDGE, *edge, object->edgeOpacity);
        if (face) Record(GL_HIT_FACE, *face, object->faceOpacity);
        if (!edge && !face && rim) Record(GL_HIT_EDGE, *rim, object->faceOpacity);  // a body that is drawn without lines
        return 0;
    }

private:
    void Offer(std::optional<glApproach_t>& best, const std::optional<glApproach_t>& met) const {
        // On a tie the earlier candidate stays. A better one must still lie in front of the ray's
        // origin and within the clip planes, with 0.001 of slack for points on a plane itself; if
        // it fails, the former best is kept.
        if (!met || (best && glPickHitCompare(met->depth, best->depth, met->distance, best->distance) >= 0)) return;
        const auto cutsAway = [&](const DxPlane_s& plane) { return glDistanceFromPlane(plane, met->point) < -0.001; };
        if (!glIsBehindRayOrigin(ray, met->point) && std::ranges::none_of(clipPlanes, cutsAway)) best = met;
    }

    void Record(int kind, const glApproach_t& met, float opacity) const {
        glPickHit_t hit = object->record;
        hit.kind = kind;
        hit.distance = met.distance;
        hit.depth = met.depth;
        hit.point = met.point;
        hit.normal = met.normal;
        hit.transparency = glTransparencyClass(opacity);
        hit.fromMiddle = FromMiddle(hit);
        append(*object, hit);
    }

    // How far the ray passes from the position of a symbol; 0 for other layers, or if the kit
    // can't give the position.
    double FromMiddle(const glPickHit_t& hit) const {
        Vector_c metres;
        if (!glIsSymbolLayerType(hit.layerType) || dzx_symbolinstancegetposition(glGetCurrentGlWorld(), hit.glLayer, hit.glId, &metres))
            return 0;
        // With a direction of length 1 the cross product is as long as the distance from the ray:
        // an offset of (3, 4, 10) from a ray along z gives (4, -3, 0), thus 5.
        return Length(geometry::Cross(glFromKit(metres) - ray.origin, ray.direction));
    }

    const GlWindowRow& window;
    const glRay_t ray;
    const Rules_s rules;
    glPickRegion_t clipPlanes;
    std::optional<glSceneHit_t> object;
    std::optional<glApproach_t> edge, face, rim;
};

// False means that the pick couldn't be carried out. A pick that meets nothing returns true with
// an empty list, and the callers then go on to the snap plane.
bool pickAtPointer(const GlWindowRow& window, const glRay_t& ray, double reach, const Rules_s& rules) {
    glClearPickHits();
    const glPickRegion_t region = glBuildPointPickRegion(window, ray, reach);
    PointHits_c hits(window, ray, rules);
    constexpr int all = glKitPicker_c::Boxes | glKitPicker_c::Segments | glKitPicker_c::Triangles | glKitPicker_c::Objects;
    if (region.empty() || !glGetKitPicker().Run(window, region, all, hits)) return false;
    if (const auto exact = glGetExactPick()) glKeepPickHitsNear(*exact);
    return true;
}

// ---- In a rectangle

class AreaHits_c : public glPickListener_i {
public:
    AreaHits_c(const GlWindowRow& window, const glRay_t& ray, bool isEnclosing) : window(window), ray(ray), isEnclosing(isEnclosing) {}

    // A nonzero answer leaves out unknown objects and those with neither a visible face nor a
    // visible edge; the larger opacity decides.
    int OnBox(const DxHit_s& hit, const Vector_c& origin, const Vector_c& size) override {
        object = glFindSceneObjectRow(window, hit);
        if (!object || glTransparencyClass(std::max(object->faceOpacity, object->edgeOpacity)) == GL_INVISIBLE) return 1;
        // The middle of the box stands for the object: origin (0, 0, 0) and size (2000, 400, 300)
        // give (1000, 200, 150). Its depth is measured along the ray.
        object->record.point = origin + size / 2;
        object->record.depth = Dot(object->record.point - ray.origin, ray.direction);
        hasEdge = false;
        return 0;
    }

    int OnSegment(const DxHit_s&, const Vector_c&, const Vector_c&, int) override {
        hasEdge = true;
        return 0;
    }

    // While enclosing, an object without the flag isn't found, and if it is a body its id and sub
    // are noted, so that Record also leaves out its other parts.
    int OnObject(const DxHit_s& hit) override {
        const glPickHit_t& record = object->record;
        const bool isBody = record.subSub == 0 && glIsObjectLayerType(record.layerType);
        if (isEnclosing && !hit.flag) {
            isBody&& reachingOut.emplace(record.id, record.sub).second;
            return 0;
        }
        // A see-through object needs an edge in the rectangle; its faces alone don't select it.
        // Bars and library layers are exempt, as they are under the pointer.
        const bool isSeenThrough = !isPickedWhenTranslucent(*object) && glTransparencyClass(object->faceOpacity) != GL_OPAQUE;
        if ((hasEdge || !isSeenThrough) && !glIsBehindRayOrigin(ray, record.point)) found.push_back(*object);
        return 0;
    }

    // Runs only after the kit has reported everything, because a body that reaches out can come
    // later than its cut faces or lines.
    void Record() const {  // a cut face or a line that lies inside doesn't bring in a body that doesn't
        for (const glSceneHit_t& each : found)
            if (!reachingOut.contains({each.record.id, each.record.sub})) append(each, each.record);
    }

private:
    const GlWindowRow& window;
    const glRay_t ray;
    const bool isEnclosing;
    std::optional<glSceneHit_t> object;
    bool hasEdge = false;
    std::vector<glSceneHit_t> found;
    std::set<std::pair<int, int>> reachingOut;
};

bool pickInArea(const GlWindowRow& window, const glRay_t& ray, const Rules_s& rules) {
    glClearPickHits();
    worldTolerance = 0;
    int corners[4];
    if (!glGetAreaCorners(corners)) return false;
    const auto [x1, y1, x2, y2] = corners;
    // The half added to each corner moves it from the edge of a pixel to its middle.
    const glPickRegion_t region = glBuildAreaPickRegion(window, x1 + 0.5, y1 + 0.5, x2 + 0.5, y2 + 0.5);
    // The order of the corners chooses the mode: x from 100 to 300 takes only what is enclosed, x
    // from 300 to 100 also what is crossed. The crossing rule overrides the first case.
    AreaHits_c hits(window, ray, x1 <= x2 && !rules.isCrossing);
    if (region.empty() ||
        !glGetKitPicker().Run(window, region, glKitPicker_c::Boxes | glKitPicker_c::Segments | glKitPicker_c::Objects, hits))
        return false;
    hits.Record();
    return true;
}

// ---- From the hits to a point

glToleration_t resolve(const GlWindowRow& window, const glRay_t& ray) {
    glToleration_t found;
    if (glGetClosestPickHit(found.point, &found.normal)) {
        found.status = GL_ON_OBJECT;
    } else if (glIntersectSnapPlane(window.ViewNum, ray.origin, ray.direction, found.point)) {
        found.status = GL_ON_PLANE;
    } else {
        const Vector_c eye = glGetCamera(window).value_or(glCamera_t()).eye;
        found.point = ray.At(Length(eye) > 10000 && Dot(ray.direction, eye) > 0 ? Length(eye) / 2 : 10000);
    }
    found.unsnapped = found.point;
    return found;
}

void store(const glToleration_t& found) {
    lastPoint = found.point;
    lastStatus = found.status;
}

// The running command snaps the point, and leaves the result as the last tolerated one.
void TolerateFunctionCB(int view, glToleration_t& found) {
    acmd_event_t event = glMakeViewEvent(view, glIsStateActive() ? FNK_EVENT_MOVE : FNK_EVENT_SELECT, found.point);
    acmd_handle_tolerated_event(event.Get());
    found.point = lastPoint;
}

// None if the pointer has no ray in this window or the pick fails; lastPoint and lastStatus then
// stay as they were, but lastView has already changed.
std::optional<glToleration_t> tolerateSnapPoint(const GlWindowRow& window, const Rules_s& rules) {
    lastView = window.ViewNum;
    const auto ray = glGetPointerRay(window);
    glClearToleratedEdges();
    const bool isArea = glIsAreaSelectionActive();
    if (!ray || !(isArea ? pickInArea(window, *ray, rules) : pickAtPointer(window, *ray, farReach, rules))) return {};
    if (!isArea && glPickHitsHaveType88()) glCollectToleratedEdges(window);
    // While the button is held the hits above are renewed, but the point stays that of the last
    // toleration and the command isn't asked again.
    if (glIsButton1Down() && !glIsDragActive()) return glToleration_t{lastPoint, lastPoint, {}, lastStatus};
    glToleration_t found = resolve(window, *ray);
    // Must come before the command is called: if it sets no point of its own, TolerateFunctionCB
    // reads back this one, not that of an earlier move.
    store(found);
    TolerateFunctionCB(lastView, found);
    return found;
}

// While the button is down the hits are those of the press; a rectangle is looked into once, when it is finished.
std::optional<glToleration_t> tolerateAfterMove() {
    const GlWindowRow* window = glFindPointerWindow();
    const bool isHeld = glIsButton1Down() && !glIsDragActive() && glGetInteractionState() != GL_STATE_DRAGGING_HANDLE;
    return window && !isHeld ? glTolerateSnapPoint(*window) : std::nullopt;
}

int glShowMouseToleratePointCB() {
    int isChecked = 0;
    kit_dam_getcheckvalue("glShowMouseToleratePoint", &isChecked);
    showsStatus = isChecked;
    return 0;
}

}  // namespace

DA_CALLBACK(glShowMouseToleratePointCB);

std::optional<glToleration_t> glTolerateSnapPoint(const GlWindowRow& window) { return tolerateSnapPoint(window, {}); }

bool glRepeatSnapToleration(bool isCrossing, bool withTransparentFaces) {
    // Fails as long as no window belongs to lastView, for instance when nothing has been tolerated
    // yet and no view has the number 0.
    const GlWindowRow* window = glSelectWindowRow(lastView);
    return window && tolerateSnapPoint(*window, {isCrossing || glCrossingSelectionOn(), withTransparentFaces});
}

int glTolerateSnapPointShow(int, int) {
    const auto found = tolerateAfterMove();
    // The toleration has just set lastView, so this is the window under the pointer. The order
    // matters: looked up earlier, it would be that of the previous move.
    const GlWindowRow* window = glSelectWindowRow(lastView);
    if (!found || !window) return 0;
    if (glIsStateActive() || glIsDragActive()) glDrawPickCursor(*window, found->point);
    if (const auto& [p, n] = std::tie(found->point, found->normal); showsStatus)
        kit_daf_setstatusbartext(
            "main_frame", "status_text_1",
            tools::FormatText("p=(%.2lf, %.2lf, %.2lf) n=(%.2lf, %.2lf, %.2lf)", p.x, p.y, p.z, n.x, n.y, n.z).c_str());
    return 1;
}

int glTolerateSnapPointNotify(int, int) {
    const auto found = tolerateAfterMove();
    const GlWindowRow* window = glSelectWindowRow(lastView);
    if (!found || !window) return 0;
    glDrawFreeCursor(*window, found->point);
    return 1;
}

// Without isStored the last point, status and view stay untouched, but the list of hits and the
// covering faces are replaced all the same.
std::optional<glToleration_t> glTolerateViewPoint(const GlWindowRow& window, bool isStored) {
    const auto ray = glGetPointerRay(window);
    const auto camera = glGetCamera(window);
    if (!ray || !camera || !pickAtPointer(window, *ray, nearReach, {})) return {};
    // In perspective the search starts within 50 of the ray and widens to 1000 only if that finds
    // nothing. The second pick clears the list first, so its hits replace those of the first.
    if (Vector_c point; camera->projection == GL_PERSPECTIVE && !glGetClosestPickHit(point)) pickAtPointer(window, *ray, farReach, {});
    glToleration_t found = resolve(window, *ray);
    if (!isStored) return found;
    lastView = window.ViewNum;
    store(found);
    if (glGetInteractionState() == GL_STATE_PICKING) TolerateFunctionCB(lastView, found);
    return found;
}

bool glTolerateViewPointById(int view, Vector_c& point) {
    const GlWindowRow* window = glSelectWindowRow(view);
    const auto found = window ? glTolerateViewPoint(*window, false) : std::nullopt;
    if (!found) return false;
    point = found->point;
    return true;
}

bool glIntersectSnapPlane(int view, const Vector_c& origin, const Vector_c& direction, Vector_c& point) {
    constexpr int inWorkPlane = 4;
    geoTransformation_t plane;
    // The setting 4 forces the work plane; otherwise it serves only if the view has no
    // transformation of its own.
    if (diaGetSnapPlane() == inWorkPlane || !wrld_get_view_transformation(view, plane)) wrld_get_work_plane(plane);
    const double rise = geometry::TransformDirection(plane.toLocal, direction).z;
    // A ray almost parallel to the plane has no usable intersection. This also keeps the division
    // below from a divisor of zero.
    if (std::abs(rise) <= 1e-6 * Length(direction)) return false;
    // In the plane's own system its z is 0, so the way is the height divided by the descent: from
    // z = 3000 with a rise of -0.5 it is 6000. Without perspective a negative way is accepted,
    // too.
    const double way = -geometry::TransformPoint(plane.toLocal, origin).z / rise;
    const GlWindowRow* window = glSelectWindowRow(view);
    if (way < 0 && window && glGetCamera(*window).value_or(glCamera_t()).projection == GL_PERSPECTIVE) return false;  // above the horizon
    point = origin + direction * way;
    return true;
}

// Looks back from the point to the eye, or against the ray when there is no perspective. A face
// counts only if it lies farther than by from the point, nearer than the eye, and isn't cut away
// where it is met.
bool glIsCovered(const Vector_c& point, double by) {
    const Vector_c toEye = covers.eye ? *covers.eye - point : -covers.ray.direction;
    const double far = covers.eye ? Length(toEye) : INFINITY;
    const glRay_t back{point, geometry::Normalised(toEye)};
    const auto covering = std::ranges::find_if(covers.faces, [&](const auto& face) {
        const auto met = glIntersectTriangle(back, {face[0], face[1], face[2]}, false);
        return met && met->depth > by && met->depth < far &&
               std::ranges::none_of(covers.clipPlanes, [&](const DxPlane_s& plane) { return glDistanceFromPlane(plane, met->point) < 0; });
    });
    if (covering == covers.faces.end()) return false;
    std::swap(*covering, covers.faces.front());  // it mostly covers the next point, too
    return true;
}

void glSetLastToleratedPoint(const Vector_c& point) { lastPoint = point; }
Vector_c glGetLastToleratedPoint() { return lastPoint; }
int glGetLastTolerationStatus() { return lastStatus; }

double glGetWorldPickTolerance(const Vector_c* point) {
    const GlWindowRow* window = point && worldTolerance != 0 ? glSelectWindowRow(wrld_get_current_world()) : nullptr;
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera || camera->projection != GL_PERSPECTIVE) return worldTolerance;
    // In perspective the tolerance is an angle in degrees and grows with the distance from the
    // eye: 0.5 degrees at 5000 is about 44.
    return geometry::Distance(*point, camera->eye) * std::tan(glComputePerspectivePickAngle(*window) * std::numbers::pi / 180);
}

void glSetWorldPickTolerance(double tolerance) { worldTolerance = tolerance; }

// ---- What snapping has found

void glSetSnappingReferencePoint(const Vector_c* point, bool isSet) {
    referencePoint = point && isSet ? std::optional(*point) : std::nullopt;
}

// Points into the file's own state, so what it shows changes with the next
// glSetSnappingReferencePoint; copy it to keep it.
const Vector_c* glGetSnappingReferencePoint() { return referencePoint ? &*referencePoint : nullptr; }
void glSetPickedPoint(const Vector_c& point) { pickedPoint = point; }
Vector_c glGetPickedPoint() { return pickedPoint; }
// A pointer that isn't null must lead to two points in a row; both are copied.
void glSetPickPointPair(const Vector_c* two) { pointPair = two ? std::optional(std::array{two[0], two[1]}) : std::nullopt; }
bool glGetPickPointPair(Vector_c (&points)[2]) {
    if (!pointPair) return false;
    std::ranges::copy(*pointPair, points);
    return true;
}
void glSetSnapSymbolRedraw(bool on) { redrawsSnapSymbol = on; }
int glGetSnapSymbolId() { return snapSymbol; }

void glDrawSnapSymbol(int symbol) {
    // A request for a redraw serves for one call and is used up even if the display of symbols is
    // off.
    if (std::exchange(redrawsSnapSymbol, false) && IsSnapSymbolDisplayOn())
        dglDrawSnapSymbol(symbol, pickedPoint, glGetSnappingReferencePoint(), wrld_get_current_world());
    snapSymbol = symbol;
}

// ---- Reference objects

std::span<const glToleratedEdges_t> glGetToleratedEdges(int id) {
    // An id without edges gives an empty span. A span that was handed out ends with the next
    // clearing or collecting.
    const auto found = toleratedEdges.find(id);
    return found == toleratedEdges.end() ? std::span<const glToleratedEdges_t>() : found->second;
}

void glCollectToleratedEdges(const GlWindowRow& window) {
    toleratedEdges.clear();
    // One id can occur with several subs, so each clipped object adds an entry instead of
    // replacing the former.
    for (glClippedObject_t& object : glFetchClippedLines(window, 5))
        toleratedEdges[object.id].push_back({object.sub, std::move(object.lines), std::move(object.triangles)});
}

void glClearToleratedEdges() { toleratedEdges.clear(); }

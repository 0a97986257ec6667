/*
 * Answers what lies under the pointer with sorted lists of objects, lines and faces, and with snap
 * points. The caller sets the event and the request, then calls Pick(); until then the getters
 * return null. Pick() lets the kit call back with boxes, segments and triangles, and keeps in a
 * table the best line and the best face of each id and sub. From the finished table come the
 * nearest opaque face, the lists, and last the snap points, which need both the table and the
 * objects. Positions are global, except while snap points are sought in the view's display system.
 */
#include "view/mouse3d/picker.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "lumora/renderers.h"
#include "view/dgl/temporary_graphics.h"
#include "view/libio/pick_position.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/scene_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/hit_lists.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/view_table.h"

namespace {

int compare(const glPickerRow_t& a, const glPickerRow_t& b) { return glPickHitCompare(a.depth, b.depth, a.distance, b.distance); }

void insertInOrder(glPickerRows_t& rows, const glPickerRow_t& row) {  // of equal ones the first stays
    // An equal row stops the search as well and is then not inserted, so rows that tie in both
    // depth and distance appear once.
    const auto place = std::ranges::find_if(rows, [&](const glPickerRow_t& other) { return compare(row, other) <= 0; });
    if (place == rows.end() || compare(row, *place) < 0) rows.insert(place, row);
}

// Only temporary pickable objects may have a negative id: -12 passes for them and fails for other
// types, while 10 fails for both.
bool isAccepted(const glPickHit_t& hit) {
    const bool isObject = hit.type == DGL_TEMPORARY_PICKABLE ? std::abs(hit.id) >= 11 : hit.type != DGL_TEMPORARY && hit.id >= 11;
    return isObject && hit.sub != 1000 && !((hit.type == SEL_PART || hit.type == SEL_PART_INSIDE) && glIsContainerLayerType(hit.layerType));
}

class glPicker_ci final : public glPicker_c, private glPickListener_i {
public:
    void SetPickData(const glPickerData& data) override {
        event = data;
        isValid = false;
    }
    void SetRequest(const glPickRequest_t& wanted) override {
        request = wanted;
        isValid = false;
    }
    // Needs no upper limit, since the index is used modulo the number of points. A negative one
    // would become a huge unsigned number there. The results stay valid; the new index counts from
    // the next Pick().
    void SetSnapIndex(int index) override { snaps.index = std::max(index, 0); }
    bool ResetSnapOverride() override {
        diaClearSnapOverride();
        return true;
    }

    // Returns false for a kit that hasn't looked, yet the results are then valid and empty, unless
    // the request itself was empty: that leaves them invalid.
    bool Pick() override {
        if (request.IsEmpty()) return false;
        table.clear();
        objects.clear();
        lines.clear();
        faces.clear();
        snaps.points.clear();
        hasReferenceObject = false;
        window = glSelectWindowRow(event.view);
        const bool hasRun = window && RunKit();
        // Must follow the kit's run and precede the loop, because IsUncovered() compares with the
        // cover. The cover points into the table, which therefore must not change until the pick
        // is over.
        FindCover();
        for (const auto& [key, row] : table) {
            if (IsBestOfObject(row)) insertInOrder(objects, row);
            // A cover hides only lines here; faces behind it stay in their list, and objects in
            // theirs.
            if (row.isFace || IsUncovered(row)) insertInOrder(row.isFace ? faces : lines, row);
        }
        if (window && request.SnapPoints > 0) Snap();
        isValid = true;
        return hasRun;
    }

    // This and the other getters point into the picker's own members, which the next Pick()
    // overwrites. Without hits a list is empty but not null, whereas a nearest row is null.
    const glSnapPoints_t* GetSnapPoints() const override { return isValid && request.SnapPoints > 0 ? &snaps : nullptr; }
    const glPickerRow_t* GetNearestObjectHit() const override { return Nearest(objects, WantsObjects()); }
    const glPickerRows_t* GetObjectHits() const override { return All(objects, request.AllObjects); }
    const glPickerRow_t* GetNearestLineHit() const override { return Nearest(lines, WantsLines()); }
    const glPickerRows_t* GetLineHits() const override { return All(lines, request.AllLines); }
    const glPickerRow_t* GetNearestFaceHit() const override { return Nearest(faces, WantsFaces()); }
    const glPickerRows_t* GetFaceHits() const override { return All(faces, request.AllFaces); }

private:
    // Snap points count as well, because Snap() falls back on the nearest object.
    bool WantsObjects() const { return request.NearestObject + request.AllObjects + request.SnapPoints > 0; }
    bool WantsLines() const { return request.NearestLine + request.AllLines > 0; }
    bool WantsFaces() const { return request.NearestFace + request.AllFaces > 0; }
    const glPickerRows_t* All(const glPickerRows_t& rows, int listeners) const { return isValid && listeners > 0 ? &rows : nullptr; }
    const glPickerRow_t* Nearest(const glPickerRows_t& rows, bool isWanted) const {
        return isValid && isWanted && !rows.empty() ? &rows.front() : nullptr;
    }
    // Of length 1, since depths are dot products with the direction.
    glRay_t Ray() const { return {event.point, geometry::Normalised(event.direction)}; }

    // ---- Asking the kit

    bool RunKit() {
        // The argument is read before the call, so the tolerance left by earlier work limits the
        // volume in perspective. The call then sets a new one, which the next line reads; swapping
        // the two lines would keep the old value.
        const glPickRegion_t region = glBuildPointPickRegion(*window, Ray(), glGetWorldPickTolerance());
        tolerance = glGetWorldPickTolerance();
        int wanted = glKitPicker_c::Boxes;
        if (WantsObjects() || WantsLines()) wanted |= glKitPicker_c::Segments;
        // Opaque snapping needs faces even if only lines are wanted: without them FindCover()
        // would find nothing that hides.
        if (WantsObjects() || WantsFaces() || glIsOpaqueSnapEnabled()) wanted |= glKitPicker_c::Triangles;
        return !region.empty() && glGetKitPicker().Run(*window, region, wanted, *this);
    }

    // Sets the object to which the segments and triangles that follow belong. The callbacks below
    // use it unchecked, so they must not be reached after a box without an object. The answer is
    // nonzero for what is not to be picked.
    int OnBox(const DxHit_s& hit, const Vector_c&, const Vector_c&) override {
        object = glFindSceneObjectRow(*window, hit);
        return !object || !isAccepted(object->record);
    }

    int OnSegment(const DxHit_s& hit, const Vector_c& a, const Vector_c& b, int) override {
        if (const auto met = glApproachSegment(Ray(), a, b))
            Offer({0, 0, 0, hit.index, false, met->distance, met->depth, Ray().At(met->depth), {}, {a, b, {}}, GL_OPAQUE});
        return 0;
    }

    int OnTriangle(const DxHit_s& hit, const Vector_c (&p)[3]) override {
        // A face gets the whole tolerance as its distance, so that at equal depth a line nearer to
        // the ray wins: with a tolerance of 10, an edge 3 away beats its face. Grid lines are
        // picked by their segments alone.
        if (const auto met = object->isGridLine ? std::nullopt : glIntersectTriangle(Ray(), p, object->isBar))
            Offer({0,
                   0,
                   0,
                   hit.index,
                   true,
                   tolerance,
                   met->depth,
                   met->point,
                   met->normal,
                   {p[0], p[1], p[2]},
                   glTransparencyClass(object->faceOpacity)});
        return 0;
    }

    void Offer(glPickerRow_t row) {
        row.id = object->record.id;
        row.sub = object->record.sub;
        row.type = object->record.type;
        hasReferenceObject |= row.type == SEL_REFERENCE;
        // A new row is compared with itself and stays; a known one gives way only to a better one,
        // so on a tie the first remains.
        glPickerRow_t& known = table.try_emplace({row.id, row.sub, row.isFace}, row).first->second;
        if (compare(known, row) > 0) known = row;
    }

    // ---- From the table to the results

    bool IsBestOfObject(const glPickerRow_t& row) const {  // on a tie its line
        const auto other = table.find({row.id, row.sub, !row.isFace});
        // Exactly one of an object's two rows passes: the face only if it compares as -1, the line
        // also at 0.
        return other == table.end() || compare(row, other->second) < (row.isFace ? 0 : 1);
    }

    void FindCover() {
        cover = nullptr;
        for (const auto& [key, row] : table)
            if (glIsOpaqueSnapEnabled() && row.isFace && row.transparency == GL_OPAQUE && (!cover || row.depth < cover->depth))
                cover = &row;
    }

    // An object's own face doesn't hide its lines. With a cover of id 20 at depth 500, a line at
    // 700 is dropped if its id is 31 and kept if it is 20.
    bool IsUncovered(const glPickerRow_t& row) const { return !cover || row.depth <= cover->depth || row.id == cover->id; }

    void Snap() {
        const diaSnapSettings_t settings = diaGetSnapSettings();
        // An override that isn't 0 replaces the toolbar altogether: a kind missing from it is off,
        // even if its button is on.
        const auto isOn = [&](int ofToolbar, uint32_t kind) { return settings.override ? settings.override & kind : ofToolbar; };
        Vector_c onPlane;
        const bool meetsPlane = glIntersectSnapPlane(event.view, event.point, event.direction, onPlane);
        // Extensions come before objects, because they are sought from the point on the plane even
        // where nothing lies under the pointer. A free point is the last resort; without a plane
        // only an object can give points.
        if (meetsPlane && isOn(settings.extension_tb, GR_HIT_EXTENSION)) {
            SnapToGeometry(onPlane);
        } else if (!objects.empty()) {
            SnapToGeometry(objects.front().point);
        } else if (meetsPlane && isOn(settings.free_tb, GR_HIT_FREE)) {
            glSnapPoint_t& free = snaps.points.emplace_back();
            free.point = onPlane;
            free.HitType = GR_HIT_FREE;
        }
    }

    void SnapToGeometry(const Vector_c& near) {
        geoTransformation_t display;
        if (!applGetViewDisplayTransformation(event.view, display)) return;
        seltHitList_c candidates;
        for (const auto& [key, row] : table)
            if (IsUncovered(row))
                candidates.Add({{row.id, row.sub, row.type}, row.distance, row.depth, tolerance, double(event.x), double(event.y)});
        glSetCursorPoint(near);
        // The edges serve only the search below and are cleared before the early return, so that
        // they don't outlast it when nothing is found.
        if (hasReferenceObject) glCollectToleratedEdges(*window);
        // The search works in the view's display system. The scope must last until the loop below
        // has turned all points back, as ToLocal() and ToGlobal() refer to the current system.
        const geometry::SystemScope scope(display);
        const Vector_c shown = geometry::ToLocal(near);
        snaps.points = io_get_snap_points(candidates, tolerance, {shown.x, shown.y, 0}, shown, objects.empty() ? 0 : objects.front().id,
                                          glGetSnappingReferencePoint(), snaps.index, event.view);
        if (hasReferenceObject) glClearToleratedEdges();
        if (snaps.points.empty()) return;
        for (glSnapPoint_t& snap : snaps.points) {
            snap.point = geometry::ToGlobal(snap.point);
            for (Vector_c& point : std::span(snap.additionalPoints, snap.nAdditionalPoint)) point = geometry::ToGlobal(point);
        }
        // Index 7 of 3 points means point 1.
        const glSnapPoint_t& current = snaps.points[snaps.index % snaps.points.size()];
        // The tolerance at the snap point stays in the world after the pick; unless something else
        // sets it, the next RunKit() starts from it.
        glSetWorldPickTolerance(glGetWorldPickTolerance(&current.point));
        glSetSnapSymbolRedraw(false);
        glDrawSnapSymbol(current.HitType);
    }

    glPickerData event;
    glPickRequest_t request;
    bool isValid = false;
    glPickerRows_t objects, lines, faces;
    glSnapPoints_t snaps;

    // During a pick
    const GlWindowRow* window = nullptr;
    double tolerance = 0;
    std::optional<glSceneHit_t> object;
    std::map<std::tuple<int, int, bool>, glPickerRow_t> table;  // by id, sub and isFace
    const glPickerRow_t* cover = nullptr;                       // the nearest opaque face, where such faces hide
    bool hasReferenceObject = false;
};

}  // namespace

std::unique_ptr<glPicker_c> glCreatePicker() { return std::make_unique<glPicker_ci>(); }

// Whole numbers must match exactly; only the vectors and the tolerance have some play.
bool glPickerData::operator==(const glPickerData& other) const {
    const auto isNear = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.0001; };
    return std::tie(view, projection, x, y, width, height) ==
               std::tie(other.view, other.projection, other.x, other.y, other.width, other.height) &&
           isNear(point, other.point) && isNear(direction, other.direction) && isNear(up, other.up) &&
           std::abs(tolerance - other.tolerance) < 0.0001;
}

std::optional<glPickerData> glBuildPickerData(const GlWindowRow& window) {
    const auto ray = glGetPointerRay(window);
    const auto pointer = glInteractorGetState(window);
    const auto camera = glGetCamera(window);
    if (!ray || !pointer || !camera) return {};
    // Outside perspective this also sets the world's pick tolerance. In perspective the angle is
    // turned from degrees to radians: 0.5 becomes about 0.0087.
    const double tolerance = camera->projection == GL_PERSPECTIVE ? glComputePerspectivePickAngle(window) * std::numbers::pi / 180
                                                                  : glComputeOrthoPickTolerance(window);
    return glPickerData{ray->origin, ray->direction, camera->up,     window.ViewNum,  camera->projection,
                        pointer->x,  pointer->y,     pointer->width, pointer->height, tolerance};
}

// The counts add up, so a kind is sought as long as one listener wants it.
glPickRequest_t& glPickRequest_t::operator+=(const glPickRequest_t& more) {
    NearestObject += more.NearestObject;
    AllObjects += more.AllObjects;
    NearestLine += more.NearestLine;
    AllLines += more.AllLines;
    NearestFace += more.NearestFace;
    AllFaces += more.AllFaces;
    SnapPoints += more.SnapPoints;
    return *this;
}

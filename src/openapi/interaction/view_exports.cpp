/*
 * Serves .NET code that lists, reads, creates, changes and shows model views, and that sets
 * cameras, clip planes, temporary colours and temporary graphics in them. View records name a view
 * by the identifier of its row, while the calls into the open views want a view number, so most
 * operations on an open view translate first and return 0 when it isn't shown. Changes to a view's
 * row go through one path: the row is read, the record is laid over it, and store writes it and
 * refreshes what is on the screen. The exported functions at the end only pass their arguments to
 * the handlers above them.
 */
#include "openapi/interaction/view_exports.h"

#include "base/attributes/attribute_files.h"
#include "corpa/records/beside_model.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_settings.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "groups/applied_representation.h"
#include "openapi/model/list_handlers.h"
#include "plana/drawings.h"
#include "view/dgl/temporary_graphics.h"
#include "view/dgl/temporary_materials.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/clip_planes.h"
#include "view/selection/filters/filter_classes.h"
#include "view/selection/filters/view_filters.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"
#include "view/world/world_views.h"

namespace {

bool isOpen(const applView_t& view) { return view.view_number > 0 && applIsViewOpen(view.view_number); }

int openViewOf(int id) {  // its number; 0: it isn't shown
    applView_t view;
    return id > 0 && models().ReadView(id, view) && isOpen(view) ? view.view_number : 0;
}

// --- Between the record and the view -----------------------------------------------------------------------

void writeSystem(const geoTransformation_t& system, Vector_c (&points)[3]) {
    const geoMatrix4x3_t& m = system.toGlobal;
    const Vector_c corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    for (int i = 0; i < 3; ++i) points[i] = geometry::ToLocal(geometry::TransformPoint(m, corners[i]));
}

// Expects an origin and two directions, so for the same system at (5, 0, 0) the input is (5, 0,
// 0), (1, 0, 0), (0, 1, 0). All nine numbers are checked before any is transformed.
bool readSystem(const Vector_c (&axes)[3], geoTransformation_t& system) {
    return dotAreNumbers({&axes[0].x, 9}) &&
           dotReadSystem(geometry::ToGlobal(axes[0]), geometry::DirectionToGlobal(axes[1]), geometry::DirectionToGlobal(axes[2]), system);
}

geometry::Extrema_c workAreaOf(const applView_t& view) {  // in the current system
    return geometry::TransformBox(geometry::Current().toLocal, {view.box_min, view.box_max});
}

int selectView(dotView_s& record) {
    applView_t view;
    if (record.id < 1 || !models().ReadView(record.id, view)) return 0;
    dotWrite(record.name, view.name);
    dotWrite(record.representation, view.representation);
    dotWrite(record.filter, view.view_filter);
    writeSystem(view.view_system, record.plane);
    writeSystem(view.display_system, record.display);
    const geometry::Extrema_c area = workAreaOf(view);
    record.min = area.min;
    record.max = area.max;
    record.depthUp = view.depth_up;
    record.depthDown = view.depth_down;
    record.isRotated = view.projection == 1 || view.projection == 12;
    record.isPerspective = (view.flags_e & 2) != 0;
    record.is3d = view.view_type;
    record.isShared = view.share;
    return 1;
}

// Lays the record over a view step by step and may fail halfway, so after false the view is partly
// changed and must be dropped, not stored. The record's is3d is only consulted for the projection;
// it never changes the type of the view.
bool readView(const dotView_s& record, applView_t& view) {
    if (!readSystem(record.plane, view.view_system) || !dotAreNumbers({&record.min.x, 6}) || !dotAreNumbers({&record.depthUp, 2}))
        return false;
    if (!record.isRotated)
        view.display_system = view.view_system;
    else if (!readSystem(record.display, view.display_system))
        return false;
    dotReadInto(view.name, record.name);
    dotReadInto(view.representation, record.representation);
    // The box is rewritten only if the caller changed it. Taken to another system and back, a box
    // need not come out the same, so an untouched area would otherwise drift with each
    // modification. The comparison is exact and holds as long as the current system is the one the
    // area was read in.
    if (const geometry::Extrema_c before = workAreaOf(view); record.min != before.min || record.max != before.max) {
        const geometry::Extrema_c area = geometry::TransformBox(geometry::Current().toGlobal, {record.min, record.max});
        view.box_min = area.min;
        view.box_max = area.max;
    }
    view.depth_up = record.depthUp;
    view.depth_down = record.depthDown;
    view.share = record.isShared;
    // A plain view with perspective gets 2 if it is 3D; other plain views get 0.
    if (!record.isRotated) view.projection = record.isPerspective && record.is3d ? 2 : 0;
    // Both bits flip together, and only when the wish differs from the present state, so a view
    // that has exactly one of them set keeps exactly one.
    if (bool(record.isPerspective) != bool(view.flags_e & diaViewPerspective)) view.flags_e ^= diaViewOrthogonal | diaViewPerspective;
    const std::string filter = dotRead(record.filter);
    // A filter that is already set, or none at all, needs no file. Any other name must be loadable
    // as a .VObjGrp file, or the whole record is refused.
    if (filter == view.view_filter || filter.empty()) {
        view.view_filter = filter;
        return true;
    }
    selViewFilter_c rules;
    if (!rules.LoadFromFile(filter, ".VObjGrp")) return false;
    view.view_filter = filter;
    return sel_set_view_filter(view, rules);
}

// --- Operations on views -----------------------------------------------------------------------------------

int store(applView_t& view) {
    if (!applUpdateViewRowAndRedraw(view)) return 0;
    if (isOpen(view)) wrld_modify_view(view);
    diaRefreshViewLists();
    return 1;
}

int insertView(dotView_s& record) {
    if (record.id != 0) return dotRefuse("a new view has no identifier yet");
    // A trial on a throwaway view refuses a bad record before anything has been created that would
    // have to be removed again.
    if (applView_t trial; !readView(record, trial)) return dotRefuse("its plane, its area or its filter is none");
    const int number = applCreateModelView(0);  // with the settings for new views
    applView_t view;
    if (number < 1 || !applGetViewRecord(view, number)) return 0;
    const int id = view.id;
    const bool isStored = readView(record, view) && store(view);
    // Creating a view also opens it, so its world is closed here with the switch off, because the
    // row must outlive it: its identifier goes to the caller. The former setting is put back at
    // once, since the switch is shared with other closings.
    const int before = applSetDeleteTemporaryViewsOnClose(0);
    wrld_delete_modelling_world(number);  // it is shown when the caller wants that
    applSetDeleteTemporaryViewsOnClose(before);
    if (!isStored) {
        // The row exists since applCreateModelView, so a failed insertion has to take it away
        // again. The record's identifier stays 0.
        models().DeleteView(id);
        return 0;
    }
    record.id = id;
    return 1;
}

// An open view is deleted by closing it with both switches on; a closed one has no world, so its
// row is deleted directly. Both switches are restored before the result is returned.
int deleteView(const applView_t& view) {
    const int rows = applSetDeleteViewRowsOnClose(1), temporary = applSetDeleteTemporaryViewsOnClose(1);
    const int isDone = isOpen(view) ? wrld_delete_modelling_world(view.view_number) : models().DeleteView(view.id);
    applSetDeleteViewRowsOnClose(rows);
    applSetDeleteTemporaryViewsOnClose(temporary);
    drawings::Drawings_i::Get()->DispatchEvents();
    diaRefreshViewLists();
    return isDone;
}

// The number has to be in the view before it is stored, because store uses it to decide whether
// there is an open view to update. A number of 0 means that none is free, and then nothing is
// written.
int showView(applView_t& view) {
    view.visibility = 1;
    view.view_number = applGetFreeModelViewNumber();
    if (!view.view_number || !store(view)) return 0;
    drawings::Drawings_i::Get()->DispatchEvents();
    return 1;
}

int zoomView(dotView_s& record) {
    if (!dotAreNumbers({&record.zoomMin.x, 6})) return 0;
    geometry::Extrema_c box;
    // Adding the corners one by one lets them come in either order: (5, 0, 0) and (1, 2, 3) make a
    // box from (1, 0, 0) to (5, 2, 3).
    box.Add(record.zoomMin);
    box.Add(record.zoomMax);
    const int view = openViewOf(record.id);
    return record.id == 0 ? wrld_zoom_current_view_to_box(box) : view && wrld_zoom_view_to_box(view, box);
}

int modifyView(dotView_s& record) {
    // Zooming comes before the row is read because it alone accepts the identifier 0, for the
    // current view.
    if (record.operation == DOT_VIEW_ZOOM) return zoomView(record);
    applView_t view;
    if (record.id < 1 || !models().ReadView(record.id, view)) return 0;
    const drawings::DatabaseScope database("Model");
    // Each case checks the state it needs: only 3D views can be modified, an open view can't be
    // shown again, and closing or redrawing wants one that is open.
    switch (record.operation) {
        case DOT_VIEW_MODIFY: return record.is3d == 1 && view.view_type == 1 && readView(record, view) && store(view);
        case DOT_VIEW_DELETE: return deleteView(view);
        case DOT_VIEW_SHOW: return !isOpen(view) && showView(view);
        case DOT_VIEW_CLOSE: return isOpen(view) && wrld_delete_modelling_world(view.view_number);
        case DOT_VIEW_REDRAW: return isOpen(view) && applPostOpenView(view.view_number);
        default: return 0;
    }
}

int getViews(dotViewList_s& record) {
    if (record.kind < 0 || record.kind > 4) return 0;
    std::vector<int32_t> ids;
    for (const applView_t& view : applReadAllViewRows()) {
        if (applIsDrawingViewIndex(view.view_number)) continue;
        // The kind is the index: 0 all, 1 open, 2 named, 3 unnamed, 4 open as well. The range
        // check at the top keeps it inside the array.
        const bool isWanted[] = {true, isOpen(view), applViewHasName(view), !applViewHasName(view), isOpen(view)};
        if (isWanted[record.kind]) ids.push_back(view.id);
    }
    // The count is taken before the list is moved away, after which its size could no longer be
    // relied on.
    record.count = int32_t(ids.size());
    dotPutClientInts(record.client, std::move(ids));
    return 1;
}

int setRepresentation(const char& name) {
    // The name comes without its ending: "standard" is looked up as "standard.rep". If no folder
    // has it, nothing is applied.
    const std::string path = FindAttributeFileInFolders(std::string(&name) + ".rep");
    return !path.empty() && diaApplySavedRepresentation(path.c_str());
}

// --- Cameras and clip planes -------------------------------------------------------------------------------

int getCamera(const int32_t& id, dotViewCamera_s& camera) {
    const int view = openViewOf(id);
    double size = 0;
    if (!view || !glGetViewCamera(view, camera.eye, camera.direction, camera.up, size)) return 0;
    applView_t row;
    const bool isPerspective = applGetViewRecord(row, view) && (row.flags_e & 2);
    // One number comes back with two meanings, so it goes into the field that fits the projection
    // and the other field becomes 0.
    camera.fieldOfView = isPerspective ? size : 0;
    camera.pixelSize = isPerspective ? 0 : size;
    // The eye is a point and is shifted as well as turned; the directions are only turned. With
    // the current origin at (1000, 0, 0) and parallel axes, an eye at (1500, 0, 0) becomes (500,
    // 0, 0) and the directions stay as they are.
    camera.eye = geometry::ToLocal(camera.eye);
    camera.direction = geometry::DirectionToLocal(camera.direction);
    camera.up = geometry::DirectionToLocal(camera.up);
    return 1;
}

int setCamera(const int32_t& id, const dotViewCamera_s& camera) {
    const int view = openViewOf(id);
    // The cross product vanishes when a vector is zero or both are parallel, such as (0, 0, -1)
    // with (0, 0, 1). Such a pair fixes no orientation and is refused.
    if (!view || !dotAreNumbers({&camera.eye.x, 11}) || geometry::Length(geometry::Cross(camera.direction, camera.up)) < 1e-9) return 0;
    return glSetViewCamera(view, geometry::ToGlobal(camera.eye), geometry::DirectionToGlobal(camera.direction),
                           geometry::DirectionToGlobal(camera.up), camera.fieldOfView, camera.pixelSize);
}

int createClipPlane(const int32_t& id, dotClipPlane_s& plane) {
    const int view = openViewOf(id);
    if (!view || !dotAreNumbers({&plane.location.x, 6})) return 0;
    // The identifier is written even on failure, as 0. Later changes and deletion ask for it
    // together with the same view.
    plane.id = glCreateClipPlane(view, geometry::ToGlobal(plane.location), geometry::DirectionToGlobal(plane.normal));
    return plane.id != 0;
}

int modifyClipPlane(const int32_t& id, const dotClipPlane_s& plane) {
    const int view = openViewOf(id);
    return view && dotAreNumbers({&plane.location.x, 6}) &&
           glModifyClipPlane(view, plane.id, geometry::ToGlobal(plane.location), geometry::DirectionToGlobal(plane.normal));
}

int getClipPlanes(const int32_t& id, dotClipPlanes_s& record) {
    const int view = openViewOf(id);
    if (!view) return 0;
    const std::vector<int> planes = glGetClipPlanes(view);
    // This counts all planes of the view, even if the arrays have room for fewer; only the first
    // ones that fit are filled in. Coordinates lie in columns, so location[1][i] is the y of plane
    // i.
    record.count = int32_t(planes.size());
    for (size_t i = 0; i < std::min(planes.size(), std::size(record.ids)); ++i) {
        Vector_c point, normal;
        // One plane that can't be read fails the whole call, though the count and the planes
        // before it are already in the record.
        if (!glGetClipPlane(view, planes[i], point, normal)) return 0;
        point = geometry::ToLocal(point);
        normal = geometry::DirectionToLocal(normal);
        record.ids[i] = planes[i];
        record.location[0][i] = point.x;
        record.location[1][i] = point.y;
        record.location[2][i] = point.z;
        record.normal[0][i] = normal.x;
        record.normal[1][i] = normal.y;
        record.normal[2][i] = normal.z;
    }
    return 1;
}

int getSidePlanes(int id, dotViewClippingPlanes_s& record) {
    const int view = openViewOf(id);
    const auto sides = view ? glGetViewSidePlanes(view) : std::nullopt;
    if (!sides) return 0;
    // The order has to match that of the sides from glGetViewSidePlanes, as they are paired by
    // index alone.
    dotClipPlane_s* const planes[] = {&record.left, &record.right, &record.top, &record.bottom};
    for (int i = 0; i < 4; ++i) {
        planes[i]->location = (*sides)[i].point;
        planes[i]->normal = (*sides)[i].normal;
    }
    return 1;
}

// --- What passes -------------------------------------------------------------------------------------------

int setState(int id, int sub, int state, int opacity) {
    constexpr int opacities[] = {0, 1, 3, 5, 10};
    if (!qzAssert(state >= 0 && state <= 10, "false")) state = 0;
    if (!qzAssert(std::ranges::count(opacities, opacity), "false")) opacity = 10;
    return state && dglSetTemporaryMaterial(id, sub, state, opacity);
}

int setStates(const dotTemporaryState_s& record) {
    // For all objects the lists in the record are ignored, and the result is 1 even if nothing is
    // shown.
    if (record.isForAll) {
        for (const int type : {DB_PART, DB_SURFACING, DB_FOREIGN_OBJECT, DB_REBAR, DB_SCREW, DB_POUR_OBJECT, DB_ANTIMATERIAL, DB_CHAMFER})
            for (const int id : productmodel::ShownObjectIds(type)) setState(id, 0, record.state, record.opacity);
        return 1;
    }
    const auto ids = dotPart(record.ids, record.count);
    for (size_t i = 0; i < ids.size(); ++i) setState(ids[i], record.subs[i], record.state, record.opacity);
    // This tells only whether there were objects to handle, not whether each took its state.
    return !ids.empty();
}

// The colour is copied before it is judged, so after false the look must not be used. A part that
// is not a number fails the comparisons too.
bool readColour(const double (&colour)[3], dglTemporaryLook_t& look) {
    std::ranges::copy(colour, look.colour.begin());
    return std::ranges::all_of(colour, [](double part) { return part >= 0 && part <= 1; });
}

int drawPolygon(const dotTemporaryPolygon_s& record, bool isSurface) {
    dglTemporaryLook_t look;
    // The count is checked before reading, since the columns hold no more than their capacity.
    if (!qzAssert(record.count <= int(dotPointColumns_t::capacity), "pArgument->Polygon.nPoints <= DOT_MAX_POLYGON_POINTS")) return 0;
    const std::vector<Vector_c> points = dotReadPoints(record.count, record.points);
    // The size comes first, so points[0] exists when its address is taken. A line needs two
    // points, a surface three.
    if (points.size() < (isSurface ? 3u : 2u) || !dotAreNumbers({&points[0].x, 3 * points.size()}) || !readColour(record.colour, look))
        return 0;
    if (!isSurface) return dglDrawTemporaryPolylineNewId(points, look, 0) != 0;
    // An opacity of 0, or one outside the range, leaves the default of the look in place. Lines
    // don't read it at all.
    if (record.opacity > 0 && record.opacity <= 1) look.opacity = record.opacity;
    return dglDrawTemporaryPolygonNewId(points, look, 0) != 0;
}

int drawText(const dotTemporaryText_s& record) {
    dglTemporaryLook_t look;
    return dotAreNumbers({&record.location.x, 3}) && readColour(record.colour, look) &&
           dglDrawTemporaryTextNewId(record.location, dotRead(record.text), look, 0) != 0;
}

int drawLineWithId(const dotTemporaryPolyLineWithId_s& record) {
    dglTemporaryLook_t look;
    const std::vector<Vector_c> points = dotTakeClientPoints(record.client);
    if (points.size() < 2 || !dotAreNumbers({&points[0].x, 3 * points.size()}) || !readColour(record.colour, look)) return 0;
    // A width of 0 becomes 1 and one of 9 becomes 4.
    look.width = std::clamp(record.width, 1, 4);
    look.style = record.style;
    const int id = dglNewTemporaryGraphicId();
    // The caller gets the identifier itself, which removeGraphics needs later; the other drawing
    // calls here return only 1 or 0.
    return dglDrawTemporaryPolyline(id, 0, points, look, -1) ? id : 0;
}

// Gives 1 for an empty list too, and doesn't report whether an identifier was still drawn.
int removeGraphics(const dotClientId_t& client) {
    for (const int id : dotTakeClientInts(client)) dglRemoveTemporaryGraphic(id, 0);
    return 1;
}

}  // namespace

int dotExportGetViews(dotViewList_s* list) { return dotServeModel(getViews, list); }
int dotExportSelectView(dotView_s* view) { return dotServeModel(selectView, view); }
int dotExportInsertView(dotView_s* view) { return dotServeModel(insertView, view); }
int dotExportModifyView(dotView_s* view) { return dotServeModel(modifyView, view); }
int dotExportSetRepresentation(const char* name) { return dotServeModel(setRepresentation, name); }

int dotExportGetViewCamera(int32_t* view, dotViewCamera_s* camera) { return dotServeModel(getCamera, view, camera); }
int dotExportSetViewCamera(int32_t* view, dotViewCamera_s* camera) { return dotServeModel(setCamera, view, camera); }
int dotExportCreateClipPlane(int32_t* view, dotClipPlane_s* plane) { return dotServeModel(createClipPlane, view, plane); }
int dotExportModifyClipPlane(int32_t* view, dotClipPlane_s* plane) { return dotServeModel(modifyClipPlane, view, plane); }

int dotExportDeleteClipPlane(int32_t* view, int32_t* plane) {
    return dotServeModel([](int id, int clip) { return openViewOf(id) && glDeleteClipPlane(openViewOf(id), clip); }, view, plane);
}

int dotExportGetClipPlanes(int32_t* view, dotClipPlanes_s* planes) { return dotServeModel(getClipPlanes, view, planes); }

int dotExportSelectViewClippingPlanes(int view, dotViewClippingPlanes_s* planes) {
    // The view comes by value here, not by pointer as in the neighbouring functions, so the lambda
    // captures it.
    return dotServeModel([=](dotViewClippingPlanes_s& out) { return getSidePlanes(view, out); }, planes);
}

int dotExportSetTemporaryState(dotIdentifier_t* object, int32_t* state) {
    // This call has no opacity of its own and passes 10, the value that setState also falls back
    // to.
    return dotServeModel([](const dotIdentifier_t& one, int value) { return setState(one.id, one.second, value, 10); }, object, state);
}

int dotExportSetTemporaryStates(dotTemporaryState_s* states) { return dotServeModel(setStates, states); }

int dotExportClearTemporaryState(dotIdentifier_t* object) {
    return dotServeModel([](const dotIdentifier_t& one) { return dglClearTemporaryMaterial(one.id, one.second); }, object);
}

int dotExportClearAllTemporaryStates() {
    return dotServe([] { return dglClearAllTemporaryMaterials(1); });
}

int dotExportDrawTemporaryPolyLine(dotTemporaryPolygon_s* line) {
    return dotServeModel([](const auto& record) { return drawPolygon(record, false); }, line);
}

int dotExportDrawTemporaryPolygonSurface(dotTemporaryPolygon_s* polygon) {
    return dotServeModel([](const auto& record) { return drawPolygon(record, true); }, polygon);
}

int dotExportDrawTemporaryText(dotTemporaryText_s* text) { return dotServeModel(drawText, text); }
int dotExportDrawTemporaryPolyLineWithId(dotTemporaryPolyLineWithId_s* line) { return dotServeModel(drawLineWithId, line); }
int dotExportRemoveTemporaryGraphicsObjects(dotClientId_t* client) { return dotServeModel(removeGraphics, client); }

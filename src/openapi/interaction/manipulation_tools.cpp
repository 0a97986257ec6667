/*
 * Gives handlers of direct manipulation their tools: handles, temporary graphics, snapping,
 * preview shapes, connected faces and data of custom parts. Each export passes its pointers to
 * dotServe or dotServeModel together with a small function that checks the input, calls the core
 * and writes the result back. Most points from the caller are tested for being real numbers before
 * they reach the core. Bodies and faces are worked on in global coordinates, so polygons and
 * meshes are converted on the way in and again on the way out. Functions return 0 or false for
 * refused input, in general before anything has been changed.
 */
#include "openapi/interaction/manipulation_tools.h"

#include "base/tools/unit_settings.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/macro_commands.h"
#include "view/dgl/temporary_graphics.h"
#include "view/mouse3d/dm_handles.h"
#include "view/mouse3d/navigation.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/snapping/snap_steps.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "voluma/query_interface.h"

namespace {

using Points_t = std::vector<Vector_c>;

// Reads the points as one run of doubles, three to a point. An empty span passes, and the test for
// it must come first because points[0] would not exist; callers that need points check the number
// themselves.
bool arePoints(std::span<const Vector_c> points) { return points.empty() || dotAreNumbers({&points[0].x, 3 * points.size()}); }

int viewOf(int id) {  // its number; -1: all
    applView_t view;
    // An id that is unknown, or whose view is not open, ends as -1 just like 0 does, so what is
    // drawn for it goes to all views.
    return id > 0 && models().ReadView(id, view) && applIsViewOpen(view.view_number) ? view.view_number : -1;
}

// --- Handles -----------------------------------------------------------------------------------------------

int createHandle(dotDMHandle_s& record) {
    // Here a view of 0 means the current world, not all views as it does for temporary graphics.
    const int view = record.view ? viewOf(record.view) : wrld_get_current_world();
    // The inner = stores the new handle and tests it at once. If the location is refused,
    // record.handle keeps its old value.
    return arePoints({&record.location, 1}) && (record.handle = glCreateDMHandle(view, record.location, record.bitmap));
}

int createBitmap(dotDMHandleBitmap_s& record) {
    // The bounds are checked before the two are multiplied, which limits the span to 1024 * 1024 =
    // 1048576 pixels. The caller's buffer must hold width times height values.
    constexpr int most = 1024;
    if (record.width < 1 || record.height < 1 || record.width > most || record.height > most) return 0;
    const std::span<const uint32_t> pixels(record.pixels, size_t(record.width) * record.height);
    return (record.bitmap = glCreateDMHandleBitmap(record.width, record.height, pixels)) != 0;
}

int getLocation(dotDMHandleLocation_s& record) {
    Vector_c at;
    if (!record.handle || !glGetDMHandleLocation(record.handle, at)) return 0;
    record.location = geometry::ToLocal(at);
    return 1;
}

// --- Graphics ----------------------------------------------------------------------------------------------

bool readLook(const double (&colour)[3], dglTemporaryLook_t& look) {
    if (!dotAreNumbers(colour)) return false;
    for (size_t i = 0; i < 3; ++i) look.colour[i] = std::clamp(colour[i], 0.0, 1.0);
    return true;
}

// Common to lines, polylines and polygons, which differ in the fewest points they need and in the
// function that draws them.
template <int Fewest, class Draw>
int drawPoints(const dotDMTemporaryGraphics_s& record, Draw draw) {
    const int count = record.polygon.count;
    // Both limits must be tested before the count is cast to size_t: -1 would turn into a huge
    // length. Too many points are refused, not cut.
    if (!qzAssert(count <= dotPolygon_s::capacity, "pArgument->nPoints <= DOT_MAX_POLYGON_POINTS") || count < Fewest) return 0;
    const std::span<const Vector_c> points(record.polygon.points, size_t(count));
    dglTemporaryLook_t look;
    if (!arePoints(points) || !readLook(record.colour, look)) return 0;
    // Width and style are pulled into range rather than refused: a width of 0 becomes 1, one of 9
    // becomes 4.
    look.width = std::clamp(record.width, 1, 4);
    look.style = std::max(record.style, 1);
    look.hasFlag8 = record.isOnTop != 0;
    look.isPickable = record.isPickable != 0;
    // An opacity outside this range, 0 included, is ignored, and the look keeps the value it was
    // made with.
    if (record.opacity > 0 && record.opacity <= 1) look.opacity = record.opacity;
    return draw(record.id, record.sub, points, look, viewOf(record.view));
}

bool drawLines(int id, int sub, std::span<const Vector_c> points, const dglTemporaryLook_t& look, int view) {
    std::vector<std::array<Vector_c, 2>> lines;
    // Points are taken in pairs, each an unconnected line. Five points give 0-1 and 2-3, and the
    // last one is left out.
    for (size_t i = 0; i + 1 < points.size(); i += 2) lines.push_back({points[i], points[i + 1]});
    return dglDrawTemporaryLines(id, sub, lines, look, view);
}

int drawText(const dotDMTemporaryText_s& record) {
    dglTemporaryLook_t look;
    // Two points are checked from location on, so direction has to follow it directly in the
    // record. The core gets a second point, not a direction: location (5, 0, 0) with direction (1,
    // 0, 0) gives (6, 0, 0).
    return arePoints({&record.location, 2}) && readLook(record.colour, look) &&
           dglDrawTemporaryText(record.id, record.sub, record.location, record.location + record.direction, dotRead(record.text), look,
                                viewOf(record.view));
}

// --- Snapping ----------------------------------------------------------------------------------------------

int setReference(const Vector_c& point) {
    const Vector_c global = geometry::ToGlobal(point);
    // The converted point above is not used unless the given one passes here.
    if (!arePoints({&point, 1})) return 0;
    glSetSnappingReferencePoint(&global, true);
    return 1;
}

// The pick becomes the snapping reference as well, and that comes first: a point refused there is
// not added to the command.
int addPick(const Vector_c& point) { return setReference(point) && acmd_stack_add_pick(geometry::ToGlobal(point), 0); }

int clearPicks() {
    if (!acmd_stack_get_top()) return dotRefuse("no command is running");
    // The loop ends when no picks are left or when one can't be removed, so a refusal does not
    // keep it running for ever. Both ends count as done.
    while (acmd_stack_pick_count() && acmd_stack_remove_last_pick()) {
    }
    return 1;
}

int drawSymbol(const Vector_c& point, int symbol) {
    if (!arePoints({&point, 1})) return 0;
    // The point and the redraw flag are set before the symbol is drawn. The answer tells whether
    // there is a current world, not how the drawing went.
    glSetPickedPoint(geometry::ToGlobal(point));
    glSetSnapSymbolRedraw(true);
    glDrawSnapSymbol(symbol);
    return wrld_get_current_world() > 0;
}

int getSteps(const Vector_c& point, const dotCursorData_s& cursor, unsigned char isFine, double& length, double& angle) {
    const glPickerData data = dmCursorDataToPickerData(cursor);
    // The angle is worked out only after the length was found; if that fails, angle keeps the
    // caller's value.
    return GetSnapLengthStep(point, data, isFine, length) && GetSnapAngleStep(point, data, isFine, angle);
}

int snapByZoom(Vector_c& point, const Vector_c& origin, const dotCursorData_s& cursor, double& step) {
    return arePoints({&point, 1}) && arePoints({&origin, 1}) && SnapByZoomLevel(point, origin, dmCursorDataToPickerData(cursor), step);
}

// --- Shapes ------------------------------------------------------------------------------------------------

using Loops_t = std::vector<std::vector<int>>;

// The last step of the shape functions: turns global shapes into meshes of the current system and
// writes them to the transfer lists. With no shapes it answers 0 and leaves out untouched.
int giveShapes(const std::vector<geometry::PolymeshData_s>& shapes, dotPolymeshTransfer_t& out) {  // global ones
    // This vector owns the meshes while "all" merely points at them, so both must last until the
    // lists are written. Growth of the vector moves the owners, not the meshes, and the pointers
    // stay good.
    std::vector<std::unique_ptr<geometry::Polymesh_c>> meshes;
    std::vector<const geometry::Polymesh_c*> all;
    for (const geometry::PolymeshData_s& shape : shapes) {
        Points_t vertices;
        std::vector<geometry::PolymeshFace_t> faces;
        for (const Vector_c& vertex : shape.vertices) vertices.push_back(geometry::ToLocal(vertex));
        for (const Loops_t& loops : shape.faces) {
            geometry::PolymeshFace_t& face = faces.emplace_back();
            // The first loop is the outline and those after it are holes. A face must therefore
            // come with at least one loop.
            face.outerLoop.assign(loops[0].begin(), loops[0].end());
            for (size_t i = 1; i < loops.size(); ++i) face.innerLoops.emplace_back(loops[i].begin(), loops[i].end());
        }
        all.push_back(meshes.emplace_back(std::make_unique<geometry::Polymesh_c>(vertices, faces)).get());
    }
    if (all.empty()) return 0;
    dotPolymeshesToLists(all, out);
    return 1;
}

int previewLine(int kind, const dotShapeLine_s& line, dotPolymeshTransfer_t& out) {
    const auto points = dotPart(line.points.points, line.points.count);
    // Emptiness is tested apart because arePoints accepts an empty span.
    if (points.empty() || !arePoints(points) || !arePoints({&line.direction, 1})) return 0;
    return giveShapes(models().PreviewShape(kind, Points_t(points.begin(), points.end()), line.direction), out);
}

// The list is both input and output: the mesh is read from it, completed by the core and written
// back in its place.
int finishLine(int kind, dotPolymeshTransfer_t& list) {
    const std::unique_ptr<geometry::Polymesh_c> given = dotPolymeshFromLists(list);
    if (!given) return 0;
    geometry::PolymeshData_s mesh;
    // The order of the vertices is kept, so the indices in the loops below fit the converted mesh
    // without change.
    for (const Vector_c& vertex : given->GetVertices()) mesh.vertices.push_back(geometry::ToGlobal(vertex));
    for (const geometry::PolymeshFace_t& face : given->GetFaceRecords()) {
        Loops_t& loops = mesh.faces.emplace_back();
        loops.emplace_back(face.outerLoop.begin(), face.outerLoop.end());
        for (const geometry::PolymeshLoop_t& hole : face.innerLoops) loops.emplace_back(hole.begin(), hole.end());
    }
    return giveShapes({models().FinalShape(kind, mesh)}, list);
}

// The polygon alone when it is moved nowhere, else the body between both.
int givePolygon(int kind, const dotShapePolygon_s& record, dotPolymeshTransfer_t& out) {
    const auto first = dotPart(record.first, record.count), second = dotPart(record.second, record.count);
    if (first.size() < 3 || !arePoints(first) || !arePoints(second)) return 0;
    // Flat means that each point lies less than 0.01 from its partner in the other polygon. One
    // pair further apart is enough to make a body.
    const bool isFlat =
        std::ranges::equal(first, second, [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.01; });
    if (isFlat) return giveShapes(models().PreviewShape(kind, Points_t(first.begin(), first.end()), {}), out);
    geometry::PolymeshData_s body;
    const int count = int(first.size());
    // The first polygon takes the indices 0 to count - 1, the second count to 2 * count - 1, so
    // count + i lies opposite i.
    for (const auto& polygon : {first, second})
        for (const Vector_c& point : polygon) body.vertices.push_back(geometry::ToGlobal(point));
    std::vector<int> bottom, top;
    for (int i = 0; i < count; ++i) {
        // The modulo closes the ring: with four points the side for i = 3 is 3, 0, 4, 7.
        const int next = (i + 1) % count;
        // The first polygon is run backwards, the second forwards: for four points 3, 2, 1, 0 and
        // 4, 5, 6, 7. Together with the sides this runs along each edge once in either direction,
        // as consistently turned faces of a closed body require.
        bottom.push_back(count - 1 - i);
        top.push_back(count + i);
        body.faces.push_back({{i, next, count + next, count + i}});
    }
    body.faces.push_back({bottom});
    body.faces.push_back({top});
    return giveShapes({models().FinalShape(kind, body)}, out);
}

// --- Faces -------------------------------------------------------------------------------------------------

Points_t outlineOf(const solids::Face_s& face) {
    Points_t outline;
    for (const int vertex : face.solid->loops[size_t(face.firstLoop)].vertices) outline.push_back(face.solid->vertices[vertex]);
    return outline;
}

// The key arrives as a reference to its first character, and &key makes it a C string again. The
// faces are known by name, so the solid is built to find their outlines.
int getFaces(const char& key, dotConnectedFaces_s& record) {
    const std::vector<std::string> names = models().GetConnectedFaces(&key, record.object);
    const solids::Solid_t solid = names.empty() ? nullptr : solids::GetQueryInterface()->sol_create(record.object);
    if (!solid) return 0;
    // These point into solid->faces, so the solid must be held until the outlines have been
    // copied.
    std::vector<const solids::Face_s*> found;
    for (const std::string& name : names) {
        const auto face = std::ranges::find(solid->faces, name, &solids::Face_s::name);
        // One name without a face ends the whole request, before the record has been touched.
        if (face == solid->faces.end()) return 0;
        found.push_back(&*face);
    }
    record.count = int32_t(std::min(found.size(), std::size(record.faces)));
    for (int i = 0; i < record.count; ++i) {
        // Emptying the polygon sets its count to 0, from which the next loop fills it. Corners
        // beyond the capacity are dropped.
        dotPolygon_s& polygon = record.faces[i] = {};
        for (const Vector_c& point : outlineOf(*found[i]))
            if (polygon.count < dotPolygon_s::capacity) polygon.points[polygon.count++] = geometry::ToLocal(point);
    }
    return 1;
}

const solids::Face_s* faceIn(const solids::Solid_t& solid, const Points_t& polygon) {  // that lies in its plane and holds its middle
    Vector_c normal, middle;
    for (size_t i = 0; i < polygon.size(); ++i) {
        // Sums the triangles seen from the first corner, which gives a usable normal for a concave
        // outline too. For a square of side 4 the sum has length 32, twice the area; it is
        // normalised before use.
        normal += geometry::Cross(polygon[i] - polygon[0], polygon[(i + 1) % polygon.size()] - polygon[0]);
        middle += polygon[i] / double(polygon.size());
    }
    const solids::Face_s* nearest = nullptr;
    double distance = 1e300;
    for (const solids::Face_s& face : solid->faces) {
        // The absolute value accepts a polygon that runs either way round. The limit of 0.999
        // allows the normals to differ by about 2.5 degrees.
        if (std::abs(geometry::Dot(face.normal, geometry::Normalised(normal))) < 0.999) continue;
        // The middle may lie up to 1 unit off the plane of the face, on either side.
        if (std::abs(geometry::Dot(face.normal, middle) - face.distance) > 1) continue;
        Vector_c centre;
        const Points_t outline = outlineOf(face);
        for (const Vector_c& point : outline) centre += point / double(outline.size());
        // Several faces can lie in one plane. Of those that pass both tests, the one whose mean
        // corner is nearest to that of the polygon wins.
        if (const double away = geometry::Distance(centre, middle); away < distance) {
            distance = away;
            nearest = &face;
        }
    }
    return nearest;
}

int setFaces(const char& key, const dotConnectedFaces_s& record) {
    const solids::Solid_t solid =
        models().dbGetObjectType(record.object) ? solids::GetQueryInterface()->sol_create(record.object) : nullptr;
    if (!solid) return 0;
    std::vector<std::string> names;
    for (const dotPolygon_s& polygon : dotPart(record.faces, record.count)) {
        Points_t points;
        for (const Vector_c& point : dotPart(polygon.points, polygon.count)) points.push_back(geometry::ToGlobal(point));
        const solids::Face_s* face = points.size() > 2 && arePoints(points) ? faceIn(solid, points) : nullptr;
        // A polygon without a matching face refuses them all. Names are stored after the loop, so
        // the faces set earlier remain as they were.
        if (!face) return 0;
        names.push_back(face->name);
    }
    return models().SetConnectedFaces(&key, record.object, names);
}

// --- Custom parts ------------------------------------------------------------------------------------------

std::string nameOf(int id) {
    // An id that is not found as a custom part gives an empty name, which is then passed on to the
    // macro functions.
    const auto* part = model::store::Db().Get<db_macro_c_tag>(id);
    return part ? part->name : "";
}

int getEdges(int id, dotCustomPartEdges_s& record) {
    std::vector<model::Segment_s> edges;
    if (!macroGetCustomPartEdges(nameOf(id), edges)) return 0;
    // The length of reserved serves as the number of edges that fit, so the rows of start and end
    // must be at least as long. If there are more edges, a step above 1 skips some instead of
    // sending just the first ones; the lower bound of 1 keeps the loop moving.
    const size_t most = std::size(record.reserved), step = std::max<size_t>(edges.size() / most, 1);
    // Cleared only after the edges were found. This also sets count to 0, which the loop uses as
    // its index.
    record = {};
    for (size_t i = 0; i < edges.size() && record.count < int(most); i += step) {
        const auto& [start, end] = edges[i];
        // Coordinates are stored by axis: the first index is x, y or z, the second the edge.
        const int at = record.count++;
        record.start[0][at] = start.x;
        record.start[1][at] = start.y;
        record.start[2][at] = start.z;
        record.end[0][at] = end.x;
        record.end[1][at] = end.y;
        record.end[2][at] = end.z;
    }
    return 1;
}

}  // namespace

int dotExportCreateDMHandle(dotDMHandle_s* handle) { return dotServeModel(createHandle, handle); }
int dotExportCreateDMHandleBitmap(dotDMHandleBitmap_s* bitmap) { return dotServe(createBitmap, bitmap); }

// A handle of 0 is refused without asking the core.
int dotExportDeleteDMHandle(int32_t* handle) {
    return dotServe([](int id) { return id && glDeleteDMHandle(id); }, handle);
}

int dotExportGetDMHandleLocation(dotDMHandleLocation_s* location) { return dotServe(getLocation, location); }

int dotExportSetDMHandleLocation(dotDMHandleLocation_s* location) {
    const auto set = [](const auto& to) {
        return to.handle && arePoints({&to.location, 1}) && glSetDMHandleLocation(to.handle, to.location);
    };
    return dotServe(set, location);
}

int dotExportDMGetTemporaryGraphicsId(int32_t* id) {
    // The number fetched here is what a caller puts into the id of its graphics, and gives again
    // to remove them.
    return dotServe(
        [](int32_t& out) {
            out = dglNewTemporaryGraphicId();
            return 1;
        },
        id);
}

int dotExportDMRemoveTemporaryGraphics(int id, int sub) {
    return dotServe([=] { return dglRemoveTemporaryGraphic(id, sub) || dotRefuse("there is no such temporary graphic"); });
}

int dotExportDMDrawTemporaryLines(dotDMTemporaryGraphics_s* lines) {
    return dotServeModel([](const auto& record) { return drawPoints<2>(record, drawLines); }, lines);
}

int dotExportDMDrawTemporaryPolyLine(dotDMTemporaryGraphics_s* line) {
    return dotServeModel([](const auto& record) { return drawPoints<2>(record, dglDrawTemporaryPolyline); }, line);
}

// A surface needs three points, where lines and polylines do with two.
int dotExportDMDrawTemporaryPolygonSurface(dotDMTemporaryGraphics_s* polygon) {
    return dotServeModel([](const auto& record) { return drawPoints<3>(record, dglDrawTemporaryPolygon); }, polygon);
}

int dotExportDMDrawTemporaryText(dotDMTemporaryText_s* text) { return dotServeModel(drawText, text); }

int dotExportSetSnappingReferencePoint(Vector_c* point) { return dotServe(setReference, point); }

int dotExportClearSnappingReferencePoint() {
    return dotServe([] {
        // A null point together with false takes back what setReference has set.
        glSetSnappingReferencePoint(nullptr, false);
        return 1;
    });
}

int dotExportAddPickedPointToCommandContext(Vector_c* point) { return dotServe(addPick, point); }
int dotExportClearCommandContextPickedPoints() { return dotServe(clearPicks); }

int dotExportDrawSnapSymbol(Vector_c* point, int symbol) {
    // The symbol comes by value and is captured, while the point goes through dotServe as a
    // pointer.
    return dotServe([symbol](const Vector_c& at) { return drawSymbol(at, symbol); }, point);
}

int dotExportGetSnapStep(Vector_c* point, dotCursorData_s* cursor, unsigned char* isFine, double* length, double* angle) {
    return dotServe(getSteps, point, cursor, isFine, length, angle);
}

int dotExportSnapByZoomLevel(Vector_c* point, Vector_c* origin, dotCursorData_s* cursor, double* step) {
    return dotServe(snapByZoom, point, origin, cursor, step);
}

int dotExportSetTolerationOfOpaqueSurfaces(unsigned char* isOn) {
    return dotServe(
        [](bool on) {
            glSetTolerateOpaqueSurfaces(on);
            return 1;
        },
        isOn);
}

int dotExportSetInteractorType(int32_t* type) {
    return dotServe(
        [](int given) {
            // The type is set, yet the lambda answers 0 for whatever type is given.
            glSetExternalInteractorType(given);
            return 0;
        },
        type);
}

// What a shape is for makes no difference to it.
int dotExportDMGetPreviewPolylinePolymeshForCreation(int kind, dotShapeLine_s* line, dotPolymeshTransfer_t* out) {
    return dotServeModel([kind](const auto& shape, auto& list) { return previewLine(kind, shape, list); }, line, out);
}

int dotExportDMGetPreviewPolylinePolymeshForModification(int kind, dotShapeLine_s* line, dotPolymeshTransfer_t* out) {
    return dotExportDMGetPreviewPolylinePolymeshForCreation(kind, line, out);
}

int dotExportDMGetActualPolylinePolymeshForCreation(int kind, dotPolymeshTransfer_t* list) {
    return dotServeModel([kind](auto& shape) { return finishLine(kind, shape); }, list);
}

int dotExportDMGetActualPolylinePolymeshForModification(int kind, dotPolymeshTransfer_t* list) {
    return dotExportDMGetActualPolylinePolymeshForCreation(kind, list);
}

int dotExportDMGetPreviewSinglePolygonPolymesh(int kind, dotShapePolygon_s* polygon, dotPolymeshTransfer_t* out) {
    return dotServeModel([kind](const auto& shape, auto& list) { return givePolygon(kind, shape, list); }, polygon, out);
}

// Preview and actual shape are the same for a single polygon, as givePolygon already asks for the
// final shape when there is a body.
int dotExportDMGetActualSinglePolygonPolymesh(int kind, dotShapePolygon_s* polygon, dotPolymeshTransfer_t* out) {
    return dotExportDMGetPreviewSinglePolygonPolymesh(kind, polygon, out);
}

int dotExportDMGetConnectedFaces(const char* key, dotConnectedFaces_s* faces) { return dotServeModel(getFaces, key, faces); }
int dotExportDMSetConnectedFaces(const char* key, dotConnectedFaces_s* faces) { return dotServeModel(setFaces, key, faces); }

int dotExportGetCustomPartEdges(int id, dotCustomPartEdges_s* edges) {
    return dotServeModel([id](auto& out) { return getEdges(id, out); }, edges);
}

// The part is found by its name, as for the edges; both corners are written by the one call.
int dotExportGetCustomPartExtrema(int id, Vector_c* min, Vector_c* max) {
    return dotServeModel([id](Vector_c& low, Vector_c& high) { return macroGetCustomPartExtrema(nameOf(id), low, high); }, min, max);
}

int dotExportFormatQuantitytValue(double value, int quantity, dotQuantity_s* text) {
    return dotServe(
        [=](auto& out) {
            dotWrite(out.text, untFormatUnitValue(quantity, value, 1));
            return 1;
        },
        text);
}

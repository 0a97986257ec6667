/*
 * Creates, changes and reads grids, grid planes and the user's construction objects from fixed
 * records that .NET code hands over. An export passes its record through dotServeModel to a
 * handler here. To write, the handler checks the values while it fills the object's data in
 * memory, and stores the object once they have passed. To read, it selects the object and copies
 * its data back into the record. A refusal or a failure gives 0.
 */
#include "openapi/model/grid_exports.h"

#include <algorithm>
#include <array>

#include "corpa/objects/co_creator.h"
#include "corpa/objects/grid_labels.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/modify.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/views/grid_followers.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "geometry/vector_math.h"

namespace {

// Reads the points as one run of doubles, so two points are checked as 6 numbers. The span must
// not be empty, since its first point is taken.
bool arePoints(std::span<const Vector_c> points) { return dotAreNumbers({&points[0].x, 3 * points.size()}); }
// The length of the cross product is twice the area of the triangle. (0,0,0), (1000,0,0),
// (0,1000,0) give 1000000 and pass; points on one line, or two that coincide, give 0 and are
// refused.
bool isPlane(std::span<const Vector_c, 3> p) {
    const bool is = arePoints(p) && geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) > 1e-3;
    return is || dotRefuse("its points make no plane");
}

// The label object is made before Insert and lives until the return, so it spans the insertion.
// The head is read back only afterwards, when the object is stored.
template <class Object>
int insert(Object& object, dotObjectHead_t& head) {
    const dotSetObjectLabel label(head);
    if (!object.Insert()) return 0;
    dotReadHead(object, head.object);
    return 1;
}

// After Select the object holds its stored values, so whatever a setter doesn't touch keeps them
// through Modify.
template <class Object>
bool openToChange(Object& object, int id) {
    return !dotIsObjectLocked(id) && object.Select(id);
}

// --- Grids -------------------------------------------------------------------------------------------------

bool setGrid(const dotGrid_t& record, db_grid_s& grid) {
    // The two rows of three extensions lie behind each other, hence 6 numbers from the first row.
    if (!dotAreNumbers({record.extensions[0], 6}) || !dotAreNumbers({&record.magneticExtension, 1})) return false;
    for (int axis = 0; axis < 3; ++axis) {
        // Works on a copy, so that an axis gets its new text only after the list has parsed. An
        // empty text passes without parsing: the axis then has no coordinates.
        std::string coordinates = grid.coordinates[axis];
        dotReadInto(coordinates, record.coordinates[axis]);
        if (std::vector<double> numbers; !coordinates.empty() && !models().ParseList(coordinates, numbers)) return false;
        grid.coordinates[axis] = coordinates;
        dotReadInto(grid.labels[axis], record.labels[axis]);
        // The indices change places: the record has the side first, the grid the axis.
        // extensions[1][2] of the record, right of z, becomes extensions[2][1] of the grid.
        for (int side = 0; side < 2; ++side) grid.extensions[axis][side] = record.extensions[side][axis];
    }
    grid.magnetic = record.isMagnetic != 0;
    grid.magneticExtension = record.magneticExtension;
    grid.colour = record.colour;
    return true;
}

int createGrid(dotGrid_t& record) {
    grdGrid_c grid;
    return setGrid(record, grid.Record()) && insert(grid, record.head);
}

// Stores the new values, lets the z labels follow their levels, and logs what the watch on the
// followers of a magnetic grid reports.
int modifyGrid(dotGrid_t& record) {
    grdGrid_c object;
    if (!openToChange(object, record.head.object.id)) return 0;
    db_grid_s& grid = object.Record();
    // The old coordinates and levels must be taken before setGrid, because grid refers to the very
    // data that it overwrites.
    const auto coordinatesBefore = std::to_array(grid.coordinates);
    const model::objects::Levels_s levels{grid.coordinates[2], grid.labels[2]};
    if (!setGrid(record, grid)) return 0;
    // Only the labels of z are worked out anew from the old and new levels; those of x and y stay
    // as the record gave them.
    grid.labels[2] = model::objects::FollowedLabels({grid.coordinates[2], grid.labels[2]}, levels);
    // Here magnetic is already the new value. Coordinates are compared as texts, so another
    // spelling of the same numbers counts as a change, while new labels or extensions alone need
    // no watch.
    if (!grid.magnetic || std::ranges::equal(grid.coordinates, coordinatesBefore)) return object.Modify();
    // The watch has to start before Modify, and its result is asked for only after Modify has
    // succeeded.
    const auto followers = diaWatchGridFollowersUnseen();
    if (!object.Modify()) return 0;
    if (const std::string text = followers(); !text.empty()) logText(1, text + '\n');
    return 1;
}

int selectGrid(dotGrid_t& record) {
    grdGrid_c object;
    if (!object.Select(record.head.object.id)) return 0;
    const db_grid_s& grid = object.Record();
    for (int axis = 0; axis < 3; ++axis) {
        dotWrite(record.coordinates[axis], grid.coordinates[axis]);
        dotWrite(record.labels[axis], grid.labels[axis]);
        for (int side = 0; side < 2; ++side) record.extensions[side][axis] = grid.extensions[axis][side];
    }
    record.isMagnetic = grid.magnetic;
    record.magneticExtension = grid.magneticExtension;
    record.colour = grid.colour;
    dotReadHead(object, record.head.object);
    return 1;
}

// --- Planes of grids ---------------------------------------------------------------------------------------

bool setGridPlane(const dotGridPlane_t& record, db_plane_s& plane) {
    // All checks come before the first assignment, so a refused record leaves the plane's data as
    // it was.
    if (!isPlane(record.points) || !dotAreNumbers({&record.magneticExtension, 1}) || !dotAreNumbers(record.extensions)) return false;
    std::ranges::copy(record.points, plane.p.begin());
    std::ranges::copy(record.extensions, plane.extensions);
    dotReadInto(plane.name, record.label);
    plane.colour = record.colour;
    plane.visible = record.isInDrawings;
    plane.magnetic = record.isMagnetic != 0;
    plane.magneticExtension = record.magneticExtension;
    return true;
}

// The plane as its grid sees it; false: it lies obliquely in there.
bool findAxis(db_plane_s& plane, db_plane_s& global) {
    const db_grid_s* grid = model::store::Db().Get<db_grid_s>(plane.grid);
    if (!grid) return false;
    // Only the copy is turned into global coordinates; the plane keeps its own points and gets
    // just the axis. A negative axis means that it fits none.
    global = plane;
    productmodel::ToGlobal(global);
    plane.axis = global.axis = model::objects::AxisOfPlane(*grid, global);
    return plane.axis >= 0;
}

int createGridPlane(dotGridPlane_t& record) {
    coPlane_c plane(3);
    db_plane_s& data = plane.Record();
    // The grid must be set before findAxis, which looks it up by this id.
    data.grid = record.grid.id;
    db_plane_s global;
    if (!setGridPlane(record, data) || !findAxis(data, global)) return 0;
    // Opened after the checks, so that it encloses only the taking of the line and the insertion.
    // If the line can't be taken, nothing is inserted.
    const model::ChangeBracket bracket;
    return model::objects::TakeLineOf(global) && insert(plane, record.head);
}

int modifyGridPlane(dotGridPlane_t& record) {
    coPlane_c plane;
    if (!openToChange(plane, record.head.object.id) || !plane.IsGridPlane()) return 0;
    db_plane_s& data = plane.Record();
    // Kept aside because findAxis writes its result into the same data.
    const int axis = data.axis;
    db_plane_s global;
    // It stays with its grid, and one of x stays one of x: a line of the grid stands for it.
    if (record.grid.id != data.grid || !setGridPlane(record, data) || !findAxis(data, global) || data.axis != axis) return 0;
    return plane.Modify();
}

int selectGridPlane(dotGridPlane_t& record) {
    coPlane_c object;
    if (!object.Select(record.head.object.id)) return 0;
    const db_plane_s& plane = object.Record();
    std::ranges::copy(plane.p, record.points);
    std::ranges::copy(plane.extensions, record.extensions);
    record.grid.id = plane.grid;
    // The plane stores just the id of its grid, so the other half of the identifier is cleared.
    record.grid.second = 0;
    dotWrite(record.label, plane.name);
    record.colour = plane.colour;
    record.isInDrawings = plane.visible;
    record.isMagnetic = plane.magnetic;
    record.magneticExtension = plane.magneticExtension;
    dotReadHead(object, record.head.object);
    return 1;
}

// --- Planes, lines, circles and points of the user ---------------------------------------------------------

template <class Object>
bool setConstruction(const dotControlObjectRecord_s& record, Object& object) {
    const bool isLine = record.head.type == DOT_CONTROL_LINE;
    // A line uses two points; its third one in the record is neither checked nor stored.
    const std::vector points(record.points, record.points + (isLine ? 2 : 3));
    if (!arePoints(points) || !dotAreNumbers({&record.extension, 1}) || !object.SetInput(0, points)) return false;
    db_construction_s& data = object.Record();
    // A construction object keeps its colour in group; get reads it from there.
    data.group = record.colour;
    data.magnetic = record.isMagnetic;
    data.extension = record.extension;
    return true;
}
bool set(const dotControlObjectRecord_s& record, coConstructionLine_c& line) { return setConstruction(record, line); }
bool set(const dotControlObjectRecord_s& record, coConstructionCircle_c& circle) {
    return isPlane(record.points) && setConstruction(record, circle);
}
// Grid planes are refused here, as their axis and grid need the checks of modifyGridPlane. Colour
// and extension of the record are not used for a plane.
bool set(const dotControlObjectRecord_s& record, coPlane_c& plane) {
    if (plane.IsGridPlane() || !isPlane(record.points)) return false;
    std::ranges::copy(record.points, plane.Record().p.begin());
    plane.Record().magnetic = record.isMagnetic;
    dotReadInto(plane.Record().name, record.name);
    return true;
}
bool set(const dotControlObjectRecord_s& record, coPoint_c& point) {
    if (!arePoints({record.points, 1})) return false;
    point.Record().p = record.points[0];
    return true;
}

// Writes only count points, so for a line the third point of the record stays as it came.
void get(const db_construction_s& data, int count, dotControlObjectRecord_s& record) {
    std::copy_n(data.p.begin(), count, record.points);
    record.colour = data.group;
    record.isMagnetic = data.magnetic;
    record.extension = data.extension;
}
void get(coConstructionLine_c& line, dotControlObjectRecord_s& record) { get(line.Record(), 2, record); }
void get(coConstructionCircle_c& circle, dotControlObjectRecord_s& record) { get(circle.Record(), 3, record); }
void get(coPlane_c& plane, dotControlObjectRecord_s& record) {
    std::ranges::copy(plane.Record().p, record.points);
    record.isMagnetic = plane.Record().magnetic;
    dotWrite(record.name, plane.Record().name);
}
void get(coPoint_c& point, dotControlObjectRecord_s& record) { record.points[0] = point.Record().p; }

// Calls the operation with a fresh object of the class that head.type names; the overloads of set
// and get are then picked by that class. A new kind needs a case here and both overloads.
template <class Operation>
int ofItsKind(dotControlObjectRecord_s& record, Operation operation) {
    switch (record.head.type) {
        case DOT_CONTROL_CIRCLE: return operation(coConstructionCircle_c());
        case DOT_CONTROL_LINE: return operation(coConstructionLine_c());
        case DOT_CONTROL_PLANE: return operation(coPlane_c());
        default: return operation(coPoint_c());
    }
}

template <class Object>
bool open(Object& object, const dotControlObjectRecord_s& record) {  // a line and a circle have the same kind of record
    // Asked before Select, while the object still has the type it was made with. With the id of a
    // circle in a line's record the two differ, and the result is false.
    const int type = object.GetType();
    return object.Select(record.head.object.id) && object.GetType() == type;
}

int createControl(dotControlObjectRecord_s& record) {
    return ofItsKind(record, [&](auto&& object) { return set(record, object) && insert(object, record.head); });
}
int modifyControl(dotControlObjectRecord_s& record) {
    // Must come first, because ofItsKind chooses the class by head.type.
    dotFindType(record.head);
    if (dotIsObjectLocked(record.head.object.id)) return 0;
    return ofItsKind(record, [&](auto&& object) { return open(object, record) && set(record, object) && object.Modify(); });
}
int selectControl(dotControlObjectRecord_s& record) {
    dotFindType(record.head);
    return ofItsKind(record, [&](auto&& object) {
        if (!open(object, record)) return 0;
        get(object, record);
        dotReadHead(object, record.head.object);
        return 1;
    });
}

}  // namespace

int dotExportCreateGrid(dotGrid_t* grid) { return dotServeModel(createGrid, grid); }
int dotExportModifyGrid(dotGrid_t* grid) { return dotServeModel(modifyGrid, grid); }
int dotExportSelectGrid(dotGrid_t* grid) { return dotServeModel(selectGrid, grid); }
int dotExportCreateGridPlane(dotGridPlane_t* plane) { return dotServeModel(createGridPlane, plane); }
int dotExportModifyGridPlane(dotGridPlane_t* plane) { return dotServeModel(modifyGridPlane, plane); }
int dotExportSelectGridPlane(dotGridPlane_t* plane) { return dotServeModel(selectGridPlane, plane); }
// These three serve lines, circles and points as well as planes.
int dotExportCreateControlPlane(dotControlObjectRecord_s* object) { return dotServeModel(createControl, object); }
int dotExportModifyControlPlane(dotControlObjectRecord_s* object) { return dotServeModel(modifyControl, object); }
int dotExportSelectControlPlane(dotControlObjectRecord_s* object) { return dotServeModel(selectControl, object); }

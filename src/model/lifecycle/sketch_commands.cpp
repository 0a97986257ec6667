/*
 * Carries out the user's commands on a cross-section sketch: drawing, constraining, copying,
 * moving, deleting and stepping through its history. Items and constraints are both made by the
 * sketch service under a kind, filled in through their record and then inserted. A constraint
 * names its items by id and the points it holds by handles, which endOf turns into coordinates.
 * Drawing adds constraints of its own, so that touching ends and level lines stay as drawn.
 * sketchRedrawItem ends a change by committing it before the sketch is shown.
 */
#include "model/lifecycle/sketch_commands.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <span>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/editor/sketch_dialogs.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "model/copy_move/placement_checks.h"
#include "view/drawers/sketch_drawers.h"

namespace {

SketchService_c& sketches() { return models().Sketches(); }

// Each copy begins where the one before stands.
template <class Copy>
Ids_t copySeveral(Ids_t items, int copies, Copy copy) {
    Ids_t made;
    // Two items with three copies give six ids. A copy that comes back empty ends the loop, and
    // those made before it are still returned.
    for (; copies > 0 && !items.empty(); --copies) {
        items = copy(items);
        made.insert(made.end(), items.begin(), items.end());
    }
    return made;
}

// Mirroring goes before moving, and moving before turning; a movement with none of them gives an
// empty result, as does a move or turn that fails.
Ids_t copyOrMove(const Ids_t& items, const sketchMovement_t& movement) {
    const auto [isMirrored, isMoved, isTurned, isCopied, copies, by, mirror, centre, radians] = movement;
    if (isMirrored) return sketches().Mirror(items, movement.mirror[0], movement.mirror[1]);
    if (isMoved && isCopied) return copySeveral(items, copies, [&](const Ids_t& ids) { return sketches().Copy(ids, movement.by); });
    if (isMoved) return sketches().Move(items, by) ? items : Ids_t();
    if (!isTurned) return {};
    const auto turn = [&](const Ids_t& ids) { return sketches().Rotate(ids, movement.centre, movement.radians) ? ids : Ids_t(); };
    // A turned copy is first laid on its original without an offset and then rotated. As each
    // starts from the one before, three copies at 30 degrees stand at 30, 60 and 90.
    return isCopied ? copySeveral(items, copies, [&](const Ids_t& ids) { return turn(sketches().Copy(ids, {})); }) : turn(items);
}

// Points closer than this count as one, and a line that deviates less than this from an axis
// counts as level or upright.
constexpr double touching = 1e-3;

// Handles 0 and 1 are the first and second point of an item. A circle keeps its centre in
// points[0], so 2 gives the centre, and both 0 and 1 give the point on its rim. The item needs at
// least one point.
Vector_c endOf(const db_sketch_item_s& item, int handle) {  // 2: a centre
    const bool isSecond = item.kind == SKETCH_CIRCLE ? handle != 2 : handle == 1;
    return item.points.size() > 1 && isSecond ? item.points[1] : item.points[0];
}

bool isFigure(const db_sketch_item_s& item) { return item.kind == SKETCH_LINE || item.kind == SKETCH_ARC || item.kind == SKETCH_CIRCLE; }

bool isPlane(const db_sketch_item_s& item) { return item.kind == SKETCH_POSITION_X || item.kind == SKETCH_POSITION_Y; }

// Between a positioning plane and a figure there are distances, all of them square to the plane, and contact.
bool takePlanes(const std::vector<db_sketch_item_s>& about, int& kind) {
    const auto plane = std::ranges::find_if(about, isPlane);
    if (plane == about.end()) return true;
    // A plane takes exactly one partner, and that must not be a plane too.
    if (about.size() != 2 || std::ranges::all_of(about, isPlane)) return false;
    if (kind == SKETCH_COINCIDENT) return true;
    const bool isDistance = kind == SKETCH_DISTANCE || kind == SKETCH_HORIZONTAL_DISTANCE || kind == SKETCH_VERTICAL_DISTANCE;
    // The plane settles the direction, whichever distance was asked for: a plain or vertical
    // distance to a SKETCH_POSITION_X plane becomes a horizontal one. The caller's kind is changed
    // in place.
    kind = plane->kind == SKETCH_POSITION_X ? SKETCH_HORIZONTAL_DISTANCE : SKETCH_VERTICAL_DISTANCE;
    return isDistance;
}

// The end of each line that lies at the vertex of their angle: a leg runs from there through the picked point.
std::vector<int> vertexEnds(const std::vector<db_sketch_item_s>& lines, const std::vector<Vector_c>& picked) {
    const auto along = [&](size_t i) { return lines[i].points[1] - lines[i].points[0]; };
    // Despite its name this is the sine times both lengths, which is what the division below
    // needs.
    const double sine = geometry::Cross(along(0), along(1)).z;
    std::vector<int> result{0, 0, 1};
    if (std::abs(sine) < 1e-9) return result;  // parallel lines have none
    const Vector_c between = lines[1].points[0] - lines[0].points[0];
    const Vector_c vertex = lines[0].points[0] + along(0) * (geometry::Cross(between, along(1)).z / sine);
    for (const size_t i : {0, 1}) {
        const Vector_c middle = (lines[i].points[0] + lines[i].points[1]) / 2;
        // A pick within a hundredth of the line's length from the vertex gives no clear direction,
        // so the middle of the line decides.
        const bool isAtVertex = geometry::Distance(picked[i], vertex) < geometry::Length(along(i)) / 100;
        // Becomes 1 when the leg runs against the line. With the vertex at (5,0) on a line from
        // (0,0) to (10,0), a pick at (8,0) gives 0 and one at (2,0) gives 1.
        result[i] = geometry::Dot((isAtVertex ? middle : picked[i]) - vertex, along(i)) < 0;
    }
    return result;
}

bool refuse(const char* label) {
    msgShowInfoLabel(label);
    return false;
}

// A circle is held by its centre wherever it was picked. For the others the nearer end counts, and
// the first one when both are equally far.
int nearestHandle(const db_sketch_item_s& item, const Vector_c& p) {
    if (item.kind == SKETCH_CIRCLE) return 2;
    return geometry::Distance(endOf(item, 1), p) < geometry::Distance(endOf(item, 0), p);
}

// The ties made while drawing ignore the answer, so a drawn item counts even when a tie to it is
// refused.
bool insertConstraint(const char* kind, const Ids_t& items, const std::vector<int>& handles, int sketch) {
    const auto constraint = sketches().Create(kind);
    constraint->Record().items = items;
    constraint->Record().handles = handles;
    return sketches().Insert(*constraint, sketch);
}

void tieEnds(const db_sketch_item_s& item, int sketch) {
    // The list is taken before any tie is inserted, so the new constraints are not walked through.
    const Ids_t others = models().GetChildren(sketch);
    for (const int end : {0, 1})
        for (const int id : others) {
            const auto other = id == item.id ? nullptr : sketches().Find(sketch, id);
            if (!other || (other->Record().kind != SKETCH_LINE && other->Record().kind != SKETCH_ARC)) continue;
            const int handle = nearestHandle(other->Record(), endOf(item, end));
            if (geometry::Distance(endOf(other->Record(), handle), endOf(item, end)) > touching) continue;
            insertConstraint("coincident", {id, item.id}, {handle, end}, sketch);
            // One tie for each end is enough; the search goes on with the other end.
            break;
        }
}

void tieCentre(const db_sketch_item_s& circle, int sketch) {  // the bore of a tube stays in its middle
    constexpr int centre = 2;
    for (const int id : models().GetChildren(sketch)) {
        const auto other = id == circle.id ? nullptr : sketches().Find(sketch, id);
        if (!other || other->Record().kind != SKETCH_CIRCLE) continue;
        // Compares centres and not radii, so circles of different size around one point are tied
        // together.
        if (geometry::Distance(endOf(other->Record(), centre), endOf(circle, centre)) > touching) continue;
        insertConstraint("coincident", {id, circle.id}, {centre, centre}, sketch);
        break;
    }
}

void keepLevel(const db_sketch_item_s& line, int sketch) {
    const Vector_c along = line.points[1] - line.points[0];
    // A line from (0,0) to (100,0.0005) rises less than the tolerance and is kept horizontal.
    if (std::abs(along.y) < touching) insertConstraint("horizontal", {line.id}, {}, sketch);
    if (std::abs(along.x) < touching) insertConstraint("vertical", {line.id}, {}, sketch);
}

}  // namespace

void sketchCheckWorkArea() {
    const int sketch = models().GetCurrentSketch();
    if (!sketch) return;
    const std::span object(&sketch, 1);
    // No flags means that the sketch fits, and the user is not asked.
    if (const int flags = cmdGetPlacementFlags(object)) cmdAskExpandForObjects(object, flags);
}

void sketchRedrawItem(int sketch) {
    models().CommitChanges();
    drDrawSketchWithItems(sketch);
}

void sketchExecuteItem(coSketchItem_c& item, int sketch) {
    sketches().Execute(item, sketch);
    sketchRedrawItem(sketch);
}

bool sketchDraw(const std::string& kind, const std::vector<Vector_c>& points, int sketch) {
    const bool wasDrawn = drIsSketchDrawingOn();
    // Drawing is off while the parts go in, so that one redraw at the end shows them together.
    drSetSketchDrawingOn(false);
    bool isAny = false;
    // A line advances point by point, so four points give three edges. Other kinds take all points
    // at once, and the loop ends after one round. Fewer than two points draw nothing.
    const size_t step = kind == "line" ? 1 : points.size();
    for (size_t i = 0; i + 1 < points.size(); i += step) {
        const auto item = sketches().Create(kind);
        if (!item) break;
        if (kind == "line")
            item->Record().points = {points[i], points[i + 1]};
        else
            item->Record().points = points;
        // An edge that is refused is left out, and the following ones are still tried.
        if (!sketches().Insert(*item, sketch)) continue;
        isAny = true;
        // Ties come after the insertion, since they refer to the item by its id. Each edge finds
        // the one before it already in the sketch, which holds a polyline together, and the last
        // edge of a closed one also finds the first.
        item->Record().kind == SKETCH_CIRCLE ? tieCentre(item->Record(), sketch) : tieEnds(item->Record(), sketch);
        if (item->Record().kind == SKETCH_LINE) keepLevel(item->Record(), sketch);
    }
    // Put back before the redraw, so that it runs under the setting the caller had.
    drSetSketchDrawingOn(wasDrawn);
    if (isAny) sketchRedrawItem(sketch);
    return isAny;
}

bool sketchConstrain(const std::string& kind, const Ids_t& items, const std::vector<Vector_c>& picked, int sketch) {
    const auto constraint = sketches().Create(kind);
    if (!constraint || items.empty()) return false;
    std::vector<db_sketch_item_s> about;
    for (const int id : items) {
        const auto item = sketches().Find(sketch, id);
        if (!item || (!isFigure(item->Record()) && !isPlane(item->Record()))) return refuse("albl_Pick_lines_arcs_or_circles");
        about.push_back(item->Record());
    }
    db_sketch_item_s& record = constraint->Record();
    record.items = items;
    // Has to come before the handles and the checks on the kind below, because it may change the
    // kind in the record.
    if (!takePlanes(about, record.kind)) return refuse("albl_Planes_take_distances_and_ends");
    // A constraint on a single item, or an item without a picked point, gets handle 0.
    for (size_t i = 0; i < items.size(); ++i)
        record.handles.push_back(i < picked.size() && items.size() > 1 ? nearestHandle(about[i], picked[i]) : 0);
    const bool areLines = std::ranges::all_of(about, [](const auto& item) { return item.kind == SKETCH_LINE; });
    // An angle needs the ends at the vertex instead of those nearest to the picks, so the handles
    // just collected are replaced.
    if (record.kind == SKETCH_ANGLE && areLines && about.size() == 2 && picked.size() == 2) record.handles = vertexEnds(about, picked);
    if (record.kind == SKETCH_CHAMFER && about.size() == 2) {  // at the corner where the two meet
        record.points = {diaGetNewSketchChamfer()};
        // Tries the four pairs of ends and keeps the closest. If the first line ends at (10,0)
        // where the second begins, the handles become 1 and 0. On equal gaps the first pair found
        // stays.
        double least = std::numeric_limits<double>::max();
        for (const int a : {0, 1})
            for (const int b : {0, 1})
                if (const double gap = geometry::Distance(endOf(about[0], a), endOf(about[1], b)); gap < least) {
                    least = gap;
                    record.handles = {a, b};
                }
    }
    if (!sketches().Insert(*constraint, sketch)) return refuse("albl_Constraints_contradict_each_other");
    sketchRedrawItem(sketch);
    return true;
}

void sketchHistoryStepA() {
    // Redraws only when a step was really taken back; at the start of the history nothing happens.
    if (const int sketch = models().GetCurrentSketch(); sketch && sketches().History(sketch).Undo()) sketchRedrawItem(sketch);
}

void sketchHistoryStepB() {
    if (const int sketch = models().GetCurrentSketch(); sketch && sketches().History(sketch).Redo()) sketchRedrawItem(sketch);
}

void sketchHandleObject(int id) {
    const int sketch = models().GetCurrentSketch();
    const auto item = sketch ? sketches().Find(sketch, id) : nullptr;
    if (!item) return;  // an object of another kind
    // Two classes of items stand for the history steps and run those instead of being executed
    // themselves.
    switch (sketches().Classify(id)) {
        case 18: sketchHistoryStepA(); break;
        case 19: sketchHistoryStepB(); break;
        default: sketchExecuteItem(*item, sketch);
    }
}

// Like sketchCopyOrMoveItems, this does not call sketchRedrawItem itself.
void DeleteSketchItem(int id) {
    const int sketch = models().GetCurrentSketch();
    if (const auto item = sketch ? sketches().Find(sketch, id) : nullptr) sketches().Remove(*item, sketch);
}

Ids_t sketchCopyOrMoveItems(const Ids_t& items, const sketchMovement_t& movement) {
    if (!models().GetCurrentSketch()) return {};
    Ids_t result = copyOrMove(items, movement);
    // Items moved in place come back under the same ids; the work area is checked only when new
    // ones were made.
    if (!result.empty() && result != items) sketchCheckWorkArea();
    return result;
}

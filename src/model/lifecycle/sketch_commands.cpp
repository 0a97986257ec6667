#include "model/lifecycle/sketch_commands.h"

#include <memory>
#include <span>

#include "base/model_library.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/types.h"
#include "model/copy_move/placement_checks.h"
#include "view/drawers/sketch_drawers.h"

namespace {

SketchService_c& sketches() { return models().Sketches(); }

// Each copy begins where the one before stands.
template <class Copy>
Ids_t copySeveral(Ids_t items, int copies, Copy copy) {
    Ids_t made;
    for (; copies > 0 && !items.empty(); --copies) {
        items = copy(items);
        made.insert(made.end(), items.begin(), items.end());
    }
    return made;
}

Ids_t copyOrMove(const Ids_t& items, const sketchMovement_t& movement) {
    const auto [isMirrored, isMoved, isTurned, isCopied, copies, by, mirror, centre, radians] = movement;
    if (isMirrored) return sketches().Mirror(items, movement.mirror[0], movement.mirror[1]);
    if (isMoved && isCopied) return copySeveral(items, copies, [&](const Ids_t& ids) { return sketches().Copy(ids, movement.by); });
    if (isMoved) return sketches().Move(items, by) ? items : Ids_t();
    if (!isTurned) return {};
    const auto turn = [&](const Ids_t& ids) { return sketches().Rotate(ids, movement.centre, movement.radians) ? ids : Ids_t(); };
    return isCopied ? copySeveral(items, copies, [&](const Ids_t& ids) { return turn(sketches().Copy(ids, {})); }) : turn(items);
}

}  // namespace

void sketchCheckWorkArea() {
    const int sketch = models().GetCurrentSketch();
    if (!sketch) return;
    const std::span object(&sketch, 1);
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

void sketchHistoryStepA() {
    if (const int sketch = models().GetCurrentSketch(); sketch && sketches().History(sketch).Undo()) sketchRedrawItem(sketch);
}

void sketchHistoryStepB() {
    if (const int sketch = models().GetCurrentSketch(); sketch && sketches().History(sketch).Redo()) sketchRedrawItem(sketch);
}

void sketchHandleObject(int id) {
    const int sketch = models().GetCurrentSketch();
    const auto item = sketch ? sketches().Find(sketch, id) : nullptr;
    if (!item) return;  // an object of another kind
    switch (sketches().Classify(id)) {
        case 18: sketchHistoryStepA(); break;
        case 19: sketchHistoryStepB(); break;
        default: sketchExecuteItem(*item, sketch);
    }
}

void DeleteSketchItem(int id) {
    const int sketch = models().GetCurrentSketch();
    if (const auto item = sketch ? sketches().Find(sketch, id) : nullptr) sketches().Remove(*item, sketch);
}

Ids_t sketchCopyOrMoveItems(const Ids_t& items, const sketchMovement_t& movement) {
    if (!models().GetCurrentSketch()) return {};
    Ids_t result = copyOrMove(items, movement);
    if (!result.empty() && result != items) sketchCheckWorkArea();
    return result;
}

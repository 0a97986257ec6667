/*
 * Lets handlers of direct manipulation query the event that is running and answer it. The asking
 * functions copy from shared state, chiefly dmEvents() and dmEventState(), into flat records, and
 * leave most of a record alone when there is nothing to tell. Points under the pointer are turned
 * from global coordinates into the current system on the way out, and a picked point is turned
 * back on the way in. The answering functions mostly set flags in the same state, which mark a
 * command, key or input as taken. They therefore have to be called while the event concerned is
 * still being handled.
 */
#include "openapi/interaction/manipulation_exports.h"

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/manipulation/events.h"
#include "view/snapping/snap_planes.h"
#include "view/snapping/snap_toolbar.h"

// The values are matched to the fields by position, so their order has to follow the struct. The
// view is written twice, to view and to viewAgain.
dotCursorData_s dotWriteCursorData(const glPickerData& from, int modifiers) {
    return {from.point, from.direction, from.up,   {}, from.view,      from.projection, from.x, from.y,
            from.width, from.height,    modifiers, 0,  from.tolerance, from.view,       0};
}

// The way back drops the modifiers, the window and the second view, for which the picker data has
// no place.
glPickerData dmCursorDataToPickerData(const dotCursorData_s& from) {
    return {from.point, from.direction, from.up, from.view, from.projection, from.x, from.y, from.width, from.height, from.tolerance};
}

namespace {

using geometry::DirectionToLocal, geometry::ToGlobal, geometry::ToLocal;

// With no command under way the answer is 0 and the record stays as it came.
int getCommand(dotCommandName_s& record) {
    const dmEvents_t& events = dmEvents();
    if (events.command.empty()) return 0;
    record.isLasting = events.isLasting;
    dotWrite(record.name, events.command);
    dotWrite(record.parameter, events.parameter);
    return 1;
}

int getEndedCommand(dotCommandName_s& record) {
    record.isLasting = dmEventState().isEndLasting;
    dotWrite(record.name, dmEventState().endedCommand);
    dotWrite(record.parameter, "__NotImplemented");
    return 1;
}

int getPicker(dotCommandName_s& record) {
    dotWrite(record.name, dmEvents().picker);
    return 1;
}

int getPlugin(dotDMPlugin_s& record) {
    dmPlugin_t plugin;
    // The plugin is asked for only while direct manipulation is active; otherwise the record stays
    // untouched.
    if (!dmIsActive() || !GetDirectManipulationPlugin(plugin)) return 0;
    record.number = plugin.number;
    dotWrite(record.name, plugin.name);
    std::ranges::copy(plugin.words, record.words);
    return 1;
}

int getPicked(dotPickedObjects_s& record) {
    const dmEvents_t& events = dmEvents();
    // A pick needs a kind and at least one id or point to count.
    if (!events.pickKind || (events.pickedIds.empty() && events.pickedPoints.empty())) return 0;
    record.kind = events.pickKind;
    // Ids and points are cut to the room in the record, independently of each other: 70 ids and 3
    // points give a count of 50 and a pointCount of 3.
    record.count = int32_t(std::min(events.pickedIds.size(), std::size(record.ids)));
    std::copy_n(events.pickedIds.begin(), record.count, record.ids);
    record.pointCount = int32_t(std::min(events.pickedPoints.size(), std::size(record.points)));
    // For these two kinds the points are converted to the current system; for others they are
    // passed on as they were stored.
    const bool isLocal = record.kind == dmPickedPoints || record.kind == dmPickedFace;
    for (int i = 0; i < record.pointCount; ++i) record.points[i] = isLocal ? ToLocal(events.pickedPoints[i]) : events.pickedPoints[i];
    return 1;
}

int getTyped(dotNumericInput_s& record) {
    const dmNumericInput_t* typed = dmEvents().typed;
    // Nothing typed still answers 1, with the record left as the caller sent it.
    if (!typed) return 1;
    std::ranges::copy(typed->values, record.values);
    record.angle = typed->angle;
    record.isSingle = typed->isSingle;
    record.repeatCount = typed->repeatCount;
    record.isPolar = typed->isPolar;
    // Values outside the known range are folded into one: a mode of 7 or -1 becomes 3, and a
    // repeat kind of 4 becomes 0.
    record.mode = typed->mode >= 0 && typed->mode <= 2 ? typed->mode : 3;
    record.repeatKind = typed->repeatKind >= 1 && typed->repeatKind <= 3 ? typed->repeatKind : 0;
    return 1;
}

// --- What is under the pointer -----------------------------------------------------------------------------

int getCursor(const dmMouseEvent_t& event, dotTolerationData_s& record) {
    if (!event.cursor) return 0;
    record.handle = event.handle;
    record.cursor = dotWriteCursorData(*event.cursor, event.modifiers);
    return 1;
}

int modeOf(int view) {
    // The type of plane matters only if the view yields a plane at all, hence the order of the two
    // tests.
    const diaSnapSettings_t snap = diaGetSnapSettings();
    return !io_get_projection_plane(view, snap) ? 1 : snap.type_plane == diaSnapWorkPlane ? 3 : 2;
}

// The full list is preferred, and the single nearest item stands in when the list is null or
// empty. The order is kept and the surplus cut: 14 rows for 10 places give the first 10, no list
// but a nearest row gives 1, neither gives 0.
template <class Item, class Out, size_t N, class Convert>
int32_t writeItems(const std::vector<Item>* all, const Item* single, Out (&list)[N], Convert convert) {
    const std::span<const Item> items = all && !all->empty() ? std::span(*all) : std::span(single, single ? 1 : 0);
    const size_t count = std::min(items.size(), N);
    std::transform(items.begin(), items.begin() + count, list, convert);
    return int32_t(count);
}

dotToleratedPoint_s pointOf(const glPickerRow_t& row) { return {row.id, row.sub, row.type, 0, ToLocal(row.point)}; }

dotToleratedLine_s lineOf(const glPickerRow_t& row) {
    return {row.id, row.sub, row.type, 0, ToLocal(row.vertices[0]), ToLocal(row.vertices[1]), ToLocal(row.point)};
}

// The normal goes through DirectionToLocal, since a direction must not be shifted by the origin of
// the current system as a point is.
dotToleratedPlane_s planeOf(const glPickerRow_t& row) {
    return {row.id, row.sub, row.type, 0, ToLocal(row.point), DirectionToLocal(row.normal), 0, 0};
}

dotSnapCandidate_s candidateOf(const glSnapPoint_t& snap) {
    dotSnapCandidate_s out{snap.objectId, 0, ToLocal(snap.point), int32_t(snap.HitType), snap.modelObjectId, {}, {}};
    // The first two additional points span the direction, the last one is the reference point.
    // With three of them and the corrected bit set, direction is second minus first and from is
    // the third.
    if (snap.nAdditionalPoint > 1) out.direction = ToLocal(snap.additionalPoints[1]) - ToLocal(snap.additionalPoints[0]);
    if (snap.HitType & GR_HIT_CORRECTED && snap.nAdditionalPoint > 0) out.from = ToLocal(snap.additionalPoints[snap.nAdditionalPoint - 1]);
    return out;
}

int getToleration(const dmMouseEvent_t& event, dotTolerationData_s& record) {
    // Must come first: it also makes sure that event.cursor, used below, is not null.
    if (!getCursor(event, record)) return 0;
    const glPickResults_t& found = event.found;
    record.mode = modeOf(event.cursor->view);
    record.pointCount = writeItems(found.objects, found.nearestObject, record.points, pointOf);
    record.lineCount = writeItems(found.lines, found.nearestLine, record.lines, lineOf);
    record.planeCount = writeItems(found.faces, found.nearestFace, record.planes, planeOf);
    // Cleared before the early return, so that a record used again does not show the candidates of
    // an earlier call.
    record.candidateCount = record.chosen = 0;
    if (!found.snapPoints) return 1;
    // A null single item is passed because candidates have no nearest one to fall back on.
    record.candidateCount =
        writeItems(&found.snapPoints->points, static_cast<const glSnapPoint_t*>(nullptr), record.candidates, candidateOf);
    record.chosen = found.snapPoints->index;
    return 1;
}

int getPickedPoint(dotToleratedPickedPoint_s& record) {
    record.point = ToLocal(dmPickedToleration().point);
    record.kind = int32_t(dmPickedToleration().kind);
    return 1;
}

int setPickedPoint(const dotToleratedPickedPoint_s& record) {
    // Checked before the assignment, so a bad point leaves the former pick in place.
    if (!dotAreNumbers({&record.point.x, 3})) return 0;
    dmPickedToleration() = {ToGlobal(record.point), uint32_t(record.kind), true};
    return 1;
}

// From 1 up the flag is set; 0 and negative values take it back. The answer is 1 in both cases.
int answer(bool& flag, int value) {
    flag = value >= 1;
    return 1;
}

}  // namespace

int dotExportGetCommandName(dotCommandName_s* command) { return dotServe(getCommand, command); }
int dotExportGetEndCommandName(dotCommandName_s* command) { return dotServe(getEndedCommand, command); }
int dotExportGetPickerCommand(dotCommandName_s* picker) { return dotServe(getPicker, picker); }
int dotExportGetDMPlugin(dotDMPlugin_s* plugin) { return dotServe(getPlugin, plugin); }
int dotExportGetPickedObjects(dotPickedObjects_s* picked) { return dotServe(getPicked, picked); }
int dotExportGetNumericInputValues(dotNumericInput_s* typed) { return dotServe(getTyped, typed); }

int dotExportGetPressedKey(int32_t* key) {
    return dotServe(
        [](int32_t& out) {
            out = dmHandleEvent().key;
            return 1;
        },
        key);
}

int dotExportGetHandleCursorData(dotTolerationData_s* data) {
    return dotServe([](auto& record) { return getCursor(dmHandleEvent(), record); }, data);
}

int dotExportGetHandleTolerationData(dotTolerationData_s* data) {
    return dotServe([](auto& record) { return getToleration(dmHandleEvent(), record); }, data);
}

int dotExportGetTolerationData(dotTolerationData_s* data) {
    return dotServe([](auto& record) { return getToleration(dmTolerationEvent(), record); }, data);
}

int dotExportGetToleratedPickedPoint(dotToleratedPickedPoint_s* point) { return dotServe(getPickedPoint, point); }
int dotExportGetDMBrepTypeID(char*) { return 0; }

int dotExportSetToleratedPickedPoint(dotToleratedPickedPoint_s* point) { return dotServe(setPickedPoint, point); }

int dotExportSetHitDmHandleId(int handle) {
    dmHitHandle() = handle;
    return 1;
}

int dotExportSetCommandConsumed() {
    dmEventState().isCommandTaken = true;
    // The single = is meant: it marks the plugin's event as taken, but only while direct
    // manipulation is active. The command itself has been marked above in either case.
    return dmIsActive() && (dmEvents().isPluginTaken = true);
}

int dotExportSetDeleteSelectedObjectsConsumed(int value) { return answer(dmEventState().isDeleteTaken, value); }
int dotExportNumericInputRequestConsumed(int value) { return answer(dmEvents().isTypingTaken, value); }
int dotExportNumericInputConsumed(int value) { return answer(dmEvents().isTypedTaken, value); }
int dotExportPopupMenuRequestConsumed(int value) { return answer(dmEvents().isMenuTaken, value); }
int dotExportConsumeKeyPressedEvent() { return answer(dmEvents().isKeyTaken, 1); }

int dotExportConsumeTolerationEvent() {
    glGetMouseManager()->ConsumeEvent();
    return 1;
}

// The record's contents are ignored. The listeners are created before the toleration is requested,
// and the result is 0 whatever dotServe returns.
int dotExportRegisterToleration(dotToleration_s* toleration) {
    const auto announce = [](auto&) {
        dmCreateListeners();
        dmRequestToleration();
        return 1;
    };
    dotServe(announce, toleration);
    return 0;
}

// The exchange stores the new state and yields the old one. Off before and isOn 1 gives 1; the
// same call again gives 0.
int dotExportSetDrawTSHandles(int isOn) { return std::exchange(dmEventState().areHandlesShown, isOn != 0) != (isOn != 0); }

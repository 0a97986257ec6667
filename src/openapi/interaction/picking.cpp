/*
 * Starts the picking commands that .NET code asks for, hands out what they gathered, and changes
 * the selection. One entry point serves both halves of a pick: with isStart set it launches a
 * command and leaves the callback in a single shared slot, without it it drains the lists of
 * picked_input.h. RunSynchronizationCallback empties that slot and calls what was in it. Rows to
 * select can be gathered over several calls before they are selected together.
 */
#include "openapi/interaction/picking.h"

#include <utility>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "dialogs/frame/status_bar.h"
#include "openapi/interaction/picked_input.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr size_t mostPicked = dotPointColumns_t::capacity;
constexpr int mostRows = 10'000'000;  // of one call

dotSynchronization_t waiting = nullptr;
std::vector<dotIdentifier_t> kept;  // to be selected

// The type picks a row and the subKind a column: 6 and 1 give DM_PICK_PART, 4 and 4 give
// PICK_ONE_FACE. Only subKind is checked here, so type must already be within 0 to 6, as pick sees
// to.
const char* stateOf(int type, int subKind) {
    static constexpr const char* positions[] = {"PICK_POSITION", "PICK_TWO_POSITIONS", "PICK_POLYGON", "PICK_ONE_LINE", "PICK_ONE_FACE"};
    static constexpr const char* positionsByHandles[] = {"DM_PICK_POSITION", "PICK_TWO_POSITIONS", "PICK_POLYGON", "DM_PICK_ONE_LINE",
                                                         "DM_PICK_ONE_FACE"};
    static constexpr const char* one[] = {"PICK_ONE_OBJECT", "PICK_ONE_PART", "PICK_ONE_WELD", "PICK_ONE_BOLTGROUP",
                                          "PICK_ONE_REINFORCEMENT"};
    static constexpr const char* oneByHandles[] = {"DM_PICK_OBJECT", "DM_PICK_PART", "DM_PICK_WELD", "DM_PICK_BOLTGROUP",
                                                   "DM_PICK_REINFORCEMENT"};
    static constexpr const char* several[] = {"PICK_N_OBJECTS", "PICK_N_PARTS", "PICK_N_WELDS", "PICK_N_BOLTGROUPS",
                                              "PICK_N_REINFORCEMENTS"};
    static constexpr const char* const* rows[] = {positions, one, several, positions, positions, positionsByHandles, oneByHandles};
    return subKind >= 0 && subKind <= 4 ? rows[type][subKind] : nullptr;
}

// The running command ends first, and with it the wait of whoever started that: the callback is for the new one alone.
bool startCommand(const char* name, const char* parameter, dotSynchronization_t finished) {
    das_sendmessage("INTERRUPT");
    SetSynchronizationCallback(finished);
    return kit_das_startcommand(name, parameter) == FNK_ERROR_OK;
}

int startPick(dotPickRecord_s& record) {
    const char* state = stateOf(record.type, record.subKind);
    if (!state) {  // who waits all the same hears of the next command's end
        SetSynchronizationCallback(record.finished);
        return 0;
    }
    const bool isStarted = startCommand("ailPickUserInput", state, record.finished);
    if (const std::string prompt = dotRead(record.prompt); isStarted && !prompt.empty()) msgShowPrompt("prompt", prompt);
    return isStarted;
}

// With 250 points picked, three calls return 99, 99 and 52; pointCount grows by what each has
// written, and the first two set hasMore.
int fetchPoints(dotPickRecord_s& record) {
    const std::vector<Vector_c> points = TakePickedPoints(mostPicked);
    record.pointCount += dotWritePoints(points, record.points);
    if (HasPickedPoints()) record.hasMore = 1;
    return int(points.size());
}

int fetchIdentifiers(dotPickRecord_s& record) {
    const std::vector<int> ids = TakePickedIdentifiers(mostPicked);
    for (size_t i = 0; i < ids.size(); ++i) {
        dotObjectType_t type{};
        dotGetDotTypeOfIdentifier(ids[i], type);
        record.ids[i] = ids[i];
        record.types[i] = type.type;
    }
    record.idCount += int32_t(ids.size());
    if (HasPickedIdentifiers()) record.hasMore = 1;
    return int(ids.size());
}

int pick(dotPickRecord_s& record) {
    if (record.type < 0 || record.type > 6) return 0;
    if (record.isStart) return startPick(record);
    const bool isPoints = record.type == 0 || record.type == 3 || record.type == 5;
    const int ids = isPoints ? 0 : fetchIdentifiers(record);
    // The sum is compared with 0, so the result is 1 when either list gave something. Type 4
    // drains both in the same call.
    return (isPoints || record.type == 4 ? fetchPoints(record) : 0) + ids > 0;
}

int selectRows(dotSelectRecord_s& record) {
    if (record.mode == 0) {
        kept.clear();
        selt_unselect_all();
        sel_notify_listeners();
        return 1;
    }
    if ((record.mode != 1 && record.mode != 2) || record.count < 0 || record.count > mostRows) return 0;
    kept.insert(kept.end(), record.rows, record.rows + record.count);
    if (record.mode == 1) return 1;
    constexpr int reference = 88;
    drSelection_t selected;
    // The kept rows are swapped out before the loop, so the next gathering starts empty. Rows
    // without a positive select type are dropped, and second survives only for type 88, where a
    // negative one becomes 0.
    for (const dotIdentifier_t& row : std::exchange(kept, {}))
        if (const int type = sel_get_object_select_type(row.id); type > 0)
            selected.push_back({row.id, type == reference ? std::max(row.second, 0) : 0, type});
    selt_add_list(selected, true);
    diaUpdateStatusBar();
    return !selected.empty();
}

}  // namespace

void SetSynchronizationCallback(dotSynchronization_t callback) {
    // A callback still waiting here would never be called, which the assertion reports.
    qzAssert(!waiting, "!s_SyncCB && \"Overriding synchronization callback, this may result in hanging applications\"");
    waiting = callback;
}

int RunSynchronizationCallback() {
    // The slot is emptied before the call, so that the callback may itself start a command with a
    // callback of its own.
    if (const dotSynchronization_t callback = std::exchange(waiting, nullptr)) callback();
    return 1;
}

int dotExportUIObjectPick(dotPickRecord_s* record) { return dotServeModel(pick, record); }
int dotExportUIObjectSelect(dotSelectRecord_s* record) { return dotServeModel(selectRows, record); }

int dotExportDasStartAction(const char* name, const char*) {
    // The reference is to the start of the whole string, so a zero there means an empty name,
    // which is refused.
    return dotServe([](const char& first) { return first && kit_das_startaction(&first) == FNK_ERROR_OK; }, name);
}

int dotExportDasStartCommand(const char* name, const char* parameter, dotSynchronization_t finished) {
    const auto start = [&](const char& first) { return first && startCommand(&first, parameter ? parameter : "", finished); };
    return dotServe(start, name);
}

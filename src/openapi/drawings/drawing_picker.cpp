/*
 * Runs a pick in two calls for .NET clients. The first call reaches start, which remembers the
 * client and starts the pick command; while that runs, the dotGrPicker functions at the end store
 * the view, points and objects under that client, and the second call reaches fetch, which hands
 * over the view and forgets the pick. Results are kept per client, but the variable client names
 * just the one that began last, so the command's functions work for that one. Clients of scripted
 * picks take another way, on which no command is started.
 */
#include "openapi/drawings/drawing_picker.h"

#include <algorithm>
#include <map>
#include <optional>

#include "base/kit/fenestra_interface.h"
#include "drawings/selection/ui_selector.h"
#include "openapi/drawings/object_handler.h"
#include "openapi/drawings/type_conversions.h"

namespace {

struct Pick_s {
    int value = 0, world = 0;
    // A command that ends without dotGrPickerSetWorld leaves this true, so fetch reports an
    // interruption.
    bool isInterrupted = true;  // until something is picked
};
std::map<dotClientId_t, Pick_s> picks;
std::map<dotClientId_t, dotGrFoundObjects_t> pickedObjects;
std::optional<dotClientId_t> client;  // that began the last pick
std::vector<int32_t> wantedTypes;     // of objects; none: any

int identifierOf(int id, int type) {  // clicks name views by their world
    // Ids up to dotGrSheetWorld are kept as they are, and so is a world for which no view is
    // found.
    const int view = type == GR_O_DRAWING_VIEWS && id > dotGrSheetWorld ? dotGrLibrary().GetIdentifierOfWorld(id) : 0;
    return view ? view : id;
}

int dotTypeOf(int id) { return GetDotTypeOfObject(id, dotGrLibrary().GetObjectType(id)); }
bool isWantedType(int type) { return type != DOT_GR_NONE && (wantedTypes.empty() || std::ranges::count(wantedTypes, type)); }

// A click on a dimension means its line, as in the editor, unless the program asks for single ones only.
int meantBy(int id) {
    const int line = dotGrLibrary().GetObjectType(id) == GR_O_DIMENSION ? dotGrLibrary().GetDimensionSetOf(id) : 0;
    return line && isWantedType(dotTypeOf(line)) ? line : id;
}

// The filter goes through identifierOf and meantBy as dotGrPickerBeginPick does, so what can be
// clicked and what is stored follow the same rule.
bool isWanted(const grsePickRecord_t& hit) { return isWantedType(dotTypeOf(meantBy(identifierOf(hit.id, hit.type)))); }

const char* stateOf(int type) {
    static constexpr const char* states[] = {"PICK_POSITION", "PICK_TWO_POSITIONS",     "PICK_THREE_POSITIONS", "PICK_N_POSITIONS",
                                             "PICK_POLYGON",  "PICK_OBJECT_WITH_TYPES", "PICK_N_OBJECTS"};
    const bool isKnown = qzAssert(type >= DOT_GR_PICK_POSITION && type <= DOT_GR_PICK_N_OBJECTS, "!\"Invalid PickerType\"");
    // Types count from 1 and the table from 0: type 6 gives states[5], "PICK_OBJECT_WITH_TYPES".
    // The order of the table must follow dotGrPickerType_e.
    return isKnown ? states[type - 1] : nullptr;
}

int start(const dotGrPickerRecord& record) {
    const char* const state = stateOf(record.type);
    if (!state) return 1;
    das_sendmessage("INTERRUPT");  // who waits for the running command is told first
    // Changes hands after the interrupt, because the command's functions find their client through
    // this variable.
    client = record.client;
    picks[*client] = {record.value};
    // Cleared for every type of pick, since meantBy also reads it when no filter is set; types
    // left from an earlier pick would change what a click means.
    wantedTypes.clear();
    if (record.type == DOT_GR_PICK_OBJECT_WITH_TYPES) {
        const dotGrClientScope_c lists(*client);
        dotGrPopIntList(wantedTypes);
        grseSetPickObjectFilter(isWanted);
    }
    SetSynchronizationCallback(record.finished);
    return kit_das_startcommand("ailGrPickUserInput", state) == FNK_ERROR_OK ? 0 : 1;
}

int fetch(dotGrPickerRecord& record) {
    const auto found = picks.find(record.client);
    // Without an entry the default pick is used: view 0, interrupted, and still result 0. As the
    // entry is erased below, a second fetch for the same pick reads as interrupted and drops the
    // client's results.
    const Pick_s pick = found == picks.end() ? Pick_s() : found->second;
    record.view = pick.world ? dotGrWorldToViewId(pick.world) : 0;
    record.isInterrupted = pick.isInterrupted;
    qzAssert(pick.world || pick.isInterrupted,
             "rPickerData.PickerWorld || rPickerData.Interrupted && \"Either World must be set or the pick was interrupted\"");
    if (found != picks.end()) picks.erase(found);
    if (pick.isInterrupted) {
        // Points and objects gathered before the interruption go too, so the client cannot read
        // half a pick.
        dotGrClientData().RemoveDataBuffer(record.client);
        pickedObjects.erase(record.client);
    }
    return 0;
}

int serveScripted(dotGrPickerRecord& record) {
    constexpr int wrongPick = 7;
    if (record.phase == 1) {
        client = record.client;
        SetSynchronizationCallback(record.finished);
        // Nothing has to be waited for, so the callback runs inside the first call; the scripted
        // pick itself is taken in the second.
        RunSynchronizationCallback();
        return 0;
    }
    const dotGrClientScope_c lists(record.client);
    const bool isAnswered = dotGrAnswerPickFromScriptedPicks(record);
    if (record.isInterrupted) pickedObjects.erase(record.client);
    return isAnswered ? 0 : wrongPick;
}

int serve(dotGrPickerRecord& record) {
    if (dotGrIsPluginInputClient(record.client)) return serveScripted(record);
    return record.phase == 1 ? start(record) : fetch(record);
}

}  // namespace

uint32_t dotGrExportPickerHandler(dotGrPickerRecord* record) { return models().IsModelOpen() ? dotGrServeCode(serve, record) : 1; }

uint32_t dotGrExportPickerCommandHandler(dotGrPickerCommandRecord* record) {
    if (!record) return 1;
    record->isInteractive = !dotGrIsPluginInputClient(record->client);
    return 0;
}

const dotGrFoundObjects_t* dotGrGetPickedObjects(const dotClientId_t& id) {
    const auto found = pickedObjects.find(id);
    // The pointer leads into the map and holds until the client's entry is erased, by
    // dotGrRemovePickedObjects or an interrupted pick.
    return found == pickedObjects.end() ? nullptr : &found->second;
}
void dotGrRemovePickedObjects(const dotClientId_t& id) { pickedObjects.erase(id); }

// --- For the pick command ----------------------------------------------------------------------------------

std::vector<std::string> dotGrPickerPopPrompts() {
    std::vector<std::string> prompts;
    if (client) {
        const dotGrClientScope_c lists(*client);
        dotGrPopStringList(prompts);
    }
    return prompts;
}

int dotGrPickerGetValue() {
    // The value is gone once fetch has erased the pick, which then gives 0 like having no client.
    const auto pick = client ? picks.find(*client) : picks.end();
    return pick == picks.end() ? 0 : pick->second.value;
}

bool dotGrPickerBeginPick(const Ids_t& objects) {
    if (!client) return false;
    dotGrFoundObjects_t& picked = pickedObjects[*client];
    if (!qzAssert(picked.empty(), "PickedObjects.Objects.GetCount() == 0")) picked.clear();
    dotGrEnumeratorMap_c found(&picked);
    for (const int id : objects) {
        const int type = dotGrLibrary().GetObjectType(id);
        // An id without an object type is taken for the world of a view; others may be replaced by
        // their dimension line.
        found.Add(type ? meantBy(id) : identifierOf(id, GR_O_DRAWING_VIEWS));
    }
    std::ranges::sort(picked, {}, &dotGrFound_t::id);
    return !picked.empty();
}

void dotGrPickerSetWorld(int view) {
    if (!client) return;
    Pick_s& pick = picks[*client];
    // World and flag change together, to keep the rule that fetch asserts: a pick that is not
    // interrupted has a world.
    pick.world = view;
    pick.isInterrupted = false;
}

bool dotGrPickerEndPick(const std::vector<Vector_c>& points) {
    if (!client) return false;
    const dotGrClientScope_c lists(*client);
    return dotGrSetPointList(points);
}

void dotGrPickerClearPoints() {
    // A client without a buffer has no points to clear, so no scope is opened for it.
    if (!client || !dotGrClientData().HasDataBuffer(*client)) return;
    const dotGrClientScope_c lists(*client);
    dotGrSetPointList({});
}

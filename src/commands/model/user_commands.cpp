/*
 * Lets other code ask the user for picks by name and hands the result back. acmdUserGetCommandCB
 * turns the request into a transition of the command states, and acmdUserInputCB later stores the
 * picked points or identifiers under the same request name and clears the context. Components and
 * macros take another way: acmdSetAndGetMacroInput finds the transition in a table and may leave a
 * list of object types for the picking code. The type list, the snap skip count with its origin
 * and the callback of the host are globals here, read from outside through the functions at the
 * end.
 */
#include "commands/model/user_commands.h"

#include <algorithm>
#include <climits>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/process/vg_export.h"
#include "commands/acmd_command_stack.h"
#include "commands/cursors.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/picks.h"
#include "model/components/component_input.h"
#include "model/operations/interaction.h"
#include "openapi/interaction/picked_input.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/mouse_events.h"
#include "view/selection/snap_records.h"
#include "view/snapping/snap_toolbar.h"

namespace {

// --- What was asked for --------------------------------------------------------------------------

constexpr std::string_view pointRequests[] = {"PICK_POSITION", "PICK_TWO_POSITIONS", "PICK_POLYGON", "PICK_ONE_LINE", "DM_PICK_ONE_LINE"};
constexpr std::string_view faceRequests[] = {"PICK_ONE_FACE", "DM_PICK_ONE_FACE"};
constexpr std::string_view objectRequests[] = {"PICK_ONE_OBJECT",        "PICK_ONE_PART",        "PICK_ONE_WELD", "PICK_ONE_BOLTGROUP",
                                               "PICK_ONE_REINFORCEMENT", "PICK_N_OBJECTS",       "PICK_N_PARTS",  "PICK_N_WELDS",
                                               "PICK_N_BOLTGROUPS",      "PICK_N_REINFORCEMENTS"};
// Names that count as known and so get their transition; acmdUserInputCB stores nothing for them.
constexpr std::string_view otherRequests[] = {"PICK_THREE_POSITIONS", "PICK_N_POSITIONS", "DM_PICK_POSITION",  "DM_PICK_OBJECT",
                                              "DM_PICK_PART",         "DM_PICK_WELD",     "DM_PICK_BOLTGROUP", "DM_PICK_REINFORCEMENT"};

template <size_t N>
bool isOneOf(std::string_view request, const std::string_view (&requests)[N]) {
    return std::ranges::find(requests, request) != std::end(requests);
}

// "PICK_ONE_FACE" leads to the transition "CMD_PICK_ONE_FACE". A null request becomes an empty
// name, which is in no list and so ends as the invalid command.
int acmdUserGetCommandCB(acmd_context_t*, void*, const char* request) {
    const std::string_view name = request ? request : "";
    const bool isKnown =
        isOneOf(name, pointRequests) || isOneOf(name, faceRequests) || isOneOf(name, objectRequests) || isOneOf(name, otherRequests);
    kit_das_settransitioncase(isKnown ? ("CMD_" + std::string(name)).c_str() : "CMD_INVALID_COMMAND");
    return 0;
}

// --- Handing it back -----------------------------------------------------------------------------

void handBackPoints(const acmd_context_t& context, bool isLineOfHandle) {
    // all and allIds collect over every input, while points and ids are only the buffers for one
    // input.
    std::vector<Vector_c> all, points;
    Ids_t allIds, ids;
    // The context numbers its inputs from 1, the array behind it from 0.
    for (int i = 1; i <= acmd_context_count(&context); ++i) {
        Vector_c point;
        int id;
        // A point input adds one point with its id. Any other input, or a point that cannot be
        // read, is tried as a list, and what gives neither is passed over.
        if (context.inputs[i - 1].IsPoint() && acmd_context_get_point_and_id(&context, i, point, id)) {
            all.push_back(point);
            allIds.push_back(id);
        } else if (acmd_context_get_points_and_ids(&context, i, points, ids)) {
            all.insert(all.end(), points.begin(), points.end());
            allIds.insert(allIds.end(), ids.begin(), ids.end());
        }
    }
    // DM_PICK_ONE_LINE is the one point request with the DM_ prefix, so a line is the right kind
    // here. The notice must come before the store below, which moves the points away.
    if (isLineOfHandle) dmNotifyObjectsPicked(dmPickedLine, allIds, all);
    StorePickedPoints(std::move(all));
}

void handBackFace(const acmd_context_t& context, bool isOfHandle) {
    const Ids_t faces = acmd_context_collect_object_ids(&context);
    model::FacePolygon_s face;
    // Only the first face counts. Without one, or when it has no outline to show, nothing is
    // stored and nobody is notified.
    if (faces.empty() || !model::Model_i::Get()->GetShownFace(faces[0], face) || face.points.empty()) return;
    const int owner[] = {face.part};
    // The identifier handed on is that of the part, not of the face. As with points, the notice
    // has to read the outline before it is moved.
    if (isOfHandle) dmNotifyObjectsPicked(dmPickedFace, owner, face.points);
    StorePickedIdentifiers({face.part});
    StorePickedPoints(std::move(face.points));
}

int acmdUserInputCB(acmd_context_t* context, void*, const char* request) {
    if (!context) return 0;
    acmd_context_drop_unused(*context);
    const std::string_view name = request ? request : "";
    const bool isOfHandle = name.starts_with("DM_");
    // The three lists share no name, so at most one of these branches runs. The context is cleared
    // in any case, also for a request that no branch takes.
    if (isOneOf(name, pointRequests)) handBackPoints(*context, isOfHandle);
    if (isOneOf(name, faceRequests)) handBackFace(*context, isOfHandle);
    if (isOneOf(name, objectRequests)) StorePickedIdentifiers(acmd_context_collect_object_ids(context));
    acmd_context_clear(*context);
    return 0;
}

// --- Input of components and macros --------------------------------------------------------------

std::vector<int> pickObjectTypes;

void acmd_set_pick_object_types(std::vector<int> types) {
    constexpr size_t most = 16;
    // Cuts the list to 16 and never pads it. The stored types stay until the next call replaces
    // them.
    types.resize(std::min(types.size(), most));
    pickObjectTypes = std::move(types);
}

void tellWhatTheLineIsFor() {  // of reinforcement, whose other points have been picked by now
    constexpr std::pair<std::string_view, const char*> lines[] = {{"ail_create_rebar_group", "Bars_are_placed_along_a_line"},
                                                                  {"ail_create_rebar_mesh", "Longitudinal_bars_follow_a_line"},
                                                                  {"ail_create_strand_rebar", "Strands_follow_a_line"}};
    // Other commands find no entry and keep the prompt they have.
    for (const auto& [command, prompt] : lines)
        if (command == acmd_stack_get_command_name()) msgShowPrompt("prompt", prompt);
}

int acmdSetAndGetMacroInput() {
    struct Entry {
        const char* transition = "END";
        bool hasTypes = false;
    };
    // The index is the kind that macroInputDefNext returns, so the order of the entries must not
    // change. Kind 5 gives "PICK_OBJECTS" and stores the types; kinds 0 and 13, and those past the
    // table, give "END".
    constexpr Entry entries[] = {{},
                                 {"PICK_POSITION"},
                                 {"PICK_TWO_POSITIONS"},
                                 {"PICK_POLYGON"},
                                 {"PICK_OBJECT", true},
                                 {"PICK_OBJECTS", true},
                                 {"PICK_N_POINTS"},
                                 {"PICK_1STPLANE", true},
                                 {"PICK_2NDPLANE", true},
                                 {"PICK_3RDPLANE", true},
                                 {"PICK_FITTING", true},
                                 {"PICK_POSITION_POINT", true},
                                 {"PICK_THREE_POSITIONS"},
                                 {},
                                 {"PICK_REFERENCE_POINT", true}};
    std::vector<int> types;
    const size_t kind = macroInputDefNext(types);
    const Entry entry = kind < std::size(entries) ? entries[kind] : Entry();
    // Kinds without types leave the earlier list as it was.
    if (entry.hasTypes) acmd_set_pick_object_types(std::move(types));
    constexpr size_t twoPositions = 2;
    if (kind == twoPositions) tellWhatTheLineIsFor();
    kit_das_settransitioncase(entry.transition);
    return 0;
}

int acmdSetPlaneObjectType() {
    acmd_set_pick_object_types({30});
    return 1;
}

// --- Stepping through what lies under the pointer ------------------------------------------------

int snapSkipCount = 0;
// Cursor position at the first skip; it has a meaning only while the count is above 0.
double snapSkipX = 0, snapSkipY = 0;

int acmdIncreaseSnapSkipCount() {
    // Only the step away from 0 records the origin, so further steps keep the place where the
    // skipping began.
    if (!snapSkipCount) {
        snapSkipX = acmd_get_cursor_x();
        snapSkipY = acmd_get_cursor_y();
    }
    // Stops at INT_MAX, since one more would overflow a signed int.
    if (snapSkipCount < INT_MAX) ++snapSkipCount;
    if (!glMouseManagerKeyPressed(1)) acmd_cursor_refresh();
    return 0;
}

int acmdDecreaseSnapSkipCount() {
    // Never falls below 0, and once at 0 the next increase records a new origin.
    snapSkipCount = std::max(snapSkipCount - 1, 0);
    if (!glMouseManagerKeyPressed(-1)) acmd_cursor_refresh();
    return 0;
}

int acmdLineSnapLock(acmd_context_t* context) {
    if (!context) return 0;
    diaSetCommandSnapOverride(GR_HIT_LINE);
    context->isSnapLocked = 1;
    return 0;
}

// --- The host program ----------------------------------------------------------------------------

acmdExternalAction_t externalAction = nullptr;

int acmdExternalActionCallback(const char* action) {
    acmdRunExternalAction(action);
    return 0;
}

int acmdDisplayVorskDepotra() {
    acmdRunExternalAction("Vorsk.Depotra.Launch");
    return 0;
}

}  // namespace

// Returns the callback just set, not the one before it. Null takes the host away again, and
// actions then do nothing.
VG_EXPORT acmdExternalAction_t acmdSetExternalActionCallback(acmdExternalAction_t callback) { return externalAction = callback; }

void acmdRunExternalAction(const char* action) {
    if (externalAction) externalAction(action);
}

bool acmdHasExternalActions() { return externalAction != nullptr; }

int acmd_reset_tools_after_context() {
    cmdResetPickerBuffers();
    return 1;
}

void acmd_notify_repeat_last_command() { dmRepeatLastCommandHook(); }

std::vector<int> acmd_get_pick_object_types() { return pickObjectTypes; }

int acmd_get_snap_skip_count() { return snapSkipCount; }
double acmd_get_snap_skip_origin_x() { return snapSkipX; }
double acmd_get_snap_skip_origin_y() { return snapSkipY; }

int acmd_reset_snap_skip_count() {
    // The origin can stay, because the next increase overwrites it when it finds the count at 0.
    snapSkipCount = 0;
    return 1;
}

// The callbacks live in the unnamed namespace, so these macros have to stand in the same file as
// the functions.
DA_CALLBACK(acmdUserGetCommandCB);
DA_CALLBACK(acmdUserInputCB);
DA_CALLBACK(acmdSetAndGetMacroInput);
DA_CALLBACK(acmdSetPlaneObjectType);
DA_CALLBACK(acmdIncreaseSnapSkipCount);
DA_CALLBACK(acmdDecreaseSnapSkipCount);
DA_CALLBACK(acmdLineSnapLock);
DA_CALLBACK(acmdExternalActionCallback);
DA_CALLBACK(acmdDisplayVorskDepotra);

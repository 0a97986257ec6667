/*
 * Keeps what the running command asks of the 3-D views, in variables shared by the functions here.
 * glSetState takes in a new state, turns the command's name into a navigation mode and marks a
 * pick as awaited; a null state takes that down again through endInteraction. glSetCommandFlags
 * works apart from this and keeps two flags derived from a command name. Other functions read
 * these variables or store a value for others to fetch.
 */
#include "view/windows/interaction.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/cursor_graphics.h"

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "commands/cursors.h"
#include "fundora/log.h"
#include "view/mouse3d/mouse_events.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/extension_snap.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

namespace {

constexpr std::string_view measuringCommands[] = {
    "ail_create_measure",   "ail_create_angle_measure",    "ail_create_arc_measure",          "ail_create_plane_cut",
    "ail_create_fitting",   "ail_set_workfloor_by_points", "ail_set_workfloor_by_two_points", "ail_create_surfacing_by_face",
    "ail_create_surfacing", "ail_create_surfacing_by_part"};

bool isActive = false, isMeasuring = false, copiesWithDialog = true, picksObjects = false;
std::string stateText, cursorName;
std::vector<int> cursorEvents;
int interactionValue = 0, interactionParameter = 0;

// When the two lists differ in length, the events of the previous state stay in force. Otherwise
// the first ten at most are kept.
void glSetCursorEvents(const acmd_input_state_t& state) {
    if (state.cursorTypes.size() != state.cursorEvents.size())
        return logPrintf(1, "Warning: number of cursor types differs from cursor events (glSetState)\n");
    cursorEvents = state.cursorEvents;
    cursorEvents.resize(std::min<size_t>(cursorEvents.size(), 10));
}

// isActive stays false while the mode is chosen and set, since glSetState raises it only
// afterwards. Pan, rotate, fly and clip plane return before the cursor name is touched and the
// zoom commands skip it, so glGetCursorName then still gives an earlier name.
int glInteractionModeForCommand(const std::string& stateName) {
    const std::string command = acmd_stack_get_command_name();
    isActive = false;
    if (command == "ailPan") return GL_REQUEST_PAN_COMMAND;
    if (command == "ailRotate") return GL_REQUEST_ROTATE_COMMAND;
    if (command == "ailFly") return GL_REQUEST_FLY;
    if (command == "ailCreateClipPlane") {
        glInstallClipPlaneCallbacks();
        return GL_REQUEST_CLIP_PLANE;
    }
    if (command != "ailZoomIn" && command != "ailZoomOut")
        cursorName = stateName == "SCROLL_PAN_ONLY" ? "hardware_cursor" : acmd_cursor_kind(command.c_str());
    return GL_REQUEST_PICK;
}

void endInteraction() {
    glSetViewNavigationMode(0);  // the first ends a navigation, the second what it had interrupted
    glSetViewNavigationMode(0);
    isActive = picksObjects = false;
    cursorEvents.clear();
    glRemoveCursorGraphics();
    glNotifyClipPlaneCursorEnd(true);
    glStopSpin();
    models().EndCursorFeedback();
    glSetAreaSelectionActive(false);
    glSetPressSeen(false);
}

}  // namespace

// The answer is 1 in each case, so it doesn't tell whether the state was taken. A state that
// doesn't list CLICK1 is passed over and leaves the earlier one standing.
int glSetState(const acmd_input_state_t* state) {
    if (!glGetCurrentWorld()) return 1;
    if (!state) {
        endInteraction();
        return 1;
    }
    if (!std::ranges::count(state->events, "CLICK1")) return 1;
    glSetCursorEvents(*state);
    stateText = state->subcommandParameter;
    glSetViewNavigationMode(glInteractionModeForCommand(state->parameter));
    isActive = true;
    return 1;
}

int glResetInteraction() {
    glMouseManagerResetCycling();
    io_reset_extension_points();
    // Cleared here because glSetState leaves it alone, also with null. The copy flag keeps its
    // value.
    isMeasuring = false;
    return glSetState(nullptr);
}

bool glIsStateActive() { return isActive; }
bool glCursorEventsInclude54() { return std::ranges::count(cursorEvents, 54); }
const std::string& glGetCursorName() { return cursorName; }
const std::string& glGetStateText() { return stateText; }

// Both flags are worked out anew at each call, so a command of neither kind undoes what the one
// before it set.
int glSetCommandFlags(const char* command) {
    const std::string_view name = command ? command : "";
    isMeasuring = std::ranges::count(measuringCommands, name);
    copiesWithDialog = name != "ail_copy_without_dialog";
    return isMeasuring || !copiesWithDialog;
}

bool glShowDimensionsWhileCreating() { return !isMeasuring && optOptions_c::Get().GetBool("QZ_DISPLAY_DIMENSIONS_WHEN_CREATING_OBJECTS"); }
bool glIsCopyWithDialog() { return copiesWithDialog; }

int glSetInteractionSwitch(bool on) {
    picksObjects = on;
    return 1;
}

bool glGetInteractionSwitch() { return picksObjects; }

int glSetInteractionValue(int value) {
    interactionValue = value;
    return 1;
}

int glGetInteractionValue() { return interactionValue; }

int glSetInteractionParameter(int value) {
    interactionParameter = value;
    return 1;
}

int glGetInteractionParameter() { return interactionParameter; }

int glIsMouseOverGlView() { return glFindPointerWindow() != nullptr; }

bool glGridPlanesVisibleWithUserPlanes() {
    constexpr unsigned userPlanes = 0x400000;
    const int view = wrld_get_current_world();
    applView_t record;
    // The record is filled only by the third step, so its flags may be tested only once that has
    // succeeded.
    return optOptions_c::Get().GetBool("QZ_GRID_PLANES_VISIBLE_WITH_USERPLANES") && glSelectWindowRow(view) &&
           wrld_get_view_record(view, record) && record.flags_a & userPlanes;
}

/*
 * Turns the state of a 3-D mouse or game controller into movements of the active view and into
 * commands. Reading the configuration fills maps from action names to axis or button numbers, and
 * from buttons to macros and kit actions; a poll looks up its work in them. It first moves the
 * view by the axes, then handles the buttons, some of which switch groups of axes off and on.
 * Polls do nothing until the start has opened a device, nor after its release.
 */
#include "shell/windows/input_device.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <locale>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/input.h"
#include "shell/settings/appl_macro.h"
#include "shell/settings/appl_start_up.h"
#include "shell/windows/view_commands.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/world/view_extents.h"
#include "view/world/work_area_zoom.h"

namespace {

// What the file says
std::map<std::string, int> diAxisByAction;  // also the button of a button action
std::map<std::string, double> diScaleByAction, diDeadZoneFactorByAction;
// Keyed by button, so a button has at most one macro and one kit action, the last line for it
// winning, but it may have both.
std::map<int, std::string> diKitActionByButton, diMacroByButton;

template <class Map>
typename Map::mapped_type lookUp(const Map& map, const typename Map::key_type& key, typename Map::mapped_type otherwise) {
    const auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}

std::optional<os::Controller_c> device;
bool isRotating = true, isZooming = true, isPanning = true;  // buttons switch the axes off and on

const waPoint_t origin;
constexpr int notch = 120;  // of a mouse wheel

// Configuration

std::string macroPath(const std::string& name) {
    if (name.find_first_of("\\/") != std::string::npos) return name;
    const std::vector<std::string> folders = applSplitAtSeparator(applGetMacroDirectory(), ';');
    const std::string file = applJoinPath("Modeling", name), found = applFindInFolders(folders, file);
    // A macro found nowhere still gets a path, in the first folder: columns.cs becomes
    // Modeling/columns.cs below it. An empty result would count as no macro when the button is
    // pressed.
    return !found.empty() || folders.empty() ? found : applJoinPath(folders.front(), file);
}

// The quotes let a name hold spaces. Without the closing quote getline takes the rest of the line,
// so the number fails to read and the caller drops the line.
bool readQuoted(std::istringstream& words, std::string& name, int& button) {  // "name" 5
    return words >> std::ws && words.get() == '"' && std::getline(words, name, '"') && words >> button;
}

void readLine(const std::string& line) {
    std::istringstream words(line);
    // Scales are written with a decimal point, whatever the global locale of the program uses.
    words.imbue(std::locale::classic());
    std::string action, name;
    int number;
    words >> action;
    if (action == "MACRO") {
        if (readQuoted(words, name, number)) diMacroByButton[number] = macroPath(name);
    } else if (action == "ACTION") {
        if (readQuoted(words, name, number)) diKitActionByButton[number] = name;
    } else if (words >> number) {
        diAxisByAction[action] = number;
        double value;
        // Once a number fails to read the stream stays failed, so a dead zone factor counts only
        // after a scale.
        if (words >> value) diScaleByAction[action] = value;
        if (words >> value) diDeadZoneFactorByAction[action] = value;
    }
}

std::string configurationFile() {
    optOptions_c& options = optOptions_c::Get();
    std::string path = options.GetString("QZ_DIRECTINPUT_CONFIG");
    if (path.empty()) path = applJoinPath(options.GetString("QZ_USER_SETTINGS_DIRECTORY"), "DirectInput.cfg");
    const std::string standard = options.GetString("QZ_DIRECTINPUT_CONFIG_DEFAULT");
    // The standard file is copied only where the user has none, so edits are kept. If neither
    // exists, the path is returned all the same.
    if (!tool_exist_file(path) && tool_exist_file(standard)) tool_copy_file_with_compression(standard, path, false);
    return path;
}

// Axes

double applDirectInputAxisValue(const std::string& action, const os::ControllerState_s& state, double& deadZone) {
    // Turns the axis number of the file into an index of state.axes, which runs X Y Z Rx Ry Rz:
    // axis 0, Rz, is at index 5 and axis 2, X, at index 0.
    static constexpr int places[] = {5, 3, 0, 1, 2, 4};  // Rz Rx X Y Z Ry
    // The caller's dead zone is scaled in place, so it must be compared with the value only after
    // this call.
    deadZone *= lookUp(diDeadZoneFactorByAction, action, 1);
    const int axis = lookUp(diAxisByAction, action, -1);
    return axis < 0 || axis > 5 ? 0 : -lookUp(diScaleByAction, action, 1) * state.axes[places[axis]];
}

// Taking the dead zone off lets movement start from 0 at its edge instead of jumping: with a dead
// zone of 0.7, 2 gives 1.3, -2 gives -1.3 and 0.7 gives 0.
double beyond(double value, double deadZone) {  // what is left of the value outside its dead zone
    return std::abs(value) > deadZone ? value - std::copysign(deadZone, value) : 0;
}

int wheelDelta(double value) {  // 0, or at least one step
    // The fraction is cut, so 3.7 gives -3, while 0.4 is raised to a whole step and gives -1. The
    // upper limit keeps the cast within the range of int.
    const int steps = static_cast<int>(std::clamp(std::abs(value), 1.0, 1e6));
    return value > 0 ? -steps : value < 0 ? steps : 0;
}

void moveView(int view, const os::ControllerState_s& state) {
    // deadZone is a copy here, so the factor of one axis does not reach the next. A raw 200 at
    // scale 1 becomes -2 for AXIS_ROTATE_Z, and -1.3 past the dead zone of 0.7.
    const auto axis = [&](const char* action, double deadZone, double divisor) {
        const double value = applDirectInputAxisValue(action, state, deadZone) / divisor;
        return beyond(value, deadZone);
    };
    if (isRotating) {
        if (const double angle = axis("AXIS_ROTATE_Z", 0.7, 100)) glRotateView(view, angle, 0);
        if (const double angle = axis("AXIS_ROTATE_X", 0.7, 100)) glRotateView(view, 0, -angle);
    }
    if (isPanning) {
        if (const double steps = axis("AXIS_PAN_X", 0.1, 1000)) glPanViewSteps(view, -steps, 0);
        if (const double steps = axis("AXIS_PAN_Y", 0.1, 1000)) glPanViewSteps(view, 0, steps);
    }
    if (isZooming) {  // both share one dead zone
        // Both lookups have to run before either value is cut, since each multiplies its factor
        // into deadZone: factors 2 and 3 make it 6.6 for both.
        double deadZone = 1.1;
        const double zoom = applDirectInputAxisValue("AXIS_ZOOM", state, deadZone) / 10;
        const double centred = applDirectInputAxisValue("AXIS_ZOOM_CENTERED", state, deadZone) / 10;
        if (const int delta = wheelDelta(beyond(zoom, deadZone))) waZoomWheel(delta, &origin);
        if (const int delta = wheelDelta(beyond(centred, deadZone))) waZoomWheelCentered(delta, &origin, 1);
    }
}

// Buttons

struct Place_s {
    int view;
    const char* workarea;
};
struct ButtonAction_s {
    const char* name;
    void (*run)(const Place_s&);
};

void setViewPoint(const Place_s&) {
    kit_das_startaction("SetViewPoint");
    dau_clickpointer(1);
}

// The names are looked up in diAxisByAction, so an action without a line in the file is not run,
// and several may share one button.
const ButtonAction_s buttonActions[] = {
    {"BUTTON_SET_VIEW_POINT", setViewPoint},
    {"BUTTON_ZOOM_ORIGINAL", [](const Place_s& at) { waZoomOriginal(at.workarea); }},
    {"BUTTON_ZOOM_TO_SELECTED", [](const Place_s&) { wrld_zoom_view_to_selection(); }},
    {"BUTTON_PAN_UP", [](const Place_s& at) { glPanViewSteps(at.view, 0, 0.3); }},
    {"BUTTON_PAN_LEFT", [](const Place_s& at) { glPanViewSteps(at.view, -0.3, 0); }},
    {"BUTTON_PAN_RIGHT", [](const Place_s& at) { glPanViewSteps(at.view, 0.3, 0); }},
    {"BUTTON_PAN_DOWN", [](const Place_s& at) { glPanViewSteps(at.view, 0, -0.3); }},
    {"BUTTON_ZOOM_IN", [](const Place_s&) { waZoomWheel(notch, &origin); }},
    {"BUTTON_ZOOM_OUT", [](const Place_s&) { waZoomWheel(-notch, &origin); }},
    {"BUTTON_ZOOM_IN_CENTERED", [](const Place_s&) { waZoomWheelCentered(notch, &origin, 1); }},
    {"BUTTON_ZOOM_OUT_CENTERED", [](const Place_s&) { waZoomWheelCentered(-notch, &origin, 1); }},
    {"BUTTON_FIT_WORKAREA_BY_OBJECTS", [](const Place_s&) { applFitWorkAreaByParts(); }},
    {"BUTTON_FIT_WORKAREA_ALL", [](const Place_s&) { applFitWorkArea(); }},
    {"BUTTON_INCREASE_FOV", [](const Place_s& at) { glChangeFieldOfView(at.view, 5); }},
    {"BUTTON_DECREASE_FOV", [](const Place_s& at) { glChangeFieldOfView(at.view, -5); }},
    {"BUTTON_TOGGLE_ROTATE", [](const Place_s&) { isRotating = !isRotating; }},
    {"BUTTON_TOGGLE_ZOOM", [](const Place_s&) { isZooming = !isZooming; }},
    {"BUTTON_TOGGLE_PAN", [](const Place_s&) { isPanning = !isPanning; }},
};

void showUnassigned(const os::ControllerState_s& state, const std::set<int>& handled) {  // for whoever writes the file
    // Remembers that the status text came from here, so letting go of the buttons clears it once
    // and leaves other messages alone.
    static bool isShown = false;
    std::string numbers;
    for (int button = 0; button < static_cast<int>(state.buttons.size()); ++button)
        if (state.buttons[button] && !handled.contains(button)) numbers += ' ' + std::to_string(button);
    if (!numbers.empty())
        msgShowByMode("", "DirectInput device button(s) down:" + numbers, msgPrompt);
    else if (isShown)
        msgClearStatusPart(2);
    isShown = !numbers.empty();
}

void applDirectInputHandleButtons(const os::ControllerState_s& state, const Place_s& place) {
    using Clock_t = std::chrono::steady_clock;
    // Shared by all buttons and set only when one of them did something: after a pause a press
    // acts at once, and then none acts for 200 ms.
    static Clock_t::time_point last;  // a button that is held acts again after a while
    const Clock_t::time_point now = Clock_t::now();
    if (now - last <= std::chrono::milliseconds(200)) return;

    const auto isDown = [&](int button) { return button >= 0 && button < static_cast<int>(state.buttons.size()) && state.buttons[button]; };
    std::set<int> handled;
    for (const auto& [name, run] : buttonActions)
        if (const int button = lookUp(diAxisByAction, name, -1); isDown(button)) {
            handled.insert(button);
            run(place);
        }
    for (int button = 0; button < static_cast<int>(state.buttons.size()); ++button) {
        if (!isDown(button)) continue;
        const std::string macro = lookUp(diMacroByButton, button, ""), action = lookUp(diKitActionByButton, button, "");
        if (!macro.empty()) applStartMacroAction(macro.c_str());
        if (!action.empty()) kit_das_startaction(action.c_str());
        if (!macro.empty() || !action.empty()) handled.insert(button);
    }
    if (lookUp(diAxisByAction, "BUTTON_INFO", -1) >= 0) showUnassigned(state, handled);
    if (!handled.empty()) last = now;
}

}  // namespace

bool applDirectInputReadConfig() {
    // Cleared before the file is opened, so lines taken out of it lose their effect, and a file
    // that cannot be opened leaves nothing assigned.
    diAxisByAction.clear();
    diScaleByAction.clear();
    diDeadZoneFactorByAction.clear();
    diKitActionByButton.clear();
    diMacroByButton.clear();
    const ToolFilePtr file = tool_open(configurationFile(), "r");
    if (!file) return false;
    for (std::string line; tool_read_line(file.get(), line, 7);) readLine(line);
    return true;
}

bool applDirectInputInit() {
    device = applDirectInputReadConfig() ? os::Controller_c::Open() : std::nullopt;
    if (!device) return false;
    constexpr const char* axes[] = {"X-axis", "Y-axis", "Z-axis", "X-rotate", "Y-rotate", "Z-rotate"};
    for (int axis = 0; axis < 6; ++axis)
        if (device->HasAxis(axis)) logPrintf(1, "DirectInput: %s found\n", axes[axis]);
    return true;
}

void applDirectInputPoll() {
    os::ControllerState_s state;
    if (!device || !device->Poll(state)) return;
    const char* active = dau_getactiveworkareaname();
    if (!active) return;
    const std::string workarea = active;  // an action may close it
    const Place_s place{applGetViewNumberFromName(active), workarea.c_str()};
    moveView(place.view, state);
    applDirectInputHandleButtons(state, place);
}

void applDirectInputRelease() { device.reset(); }

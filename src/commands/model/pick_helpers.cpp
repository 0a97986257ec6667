#include "commands/model/pick_helpers.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

#include "commands/callback.h"
#include "commands/cursors.h"
#include "commands/model/user_commands.h"
#include "fenestra/frames.h"

namespace {

int pickModifier = 0;
double cursorX = 0, cursorY = 0;

void endSkippingAwayFrom(double position, double origin) {
    if (acmd_get_snap_skip_count() && std::abs(position - origin) > acmd_cursor_tolerance()) acmd_reset_snap_skip_count();
}

}  // namespace

int acmd_is_double_start(const char* command, const char* parameter) {
    static std::chrono::steady_clock::time_point last;
    static std::pair<std::string, std::string> started;
    const auto now = std::chrono::steady_clock::now(), before = std::exchange(last, now);
    const std::pair<std::string, std::string> start(command ? command : "", parameter ? parameter : "");
    const bool isQuick = now - before < std::chrono::milliseconds(dau_getdoubleclicktime());
    if (isQuick && start == started && start.first != "ail_create_user_joint") {
        started = {};
        return 1;
    }
    started = start;
    return 0;
}

bool acmd_is_pick_object_command(const char* input) {
    constexpr std::string_view inputs[] = {"ail_pick_obj",         "ail_dm_pick_obj",
                                           "pick_object_or_area",  "pick_object_or_area_sequence",
                                           "pick_object_sequence", "macro_pick_object"};
    return std::ranges::find(inputs, input) != std::end(inputs);
}

int acmd_get_pick_modifier() { return pickModifier; }
int acmd_set_pick_modifier(int value) { return std::exchange(pickModifier, value); }

double acmd_get_cursor_x() { return cursorX; }
double acmd_get_cursor_y() { return cursorY; }
void acmd_set_cursor_x(double x) { endSkippingAwayFrom(cursorX = x, acmd_get_snap_skip_origin_x()); }
void acmd_set_cursor_y(double y) { endSkippingAwayFrom(cursorY = y, acmd_get_snap_skip_origin_y()); }
double acmd_get_snap_cursor_x(double x) { return acmd_get_snap_skip_count() ? acmd_get_snap_skip_origin_x() : x; }
double acmd_get_snap_cursor_y(double y) { return acmd_get_snap_skip_count() ? acmd_get_snap_skip_origin_y() : y; }

// Ends a list of points as the second button would.
static int acmdFinishPolygonInput() { return das_sendmessage("CLICK2"), 0; }
DA_CALLBACK(acmdFinishPolygonInput);

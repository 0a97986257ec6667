#include "dialogs/frame/numeric_snap.h"

#include <chrono>
#include <cmath>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "dialogs/frame/status_bar.h"
#include "fenestra/commands.h"
#include "fenestra/menus.h"
#include "plana/drawings.h"

namespace {

using Values_t = dia_snap_numeric_values_t;

constexpr int drawingMode = 2;
const char* const orthoSwitch = "ortho_pick";

Values_t numericSnap;

Values_t standardOf(int mode) {
    Values_t values;
    values.lock_autosnap = values.lock_relative = mode == drawingMode;
    return values;
}

int32_t& orthoLock(Values_t& values) {
    return optOptions_c::Get().GetBool("QZ_USE_SEMI_ORTHO") ? values.lock_semi_ortho : values.lock_ortho;
}

void copyParts(int parts, const Values_t& from) {
    const auto copy = [&](int part, auto... members) {
        if (parts & part) ((numericSnap.*members = from.*members), ...);
    };
    copy(diaSnapX, &Values_t::x);
    copy(diaSnapY, &Values_t::y);
    copy(diaSnapZ, &Values_t::z);
    copy(diaSnapXyAngle, &Values_t::xy_angle);
    copy(diaSnapXzAngle, &Values_t::xz_angle);
    copy(diaSnapLength, &Values_t::r);
    copy(diaSnapLocks, &Values_t::lock_x, &Values_t::lock_y, &Values_t::lock_z, &Values_t::lock_r, &Values_t::lock_xy_angle,
         &Values_t::lock_xz_angle);
    copy(diaSnapOrtho, &Values_t::lock_ortho, &Values_t::lock_semi_ortho);
    copy(diaSnapRelative, &Values_t::lock_relative);
    copy(diaSnapAutomatic, &Values_t::lock_autosnap);
    if (!(parts & diaSnapOrtho)) return;
    kit_dam_setcheckvalue(orthoSwitch, orthoLock(numericSnap));
    diaUpdateStatusBar();
}

// The locks leave one point only.
bool isPointDetermined(const Values_t& values, int mode) {
    const int locked = (values.lock_x != 0) + (values.lock_y != 0) + (values.lock_z != 0);
    if (locked == 3) return true;
    if (!values.lock_xy_angle || !values.lock_xz_angle) return values.lock_r && locked == 2;
    const double angle = std::abs(std::fmod(values.xy_angle, 180.1));
    const bool isVertical = std::abs(angle - 90) <= 0.1, isHorizontal = angle <= 0.1 || std::abs(angle - 180) <= 0.1;
    return values.lock_r || (mode == drawingMode && ((values.lock_x && !isVertical) || (values.lock_y && !isHorizontal)));
}

int pick() {
    using Clock_t = std::chrono::steady_clock;
    static Clock_t::time_point last;
    const Clock_t::time_point now = Clock_t::now();
    if (now - last <= std::chrono::milliseconds(100)) return 0;  // a key that repeats itself
    last = now;
    if (!isPointDetermined(numericSnap, drawings::Drawings_i::Get()->GetEditorMode()))
        numericSnap.lock_x = numericSnap.lock_y = numericSnap.lock_z = 1;
    das_sendmessage("numeric_pick");
    return 1;
}

}  // namespace

int diaNumericSnapGetValues(Values_t* values) { return values ? *values = numericSnap, 1 : 0; }

int diaNumericSnapSetValues(int parts, const Values_t* values) {
    if (!parts || !values) return 0;
    numericSnap.origin = values->origin;
    return copyParts(parts, *values), 1;
}

int diaNumericSnapResetValues(int parts, int mode) { return copyParts(parts, standardOf(mode)), 1; }

int diaNumericSnapCommand(const char* command) {
    static constexpr struct {
        std::string_view name;
        int32_t Values_t::*lock;
    } locks[] = {{"x", &Values_t::lock_x}, {"y", &Values_t::lock_y},
                 {"z", &Values_t::lock_z}, {"xy_angle", &Values_t::lock_xy_angle},
                 {"r", &Values_t::lock_r}, {"xz_angle", &Values_t::lock_xz_angle}};
    static constexpr struct {
        std::string_view name;
        double angle;
    } angles[] = {{"xy_angle_0", 0},     {"xy_angle_45", 45},   {"xy_angle_90", 90},   {"xy_angle_135", 135},
                  {"xy_angle_180", 180}, {"xy_angle_m45", -45}, {"xy_angle_m90", -90}, {"xy_angle_m135", -135}};
    const std::string_view name = command ? command : "";
    if (name == "pick") return pick();
    for (const auto& row : locks)
        if (row.name == name) numericSnap.*row.lock = !(numericSnap.*row.lock);
    for (const auto& row : angles)
        if (row.name == name) numericSnap.xy_angle = row.angle, numericSnap.lock_xy_angle = 1;
    return 1;
}

int dia_ortho_snap_cb() {
    int isOn = 0;
    const fnk_error error = dam_getcheckvalue(orthoSwitch, &isOn);
    orthoLock(numericSnap) = isOn;
    diaUpdateStatusBar();
    return error;
}
DA_CALLBACK(dia_ortho_snap_cb);

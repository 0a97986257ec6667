#include "dialogs/frame/numeric_snap.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/process.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "view/selection/numeric_snap.h"

namespace {

using Values_t = dia_snap_numeric_values_t;

const char* const orthoSwitch = "ortho_pick";

constexpr char dialog[] = "numeric_snap_dialog";

#define FIELD(name) DA_FIELD(Values_t, #name, name)
constexpr da_field_t fields[] = {FIELD(lock_autosnap),
                                 FIELD(lock_ortho),
                                 FIELD(lock_relative),
                                 FIELD(lock_x),
                                 FIELD(lock_y),
                                 FIELD(lock_z),
                                 FIELD(lock_r),
                                 FIELD(lock_xy_angle),
                                 FIELD(lock_xz_angle),
                                 FIELD(x),
                                 FIELD(y),
                                 FIELD(z),
                                 FIELD(r),
                                 FIELD(xy_angle),
                                 FIELD(xz_angle),
                                 {}};
#undef FIELD

struct Lock_s {
    std::string_view name;  // of its value's field
    int32_t Values_t::*lock;
    bool isSpatial = false;
};
constexpr Lock_s locks[] = {{"x", &Values_t::lock_x},
                            {"y", &Values_t::lock_y},
                            {"z", &Values_t::lock_z, true},
                            {"r", &Values_t::lock_r},
                            {"xy_angle", &Values_t::lock_xy_angle},
                            {"xz_angle", &Values_t::lock_xz_angle, true}};

Values_t numericSnap;
bool isShown = false;

int modeInUse() { return drawings::Drawings_i::Get()->GetEditorMode(); }

const Lock_s* lockOf(std::string_view name) {
    const auto found = std::ranges::find(locks, name, &Lock_s::name);
    return found == std::end(locks) ? nullptr : found;
}

int dia_select_snap_dialog_field_cb(const char* field) {
    if (field && diaSetCurrentDialog(dialog)) kit_dad_selectfield(field);
    return 0;
}

Values_t standardOf(int mode) {
    Values_t values;
    values.lock_autosnap = values.lock_relative = mode == drawings::EDITOR_DRAWING;
    return values;
}

int32_t& orthoLock(Values_t& values) {
    return optOptions_c::Get().GetBool("QZ_USE_SEMI_ORTHO") ? values.lock_semi_ortho : values.lock_ortho;
}

std::array<int32_t, 3> shownLocks() { return {numericSnap.lock_x, numericSnap.lock_y, numericSnap.lock_z}; }  // in the status bar

void copyParts(int parts, const Values_t& from) {
    const auto before = shownLocks();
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
    diaNumericSnapRefresh(parts);
    if (shownLocks() != before) diaUpdatePickStatus();
}

int pick() {
    using Clock_t = std::chrono::steady_clock;
    static Clock_t::time_point last;
    const Clock_t::time_point now = Clock_t::now();
    if (now - last <= std::chrono::milliseconds(100)) return 0;  // a key that repeats itself
    last = now;
    if (!diaNumericSnapPointDetermined(numericSnap, modeInUse())) {
        numericSnap.lock_x = numericSnap.lock_y = numericSnap.lock_z = 1;
        diaNumericSnapRefresh(diaSnapAll);
    }
    das_sendmessage("numeric_pick");
    return 1;
}

void takeField(const char* name) {  // that the user has changed
    const diaCurrentDialogScope_c scope{dialog};
    for (const da_field_t* field = fields; scope && name && field->name; ++field)
        if (std::string_view(name) == field->name)
            kit_dad_getfieldvalue(name, field->offset == offsetof(Values_t, lock_ortho)
                                            ? static_cast<void*>(&orthoLock(numericSnap))
                                            : reinterpret_cast<char*>(&numericSnap) + field->offset);
}

int dia_snap_set_value_cb(const char*, const char*, const char* field) {
    constexpr int tab = 9, enter = 13, shift = 16;
    if (field) {
        const std::string_view name = field;
        takeField(field);
        if (const Lock_s* typed = lockOf(name)) numericSnap.*typed->lock = 1;
        if (name == "xy_angle") numericSnap.xy_angle = std::remainder(numericSnap.xy_angle, 360);  // the same direction
        if (name == "xz_angle") numericSnap.xz_angle = std::remainder(numericSnap.xz_angle, 360);
        if (tools::getasynckeystate(enter)) diaFocusActiveWorkArea();
        diaNumericSnapRefresh(diaSnapAll);
        if (tools::getasynckeystate(tab))
            dia_select_snap_dialog_field_cb(diaNumericSnapNextField(field, tools::getasynckeystate(shift) ? -1 : 1, modeInUse()));
    }
    if (numericSnap.lock_autosnap && diaNumericSnapPointDetermined(numericSnap, modeInUse())) {
        diaFocusActiveWorkArea();
        das_sendmessage("numeric_pick");
    }
    return 0;
}

int dia_snap_lock_cb(const char*, const char* field, const char* tag) {
    takeField(field);
    const std::string_view name = tag ? tag : "";
    if (name == "relative") numericSnap.lock_relative ? selt_numeric_relative_on() : selt_numeric_relative_off();
    diaNumericSnapRefresh(diaSnapOrtho);
    if (name == "automatic_snap" || name == "ortho" || name == "relative") {
        diaFocusActiveWorkArea();
        return 0;
    }
    return dia_select_snap_dialog_field_cb(tag);
}

}  // namespace

int dia_ortho_snap_cb() {
    int isOn = 0;
    const fnk_error error = kit_dam_getcheckvalue(orthoSwitch, &isOn);
    orthoLock(numericSnap) = isOn;
    diaNumericSnapRefresh(diaSnapOrtho);
    return error;
}

int diaNumericSnapGetValues(Values_t* values) {
    if (!values) return 0;
    *values = numericSnap;
    return 1;
}

int diaNumericSnapSetValues(int parts, const Values_t* values) {
    if (!parts || !values) return 0;
    numericSnap.origin = values->origin;
    copyParts(parts, *values);
    return 1;
}

int diaNumericSnapResetValues(int parts, int mode) {
    copyParts(parts, standardOf(mode));
    return 1;
}

int diaNumericSnapRefresh(int parts) {
    if (diaIsDialogDisplayed(dialog))
        if (const diaCurrentDialogScope_c scope{dialog}) {
            kit_dad_setfieldvalues();
            kit_dad_setfieldvalue("lock_ortho", &orthoLock(numericSnap));  // one box for both kinds
            kit_daf_refreshframe(dialog);
        }
    if (parts & diaSnapOrtho) {
        kit_dam_setcheckvalue(orthoSwitch, orthoLock(numericSnap));
        diaUpdateStatusBar();
    }
    return 1;
}

// ---- The dialog

int diaNumericSnapSetMode(int mode) {
    numericSnap = standardOf(mode);
    diaNumericSnapRefresh(diaSnapAll);
    int isWanted = 0;
    diaGetRegistryInt("GUI", dialog, "Visible", &isWanted);
    const bool isThere = isShown && diaIsDialogDisplayed(dialog);
    if (isWanted == 1 && !isThere) diaNumericSnapShow(mode);
    if (isWanted == 0 && isThere) diaNumericSnapHide();
    isShown = isWanted == 1;
    diaNumericSnapSetFieldStates(acmd_get_context_depth() != 0, mode);
    return 0;
}

int diaNumericSnapShow(int mode) {
    numericSnap = standardOf(mode);
    isShown = diaShowDialogBar(dialog, dialog, &numericSnap);
    SetSnapModeActive(1);
    diaNumericSnapSetFieldStates(acmd_get_context_depth() != 0, mode);
    return diaNumericSnapRefresh(diaSnapAll);
}

int diaNumericSnapHide() {
    isShown = false;
    diaHideDialogBar(dialog);
    return 1;
}

int diaNumericSnapDialogClosed() {
    isShown = false;
    diaForgetDialogBar(dialog);
    return 1;
}

int diaNumericSnapSetFieldStates(int enable, int mode) {
    if (!diaIsDialogDisplayed(dialog)) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    for (const char* field : {"lock_xz_angle", "xz_angle", "lock_z", "z"}) kit_dad_setfieldvisible(field, mode != drawings::EDITOR_DRAWING);
    if (mode == drawings::EDITOR_DRAWING) {
        numericSnap.lock_z = numericSnap.lock_xz_angle = 1;
        numericSnap.z = 0;
    }
    if (int32_t isOn = 0; enable == -1) {
        diaGetFieldAttribute("x", diaFieldSensitive, &isOn);
        enable = !isOn;
    }
    if (!enable) kit_dam_enableaction("acmd_snap_toggle_lock_cb");
    for (const da_field_t* field = fields; field->name; ++field) diaSetFieldAttributeFlag(field->name, diaFieldSensitive, enable);
    return 1;
}

const char* diaNumericSnapNextField(const char* field, int direction, int mode) {
    const Lock_s* from = lockOf(field ? field : "");
    if (!from) return nullptr;
    const auto count = std::ssize(locks);
    for (auto i = from - locks;;) {
        i = direction < 0 ? (i + count - 1) % count : i + 1;
        if (i == count) return "lock_x";
        if (!locks[i].isSpatial || mode != drawings::EDITOR_DRAWING) return locks[i].name.data();
    }
}

bool diaNumericSnapPointDetermined(const Values_t& values, int mode) {
    const int locked = (values.lock_x != 0) + (values.lock_y != 0) + (values.lock_z != 0);
    if (locked == 3) return true;
    if (!values.lock_xy_angle || !values.lock_xz_angle) return values.lock_r && locked == 2;
    const double angle = std::abs(std::fmod(values.xy_angle, 180.1));
    const bool isVertical = std::abs(angle - 90) <= 0.1, isHorizontal = angle <= 0.1 || std::abs(angle - 180) <= 0.1;
    return values.lock_r || (mode == drawings::EDITOR_DRAWING && ((values.lock_x && !isVertical) || (values.lock_y && !isHorizontal)));
}

int diaNumericSnapCommand(const char* command) {
    static constexpr struct {
        std::string_view name;
        double angle;
    } angles[] = {{"xy_angle_0", 0},     {"xy_angle_45", 45},   {"xy_angle_90", 90},   {"xy_angle_135", 135},
                  {"xy_angle_180", 180}, {"xy_angle_m45", -45}, {"xy_angle_m90", -90}, {"xy_angle_m135", -135}};
    const std::string_view name = command ? command : "";
    if (name == "pick") return pick();
    const char* focus = nullptr;
    if (const Lock_s* row = lockOf(name)) {
        numericSnap.*row->lock = !(numericSnap.*row->lock);
        focus = command;
    }
    for (const auto& row : angles)
        if (row.name == name) {
            numericSnap.xy_angle = row.angle;
            numericSnap.lock_xy_angle = 1;
            focus = "r";
        }
    diaNumericSnapRefresh(diaSnapAll);
    dia_select_snap_dialog_field_cb(focus);
    return 1;
}

DA_RECORD(dia_snap_numeric_values_t);
DA_DIALOG(numeric_snap_dialog, fields);
DA_CALLBACK(dia_ortho_snap_cb);
DA_CALLBACK(dia_snap_lock_cb);
DA_CALLBACK(dia_snap_set_value_cb);
DA_CALLBACK(dia_select_snap_dialog_field_cb);

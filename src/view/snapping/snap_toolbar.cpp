/*
 * Keeps one set of snap switches for the process and mirrors it into the tool options of the main
 * frame. A click reaches a callback, which reads or flips the switches, settles the two that
 * exclude each other and writes the set back, so that the buttons follow the stored state. Other
 * code gets the set as a copy, replaces it whole or exchanges it as a packed integer. The override
 * that a button sets lives in the same struct, but has buttons of its own.
 */
#include "view/snapping/snap_toolbar.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/cursors.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"

namespace {

using Settings_t = diaSnapSettings_t;

constexpr int viewDepthBit = 0x200, inSpaceBit = 0x400, workPlaneBit = 0x2000;  // beside those of the kinds

constexpr char mainFrame[] = "main_frame";

Settings_t settings;

int editorInUse() { return drawings::Drawings_i::Get()->GetEditorMode(); }

struct Field_s {
    std::string name;
    int Settings_t::*value;
};
// Pairs the name of each option with the switch behind it, so that reading and writing the toolbar
// run over the same list. Drawings use the same switches under names with "gr_" in front, and have
// no fields for lines, depth or plane.
std::vector<Field_s> shownIn(int editor) {
    const bool isDrawing = editor == drawings::EDITOR_DRAWING;
    std::vector<Field_s> fields;
    for (const snapKind_t& kind : snapKinds)
        if (!isDrawing || kind.bit != GR_HIT_LINE) fields.push_back({(isDrawing ? "gr_" : "") + std::string(kind.button), kind.isOn});
    if (!isDrawing)
        fields.insert(fields.end(), {{"depth_position_om", &Settings_t::depth_position_om}, {"type_plane", &Settings_t::type_plane}});
    return fields;
}

void settleNearAndLine(const Settings_t& before) {  // they exclude each other; the one that was just switched on wins
    // The old state tells which of the two is new: with line on before and both on now, near is
    // the newcomer and line goes off. If both come on in one step, the first test clears line and
    // near stays.
    if (settings.near_tb && !before.near_tb) settings.line_tb = 0;
    if (settings.line_tb && !before.line_tb) settings.near_tb = 0;
}

bool diaReadSnapToolbar(int editor) {
    const Settings_t before = settings;
    for (const Field_s& field : shownIn(editor))
        if (kit_daf_gettooloptionvalue(mainFrame, field.name.c_str(), &(settings.*field.value))) return false;
    // The drawing toolbar has no field for this one, so a value left by the other editor would
    // stay on unseen.
    if (editor == drawings::EDITOR_DRAWING) settings.line_tb = 0;
    settleNearAndLine(before);
    return true;
}

int dia_snap_setting_cb() {
    // Noted before the read, since the views are redrawn only when the plane has changed.
    const int plane = settings.type_plane;
    if (diaReadSnapToolbar(editorInUse())) diaUpdateSnapToolbar(editorInUse());
    if (settings.type_plane != plane) {
        io_redraw_snap_views();
        io_redraw_views_by_name();
    }
    diaFocusWorkAreaLater();
    return 0;
}

int diaToggleSnapValueCB(const char* field) {
    const std::string_view name = field ? field : "";
    const Settings_t before = settings;
    for (const snapKind_t& kind : snapKinds)
        if (name == kind.button) settings.*kind.isOn = !(settings.*kind.isOn);
    settleNearAndLine(before);
    // Pressing the button of the active depth returns to automatic depth; pressing the other one
    // switches straight over to it.
    int& depth = settings.depth_position_om;
    if (name == "depth_position_3D") depth = depth == diaSnapInSpace ? diaSnapAutoDepth : diaSnapInSpace;
    if (name == "depth_position_plane") depth = depth == diaSnapOnPlane ? diaSnapAutoDepth : diaSnapOnPlane;
    diaUpdateSnapToolbar(editorInUse());
    acmd_cursor_refresh();
    return 0;
}

std::string overrideOf(const snapKind_t& kind) { return "or_" + std::string(kind.button); }

void showOverride() {
    for (const snapKind_t& kind : snapKinds) {
        if (kind.place == snapFrom) continue;
        const int32_t isOn = kind.bit == settings.override;
        kit_daf_settooloptionvalue(mainFrame, overrideOf(kind).c_str(), &isOn);
        kit_dam_setcheckvalue(overrideOf(kind).c_str(), isOn);
    }
    kit_dam_setcheckvalue("or_none_tb", 0);  // it ends the others and has no state of its own
}

int diaSnapOverrideCB(const char* field) {  // by button, menu or key: the same one again ends it
    if (!field) return 0;
    // Looks for the kind whose override button has this name. An unknown name, such as that of the
    // button for none, ends the override just as a repeated press does.
    const auto found = std::ranges::find(snapKinds, field, overrideOf);
    settings.override = found == std::end(snapKinds) || found->bit == settings.override ? GR_HIT_TYPE_NONE : found->bit;
    showOverride();
    return 0;
}

}  // namespace

diaSnapSettings_t diaGetSnapSettings() { return settings; }
int diaGetSnapPlane() { return settings.type_plane; }

int diaSetSnapSettings(const diaSnapSettings_t& given, bool isShown) {
    settings = given;
    if (isShown) diaUpdateSnapToolbar(editorInUse());
    return 1;
}

int diaUpdateSnapToolbar(int editor) {
    for (const Field_s& field : shownIn(editor)) kit_daf_settooloptionvalue(mainFrame, field.name.c_str(), &(settings.*field.value));
    return 0;
}

int diaGetSnapSettingsBits() {
    int packed = settings.depth_position_om == diaSnapViewDepth ? viewDepthBit
                 : settings.depth_position_om == diaSnapInSpace ? inSpaceBit
                                                                : 0;
    for (const snapKind_t& kind : snapKinds) packed |= settings.*kind.isOn ? kind.packed : 0;
    return packed | (settings.type_plane == diaSnapWorkPlane ? workPlaneBit : 0);
}

int diaSetSnapSettingsBits(int packed) {
    for (const snapKind_t& kind : snapKinds) settings.*kind.isOn = (packed & kind.packed) != 0;
    // The bit for view depth is tested first and wins if both are set. With neither, depth is
    // automatic.
    settings.depth_position_om = packed & viewDepthBit ? diaSnapViewDepth : packed & inSpaceBit ? diaSnapInSpace : diaSnapAutoDepth;
    settings.type_plane = packed & workPlaneBit ? diaSnapWorkPlane : diaSnapViewPlane;
    diaUpdateSnapToolbar(editorInUse());
    return 1;
}

bool diaClearSnapOverride() {
    // The buttons are touched only if an override was set, so calling this after every pick costs
    // little.
    if (std::exchange(settings.override, 0)) showOverride();
    return true;
}

// The old mask is returned so that a command can put it back when it ends.
int diaSetCommandSnapOverride(int mask) { return int(std::exchange(settings.commandOverride, mask)); }

void diaSetCommandSnapAddition(int mask) { settings.commandAddition = unsigned(mask); }

bool IsSnapSymbolDisplayOn() {
    return optOptions_c::Get().GetBool(editorInUse() == drawings::EDITOR_DRAWING ? "QZ_DRAWING_SNAP_DISPLAY_SYMBOL"
                                                                                 : "QZ_SNAP_DISPLAY_SYMBOL");
}

DA_CALLBACK(dia_snap_setting_cb);
DA_CALLBACK(diaToggleSnapValueCB);
DA_CALLBACK(diaSnapOverrideCB);
DA_CALLBACK_AS(diaSnapOverrideACB, diaSnapOverrideCB);
DA_CALLBACK_AS(diaSnapOverrideMCB, diaSnapOverrideCB);

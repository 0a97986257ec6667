#include "view/snapping/snap_toolbar.h"

#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/cursors.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/selection/snap_records.h"

namespace {

using Settings_t = diaSnapSettings_t;

struct Switch_s {
    const char* name;
    int Settings_t::*word;
    int bit;  // of the packed form; 0 for a choice
};
#define SWITCH(name, bit) \
    { #name, &Settings_t::name, bit }
constexpr Switch_s switches[] = {SWITCH(points_tb, 0x800),  SWITCH(end_tb, 0x4),           SWITCH(center_tb, 0x8),
                                 SWITCH(mid_tb, 0x10),      SWITCH(intersection_tb, 0x20), SWITCH(perpendicular_tb, 0x40),
                                 SWITCH(near_tb, 0x80),     SWITCH(extension_tb, 0x1000),  SWITCH(free_tb, 0x100),
                                 SWITCH(reference_tb, 0x1), SWITCH(geometry_tb, 0x2),      SWITCH(depth_position_om, 0),
                                 SWITCH(type_plane, 0),     SWITCH(line_tb, 0x4000)};
#undef SWITCH
constexpr int onlyInModels = 3;  // the last ones: a drawing has no depth, and gives points alone
constexpr int viewDepthBit = 0x200, inSpaceBit = 0x400, workPlaneBit = 0x2000;

constexpr std::pair<std::string_view, unsigned> overrides[] = {{"or_points_tb", GR_HIT_POINT},
                                                               {"or_end_tb", GR_HIT_END},
                                                               {"or_center_tb", GR_HIT_CENTER},
                                                               {"or_mid_tb", GR_HIT_MIDDLE},
                                                               {"or_intersection_tb", GR_HIT_INTERSECTION},
                                                               {"or_perpendicular_tb", GR_HIT_PERPENDICULAR},
                                                               {"or_near_tb", GR_HIT_NEAR},
                                                               {"or_extension_tb", GR_HIT_EXTENSION},
                                                               {"or_free_tb", GR_HIT_FREE},
                                                               {"or_line_tb", GR_HIT_LINE}};

constexpr int drawingEditor = 2;
constexpr char mainFrame[] = "main_frame";

Settings_t settings;

int editorInUse() { return drawings::Drawings_i::Get()->GetEditorMode(); }
std::string diaSnapToolbarFieldName(const char* name, int editor) { return (editor == drawingEditor ? "gr_" : "") + std::string(name); }

std::span<const Switch_s> shownIn(int editor) {
    return std::span(switches).first(std::size(switches) - (editor == drawingEditor ? onlyInModels : 0));
}

void settleNearAndLine(const Settings_t& before) {  // they exclude each other; the one that was just switched on wins
    if (settings.near_tb && !before.near_tb) settings.line_tb = 0;
    if (settings.line_tb && !before.line_tb) settings.near_tb = 0;
}

bool diaReadSnapToolbar(int editor) {
    const Settings_t before = settings;
    for (const Switch_s& each : shownIn(editor))
        if (kit_daf_gettooloptionvalue(mainFrame, diaSnapToolbarFieldName(each.name, editor).c_str(), &(settings.*each.word))) return false;
    if (editor == drawingEditor) settings.line_tb = 0;
    settleNearAndLine(before);
    return true;
}

int dia_snap_setting_cb() {
    const int plane = settings.type_plane;
    if (diaReadSnapToolbar(editorInUse())) diaUpdateSnapToolbar(editorInUse());
    if (settings.type_plane != plane) io_redraw_snap_views(), io_redraw_views_by_name();
    diaFocusWorkAreaLater();
    return 0;
}

int diaToggleSnapValueCB(const char* field) {
    const std::string_view name = field ? field : "";
    const Settings_t before = settings;
    for (const Switch_s& each : switches)
        if (each.bit && name == each.name) settings.*each.word = !(settings.*each.word);
    settleNearAndLine(before);
    int& depth = settings.depth_position_om;
    if (name == "depth_position_3D") depth = depth == diaSnapInSpace ? diaSnapAutoDepth : diaSnapInSpace;
    if (name == "depth_position_plane") depth = depth == diaSnapOnPlane ? diaSnapAutoDepth : diaSnapOnPlane;
    diaUpdateSnapToolbar(editorInUse());
    acmd_cursor_refresh();
    return 0;
}

void showOverride() {
    for (const auto& [name, mask] : overrides) {
        const int32_t isOn = mask == settings.override;
        kit_daf_settooloptionvalue(mainFrame, name.data(), &isOn);
        kit_dam_setcheckvalue(name.data(), isOn);
    }
    kit_dam_setcheckvalue("or_none_tb", 0);  // it ends the others and has no state of its own
}

int diaSnapOverrideCB(const char* field) {  // by button, menu or key: the same one again ends it
    if (!field) return 0;
    const auto found = std::ranges::find(overrides, field, [](const auto& row) { return row.first; });
    settings.override = found == std::end(overrides) || found->second == settings.override ? 0 : found->second;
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
    for (const Switch_s& each : shownIn(editor))
        kit_daf_settooloptionvalue(mainFrame, diaSnapToolbarFieldName(each.name, editor).c_str(), &(settings.*each.word));
    return 0;
}

int diaGetSnapSettingsBits() {
    int packed = settings.depth_position_om == diaSnapViewDepth ? viewDepthBit
                 : settings.depth_position_om == diaSnapInSpace ? inSpaceBit
                                                                : 0;
    for (const Switch_s& each : switches) packed |= settings.*each.word ? each.bit : 0;
    return packed | (settings.type_plane == diaSnapWorkPlane ? workPlaneBit : 0);
}

int diaSetSnapSettingsBits(int packed) {
    for (const Switch_s& each : switches) settings.*each.word = (packed & each.bit) != 0;
    settings.depth_position_om = packed & viewDepthBit ? diaSnapViewDepth : packed & inSpaceBit ? diaSnapInSpace : diaSnapAutoDepth;
    settings.type_plane = packed & workPlaneBit ? diaSnapWorkPlane : diaSnapViewPlane;
    diaUpdateSnapToolbar(editorInUse());
    return 1;
}

bool diaClearSnapOverride() {
    if (std::exchange(settings.override, 0)) showOverride();
    return true;
}

int diaSetCommandSnapOverride(int mask) { return int(std::exchange(settings.commandOverride, mask)); }

bool IsSnapSymbolDisplayOn() {
    return optOptions_c::Get().GetBool(editorInUse() == drawingEditor ? "QZ_DRAWING_SNAP_DISPLAY_SYMBOL" : "QZ_SNAP_DISPLAY_SYMBOL");
}

DA_CALLBACK(dia_snap_setting_cb);
DA_CALLBACK(diaToggleSnapValueCB);
DA_CALLBACK(diaSnapOverrideCB);
DA_CALLBACK_AS(diaSnapOverrideACB, diaSnapOverrideCB);
DA_CALLBACK_AS(diaSnapOverrideMCB, diaSnapOverrideCB);

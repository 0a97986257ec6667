/*
 * Keeps the selection switches in one table that drives the toolbar, the masks and the rules by
 * which one press changes the others. A press arrives in dia_select_cb, which reads the toggles
 * into the shared switches of sel_get_select_switches, runs press on them and lets show write the
 * result back and pass it to the picker. Code that changes such a toggle's switch itself has to
 * write it to the toolbar before calling dia_select_cb, or the read there brings back the old
 * value. Setting a mask skips the rules of press and goes straight to show.
 */
#include "dialogs/frame/selection_switches.h"

#include <algorithm>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "commands/acmd_command_stack.h"
#include "dialogs/options/preference_fields.h"
#include "dotnet/hosting.h"
#include "fenestra/services.h"
#include "groups/selection_filter.h"
#include "scriva/macro.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/select_switches.h"

namespace {

using Switches = sel_select_filter_t;

// Type switches are cleared as a group, Mode switches exclude one another, and Other takes part in
// neither rule.
enum Kind_e { Type, Mode, Other };
enum Toggle_e { NoToggle, RequiredToggle, OptionalToggle, WrittenToggle };  // the last only shows its switch: diaToggleSelectSwitch sets it

struct Switch_s {
    int Switches::*word;
    const char* name;  // of its toggle
    std::string_view keyword;
    Kind_e kind;
    Toggle_e toggle;
    int bit;  // in the selection mask; -1 none
};
// CUTS stands in three rows and REBARS in two, so one keyword can move several words. Bits 0 to 29
// are used once each, which keeps the mask positive; rows with -1 travel in the analysis mask
// instead.
constexpr Switch_s all[] = {
    {&Switches::sel_all, "sel_all", "ALL", Type, RequiredToggle, 0},
    {&Switches::sel_objects, "sel_objects", "OBJECTS", Other, WrittenToggle, 1},
    {&Switches::sel_objects_in_joints, "sel_objects_in_joints", "OBJECTS_IN_JOINTS", Mode, RequiredToggle, 2},
    {&Switches::sel_custom_objects, "sel_custom_objects", "CUSTOM_OBJECTS", Mode, RequiredToggle, 20},
    {&Switches::sel_parts, "sel_parts", "PARTS", Type, RequiredToggle, 3},
    {&Switches::sel_surfaces, "sel_surfaces", "SURFACES", Type, RequiredToggle, 23},
    {&Switches::sel_points, "sel_points", "POINTS", Type, RequiredToggle, 4},
    {&Switches::sel_construction_lines, "sel_construction_lines", "CONSTRUCTION_LINES", Type, RequiredToggle, 16},
    {&Switches::sel_reference_models, "sel_reference_models", "REFERENCE_MODELS", Type, RequiredToggle, 29},
    {&Switches::sel_grid, "sel_grid", "GRID", Type, RequiredToggle, -1},
    {&Switches::sel_grid_line, "sel_grid_line", "GRID_LINE", Type, RequiredToggle, -1},
    {&Switches::word11, "", "", Type, NoToggle, 5},
    {&Switches::sel_joints, "sel_joints", "JOINTS", Type, RequiredToggle, 6},
    {&Switches::word13, "", "CUTS", Type, NoToggle, 7},
    {&Switches::sel_cuts, "sel_cuts", "CUTS", Type, RequiredToggle, 8},
    {&Switches::word15, "", "CUTS", Type, NoToggle, 9},
    {&Switches::sel_screws, "sel_screws", "SCREWS", Type, RequiredToggle, 10},
    {&Switches::sel_single_screws, "sel_single_screws", "SINGLE_SCREWS", Type, RequiredToggle, 11},
    {&Switches::sel_weldings, "sel_weldings", "WELDINGS", Type, RequiredToggle, 12},
    {&Switches::word19, "", "", Type, NoToggle, 13},
    {&Switches::sel_views, "sel_views", "VIEWS", Type, RequiredToggle, 15},
    {&Switches::sel_components, "sel_components", "COMPONENTS", Type, WrittenToggle, 17},
    {&Switches::sel_rebars, "sel_rebars", "REBARS", Type, RequiredToggle, 18},
    {&Switches::word23, "", "REBARS", Type, NoToggle, 26},
    {&Switches::sel_loads, "sel_loads", "LOADS", Type, OptionalToggle, 19},
    {&Switches::sel_analysisparts, "sel_analysisparts", "ANALYSISPARTS", Type, OptionalToggle, -1},
    {&Switches::sel_analysisnodes, "sel_analysisnodes", "ANALYSISNODES", Type, OptionalToggle, -1},
    {&Switches::sel_analysisnodelinks, "sel_analysisnodelinks", "ANALYSISNODELINKS", Type, OptionalToggle, -1},
    {&Switches::sel_planes, "sel_planes", "PLANES", Type, RequiredToggle, 21},
    {&Switches::sel_distances, "sel_distances", "DISTANCES", Type, RequiredToggle, 22},
    {&Switches::sel_pour_breaks, "sel_pour_breaks", "POUR_BREAKS", Type, OptionalToggle, 14},
    {&Switches::select_assemblies, "select_assemblies", "SELECT_ASSEMBLIES", Mode, RequiredToggle, 24},
    {&Switches::select_objects_in_assemblies, "select_objects_in_assemblies", "SELECT_OBJECTS_IN_ASSEMBLIES", Mode, RequiredToggle, 25},
    {&Switches::select_tasks, "select_tasks", "SELECT_TASKS", Mode, OptionalToggle, 27},
    {&Switches::select_objects_in_tasks, "select_objects_in_tasks", "SELECT_OBJECTS_IN_TASKS", Mode, WrittenToggle, 28},
};
constexpr int Switches::*analysisBits[] = {&Switches::sel_analysisparts, &Switches::sel_analysisnodes, &Switches::sel_analysisnodelinks};
enum GridBits_e { knowsGrids = 1 << 3, grids = 1 << 4, gridLines = 1 << 5 };  // of the same mask; earlier ones said nothing of grids

// The picker call takes no argument, so callers pass the shared switches and change them before
// coming here. The answer is true even if a toggle could not be written.
bool show(const Switches& switches) {
    const diaCurrentDialogScope_c scope;
    diaWriteSelectSwitches(switches);
    sel_apply_switches_to_picker();
    return true;
}

// --- What a pressed switch does to the others

void pressAll(Switches& switches) {
    // The loop also covers the words without a toggle, which follow ALL like the rest. Components
    // keep their state.
    for (const Switch_s& each : all)
        if (each.kind == Type && each.word != &Switches::sel_components) switches.*each.word = switches.sel_all == 1;
    // These three stay off even when ALL goes on, so ALL with GRID is reached by pressing GRID
    // afterwards.
    switches.sel_grid = switches.sel_grid_line = switches.sel_single_screws = 0;
    if (!switches.sel_all) switches.sel_parts = 1;  // something can always be selected
}

void pressMode(const Switch_s& pressed, Switches& switches) {
    // The pressed row is recognised by its address in the table, so it must be passed by reference
    // and not as a copy. It keeps its own value: switching a mode off leaves all modes off.
    for (const Switch_s& each : all)
        if (each.kind == Mode && &each != &pressed) switches.*each.word = 0;
    if (pressed.word != &Switches::sel_objects_in_joints) sel_reset_hierarchic_level();
}

// Switching a type on normally makes it the only one; switching it off leaves the others alone.
// GRID and GRID_LINE replace each other without touching the other types, and GRID pressed while
// ALL is on is added to them.
void pressType(const Switch_s& pressed, Switches& switches) {
    const std::string_view keyword = pressed.keyword;
    // Must come before the return below. If CUTS is switched off as the last type, word13 and
    // word15 left at 1 would make diaNoTypeSwitchOn believe that something is still on.
    if (keyword == "CUTS") switches.word13 = switches.word15 = switches.sel_cuts;
    if (switches.*pressed.word != 1 || keyword == "COMPONENTS") return;
    if (keyword == "GRID" && switches.sel_grid_line) {
        switches.sel_grid_line = 0;
    } else if (keyword == "GRID_LINE" && switches.sel_grid) {
        switches.sel_grid = 0;
    } else if (keyword != "GRID" || !switches.sel_all) {
        diaClearTypeSwitches(switches);
        diaSwitchOnByKeyword(keyword, switches);  // it is the only one
    }
}

void press(std::string_view keyword, Switches& switches) {
    // The first CUTS row has no toggle; without the second condition the search would stop at
    // word13 instead of sel_cuts.
    const auto pressed =
        std::ranges::find_if(all, [&](const Switch_s& each) { return each.keyword == keyword && each.toggle != NoToggle; });
    // ALL is a Type row too, but pressType would clear everything and leave just the parts, so it
    // is taken out first.
    if (keyword == "ALL")
        pressAll(switches);
    else if (pressed != std::end(all) && pressed->kind != Other)
        (pressed->kind == Mode ? pressMode : pressType)(*pressed, switches);
    // Brings back the last type that was switched off: with only PARTS on, pressing PARTS ends
    // with PARTS on again. A mode keyword changes nothing here, since only Type rows are switched
    // on by keyword.
    if (diaNoTypeSwitchOn(switches)) diaSwitchOnByKeyword(keyword, switches);
}

int dia_select_cb(const char*, const char*, const char* text) {
    const std::string_view keyword = text ? text : "";
    Switches& switches = sel_get_select_switches();
    // If a required toggle is missing, the switches stay as they were and the press is dropped,
    // except for the two grid keywords, which work on the values in memory.
    if (diaReadSelectSwitches(switches) || keyword == "GRID" || keyword == "GRID_LINE") {
        press(keyword, switches);
        show(switches);
    }
    if (diaSelectInterruptOption()) das_sendmessage("INTERRUPT");
    if (!MacroIsRunning()) diaShowSelectLevelHint(keyword);
    return 0;
}

// Flips the switch in memory first and then treats it as pressed. The grid keywords and
// POUR_BREAKS are passed on without being flipped.
int diaToggleSelectSwitch(const char* text) {
    const std::string_view keyword = text ? text : "";
    Switches& switches = sel_get_select_switches();
    if (!keyword.empty() && keyword != "GRID" && keyword != "GRID_LINE" && keyword != "POUR_BREAKS")
        for (const Switch_s& each : all)
            if (each.keyword == keyword) switches.*each.word = !(switches.*each.word);
    if (keyword == "OBJECTS" || keyword == "OBJECTS_IN_JOINTS") acmd_stack_erase_cursors();  // they are drawn anew with the next move
    // dia_select_cb reads the toolbar again, so the flipped value has to be there already.
    // Switches with a WrittenToggle are not read back and keep the value from memory.
    diaWriteSelectSwitches(switches);
    return dia_select_cb(nullptr, nullptr, text);
}

}  // namespace

DA_CALLBACK(dia_select_cb);
DA_CALLBACK(diaToggleSelectSwitch);

// --- The toolbar

bool diaReadSelectSwitches(Switches& switches) {
    // Works on a copy, so a failure halfway leaves the caller's switches untouched. Words that are
    // not read, such as sel_components, keep their values through the copy.
    Switches shown = switches;
    for (const Switch_s& each : all) {
        if (each.toggle != RequiredToggle && each.toggle != OptionalToggle) continue;
        if (kit_daf_gettooloptionvalue("main_frame", each.name, &(shown.*each.word)) != FNK_ERROR_OK && each.toggle == RequiredToggle)
            return false;
    }
    // word23 has no toggle of its own and would otherwise keep an old value after REBARS is
    // switched off.
    shown.word23 = shown.sel_rebars;
    switches = shown;
    return true;
}

bool diaWriteSelectSwitches(const Switches& switches) {
    // Goes on after a failure, so the remaining toggles are still written. A missing optional
    // toggle, or that of select_objects_in_tasks, does not count as one.
    bool isWritten = true;
    for (const Switch_s& each : all)
        if (each.toggle != NoToggle && kit_daf_settooloptionvalue("main_frame", each.name, &(switches.*each.word)) != FNK_ERROR_OK)
            isWritten &= each.toggle == OptionalToggle || each.word == &Switches::select_objects_in_tasks;
    return isWritten;
}

int diaRefreshSelectSwitches() {
    show(sel_get_select_switches());
    diaApplyDirectModificationOnSelection(false);
    return 1;
}

int diaRefreshSelectFilterList() {
    const diaCurrentDialogScope_c scope;
    diaFillObjectGroupFilterList("sel_filter", {".SObjGrp", ".ObjGroup", ".msf"});
    return 1;
}

int diaSelectAssemblies() {
    Switches& switches = sel_get_select_switches();
    if (!diaReadSelectSwitches(switches)) return 1;
    switches.select_assemblies = 1;
    // Written before the callback for its read; the callback then switches the other modes off
    // through pressMode.
    diaWriteSelectSwitches(switches);
    dia_select_cb(nullptr, nullptr, "SELECT_ASSEMBLIES");
    // Comes after the callback, which shows the level hint for this keyword when no macro is
    // running.
    msgClearInfo();
    return 1;
}

void diaApplyDirectModificationOnSelection(bool toggle) {
    // Without toggle this is the option itself, with toggle its opposite: option on and toggle
    // true give off. The event and the message belong to a real change, so a mere refresh returns
    // before them.
    const bool on = optOptions_c::Get().GetBool("QZ_ENABLE_DIRECT_MANIPULATION_MODIFICATION_ON_SELECTION") != toggle;
    diaSetDirectModificationSwitch(on);
    if (!toggle) return;
    dotRaiseEvent("OnDMDirectModificationModeChanged");
    if (on && !dotnet::HasHost()) msgShowInfo("info", "direct_modification_by_applications");
}

// --- Masks

int diaGetSelectionSwitchMask() {
    // Parts and assemblies alone give 1 << 3 | 1 << 24, that is 16777224.
    int mask = 0;
    for (const Switch_s& each : all)
        if (each.bit >= 0 && sel_get_select_switches().*each.word) mask |= 1 << each.bit;
    return mask;
}

bool diaSetSelectionSwitchMask(int mask) {
    // A bit that is 0 switches its row off, modes included: mask 8 leaves parts as the only one
    // among the rows with a bit. Grids and analysis switches keep their state. No rule is applied,
    // so mask 0 really leaves these rows all off.
    for (const Switch_s& each : all)
        if (each.bit >= 0) sel_get_select_switches().*each.word = mask >> each.bit & 1;
    return show(sel_get_select_switches());
}

int diaGetAnalysisSwitchMask() {
    const Switches& switches = sel_get_select_switches();
    // knowsGrids is set even when both grids are off, so that the setter can tell "off" from "not
    // stated". Analysis parts with the grid on give 1 + 8 + 16 = 25.
    int mask = knowsGrids | (switches.sel_grid ? grids : 0) | (switches.sel_grid_line ? gridLines : 0);
    for (int bit = 0; bit < 3; ++bit) mask |= (switches.*analysisBits[bit] != 0) << bit;
    return mask;
}

bool diaSetAnalysisSwitchMask(int mask) {
    Switches& switches = sel_get_select_switches();
    for (int bit = 0; bit < 3; ++bit) switches.*analysisBits[bit] = mask >> bit & 1;
    // A mask without this bit, such as 1, sets the analysis switches and leaves both grid switches
    // alone.
    if (mask & knowsGrids) {
        switches.sel_grid = (mask & grids) != 0;
        switches.sel_grid_line = (mask & gridLines) != 0;
    }
    return show(switches);
}

// --- Type switches

void diaClearTypeSwitches(Switches& switches) {
    for (const Switch_s& each : all)
        if (each.kind == Type) switches.*each.word = 0;
}

bool diaNoTypeSwitchOn(const Switches& switches) {
    // Rows without a keyword are passed over: no keyword could switch them on, so they do not
    // count as something the user can pick.
    return std::ranges::none_of(all,
                                [&](const Switch_s& each) { return each.kind == Type && !each.keyword.empty() && switches.*each.word; });
}

void diaSwitchOnByKeyword(std::string_view keyword, Switches& switches) {
    // ALL stands for parts here, so switching ALL off still leaves a type to pick. An empty
    // keyword must match nothing, though two rows have an empty one.
    if (keyword == "ALL") keyword = "PARTS";
    for (const Switch_s& each : all)
        if (each.kind == Type && !keyword.empty() && each.keyword == keyword) switches.*each.word = 1;
}

bool diaSelectInterruptOption() {
    // Read at the first call and kept until the program ends; a later change of the option has no
    // effect here.
    static const bool interrupts = optOptions_c::Get().GetBool("QZ_SELECT_FILTER_SHOULD_DO_THE_INTERRUPT");
    return interrupts;
}

void diaShowSelectLevelHint(std::string_view keyword) {
    if (keyword == "SELECT_ASSEMBLIES" || keyword == "SELECT_OBJECTS_IN_ASSEMBLIES")
        msgShowInfoLabel("albl_Use_shift_scroll_to_view_assembly_levels");
    else if (keyword == "CUSTOM_OBJECTS" || keyword == "OBJECTS_IN_JOINTS")
        msgShowInfoLabel("albl_Use_shift_scroll_to_view_component_levels");
    else
        msgClearInfo();
}

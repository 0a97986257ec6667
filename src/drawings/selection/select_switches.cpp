/*
 * Keeps the switches for selectable kinds of objects in step between the toolbar, the drawing
 * library and the picker. A click in the toolbar is read back from there, its effect on the other
 * switches is worked out, and the result is written to all three. A toggle by command changes the
 * toolbar first and then takes the same path. The table links each command with its toolbar
 * option, its member in the shared switches and the types that it lets through.
 */
#include "drawings/selection/select_switches.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/frame/toolbars.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

struct Switch_s {
    const char *command, *option;
    int grseSelectSwitches_s::*value;
    std::vector<int> types;
};
// Dimensions and dimension sets share a type, as do grids and grid lines. The list of types can't
// tell them apart; the switches given to the library do.
const std::array<Switch_s, 14> table = {{
    {"ALL", "gr_sel_all", &grseSelectSwitches_s::all, {}},
    {"LINE", "gr_sel_line", &grseSelectSwitches_s::line, {GR_O_GRAPHIC_OBJECT, GR_O_FOREIGN_OBJECT}},
    {"TEXT", "gr_sel_text", &grseSelectSwitches_s::text, {GR_O_TEXT}},
    {"MARK", "gr_sel_mark", &grseSelectSwitches_s::mark, {GR_O_MARK}},
    {"DRAWING_PART", "gr_sel_drawing_part", &grseSelectSwitches_s::drawingPart, {GR_O_DRAWING_PART}},
    {"DIMENSION", "gr_sel_dimension", &grseSelectSwitches_s::dimension, {GR_O_DIMENSION}},
    {"DIM_SET", "gr_sel_dim_set", &grseSelectSwitches_s::dimensionSet, {GR_O_DIMENSION}},
    {"CUT", "gr_sel_cut", &grseSelectSwitches_s::cut, {GR_O_SECTION_MARK}},
    {"WELD", "gr_sel_weld", &grseSelectSwitches_s::weld, {GR_O_WELD, GR_O_DRAWING_PART_WELD}},
    {"DRAWING_VIEW", "gr_sel_drawing_view", &grseSelectSwitches_s::drawingView, {GR_O_DRAWING_VIEWS}},
    {"GRID", "gr_sel_grid", &grseSelectSwitches_s::grid, {GR_O_GRID_LINE}},
    {"GRID_LINE", "gr_sel_grid_line", &grseSelectSwitches_s::gridLine, {GR_O_GRID_LINE}},
    {"DETAIL", "gr_sel_detail", &grseSelectSwitches_s::detail, {GR_O_DETAIL_MARK}},
    {"PLUGIN", "gr_sel_plugin", &grseSelectSwitches_s::plugin, {GR_O_PLUGIN}},
}};

grseSelectSwitches_s switches;

const Switch_s* find(std::string_view command) {
    const auto found = std::ranges::find_if(table, [&](const Switch_s& row) { return command == row.command; });
    return found == table.end() ? nullptr : &*found;
}

// Reads into a local copy, so that a failure halfway leaves the shared switches as they were. Any
// value other than 1 counts as off.
bool readSwitches() {
    grseSelectSwitches_s read;
    for (const Switch_s& row : table) {
        int32_t value = 0;
        if (!diaGetToolOptionValue(row.option, &value)) return false;
        read.*row.value = value == 1;
    }
    switches = read;
    return true;
}

void writeSwitches() {
    for (const Switch_s& row : table) {
        const int32_t value = switches.*row.value;
        diaSetToolOptionValue(row.option, &value);
    }
}

// Each type is listed once, even if two switches ask for it. ALL has no types and adds nothing by
// itself. With everything off the list stays empty, without leader lines.
std::vector<int> selectableTypes() {
    std::vector<int> types;
    for (const Switch_s& row : table)
        if (switches.*row.value)
            for (const int type : row.types)
                if (std::ranges::find(types, type) == types.end()) types.push_back(type);
    if (!types.empty()) types.push_back(GR_O_LEADERLINE);  // it stands for what it leads to
    return types;
}

void turnOnAlone(const Switch_s& chosen) {
    switches = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    switches.*chosen.value = 1;
}

// A single switch that has just come on turns the others off; one that has gone off leaves them
// alone. ALL hands its own value to every row, so turning it off clears them all. An unknown
// command changes nothing.
void follow(std::string_view command) {  // what turning one of them means for the others
    const Switch_s* chosen = find(command);
    if (!chosen) return;
    if (chosen->value != &grseSelectSwitches_s::all) {
        if (switches.*chosen->value) turnOnAlone(*chosen);
        return;
    }
    for (const Switch_s& row : table) switches.*row.value = switches.all;
    // After ALL is turned on, 12 of the 14 are on. Dimensions and grid lines can still be hit,
    // since the switches for sets and grids bring in the same types.
    switches.dimension = switches.gridLine = 0;  // whole dimension lines and grids are easier to work with
}

int gr_select_cb(const char*, const char*, const char* command) {
    // The toolbar already shows the click when this runs. Applying writes it back, because
    // follow() may have changed other switches. If reading fails, nothing is applied.
    if (readSwitches()) {
        follow(command ? command : "");
        grseApplySelectSwitches();
    }
    das_sendmessage("INTERRUPT");
    return 0;
}

int grToggleSelectSwitch(const char* command) {
    const std::string name = tools::AsciiUpper(command ? command : "");
    if (const Switch_s* chosen = find(name)) {
        switches.*chosen->value = !(switches.*chosen->value);
        // Has to come before the callback, which reads the switches from the toolbar again and
        // would otherwise lose the change.
        writeSwitches();
    }
    return gr_select_cb(nullptr, nullptr, name.c_str());
}

}  // namespace

bool grseApplySelectSwitches() {
    writeSwitches();
    drawings::Drawings_i::Get()->SetSelectSwitches(switches);
    // Outside the drawing editor the picker keeps its types; the toolbar and the library are
    // updated all the same.
    if (drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_DRAWING) selt_set_selectable_types(selectableTypes());
    return true;
}

void grseReleaseSelectSwitches() { sel_apply_switches_to_picker(); }

DA_CALLBACK(gr_select_cb);
DA_CALLBACK(grToggleSelectSwitch);

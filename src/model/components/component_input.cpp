/*
 * Keeps the list of picks that the running command asks for and hands them out one by one. A
 * definition is built from a component class, a plug-in or a load command and goes through
 * `begin`, which makes it the current one and sets the cursor before its first entry.
 * macroInputDefNext then moves the cursor along the list; a new definition starts afresh, and
 * dropping it leaves nothing to hand out.
 */
#include "model/components/component_input.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "analysis/dialogs/load_dialogs.h"
#include "base/kit/fenestra_interface.h"
#include "base/plugins/plugin_manager.h"
#include "corpa/model/model.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/questions/error_dialogs.h"
#include "fenestra/commands.h"
#include "model/components/dialog_values.h"
#include "model/operations/common_objects.h"

namespace {

constexpr int maxEntries = 10;

std::optional<macroInputDef_t> current;
int cursor = -1;  // the entry handed out last

bool begin(macroInputDef_t definition) {
    // Surplus entries are cut off at the end: of 12 the first 10 stay.
    if (definition.entries.size() > maxEntries) definition.entries.resize(maxEntries);
    current = std::move(definition);
    cursor = -1;
    return true;
}

// A count outside 1 to 10 is moved to the nearer end: 0 gives one point, 12 gives ten. The entries
// keep their defaults, kind 1 with the value 0.
macroInputDef_t points(int count) { return {-1, std::vector<macroInputDefEntry_t>(std::clamp(count, 1, maxEntries))}; }

int entry(size_t i, std::vector<int>& values) {
    // The caller must have checked that there is a definition and that the index lies in its list.
    values = current->entries[i].values;
    return current->entries[i].kind;
}

bool hasLoadGroup(std::string_view command) {  // also true for commands that need none
    static constexpr struct {
        std::string_view command;
        int (*loadGroup)();
    } loads[] = {{"loadm_pointload", loadDialogPointLoadGroup},
                 {"loadm_lineload", loadDialogLineLoadGroup},
                 {"loadm_areaload", loadDialogAreaLoadGroup},
                 {"loadm_uniformload", loadDialogUniformLoadGroup},
                 {"loadm_temperatureload", loadDialogTemperatureLoadGroup}};
    const auto load = std::ranges::find(loads, command, [](const auto& row) { return row.command; });
    return load == std::end(loads) || load->loadGroup() != 0;
}

}  // namespace

bool macroInputDefFromComponentClass(int number) {
    if (number == -1) return begin(points(model::Model_i::Get()->GetPointCount(dia_get_current_user_joint_name())));
    const jointDialogScope_c scope;
    if (!jointSelectDialogClass("macro", number)) {
        macroInputDefDrop();
        return false;
    }
    macroInputDef_t definition{number, {}};
    for (const auto& [kind, type] : od_get_class_input_list(od_current_object_dialog())) definition.entries.push_back({kind, {type}});
    return begin(definition);
}

bool macroInputDefFromPlugin(const std::string& plugin) {
    const int type = pluginGetInputType(plugin);
    // Types above 2 become one polygon; 1 and 2 are that many points, and anything lower is still
    // a single point.
    return begin(type > 2 ? macroInputDef_t{-1, {{3, {0}}}} : points(type));
}

int macroInputDefInitCommonObject(const char* command) {
    if (!command) return 0;
    if (!hasLoadGroup(command)) {
        diaShowErrorDialog(-2004, nullptr, nullptr);
        das_sendmessage("INTERRUPT");
        return 0;
    }
    if (!commonObjectSelect(command)) {
        macroInputDefDrop();
        return 0;
    }
    macroInputDef_t definition{99999999, {}};
    for (int i = 0; i < commonObjectInputCount(); ++i) {
        macroInputDefEntry_t step;
        // An unreadable step still takes its place in the list, so the later ones keep their
        // numbers.
        if (!commonObjectInputStep(i, step.kind, step.values)) step = {13, {}};
        if (step.values.size() > 16) step.values.resize(16);
        definition.entries.push_back(step);
    }
    return begin(definition);
}

void macroInputDefDrop() {
    current.reset();
    cursor = -1;
}

const macroInputDef_t* macroInputDefCurrent() { return current ? &*current : nullptr; }
int macroInputDefCount() { return current ? static_cast<int>(current->entries.size()) : 0; }

int macroInputDefFirstEntry(std::vector<int>& values) { return macroInputDefCount() > 0 ? entry(0, values) : -1; }

int macroInputDefNext(std::vector<int>& values) {
    // The cursor stays on the last entry, so further calls give 0 again.
    if (cursor + 1 >= macroInputDefCount()) {
        values.assign(1, 0);
        return 0;
    }
    return entry(++cursor, values);
}

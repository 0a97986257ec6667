
#include "openapi/plugins/plugin_exports.h"

#include <utility>
#include <vector>

#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "base/process/appl_path.h"
#include "corpa/model/definitions.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "openapi/model/object_records.h"

namespace {

std::string textOf(const char* text) { return text ? text : ""; }

int announce(const plgPluginDescriptor_s& given, const plgPluginProperties_s* properties) {
    if (!properties || textOf(given.name).empty()) return 1;
    plgPlugin_s plugin{.name = given.name, .dialog = textOf(given.dialog), .file = textOf(given.file)};
    plugin.secondaries = properties->words[0];
    plugin.points = properties->words[5];
    if (properties->isComponent > 0) {
        plugin.isComponent = true;
    } else if (given.isCustomPart > 0) {
        plugin.isCustomPart = true;
        plugin.customPartCode = given.customPartCode;
    } else {
        plugin.kind = given.kind;
    }
    AddPlugin(std::move(plugin));
    return 1;
}

plgRun_s& run = plgCurrentRun();

void put(int32_t& value, int given) { value = given; }
void put(double& value, double given) { value = given; }
void put(char (&value)[80], const std::string& given) { dotWrite(value, given); }

template <class Record, class Values>
int give(Record* record, const Values& all) {
    const auto fill = [&](Record& page) {
        const size_t from = std::min<size_t>(std::max(page.start, 0), all.size());
        page.count = int32_t(std::min(all.size() - from, std::size(page.values)));
        for (int i = 0; i < page.count; ++i) {
            dotWrite(page.names[i], all[from + i].first);
            put(page.values[i], all[from + i].second);
        }
        page.hasMore = from + page.count < all.size();
        return 1;
    };
    return dotServe(fill, record);
}

const db_component_fields_s* componentOf(int id) {
    const model::store::Object_s* row = id < 11 ? nullptr : model::store::Db().Find(id);
    return row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
}

struct Input_s {
    Ids_t objects;
    std::vector<Vector_c> points;
};

Input_s inputOf(const db_component_fields_s& component, int index) {  // from 1
    Input_s input;
    const auto takeGlobal = [&](const std::vector<Vector_c>& points) {
        for (const Vector_c& p : points) input.points.push_back(geometry::ToLocal(p));
    };
    if (size_t(index - 1) < component.inputs.size()) {
        for (const int id : component.inputs[index - 1].values) {
            const auto* point = model::store::Db().Get<db_point_s>(id);
            point ? takeGlobal({point->p}) : input.objects.push_back(id);
        }
    } else if (!component.inputs.empty() || !component.main) {
        if (index == 1) takeGlobal(component.points);
    } else if (index == 1) {  // a connection: its main part, the others, the points
        input.objects = {component.main};
    } else if (index == 2 && !component.secondaries.empty()) {
        input.objects = component.secondaries;
    } else if (index == (component.secondaries.empty() ? 2 : 3)) {
        takeGlobal(component.points);
    }
    return input;
}

int getInput(dotPluginInputRecord_s& record) {
    record.count = 0;
    const db_component_fields_s* component = componentOf(run.object);
    if (!component || record.index < 1) return 0;
    const Input_s input = inputOf(*component, record.index);
    if (!input.objects.empty()) {
        record.count = int32_t(std::min(input.objects.size(), std::size(record.ids)));
        std::copy_n(input.objects.begin(), record.count, record.ids);
        record.kind = input.objects.size() == 1 ? 4 : 5;
    } else if (!input.points.empty()) {
        record.count = dotWritePoints(input.points, record.points);
        record.kind = int32_t(std::min<size_t>(input.points.size(), 3));
    }
    return record.count > 0;
}

int addInput(dotPluginInputRecord_s& record) {
    const std::span<const int32_t> ids = dotPart(record.ids, record.count);
    if (ids.empty()) return 0;
    if (record.kind == 4 || record.kind == 5) return macroInputRecordSet(macroInputBuffer(), ids, {}, record.kind);
    if (record.kind < 1 || record.kind > 3) return 0;
    const std::vector<Vector_c> points = dotReadPoints(record.count, record.points);
    for (const Vector_c& p : points)
        if (!dotAreNumbers({&p.x, 3})) return 0;
    return points.size() == 1 ? macroInputAddPoint(macroInputBuffer(), points[0]) : macroInputAddPoints(macroInputBuffer(), points);
}

int endInput() {
    const bool isKnown = !run.name.empty() && macroIsPluginCommand("PLUGIN_" + run.name);
    if (isKnown && macroInputCount(macroInputBuffer()) > 0 && !run.withInput.empty()) {
        StartCurrentPlugin();
        macroRunPluginFromApi(("PLUGIN_" + run.withInput).c_str());
    } else {
        dotExportSignalPluginInputEnded();
    }
    return isKnown;
}

int setCode(dotConnectionCodeRecord_s& record) {
    const db_component_fields_s* component = componentOf(record.id);
    if (!component) return 0;
    const geometry::SystemScope global{geoTransformation_t()};  // as the copy is
    const auto changed = model::store::Db().Find(record.id)->record->Clone();
    dynamic_cast<db_component_fields_s&>(*changed).code = dotRead(record.code);
    return models().db_update_Interface(*changed);
}

}  // namespace

int dotExportAddPlugin(const plgPluginDescriptor_s* descriptor, const plgPluginProperties_s* properties) {
    return dotServe([&](const plgPluginDescriptor_s& given) { return announce(given, properties); }, descriptor);
}

int dotExportGetPluginBaseDirectory(char* out) {
    const auto give = [](char& first) {
        const std::string folder = applJoinPath(optOptions_c::Get().GetString("QZBIN"), "plugins");
        qzAssert(folder.size() <= 256, "PluginBaseDirectory.size() <= 256 && \"PluginBaseDirectory was too long.\"");
        dotCopyText(first, 256, folder);
        return 1;
    };
    return dotServe(give, out);
}

// --- The plug-in that runs

int dotExportGetPluginName(char* out) {
    return dotServe(
        [](char& first) {
            dotCopyText(first, 256, run.name);
            return !run.name.empty();
        },
        out);
}

int dotExportGetPluginId() { return run.object; }

int dotExportExecutePluginResult(int answer) {
    run.executed = answer;
    return 1;
}

int dotExportSetPluginResult(int answer) {
    run.result = answer;
    return 1;
}

int dotExportGetPluginIntAttributes(dotPluginIntAttributes_t* page) { return give(page, run.values.integers); }
int dotExportGetPluginDoubleAttributes(dotPluginDoubleAttributes_t* page) { return give(page, run.values.doubles); }
int dotExportGetPluginStringAttributes(dotPluginStringAttributes_t* page) { return give(page, run.values.texts); }

int dotExportGetInput(dotPluginInputRecord_s* record) { return dotServeModel(getInput, record); }

int dotExportSetInput(dotPluginInputRecord_s* record) {
    return dotServeModel([](dotPluginInputRecord_s& input) { return input.isEnd ? endInput() : addInput(input); }, record);
}

int dotExportSignalPluginInputEnded() {
    dotRaiseEvent("OnDMEndPlugin");
    return 1;
}

int dotExportGetConnectionCode(dotConnectionCodeRecord_s* record) {
    const auto get = [](dotConnectionCodeRecord_s& out) {
        const db_component_fields_s* component = componentOf(out.id);
        dotWrite(out.code, component ? component->code : "");
        return 1;
    };
    return dotServeModel(get, record);
}

int dotExportSetConnectionCode(dotConnectionCodeRecord_s* record) { return dotServeModel(setCode, record); }

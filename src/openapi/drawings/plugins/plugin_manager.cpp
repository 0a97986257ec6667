#include "openapi/drawings/plugins/plugin_manager.h"

#include <algorithm>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "drawings/selection/ui_selector.h"
#include "openapi/drawings/object_handler.h"
#include "plana/scopes.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }

struct CurrentObject_s {  // a run may cause another one
    explicit CurrentObject_s(int id) : outer(plana().SetCurrentPluginObject(id)) {}
    ~CurrentObject_s() { plana().SetCurrentPluginObject(outer); }
    CurrentObject_s(const CurrentObject_s&) = delete;
    CurrentObject_s& operator=(const CurrentObject_s&) = delete;
    const int outer;
};

bool runAsBatch(int object, const std::string& plugin) {
    constexpr int drop = 2;
    const drawings::EventScope batch;
    plana().SetEventMode(GR_E_VIEW_BOX, drop);
    plana().SetEventMode(GR_E_PLUGIN_INPUT, drop);
    return RunCurrentPlugin(object, plugin) != 0;
}

}  // namespace

grpluManager_c& grpluGetManager() {
    static grpluManager_c manager;
    return manager;
}

// --- The plug-ins ------------------------------------------------------------------------------------------

void grpluManager_c::AddPlugin(const std::string& plugin, const std::string& dialog, int type, bool isNew) {
    plugins[plugin] = {dialog, type, isNew, ""};
}

bool grpluManager_c::GetPluginDialog(const std::string& plugin, std::string& dialog) const {
    const auto found = plugins.find(plugin);
    if (found == plugins.end()) return false;
    dialog = found->second.dialog;
    return true;
}

bool grpluManager_c::FindPluginByDialog(const std::string& dialog, std::string& plugin) const {
    const auto found = std::ranges::find_if(plugins, [&](const auto& each) { return each.second.dialog == dialog; });
    if (found == plugins.end()) return false;
    plugin = found->first;
    return true;
}

std::set<std::string> grpluManager_c::GetPluginsOfType(int type) const {
    std::set<std::string> names;
    for (const auto& [plugin, record] : plugins)
        if (record.type == type) names.insert(plugin);
    return names;
}

std::string grpluManager_c::GetPluginLabel(const std::string& plugin) {
    const auto found = plugins.find(plugin);
    if (found == plugins.end()) return plugin;
    std::string& label = found->second.label;
    if (!label.empty()) return label;
    std::string key = plugin;
    std::ranges::replace_if(
        key, [](char c) { return std::string_view("/()+-").find(c) != std::string_view::npos; }, '_');
    const std::string translated = diaGetLabelText(key.c_str());
    return label = translated == key ? plugin : translated;
}

void grpluManager_c::GetNewPlugins(std::vector<std::string>& names, std::vector<std::string>& labels) {
    for (const auto& [plugin, record] : plugins)
        if (record.isNew) {
            names.push_back(plugin);
            labels.push_back(GetPluginLabel(plugin));
        }
}

bool grpluManager_c::IsPluginObjectOfDialog(const std::string& dialog, int id) const {
    drPlugin_s record;
    std::string own;
    if (!plana().GetPluginRecord(id, record)) return false;
    GetPluginDialog(record.name, own);
    return own == dialog;
}

void grpluManager_c::CheckLoadedDrawingPlugins() const {
    constexpr int severity = 3;
    std::set<std::string> missing;
    for (const int id : plana().GetObjectIds(GR_O_PLUGIN))
        if (drPlugin_s record; plana().GetPluginRecord(id, record) && !IsPluginRegistered(record.name)) missing.insert(record.name);
    for (const std::string& plugin : missing)
        plana().ReportMessage(severity, "Warning: The plug-in " + plugin + " is missing. What it has drawn stays as it is.");
    if (!missing.empty()) msgShowInfo("info", "drawing_plugin_missing");
}

// --- The active one ----------------------------------------------------------------------------------------

void grpluManager_c::ResetDefineInput() {
    active = inputView = 0;
    name.clear();
    qzAssert(pendingInputs.empty(), "m_aPendingInputs.GetCount() == 0");
    pendingInputs.clear();
}

void grpluManager_c::StartDefineInput(const std::string& plugin) {
    if (active > 0) grpluDeletePluginObject(active);  // of a run that never ended
    ResetDefineInput();
    name = plugin;
}

bool grpluManager_c::ActivatePluginObject(int id) {
    drPlugin_s record;
    if (!plana().GetPluginRecord(id, record)) return false;
    active = id;
    inputView = record.view;
    name = record.name;
    return true;
}

bool grpluManager_c::InsertPluginObject() {
    if (!qzAssert(active < 1, "Plugin object insertion already running.")) return false;
    const std::unique_ptr<grclaPlugin_c> object = plana().GetPlugin(0, inputView, &pendingInputs);
    if (!object || !object->SetName(name) || !object->Insert()) return false;
    active = object->GetId();
    pendingInputs.clear();
    return true;
}

bool grpluManager_c::CallDefineInput() { return CallDotNetStaticMethod(dotPluginsAssembly, "DefinePluginInput"); }

bool grpluManager_c::StartPlugin() {
    model::PluginArguments_s values;
    if (drPlugin_s record; plana().GetPluginRecord(active, record))
        for (const auto& [attribute, value] : record.attributes) {
            if (const int* number = std::get_if<int>(&value)) values.integers.emplace_back(attribute, *number);
            if (const double* number = std::get_if<double>(&value)) values.doubles.emplace_back(attribute, *number);
            if (const std::string* text = std::get_if<std::string>(&value)) values.texts.emplace_back(attribute, *text);
        }
    return StartPluginByName(name, values) != 0;
}

bool grpluManager_c::RunPlugin() {
    const CurrentObject_s current(active);
    const bool isDone = runAsBatch(active, name);
    grseRefreshPluginChildren(active);
    return isDone;
}

bool grpluDeletePluginObject(int id) {
    const std::unique_ptr<grclaPlugin_c> object = id > 0 ? plana().GetPlugin(id, 0) : nullptr;
    if (!object) return false;
    plana().NotifyObjectChange(id);
    return object->Delete();
}

// --- Values ------------------------------------------------------------------------------------------------

namespace {

template <class Use>
bool withDialog(const std::string& dialog, const char* problem, Use use) {
    const diaObjectDialogScope_c scope(dialog.c_str());
    if (!qzAssert(bool(scope), problem)) return false;
    return use();
}

bool hasValue(const od_attribute_s& attribute) { return attribute.Kind() != OD_KIND_NONE; }

od_attribute_s* findAttribute(const std::string& name) {
    const od_object_s* const object = od_current_object();
    if (!object) return nullptr;
    const auto found = object->byName.find(name);
    return found == object->byName.end() ? nullptr : found->second;
}

template <class T>
bool setValues(const std::vector<std::pair<std::string, T>>& values, od_kind_e kind) {
    bool isDone = true;
    for (const auto& [name, value] : values) {
        od_attribute_s* const attribute = findAttribute(name);
        if (!attribute)
            isDone = false;
        else if (attribute->Kind() == kind)
            attribute->dialog.Set(kind, value);
        else
            return false;
    }
    return isDone;
}

}  // namespace

bool grpluManager_c::PutAttributesToODTree(const std::string& dialog, int id) {
    return withDialog(dialog, "PutAttributesToODTree: pAttributeHandler not initialized.", [&] {
        drPlugin_s record;
        if (!plana().GetPluginRecord(id ? id : active, record)) return true;
        for (od_attribute_s* attribute : od_attributes()) {
            const auto value = record.attributes.find(attribute->name);
            if (value == record.attributes.end() || int(value->second.index()) != attribute->Kind()) continue;
            attribute->dialog.Set(attribute->Kind(), value->second);
        }
        return true;
    });
}

bool grpluManager_c::SetAttributesFromODTreeDialogValues(const std::string& dialog, int id) {
    return withDialog(dialog, "SetAttributesFromODTreeDialogValues", [&] {
        drPlugin_s record;
        if (!plana().GetPluginRecord(id ? id : active, record)) return false;
        for (const od_attribute_s* attribute : od_attributes())
            if (hasValue(*attribute)) record.attributes[attribute->name] = attribute->dialog.Get(attribute->Kind());
        return plana().WriteRecord(record);
    });
}

bool grpluManager_c::SetAttributesFromODTreeAppliedValuesToDialogValues(const std::string& dialog) {
    return withDialog(dialog, "SetAttributesFromODTreeAppliedValuesToDialogValues",
                      [] { return od_applied_attr_to_dial_attr(1, od_current_object_dialog()) != 0; });
}

bool grpluManager_c::SetAttributesToODTreeDialogValues(const std::string& dialog, const model::PluginArguments_s& values) {
    return withDialog(dialog, "SetAttributesToODTreeDialogValues: pAttributeHandler not initialized.", [&] {
        const bool areIntegers = setValues(values.integers, OD_KIND_INTEGER), areDoubles = setValues(values.doubles, OD_KIND_DOUBLE);
        return setValues(values.texts, OD_KIND_TEXT) && areIntegers && areDoubles;
    });
}

bool grpluManager_c::GetAttributesFromODTreeDialogValues(const std::string& dialog, model::PluginArguments_s& values) {
    return withDialog(dialog, "GetAttributesFromODTreeDialogValues: pAttributeHandler not initialized.", [&] {
        for (const od_attribute_s* attribute : od_attributes()) {
            if (!hasValue(*attribute)) continue;
            const model::store::Value_t value = attribute->dialog.Get(attribute->Kind());
            if (const int* number = std::get_if<int>(&value)) values.integers.emplace_back(attribute->name, *number);
            if (const double* number = std::get_if<double>(&value)) values.doubles.emplace_back(attribute->name, *number);
            if (const std::string* text = std::get_if<std::string>(&value)) values.texts.emplace_back(attribute->name, *text);
        }
        return true;
    });
}

/*
 * Answers custom report properties by asking a plug-in manager that is created inside a separate
 * library. The first question loads the library, registers the plug-in folders and keeps the
 * manager for later calls. While loading fails, each question tries again and answers false.
 */
#include "reports/content/custom_properties.h"

#include "base/options/opt_options.h"
#include "base/tools/dll_loader.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "reports/content/objects/tpl_object.h"

// The object comes from the library and is called through its virtual table, so the order and
// signatures of these functions must match what the library was built with.
class cpPluginCaller_c {  // of the library that manages the plug-ins
public:
    virtual void AddFolder(const char*) = 0;
    virtual int GetInteger(int id, const char* name) = 0;
    virtual double GetDouble(int id, const char* name) = 0;
    virtual const char* GetText(int id, const char* name) = 0;
};

namespace {

constexpr const char* library = "CustomPropertyPlugin.dll";

// Registers the folder itself before its subfolders, down to any depth.
void addFolders(cpPluginCaller_c& manager, const std::string& folder) {
    manager.AddFolder(folder.c_str());
    for (const std::string& name : tool_get_dir_subdirs(folder)) addFolders(manager, tool_create_full_filename(folder, name));
}

cpPluginCaller_c* load() {
    // Loading is tried again on each call until it succeeds, but the start and failure messages
    // are written on the first attempt only.
    static bool isToldOf = false;  // a report asks for each of its rows
    const bool isFirst = !std::exchange(isToldOf, true);
    if (isFirst) logPrintf(1, "Loading...%s\n", library);
    if (!dllLoaderLoad(library)) {
        if (isFirst) logPrintf(2, "Failed to load %s\n", library);
        return nullptr;
    }
    using Construct_t = cpPluginCaller_c* (*)(bool isDeveloperMode);
    const auto construct = reinterpret_cast<Construct_t>(dllLoaderGetProcAddress(library, "ConstructCustomPropertyPluginCaller"));
    cpPluginCaller_c* const manager = construct ? construct(optOptions_c::Get().GetBool("QZ_PLUGIN_DEVELOPER_MODE")) : nullptr;
    if (!manager) {
        if (isFirst) logPrintf(2, "Failed to find function address from %s\n", library);
        return nullptr;
    }
    logPrintf(1, "Custom property plug-in manager %s is successfully loaded\n", library);
    addFolders(*manager, tool_create_full_filename(optOptions_c::Get().GetString("QZBIN"), "plugins"));
    return manager;
}

}  // namespace

bool tplGetCustomPropertyValue(tplObject_c& object, const std::string& name, int type, Wenta::DtValue* out) {
    static cpPluginCaller_c* manager = nullptr;
    const geometry::SystemScope restored(geometry::Current());
    if (!manager && !(manager = load())) return false;
    constexpr int integer = 1, real = 2;
    if (type == integer) {
        out->SetInt(manager->GetInteger(object.GetId(), name.c_str()));
        return true;
    }
    if (type == real) {
        out->SetDouble(manager->GetDouble(object.GetId(), name.c_str()));
        return true;
    }
    // Types other than 1 and 2, so also 0, are answered as text. A null answer becomes an empty
    // text and still counts as success.
    const char* const text = manager->GetText(object.GetId(), name.c_str());
    out->SetText(text ? text : "");
    return true;
}

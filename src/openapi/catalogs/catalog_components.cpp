#include <cstdio>
#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/plugins/plugin_manager.h"
#include "catalogs/components/component_import.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/package_exchange.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "fundora/directory.h"
#include "fundora/find_files.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/catalogs/catalog_lists.h"
#include "openapi/drawings/plugins/plugin_operations.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/model/object_records.h"

namespace {

constexpr int firstMacro = 1000000;

struct Entry_s {
    int number, type, extra = 0;
    std::string name, shown, description;
};

int numberOfAction(const std::string& action) {  // 0: it starts no component
    int number = 0;
    if (std::sscanf(action.c_str(), "Joint %d", &number) == 1 || std::sscanf(action.c_str(), "Detail %d", &number) == 1) return number;
    return std::sscanf(action.c_str(), "Macro %d", &number) == 1 && number ? number + firstMacro : 0;
}

void addOwnComponents(std::vector<Entry_s>& entries) {  // those that the toolbars offer
    for (int action = 0; (action = kit_dao_findobject(1, "action", nullptr, action));) {
        std::string name, tip;
        dao_getobjectname(action, &name);
        const int number = numberOfAction(name);
        if (!number) continue;
        dao_getattributes(action, {{"TIP", &tip}});
        const int kind = models().GetComponentNumber(number);
        const int type = kind >= firstMacro ? DOT_COMPONENT : kind >= 1000 ? DOT_DETAIL : DOT_CONNECTION;
        entries.push_back({number > 2 * firstMacro ? number - firstMacro : number, type, 0, {}, diaGetLabelText(tip.c_str()), {}});
    }
}

void addCustomComponents(std::vector<Entry_s>& entries) {
    for (const model::DefinitionRow_s& row : models().GetDefinitions()) {
        const int type = row.type == DB_MACRO                       ? DOT_CUSTOM_PART
                         : models().IsSeam(row.name)                ? DOT_SEAM
                         : models().GetMaxSecondaries(row.name) > 0 ? DOT_CONNECTION
                                                                    : DOT_DETAIL;
        entries.push_back({-1, type, models().GetDefinitionCode(row.id), row.name, row.name, row.description});
    }
}

void addPlugins(std::vector<Entry_s>& entries) {
    plgPluginPage_s plugin;
    for (ResetPluginPages(); NextPluginPage(plugin);) {
        constexpr int types[] = {0, DOT_CONNECTION, DOT_DETAIL, DOT_SEAM};
        const int type = plugin.isComponent                    ? types[pluginGetComponentType(plugin.name)]
                         : pluginGetInputType(plugin.name) > 0 ? DOT_CUSTOM_PART
                                                               : DOT_COMPONENT;
        std::string shown = plugin.name;
        PluginDisplayName(plugin.name, shown);
        entries.push_back({plugin.isComponent ? -200000 : -100000, type, 0, plugin.name, shown, {}});
    }
    ResetPluginPages();
}

void addDrawingPlugins(std::vector<Entry_s>& entries) {
    std::vector<std::string> names, labels;
    grpluGetNewPlugins(names, labels);
    for (size_t i = 0; i < names.size(); ++i) entries.push_back({-300000, DOT_GR_PLUGIN, 0, names[i], labels[i], {}});
}

std::vector<Entry_s> listComponents(const dotcatComponentList_t&) {
    std::vector<Entry_s> entries;
    addOwnComponents(entries);
    if (models().IsModelOpen()) addCustomComponents(entries);
    if (pluginManagerReady()) addPlugins(entries);
    addDrawingPlugins(entries);
    return entries;
}

void putComponent(const Entry_s& entry, int i, dotcatComponentList_t& record) {
    record.numbers[i] = entry.number;
    record.typeCodes[i] = entry.type;
    record.extraCodes[i] = entry.extra;
    dotWrite(record.names[i], entry.name);
    dotWrite(record.displayNames[i], entry.shown);
    dotWrite(record.descriptions[i], entry.description);
}

int writeComponent(const char& name, const char& file) {
    return dccExportUserConnectionList({&name}, &file, db_get_jobname().folder, true);
}

int readComponents(const char& folder) {
    int read = 0;
    bool hasProfiles = false;
    for (const std::string& file : tools::FindFilesInDirectory(&folder, std::regex(R"(.*\.uel)")))
        read += catalogImportComponentFile(std::filesystem::path(&folder) / file, db_get_jobname().folder, true, hasProfiles);
    if (hasProfiles) diaProfileCatalogCacheRelease();
    if (read) catalogRefreshComponentCatalog();
    return read > 0;
}

}  // namespace

int dotcatExportEnumerateComponents(dotcatComponentList_t* list) {
    return dotServe([](dotcatComponentList_t& record) { return dotcatEnumerate<Entry_s>(record, listComponents, putComponent); }, list);
}
int dotcatExportCustomComponentItemToFile(const char* name, const char* file) { return dotServeModel(writeComponent, name, file); }
int dotcatExportImportCustomComponentsFromFolder(const char* folder) { return dotServeModel(readComponents, folder); }

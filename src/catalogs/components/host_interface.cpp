/*
 * Joins the component catalog with a host program through plain functions and C types. The host
 * registers callbacks, kept in one set for the whole process; the dcc functions later call the
 * update, data and import ones, and give 0, an empty text or nothing where none was set. In the
 * other direction the host calls the catalog functions to export, to import or to pass on a picked
 * component. Raw pointers are turned into strings at this border, with null read as empty text.
 */
#include "catalogs/components/host_interface.h"

#include <cstdlib>
#include <memory>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/package_exchange.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "components/autoconnection/setup_dialogs.h"
#include "dialogs/object/object_dialogs.h"

namespace {

struct Callbacks_s {
    catalogHostPicker_t picker = nullptr;
    catalogHostRulePicker_t rulePicker = nullptr;
    catalogHostUpdate_t update = nullptr;
    catalogHostData_t xml = nullptr, thumbnails = nullptr;
    catalogHostText_t importXml = nullptr, importText = nullptr;
} host;

std::string textOf(const char* text) { return text ? text : ""; }

// A null array or a count of 0 or less gives an empty list. Otherwise as many pointers as the
// count says are read, none of which may be null.
std::vector<std::string> listOf(const char* const* texts, int count) {
    return texts && count > 0 ? std::vector<std::string>(texts, texts + count) : std::vector<std::string>();
}

std::string ask(catalogHostData_t callback, const std::vector<std::string>& components) {
    if (!callback) return "";
    std::vector<const char*> names;
    // The pointers lead into the strings of the caller, and the host may use them only during the
    // call.
    for (const std::string& name : components) names.push_back(name.c_str());
    // The host must allocate its answer with malloc, as it is released with free here. A null
    // answer is allowed and becomes an empty text.
    const std::unique_ptr<char, void (*)(void*)> answer(callback(names.data(), int(names.size())), std::free);
    return textOf(answer.get());
}

}  // namespace

void diaNewComponentCatalogSetCatalogPickerCallback(catalogHostPicker_t callback) { host.picker = callback; }
void diaNewComponentCatalogSetCatalogPickerForAutoconnectionCallback(catalogHostRulePicker_t callback) { host.rulePicker = callback; }
void diaNewComponentCatalogSetUpdateComponentCatalogModelCallback(catalogHostUpdate_t callback) { host.update = callback; }
void diaNewComponentCatalogSetGetCatalogXmlDataCallback(catalogHostData_t callback) { host.xml = callback; }
void diaNewComponentCatalogSetGetCatalogThumbnailsCallback(catalogHostData_t callback) { host.thumbnails = callback; }
void diaNewComponentCatalogSetImportCallbacks(catalogHostText_t xml, catalogHostText_t text) {
    host.importXml = xml;
    host.importText = text;
}

int catalogExportUserConnections(const char* const* names, int nameCount, const char* path, const char* modelFolder, const char* xml,
                                 const char* const* thumbnails, int thumbnailCount, int isSilent) {
    // The XML and the thumbnails come with the call here, rather than from the callbacks in host.
    const dccHostData_s data{textOf(xml), listOf(thumbnails, thumbnailCount)};
    return dccExportUserConnectionList(listOf(names, nameCount), textOf(path), textOf(modelFolder), isSilent, data);
}

int catalogImportUserConnections(const char* path, const char* modelFolder, catalogHostValue_t callback) {
    bool areProfilesChanged = false;
    const auto tell = [callback](const char* key, const std::string& value) { return callback ? callback(key, value.c_str()) : void(); };
    const bool isImported = dccImportUserConnections(textOf(path), textOf(modelFolder), areProfilesChanged, false, false, tell);
    // Comes before the check for success, because an import that failed may already have changed
    // profiles.
    if (areProfilesChanged) diaProfileCatalogCacheRelease();
    if (!isImported) return 0;
    catalogRefreshComponentCatalog();
    models().CommitChanges();
    return 1;
}

int catalogPickerSetAutoConnection(int component) {
    if (!component) return 0;
    diaAutoConnectionSetPickedComponent(component);
    return 1;
}

int catalogPickerSetComponentNameField(const char* dialog, const char* field, const char* component) {
    if (!dialog || !field || !component) return 0;
    if (const diaCurrentDialogScope_c scope{dialog}; scope) {
        od_set_attribute_mark(dialog, field);
        diaSetFieldValue(field, component);
    }
    return 0;
}

int dccCallUpdateComponentCatalogModel() { return host.update ? host.update() : 0; }
std::string dccGetCatalogXmlDataFromHost(const std::vector<std::string>& components) { return ask(host.xml, components); }
std::vector<std::string> dccGetCatalogThumbnailsFromHost(const std::vector<std::string>& components) {
    // The host answers with one text, a thumbnail to a line.
    return StdStringSplit(ask(host.thumbnails, components), '\n', false);
}
// The text belongs to the caller of this function, so a host that wants to keep it has to copy it.
void dccCallImportXmlCallback(const std::string& xml) {
    if (host.importXml) host.importXml(xml.c_str());
}
void dccCallImportTextCallback(const std::string& text) {
    if (host.importText) host.importText(text.c_str());
}

#include "catalogs/components/user_connections.h"

#include <algorithm>

#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "base/tools/tool_strlist.h"
#include "catalogs/components/component_import.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/model/component_names.h"
#include "corpa/records/crud.h"
#include "corpa/records/sketch.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/current_user_joint.h"
#include "fundora/directory.h"
#include "model/components/component_editor.h"

namespace {

bool mayDelete(const char* name) {  // or tells why not
    if (std::ranges::count(models().GetInstances(name, 0), jointGetEditedCustomComponentId())) {
        msgShowMessage1Dialog("dialog_err", "component_open_in_editor", name, msgWarning);
        return false;
    }
    std::string users;
    for (const std::string& user : model::componentsContaining(models().FindDefinition(name))) users += (users.empty() ? "" : ", ") + user;
    if (!users.empty()) msgShowMessage2Dialog("dialog_err", "component_part_of_others", name, users, msgWarning);
    return users.empty();
}

}  // namespace

const char* dia_get_current_user_joint_name_selected() {
    jointSelectDialogObject("joint", -1);
    return dia_get_current_user_joint_name();
}

int AddCrossSectionsInUserJointList(const char* pattern, tool_idstrlist_t* list, int flags) {
    constexpr int sketches = 0x20, definitions = 2;
    if (!(flags & sketches) || !pattern || !list) return 1;
    const auto& library = model::store::Db(definitions);
    for (const int id : library.Ids(DB_SKETCH))
        if (const std::string& name = library.Get<db_sketch_s>(id)->name; !name.empty() && tool_match_wildcard(pattern, name.c_str(), 0))
            tool_idstrlist_add(list, id, name.c_str());
    return 1;
}

int dia_list_user_cross_sections(tool_idstrlist_t* list) { return list && AddCrossSectionsInUserJointList("*", list, 33); }

int dia_delete_user_joint(const char* name) {
    if (!name) return 0;
    const bool isComponent = models().FindDefinition(name);
    if (isComponent && !mayDelete(name)) return 0;
    const bool isDeleted =
        isComponent ? dia_delete_user_joint_instances(name) && models().DeleteDefinition(name) : edobDeleteCrossSectionSketch(name);
    if (!isComponent && !isDeleted) return 0;
    if (isComponent && isDeleted) od_delete_object_dialog(name);
    if (isDeleted) catalogRefreshComponentCatalog();
    models().CommitChanges();
    if (!isComponent) catalogTellOfLostProfile(name);
    return isDeleted;  // which tells of those that are locked
}

int dia_delete_user_joint_instances(const char* name) {
    if (!name) return 0;
    const Ids_t instances = models().GetInstances(name, 0);
    return std::ranges::none_of(instances, productmodel::RefuseLocked) && (instances.empty() || models().DeleteObjects(instances));
}

int dia_import_user_joint_file(const char* path, int isReplacing) {
    bool hasProfiles = false;
    if (!path || !catalogImportComponentFile(path, db_get_project_directory_name(), isReplacing, hasProfiles)) return 0;
    if (hasProfiles) diaProfileCatalogCacheRelease();
    return 1;
}

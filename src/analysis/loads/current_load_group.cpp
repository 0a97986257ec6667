/*
 * Keeps the id of the current load group, 0 for none, and shows its name in the menus of two
 * toolbars. A choice in a toolbar is looked up by name and goes through
 * diaLoadMSetCurrentLoadGroup, which also tells the load dialogs and lists, whereas
 * diaLoadMUseLoadGroup only sets the id. The id is kept with the model: one function restores it
 * from the store's metadata, another writes it there.
 */
#include "analysis/loads/current_load_group.h"

#include <algorithm>
#include <string>
#include <vector>

#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/load_group_file.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_groups_dialog.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "corpa/store/store.h"

namespace {

constexpr const char *frame = "main_frame", *stored = "__CurrentLG";
constexpr std::pair<const char*, const char*> menus[] = {{"qz_loadm_toolbar", "load_group"},
                                                         {"qz_model3_toolbar_loads_and_analysis", "load_group2"}};

int current = 0;

model::store::Store_c& store() { return model::store::Db(model::store::DB_MODEL); }

void showOnToolbars() {
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    if (groups.empty()) return;
    const auto found = std::ranges::find(groups, current, &loadmGroup_s::id);
    // An id that is not in the list shows the name of the first group, but current stays as it is.
    const std::string& name = (found == groups.end() ? groups.front() : *found).name;
    for (const auto& [toolbar, menu] : menus)
        if (kit_dao_findobject(1, "toolbar", toolbar, 3)) kit_daf_settooloptionvalue(frame, menu, name.c_str());
}

int diaSetCLGFromToolbarCB(const char* toolbarFrame, const char* field) {
    char name[256] = "";
    if (!toolbarFrame || !field || kit_daf_gettooloptionvalue(toolbarFrame, field, name) != FNK_ERROR_OK) return 0;
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    const auto found = std::ranges::find(groups, std::string(name), &loadmGroup_s::name);
    return found == groups.end() ? 0 : diaLoadMSetCurrentLoadGroup(found->id);
}

}  // namespace

DA_CALLBACK(diaSetCLGFromToolbarCB);

int diaGetCurrentLoadGroup() {
    if (current && !loadmReadGroup(current)) current = 0;  // undone, or deleted by somebody else
    return current;
}

int diaLoadMUseLoadGroup(int group) {
    current = group;
    return 1;
}

int diaLoadMSetCurrentLoadGroup(int group) {
    if (!group) return 0;
    current = group;
    loadDialogsSetGroup(group);
    showOnToolbars();
    diaRefreshAllLoadGroupLists();
    diaLoadMShowCurrentRow();
    return 1;
}

int diaLoadMRebuildLoadGroupToolbars() {
    for (const auto& [toolbar, name] : menus) {
        const int bar = kit_dao_findobject(1, "toolbar", toolbar, 3), menu = bar ? kit_dao_findobject(bar, "optionmenu", name, 3) : 0;
        if (!menu) continue;
        while (const int item = kit_dao_findobject(menu, "optionbutton", nullptr, 3)) kit_dao_deleteobject(item);
        // The menu is empty by now. Groups of the same name share one button, as the button is
        // found by that name.
        for (const loadmGroup_s& group : loadmListGroups()) {
            const std::string item = "group " + group.name;
            if (!kit_dao_findobject(menu, "optionbutton", item.c_str(), 3))
                dao_createobject(menu, "optionbutton", item.c_str(), 0,
                                 {{"LABEL", group.name.c_str()}, {"VALUESTRING", group.name.c_str()}});
        }
        kit_dam_updatetoolbar(frame, toolbar);
    }
    showOnToolbars();
    return 1;
}

int diaLoadMRestoreCurrentLoadGroup() {
    const model::store::Value_t value = store().Meta(stored, 0);
    // A missing value, or one that is not a whole number, counts as no group.
    current = std::holds_alternative<int>(value) ? std::get<int>(value) : 0;
    // Without groups the default ones are loaded; otherwise the first stands in for an id whose
    // group is gone.
    if (const std::vector<loadmGroup_s> groups = loadmListGroups(); groups.empty())
        diaLoadMLoadDefaultLoadGroups();
    else if (!diaGetCurrentLoadGroup())
        current = groups.front().id;
    // Comes after current is settled, because rebuilding ends by showing its name.
    diaLoadMRebuildLoadGroupToolbars();
    loadDialogsSetGroup(current);
    return 1;
}

int diaLoadMStoreCurrentLoadGroup() {
    if (!diaGetCurrentLoadGroup()) return 0;
    // An unchanged id is not written again.
    if (store().Meta(stored, 0) == model::store::Value_t(current)) return 1;
    const model::store::UnloggedScope_c apart(store().Journal());  // saved, but no work to undo
    store().SetMeta(stored, current);
    return 1;
}

void diaLoadMClearCurrentLoadGroup() { current = 0; }

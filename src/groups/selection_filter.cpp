/*
 * Keeps the option menu in the selecting toolbar in step with the filter that picks obey. The name
 * set last is held in activeName, because filling the menu deletes its items first and then has to
 * select that name again. Applying a file loads it and puts either its name or the former one in
 * the menu. Resetting loads the standard filter, then rebuilds the list.
 */
#include "groups/selection_filter.h"

#include "base/kit/fenestra_interface.h"
#include "dialogs/attributes/attribute_sets.h"
#include "groups/object_group_files.h"
#include "groups/object_group_kinds.h"
#include "view/selection/filters/view_filters.h"

namespace {

constexpr const char *frame = "main_frame", *menuName = "sel_filter";

std::string activeName = "standard";

int toolbarMenu(const char* name) {
    const int toolbar = kit_dao_findobject(1, "toolbar", "qz_selecting_toolbar", 3);
    return toolbar ? kit_dao_findobject(toolbar, "optionmenu", name, 3) : 0;
}

void addItem(int menu, const std::string& name) {
    const std::string item = "filter " + name;
    if (!kit_dao_findobject(menu, "optionbutton", item.c_str(), 3))
        dao_createobject(menu, "optionbutton", item.c_str(), 0, {{"LABEL", name.c_str()}, {"VALUESTRING", name.c_str()}});
}

}  // namespace

void diaFillObjectGroupFilterList(const char* toolOption, std::initializer_list<const char*> extensions) {
    const int menu = toolbarMenu(toolOption);
    if (!menu) return;
    while (const int item = kit_dao_findobject(menu, "optionbutton", nullptr, 3)) kit_dao_deleteobject(item);
    for (const std::string& name : ListObjectGroupFiles(extensions)) addItem(menu, name);
    SetSelectionToolbarFilter(activeName.c_str());
}

bool SetSelectionToolbarFilter(const char* name) {
    // Kept even when the toolbar is not there, so that the next fill of the list can select it.
    activeName = std::string(name);
    const int menu = toolbarMenu(menuName);
    // A value can name no file in the list, so it gets an item of its own before it is selected.
    if (menu) addItem(menu, activeName);
    return menu && kit_daf_settooloptionvalue(frame, menuName, activeName.c_str()) == FNK_ERROR_OK;
}

std::string GetSelectionToolbarFilter() {
    char name[256] = "";
    kit_daf_gettooloptionvalue(frame, menuName, name);
    return name;
}

bool ApplySelectionFilterFile(const std::string& name) {
    const bool isApplied = sel_load_select_filter(name);
    // A row of the menu that starts with four dashes only divides the list: choosing it puts the
    // former name back without a report.
    const bool isSeparator = name.starts_with("----");
    if (!isApplied && !isSeparator && FindObjectGroupFile(name, ".SObjGrp").empty()) ReportMissingObjectGroup(name);
    SetSelectionToolbarFilter((isApplied ? name : activeName).c_str());
    return isApplied;
}

bool ResetSelectionFilterToStandard() {
    if (!sel_load_select_filter("standard")) sel_set_select_filter({});
    // Must come before the refill, which selects activeName.
    activeName = "standard";
    diaFillObjectGroupFilterList(menuName, {".SObjGrp", ".ObjGroup", ".msf"});
    if (kit_dad_getdialogstate(diaSelectGroupDialog)) diaLoadAllAttributes(diaSelectGroupDialog, "standard");
    return true;
}

/*
 * Looks through a dialog for containers whose names hold "presentations_of_", fills the option
 * menu of each with what the plug-in caller lists for its kind, and shows a text about the chosen
 * one in the label beside it. The caller is kept in one pointer, which has to be set before a
 * dialog is offered its menus: without it, or where it says that a kind is not available, the
 * container is deleted. Later descriptions search the dialog afresh, so they meet only the
 * containers that were kept.
 */
#include "drawings/attributes/custom_presentations.h"

#include <cstdlib>
#include <map>
#include <string>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "drawings/panels/dialog_panels.h"
#include "fundora/log.h"
#include "plana/drawer.h"

namespace {

grprPresentationPluginCaller_c* plugins = nullptr;

// Descriptions have a group of fields wherever a presentation can be chosen, and its name ends with the kind of objects: in "vp." of the
// view dialog it is "vp.presentations_of_0".
struct Group_s {
    int object;
    std::string place;
    int kind;
    std::string Menu() const { return place + "aCustomPresentation"; }
};

// Walks down through the children. A container that matches is taken but not entered, and neither
// are tables and option menus. "vp.presentations_of_0" gives the place "vp." and the kind 0, so
// its menu is "vp.aCustomPresentation". A name with no digits at the end also gives kind 0.
void gather(int object, std::vector<Group_s>& groups) {
    for (int child = kit_dao_findobject(object, nullptr, nullptr, 3); child; child = kit_dao_findobject(object, nullptr, nullptr, child)) {
        constexpr std::string_view begin = "presentations_of_";
        std::string type, name;
        dao_getobjecttype(child, &type);
        dao_getobjectname(child, &name);
        if (const size_t at = name.find(begin); type == "container" && at != name.npos)
            groups.push_back({child, name.substr(0, at), std::atoi(name.c_str() + at + begin.size())});
        else if (type != "table" && type != "optionmenu")
            gather(child, groups);
    }
}
std::vector<Group_s> groupsIn(const char* dialog) {
    std::vector<Group_s> groups;
    if (const int object = diaFindDialogObject(dialog)) gather(object, groups);
    return groups;
}

void describe(const char* dialog, const std::string& menu) {
    char chosen[1024] = "";
    if (!diaGetFieldValue(menu.c_str(), chosen)) return;
    // The empty name is the value that fillMenu puts behind "None". A chosen name with no plug-in
    // to describe it empties the label.
    const std::string text = !*chosen ? diaGetLabelText("albl_Custom_presentation_standard") : plugins ? plugins->Describe(chosen) : "";
    diaSetTextLabelText(dialog, (menu + "TextLabel").c_str(), text.c_str());
}

int ApplyOptionMenuCustomPresentation(const char* dialog, const char* menu, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !menu) return 0;
    describe(dialog, menu);
    return enable && *enable ? gratSwitchEnableOnCB(dialog, menu, enable) : 0;
}

void fillMenu(const Group_s& group) {
    std::map<std::string, std::string> known;
    plugins->ListPresentations(group.kind, known);
    // Both lists run in step, and the first entry is the empty choice. They point into the texts
    // of the map, which therefore has to live until the menu is filled.
    std::vector<const char*> labels{diaGetLabelText("albl_None")}, names{""};
    for (const auto& [name, label] : known) {
        labels.push_back(label.c_str());
        names.push_back(name.c_str());
    }
    const std::string menu = group.Menu();
    diaSetOptionMenuStrings(menu.c_str(), labels.data(), names.data(), int(names.size()));
    kit_dao_setattributes(kit_dao_findobject(group.object, "optionmenu", menu.c_str(), 0),
                          {{"PCALLBACK", da_bind<ApplyOptionMenuCustomPresentation>}});
}

}  // namespace

void SetOptionMenuPresentations(grprPresentationPluginCaller_c* caller) { plugins = caller; }
grprPresentationPluginCaller_c* GetOptionMenuPresentations() { return plugins; }

void grOfferCustomPresentations(const char* dialog) {
    const auto log = [](const char* text) { logPrintf(1, "%s\n", text); };
    // The groups are all collected before the first is deleted, so a deletion can't upset the
    // search.
    for (const Group_s& group : groupsIn(dialog)) {
        if (plugins && plugins->IsAvailable(group.kind, log))
            fillMenu(group);
        else
            kit_dao_deleteobject(group.object);  // so that no value of it is read
    }
}

void grDescribeCustomPresentations(const char* dialog) {
    const diaCurrentDialogScope_c scope{plugins ? dialog : nullptr};
    for (const Group_s& group : scope ? groupsIn(dialog) : std::vector<Group_s>()) describe(dialog, group.Menu());
}

/*
 * Finds toolbars and their menus as objects of the kit and reads or changes their attributes.
 * Numbered toolbars form groups: a button calls diaChangeToolbarCB, which asks diaStepToolbarGroup
 * for the next page and puts it in the place of the current one. Toolbars are addressed by object
 * name, while groups are worked out from the titles, so diaFindToolbarByTitle leads back from
 * title to name.
 */
#include "dialogs/frame/toolbars.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

constexpr char mainFrame[] = "main_frame";
constexpr int root = 1;

// A null name is stopped here because the kit's search takes null as "any name", as allToolbars
// uses it.
int findToolbar(const char* name) { return name ? kit_dao_findobject(root, "toolbar", name, 0) : 0; }

int findOptionMenu(const char* toolbar, const char* menu) {
    const int parent = findToolbar(toolbar);
    return parent && menu ? kit_dao_findobject(parent, "optionmenu", menu, 0) : 0;
}

std::vector<int> allToolbars() {
    std::vector<int> toolbars;
    // Each search continues after the toolbar found last, and 0 ends the loop. Without a main
    // frame the list is empty.
    if (const int frame = diaGetMainFrameObject())
        for (int toolbar = 0; (toolbar = kit_dao_findobject(frame, "toolbar", nullptr, toolbar));) toolbars.push_back(toolbar);
    return toolbars;
}

const char* textOf(int object, const char* attribute) {
    const char* text = nullptr;
    dao_getattributes(object, {{attribute, &text}});
    return text;
}

// The title comes first and the label stands in for it; with neither, the text is empty and
// matches no group.
std::string shownTitle(int toolbar) {
    const char* title = textOf(toolbar, "TITLE");
    if (!title) title = textOf(toolbar, "LABEL");
    return title ? title : "";
}

}  // namespace

const char* diaGetToolbarTitle(const char* toolbar) { return textOf(findToolbar(toolbar), "TITLE"); }

std::string diaFindToolbarByTitle(const std::string& title) {
    std::string name;
    // The first toolbar with exactly this title wins. If its name can't be read the search goes
    // on, and without a match the result is empty.
    for (const int toolbar : allToolbars())
        if (shownTitle(toolbar) == title && dao_getobjectname(toolbar, &name) == FNK_ERROR_OK) break;
    return name;
}

bool diaSetToolbarVisible(const char* toolbar, bool isVisible) {
    return toolbar && kit_dam_settoolbarvisible(toolbar, isVisible) == FNK_ERROR_OK;
}

bool diaSetToolbarDoubleClickCallback(const char* name) {
    const int toolbar = findToolbar(name);
    // A callback that is already there is not replaced.
    return toolbar && !textOf(toolbar, "ACTIVATECALLBACK") &&
           kit_dao_setattributes(toolbar, "ACTIVATECALLBACK", "acmdToolBarDoubleClickCB") == FNK_ERROR_OK;
}

bool diaGetToolbarPosition(const char* name, diaToolbarPosition_t& p) {
    const int toolbar = findToolbar(name);
    if (!toolbar) return false;
    // Cleared first, so an attribute the kit doesn't fill in reads as 0 or empty and not as a
    // leftover of the caller. When the toolbar is missing, p is left untouched.
    p = {};
    dao_getattributes(toolbar, {{"X", &p.x}, {"Y", &p.y}, {"ROW", &p.row}, {"COLUMN", &p.column}, {"FLOATINGWIDTH", &p.floatingWidth}});
    dao_getattributes(toolbar, {{"DOCKED", &p.docked}, {"ATTACH", &p.attach}});
    return true;
}

bool diaSetToolbarPosition(const char* name, const diaToolbarPosition_t& p) {
    // An empty text is handed over as a da_value without content, not as an empty string.
    const auto told = [](const std::string& text) { return text.empty() ? da_value() : da_value(text); };
    const int toolbar = findToolbar(name);
    return toolbar && kit_dao_setattributes(toolbar, {{"X", p.x},
                                                      {"Y", p.y},
                                                      {"ROW", p.row},
                                                      {"COLUMN", p.column},
                                                      {"FLOATINGWIDTH", p.floatingWidth},
                                                      {"DOCKED", told(p.docked)},
                                                      {"ATTACH", told(p.attach)}}) == FNK_ERROR_OK;
}

// ---- Groups

bool diaGetToolbarGroupRange(const std::string& prefix, int current, int& lowest, int& highest) {
    // The range starts at the current page and only widens, so it contains current even when no
    // toolbar matches.
    lowest = highest = current;
    bool isFound = false;
    for (const int toolbar : allToolbars()) {
        const std::string title = shownTitle(toolbar);
        const int number = title.starts_with(prefix) ? std::atoi(title.c_str() + prefix.size()) : 0;
        if (number < 1) continue;  // "Joints of steel" is no page of "Joints "
        lowest = std::min(lowest, number);
        highest = std::max(highest, number);
        isFound = true;
    }
    return isFound;
}

std::string diaStepToolbarGroup(const char* toolbar, const char* direction) {
    const std::string title = shownTitle(findToolbar(toolbar));
    // The prefix reaches up to and including the last blank or underscore: "Joints 3" gives
    // "Joints " and 3. With neither in the title, find_last_of returns npos, npos + 1 wraps to 0
    // and the prefix is empty, which ends the step below.
    const std::string prefix = title.substr(0, title.find_last_of("_ ") + 1);
    const int current = std::atoi(title.c_str() + prefix.size());
    int lowest = 0, highest = 0;
    if (prefix.empty() || current < 1 || !diaGetToolbarGroupRange(prefix, current, lowest, highest)) return {};
    const bool isBack = direction && direction == std::string_view("Prev");
    // Goes round at both ends: with pages 1 to 3, forward from 3 leads to 1 and back from 1 leads
    // to 3. The step is by one, so the pages need consecutive numbers.
    const int next = isBack ? (current > lowest ? current - 1 : highest) : (current < highest ? current + 1 : lowest);
    // A group with a single page has nowhere to go, and nothing is remembered.
    if (next == current) return {};
    diaSetRegistryInt("GUI", "Current", prefix.c_str(), next);
    return diaFindToolbarByTitle(prefix + std::to_string(next));
}

// ---- Options

bool diaAddToolbarOptionButton(const char* toolbar, const char* menuName, const char* value) {
    const int menu = findOptionMenu(toolbar, menuName);
    // The value serves as object name, label and value string alike; the name is what shows that
    // the button exists already.
    return menu && value && !kit_dao_findobject(menu, "optionbutton", value, 0) &&
           dao_createobject(menu, "optionbutton", value, 0, {{"LABEL", value}, {"VALUESTRING", value}});
}

bool diaClearToolbarOptionMenu(const char* toolbar, const char* menuName) {
    const int menu = findOptionMenu(toolbar, menuName);
    if (!menu) return false;
    // Searches from the start each time, since the button found before is gone. A failed deletion
    // has to end the loop, or the same button would be found forever.
    while (const int button = kit_dao_findobject(menu, "optionbutton", nullptr, 0))
        if (kit_dao_deleteobject(button) != FNK_ERROR_OK) return false;
    return true;
}

bool diaGetToolOptionValue(const char* option, void* value) {
    return option && value && kit_daf_gettooloptionvalue(mainFrame, option, value) == FNK_ERROR_OK;
}

bool diaSetToolOptionValue(const char* option, const void* value) {
    return option && value && kit_daf_settooloptionvalue(mainFrame, option, value) == FNK_ERROR_OK;
}

bool diaSetToolOptionValues(std::span<const char* const> options, std::span<const void* const> values) {
    if (options.size() != values.size()) return false;
    // One failure doesn't stop the rest: the other options are still set and the answer is false.
    // Lists of different length set nothing.
    bool areSet = true;
    for (size_t i = 0; i < options.size(); ++i) areSet &= diaSetToolOptionValue(options[i], values[i]);
    return areSet;
}

bool diaGetLargeIcons() {
    std::string value;
    return diaGetGlobalsAttribute("LARGEICONS", &value) && value == "TRUE";
}

bool diaSetLargeIcons(bool areLarge) {
    const int globals = kit_dao_findobject(root, "globals", nullptr, 0);
    return kit_dao_setattributes(globals, "LARGEICONS", areLarge ? "TRUE" : "FALSE") == FNK_ERROR_OK;
}

// ---- Buttons

namespace {

int diaChangeToolbarCB(const char* direction) {
    std::string current;
    if (!diaGetGlobalsAttribute("CURRENTTOOLBARNAME", &current)) return 0;
    const std::string next = diaStepToolbarGroup(current.c_str(), direction);
    if (next.empty()) return 0;
    // The old page is hidden first, then the new one takes over its position before it is shown.
    // If no next page is found, the function has returned earlier and the current toolbar stays
    // visible.
    diaSetToolbarVisible(current.c_str(), false);
    if (diaToolbarPosition_t position; diaGetToolbarPosition(current.c_str(), position)) diaSetToolbarPosition(next.c_str(), position);
    diaSetToolbarVisible(next.c_str(), true);
    return 0;
}

int diaStartCommandPCB(const char*, const char*, const char* command) {
    // The command comes in the third argument; null or empty starts nothing.
    if (command && *command) kit_das_startcommand(command, "");
    return 0;
}

}  // namespace

DA_CALLBACK(diaChangeToolbarCB);
DA_CALLBACK(diaStartCommandPCB);

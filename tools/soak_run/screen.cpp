/*
 * Reads from the kit's object tree what can be used or seen at this moment: actions, the menu of
 * the main frame, dialogs and views. Nothing is kept between calls, so an answer holds only for
 * the state in which it was asked. The lists of actions build on each other: the enabled ones are
 * the base, and the others are filtered from a list.
 */
#include "screen.h"

#include <set>

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/workareas.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"

using namespace fenestra;

namespace {
constexpr int displayed = 3;
}

// Goes depth first, an object before what lies below it. A hidden, greyed or unmanaged child takes
// its whole subtree out with it; the parent itself is not tested.
Objects_t objectsBelow(Object_s& parent, const std::function<bool(const Object_s&)>& isWanted) {
    Objects_t found;
    for (Object_s* child : parent.children) {
        if (!child->Switch("VISIBLE", true) || !child->Switch("SENSITIVE", true) || !child->Switch("MANAGED", true)) continue;
        if (isWanted(*child)) found.push_back(child);
        for (Object_s* below : objectsBelow(*child, isWanted)) found.push_back(below);
    }
    return found;
}

Objects_t enabledActions() {
    Objects_t actions;
    for (Object_s* object : Root().children)
        if (object->Is("action") && IsEntryEnabled(*object) && object->Text("CALLBACK") != "acmd_exit_program") actions.push_back(object);
    return actions;
}

// Filters the enabled actions instead of collecting from the menu, so an action with two entries
// comes once, in the order of the root's children. Without a menu the answer is empty.
Objects_t actionsOfMenu() {
    std::set<const Object_s*> shown;
    if (Object_s* menu = shownMenu())
        for (const Object_s* entry : objectsBelow(*menu, ActionOf)) shown.insert(ActionOf(*entry));
    Objects_t actions = enabledActions();
    std::erase_if(actions, [&](const Object_s* action) { return !shown.contains(action); });
    return actions;
}

Objects_t onlyCommands(Objects_t actions) {
    std::erase_if(actions,
                  [](const Object_s* action) { return !action->Find("COMMAND") || !SearchRoot("command", action->Text("COMMAND")); });
    return actions;
}

Object_s* shownMenu() { return SearchRoot("menu", FindFrame("main_frame")->Text("MENU")); }

std::vector<std::string> openDialogs() {
    std::vector<std::string> names;
    for (const Object_s* frame : Root().children)
        if (const Frame_s* state = frame->state && frame->Is("frame") ? FrameState(frame) : nullptr)  // few of the root's children have one
            if (state->kind == Frame_s::Dialog && StateOfFrame(frame->Name()) == displayed) names.push_back(frame->Name());
    return names;
}

std::vector<std::string> openViews() {
    std::vector<std::string> names;
    for (const int view : applGetOpenViewIds())
        if (const std::string name = applGetViewFirstWindowName(view); daw_getworkareastate(name.c_str()) == displayed)
            names.push_back(name);
    return names;
}

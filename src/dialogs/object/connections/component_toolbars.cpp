/*
 * Shows one component page at a time and remembers its number in the registry, so that stepping
 * and the next session start from it. Pages are found by name, a fixed prefix and the page number.
 * Definition files bring their entries through od_register_page, and the count set afterwards is
 * what stepping wraps at. Toolbars put together by the user are recognised by their name and title
 * instead, and their arrow buttons get the page-turning actions. The rest makes toolbars of common
 * objects and checks pictures.
 */
#include "dialogs/object/connections/component_toolbars.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/hooks.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/object/engine/building.h"

namespace {

const std::string pagePrefix = "qz_joint_icon_menu";
int pageCount = 0;

std::string nameOf(int page) { return pagePrefix + std::to_string(page); }
// The number is stored after the kit has shown the toolbar, so a page that can't be shown doesn't
// become the remembered one.
bool show(int page) {
    if (!diaSetToolbarVisible(nameOf(page).c_str(), true)) return false;
    diaSetRegistryInt("GUI", "Current", "JointToolbar", page);
    return true;
}

std::string textOf(int object, const char* attribute) {
    std::string text;
    dao_getattributes(object, {{attribute, &text}});
    return text;
}

// The position of the first digit, npos when there is none. What stands before it is the title's
// text, what begins there its number.
size_t numberIn(const std::string& title) { return title.find_first_of("0123456789"); }

}  // namespace

// A page with nothing beyond its first entry is refused before any toolbar is made. Buttons are
// added also for a page that isn't numbered, then with 0 as the toolbar.
bool od_register_page(int number, const std::string&, std::span<od_component_entry_s> entries, bool isNumbered) {
    if (entries.size() < 2) return false;
    od_create_component_toolbar_page(number, entries, isNumbered, true);
    return true;
}

int od_create_component_toolbar_page(int page, std::span<od_component_entry_s> entries, bool create, bool fill) {
    if (entries.empty()) return 0;
    const int toolbar = create ? od_create_joint_toolbar("main_frame", nameOf(page).c_str(), od_joint_toolbar_title(page).c_str()) : 0;
    if (fill) od_add_component_buttons(page, toolbar, entries);
    return toolbar;
}

void od_set_component_toolbar_count(int count) { pageCount = count; }

int od_get_current_component_toolbar() {
    int page = 1;
    diaGetRegistryInt("GUI", "Current", "JointToolbar", &page);
    return page;
}

// When the remembered page can't be shown, page 1 is tried and, if that works, remembered in its
// place.
int od_show_current_component_toolbar() {
    return diaSetToolbarVisible(nameOf(od_get_current_component_toolbar()).c_str(), true) || show(1);
}
int od_hide_current_component_toolbar() { return diaSetToolbarVisible(nameOf(od_get_current_component_toolbar()).c_str(), false); }

int od_switch_component_toolbar(int from, int to) {
    diaSetToolbarVisible(nameOf(from).c_str(), false);
    // The position is handed over before the new page is shown, so that it appears where the old
    // one stood. If the kit gives no position, the new page keeps its own.
    if (diaToolbarPosition_t place; diaGetToolbarPosition(nameOf(from).c_str(), place)) diaSetToolbarPosition(nameOf(to).c_str(), place);
    return show(to);
}

int od_step_component_toolbar_cb(int delta) {
    const int current = od_get_current_component_toolbar(), next = current + delta;
    // Wraps at both ends: with 12 pages, a step of 1 from page 12 gives 13 and so page 1, and a
    // step of -1 from page 1 gives 0 and so page 12. A larger step doesn't carry its remainder
    // over.
    od_switch_component_toolbar(current, next > pageCount ? 1 : next < 1 ? pageCount : next);
    return 0;
}

// --- Pages that the user has put together

bool od_is_component_toolbar_title(const std::string& title) {
    // The label has to stand before the first digit, and a title without a digit doesn't qualify,
    // since the number is needed to tell the pages apart.
    const size_t number = numberIn(title);
    return number != title.npos && title.substr(0, number).find(diaGetLabelText("albl_Joint_toolbar")) != title.npos;
}

bool od_is_component_toolbar_page(const std::string& toolbar, const std::string& title) {
    return toolbar.find("UserToolbar") != toolbar.npos && od_is_component_toolbar_title(title);
}

int od_show_user_component_toolbar(int isVisible) {
    const int frame = diaGetMainFrameObject();
    // Each search continues behind the toolbar found last, and 0 ends it. The first toolbar that
    // qualifies decides the answer.
    for (int toolbar = 0; frame && (toolbar = kit_dao_findobject(frame, "toolbar", nullptr, toolbar));) {
        std::string name;
        dao_getobjectname(toolbar, &name);
        const std::string title = textOf(toolbar, "TITLE");
        if (!od_is_component_toolbar_page(name, title)) continue;
        const std::string text = title.substr(0, numberIn(title));
        // The number in the title is the starting value. The registry entry, whose key is the text
        // before the number, can replace it with the page shown last, and text and number together
        // are again the title to look for.
        int page = std::atoi(title.c_str() + text.size());
        diaGetRegistryInt("GUI", "Current", text.c_str(), &page);
        return diaSetToolbarVisible(diaFindToolbarByTitle(text + std::to_string(page)).c_str(), isVisible);
    }
    return 0;
}

int od_set_arrow_actions(const char* name) {
    // Null gives 0. The program's own pages, known by their prefix, give 1 and are left untouched.
    if (!name || std::string_view(name).starts_with(pagePrefix)) return name != nullptr;
    const int toolbar = kit_dao_findobject(1, "toolbar", name, 0);
    bool isSet = false;
    for (int button = 0; toolbar && (button = kit_dao_findobject(toolbar, "toolbutton", nullptr, button));) {
        const std::string bitmap = textOf(button, "BITMAP");
        const char* action = bitmap == "qz_list_arrow_left"    ? "PrevJointToolbar"
                             : bitmap == "qz_list_arrow_right" ? "NextJointToolbar"
                                                               : nullptr;
        // A button that already has a command keeps it, so an arrow picture alone doesn't make it
        // turn pages.
        if (action && textOf(button, "COMMAND").empty()) isSet = kit_dao_setattributes(button, {{"ACTION", action}}) == FNK_ERROR_OK;
    }
    return isSet;
}

// --- Common objects and pictures

int od_create_common_object_toolbar(const char* name, const char* title, std::span<const model::CommonObjectEntry_s> objects) {
    // The option is read once, at the first call; a later change has no effect until the program
    // starts again.
    static const bool isWanted = optOptions_c::Get().GetBool("QZ_CREATE_COMPONENT_TOOLBAR");
    const int toolbar = isWanted && title && !objects.empty() ? od_create_toolbar("main_frame", name, title, nullptr, 3) : 0;
    if (!toolbar) return 0;
    kit_dao_setattributes(toolbar, {{"VISIBLE", "TRUE"}});
    std::vector<od_component_entry_s> entries;
    for (const model::CommonObjectEntry_s& object : objects)
        entries.push_back({.place = int(entries.size()),
                           .bitmap = object.name,
                           .tip = object.label,
                           .command = "ail_create_common_object",
                           .parameter = object.name});
    od_add_common_object_buttons(toolbar, entries);
    return 1;
}

bool od_bitmap_exists(const std::string& name) {
    // Cuts at the first of the two endings. Without either, both searches give npos and the whole
    // name is used.
    return dau_loadbitmap(name.substr(0, std::min(name.find(".xbm"), name.find(".bmp"))).c_str(), "toolbar");
}

bool od_bitmap_loadable(const std::string& name) {
    int width = 0, height = 0;
    // Cuts at the last dot whatever follows it: "a.b.png" becomes "a.b", and a name without a dot
    // stays whole.
    return od_bitmap_size(name.substr(0, name.rfind('.')), &width, &height, false);
}

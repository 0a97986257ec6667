/*
 * Finds actions, menu entries, toolbars and popup menus by name and changes them through the
 * object tree. SENSITIVE, VISIBLE and TOOLBARSHIDDEN are attributes of the objects, while check
 * values and popup attachments live in two maps that last as long as the process. PlaceToolbars
 * takes the toolbars from below the root into a frame and applies what the registry holds about
 * them; SaveToolbars writes the same values back.
 */
#include "fenestra/menus.h"

#include <algorithm>
#include <map>
#include <utility>

#include "fenestra/frames.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/services.h"

namespace fenestra {
namespace {

using Names_t = std::map<std::string, std::string, std::less<>>;

std::map<std::string, int>& CheckValues() {
    static std::map<std::string, int> values;
    return values;
}

// Entries of one name share a value, those of menus and those of toolbars each for themselves.
std::string CheckKey(const Object_s& entry) { return (entry.parent->Is("toolbar") ? "toolbar " : "") + entry.Name(); }

// From the name of a place to the name of its popup menu.
Names_t& Popups() {
    static Names_t popups;
    return popups;
}

bool IsEntry(const Object_s& object) {
    return object.Is("suboption") || object.Is("checkoption") || object.Is("toolbutton") || object.Is("mainoption");
}

// An action, a group of them, or an entry of that name.
std::vector<Object_s*> FindActions(const char* name) {
    if (!name || !*name) return {};
    // The order decides when names coincide: an action hides a group of the same name, and a group
    // hides entries, even if none of its items exists.
    if (Object_s* action = SearchRoot("action", name)) return {action};
    if (const Object_s* group = SearchRoot("group", name)) {
        std::vector<Object_s*> actions;
        for (int i = 0; const da_value* item = group->Find("ITEMS", i); ++i)
            if (Object_s* action = SearchRoot("action", ToText(*item))) actions.push_back(action);
        return actions;
    }
    std::vector<Object_s*> entries;
    for (Object_s* object : ObjectsNamed(name))
        if (IsEntry(*object)) entries.push_back(object);
    return entries;
}

// Counts as done when something was found, even if it had the wanted state already; such objects
// are not set again.
fnk_error Enable(const char* name, bool enabled) {
    const auto actions = FindActions(name);
    for (Object_s* action : actions)
        if (action->Switch("SENSITIVE", true) != enabled) SetSwitch(*action, "SENSITIVE", enabled);
    return actions.empty() ? FNK_ERROR_REFUSED : FNK_ERROR_OK;
}

// An entry of a menu wins over one of a toolbar. With toolbar entry A, menu entry B and menu entry
// C in this order, A is taken, B replaces it and C does not replace B. Without a menu entry the
// last one on a toolbar is taken.
const Object_s* FindCheckEntry(const char* name) {
    const Object_s* found = nullptr;
    for (const Object_s* object : ObjectsNamed(name ? name : ""))
        if ((object->Is("checkoption") || object->Is("toolbutton")) && (!found || found->parent->Is("toolbar"))) found = object;
    return found;
}

// Walks a copy of the children, since visit may move the toolbar to another parent and so change
// the list being walked.
template <class Visit>
void ForEachToolbar(const Object_s& frame, Visit visit) {
    const std::vector<Object_s*> children = frame.children;
    for (Object_s* child : children)
        if (child->Is("toolbar")) visit(*child);
}

constexpr const char* placeNames[] = {"DOCKED", "ATTACH", "X", "Y", "FLOATINGWIDTH"};

// The registry stands above the frame's list: VISIBLE 2 shows the toolbar, any other stored number
// hides it. With nothing stored a listed toolbar is shown and an unlisted one keeps its switch. A
// place value that is not stored leaves its attribute alone.
void ReadToolbar(Object_s& toolbar, bool isListed) {
    const std::string section = "Toolbars\\" + toolbar.Name();
    int32_t number = 0;
    if (das_getregistryvalue(section.c_str(), "VISIBLE", 1, &number, nullptr) == FNK_ERROR_OK)
        SetSwitch(toolbar, "VISIBLE", number == 2);
    else if (isListed)
        SetSwitch(toolbar, "VISIBLE", true);
    for (const char* name : placeNames)
        if (das_getregistryvalue(section.c_str(), name, 1, &number, nullptr) == FNK_ERROR_OK) SetAttribute(toolbar, name, number);
}

}  // namespace

int CheckValue(const Object_s& entry) {
    const auto found = CheckValues().find(CheckKey(entry));
    return found != CheckValues().end() ? found->second : entry.Switch("START", false);
}

// The value is stored before the notices go out, so an observer that calls CheckValue finds the
// new one. The key is compared again because the name may exist both in menus and on toolbars.
void StoreCheckValue(const Object_s& entry, int value) {
    const std::string key = CheckKey(entry);
    CheckValues()[key] = value;
    for (const Object_s* object : ObjectsNamed(entry.Name()))
        if (IsEntry(*object) && CheckKey(*object) == key) NotifyObject(Change_e::Changed, object->id, "CHECKED");
}

Object_s* ActionOf(const Object_s& entry) {
    const std::string action = entry.Text("ACTION");
    return action.empty() ? nullptr : SearchRoot("action", action);
}

// Both the entry and its action must be switched on. A missing SENSITIVE counts as on, and so does
// an action that is not named or not found.
bool IsEntryEnabled(const Object_s& entry) {
    const Object_s* action = ActionOf(entry);
    return entry.Switch("SENSITIVE", true) && (!action || action->Switch("SENSITIVE", true));
}

std::string PopupOf(std::string_view name) {
    const auto found = Popups().find(name);
    return found != Popups().end() ? found->second : "";
}

// A name that has no popup menu of its own is put together from parts that share the word before
// the first underscore. For ed_a_b it tries ed_a_b, then ed_a, and after a match of ed_a goes on
// with ed_b. The result is added below the root under the full name, so the next call finds it at
// once.
Object_s* FindPopup(std::string_view name) {
    if (Object_s* described = SearchRoot("popupmenu", name)) return described;
    const std::string editor(name.substr(0, name.find('_')));
    std::vector<const Object_s*> parts;
    // rest begins with an underscore in each round, so rfind ends at 0 at the latest, and end 0
    // means that no part fits.
    for (std::string_view rest = name.substr(editor.size()); !rest.empty();) {
        const Object_s* part = nullptr;
        size_t end = rest.size();
        while (end && !(part = SearchRoot("popupmenu", editor + std::string(rest.substr(0, end))))) end = rest.rfind('_', end - 1);
        if (part) parts.push_back(part);
        rest.remove_prefix(part ? end : std::min(rest.find('_', 1), rest.size()));
    }
    if (parts.empty()) return nullptr;
    Object_s& made = AddObject(Root(), "popupmenu", name);
    for (const Object_s* part : parts) {
        // A separator is only remembered here and written before the next entry that is really
        // added. So there is none at the top or the end, and no two in a row.
        bool isApart = !made.children.empty();
        for (const Object_s* entry : std::vector(part->children)) {
            // Of entries with the same name in several parts the first one stays.
            const auto isSame = [entry](const Object_s* there) { return there->Name() == entry->Name(); };
            if (entry->Is("separator"))
                isApart = !made.children.empty();
            else if (std::ranges::none_of(made.children, isSame)) {
                if (std::exchange(isApart, false)) AddObject(made, "separator", "");
                CopyObject(*entry, made);
            }
        }
    }
    return &made;
}

// --- Toolbars ------------------------------------------------------------------------------------

bool IsToolbarShown(const Object_s& toolbar) {
    return toolbar.Switch("VISIBLE", true) && FrameState(toolbar.parent) && !toolbar.parent->Switch("TOOLBARSHIDDEN", false);
}

void PlaceToolbars(Object_s& frame) {
    ForEachToolbar(Root(), [&](Object_s& toolbar) { MoveObject(toolbar, frame); });
    RestoreToolbars(frame);
    const char* list = "";
    const std::string section = "Frames\\" + frame.Name();
    das_getregistryvalue(section.c_str(), "Toolbars", 4, &list, "");
    // Commas at both ends make whole names match: in ",Main,Edit2," the search for ",Edit," finds
    // nothing.
    const std::string listed = ',' + std::string(list ? list : "") + ',';
    ForEachToolbar(frame, [&](Object_s& toolbar) {
        // The toolbar is looked up again by id after MayShowToolbar, as it may be gone by then.
        const int id = toolbar.id;
        ReadToolbar(toolbar, listed.find(',' + toolbar.Name() + ',') != std::string::npos);
        if (toolbar.Switch("VISIBLE", true) && !MayShowToolbar(std::string(toolbar.Name())))
            if (Object_s* left = FindObject(id)) SetSwitch(*left, "VISIBLE", false);
    });
}

// Takes toolbars that still lie below the root into the first main frame that has a state; after
// that nothing is left for a later one. The root's children are copied because each move changes
// them.
void AdoptToolbars() {
    for (Object_s* frame : std::vector(Root().children))
        if (const Frame_s* state = frame->Is("frame") ? FrameState(frame) : nullptr; state && state->kind == Frame_s::Main)
            ForEachToolbar(Root(), [&](Object_s& toolbar) { MoveObject(toolbar, *frame); });
}

void SaveToolbars(const Object_s& frame) {
    ForEachToolbar(frame, [](const Object_s& toolbar) {
        const std::string section = "Toolbars\\" + toolbar.Name();
        const auto write = [&](const char* name, int32_t value) { das_setregistryvalue(section.c_str(), name, 1, &value); };
        write("VISIBLE", toolbar.Switch("VISIBLE", true) ? 2 : 1);
        // An int is written whatever its value, -1 included. A text is written only if it converts
        // to a number, with -1 as the sign that it does not.
        for (const char* name : placeNames)
            if (const da_value* value = toolbar.Find(name); value && (std::get_if<int>(&value->content) || ToNumber(*value, -1) != -1))
                write(name, ToNumber(*value));
    });
}

// An empty frame name accepts a toolbar of any frame. The second loop does not compare the frame
// name at all.
Object_s* FindToolOption(std::string_view frame, std::string_view option) {
    const auto isOption = [](const Object_s& object) {
        return object.Is("checkoption") || object.Is("optionmenu") || object.Is("toolbutton") || object.Is("checkbutton");
    };
    for (Object_s* found : ObjectsNamed(option))  // on a toolbar of that frame
        if (isOption(*found) && found->parent->Is("toolbar") && (frame.empty() || (FrameOf(*found) && FrameOf(*found)->Name() == frame)))
            return found;
    for (Object_s* found : ObjectsNamed(option))  // on a dialog bar
        if (const Frame_s* state = isOption(*found) ? FrameState(FrameOf(*found)) : nullptr; state && state->kind == Frame_s::Bar)
            return found;
    return nullptr;
}

// The caller's memory must fit the option: ValueSize bytes for one that holds a value, an int32_t
// for a mere check mark.
fnk_error ReadToolOption(Object_s& option, void* value) {
    if (HoldsValue(option))
        WriteMemory(ValueOf(option).value, value, ValueSize(option));
    else
        *static_cast<int32_t*>(value) = CheckValue(option);
    return FNK_ERROR_OK;
}

fnk_error WriteToolOption(Object_s& option, const void* value) {
    if (HoldsValue(option)) return StoreValue(option, ReadMemory(TypeOf(option), value, 0)) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
    StoreCheckValue(option, *static_cast<const int32_t*>(value));
    return FNK_ERROR_OK;
}

}  // namespace fenestra

using namespace fenestra;

fnk_error dam_enableaction(const char* name) { return Enable(name, true); }
fnk_error dam_disableaction(const char* name) { return Enable(name, false); }

int dam_isactionenabled(const char* name) {
    const auto actions = FindActions(name);
    // all_of is true for an empty list, so an unknown name needs the first test.
    return !actions.empty() && std::ranges::all_of(actions, [](const Object_s* action) { return IsEntryEnabled(*action); });
}

fnk_error dam_getcheckvalue(const char* name, int* value) {
    const Object_s* entry = FindCheckEntry(name);
    if (!entry || !value) return FNK_ERROR_REFUSED;
    *value = CheckValue(*entry);
    return FNK_ERROR_OK;
}

fnk_error dam_setcheckvalue(const char* name, int value) {
    const Object_s* entry = FindCheckEntry(name);
    if (!entry) return FNK_ERROR_REFUSED;
    StoreCheckValue(*entry, value);
    return FNK_ERROR_OK;
}

fnk_error dam_changemenu(const char* name, const char* menu) {
    Object_s* frame = name ? FindFrame(name) : nullptr;
    if (!frame || !menu || !SearchRoot("menu", menu)) return FNK_ERROR_REFUSED;
    SetAttribute(*frame, "MENU", menu);
    return FNK_ERROR_OK;
}

// Works for toolbars and, when no toolbar has the name, for dialog bars. MayShowToolbar is asked
// only when a hidden toolbar is to be shown in a frame that has a state; without one PlaceToolbars
// asks later.
fnk_error dam_settoolbarvisible(const char* name, int visible) {
    if (!name || !*name) return FNK_ERROR_REFUSED;
    Object_s* toolbar = SearchObject(Root(), "toolbar", name);
    if (!toolbar) return visible ? daf_showframe(name) : daf_hideframe(name);  // a dialog bar
    const int id = toolbar->id;
    if (visible && !toolbar->Switch("VISIBLE", true) && FrameState(toolbar->parent) && !MayShowToolbar(name)) return FNK_ERROR_REFUSED;
    if (Object_s* left = FindObject(id)) SetSwitch(*left, "VISIBLE", visible);
    return FNK_ERROR_OK;
}

fnk_error dam_showtoolbars(const char* name) {
    Object_s* frame = name ? FindFrame(name) : nullptr;
    if (!frame) return FNK_ERROR_REFUSED;
    SetSwitch(*frame, "TOOLBARSHIDDEN", false);
    return FNK_ERROR_OK;
}

fnk_error dam_hidetoolbars(const char* name) {
    Object_s* frame = name ? FindFrame(name) : nullptr;
    if (!frame) return FNK_ERROR_REFUSED;
    SetSwitch(*frame, "TOOLBARSHIDDEN", true);
    return FNK_ERROR_OK;
}

fnk_error dam_updatetoolbar(const char*, const char* name) {
    const Object_s* toolbar = name ? SearchObject(Root(), "toolbar", name) : nullptr;
    if (!toolbar) return FNK_ERROR_REFUSED;
    NotifyObject(Change_e::Changed, toolbar->id, nullptr);
    return FNK_ERROR_OK;
}

// FindPopup may build the menu here. Only its name is kept, and a second call for the same place
// replaces the first.
fnk_error dam_attachpopupmenu(const char* name, const char* menu) {
    if (!name || !*name || !menu || !FindPopup(menu)) return FNK_ERROR_REFUSED;
    Popups()[name] = menu;
    return FNK_ERROR_OK;
}

fnk_error dam_detachpopupmenu(const char* name) { return name && Popups().erase(name) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
// Tells whether a menu is attached to the place, not whether a menu of that name exists.
int dam_existpopupmenu(const char* name) { return name && Popups().contains(name); }
fnk_error dau_attachpopupmenu(const char* workarea, const char* menu) { return dam_attachpopupmenu(workarea, menu); }
fnk_error dau_detachpopupmenu(const char* workarea) { return dam_detachpopupmenu(workarea); }

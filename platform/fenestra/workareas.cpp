#include "fenestra/workareas.h"

#include <algorithm>

#include "fenestra/frames.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/menus.h"
#include "lineara/worlds.h"

#pragma weak wrld_screenhandler

namespace fenestra {
namespace {

std::string activeName;
std::vector<std::string> activeBefore;  // the last one at the end

WorkArea_s* StateOf(const Object_s* workarea) { return workarea ? static_cast<WorkArea_s*>(workarea->state.get()) : nullptr; }

bool IsUsable(const double area[4]) { return area && area[0] < area[2] && area[1] < area[3]; }

// The area with the window's ratio of width to height, around the same centre.
Area_t Widened(const WorkArea_s& workarea, const double area[4]) {
    double width = area[2] - area[0], height = area[3] - area[1];
    const double ratio = static_cast<double>(workarea.width) / workarea.height;
    if (width < height * ratio)
        width = height * ratio;
    else
        height = width / ratio;
    const double x = (area[0] + area[2]) / 2, y = (area[1] + area[3]) / 2;
    return {x - width / 2, y - height / 2, x + width / 2, y + height / 2};
}

void ShowArea(WorkArea_s& workarea, const Area_t& area) {
    workarea.area = area;
    if (workarea.window) dxw_setwindowarea(workarea.window, area[0], area[1], area[2], area[3]);
}

dxkworld_s* MakeWorld(const std::string& name) {
    Object_s* object = SearchRoot("world", name);
    if (!object) object = &AddObject(Root(), "world", name);
    dxkworld_s* world = dxw_createworld(name.c_str());
    if (object->Find("BACKGROUND")) dxw_setworldbackground(world, object->Number("BACKGROUND"));
    return world;
}

// Gives a described work area its window.
WorkArea_s& Open(Object_s& object) {
    auto state = std::make_unique<WorkArea_s>();
    state->isExternal = object.Text("WORLDKEYWORD") == "EXTERNAL";
    if (const int width = object.Number("WIDTH"); width > 0) state->width = width;
    if (const int height = object.Number("HEIGHT"); height > 0) state->height = height;
    if (const std::string world = object.Text("WORLD"); !state->isExternal && !world.empty()) {
        state->window = dxw_createwindow(MakeWorld(world), object.Name().c_str());
        dxw_setwindowsize(state->window, state->width, state->height);
    }
    ShowArea(*state, state->area);
    WorkArea_s& opened = *state;
    object.state = std::move(state);
    return opened;
}

template <class Visit>
void ForEachOfWorld(const std::string& world, Visit visit) {
    std::vector<std::string> names;
    for (Object_s* object : Root().children)
        if (object->Is("frame"))
            for (const Object_s* inside = SearchObject(*object, "workarea", {}); inside; inside = nullptr)
                if (inside->state && inside->Text("WORLD") == world) names.push_back(inside->Name());
    for (const std::string& name : names) visit(name);
}

fnk_error SetScrollBar(const char* name, ScrollBar_s WorkArea_s::*bar, const ScrollBar_s& values) {
    WorkArea_s* workarea = name ? DisplayedWorkArea(name) : nullptr;
    if (!workarea) return FNK_ERROR_REFUSED;
    workarea->*bar = values;
    NotifyValue(FindWorkArea(name)->id);
    return FNK_ERROR_OK;
}

fnk_error GetScrollBar(const WorkArea_s* workarea, ScrollBar_s WorkArea_s::*bar, int* position, int* range, int* page, double* minimum) {
    if (!workarea || !position || !range || !page || !minimum) return FNK_ERROR_REFUSED;
    const ScrollBar_s& values = workarea->*bar;
    *position = values.position;
    *range = values.range;
    *page = values.page;
    *minimum = values.minimum;
    return FNK_ERROR_OK;
}

WorkArea_s* Shown(const char* name) { return name ? DisplayedWorkArea(name) : nullptr; }

}  // namespace

Object_s* FindWorkArea(std::string_view name) { return SearchObject(Root(), "workarea", name); }

WorkArea_s* DisplayedWorkArea(std::string_view name) {
    WorkArea_s* state = StateOf(FindWorkArea(name));
    return state && !state->isGoing ? state : nullptr;
}

void TellScreen(const std::string& workarea, int reason) {
    static bool isBusy = false;
    if (!wrld_screenhandler || isBusy) return;  // what the handler itself changes, it knows
    isBusy = true;
    wrld_screenhandler(workarea.c_str(), reason);
    isBusy = false;
}

namespace {

void Activate(const std::string& name) {
    if (activeName == name) return;
    activeName = name;
    std::erase(activeBefore, name);
    activeBefore.push_back(name);
    NotifyFrame(FrameEvent_e::Raised, name);
    TellScreen(name, 10);
}

// Commands go on in the view that the user had before. A dialog in which he is keeps him.
void ActivateOneBefore() {
    while (activeName.empty() && !activeBefore.empty()) {
        const std::string name = activeBefore.back();
        const Frame_s* frame = DisplayedWorkArea(name) ? FrameState(FindFrame(name)) : nullptr;
        if (!frame || frame->isHidden) {
            activeBefore.pop_back();
            continue;
        }
        if (!CurrentFrame()) MakeCurrentFrame(name);
        Activate(name);
    }
}

}  // namespace

void ActivateWorkArea(const std::string& name) {
    MakeCurrentFrame(name);
    Activate(name);
}

fnk_error ResizeWorkArea(std::string_view wanted, int width, int height) {
    WorkArea_s* workarea = DisplayedWorkArea(wanted);
    if (!workarea || width < 1 || height < 1) return FNK_ERROR_REFUSED;
    const std::string name(wanted);
    workarea->width = width;
    workarea->height = height;
    if (workarea->isExternal) {
        ResizeExternalFrame(FindWorkArea(name)->id);
        return FNK_ERROR_OK;
    }
    if (workarea->window) dxw_setwindowsize(workarea->window, width, height);
    ShowArea(*workarea, Widened(*workarea, workarea->area.data()));
    TellScreen(name, 3);
    if (Hooks().scroll) Hooks().scroll(name.c_str(), 2);
    return FNK_ERROR_OK;
}

}  // namespace fenestra

using namespace fenestra;

// --- Work areas ----------------------------------------------------------------------------------

int daw_createworkarea(const char* name, const char* parent, const int place[4], const char* world, const char* title) {
    if (!name || !*name || FindWorkArea(name)) return 0;
    Object_s& object = AddObject(Root(), "workarea", name);
    const auto set = [&](const char* attribute, const char* text) {
        if (text && *text) SetAttribute(object, attribute, text);
    };
    set("PARENT", parent);
    set("WORLD", world);
    set("TITLE", title);
    if (place) {
        const char* const names[] = {"X", "Y", "WIDTH", "HEIGHT"};
        for (int i = 0; i < 4; ++i) SetAttribute(object, names[i], place[i]);
    }
    return object.id;
}

fnk_error daw_displayworkarea(const char* name, const double area[4]) {
    Object_s* object = name ? FindWorkArea(name) : nullptr;
    if (!object) return FNK_ERROR_REFUSED;
    const bool isNew = !object->state;
    if (isNew) {
        Object_s& frame = ShowFrame(name, Frame_s::WorkArea);
        MoveObject(*object, frame);
        if (const std::string title = object->Text("TITLE"); !title.empty()) daf_setframetitle(name, title.c_str());
        const WorkArea_s& opened = Open(*object);
        Frame_s& placed = *FrameState(&frame);
        placed.x = object->Number("X", placed.x);
        placed.y = object->Number("Y", placed.y);
        placed.width = opened.width;
        placed.height = opened.height;
    }
    if (IsUsable(area)) {
        WorkArea_s& shown = *StateOf(object);
        ShowArea(shown, Widened(shown, area));
        shown.original = shown.previous = shown.area;
        if (shown.window) dxw_setwindoworiginal(shown.window, shown.original[0], shown.original[1], shown.original[2], shown.original[3]);
    }
    const std::string kept = name;
    NotifyFrame(FrameEvent_e::Shown, kept);
    TellScreen(kept, isNew ? 1 : 2);
    if (isNew && DisplayedWorkArea(kept)) ActivateWorkArea(kept);
    return FNK_ERROR_OK;
}

fnk_error daw_deleteworkarea(const char* wanted) {
    Object_s* object = wanted ? FindWorkArea(wanted) : nullptr;
    if (!object) return FNK_ERROR_REFUSED;
    const std::string name = object->Name();
    const int id = object->id;
    if (WorkArea_s* state = StateOf(object)) {
        if (state->isGoing) return FNK_ERROR_REFUSED;
        TellScreen(name, 4);
        if (!(object = FindObject(id))) return FNK_ERROR_OK;
        state->isGoing = true;
        ForgetExternalFrame(id);
        if (!(object = FindObject(id))) return FNK_ERROR_OK;
        if (state->window) dxw_deletewindow(state->window);
    }
    dam_detachpopupmenu(name.c_str());
    if (activeName == name) {
        activeName.clear();
        drive::Post(ActivateOneBefore);  // others may close with it
    }
    Object_s* frame = FrameOf(*object);
    RemoveObject(*object);
    if (frame && frame->Name() == name) DeleteFrame(name);
    return FNK_ERROR_OK;
}

int daw_getworkareastate(const char* name) {
    const Object_s* object = name ? FindWorkArea(name) : nullptr;
    if (!object) return 1;
    if (!object->state) return 2;
    const Object_s* frame = FrameOf(*object);
    return frame ? StateOfFrame(frame->Name()) : 2;
}

fnk_error daw_connectworkarea(const char* frame, const char* subframe, const char* name, int) {
    Object_s* workarea = name ? FindWorkArea(name) : nullptr;
    Object_s* dialog = frame ? FindDialog(frame) : nullptr;
    Object_s* place = dialog && subframe ? SearchObject(*dialog, {}, subframe) : nullptr;
    if (!workarea || !place || workarea->state) return FNK_ERROR_REFUSED;
    for (const char* size : {"WIDTH", "HEIGHT"})
        if (const int pixels = place->Number(size); pixels > 0) SetAttribute(*workarea, size, pixels);
    MoveObject(*workarea, *place);
    Open(*workarea);
    TellScreen(name, 1);
    return FNK_ERROR_OK;
}

fnk_error daw_setworkarearesizetype(const char* name, int type) {
    Object_s* workarea = name ? FindWorkArea(name) : nullptr;
    if (!workarea) return FNK_ERROR_REFUSED;
    SetAttribute(*workarea, "RESIZETYPE", type);
    return FNK_ERROR_OK;
}

fnk_error daw_getworkareacoordinates(const char* name, double area[4]) {
    const WorkArea_s* workarea = Shown(name);
    if (!workarea || !area) return FNK_ERROR_REFUSED;
    std::ranges::copy(workarea->area, area);
    return FNK_ERROR_OK;
}

fnk_error daw_setworkareacoordinates(const char* name, const double area[4]) {
    WorkArea_s* workarea = Shown(name);
    if (!workarea || !IsUsable(area)) return FNK_ERROR_REFUSED;
    ShowArea(*workarea, Widened(*workarea, area));
    TellScreen(name, 2);
    return FNK_ERROR_OK;
}

fnk_error daw_getoriginal(const char* name, double area[4]) {
    const WorkArea_s* workarea = Shown(name);
    if (!workarea || !area) return FNK_ERROR_REFUSED;
    std::ranges::copy(workarea->original, area);
    return FNK_ERROR_OK;
}

fnk_error daw_setoriginal(const char* name, const double area[4]) {
    WorkArea_s* workarea = Shown(name);
    if (!workarea || !IsUsable(area)) return FNK_ERROR_REFUSED;
    std::copy_n(area, 4, workarea->original.begin());
    if (workarea->window) dxw_setwindoworiginal(workarea->window, area[0], area[1], area[2], area[3]);
    return FNK_ERROR_OK;
}

fnk_error daw_storeprevious(const char* name) {
    WorkArea_s* workarea = Shown(name);
    if (!workarea) return FNK_ERROR_REFUSED;
    workarea->previous = workarea->area;
    return FNK_ERROR_OK;
}

fnk_error daw_swapprevious(const char* name) {
    WorkArea_s* workarea = Shown(name);
    if (!workarea) return FNK_ERROR_REFUSED;
    const Area_t area = std::exchange(workarea->previous, workarea->area);
    return daw_setworkareacoordinates(name, area.data());
}

fnk_error daw_getworkareasize(const char* name, int* width, int* height) {
    const WorkArea_s* workarea = Shown(name);
    if (!workarea || !width || !height) return FNK_ERROR_REFUSED;
    *width = workarea->width;
    *height = workarea->height;
    return FNK_ERROR_OK;
}

fnk_error daw_sethorizontalscrollbar(const char* name, int position, int range, int page, double minimum) {
    return SetScrollBar(name, &WorkArea_s::horizontal, {position, range, page, minimum});
}
fnk_error daw_gethorizontalscrollbar(const char* name, int* position, int* range, int* page, double* minimum) {
    return GetScrollBar(Shown(name), &WorkArea_s::horizontal, position, range, page, minimum);
}
fnk_error daw_setverticalscrollbar(const char* name, int position, int range, int page, double minimum) {
    return SetScrollBar(name, &WorkArea_s::vertical, {position, range, page, minimum});
}
fnk_error daw_getverticalscrollbar(const char* name, int* position, int* range, int* page, double* minimum) {
    return GetScrollBar(Shown(name), &WorkArea_s::vertical, position, range, page, minimum);
}

// --- Worlds --------------------------------------------------------------------------------------

const char* daw_getworkareaworld(const char* name) {
    const Object_s* workarea = name ? FindWorkArea(name) : nullptr;
    const da_value* world = workarea ? workarea->Find("WORLD") : nullptr;
    const auto text = world ? std::get_if<std::string>(&world->content) : nullptr;
    return text && !text->empty() && workarea->Text("WORLDKEYWORD") != "EXTERNAL" ? text->c_str() : nullptr;
}

dxkwindow_s* daw_getworkareapointer(const char* name) {
    const WorkArea_s* workarea = Shown(name);
    return workarea ? workarea->window : nullptr;
}

dxkworld_s* daw_getworldpointer(const char* world) { return world ? dxw_findworld(world) : nullptr; }

fnk_error daw_setcurrentworld(const char* name) {
    if (!name || !*name) return FNK_ERROR_REFUSED;
    dxkworld_s* world = dxw_findworld(name);
    if (!world)
        if (const char* shown = daw_getworkareaworld(name)) world = dxw_findworld(shown);
    if (!world && SearchRoot("world", name)) world = MakeWorld(name);
    return world && dxw_setcurrentworld(world) == 0 ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

const char* daw_getcurrentworld() {
    const char* name = dxw_getworldname(dxw_getcurrentworld());
    return name && *name ? name : nullptr;
}

fnk_error daw_clearworld(const char* name) {
    dxkworld_s* world = name ? dxw_findworld(name) : nullptr;
    if (!world) return FNK_ERROR_REFUSED;
    dxkworld_s* const current = dxw_getcurrentworld();
    dxw_setcurrentworld(world);
    ziv_w_clrworld();
    dxw_setcurrentworld(current);
    ForEachOfWorld(name, [](const std::string& workarea) { TellScreen(workarea, 6); });
    return FNK_ERROR_OK;
}

fnk_error daw_redrawworld(const char* name) {
    if (!name || !dxw_findworld(name)) return FNK_ERROR_REFUSED;
    ForEachOfWorld(name, [](const std::string& workarea) {
        if (const WorkArea_s* shown = DisplayedWorkArea(workarea); shown && shown->window) dxw_redrawwindow(shown->window);
        TellScreen(workarea, 5);
    });
    return FNK_ERROR_OK;
}

// --- Windows inside the main frame ---------------------------------------------------------------

fnk_error daw_mdi_activate(const char* name) {
    if (!Shown(name)) return FNK_ERROR_REFUSED;
    ActivateWorkArea(name);
    return FNK_ERROR_OK;
}

namespace {

// Places all work areas of the main frame, the active one last.
template <class Place>
fnk_error Arrange(const char* how, Place place) {
    SetAttribute(*SearchRoot("globals", "globals"), "ARRANGEMENT", how);  // a screen knows the room and the borders better
    std::vector<std::string> names;
    for (const Object_s* frame : Root().children)
        if (const Frame_s* state = frame->Is("frame") ? FrameState(frame) : nullptr;
            state && state->kind == Frame_s::WorkArea && !state->isHidden)
            names.push_back(frame->Name());
    std::ranges::stable_partition(names, [](const std::string& name) { return name != activeName; });
    for (size_t i = 0; i < names.size(); ++i) place(names[i], static_cast<int>(i), static_cast<int>(names.size()));
    return FNK_ERROR_OK;
}

void Put(const std::string& name, int x, int y, int width, int height) {
    daf_setframelocation(name.c_str(), x, y);
    daf_setframesize(name.c_str(), width, height);
    ResizeWorkArea(name, width, height);
}

}  // namespace

fnk_error daw_mdi_cascade() {
    return Arrange("CASCADE", [](const std::string& name, int number, int) { Put(name, number * 24, number * 24, 1000, 700); });
}

fnk_error daw_mdi_tile() {
    int width = 1920, height = 1000;
    dau_getscreensize(&width, &height);
    return Arrange("TILE", [=](const std::string& name, int number, int count) {
        int columns = 1;
        while (columns * columns < count) ++columns;
        const int rows = (count + columns - 1) / columns;
        Put(name, number % columns * (width / columns), number / columns * (height / rows), width / columns, height / rows);
    });
}

fnk_error daw_mdi_setmaximized(int maximized) {
    Frame_s* frame = FrameState(FindFrame(activeName));
    if (!frame) return FNK_ERROR_REFUSED;
    frame->isMaximized = maximized;
    NotifyFrame(FrameEvent_e::Moved, activeName);
    return FNK_ERROR_OK;
}

const char* dau_getactiveworkareaname() { return activeName.empty() ? nullptr : activeName.c_str(); }

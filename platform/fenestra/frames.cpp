/*
 * Makes, finds, changes and deletes frames, which are objects below the root and count as
 * displayed while they hold a Frame_s. ShowFrame reads the stored place, attaches the state and
 * takes up a waiting title; DeleteFrame stores the place, closes what is inside and removes the
 * object. The calls that set size, location or visibility refuse without a state, change it and
 * then send a notice.
 */
#include "fenestra/frames.h"

#include <algorithm>
#include <sstream>

#include "fenestra/dialogs.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/guests.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/services.h"

#pragma weak da_getsplashinfo2
#pragma weak wrld_screenhandler

namespace fenestra {
namespace {

// std::less<> lets ShowFrame search by string_view without building a string.
std::map<std::string, std::string, std::less<>>& WaitingTitles() {  // set before their frame was displayed
    static std::map<std::string, std::string, std::less<>> titles;
    return titles;
}

// A work area and another frame of the same name do not share a place: "Workareas\view" and
// "Frames\view".
std::string PlaceSection(const Frame_s& state, const std::string& name) {
    return (state.kind == Frame_s::WorkArea ? "Workareas\\" : "Frames\\") + name;
}

// What the state holds on entry is the default, so the caller must set its own defaults first.
// Only a main frame has its size read; the two flags are read for each kind and start from 0.
void ReadPlace(Frame_s& state, const std::string& name) {
    const std::string section = PlaceSection(state, name);
    const auto read = [&](const std::string& part, const char* value, int& out) {
        // Starts as the default too, so that out keeps its value when the call writes nothing.
        int32_t stored = out;
        const int32_t standard = out;
        das_getregistryvalue(part.c_str(), value, 1, &stored, &standard);
        out = stored;
    };
    read(section, "X", state.x);
    read(section, "Y", state.y);
    if (state.kind == Frame_s::Main) {
        read(section, "WIDTH", state.width);
        read(section, "HEIGHT", state.height);
    }
    int maximized = 0, minimized = 0;
    read("Dialogs\\" + name, "maximized", maximized);
    read("Dialogs\\" + name, "minimized", minimized);
    state.isMaximized = maximized;
    state.isIconic = minimized;
}

// Writes under the names that ReadPlace reads, so the two must change together. A work area stores
// only its position, a main frame also size and maximized, a dialog both flags but no size.
void WritePlace(const Frame_s& state, const std::string& name) {
    const std::string section = PlaceSection(state, name);
    const auto write = [](const std::string& part, const char* value, int32_t number) {
        das_setregistryvalue(part.c_str(), value, 1, &number);
    };
    write(section, "X", state.x);
    write(section, "Y", state.y);
    if (state.kind == Frame_s::Main) {
        write(section, "WIDTH", state.width);
        write(section, "HEIGHT", state.height);
    }
    if (state.kind == Frame_s::Main) write("Dialogs\\" + name, "maximized", state.isMaximized);
    if (state.kind == Frame_s::Dialog) {
        write("Dialogs\\" + name, "maximized", state.isMaximized);
        write("Dialogs\\" + name, "minimized", state.isIconic);
    }
}

// The frame when it is displayed.
Frame_s* Displayed(const char* name) { return name ? FrameState(FindFrame(name)) : nullptr; }

// The setters end with this, so its result is also theirs.
fnk_error Notice(const char* frame, FrameEvent_e event) {
    if (!Displayed(frame)) return FNK_ERROR_REFUSED;
    NotifyFrame(event, frame);
    return FNK_ERROR_OK;
}

}  // namespace

Object_s* FindFrame(std::string_view name) { return SearchRoot("frame", name); }

// Takes null, so that it can be wrapped around FindFrame. The cast holds only for objects of the
// class "frame", whose state ShowFrame sets.
Frame_s* FrameState(const Object_s* frame) { return frame ? static_cast<Frame_s*>(frame->state.get()) : nullptr; }

Object_s* FindDialog(std::string_view name) {
    const Object_s* frame = FindFrame(name);
    // Also covers a frame that was not found, before its children are read.
    if (!FrameState(frame)) return nullptr;
    const auto dialog = std::ranges::find_if(frame->children, [](const Object_s* child) { return child->Is("dialog"); });
    return dialog != frame->children.end() ? *dialog : nullptr;
}

// The search begins with the object itself, so a frame gives itself.
Object_s* FrameOf(const Object_s& object) {
    for (const Object_s* above = &object; above; above = above->parent)
        if (above->Is("frame")) return const_cast<Object_s*>(above);
    return nullptr;
}

int StateOfFrame(std::string_view name) {
    const Object_s* frame = FindFrame(name);
    const Frame_s* state = FrameState(frame);
    return !frame ? 1 : !state ? 2 : state->isHidden ? 4 : 3;
}

// An object that is already there is used again and gets a fresh state; one that is missing is
// added below the root.
Object_s& ShowFrame(std::string_view name, Frame_s::Kind_e kind) {
    static bool isFirst = true;
    // Done for the first frame only. The symbol is weak, so its address is null when nobody links
    // it in.
    if (std::exchange(isFirst, false) && da_getsplashinfo2) da_getsplashinfo2();

    Object_s* found = FindFrame(name);
    Object_s& frame = found ? *found : AddObject(Root(), "frame", name);
    auto state = std::make_unique<Frame_s>();
    state->kind = kind;
    if (kind == Frame_s::Main) {
        state->width = 1920;
        state->height = 1080;
    }
    if (kind == Frame_s::Dialog) {
        state->x = 200;
        state->y = 150;
    }
    // Has to follow the defaults above: a dialog with nothing stored stays at 200, 150.
    ReadPlace(*state, frame.Name());
    // From here on the frame counts as displayed, and FindDialog can look inside it.
    frame.state = std::move(state);
    if (const auto title = WaitingTitles().find(name); title != WaitingTitles().end()) {
        SetAttribute(frame, "TITLE", title->second);
        // A waiting title serves one display only.
        WaitingTitles().erase(title);
    }
    return frame;
}

// Stores places and toolbars while the frames stay open. One that is being deleted is left out,
// since DeleteFrame stores it itself.
void KeepMainFrame() {
    for (const Object_s* frame : Root().children) {
        const Frame_s* state = frame->Is("frame") ? FrameState(frame) : nullptr;
        if (!state || state->kind != Frame_s::Main || state->isGoing) continue;
        WritePlace(*state, frame->Name());
        SaveToolbars(*frame);
    }
}

// Callbacks and closing work areas may remove the frame meanwhile, so it is kept by its id and
// looked up again before each further step.
fnk_error DeleteFrame(std::string_view wanted) {
    Object_s* frame = FindFrame(wanted);
    Frame_s* state = FrameState(frame);
    if (!state || state->isGoing) return FNK_ERROR_REFUSED;
    // Set before any callback runs: a callback that deletes the same frame again is refused
    // instead of starting over.
    state->isGoing = true;
    // A copy, because the name is still needed when the object may be gone.
    const std::string name = frame->Name();
    const int id = frame->id;
    WritePlace(*state, name);
    if (state->kind == Frame_s::Main) {
        SaveToolbars(*frame);
        if (wrld_screenhandler) wrld_screenhandler(name.c_str(), 9);
    }
    // Runs while the dialog and its fields are still there to be read.
    if (const Object_s* dialog = FindDialog(name)) RunDialogCallback(name, *dialog, "DELETECALLBACK");
    // Work areas inside close by themselves: their worlds hear of it.
    while ((frame = FindObject(id))) {
        Object_s* workarea = SearchObject(*frame, "workarea", {});
        // A work area that does not close ends the loop, which would otherwise find the same one
        // forever.
        if (!workarea || daw_deleteworkarea(std::string(workarea->Name()).c_str()) != FNK_ERROR_OK) break;
    }
    if ((frame = FindObject(id))) {
        // The ids are gathered first, because ForgetExternalFrame calls handlers, which may change
        // the tree during the walk.
        std::vector<int> subframes;
        ForEachBelow(*frame, [&](const Object_s& object) {
            if (object.Is("subframe")) subframes.push_back(object.id);
        });
        for (const int subframe : subframes) ForgetExternalFrame(subframe);
    }
    if ((frame = FindObject(id))) {
        ForgetDialog(id);
        // Sent before the object is removed, so that listeners can still look it up.
        NotifyFrame(FrameEvent_e::Hidden, name);
        RemoveObject(*frame);
    }
    return FNK_ERROR_OK;
}

}  // namespace fenestra

using namespace fenestra;

fnk_error daf_displayhostedmdiframe(const char* name) {
    if (!name || !*name) return FNK_ERROR_REFUSED;
    // A second display only raises the frame and keeps its state.
    if (FrameState(FindFrame(name))) return daf_raiseframe(name);
    Object_s& frame = ShowFrame(name, Frame_s::Main);
    // The toolbars are in place before anyone hears that the frame is shown.
    PlaceToolbars(frame);
    NotifyFrame(FrameEvent_e::Shown, name);
    return FNK_ERROR_OK;
}

fnk_error daf_setframetitle(const char* name, const char* title) {
    if (!name || !*name || !title) return FNK_ERROR_REFUSED;
    // Translated before the choice below, so that a waiting title is already in its final form.
    const std::string text = das_getstring(title);
    if (Object_s* frame = FindFrame(name); FrameState(frame)) {
        SetAttribute(*frame, "TITLE", text);
        NotifyFrame(FrameEvent_e::Titled, name);
    } else {
        WaitingTitles()[name] = text;
    }
    return FNK_ERROR_OK;
}

const char* daf_getframetitle(const char* name) {
    // The pointer returned stays good until the next call that finds a displayed frame.
    static std::string title;
    const Object_s* frame = name ? FindFrame(name) : nullptr;
    if (!FrameState(frame)) return nullptr;
    title = frame->Text("TITLE");
    return title.c_str();
}

fnk_error daf_setstatusbartext(const char* frame, const char* field, const char* text) {
    Frame_s* state = Displayed(frame);
    if (!state || !field) return FNK_ERROR_REFUSED;
    // A field not seen before starts empty. Setting it to an empty text therefore sends no notice,
    // just as repeating the same text does.
    std::string& shown = state->status[field];
    if (const std::string wanted = text ? das_getstring(text) : ""; shown != wanted) {
        shown = wanted;
        NotifyFrame(FrameEvent_e::StatusText, frame);
    }
    return FNK_ERROR_OK;
}

// Null means that the frame is not displayed, an empty text that the field was never set. The
// pointer leads into the state itself and ends with it.
const char* daf_getstatusbartext(const char* frame, const char* field) {
    const Frame_s* state = Displayed(frame);
    if (!state || !field) return nullptr;
    const auto found = state->status.find(field);
    return found != state->status.end() ? found->second.c_str() : "";
}

fnk_error daf_getframesize(const char* name, int* width, int* height) {
    const Frame_s* state = Displayed(name);
    if (!state || !width || !height) return FNK_ERROR_REFUSED;
    // Only a dialog not yet measured is measured here. The larger value wins for each side: a
    // width of 100 around content of 240 gives 240.
    const Size_s content = state->kind == Frame_s::Dialog && !state->isMeasured ? MeasureContent(*FindFrame(name)) : Size_s{};
    *width = std::max(state->width, content.width);
    *height = std::max(state->height, content.height);
    return FNK_ERROR_OK;
}

fnk_error daf_setframesize(const char* name, int width, int height) {
    Frame_s* state = Displayed(name);
    if (!state) return FNK_ERROR_REFUSED;
    state->width = width;
    state->height = height;
    // Lets daf_getframesize measure the content of a dialog again, so that a size too small for it
    // grows to fit.
    state->isMeasured = false;
    return Notice(name, FrameEvent_e::Moved);
}

fnk_error daf_getframelocation(const char* name, int* x, int* y) {
    const Frame_s* state = Displayed(name);
    if (!state || !x || !y) return FNK_ERROR_REFUSED;
    *x = state->x;
    *y = state->y;
    return FNK_ERROR_OK;
}

fnk_error daf_setframelocation(const char* name, int x, int y) {
    Frame_s* state = Displayed(name);
    if (!state) return FNK_ERROR_REFUSED;
    state->x = x;
    state->y = y;
    return Notice(name, FrameEvent_e::Moved);
}

int daf_getframestate(const char* name) { return name ? StateOfFrame(name) : 1; }
int daf_getframevisibility(const char* name) { return daf_getframestate(name); }

fnk_error daf_showframe(const char* name) {
    Frame_s* state = Displayed(name);
    if (!state) return FNK_ERROR_REFUSED;
    // Leaves isIconic alone: a minimised frame needs daf_restoreframe, which in turn does not
    // touch isHidden.
    state->isHidden = false;
    return Notice(name, FrameEvent_e::Shown);
}

fnk_error daf_hideframe(const char* name) {
    Frame_s* state = Displayed(name);
    if (!state) return FNK_ERROR_REFUSED;
    state->isHidden = true;
    return Notice(name, FrameEvent_e::Hidden);
}

fnk_error daf_raiseframe(const char* name) {
    // Asked before the notice, so that a guest cannot bring forward a dialog of the user. A frame
    // that is not displayed is refused by Notice.
    if (Displayed(name) && RefuseToGuest(FindFrame(name))) return FNK_ERROR_REFUSED;
    return Notice(name, FrameEvent_e::Raised);
}
fnk_error daf_lowerframe(const char* name) {
    // Lowering has no frame event of its own; it goes out as a change of the object, followed by
    // Moved.
    if (Displayed(name)) NotifyObject(Change_e::Changed, FindFrame(name)->id, "LOWERED");
    return Notice(name, FrameEvent_e::Moved);
}
fnk_error daf_refreshframe(const char* name) { return Notice(name, FrameEvent_e::Refresh); }

fnk_error daf_focusframe(const char* name) {
    if (!Displayed(name)) return FNK_ERROR_REFUSED;
    // The frame becomes current first, so that whoever hears of the focus already finds it so.
    MakeCurrentFrame(name);
    NotifyFocus(name, "");
    return FNK_ERROR_OK;
}

fnk_error daf_restoreframe(const char* name) {
    Frame_s* state = Displayed(name);
    if (!state) return FNK_ERROR_REFUSED;
    state->isIconic = false;
    return Notice(name, FrameEvent_e::Shown);
}

int daf_isiconic(const char* name) {
    const Frame_s* state = Displayed(name);
    return state && state->isIconic;
}

int daf_ismaximized(const char* name) {
    const Frame_s* state = Displayed(name);
    return state && state->isMaximized;
}

const char* daf_getcurrentframe() {
    static std::string name;
    const Object_s* frame = CurrentFrame();
    if (!frame) return nullptr;
    name = frame->Name();
    return name.c_str();
}

fnk_error daf_settooloptionvalue(const char* frame, const char* option, const void* value) {
    Object_s* found = frame && option ? FindToolOption(frame, option) : nullptr;
    return found && value ? WriteToolOption(*found, value) : FNK_ERROR_REFUSED;
}

fnk_error daf_gettooloptionvalue(const char* frame, const char* option, void* value) {
    Object_s* found = frame && option ? FindToolOption(frame, option) : nullptr;
    return found && value ? ReadToolOption(*found, value) : FNK_ERROR_REFUSED;
}

// The pointer is only the id in another type, 17 for the object 17, and must not be followed.
void* dau_getframehandle(const char* name) {
    return Displayed(name) ? reinterpret_cast<void*>(static_cast<intptr_t>(FindFrame(name)->id)) : nullptr;
}

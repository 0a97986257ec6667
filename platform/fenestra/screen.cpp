/*
 * Takes what a screen reports into the kit's objects and frame states, and hands back the pixels
 * the screen draws. The functions in drive look an object up by name or id, test it, change its
 * state and tell the listeners or the event handler concerned. Pictures go in a circle: a notice
 * about PICTURE goes out, the listener asks FormOfPicture for the size, provides a buffer and has
 * PaintPicture fill it. Painting a 2-D window also registers it, so that its next change sends a
 * new notice.
 */
#include "fenestra/screen.h"

#include <cairo.h>

#include <atomic>
#include <map>

#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/loop.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/pointer.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/menus.h"
#include "lineara/presenter.h"
#include "os/input.h"
#include "os/printer.h"

namespace fenestra {
namespace {

// Atomic because WakeScreen may run on one thread while another sets or removes the function.
std::atomic<void (*)()> wakeUp;

// Null also for ids of other kinds of objects, which lets the callers go on to their branch for
// subframes.
WorkArea_s* StateOfArea(int area) {
    const Object_s* object = FindObject(area);
    return object && object->Is("workarea") ? DisplayedWorkArea(object->Name()) : nullptr;
}

Object_s* ShownField(std::string_view dialog, std::string_view name) {
    Object_s* shown = FindDialog(dialog);
    return shown ? FieldOf(*shown, name) : nullptr;
}

// Tells once of each 2-D picture that it is out of date.
class PaintedWindows_c : public lineara::Presenter_i {
public:
    PaintedWindows_c() { lineara::Attach(this); }
    void Add(dxkwindow_s* window, int area) { areas[window] = area; }
    void OnDirty(dxkwindow_s* window, const lineara::Area_s&) override {
        // The entry is taken out before the notice goes. Ten changes between two paints thus send
        // one notice, and a listener that paints at once can register the window again without
        // losing it.
        if (const auto painted = areas.extract(window)) NotifyObject(Change_e::Changed, painted.mapped(), "PICTURE");
    }

private:
    std::map<dxkwindow_s*, int> areas;
};

}  // namespace

PictureForm_s FormOfPicture(int area) {
    // External work areas use 3 bytes for a pixel, the others 4.
    if (const WorkArea_s* shown = StateOfArea(area)) return {shown->width, shown->height, shown->isExternal ? 3 : 4};
    const Object_s* subframe = FindObject(area);
    // Other ids get the empty form, 0 by 0, which no valid size equals.
    if (!subframe || !subframe->Is("subframe")) return {};
    // At least 1 by 1, so a WIDTH of 0 or -5 still gives a picture one pixel wide.
    return {std::max(subframe->Number("WIDTH", 300), 1), std::max(subframe->Number("HEIGHT", 200), 1), 3};
}

// The buffer must hold width * height * pixelBytes of the current form: 300 by 200 at 3 bytes
// takes 180000. A handler that is a PictureSource_i fills it itself; otherwise cairo draws the
// window of the work area.
bool PaintPicture(int area, unsigned char* pixels) {
    const PictureForm_s form = FormOfPicture(area);
    if (auto* view = dynamic_cast<PictureSource_i*>(EventHandlerOf(area)))
        return form.pixelBytes == 3 && view->OnRender(form.width, form.height, pixels);
    const WorkArea_s* shown = StateOfArea(area);
    if (!shown || !shown->window) return false;
    static auto& painted = *new PaintedWindows_c;  // worlds change until the very end of the process
    // Registered before painting, so that a change reported during the paint still leads to a
    // notice.
    painted.Add(shown->window, area);
    // The surface draws straight into the caller's buffer. Destroying the context and then the
    // surface finishes the drawing before the caller reads it.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(pixels, CAIRO_FORMAT_ARGB32, form.width, form.height, form.width * 4);
    cairo_t* cairo = cairo_create(surface);
    lineara::Paint(shown->window, cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
    return true;
}

std::vector<std::string> PrinterNames() {
    std::vector<std::string> names;
    for (const os::Printer_s& printer : os::ListPrinters()) names.push_back(printer.name);
    return names;
}

void SetWakeUp(void (*wake)()) { wakeUp = wake; }

void WakeScreen() {
    // Loaded once, so that a removal between the test and the call can't lead to calling null.
    if (const auto wake = wakeUp.load()) wake();
}

namespace drive {

void SetScreenSize(int width, int height) {
    Object_s& globals = *SearchRoot("globals", "globals");
    SetAttribute(globals, "SCREENWIDTH", width);
    SetAttribute(globals, "SCREENHEIGHT", height);
}

bool PlaceFrame(std::string_view frame, int x, int y, int width, int height) {
    Frame_s* state = FrameState(FindFrame(frame));
    // Tested before the first assignment, so a refused call leaves the old place as it was.
    if (!state || width < 1 || height < 1) return false;
    state->x = x;
    state->y = y;
    state->width = width;
    state->height = height;
    state->isMeasured = true;
    return true;
}

bool SetFrameState(std::string_view frame, bool isIconic, bool isMaximized) {
    Frame_s* state = FrameState(FindFrame(frame));
    if (state) {
        state->isIconic = isIconic;
        state->isMaximized = isMaximized;
    }
    return state;
}

bool FocusFrame(std::string_view name) {
    // A frame in another state can't take the focus, and nothing changes then.
    if (StateOfFrame(name) != 3) return false;
    const Object_s& frame = *FindFrame(name);
    const Frame_s::Kind_e kind = FrameState(&frame)->kind;
    if (kind == Frame_s::Dialog || kind == Frame_s::Bar) {
        MakeCurrentDialog(frame);
        return true;
    }
    const char* active = dau_getactiveworkareaname();
    // For the main frame this becomes the active work area, provided that it has a frame;
    // otherwise the name stays as given.
    const std::string wanted(kind == Frame_s::Main && active && FindFrame(active) ? active : name);
    const Object_s* workarea = FindWorkArea(wanted);
    if (!workarea) {
        MakeCurrentFrame(wanted);
        return true;
    }
    // Only the id is used once the work area has been activated, so the handler is looked up
    // afresh afterwards.
    const int id = workarea->id;
    ActivateWorkArea(wanted);
    if (IDawEventHandler* view = EventHandlerOf(id)) view->OnSetFocus();
    return true;
}

bool FocusField(std::string_view dialog, std::string_view name) {
    const Object_s* field = ShownField(dialog, name);
    // The dialog comes first: if it can't get the focus, the field isn't noted as focused either.
    if (!field || !FocusFrame(dialog)) return false;
    FrameState(FrameOf(*field))->focus = field->id;
    return true;
}

bool SelectText(std::string_view dialog, std::string_view name, int first, int last) {
    Object_s* field = ShownField(dialog, name);
    if (!field || !field->Is("text")) return false;
    ValueOf(*field).first = first;
    ValueOf(*field).last = last;
    return true;
}

bool ResizeArea(int area, int width, int height) {
    Object_s* object = FindObject(area);
    if (!object || width < 1 || height < 1) return false;
    // The same size again counts as done and sends no notice, which spares a repaint when a layout
    // repeats itself.
    if (const PictureForm_s form = FormOfPicture(area); form.width == width && form.height == height) return true;
    if (object->Is("workarea")) {
        if (ResizeWorkArea(std::string(object->Name()), width, height) != FNK_ERROR_OK) return false;
    } else {
        SetAttribute(*object, "WIDTH", width);
        SetAttribute(*object, "HEIGHT", height);
        ResizeExternalFrame(area);
    }
    // Told after the new size holds, because listeners answer by asking for the form.
    NotifyObject(Change_e::Changed, area, "PICTURE");
    return true;
}

bool ScrollArea(int area, bool isVertical, int position) {
    WorkArea_s* shown = StateOfArea(area);
    if (!shown) return false;
    (isVertical ? shown->vertical : shown->horizontal).position = position;
    // The position is stored first, so the handler finds the new one when it asks.
    if (Hooks().scroll) Hooks().scroll(std::string(FindObject(area)->Name()).c_str(), 1);
    return true;
}

bool EnterText(std::string_view dialog, std::string_view name) {
    const Object_s* field = ShownField(dialog, name);
    // Looked up before the focus moves: a field without this callback leaves the focus where it
    // was.
    const da_handler_t handler = field && field->Is("text") ? FindHandler(*field, "ACTIVATECALLBACK") : nullptr;
    if (!handler || !FocusField(dialog, name)) return false;
    // Copies that last through the call, whatever the callback does to the dialog.
    const std::string frame(dialog), fieldName(name), parameter = ParameterOf(*field, "ACTIVATECALLBACK");
    NotifyOperation({"activate", {frame, fieldName, int64_t{0}}});
    const FieldScope scope(field->id);
    da_call(handler, DA_FIELD, {Place(frame), Place(fieldName), 0, Place(parameter)});
    return true;
}

bool ShowToolbar(std::string_view toolbar, bool isShown) {
    return isShown ? dam_settoolbarvisible(std::string(toolbar).c_str(), 1) == FNK_ERROR_OK : CloseFrame(toolbar);
}

void PointAtEntry(std::string_view menu, std::string_view entry) {
    if (Hooks().menuEntry) Hooks().menuEntry(std::string(menu).c_str(), std::string(entry).c_str());
}

void LoseFocus() {
    // Keys that are down are reported as released, then the buttons, and only then does the active
    // work area hear that the focus is gone. Its handler so gets the releases first.
    for (int key = 1; key < 256; ++key)
        if (os::GetKeyState(key)) Key(key, false);
    ReleaseButtons();
    const char* active = dau_getactiveworkareaname();
    const Object_s* workarea = active ? FindWorkArea(active) : nullptr;
    if (IDawEventHandler* view = workarea ? EventHandlerOf(workarea->id) : nullptr) view->OnKillFocus();
}

}  // namespace drive
}  // namespace fenestra

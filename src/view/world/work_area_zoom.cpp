/*
 * Zooms, centres and pans work areas by reading the rectangle a 2-D one shows, working out a new
 * rectangle and setting it through show(). Steps by key or wheel meet in zoomByStep; two picked
 * corners go through zoom(), which decides between a rectangle and a step. In 3-D areas the gl
 * functions do the zooming and centring instead. Two records outlive a call: the last pointer
 * position, about which a step without a point works, and the running pan, which panTowardsPointer
 * starts, the idle function stepPan carries on and endPan clears.
 */
#include "view/world/work_area_zoom.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "fundora/process.h"
#include "lineara/kept.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/world/view_extents.h"

namespace {

// Bits that are combined with |: one direction, and what modifies it. glZoomView gets the same
// bits, so their values have to fit what it expects.
enum Zoom_e { ZoomIn = 1, ZoomOut = 2, Centred = 16, ByWheel = 32, IsHeld = 64, IntoNewWindow = 128 };
constexpr int shiftKey = 16, middleButtonKey = 4, pageUpKey = 33, pageDownKey = 34;
constexpr int pause = 50;  // milliseconds between steps

// Opposite corners in world units, with x1, y1 the lower ones.
struct Area_s {  // what a work area shows of its world
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;

    double Width() const { return x2 - x1; }
    double Height() const { return y2 - y1; }
    // Rejects mirrored rectangles too, since their width or height is negative. afterStep,
    // zoomToArea and showInNewWindow divide by these sizes and rely on this check.
    bool IsUsable() const { return Width() > 0.01 && Height() > 0.01; }
    Area_s Moved(double x, double y) const { return {x1 + x, y1 + y, x2 + x, y2 + y}; }
};

// The last known pointer position, in world units of the work area named with it. pointOf uses it
// just for that work area, as the numbers mean nothing in another.
struct Pointer_s {
    std::string workarea;
    double x = 0, y = 0;
} pointer;

// Gives an empty string when null is passed and no work area is active; wrld_get_workarea_kind
// turns that into 0, so it counts neither as 2-D nor as 3-D.
std::string nameOf(const char* workarea) {
    const char* name = workarea ? workarea : dau_getactiveworkareaname();
    return name ? name : "";
}
bool is2d(const std::string& workarea) { return wrld_get_workarea_kind(workarea.c_str()) & 1; }
bool is3d(const std::string& workarea) { return wrld_get_workarea_kind(workarea.c_str()) & 2; }

// Empty for a 3-D view, a failing getter or a rectangle too small to use, so callers need one test
// only. waZoomOriginal passes another getter to read the original extents in the same way.
std::optional<Area_s> areaOf(const std::string& workarea, fnk_error (*get)(const char*, double*) = kit_daw_getworkareacoordinates) {
    double a[4];
    if (!is2d(workarea) || get(workarea.c_str(), a) != FNK_ERROR_OK) return {};
    const Area_s area{a[0], a[1], a[2], a[3]};
    return area.IsUsable() ? std::optional(area) : std::nullopt;
}

// Both stay 0 if the size isn't filled in, so callers must be ready for that before they divide.
std::pair<int, int> pixelsOf(const std::string& workarea) {
    int width = 0, height = 0;
    kit_daw_getworkareasize(workarea.c_str(), &width, &height);
    return {width, height};
}

// With isStep the present extents are stored first, for waZoomPrevious. Continuous movements pass
// false, or each small shift would replace the view the user wants to return to.
int show(const std::string& workarea, const Area_s& area, bool isStep = true) {
    const double a[] = {area.x1, area.y1, area.x2, area.y2};
    if (!area.IsUsable()) return 0;
    if (isStep) daw_storeprevious(workarea.c_str());
    return kit_daw_setworkareacoordinates(workarea.c_str(), a) == FNK_ERROR_OK && kit_daf_refreshframe(workarea.c_str()) == FNK_ERROR_OK;
}

int showInNewWindow(const std::string& parent, const Area_s& area) {
    const char* world = kit_daw_getworkareaworld(parent.c_str());
    if (!world || !area.IsUsable()) return 0;
    // Cuts an existing zoom prefix off, so that zooming within "Zoom 1 - View 3" gives "Zoom 2 -
    // View 3" and not a chain of prefixes. The title is cut at " - Zoom " for the same reason.
    const size_t view = parent.find("View");
    const std::string shown = view == std::string::npos ? parent : parent.substr(view);
    const char* parentTitle = kit_daf_getframetitle(parent.c_str());
    std::string name, title = parentTitle ? parentTitle : "";
    title = title.substr(0, title.find(" - Zoom "));
    // The loop leaves both name and number at the first free choice, and the title then takes the
    // same number.
    int number = 1;
    while (kit_calls::daw_getworkareastate((name = "Zoom " + std::to_string(number) + " - " + shown).c_str()) != 1) ++number;
    title += " - Zoom " + std::to_string(number);

    constexpr int place = 300, size = 500;  // pixels
    // The longer side gets 500 pixels and the other keeps the proportion: an area of 200 by 100
    // makes a frame of 500 by 250. The minimum of 1 keeps a very narrow area from giving a frame
    // without width or height.
    const double longer = std::max(area.Width(), area.Height());
    const int frame[] = {place, place, std::max(1, static_cast<int>(size * area.Width() / longer)),
                         std::max(1, static_cast<int>(size * area.Height() / longer))};
    const int made = kit_daw_createworkarea(name.c_str(), applIsMdiMode() ? "FNK_MDI_PARENT" : nullptr, frame, world, title.c_str());
    if (!made) return 0;
    kit_dao_setattributes(made, {{"WORKAREATYPE", "ZOOM"}, {"DOCKINGX", "BOTH"}, {"DOCKINGY", "BOTH"}});
    optOptions_c& options = optOptions_c::Get();
    if (!options.GetBool("QZ_NO_ZOOM_TOOLBAR") && !options.GetBool("QZ_MDIZOOMPARENT"))
        kit_dao_setattributes(made, {{"TOOLBAR", "ZoomToolbar"}});
    const double a[] = {area.x1, area.y1, area.x2, area.y2};
    return kit_daw_displayworkarea(name.c_str(), a) == FNK_ERROR_OK;
}

// --- Steps

double stepRatio(int flags) {
    const auto option = [](const char* name, double least, double standard) {
        const double value = optOptions_c::Get().GetDouble(name);
        return value > least ? value : standard;
    };
    if (flags & IsHeld) return option("QZ_ZOOM_STEP_RATIO_IN_SCROLL_MODE", 0, 0.01);
    if (flags & ByWheel) return option("QZ_ZOOM_STEP_RATIO_IN_MOUSEWHEEL_MODE", 0, 0.05);
    return option("QZ_ZOOM_STEP_RATIO", 0.001, 0.25);
}

std::optional<Vector_c> pointOf(const std::string& workarea, const waPoint_t* point) {
    if (point) return point->at;
    return pointer.workarea == workarea ? std::optional(Vector_c{pointer.x, pointer.y, 0}) : std::nullopt;
}

// A positive side shrinks the area, a negative one enlarges it. Without a point the middle stays.
Area_s afterStep(const Area_s& area, double side, const std::optional<Vector_c>& about) {  // side: what goes at each, of width and height
    const double w = area.Width(), h = area.Height();
    const Area_s zoomed{area.x1 + side * w, area.y1 + side * h, area.x2 - side * w, area.y2 - side * h};
    if (!about) return zoomed;
    const double x = (about->x - area.x1) / w, y = (about->y - area.y1) / h;
    // A point in the outer 2 percent, or outside the area, isn't held in place; the step then
    // works about the middle.
    const auto isInside = [](double place) { return place >= 0.02 && place <= 0.98; };
    if (!isInside(x) || !isInside(y)) return zoomed;
    // Keeps the point at the same fraction of the area. With 0 to 100 shown, side 1/6 and a point
    // at 25, zoomed runs from 16.7 to 83.3; moved by -8.3 it runs from 8.3 to 75, and 25 is again
    // a quarter of the way.
    return zoomed.Moved(about->x - x * zoomed.Width() - zoomed.x1, about->y - y * zoomed.Height() - zoomed.y1);
}

int zoomByStep(int flags, const waPoint_t* about, double amount) {
    const std::string workarea = nameOf(about ? about->workarea : nullptr);
    const double step = stepRatio(flags) * amount;
    // The formula for zooming in makes it the exact inverse of zooming out: a step of 0.25 gives
    // 1/6 at each side and a width of 2/3, while outwards it gives a width of 3/2. A step of 0, as
    // from a wheel delta of 0, falls back to halving or doubling.
    const double side = flags & ZoomIn ? (step > 0 ? step / (1 + 2 * step) : 0.25) : -(step > 0 ? step : 0.5);
    const int key = flags & ZoomIn ? pageDownKey : pageUpKey;
    // Settled once before the loop, so a held zoom keeps to the same point although the pointer
    // may be remembered anew while events are processed.
    const std::optional<Vector_c> fixed = flags & Centred ? std::nullopt : pointOf(workarea, about);
    for (;;) {
        if (is3d(workarea)) {
            // The factor is the new width relative to the old one, below 1 when zooming in.
            if (!glZoomView(1 - 2 * side, wrld_get_view_of_workarea(workarea.c_str()), flags)) return 0;
        } else {
            // Read again in each round, because the events processed in between may have changed
            // or closed the work area.
            const std::optional<Area_s> area = areaOf(workarea);
            if (!area) return 0;
            const Area_s wanted = afterStep(*area, side, fixed);
            if (flags & IntoNewWindow) return showInNewWindow(workarea, wanted);
            if (!show(workarea, wanted)) return 0;
        }
        // A held zoom repeats while both the page key and the middle button are down. Anything
        // else ends after one step.
        if (!(flags & IsHeld) || !tools::getasynckeystate(key)) return 1;
        das_processevents(pause);
        if (!tools::getasynckeystate(middleButtonKey)) return 1;
    }
}

int flagsOf(Zoom_e direction, bool isCentred) {
    return direction | (isCentred ? Centred : 0) | (tools::getasynckeystate(middleButtonKey) ? IsHeld : 0);
}
bool isCentredOn() { return wrld_query_value_or_default("zoom_centered", 0); }

// --- Rectangles

int zoomToArea(int flags, const waPoint_t& a, const waPoint_t& b) {
    const std::string workarea = nameOf(a.workarea);
    if (is3d(workarea)) return glZoomArea(flags & ZoomOut ? 1 : 0);
    const std::optional<Area_s> now = areaOf(workarea);
    if (!now) return 0;
    Area_s area{std::min(a.at.x, b.at.x), std::min(a.at.y, b.at.y), std::max(a.at.x, b.at.x), std::max(a.at.y, b.at.y)};
    if (flags & IntoNewWindow) return showInNewWindow(workarea, area);
    if (flags & ZoomOut) {
        // The side that fills more of the view decides, and one factor for both directions follows
        // from it. Corners that differ only in z pass the distance test in zoom() but give 0 here,
        // which would be a division by zero.
        const double part = std::max(area.Width() / now->Width(), area.Height() / now->Height());
        if (part <= 0) return 0;
        // Pushes each side outwards, the farther the smaller the rectangle is. With 0 to 100 shown
        // and a rectangle from 40 to 60, part is 0.2 and the sides go to -360 and 460.
        const auto move = [&](double& side, double shown) { side -= 2 * (side - shown) / part; };
        move(area.x1, now->x1);
        move(area.y1, now->y1);
        move(area.x2, now->x2);
        move(area.y2, now->y2);
    }
    return show(workarea, area);
}

int zoom(int flags, const waPoint_t& a, const waPoint_t* b, double amount) {
    // Corners less than 0.5 units apart count as a click, and the zoom becomes a step about the
    // first one.
    const bool isArea = b && std::hypot(a.at.x - b->at.x, a.at.y - b->at.y, a.at.z - b->at.z) >= 0.5;
    return isArea ? zoomToArea(flags, a, *b) : zoomByStep(flags, &a, amount);
}

// --- Panning

struct Pan_s {  // towards the pointer
    std::string workarea;
    double startX = 0, startY = 0, x = 0, y = 0;
    bool isButtonHeld = false;               // then it ends with that, wherever the pointer is by then
    lineara::Kept_c<dxksegment_s> marker{};  // at the start
} pan;

int endPan();

void eraseMarker() {
    if (dxksegment_s* marker = pan.marker.Take()) kit_dxs_deletesegment(marker, 1);
}

void drawMarker(double unitsPerPixel) {
    constexpr int topmost = 1000, notAnObject = -1, symbol = 50;
    // 15 pixels in world units, so the marker looks equally large at any scale. It matches the
    // distance within which stepPan stands still.
    const double size = 15 * unitsPerPixel;
    dxksegment_s* const marker = kit_dxs_beginsegment(topmost, notAnObject, 0);
    if (!marker) return;
    pan.marker = marker;
    dxs_setsegmentdetectability(marker, 0);
    kit_calls::dxg_setsymbollibrary("bramix");
    kit_dxg_setcolor(0);
    dxg_setfill(0, 1);
    kit_dxg_symbol(symbol, pan.startX, pan.startY, 0, size, size, 0, 0);
    kit_dxs_endsegment();
}

// Runs whenever the application is idle, so the view goes on moving while the mouse rests.
void stepPan() {
    const std::optional<Area_s> area = areaOf(pan.workarea);
    if (!area || (pan.isButtonHeld && !tools::getasynckeystate(middleButtonKey))) return void(endPan());
    // The marker has to be erased and drawn in the world of the panned work area, which needn't be
    // the current one; the earlier world is put back at the end.
    dxkworld_s* const before = dxw_getcurrentworld();
    kit_daw_setcurrentworld(pan.workarea.c_str());
    eraseMarker();
    const double unitsPerPixel = waGetUnitsPerPixel(pan.workarea.c_str()), x = pan.x - pan.startX, y = pan.y - pan.startY;
    if (std::hypot(x, y) > 15 * unitsPerPixel) {
        // Each step covers a fifth of the way: with the pointer 100 units right of the start, the
        // view moves by 20. Start and pointer then move by 20 as well, since the same pixels now
        // show other world points. The distance stays 100, and the speed steady, until the mouse
        // moves.
        const double part = 0.2;
        show(pan.workarea, area->Moved(part * x, part * y), false);
        pan.startX += part * x;
        pan.startY += part * y;
        pan.x += part * x;
        pan.y += part * y;
    }
    drawMarker(unitsPerPixel);
    dxw_setcurrentworld(before);
}

// Answers 1 only if a pan was running, which waPanHandler uses to tell whether the event has been
// dealt with. The marker must go before the reset, which forgets it.
int endPan() {
    if (pan.workarea.empty()) return 0;
    applRemoveIdleFunction(stepPan);
    eraseMarker();
    pan = {};
    return 1;
}

int panTowardsPointer(const fnk_event_t& event) {
    // The first event in a work area starts the pan, ending one elsewhere; later ones only move
    // the target.
    if (pan.workarea != event.workarea) {
        endPan();
        if (!areaOf(event.workarea)) return 0;
        // Stored once for the whole pan, as stepPan doesn't store anything; waZoomPrevious thus
        // leads back to where the pan began.
        daw_storeprevious(event.workarea);
        pan = {event.workarea, event.x[0], event.y[0], 0, 0, tools::getasynckeystate(middleButtonKey)};
        applAddIdleFunction(1, stepPan);
    }
    pan.x = event.x[1];
    pan.y = event.y[1];
    return 1;
}

}  // namespace

int waZoomIn(const waPoint_t* point) { return zoomByStep(flagsOf(ZoomIn, isCentredOn()), point, 1); }
int waZoomOut(const waPoint_t* point) { return zoomByStep(flagsOf(ZoomOut, isCentredOn()), point, 1); }
int waZoomWheel(int delta, const waPoint_t* point) { return waZoomWheelCentered(delta, point, 0); }
int waZoomWheelCentered(int delta, const waPoint_t* point, int centred) {
    const int flags = flagsOf(delta >= 1 ? ZoomIn : ZoomOut, centred || isCentredOn());
    // One notch of 120 is one step ratio, 240 twice that: 0.1 with the standard 0.05.
    return zoomByStep(flags | ByWheel, point, std::abs(delta) / 120.0);
}

int waZoomAreaIn(const waPoint_t (&corners)[2]) { return zoom(ZoomIn, corners[0], &corners[1], 1); }
int waZoomAreaOut(const waPoint_t (&corners)[2]) { return zoom(ZoomOut, corners[0], &corners[1], 1); }
// Without a second corner, ten steps are taken as one: 10 * 0.25 is 2.5, so each side loses 2.5/6
// and the new window shows a sixth of the width.
int waZoomNewWindow(const waPoint_t& first, const waPoint_t* second) { return zoom(ZoomIn | IntoNewWindow, first, second, 10); }

int waZoomCenter(const waPoint_t* point) {
    const std::string workarea = nameOf(point ? point->workarea : nullptr);
    if (is3d(workarea)) return glCentreViewOnPointer();
    const std::optional<Area_s> area = areaOf(workarea);
    const std::optional<Vector_c> centre = pointOf(workarea, point);
    if (!area || !centre) return 0;
    const double x = centre->x - (area->x1 + area->x2) / 2, y = centre->y - (area->y1 + area->y2) / 2;
    // The mouse stays put while the world moves beneath it. With 0 to 100 shown and a point at 70,
    // the view moves by 20 and the pointer is then over 90.
    pointer = {workarea, centre->x + x, centre->y + y};  // what is under the pointer now
    return show(workarea, area->Moved(x, y));
}

int waZoomOriginal(const char* name) {
    const std::string workarea = nameOf(name);
    if (is3d(workarea)) return glResetRotationCentre(1);
    // Only the first window of a model view is fitted by its view. Its zoom windows go on to the
    // original extents below.
    if (const int view = wrld_get_view_of_workarea(workarea.c_str());
        applIsModelViewIndex(view) && applGetViewFirstWindowName(view) == workarea) {
        daw_storeprevious(workarea.c_str());
        return wrld_zoom_view_to_workarea(view);
    }
    const std::optional<Area_s> area = areaOf(workarea, daw_getoriginal);
    return area ? show(workarea, *area) : 0;
}

int waZoomPrevious(const char* name) {
    const std::string workarea = nameOf(name);
    if (is3d(workarea)) return glZoomPrevious();
    // Doesn't go through show(), because storing the present view first would overwrite the one to
    // be swapped in.
    return areaOf(workarea) && daw_swapprevious(workarea.c_str()) == FNK_ERROR_OK && kit_daf_refreshframe(workarea.c_str()) == FNK_ERROR_OK;
}

int waMagnifierFollow(const char* magnifier, const waPoint_t& point) {
    const std::string workarea = nameOf(point.workarea);
    // A pointer inside the magnifier itself doesn't move it. The magnifier keeps its extents'
    // size, so only its centre follows.
    const std::optional<Area_s> area = magnifier && workarea != magnifier && is2d(workarea) ? areaOf(magnifier) : std::nullopt;
    if (!area) return 0;
    return show(magnifier, area->Moved(point.at.x - (area->x1 + area->x2) / 2, point.at.y - (area->y1 + area->y2) / 2), false);
}

int waPanHandler(const fnk_event_t* event, const char* action) {
    constexpr int middleButton = 2;
    if (action && std::string_view(action) == "STOP") return endPan();
    if (!event || !event->workarea) return 0;
    const bool isEnd = std::ranges::count(std::array{FNK_EVENT_CANCEL, FNK_EVENT_MOVE, FNK_EVENT_RESIZE, FNK_EVENT_ROTATE}, event->type);
    // These events are used up only if they end a pan; otherwise all but the cancelling one go on
    // to the code below.
    if (isEnd && endPan()) return 1;
    // Both the start and the present position are read below, so two points are needed.
    if (event->type == FNK_EVENT_CANCEL || event->count < 2) return 0;
    // Shift reverses the menu switch: with either one alone the view is taken along, with both or
    // neither it isn't.
    const bool takesAlong = (wrld_query_value_or_default("middle_button_pan", 0) != 0) != tools::getasynckeystate(shiftKey);
    if (event->button == middleButton && !takesAlong) return panTowardsPointer(*event);
    const std::optional<Area_s> area = areaOf(event->workarea);
    // Start minus present position: dragging from 10 to 30 moves the area by -20, so what was
    // under the pointer stays under it.
    return area ? show(event->workarea, area->Moved(event->x[0] - event->x[1], event->y[0] - event->y[1]), false) : 0;
}

void waRememberPointer(const fnk_event_t& event) {
    if (event.workarea && event.count > 0) pointer = {event.workarea, event.x[0], event.y[0]};
}

double waGetUnitsPerPixel(const char* name) {
    const std::string workarea = nameOf(name);
    const std::optional<Area_s> area = areaOf(workarea);
    const auto [width, height] = pixelsOf(workarea);
    // The mean of both directions: 200 units on 1000 pixels and 100 on 400 give 0.2 and 0.25,
    // hence 0.225.
    return area && width > 0 && height > 0 ? (area->Width() / width + area->Height() / height) / 2 : 0;
}

int waSetUnitsPerPixel(const char* name, double pixelsPerUnit) {
    const std::string workarea = nameOf(name);
    const std::optional<Area_s> area = areaOf(workarea);
    const auto [width, height] = pixelsOf(workarea);
    // Takes the reciprocal of what waGetUnitsPerPixel gives: 1000 pixels at 5 per unit show 200
    // units. A work area without pixels yields a flat rectangle, which show() refuses.
    return area && pixelsPerUnit > 0 &&
           show(workarea, {area->x1, area->y1, area->x1 + width / pixelsPerUnit, area->y1 + height / pixelsPerUnit}, false);
}

int waLowerFrame(const char* name) {
    const std::string workarea = nameOf(name);
    return !workarea.empty() && daf_lowerframe(workarea.c_str()) == FNK_ERROR_OK;
}

int wrld_get_workarea_kind(const char* workarea) {
    const std::string name = nameOf(workarea);
    if (name.empty()) return 0;
    // A name without a 2-D world counts as a 3-D view, whatever it is. The 4 is a separate bit, so
    // is2d and is3d also work for zoom windows.
    return (kit_daw_getworkareaworld(name.c_str()) ? 1 : 2) + (name.find("Zoom") != std::string::npos ? 4 : 0);
}

int wrld_get_view_of_workarea(const char* workarea) {
    const std::string name = nameOf(workarea);
    const size_t view = name.find("View");
    // Starts at "View", so a zoom window's name leads to the view it was opened from.
    return view == std::string::npos ? 0 : applGetViewNumberFromName(name.c_str() + view);
}

int wrld_query_value_or_default(const char* menuSwitch, int standard) {
    int value = 0;
    return kit_dam_getcheckvalue(menuSwitch, &value) == FNK_ERROR_OK ? value : standard;
}

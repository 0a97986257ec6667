/*
 * Keeps track of what each work area shows, and answers what the dialog kit reports of pointer,
 * wheel and windows. A map from window name to area and scales is shared by the screen handlers:
 * showing or changing a window writes its entry, resizing reads and rewrites it, deleting removes
 * it. Work areas of the bitmap selector branch off first in all three handlers and never reach the
 * map. Pointer and wheel events go another way: they may activate the window under the pointer
 * before the zoom is carried out.
 */
#include "shell/windows/work_area_handlers.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/bitmap_selector.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "dialogs/views/view_lists.h"
#include "fenestra/binding.h"
#include "shell/startup/appl_exit.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/selection_frames.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"
#include "view/world/work_area_zoom.h"

namespace {

// What a work area shows, and how much wider and higher that is than what its user chose to see. Resizing it to and fro then ends with
// the same picture.
struct Shown_s {
    // The area holds the lower left corner and then the upper right one. Scales of 1 mean that the
    // window shows just what the user chose.
    double scaleX = 1, scaleY = 1, area[4]{};

    double Width() const { return area[2] - area[0]; }
    double Height() const { return area[3] - area[1]; }
};
// The transparent comparison lets find take the kit's C string without building a std::string.
std::map<std::string, Shown_s, std::less<>> shown;

int modelViewOf(const char* workarea) {  // 0: it shows a drawing, or is a zoom window
    const int view = std::string_view(workarea).starts_with("View") ? applGetViewNumberFromName(workarea) : 0;
    return applIsModelViewIndex(view) ? view : 0;
}

// Areas no more than 0.1 wide or high count as unreadable, because adjustToSize divides by these
// sizes.
bool read(const char* workarea, Shown_s& now) {
    constexpr double least = 0.1;
    return kit_daw_getworkareacoordinates(workarea, now.area) == FNK_ERROR_OK && now.Width() > least && now.Height() > least;
}

// The scales are carried over when the area changes. If a resize left the window twice as wide as
// the chosen part, that is still so after the user zooms or pans. A window seen for the first time
// starts with scales of 1.
void remember(const char* workarea) {
    Shown_s now;
    if (!read(workarea, now)) return;
    Shown_s& before = shown[workarea];
    now.scaleX = before.scaleX;
    now.scaleY = before.scaleY;
    before = now;
}

// Only the first window of a view can qualify, and each of the four coordinates may differ from
// the original by less than 0.1.
bool showsWholeView(const char* workarea, const Shown_s& before) {  // as its first window does until the user zooms or pans
    double original[4];
    return applGetViewFirstWindowName(modelViewOf(workarea)) == workarea && daw_getoriginal(workarea, original) == FNK_ERROR_OK &&
           std::ranges::equal(original, before.area, [](double a, double b) { return std::abs(a - b) < 0.1; });
}

void adjustToSize(const char* workarea) {
    const auto before = shown.find(workarea);
    Shown_s now;
    if (before == shown.end()) return remember(workarea);
    if (!read(workarea, now)) return;
    const bool keepsScale = optOptions_c::Get().GetBool("QZ_KEEP_ZOOM_RATIO_WHEN_RESIZING_VIEWS");
    if (!keepsScale && showsWholeView(workarea, before->second)) {
        wrld_zoom_view_to_workarea(modelViewOf(workarea));
        // Clears the scales first, since remember would otherwise carry the old ones over to the
        // refitted area.
        before->second = {};
        return remember(workarea);  // the kit doesn't tell what its own handler changes
    }
    // The chosen part stays visible as a whole. From 100 x 100 with scales of 1, a resize that
    // reports 200 x 300 gives x = 2, y = 3 and factor 2. The window then shows 100 x 150 about the
    // same centre, with scales 1 and 1.5. Resized back, it reports 100 x 100, x is 1 and y is 100
    // / 150 * 1.5 = 1, so the first picture returns.
    const double x = now.Width() / before->second.Width() * before->second.scaleX;
    const double y = now.Height() / before->second.Height() * before->second.scaleY;
    const double factor = std::min(x, y);
    // The sizes below are divided by this factor, so one close to 0 ends the adjustment with the
    // entry unchanged.
    if (factor <= 0.001) return;
    const double centre[] = {(now.area[0] + now.area[2]) / 2, (now.area[1] + now.area[3]) / 2};
    const double half[] = {now.Width() / factor / 2, now.Height() / factor / 2};
    before->second = {x / factor, y / factor, {centre[0] - half[0], centre[1] - half[1], centre[0] + half[0], centre[1] + half[1]}};
    if (!keepsScale) kit_daw_setworkareacoordinates(workarea, before->second.area);
}

void deleteZoomWindowsOf(const std::string& workarea) {
    // The names are copied first, because erasing entries while walking the map would invalidate
    // the iterator. For "View 1" the ending is " - View 1", so a zoom window of "View 11" doesn't
    // match.
    std::vector<std::string> zooms;
    for (const auto& [name, area] : shown)
        if (name.starts_with("Zoom ") && name.ends_with(" - " + workarea)) zooms.push_back(name);
    for (const std::string& name : zooms) {
        daw_deleteworkarea(name.c_str());
        shown.erase(name);
    }
}

void deleteView(const char* workarea) {
    deleteZoomWindowsOf(workarea);
    if (const int view = modelViewOf(workarea)) {
        // The name is set just for the time in which the world is deleted, and emptied again right
        // after. Windows without a model view skip this and lose only their entry.
        applSetDeletingWorkAreaName(workarea);
        wrld_delete_modelling_world(view);
        applSetDeletingWorkAreaName("");
    }
    shown.erase(workarea);
}

// Activates the window under the pointer if the setting asks for it and it isn't active yet. The
// pointer is remembered in either case.
void followPointer(const fnk_event_t& event) {
    const char* active = dau_getactiveworkareaname();
    if (wrld_query_value_or_default("Bramixmouse", 0) && (!active || std::string_view(active) != event.workarea))
        daw_mdi_activate(event.workarea);
    waRememberPointer(event);
}

}  // namespace

int wrld_eventhandler(fnk_event_t* event) {
    if (!event || !event->workarea) return 0;
    if (IsKitBitmapSelectorWorkArea(event->workarea)) return KitBitmapSelectorHandleScroll(event);
    if (event->type == FNK_EVENT_MOTION) followPointer(*event);
    if (event->type == FNK_EVENT_WHEEL) {
        // A wheel turn ends panning if a command other than ailPan is running.
        if (acmd_stack_get_top() && std::string_view(acmd_stack_get_command_name()) != "ailPan") dau_setinpan(0);
        followPointer(*event);
        // An event without coordinates zooms with a null point instead of one at the origin.
        const bool hasPoint = event->count > 0;
        const waPoint_t point{hasPoint ? Vector_c{event->x[0], event->y[0], 0} : Vector_c(), event->workarea};
        waZoomWheel(event->delta, hasPoint ? &point : nullptr);
    }
    return 0;
}

int wrld_scrollhandler(const char* workarea, int code) {
    if (IsKitBitmapSelectorWorkArea(workarea)) KitBitmapSelectorOnScroll(workarea, code);
    return 0;
}

int wrld_screenhandler(const char* workarea, int reason) {
    // The values count on from those given, so Repainted is 5 and Activated 10. A reason that
    // isn't listed passes through the switch without effect.
    enum { Displayed = 1, AreaChanged, Resized, Deleting, Repainted, FrameGone = 9, Activated };
    if (!workarea) return 0;
    if (IsKitBitmapSelectorWorkArea(workarea)) {
        KitBitmapSelectorOnResize(workarea, reason);
        return 0;
    }
    switch (reason) {
        case Displayed:
        case AreaChanged:
        case Repainted: remember(workarea); break;
        case Resized: adjustToSize(workarea); break;
        case Deleting: deleteView(workarea); break;
        case FrameGone: vgApplicationExit(0); break;
        case Activated:
            wrld_follow_active_view();
            if (const int view = modelViewOf(workarea)) diaSelectVisibleView(view);
            break;
    }
    // Comes after the switch because adjustToSize may still have changed the area the frame is
    // drawn in.
    if (reason == AreaChanged || reason == Resized) wrld_redraw_selection_frame(workarea);
    return 0;
}

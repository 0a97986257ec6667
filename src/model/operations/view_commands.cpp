/*
 * Passes view commands on to the functions that carry them out. The snap mode is the only state:
 * one flag for the whole process, set and asked for from elsewhere.
 */
#include "model/operations/view_commands.h"

#include "base/kit/callback.h"
#include "fenestra/workareas.h"
#include "shell/windows/view_commands.h"
#include "view/table/view_table.h"
#include "view/world/work_area_zoom.h"
#include "view/world/work_planes.h"

namespace {
int isSnapModeActive = 0;
}  // namespace

int IsSnapModeActive() { return isSnapModeActive; }

int SetSnapModeActive(int on) {
    isSnapModeActive = on;
    return 1;
}

int acmd_zoom_original() { return waZoomOriginal(nullptr); }

int DrawSelectedHiddenLines(const char*) {
    // Number 0 means that the name belongs to no view, and nothing is drawn.
    if (const int view = applGetViewNumberFromName(dau_getactiveworkareaname())) applDrawHiddenLines(view);
    return 0;
}

int cmdWorkplaneToCurrent() { return wrld_set_work_plane_to_current(); }

int cmd_scroll_or_pan(const fnk_event_t* event, const char* action) { return waPanHandler(event, action); }
DA_CALLBACK(cmd_scroll_or_pan);

#pragma once

// The cursor of a command in 2-D views: its picks joined to the pointer by a rubber band, or a shape of the command's own. It is drawn in
// exclusive-or mode: the same picture once more takes it away, so a cursor remembers how it was drawn.

#include <vector>

#include "commands/acmd_event.h"
#include "view/selection/snap_records.h"

struct acmd_pick_t {
    Vector_c point;
    int id = 1;  // 0: also a point of the rubber band
};

struct acmd_cursor_t {
    std::vector<Vector_c> points;  // of the rubber band
    std::vector<acmd_pick_t> picks;

    bool isDrawn = false;
    int snapMode = 0;       // IsSnapModeActive when it was drawn, and so all that follows
    double x = 0, y = 0;    // of the pointer
    int worldOverride = 0;  // above 0: draws there
    int world = 0;
    double pixelSize = 0;
    bool hasSymbol = false;
    bool hasFixedPosition = false;
    ToleratedPoint_t snap;
};

void acmd_cursor_add_point(acmd_cursor_t&, const Vector_c&);
void acmd_cursor_clear(acmd_cursor_t&);             // also its picks
void acmd_cursor_erase(acmd_cursor_t&, int world);  // nothing when it isn't drawn
void acmd_cursor_redraw(acmd_cursor_t&, int world);
void acmd_cursor_remove_points(acmd_cursor_t&, int count);  // the last ones
void acmd_cursor_truncate(acmd_cursor_t&, int index);       // from that one on, counted from 1; -1 the last
void acmd_cursor_move(acmd_cursor_t&, const char* parameter, double x, double y, const char* world, const char* workarea, int drawingCode,
                      bool isFixed);

void acmd_cursor_refresh();  // of the running command, after snap settings have changed
void acmd_cursor_set_last_event(const fnk_event_t&);
void acmd_cursor_set_last_parameter(const char* parameter);
const char* acmd_cursor_kind(const char* command);  // "circle_cursor"; "" for the plain rubber band
double acmd_cursor_tolerance();                     // of snapping, in the units of the view

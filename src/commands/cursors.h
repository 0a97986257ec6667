#pragma once

// The cursor of a command in 2-D views: its picks joined to the pointer by a rubber band, or a shape of the command's own, and a sign where
// the next pick snaps. 3-D views draw cursors of their own.

#include <string>
#include <vector>

#include "commands/acmd_event.h"
#include "lineara/kept.h"
#include "view/selection/snap_records.h"

struct dxksegment_s;

struct acmd_pick_t {
    Vector_c point;
    int id = 1;  // 0: also a point of the rubber band
};

struct acmd_cursor_t {
    std::vector<Vector_c> points;  // of the rubber band; global in model views, as picked in drawings
    std::vector<acmd_pick_t> picks;

    // Where the pointer was last
    int world = 0;  // 0: it wasn't in a view yet. In a drawing the rubber band stays in the view in which it began
    std::string worldName, workarea;
    ToleratedPoint_t snap;                  // its point goes with the others
    bool isPlain = false;                   // the rubber band, whatever the command's own shape is
    lineara::Kept_c<dxksegment_s> picture;  // while it is drawn
};

void acmd_cursor_add_point(acmd_cursor_t&, const Vector_c&);
void acmd_cursor_clear(acmd_cursor_t&);  // also its picks
void acmd_cursor_erase(acmd_cursor_t&);
void acmd_cursor_redraw(acmd_cursor_t&);                                  // where it was
void acmd_cursor_remove_points(acmd_cursor_t&, int count);                // the last ones
void acmd_cursor_truncate(acmd_cursor_t&, int index);                     // from that one on, counted from 1; -1 the last
void acmd_cursor_move(acmd_cursor_t&, const fnk_event_t&, bool isPlain);  // to the first point of the event

void acmd_cursor_refresh();  // of the running command, after snap settings have changed
// The pointer has moved in a 3-D view. While a position is picked or something is dragged, the view is told where it snaps.
void acmd_handle_tolerated_event(const fnk_event_t&);
void acmd_cursor_set_last_event(const fnk_event_t&);
std::string acmd_cursor_kind(const char* command);  // "circle_cursor"; "" for the plain rubber band
double acmd_cursor_tolerance();                     // of snapping, in the units of the view

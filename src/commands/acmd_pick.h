#pragma once

// Picking for the running command: what was clicked becomes inputs of its context, points of its rubber band, and the place to which later
// picks snap. The callbacks of command states (acmd_pick_commands.cpp) choose among these. Without an event the typed position is taken.

#include <span>
#include <vector>

#include "commands/acmd_context.h"

std::vector<int> acmd_parse_pick_types(const char* names);  // "DB_PART;DB_POINT"; unknown names are left out

// A position under a point of a view, snapped. Free: also where there is nothing to snap to.
bool acmd_snap_position(const acmd_context_t*, const fnk_event_t&, int index, ToleratedPoint_t& snap);
bool acmd_snap_free_position(const acmd_context_t*, const fnk_event_t&, int index, ToleratedPoint_t& snap);
bool acmd_complete_position(int world, Vector_c& point);  // with what the user has typed and locked

bool acmd_pick_point(acmd_context_t*, const fnk_event_t*);  // true when a position was added
bool acmd_pick_free_point(acmd_context_t*, const fnk_event_t*);
bool acmd_pick_polygon_point(acmd_context_t*, const fnk_event_t*);  // true also when the second button has ended the list
bool acmd_pick_level_point(acmd_context_t*, const fnk_event_t*);

int acmd_pick_objects(acmd_context_t*, const fnk_event_t*, std::span<const int> types, int onlyOf = 0);  // 0 when something was picked
int acmd_pick_object_sequence_core(acmd_context_t*, const fnk_event_t*,
                                   std::span<const int> types);  // 0 also when the second button has ended it
int acmd_pick_reference_point(acmd_context_t*, const fnk_event_t*, std::span<const int> types);  // the object; 0 none
int acmd_pick_polygon_corner_core(acmd_context_t*, const fnk_event_t*, const char* type);
int acmd_probe_objects(const fnk_event_t&, const char* types);  // 0 when there are some

void acmd_add_hits_as_object_item(acmd_context_t&, const fnk_event_t&, std::vector<acmd_entry_t> hits);
int acmd_world_at_position(const fnk_event_t&, int index = 0);  // of the view that the event belongs to; 0 none

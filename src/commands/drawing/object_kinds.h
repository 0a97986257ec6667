#pragma once

// Texts, symbols, level marks, notes, revision marks and weld marks: how a command names their kinds, and how many points each takes.

#include "drawings/attributes/attribute_sets.h"
#include "geometry/plain.h"

struct acmd_context_t;

int acmd_gr_object_code(const char* kind);  // "GR_TEXT2" is 2, as the drawing library counts; 1 for other names
int acmd_gr_points_needed(const char* kind, const gr_revision_at_t& revision);
void acmd_gr_set_object_kind(const char* kind, gr_revision_at_t& revision);
void acmd_gr_record_revision(const gr_revision_at_t& revision);  // in the history of the open drawing, unless it is there

// So that it runs clockwise in plan; false: no arc runs through them.
bool acmd_orient_arc_points(Vector_c& centre, Vector_c& start, Vector_c& between, Vector_c& end);
void acmd_gr_two_point_operation(acmd_context_t&,
                                 int direction);  // the view of the first pick to that of the second; 0 horizontally, 1 vertically
void acmd_gr_refresh_view_object(int id, int view);
bool acmd_gr_model_objects_of_pick(bool asAssembly, acmd_context_t&, bool forView);  // what was picked, as a value of the filter

bool acmd_gr_query_flag();  // .NET code waits for picks in the drawing
void acmd_gr_set_query_flag(bool);

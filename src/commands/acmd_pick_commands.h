#pragma once

struct acmd_context_t;

bool acmd_is_drawing_input();  // the last pick was for a drawing, not for the model
void acmd_set_drawing_input(bool);
bool acmd_is_same_view_pick();  // picks in a drawing must lie in one view

int acmd_check_polygon_closed(acmd_context_t*);

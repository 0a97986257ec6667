#pragma once

void selt_set_pick_tolerance(int pixels);
int selt_get_pick_tolerance();
double selt_get_workarea_pixel_size(const char* workarea);  // in the units of its world; 0 unless it is shown
int selResetModelState();                                   // buffers and switches of the selection, when a model is closed. 1

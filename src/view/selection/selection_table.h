#pragma once

void selt_init();  // at the start, before anything can be selected

// Plain functions, called after the selection, or the object that would be selected by a click, has changed. 1.
int sel_add_listener(void (*function)());
int sel_add_preselection_listener(void (*function)());

#pragma once

// Property dialogs of drawing objects.

int gr_display_selected_object_attr();
int gr_display_part_attr(const char* dialog);
int gr_display_rebar_attr(const char* dialog);

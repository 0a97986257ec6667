#pragma once

// Plots the drawing in the editor, else those selected in the drawing list.

#include <string>

#include "drawings/output/device_choice.h"
#include "drawings/production/drawing_list.h"

// The drawings of a run. When some are not up to date the user is asked: all, only the others, or none.
int plotdip_check_drawings(gr_drawing_list_t&);  // how many
bool plotdip_is_up_to_date(const gr_drawing_list_table_t&);
int plotGetChosenDrawings(gr_drawing_list_t&);  // between gr_drawing_list_set_output_mode(true) and (false)

// Without the dialog and without questions; only drawings that are up to date. Whether it was written. The name is taken as it is.
bool plotdip_print_drawing(int drawing, const plotSettings_s&);
bool plotdip_print_drawing_to_file(int drawing, const std::string& file, const plotSettings_s&);

#pragma once

// A window beside the drawing list with the selected drawing as it was saved last. It follows the selection while it is open.

#include <string>

void gr_show_drawing_snapshot(const std::string& file);  // also of another model
void gr_drawing_snapshot_show_selected();                // when the window is open and one drawing is selected

#pragma once

// A window beside the drawing list with the selected drawing as it was saved last. It follows the selection while it is open.

void gr_drawing_snapshot_show_selected();  // when the window is open and one drawing is selected

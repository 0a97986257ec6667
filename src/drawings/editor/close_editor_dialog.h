#pragma once

// Asks what becomes of the unsaved changes. When the answer has closed the drawing, `next` is opened; 0 none.
void gr_show_close_editor_dialog(int next);

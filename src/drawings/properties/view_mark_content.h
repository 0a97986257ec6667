#pragma once

// One of the five lines that a section mark, a detail mark or the label of a view shows: between its dialog and the drawing.

struct drContent_s;
struct gr_view_ref_mark_content_at_t;

void gr_mark_content_to_record(const gr_view_ref_mark_content_at_t&, drContent_s&);  // what is ticked and differs becomes the mark's own
void gr_mark_content_from_record(gr_view_ref_mark_content_at_t&, const drContent_s&);
void gr_show_mark_content_in_parent(const char* contentDialog);  // whether it says something, beside the button that opens it
void gr_show_mark_contents(const char* dialog);                  // the same for all that are below the dialog, as they were applied

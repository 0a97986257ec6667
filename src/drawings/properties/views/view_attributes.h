#pragma once

// Between the attribute sets of the view dialog and the views of drawings.

#include <string>

class grclaView_c;
struct gr_view_at_t;
struct gr_wdr_at_t;

int gr_view_attrib_to_view(grclaView_c&, const void* set, int storeStyle, int withPlace);  // what differs from the view. 0: there is no set
void gr_view_attrib_from_view(gr_view_at_t& set, const grclaView_c&);                      // its check boxes stay

void gr_view_take_marks(gr_view_at_t& set, const grclaView_c& from);  // but for those that the user has set in the dialog
void gr_view_take_grid(gr_view_at_t&, const grclaView_c& from);       // the same for the lines of the grid
void gr_view_take_visibility_of_bars(gr_view_at_t&, const grclaView_c& from);

// Saved files. What a file doesn't name, a view keeps: of a new one that is what the settings of its drawing say. 1 done; 0: no such file.
int gr_view_file_to_view(const std::string& file, grclaView_c&);
int gr_view_file_to_new_view(const std::string& file, grclaView_c&);         // also whether it keeps its place
int gr_view_file_of_drawing_to_view(const std::string& file, grclaView_c&);  // by its list of views. 0: the drawing's own settings hold
bool gr_view_file_leaves_it_to_drawing(const std::string& file);             // that list names it, and it says nothing of its own
void gr_view_take_drawing(gr_view_at_t& set, const gr_wdr_at_t& drawing);    // what such views are like
int gr_object_level_file_to_view(const std::string& file, int viewId);
std::string gr_view_file_dimensioning_plugins(const std::string& file);

#pragma once

// Which objects of the model a view shows, and which beside them: rule tables as text. A view has those of its drawing until it gets its
// own.

#include <memory>
#include <string>
#include <vector>

class grclaView_c;

std::vector<std::unique_ptr<grclaView_c>>
gr_drawing_views_in_order();  // of the current drawing; a view comes behind the one that it lies in

// These tell whether something has changed. With `onlyFollowing` a view that has a filter of its own keeps it, and the others go on
// following their drawing. The caller stores the view.
bool gr_view_set_filter(const std::string& rules, bool ofNeighbours, bool onlyFollowing, grclaView_c&);
bool gr_view_filter_to_selected(const std::string& rules, bool ofNeighbours);

// Into the settings of the current drawing. The user tells whether views with filters of their own shall follow it again; who cancels there
// keeps the old one. True: it is another now.
struct drDrawing_s;
bool gr_drawing_set_filter(const std::string& rules, bool ofNeighbours, drDrawing_s&);

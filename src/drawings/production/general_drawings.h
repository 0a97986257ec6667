#pragma once

#include <string>
#include <vector>

// A new general arrangement drawing of these model views, by the identifiers of their rows; without one it is an empty sheet. The drawing,
// 0: none was made, and the user knows why.
int gr_make_general_drawing(const std::vector<int>& views);
// What the user should know of the scale of the last one. "": it has the one that its properties ask for.
std::string gr_scale_taken_instead();
// How many parts reach above the highest plan of the model, when it is among these views: no plan shows them whole. "": none, or
// an anchor plan was made last.
std::string gr_left_out_above(const std::vector<int>& views);
// What lies between one of these plans and the next one above it, and in none of these views, as a landing beam. "": nothing, or
// an anchor plan was made last.
std::string gr_left_out_between(const std::vector<int>& views);
// Views that leave out the marks of small parts for want of room; of all drawings since it was last asked.
std::string gr_left_out_marks();
std::string gr_left_out_dimensions();  // the same, of those that leave out dimensions
// How many parts views leave out that hold all of the grid, as they lie beside their work area; of all drawings since it was last asked.
std::string gr_left_out_beside();

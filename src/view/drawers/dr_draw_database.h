#pragma once

// Drawing the model into the world that is being drawn (view/space/view_state.h), in either type of view.

#include <vector>

struct dglWorldContext_t;

// All that lies in the view. Masks are sums of class flags. drawMask 0: the classes that the view shows, or none when there is an
// eraseMask, whose classes are erased first. fit: zooms to the work area. The user can cancel.
void dr_draw_database(int fit, unsigned drawMask, unsigned eraseMask);
// After nothing but the work area or the depth of the view has changed: what it shows stays, and what the end of the open step draws is
// left to that. False: it has to be drawn anew.
bool dr_follow_reach(bool isSmaller);
bool dr_draw_object(int id, int type, int viewType, dglWorldContext_t*);  // a 3-D view needs its context. True: a drawer ran
// As dr_draw_database would, whatever view is drawn now. How many, until the user cancels.
size_t dr_draw_objects_in_view(int view, const std::vector<int>& ids);
bool drIsDefiningPoint(int id);                   // of another object. There are more of them than of all the rest, and none is ever drawn
std::vector<int> drListObjectsOfView(int world);  // what it would draw
bool drIsFilteredOut(int world, int id);          // a change doesn't bring it into the view; see visibility_status.h
void dr_set_hidden_line_options();

bool drIsDrawingDatabase();  // while dr_draw_database runs
void drSetDrawingDatabase(bool);

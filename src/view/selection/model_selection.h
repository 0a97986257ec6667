#pragma once

// Selecting with the mouse in model views, while no command waits for a pick.

#include <functional>
#include <vector>

#include "geometry/plain.h"
#include "plana/selection.h"

// Changes the selection by a click (the point twice) or a rectangle in a model view. Modes are the codes of the dialog kit's events: 12 new
// selection, 13 add, 14 toggle, 16 18 20 the same for rectangles, 21 a single pick, 55 under the pointer.
void selt_model_select(const char* world, const char* workarea, int mode, double x1, double y1, double x2, double y2);

// Before a popup menu: selects what is there by the keys that are held. A click on something selected or on nothing changes nothing.
// 0 without the names.
int selt_model_click(const char* world, const char* workarea, double x, double y);

// What is there and may be selected, the best first. A rectangle drawn to the right takes only what lies inside, unless crossing selection
// is on. True: it was a point, not an area.
bool selt_pick_objects(const char* world, const char* workarea, drSelection_t& picked, double x1, double y1, double x2, double y2,
                       bool prefersHandles = true);    // to the connection that lies under them
double selt_kit_pick_tolerance(const char* workarea);  // in the units of its world

void selt_set_select_views_on_empty_pick(int on);           // a click that meets nothing selects the view
void selt_set_pick_sorter(void (*sorter)(drSelection_t&));  // chooses among the hits at a point; null: the nearest one
using seltSinglePick_t = void (*)(int id, int sub, int type, const Vector_c& point);
void selt_set_single_pick_callback(seltSinglePick_t);  // gets the object of a double click

// The tools for reference models hear which of them are selected (a single 0 for none), and of a double click on one.
void selt_set_reference_model_list_callback(std::function<void(const std::vector<int>& ids)>);
void selt_set_reference_model_single_callback(std::function<void(int id)>);

#pragma once

// Commands name the objects that they want by the types of the model library and of drawings; picks go by selection types. These set the
// pick state (view/selection/pick_state.h) accordingly.

#include <span>
#include <vector>

class seltHitList_c;

enum ioPickType_e { IO_ANY_OBJECT = 1001, IO_POLYGON_CORNER = 1005, IO_FACE = 1010 };

// With the rule by which a hit becomes what was asked for: its assembly, its component … False: no type can be picked.
bool io_set_pick_kinds_from_types(std::span<const int> types, const char* world, double x, double y);
// mask: GR_HIT_OBJECT, GR_HIT_COMPONENT. No types: all. False, and nothing is set, without either bit.
bool io_set_snap_pick_kinds(std::span<const int> types, unsigned mask);

// What positions may snap to, by the types of their objects; none: anything.
std::vector<int> io_get_pick_types();
int io_set_pick_types(std::span<const int> types);  // how many

// The hits of the snap that is running; borrowed, null outside it.
int io_set_current_pick_list(const seltHitList_c*);  // 1
const seltHitList_c* io_get_current_pick_list();

#pragma once

// How the picks of commands and of snapping (hit_lists.h) are set up. Whoever changes it for one pick holds a seltPickStateScope_c.

#include <span>
#include <vector>

#include "view/selection/selection_table.h"

struct seltHit_t;

using seltListFilter_t = void (*)(drSelection_t& hits);  // the best first; may replace and remove
using seltHitAction_t = void (*)(const seltHit_t&);

struct seltPickState_t {
    std::vector<int> types;  // selection types; none: nothing is picked
    int tolerance = 10;      // pixels
    seltListFilter_t listFilter = nullptr;
    seltHitAction_t action = nullptr, action2 = nullptr;  // the second is only kept
    seltPickFilter_t areaFilter = nullptr;                // runs before the list filter
};
const seltPickState_t& selt_save_pick_state();
void selt_restore_pick_state(const seltPickState_t&);

class seltPickStateScope_c {
public:
    seltPickStateScope_c() = default;
    ~seltPickStateScope_c() { selt_restore_pick_state(before); }
    seltPickStateScope_c(const seltPickStateScope_c&) = delete;
    seltPickStateScope_c& operator=(const seltPickStateScope_c&) = delete;

private:
    const seltPickState_t before = selt_save_pick_state();
};

void selt_set_pick_types(std::span<const int> types);
void selt_set_pick_tolerance(int pixels);  // a negative one changes nothing
int selt_get_pick_tolerance();
void selt_set_hit_list_filter(seltListFilter_t);
void selt_set_area_hit_filter(seltPickFilter_t);
void selt_set_hit_action(seltHitAction_t);
void selt_set_hit_action2(seltHitAction_t);
seltHitAction_t selt_get_hit_action();
seltHitAction_t selt_get_hit_action2();

// In the units of its world; 0 unless it is shown.
double selt_get_workarea_pixel_size(const char* workarea);
double selt_get_world_pick_tolerance(const char* workarea);

int selResetModelState();  // buffers and switches of the selection, when a model is closed. 1

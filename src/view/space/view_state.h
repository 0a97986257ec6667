#pragma once

// What drawers ask of the view that they draw into. Its record is a copy: a drawing may change what is shown, for itself alone.

#include <array>

#include "corpa/records/service_records.h"
#include "geometry/plain.h"

const applView_t* wrld_get_cached_view_record();    // null: none
int wrld_put_view_record_cache(const applView_t&);  // 1
int wrld_invalidate_view_record_cache();            // when a view has changed. 1

// Its settings; behind them what they are without a record
int wrld_view_property_word();                   // -1; 0 2-D kit, 1 3-D view
int wrld_view_depths(double& up, double& down);  // 0
double wrld_view_level_percent_low();            // 0; how far points, parts, short parts and bolts are shown, 0 to 100
double wrld_view_level_percent(bool high);
double wrld_view_level_percent_high();
bool wrld_view_mask_a_test(unsigned mask);  // false; kinds of objects that are shown
bool wrld_view_mask_b_test(unsigned mask);  // the same inside components
bool wrld_view_mask_c_test(unsigned mask);  // texts: 1 part labels, 2 reference lines
int wrld_view_part_mode();                  // 0; 1, 2 or 4
int wrld_view_mode_bit3();                  // 1; 2
int wrld_view_mode_bits56();                // 1; 2, 3
int wrld_view_mode_bit8();                  // 1; 2
int wrld_view_detail_flag();                // 0; 1
int wrld_view_mode_bits2425();              // 0; 1, 2
int wrld_view_word();                       // 0
double wrld_view_double();                  // 100

// The world that is drawn into; the drawers' copy of its display system
int wrld_get_draw_world();                                // 0 none
int wrld_set_draw_world(int world);                       // 1
int wrld_get_display_system_cache(geoTransformation_t&);  // the world that it belongs to, 0 none
int wrld_set_display_system_cache(int world, const geoTransformation_t&);
int wrld_clear_display_system_cache();

void wrld_get_work_plane(geoTransformation_t&);
int wrld_set_work_plane(const geoTransformation_t&);  // 1
int wrld_get_view_modify_flag();                      // 0 while the changed settings of a view are applied
int wrld_set_view_modify_flag(int);                   // 1

// From which size on loads are shown, and how high they are drawn. Kept with the model, and read when they are first asked for.
struct wrldLoadLimits_t {
    double minMagnitude, minHeight, maxMagnitude, maxHeight;
};
enum wrldLoadKind_e { LOADS_POINT, LOADS_LINE, LOADS_AREA, LOADS_UNIFORM, LOADS_TEMPERATURE, LOAD_KINDS };
std::array<wrldLoadLimits_t, LOAD_KINDS>& wrld_get_load_limits_block();
int wrld_reload_load_limits();  // another model is open. 1

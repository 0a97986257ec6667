/*
 * Keeps one set of pick settings for the whole program, which the setters change field by field
 * and a scope object saves and puts back. The tolerance is held in pixels and multiplied by the
 * size of a pixel when world units are needed. The reset at the end concerns other buffers and
 * switches of the selection and leaves these settings alone.
 */
#include "view/selection/pick_state.h"

#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "dialogs/frame/selection_switches.h"
#include "view/mouse3d/pick_hits.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/rollover.h"
#include "view/selection/select_switches.h"
#include "view/snapping/extension_snap.h"

static seltPickState_t state;

// Refers to the live settings: whoever wants to restore them later has to copy them, as
// seltPickStateScope_c does.
const seltPickState_t& selt_save_pick_state() { return state; }

void selt_restore_pick_state(const seltPickState_t& saved) {
    // Worked out before the assignment, which overwrites the tolerance that a negative one is to
    // keep.
    const int tolerance = saved.tolerance < 0 ? state.tolerance : saved.tolerance;
    state = saved;
    state.tolerance = tolerance;
}

void selt_set_pick_types(std::span<const int> types) { state.types = std::vector(types.begin(), types.end()); }
void selt_set_pick_tolerance(int pixels) { state.tolerance = pixels < 0 ? state.tolerance : pixels; }
int selt_get_pick_tolerance() { return state.tolerance; }
void selt_set_hit_list_filter(seltListFilter_t filter) { state.listFilter = filter; }
void selt_set_area_hit_filter(seltPickFilter_t filter) { state.areaFilter = filter; }
void selt_set_hit_action(seltHitAction_t action) { state.action = action; }
void selt_set_hit_action2(seltHitAction_t action) { state.action2 = action; }
seltHitAction_t selt_get_hit_action() { return state.action; }
seltHitAction_t selt_get_hit_action2() { return state.action2; }

double selt_get_workarea_pixel_size(const char* workarea) {
    double area[4];
    int width = 0, height = 0;
    if (!kit_daw_getworkareastate(workarea) || kit_daw_getworkareacoordinates(workarea, area) != FNK_ERROR_OK ||
        kit_daw_getworkareasize(workarea, &width, &height) != FNK_ERROR_OK)
        return workarea && std::string_view(workarea) == "mis_workarea" ? 40 : 0;
    // The mean of both directions: 1000 units over 500 pixels and 600 over 200 give (2 + 3) / 2 =
    // 2.5. A size of 0 adds 0 instead of dividing.
    return ((width ? (area[2] - area[0]) / width : 0) + (height ? (area[3] - area[1]) / height : 0)) / 2;
}

double selt_get_world_pick_tolerance(const char* workarea) { return state.tolerance * selt_get_workarea_pixel_size(workarea); }

int selResetModelState() {
    glClearPickHits();
    io_reset_extension_points();
    selt_forget_rollover();
    sel_forget_highlights();
    sel_reset_hierarchic_level();
    sel_get_select_switches() = {};
    return diaRefreshSelectSwitches();
}

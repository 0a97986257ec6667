/*
 * Holds what drawers need to know about the view at hand: a copy of its record, the world drawn
 * into, the display system, the work plane and the load limits. All of it is static and shared by
 * every caller, so whoever changes the view must put a new record or invalidate the old one. The
 * queries on the record go through one helper that supplies a default when there is none. Load
 * limits are fetched from the model on first use and again after a reload is requested.
 */
#include "view/space/view_state.h"

#include <algorithm>
#include <optional>

#include "corpa/model/model.h"

namespace {

std::optional<applView_t>& record() {
    static std::optional<applView_t> cached;
    return cached;
}

// Runs the reader on the record, or answers the given default without one, so that readers need no
// test of their own.
template <class T, class Read>
T ask(T otherwise, Read read) {
    return record() ? read(*record()) : otherwise;
}

double percent(int lowestBit) {  // of one of the four levels, 0 to 15; 8 is half
    return ask(0.0, [=](const applView_t& view) {
        const int level = view.limit_ranges >> lowestBit & 0xF;
        // Level 8 gives 50, 12 about 78.6 and 15 gives 100. Below 8 it falls at the same rate:
        // level 1 gives 0, and level 0 would be about -7, which max lifts to 0.
        return std::max(0.0, (level - 8) / 7.0 * 50 + 50);
    });
}

// Without a record the answer is the same as with the bit clear.
int choose(unsigned bit, int ifSet, int otherwise) {
    return ask(otherwise, [=](const applView_t& view) { return view.flags_c & bit ? ifSet : otherwise; });
}

struct State_s {
    int drawWorld = 0, displayWorld = 0, modifyFlag = 0;
    geoTransformation_t displaySystem, workPlane;
    std::array<wrldLoadLimits_t, LOAD_KINDS> loadLimits{};
    bool areLimitsLoaded = false;
};
State_s& state() {
    static State_s all;
    return all;
}

}  // namespace

// Points into the cache itself: a later put changes what it shows, and after an invalidation it
// must not be used.
const applView_t* wrld_get_cached_view_record() { return record() ? &*record() : nullptr; }

int wrld_put_view_record_cache(const applView_t& view) {
    record() = view;
    return 1;
}

int wrld_invalidate_view_record_cache() {
    record().reset();
    return 1;
}

int wrld_view_property_word() {
    return ask(-1, [](const applView_t& view) { return view.view_type; });
}

int wrld_view_depths(double& up, double& down) {
    up = down = 0;
    if (record()) {
        up = record()->depth_up;
        down = record()->depth_down;
    }
    return record().has_value();
}

double wrld_view_level_percent_low() { return percent(0); }
// The levels are packed four bits each, from bit 0 up; this one reads the second or the third.
double wrld_view_level_percent(bool high) { return percent(high ? 8 : 4); }
double wrld_view_level_percent_high() { return percent(12); }

bool wrld_view_mask_a_test(unsigned mask) {
    return ask(false, [=](const applView_t& view) { return (view.flags_a & mask) != 0; });
}

bool wrld_view_mask_b_test(unsigned mask) {
    return ask(false, [=](const applView_t& view) { return (view.flags_b & mask) != 0; });
}

bool wrld_view_mask_c_test(unsigned mask) {
    return ask(false, [=](const applView_t& view) { return (view.flags_d & mask) != 0; });
}

// The lower bit wins when both are set, and 4 means neither. The record is tested first because
// choose alone would answer 4 without one.
int wrld_view_part_mode() { return record() ? choose(1, 1, choose(2, 2, 4)) : 0; }
int wrld_view_mode_bit3() { return choose(1 << 3, 2, 1); }
// Bit 6 is asked first and hides bit 5.
int wrld_view_mode_bits56() { return choose(1 << 6, 3, choose(1 << 5, 2, 1)); }
int wrld_view_mode_bit8() { return choose(1 << 8, 2, 1); }
int wrld_view_detail_flag() { return choose(1 << 10, 1, 0); }
int wrld_view_mode_bits2425() { return choose(1 << 24, 1, choose(1 << 25, 2, 0)); }

int wrld_view_word() {
    return ask(0, [](const applView_t& view) { return view.joint_text; });
}

double wrld_view_double() {
    return ask(100.0, [](const applView_t& view) { return view.text_value; });
}

int wrld_get_draw_world() { return state().drawWorld; }

int wrld_set_draw_world(int world) {
    state().drawWorld = world;
    return 1;
}

int wrld_get_display_system_cache(geoTransformation_t& system) {
    // Filled in even if no world owns it; the caller has to look at the result, where 0 means that
    // the system is not to be used.
    system = state().displaySystem;
    return state().displayWorld;
}

int wrld_set_display_system_cache(int world, const geoTransformation_t& system) {
    state().displayWorld = world;
    state().displaySystem = system;
    return 1;
}

int wrld_clear_display_system_cache() {
    // Only the owner is cleared. The old system stays in place, but no world claims it.
    state().displayWorld = 0;
    return 1;
}

void wrld_get_work_plane(geoTransformation_t& system) { system = state().workPlane; }

int wrld_set_work_plane(const geoTransformation_t& system) {
    state().workPlane = system;
    return 1;
}

int wrld_get_view_modify_flag() { return state().modifyFlag; }

int wrld_set_view_modify_flag(int value) {
    state().modifyFlag = value;
    return 1;
}

// Hands out the stored block itself, so changes made through the reference are seen by all later
// callers until the next reload.
std::array<wrldLoadLimits_t, LOAD_KINDS>& wrld_get_load_limits_block() {
    State_s& s = state();
    if (!s.areLimitsLoaded) {
        double values[4 * LOAD_KINDS]{};
        model::Model_i::Get()->GetLoadLimits(values);
        for (int kind = 0; kind < LOAD_KINDS; ++kind) {
            // The model delivers one flat row, four values for each kind in the order of the enum:
            // LOADS_LINE, which is 1, takes values 4 to 7.
            const double* of = values + 4 * kind;
            s.loadLimits[kind] = {of[0], of[1], of[2], of[3]};
        }
        s.areLimitsLoaded = true;
    }
    return s.loadLimits;
}

int wrld_reload_load_limits() {
    // Only marks the block as stale. A reference obtained earlier shows the old limits until
    // someone asks for the block again.
    state().areLimitsLoaded = false;
    return 1;
}

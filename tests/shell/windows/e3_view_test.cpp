/*
 * Compares an old and a new view record through applCompareViewRecords and checks what is to be
 * drawn again. Each case changes a copy of the same starting record and states the expected
 * result; a full redraw is expected in none of them.
 */
#include "view/table/e3_view.h"

#include <gtest/gtest.h>

#include <functional>
#include <tuple>

// How much of a view is drawn anew after a change.
TEST(ViewRecords, TellWhatHasChanged) {
    using Change_t = std::function<void(applView_t&)>;
    struct Case {
        const char* name;
        Change_t change;
        int keep;  // all of it
        unsigned on = 0, off = 0;
        applReach_e reach = APPL_REACH_SAME;
    };
    // Members left out of a case keep their defaults: no bits on or off, and the same reach.
    for (const auto& [name, change, keep, on, off, reach] : std::vector<Case>{
             {"nothing", [](applView_t&) {}, 0},
             {"within tolerance",
              [](applView_t& row) {
                  // The tolerance lies between this 0.009, which counts as unchanged, and the
                  // 0.011 of the depth cases.
                  row.depth_up += 0.009;
                  row.plane[0] -= 0.009;
              },
              0},
             {"more depth", [](applView_t& row) { row.depth_up += 0.011; }, 0, 0, 0, APPL_REACH_LARGER},
             {"less depth", [](applView_t& row) { row.depth_up -= 0.011; }, 0, 0, 0, APPL_REACH_SMALLER},
             {"filter", [](applView_t& row) { row.view_filter = "columns"; }, 1},
             {"title", [](applView_t& row) { row.name = "Plan"; }, 0},
             {"parts appear", [](applView_t& row) { row.flags_a |= 0x1; }, 0, 0x1, 0},
             {"bolts disappear", [](applView_t& row) { row.flags_a &= ~0x8u; }, 0, 0, 0x8},
             {"bolts look different", [](applView_t& row) { row.flags_c ^= 0x4; }, 0, 0x8, 0x8},
             {"hidden objects look different", [](applView_t& row) { row.flags_c ^= 0x800000; }, 0},
         }) {
        applView_t old;
        // Bits 0x2 and 0x8 are set. That leaves 0x1 free to appear and 0x8 there to disappear, or
        // to go off and on again when its look changes.
        old.flags_a = 0xa;
        applView_t now = old;
        change(now);
        const applViewOpenData_t data = applCompareViewRecords(old, now);
        EXPECT_EQ(std::tuple(data.full, data.keep, data.on, data.off, data.reach), std::tuple(0, keep, on, off, reach)) << name;
    }
}

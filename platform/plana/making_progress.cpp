/*
 * Turns progress within a stage into a place on the progress bar, inside the share that a living
 * MakingProgress_c has set; without one, nothing is told and nothing counts as cancelled.
 */
#include "plana/making_progress.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fundora/cancel.h"

namespace drawings {

namespace {

struct Share_s {
    int from, to;
};
const Share_s* share = nullptr;
Share_s current{};

}  // namespace

MakingProgress_c::MakingProgress_c(int from, int to) {
    current = {from, to};
    share = &current;
}
// Shares don't nest: the end of one object clears the pointer for all.
MakingProgress_c::~MakingProgress_c() { share = nullptr; }

void tellMaking(Making_e step, double done) {
    // One entry more than there are stages, as each ends where the next begins. With a share from
    // 20 to 80, Marks half done is 0.3 of the way, which gives 38.
    static constexpr std::array begin{0.0, 0.2, 0.4, 0.6, 1.0};
    if (!share) return;
    const double from = begin[size_t(step)], to = begin[size_t(step) + 1], now = from + (to - from) * std::clamp(done, 0.0, 1.0);
    cncl_set_progress_pos(1, share->from + static_cast<int>(std::lround((share->to - share->from) * now)));
}

bool isMakingCancelled() { return share && cncl_cancel_pressed(); }

}  // namespace drawings

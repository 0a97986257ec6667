/*
 * Counts the living changes, so that nested ones share one progress bar: the first makes it and
 * the last removes it.
 */
#include "corpa/objects/cancellable_change.h"

#include <algorithm>
#include <optional>

#include "fundora/cancel.h"
#include "fundora/long_work.h"

namespace model {

namespace {

int alive = 0;
std::optional<cnclPieces_c> pieces;  // one bar for all that the change consists of

}  // namespace

CancellableChange_c::CancellableChange_c() {
    if (alive++ == 0) pieces.emplace();
}
CancellableChange_c::~CancellableChange_c() {
    if (--alive == 0) pieces.reset();
}

bool CancellableChange_c::IsCancelled(size_t done, size_t all) {
    if (!alive) return false;
    // 30 of 120 shows 25 percent. With `all` at 0 the divisor becomes 1 and the bar stays at 0.
    cncl_set_progress_pos(1, static_cast<int>(100 * std::min(done, all) / std::max<size_t>(all, 1)));
    return cncl_cancel_pressed();
}

bool CancellableChange_c::IsCancelled() { return alive && cncl_cancel_pressed(); }

}  // namespace model

#include "corpa/objects/cancellable_change.h"

#include <algorithm>
#include <utility>

#include "fundora/cancel.h"

namespace model {

namespace {

int alive = 0;

struct {  // one bar for all that a change consists of: each piece of work takes half of what those before have left of it
    double start = 0, reached = 0;
    size_t done = 0;
} bar;

}  // namespace

CancellableChange_c::CancellableChange_c() {
    if (alive++ == 0) bar = {};
}
CancellableChange_c::~CancellableChange_c() { --alive; }

bool CancellableChange_c::IsCancelled(size_t done, size_t all) {
    if (!alive) return false;
    if (done < std::exchange(bar.done, done)) bar.start = bar.reached;
    const double part = std::min(1.0, static_cast<double>(done) / static_cast<double>(std::max<size_t>(all, 1)));
    bar.reached = std::max(bar.reached, bar.start + (1 - bar.start) / 2 * part);
    cncl_set_progress_pos(1, static_cast<int>(100 * bar.reached));
    return cncl_cancel_pressed();
}

bool CancellableChange_c::IsCancelled() { return alive && cncl_cancel_pressed(); }

}  // namespace model

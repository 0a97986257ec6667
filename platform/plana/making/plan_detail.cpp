#include "plana/making/plan_detail.h"

#include "plana/view_bits.h"
#include "voluma/query_interface.h"

namespace drawings {

bool isLessThanDot(double diameter, const drView_s& view) {
    constexpr double dot = 0.06;  // on paper
    return !view.part_id && diameter < dot * view.scale;
}

bool isOverview(const drView_s& view) {
    constexpr double smallest = 1000;
    return !view.part_id && view.scale >= smallest;
}

unsigned solidModeIn(const drView_s& view) {
    constexpr double usualHole = 22;
    unsigned mode = solids::ModeUsual;
    if (isLessThanDot(usualHole, view)) mode &= ~unsigned(solids::ModeBoltHoles);
    if (view.flags & DR_VIEW_UNFOLDED) mode |= solids::ModeUnwrapped;
    if (view.flags & DR_VIEW_UNWARPED) mode |= solids::ModeUndeformed;
    return mode;
}

}  // namespace drawings

// Kinds of views.

#include <cmath>

#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/view_bits.h"

namespace drawings {

// A view follows the area only if nothing else bounds it: no part, no restriction of its own, no
// curve and no size of its own. A default box stands for no restriction.
bool followsArea(const drView_s& view) {
    return !view.part_id && !(view.restriction == drBox_s()) && view.curve.empty() && view.view_type != GR_V_BOLT &&
           view.view_type != GR_V_GRABBED && !(view.placement & DR_VIEW_OWN_SIZE);
}

bool cutsOut(const drView_s& view) {
    return view.view_type == GR_V_SECTION || view.view_type == GR_V_MIDDLE_SECTION || view.view_type == GR_V_GRABBED;
}

bool endsInParts(const drView_s& view) { return cutsOut(view) || view.view_type == GR_V_BOLT; }

bool isEndView(const drView_s& view) { return view.view_type == GR_V_LEFT || view.view_type == GR_V_RIGHT; }

// The absolute value lets views from below count too; 0.99 allows a lean of about 8 degrees.
bool isFromAbove(const drView_s& view) {
    const Vector_c along = view.system.xPoint - view.system.origin, up = view.system.yPoint - view.system.origin;
    return std::abs(geometry::Normalised(geometry::Cross(along, up)).z) > 0.99;
}

}  // namespace drawings

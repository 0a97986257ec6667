/*
 * Adjusts a point that the snap search has already found. io_apply_ortho_snap comes first and may
 * pull it onto a guide through the base; its result is passed as isCorrected to
 * io_apply_creation_step, which rounds the distance from the base if the point can slide without
 * leaving what it was snapped to. Both do nothing without a base. Distances are compared in global
 * coordinates, so the point is converted on the way in and out.
 */
#include "view/snapping/snap_corrections.h"

#include "dialogs/frame/numeric_snap.h"
#include "geometry/current_system.h"
#include "view/mouse3d/mouse_events.h"
#include "view/snapping/direction_guides.h"
#include "view/snapping/extension_snap.h"
#include "view/snapping/snap_planes.h"
#include "view/snapping/snap_steps.h"
#include "view/snapping/snap_toolbar.h"
#include "view/windows/interaction.h"

using namespace snapping;
using geometry::ToGlobal;

namespace {

// A drag takes precedence: its origin replaces the given base, even when one is given.
std::optional<Vector_c> baseOf(const Vector_c* given) {
    return glIsDragActive() ? glGetCursorOrigin() : given ? std::optional(*given) : std::nullopt;
}

Line_t lineOf(const ToleratedPoint_t& snap) { return {ToGlobal(snap.additionalPoints[0]), ToGlobal(snap.additionalPoints[1])}; }

// The third additional point tells lines from arcs: for a straight line it repeats the second, for
// an arc it lies on the curve. The base must be on the line too, or a rounded length would push
// the point off it.
bool slidesOnLine(const ToleratedPoint_t& snap, const Vector_c& base) {
    const bool isStraight = snap.nAdditionalPoint > 2 && geometry::Distance(snap.additionalPoints[1], snap.additionalPoints[2]) < 0.0001;
    return snap.HitType & GR_HIT_NEAR && !(snap.HitType & GR_HIT_EXTENSION) && isStraight && distanceToLine(base, lineOf(snap)) < 0.0001;
}

// With two or more extensions the point is held at a crossing and can't slide, so exactly one is
// required.
bool slidesOnExtension(const ToleratedPoint_t& snap, const Vector_c& base) {
    const auto lines = io_get_extension_lines();
    if (!(snap.HitType & GR_HIT_EXTENSION) || snap.HitType & (GR_HIT_INTERSECTION | GR_HIT_NEAR) || lines.size() != 1) return false;
    return distanceToLine(base, lines[0].line) <= 0.002 && distanceToLine(ToGlobal(snap.point), lines[0].line) <= 0.002;
}

// A purely free point outside a drag needs only the same height as the base; otherwise both must
// lie in the snap plane itself.
bool slidesInPlane(const ToleratedPoint_t& snap, const Vector_c& base, const diaSnapSettings_t& settings, int view) {
    const geoTransformation_t plane = io_get_snap_plane(view);
    const double height = into(plane, ToGlobal(snap.point)).z, baseHeight = into(plane, base).z;
    if (snap.HitType == GR_HIT_FREE && !glIsDragActive() && std::abs(height - baseHeight) < 0.0001) return true;
    const bool isFree = snap.HitType & GR_HIT_FREE && (settings.free_tb == 1 || settings.override & GR_HIT_FREE);
    return isFree && std::abs(height) < 0.0001 && std::abs(baseHeight) < 0.0001;
}

}  // namespace

bool io_is_ortho_on() {
    dia_snap_numeric_values_t values;
    return diaNumericSnapGetValues(&values) && (values.lock_ortho || values.lock_semi_ortho);
}

bool io_apply_ortho_snap(const Vector_c* given, const diaSnapSettings_t& settings, ToleratedPoint_t& snap, bool& isFound) {
    const auto base = baseOf(given);
    if (!base || !io_is_ortho_on()) return false;
    // The segment is passed on only when the hit lies along a line and both its points are filled
    // in.
    const bool hasSegment = snap.HitType & (GR_HIT_NEAR | GR_HIT_EXTENSION) && snap.nAdditionalPoint > 1;
    const Line_t segment = lineOf(snap);
    Vector_c point = ToGlobal(snap.point);
    if (!glSnapToDirectionGuides(*base, point, hasSegment ? &segment : nullptr)) {
        if (snap.HitType == GR_HIT_FREE && !settings.free_tb && !(settings.override & GR_HIT_FREE)) isFound = false;
        return false;
    }
    snap.point = geometry::ToLocal(point);
    // Only a free hit changes its type; a point on a line keeps its own, and
    // io_apply_creation_step then tests it by that.
    if (snap.HitType == GR_HIT_FREE) snap.HitType = GR_HIT_CORRECTED;
    return isFound = true;
}

void io_apply_creation_step(const Vector_c* given, const diaSnapSettings_t& settings, int view, bool isCorrected, ToleratedPoint_t& snap) {
    const auto base = baseOf(given);
    if (!base || !glShowDimensionsWhileCreating()) return;
    const bool slidesOnGuide = isCorrected && snap.HitType & (GR_HIT_CORRECTED | GR_HIT_FREE);
    if (slidesOnGuide || slidesOnLine(snap, *base) || slidesOnExtension(snap, *base) || slidesInPlane(snap, *base, settings, view))
        SnapCurrentPointByZoomLevel(snap.point);
}

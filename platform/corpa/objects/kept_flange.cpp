/*
 * Corrects the depth and plane offsets of a part whose profile has changed, so that the flange of
 * a turned section stays where it was. KeepFlange places the part with the old and the new
 * profile, finds in each the flange that faces the line, and converts the distance between the two
 * into a change of offset.
 */
#include "corpa/objects/kept_flange.h"

#include <cmath>

#include "corpa/objects/place.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Dot;

namespace model::objects {

namespace {

bool areAtOnePlace(const db_place_s& a, const db_place_s& b) {
    constexpr double rounding = 0.01;  // of what dialogs show
    const auto isEqual = [&](double db_place_s::*value) { return std::abs(a.*value - b.*value) < rounding; };
    return a.plane == b.plane && a.rotation == b.rotation && a.depth == b.depth && isEqual(&db_place_s::planeOffset) &&
           isEqual(&db_place_s::rotationOffset) && isEqual(&db_place_s::depthOffset);
}

// The flange that looks back to the line, from which the section stands off that way
struct Flange_s {
    Vector_c at, out;
    Flange_s(const PartAxes_s& axes, const Vector_c& way) {
        // The axis nearer to `way` is at most 45 degrees off it, so Dot(out, way) is at least
        // about 0.7 and KeepFlange can divide by it.
        const bool isAlongHeight = std::abs(Dot(axes.frame.y, way)) > std::abs(Dot(axes.frame.z, way));
        out = isAlongHeight ? axes.frame.y : axes.frame.z;
        if (Dot(out, way) < 0) out = -out;
        at = axes.frame.start - out * ((isAlongHeight ? axes.height : axes.width) / 2);
    }
};

}  // namespace

void KeepFlange(const db_part_s& before, db_part_s& part) {
    PartAxes_s then, now;
    if (part.profile == before.profile || !areAtOnePlace(before.place, part.place) || !part.contour.empty() || isPlate(part) ||
        isItem(part) || !PlacePart(before, then) || !PlacePart(part, now))
        return;
    // The axes without rotation: along these the offsets count, not along the turned section.
    const Vector_c out = solids::PlacePart(then.a, then.b, part.up, {}, 0, 0).z, left = Cross(out, then.frame.x);
    const auto keep = [&](int side, double& offset, const Vector_c& axis) {
        constexpr int onFarSide = 2;
        constexpr double square = 0.999999;
        if (side == 0 || offset == 0) return;
        const Vector_c way = side == onFarSide ? -axis : axis;
        const Flange_s former(then, way), its(now, way);
        const double along = Dot(former.out, way);
        // The flange is square to the way, within about 0.1 degree: the offset stays.
        if (along > square) return;
        constexpr double digits = 1e6;
        // The offset must change by more than the flange is off: at 30 degrees `along` is 0.866,
        // and 10 at the flange takes 11.547.
        offset = std::round((offset + Dot(former.at - its.at, former.out) / along) * digits) / digits;
    };
    keep(part.place.depth, part.place.depthOffset, out);
    keep(part.place.plane, part.place.planeOffset, left);
}

}  // namespace model::objects

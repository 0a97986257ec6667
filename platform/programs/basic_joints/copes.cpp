/*
 * Probes the face of the main part with lines along the secondary to find how far a plate can lie
 * flat on one side of the axis, and notches the secondary where something hangs over that face.
 * Callers pass the flat length and overhang from the probing on to the cut, which uses the helpers
 * here for its length and its corner radius.
 */
#include "copes.h"

#include <algorithm>

#include "geometry/vector_math.h"

using namespace geometry;

Reach_s ReachOf(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& side, double wanted, double lean) {
    constexpr double step = 10, widestFlange = 600, uneven = 0.01;
    const double steepest = shop.HasNewValues(FitForTheSite) ? 0.3 : 0.01;  // deeper copes would leave little of a steep member
    const double besideRoot = std::abs(Dot(meeting.back, side)) < steepest
                                  ? shop.BesideRolledRoot(shop.order.joint.Get(component::qz_joint_t::main))
                                  : 0,
                 edge = wanted + lean, farthest = edge + besideRoot;
    Reach_s reach{wanted};
    const auto isBlocked = [&](double at) {
        const auto met = FirstPiercing(shop, meeting.at + side * at, meeting.back, widestFlange);
        const bool isInTheWay = met && Dot(*met - meeting.at, normal) > uneven;
        // The overhang counts only up to the plate's edge: what blocks just the strip kept for the
        // root shortens the plate but asks for no cope.
        if (isInTheWay && at <= edge)
            reach.overhang = std::max(reach.overhang.value_or(-widestFlange), Dot(*met - meeting.at, meeting.back));
        return isInTheWay;
    };
    const auto isFlat = [&](double at) {
        const auto met = FirstPiercing(shop, meeting.at + side * at, meeting.back, widestFlange);
        return met && std::abs(Dot(*met - meeting.at, normal)) <= uneven;
    };
    double start = 0;  // beside the root, where the axis ends in one
    // Tries 0, 5, -5, 10, -10 and so on; if nothing is flat, it begins at the axis after all.
    for (double out = 0; out < DeepestRoot && !isFlat(start); out += step / 2) start = isFlat(out) ? out : -out;
    if (!isFlat(start)) start = 0;
    for (double at = start + step; at < farthest + step; at += step) {
        if (!isBlocked(std::min(at, farthest))) continue;
        double low = at - step, high = std::min(at, farthest);
        while (high - low > 0.25) (isBlocked((low + high) / 2) ? high : low) = (low + high) / 2;
        // Called only for its side effect: the root is met first, and the flange farther out
        // raises the overhang.
        for (double beyond = high; beyond < std::min(high + 6 * step, edge); beyond += step / 2) isBlocked(beyond);  // root, then flange
        const double unit = shop.Usual(1, 1.0 / 16);
        // Halving stops up to 0.25 short, so with a unit of 1 a low of 79.8 still counts as 80.
        const double measured = besideRoot > 0 ? 0.25 : 1e-6;  // no finer than that: a clear depth is a whole number of them
        reach.flat = std::min(std::floor((low - lean - besideRoot) / unit + measured) * unit, wanted);
        break;
    }
    return reach;
}

double FlangeAtWeb(Workshop_c& shop, int member, double width) {
    const auto value = [&](const char* name) { return shop.system.Value(member, std::string("PROFILE.") + name); };
    return value("FLANGE_THICKNESS") + value("FLANGE_SLOPE") * width / 2;
}

// Roundings are for the web: a flange is cut off square.
static double radiusIn(Workshop_c& shop, int member, const Section_s& section, double depth) {
    // With a usual radius of 10, a cope that goes 3 into the web gets square corners.
    const double usual = shop.CopeRadius(), inWeb = depth - FlangeAtWeb(shop, member, section.width);
    if (!shop.HasNewValues(RoomForRails)) return usual;
    return inWeb < usual / 2 ? 0 : std::min(usual, Workshop_c::AtMost(inWeb, shop.Usual(1, 1.0 / 16)));
}

double BehindEnd(const Meeting_s& meeting, const Vector_c& normal, const Section_s& section) {
    constexpr double square = 100;
    const double slant = Dot(meeting.back, normal);
    // The root over the slant is the tangent of the angle to the face: at 45 degrees a 300 by 150
    // section gives 100 + 225. The slant must be above 0.
    return square + (section.height + section.width) / 2 * std::sqrt(std::max(1 - slant * slant, 0.0)) / slant;
}

void Cope(Workshop_c& shop, int secondary, const Meeting_s& meeting, const Vector_c& normal, const Section_s& section, const Vector_c& side,
          const Vector_c& edge, double overhang) {
    const double room = shop.Usual(15, 0.5), behind = BehindEnd(meeting, normal, section),
                 depth = section.height / 2 - Dot(edge - meeting.at, side);
    // The plate's edge lies at or beyond the member's own, so nothing is left to cut.
    if (depth <= 0) return;
    const double slant = Dot(meeting.back, normal), skew = section.width / 2 * std::sqrt(std::max(1 - slant * slant, 0.0)) / slant;
    const double inside = overhang + skew + room;
    // Only the part along the side is kept, so the notch is measured from the axis even if the
    // edge point lies off it.
    const Vector_c axisAtEdge = meeting.at + side * Dot(edge - meeting.at, side);
    shop.CutOut(
        {secondary, axisAtEdge + meeting.back * inside, -meeting.back, side, behind + inside, depth + room, section.width + 2 * room},
        radiusIn(shop, secondary, section, depth));
}

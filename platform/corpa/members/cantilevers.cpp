/*
 * Decides whether a beam is held at one end alone by looking for whatever else could hold it.
 * IsCantilever first looks for props along the beam, then for a support at the far end, and last
 * for beams that it crosses. A support at the far end counts only if isHeldBesides finds that it
 * is held by something other than this beam.
 */
#include "corpa/members/cantilevers.h"

#include <algorithm>
#include <array>
#include <optional>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/supports.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// A column below it, a tie or strut that leans against it, or a rod on which it hangs. A post that stands on it is a load.
bool isPropped(int beam, const PartAxes_s& own, const Vector_c& heldAt) {
    constexpr double level = 0.2;
    const double near = own.height + EndGap;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s prop;
        if (id == beam || !IsBar(id, prop) || std::abs(prop.frame.x.z) < level) return false;
        const Vector_c middle = (prop.frame.start + prop.frame.end) * 0.5;
        return std::ranges::any_of(std::array{prop.frame.start, prop.frame.end}, [&](const Vector_c& end) {
            // The middle of a post lies above its lower end, so a post that stands on the beam is
            // left out, while one below it props it. Rods may hang from above.
            const bool isLoad = IsColumn(prop) && !IsRod(id) && middle.z > end.z;
            return !isLoad && Outside(end, own) < EndGap && Distance(end, heldAt) > near;
        });
    });
}

// Writes own anew, as the beam lies at that end, so callers that need the former axes must read
// them again.
std::optional<Support_s> supportAt(int beam, PartAxes_s& own, bool atEnd) {
    if (!IsBarEnding(beam, atEnd, own)) return {};
    const std::optional<Support_s> support =
        SupportOf(beam, own, atEnd ? own.frame.end : own.frame.start, atEnd ? own.frame.x : -own.frame.x);
    return support && (support->isMain || support->framing >= BEAM_SPLICE) ? support : std::nullopt;
}

// The edge of a canopy hangs on its arms and holds none of them. A trimmer between two joists does, as these go on to their next support.
bool isHeldBesides(int edge, int arm, const PartAxes_s& own, const Vector_c& outward) {
    constexpr double parallel = 0.9;
    PartAxes_s axes;
    if (!IsBar(edge, axes)) return false;
    // Props close to where the arm meets the edge do not count, as they are no hold apart from the
    // arm.
    if (IsColumn(axes) || isPropped(edge, axes, EndNear(own, (axes.frame.start + axes.frame.end) * 0.5))) return true;
    return std::ranges::any_of(std::array{false, true}, [&](bool atEnd) {
        PartAxes_s carrier;
        const std::optional<Support_s> support = supportAt(edge, axes, atEnd);
        if (!support || support->id == arm || !IsBar(support->id, carrier)) return false;
        // A carrier within about 26 degrees of the arm's direction may be just another arm, so it
        // has to pass the next test too.
        if (IsColumn(carrier) || std::abs(Dot(carrier.frame.x, outward)) < parallel) return true;
        const Vector_c& place = atEnd ? axes.frame.end : axes.frame.start;
        const bool isEnd = Dot(carrier.frame.x, outward) > 0;
        const Vector_c& farther = isEnd ? carrier.frame.end : carrier.frame.start;
        // For an edge 200 wide, the carrier has to go on more than 200 past its axis and find a
        // support there. The distance is taken first because farther refers into carrier, which
        // supportAt overwrites.
        return Dot(farther - place, outward) > axes.width / 2 + EndGap && supportAt(support->id, carrier, isEnd);
    });
}

}  // namespace

bool IsCantilever(int beam, const Vector_c& heldAt) {
    PartAxes_s own;
    if (!IsBar(beam, own) || IsColumn(own) || IsOfBracing(beam) || isPropped(beam, own, heldAt)) return false;
    const bool atEnd = Distance(own.frame.start, heldAt) < Distance(own.frame.end, heldAt);  // the free one
    const Vector_c outward = atEnd ? own.frame.x : -own.frame.x;
    const std::optional<Support_s> support = supportAt(beam, own, atEnd);
    if (support && isHeldBesides(support->id, beam, own, outward)) return false;
    // supportAt has left the axes of the free end in own; the crossings are looked for with those
    // of the whole bar.
    IsBar(beam, own);
    return std::ranges::none_of(CrossedUnder(beam, own, false),
                                [&](const auto& crossed) { return Distance(crossed.second, heldAt) > own.height + EndGap; });
}

}  // namespace model::objects

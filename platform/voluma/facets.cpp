/*
 * Tells whether a body has circles around one centre as sections, turns the axes in which they are
 * drawn without moving the centre, and takes directions worth turning to from the bends of a path.
 * IsRound has to hold before TurnFacets is called, which uses the centre of the first loop
 * unchecked.
 */
#include "voluma/facets.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

// A circle comes as a square whose corners are rounded until nothing else is left.
std::optional<OutlinePoint_s> centreOf(const std::vector<OutlinePoint_s>& loop) {
    if (loop.size() != 4) return {};
    const auto [lowY, highY] = std::ranges::minmax(loop, {}, &OutlinePoint_s::y);
    const auto [lowZ, highZ] = std::ranges::minmax(loop, {}, &OutlinePoint_s::z);
    const double width = highY.y - lowY.y;
    // For a square from 0 to 100 the radius must reach 50, within the tolerance; the centre is
    // then 50, 50.
    const bool isCircle = std::abs(highZ.z - lowZ.z - width) < tolerance && std::ranges::all_of(loop, [&](const OutlinePoint_s& p) {
                              return p.chamfer == geometry::CornerRounding && 2 * p.chamferX > width - tolerance;
                          });
    if (!isCircle) return {};
    OutlinePoint_s centre;
    centre.y = (lowY.y + highY.y) / 2;
    centre.z = (lowZ.z + highZ.z) / 2;
    return centre;
}

template <class Body_t>
auto sectionsOf(Body_t& body) {
    std::vector<decltype(&body.start)> sections{&body.start, &body.end};
    for (auto& [place, outline] : body.between) sections.push_back(&outline);
    return sections;
}

Frame_s firstFrame(const Body_s& body, const Vector_c& up) { return FrameAlong(Normalised(body.path[1].p - body.path[0].p), up); }

}  // namespace

bool IsRound(const Body_s& body) {
    if (body.path.size() < 2 || body.start.loops.empty() || body.radius != 0 || body.cambering != 0 || body.warp1 != 0 || body.warp2 != 0)
        return false;
    const std::optional<OutlinePoint_s> centre = centreOf(body.start.loops[0]);
    // Holes and further sections are held to the centre of the first outer loop, but diameters may
    // differ. An empty `end` has no loops and passes.
    return centre && std::ranges::all_of(sectionsOf(body), [&](const Outline_s* section) {
               return std::ranges::all_of(section->loops, [&](const std::vector<OutlinePoint_s>& loop) {
                   const std::optional<OutlinePoint_s> own = centreOf(loop);
                   return own && std::hypot(own->y - centre->y, own->z - centre->z) < tolerance;
               });
           });
}

bool TurnFacets(Body_s& body, const Vector_c& toward) {
    const Frame_s before = firstFrame(body, body.up), now = firstFrame(body, toward);
    // These are the cosine and sine of the turn: 30 degrees gives 0.87 and 0.5, while 90 degrees
    // gives 0 and 1 and would lay the square on itself.
    if (std::min(std::abs(Dot(before.z, now.z)), std::abs(Dot(before.z, now.y))) < 1e-6) return false;  // a circle has four equal quarters
    const OutlinePoint_s centre = *centreOf(body.start.loops[0]);
    const Vector_c off = before.y * centre.y + before.z * centre.z;
    for (Outline_s* section : sectionsOf(body))
        for (auto& loop : section->loops)
            for (OutlinePoint_s& p : loop) {
                // The centre keeps its place in space while its coordinates follow the axes: from
                // 10, 0 a turn by 30 degrees shifts y by 8.66 - 10 = -1.34.
                p.y += Dot(off, now.y) - centre.y;
                p.z += Dot(off, now.z) - centre.z;
            }
    body.up = now.z;
    return true;
}

std::vector<Vector_c> BendDirections(const Body_s& body) {
    std::vector<Vector_c> legs, first, last;
    for (size_t i = 1; i < body.path.size(); ++i) legs.push_back(Normalised(body.path[i].p - body.path[i - 1].p));
    for (size_t i = 1; i < legs.size(); ++i) {
        const Vector_c across = Cross(legs[i - 1], legs[i]);
        // The length is the sine of the angle between two legs; nearly straight ones give no
        // reliable direction.
        if (geometry::Length(across) < 1e-3) continue;
        Frame_s frame = FrameAlong(legs[i - 1], across);
        // Goes back leg by leg to the first one. Later bends overwrite `last`, so at most two
        // directions come out.
        for (size_t k = i - 1; k > 0; --k) frame = CarriedTo(legs[k - 1], frame);
        (first.empty() ? first : last) = {frame.z};
    }
    first.insert(first.end(), last.begin(), last.end());
    return first;
}

}  // namespace solids

// Which of the views tells a thing: each is told once.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

// Chooses the one view that tells a thing, by comparing directions in the model. directionOf
// brings an axis of a view into global directions, and the methods build scores from these for
// isBestView, where `unseen` marks a view that doesn't qualify.
Vector_c directionOf(const drView_s& view, Axis_t axis) {
    Vector_c unit;
    unit.*axis = 1;
    return geometry::TransformDirection(systemOf(view.system).toGlobal, unit);
}

bool shows(const drView_s& view, const Vector_c& direction) {
    // Opposite directions count as the same, and 0.9999 lets them differ by about 0.8 degrees.
    return std::ranges::any_of(std::array{X, Y}, [&](Axis_t axis) { return std::abs(Dot(directionOf(view, axis), direction)) > 0.9999; });
}

bool Gatherer_c::IsSeenEdgeOn(int plate) const {
    return isBestView(view, [plate](const drView_s& other) {
        const auto seen = normalOf(plate, other.system);
        // Edge-on, the plate's normal has next to no part towards the viewer. A plate without a
        // normal is unseen.
        return !cutsOut(other) && seen && std::abs(seen->z) < askew ? 0 : unseen;
    });
}

bool Gatherer_c::IsSeenAlongMain() const {
    const Vector_c length = directionOf(FirstView(), X);
    // The length of the first view then runs along neither axis of this one.
    return std::max(std::abs(Dot(directionOf(view, X), length)), std::abs(Dot(directionOf(view, Y), length))) < askew;
}

bool Gatherer_c::LooksAlong(const drView_s& other) const {
    const Vector_c ahead{0, 0, 1};
    return std::abs(Dot(geometry::TransformDirection(systemOf(view.system).toGlobal, ahead),
                        geometry::TransformDirection(systemOf(other.system).toGlobal, ahead))) > 0.9999;
}

bool Gatherer_c::IsFirstToShowDepth() const {
    return std::abs(Dot(directionOf(view, X), directionOf(FirstView(), X))) > 0.9999 &&
           isBestView(view, [&](const drView_s& other) { return LooksAlong(other) && !cutsOut(other) ? 0 : unseen; });
}

bool Gatherer_c::IsFirstToShow(Axis_t axis) const {
    const Vector_c direction = directionOf(view, axis);
    return isBestView(view, [&](const drView_s& other) { return shows(other, direction) ? -10.0 * cutsOut(other) : unseen; });
}

const drView_s& Gatherer_c::FirstView() const {
    for (const int id : all().GetViews())
        if (const drView_s* other = state().current->ViewById(id); other && other->part_id == view.part_id) return *other;
    // If no listed view shares the part, this view stands in as the first.
    return view;
}

}  // namespace drawings

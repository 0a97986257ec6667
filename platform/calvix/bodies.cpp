/*
 * Stands a box round each bar and measures how far two such boxes are apart. bodyOf takes the axis
 * from the bar and the profile's size from its analysis part in the database. gapBetween then
 * tries the directions in which two boxes can part, and HalfAlong tells how far each box reaches
 * in them. Nothing is kept between calls, so a changed profile counts at the next one.
 */
#include "calvix/bodies.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "calvix/state.h"
#include "geometry/vector_math.h"

using geometry::Dot;

namespace analysis {

namespace {

std::array<double, 2> profileSizeOf(const Bar_s& bar) {
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    // Without its analysis part a bar has the size 0 by 0, and its box shrinks to a line.
    return part ? sizeOf(profileOf(*part)) : std::array<double, 2>();
}

}  // namespace

bool isMoved(const db_analysis_part_s& part) {
    return part.physicalFrozen || geometry::Length(part.axisOffset) > 0 || !part.barNodes.empty() ||
           std::ranges::any_of(part.axisModifiers, [](const auto& modifier) { return modifier.code != 0; });
}

double Body_s::HalfAlong(const Vector_c& way) const {
    double sum = 0;
    for (size_t i = 0; i < 3; ++i) sum += half[i] * std::abs(Dot(axes[i], way));
    return sum;
}

Body_s Body_s::DrawnOut(int end, double by) const {
    Body_s drawn = *this;
    // Half of the length goes to the middle and half to the half length, so the other end stays
    // where it is: by 100 at end 1, the middle moves 50 along the bar and the half length grows by
    // 50.
    drawn.middle += axes[0] * (end ? by / 2 : -by / 2);
    drawn.half[0] += by / 2;
    return drawn;
}

Body_s bodyOf(const Bar_s& bar) {
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    const auto [height, width] = profileSizeOf(bar);
    const Vector_c along = geometry::Normalised(bar.b - bar.a), beside = part && isMoved(*part) ? Vector_c() : bar.toMiddle;
    return {(bar.a + bar.b) / 2 + beside,
            {along, geometry::Cross(bar.up, along), bar.up},
            {geometry::Distance(bar.a, bar.b) / 2, width / 2, height / 2}};
}

double gapBetween(const Body_s& s, const Body_s& t) {
    const Vector_c between = t.middle - s.middle;
    // The greatest gap over the three axes of each box and their nine cross products. Below 0 the
    // boxes overlap in each direction. Boxes that are apart cornerwise get less than their true
    // distance: two cubes with halves of 50, shifted by 200 in x and in y, give 100 and not 141.
    double gap = -1e300;
    const auto look = [&](const Vector_c& way) {
        const double length = geometry::Length(way);
        constexpr double parallel = 1e-3;
        // Parallel axes have a cross product of nearly no length, which gives no direction to
        // divide by. The boxes' own axes cover that case.
        if (length < parallel) return;
        const Vector_c unit = way / length;
        gap = std::max(gap, std::abs(Dot(between, unit)) - s.HalfAlong(unit) - t.HalfAlong(unit));
    };
    for (size_t i = 0; i < 3; ++i) {
        look(s.axes[i]);
        look(t.axes[i]);
        for (size_t j = 0; j < 3; ++j) look(geometry::Cross(s.axes[i], t.axes[j]));
    }
    return gap;
}

// What the reach has beyond half the larger side of the profile: a reach of 250 on a profile of
// 200 by 100 leaves 150. A smaller reach gives 0, never less.
double allowanceOf(const Bar_s& bar) { return std::max(0.0, bar.reach - std::ranges::max(profileSizeOf(bar)) / 2); }

}  // namespace analysis

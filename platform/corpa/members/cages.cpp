/*
 * Finds the uprights that touch a hoop of flat bar, and tells whether a strap ends at such a hoop.
 * BarsAtHoop checks the shape of the hoop, then goes along its legs and measures the gap to thin
 * uprights nearby. EndsAtHoop asks the other way round: it tries the parts near the strap's end as
 * hoops and looks for the strap in what they give.
 */
#include "corpa/members/cages.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double Widest = 100;  // of all flats there

bool isFlatOfCage(int id, const PartAxes_s& bar) { return TypeOfProfile(id) == FlatProfile && std::max(bar.height, bar.width) <= Widest; }

}  // namespace

std::vector<std::pair<int, Vector_c>> BarsAtHoop(int hoop) {
    constexpr double root = 3.1, sunk = 8, level = 0.01;  // a weld bridges the first
    constexpr size_t fewestCorners = 5;
    const db_part_s* const part = read<db_part_s>(hoop);
    const Bar_c bar(part && isPolybeam(*part) ? hoop : 0);
    if (!bar || !isFlatOfCage(hoop, bar.Chord())) return {};
    const PartAxes_s& axes = bar.Chord();
    const Vector_c across = axes.height > axes.width ? axes.frame.y : axes.frame.z;
    const std::vector<Vector_c> line = bar.Line();
    if (std::abs(across.z) < 1 - level || line.size() < fewestCorners) return {};
    const double half = std::min(axes.height, axes.width) / 2, wide = std::max(axes.height, axes.width) / 2;
    std::vector<std::pair<int, Vector_c>> found;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c &a = line[i - 1], x = geometry::Normalised(line[i] - a), out = geometry::Cross(x, across);
        // One leg out of level rejects the whole part, whatever earlier legs have found.
        if (std::abs(x.z) > level) return {};
        geometry::Extrema_c around;
        around.Add(a);
        around.Add(line[i]);
        around.Grow(half + Widest);
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            PartAxes_s upright;
            if (id == hoop || !IsBar(id, upright) || !IsColumn(upright) || std::max(upright.height, upright.width) > Widest) continue;
            const Vector_c off = upright.frame.start - a, &up = upright.frame.x;
            // The gap is between faces, not axes: for a flat 8 thick, a stile 60 deep and axes 36
            // apart it is 36 - 4 - 30 = 2, and a weld bridges that. With axes 38 apart it is 4,
            // too wide.
            const double along = Dot(off, x), apart = std::abs(Dot(off, out)) - half - HalfDepth(upright, out),
                         high = (a.z - upright.frame.start.z) / up.z;
            const bool isThere =
                along > 0 && along < Distance(a, line[i]) && high > -wide && high < Distance(upright.frame.start, upright.frame.end) + wide;
            // An upright that touches two legs at a corner can be listed twice.
            if (isThere && apart < root && apart > -sunk) found.emplace_back(id, a + x * along);
        }
    }
    return found;
}

bool EndsAtHoop(int strap, const PartAxes_s& own, const Vector_c& end) {
    if (!IsColumn(own) || !isFlatOfCage(strap, own)) return false;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(EndGap);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        return id != strap && std::ranges::count(BarsAtHoop(id), strap, [](const auto& one) { return one.first; }) > 0;
    });
}

}  // namespace model::objects

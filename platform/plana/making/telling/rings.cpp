// Parts that stand round a tube.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/making.h"
#include "plana/making/ring.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

// Parts that stand round a tube at all angles are set from its end: the first one by its distance from the axis, each by the angle to
// the one before it.
void Gatherer_c::GatherRings() {
    const Vector_c length = directionOf(FirstView(), X);
    int endView = 0;
    for (const int id : all().GetViews()) {
        const drView_s* other = state().current->ViewById(id);
        const bool isOfIt = other && other->part_id == view.part_id && other->view_type != GR_V_3D && !cutsOut(*other);
        if (isOfIt && !endView && std::abs(geometry::TransformDirection(systemOf(other->system).toLocal, length).z) > 0.9999) endView = id;
    }
    for (const std::vector<int>& ring : endView ? ringsOf(parts) : std::vector<std::vector<int>>()) {
        turned.insert(ring.begin(), ring.end());
        if (endView == view.id) GatherRing(ring);
    }
}

void Gatherer_c::GatherRing(const std::vector<int>& ring) {
    const Feature_s axis{parts.front(), CENTRE, {(main.min.x + main.max.x) / 2, (main.min.y + main.max.y) / 2, 0}};
    std::vector<Feature_s> middles, corners;
    double reach = 0;
    for (const int part : ring) {
        middles.push_back({part, SPOKE, featureAt(part, SPOKE, view).value_or(axis.point)});
        for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
            if (const auto corner = featureAt(part, word, view)) {
                reach = std::max(reach, geometry::Distance(*corner, axis.point));
                if (part == ring.front()) corners.push_back({part, word, *corner});
            }
    }
    const Vector_c out = geometry::Normalised(middles.front().point - axis.point), aside{-out.y, out.x, 0};
    constexpr double beyond = 6;  // on paper
    angleLine = std::max(reach / view.scale, angleLine) + beyond;
    const auto angleOf = [&](const Feature_s& f) {
        return std::lround(std::atan2(f.point.y - axis.point.y, f.point.x - axis.point.x) * 1000);
    };
    const auto add = [&](const Feature_s& a, const Feature_s& b) {  // once: the next turn of a stair stands over the last one
        if (angleOf(a) == angleOf(b) || !angles.emplace(angleOf(a), angleOf(b)).second) return;
        const bool isLeftTurn = geometry::Cross(a.point - axis.point, b.point - axis.point).z > 0;
        skewed.push_back({{isLeftTurn ? a : b, isLeftTurn ? b : a, axis}, {}, {}, angleLine, true});
    };
    for (size_t i = 1; i < middles.size(); ++i) add(middles[i - 1], middles[i]);
    angleLine += beyond;
    const auto isSquare = [&](const Feature_s& f) {
        return std::min(std::abs(f.point.x - axis.point.x), std::abs(f.point.y - axis.point.y)) < 1;
    };
    if (std::ranges::none_of(middles, isSquare))  // else one sees how they stand
        add({parts.front(), 0, axis.point + Vector_c{out.x < 0 ? -reach : reach, 0, 0}}, middles.front());
    if (corners.empty()) return;
    const auto [near, far] = std::ranges::minmax(corners, {}, [&](const Feature_s& f) { return Dot(f.point, out); });
    const auto [right, left] = std::ranges::minmax(corners, {}, [&](const Feature_s& f) { return Dot(f.point, aside); });
    AddSkewed({{axis, OnOutline(near, out), OnOutline(far, out)}, out});
    AddSkewed({{OnOutline(right, aside), axis, OnOutline(left, aside)}, aside, out, 4 * beyond});  // outside of the angles
}

// Where the plate has no corner in this one of its box, the nearest that lies as far along the way.
Feature_s Gatherer_c::OnOutline(const Feature_s& ofBox, const Vector_c& along) const {
    std::vector<Feature_s> outline = featuresOf(ofBox.object, view);
    std::erase_if(outline,
                  [&](const Feature_s& f) { return f.word < FIRST_CUT_CORNER || std::abs(Dot(f.point - ofBox.point, along)) > same; });
    const auto away = [&](const Feature_s& f) { return geometry::Distance(f.point, ofBox.point); };
    const auto nearest = std::ranges::min_element(outline, {}, away);
    return nearest == outline.end() || away(*nearest) < same ? ofBox : *nearest;
}

}  // namespace drawings

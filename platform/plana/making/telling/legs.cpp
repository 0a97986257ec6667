// Legs of bent parts.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "plana/making/axis.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"

namespace drawings {

// The last leg of a bent beam, where another one reaches further: what the whole part measures doesn't tell it.
void Gatherer_c::GatherShortLegs(int part, const Cut_s& bend, std::vector<Chain_s>& legs) const {
    const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
    // Half the thinner side: a plate of 300 by 10 gives 5, by which its kinks may lie off the end
    // and still belong to the same leg.
    const double outside = state().modelLibrary->IsPlate(part) ? std::min(size.height, size.width) / 2 : 0;  // kinks of folded plates
    for (const Feature_s& end : legEndsOf(part, view.system))
        for (const auto& [along, across] : {std::pair(X, Y), std::pair(Y, X)}) {
            const auto away = [&end](const Feature_s& kink, Axis_t axis) { return std::abs(kink.point.*axis - end.point.*axis); };
            const double at = end.point.*along;
            // An end that lies at the outline of the main part is told by the overall size
            // already.
            if (std::min(at - main.min.*along, main.max.*along - at) < outside + same) continue;
            const auto isOnLeg = [&](const Feature_s& kink) {
                // On the same leg means level with the end across, but clearly away from it along
                // the leg.
                return away(kink, across) < outside + same && away(kink, along) > outside + same;
            };
            std::vector<Feature_s> kinks;
            std::ranges::copy_if(bend.corners, std::back_inserter(kinks), isOnLeg);
            if (kinks.empty()) continue;
            // The nearest kink is where this leg begins; a farther one would measure past the
            // bend.
            const Feature_s kink = *std::ranges::min_element(kinks, {}, [&](const Feature_s& f) { return away(f, along); });
            const bool isLow = end.point.*across < (main.min.*across + main.max.*across) / 2;
            legs.push_back({.kind = Chain_s::OfOne, .axis = along, .points = {kink, end}, .below = isLow, .inside = true, .ofSize = true});
        }
}

bool Gatherer_c::IsOfLeg() const {
    // The beam must reach more than 1 beyond the view along x, or the view would show it whole.
    // Concrete that the view cuts rules this out.
    return section.empty() && isSection(view) && state().modelLibrary->IsPolybeam(parts.front()) &&
           (main.min.x < view.box.min.x - 1 || main.max.x > view.box.max.x + 1);
}

std::vector<Feature_s> Gatherer_c::EndsOfLeg() const {
    std::vector<Feature_s> ends;
    // An end of the beam counts if it lies within the view, give or take 1.
    if (main.min.x > view.box.min.x - 1) ends.push_back(cornerOf(parts.front(), main, false, true));
    if (main.max.x < view.box.max.x + 1) ends.push_back(cornerOf(parts.front(), main, true, true));
    // Bends are looked up only if neither sawn end is in view, and the first corner found strictly
    // inside it is enough, since ends is then no longer empty.
    for (const Cut_s& cut : ends.empty() ? cutsOf(parts.front(), view.system) : std::vector<Cut_s>())
        for (const Feature_s& corner : cut.corners)
            if (ends.empty() && cut.name == "bend" && corner.point.x > view.box.min.x && corner.point.x < view.box.max.x)
                ends.push_back(corner);
    return ends;
}

}  // namespace drawings

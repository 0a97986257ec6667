// Cuts, openings, notches and tapers of the main part and of what is cast with it, and joints between its pours.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"

using geometry::Extrema_c;

namespace drawings {

void Gatherer_c::GatherCuts() {
    Chain_s upper{.kind = Chain_s::Gathered, .axis = X}, lower{.kind = Chain_s::Gathered, .axis = X, .below = true};
    std::vector<Chain_s> shortLegs;
    const bool isToldFlat = hasFlatPattern(view), withRoundOnes = !isTurnedOff("QZ_CREATE_ROUND_HOLE_DIMENSIONS");
    std::vector<Feature_s> ofCuts;
    std::map<int, bool> isCutLow;
    const auto cutOf = [](const Feature_s& corner) { return corner.word / cornersOfACut; };
    for (const int part : parts) {
        if (part != parts.front() && !IsCastWithMain(part)) continue;
        std::map<int, std::vector<Cut_s>> seenIn;  // by view
        for (const Cut_s& cut : cutsOf(part, view.system)) {
            Occupy(cut.box);
            if (cut.name != "bend" && isToldFlat) continue;
            if (IsRound(cut) && (!withRoundOnes || cut.name == "s")) continue;  // a round plate is told by its diameter
            int most = 0;                                                       // faces that one of the views sees edge-on
            const bool here = isBestView(view, [&](const drView_s& other) {
                const auto [cuts, isNew] = seenIn.try_emplace(other.id);
                if (isNew) cuts->second = cutsOf(part, other.system);
                for (const Cut_s& seen : cuts->second)
                    if (seen.name == cut.name) {
                        const int clearness = seen.openings.empty() ? seen.edgeOn : seen.LooksThrough();
                        most = std::max(most, clearness);
                        return scoreIn(other, seen.box, clearness);
                    }
                return unseen;
            });
            const bool hasOwnBends = cut.name == "bend" && !isBentIn(part, view.system);  // of a part that is bent in space
            if (!here && !hasOwnBends && (most || !IsFirstToShowDepth())) continue;  // an end that is skewed both ways needs both views
            if (!cut.corners.empty())
                isCutLow[cutOf(cut.corners.front())] = cut.box.max.y < main.max.y - same && cut.box.min.y < main.min.y + same;
            if (!cut.openings.empty()) {
                TellOpenings(cut, upper, lower);
                continue;
            }
            const bool isSkewedEnd = IsSkewedEnd(cut);
            if (isSkewedEnd && IsSeenAlongMain()) continue;
            for (const Feature_s& corner : Telling(cut, X)) {
                const bool isCast = part == parts.front() && state().modelLibrary->IsConcrete(part);
                if (cut.name != "s") {
                    ofCuts.push_back(corner);
                    continue;
                }
                const bool isLow = isCast ? isOnLowerSide(part, view.system, corner.point) : corner.point.y < (main.min.y + main.max.y) / 2;
                (isLow ? lower : upper).points.push_back(corner);
            }
            Chain_s across{Chain_s::OfOne, Y, Telling(cut, Y)};
            across.beyond = cut.name == "bend";                                                             // angles stand there
            if (const Stair_s stair = cut.name == "s" ? StairOf(part) : Stair_s(); !stair.slope.empty()) {  // risers, and its waist
                Chain_s soffit = across;
                const auto isLow = [&](const Feature_s& f) { return isOnLowerSide(part, view.system, f.point); };
                std::erase_if(across.points, isLow);
                std::erase_if(soffit.points, std::not_fn(isLow));
                const Vector_c along = geometry::Normalised(stair.slope[1].point - stair.slope[0].point);
                if (!stair.inner.empty())
                    AddSkewed({{stair.slope[0], stair.inner[stair.inner.size() / 2]}, {-along.y, along.x, 0}, along, 0});
                else  // it is not equally thick all along
                    Add(soffit);
            }
            if (!isSkewedEnd) Add(across);
            if (cut.name == "bend") GatherShortLegs(part, cut, shortLegs);
        }
    }
    std::vector<Feature_s> makers = ofCuts;  // where an opening runs into another one its side is told with its own
    tieToMakers(makers, view, {1, 0, 0});
    for (size_t i = 0; i < ofCuts.size(); ++i) {
        const auto maker = isCutLow.find(cutOf(makers[i]));
        const bool isLow = maker != isCutLow.end() ? maker->second : isCutLow[cutOf(ofCuts[i])];
        (isLow ? lower : upper).points.push_back(maker != isCutLow.end() ? makers[i] : ofCuts[i]);
    }
    for (Chain_s* chain : {&upper, &lower}) {
        std::set<int> cuts;
        for (const Feature_s& corner : chain->points) cuts.insert(corner.word / 1000);
        if (const int count = int(cuts.size()); areCutsAlike(settings, count)) chain->alike = {ALIKE_CUTS, count, {parts.front()}, {}};
        chain->side = settings.part_prefered_side;
        Add(*chain);
    }
    chains.insert(chains.end(), shortLegs.begin(), shortLegs.end());  // last: the others would leave out the corners that these tell
}

// Both ways, so that no view shows it as a line. Its corners lie on the faces of the bar, or on their roundings.
bool Gatherer_c::IsSkewedEnd(const Cut_s& cut) const {
    const auto isAcross = [&](Axis_t axis) {
        return cut.box.min.*axis < main.min.*axis + same && cut.box.max.*axis > main.max.*axis - same;
    };
    return !cut.edgeOn && cut.name != "s" && !state().modelLibrary->IsConcrete(parts.front()) && isAcross(Y) &&
           isAcross(IsSeenAlongMain() ? X : &Vector_c::z);
}

// Who marks them out turns the tube over between them: above it stands where the one in front lies, below it the one behind.
void Gatherer_c::TellOpenings(const Cut_s& cut, Chain_s& upper, Chain_s& lower) {
    const auto isAt = [](double place, double low, double high) { return std::min(std::abs(place - low), std::abs(place - high)) < same; };
    const Extrema_c& first = cut.openings.front();
    for (const Extrema_c& opening : cut.openings) {
        const bool isFirst = &opening == &first;
        std::vector<Feature_s> corners = cut.corners;
        std::erase_if(corners, [&](const Feature_s& f) {
            return !isAt(f.point.x, opening.min.x, opening.max.x) || !isAt(f.point.y, opening.min.y, opening.max.y);
        });
        std::ranges::copy(corners, std::back_inserter((isFirst ? upper : lower).points));
        const bool isLevel = isAt(opening.min.y, first.min.y, first.min.y) && isAt(opening.max.y, first.max.y, first.max.y);
        if (isFirst || !isLevel) Add({.kind = Chain_s::OfOne, .axis = Y, .points = corners, .below = !isFirst});
    }
}

// A notch whose places across the part another cut tells with its own needs no line for them.
void Gatherer_c::LeaveOutContained() {
    const auto placesOf = [](const Chain_s& chain) {
        std::set<std::pair<int, long>> places;
        for (const Feature_s& f : chain.points) places.emplace(f.object, std::lround(f.point.*chain.axis / same));
        return places;
    };
    const auto isTold = [&](const Chain_s& chain, const Chain_s& by) {
        const auto own = placesOf(chain), others = placesOf(by);
        return chain.axis == by.axis && by.kind == Chain_s::OfOne && !by.beyond && others.size() > own.size() &&
               std::ranges::includes(others, own);
    };
    std::erase_if(chains, [&, all = chains](const Chain_s& chain) {
        return chain.kind == Chain_s::OfOne && std::ranges::any_of(all, [&](const Chain_s& by) { return isTold(chain, by); });
    });
}

// Notches of a profile above one another, at the same end, share the line that tells how deep they are.
void Gatherer_c::JoinNotches() {
    if (state().modelLibrary->IsContourPlate(parts.front())) return;
    const auto reach = [](const Chain_s& chain) {
        const auto [first, last] = std::ranges::minmax(chain.points, {}, [](const Feature_s& f) { return f.point.x; });
        return std::pair(first.point.x, last.point.x);
    };
    std::vector<Chain_s> joined;
    for (const Chain_s& chain : chains) {
        const auto isAbove = [&](const Chain_s& other) {
            const auto [from, to] = reach(chain);
            const auto [otherFrom, otherTo] = reach(other);
            const bool isAtSameEnd = std::max(from, otherFrom) < main.min.x + same || std::min(to, otherTo) > main.max.x - same;
            return isAtSameEnd && chain.kind == Chain_s::OfOne && other.kind == Chain_s::OfOne && chain.axis == Y && other.axis == Y &&
                   !chain.beyond && !other.beyond && chain.points.front().object == other.points.front().object;
        };
        if (const auto other = std::ranges::find_if(joined, isAbove); other != joined.end())
            other->points.insert(other->points.end(), chain.points.begin(), chain.points.end());
        else
            joined.push_back(chain);
    }
    chains = joined;
}

void Gatherer_c::GatherTaper() {
    const auto taper = taperOf(parts.front(), view.system);
    const bool here = taper && isBestView(view, [&](const drView_s& other) {
                          const auto seen = taperOf(parts.front(), other.system);
                          return seen && seen->name == taper->name ? scoreIn(other, seen->box, seen->edgeOn) : unseen;
                      });
    if (!here) return;
    for (const Axis_t axis : {X, Y}) Add({Chain_s::OfOne, axis, taper->corners});
}

// At the edge of the box there is no steel below or above these: the workshop measures them from the axis.
void Gatherer_c::SetByAxis(Chain_s& across) const {
    const Vector_c at = across.points.front().point;
    const auto height = taperOf(parts.front(), view.system) ? heightAt(parts.front(), view.system, at.x) : std::nullopt;
    const double middle = (main.min.y + main.max.y) / 2;
    const auto isOnAxis = [middle](const Feature_s& f) { return std::abs(f.point.y - middle) < same; };
    if (!height || height->first < main.min.y + 1 || std::abs(height->first + height->second - 2 * middle) > 2 * same ||
        std::ranges::all_of(across.points, isOnAxis))
        return;
    across.points.push_back({parts.front(), MIDDLE_LINE, {at.x, middle, 0}});
    across.inside = true;
}

void Gatherer_c::GatherJoints() {
    for (const Axis_t axis : {X, Y}) {
        Chain_s joints{.axis = axis};
        for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
            const auto* const joint = state().current->store.Get<drPart_s>(id);
            Extrema_c box;
            if (!joint || joint->kind != GR_K_POUR_BREAK || !extentIn(view, joint->model, box)) continue;
            const Vector_c size = box.max - box.min;
            if (size.*axis < same && size.*(axis == X ? Y : X) > same)
                std::ranges::copy(featuresOf(joint->model, view), std::back_inserter(joints.points));
        }
        if (IsFirstToShow(axis)) Add(joints);
    }
}

}  // namespace drawings

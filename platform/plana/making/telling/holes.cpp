// Holes and studs.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/making.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

namespace {

// Decides for each group of holes or studs in the view whether it is measured along the main part,
// across it, both or not at all. A setting becomes bits, and GatherHoles strikes out those that
// this view would show foreshortened or that another view tells better. What survives goes into
// shared lines, lines of its own, or a line along an arc, and so into the chains.
// LeaveMainBetweenHoles works on chains that are already there, so it has to come after the
// gathering.
int waysOf(int setting) { return setting == 0 ? 0 : setting == 2 ? Along : setting == 3 ? Across : Along | Across; }

}  // namespace

void Gatherer_c::GatherHoles() {
    Chain_s along{.kind = Chain_s::Gathered,
                  .axis = X,
                  .side = settings.screw_prefered_side,
                  .inside = !settings.main_part_screw_pos,
                  .ofHoles = true};
    Chain_s extreme{.kind = Chain_s::Overall, .axis = X, .side = settings.screw_prefered_side, .inside = true, .ofHoles = true};
    const std::vector<Holes_s> drilled = holesAndStudsIn(view);
    std::vector<int> bolts;
    std::vector<Feature_s> onArc;
    std::vector<Chain_s> onTube;
    // The numbers of all groups are needed before the loop, as findAlike compares them to set up
    // the shared lines.
    for (const Holes_s& holes : drilled) bolts.push_back(holes.bolts);
    Lines_c lines(along, findAlike(settings, bolts, view.world));
    const std::set<int> ofMain = BoltsInMain();
    for (const Holes_s& holes : drilled) {
        Occupy(holes.box);
        const bool inMain = ofMain.contains(holes.bolts);
        int ways = waysOf(inMain ? settings.screw_main_internal : settings.screw_sec_internal);
        if (const auto up = inMain && ways ? AxisOfArc() : std::nullopt; up && std::abs(Dot(holes.axis, *up)) < askew) {
            // The arc is seen as an arc here: its holes are kept for GatherAlongArc and get
            // neither straight lines nor a place in the extreme one.
            if (std::abs(up->z) > square) {
                std::ranges::copy(holes.centres, std::back_inserter(onArc));
                continue;
            }
            ways &= std::abs(up->x) > square ? Along : Across;  // the other one would be foreshortened
        }
        // Holes in concrete that no view faces are told by views from aside, one direction at a
        // time, so either bit may go to another view.
        const bool isFromSides = inMain && state().modelLibrary->IsConcrete(parts.front()) && !IsFacedInAnyView(holes.bolts);
        if (isFromSides) ways &= (IsToldAcross(holes, X) ? Along : 0) | (IsToldAcross(holes, Y) ? Across : 0);
        const bool isOnTube = !inMain && IsAskewOnTube(holes.axis);  // by three distances each: they tell how the plate stands, too
        if (isOnTube) ways &= (IsClearest(holes.bolts, X) ? Along : 0) | (IsClearest(holes.bolts, Y) ? Across : 0);
        // The first two kinds have had their view chosen for each direction above; asking for one
        // best view of the group would strike them out again.
        if (!ways || !(isFromSides || isOnTube || isBestViewOfHoles(view, holes.bolts))) continue;
        const bool isAskew = !inMain && !isOnTube && holes.facing > 0.5 && holes.facing < square;  // the view from its edge tells the rest
        // With an axis of (0, 0.6, 0.8) distances along x are true, while those along y shrink to
        // 0.8 of their length: only Along stays.
        if (isAskew) ways &= (std::abs(holes.axis.x) < askew ? Along : 0) | (std::abs(holes.axis.y) < askew ? Across : 0);
        std::vector<Feature_s> centres = holes.centres;
        const int how = inMain ? settings.MainSkewedBoltGroupDim : settings.SecSkewedBoltGroupDim;
        // A single hole has no direction: the zero vector fails the test below, and the hole is
        // told by the ordinary lines.
        const Vector_c own = centres.size() > 1 ? geometry::Normalised(centres[1].point - centres[0].point) : Vector_c{};
        if (how && !isAskew && !isOnTube && std::min(std::abs(own.x), std::abs(own.y)) > 0.002) {
            AddSkewed({centres, own});
            AddSkewed({centres, {-own.y, own.x, 0}});
            // One hole is enough to place the group, as the two skewed lines tell the others. With
            // other values of the setting all centres stay in the straight lines, too.
            if (how == 1) centres.resize(1);
        }
        if (ways & Along && boolOption("QZ_DIMENSION_ALL_BOLT_GROUPS_SEPARATELY")) {
            Chain_s own = along;
            own.kind = Chain_s::OfOne;
            own.points = centres;
            Add(own);
        } else if (ways & Along && isOnTube) {
            PutClear({.axis = X, .points = centres, .side = SideOf(holes.box), .ofHoles = true}, onTube);
        } else if (ways & Along) {
            // The count is that of the whole group, even if centres was cut to one hole above.
            lines.Put(holes.bolts, centres, int(holes.centres.size()));
        }
        if (ways & Across) {
            Chain_s across = along;
            across.kind = Chain_s::OfOne;
            across.axis = Y;
            across.points = centres;
            // Whatever the setting has already put inside stays there; a centred group joins it
            // unless pos_cent_screw is set.
            across.inside |= !settings.pos_cent_screw && IsCentred(holes.box);
            if (inMain && !across.inside) SetByAxis(across);
            Add(across);
        }
        // Groups skipped further up never get here, and a skewed one may bring just its first
        // hole.
        if (settings.extreme_bolts == 2 || (settings.extreme_bolts == 1 && inMain))
            extreme.points.insert(extreme.points.end(), centres.begin(), centres.end());
    }
    if (!onArc.empty()) GatherAlongArc(onArc);
    for (const Chain_s& line : onTube) Add(line);
    for (Chain_s line : lines.All()) {
        line.inside |= IsOfLeg();
        // Add may leave the number of chains as it was; back() would then be somebody else's line,
        // and the ends of the leg would go there.
        const size_t known = chains.size();
        Add(line);
        if (IsOfLeg() && chains.size() > known) std::ranges::copy(EndsOfLeg(), std::back_inserter(chains.back().points));
    }
    if (extreme.points.size() < 2) return;
    // For a range minmax returns copies, so the points can be overwritten by the two. From holes
    // at 50, 300 and 850 those at 50 and 850 remain.
    const auto [first, last] = std::ranges::minmax(extreme.points, {}, [](const Feature_s& f) { return f.point.x; });
    extreme.points = {first, last};
    if (settings.bolts_to_work_points) std::ranges::copy(WorkPoints(), std::back_inserter(extreme.points));
    chains.push_back(extreme);
}

// As those for the dowels in a corbel: each view from aside tells how far they lie across it.
bool Gatherer_c::IsFacedInAnyView(int bolts) const {
    constexpr double slantwise = 0.5;
    return std::ranges::any_of(all().GetViews(), [&](int id) {
        const drView_s* other = state().current->ViewById(id);
        if (!other || other->part_id != view.part_id || other->view_type == GR_V_3D) return false;
        const std::vector<Holes_s> seen = holesAndStudsIn(*other);
        const auto holes = std::ranges::find(seen, bolts, &Holes_s::bolts);
        // A score of 0 is enough here: what matters is that the view isn't ruled out, not how good
        // it is.
        return holes != seen.end() && holes->facing > slantwise && scoreIn(*other, holes->box, 0) != unseen;
    });
}

// Of the views that tell places along this axis, and rather where it doesn't lie before or behind another group
bool Gatherer_c::IsClearest(int bolts, Axis_t axis) const {
    // Taken in the model, since the same axis of another view may point elsewhere.
    const Vector_c direction = directionOf(view, axis);
    const auto isAlone = [bolts](const drView_s& other) {
        const std::vector<Holes_s> shown = holesAndStudsIn(other);
        const auto own = std::ranges::find(shown, bolts, &Holes_s::bolts);
        if (own == shown.end()) return false;
        Extrema_c along = own->box;  // the line of sight
        // Stretched in depth, so that a group far before or behind counts as overlapping, too.
        along.min.z = -1e9;
        along.max.z = 1e9;
        return std::ranges::none_of(shown, [&](const Holes_s& holes) { return holes.bolts != bolts && holes.box.Overlaps(along); });
    };
    return isBestView(view, [&](const drView_s& other) {
        // Outweighs ordinary scores: a view with 500 where the group is alone beats one with 9000
        // where it isn't. An unseen one gets no bonus and stays out.
        constexpr double first = 1e12;
        const double score = shows(other, direction) ? scoreOfHoles(other, bolts) : unseen;
        return score == unseen ? unseen : score + first * isAlone(other);
    });
}

bool Gatherer_c::IsToldAcross(const Holes_s& holes, Axis_t axis) const {
    const Vector_c direction = directionOf(view, axis);
    // Views that qualify all score 0, so none is preferred for its size; isBestView settles the
    // tie.
    return std::abs(holes.axis.*axis) < askew &&
           isBestView(view, [&](const drView_s& other) { return shows(other, direction) && !cutsOut(other) ? 0 : unseen; });
}

std::set<int> Gatherer_c::BoltsInMain() const {
    const bool isCast = state().modelLibrary->IsConcrete(parts.front());
    std::set<int> bolts;
    // Other parts count only if they and the main part are concrete. The set holds a group that
    // joins two of them once.
    for (const int part : parts)
        if (part == parts.front() || (isCast && state().modelLibrary->IsConcrete(part)))
            std::ranges::copy(state().modelLibrary->GetBolts(part), std::inserter(bolts, bolts.end()));
    return bolts;
}

// The sums are twice the middles, hence twice the tolerance: on a main part from 0 to 200, a box
// from 60 to 140 is centred, one from 60 to 140.2 isn't.
bool Gatherer_c::IsCentred(const Extrema_c& box) const { return std::abs(box.min.y + box.max.y - main.min.y - main.max.y) < 2 * same; }

// Holes of an end plate, alike on both sides of the main part: how far they are apart is what the other side must fit.
void Gatherer_c::LeaveMainBetweenHoles() {
    const Vector_c sight = geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1});
    // Only a view along the length of the main part, within about 0.8 degrees, shows the end plate
    // from the front.
    if (std::abs(Dot(sight, directionOf(FirstView(), X))) < 0.9999) return;
    for (Chain_s& chain : chains) {
        if (!chain.ofHoles || chain.inside) continue;
        const auto at = [axis = chain.axis](const Feature_s& f) { return f.point.*axis; };
        const auto [first, last] = std::ranges::minmax(chain.points, {}, at);
        const double before = main.min.*chain.axis - at(first), behind = at(last) - main.max.*chain.axis;
        // With the main part from -100 to 100 and holes at -140 and 140 both overhangs are 40, and
        // the line goes inside. Holes within the outline have a negative overhang and keep it
        // outside.
        chain.inside = before > same && std::abs(before - behind) < same &&
                       std::ranges::all_of(chain.points, [&](const Feature_s& f) { return IsInCentredPlate(f.object, chain.axis); });
    }
}

bool Gatherer_c::IsInCentredPlate(int bolts, Axis_t axis) const {
    return std::ranges::all_of(state().modelLibrary->GetConnection(bolts).parts, [&](int part) {
        Extrema_c own;
        // Only a part of this view that is seen and lies off centre refuses; those of other views,
        // or without an extent, don't matter.
        return !std::ranges::count(parts, part) || !extentIn(view.system, part, own) ||
               std::abs(own.min.*axis + own.max.*axis - main.min.*axis - main.max.*axis) < 2 * same;
    });
}

}  // namespace drawings

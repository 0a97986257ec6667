// Where plates and other secondary parts stand on the main one.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/climbing.h"
#include "plana/making/making.h"
#include "plana/making/ring.h"
#include "plana/making/settings.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

// Decides how each part fixed to the main one, parts.front(), is set out in this view, and adds
// the chains for it. GatherSecondaries goes through the parts one by one; the tests further down
// sort out those that are askew, at an end, held between others or told better elsewhere. What is
// left gets a chain per axis, which goes to Add at once or is first collected with its like in
// Lines_c or in lists of layers, added after the loop. `turned` must be filled by GatherRings
// before this, and `stiles` is filled here for use by GatherOverall.
static long CountEqual(int part, const std::vector<int>& others) {  // itself among them
    const std::string mark = all().GetPositionText(part, 2);
    return std::ranges::count_if(others,
                                 [&](int other) { return other == part || (!mark.empty() && all().GetPositionText(other, 2) == mark); });
}

// A corbel has no drawing of its own: the mould is built from that of the cast unit.
bool Gatherer_c::IsCastWithMain(int part) const {
    return state().modelLibrary->IsConcrete(parts.front()) && state().modelLibrary->IsConcrete(part) && IsPositionWanted(part);
}

// A plate is set by one face and by its edges: along the main part in the first view, across it where it shows most of itself.
void Gatherer_c::GatherSecondaries() {
    // Lengthwise means along the first view's X in whichever view is being made, so all views
    // agree on it.
    const Vector_c length = directionOf(FirstView(), X);
    Chain_s along{.kind = Chain_s::Gathered, .axis = X, .below = true, .side = settings.part_prefered_side};
    along.backwards = settings.position_from == 1;
    const std::vector<int> others(parts.begin() + 1, parts.end());
    const std::set<int> climbing = climbingAmong(parts, FirstView().system);
    // Found before the loop, since the count of equal bars below needs the full list.
    stiles = BarsBeside();
    std::vector<Chain_s> sizes;
    // Columns need the second option as well as the first. Lengthwise, the leading edge then
    // overrides PartPositionTo.
    const bool isToLeadingEdge =
        boolOption("QZ_PART_POSITION_TO_LEADING_EDGE") &&
        (!state().modelLibrary->IsColumn(parts.front()) || boolOption("QZ_PART_POSITION_TO_LEADING_EDGE_IN_COLUMNS_ALSO"));
    Lines_c lines(along, findAlike(settings, others, view.world));
    std::vector<Layers_s> layers, infill[2];  // infill: below and above a post
    std::vector<Chain_s> onTube;
    for (const int part : others) {
        Extrema_c own;
        if (!extentIn(view.system, part, own)) continue;
        // Comes before the test for wanted positions, so parts that get no dimension are taken
        // into account too.
        Occupy(own);
        if (!IsPositionWanted(part)) continue;
        // A part without a normal gets the zero vector, for which isEdgeAskew stays false.
        const Vector_c size = own.max - own.min, normal = normalOf(part, view.system).value_or(Vector_c{});
        const bool isTurned = turned.contains(part);  // its angle is told
        // Seen from its edge, with the normal along neither axis: (0.5, 0.87, 0) is such a slant,
        // (1, 0, 0) is square.
        const bool isEdgeAskew = !isTurned && std::abs(normal.z) < askew && std::min(std::abs(normal.x), std::abs(normal.y)) > askew;
        // A slanted part that reaches the end still doesn't count as an end plate if it stands on
        // the side of the main part or belongs to a flight of equal ones.
        const bool isAtEnd = IsAtEnd(own) && !(isEdgeAskew && (StandsOnSide(own) || IsOneOfFlight(part, normal)));
        if (isEdgeAskew) GatherAskew(part, normal, isAtEnd);
        // In a view along the length a slanted part is finished here, so none of the lines for
        // square parts below are made for it.
        if (const bool isLengthwise = std::abs(Dot(directionOf(view, X), length)) > 0.9999; isLengthwise && isEdgeAskew && !isAtEnd) {
            if (IsSeenEdgeOn(part)) GatherTread(part, own, lines);
            continue;
        }
        if (IsBarAskew(part) && !isTurned) TellSlantOfBar(part);
        if (!isTurned && IsSeenAlongMain() && IsAskewOnTube(normal)) {
            TellAngleRoundTube(part);
            continue;
        }
        for (const Axis_t axis : {X, Y}) {
            const Vector_c direction = directionOf(view, axis);
            const bool lengthwise = std::abs(Dot(direction, length)) > 0.9999;
            const bool isOnTube = !isTurned && IsAskewOnTube(normal);
            if (isOnTube && !lengthwise && !state().modelLibrary->GetBolts(part).empty()) continue;  // its holes tell it
            const bool isToldAskew = isOnTube && lengthwise;                                         // no view tells more of it
            // A face that leans along this axis has no clear edge on it. With a normal of (0.6, 0,
            // 0.8) X is passed over and Y is still told.
            if (isEdgeAskew ? isAtEnd : !isToldAskew && std::abs(normal.z) > 0.5 && std::abs(normal.*axis) > askew) continue;
            if (isTurned && !lengthwise) continue;
            if (lengthwise && !isEdgeAskew && !isAtEnd && IsSetOutFromItsEdge(part)) continue;
            // Each direction is told in one view. Across the part, the view that shows the larger
            // face scores higher: a plate of 200 by 300 counts 6000, and its edge of 10 by 300
            // counts 300. Lengthwise, views that don't cut out all rate the same.
            const bool here = isBestView(view, [&](const drView_s& other) {
                Extrema_c seen;
                if (!shows(other, direction) || !extentIn(other.system, part, seen)) return unseen;
                if (isToldAskew) return scoreIn(other, seen, 100 * std::abs(normalOf(part, other.system)->z));  // as of its holes
                if (lengthwise) return cutsOut(other) ? unseen : 0;
                return scoreIn(other, seen, (seen.max.x - seen.min.x) * (seen.max.y - seen.min.y) / 10);
            });
            const bool isStep = climbing.contains(part);  // in the first view one line tells the heights of all
            // The heights of climbing parts are tied to the first view even if another scores
            // better, so that they stay together.
            if (!(isStep && axis == Y ? view.id == FirstView().id : here) ||
                (!lengthwise && settings.pos_sec == 1 && settings.sec_part_dim_dir == 1))
                continue;
            std::vector<Feature_s> points{cornerOf(part, own, false, false), cornerOf(part, own, axis == X, axis == Y)};
            // The least of the three sizes is the thickness: for 200 by 10 by 300 that is Y, and X
            // is not.
            const bool isThickness = size.*axis <= std::min({size.x, size.y, size.z}) + same;
            const bool isToldByMark = isThickness && !IsCastWithMain(part);
            // With PartPositionTo set the part is reduced to one point below, so its size gets a
            // line of its own while both edges are still at hand.
            if (settings.part_internal && settings.PartPositionTo && !isThickness) {
                Chain_s ownSize{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
                ownSize.inside = ownSize.ofSize = true;
                sizes.push_back(ownSize);
            }
            constexpr long row = 3;  // of which one figure tells all
            const bool isOfFrame = axis == Y && !lengthwise && IsBarBeside(part, own);
            if (axis == Y && !lengthwise && IsRung(part, own)) continue;
            enum Edge_e { FIRST = 1, MIDDLE = 2, LAST = 3 };
            const int to = lengthwise && isToLeadingEdge ? (along.backwards ? LAST : FIRST) : int(settings.PartPositionTo);
            // The first case that fits wins, and a fixed choice of edge goes before all others.
            // With none, both edges remain unless a later case narrows them. For a thickness the
            // outer face is kept: with the main part from 0 to 300, a plate from 300 to 310 is set
            // by 310 and one from -10 to 0 by -10.
            if (to == MIDDLE)
                points = {{part, CENTRE, (own.min + own.max) / 2}};
            else if (to)
                points = {points[to == FIRST ? 0 : 1]};
            else if ((isOfFrame || isThickness) && isRoundBar(part))
                points = {{part, CENTRE, (own.min + own.max) / 2}};
            else if (const auto heights = axis == Y && isThickness ? HeightsOfInclined(part, normal) : std::vector<Feature_s>();
                     !heights.empty())
                points = heights;
            else if (isToldByMark && !(isOfFrame && CountEqual(part, stiles) < row))
                points.erase(points.begin() + (own.min.*axis > main.max.*axis - same ? 0 : 1));
            else if (lengthwise == (axis == X) && IsBarAskew(part))  // a diagonal: by its line
                points = EndsOf(part);
            // Steps share one line of heights, where a second point for each would only add its
            // thickness.
            if (isStep && points.size() > 1) points.resize(1);
            Chain_s one{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
            one.inside = settings.pos_cent_part && axis == Y && IsCentred(own);
            // A bar beside a round post is measured to the middle line of the post. Setting
            // `inside` also keeps SetByAxis from handling the chain again.
            if (isOfFrame && isRoundBar(parts.front()) && !to) {
                one.points.push_back({parts.front(), MIDDLE_LINE, {points.front().point.x, (main.min.y + main.max.y) / 2, 0}});
                one.inside = true;
            }
            if (axis == Y && !one.inside) SetByAxis(one);
            if (axis == X && lengthwise && StandsBetween(part, own)) continue;
            // Chains that can share a line are held back: lengthwise ones in `lines`, cast layers
            // and infill in their lists. The rest go to Add at once. The index of `infill` is 0
            // below the main part and 1 above it.
            if (axis == X && isToldAskew && !to)
                PutClear({.axis = X, .points = points, .side = SideOf(own)}, onTube);
            else if (axis == X && lengthwise)
                lines.Put(part, points);
            else if (axis == Y && isThickness && !one.inside && IsCastWithMain(part))
                Put(one, own, layers);
            else if (isOfFrame)
                Put(one, own, infill[own.min.y > main.min.y]);
            else
                Add(one);
        }
    }
    for (const auto* found : {&infill[0], &infill[1], &layers})
        for (const Layers_s& some : *found) Add(some.chain);
    for (const auto& some : {lines.AllToWeld(), onTube})
        for (const Chain_s& line : some) Add(line);
    std::ranges::copy(sizes, std::back_inserter(chains));  // last: they run from the edges by which the parts are set
}

// A gusset that leans along the main part and across it, as for the brace of a sloping roof: no view shows it from its edge. It is set
// by the heights of its foot, at both ends, and of the corner that stands out furthest.
std::vector<Feature_s> Gatherer_c::HeightsOfInclined(int plate, const Vector_c& normal) const {
    constexpr double seen = 0.035;  // 2 degrees
    // An empty result sends the caller on to its next way of setting the plate. A lean in one
    // direction alone isn't enough.
    if (!state().modelLibrary->IsContourPlate(plate) || std::min(std::abs(normal.x), std::abs(normal.z)) < seen) return {};
    std::vector<Vector_c> outline;
    {
        // Corners are read in the system of the view while this scope lasts, so they can be
        // compared with the box of the main part and the features below.
        const geometry::SystemScope scope(systemOf(view.system));
        for (const db_corner_s& corner : state().modelLibrary->GetContour(plate)) outline.push_back(corner.p);
    }
    if (outline.size() < 3) return {};
    const double middle = (main.min.z + main.max.z) / 2;
    // After sorting by distance from the main part's middle plane, the first two corners are the
    // foot and the last is the one furthest out. Distances of 5, 5, 180 and 240 pick the two 5s
    // and the 240.
    std::ranges::stable_sort(outline, {}, [middle](const Vector_c& p) { return std::abs(p.z - middle); });
    const double thickness = model::GetProfileSize(model().Get<db_part_s>(plate)->profile).Thickness();
    std::vector<Feature_s> edges = featuresOf(plate, view), heights;
    std::erase_if(edges, [](const Feature_s& f) { return f.word < FIRST_CUT_CORNER; });
    for (const Vector_c& corner : {outline[0], outline[1], outline.back()}) {  // of its lower face
        const auto isOther = [&](const Feature_s& f) { return std::hypot(f.point.x - corner.x, f.point.y - corner.y) > thickness + 1; };
        std::vector<Feature_s> own = edges;
        std::erase_if(own, isOther);
        // One corner without a matching feature gives up the whole plate, since heights for part
        // of it would not set it.
        if (own.empty()) return {};
        heights.push_back(*std::ranges::min_element(own, {}, [](const Feature_s& f) { return f.point.y; }));
    }
    return heights;
}

// Another view shows how it slants, and where its foot is.
bool Gatherer_c::IsSetOutFromItsEdge(int part) const {
    const Vector_c length = directionOf(FirstView(), X);
    return std::ranges::any_of(all().GetViews(), [&](int id) {
        const drView_s& other = *state().current->ViewById(id);
        // Views of other parts, 3D views and views that cut out are passed over, as they can't be
        // relied on to show the slant.
        if (other.part_id != view.part_id || other.view_type == GR_V_3D || cutsOut(other)) return false;
        const auto seen = normalOf(part, other.system);
        return seen && std::abs(seen->z) < askew && std::min(std::abs(seen->x), std::abs(seen->y)) > askew &&
               std::abs(Dot(directionOf(other, X), length)) > 0.9999;
    });
}

// Reaching one end is enough, and so is running past it: with a main part from 0 to 6000, a box
// from 5990 to 6010 is at the end.
bool Gatherer_c::IsAtEnd(const Extrema_c& box) const { return box.min.x < main.min.x + same || box.max.x > main.max.x - same; }

// True if less than a quarter of the main part's height is shared. With a height of 0 to 200, a
// plate from 180 to 400 shares 20, which is under 50. Boxes that don't meet share a negative
// amount and so pass as well.
bool Gatherer_c::StandsOnSide(const Extrema_c& box) const {
    const double shared = std::min(box.max.y, main.max.y) - std::max(box.min.y, main.min.y);
    return !IsSeenAlongMain() && shared < (main.max.y - main.min.y) / 4;
}

// The first or last tread may reach the end of its stringer, as an end plate does.
bool Gatherer_c::IsOneOfFlight(int part, const Vector_c& normal) const {
    const std::string mark = all().GetPositionText(part, 2);
    return !mark.empty() && std::ranges::any_of(parts, [&](int other) {
        // Looks for an equal part that is clear of the ends and leans the same way. The order of
        // the tests matters: extentIn fills `own` before IsAtEnd reads it.
        Extrema_c own;
        if (other == part || all().GetPositionText(other, 2) != mark || !extentIn(view.system, other, own) || IsAtEnd(own)) return false;
        const auto its = normalOf(other, view.system);
        return its && std::abs(Dot(*its, normal)) > square;
    });
}

// A knee rail from post to post: these set its ends.
bool Gatherer_c::StandsBetween(int part, const Extrema_c& box) const {
    const auto isBar = [](int id) {
        return model().Get<db_part_s>(id) && !state().modelLibrary->IsPlate(id) && !state().modelLibrary->IsContourPlate(id) &&
               !state().modelLibrary->IsConcrete(id);
    };
    const auto isPostAt = [&](int other, double end) {
        Extrema_c post;
        if (other == part || other == parts.front() || !isBar(other) || !extentIn(view.system, other, post)) return false;
        const Vector_c size = post.max - post.min;
        // Grown after its size is taken, so the test of its shape isn't affected, while a rail
        // that just touches the post still counts as ending in it.
        post.Grow(same);
        return size.y > 2 * size.x && end > post.min.x && end < post.max.x && post.Overlaps(box);
    };
    const auto isAtPost = [&](double end) { return std::ranges::any_of(parts, [&](int other) { return isPostAt(other, end); }); };
    return isBar(part) && isAtPost(box.min.x) && isAtPost(box.max.x);
}

// As the infill of a railing runs along its post
bool Gatherer_c::IsBarBeside(int part, const Extrema_c& box) const {
    constexpr double slender = 10;
    // The part has to lie wholly above or below the main one and be over ten times as long as it
    // is thick. A bar of 900 by 20 passes, a strip of 900 by 100 doesn't.
    const Vector_c size = box.max - box.min;
    const bool isBeside = box.min.y > main.max.y - same || box.max.y < main.min.y + same;
    return isBeside && size.x > slender * std::max(size.y, size.z) && !state().modelLibrary->IsContourPlate(part);
}

std::vector<int> Gatherer_c::BarsBeside() const {
    std::vector<int> bars;
    for (const int part : parts)
        if (Extrema_c own; part != parts.front() && extentIn(view.system, part, own) && IsBarBeside(part, own)) bars.push_back(part);
    return bars;
}

// A rail from post to post, or a rung: these set its ends.
bool Gatherer_c::IsRung(int part, const Extrema_c& box) const {
    constexpr double slender = 10, gap = 2;  // of a weld
    if (!model().Get<db_part_s>(part) || state().modelLibrary->IsConcrete(part) || state().modelLibrary->IsContourPlate(part) ||
        IsBarAskew(part))
        return false;
    const auto isStile = [&](int other, const Extrema_c& own) {
        std::array<double, 3> sizes{own.max.x - own.min.x, own.max.y - own.min.y, own.max.z - own.min.z};
        // Must come before the sort, while index 1 still means the height. For a rung 400 high, a
        // part 300 high runs the same way and can't hold it.
        if (2 * sizes[1] > box.max.y - box.min.y) return false;  // it runs the same way
        std::ranges::sort(sizes);
        // The main part holds a rung whatever its shape; others have to be slender themselves.
        return other == parts.front() || (sizes[2] > slender * sizes[1] && !state().modelLibrary->IsContourPlate(other));
    };
    Extrema_c reach = box;
    // Lets parts count as touching across the gap of a weld.
    reach.Grow(gap);
    bool isHeldBelow = false, isHeldAbove = false;
    for (const int other : parts) {
        Extrema_c own;
        if (other == part || !extentIn(view.system, other, own) || !own.Overlaps(reach) || !isStile(other, own)) continue;
        // A rung may run into a round bar up to its middle, so a tube of 48 allows up to 24. Other
        // shapes have to meet it within the gap.
        const double deepest = isRoundBar(other) ? (own.max.y - own.min.y) / 2 : gap;
        isHeldBelow |= std::abs(own.max.y - box.min.y) < deepest;
        isHeldAbove |= std::abs(box.max.y - own.min.y) < deepest;
    }
    // Two different parts may hold the two ends, but one end alone leaves the other to be told.
    return isHeldBelow && isHeldAbove;
}

bool Gatherer_c::IsPositionWanted(int part) const {
    constexpr int yes = 2;
    model::Model_i* library = state().modelLibrary;
    const auto isConcrete = [library](int id) { return library->IsConcrete(id); };
    // In a concrete unit, parts of other material are left out unless the setting asks for them.
    if (settings.EmbeddedObjects != yes && isConcrete(parts.front()) && !isConcrete(part)) return false;
    if (!isOfSubAssembly(view, part) || boolOption("QZ_IGNORE_SUBASSEMBLY_HIERARCHY_IN_DIMENSIONING")) return true;
    // The part that leads its subassembly sets the place of the whole of it, so it follows another
    // setting than the parts fixed to it.
    return library->GetMainPart(library->GetAssemblyOf(part)) == part ? settings.SubassemblyPosition : settings.SubassemblySecondaryParts;
}

}  // namespace drawings

/*
 * Collects the places that the dimension lines of a detail have to tell and returns them as chains
 * of features. detailChains first finds the bolts whose parts lean away, then turns the box ends
 * of the parts near the plane into points: those of plates go to Joints_c, those of other parts to
 * the members. Bolts come after the plates, because each group joins the plates it goes through
 * into one joint. In the end chains that repeat each other are dropped, the members' own chain is
 * put last, and without a grid a common starting edge is added where a chain lacks it.
 */
#include "plana/making/detail_chains.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/types.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;

// Just x and y of the view count, so a part that rakes in depth passes as straight. A way of
// (3000, 2000) is askew, one of (3000, 0.5) is not.
bool isAskew(int part, const drView_s& view) {  // the corners of its box are no corners of the part
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const Vector_c way = line.back() - line.front();
    return std::abs(way.x) > 1 && std::abs(way.y) > 1;
}

// As a brace in the wall that meets this one in a corner: its joint is told where one looks at it.
bool leansAway(int part, const drView_s& view) {
    // The smaller share, along the depth or in the plane, has to exceed this. A direction of (0.8,
    // 0, 0.6) gives 0.6 and leans away; one straight into the depth gives 0 and doesn't.
    constexpr double steep = 0.3;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line =
        model().Get<db_part_s>(part) ? state().modelLibrary->GetReferenceLine(part) : std::vector<Vector_c>();
    const Vector_c way = line.size() == 2 ? geometry::Normalised(line[1] - line[0]) : Vector_c();
    return std::min(std::abs(way.z), std::hypot(way.x, way.y)) > steep;
}

// A raking column reaches beside the detail by a foot or a head that lies below or above it: nothing is drawn there.
bool isEndShown(int part, const drView_s& view, Axis_t axis, bool isUpper) {
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line =
        model().Get<db_part_s>(part) ? state().modelLibrary->GetReferenceLine(part) : std::vector<Vector_c>();
    const Vector_c way = line.size() == 2 ? line[1] - line[0] : Vector_c();
    // A line that hasn't exactly two points leaves a zero way and returns here, so the indexing
    // below finds both ends.
    if (std::abs(way.z) < 1 || std::abs(way.*axis) < 1) return true;
    // For a line from x 0 to x 500 the way is positive: the upper end is line[1], the lower one
    // line[0]. A line that runs backwards swaps them.
    const double depth = line[(way.*axis > 0) == isUpper ? 1 : 0].z;
    return depth > view.box.min.z - 1 && depth < view.box.max.z + 1;
}

// What the detail cuts through tells the joint; the building behind it doesn't.
std::vector<int> partsInPlane(const drView_s& view) {
    // Depth 0 is the plane of the view. A box from -10 to 300 counts as cut, one from 80 to 200
    // lies behind.
    constexpr double near = 60;
    std::vector<int> parts, inPlane;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id);
            part && part->kind == GR_K_PART && !part->neighbour && !part->hidden && !isAskew(part->model, view))
            parts.push_back(part->model);
    std::ranges::copy_if(parts, std::back_inserter(inPlane), [&](int part) {
        geometry::Extrema_c box;
        return extentIn(view.system, part, box) && box.min.z < near && box.max.z > -near;
    });
    // If nothing lies near the plane, the parts farther off are measured rather than none.
    return inPlane.empty() ? parts : inPlane;
}

}  // namespace

bool isDetailOfModel(const drView_s& view) { return view.view_type == GR_V_GRABBED && !view.part_id; }

namespace {

// Plates and the bolts that go through them, each joint apart: the anchors of a base have nothing to do with the gusset beside them.
class Joints_c {
public:
    // Merges whatever shares a piece with `pieces`: with joints {1, 2} and {3, 4}, asking for {2,
    // 3} leaves the one joint {1, 2, 3, 4} with the points of both. The reference goes into the
    // vector, so it has to be used before the next call.
    std::vector<Feature_s>& Of(const std::vector<int>& pieces) {  // plates, or bolts with theirs
        std::vector<Joint_s> others;
        Joint_s joined;
        for (Joint_s& joint : joints) {
            const bool isHere = std::ranges::any_of(pieces, [&joint](int id) { return joint.pieces.contains(id); });
            Joint_s& to = isHere ? joined : others.emplace_back();
            to.pieces.merge(joint.pieces);
            to.points.insert(to.points.end(), joint.points.begin(), joint.points.end());
        }
        joined.pieces.insert(pieces.begin(), pieces.end());
        joints = std::move(others);
        return joints.emplace_back(std::move(joined)).points;
    }
    std::vector<std::vector<Feature_s>> Chains() const {
        std::vector<std::vector<Feature_s>> chains;
        for (const Joint_s& joint : joints)
            if (!joint.points.empty()) chains.push_back(joint.points);
        return chains;
    }

private:
    struct Joint_s {
        std::set<int> pieces;
        std::vector<Feature_s> points;
    };
    std::vector<Joint_s> joints;
};

}  // namespace

// `axis` is the coordinate that is measured and `up` the side of the line. `up` has to be of
// length 1, as it is scaled by distances below.
std::vector<std::vector<Feature_s>> detailChains(const drView_s& view, Axis_t axis, const Vector_c& up, bool hasGrid) {
    std::vector<Feature_s> members;
    std::set<int> plates, ofOthers;
    Joints_c joints;
    const std::vector<Holes_s> drilled = holesAndStudsIn(view);
    // One leaning part takes out the whole group with its plates. Beams that it holds still give
    // their ends, since just bolts and fittings are looked up in this set.
    for (const Holes_s& holes : drilled)
        if (const std::vector<int> parts = state().modelLibrary->GetConnection(holes.bolts).parts;
            std::ranges::any_of(parts, [&view](int part) { return leansAway(part, view); })) {
            ofOthers.insert(holes.bolts);
            ofOthers.insert(parts.begin(), parts.end());
        }
    const auto isInside = [&](const Vector_c& p) {
        return p.x > view.box.min.x && p.x < view.box.max.x && p.y > view.box.min.y && p.y < view.box.max.y;
    };
    // With a box from y 0 to 800 and up (0, -1, 0) the products are 0 and -800, so the border is
    // 0.
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    const bool isAtMaximum = Dot(up, {1, 1, 0}) > 0;
    for (const int part : partsInPlane(view)) {
        geometry::Extrema_c box;
        if (!extentIn(view.system, part, box)) continue;
        const bool isPlate = state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part);
        // A plate of concrete is measured as a member.
        const bool isFitting = isPlate && !state().modelLibrary->IsConcrete(part);
        if (isFitting && ofOthers.contains(part)) continue;
        if (isFitting) plates.insert(part);
        for (const bool isEnd : {false, true}) {
            if (!isEndShown(part, view, axis, isEnd)) continue;
            Vector_c p = isAtMaximum ? box.max : box.min;
            p.*axis = isEnd ? box.max.*axis : box.min.*axis;
            p.z = 0;
            const double beyond = Dot(p, up) - border;  // a column goes on there: its face is measured where the detail ends
            if (beyond > 0) p -= up * beyond;
            // The point is tested one unit farther in, as one that was drawn back to the border
            // would fail the strict comparison.
            if (isInside(p - up)) (isFitting ? joints.Of({part}) : members).push_back(placeOn(part, p, view));
        }
    }
    for (const Holes_s& holes : drilled) {
        if (ofOthers.contains(holes.bolts)) continue;
        // A bolt that runs along the measured axis has no single place on it.
        const bool isAcross = std::abs(holes.axis.*axis) < 0.01;
        const bool isShown = holes.box.max.z > view.box.min.z && holes.box.min.z < view.box.max.z;  // others hold the next storey
        std::vector<int> through{holes.bolts};
        for (const int part : state().modelLibrary->GetConnection(holes.bolts).parts)
            if (plates.contains(part)) through.push_back(part);
        for (const Feature_s& hole : holes.centres)
            if (isShown && isAcross && isInside(hole.point)) joints.Of(through).push_back(hole);
    }
    const auto isAmong = [axis](const std::vector<Feature_s>& chain, const Feature_s& f) {
        return std::ranges::any_of(chain, [&](const Feature_s& other) { return std::abs(other.point.*axis - f.point.*axis) < 0.5; });
    };
    std::vector<std::vector<Feature_s>> chains;
    // The test goes one way: after {0, 100} a chain {0, 50, 100} stays, after {0, 50, 100} a chain
    // {0, 100} is dropped.
    for (const std::vector<Feature_s>& own : joints.Chains())  // joints on both sides of a column are often alike
        if (std::ranges::none_of(chains, [&](const std::vector<Feature_s>& other) {
                return std::ranges::all_of(own, [&](const Feature_s& f) { return isAmong(other, f); });
            }))
            chains.push_back(own);
    const auto isTold = [&](const Feature_s& f) {
        return std::ranges::any_of(chains, [&](const std::vector<Feature_s>& chain) { return isAmong(chain, f); });
    };
    // No line of their own is needed if the joints tell each edge of the members, which also holds
    // when there are no members.
    if (!std::ranges::all_of(members, isTold)) {
        std::erase_if(chains, [&](const std::vector<Feature_s>& chain) {
            return std::ranges::all_of(chain, [&](const Feature_s& f) { return isAmong(members, f); });
        });
        chains.push_back(members);
    }
    // The minimum below needs at least one member.
    if (hasGrid || members.empty()) return chains;
    // The sign of y is turned so that the smallest place is the uppermost: edges at 200 and 900
    // give -200 and -900.
    const auto place = [axis](const Feature_s& f) { return axis == &Vector_c::y ? -f.point.y : f.point.x; };
    const Feature_s start = std::ranges::min(members, {}, place);
    for (std::vector<Feature_s>& chain : chains)
        if (!isAmong(chain, start)) chain.push_back(start);
    return chains;
}

}  // namespace drawings

// From which sides an object has to be seen, and which of its plates only a section shows.

#include "plana/making/views/sections.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/climbing.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/recesses.h"
#include "plana/making/ring.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/making/views/axes.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Of a plate that this view sees from its edge, as one along the main part from its end. On a tube that leans it runs along it only nearly.
constexpr double least = 0.03, nearly = 0.5;
bool isAskew(const Vector_c& normal, double most = least) {
    return std::abs(normal.z) < most && std::min(std::abs(normal.x), std::abs(normal.y)) > least;
}

}  // namespace

bool hasLegs(int part) {
    const auto* record = model().Get<db_part_s>(part);
    return record && record->contour.size() > 2 && !state().modelLibrary->IsContourPlate(part);
}

NeededSides_s sidesOf(const drCoordinateSystem_s& front, const std::vector<int>& objects, bool withSections, bool withEnds) {
    NeededSides_s sides;
    geometry::Extrema_c main;
    if (objects.empty() || !extentIn(front, objects.front(), main)) return sides;
    const Vector_c middle = (main.min + main.max) / 2;
    const auto middleAt = [&](const geometry::Extrema_c& box) {  // its height: an arch rises and falls
        return axisAt(objects.front(), front, (box.min + box.max) / 2, &Vector_c::y).value_or(middle).y;
    };
    const auto isInner = [&](const geometry::Extrema_c& box) {
        return withSections && box.min.x > main.min.x + nearEnd && box.max.x < main.max.x - nearEnd;
    };
    const auto isInMain = [&](int bolts) {  // in a leg of a bent one: no section is laid there
        const auto* record = model().Get<db_bolt_s>(bolts);
        return record && std::ranges::count(record->parts, objects.front());
    };
    const drCoordinateSystem_s top = systemOfView(front, GR_V_UP), end = systemOfView(front, GR_V_LEFT);
    const std::vector<Holes_s> holes = holesOf(objects, front), fromTop = holesOf(objects, top), fromEnd = holesOf(objects, end);
    for (size_t i = 0; i < holes.size() && i < fromTop.size() && i < fromEnd.size(); ++i) {
        const geometry::Extrema_c& box = holes[i].box;
        if (fromTop[i].facing > std::max(holes[i].facing, fromEnd[i].facing))
            (box.max.y < middleAt(box) - 1 ? sides.down : sides.up) = true;
        else if (fromEnd[i].facing > holes[i].facing && (!isInner(box) || isInMain(holes[i].bolts)))
            (box.min.x < middle.x ? sides.left : sides.right) = true;
    }
    for (const Holes_s& studs : studsOf(objects, top))
        if (studs.facing > 0.7) {
            const Vector_c at =
                geometry::TransformPoint(systemOf(front).toLocal, geometry::TransformPoint(systemOf(top).toGlobal, studs.box.min));
            (at.y < middleAt({at, at}) ? sides.down : sides.up) = true;
        }
    sides.up |= std::ranges::any_of(studsOf(objects, front), [](const Holes_s& studs) { return studs.facing > 0.7; });  // on which face?
    sides.up |= std::ranges::any_of(objects, [](int id) { return model().Find(id) && model().Find(id)->type == DB_REBAR; });
    const std::vector<Cut_s> cuts = cutsOf(objects.front(), front), cutsFromTop = cutsOf(objects.front(), top);
    for (const Cut_s& above : cutsFromTop)
        for (const Cut_s& cut : cuts) {
            if (cut.name != above.name) continue;
            if (above.edgeOn > cut.edgeOn || (!above.edgeOn && !cut.edgeOn))
                (cut.box.max.y < middleAt(cut.box) - 1 ? sides.down : sides.up) = true;
            else
                sides.back |= isSeenFromBehind(objects.front(), cut, main);
        }
    sides.up |= isPadFooting(objects.front()) && isRoundBar(objects.front());  // no other view tells that it is round
    if (hasLegs(objects.front()))                                              // an opening in one that goes away from the viewer
        for (const Cut_s& opening : cutsOf(objects.front(), end)) {
            const auto isLessClear = [&opening](const Cut_s& cut) { return cut.name != opening.name || cut.edgeOn < opening.edgeOn; };
            const auto inFront = std::ranges::find(cuts, opening.name, &Cut_s::name);
            if (inFront != cuts.end() && std::ranges::all_of(cuts, isLessClear) && std::ranges::all_of(cutsFromTop, isLessClear))
                ((inFront->box.min.x + inFront->box.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        }
    for (const Cut_s& bevel : cutsOf(objects.front(), end))  // along the part: its end tells how deep and how wide it is
        sides.right |= bevel.edgeOn && model().Get<db_chamfer_s>(std::atoi(bevel.name.c_str() + 1)) != nullptr;
    const auto sizesOf = [](const Cut_s& taper) {
        std::set<std::pair<long, long>> sizes;
        for (const Feature_s& corner : taper.corners)
            sizes.emplace(std::lround(corner.point.x), std::lround(std::abs(2 * corner.point.y - taper.box.min.y - taper.box.max.y)));
        return sizes;
    };
    if (const auto width = taperOf(objects.front(), top)) {  // that of a cone is told by its height
        const auto height = taperOf(objects.front(), front);
        sides.up |= !height || sizesOf(*width) != sizesOf(*height);
    }
    if (model().Get<db_part_s>(objects.front()) && !isBentIn(objects.front(), front)) {
        if (isBentIn(objects.front(), top))
            sides.up = true;
        else if (isBentIn(objects.front(), end))
            sides.right = true;
        else if (hasLegs(objects.front()) && !isFlat(objects.front()))  // bent in space: no view alone tells how
            sides.up = sides.right = true;
    }
    std::set<int> turned;  // round a tube: one view from its end shows them all
    for (const std::vector<int>& ring : withEnds ? ringsOf(objects) : std::vector<std::vector<int>>()) {
        turned.insert(ring.begin(), ring.end());
        sides.right = true;
    }
    const std::set<int> climbing = climbingAmong(objects, front);
    std::map<std::tuple<std::string, long, long>, size_t> sorts;
    const bool isOnTube = model().Get<db_part_s>(objects.front()) && isRoundBar(objects.front());
    bool isAslant = false;  // a fin plate for a beam that comes from aside
    std::vector<int> pieces = objects;
    std::ranges::copy(model().Referrers(objects.front(), DB_ADDMATERIAL), std::back_inserter(pieces));  // as corbels attached to a column
    for (const int object : pieces) {
        geometry::Extrema_c own;
        if (object == objects.front() || turned.contains(object) || !model().Get<db_part_s>(object) || !extentIn(front, object, own))
            continue;
        if (const auto normal = normalOf(object, end);
            withEnds && normal && isAskew(*normal, isOnTube ? nearly : least))  // who welds it on needs its angle
            ((own.min.x + own.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        if (const auto normal = normalOf(object, top); normal && isAskew(*normal)) isAslant = true;
        const Vector_c size = own.max - own.min;
        constexpr double equal = 0.01;
        const bool flatInFront = size.z <= size.x + equal && size.z <= size.y + equal;  // how deep it lies shows from above
        if (flatInFront || size.y < size.x)
            (own.max.y < middleAt(own) ? sides.down : sides.up) = true;
        else if (!isInner(own))
            ((own.min.x + own.max.x) / 2 < middle.x ? sides.left : sides.right) = true;
        else {
            const std::string position = all().GetPositionText(object, 2);
            const long height = climbing.contains(object) ? 0 : std::lround(own.min.y);
            const auto [sort, isNew] =
                sorts.try_emplace({position.empty() ? std::to_string(object) : position, height, std::lround(own.min.z)}, sorts.size());
            if (isNew) {
                sides.inner.push_back(own);
                sides.ofSorts.emplace_back();
            }
            sides.ofSorts[sort->second].push_back(own);
        }
    }
    sides.up |= isAslant && !sides.down;
    return sides;
}

// Plates on both sides of a web show in one section, also where they don't quite stand opposite each other.
geometry::Extrema_c withThoseBeside(geometry::Extrema_c plate, const NeededSides_s& sides) {
    constexpr double beside = 20;
    const geometry::Extrema_c first = plate;
    const auto isBehind = [&](const geometry::Extrema_c& other) {
        return other.min.z < first.max.z - 1 && other.max.z > first.min.z + 1 && other.min.y < first.max.y && other.max.y > first.min.y;
    };
    for (const auto& sort : sides.ofSorts)
        for (const geometry::Extrema_c& other : sort)
            if (other.min.x < first.max.x + beside && other.max.x > first.min.x - beside && !isBehind(other)) plate.Add(other);
    return plate;
}

}  // namespace drawings

/*
 * Makes the plan of a topmost level deep and high enough to show a sloping roof. withSlopingRoof
 * gathers the parts near the plan, sets aside pitched members of walls, trusses, ramps and stairs,
 * and changes the box if the others cover enough of the building. levelsAbove tells whether and
 * where a height is topmost, and leaveOutTowers uses that area to drop what stands higher beside
 * it. followRoof does this for a view noted as having no roof; noteRoof then keeps the former top,
 * which leaveOutTowers reads back.
 */
#include "plana/making/roof.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/stringers.h"
#include "corpa/model/model.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr const char* hasRoof = "__has roof";           // 0: it had none when it was last looked for; plans of earlier releases don't tell
constexpr const char* topBeside = "__top beside roof";  // as deep as the plan is for all but that
const drCoordinateSystem_s fromAbove{{}, {1, 0, 0}, {0, 1, 0}};
// Stands for no limit in the boxes below.
constexpr double everywhere = 1e7;

struct Slope_s {  // a member from its lower to its upper end, in the model
    Vector_c low, high;

    Vector_c Way() const { return {high.x - low.x, high.y - low.y, 0}; }
    Vector_c At(double share) const { return low + (high - low) * share; }
};

// With fewer than two points both ends are the same, which isPitched turns down.
Slope_s slopeOf(int part) {
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() < 2) return {};
    return line.front().z < line.back().z ? Slope_s{line.front(), line.back()} : Slope_s{line.back(), line.front()};
}

bool isPitched(const Slope_s& slope) {
    // Over a run of 1000 the rise must be more than 30 and less than 1750. A column has no run and
    // fails, so whatever passes has a run above zero.
    constexpr double level = 0.03, steep = 1.75;  // up to 60 degrees
    const double run = geometry::Length(slope.Way()), rise = slope.high.z - slope.low.z;
    return rise > level * run && rise < steep * run;
}

// A brace in a wall has a beam above it all along, and the chord of a truss another one.
bool isUnderAnother(int part, const Slope_s& slope) {
    // Looks up through a shaft 600 wide at three places along the member, starting 200 above it,
    // and keeps the parts found in all three. One of these must run the same way in plan, to about
    // 3 degrees.
    constexpr double beside = 300, above = 200, parallel = 0.05;
    std::vector<int> over;
    for (const double share : {0.25, 0.5, 0.75}) {
        const Vector_c at = slope.At(share);
        geometry::Extrema_c column;
        column.Add(at + Vector_c{-beside, -beside, above});
        column.Add(Vector_c{at.x + beside, at.y + beside, everywhere});
        std::vector<int> there = state().modelLibrary->ObjectsInBox(column);
        std::erase_if(there, [&](int id) { return id == part || !model().Get<db_part_s>(id) || state().modelLibrary->IsContourPlate(id); });
        if (share > 0.25) std::erase_if(there, [&over](int id) { return !std::ranges::count(over, id); });
        over = there;
    }
    const Vector_c along = geometry::Normalised(slope.Way());
    return std::ranges::any_of(over, [&](int other) {
        const Vector_c its = slopeOf(other).Way();
        return geometry::Length(its) > 1 && std::abs(geometry::Cross(geometry::Normalised(its), along).z) < parallel;
    });
}

}  // namespace

bool isUnderParallelMember(int part) {
    const geometry::SystemScope global{geoTransformation_t()};
    return isUnderAnother(part, slopeOf(part));
}

namespace {

// A conveyor or a ramp climbs within the hall: rafters cross over it, with room for people between them.
bool isUnderRoof(int part, const Slope_s& slope) {
    constexpr double headroom = 1000;
    geometry::Extrema_c above;
    above.Add(slope.low + Vector_c{0, 0, headroom});
    above.Add(slope.high);
    above.Add(Vector_c{slope.high.x, slope.high.y, everywhere});
    const Vector_c way = slope.Way();
    return std::ranges::any_of(state().modelLibrary->ObjectsInBox(above), [&](int id) {
        const Slope_s other = id == part || !model().Get<db_part_s>(id) ? Slope_s() : slopeOf(id);
        const Vector_c its = other.Way(), out = other.low - slope.low;
        const double turn = geometry::Cross(way, its).z;
        // Parallel members don't cross, and the divisions below need a turn other than zero.
        if (!isPitched(other) || std::abs(turn) < 1) return false;
        // Solves low + way * share = other.low + its * there. For ways (10, 0) and (0, 10) and
        // `out` (5, -5), turn is 100 and both shares are 0.5, so they cross halfway. Outside 0 to
        // 1 they would cross beyond an end.
        const double share = geometry::Cross(out, its).z / turn, there = geometry::Cross(out, way).z / turn;  // seen from above
        return share > 0 && share < 1 && there > 0 && there < 1 && other.At(there).z > slope.At(share).z + headroom;
    });
}

// A stair stands between two rafters, and both run high above it. Those of a low roof have others beside them that lie as low.
bool isBetweenRafters(int part, const Slope_s& slope) {
    constexpr double headroom = 1000, flight = 2000, widestBay = 15'000;
    const Vector_c middle = slope.At(0.5);
    geometry::Extrema_c around;
    around.Add(middle - Vector_c{widestBay, widestBay, everywhere});
    around.Add(middle + Vector_c{widestBay, widestBay, everywhere});
    struct Beside_s {
        Vector_c out;
        bool isAbove;
    };
    std::vector<Beside_s> others;
    for (const int id : state().modelLibrary->ObjectsInBox(around)) {
        const Slope_s other = id == part || !model().Get<db_part_s>(id) ? Slope_s() : slopeOf(id);
        if (!isPitched(other)) continue;
        const Vector_c way = other.Way(), from{middle.x - other.low.x, middle.y - other.low.y, 0};
        // The run is above zero after isPitched, so this can be divided. Outside 0 to 1 the other
        // member ends before it comes beside the middle.
        const double share = geometry::Dot(from, way) / geometry::Dot(way, way);
        if (share < 0 || share > 1) continue;
        const Vector_c out = way * share - from;
        const bool isAbove = other.At(share).z > middle.z + headroom;
        // One that is as low and within 2000 is skipped, as the second stringer of the same flight
        // would be. At 3000 it counts, and can show that the roof itself is low.
        if (isAbove || geometry::Length(out) > flight) others.push_back({out, isAbove});
    }
    std::ranges::sort(others, {}, [](const Beside_s& one) { return geometry::Length(one.out); });
    const auto nearest = others.begin();
    if (nearest == others.end() || !nearest->isAbove) return false;
    // The list is sorted by distance, so this is the nearest one on the other side.
    const auto opposite = std::ranges::find_if(others, [&](const Beside_s& one) { return geometry::Dot(one.out, nearest->out) < 0; });
    return opposite != others.end() && opposite->isAbove;
}

bool isOfStair(int part) {
    model::objects::PartAxes_s axes;
    // The axes go through IsBar before IsStringer gets them, so the order matters.
    return model::objects::IsBar(part, axes) && model::objects::IsStringer(part, axes);
}

geometry::Extrema_c areaOf(const std::vector<GridLine_s>& grid) {  // between its outermost lines, which are drawn longer than that
    geometry::Extrema_c area;
    for (const GridLine_s& one : grid)
        for (const GridLine_s& other : grid) {
            if (one.axis != 0 || other.axis != 1) continue;
            const Vector_c way = one.b - one.a, its = other.b - other.a;
            // A line from (0, -5) to (0, 25) and one from (-5, 10) to (25, 10) give -450 / -900 =
            // 0.5 and so the crossing (0, 10).
            const Vector_c crossing = one.a + way * (geometry::Cross(other.a - one.a, its).z / geometry::Cross(way, its).z);
            // With the full height, overlaps with this area depend on the plan alone.
            for (const double z : {-everywhere, everywhere}) area.Add(Vector_c{crossing.x, crossing.y, z});
        }
    return area;
}

struct Levels_s {
    bool isTopmost = false;    // of a grid
    geometry::Extrema_c area;  // of that, where others have higher ones, as a tower beside the hall. Empty: there are none
};
Levels_s levelsAbove(double height) {
    constexpr int upwards = 2;
    constexpr double beside = 500;
    bool hasHigher = false;
    std::vector<geometry::Extrema_c> ending, passing;
    for (const std::vector<GridLine_s>& grid : model::objects::AllGrids()) {
        bool isHere = false, isAbove = false;
        for (const GridLine_s& line : grid) {
            isHere |= line.axis == upwards && std::abs(line.a.z - height) < 1;
            isAbove |= line.axis == upwards && line.a.z > height + 1;
        }
        hasHigher |= isAbove;
        if (isHere) (isAbove ? passing : ending).push_back(areaOf(grid));
    }
    // No grid goes higher, so the whole plan is topmost, even if no grid has a level at this
    // height.
    if (!hasHigher) return {true, {}};
    // Grids side by side may share an edge. Shrunk by 500, a tower next to the hall doesn't
    // overlap it, while one that stands within the hall still does.
    for (geometry::Extrema_c& area : passing) area.Grow(-beside);
    Levels_s levels;
    for (const geometry::Extrema_c& area : ending) {
        if (std::ranges::any_of(passing, [&area](const auto& other) { return !other.IsEmpty() && other.Overlaps(area); })) continue;
        levels.isTopmost = true;
        levels.area.Add(area);
    }
    return levels;
}

}  // namespace

drBox_s withSlopingRoof(const drView_s& view) {
    constexpr double widest = 0.6;  // of the building: stairs and ramps are narrower
    const double plane = view.system.origin.z;
    const Vector_c across = view.system.xPoint - view.system.origin, up = view.system.yPoint - view.system.origin;
    const bool isPlan = !view.part_id && view.view_type == GR_V_MODEL && geometry::Normalised(geometry::Cross(across, up)).z > 0.999;
    const Levels_s levels = isPlan ? levelsAbove(plane) : Levels_s();
    if (!levels.isTopmost) return view.box;
    const bool isAlone = levels.area.IsEmpty();
    const geometry::SystemScope global{geoTransformation_t()};
    drBox_s box = view.box;
    std::set<int> known;
    geometry::Extrema_c roof, building;
    int slopes = 0;
    // A deeper box may reach further parts, so it is searched again after it has grown. `known`
    // lets each part count once, which also ends the loop, as nothing grows without a new part.
    for (bool hasGrown = true; hasGrown;) {  // a rafter may come in two pieces
        hasGrown = false;
        for (const int part : objectsNear(view.system, box, all().GetStoredText(view.filter))) {
            geometry::Extrema_c own;
            if (!model().Get<db_part_s>(part) || !known.insert(part).second || !extentIn(fromAbove, part, own)) continue;
            if (!isAlone && !levels.area.Overlaps(own)) continue;
            // Added before the slopes are sorted out, as the roof is measured against all parts
            // found.
            building.Add(own);
            const Slope_s slope = slopeOf(part);
            if (state().modelLibrary->IsContourPlate(part) || !isPitched(slope) || isUnderAnother(part, slope) ||
                isUnderRoof(part, slope) || isBetweenRafters(part, slope) || isOfStair(part))
                continue;
            roof.Add(own);
            ++slopes;
            // The box is relative to the plane: with that at 9000 and a rafter down to 6500, min.z
            // becomes -2500.
            const double lowest = own.min.z - plane;
            if (lowest >= box.min.z) continue;
            box.min.z = lowest;
            hasGrown = true;
        }
    }
    constexpr int fewest = 3;
    if (slopes < fewest) return view.box;
    const Vector_c covered = roof.max - roof.min, size = building.max - building.min;
    // In a building of 30 by 60, the sloping members must span at least 18 by 36; otherwise the
    // box stays as it was.
    if (covered.x < widest * size.x || covered.y < widest * size.y) return view.box;
    constexpr double onRafters = 500;
    // Where other grids go higher, the top ends 500 above the roof instead of taking in all that
    // is above.
    box.max.z = isAlone ? everywhere : std::max(box.max.z, roof.max.z - plane + onRafters);
    return box;
}

void leaveOutTowers(std::vector<int>& shown, const drView_s& view, double top) {
    if (view.box.max.z <= top) return;
    const geometry::Extrema_c area = levelsAbove(view.system.origin.z).area;
    // With the plane at 9000 and a top of 500, a part outside the area that starts at 9600 goes,
    // and a column that starts at 8000 stays.
    std::erase_if(shown, [&](int part) {
        geometry::Extrema_c own;
        return !area.IsEmpty() && extentIn(fromAbove, part, own) && own.min.z > view.system.origin.z + top && !area.Overlaps(own);
    });
}

void leaveOutTowers(std::vector<int>& shown, const drView_s& view) {
    const auto* const row = state().current->store.Find(view.id);
    if (const auto* top = row ? std::get_if<double>(row->Attribute(topBeside)) : nullptr) leaveOutTowers(shown, view, *top);
}

void noteRoof(int viewId, bool hasOne, double top) {
    state().current->store.SetAttribute(viewId, hasRoof, int32_t(hasOne));
    if (hasOne) state().current->store.SetAttribute(viewId, topBeside, top);
}

void followRoof(drView_s& view) {
    // The view must be in the store. Without a note, or with a roof already noted, it stays as it
    // is, so a further call doesn't widen it again.
    const auto* noted = std::get_if<int32_t>(state().current->store.Find(view.id)->Attribute(hasRoof));
    if (!noted || *noted) return;
    drView_s asWanted = view;
    // withSlopingRoof starts from the box, so a copy carries the restriction there.
    asWanted.box = view.restriction;
    const drBox_s whole = withSlopingRoof(asWanted);
    if (whole == view.restriction) return;
    // Must come before the restriction is replaced, as its former top is the one to keep.
    noteRoof(view.id, true, view.restriction.max.z);
    view.restriction = whole;
}

}  // namespace drawings

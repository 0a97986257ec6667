// What others hide gets no mark: it would be read as theirs.

#include "plana/making/marks/wanted.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

// A wall of the storey below that reaches a little into a section: its mark would read as that of the floor on it.
bool showsOnlyASliver(int part, const drView_s& view) {
    // Both limits must be undercut along the same axis. At scale 50, a wall 3000 high of which 80
    // shows is a sliver, since 80 is less than 100 and less than 1500. A plate 60 thick that shows
    // in full is not: 60 is less than 100, but not less than 30.
    constexpr double thin = 2;  // on paper
    geometry::Extrema_c own;
    if (view.part_id || !view.curve.empty() || isFromAbove(view) || !model().Get<db_part_s>(part) || !extentIn(view, part, own))
        return false;
    return std::ranges::any_of(std::array{&Vector_c::x, &Vector_c::y}, [&](const auto axis) {
        const double shown = std::min(own.max.*axis, view.box.max.*axis) - std::max(own.min.*axis, view.box.min.*axis);
        return shown < thin * view.scale && shown < (own.max.*axis - own.min.*axis) / 2;
    });
}

// Bars of walls, columns and beams below a floor: the plan from below shows them in the open.
bool isUnderFloor(int bars, const drView_s& view) {
    // The test is about the part that the bars belong to: its middle stands for all its bars. What
    // is not a rebar record is never under a floor here.
    const auto* record = model().Get<db_rebar_s>(bars);
    geometry::Extrema_c own;
    const geoTransformation_t system = systemOf(view.system);
    const bool looksDown = geometry::TransformDirection(system.toGlobal, {0, 0, 1}).z > 0.99;
    if (!record || !isPlan(view) || !looksDown || !extentIn(view.system, record->part, own)) return false;
    const Vector_c middle = (own.min + own.max) / 2;
    return std::ranges::any_of(partsIn(view), [&](int floor) {
        geometry::Extrema_c box;
        if (floor == record->part || !isConcrete(floor) || !state().modelLibrary->IsContourPlate(floor)) return false;
        // The floor has to begin at or above the middle of the part, and not above what the view
        // shows. A column from -3000 to 0 has its middle at -1500, so a floor that starts at -200
        // qualifies.
        if (!extentIn(view.system, floor, box) || box.min.z < middle.z || box.min.z > view.box.max.z) return false;
        const solids::Solid_t solid = plainSolid(floor);
        // The middle and the box are measured in the system of the view, so the line has to be
        // intersected in that system too.
        const geometry::SystemScope scope(system);
        std::vector<Vector_c> crossings;
        // The box of a floor also spans its openings and recesses. Only a vertical line that
        // really meets the solid proves that there is concrete over the middle; it starts 1 below
        // and ends 1 above the box to cross both faces.
        solids::IntersectLine(solid, {middle.x, middle.y, box.min.z - 1}, {middle.x, middle.y, box.max.z + 1}, crossings);
        return !crossings.empty();
    });
}

// A pad footing is turned away even if the library takes it for a column.
bool isColumn(int id) { return model().Get<db_part_s>(id) && familyOf(id) != Family_e::PadFooting && state().modelLibrary->IsColumn(id); }

// A plate counts as a wall if its normal is horizontal to within about half a degree; any other
// concrete part goes by its family.
bool isWall(int id) {  // also drawn as an outline
    if (!isConcrete(id) || !state().modelLibrary->IsContourPlate(id)) return isConcrete(id) && familyOf(id) == Family_e::Wall;
    const auto normal = normalOf(id, {{}, {1, 0, 0}, {0, 1, 0}});
    return normal && std::abs(normal->z) < 0.01;
}

// The upper one may start up to 1 below the top of the lower one. Each middle must lie within the
// other box: for 300 on 600 wide, an offset of 100 passes and 200 does not.
bool standsOn(const geometry::Extrema_c& above, const geometry::Extrema_c& below) {  // which may be wider
    constexpr double same = 1;
    const Vector_c a = (above.min + above.max) / 2, b = (below.min + below.max) / 2;
    const auto holds = [](const geometry::Extrema_c& box, const Vector_c& p) {
        return p.x > box.min.x && p.x < box.max.x && p.y > box.min.y && p.y < box.max.y;
    };
    return above.min.z > below.max.z - same && holds(above, b) && holds(below, a);
}

// In plan the lower box must lie within the upper one, give or take 1. If they differ in size, the
// upper one must also be thinner than 1000 one way: 200 by 5000 covers a wall of 200 by 3000, but
// 4000 by 5000 does not.
bool covers(const geometry::Extrema_c& above, const geometry::Extrema_c& below) {
    constexpr double same = 1, thick = 1000;
    if (above.min.z < below.max.z - same) return false;
    const Vector_c low = below.min - above.min, high = above.max - below.max, size = above.max - above.min;
    const bool isWithin = std::min({low.x, low.y, high.x, high.y}) > -same;
    const bool isAlike = std::max({low.x, low.y, high.x, high.y}) < same;
    return isWithin && (isAlike || std::min(size.x, size.y) < thick);  // else it runs round a room, or askew
}

}  // namespace

// In a view other than a plan seen from above both maps stay empty, and Has then answers false for
// every part. A part that passes as a column is kept among the columns only, even if it would pass
// as a wall.
WallsBelow_c::WallsBelow_c(const drView_s& view) {
    if (!isPlan(view) || geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1}).z < 0.99) return;
    if (const std::vector<GridPlace_s> levels = gridPlaces(view.system, &Vector_c::z); !levels.empty()) lowest = levels.front().at;
    for (const int part : partsIn(view)) {
        geometry::Extrema_c box;
        const bool isPost = isColumn(part);
        if ((isPost || isWall(part)) && extentIn(view.system, part, box)) (isPost ? columns : walls)[part] = box;
    }
}

// The part is compared with itself as well. That does no harm to anything taller than 1, since its
// own bottom is then too far below its own top for either test.
bool WallsBelow_c::Has(int part) const {
    const auto isBelow = [part](const std::map<int, geometry::Extrema_c>& all, auto isCovered) {
        const auto own = all.find(part);
        return own != all.end() && std::ranges::any_of(all, [&](const auto& other) { return isCovered(other.second, own->second); });
    };
    const auto column = columns.find(part);
    return isBelow(walls, covers) || (column != columns.end() && HasOwnPlan(column->second) && isBelow(columns, standsOn));
}

// The heights are those of the view system. A column from -3000 to 0 passes if its middle, -1500,
// is above the lowest level; one that ends at 800 is turned away, as is one only 900 long.
bool WallsBelow_c::HasOwnPlan(const geometry::Extrema_c& column) const {  // else it is a pedestal, or spliced above the floor
    constexpr double floor = 250, shortest = 1000;
    return (column.min.z + column.max.z) / 2 > lowest && column.max.z < floor && column.max.z - column.min.z > shortest;
}

bool isHiddenByOthers(const drPart_s& part, const drView_s& view, const WallsBelow_c& wallsBelow) {
    return isUnderFloor(part.model, view) || wallsBelow.Has(part.model) || showsOnlyASliver(part.model, view);
}

// What others have come to hide since it was marked. Who asks for a mark there keeps it.
void unmarkHidden(const drView_s& view, const WallsBelow_c& wallsBelow) {
    // Only objects in the note of this view are looked at, so a mark on any other object stays.
    // They are collected first and deleted in one go, as deleteMarksOf rewrites the notes.
    std::set<int> hidden;
    for (const int object : numbersIn(state().current->store.Meta(knownMarks(view.id))))
        if (drPart_s part; all().ReadPartRecord(object, view.world, part) && isHiddenByOthers(part, view, wallsBelow))
            hidden.insert(object);
    if (!hidden.empty()) deleteMarksOf(hidden, view.id);
}

}  // namespace drawings

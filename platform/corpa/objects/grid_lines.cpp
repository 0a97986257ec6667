/*
 * Keeps three things in step: the text of coordinates and labels in a grid, its stored planes, and
 * the steel that stands in it. When the grid changes, FollowGrid notes the state before, lets the
 * new lines inherit planes, stores these and then drags the steel axis by axis. The other way
 * round, FollowPlane, TakeLineOf and WithoutLine bring a moved, added or removed plane into the
 * text. DragWithLines drags the steel after planes that were moved themselves. Two variables of
 * this file, set through BringTogether_c, change how the next FollowGrid finds its planes.
 */
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/contacts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <sstream>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/caught_up.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/cuts_with_floors.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/dragged_bays.h"
#include "corpa/objects/former_places.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/grid_then.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/parts_of_grids.h"
#include "corpa/objects/rules.h"
#include "corpa/records/load.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

// Coordinates closer than this mean the same line. Those from the text and those computed back
// from stored points through the frame can differ by rounding, so they are not compared exactly.
constexpr double SameLine = 0.01;
bool isBringingTogether = false;
std::vector<GridLine_s> linesToCome;  // of a grid that is brought together next

std::vector<double> coordinatesOf(const std::string& text) {  // the first is a coordinate, the others are distances
    std::vector<double> values;
    if (text.empty() || !Model_i::Get()->ParseList(text, values)) return {};
    for (size_t i = 1; i < values.size(); ++i) values[i] += values[i - 1];
    return values;
}

std::string coordinateText(std::vector<double> at) {
    // Runs backwards so that the value subtracted is still a coordinate: 0, 6000, 12000 becomes 0,
    // 6000, 6000. Forwards, the last distance would be 12000 - 6000 only by luck of the first line
    // lying at 0.
    for (size_t i = at.size(); i-- > 1;) at[i] -= at[i - 1];
    return Model_i::Get()->FormatList(at);
}

std::vector<std::string> labelsOf(const std::string& text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

std::string labelText(const std::vector<std::string>& labels) {
    std::string text;
    for (const std::string& label : labels) text += (text.empty() ? "" : " ") + label;
    return text;
}

Vector_c inModel(const db_grid_s& grid, const double (&p)[3]) {
    return grid.origin + geometry::TransformDirection(grid.frame.toGlobal, {p[0], p[1], p[2]});
}

// The first point lies on the axis at the coordinate, the other two are 1000 away from it within
// the plane. For axis 1 their cross product points against the axis, so whoever derives the axis
// from the points must ignore the sign, as AxisOfPlane does.
std::array<Vector_c, 3> planePoints(const db_grid_s& grid, int axis, double coordinate) {
    const geoMatrix4x3_t& m = grid.frame.toGlobal;
    const Vector_c at = inModel(grid, {axis == 0 ? coordinate : 0, axis == 1 ? coordinate : 0, axis == 2 ? coordinate : 0});
    const Vector_c x = axis == 0 ? Vector_c{0, 1000, 0} : Vector_c{1000, 0, 0};
    const Vector_c y = axis == 2 ? Vector_c{0, 1000, 0} : Vector_c{0, 0, 1000};
    return {at, at + geometry::TransformDirection(m, x), at + geometry::TransformDirection(m, y)};
}

double coordinateOf(const db_grid_s& grid, const db_plane_s& plane) {
    const Vector_c p = geometry::TransformDirection(grid.frame.toLocal, plane.p[0] - grid.origin);
    return plane.axis == 0 ? p.x : plane.axis == 1 ? p.y : p.z;
}

// The plane of each line, where it has one, has the last word on its label and its length.
std::vector<GridLine_s> linesOf(const db_grid_s& grid, const std::vector<const db_plane_s*>& planes) {
    std::vector<double> at[3];
    for (int axis = 0; axis < 3; ++axis) at[axis] = coordinatesOf(grid.coordinates[axis]);
    const auto span = [&](int axis) {
        return at[axis].empty() ? std::pair(0.0, 0.0) : std::pair(std::ranges::min(at[axis]), std::ranges::max(at[axis]));
    };

    std::vector<GridLine_s> lines;
    for (int axis = 0; axis < 3; ++axis) {
        const std::vector<std::string> labels = labelsOf(grid.labels[axis]);
        std::multimap<double, const db_plane_s*> planeAt;
        for (const db_plane_s* const plane : planes)
            if (plane->axis == axis) planeAt.emplace(coordinateOf(grid, *plane), plane);
        // Lines of axis 0 run along axis 1, those of axes 1 and 2 run along axis 0. Their ends lie
        // at the outermost coordinates of that other axis, lengthened by the extensions; without
        // such coordinates the span is 0 to 0.
        const int along = axis == 0 ? 1 : 0;
        const auto [from, to] = span(along);
        for (size_t i = 0; i < at[axis].size(); ++i) {
            GridLine_s& line = lines.emplace_back();
            // Counts from 1 through all three axes, so the line with number n is lines[n - 1].
            // inheritPlanes relies on this, and on the lines being ordered by axis.
            line.number = int(lines.size());
            line.axis = axis;
            line.coordinate = at[axis][i];
            if (i < labels.size()) line.label = labels[i];
            const double* extensions = grid.extensions[axis];
            // Finds the first plane above coordinate - 0.01 and takes it if it is also below
            // coordinate + 0.01. A plane that is taken leaves the map, so that two lines at the
            // same place don't share one.
            if (const auto own = planeAt.upper_bound(line.coordinate - SameLine);
                own != planeAt.end() && own->first < line.coordinate + SameLine) {
                line.plane = own->second->id;
                line.label = own->second->name;
                extensions = own->second->extensions;
                planeAt.erase(own);
            }
            double a[3] = {}, b[3] = {};
            a[axis] = b[axis] = line.coordinate;
            a[along] = from - extensions[0];
            b[along] = to + extensions[1];
            line.a = inModel(grid, a);
            line.b = inModel(grid, b);
        }
    }
    return lines;
}

// Along an axis on which bays have come or gone.
struct AxisChange_s {
    int axis = 0;
    // Unit of measure for the places in `by`: they are projections of model points on this
    // direction, taken from the frame of the changed grid.
    Vector_c direction;
    BayShift_c by;
};

GridPlaces_t placesOf(std::vector<const GridLine_s*>& lines, const Vector_c& direction) {
    // A projection of model coordinates, so a moved origin shows in the places too. The list of
    // the caller is sorted along with them: afterwards index i means the same line in both.
    const auto place = [&](const GridLine_s* line) { return geometry::Dot(line->a, direction); };
    std::ranges::stable_sort(lines, {}, place);
    GridPlaces_t places;
    for (const GridLine_s* line : lines) places.push_back({place(line), line->label, line->plane});
    return places;
}

// All lines are magnetic and as many as before, in the same order, but not as far from each other.
bool isStretched(const std::vector<const GridLine_s*>& from, const std::vector<const GridLine_s*>& to, const GridPlaces_t& before,
                 const GridPlaces_t& now) {
    if (from.size() != to.size() || from.size() < 2) return false;
    // The way of the first line is what all would share if the grid had just moved. With 0, 6000,
    // 12000 before and 500, 6500, 13500 now it is 500, and the third line, which went 1500, shows
    // that a bay was stretched.
    const double way = now[0].at - before[0].at;
    bool isAnyOther = false;
    for (size_t i = 0; i < from.size(); ++i) {
        const db_plane_s* const plane = read<db_plane_s>(from[i]->plane);
        if (!plane || !plane->magnetic || from[i]->number - from[0]->number != to[i]->number - to[0]->number) return false;
        isAnyOther |= std::abs(now[i].at - before[i].at - way) > SameLine;
    }
    return isAnyOther;
}

// The planes only where they have them
LinesAt_s linesAt(const GridArea_s& area, const std::vector<GridLine_s>& lines, int axis) {
    LinesAt_s all{area.plan.at[size_t(axis)], {}};
    for (const GridLine_s& line : lines)
        if (line.axis == axis && line.plane) all.planes.push_back(line.plane);
    // If a line has no plane the list is dropped as a whole, since its entries could no longer be
    // matched with the coordinates one by one.
    if (all.planes.size() != all.at.size()) all.planes.clear();
    return all;
}

void takeKnownPlanes(std::vector<GridLine_s>& lines, const std::vector<GridLine_s>& known) {
    for (GridLine_s& line : lines)
        for (const GridLine_s& one : known)
            if (one.axis == line.axis && std::abs(one.coordinate - line.coordinate) < SameLine) line.plane = one.plane;
}

// Lines keep their planes: as is known of them already, else in their order where they are as many as before, else as their bays tell.
// `isTyped`: by the user, and not brought together with the work of others.
std::vector<AxisChange_s> inheritPlanes(std::vector<GridLine_s>& lines, const std::vector<GridLine_s>& before, const db_grid_s& grid,
                                        const db_grid_s& former, bool isTyped) {
    std::vector<AxisChange_s> changes;
    for (int axis = 0; axis < 3; ++axis) {
        // A binary search, which needs both lists ordered by axis, as linesOf makes them.
        const auto now = std::ranges::equal_range(lines, axis, {}, &GridLine_s::axis);
        const auto old = std::ranges::equal_range(before, axis, {}, &GridLine_s::axis);
        const Vector_c along{double(axis == 0), double(axis == 1), double(axis == 2)};
        const Vector_c direction = geometry::TransformDirection(grid.frame.toGlobal, along);
        std::vector<const GridLine_s*> from, to;
        for (const GridLine_s& line : old)
            if (line.plane) from.push_back(&line);
        for (const GridLine_s& line : now) to.push_back(&line);
        // Must come before the planes of the new lines are cleared: the places take along which
        // planes are known already, and ReadBays goes by these.
        const GridPlaces_t newPlaces = placesOf(to, direction);
        for (GridLine_s& line : now) line.plane = 0;
        GridPlaces_t places = placesOf(from, direction);
        // Reads the plane without a check for null. It is called only for typed changes, where the
        // old lines have just been read together with their stored planes.
        const auto isMagnetic = [](const GridLine_s* line) { return read<db_plane_s>(line->plane)->magnetic != 0; };
        const GridArea_s area = AreaOf(former, before);
        const TypedLines_s typed{grid.id, axis, linesAt(area, before, axis), linesAt(AreaOf(grid, lines), {}, axis)};
        if (isTyped && !AreKnown(typed, direction) && std::ranges::all_of(from, isMagnetic)) CatchUp(places, newPlaces, direction, area);
        if (now.size() < old.size()) NoteUse(places, direction, area);  // the bay has gone in which there is no steel
        const Labels_e labels = grid.labels[axis] == former.labels[axis] ? Labels_e::Kept : Labels_e::Typed;
        std::optional<GridReading_s> reading = ReadBays(places, newPlaces, axis == 2, labels);
        if (reading) {
            // Index i counts old lines that have a plane, sorted by place, and the reading speaks
            // of new lines in sorted order as well; `number` leads from there back to the order in
            // `lines`. An old line without a counterpart hands its plane to nobody, and
            // placePlanes will erase it.
            for (size_t i = 0; i < from.size(); ++i)
                if (reading->line[i]) lines[size_t(to[*reading->line[i]]->number - 1)].plane = from[i]->plane;
        } else {
            // Without a reading, planes are handed on one by one in the order of the text. If the
            // bays weren't stretched, the axis gets no entry in the changes, and dragToLines
            // treats its planes as lines that moved singly or with the whole grid.
            for (size_t i = 0; i < std::min(now.size(), old.size()); ++i) now[i].plane = old[i].plane;
            if (!isStretched(from, to, places, newPlaces)) continue;
            reading = InOrder(places.size());
        }
        // Places before and now are measured along one direction, so they tell nothing about bays
        // once the axis has turned. Such an axis is left out of the changes too.
        const bool isTurned = geometry::Distance(direction, geometry::TransformDirection(former.frame.toGlobal, along)) > 1e-9;
        if (!from.empty() && !isTurned) changes.push_back({axis, direction, {places, newPlaces, *reading, axis == 2}});
    }
    return changes;
}

}  // namespace

db_plane_s PlaneOf(const GridLine_s& line, const db_grid_s& grid, const db_grid_s& before) {
    const db_plane_s* stored = read<db_plane_s>(line.plane);
    db_plane_s plane = stored ? *stored : db_plane_s();
    // What was set on a single plane outlives changes of the grid that don't concern it: a plane
    // with a colour of its own keeps it until the grid's colour changes. A new plane takes over
    // all values.
    const auto take = [&](auto& value, const auto& now, const auto& was) {
        if (!stored || now != was) value = now;
    };
    const int axis = line.axis;
    plane.kind = 3;
    plane.grid = grid.id;
    plane.axis = axis;
    plane.p = planePoints(grid, axis, line.coordinate);
    // A changed text has the last word on the name, even if just the coordinates of this axis
    // changed; otherwise the stored name stays.
    if (!stored || grid.labels[axis] != before.labels[axis] || grid.coordinates[axis] != before.coordinates[axis]) plane.name = line.label;
    take(plane.colour, grid.colour, before.colour);
    take(plane.magnetic, grid.magnetic, before.magnetic);
    take(plane.magneticExtension, grid.magneticExtension, before.magneticExtension);
    // The grid has two extensions for an axis, the plane four: entries 0 and 2 follow the first, 1
    // and 3 the second.
    for (int i = 0; i < 4; ++i) take(plane.extensions[i], grid.extensions[axis][i % 2], before.extensions[axis][i % 2]);
    return plane;
}

namespace {

void placePlanes(const std::vector<GridLine_s>& lines, const db_grid_s& grid, const db_grid_s& before) {
    // Planes inserted here refer to the grid as well, so their ids must be noted too, or the loop
    // below would erase them again.
    std::unordered_set<int> used;
    for (const GridLine_s& line : lines) {
        db_plane_s plane = PlaneOf(line, grid, before);
        if (line.plane) db().Update(plane);
        used.insert(line.plane ? line.plane : Insert(plane));
    }
    for (const int id : db().Referrers(grid.id, DB_PLANE)) {
        if (used.contains(id)) continue;
        edit<db_plane_s>(id, [](db_plane_s& plane) { plane.grid = 0; });  // or it would take a line of the grid along
        Erase(id);
    }
}

// How far the whole grid has gone: with its origin, or with all lines of a direction.
Vector_c shiftOf(const db_grid_s& before, const db_grid_s& grid, const std::vector<db_plane_s>& planes) {
    // The ways found below are differences of local coordinates, in which the origin has no part,
    // so nothing is counted twice.
    Vector_c shift = grid.origin - before.origin;
    for (const int axis : {0, 1, 2}) {
        std::vector<double> by;
        for (const db_plane_s& was : planes)
            if (const db_plane_s* now = was.axis == axis ? read<db_plane_s>(was.id) : nullptr)
                by.push_back(coordinateOf(grid, *now) - coordinateOf(before, was));
        const auto isAlike = [&](double one) { return std::abs(one - by[0]) < SameLine; };
        // A single line doesn't tell whether the grid has moved, so at least two must have gone
        // the same way: 0 and 6000 moved to 500 and 6500 add 500 along the axis. The test for size
        // comes first because by[0] needs an entry.
        if (by.size() < 2 || std::abs(by[0]) < SameLine || !std::ranges::all_of(by, isAlike)) continue;
        shift += geometry::TransformDirection(grid.frame.toGlobal, {axis == 0 ? by[0] : 0, axis == 1 ? by[0] : 0, axis == 2 ? by[0] : 0});
    }
    return shift;
}

// The planes as they were.
void dragAlong(std::vector<db_plane_s> planes, geometry::Extrema_c area, Ids_t standingIn, const Vector_c& shift, const GridArea_s& steel,
               const std::unordered_set<int>& moving) {
    std::erase_if(planes, [](const db_plane_s& was) { return !read<db_plane_s>(was.id); });
    std::erase_if(standingIn, [&](int id) { return moving.contains(id); });
    if (!standingIn.empty()) {
        // Steel inside the grid goes the whole way at once. The former planes and the area are
        // then shifted as well, so that Drag starts from where that steel is now and doesn't apply
        // the same way again.
        MoveWithGrid(standingIn, shift, steel, moving);
        Settle();
        for (db_plane_s& plane : planes)
            for (Vector_c& p : plane.p) p += shift;
        area = geometry::TransformBox(Translation(shift), area);
    }
    std::vector<std::shared_ptr<const store::Record_s>> before;
    for (const db_plane_s& plane : planes) before.push_back(plane.Clone());
    Drag(before, moving, area);
}

// Bays keep their steel. What is bound to a line by a distance follows that line, unless it has come along already.
void dragBays(const AxisChange_s& change, const std::vector<db_plane_s>& before, const GridArea_s& steel, const TypedLines_s& typed,
              const geometry::Extrema_c& area, std::unordered_set<int> moving, const Ahead_s& ahead = {}) {
    // `moving` is a copy: what is moved along this axis is kept from being dragged again here, but
    // can still be moved along the next one.
    std::vector<db_plane_s> planes;
    std::ranges::copy_if(before, std::back_inserter(planes), [&](const db_plane_s& plane) { return plane.axis == change.axis; });
    if (std::ranges::all_of(planes, &db_plane_s::magnetic) && !change.by.IsNone()) {
        moving.merge(DragBays(change.by, change.direction, steel, typed, moving, ahead));
        // These are copies, the stored planes stay magnetic. DragBays has done the work of the
        // magnets, and dragAlong gets the planes without magnetism for what is bound to them by a
        // distance.
        for (db_plane_s& plane : planes) plane.magnetic = 0;
    }
    dragAlong(planes, area, {}, {}, steel, moving);
}

void dragToLines(const GridThen_s& then, const db_grid_s& grid, const std::vector<GridLine_s>& lines,
                 const std::vector<AxisChange_s>& changes, const std::unordered_set<int>& moving, Ahead_s ahead = {}) {
    const bool areMagnetic = !then.planes.empty() && std::ranges::all_of(then.planes, &db_plane_s::magnetic);
    std::vector<db_plane_s> others = then.planes;
    // Axes with bays to follow are dealt with at the end; here remain the planes of the other
    // axes, including turned ones.
    std::erase_if(others, [&](const db_plane_s& plane) { return std::ranges::count(changes, plane.axis, &AxisChange_s::axis); });
    Vector_c shift = shiftOf(then.grid, grid, others);
    // Takes out the part of the shift that lies along a changed axis, because the bays move their
    // steel along it themselves. A shift of 500, 300 with a change along the first axis leaves 0,
    // 300.
    for (const AxisChange_s& change : changes) shift -= change.direction * geometry::Dot(shift, change.direction);
    const bool goesAsAWhole = geometry::Length(shift) > SameLine && areMagnetic;
    geometry::Extrema_c area;
    for (const GridLine_s& line : then.lines)
        for (const Vector_c& p : {line.a, line.b}) area.Add(p);
    GridArea_s steel = AreaOf(then.grid, then.lines);
    dragAlong(others, area, goesAsAWhole ? StandingIn(steel) : Ids_t(), shift, steel, moving);
    const GridArea_s now = AreaOf(grid, lines);
    // From here on the steel may stand at its old or its new place, so the box covers both. Axes
    // that moved as a whole get their new coordinates, as their steel has gone there already.
    steel.box.Add(now.box);
    for (const int axis : {0, 1})
        if (goesAsAWhole && !std::ranges::count(changes, axis, &AxisChange_s::axis))
            steel.plan.at[size_t(axis)] = now.plan.at[size_t(axis)];
    for (const GridLine_s& line : lines)
        for (const Vector_c& p : {line.a, line.b}) area.Add(p);
    const auto isChange = [](const AxisChange_s& change) { return !change.by.IsNone(); };
    // With changes along two or more axes, what stands in the grid is collected before the first
    // of them moves anything. Where former places were handed in, this is left out.
    if (areMagnetic && ahead.places.empty() && std::ranges::count_if(changes, isChange) > 1) {
        const Ids_t standing = StandingIn(steel);
        ahead.standing.insert(standing.begin(), standing.end());
    }
    for (const AxisChange_s& change : changes) {
        if (&change != &changes.front()) Settle();  // what lines of other directions have moved
        const TypedLines_s typed{steel.grid, change.axis, linesAt(steel, then.lines, change.axis),
                                 linesAt(now, LinesOf(grid), change.axis)};
        dragBays(change, then.planes, steel, typed, area, moving, ahead);
        ahead.settled.push_back(change.direction);
        // The steel now stands at the new lines of this axis, and the next axis has to look for it
        // there. Levels have no place in the plan.
        if (change.axis < 2) steel.plan.at[size_t(change.axis)] = now.plan.at[size_t(change.axis)];
    }
}

}  // namespace

std::vector<GridLine_s> LinesOf(const db_grid_s& grid) {
    std::vector<const db_plane_s*> planes;
    // With an id of 10 or less no planes are looked up, and the lines come from the text of the
    // grid alone.
    for (const int id : grid.id > 10 ? db().Referrers(grid.id, DB_PLANE) : Ids_t())
        if (const auto* const plane = read<db_plane_s>(id)) planes.push_back(plane);
    return linesOf(grid, planes);
}

std::vector<std::vector<GridLine_s>> AllGrids() {
    std::vector<std::vector<GridLine_s>> grids;
    for (const int id : db().Ids(DB_RASTER))
        if (const auto* const grid = read<db_grid_s>(id)) grids.push_back(LinesOf(*grid));
    return grids;
}

GridCrossing_s CrossingAt(const std::vector<std::vector<GridLine_s>>& grids, const Vector_c& point) {
    const auto isOver = [&point](const GridLine_s& line) {  // within half a millimetre
        const double dx = line.b.x - line.a.x, dy = line.b.y - line.a.y;
        // The left side is the distance in plan times the length of the line, which saves a
        // division: for a line of 6000 and a point 0.4 beside it, 2400 < 3000 holds. The line
        // counts as endless, and one that has no length in plan is over no point.
        return std::abs(dx * (point.y - line.a.y) - dy * (point.x - line.a.x)) < 0.5 * std::hypot(dx, dy);
    };
    // The first grid that has a line of both directions over the point wins. If there is none,
    // both labels stay empty.
    for (const std::vector<GridLine_s>& grid : grids) {
        const auto lineOf = [&](int axis) {
            return std::ranges::find_if(grid, [&](const GridLine_s& line) { return line.axis == axis && isOver(line); });
        };
        if (const auto x = lineOf(0), y = lineOf(1); x != grid.end() && y != grid.end()) return {x->label, y->label};
    }
    return {};
}

// With the same grid as before and now, stored planes keep what was set on them, while lines
// without a plane get a new one. Planes that belong to no line are erased.
void MakePlanes(const db_grid_s& grid) { placePlanes(LinesOf(grid), grid, grid); }

// The planes are copied, so that the result still holds the old places after the stored ones have
// been overwritten.
GridThen_s GridNow(const db_grid_s& grid) {
    GridThen_s now{grid, LinesOf(grid), {}};
    for (const GridLine_s& line : now.lines)
        if (const auto* const plane = read<db_plane_s>(line.plane)) now.planes.push_back(*plane);
    return now;
}

GridThen_s GridWith(const db_grid_s& grid, std::vector<db_plane_s> planes) {
    std::vector<const db_plane_s*> all;
    for (const db_plane_s& plane : planes) all.push_back(&plane);
    // Must be done before `planes` is moved from, as `all` points into it.
    std::vector<GridLine_s> lines = linesOf(grid, all);
    return {grid, std::move(lines), std::move(planes)};
}

// While such an object lives, FollowGrid takes changes as not typed, so inheritPlanes doesn't call
// CatchUp. There is one flag, not a counter: the first object to go ends the state for others.
BringTogether_c::BringTogether_c() { isBringingTogether = true; }
BringTogether_c::~BringTogether_c() {
    isBringingTogether = false;
    linesToCome.clear();
}
// Holds for one grid: the next FollowGrid takes the lines and leaves the list empty, and what
// nobody has taken goes with the destructor.
void BringTogether_c::Know(std::vector<GridLine_s> lines) { linesToCome = std::move(lines); }

void FollowGrid(const db_grid_s& before, const db_grid_s& grid) {
    NoteContacts();
    // Has to happen before GridNow copies the planes, because dragToLines and inheritPlanes decide
    // by the magnetism of the former planes.
    if (grid.magnetic != before.magnetic)  // holds for the change that it comes with
        for (const GridLine_s& line : LinesOf(before))
            if (line.plane) edit<db_plane_s>(line.plane, [&](db_plane_s& plane) { plane.magnetic = grid.magnetic; });
    // The order matters: the old state is copied before placePlanes overwrites it, and the planes
    // are inherited before they are placed, or all lines would get new planes and the old ones
    // would be erased. The dragging comes last, as it compares the copies with what is stored now.
    const GridThen_s then = GridNow(before);
    std::vector<GridLine_s> lines = linesOf(grid, {});
    takeKnownPlanes(lines, std::exchange(linesToCome, {}));
    const std::vector<AxisChange_s> changes = inheritPlanes(lines, then.lines, grid, before, !isBringingTogether);
    placePlanes(lines, grid, before);
    const NoteDragged_c isWorkOfGrid;
    const CutsWithFloors_c cuts;
    dragToLines(then, grid, lines, changes, TakeLeftBehind());
    cuts.Follow();
}

// For a grid whose planes are stored in their new places already: these are looked up by
// coordinate, and none is created or erased. Parts in `others` count as moved, and placesThen
// tells where parts were. Nothing happens if the grid is gone.
void BringToGrid(const GridThen_s& then, const std::unordered_set<int>& others, const PointsOfParts_t& placesThen) {
    const db_grid_s* const stored = read<db_grid_s>(then.grid.id);
    if (!stored) return;
    const db_grid_s grid = *stored;
    std::vector<GridLine_s> lines = linesOf(grid, {});
    takeKnownPlanes(lines, LinesOf(grid));
    const std::vector<AxisChange_s> changes = inheritPlanes(lines, then.lines, grid, then.grid, false);
    dragToLines(then, grid, lines, changes, others, {placesThen});
}

void FollowPlane(const db_plane_s& before) {
    const db_plane_s* plane = read<db_plane_s>(before.id);
    const db_grid_s* stored = plane ? read<db_grid_s>(plane->grid) : nullptr;
    if (!stored) return;
    db_grid_s grid = *stored;
    // Both places are measured in the grid as it is stored, whose text must still have the old
    // coordinate. With lines at 0, 6000, 12000 and the second moved to 6500, the distances become
    // 0, 6500, 5500, so the third line stays where it is.
    const double from = coordinateOf(grid, before), to = coordinateOf(grid, *plane);
    std::vector<double> at = coordinatesOf(grid.coordinates[plane->axis]);
    const auto found = std::ranges::find_if(at, [&](double one) { return std::abs(one - from) < SameLine; });
    if (found == at.end() || std::abs(from - to) < SameLine) return;
    *found = to;
    grid.coordinates[plane->axis] = coordinateText(at);
    db().Update(grid);
}

void DragWithLines(std::vector<std::shared_ptr<const store::Record_s>> before, const std::unordered_set<int>& moving) {
    // One magnet that is no plane of a grid is enough to make this false; then contacts aren't
    // noted and cuts with floors don't follow.
    const bool areOfGrid = !before.empty() && std::ranges::all_of(before, [](const auto& magnet) {
        const auto* const plane = dynamic_cast<const db_plane_s*>(magnet.get());
        return plane && plane->grid;
    });
    if (areOfGrid) NoteContacts();
    const std::optional<NoteDragged_c> isWorkOfGrid = areOfGrid ? std::optional<NoteDragged_c>(std::in_place) : std::nullopt;
    const std::optional<CutsWithFloors_c> cuts = areOfGrid ? std::optional<CutsWithFloors_c>(std::in_place) : std::nullopt;
    std::map<std::pair<int, int>, std::vector<db_plane_s>> moved;  // by grid and axis
    // Left out here, and so left to Drag below, are planes whose grid moves itself and planes that
    // no longer lie square to their axis.
    for (const auto& magnet : before)
        if (const auto* plane = dynamic_cast<const db_plane_s*>(magnet.get()); plane && !moving.contains(plane->grid))
            if (const db_grid_s* grid = read<db_grid_s>(plane->grid); grid && AxisOfPlane(*grid, *plane) == plane->axis)
                moved[{grid->id, plane->axis}].push_back(*plane);
    for (const auto& [of, planes] : moved) {
        const db_grid_s grid = *read<db_grid_s>(of.first);
        const int axis = of.second;
        const Vector_c direction =
            geometry::TransformDirection(grid.frame.toGlobal, {double(axis == 0), double(axis == 1), double(axis == 2)});
        std::vector<std::pair<double, double>> places;  // before and now
        bool areMagnetic = true;
        for (const int id : db().Referrers(grid.id, DB_PLANE)) {
            const db_plane_s& plane = *read<db_plane_s>(id);
            if (plane.axis != axis) continue;
            const auto was = std::ranges::find(planes, id, &db_plane_s::id);
            areMagnetic &= plane.magnetic && AxisOfPlane(grid, plane) == axis;
            // A plane that hasn't moved enters with the same place twice. With the middle one of
            // 0, 6000, 12000 moved to 6500, the pairs tell that bays of 6000 and 6000 have become
            // 6500 and 5500.
            places.emplace_back(geometry::Dot((was == planes.end() ? plane : *was).p[0], direction), geometry::Dot(plane.p[0], direction));
        }
        std::ranges::sort(places);
        // Bays can be followed only if all lines of the axis are magnetic and square to it, at
        // least one has stayed, and none has passed another. Otherwise the planes remain in
        // `before`, and Drag treats them like other magnets.
        if (!areMagnetic || places.size() <= planes.size() || !std::ranges::is_sorted(places, {}, &std::pair<double, double>::second))
            continue;
        GridPlaces_t was, now;
        for (const auto& [from, to] : places) {
            was.push_back({from, {}});
            now.push_back({to, {}});
        }
        geometry::Extrema_c area;
        const std::vector<GridLine_s> lines = LinesOf(grid);
        for (const GridLine_s& line : lines)
            for (const Vector_c& p : {line.a, line.b}) area.Add(p);
        for (const db_plane_s& plane : planes) area.Add(plane.p[0]);
        GridArea_s steel = AreaOf(grid, lines);
        // The steel still stands at the old places of the moved planes, so these are added to the
        // box, and for axes 0 and 1 to the plan as well.
        for (const db_plane_s& plane : planes) {
            const Vector_c was = steel.Of(plane.p[0]);
            steel.box.Add(was);
            if (axis < 2) steel.plan.at[size_t(axis)].push_back(axis == 0 ? was.x : was.y);
        }
        Settle();  // as above
        dragBays({axis, direction, {was, now, InOrder(places.size()), axis == 2}}, planes, steel, {}, area, moving);
        // These planes are done; left in the list, they would be dragged a second time at the end.
        std::erase_if(before, [&](const auto& magnet) { return std::ranges::count(planes, magnet->id, &db_plane_s::id) > 0; });
    }
    Drag(before, moving);
    if (cuts) cuts->Follow();
}

int AxisOfPlane(const db_grid_s& grid, const db_plane_s& plane) {
    const Vector_c across = geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]);
    const Vector_c normal = geometry::Normalised(geometry::TransformDirection(grid.frame.toLocal, across));
    const double parts[] = {std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
    const auto axis = std::ranges::max_element(parts);
    // The sign is ignored, as a plane may face either way. The limit lets through a tilt of about
    // 0.045 mm in a metre; beyond that the plane belongs to no axis, which -1 tells.
    return *axis > 1 - 1e-9 ? int(axis - parts) : -1;
}

bool TakeLineOf(const db_plane_s& plane) {
    const db_grid_s* stored = read<db_grid_s>(plane.grid);
    if (!stored) return false;
    const int axis = plane.axis;
    const double coordinate = coordinateOf(*stored, plane);
    // If there is a line at this place already, the text stays as it is, and the answer tells
    // whether that line is still without a plane.
    for (const GridLine_s& line : LinesOf(*stored))
        if (line.axis == axis && std::abs(line.coordinate - coordinate) < SameLine) return !line.plane;
    db_grid_s grid = *stored;
    std::vector<double> at = coordinatesOf(grid.coordinates[axis]);
    std::vector<std::string> labels = labelsOf(grid.labels[axis]);
    // Expects ascending coordinates. A plane A1 at 3000 between A at 0 and B at 6000 gives 0,
    // 3000, 6000 and the labels A A1 B.
    const auto place = std::ranges::upper_bound(at, coordinate);
    const size_t i = size_t(place - at.begin());
    at.insert(place, coordinate);
    // Labels are separated by blanks, so an empty name would vanish and those behind it would slip
    // by one line; "-" holds the place. If the labels end before this line, none is added, as it
    // would land on an earlier one.
    if (i <= labels.size()) labels.insert(labels.begin() + i, plane.name.empty() ? "-" : plane.name);
    grid.coordinates[axis] = coordinateText(at);
    grid.labels[axis] = labelText(labels);
    return db().Update(grid);
}

// Takes coordinates, not distances; these are made from them here. The grid isn't stored.
void SetLines(db_grid_s& grid, int axis, const std::vector<double>& coordinates, const std::vector<std::string>& labels) {
    grid.coordinates[axis] = coordinateText(coordinates);
    grid.labels[axis] = labelText(labels);
}

bool WithoutLine(db_grid_s& grid, const db_plane_s& plane) {
    const int axis = plane.axis;
    const double coordinate = coordinateOf(grid, plane);
    std::vector<double> at = coordinatesOf(grid.coordinates[axis]);
    const auto found = std::ranges::find_if(at, [&](double one) { return std::abs(one - coordinate) < SameLine; });
    if (found == at.end()) return false;
    std::vector<std::string> labels = labelsOf(grid.labels[axis]);
    // The label goes by the index of the line, which has to be taken before the erasing below
    // makes `found` invalid. Lines past the last label have none to lose.
    if (const size_t i = size_t(found - at.begin()); i < labels.size()) labels.erase(labels.begin() + i);
    at.erase(found);
    // The bays on both sides become one: 0, 6000, 12000 without the middle line is written as 0,
    // 12000. Storing the grid is left to the caller.
    grid.coordinates[axis] = coordinateText(at);
    grid.labels[axis] = labelText(labels);
    return true;
}

}  // namespace model::objects

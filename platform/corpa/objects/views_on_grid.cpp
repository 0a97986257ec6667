/*
 * Snapshots the planes and extents of the grids before they change, and afterwards takes along the
 * views that lay in those planes. ViewsOnGrid_c has to be built before the change, as Follow
 * compares its copies with the records of now: it moves and renames each view with its plane,
 * sorts out clashing names, widens boxes and writes back what differs. The set of staying views is
 * shared by the whole file. ViewsWhileOthersCome_c fills it to hold its views back from any Follow
 * in between, then turns it round for one pass at the end.
 */
#include "corpa/objects/views_on_grid.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/records/service_records.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

Vector_c normalOf(const db_plane_s& plane) {
    return geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
}

// The view may look along the normal or against it. The cosine of 0.9999 allows about 0.8 degrees,
// and the distance is taken along the normal: a view at 3500.4 lies in a level at 3500, one at
// 3500.6 doesn't.
bool liesIn(const applView_t& view, const db_plane_s& plane) {
    const Vector_c normal = normalOf(plane), front = geometry::TransformDirection(view.view_system.toGlobal, {0, 0, 1});
    return std::abs(geometry::Dot(front, normal)) > 0.9999 &&
           std::abs(geometry::Dot(view.view_system.toGlobal.t - plane.p[0], normal)) < 0.5;
}

bool isNamedAfter(const applView_t& view, const db_plane_s& plane) {  // "GRID 2" after 2, but not after 12
    if (plane.name.empty() || !view.name.ends_with(plane.name)) return false;
    const size_t prefix = view.name.size() - plane.name.size();
    // Without a prefix the name is the label itself. The cast is needed because isalnum is
    // undefined for negative characters.
    return !prefix || !std::isalnum(static_cast<unsigned char>(view.name[prefix - 1]));
}

bool isFlat(const applView_t& view) { return view.projection == 0; }

// A shift counts along the normal alone, so a plane whose points slide within it leaves the view
// where it is: from (0,0,3500) to (200,0,4200) the view goes up by 700. In that case the box stays
// as it is here.
void place(applView_t& view, const db_plane_s& before, const db_plane_s& now) {
    const Vector_c normal = normalOf(now);
    geoMatrix4x3_t by = FromTo(SystemThrough(before.p.data()), SystemThrough(now.p.data()));
    const bool isTurned = geometry::Distance(normalOf(before), normal) > 1e-9;
    if (isTurned) {
        // The result is again parallel to the axes, a hull around the turned box, and may be
        // larger than that was.
        const geometry::Extrema_c area = geometry::TransformBox(by, {view.box_min, view.box_max});
        view.box_min = area.min;
        view.box_max = area.max;
    } else {
        by = geoMatrix4x3_t();
        by.t = normal * geometry::Dot(now.p[0] - before.p[0], normal);
    }
    // Both systems take the same global step, and each inverse is computed anew so that the pair
    // goes on matching.
    for (geoTransformation_t* system : {&view.view_system, &view.display_system}) {
        system->toGlobal = geometry::After(by, system->toGlobal);
        system->toLocal = geometry::Inverse(system->toGlobal);
    }
}

constexpr const char* lineOfView = "__made for line";

// The view as it goes with its plane; as it was where it has none, or stays
applView_t followed(const applView_t& view, const std::vector<db_plane_s>& before) {
    // A flat view belongs to a plane by its place alone; another one must bear its label, too.
    // Several grids may have planes there, so the noted line wins, then those that the view is
    // named after, then whatever lies there.
    std::vector<const db_plane_s*> own;
    for (const db_plane_s& plane : before)
        if (liesIn(view, plane) && (isFlat(view) || isNamedAfter(view, plane))) own.push_back(&plane);
    const auto line = std::ranges::find(own, LineOfView(view.id), &db_plane_s::id);
    const bool isMadeForIt = line != own.end();
    if (isMadeForIt)
        own = {*line};
    else if (std::ranges::any_of(own, [&](const db_plane_s* plane) { return isNamedAfter(view, *plane); }))
        std::erase_if(own, [&](const db_plane_s* plane) { return !isNamedAfter(view, *plane); });
    // A plane that was deleted counts as staying, which also means that the record read below
    // exists.
    const auto stays = [&](const db_plane_s* plane) {
        const auto* now = read<db_plane_s>(plane->id);
        return !now || (now->p == plane->p && now->name == plane->name);
    };
    // One unchanged plane among several in the same place is enough to hold the view.
    if (own.empty() || std::ranges::any_of(own, stays)) return view;
    const db_plane_s &was = *own.front(), &now = *read<db_plane_s>(was.id);
    // The others are taken as they are now, the view as it was before. Where a level "+3500" goes
    // up but another grid still has a "+3500" at the old height, the view stays there. If it was
    // made for a line, a level of that name replaces this just within the same grid.
    const auto isReplaced = [&](int id) {  // by another level of its height, or by its own line, which has come back
        const auto* other = read<db_plane_s>(id);
        const bool isSameLevel = other && other->axis == 2 && other->name == was.name && (!isMadeForIt || other->grid == was.grid);
        return other && id != was.id && liesIn(view, *other) && (isSameLevel || (!isNamedAfter(view, was) && isNamedAfter(view, *other)));
    };
    if (std::ranges::any_of(db().Ids(DB_PLANE), isReplaced)) return view;
    applView_t moved = view;
    if (!(was.p == now.p)) place(moved, was, now);
    if (!now.name.empty()) moved.name = WithNewLabel(view.name, was.name, now.name);
    return moved;
}

// A plan that reaches down to the level below it goes on doing so in another storey: parts between two levels keep their height over that.
void followLevelBelow(applView_t& view, const applView_t& old, const std::vector<db_plane_s>& before) {
    // Here old is the view before its plane moved, and view the one already placed. From 3500 with
    // a depth of 3500 it reached the level at 0; raised to 4200 while that level stays, it gets a
    // depth of 4200.
    constexpr int upwards = 2;
    const double was = old.view_system.toGlobal.t.z, end = was - old.depth_down;
    const bool isFromAbove = geometry::TransformDirection(old.view_system.toGlobal, {0, 0, 1}).z > 0.9999;
    const auto isOwn = [&](const db_plane_s& plane) { return plane.axis == upwards && liesIn(old, plane); };
    if (!isFromAbove || old.depth_down <= 0 || std::ranges::none_of(before, isOwn)) return;
    // The highest level at or below the end of the view, with 1 as tolerance; its own level is
    // left out by the second limit.
    const db_plane_s* below = nullptr;
    for (const db_plane_s& plane : before)
        if (plane.axis == upwards && plane.p[0].z < end + 1 && plane.p[0].z < was - 1 && (!below || plane.p[0].z > below->p[0].z))
            below = &plane;
    // An end 300 above that level keeps those 300 over it. One that stops 500 or more above it
    // doesn't count as reaching it, and the depth remains.
    constexpr double reached = 500;
    const auto* now = below && end - below->p[0].z < reached ? read<db_plane_s>(below->id) : nullptr;
    const double depth = now ? view.view_system.toGlobal.t.z - (now->p[0].z + end - below->p[0].z) : 0;
    // Also leaves the depth alone where no level was found, or where the levels have come so close
    // that nothing would remain.
    if (depth > 1) view.depth_down = depth;
}

geometry::Extrema_c endsOf(const db_grid_s& grid) {  // first and last line of each direction; empty for a turned grid
    constexpr std::array axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};
    geometry::Extrema_c ends;
    for (const GridLine_s& line : LinesOf(grid)) {
        const auto axis = axes[size_t(line.axis)];
        // A line of one direction has the same coordinate in it at both ends. More than 1 of
        // difference means a turned grid, and the whole result is given up, so that Follow passes
        // over that grid.
        if (std::abs(line.a.*axis - line.b.*axis) > 1) return {};
        ends.min.*axis = std::min(ends.min.*axis, line.a.*axis);
        ends.max.*axis = std::max(ends.max.*axis, line.a.*axis);
    }
    return ends;
}

struct Ends_s {  // of a grid
    geometry::Extrema_c before, now;
};

// Where a view holds the outermost line of all grids that it shows, it goes on doing so.
void grow(applView_t& view, const std::vector<Ends_s>& grids) {
    // A copy, so that all three axes are judged by the box as it was and not by borders that have
    // been shifted in this loop.
    const geometry::Extrema_c box{view.box_min, view.box_max};
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        geometry::Extrema_c before, now;  // of those that it holds on this side
        for (const auto& [was, is] : grids) {
            if (!box.Overlaps(was)) continue;
            // A grid with a line outside the box on this side was cut off there already and has no
            // say in this border.
            if (was.min.*axis >= box.min.*axis) {
                before.min.*axis = std::min(before.min.*axis, was.min.*axis);
                now.min.*axis = std::min(now.min.*axis, is.min.*axis);
            }
            if (was.max.*axis <= box.max.*axis) {
                before.max.*axis = std::max(before.max.*axis, was.max.*axis);
                now.max.*axis = std::max(now.max.*axis, is.max.*axis);
            }
        }
        // The margin is kept: a box from -1000 with the first line at 0 begins at -7000 once that
        // line is at -6000. With first lines at 0 and 2000, moving the second one to 3000 changes
        // nothing, as the outermost is still at 0.
        view.box_min.*axis += now.min.*axis - before.min.*axis;
        view.box_max.*axis += now.max.*axis - before.max.*axis;
    }
}

// Ids of views that Follow neither moves nor renames. Shared by all objects of both classes, so
// two ViewsWhileOthersCome_c must not live at the same time.
std::set<int> staying;  // whatever grids change now

// Gives 0 where there is none, and the first one where several bear that name.
int viewCalled(const std::string& name) {
    const Ids_t views = db().Ids(DB_VIEW);
    const auto found = std::ranges::find_if(views, [&name](int id) { return read<applView_t>(id) && read<applView_t>(id)->name == name; });
    return found == views.end() ? 0 : *found;
}

}  // namespace

void NoteLineOfView(const std::string& view, int plane) {
    if (const int id = viewCalled(view)) db().SetAttribute(id, lineOfView, plane);
}

int LineOfView(int view) {
    const store::Object_s* row = db().Find(view);
    // get_if takes a null pointer, too: a missing attribute, or one of another type, ends as 0.
    const auto* line = row ? std::get_if<int32_t>(row->Attribute(lineOfView)) : nullptr;
    return line ? *line : 0;
}

int LineOfView(const std::string& name) { return LineOfView(viewCalled(name)); }

std::string WithNewLabel(const std::string& view, const std::string& before, const std::string& now) {
    const size_t dash = view.find_last_not_of("0123456789");
    const bool isNumbered = dash != std::string::npos && view[dash] == '-' && dash + 1 < view.size();
    // First without the trailing number, then with it, because a label may itself look like one:
    // in "PLAN -3500" the part before the dash doesn't end with "-3500", but the whole name does.
    for (const size_t end : {isNumbered ? dash : view.size(), view.size()}) {
        // The minimum keeps the start from going below zero. A label longer than the name then
        // fails the comparison.
        const size_t start = end - std::min(end, before.size());
        const bool isLabel = !before.empty() && view.compare(start, end - start, before) == 0;
        if (isLabel && (!start || !std::isalnum(static_cast<unsigned char>(view[start - 1]))))
            return view.substr(0, start) + now + view.substr(end);
    }
    return view;
}

// Copies, since the records are about to change. Planes without a grid are left out, so views in
// these don't follow.
ViewsOnGrid_c::ViewsOnGrid_c() {
    for (const int id : db().Ids(DB_PLANE))
        if (const auto* plane = read<db_plane_s>(id); plane && plane->grid) planes.push_back(*plane);
    for (const int id : db().Ids(DB_RASTER))
        if (const auto* grid = read<db_grid_s>(id)) ends.emplace_back(id, endsOf(*grid));
}

void ViewsOnGrid_c::Follow() const {
    std::map<int, applView_t> before, now;
    for (const int id : db().Ids(DB_VIEW)) {
        const auto* view = db().Get<applView_t>(id);
        if (!view || view->name.empty() || view->name[0] == '(') continue;  // temporary
        before.emplace(id, *view);
        // Staying views are entered as well, for their names have to count when the others are
        // renamed.
        now.emplace(id, staying.contains(id) ? *view : followed(*view, planes));
    }
    // Where a view of that name stays, the other one does, too.
    const auto isTaken = [&](const auto& entry) {
        // Just a view that has got a new name can clash; one with its old name is left alone.
        const auto& [id, view] = entry;
        const auto hasName = [&](const auto& other) { return other.first != id && other.second.name == view.name; };
        return view.name != before.at(id).name && std::ranges::any_of(now, hasName);
    };
    // Each round puts one view back entirely, place and name. That may take a name from another
    // one, so the search starts again; it ends because a view with its old name isn't found a
    // second time.
    for (auto taken = std::ranges::find_if(now, isTaken); taken != now.end(); taken = std::ranges::find_if(now, isTaken))
        taken->second = before.at(taken->first);
    std::vector<Ends_s> grids;
    for (const auto& [grid, was] : ends) {
        const auto* changed = read<db_grid_s>(grid);
        // A deleted grid gives empty ends, and like a turned one it doesn't widen any view.
        const Ends_s both{was, changed ? endsOf(*changed) : geometry::Extrema_c()};
        if (!both.before.IsEmpty() && !both.now.IsEmpty()) grids.push_back(both);
    }
    const bool hasParts = !db().Ids(DB_PART).empty();  // which go along, and are to be seen in 3-D, too
    for (auto& [id, view] : now) {
        if (staying.contains(id)) continue;
        if (isFlat(view) || hasParts) grow(view, grids);
        const applView_t& old = before.at(id);
        if (isFlat(view)) followLevelBelow(view, old, planes);
        const bool isMoved = view.depth_down != old.depth_down || !(view.view_system.toGlobal.t == old.view_system.toGlobal.t) ||
                             !(view.box_min == old.box_min) || !(view.box_max == old.box_max) || view.name != old.name;
        if (isMoved) db().Update(view);
    }
}

// The member with the planes and ends is built before this body runs, so it holds the state before
// the others come.
ViewsWhileOthersCome_c::ViewsWhileOthersCome_c() {
    const Ids_t views = db().Ids(DB_VIEW);
    staying = {views.begin(), views.end()};
}
ViewsWhileOthersCome_c::~ViewsWhileOthersCome_c() { staying.clear(); }

// Taken out of the set, these may follow in the meantime, and since the set is turned round at the
// end they are left out of the last pass.
void ViewsWhileOthersCome_c::Leave(const std::set<int>& come) {
    std::erase_if(staying, [&come](int id) { return come.contains(id); });
}

void ViewsWhileOthersCome_c::Follow() {
    // With views 1 and 2 from before and 3 that has come, the set goes from {1, 2} to {3}: now the
    // old ones follow and the new one stays.
    const std::set<int> going = std::exchange(staying, {});
    std::ranges::copy_if(db().Ids(DB_VIEW), std::inserter(staying, staying.end()), [&going](int id) { return !going.contains(id); });
    before.Follow();
    staying.clear();
}

}  // namespace model::objects

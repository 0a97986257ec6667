// Where objects lie in the model, between the lines of the grid and above each other.

#include "plana/digests/digest.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/likeness.h"
#include "corpa/model/model.h"
#include "corpa/records/assembly.h"
#include "corpa/records/grid.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/digests/answers.h"
#include "plana/making/all_bases.h"
#include "plana/making/making.h"
#include "plana/making/plan_levels.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Puts into the hash what a drawing tells about where things lie, which addPlace chooses by the
// kind of the source. Objects that share a mark share the drawing, so distances and heights are
// gathered from all of them into sets, where repeated values fall together and the order of
// objects doesn't matter. A view is kept in the system of its object: inOwnSystem takes it there,
// and moving it with the toGlobal of an equal's system shows where the view would lie on that one.
// The work is done in the global system, whatever plane is current.
drCoordinateSystem_s moved(const drCoordinateSystem_s& system, const geoMatrix4x3_t& by) {
    return {geometry::TransformPoint(by, system.origin), geometry::TransformPoint(by, system.xPoint),
            geometry::TransformPoint(by, system.yPoint)};
}

// Of a source of that kind: the ends of the grid up to a line feed, then the filter of the view
void addGrowth(Hash_c& hash, const Source_s& source) {
    const size_t end = source.filter.find('\n');
    const drBox_s area = followedLines(source.system, source.box, source.filter.substr(0, end));
    // A grid that hasn't grown adds nothing, so the hash is as it would be without this source.
    if (area == source.box) return;
    const std::string filter = source.filter.substr(end + 1);
    const std::vector<int> before = objectsInArea(source.system, source.box, filter);
    const std::set<int> known(before.begin(), before.end());
    // Only parts that the larger area holds and the former one doesn't are counted. Growth over
    // empty ground therefore changes nothing.
    for (const int object : objectsInArea(source.system, area, filter))
        if (model().Get<db_part_s>(object) && !known.contains(object)) hash.Add(uint64_t(object));
}

std::set<std::string> distancesInGrid(int object, const drCoordinateSystem_s& inOwn, const drBox_s& box, double Vector_c::*axis) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::set<std::string> distances;
    // Equals without a system of their own are passed over, so the set may be empty.
    for (const int equal : equalsOf(object))
        if (const auto own = ownSystem(equal)) distances.insert(gridDistances(moved(inOwn, systemOf(*own).toGlobal), box, axis));
    return distances;
}

}  // namespace

// An assembly is placed by its main part; other objects stand for themselves.
int mainPartOf(int object) { return model().Get<db_assembly_s>(object) ? state().modelLibrary->GetMainPart(object) : object; }

std::optional<drCoordinateSystem_s> inOwnSystem(const drView_s& view) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto own = ownSystem(view.part_id);
    return own ? std::optional(moved(view.system, systemOf(*own).toLocal)) : std::nullopt;
}

// Sources of a kind that isn't named here add nothing, ordinary views among them. Callers can thus
// pass each source without looking at its kind first.
void addPlace(Hash_c& hash, const Source_s& source) {
    if (source.kind == DISTANCES)
        for (const std::string& distance :
             distancesInGrid(source.object, source.system, source.box, source.filter == "x" ? &Vector_c::x : &Vector_c::y))
            hash.Add(distance);
    if (source.kind == LEVELS)
        for (const auto& [start, end] : heightsOf(source.object)) {
            hash.Add(uint64_t(start));
            hash.Add(uint64_t(end));
        }
    // The side counts only while all equals lie alike. When one of them is turned, this part drops
    // out of the hash, which then differs as well.
    if (const auto own = source.kind == NORTH ? ownSystem(source.object) : std::nullopt; own && doEqualsLieAlike(source.object))
        hash.Add(sideThatLooksNorth(moved(source.system, systemOf(*own).toGlobal)));
    if (source.kind == GROWTH) addGrowth(hash, source);
    if (source.kind == BASES) hash.Add(heightsOfBases(source.system, source.box, source.filter));
    if (source.kind == PLANE) hash.Add(gridPlaneText(std::atoi(source.filter.c_str())));
    // The filter holds the id of the plane as text. The name is what counts, so renaming the line
    // changes the hash.
    if (const auto* plane = source.kind == LABEL ? model().Get<db_plane_s>(std::atoi(source.filter.c_str())) : nullptr)
        hash.Add(plane->name);
    if (source.kind != GRIDS) return;
    hash.Add(gridLinesText(source.system, source.box));
    // The lines alone wouldn't show an object that moves between the same ones, so its own system
    // counts too.
    if (const auto own = ownSystem(source.object)) {
        hash.Add(own->origin);
        hash.Add(own->xPoint);
        hash.Add(own->yPoint);
    }
}

// Empty when the object is gone or the library has no system for it, which callers must check.
std::optional<drCoordinateSystem_s> ownSystem(int object) {
    const geometry::SystemScope global{geoTransformation_t()};  // whatever plane the user works in
    Vector_c p[3];
    if (!model().Find(object) || !state().modelLibrary->GetCoordinateSystem(mainPartOf(object), p)) return {};
    return pointsOf(systemOf({p[0], p[1], p[2]}));
}

// Rounded to whole millimetres: a column from 0.2 to 3600.4 gives the pair 0 and 3600. The pair
// follows the direction of the reference line, so the start may be the higher one.
std::set<std::pair<long, long>> heightsOf(int object) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::set<std::pair<long, long>> heights;
    for (const int equal : equalsOf(object))
        if (const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(mainPartOf(equal)); !line.empty())
            heights.emplace(std::lround(line.front().z), std::lround(line.back().z));
    return heights;
}

// Exactly one set of distances is needed; when no equal has a system there is none, and the answer
// is false.
bool areEqualInGrid(const drView_s& view, double Vector_c::*axis) {
    const auto system = inOwnSystem(view);
    return system && distancesInGrid(view.part_id, *system, view.box, axis).size() == 1;
}

bool doEqualsLieAlike(int object) {
    // The answer is kept in answers(), so the comparison below runs once for an object until that
    // table is cleared.
    const auto [known, isNew] = answers().lieAlike.try_emplace(object);
    if (!isNew) return known->second;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto own = ownSystem(object);
    const auto isTurned = [&](int equal) {
        const auto its = ownSystem(equal);
        // Subtracting the origins leaves only the directions of the axes, so equals may stand
        // anywhere as long as none is turned. If the object has no system itself, each counts as
        // turned and the result is false.
        return !own || !its || geometry::Distance(own->xPoint - own->origin, its->xPoint - its->origin) > 0.01 ||
               geometry::Distance(own->yPoint - own->origin, its->yPoint - its->origin) > 0.01;
    };
    const std::vector<int> equals = equalsOf(object);
    return known->second = std::ranges::none_of(equals, isTurned) && model::DoLieAlike(equals);
}

}  // namespace drawings

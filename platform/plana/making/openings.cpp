/*
 * Works out which cuts of a part form one opening, where the jambs of an opening stand at the
 * height of a cut, and where a wall has its longest piece beside a door. openingsOf joins cuts by
 * how their faces meet in the solid; middleOfLeg uses its openings, and besideDoors turns that
 * result into a shift. jambsOf takes one opening and probes the solid on both sides of its
 * corners. Points are in the system of the view, with z as height.
 */
#include "plana/making/openings.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/queries.h"

namespace drawings {

namespace {

constexpr double same = 0.05;

// The thinnest side of the box around both is the depth. A door through a wall of 200 and a niche
// 100 deep from the same face both start at 0, but end at 200 and 100, so they don't match.
bool goEquallyDeep(const geometry::Extrema_c& a, const geometry::Extrema_c& b) {  // through the same wall: a niche beside a door is none
    geometry::Extrema_c both = a;
    both.Add(b);
    const Vector_c size = both.max - both.min;
    const auto depth = size.x <= std::min(size.y, size.z) ? &Vector_c::x : size.y <= size.z ? &Vector_c::y : &Vector_c::z;
    return std::abs(a.min.*depth - b.min.*depth) < same && std::abs(a.max.*depth - b.max.*depth) < same;
}

using Place_t = std::pair<long, long>;
// Points in the same cell of 0.05 count as one place. The 0.37 moves the limits of the cells away
// from round coordinates: 10.025 is 200.5 cells, where the slightest rounding error would decide,
// but 200.87 is clearly 201.
Place_t placeOf(const Vector_c& p) { return {std::lround(p.x / same + 0.37), std::lround(p.y / same + 0.37)}; }

// openingsOf looks these strings up by Cut_s::name, so what follows the digits has to go.
std::string makerOf(const solids::Face_s& face) {  // "c1234" of "c1234_2"; none: no cut
    return face.name.starts_with('c') ? face.name.substr(0, face.name.find_first_not_of("0123456789", 1)) : std::string();
}

// Both sets of pairs hold each pair in both orders, so a lookup needs no sorting.
struct Meetings_s {  // of the faces of a part
    std::set<std::pair<std::string, std::string>> cuts;
    std::set<std::pair<std::string, std::string>> onBothSides;  // of what they are cut out of
    std::set<Place_t> straight;                                 // where one face goes on in another, as the view sees it
};

Meetings_s meetingsIn(const solids::Solid_c& solid, const drCoordinateSystem_s& view) {
    const geoTransformation_t system = systemOf(view);
    std::vector<std::set<int>> facesAt(solid.vertices.size());
    for (const solids::Loop_s& loop : solid.loops)
        for (const int vertex : loop.vertices) facesAt[size_t(vertex)].insert(loop.face);
    Meetings_s meetings;
    std::set<Place_t> corners;
    std::map<std::pair<std::string, std::string>, std::vector<Vector_c>> outer;  // normals of the faces in which they meet
    for (size_t i = 0; i < facesAt.size(); ++i) {
        std::set<std::string> cuts;
        std::vector<Vector_c> ways, ofBody;
        for (const int index : facesAt[i]) {
            const solids::Face_s& face = solid.faces[size_t(index)];
            const std::string cut = makerOf(face);
            cut.empty() ? ofBody.push_back(face.normal) : void(cuts.insert(cut));
            // Normals less than about 0.08 degrees apart count as one direction, so a flat face
            // made of several pieces adds just one.
            const auto isSame = [&face](const Vector_c& way) { return geometry::Dot(way, face.normal) > 1 - 1e-6; };
            if (std::ranges::none_of(ways, isSame)) ways.push_back(face.normal);
        }
        for (const std::string& a : cuts)
            for (const std::string& b : cuts) {
                meetings.cuts.emplace(a, b);
                for (const Vector_c& normal : ofBody) {
                    std::vector<Vector_c>& known = outer[{a, b}];
                    // Accepts normals up to about 26 degrees off the exact opposite. Cuts that
                    // meet in two such faces of the body meet on both sides of the wall.
                    const auto isOpposite = [&normal](const Vector_c& other) { return geometry::Dot(normal, other) < -0.9; };
                    if (std::ranges::any_of(known, isOpposite)) meetings.onBothSides.emplace(a, b);
                    known.push_back(normal);
                }
            }
        // It takes three directions to make a corner; with fewer, the vertex lies where an edge or
        // a face merely goes on.
        constexpr size_t ofCorner = 3;
        const Place_t place = placeOf(geometry::TransformPoint(system.toLocal, solid.vertices[i]));
        (ways.size() < ofCorner ? meetings.straight : corners).insert(place);
    }
    // Vertices at different depths can fall on one place in the view, and a true corner among them
    // outweighs the others.
    for (const Place_t& corner : corners) meetings.straight.erase(corner);
    return meetings;
}

}  // namespace

std::vector<Cut_s> openingsOf(int part, const drCoordinateSystem_s& view) {
    const std::vector<Cut_s> cuts = cutsOf(part, view);
    const auto isMade = [](const Cut_s& cut) { return cut.name.starts_with('c'); };
    // With fewer than two made cuts there is nothing to join, so the solid isn't fetched. Without
    // a solid the meetings stay empty and each cut is an opening of its own.
    const solids::Solid_t solid = std::ranges::count_if(cuts, isMade) > 1 ? plainSolid(part) : nullptr;
    const Meetings_s meetings = solid ? meetingsIn(*solid, view) : Meetings_s();
    const auto areOne = [&](const Cut_s& a, const Cut_s& b) {  // the boxes of two in a wall that is round or stands askew tell nothing
        const std::pair both(a.name, b.name);
        return isMade(a) && isMade(b) &&
               (meetings.onBothSides.contains(both) || (meetings.cuts.contains(both) && goEquallyDeep(a.box, b.box)));
    };
    std::vector<std::vector<Cut_s>> groups;
    for (const Cut_s& cut : cuts) {
        std::vector<Cut_s> group{cut};
        // The new cut takes in each group that it is one with, so two cuts apart can be joined
        // through a third: if C meets both A and B, one group C, A, B is left. The predicate also
        // fills group while it removes.
        std::erase_if(groups, [&](const std::vector<Cut_s>& known) {
            const bool isJoined = std::ranges::any_of(known, [&](const Cut_s& other) { return areOne(cut, other); });
            if (isJoined) group.insert(group.end(), known.begin(), known.end());
            return isJoined;
        });
        groups.push_back(group);
    }
    std::vector<Cut_s> openings;
    for (const std::vector<Cut_s>& group : groups) {
        // The latest cut stands first in its group, so the opening keeps its name; corners, box,
        // edgeOn and isCurved are put together from the whole group.
        Cut_s& opening = openings.emplace_back(group.front());
        for (size_t i = 1; i < group.size(); ++i) {
            opening.corners.insert(opening.corners.end(), group[i].corners.begin(), group[i].corners.end());
            opening.box.Add(group[i].box);
            opening.edgeOn += group[i].edgeOn;
            opening.isCurved |= group[i].isCurved;
        }
        // Where one cut passes into another, single cuts have corners that the joined opening
        // lacks. A cut by itself keeps its corners.
        if (group.size() > 1)
            std::erase_if(opening.corners, [&](const Feature_s& f) { return meetings.straight.contains(placeOf(f.point)); });
    }
    return openings;
}

namespace {

// How high the wall reaches below the cut at this place of the view: the sill of an opening, or the cut itself
double topBelow(const solids::Solid_t& wall, const drView_s& view, const Vector_c& at, double cutAt) {
    constexpr double far = 1e5, little = 0.1;
    const geometry::SystemScope scope(systemOf(view.system));
    const Vector_c cut{at.x, at.y, cutAt};
    std::vector<Vector_c> crossings;
    double inside = 0;
    // A short probe down from the cut: if more than half of it is in the wall, the wall is cut
    // here. Otherwise the long line below looks for the sill, and -far means that it met nothing.
    solids::IntersectLine(wall, cut, cut - Vector_c{0, 0, little}, crossings, &inside);
    if (inside > little / 2) return cutAt;
    return solids::IntersectLine(wall, cut, cut - Vector_c{0, 0, far}, crossings) && !crossings.empty() ? crossings.front().z : -far;
}

}  // namespace

// along and up need length 1, since products with them are compared with distances. Without
// corners in the wall the result is empty.
std::vector<Feature_s> jambsOf(const Cut_s& opening, const drView_s& view, double cutAt, const Vector_c& along, const Vector_c& up,
                               const std::function<bool(const Feature_s&)>& isInWall) {
    constexpr double near = 0.5, step = 2;
    const auto at = [&along](const Feature_s& f) { return geometry::Dot(f.point, along); };
    const auto out = [&up](const Feature_s& f) { return geometry::Dot(f.point, up); };
    std::vector<Feature_s> corners, places;
    std::ranges::copy_if(opening.corners, std::back_inserter(corners), isInWall);
    // From the outermost inwards, so that of corners behind one another places keeps the outer
    // one.
    std::ranges::stable_sort(corners, std::greater(), out);
    for (const Feature_s& f : corners) {
        const auto isBeside = [&](const Feature_s& other) { return std::abs(at(other) - at(f)) < near; };
        if (std::ranges::none_of(places, isBeside)) places.push_back(f);
    }
    if (places.empty()) return places;
    std::ranges::sort(places, {}, at);
    const solids::Solid_t wall = plainSolid(places.front().object);
    std::vector<Feature_s> jambs;
    for (const Feature_s& f : places) {
        double thickness = 0;  // of the wall there: to the corner behind this one
        // A corner counts as behind this one if it lies less than half as far aside as behind: 200
        // behind and 30 aside does, 200 behind and 900 aside is another jamb.
        for (const Feature_s& other : corners)
            if (const double behind = out(f) - out(other); behind > near && std::abs(at(other) - at(f)) < behind / 2)
                thickness = thickness > 0 ? std::min(thickness, behind) : behind;
        // Probes at half the thickness, 2 to each side. With the cut at 1000 and the sill at 0, a
        // jamb gives 1000 and 0; a corner amid the opening gives 0 twice and is left out.
        const auto topBeside = [&](double way) { return topBelow(wall, view, f.point - up * (thickness / 2) + along * way, cutAt); };
        if (std::abs(topBeside(-step) - topBeside(step)) > step) jambs.push_back(f);
    }
    return jambs.size() > 1 ? jambs : std::vector{places.front(), places.back()};  // of slanting ones
}

// Of one side of a wall; if a door is there, of the longest piece beside it.
Vector_c middleOfLeg(int part, const drView_s& view, const Vector_c& from, const Vector_c& to) {
    const Vector_c middle = (from + to) / 2, way = to - from;
    // This is the square of the length, so dividing the products below by it gives shares from 0
    // at from to 1 at to.
    const double length = geometry::Dot(way, way);
    if (!state().modelLibrary->IsConcrete(part) || length < 1 || !isFromAbove(view)) return middle;
    const double cutAt = topShownOf(view, part);
    std::vector<std::pair<double, double>> doors;  // shares of the length
    for (const Cut_s& cut : openingsOf(part, view.system)) {
        if (!cut.name.starts_with('c') || cut.box.min.z > cutAt || cut.box.max.z < cutAt) continue;
        geometry::Extrema_c box = cut.box;
        // The height has been checked above. The box now takes the height of the line and grows by
        // 1, so that a line along the face of the wall still lies inside.
        box.min.z = std::min(from.z, to.z);
        box.max.z = std::max(from.z, to.z);
        box.Grow(1);
        if (const auto inside = within(box, from, to))
            doors.emplace_back(geometry::Dot(inside->first - from, way) / length, geometry::Dot(inside->second - from, way) / length);
    }
    std::ranges::sort(doors);
    if (std::ranges::none_of(doors, [](const auto& door) { return door.first < 0.5 && door.second > 0.5; })) return middle;
    // Closes the last piece at the end of the leg. With doors at 0.4 to 0.6 and 0.8 to 0.9 the
    // pieces are 0.4, 0.2 and 0.1 long, so at becomes 0.2.
    doors.emplace_back(1, 1);
    double at = 0, longest = 0, end = 0;
    for (const auto& [first, last] : doors) {
        if (first - end > longest) {
            longest = first - end;
            at = (first + end) / 2;
        }
        // A door may end within a longer one that began before it, so end must not go back.
        end = std::max(end, last);
    }
    return from + way * at;
}

// Gives the shift from the middle of the reference line, without height. It is zero if no door
// covers the middle, if the line hasn't exactly two points, or if the view isn't from above or the
// wall isn't concrete.
Vector_c besideDoors(int wall, const drView_s& view) {
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = isFromAbove(view) && state().modelLibrary->IsConcrete(wall)
                                           ? state().modelLibrary->GetReferenceLine(wall)
                                           : std::vector<Vector_c>();
    const Vector_c aside = line.size() == 2 ? middleOfLeg(wall, view, line[0], line[1]) - (line[0] + line[1]) / 2 : Vector_c();
    return {aside.x, aside.y, 0};
}

}  // namespace drawings

/*
 * Tells whether two records lie at the same place, and makes a copy of one record that lies where
 * another does. Each supported kind has a pair of overloads, one that copies the fields of its
 * place and one that compares them. asTheirKind finds the common kind of two records and hands
 * both, typed, to a generic lambda, through which the public functions reach the fitting overload.
 * Other kinds are handled as a whole record.
 */
#include "corpa/model/place_of_record.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "corpa/model/events.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"

namespace model {

namespace {

void takePlace(db_grid_s& grid, const db_grid_s& other) {
    for (int axis = 0; axis < 3; ++axis) {
        grid.coordinates[axis] = other.coordinates[axis];
        grid.labels[axis] = other.labels[axis];
    }
    grid.origin = other.origin;
    grid.frame = other.frame;
}
bool isSamePlace(const db_grid_s& a, const db_grid_s& b) {
    for (int axis = 0; axis < 3; ++axis)
        if (a.coordinates[axis] != b.coordinates[axis] || a.labels[axis] != b.labels[axis]) return false;
    return a.origin == b.origin && a.frame.toGlobal == b.frame.toGlobal;
}

void takePlace(db_plane_s& plane, const db_plane_s& other) {
    plane.p = other.p;
    plane.name = other.name;
}
bool isSamePlace(const db_plane_s& a, const db_plane_s& b) { return a.p == b.p && a.name == b.name; }

void takePlace(db_point_s& point, const db_point_s& other) { point.p = other.p; }
bool isSamePlace(const db_point_s& a, const db_point_s& b) { return a.p == b.p; }

void takePlace(db_part_s& part, const db_part_s& other) {
    part.up = other.up;
    part.deformingLine = other.deformingLine;
    part.radius = other.radius;
    // The profile follows only when the height differs; otherwise the part keeps its own.
    if (objects::HasGrown(part, other)) part.profile = objects::ProfileAsHighAs(part, other);  // with its storey
    // Corners are matched by index, so this needs equal counts; with another count the contour
    // stays as it is. Only the point of each corner is taken, and whatever else the corner holds
    // remains.
    if (part.contour.size() == other.contour.size())
        for (size_t i = 0; i < part.contour.size(); ++i) part.contour[i].p = other.contour[i].p;
}
bool isSamePlace(const db_part_s& a, const db_part_s& b) {
    // std::ranges::equal is also false for different counts, so an added or removed corner counts
    // as another place.
    const auto isSameCorner = [](const db_corner_s& one, const db_corner_s& other) { return one.p == other.p; };
    return a.up == b.up && a.deformingLine == b.deformingLine && a.radius == b.radius &&
           std::ranges::equal(a.contour, b.contour, isSameCorner) && !objects::HasGrown(a, b);
}

void takePlace(db_pour_break_s& joint, const db_pour_break_s& other) {
    joint.vertices = other.vertices;
    joint.faces = other.faces;
}
bool isSamePlace(const db_pour_break_s& a, const db_pour_break_s& b) { return a.vertices == b.vertices && a.faces == b.faces; }

void takePlace(db_load_s& load, const db_load_s& other) { load.points = other.points; }
bool isSamePlace(const db_load_s& a, const db_load_s& b) { return a.points == b.points; }

// Asks `question` about both as records of their own kind. False: it is another one.
template <class... Kinds>
bool asTheirKind(const store::Record_s& a, const store::Record_s& b, auto question) {
    const auto ask = [&]<class Kind>(const Kind* one) {
        const auto* const other = dynamic_cast<const Kind*>(&b);
        if (one && other) question(*one, *other);
        return one && other;
    };
    // The fold stops at the first kind that both records have, so `question` is called at most
    // once.
    return (ask(dynamic_cast<const Kinds*>(&a)) || ...);
}

}  // namespace

bool IsSamePlace(const store::Record_s& a, const store::Record_s& b) {
    bool isSame = false;
    const auto compare = [&isSame](const auto& one, const auto& other) { isSame = isSamePlace(one, other); };
    return asTheirKind<db_grid_s, db_plane_s, db_point_s, db_part_s, db_load_s, db_pour_break_s>(a, b, compare) ? isSame
                                                                                                                : objects::SameBody(a, b);
}

std::shared_ptr<store::Record_s> AtPlaceOf(const store::Record_s& record, const store::Record_s& other) {
    std::shared_ptr<store::Record_s> placed;
    const auto place = [&placed](const auto& one, const auto& there) {
        // The copy has the concrete type, so everything that takePlace does not touch comes from
        // `record`.
        auto copy = one;
        takePlace(copy, there);
        placed = copy.Clone();
    };
    if (asTheirKind<db_grid_s, db_plane_s, db_point_s, db_part_s, db_load_s, db_pour_break_s>(record, other, place)) return placed;
    placed = other.Clone();  // bars, bolts and the like: their place is all over the record
    // The clone has brought the number of `other` along; `record` must keep its own, so it is
    // written back. The clone was made just above, so the cast changes nothing that others hold.
    if (const db_number_s* const number = numberOf(&record), * const its = numberOf(placed.get()); number && its)
        const_cast<db_number_s&>(*its) = *number;
    return placed;
}

bool IsPlaceOfGrid(const std::string& field) {
    static constexpr std::string_view places[]{"coordinates", "labels", "origin", "frame", "p", "name"};
    // Only the part before the first dot counts: "origin.x" is looked up as "origin". Without a
    // dot, substr takes the whole name.
    return std::ranges::find(places, std::string_view(field).substr(0, field.find('.'))) != std::end(places);
}

}  // namespace model

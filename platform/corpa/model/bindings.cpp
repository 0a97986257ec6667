/*
 * Binds the members of a component to faces and planes by distances, and moves them when a
 * distance or a face changes. sidesOf turns a part or plane into named sides with outward normals,
 * and handlesOf turns an object into the points that can be bound. BindToObject makes a distance
 * that the user asks for, and BindToInputs makes hidden ones to the parts that the component
 * joins. TurnToSides picks another side when the bound one no longer looks the stored way, and
 * ApplyDistances moves the handles until the values hold.
 */
#include "corpa/model/bindings.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "corpa/members/axes.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/formulas.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/grid.h"
#include "expression/expression.h"
#include "geometry/current_system.h"

// A face is known by its side of the section, so that it is found again on another profile. "-" before the name of a middle plane: seen
// from behind. All coordinates are global.

namespace model {

using namespace objects;
using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

constexpr double parallel = 0.999;  // cosine
constexpr int dimensionOnly = 1;

struct Side_s {
    std::string name;
    Vector_c p, normal;
    enum Kind_e { Face, End, Middle, Web } kind = Face;
};

// Where a section ends at half its height: at the web of a beam or a channel, at the walls of a tube.
std::pair<double, double> webOf(const std::string& profile) {
    const std::vector<Vector_c> outline = Model_i::Get()->GetProfileOutline(profile).outer;  // height along x
    if (outline.empty()) return {};
    const auto [low, high] = std::ranges::minmax(outline, {}, &Vector_c::x);
    const double middle = (low.x + high.x) / 2;
    double left = high.x - low.x, right = -left;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
        // Only edges that cross the middle height count, which also keeps the division below from
        // having a zero divisor. For a beam whose web runs from -3 to 3 across, two edges cross,
        // and the result is {-3, 3}.
        if ((a.x < middle) == (b.x < middle)) continue;
        const double across = a.y + (b.y - a.y) * (middle - a.x) / (b.x - a.x);
        left = std::min(left, across);
        right = std::max(right, across);
    }
    return {left, right};
}

std::vector<Side_s> sidesOf(int id) {
    if (const db_plane_s* plane = read<db_plane_s>(id)) {
        const Vector_c normal = Normalised(Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
        // Three points in one line span no plane and give no side. The one side of a plane has an
        // empty name, so its face reads "" or, from behind, "-".
        return geometry::Length(normal) > 0.5 ? std::vector<Side_s>{{"", plane->p[0], normal, Side_s::Middle}} : std::vector<Side_s>();
    }
    const db_part_s* part = read<db_part_s>(id);
    if (!part) return {};
    if (PlateFrame_s plate; PlacePlate(*part, plate))
        return {{"top", plate.origin + plate.normal * plate.to, plate.normal},
                {"bottom", plate.origin + plate.normal * plate.from, -plate.normal},
                {"middle", plate.origin + plate.normal * ((plate.from + plate.to) / 2), plate.normal, Side_s::Middle}};
    PartAxes_s axes;
    if (!PlacePart(*part, axes)) return {};
    const auto& [start, end, x, y, z] = axes.frame;
    const auto [webLeft, webRight] = webOf(part->profile);
    // The order matters: isHeld takes the first two as top and bottom, and sortByDistance leaves
    // sides of equal rank as they stand here. The names are stored in distances as their face, so
    // a changed name would no longer be found.
    return {{"top", start + y * (axes.height / 2), y},
            {"bottom", start - y * (axes.height / 2), -y},
            {"middle", start, y, Side_s::Middle},
            {"right", start + z * (axes.width / 2), z},
            {"left", start - z * (axes.width / 2), -z},
            {"centre", start, z, Side_s::Middle},
            {"start", start, -x, Side_s::End},
            {"end", end, x, Side_s::End},
            {"web right", start + z * webRight, z, Side_s::Web},
            {"web left", start + z * webLeft, -z, Side_s::Web}};
}

Side_s fromBehind(Side_s side) {
    // The point of the side stays and the normal turns, so a distance changes its sign. Done
    // twice, it gives the first side again.
    side.name = side.name.starts_with('-') ? side.name.substr(1) : '-' + side.name;
    side.normal = -side.normal;
    return side;
}

bool findSide(const db_distance_s& distance, Side_s& side) {
    const std::vector<Side_s> sides = sidesOf(distance.plane);
    const bool isBehind = distance.face.starts_with('-');
    // isBehind counts as 0 or 1 here and so cuts off just the leading "-". `side` is left alone
    // when the name isn't found.
    const auto found = std::ranges::find(sides, distance.face.substr(isBehind), &Side_s::name);
    if (found == sides.end()) return false;
    side = isBehind ? fromBehind(*found) : *found;
    return true;
}

// Signed: above 0 on the side to which the normal points. From a top face at height 100, a point
// at 130 has 30 and one at 80 has -20.
double distanceTo(const Side_s& side, const Vector_c& p) { return Dot(p - side.p, side.normal); }

const db_cut_s* planeCut(int id) { return read<db_cut_s>(id); }

// The points that distances bind, by their sub-objects.
std::map<int, Vector_c> handlesOf(int id) {
    // Corners of a contour count from 1, and a part between two points has 1 for its start and 2
    // for its end. Bolts and cuts have the single handle 0: the mean of the bolt points, or the
    // first point of the cutting plane.
    std::map<int, Vector_c> handles;
    if (const db_part_s* part = read<db_part_s>(id)) {
        if (part->contour.size() > 1)
            for (const db_corner_s& corner : part->contour) handles.emplace(int(handles.size()) + 1, corner.p);
        else if (read<db_point_s>(part->start) && read<db_point_s>(part->end))
            handles = {{1, pointAt(part->start)}, {2, pointAt(part->end)}};
    } else if (const db_bolt_s* bolt = read<db_bolt_s>(id)) {
        const std::vector<Vector_c> points = BoltPoints(*bolt);
        Vector_c middle;
        for (const Vector_c& p : points) middle += p / double(points.size());
        if (!points.empty()) handles.emplace(0, middle);
    } else if (const db_cut_s* cut = planeCut(id)) {
        handles.emplace(0, cut->p[0]);
    }
    return handles;
}

bool pointOf(int id, int sub, Vector_c& p) {
    const std::map<int, Vector_c> handles = handlesOf(id);
    // Sub-object 0 stands for the whole and takes the first handle, so a part bound as a whole is
    // measured at its first corner or its start. An object without handles gives false.
    const auto found = sub ? handles.find(sub) : handles.begin();
    if (found == handles.end()) return false;
    p = found->second;
    return true;
}

// Whether a further plane holds the point in a direction of its own.
bool isIndependent(const std::vector<Vector_c>& normals, const Vector_c& normal) {
    if (normals.empty()) return true;
    // For unit normals the length of the cross product is the sine of their angle, so 0.3 asks for
    // about 17 degrees between them. A third normal must lean as far out of the plane of the first
    // two; after three nothing is independent.
    if (normals.size() == 1) return geometry::Length(Cross(normals[0], normal)) > 0.3;
    return normals.size() == 2 && std::abs(Dot(Normalised(Cross(normals[0], normals[1])), normal)) > 0.3;
}

std::vector<Vector_c> boundNormals(int component, int object, int sub) {
    std::vector<Vector_c> normals;
    for (const int id : db().Children(component)) {
        const db_distance_s* distance = read<db_distance_s>(id);
        Side_s side;
        // Distances that only show a dimension hold nothing, so they don't use up a direction.
        if (distance && distance->kind != dimensionOnly && distance->object == object && distance->subObject == sub &&
            findSide(*distance, side))
            normals.push_back(side.normal);
    }
    return normals;
}

int insertDistance(int component, int object, int sub, int target, const Side_s& side, const Vector_c& p, int number, bool isVisible) {
    db_distance_s distance;
    distance.object = object;
    distance.subObject = sub;
    distance.plane = target;
    distance.face = side.name;
    distance.name = "D" + std::to_string(number);
    // The value is measured where the point lies now, so a new distance by itself moves nothing.
    distance.value = distanceTo(side, p);
    distance.direction = side.normal;
    distance.visible = isVisible;
    return db().Insert(distance, component);
}

// What the system has bound by itself, and no formula speaks of.
bool mayGiveWay(int component, const db_distance_s& distance) {
    return !distance.visible && distance.kind != dimensionOnly && GetFormula(distance.id).empty() &&
           !IsUsedInFormulas(component, distance.name);
}

// An object that the user binds as a whole moves with all its handles.
void freeHandles(int component, int object, const Vector_c& direction) {
    // Works on a copy of the children, as Erase takes some of them away. Distances of the whole,
    // with sub-object 0, are kept; of those on handles, the ones that hold across the direction
    // stay as well.
    for (const int id : Ids_t(db().Children(component))) {
        const db_distance_s* distance = read<db_distance_s>(id);
        Side_s held;
        if (distance && distance->object == object && distance->subObject && mayGiveWay(component, *distance) &&
            findSide(*distance, held) && std::abs(Dot(held.normal, direction)) > 0.3)
            db().Erase(id);
    }
}

bool isInput(const db_component_fields_s& fields, int id) { return id == fields.main || has(fields.secondaries, id); }

const db_component_fields_s* componentOf(int id) {
    const store::Object_s* row = find(id);
    return row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
}

// Does a bar lie along that side and touch it, as a clip angle does? Its axis may be nearer to the edge of a flange.
bool liesOn(int object, const Side_s& side) {
    constexpr double touching = 1, square = 0.01;
    const db_part_s* part = read<db_part_s>(object);
    PartAxes_s axes;
    // The axis must run along the side, within about half a degree. It touches if it lies half its
    // depth in front: with a depth of 100 in that direction, the axis may be from 49 to 51 away.
    if (!part || isPlate(*part) || !PlacePart(*part, axes) || std::abs(Dot(axes.frame.x, side.normal)) > square) return false;
    return side.kind != Side_s::Middle && std::abs(distanceTo(side, axes.frame.start) - HalfDepth(axes, side.normal)) < touching;
}

// A web holds what stands on it, between the flanges. Others would follow its thickness with their edges.
bool isHeld(int object, const std::pair<int, Side_s>& entry, const Vector_c& p, bool isCut) {
    const double thickest = isCut ? 50 : 25;  // a plate; half of one
    const auto& [part, side] = entry;
    if (side.kind != Side_s::Web) return true;
    const std::vector<Side_s> sides = sidesOf(part);
    // Below both the top and the bottom face means between the flanges, with 0.01 to spare. A cut
    // 40 away from the web is held there, while bolts at 40 are not.
    const auto isBelow = [&](const Side_s& other) { return distanceTo(other, p) < 0.01; };
    return (std::abs(distanceTo(side, p)) < thickest || liesOn(object, side)) &&
           std::ranges::all_of(sides.begin(), sides.begin() + 2, isBelow);  // top, bottom
}

void sortByDistance(std::vector<std::pair<int, Side_s>>& sides, int object, const Vector_c& p) {
    const auto rank = [&](const std::pair<int, Side_s>& entry) {  // in the middle of a part it belongs to its middle
        if (liesOn(object, entry.second)) return -0.25;
        // Rounded to 0.01, so that tiny differences don't decide and the stable sort keeps the
        // given order. A middle plane through the point ranks at -0.5, before a side that the
        // object lies on at -0.25 and a face through the point at 0.
        return std::round(std::abs(distanceTo(entry.second, p)) * 100) / 100 - (entry.second.kind == Side_s::Middle ? 0.5 : 0);
    };
    std::ranges::stable_sort(sides, {}, rank);
}

// What lies on a side when it is square to that: a plane cut, bolts, a flat plate.
Vector_c faceOf(int object) {
    if (const db_cut_s* cut = planeCut(object)) return Normalised(Cross(cut->p[1] - cut->p[0], cut->p[2] - cut->p[0]));
    if (const db_bolt_s* bolt = read<db_bolt_s>(object)) return geometry::TransformDirection(BoltSystem(*bolt).toGlobal, {0, 0, 1});
    const db_part_s* part = read<db_part_s>(object);
    PartAxes_s axes;
    if (!part || isPlate(*part) || !PlacePart(*part, axes)) return {};
    constexpr size_t corners = 4;
    // Flat means a section with four corners and one dimension more than twice the other. With a
    // height of 10 and a width of 100 the face looks along y, the direction of the height.
    // Anything else has a zero vector, which turnWith takes as nothing to turn.
    const bool isFlat = std::max(axes.height, axes.width) > 2 * std::min(axes.height, axes.width) &&
                        Model_i::Get()->GetProfileOutline(part->profile).outer.size() == corners;
    return !isFlat ? Vector_c{} : axes.height < axes.width ? axes.frame.y : axes.frame.z;
}

// What lies on a side goes on doing so, however steeply or skew the other part comes in.
void turnWith(int object, const Vector_c& from, const Vector_c& to) {
    const Vector_c face = faceOf(object), hinge = Cross(from, to);
    const double off = std::abs(Dot(face, from));
    // If the object already faces the new direction better than the old one, it has been turned
    // before, and a second turn would take it too far.
    const bool isTurned = std::abs(Dot(face, to)) > off;  // with the other end of a part
    Vector_c p;
    if (off < parallel || isTurned || geometry::Length(hinge) < 1e-6 || !pointOf(object, 0, p)) return;
    // Turns about an axis through the first handle, square to both directions, by the angle
    // between them. Equal or opposite directions have no such axis and are left alone above.
    Model_i::Get()->RotateMove({object}, p, p + Normalised(hinge) * 1000, std::atan2(geometry::Length(hinge), Dot(from, to)));
}

// Whether the part that the component joins comes from there.
bool facesSecondary(int distance, const Vector_c& normal) {
    const store::Object_s* row = find(distance);
    const db_component_fields_s* fields = row ? componentOf(row->father) : nullptr;
    const db_part_s* part = fields && !fields->secondaries.empty() ? read<db_part_s>(fields->secondaries.front()) : nullptr;
    PartAxes_s axes;
    // The cosine may have either sign: what counts is that the axis of the first secondary part is
    // within about 45 degrees of the normal, not which way it runs.
    return part && !isPlate(*part) && PlacePart(*part, axes) && std::abs(Dot(axes.frame.x, normal)) > 0.7;
}

// A detail may stay as high, or as far to the side, as its user picks: then no face of its main part holds it that way.
bool isLeftToPick(const db_component_fields_s& fields, int input, const Side_s& side) {
    constexpr int asPicked = 2;
    const db_part_s* part = input == fields.main && fields.points.size() < 2 ? read<db_part_s>(input) : nullptr;
    PartAxes_s axes;
    if (!part || !PlacePart(*part, axes)) return false;
    // With 2 as its vertical position, a detail isn't bound to top, bottom or middle of its main
    // part; with 2 as its horizontal one, not to right, left, centre or web. Two or more points
    // rule this out.
    const auto isPicked = [&](const char* position) { return fields.attributes.Get(position) == store::Value_t(asPicked); };
    const bool isAcrossHeight = std::abs(Dot(side.normal, axes.frame.y)) > parallel;
    const bool isAcrossWidth = std::abs(Dot(side.normal, axes.frame.z)) > parallel;
    return (isAcrossHeight && isPicked("vertical_position")) || (isAcrossWidth && isPicked("horizontal_position"));
}

}  // namespace

bool MeasureDistance(const db_distance_s& distance, double& value) {
    Side_s side;
    Vector_c p;
    if (!distance.plane || !findSide(distance, side) || !pointOf(distance.object, distance.subObject, p)) return false;
    value = distanceTo(side, p);
    return true;
}

// Gives the id of the distance, or one of the reasons as a negative number. A side in a direction
// that isn't held yet gets a new distance; failing that, a hidden distance in the same direction
// is changed to the chosen side.
int BindToObject(int component, int object, int sub, int target) {
    const geometry::SystemScope global({});
    const db_component_fields_s* fields = componentOf(component);
    Vector_c p;
    if (object == target) return -BOUND_TO_ITSELF;
    if (fields && isInput(*fields, object)) return -INPUT_PART;
    if (!pointOf(object, sub, p)) return -NO_BINDING;
    std::vector<std::pair<int, Side_s>> sides;
    for (Side_s& side : sidesOf(target)) sides.emplace_back(target, std::move(side));
    if (sides.empty()) return -NO_BINDING;
    if (const db_cut_s* cut = planeCut(object)) {
        const Vector_c normal = Normalised(Cross(cut->p[1] - cut->p[0], cut->p[2] - cut->p[0]));
        // A cut can keep a distance only from a side parallel to it, whether that looks the same
        // way or the opposite one.
        std::erase_if(sides, [&](const auto& entry) { return std::abs(Dot(entry.second.normal, normal)) < parallel; });
        if (sides.empty()) return -NOT_PARALLEL;
    }
    const std::vector<Vector_c> normals = boundNormals(component, object, sub);
    for (const int id : db().Children(component))
        if (const db_distance_s* distance = read<db_distance_s>(id);
            distance && distance->object == object && distance->subObject == sub && distance->plane == target && sides.size() == 1)
            return -BOUND_ALREADY;
    std::erase_if(sides, [&](const auto& entry) { return !isHeld(object, entry, p, planeCut(object)); });
    sortByDistance(sides, object, p);
    // This goes before nearness: a face 200 behind the point comes first, even if the point lies
    // only 10 inside another one. Within both groups the order by rank stays.
    std::stable_partition(sides.begin(), sides.end(), [&](const auto& entry) {  // first the faces that it stands before
        return entry.second.kind != Side_s::Middle && distanceTo(entry.second, p) > -0.01;
    });
    for (const auto& [id, side] : sides)
        if (isIndependent(normals, side.normal)) {
            const int number = Model_i::Get()->GetNextParameterNumber(DB_DISTANCE, component);
            if (!sub) freeHandles(component, object, side.normal);
            return insertDistance(component, object, sub, target, side, p, number, true);
        }
    for (const auto& [plane, side] : sides)  // what the system has bound by itself gives way to the user's choice
        for (const int id : db().Children(component)) {
            const db_distance_s* distance = read<db_distance_s>(id);
            Side_s held;
            if (!distance || distance->object != object || distance->subObject != sub || !mayGiveWay(component, *distance) ||
                !findSide(*distance, held) || std::abs(Dot(held.normal, side.normal)) < parallel)
                continue;
            // A copy of the old distance, so id and name stay. Only its side, direction and value
            // are new, and as it is visible now, mayGiveWay no longer lets it go.
            db_distance_s chosen = *distance;
            chosen.plane = target;
            chosen.face = side.name;
            chosen.direction = side.normal;
            chosen.value = distanceTo(side, p);
            chosen.visible = true;
            db().Update(chosen);
            return id;
        }
    return normals.size() > 2 ? -BOUND_IN_ALL_DIRECTIONS : -BOUND_IN_DIRECTION;
}

// Binds one member, or all with member 0, and gives the number of distances made. They are hidden,
// so that BindToObject and freeHandles may replace them later.
int BindToInputs(int component, int member) {
    const geometry::SystemScope global({});
    const db_component_fields_s* fields = componentOf(component);
    if (!fields) return 0;
    Ids_t inputs = fields->secondaries;
    inputs.push_back(fields->main);
    std::vector<std::pair<int, Side_s>> sides;  // the ends of parts lie where other parts have cut them
    for (const int input : inputs)
        for (Side_s& side : sidesOf(input))
            if (side.kind != Side_s::End && !isLeftToPick(*fields, input, side)) sides.emplace_back(input, std::move(side));

    int made = 0, number = Model_i::Get()->GetNextParameterNumber(DB_DISTANCE, component);
    for (const int id : db().Children(component)) {
        if ((member && id != member) || has(inputs, id)) continue;
        const db_cut_s* cut = planeCut(id);
        const Vector_c cutNormal = cut ? Normalised(Cross(cut->p[1] - cut->p[0], cut->p[2] - cut->p[0])) : Vector_c{};
        for (const auto& [sub, p] : handlesOf(id)) {
            std::vector<Vector_c> normals = boundNormals(component, id, sub);
            // Sorted anew for each handle, as each has its own nearest sides. Going from the
            // nearest on, a handle gets up to three distances in independent directions.
            sortByDistance(sides, id, p);
            for (const auto& [input, side] : sides) {
                if (!isHeld(id, {input, side}, p, cut)) continue;
                // A cut gets one distance, and only to a parallel side, since moving it along its
                // own plane changes nothing. Other objects take each side that adds a direction.
                if (cut ? !normals.empty() || std::abs(Dot(side.normal, cutNormal)) < parallel : !isIndependent(normals, side.normal))
                    continue;
                if (!insertDistance(component, id, sub, input, side, p, number, false)) continue;
                normals.push_back(side.normal);
                // The next number was asked for once, before the loop, so it is counted on here to
                // keep the names apart.
                ++number;
                ++made;
            }
        }
    }
    return made;
}

void TurnToSides(int id) {
    constexpr double clearly = 0.05;  // more than that, or the side of the same name stays
    const geometry::SystemScope global({});
    const db_distance_s* distance = read<db_distance_s>(id);
    Side_s own;
    if (!distance || geometry::Length(distance->direction) < 0.5 || !findSide(*distance, own)) return;
    const Vector_c wanted = Normalised(distance->direction);
    Side_s best = own;
    const auto consider = [&](const Side_s& side) {
        // The margin protects only the present side. If its cosine is 0.70, another side needs
        // more than 0.75 to replace it; after that the better one simply wins.
        const double margin = best.name == own.name ? clearly : 0;
        if (Dot(side.normal, wanted) > Dot(best.normal, wanted) + margin) best = side;
    };
    // A web is compared with the outer faces. The one on its own side has the same normal and
    // can't beat it by the margin, so the web stays unless the part has really turned.
    const Side_s::Kind_e kind = own.kind == Side_s::Web ? Side_s::Face : own.kind;
    for (const Side_s& side : sidesOf(distance->plane))
        if (side.kind == kind) {
            consider(side);
            if (side.kind == Side_s::Middle) consider(fromBehind(side));
        }
    // Also when the name stays, since the side itself may have turned a little, and what lay flat
    // on it has to follow.
    turnWith(distance->object, wanted, best.normal);
    // Read again, because the turn may have changed the records. The value isn't touched below:
    // ApplyDistances measures it from the new side.
    distance = read<db_distance_s>(id);
    if (best.name == own.name) return;
    // What stands on a flange stands on the web where the other part comes from that side, not at the edges of the flanges.
    if (own.kind == Side_s::Web || ((own.name == "top" || own.name == "bottom") && facesSecondary(id, best.normal)))
        for (const Side_s& side : sidesOf(distance->plane))
            if (side.kind == Side_s::Web && Dot(side.normal, best.normal) > parallel) best = side;
    db_distance_s turned = *distance;
    turned.face = best.name;
    turned.direction = best.normal;
    db().Update(turned);
}

std::string WhyNoPart(const db_distance_s& distance) {
    return "No part can be made with " + distance.name + " = " + expression::Text(distance.value);
}

void ApplyDistances(int component, std::map<int, std::string>* refused) {
    struct Plane_s {
        Side_s side;
        double value;
        int distance;
    };
    const geometry::SystemScope global({});
    const Ids_t children = db().Children(component);
    const db_component_fields_s* fields = componentOf(component);
    const int main = fields ? fields->main : 0;
    const Vector_c offset = fields ? OwnOffset(*fields, MirroredSides(db(), component)) : Vector_c{};  // on the main part
    std::map<int, std::string> unmoved;
    constexpr int longestChain = 10;  // a member may be bound to another one that moves
    // The sides are read at the start of each pass. A member bound to one that moves in this pass
    // therefore follows in the next, and the loop ends as soon as nothing moves.
    for (int pass = 0; pass < longestChain; ++pass) {
        std::map<std::pair<int, int>, std::vector<Plane_s>> bound;
        for (const int id : children) {
            const db_distance_s* distance = read<db_distance_s>(id);
            Side_s side;
            // Values to the main part are shifted by the offset of the component: a value of 50
            // from a side along whose normal the offset is 20 puts the point at 70.
            if (distance && distance->kind != dimensionOnly && distance->plane && findSide(*distance, side))
                bound[{distance->object, distance->subObject}].push_back(
                    {side, distance->value + (distance->plane == main ? Dot(side.normal, offset) : 0), id});
        }
        bool isMoved = false;
        // Only refusals of the last pass are told, as an object that failed earlier may have found
        // its place since.
        unmoved.clear();
        for (const auto& [object, planes] : bound) {
            Vector_c from;
            if (!pointOf(object.first, object.second, from)) continue;
            Vector_c to = from;  // planes may meet at any angle: from one to the next, until it lies on all of them
            for (int i = 0; i < 200; ++i) {
                double off = 0;
                // Each step puts the point on one plane, which may take it off another, so the
                // rounds go on until no step is longer than 1e-7. Planes square to each other need
                // one round, and a second to see it. Planes that contradict each other stop after
                // 200 rounds with the last point.
                for (const Plane_s& plane : planes) {
                    const double by = plane.value - distanceTo(plane.side, to);
                    to += plane.side.normal * by;
                    off = std::max(off, std::abs(by));
                }
                if (off < 1e-7) break;
            }
            const Vector_c by = to - from;
            if (geometry::Length(by) < 1e-5) continue;
            const auto away = [&from](const Plane_s& plane) { return std::abs(plane.value - distanceTo(plane.side, from)); };
            // Copied before the move, which may change the record. Of several distances, the
            // reason names the one that was farthest from its value.
            const db_distance_s farthest = *read<db_distance_s>(std::ranges::max_element(planes, {}, away)->distance);
            if (object.second ? Model_i::Get()->MoveSubObject(object.first, object.second, 0, by)
                              : Model_i::Get()->MoveObjects({object.first}, by))
                isMoved = true;
            else
                unmoved[object.first] = WhyNoPart(farthest);
        }
        if (!isMoved) break;
    }
    // An entry that the caller's map already has for an object stays; merge adds only the others.
    if (refused) refused->merge(unmoved);
    // Dimensions come last, when all members have their final places. They are written only if the
    // value differs, so an unchanged component causes no update here.
    for (const int id : children)
        if (const db_distance_s* distance = read<db_distance_s>(id); distance && distance->kind == dimensionOnly) {
            db_distance_s measured = *distance;
            if (MeasureDistance(*distance, measured.value) && measured.value != distance->value) db().Update(measured);
        }
}

}  // namespace model

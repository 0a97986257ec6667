#include "corpa/objects/on_concrete.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"

namespace model::objects {

namespace {

constexpr double Apart = 100;  // grout, plates and play between steel and concrete

// What stands on the bar, or ends at its side, doesn't hold it. A post below does, and so does the beam as which it goes on.
bool isOfLoad(int connector, int bar, const geometry::Extrema_c& box) {
    constexpr double touching = 20, parallel = 0.7;
    const auto* joint = read<db_joint_c_tag>(find(connector)->father);
    PartAxes_s own;
    return joint && joint->main == bar && IsBarEnding(bar, false, own) && std::ranges::all_of(joint->secondaries, [&](int id) {
               PartAxes_s load;
               geometry::Extrema_c there;
               return IsBarEnding(id, false, load) && std::abs(geometry::Dot(load.frame.x, own.frame.x)) < parallel &&
                      Model_i::Get()->GetExtrema(id, 3, there) && there.max.z > box.min.z + touching;
           });
}

// By a bolt, a weld, a connection or a plate that reaches out of the bar there, whatever that is fixed to.
bool isHeldAt(int bar, const Vector_c& end, double half, int concrete) {
    constexpr int globalBox = 3;
    constexpr double surface = 1;
    Model_i& model = *Model_i::Get();
    const Ids_t ofConcrete = model.GetComponents(concrete);
    const Ids_t components = model.GetComponents(bar);
    if (std::ranges::any_of(components, [&](int id) { return has(ofConcrete, id); })) return true;
    geometry::Extrema_c there, own;
    there.Add(end);
    there.Grow(half + Apart);
    const auto carriesItThere = [&](int id) {  // as a column does a brace that ends well before its axis
        const auto* joint = read<db_joint_c_tag>(id);
        geometry::Extrema_c box;
        return joint && has(joint->secondaries, bar) && !HasFailed(id) && model.GetExtrema(joint->main, globalBox, box) &&
               box.Overlaps(there);
    };
    if (std::ranges::any_of(components, carriesItThere)) return true;
    if (!model.GetExtrema(bar, globalBox, own)) return true;
    own.Grow(surface);
    const auto reachesOut = [&](int id) {
        geometry::Extrema_c box;
        return id != bar && model.GetExtrema(id, globalBox, box) && box.Overlaps(there) &&
               !(own.Contains(box.min) && own.Contains(box.max));
    };
    for (const int type : {DB_SCREW, DB_WELDING})
        for (const int connector : db().Referrers(bar, type)) {
            const Ids_t held = model.GetConnection(connector).parts;
            if (isOfLoad(connector, bar, own)) continue;
            if (has(held, concrete) || std::ranges::any_of(held, reachesOut)) return true;
        }
    return false;
}

constexpr const char *groutAttribute = "__grout", *depthAttribute = "__concrete";

// Where a base plate stands; nothing: it is none.
std::optional<Vector_c> footOf(const db_joint_c_tag* joint) {
    constexpr int basePlate = 1101;
    if (!joint || joint->joint_no != basePlate) return {};
    if (joint->secondaries.size() == 1 && typeOf(joint->secondaries[0]) == DB_POINT) return pointAt(joint->secondaries[0]);
    return joint->points.empty() ? std::nullopt : std::optional(joint->points[0]);
}

struct Below_s {                            // or behind, at a wall
    static constexpr double deepest = 500;  // more of it is all the same to anchors
    double grout = 0;                       // from the base plate to the concrete
    double depth = deepest;                 // of the concrete there
    bool IsAs(const Below_s& other) const {
        constexpr double uneven = 0.5;
        return std::abs(grout - other.grout) <= uneven && std::abs(depth - other.depth) <= uneven;
    }
};

// As base plates lie: level on what the member stands on or hangs from, else upright.
Vector_c towardsConcrete(int main, const Vector_c& foot) {
    constexpr double nearlyLevel = 0.17, half = 0.7071;
    const Vector_c down{0, 0, -1};
    const auto* const member = read<db_part_s>(main);
    PartAxes_s axes;
    if (!member || !PlacePart(*member, axes)) return down;
    const bool atStart = geometry::Distance(axes.frame.start, foot) <= geometry::Distance(axes.frame.end, foot);
    const Vector_c way = atStart ? -axes.frame.x : axes.frame.x;
    if (way.z < -nearlyLevel) return down;
    return way.z > half ? -down : geometry::Normalised({way.x, way.y, 0});
}

Below_s below(int main, const Vector_c& foot, double mostGrout) {
    constexpr double touching = 5;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c way = towardsConcrete(main, foot), before = foot - way * touching, behind = foot + way * (mostGrout + Below_s::deepest);
    geometry::Extrema_c around;
    around.Add(before);
    around.Add(behind);
    Below_s found{.grout = mostGrout, .depth = 0};
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        std::vector<Vector_c> met;
        double inside = 0;
        if (typeOf(id) == DB_PART && Model_i::Get()->IsConcrete(id)) Model_i::Get()->IntersectLine(id, before, behind, met, &inside);
        for (const Vector_c& p : met) found.grout = std::min(found.grout, geometry::Dot(p - foot, way));
        found.depth += inside;
    }
    if (found.grout >= mostGrout) return {};
    const auto exact = [](double length) { return std::round(length * 100) / 100; };  // the same wherever it stands
    return {.grout = exact(std::max(found.grout, 0.0)), .depth = exact(std::min(found.depth, Below_s::deepest))};
}

constexpr double LowestConcrete = 500;  // a footing may have been lowered under its column

Below_s below(int main, const Vector_c& foot) {
    constexpr double usualGrout = 150;
    const Below_s near = below(main, foot, usualGrout);
    return near.IsAs({}) ? below(main, foot, LowestConcrete) : near;
}

Below_s noted(int component) {
    const auto read = [&](const char* attribute, double otherwise) {
        const store::Value_t* const value = find(component)->Attribute(attribute);
        const auto* const number = value ? std::get_if<double>(value) : nullptr;
        return number ? *number : otherwise;
    };
    return {.grout = read(groutAttribute, 0), .depth = read(depthAttribute, Below_s::deepest)};
}

// Whether the way leads from outside into concrete.
bool meetsFace(int concrete, const Vector_c& from, const Vector_c& to) {
    std::vector<Vector_c> met, atStart;
    double inside = 0;
    Model_i::Get()->IntersectLine(concrete, from, to, met);
    Model_i::Get()->IntersectLine(concrete, from, from + geometry::Normalised(to - from), atStart, &inside);
    return !met.empty() && inside < 0.5;
}

bool isLooseAt(int bar, const PartAxes_s& axes, bool atEnd) {
    constexpr double upright = 0.98;
    const Vector_c &end = atEnd ? axes.frame.end : axes.frame.start, outwards = atEnd ? axes.frame.x : -axes.frame.x;
    const double half = (std::abs(axes.frame.y.z) * axes.height + std::abs(axes.frame.z.z) * axes.width) / 2;
    if (outwards.z > upright) return false;  // a floor lies on the head of a column
    constexpr double drawnToAxis = 500;      // of a concrete column, as beams are that meet one of steel
    const bool isUpright = std::abs(outwards.z) > upright;
    const double length = geometry::Distance(axes.frame.start, axes.frame.end);
    const Vector_c inside = end - outwards * (Apart / 2), before = isUpright ? inside : end - outwards * std::min(drawnToAxis, length / 2);
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(half + Apart);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        if (typeOf(id) != DB_PART || !Model_i::Get()->IsConcrete(id)) return false;
        const bool isOnIt = !isUpright && meetsFace(id, inside, inside - Vector_c{0, 0, half + Apart / 2});
        return (isOnIt || meetsFace(id, before, end + outwards * Apart)) && !isHeldAt(bar, end, half, id);
    });
}

}  // namespace

Ids_t LooseOnConcrete(const Ids_t& parts) {
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t loose;
    for (const int id : parts) {
        const db_part_s* part = read<db_part_s>(id);
        PartAxes_s axes;
        const bool isBar =
            part && part->type == DB_PART && !find(id)->father && !isPlate(*part) && !isItem(*part) && !isConcretePart(*part);
        if (!isBar || part->radius != 0 || !part->contour.empty() || !PlacePart(*part, axes)) continue;
        if (isLooseAt(id, axes, false) || isLooseAt(id, axes, true)) loose.push_back(id);
    }
    return loose;
}

void NoteConcreteBelow(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    if (!foot) return;
    const Below_s now = below(joint->main, *foot), usual;
    const auto note = [&](const char* attribute, double value, double without) {
        db().SetAttribute(component, attribute, value != without ? std::optional<store::Value_t>(value) : std::nullopt);
    };
    note(groutAttribute, now.grout, usual.grout);
    note(depthAttribute, now.depth, usual.depth);
}

Ids_t BasePlatesToReach(int changed) {
    constexpr int global = 3;
    Ids_t basePlates;
    const auto add = [&](const db_joint_c_tag* joint) {
        const std::optional<Vector_c> foot = footOf(joint);
        if (foot && !below(joint->main, *foot).IsAs(noted(joint->id))) addOnce(basePlates, joint->id);
    };
    add(read<db_joint_c_tag>(changed));
    const db_part_s* const concrete = read<db_part_s>(changed);
    geometry::Extrema_c box;
    if (!concrete || !isConcretePart(*concrete) || !Model_i::Get()->GetExtrema(changed, global, box)) return basePlates;
    box.Grow(LowestConcrete);
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const store::Object_s* const row = find(id);
        if (row && row->type == DB_PART && row->father) add(read<db_joint_c_tag>(row->father));
    }
    return basePlates;
}

}  // namespace model::objects

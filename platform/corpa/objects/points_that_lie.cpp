/*
 * Finds the points by which an object hangs on planes and lines, and moves them by a function from
 * old place to new. Parts and many components refer to point objects, while plates, loads, pour
 * joints and some components hold coordinates in their own record; PointsThatLie and DragPoints
 * each tell these cases apart. BearerOf says which object has to be moved instead of a given one,
 * and CanMoveWhole whether that can go as a whole instead of being dragged point by point.
 */
#include "corpa/objects/points_that_lie.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/relations.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"

using geometry::Cross, geometry::Distance, geometry::Normalised;

namespace model::objects {

namespace {

// The result points into the record given, and lasts as long as that does.
std::vector<Vector_c>* ownPoints(store::Record_s& component) {  // null: of another kind
    if (auto* joint = dynamic_cast<db_pour_break_s*>(&component)) return &joint->vertices;
    if (auto* fields = dynamic_cast<db_component_fields_s*>(&component)) return &fields->points;
    auto* common = dynamic_cast<db_common_s*>(&component);
    return common ? &common->points : nullptr;
}

// Ids that aren't points are skipped, so the result may be shorter than the list.
std::vector<Vector_c> pointsAt(const Ids_t& ids) {
    std::vector<Vector_c> points;
    for (const int id : ids)
        if (const db_point_s* point = read<db_point_s>(id)) points.push_back(point->p);
    return points;
}

// A curved beam of another span bends through the place to which the middle of its arc would have gone: an arch keeps its rise.
void bendThrough(int id, const Vector_c& crown) {
    // The ends are read from the model, which must have them at their new places by now.
    db_part_s part = *read<db_part_s>(id);
    const Vector_c a = pointAt(part.start), b = pointAt(part.end);
    const double half = Distance(a, b) / 2, rise = geometry::Length(Cross(crown - a, Normalised(b - a)));
    // From half the span and the rise: 3000 and 1000 give (9000000 + 1000000) / 2 / 1000 = 5000. A
    // rise of half the span or more is held at the half circle.
    const double radius = rise < half ? (half * half + rise * rise) / 2 / rise : half, before = std::abs(part.radius);
    if (rise < 1 || std::abs(radius - before) < 1e-5 * before) return;
    part.radius = std::copysign(radius, part.radius);
    Update(part);
}

}  // namespace

int BearerOf(int id) {
    const int edited = Model_i::Get()->GetEditContext();
    // Climbs to the outermost component, but not into the one being edited, whose contents move by
    // themselves.
    for (int father = find(id)->father; father != edited && IsComponentType(typeOf(father)); father = find(father)->father) id = father;
    const auto isObject = [](int input) { return find(input) && typeOf(input) != DB_POINT; };
    return IsComponentType(typeOf(id)) && std::ranges::any_of(TiedTo(*find(id)->record, Role_e::Joins), isObject) ? 0 : id;
}

std::vector<Vector_c> PointsThatLie(int id) {
    if (const store::Object_s* row = find(id); row && IsComponentType(row->type)) {
        const Ids_t picked = Model_i::Get()->GetRelated(id, INPUT_POINTS);
        if (!picked.empty()) return pointsAt(picked);
        // ownPoints wants a record that may be changed, hence the clone.
        const std::shared_ptr<store::Record_s> component = row->record->Clone();
        const std::vector<Vector_c>* own = ownPoints(*component);
        return own ? *own : std::vector<Vector_c>();
    }
    if (const db_pour_break_s* joint = read<db_pour_break_s>(id)) return joint->vertices;
    const db_part_s* part = read<db_part_s>(id);
    const db_load_s* load = read<db_load_s>(id);
    if (!part) return load ? load->points : std::vector<Vector_c>();
    if (part->contour.size() > 1) return pointsOf(part->contour);
    return pointsAt({part->start, part->end});
}

bool CanMoveWhole(int id, const std::unordered_set<int>& moving) {
    const db_part_s* part = read<db_part_s>(id);
    // A part whose end is a moving point would be stretched by that, so it can't go as a whole.
    const bool isFreePart = part && find(id)->type == DB_PART && !find(id)->father;
    return IsComponentType(typeOf(id)) || (isFreePart && !moving.contains(part->start) && !moving.contains(part->end));
}

void DragPoints(int id, const std::function<Vector_c(const Vector_c&)>& placeOf, const std::unordered_set<int>& moving) {
    // Asked only once there is something to change, not for objects that stay as they are.
    const auto isHeld = [id] { return productmodel::RefuseLocked(id) || RefuseReshaping(id); };
    if (const db_load_s* load = read<db_load_s>(id)) {
        db_load_s changed = *load;
        for (Vector_c& p : changed.points) p = placeOf(p);
        if (!productmodel::RefuseLocked(id)) Update(changed);
        return;
    }
    const db_part_s* part = read<db_part_s>(id);
    const Ids_t ends = part ? Ids_t{part->start, part->end} : Model_i::Get()->GetRelated(id, INPUT_POINTS);
    // Pour joints come here too, as far as they have no picked points.
    if (ends.empty()) {  // a component that has its points itself
        const std::shared_ptr<store::Record_s> changed = find(id)->record->Clone();
        std::vector<Vector_c>* const points = ownPoints(*changed);
        if (!points || isHeld()) return;
        for (Vector_c& p : *points) p = placeOf(p);
        Update(*changed);
        return;
    }
    if (part && part->contour.size() > 1) {
        db_part_s changed = *part;
        for (db_corner_s& corner : changed.contour) corner.p = placeOf(corner.p);
        if (!isHeld()) Update(changed);
        return;
    }
    // Taken before the ends move, since the old arc is gone afterwards. Two segments give three
    // points, the second of them the middle.
    const std::optional<Vector_c> crown = part && part->radius != 0 ? std::optional(CurvePoints(*part, 2)[1]) : std::nullopt;
    for (const int end : ends) {
        const db_point_s* point = moving.contains(end) ? nullptr : read<db_point_s>(end);
        // Points that stay in place are not written.
        if (!point || placeOf(point->p) == point->p || isHeld()) continue;
        db_point_s changed = *point;
        changed.p = placeOf(point->p);
        Update(changed);
    }
    // Last, because bendThrough measures the new span between the moved ends.
    if (crown && !isHeld()) bendThrough(id, placeOf(*crown));
}

}  // namespace model::objects

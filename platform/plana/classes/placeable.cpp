/*
 * Moves objects, sets how they are placed and manages their leader lines. The methods don't know
 * the record's layout: they ask Places() for pointers to the position, the fixed flag and, where
 * there are any, the placing and base point, and write through them. Texts are the exception for
 * placing points, which are read from drText_s directly. Leader lines are separate objects, found
 * through their relation to the owner.
 */
#include "plana/classes/placeable.h"

#include <algorithm>

#include "geometry/vector_math.h"
#include "plana/state.h"

using drawings::all;

bool grclaPlaceable_c::SetPosition(const Vector_c& position) {
    const Place_s place = Places();
    if (place.points.empty()) return false;
    // The shift is worked out before the loop, as the loop changes the first point. Moving from
    // (2,3) to (5,3) adds (3,0) to every listed point.
    const Vector_c by = position - *place.points.front();
    for (Vector_c* p : place.points) *p += by;
    return true;
}

bool grclaPlaceable_c::GetPosition(Vector_c& position) const {
    const Place_s place = Place();
    if (place.points.empty()) return false;
    position = *place.points.front();
    return true;
}

bool grclaPlaceable_c::SetPlacingFixed(bool fixed, bool) {
    const Place_s place = Places();
    *place.fixed = fixed;
    // The flag is kept twice where there is a placing, and both must agree: mode becomes 1 for
    // fixed and 0 for free.
    if (place.placing) place.placing->mode = fixed;
    return true;
}

// Along geometry ----------------------------------------------------------------------------------------------------------------------

int grclaPlaceableAlongGeometry_c::GetPlacingKind() const {
    if (auto* text = dynamic_cast<const drText_s*>(record.get())) {
        // For a text its kind decides first: 2 gives 4 and 256 gives 3. Only a kind in neither
        // list falls through to associated, which gives 2 or 1.
        const int along = text->kind == 2 || text->kind == 3 || text->kind == 512 || text->kind == 8194 || text->kind == 10003;
        const int leader = text->kind == 1 || text->kind == 256 || text->kind == 8193 || text->kind == 10002;
        return along ? 4 : leader ? 3 : text->associated ? 2 : 1;
    }
    return drawings::all().GetOwner(0) || !grdbRelation_c::GetIDsOfChildren(GetId(), GR_O_LEADERLINE).empty() ? 3 : 2;
}

Vector_c grclaPlaceableAlongGeometry_c::GetPlacingPoint(int abc) const {
    // Any number but 0 and 1 reads the third point here, while SetPlacingPoint refuses numbers
    // outside 0 to 2.
    if (auto* text = dynamic_cast<const drText_s*>(record.get())) return abc == 0 ? text->first : abc == 1 ? text->second : text->third;
    const Place_s place = Place();
    return abc == 0 && place.base ? place.base->point : place.points.empty() ? Vector_c() : *place.points.front();
}

bool grclaPlaceableAlongGeometry_c::SetPlacingPoint(int abc, const Vector_c& p) {
    if (auto* text = dynamic_cast<drText_s*>(record.get())) {
        if (abc < 0 || abc > 2) return false;
        (abc == 0 ? text->first : abc == 1 ? text->second : text->third) = p;
        return true;
    }
    const Place_s place = Places();
    // Without a text there is just the base point to set, so 1 and 2 are refused.
    if (abc != 0 || !place.base) return false;
    place.base->point = p;
    return true;
}

grclaPlacingAttributes_c grclaPlaceableAlongGeometry_c::GetPlacingAttributes() const {
    const Place_s place = Place();
    return place.placing ? grclaPlacingAttributes_c(*place.placing) : grclaPlacingAttributes_c();
}

bool grclaPlaceableAlongGeometry_c::SetPlacingAttributes(const grclaPlacingAttributes_c& attributes) {
    const Place_s place = Places();
    if (!place.placing) return false;
    *place.placing = attributes.Record();
    *place.fixed = !attributes.free;
    return true;
}

// Leader lines ------------------------------------------------------------------------------------------------------------------------

bool drLeaderLine_c::SetPoints(const std::vector<Vector_c>& points) {
    if (points.size() < 2) return false;
    Fields().points = points;
    // The start and end are stored apart from the points and must match the first and last of
    // them.
    Fields().start.point = points.front();
    Fields().end.point = points.back();
    return true;
}

int drLeaderLines_c::Count() { return static_cast<int>(grdbRelation_c::GetIDsOfChildren(owner.GetId(), GR_O_LEADERLINE).size()); }

std::unique_ptr<drLeaderLine_c> drLeaderLines_c::Get(int index) {
    const std::vector<int> lines = grdbRelation_c::GetIDsOfChildren(owner.GetId(), GR_O_LEADERLINE);
    if (index < 0 || index >= static_cast<int>(lines.size())) return nullptr;
    auto line = std::make_unique<drLeaderLine_c>();
    // Null stands for a line that can't be read as well as for an index out of range.
    return line->drObject_c::Select(lines[index]) ? std::move(line) : nullptr;
}

bool drLeaderLines_c::Prepare() {
    if (Count()) return true;
    auto* placed = dynamic_cast<grclaHasLeaderLineContainer_c*>(&owner);
    Vector_c position;
    // The line stores its owner's identifier, so the owner has to exist in the drawing before this
    // is called.
    if (!placed || !placed->IsValid() || !placed->GetPosition(position)) return false;
    drLeaderLine_c line;
    line.Fields().owner = owner.GetId();
    // The order matters: the first point is the one at the object, the last at what it points to.
    line.SetPoints({position, placed->GetPlacingBasePoint()});
    return line.Insert();
}

grclaBasePoint_c grclaHasLeaderLineContainer_c::GetBasePoint() const {
    const Place_s place = Place();
    if (place.base) return *place.base;
    return {GetPlacingPoint(0), 0};
}

bool grclaHasLeaderLineContainer_c::SetBasePoint(const grclaBasePoint_c& base) {
    const Place_s place = Places();
    if (place.base) {
        *place.base = base;
        return true;
    }
    // Objects without a base in their record, such as texts, keep just the point; the rest of the
    // given base is dropped.
    return SetPlacingPoint(0, base.point);
}

#include "corpa/objects/locked_parts.h"

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "indexa/bolts.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

Ids_t shapedBy(const store::Record_s* record) {
    Ids_t parts = record ? TiedTo(*record, shaping) : Ids_t();
    std::erase_if(parts, [](int id) { return !isPart(typeOf(id)); });
    for (size_t i = 0; i < parts.size(); ++i)  // of added material also the part that has it
        for (const int bearer : TiedTo(*find(parts[i])->record, Role_e::LivesOn)) addOnce(parts, bearer);
    return parts;
}

db_bolt_s holesIn(int part, const db_bolt_s* bolt) {  // nothing but what tells their place and size
    db_bolt_s holes;
    const size_t n = bolt ? size_t(std::ranges::find(bolt->parts, part) - bolt->parts.begin()) : 0;
    if (!bolt || n == bolt->parts.size() || ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard)) return holes;
    holes.parts = {part};
    holes.start = bolt->start;
    holes.end = bolt->end;
    holes.up = bolt->up;
    holes.place = bolt->place;
    holes.positions = bolt->positions;
    holes.hole = bolt->hole > 0 ? bolt->hole : bolt->size;
    holes.cutLength = std::max(bolt->cutLength, bolt->perfLength);
    if (!(bolt->slots >> n & 1)) return holes;
    holes.slots = 1 + n % 2;  // every second part has them turned
    holes.slotX = bolt->slotX;
    holes.slotY = bolt->slotY;
    holes.slotType = bolt->slotType;
    holes.slotDirection = bolt->slotDirection;
    return holes;
}

bool isSameIn(int part, const store::Record_s* before, const store::Record_s* after) {
    const auto *bolt = dynamic_cast<const db_bolt_s*>(before), *changed = dynamic_cast<const db_bolt_s*>(after);
    if (bolt || changed) return SameBody(holesIn(part, bolt), holesIn(part, changed));
    return before && after && SameBody(*before, *after);
}

solids::Solid_t bodyOf(int part) {
    const solids::SolidMode mode(solids::ModeUsual);
    return solids::GetQueryInterface()->sol_create(part);
}

bool isSame(const solids::Solid_t& a, const solids::Solid_t& b) {
    if (!a || !b || a == b) return a == b;
    const auto isInB = [&](const Vector_c& p) {
        return std::ranges::any_of(b->vertices, [&](const Vector_c& q) { return geometry::Distance(p, q) < PointTolerance; });
    };
    return a->vertices.size() == b->vertices.size() && std::ranges::all_of(a->vertices, isInB);
}

Ids_t membersOf(int assembly) {
    Ids_t members = db().Referrers(assembly, DB_PART);
    std::erase_if(members, [&](int id) { return read<db_part_s>(id)->assembly != assembly; });
    std::ranges::sort(members);
    return members;
}

// A weld or bolt that joins two assemblies makes one of them.
bool refusesToJoin(const store::Record_s& connector) {
    Ids_t assemblies;
    for (const int part : JoinedBy(connector))
        if (const db_object_s* one = common(part)) addOnce(assemblies, one->assembly);
    return assemblies.size() > 1 && std::ranges::count_if(assemblies, productmodel::RefuseLocked) > 0;
}

}  // namespace

bool IsLocked(int id) {
    bool locked = false;
    return Model_i::Get()->IsObjectLocked(id, locked) && locked;
}

bool RefuseReshaping(const store::Record_s* before, const store::Record_s* after) {
    if (RunningComponent()) return false;
    Ids_t parts = shapedBy(before);
    for (const int part : shapedBy(after)) addOnce(parts, part);
    bool isRefused = after && refusesToJoin(*after);
    for (const int part : parts)
        if (IsLocked(part) && !isSameIn(part, before, after)) isRefused |= productmodel::RefuseLocked(part);
    return isRefused;
}

bool RefuseReshaping(int id) {
    const store::Object_s* row = find(id);
    return row && RefuseReshaping(row->record.get(), nullptr);
}

bool IsShapedBy(int part, int object) {
    const store::Object_s* row = find(object);
    return row && has(shapedBy(row->record.get()), part) && !isSameIn(part, row->record.get(), nullptr);
}

bool RefuseShape(int part, int by) {
    return !RunningComponent() && IsLocked(part) && IsShapedBy(part, by) && productmodel::RefuseLocked(part);
}

bool RefuseCutting(int part) {
    const store::Object_s* const component = find(RunningComponent());
    return !(component && has(TiedTo(*component->record, Role_e::Joins), part)) && productmodel::RefuseLocked(part);
}

bool RefuseErasing(const Ids_t& going) {
    if (RunningComponent()) return false;
    bool isRefused = false;
    for (const int id : going) {
        const store::Object_s* row = find(id);
        if (!row) continue;
        if (row->attributes) isRefused |= productmodel::RefuseLocked(id);
        isRefused |= RefuseReshaping(row->record.get(), nullptr);
    }
    return isRefused;
}

bool PlaceEnds(int object, int start, int end, const Vector_c (&at)[2]) {
    const auto isThere = [](int point, const Vector_c& p) { return geometry::Distance(pointAt(point), p) < PointTolerance; };
    const bool isUnmoved = isThere(start, at[0]) && isThere(end, at[1]);
    return (isUnmoved || !RefuseReshaping(object)) && PlacePoint(start, at[0]) && PlacePoint(end, at[1]);
}

LockedParts_c::LockedParts_c(int id) {
    const store::Object_s* row = find(id);
    if (!row || RunningComponent()) return;  // the one around it answers for all
    Ids_t ids = TiedTo(*row->record, Role_e::Joins);
    std::ranges::copy(Model_i::Get()->WithMembers(Ids_t{id}), std::back_inserter(ids));
    Ids_t ofParts;
    for (const int one : ids) {
        if (!isPart(typeOf(one))) continue;
        if (IsLocked(one)) parts.push_back({one, bodyOf(one)});
        if (const db_object_s* part = common(one); part && part->assembly && IsLocked(part->assembly)) addOnce(ofParts, part->assembly);
    }
    for (const int assembly : ofParts) assemblies.push_back({assembly, membersOf(assembly)});
}

bool LockedParts_c::RefuseReshaping() const {
    bool isRefused = false;
    for (const Part_s& part : parts)
        if (!isSame(part.body, bodyOf(part.id))) isRefused |= productmodel::RefuseLocked(part.id);
    for (const Assembly_s& assembly : assemblies)
        if (membersOf(assembly.id) != assembly.parts) isRefused |= productmodel::RefuseLocked(assembly.id);
    return isRefused;
}

}  // namespace model::objects

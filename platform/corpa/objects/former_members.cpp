/*
 * Tells from a journal of changes which members were given another shape or place, how they were
 * before, and whether all went the same way. Note keeps the first earlier state of each member,
 * and Then returns it or falls back on the model as it is now. The functions that take a span keep
 * nothing between calls: they read the changes together with the present model.
 */
#include "corpa/objects/former_members.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/records/component.h"
#include "corpa/store/as.h"

namespace model::objects {

namespace {

// Null for what is no part and for a part that has a father, which gives MemberNow an empty state.
std::shared_ptr<const db_part_s> recordOf(int id) {
    const store::Object_s* const row = typeOf(id) == DB_PART && !find(id)->father ? find(id) : nullptr;
    return row ? std::dynamic_pointer_cast<const db_part_s>(row->record) : nullptr;
}

bool reshapes(const store::Change_s& change) {
    // One shared record can't differ from itself, so the pointers are compared before the bodies.
    // The kind is checked first, as only an update is sure to have both sides here.
    return change.db == store::DB_MODEL && change.kind == store::Change_s::Updated && (change.type == DB_PART || change.type == DB_POINT) &&
           change.before->record != change.after->record && !SameBody(*change.before->record, *change.after->record);
}

std::vector<Vector_c> placesIn(const store::Record_s& record) {
    if (const auto* const point = store::As<db_point_s>(record)) return {point->p};
    return pointsOf(store::As<db_part_s>(record)->contour);
}

}  // namespace

MemberState_s MemberNow(int id) {
    const auto part = recordOf(id);
    return part ? MemberState_s{part, pointAt(part->start), pointAt(part->end)} : MemberState_s();
}

void FormerMembers_c::Note(const store::Change_s& change, const std::function<bool(int)>& concerns) {
    if (change.kind != store::Change_s::Updated) return;
    const auto* const moved = store::As<db_point_s>(change.before->record.get());
    const auto note = [&](const std::shared_ptr<const db_part_s>& part) {
        if (!part || all.contains(part->id) || (concerns && !concerns(part->id))) return;
        // The changed point is taken from its record before the change, the other end from the
        // model: if a point went from x = 0 to 500, a member that starts there is noted with 0.
        const auto placeOf = [&](int point) { return moved && point == change.id ? moved->p : pointAt(point); };
        all.emplace(part->id, MemberState_s{part, placeOf(part->start), placeOf(part->end)});
    };
    if (change.type == DB_PART && !change.before->father) note(std::dynamic_pointer_cast<const db_part_s>(change.before->record));
    if (moved)
        for (const int id : db().Referrers(change.id, DB_PART)) note(recordOf(id));
}

MemberState_s FormerMembers_c::Then(int id) const {
    const auto then = all.find(id);
    return then == all.end() ? MemberNow(id) : then->second;
}

Ids_t MembersChangedBy(std::span<const store::Change_s> changes) {
    std::set<int> members;
    for (const store::Change_s& change : changes) {
        if (!reshapes(change)) continue;
        for (const int id : change.type == DB_PART ? Ids_t{change.id} : db().Referrers(change.id, DB_PART))
            if (typeOf(id) == DB_PART && !find(id)->father) members.insert(id);
    }
    return {members.begin(), members.end()};
}

std::set<int> ComponentsRunIn(std::span<const store::Change_s> changes) {
    std::set<int> components, made;
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL) continue;
        // A deleted part has no state after the change, so its father is read from the one before.
        const int father = (change.after ? change.after : change.before)->father;
        if (change.type == DB_PART && IsComponentType(typeOf(father))) components.insert(father);
        if (change.kind == store::Change_s::Inserted && IsComponentType(change.type)) made.insert(change.id);
    }
    // Done after the loop, as a component may be listed as inserted behind its parts.
    std::erase_if(components, [&made](int id) { return made.contains(id); });
    return components;
}

bool HaveMovedAlike(std::span<const store::Change_s> changes) {
    std::optional<Vector_c> way;
    return std::ranges::all_of(changes, [&way](const store::Change_s& change) {
        if (!reshapes(change)) return true;
        const std::vector<Vector_c> from = placesIn(*change.before->record), to = placesIn(*change.after->record);
        // A part without contour points has no place to compare, which makes the answer false.
        if (from.empty() || from.size() != to.size()) return false;
        if (!way) way = to[0] - from[0];
        // The first reshaped record sets the way for the others: after 500 along x, one that went
        // 400 is off by 100 and fails. No way at all, as when only the section changed, fails too.
        if (geometry::Length(*way) < PointTolerance) return false;
        for (size_t i = 0; i < from.size(); ++i)
            if (geometry::Distance(from[i] + *way, to[i]) > PointTolerance) return false;
        return true;
    });
}

}  // namespace model::objects

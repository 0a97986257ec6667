/*
 * Finds members whose ends have moved far because planes of connections were changed, though
 * nobody meant it. NoteStretched compares the ends before and after a batch of changes, drops what
 * a user's own change explains, and adds the rest to a map kept for each model. TakeStretched
 * hands that map over and leaves it empty, so each stretch is reported once.
 */
#include "corpa/objects/stretched.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/former_members.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/as.h"
#include "corpa/store/former_rows.h"

namespace model::objects {

namespace {

struct Found_s {
    std::map<int, double> longer;
};
std::map<int, double>& found() { return perModel<Found_s>().longer; }

struct Ends_s {
    std::array<double, 2> longer{};  // by how much its planes make a member longer there
    std::array<bool, 2> isCut{};
};

Ends_s endsOf(int id) {
    constexpr double steepest = 0.2;  // what runs along the member ends it nowhere
    const db_part_s& part = *read<db_part_s>(id);
    const Vector_c start = pointAt(part.start), way = pointAt(part.end) - start, along = geometry::Normalised(way);
    const double length = geometry::Length(way);
    Ends_s ends;
    for (const int plane : PlanesOf(id)) {
        const db_cut_s& cut = *read<db_cut_s>(plane);
        const Vector_c normal = geometry::Normalised(geometry::Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
        const double lean = geometry::Dot(along, normal);
        // Planes within about 12 degrees of the axis are skipped, which also keeps the division
        // below sound.
        if (std::abs(lean) < steepest) continue;
        const double at = geometry::Dot(cut.p[0] - start, normal) / lean;
        const size_t which = at > length / 2;
        // Positive is outwards at both ends: for a length of 6000 a plane at 5950 gives -50, one
        // at -50 gives 50.
        const double longer = which ? at - length : -at;
        // A plain cut beyond the end takes nothing off and can't make the member longer.
        if (cut.type == DB_CUT && longer > 0) continue;
        // Of several planes at one end the one that leaves the member shortest counts.
        ends.longer[which] = ends.isCut[which] ? std::min(ends.longer[which], longer) : longer;
        ends.isCut[which] = true;
    }
    return ends;
}

bool isStraightMember(int id) {
    const auto* const part = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    return part && part->contour.empty() && part->radius == 0;
}

}  // namespace

void NoteStretched(std::span<const store::Change_s> changes) {
    constexpr double longest = 300;  // a beam that is drawn to the axis of its neighbour may reach to that one's far side
    std::unordered_set<int> made;
    std::unordered_map<int, std::unordered_set<int>> cutBy;  // connections, by the members whose planes they have changed
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL) continue;
        if (change.kind == store::Change_s::Inserted) made.insert(change.id);
        // A deleted plane has only its former row, and counts for its connection as well.
        const store::Object_s& row = *(change.after ? change.after : change.before);
        const bool isNew = !change.before || !change.after || change.before->record != change.after->record;
        if (const auto* const plane = isNew && row.father ? store::As<db_cut_s>(row.record.get()) : nullptr)
            cutBy[plane->part].insert(row.father);
    }
    // A member made in the same batch has no former ends to compare with.
    std::erase_if(cutBy, [&made](const auto& one) { return made.contains(one.first) || !isStraightMember(one.first); });
    if (cutBy.empty()) return;

    std::unordered_map<int, Ends_s> now;
    for (const auto& [id, connections] : cutBy) now.emplace(id, endsOf(id));
    struct Stretched_s {
        double by = 0;
        bool wasFree = false;  // no connection ended it there, as a rail that went on past its last post
    };
    std::unordered_map<int, Stretched_s> longer;
    {
        // While this lives, the same reads give the rows as they were before the changes. So `now`
        // has to be filled ahead of it, and the block ends it before the connections are read
        // below.
        const store::FormerRows_c former(db(), changes);
        for (const auto& [id, ends] : now) {
            const Ends_s then = endsOf(id);
            for (const size_t end : {0, 1}) {
                const double by = ends.longer[end] - then.longer[end];
                // Both directions count: from -10 to 400 is 410 and is noted, from 0 to 250 is
                // not.
                if (std::abs(by) <= longest) continue;
                longer[id].by += by;
                longer[id].wasFree |= !then.isCut[end];
            }
        }
    }
    if (longer.empty()) return;

    const Ids_t changed = MembersChangedBy(changes);
    const auto isChanged = [&changed](int part) { return std::ranges::binary_search(changed, part); };
    const auto isMeant = [&](int connection, const Stretched_s& member) {  // by who has deleted it, changed what it joins, or picked that
        const auto* const joint = read<db_joint_c_tag>(connection);
        if (!joint) return true;
        Ids_t parts = joint->secondaries;
        parts.push_back(joint->main);
        // If a joined part was changed, an older connection is still not meant where it newly ends
        // a member that was free there.
        if (std::ranges::any_of(parts, isChanged)) return made.contains(connection) || !member.wasFree;
        const bool isNewGusset = member.by < 0;  // it holds a brace far from the node to which that is drawn
        const bool isPicked = joint->ruleGroup.empty() && std::ranges::none_of(parts, [&made](int part) { return made.contains(part); });
        // With no joined part changed, only a new connection can be meant: one that shortens the
        // member, or one outside a rule group whose parts all stood before.
        return made.contains(connection) && (isNewGusset || isPicked);
    };
    for (const auto& [id, member] : longer)
        if (!isChanged(id) && std::ranges::none_of(cutBy.at(id), [&](int connection) { return isMeant(connection, member); }))
            found()[id] += member.by;
}

bool IsAnyStretched() { return !found().empty(); }
std::map<int, double> TakeStretched() { return std::exchange(found(), {}); }

}  // namespace model::objects

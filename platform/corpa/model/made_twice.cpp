#include "corpa/model/made_twice.h"

#include <algorithm>
#include <map>

#include "corpa/model/agreed.h"
#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/same_places.h"
#include "corpa/model/state.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/types.h"
#include "fundora/text.h"
#include "geometry/plain.h"

namespace model {

namespace {

bool standsAlone(int id) {  // and is seen
    const store::Object_s* const row = db().Find(id);
    return row && !row->father && Model_i::Get()->KindHasPhase(row->type);
}

Ids_t madeHere() {
    Ids_t ids = db().Ids();
    std::erase_if(ids,
                  [baseline = stampOfBaseline()](int id) { return !changedHereAfter(id, baseline) || agreedOn(id) || !standsAlone(id); });
    return ids;
}

Ids_t joinedBy(const db_joint_c_tag& joint) {
    Ids_t parts = joint.secondaries;
    parts.push_back(joint.main);
    std::ranges::sort(parts);
    return parts;
}

geometry::Extrema_c boxOf(int joint) {
    geometry::Extrema_c all;
    for (const int piece : db().Children(joint))
        if (geometry::Extrema_c box; Model_i::Get()->GetExtrema(piece, 3, box)) all.Add(box);
    return all;
}

// Whatever their kinds: both fit the same end.
int otherJointOf(const db_joint_c_tag& ours, const std::set<int>& changedByOthers) {
    const Ids_t parts = joinedBy(ours);
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_JOINT)) {
            if (id == ours.id || !changedByOthers.contains(id) || !standsAlone(id)) continue;
            Ids_t common;
            std::ranges::set_intersection(parts, joinedBy(*db().Get<db_joint_c_tag>(id)), std::back_inserter(common));
            if (common.size() > 1 && boxOf(ours.id).Overlaps(boxOf(id))) return id;
        }
    return 0;
}

// A weld without a line of its own runs wherever its two parts meet.
int otherWeldOf(const db_weld_s& ours, const std::set<int>& changedByOthers) {
    for (const int id : db().Referrers(ours.main, DB_WELDING)) {
        const auto* other = db().Get<db_weld_s>(id);
        const bool joinsSame = other && std::minmax(other->main, other->secondary) == std::minmax(ours.main, ours.secondary);
        if (joinsSame && id != ours.id && changedByOthers.contains(id) && standsAlone(id) &&
            (ours.polygon.empty() || other->polygon.empty()))
            return id;
    }
    return 0;
}

// Or it works on one, as a base plate does. What stands by itself is like a part: both may be meant.
bool belongsToParts(int id) {
    const auto* joint = db().Get<db_joint_c_tag>(id);
    const auto* macro = db().Get<db_macro_c_tag>(id);
    return (joint && joint->main) || (macro && macro->main);
}

std::string nameIn(int id) {
    const auto* point = db().Get<db_point_s>(id);
    if (point) return tools::FormatText("%.1f %.1f %.1f", point->p.x, point->p.y, point->p.z);
    const store::Object_s* const row = db().Find(id);
    return row ? row->guid.Text() : std::string();
}

}  // namespace

MadeTwice_s FindMadeTwice(const std::set<int>& changedByOthers) {
    MadeTwice_s found;
    const Ids_t ours = madeHere();
    if (ours.empty()) return found;
    Ids_t theirs(changedByOthers.begin(), changedByOthers.end());
    std::erase_if(theirs, [](int id) { return !standsAlone(id); });
    const std::map<int, int> twins = TwinsAmong(ours, theirs);
    for (const int id : ours) {
        const store::Object_s& own = *db().Find(id);
        const auto twin = twins.find(id);
        if (twin != twins.end() && belongsToParts(id)) {
            found.superfluous.push_back(id);
            found.conflicts.push_back(
                ReplacedConflict(db(), own, nameIn, *db().Find(twin->second), nameIn, [](const std::string&) { return true; }));
            continue;
        }
        const auto* joint = db().Get<db_joint_c_tag>(id);
        const auto* weld = db().Get<db_weld_s>(id);
        if (twin != twins.end() || (joint && otherJointOf(*joint, changedByOthers)) || (weld && otherWeldOf(*weld, changedByOthers)))
            found.conflicts.push_back(LostConflict(Conflict_s::Twice, own));
    }
    return found;
}

}  // namespace model

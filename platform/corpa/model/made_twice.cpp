/*
 * Finds what was built both here and by others since the last agreed state. JoinMadeAlike and
 * JoinConnectionsMadeAlike compare contents with a separate store and give our object the GUID of
 * its equal there, so that both become one. FindMadeTwice and FindMembersInJoints work on the open
 * model once it holds the objects of both sides: they compare places and joined parts and answer
 * what is alike, idle or in conflict. The lists of our own objects are meant to come from
 * MadeHere. Parts have to be joined before connections, since the text of a connection names its
 * parts by GUID.
 */
#include "corpa/model/made_twice.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "corpa/model/agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/brought_parts.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/same_places.h"
#include "corpa/model/state.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/types.h"
#include "fundora/text.h"
#include "geometry/plain.h"

namespace model {

namespace {

// A piece of a connection is judged with its father, and kinds without a phase are left out, so
// neither is reported by itself.
bool standsAlone(int id) {  // and is seen
    const store::Object_s* const row = db().Find(id);
    return row && !row->father && Model_i::Get()->KindHasPhase(row->type);
}

// Sorted, because the callers use binary search, intersection, inclusion and plain equality on the
// result. Which part is the main one no longer matters then.
Ids_t joinedBy(const db_joint_c_tag& joint) {
    Ids_t parts = joint.secondaries;
    parts.push_back(joint.main);
    std::ranges::sort(parts);
    return parts;
}

// Encloses the pieces that the connection has made, not the parts it joins. Pieces without an
// extent are passed over.
geometry::Extrema_c boxOf(int joint) {
    geometry::Extrema_c all;
    for (const int piece : db().Children(joint))
        if (geometry::Extrema_c box; Model_i::Get()->GetExtrema(piece, 3, box)) all.Add(box);
    return all;
}

bool isSteelMember(int id) {
    const auto* const part = standsAlone(id) ? db().Get<db_part_s>(id) : nullptr;
    return part && part->type == DB_PART && !objects::isConcretePart(*part) && !objects::isPlate(*part);
}

// A member that the connection joins may meet its pieces and is no finding. For others one overlap
// with a piece is enough, while of the joined parts at least two must be hit: running into a
// single beam says nothing about the connection. Mere touching does not count.
bool standsInJoint(int member, const db_joint_c_tag& joint) {  // in a plate of it, or in two of its parts
    const Ids_t joined = joinedBy(joint);
    if (std::ranges::binary_search(joined, member)) return false;
    const auto standsIn = [member](int other) {
        return db().Get<db_part_s>(other) && Model_i::Get()->TestSolids(member, other) > solids::SolidsTouch;
    };
    return std::ranges::any_of(db().Children(joint.id), standsIn) || std::ranges::count_if(joined, standsIn) > 1;
}

// Whatever their kinds: both fit the same end.
int otherJointOf(const db_joint_c_tag& ours, const std::set<int>& changedByOthers) {
    // Parts {3, 8} and {3, 8, 9} have two in common, which is enough. The boxes must overlap as
    // well, since the same parts may be connected at more than one place.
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

bool isBuilt(int component) { return !db().Children(component).empty(); }

// One that could not be made joins nothing, and who has connected the beams on both sides of a web has connected each of them.
bool isIdleBeside(int id, int other) {
    const auto &joint = *db().Get<db_joint_c_tag>(id), &holding = *db().Get<db_joint_c_tag>(other);
    const Ids_t parts = joinedBy(joint), held = joinedBy(holding);
    const bool isOfItsKind = joint.joint_no == holding.joint_no && joint.definition == holding.definition;
    // The other one must have pieces and join all parts of this one. If this one has pieces, too,
    // it is idle only when it is of the same kind and joins fewer parts: {3, 8} beside {3, 8, 9}.
    // With the same parts on both sides it is idle only if it has made nothing.
    if (!isBuilt(other) || !std::ranges::includes(held, parts) || (isBuilt(id) && (parts == held || !isOfItsKind))) return false;
    // Placing works on a copy, so the connection in the model keeps the place it has.
    db_joint_c_tag placed = joint;  // its parts may have moved since
    objects::PlaceComponent(placed);
    constexpr double sameEnd = 200;
    geometry::Extrema_c end = boxOf(other);
    // The box is widened so that an origin a little beside the pieces still counts as the same
    // end. A connection of the same parts at a farther place is not taken for it.
    end.Grow(sameEnd);
    return end.Contains(placed.frame[0]);
}

// Looking at the connections of the main part is enough, because isIdleBeside wants all parts of
// this one in the other. Without a main part the answer is 0, as it is when nothing is found.
int otherThatHolds(int id, const std::set<int>& others) {
    const auto* const joint = db().Get<db_joint_c_tag>(id);
    const Ids_t beside = joint && joint->main ? db().Referrers(joint->main, DB_JOINT) : Ids_t();
    const auto found = std::ranges::find_if(
        beside, [&](int other) { return other != id && others.contains(other) && standsAlone(other) && isIdleBeside(id, other); });
    return found == beside.end() ? 0 : *found;
}

// A weld without a line of its own runs wherever its two parts meet.
int otherWeldOf(const db_weld_s& ours, const std::set<int>& changedByOthers) {
    for (const int id : db().Referrers(ours.main, DB_WELDING)) {
        const auto* other = db().Get<db_weld_s>(id);
        // The two parts may be given in either order: a weld from 5 to 9 joins the same as one
        // from 9 to 5. If both welds have a line of their own, they are not taken for the same.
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

// Points are named by their place, so two points with different ids at the same place don't show
// up as a difference. An object that is gone gives an empty text.
std::string nameIn(int id) {
    const auto* point = db().Get<db_point_s>(id);
    if (point) return tools::FormatText("%.1f %.1f %.1f", point->p.x, point->p.y, point->p.z);
    const store::Object_s* const row = db().Find(id);
    return row ? row->guid.Text() : std::string();
}

}  // namespace

// Changed since the baseline, still there and never agreed on: what remains was created here, not
// merely edited.
Ids_t MadeHere() {
    Ids_t ids = changedHereAfter(stampOfBaseline());
    std::erase_if(ids, [](int id) { return !db().Find(id) || agreedOn(id); });
    return ids;
}

namespace {

// Each load counts: both may be meant. So may two lines or points, which nobody builds.
bool isBuilt(const store::Object_s& row) {
    static constexpr int kinds[] = {DB_PART,  DB_ADDMATERIAL, DB_ANTIMATERIAL, DB_FITTING,      DB_CUT,      DB_CHAMFER,
                                    DB_SCREW, DB_WELDING,     DB_REBAR,        DB_REBAR_SPLICE, DB_SURFACING};
    return !row.father && std::ranges::find(kinds, row.type) != std::end(kinds);
}

// The answered function holds both arguments by reference, so the database and the naming function
// must outlive it.
NameOf_t nameOrPlaceIn(const store::Store_c& database, const NameOf_t& nameOf) {
    return [&](int id) {
        const auto* const point = database.Get<db_point_s>(id);
        if (!point) return nameOf(id);
        // Rounded to whole tenths, 12.26 and 12.34 both become 123. Tiny differences in computed
        // coordinates thus don't keep equal objects apart.
        const auto tenths = [](double one) { return std::to_string(std::lround(10 * one)) + ' '; };
        return tenths(point->p.x) + tenths(point->p.y) + tenths(point->p.z);
    };
}

std::string withoutAdministration(int type, const std::vector<std::string>& fields) {
    static constexpr std::string_view administration[]{"assembly", "phase", "lot", "label", "number"};
    std::string text = std::to_string(type);
    // The name of a field ends at the first dot or blank, so a line that starts with "number." is
    // left out like one that starts with "number ". These values may differ between two people who
    // have built the same thing.
    for (const std::string& line : fields)
        if (std::ranges::find(administration, line.substr(0, line.find_first_of(". "))) == std::end(administration)) text += '\n' + line;
    return text;
}

std::string contentOf(const store::Store_c& database, const store::Record_s& record, const NameOf_t& nameOf) {
    return withoutAdministration(record.type, roundedFieldsAsText(record, nameOrPlaceIn(database, nameOf)));
}

// With the kinds of its pieces: they are made in one order.
std::string contentOfConnection(const store::Store_c& database, const store::Object_s& row, const NameOf_t& nameOf) {
    std::string text = withoutAdministration(row.type, ValuesOfComponent(row, nameOrPlaceIn(database, nameOf)));
    // A set of names, because the order in which the parts were picked makes no difference to the
    // connection.
    std::set<std::string> joined;
    for (const int id : dynamic_cast<const db_component_fields_s&>(*row.record).secondaries) joined.insert(nameOf(id));
    for (const std::string& part : joined) text += '\n' + part;
    for (const int piece : withMembers(database, database.Children(row.id))) text += ' ' + std::to_string(database.Find(piece)->type);
    return text;
}

// Our object takes the foreign GUID, and so do its points and the assembly whose main object it
// is. Other things that it refers to, such as a part it sits on, keep theirs: they are joined by
// themselves or not at all.
void join(int own, const store::Store_c& there, int foreign) {
    const auto take = [&there](int one, int other) { TakeGuid(db(), one, there.Find(other)->guid); };
    take(own, foreign);
    const Ids_t itsOwn = referencesIn(db(), own), its = referencesOf(*there.Find(foreign)->record);
    for (size_t i = 0; i < its.size() && its.size() == itsOwn.size(); ++i) {  // its ends, and the assembly about it
        const auto* const assembly = there.Get<db_assembly_s>(its[i]);
        const bool isPartOfIt = there.Get<db_point_s>(its[i]) || (assembly && assembly->mainObject == foreign);
        if (isPartOfIt && db().Find(itsOwn[i])->type == there.Find(its[i])->type) take(itsOwn[i], its[i]);
    }
}

}  // namespace

void JoinMadeAlike(const Ids_t& madeHere, const store::Store_c& there, const NameOf_t& nameThere) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(db());
    Ids_t ours = madeHere, theirs = there.Ids();
    std::erase_if(ours, [](int id) { return !isBuilt(*db().Find(id)); });
    // Leaves only what is unknown here. An object whose GUID exists here is already the same one,
    // and one that was deleted here must not come back by way of an equal.
    std::erase_if(theirs, [&](int id) {
        const store::Object_s& row = *there.Find(id);
        return !isBuilt(row) || db().Find(row.guid) || deleted.contains(row.guid);
    });
    const auto nameHere = [](int id) { return db().Find(id) ? db().Find(id)->guid.Text() : std::string(); };
    // The text of an object holds the GUIDs of what it is on. A screw on a plate matches only
    // after the plate has taken the foreign GUID, so the plate is joined in the first pass and the
    // screw in the second. The loop ends with a pass that joins nothing.
    for (bool isAnyNew = !ours.empty() && !theirs.empty(); isAnyNew;) {  // first the parts, then what is on them
        isAnyNew = false;
        std::unordered_multimap<std::string, int> known;
        for (const int id : ours) known.emplace(contentOf(db(), *db().Find(id)->record, nameHere), id);
        std::erase_if(theirs, [&](int foreign) {
            const store::Record_s& record = *there.Find(foreign)->record;
            const auto found = known.find(contentOf(there, record, nameThere));
            if (found == known.end()) return false;
            const int own = found->second;
            // One of ours stands for one of theirs. If two alike were made here and one there, the
            // second of ours stays an object of its own.
            known.erase(found);
            std::erase(ours, own);
            join(own, there, foreign);
            return isAnyNew = true;
        });
    }
}

// One pass is enough, since the text names the joined parts and those should have their common
// GUIDs from JoinMadeAlike by now. Connections without a main part and those inside others are not
// considered.
void JoinConnectionsMadeAlike(const Ids_t& madeHere, const store::Store_c& there, const NameOf_t& nameThere) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(db());
    const auto isConnection = [](const store::Object_s& row) {
        const auto* const component = dynamic_cast<const db_component_fields_s*>(row.record.get());
        return component && component->main && !row.father;
    };
    const auto nameHere = [](int id) { return db().Find(id) ? db().Find(id)->guid.Text() : std::string(); };
    std::unordered_multimap<std::string, int> known;
    for (const int id : madeHere)
        if (isConnection(*db().Find(id))) known.emplace(contentOfConnection(db(), *db().Find(id), nameHere), id);
    for (const int foreign : known.empty() ? Ids_t() : there.Ids()) {
        const store::Object_s& row = *there.Find(foreign);
        if (!isConnection(row) || db().Find(row.guid) || deleted.contains(row.guid)) continue;
        const auto found = known.find(contentOfConnection(there, row, nameThere));
        if (found == known.end()) continue;
        const Ids_t ours = withMembers(db(), {found->second}), theirs = withMembers(there, {foreign});
        known.erase(found);
        // The pieces are paired by their order alone. This holds because equal texts include the
        // types of all pieces in that order.
        for (size_t i = 0; i < ours.size(); ++i) join(ours[i], there, theirs[i]);
    }
}

MadeTwice_s FindMadeTwice(const Ids_t& madeHere, const std::set<int>& changedByOthers) {
    MadeTwice_s found;
    Ids_t ours = madeHere;
    // What others have changed as well is no longer ours alone, and pieces go with their
    // connection.
    std::erase_if(ours, [&](int id) { return changedByOthers.contains(id) || !standsAlone(id); });
    if (ours.empty()) return found;
    Ids_t theirs(changedByOthers.begin(), changedByOthers.end());
    std::erase_if(theirs, [](int id) { return !standsAlone(id); });
    const std::set<int> own(ours.begin(), ours.end());
    // Idle ones leave both lists before twins are looked for, so that a connection that does
    // nothing is not matched with a working one. Each side is held against the full other side,
    // including what was found idle there.
    for (Ids_t* const side : {&ours, &theirs})
        std::erase_if(*side, [&](int id) {
            const bool isIdle = otherThatHolds(id, side == &ours ? changedByOthers : own) != 0;
            if (isIdle) found.idle.push_back(id);
            return isIdle;
        });
    const std::map<int, int> twins = TwinsAmong(ours, theirs);
    std::set<int> replacing;  // each one of them: who has kept two here has one of them still
    for (const int id : ours) {
        const store::Object_s& own = *db().Find(id);
        const auto twin = twins.find(id);
        // The insert succeeds once for each object of the others. A second one of ours with the
        // same twin falls through to the check below and is told as made twice, as is a twin that
        // belongs to no part.
        if (twin != twins.end() && belongsToParts(id) && replacing.insert(twin->second).second) {
            found.alike.emplace_back(id, twin->second);
            // A differing place is not told. If nothing else differs, the pair is listed as alike
            // without a conflict.
            Conflict_s other = ReplacedConflict(db(), own, nameIn, *db().Find(twin->second), nameIn, std::not_fn(isPlaceOfComponent));
            if (!other.fields.empty()) found.conflicts.push_back(std::move(other));
            continue;
        }
        const auto* joint = db().Get<db_joint_c_tag>(id);
        const auto* weld = db().Get<db_weld_s>(id);
        if (twin != twins.end() || (joint && otherJointOf(*joint, changedByOthers)) || (weld && otherWeldOf(*weld, changedByOthers)))
            found.conflicts.push_back(LostConflict(Conflict_s::Twice, own));
    }
    return found;
}

std::vector<Conflict_s> FindMembersInJoints(const Ids_t& madeHere, const std::set<int>& changedByOthers) {
    const std::set<int> ours(madeHere.begin(), madeHere.end());
    std::set<int> found;
    // Runs in both directions: our members in their connections and theirs in ours. A member from
    // the same side as the connection is skipped, because whoever made both could see them
    // together.
    const auto find = [&](const std::set<int>& members, const std::set<int>& joints) {
        for (const int id : joints)
            if (const auto* const joint = db().Get<db_joint_c_tag>(id); joint && standsAlone(id))
                for (const int member : Model_i::Get()->ObjectsInBox(boxOf(id)))
                    if (members.contains(member) && !joints.contains(member) && isSteelMember(member) && standsInJoint(member, *joint))
                        found.insert(member);
    };
    find(ours, changedByOthers);
    find(changedByOthers, ours);
    std::vector<Conflict_s> all;
    // The set tells a member once, even if it stands in several connections.
    for (const int id : found) all.push_back(LostConflict(Conflict_s::InJoint, *db().Find(id)));
    return all;
}

}  // namespace model

/*
 * Keeps pairs of GUIDs that name one object and uses them to rename the objects of an incoming
 * copy. The pairs are lines of text in the model's meta data; remember adds new ones, and groupsIn
 * joins them to groups that hold all names of an object. TakeGuidsOfHere first takes over the
 * pairs that the copy knows, then goes through the groups and gives the copy's objects, or its
 * traces of deleted ones, the GUID in use here.
 */
#include "corpa/model/made_as_one.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <unordered_set>

#include "corpa/model/baseline.h"
#include "corpa/model/brought_parts.h"
#include "corpa/model/merge.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

constexpr const char* sameObjects = "same_objects";  // of the model: a line for each pair of GUIDs

// A model without such pairs, or with something other than text in their place, gives an empty
// text.
std::string linesIn(const store::Store_c& model) {
    const store::Value_t lines = model.Meta(sameObjects, std::string());
    const auto* const text = std::get_if<std::string>(&lines);
    return text ? *text : std::string();
}

// Compares whole lines and appends only new ones, so repeated read-ins don't make the text grow. A
// pair written the other way round is a new line, but groupsIn puts both into the same group.
void remember(const std::string& more) {  // but for what is known
    const std::string known = linesIn(db());
    std::unordered_set<std::string> all;
    std::istringstream before(known), added(more);
    for (std::string line; std::getline(before, line);) all.insert(line);
    std::string text = known;
    for (std::string line; std::getline(added, line);)
        if (all.insert(line).second) text += line + '\n';
    if (text != known) setQuietly(sameObjects, store::Value_t(text));
}

using Group_t = std::vector<store::Guid_s>;  // of one object
// The pairs A B, C D and B C first give the groups {A, B} and {C, D}. The third pair finds B in
// group 0 and C in group 1, so C and D move over and group 0 becomes {A, B, C, D}.
std::vector<Group_t> groupsIn(const std::string& lines) {
    std::vector<Group_t> groups;
    std::map<store::Guid_s, size_t> groupOf;
    std::istringstream words(lines);
    for (std::string one, other; words >> one >> other;) {
        const store::Guid_s first = store::Guid_s::Parse(one), second = store::Guid_s::Parse(other);
        // The index is that of the known group or, for a new GUID, of the group about to be added,
        // which the next line then creates.
        const size_t group = groupOf.try_emplace(first, groups.size()).first->second;
        if (group == groups.size()) groups.push_back({first});
        const auto [known, isNew] = groupOf.try_emplace(second, group);
        if (isNew) groups[group].push_back(second);
        if (known->second == group) continue;
        // The emptied group stays in the list, because removing it would shift the indexes that
        // groupOf holds. It matches nothing later on.
        const Group_t joined = std::exchange(groups[known->second], {});
        for (const store::Guid_s& guid : joined) groupOf[guid] = group;
        groups[group].insert(groups[group].end(), joined.begin(), joined.end());
    }
    return groups;
}

// What is shared with other objects becomes 0 instead of being removed. The places in the list
// therefore keep their meaning, and the lists of two databases can be compared index by index.
Ids_t whatIsOnlyOf(const store::Store_c& database, int id) {  // its points, its assembly, its pieces: in one order
    const auto* const part = database.Get<db_part_s>(id);
    Ids_t all = part ? Ids_t{part->start, part->end, part->assembly} : referencesIn(database, id);
    for (int& one : all) {
        const auto* const assembly = database.Get<db_assembly_s>(one);
        if (!database.Get<db_point_s>(one) && !(assembly && assembly->mainObject == id)) one = 0;
    }
    if (IsComponentType(database.Find(id)->type)) std::ranges::copy(withMembers(database, database.Children(id)), std::back_inserter(all));
    return all;
}

// The object itself gets its GUID in any case. What hangs on it follows only if both lists are
// equally long, and then only where the types at the same place agree.
void takeGuids(store::Store_c& copy, int there, int here) {
    const Ids_t theirs = whatIsOnlyOf(copy, there), ours = whatIsOnlyOf(db(), here);
    TakeGuid(copy, there, db().Find(here)->guid);
    for (size_t i = 0; i < ours.size() && ours.size() == theirs.size(); ++i)
        if (ours[i] && theirs[i] && db().Find(ours[i])->type == copy.Find(theirs[i])->type)
            TakeGuid(copy, theirs[i], db().Find(ours[i])->guid);
}

}  // namespace

void RememberSame(const SameObjects_t& same) {
    std::string lines;
    for (const auto& [one, other] : same) lines += one.Text() + ' ' + other.Text() + '\n';
    remember(lines);
}

void TakeGuidsOfHere(store::Store_c& copy) {
    // Must come first: the groups are built from the model's own text, which by now includes the
    // pairs that only the sender knew.
    remember(linesIn(copy));
    const std::vector<Group_t> groups = groupsIn(linesIn(db()));
    if (groups.empty()) return;
    const std::unordered_set<store::Guid_s> deletedHere = deletedIn(db());
    std::map<store::Guid_s, store::Guid_s> namesOfGone;
    for (const Group_t& group : groups) {
        // The order of the cases decides: an object that lives on both sides takes the name of the
        // living one here, and only if there is none that of the one deleted here. With that name
        // the deletion here can be matched to the object in the copy.
        const auto here = std::ranges::find_if(group, [](const store::Guid_s&guid) { return db().Find(guid); }),
                   there = std::ranges::find_if(group, [&copy](const store::Guid_s&guid) { return copy.Find(guid); }),
                   gone = std::ranges::find_if(group, [&](const store::Guid_s&guid) { return deletedHere.contains(guid); });
        if (here != group.end() && there != group.end())
            takeGuids(copy, copy.Find(*there)->id, db().Find(*here)->id);
        else if (there != group.end() && gone != group.end())
            TakeGuid(copy, copy.Find(*there)->id, *gone);
        else if (here != group.end())
            for (const store::Guid_s& guid : group) namesOfGone.emplace(guid, *here);
    }
    for (const int id : namesOfGone.empty() ? Ids_t() : copy.Ids(DB_DELETED_TRACE)) {
        db_deleted_s trace = *copy.Get<db_deleted_s>(id);
        const auto name = namesOfGone.find(store::Guid_s::Parse(trace.guid));
        if (name == namesOfGone.end()) continue;
        trace.guid = name->second.Text();
        copy.Update(trace);
    }
}

}  // namespace model

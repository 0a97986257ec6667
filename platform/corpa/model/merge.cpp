/*
 * Compares the open model with another one and takes over from it what is wanted. loadComparison
 * comes first: it fills database 3 and the Comparison_s of the open model, which difference,
 * lastCommitThere and takeOver read. It gives an object that both models have one number in both
 * stores, so that later steps can look it up on either side. takeOver widens the wanted rows by
 * what they name, transfers them, marks components with work of both sides for a new run, and
 * hands changed marks to the next numbering. difference judges from the side of the current
 * database, hence the guards around it.
 */
#include "corpa/model/merge.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_set>

#include "corpa/model/events.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/numbers_apart.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/records/component.h"

namespace model {

// withWhatTheyNeed does not follow a reference to such a row, so a part that is taken over does
// not drag in a drawing or a plan.
bool isOwnBusiness(int type) {
    return type == DB_PROJECT || type == DB_NUMBERING_SERIES || type == DB_PLAN || type == DB_DELETED_TRACE || type == DB_VIEW ||
           type == DB_WINDOW || type == DB_DRAWING || type == DB_DRAWING_LINK || type == DB_REVISION;
}

// fieldOf cuts off an index first, so "points.2" is tested as "points".
bool isPlaceOfComponent(const std::string& field) {
    static constexpr std::string_view places[] = {"up", "points", "frame", "status", "classFlags", "assembly"};
    return std::ranges::find(places, fieldOf(field)) != std::end(places);
}

std::unordered_set<store::Guid_s> deletedIn(const store::Store_c& database) {
    std::unordered_set<store::Guid_s> guids;
    for (const int id : database.Ids(DB_DELETED_TRACE))
        if (const auto* trace = database.Get<db_deleted_s>(id)) guids.insert(store::Guid_s::Parse(trace->guid));
    return guids;
}

// The type must match too: a row that has kept the GUID but is of another type now does not count
// as come back.
bool hasComeBack(const db_deleted_s& trace) {
    const store::Object_s* row = db().Find(store::Guid_s::Parse(trace.guid));
    return row && row->type == trace.objectType;
}

// Gathers in touched the components that the changes may concern, and keeps those with a party
// that isOurs accepts. Base plates that a reshaped object can reach are added without that
// question. The result is ascending and without duplicates, as it comes from a set.
Ids_t componentsOfBoth(const std::set<int>& changedByOthers, const std::function<bool(int)>& isOurs) {
    const store::Store_c& database = db();
    std::set<int> touched;
    const auto addUsers = [&](int id) {
        for (const int type : {DB_JOINT, DB_MACRO})
            for (const int user : database.Referrers(id, type)) touched.insert(user);
    };
    std::set<int> reshaped;
    for (const int id : changedByOthers) {
        // This must stand before the test for a missing row: a definition is not found in this
        // store, but its users are.
        addUsers(id);  // also of a definition, which lies elsewhere
        const store::Object_s* row = database.Find(id);
        if (!row) continue;
        if (IsComponentType(row->type)) touched.insert(id);
        if (row->father) touched.insert(row->father);
        reshaped.insert(id);
        // A point has no shape of its own. When it moves, whatever names it is reshaped, and the
        // connections on that are touched as well.
        if (row->type != DB_POINT) continue;
        for (const int owner : database.Referrers(id)) {
            addUsers(owner);
            reshaped.insert(owner);
        }
    }
    std::set<int> both;
    for (const int id : reshaped) {  // one has made the base plates, and the other one the footings
        const Ids_t basePlates = objects::BasePlatesToReach(id);
        both.insert(basePlates.begin(), basePlates.end());
    }
    for (const int component : touched) {
        Ids_t parties = referencesIn(database, component);
        // The loop runs over a copy, because it appends to parties, which would invalidate
        // iterators into it.
        for (const int input : Ids_t(parties))
            if (database.Find(input)) std::ranges::copy(referencesIn(database, input), std::back_inserter(parties));  // its points
        std::ranges::copy(database.Children(component), std::back_inserter(parties));
        parties.push_back(component);
        if (std::ranges::any_of(parties, isOurs)) both.insert(component);
    }
    return {both.begin(), both.end()};
}

// For a connection made there that has no father, this looks among the connections of the same
// main part for one made here with the same number and attributes. When ours finds exactly that
// one opposite, it takes over its side.
void joinBehindWebs(const std::set<int>& madeByOthers, const std::function<bool(int)>& isMadeHere) {
    const auto isAlike = [](const db_joint_c_tag& one, const db_joint_c_tag& other) {  // else each keeps what its user has set
        return one.joint_no == other.joint_no && std::ranges::all_of(AttributeBlock_c::Names(), [&](std::string_view name) {
                   return one.attributes.Get(name) == other.attributes.Get(name);
               });
    };
    for (const int id : madeByOthers) {
        const auto* const joint = db().Get<db_joint_c_tag>(id);
        for (const int other : joint && !db().Find(id)->father ? db().Referrers(joint->main, DB_JOINT) : Ids_t()) {
            // The referrers of the main part include the connection id itself. It drops out here,
            // as it is in madeByOthers.
            const auto* const ours = madeByOthers.contains(other) || !isMadeHere(other) ? nullptr : db().Get<db_joint_c_tag>(other);
            const auto meeting = ours && isAlike(*ours, *joint) ? objects::FindMeeting(ours->main, ours->secondaries) : std::nullopt;
            if (!meeting || objects::ConnectionOpposite(*meeting, ours->joint_no) != id) continue;
            objects::TakeOpposite(other);
            break;
        }
    }
}

// To be called after the transfer, with marks noted before it. Inserted rows all count. An updated
// one counts when it had no noted mark, has another one now, or its number is not up to date:
// "P/1" that is still "P/1" and up to date is left out.
void noteNumbersOf(const Transfer_s& t, const std::map<int, std::string>& marksBefore, const std::function<bool(int)>& isNumberedThere) {
    Ids_t numbered = t.inserted;
    std::ranges::copy_if(t.updated, std::back_inserter(numbered), [&](int id) {
        const auto before = marksBefore.find(id);
        return before == marksBefore.end() || numberedMark(id) != before->second || !isNumberUpToDate(id);
    });
    // stable_partition returns the second group, so changed holds those for which isNumberedThere
    // is false. What stays in numbered was numbered there. With the default argument changed is
    // empty.
    const auto changed = std::ranges::stable_partition(numbered, isNumberedThere);
    noteChangedByOthers({changed.begin(), changed.end()});
    numbered.erase(changed.begin(), changed.end());
    noteNumbersOfOthers(numbered);
}

// ---- Another model beside the open one

namespace {

// Kept for each open model and replaced as a whole by loadComparison, apart from deletedHere,
// which wasDeletedHere fills when it is first asked for. Without a parting the two models have no
// common state.
struct Comparison_s {
    std::optional<Parting_s> parting;  // numbers as here
    std::unordered_set<store::Guid_s> deletedThere, deletedHere;
    std::optional<uint64_t> revision;             // of the open model, that deletedHere belongs to
    std::shared_ptr<store::Store_c> definitions;  // of custom components, under the numbers that they have or would get here
};
Comparison_s& comparison() { return perModel<Comparison_s>(); }

// The set is read again whenever the revision of the open model has moved on. After loadComparison
// the revision is empty, which differs from every number, so the first call reads it in any case.
bool wasDeletedHere(const store::Guid_s& guid) {
    Comparison_s& c = comparison();
    if (c.revision != db().Revision()) {
        c.deletedHere = deletedIn(db());
        c.revision = db().Revision();
    }
    return c.deletedHere.contains(guid);
}

bool isPointIn(const store::Store_c& database, int id) {
    const store::Object_s* row = database.Find(id);
    return row && row->type == DB_POINT;
}

// Since both models went on apart. Where they never were one, whatever differs counts as changed there.
bool isChangedThere(int id) { return !comparison().parting || comparison().parting->changedThere.contains(id); }
// Without a parting nothing counts as changed here, while isChangedThere then says yes to
// everything. So each difference in content is offered as a change of the other side.
bool isChangedHere(int id) { return comparison().parting && stampsOf(id).content > comparison().parting->stamp; }

// The record names its points, and they hold its place.
bool withItsPoints(const store::Store_c& database, int id, bool (*isChanged)(int)) {
    return isChanged(id) ||
           std::ranges::any_of(referencesIn(database, id), [&](int point) { return isPointIn(database, point) && isChanged(point); });
}

// A bolt, a connection or the like that only one side has needs what it names, though the other side has deleted that.
bool isNeededByNew(const store::Store_c& own, const store::Store_c& other, int id) {
    return std::ranges::any_of(own.Referrers(id), [&](int user) {
        // A user that the other side also has proves nothing, as that side has already dealt with
        // it. One that it lacks is either new or was deleted there, and the traces of deletion
        // tell which.
        const store::Object_s* row = own.Find(user);
        if (!row || !Model_i::Get()->KindHasPhase(row->type) || other.Find(row->guid)) return false;
        return &own == &db() ? !comparison().deletedThere.contains(row->guid) : !wasDeletedHere(row->guid);
    });
}

// A beam that only this model has, or keeps, stays connected when the other one has changed the connection for its own beams.
bool isOwnPart(int part) {
    // difference picks its side by the current database, and callers may have set that to the
    // comparison.
    const store::DbGuard here(store::DB_MODEL);
    const store::Object_s* row = db().Find(part);
    // A part that was deleted there and is untouched here gives DELETED | EQUAL << 4, that is 4 +
    // 128 = 132. It is going to follow the deletion, so it does not count as our own. One changed
    // here since gives 4 + 32 = 36 and does.
    return row && !db(store::DB_COMPARE).Find(row->guid) && difference(part) != (DELETED | EQUAL << 4);
}

// The object as it lies in both. The numbers that each has given count for nothing.
bool isSameWork(int id) {
    const store::Store_c& there = db(store::DB_COMPARE);
    const store::Object_s* row = there.Find(id);
    store::Object_s own = *db().Find(id);
    const db_number_s *number = numberOf(row->record.get()), *ownNumber = numberOf(own.record.get());
    if ((number && ownNumber) || IsComponentType(own.type)) {
        // The copied row still shares its record with the open model. The number and the list of
        // parts are altered for the comparison alone, so that has to happen on a clone.
        const std::shared_ptr<store::Record_s> record = own.record->Clone();
        if (number && ownNumber) const_cast<db_number_s&>(*numberOf(record.get())) = *number;
        if (auto* component = dynamic_cast<db_component_fields_s*>(record.get())) std::erase_if(component->secondaries, isOwnPart);
        own.record = record;
    }
    return sameContent(there, *row, db(), own);
}

// What a component has made follows it, when that has to run again here anyway.
bool isMadeHere(const store::Object_s& row) {
    const store::Object_s* component = db().Find(row.father);
    if (!component || !IsComponentType(component->type) || !db(store::DB_COMPARE).Find(row.father) || !comparison().parting) return false;
    // Numbers are shared by both stores, so father finds the same component from either side. A
    // later stamp on the component or on its members is enough.
    return isChangedHere(row.father) || stampsOf(row.father).members > comparison().parting->stamp;
}

}  // namespace

// A file that cannot be loaded leaves database 3 as it was. When a transfer fails later on,
// database 3 is left empty.
bool loadComparison(const std::string& database) {
    store::Store_c other, library(other, store::DB_LIBRARY);
    if (!other.Load(database)) return false;
    TakeNumbersOfHere(other, true);
    store::Store_c& compared = db(store::DB_COMPARE);
    compared.Clear();
    const auto definitions = std::make_shared<store::Store_c>(store::DB_LIBRARY);
    // Copies of one model go on giving the same numbers, each to its own objects.
    const auto take = [](const store::Store_c& from, store::Store_c& to, const store::Store_c& here, Transfer_s& t) {
        // The same GUID gives the number used here, then a twin does, and otherwise a fresh one
        // that the open model gives out, so that it cannot clash with an object here. Row 40
        // there, known here as 57, becomes 57. When the target store has that number already, the
        // answer is 0.
        t.number = [&](int id) {
            const store::Object_s* row = from.Find(id);
            const store::Object_s* same = here.Find(row->guid);
            const int twin = same ? same->id : twinOf(here, *row->record), number = twin ? twin : db().GiveId();
            return to.Reserve(number) ? number : 0;
        };
        return transfer(t, from.Ids());
    };
    Transfer_s inner{library, *definitions, {}, {}, false, {}, {}, {}, {}}, t{other, compared, {}, {}, false, {}, {}, {}, {}};
    // Definitions go first, so that their new numbers are known when the components that name them
    // are transferred.
    const bool isTaken = take(library, *definitions, db(store::DB_LIBRARY), inner);
    t.ids = inner.ids;  // components name their definition
    if (!isTaken || !take(other, compared, db(), t)) {
        compared.Clear();
        return false;
    }
    for (store::Store_c* taken : {&compared, definitions.get()}) {  // nobody undoes that
        taken->Journal().Commit();
        taken->Journal().Clear();
    }
    Comparison_s& c = comparison();
    c = {partingFrom(other), deletedIn(compared), {}, {}, definitions};
    if (c.parting) {
        // partingFrom speaks in the numbers of the other file, but isChangedThere is asked with
        // those of here. The map from the transfer turns 40 into 57, and rows that were not
        // transferred drop out.
        std::unordered_set<int> numbersHere;
        for (const int id : c.parting->changedThere)
            if (const auto found = t.ids.find(id); found != t.ids.end()) numbersHere.insert(found->second);
        c.parting->changedThere = std::move(numbersHere);
    }
    return true;
}

// An id that the current database lacks gives 0, which is not noDifference, so callers have to
// make sure that it is there. The cases run from what is on one side alone to what is on both.
unsigned difference(int id) {
    const bool inOther = store::CurrentDb() == store::DB_COMPARE;
    const store::Store_c &own = db(inOther ? store::DB_COMPARE : store::DB_MODEL),
                         &other = db(inOther ? store::DB_MODEL : store::DB_COMPARE);
    const store::Object_s* row = own.Find(id);
    if (!row) return 0;
    if (isMadeHere(*row)) return noDifference;
    if (!other.Find(id)) {
        // New there gives 1 + 16 = 17. If it was deleted here it gives 1 + 64 = 65, unless
        // something new there still needs it.
        if (inOther) return NEW | (wasDeletedHere(row->guid) && !isNeededByNew(own, other, id) ? DELETED : NEW) << 4;
        // No trace of deletion there means that the object was made here, and that is no
        // difference.
        if (!comparison().deletedThere.contains(row->guid)) return noDifference;
        return DELETED | (withItsPoints(own, id, isChangedHere) || isNeededByNew(own, other, id) ? CHANGED : EQUAL) << 4;
    }
    if (!withItsPoints(own, id, isChangedThere)) return noDifference;
    // The record of a beam names its points and stays equal when one of them moves. So points that
    // are in both are compared too, and a moved one makes the beam CHANGED.
    const auto hasMoved = [&](int point) { return isPointIn(own, point) && isPointIn(other, point) && !isSameWork(point); };
    return isSameWork(id) && std::ranges::none_of(referencesIn(own, id), hasMoved) ? noDifference : CHANGED | CHANGED << 4;
}

std::string lastCommitThere() { return comparison().parting ? comparison().parting->lastThere : std::string(); }

// ---- Taking over

namespace {

// With the points that were moved there, and with whatever they name that this model lacks: the assembly of a part, the parts of a bolt.
// A cut comes with the planes that end it, as nobody sees these.
Ids_t withWhatTheyNeed(Ids_t rows, const std::function<bool(const store::Guid_s&)>& isRefused) {
    const store::DbGuard there(store::DB_COMPARE);
    const store::Store_c& plan = store::Db();
    std::unordered_set<int> seen(rows.begin(), rows.end());
    // By index, as rows grows on the way: what is added is searched in turn for what it needs.
    for (size_t i = 0; i < rows.size(); ++i) {
        Ids_t named = referencesIn(plan, rows[i]);
        const auto* const object = recordOf<db_object_s>(plan.Find(rows[i]));
        if (object && object->lot) named.push_back(object->lot);
        // An object carries the number of its phase and not the id of a row, so the phase has to
        // be looked for.
        for (const int phase : object ? plan.Ids(DB_PHASE) : Ids_t())
            if (plan.Get<db_phase_c_tag>(phase)->number == object->phase) named.push_back(phase);
        const auto* part = plan.Get<db_part_s>(rows[i]);
        const Ids_t planes = part && objects::IsCutter(*part) ? objects::PlanesOf(rows[i]) : Ids_t();
        named.insert(named.end(), planes.begin(), planes.end());
        for (const int id : named) {
            const store::Object_s* row = seen.insert(id).second ? plan.Find(id) : nullptr;
            if (!row || isOwnBusiness(row->type) || twinOf(db(), *row->record)) continue;
            // What is here already stays as it is, except points and planes of a cut that were
            // changed there. What is missing comes along unless it is refused or was deleted here.
            // A plate deleted here that a new bolt there goes through gives 17 and not 65, and so
            // it comes.
            const bool isWanted = db().Find(row->guid) ? (row->type == DB_POINT || objects::has(planes, id)) && isChangedThere(id)
                                                       : !isRefused(row->guid) && difference(id) != (NEW | DELETED << 4);
            if (isWanted) rows.push_back(id);
        }
    }
    std::ranges::sort(rows);
    return rows;
}

// The definition of a custom component that this model does not know yet, with all that stands in it.
int takeDefinition(int id) {
    store::Store_c& library = db(store::DB_LIBRARY);
    const auto& definitions = comparison().definitions;
    if (library.Find(id)) return id;
    if (!definitions || !definitions->Find(id)) return 0;
    Ids_t rows{id};
    // Follows children and references until nothing new turns up. addOnce lets this end when rows
    // name each other.
    for (size_t i = 0; i < rows.size(); ++i)
        for (const Ids_t& more : {definitions->Children(rows[i]), referencesIn(*definitions, rows[i])})
            for (const int one : more) objects::addOnce(rows, one);
    Transfer_s t{*definitions, library, {}, {}, false, {}, {}, {}, {}};
    t.number = [&](int own) { return library.Reserve(own) ? own : library.NextId(); };
    return transfer(t, rows) ? t.ids[id] : 0;
}

// The incoming record would replace the list of parts and cut off beams that only this model has.
// They are appended again; isSameWork leaves out the same ones.
void keepOwnParts(store::Record_s& incoming) {
    auto* component = dynamic_cast<db_component_fields_s*>(&incoming);
    const store::Object_s* row = component ? db().Find(incoming.id) : nullptr;
    if (const auto* present = row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr)
        for (const int part : present->secondaries)
            if (isOwnPart(part)) objects::addOnce(component->secondaries, part);
}

}  // namespace

bool takeOver(const Ids_t& objects, const std::function<bool(const store::Guid_s&)>& isRefused) {
    std::map<int, std::string> marks;
    Transfer_s t{db(store::DB_COMPARE), db(), {}, {}, false, {}, {}, {}, {}};
    t.replaces = [&](const store::Object_s& present, const store::Object_s&) {
        // The transfer overwrites the mark, so it has to be noted here for noteNumbersOf.
        marks[present.id] = numberedMark(present.id);
        return true;
    };
    t.mergesTwins = true;
    t.change = keepOwnParts;
    t.number = [](int id) { return db().Reserve(id) ? id : db().NextId(); };
    // Finds the number here for something that is named but not transferred: the row with the same
    // GUID, else a twin. What is no row of the other model may be a definition in the library.
    t.outside = [](int id) {
        const store::Object_s* row = db(store::DB_COMPARE).Find(id);
        const store::Object_s* here = row ? db().Find(row->guid) : nullptr;
        return here ? here->id : row ? twinOf(db(), *row->record) : takeDefinition(id);
    };
    {
        const objects::Quiet_c quiet;  // what components have made of the changes comes along
        if (!transfer(t, withWhatTheyNeed(objects, isRefused))) return false;
    }
    std::set<int> changed(t.inserted.begin(), t.inserted.end());
    changed.insert(t.updated.begin(), t.updated.end());
    // The row is looked up first, because difference gives 0 for one that is missing there, and
    // that would pass for a difference.
    const auto isOurs = [](int id) {  // or was not taken over
        const store::DbGuard there(store::DB_COMPARE);
        return isChangedHere(id) || (store::Db().Find(id) && difference(id) != noDifference);
    };
    const ChangeBracket bracket;
    for (const int component : componentsOfBoth(changed, isOurs)) objects::MarkForRun(component);
    noteNumbersOf(t, marks);
    return true;
}

}  // namespace model

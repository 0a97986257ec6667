/*
 * Settles which side holds when a copy of the model that others have worked on is taken in and
 * both sides have changed things. The constructor records the state here before rows are replaced:
 * what was changed, the secondaries of connections, and the runs that hold as a whole. IsReplaced
 * then chooses between whole rows and Merge between fields, while Note and Merge collect conflicts
 * and former rows, from which KeepOurs writes our values into the incoming ones. Later methods
 * work on the identifier map of the finished transfer, and Tell and Remember report and log the
 * result.
 */
#include "corpa/model/changed_in_both.h"

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <sstream>
#include <utility>

#include "corpa/model/baseline.h"
#include "corpa/model/dump.h"
#include "corpa/model/locks_of_others.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/access.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/taken_in.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"

namespace model {

// Equal times are not newer, so the present row stays on a tie.
bool isNewer(const store::Object_s& present, const store::Object_s& incoming) { return incoming.modified > present.modified; }

namespace {

std::set<int> partsCutBy(const store::Store_c& database, int component) {
    std::set<int> parts;
    for (const int id : database.Children(component))
        if (const auto* const plane = database.Get<db_cut_s>(id)) parts.insert(plane->part);
    return parts;
}

const Ids_t* secondariesOf(const store::Object_s* row) {  // null: it is no connection
    const auto* const component = row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr;
    return component ? &component->secondaries : nullptr;
}

// Only `own` counts; a list that was merely dragged along is not seen as changed.
bool hasOtherBeams(const std::map<int, ChangedFields_s>& changed, int connection) {
    const auto fields = changed.find(connection);
    return fields != changed.end() && fields->second.own.contains("secondaries");
}

// Bars in it, openings, bolts and connections: each by itself, as the part is the same still.
bool hasDetail(const store::Store_c& database, int part, const std::function<bool(const store::Object_s&)>& isWanted) {
    // A row with a father belongs to its connection and is no detail of the part; the caller's
    // test decides on what is left.
    return std::ranges::any_of(database.Referrers(part), [&](int id) {
        const store::Object_s& row = *database.Find(id);
        return !row.father && row.type != DB_ASSEMBLY && !isOwnBusiness(row.type) && isWanted(row);
    });
}

// Identifiers differ between the two databases, so references are compared by a name that both
// share: the number of a lot, else the GUID. A missing object gives an empty text.
std::string nameIn(const store::Store_c& database, int id) {
    const store::Object_s* row = database.Find(id);
    const auto* lot = row ? recordOf<db_lot_c_tag>(row) : nullptr;
    return lot ? std::to_string(lot->number) : row ? row->guid.Text() : std::string();
}

}  // namespace

// The order matters: `beams` must be filled before the parted connections and DecideRuns walk it.
// Without a parting the loops get empty lists, so `changedHere`, `beams` and `runs` stay empty,
// and methods that loop over `beams` may dereference `parting`.
ChangedInBoth_c::ChangedInBoth_c(const store::Store_c& copy, const GotByFile_c& gotByFile)
    : copy(copy), gotByFile(gotByFile), lists(copy), parting(partingFrom(copy)) {
    for (const int id : parting ? db().Ids() : Ids_t())
        if (isChangedHere(*db().Find(id))) changedHere.insert(id);
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : parting ? db().Ids(type) : Ids_t())
            if (const auto* component = secondariesOf(db().Find(id)); component) beams[id] = *component;
    for (const auto& [id, its] : beams)
        if (const auto cutOff = objects::CutOffWhenLetGo(*db().Find(id))) partedHere[id] = {*cutOff, partsCutBy(db(), id)};
    if (parting) DecideRuns();
    for (const int id : changedHere) marks.NoteShaped(id);
}

bool ChangedInBoth_c::HasWorkHere() const {
    return std::ranges::any_of(changedHere, [](int id) { return !isOwnBusiness(db().Find(id)->type); });
}

// The first rule that applies decides: locks, then what came by file, then the verdict on a whole
// run, then own changes, and the time last. The run has to come before the rules for single rows,
// or pieces of one connection could be taken from both sides.
bool ChangedInBoth_c::IsReplaced(const store::Object_s& present, const store::Object_s& incoming) const {
    if (isHeld(present) || joinsHeld(present)) return false;
    if (parting && gotByFile.Contains(present.id)) {
        if (present.father || incoming.father) return !gotByFile.IsDrawnHere(present.id);  // a connection has it
        const GotByFile_c::Place_s place = gotByFile.PlaceOf(present.id, *parting);
        if (present.type == DB_POINT || place.isDisputed) return place.isTheirs;
    }
    if (const std::optional<bool> isRunReplaced = runOf(present)) return *isRunReplaced;
    const bool isOurs = isOwnHere(present), isTheirs = isOwnThere(incoming);
    // If just one side is own, it wins whatever the times say: ours true and theirs false gives
    // false, so ours stays.
    if (isOurs != isTheirs) return isTheirs;
    if (isChangedHere(present) != isChangedThere(incoming)) return isChangedThere(incoming);  // by the lines of a grid
    const bool hasOurs = hasOwnValues(present), hasTheirs = hasOwnValues(incoming);           // the connection gives the others anew
    // Neither side is own here, so the later modification wins, except that a row differing only
    // in its mark is not replaced.
    if (!isOurs)
        return isNewer(present, incoming) && !(parting && sameButMark(copy, incoming, db(), present));  // marks have their own rules
    // Both sides are own here. A piece with own values on just one side goes to that side;
    // otherwise the later change wins.
    return present.father && hasOurs != hasTheirs ? hasTheirs : isLaterThere(*parting, present, incoming);
}

// Has to see the present row before it is overwritten, because `former` keeps it for KeepOurs.
void ChangedInBoth_c::Note(const store::Object_s& present, const store::Object_s& incoming, bool isReplaced) {
    if (isReplaced && (present.type == DB_PART || present.type == DB_POINT || isChangedHere(present))) former.emplace(present.id, present);
    const bool isRefusedThere = isReplaced && parting && parting->keptThere.contains(incoming.id);
    const bool isOfBoth = isOwnHere(present) && isOwnThere(incoming);
    if (isOfBoth) contested.insert(present.id);
    if (parting && gotByFile.Contains(present.id) && !gotByFile.PlaceOf(present.id, *parting).isDisputed) return;
    const bool isRefused = isChangedThere(incoming) && isHeld(present);
    // A change there to a row held here is always looked at further. Other rows need own changes
    // on both sides, or an entry in `keptThere` while being replaced, and rows of a decided run
    // are left to that decision.
    if (!isRefused && ((!isOfBoth && !isRefusedThere) || runOf(present))) return;
    // The connection makes such a piece again, so there is something to tell only if both sides
    // gave it values of their own.
    const bool isMadeAnew = present.father && !(hasOwnValues(present) && hasOwnValues(incoming));
    if (isMadeAnew || followsParts(present) || sameContent(db(), present, copy, incoming)) return;
    const Conflict_s conflict = ReplacedConflict(
        db(), present, [](int id) { return nameIn(db(), id); }, incoming, [this](int id) { return nameIn(copy, id); },
        [&](const std::string& field) { return !IsComponentType(present.type) || !isPlaceOfComponent(field); });
    // The filter above leaves out the fields of place, so a connection that differs in nothing
    // else is no conflict.
    if (IsComponentType(present.type) && conflict.fields.empty()) return;
    conflicts.push_back(conflict);
    // Our row is written out in full only when it is replaced, and Tell hands that text on.
    // Otherwise the conflict says why ours stayed.
    if (isReplaced)
        replaced += writtenInFull(present);
    else
        conflicts.back().what = isRefused ? Conflict_s::LockedHere : Conflict_s::Stayed;
}

// Gives nullopt where fields are not merged, false where our row stays untouched, and true where
// theirs is taken and KeepOurs puts our fields back. Pieces, points, held rows and members of
// decided runs are left to the rules for whole rows.
std::optional<bool> ChangedInBoth_c::Merge(const store::Object_s& present, const store::Object_s& incoming, bool isPlaceLeft) {
    const bool isOfBoth = parting && parting->areFieldsKnown && isChangedHere(present) && isChangedThere(incoming);
    if (!isOfBoth || present.father || present.type == DB_POINT || present.type != incoming.type || isHeld(present) || runOf(present))
        return std::nullopt;
    const bool isReplaced = IsReplaced(present, incoming);
    const auto here = parting->fieldsHere.find(present.id), there = parting->fieldsThere.find(incoming.id);
    const ChangedFields_s none, &ours = here == parting->fieldsHere.end() ? none : here->second,
                                &theirs = there == parting->fieldsThere.end() ? none : there->second;
    // The first rule that applies answers for the field. The own sets are asked before the dragged
    // ones: a field that is own here and only dragged there is ours at the first pass. Own on both
    // sides and unlike gives Both; own on both but alike goes on to the dragged sets and, if these
    // do not decide, to the side that IsReplaced has chosen.
    const auto changedBy = [&](const std::string& field) {
        if (gotByFile.Contains(present.id)) return gotByFile.ChangedBy(present.id, field, *parting);
        if (isPlaceLeft && IsPlaceOfGrid(field)) return FieldMerge_c::Ours;
        const bool followsParts = IsComponentType(present.type) && isPlaceOfComponent(field);
        if (followsParts) return isReplaced ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
        for (const auto set : {&ChangedFields_s::own, &ChangedFields_s::dragged}) {
            const bool isOurs = (ours.*set).contains(field), isTheirs = (theirs.*set).contains(field);
            if (isOurs && isTheirs && set == &ChangedFields_s::own && !lists.AreAlike(present, incoming, field)) return FieldMerge_c::Both;
            if (isOurs != isTheirs) return isOurs ? FieldMerge_c::Ours : FieldMerge_c::Theirs;
        }
        return isReplaced ? FieldMerge_c::Theirs : FieldMerge_c::Ours;
    };
    const NameOf_t nameHere = [](int id) { return nameIn(db(), id); }, nameThere = [this](int id) { return nameIn(copy, id); };
    FieldMerge_c merge(fieldsAsText(*present.record, nameHere), fieldsAsText(*incoming.record, nameThere), changedBy);
    merge.SetAttributes(present.attributes.get(), incoming.attributes.get(), changedBy);
    contested.insert(present.id);
    if (merge.IsDisputed()) {
        conflicts.push_back(ReplacedConflict(db(), present, nameHere, incoming, nameThere,
                                             [&](const std::string& field) { return merge.IsDisputed(field); }));
        if (isReplaced)
            replaced += writtenInFull(present);
        else
            conflicts.back().what = Conflict_s::Stayed;
    }
    // No field of theirs is wanted, and a dispute, if there is one, goes to us: the row needs no
    // writing.
    if (!merge.TakesTheirs() && !(merge.IsDisputed() && isReplaced)) return false;
    // Must come before the merge is stored, since KeepOurs later works with the stored one.
    if (!isReplaced) merge.LetOursHold();
    former.emplace(present.id, present);
    merges.emplace(present.id, std::move(merge));
    return true;
}
void ChangedInBoth_c::KeepOurs(store::Record_s& theirs) const {
    // The incoming record must already carry our identifier, as `merges` is keyed by it. Merge
    // fills `merges` and `former` together, so at() finds the row.
    if (const auto merge = merges.find(theirs.id); merge != merges.end()) merge->second.Merge(*former.at(theirs.id).record, theirs);
}
void ChangedInBoth_c::KeepOurs(int id, store::Attributes_t& theirs) const {
    if (const auto merge = merges.find(id); merge != merges.end()) merge->second.Merge(former.at(id).attributes.get(), theirs);
    // Reaches rows that were replaced whole, too: these have a former row but no merge. If we had
    // no note, nullopt is set, so theirs is not taken over.
    const auto before = gotByFile.Contains(id) ? former.find(id) : former.end();
    if (before == former.end()) return;
    const store::Value_t* const note = before->second.Attribute(objects::ImportedAttribute);  // what files have told here
    theirs.Set(objects::ImportedAttribute, note ? std::optional(*note) : std::nullopt);
}

// False in `runs` means that our connection and its pieces stay. The first test asks whether the
// members there were only dragged or left alone, and it overrides an earlier verdict; the second
// fills in only where there is none yet.
void ChangedInBoth_c::LeaveRunsToLines() {
    for (const auto& [id, its] : beams) {
        const store::Object_s &component = *db().Find(id), *const other = copy.Find(component.guid);
        if (component.father || !other) continue;
        const Ids_t all = withMembers(copy, {other->id});
        const auto isDragged = [this](int one) { return parting->draggedThere.contains(one); };
        const auto isLeft = [&](int one) { return isDragged(one) || !parting->changedThere.contains(one); };
        if (std::ranges::any_of(all, isDragged) && std::ranges::all_of(all, isLeft)) runs[id] = false;
        if (!runs.contains(id) && HasOnlyFollowedLines(id, *other)) runs[id] = false;
    }
}

// True if something here was dragged, nothing here was changed otherwise, and the copy has nothing
// of its own to lose: no piece with own values, no part let go or lost, and the same values of the
// connection.
bool ChangedInBoth_c::HasOnlyFollowedLines(int id, const store::Object_s& other) const {
    const Ids_t ours = withMembers(db(), {id}), theirs = withMembers(copy, {other.id});
    const auto isDragged = [this](int one) { return parting->draggedHere.contains(one); };
    const auto isLeft = [&](int one) { return isDragged(one) || !isChangedHere(*db().Find(one)); };
    const auto hasOwn = [](const store::Store_c& database, const Ids_t& all) {
        return std::ranges::any_of(all, [&](int piece) { return database.Find(piece)->father && hasOwnValues(*database.Find(piece)); });
    };
    return std::ranges::any_of(ours, isDragged) && std::ranges::all_of(ours, isLeft) && !hasOwn(copy, theirs) &&
           !objects::CutOffWhenLetGo(other) && !objects::HasLostParts(other) &&
           ValuesOfComponent(*db().Find(id), [](int one) { return nameIn(db(), one); }) ==
               ValuesOfComponent(other, [this](int one) { return nameIn(copy, one); });
}

void ChangedInBoth_c::LeavePieces(Ids_t& ids) const {
    std::erase_if(ids, [this](int id) {
        const store::Object_s* row = copy.Find(id);
        // Taken before the loop, which moves `row` up to the topmost connection.
        const bool isNew = row->father && !db().Find(row->guid);
        while (row && row->father) row = copy.Find(row->father);
        const store::Object_s* const component = isNew && row ? db().Find(row->guid) : nullptr;
        // An undecided run is nullopt, which does not equal false, so its pieces stay in the list.
        return component && runOf(*component) == false;
    });
}

void ChangedInBoth_c::DropPieces() const {
    const ChangeBracket bracket;
    const objects::Quiet_c quiet;
    // Where the copy's run holds, our pieces without a counterpart there would be left over beside
    // it. The list is made before erasing starts, so each piece is looked up again in case it went
    // with another.
    for (const auto& [component, isReplaced] : runs)
        for (const int piece : isReplaced ? withMembers(db(), db().Children(component)) : Ids_t())
            if (const store::Object_s* const row = db().Find(piece); row && !copy.Find(row->guid)) objects::Erase(piece);
}

// Adds to the updated rows the connections that stand on both sides, were not changed here and
// whose members bear no stamp that is new to the copy.
Ids_t ChangedInBoth_c::ConnectionsAsThere(const Transfer_s& came) const {
    std::set<int> all(came.updated.begin(), came.updated.end());
    const auto isNew = [this](int stamp) { return stamp > parting->knownThere && !parting->takenFromIt.contains(stamp); };
    for (const auto& [id, its] : beams) {
        const store::Object_s* const row = db().Find(id);
        if (row && copy.Find(row->guid) && !changedHere.contains(id) && !isNew(stampsOf(id).members)) all.insert(id);
    }
    return {all.begin(), all.end()};
}

Ids_t ChangedInBoth_c::Components(const Transfer_s& came, bool isAllOurs) const {
    if (changedHere.empty()) return {};
    // Starts with the contested rows, so that those changed by both count even where ours stayed.
    std::set<int> changedByOthers = contested;
    for (const Ids_t& some : {came.inserted, came.updated}) changedByOthers.insert(some.begin(), some.end());
    return componentsOfBoth(changedByOthers, [&](int id) { return isAllOurs || changedHere.contains(id); });
}

// Parts that one side has let go must not stay cut by the joined result. If both sides have let
// go, the copy's cut-off is used. Example: the connection there cuts the parts that are 7 and 9
// here, while ours now cuts 7, 9 and 12; then 12 is let go.
void ChangedInBoth_c::LeaveParted(const Transfer_s& came) const {
    const objects::Quiet_c quiet;  // it is built again with all others
    // A copy of the map, because the lookup by [] below adds an entry of 0 for a part without a
    // counterpart.
    std::map<int, int> here = came.ids;
    for (const auto& [id, its] : beams) {
        const store::Object_s *const row = db().Find(id), *const other = row ? copy.Find(row->guid) : nullptr;
        const auto ours = partedHere.find(id);
        const std::optional<double> cutOffThere = other ? objects::CutOffWhenLetGo(*other) : std::nullopt;
        if (!row || (!cutOffThere && ours == partedHere.end())) continue;
        std::set<int> held;  // by the one who has moved the other parts away
        if (cutOffThere)
            for (const int part : partsCutBy(copy, other->id)) held.insert(here[part]);
        else
            held = ours->second.held;
        for (const int part : partsCutBy(db(), id))
            if (!held.contains(part)) objects::LetGoOf(id, part, cutOffThere ? *cutOffThere : ours->second.cutOff);
    }
}

void ChangedInBoth_c::JoinBehindWebs(const Transfer_s& came) const {
    const std::set<int> inserted(came.inserted.begin(), came.inserted.end());
    // Selects what was changed here and has no counterpart in the copy, as tested by GUID.
    joinBehindWebs(inserted, [this](int id) { return changedHere.contains(id) && !copy.Find(db().Find(id)->guid); });
}

// Joins the two lists of secondaries. If just one side has changed its list, that list is the base
// and the other adds only beams the first side could not know. If both or neither did, the present
// list is the base, and both sides add such beams.
Ids_t ChangedInBoth_c::JoinBeamsOfBoth(const Transfer_s& came) const {
    const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
    Ids_t joined;
    for (const auto& [there, here] : came.ids) {
        const auto ours = beams.find(here);
        const Ids_t* const theirs = secondariesOf(copy.Find(there));
        const Ids_t* const present = ours == beams.end() ? nullptr : secondariesOf(db().Find(here));
        if (!theirs || !present) continue;
        const bool isOursNew = hasOtherBeams(parting->fieldsHere, here), isTheirsNew = hasOtherBeams(parting->fieldsThere, there);
        Ids_t all;
        // Example: ours is {4}, theirs {4, 5}, and only we changed the list. The loops then take 4
        // from ours, and 5 only if it has just been inserted here, so a beam that we removed does
        // not come back.
        if (isOursNew == isTheirsNew) all = *present;
        // The longer list sets the limit: with 2 beams before the transfer and 3 there, the joined
        // list takes no fourth.
        const size_t most = std::max(ours->second.size(), theirs->size());  // it may have room for no more
        const auto add = [&](int beam) {
            if (all.size() < most) objects::addOnce(all, beam);
        };
        for (const int beam : ours->second)
            if (const store::Object_s* row = db().Find(beam); row && (isOursNew > isTheirsNew || !copy.Find(row->guid))) add(beam);
        for (const int beam : *theirs)
            if (const auto found = came.ids.find(beam);
                found != came.ids.end() && db().Find(found->second) && (isTheirsNew > isOursNew || inserted.contains(found->second)))
                add(found->second);
        if (all == *present) continue;
        // The stored record is not altered in place: a clone is changed and written by Update, and
        // the connection is reported only if that succeeds.
        const std::shared_ptr<store::Record_s> record = db().Find(here)->record->Clone();
        dynamic_cast<db_component_fields_s&>(*record).secondaries = all;
        if (db().Update(*record)) joined.push_back(here);
    }
    return joined;
}

void ChangedInBoth_c::LeaveLockedParts(const Transfer_s& came) {
    const std::set<int> refused = OnHeldParts(came.inserted, [this](const store::Object_s& part) { return isHeld(part); });
    if (refused.empty()) return;
    const ChangeBracket bracket;
    for (const int id : refused) {
        // An earlier erase may have taken this object along. The conflict is noted before erasing,
        // while the row can still be read.
        if (!db().Find(id)) continue;
        conflicts.push_back(LostConflict(Conflict_s::LockedHere, *db().Find(id)));
        objects::Erase(id);
    }
}

Ids_t ChangedInBoth_c::GoneHere(const Transfer_s& came) const {
    const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
    Ids_t gone;
    for (const auto& [there, here] : came.ids)
        if (parting && inserted.contains(here) && !parting->changedThere.contains(there) && !copy.Find(there)->father)
            gone.push_back(here);  // pieces go with their connection
    return gone;
}

// A part counts as changed with its points and with details of our own on it, even if its own row
// is untouched.
std::set<int> ChangedInBoth_c::ChangedOf(const Ids_t& objects) const {
    std::set<int> changed;
    const auto isOurs = [this](int id) { return changedHere.contains(id); };
    const std::unordered_set<store::Guid_s> deletedThere = deletedIn(copy);
    const auto isOurDetail = [&](const store::Object_s& row) {  // a connection may only have run again
        // A connection counts only if the copy neither has it nor has deleted it, which leaves
        // those made here.
        return isOwnHere(row) && !(IsComponentType(row.type) && (copy.Find(row.guid) || deletedThere.contains(row.guid)));
    };
    for (const int id : objects)
        if (std::ranges::any_of(objects::WithTheirPoints({id}), isOurs) || hasDetail(db(), id, isOurDetail)) changed.insert(id);
    return changed;
}
// The counterpart of ChangedOf for objects that were deleted here and came back with the copy.
// Details are looked up by identifiers of the copy, but the result holds ours.
std::set<int> ChangedInBoth_c::ChangedThereOf(const Transfer_s& came) const {
    const std::unordered_set<int> inserted(came.inserted.begin(), came.inserted.end());
    std::set<int> changed;
    const auto isTheirDetail = [&](const store::Object_s& row) {
        const auto own = came.ids.find(row.id);
        // Needed for connections only: one there counts if it was inserted now and had not been
        // deleted here. Own details of other types count without this.
        const bool isNew = own != came.ids.end() && inserted.contains(own->second) && !deletedHere.contains(row.guid);
        return isOwnThere(row) && (isNew || !IsComponentType(row.type));
    };
    for (const auto& [there, here] : came.ids)
        if (parting && inserted.contains(here) && deletedHere.contains(copy.Find(there)->guid) &&
            (parting->changedThere.contains(there) || hasDetail(copy, there, isTheirDetail)))
            changed.insert(here);
    return changed;
}

Ids_t ChangedInBoth_c::DeletedThere() const {
    Ids_t deleted;
    for (const int id : parting ? copy.Ids(DB_DELETED_TRACE) : Ids_t()) {
        const auto* trace = copy.Get<db_deleted_s>(id);
        const store::Guid_s guid = store::Guid_s::Parse(trace->guid);
        // Only traces later than the parting count: with a parting at stamp 30, a trace of 28 is
        // passed over and one of 31 is looked at. A trace whose object still exists in the copy is
        // passed over, too.
        const store::Object_s* row = trace->stamp > parting->stamp && !copy.Find(guid) ? db().Find(guid) : nullptr;
        if (row && row->type == trace->objectType && !row->father) deleted.push_back(row->id);
    }
    return deleted;
}

// Keeps parts that a whole here has taken in from coming back as separate ones. Those unchanged
// there are mapped to their whole in `known` and leave `ids`, together with points and assemblies
// that nothing else uses.
void ChangedInBoth_c::KnowTakenIn(Ids_t& ids, std::map<int, int>& known) const {
    const std::map<store::Guid_s, int> wholes = parting ? objects::Wholes() : std::map<store::Guid_s, int>();
    std::set<int> left;
    for (const int id : wholes.empty() ? Ids_t() : copy.Ids(DB_PART)) {
        const auto whole = wholes.find(copy.Find(id)->guid);
        if (whole == wholes.end() || db().Find(whole->first) || parting->changedThere.contains(id)) continue;
        known[id] = whole->second;
        left.insert(id);
    }
    const auto isLeft = [&](int id) { return left.contains(id); };
    // A copy, because `left` grows inside the loop that runs over it.
    const std::set<int> parts = left;
    for (const int part : parts)
        for (const int its : referencesIn(copy, part)) {  // its points and its assembly
            const Ids_t users = copy.Referrers(its);
            // A point shared with an object that still comes has a user outside `left`, so it must
            // come, too.
            const bool isOnlyIts = std::ranges::all_of(users, isLeft) || (copy.Get<db_assembly_s>(its) && users.size() == 1);
            if (isOnlyIts && !db().Find(copy.Find(its)->guid)) left.insert(its);
        }
    std::erase_if(ids, isLeft);
}

std::set<int> ChangedInBoth_c::HandOverTakenIn(const Ids_t& deletedThere) const {
    const ChangeBracket bracket;
    const std::map<store::Guid_s, int> wholes = parting ? objects::Wholes() : std::map<store::Guid_s, int>();
    std::set<int> gone;
    for (const int id : deletedThere) {
        const store::Object_s* const row = db().Find(id);
        const auto whole = row ? wholes.find(row->guid) : wholes.end();
        // A part changed here is not handed over, nor is one that no whole has taken in.
        if (whole == wholes.end() || changedHere.contains(id)) continue;
        // Handing over comes first, while the part's row still exists.
        objects::HandOverTo(whole->second, id);
        objects::Erase(id);
        gone.insert(id);
    }
    return gone;
}

std::vector<std::string> ChangedInBoth_c::DrawingsThere() const {
    std::vector<std::string> names;
    for (const int id : parting ? copy.Ids(DB_DRAWING) : Ids_t()) {
        const store::Object_s &row = *copy.Find(id), *const present = db().Find(row.guid);
        const auto contentOf = [](const store::Object_s& drawing) { return TextField_c::Of(*drawing.record, "file"); };
        // Names drawings drawn there since the parting, unless ours already has the same file
        // text.
        if (!parting->drawnThere.contains(id) || (present && contentOf(*present) == contentOf(row))) continue;
        std::string name;
        // Reading word by word trims and squeezes the spaces: key "A  1 " and name " Plan" give "A
        // 1 Plan".
        std::istringstream words(TextField_c::Of(*row.record, "key") + ' ' + TextField_c::Of(*row.record, "name"));
        for (std::string word; words >> word;) name += (name.empty() ? "" : " ") + word;
        names.push_back(name);
    }
    return names;
}

bool ChangedInBoth_c::Tell() const {
    // A false from keepConflicts goes straight back, and no conflict is shown.
    if (!keepConflicts(replaced)) return false;
    TellConflicts(conflicts, {});
    return true;
}

void ChangedInBoth_c::Remember(bool hasTaken) const {
    if (!parting || (!hasTaken && conflicts.empty())) return;
    // One line is added for each call. With a current stamp of 12 and 40 as the last one there, it
    // reads "13 40" if something was taken and "-12 40" if there were only conflicts; the sign
    // tells the two apart.
    const std::string note = std::to_string(hasTaken ? currentStamp() + 1 : -currentStamp()) + ' ' + parting->lastThere + '\n';
    if (hasTaken)
        db().SetMeta(importNotes, metaText(importNotes) + note);
    else
        setQuietly(importNotes, store::Value_t(metaText(importNotes) + note));
}

bool ChangedInBoth_c::AreAsThere(const Ids_t& members, const Ids_t& there) const {
    // The counts must agree as well, since the loop runs over our members and would not notice an
    // extra one there.
    return members.size() == there.size() && std::ranges::all_of(members, [this](int id) {
               const store::Object_s *const row = db().Find(id), *const other = copy.Find(row->guid);
               return other && sameButMark(db(), *row, copy, *other);
           });
}

// Nullopt means undecided, false that ours holds, true that the copy's does. Equal contents give
// false, as nothing needs replacing. Otherwise it decides only if nothing was changed here and all
// that changed there was merely built; the member modified last on each side then stands for its
// run.
std::optional<bool> ChangedInBoth_c::HoldsAsThere(int component, int there) const {
    const Ids_t ours = withMembers(db(), {component}), theirs = withMembers(copy, {there});
    const auto isTheirs = [this](int id) { return parting->changedThere.contains(id); };
    if (std::ranges::none_of(theirs, isTheirs)) return std::nullopt;
    if (AreAsThere(ours, theirs)) return false;
    const auto isOurs = [this](int id) { return isChangedHere(*db().Find(id)); };
    const auto isBuiltHere = [this](int id) { return parting->takenFromIt.contains(stampsOf(id).content); };
    const auto isMadeThere = [&](int id) { return isTheirs(id) && !parting->builtThere.contains(id); };
    if (std::ranges::any_of(ours, isOurs) || std::ranges::none_of(ours, isBuiltHere) || std::ranges::any_of(theirs, isMadeThere))
        return std::nullopt;
    const auto lastOf = [](const store::Store_c& database, const Ids_t& all) -> const store::Object_s& {
        return *database.Find(std::ranges::max(all, {}, [&](int id) { return database.Find(id)->modified; }));
    };
    return isLaterThere(*parting, lastOf(db(), ours), lastOf(copy, theirs));
}

// True if neither the members nor the inputs, nor what these refer to, were changed here, although
// the connection looks different there. DecideRuns then lets the copy's run hold.
bool ChangedInBoth_c::HasSeenOther(int component, int there) const {
    Ids_t all = withMembers(db(), {component});
    if (parting->knownThere == parting->stamp || AreAsThere(all, withMembers(copy, {there}))) return false;
    for (const int input : referencesIn(db(), component)) {
        all.push_back(input);
        std::ranges::copy(referencesIn(db(), input), std::back_inserter(all));
    }
    return std::ranges::none_of(all, [this](int id) { return db().Find(id) && isChangedHere(*db().Find(id)); });
}

// Connections inside others are skipped, as runOf finds them through the topmost one. One that
// stays undecided gets no entry, and its rows go by the rules for single rows.
void ChangedInBoth_c::DecideRuns() {
    const auto here = [](int id) { return nameIn(db(), id); };
    const auto there = [this](int id) { return nameIn(copy, id); };
    std::map<store::Guid_s, bool> moved, alone;  // by both: whether the copy's holds; by one: whether that was there
    const auto isSame = [&](const store::Object_s& one, const store::Object_s& other) {
        return fieldsAsText(*one.record, here) == fieldsAsText(*other.record, there);
    };
    const auto look = [&](const store::Object_s* present, const store::Object_s* incoming) {
        if (!present || !incoming) {
            // An object that stands on one side only counts as that side's change: true if only
            // the copy has it.
            alone[(present ? present : incoming)->guid] = !present;
            return;
        }
        // A change there to a held row does not count, because our row stays.
        const bool isOurs = isChangedHere(*present), isTheirs = isChangedThere(*incoming) && !isHeld(*present);
        if ((!isOurs && !isTheirs) || isSame(*present, *incoming)) return;
        if (isOurs && isTheirs)
            moved[present->guid] = isLaterThere(*parting, *present, *incoming);
        else
            alone[present->guid] = isTheirs;
    };
    for (const auto& [id, its] : beams) {
        const store::Object_s &component = *db().Find(id), *const other = copy.Find(component.guid);
        if (component.father || !other) continue;
        if (const std::optional<bool> isAsThere = HoldsAsThere(id, other->id)) {
            runs[id] = *isAsThere;
            continue;
        }
        if (!isChangedHere(component) && !isChangedThere(*other)) continue;
        if (HasSeenOther(id, other->id)) {
            runs[id] = true;
            continue;
        }
        // `look` fills both maps through its captures, so they must be emptied for each
        // connection.
        moved.clear();
        alone.clear();
        // Both databases are walked, since an input may belong to the connection on one side only.
        for (const store::Store_c* const database : {&static_cast<const store::Store_c&>(db()), &copy})
            for (const int input : referencesIn(*database, database == &copy ? other->id : id)) {
                Ids_t all{input};
                for (const int point : referencesIn(*database, input))
                    if (database->Get<db_point_s>(point)) all.push_back(point);
                for (const int one : all)
                    if (const store::Object_s* const row = database->Find(one)) look(db().Find(row->guid), copy.Find(row->guid));
            }
        const auto isOneSided = [](const auto& some, bool isTheirs) {
            return std::ranges::all_of(some, [&](const auto& one) { return one.second == isTheirs; });
        };
        // The first entry proposes a side, and the others must agree. Moved {A: true} with alone
        // {B: true} gives true; with alone {B: false} neither run fits all the parts, and the
        // connection stays undecided.
        const bool isReplaced = !moved.empty() && moved.begin()->second;
        const auto hasOwn = [](const store::Store_c& database, int top) {
            return std::ranges::any_of(withMembers(database, database.Children(top)),
                                       [&](int piece) { return hasOwnValues(*database.Find(piece)); });
        };
        if (moved.empty() || !isOneSided(moved, isReplaced) || !isOneSided(alone, isReplaced)) continue;
        // Differing values, or pieces with values of their own, have to be settled singly, so
        // neither run may hold as a whole.
        if (ValuesOfComponent(component, here) != ValuesOfComponent(*other, there) || hasOwn(db(), id) || hasOwn(copy, other->id)) continue;
        runs[id] = isReplaced;
    }
}

std::optional<bool> ChangedInBoth_c::runOf(const store::Object_s& row) const {
    const store::Object_s* top = &row;
    while (const store::Object_s* const father = db().Find(top->father)) top = father;
    const auto found = runs.find(top->id);
    return found == runs.end() ? std::nullopt : std::optional(found->second);
}

bool ChangedInBoth_c::isChangedHere(const store::Object_s& row) const {
    const int stamp = parting ? stampsOf(row.id).content : 0;
    if (parting && parting->areFieldsKnown && parting->fieldsHere.contains(row.id)) return true;  // and joined with what came from there
    // With 40 known there, content stamped 38 is no news to the copy and 45 is, unless 45 is among
    // the stamps taken from it.
    return parting && stamp > parting->knownThere && !parting->takenFromIt.contains(stamp);
}

bool ChangedInBoth_c::isHeld(const store::Object_s& row) const {
    if (row.type != DB_POINT) return IsLocked(row) && isChangedHere(row);
    // A point is held as soon as one part that uses it is. The recursion ends there, as these rows
    // are parts.
    return std::ranges::any_of(db().Referrers(row.id, DB_PART), [this](int part) { return isHeld(*db().Find(part)); });
}

bool ChangedInBoth_c::joinsHeld(const store::Object_s& row) const {
    // Looks at the connection itself or at a piece's direct father. One held part among the inputs
    // keeps our row, so that the connection goes on fitting that part.
    const int component = IsComponentType(row.type) ? row.id : row.father;
    const store::Object_s* const maker = component ? db().Find(component) : nullptr;
    return maker && IsComponentType(maker->type) && std::ranges::any_of(referencesIn(db(), component), [&](int input) {
               return db().Get<db_part_s>(input) && isHeld(*db().Find(input));
           });
}

bool ChangedInBoth_c::followsParts(const store::Object_s& row) const {
    const auto isMovedHere = [this](int point) { return changedHere.contains(point); };
    const auto isMovedThere = [this](int point) {
        const store::Object_s* const there = db().Find(point) ? copy.Find(db().Find(point)->guid) : nullptr;
        return there && isChangedThere(*there);
    };
    const auto isMovedByBoth = [&](int part) {
        const auto& one = *db().Get<db_part_s>(part);
        const std::array ends{one.start, one.end};
        return std::ranges::any_of(ends, isMovedHere) && std::ranges::any_of(ends, isMovedThere);
    };
    const Ids_t users = row.type == DB_POINT ? db().Referrers(row.id) : Ids_t();
    // Rows of other types and unused points have an empty list, for which all_of would be true, so
    // that case is ruled out first. Each user must be a connection with a part whose ends were
    // moved on both sides.
    return !users.empty() && std::ranges::all_of(users, [&](int user) {
        return IsComponentType(db().Find(user)->type) && std::ranges::any_of(objects::PartsUnder(user), isMovedByBoth);
    });
}

}  // namespace model

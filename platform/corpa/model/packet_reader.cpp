/*
 * Reads one file of a packet into the model or the library and settles what both sides have
 * changed since the baseline. PacketReader_c first takes back or sets aside work done here that
 * stands in the way, then lets transfer bring the incoming objects, and calls back from there to
 * resolve references and to merge fields. After that it deals with what the others have deleted
 * and notes the follow-up work in readIn(), which later steps of the read-in share. The order in
 * Read matters: objects are reported before they are erased, and identifiers of the packet can be
 * translated fully only after the transfer.
 */
#include "corpa/model/packet_reader.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "corpa/model/agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/built_by_both.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/library_of_both.h"
#include "corpa/model/locks_of_others.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/made_twice.h"
#include "corpa/model/merge.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/model.h"
#include "corpa/model/namesakes.h"
#include "corpa/model/news.h"
#include "corpa/model/number_run.h"
#include "corpa/model/numbers_apart.h"
#include "corpa/model/read_in.h"
#include "corpa/model/rows.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/partner_lists.h"
#include "corpa/objects/taken_in.h"
#include "corpa/objects/ties.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/roles.h"
#include "corpa/records/service_records.h"

namespace model {

namespace {

bool standsForItself(int type) { return type != DB_POINT && type != DB_ASSEMBLY; }  // goes with no other

// Others have worked on what was deleted here: a connection has lost its column, a plate the assembly that it was welded into.
void findBereaved(const Transfer_s& t) {
    // Compares each object as it is in the packet with what has become of it here. A reference
    // that is set there and empty here means that its target was deleted on this side.
    const std::unordered_set<int> inserted(t.inserted.begin(), t.inserted.end());
    for (const auto& [there, here] : t.ids) {
        const store::Object_s *original = t.from.Find(there), *copy = t.to.Find(here);
        if (!original || !copy || original->type != copy->type) continue;
        const store::Record_s &before = *original->record, &after = *copy->record;
        const auto *partBefore = recordOf<db_part_s>(original), *partAfter = recordOf<db_part_s>(copy);
        const auto *assemblyBefore = recordOf<db_assembly_s>(original), *assemblyAfter = recordOf<db_assembly_s>(copy);
        const auto *barBefore = recordOf<db_rebar_s>(original), *barAfter = recordOf<db_rebar_s>(copy);
        const bool hasLostItsConcrete = barBefore && barAfter && barBefore->part && !barAfter->part,
                   hasLostItsComponent = original->father && !copy->father && standsForItself(copy->type);
        // A piece that was here before stays as an object of its own when its component is gone.
        // One that has just been inserted has nothing to fall back on and counts as torn below.
        const bool isTakenApart = hasLostItsComponent && !inserted.contains(here);  // here, where it was a piece as well
        if (isTakenApart) readIn().renamed.push_back(here);                         // so that the next packet tells
        // The first case that fits wins, so an object lands in one list at most: a plate that is
        // no longer whole is torn, even if it has lost its assembly as well.
        if (!objects::IsWhole(after, before) || hasLostItsConcrete || (hasLostItsComponent && !isTakenApart))
            readIn().torn.push_back(here);
        else if (partBefore && partAfter && partBefore->assembly && !partAfter->assembly)
            readIn().released.push_back(here);
        else if (assemblyBefore && assemblyAfter && assemblyBefore->mainObject && !assemblyAfter->mainObject)
            readIn().headless.push_back(here);
    }
}

// ---- Phases and lots that one has deleted, as they were empty, while the other has put something into them

bool isPhaseOrLot(int type) { return type == DB_PHASE || type == DB_LOT; }

// Phases are compared by their number, lots by their identifier. Phases and lots themselves do not
// count as content, nor do kinds of objects that have no phase.
bool isSomethingIn(const store::Record_s& phaseOrLot) {
    const auto* phase = dynamic_cast<const db_phase_c_tag*>(&phaseOrLot);
    return std::ranges::any_of(db().Ids(), [&](int id) {
        const store::Object_s* row = db().Find(id);
        const auto* object = isPhaseOrLot(row->type) || !Model_i::Get()->KindHasPhase(row->type) ? nullptr : recordOf<db_object_s>(row);
        return object && (phase ? object->phase == phase->number : object->lot == phaseOrLot.id);
    });
}

// The object must be in the model, as its row is read for the message.
void keepForBoth(int id) {
    readIn().renamed.push_back(id);  // so that the next packet has it
    readIn().conflicts.push_back(LostConflict(Conflict_s::Kept, *db().Find(id)));
}

// Inserts the agreed state as a new row and gives it the old GUID again, so that it is the same
// object for the others although its identifier here may differ. Does nothing if the object has
// come back already.
int bringBack(const db_deleted_s& trace) {  // 0: nobody knows any more what it was
    const Agreed_s* const before = agreedOn(trace.object);
    if (!before || hasComeBack(trace)) return 0;
    const std::shared_ptr<store::Record_s> record = before->record->Clone();
    record->id = 0;
    const int id = db().Insert(*record);
    store::HeaderChange_s header;
    header.guid = store::Guid_s::Parse(trace.guid);
    db().SetHeader(id, header);
    keepForBoth(id);
    return id;
}

// Brings back phases that were deleted here but are named by objects that are in the model now,
// unless another phase already stands in for them. Lots are brought back in Outside, where an
// incoming object asks for them.
void bringBackPhasesInUse() {
    for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), store::DB_MODEL)) {
        const Agreed_s* const before = trace->objectType == DB_PHASE ? agreedOn(trace->object) : nullptr;
        if (before && !twinOf(db(), *before->record) && isSomethingIn(*before->record)) bringBack(*trace);
    }
}

// A connection that falls with one of its parts takes along what it has made. Who has taken it apart meanwhile has that as his own.
bool goesWithPartsOfItsComponent(int piece, const std::set<int>& going, const std::function<bool(int)>& livesThere) {
    // A part that is still here counts as gone if it is about to go. For one that is no longer
    // here, the agreed state tells whether it was a part.
    const auto isPartGone = [&going](int id) {
        const Agreed_s* const before = agreedOn(id);
        return db().Find(id) ? going.contains(id) && db().Get<db_part_s>(id)
                             : before && dynamic_cast<const db_part_s*>(before->record.get());
    };
    // True only if the component of the piece is missing here, does not live on at the others and
    // named a part that is gone. Example: a connection between two beams fell here with one beam,
    // while the others had taken it apart; their plates are then kept.
    const Agreed_s* const before = agreedOn(piece);
    const Agreed_s* const component = before && !db().Find(before->father) ? agreedOn(before->father) : nullptr;
    return component && !livesThere(before->father) && std::ranges::any_of(referencesOf(*component->record), isPartGone);
}

// Others have only changed the grid, and a part has followed; this user has moved it himself. His place holds, and follows the grid, too.
Ids_t movedHereAndDraggedThere(const store::Store_c& file) {
    // The result holds identifiers of the packet, not of this model. A point that was changed here
    // but lies where it lay at the baseline is left out, so it takes the place that the others
    // give it.
    Ids_t points;
    for (const int id : draggedIn(file)) {
        const store::Object_s *const row = file.Find(id), *const present = db().Find(row->guid);
        const auto* const here = recordOf<db_point_s>(present);
        const Agreed_s* const before = here && changedHereAfter(present->id, stampOfBaseline()) ? agreedOn(present->id) : nullptr;
        const auto* const was = before ? dynamic_cast<const db_point_s*>(before->record.get()) : nullptr;
        if (was && !(was->p == here->p)) points.push_back(row->id);
    }
    return points;
}

struct Shown_s {  // where a user has a view open
    int number = 0, visibility = 0;
    std::string geometry;
};

class PacketReader_c {
public:
    PacketReader_c(const Packet_s& packet, const store::Store_c& file, std::string& conflicts, std::set<int>& touched)
        : isModel(packet.database == store::DB_MODEL), number(packet.database), file(file), conflicts(conflicts), touched(touched) {
        // Deletions are kept twice: by identifier, to name what references here still point to,
        // and by GUID, to find what the packet means.
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number)) {
            deletedHere[trace->object] = trace->guid;
            gone[store::Guid_s::Parse(trace->guid)] = trace->object;
        }
        t.mergesTwins = true;
        t.outside = std::bind_front(&PacketReader_c::Outside, this);
        t.replaces = std::bind_front(&PacketReader_c::Replaces, this);
        t.change = std::bind_front(&PacketReader_c::Change, this);
        t.changeAttributes = std::bind_front(&PacketReader_c::ChangeAttributes, this);
    }
    // The callbacks of t and the functions for names hold a pointer to this object, so a copy
    // would work on the state of the first one.
    PacketReader_c(const PacketReader_c&) = delete;
    PacketReader_c& operator=(const PacketReader_c&) = delete;

    bool Read() {
        if (isModel) MakeWay();
        // Must come before the transfer, as it removes rows from incoming; whatever stays in there
        // is brought into the database.
        LeaveDeletedHere();
        if (isModel)
            TakeFreeNumbers();
        else
            joinNamesakes(file, conflicts);
        // Must come before the transfer as well: an object here whose GUID passes to one of
        // another type needs a new GUID first.
        FindGoing();
        if (!transfer(t, incoming)) return false;
        NoteGoneAsOthersHave();
        HandOverToWholes();
        for (const int id : t.updated) going.erase(id);  // a phase or lot in whose place another one of its number has come
        if (isModel) {
            KeepWhatIsNeeded();
            NoteWhatHappens();
        }
        // The transfer has filled t.ids by now, so each newcomer can be tied to the object whose
        // GUID it has taken over.
        for (const auto& [there, before] : former) readIn().reborn[t.ids[there]] = before;
        if (!isModel) dropFormerMembers(t, conflicts);
        // Messages need the rows with their fathers and points, so they are written before
        // anything is erased.
        TellDeletedByOthers();
        DropGoing();
        NoteChanged();
        if (isModel) FinishModel();
        return true;
    }

private:
    // --- Names in the other store and in this one

    static std::string NameOf(const store::Object_s& row) {  // users know lots by their numbers
        const auto* lot = recordOf<db_lot_c_tag>(&row);
        return lot ? std::to_string(lot->number) : row.guid.Text();
    }
    // For an object deleted here since the baseline this gives the GUID that it had, so that a
    // reference to it still compares equal with the one at the others. Empty if the identifier is
    // unknown.
    std::string NameHere(int id) const {
        const store::Object_s* row = database.Find(id);
        const auto deleted = row ? deletedHere.end() : deletedHere.find(id);
        return row ? NameOf(*row) : deleted == deletedHere.end() ? std::string() : deleted->second;
    }
    // Takes an identifier of the packet. One listed under "elsewhere" is looked up here by its
    // GUID, so that a lot gets its number as in NameHere; if it is not in this database, the GUID
    // itself is the name.
    std::string NameThere(int id) const {
        const auto found = elsewhere.find(id);
        const store::Object_s* row = found == elsewhere.end() ? file.Find(id) : database.Find(found->second);
        return row ? NameOf(*row) : found != elsewhere.end() ? found->second.Text() : std::string();
    }
    // Writes the loss twice: in full as text, and as an entry of the list of conflicts.
    void NoteLost(Conflict_s::What_e what, const store::Object_s& lost, const GoneWith_t& goneWith) {
        conflicts += writtenInFull(lost);
        tellLost(what, lost, goneWith, readIn().conflicts);
    }

    // --- What comes as the others have it, also where it names what was deleted here

    int IdHere(int foreign) const {
        // Tries what the transfer has brought, then the GUID in the model and the library, and
        // last what was deleted here. So the result may be the identifier of an object that no
        // longer exists, unlike that of Outside; 0 if nothing fits.
        if (const auto known = t.ids.find(foreign); known != t.ids.end() && known->second) return known->second;
        const store::Object_s* const row = file.Find(foreign);
        const auto other = elsewhere.find(foreign);
        const store::Guid_s guid = row ? row->guid : other == elsewhere.end() ? store::Guid_s() : other->second;
        for (const auto one : {store::DB_MODEL, store::DB_LIBRARY})
            if (const store::Object_s* const present = db(one).Find(guid)) return present->id;
        const auto deleted = gone.find(guid);
        return deleted == gone.end() ? 0 : deleted->second;
    }
    // Translates all that names other objects: the references in the record, the partners in the
    // attributes and the father. The packet's own row is left as it is, since copies are changed.
    Agreed_s AsOthersHave(const store::Object_s& row, int here) const {
        const auto idHere = [this](int foreign) { return IdHere(foreign); };
        const std::shared_ptr<store::Record_s> record = renumbered(*row.record, idHere);
        record->id = here;
        store::Attributes_t attributes = row.attributes ? *row.attributes : store::Attributes_t();
        objects::RenumberPartners(attributes, idHere);
        return {record, std::make_shared<store::Attributes_t>(std::move(attributes)), row.father ? IdHere(row.father) : 0};
    }
    // The record handed in may already lack references to what was deleted here, so it is built
    // again from the packet's row. If that row is missing or of another type, a copy of the record
    // must do.
    std::shared_ptr<const store::Record_s> RecordOfOthers(const store::Record_s& came) const {
        const store::Object_s* const row = file.Find(database.Find(came.id)->guid);
        return row && row->type == came.type ? AsOthersHave(*row, came.id).record : came.Clone();
    }

    // --- For the transfer

    int Outside(int foreign) {
        // Finds what a reference means if its target does not come with the transfer. A part that
        // has been combined into another one here leads to the whole; the foreign identifier is
        // noted, so that HandOverToWholes can tell the others.
        const auto found = elsewhere.find(foreign);
        const store::Object_s* const own = found == elsewhere.end() ? file.Find(foreign) : nullptr;
        if (const auto whole = wholes.find(own                        ? own->guid
                                           : found == elsewhere.end() ? store::Guid_s()
                                                                      : found->second);
            whole != wholes.end()) {
            takenIn.insert(foreign);
            return whole->second;
        }
        if (found == elsewhere.end()) return 0;
        for (const auto other : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})
            if (const store::Object_s* row = db(other).Find(found->second)) return row->id;
        // A library object that was joined with another one is still found by its former GUID,
        // provided that the one it was joined with exists.
        const store::Value_t joined = db().Meta(formerGuid + found->second.Text(), 0);
        const int* const id = std::get_if<int32_t>(&joined);
        if (id && db(store::DB_LIBRARY).Find(*id)) return *id;
        // A lot that was deleted here comes back as soon as an incoming object names it. Anything
        // else that was deleted gives 0, and findBereaved later looks at who has lost something by
        // it.
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number))
            if (trace->objectType == DB_LOT && store::Guid_s::Parse(trace->guid) == found->second) return bringBack(*trace);
        return 0;
    }

    // Sets the agreed state, this model's and the others' side by side, with names in place of
    // identifiers, as the same object has different identifiers in the two stores. There is no
    // merge for the library, nor for an object without an agreed state.
    std::optional<FieldMerge_c> MergeOf(const store::Object_s& present, const store::Object_s& theirs) const {
        const Agreed_s* const before = isModel ? agreedOn(present.id) : nullptr;
        if (!before) return std::nullopt;
        FieldMerge_c both(fieldsAsText(*before->record, nameHere), fieldsAsText(*present.record, nameHere),
                          fieldsAsText(*theirs.record, nameThere));
        both.SetLists(before->record, [&present](const std::string& field) { return ListsObjects(present.type, field); });
        both.SetAttributes(before->attributes.get(), present.attributes.get(), theirs.attributes.get());
        if (isPieceOfComponent(present)) both.SetPiece(present.attributes.get(), theirs.attributes.get());
        return both;
    }

    // Answers true in every case; what counts is what is noted before the row is overwritten. For
    // a view that is its number, visibility and geometry, which Change puts back.
    bool Replaces(const store::Object_s& present, const store::Object_s& theirs) {
        if (const auto* view = recordOf<applView_t>(&present)) {
            shown[present.id] = {view->view_number, view->visibility, view->geometry};
            return true;
        }
        // Equal content on both sides is no conflict, even if both have touched the object. What
        // has yielded to a lock is left out too.
        const bool isOfBoth = changedHereAfter(present.id, stampOfBaseline()) && !sameContent(database, present, file, theirs);
        if (isOfBoth && !yielded.contains(present.id)) {
            if (isModel && WasLockedHere(present)) TellChangedBeforeLock(present, theirs);
            MergeBoth(present, theirs);
        }
        // Keeps the mark and the content of this side while the row still has them;
        // NoteWhatHappens and NoteMarks need them after the transfer.
        if (isModel) {
            marks[present.id] = numberedMark(present.id);
            readIn().sides.ours[present.id] = {present.record, present.attributes};
        }
        return true;
    }
    void TellChangedBeforeLock(const store::Object_s& present, const store::Object_s& theirs) const {
        // The lock itself and fields that start with "__" do not count. If nothing else differs,
        // there is no message.
        Conflict_s conflict = ReplacedConflict(database, present, nameHere, theirs, nameThere, [](const std::string& field) {
            return field != "OBJECT_LOCKED" && !field.starts_with("__");
        });
        conflict.what = Conflict_s::ChangedBeforeLock;
        if (!conflict.fields.empty()) readIn().conflicts.push_back(std::move(conflict));
    }
    void MergeBoth(const store::Object_s& present, const store::Object_s& theirs) {
        // Contested is only what has a content change of this model's own. With the baseline at
        // 100, a content stamp of 90 does not count, and one of 105 counts unless it is foreign.
        const int changed = stampsOf(present.id).content;
        const bool isOnlyNumbered = changed <= stampOfBaseline() || isForeign(changed);
        if (isModel && !isOnlyNumbered) readIn().contested.insert(present.id);
        const FieldMerge_c* merge = nullptr;
        if (std::optional<FieldMerge_c> both = MergeOf(present, theirs))
            merge = &merges.emplace(present.id, std::move(*both)).first->second;
        // Without a merge the whole object is replaced and each differing field is told. With one,
        // only the fields that both have changed in different ways are disputed.
        if (!merge || merge->IsDisputed()) {
            conflicts += writtenInFull(present);
            readIn().conflicts.push_back(ReplacedConflict(database, present, nameHere, theirs, nameThere,
                                                          [&](const std::string& field) { return !merge || merge->IsDisputed(field); }));
        }
        // Numbering settings get an entry of their own, under the GUID with a suffix, so that it
        // does not fall together with the entry of the object.
        if (merge && !merge->DisputedRules().empty())
            readIn().conflicts.push_back(
                {Conflict_s::Replaced, present.guid.Text() + numberingRules, "Numbering settings", {}, merge->DisputedRules()});
    }

    void Change(store::Record_s& record) {
        if (auto* view = dynamic_cast<applView_t*>(&record)) {
            const auto before = shown.find(view->id);
            // A view that is new here gets its negative identifier as number and is not shown:
            // view 17 gets the number -17 and visibility 0.
            const auto [shownAs, visibility, geometry] = before == shown.end() ? Shown_s{-view->id, 0, ""} : before->second;
            view->view_number = shownAs;
            view->visibility = visibility;
            view->geometry = geometry;
        }
        // Taken before the merge below mixes in values of this side. The attributes are still
        // empty here and follow in ChangeAttributes.
        if (isModel && readIn().contested.contains(record.id)) readIn().sides.theirs[record.id] = {record.Clone(), nullptr};
        const auto merge = merges.find(record.id);
        if (merge == merges.end() || !merge->second.KeepsOurs()) return;
        // The state of the others is kept as the merge finds it, since the merge then writes this
        // side's values into the record.
        readIn().merged[record.id] = {RecordOfOthers(record), nullptr};
        merge->second.Merge(*database.Find(record.id)->record, record);
    }
    // Completes the entries that Change has begun, so Change must have run for the same object
    // before. The row in the database must still have this side's attributes, as they are merged
    // into those that came.
    void ChangeAttributes(int id, store::Attributes_t& attributes) {
        if (const auto both = readIn().sides.theirs.find(id); isModel && both != readIn().sides.theirs.end())
            both->second.attributes = std::make_shared<store::Attributes_t>(attributes);
        const auto merge = merges.find(id);
        if (merge == merges.end() || !merge->second.KeepsOurs()) return;
        readIn().merged[id].attributes = std::make_shared<store::Attributes_t>(attributes);
        const store::Object_s& ours = *database.Find(id);
        merge->second.Merge(ours.attributes.get(), attributes);
    }

    // --- The steps, in their order

    void MakeWay() {  // what was made here is taken back as far as it is built again with what comes
        JoinMadeAlike(MadeHere(), file, nameThere);
        yielded = YieldToLocks(file, nameHere, readIn().conflicts);
        // Points without a father come first, before anything is taken back; pieces of components
        // wait until the end, when it is clear what is built again.
        LeaveWhereMoved(false);
        std::set<int> yielding;
        // Collects points and parts outside components that both sides have changed, but where the
        // merge keeps nothing of this side. What runs have done to them here can be taken back in
        // favour of what comes.
        for (const int foreign : incoming) {
            const store::Object_s& row = *file.Find(foreign);
            const store::Object_s* const present = row.type == DB_POINT || row.type == DB_PART ? database.Find(row.guid) : nullptr;
            if (!present || present->father || !changedHereAfter(present->id, stampOfBaseline())) continue;
            if (const auto both = MergeOf(*present, row); both && !both->KeepsOurs()) yielding.insert(present->id);
        }
        TakeBackRuns(yielding);
        const std::set<int> builtByUs = builtHere();
        // Two reasons lead to building again: both sides have built the same component, or it was
        // built here where the others hold a lock. What is taken back is contested, so that it is
        // looked at again.
        std::set<int> again = builtByBoth(builtByUs, file);
        again.merge(builtWhereOthersLock(builtByUs, file));
        for (const int id : TakeBackToBuildAgain(again)) {
            readIn().contested.insert(id);
            noteEndsBefore(id);
        }
        LeaveWhereMoved(true);  // those of the others are as they have come, as a lock may keep them from being built again
        // Taking back may have restored objects that were deleted. Names and livesThere would
        // otherwise still treat them as gone.
        std::erase_if(deletedHere, [&](const auto& deleted) { return database.Find(deleted.first) != nullptr; });
    }
    // Keeps the place that the user gave a point and drops the incoming row. t.ids still ties the
    // two together, so that incoming parts find their point, and the place at the others is noted
    // as their side. The argument chooses between pieces of components and the rest.
    void LeaveWhereMoved(bool arePieces) {
        for (const int foreign : movedHereAndDraggedThere(file)) {
            const store::Object_s &row = *file.Find(foreign), &present = *database.Find(row.guid);
            if ((present.father != 0) != arePieces) continue;
            const std::shared_ptr<store::Record_s> there = row.record->Clone();
            there->id = present.id;
            readIn().merged[present.id] = readIn().sides.theirs[present.id] = {there, row.attributes};
            readIn().sides.dragged.insert(present.id);
            readIn().contested.insert(present.id);
            t.ids[foreign] = present.id;
            std::erase(incoming, foreign);
        }
    }

    // What was deleted here and changed there stays deleted: the next packet takes it away there, too.
    void LeaveDeletedHere() {
        std::set<std::string> goneHere;
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number)) goneHere.insert(trace->guid);
        // Tells with which father an object has gone, so that a component and its pieces can be
        // reported together. If the father was deleted here but is not in the packet, the row
        // stands for itself.
        const GoneWith_t fatherThere = [&](const store::Object_s& row) -> const store::Object_s* {
            if (!goneHere.contains(NameThere(row.father))) return nullptr;
            const store::Object_s* father = file.Find(row.father);
            return father ? father : &row;  // it has not changed there
        };
        // An object that the packet has with the same type was changed there. One that the packet
        // lacks may still have been moved by its points. If the GUID now belongs to another type,
        // neither applies.
        for (const db_deleted_s* trace : deletedSince(stampOfBaseline(), number))
            if (const store::Object_s* row = file.Find(store::Guid_s::Parse(trace->guid)); row && row->type == trace->objectType)
                LeaveDeleted(*trace, *row, fatherThere);
            else if (const Agreed_s* const before = row ? nullptr : agreedOn(trace->object); before && standsForItself(trace->objectType))
                TellMovedThere(*trace, *before, fatherThere);
    }
    void LeaveDeleted(const db_deleted_s& trace, const store::Object_s& row, const GoneWith_t& fatherThere) {
        // The row stays in incoming here: the others had taken the component apart, so the piece
        // is theirs even though the component fell here with one of its parts.
        if (!row.father && goesWithPartsOfItsComponent(trace.object, {}, livesThere)) return;  // it comes again
        // The GUID is in use here again, so incoming references are led to the object that has it
        // now, and only the text of the conflicts tells of the other one.
        if (const store::Object_s* now = database.Find(row.guid)) {
            conflicts += writtenInFull(row);
            t.ids[row.id] = now->id;
            readIn().reborn[now->id] = 0;
        } else {
            NoteLost(Conflict_s::DeletedHere, row, fatherThere);
            readIn().goneHere.insert(trace.object);
            const store::Object_s* component = row.father ? database.Find(store::Guid_s::Parse(NameThere(row.father))) : nullptr;
            // If the component still exists, it can make the piece again. A piece with values of
            // its own is left out, as they would not come back that way.
            if (component && !hasOwnValues(row)) readIn().contested.insert(component->id);  // it makes the piece again, as here
        }
        std::erase(incoming, row.id);
    }
    // Moving a part may change nothing but its points, so the part itself is not in the packet. If
    // one of its points was deleted here and comes as a free point, a row is put together from the
    // agreed state for the message alone.
    void TellMovedThere(const db_deleted_s& trace, const Agreed_s& before, const GoneWith_t& fatherThere) {  // by its points alone
        const auto isMovedThere = [&](int point) {
            const auto deleted = deletedHere.find(point);
            const store::Object_s* its = deleted == deletedHere.end() ? nullptr : file.Find(store::Guid_s::Parse(deleted->second));
            return its && its->type == DB_POINT && !its->father;
        };
        if (!std::ranges::any_of(referencesOf(*before.record), isMovedThere)) return;
        store::Object_s lost;
        lost.id = trace.object;
        lost.type = trace.objectType;
        lost.guid = store::Guid_s::Parse(trace.guid);
        lost.record = before.record;
        lost.attributes = before.attributes;
        NoteLost(Conflict_s::DeletedHere, lost, fatherThere);
    }

    void TakeFreeNumbers() {
        // Objects that had to give up their number go into the next packet. The stamps are kept
        // with emplace, so an entry that exists already is not overwritten.
        for (const int id : MoveNumbersApart(file, stampOfBaseline(), readIn().conflicts)) {
            readIn().renamed.push_back(id);
            readIn().ours.emplace(id, stampsOf(id));
        }
    }

    void FindGoing() {  // what others have deleted
        std::istringstream deleted(file.Extra("deleted"));
        int type = 0;
        for (std::string guid; deleted >> guid >> type;) {
            // Left alone is what is not here, has another type, or comes again in the packet with
            // the same type, as it was deleted and made anew there.
            const store::Object_s *row = database.Find(store::Guid_s::Parse(guid)), *instead = row ? file.Find(row->guid) : nullptr;
            if (!row || row->type != type || (instead && instead->type == type)) continue;
            going.insert(row->id);
            store::HeaderChange_s header;
            // If a part here has GUID G and the packet brings another type under G, the part gets
            // a fresh GUID. The newcomer can then be inserted under G without being taken for the
            // part, and former ties the two together.
            header.guid = store::Guid_s::Make();
            if (!instead) continue;
            database.SetHeader(row->id, header);  // a part that has become material of another one keeps its GUID
            former[instead->id] = row->id;
        }
    }

    // Notes for objects deleted here how they stand at the others. What both have deleted gets the
    // agreed state and is marked as gone for all; what the packet still has gets the state from
    // there. This comes after the transfer, as AsOthersHave needs the new identifiers.
    void NoteGoneAsOthersHave() {
        std::istringstream deleted(file.Extra("deleted"));
        int type = 0;
        for (std::string guid; deleted >> guid >> type;) {
            const auto both = gone.find(store::Guid_s::Parse(guid));
            const Agreed_s* const before = both == gone.end() ? nullptr : agreedOn(both->second);
            if (!before) continue;
            Agreed_s& now = readIn().goneAsOthersHave[both->second] = *before;
            now.isGoneForAll = true;
        }
        for (const auto& [guid, id] : gone)
            if (const store::Object_s* const row = file.Find(guid)) readIn().goneAsOthersHave[id] = AsOthersHave(*row, id);
    }

    void HandOverToWholes() {  // of parts that have been combined
        // These objects came with a reference to a part that has been combined here, and Outside
        // has led it to the whole, so they now differ from what the others have.
        for (const auto& [there, here] : t.ids)
            if (std::ranges::any_of(referencesIn(file, there), [&](int id) { return takenIn.contains(id); }))
                readIn().renamed.push_back(here);  // so that the next packet tells
        const std::map<store::Guid_s, int> combined = isModel ? objects::Wholes() : std::map<store::Guid_s, int>();
        for (const int id : going)
            if (const auto whole = combined.find(database.Find(id)->guid); whole != combined.end()) {
                // The referrers are collected before the hand-over, while they still name the part
                // that goes. The part itself must still be in the database for both steps.
                std::ranges::copy(database.Referrers(id), std::back_inserter(readIn().renamed));
                objects::HandOverTo(whole->second, id);
            }
    }

    void KeepWhatIsNeeded() {
        // A phase or lot that others deleted as empty stays if an object here uses it. This runs
        // after the transfer, so that objects which have just come count as well.
        std::erase_if(going, [&](int id) {
            const store::Object_s& row = *database.Find(id);
            const bool isNeeded = isPhaseOrLot(row.type) && isSomethingIn(*row.record);
            if (isNeeded) keepForBoth(id);
            return isNeeded;
        });
        bringBackPhasesInUse();
        // The pieces are collected first and taken out of going afterwards, because the test reads
        // going itself and would answer differently while it shrinks.
        Ids_t own;
        std::ranges::copy_if(going, std::back_inserter(own),
                             [&](int id) { return !database.Find(id)->father && goesWithPartsOfItsComponent(id, going, livesThere); });
        for (const int id : own) going.erase(id);
        std::ranges::copy(own, std::back_inserter(readIn().renamed));  // so that the next packet brings it again
    }

    void NoteWhatHappens() {  // for the user to be told at the end
        Noticed_s& noticed = readIn().noticed;
        for (const int id : going) {
            const store::Object_s& row = *database.Find(id);
            noticed.before.push_back(row);
            if (row.father || !database.Get<db_part_s>(id)) continue;
            Conflict_s one = LostConflict(Conflict_s::Deleted, row);
            // Cuts the identifier off: "Beam id:42" becomes "Beam". Without " id:" the text stays
            // whole.
            one.object = one.object.substr(0, one.object.find(" id:"));
            noticed.going[row.guid.Text()] = one;
        }
        for (const int id : t.inserted) noticed.made.push_back(database.Find(id)->guid);
        std::istringstream followers(file.Extra(draggedByGrid));
        for (std::string guid; followers >> guid;) {
            noticed.dragged.insert(guid);
            if (const store::Object_s* const row = database.Find(store::Guid_s::Parse(guid))) readIn().sides.draggedThere.insert(row->id);
        }
        for (const int id : t.updated) {
            const auto ours = readIn().sides.ours.find(id);
            if (ours == readIn().sides.ours.end()) continue;
            // Puts the earlier state together: the header as it is now, with the record and the
            // attributes that Replaces has kept.
            store::Object_s before = *database.Find(id);
            before.record = ours->second.record;
            before.attributes = ours->second.attributes;
            noticed.before.push_back(std::move(before));
        }
    }

    void TellDeletedByOthers() {
        const auto fatherHere = [&](const store::Object_s& row) {
            return going.contains(row.father) ? database.Find(row.father) : nullptr;
        };
        // A part that was moved here may have no change of its own. It counts as changed if one of
        // its free points goes with it and was changed here after the baseline.
        const auto hasMovedHere = [&](const store::Object_s& row) {  // only its points know
            return standsForItself(row.type) && std::ranges::any_of(referencesIn(database, row.id), [&](int point) {
                       return going.contains(point) && database.Get<db_point_s>(point) && !database.Find(point)->father &&
                              changedHereAfter(point, stampOfBaseline());
                   });
        };
        for (const int id : going)
            if (const store::Object_s* row = database.Find(id);
                row && row->type != DB_VIEW && (changedHereAfter(id, stampOfBaseline()) || hasMovedHere(*row))) {
                // The component that loses a changed piece is contested.
                if (isModel && row->father) readIn().contested.insert(row->father);
                NoteLost(Conflict_s::DeletedByOthers, *row, fatherHere);
            }
        touched.insert(going.begin(), going.end());
    }

    void DropGoing() {
        if (isModel) LeaveNamedToEnd();
        // Pieces that stay are cut loose before their component is erased, so that none names a
        // father that is gone. Points and assemblies are cut loose too, but not counted as torn.
        for (const int id : going)  // a connection that others have deleted may have made something new here
            for (const int piece : isModel ? database.Children(id) : Ids_t()) {
                if (going.contains(piece)) continue;
                if (standsForItself(database.Find(piece)->type)) readIn().torn.push_back(piece);
                database.SetHeader(piece, {.father = 0});
            }
        for (const int id : going) database.Erase(id);
    }
    // What bolts, cuts or drawings of this model still name goes at the end, as when the user deletes it: they change with it, and that
    // change is this model's own.
    void LeaveNamedToEnd() {
        Ids_t& named = readIn().going;
        // Only users that stay count: if a bolt and its plate both go, the bolt is no reason to
        // keep the plate to the end.
        for (const int id : going)
            if (std::ranges::any_of(database.Referrers(id), [&](int user) { return !going.contains(user); })) named.push_back(id);
        // The list grows while it is read, hence the index. What a postponed object refers to is
        // postponed with it if it was to go; otherwise DropGoing would erase the points under an
        // object that still exists.
        for (size_t i = 0; i < named.size(); ++i) {
            going.erase(named[i]);
            for (const int id : referencesIn(database, named[i]))  // its points
                if (going.erase(id)) named.push_back(id);
        }
    }

    void NoteChanged() {
        // The model and the library both add to touched and changed; which objects came is noted
        // for the model only.
        for (const Ids_t* const ids : {&t.inserted, &t.updated}) {
            touched.insert(ids->begin(), ids->end());
            readIn().changed.insert(ids->begin(), ids->end());
            if (isModel) readIn().sides.came.insert(ids->begin(), ids->end());
        }
    }

    void FinishModel() {
        // A component whose definition could not be found here keeps the definition's name in the
        // database, under a key with its own identifier, so that the missing definition can be
        // told.
        for (const auto& [there, here] : t.ids)
            if (const auto* original = recordOf<db_component_fields_s>(file.Find(there)); original && original->definition)
                if (const auto* copy = recordOf<db_component_fields_s>(database.Find(here)); copy && !copy->definition)
                    db().SetMeta(missingDefinition + std::to_string(here), NameThere(original->definition));
        findMissingDefinitions();
        findBereaved(t);
        // The marks taken in Replaces are compared with those of the packet. Objects whose number
        // was settled by these are passed on, so that noteNumbersOf can tell them from the rest.
        const std::unordered_set<int> numberedThere = NoteMarks(file, t, marks);
        noteNumbersOf(t, marks, [&](int id) { return numberedThere.contains(id); });
        readLists(file, t);
    }

    const bool isModel;
    const store::DbNumber_e number;
    const store::Store_c& file;
    std::string& conflicts;
    std::set<int>& touched;
    // Members are initialised in the order in which they stand here: database needs number, and t
    // needs file and database. Keep this order when adding one.
    store::Store_c& database = db(number);
    Transfer_s t{file, database, {}, {}, false, {}, {}, {}, {}};
    // The rows that are still to be brought. Steps before the transfer take out what is to stay as
    // it is here.
    Ids_t incoming = file.Ids();
    const std::map<int, store::Guid_s> elsewhere = elsewhereIn(file);
    const std::map<store::Guid_s, int> wholes = isModel ? objects::Wholes() : std::map<store::Guid_s, int>();
    std::set<int> takenIn;  // parts of the others that have been combined here
    std::map<int, std::string> deletedHere;
    std::map<store::Guid_s, int> gone;  // the same, with what is built here again
    std::map<int, std::string> marks;
    std::map<int, FieldMerge_c> merges;  // objects that both have changed
    std::set<int> yielded;
    std::map<int, Shown_s> shown;
    // Objects here that the others have deleted. The steps after the transfer take out what must
    // stay or go later, and DropGoing erases the rest.
    std::set<int> going;
    std::map<int, int> former;  // by what has come in their place
    const std::function<std::string(int)> nameHere = std::bind_front(&PacketReader_c::NameHere, this),
                                          nameThere = std::bind_front(&PacketReader_c::NameThere, this);
    const std::function<bool(int)> livesThere = [this](int component) {  // and has made its pieces anew for the parts that it still has
        const auto deleted = deletedHere.find(component);
        return deleted != deletedHere.end() && file.Find(store::Guid_s::Parse(deleted->second));
    };
};

}  // namespace

// A reader serves for one file and one call. Text and identifiers are added to conflicts and
// touched, so a caller can pass the same ones for both files of a packet.
bool ReadPacket(const Packet_s& packet, const store::Store_c& file, std::string& conflicts, std::set<int>& touched) {
    return PacketReader_c(packet, file, conflicts, touched).Read();
}

}  // namespace model

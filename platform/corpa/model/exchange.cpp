/*
 * Writes out what was changed here for those who share the model, and takes in what their packets
 * bring. Writing goes through WriteOut, which sets a new baseline aside, and CommitWriteOut, which
 * makes it valid or drops it. Reading goes through PrepareReadIn, which marks the journal, ReadIn,
 * which applies a packet and gathers in readIn() what is still to be settled, and CommitReadIn,
 * which settles it or rolls back to the mark. When several packets come in a row, AwaitNextPacket
 * has to be called before the CommitReadIn of each that another one follows; what has to wait for
 * the last is carried in waiting().
 */
#include "corpa/model/exchange.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <set>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "corpa/model/agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/brought_and_drawn.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/details_of_both.h"
#include "corpa/model/events.h"
#include "corpa/model/grids_of_both.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/library_of_both.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/made_twice.h"
#include "corpa/model/made_unlike.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/namesakes.h"
#include "corpa/model/news.h"
#include "corpa/model/packet_files.h"
#include "corpa/model/packet_reader.h"
#include "corpa/model/packets.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/read_in.h"
#include "corpa/model/rows.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/model/worsened.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/co_component.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/follow_up.h"
#include "corpa/store/snapshot.h"
#include "fundora/directory.h"
#include "tables/memora.h"

namespace model {

namespace {

using Views_t = std::unique_ptr<objects::ViewsWhileOthersCome_c>;  // in which this user looks at the grid
// PrepareReadIn fills it when it is empty, and FollowingViews_c moves it out at the end of a row
// of packets. In between, the same views serve all packets of the row.
Views_t& views() { return perModel<Views_t>(); }

// One has made a part material of another one, and the other that one material of the first. Answers what was done here.
Ids_t attachedCrosswise(const std::set<int>& changedByOthers) {
    // Follows each changed part from material to main part until the way comes back to where it
    // began. Example: the others made 7 a material of 9, and here 9 was made a material of 7. From
    // 7 the way is 7, 9 and again 7; 9 is not among the changes of the others, so 9 is the answer.
    Ids_t ours;
    for (const int id : changedByOthers) {
        const auto* material = db().Get<db_part_s>(id);
        Ids_t way;
        // The limit of 100 ends a way that runs into a ring without its start: from 5 to 7, to 9,
        // to 7 and so on never comes back to 5. The test after the loop then passes it over.
        for (; material && material->type == DB_ADDMATERIAL && way.size() < 100; material = db().Get<db_part_s>(material->part)) {
            if (material->id == id && !way.empty()) break;
            way.push_back(material->id);
        }
        if (!material || material->id != id || way.size() < 2) continue;
        // One part for each start is enough to open the ring. The same ring may be found from
        // several of its parts, hence the look into ours. A ring that the others have changed
        // entirely gives nothing.
        const auto own = std::ranges::find_if(way, [&](int one) { return !changedByOthers.contains(one); });
        if (own != way.end() && std::ranges::find(ours, *own) == ours.end()) ours.push_back(*own);
    }
    return ours;
}

// Hears what falls with an object that one has deleted while the other has built on it.
class Losses_c : public store::StoreListener_i {
public:
    // What is erased on purpose counts as known from the start, so that only what falls along with
    // it is told. The listener hears deletions from here until it is destroyed.
    Losses_c(const ReadIn_s& done, const Ids_t& superfluous) : changed(done.changed), known(done.going.begin(), done.going.end()) {
        known.insert(superfluous.begin(), superfluous.end());
        db().AddListener(this);
    }
    ~Losses_c() { db().RemoveListener(this); }
    Losses_c(const Losses_c&) = delete;
    Losses_c& operator=(const Losses_c&) = delete;

    std::string Text() const { return std::accumulate(lost.rbegin(), lost.rend(), std::string()); }  // what falls last stands for the rest

    // Gives the fallen rows as conflicts. The father of a row may have fallen too and can no
    // longer be found in the store, so it is looked up among the copies in components; null when
    // it isn't there.
    std::vector<Conflict_s> Conflicts() const {
        std::vector<Conflict_s> all;
        const auto fatherOf = [this](const store::Object_s& row) {
            const auto father = components.find(row.father);
            return father == components.end() ? nullptr : &father->second;
        };
        for (const store::Object_s& row : fallen) tellLost(Conflict_s::Fallen, row, fatherOf, all);
        return all;
    }

    bool ofOthers = false;  // their work falls, not that of this model

private:
    void OnChange(const store::Change_s& change) override {
        if (change.db != store::DB_MODEL || change.kind != store::Change_s::Deleted || !travels(change.type)) return;
        // Comes before the test for a loss: a component whose own fall is no loss may still be the
        // father of a row that is told.
        if (IsComponentType(change.type) && !known.contains(change.id)) components.emplace(change.id, *change.before);
        // Work done here since the baseline is a loss in both rounds. What the packet has changed
        // counts only once ofOthers is set.
        const bool isLost = changedHereAfter(change.id, stampOfBaseline()) || (ofOthers && changed.contains(change.id));
        if (!isLost || known.contains(change.id)) return;
        lost.push_back(writtenInFull(*change.before));
        fallen.push_back(*change.before);
    }

    // Refers into the ReadIn_s that the constructor was given, which must therefore outlive this
    // listener.
    const std::set<int>& changed;
    std::unordered_set<int> known;  // told already
    std::vector<std::string> lost;
    std::vector<store::Object_s> fallen;
    std::map<int, store::Object_s> components;  // that have fallen, too
};

}  // namespace

// Reads both files of a packet into stores that are dropped on return, and hands on the result of
// loadPacket; ReadIn takes 0 for success and anything else for its error.
int CheckPacket(const std::string& folder) {
    store::Store_c files[2];
    return loadPacket(folder, files);
}

// Looks only into the first file of the packet, without loading it as a store. A key that is
// missing or holds no text gives an empty string.
PacketState_s StateOfPacket(const std::string& folder) {
    const auto text = [path = tool_create_full_filename(folder, packets[0].file)](const char* key) {
        const auto value = store::PeekMeta(path, key);
        const auto* found = value ? std::get_if<std::string>(&*value) : nullptr;
        return found ? *found : std::string();
    };
    return {text("previous"), text("baseline")};
}

// Asks a model file that need not be open. Empty means that the model is not shared, which is how
// GetSharingVersions uses it.
std::string BaselineOf(const std::string& modelFile) {
    const auto baseline = store::PeekMeta(modelFile, baselineKey);
    const auto* text = baseline ? std::get_if<std::string>(&*baseline) : nullptr;
    return text ? *text : std::string();
}

// Makes the contents of packets count as unsent again: objects that still exist get their header
// set anew, and traces of deletions get a new stamp. The folders have to run from the newest
// packet back to the earliest, since the baseline is taken from the last one.
bool TakeBackPackets(const std::vector<std::string>& folders) {
    if (folders.empty()) return false;
    Model_i::Get()->CommitChanges();
    store::SavePoint_c whole(db().Journal());
    std::set<std::string> deleted;
    for (const std::string& folder : folders)
        for (const Packet_s& packet : packets) {
            store::Store_c file, &database = db(packet.database);
            // Leaves without Keep, so the save point does not hold on to what the earlier files
            // have set.
            if (!file.Load(tool_create_full_filename(folder, packet.file))) return false;
            for (const int id : file.Ids())
                if (const store::Object_s* here = database.Find(file.Find(id)->guid)) database.SetHeader(here->id, {});
            // The text is a row of pairs, GUID and type. Only the GUID is wanted here, but the
            // type must be read as well, or it would be taken for the next GUID.
            std::istringstream lines(file.Extra("deleted"));
            int type = 0;
            for (std::string guid; lines >> guid >> type;) deleted.insert(guid);
        }
    for (const int id : db().Ids(DB_DELETED_TRACE))
        if (const auto* trace = db().Get<db_deleted_s>(id); trace && deleted.contains(trace->guid)) {
            db_deleted_s again = *trace;
            // The number that the next commit will have. With 40 as the current stamp the trace
            // gets 41, which is later than the baseline, so deletedSince finds it for the next
            // packet.
            again.stamp = currentStamp() + 1;
            db().Update(again);
        }
    whole.Keep();
    Model_i::Get()->CommitChanges();
    // With packets leading from A to B and from B to C, given as the second and then the first,
    // the last folder names A, and the model stands at A again.
    setQuietly(baselineKey, store::Value_t(StateOfPacket(folders.back()).before));
    forgetAgreed();  // nobody knows any more what all had before them
    NoteIssuedLost();
    db().Journal().Clear();
    return true;
}

// Holds for one packet only: CommitReadIn resets it, and after a failed packet it has no effect.
void AwaitNextPacket() { waiting().isNextToCome = true; }

// Answers only until CommitReadIn, which empties readIn() at its beginning. The same holds for
// WriterOfPacket.
bool HasCome(int id) { return readIn().changed.contains(id); }
std::string WriterOfPacket() { return readIn().writer; }
PacketState_s StateOfModel() { return {metaText(baselineKey), metaText("next_baseline")}; }

std::unique_ptr<SharingHandler_c> ModelExchange_i::CreateSharingHandler() {
    return state().open ? std::make_unique<SharingHandler_c>() : nullptr;
}

// A new GUID as baseline is what makes the model shared, for IsShared asks for nothing else. The
// stamp beside it divides what all have from what a packet must take along.
bool SharingHandler_c::Start(const std::string& text) {
    setQuietly(baselineKey, store::Value_t(store::Guid_s::Make().Text()));
    setQuietly(baselineStamp, store::Value_t(currentStamp()));
    db().SetExtra("sharing_text", text);
    NoteIssuedInPacket();
    NoteIssuedSent();
    Model_i::Get()->CommitChanges();
    db().Journal().Clear();  // nobody may undo what all others get
    return Model_i::Get()->ConvertToRuntimeIds();
}

// Without the baseline, IsShared answers no and WriteOut ends with error 3.
bool SharingHandler_c::Exclude() {
    for (const char* key : {baselineKey, baselineStamp, "next_baseline"}) setQuietly(key, std::nullopt);
    return true;
}

// Mode 0 writes nothing and only tells for each database whether there is something to send; the
// new baseline then stays empty. Any other mode writes the packets. Error 3 means that the model
// is not shared, error 4 that a file could not be written; in both cases no new baseline is noted.
SharingResult_s SharingHandler_c::WriteOut(int mode, const std::string& folder, const std::string& text) {
    SharingResult_s result;
    const std::string baseline = metaText(baselineKey);
    if (baseline.empty()) {
        result.error = 3;
        return result;
    }
    const std::string next = mode == 0 ? std::string() : store::Guid_s::Make().Text();
    if (mode != 0) {
        if (!tool_exist_directory(folder)) tool_mkdir(folder);
        for (const Packet_s& packet : packets)
            if (!writePacket(packet, folder, text, next)) {
                result.error = 4;
                return result;
            }
        // Only set aside, as the packet may still be refused. The stamp is taken now and not in
        // CommitWriteOut: if the packet is written at 40 and something is changed in commit 41
        // before it is accepted, the baseline becomes 40 and the change of 41 goes into the next
        // packet.
        setQuietly("next_baseline", store::Value_t(next));
        setQuietly("next_baseline_stamp", store::Value_t(currentStamp()));
    }
    for (const Packet_s& packet : packets) {
        // Deletions have to be asked for separately, since a deleted object is no longer among the
        // changed ones. Confirmations count for the model alone, not for the library.
        const bool isChanged = !changedSince(stampOfBaseline(), db(packet.database)).empty() ||
                               !deletedSince(stampOfBaseline(), packet.database).empty() ||
                               (packet.database == store::DB_MODEL && HasConfirmed());
        result.items.push_back({packet.item, isChanged ? 1 : 0, baseline, next});
    }
    result.success = true;
    return result;
}

SharingResult_s SharingHandler_c::CommitWriteOut(int, bool success, const std::string&) {
    SharingResult_s result;
    const std::string next = metaText("next_baseline");
    // After a WriteOut with mode 0 there is no next baseline, and the old one stays even on
    // success.
    if (success && !next.empty()) {
        setQuietly(baselineKey, store::Value_t(next));
        setQuietly(baselineStamp, db().Meta("next_baseline_stamp", 0));
        EndRemarked();
        forgetAgreed();
        db().Journal().Clear();  // nobody may undo what all others have
    }
    setQuietly("next_baseline", std::nullopt);
    setQuietly("next_baseline_stamp", std::nullopt);
    for (const Packet_s& packet : packets) result.items.push_back({packet.item, 0, metaText(baselineKey), {}});
    // Tells whether the model is shared now, not whether the packet was accepted.
    result.success = !metaText(baselineKey).empty();
    return result;
}

// The order matters: open changes are committed first, so that they lie before the mark and
// survive a rollback to it. The stamps are stored before the mark too, so that CommitReadIn can
// restore them after the rollback. readingIn stays set until CommitReadIn, which therefore has to
// follow in any case.
void SharingHandler_c::PrepareReadIn() {
    Model_i::Get()->CommitChanges();
    storeStamps();
    if (!views()) views() = std::make_unique<objects::ViewsWhileOthersCome_c>();
    state().readingIn = true;
    AwaitMarksOfOthers();
    readIn().mark = db().Journal().Mark();
    // Kept as an object and not as a number: should the packet renumber the phases, CommitReadIn
    // still finds the same one and sets the number it has by then.
    db_phase_c_tag current;
    current.number = Model_i::Get()->GetCurrentPhase();
    readIn().currentPhase = twinOf(db(), current);
    formerNames().clear();
}

namespace {

// Goes through the pairs of GUID and type and looks up grids only. One that is already gone here
// isn't found and does not count.
bool deletesGridChangedHere(const store::Store_c& file) {  // what has followed it here stays where it is
    std::istringstream deleted(file.Extra("deleted"));
    int type = 0;
    for (std::string guid; deleted >> guid >> type;)
        if (const store::Object_s* const grid = type == DB_RASTER ? db().Find(store::Guid_s::Parse(guid)) : nullptr;
            grid && changedHereAfter(grid->id, stampOfBaseline()))
            return true;
    return false;
}

}  // namespace

// Applies a packet but leaves the baseline alone; that and the settling of what both have changed
// wait for CommitReadIn. An error of loadPacket returns before the model is changed, and error 1
// means that one of the steps within the save point failed.
SharingResult_s SharingHandler_c::ReadIn(int, const std::string& folder, ObjectCallback_t changedDefinition, ProfileCallback_t profiles) {
    SharingResult_s result;
    std::string conflicts;
    std::set<int> touched;
    store::Store_c files[2];
    if ((result.error = loadPacket(folder, files)) != 0) return result;
    readIn().writer = textIn(files[0], "writer");
    readIn().imports = files[0].Extra("imports");
    const objects::Quiet_c quiet;  // what components have made of the changes comes along
    // Done once for a row of packets: if an earlier one has left its grids in waiting(), those
    // stay in force. followGrids changes them again after the last packet.
    if (!waiting().grids && !deletesGridChangedHere(files[0])) readIn().grids = TakeGridsBack();
    std::set<int>& moved = (waiting().grids ? *waiting().grids : readIn().grids).moved;
    // An object that the packet itself brings no longer counts as merely moved. Those left to the
    // grid are put back in below, which must come after this loop or they would be dropped again.
    for (const int id : files[0].Ids())
        if (const store::Object_s* const here = db().Find(files[0].Find(id)->guid)) moved.erase(here->id);
    const auto leftToGrid = LeaveToGrid(files[0], draggedIn(files[0]));
    for (const auto& [id, dragged] : leftToGrid) moved.insert(id);
    {
        store::SavePoint_c whole(db().Journal());
        // The steps run from left to right and stop at the first that fails. The save point is
        // then not kept, so that no half of a packet remains, with definitions but without the
        // objects that use them.
        const bool isRead = ReadPacket(packets[1], files[1], conflicts, touched) &&  // definitions first: components name them
                            ReadPacket(packets[0], files[0], conflicts, touched) && (!profiles || profiles()) && keepConflicts(conflicts);
        if (!isRead) {
            result.error = 1;
            return result;
        }
        dropDeletedDefinitions(files[1]);
        whole.Keep();
        if (views()) views()->Leave(readIn().changed);
    }
    for (const auto& [id, dragged] : leftToGrid)  // what belongs to them has come as it is made for that place
        for (std::map<int, Agreed_s>* const known : {&readIn().sides.theirs, &readIn().merged})
            if (const auto its = known->find(id); its != known->end()) {
                its->second.record = AtPlaceOf(*its->second.record, *dragged);
                readIn().sides.dragged.insert(id);
            }
    // What our own grids had taken along goes in as our side of the object, marked as dragged, so
    // that it isn't taken for a change made by hand. Only parts and points that still exist are
    // entered.
    for (const auto& [id, ours] : readIn().grids.taken) {
        if (!db().Get<db_part_s>(id) && !db().Get<db_point_s>(id)) continue;
        readIn().sides.ours[id] = ours;
        readIn().sides.came.insert(id);
        readIn().sides.dragged.insert(id);
    }

    const std::string next = textIn(files[0], "baseline");
    for (const Packet_s& packet : packets) result.items.push_back({packet.item, 1, metaText(baselineKey), next});
    // Only remembered here. CommitReadIn writes it into the model, and only on success.
    readIn().baseline = next;
    state().viewsChanged = true;
    if (changedDefinition) {
        const store::DbGuard guard(store::DB_LIBRARY);
        for (const int id : touched) {
            // The object belongs to this loop and is gone after the callback, which must not keep
            // the pointer. The guard makes the library the current database meanwhile, as the
            // touched ids are those of definitions.
            const std::unique_ptr<coCommonObject_c> object(Model_i::Get()->GetObject(id));
            if (auto* custom = dynamic_cast<coCustomObject_c*>(object.get())) changedDefinition(custom);
        }
    }
    result.success = true;
    return result;
}

namespace {

// Does its work on destruction, so that each way out of CommitReadIn is covered. A mark of 0 means
// that there is nothing to sort out.
class OwnSteps_c {  // nobody may undo what all others have; what this user has done himself beside it he may
public:
    OwnSteps_c(int mark, const std::set<int>& others) : mark(mark), others(others) {}
    ~OwnSteps_c() {
        if (!mark) return;
        store::KeepOwnSteps(db(), mark, others);
        db().Journal().Release(mark);
    }
    OwnSteps_c(const OwnSteps_c&) = delete;
    OwnSteps_c& operator=(const OwnSteps_c&) = delete;

private:
    const int mark;
    const std::set<int>& others;
};

// When another packet is to come, own stays null and the views remain in views() for the next
// round.
class FollowingViews_c {  // all else is in its place by then
public:
    explicit FollowingViews_c(bool isNextToCome) : own(isNextToCome ? nullptr : std::move(views())) {}
    ~FollowingViews_c() {
        if (own) own->Follow();
    }
    FollowingViews_c(const FollowingViews_c&) = delete;
    FollowingViews_c& operator=(const FollowingViews_c&) = delete;

private:
    const Views_t own;
};

class AgreedOnGone_c {  // the next packet builds on what this one has brought. Until the end, what was before it is needed
public:
    explicit AgreedOnGone_c(std::map<int, Agreed_s>& asOthersHave) : asOthersHave(asOthersHave) {}
    ~AgreedOnGone_c() {
        // Only for objects that are missing at the end; one that is in the model by then is passed
        // over.
        for (auto& [id, agreed] : asOthersHave)
            if (!db().Find(id)) setAgreed(id, std::move(agreed));
        forgetAgreedOnUnchanged();
    }
    AgreedOnGone_c(const AgreedOnGone_c&) = delete;
    AgreedOnGone_c& operator=(const AgreedOnGone_c&) = delete;

private:
    std::map<int, Agreed_s>& asOthersHave;
};

void followGrids() {
    // Takes everything out at once, so that a second call finds nothing left to do, and whoever
    // still needs the states must take them out before.
    const Waiting_s together = std::exchange(waiting(), {});
    const WithoutLocks_c asTheyWentAlong(together.grids ? together.grids->lockedLater : std::set<int>());
    for (const auto& [part, ends] : together.endsBefore) objects::NoteEndsBefore(part, ends);
    const auto buildAgain = [&together] {
        // Ids gathered over several packets may be gone by now.
        for (const int id : together.toRun)
            if (db().Find(id)) objects::MarkForRun(id);
    };
    // Decides when components run: with lines moved here they run and settle before the grids are
    // changed again, otherwise only afterwards, when the lines of the others are in place.
    const bool areLinesOurs = together.grids && !together.grids->taken.empty();  // they take along what was built before
    if (areLinesOurs) {
        buildAgain();
        objects::Settle();
    }
    joinBehindWebs(together.newConnections, [baseline = stampOfBaseline()](int id) {
        // Counts as ours only if the content was changed here since the baseline, by no packet,
        // and nothing is agreed on it.
        const int stamp = stampsOf(id).content;
        return stamp > baseline && !isForeign(stamp) && !agreedOn(id);
    });
    if (together.grids && HaveGridsToFollow(*together.grids)) TellConflicts(ChangeGridsAgain(*together.grids), together.writer);
    if (!areLinesOurs) buildAgain();  // what is on lines that others have moved is there by now
}

}  // namespace

// Ends the reading of a packet. On failure it rolls back and finishes what earlier packets have
// left waiting. On success it commits the packet, tells conflicts and news, settles what both
// sides have done within one bracket, and at last marks what the others must get back with the
// next packet.
void SharingHandler_c::CommitReadIn(bool success) {
    const bool isNextToCome = std::exchange(waiting().isNextToCome, false) && success;
    if (!success && readIn().mark) {
        db().Journal().RollbackTo(readIn().mark);
        db().Journal().Release(readIn().mark);
        restoreStamps();  // else our own changes would count as the packet's, and never be written out
        OfferStoredSketches();
    }
    if (success) {
        Model_i::Get()->CommitChanges();
        // Has to follow the commit, which gives new stamps to what it changes. Objects that the
        // packet has changed itself are left out.
        for (const auto& [id, stamps] : readIn().ours)  // else they would not go along with lines that others have moved
            if (db().Find(id) && !readIn().changed.contains(id)) setStamps(id, stamps);
        takeImportsOfOthers(readIn().imports);
        // Only the GUID moves on. The stamp of the baseline stays, so that what was changed here
        // since the last packet was written still counts as unsent.
        if (!readIn().baseline.empty()) setQuietly(baselineKey, store::Value_t(readIn().baseline));
    }
    ReadIn_s done = std::exchange(readIn(), {});
    // After a failure the mark of the packet is already released. A new one is set only when grids
    // of earlier packets are to follow, so that those steps are sorted as well; otherwise 0.
    const int mark = success ? done.mark : waiting().grids ? db().Journal().Mark() : 0;  // grids of earlier packets follow now
    // The guards work in reverse order on leaving: first what was agreed on objects that are gone,
    // then the views, then the undo steps. They are declared after done because two of them refer
    // into it.
    const OwnSteps_c ownSteps(mark, done.goneHere);
    const FollowingViews_c following(isNextToCome);
    state().readingIn = false;
    if (!success) {  // but others may have come before it
        // Taken out first, because followGrids empties waiting() as a whole and the states are
        // compared only after it.
        const std::map<int, int> states = std::exchange(waiting().states, {});
        {
            const ChangeBracket bracket;
            followGrids();
        }
        tellWorsened(states);
        Model_i::Get()->CommitChanges();
        reportOperation();
        return ForgetMarksOfPacket();
    }
    const AgreedOnGone_c agreedOnGone(done.goneAsOthersHave);
    Waiting_s& together = waiting();
    // The first packet of a row sets the grids. Later ones don't replace them, since what was
    // taken back then is still to be changed again.
    if (!together.grids) together.grids = std::move(done.grids);
    const bool haveGridsCome = std::ranges::any_of(done.changed, [](int id) { return db().Get<db_grid_s>(id); });
    // Conflicts of the grids are told under one name: that of the last packet that brought a grid,
    // or else of the first packet.
    if (haveGridsCome || together.writer.empty()) together.writer = done.writer;
    if (const auto* phase = db().Get<db_phase_c_tag>(done.currentPhase)) Model_i::Get()->SetCurrentPhase(phase->number);
    BringToTheirParts(done.sides, done.merged, done.conflicts);
    std::set<int> madeThere = done.changed;
    std::erase_if(madeThere, [&done](int id) { return done.sides.ours.contains(id); });
    for (const int id : LeaveDrawnOfBoth(MadeHere(), madeThere)) {
        done.changed.erase(id);
        madeThere.erase(id);
    }
    // The packet was committed above, so open changes at this point stem from the steps since
    // then. They forbid the short way out further down.
    const bool haveDetailsMoved = db().Journal().HasOpenChanges(), haveGridsToFollow = HaveGridsToFollow(*together.grids);
    TellConflicts(done.conflicts, done.writer);
    // For objects that our grids had taken along, the state kept in taken replaces the noticed one
    // before the news are told.
    for (store::Object_s& before : done.noticed.before)
        if (const auto ours = together.grids->taken.find(before.id); ours != together.grids->taken.end()) {
            before.record = ours->second.record;
            before.attributes = ours->second.attributes;
        }
    auto& then = together.grids->then;
    // try_emplace keeps the first state, so over several packets it is the one from before them
    // all; null stands for an object that a packet made. Has to come before TellNews, which gets
    // done.noticed moved.
    for (const store::Object_s& before : done.noticed.before) then.try_emplace(before.id, before.record);
    for (const store::Guid_s& made : done.noticed.made)
        if (const store::Object_s* const row = db().Find(made)) then.try_emplace(row->id, nullptr);
    TellNews(std::move(done.noticed), done.writer);
    std::set<int> changedThere = done.changed;
    changedThere.insert(done.contested.begin(), done.contested.end());
    for (const auto& [id, ours] : together.grids->taken) changedThere.insert(id);
    // With a baseline at 30, an own change in commit 34 is ours, while a packet read in as 35 and
    // a change of 28 are not. Contested objects are ours whatever their stamp.
    const auto isOurs = [&, baseline = stampOfBaseline()](int id) {
        const int stamp = stampsOf(id).content;
        return done.contested.contains(id) || (stamp > baseline && !isForeign(stamp));
    };
    std::ranges::copy(componentsOfBoth(changedThere, isOurs), std::inserter(together.toRun, together.toRun.end()));
    TellConflicts(BarsAndOpeningsOfBoth(done.changed, isOurs), done.writer);
    for (const int id : done.changed)
        if (db().Get<db_joint_c_tag>(id) && !done.sides.ours.contains(id)) together.newConnections.insert(id);
    for (const int id : done.changed) {
        const auto ours = done.sides.ours.find(id);
        const auto* const before =
            ours == done.sides.ours.end() ? nullptr : dynamic_cast<const db_component_fields_s*>(ours->second.record.get());
        // The status before the first packet of the row stays: if it was 1 before the first and 5
        // before the second, 1 is kept. Without a side of our own it is 0.
        if (recordOf<db_component_fields_s>(db().Find(id))) together.states.try_emplace(id, before ? before->status : 0);
    }
    std::map<int, int> states = std::exchange(together.states, {});
    const Ids_t crosswise = attachedCrosswise(done.changed);
    const Ids_t madeHere = MadeHere();
    const MadeTwice_s twice = FindMadeTwice(madeHere, done.changed);
    NoteMadeByBoth(madeHere, madeThere, done.writer);
    TellConflicts(twice.conflicts, done.writer);
    TellConflicts(FindMembersInJoints(madeHere, done.changed), done.writer);
    Ids_t superfluous = twice.idle;
    for (const auto& [ours, theirs] : twice.alike) superfluous.push_back(ours);
    // The short way when nothing is left to settle: no bracket and no second commit. Whoever adds
    // a further step below must add its condition here, or the step is left out when it is the
    // only one.
    if (crosswise.empty() && done.going.empty() && done.torn.empty() && done.released.empty() && done.reborn.empty() &&
        done.headless.empty() && done.unknown.empty() && done.renamed.empty() && done.merged.empty() && together.toRun.empty() &&
        superfluous.empty() && together.newConnections.empty() && !haveDetailsMoved && !haveGridsToFollow) {
        // together refers to waiting(), so this drops the grids too, and a next packet takes them
        // back anew. Only the states are handed on.
        together = {};
        if (isNextToCome)
            together.states = std::move(states);
        else if (tellWorsened(states))
            reportOperation();
        return;
    }
    {
        const ChangeBracket bracket;
        std::string replaced;
        // Must be written down before the erasing, when the rows can still be read. If the text
        // can't be kept, it is at least printed.
        for (const int id : superfluous) replaced += writtenInFull(*db().Find(id));
        if (!keepConflicts(replaced)) printError("Lost in reading in:\n%s", replaced.c_str());
        Losses_c losses(done, superfluous);
        for (const int id : superfluous) objects::Erase(id);
        for (const auto& [now, before] : done.reborn) objects::HandOver(before, now);
        for (const int id : crosswise) objects::ChangeMaterialKind(id, DB_PART, 0);  // a part again: who was first holds
        for (const int id : done.going) objects::Erase(id);
        // From here on, what the packet has brought counts as lost too when it falls with a torn
        // object.
        losses.ofOthers = true;
        for (const int id : done.torn) objects::Erase(id);
        if (const std::string lost = losses.Text(); !keepConflicts(lost)) printError("Lost in reading in:\n%s", lost.c_str());
        TellConflicts(losses.Conflicts(), done.writer);
        for (const int id : done.released)
            if (const auto* part = db().Get<db_part_s>(id); part && !part->assembly) objects::LeaveAssembly(id);
        for (const auto& [now, before] : done.reborn)  // whoever was joined to the part belongs to the one that has it
            objects::JoinNew(db().Referrers(now), [&](int part) { return std::ranges::find(done.released, part) != done.released.end(); });
        for (const int id : done.headless) objects::DropEmptyAssembly(id);  // gets another one
        // While another packet is to come and grids are still to follow, everything stays in
        // waiting() for it.
        if (!isNextToCome || !haveGridsToFollow) followGrids();
    }
    if (isNextToCome)
        waiting().states = std::move(states);
    else
        tellWorsened(states);
    Model_i::Get()->CommitChanges();
    // So that the next packet has them. A component that has been built anew in the same step would take the mark away again.
    for (const int id : withMembers(db(store::DB_LIBRARY), done.unknown)) db(store::DB_LIBRARY).SetHeader(id, {});
    // These ids may belong to either database; the model is asked first.
    for (const int id : done.renamed) db(db().Find(id) ? store::DB_MODEL : store::DB_LIBRARY).SetHeader(id, {});
    for (const auto& [id, incoming] : done.merged) db().SetHeader(id, {});
    Model_i::Get()->CommitChanges();
    for (auto& [id, incoming] : done.merged) {
        // Agreed is the merged record with the father that the object has now. An object that is
        // gone by now keeps the father that came in.
        if (const store::Object_s* const row = db().Find(id)) incoming.father = row->father;
        setAgreed(id, incoming);
    }
}

// addStamps puts the stamps into the snapshot before it is saved, so that they are in the backup
// along with the model.
bool SharingHandler_c::CreateBackup(const std::string& folder) {
    if (!tool_exist_directory(folder)) tool_mkdir(folder);
    store::Snapshot_c content(db());
    addStamps(content);
    return static_cast<bool>(content.Save(tool_create_full_filename(folder, "model.db1")));
}

bool SharingHandler_c::RestoreBackup(const std::string& folder) {
    return static_cast<bool>(db().Load(tool_create_full_filename(folder, "model.db1")));
}

bool SharingHandler_c::TakeText(const std::string& text) {
    db().SetExtra("sharing_text", text);
    return true;
}

bool SharingHandler_c::GiveText(std::string& text) {
    text = db().Extra("sharing_text");
    return !text.empty();
}

// What was read into b is replaced: a shared model of version 12 gives 12 and 12, one that isn't
// shared 12 and 0.
bool ModelExchange_i::GetSharingVersions(const std::string& fullModelName, int& a, int& b) {
    if (!Model_i::Get()->ReadDatabaseVersion(fullModelName, a, b)) return false;
    b = BaselineOf(fullModelName).empty() ? 0 : a;
    return true;
}

bool ModelExchange_i::IsShared() { return state().open && !metaText(baselineKey).empty(); }
bool ModelExchange_i::HasRuntimeIds() { return state().open && dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled(); }

// A model of the same or an earlier version passes: where this program has 12, 11 and 12 are
// accepted and 13 is not. An unreadable version gives false.
bool ModelExchange_i::CheckModel(const std::string& fullModelName) {
    int first = 0, second = 0;
    return Model_i::Get()->ReadDatabaseVersion(fullModelName, first, second) && first <= Model_i::Get()->GetDatabaseVersion();
}

// Noted twice: in the open model, and in a static flag for the running program, which is what
// HasRuntimeIds asks. The assignment gives the answer, true.
bool ModelExchange_i::ConvertToRuntimeIds() {
    if (!state().open) return false;
    setQuietly("runtime_ids", store::Value_t(1));
    return dbv::ModelSharingInterface_c::s_RuntimeIdEnabled = true;
}

void ModelExchange_i::RefreshDerivedData() { Model_i::Get()->DropSolids(); }

void ModelExchange_i::RefreshCatalogs() {
    if (state().open) openCatalogs(tool_get_dir_from_filename(state().path));
}

void ModelExchange_i::ResetCaches(int) {
    Model_i::Get()->DropSolids();
    Model_i::Get()->ResetFaceTracking();
}

}  // namespace model

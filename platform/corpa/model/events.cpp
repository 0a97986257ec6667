/*
 * Listens to the model store and turns each commit into stamps, notes for the histories, redraws
 * and calls of listeners. OnCommit first works out what differs in each change, then stamps and
 * notes it, and only then tells views and listeners, or holds this back during a bulk change. What
 * belongs to one model is in Session_s and goes on reload; registered listeners stay. Stamps count
 * the commits, and each run of them has a GUID, by which partingFrom finds where two copies of a
 * model went separate ways and what was changed since.
 */
#include "corpa/model/events.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/as_saved.h"
#include "corpa/model/baseline.h"
#include "corpa/model/brought_parts.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/changes.h"
#include "corpa/model/field_history.h"
#include "corpa/model/grid_history.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/packets.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/model/save_log.h"
#include "corpa/model/shown_texts.h"
#include "corpa/model/stamp_table.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/stretched.h"
#include "corpa/records/assembly.h"
#include "corpa/records/common_part.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "corpa/store/as.h"
#include "corpa/store/body.h"
#include "corpa/store/quiet.h"
#include "corpa/store/snapshot.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/long_work.h"
#include "indexa/catalogs.h"
#include "voluma/errors_of_change.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace model {

using store::Change_s;
using store::Object_s;
using store::Reason_e;

namespace {

struct Listeners_s {  // for the life of the process
    std::vector<std::function<int()>> commit;
    std::vector<std::function<void(int, const std::string&)>> attributes;
    std::function<void(int, int, int)> drawingForwarder;
    std::function<int(const store::Record_s*, const store::Record_s*)> drawingList;
    std::vector<std::pair<std::string, std::function<void()>>> dialogClosers;
    std::function<bool()> textsShown;
    // An empty optional says that the views cannot tell, and OnCommit then takes the full way. An
    // empty list says that nothing has to be drawn again.
    std::function<std::optional<std::vector<int>>()> shownSince;
};
Listeners_s& listeners() {
    static Listeners_s data;
    return data;
}

struct Touched_s {  // one object of a commit, with what is needed after the call that told of it
    int db, id, type;
    Change_s::Kind_e kind;
    std::shared_ptr<const store::Record_s> before, after;
    bool isRenumbered;  // and nothing else
    bool isAsBefore;    // written anew, with the same content
    bool isRenamed;     // it has other texts, or another phase, that no picture of it shows
    bool isChecked;     // a component that fits its surroundings better or worse now, and nothing else
};

// Kept apart from Session_s because commitsOf reads the same data out of other stores, too.
struct Commits_s {
    StampTable_c stamps;
    int stamp = 0;                                    // number of the last commit
    std::set<int> foreign;                            // commits that brought the changes of others
    // Sorted by their first numbers, as guidOf searches them by halves; each run ends just before
    // the next begins.
    std::vector<std::pair<int, store::Guid_s>> runs;  // from this number on, commits are named after this GUID
};

struct Session_s : Commits_s {                             // between the opening and the closing of a model
    std::vector<Touched_s> waiting;                        // held back by a bulk change
    std::map<int, std::pair<int, store::Guid_s>> deleted;  // in the open step: type and GUID
    struct Since_s {
        store::Guid_s guid;
        bool existed, numbered;
        std::string user;                                 // another one, whose packet was read in
        std::shared_ptr<const store::Record_s> record{};  // as it was saved, when it existed
        std::shared_ptr<const store::Attributes_t> attributes{};
        int modification = 0;
        bool IsBack(const Object_s& row) const {  // by undo, which brings the very same content
            return existed && row.record == record && row.attributes == attributes && row.modification == modification;
        }
    };
    std::map<int, Since_s> sinceSave;  // what the next save writes into the history
    // noteAsSaved fills it when the first point changes after a save, bringPlacesBack takes the
    // old stamps out of it, and addStamps empties it.
    struct AsSaved_s {                 // points that have changed since, as they were
        StampTable_c stamps;
        std::unordered_map<int, std::shared_ptr<const store::Record_s>> rows;
    } asSaved;
    // Counted, as a listener may commit something itself, and the end of the inner announcement
    // must not end the outer one.
    int commits = 0;  // running announcements
    bool bulk = false, isNamed = false;
    bool isRedrawWaiting = false;  // for the end of the open step
    uint64_t solidErrors = 0;      // their revision when they were last told
};
Session_s& session() { return perModel<Session_s>(); }

// Relies on the order of the types: whatever stands from DB_NUMBERING_SERIES to DB_DELETED_TRACE
// counts, also a type put between them later.
bool isBookkeeping(int type) { return type >= DB_NUMBERING_SERIES && type <= DB_DELETED_TRACE; }
// No view shows it. The row of a plan names all parts of a storey, and changes with each of them that goes.
bool isOfDrawingList(int type) { return type == DB_DRAWING || type == DB_DRAWING_LINK || type == DB_REVISION; }
// Views come and go with each session, but for those that are shared. A deleted drawing keeps its row until the model is opened again, when
// nobody deletes anything.
bool leavesTrace(const Object_s& row) {
    return row.type == DB_VIEW ? isForAll(row) : !isBookkeeping(row.type) && row.type != DB_WINDOW && row.type != DB_DRAWING;
}

// ---- The numbers of commits

constexpr const char* stampBlock = "stamps";

// The exclusive or can be undone, which stampOf does. Stamp 258 is 0x102, so it changes byte 12 by
// 2 and byte 13 by 1, and leaves the other two. A stamp before the first run gives an empty GUID.
store::Guid_s guidOf(const Commits_s& commits, int stamp) {  // the run's GUID with the number in its last bytes
    const auto& runs = commits.runs;
    // Finds the first run that begins after the stamp; the one before it holds the stamp. With
    // runs from 1 and from 50, stamp 49 belongs to the first.
    const auto after = std::ranges::upper_bound(runs, stamp, {}, &std::pair<int, store::Guid_s>::first);
    if (after == runs.begin()) return {};
    store::Guid_s guid = std::prev(after)->second;
    for (size_t i = 0; i < 4; ++i) guid.bytes[12 + i] ^= static_cast<uint8_t>(stamp >> (8 * i));
    return guid;
}

// The first twelve bytes tell the run, the last four the number, which must also lie in the part
// of the run that `s` knows. If a copy was saved at 55 and the model went on to 60 in the same
// run, the GUID of 58 gives -1 for the copy.
int stampOf(const Commits_s& s, const store::Guid_s& guid) {  // -1: none of these commits
    for (size_t i = 0; guid && i < s.runs.size(); ++i) {
        if (!std::equal(guid.bytes.begin(), guid.bytes.begin() + 12, s.runs[i].second.bytes.begin())) continue;
        int stamp = 0;
        for (size_t b = 0; b < 4; ++b) stamp |= (guid.bytes[12 + b] ^ s.runs[i].second.bytes[12 + b]) << (8 * b);
        const int last = i + 1 < s.runs.size() ? s.runs[i + 1].first - 1 : s.stamp;
        if (stamp >= s.runs[i].first && stamp <= last) return stamp;
    }
    return -1;
}

// The last number, then lines "R first guid", "F foreign commit", "S id content members position own place". The last two may be missing
// where they are as the content.
Commits_s commitsOf(const store::Store_c& model) {
    Commits_s s;
    const std::string text = model.Extra(stampBlock);
    const char *at = text.data(), *end = at + text.size();
    // Reads one number and moves `at` behind it. Where none stands, it gives 0 and passes only the
    // spaces.
    const auto number = [&] {
        int value = 0;
        while (at < end && *at == ' ') ++at;
        at = std::from_chars(at, end, value).ptr;
        return value;
    };
    s.stamp = number();
    while (at < end) {
        // Jumps to the next line, whatever is left of this one; `line[1]` is its letter.
        const char* line = std::find(at, end, '\n');
        if (line == end || line + 1 == end) break;
        at = line + 2;
        if (line[1] == 'F') {
            s.foreign.insert(number());
        } else if (line[1] == 'R') {
            const int first = number();
            const char* next = std::find(at, end, '\n');
            s.runs.emplace_back(first, store::Guid_s::Parse({at + (at < next), next}));
            at = next;
        } else {
            const int id = number();
            Stamps_s& stamps = s.stamps[id];
            stamps.content = number();
            stamps.members = number();
            stamps.position = number();
            // "S 7 12 0 3" is object 7 with content 12, members 0 and position 3; as the line ends
            // there, own and place become 12.
            const bool isMore = at < end && *at == ' ';
            stamps.own = isMore ? number() : stamps.content;
            stamps.place = isMore ? number() : stamps.content;
        }
    }
    s.stamps.Pack();
    return s;
}

// Replaces only the part that is Commits_s; waiting changes, the history since the save and the
// rest of the session stay.
void readStamps() { static_cast<Commits_s&>(session()) = commitsOf(db()); }

void forgetStoredStamps() {  // as a text they take as much memory as all bolts of a plant
    const store::QuietScope_c quiet(db());
    db().SetExtra(stampBlock, {});
}

std::string commitLines() {
    const Session_s& s = session();
    std::string text = std::to_string(s.stamp);
    for (const auto& [first, guid] : s.runs) text += "\nR " + std::to_string(first) + " " + guid.Text();
    for (const int stamp : s.foreign) text += "\nF " + std::to_string(stamp);
    return text;
}

// Stamps of rows that `exists` denies are left out, so the block does not keep growing with what
// was deleted.
std::string stampLines(const StampTable_c& table, const std::function<bool(int id)>& exists) {
    std::string text;
    table.Each([&](int id, const Stamps_s& stamps) {
        if (!exists(id)) return;
        // 80 characters are enough: two at the start and six values of at most eleven characters,
        // each after a space, make 74.
        char line[80] = "\nS";
        char* end = line + 2;
        const std::array all{id, stamps.content, stamps.members, stamps.position, stamps.own, stamps.place};
        const bool isShort = stamps.own == stamps.content && stamps.place == stamps.content;
        for (const int value : std::span(all).first(isShort ? 4 : 6)) {
            *end++ = ' ';
            end = std::to_chars(end, std::end(line), value).ptr;
        }
        text.append(line, end);
    });
    return text;
}

// The first commit after an opening starts a new run: a model opened with stamp 40 begins one at
// 41 and gives out 41. The commits that follow stay in it.
int newStamp() {
    Session_s& s = session();
    // Copies of a model go on with the same numbers: each opening names its commits anew.
    if (!std::exchange(s.isNamed, true)) s.runs.emplace_back(s.stamp + 1, store::Guid_s::Make());
    return ++s.stamp;
}

bool samePosition(const db_number_s& a, const db_number_s& b) {
    return a.prefix == b.prefix && a.number == b.number && a.family == b.family && a.familyNumber == b.familyNumber;
}

// A component that runs again writes its objects anew, most of them as they were.
bool isAsBefore(const Change_s& change) {
    const Object_s *before = change.before, *after = change.after;
    // The very same record means that something else of the row has changed, so this is no object
    // written anew.
    if (!before || !after || before->record == after->record || before->father != after->father) return false;
    const db_object_s *const old = CommonPart(before->record.get()), *const now = CommonPart(after->record.get());
    if (old && now && old->phase != now->phase) return false;  // as in all objects of a model, perhaps
    const bool sameAttributes =
        before->attributes == after->attributes || (before->attributes && after->attributes && *before->attributes == *after->attributes);
    return sameAttributes && store::SameBody(*before->record, *after->record);
}

// Holds for a component in which at most the status and attributes that begin with "__" differ.
// Father, other attributes and the rest of the record must be equal.
bool isChecked(const Change_s& change) {
    const Object_s *before = change.before, *after = change.after;
    static constexpr std::string_view result[]{"status"};
    const auto valuesOf = [](const Object_s& component) {  // without notes such as the reason
        std::map<std::string, store::Value_t> values;
        for (const auto& [name, value] : component.attributes ? *component.attributes : store::Attributes_t())
            if (!name.Text().starts_with("__")) values.emplace(name.Text(), value);
        return values;
    };
    return before && after && IsComponentType(change.type) && before->father == after->father && valuesOf(*before) == valuesOf(*after) &&
           store::SameBody(*before->record, *after->record, result);
}

// Puts the old number into a copy of the new record: if that equals the old record, nothing but
// the number has changed.
bool isRenumbered(const Change_s& change) {
    if (!change.before || !change.after) return false;
    const db_number_s *before = numberOf(change.before->record.get()), *after = numberOf(change.after->record.get());
    if (!before || !after || samePosition(*before, *after)) return false;
    const std::shared_ptr<store::Record_s> copy = change.after->record->Clone();
    // numberOf gives a const pointer, but `copy` is a fresh clone that nobody else holds, so it
    // may be written to.
    const_cast<db_number_s&>(*numberOf(copy.get())) = *before;
    return store::SameBody(*copy, *change.before->record);
}

bool isOfOtherPhase(const store::Record_s& before, const store::Record_s& after) {  // or lot, and nothing else
    const auto *old = CommonPart(&before), *now = CommonPart(&after);
    if (!old || !now || (old->phase == now->phase && old->lot == now->lot)) return false;
    static constexpr std::string_view either[]{"phase", "lot"};
    return store::SameBody(before, after, either);
}

// Two ways lead to true: any object that has only changed phase or lot, and a part of which only
// name, material, finish, phase and perhaps the number differ. redraw leaves such an object alone
// while no view shows these texts.
bool isRenamed(const Change_s& change) {
    if (!change.before || !change.after || change.before->father != change.after->father) return false;
    if (isOfOtherPhase(*change.before->record, *change.after->record)) return true;
    if (change.type != DB_PART) return false;
    const auto& before = static_cast<const db_part_s&>(*change.before->record);
    const auto& after = static_cast<const db_part_s&>(*change.after->record);
    const auto texts = [](const db_part_s& part) { return std::tie(part.name, part.material, part.finish, part.phase); };
    if (texts(before) == texts(after) || before.profile != after.profile || before.group != after.group) return false;
    const auto kindOf = [](const db_part_s& part) {  // steel and concrete do not look the same
        int type = 0;
        return ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part.material, type) ? type : 0;
    };
    // Asks the catalog only if the material has changed; one that it does not know counts as type
    // 0.
    if (before.material != after.material && kindOf(before) != kindOf(after)) return false;
    db_part_s copy = after;
    copy.name = before.name;
    copy.material = before.material;
    copy.finish = before.finish;
    copy.phase = before.phase;
    // The number is evened out, too, so that a part that got a new name and a new number at once
    // still counts as renamed.
    copy.number = before.number;
    return store::SameBody(copy, before);
}

// `isByGrid`: whoever changes one commits that alone, so all else has gone along with its lines.
void noteAsSaved(std::span<const Change_s> changes) {  // before they are stamped
    Session_s& s = session();
    // As long as no point is noted, the table is taken anew at each commit, so it ends up as it
    // was just before the first point changed.
    if (s.asSaved.rows.empty()) s.asSaved.stamps = s.stamps.Share();
    // A later change of the same point does not replace its first record, which is the saved one.
    for (const Change_s& change : changes)
        if (change.db == store::DB_MODEL && change.type == DB_POINT && change.before)
            s.asSaved.rows.try_emplace(change.id, change.before->record);
}

// What stands where it was saved, as its move was undone, has not been moved: no copy of the model knows anything else. The field history
// tells the same of all other changes. Those who share the model may have got more.
void bringPlacesBack(std::span<const Change_s> changes) {
    Session_s& s = session();
    if (stampOfBaseline()) return;
    for (const Change_s& change : changes) {
        const bool isPoint = change.db == store::DB_MODEL && change.type == DB_POINT && change.after;
        const auto saved = isPoint ? s.asSaved.rows.find(change.id) : s.asSaved.rows.end();
        // Compares the pointers: only an undo or redo that puts the saved record itself back
        // counts, not a new record with equal coordinates.
        if (saved != s.asSaved.rows.end() && saved->second == change.after->record) s.stamps[change.id] = s.asSaved.stamps.Of(change.id);
    }
}

// The changes of one commit share one number. A mere renumbering sets `position`, anything else
// `content`. An object that has only gone along with a grid keeps its `own`: if grid commit 57
// takes along a column last edited in 40, its content becomes 57 and own stays 40. `place` is set
// with `own`, but only if the object is new, gone or stands elsewhere.
void stampChanges(std::span<const Touched_s> changes, bool isByGrid) {
    Session_s& s = session();
    const int stamp = newStamp();
    if (state().readingIn) s.foreign.insert(stamp);
    for (const Touched_s& change : changes) {
        if (change.type == DB_DELETED_TRACE || change.isAsBefore) continue;
        if (change.isChecked && state().readingIn) continue;  // beside what has come: it is still whose it was
        Stamps_s& own = s.stamps[change.id];
        (change.isRenumbered ? own.position : own.content) = stamp;
        if (change.isRenumbered) continue;
        if (!isByGrid || !change.before) {
            own.own = stamp;
            if (!change.before || !change.after || (!change.isRenamed && !IsSamePlace(*change.before, *change.after))) own.place = stamp;
        }
        // Both records are looked at, so an object that passes from one assembly to another marks
        // the old and the new one as changed in their members.
        for (const auto& record : {change.before, change.after})
            if (const db_object_s* const object = CommonPart(record.get()))
                for (const int owner : {object->father, object->assembly})
                    if (owner) s.stamps[owner].members = stamp;
        if (const Object_s* row = db().Find(change.id); row && row->father) s.stamps[row->father].members = stamp;
    }
}

// ---- Telling the application

// Then all of it is taken back, and told of again. Only a new change can be cancelled, no undo or redo.
bool isCancelled(Reason_e reason, size_t done, size_t all) {
    if (reason == Reason_e::Commit) return CancellableChange_c::IsCancelled(done, all);
    if (reason != Reason_e::Rollback) cncl_set_progress_pos(1, static_cast<int>(100 * done / all));
    cncl_cancel_pressed();  // keeps the box of a long step alive
    return false;
}

// A storey that moves may have hundreds of connections that fail, each of which is taken back by itself. Views and listeners follow with
// the end of the step.
bool isPieceOfStep(Reason_e reason) { return reason == Reason_e::Rollback && db().Journal().HasOpenChanges(); }

// Of the bar that the whole step has: nothing, for such a piece.
int shareOf(Reason_e reason, int ofTheRest) { return isPieceOfStep(reason) ? 0 : ofTheRest; }

void drawAgain(int id) {
    const Object_s* row = db().Find(id);
    const int type = row ? row->type : 0;
    callbacks().UnplotObject(id, type);
    if (row) callbacks().PlotObject(id, type, false, nullptr);
}

void drawAllAgain(std::span<const int> ids) {  // that were taken back
    const cnclShare_c share(shareOf(Reason_e::Rollback, 100));
    for (size_t told = 0; const int id : ids) {
        cncl_set_progress_pos(1, static_cast<int>(100 * ++told / ids.size()));
        drawAgain(id);
    }
    callbacks().FlushRedraw();
}

// The points of parts and bolts, which are nearly half of a model
bool isNeverDrawn(const Touched_s& change) {
    constexpr int drawn = 1;
    // A missing record counts as not drawn, so that points that come or go can be skipped as well
    // as changed ones.
    const auto defines = [](const std::shared_ptr<const store::Record_s>& record) {
        const db_point_s* const point = store::As<db_point_s>(record.get());
        return !record || (point && point->kind != drawn);
    };
    return change.type == DB_POINT && defines(change.before) && defines(change.after);
}

// First sorts out which changes are visible, then collects the objects whose looks depend on them,
// and only then lets the application draw both. A cancelled commit leaves at once, even with half
// of it drawn.
void redraw(std::span<const Touched_s> changes, Reason_e reason) {
    if (!ModelCB_i::IsRegistered()) return;
    ModelCB_i& application = callbacks();
    const bool showsNumbers = std::ranges::none_of(changes, &Touched_s::isRenumbered) || application.ShowsNumbers();
    const auto isHolder = [](const Touched_s& change) {  // by whose state and texts views may colour what is in it
        return change.kind == Change_s::Updated && (change.type == DB_ASSEMBLY || change.type == DB_TASK);
    };
    const auto mayTell = [&](const Touched_s& change) { return change.isRenamed || isHolder(change); };
    // Where nobody has registered an answer, texts count as shown, which draws too much rather
    // than too little.
    const bool showsTexts = !listeners().textsShown || std::ranges::none_of(changes, mayTell) || listeners().textsShown();
    const auto looksTheSame = [&](const Touched_s& change) {
        return isBookkeeping(change.type) || isOfDrawingList(change.type) || (change.isRenumbered && !showsNumbers) ||
               (change.isRenamed && !showsTexts);
    };
    Ids_t drawn;
    for (const Touched_s& change : changes)
        if (!looksTheSame(change)) drawn.push_back(change.id);
    std::ranges::sort(drawn);

    Ids_t dependants;  // their shape follows a changed object
    std::unordered_set<int> known;
    // Takes each object once, and none that has gone or is in `drawn`, which must be sorted for
    // this search.
    const auto follow = [&](int id) {
        const Object_s* row = db().Find(id);
        if (row && !std::ranges::binary_search(drawn, id) && known.insert(id).second) dependants.push_back(id);
    };
    // An assembly leads to its members with their bolts and welds. A task leads to what is related
    // to it, and from there to the members of each assembly among these.
    const auto followMembers = [&](const Touched_s& holder) {
        Model_i& model = *Model_i::Get();
        for (const int held : holder.type == DB_TASK ? model.GetRelated(holder.id, DB_TASK) : Ids_t{holder.id}) {
            if (held != holder.id) follow(held);
            for (const int member : model.GetAssemblyService()->GetAssemblyObjects(held))  // none unless it is an assembly
                for (const Ids_t& drawnWithIt : {Ids_t{member}, model.GetBolts(member), model.GetWelds(member)})
                    std::ranges::for_each(drawnWithIt, follow);
        }
    };
    {
        const cnclShare_c share(shareOf(reason, 15));
        for (size_t seen = 0; const Touched_s& change : changes) {
            if (isCancelled(reason, ++seen, changes.size())) return;
            if (isHolder(change) && showsTexts && !looksTheSame(change) && !change.isAsBefore) followMembers(change);
            // Items that use a changed shape look different although their own rows are the same,
            // and so may what depends on them.
            if (change.type == DB_SHAPE && change.kind == Change_s::Updated)
                for (const int item : objects::ItemsOf(change.id)) {
                    follow(item);
                    for (const int id : Model_i::Get()->Dependants(item)) follow(id);
                }
            if (change.db != store::DB_MODEL || looksTheSame(change)) continue;
            if (change.before)  // it is gone, or refers to others now: their holes and cuts have gone with it
                for (const int id : referencesOf(*change.before))
                    if (const Object_s* row = db().Find(id); row && row->type == DB_PART) follow(id);
            if (change.kind != Change_s::Deleted)
                for (const int id : Model_i::Get()->Dependants(change.id)) {
                    follow(id);
                    if (change.type != DB_POINT) continue;
                    std::ranges::for_each(Model_i::Get()->GetWelds(id), follow);  // of a part that moves by its ends
                    for (const int type : {DB_ANALYSIS_PART, DB_SURFACING}) std::ranges::for_each(db().Referrers(id, type), follow);
                }
        }
    }

    const cnclShare_c share(shareOf(reason, objects::AreContactsNoted() ? 60 : 100));  // the rest: what has come apart
    // One count runs through both loops: with 30 changes and 10 dependants, three quarters are
    // done when the second loop begins.
    const size_t all = changes.size() + dependants.size();
    size_t told = 0;
    for (const Touched_s& change : changes) {
        if (isCancelled(reason, ++told, all)) return;
        if (looksTheSame(change) || isNeverDrawn(change)) continue;
        if (change.kind != Change_s::Inserted) application.UnplotObject(change.id, change.type);
        if (change.kind != Change_s::Deleted) application.PlotObject(change.id, change.type, false, nullptr);
    }
    for (const int id : dependants) {
        if (isCancelled(reason, ++told, all)) return;
        drawAgain(id);
    }
    // The views are not brought up to date for a piece of a step; a later redraw does it, or
    // BeforeCommit at the end of the step.
    session().isRedrawWaiting = isPieceOfStep(reason);
    if (!session().isRedrawWaiting) application.FlushRedraw();
}

int eventOf(Change_s::Kind_e kind) { return kind == Change_s::Inserted ? 1 : kind == Change_s::Updated ? 2 : 3; }

void tellDrawing(const Listeners_s& told, Change_s::Kind_e kind, int id, int type, const store::Record_s* before,
                 const store::Record_s* after) {
    if (isBookkeeping(type)) return;
    if (told.drawingForwarder) told.drawingForwarder(eventOf(kind), id, type);
    // The handler gets the new record first and the old one second; the first is null for a
    // deleted drawing, the second for a new one.
    if (type == DB_DRAWING && told.drawingList) told.drawingList(after, before);
}

void tellDrawings(std::span<const Touched_s> changes) {
    const Listeners_s told = listeners();  // a handler may register another one
    for (const Touched_s& change : changes) tellDrawing(told, change.kind, change.id, change.type, change.before.get(), change.after.get());
}

void tellCommit(Reason_e reason) {
    if (!isPieceOfStep(reason))
        for (const auto& listener : std::vector(listeners().commit)) listener();

    solids::LookAgainAtErrors();
    const uint64_t errors = solids::ErrorRevision();
    // Told only when the errors have changed since the last time and there are some; when the last
    // one vanishes, just the revision is noted.
    if (errors != std::exchange(session().solidErrors, errors) && !solids::GetErrors().empty() && hooks().solidError)
        hooks().solidError(static_cast<int>(solids::GetErrors().size()));
    if (reason != Reason_e::Rollback) reportOperation();  // a component that is taken back is only a piece of one
}

// Commit listeners run last, when views and drawings have been told. Meanwhile `commits` is
// raised, by which GetCommitState knows of a running announcement.
void announce(const std::vector<Touched_s>& changes, Reason_e reason = Reason_e::Commit) {
    Session_s& s = session();
    ++s.commits;
    redraw(changes, reason);
    tellDrawings(changes);
    tellCommit(reason);
    --s.commits;
}

// The short way for a rollback whose effect on the views is known: only the objects in `shown` are
// drawn again, and no records are compared. Drawings and listeners are told as in announce.
void announceTakenBack(std::span<const Change_s> changes, std::span<const int> shown) {  // all that views have drawn of them
    Session_s& s = session();
    ++s.commits;
    drawAllAgain(shown);
    const auto recordOf = [](const Object_s* row) { return row ? row->record.get() : nullptr; };
    const Listeners_s told = listeners();
    for (const Change_s& change : changes)
        tellDrawing(told, change.kind, change.id, change.type, recordOf(change.before), recordOf(change.after));
    tellCommit(Reason_e::Rollback);
    --s.commits;
}

// ---- Rows of views and windows

void tellRow(const Change_s& change, Reason_e reason) {
    // The records are held: the callback may change the rows, also this one.
    const auto before = change.before ? change.before->record : nullptr;
    const auto after = change.after ? change.after->record : nullptr;
    const int mode = reason == Reason_e::Undo || reason == Reason_e::Rollback ? 0 : reason == Reason_e::Redo ? 1 : 2;
    if (change.type == DB_VIEW)
        tellViewRow(std::dynamic_pointer_cast<const applView_t>(before), std::dynamic_pointer_cast<const applView_t>(after), mode,
                    eventOf(change.kind));
    else
        callbacks().WindowRowChanged(dynamic_cast<const db_applwindow_s*>(after.get()), dynamic_cast<const db_applwindow_s*>(before.get()));
}

// Only updated rows count; for a new or deleted object no observer is called. Equal pointers mean
// equal attributes and save the comparison.
void tellAttributes(const Change_s& change) {
    if (!change.before || !change.after || change.before->attributes == change.after->attributes || listeners().attributes.empty()) return;
    static const store::Attributes_t none;
    const store::Attributes_t& before = change.before->attributes ? *change.before->attributes : none;
    const store::Attributes_t& after = change.after->attributes ? *change.after->attributes : none;
    // Collects changed, added and removed names, each once and as a copy, because the observers
    // run after that and may change the row.
    std::set<std::string> names;
    for (const auto& [name, value] : after)
        if (const store::Value_t* old = before.Get(name.Text()); !old || *old != value) names.insert(name.Text());
    for (const auto& [name, value] : before)
        if (!after.contains(name.Text())) names.insert(name.Text());
    const int id = change.id;
    for (const auto& observer : std::vector(listeners().attributes))
        for (const std::string& name : names) observer(id, name);
}

void noteHistory(std::span<const Change_s> changes) {
    if (!libhistory::HistoryManager_c::GetInstance()->IsCollecting()) return;
    const std::string user = WriterOfPacket();
    for (const Change_s& change : changes) {
        if (change.db != store::DB_MODEL || isBookkeeping(change.type) || isAsBefore(change)) continue;
        const db_number_s* before = change.before ? numberOf(change.before->record.get()) : nullptr;
        const db_number_s* after = change.after ? numberOf(change.after->record.get()) : nullptr;
        const bool numbered = before && after && !samePosition(*before, *after);
        const Object_s& row = change.after ? *change.after : *change.before;
        // emplace keeps an entry that is already there, so `existed` and the saved record come
        // from the first change after a save. Later changes touch only `numbered` and `user`.
        const auto [entry, isNew] =
            session().sinceSave.emplace(change.id, Session_s::Since_s{row.guid, change.before != nullptr, numbered, user});
        if (isNew && change.before) {
            entry->second.record = change.before->record;
            entry->second.attributes = change.before->attributes;
            entry->second.modification = change.before->modification;
        }
        if (isNew) continue;
        // Stays true only as long as each change gives another position; after any other edit the
        // history calls the object updated.
        entry->second.numbered &= numbered;
        if (entry->second.existed) entry->second.user = user;  // else it stays with who made the object
    }
}

// A raster counts by itself, a plane only if its `grid` is set; of a deleted plane the record
// before is asked.
bool isOfGrid(std::span<const Change_s> changes) {
    return std::ranges::any_of(changes, [](const Change_s& change) {
        if (change.type != DB_RASTER && change.type != DB_PLANE) return false;
        // One that has only got another phase, with all that was selected, takes nothing along.
        if (change.before && change.after && isOfOtherPhase(*change.before->record, *change.after->record)) return false;
        if (change.type == DB_RASTER) return true;
        const auto* const plane = dynamic_cast<const db_plane_s*>((change.after ? change.after : change.before)->record.get());
        return plane && plane->grid;
    });
}

// The last line of the notes must begin with the number that the running commit is about to get:
// if it begins with "45 " and the current stamp is 44, this is the import. The answer holds only
// until stampChanges raises that stamp.
bool isCommitOfImport() {
    const std::string notes = metaText(importNotes);
    // Searching from the second last character passes the newline that ends the text and finds the
    // one before the last line. Without one, the single line begins at 0.
    const size_t end = notes.size() < 2 ? notes.npos : notes.rfind('\n', notes.size() - 2);
    return notes.substr(end == notes.npos ? 0 : end + 1).starts_with(std::to_string(currentStamp() + 1) + ' ');
}

// OnChange collects the deletions of a step, BeforeCommit makes rows of traces out of them, and
// OnCommit works on the whole list of changes.
class Events_c : public store::StoreListener_i {
    void OnChange(const Change_s& change) override {
        if (change.db != store::DB_MODEL) return;
        Session_s& s = session();
        const Reason_e reason = db().Journal().Running();
        if (reason == Reason_e::Change) {
            if (change.kind == Change_s::Deleted && leavesTrace(*change.before))
                s.deleted.emplace(change.id, std::pair(change.type, change.before->guid));
            else if (change.kind == Change_s::Inserted)
                s.deleted.erase(change.id);
        }
        if (change.type == DB_VIEW || change.type == DB_WINDOW) tellRow(change, reason);
        tellAttributes(change);
    }

    void BeforeCommit() override {  // deleted objects leave a trace, which an undo takes back with the deletion
        Session_s& s = session();
        if (std::exchange(s.isRedrawWaiting, false)) callbacks().FlushRedraw();  // the step may have changed nothing in the end
        if (s.deleted.empty()) return;
        std::vector<int> differing = db().Journal().Info(0).ids;  // not what came and went within the step
        std::ranges::sort(differing);
        // The list is emptied first, so that a cancelled loop leaves nothing over for the next
        // step.
        const auto deleted = std::exchange(s.deleted, {});
        for (size_t done = 0; const auto& [id, what] : deleted) {
            if (CancellableChange_c::IsCancelled(++done, deleted.size())) return;
            if (db().Find(id) || !std::ranges::binary_search(differing, id)) continue;
            db_deleted_s trace;
            trace.object = id;
            trace.objectType = what.first;
            trace.guid = what.second.Text();
            // The number that this commit is going to get, as newStamp adds one to the last.
            trace.stamp = s.stamp + 1;
            db().Insert(trace);
        }
    }

    void OnCommit(std::span<const Change_s> changes, Reason_e reason) override {
        Session_s& s = session();
        if (reason == Reason_e::Undo || reason == Reason_e::Redo) s.deleted.clear();  // what is taken back leaves the rest of its step
        // A rollback outside a bulk change may take the short way if the views can say what they
        // have drawn. Without an answer it is told of like other commits.
        const bool isAsked =
            reason == Reason_e::Rollback && !changes.empty() && !s.bulk && ModelCB_i::IsRegistered() && listeners().shownSince;
        if (const auto shown = isAsked ? listeners().shownSince() : std::nullopt) return announceTakenBack(changes, *shown);
        std::vector<Touched_s> touched;
        touched.reserve(changes.size());
        std::optional<cnclShare_c> share(shareOf(reason, 10));
        bool isCancelled = false;  // then all of it will be taken back, but for what drawings have noted of themselves
        for (const Change_s& change : changes) {
            // The cancel key is asked for only now and then: with 10000 changes at 0, 4096 and
            // 8192. Once the commit is cancelled, only changes of drawings are still gathered.
            const bool isPressed = !isCancelled && touched.size() % 4096 == 0 && cncl_cancel_pressed();  // as above
            isCancelled |= isPressed && reason == Reason_e::Commit && CancellableChange_c::IsCancelled();
            if (isCancelled && change.type != DB_DRAWING) continue;
            touched.push_back({change.db, change.id, change.type, change.kind, change.before ? change.before->record : nullptr,
                               change.after ? change.after->record : nullptr, isRenumbered(change), isAsBefore(change), isRenamed(change),
                               isChecked(change)});
        }
        if (touched.empty()) return;
        // What a rollback puts back gets no stamp and no entry in a history; it is only drawn and
        // told of.
        if (reason != Reason_e::Rollback) {
            const bool isImport = isCommitOfImport(), isByGrid = !isImport && isOfGrid(changes), isApart = isImport || isByGrid;
            if (isApart) stampFields(false);
            if (isImport) keepFieldsForUndo();
            noteAgreed(changes);
            noteBrought(changes);
            noteSaved(changes);
            if (reason != Reason_e::Undo || !bringFieldsBack()) noteFields(changes);
            noteAsSaved(changes);
            stampChanges(touched, isByGrid && !state().readingIn);
            // Must follow stampChanges, whose new stamps it replaces by the saved ones for points
            // that are back.
            if (reason != Reason_e::Commit) bringPlacesBack(changes);
            if (isApart) stampFields(isByGrid);
            noteHistory(changes);
            noteDeletions(changes);
            if (reason == Reason_e::Commit && !isImport) {
                objects::NoteLostJoints(changes);
                objects::NoteStretched(changes);
                objects::NoteChangedCuts(changes);
                objects::NoteContactsBefore(changes);
            }
        }
        // Ends this part of the progress bar before redraw divides up the rest.
        share.reset();
        // Stamps and histories are up to date even during a bulk change; only views and listeners
        // wait.
        if (s.bulk)
            s.waiting.insert(s.waiting.end(), std::make_move_iterator(touched.begin()), std::make_move_iterator(touched.end()));
        else
            announce(touched, reason);
    }

    void OnReload() override {
        // Clearing comes first, as the calls after it fill the state of the new model. The stored
        // stamps go last, when they have been read.
        resetPerModel();  // whatever was kept for the last model
        readStamps();
        readAgreed();
        readFieldHistory();
        readBrought();
        beginGridHistory();
        forgetStoredStamps();
    }
};

}  // namespace

void startListening() {
    // Both variables are static, so a second call adds no second listener, and the one that the
    // store knows lives on.
    static Events_c events;
    static const bool once = (db().AddListener(&events), true);
    (void)once;
    libhistory::HistoryManager_c::GetInstance()->unsavedChange = changeSinceSave;
    libhistory::HistoryManager_c::GetInstance()->userOfChangeAt = userOfChangeAt;
}

void announceWaiting() {
    Session_s& s = session();
    if (s.waiting.empty()) return;
    // One entry for each object: the first state before, the last one after.
    std::vector<Touched_s> merged;
    std::map<std::pair<int, int>, size_t> places;
    for (Touched_s& change : std::exchange(s.waiting, {})) {
        const auto [place, isNew] = places.emplace(std::pair(change.db, change.id), merged.size());
        if (isNew) {
            merged.push_back(std::move(change));
            continue;
        }
        Touched_s& first = merged[place->second];
        first.after = change.after;
        // A flag holds for the whole only if it held for each change: what was renumbered and then
        // moved is not merely renumbered.
        first.isRenumbered &= change.isRenumbered;
        first.isRenamed &= change.isRenamed;
        // Judged by the two ends: inserted and then updated is still an insertion, updated and
        // then deleted a deletion.
        first.kind = !first.after ? Change_s::Deleted : first.before ? Change_s::Updated : Change_s::Inserted;
    }
    // What came and went within the bulk change is not told at all.
    std::erase_if(merged, [](const Touched_s& change) { return !change.before && !change.after; });
    // The mode is off during the announcement, so what a listener commits meanwhile is told at
    // once instead of waiting; afterwards it is as before.
    const bool bulk = std::exchange(s.bulk, false);
    announce(merged);
    session().bulk = bulk;
}

// Points into the record and is valid only as long as that lives. Records of other types give
// null.
const db_number_s* numberOf(const store::Record_s* record) {
    if (const auto* part = store::As<db_part_s>(record)) return &part->number;
    if (const auto* assembly = store::As<db_assembly_s>(record)) return &assembly->number;
    if (const auto* rebar = store::As<db_rebar_s>(record)) return &rebar->number;
    return nullptr;
}

Stamps_s stampsOf(int id) { return session().stamps.Of(id); }
void setStamps(int id, const Stamps_s& stamps) { session().stamps[id] = stamps; }
// Only content and position count: a change among the members is none of the object itself.
// Commits that brought the changes of others do not count.
bool changedHereAfter(int id, int stamp) {
    const Stamps_s stamps = stampsOf(id);
    const auto isOurs = [&](int one) { return one > stamp && !session().foreign.contains(one); };
    return isOurs(stamps.content) || isOurs(stamps.position);
}
Ids_t changedHereAfter(int stamp) {
    Ids_t ids;
    session().stamps.Each([&](int id, const Stamps_s& stamps) {
        if (stamps.Last() > stamp && changedHereAfter(id, stamp)) ids.push_back(id);
    });
    return ids;
}
bool isForeign(int stamp) { return session().foreign.contains(stamp); }
int currentStamp() { return session().stamp; }

// Lines "+ commit object object …" of GUIDs; "-" where nothing came of it.
std::string importsAfter(int stamp) {
    std::istringstream notes(metaText(importNotes));
    std::string text, commit;
    for (int import = 0; notes >> import >> commit;) {
        const int its = std::abs(import);
        if (its <= stamp || isForeign(its)) continue;
        text += (import < 0 ? "- " : "+ ") + commit;
        session().stamps.Each([&](int id, const Stamps_s& stamps) {
            if (const Object_s* const row = stamps.content == its ? db().Find(id) : nullptr) text += ' ' + row->guid.Text();
        });
        text += '\n';
    }
    return text;
}

// Takes the lines that importsAfter writes. It has to run while the commit that read the packet in
// is still the last, since that stamp tells which objects came with it. If it is 60, the first
// import gets 61, and of its objects those stamps that are 60 become 61; older ones stay.
void takeImportsOfOthers(const std::string& imports) {
    Session_s& s = session();
    const int readIn = s.stamp;
    std::string notes;
    std::istringstream lines(imports);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string sign, commit;
        words >> sign >> commit;
        const int import = newStamp();
        s.foreign.insert(import);
        notes += (sign == "-" ? "-" : "") + std::to_string(import) + ' ' + commit + '\n';
        std::set<int> objects;
        for (std::string guid; words >> guid;)
            if (const Object_s* const row = db().Find(store::Guid_s::Parse(guid)); row && stampsOf(row->id).content == readIn) {
                Stamps_s& stamps = s.stamps[row->id];
                for (int* const stamp : {&stamps.content, &stamps.own, &stamps.place})
                    if (*stamp == readIn) *stamp = import;
                objects.insert(row->id);
            }
        restampFields(objects, readIn, import);
    }
    // Written outside the journal, so that an undo does not take these notes away.
    const store::UnloggedScope_c apart(db().Journal());
    if (!notes.empty()) db().SetMeta(importNotes, metaText(importNotes) + notes);
}

namespace {

struct OfGrids_s {
    std::unordered_set<int> dragged, leftInPlace;  // only gone along, and not moved otherwise
};
// `imports`: commits that have brought more. `known`: what they have brought, the other model has.
OfGrids_s ofGridsSince(const Commits_s& commits, const store::Store_c& model, int since, const std::set<int>& imports,
                       const std::function<bool(int)>& known) {
    std::set<int> changes;
    for (const int type : {DB_RASTER, DB_PLANE})
        for (const int id : model.Ids(type)) {
            const auto* const plane = model.Get<db_plane_s>(id);
            const int stamp = commits.stamps.Of(id).content;
            // A plane outside a grid takes nothing along, and commits that are imports or come
            // from others are not counted as grid changes of this model.
            if (stamp > since && (!plane || plane->grid) && !imports.contains(stamp) && !commits.foreign.contains(stamp))
                changes.insert(stamp);
        }
    OfGrids_s all;
    commits.stamps.Each([&](int id, const Stamps_s& stamps) {
        const auto isNew = [&](int stamp) { return stamp > since && !known(stamp); };
        const bool isLast = changes.contains(stamps.content);
        // Dragged: the last change of the content was a grid commit, with no new change of the
        // object's own before it. With `since` 40 and a grid commit 57, an `own` of 30 counts as
        // dragged, an unknown 50 does not.
        if (isLast && (stamps.own == stamps.content || !isNew(stamps.own))) all.dragged.insert(id);
        // A place stamp that differs from the content only has to be old or known; one equal to it
        // counts only if a grid commit set it.
        if (stamps.place == stamps.content ? isLast : !isNew(stamps.place)) all.leftInPlace.insert(id);
    });
    return all;
}

// Turns the history, which lists objects under each field, into the fields of each object. Changes
// up to `since` and those of the commits in `but` are left out.
std::map<int, ChangedFields_s> changedFields(const FieldHistory_c& history, int since, const std::unordered_set<int>& but) {
    std::map<int, ChangedFields_s> changed;
    for (const auto& [field, changes] : history.Fields())
        for (const auto& [id, packed] : changes)
            if (const FieldHistory_c::Change_s change(packed); change.commit > since && !but.contains(change.commit))
                (change.isDragged ? changed[id].dragged : changed[id].own).insert(field);
    return changed;
}

}  // namespace

// The block begins with this number, so the table need not be read. Not for the open model: its
// block is emptied after reading and would give 0, so currentStamp serves there.
int lastCommitOf(const store::Store_c& model) { return std::atoi(model.Extra(stampBlock).c_str()); }

// Finds the last commit that both models share, then how far each knows the other through imports,
// and last what was changed in the copy and still has to be considered. "Here" is the open model,
// "there" the copy. Without a common run there is no result.
std::optional<Parting_s> partingFrom(const store::Store_c& copy) {
    const Commits_s &here = session(), there = commitsOf(copy);
    const auto lastOfRun = [](const Commits_s& commits, size_t run) {
        return run + 1 < commits.runs.size() ? commits.runs[run + 1].first - 1 : commits.stamp;
    };
    Parting_s parting;
    // With runs from 1, 41 and 61 here and from 1, 41 and 56 there, the second is the last common
    // one; it ends at 60 here and at 55 there, so they parted after 55.
    for (size_t i = 0; i < here.runs.size() && i < there.runs.size() && here.runs[i] == there.runs[i]; ++i)
        parting.stamp = std::min(lastOfRun(here, i), lastOfRun(there, i));
    if (!parting.stamp) return std::nullopt;
    parting.knownThere = parting.stamp;
    parting.lastThere = guidOf(there, there.stamp).Text();
    // The order of the two GUIDs means nothing in itself, but each model, asked about the other,
    // gets the opposite answer. So both settle a tie in isLaterThere alike.
    parting.isYounger = guidOf(here, parting.stamp + 1) < guidOf(there, parting.stamp + 1);
    // Such notes are attributes of plans: `begin` and something more as the name, the GUID of a
    // commit as the value.
    const auto eachNote = [](const store::Store_c& model, std::string_view begin, const auto& function) {
        for (const int plan : model.Ids(DB_PLAN))
            if (const auto& notes = model.Find(plan)->attributes)
                for (const auto& [name, value] : *notes)
                    if (const auto* guid = std::get_if<std::string>(&value); guid && name.Text().starts_with(begin))
                        function(name.Text().substr(begin.size()), store::Guid_s::Parse(*guid));
    };
    // Imports that brought nothing come with their negative number. It matches no stamp in the
    // sets, yet the commit still counts for how far one model has seen the other.
    const auto eachImport = [](const store::Store_c& model, const auto& function) {
        const store::Value_t notes = model.Meta(importNotes, std::string());
        const auto* text = std::get_if<std::string>(&notes);
        std::istringstream lines(text ? *text : "");
        int stamp = 0;
        for (std::string commit; lines >> stamp >> commit;) function(stamp, store::Guid_s::Parse(commit));
    };
    int lastTaken = parting.stamp;
    std::set<int> importsHere, importsThere;
    eachImport(db(), [&](int stamp, const store::Guid_s& commit) {
        importsHere.insert(stamp);
        if (stampOf(there, commit) < 0) return;
        parting.takenFromIt.insert(stamp);
        lastTaken = std::max(lastTaken, stampOf(there, commit));
    });
    parting.takenThere = lastTaken;
    // Up to this commit of the copy, changes count as known here, whether or not they were taken.
    int settled = parting.stamp;
    eachNote(db(), settledNote,
             [&](const std::string&, const store::Guid_s& commit) { settled = std::max(settled, stampOf(there, commit)); });
    std::unordered_set<int> takenFromHere;
    int lastImportThere = 0;
    std::vector<std::pair<int, int>> knownByImports;  // the commit here that each has seen, and when
    eachNote(copy, takenNote, [&](const std::string& stamp, const store::Guid_s& commit) {
        if (stampOf(here, commit) >= 0) takenFromHere.insert(std::atoi(stamp.c_str()));
    });
    eachImport(copy, [&](int stamp, const store::Guid_s& commit) {
        importsThere.insert(stamp);
        if (stampOf(here, commit) < 0) return;
        takenFromHere.insert(stamp);
        lastImportThere = std::max(lastImportThere, std::abs(stamp));
        knownByImports.emplace_back(stampOf(here, commit), std::abs(stamp));
        parting.knownThere = std::max(parting.knownThere, stampOf(here, commit));
    });
    // True if the copy has imported nothing from here after the commit that was last taken from
    // it.
    parting.isTakenLast = lastImportThere <= lastTaken;
    const auto isFromThere = [&](int stamp) { return parting.takenFromIt.contains(stamp); };
    const auto isFromHere = [&](int stamp) { return takenFromHere.contains(stamp); };
    parting.draggedHere = ofGridsSince(here, db(), parting.knownThere, importsHere, isFromThere).dragged;
    OfGrids_s ofGridsThere = ofGridsSince(there, copy, lastTaken, importsThere, isFromHere);
    parting.draggedThere = std::move(ofGridsThere.dragged);
    parting.leftInPlaceThere = std::move(ofGridsThere.leftInPlace);
    // What it has taken from here is as it was here, or joined with what was done there.
    const std::unordered_set<store::Guid_s> deleted = deletedIn(db());
    const auto isAsHere = [&](const store::Object_s& row) {
        const store::Object_s* const present = db().Find(row.guid);
        if (!present) return deleted.contains(row.guid);
        const int stamp = stampsOf(present->id).content;
        // If the object was changed here after the copy last looked, a difference is no sign of an
        // edit there.
        const bool hasChangedSince = stamp > parting.knownThere && !parting.takenFromIt.contains(stamp);
        return hasChangedSince || sameButMark(copy, row, db(), *present);
    };
    const auto typeIn = [&](int id) { return copy.Find(id) ? copy.Find(id)->type : 0; };
    const FieldHistory_c fields = FieldHistory_c::Of(copy);
    parting.areFieldsKnown = fieldHistory().Knows(parting.knownThere) && fields.Knows(lastTaken);
    parting.fieldsHere = changedFields(fieldHistory(), parting.knownThere, parting.takenFromIt);
    parting.fieldsThere = changedFields(fields, lastTaken, takenFromHere);
    const auto isTaken = [&](int id) {  // by an import here, which may have left something as it was: then that is still to come
        const store::Object_s *const row = copy.Find(id), *const present = row ? db().Find(row->guid) : nullptr;
        return row && (present ? stampsOf(present->id).content > parting.stamp : deleted.contains(row->guid));
    };
    there.stamps.Each([&](int id, const Stamps_s& stamps) {
        const store::Object_s* row = takenFromHere.contains(stamps.content) ? copy.Find(id) : nullptr;
        const bool isFromHere = row && !row->father && !IsComponentType(row->type) &&  // components are built anew there
                                !parting.fieldsThere.contains(id) && isAsHere(*row);
        // Say they parted at 40 and 50 was the last commit taken. Content 52 is new, unless it
        // came from here; content 45 is known if its object was taken. Position 47 with content 45
        // counts as marked, as numbered last and as a mark taken before, if 47 was no import from
        // here.
        const bool isKnown = stamps.content <= settled || (stamps.content <= lastTaken && isTaken(id));
        if (!isKnown && !isFromHere) parting.changedThere.insert(id);
        if (!isKnown && row && (row->father || IsComponentType(row->type))) parting.builtThere.insert(id);
        if (stamps.content > lastTaken && typeIn(id) == DB_DRAWING) parting.drawnThere.insert(id);
        if (stamps.position > parting.stamp && !takenFromHere.contains(stamps.position)) parting.markedThere.insert(id);
        if (stamps.position > std::max(parting.stamp, stamps.content)) parting.numberedLastThere.insert(id);
        if (stamps.position > parting.stamp && stamps.position <= lastTaken) parting.marksTakenBefore.insert(id);
    });
    // Gives the earliest import there that included the change: if import 70 had seen commit 50
    // and import 80 commit 60, change 55 was first seen at 80 and change 45 at 70.
    const auto firstSeen = [&](int change) {  // by the copy
        int first = lastImportThere;
        for (const auto& [known, at] : knownByImports)
            if (known >= change) first = std::min(first, at);
        return first;
    };
    // Where it has seen how something was changed here, and has it otherwise, that holds.
    for (const int id : parting.knownThere > parting.stamp ? db().Ids() : Ids_t()) {
        const int stamp = stampsOf(id).content;
        // Only changes made here after the parting that the copy has already seen; what came from
        // the copy itself is left out.
        const bool isSeen = stamp > parting.stamp && stamp <= parting.knownThere && !parting.takenFromIt.contains(stamp);
        const store::Object_s* const row = isSeen ? copy.Find(db().Find(id)->guid) : nullptr;
        if (!row || sameButMark(copy, *row, db(), *db().Find(id))) continue;
        parting.changedThere.insert(row->id);
        // If the copy changed its object before it saw the change from here, or at that import,
        // and still differs, it has kept its own state.
        const int changedThere = there.stamps.Of(row->id).content;
        if (changedThere > parting.stamp && changedThere <= firstSeen(stamp) && !takenFromHere.contains(changedThere))
            parting.keptThere.insert(row->id);
    }
    return parting;
}

// Equal times are settled by `isYounger`, so that one of the two sides still wins.
bool isLaterThere(const Parting_s& parting, const store::Object_s& here, const store::Object_s& there) {
    return there.modified == here.modified ? parting.isYounger : there.modified > here.modified;
}

namespace {

// A template, as it writes into the store as well as into a snapshot. Rows of the library have
// stamps, too.
template <class To_t>
void putStamps(To_t& to) {
    const auto exists = [](int id) { return db().Find(id) || db(store::DB_LIBRARY).Find(id); };
    to.SetExtra(stampBlock, commitLines() + stampLines(session().stamps, exists));
}

void putHistories(store::Store_c& to) {
    to.SetExtra(agreedBlock, agreedAsText()());
    to.SetExtra(fieldBlock, fieldHistory().Text(currentStamp()));
    to.SetExtra(gridBlock, gridHistory());
    to.SetExtra(broughtBlock, broughtAsText());
}

}  // namespace

// Writes all into the model itself, whereas addStamps puts the stamps only into the snapshot, so
// that their long text does not stay in memory.
void storeStamps() {
    putStamps(db());
    putHistories(db());
}

void addStamps(store::Snapshot_c& snapshot) {
    session().asSaved = {};
    const store::QuietScope_c quiet(db());
    putHistories(db());  // the next save goes on from there
    for (const char* const block : {agreedBlock, fieldBlock, gridBlock, broughtBlock})
        snapshot.SetExtra(block, std::string(db().Extra(block)));
    putStamps(snapshot);
}

// Takes everything as it is now, so that the function can run later while the model goes on
// changing. That is why `exists` asks the snapshot and not the database; some texts are only made
// when it runs.
std::function<void(store::Snapshot_c&)> stampsForSnapshot() {
    return [commits = commitLines(), stamps = session().stamps.Share(), agreed = agreedAsText(), fields = fieldHistoryAsText(),
            grids = gridHistory(), brought = broughtAsText()](store::Snapshot_c& snapshot) {
        const auto exists = [&](int id) { return snapshot.Has(store::DB_MODEL, id) || snapshot.Has(store::DB_LIBRARY, id); };
        snapshot.SetExtra(stampBlock, commits + stampLines(stamps, exists));
        snapshot.SetExtra(agreedBlock, agreed());
        snapshot.SetExtra(fieldBlock, fields());
        snapshot.SetExtra(gridBlock, grids);
        snapshot.SetExtra(broughtBlock, brought);
    };
}

// The stamps are read again from the store, but the counter keeps its value: if it was at 80 and
// the block says 75, the next commit is 81.
void restoreStamps() {
    const int stamp = session().stamp;
    readStamps();
    readFieldHistory();
    forgetStoredStamps();
    session().stamp = stamp;  // no number is given twice
}

namespace {

// No entry for what an undo has brought back to the saved state, nor for an object that was made
// and deleted since the save.
std::optional<libhistory::HistoryEntryItem_s> entryOf(int id, const Session_s::Since_s& since) {
    const Object_s* row = db().Find(id);
    if (row ? since.IsBack(*row) : !since.existed) return std::nullopt;
    libhistory::HistoryEntryItem_s entry;
    // The order matters: a new object stays INSERTED even if it was numbered afterwards.
    entry.action = !row             ? libhistory::DELETED
                   : !since.existed ? libhistory::INSERTED
                   : since.numbered ? libhistory::NUMBERED
                                    : libhistory::UPDATED;
    // A deleted row has no time left to read, so the present one is taken, in seconds.
    entry.time = !row ? tools::current_time_ms() / 1000 : since.existed ? row->modified : row->created;
    entry.user = since.user.empty() ? db_get_username() : since.user;
    return entry;
}

}  // namespace

std::vector<libhistory::HistoryManager_c::Entry_s> changesSinceSave() {
    std::vector<libhistory::HistoryManager_c::Entry_s> entries;
    for (const auto& [id, since] : session().sinceSave)
        if (const auto entry = entryOf(id, since)) entries.push_back({since.guid.Text(), *entry});
    return entries;
}
std::optional<libhistory::HistoryEntryItem_s> changeSinceSave(int id) {
    const auto since = session().sinceSave.find(id);
    return since == session().sinceSave.end() ? std::nullopt : entryOf(id, since->second);
}
void forgetChangesSinceSave() { session().sinceSave.clear(); }

// ---- The questions and registrations of "corpa/model/changes.h" that live on these notices

int ModelChanges_i::GetCommitState() { return session().bulk ? COMMIT_BULK : session().commits ? COMMIT_RUNNING : COMMIT_IDLE; }
// Leaving the mode tells what has waited. The flag is cleared first, so announceWaiting leaves it
// off.
void ModelChanges_i::SetCommitMode(bool bulk) {
    session().bulk = bulk;
    if (!bulk) announceWaiting();
}
// Tells what has waited so far, but a bulk mode stays on.
void ModelChanges_i::FinishCommit() { announceWaiting(); }

int ModelChanges_i::GetChangeStamp() { return currentStamp(); }
// Gives -1 for a GUID that names no commit of this model.
int ModelChanges_i::GetStampTimeId(const std::string& text) { return stampOf(session(), store::Guid_s::Parse(text)); }
std::string ModelChanges_i::GetModificationStampGuid() { return guidOf(session(), currentStamp()).Text(); }

// An empty function is refused here, as tellCommit calls the listeners without a test.
void ModelChanges_i::AddCommitListener(std::function<int()> listener) {
    if (listener) listeners().commit.push_back(std::move(listener));
}
void ModelChanges_i::AddAttributeObserver(std::function<void(int, const std::string&)> observer) {
    if (observer) listeners().attributes.push_back(std::move(observer));
}
// An empty handler is allowed and switches the telling off, since tellDrawing tests for it.
void ModelChanges_i::SetDrawingListHandler(std::function<int(const store::Record_s*, const store::Record_s*)> handler) {
    listeners().drawingList = std::move(handler);
}
void ModelChanges_i::SetDrawingForwarder(std::function<void(int, int, int)> forwarder) {
    listeners().drawingForwarder = std::move(forwarder);
}

// One closer for each name: a second registration replaces the first and moves to the end.
void ModelChanges_i::RegisterDialogCloser(const std::string& name, std::function<void()> close) {
    UnregisterDialogCloser(name);
    listeners().dialogClosers.emplace_back(name, std::move(close));
}
void ModelChanges_i::UnregisterDialogCloser(const std::string& name) {
    std::erase_if(listeners().dialogClosers, [&](const auto& closer) { return closer.first == name; });
}
void SetShownSince(std::function<std::optional<std::vector<int>>()> objects) { listeners().shownSince = std::move(objects); }
void SetTextsShown(std::function<bool()> areShown) { listeners().textsShown = std::move(areShown); }

void closeModelDialogs() {
    // The list is taken out first, as a closer may unregister itself while the loop runs. So each
    // is called once and has to be registered again.
    for (const auto& [name, close] : std::exchange(listeners().dialogClosers, {}))
        if (close) close();
}

}  // namespace model

/*
 * Carries the marks of parts, bars and assemblies from one copy of a shared model to another, and
 * settles those that meet. WriteMarks adds them to a packet as text blocks. On the other side
 * AwaitMarksOfOthers has to run before the rows of a packet come, since its listener keeps the
 * numbers and series from before; NoteMarks then reads the blocks, and ForgetMarksOfPacket drops
 * those of the last packet again. SettleMarks waits until no packet is to follow, decides which
 * side keeps its mark, renumbers, tells the user and clears the state. Between these calls the
 * state lives in came(), and what the next packet must repeat is in the meta blocks that note()
 * fills.
 */
#include "corpa/model/shared_marks.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <set>
#include <sstream>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/compare.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/events.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/other_marks.h"
#include "corpa/model/packets.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/follow_up.h"

namespace model {

namespace {

constexpr const char *marksBlock = "marks", *remarkedBlock = "remarked", *givenBlock = "given", *issuedBlock = "issued";
// Stands for an empty shape in the given block. Its fields are read with >>, which would take the
// prefix for a shape that isn't there.
constexpr const char* unknownShape = "-";
constexpr const char *confirmedBlock = "confirmed", *fittingBlock = "fitting";  // the latter goes along, and is no reason for a packet

// Starts from each changed object and takes what its record refers to, and for assemblies those
// above either. Identifiers that are gone are looked up before their references are read.
std::set<int> numberedAround(const std::set<int>& changed, int kind) {  // whose marks may be other ones now
    std::set<int> numbered;
    const auto add = [&](int id) {
        if (numberingKindOf(id) == kind) numbered.insert(id);
        if (const Ids_t above = kind == ASSEMBLIES ? assembliesAbove(id) : Ids_t(); !above.empty())
            numbered.insert(above.begin(), above.end());
    };
    const auto addAround = [&](int id) {
        add(id);
        if (db().Find(id))
            for (const int reference : referencesIn(db(), id)) add(reference);
    };
    for (const int id : changed) {
        addAround(id);
        // A point has no mark of its own, but what stands on it does, so its referrers are treated
        // as changed, too.
        if (db().Get<db_point_s>(id)) std::ranges::for_each(db().Referrers(id), addAround);
    }
    return numbered;
}

std::set<int> changedHere() {  // since the last packet, with what deleted objects had drilled
    std::set<int> changed;
    // Deleted objects are left out here; the traces below stand in for them.
    for (const int id : changedHereAfter(stampOfBaseline()))
        if (db().Find(id)) changed.insert(id);
    for (const int id : db().Ids(DB_DELETED_TRACE)) {
        const auto* const deleted = db().Get<db_deleted_s>(id);
        // The row is gone, so its references are taken from the record that was agreed on. An
        // object without such a record adds nothing.
        if (const Agreed_s* const before = deleted && deleted->stamp > stampOfBaseline() ? agreedOn(deleted->object) : nullptr)
            for (const int reference : referencesOf(*before->record)) changed.insert(reference);
    }
    return changed;
}

class Reached_c : public store::StoreListener_i {  // by a read-in
public:
    // Takes the state before the read-in, so it has to be made before the first row comes. The
    // shared pointers hold on to the series records as they are now, even when the model has other
    // ones later.
    Reached_c() : basis(Basis_s::Stored().Text()) {
        for (const int id : db().Ids(DB_NUMBERING_SERIES)) series.emplace(nameOf(*db().Get<db_numbering_s>(id)), db().Find(id)->record);
        db().AddListener(this);
    }
    // The store keeps a plain pointer to this object, which must not outlast it. For the same
    // reason it can't be copied: the copy would not be registered.
    ~Reached_c() { db().RemoveListener(this); }
    Reached_c(const Reached_c&) = delete;
    Reached_c& operator=(const Reached_c&) = delete;

    std::set<int> Numbered(int kind) const { return numberedAround(ids, kind); }
    const Numbers_t& NumbersBefore() const { return before; }
    bool WasNumberedHere(int id) const { return numberedHere.contains(id); }  // since the last packet
    // An object that the read-in hasn't touched isn't in the map and counts as called as before.
    bool IsCalledAsBefore(int id) const {
        const auto known = before.find(id);
        const db_number_s& now = *positionOf(id);
        return known == before.end() || (known->second.prefix == now.prefix && known->second.number == now.number);
    }

    // What is called as before, though its mark was given for something else, or has the mark of something that others have deleted:
    // whatever was issued here shows that.
    Ids_t ChangedUnderMark(const numbering::Settings_s& settings) const {
        Ids_t changed;
        // Shape keys made under another basis can't be compared with those in the old series.
        if (Basis_s(settings).Text() != basis) return changed;
        Comparer_c comparer(settings);
        const std::set<Mark_t> left = MarksOfDeleted();
        const auto isLeft = [&left](int id) { return left.contains(markOf(db().Find(id)->type, *positionOf(id))); };
        const auto isKnownMark = [&](int id) { return IsCalledAsBefore(id) || isLeft(id); };
        for (const int kind : {PARTS, BARS})
            for (const int id : Numbered(kind)) {
                const db_number_s& number = *positionOf(id);
                const auto one = series.find(seriesOf(id));
                // Without a number, without a series from before or with a number that is out of
                // date there is nothing to compare. The mark must be one that was in use here: its
                // own former one, or that of a deleted object.
                if (!number.number || !isKnownMark(id) || one == series.end() || !isNumberUpToDate(id)) continue;
                const auto& was = static_cast<const db_numbering_s&>(*one->second);
                // The old series had already seen the object in just this state, so nothing has
                // changed under its mark.
                const int* const seen = was.seen.Find(id);
                if (number.prefix != was.prefix || (seen && *seen == stateOf(id))) continue;
                // The number was given for the present shape already. Past this, the mark of a
                // deleted object is enough; otherwise the old series must have had another shape
                // under the number that the series of today no longer has there.
                if (standsFor(was, number.number, shapeKey(comparer, id))) continue;
                if (!isLeft(id) && !StoodForAnother(was, number.number, *findSeries(one->first))) continue;
                changed.push_back(id);
                // An assembly shows its parts under their marks, so those above that have a known
                // mark are changed along with the part.
                std::ranges::copy_if(assembliesAbove(id), std::back_inserter(changed), isKnownMark);
            }
        return changed;
    }

    // The mark that it had here before, as it is now. Null: it had none, or was something else.
    const db_number_s* FormerMark(Comparer_c& comparer, int id) const {
        const auto known = before.find(id);
        const auto one = series.find(seriesOf(id));
        if (known == before.end() || !known->second.number || one == series.end()) return nullptr;
        const auto& was = static_cast<const db_numbering_s&>(*one->second);
        // The number has to belong to the present shape in the old series, otherwise it was given
        // for something else. The answer points into the map of this object and is valid as long
        // as that lives.
        return known->second.prefix == was.prefix && standsFor(was, known->second.number, shapeKey(comparer, id)) ? &known->second
                                                                                                                  : nullptr;
    }

private:
    using Mark_t = std::tuple<int, std::string, int>;  // with the type of its objects
    static Mark_t markOf(int type, const db_number_s& number) { return {type, number.prefix, number.number}; }
    std::set<Mark_t> MarksOfDeleted() const {
        std::set<Mark_t> marks;
        // An object that was deleted and has come back with another packet is found again, and its
        // mark isn't left over.
        for (const auto& [id, type] : deleted)
            if (const auto known = before.find(id); known != before.end() && known->second.number && !db().Find(id))
                marks.insert(markOf(type, known->second));
        return marks;
    }
    static SeriesName_s nameOf(const db_numbering_s& series) { return {series.kind, series.prefix, series.start}; }
    static bool StoodForAnother(const db_numbering_s& was, int number, const db_numbering_s& now) {
        // True if the old series had a shape under this number that the present one doesn't have
        // there. Keys with a blank are passed over, as in KnownShape.
        return std::ranges::any_of(was.numbers, [&](const auto& entry) {
            return entry.second == number && entry.first.find(' ') == std::string::npos && !standsFor(now, number, entry.first);
        });
    }

    void OnChange(const store::Change_s& change) override {
        // Series are left to the constructor, which has kept them as a whole.
        if (change.db != store::DB_MODEL || change.type == DB_NUMBERING_SERIES) return;
        ids.insert(change.id);
        if (const store::Object_s* const row = change.before ? change.before : change.after)
            if (const db_number_s* const number = numberOf(row->record.get())) {
                // try_emplace keeps the number from the first change, so after several packets in
                // a row the one from before all of them is still there. A new object is entered
                // without a number.
                const bool isFirst = before.try_emplace(change.id, change.before ? *number : db_number_s()).second;
                const int stamp = stampsOf(change.id).position;
                if (isFirst && stamp > stampOfBaseline() && !isForeign(stamp)) numberedHere.insert(change.id);
            }
        // From here on only deletions are of interest.
        if (change.after || !change.before) return;
        deleted[change.id] = change.type;
        for (const int reference : store::ReferencesOf(*change.before->record)) ids.insert(reference);  // what it had drilled
    }

    std::set<int> ids, numberedHere;
    std::map<int, int> deleted;  // with their types
    Numbers_t before;
    std::map<SeriesName_s, std::shared_ptr<const store::Record_s>> series;  // as they were before
    const std::string basis;
};

// What a packet says of one object. The shape is a key under everythingCounts(), on both sides.
struct Mark_s {
    int number = 0;
    std::string shape;  // for which it was given
    bool isIssued = false;
};
// What the packets have brought, without the listener, so that it can be copied and put back as a
// whole.
struct Marks_s {
    std::map<int, Mark_s> marks;
    std::vector<Conflict_s> remarked;
    std::string writer;
    std::string basis;                 // by which the writer had numbered
    std::vector<KnownNumber_s> given;  // there, to what is gone or has changed since
    IssuedPieces_t issued;             // there, and gone or something else now
};
// The state from the first packet of a read-in until SettleMarks has finished. With areSome an
// earlier packet has been read in already, and the listener must outlive a later one that is given
// up.
struct Came_s : Marks_s {
    std::unique_ptr<Reached_c> reached;
    Marks_s before;              // the packet that is being read in
    std::set<std::string> told;  // marks, as they were
    bool areSome = false;
};
Came_s& came() { return perModel<Came_s>(); }

// The field holds the former mark as ours and the present one as theirs, which is empty for an
// object without a number. So it has to be called after the change, with the old text taken
// before.
Conflict_s remarkedConflict(int id, const std::string& before) {
    Conflict_s conflict = LostConflict(Conflict_s::Remarked, *db().Find(id));
    conflict.fields = {{"mark", before, positionOf(id)->number ? MarkText(id) : std::string()}};
    return conflict;
}

void tellRemarked(const std::vector<Conflict_s>& conflicts) {
    // Remembered so that tellIssuedMarks doesn't tell the same mark a second time.
    for (const Conflict_s& one : conflicts) came().told.insert(one.fields.front().ours);
    TellConflicts(conflicts, came().writer);
}

// Adds the GUIDs to the block in the model's meta data, one to a line, and leaves out those that
// are in it already.
void note(const char* block, const Ids_t& ids) {  // the others are told with the next packet
    std::string text = metaText(block);
    std::istringstream noted(text);  // many times over, where somebody only ever reads in
    std::unordered_set<std::string> known{std::istream_iterator<std::string>(noted), {}};
    for (const int id : ids)
        if (const std::string guid = db().Find(id)->guid.Text(); known.insert(guid).second) text += guid + "\n";
    db().SetMeta(block, store::Value_t(text));
}

}  // namespace

std::string MarkText(int id) { return markText(numberingKindOf(id), *positionOf(id), id); }

// Works on its own copy of the settings. SettleMarks and ConfirmMarks both go through here before
// they compare their basis with the stored one.
numbering::Settings_s SettingsOfSharing(numbering::Settings_s settings) {
    settings.renumber = 1;
    settings.full = false;
    settings.objectsGiven = true;
    return settings;
}

namespace {

// Asks whether the series holds this number for the present shape. That is not the same as being
// up to date: an object that has got its old shape back fits its mark before anybody has numbered
// it.
bool isOfItsMark(Comparer_c& comparer, int id) {  // as the series knows it
    const db_number_s& number = *positionOf(id);
    const SeriesName_s name = seriesOf(id);
    const db_numbering_s* const series = number.number && number.prefix == name.prefix ? findSeries(name) : nullptr;
    return series && standsFor(*series, number.number, shapeKey(comparer, id));
}

// One kind of objects: those whose marks have come, and those here that meet them.
class Settling_c {
public:
    // Settings and issued are held by reference and must live as long as this object.
    Settling_c(int kind, const numbering::Settings_s& settings, Ids_t others, const Issued_c& issued)
        : kind(kind), settings(settings), others(std::move(others)), issued(issued), numbers(settings, standards, progress, {}) {}

    void Settle() {
        Comparer_c comparer(settings);
        for (const int id : others) {
            const std::string shape = shapeKey(comparer, id);
            const db_number_s& number = *positionOf(id);
            byMark[{number.prefix, number.number}].push_back(id);
            // The first object of a shape stands for the others.
            byShape.try_emplace({seriesOf(id), shape}, id);
            shapes[id] = shape;
        }
        FindMeetings(comparer);
        // Clashes go first. Part may give the others the mark that their twin has here, and
        // JoinTwins then finds the two equal and leaves them.
        for (const auto& [theirs, ours] : clashes) Part(theirs, ours);
        for (const auto& [theirs, ours] : twins) JoinTwins(theirs, ours);
        LeaveIssuedMarks();
    }

    // Others have numbered something and deleted it, or it has been changed here since, while the same marks were given here. Both may be
    // in the workshop. The shapes are as `compared`.
    void LeaveMarksOf(const std::vector<KnownNumber_s>& gone, const numbering::Settings_s& compared) {
        std::map<std::pair<std::string, int>, std::string> shapesThere;
        for (const KnownNumber_s& one : gone)
            if (one.series.kind == kind && !one.shape.empty()) shapesThere[{one.series.prefix, one.number}] = one.shape;
        if (shapesThere.empty()) return;
        // The first comparer makes keys like those that came, the second groups by the shapes that
        // count here. If the others gave A/5 to something that is gone, and A/5 was given here
        // since to another shape, the objects here get a free number.
        Comparer_c comparer(compared), own(settings);
        std::map<std::pair<std::string, int>, std::map<std::string, Ids_t>> ours;
        for (const int id : objectsOfKind(kind)) {
            const db_number_s& number = *positionOf(id);
            const auto there = shapesThere.find({number.prefix, number.number});
            // A mark that the others know from here already is no surprise to them and stays.
            if (there == shapesThere.end() || number.prefix != seriesOf(id).prefix || IsMarkKnownToOthers(id)) continue;
            if (IsAsItCame(id)) continue;  // seen from another side, what had the mark may be of another shape
            if (!isNumberUpToDate(id) || !areMembersUpToDate(id)) continue;
            if (shapeKey(comparer, id) != there->second) ours[there->first][shapeKey(own, id)].push_back(id);
        }
        for (const auto& [mark, shapes] : ours)
            for (const auto& [shape, ids] : shapes)
                if (!IsHeld(ids)) Remark(ids, Free(ids.front()));
    }

private:
    using Meetings_t = std::map<int, std::map<std::string, Ids_t>>;  // by one of the others': those here, by shape

    void FindMeetings(Comparer_c& comparer) {
        const std::unordered_set<int> came(others.begin(), others.end());
        // Twins are looked for among these alone; a clash can concern any object with the same
        // mark.
        const std::set<int> ours = numberedAround(changedHere(), kind);  // also those of which only the bolts are other ones
        Ids_t changed;  // with their former shape, they would have a mark that is another's now
        for (const int id : objectsOfKind(kind)) {
            const db_number_s& number = *positionOf(id);
            if (!number.number || came.contains(id)) continue;
            const auto sameMark = byMark.find({number.prefix, number.number});
            const bool isOurs = ours.contains(id) && number.prefix == seriesOf(id).prefix;
            if (sameMark == byMark.end() && !isOurs) continue;
            // The number says nothing certain about the present shape, so no mark is changed here.
            // If it was given for another shape than theirs, the object is only noted.
            if (!areMembersUpToDate(id) || (!isNumberUpToDate(id) && !isOfItsMark(comparer, id))) {
                if (sameMark != byMark.end() && KnownShape(comparer, id) != shapes[sameMark->second.front()]) changed.push_back(id);
                continue;
            }
            const std::string shape = KnownShape(comparer, id);
            // Say A/3 here has the shape of their A/5: they are twins and should share one mark.
            // If their A/3 has another shape, and they have nothing like ours, the two clash.
            // Twins are tried first, as joining them frees the mark, too.
            const int equal = settings.compareNew && isOurs ? TheirsLike(comparer, id, shape) : 0;
            if (equal && numberedMark(equal) != numberedMark(id))
                twins[equal][shape].push_back(id);
            else if (sameMark != byMark.end() && IsAnother(comparer, id, shape, sameMark->second.front()))
                clashes[sameMark->second.front()][shape].push_back(id);
        }
        noteChangedByOthers(changed);
    }

    std::string KnownShape(Comparer_c& comparer, int id) {  // what its number was given for
        const SeriesName_s name = seriesOf(id);
        // The numbers of a series are turned round once, at the first question for it, and kept
        // for the later ones.
        const auto [entry, isNew] = known.try_emplace(name);
        if (const db_numbering_s* series = isNew ? findSeries(name) : nullptr)
            for (const auto& [key, number] : series->numbers)
                if (key.find(' ') == std::string::npos) entry->second[number] = key;
        const db_number_s& number = *positionOf(id);
        std::string& shape = entry->second[number.number];
        if (number.prefix != name.prefix) return shapeKey(comparer, id);
        // The series doesn't know the number, so the present shape has to do. It is remembered for
        // the number, and later objects with it get the same answer.
        if (shape.empty()) shape = shapeKey(comparer, id);
        return shape;
    }

    int TheirsLike(Comparer_c& comparer, int id, const std::string& shape) {  // 0: they have none
        const SeriesName_s name = seriesOf(id);
        // An equal key is the quick way. Otherwise the numbers of the others in this series are
        // gathered once and searched for one that is alike. This reads byMark and the marks as
        // they came, so it belongs before the first RemarkOthers.
        if (const auto equal = byShape.find({name, shape}); equal != byShape.end()) return equal->second;
        const auto [alike, isNew] = theirNumbers.try_emplace(name, settings, numberedMark);
        if (isNew)
            for (const int other : others)
                if (seriesOf(other) == name && positionOf(other)->prefix == name.prefix)
                    alike->second.Add(other, positionOf(other)->number);
        const int number = alike->second.Find(comparer, id, positionOf(id)->number, [](int) { return true; });
        return number ? byMark[{name.prefix, number}].front() : 0;
    }

    // Others may have given its mark to the shape that it has got since.
    bool IsAnother(Comparer_c& comparer, int id, const std::string& known, int theirs) {
        // All three must differ: what the number was given for, what the object is now, and the
        // direct comparison, which may find two alike whose keys are not equal.
        return known != shapes[theirs] && shapeKey(comparer, id) != shapes[theirs] && !comparer.AreAlike(theirs, id, numberedMark);
    }

    // One issued or locked object is enough, since the group shares its mark.
    bool IsHeld(const Ids_t& ids) const {
        return std::ranges::any_of(ids, [&](int id) { return issued.Has(id, *positionOf(id)) || lockOfMark(id); });
    }
    // The reference points into byMark, where RemarkOthers erases entries. Callers that renumber
    // take a copy first.
    const Ids_t& WithSameMark(int theirs) {
        const db_number_s& number = *positionOf(theirs);
        return byMark[{number.prefix, number.number}];
    }
    bool AreIssuedThere(const Ids_t& ids) const { return std::ranges::any_of(ids, &IsIssuedThere); }
    static bool IsIssuedThere(int id) { return model::came().marks[id].isIssued; }

    void JoinTwins(int theirs, const std::map<std::string, Ids_t>& ours) {
        const Ids_t& ids = ours.begin()->second;
        // Part may have brought them together already.
        if (numberedMark(ids.front()) == numberedMark(theirs)) return;
        const Ids_t same = WithSameMark(theirs), rivals = WithSameMark(ids.front());  // others may have given our mark to something else
        // The mark from here wins if it is issued or locked here, and if nothing is issued there
        // under either mark. With our A/3 printed and their A/5 not, theirs become A/3.
        if (IsHeld(ids) && !AreIssuedThere(same) && !AreIssuedThere(rivals)) {
            // What the others call by our mark has to leave it first. Done the other way round,
            // both would stand under one entry of byMark, and moving the rivals would drop the
            // entry for both.
            if (!rivals.empty()) RemarkOthers(rivals, Free(rivals.front()));
            RemarkOthers(same, *positionOf(ids.front()));
        } else {
            Remark(ids, *positionOf(theirs));
        }
    }

    void Part(int theirs, const std::map<std::string, Ids_t>& ours) {
        const Ids_t same = WithSameMark(theirs);
        const auto isHeld = [this](const auto& shape) { return IsHeld(shape.second); };
        if (std::ranges::any_of(ours, isHeld) && !AreIssuedThere(same)) {
            // The objects here keep the mark and theirs move. The twin's mark is taken if none of
            // the others has it, which saves a new number and the later joining.
            const auto twin = twins.find(theirs);  // has a mark of its own here, which is as good as a new one
            const int equal = twin == twins.end() ? 0 : twin->second.begin()->second.front();
            return RemarkOthers(same, equal && WithSameMark(equal).empty() ? *positionOf(equal) : Free(theirs));
        }
        // Different shapes that have met under one mark here must not move on together, so each
        // gets its own free number.
        for (const auto& [shape, ids] : ours) Remark(ids, Free(ids.front()));
    }

    // The workshop has something else under these, which is gone here, or has got another mark since.
    void LeaveIssuedMarks() {
        IssuedPieces_c pieces(db());
        // Collected first, because RemarkOthers changes byMark, which the loop walks through.
        std::vector<Ids_t> meant;
        const auto isCalledAsBefore = [](int id) { return model::came().reached->IsCalledAsBefore(id); };
        for (const auto& [mark, ids] : byMark)
            if (!ids.empty() && std::ranges::none_of(ids, isCalledAsBefore) && !AreIssuedThere(ids) && pieces.AreOthers(ids.front()))
                meant.push_back(ids);
        for (const Ids_t& ids : meant) RemarkOthers(ids, Free(ids.front()));
    }

    db_number_s Free(int id) { return {seriesOf(id).prefix, numbers.FreeNumber(id), 0, 0}; }

    void Remark(const Ids_t& ids, const db_number_s& number) {
        const std::string before = MarkText(ids.front());
        Ids_t known = ids;
        // Must come before the renumbering: IsMarkKnownToOthers compares the present number with
        // the agreed one. Those whose mark never left this model needn't be told in the next
        // packet.
        std::erase_if(known, [](int id) { return !IsMarkKnownToOthers(id); });
        reassignNumber(ids, number, true, settings);
        Tell(ids, before, known);
    }
    void RemarkOthers(const Ids_t& ids, const db_number_s& number) {
        // The text and the old number are read before reassignNumber replaces them. Afterwards
        // byMark is moved to the new mark, so that later steps of Settle see where these are now.
        const std::string before = MarkText(ids.front());
        const db_number_s old = *positionOf(ids.front());
        reassignNumber(ids, number, false, settings);
        noteNumbersOfOthers(ids);
        byMark.erase({old.prefix, old.number});
        std::ranges::copy(ids, std::back_inserter(byMark[{number.prefix, number.number}]));
        Tell(ids, before, ids);
    }
    static void Tell(const Ids_t& ids, const std::string& before, const Ids_t& toOthers) {
        tellRemarked({remarkedConflict(ids.front(), before)});
        note(remarkedBlock, toOthers);
    }
    bool IsAsItCame(int id) const {
        // The binary search needs ascending identifiers. They are, as SettleMarks fills the list
        // from a map ordered by them.
        return std::ranges::binary_search(others, id) && model::came().marks[id].number == positionOf(id)->number;
    }
    // With an agreed record its mark must still be the present one. Without one, the object must
    // not have been changed here since the last packet.
    static bool IsMarkKnownToOthers(int id) {  // one that was given since the last packet has never left this model
        const Agreed_s* const before = agreedOn(id);
        const db_number_s* const number = before ? numberOf(before->record.get()) : nullptr;
        return before ? number && number->prefix == positionOf(id)->prefix && number->number == positionOf(id)->number
                      : !changedHereAfter(id, stampOfBaseline());
    }

    const int kind;
    const numbering::Settings_s& settings;
    const Ids_t others;
    const Issued_c& issued;
    const std::shared_ptr<const StandardParts_c> standards = std::make_shared<StandardParts_c>();
    const std::function<void(int, int)> progress;
    // Its constructor takes settings, standards and progress. Members are built in the order of
    // their declaration, so it has to stay behind them.
    NumberRun_c numbers;  // gives free ones
    std::map<std::pair<std::string, int>, Ids_t> byMark;
    std::map<std::pair<SeriesName_s, std::string>, int> byShape;
    std::map<SeriesName_s, AlikeNumbers_c> theirNumbers;
    std::unordered_map<int, std::string> shapes;
    std::map<SeriesName_s, std::unordered_map<int, std::string>> known;
    Meetings_t twins, clashes;
};

}  // namespace

void NoteConfirmed(const Ids_t& ids) {
    // Before there is a baseline nothing is noted.
    if (stampOfBaseline() && !ids.empty()) note(confirmedBlock, ids);
}
bool HasConfirmed() { return !metaText(confirmedBlock).empty() || !IssuedSinceLastPacket().empty(); }

void WriteMarks(store::Store_c& packet, const Ids_t& changed) {
    // Besides the changed objects, those go along whose mark was confirmed or found fitting, and
    // those whose mark has been issued since the last packet, even if their rows are not in the
    // packet.
    std::set<int> concerned(changed.begin(), changed.end());
    // Each GUID ends with a line break, so the two blocks can be read as one. Those of objects
    // that are gone are skipped.
    std::istringstream confirmed(metaText(confirmedBlock) + metaText(fittingBlock));
    for (std::string guid; confirmed >> guid;)
        if (const store::Object_s* row = db().Find(store::Guid_s::Parse(guid))) concerned.insert(row->id);
    const std::set<IssuedMark_t> issuedSince = IssuedSinceLastPacket();
    for (const int kind : {PARTS, BARS, ASSEMBLIES})
        for (const int id : issuedSince.empty() ? Ids_t() : objectsOfKind(kind))
            if (issuedSince.contains({kind, numberedMark(id)})) concerned.insert(id);
    NoteIssuedInPacket();
    // Both sides make these keys under the same settings, whatever they number with, so that
    // SettleMarks can compare them.
    const numbering::Settings_s& settings = everythingCounts();
    Comparer_c comparer(settings);
    const Issued_c issued(db());
    std::string text;
    std::unordered_set<int> outdated;
    for (const int id : concerned) {
        const db_number_s* const number = positionOf(id);
        if (!number || !number->number) continue;
        // One line for each object: GUID, number, shape and 1 if it is issued here. A number that
        // is out of date, or whose members are, would promise a shape that it wasn't given for; it
        // goes to outdated, and its mark is told as one without an object.
        if (isNumberUpToDate(id) && areMembersUpToDate(id))
            text += db().Find(id)->guid.Text() + " " + std::to_string(number->number) + " " + shapeKey(comparer, id) +
                    (issued.Has(id, *number) ? " 1\n" : " 0\n");
        else
            outdated.insert(id);
    }
    packet.SetExtra(marksBlock, text);
    // The first line is the basis, then each line has kind, start, number, shape and prefix. The
    // prefix stands last because it may be empty or contain blanks; learnGivenNumbers reads it as
    // the rest of the line.
    std::string given = Basis_s::Stored().Text() + "\n";
    for (const auto& [series, number, shape] : numbersWithoutObject(db(), outdated))
        given += std::to_string(series.kind) + " " + std::to_string(series.start) + " " + std::to_string(number) + " " +
                 (shape.empty() ? unknownShape : shape) + " " + series.prefix + "\n";
    packet.SetExtra(givenBlock, given);
    packet.SetExtra(remarkedBlock, metaText(remarkedBlock));
    packet.SetExtra(issuedBlock, textOfIssued(IssuedPieces_c(db()).Left(outdated)));
}

namespace {

void learnGivenNumbers(const store::Store_c& packet) {
    std::istringstream lines(packet.Extra(givenBlock));
    std::getline(lines, came().basis);
    std::vector<KnownNumber_s>& given = came().given;
    // A later packet replaces these numbers, while the issued pieces in NoteMarks add up.
    given.clear();
    for (KnownNumber_s one; lines >> one.series.kind >> one.series.start >> one.number >> one.shape;) {
        // Drops the one blank before the prefix, which would else become a part of it.
        lines.ignore();
        std::getline(lines, one.series.prefix);
        if (one.shape == unknownShape) one.shape.clear();
        if (one.series.kind >= PARTS && one.series.kind <= BARS && one.number > 0) given.push_back(one);
    }
    learnNumbers(given, came().basis == Basis_s::Stored().Text());
}

}  // namespace

std::unordered_set<int> NoteMarks(const store::Store_c& packet, const Transfer_s& t, const std::map<int, std::string>& before) {
    came().writer = WriterOfPacket();
    learnGivenNumbers(packet);
    for (const auto& [mark, pieces] : issuedIn(packet.Extra(issuedBlock))) came().issued[mark].insert(pieces.begin(), pieces.end());
    // Finds the object here for a GUID of the packet. If the packet has its row, the transfer
    // knows the identifier; if not, the object is looked up in this model. 0 means that there is
    // none, or none that can have a number.
    const auto here = [&](const std::string& guid) {
        const store::Guid_s name = store::Guid_s::Parse(guid);
        const store::Object_s* const row = packet.Find(name);
        const store::Object_s* const unchanged = row ? nullptr : db().Find(name);  // only its mark was confirmed
        const auto found = row ? t.ids.find(row->id) : t.ids.end();
        const int id = unchanged ? unchanged->id : found != t.ids.end() ? found->second : 0;
        return positionOf(id) ? id : 0;
    };
    std::istringstream marks(packet.Extra(marksBlock)), remarked(packet.Extra(remarkedBlock));
    Mark_s mark;
    std::unordered_set<int> numbered;
    // Ends at the first line that doesn't fit the pattern. Objects that aren't here are skipped,
    // and a later packet replaces what an earlier one said of the same object.
    for (std::string guid; marks >> guid >> mark.number >> mark.shape >> mark.isIssued;)
        if (const int id = here(guid)) {
            came().marks[id] = mark;
            numbered.insert(id);
        }
    const auto shown = [](int id, const std::string& mark) {
        // The last slash separates the number, since the prefix may contain some itself: "A/B/12"
        // is number 12 with the prefix "A/B".
        const size_t slash = mark.rfind('/');
        return markText(numberingKindOf(id), {mark.substr(0, slash), std::atoi(mark.c_str() + slash + 1), 0, 0}, id);
    };
    std::set<std::string> told;  // equal parts share a mark
    for (std::string guid; remarked >> guid;) {
        const int id = here(guid);
        const auto known = before.find(id);
        // Nothing to tell if the object is unknown, had no number before, which ends in "/0", or
        // has its mark still.
        if (!id || known == before.end() || known->second == numberedMark(id) || known->second.ends_with("/0")) continue;
        if (told.insert(known->second).second) came().remarked.push_back(remarkedConflict(id, shown(id, known->second)));
    }
    return numbered;
}

void AwaitMarksOfOthers() {
    // One listener serves all packets of a read-in, so that former numbers mean those before the
    // first one.
    if (!came().reached) came().reached = std::make_unique<Reached_c>();
    // Copies only the Marks_s part, for ForgetMarksOfPacket to put back.
    came().before = came();
}
void ForgetMarksOfPacket() {
    static_cast<Marks_s&>(came()) = std::exchange(came().before, {});
    // No earlier packet has come through, so the listener goes as well.
    if (!came().areSome) came() = {};
}
void EndRemarked() {
    const store::UnloggedScope_c apart(db().Journal());
    // What the blocks hold has been sent, and the next packet must not repeat it.
    for (const char* block : {remarkedBlock, confirmedBlock, fittingBlock}) db().SetMeta(block, std::nullopt);
    NoteIssuedSent();
}

namespace {

void numberAsTheyAre(const Ids_t& objects, const numbering::Settings_s& settings) {
    const std::function<void(int, int)> progress;
    NumberRun_c run(settings, std::make_shared<StandardParts_c>(), progress, {});
    // Has to be set before Number runs.
    run.keepsNumbersOfOthers = true;
    run.Number(objects);
    run.Write();
}

// A part that one has drilled, and the other one has given back its shape, is what its mark was given for, though nobody has numbered it.
// Answers all that fit. Whoever has changed them does not know it: he may have numbered them in between, when they had another shape.
Ids_t addWhatFitsItsMark(int kind, const numbering::Settings_s& settings, Ids_t& objects) {
    Comparer_c comparer(settings);
    Ids_t fitting;
    const std::unordered_set<int> known(objects.begin(), objects.end());
    for (const int id : came().reached ? came().reached->Numbered(kind) : std::set<int>()) {
        const db_number_s& number = *positionOf(id);
        if (!number.number || known.contains(id) || !areMembersUpToDate(id)) continue;
        // An object that is up to date needs no numbering and is only answered. One that isn't,
        // but fits its mark, is added to objects as well, which the caller numbers afterwards.
        if (isNumberUpToDate(id)) {
            fitting.push_back(id);
            continue;
        }
        if (!isOfItsMark(comparer, id)) continue;
        objects.push_back(id);
        fitting.push_back(id);
    }
    return fitting;
}

// Up to date, and later objects of its shape get its number.
bool isKnownByItsShape(Comparer_c& comparer, int id) { return isNumberUpToDate(id) && isOfItsMark(comparer, id); }

// It was numbered here for a shape that the others' changes have taken away again: they have the mark of the one that it has now.
bool takeBackMark(int id, int theirs, const Issued_c& issued, const numbering::Settings_s& settings) {
    const db_number_s now = *positionOf(id);
    // An issued or locked mark isn't given up. The caller then counts the object as something else
    // than what has come.
    if (!now.number || isNumberUpToDate(id) || issued.Has(id, now) || lockOfMark(id)) return false;
    const std::string before = MarkText(id);
    reassignNumber({id}, {seriesOf(id).prefix, theirs, 0, 0}, false, settings);
    noteNumbersOfOthers({id});
    tellRemarked({remarkedConflict(id, before)});
    return true;
}

// Somebody has numbered under other settings, which hold for all. Where no mark would change by them, there is nothing left to do here.
void followSettingsOfOthers(const numbering::Settings_s& settings, const std::array<Ids_t, 3>& theirs) {
    Ids_t numbered, confirmed;
    for (const int kind : {PARTS, BARS, ASSEMBLIES}) {
        // Parts that the others have numbered but that look out of date here; their marks are
        // noted as confirmed before the run looks at them.
        std::ranges::copy_if(theirs[size_t(kind)], std::back_inserter(confirmed),
                             [](int id) { return !isNumberUpToDate(id) || !areMembersUpToDate(id); });
        std::ranges::copy(theirs[size_t(kind)], std::back_inserter(numbered));
        std::ranges::copy_if(objectsOfKind(kind), std::back_inserter(numbered), isNumberUpToDate);
    }
    // An object of theirs that is up to date here comes from both lists.
    std::ranges::sort(numbered);
    numbered.erase(std::ranges::unique(numbered).begin(), numbered.end());
    if (numbered.empty()) return;
    noteNumbersOfOthers(confirmed);
    const std::function<void(int, int)> progress;
    NumberRun_c run(settings, std::make_shared<StandardParts_c>(), progress, {});
    run.keepsNumbersOfOthers = true;
    // Either every mark holds under the new settings, or nothing is written and the next numbering
    // decides.
    if (run.Number(numbered) && run.AreAllKept()) run.Write();
}

// What a connection has made goes back to what all had agreed on, with the mark of then, and is made again. Where it is what was numbered
// here, it has that mark again; else nobody has looked at it yet.
void keepMarksGivenHere() {
    if (!came().reached) return;
    Ids_t open;
    // Walks through a copy: Update calls the listener, which may add entries to the map.
    for (const auto& [id, before] : Numbers_t(came().reached->NumbersBefore())) {
        const db_number_s* const now = positionOf(id);
        if (!now || !before.number || (now->number == before.number && now->prefix == before.prefix)) continue;
        // Its former mark can't be vouched for, so it is left to the next numbering.
        if (!isNumberUpToDate(id)) {
            open.push_back(id);
            continue;
        }
        // numberOf gives a const pointer, but the clone belongs to nobody else yet, so writing
        // through it changes no stored record.
        const std::shared_ptr<store::Record_s> record = db().Find(id)->record->Clone();
        const_cast<db_number_s&>(*numberOf(record.get())) = before;
        db().Update(*record);
    }
    noteNumbersOfOthers(open);
}

// The same things were numbered here and there, with other marks. Those that only prints or NC files from here show stay, and so do those
// that would meet them, unless others have issued something else under these. All others learn them with the next packet.
void keepIssuedMarks(const Issued_c& issued, const numbering::Settings_s& settings, Ids_t& theirs) {
    // Must give the same text as numberedMark, with which it is compared.
    const auto textOf = [](const db_number_s& number) { return number.prefix + '/' + std::to_string(number.number); };
    Comparer_c comparer(settings);
    std::set<std::string> issuedThere, kept;
    std::map<int, db_number_s> open;
    for (const int id : theirs) {
        if (came().marks[id].isIssued) issuedThere.insert(numberedMark(id));
        const db_number_s* const former = came().reached->FormerMark(comparer, id);
        if (former && textOf(*former) != numberedMark(id)) open.emplace(id, *former);
    }
    // Where the others have issued the present mark or the former one, theirs holds. Locked marks
    // don't move either.
    std::erase_if(open, [&](const auto& one) {
        return issuedThere.contains(numberedMark(one.first)) || issuedThere.contains(textOf(one.second)) || lockOfMark(one.first);
    });
    if (!open.empty()) {
        IssuedPieces_c pieces(db());
        pieces.Learn(came().issued);
        std::erase_if(open, [&pieces](const auto& one) { return pieces.MeantAnotherElsewhere(one.first, one.second); });
    }
    std::map<std::string, Ids_t> back;
    // Repeats until a pass moves nothing, as each mark that is kept may push out another. If a was
    // A/3, is issued here and came as A/4, it goes back to A/3. If b was A/7 and came as A/3, it
    // would meet a, so it returns to A/7, and whatever came as A/7 is next.
    for (bool areMore = true; areMore;)
        areMore = std::erase_if(open, [&](const auto& one) {
                      const auto& [id, former] = one;
                      const std::string mark = textOf(former);
                      if (!issued.Has(id, former) && !kept.contains(mark) && !kept.contains(numberedMark(id))) return false;
                      kept.insert(mark);
                      back[mark].push_back(id);
                      return true;
                  }) != 0;
    std::unordered_set<int> own;
    for (const auto& [mark, ids] : back) {
        reassignNumber(ids, *came().reached->FormerMark(comparer, ids.front()), false, settings);
        note(remarkedBlock, ids);
        own.insert(ids.begin(), ids.end());
    }
    // They have marks from here again, and Settling_c must not take them for marks of the others.
    std::erase_if(theirs, [&own](int id) { return own.contains(id); });
}

// Prints and NC files from here have marks that others have given at the same time, and issued, too: theirs hold.
void tellIssuedMarks(const Issued_c& issued) {
    std::set<std::string> theirs;
    for (const auto& [id, mark] : came().marks)
        if (isNumberUpToDate(id)) theirs.insert(MarkText(id));
    std::vector<Conflict_s> conflicts;
    for (const auto& [id, before] : came().reached->NumbersBefore()) {
        // Marks that came with earlier packets are not of this workshop's making, so just those
        // numbered here since the last packet are looked at.
        const db_number_s* const now = came().reached->WasNumberedHere(id) ? positionOf(id) : nullptr;
        if (!now || !before.number || (now->prefix == before.prefix && now->number == before.number)) continue;
        const std::string mark = markText(numberingKindOf(id), before, id);
        const bool isToBeNumbered = !isNumberUpToDate(id);  // and may get its mark again, if that is free
        // An object still to be numbered is told only if its old mark is taken by one of theirs.
        // What tellRemarked has told already isn't told again.
        if (!issued.Has(id, before) || (isToBeNumbered && !theirs.contains(mark)) || came().told.contains(mark)) continue;
        conflicts.push_back(remarkedConflict(id, mark));
        // Its present mark isn't final, so none is shown.
        if (isToBeNumbered) conflicts.back().fields.front().theirs.clear();
    }
    tellRemarked(conflicts);
}

// A later packet may have brought the mark back that it has had here all along.
void tellRemarkedByOthers() {
    // Compares with the mark from before the whole read-in, not from before one packet. Conflicts
    // that have come to nothing are removed, the others get their texts anew.
    std::erase_if(came().remarked, [](Conflict_s& one) {
        const store::Object_s* const row = db().Find(store::Guid_s::Parse(one.guid));
        const auto known = row ? came().reached->NumbersBefore().find(row->id) : came().reached->NumbersBefore().end();
        if (known == came().reached->NumbersBefore().end() || !known->second.number) return true;
        one = remarkedConflict(row->id, markText(numberingKindOf(row->id), known->second, row->id));
        return one.fields.front().ours == one.fields.front().theirs;
    });
    tellRemarked(came().remarked);
}

// What they call differently has its mark from here again, or a third one.
void correctRemarkedByOthers() {
    for (const Conflict_s& one : came().remarked) {
        const store::Object_s* const row = db().Find(store::Guid_s::Parse(one.guid));
        const std::string& told = one.fields.front().theirs;
        // The mark told earlier is now the former one. Needed only if settling has moved the
        // object after tellRemarkedByOthers spoke.
        if (row && !told.empty() && MarkText(row->id) != told) tellRemarked({remarkedConflict(row->id, told)});
    }
}

// Two workshops have different things under one mark, or one of them has what is gone: whoever keeps the mark must know.
void tellIssuedForOthers() {
    std::set<int> concerned;
    for (const int kind : {PARTS, BARS, ASSEMBLIES}) {
        // What the read-in has reached, and what bears a mark that the others have issued for
        // something else, even if it is untouched.
        concerned.merge(came().reached->Numbered(kind));
        for (const int id : came().issued.empty() ? Ids_t() : objectsOfKind(kind))
            if (came().issued.contains({kind, numberedMark(id)})) concerned.insert(id);
    }
    std::erase_if(concerned, [](int id) { return !isNumberUpToDate(id) || !areMembersUpToDate(id); });
    IssuedPieces_c pieces(db());
    pieces.Learn(came().issued);
    auto& [here, elsewhere] = perModel<IssuedForOthers_s>();
    // Three cases: nothing else was meant by the mark here, so the other workshop is concerned;
    // the object was called so before, and is noted as kept; or the mark has come to it now, and
    // what was issued here shows something else.
    for (const int id : pieces.TakeOthers({concerned.begin(), concerned.end()}))
        if (!pieces.MeantAnotherHere(id))
            elsewhere.emplace(MarkText(id), pieces.TextOf(id));
        else if (came().reached->IsCalledAsBefore(id))
            noteKeptByOthers({id});
        else
            here.emplace(MarkText(id), pieces.TextOf(id));
    pieces.Store();
}

}  // namespace

void SettleMarks(const numbering::Settings_s& wanted, bool isNextToCome) {
    // Tells ForgetMarksOfPacket that there is something to keep if the next packet fails.
    came().areSome = came().reached != nullptr;
    if (isNextToCome || !came().areSome) return;
    const numbering::Settings_s settings = SettingsOfSharing(wanted);
    const int mark = db().Journal().Mark();
    // Comes before the comparison with the marks, which needs the numbers that were given here
    // back in their places.
    keepMarksGivenHere();
    tellRemarkedByOthers();

    // What has been changed here as well is no longer what its mark was given for.
    const Issued_c issued(db());
    std::array<Ids_t, 3> sure;
    std::vector<KnownNumber_s> changedToo;
    const numbering::Settings_s& all = everythingCounts();
    {
        Comparer_c comparer(all);
        std::unordered_set<int> others;
        const auto isAnother = [&others](int member) { return others.contains(member); };  // though its mark may read the same
        // Parts and bars come before assemblies, so that their members are judged already: an
        // assembly with a member in others isn't what its mark was given for either. The kinds
        // serve as indexes into the three lists.
        for (const int kind : {PARTS, BARS, ASSEMBLIES})
            for (const auto& [id, mark] : came().marks) {
                if (numberingKindOf(id) != kind) continue;
                const bool isAsThere = shapeKey(comparer, id) == mark.shape && std::ranges::none_of(membersOf(id), isAnother) &&
                                       std::ranges::none_of(membersBelow(id), isAnother);
                if (isAsThere && (positionOf(id)->number == mark.number || takeBackMark(id, mark.number, issued, settings)))
                    sure[size_t(kind)].push_back(id);
                else
                    others.insert(id);
                // Changed here, too, but still under the number that the others gave for the shape
                // that came. LeaveMarksOf looks later for objects here that share this mark.
                if (others.contains(id) && positionOf(id)->number == mark.number)
                    changedToo.push_back({{kind, positionOf(id)->prefix}, mark.number, mark.shape});
            }
    }
    // Under other settings the next numbering looks at every mark, unless all hold under them, too.
    const Basis_s basis(settings);
    if (basis != Basis_s::Stored() && basis.Text() == came().basis) followSettingsOfOthers(settings, sure);
    // Asked again, since following the others' settings may have changed the stored basis.
    const bool isComparable = basis == Basis_s::Stored();
    for (const int kind : {PARTS, BARS, ASSEMBLIES}) {
        Ids_t others = sure[size_t(kind)];
        if (!isComparable) break;
        std::erase_if(others, [](int id) { return !areMembersUpToDate(id); });
        // Has to come before Settle: it takes out of the list what returns to its mark from here.
        keepIssuedMarks(issued, settings, others);
        if (!others.empty()) Settling_c(kind, settings, others, issued).Settle();
        // These shapes were made under the writer's settings, so they can be compared only if
        // those are the ones used here. The shapes in changedToo come from everythingCounts and
        // are compared under that.
        if (!settings.useOldNumbers && came().basis == basis.Text())
            Settling_c(kind, settings, sure[size_t(kind)], issued).LeaveMarksOf(came().given, settings);
        Settling_c(kind, settings, sure[size_t(kind)], issued).LeaveMarksOf(changedToo, all);
        // Adds to others as well, which therefore may be empty before and have objects to number
        // after it.
        if (const Ids_t fitting = addWhatFitsItsMark(kind, settings, others); !fitting.empty()) note(fittingBlock, fitting);
        if (others.empty()) continue;
        Comparer_c comparer(settings);
        Ids_t confirmed;  // others have changed their bolts or cuts, and numbered them again: the rows themselves haven't come
        std::ranges::copy_if(others, std::back_inserter(confirmed), [&comparer](int id) { return !isKnownByItsShape(comparer, id); });
        // Noted before the run, which keeps the numbers of others.
        noteNumbersOfOthers(confirmed);
        noteRemarkedByOthers(came().reached->NumbersBefore());
        numberAsTheyAre(others, settings);
    }
    learnNumbers(came().given, came().basis == basis.Text());  // those that were left, too
    // From here on the final marks are compared with the former ones, so these steps follow the
    // loop. They all read came() and have to precede its clearing.
    noteKeptByOthers(came().reached->ChangedUnderMark(settings));
    tellIssuedForOthers();
    correctRemarkedByOthers();
    tellIssuedMarks(issued);
    NoteOtherMarks(OtherMarks(came().reached->NumbersBefore()));
    // Also ends the listener, before the changes are committed.
    came() = {};
    Model_i::Get()->CommitChanges();
    store::KeepOwnSteps(db(), mark, {});  // nobody may undo what all others have
    db().Journal().Release(mark);
}

// Hands them out once: the next call gets an empty one.
IssuedForOthers_s TakeMarksIssuedForOthers() { return std::exchange(perModel<IssuedForOthers_s>(), {}); }

void ConfirmMarks(const numbering::Settings_s& wanted) {
    const numbering::Settings_s settings = SettingsOfSharing(wanted);
    // Without a baseline there is nobody to agree with, and under another basis the shapes in the
    // series don't compare.
    if (!stampOfBaseline() || Basis_s(settings) != Basis_s::Stored()) return;
    // Taken once before the loop, so that what the numbering below writes isn't counted as a
    // change.
    const std::set<int> changed = changedHere();
    for (const int kind : {PARTS, BARS, ASSEMBLIES}) {
        Comparer_c comparer(settings);
        Ids_t fitting;
        std::ranges::copy_if(numberedAround(changed, kind), std::back_inserter(fitting),
                             [&](int id) { return !isNumberUpToDate(id) && areMembersUpToDate(id) && isOfItsMark(comparer, id); });
        if (fitting.empty()) continue;
        note(fittingBlock, fitting);
        numberAsTheyAre(fitting, settings);
    }
}

}  // namespace model

/*
 * Tells a user what has changed in the model, in one list with one entry for each object. Changes
 * come in through TellNews, also from CommitsAreNews_c after a commit, and are kept per model by
 * GUID with the state before the first of them. TakeNews empties that store and lets Collector_c
 * compare those states with the present rows, so what has been undone since is not told.
 * ChangesSoFar_c gathers states of its own and uses the same collector. The collector's steps
 * build on each other, so their order counts.
 */
#include "corpa/model/news.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/events.h"
#include "corpa/model/kept_marks.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/other_marks.h"
#include "corpa/model/rows.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/state.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_values.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

struct Known_s {
    // Stays that of the first change, however many follow, so that news spans all of them.
    std::shared_ptr<store::Object_s> before;  // null: it is new
    std::vector<std::string> writers;         // who has made it, or all who have changed it
    std::string last;
    // True as long as each change noticed so far was mere dragging. Such objects are counted, not
    // listed, except for grids.
    bool isOnlyDragged = false;
    std::optional<Conflict_s> asDeleted{};

    std::string Writers() const {
        std::string text;
        for (const std::string& one : writers) text += (text.empty() ? "" : ", ") + one;
        return text;
    }
};
using All_t = std::map<std::string, Known_s>;  // by GUID
All_t& all() { return perModel<All_t>(); }

// Points, assemblies and planes are not told as made or deleted themselves. What has a father goes
// with that.
bool isSeen(const store::Object_s& row) {  // by itself; pieces go with their connection
    const bool isForOthers = row.type == DB_POINT || row.type == DB_ASSEMBLY || row.type == DB_PLANE;
    return !row.father && !isForOthers &&
           (row.type == DB_PHASE || row.type == DB_LOT || row.type == DB_RASTER ||
            (recordOf<db_object_s>(&row) && Model_i::Get()->KindHasPhase(row.type)));
}

// Users know an opening or a cut by the part that has it.
const store::Object_s* partCutBy(const store::Object_s& cut) {
    // A part has the same kind of record as a body that cuts one, so the type must be asked first.
    // The answer is null for what cuts nothing, for pieces of a connection and when the part is
    // gone.
    const auto* const body = cut.type == DB_PART ? nullptr : recordOf<db_part_s>(&cut);
    const auto* const plane = recordOf<db_cut_s>(&cut);
    const auto* const chamfer = recordOf<db_chamfer_s>(&cut);
    const int part = cut.father ? 0 : body ? body->part : plane ? plane->part : chamfer ? chamfer->part : 0;
    return part ? db().Find(part) : nullptr;
}

// Pieces of a connection go with that, but for what a user has changed on them.
std::set<std::string> ownFieldsOf(const store::Object_s& before, const store::Object_s& now) {
    // Both states are asked, as a value that a user has taken back is found only in the earlier
    // one.
    std::set<std::string> own = objects::OwnFields(before.attributes.get());
    own.merge(objects::OwnFields(now.attributes.get()));
    return own;
}

std::string nameOf(int id) {
    const store::Object_s* const row = db().Find(id);
    const auto* const lot = recordOf<db_lot_c_tag>(row);
    return lot ? std::to_string(lot->number) : row ? row->guid.Text() : std::string();
}

// Users know an assembly by its main part. Where it is new in a lot, or has another mark than on their drawings, they are told.
Conflict_s changeOf(const store::Object_s& before, const store::Object_s& now) {
    const auto isShown = [](const std::string& field) { return !field.starts_with("__"); };
    const auto *const then = recordOf<db_assembly_s>(&before), *const assembly = recordOf<db_assembly_s>(&now);
    const store::Object_s* const main = assembly ? db().Find(assembly->mainObject) : nullptr;
    // The change of an assembly goes under the GUID of its main part, so it joins what else is
    // told of that part, and of its record only the lot is compared. Without a main part the
    // records are compared field by field.
    Conflict_s change = main ? LostConflict(Conflict_s::Changed, *main) : ReplacedConflict(db(), before, nameOf, now, nameOf, isShown);
    if (main && then && then->lot != assembly->lot) change.fields.push_back({"lot", nameOf(then->lot), nameOf(assembly->lot)});
    // Told only when parts are missing now and the list of them is another than before.
    if (const std::string gone = objects::WhichAreDeleted(now); !gone.empty() && gone != objects::WhichAreDeleted(before))
        change.fields.push_back({"parts", {}, {}});  // a user has deleted some of a connection
    const db_number_s *const old = numberOf(before.record.get()), *const fresh = numberOf(now.record.get());
    // Without a number on both sides there is no mark to compare: a first numbering is no change
    // of mark.
    if (!old || !fresh || !old->number || !fresh->number) return change;
    const int kind = numberingKindOf(now.id);
    if (const std::string mark = markText(kind, *old, now.id), other = markText(kind, *fresh, now.id); mark != other)
        change.fields.push_back({"mark", mark, other});
    return change;
}

// Each Add method goes through `noticed` and adds to the same `news`. AddCut asks which parts are
// already told, so it has to come after AddChanged. `noticed` is held by reference and must
// outlive the collector.
class Collector_c {
public:
    explicit Collector_c(const All_t& noticed) : noticed(noticed) {}

    void AddMade() {
        for (const auto& [guid, known] : noticed) {
            const store::Object_s* const now = known.before ? nullptr : rowOf(guid);
            // What was made and is gone again is not told at all.
            if (!now || !isSeen(*now)) continue;
            // Once the list is full, objects are only counted, so the totals go on beyond it.
            if (isFull())
                ++news.made;
            else
                add(LostConflict(Conflict_s::Made, *now), known.Writers(), news.made);
        }
    }

    void AddChanged() {
        std::vector<std::pair<const store::Object_s*, const Known_s*>> changed;
        for (const auto& [guid, known] : noticed)
            if (const auto* const now = known.before ? rowOf(guid) : nullptr;
                now && (!now->father || !ownFieldsOf(*known.before, *now).empty()))
                changed.emplace_back(now, &known);
        // Grids go first, so that the limit of the list reaches them last; apart from that the
        // order stays.
        std::ranges::stable_partition(changed, [](const auto& one) { return one.first->type == DB_RASTER; });
        std::set<std::string> dragged;
        for (const auto& [now, known] : changed) addChange(*now, *known, dragged);
        // Counted only after the loop: an object that was dragged but is also in the list for
        // another reason must not count twice.
        news.dragged = int(std::ranges::count_if(dragged, [this](const std::string& guid) { return !places.contains(guid); }));
    }

    void AddProject() {  // what stands in title blocks, and the settings of numbering
        for (const auto& [guid, known] : noticed) {
            const store::Object_s* const now = rowOf(guid);
            if (!now || now->type != DB_PROJECT) continue;
            store::Object_s before = known.before ? *known.before : *now;
            // A new project is compared with a blank one without attributes, so what is filled in
            // shows up as changed.
            if (!known.before) {
                before.record = now->record->Blank().Clone();
                before.attributes.reset();
            }
            Conflict_s project = changeOf(before, *now);
            project.what = Conflict_s::Changed;
            Conflict_s rules{Conflict_s::Changed,
                             guid + numberingRules,
                             "Numbering settings",
                             {},
                             OtherRules(before.attributes.get(), now->attributes.get())};
            for (Conflict_s* const one : {&project, &rules})
                if (!one->fields.empty()) add(std::move(*one), known.Writers(), news.changed);
        }
    }

    void AddCut() {  // parts with other openings and cuts
        for (const auto& [guid, known] : noticed) {
            const store::Object_s* const now = rowOf(guid);
            // For a cut that has been deleted, the part is known only from the earlier state.
            const store::Object_s* const part = now ? partCutBy(*now) : known.before ? partCutBy(*known.before) : nullptr;
            if (!part || known.isOnlyDragged || isFull()) continue;
            const auto itself = noticed.find(part->guid.Text());
            const bool isPartNew = itself != noticed.end() && !itself->second.before;
            // When a part is moved, its cuts change with it. If the part is told already, a cut
            // that was there before and still is adds nothing. A new or deleted one still adds
            // "contour" to the entry of the part.
            const bool isMovedWithIt = now && known.before && places.contains(part->guid.Text());
            if (isPartNew || isMovedWithIt) continue;
            Conflict_s one = LostConflict(Conflict_s::Changed, *part);
            one.fields.push_back({"contour", {}, {}});
            add(std::move(one), known.Writers(), news.changed);
        }
    }

    void AddDeleted() {
        for (const auto& [guid, known] : noticed) {
            if (!known.before || rowOf(guid) || !isSeen(*known.before)) continue;
            if (isFull()) {
                ++news.deleted;
                continue;
            }
            // What was noted when the object went is preferred, as it may know more than can be
            // found out now that the object is gone.
            Conflict_s one = known.asDeleted.value_or(LostConflict(Conflict_s::Deleted, *known.before));
            one.what = Conflict_s::Deleted;
            // Only the last writer is named, not all who had changed the object before.
            add(std::move(one), known.last, news.deleted);
        }
    }

    News_s news;

private:
    static const store::Object_s* rowOf(const std::string& guid) { return db().Find(store::Guid_s::Parse(guid)); }

    bool isFull() const {
        constexpr size_t most = 1000;
        return news.all.size() >= most;
    }

    void add(Conflict_s one, const std::string& writer, int& count) {
        one.writer = writer;
        // A GUID that is already listed only gets further fields: its writer stays and `count`
        // does not rise. So a part with a new mark and a new cut is one entry.
        const auto [place, isNew] = places.try_emplace(one.guid, news.all.size());
        if (!isNew) {
            std::ranges::move(one.fields, std::back_inserter(news.all[place->second].fields));
            return;
        }
        ++count;
        news.all.push_back(std::move(one));
    }

    void addChange(const store::Object_s& now, const Known_s& known, std::set<std::string>& dragged) {
        const auto *const then = recordOf<db_point_s>(known.before.get()), *const point = recordOf<db_point_s>(&now);
        // A point that has not moved is passed over here.
        if (then && point && geometry::Distance(then->p, point->p) == 0) return;  // its phase is that of the part
        // Objects that were only dragged go on even when the list is full, as most of them take no
        // place in it.
        if (isFull() && !known.isOnlyDragged) {
            news.changed += isSeen(now);
            return;
        }
        Conflict_s one = changeOf(*known.before, now);
        const std::set<std::string> own = now.father ? ownFieldsOf(*known.before, now) : std::set<std::string>();
        // Of a piece only the fields that a user has set himself are told, as the rest comes from
        // its connection.
        if (now.father) std::erase_if(one.fields, [&own](const Conflict_s::Field_s& field) { return !own.contains(field.name); });
        // May be another object than `now`: changeOf answers with the main part for an assembly.
        const store::Object_s* const told = rowOf(one.guid);  // the part of a point
        if (!told || !(now.father || isSeen(*told)) || one.fields.empty()) return;
        one.what = Conflict_s::Changed;
        if (known.isOnlyDragged && told->type != DB_RASTER)
            dragged.insert(one.guid);
        else
            add(std::move(one), known.Writers(), news.changed);
    }

    const All_t& noticed;
    // Places in `news.all`, which only grows, so they stay valid.
    std::map<std::string, size_t> places;  // of those told, by their GUID
};

// A mark that several lists have stays in the first of them: those issued here, then those kept by
// others, then those issued elsewhere. The first list is keyed by mark and has to be whole until
// both others have been compared with it.
void takeMarks(News_s& news) {  // each is told once
    auto [here, elsewhere] = TakeMarksIssuedForOthers();
    news.keptMarks = TakeMarksKeptByOthers();
    std::erase_if(news.keptMarks, [&here](const std::string& mark) { return here.contains(mark); });
    std::erase_if(elsewhere, [&](const auto& one) { return here.contains(one.first) || std::ranges::count(news.keptMarks, one.first); });
    std::ranges::copy(here | std::views::values, std::back_inserter(news.issuedMarks));
    std::ranges::copy(elsewhere | std::views::values, std::back_inserter(news.issuedElsewhere));
}

}  // namespace

void TellNews(Noticed_s noticed, const std::string& writer) {
    for (const store::Guid_s& guid : noticed.made)
        if (const store::Object_s* const row = db().Find(guid); row && (isSeen(*row) || partCutBy(*row) || row->type == DB_PROJECT))
            all()[guid.Text()] = {nullptr, {writer}, writer};
    for (store::Object_s& before : noticed.before) {
        const std::string guid = before.guid.Text();
        // An object that is already known keeps its first state, and one that was made in the
        // meantime stays new.
        const auto [known, isNew] = all().try_emplace(guid);
        Known_s& its = known->second;
        const bool isDragged = noticed.dragged.contains(guid);
        if (isNew) its.before = std::make_shared<store::Object_s>(std::move(before));
        // Who has only dragged is no longer named once another change comes. A drags, B edits, C
        // drags: the writers are A, then B, and remain B, while `last` is C.
        if (its.isOnlyDragged) its.writers.clear();
        // Reads isOnlyDragged as it was before this change, so that may be set only at the end.
        if (isNew || its.isOnlyDragged || (its.before && !isDragged && !std::ranges::count(its.writers, writer)))
            its.writers.push_back(writer);
        its.last = writer;
        if (const auto going = noticed.going.find(guid); going != noticed.going.end()) its.asDeleted = going->second;
        its.isOnlyDragged = (isNew || its.isOnlyDragged) && isDragged;
    }
}

CommitsAreNews_c::CommitsAreNews_c(std::string writer) : writer(std::move(writer)) {
    // News that has not been taken by now is dropped; the object has to live for as long as
    // commits are to be noticed.
    all().clear();
    db().AddListener(this);
}
CommitsAreNews_c::~CommitsAreNews_c() { db().RemoveListener(this); }

void CommitsAreNews_c::OnCommit(std::span<const store::Change_s> changes, store::Reason_e reason) {
    if (reason == store::Reason_e::Rollback) return;  // of a trial within the step
    Noticed_s noticed;
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL) continue;
        if (change.before) {
            noticed.before.push_back(*change.before);
            // The present row is looked up by GUID later, so the earlier state must go under the
            // one that holds now, or the object would pass for deleted.
            if (change.after) noticed.before.back().guid = change.after->guid;  // which may be that of the other model now
        } else {
            noticed.made.push_back(change.after->guid);
        }
    }
    TellNews(std::move(noticed), writer);
}

ChangesSoFar_c::ChangesSoFar_c() { db().AddListener(this); }
ChangesSoFar_c::~ChangesSoFar_c() { db().RemoveListener(this); }

void ChangesSoFar_c::OnChange(const store::Change_s& change) {
    // Where both states share one record, the record has not changed, and the change is left out.
    if (change.db != store::DB_MODEL || (change.before && change.after && change.before->record == change.after->record)) return;
    // try_emplace keeps the first state of each object. One that was made since gets a null
    // pointer, which the collector takes for new.
    if (change.before)
        before.try_emplace(change.before->guid, std::make_shared<store::Object_s>(*change.before));
    else
        before.try_emplace(change.after->guid);
}

// Leaves `before` as it is, so it can be asked again and again. No writers are known here, and
// made or deleted objects are not listed; a new or deleted cut still shows on its part.
News_s ChangesSoFar_c::Get() const {
    All_t noticed;
    for (const auto& [guid, row] : before) noticed[guid.Text()].before = row;
    Collector_c collector(noticed);
    collector.AddChanged();
    collector.AddCut();
    return std::move(collector.news);
}

News_s TakeNews() {
    // Emptied on taking: a second call tells only what has come in since. The copy has to be made
    // before the collector, which refers to it.
    const All_t noticed = std::exchange(all(), {});
    Collector_c collector(noticed);
    takeMarks(collector.news);
    collector.news.otherMarks = TakeOtherMarks();
    collector.AddProject();
    collector.AddMade();
    collector.AddChanged();
    collector.AddCut();
    collector.AddDeleted();
    return std::move(collector.news);
}

}  // namespace model

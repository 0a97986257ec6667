/*
 * Keeps the history of a model. Changes gather in the open step, Commit closes it into `done`, and
 * Step moves steps between `done` and `undone` while Apply puts their rows and metas back or
 * forth. Save points are positions in this history, to which RollbackTo returns, reopening closed
 * steps where it must. A row points to its state before and after; comparing these pointers with
 * the row of now tells whether a step still fits. While Apply tells of single changes, `running`
 * makes Commit, Rollback, Step and RollbackTo refuse.
 */
#include "corpa/store/journal.h"

#include <algorithm>
#include <optional>

#include "corpa/records/types.h"
#include "corpa/store/authors.h"
#include "corpa/store/follow_up.h"
#include "corpa/store/recall.h"
#include "corpa/store/shared.h"
#include "fundora/cancel.h"
#include "fundora/long_work.h"

namespace model::store {

namespace {

using State_s = Journal_c::State_s;
constexpr size_t mostSteps = 1000;

// Several changes of one row become one, from the first state to the last. Order: the first change of each row.
std::vector<State_s::Row_s> merged(std::vector<State_s::Row_s> rows) {
    const auto idOf = [](const State_s::Row_s& row) { return row.before ? row.before->id : row.after->id; };
    bool ascending = true;  // as after a bulk insertion: nothing to merge
    for (size_t i = 1; i < rows.size() && ascending; ++i)
        ascending = rows[i].store == rows[i - 1].store && idOf(rows[i - 1]) < idOf(rows[i]);
    if (ascending) return rows;

    struct Place_s {
        const Store_c* store;
        int32_t id;
        size_t row;
        auto operator<=>(const Place_s&) const = default;
    };
    // Entries are ordered by store, id and then position, so a run begins with an object's first
    // change and ends with its last. For changes of A, B, A the places are A0, A2, B1, and
    // lastChange becomes 2, 1, none: A goes from its state before change 0 to that after change 2,
    // and B stays as it is.
    std::vector<Place_s> places;  // sorted, the changes of one object stand together
    places.reserve(rows.size());
    for (const State_s::Row_s& row : rows) places.push_back({row.store, idOf(row), places.size()});
    std::ranges::sort(places);
    const size_t none = rows.size();
    std::vector<size_t> lastChange(rows.size(), none);  // of an object, by its first one
    for (size_t first = 0, i = 0; i < places.size(); ++i) {
        if (places[i].store != places[first].store || places[i].id != places[first].id) first = i;
        lastChange[places[first].row] = places[i].row;
    }

    std::vector<State_s::Row_s> result;
    result.reserve(rows.size());
    for (size_t i = 0; i < rows.size(); ++i) {
        // Skips later changes of an object, which its first one stands for, and objects that end
        // as they began, such as one inserted and deleted, where both pointers are null.
        if (lastChange[i] == none || rows[i].before == rows[lastChange[i]].after) continue;
        std::shared_ptr<const Object_s> after = std::move(rows[lastChange[i]].after);  // which no other object's change needs
        result.push_back(std::move(rows[i]));
        result.back().after = std::move(after);
    }
    return result;
}

std::vector<State_s::Row_s> merged(const State_s::Step_s& step) { return step.isMerged ? step.rows : merged(step.rows); }

template <class Use>
auto withMerged(const State_s::Step_s& step, Use use) {  // without a copy, where that can be
    return step.isMerged ? use(step.rows) : use(merged(step.rows));
}

// Going back swaps the two states, so an undone insertion is told as a deletion. The changes hold
// bare pointers: the caller must keep the objects alive until the listeners are done.
std::vector<Change_s> changesOf(const std::vector<State_s::Row_s>& rows, bool back) {
    std::vector<Change_s> changes;
    changes.reserve(rows.size());
    for (const State_s::Row_s& row : rows) {
        const Object_s *before = row.before.get(), *after = row.after.get();
        if (back) std::swap(before, after);
        const Object_s& any = after ? *after : *before;
        changes.push_back({row.store->Number(), any.id, any.type,
                           !before  ? Change_s::Inserted
                           : !after ? Change_s::Deleted
                                    : Change_s::Updated,
                           before, after});
    }
    return changes;
}

// What is left out while the rest of a step goes back or forth: a drawing whose file was stored since then stays as it is now, and a view
// that was closed without the journal stays closed.
bool staysAsItIs(const Object_s& any, const std::shared_ptr<const Object_s>& now, const std::shared_ptr<const Object_s>& expected) {
    return now != expected && (any.type == DB_DRAWING || (any.type == DB_VIEW && !now));
}

}  // namespace

// ---- The open step

void State_s::NoteAuthor() {
    if (open.Empty()) open.author = GetAuthor();
}

void State_s::Record(Store_c& store, const std::shared_ptr<const Object_s>& before, const std::shared_ptr<const Object_s>& after) {
    NoteAuthor();
    // A save point right behind the last row counts that row as before it. Were the next change
    // folded into it, RollbackTo could no longer take that change back alone.
    const bool markedHere = !marks.empty() && std::ranges::any_of(marks, [&](const auto& mark) {
        return mark.second.step == open.number && mark.second.rows == open.rows.size();
    });
    // A null `before` is left out, because it would also match the null `after` of another
    // object's deletion.
    if (!open.rows.empty() && before && !markedHere) {  // often one object is changed several times in a row
        Row_s& last = open.rows.back();
        if (last.store == &store && last.after == before && last.logged == logging) {
            last.after = after;
            if (!last.before && !last.after) open.rows.pop_back();
            return;
        }
    }
    open.rows.push_back({&store, before, after, logging});
}

void State_s::RecordMeta(std::string_view key, std::optional<Value_t> before, std::optional<Value_t> after) {
    if (!logging) return;
    NoteAuthor();
    open.metas.push_back({std::string(key), std::move(before), std::move(after)});
}

void State_s::CountChange() {
    const uint64_t from = shared.changes;
    shared.CountChange();
    if (!logging) return;
    // The two numbers enclose the step's range of the change count. If logged changes alone move
    // it from 7 to 8 to 9, they are 7 and 9. If something else moved it in between, `after` isn't
    // where the count stands, and `before` becomes 0: the old count can't be restored.
    if (open.after != from) open.before = open.after ? 0 : from;
    open.after = shared.changes;
}

// Of a step that leaves all as it was, as when something was made and deleted again: what was saved before it still is.
void State_s::ForgetCount(Step_s& step) {
    if (step.before && step.after == shared.changes) shared.changes = step.before;
    step.before = step.after = 0;
}

bool State_s::IsMarked(int64_t step) const {
    return std::ranges::any_of(marks, [&](const auto& mark) { return mark.second.step == step; });
}

// A save point at the very start of a step doesn't count here: returning to it takes back the
// whole step, for which merged rows will do.
bool State_s::IsMarkedWithin(int64_t step) const {
    return std::ranges::any_of(marks,
                               [&](const auto& mark) { return mark.second.step == step && mark.second.rows + mark.second.metas > 0; });
}

void State_s::Reset() {
    open = {};
    done.clear();
    undone.clear();
    marks.clear();
}

// Drops the oldest steps and the save points in or before them, since the way back to those is
// gone. The early return keeps done[steps - 1] from reaching before the first.
void State_s::Forget(size_t steps) {
    if (steps == 0) return;
    const int64_t last = done[steps - 1]->number;
    done.erase(done.begin(), done.begin() + static_cast<ptrdiff_t>(steps));
    std::erase_if(marks, [&](const auto& mark) { return mark.second.step <= last; });
}

// Puts the rows of a step into the state before or after it, then tells the listeners.
void State_s::Apply(const Step_s& step, std::vector<Row_s> rows, bool back, Reason_e reason) {
    bool isWhole = std::erase_if(rows, [back](const Row_s& row) {
                       const Object_s& any = row.before ? *row.before : *row.after;
                       return staysAsItIs(any, Shared_s::RowsOf(*row.store).Object(any.id), back ? row.after : row.before);
                   }) == 0;
    if (back) std::ranges::reverse(rows);
    running = reason;
    for (const Row_s& row : rows) {
        Rows_s& into = Shared_s::RowsOf(*row.store);
        const Object_s& any = row.before ? *row.before : *row.after;
        into.Put(any.id, back ? row.before : row.after);
        into.CountChange(any.id, any.type);
    }
    const auto putMeta = [&](const Meta_s& meta) {
        const auto &from = back ? meta.after : meta.before, &to = back ? meta.before : meta.after;
        const auto now = shared.meta.find(meta.key);
        const bool expected = from ? now != shared.meta.end() && now->second == *from : now == shared.meta.end();
        if (expected) shared.SetMeta(meta.key, to);  // else a counter that has moved on without the journal
        isWhole &= expected;
    };
    // Metas aren't merged like rows, so one key can occur several times. Going back, the last
    // change has to come first, or the value found wouldn't be the one expected.
    if (back)
        std::for_each(step.metas.rbegin(), step.metas.rend(), putMeta);
    else
        std::ranges::for_each(step.metas, putMeta);
    // The old count comes back only if nothing was left out and the count stands at this end of
    // the step. With a range of 7 to 9, undo at 9 sets 7 and redo at 7 sets 9. Otherwise the state
    // is a new one and gets a new count.
    if (isWhole && step.before && shared.changes == (back ? step.after : step.before))
        shared.changes = back ? step.before : step.after;
    else
        shared.CountChange();

    const std::vector<Change_s> changes = changesOf(rows, back);
    {
        const bool isTakenBack = cnclTakingBack_c::IsAlive();
        std::optional<cnclShare_c> share;
        if (reason != Reason_e::Rollback || isTakenBack) share.emplace(isTakenBack ? 30 : 15);  // not for one component that fails
        for (size_t told = 0; const Change_s& change : changes) {
            if (++told % 4096 == 0) {
                if (share) cncl_set_progress_pos(1, static_cast<int>(100 * told / changes.size()));
                cncl_cancel_pressed();  // a box that tells of long work comes and stays alive
            }
            shared.Tell([&](StoreListener_i& listener) { listener.OnChange(change); });
        }
    }
    // From here Commit and Rollback work again, so a listener can call them in OnCommit; in the
    // OnChange calls above they return false.
    running = Reason_e::Change;
    shared.Tell([&](StoreListener_i& listener) { listener.OnCommit(changes, reason); });
}

// Takes back what the open step holds behind its first `rows` rows and `metas` metas. Unlogged
// rows aren't undone but stay in the open step, so that the next Commit still tells of them.
// areMerged means that each object occurs once in what is taken, which saves merging.
void State_s::TakeBack(size_t rows, size_t metas, bool areMerged) {
    for (auto& [id, mark] : marks)
        if (mark.step == open.number) {
            mark.rows = std::min(mark.rows, rows);
            mark.metas = std::min(mark.metas, metas);
        }
    Step_s taken;
    if (rows == 0 && metas == 0) {
        taken.before = open.before;
        taken.after = std::exchange(open.after, 0);
    }
    std::vector<Row_s> kept;
    if (rows == 0 && std::ranges::all_of(open.rows, &Row_s::logged)) taken.rows = std::exchange(open.rows, {});
    taken.rows.reserve(open.rows.size() - std::min(rows, open.rows.size()));
    for (size_t i = rows; i < open.rows.size(); ++i) (open.rows[i].logged ? taken.rows : kept).push_back(std::move(open.rows[i]));
    open.rows.resize(std::min(rows, open.rows.size()));
    open.rows.insert(open.rows.end(), kept.begin(), kept.end());
    if (metas < open.metas.size()) {
        taken.metas.assign(open.metas.begin() + static_cast<ptrdiff_t>(metas), open.metas.end());
        open.metas.resize(metas);
    }
    // A row that was changed without the journal since then keeps its content.
    std::vector<Row_s> fitting = areMerged ? std::move(taken.rows) : merged(std::move(taken.rows));
    const auto hasOther = [](const Row_s& row) {
        return Shared_s::RowsOf(*row.store).Object((row.before ? row.before : row.after)->id) != row.after;
    };
    if (std::erase_if(fitting, hasOther)) taken.before = 0;
    if (!fitting.empty() || !taken.metas.empty()) Apply(taken, std::move(fitting), true, Reason_e::Rollback);
}

// ---- Steps

Journal_c::Journal_c(Shared_s& shared) : state(std::make_unique<State_s>(shared)) {}
Journal_c::~Journal_c() = default;

// Listeners hear of the net changes, logged or not, while the step keeps only logged rows. The
// result is true even when the changes cancel each other out; without metas no OnCommit follows
// then.
bool Journal_c::Commit(std::string name) {
    State_s& s = *state;
    if (s.running != Reason_e::Change) return false;
    if (s.open.Empty()) {
        s.ForgetCount(s.open);
        return false;
    }
    // What listeners change here still goes into this step, since it is taken out of `open` only
    // afterwards.
    s.shared.Tell([](StoreListener_i& listener) { listener.BeforeCommit(); });

    const int64_t number = s.open.number;
    const auto step = std::make_shared<State_s::Step_s>(std::exchange(s.open, {}));
    s.open.number = number + 1;
    step->name = std::move(name);
    // In this case the merged list itself becomes the step's rows further down, so they can be
    // moved instead of copied.
    const bool isPlain = !s.IsMarkedWithin(number) && std::ranges::all_of(step->rows, &State_s::Row_s::logged);
    std::vector<State_s::Row_s> all = isPlain ? merged(std::move(step->rows)) : merged(step->rows);
    const std::vector<Change_s> changes = changesOf(all, false);
    const auto isUnlogged = [](const State_s::Row_s& row) { return !row.logged; };
    // The unlogged rows are about to leave the step, so a save point must count only the logged
    // ones before it: with logged, unlogged, logged, 3 becomes 2. After the erasing they could no
    // longer be counted.
    for (auto& [id, mark] : s.marks)
        if (mark.step == number) mark.rows -= size_t(std::ranges::count_if(std::span(step->rows).first(mark.rows), isUnlogged));
    const bool isAllLogged = std::erase_if(step->rows, isUnlogged) == 0;
    step->isMerged = !s.IsMarkedWithin(number);  // such a save point needs the changes one by one
    if (step->isMerged) step->rows = isAllLogged ? std::move(all) : merged(step->rows);
    if (!step->Empty()) {
        s.undone.clear();
        s.done.push_back(step);
        if (s.done.size() > mostSteps) s.Forget(1);
    }
    if (changes.empty() && step->metas.empty()) s.ForgetCount(*step);
    if (!changes.empty() || !step->metas.empty())
        s.shared.Tell([&](StoreListener_i& listener) { listener.OnCommit(changes, Reason_e::Commit); });
    return true;
}

bool Journal_c::Rollback() {
    if (state->running != Reason_e::Change || state->open.Empty()) return false;
    state->TakeBack(0, 0);
    return true;
}

// 0 undoes, anything else redoes; the result is 0, or -1001 if nothing was done. Open changes are
// committed first, so undo takes them back, and redo finds nothing if they made a step.
int Journal_c::Step(int direction) {
    State_s& s = *state;
    if (s.running != Reason_e::Change) return -1001;
    Commit();
    const bool back = direction == 0;
    auto &from = back ? s.done : s.undone, &to = back ? s.undone : s.done;
    if (from.empty()) return -1001;
    const std::shared_ptr<State_s::Step_s> step = from.back();
    // Rows that were changed while logging was off would be lost: such a step, and with it all behind it, can't be repeated truly.
    // Of a view that is only where it looks from.
    const auto fitsRow = [&](const State_s::Row_s& row) {
        const Object_s& any = row.before ? *row.before : *row.after;
        const auto now = Shared_s::RowsOf(*row.store).Object(any.id), expected = back ? row.after : row.before;
        return now == expected || (now && expected && any.type == DB_VIEW) || staysAsItIs(any, now, expected);
    };
    const bool fits = withMerged(*step, [&](const auto& rows) { return std::ranges::all_of(rows, fitsRow); });
    if (!fits) {  // those on the other side still follow on what stands now
        back ? s.Forget(s.done.size()) : s.undone.clear();
        return -1001;
    }
    // The step changes sides before Apply, so listeners that ask CanStep or Info in OnCommit get
    // the new state.
    from.pop_back();
    to.push_back(step);
    s.Apply(*step, merged(*step), back, back ? Reason_e::Undo : Reason_e::Redo);
    return 0;
}

StepInfo_s Journal_c::Info(int direction) const {
    const auto& steps = direction == 0 ? state->done : state->undone;
    const bool isOpen = HasOpenChanges();
    // Open changes are what the next undo would commit and take back, so they are told instead of
    // the last step, and no redo is offered.
    if (isOpen ? direction != 0 : steps.empty()) return {};
    const State_s::Step_s& step = isOpen ? state->open : *steps.back();
    StepInfo_s info{step.name, {}, {}};
    withMerged(step, [&](const auto& rows) {
        for (const State_s::Row_s& row : rows) {
            const Object_s& any = row.after ? *row.after : *row.before;
            info.ids.push_back(any.id);
            info.types.push_back(any.type);
        }
    });
    return info;
}

bool Journal_c::CanStep(int direction) const {
    if (HasOpenChanges()) return direction == 0;
    return !(direction == 0 ? state->done : state->undone).empty();
}

bool Journal_c::HasOpenChanges() const { return !state->open.Empty(); }

// Forgets the history but not the changes: open rows stay as unlogged ones, so the next Commit
// tells listeners of them but keeps them in no step.
void Journal_c::Clear() {
    state->done.clear();
    state->undone.clear();
    state->marks.clear();
    state->open.metas.clear();
    state->open.after = 0;
    for (State_s::Row_s& row : state->open.rows) row.logged = false;
}

void Journal_c::SetLogging(bool on) { state->logging = on; }
bool Journal_c::IsLogging() const { return state->logging; }
Reason_e Journal_c::Running() const { return state->running; }

// ---- Save points

int Journal_c::Mark() {
    state->marks[++state->lastMark] = {state->open.number, state->open.rows.size(), state->open.metas.size()};
    return state->lastMark;
}

// False leaves all as it is: the mark is unknown, a step is just being put back, or something
// before the mark has been undone, as when it stands in step 5 and step 4 is undone.
bool Journal_c::RollbackTo(int mark) {
    State_s& s = *state;
    const auto found = s.marks.find(mark);
    if (found == s.marks.end() || s.running != Reason_e::Change) return false;
    const State_s::Mark_s to = found->second;
    bool areMerged = false;  // the open changes
    if (to.step != s.open.number) {
        const bool isUndone = std::ranges::any_of(
            s.undone, [&](const auto& step) { return step->number < to.step || (step->number == to.step && to.rows + to.metas > 0); });
        if (isUndone) return false;
        s.TakeBack(0, 0);
        // Steps behind the marked one are taken back whole. The marked one stays open for the last
        // TakeBack, which keeps what came before the save point. If unlogged rows are left in
        // `open`, the step's rows go in front of them, so that the save point's count from the
        // front still holds.
        while (!s.done.empty() && s.done.back()->number >= to.step) {  // one after the other they become the open step again
            State_s::Step_s step = std::move(*s.done.back());
            s.done.pop_back();
            areMerged = s.open.rows.empty() && step.isMerged;
            if (s.open.rows.empty())
                s.open.rows = std::move(step.rows);
            else
                s.open.rows.insert(s.open.rows.begin(), step.rows.begin(), step.rows.end());
            s.open.metas.insert(s.open.metas.begin(), step.metas.begin(), step.metas.end());
            s.open.number = step.number;
            s.open.author = step.author;
            s.open.before = step.before;
            s.open.after = step.after;
            if (step.number > to.step) s.TakeBack(0, 0, areMerged);
        }
        s.undone.clear();
    }
    if (s.open.number == to.step) s.TakeBack(to.rows, to.metas, areMerged);
    // Numbers of save points rise, so greater ones were set later and lie in what is gone. This
    // one stays and can be used again.
    std::erase_if(s.marks, [&](const auto& other) { return other.first > mark; });
    return true;
}

bool Journal_c::Release(int mark) { return state->marks.erase(mark) != 0; }

bool Journal_c::ClearTo(int mark) {
    const auto found = state->marks.find(mark);
    if (found == state->marks.end()) return false;
    const auto older = [&](const auto& step) { return step->number < found->second.step; };
    state->Forget(static_cast<size_t>(std::ranges::count_if(state->done, older)));
    return true;
}

// ---- What follows from the last step

namespace {

bool isWorkOpen(const State_s& s) { return !s.open.metas.empty() || std::ranges::any_of(s.open.rows, &State_s::Row_s::logged); }

// Commits the open changes and joins them to the last step, which keeps its name and number, so
// that one undo takes back both. If a save point is in the way, they stay open.
void commitIntoLast(Journal_c& journal, State_s& s) {
    const bool isMarked = s.IsMarked(s.open.number) || (!s.done.empty() && s.IsMarkedWithin(s.done.back()->number));
    if (s.running != Reason_e::Change || isMarked || !isWorkOpen(s)) return;  // a save point needs the steps apart
    if (s.done.empty()) {                                                     // as after opening: it stays made
        s.undone.clear();
        s.open.metas.clear();
        s.open.after = 0;
        for (State_s::Row_s& row : s.open.rows) row.logged = false;
    }
    const std::shared_ptr<State_s::Step_s> before = s.done.empty() ? nullptr : s.done.back();
    if (!journal.Commit() || !before || s.done.back() == before) return;
    const std::shared_ptr<State_s::Step_s> last = s.done.back();
    // For each object that both steps hold, the later one must begin where the earlier one ended;
    // else they stay two steps.
    std::map<std::pair<const Store_c*, int32_t>, std::shared_ptr<const Object_s>> expected;
    for (const State_s::Row_s& row : last->rows) expected[{row.store, (row.before ? row.before : row.after)->id}] = row.before;
    before->rows = merged(*before);
    const bool fits = std::ranges::all_of(before->rows, [&](const State_s::Row_s& row) {
        const auto next = expected.find({row.store, (row.before ? row.before : row.after)->id});
        return next == expected.end() || next->second == row.after;
    });
    if (!fits) return;  // a row was changed without the journal between them
    s.done.pop_back();
    before->rows.insert(before->rows.end(), last->rows.begin(), last->rows.end());
    before->rows = merged(before->rows);
    before->metas.insert(before->metas.end(), last->metas.begin(), last->metas.end());
    before->isMerged = true;
    // Two ranges of the change count that meet become one: 5 to 7 and 7 to 9 give 5 to 9. With 5
    // to 7 and 8 to 9 something moved the count between them, and `before` becomes 0.
    if (std::exchange(before->after, last->after) != last->before) before->before = 0;
    if (before->Empty()) s.done.pop_back();
}

}  // namespace

// Asked at the start, because at the end the scope's own changes would look like open work.
FollowUpScope_c::FollowUpScope_c(Store_c& store) : store(store), isInStep(isWorkOpen(Shared_s::Of(store).Steps())) {}
FollowUpScope_c::~FollowUpScope_c() {
    if (!isInStep) commitIntoLast(store.Journal(), Shared_s::Of(store).Steps());
}

void ForgetInSteps(Store_c& store, const std::function<bool(const Object_s&)>& isGone) {
    State_s& s = Shared_s::Of(store).Steps();
    const auto isForgotten = [&](const State_s::Row_s& row) {
        return row.store == &store && isGone(row.before ? *row.before : *row.after);
    };
    for (auto* steps : {&s.done, &s.undone}) {
        // A step that loses rows no longer covers all that was counted, so its `before` of 0 makes
        // Apply take a new count.
        for (const auto& step : *steps)
            if (std::erase_if(step->rows, isForgotten)) step->before = 0;
        std::erase_if(*steps, [](const auto& step) { return step->Empty(); });
    }
}

void KeepOwnSteps(Store_c& store, int mark, const std::set<int32_t>& others) {
    State_s& s = Shared_s::Of(store).Steps();
    const auto from = s.marks.find(mark);
    const int64_t first = from == s.marks.end() ? 0 : from->second.step;
    std::set<int32_t> touched = others;  // identifiers are unique in all databases of a file
    const auto touch = [&](const State_s::Row_s& row) {
        for (const Object_s* const one : {row.before.get(), row.after.get()}) {
            if (!one) continue;
            touched.insert({one->id, one->father});
            for (const int32_t part : ReferencesOf(*one->record)) {
                touched.insert(part);
                if (const Object_s* const its = row.store->Find(part))  // a bolt came into a beam: its ends stay where they are
                    for (const int32_t point : ReferencesOf(*its->record)) touched.insert(point);
            }
        }
    };
    for (; !s.done.empty() && s.done.back()->number >= first; s.done.pop_back()) std::ranges::for_each(s.done.back()->rows, touch);
    std::ranges::for_each(s.open.rows, touch);
    // The open changes stay made, but as unlogged rows they are neither rolled back nor kept in a
    // step by the next Commit.
    for (State_s::Row_s& row : s.open.rows) row.logged = false;
    s.open.metas.clear();
    s.open.after = 0;
    s.undone.clear();

    const auto isTouched = [&](const State_s::Row_s& row) {
        const Object_s& any = row.before ? *row.before : *row.after;
        return touched.contains(any.id) || std::ranges::any_of(ReferencesOf(*any.record), [&](int32_t id) { return touched.contains(id); });
    };
    // Searched from the newest step. rend - last counts the steps up to and including the one
    // found: if the third of 5 is touched, that is 3, and the last two remain. If none is found,
    // it is 0 and all stay.
    const auto last =
        std::ranges::find_if(s.done.rbegin(), s.done.rend(), [&](const auto& step) { return std::ranges::any_of(step->rows, isTouched); });
    s.Forget(size_t(s.done.rend() - last));
}

// ---- What may come back

void EachInSteps(const Store_c& store, int32_t type, const RecordVisitor_t& visit) {
    const State_s& s = Shared_s::Of(store).Steps();
    // Holds what each row would be after the steps walked so far, beginning with what it is now.
    // So a step is checked against the outcome of those before it on the way, without changing any
    // row.
    std::unordered_map<int32_t, std::shared_ptr<const Object_s>> reached;  // from the rows of now, step by step
    // False: a step that no longer fits its rows, which ends the way.
    const auto walk = [&](const std::vector<State_s::Row_s>& rows, bool back) {
        for (const State_s::Row_s& row : rows) {
            const Object_s& any = row.before ? *row.before : *row.after;
            if (row.store != &store || any.type != type || !row.logged) continue;
            const auto place = reached.try_emplace(any.id, Shared_s::RowsOf(store).Object(any.id)).first;
            if (place->second != (back ? row.after : row.before)) {
                if (type == DB_DRAWING) continue;  // undo leaves it as it is, and goes on
                return false;
            }
            place->second = back ? row.before : row.after;
            if (place->second) visit(*place->second->record);
        }
        return true;
    };
    std::vector<State_s::Row_s> open = s.open.rows;
    std::erase_if(open, [](const State_s::Row_s& row) { return !row.logged; });
    // Undo would commit the open changes first, so they are walked before the done steps; if they
    // don't fit, none of those is reached.
    if (walk(merged(open), true))
        for (auto step = s.done.rbegin(); step != s.done.rend() && walk(merged(**step), true); ++step) {
        }
    // Redo starts from the rows of now again, not from where the way back ended.
    reached.clear();
    for (auto step = s.undone.rbegin(); step != s.undone.rend() && walk(merged(**step), false); ++step) {
    }
}

}  // namespace model::store

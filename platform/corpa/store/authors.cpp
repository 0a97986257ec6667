/*
 * Keeps the number of whoever is changing the model and decides from the journal whether he may
 * step back, step forward or roll back. The user may do all of it; another author is held to steps
 * that are empty or his own.
 */
#include "corpa/store/authors.h"

#include <algorithm>
#include <utility>

#include "corpa/store/shared.h"

namespace model::store {

namespace {

using State_s = Journal_c::State_s;
int current = User;

bool isOwn(const State_s::Step_s& step) { return step.Empty() || step.author == current; }

}  // namespace

int GetAuthor() { return current; }
int SetAuthor(int author) { return std::exchange(current, author); }

bool MayStep(const Store_c& store, int direction, std::string_view besides) {
    const State_s& s = Shared_s::Of(store).Steps();
    if (current == User) return true;
    // An open step with changes decides alone; the finished ones aren't looked at.
    if (!s.open.Empty()) return isOwn(s.open);
    const auto& steps = direction == 0 ? s.done : s.undone;
    const auto next =
        std::find_if(steps.rbegin(), steps.rend(), [&](const auto& step) { return besides.empty() || step->name != besides; });
    return next == steps.rend() || isOwn(**next);
}

bool MayRollbackTo(const Store_c& store, int mark) {
    const State_s& s = Shared_s::Of(store).Steps();
    const auto found = s.marks.find(mark);
    if (current == User || found == s.marks.end()) return true;
    // Steps before the save point survive the rollback, so their author doesn't matter. With a
    // mark at step 5, step 4 may be anyone's, while 5 and later must be the author's own or empty.
    const auto stays = [&](const auto& step) { return step->number < found->second.step; };
    return isOwn(s.open) && std::ranges::all_of(s.done, [&](const auto& step) { return stays(step) || isOwn(*step); });
}

}  // namespace model::store

/*
 * Commits pending edits as an undo step, or runs a change between two commits so that it forms a
 * step of its own, named as passed.
 */
#include "base/undo_steps.h"

#include <optional>

#include "base/model_library.h"
#include "corpa/store/store.h"

void cmdCloseUndoStep() { models().CommitChanges(); }

void cmdChangeBesideSteps(const std::function<void()>& change) {
    constexpr int redo = 1;
    model::store::Journal_c& journal = model::store::Db().Journal();
    // Without this, earlier edits of the user would fall into the passed step.
    models().CommitChanges();
    std::optional<model::store::UnloggedScope_c> apart;
    if (journal.CanStep(redo)) apart.emplace(journal);  // a step would end what can be repeated
    change();
    models().CommitChanges(cmdPassedStep);
}

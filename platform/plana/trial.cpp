/*
 * Marks the store's journal when an attempt begins and rolls back to that mark at its end, unless
 * keeping it has released the mark.
 */
#include "plana/trial.h"

#include <utility>

#include "plana/state.h"

namespace drawings {

Attempt_c::Attempt_c() : store(objects()), wasSaved(!store.HasUnsavedChanges()), mark(store.Journal().Mark()) {}

Attempt_c::~Attempt_c() {
    if (!mark) return;
    store.Journal().RollbackTo(mark);
    store.Journal().Release(mark);
    if (wasSaved) store.MarkSaved();
}

// Zeroing the mark makes the destructor return early.
void Attempt_c::Keep() { store.Journal().Release(std::exchange(mark, 0)); }

Trial_c::Trial_c(drDrawing_s& copy) {
    visitTexts(copy, [](int& text) { text = all().CopyText(text); });
}

void Trial_c::Keep(drDrawing_s& old) {
    visitTexts(old, [](int& text) { all().ReleaseText(text); });
    attempt.Keep();
}

}  // namespace drawings

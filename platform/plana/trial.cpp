#include "plana/trial.h"

#include "plana/state.h"

namespace drawings {

Trial_c::Trial_c(drDrawing_s& copy) : wasSaved(!objects().HasUnsavedChanges()), start(std::in_place, objects().Journal()) {
    visitTexts(copy, [](int& text) { text = all().CopyText(text); });
}

Trial_c::~Trial_c() {
    start.reset();
    if (!isKept && wasSaved) objects().MarkSaved();
}

void Trial_c::Keep(drDrawing_s& old) {
    visitTexts(old, [](int& text) { all().ReleaseText(text); });
    start->Keep();
    isKept = true;
}

}  // namespace drawings

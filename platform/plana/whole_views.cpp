/*
 * Clears the cuts of the current drawing's shortened views within an Attempt_c and posts a content
 * event for each, so that they are drawn whole; the destructor ends the attempt and posts the
 * events again.
 */
#include "plana/whole_views.h"

#include "plana/state.h"
#include "plana/trial.h"

namespace drawings {

namespace {
void showAnew(const std::set<int>& views) {
    for (const int id : views) all().PostEvent(GR_E_VIEW_CONTENT, 0, id, all().GetWorldOfView(id), GR_O_DRAWING_VIEWS);
    all().DispatchEvents();
}
}  // namespace

WholeViews_c::WholeViews_c() {
    if (!state().current) return;
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); !view.cuts_x.empty() || !view.cuts_y.empty()) shortened.insert(id);
    if (shortened.empty()) return;
    attempt = std::make_unique<Attempt_c>();
    for (const int id : shortened) {
        drView_s view = *state().current->ViewById(id);
        view.cuts_x.clear();
        view.cuts_y.clear();
        state().current->store.Update(view);
    }
    showAnew(shortened);
}

WholeViews_c::~WholeViews_c() {
    if (!attempt) return;
    // Ended before the events go out, so that the views are redrawn with their cuts back.
    attempt.reset();
    showAnew(shortened);
}

}  // namespace drawings

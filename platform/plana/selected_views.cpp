/*
 * Thins out a selection by climbing from each object through the parents of its view until a view
 * that is itself selected turns up.
 */
#include "plana/selected_views.h"

#include <set>

#include "plana/state.h"

namespace drawings {

void leaveToViews(drSelection_t& selected) {
    std::set<int> views;
    for (const drSelected_s& s : selected)
        if (s.type == GR_O_DRAWING_VIEWS && s.sub <= 0) views.insert(s.id);
    const auto parentOf = [](int viewId) {
        const drView_s* view = state().current ? state().current->ViewById(viewId) : nullptr;
        return view ? view->parent : 0;
    };
    if (views.empty()) return;
    std::erase_if(selected, [&](const drSelected_s& s) {
        // A view starts from its parent; starting from itself, it would find itself in the set and
        // drop out.
        int view = s.type == GR_O_DRAWING_VIEWS ? parentOf(s.id) : all().GetIdentifierOfWorld(all().GetViewOfObject(s.id));
        while (view && !views.contains(view)) view = parentOf(view);
        return view != 0;
    });
}

}  // namespace drawings

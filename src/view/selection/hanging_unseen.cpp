/*
 * Starts from the toggled objects that are no longer selected and follows what hangs on them. The
 * list grows while it is walked, so that things hanging on something just unselected are reached
 * as well.
 */
#include "view/selection/hanging_unseen.h"

#include <algorithm>
#include <set>

#include "base/model_library.h"
#include "corpa/objects/ties.h"
#include "corpa/store/store.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

bool isSelected(int id) { return selt_is_object_selected(id, 0, 0); }

Ids_t hangingOnlyOn(int id) {  // and on others that aren't selected
    const model::store::Store_c& model = model::store::Db();
    Ids_t objects;
    for (const int user : model.Referrers(id)) {
        const model::store::Record_s& record = *model.Find(user)->record;
        const Ids_t ties = model::objects::TiedTo(record, model::objects::hanging);
        // A bolt tied to two parts is passed over while one of them is selected. It isn't marked
        // as known then, so it can still come up through the other part later.
        if (std::ranges::count(ties, id) && std::ranges::none_of(ties, isSelected)) objects.push_back(user);
    }
    if (IsComponentType(models().dbGetObjectType(id))) std::ranges::copy(models().GetChildren(id), std::back_inserter(objects));
    return objects;
}

}  // namespace

void sel_unselect_hanging_unseen(const drSelection_t& toggled) {
    Ids_t left;
    for (const drSelected_s& hit : toggled)
        if (!hit.sub && !isSelected(hit.id)) left.push_back(hit.id);
    std::set<int> known(left.begin(), left.end());
    for (size_t i = 0; i < left.size(); ++i)
        for (const int id : hangingOnlyOn(left[i])) {
            if (!known.insert(id).second) continue;
            // What stays selected isn't added to the list, so the walk doesn't go on from it.
            if (isSelected(id) && sel_is_shown_in_view(id, sel_get_object_select_type(id))) continue;
            selt_unselect_object(id, 0);
            left.push_back(id);
        }
}

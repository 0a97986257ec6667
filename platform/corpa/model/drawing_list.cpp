/*
 * Replaces references to objects that no longer exist by 0 in the drawing records.
 */
#include "corpa/model/drawing_list.h"

#include <algorithm>

#include "corpa/model/rows.h"
#include "corpa/model/state.h"

void model::dropLostFromDrawingList() {
    const store::UnloggedScope_c apart(db().Journal());
    const auto isLost = [](int object) { return object && !db().Find(object); };
    for (const int id : db().Ids(DB_DRAWING)) {
        const std::shared_ptr<const store::Record_s> record = db().Find(id)->record;
        // Records without a lost reference are not written at all.
        if (std::ranges::none_of(store::ReferencesOf(*record), isLost)) continue;
        // The stored record is shared and const, so a clone is changed.
        const std::shared_ptr<store::Record_s> changed = record->Clone();
        store::MapReferences(*changed, [&](int object) { return isLost(object) ? 0 : object; });
        db().Update(*changed);
    }
}

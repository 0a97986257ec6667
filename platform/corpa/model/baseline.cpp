/*
 * Tells what was changed or deleted here since the state that all who share the model know. The
 * stamp of that state lies in the meta data of the store; changedSince and deletedSince compare
 * with a stamp that the caller gives, and leave out what belongs to one user alone or came from
 * others.
 */
#include "corpa/model/baseline.h"

#include <algorithm>
#include <utility>

#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"

namespace model {

int stampOfBaseline() {
    const store::Value_t stored = db().Meta(baselineStamp, 0);
    const auto* stamp = std::get_if<int32_t>(&stored);
    // Without a stored stamp, or with one of another type, it is 0.
    return stamp ? *stamp : 0;
}

// Views, plans and drawings are everybody's own, but for views that are named and shared. So are the series of numbers: the next numbering
// looks at what a packet has brought.
bool travels(int type) {
    constexpr int own[] = {DB_VIEW, DB_WINDOW, DB_PLAN, DB_NUMBERING_SERIES, DB_DELETED_TRACE, DB_DRAWING, DB_REVISION, DB_DRAWING_LINK};
    return std::ranges::find(own, type) == std::end(own);
}

bool isForAll(const store::Object_s& row) {
    const auto* view = recordOf<applView_t>(&row);
    return view ? view->share && !view->name.empty() : travels(row.type);
}

Ids_t changedSince(int stamp, const store::Store_c& database) {
    Ids_t ids = changedHereAfter(stamp);
    // Ids whose object is gone go out here; deletedSince tells of them by their traces.
    std::erase_if(ids, [&](int id) { return !database.Find(id) || !isForAll(*database.Find(id)); });
    return ids;
}

std::vector<const db_deleted_s*> deletedSince(int stamp, int database) {
    std::vector<const db_deleted_s*> traces;
    // Traces are read from the model database alone; for another one the list is empty. Traces of
    // views count although travels refuses them: the view is gone, and isForAll would need its
    // record to see whether it was shared.
    if (database == store::DB_MODEL)
        for (const int id : db().Ids(DB_DELETED_TRACE))
            if (const auto* trace = db().Get<db_deleted_s>(id); trace && trace->stamp > stamp && !isForeign(trace->stamp) &&
                                                                (trace->objectType == DB_VIEW || travels(trace->objectType)) &&
                                                                !hasComeBack(*trace))
                traces.push_back(trace);
    return traces;
}

void setQuietly(const char* key, std::optional<store::Value_t> value) {  // not undone
    const store::UnloggedScope_c apart(db().Journal());
    db().SetMeta(key, std::move(value));
}

}  // namespace model

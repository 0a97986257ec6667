/*
 * Reads the inputs of a command and closes its change in the journal. The readers of the class
 * pass their result through Keep, so one missing input marks the whole set as incomplete; the
 * value returned for it must not be used. End either takes back what was done since the mark or
 * commits it.
 */
#include "commands/model/picks.h"

#include <unordered_set>

#include "plana/drawings.h"

Vector_c Picks_c::Point(int input) {
    Vector_c point;
    // Stands on its own because arguments are evaluated in no fixed order: inside the call of
    // Keep, the point could be copied before it is filled.
    const bool isFound = acmd_context_get_point(context, input, point);
    return Keep(isFound, point);
}

std::vector<Vector_c> Picks_c::Points(int input) {
    std::vector<Vector_c> points;
    const bool isFound = acmd_context_get_points(context, input, points);
    return Keep(isFound, std::move(points));
}

int Picks_c::Object(int input, int* number) {
    int id;
    const bool isFound = acmd_context_get_object(context, input, id, number);
    return Keep(isFound, id);
}

Ids_t Picks_c::Objects(int input) {
    Ids_t ids;
    const bool isFound = acmd_context_get_objects(context, input, ids);
    return Keep(isFound, std::move(ids));
}

int Picks_c::View(int input) {
    const int view = acmd_context_get_world(context, input);
    return Keep(view != 0, view);
}

void Picks_c::End(bool isChanged, int mark) {
    model::store::Journal_c& journal = model::store::Db().Journal();
    if (!isChanged) {                                       // views that were opened or closed before stay so
        if (!journal.RollbackTo(mark)) journal.Rollback();  // a step has ended since: what is open belongs to the change
        drawings::Drawings_i::Get()->DispatchEvents();      // of views that it had opened or closed itself
    }
    // Both outcomes release the mark, and a success does so before it commits.
    journal.Release(mark);
    if (isChanged) model::Model_i::Get()->CommitChanges();
}

Ids_t acmd_context_collect_object_ids(const acmd_context_t* context) {
    Ids_t all, ids;
    for (int i = 1; i <= acmd_context_count(context); ++i)
        if (acmd_context_get_objects(context, i, ids)) all.insert(all.end(), ids.begin(), ids.end());
    return all;
}

void acmd_id_array_unique(Ids_t& ids) {
    std::unordered_set<int> seen;
    // insert tells whether the id is new: 5, 3, 5, 7, 3 becomes 5, 3, 7.
    std::erase_if(ids, [&](int id) { return !seen.insert(id).second; });
}

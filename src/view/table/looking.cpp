/*
 * Turns the journal's logging off until the scope ends.
 */
#include "view/table/looking.h"

#include "corpa/store/store.h"

static model::store::Journal_c& journal() { return model::store::Db().Journal(); }

applLookingScope_c::applLookingScope_c() {
    // A nested scope finds logging off already and leaves turning it on to the outer one.
    if (!journal().IsLogging() || journal().HasOpenChanges()) return;
    apart.emplace();
    journal().SetLogging(false);
}

applLookingScope_c::~applLookingScope_c() {
    if (!apart) return;
    journal().Commit();  // with the traces that deleted objects leave
    journal().SetLogging(true);
}

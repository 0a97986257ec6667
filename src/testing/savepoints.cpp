/*
 * Hands out savepoint numbers of its own and maps them to those of the model library. The counter
 * only goes up, so a deleted number isn't given to a later savepoint. A rollback keeps its entry
 * and can be asked for again.
 */
#include "testing/savepoints.h"

#include <map>

#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "corpa/store/authors.h"
#include "fundora/log.h"

namespace {

std::map<int, int> savepoints;  // ours, and that of the model library, which also counts those of commands
int lastSavepoint = 0;

}  // namespace

int qztCreateSavepoint() {
    const int made = models().CreateSavepoint();
    if (!qzAssert(made, "pSavepoint")) return 0;
    savepoints[++lastSavepoint] = made;
    return lastSavepoint;
}

int qztRollbackToSavepoint(int savepoint) {
    const auto found = savepoints.find(savepoint);
    if (found == savepoints.end()) return 0;
    // Asked before the library is called, so a refusal leaves model and entry untouched.
    if (!model::store::MayRollbackTo(model::store::Db(), found->second))
        return dotRefuse("the user, or another client, has worked on the model since then");
    return models().RollbackToSavepoint(found->second);
}

int qztDeleteSavepoint(int* savepoint) {
    const auto found = savepoint ? savepoints.find(*savepoint) : savepoints.end();
    if (found == savepoints.end()) return 0;
    const int isDeleted = models().DeleteSavepoint(found->second);  // 0 when its model was closed
    // The entry goes even when the library answers 0.
    savepoints.erase(found);
    *savepoint = 0;
    return isDeleted;
}

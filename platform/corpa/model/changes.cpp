/*
 * Commits, savepoints, stamps and update switches of the model, as thin calls on the journal and
 * the extra texts of the store behind db(). The stamps tell which objects were changed or deleted
 * after a given commit. The switches for component updates share one Changes_s, in which nested
 * calls are counted, so that the outermost pair opens and ends the bracket.
 */
#include "corpa/model/changes.h"

#include <memory>
#include <vector>

#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/records/service_records.h"
#include "fundora/long_work.h"
#include "tables/memora.h"

namespace model {

namespace {

struct Changes_s {
    std::vector<std::unique_ptr<ChangeBracket>> brackets;  // of buffered component updates
    int bufferDepth = 0, keepStatus = 0, keepDisabled = 0;
};
Changes_s& changes() { return perModel<Changes_s>(); }

}  // namespace

int ModelChanges_i::GetCurrentDatabase() { return store::CurrentDb(); }
int ModelChanges_i::SetCurrentDatabase(int number) { return state().open ? store::SelectDb(number) : 0; }

bool ModelChanges_i::CommitChanges(const char* comment) {
    if (CancellableChange_c::IsCancelled()) {  // what is open is taken back
        forgetOperation();
        return false;
    }
    const cnclShare_c share(95);
    return db().Journal().Commit(comment ? comment : "");
}

// The step itself is done by the virtual-table library, which comes back to the store's journal.
void ModelChanges_i::SetUndoMode(bool on) { state().undoing = on; }
void ModelChanges_i::UpdateAfterUndo() { Model_i::Get()->ResetFaceTracking(); }
bool ModelChanges_i::ClearUndoLog() {
    db().Journal().Clear();
    return true;
}

int ModelChanges_i::CreateSavepoint() { return db().Journal().Mark(); }
int ModelChanges_i::RollbackToSavepoint(int number) { return db().Journal().RollbackTo(number); }
int ModelChanges_i::DeleteSavepoint(int& number) {
    if (!db().Journal().Release(number)) return 0;
    number = 0;
    return 1;
}

int ModelChanges_i::NextObjectId() { return db().NextId(); }
int ModelChanges_i::PeekNextObjectId() { return db().PeekNextId(); }

bool ModelChanges_i::ChangedAfter(int object, int stamp, int test) {
    const Stamps_s stamps = stampsOf(object);
    return (test == 0 ? stamps.content : test == 1 ? stamps.members : stamps.position) > stamp;
}

// The span leaves out `first` and takes in `second`: 5 and 8 give the traces with the stamps 6, 7
// and 8. Zero or less for `second` means no upper end.
std::vector<StampEntry_s> ModelChanges_i::ListDeletedSince(int first, int second) {
    std::vector<StampEntry_s> entries;
    for (const int id : db().Ids(DB_DELETED_TRACE))
        if (const auto* trace = db().Get<db_deleted_s>(id);
            trace && trace->stamp > first && (second <= 0 || trace->stamp <= second) && !hasComeBack(*trace))
            entries.push_back({trace->object, trace->guid, trace->objectType});
    return entries;
}

void ModelChanges_i::GetModificationStamps(int& first, int& second) {
    first = currentStamp();
    second = 0;
}
std::string ModelChanges_i::GetWriteOutStampGuid() { return metaText("baseline"); }
bool ModelChanges_i::SetStamp(const std::string& key, const std::string& value) {
    if (!state().open || key.empty()) return false;
    db().SetExtra("stamp:" + key, value);
    return true;
}
std::string ModelChanges_i::GetStamp(const std::string& key) { return db().Extra("stamp:" + key); }

// Turned on twice and off twice, the depth goes 1, 2, 1, 0: the first call opens the bracket, the
// last one ends it. A surplus call to turn it off finds 0 and does nothing.
void ModelChanges_i::SetBufferComponents(int on) {
    Changes_s& c = changes();
    if (on) {
        if (c.bufferDepth++ == 0) c.brackets.push_back(std::make_unique<ChangeBracket>());
    } else if (c.bufferDepth > 0 && --c.bufferDepth == 0) {
        // The depth is 0 already, and the member is emptied before `last` dies at the end of this
        // block. A call that comes back then opens a new bracket in an empty vector.
        const auto last = std::move(c.brackets);  // its end updates what depends on the changes, and may come back here
        c.brackets.clear();
    }
}
void ModelChanges_i::SetKeepDisabled(int value) { changes().keepDisabled = value; }
// Disabling hides the status without losing it: a status of 1 is answered as 0 while disabled, and
// as 1 again afterwards.
int ModelChanges_i::GetKeepStatus() { return changes().keepDisabled ? 0 : changes().keepStatus; }
void ModelChanges_i::SetKeepStatus(int value) { changes().keepStatus = value; }

}  // namespace model

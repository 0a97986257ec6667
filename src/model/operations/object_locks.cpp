/*
 * Locks or unlocks the selected objects, or counts how many are locked. Both changes run through
 * one routine that takes the model's operation as a member pointer, so they share the descent into
 * components and assemblies, the cancelling and the report. The count looks at the selected
 * objects themselves, without their contents.
 */
#include "model/operations/object_locks.h"

#include <functional>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/modify.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"

namespace {

using Operation_t = bool (model::Model_i::*)(int);

bool changeWhole(int id, Operation_t operation) {  // a component or an assembly with all that it holds
    // The holder comes first: where it refuses, its contents stay untouched.
    if (!(models().*operation)(id)) return false;
    Ids_t inside;
    switch (models().dbGetObjectType(id)) {
        case DB_ASSEMBLY: inside = models().GetAssemblyService()->GetAssemblyObjects(id, 1, 0); break;
        case DB_JOINT:
        case DB_MACRO: inside = models().GetChildren(id); break;
        default: break;
    }
    // Contents can be components again, hence the recursion. Their failures aren't counted: a
    // component that is locked with one refusing part still adds one to done.
    for (const int one : inside) changeWhole(one, operation);
    return true;
}

int change(const char* report, Operation_t operation) {
    int done = 0, failed = 0;
    const Ids_t selected = mopGetSelectedObjects();
    const model::ChangeBracket bracket;  // a connection may have waited for several parts
    for (const int id : selected) {
        if (model::CancellableChange_c::IsCancelled(done + failed, selected.size())) return 0;
        // The condition picks the counter to raise; three objects with one refusal give 2 and 1,
        // and the answer 1.
        ++(changeWhole(id, operation) ? done : failed);
    }
    if (done || failed) msgShowInfoRaw(tools::FormatText(report, done, failed));
    return done > 0;
}

}  // namespace

int LockSelectedObjects() { return change("Locked: %i, Failed: %i", &model::Model_i::LockObject); }
int UnlockSelectedObjects() { return change("Unlocked: %i, Failed: %i", &model::Model_i::UnlockObject); }

int CheckLockForSelectedObjects() {
    int locked = 0, unlocked = 0;
    const Ids_t selected = mopGetSelectedObjects();
    if (selected.empty()) return 0;
    for (const int id : selected) {
        bool isLocked = false;
        // An object whose state can't be had enters neither count, so a sum of 0 means that none
        // answered.
        if (models().IsObjectLocked(id, isLocked)) ++(isLocked ? locked : unlocked);
    }
    msgShowInfoRaw(locked + unlocked ? tools::FormatText("Locked: %i, Unlocked: %i", locked, unlocked)
                                     : "Unable to communicate with server...");
    return 0;
}

/*
 * Notes in the current store, as attributes of an object, that somebody has moved it or measured
 * it by hand, and reads these notes back.
 */
#include "plana/making/hand_places.h"

#include <optional>

#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {
constexpr const char *name = "__placed by hand", *measured = "__measured by hand";
}

void keepHandPlace(int id, bool isKept) {
    // Nothing is written if the note already says so.
    if (isKept != hasHandPlace(id))
        state().current->store.SetAttribute(id, name, isKept ? std::optional<model::store::Value_t>(1) : std::nullopt);
}

bool hasHandPlace(int id) {
    const model::store::Object_s* row = state().current ? state().current->store.Find(id) : nullptr;
    return row && row->Attribute(name);
}

void noteMeasuredByHand(int set) {
    if (set) state().current->store.SetAttribute(set, measured, 1);
}

bool isMeasuredByHand(int set) {
    const model::store::Object_s* row = isSetKept(set) ? state().current->store.Find(set) : nullptr;
    // A kept set with a single member counts as measured by hand even without the note.
    return row && (row->Attribute(measured) || all().GetMembers(set).size() == 1);  // earlier releases didn't note it
}

}  // namespace drawings

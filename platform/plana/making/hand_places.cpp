#include "plana/making/hand_places.h"

#include <optional>

#include "plana/state.h"

namespace drawings {

namespace {
constexpr const char* name = "__placed by hand";
}

void keepHandPlace(int id, bool isKept) {
    if (isKept != hasHandPlace(id))
        state().current->store.SetAttribute(id, name, isKept ? std::optional<model::store::Value_t>(1) : std::nullopt);
}

bool hasHandPlace(int id) {
    const model::store::Object_s* row = state().current ? state().current->store.Find(id) : nullptr;
    return row && row->Attribute(name);
}

}  // namespace drawings

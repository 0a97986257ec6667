#pragma once

// Fields that the records of drawing objects have in common. For the library's own sources.

#include <cstdint>

#include "plana/records.h"

namespace drawings {

int* viewField(model::store::Record_s&);         // the world in which it stands; null: its kind has none
uint32_t* hiddenField(model::store::Record_s&);  // drPartHidden_e
inline int viewOf(const model::store::Record_s& record) {
    const int* view = viewField(const_cast<model::store::Record_s&>(record));
    return view ? *view : 0;
}
int& currentPlugin();  // the plug-in object that is making others, 0 none

}  // namespace drawings

#pragma once

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "plana/state.h"

namespace drawings {

// Along its line, from the point by which the part was placed
inline double endOffset(int part, bool isStart) {
    const auto* record = model().Get<db_part_s>(part);
    if (!record || state().modelLibrary->IsContourPlate(part)) return 0;
    return isStart ? record->place.d1[0] : record->place.d2[0];
}

}  // namespace drawings

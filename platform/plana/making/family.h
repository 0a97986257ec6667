/*
 * Sorts parts into footings, columns, walls and slabs by the kind in their record.
 */
#pragma once

#include "corpa/records/part.h"
#include "plana/state.h"

namespace drawings {

enum class Family_e { None = 0, PadFooting = 3, StripFooting = 4, Column = 5, Wall = 7, Slab = 8 };  // the tens of db_part_s::kind

// Units are dropped: kinds 50 to 59 are all Column, while 61 gives an unnamed value.
inline Family_e familyOf(const db_part_s& part) { return Family_e(part.kind / 10); }
inline Family_e familyOf(int object) {
    const auto* part = model().Get<db_part_s>(object);
    return part ? familyOf(*part) : Family_e::None;
}
inline bool isAnyFooting(Family_e family) { return family == Family_e::PadFooting || family == Family_e::StripFooting; }

}  // namespace drawings

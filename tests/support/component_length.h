#pragma once

#include <string>

#include "corpa/records/component.h"
#include "corpa/store/store.h"

// A length that a user of the custom component can change: it moves the second end of the part.
inline void addLength(int component, const std::string& name, int part, double value, const Vector_c& direction) {
    db_distance_s length;
    length.name = name;
    length.object = part;
    length.subObject = 2;
    length.value = value;
    length.direction = direction;
    model::store::Db().Insert(length, component);
}

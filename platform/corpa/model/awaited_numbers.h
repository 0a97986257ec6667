#pragma once

#include "corpa/records/object.h"

namespace model {

Ids_t GetMarkedForNumbering();  // by `MarkForNumbering`: the drawing command that waits for their numbers goes on after the next run

}  // namespace model

#pragma once

// What the element "Size" says in marks of bolts and of holes. For the library's own sources.

#include <string>

#include "corpa/records/connectors.h"

namespace drawings {

std::string boltSize(int bolts, int world);  // "M20", of holes "Ø22", unless an option has a text for them; `world`: of the view

std::string slotSize(const db_bolt_s&, double hole);  // "Ø40x18", length first, whichever way the group runs

}  // namespace drawings

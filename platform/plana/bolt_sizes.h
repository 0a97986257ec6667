#pragma once

// What the element "Size" says in marks of bolts and of holes. For the library's own sources.

#include <string>

namespace drawings {

std::string boltSize(int bolts, int world);  // "M20", of holes "Ø22", unless an option has a text for them; `world`: of the view

}  // namespace drawings

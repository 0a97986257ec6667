#pragma once

// The one guard against what takes more memory than there is: a file made to fill it, a count that nobody meant. All that the kit calls
// runs inside it, so that only the deed ends, and the user's work stays open.

#include <functional>

namespace fenestra {

bool Guarded(const std::function<void()>& deed);  // false: it was given up, and the handler told of it
void SetMemoryHandler(void (*handler)());         // takes back what the deed had begun, and tells the user

}  // namespace fenestra

#pragma once

// Parts of the current drawing as they are stored: a plan has too many to copy each of them.

#include <functional>

#include "plana/records/objects.h"

namespace drawings {

void eachPartRecord(const std::function<void(const drPart_s&)>& visit);  // which changes nothing

}  // namespace drawings

#pragma once

// For the library's own sources.

#include "plana/records.h"

namespace drawings {

// How deep a plan goes that nothing but a sloping roof lies above: from its ridge to its eaves, with the purlins on it. All others: as deep
// as they are.
drBox_s withSlopingRoof(const drView_s&);

}  // namespace drawings

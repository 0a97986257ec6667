#pragma once

#include <cstddef>

namespace analysis {

// Parts of the last imported file that have been deleted here since they were sent: they stay so, unless the engineer has changed them.
size_t CountLeftDeleted();

}  // namespace analysis

#pragma once

// What results depend on beyond the building model: catalogs and filters. The store tells of its own changes, these tell nobody.

#include <cstdint>
#include <functional>

namespace analysis {

uint64_t SurroundingsRevision();                        // raised with every change of them
void SetFilterRevision(std::function<uint64_t()> ask);  // that of the filters which parts are asked to pass

}  // namespace analysis

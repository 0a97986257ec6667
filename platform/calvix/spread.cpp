/*
 * Each call builds a fresh Spreader_c, asks it one thing and drops it; loadsOn passes 0 as the
 * weight group.
 */
#include "calvix/spread.h"

#include "calvix/spreading/spreader.h"

namespace analysis {

std::vector<Load_s> spreadLoads(const Frame_s& frame, const Ids_t& loads, int weightGroup) {
    return spreading::Spreader_c(frame, loads, weightGroup).Spread();
}

Ids_t loadsOn(const Frame_s& frame, const Ids_t& loads) { return spreading::Spreader_c(frame, loads, 0).Acting(); }

}  // namespace analysis

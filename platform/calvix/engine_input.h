#pragma once

// What the frame solver gets, as its input.json holds it: metres and newtons. For the library's own sources.

#include <nlohmann/json_fwd.hpp>
#include <vector>

#include "calvix/frame.h"
#include "calvix/spread.h"

namespace analysis {

class AnalysisModel_i;
nlohmann::json engineInputOf(AnalysisModel_i&, const Frame_s&, const std::vector<Load_s>&);

}  // namespace analysis

#pragma once

// The roads from the analysis library back into the application.

#include <memory>

#include "geometry/plain.h"

namespace analysis {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);  // null: a private system again

}  // namespace analysis

#pragma once

#include <memory>

#include "geometry/plain.h"

namespace drawings {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);  // null: a private system again

}  // namespace drawings

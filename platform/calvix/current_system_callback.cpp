/*
 * Passes ownership of the given transformation callback on to the geometry module, which receives
 * it.
 */
#include "calvix/callbacks.h"
#include "geometry/current_system.h"

namespace analysis {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace analysis

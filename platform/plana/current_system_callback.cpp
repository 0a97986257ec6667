/*
 * Passes the callback, with its ownership, on to the geometry module, null included.
 */
#include "plana/current_system_callback.h"

#include "geometry/current_system.h"

namespace drawings {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace drawings

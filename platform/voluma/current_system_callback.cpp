/*
 * Hands the caller's callback, ownership included, straight on to geometry::SetSystemCallback;
 * nothing is kept here.
 */
#include "voluma/query_interface.h"

#include "geometry/current_system.h"

namespace solids {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace solids

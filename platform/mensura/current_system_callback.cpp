/*
 * Hands the callback, and with it the ownership, on to geometry's SetSystemCallback.
 */
#include "mensura/chains.h"

#include "geometry/current_system.h"

namespace dimensioning {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace dimensioning

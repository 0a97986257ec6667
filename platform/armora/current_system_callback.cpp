/*
 * Takes the callback over from the caller and moves it on to the geometry code.
 */
#include "armora/bars.h"

#include "geometry/current_system.h"

namespace reinforcement {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace reinforcement

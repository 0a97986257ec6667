/*
 * Passes the callback on to geometry and gives up its ownership in doing so.
 */
#include "indexa/catalogs.h"

#include "geometry/current_system.h"

namespace catalogs {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

}  // namespace catalogs

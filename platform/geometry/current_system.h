#pragma once

// The current coordinate system (the user's work plane), as platform libraries see it. The application registers its own callback
// object; without one a private system stands in, the global one at first, so that each library works alone.
// User-interface thread only.

#include <memory>

#include "geometry/plain.h"

namespace geometry {

void SetSystemCallback(std::unique_ptr<trGlobalTranformationsCallback_i>);  // replaces the one before; null: the private system again

geoTransformation_t Current();
void SetCurrent(const geoTransformation_t&);

Vector_c ToLocal(const Vector_c& globalPoint);
Vector_c ToGlobal(const Vector_c& localPoint);
Vector_c DirectionToLocal(const Vector_c& global);
Vector_c DirectionToGlobal(const Vector_c& local);

class SystemScope {  // another current system for the length of a scope
public:
    explicit SystemScope(const geoTransformation_t& system) : before(Current()) { SetCurrent(system); }
    ~SystemScope() { SetCurrent(before); }
    SystemScope(const SystemScope&) = delete;
    SystemScope& operator=(const SystemScope&) = delete;

private:
    geoTransformation_t before;
};

}  // namespace geometry

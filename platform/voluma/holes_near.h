#pragma once

#include <functional>

#include "geometry/plain.h"

namespace solids {

struct HoleReach_s {  // global: along its axis, as far as it may go, and so wide to each side
    Vector_c from, to;
    double radius = 0;
};

// A long beam that carries hundreds of posts is asked for its solid with each of their connections, and has got more holes each time. Who
// looks only at one place needs those that are there.
//
// For the length of the scope, the solids and forms of objects that `hasMany` names lack the bolt holes that `counts` refuses.
class HolesNear_c {
public:
    HolesNear_c(std::function<bool(int object)> hasMany, std::function<bool(const HoleReach_s&)> counts);
    ~HolesNear_c();
    HolesNear_c(const HolesNear_c&) = delete;
    HolesNear_c& operator=(const HolesNear_c&) = delete;
};

bool AreAllHolesWanted();  // of the body that is being described
bool IsHoleWanted(const HoleReach_s&);

}  // namespace solids

#include "fabrication/nc/nc_profile_names.h"
#include "fundora/pending_call.h"

std::function<void(bool)> ncMakeFlatDesignationListener() {
    return pendingCall("ncMakeFlatDesignationListener"), [](bool) {};
}

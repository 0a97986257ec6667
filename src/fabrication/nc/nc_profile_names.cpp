#include "fabrication/nc/nc_profile_names.h"

namespace {
bool usesFlatDesignation = false;
}

std::function<void(bool)> ncMakeFlatDesignationListener() {
    return [](bool on) { usesFlatDesignation = on; };
}
bool NcUseFlatDesignation() { return usesFlatDesignation; }

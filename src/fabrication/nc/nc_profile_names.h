#pragma once

#include <functional>

std::function<void(bool)> ncMakeFlatDesignationListener();  // of QZ_USE_FLAT_DESIGNATION: plates are named as flats in NC files
bool NcUseFlatDesignation();

#pragma once

// How profiles are named in what goes to the workshop.

#include <functional>
#include <string>

std::function<void(bool)> ncMakeFlatDesignationListener();  // of QZ_USE_FLAT_DESIGNATION: plates are named as flats in NC files
bool NcUseFlatDesignation();

std::string NcProfileText(int part);  // as drawings and reports show it, without inch marks: sizes in its name are in the user's units
std::string NcProfileSizeText(double mm, int decimals);  // the same of one size

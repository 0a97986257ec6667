#include "fundora/misc.h"

// The three definitions come from build.cmake.
std::string unx_get_version_text() { return PRODUCT_VERSION; }
std::string unx_get_version_label_text() { return PRODUCT_VERSION " (build " BUILD_NUMBER ")"; }
std::string unx_get_build_number_text() { return BUILD_NUMBER; }
std::string unx_get_revision_date_text() { return REVISION_DATE; }

#include "dialogs/attribute_records.h"

#include <vector>

// A dialog whose values go into attribute files adds its layout and its record here.

std::span<const gr_resource_t> diaRecordLayouts() {
    static const std::vector<gr_resource_t> layouts = {};
    return layouts;
}

void* diaRecordOfDialog(std::string_view) { return nullptr; }

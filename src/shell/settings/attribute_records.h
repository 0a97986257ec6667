#pragma once

// The records behind the rows of dialogs/attributes/attribute_files.h, gathered from the modules that own them.

#include <span>
#include <string_view>

#include "base/attributes/attribute_resources.h"

std::span<const gr_resource_t> diaRecordLayouts();
void* diaRecordOfDialog(std::string_view dialog);  // null: none

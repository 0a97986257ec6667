#pragma once

#include <string_view>

#include "ambra/store.h"

namespace environment {

bool AcceptsPacket(const SharedStore_c&, std::string_view folder, std::string_view file);  // it is whole and follows the store's baseline

}  // namespace environment

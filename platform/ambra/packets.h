#pragma once

#include <string_view>

#include "ambra/store.h"

namespace environment {

// What the function of a read-in also hears: others have changed an entry, too, and differently. Ours keeps its value.
constexpr auto Kept = static_cast<ObjectOperation_e>(0);

bool AcceptsPacket(const SharedStore_c&, std::string_view folder, std::string_view file);  // it is whole and follows the store's baseline

}  // namespace environment

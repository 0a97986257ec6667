#pragma once

#include <string_view>

namespace units {

double FactorByName(int quantity, std::string_view name);  // to the internal unit; 0 when the quantity has no such unit

}  // namespace units

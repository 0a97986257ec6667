#pragma once

#include <span>

int dia_view_set_values(std::span<const int> ids, std::span<const int> subIds);  // as the value of the filter row that is edited

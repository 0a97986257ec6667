#pragma once

#include <span>

int SetValueFieldFromPicked(std::span<const int> ids, std::span<const int> subIds);  // as the value of the filter row that is edited

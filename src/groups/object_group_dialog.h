#pragma once

#include <span>

int SetValueFieldFromPicked(std::span<const int> ids, std::span<const int> subIds);  // as the value of the filter row that is edited
void diaObjectGroupRegisterAttributeFunctions();                                     // how these dialogs load and save their sets

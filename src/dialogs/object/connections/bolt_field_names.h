#pragma once

// The field of the wanted unit kind that belongs to the same group of the current dialog object. Empty: there is none.

#include <string>

std::string odGetBoltFieldNameByFieldType(int unitKind, const std::string& field);      // standard, size
std::string odGetHoleFieldNameByFieldType(int unitKind, const std::string& field);      // type, direction
std::string odGetLongHoleFieldNameByFieldType(int unitKind, const std::string& field);  // distance: the length of the slot
std::string odGetStudFieldNameByFieldType(int unitKind, const std::string& field);      // standard, size, length

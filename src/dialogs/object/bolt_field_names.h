#pragma once

// The field of the wanted unit kind that belongs to the same group of the current dialog object. Empty: there is none.

#include <string>

std::string odGetBoltFieldNameByFieldType(int unitKind, const std::string& field);
std::string odGetStudFieldNameByFieldType(int unitKind, const std::string& field);

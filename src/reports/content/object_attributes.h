#pragma once

#include <string>

// The value of a report attribute ("ASSEMBLY.WEIGHT") of an object. type: of the value, 0 integer, 1 double, 2 text. wanted: bits of the
// kinds that may be given, 3 as users see it.
bool tplGetObjectAttribute(const std::string& name, int id, std::string& text, int& integer, double& real, int& type, int wanted);

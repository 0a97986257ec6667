#pragma once

#include <string>

// The value of a report attribute ("WEIGHT", "ASSEMBLY.MAINPART.PROFILE") or a user-defined one, in the units of the model.
// type: of the value, 0 integer, 1 double, 2 text. wanted: one of these, or 3 for any. The outputs of the other types become 0 or empty.
bool tplGetObjectAttribute(const std::string& name, int id, std::string& text, int& integer, double& real, int& type, int wanted);

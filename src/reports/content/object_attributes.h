#pragma once

// Report attributes ("WEIGHT", "ASSEMBLY.MAINPART.PROFILE") and user-defined ones without a template, in the units of the model.
// wanted: 0 integer, 1 double, 2 text, 3 any. Types of values: 1 integer, 2 double, 3 text. Nothing is converted: a number that the value
// doesn't hold is 0, and a number is no text.

#include <span>
#include <string>
#include <vector>

bool tplGetObjectAttribute(const std::string& name, int id, std::string& text, int& integer, double& real, int& type, int wanted);

// The first ten names. Arrays run beside the names, `types` may be null; texts are appended, for a wanted one that is missing "Error".
// True when any name was answered.
bool tplGetObjectAttributes(std::span<const std::string> names, int id, int wanted, std::vector<std::string>& texts, int* integers,
                            double* reals, int* found, int* types);

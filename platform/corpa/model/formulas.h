#pragma once

// Formulas of components: they set a parameter, a distance, or a property of a member.

#include <string>

namespace model {

constexpr const char* VariableValue = "proVALUE";  // the property of parameters and distances that a formula sets

std::string GetFormula(int object, const std::string& property = VariableValue);  // "" none

// component 0: the model's own parameters. An empty formula takes the old one away. False leaves it: the formula can't be read, speaks of
// something unknown (`fault`), or depends on its own result.
bool SetFormula(int component, int object, const std::string& property, const std::string& formula, std::string& fault);

}  // namespace model

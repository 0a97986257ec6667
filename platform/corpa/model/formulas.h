#pragma once

// Formulas of components: they set a parameter, a distance, or a property of a member.

#include <string>

namespace model {

constexpr const char* VariableValue = "proVALUE";      // the property of parameters and distances that a formula sets
constexpr const char* MemberCreation = "proCREATION";  // of members: where the formula gives 0, the component is built without them

std::string GetFormula(int object, const std::string& property = VariableValue, int sub = 0);  // "" none

// component 0: the model's own parameters, and objects outside components. An empty formula takes the old one away. False leaves it: the
// formula can't be read, speaks of something unknown (`fault`), depends on its own result, or gives what the property doesn't take.
bool SetFormula(int component, int object, const std::string& property, const std::string& formula, std::string& fault, int sub = 0);

// With the values as they are now it divides by 0, or takes the root of a negative number. Its result counts as 0.
bool IsImpossible(int component, const std::string& formula);

// Whether a formula speaks of this variable of a component; those of the model itself (0) are known in all components.
bool IsUsedInFormulas(int component, const std::string& name);

}  // namespace model

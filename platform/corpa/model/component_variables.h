#pragma once

// Parameters, distances and formulas of one component: what its users set, and what follows from it for the members.

#include <map>
#include <string>

#include "corpa/records/object.h"

struct db_equation_s;

namespace model {

// Gives members their values and places; 0: those of the model. False: formulas ask for each other. `without`: members that got no profile
// from their formulas, and why.
bool ApplyVariables(int component, std::map<int, std::string>* without = nullptr);
bool ApplyFormula(int component, const db_equation_s&);  // to the property that it sets; false: refused
Ids_t MembersLeftOut(int component);  // by their formulas for MemberCreation. They are still there, so that others can ask them

}  // namespace model

#pragma once

// Parameters, distances and formulas of one component: what its users set, and what follows from it for the members.

#include "corpa/records/object.h"

struct db_equation_s;

namespace model {

bool ApplyVariables(int component);  // gives members their values and places; 0: those of the model. False: formulas ask for each other
bool ApplyFormula(int component, const db_equation_s&);  // to the property that it sets; false: refused
Ids_t MembersLeftOut(int component);  // by their formulas for MemberCreation. They are still there, so that others can ask them

}  // namespace model

#pragma once

// Fields of the current object dialog that depend on its support conditions.

enum class odSupportField_e { Condition, UseRestraints, RestraintSection, RestraintCombination, Restraint };

// restraint: 1 to 6 the types of ux, uy, uz, rx, ry, rz; 7 to 12 their springs; else 0.
void od_apply_support_rule(odSupportField_e, double value, int restraint = 0);

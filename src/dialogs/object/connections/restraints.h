#pragma once

// The analysis restraints of the current dialog object, whose fields show one section at a time: the main part or a secondary one.

namespace model {
class RestraintValues_c;
}

model::RestraintValues_c& od_restraints();  // of all its sections
inline int od_current_restraint_section = 0;

bool od_take_restraint_section();  // from "restraints_sec"; false without that, as the next one
bool od_set_restraint_section(int section);

// In the current kit dialog
void od_enable_restraint_fields(bool on);
void od_apply_restraint_combination(int combination);              // 0, 2 fixed; 1, 3 pinned; 4 as the user chooses
void od_restraint_component_changed(int component, double value);  // 1 to 6 the types of ux, uy, uz, rx, ry, rz; 7 to 12 their springs
void od_apply_support_condition(int condition);                    // 0 connected, 1 supported
void od_refresh_restraint_fields();                                // greys and hides them by what they show; the picture follows the types

enum class odSupportField_e { Condition, UseRestraints, RestraintSection, RestraintCombination, Restraint };
void od_apply_support_rule(odSupportField_e, double value, int component = 0);  // the user has changed this field

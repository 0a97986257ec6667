#pragma once

// The analysis restraints of the current dialog object, whose fields show one section at a time: the main part or a secondary one.

inline int od_current_restraint_section = 0;

bool od_take_restraint_section();  // from "restraints_sec"; false without that
void od_enable_restraint_fields(bool on);
void od_apply_restraint_combination(int combination);

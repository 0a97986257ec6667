#pragma once

// Between the values of a part dialog and the record of a part.

#include "corpa/objects/part_forms.h"
#include "corpa/records/part.h"
#include "dialogs/parts/part_attributes.h"

void dia_part_attr_from_part(const db_part_s&, dia_part_attr_t&);  // the toggles too, as a dialog begins with them

// The values whose toggles are on. A profile that the part can't have is left out, and so is one of another type than the part's
// own unless the dialog is for upright parts: then the answer is false. Their levels are no part of the record.
bool dia_part_attr_to_part(const dia_part_attr_t&, db_part_s&);
bool dia_column_attr_to_part(const dia_part_attr_t&, db_part_s&);
bool dia_twin_attr_to_part(const dia_part_attr_t&, db_part_s&);

// Records of new parts, from the applied values of an object dialog; an empty name means the steel beam or column.
// False: no dialog of this family, or levels that make no column.
bool dia_new_part_from_object_name(const char* objectDialog, db_part_s&);
bool dia_construct_curved_part_by_settings(db_part_s&, const Vector_c& start, const Vector_c& between, const Vector_c& end);
bool dia_new_column_from_object_name(const char* objectDialog, db_part_s&, double& bottom, double& top);
bool dia_new_crosssection_part(db_part_s&, double& bottom, double& top);
void dia_new_twin_member(db_part_s&);
model::TwinSettings_s dia_twin_profile_values();
bool dia_new_plate_from_object_name(const char* objectDialog, db_part_s&);
void dia_new_plate_from_variant(int variant, db_part_s&);  // model::PlateKind_e
void dia_new_cut_part(db_part_s&);                         // that a polygon cuts out

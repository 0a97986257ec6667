#pragma once

// Part dialogs that show the values of a part. The applied values stay as they are until the user applies these.

#include <optional>
#include <utility>

#include "corpa/records/part.h"
#include "dialogs/parts/part_attributes.h"

dia_part_dialog_entry_t& dia_part_dialog_of(const db_part_s&);

// Opens the dialog of the part's kind. For the caller "object_attr" only its user-defined attributes are read. False: no part.
bool dia_set_part_dialog_from_part(int id, const char* caller);
void dia_part_dialog_get_from_selection(dia_part_dialog_entry_t&);  // the first selected part, into the current dialog

std::optional<db_part_s> dia_read_part(int id);     // also cut parts and added material
bool dia_check_part_is_vertical(const db_part_s&);  // in the current system; tells the user when it is not

geoTransformation_t dia_system_of_levels(diaPartFamily_e);         // the work plane for orthogonal beams; those of columns are global
std::pair<double, double> dia_levels_of_column(const db_part_s&);  // of its start and its end
void dia_reverse_part(db_part_s&);                                 // it runs the other way, in the same place

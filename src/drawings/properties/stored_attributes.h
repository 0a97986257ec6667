#pragma once

#include <string>

#include "corpa/store/record.h"

class drDimensionBase_c;
class grclaDimensionSetBase_c;

// What a new drawing object looks like: as its dialog was last applied, or as a saved file of that dialog says. 1 done.
int gr_stored_attributes_to_record(int type, int kind, const std::string& file, model::store::Record_s& record);
int gr_dimension_file_to_dimension(const std::string& file, drDimensionBase_c&, grclaDimensionSetBase_c*);

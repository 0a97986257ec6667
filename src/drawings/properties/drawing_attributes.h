#pragma once

#include <string>

class drDrawing_c;

// Attribute sets of the drawing dialogs, put into new drawings. A null set is the stored one of the kind. 1 done.
int gr_drawing_attributes_to_object(drDrawing_c&, const void* set, int kind);
int gr_gdrawing_attributes_to_object(drDrawing_c&, const void* set);
int gr_included_single_part_file_to_drawing(drDrawing_c&, const std::string& file);

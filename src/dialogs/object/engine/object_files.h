#pragma once

// The values of the current dialog object in attribute files: lines such as `beam_attributes.comment "check"`. Lines of unknown attributes,
// of another type, and a number that ends the file without ending its line are passed over. One sub-dialog: attribute_values.h.

#include <string>
#include <vector>

#include "dialogs/object/engine/layers.h"

struct od_attribute_s;

struct od_file_value_s {
    od_attribute_s* attribute;
    od_value_s value;
};
std::vector<od_file_value_s> od_parse_attribute_file(ToolFile_c*);

// 1 when a line named an attribute.
int od_load_attribute_file(const std::string& file);        // into the applied layer, and the kit dialogs that are open
int od_load_named_attribute_file(const std::string& name);  // the same without the extension
int od_read_attribute_file_to_dial(const std::string& file);

int od_read_attribute_file_with_callback(const std::string& name, int subDialog, const od_value_setter_t&);  // 1 when there is such a file
int od_save_attributes_common(const char* kitDialog, bool isSaveAs);                                         // 1 saved

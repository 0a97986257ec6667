#pragma once

// The fields of the bolt dialog: its menus from the bolt catalog, and the rules that tie its fields together. They are bound to the applied
// values, but reading and writing them here leaves those as they are.

#include <string>
#include <vector>

#include "dialogs/parts/bolt_attributes.h"

constexpr const char* diaBoltDialog = "screw_attrib";

bool dia_screw_display_dialog();  // with the applied values; it becomes the current dialog

// The others mean the current dialog.
dia_screw_attr_t dia_screw_read_fields();
// With the menus of its standard and size. False: the catalog lacks one of the two. What a menu can't show has its toggle switched off.
bool dia_screw_write_fields(const dia_screw_attr_t&);
void dia_screw_fill_standard_menu(const std::string& shown = "");  // the default first, the others in natural order
void dia_screw_fill_stud_length_menu();
void dia_screw_label_distances();  // by the shape of the group

std::vector<std::string> dia_screw_format_size_list(const std::vector<double>&);  // each text once

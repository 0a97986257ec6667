#pragma once

// The drawing side's pair of tables: the layouts of its records, and which dialog has which. Everything here makes them the pair in force
// before it reads or writes, because the model side registers its own.

#include <string>
#include <string_view>

struct gr_attr_dialog_t;
struct gr_dim_at_t;

void grRegisterDrawingResources();
std::string_view gr_get_dialog_layout_name(std::string_view dialog);               // whatever pair is registered; empty: no drawing dialog
void gr_set_dialog_layout_name(std::string_view dialog, std::string_view layout);  // a new row, or another layout for an old one
bool SetDrawingDialogEnables(const char* dialog, int value);                       // in its working set; false: no drawing dialog

bool gr_read_attribute_file_with_layouts(const char* dialog, void* set, const std::string& path);
bool gr_write_attribute_file_with_layouts(const char* dialog, const void* set, const std::string& file);  // into the model's attributes
bool gr_save_setting(const gr_attr_dialog_t&, const void* set, const std::string& file);  // the same, as it is when it was read
bool gr_set_int_field_by_name(std::string_view layout, std::string_view field, int value, void* record);  // not in nested records
int gr_reset_before_load(std::string_view dialog, void* set);  // so that fields which a file leaves out don't keep what was there. Always 1

// Settings of dimensions by the name of their file, without ending. What the file leaves out is as in a new dimension, or, if not by
// dialog, stays as it is in the set.
bool gr_load_dim_attributes(const std::string& name, bool byDialog, gr_dim_at_t& set);

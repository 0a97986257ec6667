#pragma once

// The attribute sets of the drawing dialogs (attribute_dialog_table.h): how they begin, and copies of them. New drawings, views and objects
// look as the stored set of their dialog says.

#include "drawings/properties/attribute_records.h"

struct gr_attr_dialog_t;

void InitDrawingAttributeSets();  // at each model opening: defaults, then the files "standard" of model, project, firm and system
void ResetDrawingAttributeSetsToDefaults();                    // without the files
void gr_begin_dialog_set(const gr_attr_dialog_t&, void* set);  // the values that are built in, and over them those of "standard"

// gr_copy_…: the set as last applied into yours. gr_store_…: yours as if it had been applied. 0: you gave none.
#define GR_COPY(operation, dialog, record) int operation(record* to);
#define GR_COPY_WORKING(operation, dialog, record) int operation(record* to);  // as it stands in the dialog, applied or not
#define GR_STORE(operation, dialog, record) int operation(const record* from);
#include "drawings/attributes/set_operations.inc"
#undef GR_COPY
#undef GR_COPY_WORKING
#undef GR_STORE
gr_dim_at_t* gr_get_dim_attrib();  // the stored set itself

#pragma once

#include <span>

// Dimensions: between the sets of dialogs, the settings of drawings, and single dimensions.

#include <cstdint>

#include "drawings/properties/attribute_records.h"
#include "plana/records/dimensions.h"
#include "plana/records/drawing.h"

class drDimensionBase_c;
class grclaDimensionSetBase_c;

// Which dimensions a drawing of a part, an assembly or a cast unit gets. Types: 1 general arrangement, 2 single part, 3 assembly,
// 4 multi-drawing, 5 6 cast unit.
void gr_dcd_update_dependent_fields(const char* dialog);                                 // greys those that others switch off
const char* gratGetDimensioningAttributesDialogName(int drawingType);                    // null: none
bool TryGetAppliedDimensioningAttributes(int drawingType, gr_dcd_at_t&);                 // as the dialog stands
bool gr_dcd_load_applied_attributes(const char* file, int drawingType, gr_dcd_at_t&);    // that, with what the file says
const char* gr_dcd_check_attributes(const gr_dcd_at_t&, bool onlyEnabled);               // the key of a message, or null
void gr_dcd_get_from_drawing(gr_dcd_at_t&, const drDrawing_s&);                          // check boxes are off
void gr_dcd_put_to_drawing(const gr_dcd_at_t&, drDrawing_s&);                            // all values
void gr_dcd_modify_drawing(uint64_t& changes, drDrawing_s&, const gr_dcd_at_t& edited);  // bit 0

// How they look in the whole drawing. The changes are bits: 0 the drawing, 10 its dimensions, 11 their places.
const char* gr_dd_check_attributes(const gr_dd_at_t&, bool onlyEnabled, const char* parentDialog);
const char* gr_ddpl_check_attributes(const gr_ddpl_at_t&, bool onlyEnabled);
void gr_dd_get_from_drawing(gr_dd_at_t&, const drDrawing_s&);
void gr_ddpl_get_from_drawing(gr_ddpl_at_t&, const drDrawing_s&);
void gr_dd_put_to_drawing(const gr_dd_at_t&, drDrawing_s&);
void gr_dd_modify_drawing(uint64_t& changes, drDrawing_s&, const gr_dd_at_t& edited);
void gr_ddpl_modify_drawing(uint64_t& changes, drDrawing_s&, const gr_ddpl_at_t& edited);
void gr_dd_update_drawing_dimensions(uint64_t changes, const drDimensionSettings_s&);  // the dimensions that have no settings of their own

// Single dimensions. The set, if any, is that which the dimension belongs to.
void gr_dim_from_dimension(gr_dim_at_t&, const drDimension_s&, const grclaDimensionSetBase_c* set);
// A line's dimensions may differ in their texts, marks and more: what does isn't ticked, so that Modify leaves it as it is.
void gr_untick_where_dimensions_differ(gr_dim_at_t&, std::span<const drDimension_s> line);
void gr_dim_to_dimension(const gr_dim_at_t&, drDimension_s&, grclaDimensionSetBase_c* set, bool onlyEnabled);
void gr_dimpl_from_dimension(gr_dimpl_at_t&, const drDimension_s&);
void gr_dimpl_to_dimension(const gr_dimpl_at_t&, drDimension_s&, bool onlyEnabled);

#pragma once

// The layout of a drawing: its sheet, the sizes and scales that may be taken, and how the views stand on it.

#include <cstdint>
#include <string>
#include <vector>

#include "drawings/properties/attribute_records.h"
#include "plana/records/drawing.h"
#include "plana/records/layout.h"

std::vector<gr_layout_size_t> gr_fixed_sizes_of_layout(const std::string& name);  // none where there is no such layout

// Dialogs
const char* GetLayoutDialogName(int drawingType);                        // null: none
const char* CheckLayoutAttributes(const gr_dl_at_t&, bool onlyEnabled);  // the key of a message, or null
void NormalizeLayoutTakeMode(gr_dl_at_t&);                               // take_calc follows take_fixed
int IncludedSinglePartFieldChanged(const char* dialog, const char* field);
int UpdateIncludedSinglePartFields(const char* dialog, int include);  // 1 done
void gr_layout_fill_menu(const char* field);                          // of the current dialog, with the names of all layouts
void gr_layout_fill_sheets(const char* field, const std::string& layout);
bool gr_is_valid_value_list(const char* text);  // numbers, or nothing

// Drawings. The changes are bits: 1 the layout, 16 included single parts, 24 their attribute file.
void FillLayoutAttributesFromDrawing(gr_dl_at_t&, const drDrawing_s&);                           // check boxes are off
void PutLayoutAttributesToDrawing(const gr_dl_at_t&, drDrawing_s&);                              // all values
void ApplyLayoutAttributesToDrawing(uint64_t& changes, drDrawing_s&, const gr_dl_at_t& edited);  // enabled values that differ
bool CopyLayoutAttributes(const gr_dl_at_t&, drLayoutSet_s&);
bool CopyLayoutAttributesFromFile(const char* file, int drawingType, drLayoutSet_s&);

#pragma once

// Between the attribute sets of the drawing dialogs and what a drawing is made from.

#include <string>

#include "drawings/properties/attribute_records.h"

class drDrawing_c;
struct drDrawing_s;

// Into a new drawing, with its name and titles. A null set is the stored one of the kind (drawings::DrawingKind_e). 1 done.
int gr_drawing_attributes_to_object(drDrawing_c&, const void* set, int kind);
int gr_gdrawing_attributes_to_object(drDrawing_c&, const void* set);
int gr_included_single_part_file_to_drawing(drDrawing_c&, const std::string& file);  // for the views of single parts in another drawing

struct grStoredDrawingTexts_t {  // of the stored set
    std::string texts[4];        // name and titles
    int sheet = 1;
    bool isForOne = false;           // cast units: for this one alone
    bool hasObjectSettings = false;  // its object-level settings are switched on
};
grStoredDrawingTexts_t gr_stored_drawing_texts(int kind);

// From a drawing; its texts are those of the current one.
void gr_fill_drawing_attribute_subsets(gr_wdr_at_t& set, const drDrawing_s&);
void gr_fill_gdrawing_attribute_subsets(gr_gdr_at_t& set, const drDrawing_s&);

// Reads a saved file of the kind's dialog, stores it as if it had been applied, and puts it into the drawing. Kinds as the programming
// interface counts them: 1 general arrangement, 2 single part, 3 assembly, 5 6 cast unit; others answer false.
bool gr_load_drawing_attributes_for_kind(int kind, const std::string& file, drDrawing_c&, int& sheet);

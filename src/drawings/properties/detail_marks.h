/*
 * Carries the ticked values of an attribute set over to what a drawing keeps about details and
 * reference labels. A value is taken only where its _en is set, so the others stay as the record
 * has them.
 */
#pragma once

#include "drawings/properties/attribute_records.h"
#include "drawings/properties/view_mark_content.h"
#include "plana/records/drawing.h"

// What a drawing says about the look of its details
bool gr_detail_modify_drawing(const gr_detail_label_at_t& edited, drDetailSet_s&);  // the ticked values; true: something differs now

// Fits each record with these field names. Unlike gr_detail_modify_drawing it does not tell
// whether something changed.
template <class Set>
void gr_modify_reference_label(const Set& set, drLabel_s& label) {  // of the views that sections or details make
    if (set.ViewLabelPosition_en) label.position = set.ViewLabelPosition;
    if (set.ViewLabelHorizontalPosition_en) label.horizontal_position = set.ViewLabelHorizontalPosition;
    if (set.ViewLabelMarkSymbolColor_en) label.symbol_colour = set.ViewLabelMarkSymbolColor;
    if (set.ViewLabelMarkSymbolIndex_en) label.symbol_index = set.ViewLabelMarkSymbolIndex;
    if (set.ViewLabelMarkSymbolSize_en) label.symbol_size = set.ViewLabelMarkSymbolSize;
    // One tick governs both the length and its type.
    if (set.ViewLabelLineLength_en) label.custom_length = set.ViewLabelCustomLength, label.line_length_type = set.ViewLabelLineLengthType;
    if (set.ViewMarkA1_en) gr_mark_content_to_record(set.ViewLabelMarkA1, label.tags[0]);
    if (set.ViewMarkA2_en) gr_mark_content_to_record(set.ViewLabelMarkA2, label.tags[1]);
    if (set.ViewMarkA3_en) gr_mark_content_to_record(set.ViewLabelMarkA3, label.tags[2]);
    if (set.ViewMarkA4_en) gr_mark_content_to_record(set.ViewLabelMarkA4, label.tags[3]);
    if (set.ViewMarkA5_en) gr_mark_content_to_record(set.ViewLabelMarkA5, label.tags[4]);
}

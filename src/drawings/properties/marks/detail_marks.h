#pragma once

#include "drawings/properties/attribute_records.h"
#include "drawings/properties/marks/view_mark_content.h"
#include "plana/records/drawing.h"

// What a drawing says about the look of its details
bool gr_detail_modify_drawing(const gr_detail_label_at_t& edited, drDetailSet_s&);  // the ticked values; true: something differs now

template <class Set>
void gr_modify_reference_label(const Set& set, drLabel_s& label) {  // of the views that sections or details make
    gr_label_modify(set, label);
    if (set.ViewLabelPosition_en) label.position = set.ViewLabelPosition;
    if (set.ViewLabelMarkSymbolColor_en) label.symbol_colour = set.ViewLabelMarkSymbolColor;
}

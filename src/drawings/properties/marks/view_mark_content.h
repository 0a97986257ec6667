#pragma once

// One of the five lines that a section mark, a detail mark or the label of a view shows: between its dialog and the drawing.

#include <utility>

#include "drawings/properties/attribute_records.h"
#include "plana/records/sets.h"

void gr_mark_content_to_record(const gr_view_ref_mark_content_at_t&, drContent_s&);  // what is ticked and differs becomes the mark's own
void gr_mark_content_from_record(gr_view_ref_mark_content_at_t&, const drContent_s&);
void gr_show_mark_content_in_parent(const char* contentDialog);  // whether it says something, beside the button that opens it
void gr_show_mark_contents(const char* dialog);                  // the same for all that are below the dialog, as they were applied

template <class Set>
void gr_label_modify(const Set& set, drLabel_s& label) {  // what the sets of labels name alike
    if (set.ViewLabelHorizontalPosition_en) label.horizontal_position = set.ViewLabelHorizontalPosition;
    if (set.ViewLabelMarkSymbolIndex_en) label.symbol_index = set.ViewLabelMarkSymbolIndex;
    if (set.ViewLabelMarkSymbolSize_en) label.symbol_size = set.ViewLabelMarkSymbolSize;
    if (set.ViewLabelLineLength_en) {
        label.custom_length = set.ViewLabelCustomLength;
        label.line_length_type = set.ViewLabelLineLengthType;
    }
    const std::pair<int, const gr_view_ref_mark_content_at_t&> lines[] = {{set.ViewMarkA1_en, set.ViewLabelMarkA1},
                                                                          {set.ViewMarkA2_en, set.ViewLabelMarkA2},
                                                                          {set.ViewMarkA3_en, set.ViewLabelMarkA3},
                                                                          {set.ViewMarkA4_en, set.ViewLabelMarkA4},
                                                                          {set.ViewMarkA5_en, set.ViewLabelMarkA5}};
    for (size_t i = 0; i < label.tags.size(); ++i)
        if (lines[i].first) gr_mark_content_to_record(lines[i].second, label.tags[i]);
}

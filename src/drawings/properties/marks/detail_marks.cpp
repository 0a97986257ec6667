/*
 * Carries the ticked values of an edited detail label over into what a drawing keeps about its
 * details: plain values first, then the five mark contents, then the label of the view. A copy
 * taken beforehand tells whether anything differs now.
 */
#include "drawings/properties/marks/detail_marks.h"

#include "drawings/properties/field_transfer.h"

bool gr_detail_modify_drawing(const gr_detail_label_at_t& set, drDetailSet_s& detail) {
    const drDetailSet_s before = detail;
    gr_modify_library(
        set, detail, grSeenDifference,
        {{"IndexText_en", {"aIndexText"}}, {"DetailMarkSymbolPositionX_en", {"DetailMarkSymbolPositionX", "DetailMarkSymbolPositionY"}}});
    if (set.DetailMarkA1_en) gr_mark_content_to_record(set.DetailMarkA1, detail.tags[0]);
    if (set.DetailMarkA2_en) gr_mark_content_to_record(set.DetailMarkA2, detail.tags[1]);
    if (set.DetailMarkA3_en) gr_mark_content_to_record(set.DetailMarkA3, detail.tags[2]);
    if (set.DetailMarkA4_en) gr_mark_content_to_record(set.DetailMarkA4, detail.tags[3]);
    if (set.DetailMarkA5_en) gr_mark_content_to_record(set.DetailMarkA5, detail.tags[4]);
    gr_modify_reference_label(set, detail.label);
    // The tick of X decides for both coordinates; Y has no tick of its own here.
    if (set.ViewLabelMarkSymbolPositionX_en) {
        detail.label.symbol_x = set.ViewLabelMarkSymbolPositionX;
        detail.label.symbol_y = set.ViewLabelMarkSymbolPositionY;
    }
    return detail != before;
}

/*
 * Checks the values entered for section marks and lays the ticked ones over a drawing's section
 * settings. gr_csym_modify_drawing passes general values, the two end symbols, the five content
 * lines and the label on to helpers, each of which leaves unticked values alone. The label step
 * can also be called by itself. Checking is separate: the modifying functions do not call
 * gr_csym_check, so a caller that wants the limits kept must ask first.
 */
#include "drawings/properties/marks/section_marks.h"

#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/detail_marks.h"

// Offsets must be at least 1, while the arrow sizes may go down to -0.01, so 0 passes, as does a
// value a rounding error below it. The comparison is negated so that NaN fails too. With
// onlyEnabled false, values that are not ticked are checked as well.
const char* gr_csym_check(const gr_csym_at_t& set, bool onlyEnabled) {
    const struct {
        int enable;
        double value, least;
        const char* message;
    } checks[] = {{set.WidthOffset1_en, set.WidthOffset1, 1, "dcsym_err_offset"},
                  {set.WidthOffset2_en, set.WidthOffset2, 1, "dcsym_err_offset"},
                  {set.ArrowLength_en, set.ArrowLength, -0.01, "dcsym_err_arrow_len"},
                  {set.ArrowWidth_en, set.ArrowWidth, -0.01, "dcsym_err_arrow_width"}};
    const char* message = nullptr;
    for (const auto& check : checks)
        if ((check.enable || !onlyEnabled) && !(check.value >= check.least)) message = check.message;  // the last one tells
    return message;
}

namespace {

// One check box covers both coordinates, so x and y change together or not at all.
void modifySymbol(drSectionSymbol_s& symbol, int index_en, int index, int size_en, double size, int place_en, double x, double y) {
    if (index_en) symbol.index = index;
    if (size_en) symbol.size = size;
    if (place_en) {
        symbol.x = x;
        symbol.y = y;
    }
}

}  // namespace

// Unlike the end symbols of the mark, the label's symbol has a check box for each coordinate, so
// one can move without the other.
void gr_csym_modify_label(const gr_csym_at_t& set, drLabel_s& label) {
    gr_modify_reference_label(set, label);
    if (set.ViewLabelMarkSymbolPosX_en) label.symbol_x = set.ViewLabelMarkSymbolPositionX;
    if (set.ViewLabelMarkSymbolPosY_en) label.symbol_y = set.ViewLabelMarkSymbolPositionY;
}

// The result comes from comparing the whole set with a copy taken at the start, so ticking a value
// that is already there does not count as a change. The copy must be taken before the first step
// that writes.
bool gr_csym_modify_drawing(const gr_csym_at_t& set, drSectionSet_s& section) {
    const drSectionSet_s before = section;
    gr_modify_library(set, section, grSeenDifference, {{"", {"text_colour", "CutLineSide", "label_text"}}});  // of new marks alone
    modifySymbol(section.left, set.SectionMarkLeftSymbolIndex_en, set.SectionMarkLeftSymbolIndex, set.SectionMarkLeftSymbolSize_en,
                 set.SectionMarkLeftSymbolSize, set.SectionMarkLeftSymbolPos_en, set.SectionMarkLeftSymbolPositionX,
                 set.SectionMarkLeftSymbolPositionY);
    modifySymbol(section.right, set.SectionMarkRightSymbolIndex_en, set.SectionMarkRightSymbolIndex, set.SectionMarkRightSymbolSize_en,
                 set.SectionMarkRightSymbolSize, set.SectionMarkRightSymbolPos_en, set.SectionMarkRightSymbolPositionX,
                 set.SectionMarkRightSymbolPositionY);
    const struct {
        int enable;
        const gr_view_ref_mark_content_at_t& content;
    } tags[] = {{set.SectionMarkA1_en, set.SectionMarkA1},
                {set.SectionMarkA2_en, set.SectionMarkA2},
                {set.SectionMarkA3_en, set.SectionMarkA3},
                {set.SectionMarkA4_en, set.SectionMarkA4},
                {set.SectionMarkA5_en, set.SectionMarkA5}};
    // Matched by position: tags[0] is A1. The table has five rows, so section.tags must not be
    // longer than that.
    for (size_t i = 0; i < section.tags.size(); ++i)
        if (tags[i].enable) gr_mark_content_to_record(tags[i].content, section.tags[i]);
    gr_csym_modify_label(set, section.label);
    return section != before;
}

/*
 * Copies values between weld marks in drawings and the attribute sets of their dialogs, in both
 * directions. Two lists, one for marks drawn by hand and one for marks of the model's welds, pair
 * a value of the set with its place in the mark and its check box; the functor passed in decides
 * whether the pair is read or written. Presentation, placing, stitch and the shown items don't fit
 * that pattern and are handled beside the lists. The apply functions write what is ticked and
 * differs, and join the answers of their parts into one.
 */
#include "drawings/properties/marks/weld_mark_values.h"

#include <cstddef>
#include <string>
#include <type_traits>

#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shared_subsets.h"
#include "plana/drawings.h"

namespace {

// Each value of a set with that of the mark and the check box beside it, once for both directions.
struct Get_s {
    template <class T, class R>
    void operator()(T& inSet, const R& inMark, int) {
        if constexpr (std::is_array_v<T>)
            grSetText(inSet, drValueOf(inMark));
        else
            inSet = drValueOf(inMark);
    }
};
// Writes one ticked value and remembers whether it differed. One instance goes through a whole
// list, because isChanged gathers over its calls.
struct Apply_s {
    bool isChanged = false;
    template <class T, class R>
    void operator()(const T& inSet, R& inMark, int isEnabled) {
        // The value is first turned into the type that the mark holds, so that a char array is
        // compared as a text and not as an address. An equal value is not assigned and doesn't
        // count as a change.
        const std::decay_t<decltype(drValueOf(inMark))> wanted(inSet);
        if (!isEnabled || drValueOf(inMark) == wanted) return;
        inMark = wanted;
        isChanged = true;
    }
};

// Set and Mark take up the const of the caller: with Get_s the mark is const, with Apply_s the set
// is. A field added here therefore moves in both directions at once.
template <class Move, class Set, class Mark>
void drawnWeld(Move& move, Set& s, Mark& m) {
    move(s.weld_colour, m.weld_colour, s.weld_colour_enable);
    move(s.line_colour, m.line_colour, s.line_colour_enable);
    move(s.wheight, m.wheight, s.wheight_enable);
    move(s.line_shape, m.line_shape, s.line_shape_enable);
    move(s.FontName, m.FontName, s.FontName_en);
    move(s.w_around, m.w_around, s.edge_around_enable);
    move(s.w_workshop, m.w_workshop, s.workshop_site_enable);
    move(s.w_weld, m.reference, s.w_weld_enable);

    move(s.PrefixAboveLine, m.above.prefix, s.PrefixAboveLine_enable);
    move(s.w_size, m.above.size, s.w_size_enable);
    move(s.w_type, m.above.type, s.w_type_enable);
    move(s.w_ftype, m.above.contour, s.w_ftype_enable);
    move(s.w_finish, m.above.finish, s.w_finish_enable);
    move(s.w_angle, m.above.angle, s.w_angle_enable);
    move(s.w_length, m.above.length, s.w_length_enable);
    move(s.w_cc, m.above.cc, s.w_cc_enable);
    move(s.w_RootOpeningAbove, m.above.RootOpening, s.w_RootOpeningAbove_enable);
    move(s.w_EffectiveThroatAbove, m.above.EffectiveThroat, s.w_EffectiveThroatAbove_enable);

    move(s.PrefixBelowLine, m.below.prefix, s.PrefixBelowLine_enable);
    move(s.w_size2, m.below.size, s.w_size2_enable);
    move(s.w_type2, m.below.type, s.w_type2_enable);
    move(s.w_ftype2, m.below.contour, s.w_ftype2_enable);
    move(s.w_finish2, m.below.finish, s.w_finish2_enable);
    move(s.w_angle2, m.below.angle, s.w_angle2_enable);
    move(s.w_length2, m.below.length, s.w_length2_enable);
    move(s.w_cc2, m.below.cc, s.w_cc2_enable);
    move(s.w_RootOpeningBelow, m.below.RootOpening, s.w_RootOpeningBelow_enable);
    move(s.w_EffectiveThroatBelow, m.below.EffectiveThroat, s.w_EffectiveThroatBelow_enable);
}

template <class Move, class Set, class Mark>
void modelWeld(Move& move, Set& s, Mark& m) {
    move(s.text_colour, m.weld_colour, s.text_colour_en);
    move(s.line_colour, m.line_colour, s.line_colour_en);
    move(s.text_height, m.wheight, s.text_height_en);
    move(s.line_shape, m.line_shape, s.line_shape_en);
    move(s.FontName, m.FontName, s.FontName_en);
    move(s.arrow_type, m.arrow.type, s.arrow_type_en);
    move(s.arrow_height, m.arrow.height, s.arrow_height_en);
    move(s.arrow_width, m.arrow.width, s.arrow_width_en);
}

// How a plug-in draws it
void getPresentation(char (&text)[926], const drWeldMark_s& mark) {
    grSetText(text, drawings::Drawings_i::Get()->GetStoredText(mark.presentation));
}
bool applyPresentation(int isEnabled, const char* text, drWeldMark_s& mark) {
    // The mark holds a number for a stored text, so it's the texts that are compared. Without this
    // an unchanged presentation would be stored again and reported as a change.
    if (!isEnabled || drawings::Drawings_i::Get()->GetStoredText(mark.presentation) == text) return false;
    mark.presentation = drawings::Drawings_i::Get()->StoreText(0, text);
    return true;
}

constexpr int items = 23;  // what of a weld is shown: a bit for each, in the order of the set, and so are their check boxes
// The loops below walk from AngleAbove to PrefixBelowLine as if these were one array of ints. The
// first and the last of 23 items lie 22 ints apart; a field put in between stops the build here
// instead of shifting the bits.
static_assert(offsetof(grat_weld_mark_at_t, PrefixBelowLine) - offsetof(grat_weld_mark_at_t, AngleAbove) == (items - 1) * sizeof(int));
static_assert(offsetof(grat_weld_mark_at_t, PrefixBelowLine_en) - offsetof(grat_weld_mark_at_t, AngleAbove_en) ==
              (items - 1) * sizeof(int));

void getPlacing(gr_wldpl_at_t& set, const drPlacing_s& placing) {
    shared_subsets::weldPlacing(shared_subsets::Take_s(), set, placing);
    set.weld_placing_mode = placing.mode;
}

}  // namespace

void gr_wld_attr_get(gr_wld_at_t& set, const drWeldMark_s& mark) {
    Get_s get;
    drawnWeld(get, set, mark);
    // One check box stands for both sides: a stitch on either shows it as on, and applying it
    // gives both sides the same value.
    set.w_Stitch = mark.above.stitch || mark.below.stitch;
    getPresentation(set.aCustomPresentation, mark);
    getPlacing(set.wldpl, mark.placing);
}

bool gr_wld_attr_apply(drWeldMark_s& mark, const gr_wld_at_t& set) {
    Apply_s apply;
    drawnWeld(apply, set, mark);
    for (drWeldSide_s* side : {&mark.above, &mark.below}) apply(set.w_Stitch, side->stitch, set.w_Stitch_enable);
    // Follows from the reference, ticked or not, so it has to come after drawnWeld, which may have
    // written a new one.
    mark.w_weld = !mark.reference.empty();
    apply.isChanged |= applyPresentation(set.CustomPresentation_en, set.aCustomPresentation, mark);
    // The single | lets the placing be applied even when something else has changed already; with
    // || it would then be skipped.
    return apply.isChanged | (set.weld_place_enable && gr_weld_placing_apply(mark, set.wldpl));
}

void gr_weld_mark_attr_get(grat_weld_mark_at_t& set, const drWeldMark_s& mark) {
    Get_s get;
    modelWeld(get, set, mark);
    // With contents 5, bits 0 and 2 are set, so the first and the third item are shown as on and
    // the rest as off.
    for (int i = 0; i < items; ++i) (&set.AngleAbove)[i] = (mark.contents >> i & 1u) != 0;
    getPresentation(set.aCustomPresentation, mark);
    getPlacing(set.weldpl, mark.placing);
}

bool gr_weld_mark_attr_apply(drWeldMark_s& mark, const grat_weld_mark_at_t& set) {
    Apply_s apply;
    modelWeld(apply, set, mark);
    for (int i = 0; i < items; ++i) {
        // Each round starts from what the one before has left in the mark, so the bits add up.
        // With contents 5 and the second item switched on, wanted is 5 | 2 = 7; switching the
        // first one off then gives 6.
        const uint32_t bit = 1u << i, wanted = (&set.AngleAbove)[i] ? mark.contents | bit : mark.contents & ~bit;
        apply(wanted, mark.contents, (&set.AngleAbove_en)[i]);
    }
    apply.isChanged |= applyPresentation(set.CustomPresentation_en, set.aCustomPresentation, mark);
    return apply.isChanged | (set.place_en && gr_weld_placing_apply(mark, set.weldpl));
}

bool gr_weld_placing_apply(drWeldMark_s& mark, const gr_wldpl_at_t& set) {
    drPlacing_s wanted = mark.placing;
    // The shared list writes to a copy, where values are brought into the form of the mark. From
    // there they go over one by one as they are ticked.
    shared_subsets::weldPlacing(shared_subsets::Put_s(), set, wanted);
    Apply_s apply;
    apply(set.weld_placing_mode, mark.placing.mode, set.weld_place_en);
    apply(wanted.quarters, mark.placing.quarters, set.weld_quarter_en);
    apply(wanted.min, mark.placing.min, set.weld_freepl_min_en);
    apply(wanted.margin, mark.placing.margin, set.weld_freepl_margin_en);
    apply(wanted.max_search, mark.placing.max_search, set.WeldFreeplaceMaxSearchDistance_en);
    return apply.isChanged;
}

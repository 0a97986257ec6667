#pragma once

// Parts of the attribute sets of drawings and views that both keep alike in the drawing library. For the sources of this folder.

#include <cstddef>

#include "drawings/properties/attribute_records.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/records.h"

namespace shared_subsets {

// Each function below names the fields that belong together, once for both directions: Put_s gives the values of the set to the drawing,
// Take_s those of the drawing to the set. Long texts (a char array beside a number) stand in the text store of the drawing.

struct Put_s {
    static constexpr bool isPut = true;
    template <class T>
    void operator()(const T& set, T& drawing) const {
        drawing = set;
    }
    template <size_t Size>
    void operator()(const char (&set)[Size], std::string& drawing) const {
        drawing = set;
    }
    template <size_t Size>
    void operator()(const char (&set)[Size], int32_t& drawing) const {
        drawing = *set ? drawings::Drawings_i::Get()->StoreText(0, set) : 0;
    }
    void operator()(int set, bool& drawing) const { drawing = set != 0; }
    template <class T>
    void operator()(const T& set, drOwn<T>& drawing) const {
        drawing.value = set;
    }
    void Bit(int set, uint32_t& flags, uint32_t bit) const { flags = set ? flags | bit : flags & ~bit; }
};

struct Take_s {
    static constexpr bool isPut = false;
    template <class T>
    void operator()(T& set, const T& drawing) const {
        set = drawing;
    }
    template <size_t Size>
    void operator()(char (&set)[Size], const std::string& drawing) const {
        tools::CopyUtf8(set, drawing);
    }
    template <size_t Size>
    void operator()(char (&set)[Size], const int32_t& drawing) const {
        tools::CopyUtf8(set, drawings::Drawings_i::Get()->GetStoredText(drawing));
    }
    void operator()(int& set, const bool& drawing) const { set = drawing; }
    template <class T>
    void operator()(T& set, const drOwn<T>& drawing) const {
        set = drawing.value;
    }
    void Bit(int& set, const uint32_t& flags, uint32_t bit) const { set = (flags & bit) != 0; }
};

// --- Labels and marks of views

// A tag of a view label, a section mark or a detail mark.
inline void tag(Put_s move, const gr_view_ref_mark_content_at_t& set, drContent_s& d) {
    move(set.HorizontalOffset, d.HorizontalOffset);
    move(set.VerticalOffset, d.VerticalOffset);
    move(set.ContentString, d.content);
    move(set.TextRotation, d.TextRotation);
    d.flags = (set.TextPosition & 15) |
              (set.ShowOn == 1   ? 0x20
               : set.ShowOn == 2 ? 0x40
                                 : 0) |
              (set.Alignment == 2   ? 0x80
               : set.Alignment == 0 ? 0x100
                                    : 0);
}
inline void tag(Take_s move, gr_view_ref_mark_content_at_t& set, const drContent_s& d) {
    move(set.HorizontalOffset, d.HorizontalOffset);
    move(set.VerticalOffset, d.VerticalOffset);
    move(set.ContentString, d.content);
    move(set.TextRotation, d.TextRotation);
    set.TextPosition = d.flags & 15;
    set.ShowOn = d.flags & 0x20 ? 1 : d.flags & 0x40 ? 2 : 0;
    set.Alignment = d.flags & 0x80 ? 2 : d.flags & 0x100 ? 0 : 1;
}

template <class Move, class Set, class Label>
void labelSymbol(Move move, Set& set, Label& d) {
    move(set.ViewLabelMarkSymbolIndex, d.symbol_index);
    move(set.ViewLabelMarkSymbolSize, d.symbol_size);
    move(set.ViewLabelMarkSymbolPositionX, d.symbol_x);
    move(set.ViewLabelMarkSymbolPositionY, d.symbol_y);
    move(set.ViewLabelCustomLength, d.custom_length);
    move(set.ViewLabelLineLengthType, d.line_length_type);
    move(set.ViewLabelHorizontalPosition, d.horizontal_position);
    tag(move, set.ViewLabelMarkA1, d.tags[0]);
    tag(move, set.ViewLabelMarkA2, d.tags[1]);
    tag(move, set.ViewLabelMarkA3, d.tags[2]);
    tag(move, set.ViewLabelMarkA4, d.tags[3]);
    tag(move, set.ViewLabelMarkA5, d.tags[4]);
}

// Where a text may stand around its place. A check box holds its bit, or 1 when the user has ticked it.
template <class Set>
int quartersOf(const Set& set) {
    const int quarters = (set.quarter_1 ? 1 : 0) | (set.quarter_2 ? 2 : 0) | (set.quarter_3 ? 4 : 0) | (set.quarter_4 ? 8 : 0);
    return quarters ? quarters : 1;
}

template <class Move, class Set, class Placing>
void weldPlacing(Move move, Set& set, Placing& d) {
    move(set.weld_freepl_min, d.min);
    move(set.weld_freepl_margin, d.margin);
    move(set.WeldFreeplaceMaxSearchDistance, d.max_search);
    if constexpr (Move::isPut) {
        d.quarters = quartersOf(set);
    } else {
        set.quarter_1 = d.quarters & 1;
        set.quarter_2 = d.quarters & 2;
        set.quarter_3 = d.quarters & 4;
        set.quarter_4 = d.quarters & 8;
    }
}

template <class Move, class Set, class Drawing>
void weldMarks(Move move, Set& set, Drawing& d) {
    move(set.create, d.create);
    move(set.text_colour, d.text_colour);
    move(set.text_height, d.text_height);
    move(set.min_filter, d.min_filter);
    move(set.line_colour, d.line_colour);
    move(set.line_shape, d.line_shape);
    move(set.in_all_views, d.in_all_views);
    move(set.number, d.number);
    move(set.FontName, d.FontName);
    move(set.Subassembly, d.Subassembly);
    move(set.aCustomPresentation, d.presentation);
    constexpr int items = 23;  // one bit for each, in their order
    static_assert(offsetof(grat_weld_mark_at_t, PrefixBelowLine) - offsetof(grat_weld_mark_at_t, AngleAbove) == (items - 1) * sizeof(int));
    for (int i = 0; i < items; ++i) move.Bit((&set.AngleAbove)[i], d.contents, 1u << i);
    weldPlacing(move, set.weldpl, d.placing);
}

template <class Move, class Set, class Drawing>
void weldObjects(Move move, Set& set, Drawing& d) {
    move(set.Create, d.create);
    move(set.Subassembly, d.Subassembly);
    move(set.SizeLimit, d.size_limit);
    move(set.Colour, d.Colour);
    move(set.PresentationType, d.PresentationType);
    move(set.aCustomPresentation, d.presentation);
}

template <class Move, class Set, class Drawing>
void references(Move move, Set& set, Drawing& d) {
    move(set.DrawAs, d.draw_as);
    move(set.Colour, d.visible_colour);
    move(set.HiddenColour, d.hidden_colour);
    move(set.Linetype, d.visible_linetype);
    move(set.HiddenLinetype, d.hidden_linetype);
    move(set.Hidden, d.draw_hidden);
}

// The ticked values. A part keeps for itself what differs from the setting that it follows.
template <class Drawing>
bool modifyReferences(const gr_refobj_at_t& set, Drawing& d) {
    bool isChanged = false;
    const auto take = [&](int isEnabled, int value, auto& own) {
        if (isEnabled && own != value) {
            own = value;
            isChanged = true;
        }
    };
    take(set.DrawAs_en, set.DrawAs, d.draw_as);
    take(set.Hidden_en, set.Hidden, d.draw_hidden);
    take(set.Colour_en, set.Colour, d.visible_colour);
    take(set.Linetype_en, set.Linetype, d.visible_linetype);
    take(set.HiddenColour_en, set.HiddenColour, d.hidden_colour);
    take(set.HiddenLinetype_en, set.HiddenLinetype, d.hidden_linetype);
    return isChanged;
}

template <class Move, class Set, class Drawing, class On>
void grids(Move move, Set& set, Drawing& d, On& on) {  // general arrangement drawings have a switch of their own
    move(on, d.grid_on);
    move(set.line_type, d.line_type);
    move(set.line_colour, d.line_colour);
    move(set.text_frame, d.text_frame);
    move(set.text_colour, d.text_colour);
    move(set.text_height, d.text_height);
    move(set.offset, d.offset);
    move(set.FontName, d.FontName);
    move(set.aCustomPresentation, d.presentation);
    uint32_t places = static_cast<uint32_t>(d.places);
    move.Bit(set.text_place_bottom, places, 1);
    move.Bit(set.text_place_left, places, 2);
    move.Bit(set.text_place_top, places, 4);
    move.Bit(set.text_place_right, places, 8);
    if constexpr (Move::isPut) d.places = static_cast<int>(places);
}

template <class Move, class Set, class Text>
void levels(Move move, Set& set, Text& d) {  // how level marks write their number
    enum { PLUS = 1, NO_PLUS };              // 0 in files from before there was a choice: then all had it
    move(set.LevelMarkPrecision, d.precision);
    move(set.LevelMarkFormat, d.level_format);
    move(set.LevelMarkUnits, d.level_units);
    if constexpr (Move::isPut)
        d.has_plus = set.text_positive_prefix == PLUS;
    else
        set.text_positive_prefix = d.has_plus ? PLUS : NO_PLUS;
    move(set.UseDigitGrouping, d.has_grouped_digits);
    move(set.LevelMarkTextHidden, d.has_hidden_number);
    move(set.aLevelMarkPostfix, d.postfix);
}

}  // namespace shared_subsets

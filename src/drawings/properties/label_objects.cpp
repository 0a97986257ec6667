// Notes, section marks and grids: between their dialogs and the objects of a drawing.

#include <algorithm>
#include <array>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/marks/section_marks.h"
#include "drawings/properties/marks/view_mark_content.h"
#include "drawings/properties/note_values.h"
#include "drawings/properties/object_kinds.h"
#include "drawings/properties/record_layouts.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/making/details.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Compares the texts first, so an unchanged one is neither stored again nor assigned.
void setPresentation(drOwn<int32_t>& presentation, const char* text) {
    if (plana().GetStoredText(presentation) != text) presentation = plana().StoreText(presentation, text);
}

// Notes
// --------------------------------------------------------------------------------------------------------------------------------------------------

bool isNote(drObject_c& object) { return object.GetType() == GR_O_TEXT && plana().GetTextKind(object.GetId()) == GR_T_NOTE; }

// The casts rely on isNote, which stands in the same row of kinds: an object that passes it has a
// drText_s as its record.
void readNote(void* to, const drObject_c& object) {
    gr_note_attr_get(*static_cast<gr_mark_at_t*>(to), static_cast<const drText_s&>(object.Record()));
}

void writeNote(const void* from, drObject_c& object) {
    gr_note_attr_put(static_cast<drText_s&>(object.Record()), *static_cast<const gr_mark_at_t*>(from), false);
}

// Changes the placing alone. Here the values come as a gr_txpl_at_t, not as the gr_mark_at_t that
// readNote and writeNote use.
void writeNotePlace(const void* from, drObject_c& object) {
    gr_placing_modify_library(*static_cast<const gr_txpl_at_t*>(from), static_cast<drText_s&>(object.Record()).placing);
}

// Section marks. Once a section view is there, the label is that view's.
// -----------------------------------------------------------------------------------------------------------------------

bool isSectionMark(drObject_c& object) { return object.GetType() == GR_O_SECTION_MARK; }

using Content_t = gr_view_ref_mark_content_at_t;
// The five tables of tags run in parallel with the tags of the record: index 2 means A3 in each.
// The loops take their length from markTags or labelTags and use the index in the others, so order
// and length have to agree.
constexpr Content_t gr_csym_at_t::*markTags[] = {&gr_csym_at_t::SectionMarkA1, &gr_csym_at_t::SectionMarkA2, &gr_csym_at_t::SectionMarkA3,
                                                 &gr_csym_at_t::SectionMarkA4, &gr_csym_at_t::SectionMarkA5};
constexpr Content_t gr_csym_at_t::*labelTags[] = {&gr_csym_at_t::ViewLabelMarkA1, &gr_csym_at_t::ViewLabelMarkA2,
                                                  &gr_csym_at_t::ViewLabelMarkA3, &gr_csym_at_t::ViewLabelMarkA4,
                                                  &gr_csym_at_t::ViewLabelMarkA5};
constexpr int gr_csym_at_t::*markTagsOn[] = {&gr_csym_at_t::SectionMarkA1_en, &gr_csym_at_t::SectionMarkA2_en,
                                             &gr_csym_at_t::SectionMarkA3_en, &gr_csym_at_t::SectionMarkA4_en,
                                             &gr_csym_at_t::SectionMarkA5_en};

constexpr char (gr_csym_at_t::*markTexts[])[80] = {&gr_csym_at_t::aSectionMarkA1, &gr_csym_at_t::aSectionMarkA2,
                                                   &gr_csym_at_t::aSectionMarkA3, &gr_csym_at_t::aSectionMarkA4,
                                                   &gr_csym_at_t::aSectionMarkA5};
constexpr char (gr_csym_at_t::*labelTexts[])[80] = {&gr_csym_at_t::aViewLabelMarkA1, &gr_csym_at_t::aViewLabelMarkA2,
                                                    &gr_csym_at_t::aViewLabelMarkA3, &gr_csym_at_t::aViewLabelMarkA4,
                                                    &gr_csym_at_t::aViewLabelMarkA5};

// Gives null while the mark has made no view, and callers then use the label in the mark itself.
std::unique_ptr<grclaView_c> sectionView(const drSectionMark_s& mark) {
    return mark.made_view ? plana().GetViewObject(mark.made_view, 0) : nullptr;
}

// The text beside a tag just tells whether it has content: the word for a mark if it has, nothing
// if not.
void readLabel(gr_csym_at_t& set, const drLabel_s& label) {
    set.ViewLabelMarkSymbolIndex = label.symbol_index;
    set.ViewLabelMarkSymbolSize = label.symbol_size;
    set.ViewLabelMarkSymbolPositionX = label.symbol_x;
    set.ViewLabelMarkSymbolPositionY = label.symbol_y;
    set.ViewLabelMarkSymbolColor = label.symbol_colour;
    set.ViewLabelPosition = label.position;
    set.ViewLabelHorizontalPosition = label.horizontal_position;
    set.ViewLabelCustomLength = label.custom_length;
    set.ViewLabelLineLengthType = label.line_length_type;
    for (size_t i = 0; i < std::size(labelTags); ++i) {
        gr_mark_content_from_record(set.*labelTags[i], label.tags[i]);
        grSetText(set.*labelTexts[i], label.tags[i].content ? diaGetLabelText("albl__Mark__") : "");
    }
}

// The general transfer comes first, and what it is followed by is set by hand: color, both symbols
// and tags. The label comes last and from the view if there is one, because writeSectionMark puts
// it there too.
void readSectionMark(void* to, const drObject_c& object) {
    auto& set = *static_cast<gr_csym_at_t*>(to);
    const auto& mark = static_cast<const drSectionMark_s&>(object.Record());
    gr_values_from_library(set, mark);
    set.SectionMarkSymbolColor = mark.symbol_colour;
    set.SectionMarkLeftSymbolIndex = mark.left.value.index;
    set.SectionMarkLeftSymbolSize = mark.left.value.size;
    set.SectionMarkLeftSymbolPositionX = mark.left.value.x;
    set.SectionMarkLeftSymbolPositionY = mark.left.value.y;
    set.SectionMarkRightSymbolIndex = mark.right.value.index;
    set.SectionMarkRightSymbolSize = mark.right.value.size;
    set.SectionMarkRightSymbolPositionX = mark.right.value.x;
    set.SectionMarkRightSymbolPositionY = mark.right.value.y;
    for (size_t i = 0; i < std::size(markTags); ++i) {
        gr_mark_content_from_record(set.*markTags[i], mark.tags[i]);
        grSetText(set.*markTexts[i], mark.tags[i].content ? diaGetLabelText("albl__Mark__") : "");
    }
    const auto view = sectionView(mark);
    readLabel(set, view ? view->GetRecord().label.value : mark.label);
}

// Filled by position in writeSectionMark, so the order of the members matters. X and Y share one
// switch.
struct Symbol_s {
    int index;
    double size, x, y;
    int index_en, size_en, place_en;
};
// Works on a copy and assigns once, and just if something differs. With size_en alone, index and
// place stay as they were.
void writeSymbol(const Symbol_s& from, drOwn<drSectionSymbol_s>& symbol) {
    drSectionSymbol_s changed = symbol;
    if (from.index_en) changed.index = from.index;
    if (from.size_en) changed.size = from.size;
    if (from.place_en) {
        changed.x = from.x;
        changed.y = from.y;
    }
    if (changed != symbol.value) symbol = changed;
}

void writeSectionMark(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const gr_csym_at_t*>(from);
    auto& mark = static_cast<drSectionMark_s&>(object.Record());
    // Taken before the transfer overwrites it: it is needed to restore an emptied label and to see
    // whether the view was called like the mark.
    const std::string before = mark.label_text;
    // Ties label_text to the switch label_en, as their names don't match.
    gr_modify_library(set, mark, 0, {{"label_en", {"label_text"}}});
    const auto view = sectionView(mark);
    // An emptied label is filled again unless the option allows it. With a view the name comes
    // from the label of the drawing's cuts and the view's group, without one the former text
    // returns. This has to be done before the view is renamed below, or the view would get the
    // empty name.
    if (mark.label_text.empty() && !optOptions_c::Get().GetBool("QZ_ALLOW_EMPTY_SECTIONSYMBOL_LABEL"))
        mark.label_text = view ? drawings::nameOfCut(plana().GetDrawing()->Fields().cut.label_text, view->GetRecord().cut_group) : before;
    if (set.SectionMarkSymbolColor_en && mark.symbol_colour != set.SectionMarkSymbolColor) mark.symbol_colour = set.SectionMarkSymbolColor;
    writeSymbol({set.SectionMarkLeftSymbolIndex, set.SectionMarkLeftSymbolSize, set.SectionMarkLeftSymbolPositionX,
                 set.SectionMarkLeftSymbolPositionY, set.SectionMarkLeftSymbolIndex_en, set.SectionMarkLeftSymbolSize_en,
                 set.SectionMarkLeftSymbolPos_en},
                mark.left);
    writeSymbol({set.SectionMarkRightSymbolIndex, set.SectionMarkRightSymbolSize, set.SectionMarkRightSymbolPositionX,
                 set.SectionMarkRightSymbolPositionY, set.SectionMarkRightSymbolIndex_en, set.SectionMarkRightSymbolSize_en,
                 set.SectionMarkRightSymbolPos_en},
                mark.right);
    for (size_t i = 0; i < std::size(markTags); ++i)
        if (set.*markTagsOn[i]) gr_mark_content_to_record(set.*markTags[i], mark.tags[i]);

    if (!view) return gr_csym_modify_label(set, mark.label);  // in another drawing it gets the label when this one is saved
    // Changes are gathered in a copy, so the view is written and modified once, or not at all if
    // label and name came out the same.
    drView_s changed = view->GetRecord();
    drLabel_s label = changed.label;
    gr_csym_modify_label(set, label);
    if (label != changed.label.value) changed.label = label;
    // A view with a name of its own keeps it. Mark "A" and view "A" both become "B", while a view
    // called "Hall" stays "Hall".
    if (mark.label_text != before && changed.name == before) changed.name = mark.label_text;  // both are called alike
    if (label == view->GetRecord().label.value && changed.name == view->GetRecord().name) return;
    view->SetRecord(changed);
    view->Modify();
}

// Grids. Their values are those of their lines, except where a line has its own.
// ------------------------------------------------------------------------------------------------------------------

constexpr int32_t isShown = 64;
enum GridShown_e { NOT_SHOWN = 1, SHOWN = 3 };
using Grid_t = gr_grid_at_t;
// Links a check box to its bit in places, which differs between a grid and a line. A bit of 0
// means that a line has no such end: it reads as off and is skipped in writing.
struct Place_s {
    int Grid_t::*value;
    int32_t ofGrid, ofLine;  // a line has two ends only
};
constexpr Place_s places[] = {{&Grid_t::text_place_bottom, 1, 16},
                              {&Grid_t::text_place_left, 2, 0},
                              {&Grid_t::text_place_top, 4, 32},
                              {&Grid_t::text_place_right, 8, 0}};

// The flag picks the column of the table, so one function reads grids and lines. Places of 69 with
// ofGrid, that is 64 + 4 + 1, show the grid with texts at the bottom and the top.
template <class Record>
void readGrid(Grid_t& set, const Record& record, int32_t Place_s::*flag) {
    gr_values_from_library(set, record);
    for (const Place_s& place : places) set.*place.value = (record.places & place.*flag) != 0;
    set.GridObjectGridOn = record.places & isShown ? SHOWN : NOT_SHOWN;
    set.grid_on = set.drawing_grid_on = 0;
    grSetText(set.aCustomPresentation, plana().GetStoredText(record.presentation));
}

// Bits change just where their switch is on, and the rest of places is kept. Places of 65 with the
// bottom off and the top on become 68. The sum is built aside and assigned once, if it differs.
template <class Record>
void writeGrid(const Grid_t& set, Record& record, int32_t Place_s::*flag) {
    gr_modify_library(set, record);
    int32_t flags = record.places;
    for (const Place_s& place : places)
        if (set.text_place_en && place.*flag) flags = set.*place.value ? flags | place.*flag : flags & ~(place.*flag);
    // Either of the two fields can show the grid. readGrid sets grid_on to 0, so after reading,
    // GridObjectGridOn alone decides.
    if (set.GridObjectGridOnEn) flags = set.GridObjectGridOn == SHOWN || set.grid_on == SHOWN ? flags | isShown : flags & ~isShown;
    if (flags != record.places) record.places = flags;
    if (set.CustomPresentation_en) setPresentation(record.presentation, set.aCustomPresentation);
}

bool isGridLine(drObject_c& object) { return object.GetType() == GR_O_GRID_LINE; }
// Just for objects that passed isGridLine, as the cast isn't tested.
const drGridLine_s& line(const drObject_c& object) { return static_cast<const drGridLine_s&>(object.Record()); }

void readGridLine(void* to, const drObject_c& object) { readGrid(*static_cast<Grid_t*>(to), line(object), &Place_s::ofLine); }

void writeGridLine(const void* from, drObject_c& object) {
    writeGrid(*static_cast<const Grid_t*>(from), static_cast<drGridLine_s&>(object.Record()), &Place_s::ofLine);
}

// If the grid isn't found, the set stays as the caller gave it.
void readGridOfLine(void* to, const drObject_c& object) {
    if (const auto grid = plana().GetGrid(line(object).grid)) readGrid(*static_cast<Grid_t*>(to), grid->Fields(), &Place_s::ofGrid);
}

// Takes the looks without asking for switches. The offsets are left out; writeGridOfLine takes
// them itself when they were changed.
void takeLooks(drGridLine_s& l, const drGrid_s& g) {
    l.FontName.Take(g.FontName);
    l.line_type.Take(g.line_type);
    l.line_colour.Take(g.line_colour);
    l.text_colour.Take(g.text_colour);
    l.text_frame.Take(g.text_frame);
    l.text_height.Take(g.text_height);
    l.presentation.Take(g.presentation);
}

void takePlaces(drGridLine_s& l, const drGrid_s& g) {
    const Vector_c along = l.points[1] - l.points[0];
    const bool isLevel = std::abs(along.x) > std::abs(along.y);
    const int32_t atStart = g.places & (isLevel ? 2 : 1), atEnd = g.places & (isLevel ? 8 : 4);
    l.places.Take((g.places & isShown) | (atStart ? 16 : 0) | (atEnd ? 32 : 0));
}

// The lines that are selected with this one do the same for themselves: the grid changes once, and each line follows it.
void writeGridOfLine(const void* from, drObject_c& object) {
    const auto& set = *static_cast<const Grid_t*>(from);
    auto& l = static_cast<drGridLine_s&>(object.Record());
    const auto grid = plana().GetGrid(l.grid);
    if (!grid) return;
    // A reference into the grid, so writeGrid changes the grid itself. Its former places are noted
    // before that.
    drGrid_s& g = grid->Fields();
    const int32_t before = g.places;
    writeGrid(set, g, &Place_s::ofGrid);
    if (set.offset_en) g.offset2 = g.offset;
    grid->Modify();

    // Has to come after writeGrid, as the line takes what the grid has now.
    takeLooks(l, g);
    if (set.offset_en) {
        l.offset.Take(g.offset);
        l.offset2.Take(g.offset2);
    }
    // Comparing the places isn't enough: for the second selected line the grid has changed already
    // and they are equal. The switches make that line follow too.
    if (g.places != before || set.text_place_en || set.GridObjectGridOnEn) takePlaces(l, g);
}

// Grid lines stand here twice: grid_dial changes the whole grid through one of its lines,
// grid_line_dial just the line. Test, reader and writer of a row belong together, since the casts
// rely on the test.
constexpr grObjectKind_s kinds[] = {
    {"note_dial", isNote, readNote, writeNote, writeNotePlace},
    {"csym_dial", isSectionMark, readSectionMark, writeSectionMark},
    {"grid_dial", isGridLine, readGridOfLine, writeGridOfLine},
    {"grid_line_dial", isGridLine, readGridLine, writeGridLine},
};

}  // namespace

std::span<const grObjectKind_s> gr_label_kinds() { return kinds; }

// Sets both offsets alike whatever offset_en says, unlike writeGridOfLine, and leaves it to the
// caller to call Modify.
bool gr_grid_set_to_record(const gr_grid_at_t& set, drGrid_s& grid) {
    writeGrid(set, grid, &Place_s::ofGrid);
    grid.offset2 = grid.offset;
    return true;
}

// Brings looks and places over from the grid, but not the offsets.
void gr_follow_grid(drGridLine_s& line, const drGrid_s& grid) {
    takeLooks(line, grid);
    takePlaces(line, grid);
}

bool gr_grid_set_to_record(const gr_grid_at_t& set, drGridLine_s& line) {
    writeGrid(set, line, &Place_s::ofLine);
    return true;
}

/*
 * Copies settings between the attribute sets of the drawing dialogs and the library's record of a
 * drawing. The field lists are templates over a mover, Put_s towards the drawing or Take_s towards
 * the set, so that one list serves both directions. putCommon and takeCommon handle what the two
 * kinds of set share, and the put overloads and the gr_fill functions add what is particular to
 * each. The functions that create or load pick a set, given or stored, put it into the drawing
 * and, except for included single parts, store its filters last.
 */
#include "drawings/properties/drawing_attributes.h"

#include <algorithm>
#include <memory>

#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/shared_subsets.h"
#include "drawings/properties/views/view_creation.h"
#include "fundora/log.h"
#include "plana/drawings.h"

namespace {

using namespace shared_subsets;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// --- The drawing as a whole

#define DR_FIELD(type, name, start) move(set.name, d.name);
// The include expands to one move for each DR_FIELD entry, for members named alike on both sides;
// the third argument of the macro isn't used here. Members whose names differ follow by hand.
template <class Move, class Set, class Drawing>
void views(Move move, Set& set, Drawing& d) {
#include "plana/records/view_settings.inc"
    move(set.aDrawingViews, d.table);
    move(set.label_colour, d.label.symbol_colour);
    move(set.label_position, d.label.position);
    labelSymbol(move, set, d.label);
}
#undef DR_FIELD

// In all these lists the set's member comes first and the drawing's second, whichever way the
// value goes.
template <class Move, class Set, class Drawing>
void generalDimensioning(Move move, Set& set, Drawing& d) {
    move(set.GridLineDims, d.GridLineDims);
    move(set.GridLineOverallDims, d.GridLineOverallDims);
    move(set.GridLineHPositioning, d.GridLineHPositioning);
    move(set.GridLineVPositioning, d.GridLineVPositioning);
    move(set.OutsideDimMaxLeaderLen, d.OutsideDimMaxLeaderLen);
    move(set.InsideDimMaxLeaderLen, d.InsideDimMaxLeaderLen);
    move(set.DimPartialParts, d.DimPartialParts);
    move(set.MaxOutsideDimNr, d.MaxOutsideDimNr);
    // The rules travel as one text; the table of group rules is what takes it apart into rows.
    move(set.ObjectGroupDimensioningRules, d.rules);
}

template <class Move, class Set, class Drawing>
void section(Move move, Set& set, Drawing& d) {
    move(set.cut_scale, d.cut_scale);
    move(set.cut_on, d.cut_on);
    move(set.cut_length, d.cut_length);
    move(set.cut_min_dist, d.cut_min_dist);
    move(set.left_cut_dir, d.left_cut_dir);
    move(set.middle_cut_dir, d.middle_cut_dir);
    move(set.right_cut_dir, d.right_cut_dir);
    move(set.cut_depth_plus, d.cut_depth_plus);
    move(set.cut_depth_minus, d.cut_depth_minus);
    move(set.cut_skew_parts, d.cut_skew_parts);
    move(set.np_extrema_size, d.np_extrema_size);
    move(set.DirMarksForSectionViews, d.DirMarksForSectionViews);
    move(set.DirMarksForEndViews, d.DirMarksForEndViews);
    move(set.DirMarkHeight, d.DirMarkHeight);
    // The set keeps the mark in a structure of its own, whereas the drawing has its values
    // directly beside those of the cut.
    auto& s = set.SectionMark;
    move(s.label_text, d.label_text);
    move(s.LengthOffset, d.LengthOffset);
    move(s.ArrowWidth, d.ArrowWidth);
    move(s.WidthOffset1, d.WidthOffset1);
    move(s.WidthOffset2, d.WidthOffset2);
    move(s.ArrowLength, d.ArrowLength);
    move(s.line_colour, d.line_colour);
    move(s.text_colour, d.text_colour);
    move(s.CutLineSide, d.CutLineSide);
    move(s.SectionMarkSymbolColor, d.SectionMarkSymbolColor);
    move(s.SectionMarkLeftSymbolIndex, d.left.index);
    move(s.SectionMarkLeftSymbolSize, d.left.size);
    move(s.SectionMarkLeftSymbolPositionX, d.left.x);
    move(s.SectionMarkLeftSymbolPositionY, d.left.y);
    move(s.SectionMarkRightSymbolIndex, d.right.index);
    move(s.SectionMarkRightSymbolSize, d.right.size);
    move(s.SectionMarkRightSymbolPositionX, d.right.x);
    move(s.SectionMarkRightSymbolPositionY, d.right.y);
    // The set counts its tags from 1 and the drawing from 0, so A1 belongs to tags[0] and A5 to
    // tags[4].
    tag(move, s.SectionMarkA1, d.tags[0]);
    tag(move, s.SectionMarkA2, d.tags[1]);
    tag(move, s.SectionMarkA3, d.tags[2]);
    tag(move, s.SectionMarkA4, d.tags[3]);
    tag(move, s.SectionMarkA5, d.tags[4]);
    move(s.ViewLabelMarkSymbolColor, d.label.symbol_colour);
    move(s.ViewLabelPosition, d.label.position);
    labelSymbol(move, s, d.label);
}

template <class Move, class Set, class Drawing>
void detail(Move move, Set& set, Drawing& d) {
    move(set.aIndexText, d.aIndexText);
    move(set.SymbolShape, d.SymbolShape);
    move(set.SymbolColor, d.SymbolColor);
    move(set.LineType, d.LineType);
    move(set.DetailMarkSymbolColor, d.DetailMarkSymbolColor);
    move(set.DetailMarkSymbolIndex, d.DetailMarkSymbolIndex);
    move(set.DetailMarkSymbolSize, d.DetailMarkSymbolSize);
    move(set.DetailMarkSymbolPositionX, d.DetailMarkSymbolPositionX);
    move(set.DetailMarkSymbolPositionY, d.DetailMarkSymbolPositionY);
    tag(move, set.DetailMarkA1, d.tags[0]);
    tag(move, set.DetailMarkA2, d.tags[1]);
    tag(move, set.DetailMarkA3, d.tags[2]);
    tag(move, set.DetailMarkA4, d.tags[3]);
    tag(move, set.DetailMarkA5, d.tags[4]);
    move(set.ViewLabelMarkSymbolColor, d.label.symbol_colour);
    move(set.ViewLabelPosition, d.label.position);
    // Here the members of the label lie in the set itself, so the set is passed, not a nested mark
    // as in section.
    labelSymbol(move, set, d.label);
}

// --- Objects

template <class Move, class Set, class Drawing>
void texts(Move move, Set& set, Drawing& d) {
    move(set.title_1, d.titles[0]);
    move(set.title_2, d.titles[1]);
    move(set.title_3, d.titles[2]);
    move(set.StyleName, d.style);
    // A local takes the place of the set's member, which is const when putting. It also brings the
    // value down to 0 or 1: a 5 in the set reaches the drawing as 1.
    int isDetailed = set.UseDetailedObjectLevelSettings != 0;
    move(isDetailed, d.detailed_settings);
    // This has to be if constexpr: with a const set the assignment wouldn't compile, even if it
    // were never run.
    if constexpr (!Move::isPut) set.UseDetailedObjectLevelSettings = isDetailed;
    // When taking, a drawing without a name leaves the description that the set already has. When
    // putting, the description is passed on even if it is empty.
    if (Move::isPut || !d.name.empty()) move(set.description, d.name);
}

// --- All of them. Most subsets have their own modules.

struct Marks_s {
    grMarkKind_e kind;
    drMarkSet_s drDrawing_s::*drawing;
    gr_mark_at_t gr_wdr_at_t::*ofObject;
    gr_mark_at_t gr_gdr_at_t::*ofModel;
};
// The kind is needed only on the way to the drawing. Marks of reinforcement and of neighbouring
// reinforcement share one kind and differ just in their places.
constexpr Marks_s marks[] = {
    {grMarkKind_e::part, &drDrawing_s::part_mark, &gr_wdr_at_t::dpm, &gr_gdr_at_t::dpm},
    {grMarkKind_e::neighbourPart, &drDrawing_s::neighbour_mark, &gr_wdr_at_t::dnpm, &gr_gdr_at_t::dnpm},
    {grMarkKind_e::bolt, &drDrawing_s::bolt_mark, &gr_wdr_at_t::dsm, &gr_gdr_at_t::dsm},
    {grMarkKind_e::connection, &drDrawing_s::connection_mark, &gr_wdr_at_t::djm, &gr_gdr_at_t::djm},
    {grMarkKind_e::reinforcement, &drDrawing_s::rebar_mark, &gr_wdr_at_t::drmark, &gr_gdr_at_t::drebar_mark},
    {grMarkKind_e::reinforcement, &drDrawing_s::neighbour_rebar_mark, &gr_wdr_at_t::NeighborRebarMark, &gr_gdr_at_t::NeighborRebarMark},
    {grMarkKind_e::surfacing, &drDrawing_s::surfacing_mark, &gr_wdr_at_t::dsurfmark, &gr_gdr_at_t::dsurf_mark}};

// Compiles for both sets because these members have the same names in each. What is named
// differently, or exists in one of them only, belongs in the put overloads.
template <class Set>
void putCommon(const Set& set, drDrawing_s& d) {
    texts(Put_s(), set, d);
    PutLayoutAttributesToDrawing(set.dl, d);
    gr_dpro_put_flat(d, set.dpro);
    gr_dp_to_drawing_record(d, set.dp);
    gr_dsurf_to_drawing_record(d, set.dsurf);
    gr_drebar_to_drawing_record(d, set.drebar);
    gr_dnrebar_to_drawing_record(d, set.NeighborRebar);
    gr_values_to_library(set.ds, d.bolts);
    gr_values_to_library(set.PourBreaks, d.pour_breaks);
    gr_dd_put_to_drawing(set.dd, d);
    weldMarks(Put_s(), set.dwel, d.weld_marks);
    weldObjects(Put_s(), set.DrawingWeld, d.welds);
    detail(Put_s(), set.DetailLabel, d.detail);
}
template <class Set>
void takeCommon(Set& set, const drDrawing_s& d) {
    texts(Take_s(), set, d);
    FillLayoutAttributesFromDrawing(set.dl, d);
    gr_dpro_from_flat(set.dpro, d);
    gr_dp_from_drawing_record(set.dp, d);
    gr_dsurf_from_drawing_record(set.dsurf, d);
    gr_drebar_from_drawing_record(set.drebar, d);
    gr_dnrebar_from_drawing_record(set.NeighborRebar, d);
    gr_values_from_library(set.ds, d.bolts);
    gr_values_from_library(set.PourBreaks, d.pour_breaks);
    gr_dd_get_from_drawing(set.dd, d);
    // The places of the dimensions sit inside dd but are read by a separate call; the one above
    // takes no part of them in its signature.
    gr_ddpl_get_from_drawing(set.dd.dimpl, d);
    weldMarks(Take_s(), set.dwel, d.weld_marks);
    weldObjects(Take_s(), set.DrawingWeld, d.welds);
    detail(Take_s(), set.DetailLabel, d.detail);
    // Must come after texts, which has just filled StyleName: the style then stands as the file to
    // load from and to save to.
    std::ranges::copy(set.StyleName, set.in_file);
    std::ranges::copy(set.StyleName, set.out_file);
}

void put(const gr_wdr_at_t& set, drDrawing_s& d) {
    putCommon(set, d);
    for (const Marks_s& each : marks) gr_mark_to_library(set.*each.ofObject, d.*each.drawing, each.kind);
    section(Put_s(), set.dc, d.cut);
    views(Put_s(), set.dv, d.views);
    // The switch of the grid is passed separately because it is called drawing_grid_on in this set
    // and grid_on in the other.
    grids(Put_s(), set.grid, d.grid, set.grid.drawing_grid_on);
    gr_dcd_put_to_drawing(set.dcd, d);
    gr_dnp_to_drawing_record(d, set.dnp);
}
// In place of the section and dcd settings of the other overload, this one has reference objects
// and the dimensioning of object groups.
void put(const gr_gdr_at_t& set, drDrawing_s& d) {
    putCommon(set, d);
    for (const Marks_s& each : marks) gr_mark_to_library(set.*each.ofModel, d.*each.drawing, each.kind);
    views(Put_s(), set.dview, d.views);
    grids(Put_s(), set.dgrid, d.grid, set.dgrid.grid_on);
    gr_dnp_to_drawing_record(d, set.dnpart);
    references(Put_s(), set.drefobj, d.references);
    generalDimensioning(Put_s(), set.Dimensioning, d.object_dimensioning);
}

// StoreFilter gets the drawing's present value along with the new text, and what it returns
// replaces that value, so the result mustn't be dropped.
void putFilters(drDrawing_s& d, int kind) {
    d.filter = plana().StoreFilter(d.filter, gratGetAppliedFilterTextForDrawing(kind, GRAT_PART));
    d.neighbour_filter = plana().StoreFilter(d.neighbour_filter, gratGetAppliedFilterTextForDrawing(kind, GRAT_NEIGHBOR_PART));
}

// Any kind other than single part and assembly gets the cast unit set. Null means that there was
// no set to copy, which each caller has to check.
std::unique_ptr<gr_wdr_at_t> storedSet(int kind) {
    auto set = std::make_unique<gr_wdr_at_t>();
    const int isThere = kind == drawings::KIND_SINGLE_PART ? gr_copy_wdraw_attrib(set.get())
                        : kind == drawings::KIND_ASSEMBLY  ? gr_copy_adraw_attrib(set.get())
                                                           : gr_copy_cast_unit_draw_attrib(set.get());
    return isThere ? std::move(set) : nullptr;
}

}  // namespace

// A given set must be a gr_wdr_at_t, as the pointer carries no type; null stands for the stored
// set of the kind. If there is none, the result is 0 and the drawing is unchanged.
int gr_drawing_attributes_to_object(drDrawing_c& drawing, const void* given, int kind) {
    const std::unique_ptr<gr_wdr_at_t> stored = given ? nullptr : storedSet(kind);
    const auto* set = given ? static_cast<const gr_wdr_at_t*>(given) : stored.get();
    if (!set) return 0;
    drDrawing_s& d = drawing.Fields();
    put(*set, d);
    // The bound type, the sheet and the filters are set here and not in put, so
    // gr_included_single_part_file_to_drawing, which calls put directly, leaves them alone.
    d.bound = set->bound_type;
    // Sheets count from 1: a 0 in the set becomes 1, a 4 stays 4.
    d.sheet = std::max(set->sheet_number, 1);
    putFilters(d, kind);
    return 1;
}

int gr_gdrawing_attributes_to_object(drDrawing_c& drawing, const void* given) {
    const auto stored = std::make_unique<gr_gdr_at_t>();
    // The drawing's own kind decides which stored set is copied. It plays no part when a set is
    // given.
    const bool isOfDrawings = drawing.Fields().kind == drawings::KIND_MULTI;
    if (!given && !(isOfDrawings ? gr_copy_mdraw_attrib : gr_copy_gdraw_attrib)(stored.get())) return 0;
    put(given ? *static_cast<const gr_gdr_at_t*>(given) : *stored, drawing.Fields());
    // Multi-drawings get the general kind here too, so both take the same applied filter texts.
    putFilters(drawing.Fields(), drawings::KIND_GENERAL);
    return 1;
}

grStoredDrawingTexts_t gr_stored_drawing_texts(int kind) {
    // A general arrangement drawing fills in just the texts and the switch for object settings;
    // the sheet and the bound type keep the defaults of the result.
    if (kind == drawings::KIND_GENERAL) {
        const auto set = std::make_unique<gr_gdr_at_t>();
        gr_copy_gdraw_attrib(set.get());
        return {.texts = {set->description, set->title_1, set->title_2, set->title_3},
                .hasObjectSettings = set->UseDetailedObjectLevelSettings != 0};
    }
    const auto set = storedSet(kind);
    if (!set) return {};
    // These go in by position. A bound type of 2 is what gr_fill_drawing_attribute_subsets writes
    // for KIND_CAST_UNIT_ALONE.
    return {{set->description, set->title_1, set->title_2, set->title_3},
            std::max(set->sheet_number, 1),
            set->bound_type == 2,
            set->UseDetailedObjectLevelSettings != 0};
}

int gr_included_single_part_file_to_drawing(drDrawing_c& drawing, const std::string& file) {
    // The stored set is the base and the file is read over it. If loading fails, the drawing still
    // gets these settings, and the return value tells of the failure.
    const auto set = storedSet(drawings::KIND_SINGLE_PART);
    if (!set) return 0;
    const bool isLoaded = LoadAttributeFileInto("wdraw_dial", set.get(), file.c_str());
    optOptions_c& options = optOptions_c::Get();
    // Done after loading, so that the file can't switch these dimensions on again.
    set->dcd.create_elevation_dims = set->dcd.create_knock_off_dims = 0;
    // The two options work differently. Bolt marks are forced into all views unless the option is
    // set, in which case the file's value stands; part marks become 1 or 0 by the option alone,
    // whatever the file says.
    if (!options.GetBool("QZ_DO_NOT_CREATE_BOLT_MARKS_IN_ALL_INCLUDED_SINGLE_VIEWS")) set->dsm.in_all_views = 1;
    set->dpm.in_all_views = !options.GetBool("QZ_DO_NOT_CREATE_PART_MARKS_IN_ALL_INCLUDED_SINGLE_VIEWS");
    // This has to be a copy and not a reference, because put overwrites the same fields that are
    // restored from it below.
    const drDrawing_s before = drawing.Fields();
    drDrawing_s& d = drawing.Fields();
    put(*set, d);
    d.name = before.name;  // these stay the drawing's own
    d.titles = before.titles;
    d.style = before.style;
    d.layout = before.layout;
    return isLoaded;
}

// The set should hold sensible values beforehand, since not all of it is overwritten: the
// description stays if the drawing has no name, and the bound type unless it is a cast unit.
void gr_fill_drawing_attribute_subsets(gr_wdr_at_t& set, const drDrawing_s& d) {
    takeCommon(set, d);
    for (const Marks_s& each : marks) gr_mark_from_library(set.*each.ofObject, d.*each.drawing);
    section(Take_s(), set.dc, d.cut);
    views(Take_s(), set.dv, d.views);
    // Comes after views, so that it works on the values just taken from the drawing.
    gr_dv_tell_contents(set.dv);
    grids(Take_s(), set.grid, d.grid, set.grid.drawing_grid_on);
    gr_dcd_get_from_drawing(set.dcd, d);
    gr_dnp_from_drawing_record(set.dnp, d);
    if (d.kind == drawings::KIND_CAST_UNIT) set.bound_type = 1;
    if (d.kind == drawings::KIND_CAST_UNIT_ALONE) set.bound_type = 2;
    set.sheet_number = d.sheet;
}

void gr_fill_gdrawing_attribute_subsets(gr_gdr_at_t& set, const drDrawing_s& d) {
    takeCommon(set, d);
    for (const Marks_s& each : marks) gr_mark_from_library(set.*each.ofModel, d.*each.drawing);
    views(Take_s(), set.dview, d.views);
    gr_dv_tell_contents(set.dview);
    grids(Take_s(), set.dgrid, d.grid, set.dgrid.grid_on);
    gr_dnp_from_drawing_record(set.dnpart, d);
    references(Take_s(), set.drefobj, d.references);
    generalDimensioning(Take_s(), set.Dimensioning, d.object_dimensioning);
}

// The kind is one of the type numbers of the dialogs, not a library code; it is translated below.
// For a general arrangement drawing the sheet is left as the caller had it.
bool gr_load_drawing_attributes_for_kind(int kind, const std::string& file, drDrawing_c& drawing, int& sheet) {
    enum Kind_e { GENERAL = 1, SINGLE_PART = 2, ASSEMBLY = 3, CAST_UNIT = 5, CAST_UNIT_ALONE = 6 };
    if (kind == GENERAL) {
        const auto set = std::make_unique<gr_gdr_at_t>();
        gr_copy_gdraw_attrib(set.get());
        LoadAttributeFileInto("gdraw_dial", set.get(), file.c_str());
        // Loading also replaces the stored set, so the file's values last beyond this one drawing.
        gr_store_gdraw_attrib(set.get());
        return gr_gdrawing_attributes_to_object(drawing, set.get());
    }
    const bool isKnown = kind == SINGLE_PART || kind == ASSEMBLY || kind == CAST_UNIT || kind == CAST_UNIT_ALONE;
    // Type 4 and numbers out of range end here, before a set is loaded or stored.
    if (!qzAssert(isKnown, "!\"Unknown drawing type\"")) return false;
    // Types 5 and 6 share one code, and with it one stored set, one dialog and the same filters.
    const int code = kind == SINGLE_PART ? drawings::KIND_SINGLE_PART
                     : kind == ASSEMBLY  ? drawings::KIND_ASSEMBLY
                                         : drawings::KIND_CAST_UNIT;
    const auto set = storedSet(code);
    if (!set) return false;
    LoadAttributeFileInto(kind == SINGLE_PART ? "wdraw_dial" : kind == ASSEMBLY ? "adraw_dial" : "cudraw_dial", set.get(), file.c_str());
    kind == SINGLE_PART ? gr_store_wdraw_attrib(set.get())
    : kind == ASSEMBLY  ? gr_store_adraw_attrib(set.get())
                        : gr_store_cast_unit_draw_attrib(set.get());
    // The caller gets the number as the set has it, while the drawing gets at least 1: with 0 in
    // the set, sheet is 0 and the drawing's sheet 1.
    sheet = set->sheet_number;
    return gr_drawing_attributes_to_object(drawing, set.get(), code);
}

#pragma once

// The settings of a drawing as a whole. Its views and objects take them over where they have none of their own.

#include "plana/records/sets.h"

#define DR_FIELD(type, name, start) type name = start;
struct drLayoutSet_s {
#include "plana/records/layout_settings.inc"
    int take = 0;  // sizes that the search takes: 0 calculated, 1 fixed, 2 both
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const drLayoutSet_s&, const drLayoutSet_s&) = default;
};
struct drViews_s {
#include "plana/records/view_settings.inc"
    int table = 0;  // text store: rows of the view creation table
    drLabel_s label;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const drViews_s&, const drViews_s&) = default;
};
struct drPartDimensioning_s {  // single-part, assembly and cast-unit drawings
#include "plana/records/part_dimensioning.inc"
    drMarkSet_s RebarDimensionMark;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const drPartDimensioning_s&, const drPartDimensioning_s&) = default;
};
struct drDimensionSettings_s {
#include "plana/records/dimension_settings.inc"
    drPlacing_s placing;
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const drDimensionSettings_s&, const drDimensionSettings_s&) = default;
};
#undef DR_FIELD

struct drObjectDimensioning_s {  // general arrangement drawings
    int GridLineDims = 0, GridLineOverallDims = 0;
    int GridLineHPositioning = 0, GridLineVPositioning = 0;  // 0 below and left, 1 above and right, 2 both
    double OutsideDimMaxLeaderLen = 0, InsideDimMaxLeaderLen = 0;
    int DimPartialParts = 0, MaxOutsideDimNr = 0;
    int rules = 0;  // text store: dimensioning rules of object groups
    DR_VISIT(GridLineDims, GridLineOverallDims, GridLineHPositioning, GridLineVPositioning, OutsideDimMaxLeaderLen, InsideDimMaxLeaderLen,
             DimPartialParts, MaxOutsideDimNr, rules)
    friend bool operator==(const drObjectDimensioning_s&, const drObjectDimensioning_s&) = default;
};

struct drSectionSymbol_s {
    int index = 184;
    double x = 0, y = 0, size = 5;
    DR_VISIT(index, x, y, size)
    friend bool operator==(const drSectionSymbol_s&, const drSectionSymbol_s&) = default;
};

struct drSectionSet_s {
    std::string label_text = "A";
    std::array<drContent_s, 5> tags{};
    drSectionSymbol_s left, right{183};
    int SectionMarkSymbolColor = 158;
    drLabel_s label;  // of the section view
    double LengthOffset = 12.5, ArrowWidth = 10, WidthOffset1 = 15, WidthOffset2 = 15, ArrowLength = 10;
    int line_colour = 158, text_colour = 158, CutLineSide = 3;
    // The cut itself
    double cut_scale = 10;
    int cut_on = 1;
    double cut_length = 3, cut_min_dist = 400;
    int left_cut_dir = 1, middle_cut_dir = 2, right_cut_dir = 2;
    double cut_depth_plus = 300, cut_depth_minus = 300;
    int cut_skew_parts = 0;
    double np_extrema_size = 0;
    int DirMarksForSectionViews = 0, DirMarksForEndViews = 0;
    double DirMarkHeight = 0;
    DR_VISIT(label_text, tags, left, right, SectionMarkSymbolColor, label, LengthOffset, ArrowWidth, WidthOffset1, WidthOffset2,
             ArrowLength, line_colour, text_colour, CutLineSide, cut_scale, cut_on, cut_length, cut_min_dist, left_cut_dir, middle_cut_dir,
             right_cut_dir, cut_depth_plus, cut_depth_minus, cut_skew_parts, np_extrema_size, DirMarksForSectionViews, DirMarksForEndViews,
             DirMarkHeight)
    friend bool operator==(const drSectionSet_s&, const drSectionSet_s&) = default;
};

struct drDetailSet_s {
    std::string aIndexText = "A";
    int SymbolShape = 0, SymbolColor = 154, LineType = 1, DetailMarkSymbolColor = 154, DetailMarkSymbolIndex = 0;
    double DetailMarkSymbolSize = 5, DetailMarkSymbolPositionX = 0, DetailMarkSymbolPositionY = 0;
    std::array<drContent_s, 5> tags{};
    drLabel_s label;  // of the detail view
    DR_VISIT(aIndexText, SymbolShape, SymbolColor, LineType, DetailMarkSymbolColor, DetailMarkSymbolIndex, DetailMarkSymbolSize,
             DetailMarkSymbolPositionX, DetailMarkSymbolPositionY, tags, label)
    friend bool operator==(const drDetailSet_s&, const drDetailSet_s&) = default;
};

enum drProtected_e {  // rows of four
    DR_PROTECT_CORNERS,
    DR_PROTECT_PARTS,
    DR_PROTECT_TEXTS,
    DR_PROTECT_DIMENSION_ENDS,
    DR_PROTECT_DIMENSION_LINES,
    DR_PROTECT_DIMENSION_TEXTS,
    DR_PROTECT_SECTION_LINES,
    DR_PROTECT_SECTION_TEXTS,
    DR_PROTECT_HOLES,
    DR_PROTECT_WELD_ARROWS,
    DR_PROTECT_WELD_TEXTS,
};
enum drCover_e { DR_COVER_TEXT, DR_COVER_DIMENSION_END, DR_COVER_DIMENSION_LINE, DR_COVER_DIMENSION_TEXT };

struct drDrawing_s : model::store::RecordOf<drDrawing_s, 269> {  // one for each drawing
    int kind = 0;
    int bound = 0;  // cast units: 1 by position, 2 by identifier
    std::string name;
    std::array<std::string, 3> titles;
    std::string style = "standard";
    int object = 0;  // model object that it documents
    int sheet = 1;
    drLayoutSet_s layout;
    drViews_s views;
    drParts_s parts, neighbours;
    drMarkSet_s part_mark, neighbour_mark, bolt_mark, connection_mark, rebar_mark, neighbour_rebar_mark, surfacing_mark;
    int which = 3;  // bolt marks: 1 main, 2 secondary parts
    drSurfacing_s surfacing;
    drWeldMarks_s weld_marks;
    drWelds_s welds;
    std::array<int32_t, 44> protection{};  // what may not be covered (drProtected_e), by what (drCover_e); all 0: as if all were 1
    drBars_s bars, neighbour_bars;
    drMesh_s meshes, neighbour_meshes;
    drSectionSet_s cut;
    drDetailSet_s detail;
    drPartDimensioning_s dimensioning;
    drDimensionSettings_s dimensions;
    drObjectDimensioning_s object_dimensioning;
    drBolts_s bolts;
    drGridSet_s grid;
    drReference_s references;
    drPourBreaks_s pour_breaks;
    int filter = 0, neighbour_filter = 0;  // text store: rule tables
    bool detailed_settings = false;
    int classifier = 0;  // text store: settings for single objects

    DR_VISIT_RECORD(kind, bound, name, titles, style, object, sheet, layout, views, parts, neighbours, part_mark, neighbour_mark, bolt_mark,
                    connection_mark, rebar_mark, neighbour_rebar_mark, surfacing_mark, which, surfacing, weld_marks, welds, protection,
                    bars, neighbour_bars, meshes, neighbour_meshes, cut, detail, dimensioning, dimensions, object_dimensioning, bolts, grid,
                    references, pour_breaks, filter, neighbour_filter, detailed_settings, classifier)
};

struct drSheet_s : model::store::RecordOf<drSheet_s, 266> {  // the sheet of paper
    double width = 410, height = 287;
    std::array<int32_t, 3> values{};
    int flag = 0;
    std::array<int32_t, 14> window{};  // placement of the drawing's window
    std::string layout;
    DR_VISIT_RECORD(width, height, values, flag, window, layout)
};

#pragma once

// Grids, section marks, detail marks.

#include "plana/records/drawing.h"

struct drGrid_s : model::store::RecordOf<drGrid_s, 275> {
    int view = 0;
    int model = 0;  // grid of the model
    drOwn<std::string> FontName{"romsim"};
    drOwn<int32_t> line_type{4}, line_colour{159}, places{3 + 64}, text_colour{155},
        text_frame{1};  // places: 1 2 4 8 as in drGridSet_s, 64 shown
    drOwn<double> text_height{3.5}, offset{10}, offset2{10};
    drOwn<int32_t> presentation;
    uint32_t hidden = 0;
    DR_VISIT_RECORD(view, model, FontName, line_type, line_colour, places, text_colour, text_frame, text_height, offset, offset2,
                    presentation, hidden)
};

struct drGridLine_s : model::store::RecordOf<drGridLine_s, 302> {
    int view = 0;
    int grid = 0;   // → grid
    int model = 0;  // plane of the model
    drOwn<std::string> FontName{"romsim"};
    drOwn<int32_t> line_type{4}, line_colour{159}, places{16 + 64}, text_colour{155},
        text_frame{1};  // 16 bottom or left, 32 top or right, 64 shown
    drOwn<double> text_height{3.5}, offset{10}, offset2{10};
    drOwn<int32_t> presentation;
    std::array<drOwn<double>, 2> extension, end_offset;  // start, end; of the line in the view, of its labels on paper
    std::array<Vector_c, 2> pulled;                      // the labels by hand, on paper, from where they would hang
    std::string text;
    std::array<Vector_c, 2> points;
    uint32_t hidden = 0;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("grid", grid);
        VISIT_FIELDS(v, view, model, FontName, line_type, line_colour, places, text_colour, text_frame, text_height, offset, offset2,
                     presentation, extension, end_offset, pulled, text, points, hidden);
    }
};

struct drSectionMark_s : model::store::RecordOf<drSectionMark_s, 273> {
    int view = 0;
    Vector_c start, end, middle;
    bool has_middle = false;
    std::string label_text;
    drOwn<double> WidthOffset1{15}, WidthOffset2{15}, ArrowLength{10}, ArrowWidth{10}, LengthOffset{12.5};
    drOwn<int32_t> line_colour{158}, text_colour{158}, symbol_colour{158}, CutLineSide{3};
    drOwn<drSectionSymbol_s> left, right{drSectionSymbol_s{183}};
    std::array<drContent_s, 5> tags{};
    drLabel_s label;    // of the section view, until there is one
    int made_view = 0;  // → that view
    int drawing = 0;    // in which it stands; 0 this one
    std::array<double, 2> extension{};
    uint32_t hidden = 0;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("made_view", made_view);
        VISIT_FIELDS(v, view, start, end, middle, has_middle, label_text, WidthOffset1, WidthOffset2, ArrowLength, ArrowWidth, LengthOffset,
                     line_colour, text_colour, symbol_colour, CutLineSide, left, right, tags, label, drawing, extension, hidden);
    }
};

struct drDetailMark_s : model::store::RecordOf<drDetailMark_s, 303> {
    int view = 0;
    Vector_c centre, boundary, label_point;  // boundary: a point of the circle, a corner of the rectangle
    int shape = 0;                           // 0 circle, 1 rectangle, 2 a circle that isn't drawn
    std::string text;
    drOwn<int32_t> SymbolColor{154}, LineType{1}, DetailMarkSymbolColor{154}, DetailMarkSymbolIndex;
    drOwn<double> DetailMarkSymbolSize{5};
    std::array<drContent_s, 5> tags{};
    drLabel_s label;
    bool linked = false;
    int made_view = 0;  // → detail view
    int drawing = 0;
    uint32_t hidden = 0;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("made_view", made_view);
        VISIT_FIELDS(v, view, centre, boundary, label_point, shape, text, SymbolColor, LineType, DetailMarkSymbolColor,
                     DetailMarkSymbolIndex, DetailMarkSymbolSize, tags, label, linked, drawing, hidden);
    }
};

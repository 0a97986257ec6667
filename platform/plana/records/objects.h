#pragma once

// Model objects in drawings, marks, texts, leader lines, weld marks. `view` is the world in which an object stands.

#include "plana/records/sets.h"
#include "plana/types.h"

enum drPartFlags_e : uint32_t {
    DR_PART_VISIBLE = 1,
    DR_PART_MAY_BE_CAST_UNIT = 8,
    DR_PART_SHOWN_AS_CAST_UNIT = 0x80,
    DR_PART_HIDDEN_IN_DRAWING = 0x2000,
};
enum drPartHidden_e : uint32_t {  // the last two count in reports while GetListHiddenObjects is true
    DR_HIDDEN_FILTER = 0x20,
    DR_HIDDEN_OUTSIDE = 0x80,
    DR_HIDDEN_IN_VIEW = 0x100,
    DR_HIDDEN_IN_DRAWING = 0x200,
};

struct drPart_s : model::store::RecordOf<drPart_s, 259, model::store::Record_s, 325> {  // 325: weld objects
    int view = 0;
    int model = 0;        // model object
    int kind = 2;         // GrModelObjectKind_e
    uint32_t flags = 1;   // drPartFlags_e
    uint32_t hidden = 0;  // drPartHidden_e
    bool neighbour = false;
    // Parts, surface treatments and reference models; colours and line types also of chamfers and pour breaks
    drOwn<int32_t> draw_as{1}, draw_hidden{1}, draw_own{1}, visible_colour{154}, hidden_colour{154}, reference_colour{154};
    drOwn<int32_t> visible_linetype{1}, hidden_linetype{3}, reference_linetype{3};
    drOwn<uint32_t> switches;  // 1 centre, 4 reference lines, 8 side mark, 0x10 north mark, 0x40 no inner contours, 0x2000 pop marks,
                               // 0x4000 chamfers; of a surface treatment 1: its pattern
    drOwn<double> offset{10};
    drOwn<drHatch_s> hatch, section_hatch;
    drOwn<int32_t> presentation;  // text store
    // Bolts
    drOwn<int32_t> sym_hole{1}, sym_axis{1}, line_colour{153};
    // Reinforcement
    drOwn<drBars_s> bars;
    drOwn<drMesh_s> mesh;
    double t1 = 0.5, t2 = 0.5;  // places of the bar shown in its group, 0 to 1
    bool custom1 = false, custom2 = false;
    drOwn<drWelds_s> weld;

    void Visit(model::store::FieldVisitor_i& v) override {
        VISIT_FIELDS(v, view, model, kind, flags, hidden, neighbour, draw_as, draw_hidden, draw_own, visible_colour, hidden_colour,
                     reference_colour, visible_linetype, hidden_linetype, reference_linetype, switches, offset, hatch, section_hatch,
                     presentation, sym_hole, sym_axis, line_colour, bars, mesh, t1, t2, custom1, custom2, weld);
        if (kind == GR_K_REFERENCE) VisitReference(v);
    }

private:
    // Drawings of December 2026 and before keep the look of a reference model by itself. Read last, it wins; it's written the same.
    void VisitReference(model::store::FieldVisitor_i& v) {
        drOwn<drReference_s> look({draw_as, visible_colour, hidden_colour, visible_linetype, hidden_linetype, draw_hidden});
        v.Field("reference", look);
        const auto take = [&](drOwn<int32_t>& own, int value) {
            own.value = value;
            own.follow = own.follow && look.follow;
        };
        take(draw_as, look.value.draw_as);
        take(visible_colour, look.value.visible_colour);
        take(hidden_colour, look.value.hidden_colour);
        take(visible_linetype, look.value.visible_linetype);
        take(hidden_linetype, look.value.hidden_linetype);
        take(draw_hidden, look.value.draw_hidden);
    }
};

struct drText_s : model::store::RecordOf<drText_s, 254> {  // texts, symbols, level marks, revision marks, notes, text marks
    int view = 0;
    int category = 0;  // GrTextCategory_e
    int kind = 0;      // 0 between points, 1 with leader, 2 3 along a line … ("plana/classes.h", grclaText_c::GetKind)
    Vector_c position;
    drPlacing_s placing;
    int text_type = 1, frame_type = 1, text_colour = 155, line_colour = 155;
    Vector_c first, second, third;
    double inset = 0.75, angle = 0, height = 2.5;
    drArrow_s arrow;
    std::string text;        // at most 8,191 bytes; of notes the text store identifier of their content stands in `content`
    int content = 0;         // text store
    int associated = 0;      // → object that it belongs to
    int model = 0;           // model object
    int content_source = 0;  // text store: the content before a change
    int presentation = 0;    // text store
    double level = 0, level2 = 0;
    bool has_level = false, changed = false;
    int precision = 2;                                                            // of levels, like the next ones
    int level_format = 0, level_units = 0;                                        // as of dimensions; 0: as always
    bool has_plus = true, has_grouped_digits = false, has_hidden_number = false;  // the prefix is the text
    std::string postfix;
    int alignment = 0;  // what of it stays when the text changes: 0 its begin, 1 its middle, 2 its end
    drFont_s font;
    int symbol = 0;  // number in the library that `text` names
    int revision = 0;
    bool fixed = false;
    uint32_t hidden = 0;

    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("associated", associated);
        VISIT_FIELDS(v, view, category, kind, position, placing, text_type, frame_type, text_colour, line_colour, first, second, third,
                     inset, angle, height, arrow, text, content, model, content_source, presentation, level, level2, has_level, changed,
                     precision, level_format, level_units, has_plus, has_grouped_digits, has_hidden_number, postfix, alignment, font,
                     symbol, revision, fixed, hidden);
    }
};

struct drMark_s : model::store::RecordOf<drMark_s, 264> {
    int view = 0;
    int model = 0;      // model object
    int part = 0;       // → that object in the drawing
    int kind = 0;       // 0 part 1 bolt 2 joint 3 neighbour 4 reinforcement 7 surface treatment
    Vector_c position;  // lower left corner of the frame
    Vector_c beside;    // where it was put right beside its part: there it needs no leader line
    grclaBasePoint_c base;
    drOwn<drMarkSet_s> set;
    int content = 0;  // text store
    double angle = 0;
    std::vector<int32_t> merged;  // model objects whose marks it stands for
    std::string shown;            // what it read when the drawing was last updated
    bool changed = false;         // shows the change symbol
    bool fixed = false;
    uint32_t hidden = 0;

    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("part", part);
        VISIT_FIELDS(v, view, model, kind, position, beside, base, set, content, angle, merged, shown, changed, fixed, hidden);
    }
};

struct drLeaderLine_s : model::store::RecordOf<drLeaderLine_s, 311> {
    int owner = 0;  // → mark, text or weld mark
    std::vector<Vector_c> points;
    grclaBasePoint_c start, end;
    bool locked = false;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("owner", owner);
        VISIT_FIELDS(v, points, start, end, locked);
    }
};

struct drWeldSide_s {
    std::string prefix;
    double size = 0;
    int type = 0, contour = 0, finish = 0;
    double angle = 0, length = 0;
    int stitch = 0;  // spacing of intermittent welds
    double cc = 0, RootOpening = 0, EffectiveThroat = 0;
    DR_VISIT(prefix, size, type, contour, finish, angle, length, stitch, cc, RootOpening, EffectiveThroat)
    friend bool operator==(const drWeldSide_s&, const drWeldSide_s&) = default;
};

struct drWeldMark_s : model::store::RecordOf<drWeldMark_s, 277> {
    int view = 0;
    int weld = 0;  // of the model; 0: drawn by hand, and only then its values can be changed
    Vector_c position;
    grclaBasePoint_c base;
    drPlacing_s placing;
    drOwn<int32_t> line_colour{155}, weld_colour{155}, line_shape;
    drOwn<double> wheight{2.5};
    drOwn<std::string> FontName{"romsim"};
    drArrow_s arrow{2, 1, 1, 1};
    int number = 0;
    drWeldSide_s above, below;
    int w_around = 0, w_workshop = 0, w_weld = 0;  // the last: the tail
    std::string reference;
    uint32_t contents = 0x7fffff;
    int presentation = 0;  // text store
    bool fixed = false;
    uint32_t hidden = 0;
    DR_VISIT_RECORD(view, weld, position, base, placing, line_colour, weld_colour, line_shape, wheight, FontName, arrow, number, above,
                    below, w_around, w_workshop, w_weld, reference, contents, presentation, fixed, hidden)
};

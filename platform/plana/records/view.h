#pragma once

#include "plana/records/drawing.h"

struct drGap_s {  // what a shortened view leaves out, in its own coordinates
    double from = 0, to = 0;
    DR_VISIT(from, to)
    friend bool operator==(const drGap_s&, const drGap_s&) = default;
};

enum drViewFlags_e : uint32_t {
    DR_VIEW_UNFOLDED = 0x80,
    DR_VIEW_REFLECTED = 0x4000000,
    DR_VIEW_HOLE_SYMBOL = 0x8000000,
    DR_VIEW_UNWARPED = 0x10000000,
    DR_VIEW_OWN_DIMENSIONING = 0x40000000,
    DR_VIEW_DIMENSIONING_2 = 0x80000000,
};
enum drViewPlacement_e : uint32_t {
    DR_VIEW_INVISIBLE = 1,
    DR_VIEW_KEY_PLAN = 2,
    DR_VIEW_KEY_PLAN_CONTAINER = 4,
    DR_VIEW_SINGLE_PART = 8,
    DR_VIEW_SINGLE_PART_2 = 0x10,
    DR_VIEW_SECTION = 0x100,  // associative, invisible
    DR_VIEW_DETAIL = 0x200,
    DR_VIEW_MOVED = 0x400,
    DR_VIEW_MOVED_AWAY = 0x800,  // to another drawing
    DR_VIEW_SCALE_REDRAWS = 0x1000,
    DR_VIEW_SCALE_MOVES = 0x2000,
    DR_VIEW_3D_BY_HAND = 0x8000,
    DR_VIEW_KEEPS_PLACE = 0x10000,
    DR_VIEW_LABEL_BY_HAND = 0x40000,
};

struct drView_s : model::store::RecordOf<drView_s, 260> {
    int world = 0;  // number by which the library addresses it, from 11; not its identifier
    std::string name;
    int view_type = 0;                                  // GrViewType_e
    int cut_group = 0, part_id = 0, drawing_group = 0;  // part_id: model object that it shows
    int parent = 0;                                     // → view that it lies in
    drCoordinateSystem_s system, display_system;
    drBox_s box, display_box;  // in the two systems
    Vector_c origin;           // on the sheet
    double scale = 10;         // denominator
    drOwn<drLabel_s> label;
    drOwn<drParts_s> parts, neighbours;
    uint32_t flags = 0;      // drViewFlags_e
    int father_drawing = 0;  // drawing whose view it shows
    uint32_t placement = 0;  // drViewPlacement_e
    drOwn<drSurfacing_s> surfacing;
    drOwn<drBars_s> bars, neighbour_bars;
    drOwn<drMesh_s> meshes, neighbour_meshes;
    drOwn<drMarkSet_s> part_mark, neighbour_mark, bolt_mark, connection_mark, rebar_mark, neighbour_rebar_mark, surfacing_mark;
    drOwn<drWeldMarks_s> weld_marks;
    drOwn<drWelds_s> welds;
    drOwn<drBolts_s> bolts;
    drOwn<drGridSet_s> grid;
    drOwn<drReference_s> references;
    drOwn<drPourBreaks_s> pour_breaks;
    bool detailed_settings = false;
    std::vector<drGap_s> cuts_x, cuts_y;  // the gaps, ascending
    int cut_on = 0, cut_skew_parts = 0;
    double cut_length = 3, cut_min_dist = 400;  // width of a gap on paper; shorter pieces are not left out
    double np_extrema_size = 0;
    double elevation_datum = 0;
    int datum_switch = 1;
    int filter = 0, neighbour_filter = 0;  // text store: rule tables
    uint32_t filter_bits = 0, filter_nots = 0;
    int dimensioning_rules = 0;   // text store
    int classifier = 0;           // text store
    std::vector<Vector_c> curve;  // defining points of a curved view
    drBox_s restriction;
    std::string style = "standard";
    bool fixed = false, exclude_from_list = false;
    double direction_mark_height = 0;  // of the mark beside the front view; 0: as usual
    double turn_x = 0, turn_y = 0;     // degrees by which a 3-D view is turned from how it was made

    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("parent", parent);
        VISIT_FIELDS(v, world, name, view_type, cut_group, part_id, drawing_group, system, display_system, box, display_box, origin, scale,
                     label, parts, neighbours, flags, father_drawing, placement, surfacing, bars, neighbour_bars, meshes, neighbour_meshes,
                     part_mark, neighbour_mark, bolt_mark, connection_mark, rebar_mark, neighbour_rebar_mark, surfacing_mark, weld_marks,
                     welds, bolts, grid, references, pour_breaks, detailed_settings, cuts_x, cuts_y, cut_on, cut_skew_parts, cut_length,
                     cut_min_dist, np_extrema_size, elevation_datum, datum_switch, filter, neighbour_filter, filter_bits, filter_nots,
                     dimensioning_rules, classifier, curve, restriction, style, fixed, exclude_from_list, direction_mark_height, turn_x,
                     turn_y);
    }
};

struct drViewFilter_s : model::store::RecordOf<drViewFilter_s, 301> {  // an object filter of old settings; rule tables decide today
    int owner = 0;                                                     // → view or drawing
    int number = 0;
    uint32_t enabled = 0, negated = 0;
    std::map<std::string, std::string> texts;  // by the field names of the filter dialog
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("owner", owner);
        VISIT_FIELDS(v, number, enabled, negated, texts);
    }
};

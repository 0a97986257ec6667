#pragma once

// Settings that drawings, views and objects share. Colours are indexes of the kit, lengths millimetres on paper.

#include "plana/records/own.h"

struct drHatch_s {
    std::string hatch_name = "None";
    int hatch_color = 155;
    double hatch_angle = 0;
    int hatch_factor_type = 1;
    double hatch_scale_x = 2, hatch_scale_y = 1;
    int HatchAutomaticOrCustom = 1, HatchBackgroundColor = 0;
    DR_VISIT(hatch_name, hatch_color, hatch_angle, hatch_factor_type, hatch_scale_x, hatch_scale_y, HatchAutomaticOrCustom,
             HatchBackgroundColor)
    friend bool operator==(const drHatch_s&, const drHatch_s&) = default;
};

struct drPartClass_s {
    // Main beam, second beam, main plate, second plate, main polygon, second polygon: 1 centre lines, 4 reference lines. Only the first
    // also 2 north mark, 8 connecting side mark, 0x40 inner contours NOT drawn, 0x2000 pop marks, 0x4000 chamfers.
    std::array<uint32_t, 6> classes{3, 1, 0, 0, 0, 0};
    DR_VISIT(classes)
    friend bool operator==(const drPartClass_s&, const drPartClass_s&) = default;
};

struct drParts_s {
    int draw_as = 1, draw_hidden = 1, draw_own = 1;
    int visible_colour = 154, hidden_colour = 154, reference_colour = 154;
    int visible_linetype = 1, hidden_linetype = 3, reference_linetype = 3;
    double offset = 10;  // of centre lines beyond the part
    drPartClass_s classes;
    int scripts = 0;  // text store
    drHatch_s part, section;
    int presentation = 0;  // text store
    // Neighbour parts: 1 none, 2 main parts of other assemblies, 3 their other parts, 4 both; skewed ones and bolts only when asked for.
    int np_collect_by = 0;  // 0 what is bolted or welded on, 1 also all else in the box of the view
    int np_which = 1, np_use_skew = 0, np_use_bolts = 0;
    int BoltDrawAs = 0, bolt_colour = 154, bolt_axis = 1, bolt_hole = 1;
    double extension = 0;
    DR_VISIT(draw_as, draw_hidden, draw_own, visible_colour, hidden_colour, reference_colour, visible_linetype, hidden_linetype,
             reference_linetype, offset, classes, scripts, part, section, presentation, np_collect_by, np_which, np_use_skew, np_use_bolts,
             BoltDrawAs, bolt_colour, bolt_axis, bolt_hole, extension)
    friend bool operator==(const drParts_s&, const drParts_s&) = default;
};

// How bars are drawn: 0 lines with symbols at their ends (0 none 1 slash 2 dot 3 circle 4 arrow), else as they are.
// Visibility in groups: 1 all 2 first 3 first and last 4 middle.
struct drBars_s {
    int visibility = 1, line_type = 1, line_colour = 154, straight_symbol = 1, hooked_symbol = 1, representation = 1;
    int visibility_in_groups = 1, HiddenLineType = 0, HiddenLineColour = 152;
    int DrawHiddenLinesHiddenByPart = 0, DrawHiddenLinesHiddenByRebar = 0;
    DR_VISIT(visibility, line_type, line_colour, straight_symbol, hooked_symbol, representation, visibility_in_groups, HiddenLineType,
             HiddenLineColour, DrawHiddenLinesHiddenByPart, DrawHiddenLinesHiddenByRebar)
    friend bool operator==(const drBars_s&, const drBars_s&) = default;
};

struct drMesh_s {  // 0 lines, 4 a field with its diagonal, else as it is; longitudinal and crossing bars: 0 none, else as in groups
    double symbol_size = 1;
    int symbol_number = 1, visibility = 1, representation = 0, visibility_longitudinal = 1, visibility_crossing = 1;
    int line_type = 1, line_colour = 165, HiddenLineType = 0, HiddenLineColour = 152;
    int DrawHiddenLinesHiddenByPart = 0, DrawHiddenLinesHiddenByRebar = 0;
    DR_VISIT(symbol_size, symbol_number, visibility, representation, visibility_longitudinal, visibility_crossing, line_type, line_colour,
             HiddenLineType, HiddenLineColour, DrawHiddenLinesHiddenByPart, DrawHiddenLinesHiddenByRebar)
    friend bool operator==(const drMesh_s&, const drMesh_s&) = default;
};

struct drSurfacing_s {
    int visibility = 0, draw_as = 1, show_pattern = 0, draw_hidden = 0, draw_own = 0;
    int visible_colour = 158, hidden_colour = 154, visible_linetype = 1, hidden_linetype = 3;
    DR_VISIT(visibility, draw_as, show_pattern, draw_hidden, draw_own, visible_colour, hidden_colour, visible_linetype, hidden_linetype)
    friend bool operator==(const drSurfacing_s&, const drSurfacing_s&) = default;
};

struct drBolts_s {
    int draw_as = 2, sym_hole = 1, sym_axis = 1, line_colour = 153;
    int main = 1, sec = 1, Subassembly = 1;
    DR_VISIT(draw_as, sym_hole, sym_axis, line_colour, main, sec, Subassembly)
    friend bool operator==(const drBolts_s&, const drBolts_s&) = default;
};

struct drPlacing_s {
    int mode = 0;       // 0 free, 1 fixed
    int quarters = 15;  // 1 2 4 8 around the object; a set without any counts as the first
    double min = 2, max_search = 100, margin = 1;
    DR_VISIT(mode, quarters, min, max_search, margin)
    friend bool operator==(const drPlacing_s&, const drPlacing_s&) = default;
};

struct drMarkLocation_s {
    int leader_desired = 0, leader_in_use = 0, desired_location = 0, location = 0, angle_relative_to = 0, alignment = 0, fallback = 0;
    double angle = 0, offset = 0, min_scale = 0;
    DR_VISIT(leader_desired, leader_in_use, desired_location, location, angle_relative_to, alignment, fallback, angle, offset, min_scale)
    friend bool operator==(const drMarkLocation_s&, const drMarkLocation_s&) = default;
};

struct drMarkSet_s {
    int create = 0, text_type = 0, text_colour = 155, frame_type = 1, line_colour = 155, ArrowType = 0;
    double height = 2.5;
    std::array<int32_t, 4> content{};  // text store
    int leader_line_type = 0, merge_dir = 0, in_all_views = 0, group_line_type = 0;
    double Angle = 0;
    drPlacing_s placing;
    int for_main = 1, for_sec = 1, ForSubassMain = 0, ForSubassSecondary = 0;
    std::string FontName = "romsim";
    bool use_part_end = false, out_of_plane = true, merge = false, hidden_lines = false;
    drMarkLocation_s place;
    int presentation = 0;  // text store
    DR_VISIT(create, text_type, text_colour, frame_type, line_colour, ArrowType, height, content, leader_line_type, merge_dir, in_all_views,
             group_line_type, Angle, placing, for_main, for_sec, ForSubassMain, ForSubassSecondary, FontName, use_part_end, out_of_plane,
             merge, hidden_lines, place, presentation)
    friend bool operator==(const drMarkSet_s&, const drMarkSet_s&) = default;
};

struct drContent_s {  // one tag of a view label, detail or section mark
    double HorizontalOffset = 0, VerticalOffset = 0;
    int content = 0;  // text store
    int TextRotation = 1;
    int flags = 0;  // 0 to 15 text position, 0x20 and 0x40 show on 1 and 2, 0x80 alignment 2, 0x100 alignment 0, neither 1
    bool take_offsets = true, take_content = true, take_rotation = true, take_flags = true;  // follow the setting above
    DR_VISIT(HorizontalOffset, VerticalOffset, content, TextRotation, flags, take_offsets, take_content, take_rotation, take_flags)
    friend bool operator==(const drContent_s&, const drContent_s&) = default;
};

struct drLabel_s {
    std::array<drContent_s, 5> tags{};
    int symbol_index = 0;
    double symbol_x = 0, symbol_y = 0, symbol_size = 5, custom_length = 0;
    int line_length_type = 0, symbol_colour = 158, position = 0, horizontal_position = 0;
    DR_VISIT(tags, symbol_index, symbol_x, symbol_y, symbol_size, custom_length, line_length_type, symbol_colour, position,
             horizontal_position)
    friend bool operator==(const drLabel_s&, const drLabel_s&) = default;
};

struct drWelds_s {  // welds of the model as objects
    drOwn<double> size_limit;
    drOwn<int32_t> create, Subassembly, Colour{154}, PresentationType;
    int presentation = 0;  // text store
    DR_VISIT(size_limit, create, Subassembly, Colour, PresentationType, presentation)
    friend bool operator==(const drWelds_s&, const drWelds_s&) = default;
};

struct drWeldMarks_s {
    int create = 0, text_colour = 155;
    double text_height = 2.5, min_filter = 0;
    int line_colour = 155, line_shape = 0;
    drPlacing_s placing;
    uint32_t contents = 0x7fffff;  // which of the 23 items are shown
    int in_all_views = 0, number = 0;
    std::string FontName = "romsim";
    int Subassembly = 0, presentation = 0;
    DR_VISIT(create, text_colour, text_height, min_filter, line_colour, line_shape, placing, contents, in_all_views, number, FontName,
             Subassembly, presentation)
    friend bool operator==(const drWeldMarks_s&, const drWeldMarks_s&) = default;
};

struct drGridSet_s {
    int grid_on = 1, line_type = 4, line_colour = 159, text_frame = 1, text_colour = 155;
    double text_height = 3.5, offset = 10;
    int places = 3;  // 1 bottom, 2 left, 4 top, 8 right
    std::string FontName = "romsim";
    int presentation = 0;
    DR_VISIT(grid_on, line_type, line_colour, text_frame, text_colour, text_height, offset, places, FontName, presentation)
    friend bool operator==(const drGridSet_s&, const drGridSet_s&) = default;
};

struct drPourBreaks_s {
    int Visibility = 0, VisibleLineColor = 157, VisibleLineType = 1, HiddenLines = 0, HiddenLineColor = 159, HiddenLineType = 2;
    DR_VISIT(Visibility, VisibleLineColor, VisibleLineType, HiddenLines, HiddenLineColor, HiddenLineType)
    friend bool operator==(const drPourBreaks_s&, const drPourBreaks_s&) = default;
};

struct drReference_s {
    int draw_as = 1;  // 1 as it is, 2 the boxes around its pieces
    int visible_colour = 154, hidden_colour = 154, visible_linetype = 1, hidden_linetype = 3, draw_hidden = 1;
    void Visit(model::store::FieldVisitor_i& v) {
        VISIT_FIELDS(v, visible_colour, hidden_colour, visible_linetype, hidden_linetype);
        v.Field("DrawAs", draw_as);
        v.Field("visible", draw_hidden);  // as saved drawings call them
    }
    friend bool operator==(const drReference_s&, const drReference_s&) = default;
};

struct drFont_s {
    std::string FontName = "romsim";
    int text_colour = 155;
    double height = 2.5;
    DR_VISIT(FontName, text_colour, height)
    friend bool operator==(const drFont_s&, const drFont_s&) = default;
};

struct drArrow_s {
    int position = 0;  // 0 none, 1 start, 2 end, 3 both
    int type = 0;
    double height = 2, width = 2.5;
    DR_VISIT(position, type, height, width)
    friend bool operator==(const drArrow_s&, const drArrow_s&) = default;
};

#pragma once

#include "plana/records/sets.h"

struct drTag_s {   // a text beside the value of a dimension
    int kind = 0;  // 0 none, 1 text, 2 mark content, 3 the same for groups, 4 target distance
    std::string text;
    int content = 0;  // text store
    drFont_s font;
    int frame_type = 0;
    DR_VISIT(kind, text, content, font, frame_type)
    friend bool operator==(const drTag_s&, const drTag_s&) = default;
};

struct drDimension_s : model::store::RecordOf<drDimension_s, 256> {
    int view = 0;
    int set = 0;                          // → dimension set
    std::vector<Vector_c> points;         // what is measured, in the coordinates of the view
    std::vector<grclaBasePoint_c> bases;  // what the points are tied to
    std::vector<int32_t> objects;         // model objects of the points
    Vector_c centre, reference;
    Vector_c direction{0, 1, 0};  // from the points to the line
    double distance = 0;          // of the line from the first point, on paper
    drPlacing_s placing;
    int sides = 3;      // 1 positive, 2 negative
    int main_type = 1;  // 1 2 straight, 3 angle, 4 radius, 5 curved
    int creation = 0;   // kept for the caller
    drOwn<int32_t> sub_type{1}, line_colour{157}, text_colour{157}, frame, precision{2}, format{1}, text_on_line{1}, arrow_shape, units;
    drOwn<double> text_height{2.5}, arrow_height{1}, arrow_width{2.5};
    drOwn<std::string> font{"romsim"};
    double spacing = 20;
    int triangle = 100;
    drTag_s prefix, postfix;
    int combine = 0, min_combine = 3;
    std::array<drTag_s, 7> tags{};  // left upper, left middle, left lower, middle lower, right lower, right middle, right upper
    int exclude_filter = 0;         // text store
    bool short_dimension = false, radial = false, short_extension = false, text_hidden = false, grouping = false, short_extension2 = false;
    bool update_grouping = false, relative = false, special = false;  // the last two: prefix and postfix apply with the first alone
    int side_mark = 0, side_symbol1 = -1, side_symbol2 = -1, side_colour = 153;
    double side_size = 3.5, side_offset = 5;
    int exaggeration = 0, exaggeration_direction = 0, exaggeration_origin = 0;
    double exaggeration_width = 5, exaggeration_position = 5, exaggeration_height = 5;
    uint32_t tag_rotation = 0;     // a bit for each tag
    std::vector<Vector_c> clouds;  // changed points
    bool fixed = false;
    uint32_t hidden = 0;

    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("set", set);
        VISIT_FIELDS(v, view, points, bases, objects, centre, reference, direction, distance, placing, sides, main_type, creation, sub_type,
                     line_colour, text_colour, frame, precision, format, text_on_line, arrow_shape, units, text_height, arrow_height,
                     arrow_width, font, spacing, triangle, prefix, postfix, combine, min_combine, tags, exclude_filter, short_dimension,
                     radial, short_extension, text_hidden, grouping, short_extension2, update_grouping, relative, special, side_mark,
                     side_symbol1, side_symbol2, side_colour, side_size, side_offset, exaggeration, exaggeration_direction,
                     exaggeration_origin, exaggeration_width, exaggeration_position, exaggeration_height, tag_rotation, clouds, fixed,
                     hidden);
    }
};

struct drDimensionSet_s : model::store::RecordOf<drDimensionSet_s, 257> {
    int view = 0;
    std::vector<int32_t> members;  // → dimensions, in order
    int sub_type = 1;
    bool grouping_mark = false, update_grouping = false, item_count = true, flag = false;
    int link = 0;  // → the set that it is aligned with
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Refs("members", members);
        v.Ref("link", link);
        VISIT_FIELDS(v, view, sub_type, grouping_mark, update_grouping, item_count, flag);
    }
};

struct drDimensionLink_s : model::store::RecordOf<drDimensionLink_s, 320> {  // keeps two sets in one line
    int first = 0, second = 0;                                               // → dimension sets
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("first", first);
        v.Ref("second", second);
    }
};

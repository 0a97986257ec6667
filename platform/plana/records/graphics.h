#pragma once

// What is drawn by hand: lines, areas, files and links. And what plug-ins made.

#include "plana/records/sets.h"

struct drVertex_s {
    Vector_c point;
    double bulge = 0;  // of the edge that begins here: height over chord, positive left of the way
    DR_VISIT(point, bulge)
    friend bool operator==(const drVertex_s&, const drVertex_s&) = default;
};

struct drGraphic_s : model::store::RecordOf<drGraphic_s, 278> {
    int view = 0;
    int shape = 0;                // GrShape_e
    double base = 0, height = 0;  // chord and height of an arc; diameter of a circle; chord on paper and bulge of a cloud's arcs
    int linetype = 1, color = 155;
    drArrow_s arrow{0, 0, 2, 3};
    std::vector<drVertex_s> points;  // of a circle the centre, of a rectangle two corners; of old clouds each arc
    drHatch_s hatch;
    double hatch_offset_x = 0, hatch_offset_y = 0;
    int associated = 0;
    int presentation = 0;
    bool fixed = false;
    uint32_t hidden = 0;
    DR_VISIT_RECORD(view, shape, base, height, linetype, color, arrow, points, hatch, hatch_offset_x, hatch_offset_y, associated,
                    presentation, fixed, hidden)
};

struct drForeignObject_s : model::store::RecordOf<drForeignObject_s, 279> {  // what a graphic object carries
    int graphic = 0;                                                         // → graphic object
    int file_type = 0;                                                       // 1 hyperlink, 2 text, 3 DWG or DXF, 4 drawing
    std::string identifier, extra_info;
    double scale_x = 1, scale_y = 1;
    int scaling_type = 0, text_color = 155;
    double text_height = 3, text_proportion = 0.75, text_slant = 0;
    std::string text_font = "romsim";
    int text_style = 0, effects = 0;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Ref("graphic", graphic);
        VISIT_FIELDS(v, file_type, identifier, extra_info, scale_x, scale_y, scaling_type, text_color, text_height, text_proportion,
                     text_slant, text_font, text_style, effects);
    }
};

struct drPluginInput_s {
    int view = 0, object = 0;  // points when object is 0
    std::vector<Vector_c> points;
    DR_VISIT(view, object, points)
    friend bool operator==(const drPluginInput_s&, const drPluginInput_s&) = default;
};

struct drPlugin_s : model::store::RecordOf<drPlugin_s, 305> {
    int view = 0;
    std::string name;  // at most 255 bytes
    std::map<std::string, model::store::Value_t> attributes;
    std::vector<drPluginInput_s> inputs;
    std::vector<int32_t> children;  // → objects that it made
    int kind = 0;
    void Visit(model::store::FieldVisitor_i& v) override {
        v.Refs("children", children);
        VISIT_FIELDS(v, view, name, attributes, inputs, kind);
    }
};

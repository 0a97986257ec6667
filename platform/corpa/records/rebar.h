#pragma once

// Reinforcement: single bars, groups, meshes, strands, splices.

#include "corpa/records/object.h"

struct db_hook_s {
    int shape = 0;  // 0 none 1 to 3 standard 4 custom
    double angle = 0, radius = 0, length = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_polygon_s {
    std::vector<Vector_c> points;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_unbonding_s {
    int strand = 0;
    double a = 0, b = 0, c = 0, d = 0;
    void Visit(model::store::FieldVisitor_i&);
};

struct db_rebar_s : ObjectOf<db_rebar_s, DB_REBAR> {
    int part = 0;  // → host part
    int kind = 0;  // 0 single 1 group 3 strand 4 curve 5 circle; meshes 6 rectangle 7 polygon 8 bent
    std::string name, size, grade;
    int group = 0;  // class
    db_series_s series;
    db_number_s number;
    db_hook_s startHook, endHook;
    std::vector<double> bendingRadii, onPlaneOffsets;
    double fromPlaneOffset = 0, secondFromPlaneOffset = 0;
    int startOffsetType = 0, endOffsetType = 0;
    double startOffset = 0, endOffset = 0;
    Vector_c startFace, endFace;  // normals of the faces that a bar meets askew: there its cover counts square to them. None: along the bar
    int creationMethod = 0;
    Vector_c inside;  // where its concrete lies from the points, when they were picked; covers lead there
    Vector_c up;      // of turned bars: to where covers count; its length tells the sides, see TurnWithPoints; none: upwards
    std::vector<db_polygon_s> polygons;  // shapes of the bar; of one shape the second polygon is the line along which bars are placed
    // groups
    int form = 0;         // 0 normal 1 tapered 2 ridge 3 curved taper 4 n sections 5 spiral
    int spacingType = 1;  // 1 list 2 number of bars 3 target 4 5 6 7 exact; meshes 0, 1, 8
    std::vector<double> spacings;
    int excludeType = 1;
    // meshes; spacings above are those of the longitudinal bars
    std::vector<double> crossSpacings;
    std::array<double, 4> overhangs{};  // longitudinal left, right, cross left, right
    std::string crossSize, catalogName;
    double length = 0, width = 0;
    int crossBarLocation = 0, cutByFatherCuts = 0;
    // strands
    double tension = 0;
    std::vector<db_unbonding_s> unbonding;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_splice_s : ObjectOf<db_splice_s, DB_REBAR_SPLICE> {
    int first = 0, second = 0;  // → reinforcement
    int jointType = 0;
    double lapLength = 0, offset = 0, clearance = 0;
    int barPositions = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

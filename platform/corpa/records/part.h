#pragma once

// Points, parts and what is cut from them or laid on them.

#include "corpa/records/object.h"

struct db_point_s : ObjectOf<db_point_s, DB_POINT> {
    Vector_c p;
    int kind = 1;  // 1 drawn construction point; 3, 4 (in a component), 0 (bolts): defines another object, never drawn
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_part_s : ObjectOf<db_part_s, DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT> {
    int part = 0;            // → father part of a cut part, added material, weld cut
    int kind = 0;            // part code: tens = family, units = geometry
    int start = 0, end = 0;  // → points
    Vector_c up{0, 0, 1};    // normal of the plane it was placed in
    std::string name, profile, material, finish;
    std::string group;  // class, a text
    db_series_s partNumber, assemblyNumber;
    db_place_s place;
    std::vector<db_corner_s> contour;  // polybeams and plates, at most 1,000
    double radius = 0;                 // curved beam
    int curvePlane = 0, segments = 0;
    double warping1 = 0, warping2 = 0, cambering = 0, shortening = 0;
    std::array<double, 6> cover{};  // right left bottom top end start
    int castUnitType = 0, pourPhase = 0, assemblyType = 0, topFace = 0;
    std::vector<Vector_c> deformingLine;  // the axis about which a part is bent or twisted: two points, or none
    int deformingAxis = 0, twin = 0;      // → parts
    bool cutByFatherCuts = false;
    db_number_s number;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_cut_s : ObjectOf<db_cut_s, DB_FITTING, DB_CUT> {
    int part = 0;               // → part
    std::array<Vector_c, 3> p;  // origin, x point, plane point; the side of positive z goes away
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_chamfer_s : ObjectOf<db_chamfer_s, DB_CHAMFER> {  // along an edge
    int part = 0;                                           // → part
    Vector_c start, end;                                    // ends of the edge
    int kind = 1;                                           // 1 line 2 rounding
    double x = 0, y = 0;
    std::array<double, 2> offset{}, bevel{};  // at both ends: distance from the edge's end, and the end's own size
    int endType1 = 0, endType2 = 0;
    std::string name;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_surface_s : ObjectOf<db_surface_s, DB_SURFACING> {  // surface treatment
    int part = 0;                                             // → part
    int kind = 0;                                             // 0 of a face, 1 of the whole part, 2 polygon
    std::string name, surfacingName, code, material, group;
    int treatment = 0;  // type number: concrete finish, special mix, tile surface, steel finish …
    double thickness = 0;
    int depth = 0;        // position code against the face
    std::string face;     // name of the face it lies on
    std::string pattern;  // tile or mix pattern
    double patternX = 0, patternY = 0, rotation = 0;
    int cutByFatherCuts = 0, colour = 0;
    int plane = 0;  // position code along the face
    double planeOffset = 0, depthOffset = 0;
    std::vector<db_corner_s> contour;
    void Visit(model::store::FieldVisitor_i&) override;
};

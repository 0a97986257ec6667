#pragma once

#include "corpa/records/object.h"

struct db_loadgroup_s : ObjectOf<db_loadgroup_s, DB_LOADGROUP> {
    std::string name;
    int kind = 0, direction = 0, compatible = 0, incompatible = 0, colour = 0;  // kind: type code of the design code in use
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_load_s : ObjectOf<db_load_s, DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD> {
    int part = 0;       // → object it is attached to
    int loadGroup = 0;  // → load group
    std::vector<Vector_c> points;
    std::array<Vector_c, 4> magnitudes;  // at the points: forces, also of lines and areas
    Vector_c moment;                     // point load; x of it and of the next also the torsion of a line load
    Vector_c moment2;
    std::array<double, 4> temperatures{};     // change, side to side, top to bottom, elongation
    int form = 1001;                          // 1001 rectangle 1002 parallelogram 1003 triangle 1004 roof
    std::array<double, 2> distances{};        // of a line load from the ends of its line
    std::array<double, 3> reach{50, 50, 50};  // dx dy dz: how far parts may lie away
    int attachment = 1;
    int spanning = 0;  // load panel
    Vector_c primaryAxis{1, 0, 0};
    bool automaticAxisWeight = true;
    double axisWeight = 0.5, dispersionAngle = 0;
    bool createFixedSupports = false;
    int filterMode = 0;  // which parts take the load
    std::string filter;
    void Visit(model::store::FieldVisitor_i&) override;
};

#pragma once

// Grids, planes, construction lines and circles.

#include "corpa/records/object.h"

struct db_grid_s : ObjectOf<db_grid_s, DB_RASTER> {
    std::string coordinates[3], labels[3];  // x, y, z; lists as typed
    Vector_c origin;
    double extensions[3][2]{};  // left and right of x, y, z
    double magneticExtension = 0;
    int colour = 0, magnetic = 0, locked = 0;
    geoTransformation_t frame;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_plane_s : ObjectOf<db_plane_s, DB_PLANE> {
    int kind = 0;                                         // 3 grid plane, 0 construction plane
    int grid = 0;                                         // → grid
    int axis = 0, colour = 0, magnetic = 0, visible = 1;  // visible: in drawings
    int locked = 0, automaticDimensioning = 1;
    double depth = 1000;  // in the view plane
    std::string name;
    std::array<Vector_c, 3> p;
    double extensions[4]{};
    double magneticExtension = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_construction_s : ObjectOf<db_construction_s, DB_LINE, DB_CIRCLE> {
    std::array<Vector_c, 3> p;  // line: two points; circle: centre and two points on it
    int group = 6, magnetic = 0;
    double extension = 1.0;
    void Visit(model::store::FieldVisitor_i&) override;
};

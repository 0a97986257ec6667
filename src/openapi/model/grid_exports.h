#pragma once

// Grids, their planes, and the user's own planes, lines, circles and points, for .NET code.

#include "openapi/model/object_records.h"

struct dotGrid_t {
    dotObjectHead_t head;
    char coordinates[3][1024], labels[3][1024];  // x, y, z; as the grid's dialog takes them
    double extensions[2][3];                     // left and right of x, y, z
    int32_t isMagnetic, gap;
    double magneticExtension;
    int32_t colour, gap2;
};
static_assert(sizeof(dotGrid_t) == 6384);

struct dotGridPlane_t {
    dotObjectHead_t head;
    Vector_c points[3];
    dotIdentifier_t grid;
    char label[80];
    int32_t colour, isMagnetic;
    double magneticExtension;
    double extensions[4];  // left, right, below, above
    int32_t isInDrawings, gap;
};
static_assert(sizeof(dotGridPlane_t) == 448);

struct dotControlObjectRecord_s {
    dotObjectHead_t head;  // DOT_CONTROL_CIRCLE, DOT_CONTROL_LINE, DOT_CONTROL_PLANE; every other type is a point
    Vector_c points[3];    // a circle has its centre first
    int32_t colour, isMagnetic;
    double extension;
    char name[80];  // of a plane
};
static_assert(sizeof(dotControlObjectRecord_s) == 336);

VG_EXPORT int dotExportCreateGrid(dotGrid_t*);
VG_EXPORT int dotExportModifyGrid(dotGrid_t*);
VG_EXPORT int dotExportSelectGrid(dotGrid_t*);
VG_EXPORT int dotExportCreateGridPlane(dotGridPlane_t*);  // 0 also for a plane that is oblique to its grid, or stands on another one
VG_EXPORT int dotExportModifyGridPlane(dotGridPlane_t*);
VG_EXPORT int dotExportSelectGridPlane(dotGridPlane_t*);
VG_EXPORT int dotExportCreateControlPlane(dotControlObjectRecord_s*);
VG_EXPORT int dotExportModifyControlPlane(dotControlObjectRecord_s*);
VG_EXPORT int dotExportSelectControlPlane(dotControlObjectRecord_s*);

#pragma once

// Tools for handlers of direct manipulation: handles in the views, graphics that pass, snapping, shapes to show before they are made.
// Points are in the current system. Views are known by the identifier of their row; 0 means all model views.

#include "openapi/interaction/manipulation_exports.h"
#include "openapi/model/polymesh_transfer.h"

struct dotPolygon_s {
    static constexpr int capacity = 99;
    int32_t count, gap;
    Vector_c points[capacity];
};
static_assert(sizeof(dotPolygon_s) == 2384);

struct dotDMTemporaryGraphics_s {
    dotPolygon_s polygon;
    double colour[3];  // 0 to 1
    double opacity;    // of surfaces
    int32_t id, sub, view;
    int32_t width, style;  // of lines
    int32_t isOnTop, isPickable;
};
static_assert(offsetof(dotDMTemporaryGraphics_s, isPickable) == 2440);

struct dotDMTemporaryText_s {
    Vector_c location, direction;
    char text[512];
    double colour[3];
    int32_t gap[2];
    int32_t id, sub, view;
};
static_assert(offsetof(dotDMTemporaryText_s, view) == 600);

struct dotDMHandle_s {
    int32_t handle;  // told
    int32_t view;    // 0 the current one, below 0 all
    Vector_c location;
    int32_t bitmap;  // 1 the usual one, or what dotExportCreateDMHandleBitmap has told
};
struct dotDMHandleBitmap_s {
    int32_t bitmap, gap;  // told
    int32_t width, height;
    uint32_t pixels[1];  // and on, row after row: 0xBBGGRRAA
};
struct dotDMHandleLocation_s {
    int32_t handle, gap;
    Vector_c location;
};

struct dotShapeLine_s {
    dotPolygon_s points;
    Vector_c direction;
};
struct dotShapePolygon_s {  // and what it is moved to, point by point
    int32_t count, gap;
    Vector_c first[99], second[99];
};
static_assert(offsetof(dotShapePolygon_s, second) == 2384);

struct dotConnectedFaces_s {
    int32_t object, count;
    dotPolygon_s faces[20];
};
struct dotCustomPartEdges_s {  // as it is defined; of many edges a selection
    int32_t count, reserved[199];
    double start[3][199], end[3][199];  // x, y, z of all
};
static_assert(sizeof(dotCustomPartEdges_s) == 10352);
struct dotQuantity_s {
    int32_t reserved;
    char text[80];
};

VG_EXPORT int dotExportCreateDMHandle(dotDMHandle_s*);
VG_EXPORT int dotExportCreateDMHandleBitmap(dotDMHandleBitmap_s*);
VG_EXPORT int dotExportDeleteDMHandle(int32_t* handle);
VG_EXPORT int dotExportGetDMHandleLocation(dotDMHandleLocation_s*);
VG_EXPORT int dotExportSetDMHandleLocation(dotDMHandleLocation_s*);

VG_EXPORT int dotExportDMGetTemporaryGraphicsId(int32_t* id);
VG_EXPORT int dotExportDMRemoveTemporaryGraphics(int id, int sub);
VG_EXPORT int dotExportDMDrawTemporaryLines(dotDMTemporaryGraphics_s*);  // between each two points
VG_EXPORT int dotExportDMDrawTemporaryPolyLine(dotDMTemporaryGraphics_s*);
VG_EXPORT int dotExportDMDrawTemporaryPolygonSurface(dotDMTemporaryGraphics_s*);
VG_EXPORT int dotExportDMDrawTemporaryText(dotDMTemporaryText_s*);

VG_EXPORT int dotExportSetSnappingReferencePoint(Vector_c*);
VG_EXPORT int dotExportClearSnappingReferencePoint();
VG_EXPORT int dotExportAddPickedPointToCommandContext(Vector_c*);
VG_EXPORT int dotExportClearCommandContextPickedPoints();
VG_EXPORT int dotExportDrawSnapSymbol(Vector_c*, int symbol);  // bits of HitType_e
VG_EXPORT int dotExportGetSnapStep(Vector_c*, dotCursorData_s*, unsigned char* isFine, double* length, double* angle);
VG_EXPORT int dotExportSnapByZoomLevel(Vector_c* point, Vector_c* origin, dotCursorData_s*, double* step);
VG_EXPORT int dotExportSetTolerationOfOpaqueSurfaces(unsigned char* isOn);
VG_EXPORT int dotExportSetInteractorType(int32_t* type);  // 1: the mouse belongs to the plug-in; 0

VG_EXPORT int dotExportDMGetPreviewPolylinePolymeshForCreation(int kind, dotShapeLine_s*, dotPolymeshTransfer_t*);
VG_EXPORT int dotExportDMGetPreviewPolylinePolymeshForModification(int kind, dotShapeLine_s*, dotPolymeshTransfer_t*);
VG_EXPORT int dotExportDMGetActualPolylinePolymeshForCreation(int kind, dotPolymeshTransfer_t*);
VG_EXPORT int dotExportDMGetActualPolylinePolymeshForModification(int kind, dotPolymeshTransfer_t*);
VG_EXPORT int dotExportDMGetPreviewSinglePolygonPolymesh(int kind, dotShapePolygon_s*, dotPolymeshTransfer_t*);
VG_EXPORT int dotExportDMGetActualSinglePolygonPolymesh(int kind, dotShapePolygon_s*, dotPolymeshTransfer_t*);

// Faces that a plug-in has bound its object to, under a name of its own. They are found again when the object has changed.
VG_EXPORT int dotExportDMGetConnectedFaces(const char* key, dotConnectedFaces_s*);
VG_EXPORT int dotExportDMSetConnectedFaces(const char* key, dotConnectedFaces_s*);
VG_EXPORT int dotExportGetCustomPartEdges(int id, dotCustomPartEdges_s*);
VG_EXPORT int dotExportGetCustomPartExtrema(int id, Vector_c* min, Vector_c* max);
VG_EXPORT int dotExportFormatQuantitytValue(double value, int quantity, dotQuantity_s*);  // in the units of the user

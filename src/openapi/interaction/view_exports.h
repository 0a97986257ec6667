#pragma once

// Views of the model for .NET code: their settings and cameras, clip planes, and colours and graphics that pass. A view is known by the
// identifier of its row in the model, open or not.

#include "openapi/model/object_records.h"

enum dotViewOperation_e : int32_t { DOT_VIEW_MODIFY, DOT_VIEW_DELETE, DOT_VIEW_SHOW, DOT_VIEW_CLOSE, DOT_VIEW_REDRAW, DOT_VIEW_ZOOM };

struct dotView_s {
    int32_t id;
    char reserved[68];
    int32_t operation;  // dotViewOperation_e
    char name[84];
    Vector_c plane[3], display[3];  // systems: origin, x axis, y axis; they are told as three points
    Vector_c min, max;              // work area
    char representation[257], gap[7];
    double depthUp, depthDown;
    int32_t isRotated, isPerspective;
    int32_t is3d, gap2;
    Vector_c zoomMin, zoomMax;
    char filter[257], gap3[3];
    int32_t isShared;
};
static_assert(offsetof(dotView_s, depthUp) == 616 && offsetof(dotView_s, filter) == 696 && sizeof(dotView_s) == 960);

struct dotViewCamera_s {
    Vector_c eye, direction, up;
    double fieldOfView;  // degrees, in perspective
    double pixelSize;    // millimetres, in an orthogonal view
};
static_assert(sizeof(dotViewCamera_s) == 88);

struct dotClipPlane_s {
    int32_t id, gap;
    Vector_c location, normal;
};
static_assert(sizeof(dotClipPlane_s) == 56);

struct dotClipPlanes_s {
    int32_t count, ids[6], gap;
    double location[3][6], normal[3][6];  // x, y, z of all
};
static_assert(sizeof(dotClipPlanes_s) == 320);

struct dotViewClippingPlanes_s {
    dotClipPlane_s left, right, top, bottom;  // global; the normals point inwards
};

struct dotViewList_s {  // their identifiers wait in the client's list
    dotClientId_t client;
    int32_t count;
    int32_t kind;  // 0 all, 1 open ones, 2 those with a name, 3 those without, 4 those with a window
};

struct dotTemporaryState_s {
    int32_t state;    // 1 to 10; "view/dgl/temporary_materials.h"
    int32_t opacity;  // in tenths: 0, 1, 3, 5 or 10
    int32_t count, isForAll;
    int32_t ids[5000], subs[5000];
};
static_assert(sizeof(dotTemporaryState_s) == 40016);

struct dotTemporaryPolygon_s {
    int32_t count, gap;
    dotPointColumns_t points;
    double colour[3];  // 0 to 1
    double opacity;    // of surfaces
};
static_assert(sizeof(dotTemporaryPolygon_s) == 2416);

struct dotTemporaryText_s {
    Vector_c location;
    char text[512];
    double colour[3];
};

struct dotTemporaryPolyLineWithId_s {
    double colour[3];
    int32_t gap[2];
    int32_t width, style;
    dotClientId_t client;  // its list has the points
};

VG_EXPORT int dotExportGetViews(dotViewList_s*);
VG_EXPORT int dotExportSelectView(dotView_s*);
VG_EXPORT int dotExportInsertView(dotView_s*);
VG_EXPORT int dotExportModifyView(dotView_s*);
VG_EXPORT int dotExportGetViewCamera(int32_t* view, dotViewCamera_s*);
VG_EXPORT int dotExportSetViewCamera(int32_t* view, dotViewCamera_s*);
VG_EXPORT int dotExportCreateClipPlane(int32_t* view, dotClipPlane_s*);
VG_EXPORT int dotExportModifyClipPlane(int32_t* view, dotClipPlane_s*);
VG_EXPORT int dotExportDeleteClipPlane(int32_t* view, int32_t* plane);
VG_EXPORT int dotExportGetClipPlanes(int32_t* view, dotClipPlanes_s*);
VG_EXPORT int dotExportSelectViewClippingPlanes(int view, dotViewClippingPlanes_s*);
VG_EXPORT int dotExportSetRepresentation(const char* name);

VG_EXPORT int dotExportSetTemporaryState(dotIdentifier_t*, int32_t* state);
VG_EXPORT int dotExportSetTemporaryStates(dotTemporaryState_s*);
VG_EXPORT int dotExportClearTemporaryState(dotIdentifier_t*);
VG_EXPORT int dotExportClearAllTemporaryStates();
VG_EXPORT int dotExportDrawTemporaryPolyLine(dotTemporaryPolygon_s*);
VG_EXPORT int dotExportDrawTemporaryPolygonSurface(dotTemporaryPolygon_s*);
VG_EXPORT int dotExportDrawTemporaryText(dotTemporaryText_s*);
VG_EXPORT int dotExportDrawTemporaryPolyLineWithId(dotTemporaryPolyLineWithId_s*);  // its identifier
VG_EXPORT int dotExportRemoveTemporaryGraphicsObjects(dotClientId_t*);              // those in the client's list

#pragma once

// What is drawn by hand: lines, arcs, polylines; polygons, clouds, rectangles, circles. Those with more than two points send and get them
// as the client's list of points ("openapi/drawings/client_lists.h").

#include "openapi/drawings/blocks.h"

struct dotGrOpenAttributes_t {
    char file[80];  // only for the export that reads one
    int32_t lineType, lineColour;
    char reserved[80];
    dotGrArrow_t arrow;
};
static_assert(sizeof(dotGrOpenAttributes_t) == 192);

struct dotGrClosedAttributes_t {
    char file[80];
    int32_t lineType, lineColour;
    char reserved[72];
    double bulge;  // only told
    dotGrHatch_t hatch;
    double hatchOffsetX, hatchOffsetY;
};
static_assert(sizeof(dotGrClosedAttributes_t) == 304);

template <class Attributes>
struct dotGrGraphic_t {
    dotGrRecord_t head;
    dotGrVisibility_t visibility;
    Attributes attributes;
};

struct dotGrLine_t : dotGrGraphic_t<dotGrOpenAttributes_t> {
    Vector_c start, end;
    double bulge;  // height over chord, positive left of the way
};
struct dotGrArc_t : dotGrGraphic_t<dotGrOpenAttributes_t> {
    Vector_c start, end;
    double radius;  // below 0: bent to the other side; the shorter arc
};
struct dotGrPolyline_t : dotGrGraphic_t<dotGrOpenAttributes_t> {
    double bulge;
};
struct dotGrPolygon_t : dotGrGraphic_t<dotGrClosedAttributes_t> {
    double bulge;
};
struct dotGrRectangle_t : dotGrGraphic_t<dotGrClosedAttributes_t> {
    double bulge;
    Vector_c start, end;  // opposite corners
    double angle;         // of its edges, in degrees; a slanted one is listed as a polygon
};
struct dotGrCircle_t : dotGrGraphic_t<dotGrClosedAttributes_t> {
    Vector_c centre;
    double radius;
};
static_assert(sizeof(dotGrLine_t) == 496 && sizeof(dotGrArc_t) == 496 && sizeof(dotGrPolyline_t) == 448);
static_assert(sizeof(dotGrPolygon_t) == 560 && sizeof(dotGrRectangle_t) == 616 && sizeof(dotGrCircle_t) == 584);

VG_EXPORT uint32_t dotGrExportLineHandler(dotGrLine_t*);
VG_EXPORT uint32_t dotGrExportArcHandler(dotGrArc_t*);
VG_EXPORT uint32_t dotGrExportPolylineHandler(dotGrPolyline_t*);
VG_EXPORT uint32_t dotGrExportPolygonHandler(dotGrPolygon_t*);
VG_EXPORT uint32_t dotGrExportCloudHandler(dotGrPolygon_t*);
VG_EXPORT uint32_t dotGrExportRectangleHandler(dotGrRectangle_t*);
VG_EXPORT uint32_t dotGrExportCircleHandler(dotGrCircle_t*);

// What a saved file of the dialog says. Types: DOT_GR_LINE to DOT_GR_POLYLINE, DOT_GR_POLYGON to DOT_GR_CLOUD. 0: there is no such file.
VG_EXPORT uint32_t dotGrExportOpenGraphicObjectAttributesHandler(dotGrOpenAttributes_t*, int32_t type);
VG_EXPORT uint32_t dotGrExportClosedGraphicObjectAttributesHandler(dotGrClosedAttributes_t*, int32_t type);

#pragma once

// Dimensions of angles, radii and arcs, and links that keep two sets in one line.

#include "openapi/drawings/dimension_records.h"

struct dotGrDimensionValues_t : dotGrDimensionLooks_t {
    int32_t type;
    int32_t value;  // of angles the length of their triangle; of radial ones 1
};
static_assert(sizeof(dotGrDimensionValues_t) == 288);

template <class Attributes>
struct dotGrRoundDimension_t {
    dotGrRecord_t head;
    dotIdentifier_t set;
    dotGrVisibility_t visibility;  // not of arcs
    Attributes attributes;
    Vector_c points[3];  // of an angle its corner and one on each leg, else three on the arc
};
struct dotGrAngleDimension_t : dotGrRoundDimension_t<dotGrDimensionValues_t> {
    double distance;
};
struct dotGrRadiusDimension_t : dotGrRoundDimension_t<dotGrDimensionLooks_t> {
    double distance;
};
struct dotGrRadialDimension_t : dotGrRoundDimension_t<dotGrDimensionValues_t> {  // along the arc, its ends point at the centre
    Vector_c start, end;
    double distance;
};
struct dotGrOrthogonalDimension_t : dotGrRoundDimension_t<dotGrDimensionLooks_t> {
    Vector_c start, end;
    double distance;
};
static_assert(sizeof(dotGrAngleDimension_t) == 688 && sizeof(dotGrRadiusDimension_t) == 680);
static_assert(sizeof(dotGrRadialDimension_t) == 736 && sizeof(dotGrOrthogonalDimension_t) == 728);

template <class Attributes>
struct dotGrCurvedDimensionSet_t {  // its points are the client's list of points
    dotGrRecord_t head;
    int32_t reserved[2];
    Attributes attributes;
    Vector_c points[3];
    double distance;
};
using dotGrRadialDimensionSet_t = dotGrCurvedDimensionSet_t<dotGrDimensionValues_t>;
using dotGrOrthogonalDimensionSet_t = dotGrCurvedDimensionSet_t<dotGrDimensionLooks_t>;
static_assert(sizeof(dotGrRadialDimensionSet_t) == 616 && sizeof(dotGrOrthogonalDimensionSet_t) == 608);

struct dotGrDimensionLink_t {
    dotGrRecord_t head;
    dotIdentifier_t first, second;
};

// 1 done. Single curved dimensions and links can't be modified: result 500.
VG_EXPORT uint32_t dotGrExportAngleDimensionHandler(dotGrAngleDimension_t*);
VG_EXPORT uint32_t dotGrExportRadiusDimensionHandler(dotGrRadiusDimension_t*);  // modify: but for the points; delete: by its set
VG_EXPORT uint32_t dotGrExportCurvedDimensionRadialHandler(dotGrRadialDimension_t*);
VG_EXPORT uint32_t dotGrExportCurvedDimensionOrthogonalHandler(dotGrOrthogonalDimension_t*);
VG_EXPORT uint32_t dotGrExportCurvedDimensionSetRadialHandler(dotGrRadialDimensionSet_t*);  // modify: the looks
VG_EXPORT uint32_t dotGrExportCurvedDimensionSetOrthogonalHandler(dotGrOrthogonalDimensionSet_t*);
VG_EXPORT uint32_t dotGrExportDimensionLinkHandler(dotGrDimensionLink_t*);

// What a saved file says; 0: there is none.
VG_EXPORT uint32_t dotGrExportAngleDimensionAttributeHandler(dotGrDimensionValues_t*);
VG_EXPORT uint32_t dotGrExportRadiusDimensionAttributeHandler(dotGrDimensionLooks_t*);
VG_EXPORT uint32_t dotGrExportCurvedDimensionSetRadialAttributesHandler(dotGrDimensionValues_t*);
VG_EXPORT uint32_t dotGrExportCurvedDimensionSetOrthogonalAttributesHandler(dotGrDimensionLooks_t*);

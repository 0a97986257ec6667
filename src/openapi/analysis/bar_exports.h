#pragma once

// Bars and areas, which an analysis model makes of its parts, their edges and nodes.

#include "openapi/analysis/section_exports.h"

struct dotAdLabel_t {
    char prefix[80];
    int32_t number;  // -999999: none
};

struct dotAdBarRecord {
    dotAdHead_t head;
    int32_t type, value1;  // type: as of analysis parts
    int32_t gap;
    dotAdMaterialRecord material;  // told by the model, as is the profile
    char profile[80], materialName[80];
    double value;
    Vector_c direction;
    int32_t keepsAxis;
    char text[80];  // the profile
    int32_t gap2;
    Vector_c start, end, up;
    double value2, value3;
    dotAdLabel_t label;
    dotAdDesignCode_t designCode;
    int32_t materialType;
};
static_assert(offsetof(dotAdBarRecord, value) == 912 && offsetof(dotAdBarRecord, label) == 1120 && sizeof(dotAdBarRecord) == 1360);

struct dotAdAreaRecord {
    dotAdHead_t head;
    int32_t areaKind;
    dotAdLabel_t label;
    int32_t gap;
    dotAdMaterialRecord material;  // told by the model
    char reserved[504];
    double thickness;
    char reserved2[360];
    dotIdentifier_t master;  // of its rigid diaphragm
    char reserved3[400];
    int32_t slaveCount, slaves[dotAdListSize];
    dotAdDesignCode_t designCode;
    int32_t materialType;
};
static_assert(offsetof(dotAdAreaRecord, master) == 1704 && offsetof(dotAdAreaRecord, materialType) == 2728);

struct dotAdEdgeRecord {  // head: object the edge's position, kind DOT_AD_OUTLINE_EDGE or DOT_AD_HOLE_EDGE, owner the area, owner2 the hole
    dotAdHead_t head;
    int32_t gap;
    dotAdRestraint_t support;
    double angle;
};
static_assert(sizeof(dotAdEdgeRecord) == 392);

struct dotAdPositionRecord {  // a node of a bar, area, hole or edge: the same filters as for their lists
    dotAdHead_t head;         // object the node, kind, owner the area, owner2 the bar or area, hole, or edge
    dotIdentifier_t node;     // as it was found
    int32_t value;            // on bars: mm from the start
};
static_assert(sizeof(dotAdPositionRecord) == 384);

VG_EXPORT int DotAnalysisExportSelectAnalysisBar(dotAdBarRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisBar(dotAdBarRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisBar(dotAdBarRecord*);  // 0, as for areas: they follow their parts
VG_EXPORT int DotAnalysisExportDeleteAnalysisBar(dotAdBarRecord*);  // only one that was inserted, as for areas
VG_EXPORT int DotAnalysisExportSelectAnalysisArea(dotAdAreaRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisArea(dotAdAreaRecord*);  // without corners; positions give them
VG_EXPORT int DotAnalysisExportModifyAnalysisArea(dotAdAreaRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisArea(dotAdAreaRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisEdge(dotAdEdgeRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisEdge(dotAdEdgeRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisPosition(dotAdPositionRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisPosition(dotAdPositionRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisFace(dotAdHead_t*);  // whether there is such a model; of volumes: whether a name was given
VG_EXPORT int DotAnalysisExportSelectAnalysisVolume(dotAdHead_t*);
VG_EXPORT int DotAnalysisExportSelectAnalysisVolumeItem(dotAdHead_t*);

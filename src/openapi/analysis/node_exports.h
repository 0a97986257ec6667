#pragma once

// Nodes, and the rigid links between them. Most are computed from the parts. Modify stores such a one, and tells the identifier that it has
// from then on.

#include "openapi/analysis/bar_exports.h"

struct dotAdNodeRecord {
    dotAdHead_t head;
    int32_t gap;
    Vector_c frame[3];  // origin, x point, y point
    dotAdLabel_t label;
    int32_t gap2;
    Vector_c position;
    dotAdRestraint_t support;
    int32_t isInserted;   // only such a node can be deleted
    int32_t isSupported;  // else the support does not count
};
static_assert(offsetof(dotAdNodeRecord, support) == 496 && sizeof(dotAdNodeRecord) == 576);

struct dotAdNodeLinkRecord {
    dotAdHead_t head;
    int32_t gap;
    Vector_c frame[3];
    dotIdentifier_t start, end;  // nodes
    dotAdRestraint_t startRelease, endRelease;
    int32_t isStored;    // told by the model: inserted or changed
    int32_t isInserted;  // only such a link is deleted
    int32_t hasUserReleases;
    int32_t partCount, parts[dotAdListSize];  // that it joins; told by the model
};
static_assert(offsetof(dotAdNodeLinkRecord, isInserted) == 676 && offsetof(dotAdNodeLinkRecord, parts) == 688);

VG_EXPORT int DotAnalysisExportSelectAnalysisNode(dotAdNodeRecord*);  // without a name: in the active model, else in any
VG_EXPORT int DotAnalysisExportInsertAnalysisNode(dotAdNodeRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisNode(dotAdNodeRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisNode(dotAdNodeRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisNodeLink(dotAdNodeLinkRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisNodeLink(dotAdNodeLinkRecord*);  // between two nodes; tells the rest
VG_EXPORT int DotAnalysisExportModifyAnalysisNodeLink(dotAdNodeLinkRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisNodeLink(dotAdNodeLinkRecord*);

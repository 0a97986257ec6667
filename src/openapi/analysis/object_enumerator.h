#pragma once

// Lists of the objects of an analysis model, in pieces of 99:
//     dotAdEnumeratorRecord page{.type = 3, .kind = DOT_AD_NODE, …};
//     do DotAnalysisExportEnumeratorHandler(&page), page.start += page.count; while (page.more);

#include "openapi/analysis/analysis_records.h"

enum dotAdObjectKind_e : int32_t {  // first and second: filters
    DOT_AD_MODEL = 1,
    DOT_AD_PART = 2,
    DOT_AD_BAR = 3,     // first: of a physical part, or 0 all
    DOT_AD_AREA = 4,    // the same
    DOT_AD_MEMBER = 6,  // second: of a bar, or 0 all
    DOT_AD_NODE_LOAD = 7,
    DOT_AD_BAR_LOAD = 8,
    DOT_AD_MEMBER_LOAD = 9,
    DOT_AD_TEMPERATURE_LOAD = 10,
    DOT_AD_SURFACE_LOAD = 11,
    DOT_AD_AREA_LOAD = 12,
    DOT_AD_HOLE = 13,  // second: of an area. These are told by their positions, from 0 on
    DOT_AD_HOLE_2 = 14,
    DOT_AD_OUTLINE_EDGE = 15,    // first: of an area
    DOT_AD_HOLE_EDGE = 16,       // first: of an area, second: of its hole
    DOT_AD_BAR_NODE = 17,        // second: of a bar
    DOT_AD_OUTLINE_NODE = 18,    // second: of an area
    DOT_AD_INNER_NODE = 19,      // the same
    DOT_AD_HOLE_NODE = 20,       // as DOT_AD_HOLE_EDGE
    DOT_AD_EDGE_NODE = 21,       // first: of an area, second: of its edge
    DOT_AD_HOLE_EDGE_NODE = 22,  // second: hole * 1000 + edge
    DOT_AD_NODE = 24,
    DOT_AD_NODE_LINK = 25,
    DOT_AD_DESIGN_PARAMETER = 26,       // by the sub-kind
    DOT_AD_DESIGN_PARAMETER_LIST = 27,  // as which those are told that hold several values
    DOT_AD_CONNECTIVITY_RULE = 28,      // by position
    DOT_AD_CROSS_SECTION = 31,
    DOT_AD_SUB_SECTION = 32,  // first: of a cross section
    DOT_AD_MATERIAL = 34,     // the same
    DOT_AD_DIAPHRAGM = 35,
    DOT_AD_LOAD_GROUP = 36,
    DOT_AD_LOAD_COMBINATION = 37,
    DOT_AD_SELF_WEIGHT = 38,
};

struct dotAdFound_t {
    int32_t id, kind;
};

struct dotAdEnumeratorRecord {
    int32_t more, count;
    int32_t type;   // 3
    int32_t start;  // 0 makes the list; the caller adds the counts
    int32_t ids[dotAdListSize], kinds[dotAdListSize];
    int32_t kind;  // dotAdObjectKind_e
    char modelName[80];
    int32_t first, gap, second;
    int32_t subKind;  // of design parameters: 1 of a design code, 2 of a part (first), 3 bar (first), 4 area (first), 6 member (second)
    int32_t gap2[2];
    int32_t materialClass;
    dotClientId_t client;
};
static_assert(offsetof(dotAdEnumeratorRecord, kind) == 808 && offsetof(dotAdEnumeratorRecord, client) == 920);

VG_EXPORT int DotAnalysisExportEnumeratorHandler(dotAdEnumeratorRecord*);  // 0: there are none, and the record is as it was

std::vector<dotAdFound_t> dotAdListDesignParameters(analysis::AnalysisModel_i&, const dotAdEnumeratorRecord&);
Ids_t dotAdListLoads(analysis::AnalysisModel_i&, int kind);
Ids_t dotAdListAreaNodes(analysis::AnalysisModel_i&, int kind, int first, int second);  // and those of bars

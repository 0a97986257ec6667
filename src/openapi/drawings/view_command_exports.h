#pragma once

// Views as the user makes them: a detail with its mark, a section with its mark, the usual views of what a drawing documents.

#include "openapi/drawings/drawing_view_exports.h"
#include "openapi/drawings/view_mark_exports.h"

enum dotGrViewCommand_e : int32_t {
    DOT_GR_DETAIL_VIEW = 1,
    DOT_GR_SECTION_VIEW = 2,
    DOT_GR_CURVED_SECTION_VIEW = 3,  // along an arc: what lies there is laid flat
    DOT_GR_FRONT_VIEW = 4,
    DOT_GR_TOP_VIEW = 5,
    DOT_GR_BACK_VIEW = 6,
    DOT_GR_BOTTOM_VIEW = 7,
    DOT_GR_3D_VIEW = 8,
};

struct dotGrViewCommandRecord {
    dotGrRecord_t head;       // object: for details and sections, the view that gets the mark. The drawing may be left out then
    int32_t command;          // dotGrViewCommand_e
    int32_t view, mark, gap;  // told: what was made
    // Detail: centre, boundary, label. Section: its end and its start; one looks to the left of the way from start to end. c along an arc
    Vector_c a, b, c;
    Vector_c place;     // on the sheet
    Vector_c depth[2];  // section: it reaches from one of these points of the view to the other; equal: as deep as the settings say
    dotGrViewAttributes_t attributes;  // of the new view
    double reserved;
    dotGrSectionMarkAttributes_t sectionMark;
    dotGrDetailMarkAttributes_t detailMark;
};
static_assert(sizeof(dotGrViewCommandRecord) == 1568 && offsetof(dotGrViewCommandRecord, attributes) == 400);
static_assert(offsetof(dotGrViewCommandRecord, sectionMark) == 816 && offsetof(dotGrViewCommandRecord, detailMark) == 1272);

// Ten lists of mark elements go with details and sections, five for the mark and five for the label of the view; the others have the last
// five. 0: done.
VG_EXPORT uint32_t dotGrExportViewCommandHandler(dotGrViewCommandRecord*);

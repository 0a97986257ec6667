#pragma once

#include "openapi/drawings/blocks.h"

struct dotGrTextAttributes_t {
    char file[80];  // only for the export that reads one
    dotGrFont_t font;
    double angle;  // degrees
    int32_t setting, gap;
    dotGrFrame_t frame;
    double placingAngle;  // only told, as the next one
    Vector_c framePoint;
    double reserved;
    dotGrArrow_t arrow;        // of the leader line; position 0: none
    int32_t preferredPlacing;  // 1 free, 2 with a leader line, 4 to 6 and 10 along a line
    int32_t gap2;
    dotGrPlacingAttributes_t placing;
};
static_assert(sizeof(dotGrTextAttributes_t) == 344);

struct dotGrText_t {
    dotGrRecord_t head;
    Vector_c position;
    char text[500];
    int32_t gap;
    double contentHeight;  // only told
    int32_t lineCount, gap2;
    dotGrPlacing_t placing;
    dotGrVisibility_t visibility;
    dotGrTextAttributes_t attributes;
};
static_assert(sizeof(dotGrText_t) == 1216 && offsetof(dotGrText_t, placing) == 784 && offsetof(dotGrText_t, attributes) == 872);

VG_EXPORT uint32_t dotGrExportTextHandler(dotGrText_t*);                      // result 2000: there is no such preferred placing
VG_EXPORT uint32_t dotGrExportTextAttributesHandler(dotGrTextAttributes_t*);  // a saved file of the dialog; 0: there is none

// For symbols and marks that are texts, too.
void dotGrApplyTextDefaults(drText_s&);
bool dotGrReadTextAttributes(grclaText_c&, dotGrTextAttributes_t&);
bool dotGrWriteTextAttributes(grclaText_c&, const dotGrTextAttributes_t&);
void dotGrReadTextArrowHead(const drText_s&, dotGrArrow_t&);
void dotGrWriteTextArrowHead(const dotGrArrow_t&, drText_s&);

#pragma once

// Marks, symbols and leader lines. What a mark says goes with its record as one list of elements ("openapi/drawings/mark_elements.h").

#include "openapi/drawings/blocks.h"

struct dotGrMarkAttributes_t {
    char file[80];     // only for the export that reads one
    double angle;      // degrees
    dotGrFont_t font;  // told
    dotGrFrame_t frame;
    double placingAngle;  // told, as the next one
    Vector_c framePoint;
    double reserved;
    dotGrArrow_t arrow;        // of the leader line
    int32_t preferredPlacing;  // of new marks 1 without, 2 with leader line, 10 along a line; of those that views make also others
    int32_t gap;
    dotGrPlacingAttributes_t placing;
    int32_t modelObject;  // that it speaks of
    dotClientId_t client;
};
static_assert(offsetof(dotGrMarkAttributes_t, placing) == 296 && offsetof(dotGrMarkAttributes_t, client) == 340);

struct dotGrMark_t {
    dotGrRecord_t head;
    Vector_c position;
    double contentHeight;  // told, as the next one
    int32_t lineCount, gap;
    dotGrPlacing_t placing;
    dotGrMarkAttributes_t attributes;
    int32_t markedObject;  // for a new one: an object in its view, or of the model
    int32_t isChanged;     // told: it shows the symbol of changes
    dotGrVisibility_t visibility;
};
static_assert(sizeof(dotGrMark_t) == 728 && offsetof(dotGrMark_t, attributes) == 360 && offsetof(dotGrMark_t, markedObject) == 712);

struct dotGrSymbolAttributes_t {
    char file[80];
    double angle, size;
    int32_t colour, gap;
    dotGrFrame_t frame;
    double placingAngle;  // told
    double reserved[4];
    int32_t preferredPlacing;  // as of new marks
};
static_assert(offsetof(dotGrSymbolAttributes_t, preferredPlacing) == 168);

struct dotGrSymbol_t {
    dotGrRecord_t head;
    Vector_c position;
    char library[80];
    int32_t number, gap;
    dotGrPlacing_t placing;
    dotGrVisibility_t visibility;
    dotGrSymbolAttributes_t attributes;
};
static_assert(offsetof(dotGrSymbol_t, placing) == 352 && offsetof(dotGrSymbol_t, attributes) == 440);
constexpr int dotGrListSymbolFiles = 55;  // as a request: a list of texts for the client; answers 1

struct dotGrLeaderLine_t {  // the points between its ends are the client's list of points
    dotGrRecord_t head;
    Vector_c start, end;  // at the object that has it, at what it points to
    Vector_c reserved;
    int32_t type;  // told: 1; of others nothing can be changed
};
static_assert(offsetof(dotGrLeaderLine_t, type) == 312);

VG_EXPORT uint32_t dotGrExportMarkHandler(dotGrMark_t*);                      // the result; 2000: a mark of this kind can't be placed so
VG_EXPORT uint32_t dotGrExportMarkAttributesHandler(dotGrMarkAttributes_t*);  // a saved file of associative notes; 0: there is none
VG_EXPORT uint32_t dotGrExportSymbolHandler(dotGrSymbol_t*);
VG_EXPORT uint32_t dotGrExportSymbolAttributesHandler(dotGrSymbolAttributes_t*);
VG_EXPORT uint32_t dotGrExportLeaderLineHandler(dotGrLeaderLine_t*);  // modify and select

struct dotGrSelectorRecord {  // the identifiers are the client's last list of integers
    int32_t type;             // 0 selects them alone, 1 as well, 2 unselects them, 3 clears the selection
    dotClientId_t client;
};
VG_EXPORT uint32_t dotGrExportDrawingObjectSelectorHandler(const dotGrSelectorRecord*);  // in the open drawing. 0 done

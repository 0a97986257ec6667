#pragma once

// Grids as views of a drawing show them. They come and go with the model: only their looks can be changed.

#include "openapi/drawings/blocks.h"

struct dotGrGridAttributes_t {
    char file[80];     // only for the exports that read one
    dotGrFont_t font;  // of the labels; neither bold nor underlined
    int32_t places;    // of the labels, as the library has them
    int32_t lineType, lineColour, gap;
    int32_t frame, frameColour;  // the colour is that of the line
    char reserved[56];
    double extensions[2];  // of lines: beyond the grid, at each end; of grids: from the line to its labels, on paper
};
static_assert(sizeof(dotGrGridAttributes_t) == 288);

struct dotGrGrid_t {
    dotGrRecord_t head;
    dotIdentifier_t model;  // told
    dotGrVisibility_t visibility;
    dotGrGridAttributes_t attributes;
};
static_assert(sizeof(dotGrGrid_t) == 608);

struct dotGrGridLineEnd_t {                                 // told, but for the label
    double frameWidth, frameHeight, textWidth, textHeight;  // on paper
    Vector_c frame;                                         // lower left corner
    Vector_c end;                                           // of the line in the grid
    Vector_c labelBase;                                     // of the line as it is drawn
    Vector_c label;                                         // where the label begins. Moved along the line, the line gets longer
    char text[20];
    int32_t gap;
};
struct dotGrGridLine_t {
    dotGrRecord_t head;
    dotIdentifier_t model;
    dotGrVisibility_t visibility;
    dotGrGridLineEnd_t ends[2];
    dotGrGridAttributes_t attributes;
};
static_assert(sizeof(dotGrGridLineEnd_t) == 152 && offsetof(dotGrGridLine_t, attributes) == 624);

VG_EXPORT uint32_t dotGrExportGridHandler(dotGrGrid_t*);
VG_EXPORT uint32_t dotGrExportGridLineHandler(dotGrGridLine_t*);

// Saved files of the dialogs; 0: there is none.
VG_EXPORT uint32_t dotGrExportGridAttributesHandler(dotGrGridAttributes_t*);
VG_EXPORT uint32_t dotGrExportGridLineAttributesHandler(dotGrGridAttributes_t*);

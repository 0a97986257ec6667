#pragma once

// Frames in a drawing that show something from outside: a text file, a DWG or DXF file, an address, another drawing.

#include "openapi/drawings/blocks.h"

constexpr int dotGrGivenSize = 4;  // scaling type: the frame is as large as the record says, else as what it shows. Millimetres on paper

struct dotGrTextFile_t {
    dotGrRecord_t head;
    Vector_c position;  // lower left corner
    double reserved;
    char file[1024];
    double width, height;
    char reserved2[80];
    int32_t scalingType, gap;
    dotGrFont_t font;
    dotGrObjectFrame_t frame;
};
static_assert(sizeof(dotGrTextFile_t) == 1576 && offsetof(dotGrTextFile_t, font) == 1400);

struct dotGrEmbeddedObject_t {
    dotGrRecord_t head;
    Vector_c position;
    double reserved;
    char file[1024];
    double width, height;
    char reserved2[80];
    double scaleX, scaleY;
    int32_t scalingType, gap;
    dotGrObjectFrame_t frame;
};
static_assert(sizeof(dotGrEmbeddedObject_t) == 1480 && offsetof(dotGrEmbeddedObject_t, scaleX) == 1392);

struct dotGrLink_t {  // head.dotType: DOT_GR_HYPERLINK or DOT_GR_DRAWING_LINK
    dotGrRecord_t head;
    Vector_c position;
    double reserved;
    char address[1024];  // of hyperlinks
    char text[1024];     // shown; empty: the address, or the name of the drawing
    double width, height;
    dotIdentifier_t linkedDrawing;  // of drawing links
    int32_t linkedDrawingType;      // told
    char reserved2[84];
    int32_t scalingType, gap;
    dotGrFont_t font;
    dotGrObjectFrame_t frame;
};
static_assert(sizeof(dotGrLink_t) == 2680 && offsetof(dotGrLink_t, scalingType) == 2496 && offsetof(dotGrLink_t, font) == 2504);

struct dotGrTextFrameAttributes_t {  // of text files and links
    char file[80];
    int32_t scalingType, gap;
    dotGrFont_t font;
    dotGrObjectFrame_t frame;
};
struct dotGrEmbeddedObjectAttributes_t {
    char file[80];
    double scaleX, scaleY;
    int32_t scalingType, gap;
    dotGrObjectFrame_t frame;
};
static_assert(sizeof(dotGrTextFrameAttributes_t) == 264 && sizeof(dotGrEmbeddedObjectAttributes_t) == 168);

VG_EXPORT uint32_t dotGrExportTextFileHandler(dotGrTextFile_t*);              // the result
VG_EXPORT uint32_t dotGrExportEmbeddedObjectHandler(dotGrEmbeddedObject_t*);  // 1 done
VG_EXPORT uint32_t dotGrExportLinkHandler(dotGrLink_t*);                      // the result

// Saved files of the dialogs. 0 read; 1 there is none, and the record tells how a new object looks.
VG_EXPORT uint32_t dotGrExportTextFileAttributesHandler(dotGrTextFrameAttributes_t*);
VG_EXPORT uint32_t dotGrExportLinkAttributesHandler(dotGrTextFrameAttributes_t*);
VG_EXPORT uint32_t dotGrExportEmbeddedObjectAttributesHandler(dotGrEmbeddedObjectAttributes_t*);

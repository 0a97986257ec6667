#pragma once

// The views of drawings. What their labels say goes with each record as five lists ("openapi/drawings/mark_tags.h").

#include "openapi/drawings/mark_tags.h"
#include "openapi/drawings/object_handler.h"

struct dotGrViewAttributes_t {
    char file[80];  // a saved file of the dialog. A new view takes all from it that the record doesn't tell, a changed one only when given
    double scale;   // 10: 1:10
    int32_t isUnfolded, isUnwarped, isReflected, gap;
    double neighbourRoom;  // around what it shows
    int32_t keepsPlace, gap2;
    int32_t shortening;      // of long parts: 0 no, 1 yes, 2 only in x, 3 only in y
    int32_t shortensSkewed;  // skewed ones too
    double shortestPiece;    // that is left out; at least 1
    double shorteningGap;    // that takes its place, on paper
    int32_t hasHoleSymbols;
    int32_t isLevelOfPlane;  // levels count from the plane of the view, not from this one
    double level;
    int32_t labelSymbol, gap3;
    double labelSymbolSize;
    int32_t labelLineType, gap4;  // of its length: 1 own, 2 that of the view
    double labelLineLength;
    int32_t labelColour;
    int32_t labelHorizontal, labelVertical, gap5;  // 1 or 2. Vertical: above, below
    dotGrViewTag_t tags[5];
};
static_assert(sizeof(dotGrViewAttributes_t) == 408 && offsetof(dotGrViewAttributes_t, tags) == 208);

struct dotGrAxes_t {
    Vector_c origin, x, y;  // x and y are directions
};

struct dotGrView_t {
    dotGrRecord_t head;  // object: the view. view: the one that it lies in
    Vector_c min, max;   // of what it shows, in its own coordinates
    Vector_c origin;     // on the sheet, or in the view that it lies in
    Vector_c place;      // told: on the sheet
    dotGrViewAttributes_t attributes;
    double reserved;
    Vector_c frameOffset;  // told, as its size: from the origin
    double frameWidth, frameHeight;
    dotGrAxes_t system, displaySystem;
    char name[500];
    int32_t gap;
};
static_assert(sizeof(dotGrView_t) == 1440 && offsetof(dotGrView_t, attributes) == 336 && offsetof(dotGrView_t, system) == 792);

struct dotGrViewAttributesRecord {
    dotGrViewAttributes_t attributes;
    dotClientId_t client;
};
static_assert(sizeof(dotGrViewAttributesRecord) == 416);

constexpr int dotGrSelectSheet = 50;  // one more request: of the view only the sheet's size and place are told

// Inserted, a view shows the objects that the client has sent as a list of integers; without any all that lies in its box. Selected, it
// gives the lines of its frame as the client's points.
VG_EXPORT uint32_t dotGrExportViewHandler(dotGrView_t*);
VG_EXPORT uint32_t dotGrExportViewAttributesHandler(dotGrViewAttributesRecord*);  // a saved file of the dialog. 1: read

// For views that are made in other ways: one as its drawing and the file want it; null: there is none. False: what the block says is no
// view.
std::unique_ptr<grclaView_c> dotGrNewView(const dotGrViewAttributes_t&);
bool dotGrRecordAttributesToView(const dotGrViewAttributes_t&, grclaView_c&);
void dotGrWriteViewContent(const dotGrMarkContent_t&, grclaView_c&);

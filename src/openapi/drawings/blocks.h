#pragma once

// What the records of several kinds of drawing objects share: fonts, frames, arrowheads, hatches, placing. Each is told (dotGrTell…) from
// an object and taken (dotGrTake…) into one.

#include "openapi/drawings/object_handler.h"

struct dotGrFont_t {
    int32_t colour, gap;
    double height;  // told at least 1
    char name[80];
    int32_t isItalic, isBold, isUnderlined;  // 1 alone is yes
};
static_assert(sizeof(dotGrFont_t) == 112);

struct dotGrFrame_t {  // of texts, marks and symbols
    int32_t type, colour;
    double height, width;  // only told
};
static_assert(sizeof(dotGrFrame_t) == 24);

struct dotGrObjectFrame_t {  // of files and links
    int32_t type, colour;
    double values[3];
    Vector_c point;
    int32_t lineType, gap;
};
static_assert(sizeof(dotGrObjectFrame_t) == 64);

struct dotGrArrow_t {
    int32_t position;  // 0 none, 1 at the start, 2 at the end, 3 both
    int32_t type;
    double height, width;
};
static_assert(sizeof(dotGrArrow_t) == 24);

struct dotGrHatch_t {
    int32_t colour, backgroundColour;
    double angle;
    int32_t factorType, gap;
    double scaleX, scaleY;
    char name[80];
};
static_assert(sizeof(dotGrHatch_t) == 120);

struct dotGrPlacingAttributes_t {
    int32_t isFree, gap;  // the program may move the object
    double minimum, margin;
    int32_t quarters[4];  // where around its object; none counts as the first
};
static_assert(sizeof(dotGrPlacingAttributes_t) == 40);

struct dotGrPlacing_t {
    int32_t type;  // 1 where it stands, 2 with a leader line, 3 on a base line, 4 along a line
    int32_t gap;
    Vector_c point;       // where the leader line points
    Vector_c start, end;  // of the other lines
};
static_assert(sizeof(dotGrPlacing_t) == 80);

template <class T>
void dotGrSetOwn(const std::type_identity_t<T>& value, drOwn<T>& own) {  // what has not changed goes on following the settings above
    if (own.value != value) own = value;
}

dotGrFont_t dotGrFontToDotNet(const drFont_c&);
drFont_c dotGrFontFromDotNet(const dotGrFont_t&);

dotGrHatch_t dotGrTellHatch(const drHatch_s&);
void dotGrTakeHatch(const dotGrHatch_t&, drHatch_s&);

dotGrPlacingAttributes_t dotGrTellPlacingAttributes(const grclaPlaceableAlongGeometry_c&);
grclaPlacingAttributes_c dotGrTakePlacingAttributes(const dotGrPlacingAttributes_t&);

// Only the points of the placing's own type are told and taken. False, and an assertion, for a type that there isn't.
bool dotGrTellPlacing(const grclaPlaceableAlongGeometry_c&, dotGrPlacing_t&);
bool dotGrTakePlacing(const dotGrPlacing_t&, grclaPlaceableAlongGeometry_c&);

bool dotGrHasLeaderLine(const grclaPlaceableAlongGeometry_c&);

// The leader line follows an object that was stored. It pointed at `before`; where the user has moved its end, that stays.
void dotGrAlignLeaderLine(grclaHasLeaderLineContainer_c&, const Vector_c& before);

// Preferred placing, as .NET code names it, and the kinds of texts, notes and symbols that stand for it. False: there is none.
bool dotGrCheckPreferredPlacing(int code);  // with an assertion
bool dotGrPreferredPlacingToText(int code, int& kind);
bool dotGrPreferredPlacingToNote(int code, int& kind);
bool dotGrPreferredPlacingToSymbol(int code, int& kind);
int dotGrPreferredPlacingOf(const drText_s&);  // the other way round, for all of them

// The same for marks, by what they mark: 1 nothing, 2 a bar, 4 and others.
bool dotGrPreferredPlacingToMark(int kind, int code, bool flag1, bool flag2, int& out);

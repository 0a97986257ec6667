#pragma once

// Section marks and detail marks. What their texts A1 to A5 say goes with each record as five lists: sent before insert and modify, to be
// fetched after all that is done but deletion ("openapi/drawings/mark_tags.h").

#include "openapi/drawings/mark_tags.h"
#include "openapi/drawings/object_handler.h"
#include "plana/classes/grids.h"

struct dotGrDetailMarkAttributes_t {
    char file[80];  // only for the export that reads one
    char label[10], gap[2];
    int32_t boundary;          // 1 none, 2 circle, 3 rectangle
    int32_t colour, lineType;  // of the boundary; line types 1 to 7
    int32_t symbol, gap2;
    double symbolSize;
    int32_t symbolColour, gap3;
    struct {
        Vector_c offset;
        int32_t location, gap;
    } tags[5];
    dotClientId_t client;  // only for that export, too
};
static_assert(sizeof(dotGrDetailMarkAttributes_t) == 296);

struct dotGrDetailMark_t {
    dotGrRecord_t head;
    Vector_c centre, boundary, label;  // boundary: a point of the circle, a corner of the rectangle
    dotGrDetailMarkAttributes_t attributes;
};
static_assert(sizeof(dotGrDetailMark_t) == 608);

struct dotGrSectionMarkAttributes_t {
    char file[80];
    char label[33], gap[7];
    double startStroke, endStroke;             // of the cut line, where only its ends are drawn
    double arrowLength, arrowWidth, overhang;  // overhang: of the cut line beyond its points
    int32_t lineColour, symbolColour;
    struct End_s {
        int32_t symbol, gap;
        double size;
        Vector_c offset;
    } start, end;
    dotGrMarkTag_t tags[5];
    dotClientId_t client;
};
static_assert(sizeof(dotGrSectionMarkAttributes_t) == 456);

struct dotGrSectionMark_t {
    dotGrRecord_t head;
    Vector_c start, end, middle;
    int32_t hasMiddle, gap;  // along an arc. 0 leaves the third point as it is
    dotGrSectionMarkAttributes_t attributes;
};
static_assert(sizeof(dotGrSectionMark_t) == 776);

VG_EXPORT uint32_t dotGrExportDetailMarkHandler(dotGrDetailMark_t*);
VG_EXPORT uint32_t dotGrExportSectionMarkHandler(dotGrSectionMark_t*);
VG_EXPORT uint32_t dotGrExportDetailMarkAttributesHandler(dotGrDetailMarkAttributes_t*);    // 1: read
VG_EXPORT uint32_t dotGrExportSectionMarkAttributesHandler(dotGrSectionMarkAttributes_t*);  // 0: read

// For views that are made with their marks: a mark in this view as new ones look, and a record into it. False: what it says is no mark.
std::unique_ptr<grclaDetailMark_c> dotGrNewDetailMark(int world);
std::unique_ptr<grclaSectionMark_c> dotGrNewSectionMark(int world);
bool dotGrWriteDetailMark(const dotGrDetailMark_t&, grclaDetailMark_c&);
bool dotGrWriteSectionMark(const dotGrSectionMark_t&, grclaSectionMark_c&);

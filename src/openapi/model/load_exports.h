#pragma once

// Loads and their groups for .NET code. Forces are in newtons, spread ones for each millimetre or square millimetre.

#include "openapi/model/object_records.h"

struct dotLoad_t {
    dotObjectHead_t head;        // its type tells the kind of load, also for selecting
    dotIdentifier_t attachedTo;  // 0 none; chosen when the load is created
    int32_t spanning, gap;
    Vector_c primaryAxis;
    int32_t isAxisWeightAutomatic, gap2;
    double axisWeight, dispersionAngle;
    int32_t createsFixedSupports;
    int32_t attachment;  // told: 4001 to an object, 4003 to none
    int32_t filterMode;
    char filter[80], gap3[4];
    Vector_c reach;
    dotIdentifier_t group;  // 0: the one that the user's new loads belong to
};
static_assert(offsetof(dotLoad_t, reach) == 392 && sizeof(dotLoad_t) == 488);

struct dotLoadValues_t {
    int32_t nPoints, gap;
    dotPointColumns_t points;
    Vector_c magnitudes[4];  // point and uniform loads have one, lines two, areas three; of an area the fourth is told
    Vector_c moment;
    double distances[2];  // of a line load from the ends of its line
    double torsions[2];   // of a line load
    int32_t form, gap2;   // of lines and areas: 1001 rectangle, 1002 parallelogram, 1003 triangle, 1004 roof; else as it is
    double temperatures[4];
};
static_assert(sizeof(dotLoadValues_t) == 2576);

struct dotLoadGroup_t {
    dotObjectHead_t head;
    char name[128];
    int32_t direction, kind, compatible, incompatible, colour;
};
static_assert(sizeof(dotLoadGroup_t) == 316);

VG_EXPORT int dotExportCreateLoad(dotLoad_t*, dotLoadValues_t*);
VG_EXPORT int dotExportModifyLoad(dotLoad_t*, dotLoadValues_t*);  // without points it stays where it is
VG_EXPORT int dotExportSelectLoad(dotLoad_t*, dotLoadValues_t*);
VG_EXPORT int dotExportCreateLoadGroup(dotLoadGroup_t*);
VG_EXPORT int dotExportModifyLoadGroup(dotLoadGroup_t*);
VG_EXPORT int dotExportSelectLoadGroup(dotLoadGroup_t*);

int dotDeleteLoadGroup(int id);  // with its loads

#pragma once

// What .NET code calls to announce its plug-ins, and what a plug-in that runs asks for.

#include "openapi/model/record.h"

struct plgPluginDescriptor_s {
    const char *name, *dialog, *file;  // dialog: its name, or an input definition with pages; file: for messages
    int32_t kind;                      // of what is neither a component nor a custom part
    int32_t isCustomPart, customPartCode;
};

struct plgPluginProperties_s {
    int32_t isComponent;
    int32_t words[6];  // 1 secondary parts, 6 points besides: 1 two, 2 a polygon
};

template <class T>
struct dotPluginAttributes_t {  // of the run, ten at a time
    int32_t hasMore, start, count;
    T values[10];
    char names[10][80];
};
using dotPluginIntAttributes_t = dotPluginAttributes_t<int32_t>;
using dotPluginStringAttributes_t = dotPluginAttributes_t<char[80]>;
struct dotPluginDoubleAttributes_t {
    int32_t hasMore, start, count, gap;
    double values[10];
    char names[10][80];
};
static_assert(sizeof(dotPluginIntAttributes_t) == 852 && sizeof(dotPluginDoubleAttributes_t) == 896);
static_assert(sizeof(dotPluginStringAttributes_t) == 1612);

struct dotPluginInputRecord_s {
    int32_t isEnd;  // of the input that is given
    int32_t kind;   // 1 a point, 2 two, 3 more; 4 an object, 5 several
    int32_t reserved;
    int32_t index;  // from 1, of the input that is wanted
    int32_t reserved2[2];
    int32_t ids[99];
    int32_t count;
    dotPointColumns_t points;
};
static_assert(sizeof(dotPluginInputRecord_s) == 2800);

struct dotConnectionCodeRecord_s {
    int32_t id;
    char code[22];
};

VG_EXPORT int dotExportAddPlugin(const plgPluginDescriptor_s*, const plgPluginProperties_s*);  // 1, also for a name that is known already
VG_EXPORT int dotExportGetPluginBaseDirectory(char* out);                                      // 256 bytes

// The plug-in that runs
VG_EXPORT int dotExportGetPluginName(char* out);  // 256 bytes; 0: none
VG_EXPORT int dotExportGetPluginId();             // its object in the model
VG_EXPORT int dotExportExecutePluginResult(int);  // what StartPlugin and RunPlugin answer
VG_EXPORT int dotExportSetPluginResult(int);
VG_EXPORT int dotExportGetPluginIntAttributes(dotPluginIntAttributes_t*);
VG_EXPORT int dotExportGetPluginDoubleAttributes(dotPluginDoubleAttributes_t*);
VG_EXPORT int dotExportGetPluginStringAttributes(dotPluginStringAttributes_t*);
VG_EXPORT int dotExportGetInput(dotPluginInputRecord_s*);  // of its object; 0: no such input
VG_EXPORT int dotExportSetInput(dotPluginInputRecord_s*);  // that the user has picked for it; at its end the plug-in is inserted
VG_EXPORT int dotExportSignalPluginInputEnded();

VG_EXPORT int dotExportGetConnectionCode(dotConnectionCodeRecord_s*);
VG_EXPORT int dotExportSetConnectionCode(dotConnectionCodeRecord_s*);

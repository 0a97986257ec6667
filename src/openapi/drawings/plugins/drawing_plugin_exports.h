#pragma once

// How the .NET side announces drawing plug-ins, gives and reads their input, and makes, changes and reads what they have drawn. A plug-in
// runs like this:
//     the user, or dotGrExportPluginHandler with the picks of a program, starts it
//     the plug-in asks for its input, and hands it over: dotGrExportSetPluginInput, at the end dotGrExportDefineInputCompleted
//     its object is made, and the plug-in draws: dotGrExportGetPluginInput, dotGrExportLineHandler …

#include "openapi/drawings/object_handler.h"

struct dotGrPluginRegistration_t {
    const char *name, *dialog;  // the latter an object dialog, with the values of the plug-in
    int32_t reserved;
    int32_t kind;  // 1, or 2: it runs again when parts have changed
};

struct dotGrPluginInputRecord_t {  // one input; longer lists of points in pieces of 99
    int32_t reserved;
    int32_t type;        // 1 to 3 points, 4 a list of points, 5 an object
    int32_t hasMore;     // told, when points are left
    int32_t index;       // which input to tell, from 1
    int32_t firstPoint;  // from which point on
    int32_t view, object;
    char gap[392];
    int32_t pointCount;
    dotPointColumns_t points;
};
static_assert(sizeof(dotGrPluginInputRecord_t) == 2800 && offsetof(dotGrPluginInputRecord_t, pointCount) == 420);

struct dotGrPlugin_t {
    dotGrRecord_t head;
    char name[500];
};
constexpr int dotGrReadDialogValues = 56;  // as a request: of the plug-in's dialog, as it stands

// Values of the dialog go with a record as six lists: names of the integers, the doubles, the texts; the texts; the integers; the doubles.
// They are fetched in the order of their kinds, names first. To insert one, four lists of integers go before those of the values: what each
// pick is (1 to 3 points, 4 a list of points, 5 an object, 6 with a point, 15 none), its view, how many points it has, the objects; and the
// list of points. Select with object 0 then tells what was made of it; result 7: the plug-in has asked for something else.
VG_EXPORT uint32_t dotGrExportPluginHandler(dotGrPlugin_t*);                    // the result
VG_EXPORT uint32_t dotGrExportAddPlugin(const dotGrPluginRegistration_t*);      // 1
VG_EXPORT uint32_t dotGrExportSetPluginInput(const dotGrPluginInputRecord_t*);  // these: 1 done
VG_EXPORT uint32_t dotGrExportGetPluginInput(dotGrPluginInputRecord_t*);
VG_EXPORT uint32_t dotGrExportCurrentDefineInputClientId(const dotClientId_t*);  // the plug-in that asks now
VG_EXPORT uint32_t dotGrExportDefineInputCompleted(const dotClientId_t*);        // runs the plug-in
VG_EXPORT uint32_t dotGrExportPluginQueueHandler(const void*);                   // 1 while one asks for its input
VG_EXPORT uint32_t dotGrExportPluginRunCompleted(const void*);                   // 1

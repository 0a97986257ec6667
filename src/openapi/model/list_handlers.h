#pragma once

// Lists that are longer than a record. They wait here, four for each client, between the calls that carry them in pieces and the operation
// that uses or fills them:
//     .NET code   pushes its list, in order, with position 0 first: dotExportPointListHandler
//                 calls the operation, whose record names the client
//                 pulls the result, until position reaches total: dotImportPointListHandler
//     operation   const std::vector<Vector_c> polygon = dotTakeClientPoints(record.client);
//                 dotPutClientInts(record.client, found);

#include <string>
#include <vector>

#include "openapi/model/record.h"

template <class T>
struct dotListRecord_t {
    int32_t position, total, count;
    int32_t gap;
    T values[50];
    dotClientId_t client;
};
using dotDoubleList_t = dotListRecord_t<double>;
using dotPointList_t = dotListRecord_t<Vector_c>;
struct dotIntList_t {
    int32_t position, total, count;
    int32_t values[50];
    dotClientId_t client;
};
struct dotStringList_t {
    int32_t position;
    char text[128];
    dotClientId_t client;
};
static_assert(sizeof(dotIntList_t) == 220 && sizeof(dotDoubleList_t) == 424 && sizeof(dotPointList_t) == 1224);
static_assert(sizeof(dotStringList_t) == 140);

// 1, also at the end of a list; importing a text answers how many are left with it.
VG_EXPORT int dotExportIntListHandler(dotIntList_t*);
VG_EXPORT int dotExportDoubleListHandler(dotDoubleList_t*);
VG_EXPORT int dotExportPointListHandler(dotPointList_t*);
VG_EXPORT int dotExportStringListHandler(dotStringList_t*);
VG_EXPORT int dotImportIntListHandler(dotIntList_t*);
VG_EXPORT int dotImportDoubleListHandler(dotDoubleList_t*);
VG_EXPORT int dotImportPointListHandler(dotPointList_t*);
VG_EXPORT int dotImportStringListHandler(dotStringList_t*);

struct dotClientLists_t {
    std::vector<int32_t> ints;
    std::vector<double> doubles;
    std::vector<std::string> texts;
    std::vector<Vector_c> points;

    bool IsEmpty() const { return ints.empty() && doubles.empty() && texts.empty() && points.empty(); }
};

// For operations with several lists: those of the client are current from entering to leaving, and empty ones are forgotten then.
dotClientLists_t& dotEnterClient(const dotClientId_t&);
void dotLeaveClient(const dotClientId_t&);
std::vector<int32_t> dotGetCurrentInts();
bool dotSetCurrentInts(std::vector<int32_t>);  // false: there is no current client

// Taking a list forgets the client's other ones, too.
std::vector<int32_t> dotTakeClientInts(const dotClientId_t&);
std::vector<Vector_c> dotTakeClientPoints(const dotClientId_t&);
void dotPutClientInts(const dotClientId_t&, std::vector<int32_t>);
void dotPutClientPoints(const dotClientId_t&, std::vector<Vector_c>);
bool dotHasClient(const dotClientId_t&);  // something waits for it

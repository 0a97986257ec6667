#pragma once

// What is longer than a record waits here, for each client, between the calls that carry it in pieces and the operation that takes or gives
// it:
//     .NET code   sends its lists, each with offset 0 first: dotGrExportIntListHandler …
//                 calls the operation, whose record names the client
//                 fetches the results, until the offset reaches the total: dotGrImportIntListHandler …
//     operation   std::vector<int32_t> parts;
//                 if (!dotGrPopIntList(parts)) return false;  // the list sent last comes first
//                 dotGrPushIntList(found);                    // the list pushed last is fetched first
// Points are different: there is one list of them, which a new one replaces. A piece that does not follow the one before it drops its list.

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "openapi/drawings/blocks.h"

// --- For operations; while a dotGrClientScope_c lives, which the frame makes for .hasLists -------------------

struct dotGrMarkElement_t {  // one element of the content of a mark, see "openapi/drawings/mark_elements.h"
    char text[256];          // of texts and symbols
    int32_t kind;            // grMarkElement_e and others
    char name[80];           // of an attribute; empty: that of its kind
    int32_t gap[2];
    int32_t frameType;  // of both ends of a frame
    dotGrFont_t font;
    char value[80];  // told
    char gap2[408];
    int32_t isNaturalSize, gap3;  // these of pictures of bent bars
    double scale;                 // told: 1
    double scaleX, scaleY;
    int32_t pictureType, pictureValues[6];
    char picture[80];
    char gap4[60];
    int32_t isLength;  // told
    int32_t unit, format, precision;
};
static_assert(sizeof(dotGrMarkElement_t) == 1168 && offsetof(dotGrMarkElement_t, font) == 352);
static_assert(offsetof(dotGrMarkElement_t, isNaturalSize) == 952 && offsetof(dotGrMarkElement_t, picture) == 1012);
static_assert(offsetof(dotGrMarkElement_t, isLength) == 1152);

bool dotGrPopIntList(std::vector<int32_t>&);  // false: there is none
bool dotGrPopDoubleList(std::vector<double>&);
bool dotGrPopStringList(std::vector<std::string>&);
bool dotGrPopMarkElementList(std::vector<dotGrMarkElement_t>&);
void dotGrPushIntList(std::vector<int32_t>);
void dotGrPushDoubleList(std::vector<double>);
void dotGrPushStringList(std::vector<std::string>);
void dotGrPushMarkElementList(std::vector<dotGrMarkElement_t>);

std::vector<Vector_c> dotGrGetPointList();
bool dotGrSetPointList(std::vector<Vector_c>);
bool dotGrSetPointListFromObject(int id);  // the outline of a drawing object, in its view; false: it has none

// --- The storage
// ----------------------------------------------------------------------------------------------------------------------------

template <class T>
struct dotGrStack_t {
    std::vector<T> buffer;  // a list that is being sent or fetched
    std::vector<std::vector<T>> lists;

    bool IsEmpty() const { return buffer.empty() && lists.empty(); }
};

struct dotGrClientLists {
    std::vector<Vector_c> points;
    dotGrStack_t<int32_t> ints;
    dotGrStack_t<double> doubles;
    dotGrStack_t<std::string> strings;
    dotGrStack_t<dotGrMarkElement_t> markElements;

    bool IsEmpty() const { return points.empty() && ints.IsEmpty() && doubles.IsEmpty() && strings.IsEmpty() && markElements.IsEmpty(); }
};

struct dotGrFound_t {  // an object of an enumeration
    int32_t id, dotType;
};
using dotGrFoundObjects_t = std::vector<dotGrFound_t>;

struct dotGrPluginInput_c;

class DrawingClientDataStorage_c {  // by client. Get makes what is missing; Remove: false when there was nothing
public:
    dotGrFoundObjects_t& GetEnumeratorStorage(const dotClientId_t&);
    bool RemoveEnumeratorStorage(const dotClientId_t&);
    dotGrClientLists& GetDataBuffer(const dotClientId_t&);
    bool RemoveDataBuffer(const dotClientId_t&);
    bool HasDataBuffer(const dotClientId_t&);
    bool SetPluginInputs(const dotClientId_t&, std::shared_ptr<dotGrPluginInput_c>);  // in the place of earlier ones
    bool HasPluginInputs(const dotClientId_t&);
    std::shared_ptr<dotGrPluginInput_c> GetPluginInputs(const dotClientId_t&);
    bool RemovePluginInputs(const dotClientId_t&);
};
DrawingClientDataStorage_c& dotGrClientData();

class dotGrClientScope_c {  // a client's lists are current while this lives, then those that were before. An empty set is forgotten
public:
    explicit dotGrClientScope_c(const dotClientId_t&);
    ~dotGrClientScope_c();
    dotGrClientScope_c(const dotGrClientScope_c&) = delete;
    dotGrClientScope_c& operator=(const dotGrClientScope_c&) = delete;

private:
    const std::optional<dotClientId_t> before;
};

// --- The exports
// ----------------------------------------------------------------------------------------------------------------------------

template <class T>
struct dotGrListRecord_t {
    int32_t offset, total, count, gap;
    T values[50];
    dotClientId_t client;
};
using dotGrDoubleList_t = dotGrListRecord_t<double>;
using dotGrPointList_t = dotGrListRecord_t<Vector_c>;
struct dotGrIntList_t {
    int32_t offset, total, count;
    int32_t values[50];
    dotClientId_t client;
};
struct dotGrStringList_t {
    int32_t offset, total, count;
    char values[10][1024];
    dotClientId_t client;
};
struct dotGrMarkElementList_t {
    int32_t index;  // of the element; sent after the last one 1,000, or -1 alone for an empty list
    int32_t gap;
    dotGrMarkElement_t element;
    dotClientId_t client;
};
static_assert(sizeof(dotGrIntList_t) == 220 && sizeof(dotGrDoubleList_t) == 424 && sizeof(dotGrPointList_t) == 1224);
static_assert(sizeof(dotGrStringList_t) == 10260 && sizeof(dotGrMarkElementList_t) == 1184);

// 1; 0 for a piece that does not follow the one before it. Mark elements the other way round when sent; fetched, how many are left with it.
VG_EXPORT uint32_t dotGrExportIntListHandler(dotGrIntList_t*);
VG_EXPORT uint32_t dotGrExportDoubleListHandler(dotGrDoubleList_t*);
VG_EXPORT uint32_t dotGrExportStringListHandler(dotGrStringList_t*);
VG_EXPORT uint32_t dotGrExportPointListHandler(dotGrPointList_t*);
VG_EXPORT uint32_t dotGrExportMarkElementListHandler(dotGrMarkElementList_t*);
VG_EXPORT uint32_t dotGrImportIntListHandler(dotGrIntList_t*);
VG_EXPORT uint32_t dotGrImportDoubleListHandler(dotGrDoubleList_t*);
VG_EXPORT uint32_t dotGrImportStringListHandler(dotGrStringList_t*);
VG_EXPORT uint32_t dotGrImportPointListHandler(dotGrPointList_t*);
VG_EXPORT uint32_t dotGrImportMarkElementListHandler(dotGrMarkElementList_t*);

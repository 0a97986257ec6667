#pragma once

// Lists of the catalogs for .NET code. A list is made at a client's first call, with start 0, and handed out in pieces; the last one
// forgets it. Another family of entries: its record, a function that makes the list, and one that writes an entry to a place of the record.
//     return dotcatEnumerate<Entry_s>(record, makeList, putEntry);

#include <map>
#include <vector>

#include "openapi/model/record.h"

template <class Entry, class Record, class Make, class Put>
int dotcatEnumerate(Record& record, Make make, Put put) {
    static std::map<dotClientId_t, std::vector<Entry>> waiting;
    auto list = waiting.find(record.client);
    if (record.start <= 0 || list == waiting.end()) list = waiting.insert_or_assign(record.client, make(record)).first;
    const size_t size = list->second.size(), start = std::min<size_t>(std::max(record.start, 0), size);
    record.count = int32_t(std::min(size - start, std::size(record.names)));
    for (int i = 0; i < record.count; ++i) put(list->second[start + i], i, record);
    record.hasMore = start + record.count < size;
    if (!record.hasMore) waiting.erase(list);
    return record.count > 0;
}

#pragma pack(push, 4)  // the records of the catalogs have no gaps

struct dotcatProfileList_t {
    int32_t hasMore, start, count;
    int32_t kind;  // 0 of the library, 1 parametric, 2 with several cross sections; of the tree 0 is all
    char names[300][80];
    int32_t codes[300];   // 1: parametric
    int32_t values[300];  // type of the profile
    int32_t isTree;
    char paths[300][120];  // in the tree: "Steel profiles|HEA|HEA300"
    dotClientId_t client;
};
static_assert(sizeof(dotcatProfileList_t) == 62428);

struct dotcatProfileParameter_t {
    char name[80], label[80];
    double value;
    char text[80];
    int32_t kind;   // quantity; below 0 a text, an integer, a flag
    int32_t group;  // cross section
};
static_assert(sizeof(dotcatProfileParameter_t) == 256);

struct dotcatProfileItem_t {
    char name[80];
    int32_t isParametric;
    int32_t type, subType;
    int32_t userClass;  // of profiles that users have defined: 1 sketched, 2 with several cross sections, 3 by a definition; else 0
    char description[1024];
    struct {
        int32_t count;
        dotcatProfileParameter_t values[50];
    } parameters[3];  // geometry, analysis, attributes of the user
    char reserved[120];
    int32_t sectionCount;
};
static_assert(sizeof(dotcatProfileItem_t) == 39656);

VG_EXPORT int dotcatExportEnumerateProfiles(dotcatProfileList_t*);  // 0: there are none
VG_EXPORT int dotcatExportSelectProfileItem(dotcatProfileItem_t*);
VG_EXPORT int dotcatExportGetParametricProfilePrefixFromSubtype(dotcatProfileItem_t*);
VG_EXPORT int dotcatExportProfileItemToFile(dotcatProfileItem_t*, const char* file);
VG_EXPORT int dotcatExportProfileTreeToFile(const char* path, const char* file);  // one branch; an empty path: the whole catalog

struct dotcatMaterialItem_t {
    char name[80], aliases[3][80];
    int32_t type;  // 1 steel, 2 concrete, 3 timber, 4 miscellaneous, 0 other
    double profileDensity, plateDensity, elasticity, poisson, thermalDilatation;
    int32_t designCode;
};
static_assert(sizeof(dotcatMaterialItem_t) == 368);

struct dotcatMaterialList_t {
    int32_t hasMore, start, count;
    char names[500][80];
    int32_t types[500];
    dotClientId_t client;
};
static_assert(sizeof(dotcatMaterialList_t) == 42020);

#pragma pack(pop)

VG_EXPORT int dotcatExportEnumerateMaterials(dotcatMaterialList_t*);
VG_EXPORT int dotcatExportSelectMaterialItem(dotcatMaterialItem_t*);
VG_EXPORT int dotcatExportInsertMaterialItem(dotcatMaterialItem_t*);  // 0 also when a name or an alias is taken
VG_EXPORT int dotcatExportModifyMaterialItem(dotcatMaterialItem_t*);
VG_EXPORT int dotcatExportDeleteMaterialItem(dotcatMaterialItem_t*);  // by its name, or else by an alias that is the name of one
VG_EXPORT int dotcatExportMaterialExists(dotcatMaterialItem_t*);
VG_EXPORT int dotcatExportMaterialNameMaxLength();
VG_EXPORT int dotcatExportMaterialItemToFile(const char* name, const char* file);
VG_EXPORT int dotcatExportImportMaterialsFromFolder(const char* folder);  // all its .lis files; what the catalog has is replaced

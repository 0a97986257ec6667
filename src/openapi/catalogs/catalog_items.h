#pragma once

// Components, bolts, profiles and plot devices that the program offers, for .NET code; and files of them. How lists are handed out:
// catalog_lists.h.

#include "openapi/model/record.h"

#pragma pack(push, 4)  // the records of the catalogs have no gaps

struct dotcatComponentList_t {
    int32_t hasMore, start, count;
    int32_t numbers[100];     // of its dotComponentRecord_s; -300000: drawing plug-ins
    uint32_t typeCodes[100];  // dotType_e
    uint32_t extraCodes[100];
    char names[100][80], displayNames[100][80], descriptions[100][256];
    dotClientId_t client;
};
static_assert(sizeof(dotcatComponentList_t) == 42820);

struct dotcatBoltList_t {
    int32_t hasMore, start, count;
    char names[500][80];  // of the standards, each once for each of its diameters
    uint32_t kinds[500];  // 1 bolt, 2 stud
    double diameters[500];
    dotClientId_t client;
};
static_assert(sizeof(dotcatBoltList_t) == 46020);

struct dotcatBoltAssemblyExport_t {
    char name[80], reserved[8];
    uint32_t withBolts;
    char file[1024];  // .NET's record ends with the text
};

struct dotcatPrinterList_t {
    int32_t hasMore, start, count;
    char names[100][60], commands[100][60], extensions[100][10];
    double widths[100], heights[100];  // of the paper
    dotClientId_t client;
};
static_assert(sizeof(dotcatPrinterList_t) == 14620);

struct dotcatProfileImport_t {
    char folder[1024];
    uint32_t reserved, total, start;
    struct {
        char kind[80], name[80];
        uint32_t exists;   // the catalog has one of this name
        int32_t decision;  // -1 as for all, which is to replace; 0 leave, 1 merge, 2 replace
    } entries[100];
    uint32_t isDone;
};
static_assert(sizeof(dotcatProfileImport_t) == 17840);

#pragma pack(pop)

VG_EXPORT int dotcatExportEnumerateComponents(dotcatComponentList_t*);
VG_EXPORT int dotcatExportCustomComponentItemToFile(const char* name, const char* file);
VG_EXPORT int dotcatExportImportCustomComponentsFromFolder(const char* folder);  // all its .uel files; 0: none came in

VG_EXPORT int dotcatExportEnumerateBolts(dotcatBoltList_t*);
VG_EXPORT int dotcatExportBoltAssemblyToFile(dotcatBoltAssemblyExport_t*);
VG_EXPORT int dotcatExportImportBoltAssembliesFromFolder(const char* folder);  // all its .bass files
VG_EXPORT int dotcatExportEnumeratePrinters(dotcatPrinterList_t*);

// Profiles of a folder, in two steps: the first tells what its files hold, from `start` on; the second gets it back in the same pieces,
// from start 0, with the caller's decisions, and takes all in with the last one.
VG_EXPORT int dotcatExportInitializeImportProfilesFromFolder(dotcatProfileImport_t*);
VG_EXPORT int dotcatExportFinalizeImportProfilesFromFolder(dotcatProfileImport_t*);
VG_EXPORT int dotcatExportImportLibraryProfilesFromFolder(const char* folder);     // all its .lis files, at once
VG_EXPORT int dotcatExportImportParametricProfilesFromFolder(const char* folder);  // all its .clb files, or else its custom components

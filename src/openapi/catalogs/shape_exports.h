#pragma once

// The catalogs of shapes, which items are made from, of bars and of meshes, for .NET code.

#include "openapi/model/record.h"

struct dotShapeItem_s {
    char name[80], text1[80], text2[80], longText[256];
    Vector_c min, max;
    int32_t word, gap;
};
static_assert(sizeof(dotShapeItem_s) == 552);

struct dotShapeEnumeration_s {
    int32_t hasMore;
    int32_t start;  // goes on to that of the next piece
    int32_t count;
    char names[100][80], texts1[100][80], texts2[100][80], longTexts[100][256];
    int32_t gap;
    Vector_c boxes[100][2];
    int32_t words[100];
    dotClientId_t client;
};
static_assert(sizeof(dotShapeEnumeration_s) == 54824);

struct dotShapeImport_s {
    int32_t kind;  // 0 and 1 a file of another program, 2 an exported shape
    char folder[256], file[256];
    char texts[3][80];  // of the item, in place of what the file says
    char reserved[180];
    Vector_c origin, x, y;  // its own system in that of the file; without axes the file's
    int32_t reserved2, overwrites;
};
static_assert(offsetof(dotShapeImport_s, origin) == 936 && offsetof(dotShapeImport_s, overwrites) == 1012);

struct dotCatalogItemToFile_s {  // of bars: grade, size, usage; of meshes: grade, name. Without the second key all of the first
    char grade[20], item[20];
    char usage[20];   // "main", "tie/stirrup"
    char file[1024];  // .NET's record ends with the text
};

VG_EXPORT int dotcatEnumerateShapes(dotShapeEnumeration_s*);
VG_EXPORT int dotcatSelectShape(dotShapeItem_s*);
VG_EXPORT int dotcatImportShape(dotShapeImport_s*, dotShapeItem_s* out);  // 1, 2 failed, 5 there is one of its name
VG_EXPORT int dotcatExportShapeItemToFile(const char* name, const char* file);
VG_EXPORT int dotcatDeleteShape(const char* name);  // 0 also while an item has it

VG_EXPORT int dotcatExportImportRebarsFromFolder(const char* folder);  // all its .rexp files
VG_EXPORT int dotcatExportImportMeshesFromFolder(const char* folder);  // all its .mexp files
VG_EXPORT int dotcatExportRebarToFile(dotCatalogItemToFile_s*);        // 0: there is none, or the file can't be written
VG_EXPORT int dotcatExportMeshToFile(dotCatalogItemToFile_s*);

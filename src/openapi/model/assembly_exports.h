#pragma once

// Assemblies and cast units for .NET code. They form around parts; here they are read, and their members, place and numbering changed.

#include "openapi/model/object_records.h"

struct dotAssembly_t {
    dotObjectHead_t head;
    dotIdentifier_t member;  // selecting: its assembly is wanted, not that of the head
    int32_t mainPart;
    char reserved[164];
    int32_t type;  // 1 precast, 2 in situ, 0 steel
    int32_t secondaryCount, secondaries[2048];
    int32_t subAssemblyCount, subAssemblies[2048];
    int32_t father;   // 0: none; changing: as it is
    char series[80];  // with start number 0 and no text that of the main part
    int32_t startNumber;
    char name[80];
};
static_assert(sizeof(dotAssembly_t) == 168 + 72 + 4 + 164 + 4 + 2 * 8196 + 4 + 80 + 4 + 80);

VG_EXPORT int dotExportSelectAssembly(dotAssembly_t*);
VG_EXPORT int dotExportModifyAssembly(dotAssembly_t*);  // 0 also when some members could not be removed

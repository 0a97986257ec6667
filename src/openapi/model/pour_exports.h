#pragma once

// Pour breaks, which divide what is cast in place, and the pours that arise, for .NET code.

#include "openapi/model/object_records.h"
#include "openapi/model/polymesh_transfer.h"

struct dotPourBreak_t {
    dotObjectHead_t head;
    dotPolymeshTransfer_t surface;  // one mesh
};
static_assert(sizeof(dotPourBreak_t) == 188);

struct dotPourObject_t {
    dotObjectHead_t head;
    int32_t phase;
};

VG_EXPORT int dotExportCreatePourBreak(dotPourBreak_t*);
VG_EXPORT int dotExportModifyPourBreak(dotPourBreak_t*);
VG_EXPORT int dotExportSelectPourBreak(dotPourBreak_t*);  // 0 also when it has more than 90 vertices
VG_EXPORT int dotExportSelectPourObject(dotPourObject_t*);

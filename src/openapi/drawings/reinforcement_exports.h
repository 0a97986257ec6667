#pragma once

// Reinforcing bars as a drawing shows them, as other objects of the model. Meshes and single bars or groups have some fields of their own;
// a record tells 1 or 0 in those of the others.

#include "openapi/drawings/model_object_exports.h"

struct dotGrRebarAttributes_t {
    char file[80];           // only for the export that reads one
    int32_t representation;  // 1 to 6
    int32_t visibility;      // which bars of a group: 1 all, 2 the first, 3 the first and the last, 4 the middle one
    int32_t meshVisibility[2];
    dotGrLines_t visible, hidden;               // type and colour
    int32_t areHiddenByParts, areHiddenByBars;  // lines that are hidden by them are shown
    int32_t straightEnd, hookedEnd;             // symbols: 1 to 6, 1 to 3
    int32_t meshSymbol, gap;
    double meshSymbolSize;
};
static_assert(sizeof(dotGrRebarAttributes_t) == 144);

struct dotGrRebar_t : dotGrModelObject_t<dotGrRebarAttributes_t> {
    double place;          // of the bar that is shown in its group, from 0 to 1
    double meshPlaces[2];  // of longitudinal and crossing ones
};
static_assert(sizeof(dotGrRebar_t) == 488);

VG_EXPORT uint32_t dotGrExportReinforcementHandler(dotGrRebar_t*);                          // 0: the record tells whether it is done
VG_EXPORT uint32_t dotGrExportReinforcementBaseAttributesHandler(dotGrRebarAttributes_t*);  // a saved file of the dialog; 0: read

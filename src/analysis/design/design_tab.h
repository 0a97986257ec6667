#pragma once

// The tab "tabDesign" of the dialogs of analysis parts: the parameters by which the engine checks a part, for the design code in force.
// Each kind of part has its own values for new parts, kept under the extension of the dialog's files (".prt_ad"), and a file of them beside
// each saved set: standard.prt_design. All answer 1 when done, and without an open tab.

#include "calvix/part.h"

constexpr char vamDesignTable[] = "DesignParameters";
struct dia_member_designpar_table_item_t {
    int32_t DesignParEnable;  // whether Modify gives it to parts
    char DesignParName[128];
    int32_t DesignParUseDefault;
    char DesignParValue[64], DesignParUnit[32];
};

int vamDesignTabShow(const char* extension, const char* kind);  // the values of new parts; kind: "beam", "concrete_slab" …
int vamDesignTabShowObject(const coAnalysisPart_c*, const char* kind, int material);
int vamDesignTabStore(const char* extension);
int vamDesignApplyStored(const char* extension, coAnalysisPart_c*);  // in place of all that the part has
int vamDesignTabApplyToObject(coAnalysisPart_c*, bool onlyEnabled, int material);
int vamDesignTabSetEnables(int on);
bool vamDesignSetValue(int parameter, const std::string& value);  // as if the user had typed it. False: it has no row

// Files, which go with the saved sets of the dialogs. 0: there is none, or it can't be written.
int vamDesignSaveFile(const char* set, const char* extension);
int vamDesignLoadFile(const char* dialog, const char* set, const char* extension);

#pragma once

// What the analysis commands of menus do: with the active analysis model, on what is selected. 0: nothing was done.

#include "corpa/records/object.h"

Ids_t analysisCollectSelectedParts();                   // each once, also those whose analysis part is selected
int analysisShowPartProperties(const char* parameter);  // of the selected parts that are of the first one's kind
int analysisShowOfSelected(const char* dialog);         // one that takes its object from the selection
int analysisConnectParts(const char* parameter);        // the first selected one to the second
int analysisDisconnectParts(const char* parameter);
int analysisShowConnectivity(const char* parameter);                         // lets the user pick a part when not just one is selected
int analysisRecreateParts(const char* parameter);                            // "reset"
int analysisModifyModel(const char* parameter);                              // "Add", "Remove"
int analysisOptimiseModel(const char* parameter);                            // "Selected_Default", others: all parts
int analysisImport(const char* format, const char* file, int selectedOnly);  // "cis2", "ifc"; null: named after the model. How many members
int analysisImportChosenFile(const char* format, int selectedOnly);          // asks for it; format null: that of the model itself
int analysisImportFile(const std::string& path);                             // into the active model, by its extension
int analysisGeometryDumpCompare(const char* parameter);
int analysisWriteGeometryDump();
int analysisWriteModelDbDump();
int analysisSetOptimiseSLSAvailable(bool);  // whether the model can be optimised for serviceability. 1

// For tests
int analysisSetEngine(const char* name);
int analysisSetDesignCodes(const char* steel, const char* concrete, const char* timber);
int anaRunAllAnalysisModels(const char* report, const char* engine, const char* steel, const char* concrete, const char* timber);
int anaCloseAndCopyLog(const char* file);

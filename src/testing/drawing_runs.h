#pragma once

// All drawings of the model, and reports. The session log tells which drawing was worked on when, so that a crash names it.
// 1 done. 0: there was nothing to do, or one of them failed.

int qztCreateSinglePartDrawings();  // of the selection, as the next two
int qztCreateAssemblyDrawings();
int qztCreateCastUnitDrawings();
int qztCreateGADrawings();  // one for each view

int qztOpenAllDrawings();
int qztOpenAndSaveAllDrawings();
int qztOpenAndSaveAllDrawingsWithRefreshAssociativity();
int qztOpenAndSaveAllDrawingsNoPresentation();
int qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity();
int qztUpdateAllDrawings();
int qztUpdateAllDrawingsCommand();                            // makes them anew
int qztDeleteAllDrawings();                                   // but for locked ones
int qztExportAllDrawings(const char* layerFile, int format);  // 1: DXF
int qztRemoveUnnecessaryDrawingFiles();

// What the environment asks for, in this order: QZT_UPDATE_DRAWINGS, QZT_CREATE_PART_DRAWINGS, QZT_CREATE_ASS_DRAWINGS,
// QZT_CREATE_CU_DRAWINGS, QZT_CREATE_GA_DRAWINGS, QZT_EXPORT_DRAWINGS_AS_DXF
int qztCreateDXFFiles(const char* layerFile, int keepSelection);

int qztCreateNCFiles(bool selectedOnly);                                    // as the dialog does, with the settings that are marked there
int qztCreateReport(const char* reportTemplate, bool selectedOnly);         // <template>.qzr
int qztWriteReport(const char* reportTemplate, const char* file, int all);  // without a file also <template>.qzr
int qztCreateReportToFile(const char* reportTemplate, const char* file, int all);
int qztRegisterCreateAllReports();  // asks for a prefix of templates to leave out

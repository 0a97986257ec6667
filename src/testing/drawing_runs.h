#pragma once

// All drawings of the model, and all reports.

int qztOpenAllDrawings();
int qztOpenAndSaveAllDrawings();
int qztOpenAndSaveAllDrawingsWithRefreshAssociativity();
int qztOpenAndSaveAllDrawingsNoPresentation();
int qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity();
int qztUpdateAllDrawings();
int qztUpdateAllDrawingsCommand();  // as the user's command does it
int qztDeleteAllDrawings();
int qztExportAllDrawings(const char* layerFile, int format);  // 1: DXF
int qztCreateGADrawings();                                    // of all views
int qztRemoveUnnecessaryDrawingFiles();
int qztCreateReportToFile(const char* reportTemplate, const char* file, int all);
int qztRegisterCreateAllReports();

#pragma once

// For developers and tests: data of the open drawing as files, log lines and pictures.

int grcmdTestSaveTestData(const char* name);
int grcmdTestCompareTestData();
int grcmdTestGenerateAllReports();
int grcmdTestWriteRowCountFiles();
int grcmdTestLogRowCounts();
int grcmdTestDeleteAllMarks();
int grcmdTestTakeScreenshot();
bool grcmdTestCheckDrawingDatabase();
int grcmdTestLogViewSummary();
int grcmdTestLogViewLinks();
int grcmdTestShowSelectedObject();
int grcmdTestPluginSummary();

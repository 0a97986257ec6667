#pragma once

#include <string>
#include <vector>

bool qzShowNotificationReport();                                       // what a model has to tell when it is opened
bool qzShowReportFileInListDialog(const char* path, bool selectLast);  // the dialog "qz_report", anew; false without lines
bool qzShowLinesInListDialog(const std::vector<std::string>&);         // as this
bool qzShowFileInListDialog(const char* dialog, const char* path, bool selectLast);
bool qzNeedsViewer(const std::string& path);            // by its name: a page or a PDF, which is no list of lines
bool qzOpenReportFile(const char* path, int showMode);  // 1: with the program for such files if there is one; else in the list dialog
bool qzShowReportInListDialog(const char* path);        // whose lines select objects

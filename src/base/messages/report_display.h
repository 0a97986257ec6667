#pragma once

#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"

bool qzShowNotificationReport();                                       // what a model has to tell when it is opened
bool qzShowReportFileInListDialog(const char* path, bool selectLast);  // the dialog "qz_report", anew; false without lines
bool qzShowLinesInListDialog(const std::vector<std::string>&);         // as this
bool qzShowFileInListDialog(const char* dialog, const char* path, bool selectLast);
bool qzNeedsViewer(const std::string& path);            // by its name: a page or a PDF, which is no list of lines
bool qzOpenReportFile(const char* path, int showMode);  // 1: with the program for such files if there is one; else in the list dialog
bool qzShowReportInListDialog(const char* path);        // whose lines select objects

struct qzListLine_s {
    std::string text;
    Ids_t objects;  // that it selects, though it doesn't name them
};
bool qzShowObjectsInListDialog(const char* dialog, const char* titleLabel, const std::vector<qzListLine_s>&);  // without lines it closes
Ids_t qzObjectsOfListLine(const char* dialog, int line);  // of the dialog that is open; from 0

// What the warnings of a change name, for such a list: it is noted while somebody keeps what the first one answers.
std::shared_ptr<const std::vector<qzListLine_s>> qzCollectNamedObjects();
void qzNameObjects(const std::vector<qzListLine_s>&);
std::string qzHeadingOfNamed(const char* message);  // the text of a warning up to the names

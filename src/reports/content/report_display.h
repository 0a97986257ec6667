#pragma once

bool qzShowNotificationReport();                                       // what a model has to tell when it is opened
bool qzShowReportFileInListDialog(const char* path, bool selectLast);  // the dialog "qz_report", anew; false without lines
bool qzShowReportInListDialog(const char* path);                       // whose lines select objects

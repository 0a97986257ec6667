#pragma once

bool qzShowNotificationReport();                  // what a model has to tell when it is opened
bool qzShowReportInListDialog(const char* path);  // whose lines select objects

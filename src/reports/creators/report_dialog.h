#pragma once

#include <cstdint>

#include "base/attributes/attribute_resources.h"

struct qz_report_dialog_t {
    char title1[80] = "", title2[80] = "", title3[80] = "";
    char qz_report_file[256] = "";
    int32_t show_report = 1;  // when it has been created
    int32_t show_mode = 0;    // 1 with the program for such files, else in the list dialog
};

int qzDisplayReportDialog();
qz_report_dialog_t* qzGetReportDialogRecord();
gr_resource_t qzReportDialogLayout();

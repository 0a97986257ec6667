#pragma once

// The one dialog in which all inquiries are shown. Each report replaces the one before.

#include "reports/inquiry/report_lines.h"

struct qz_inquire_list_dialog_t {  // all 0 when the report is not about one object
    int qz_inq_id = 0, qz_inq_type = 0, qz_inq_sysno = 0, qz_inq_raw_sysno = 0;
};
enum io_inquire_mode_e { IO_INQUIRE_OBJECT = 1, IO_INQUIRE_MODEL_SIZE, IO_INQUIRE_CENTER_OF_GRAVITY, IO_INQUIRE_PHASES };

int io_show_inquire_dialog(io_inquire_mode_e, const io_inquire_lines_t&, const qz_inquire_list_dialog_t& = {});  // 0: it can't be shown

// These two leave a closed dialog closed.
bool io_append_inquire_text(const std::string& line);
void io_clear_inquire_dialog();  // when an inquiry has no answer, so that the last one doesn't pass for it

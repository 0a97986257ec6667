#pragma once

// A site replaces the report of a kind of object by a template named "VG_Report_Inquire_" and the name of the kind.

#include "reports/inquiry/report_lines.h"

std::string io_inquire_template_type_name(int id, int type);            // "Part", "Cast_Unit" …; empty when the kind has none
bool InquireWithReportTemplate(int id, int type, io_inquire_lines_t&);  // false, and nothing is appended: there is none, or it failed

#pragma once

// The section of a report that tells an object's owner, its GUID, and who changed it when.

#include "corpa/history/history.h"
#include "reports/inquiry/report_lines.h"

bool io_inquire_add_history_of_object(int id, io_inquire_lines_t&);  // false: it has no GUID, and nothing is appended
std::string io_inquire_format_history_entry(const libhistory::HistoryEntryItem_s&, bool isShort);  // short: without what was done

#pragma once

// The report of parts, cut parts, added material and weld cuts. The figures of an ordinary part come from its template.

#include "reports/inquiry/report_lines.h"

void io_inquire_part(int id, io_inquire_lines_t&);

// The dimensions of a profile, section by section, in each the last one first. None for a profile that the catalog doesn't know.
io_inquire_lines_t io_inquire_profile_lines(const std::string& profile, int width, bool trimmed);

// Surface treatments have these too.
void io_inquire_plan_status(int id, io_inquire_lines_t&);  // nothing unless a plan is open
io_inquire_lines_t io_inquire_plan_status_lines(unsigned status);
double io_inquire_top_level(int id);  // global

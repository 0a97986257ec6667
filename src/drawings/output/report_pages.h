#pragma once

#include <string_view>

#include "lineara/text_pages.h"

struct NtDevice_s;

// How many rows and columns the user's options put on a page of this printer. Lists that are wider get narrower letters, so that their rows
// stay whole.
TextGrid_s GetPrintReportGrid(const NtDevice_s&, std::string_view text);

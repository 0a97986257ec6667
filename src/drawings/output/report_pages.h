#pragma once

#include "lineara/text_pages.h"

struct NtDevice_s;

TextGrid_s GetPrintReportGrid(const NtDevice_s&);  // how many rows and columns the user's options put on a page of this printer

/*
 * Works out the text grid for printing a report: page size, printed area, columns and rows.
 * Options give the base numbers by orientation, then paper size and scale change them, and the
 * longest row of the text may raise the columns.
 */
#include "drawings/output/report_pages.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "lineara/output.h"

namespace {

int option(const char* name, int usual) {
    const int value = optOptions_c::Get().GetInt(name);
    return value < 2 ? usual : value;
}

// Counts letters, not bytes: UTF-8 continuation bytes and carriage returns are left out, so
// "é\r\n" has length 1. A form feed ends a row too.
int longestRow(std::string_view text) {
    int longest = 0, letters = 0;
    for (const char c : text) {
        letters = c == '\n' || c == '\f' ? 0 : letters + (c != '\r' && (c & 0xC0) != 0x80);
        longest = std::max(longest, letters);
    }
    return longest;
}

}  // namespace

TextGrid_s GetPrintReportGrid(const NtDevice_s& device, std::string_view text) {
    const bool isLandscape = device.orientation == 2;
    double columns = isLandscape ? option("QZ_PRINT_REPORT_LINE_WIDTH_LANDSCAPE", 132) : option("QZ_PRINT_REPORT_LINE_WIDTH_PORTRAIT", 80);
    double rows = isLandscape ? option("QZ_PRINT_REPORT_PAGE_HEIGHT_LANDSCAPE", 42) : option("QZ_PRINT_REPORT_PAGE_HEIGHT_PORTRAIT", 62);
    double width = isLandscape ? 280 : 200, height = isLandscape ? 200 : 280;
    if (optOptions_c::Get().GetBool("QZ_PRINT_REPORT_CONSIDER_PAPER_SIZE")) {  // the options then tell of A4
        // On A3 portrait, 297 by 420, 80 columns become 113 and 62 rows become 87.
        columns *= device.paperWidth / (isLandscape ? 297 : 210);
        rows *= device.paperHeight / (isLandscape ? 210 : 297);
        width = device.paperWidth - 10;
        height = device.paperHeight - 15;
    }
    if (device.scalePercent > 0) {
        // Smaller print holds more: at 50 percent, 80 columns become 160.
        columns *= 100.0 / device.scalePercent;
        rows *= 100.0 / device.scalePercent;
    }
    constexpr int mostToRead = 160;
    // Raises the columns for wide text up to the limit, never lowers them: 80 with a longest row
    // of 120 gives 120, with one of 300 gives 160.
    columns = std::max(columns, double(std::min(longestRow(text), mostToRead)));
    width = std::min(width, device.paperWidth);
    height = std::min(height, device.paperHeight);
    // The small addition keeps a product such as 61.9999999 from being cut to 61. Neither number
    // falls below 1.
    return {device.paperWidth, device.paperHeight, width, height, std::max(int(columns + 1e-6), 1), std::max(int(rows + 1e-6), 1)};
}

/*
 * Writes plain text into a PDF as a grid of characters, through a cairo surface that streams into
 * a PaperFile_c. WriteTextGrid fits the font to the cells, then walks through the text with a row
 * and a column and starts a new page when the rows run out. Finish has to come last: it completes
 * the last page and the file and tells whether both succeeded.
 */
#include "lineara/text_pages.h"

#include <cairo-pdf.h>

#include <algorithm>

#include "lineara/paper_file.h"
#include "os/text.h"

namespace {

// Cairo measures PDF pages in points, 72 to the inch of 25.4 mm.
constexpr double perMillimetre = 72 / 25.4;

class PdfPages_c {
public:
    PdfPages_c(const std::string& path, double width, double height)
        : file(path),
          surface(cairo_pdf_surface_create_for_stream(lineara::PaperFile_c::Write, &file, width * perMillimetre, height * perMillimetre)),
          page(cairo_create(surface)) {}
    ~PdfPages_c() {
        cairo_destroy(page);
        cairo_surface_destroy(surface);
    }
    PdfPages_c(const PdfPages_c&) = delete;
    PdfPages_c& operator=(const PdfPages_c&) = delete;
    operator cairo_t*() const { return page; }

    bool Finish() {
        cairo_show_page(page);
        const bool isDrawn = cairo_status(page) == CAIRO_STATUS_SUCCESS;
        // Writes out what is left of the document, so the file may be closed only after it. Close
        // stands first in the condition below to run even when drawing failed.
        cairo_surface_finish(surface);
        return file.Close() && isDrawn && cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
    }

private:
    // The order matters: the surface writes into the file and the page draws on the surface. The
    // destructor releases page and surface while the file still exists, since an unfinished
    // surface may write as it goes.
    lineara::PaperFile_c file;
    cairo_surface_t* const surface;
    cairo_t* const page;
};

double advanceOf(cairo_t* page, const char* text) {
    cairo_text_extents_t extents;
    cairo_text_extents(page, text, &extents);
    return extents.x_advance;
}

// Counts the UTF-8 continuation bytes, 10xxxxxx, behind the first: C3 A9 gives 2. A byte without
// any stands alone.
size_t characterAt(std::string_view text, size_t at) {  // its bytes
    size_t length = 1;
    while (at + length < text.size() && (text[at + length] & 0xC0) == 0x80) ++length;
    return length;
}

}  // namespace

bool WriteTextGrid(const std::string& pdfFile, std::string_view text, const std::string& font, const TextGrid_s& grid) {
    if (grid.columns < 1 || grid.rows < 1 || !(grid.width > 0 && grid.height > 0)) return false;
    PdfPages_c page(pdfFile, grid.paperWidth, grid.paperHeight);
    cairo_select_font_face(page, font.empty() ? "monospace" : font.c_str(), CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);

    // Capitals are two thirds of a row high, and as wide as a cell.
    constexpr double capital = 0.7;
    // One step more than rows: the first base line is a step below the top and the last a step
    // above the bottom.
    const double step = grid.height * perMillimetre / (grid.rows + 1), cell = grid.width * perMillimetre / grid.columns;
    // A step of 10.5 gives size 10, whose capitals are 7 high.
    const double size = step / 1.5 / capital;
    cairo_set_font_size(page, size);
    const double wide = advanceOf(page, "M");
    cairo_matrix_t shape;
    // Stretches sideways until an M fills the cell: size 10, an M of 6 and a cell of 9 give 15.
    // Without a measured width the font keeps its proportions.
    cairo_matrix_init_scale(&shape, wide > 0 ? size * cell / wide : size, size);
    cairo_set_font_matrix(page, &shape);

    const double left = (grid.paperWidth - grid.width) / 2 * perMillimetre, top = (grid.paperHeight - grid.height) / 2 * perMillimetre;
    int row = 0, column = 0;
    const auto endRow = [&] {
        ++row;
        column = 0;
    };
    for (size_t at = 0; at < text.size();) {
        const std::string_view bytes = text.substr(at, characterAt(text, at));
        at += bytes.size();
        const std::string character = os::ReadAsUtf8(bytes, os::AnsiCodePage());  // a wrong byte would spoil all pages
        if (character.empty() || character == "\r") continue;
        if (character == "\n") {
            endRow();
        } else if (character == "\f") {
            // At the top of a fresh page a form feed does nothing; elsewhere it marks the page as
            // full.
            if (row > 0 || column > 0) {
                row = grid.rows;
                column = 0;
            }
        } else {
            // Wraps when a further character comes, not when the row fills up, so a full row
            // followed by a line break takes one row, not two.
            if (column == grid.columns) endRow();
            if (row >= grid.rows) {
                cairo_show_page(page);
                row = 0;
            }
            if (character == "\t") {
                // Stops are 8 columns apart: from 3 to 8, from 8 to 16, and no further than the
                // end of the row.
                column = std::min(column + 8 - column % 8, grid.columns);
                continue;
            }
            cairo_move_to(page, left + column * cell + (cell - advanceOf(page, character.c_str())) / 2, top + (row + 1) * step);
            cairo_show_text(page, character.c_str());
            ++column;
            continue;
        }
        // Turned only if more text follows, because Finish shows the last page; a line break at
        // the end of a full page would otherwise add a blank one.
        if (row >= grid.rows && at < text.size()) {
            cairo_show_page(page);
            row = 0;
        }
    }
    return page.Finish();
}

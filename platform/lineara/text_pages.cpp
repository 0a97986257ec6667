#include "lineara/text_pages.h"

#include <cairo-pdf.h>

#include <algorithm>
#include <vector>

bool WriteTextPages(const std::string& pdfFile, std::string_view text, const std::string& font, double width, double height) {
    constexpr double perMillimetre = 72 / 25.4, margin = 15 * perMillimetre, usualSize = 10, smallestSize = 4, lineHeight = 1.25;
    const double pageWidth = width * perMillimetre, pageHeight = height * perMillimetre;
    if (pageWidth <= 2 * margin || pageHeight <= 2 * margin) return false;

    std::vector<std::string> lines;  // a page begins with a line that is a form feed
    for (size_t from = 0; from < text.size();) {
        const size_t end = std::min(text.find_first_of("\n\f", from), text.size());
        std::string line(text.substr(from, end - from));
        std::erase(line, '\r');
        for (size_t tab = line.find('\t'); tab != line.npos; tab = line.find('\t')) line.replace(tab, 1, 8 - tab % 8, ' ');
        lines.push_back(std::move(line));
        if (end < text.size() && text[end] == '\f') lines.push_back("\f");
        from = end + 1;
    }

    cairo_surface_t* const surface = cairo_pdf_surface_create(pdfFile.c_str(), pageWidth, pageHeight);
    cairo_t* const page = cairo_create(surface);
    cairo_select_font_face(page, font.empty() ? "monospace" : font.c_str(), CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(page, usualSize);
    double longest = 0;
    for (const std::string& line : lines) {
        cairo_text_extents_t extents;
        cairo_text_extents(page, line.c_str(), &extents);
        longest = std::max(longest, extents.x_advance);
    }
    const double room = pageWidth - 2 * margin, size = std::max(longest > room ? usualSize * room / longest : usualSize, smallestSize);
    cairo_set_font_size(page, size);
    double y = margin + size;
    for (const std::string& line : lines) {
        if (line == "\f" || y > pageHeight - margin) cairo_show_page(page), y = margin + size;
        if (line == "\f") continue;
        cairo_move_to(page, margin, y);
        cairo_show_text(page, line.c_str());
        y += size * lineHeight;
    }
    cairo_show_page(page);
    const bool isDrawn = cairo_status(page) == CAIRO_STATUS_SUCCESS;
    cairo_destroy(page);
    cairo_surface_finish(surface);
    const bool isWritten = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isDrawn && isWritten;
}

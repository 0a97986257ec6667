#pragma once

// To a reader of PDF files, letters that are drawn as lines are no text. The same text lies below all else, white on the white page: it can
// be searched and copied. For the kit's own sources only.

#include <cairo.h>

namespace lineara {

class Font_c;

// At the current point, as long as in its own font. The matrix: from letters of height 1 to the page. The text must be valid.
void ShowUnseenText(cairo_t*, Font_c&, const char* text, const cairo_matrix_t& letters);

}  // namespace lineara

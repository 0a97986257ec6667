/*
 * Writes the text in white with the font found for Arial, stretched to the length it has in the
 * kit's own font. The stretched size is set as the font matrix, and face, matrix and colour stay
 * changed afterwards.
 */
#include "lineara/unseen_text.h"

#include "lineara/fonts.h"

namespace lineara {

void ShowUnseenText(cairo_t* cairo, Font_c& font, const char* text, const cairo_matrix_t& letters) {
    const Font_c& usual = FontAt(FindSystemFont("Arial"));
    const std::string& family = usual.Face().family;
    const double length = TextLength(font, text);
    if (family.empty() || length <= 0) return;
    cairo_select_font_face(cairo, family.c_str(), CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    const double em = 1 / usual.CapitalsOfEm();
    cairo_save(cairo);
    cairo_identity_matrix(cairo);
    // At size 100 and without the page's matrix, an advance of 400 means 4 for each unit of size;
    // a length of 50 then gives 12.5 as wide.
    cairo_set_font_size(cairo, 100);
    cairo_text_extents_t extents;
    cairo_text_extents(cairo, text, &extents);
    cairo_restore(cairo);
    if (extents.x_advance <= 0) return;
    const double wide = length / (extents.x_advance / 100);  // letters of another width would end elsewhere
    const cairo_matrix_t shape{letters.xx * wide, letters.yx * wide, letters.xy * em, letters.yy * em, 0, 0};
    cairo_set_font_matrix(cairo, &shape);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_show_text(cairo, text);
    cairo_new_path(cairo);
}

}  // namespace lineara

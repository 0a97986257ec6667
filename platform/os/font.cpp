/*
 * Finds installed fonts through fontconfig, and measures, outlines and draws their characters
 * through FreeType. Open turns a request into one file and index, loads that face and sets its
 * size; the other members of the font work on that face. A face holds one glyph at a time, so a
 * glyph must be used up before the next is loaded. For outlines, FreeType walks the glyph and
 * calls the flattener, which turns curves into short lines. FontFile instead compares names with
 * the installed families and takes no substitute.
 */
#include "os/font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <set>

#include "os/text.h"

namespace {

FT_Library library() {
    static const FT_Library theLibrary = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return theLibrary;
}

struct PatternCloser_s {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern_t = std::unique_ptr<FcPattern, PatternCloser_s>;

struct FontFile_s {
    std::string path;
    int index = 0;
};
FontFile_s fileOf(const FcPattern* pattern) {
    FontFile_s file;
    FcChar8* path = nullptr;
    // The path is copied because it belongs to the pattern, and the one from match is destroyed as
    // soon as its statement ends.
    if (pattern && FcPatternGetString(pattern, FC_FILE, 0, &path) == FcResultMatch) file.path = reinterpret_cast<const char*>(path);
    if (pattern) FcPatternGetInteger(pattern, FC_INDEX, 0, &file.index);
    return file;
}

FontFile_s match(const os::LogicalFont_s& font) {
    const Pattern_t wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(font.face.c_str()));
    // Fontconfig has a weight scale of its own, where 400 becomes 80 and 700 becomes 200. The
    // clamp turns a weight of 0 into 1.
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(std::clamp(font.weight, 1, 1000)));
    FcPatternAddInteger(wanted.get(), FC_SLANT, font.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    return fileOf(Pattern_t(FcFontMatch(nullptr, wanted.get(), &result)).get());
}

struct Style_s {
    int weight = FC_WEIGHT_REGULAR, slant = FC_SLANT_ROMAN;
};

// Every installed face with its file, and how far it is from the style
template <class Use>
void forEachFace(Use use, Style_s wantedStyle = {}) {
    const Pattern_t any(FcPatternCreate());
    FcObjectSet* const wanted = FcObjectSetBuild(FC_FAMILY, FC_FILE, FC_INDEX, FC_WEIGHT, FC_SLANT, nullptr);
    FcFontSet* const fonts = FcFontList(nullptr, any.get(), wanted);
    FcObjectSetDestroy(wanted);
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        FcChar8* family = nullptr;
        int weight = FC_WEIGHT_REGULAR, slant = FC_SLANT_ROMAN;
        FcPatternGetInteger(fonts->fonts[i], FC_WEIGHT, 0, &weight);
        FcPatternGetInteger(fonts->fonts[i], FC_SLANT, 0, &slant);
        // A face can have several family names, and use is called for each. Slant counts tenfold:
        // when bold italic is wanted, bold roman is 10 * 100 = 1000 away but regular italic only
        // 200 - 80 = 120. The name and pattern are valid only until the set is destroyed below.
        for (int n = 0; FcPatternGetString(fonts->fonts[i], FC_FAMILY, n, &family) == FcResultMatch; ++n)
            use(reinterpret_cast<const char*>(family), fonts->fonts[i], std::abs(weight - wantedStyle.weight) + 10 * std::abs(slant - wantedStyle.slant));
    }
    if (fonts) FcFontSetDestroy(fonts);
}

double pixels(FT_Pos value) { return static_cast<double>(value) / 64; }

// Splits the curves of an outline into lines that stay within the tolerance.
struct Flattener_s {
    os::Outline_t contours;
    double tolerance;

    static os::OutlinePoint_s Point(const FT_Vector* v) { return {pixels(v->x), pixels(v->y)}; }

    template <class Curve>
    void Split(double bend, Curve at) {  // bend: the largest second difference, times its share in the error
        // Cutting a curve into n equal steps divides the error by n squared, hence the root: a
        // bend of 1 with a tolerance of 0.25 gives 2 pieces. A straight curve has bend 0 and still
        // needs one piece, or its end point would be lost.
        const int pieces = std::clamp(static_cast<int>(std::ceil(std::sqrt(bend / tolerance))), 1, 64);
        for (int i = 1; i <= pieces; ++i) contours.back().push_back(at(static_cast<double>(i) / pieces));
    }
    static double Difference(os::OutlinePoint_s a, os::OutlinePoint_s b, os::OutlinePoint_s c) {
        return std::hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y);
    }

    static int Move(const FT_Vector* to, void* self) {
        // The other callbacks continue from the last point, so they rely on a contour having at
        // least this one.
        static_cast<Flattener_s*>(self)->contours.push_back({Point(to)});
        return 0;
    }
    static int Line(const FT_Vector* to, void* self) {
        static_cast<Flattener_s*>(self)->contours.back().push_back(Point(to));
        return 0;
    }
    static int Conic(const FT_Vector* control, const FT_Vector* to, void* self) {
        auto& flat = *static_cast<Flattener_s*>(self);
        // The start is copied, not referenced: Split appends to the same contour, which may move
        // its points in memory.
        const auto a = flat.contours.back().back(), b = Point(control), c = Point(to);
        // The error is at most an eighth of the second derivative, which for a conic is twice the
        // second difference; that makes a quarter.
        flat.Split(Difference(a, b, c) / 4, [=](double t) {
            const double s = 1 - t;
            return os::OutlinePoint_s{s * s * a.x + 2 * s * t * b.x + t * t * c.x, s * s * a.y + 2 * s * t * b.y + t * t * c.y};
        });
        return 0;
    }
    static int Cubic(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* self) {
        auto& flat = *static_cast<Flattener_s*>(self);
        const auto a = flat.contours.back().back(), b = Point(control1), c = Point(control2), d = Point(to);
        // For a cubic the second derivative is at most six times the larger second difference, and
        // an eighth of that is 0.75.
        flat.Split(0.75 * std::max(Difference(a, b, c), Difference(b, c, d)), [=](double t) {
            const double s = 1 - t, ka = s * s * s, kb = 3 * s * s * t, kc = 3 * s * t * t, kd = t * t * t;
            return os::OutlinePoint_s{ka * a.x + kb * b.x + kc * c.x + kd * d.x, ka * a.y + kb * b.y + kc * c.y + kd * d.y};
        });
        return 0;
    }
};

}  // namespace

struct os::Font_c::Face_s {
    FT_Face face = nullptr;
    std::string file;

    ~Face_s() {
        if (face) FT_Done_Face(face);
    }
    FT_GlyphSlot Load(char32_t character, int flags = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) const {
        return FT_Load_Char(face, character, flags) == 0 ? face->glyph : nullptr;
    }
};

os::Font_c::Font_c(std::unique_ptr<Face_s> font) : font(std::move(font)) {}
os::Font_c::~Font_c() = default;
os::Font_c::Font_c(Font_c&&) noexcept = default;
os::Font_c& os::Font_c::operator=(Font_c&&) noexcept = default;

std::optional<os::Font_c> os::Font_c::Open(const LogicalFont_s& wanted) {
    const FontFile_s file = match(wanted);
    auto font = std::make_unique<Face_s>();
    font->file = file.path;
    if (file.path.empty() || FT_New_Face(library(), file.path.c_str(), file.index, &font->face) != 0) return std::nullopt;

    // A negative height is the em size itself; a positive one is the whole line and is converted
    // below. With 2048 units per em, ascender 1900 and descender -500, a height of 24 gives 24 *
    // 2048 / 2400 = 20.48.
    double size = wanted.height == 0 ? 16 : std::abs(wanted.height);
    const FT_Face face = font->face;
    if (wanted.height > 0) size *= static_cast<double>(face->units_per_EM) / std::max(face->ascender - face->descender, 1);
    // At 72 dpi a point is a pixel, so the size is passed in 64ths of a pixel, and is at least one
    // of them.
    if (FT_Set_Char_Size(face, 0, std::max(1l, std::lround(size * 64)), 72, 72) != 0) return std::nullopt;
    return Font_c(std::move(font));
}

os::Metrics_s os::Font_c::Metrics() const {
    const FT_Face face = font->face;
    const double scale = static_cast<double>(face->size->metrics.y_scale) / 65536 / 64;  // unrounded, unlike the metrics beside it
    // Advance loads a glyph, so calling Metrics overwrites one that was loaded before.
    return {face->ascender * scale, -face->descender * scale, face->height * scale, Advance('x')};
}

double os::Font_c::Advance(char32_t character) const {
    const FT_GlyphSlot glyph = font->Load(character);
    return glyph ? static_cast<double>(glyph->linearHoriAdvance) / 65536 : 0;
}

os::Outline_t os::Font_c::Outline(char32_t character, double tolerance) const {
    const FT_GlyphSlot glyph = font->Load(character);
    if (!glyph || glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    // The lower bound keeps Split from dividing by zero.
    Flattener_s flat{{}, std::max(tolerance, 1e-3)};
    const FT_Outline_Funcs functions{Flattener_s::Move, Flattener_s::Line, Flattener_s::Conic, Flattener_s::Cubic, 0, 0};
    if (FT_Outline_Decompose(&glyph->outline, &functions, &flat) != 0) return {};

    // TrueType outlines run clockwise outside, PostScript ones the other way. Reversing the
    // contours together keeps holes opposite to the outer ones.
    const bool clockwise = FT_Outline_Get_Orientation(&glyph->outline) == FT_ORIENTATION_TRUETYPE;
    for (auto& contour : flat.contours) {
        const auto [first, last] = std::pair(contour.front(), contour.back());
        if (contour.size() > 1 && first.x == last.x && first.y == last.y) contour.pop_back();
        if (clockwise) std::ranges::reverse(contour);
    }
    std::erase_if(flat.contours, [](const auto& contour) { return contour.size() < 3; });
    return flat.contours;
}

os::Gray_s os::Font_c::Render(char32_t character, int width, int height) const {
    Gray_s cell{std::max(width, 0), std::max(height, 0), {}};
    cell.pixels.resize(static_cast<size_t>(cell.width) * cell.height);
    const auto baseLine = static_cast<int>(std::lround(Metrics().ascent));  // before the glyph: a face holds one at a time
    const FT_GlyphSlot glyph = font->Load(character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP | FT_LOAD_RENDER);
    if (!glyph) return cell;
    const int top = baseLine - glyph->bitmap_top;
    for (int y = 0; y < static_cast<int>(glyph->bitmap.rows); ++y)
        for (int x = 0; x < static_cast<int>(glyph->bitmap.width); ++x) {
            // bitmap_top counts upward from the base line: with that at row 15 and a top of 12,
            // the picture starts at row 3. bitmap_left can be negative, and what falls outside the
            // cell is cut off.
            const int column = x + glyph->bitmap_left, row = y + top;
            if (column >= 0 && column < cell.width && row >= 0 && row < cell.height)
                cell.pixels[static_cast<size_t>(row) * cell.width + column] = glyph->bitmap.buffer[y * glyph->bitmap.pitch + x];
        }
    return cell;
}

std::string os::FontFile(std::string_view face) {
    Style_s style;
    const auto find = [&] {
        std::string file;
        int nearest = 0;
        const auto look = [&](const char* family, const FcPattern* pattern, int distance) {
            if (CompareNoCase(family, face) != 0 || (!file.empty() && distance >= nearest)) return;
            file = fileOf(pattern).path;
            nearest = distance;
        };
        forEachFace(look, style);
        return file;
    };
    // The whole name is tried first, so a family whose own name ends in "Bold" is found as such.
    // find holds face and style by reference, so its second call sees the shortened name and the
    // new style.
    std::string file = find();
    const auto endsIn = [&](std::string_view word) {
        const bool isStyle = face.size() > word.size() && CompareNoCase(face.substr(face.size() - word.size()), word) == 0;
        if (isStyle) face.remove_suffix(word.size());
        return isStyle;
    };
    if (!file.empty()) return file;
    if (endsIn(" Italic")) style.slant = FC_SLANT_ITALIC;  // "Arial Bold Italic"
    if (endsIn(" Bold")) style.weight = FC_WEIGHT_BOLD;
    return find();
}

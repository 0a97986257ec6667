/*
 * Finds fonts by name, loads their glyphs when first needed and measures text, with the height of
 * a capital letter as 1. FindStrokeFont and FindSystemFont look a name up among those known,
 * otherwise open a font and give it a number, which FontAt turns back into the font. Font_c::Glyph
 * calls the font's Load once per character and keeps the result. Stroke fonts come from files of
 * numbers; system fonts are chosen by fontconfig and read by FreeType, and either kind borrows
 * letters it lacks. The lists of fonts and names are shared by the whole program and only grow.
 */
#include "lineara/fonts.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <array>
#include <fstream>
#include <locale>
#include <set>

#include "fundora/text.h"
#include "lineara/text.h"
#include "os/environment.h"
#include "os/path.h"

namespace lineara {

namespace {

// Compared exactly, case included. Names outside this list are left to the system fonts.
constexpr std::array<std::string_view, 4> strokeFonts = {"romsim", "romsim8", "fixfont", "romco"};
constexpr const char* defaultFamily = "Arial";

// A font's number is its index here, so entries must not be removed or reordered. The pointers
// keep a Font_c& valid while the vector grows.
std::vector<std::unique_ptr<Font_c>>& fonts() {
    static std::vector<std::unique_ptr<Font_c>> all;
    return all;
}

// Stroke and system fonts have separate maps, so one name can stand in both.
std::map<std::string, int>& numbers(bool stroke) {  // by the name asked for, which may be another one than the font's
    static std::map<std::string, int> all[2];
    return all[stroke];
}

int remember(const std::string& name, std::unique_ptr<Font_c> font) {
    fonts().push_back(std::move(font));
    return numbers(fonts().back()->IsStroke())[name] = int(fonts().size()) - 1;
}

// A file of numbers. Block n is character n: its advance, then records "command x y" (1 draws a line from the point before, 0 moves),
// and -1.
class StrokeFont_c : public Font_c {
public:
    StrokeFont_c(const std::string& fontName, std::istream& file) : Font_c(fontName, true) {
        // The classic locale makes "0.5" read the same where the program's locale has a decimal
        // comma.
        file.imbue(std::locale::classic());
        for (Glyph_s glyph; file >> glyph.advance; glyph = {}) {
            for (int command; file >> command && command != -1;) {
                Point_s p;
                if (!(file >> p.x >> p.y)) break;
                // A move starts a new contour, and so does a first point, even one marked as
                // drawn. "0.8 0 0 0 1 0 1 -1" gives an advance of 0.8 and one line from (0,0) to
                // (0,1).
                if (command != 1 || glyph.contours.empty()) glyph.contours.emplace_back();
                glyph.contours.back().push_back(p);
            }
            read.push_back(std::move(glyph));
        }
    }

private:
    Glyph_s Load(char32_t c) override {
        // A block without an advance counts as a missing letter and is borrowed, except for
        // control characters, which stay as they were read.
        if (c < read.size() && (read[c].advance > 0 || c < ' ')) return read[c];
        Glyph_s borrowed = FontAt(FindSystemFont(defaultFamily)).Glyph(c);
        // Works on a copy, so the other font's own glyph remains filled. Here its outline is drawn
        // as lines, to go with the strokes.
        borrowed.filled = false;
        return borrowed;
    }

    std::vector<Glyph_s> read;
};

// The outline of a character as closed contours. Its curves are split finely enough for letters as high as a sheet's title.
class Outline_c {
public:
    Outline_c(const FT_Outline& outline, double unitsOfCapital) : unit(unitsOfCapital) {
        FT_Outline_Funcs calls{};
        // FreeType calls these for each piece of the outline, with this object as the last
        // argument; returning 0 lets it go on. The captureless lambdas turn into the plain
        // function pointers it expects.
        calls.move_to = [](const FT_Vector* p, void* self) { return static_cast<Outline_c*>(self)->moveTo(p); };
        calls.line_to = [](const FT_Vector* p, void* self) { return static_cast<Outline_c*>(self)->curveTo({p}); };
        calls.conic_to = [](const FT_Vector* a, const FT_Vector* p, void* self) { return static_cast<Outline_c*>(self)->curveTo({a, p}); };
        calls.cubic_to = [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* p, void* self) {
            return static_cast<Outline_c*>(self)->curveTo({a, b, p});
        };
        FT_Outline copy = outline;
        FT_Outline_Decompose(&copy, &calls, this);
        // Contours are not empty, as moveTo creates them with a point. FreeType may leave the last
        // side to be understood, so the first point is repeated where needed.
        for (auto& contour : contours)
            if (contour.front() != contour.back()) contour.push_back(contour.front());
    }
    std::vector<std::vector<Point_s>> contours;

private:
    Point_s point(const FT_Vector* p) const { return {p->x / unit, p->y / unit}; }
    int moveTo(const FT_Vector* p) {
        contours.push_back({point(p)});
        return 0;
    }
    int curveTo(std::initializer_list<const FT_Vector*> controls) {
        // A piece starts where the last one ended, so a moveTo must have come before. The controls
        // end with the piece's end point.
        std::vector<Point_s> points{contours.back().back()};
        for (const FT_Vector* p : controls) points.push_back(point(p));
        const int pieces = points.size() == 2 ? 1 : 6;
        // Each round replaces neighbours by the point at t between them until one is left. For
        // (0,0), (1,2), (2,0) at t = 0.5 the first round gives (0.5,1) and (1.5,1), the second
        // (1,1). The last t is 1, so the end point is met exactly.
        for (int i = 1; i <= pieces; ++i) {  // de Casteljau
            std::vector<Point_s> p = points;
            const double t = double(i) / pieces;
            for (size_t left = p.size() - 1; left > 0; --left)
                for (size_t k = 0; k < left; ++k) p[k] = p[k] * (1 - t) + p[k + 1] * t;
            contours.back().push_back(p[0]);
        }
        return 0;
    }
    double unit;
};

class SystemFont_c;
SystemFont_c* fontWith(char32_t c, const std::string& like);  // null: no font of the machine has the letter

// Owns the face it is given and releases it at the end. Glyphs are loaded unscaled, in font units,
// and divided by the height of the capital H.
class SystemFont_c : public Font_c {
public:
    // Of the families that a file belongs to, the face names the widest: `family` is the one that was asked for, if it is among them.
    SystemFont_c(const std::string& fontName, FT_Face opened, const std::string& family = {}) : Font_c(fontName, false), face(opened) {
        found = {family.empty() && face->family_name ? face->family_name : family, bool(face->style_flags & FT_STYLE_FLAG_BOLD),
                 bool(face->style_flags & FT_STYLE_FLAG_ITALIC)};
        // A guess that holds when the font has no usable H. With one of 1466 units in an em of
        // 2048, unit is 1466 and capitals about 0.716.
        unit = face->units_per_EM * 0.7;
        if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) == 0 && face->glyph->outline.n_points > 0) {
            FT_BBox box;
            FT_Outline_Get_CBox(&face->glyph->outline, &box);
            if (box.yMax > 0) unit = double(box.yMax);
        }
        capitals = unit / face->units_per_EM;
    }
    ~SystemFont_c() override { FT_Done_Face(face); }

    bool Has(char32_t c) const { return FT_Get_Char_Index(face, c) != 0; }

private:
    Glyph_s Load(char32_t c) override {
        Glyph_s glyph;
        // The other font is returned only if it has the letter, so its own Load does not search
        // further. Its glyph is already in heights of its own capitals and needs no scaling. When
        // no font has the letter, the code goes on with this face, which yields its glyph for
        // missing characters.
        if (SystemFont_c* const other = Has(c) ? nullptr : fontWith(c, Name())) {
            glyph = other->Glyph(c);
            glyph.borrowed = true;
            return glyph;
        }
        glyph.filled = true;
        // A glyph that cannot be loaded has no contours and no advance.
        if (FT_Load_Char(face, c, FT_LOAD_NO_SCALE) != 0) return glyph;
        glyph.advance = face->glyph->metrics.horiAdvance / unit;
        glyph.contours = Outline_c(face->glyph->outline, unit).contours;
        return glyph;
    }

    FT_Face face;
    double unit;  // font units of a capital letter
};

struct Wanted_s {  // "Arial Bold" and the like
    std::string family;
    bool bold = false, italic = false;
    explicit Wanted_s(std::string name) {
        // Repeats until nothing is cut, so the order of the endings does not matter: "Arial Bold
        // Italic" loses " Italic", then " Bold", and leaves "Arial" with both flags. A name that
        // is nothing but an ending is kept as the family.
        for (bool cut = true; cut;) {
            cut = false;
            for (const auto& [ending, flag] : {std::pair{std::string_view(" Bold"), &bold}, {std::string_view(" Italic"), &italic}})
                if (name.size() > ending.size() && name.ends_with(ending)) {
                    name.resize(name.size() - ending.size());
                    *flag = cut = true;
                }
        }
        family = std::move(name);
    }
};

struct Destroy_s {
    void operator()(FcPattern* p) const { FcPatternDestroy(p); }
    void operator()(FcFontSet* p) const { FcFontSetDestroy(p); }
    void operator()(FcObjectSet* p) const { FcObjectSetDestroy(p); }
};
using Pattern_t = std::unique_ptr<FcPattern, Destroy_s>;

// Builds the request for a font, not the font itself. The machine's rules come first and the
// defaults fill what is still open; fontconfig expects both before a match.
Pattern_t substituted(const Wanted_s& wanted) {
    Pattern_t pattern(FcPatternCreate());
    FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(wanted.family.c_str()));
    FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
    if (wanted.bold) FcPatternAddInteger(pattern.get(), FC_WEIGHT, FC_WEIGHT_BOLD);
    if (wanted.italic) FcPatternAddInteger(pattern.get(), FC_SLANT, FC_SLANT_ITALIC);
    FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    return pattern;
}

// Read once, at the first call: families installed while the program runs are not noticed. The
// strings are copied, since fontconfig's belong to the set that is released here.
const std::set<std::string>& installedFamilies() {
    static const std::set<std::string> families = [] {
        std::set<std::string> found;
        const Pattern_t all(FcPatternCreate());
        const std::unique_ptr<FcObjectSet, Destroy_s> asked(FcObjectSetBuild(FC_FAMILY, nullptr));
        const std::unique_ptr<FcFontSet, Destroy_s> set(FcFontList(nullptr, all.get(), asked.get()));
        for (int i = 0; set && i < set->nfont; ++i)
            for (int n = 0; true; ++n) {  // "DejaVu Sans Condensed" comes second to "DejaVu Sans"
                FcChar8* family;
                if (FcPatternGetString(set->fonts[i], FC_FAMILY, n, &family) != FcResultMatch) break;
                found.insert(reinterpret_cast<const char*>(family));
            }
        return found;
    }();
    return families;
}

bool isInstalled(const std::string& family) {
    return std::ranges::any_of(installedFamilies(),
                               [wanted = tools::AsciiLower(family)](const std::string& f) { return tools::AsciiLower(f) == wanted; });
}

// Does the machine have the family, or one that its settings bind to it as equal in measures?
bool hasFamily(const Wanted_s& wanted) {
    if (wanted.family.empty()) return false;
    if (isInstalled(wanted.family)) return true;
    const Pattern_t pattern = substituted(wanted);
    FcValue value;
    FcValueBinding binding;
    // Substitution also adds families that are mere fallbacks, bound weakly. Counting those would
    // make nearly any name seem present, so only firmer bindings to an installed family count.
    for (int i = 0; FcPatternGetWithBinding(pattern.get(), FC_FAMILY, i, &value, &binding) == FcResultMatch; ++i)
        if (binding != FcValueBindingWeak && isInstalled(reinterpret_cast<const char*>(value.u.s))) return true;
    return false;
}

using FontFile_t = std::pair<std::string, int>;  // and the number of the font in it

// Fontconfig answers with the nearest font, not necessarily the one asked for; hasFamily has to be
// asked about that. An empty file name means no match, and openFace refuses it. The name is copied
// before the pattern that owns it goes.
FontFile_t bestFile(const Pattern_t& wanted) {
    FcResult result;
    const Pattern_t found(FcFontMatch(nullptr, wanted.get(), &result));
    FcChar8* file = nullptr;
    int index = 0;
    if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &file) != FcResultMatch) return {};
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
    return {reinterpret_cast<const char*>(file), index};
}

// The FreeType library is made once and kept, as faces depend on it. The caller owns the face;
// null means it could not be opened.
FT_Face openFace(const FontFile_t& file) {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    FT_Face face = nullptr;
    return !file.first.empty() && FT_New_Face(library, file.first.c_str(), file.second, &face) == 0 ? face : nullptr;
}

SystemFont_c* fontWith(char32_t c, const std::string& like) {
    // Kept by file, apart from the numbered fonts, so many letters and names share one face. A
    // file that cannot be opened leaves an empty entry and is not tried again.
    static std::map<FontFile_t, std::unique_ptr<SystemFont_c>> others;
    const Pattern_t pattern = substituted(Wanted_s(like));
    FcCharSet* const letters = FcCharSetCreate();
    FcCharSetAddChar(letters, c);
    FcPatternAddCharSet(pattern.get(), FC_CHARSET, letters);
    // The pattern holds its own reference to the set, so this one can be given up.
    FcCharSetDestroy(letters);
    const FontFile_t file = bestFile(pattern);
    const auto [place, isNew] = others.try_emplace(file);
    if (const FT_Face face = isNew ? openFace(file) : nullptr) place->second = std::make_unique<SystemFont_c>(like, face);
    // The match only prefers fonts with the letter, so the one found still has to be asked.
    return place->second && place->second->Has(c) ? place->second.get() : nullptr;
}

class NoFont_c : public Font_c {  // for a machine without any
public:
    explicit NoFont_c(const std::string& fontName) : Font_c(fontName, false) {}

private:
    // Letters take up room but show nothing: ten of them make a text 7 wide.
    Glyph_s Load(char32_t) override { return {0.7, true, {}, 0, 0}; }
};

std::string strokeFile(const std::string& name) {
    const std::string file = (name == "romsim8" ? "romsim" : name) + ".glfon";
    return os::FindPath(os::GetEnv("GRK_FONTPATH") + "/" + file).value_or("");
}

}  // namespace

// The reference stays valid as more glyphs are added, since a map does not move its entries. Low
// and high start from 0, so they include the base line even for a letter floating above it.
const Glyph_s& Font_c::Glyph(char32_t c) {
    const auto [place, added] = glyphs.try_emplace(c);
    if (added) {
        place->second = Load(c);
        for (const auto& contour : place->second.contours)
            for (const Point_s p : contour) {
                place->second.low = std::min(place->second.low, p.y);
                place->second.high = std::max(place->second.high, p.y);
            }
    }
    return place->second;
}

bool IsStrokeFont(std::string_view name) { return std::ranges::find(strokeFonts, name) != strokeFonts.end(); }

// Only success is remembered: a file that could not be read is looked for again at the next call.
int FindStrokeFont(const std::string& name) {
    if (const auto known = numbers(true).find(name); known != numbers(true).end()) return known->second;
    if (!IsStrokeFont(name)) return -1;
    std::ifstream file(strokeFile(name));
    return file ? remember(name, std::make_unique<StrokeFont_c>(name, file)) : -1;
}

int FindSystemFont(const std::string& name) {
    if (const auto known = numbers(false).find(name); known != numbers(false).end()) return known->second;
    const Wanted_s wanted(name);
    // An unknown family is entered under its own name with the default font's number, so the
    // search is not repeated and the font's Name() differs from the one asked for. Excluding the
    // default name keeps the call from repeating itself without end.
    if (!hasFamily(wanted) && name != defaultFamily) return numbers(false)[name] = FindSystemFont(defaultFamily);
    if (const FT_Face face = openFace(bestFile(substituted(wanted))))
        return remember(name, std::make_unique<SystemFont_c>(name, face, isInstalled(wanted.family) ? wanted.family : std::string()));
    // Even without a usable file there is a number, so callers need not check for -1 as they do
    // with stroke fonts.
    return remember(name, std::make_unique<NoFont_c>(name));
}

// The number must be one that the two searches returned, and not -1; it is not checked.
Font_c& FontAt(int number) { return *fonts()[number]; }

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    for (size_t i = 0; i < text.size(); ++i) {
        const unsigned char first = text[i];
        // The first byte tells how many follow. The bytes C3 A9 have one: 0x03 moved up by 6 bits
        // and joined with 0x29 gives 0xE9.
        const size_t more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
        const auto follows = [&](size_t k) { return i + k < text.size() && (text[i + k] & 0xc0) == 0x80; };
        char32_t c = first;
        // All following bytes are checked before the index moves. If one is missing, the first
        // byte alone becomes a character and reading resumes right after it, so nothing is
        // skipped.
        if (more && follows(1) && (more < 2 || follows(2)) && (more < 3 || follows(3))) {
            c = first & (0x3f >> more);
            for (size_t k = 0; k < more; ++k) c = c << 6 | (text[++i] & 0x3f);
        }
        characters.push_back(c);
    }
    return characters;
}

// Plain sum of the advances, without kerning, as Exploder_c::Text moves its pen; the two must
// agree or boxes will not fit the letters.
double TextLength(Font_c& font, std::string_view text) {
    double length = 0;
    for (const char32_t c : Characters(text)) length += font.Glyph(c).advance;
    return length;
}

Box_s TextBox(Font_c& font, std::string_view text) {
    // The width is that of the advances, even where a letter leans out sideways. An empty text has
    // a box of no width and height 1.
    Box_s box{0, 0, TextLength(font, text), 1};
    for (const char32_t c : Characters(text)) {
        const Glyph_s& glyph = font.Glyph(c);
        box.y0 = std::min(box.y0, glyph.low);
        box.y1 = std::max(box.y1, glyph.high);
    }
    return box;
}

// Tells whether a name can be used without loading it. A stroke font counts by its name alone,
// even if its file is absent.
bool IsFont(const std::string& name) { return IsStrokeFont(name) || hasFamily(Wanted_s(name)); }

}  // namespace lineara

/*
 * Draws text as rows of textured rectangles and hands out numbers for fonts and texts. A font
 * makes a letter's texture and material when a text first needs it and keeps them for later texts.
 * A text holds its letters with their symbols and points to its font in the map, so
 * glTextDeleteFont must remove the texts of a font before the font goes. The numbers start at 1
 * and aren't used again, which leaves 0 free for failure.
 */
#include "view/containers/bitmap_fonts.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "geometry/vector_math.h"
#include "os/font.h"
#include "os/text.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_symbols.h"

// Each letter of a font is drawn once, into a texture. A text is a row of symbols, all placed at its point.

namespace {

// `unknown` is the answer to a number that stands for no font or text. longestText counts
// characters after decoding, not bytes.
constexpr int unknown = -2, pixelsPerInch = 96, largestSize = 500;
constexpr size_t longestText = 1024;

// `side` is a power of two, so the letter usually fills only part of the texture.
struct Glyph_s {
    int width = 0;  // 0: it can't be drawn
    int side = 0;   // of its texture, where it stands at the bottom left
    int material = 0;
};

struct Font_s {
    os::Font_c face;
    int kit, layer, textures, height;
    dzxColour_s ink, background;
    bool switchD, switchA = false;
    std::unordered_map<char32_t, Glyph_s> glyphs{};
};

// The pointer to the font stays good while fonts are added, because an unordered_map doesn't move
// its elements. A symbol of 0 means that the letter isn't drawn. The extents are relative to
// `position`, so moving the text leaves them valid.
struct Text_s {
    struct Letter_s {
        char32_t code;
        int symbol = 0, instance = 0;
    };
    Font_s* font;
    DxPoint_s position;
    glTextExtents_t extents{};
    std::vector<Letter_s> letters{};
};

std::unordered_map<int, Font_s> fonts;
std::unordered_map<int, Text_s> texts;
int lastFont = 0, lastText = 0;

Text_s* findText(int text) {
    const auto found = texts.find(text);
    return found == texts.end() ? nullptr : &found->second;
}

// Gives four bytes a pixel, blended from background to ink by the grey value. Pixels outside the
// letter stay 0 in all channels. Should the rendered picture differ in size from the glyph, only
// the common part is copied.
std::vector<unsigned char> texelsOf(const Font_s& font, char32_t code, const Glyph_s& glyph) {
    const os::Gray_s gray = font.face.Render(code, glyph.width, font.height);
    std::vector<unsigned char> texels(size_t(4) * glyph.side * glyph.side);
    for (int y = 0; y < std::min(gray.height, font.height); ++y)
        for (int x = 0; x < std::min(gray.width, glyph.width); ++x) {
            const double ink = gray.pixels[y * gray.width + x] / 255.0;
            // The letter takes the last rows: with side 32 and height 20, its row 0 goes to row 12
            // and its row 19 to row 31.
            unsigned char* texel = &texels[4 * ((glyph.side - font.height + y) * glyph.side + x)];
            for (const auto channel : {&dzxColour_s::red, &dzxColour_s::green, &dzxColour_s::blue, &dzxColour_s::alpha}) {
                // The limits keep the conversion within a byte: 254.6 gives 255, 200.7 gives 200,
                // and anything negative gives 0. NaN fails both comparisons and gives 0 too, where
                // a plain cast would be undefined.
                const double value = 255 * std::lerp<double>(font.background.*channel, font.ink.*channel, ink);
                *texel++ = value >= 254.5 ? 255 : value >= 0.5 ? static_cast<unsigned char>(value) : 0;
            }
        }
    return texels;
}

// Each failure returns an empty glyph, whose width of 0 makes draw pass over the letter. A letter
// wider than eight line heights counts as a failure.
Glyph_s makeGlyph(const Font_s& font, char32_t code) {
    Glyph_s glyph{dzx_roundtoint(font.face.Advance(code))};
    if (glyph.width <= 0 || glyph.width > 8 * font.height) return {};
    // Width 11 and height 20 give 32.
    glyph.side = std::bit_ceil<unsigned>(std::max({glyph.width, font.height, 2}));

    const int kit = font.kit, layer = font.layer;
    int texture = 0;
    if (dzx_resourcecreatetexture(kit, font.textures, 3, glyph.side, glyph.side, texelsOf(font, code, glyph).data(), &texture)) return {};
    dzx_resourcesetmode(kit, font.textures, texture, 1);
    if (dzx_symbollibrarycreatematerial(kit, layer, &glyph.material)) return {};
    dzx_symbolmaterialsetswitchd(kit, layer, glyph.material, font.switchD);
    dzx_symbolmaterialsetswitchb(kit, layer, glyph.material, false);
    dzx_symbolmaterialsetswitchc(kit, layer, glyph.material, false);
    dzx_symbolmaterialsettexture(kit, layer, glyph.material, texture);
    dzx_symbolmaterialsetcolour(kit, layer, glyph.material, {1, 1, 1, 1});
    dzx_symbolmaterialsetswitcha(kit, layer, glyph.material, font.switchA);
    return glyph;
}

// The empty glyph is entered before it is made, so a letter that fails stays there with width 0
// and isn't tried again. The reference remains valid when more letters are added.
const Glyph_s& glyphOf(Font_s& font, char32_t code) {
    const auto [place, isNew] = font.glyphs.try_emplace(code);
    if (isNew) place->second = makeGlyph(font, code);
    return place->second;
}

// Setting the numbers to 0 makes a second call harmless and lets draw start afresh. Textures and
// materials belong to the font and stay.
void erase(Text_s& text) {
    for (Text_s::Letter_s& letter : text.letters) {
        if (letter.symbol) dzx_symbollibrarydeletesymbol(text.font->kit, text.font->layer, letter.symbol);  // with its instance
        letter.symbol = letter.instance = 0;
    }
}

bool draw(Text_s& text, double dx, double dy) {
    Font_s& font = *text.font;
    // Starts as an empty box at the offset; its right edge then serves as the pen. A letter that
    // can't be drawn is skipped without moving it.
    text.extents = {dx, dy, dx, dy};
    for (Text_s::Letter_s& letter : text.letters) {
        const Glyph_s& glyph = glyphOf(font, letter.code);
        if (!glyph.width) continue;
        const double left = text.extents.x1, right = left + glyph.width, top = dy + font.height;
        // Width 11, height 20 and side 32 give u = 0.34375 and v = 0.375: the letter lies between
        // 0 and u, and between v at its top and 1 at its bottom.
        const double u = double(glyph.width) / glyph.side, v = double(glyph.side - font.height) / glyph.side;
        const double triangles[] = {left, dy, 0, 1, right, dy, u, 1, right, top, u, v, left, dy, 0, 1, right, top, u, v, left, top, 0, v};
        // The chain stops at the first step that fails. The symbol's number is already in the
        // letter by then, so erase also removes the unfinished one, along with the letters before
        // it.
        if (dzx_symbollibrarycreatesymbol(font.kit, font.layer, &letter.symbol) ||
            dzx_symbolsetmaterial(font.kit, font.layer, letter.symbol, glyph.material) ||
            dzx_symboladdtexturedtriangles(font.kit, font.layer, letter.symbol, 2, triangles) ||
            dzx_symbollibrarycreateinstance(font.kit, font.layer, letter.symbol, &letter.instance) ||
            dzx_symbolinstancesetposition(font.kit, font.layer, letter.instance, text.position)) {
            erase(text);
            return false;
        }
        text.extents.x1 = right;
        text.extents.y1 = top;
    }
    return true;
}

}  // namespace

// ---- Fonts

int glTextCreateFont(int glWorld, int layer, int size, dzxColour_s text, dzxColour_s background, const std::string& face, int characterSet,
                     bool switchD) {
    // A result of 0 means that there is no font.
    if (size < 1 || size > largestSize) return 0;
    const int charset = characterSet == 1 ? 0 : characterSet == 2 ? 128 : characterSet == 3 ? 136 : 1;
    // Points become pixels, and adding 36, half of 72, rounds to the nearest: size 11 gives 1092 /
    // 72 = 15, where 14.67 was exact.
    auto opened = os::Font_c::Open({.face = face, .height = -((size * pixelsPerInch + 36) / 72), .charset = charset});
    if (!opened) return 0;
    const int height = dzx_roundtoint(opened->Metrics().lineHeight);
    int textures = 0;
    // The resource manager is created last, so that a font refused for its height leaves none
    // behind.
    if (height < 1 || height > 4 * largestSize || dzx_createresourcemanager(glWorld, 1, &textures)) return 0;
    fonts.emplace(++lastFont, Font_s{std::move(*opened), glWorld, layer, textures, height, text, background, switchD});
    return lastFont;
}

// The switch is read when a letter's material is made. Letters that the font has already made keep
// the former setting.
int glTextSetFontSwitch(int font, bool on) {
    if (!fonts.contains(font)) return unknown;
    fonts.at(font).switchA = on;
    return 0;
}

int glTextDeleteFont(int font) {
    // Taking the entry out of the map doesn't move the font, so the texts' pointers can still be
    // compared with it, and erase can still use it. The resource manager goes only after the
    // symbols that show its textures.
    const auto gone = fonts.extract(font);
    if (!gone) return unknown;
    for (auto text = texts.begin(); text != texts.end();) {
        if (text->second.font != &gone.mapped()) {
            ++text;
            continue;
        }
        erase(text->second);
        text = texts.erase(text);
    }
    dzx_deleteresourcemanager(gone.mapped().kit, gone.mapped().textures);
    return 0;
}

// ---- Texts

int glTextCreate(int font, const std::string& text, DxPoint_s at, double dx, double dy) {
    // An infinite or NaN offset makes the sum not finite, also when plus and minus infinity meet,
    // as that gives NaN.
    if (!fonts.contains(font) || !std::isfinite(geometry::Length(at) + dx + dy)) return 0;
    Text_s made{&fonts.at(font), at};
    for (const char32_t code : os::ToUtf32(text).substr(0, longestText)) made.letters.push_back({code});
    // Drawn before it is entered, so a failure uses up no number and leaves no text behind.
    if (!draw(made, dx, dy)) return 0;
    texts.emplace(++lastText, std::move(made));
    return lastText;
}

int glTextDelete(int text) {
    const auto gone = texts.extract(text);
    if (!gone) return unknown;
    erase(gone.mapped());
    return 0;
}

int glTextMove(int text, DxPoint_s to) {
    Text_s* found = findText(text);
    if (!found) return unknown;
    // Written with `!` so that a NaN distance also counts as no move and never reaches the stored
    // position.
    if (!(geometry::Distance(to, found->position) >= 1e-5)) return 0;
    found->position = to;
    for (const Text_s::Letter_s& letter : found->letters)
        if (letter.instance) dzx_symbolinstancesetposition(found->font->kit, found->font->layer, letter.instance, to);
    return 0;
}

// The offset is part of the triangles, so the symbols must be built anew; the position is kept.
// After -3 the text still exists, but with no letters drawn, and another call can draw it again.
int glTextSetOffset(int text, double dx, double dy) {
    Text_s* found = findText(text);
    if (!found) return unknown;
    erase(*found);
    return draw(*found, dx, dy) ? 0 : -3;
}

int glTextGetExtents(int text, glTextExtents_t& extents) {
    const Text_s* found = findText(text);
    if (!found) return unknown;
    extents = found->extents;
    return 0;
}

// Letters that couldn't be drawn are counted too.
int glTextCountCharacters(int text) {
    const Text_s* found = findText(text);
    return found ? static_cast<int>(found->letters.size()) : 0;
}

int glTextGetInstance(int text, int character) {
    const Text_s* found = findText(text);
    // A negative index becomes a huge size_t and so gives -1, as one past the end does. 0 stands
    // for an unknown text and for a letter that isn't drawn.
    return !found ? 0 : size_t(character) < found->letters.size() ? found->letters[character].instance : -1;
}

/*
 * Holds the settings for three kinds of text and turns each text call into one Draw. Stroke and
 * system texts have one look each, which the setters change for the texts that follow; attribute
 * texts take family and pixel size from the current one of 256 slots. A slot is filled by way of
 * descriptors: a font is described, wrapped in a library and copied into the slot.
 */
#include "lineara/text.h"

#include <array>
#include <cstdlib>

#include "lineara/drawing.h"
#include "lineara/fonts.h"

using namespace lineara;

struct dxafont_s {
    std::string family;
    int pixels;
};

struct dxaglib_s {
    dxafont_s font;
};

namespace {

// Stroke texts stay in this state until dxg_settext succeeds, and dxg_text answers 1 till then;
// system texts choose Arial at first use.
constexpr int unset = -1;
constexpr int defaultPixels = 9;

struct TextLook_s {
    int font = unset;
    double height = 1, stretch = 1, slant = 0;  // stretch: width by height
    int colour = 0;                             // 0: the pen's
    int lineWidth = 1;
};
TextLook_s strokeText, systemText;

struct Slot_s {
    std::string family;  // empty: the default font
    int pixels = defaultPixels;
};
std::array<Slot_s, 256>& slots() {
    static std::array<Slot_s, 256> all;
    return all;
}

int currentSlot = 0;

void setSize(TextLook_s& look, double width, double height) {
    // Height 0 stands for an unusable one; draw() then draws nothing and length() gives 0.
    look.height = IsUsable(height) ? std::abs(height) : 0;
    // Width 3 and height 4 give 0.75. Width 0 gives 1, the font's own proportions; signs are
    // dropped.
    look.stretch = IsUsable(width) && width != 0 && look.height > 0 ? std::abs(width) / look.height : 1;
}

double length(TextLook_s& look, const char* text) {
    return text && look.font != unset ? TextLength(FontAt(look.font), text) * look.height * look.stretch : 0;
}

int draw(Kind_e kind, const TextLook_s& look, double x, double y, double angle, const char* text) {
    if (look.font == unset) return 1;
    // Nothing to draw counts as success, unlike a missing font.
    if (!text || !*text || look.height == 0) return 0;
    // A copy, so the changes for this text do not stay in the pen.
    Look_s pen = Pen().look;
    if (look.colour > 0) pen.colour = look.colour;
    if (kind == Kind_e::StrokeText) pen.width = std::max(look.lineWidth, 1);
    pen.type = 0;
    const Point_s scale = GroupScale();
    // Height is divided by the vertical scale, so the stretch has to make up for a differing
    // horizontal one. Height 10 and stretch 1 at scales 2 and 5 become height 2 and stretch 2.5: a
    // width of 5, which is 10 / 2.
    const std::vector<Point_s> points{
        {x, y}, {angle, look.height / scale.y}, {look.stretch * scale.y / scale.x, look.slant}, {double(look.font), 0}};
    return Draw(kind, pen, points, 1, text);
}

// Has to run before systemText is drawn or measured, so that both use the same font from the first
// call on.
void useSystemFont() {
    if (systemText.font == unset) systemText.font = FindSystemFont("Arial");
}

}  // namespace

int dxg_settext(const char* font, int colour, int lineWidth, int, double width, double height, double slant) {
    const int found = font ? FindStrokeFont(font) : -1;
    // An unknown font returns before anything is set, so the former look stays whole.
    if (found < 0) return -1;
    strokeText.font = found;
    strokeText.colour = colour;
    strokeText.lineWidth = lineWidth;
    strokeText.slant = IsUsable(slant) ? slant : 0;
    setSize(strokeText, width, height);
    return 0;
}

int dxg_text(double x, double y, double angle, const char* text) { return draw(Kind_e::StrokeText, strokeText, x, y, angle, text); }
double dxg_gettextlength(const char* text) { return length(strokeText, text); }

int dxr_settext(const char* font, double width, double height, int colour, int) {
    dxr_settext_font(font);
    dxr_settext_size(width, height);
    return dxr_settext_color(colour, 0);
}

int dxr_settext_font(const char* font) {
    systemText.font = FindSystemFont(font ? font : "");
    return 0;
}

int dxr_settext_size(double width, double height) {
    setSize(systemText, width, height);
    return 0;
}

int dxr_settext_color(int colour, int) {
    systemText.colour = colour;
    return 0;
}

int dxr_text(double x, double y, double angle, const char* text) {
    useSystemFont();
    return draw(Kind_e::SystemText, systemText, x, y, angle, text);
}

double dxr_gettextlength(const char* text) {
    useSystemFont();
    return length(systemText, text);
}

int ziv_a_settext(int slot, int, int) {
    if (slot < 0 || slot >= int(slots().size())) return 1;
    currentSlot = slot;
    return 0;
}

int dxa_text(double x, double y, double angle, const char* text) {
    if (!text || !*text) return 0;
    // The pixel size goes on without division by the group's scale, unlike the heights in draw().
    const Slot_s& slot = slots()[currentSlot];
    Look_s pen = Pen().look;
    pen.type = 0;
    return Draw(Kind_e::AttributeText, pen, {{x, y}, {angle, double(slot.pixels)}, {double(FindSystemFont(slot.family)), 0}}, 1, text);
}

dxafont_s* dxa_createdescriptor() { return new dxafont_s{"", defaultPixels}; }
int dxa_setdefaults(dxafont_s* font) {
    if (!font) return 1;
    *font = {"", defaultPixels};
    return 0;
}
int dxa_setfontfamily(dxafont_s* font, const char* family) {
    if (!font || !family) return 1;
    font->family = family;
    return 0;
}

int dxa_setsize_pixel(dxafont_s* font, int pixels) {
    // A size outside 1 to 1000 is refused and the former one stays.
    if (!font || pixels < 1 || pixels > 1000) return 1;
    font->pixels = pixels;
    return 0;
}

// Answers with one font, a copy of the wanted one, so the caller has both to delete. The outputs
// are set before the first check and hold 0 and null after a failure; both pointers must be valid.
// The array comes from malloc and the font from new, hence the two ways of giving them back.
int dxa_queryafonts(dxafont_s* wanted, int* count, dxafont_s*** found) {
    *count = 0;
    *found = nullptr;
    if (!wanted) return 1;
    *found = static_cast<dxafont_s**>(std::malloc(sizeof(dxafont_s*)));  // fontconfig always knows the best one
    if (!*found) return 1;
    (*found)[0] = new dxafont_s(*wanted);
    *count = 1;
    return 0;
}

// The library holds its own copy, so the font may be deleted right after.
dxaglib_s* dxa_createglibdescriptor(dxafont_s* font) { return font ? new dxaglib_s{*font} : nullptr; }

int dxa_loadfont(int slot, dxaglib_s* library) {
    if (!library || slot < 0 || slot >= int(slots().size())) return 1;
    // Copied again: the library may go once it is loaded. A slot in use changes for the texts
    // drawn from now on.
    slots()[slot] = {library->font.family, library->font.pixels};
    return 0;
}

// Null is accepted, as delete ignores it.
int dxa_deleteglibdescriptor(dxaglib_s* library) {
    delete library;
    return 0;
}

int dxa_deletedescriptor(dxafont_s* font) {
    delete font;
    return 0;
}

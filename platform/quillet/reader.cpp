/*
 * Plays a drawing back through plain functions that the caller has set beforehand. Read loads the
 * whole file, measures it in a first pass and only then calls anybody, so a drawing that is too
 * large is refused before the first callback. In the second pass each entity arrives as a list of
 * simple shapes, and show hands each to the function for its kind. Texts become strokes of a font
 * file and take the same way as polylines. The functions stay set from one reading to the next;
 * the fonts are kept for one reading only.
 */
#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>
#include <vector>

#include "geometry/vector_math.h"
#include "intakor/dxf.h"
#include "os/path.h"
#include "os/text.h"
#include "quillet/interface.h"

namespace {

using Intakor::DxfShape_s;

// Strokes of a font file: block n is character n, its advance, then "command x y" (1 draws a line from the point before), and -1.
struct Glyph_s {
    double advance = 0;
    std::vector<std::vector<Vector_c>> lines;
};

// A file that can't be opened gives no glyphs, which glyphsOf takes as a reason to use the plain
// font.
std::vector<Glyph_s> readFont(const std::string& path) {
    std::vector<Glyph_s> glyphs;
    std::ifstream file(path);
    // The position in the list is the character's number, so a character without strokes still
    // needs its block. The text 5 0 0 0 1 4 0 -1 is one glyph that advances by 5 and has a line
    // from 0,0 to 4,0.
    for (Glyph_s glyph; file >> glyph.advance; glyph = {}) {
        for (int command; file >> command && command != -1;) {
            Vector_c p;
            if (!(file >> p.x >> p.y)) break;
            // Any command but 1 lifts the pen and starts a new stroke; so does a 1 with no stroke
            // before it.
            if (command != 1 || glyph.lines.empty()) glyph.lines.emplace_back();
            glyph.lines.back().push_back(p);
        }
        glyphs.push_back(std::move(glyph));
    }
    return glyphs;
}

// Blocks in blocks: a few lines of text may stand for millions in the drawing.
bool drawsTooMuch(const Intakor::DxfFile_c& file) {
    constexpr size_t mostPoints = 6'000'000, pointsOfLetter = 8;
    size_t points = 0;
    // The counting function answers false once the sum passes the limit, and that comes out as
    // true here. A letter counts as 8 points, a guess that saves loading fonts: 100 letters make
    // 800.
    return !file.ForEach([&points](const Intakor::DxfEntity_s&, int, const std::vector<DxfShape_s>& shapes) {
        for (const DxfShape_s& shape : shapes) points += shape.points.size() + shape.text.size() * pointsOfLetter;
        return points <= mostPoints;
    });
}

class Reader_c final : public dwgImportInterface_i {
    bool Slot0() override { return false; }
    bool Slot4() override { return false; }
    bool Slot9() override { return false; }
    bool Slot10() override { return false; }
    bool Slot11() override { return false; }
    bool Slot12() override { return false; }
    bool Slot17() override { return false; }
    bool Slot18() override { return false; }
    bool Slot19() override { return false; }
    bool Slot20() override { return false; }
    bool Slot21() override { return false; }
    bool Slot24() override { return false; }
    bool SetEntityBegin(dwgCallback_t f) override { return set(begin, f); }
    bool SetEntityEnd(dwgCallback_t f) override { return set(end, f); }
    bool SetColourIndex(dwgCallback_t f) override { return set(colourIndex, f); }
    bool SetSkip(dwgCallback_t f) override { return set(skip, f); }
    bool SetColour(dwgCallback_t f) override { return set(colour, f); }
    bool SetFont(dwgCallback_t f) override { return set(font, f); }
    bool SetFlatPolyline(dwgCallback_t f) override { return set(flatPolyline, f); }
    bool SetFace(dwgCallback_t f) override { return set(face, f); }
    bool SetSolid(dwgCallback_t f) override { return set(solid, f); }
    bool SetPolyline(dwgCallback_t f) override { return set(polyline, f); }
    bool SetPoint(dwgCallback_t f) override { return set(point, f); }
    bool SetUnit(dwgCallback_t f) override { return set(unit, f); }
    bool SetOption(int) override { return true; }
    bool IsReady() override { return true; }

    int Read(void*, const char* name, int, int, const dwgReadOptions_s* options) override {
        const std::string path = os::FindPath(name ? name : "").value_or("");
        const auto file = Intakor::DxfFile_c::Read(path);
        if (!file) return 0;
        if (drawsTooMuch(*file)) return dwgDrawsTooMuch;
        const bool isFlat = options && options->modeRead;
        fonts.clear();
        // In millimetres: a drawing in inches, 0.0254 m, reports 25.4.
        if (unit) unit(file->GetMetres() * 1000);
        bool isUnread = false;
        const auto use = [&](const Intakor::DxfEntity_s& entity, int index, const std::vector<DxfShape_s>& shapes) {
            const int type = typeOf(entity.type);
            // Passed to begin, which may change it, and then to end; nothing here goes by it.
            int changed = type;
            // Both early exits come before end, so end is called only for an entity that has
            // begun. All paths return true, so that the next entity follows.
            if (skip && skip(type)) return true;
            if (begin && !begin(type, &changed)) return true;
            // Once a callback has answered 0, the remaining ones of this entity are left out,
            // except end.
            bool goesOn = !colourIndex || colourIndex(index);
            // Group 420 holds a true colour in 24 bits, red highest: 16744448 is FF8000 and gives
            // 1, 0.502 and 0. It comes after the index, so the caller can let it take precedence.
            if (const int rgb = entity.Int(420, -1); rgb >= 0 && colour && goesOn)
                goesOn = colour((rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0);
            for (const DxfShape_s& shape : shapes) goesOn = goesOn && show(shape, isFlat);
            if (end) end(type, &changed);
            return true;
        };
        if (!file->ForEach(use, &isUnread)) return 0;
        return isUnread ? dwgReadInPart : 1;
    }

    template <class Function>
    static bool set(Function*& place, dwgCallback_t f) {
        // The pointer arrives without its type, so nothing checks that the function has the
        // parameters declared for this place.
        place = reinterpret_cast<Function*>(f);
        return true;
    }

    static int typeOf(std::string_view name) {
        if (name == "MTEXT") name = "TEXT";  // line by line
        static constexpr std::string_view names[] = {"LINE",   "LWPOLYLINE", "POLYLINE", "ARC",   "CIRCLE", "ELLIPSE",
                                                     "SPLINE", "3DFACE",     "SOLID",    "TRACE", "TEXT"};
        // The caller knows these numbers: LINE is 1, TEXT is 11, and a name that isn't listed
        // gives 12. A new name in the middle would shift all that follow.
        return int(std::ranges::find(names, name) - std::begin(names)) + 1;
    }

    // A kind for which no function is set counts as shown, so the rest of the entity still comes.
    bool show(const DxfShape_s& s, bool isFlat) {
        if (s.kind == DxfShape_s::Text) return write(s, isFlat);
        const double normal[] = {s.normal.x, s.normal.y, s.normal.z};
        // This holds only as long as Vector_c is three doubles and nothing else.
        const auto* xyz = reinterpret_cast<const double*>(s.points.data());  // n points are 3n doubles
        const int count = int(s.points.size());
        if (s.kind == DxfShape_s::Point) return !point || point(xyz);
        if (isFlat) {
            std::vector<Vector_c> closed = s.points;
            // An area becomes its outline, back to the first corner: four corners make five
            // points.
            if (s.kind != DxfShape_s::Polyline) closed.push_back(closed.front());
            return line(closed, s, true);
        }
        if (s.kind == DxfShape_s::Polyline) return count < 2 || !polyline || polyline(count, xyz, s.thickness, normal);
        if (s.kind == DxfShape_s::Face) return !face || face(count, xyz, s.edges);
        return !solid || solid(count, xyz, s.thickness, normal);
    }

    bool line(const std::vector<Vector_c>& points, const DxfShape_s& s, bool isFlat) {
        // Wrapped as a polyline and given back to show, which comes here again only when flat, so
        // the two don't call each other without end.
        if (!isFlat) return show({DxfShape_s::Polyline, points, {1, 1, 1, 1}, 0, s.normal, "", "", 0, 1, 0}, false);
        // The flat function gets no normal, so the points are turned into the drawing's system
        // here, before the height is dropped.
        const geoMatrix4x3_t axes = Intakor::DxfAxes(s.normal);
        std::vector<double> xy;  // seen from above
        for (const Vector_c& p : points) {
            const Vector_c placed = geometry::TransformPoint(axes, p);
            xy.insert(xy.end(), {placed.x, placed.y});
        }
        return points.size() < 2 || !flatPolyline || flatPolyline(int(points.size()), xy.data());
    }

    // With the strokes of the font file that the caller finds. Most drawings name fonts of other kinds: these texts get the plain one.
    const std::vector<Glyph_s>& glyphsOf(const std::string& name) {
        // The empty entry is made first, so a font that isn't found is asked for just once.
        // References into a map survive later insertions, which the call for the plain font needs.
        const auto [known, isNew] = fonts.try_emplace(name);
        char path[256] = {};
        if (isNew && !name.empty() && font(name.c_str(), path) && std::string_view(path, strnlen(path, 255)).ends_with(".glfon"))
            known->second = readFont(path);
        constexpr const char* plain = "romsim.glfon";
        // The comparison with the plain name ends the recursion. If that font can't be read
        // either, the list stays empty and the text draws nothing.
        return known->second.empty() && name != plain ? glyphsOf(plain) : known->second;
    }

    bool write(const DxfShape_s& s, bool isFlat) {
        // glyphsOf calls font without asking whether it is set, so this has to come first.
        if (!font) return true;
        const std::vector<Glyph_s>& glyphs = glyphsOf(s.font);
        double pen = 0;
        // Sine and cosine already contain the height, as strokes are measured in letter heights.
        // With height 2, angle 0 and stretch 1, the point 0.5,1 of the first letter lands 1 to the
        // right and 2 up.
        const double c = std::cos(s.angle) * s.height, sine = std::sin(s.angle) * s.height;
        for (const char16_t letter : os::ToUtf16(s.text)) {
            // A character beyond the end of the font is left out and takes no room.
            if (letter >= glyphs.size()) continue;
            for (const auto& stroke : glyphs[letter].lines) {
                std::vector<Vector_c> points;
                for (const Vector_c& p : stroke) {
                    // Stretching applies to the pen as well, so the letters' distances grow with
                    // their widths.
                    const double x = (p.x + pen) * s.stretch;
                    points.push_back({s.points[0].x + c * x - sine * p.y, s.points[0].y + sine * x + c * p.y, s.points[0].z});
                }
                if (!line(points, s, isFlat)) return false;
            }
            pen += glyphs[letter].advance;
        }
        return true;
    }

    std::map<std::string, std::vector<Glyph_s>> fonts;  // by the name in the drawing
    // The parameters have to match those noted in the interface, since set converts without a
    // check.
    void (*unit)(double) = nullptr;
    int (*begin)(int, int*) = nullptr;
    int (*end)(int, int*) = nullptr;
    int (*colourIndex)(int) = nullptr;
    bool (*skip)(int) = nullptr;
    int (*colour)(double, double, double) = nullptr;
    int (*font)(const char*, char*) = nullptr;
    int (*flatPolyline)(int, const double*) = nullptr;
    int (*face)(int, const double*, const int16_t*) = nullptr;
    int (*solid)(int, const double*, double, const double*) = nullptr;
    int (*polyline)(int, const double*, double, const double*) = nullptr;
    int (*point)(const double*) = nullptr;
};

}  // namespace

// The caller owns the reader and gives it back through deleteInterface.
extern "C" __attribute__((visibility("default"))) dwgImportInterface_i* createInterface() { return new Reader_c; }

extern "C" __attribute__((visibility("default"))) bool deleteInterface(dwgImportInterface_i* reader) {
    // The interface's destructor is protected and not virtual, so the reader has to be deleted as
    // what it is. Null is allowed and answers false.
    delete static_cast<Reader_c*>(reader);
    return reader != nullptr;
}

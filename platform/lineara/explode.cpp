/*
 * Turns drawing primitives into strips of points and closed regions, and uses the same route to
 * find the boxes of graphics. Explode sets up an Exploder_c for one record; its Primitive reads
 * the record's points according to their kind and hands the pieces to a Shapes_i, with a symbol
 * passing its own texts back through Text. Graphics_s::Add stores a record first and then, where
 * the box does not follow simply from the points, explodes it into an Extent_s. Symbol definitions
 * are shared by the whole program and known by their position, so DefineSymbol must run before a
 * record that names the symbol is added.
 */
#include "lineara/explode.h"

#include <deque>

#include "lineara/fonts.h"
#include "lineara/symbols.h"

namespace lineara {

namespace {

// A deque, because SymbolAt gives out references: growing at the end leaves them valid, which a
// vector would not.
std::deque<std::vector<SymbolRecord_s>>& definitions() {
    static std::deque<std::vector<SymbolRecord_s>> all;
    return all;
}

class Exploder_c {
public:
    // Tolerance is in units of the graphics: at 1 unit per pixel and fineness 8, arcs may leave
    // their chords by 0.125. The view is kept by reference and must outlive the exploder.
    Exploder_c(const Seen_s& s, Shapes_i& receiver) : seen(s), shapes(receiver), tolerance(s.unitsPerPixel / s.fineness) {}

    void Text(const Look_s& look, Font_c& font, const char* text, const Transform_s& place) {
        if (!seen.letters) {
            // The box is found upright at height 1 and its corners are placed afterwards, so the
            // frame turns and slants with the text. The first corner is repeated to close it.
            const Box_s b = TextBox(font, text);
            const std::vector<Point_s> frame{place({b.x0, b.y0}), place({b.x1, b.y0}), place({b.x1, b.y1}), place({b.x0, b.y1}),
                                             place({b.x0, b.y0})};
            shapes.Region(look, Region_e::TextBox, {&frame, 1});
            return;
        }
        if (shapes.Text(look, font, text, place)) return;
        // The pen runs in heights of a capital letter and is added before placing, so the advance
        // is stretched and turned along with the letters.
        double pen = 0;
        std::vector<std::vector<Point_s>> filled;  // letters do not overlap: one region for all
        for (const char32_t c : Characters(text)) {
            const Glyph_s& glyph = font.Glyph(c);
            for (const auto& contour : glyph.contours) {
                std::vector<Point_s> placed;
                placed.reserve(contour.size());
                for (const Point_s p : contour) placed.push_back(place({p.x + pen, p.y}));
                if (glyph.filled)
                    filled.push_back(std::move(placed));
                else
                    shapes.Stroke(look, placed);
            }
            pen += glyph.advance;
        }
        // Contours go out together because the region is even-odd: the inner contour of an "o"
        // stays a hole only beside its outer one.
        if (!filled.empty()) shapes.Region(look, Region_e::Letters, filled);
    }

    // A symbol is drawn in its own square and placed point by point, so that circles may become ellipses.
    void Symbol(Look_s look, const std::vector<SymbolRecord_s>& records, const Transform_s& place) {
        // The longer of the two placed axes decides how finely curves are split, as they are split
        // before placing. A symbol enlarged 20 times under a tolerance of 0.125 needs 0.00625 in
        // its own square. The lower bound avoids a division by zero for a symbol of no size.
        const double size = std::max(std::hypot(place.xx, place.yx), std::hypot(place.xy, place.yy));
        const double own = tolerance / std::max(size, 1e-12);
        const auto strip = [&](std::vector<Point_s> points) {
            for (Point_s& p : points) p = place(p);
            shapes.Strip(look, points);
        };
        Point_s pen;
        for (const SymbolRecord_s& r : records) {
            // Records with fewer than two values, such as a circle with its radius alone, have no
            // target and stay at the pen.
            const Point_s to = r.values.size() > 1 ? Point_s{r.values[0], r.values[1]} : pen;
            std::vector<Point_s> points;
            switch (r.kind) {
                case SymbolRecord_s::Move: pen = to; break;
                case SymbolRecord_s::Line:
                    strip({pen, to});
                    pen = to;
                    break;
                case SymbolRecord_s::Arc:
                    points.push_back(pen);
                    AppendArc(points, pen, to, r.values[2], own);
                    strip(std::move(points));
                    pen = to;
                    break;
                case SymbolRecord_s::Circle:
                    AppendCircle(points, pen, r.values[0], own);
                    strip(std::move(points));
                    break;
                case SymbolRecord_s::Fill:
                    // Pairs of coordinates; an odd value at the end is ignored. They are placed
                    // here, since a fill does not pass through strip.
                    for (size_t i = 0; i + 1 < r.values.size(); i += 2) points.push_back(place({r.values[i], r.values[i + 1]}));
                    // The look is this call's own copy: the fill set here stays for the symbol's
                    // later records, but does not reach the caller's look.
                    look.fillColour = look.colour;
                    look.fillStyle = 1;
                    shapes.Region(look, Region_e::Fill, {&points, 1});
                    break;
                case SymbolRecord_s::Text: {
                    // Multiplying the four factors by the text's height, and not the offset, makes
                    // the letters larger without moving them. The offset is the placed target, and
                    // the pen stays where it was.
                    const Transform_s letters{place.xx * r.values[2],
                                              place.xy * r.values[2],
                                              place.yx * r.values[2],
                                              place.yy * r.values[2],
                                              place(to).x,
                                              place(to).y};
                    const int font = FindStrokeFont("romsim");
                    Text(look, FontAt(font < 0 ? FindSystemFont("Arial") : font), r.text.c_str(), letters);
                    break;
                }
                case SymbolRecord_s::Colour:
                    // An inverted look keeps its one colour throughout the symbol.
                    if (!look.inverted) look.colour = int(r.values[0]);
                    break;
            }
        }
    }

    void Primitive(const Graphics_s& g, const Record_s& r) {
        const Look_s& look = g.looks[r.look];
        const std::span<const Point_s> p = g.PointsOf(r);
        std::vector<Point_s> points;
        switch (r.kind) {
            case Kind_e::Lines: shapes.Strip(look, p); break;
            case Kind_e::Arc:
                points.push_back(p[0]);
                AppendArc(points, p[0], p[1], p[2].x, tolerance);
                shapes.Strip(look, points);
                break;
            case Kind_e::Circle:
                AppendCircle(points, p[0], p[1].x, tolerance);
                shapes.Strip(look, points);
                break;
            case Kind_e::Point: shapes.Dot(look, p[0]); break;
            case Kind_e::Fill:
            case Kind_e::ArcFill: {
                // An ArcFill holds its corners first and then as many bulges, so 8 points mean 4
                // corners. Bulge i belongs to the side that ends at corner i. Starting from the
                // last corner makes the first side the closing one, and the contour ends where it
                // began.
                const size_t corners = r.kind == Kind_e::Fill ? p.size() : p.size() / 2;
                points.push_back(p[corners - 1]);
                for (size_t i = 0, before = corners - 1; i < corners; before = i++)
                    AppendArc(points, p[before], p[i], corners < p.size() ? p[corners + i].x : 0, tolerance);
                shapes.Region(look, Region_e::Fill, {&points, 1});
                break;
            }
            case Kind_e::StrokeText:
            case Kind_e::SystemText:
                Text(look, FontAt(int(p[3].x)), g.TextOf(r), Transform_s::Placed(p[0], p[1].y * p[2].x, p[1].y, p[1].x, p[2].y));
                break;
            case Kind_e::AttributeText: {
                Font_c& font = FontAt(int(p[2].x));
                const double millimetres = p[1].y / 96 * 25.4;  // a slot's pixels are those of a screen with 96 in an inch
                // The slot gives the height of the whole font, while glyphs are measured by their
                // capitals, hence CapitalsOfEm. 12 pixels are 3.175 mm; with capitals of 0.7 and 4
                // pixels per millimetre that makes capitals 8.89 pixels high, whatever the zoom.
                const double height = millimetres * font.CapitalsOfEm() * seen.pixelsPerMillimetre * seen.unitsPerPixel;
                Text(look, font, g.TextOf(r), Transform_s::Placed(p[0], height, height, p[1].x, 0));
                break;
            }
            case Kind_e::Symbol: {
                // A 1 here marks a symbol measured in millimetres of the screen: at 4 pixels per
                // millimetre and 0.5 units per pixel its factor is 2, and it shrinks in units as
                // one zooms in. Others are sized in units of the graphics.
                const double size = p[1].y == 1 ? seen.pixelsPerMillimetre * seen.unitsPerPixel : 1;
                Symbol(look, SymbolAt(int(p[1].x)), Transform_s::Placed(p[0], p[2].x * size, p[2].y * size, p[3].x, p[3].y));
                break;
            }
            case Kind_e::Bitmap: shapes.Bitmap(look, g.TextOf(r), p[0], p[1]); break;
        }
    }

private:
    const Seen_s& seen;
    Shapes_i& shapes;
    double tolerance;
};

// Gathers a box from whatever it receives. Strip and Region suffice, because the other calls of
// Shapes_i end in these two by default.
struct Extent_s : Shapes_i {
    Box_s box;
    void Strip(const Look_s&, std::span<const Point_s> points) override {
        for (const Point_s p : points) box.Add(p);
    }
    void Region(const Look_s& look, Region_e, std::span<const std::vector<Point_s>> contours) override {
        for (const auto& contour : contours) Strip(look, contour);
    }
};

Box_s extent(const Graphics_s& g, const Record_s& r, const Seen_s& seen) {
    Extent_s extent;
    Explode(g, r, seen, extent);
    return extent.box;
}

}  // namespace

// Both ends belong to the range. Explode does not ask this, so a caller that respects visible
// ranges has to.
bool IsInRange(const Look_s& look, const Seen_s& seen) { return look.from <= seen.range && seen.range <= look.upTo; }

void Explode(const Graphics_s& graphics, const Record_s& record, const Seen_s& seen, Shapes_i& shapes) {
    Exploder_c(seen, shapes).Primitive(graphics, record);
}

int DefineSymbol(std::vector<SymbolRecord_s> records) {
    definitions().push_back(std::move(records));
    return int(definitions().size()) - 1;
}

// The number must come from DefineSymbol; it is not checked. Definitions are not removed, so a
// number keeps its meaning.
const std::vector<SymbolRecord_s>& SymbolAt(int definition) { return definitions()[definition]; }

void Graphics_s::Add(Kind_e kind, const Look_s& look, std::span<const Point_s> added, const char* text) {
    // Only the latest look is compared: looks that alternate are stored again at each change, and
    // equal neighbours share one.
    if (looks.empty() || looks.back() != look) looks.push_back(look);
    const uint32_t lookNumber = uint32_t(looks.size()) - 1;
    // Reach is how far drawing may go beyond the box, in pixels: half the line's width and one
    // more, so 3.5 for a width of 5.
    reach = std::max(reach, look.width / 2.0 + 1);

    // A line that goes on from the last one belongs to it.
    if (kind == Kind_e::Lines && !records.empty() && records.back().kind == kind && records.back().look == lookNumber &&
        points.back() == added[0]) {
        // The shared point is left out: a-b followed by b-c becomes one record of a, b, c with its
        // count raised by 1. The points of the last record are at the end of the list, so nothing
        // has to move.
        points.insert(points.end(), added.begin() + 1, added.end());
        records.back().count += uint32_t(added.size()) - 1;
        for (const Point_s p : added) box.Add(p);
        return;
    }
    // Points and text must be stored before the switch below, as extent reads them back through
    // the record.
    Record_s record{kind, lookNumber, uint32_t(points.size()), uint32_t(added.size()), -1};
    points.insert(points.end(), added.begin(), added.end());
    if (text) {
        record.text = int32_t(texts.size());
        texts.emplace_back(text);
    }
    records.push_back(record);

    switch (kind) {
        case Kind_e::Arc: AddArc(box, added[0], added[1], added[2].x); break;
        case Kind_e::Circle:
            box.Add(added[0] - Point_s{added[1].x, added[1].x});
            box.Add(added[0] + Point_s{added[1].x, added[1].x});
            break;
        case Kind_e::ArcFill:
            for (size_t corners = added.size() / 2, i = 0, before = corners - 1; i < corners; before = i++)
                AddArc(box, added[before], added[i], added[corners + i].x);
            break;
        case Kind_e::AttributeText:
        case Kind_e::Symbol:
            if (kind == Kind_e::AttributeText || added[1].y == 1) {  // sized in pixels: only its place has a box
                // At one unit per pixel the extent comes out in pixels. Moved to the origin, its
                // farthest side goes into reach, because this size does not change with the zoom
                // while the box is in units.
                const Box_s pixels = extent(*this, record, {1, 4, 0, false}).Moved(-added[0].x, -added[0].y);
                reach = std::max({reach, -pixels.x0, -pixels.y0, pixels.x1, pixels.y1});
                box.Add(added[0]);
                break;
            }
            [[fallthrough]];
        default: {
            // Only symbols can have curves here, so their tolerance follows their scale: factors 3
            // and 4 give 5, hence 0.005 units per pixel. A fixed value would be too coarse for
            // tiny symbols and wasteful for huge ones.
            const double fine = kind == Kind_e::Symbol ? std::hypot(added[2].x, added[2].y) / 1000 : 1;
            box.Add(extent(*this, record, {fine, 4, 0, false}));
        }
    }
}

}  // namespace lineara

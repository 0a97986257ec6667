/*
 * Writes the part of a world seen through a window into a DXF file, and has an outside program
 * turn that into DWG if asked. The dwgdirect functions check their handles and keep settings in
 * dwgoutput_s or its DxfFile_c. dwgdirect_drawwindow runs a Writer_c, which picks the visible
 * segments, moves their points to file coordinates, cuts them at the window's frame and passes
 * them to the DxfFile_c. Colours, fill mode, block usage and callbacks are read during that run,
 * so they must be set before it. The collected file is written in dwgdirect_enddocument.
 */
#include "lineara/dwg.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <optional>

#include "lineara/dxf_file.h"
#include "lineara/explode.h"
#include "lineara/fonts.h"
#include "lineara/paint.h"
#include "lineara/symbols.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/process.h"

using namespace lineara;

// Place and size are in the file's coordinates, area is in the world's. The window belongs to the
// output it points back to, and cannot be drawn until dwgdirect_connectworldarea has given it a
// world.
struct dwgwindow_s {
    dwgoutput_s* output;
    double x, y, width, height;
    dxkworld_s* world = nullptr;
    Box_s area;
    double angle = 0;
};

// Handed to callers as a bare handle that is valid while it is listed in Kit().handles. It owns
// its windows, so deleting it ends them too.
struct dwgoutput_s {
    std::string path;
    DxfFile_c file;
    bool isDwg = false;
    // 0 leaves fills out, 1 draws their outlines, 2 fills them with four-cornered solids, 3 with a
    // hatch.
    int fillMode = 3;
    bool useBlocks = false, softAsDashes = false;
    // Indexed by the kit's colour, giving the colour in the file. Unused when a colour callback is
    // set, except that visibility is still checked first.
    std::array<int, 256> colours{};
    // By colour as well: 1 is drawn, other values are left out. With 2, a solid fill still acts,
    // as a wipeout that hides what lies below it.
    std::array<int, 256> visible{};
    std::string defaultStyle = "Standard";
    double heightFactor = 1, widthFactor = 1;
    dwgLayerName_t* layerName = nullptr;
    dwgLineType_t* lineType = nullptr;
    dwgSoftLineType_t* softLineType = nullptr;
    dwgTextStyle_t* textStyle = nullptr;
    dwgLineWeight_t* lineWeight = nullptr;
    dwgColour_t* colour = nullptr;
    dwgRasterImage_t* rasterImage = nullptr;
    std::vector<std::unique_ptr<dwgwindow_s>> windows;

    // The DXF is written to its Path(). Replace() is called on it only when DXF is the wanted
    // format; for DWG it just feeds the converter.
    std::unique_ptr<os::NewFile_c> fresh;
};

namespace {

// These numbers go to the callbacks, so they must not change. strokeOf also relies on lines, arcs
// and circles coming first: up to CircleP a primitive gets a line type.
enum Primitive_e { LineP = 1, ArcP, CircleP, PointP, FillP, StrokeTextP, SystemTextP, SymbolP, BitmapP, InsertP = 255 };

// Null when the variable is not set; dwgdirect_setformat then refuses DWG.
const char* converter() { return std::getenv("LINEARA_DWG_CONVERTER"); }

// Rounds down to the nearest known weight: for 27, upper_bound finds 30 and the step back gives
// 25. Since the list starts with 0, that step cannot leave it. Above 211 the answer is 211.
// Negative weights are special values and pass down to -3.
int validWeight(int w) {  // CAD files know these only
    static constexpr int weights[] = {0, 5, 9, 13, 15, 18, 20, 25, 30, 35, 40, 50, 53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};
    return w < 0 ? std::max(w, -3) : *(std::upper_bound(std::begin(weights), std::end(weights), w) - 1);
}

// A polygon that passes a corner again has joined holes there by bridges: each way round is a loop of its own, the bridges are none.
std::vector<std::vector<Point_s>> loopsOf(const std::vector<Point_s>& polygon) {
    // Take a square A B C D with a hole P Q R, given as A B C D A P Q R P A. The second A closes A
    // B C D, the second P closes P Q R and leaves A on the way. The last A then closes A P, which
    // has only two corners and is dropped: that was the bridge.
    std::vector<std::vector<Point_s>> loops;
    std::vector<Point_s> way;
    // Takes the corners from the given index on as a loop, if they enclose an area, and removes
    // them from the way in either case. The sum is twice the signed area, with the last corner
    // preceding the first.
    const auto close = [&](size_t from) {
        double area = 0;
        for (size_t i = from, before = way.size() - 1; i < way.size(); before = i++)
            area += way[before].x * way[i].y - way[i].x * way[before].y;
        if (way.size() - from > 2 && area != 0) loops.emplace_back(way.begin() + long(from), way.end());
        way.resize(from);
    };
    for (const Point_s p : polygon) {
        if (const auto again = std::ranges::find(way, p); again != way.end()) close(size_t(again - way.begin()));
        // Pushed even after a loop was closed, because close has removed the earlier copy and the
        // way goes on from this corner.
        way.push_back(p);
    }
    close(0);
    return loops;
}

// Bands between the heights of all corners: in each, the polygon consists of strips between two edges.
std::vector<std::array<Point_s, 4>> stripsOf(const std::vector<Point_s>& closed) {
    // For the triangle (0,0) (4,0) (0,4) there is one band, from 0 to 4. The slanted edge crosses
    // it at x 4 and 0, the upright one at 0 and 0, which gives the strip (0,0) (4,0) (0,4) (0,4).
    // The polygon must repeat its first corner at the end, or its last edge is missed.
    std::vector<double> heights;
    for (const Point_s p : closed) heights.push_back(p.y);
    std::ranges::sort(heights);
    heights.erase(std::unique(heights.begin(), heights.end()), heights.end());
    std::vector<std::array<Point_s, 4>> strips;
    for (size_t band = 1; band < heights.size(); ++band) {
        const double low = heights[band - 1], high = heights[band];
        std::vector<std::pair<double, double>> crossings;  // x at both heights
        for (size_t i = 1; i < closed.size(); ++i) {
            const auto [a, b] = std::minmax(closed[i - 1], closed[i], [](Point_s p, Point_s q) { return p.y < q.y; });
            // Corner heights are the only borders of bands, so an edge either spans a band fully
            // or stays out of it. Level edges bound a band and would divide by zero in at.
            if (a.y > low || b.y < high || a.y == b.y) continue;
            const auto at = [&, a = a, b = b](double y) { return a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y); };
            crossings.emplace_back(at(low), at(high));
        }
        // The sum orders the edges by their x halfway up the band. Edges that meet at a corner on
        // its border share one x there, and would tie if only that height were compared.
        std::ranges::sort(crossings, {}, [](const auto& c) { return c.first + c.second; });
        // Counted from the left, the inside lies between the first and second crossing, the third
        // and fourth, and so on, so holes stay empty.
        for (size_t i = 1; i < crossings.size(); i += 2)
            strips.push_back(
                {{{crossings[i - 1].first, low}, {crossings[i].first, low}, {crossings[i].second, high}, {crossings[i - 1].second, high}}});
    }
    return strips;
}

// Cuts at one side of the frame after another, each time working on what the side before has left.
// The polygon is taken as a ring, so it may be given closed or open. One that lies wholly outside
// comes back empty.
std::vector<Point_s> cutPolygon(std::vector<Point_s> polygon, const Box_s& frame) {
    for (int side = 0; side < 4; ++side) {
        // Distance from the side, negative outside.
        const auto inside = [&](Point_s p) {
            return side == 0 ? p.x - frame.x0 : side == 1 ? frame.x1 - p.x : side == 2 ? p.y - frame.y0 : frame.y1 - p.y;
        };
        std::vector<Point_s> left;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const Point_s from = polygon[i ? i - 1 : polygon.size() - 1], to = polygon[i];
            const double a = inside(from), b = inside(to);
            // With the left side at 0, an edge from x -1 to 3 has distances -1 and 3. The share is
            // -1 / -4 = 0.25, and the cut lands at -1 + 4 * 0.25 = 0. The signs differ here, so
            // the divisor is not zero.
            if ((a < 0) != (b < 0)) left.push_back(from + (to - from) * (a / (a - b)));
            if (b >= 0) left.push_back(to);
        }
        polygon = std::move(left);
    }
    return polygon;
}

// Moves each corner outwards so that every edge shifts by the margin.
std::vector<Point_s> grownPolygon(std::vector<Point_s> polygon, double margin) {
    // Equal neighbours, and a last corner that repeats the first, would make edges of no length,
    // and outwards divides by the length.
    polygon.erase(std::unique(polygon.begin(), polygon.end()), polygon.end());
    while (polygon.size() > 1 && polygon.front() == polygon.back()) polygon.pop_back();
    const size_t count = polygon.size();
    double area = 0;
    for (size_t i = 0; i < count; ++i) {
        const Point_s a = polygon[i], b = polygon[(i + 1) % count];
        area += a.x * b.y - b.x * a.y;
    }
    // Unit vector at right angles to the edge. To the right of the way is outside only if the
    // polygon runs counter-clockwise, so a negative area turns the sign.
    const auto outwards = [&](Point_s a, Point_s b) {
        const Point_s way = (b - a) * ((area > 0 ? 1 : -1) / std::hypot(b.x - a.x, b.y - a.y));
        return Point_s{way.y, -way.x};
    };
    std::vector<Point_s> grown;
    for (size_t i = 0; i < count; ++i) {
        const Point_s before = outwards(polygon[(i + count - 1) % count], polygon[i]),
                      after = outwards(polygon[i], polygon[(i + 1) % count]);
        // In a right angle the two directions have the product 0, and their sum times the margin
        // moves the corner by one margin along both axes. The sharper the corner, the smaller the
        // divisor; stopping at 0.2 keeps the shift to about 3.2 margins.
        constexpr double sharpest = 0.2;  // its corner would go far out
        grown.push_back(polygon[i] + (before + after) * (margin / std::max(1 + before.x * after.x + before.y * after.y, sharpest)));
    }
    return grown;
}

// Serves one run over one window. Line pieces gather in corners and reach the file only through
// flush, so whatever writes to the file directly must flush first, or it lands below lines that
// were drawn before it.
class Writer_c {
public:
    explicit Writer_c(dwgwindow_s& w)
        : window(w),
          out(*w.output),
          file(w.output->file),
          frame{w.x, w.y, w.x + w.width, w.y + w.height},
          scale(w.height / w.area.Height()) {
        // The height alone sets the scale, so an area narrower in proportion must not show more
        // world than was asked for. With a window of 200 by 100 and an area of 50 by 50, the scale
        // is 2 and the frame ends after 100.
        frame.x1 = std::min(frame.x1, w.x + w.area.Width() * scale);
    }

    // Collects first and writes afterwards, because the uses of each symbol must be known before
    // the first one is written.
    void Draw() {
        std::vector<dxksegment_s*> all;
        for (const auto& group : window.world->groups) {
            if (!group->visible) continue;
            std::vector<dxksegment_s*> segments = group->index.Find(group->FromWorld(window.area));
            // Sorted within each group, so the groups keep their own order, one above the other.
            std::ranges::sort(segments, {}, [](const dxksegment_s* s) { return std::pair(s->layer, s->order); });
            std::ranges::copy_if(segments, std::back_inserter(all), &dxksegment_s::visible);
        }
        // Passes on the records whose range of visibility includes 0.
        const auto each = [&](auto&& use) {
            for (dxksegment_s* s : all)
                for (const Record_s& record : s->graphics.records)
                    if (const Look_s& look = s->graphics.looks[record.look]; look.from <= 0 && look.upTo >= 0) use(s, record, look);
        };
        if (out.useBlocks)
            each([&](dxksegment_s* s, const Record_s& record, const Look_s&) {
                if (record.kind == Kind_e::Symbol) ++uses[int(s->graphics.PointsOf(record)[1].x)];
            });
        each([&](dxksegment_s* s, const Record_s& record, const Look_s& look) {
            if (s != segment) begin(s);
            primitive(record, look);
        });
        // The last polyline is still waiting in corners.
        flush();
    }

private:
    // Sets up what all records of a segment share. For a window at x 10 that shows the world from
    // 100 at scale 0.5, a segment whose origin is at 120 gets the shift 10 + (120 - 100) * 0.5 =
    // 20. Radii and text heights have no direction and use size, which comes from the x scale.
    void begin(dxksegment_s* s) {
        segment = s;
        const dxkgroup_s& group = *s->group;
        size = group.scale.x * scale;
        const Point_s origin = group.ToWorld(s->offset);
        toFile = {size,
                  0,
                  0,
                  group.scale.y * scale,
                  window.x + (origin.x - window.area.x0) * scale,
                  window.y + (origin.y - window.area.y0) * scale};
    }

    // Line type, colour, weight, layer: callers rely on this order. Null: not written.
    std::optional<DxfStroke_s> strokeOf(int primitiveKind, const Look_s& look, int penColour) {
        DxfStroke_s stroke;
        if (primitiveKind <= CircleP) {
            const bool isSoft = look.type == 254;
            const char* name = nullptr;
            if (isSoft && out.softLineType)
                name = out.softLineType(&out, segment, primitiveKind, look.softType, look.softScale, 0, 0);
            else if (!isSoft && out.lineType)
                name = out.lineType(&out, segment, primitiveKind, look.type);
            // The built-in names count from 0: type 1 is GRAFOLINE00, type 7 is GRAFOLINE06, and
            // types beyond either end take the nearest. A callback that answers null gets these as
            // well.
            stroke.lineType = name ? name : isSoft ? softName(look) : "GRAFOLINE0" + std::to_string(std::clamp(look.type, 1, 7) - 1);
        }
        // Colours outside the table share entry 1 for visibility and file colour, while the
        // callback receives the number as it is.
        const int index = penColour >= 0 && penColour < 256 ? penColour : 1;
        // A covering fill goes on although its colour is not drawn, because its wipeout needs a
        // stroke.
        if (out.visible[index] != 1 && !(primitiveKind == FillP && covers(look))) return {};
        const int colour = out.colour ? out.colour(&out, segment, primitiveKind, penColour) : out.colours[index];
        // In DXF 0 means by block and 256 by layer. Neither should come from an ordinary colour by
        // chance, so 0 becomes 7, and numbers out of range leave the choice to the layer.
        stroke.colour = colour < 0 || colour > 255 ? 256 : colour == 0 ? 7 : colour;
        if (out.lineWeight) stroke.weight = validWeight(out.lineWeight(&out, segment, primitiveKind, 0, look.width * 10));
        const char* layer = out.layerName ? out.layerName(segment, primitiveKind) : nullptr;
        stroke.layer = layer ? layer : "0";
        return stroke;
    }

    bool covers(const Look_s& look) const {
        return look.fillColour >= 0 && look.fillColour < 256 && out.visible[look.fillColour] == 2 && look.fillStyle == 1;
    }

    std::string softName(const Look_s& look) {
        const auto found = Kit().softLineTypes.find(look.softType);
        // With softAsDashes strip cuts the dashes itself, so the pieces take the plain type; a
        // pattern on top would break them up again.
        if (found == Kit().softLineTypes.end() || out.softAsDashes) return "GRAFOLINE00";
        double length = 0;
        // Gaps are negative in the pattern, but count towards its length.
        for (const double piece : found->second.pattern) length += std::abs(piece);
        file.DefineLineType(found->second.name, "", length, found->second.pattern);
        return found->second.name;
    }

    // Pieces that follow each other with the same looks become one polyline.
    void flush() {
        // A single corner is only a start without a piece.
        if (corners.size() > 1) file.Polyline(pen, corners, false);
        corners.clear();
    }

    void piece(const DxfStroke_s& stroke, Point_s a, Point_s b, double bulge) {
        // Compares ends exactly, which works because clipLine leaves ends alone that it does not
        // cut. A line cut at the frame therefore starts a new polyline where it comes back in.
        if (corners.empty() || corners.back().at != a || pen != stroke) {
            flush();
            pen = stroke;
            corners.push_back({a, 0});
        }
        // A bulge belongs to the corner where its piece starts, which is the one already there;
        // the new corner gets its own with the next piece.
        corners.back().bulge = bulge;
        corners.push_back({b, 0});
    }

    LineClip_t* userClip() const { return isInBlock ? nullptr : UserLineClip(); }  // a block has no place on the sheet

    // Shortens the line to what may be seen, first by the user's clip, then by the frame. Answers
    // false if nothing is left, and the ends are then not to be used.
    bool clipLine(Point_s& a, Point_s& b) const {
        if (LineClip_t* clip = userClip()) {  // in world coordinates
            const auto toWorld = [&](Point_s p) {
                return Point_s{(p.x - window.x) / scale + window.area.x0, (p.y - window.y) / scale + window.area.y0};
            };
            Point_s from = toWorld(a), to = toWorld(b);
            const Point_s fromBefore = from, toBefore = to;
            if (clip(&from.x, &from.y, &to.x, &to.y, segment) != 0) return false;
            // Only the change is carried back. Converting the whole point back would alter
            // untouched ends by rounding, and then isWhole would fail and polylines would fall
            // apart.
            a = a + (from - fromBefore) * scale;
            b = b + (to - toBefore) * scale;
        }
        double start = 0, end = 1;
        const Point_s way = b - a;
        // Narrows the visible share of the line, one axis at a time. From x -5 to 15 in a frame
        // from 0 to 10, the shares are 5 / 20 = 0.25 and 15 / 20 = 0.75, so the middle half
        // remains.
        for (const auto& [s, d, low, high] : {std::array{a.x, way.x, frame.x0, frame.x1}, {a.y, way.y, frame.y0, frame.y1}}) {
            if (d == 0 && (s < low || s > high)) return false;
            if (d == 0) continue;
            const double t0 = (low - s) / d, t1 = (high - s) / d;
            start = std::max(start, std::min(t0, t1));
            end = std::min(end, std::max(t0, t1));
        }
        // A line that merely touches the frame in one point is dropped, while one that has no
        // length to begin with is kept.
        if (!(start < end || (start <= end && a == b))) return false;
        // Both ends are measured from the old start, which the next line may overwrite.
        const Point_s from = a;
        if (start > 0) a = from + way * start;
        if (end < 1) b = from + way * end;
        return true;
    }

    // Draws the points as connected lines, whole or cut into dashes. The pattern runs on across
    // corners: with dashes 3 and -2 and a way of 7 so far, the next line starts at -2 in the
    // pattern. It gets a dash from 0 to 1, a gap up to 3 and a dash up to 6.
    void strip(const DxfStroke_s& stroke, std::span<const Point_s> points,
               const std::vector<double>& dashes = {}) {  // in the file's coordinates
        double way = 0, total = 0;
        // The least length turns a 0 into a dot, and guarantees that the loop below moves forward.
        for (const double dash : dashes) total += std::max(std::abs(dash), 0.01);
        for (size_t i = 1; i < points.size(); ++i) {
            Point_s a = points[i - 1], b = points[i];
            if (!clipLine(a, b)) continue;
            if (total <= 0) {
                piece(stroke, a, b, 0);
                continue;
            }
            const double length = std::hypot(b.x - a.x, b.y - a.y);
            const Point_s step = (b - a) * (1 / std::max(length, 1e-12));
            double at = -std::fmod(way, total);  // the pattern began here
            for (size_t k = 0; at < length; k = (k + 1) % dashes.size()) {
                const double end = at + std::max(std::abs(dashes[k]), 0.01);
                if (dashes[k] >= 0 && end > 0) piece(stroke, a + step * std::max(at, 0.0), a + step * std::min(end, length), 0);
                at = end;
            }
            // Counts the visible length only, so the pattern does not advance outside the frame.
            way += length;
        }
    }

    // The user's clip knows straight lines only, so a curve is tested along its chords. Without
    // such a clip the loop ends at once and the answer is true.
    bool isWhole(std::span<const Point_s> points) const {  // nothing cuts it
        for (size_t i = 1; userClip() && i < points.size(); ++i) {
            Point_s a = points[i - 1], b = points[i];
            if (!clipLine(a, b) || a != points[i - 1] || b != points[i]) return false;
        }
        return true;
    }

    // Stays a true arc if neither frame, user's clip nor dashes cut it, and becomes short lines
    // otherwise.
    void arc(const DxfStroke_s& stroke, Point_s a, Point_s b, double value, const std::vector<double>& dashes = {}) {
        Box_s box;
        AddArc(box, a, b, value);
        std::vector<Point_s> points{a};
        AppendArc(points, a, b, value, 0.01);
        // A DXF bulge is the arc's height over half its chord, and value relates to the full
        // chord: a half circle has 0.5 here and the bulge 1.
        if (frame.Contains(box) && dashes.empty() && isWhole(points)) return piece(stroke, a, b, 2 * value);
        strip(stroke, points, dashes);
    }

    void circle(const DxfStroke_s& stroke, Point_s centre, double radius, const std::vector<double>& dashes = {}) {
        const Box_s box{centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius};
        std::vector<Point_s> points{{centre.x + radius, centre.y}};
        AppendCircle(points, centre, radius, 0.01);
        if (frame.Contains(box) && dashes.empty() && isWhole(points)) {
            // The circle goes to the file directly, so waiting lines must go before it.
            flush();
            return file.Circle(stroke, centre, radius);
        }
        strip(stroke, points, dashes);
    }

    void fill(const DxfStroke_s& stroke, std::vector<Point_s> polygon) {  // closed
        polygon = cutPolygon(std::move(polygon), frame);
        // Cutting may leave nothing, or too few corners for an area.
        if (polygon.size() < 3 || out.fillMode == 0) return;
        flush();
        // Cutting can lose the repeated corner, and stripsOf needs it for the last edge.
        if (polygon.front() != polygon.back()) polygon.push_back(polygon.front());
        const auto loops = loopsOf(polygon);
        // All loops go into one hatch, so that holes are seen as such. As outlines below, each
        // becomes a closed polyline of its own.
        if (out.fillMode == 3 && !loops.empty()) file.Hatch(stroke, loops);
        if (out.fillMode == 2)
            for (const auto& s : stripsOf(polygon)) file.Solid(stroke, s);
        for (const auto& loop : loops) {
            if (out.fillMode != 1) break;
            std::vector<DxfCorner_s> outline;
            for (const Point_s p : loop) outline.push_back({p, 0});
            file.Polyline(stroke, outline, true);
        }
    }

    void cover(const DxfStroke_s& stroke, std::vector<Point_s> polygon) {  // whatever becomes of fills
        // Grown before it is cut, so the margin cannot reach beyond the frame.
        polygon = cutPolygon(grownPolygon(std::move(polygon), coverMargin * size), frame);
        // Lines drawn earlier must be in the file before the wipeout that is to hide them.
        flush();
        file.Wipeout(stroke, polygon);
    }

    void text(const DxfStroke_s& stroke, const std::string& font, const char* letters, Point_s at, double height, double angle,
              double stretch, double slant) {
        // Copies, since the callback may change them for this one text.
        double heightFactor = out.heightFactor, widthFactor = out.widthFactor;
        const char* style = out.textStyle ? out.textStyle(&out, font.c_str(), 0, 0, &heightFactor, &widthFactor) : nullptr;
        // The starting point decides: a text is written whole or not at all, and is never cut at
        // the frame.
        if (!frame.Contains({at.x, at.y, at.x, at.y})) return;
        flush();
        file.Text(stroke, at, height * heightFactor, angle, stretch * widthFactor, slant, style ? style : out.defaultStyle, letters);
    }

    // In the file's coordinates. Circles and arcs stay what they are unless the symbol is stretched.
    void symbol(DxfStroke_s stroke, const std::vector<SymbolRecord_s>& records, const Transform_s& place) {
        const double width = std::hypot(place.xx, place.yx);
        // True if the axes have the same length and stand at right angles without mirroring. Only
        // then does a circle stay a circle and an arc keep its bulge.
        const bool isEven = std::abs(place.xx - place.yy) + std::abs(place.xy + place.yx) < 1e-6 * width;
        // Curves of stretched symbols are broken up in the symbol's own units, before they are
        // placed. For a width of 10, a tolerance of 0.001 there becomes 0.01 in the file.
        const double tolerance = 0.01 / std::max(width, 1e-9);
        const auto stretched = [&](std::vector<Point_s> points) {
            for (Point_s& p : points) p = place(p);
            strip(stroke, points);
        };
        Point_s at;
        for (const SymbolRecord_s& r : records) {
            // Records without a pair of values leave the current point where it is.
            const Point_s to = r.values.size() > 1 ? Point_s{r.values[0], r.values[1]} : at;
            std::vector<Point_s> points;
            switch (r.kind) {
                case SymbolRecord_s::Move: break;
                case SymbolRecord_s::Line: stretched({at, to}); break;
                case SymbolRecord_s::Arc:
                    if (isEven) {
                        arc(stroke, place(at), place(to), r.values[2]);
                    } else {
                        points.push_back(at);
                        AppendArc(points, at, to, r.values[2], tolerance);
                        stretched(std::move(points));
                    }
                    break;
                case SymbolRecord_s::Circle:
                    if (isEven) {
                        circle(stroke, place(at), r.values[0] * width);
                    } else {
                        AppendCircle(points, at, r.values[0], tolerance);
                        // Puts the last point in front as well, which closes the ring for strip.
                        points.insert(points.begin(), points.back());
                        stretched(std::move(points));
                    }
                    // Circles, fills, texts and colours skip the end of the loop, so they do not
                    // move the current point.
                    continue;
                case SymbolRecord_s::Fill:
                    for (size_t i = 0; i + 1 < r.values.size(); i += 2) points.push_back(place({r.values[i], r.values[i + 1]}));
                    fill(stroke, std::move(points));
                    continue;
                case SymbolRecord_s::Text:
                    text(stroke, "romsim", r.text.c_str(), place(to), r.values[2] * std::hypot(place.xy, place.yy),
                         std::atan2(place.yx, place.xx), 1, 0);
                    continue;
                case SymbolRecord_s::Colour:
                    // Holds for the rest of this symbol only, because stroke is a copy. A colour
                    // callback has already decided, and is not overruled.
                    if (!out.colour) stroke.colour = out.colours[std::clamp(int(r.values[0]), 0, 255)];
                    continue;
            }
            at = to;
        }
    }

    void insert(const Look_s& look, int definition, Point_s at, double width, double height, double angle) {
        const auto stroke = strokeOf(InsertP, look, look.colour);
        if (!stroke || !frame.Contains({at.x, at.y, at.x, at.y})) return;
        // Lines still waiting belong to the sheet, and would end up in the block if it were begun
        // first.
        flush();
        std::string name = file.Block(definition);
        if (name.empty()) {  // drawn once, one unit large, in the looks of each insert
            name = file.BeginBlock(definition);
            // The block is drawn around its own origin, where the window's frame would cut it at
            // random. The wide frame leaves room for a symbol one unit large.
            const Box_s shown = std::exchange(frame, Box_s{-10, -10, 10, 10});
            isInBlock = true;
            // Layer 0, colour 0 and weight -2 are the DXF way to take over the looks of the
            // insert, so one block serves all colours.
            symbol({"0", "ByBlock", 0, -2}, SymbolAt(definition), {});
            // Must come before EndBlock, so that the last lines still go into the block.
            flush();
            frame = shown;
            isInBlock = false;
            file.EndBlock();
        }
        file.Insert(*stroke, name, at, width, height, angle);
    }

    // Draws one record of the current segment; begin must have set segment and toFile. What the
    // points mean depends on the kind: places go through toFile, plain lengths are multiplied by
    // size.
    void primitive(const Record_s& record, const Look_s& look) {
        // These two write to the file without a helper that would flush for them.
        if (record.kind == Kind_e::Point || record.kind == Kind_e::Bitmap) flush();
        const Graphics_s& g = segment->graphics;
        const std::span<const Point_s> p = g.PointsOf(record);
        const auto placed = [&](Point_s q) { return toFile(q); };
        // Empty means one unbroken line, with the line type left to the file.
        const std::vector<double> dashes = look.type == 254 && out.softAsDashes ? LinePattern(look) : std::vector<double>();
        switch (record.kind) {
            case Kind_e::Lines:
                if (const auto stroke = strokeOf(LineP, look, look.colour)) {
                    std::vector<Point_s> points(p.size());
                    std::ranges::transform(p, points.begin(), placed);
                    strip(*stroke, points, dashes);
                }
                break;
            case Kind_e::Arc:
                if (const auto stroke = strokeOf(ArcP, look, look.colour)) arc(*stroke, placed(p[0]), placed(p[1]), p[2].x, dashes);
                break;
            case Kind_e::Circle:
                if (const auto stroke = strokeOf(CircleP, look, look.colour)) circle(*stroke, placed(p[0]), p[1].x * size, dashes);
                break;
            case Kind_e::Point:
                if (const auto stroke = strokeOf(PointP, look, look.colour);
                    stroke && frame.Contains({placed(p[0]).x, placed(p[0]).y, placed(p[0]).x, placed(p[0]).y}))
                    file.Point(*stroke, placed(p[0]));
                break;
            case Kind_e::Fill:
            case Kind_e::ArcFill: {
                const auto stroke = strokeOf(FillP, look, look.fillColour);
                if (!stroke) break;
                // An arc fill holds its corners first and then one arc value for each. Of 8
                // points, 4 are corners, and p[4 + i].x curves the edge that ends in corner i.
                const size_t count = record.kind == Kind_e::Fill ? p.size() : p.size() / 2;
                // Starts from the last corner, so that the first edge is the closing one and the
                // polygon comes out closed.
                std::vector<Point_s> polygon{placed(p[count - 1])};
                for (size_t i = 0, before = count - 1; i < count; before = i++)
                    AppendArc(polygon, placed(p[before]), placed(p[i]), count < p.size() ? p[count + i].x : 0, 0.01);
                if (covers(look))
                    cover(*stroke, std::move(polygon));
                else
                    look.fillStyle == 1 || look.fillStyle == 3 ? fill(*stroke, std::move(polygon)) : strip(*stroke, polygon);
                break;
            }
            case Kind_e::StrokeText:
            case Kind_e::SystemText:
                // Point 0 is the place, point 1 holds angle and height, point 2 stretch and slant,
                // point 3 the font.
                if (const auto stroke = strokeOf(record.kind == Kind_e::StrokeText ? StrokeTextP : SystemTextP, look, look.colour))
                    text(*stroke, FontAt(int(p[3].x)).Name(), g.TextOf(record), placed(p[0]), p[1].y * size, p[1].x, p[2].x, p[2].y);
                break;
            case Kind_e::AttributeText:
                if (const auto stroke = strokeOf(SystemTextP, look, look.colour)) {
                    Font_c& font = FontAt(int(p[2].x));
                    // The height is in pixels of 1/96 inch for the whole em, while the file wants
                    // that of capitals in millimetres. 12 gives 3.175 mm, times the capitals'
                    // share of the em. The size is left out, so zooming does not change these
                    // texts.
                    text(*stroke, font.Name(), g.TextOf(record), placed(p[0]), p[1].y / 96 * 25.4 * font.CapitalsOfEm(), p[1].x, 1, 0);
                }
                break;
            case Kind_e::Symbol: {
                const int definition = int(p[1].x);
                const double unit = p[1].y == 1 ? 1 : size;  // constant sizes are millimetres on paper
                // A block pays off from the second use on. A slanted symbol is drawn in full,
                // because an insert carries only width, height and angle.
                if (out.useBlocks && uses[definition] > 1 && p[3].y == 0)
                    return insert(look, definition, placed(p[0]), p[2].x * unit, p[2].y * unit, p[3].x);
                if (const auto stroke = strokeOf(SymbolP, look, look.colour))
                    symbol(*stroke, SymbolAt(definition), Transform_s::Placed(placed(p[0]), p[2].x * unit, p[2].y * unit, p[3].x, p[3].y));
                break;
            }
            case Kind_e::Bitmap: {
                const auto stroke = strokeOf(BitmapP, look, look.colour);
                const std::string asked = g.TextOf(record);
                // The callback may give another name, or null to leave the picture out.
                const char* name = out.rasterImage ? out.rasterImage(&out, asked.c_str(), 0, 0) : asked.c_str();
                if (!stroke || !name) break;
                // A name that was not defined before is taken as the path too, with a size of 1 by
                // 1.
                if (!file.HasImage(name)) file.DefineImage(name, name, 1, 1);
                file.Image(*stroke, name, placed(p[0]), p[1].x * size, p[1].y * size);
                break;
            }
        }
    }

    dwgwindow_s& window;
    dwgoutput_s& out;
    DxfFile_c& file;
    Box_s frame;  // in the file
    bool isInBlock = false;
    const double scale;  // of the world
    dxksegment_s* segment = nullptr;
    Transform_s toFile;
    double size = 1;
    std::unordered_map<int, int> uses;  // of symbols
    DxfStroke_s pen;
    std::vector<DxfCorner_s> corners;
};

// Common body of the simple setters: answers 1 and changes nothing for a dead handle or a value
// that is not valid, else stores it and answers 0.
template <class T>
int keep(dwgoutput_s* output, T dwgoutput_s::*part, T value, bool valid = true) {
    if (!IsLive(output) || !valid) return 1;
    output->*part = value;
    return 0;
}

// A std::string must not be made from a null pointer.
std::string orEmpty(const char* text) { return text ? text : ""; }

}  // namespace

// The caller gets the output and must give it back to dwgdirect_deleteoutput. Null is the answer
// for an empty path, or if no new file can be set up for it.
dwgoutput_s* dwgdirect_createoutput(const char* path) {
    if (!path || !*path) return nullptr;
    auto output = std::make_unique<dwgoutput_s>();
    output->path = path;
    output->fresh = std::make_unique<os::NewFile_c>(path, ".dxf");
    if (output->fresh->Path().empty()) return nullptr;
    // Each colour keeps its number, but 0 becomes 7, because 0 would mean by block.
    for (int i = 0; i < 256; ++i) output->colours[i] = i ? i : 7;
    output->visible.fill(1);
    Kit().handles.insert(output.get());
    return output.release();
}

int dwgdirect_deleteoutput(dwgoutput_s* output) {
    // Each window is deleted through its own function, which takes it off the list of handles and
    // out of windows; that also ends the loop.
    if (!IsLive(output)) return 1;
    while (!output->windows.empty()) dwgdirect_deletewindow(output->windows.back().get());
    Kit().handles.erase(output);
    delete output;
    return 0;
}

int dwgdirect_setversion(dwgoutput_s* output, int version) { return IsLive(output) && version == 1 ? 0 : 1; }

int dwgdirect_setformat(dwgoutput_s* output, int format) {
    // 0 asks for DWG, which needs the converter, and 1 for DXF.
    return keep(output, &dwgoutput_s::isDwg, format == 0, format == 1 || (format == 0 && converter()));
}

// Documents and pages have no counterpart in the file: these three only check the handle, and all
// windows go into the same drawing.
int dwgdirect_startdocument(dwgoutput_s* output) { return IsLive(output) ? 0 : 1; }
int dwgdirect_startpage(dwgoutput_s* output) { return IsLive(output) ? 0 : 1; }
int dwgdirect_endpage(dwgoutput_s* output) { return IsLive(output) ? 0 : 1; }

// Writes the DXF and, for DWG, runs the converter with the two paths and waits for it. The target
// is replaced only after every step has succeeded.
int dwgdirect_enddocument(dwgoutput_s* output) {
    if (!IsLive(output) || !output->file.Write(output->fresh->Path())) return 1;
    if (!output->isDwg) return output->fresh->Replace() ? 0 : 1;
    os::NewFile_c converted(output->path, ".dwg");
    auto process = os::Start(orEmpty(converter()), {output->fresh->Path(), converted.Path()});
    std::error_code missing;
    // On an error file_size answers the largest number, which is also above 0, so the error code
    // must be asked as well, and after the call.
    const bool good = process && process->Wait() == 0 && std::filesystem::file_size(converted.Path(), missing) > 0 && !missing;
    return good && converted.Replace() ? 0 : 1;
}

dwgwindow_s* dwgdirect_createwindow(dwgoutput_s* output, const char*, double x, double y, double width, double height) {
    // Written as a negation so that not-a-number is refused too.
    if (!IsLive(output) || !(width > 0) || !(height > 0)) return nullptr;
    output->windows.push_back(std::make_unique<dwgwindow_s>(dwgwindow_s{output, x, y, width, height, nullptr, {}, 0}));
    Kit().handles.insert(output->windows.back().get());
    return output->windows.back().get();
}

int dwgdirect_deletewindow(dwgwindow_s* window) {
    if (!IsLive(window)) return 1;
    // The handle goes first, as the next line destroys the window.
    Kit().handles.erase(window);
    std::erase_if(window->output->windows, [window](const auto& w) { return w.get() == window; });
    return 0;
}

int dwgdirect_connectworldarea(dwgwindow_s* window, dxkworld_s* world, double x0, double y0, double x1, double y1) {
    // An empty area is refused because Writer_c divides by its height.
    if (!IsLive(window) || !IsLive(world) || !(x0 < x1) || !(y0 < y1)) return 1;
    window->world = world;
    window->area = {x0, y0, x1, y1};
    return 0;
}

int dwgdirect_turnwindow(dwgwindow_s* window, double angle) {
    if (!IsLive(window)) return 1;
    window->angle = angle;
    return 0;
}

int dwgdirect_drawwindow(dwgwindow_s* window) {
    // The world may have been deleted since it was connected, so it is checked again at each
    // drawing.
    if (!IsLive(window) || !IsLive(window->world)) return 1;
    // Turns about the window's lower left corner, and is set back afterwards so that later windows
    // are not turned along.
    window->output->file.Turn(window->angle, {window->x, window->y});
    Writer_c(*window).Draw();
    window->output->file.Turn(0, {});
    return 0;
}

int dwgdirect_definelayer(dwgoutput_s* output, const char* name, int colour, int, const char* lineType) {
    if (!IsLive(output) || !name) return 1;
    output->file.DefineLayer(name, colour, orEmpty(lineType));
    return 0;
}

int dwgdirect_definelinetype(dwgoutput_s* output, const char* name, const char* description, double length, int count,
                             const double* elements) {
    if (!IsLive(output) || !name || count < 0 || (count && !elements)) return 1;
    output->file.DefineLineType(name, orEmpty(description), length, {elements, elements + count});
    return 0;
}

int dwgdirect_definetextstyle(dwgoutput_s* output, const char* name, const char* fontFile) {
    if (!IsLive(output) || !name) return 1;
    output->file.DefineStyle(name, orEmpty(fontFile));
    return 0;
}

int dwgdirect_definerasterimage(dwgoutput_s* output, const char* name, const char* path, int width, int height) {
    if (!IsLive(output) || !name) return 1;
    output->file.DefineImage(name, orEmpty(path), width, height);
    return 0;
}

int dwgdirect_setlinetypescale(dwgoutput_s* output, double scale) {
    if (!(IsLive(output) && scale > 0)) return 1;
    output->file.lineTypeScale = scale;
    return 0;
}

int dwgdirect_setsoftlinetypemode(dwgoutput_s* output, int mode) { return keep(output, &dwgoutput_s::softAsDashes, mode == 1); }
int dwgdirect_setinsunits(dwgoutput_s* output, int units) {
    if (!IsLive(output)) return 1;
    // INSUNITS in DXF: 1 is inches, 4 millimetres. Anything but 1 gives millimetres.
    output->file.units = units == 1 ? 1 : 4;
    return 0;
}
int dwgdirect_setmeasurement(dwgoutput_s* output, int metric) {
    if (!IsLive(output)) return 1;
    output->file.metric = metric != 0;
    return 0;
}

int dwgdirect_setcodepage(dwgoutput_s* output, int number) {
    static const std::map<int, const char*> dos{{11, "DOS437"}, {12, "DOS850"}, {13, "DOS852"}, {14, "DOS855"}, {15, "DOS857"},
                                                {16, "DOS860"}, {17, "DOS861"}, {18, "DOS863"}, {19, "DOS864"}, {20, "DOS865"},
                                                {21, "DOS869"}, {22, "DOS932"}, {27, "DOS866"}};
    static const std::map<int, int> ansi{{28, 1250}, {29, 1251}, {30, 1252}, {32, 1253}, {33, 1254}, {34, 1255}, {35, 1256},
                                         {36, 1257}, {37, 874},  {38, 932},  {39, 936},  {40, 949},  {41, 950},  {44, 1258}};
    // From 1 to 44 each number gets a name: 5 becomes ISO8859-4, 12 DOS850, 28 ANSI_1250. Numbers
    // above 10 that are in neither table, such as 23, fall back to ANSI_1252.
    if (!IsLive(output) || number < 1 || number > 44) return 1;
    std::string& name = output->file.codePage;
    if (dos.contains(number))
        name = dos.at(number);
    else if (number <= 10)
        name = number == 1 ? "ASCII" : "ISO8859-" + std::to_string(number - 1);
    else
        name = "ANSI_" + std::to_string(ansi.contains(number) ? ansi.at(number) : 1252);
    return 0;
}

int dwgdirect_setcolor_index(dwgoutput_s* output, int, int index, int fileColour) {
    if (!IsLive(output) || index < 0 || index > 255) return 1;
    // Not checked here: strokeOf turns numbers outside 0 to 255 into by layer.
    output->colours[index] = fileColour;
    return 0;
}

int dwgdirect_setcolor_visibility(dwgoutput_s* output, int, int index, int visible) {
    if (!IsLive(output) || index < 0 || index > 255) return 1;
    output->visible[index] = visible;
    return 0;
}

int dwgdirect_setfillmode(dwgoutput_s* output, int mode) { return keep(output, &dwgoutput_s::fillMode, mode, mode >= 0 && mode <= 3); }
int dwgdirect_setblockusage(dwgoutput_s* output, int usage) { return keep(output, &dwgoutput_s::useBlocks, usage != 0); }

int dwgdirect_setdefaulttextstyle(dwgoutput_s* output, const char* name) {
    // The name is converted before keep looks at the condition, hence orEmpty even for a null that
    // is then refused.
    return keep(output, &dwgoutput_s::defaultStyle, orEmpty(name), name && *name);
}

int dwgdirect_settextsizefactor_height(dwgoutput_s* output, double factor) {
    return keep(output, &dwgoutput_s::heightFactor, factor, factor > 0);
}

int dwgdirect_settextsizefactor_width(dwgoutput_s* output, double factor) {
    return keep(output, &dwgoutput_s::widthFactor, factor, factor > 0);
}

// For each of these callbacks null is allowed, and brings back the built-in choice.
int dwgdirect_setlayernamecallback(dwgoutput_s* output, dwgLayerName_t* f) { return keep(output, &dwgoutput_s::layerName, f); }
int dwgdirect_setlinetypecallback(dwgoutput_s* output, dwgLineType_t* f) { return keep(output, &dwgoutput_s::lineType, f); }
int dwgdirect_setsoftlinetypecallback(dwgoutput_s* output, dwgSoftLineType_t* f) { return keep(output, &dwgoutput_s::softLineType, f); }
int dwgdirect_settextstylecallback(dwgoutput_s* output, dwgTextStyle_t* f) { return keep(output, &dwgoutput_s::textStyle, f); }
int dwgdirect_setlineweightcallback(dwgoutput_s* output, dwgLineWeight_t* f) { return keep(output, &dwgoutput_s::lineWeight, f); }
int dwgdirect_setcolorcallback(dwgoutput_s* output, dwgColour_t* f) { return keep(output, &dwgoutput_s::colour, f); }
int dwgdirect_setrasterimageidcb(dwgoutput_s* output, dwgRasterImage_t* f) { return keep(output, &dwgoutput_s::rasterImage, f); }

int dwgdirect_addlayout(dwgoutput_s* output, const char* name, double width, double height, double* offsetX, double* offsetY) {
    if (!IsLive(output) || !name || !output->file.AddLayout(name, width, height)) return 1;
    *offsetX = *offsetY = 0;
    return 0;
}

int dwgdirect_activatelayout(dwgoutput_s* output, const char* name) {
    // An empty name is refused, because it stands for the model space in Activate.
    return IsLive(output) && name && *name && output->file.Activate(name) ? 0 : 1;
}

int dwgdirect_activatemodelspace(dwgoutput_s* output) { return IsLive(output) && output->file.Activate("") ? 0 : 1; }

int dwgdirect_addviewport(dwgoutput_s* output, double paperX, double paperY, double paperWidth, double paperHeight, double modelX0,
                          double modelY0, double modelX1, double modelY1, double angle) {
    if (!IsLive(output) || !(paperWidth > 0) || !(paperHeight > 0) || !(modelX0 < modelX1) || !(modelY0 < modelY1)) return 1;
    const double c = std::cos(angle), s = std::sin(angle);  // the corner stays in the model, and is seen turned back
    // For a quarter turn and a model area from (10,0) to (30,10), the corner is seen at (0,-10).
    // Half the size added gives the view's centre (10,-5), in the turned view's own axes.
    const Point_s corner{c * modelX0 + s * modelY0, c * modelY0 - s * modelX0};
    output->file.AddViewport({paperX + paperWidth / 2, paperY + paperHeight / 2}, paperWidth, paperHeight,
                             {corner.x + (modelX1 - modelX0) / 2, corner.y + (modelY1 - modelY0) / 2}, modelY1 - modelY0, -angle);
    return 0;
}

/*
 * Paints worlds with cairo, on screen windows as well as pages, and turns cairo images into
 * rasters and back. A Sheet_s describes the target; PaintWorld makes one Painter_c for it, which
 * looks up the segments near the sheet's area, sorts them and passes their records to Explode.
 * Explode calls the painter back with dots, strips, regions, texts and bitmaps. Thin lines on
 * images go straight into the pixels through Plotter_c, the rest through cairo; as both work on
 * the same image, each change between them has to pass through Begin or End.
 */
#include "lineara/paint.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "lineara/explode.h"
#include "lineara/fonts.h"
#include "lineara/presenter.h"
#include "lineara/primitives.h"
#include "lineara/unseen_text.h"
#include "lineara/worlds.h"
#include "pixela/map.h"
#include "pixela/raster.h"

namespace lineara {

namespace {

ras_image_s* (*acquireBitmap)(const char* name) = nullptr;
int (*releaseBitmap)(const char* name) = nullptr;

// Thin lines straight into the pixels of an image: many times faster than paths.
class Plotter_c {
public:
    static std::optional<Plotter_c> On(cairo_t* cairo) {  // only where user space is a shifted pixel space with a rectangular clip
        cairo_surface_t* surface = cairo_get_group_target(cairo);
        if (cairo_surface_get_type(surface) != CAIRO_SURFACE_TYPE_IMAGE) return {};
        const cairo_format_t format = cairo_image_surface_get_format(surface);
        if (format != CAIRO_FORMAT_RGB24 && format != CAIRO_FORMAT_ARGB32) return {};
        cairo_matrix_t m;
        cairo_get_matrix(cairo, &m);
        // A scaled or turned user space is left to cairo, as with a raster page at 50 percent.
        if (m.xx != 1 || m.yy != 1 || m.xy != 0 || m.yx != 0) return {};
        cairo_rectangle_list_t* clip = cairo_copy_clip_rectangle_list(cairo);
        // Cairo reports an error for a clip that is not made of rectangles, and an empty clip has
        // none; either way there is no plotter.
        const bool simple = clip->status == CAIRO_STATUS_SUCCESS && clip->num_rectangles == 1;
        const cairo_rectangle_t r = simple ? clip->rectangles[0] : cairo_rectangle_t{};
        cairo_rectangle_list_destroy(clip);
        if (!simple) return {};
        Plotter_c plotter;
        double dx, dy;
        // Cairo adds this offset itself; whoever writes to the pixels directly must do it too.
        cairo_surface_get_device_offset(surface, &dx, &dy);
        plotter.surface = surface;
        plotter.shift = {m.x0 + dx, m.y0 + dy};
        // The first and last pixel that lie wholly inside, both included: from 10.5 with width 5
        // these are 11 and 14.
        plotter.clip = {std::ceil(r.x + plotter.shift.x), std::ceil(r.y + plotter.shift.y), std::floor(r.x + r.width + plotter.shift.x) - 1,
                        std::floor(r.y + r.height + plotter.shift.y) - 1};
        // Held within the image, so that put can write without a test.
        plotter.clip.x0 = std::max(plotter.clip.x0, 0.0);
        plotter.clip.y0 = std::max(plotter.clip.y0, 0.0);
        plotter.clip.x1 = std::min(plotter.clip.x1, cairo_image_surface_get_width(surface) - 1.0);
        plotter.clip.y1 = std::min(plotter.clip.y1, cairo_image_surface_get_height(surface) - 1.0);
        return plotter;
    }

    // Flushing lets cairo finish pending drawing before the pixels are touched. Only the change
    // from cairo needs it, so repeated calls cost little.
    void Begin() {
        if (!plotting) cairo_surface_flush(surface);
        plotting = true;
        pixels = cairo_image_surface_get_data(surface);
        stride = cairo_image_surface_get_stride(surface);
    }
    void End() {  // before cairo draws again
        if (std::exchange(plotting, false)) cairo_surface_mark_dirty(surface);
    }

    void SetInk(const Ink_s& ink, bool halfTone) {
        const auto part = [](double v) { return uint32_t(std::lround(std::clamp(v, 0.0, 1.0) * 255)); };
        colour = 0xff000000 | part(ink.red) << 16 | part(ink.green) << 8 | part(ink.blue);
        half = halfTone;
    }

    void Dot(Point_s p) {
        const double x = std::floor(p.x + shift.x), y = std::floor(p.y + shift.y);
        if (x >= clip.x0 && x <= clip.x1 && y >= clip.y0 && y <= clip.y1) put(int(x), int(y));
    }

    // `way` is the length of the strip so far, for its dashes.
    void Line(Point_s a, Point_s b, const std::vector<double>& dashes, double dashLength, double& way) {
        a = a + shift;
        b = b + shift;
        const double length = std::hypot(b.x - a.x, b.y - a.y), start = way;
        // Counted in full before clipping, so that dashes keep their places when only a part is
        // painted anew.
        way += length;
        double from = 0, to = 1;  // the part within the clip
        // The line is cut once in x and once in y, each time narrowing from and to. The upper
        // bound reaches to the end of the last pixel. For a line from -10 to 30 and pixels 0 to 9,
        // from becomes 0.25 and to about 0.5.
        for (const auto& [s, d, low, high] :
             {std::array{a.x, b.x - a.x, clip.x0, clip.x1 + 0.999}, {a.y, b.y - a.y, clip.y0, clip.y1 + 0.999}}) {
            if (d == 0 && (s < low || s > high)) return;
            if (d == 0) continue;
            const double t0 = (low - s) / d, t1 = (high - s) / d;
            from = std::max(from, std::min(t0, t1));
            to = std::min(to, std::max(t0, t1));
        }
        if (!(from <= to)) return;
        const Point_s first = a + (b - a) * from, last = a + (b - a) * to;
        // One step for each pixel along the longer direction: from (0, 0) to (6, 3) there are 6
        // steps and 7 pixels. A line within one pixel has no step and still sets that pixel.
        const int steps =
            int(std::max(std::abs(std::floor(last.x) - std::floor(first.x)), std::abs(std::floor(last.y) - std::floor(first.y))));
        const Point_s step = steps ? (last - first) * (1.0 / steps) : Point_s{};
        for (int i = 0; i <= steps; ++i) {
            if (dashLength > 0 && !isInk(start + length * (from + (to - from) * i / std::max(steps, 1)), dashes, dashLength)) continue;
            // Rounding could carry a step just outside the clip, and put does not check.
            const int x = int(std::clamp(first.x + step.x * i, clip.x0, clip.x1)),
                      y = int(std::clamp(first.y + step.y * i, clip.y0, clip.y1));
            put(x, y);
        }
    }

private:
    // Pieces from zero up are ink, negative ones are gaps, and none counts for less than a pixel;
    // Strip adds up dashLength by the same rule. With 6 and -3, place 16 is 7 within the pattern
    // of 9, which is 1 into the gap, so the answer is false.
    static bool isInk(double at, const std::vector<double>& dashes, double dashLength) {
        at = std::fmod(at, dashLength);
        for (const double dash : dashes) {
            const double length = std::max(std::abs(dash), 1.0);
            if (at < length) return dash >= 0;
            at -= length;
        }
        return true;
    }
    void put(int x, int y) {
        if (!half || (x + y) % 2 == 0) reinterpret_cast<uint32_t*>(pixels + size_t(y) * stride)[x] = colour;
    }

    cairo_surface_t* surface = nullptr;
    unsigned char* pixels = nullptr;
    int stride = 0;
    Point_s shift;
    Box_s clip;
    uint32_t colour = 0;
    bool half = false, plotting = false;
};

// Moves a colour into the highlighted range: 3 becomes 203 and 155 becomes 171. What is already
// there stays, and any other colour, such as 30 or -1, becomes 200.
int highlighted(int colour) {
    if ((colour >= 166 && colour <= 181) || (colour >= 200 && colour < 220)) return colour;  // shifted by the caller
    return colour >= 150 && colour <= 165 ? colour + 16 : colour >= 0 && colour < 20 ? colour + 200 : 200;
}

bool isPlainUtf8(std::string_view text) {  // no wrong bytes, no surrogates or other characters that cairo refuses
    size_t bytes = 0;
    for (const char32_t c : Characters(text)) {
        if (c >= 0xd800) return false;
        bytes += c < 0x80 ? 1 : c < 0x800 ? 2 : 3;
    }
    return bytes == text.size();
}

bool isPdf(cairo_t* cairo) { return cairo_surface_get_type(cairo_get_target(cairo)) == CAIRO_SURFACE_TYPE_PDF; }

// Receives the pieces that Explode makes of the records and lives for one PaintWorld. It only
// refers to the sheet, which must outlive it. Highlight 1 is plain, 2 is half tone, and any other
// value takes the highlight colours and widths.
class Painter_c : public Shapes_i {
public:
    // The plotter reads matrix and clip once, here, so both must be set before the painter is
    // made.
    explicit Painter_c(const Sheet_s& s) : sheet(s), cairo(s.cairo), plotter(Plotter_c::On(s.cairo)) {
        cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
        cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    }
    ~Painter_c() override { useCairo(); }

    void Group(dxkgroup_s& group) {
        // Grown by the world's reach, converted from pixels to world units, so that segments just
        // outside whose lines stick into the area are found too.
        const Box_s area = group.FromWorld(sheet.area.Grown(group.world->reach * sheet.pixelsPerMillimetre / 4 / std::abs(sheet.place.xx)));
        std::vector<dxksegment_s*> segments = group.index.Find(area);
        // Later ones cover earlier ones, so lower layers come first and, within a layer, the lower
        // order.
        std::ranges::sort(segments, {}, [](const dxksegment_s* s) { return std::pair(s->layer, s->order); });
        for (dxksegment_s* s : segments)
            if (s->visible) Segment(*s);
    }

    void Segment(dxksegment_s& s) {
        const dxkgroup_s& group = *s.group;
        const Point_s origin = group.ToWorld(s.offset);
        segment = &s;
        highlight = sheet.screen ? s.highlight : 1;
        highlightWidth = s.highlightWidth;
        setPlace({group.scale.x, 0, 0, group.scale.y, origin.x, origin.y});
        const Box_s& box = s.graphics.box;
        // A segment smaller than a pixel becomes one dot in the first look that is in range and
        // visible, which spares Explode a lot of work in a drawing seen from afar. A greater reach
        // is excluded, as its lines may cover more than the box.
        if (plotter && s.graphics.reach <= 2 && box.Width() * std::abs(place.xx) < 1 && box.Height() * std::abs(place.yy) < 1) {
            for (const Record_s& record : s.graphics.records)
                if (const Look_s& look = s.graphics.looks[record.look]; IsInRange(look, seen) && inkOf(look.colour).visible)
                    return Dot(look, {box.x0, box.y0});
            return;
        }
        Draw(s.graphics);
    }

    // The same walk as for painting, but while isLaying is set only texts get through Draw, and
    // Text writes them unseen. It must be reset, or the painting that follows would be left with
    // nothing but texts.
    void LayTexts(dxkworld_s& world) {  // of a PDF, below all that is painted
        isLaying = true;
        for (const auto& group : world.groups)
            if (group->visible) Group(*group);
        isLaying = false;
    }

    void Over(const Graphics_s& graphics) {
        segment = nullptr;
        highlight = 1;
        setPlace({});
        Draw(graphics);
    }

private:
    void Draw(const Graphics_s& graphics) {
        const auto isText = [](const Record_s& record) { return record.kind == Kind_e::StrokeText || record.kind == Kind_e::SystemText; };
        for (const Record_s& record : graphics.records)
            if (IsInRange(graphics.looks[record.look], seen) && (!isLaying || isText(record))) Explode(graphics, record, seen, *this);
    }

    // Joins the transforms of group and sheet; neither turns, so the scales just multiply. With
    // scale 2 and origin 10 in the group, and 3 and 5 in the sheet, place gets scale 6 and origin
    // 35: 1 is 12 in the world and 41 on the sheet.
    void setPlace(const Transform_s& toWorld) {
        worldPlace = toWorld;
        const Transform_s& p = sheet.place;
        place = {toWorld.xx * p.xx, 0, 0, toWorld.yy * p.yy, toWorld.x * p.xx + p.x, toWorld.y * p.yy + p.y};
        const double fineness = sheet.screen ? 8 : 50;  // the points of a page are larger than pixels, and people zoom into a PDF
        seen = {2 / (std::abs(place.xx) + std::abs(place.yy)), sheet.pixelsPerMillimetre, sheet.range, true, fineness};
    }

    const Ink_s& inkOf(int colour) const { return (*sheet.inks)[colour >= 0 && colour < 256 ? colour : 1]; }
    bool isHighlighted() const { return highlight != 1 && highlight != 2; }

    // Needed before cairo draws after the plotter, or it would not know of the pixels that have
    // changed.
    void useCairo() {
        if (plotter) plotter->End();
    }
    void setSource(const Ink_s& ink, double alpha = 1) { cairo_set_source_rgba(cairo, ink.red, ink.green, ink.blue, alpha); }

    void Dot(const Look_s& look, Point_s p) override {
        const Ink_s& ink = inkOf(isHighlighted() ? highlighted(look.colour) : look.colour);
        if (!ink.visible) return;
        const double width = look.width * sheet.lineWidth * ink.widthFactor;
        const Point_s at = place(p);
        if (plotter && width <= 1) {
            plotter->Begin();
            plotter->SetInk(ink, false);
            plotter->Dot(at);
            return;
        }
        useCairo();
        setSource(ink);
        cairo_arc(cairo, at.x, at.y, width / 2, 0, 7);
        cairo_fill(cairo);
    }

    void Stroke(const Look_s& look, std::span<const Point_s> ofLetter) override {
        isLetter = true;
        Strip(look, ofLetter);
        isLetter = false;
    }

    void Strip(const Look_s& look, std::span<const Point_s> points) override {
        const Ink_s& ink = inkOf(isHighlighted() ? highlighted(look.colour) : look.colour);
        if (!ink.visible || points.size() < 2) return;
        const int pen = !isHighlighted() ? std::max(look.width, 1)
                        : isLetter       ? 1
                                         : std::max(look.width, highlightWidth);  // they stay legible
        const double width = pen * sheet.lineWidth * ink.widthFactor;
        std::vector<double> dashes = look.type > 1 ? LinePattern(look) : std::vector<double>();
        double dashLength = 0;
        // From millimetres to pixels. The sum uses the same least length as isInk, or the pattern
        // would drift.
        for (double& dash : dashes) {
            dash *= sheet.pixelsPerMillimetre;
            dashLength += std::max(std::abs(dash), 1.0);
        }

        const bool plot = plotter && width <= 1;
        if (plot) {
            plotter->Begin();
            plotter->SetInk(ink, highlight == 2);
        } else {
            useCairo();
        }
        // Runs on over the corners, so that dashes do not start anew at each point.
        double way = 0;
        Point_s last{Box_s::big, Box_s::big};
        for (size_t i = 1; i < points.size(); ++i) {
            Point_s a = points[i - 1], b = points[i];
            if (sheet.lineClip && !clipLine(a, b)) continue;
            a = place(a);
            b = place(b);
            if (plot) {
                plotter->Line(a, b, dashes, dashLength, way);
                continue;
            }
            // Pieces that meet stay one path, with round joins and running dashes; where the
            // user's clip has left a hole, a new one starts.
            if (a != last) cairo_move_to(cairo, a.x, a.y);
            cairo_line_to(cairo, b.x, b.y);
            last = b;
        }
        if (plot) return;
        setSource(ink, highlight == 2 ? 0.5 : 1);
        cairo_set_line_width(cairo, width);
        setDashes(dashes, width);
        cairo_stroke(cairo);
    }

    // The callback works in world coordinates, so the points go there and back by the inverse,
    // which needs a group scale other than 0. Any answer but 0 drops the piece.
    bool clipLine(Point_s& a, Point_s& b) const {
        a = worldPlace(a);
        b = worldPlace(b);
        if (sheet.lineClip(&a.x, &a.y, &b.x, &b.y, segment) != 0) return false;
        a = {(a.x - worldPlace.x) / worldPlace.xx, (a.y - worldPlace.y) / worldPlace.yy};
        b = {(b.x - worldPlace.x) / worldPlace.xx, (b.y - worldPlace.y) / worldPlace.yy};
        return true;
    }

    // Cairo wants line, gap, line, gap. Two pieces of the same kind in a row get a 0 between them:
    // 4, 2, -3 becomes 4, 0, 2, 3. At width 2 the pattern 6, -3, 0, -3 becomes 6, 3, 2, 3.
    void setDashes(const std::vector<double>& pattern, double width) {  // lines and gaps take turns, a dot is as long as wide
        std::vector<double> dashes;
        for (const double piece : pattern) {
            const bool line = piece >= 0;
            if (line != (dashes.size() % 2 == 0)) dashes.push_back(0);
            dashes.push_back(piece == 0 ? width : std::abs(piece));
        }
        // Cairo would repeat an odd list with lines and gaps exchanged, so a gap of 0 evens it
        // out. An empty list gives a solid line.
        if (dashes.size() % 2) dashes.push_back(0);
        cairo_set_dash(cairo, dashes.data(), int(dashes.size()), 0);
    }

    void Region(const Look_s& look, Region_e kind, std::span<const std::vector<Point_s>> contours) override {
        const bool letters = kind == Region_e::Letters;
        const int style = letters ? 1 : look.fillStyle;
        if (style < 1 || style > 5) {
            for (const auto& contour : contours) Strip(look, contour);
            return;
        }
        Ink_s ink = inkOf(letters ? look.colour : look.fillColour);
        // A colour that is invisible but covers still paints its solid fills, in white; letters
        // and patterns in it vanish.
        if (!ink.visible && !(ink.covers && kind == Region_e::Fill && style == 1)) return;
        const bool isCover = !ink.visible;
        if (isCover) ink.red = ink.green = ink.blue = 1;  // as the paper
        useCairo();
        Box_s box;
        for (const auto& contour : contours)
            for (const Point_s& corner : contour) {
                const Point_s p = place(corner);
                box.Add(p);
                &corner == &contour.front() ? cairo_move_to(cairo, p.x, p.y) : cairo_line_to(cairo, p.x, p.y);
            }
        setSource(ink);
        // The stroke is centred on the edge, so twice the margin widens the cover by one margin
        // outwards. The path is preserved for the fill that follows.
        if (isCover) {
            cairo_set_line_width(cairo, 2 * coverMargin * sheet.pixelsPerMillimetre);
            cairo_set_dash(cairo, nullptr, 0, 0);
            cairo_stroke_preserve(cairo);
        }
        // Smoothed edges would let a fine seam show between areas that touch; letters need the
        // smoothing.
        cairo_set_antialias(cairo, letters ? CAIRO_ANTIALIAS_DEFAULT : CAIRO_ANTIALIAS_NONE);
        if (style == 1 && (letters || !isHighlighted()))
            cairo_fill(cairo);
        else if (style == 1 || style == 3)
            fillHalf(ink);
        else
            fillPattern(style, box);
        cairo_set_antialias(cairo, CAIRO_ANTIALIAS_DEFAULT);
    }

    // In a PDF a text stays a text, which readers can search and copy. What no font of the machine has is drawn, over a text that is not
    // seen.
    bool Text(const Look_s& look, Font_c& font, const char* text, const Transform_s& letters) override {
        const Font_c::Face_s& face = font.Face();
        if (!isPdf(cairo)) return false;
        const bool isOfMachine =
            !face.family.empty() && std::ranges::none_of(Characters(text), [&font](char32_t c) { return font.Glyph(c).borrowed; });
        // While laying, a text in a font of the machine is left for the painting. While painting,
        // one with borrowed glyphs answers false, so that it is drawn over the unseen text laid
        // before. Only the other two cases go on.
        if (isLaying == isOfMachine) return isLaying;
        // Letters are measured by the height of capitals, cairo's fonts by the em: with capitals
        // of 0.7 em the font size becomes 1.43, which makes them 1 unit high.
        const double em = isLaying ? 1 : 1 / font.CapitalsOfEm();
        const Point_s at = place(letters({0, 0})), x = place(letters({em, 0})) - at, y = place(letters({0, -em})) - at;
        // The second test finds axes that span almost no area, a font matrix that cairo cannot
        // invert. While laying, nothing is laid then; while painting, the text is drawn instead.
        if (!isPlainUtf8(text) || !(std::abs(x.x * y.y - x.y * y.x) > 1e-6)) return isLaying;  // either would spoil the whole page
        const Ink_s& ink = inkOf(look.colour);
        if (!ink.visible) return true;
        const cairo_matrix_t shape{x.x, x.y, y.x, y.y, 0, 0};
        cairo_move_to(cairo, at.x, at.y);
        if (isLaying) {
            ShowUnseenText(cairo, font, text, shape);
            return true;
        }
        cairo_select_font_face(cairo, face.family.c_str(), face.italic ? CAIRO_FONT_SLANT_ITALIC : CAIRO_FONT_SLANT_NORMAL,
                               face.bold ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
        cairo_set_font_matrix(cairo, &shape);
        setSource(ink);
        cairo_show_text(cairo, text);
        cairo_new_path(cairo);
        return true;
    }

    void fillHalf(const Ink_s& ink) {  // every second pixel; on paper half as strong
        // A plotter means that user space is made of pixels, so a tile of 2 x 2 with two opposite
        // pixels set can be repeated; the clear ones let the ground show through.
        if (!plotter) {
            setSource(ink, 0.5);
            cairo_fill(cairo);
            return;
        }
        cairo_surface_t* tile = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 2, 2);
        cairo_t* pen = cairo_create(tile);
        cairo_set_source_rgb(pen, ink.red, ink.green, ink.blue);
        cairo_rectangle(pen, 0, 0, 1, 1);
        cairo_rectangle(pen, 1, 1, 1, 1);
        cairo_fill(pen);
        cairo_destroy(pen);
        cairo_set_source_surface(cairo, tile, 0, 0);
        cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_REPEAT);
        cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_NEAREST);
        cairo_fill(cairo);
        cairo_surface_destroy(tile);
    }

    // Lines and squares fixed to the world, so that a part painted anew fits its surroundings.
    void fillPattern(int style, Box_s box) {
        const double step = 3 * sheet.pixelsPerMillimetre;
        cairo_save(cairo);
        cairo_clip(cairo);
        double x0, y0, x1, y1;
        cairo_clip_extents(cairo, &x0, &y0, &x1, &y1);
        // Without this cut to what is seen, a region enlarged far beyond the window would take
        // countless steps.
        box = {std::max(box.x0, x0), std::max(box.y0, y0), std::min(box.x1, x1), std::min(box.y1, y1)};
        const Point_s origin{sheet.place.x, sheet.place.y};
        // The last grid line at or before from: with start 1 and step 3, 8 gives 7.
        const auto first = [step](double from, double start) { return start + std::floor((from - start) / step) * step; };
        cairo_set_line_width(cairo, std::max(sheet.lineWidth, 0.1));
        cairo_set_dash(cairo, nullptr, 0, 0);
        if (style == 4)
            for (double c = first(box.x0 - box.Height(), origin.x + origin.y); c < box.x1 + box.y1; c += step) {  // x + y = c
                cairo_move_to(cairo, c - box.y1, box.y1);
                cairo_line_to(cairo, c - box.y0, box.y0);
            }
        for (double y = first(box.y0, origin.y); style != 4 && y < box.y1; y += step) {
            const bool odd = std::llround((y - origin.y) / step) % 2 != 0;
            if (style == 2) {
                cairo_move_to(cairo, box.x0, y);
                cairo_line_to(cairo, box.x1, y);
            }
            for (double x = first(box.x0, origin.x); x < box.x1; x += step) {
                // Squares or uprights stand at every second column, shifted by one in the next
                // row: a chessboard for style 5 and, together with the level lines of style 2,
                // bricks two steps long.
                if ((std::llround((x - origin.x) / step) % 2 != 0) == odd) continue;
                if (style == 5) cairo_rectangle(cairo, x, y, step, step);
                if (style == 2) {
                    cairo_move_to(cairo, x, y);
                    cairo_line_to(cairo, x, y + step);
                }
            }
        }
        style == 5 ? cairo_fill(cairo) : cairo_stroke(cairo);
        cairo_restore(cairo);
    }

    void Bitmap(const Look_s& look, const char* name, Point_s corner, Point_s size) override {
        const Point_s low = place(corner), high = place(corner + size);
        ras_image_s* raster = acquireBitmap ? acquireBitmap(name) : nullptr;
        if (raster && low.x != high.x && low.y != high.y) {
            useCairo();
            DrawRaster(cairo, raster, low.x, high.y, (high.x - low.x) / ras_getwidth(raster), (low.y - high.y) / ras_getheight(raster));
        } else {
            const Point_s c[]{corner, {corner.x + size.x, corner.y}, corner + size, {corner.x, corner.y + size.y}};
            Strip(look, std::array{c[0], c[1], c[2], c[3], c[0], c[2]});
            Strip(look, std::array{c[1], c[3]});
        }
        if (releaseBitmap) releaseBitmap(name);
    }

public:
    static void DrawRaster(cairo_t* cairo, ras_image_s* raster, double x, double y, double scaleX, double scaleY) {
        cairo_surface_t* surface = ToSurface(raster);
        cairo_save(cairo);
        cairo_translate(cairo, x, y);
        cairo_scale(cairo, scaleX, scaleY);
        cairo_set_source_surface(cairo, surface, 0, 0);
        cairo_pattern_set_filter(cairo_get_source(cairo), scaleX >= 1 ? CAIRO_FILTER_NEAREST : CAIRO_FILTER_GOOD);
        cairo_rectangle(cairo, 0, 0, ras_getwidth(raster), ras_getheight(raster));
        cairo_fill(cairo);
        cairo_restore(cairo);
        cairo_surface_destroy(surface);
    }

private:
    const Sheet_s& sheet;
    cairo_t* cairo;
    std::optional<Plotter_c> plotter;
    Transform_s place, worldPlace;  // from the coordinates of what is drawn
    Seen_s seen;
    dxksegment_s* segment = nullptr;
    int highlight = 1, highlightWidth = 3;
    bool isLetter = false, isLaying = false;
};

void paintMaps(const dxkwindow_s* window, const Sheet_s& sheet) {
    const pxlmapset_s* set = window->maps;
    if (!set || !set->map) return;
    const Point_s scale = window->mapScale;
    for (const auto& level : set->map->levels)
        for (const auto& entry : level->entries) {
            const Point_s corner = sheet.place({entry->x * scale.x, entry->y * scale.y});
            // World y runs up while raster rows run down; place.yy is negative in a window, so the
            // minus makes the height positive.
            Painter_c::DrawRaster(sheet.cairo, entry->raster, corner.x, corner.y, entry->scale * scale.x * sheet.place.xx,
                                  -entry->scale * scale.y * sheet.place.yy);
        }
}

}  // namespace

Inks_t ScreenInks() {
    Inks_t inks;
    for (size_t i = 0; i < inks.size(); ++i) {
        const auto& c = Kit().colours[i];
        inks[i].red = c.red;
        inks[i].green = c.green;
        inks[i].blue = c.blue;
    }
    return inks;
}

// The unseen texts must come first to lie below the rest; the groups follow in their sequence and,
// on a screen, the overlay on top.
void PaintWorld(dxkworld_s* world, const Sheet_s& sheet) {
    Painter_c painter(sheet);
    if (isPdf(sheet.cairo)) painter.LayTexts(*world);
    for (const auto& group : world->groups)
        if (group->visible) painter.Group(*group);
    if (sheet.screen)
        for (const Graphics_s& graphics : world->overlay) painter.Over(graphics);
}

cairo_surface_t* ToSurface(ras_image_s* raster) {
    // The channels come from the row length, so rows may have no padding behind their pixels; the
    // divisor of at least 1 is for a raster of width 0.
    const int width = ras_getwidth(raster), height = ras_getheight(raster), channels = ras_stride(raster) / std::max(width, 1);
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    unsigned char* to = cairo_image_surface_get_data(surface);
    if (!to) return surface;
    for (int y = 0; y < height; ++y) {
        const unsigned char* from = ras_pixels(raster) + size_t(y) * ras_stride(raster);
        auto* row = reinterpret_cast<uint32_t*>(to + size_t(y) * cairo_image_surface_get_stride(surface));
        for (int x = 0; x < width; ++x, from += channels) {
            const uint32_t alpha = channels == 4 ? from[3] : 255;
            // Cairo wants colours multiplied by alpha: red 200 at alpha 128 is stored as 100.
            row[x] = alpha << 24 | from[0] * alpha / 255 << 16 | from[1] * alpha / 255 << 8 | from[2] * alpha / 255;
        }
    }
    cairo_surface_mark_dirty(surface);
    return surface;
}

// For image surfaces with 32 bits for each pixel. The top byte is dropped, and both sides go from
// row to row by their own stride.
ras_image_s* ToRaster(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    const int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
    ras_image_s* raster = ras_create(width, height, 24, 0);
    const unsigned char* from = cairo_image_surface_get_data(surface);
    if (!raster || !from) return raster;
    for (int y = 0; y < height; ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(from + size_t(y) * cairo_image_surface_get_stride(surface));
        unsigned char* to = ras_pixels(raster) + size_t(y) * ras_stride(raster);
        for (int x = 0; x < width; ++x, to += 3) {
            to[0] = (unsigned char)(row[x] >> 16);
            to[1] = (unsigned char)(row[x] >> 8);
            to[2] = (unsigned char)row[x];
        }
    }
    return raster;
}

void ShowPenWidths(dxkworld_s* world, const std::array<int, 256>& widths) {
    if (!IsLive(world)) return;
    world->penWidths.clear();
    if (std::ranges::any_of(widths, [](int width) { return width > 0; })) world->penWidths.assign(widths.begin(), widths.end());
    dxw_setworldbackground(world, world->background);  // paints all anew
}

void Paint(dxkwindow_s* window, cairo_t* cairo, const Area_s* only) {
    if (!IsLive(window) || !window->world) return;
    const Box_s& area = window->area;
    const double scaleX = window->width / area.Width(), scaleY = window->height / area.Height();
    Inks_t inks = ScreenInks();
    const std::vector<int>& penWidths = window->world->penWidths;
    const bool isPrinted = !penWidths.empty();
    // Pens go in as factors while lineWidth is 0.1 world units: pen 5 at 4 pixels for a unit gives
    // 2 pixels for a look of width 1. At least 1, so that no colour loses its lines.
    for (size_t i = 0; i < inks.size() && isPrinted; ++i) inks[i].widthFactor = std::max(penWidths[i], 1);
    Sheet_s sheet{.cairo = cairo,
                  .place = {scaleX, 0, 0, -scaleY, -area.x0 * scaleX, area.y1 * scaleY},
                  .area = area,
                  .lineWidth = isPrinted ? 0.1 * scaleX : 1,
                  .range = window->VisibleRange(),
                  .inks = &inks};
    cairo_save(cairo);
    cairo_rectangle(cairo, 0, 0, window->width, window->height);
    cairo_clip(cairo);
    if (only) {
        // World y runs up, so the upper edge in pixels comes from the higher corner. The clip
        // stays a single rectangle, which the plotter needs.
        const Point_s low = sheet.place({only->x0, only->y0}), high = sheet.place({only->x1, only->y1});
        const double left = std::floor(low.x), top = std::floor(high.y);
        cairo_rectangle(cairo, left, top, std::ceil(high.x) + 1 - left, std::ceil(low.y) + 1 - top);  // whole pixels
        cairo_clip(cairo);
        // Two pixels more, or lines beside the edge whose pixels reach in would be missing.
        sheet.area = Box_s{only->x0, only->y0, only->x1, only->y1}.Grown(2 * window->UnitsPerPixel());
    }
    // The background of a map goes before that of the world; a number outside the table falls back
    // to colour 0.
    const int colour = window->maps && window->maps->background >= 0 ? window->maps->background : window->world->background;
    const Ink_s& ground = inks[colour >= 0 && colour < 256 ? colour : 0];
    cairo_set_source_rgb(cairo, ground.red, ground.green, ground.blue);
    cairo_paint(cairo);
    paintMaps(window, sheet);
    PaintWorld(window->world, sheet);
    cairo_restore(cairo);
}

ras_image_s* Picture(dxkwindow_s* window) {
    if (!IsLive(window)) return nullptr;
    // Paint needs no more than a cairo context, so an image does as well as a screen. ToRaster
    // copies the pixels, and the surface can go at once.
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, window->width, window->height);
    cairo_t* cairo = cairo_create(surface);
    Paint(window, cairo);
    cairo_destroy(cairo);
    ras_image_s* raster = ToRaster(surface);
    cairo_surface_destroy(surface);
    return raster;
}

}  // namespace lineara

int dxa_setacquirebitmapcallback(ras_image_s* (*callback)(const char* name)) {
    lineara::acquireBitmap = callback;
    return 0;
}

int dxa_setreleasebitmapcallback(int (*callback)(const char* name)) {
    lineara::releaseBitmap = callback;
    return 0;
}

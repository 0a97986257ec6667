/*
 * Collects lines, arcs, areas, texts and symbols into one graphical segment for an object of a
 * drawing. Drawing calls go into a group that holds the current pen; a change of pen makes the
 * next call open another group, and Finish hands the segment over at the end. Coordinates are
 * expected on paper, so callers convert them with the tree's map first. The rest works out frames
 * around texts, measures text widths, and draws leader lines, which start where their owner's
 * callback says and prefer lines in hand to stored ones.
 */
#include "plana/trees/tree.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "lineara/text.h"
#include "plana/arcs.h"
#include "plana/state.h"
#include "plana/trees/blocks.h"
#include "plana/trees/leader_lines.h"

namespace drawings {

namespace {

std::unique_ptr<grprPathable_c> edge(const Vector_c& a, const Vector_c& b, double bulge) {  // primitives measure arcs to the other side
    if (IsStraight(bulge)) return std::make_unique<grprLineSegmentPrimitive_ci>(a, b);
    return std::make_unique<grprArcSegmentPrimitive_ci>(a, b, -bulge);
}

}  // namespace

Tree_c::Tree_c(const drObject_c& object, int level)
    : map(mapOf(object.GetViewId())),
      segment(std::make_unique<grprGraphicalSegment_ci>(object.GetId(), uint8_t(0), int16_t(1), uint8_t(1), grprDrawState{},
                                                        static_cast<int16_t>(level), static_cast<int16_t>(object.GetType()))) {}

// Forgetting the group is what makes a new pen take effect, since colour and line type belong to
// the group. An unchanged pen returns early and so doesn't split the primitives into needless
// groups.
void Tree_c::Pen(int newColour, int newType, int newWidth) {
    if (newColour == colour && newType == lineType && newWidth == lineWidth) return;
    colour = newColour;
    lineType = newType;
    lineWidth = newWidth;
    group = nullptr;
}

// The group is created by the first primitive that needs it, so changing the pen without drawing
// leaves no empty group behind. The segment owns it; `group` only points to it.
grprGraphicalPrimitiveGroup_ci& Tree_c::Group() {
    if (!group) {
        auto fresh = std::make_unique<grprGraphicalPrimitiveGroup_ci>(
            static_cast<uint8_t>(std::max(colour, 0)), static_cast<int16_t>(lineType), static_cast<uint8_t>(lineWidth), grprDrawState{});
        group = fresh.get();
        segment->Add(std::move(fresh));
    }
    return *group;
}

// Leaves gaps where the line runs through one of the `interrupted` rectangles. Arcs and circles
// don't go through here and are not interrupted.
void Tree_c::Line(const Vector_c& a, const Vector_c& b) {
    std::vector<std::pair<double, double>> covered;
    for (const Rect_s& text : interrupted)
        if (const auto piece = text.Clip(a, b)) covered.push_back(*piece);
    if (covered.empty()) {
        Group().Add(new grprLineSegmentPrimitive_ci(a, b));
        return;
    }
    // This empty piece at the end makes the loop draw what remains after the last gap. With gaps
    // of 0.2 to 0.5 and 0.4 to 0.6, the line is drawn from 0 to 0.2 and from 0.6 to 1; `reached`
    // merges the overlap.
    covered.emplace_back(1, 1);
    std::ranges::sort(covered);
    double reached = 0;
    for (const auto& [from, to] : covered) {
        if (from > reached) Group().Add(new grprLineSegmentPrimitive_ci(a + (b - a) * reached, a + (b - a) * from));
        reached = std::max(reached, to);
    }
}
void Tree_c::Arc(const Vector_c& a, const Vector_c& b, double bulge) { Group().Add(edge(a, b, bulge).release()); }
void Tree_c::Circle(const Vector_c& centre, double radius) {
    if (radius > 0) Group().Add(new grprCirclePrimitive_ci(centre, radius));
}

void Tree_c::Strip(const std::vector<Vector_c>& points, bool closed) {
    // An open strip has one line fewer than it has points, a closed one as many. Adding to `i`,
    // not subtracting from the size, keeps an empty list from wrapping round.
    for (size_t i = 0; i + !closed < points.size(); ++i) Line(points[i], points[(i + 1) % points.size()]);
}

void Tree_c::Outline(const std::vector<drVertex_s>& v, bool closed) {
    for (size_t i = 0; i + !closed < v.size(); ++i) Arc(v[i].point, v[(i + 1) % v.size()].point, v[i].bulge);
}

// The first loop is the outline and keeps its arcs; further ones are holes, made of chords that
// stay within 0.05. Nothing is drawn without a fill style or with fewer than two vertices in the
// outline.
void Tree_c::Area(const std::vector<std::vector<drVertex_s>>& loops, const grprDrawState& fill) {
    if (fill.style == 0 || loops.empty() || loops[0].size() < 2) return;
    auto outline = std::make_unique<grprPathPrimitive_ci>();
    for (size_t i = 0; i < loops[0].size(); ++i)
        outline->Add(edge(loops[0][i].point, loops[0][(i + 1) % loops[0].size()].point, loops[0][i].bulge));
    auto area = std::make_unique<grprAreaPrimitive_ci>(std::move(outline));
    for (size_t loop = 1; loop < loops.size(); ++loop) {
        const std::vector<Vector_c> points = Chords(loops[loop], true, 0.05);
        auto inner = std::make_unique<grprPathPrimitive_ci>();
        for (size_t i = 0; i + 1 < points.size(); ++i) inner->Add(new grprLineSegmentPrimitive_ci(points[i], points[i + 1]));
        area->AddInner(std::move(inner));
    }
    auto filled = std::make_unique<grprGraphicalPrimitiveGroup_ci>(static_cast<uint8_t>(std::max(colour, 0)), int16_t(1), uint8_t(1), fill);
    filled->Add(std::move(area));
    Add(std::move(filled));
}

void Tree_c::Solid(const std::vector<Vector_c>& corners, int fillColour) {
    std::vector<drVertex_s> loop;
    for (const Vector_c& p : corners) loop.push_back({p, 0});
    grprDrawState fill;
    grprDrawState_Init(fill, static_cast<uint8_t>(std::max(fillColour, 0)), 1);
    Area({loop}, fill);
}

// The graphics kit knows no underlined fonts.
static drFont_s withoutLine(drFont_c font) {
    font.SetUnderlined(false);
    return font.Record();
}

// The font's colour applies to this text only: the pen is set back at the end, so what the caller
// draws next keeps its own. An underline is drawn as a line a fifth of the height below.
void Tree_c::Text(const std::string& text, const drFont_c& font, const Vector_c& lowerLeft, double angle) {
    if (text.empty()) return;
    const int before = colour;
    Pen(font.GetColour(), lineType, lineWidth);
    const drFont_s record = withoutLine(font);
    if (font.IsUnderlined()) {
        const Vector_c below = lowerLeft + turned({0, -0.2 * font.GetHeight(), 0}, angle);
        Line(below, below + turned({widthOf(text, font), 0, 0}, angle));
    }
    Group().Add(
        new grprTextPrimitive_ci(text, record.FontName.empty() ? "romsim" : record.FontName, lowerLeft, angle, font.GetHeight(), 0));
    Pen(before, lineType, lineWidth);
}

// One of the two dimensions keeps the sign of the size and the other is always positive, so a
// negative size affects one direction only.
void Tree_c::Symbol(const std::string& library, int number, const Vector_c& at, double size, double angle) {
    Group().Add(new grprSymbolPrimitive_ci(library, number, at, size, std::abs(size), angle, 0));
}

// For a tip at the origin, direction x, length 5 and width 2, the ends are (-5, 1) and (-5, -1).
// Shapes that aren't listed draw nothing.
void Tree_c::Arrow(int shape, const Vector_c& tip, const Vector_c& direction, double length, double width) {
    const Vector_c along = geometry::Normalised(direction), across{-along.y, along.x, 0};
    const Vector_c foot = tip - along * length;
    const Vector_c left = foot + across * (width / 2), right = foot - across * (width / 2);
    switch (shape) {
        case 1: Strip({left, tip, right}); break;
        case 2: Solid({left, tip, right}, colour); break;
        case 3: Line(tip - (along + across) * (width / 2), tip + (along + across) * (width / 2)); break;
        case 4: {
            grprDrawState solid;
            grprDrawState_Init(solid, static_cast<uint8_t>(std::max(colour, 0)), 1);
            const Vector_c r = along * (width / 2);
            // Two half circles make a filled disc around the tip, with the width as its diameter.
            Area({{{tip - r, 0.5}, {tip + r, 0.5}}}, solid);
            break;
        }
        case 5: Circle(tip, width / 2); break;
        // Two open heads, one behind the other: the second has its tip at the foot of the first.
        case 6:
            Strip({left, tip, right});
            Strip({left - along * length, foot, right - along * length});
            break;
    }
}

// Must be the last call, because it gives the segment away. An object that drew nothing yields
// null instead of an empty segment.
Tree_t Tree_c::Finish() { return segment->m_Children.empty() ? nullptr : std::move(segment); }

// Frames ------------------------------------------------------------------------------------------------------------------------------

namespace {

constexpr double air = 1;  // between text and frame

}  // namespace

Frame_s frameAround(int type, double width, double height) {
    const double x0 = -air, y0 = -air, x1 = width + air, y1 = height + air, middle = height / 2, h = y1 - y0;
    const Vector_c centre{width / 2, middle, 0};
    const auto at = [](double x, double y, double bulge = 0) { return drVertex_s{{x, y, 0}, bulge}; };
    switch (type) {
        case 2: return {{at(x0, y0), at(x1, y0), at(x1, y1), at(x0, y1)}};
        case 3: return {{at(x0, y0), at(x1, y0, -0.5), at(x1, y1), at(x0, y1, -0.5)}};  // half circles at both ends
        case 4: {
            // The circle passes through the corners of the widened box. A text of 6 x 4 widens to
            // 8 x 6, whose diagonal is 10, so the radius is 5.
            const double r = std::hypot(x1 - x0, h) / 2;
            return {{at(centre.x - r, middle, -0.5), at(centre.x + r, middle, -0.5)}};
        }
        case 5: return {{at(x0, y0), at(x1, y0), at(x1 + h / 3, middle), at(x1, y1), at(x0, y1), at(x0 - h / 3, middle)}};
        case 6:
            // The half diagonals are the full width and height of the widened box, which puts its
            // corners exactly on the sides of the rhombus.
            return {{at(centre.x, centre.y - h), at(centre.x + (x1 - x0), middle), at(centre.x, centre.y + h),
                     at(centre.x - (x1 - x0), middle)}};
        case 7: return {{at(0, y0 / 2), at(width, y0 / 2)}, false};
        // The sides rise at 45 degrees and touch the upper corners of the widened box.
        case 8: return {{at(x0 - h, y0), at(x1 + h, y0), at(centre.x, y1 + (x1 - x0) / 2)}};
        default: return {{}, true};
    }
}

// The text's own box is always included, so a frame never makes the size smaller and an unknown
// type gives just the text. 20 x 4 becomes 22 x 6 with frame 2, and 20 x 4.5 with frame 7.
Vector_c frameSize(int type, double width, double height) {
    const Frame_s frame = frameAround(type, width, height);
    geometry::Extrema_c box;
    box.Add(Vector_c{});
    box.Add(Vector_c{width, height, 0});
    for (const Vector_c& p : Chords(frame.outline, frame.closed, 0.05)) box.Add(p);
    return box.max - box.min;
}

double widthOf(const std::string& text, const drFont_c& font) {
    const std::string name = withoutLine(font).FontName;
    // The font has to be set before the length is asked for, as the kit measures with its current
    // one. If setting it fails, the second set of calls measures instead.
    if (dxg_settext(name.c_str(), 0, 1, 0, 0, font.GetHeight(), 0) == 0) return dxg_gettextlength(text.c_str());
    dxr_settext_font(name.c_str());
    dxr_settext_size(0, font.GetHeight());
    return dxr_gettextlength(text.c_str());
}

bool DrawingTexts_i::CheckFont(std::string& name) {  // false: it names one that exists now
    if (lineara::IsFont(name)) return true;
    name = "romsim";
    return false;
}

double DrawingTexts_i::GetTextWidth(const std::string& text, const drFont_c& font) { return widthOf(text, font); }

// Leader lines ------------------------------------------------------------------------------------------------------------------------

std::vector<drLeaderLine_s>& leaderLinesInHand() {
    static std::vector<drLeaderLine_s> lines;
    return lines;
}

std::vector<drLeaderLine_s> leaderLinesOf(int owner) {
    std::vector<drLeaderLine_s> lines;
    for (const int id : grdbRelation_c::GetIDsOfChildren(owner, GR_O_LEADERLINE)) {
        // A line in hand replaces the stored one with the same identifier, so the drawing follows
        // a change before it is written.
        const auto inHand = std::ranges::find(leaderLinesInHand(), id, &drLeaderLine_s::id);
        drLeaderLine_s line;
        if (inHand != leaderLinesInHand().end())
            lines.push_back(*inHand);
        else if (all().ReadRecord(id, line))
            lines.push_back(line);
    }
    // drawLeaderLines reads the second point without asking, so shorter lines have to go here.
    std::erase_if(lines, [](const drLeaderLine_s& line) { return line.points.size() < 2; });
    return lines;
}

void drawLeaderLines(Tree_c& tree, const drObject_c& owner, int colour, const drArrow_s& arrow, const LeaderBegin_t& begin) {
    drawLeaderLines(tree, owner, colour, arrow, begin, {});
}

void drawLeaderLines(Tree_c& tree, const drObject_c& owner, int colour, const drArrow_s& arrow, const LeaderBegin_t& begin,
                     const LeaderLook_s& look) {
    for (const drLeaderLine_s& line : leaderLinesOf(owner.GetId())) {
        std::vector<Vector_c> points;
        for (const Vector_c& p : line.points) points.push_back(tree.map.ToPaper(p));
        // The stored first point is not used: the line starts where the owner's frame faces the
        // next point, and so follows when the text moves or changes its size.
        points.front() = begin(points[1]);
        // Only lines without a bend can be too short; one with further points is drawn whatever
        // its length.
        if (points.size() == 2 && geometry::Distance(points[0], points[1]) < look.shortest) continue;
        // The level piece is added only if the next point lies further aside than it is long. With
        // a shoulder of 5 and a next point 30 to the left, the line first goes 5 to the left.
        if (const double aside = points[1].x - points[0].x; look.shoulder > 0 && std::abs(aside) > look.shoulder)
            points.insert(points.begin() + 1, points[0] + Vector_c{std::copysign(look.shoulder, aside), 0, 0});
        // A segment inside the owner's that keeps its own identifier, so that it can be picked.
        auto segment = std::make_unique<grprGraphicalSegment_ci>(line.id, static_cast<uint8_t>(std::max(colour, 0)), int16_t(1), uint8_t(1),
                                                                 grprDrawState{}, int16_t(LEVEL_MARK), int16_t(-GR_O_LEADERLINE));
        for (size_t i = 0; i + 1 < points.size(); ++i) segment->Add(new grprLineSegmentPrimitive_ci(points[i], points[i + 1]));
        // The arrow is drawn with the tree's pen, while the lines carry the colour in their
        // segment, so both have to be given it.
        tree.Pen(colour);
        tree.AddWith(std::move(segment),
                     [&] { tree.Arrow(arrow.type, points.back(), points.back() - points[points.size() - 2], arrow.width, arrow.height); });
    }
}

}  // namespace drawings

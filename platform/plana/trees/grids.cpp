// Grid lines, section marks, detail marks, frames and labels of views.

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "geometry/vector_math.h"
#include "plana/contents.h"
#include "plana/list.h"
#include "plana/making/grid_labels.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/trees/blocks.h"
#include "plana/trees/tree.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"
#include "voluma/unroll.h"

using geometry::Normalised;

namespace drawings {

namespace {

// `addition`: what stands behind the first line.
std::vector<Block_s> linesOfTag(const drContent_s& tag, const ContentSource_s& source, const std::string& addition = {}) {
    // The result holds one laid-out block for each element line, in order. A tag without content
    // gives an empty list, so callers measure and draw nothing for it.
    std::vector<Block_s> lines;
    if (!tag.content) return lines;
    for (auto line : linesOf(all().GetStoredText(tag.content), source)) {
        constexpr int text = 1;
        // The addition goes behind the first line, and that line must have elements, because the
        // new one is a copy of its last element. The copy takes over everything but kind and text.
        if (lines.empty() && !addition.empty() && !line.empty()) {
            drMarkElement_s last = line.back();
            last.kind = text;
            last.text = "  " + addition;
            line.push_back(last);
        }
        lines.push_back(layOut({line}));
    }
    return lines;
}

// The addition counts here too, so the width agrees with what drawTag draws for the same
// arguments. A tag without content is 0 wide.
double widthOfTag(const drContent_s& tag, const ContentSource_s& source, const std::string& addition) {
    double width = 0;
    for (const Block_s& line : linesOfTag(tag, source, addition)) width = std::max(width, line.width);
    return width;
}

enum Side_e { AROUND, TO_THE_LEFT, TO_THE_RIGHT };  // of its place

// A tag's element lines, one below the other. Alignment 0 begins at its place, 2 ends there.
void drawTag(Tree_c& tree, const drContent_s& tag, const ContentSource_s& source, const Vector_c& at, double step, Side_e side,
             const std::string& addition) {
    // A tag aligned 0 or 2 keeps that alignment on either side; a centred one beside a symbol is
    // turned so that it grows away from the symbol.
    constexpr int begins = 0, centred = 1, ends = 2;
    int alignment = drContentItem_c(const_cast<drContent_s*>(&tag)).GetAlignment();
    if (alignment == centred && side != AROUND) alignment = side == TO_THE_LEFT ? ends : begins;  // else it lies on what it stands beside
    double y = at.y + tag.VerticalOffset - step;
    for (const Block_s& line : linesOfTag(tag, source, addition)) {
        const double x = at.x + tag.HorizontalOffset - (alignment == begins ? 0 : alignment == ends ? line.width : line.width / 2);
        draw(tree, line, {x, y, 0}, 0, 0, 0);
        y -= 1.5 * line.height;
    }
}

// The texts of all elements of all lines are joined without separators before they are compared. A
// tag without content equals an empty name, which does no harm here because the callers merely
// clear its content.
bool saysOnly(const std::string& name, const drContent_s& tag, const ContentSource_s& source) {
    std::string text;
    if (tag.content)
        for (const auto& line : linesOf(all().GetStoredText(tag.content), source))
            for (const drMarkElement_s& e : line) text += e.text;
    return text == name;
}

// One single element must equal the name in full. With the name "A", an element "A-A" does not
// count, nor do two elements that make up the name together.
bool tells(const std::string& name, const drContent_s& tag, const ContentSource_s& source) {  // among other things
    if (tag.content)
        for (const auto& line : linesOf(all().GetStoredText(tag.content), source))
            if (std::ranges::count(line, name, &drMarkElement_s::text)) return true;
    return false;
}

// Places of the five tags around a symbol or line: 1 above it, 2 below, 3 left, 4 right, 5 below that one. What stands there is `width`
// wide; `tip` tells what else they keep off, from there.
void drawTags(Tree_c& tree, const std::array<drContent_s, 5>& tags, const ContentSource_s& source, const Vector_c& at, double size,
              const std::string& behindFirst = {}, double width = 0, const Vector_c& tip = {}) {
    // With no content in any tag this is 5, which matches no index, and then `behindFirst` is not
    // drawn at all.
    const size_t first = size_t(std::ranges::find_if(tags, [](const drContent_s& tag) { return tag.content != 0; }) - tags.begin());
    const auto addition = [&](size_t i) { return i == first ? behindFirst : std::string(); };
    // The side tags must clear the symbol and also the texts above and below it, so half of the
    // widest counts, plus 2. A symbol of size 10 under a text 24 wide puts them 14 from the
    // middle.
    const double beside =
        std::max({size, width, widthOfTag(tags[0], source, addition(0)), widthOfTag(tags[1], source, addition(1))}) / 2 + 2;
    // Offsets from `at`, in the order of the tags. With size 10 and no tip the first tag stands at
    // 6 and the second at -6, less its step of 2.5, so at -8.5. A tip at x = -20 pushes the left
    // tag out to at least -22, and the fifth drops by the size or by 4, whichever is more.
    const struct {
        Vector_c at;
        double step;
        Side_e side;
    } places[] = {{{0, std::max(size / 2, tip.y) + 1, 0}, 0, AROUND},
                  {{0, std::min(-size / 2, tip.y) - 1, 0}, 2.5, AROUND},
                  {{-std::max(beside, 2 - tip.x), 0, 0}, 1.25, TO_THE_LEFT},
                  {{std::max(beside, 2 + tip.x), 0, 0}, 1.25, TO_THE_RIGHT},
                  {{std::max(beside, 2 + tip.x), -std::max(size, 4.0), 0}, 1.25, TO_THE_RIGHT}};
    for (size_t i = 0; i < tags.size(); ++i) drawTag(tree, tags[i], source, at + places[i].at, places[i].step, places[i].side, addition(i));
}

}  // namespace

namespace {

// Measuring and drawing both take the font from here. If they used different ones, frames and
// offsets would no longer fit the name.
drFont_c labelFont(const drGridLine_s& g) {
    return drFont_c(drFont_s{fontOption("QZ_GRID_TEXT_FONT", g.FontName), g.text_colour, g.text_height});
}

struct LabelFrame_s {  // around the name of a line, from its lower left corner
    LabelFrame_s(const drGridLine_s& g, double textWidth) : height(g.text_height) {
        constexpr int longOne = 3, circle = 4;
        constexpr double widest = 1000;
        // A value of 0 or less leaves the frame to follow the text. The upper cap bounds the
        // search below.
        const double fixed = std::min(doubleOption("QZ_DRAWING_GRID_LABEL_FRAME_FIXED_WIDTH", 0), widest);
        type = g.text_frame;
        width = textWidth;
        if (fixed > 0) {
            // Searches by halving for the inner width whose finished frame is as wide as the
            // option says, which relies on frames growing with what they hold. From 40 it takes 16
            // rounds to get the interval below 0.001. The width of the text plays no part, so a
            // long name can reach beyond the frame.
            double least = 0, most = fixed;
            while (most - least > 0.001) {
                width = (least + most) / 2;
                (frameSize(type, width, height).x < fixed ? least : most) = width;
            }
        } else if (type == circle && width > 2 * height) {
            // With a text height of 5, a name 12 wide exceeds 10 and gets the long frame, while
            // one 9 wide keeps its circle. A fixed width skips this change of type.
            type = longOne;  // a circle around "+3600" would hide half of the view
        }
        // This has to come last, since both type and width may have changed above.
        size = frameSize(type, width, height);
    }
    int type = 0;
    // The frame outline is built from these again when it is drawn, so they must be the values
    // that gave `size`.
    double width, height;  // of what it is made around
    Vector_c size;
};

// Answers `far` where the two can't be compared: without a current drawing or view, in different
// views, or when they aren't parallel. Callers compare the result with label sizes, so `far` means
// that the labels don't meet.
double distanceOnPaper(const drGridLine_s& a, const drGridLine_s& b) {  // between parallel lines
    constexpr double far = 1e9;
    const drView_s* view = state().current ? state().current->View(a.view) : nullptr;
    const Vector_c along = Normalised(a.points[1] - a.points[0]), other = Normalised(b.points[1] - b.points[0]);
    // The limit allows a turn of about 0.8 degrees. Lines that run in opposite directions give -1
    // and count as far apart, since the same end number would then lie on opposite sides.
    if (!view || a.view != b.view || geometry::Dot(along, other) < 0.9999) return far;
    return geometry::Length(geometry::Cross(b.points[0] - a.points[0], along)) / view->scale;
}

// Where the stroke to a label begins: behind those that stand nearer in its way.
double labelsBefore(const grclaGridLine_c& line, int end) {
    const drGridLine_s& g = line.Fields();
    // In `places`, 16 stands for the label at the start and 32 for the one at the end. Both this
    // bit and GRID_SHOWN must be set, hence the comparison with the whole mask below.
    const int shown = GRID_SHOWN | (end ? 32 : 16);
    double reach = 0;
    if (!state().current) return reach;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, g.view)) {
        const auto* other = id == g.id ? nullptr : state().current->store.Get<drGridLine_s>(id);
        if (!other || (other->places & shown) != shown || other->hidden) continue;
        // A neighbour is in the way when it lies in the same line, or so close that half the
        // height of its label reaches over to this one.
        if (!areInOneLine(g, *other) && distanceOnPaper(g, *other) >= gridLabelHeight(*other) / 2) continue;
        if (geometry::Length(other->pulled[size_t(end)]) > 0) continue;  // by hand, out of the line
        // The far edge of the other label, measured from the end of the line: an offset of 10 and
        // a label 8 long give 18. If the own label begins at 30, the stroke runs from 18 to 30.
        const double to = (end ? other->offset2 : other->offset) + other->end_offset[size_t(end)] + gridLabelLength(*other);
        // Labels that reach as far as the own one or farther are left out, so the stroke can't
        // begin behind its own tip.
        if (to < line.GetLabelDistance(end)) reach = std::max(reach, to);
    }
    return reach;
}

}  // namespace

// The extent of the framed label in the direction of its line: its width for a line that runs
// mostly along x, its height otherwise. gridLabelHeight gives the other extent, so the two must
// keep the same test.
double gridLabelLength(const drGridLine_s& g) {
    const Vector_c size = LabelFrame_s(g, widthOf(g.text, labelFont(g))).size, along = g.points[1] - g.points[0];
    return std::abs(along.x) > std::abs(along.y) ? size.x : size.y;
}

double gridLabelHeight(const drGridLine_s& g) {
    const Vector_c size = LabelFrame_s(g, widthOf(g.text, labelFont(g))).size, along = g.points[1] - g.points[0];
    return std::abs(along.x) > std::abs(along.y) ? size.y : size.x;
}

// Start is compared with start and end with end. Two lines along the same axis with different
// lengths, or drawn in opposite directions, do not count as one.
bool areInOneLine(const drGridLine_s& a, const drGridLine_s& b) {
    constexpr double same = 1;  // in the model
    return geometry::Distance(a.points[0], b.points[0]) < same && geometry::Distance(a.points[1], b.points[1]) < same;
}

// Labels are centred on their lines, so they touch when the lines are closer than half of both
// heights together: two labels 8 high need 8 between their lines.
bool doLabelsMeet(const drGridLine_s& a, const drGridLine_s& b) {
    return areInOneLine(a, b) || distanceOnPaper(a, b) < (gridLabelHeight(a) + gridLabelHeight(b)) / 2;
}

// Moves the label outwards in steps of 2 until it is clear of the labels of lines at another
// angle, trying 30 offsets from the wanted one. If none is free, or there is no view, the wanted
// offset comes back unchanged.
double offsetBesideTurned(const drGridLine_s& line, int end, const std::vector<drGridLine_s>& others) {
    constexpr double apart = 1, step = 2, farthest = 60;
    const double wanted = end ? line.offset2 : line.offset;
    const drView_s* view = state().current ? state().current->View(line.view) : nullptr;
    if (!view) return wanted;
    const ViewMap_c map(*view);
    // Unit direction on paper that leads out of the line at end `at`, away from the opposite end.
    const auto outOf = [&map](const drGridLine_s& g, int at) {
        return Normalised(map.ToPaper(g.points[size_t(at)]) - map.ToPaper(g.points[size_t(1 - at)]));
    };
    const auto centreOf = [&](const drGridLine_s& g, int at, double offset) {
        return map.ToPaper(g.points[size_t(at)]) + outOf(g, at) * (offset + gridLabelLength(g) / 2);
    };
    // For parallel lines the cross product is 0 and for perpendicular ones the dot product is, so
    // both kinds of neighbour are left out. What remains is turned against this line's axes by
    // more than about 0.3 degrees.
    const auto isTurned = [&](const drGridLine_s& other) {
        constexpr double same = 0.005;
        const Vector_c a = outOf(line, 1), b = outOf(other, 1);
        return std::min(std::abs(geometry::Dot(a, b)), std::abs(geometry::Cross(a, b).z)) > same;
    };
    // Centre and length of each label that may be in the way. They don't depend on the offset
    // being tried, so they are worked out once before the search.
    std::vector<std::pair<Vector_c, double>> labels;
    for (const drGridLine_s& other : others)
        for (const int at : {0, 1})
            if (other.places & GRID_SHOWN && other.places & (at ? 32 : 16) && isTurned(other))
                labels.emplace_back(centreOf(other, at, at ? other.offset2 : other.offset), gridLabelLength(other));
    const double length = gridLabelLength(line);
    for (double offset = wanted; offset < wanted + farthest; offset += step) {
        const Vector_c centre = centreOf(line, end, offset);
        // Each label is taken as a circle as wide as its length, with a gap of 1. Two labels 8
        // long need their centres at least 9 apart.
        if (std::ranges::none_of(
                labels, [&](const auto& label) { return geometry::Distance(label.first, centre) < (length + label.second) / 2 + apart; }))
            return offset;
    }
    return wanted;
}

Tree_t drawGridLine(const drObject_c& object) {
    const auto& line = static_cast<const grclaGridLine_c&>(object);
    const drGridLine_s& g = line.Fields();
    // The bits for the two labels have no effect without this one: the whole line stays undrawn.
    if (!(g.places & GRID_SHOWN)) return nullptr;
    Tree_c tree(object, LEVEL_GRID);
    const auto points = grgrGridLinePointsCalculator_c::CreateNewInstance(line);
    const Vector_c a = tree.map.ToPaper(points->GetLineStart()), b = tree.map.ToPaper(points->GetLineEnd());
    const Vector_c along = Normalised(b - a);
    // A direction has length 1, so anything below one half means that the ends fall together on
    // paper and there is no way to point the labels.
    if (geometry::Length(along) < 0.5) return nullptr;
    const drFont_c font = labelFont(g);
    const double width = widthOf(g.text, font);
    const LabelFrame_s around(g, width);
    const Vector_c& size = around.size;
    // Draws one end: the stroke, then the frame and the name. `out` must be a unit vector that
    // leads away from the line, which is why the start is called with `-along`.
    const auto end = [&](const Vector_c& from, const Vector_c& out, int which) {
        const double offset = line.GetLabelDistance(which);
        const Vector_c& pulled = g.pulled[size_t(which)];
        const Vector_c tip = from + out * offset + pulled;
        // Set anew for each end, because the frame of the end drawn before leaves another line
        // type and width behind.
        tree.Pen(g.line_colour, g.line_type);
        if (geometry::Length(pulled) > 0) {  // straight on, then over to the label
            // The bend lies at half the offset: with an offset of 20 the stroke goes 10 straight
            // on and then slants to the moved label. This path does not ask labelsBefore, which
            // works for labels still in line.
            const Vector_c knee = from + out * (offset / 2);
            tree.Line(from, knee);
            tree.Line(knee, tip);
        } else
            tree.Line(from + out * labelsBefore(line, which), tip);
        if (g.text.empty()) return;  // nobody reads an empty frame
        Frame_s frame = frameAround(around.type, around.width, around.height);
        const double air = frame.outline.empty() ? 1 : 0;  // letters without a frame stand off the line
        // The frame touches the tip with its near edge, so its middle lies half its extent farther
        // out, by width for mostly horizontal lines and by height for the others.
        const Vector_c centre = tip + out * ((std::abs(out.x) > std::abs(out.y) ? size.x / 2 : size.y / 2) + air);
        // The outline is given relative to the lower left corner of what it holds, so that corner,
        // not the corner of the frame, is moved into place.
        for (drVertex_s& v : frame.outline) v.point += centre - Vector_c{around.width / 2, around.height / 2, 0};
        tree.Pen(g.line_colour, 1, std::clamp(intOption("QZ_DRAWING_GRID_LABEL_FRAME_LINE_WIDTH_FACTOR", 1), 1, 20));
        tree.Outline(frame.outline, frame.closed);
        // Centred by the real width of the text, which may differ from `around.width` when the
        // option fixes the frame. The name stays in the middle either way.
        tree.Text(g.text, font, centre - Vector_c{width / 2, around.height / 2, 0}, 0);
    };
    tree.Pen(g.line_colour, g.line_type);
    tree.Line(a, b);
    if (g.places & 16) end(a, -along, 0);
    if (g.places & 32) end(b, along, 1);
    return tree.Finish();
}

// A label hangs on the end of its line, away from the grid; `negative` turns it to the other side.
bool DrawingGraphics_i::GetGridLabelGeometry(grclaGridLine_c& line, const Vector_c (&reference)[2], const Vector_c (&label)[2],
                                             const bool (&negative)[2], drGridLabel_s (&result)[2]) {
    // Works out the boxes from label points given by the caller. The measures come from the same
    // font and frame as in drawGridLine, so the boxes have the size of what is drawn.
    const drGridLine_s& g = line.Fields();
    const double width = widthOf(g.text, labelFont(g));
    const Vector_c size = LabelFrame_s(g, width).size;
    for (int i = 0; i < 2; ++i) {
        const Vector_c out = Normalised(label[i] - reference[i]) * (negative[i] ? -1.0 : 1.0);
        // The label point is the middle of the near edge. A frame 10 by 6 above the point 0, 0 has
        // its centre at 0, 3 and covers -5 to 5 across and 0 to 6 up.
        const Vector_c centre = label[i] + out * (std::abs(out.x) > std::abs(out.y) ? size.x / 2 : size.y / 2);
        const Vector_c half{width / 2, g.text_height / 2, 0};
        // The box of the frame comes first, that of the bare text second. They share a centre.
        result[i] = {{centre - size / 2, centre + size / 2}, {centre - half, centre + half}};
    }
    return true;
}

namespace {

std::vector<Vector_c> arcThrough(const Vector_c& start, const Vector_c& middle, const Vector_c& end) {  // as a strip
    solids::Arc_s arc;
    // Points that give no arc are joined by a straight strip, so callers can count on at least two
    // points.
    if (!solids::ArcThrough(start, middle, end, arc)) return {start, end};
    constexpr int pieces = 32;
    std::vector<Vector_c> points{start};
    for (int i = 1; i < pieces; ++i) {
        // The angle runs from minus to plus half the arc and is 0 at `i` = 16, where the formula
        // yields `arc.middle`. The given start and end are put in as they are, so the strip meets
        // them without rounding errors.
        const double angle = arc.half / arc.radius * (2.0 * i / pieces - 1);
        points.push_back(arc.middle + (arc.out * (std::cos(angle) - 1) + arc.along * std::sin(angle)) * arc.radius);
    }
    points.push_back(end);
    return points;
}

}  // namespace

namespace {

// The fifth text usually begins below the name, where the line of the cut runs: there it goes below the fourth one, or above it.
void keepOffLine(drContent_s& fifth, const Vector_c& look, double height) {
    constexpr double usual = -10;
    if (fifth.HorizontalOffset == usual) fifth.HorizontalOffset = 0;
    // The fifth text stands below the centre by the height, but at least 4. Adding twice that
    // mirrors it: at height 5 it goes from -5 to +5. This is done for marks that look down the
    // sheet.
    if (look.y < -0.5) fifth.VerticalOffset += 2 * std::max(height, 4.0);
}

}  // namespace

Tree_t drawSectionMark(const drObject_c& object) {
    const auto& s = static_cast<const drSectionMark_s&>(object.Record());
    Tree_c tree(object, LEVEL_MARK);
    const Vector_c a = tree.map.ToPaper(s.start), b = tree.map.ToPaper(s.end);
    if (geometry::Length(Normalised(b - a)) < 0.5) return nullptr;
    // Everything below works on this strip, so a straight cut and one along an arc differ just in
    // the number of points.
    const std::vector<Vector_c> line = s.has_middle ? arcThrough(a, tree.map.ToPaper(s.middle), b) : std::vector{a, b};
    const double left = tree.map.VectorToPaper({1, 0, 0}).x < 0 ? -1 : 1;  // in a reflected view the section looks to the right
    // A quarter turn counter-clockwise: a cut running to the right looks up, or down in a
    // reflected view.
    const auto leftOf = [left](const Vector_c& along) { return Vector_c{-along.y, along.x, 0} * left; };
    // Taken from the first and last pieces, so that on an arc each arrow stands square to the
    // curve at its own end.
    const Vector_c first = Normalised(line[1] - a), last = Normalised(b - line[line.size() - 2]);
    // The ends move outwards by the common offset plus their own extension. Arrows and names hang
    // on these points and not on the stored ends.
    const Vector_c out0 = a - first * (s.LengthOffset + s.extension[0]), out1 = b + last * (s.LengthOffset + s.extension[1]);
    tree.Pen(s.line_colour, s.CutLineSide == 0 || s.CutLineSide == 3 ? 1 : 4, 2);
    if (s.CutLineSide == 0 || s.CutLineSide == 3) {  // strokes at the ends only
        tree.Line(out0, out0 + first * s.WidthOffset1);
        tree.Line(out1 - last * s.WidthOffset2, out1);
    } else {
        std::vector<Vector_c> whole = line;
        whole.front() = out0;
        whole.back() = out1;
        // On an arc the stored ends go back in behind the moved ones, so the extensions are
        // straight pieces and the curve keeps its shape. On a straight cut they would add nothing.
        if (s.has_middle) {
            whole.insert(whole.begin() + 1, a);
            whole.insert(whole.end() - 1, b);
        }
        tree.Strip(whole);
    }
    const auto arrow = [&](const Vector_c& end, const Vector_c& look, const drSectionSymbol_s& symbol, int hiddenHere,
                           const OptionSymbol_s& own) {
        tree.Pen(s.line_colour);
        // The arrow runs from the end of the cut to this tip. A symbol from the options comes
        // first, then the mark's own; without either the name and texts are still drawn.
        const Vector_c tip = end + look * s.ArrowLength;
        const bool isHalf = symbol.index == 179 || symbol.index == 180;
        if (own.number >= 0) {  // drawn so that it looks up
            // The symbol fills the length between end and tip. Looking up gives an angle of 0,
            // looking left a quarter turn.
            tree.Symbol(own.library, own.number, (end + tip) / 2, s.ArrowLength, std::atan2(-look.x, look.y));
        } else if (symbol.index) {
            tree.Line(end, tip);
            // `outside` leads away from the middle of the mark, so that the half arrowheads of
            // both ends lie on their outer sides.
            const Vector_c foot = tip - look * (s.ArrowWidth / 2), outside = Normalised(end - (out0 + out1) * 0.5);
            if (isHalf)
                tree.Solid({tip, foot, foot + outside * (s.ArrowWidth / 4)}, s.line_colour);
            else
                tree.Arrow(2, tip, look, s.ArrowWidth / 2, s.ArrowWidth / 4);
        }
        drFont_c font;
        font.SetName(fontOption("QZ_CUT_SYMBOL_FONT", "romsim"));
        font.SetColour(s.text_colour);
        font.SetHeight(symbol.size > 0 ? symbol.size : 5);
        const double width = widthOf(s.label_text, font);
        // The name stands behind the end, opposite to the arrow. Looking sideways, a name 10 wide
        // and 5 high is centred 7.5 away and leaves a gap of 2.5; looking up, 5 away leaves the
        // same gap.
        const double away = std::max(font.GetHeight(), std::abs(look.x) * (width + font.GetHeight()) / 2);
        const Vector_c at = end - look * away + Vector_c{symbol.x - width / 2, symbol.y - font.GetHeight() / 2, 0};
        tree.Text(s.label_text, font, at, 0);
        // A copy, since contents are cleared and offsets changed for one end, while the other end
        // and the record need them as they were.
        std::array<drContent_s, 5> tags = s.tags;
        const ContentSource_s source{0, s.view, s.drawing, s.label_text};
        for (drContent_s& tag : tags)
            if (tag.flags & hiddenHere || saysOnly(s.label_text, tag, source)) tag.content = 0;  // the name stands there already
        const Vector_c centre = at + Vector_c{width / 2, font.GetHeight() / 2, 0};
        const bool isMoved = symbol.x || symbol.y;  // by the user: its texts stay around it
        if (!isMoved) keepOffLine(tags[4], look, font.GetHeight());
        // The arrow tip, seen from the middle of the name, makes the texts keep off the arrow as
        // well.
        drawTags(tree, tags, source, centre, font.GetHeight(), {}, width, isMoved ? Vector_c() : tip - centre);
    };
    // A tag bound to one end carries the bit of that end, so each arrow is handed the bit of the
    // opposite one as the reason to hide it.
    constexpr int atStartOnly = 0x20, atEndOnly = 0x40;
    arrow(out0, leftOf(first), s.left, atEndOnly, symbolOption("QZ_SECTION_SYMBOL_LEFT_ARROW_SYMBOL"));
    arrow(out1, leftOf(last), s.right, atStartOnly, symbolOption("QZ_SECTION_SYMBOL_RIGHT_ARROW_SYMBOL"));
    return tree.Finish();
}

namespace {

// The names of details and views may stand in a circle, or above the line that halves it.
double raised(const Vector_c& half, int symbol) { return symbol == 146 || symbol == 162 ? 1.3 * half.y : 0; }
// Room for half the name plus a margin of half its height, and more where the name is raised. A
// name 12 wide and 5 high needs 8.5, or 11.75 with symbol 146.
double symbolRadius(const Vector_c& half, int symbol) { return std::max(half.x, half.y) + half.y + raised(half, symbol); }

// The symbol takes the pen the caller has set. In a halved circle a name 5 high is lifted by 3.25,
// so its lower edge is 0.75 above the dividing line.
void drawName(Tree_c& tree, const std::string& name, const drFont_c& font, int symbol, const Vector_c& middle) {
    const Vector_c half{widthOf(name, font) / 2, font.GetHeight() / 2, 0};
    if (symbol) tree.Symbol("bramix", symbol, middle, 2 * symbolRadius(half, symbol));
    tree.Text(name, font, middle - half + Vector_c{0, raised(half, symbol), 0}, 0);
}

// Other view types get a default value. The caller tests its number and draws a plain stroke with
// an arrowhead when that is negative.
OptionSymbol_s directionSymbol(int viewType) {
    switch (viewType) {
        case GR_V_FRONT: return symbolOption("QZ_DRAWING_VIEW_DIRECTION_MARK_SYMBOL_FRONT");
        case GR_V_UP: return symbolOption("QZ_DRAWING_VIEW_DIRECTION_MARK_SYMBOL_TOP");
        case GR_V_BACK: return symbolOption("QZ_DRAWING_VIEW_DIRECTION_MARK_SYMBOL_BACK");
        case GR_V_DOWN: return symbolOption("QZ_DRAWING_VIEW_DIRECTION_MARK_SYMBOL_BOTTOM");
        default: return {};
    }
}

// Beside a front view: where the other views of its object look from.
void drawDirectionMarks(Tree_c& tree, const drView_s& front) {
    const geoTransformation_t system = systemOf(front.system);
    std::map<std::pair<double, double>, double> occupied;  // of each side: views may look from the same one
    for (const int id : all().GetViews()) {
        const drView_s& other = *state().current->ViewById(id);
        if (!(other.placement & DR_VIEW_DIRECTION_MARKS) || id == front.id || other.part_id != front.part_id) continue;
        // The difference of two transformed points is the direction of the other view's z axis in
        // global coordinates, free of the position of its origin.
        const Vector_c zero = geometry::TransformPoint(systemOf(other.system).toGlobal, {}),
                       ahead = geometry::TransformPoint(systemOf(other.system).toGlobal, {0, 0, 1});
        Vector_c out = geometry::TransformDirection(system.toLocal, ahead - zero);
        out.z = 0;
        // What is left after dropping z is short when the other view looks more or less along the
        // front view's own axis. Views up to about 45 degrees out of the front plane get a mark.
        if (geometry::Length(out) < 0.7) continue;
        const Rect_s around = annotatedBox(front);
        if (front.flags & DR_VIEW_REFLECTED) out.x = -out.x;
        const double height = other.direction_mark_height > 0 ? other.direction_mark_height : 5;
        const bool isBeside = std::abs(out.x) > std::abs(out.y);
        const Vector_c corner{out.x > 0 ? around.x1 : around.x0, out.y > 0 ? around.y1 : around.y0, 0};
        const Vector_c middle{(around.x0 + around.x1) / 2, (around.y0 + around.y1) / 2, 0};
        // From here on just four directions are possible, which also makes them exact keys for
        // `occupied`.
        out = isBeside ? Vector_c{out.x > 0 ? 1. : -1., 0, 0} : Vector_c{0, out.y > 0 ? 1. : -1., 0};
        drFont_c font;
        font.SetHeight(height);
        font.SetColour(other.label.value.symbol_colour);
        const Vector_c half{widthOf(other.name, font) / 2, height / 2, 0};
        // A side seen for the first time begins at 0. It must stay a reference, as the room taken
        // by this mark is added to it for the next one.
        double& before = occupied[{out.x, out.y}];
        // Further marks go down at the sides and to the right above or below. At height 5, marks
        // at one side follow each other at 0, -7 and -14.
        const Vector_c aside = isBeside ? Vector_c{0, -before, 0} : Vector_c{before, 0, 0};
        before += std::max(height, isBeside ? 0 : 2 * half.x) + 2;
        // The tip stops 2 short of the box with the annotations. The arrow points at the view,
        // against `out`.
        const Vector_c tip = (isBeside ? Vector_c{corner.x, middle.y, 0} : Vector_c{around.x0 + height, corner.y, 0}) + out * 2 + aside;
        tree.Pen(other.label.value.symbol_colour);
        if (const OptionSymbol_s own = directionSymbol(other.view_type); own.number >= 0) {  // drawn so that it looks up
            tree.Symbol(own.library, own.number, tip + out * height, 2 * height, std::atan2(out.x, -out.y));
        } else {
            tree.Line(tip + out * (2 * height), tip);
            tree.Arrow(2, tip, -out, height, height / 2);
        }
        // The name begins 1 beyond the outer end of the arrow, so half its extent in that
        // direction is added.
        const Vector_c name = tip + out * (2 * height + (isBeside ? half.x : half.y) + 1);
        if (!other.name.empty()) tree.Text(other.name, font, name - half, 0);
    }
}

// Where the views of a sheet have several scales, each title tells its own.
std::string ownScale(const drView_s& v, const ContentSource_s& source) {
    // The formatted scale is what gets compared with the tags, so a tag must spell it in the same
    // way to count as telling it.
    const std::string scale = all().FormatScale(v.scale);
    const auto hasOther = [&v](int id) {
        const drView_s& other = *state().current->ViewById(id);
        return other.scale != v.scale && other.view_type != GR_V_3D && !(other.placement & (DR_VIEW_INVISIBLE | DR_VIEW_MOVED_AWAY));
    };
    // The test for a current drawing has to stand first, since `hasOther` uses it without asking.
    if (!state().current || v.name.empty() || v.view_type == GR_V_3D || !std::ranges::any_of(all().GetViews(), hasOther)) return {};
    const bool isTold = std::ranges::any_of(v.label.value.tags, [&](const drContent_s& tag) { return tells(scale, tag, source); });
    return isTold ? std::string() : scale;
}

// Draws one of three titles: the name in its symbol with texts around it, the texts alone, or name
// and scale side by side. The line and a symbol without a name come on top of these. `by` moves
// the whole title, so a trial at zero and the final drawing differ by just that shift.
void drawTitle(Tree_c& tree, const drView_s& v, const drBox_s& box, const Rect_s& around, bool isBelow, const Vector_c& by) {
    const drLabel_s& label = v.label.value;
    const bool hasTags = std::ranges::any_of(label.tags, [](const drContent_s& tag) { return tag.content != 0; });
    const bool isAtLeft = label.horizontal_position == 1;
    // The height keeps clear of the annotations around the view, while the place across follows
    // the view's own box, so the title stays centred on the view itself.
    const Vector_c at = by + Vector_c{isAtLeft ? box.min.x : (box.min.x + box.max.x) / 2, isBelow ? around.y0 - 8 : around.y1 + 5, 0};
    const bool hasNameInSymbol = label.symbol_index && hasTags && !v.name.empty();
    if (hasNameInSymbol) {  // the texts stand around it
        drFont_c font;
        font.SetName(fontOption("QZ_VIEW_TITLE_FONT", "romsim"));
        font.SetHeight(std::max(label.symbol_size / 2, 1.0));
        font.SetColour(label.symbol_colour);
        // The circle follows the name and not `symbol_size`, which sets just the height of the
        // letters here. A long name makes the circle larger.
        const double radius = symbolRadius({widthOf(v.name, font) / 2, font.GetHeight() / 2, 0}, label.symbol_index);
        const Vector_c middle = at + Vector_c{label.symbol_x, label.symbol_y + (isBelow ? -radius : radius), 0};
        tree.Pen(label.symbol_colour);
        drawName(tree, v.name, font, label.symbol_index, middle);
        const ContentSource_s source{v.part_id, v.world, v.father_drawing, v.name};
        // Cleared in a copy: ownScale below still reads the stored tags.
        std::array<drContent_s, 5> tags = label.tags;
        for (drContent_s& tag : tags)
            if (saysOnly(v.name, tag, source)) tag.content = 0;
        drawTags(tree, tags, source, middle, 2 * radius, ownScale(v, source));
    } else if (hasTags) {
        const ContentSource_s source{v.part_id, v.world, v.father_drawing, v.name};
        drawTags(tree, label.tags, source, at, 0, ownScale(v, source));
    } else if (!v.name.empty()) {  // its name and scale
        drFont_c font;
        font.SetName(fontOption("QZ_VIEW_TITLE_FONT", "romsim"));
        font.SetHeight(5);
        font.SetColour(label.symbol_colour);
        const int symbol = label.symbol_index;
        const std::string scale = all().FormatScale(v.scale);
        const Vector_c half{widthOf(v.name, font) / 2, font.GetHeight() / 2, 0};
        const double reach = symbol ? symbolRadius(half, symbol) : half.x, high = symbol ? reach : half.y, gap = widthOf("  ", font);
        const double width = 2 * reach + gap + widthOf(scale, font);
        // Name and scale are centred as one piece. With a reach of 10, a gap of 3 and a scale 17
        // wide, the whole is 40 wide, so the name's middle goes 10 to the left of `at` and the
        // scale ends 20 to its right.
        const Vector_c name = at + Vector_c{isAtLeft ? reach : reach - width / 2, isBelow ? -high : high, 0};
        tree.Pen(label.symbol_colour);
        drawName(tree, v.name, font, symbol, name);
        tree.Text(scale, font, name + Vector_c{reach + gap, -half.y, 0}, 0);
    }
    if (label.line_length_type || label.custom_length > 0) {
        // A custom length wins over the width of the view. The line begins at `at` or is centred
        // on it, just as the texts are.
        const double length = label.custom_length > 0 ? label.custom_length : box.max.x - box.min.x;
        const Vector_c from = isAtLeft ? at : at - Vector_c{length / 2, 0, 0};
        tree.Pen(label.symbol_colour);
        tree.Line(from, from + Vector_c{length, 0, 0});
    }
    if (label.symbol_index && v.name.empty()) {
        tree.Pen(label.symbol_colour);
        tree.Symbol("bramix", label.symbol_index, at + Vector_c{label.symbol_x, label.symbol_y, 0}, label.symbol_size);
    }
}

// The title of a view stays on the sheet with it: on the other side of the view where notes or dimensions reach to the border, or else over
// them. Answers whether it stands below, and how far it goes aside. `reach`: what it covers above or below the view
std::pair<bool, Vector_c> placeOnSheet(const drView_s& v, const drBox_s& box,
                                       const std::function<geometry::Extrema_c(bool isBelow)>& reach) {
    const drSheet_s sheet = state().current ? sheetOf(*state().current) : drSheet_s();
    // The sheet as seen from the view's origin: with the origin at 100 on a sheet 420 wide it goes
    // from -100 to 320.
    const Rect_s paper{-v.origin.x, -v.origin.y, sheet.width - v.origin.x, sheet.height - v.origin.y};
    const bool isWantedBelow = v.label.value.position == 1;
    // A view that itself reaches over the edge keeps its title where it was asked for, as does one
    // without an id.
    if (!v.id || !paper.Holds({box.min.x, box.min.y, box.max.x, box.max.y})) return {isWantedBelow, {}};
    geometry::Extrema_c own = reach(isWantedBelow);
    if (own.IsEmpty()) return {isWantedBelow, {}};
    const auto isBetween = [&paper](const geometry::Extrema_c& title) { return title.min.y >= paper.y0 && title.max.y <= paper.y1; };
    bool isBelow = isWantedBelow;
    // The title changes sides just when the other one holds it in full height. Its position across
    // doesn't matter here, since the shift below takes care of that.
    if (!isBetween(own))
        if (const geometry::Extrema_c other = reach(!isWantedBelow); isBetween(other)) {
            own = other;
            isBelow = !isWantedBelow;
        }
    const auto into = [](double low, double high, double from, double to) {  // its beginning first
        // A title from 90 to 130 on a sheet from 0 to 120 moves by -10. One from 10 to 150 is too
        // wide and would need -30, but moves by -10 as well, so that its beginning stays on the
        // sheet.
        return std::max(std::min(0.0, to - high), from - low);
    };
    return {isBelow, {into(own.min.x, own.max.x, paper.x0, paper.x1), into(own.min.y, own.max.y, paper.y0, paper.y1), 0}};
}

}  // namespace

Tree_t drawDetailMark(const drObject_c& object) {
    const auto& mark = static_cast<const grclaDetailMark_c&>(object);
    const drDetailMark_s& d = mark.Fields();
    Tree_c tree(object, LEVEL_MARK);
    tree.Pen(d.SymbolColor, std::max(static_cast<int>(d.LineType), 1));
    // In a reflected view `low` may come out to the right of `high`, hence the absolute values
    // where a radius is taken.
    const Vector_c low = tree.map.ToPaper(mark.GetMinimum()), high = tree.map.ToPaper(mark.GetMaximum()), centre = (low + high) / 2;
    if (d.shape == 0)
        tree.Circle(centre, std::abs(high.x - low.x) / 2);
    else if (d.shape == 1)
        tree.Strip({low, {high.x, low.y, 0}, high, {low.x, high.y, 0}}, true);
    const Vector_c label = tree.map.ToPaper(d.label_point), out = Normalised(label - centre);
    // The leader begins at this distance from the centre for a rectangle too, where it may start a
    // little inside or outside the outline.
    const double reach = std::abs(high.x - low.x) / 2;
    tree.Pen(d.DetailMarkSymbolColor);
    tree.Line(centre + out * reach, label);
    drFont_c font;
    font.SetColour(d.DetailMarkSymbolColor);
    font.SetHeight(std::max(static_cast<double>(d.DetailMarkSymbolSize), 1.0));
    const int symbol = d.DetailMarkSymbolIndex;
    const Vector_c half{widthOf(d.text, font) / 2, font.GetHeight() / 2, 0};
    const drDetailSet_s settings = state().current ? state().current->Properties().detail : drDetailSet_s();
    const Vector_c place = label + Vector_c{settings.DetailMarkSymbolPositionX, settings.DetailMarkSymbolPositionY, 0};
    const ContentSource_s source{0, d.view, d.drawing, d.text};
    // When a tag already contains the name, it is not drawn a second time. With a symbol the name
    // is drawn in any case.
    const bool isTold = !symbol && std::ranges::any_of(d.tags, [&](const drContent_s& tag) { return tells(d.text, tag, source); });
    // A symbol touches the place with its edge, on the side away from the detail. A bare name
    // begins 1 to the right of it and 1 above.
    Vector_c middle = place + (symbol ? out * symbolRadius(half, symbol) : half + Vector_c{1, 1, 0});
    if (isTold) {  // the widest tag goes on where the leader line ends
        Block_s widest;
        for (const drContent_s& tag : d.tags)
            for (const Block_s& line : linesOfTag(tag, source))
                if (line.width > widest.width) widest = line;
        // Half the widest line plus 1 puts the texts beside the place, on the side the leader
        // points to. The 1 taken off the height cancels the gap drawTags adds, so the first line
        // starts half its height below the place.
        middle = place + Vector_c{(widest.width / 2 + 1) * (out.x < 0 ? -1 : 1), -widest.height / 2 - 1, 0};
    }
    if (!isTold) drawName(tree, d.text, font, symbol, middle);
    const double radius = symbol ? symbolRadius(half, symbol) : 0;
    const bool isWhole = symbol && raised(half, symbol) == 0;  // the second text of a halved circle stays in its lower half
    // In a halved circle the size is just the height of the letters, which leaves the second text
    // inside the lower half. The tip at `radius` still lifts the first one above the circle, and
    // the width keeps the side texts out of it.
    drawTags(tree, d.tags, source, middle,
             isTold    ? 0
             : isWhole ? 2 * radius
                       : font.GetHeight(),
             {}, isTold ? 0 : 2 * std::max(half.x, radius), {0, radius, 0});
    return tree.Finish();
}

Tree_t drawView(const drObject_c& object) {
    const drView_s& v = static_cast<const grclaView_c&>(object).Fields();
    if (v.placement & (DR_VIEW_INVISIBLE | DR_VIEW_MOVED_AWAY)) return nullptr;
    const ViewMap_c map(v);
    Tree_c tree(object, LEVEL_SHEET);
    const drBox_s box = map.PaperBox();
    if (viewFramesShown()) {
        tree.Pen(152, 2);
        for (const drBox_s& piece : map.Pieces())
            tree.Strip({piece.min, {piece.max.x, piece.min.y, 0}, piece.max, {piece.min.x, piece.max.y, 0}}, true);
    }
    // The annotated box is asked for just when there is a title to keep clear of it; otherwise the
    // plain box will do.
    const bool hasTags = std::ranges::any_of(v.label.value.tags, [](const drContent_s& tag) { return tag.content != 0; });
    const bool labelled = v.id && (hasTags || !v.name.empty());
    const Rect_s around = labelled ? annotatedBox(v) : Rect_s{box.min.x, box.min.y, box.max.x, box.max.y};
    const auto draw = [&](Tree_c& to, bool isBelow, const Vector_c& by) { drawTitle(to, v, box, around, isBelow, by); };
    // Draws the title into a tree of its own to measure it, then drops that tree. Trial and final
    // title go through the same drawTitle, so what was measured is what appears.
    const auto [isBelow, by] = placeOnSheet(v, box, [&](bool isBelow) {
        Tree_c title(object, LEVEL_SHEET);
        draw(title, isBelow, {});
        const Tree_t drawn = title.Finish();
        // A title with nothing in it gives empty extrema, on which placeOnSheet keeps the wanted
        // side and no shift.
        return drawn ? grprGetExtrema(*drawn) : geometry::Extrema_c();
    });
    draw(tree, isBelow, by);
    if (v.part_id && v.view_type == GR_V_FRONT) drawDirectionMarks(tree, v);
    return tree.Finish();
}

}  // namespace drawings

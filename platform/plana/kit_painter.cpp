/*
 * Walks a tree of primitives and turns its nodes into calls of the 2-D kit. One visitor goes
 * through the whole tree: groups and views pass it on to their children and ignore what these
 * return. A group sets pen and fill for its subtree and puts the former ones back; a view does so
 * with the origin. Areas are flattened into loops of points, which are filled as one polygon or
 * covered with the lines of grprHatchLines, a plain calculation without the kit.
 */
#include "plana/kit_painter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "lineara/lineara.h"
#include "lineara/shape.h"

namespace {

// The start is added once, for the first segment only, so each segment must begin where the last
// one ended. A repeated closing point is dropped, as both users of the loops close them
// themselves.
std::vector<Vector_c> pointsOf(const grprPathPrimitive_ci& path) {  // arcs as chords
    std::vector<lineara::Point_s> points;
    for (const auto& segment : path.m_Segments) {
        const Vector_c a = segment->Start(), b = segment->End();
        if (points.empty()) points.push_back({a.x, a.y});
        lineara::AppendArc(points, {a.x, a.y}, {b.x, b.y}, segment->ArcValue(), 0.02);
    }
    std::vector<Vector_c> all;
    for (const lineara::Point_s& p : points) all.push_back({p.x, p.y, 0});
    if (all.size() > 1 && all.front() == all.back()) all.pop_back();
    return all;
}

// The kit keeps its own pen, and colour, lineType and width mirror it. Whoever changes them must
// call Pen, and whoever changes the kit's colour directly must set it back.
class Painter_c : public grprConstPrimitiveVisitor_c {
public:
    using grprConstPrimitiveVisitor_c::Visit;
    bool Visit(const grprLineSegmentPrimitive_ci& l) override {
        dxg_move(l.m_Start.x, l.m_Start.y);
        dxg_line(l.m_End.x, l.m_End.y);
        return true;
    }
    bool Visit(const grprArcSegmentPrimitive_ci& a) override {
        dxg_move(a.m_Start.x, a.m_Start.y);
        dxg_arc(a.m_End.x, a.m_End.y, a.m_ArcValue);
        return true;
    }
    bool Visit(const grprCirclePrimitive_ci& c) override {
        dxg_move(c.m_Centre.x, c.m_Centre.y);
        dxg_circle(c.m_Radius);
        return true;
    }
    bool Visit(const grprPathPrimitive_ci& path) override {
        if (path.m_Segments.size() < 2) return false;
        for (const auto& segment : path.m_Segments) segment->Accept(*this);
        return true;
    }
    // The outline must be the first loop, because Fill cuts to the holes from it. Without families
    // the area gets a plain fill in the state's colour and style.
    bool Visit(const grprAreaPrimitive_ci& area) override {
        if (state.style == 0) return false;
        grprLoops_t loops{pointsOf(*area.m_Outer)};
        for (const auto& inner : area.m_Inner) loops.push_back(pointsOf(*inner));
        if (state.brush.families.empty()) {
            Fill(loops, state.colour, state.style);
            return true;
        }
        // The background goes first, or it would cover the hatch lines.
        if (state.brush.background) Fill(loops, state.brush.background, 1);
        dxg_setcolor(state.colour);
        for (const auto& [a, b] : grprHatchLines(loops, state.brush)) {
            dxg_move(a.x, a.y);
            dxg_line(b.x, b.y);
        }
        // The hatch colour went to the kit past the member, so the pen's colour is restored here
        // for what follows.
        dxg_setcolor(colour);
        return true;
    }
    bool Visit(const grprTextPrimitive_ci& t) override {
        // Zero means that the kit took the font. Otherwise the dxr pair draws the text, and it is
        // given the colour as an argument.
        if (dxg_settext(t.m_Font.c_str(), 0, 1, 0, t.m_Width, t.m_Height, 0) == 0)
            return dxg_text(t.m_Position.x, t.m_Position.y, t.m_Angle, t.m_Text.c_str()) == 0;
        dxr_settext(t.m_Font.c_str(), t.m_Width, t.m_Height, colour, 0);
        return dxr_text(t.m_Position.x, t.m_Position.y, t.m_Angle, t.m_Text.c_str()) == 0;
    }
    bool Visit(const grprSymbolPrimitive_ci& s) override {
        dxg_setsymbollibrary(s.m_Library.c_str());
        return dxg_symbol(s.m_Number, s.m_Position.x, s.m_Position.y, 0, s.m_Values[0], s.m_Values[1], s.m_Values[2], s.m_Values[3]) == 0;
    }
    bool Visit(const grprPointPrimitive_ci& p) override {
        dxg_move(p.m_Position.x, p.m_Position.y);
        dxg_point();
        return true;
    }
    // Only here is the view's origin taken off: in a view at 100, 50 a bitmap at 130, 80 is passed
    // on as 30, 30. The copy of the name gives the call a buffer it may write to.
    bool Visit(const grprBitmapPrimitive_ci& b) override {
        std::string file = b.m_File;
        return dxg_bitmap(b.m_Position.x - origin.x, b.m_Position.y - origin.y, 0, b.m_Width, b.m_Height, file.data()) == 0;
    }
    // The fill state, line type and width are replaced even when the group leaves them at their
    // defaults, but colour 0 inherits: such a group inside one of colour 3 draws in 3. Widths
    // below 1 become 1.
    bool Visit(const grprGraphicalPrimitiveGroup_ci& group) override {
        const auto before = std::tuple(state, colour, lineType, width);
        state = group.m_DrawState;
        if (group.m_LineColour) colour = group.m_LineColour;
        lineType = group.m_LineType;
        width = std::max<int>(group.m_LineWidth, 1);
        Pen();
        for (const auto& child : group.m_Children) child->Accept(*this);
        std::tie(state, colour, lineType, width) = before;
        Pen();
        return true;
    }
    bool Visit(const grprGraphicalSegment_ci& segment) override {
        const bool own = dxs_beginsegment(segment.m_Level, std::abs(segment.m_Class), segment.m_PickId);  // not inside another one
        // Calls the group's overload directly; going through Accept would come back to this method
        // without end.
        Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(segment));
        // When no segment of its own was begun, ending one would close the surrounding segment too
        // early.
        if (own) dxs_endsegment();
        return true;
    }
    bool Visit(const grprView_ci& view) override {
        dxkgroup_s* before = dxw_getcurrentsegmentgroup();
        dxkgroup_s* group = dxw_createsegmentgroup(0, 0);  // drawn in its own coordinates, then moved to its place
        dxw_setcurrentsegmentgroup(group);
        const Vector_c outer = origin;
        origin = {outer.x + view.m_Origin.x, outer.y + view.m_Origin.y, 0};
        for (const auto& child : view.m_Children) child->Accept(*this);
        // The origin is the sum over the enclosing views: a view at 20, 10 within one at 100, 50
        // is placed at 120, 60.
        dxw_setsegmentgroup_origin(group, origin.x, origin.y);
        origin = outer;
        if (before) dxw_setcurrentsegmentgroup(before);
        return true;
    }

private:
    void Pen() const {
        dxg_setcolor(colour);
        dxg_setlinewidth(width);
        // Types above 7 go to the kit as 254, and their real number follows as a soft line type.
        dxg_setlinetype(lineType > 7 ? 254 : lineType);
        if (lineType > 7) dxg_setsoftlinetype(lineType, 1, 0, 0);
    }
    // Each hole is run round to its own first point and then back to the outline's first, so the
    // cut is passed twice and encloses nothing. A square with a square hole gives 5 + 5 + 1 = 11
    // points.
    static void Fill(const grprLoops_t& loops, int colour, int style) {  // holes are reached by a cut from the outline
        std::vector<double> x, y;
        for (const std::vector<Vector_c>& loop : loops) {
            for (const Vector_c& p : loop) {
                x.push_back(p.x);
                y.push_back(p.y);
            }
            if (!loop.empty()) {
                x.push_back(loop[0].x);
                y.push_back(loop[0].y);
            }
            if (&loop != &loops[0]) {
                x.push_back(x[0]);
                y.push_back(y[0]);
            }
        }
        dxg_setfill(colour, style);
        dxg_fill(static_cast<int>(x.size()), x.data(), y.data(), nullptr);
    }

    grprDrawState state;
    Vector_c origin;  // of the view that is being drawn
    int colour = 1, lineType = 1, width = 1;
};

}  // namespace

// Sets no pen at the start, so a line outside a group takes the one the kit has. After an
// outermost group the pen is left at colour, type and width 1.
void grprPaint(const grprPrimitive_c& tree) {
    Painter_c painter;
    tree.Accept(painter);
}

// Each family is treated in its own axes, along and across its lines. Every line is cut with all
// the edges, and the pieces inside are divided into dashes. Too small a spacing gives no lines.
std::vector<std::pair<Vector_c, Vector_c>> grprHatchLines(const grprLoops_t& loops, const grprBrush_c& brush) {
    constexpr size_t most = 20000;  // lines and dashes
    std::vector<std::pair<Vector_c, Vector_c>> lines;
    size_t periods = 0;  // which may have no dash
    if (brush.spacing.x <= 0.05 || brush.spacing.y <= 0.05) return lines;
    for (const grprHatchFamily_s& family : brush.families) {
        // The family's angle is in radians already, the brush's in degrees.
        const double angle = family.angle + brush.angle * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
        const double gap = family.dy * brush.spacing.y, slide = family.dx * brush.spacing.x;
        const double x0 = brush.originX + family.x0 * brush.spacing.x, y0 = brush.originY + family.y0 * brush.spacing.y;
        if (std::abs(gap) < 0.05) continue;
        const auto along = [&](const Vector_c& p) { return (p.x - x0) * c + (p.y - y0) * s; };
        const auto across = [&](const Vector_c& p) { return (p.y - y0) * c - (p.x - x0) * s; };
        double low = 1e300, high = -1e300;
        for (const auto& loop : loops)
            for (const Vector_c& p : loop) {
                low = std::min(low, across(p));
                high = std::max(high, across(p));
            }
        // A family that would need more than 20000 lines is left out altogether instead of being
        // drawn in part.
        if (high - low > most * std::abs(gap)) continue;
        double period = 0;
        for (const double dash : family.dashes) period += std::abs(dash) * brush.spacing.x;
        // With a negative gap the quotients change places, hence min and max. For 0 to 10 across,
        // a gap of 3 gives n from 0 to 3, a gap of -3 gives -3 to 0: the same levels 0, 3, 6 and
        // 9.
        const auto first = static_cast<long>(std::ceil(std::min(low / gap, high / gap))),
                   last = static_cast<long>(std::floor(std::max(low / gap, high / gap)));
        for (long n = first; n <= last; ++n) {
            const double level = static_cast<double>(n) * gap;
            std::vector<double> cuts;
            for (const auto& loop : loops)
                for (size_t i = 0; i < loop.size(); ++i) {
                    const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
                    const double ya = across(a) - level, yb = across(b) - level;
                    // A corner exactly on the line counts as below it, so a closed loop always
                    // gives an even number of cuts and an edge on the line gives none. The signs
                    // differ, so the divisor is never 0.
                    if ((ya > 0) != (yb > 0)) cuts.push_back(along(a) + (along(b) - along(a)) * ya / (ya - yb));
                }
            std::ranges::sort(cuts);
            const auto add = [&](double from, double to) {
                lines.push_back(
                    {{x0 + from * c - level * s, y0 + from * s + level * c, 0}, {x0 + to * c - level * s, y0 + to * s + level * c, 0}});
            };
            // Sorted cuts enter and leave by turns, holes included: 0, 4, 6, 10 draws 0–4 and
            // 6–10.
            for (size_t i = 0; i + 1 < cuts.size() && lines.size() < most; i += 2) {
                // No dashes, or a pattern too short to step through, means a continuous line.
                if (period <= 0.01) {
                    add(cuts[i], cuts[i + 1]);
                    continue;
                }
                double at = static_cast<double>(n) * slide;
                // Goes to the last start of the pattern at or before the cut, so that dashes keep
                // in step across holes. With start 2, period 3 and cut 10 it begins at 8.
                at += std::floor((cuts[i] - at) / period) * period;
                for (; at < cuts[i + 1] && lines.size() < most && periods < most; ++periods)
                    for (const double dash : family.dashes) {
                        const double end = at + std::abs(dash) * brush.spacing.x, from = std::max(at, cuts[i]),
                                     to = std::min(end, cuts[i + 1]);
                        // A dot becomes a line of no length. Dashes and dots before the cut or
                        // behind the end have from > to and fall away.
                        if (dash >= 0 && from <= to) add(from, dash == 0 ? from : to);
                        at = end;
                    }
            }
        }
    }
    return lines;
}

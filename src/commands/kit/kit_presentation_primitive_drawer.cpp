/*
 * Sends a tree of primitives to the 2-D kit. A view opens a segment group and a piece opens a
 * segment, both recorded in m_Segments under the address of their primitive, by which they are
 * later moved or erased. A group only sets m_Pen for its children; the primitive that draws calls
 * UsePen, which tells the kit what differs from m_Kit. Lines, areas and texts keep the coordinates
 * of the group until toWorld or fill translates them, so the segment group has to be current
 * first. The highlighting visitor takes the same path with another pen, marked segments and bolder
 * texts.
 */
#include "commands/kit/kit_presentation_primitive_drawer.h"

#include <array>
#include <numbers>
#include <utility>
#include <vector>

#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "commands/kit/presentation_bitmaps.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "lineara/shape.h"
#include "view/containers/hatch_fill.h"

namespace {

struct Point_s {
    double x = 0, y = 0;
};

// Drops z. The point begins with zeros, so it has a value even if the kit fails and writes none.
bool toWorld(const Vector_c& p, Point_s& world) { return kit_dxw_translategrouptoworld(p.x, p.y, &world.x, &world.y) == 0; }

template <class T>
class Restored_c {  // brings a value back at the end of a scope
public:
    // The object needs a name: a temporary would put the value back at once, before the scope has
    // used the changed one.
    explicit Restored_c(T& value) : value(value), before(value) {}
    ~Restored_c() { value = std::move(before); }
    Restored_c(const Restored_c&) = delete;
    Restored_c& operator=(const Restored_c&) = delete;

private:
    T& value;
    T before;
};

}  // namespace

// The contours of an area, one after the other, each closed by its first corner; coordinates of the group.
struct kitArea_t {
    std::vector<double> x, y, arc;  // the arc ends at that corner
    // Corners of each contour with the closing one, so a triangle counts 4. Corners from AddAgain
    // are not counted.
    std::vector<int> loops;

    void Add(const Vector_c& p, double arcValue = 0) {
        x.push_back(p.x);
        y.push_back(p.y);
        arc.push_back(arcValue);
    }
    void AddAgain(int corner) {
        x.push_back(x[corner]);
        y.push_back(y[corner]);
        arc.push_back(0);
    }
};

namespace {

// The outer contour must have an edge, because front() is used. It begins at the end of its first
// edge, so that each corner carries the arc leading to it: edges AB, BC, CA give B, C, A, B, the
// last again with the arc of AB.
kitArea_t contoursOf(const grprAreaPrimitive_ci& area) {
    kitArea_t contours;
    const auto& outer = area.m_Outer->m_Segments;
    for (const auto& edge : outer) contours.Add(edge->End(), edge->ArcValue());
    contours.Add(outer.front()->End(), outer.front()->ArcValue());
    contours.loops.push_back(static_cast<int>(outer.size()) + 1);
    for (const auto& loop : area.m_Inner) {
        // back() below needs at least one edge.
        if (loop->m_Segments.empty()) continue;
        for (const auto& edge : loop->m_Segments) contours.Add(edge->Start());
        contours.Add(loop->m_Segments.back()->End());
        contours.loops.push_back(static_cast<int>(loop->m_Segments.size()) + 1);
    }
    return contours;
}

kitArea_t withChords(const kitArea_t& area) {  // hatches know no arcs
    constexpr double tolerance = 0.02;
    kitArea_t straight;
    // first is the place of the contour in the arrays: with counts 4 and 5 it is 0, then 4.
    for (int first = 0; const int count : area.loops) {
        const auto corner = [&](int i) { return lineara::Point_s{area.x[first + i], area.y[first + i]}; };
        std::vector<lineara::Point_s> points{corner(0)};
        // Corner 0 has no edge before it in its contour, so this begins at 1. An arc can add
        // several points, hence the new count below.
        for (int i = 1; i < count; ++i) lineara::AppendArc(points, corner(i - 1), corner(i), area.arc[first + i], tolerance);
        for (const lineara::Point_s& p : points) straight.Add({p.x, p.y, 0});
        straight.loops.push_back(static_cast<int>(points.size()));
        first += count;
    }
    return straight;
}

// One polygon around the holes: from the last contour back to the first by way of each beginning.
bool fill(kitArea_t area) {
    // With counts 4 and 5 the beginnings are 0 and 4, and corners 4 and 0 are added after corner
    // 8, which makes 11. The way from the outer contour to the hole is thus walked in both
    // directions and encloses nothing.
    std::vector<int> beginnings;
    for (int corner = 0; const int count : area.loops) {
        beginnings.push_back(corner);
        corner += count;
    }
    while (!beginnings.empty()) {
        area.AddAgain(beginnings.back());
        beginnings.pop_back();
    }
    for (size_t i = 0; i < area.x.size(); ++i) kit_dxw_translategrouptoworld(area.x[i], area.y[i], &area.x[i], &area.y[i]);
    return kit_dxg_fill(static_cast<int>(area.x.size()), area.x.data(), area.y.data(), area.arc.data()) == 0;
}

}  // namespace

// --- Pen

void kitPresentationPrimitiveDrawVisitor_ci::UsePen() {
    // Compares with what the kit was last told; after ForgetPen that is -1 throughout, so that
    // ordinary values are all sent again.
    constexpr int softType = 254, lastBuiltIn = 7;
    if (m_Pen.lineColour != m_Kit.lineColour) {
        // Texts in fonts other than stroke fonts get their colour only here.
        dxr_settext_color(m_Pen.lineColour, 0);
        kit_dxg_setcolor(m_Pen.lineColour);
    }
    if (m_Pen.lineType != m_Kit.lineType) {
        // Type 12, for example, first selects 254 and then 12 as the soft type; type 7 is passed
        // on directly.
        kit_dxg_setlinetype(m_Pen.lineType <= lastBuiltIn ? m_Pen.lineType : softType);
        if (m_Pen.lineType > lastBuiltIn) kit_dxg_setsoftlinetype(m_Pen.lineType, 1.0, 0, 0.0);
    }
    if (m_Pen.lineWidth != m_Kit.lineWidth) kit_dxg_setlinewidth(m_Pen.lineWidth);
    if (m_Pen.fillColour != m_Kit.fillColour || m_Pen.fillStyle != m_Kit.fillStyle) dxg_setfill(m_Pen.fillColour, m_Pen.fillStyle);
    m_Kit = {m_Pen.fillColour, m_Pen.fillStyle, m_Pen.lineColour, m_Pen.lineType, m_Pen.lineWidth};
}

kitPresentationPrimitiveDrawVisitor_ci::Pen_s kitPresentationPrimitiveDrawVisitor_ci::PenOf(
    const grprGraphicalPrimitiveGroup_ci& group) const {
    // Nothing is inherited from the group around it. The hatch points into the group, which must
    // outlive the pen.
    const grprDrawState& state = group.m_DrawState;
    return {state.colour,     state.style,       group.m_LineColour,
            group.m_LineType, group.m_LineWidth, state.brush.families.empty() ? nullptr : &state.brush};
}

// --- Lines

bool kitPresentationPrimitiveDrawVisitor_ci::MoveTo(const Vector_c& p) {
    Point_s to;
    // The move is made even when the translation fails; the answer is false then.
    const bool isPlace = toWorld(p, to);
    UsePen();
    return kit_dxg_move(to.x, to.y) == 0 && isPlace;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprLineSegmentPrimitive_ci& line) {
    Point_s end;
    // MoveTo has to come first, since the kit is given only the end of the line and draws from the
    // current position.
    const bool isStarted = MoveTo(line.m_Start), isPlace = toWorld(line.m_End, end);
    return kit_dxg_line(end.x, end.y) == 0 && isStarted && isPlace;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprArcSegmentPrimitive_ci& arc) {
    Point_s end;
    const bool isStarted = MoveTo(arc.m_Start), isPlace = toWorld(arc.m_End, end);
    return kit_dxg_arc(end.x, end.y, arc.m_ArcValue) == 0 && isStarted && isPlace;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprCirclePrimitive_ci& circle) {
    const bool isStarted = MoveTo(circle.m_Centre);
    // Only the centre is translated; the radius goes to the kit as it stands.
    return kit_dxg_circle(circle.m_Radius) == 0 && isStarted;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprPointPrimitive_ci& point) {
    const bool isStarted = MoveTo(point.m_Position);
    return kit_dxg_point() == 0 && isStarted;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprPathPrimitive_ci& path) {
    // A path of fewer than two segments draws nothing and counts as failed; the unplotting visitor
    // answers alike. Otherwise all segments are tried, also after one has failed.
    bool isDrawn = path.m_Segments.size() > 1;
    if (isDrawn)
        for (const auto& segment : path.m_Segments) isDrawn &= segment->Accept(*this);
    return isDrawn;
}

// --- Areas

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprAreaPrimitive_ci& area) {
    // An outer contour without edges is the one failure reported for a plain fill; the answer of
    // fill is not passed on.
    if (area.m_Outer->m_Segments.empty()) return false;
    const kitArea_t contours = contoursOf(area);
    if (m_Pen.hatch) return HatchArea(contours);
    UsePen();
    fill(contours);
    return true;
}

bool kitPresentationPrimitiveDrawVisitor_ci::HatchArea(const kitArea_t& area) {
    const grprBrush_c& hatch = *m_Pen.hatch;
    // The lines take the fill colour and the ground takes the background of the brush; the group's
    // pen is back on each return, for the primitives that follow.
    const Restored_c pen(m_Pen);
    m_Pen.lineColour = m_Pen.fillColour;
    m_Pen.fillColour = hatch.background;
    m_Pen.fillStyle = 1;
    UsePen();
    // A background of 0 leaves the ground unpainted.
    if (hatch.background) fill(area);

    constexpr double shortest = 0.05;
    // Spacing of 0.03 by 0.02 has a length of about 0.036: only the ground is painted then, and
    // the area still counts as drawn.
    if (!qzAssert(geometry::Length(hatch.spacing) > shortest, "!\"Too small scale for hatch\"")) return true;
    const auto drawLine = [](double x0, double y0, double x1, double y1) {
        Point_s start, end;
        toWorld({x0, y0, 0}, start);
        toWorld({x1, y1, 0}, end);
        kit_dxg_move(start.x, start.y);
        kit_dxg_line(end.x, end.y);
    };
    // The outline and the origin stay in coordinates of the group; drawLine translates each
    // finished line.
    const kitArea_t outline = withChords(area);
    const gcHatchTransform_t transform{hatch.originX, hatch.originY, hatch.angle * std::numbers::pi / 180, hatch.spacing.x,
                                       hatch.spacing.y};
    return gc_hatch_lines(transform, hatch.families, outline.loops, outline.x, outline.y, drawLine) == 0;
}

// --- Texts, symbols and pictures

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprTextPrimitive_ci& text) {
    Point_s at;
    toWorld(text.m_Position, at);
    UsePen();
    // A stroke font gets the line colour with its settings, other fonts rely on the text colour
    // from UsePen.
    if (kit_is_stroke_font(text.m_Font)) {
        kit_dxg_settext(text.m_Font.c_str(), m_Pen.lineColour, 1, 0, text.m_Width, text.m_Height, 0.0);
        kit_dxg_text(at.x, at.y, text.m_Angle, text.m_Text.c_str());
    } else {
        kit_dxr_settext_font(text.m_Font.c_str());
        kit_dxr_settext_size(text.m_Width, text.m_Height);
        kit_dxr_text(at.x, at.y, text.m_Angle, text.m_Text.c_str());
    }
    return true;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprSymbolPrimitive_ci& symbol) {
    Point_s at;
    toWorld(symbol.m_Position, at);
    const Restored_c pen(m_Pen);
    // Symbols are filled solidly in the colour of their lines, whatever fill the group has.
    m_Pen.fillColour = m_Pen.lineColour;
    m_Pen.fillStyle = 1;
    UsePen();
    const auto& [height, width, angle, slant] = symbol.m_Values;
    // Without its library the symbol is left out, but the drawing goes on and the answer stays
    // true.
    if (qzAssert(kit_dxg_setsymbollibrary(symbol.m_Library), "!\"Symbol library not found\""))
        kit_dxg_symbol(symbol.m_Number, at.x, at.y, 0, height, width, angle, slant);
    return true;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprBitmapPrimitive_ci& bitmap) {
    // Counted before drawing and whatever its outcome, because the unplotting visitor releases the
    // picture once for each visit.
    kit_acquire_bitmap(bitmap.m_File);
    // The kit takes a pointer to writable characters, so it gets a copy of the name.
    std::string name = bitmap.m_File;
    return kit_dxg_bitmap(bitmap.m_Position.x, bitmap.m_Position.y, 0, bitmap.m_Width, bitmap.m_Height, name.data()) == 0;
}

// --- Groups

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprGraphicalPrimitiveGroup_ci& group) {
    // Puts the outer pen back after a nested group, so that later siblings are drawn with their
    // own group's pen.
    const Restored_c pen(m_Pen);
    m_Pen = PenOf(group);
    bool isDrawn = true;
    for (const auto& child : group.m_Children) isDrawn &= child->Accept(*this);
    return isDrawn;
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprGraphicalSegment_ci& piece) {
    int segmentClass = piece.m_Class, pickId = piece.m_PickId;
    dxksegment_s* outer = kit_dxw_getcurrentsegment();
    // Segments are not nested in the kit: the outer one is ended here and extended again at the
    // end. A negative class keeps the piece's own values, so -5 becomes 5 with its own pick id;
    // class 3 inside an outer one of class 7 becomes 7 with the outer pick id.
    if (outer) {
        kit_dxs_endsegment();
        if (segmentClass < 0) {
            segmentClass = -segmentClass;
        } else {
            segmentClass = dxs_getsegmentclass(outer);
            pickId = dxs_getsegmentpickid(outer);
        }
    }
    dxksegment_s* segment = kit_dxs_beginsegment(piece.m_Level, segmentClass, pickId);
    bool isDrawn = segment;
    if (segment) {
        // Hidden while it is being filled; shown and invalidated below when it is complete.
        kit_dxs_setsegmentvisibility(segment, 0, 0);
        // Recorded before the children are drawn, so that it can be erased even if one of them
        // fails.
        m_Segments.segments[&piece] = segment;
        // The cast selects the overload for groups, which is virtual: when highlighting, the
        // derived one runs.
        isDrawn = Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(piece));
        isDrawn &= kit_dxs_endsegment() == 0;
        kit_dxs_setsegmentvisibility(segment, 1, 0);
        dxw_invalidateworld_bounding(segment);
    }
    if (outer) isDrawn &= kit_dxs_extendsegment(outer) == 0;
    return qzAssert(isDrawn, "Result && \"Plot failed\"");
}

bool kitPresentationPrimitiveDrawVisitor_ci::Visit(const grprView_ci& view) {
    dxkgroup_s* before = dxw_getcurrentsegmentgroup();
    dxkgroup_s* group = dxw_createsegmentgroup(view.m_Origin.x, view.m_Origin.y);
    // The group must be current before any child is drawn, for its origin counts in the
    // translation to world coordinates.
    bool isDrawn = group && dxw_setcurrentsegmentgroup(group) == 0;
    if (isDrawn) {
        dxw_setsegmentgroupispickable(group, 0);
        m_Segments.groups[&view] = group;
        for (const auto& child : view.m_Children) isDrawn &= child->Accept(*this);
        isDrawn &= dxw_setcurrentsegmentgroup(before) == 0;
    }
    return qzAssert(isDrawn, "Result && \"Plot failed\"");
}

// --- Highlighted

kitPresentationPrimitiveDrawVisitor_ci::Pen_s kitPresentationPrimitiveDrawHighLightVisitor_ci::PenOf(
    const grprGraphicalPrimitiveGroup_ci& group) const {
    constexpr int solid = 1, halfTone = 3;
    // Width 1 becomes 2 and fill style 1 becomes 3. A solid fill loses its hatch too, since Visit
    // would otherwise draw the hatch instead of the half tone.
    Pen_s pen = kitPresentationPrimitiveDrawVisitor_ci::PenOf(group);
    ++pen.lineWidth;
    if (pen.fillStyle == solid) {
        pen.fillStyle = halfTone;
        pen.hatch = nullptr;
    }
    return pen;
}

bool kitPresentationPrimitiveDrawHighLightVisitor_ci::Visit(const grprGraphicalPrimitiveGroup_ci& group) {
    // The result is dropped, so a path too short to draw does not make the highlighted segment
    // fail.
    kitPresentationPrimitiveDrawVisitor_ci::Visit(group);
    return true;
}

bool kitPresentationPrimitiveDrawHighLightVisitor_ci::Visit(const grprGraphicalSegment_ci& piece) {
    const bool isDrawn = kitPresentationPrimitiveDrawVisitor_ci::Visit(piece);
    // There is no entry when the segment could not be begun. Segments inside are marked by their
    // own visits.
    if (const auto drawn = m_Segments.segments.find(&piece); drawn != m_Segments.segments.end())
        dxs_setsegmenthilite(drawn->second.Get(), 1);
    return isDrawn;
}

bool kitPresentationPrimitiveDrawHighLightVisitor_ci::Visit(const grprTextPrimitive_ci& text) {
    Point_s at;
    toWorld(text.m_Position, at);
    UsePen();
    if (kit_is_stroke_font(text.m_Font)) {
        // The line width, already raised by PenOf, thickens the strokes; the plain visitor passes
        // 1.
        kit_dxg_settext(text.m_Font.c_str(), m_Pen.lineColour, m_Pen.lineWidth, 0, text.m_Width, text.m_Height, 0.0);
        kit_dxg_text(at.x, at.y, text.m_Angle, text.m_Text.c_str());
        return true;
    }
    kit_dxr_settext_font(text.m_Font.c_str());
    kit_dxr_settext_size(text.m_Width, text.m_Height);
    // A height of 5 gives a shift of 0.1, so the two copies lie 0.2 apart in x and in y, whatever
    // the angle of the text.
    const double shift = 0.02 * text.m_Height;  // twice, so that it looks bold
    kit_dxr_text(at.x - shift, at.y - shift, text.m_Angle, text.m_Text.c_str());
    kit_dxr_text(at.x + shift, at.y + shift, text.m_Angle, text.m_Text.c_str());
    return true;
}

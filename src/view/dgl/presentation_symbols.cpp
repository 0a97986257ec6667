/*
 * Turns a drawing's primitives into the lines of a 3-D symbol. Each shape is broken into segments
 * or polylines, multiplied by the scale and added to the symbol being collected. Groups and
 * exploded symbols lead back into the same visitor, with the current group kept in its state. The
 * graphical segment finishes the symbol, so it has to be the outermost primitive.
 */
#include "view/dgl/presentation_symbols.h"

#include <cmath>
#include <numbers>

#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "view/containers/vector_fonts.h"
#include "view/dgl/presentation_shapes.h"

using Visitor_t = lumoraSymbolPresentationPrimitiveDrawVisitor_ci;

bool Visitor_t::Visit(const grprLineSegmentPrimitive_ci& line) {
    const glSegment_t whole{line.m_Start * scale, line.m_End * scale};
    // The period is scaled like the line, so the number of dashes stays the same: a length of 20
    // at scale 2 has 40 / 10 = 4, as 20 / 5 at scale 1.
    return glAddSymbolLines(symbol, !state || state->m_LineType == 1 ? std::vector{whole} : dglDashesOf(whole[0], whole[1], 5 * scale));
}

bool Visitor_t::Visit(const grprArcSegmentPrimitive_ci& arc) {
    std::vector<Vector_c> points = dglPointsOfArc(arc);
    for (Vector_c& point : points) point = point * scale;
    return glAddSymbolStyledPolyline(symbol, points, GL_STYLE_SOLID);
}

bool Visitor_t::Visit(const grprCirclePrimitive_ci& circle) {
    constexpr int steps = 24;
    std::vector<Vector_c> points;
    // Gives 25 points at steps of 15 degrees; the last falls on the first and closes the circle.
    for (int i = 0; i <= steps; ++i) {
        const double angle = 2 * std::numbers::pi * i / steps;
        points.push_back((circle.m_Centre + Vector_c{std::cos(angle), std::sin(angle), 0} * circle.m_Radius) * scale);
    }
    return glAddSymbolStyledPolyline(symbol, points, GL_STYLE_SOLID);
}

// Nothing is drawn outside a group or in an invisible colour. That is no failure, hence true in
// each case.
bool Visitor_t::Visit(const grprPathPrimitive_ci& path) {
    if (state && !dglIsInvisibleColour(state->m_LineColour)) dglVisitSegments(path, *this);
    return true;
}

// Areas are not filled; only their outlines are added, if the fill colour is a visible one.
bool Visitor_t::Visit(const grprAreaPrimitive_ci& area) {
    if (state && !dglIsInvisibleColour(state->m_DrawState.colour)) dglVisitOutlines(area, *this);
    return true;
}

bool Visitor_t::Visit(const grprTextPrimitive_ci& text) {
    const glVectorFont_c* font = glGetStrokeFont();
    if (!font) return false;
    const double width = text.m_Width > 0 ? text.m_Width : text.m_Height;  // the drawing library leaves it 0
    // Sizes the letters first, then turns and moves them, then scales all. With height 3, no width
    // and scale 2, the point (1, 1) of an unturned text lies 6 right of and 6 above its scaled
    // position.
    const auto place = [&](double x, double y) { return dglPlaceInText(text, x * width, y * text.m_Height) * scale; };
    std::vector<glSegment_t> strokes;
    for (const auto& [x0, y0, x1, y1] : font->Segments(text.m_Text)) strokes.push_back({place(x0, y0), place(x1, y1)});
    // Text without strokes, such as a blank one, counts as drawn.
    return strokes.empty() || glAddSymbolLines(symbol, strokes);
}

bool Visitor_t::Visit(const grprSymbolPrimitive_ci& primitive) { return dglVisitExploded(primitive, state, *this); }
bool Visitor_t::Visit(const grprGraphicalPrimitiveGroup_ci& group) { return dglVisitChildren(group, state, *this); }

bool Visitor_t::Visit(const grprView_ci&) {
    qzAssert(false, "false");
    return false;
}

bool Visitor_t::Visit(const grprGraphicalSegment_ci& segment) {
    const bool isDrawn = dglVisitChildren(segment, state, *this);
    // Comes after the children, whose lines make up the template. If it fails, the result stays as
    // it was, while the return value tells only of the children.
    if (glAddSymbolTemplate(symbol)) result = symbol.symbol;
    return isDrawn;
}

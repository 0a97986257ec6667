/*
 * Turns primitives of drawings into points and dashes, and walks through nested primitives on
 * behalf of a visitor. The walking functions hand each child to the visitor and go on after a
 * failure, so that one bad piece does not hide the rest. The group whose colours and line type
 * apply is passed along as a pointer that is set on entry and put back on leaving.
 */
#include "view/dgl/presentation_shapes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/options/opt_options.h"
#include "geometry/geo_three_point_arc.h"
#include "geometry/vector_math.h"
#include "plana/presentation_file.h"

std::vector<Vector_c> dglPointsOfArc(const grprArcSegmentPrimitive_ci& primitive) {
    constexpr int steps = 13;
    constexpr double enlarged = 100;  // arcs on paper are smaller than the tolerances of the model
    // Both ends are enlarged and each point is reduced again, so an arc 0.5 wide is computed as
    // one 50 wide.
    const geometry::ThreePointArc_c arc(primitive.m_Start * enlarged, primitive.m_End * enlarged, primitive.m_ArcValue);
    std::vector<Vector_c> points(steps + 1);
    for (int i = 0; i <= steps; ++i) {
        arc.GetPointAt(double(i) / steps, points[i]);
        points[i] = points[i] / enlarged;
    }
    return points;
}

std::vector<glSegment_t> dglDashesOf(const Vector_c& a, const Vector_c& b, double period) {
    constexpr double mostDashes = 100000;
    const double periods = geometry::Distance(a, b) / period;
    // Written as a negation so that NaN from a zero length and a zero period also ends here. Such
    // lines, and those with too many dashes, stay whole.
    if (!(periods > 0 && periods < mostDashes)) return {{a, b}};
    std::vector<glSegment_t> dashes;
    // A length of 12 with period 5 has 2.4 periods and gives dashes from 0 to 2.5, 5 to 7.5 and 10
    // to 12; the minimum cuts the last one at the end.
    for (int i = 0; i < periods; ++i) dashes.push_back({a + (b - a) * (i / periods), a + (b - a) * std::min((i + 0.5) / periods, 1.0)});
    return dashes;
}

// Turns about the text's position, in radians: at a quarter turn (2, 0) becomes (0, 2) from there.
Vector_c dglPlaceInText(const grprTextPrimitive_ci& text, double x, double y) {
    const double c = std::cos(text.m_Angle), s = std::sin(text.m_Angle);
    return text.m_Position + Vector_c{x * c - y * s, x * s + y * c, 0};
}

bool dglVisitChildren(const grprGraphicalPrimitiveGroup_ci& group, const grprGraphicalPrimitiveGroup_ci*& state,
                      grprConstPrimitiveVisitor_c& visitor) {
    const auto* outer = std::exchange(state, &group);
    bool areDrawn = true;
    // The operator &= evaluates its right side even after a failure, where && would stop.
    for (const auto& child : group.m_Children) areDrawn &= child->Accept(visitor);
    state = outer;
    return areDrawn;
}

bool dglVisitSegments(const grprPathPrimitive_ci& path, grprConstPrimitiveVisitor_c& visitor) {
    bool areDrawn = true;
    for (const auto& segment : path.m_Segments) areDrawn &= segment->Accept(visitor);
    return areDrawn;
}

bool dglVisitOutlines(const grprAreaPrimitive_ci& area, grprConstPrimitiveVisitor_c& visitor) {
    bool areDrawn = dglVisitSegments(*area.m_Outer, visitor);
    for (const auto& hole : area.m_Inner) areDrawn &= dglVisitSegments(*hole, visitor);
    return areDrawn;
}

bool dglVisitExploded(const grprSymbolPrimitive_ci& symbol, const grprGraphicalPrimitiveGroup_ci* state,
                      grprConstPrimitiveVisitor_c& visitor) {
    using Group_t = grprGraphicalPrimitiveGroup_ci;
    // The pieces inherit the look of the surrounding group, or defaults without one. They live
    // only in this call, so the visitor must not keep its state pointing at them.
    Group_t pieces = state ? Group_t(state->m_LineColour, state->m_LineType, state->m_LineWidth, state->m_DrawState) : Group_t();
    return grprBinarySerializer_c::ExplodeSymbol(symbol, pieces, optOptions_c::Get().GetString("GRK_SYMBOLPATH")) && pieces.Accept(visitor);
}

#pragma once

// The rough box of a tree of primitives, by which drawers place things: centres of circles, ends of arcs, positions of symbols and two
// corners of texts, without what lies beyond. The true box is grprGetExtrema.

#include "plana/presentation.h"

class AxisAlignedBoundingBoxCalculator_c : public grprConstPrimitiveVisitor_c {
public:
    explicit AxisAlignedBoundingBoxCalculator_c(geometry::Extrema_c& box) : m_Box(box) {}
    using grprConstPrimitiveVisitor_c::Visit;
    bool Visit(const grprLineSegmentPrimitive_ci&) override;
    bool Visit(const grprArcSegmentPrimitive_ci&) override;
    bool Visit(const grprCirclePrimitive_ci&) override;
    bool Visit(const grprPathPrimitive_ci&) override;
    bool Visit(const grprAreaPrimitive_ci&) override;  // by its outer contour
    bool Visit(const grprGraphicalSegment_ci&) override;
    bool Visit(const grprTextPrimitive_ci&) override;
    bool Visit(const grprSymbolPrimitive_ci&) override;
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override;
    bool Visit(const grprPointPrimitive_ci&) override;
    bool Visit(const grprBitmapPrimitive_ci&) override;

private:
    bool Add(const Vector_c&);  // true when the box has grown

    geometry::Extrema_c& m_Box;
};

#pragma once

// Draws what the drawing library has made, a weld mark for one, into a symbol of 3-D views: glNewSymbol, Accept, and then place it.
// Lines, arcs, paths, texts and the outlines of areas are drawn; circles, points and bitmaps are not.

#include "plana/presentation.h"
#include "view/scene/graphics_primitives.h"

class lumoraSymbolPresentationPrimitiveDrawVisitor_ci : public grprConstPrimitiveVisitor_c {
public:
    lumoraSymbolPresentationPrimitiveDrawVisitor_ci(const SymbolTemplateRow& symbol, double scale) : symbol(symbol), scale(scale) {}
    int GetSymbol() const { return result; }  // once a graphical segment has been drawn; it is then among the layer's templates

    bool Visit(const grprLineSegmentPrimitive_ci&) override;
    bool Visit(const grprArcSegmentPrimitive_ci&) override;
    bool Visit(const grprPathPrimitive_ci&) override;
    bool Visit(const grprAreaPrimitive_ci&) override;
    bool Visit(const grprGraphicalSegment_ci&) override;
    bool Visit(const grprTextPrimitive_ci&) override;
    bool Visit(const grprSymbolPrimitive_ci&) override;
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override;
    bool Visit(const grprView_ci&) override;
    bool Visit(const grprCirclePrimitive_ci&) override;
    bool Visit(const grprPointPrimitive_ci&) override { return false; }
    bool Visit(const grprBitmapPrimitive_ci&) override { return false; }

private:
    SymbolTemplateRow symbol;
    double scale;
    int result = 0;
    const grprGraphicalPrimitiveGroup_ci* state = nullptr;  // the innermost group
};

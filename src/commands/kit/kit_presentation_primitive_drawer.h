#pragma once

// The visitors of a presentation world (kit_presentation_world.h) that draw.

#include <unordered_map>

#include "lineara/kept.h"
#include "plana/presentation.h"

struct dxkgroup_s;
struct dxksegment_s;

struct kitSegments_t {  // what was drawn, by the address of its primitive
    std::unordered_map<const grprGraphicalSegment_ci*, lineara::Kept_c<dxksegment_s>> segments;
    std::unordered_map<const grprView_ci*, lineara::Kept_c<dxkgroup_s>> groups;
};

class kitPresentationPrimitiveDrawVisitor_ci : public grprConstPrimitiveVisitor_c {
public:
    explicit kitPresentationPrimitiveDrawVisitor_ci(kitSegments_t& segments) : m_Segments(segments) {}
    void ForgetPen() { m_Kit = {}; }  // others have drawn in between

    bool Visit(const grprLineSegmentPrimitive_ci&) override;
    bool Visit(const grprArcSegmentPrimitive_ci&) override;
    bool Visit(const grprCirclePrimitive_ci&) override;
    bool Visit(const grprPathPrimitive_ci&) override;
    bool Visit(const grprAreaPrimitive_ci&) override;
    bool Visit(const grprGraphicalSegment_ci&) override;
    bool Visit(const grprTextPrimitive_ci&) override;
    bool Visit(const grprSymbolPrimitive_ci&) override;
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override;
    bool Visit(const grprPointPrimitive_ci&) override;
    bool Visit(const grprBitmapPrimitive_ci&) override;
    bool Visit(const grprView_ci&) override;

protected:
    kitSegments_t& m_Segments;
    struct Pen_s {
        int fillColour = 0, fillStyle = 0, lineColour = 0, lineType = 0, lineWidth = 0;
        const grprBrush_c* hatch = nullptr;  // with families of lines, or null
    };
    virtual Pen_s PenOf(const grprGraphicalPrimitiveGroup_ci&) const;
    void UsePen();  // before each primitive: tells the kit what has changed

    Pen_s m_Pen;

private:
    bool MoveTo(const Vector_c&);
    bool HatchArea(const struct kitArea_t&);

    struct Told_s {
        int fillColour = -1, fillStyle = -1, lineColour = -1, lineType = -1, lineWidth = -1;
    };
    Told_s m_Kit;
};

class kitPresentationPrimitiveDrawHighLightVisitor_ci
    : public kitPresentationPrimitiveDrawVisitor_ci {  // bolder, in the colour of what is selected
public:
    using kitPresentationPrimitiveDrawVisitor_ci::kitPresentationPrimitiveDrawVisitor_ci;
    using kitPresentationPrimitiveDrawVisitor_ci::Visit;
    bool Visit(const grprTextPrimitive_ci&) override;
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override;  // always true
    bool Visit(const grprGraphicalSegment_ci&) override;

protected:
    Pen_s PenOf(const grprGraphicalPrimitiveGroup_ci&) const override;
};

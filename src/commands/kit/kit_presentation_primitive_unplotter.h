/*
 * Declares the visitor that undoes a drawn tree by way of the kitSegments_t that it shares with
 * the drawing visitors; what it doesn't override is left to grprVisitorAdapter_c.
 */
#pragma once

#include "commands/kit/kit_presentation_primitive_drawer.h"

class kitPresentationPrimitiveUnplotVisitor_ci : public grprVisitorAdapter_c {  // erases what the visitors that draw have made
public:
    explicit kitPresentationPrimitiveUnplotVisitor_ci(kitSegments_t& segments) : m_Segments(segments) {}
    using grprVisitorAdapter_c::Visit;
    bool Visit(const grprPathPrimitive_ci&) override;
    bool Visit(const grprGraphicalSegment_ci&) override;
    bool Visit(const grprGraphicalPrimitiveGroup_ci&) override;
    bool Visit(const grprBitmapPrimitive_ci&) override;
    bool Visit(const grprView_ci&) override;

private:
    kitSegments_t& m_Segments;
};

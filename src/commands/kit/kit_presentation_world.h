#pragma once

// Turns the drawing library's trees of primitives into graphics of the 2-D kit: a segment group for each view, a segment for each
// graphical segment. It knows them by the addresses of the primitives, so that they can be moved and erased again:
//
//     tree.Accept(world.GetDrawVisitor());  …  tree.Accept(world.GetUnplotVisitor());
//
// All that was drawn must be erased before the tree or the world goes. Ask for the visitor anew for each tree.

#include "commands/kit/kit_presentation_primitive_unplotter.h"

class grafoPresentationWorld_c {
public:
    grafoPresentationWorld_c();
    virtual ~grafoPresentationWorld_c();
    grafoPresentationWorld_c(const grafoPresentationWorld_c&) = delete;
    grafoPresentationWorld_c& operator=(const grafoPresentationWorld_c&) = delete;

    grprConstPrimitiveVisitor_c& GetDrawVisitor() {
        m_DrawVisitor.ForgetPen();
        return m_DrawVisitor;
    }
    grprConstPrimitiveVisitor_c& GetHighLightVisitor() {
        m_HighLightVisitor.ForgetPen();
        return m_HighLightVisitor;
    }
    grprConstPrimitiveVisitor_c& GetUnplotVisitor() { return m_UnplotVisitor; }

    bool MoveSegment(const grprGraphicalSegment_ci&, const Vector_c& offset);  // with the segments inside; true, also when it isn't drawn

private:
    kitSegments_t m_Segments;
    kitPresentationPrimitiveDrawVisitor_ci m_DrawVisitor{m_Segments};
    kitPresentationPrimitiveDrawHighLightVisitor_ci m_HighLightVisitor{m_Segments};
    kitPresentationPrimitiveUnplotVisitor_ci m_UnplotVisitor{m_Segments};
};

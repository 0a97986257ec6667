#include "commands/kit/kit_presentation_primitive_unplotter.h"

#include "base/kit/groups.h"
#include "commands/kit/presentation_bitmaps.h"
#include "fundora/log.h"

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprPathPrimitive_ci& path) { return path.m_Segments.size() > 1; }

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprBitmapPrimitive_ci& bitmap) {
    kit_release_bitmap(bitmap.m_File);
    return true;
}

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprGraphicalPrimitiveGroup_ci& group) {
    bool isErased = true;
    for (const auto& child : group.m_Children) isErased &= child->Accept(*this);
    return isErased;
}

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprGraphicalSegment_ci& piece) {
    bool isErased = Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(piece));
    const auto drawn = m_Segments.segments.extract(&piece);
    if (drawn) dxw_invalidateworld_bounding(drawn.mapped());
    const bool isGone = drawn && dxs_setsegmentdetectability(drawn.mapped(), 0) != 0;  // with the view in which it lay
    isErased &= isGone || (drawn && kit_dxs_deletesegment(drawn.mapped(), 0) == 0);
    return qzAssert(isErased, "Result && \"Segment unplot failed\"");
}

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprView_ci& view) {
    bool isErased = true;
    for (const auto& child : view.m_Children) isErased &= child->Accept(*this);
    const auto drawn = m_Segments.groups.extract(&view);
    isErased &= drawn && dxw_deletesegmentgroup(drawn.mapped(), 0) == 0;
    return qzAssert(isErased, "Result && \"View unplot failed\"");
}

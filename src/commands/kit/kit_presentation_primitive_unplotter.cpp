/*
 * Walks a drawn tree again and takes back what drawing left behind: kit segments, segment groups
 * and uses of pictures. Children go before the segment or view that holds them, and each entry
 * leaves m_Segments as its graphics are deleted.
 */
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
    // Goes on after a failure, so that the rest is still erased.
    for (const auto& child : group.m_Children) isErased &= child->Accept(*this);
    return isErased;
}

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprGraphicalSegment_ci& piece) {
    bool isErased = Visit(static_cast<const grprGraphicalPrimitiveGroup_ci&>(piece));
    const auto drawn = m_Segments.segments.extract(&piece);
    dxksegment_s* const segment = drawn ? drawn.mapped().Get() : nullptr;  // null also when it went with the view in which it lay
    dxw_invalidateworld_bounding(segment);
    // False when the piece was never recorded, as after a second unplot.
    isErased &= drawn && (!segment || kit_dxs_deletesegment(segment, 0) == 0);
    return qzAssert(isErased, "Result && \"Segment unplot failed\"");
}

bool kitPresentationPrimitiveUnplotVisitor_ci::Visit(const grprView_ci& view) {
    bool isErased = true;
    for (const auto& child : view.m_Children) isErased &= child->Accept(*this);
    const auto drawn = m_Segments.groups.extract(&view);
    // The test of drawn comes first, because an empty node has no mapped().
    isErased &= drawn && dxw_deletesegmentgroup(drawn.mapped().Get(), 0) == 0;
    return qzAssert(isErased, "Result && \"View unplot failed\"");
}

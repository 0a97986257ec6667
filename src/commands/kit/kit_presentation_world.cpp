/*
 * Connects the kit to the store of pictures and moves or checks what the visitors have recorded in
 * m_Segments.
 */
#include "commands/kit/kit_presentation_world.h"

#include "commands/kit/presentation_bitmaps.h"
#include "fundora/log.h"
#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"

grafoPresentationWorld_c::grafoPresentationWorld_c() {
    dxa_setacquirebitmapcallback(AcquireBitmapCallback);
    dxa_setreleasebitmapcallback(ReleaseBitmapCallback);
}

grafoPresentationWorld_c::~grafoPresentationWorld_c() {
    // An entry left here means that a tree was drawn and not unplotted.
    qzAssert(m_Segments.groups.empty(), "m_GrafoSegmentGroupMap.empty()");
    qzAssert(m_Segments.segments.empty(), "m_GrafoSegmentMap.empty()");
}

bool grafoPresentationWorld_c::MoveSegment(const grprGraphicalSegment_ci& piece, const Vector_c& offset) {
    const auto drawn = m_Segments.segments.find(&piece);
    // A piece that isn't drawn ends the search: its children are not looked at.
    if (drawn == m_Segments.segments.end()) return true;
    dxksegment_s* const segment = drawn->second.Get();
    // Invalidated before the move, while the segment still has its old bounds.
    dxw_invalidateworld_bounding(segment);
    dxs_movesegment(segment, offset.x, offset.y);
    for (const auto& child : piece.m_Children)
        if (const auto* inside = dynamic_cast<const grprGraphicalSegment_ci*>(child.get())) MoveSegment(*inside, offset);
    return true;
}

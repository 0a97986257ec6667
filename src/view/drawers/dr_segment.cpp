/*
 * Keeps track of the one segment that is being filled, and of those set aside. Creating or
 * extending hides the segment and notes its key in opened; closing clears the key, shows the
 * segment and has its area painted again. Suspending closes the segment but stacks its key, from
 * which resuming extends it. Level and visible range are shared settings that are read when a
 * segment is created.
 */
#include "view/drawers/dr_segment.h"

#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "base/kit/groups.h"
#include "fundora/log.h"
#include "view/world/segment_hash.h"

namespace {

struct OpenSegment_s {
    int object, piece, segmentClass;
};
std::optional<OpenSegment_s> opened;
// An empty entry stands for a suspension while nothing was open, so that each resume still meets
// its own suspend.
std::vector<std::optional<OpenSegment_s>> suspended;

int level = 5;
int invalidatesArea = 0;
double visibleUpTo = std::numeric_limits<double>::max(), visibleFrom = 0;

void beginFilling(dxksegment_s* segment, const OpenSegment_s& key) {
    kit_dxs_setsegmentvisibility(segment, 0, 0);
    // Piece 0 is the whole object and sets no pick id.
    if (key.piece) dr_set_segment_pick_id(key.piece);
    opened = key;
}

}  // namespace

int dr_create_segment(int object, int piece, int segmentClass) {
    if (!qzAssert(!opened, "!\"Grafo segment already open on dr_create_segment\"")) return 0;
    dxksegment_s* segment = kit_dxs_beginsegment(level, segmentClass, object);
    if (!segment) return 0;
    beginFilling(segment, {object, piece, segmentClass});
    // Extending doesn't come through here, so a segment that exists already isn't given a changed
    // range.
    if (double upTo, from; drGetObjectVisibleRange(upTo, from)) dxg_setvisiblerange(upTo, from);
    return wrld_segment_hash_insert(object, piece, segment);
}

int dr_extend_segment(int object, int piece, int segmentClass) {
    dxksegment_s* segment = wrld_segment_hash_find(object, piece);
    if (!segment) return dr_create_segment(object, piece, segmentClass);
    if (!qzAssert(!opened, "!\"Grafo segment already open on dr_extend_segment\"") || kit_dxs_extendsegment(segment) != 0) return 0;
    beginFilling(segment, {object, piece, segmentClass});
    return 1;
}

int dr_set_segment_pick_id(int piece) {
    // The noted key follows the pick id, so a suspended segment is resumed under the piece that
    // was set last. An id equal to the object's own leaves the piece alone.
    if (opened && piece != opened->object) opened->piece = piece;
    return dxs_setcurrentsegmentpickid(piece) == 0;
}

int dr_close_segment() {
    if (!qzAssert(opened.has_value(), "!\"Grafo segment not open when trying to close\"")) return 0;
    // Cleared before the kit is asked, so that a failure there doesn't block the next segment.
    opened.reset();
    // Has to be asked for before the end, after which the segment is no longer the current one.
    dxksegment_s* segment = kit_dxw_getcurrentsegment();
    const bool isEnded = kit_dxs_endsegment() == 0;
    if (qzAssert(segment, "!\"Grafo segment not fround from segment hash on dr_close_segment\"")) {
        kit_dxs_setsegmentvisibility(segment, 1, 0);
        drInvalidateSegmentArea(segment);
    }
    return isEnded;
}

int drDeleteObjectSegment(int object, int piece) {
    dxksegment_s* segment = wrld_segment_hash_find(object, piece);
    if (!segment) return 0;
    // The extent can only be read while the segment exists, so this comes before the deletion. The
    // table entry goes too, or a later search would find a deleted segment.
    if (invalidatesArea) drInvalidateSegmentArea(segment);
    kit_dxs_deletesegment(segment, !invalidatesArea);
    wrld_segment_hash_remove(object, piece);
    return 1;
}

int dr_suspend_segment() {
    suspended.push_back(opened);
    if (opened) dr_close_segment();
    return 1;
}

int dr_resume_segment() {
    if (suspended.empty()) return 0;
    // The key is looked up in the table of the current view, so the view has to be the one in
    // which it was suspended.
    const std::optional<OpenSegment_s> key = suspended.back();
    suspended.pop_back();
    if (key) dr_extend_segment(key->object, key->piece, key->segmentClass);
    return 0;
}

// Returns the old setting so that a caller can put it back.
int dr_set_segment_area_invalidation(int on) { return std::exchange(invalidatesArea, on); }

void drInvalidateSegmentArea(dxksegment_s* segment) {
    double x0 = 1000, y0 = 1000, x1 = -1000, y1 = -1000;  // stays empty for a segment without graphics
    kit_ziv_s_inqsegmexteme(segment, &x0, &y0, &x1, &y1);
    // An extent of 200 by 100 grows by 10 and 5 on each side. For an empty one the margins are
    // negative, so it stays inverted: 1000 to -1000 becomes 1100 to -1100.
    const double dx = (x1 - x0) / 20, dy = (y1 - y0) / 20;
    kit_dxw_invalidateworld_area(x0 - dx, y0 - dy, x1 + dx, y1 + dy);
}

int drGetSegmentLevel() { return level; }
void drSetSegmentLevel(int next) { level = next; }

int drSetObjectVisibleRange(double upTo, double from) {
    visibleUpTo = upTo;
    visibleFrom = from;
    return 1;
}

int drGetObjectVisibleRange(double& upTo, double& from) {
    // A negative start marks that no range is set, and the outputs are then left as they were.
    if (visibleFrom <= -0.1) return 0;
    upTo = visibleUpTo;
    from = visibleFrom;
    return 1;
}

double drGetVisibleRangeUnlimitedFirst() { return std::numeric_limits<double>::max(); }
double drGetVisibleRangeUnlimitedSecond() { return 0; }

// Weld marks that follow the welds of the model.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "corpa/objects/seams.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/equal_marks.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

// Path of the weld in the given system, or an empty one when the id is no weld or the extents of
// its parts can't be had either. Four tries come before the fallback: side 1 and side 2 of the
// weld as recorded, then side 1 with the seam taken all around, then the same with main and
// secondary part exchanged. The first try that finds runs wins, and of those only the first run
// counts.
std::vector<Vector_c> weldPath(int id, const drCoordinateSystem_s& system) {
    const auto* weld = model().Get<db_weld_s>(id);
    if (!weld) return {};
    std::vector<Vector_c> path;
    // Where the seam's side is not told, or the main part stands on the other one, any edge at which they touch will do.
    db_weld_s around = *weld;
    around.around = 1;
    db_weld_s turned = around;
    std::swap(turned.main, turned.secondary);
    for (const auto& [tried, side] : {std::pair<const db_weld_s*, int>{weld, 1}, {weld, 2}, {&around, 1}, {&turned, 1}})
        if (path.empty())
            if (const std::vector<WeldCrossSection_s> runs = model::objects::SeamOf(*tried, side); !runs.empty()) path = runs.front().path;
    // On each axis this is the middle of the gap. With x from 0 to 100 and from 120 to 200, the
    // larger start is 120 and the smaller end 100, which gives 110. Where the parts overlap on an
    // axis, it is the middle of the overlap. Both extents are already in the given system, so this
    // point must not go through the transformations below.
    if (geometry::Extrema_c a, b;
        path.empty() && extentIn(system, weld->main, a) && extentIn(system, weld->secondary, b)) {  // they don't touch
        Vector_c between;
        for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            between.*axis = (std::max(a.min.*axis, b.min.*axis) + std::min(a.max.*axis, b.max.*axis)) / 2;
        return {between};
    }
    const geoTransformation_t view = systemOf(system);
    geoMatrix4x3_t way = solids::WayBesideAsMade(weld->secondary);  // it lies there as on the part that is bent later
    // A matrix equal to the default one counts as no answer from the secondary part; then the main
    // part is asked.
    if (way == geoMatrix4x3_t()) way = solids::WayBesideAsMade(weld->main);
    // The order matters: the point is first moved by the way of the bent part, and only then taken
    // into the given system.
    for (Vector_c& p : path) p = geometry::TransformPoint(view.toLocal, geometry::TransformPoint(way, p));
    return path;
}

namespace {

// A value is the bit for the seam above the line, and value + below that for the other: SHOW_SIZE
// is bit 2 above and bit 3 below. Reference, around and site take the single bits 18, 19 and 20.
// SHOW_PREFIX is 21 and has its twin at 22, so that bit is in use although no name stands for it.
enum Content_e {  // bits of drWeldMark_s::contents; behind each but the last ones the same below the line
    SHOW_ANGLE = 0,
    SHOW_SIZE = 2,
    SHOW_FINISH = 4,
    SHOW_TYPE = 6,
    SHOW_CONTOUR = 8,
    SHOW_LENGTH = 10,
    SHOW_PITCH = 12,
    SHOW_THROAT = 14,
    SHOW_ROOT = 16,
    SHOW_REFERENCE = 18,
    SHOW_AROUND,
    SHOW_SITE,
    SHOW_PREFIX,
};

}  // namespace

// Reads the weld's values into the mark again, as far as the contents of the mark let them be
// shown. Each side starts from an empty record, so a value whose bit has been switched off
// disappears instead of staying from the last time. A mark without a weld in the model keeps what
// it has.
void takeWeld(drWeldMark_s& mark) {
    const auto* weld = mark.weld ? model().Get<db_weld_s>(mark.weld) : nullptr;
    if (!weld) return;
    // The shift binds tighter than the mask: contents of 4 have bit 2 alone, which shows the size
    // above the line and nothing else.
    const auto shown = [&mark](int bit) { return (mark.contents >> bit & 1u) != 0; };
    const auto side = [&](const db_seam_s& s, int below) {
        drWeldSide_s to;
        if (shown(SHOW_PREFIX + below)) to.prefix = s.prefix;
        if (shown(SHOW_SIZE + below)) to.size = s.size;
        if (shown(SHOW_TYPE + below)) to.type = s.type;
        if (shown(SHOW_CONTOUR + below)) to.contour = s.contour;
        if (shown(SHOW_FINISH + below)) to.finish = s.finish;
        if (shown(SHOW_ANGLE + below)) to.angle = s.angle;
        if (shown(SHOW_LENGTH + below)) to.length = s.length;
        // One bit rules both: without the pitch, the mark doesn't tell that the seam is
        // intermittent.
        if (shown(SHOW_PITCH + below)) {
            to.cc = s.pitch;
            to.stitch = s.intermittent;
        }
        if (shown(SHOW_ROOT + below)) to.RootOpening = s.rootOpening;
        if (shown(SHOW_THROAT + below)) to.EffectiveThroat = s.throat;
        return to;
    };
    mark.above = side(weld->seams[0], 0);
    mark.below = side(weld->seams[1], 1);
    mark.reference = shown(SHOW_REFERENCE) ? weld->reference : "";
    mark.w_around = shown(SHOW_AROUND) && weld->around;
    mark.w_workshop = shown(SHOW_SITE) && !weld->shop;
    // Before this, the number is just a switch that takeLook copies from the settings. Zero stays
    // zero, and anything else gives way to the weld's own number.
    if (mark.number) mark.number = weld->number;
}

void takeLook(drWeldMark_s& mark, const drWeldMarks_s& s) {
    mark.line_colour.Take(s.line_colour);
    mark.weld_colour.Take(s.text_colour);
    mark.line_shape.Take(s.line_shape);
    // A height of zero or less would come from settings that were not filled in, so the default of
    // the record stands in for it.
    mark.wheight.Take(s.text_height > 0 ? s.text_height : drWeldMarks_s().text_height);  // drawings of cast units begin with none
    mark.FontName.Take(s.FontName);
    mark.placing = s.placing;
    mark.contents = s.contents;
    mark.number = s.number;
    // This has to come last, since takeWeld reads the contents and the number that were set just
    // above.
    takeWeld(mark);
}

// Puts one mark on a weld and makes it stand for the others, too. Gives the id of the mark, or 0
// when the weld has no path or the mark can't be inserted; in both cases the marks that are there
// already stay as they were.
int addWeldMark(const drView_s& view, int weld, Taken_s& taken, const std::vector<int>& others) {
    const std::vector<Vector_c> path = weldPath(weld, view.system);
    if (path.empty()) return 0;
    drView_s own;
    const drWeldMarks_s& s = viewFor(OWN_WELD_MARK, weld, view, own).weld_marks.value;
    drWeldMark_s mark;
    mark.view = view.world;
    mark.weld = weld;
    takeLook(mark, s);
    mark.presentation = s.presentation ? all().CopyText(s.presentation) : 0;
    // The middle of the middle segment: with two points the mean of both, with three the mean of
    // the first two, with four that of the second and third. A path of one point, as weldPath
    // gives for parts that don't touch, has no segment, and its point is taken.
    const size_t middle = path.size() / 2;
    mark.base.point = middle ? (path[middle - 1] + path[middle]) / 2 : path[0];
    const auto isSeen = [&view](const Vector_c& p) { return within(frameOf(view), p, p).has_value(); };
    // If that middle is outside the frame, the middle of the piece within it serves instead. When
    // no piece lies within, the point stays where it was.
    if (const auto piece = isSeen(mark.base.point) ? std::nullopt : middleWithin(frameOf(view), path)) mark.base.point = *piece;
    mark.base.point.z = 0;
    mark.position = beside(view, mark.base.point);
    if (!state().current->Insert(mark)) return 0;
    // A weld may stand in the list of another mark in this view. Now that it has its own, it is
    // struck off there, or it would be told twice. Lists that didn't hold it are not written
    // again.
    for (const int other : all().GetObjectIds(GR_O_WELD, view.world))  // that stood for it, too
        if (std::vector<int> equal = equalWelds(other); std::erase(equal, weld)) setEqualWelds(other, equal);
    if (!others.empty()) setEqualWelds(mark.id, others);
    placeFreely(mark.id, taken);
    all().PostEvent(GR_E_REBUILD, 0, mark.id, view.world, GR_O_WELD);
    return mark.id;
}

namespace {

// With the option at 10, seams of types 10 and 0 or 10 and 10 are omitted, but 10 and 3 are not,
// as the second seam still has something to tell. A weld with no type on either side is kept, and
// an option of 0 omits nothing.
bool isOmitted(const db_weld_s& weld) {  // when all of its seams are of that type
    const int omitted = intOption("QZ_OMITTED_WELD_TYPE", 0), above = weld.seams[0].type, below = weld.seams[1].type;
    return omitted && (above == omitted || below == omitted) && (!above || above == omitted) && (!below || below == omitted);
}

}  // namespace

std::string knownWelds(int viewId) { return keyOf(Note_e::Welds, viewId); }

namespace {

// The larger of the two sizes decides, and a size equal to the filter passes: 3 and 5 pass a
// filter of 5. Without Subassembly, a weld drops out only when both of its parts belong to a
// subassembly; one that joins such a part to the rest keeps its mark.
bool wantsMark(int id, const drView_s& view) {
    const drWeldMarks_s& s = view.weld_marks.value;
    const auto* weld = model().Get<db_weld_s>(id);
    if (!weld || !s.create || std::max(weld->seams[0].size, weld->seams[1].size) < s.min_filter || isOmitted(*weld)) return false;
    return s.Subassembly || !isOfSubAssembly(view, weld->main) || !isOfSubAssembly(view, weld->secondary);
}

void addWeldMarks(const drView_s& view, const std::vector<int>& welds) {  // equal ones share one
    Taken_s taken{takenIn(view.world), {}};
    for (EqualWelds_s& equal : groupWelds(view, welds)) {
        // The group already has a mark. Its present list is added to the new welds before it is
        // set, so that the welds it stood for are not lost.
        if (equal.mark) {
            std::ranges::copy(equalWelds(equal.mark), std::back_inserter(equal.welds));
            setEqualWelds(equal.mark, equal.welds);
            continue;
        }
        // The first weld carries the mark. It is taken out of the list, which names only the
        // others.
        const int first = equal.welds.front();
        equal.welds.erase(equal.welds.begin());
        addWeldMark(view, first, taken, equal.welds);
    }
}

}  // namespace

// Brings the marks of a view up to date after the model has changed. Welds that no longer equal
// the one whose mark they shared are collected first, then the present marks are deleted or
// refreshed, and the collected welds get marks at the end, when groupWelds meets the refreshed
// ones.
void followWelds(const drView_s& view) {
    std::vector<int> different;  // they had the mark of others
    for (const int weld : leaveEqualWelds(view))
        if (wantsMark(weld, view)) different.push_back(weld);
    for (const int id : all().GetObjectIds(GR_O_WELD, view.world)) {
        const int weld = all().GetModelObject(id);
        // Only in views of a part is a mark deleted because its weld is no longer shown. Marks
        // without a weld are refreshed like the others.
        const bool isLeftOut = view.part_id && weld && !all().GetDrawingObjectOf(weld, view.world);
        isLeftOut ? all().DeleteObjectById(id) : all().RefreshWeldMark(id);
    }
    if (!different.empty()) addWeldMarks(view, different);
}

// Gives marks to the welds that a view shows and lack one. With onlyNew, the note left by the last
// run keeps welds without a mark from getting it again; without it, nothing counts as known and
// each unmarked weld is looked at afresh.
void markWelds(int viewId, bool onlyNew) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || !found->weld_marks.value.create || found->view_type == GR_V_3D || !found->curve.empty()) return;
    // A copy, because marks are inserted into the current drawing while the view is still being
    // read.
    const drView_s view = *found;
    const bool isToldAgain = view.weld_marks.value.in_all_views;
    Store_c& store = state().current->store;
    const model::store::Value_t last = store.Meta(knownWelds(viewId));
    const std::set<int> known = onlyNew ? numbersIn(last) : std::set<int>();
    std::set<int> marked, markedHere;
    // A mark counts for its own weld and for all those it stands for. One set covers the whole
    // drawing, the other this view alone.
    for (const int id : all().GetObjectIds(GR_O_WELD)) {
        std::vector<int> welds = equalWelds(id);
        welds.push_back(all().GetModelObject(id));
        marked.insert(welds.begin(), welds.end());
        if (all().GetViewOfObject(id) == view.world) markedHere.insert(welds.begin(), welds.end());
    }
    const auto isUnwantedIn = [&](int weld, const drView_s& other) {
        return !marked.contains(weld) && all().GetDrawingObjectOf(weld, other.world) && wantsMark(weld, other);
    };
    // Welds that have no mark anywhere although another view shows them and would want one. They
    // matter only if this view has a note already and doesn't repeat the marks of others.
    const std::set<int> unwanted = onlyNew && !isToldAgain && std::holds_alternative<std::string>(last)
                                       ? unmarkedElsewhere(Note_e::Welds, viewId, isUnwantedIn)
                                       : std::set<int>();
    std::string seen;
    std::vector<int> wanted;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART_WELD, view.world)) {
        const int weld = all().GetModelObject(id);
        if (!wantsMark(weld, view)) continue;
        const bool isKnown = known.contains(weld), isMarked = markedHere.contains(weld);
        // Such a weld is left out of the note as well, so it is still unknown here and can get its
        // mark in a later run, once the other view has given it up.
        if (!isToldAgain && !isMarked && (marked.contains(weld) || (!isKnown && unwanted.contains(weld))))
            continue;  // as long as the other view shows it
        seen += std::to_string(weld) + ' ';
        if (!isKnown && !isMarked) wanted.push_back(weld);  // else it has none by the user's will
    }
    addWeldMarks(view, wanted);
    store.SetMeta(knownWelds(viewId), seen);
}

}  // namespace drawings

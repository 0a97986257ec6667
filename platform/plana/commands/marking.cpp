// Marks, weld marks, levels, signs of what has changed.

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <tuple>

#include "corpa/records/connectors.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "plana/cast_units.h"
#include "plana/change_symbols.h"
#include "plana/commands/helpers.h"
#include "plana/commands/path.h"
#include "plana/dimension_line.h"
#include "plana/making/equal_marks.h"
#include "plana/making/left_places.h"
#include "plana/making/making.h"
#include "plana/making/plan_levels.h"
#include "plana/making/settings.h"
#include "plana/view_map.h"
#include "plana/work_on.h"

namespace drawings {

namespace {

// Makes, refreshes, merges and splits the marks and weld marks of the current drawing, reads
// levels and takes away the signs of changes. The usual path is to read a copy of a record, change
// it, write it back and post a change so that it is drawn anew. Marks are matched to model
// objects: marksOf finds those of one object in one view, which keeps CreateMarks from adding a
// second, while a mark's merged list names the further objects it stands for, filled by mergeMarks
// and emptied by SplitMarks. RemoveChangeSymbolsIn runs the removals in other drawings, one after
// another.
std::vector<int> marksOf(int object, int view) {
    std::vector<int> marks;
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view))
            if (all().GetModelObject(id) == object) marks.push_back(id);
    return marks;
}

}  // namespace

bool DrawingCommands_i::CreateMarks(const std::vector<int>& parts, const char*) {  // for those without one
    bool made = false;
    for (const int id : parts) {
        drPart_s part;
        // The order matters: part.view is looked up only once the record has been read, and
        // without a current drawing found stays null and the part is skipped.
        const drView_s* found = state().current && all().ReadRecord(id, part) ? state().current->View(part.view) : nullptr;
        if (!found || !marksOf(part.model, part.view).empty()) continue;
        // A copy, so that nothing below hangs on a pointer into the store while marks are being
        // added to it.
        const drView_s view = *found;
        // Asked anew for each part, as an earlier round may have added a mark to the same view.
        Taken_s taken{takenIn(view.world), {}};
        const int kind = markKindOf(part.kind);
        if (part.kind == GR_K_WELD)
            made |= addWeldMark(view, part.model, taken) != 0;
        else if (kind >= 0)
            made |= addMark(view, id, markSetFor(view, part), isNeighbour(part) && part.kind == GR_K_PART ? 3 : kind, taken) != 0;
    }
    return made;
}

bool DrawingCommands_i::CreateAllMarks() {  // of what the settings mark, and even where the user has deleted them
    const auto count = [] { return all().GetObjectIds(GR_O_MARK).size() + all().GetObjectIds(GR_O_WELD).size(); };
    const size_t before = count();
    for (const int view : all().GetViews()) markView(view, false, true);
    // Judged by the number of marks and weld marks before and after, since markView is not asked
    // what it did.
    return count() != before;
}

// What they say is asked anew; kinds: 1 marks, 2 weld marks, 4 texts with values.
bool DrawingCommands_i::UpdateMarks(int kinds) {
    bool any = false;
    const auto update = [&any](int type) {
        for (const int id : all().GetObjectIds(type)) {
            postChange(id);
            any = true;
        }
    };
    // The kinds are bits and can be added: 5 updates marks and texts and leaves the weld marks
    // alone. Weld marks take their own way because they must first be brought back to their welds.
    if (kinds & 1) update(GR_O_MARK);
    if (kinds & 2) any |= UpdateDrawingWelds();
    if (kinds & 4) update(GR_O_TEXT);
    return any;
}

bool DrawingCommands_i::UpdateSelectedMarks() {
    bool any = false;
    for (const drSelected_s& s : selection()) {
        if (s.type != GR_O_MARK && s.type != GR_O_WELD && s.type != GR_O_TEXT) continue;
        // The record is brought up to date before the change is posted, so that the redrawing
        // finds the new state.
        if (s.type == GR_O_WELD) RefreshWeldMark(s.id);
        if (s.type == GR_O_MARK) tieMark(s.id);
        postChange(s.id);
        any = true;
    }
    return any;
}

bool DrawingCommands_i::UpdateMarksInDrawings(const std::vector<int>& drawings) {
    bool done = !drawings.empty();
    // &= doesn't stop at the first failure: the remaining drawings are still refreshed, and the
    // result is true only if each succeeded. An empty list gives false.
    for (const int drawing : drawings) done &= all().RefreshDrawing(drawing, false);
    return done;
}

// Merging
// -----------------------------------------------------------------------------------------------------------------------------------------

std::set<int> mergeMarks(const drSelection_t& selected) {
    std::map<std::tuple<int, int, std::string>, drMark_s> kept;  // by view, kind and words
    std::set<int> merged;
    for (const drSelected_s& s : selected) {
        drMark_s mark;
        if (s.type != GR_O_MARK || !all().ReadRecord(s.id, mark)) continue;
        // One of equal footings may tell the size of all.
        const std::string words = withoutSize(mark.model, mark.view, markText(mark)) + '\n' + sizeOfPadFooting(mark.model, mark.view);
        // The first mark with a given key is kept as a copy in the map and takes in the later
        // ones. Equal words in another view or of another kind make a separate entry.
        const auto [same, isFirst] = kept.try_emplace({mark.view, mark.kind, words}, mark);
        if (isFirst) continue;
        drMark_s& first = same->second;
        first.beside = Vector_c();  // its leader lines tell what it stands for
        first.merged.push_back(mark.model);
        // A mark may have been merged before, so what it stood for moves along: if B already held
        // C and D, the first mark gains B, C and D.
        first.merged.insert(first.merged.end(), mark.merged.begin(), mark.merged.end());
        // The leader lines are found through the mark they refer to, so their ends must be carried
        // over to the first mark before this one is deleted.
        for (const int line : state().current->store.Referrers(mark.id, GR_O_LEADERLINE)) {
            drLeaderLine_s leader;
            if (all().ReadRecord(line, leader) && leader.points.size() > 1) addLeader(first.id, first.position, leader.points.back());
        }
        all().DeleteObjectById(mark.id);
        // Written after each mark taken in, from the copy in the map, which therefore has to hold
        // the whole list so far.
        state().current->store.Update(first);
        postChange(first.id);
        merged.insert(first.id);
    }
    return merged;
}

bool DrawingCommands_i::MergeMarks(const drSelection_t& selected) {
    const std::set<int> merged = mergeMarks(selected);
    // Merging changes the records and leader lines; places are sought afterwards, for the marks
    // that took in others.
    placeMerged(merged);
    return !merged.empty();
}

bool DrawingCommands_i::SplitMarks(const drSelection_t& selected) {
    bool split = false;
    for (const drSelected_s& s : selected) {
        drMark_s mark;
        if (s.type != GR_O_MARK || !all().ReadRecord(s.id, mark) || mark.merged.empty()) continue;
        const std::vector<int> lines = state().current->store.Referrers(mark.id, GR_O_LEADERLINE);
        // Starts at 1: the first leader line stays with the mark, and the others go, since their
        // objects get marks of their own below.
        for (size_t i = 1; i < lines.size(); ++i) all().DeleteObjectById(lines[i]);
        // Emptied and stored before new marks are made, so that this mark again stands for its own
        // object alone; the list lives on in others.
        const std::vector<int32_t> others = std::exchange(mark.merged, {});
        state().current->store.Update(mark);
        postChange(mark.id);
        Taken_s taken{takenIn(mark.view), {}};
        const drView_s view = *state().current->View(mark.view);
        const auto* marked = state().current->store.Get<drPart_s>(mark.part);
        // Found out before the loop, because it decides both what the new marks say and whether
        // they take over the settings of this one.
        const bool hasOwnWords = marked && isWritten(mark, markSetFor(view, *marked), view);
        drMarkSet_s set = mark.set.value;
        if (hasOwnWords) set.content.fill(mark.content);
        for (const int object : others) {
            int part = all().GetDrawingObjectOf(object, mark.view), holes = 0;
            // An object that isn't drawn itself may be a bolt group. Its mark then goes to the
            // first of the holed parts that is drawn in this view: with parts 11 and 12 and only
            // 12 drawn, part becomes the drawing object of 12 and holes the id of the bolts.
            if (const auto* bolts = part ? nullptr : model().Get<db_bolt_s>(object))
                for (const int holed : bolts->parts)
                    if (!part && (part = all().GetDrawingObjectOf(holed, mark.view))) holes = object;
            const int made = part ? addMark(view, part, set, mark.kind, taken, holes) : 0;
            drMark_s one;
            // If no part was found or no mark could be made, made is 0, there is no record to read
            // and the object goes without a mark.
            if (!all().ReadRecord(made, one)) continue;
            if (hasOwnWords) one.set = mark.set;
            one.shown = mark.shown;  // who updates the drawing sees which of them has another mark now
            state().current->store.Update(one);
        }
        split = true;
    }
    return split;
}

// Welds
// -------------------------------------------------------------------------------------------------------------------------------------------

int DrawingCommands_i::CreateWeldMark(int view, const std::vector<Vector_c>& points) {
    const drView_s* record = state().current ? state().current->View(view) : nullptr;
    if (!state().current || points.empty()) return 0;
    drWeldMark_s mark;
    takeStored(mark, 0);
    mark.view = view;
    // No weld stands behind a mark drawn by hand; by this 0 RefreshWeldMark knows to leave it
    // alone. It is set after the stored attributes, so that they can't bring in another value.
    mark.weld = 0;
    mark.base.point = points[0];
    const bool placed = points.size() > 1 && geometry::Distance(points[0], points[1]) > 0.01;
    // A second point counts only if it is more than 0.01 from the first. Otherwise a place beside
    // the first is sought in the view, or, if there is no such view, a pick at (100,50) puts the
    // mark at (105,55).
    mark.position = placed ? points[1] : record ? beside(*record, points[0]) : points[0] + Vector_c{5, 5, 0};
    if (!state().current->Insert(mark)) return 0;
    postChange(mark.id);
    return mark.id;
}

bool DrawingCommands_i::RefreshWeldMark(int id) {  // false: drawn by hand, or its weld is gone and the mark with it
    drWeldMark_s mark;
    if (!all().ReadRecord(id, mark) || !mark.weld) return false;
    if (!model().Find(mark.weld)) {
        all().DeleteObjectById(id);
        return false;
    }
    const drView_s* view = state().current->View(mark.view);
    const std::vector<Vector_c> path = view ? weldPath(mark.weld, view->system) : std::vector<Vector_c>();
    // The point of the weld nearest to the old base, so a mark moves no farther along its weld
    // than the change demands. The depth of the path is then dropped, as the mark lies on the
    // sheet.
    mark.base.point = Path_c(path).NearestPoint(mark.base.point);
    mark.base.point.z = 0;
    takeWeld(mark);
    return all().WriteRecord(mark);
}

bool DrawingCommands_i::RefreshWeldMarks(int view) {
    const int viewId = all().GetIdentifierOfWorld(view);
    // Existing marks follow their welds first, then markWelds runs over the view. The argument is
    // a world number and is translated into an identifier; if there is none, both steps are left
    // out.
    if (const drView_s* record = viewId ? state().current->ViewById(viewId) : nullptr) followWelds(drView_s(*record));
    if (viewId) markWelds(viewId, true);
    // Tells whether the view has weld marks now, not whether something changed.
    return !all().GetObjectIds(GR_O_WELD, view).empty();
}

bool DrawingCommands_i::UpdateDrawingWelds() {
    bool any = false;
    for (const int view : all().GetViews()) any |= RefreshWeldMarks(all().GetWorldOfView(view));
    return any;
}

// Levels
// ------------------------------------------------------------------------------------------------------------------------------------------

bool DrawingCommands_i::GetLevelValues(const Vector_c& p, int, int world, double& level, double& second) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    if (!view) return false;
    const geoTransformation_t system = systemOf(view->system);
    // Heights can be read only where the view's depth axis is level, as in an elevation; in a plan
    // that axis is vertical and the answer is false, with both values untouched.
    if (std::abs(geometry::TransformDirection(system.toGlobal, {0, 0, 1}).z) > 1e-3) return false;
    second = geometry::TransformPoint(system.toGlobal, p).z;
    // second is the global height, level the height above the view's datum or, without one, above
    // its origin: at 3500 with a datum of 500 they are 3500 and 3000.
    level = second - (view->datum_switch ? view->elevation_datum : view->system.origin.z);
    return true;
}

// Signs of changes
// --------------------------------------------------------------------------------------------------------------------------------

namespace {

template <class R>
bool clearChange(int id) {
    R record;
    // False also if there was no sign, so that callers count only what was really taken away.
    if (!all().ReadRecord(id, record) || !record.changed) return false;
    record.changed = false;
    return all().WriteRecord(record);
}

}  // namespace

// The id may be of a text or a mark; the second is tried if the first finds nothing to clear.
bool DrawingCommands_i::RemoveChangeSymbol(int id) { return clearChange<drText_s>(id) || clearChange<drMark_s>(id); }

int DrawingCommands_i::RemoveAllChangeSymbols(int type) {
    int removed = 0;
    for (const int kind : {GR_O_TEXT, GR_O_MARK})
        if (type == 0 || type == kind)
            for (const int id : all().GetObjectIds(kind)) removed += RemoveChangeSymbol(id);
    return removed;
}

// That of the figure that stands there, in a chain the nearest one
bool DrawingCommands_i::RemoveDimensionPointCloud(int id, const Vector_c& p) {
    const auto farFrom = [&p](const drDimension_s& d) {
        constexpr int straight = 2;
        // Other than straight dimensions, and those with fewer than two points, count as hit
        // wherever the pick is.
        if (d.main_type > straight || d.points.size() < 2) return 0.0;
        const auto place = [&](const Vector_c& point) { return geometry::Dot(point, {d.direction.y, -d.direction.x, 0}); };
        const auto [from, to] = std::minmax({place(d.points[0]), place(d.points[1])});
        // How far the pick lies outside the figure's span, in sheet units; 0 within it. For a span
        // from 0 to 1000 at scale 20, a pick at 1060 is 3 away and counts, one at 1200 is 10 away
        // and doesn't.
        return std::max({from - place(p), place(p) - to, 0.0}) / all().GetViewScale(d.view);
    };
    const Ids_t members = all().GetMembers(id);
    constexpr double near = 5;
    double least = near;
    int nearest = 0;
    // The limit is strict, so a distance of exactly 5 is too far, and of two equally near figures
    // the first one wins. An id without members is tried itself.
    for (const int member : members.empty() ? Ids_t{id} : members)
        if (drDimension_s d; all().ReadRecord(member, d) && !d.clouds.empty() && farFrom(d) < least) {
            least = farFrom(d);
            nearest = member;
        }
    if (!nearest) return false;
    bool removed = false;
    // Dimensions drawn as one with the nearest lose their clouds too, or the sign would stay on
    // the sheet.
    for (const int one : drDrawnAsOne(nearest)) {
        drDimension_s d;
        if (!all().ReadRecord(one, d) || d.clouds.empty()) continue;
        d.clouds.clear();
        removed |= all().WriteRecord(d);
    }
    for (const int member : members)
        all().PostEvent(GR_E_REBUILD, 0, member, all().GetViewOfObject(member), GR_O_DIMENSION);  // one cloud may be of several
    return removed;
}

int DrawingCommands_i::RemoveAllDimensionPointClouds() {
    int removed = removePlaceSigns();
    for (const int id : all().GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d) || d.clouds.empty()) continue;
        // Counts clouds, not dimensions, and so must come before they are cleared.
        removed += static_cast<int>(d.clouds.size());
        d.clouds.clear();
        all().WriteRecord(d);
    }
    return removed;
}

int RemoveChangeSymbolsIn(const std::vector<int>& drawings) {
    int cleaned = 0;
    for (const int drawing : drawings) {
        WorkOn_c work(drawing);
        if (!work) continue;
        // Asked before the removal, which itself changes the drawing. A drawing with earlier
        // unsaved edits is counted but not saved here; another counts only if it could be saved.
        const bool isEdited = state().current->store.HasUnsavedChanges();  // its owner will save it
        if (all().RemoveAllChangeSymbols(0) + all().RemoveAllDimensionPointClouds() > 0)
            cleaned += isEdited || all().SaveDrawing(drawing, 0);  // issued sheets stay so: they tell the same
        work.Leave(true);
    }
    return cleaned;
}

}  // namespace drawings

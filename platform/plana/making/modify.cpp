// Other settings for a drawing that is there.

#include <algorithm>
#include <iterator>
#include <set>
#include <tuple>

#include "plana/commands/helpers.h"
#include "plana/list.h"
#include "plana/making/details.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes_on_sheet.h"
#include "plana/making/other_form.h"
#include "plana/making/own_chains.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/single_parts.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/view_filters.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Applies new settings to an open drawing while keeping what was set for single views or made by
// hand. ModifyDrawing stores the new properties first, then goes through the views for filters,
// look, scale and dimensions, and arranges the sheet at the end. For this the old properties are
// kept as a copy: a value of a view follows the drawing only while it still equals the old one.
// takeLookOf and passOn carry a change on from the view to its parts, marks, grids and dimensions,
// and dimensionAnew replaces the dimensions that the program had made.
void passOnToParts(const drView_s& view) {
    DrawingDb_c& db = *state().current;
    for (const int id : all().GetObjectIds(0, view.world))
        if (const auto* found = db.store.Get<drPart_s>(id)) {
            drPart_s part = *found;
            takeSettings(part, view);
            db.store.Update(part);
        }
}

// What each view has for itself follows its drawing while it is as that has said.
void followScope(drView_s& view, const drViews_s& was, const drViews_s& now) {
    if (cutsOut(view) || view.view_type == GR_V_BOLT) return;  // sections have settings of their own
    // Two empty views take the old and the new settings, so that they can be compared with the
    // real view field by field. They need its type before takeScope fills them.
    drView_s before, after;
    before.view_type = after.view_type = view.view_type;
    takeScope(before, was);
    takeScope(after, now);
    const auto follow = [&](auto value) {
        // A view that was given a cut length of its own no longer equals before and keeps it.
        if (view.*value == before.*value) view.*value = after.*value;
    };
    follow(&drView_s::cut_on);
    follow(&drView_s::cut_length);
    follow(&drView_s::cut_min_dist);
    follow(&drView_s::cut_skew_parts);
    follow(&drView_s::np_extrema_size);
    follow(&drView_s::elevation_datum);
    follow(&drView_s::datum_switch);
    // Turns over the bits that the settings changed, but only where the view still had the old
    // value. With before 0011, after 0110 and view 1010, bits 0 and 2 changed; bit 0 is already
    // off in the view, so only bit 2 is turned over and 1110 results. Without the mask bit 0 would
    // come on again, against the new setting. Bit 3 belongs to the view and stays.
    view.flags ^= (before.flags ^ after.flags) & ~(view.flags ^ before.flags);
}

void takeLookOf(int viewId, const drDrawing_s& was, const drDrawing_s& d) {  // where the view, its objects and marks have none of their own
    DrawingDb_c& db = *state().current;
    // A copy, since the record is overwritten below and the steps after that compare with its
    // former state.
    const drView_s before = *db.ViewById(viewId);
    drView_s view = before;
    takeSettings(view, d);
    followScope(view, was.views, d.views);
    const bool isMirrored = (before.flags ^ view.flags) & DR_VIEW_REFLECTED;
    if (isMirrored) keepMiddle(view, before);
    // Stored before the steps that follow, as they get only the number or the world of the view
    // and read the rest from the store.
    db.store.Update(view);
    if (isMirrored) {
        keepAngles(view.world);
        if (grclaView_c moved; moved.Select(viewId))
            all().ViewMoved(moved, view.origin.x - before.origin.x, view.origin.y - before.origin.y);
    }
    constexpr auto extent = [](const drView_s& v) {
        return std::tie(v.cut_on, v.cut_length, v.cut_min_dist, v.cut_skew_parts, v.np_extrema_size);
    };
    // takeOtherForm calls followSettings itself, so the second branch is for changes that leave
    // the form alone.
    if (showsOtherForm(before, view))
        takeOtherForm(viewId);
    else if (wantsOtherNeighbours(before.neighbours, view.neighbours) || extent(before) != extent(view))
        followSettings(viewId);
    passOn(before, view);
    // These belong to the drawing, so passOn sees no difference in the view when they change.
    if (was.classifier != d.classifier || was.detailed_settings != d.detailed_settings) takeLookAgain(view);
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s dimension = *db.store.Get<drDimension_s>(id);
        takeLook(dimension, d, was.dimensions);
        db.store.Update(dimension);
    }
    const std::vector<int> sets = all().GetObjectIds(GR_O_DIM_SET, view.world);
    std::ranges::for_each(sets, orderSet);
    constexpr auto distances = [](const drDimensionSettings_s& s) { return std::tie(s.placing, s.DimensionLinesSpacing); };
    if (distances(was.dimensions) != distances(d.dimensions)) {
        std::vector<int> own;
        // Sets that are kept or have a place given by hand do not move, even if the spacing is
        // another one now.
        std::ranges::copy_if(sets, std::back_inserter(own), [](int set) { return !isSetKept(set) && !hasHandPlace(set); });
        placeLinesFreely(own);
    }
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, view.world)) {
        drSectionMark_s mark = *db.store.Get<drSectionMark_s>(id);
        takeSettings(mark, d.cut);
        db.store.Update(mark);
    }
}

// Sections have a scale of their own, but for those through a whole building, which are as small as its plan.
bool hasScaleOfSections(const drView_s& view, const drDrawing_s& d) {
    // With 10 for sections and 20 for the drawing, a section through a building at 20 follows the
    // drawing, and one at 10 follows the sections. A section of a part follows the sections at 15
    // too, because that is not the drawing's scale.
    return isSection(view) && d.cut.cut_scale > 0 && (view.scale == d.cut.cut_scale || (view.part_id && view.scale != d.views.main_scale));
}

double scaleOf(const drView_s& view, const drDrawing_s& d, bool ofSections) {
    // The caller judges ofSections by the old settings. If the new ones have no scale for
    // sections, the view falls back to that of its type.
    if (ofSections && d.cut.cut_scale > 0) return d.cut.cut_scale;
    return view.view_type != GR_V_BOLT ? allowedScale(d, d.views.main_scale)
           : isFromAbove(view)         ? d.views.EnlargedPartViewScale
                                       : d.views.DetailViewScale;
}

// For which there was no room at the drawing's own; 0: there was.
double foundScale(const drDrawing_s& d) {
    // The first view that is neither a section nor a 3D view decides for the whole drawing. Its
    // scale counts as found only if the scale is chosen automatically and is in the list.
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); !cutsOut(view) && view.view_type != GR_V_3D)
            return d.layout.autoscale && std::ranges::count(scalesIn(d.layout.view_scales), view.scale) ? view.scale : 0;
    return 0;
}

void takeFiltersOf(int viewId, const drDrawing_s& d) {
    grclaView_c view;
    if (!view.Select(viewId)) return;
    // The objects and the neighbours have a filter each, and a view may follow the drawing in one
    // and not in the other.
    for (const bool neighbours : {false, true})
        if (followsFilter(view.Fields(), neighbours))
            setFilter(view, neighbours, all().GetStoredText(neighbours ? d.neighbour_filter : d.filter));
    view.Modify();
}

void dimensionAnew(int viewId, const drDrawing_s& d) {  // but for what was made by hand
    const int world = all().GetWorldOfView(viewId);
    // Sets go first. A dimension that still has a set afterwards is left to it; the second loop
    // takes those that have none.
    for (const int id : all().GetObjectIds(GR_O_DIM_SET, world))
        if (!isSetKept(id)) all().DeleteObjectById(id);
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        if (!all().GetDimensionSetOf(id)) all().DeleteObjectById(id);
    // In an arrangement, what was noted about the view during the last dimensioning is cleared
    // before finishView dimensions it again.
    if (!d.object) {
        forgetGroups(viewId);
        for (const Note_e note : {Note_e::RoundWalls, Note_e::RoundSteel, Note_e::AskewWalls, Note_e::RadialBases})
            state().current->store.SetMeta(keyOf(note, viewId), std::string());
    }
    finishView(viewId, d);
}

std::vector<int> makeViewsAnew(const drDrawing_s& d) {
    for (const int id : all().GetViews())
        if (const drView_s* view = state().current->ViewById(id); view && view->part_id == d.object) all().DeleteObjectById(id);
    // All views are made before the first is finished. Views with another part_id than the
    // object's have not been deleted above.
    const std::vector<int> made = makeObjectViews(d, d.object, objectsOf(d.kind, d.object));
    for (const int id : made) finishView(id, d);
    return made;
}

}  // namespace

bool showsOtherForm(const drView_s& before, const drView_s& now) {
    // The exclusive or leaves the flags that differ, so turning either form on or off counts.
    // Arrangements have neither form.
    return now.part_id && (before.flags ^ now.flags) & (DR_VIEW_UNFOLDED | DR_VIEW_UNWARPED);
}

void takeOtherForm(int viewId) {
    followSettings(viewId);
    // A frozen drawing takes the new form but keeps its dimensions as they are.
    if (!(lockOf(state().current->drawing) & LOCK_FROZEN)) dimensionAnew(viewId, state().current->Properties());
}

void DrawingCommands_i::RedimensionDrawing(int) {
    if (!state().current) return;
    // A copy, because the store changes while the views are dimensioned.
    const drDrawing_s d = state().current->Properties();
    for (const int id : all().GetViews())
        if (state().current->ViewById(id)->view_type != GR_V_3D) dimensionAnew(id, d);
}

std::vector<int> followBases(const drDrawing_s& d) {
    std::vector<int> plans, bases, changed;
    for (const int id : all().GetViews()) {
        const int type = state().current->ViewById(id)->view_type;
        if (type == GR_V_BOLT) bases.push_back(id);
        if (type == GR_V_MODEL) plans.push_back(id);
    }
    // If a plan has no note of its base views, those that no plan claims may be its own, so they
    // are deleted and made again. With plan 5 claiming 8 and 9 and plan 6 without a note, 10 goes
    // out of 8, 9 and 10. If all plans have notes, nothing is deleted here.
    if (!std::ranges::all_of(plans, [](int plan) { return baseViewsOf(plan).has_value(); })) {
        for (const int plan : plans)
            if (const auto own = baseViewsOf(plan)) std::erase_if(bases, [&own](int id) { return own->contains(id); });
        for (const int id : bases) all().DeleteObjectById(id);
    }
    for (const int id : plans) std::ranges::copy(addBaseViews(id, d), std::back_inserter(changed));
    for (const int id : changed) dimensionAnew(id, d);
    return changed;
}

void takeLookAgain(const drView_s& view) {
    DrawingDb_c& db = *state().current;
    passOnToParts(view);
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark = *db.store.Get<drMark_s>(id);
        // A mark whose part is gone keeps the settings that it has.
        if (const auto* part = db.store.Get<drPart_s>(mark.part)) mark.set.Take(markSetFor(view, *part));
        db.store.Update(mark);
    }
}

void passOn(const drView_s& before, const drView_s& now) {
    constexpr auto looks = [](const drView_s& v) {
        return std::tie(v.parts, v.neighbours, v.surfacing, v.bars, v.neighbour_bars, v.meshes, v.neighbour_meshes, v.bolts, v.welds,
                        v.references, v.pour_breaks);
    };
    constexpr auto marks = [](const drView_s& v) {
        return std::tie(v.part_mark, v.neighbour_mark, v.bolt_mark, v.connection_mark, v.rebar_mark, v.neighbour_rebar_mark,
                        v.surfacing_mark, v.weld_marks);
    };
    // Compared as whole groups: one field that differs passes the look or the mark settings on to
    // all objects of the view.
    const bool looksOther = looks(before) != looks(now), isMarkedOtherwise = marks(before) != marks(now);
    if (looksOther) passOnToParts(now);
    if (std::tie(before.elevation_datum, before.datum_switch) != std::tie(now.elevation_datum, now.datum_switch)) followLevels(now);
    if (isMarkedOtherwise) passOnToMarks(before, now);
    passOnToGrids(before, now);
    // Rules of dimensioning matter here for views of parts only, and not while the drawing is
    // frozen.
    if (before.dimensioning_rules != now.dimensioning_rules && now.part_id && !(lockOf(state().current->drawing) & LOCK_FROZEN))
        dimensionAnew(now.id, state().current->Properties());
    if (looksOther || isMarkedOtherwise || before.grid != now.grid)
        all().PostEvent(GR_E_VIEW_CONTENT, 0, now.id, now.world, GR_O_DRAWING_VIEWS);
}

bool DrawingCreation_i::ModifyDrawing(const drDrawing_s& wanted, unsigned what) {
    DrawingDb_c* db = state().current;
    if (!db || !db->PropertiesId()) return false;
    drDrawing_s d = wanted;
    // The caller's properties may carry another number; with this one they replace the record of
    // the open drawing.
    d.id = db->PropertiesId();
    const drDrawing_s old = db->Properties();
    const bool hasOtherFilters = old.filter != d.filter || old.neighbour_filter != d.neighbour_filter;
    // True when nothing that is drawn in the views changes, which saves them the event below.
    const bool isOnlyTold = !what && !hasOtherFilters && old.detail == d.detail;  // a title: the views stay as they are drawn
    db->store.Update(d);
    passOnToDetails(old.detail, d.detail);
    const bool mayCrowd = what & (MODIFY_LAYOUT | MODIFY_SCALE);
    const bool mayNeedRoom = what & MODIFY_LOOK && d.object;  // for marks that it has had none of, or larger ones
    // Has to be taken before any view changes, since keepArrangement and makeRoom compare with it
    // at the end. The same holds for the found scale and the list of views dimensioned by the
    // program.
    const Arrangement_s before = mayCrowd || mayNeedRoom ? arrangementOfViews() : Arrangement_s();
    const double found = foundScale(old);
    const std::vector<int> own = viewsDimensionedByProgram();
    const bool areOthersAllowed =
        old.layout.autoscale != d.layout.autoscale || scalesIn(old.layout.view_scales) != scalesIn(d.layout.view_scales);
    const auto sheetOfLayout = [](const drLayoutSet_s& l) { return std::tie(l.layout, l.size_searching_mode, l.width, l.height, l.sheet); };
    const bool isOnOtherSheet = sheetOfLayout(old.layout) != sheetOfLayout(d.layout);  // which may have room for the scale that is wanted
    // Choosing the same scale again raises main_scale_chosen, which is the one sign that it is
    // wanted although the value is the same.
    const bool isAskedFor = d.views.main_scale_chosen > old.views.main_scale_chosen;   // though the drawing was to have it already
    const NotesOnSheet_c notes;
    std::vector<int> made;
    if (d.views.IsAnchorPlanDrawing && old.views.CreateDetailViews != d.views.CreateDetailViews) made = followBases(d);
    if (what & MODIFY_VIEWS && d.object) {
        made = makeViewsAnew(d);
        // New views have no place yet, so the sheet is arranged even if the caller did not ask for
        // it. The same goes for single parts below.
        what |= MODIFY_LAYOUT;
    } else {
        for (const int id : all().GetViews()) {
            if (hasOtherFilters) takeFiltersOf(id, d);
            if (what & MODIFY_LOOK) takeLookOf(id, old, d);
            // Read again, since the filters and the look may have changed the record just now.
            drView_s view = *db->ViewById(id);
            const bool ofSections = hasScaleOfSections(view, old);
            const double scale = scaleOf(view, d, ofSections), last = scaleOf(view, old, ofSections);
            const bool maySearchAnew = areOthersAllowed || (isOnOtherSheet && found > last);
            // Suppose 20 was wanted and 50 was found for lack of room. A larger sheet changes
            // neither the wanted scale nor the old one, so isWanted stays false; yet the view
            // stands at 50, and here it goes back to 20 to be tried on the new sheet.
            const bool isOtherwiseFound = maySearchAnew && view.scale == found && scale != found;
            // A view follows if it has the old scale, or the found one where that is the larger
            // number. If 25 is wanted now instead of 20, views at 20 or at a found 50 take 25,
            // while one that was set to 10 keeps it.
            const bool followed = view.scale == last || (view.scale == found && found > last);
            const bool isWanted = scale != last || (isAskedFor && scale != view.scale);
            if (mayCrowd && ((isWanted && followed) || isOtherwiseFound)) {
                const drView_s was = view;
                // The free marks are determined while the view still has its old scale;
                // followScale needs them together with the view as it was.
                const std::set<int> marks = freeMarks(view);
                view.scale = scale;
                db->store.Update(view);
                followScale(was, view, marks);
            }
            // After the scale, so that the new dimensions are made for the one that holds now.
            if (what & MODIFY_DIMENSIONS && view.view_type != GR_V_3D) dimensionAnew(id, d);
            if (!isOnlyTold) all().PostEvent(GR_E_VIEW_CONTENT, 0, id, view.world, GR_O_DRAWING_VIEWS);
        }
    }
    if (what & MODIFY_SINGLE_PARTS) {
        // The old views of single parts go before the new ones are added, or they would be there
        // twice.
        dropSinglePartViews(d);
        std::ranges::copy(addSinglePartViews(d), std::back_inserter(made));
        what |= MODIFY_LAYOUT;
    }
    for (const int sheet : db->store.Ids(GR_O_SHEET)) all().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
    const bool isArrangedOtherwise = std::tie(old.layout.projection_type, old.layout.CutViewsInLineWithMain) !=
                                     std::tie(d.layout.projection_type, d.layout.CutViewsInLineWithMain);
    // An arrangement made by hand survives only if no view was added and the rules of projection
    // are the same. keepArrangement stands last because it acts on the drawing and must not run
    // when one of the other conditions fails; if it answers false, the views are arranged anew.
    const bool isKept = mayCrowd && made.empty() && !isArrangedOtherwise && isArrangedByHand() && keepArrangement(d, true, before);
    if (!isKept && (what & (MODIFY_LAYOUT | MODIFY_SCALE) || !made.empty()))
        arrangeNewViews(d, made);
    else if (!isKept && mayNeedRoom)
        makeRoom(d, before, false);
    // After the arrangement, when the views have their final places.
    notes.Follow();
    noteDimensioned(own);
    all().DispatchEvents();
    // Last, when the views, the notes and the events are done, so that the commit covers the whole
    // change.
    db->store.Journal().Commit();
    return true;
}

}  // namespace drawings

// Which views a drawing of an object gets. The folder `views` has how each of them lies, how large it is and what it shows.

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/firm_options.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/recesses.h"
#include "plana/making/settings.h"
#include "plana/making/sheet.h"
#include "plana/making/sides.h"
#include "plana/making/unfolded.h"
#include "plana/making/views/axes.h"
#include "plana/making/views/content.h"
#include "plana/making/views/sections.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_bits.h"

namespace drawings {

namespace {

// Decides which views an object's drawing gets and makes them. Rows of settings say how eager each
// type of view is, the sides say which are needed, and makeObjectView settles system, scope,
// settings and box before it hands the view to addView. A fresh drawing comes in through
// makeObjectViews; addMissingViews takes the same path with the id of a front view that exists.
// The current drawing's store holds the views and a text of what was needed last time. The front
// view has to come before the sections, which are laid through it.
bool isWalkedAround(int object, const drCoordinateSystem_s& front) {  // a building or a wall; other parts are turned over
    return !object || (axesOf(front).y.z > 0.9 && state().modelLibrary->IsConcrete(mainPartOf(object)));
}

// Turning x round would throw the part to the other side of the origin, so the origin moves by
// min.x + max.x. A part from 100 to 700 moves it by 800: its ends land on 700 and 100, and the
// view covers the same stretch as the front view. With no object or no extent the origin stays.
drCoordinateSystem_s fromBehind(int object, const drCoordinateSystem_s& front) {  // in line with the front view
    const auto [x, y, z] = axesOf(front);
    geometry::Extrema_c own;
    const bool isKnown = object && extentIn(front, mainPartOf(object), own);
    return systemWith(front.origin + x * (isKnown ? own.min.x + own.max.x : 0), -x, y);
}

// Makes a front view and, through the callback that makeObjectView runs before it fits the box,
// turns it to the direction in which the unfolded part is thinnest. A `leastScale` of 0 leaves the
// scale as the settings gave it.
int addFlatPattern(const drDrawing_s& d, int part, const std::vector<int>& objects, double leastScale) {
    const auto change = [&](drView_s& view) {
        view.flags = view.flags | DR_VIEW_UNFOLDED;
        view.scale = std::max(view.scale, leastScale);
        const Unfolded_c flat(view);
        // A copy, since the loop overwrites view.system while the later candidates must still be
        // derived from the original front.
        const drCoordinateSystem_s front = view.system;
        double least = HUGE_VAL;
        // A later direction has to be thinner by more than 1 to win, so near ties keep the earlier
        // one. With depths of 200, 10 and 9.5 the second is taken, and the third is not, as 9.5 is
        // not below 9.
        for (const int type : {GR_V_FRONT, GR_V_UP, GR_V_LEFT})  // from above the sheet
            if (geometry::Extrema_c box; extentIn(systemOfView(front, type), part, box) && box.max.z - box.min.z < least - 1) {
                least = box.max.z - box.min.z;
                view.system = systemOfView(front, type);
            }
    };
    return makeObjectView(d, part, objects, GR_V_FRONT, {GR_V_FRONT, 1, callbacks().GetLabelString("albl_Flat_pattern"), ""}, change);
}

// `first`: the view that the drawing has of the object already; then only those are made that it needs and lacks.
std::vector<int> makeViews(const drDrawing_s& d, int object, const std::vector<int>& objects, int first) {
    const drCoordinateSystem_s front = frontSystem(object, d.views);
    std::vector<grclaDrawingViewCreationRow_ci> rows = all().ParseViewRows(all().GetStoredText(d.views.table));
    // Without a table the single fields of the settings stand in for it. In both, creation 0 means
    // no view, 2 means one in any case when the drawing is new, and other values one if it is
    // needed.
    if (rows.empty()) {
        const drViews_s& v = d.views;
        rows = {{GR_V_FRONT, v.cre_front_view, v.aLabelFrontView, ""},
                {GR_V_UP, v.cre_top_view, v.aLabelTopView, ""},
                {GR_V_BACK, v.cre_back_view, v.aLabelBackView, ""},
                {GR_V_DOWN, v.cre_bottom_view, v.aLabelBottomView, ""},
                {GR_V_SECTION, v.cre_cuts, "", ""},
                {GR_V_SIDE, v.cre_end_views, "", ""},
                {GR_V_3D, v.Create3dView, "", v.aCreate3dViewAttrib}};
    }
    // The test for objects also guards the calls of objects.front() below, which are made only if
    // this is true.
    const bool withSections =
        !objects.empty() && std::ranges::any_of(rows, [](const auto& row) { return row.viewType == GR_V_SECTION && row.creation != 0; });
    // A single part drawn within the drawing of something else. Its rows for end views go before
    // `withEnds` is worked out, so sidesOf is not asked for ends either.
    const bool isIncluded = object != d.object && model().Get<db_part_s>(object);
    if (isIncluded && boolOption("QZ_NO_END_VIEWS_TO_INCLUDED_SINGLE_DRAWINGS"))
        std::erase_if(rows, [](const auto& row) { return row.viewType == GR_V_SIDE; });
    const bool withEnds = std::ranges::any_of(rows, [](const auto& row) { return row.viewType == GR_V_SIDE && row.creation != 0; });
    const NeededSides_s sides = sidesOf(first ? state().current->ViewById(first)->system : front, objects, withSections, withEnds);
    const bool adding = first != 0, isLying = isSeenFromAbove(object, front);
    // Looks through the drawing afresh at each call, so that views made by earlier rows count as
    // well; sideOf and isSideNeeded rely on that.
    const auto has = [object](int type) {
        return std::ranges::any_of(all().GetViews(), [&](int id) {
            const drView_s& view = *state().current->ViewById(id);
            return view.part_id == object && view.view_type == type;
        });
    };
    // Of a slab the first view from a side is the one in which its top stays up.
    const auto sideOf = [&](int type) { return !isLying ? type : has(GR_V_DOWN) ? GR_V_UP : GR_V_DOWN; };
    // For a slab the rows for up and down share their views. If only `up` is needed, the row for
    // up makes the view from below and the row for down then finds one and adds none. If both are
    // needed, the first row makes the one from below and the second the one from above.
    const auto isSideNeeded = [&](int type) {
        if (!isLying) return type == GR_V_UP ? sides.up : sides.down;
        const bool hasOne = has(GR_V_UP) || has(GR_V_DOWN);
        return hasOne ? sides.up && sides.down : sides.down || (sides.up && type == GR_V_UP);
    };
    // A view that was needed before and is missing has been deleted by the user.
    const std::string key = neededViews(object);
    // One text for all that calls for a view, compared with the stored one further down. Up and
    // left needed give 10010, and an inner plate at 1200.4 adds 1200. Rounding keeps tiny shifts
    // from looking like a change.
    std::string needs;
    for (const bool side : {sides.up, sides.down, sides.back, sides.left, sides.right}) needs += side ? '1' : '0';
    for (const geometry::Extrema_c& plate : sides.inner) needs += ' ' + std::to_string(std::lround(plate.min.x));
    for (const int type : {GR_V_FRONT, GR_V_UP})
        for (const SlantingLeg_s& leg :
             withSections ? slantingLegs(systemOfView(front, type), objects.front()) : std::vector<SlantingLeg_s>())
            needs += " /" + std::to_string(std::lround(leg.from.x));
    const std::vector<AskewLeg_s> askewWalls =
        withSections ? askewLegsOf(objects.front(), systemOfView(front, GR_V_UP)) : std::vector<AskewLeg_s>();
    for (const AskewLeg_s& leg : askewWalls) needs += " /" + std::to_string(std::lround(leg.from.x));
    // Not stored: it just carries the system and the object to recessesIn.
    drView_s fromFront;
    fromFront.system = front;
    fromFront.part_id = object;
    const std::set<long> depths = withSections ? depthsOf(recessesIn(fromFront)) : std::set<long>();
    // A single depth calls for nothing here; from two on each is noted.
    if (depths.size() > 1)
        for (const long depth : depths) needs += " |" + std::to_string(depth);
    const bool isFlatNeeded = !d.views.Unfolded && needsFlatPattern(object, front);
    if (isFlatNeeded) needs += " flat";
    std::vector<int> made;
    // Stands before the comparison, so that it also runs when the needs are the same. For a new
    // drawing the row of sections does it.
    if (adding && withSections) addSectionsOnPlates(d, first, objects, made);
    // Equal needs end the run, so a deleted view stays away. Once the text differs, each type that
    // is wanted, needed and lacking is made again, not just the one that caused the change.
    if (adding && state().current->store.Meta(key) == model::store::Value_t(needs)) return made;
    state().current->store.SetMeta(key, needs);
    // Types that the object has are passed over only when adding; a new drawing gets what its rows
    // ask for. The first view made becomes `first`, on which the sections depend, so the order of
    // the rows matters.
    const auto make = [&](int type, const grclaDrawingViewCreationRow_ci& row) {
        if (adding && has(type)) return;
        const bool isMarked = (type == GR_V_LEFT || type == GR_V_RIGHT) && d.cut.DirMarksForEndViews;
        const auto change = [&](drView_s& view) {
            if (isMarked) {
                view.placement |= DR_VIEW_DIRECTION_MARKS;
                view.direction_mark_height = d.cut.DirMarkHeight;
            }
            if (adding) view.scale = std::max(view.scale, state().current->ViewById(first)->scale);  // at which they fit on the sheet
        };
        if (const int id = makeObjectView(d, object, objects, type, row, change)) made.push_back(id);
        if (!first && !made.empty()) first = made.front();
    };
    for (const auto& row : rows) {
        // When adding, 2 counts no more than 1: the view must be needed.
        const bool always = row.creation == 2 && !adding, wanted = row.creation != 0;
        switch (row.viewType) {
            case GR_V_FRONT:
                if (wanted) make(GR_V_FRONT, row);
                break;
            case GR_V_UP:
            case GR_V_DOWN:
                if (always || (wanted && isSideNeeded(row.viewType))) make(sideOf(row.viewType), row);
                break;
            case GR_V_BACK:
                if (always || (wanted && sides.back)) make(GR_V_BACK, row);
                break;
            case GR_V_SIDE:
                if (always || (wanted && sides.left)) make(GR_V_LEFT, row);
                if (always || (wanted && sides.right)) make(GR_V_RIGHT, row);
                break;
            case GR_V_SECTION:
                // A row of sections that comes before the front view, or after another view that
                // was made first, yields nothing.
                if (!wanted || !first || state().current->ViewById(first)->view_type != GR_V_FRONT) break;
                for (const auto& sort : sides.ofSorts) {
                    // One section stands for all plates of a sort, so a section through any of
                    // them is enough, wherever the user has it.
                    if (std::ranges::any_of(sort, [&](const geometry::Extrema_c& plate) { return hasSectionThrough(first, plate); }))
                        continue;
                    const geometry::Extrema_c plates = withThoseBeside(sort.front(), sides);
                    made.push_back(addSection(d, first, plates.min.x, plates.max.x, row.label, sides.inner));
                }
                // With no inner plates, a new drawing whose row has 2 still gets a section,
                // through the middle of the main extent: from 0 to 6000 it lies at 3000, with both
                // ends the same.
                if (const auto main = mainExtent(*state().current->ViewById(first)); always && sides.inner.empty())
                    made.push_back(addSection(d, first, (main.min.x + main.max.x) / 2, (main.min.x + main.max.x) / 2, row.label));
                addSectionsOfDepths(d, first, row.label, made);
                if (!adding) addSectionsOnPlates(d, first, objects, made);
                // The ids from addSection were taken in unchecked, and 0 is no view.
                std::erase(made, 0);
                break;
            case GR_V_3D:
                if (always) make(row.viewType, row);
                break;
        }
    }
    // If no row led to a view, the object still gets one from the front. This can't happen when
    // adding, as `first` is given then.
    if (!first) make(GR_V_FRONT, {GR_V_FRONT, 2, "", ""});
    // Not if the first view is unfolded itself or the object has a flat pattern. When adding, the
    // new view gets at least the scale of the first.
    if (isFlatNeeded && first && !(state().current->ViewById(first)->flags & DR_VIEW_UNFOLDED) &&
        !hasFlatPattern(*state().current->ViewById(first)))
        if (const int id = addFlatPattern(d, object, objects, adding ? state().current->ViewById(first)->scale : 0)) made.push_back(id);
    // The list is a copy, so views added within the loop are not visited in turn. Each view is
    // copied for the same reason: the store changes while it is in use.
    for (const int id : withSections ? all().GetViews() : std::vector<int>()) {
        const drView_s view = *state().current->ViewById(id);
        const bool showsSlope =
            view.part_id == object && (view.view_type == GR_V_FRONT || view.view_type == GR_V_UP || view.view_type == GR_V_DOWN);
        if (showsSlope) addViewsOfLegs(d, id, made);
        if (view.part_id != object || view.view_type != GR_V_UP) continue;
        // A section that passes through the middle of the leg in its direction does for it. For a
        // leg from x 1000 to 3000 the point tested lies at 2000.
        for (const AskewLeg_s& leg : askewWalls) {
            geometry::Extrema_c middle;
            middle.Add((leg.from + leg.to) / 2);
            if (const int added = hasSectionThrough(id, middle, leg.inwards) ? 0 : addViewOfLeg(d, id, leg)) made.push_back(added);
        }
    }
    return made;
}

}  // namespace

// The object is part of the key, so that each object in a drawing has needs of its own to compare
// with.
std::string neededViews(int object) { return "views of " + std::to_string(object); }

// The order matters: settings come after scope and scale, the row's own file may replace them,
// `change` has the last word, and the box is fitted to the result. Object 0 stands for the
// building, seen with the global z upwards. Returns 0 if the view could not be stored.
int makeObjectView(const drDrawing_s& d, int object, const std::vector<int>& objects, int type, const grclaDrawingViewCreationRow_ci& row,
                   const std::function<void(drView_s&)>& change) {
    drView_s view;
    view.view_type = type;
    view.name = row.label;
    view.part_id = object;
    const drCoordinateSystem_s front = object ? frontSystem(object, d.views) : drCoordinateSystem_s{{}, {1, 0, 0}, {0, 0, 1}};
    view.system = systemOfView(front, type);
    if (type == GR_V_BACK && isWalkedAround(object, front)) view.system = fromBehind(object, front);
    takeScope(view, d.views);
    view.scale = allowedScale(d, view.scale);
    takeSettings(view, d);
    if (!row.file.empty()) {  // settings of its own
        grclaView_c handle;
        handle.Fields().Assign(view);
        // The fields are taken back only if the file could be applied; its name is kept as the
        // style either way.
        if (callbacks().ApplyViewFileOfDrawing(row.file, handle)) view = handle.Fields();
        view.style = row.file;
    }
    if (change) change(view);
    // Comes after `change` and the file, as either may have given a name.
    if (view.name.empty()) view.name = viewTitle(model().Get<db_part_s>(object) ? static_cast<int>(KIND_SINGLE_PART) : d.kind);
    const Unfolded_c flat(view);
    // The box follows just what passes the filter; the neighbours count for the shortening but
    // don't widen it.
    std::vector<int> shown = objects;
    leaveOutFiltered(shown, view);
    fitBox(view, shown);
    shorten(view, withNeighbours(view, shown));
    return addView(view, shown);
}

// End views are named once all are there, and not for an object that is merely included in the
// drawing.
std::vector<int> makeObjectViews(const drDrawing_s& d, int object, const std::vector<int>& objects) {
    const std::vector<int> made = makeViews(d, object, objects, 0);
    if (object == d.object) nameEndViews(d);
    return made;
}

// Legs are renewed and sections of lost plates deleted first, so that makeViews judges what is
// missing by views that still hold. It goes by the first front view of the drawing's object;
// without one nothing more is added.
std::vector<int> addMissingViews(const drDrawing_s& d) {
    std::vector<int> made = renewViewsOfLegs(d);
    deleteSectionsOfLostPlates();
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); d.object && view.part_id == d.object && view.view_type == GR_V_FRONT) {
            const std::vector<int> objects = objectsOf(d.kind, d.object);
            if (!objects.empty()) std::ranges::copy(makeViews(d, d.object, objects, id), std::back_inserter(made));
            break;
        }
    return made;
}

}  // namespace drawings

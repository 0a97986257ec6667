// Where columns stand that lean, or that stand on no level of the grid.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "plana/making/axis.h"
#include "plana/making/bases/bases.h"
#include "plana/making/family.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/own_grid.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// The underside of its base plate
Feature_s footOf(int id, const drView_s& view, bool isOnRight) {
    Feature_s foot;
    // Takes a part only if it is drawn in this view and reaches at least 0.5 lower than the foot
    // found so far. With a column ending at 0 and a plate from -20 to 0, the plate wins and the
    // foot lies at -20; a plate ending at -0.3 would change nothing.
    const auto take = [&](int part) {
        geometry::Extrema_c box;
        if (!all().GetDrawingObjectOf(part, view.world) || !extentIn(view, part, box) || (foot.object && box.min.y > foot.point.y - 0.5))
            return;
        // Word 1 is the lower left corner and 2 the lower right one.
        foot = {part, isOnRight ? 2 : 1, {isOnRight ? box.max.x : box.min.x, box.min.y, 0}};
    };
    take(id);
    const int assembly = state().modelLibrary->GetAssemblyOf(id);
    // Only the main part of an assembly goes on to its plates; another column in it answers with
    // its own underside.
    if (!assembly || state().modelLibrary->GetMainPart(assembly) != id) return foot;
    for (const int part : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly))
        if (state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part)) take(part);
    return foot;
}

}  // namespace

// Where columns stand that lean along the axis, or out of the view. Others have one place there.
std::vector<Feature_s> feetOfLeaning(const drView_s& view, const std::map<int, Feature_s>& onAnchors, const std::vector<int>& parts,
                                     Axis_t axis) {
    std::vector<Feature_s> feet;
    // Has to be set before the reference lines are read, since they are compared along an axis of
    // the view.
    const geometry::SystemScope scope(systemOf(view.system));
    for (const auto& [column, foot] : onAnchors) {
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(column);
        const bool leans = line.size() > 1 && std::abs(line.front().*axis - line.back().*axis) > 1;
        // An upright column that is whole in the view is left out, as is one without a foot or
        // outside of this group.
        if (foot.object && (leans || !isWhole(view, column)) && std::ranges::count(parts, column)) feet.push_back(foot);
    }
    return feet;
}

// In anchor plans, a column that runs along the axis is told by the bearing of its base instead of
// by its own points. Nothing changes unless some foot in `onAnchors` belongs to another object
// than its column.
void setOnBearings(std::vector<Feature_s>& points, const drView_s& view, const std::map<int, Feature_s>& onAnchors,
                   const std::vector<int>& parts, Axis_t axis) {
    const auto liesOnPlate = [](const auto& entry) { return entry.second.object && entry.second.object != entry.first; };
    if (!state().current->Properties().views.IsAnchorPlanDrawing || std::ranges::none_of(onAnchors, liesOnPlate)) return;
    const auto runsAlong = [&](int part) {
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
        return line.size() > 1 && std::abs(line.front().*axis - line.back().*axis) > 1;
    };
    for (const Base_s& base : basesIn(view)) {
        const auto bearing = std::ranges::count(parts, base.column) && runsAlong(base.column) ? bearingOf(base, view) : std::nullopt;
        if (!bearing) continue;
        // Goes by the object, so points noted under a plate's id stay. Erasing comes first, or a
        // bearing noted under the column's own id would go with the rest.
        std::erase_if(points, [&](const Feature_s& f) { return f.object == base.column; });
        points.push_back(*bearing);
    }
}

// Elevations tell where columns stand that don't on a level of the grid. They stand beside it by their plate and its grout, too.
std::vector<Feature_s> feetOfColumns(const drView_s& view, const std::vector<int>& parts, const Vector_c& up) {
    constexpr double grout = 60, storey = 1500;
    std::vector<Feature_s> feet;
    const std::vector<GridPlace_s> levels = isFromAbove(view) ? std::vector<GridPlace_s>() : ownGridPlaces(view.system, Y, view.box);
    // A view from above has left the levels empty and ends here; so does a grid with even one line
    // that is no level.
    if (levels.empty() || !std::ranges::all_of(levels, &GridPlace_s::isLevel)) return feet;
    for (const int id : parts) {
        const auto* part = model().Get<db_part_s>(id);
        const bool isColumn = part && familyOf(*part) != Family_e::PadFooting && state().modelLibrary->IsColumn(id);
        const Feature_s foot = isColumn ? footOf(id, view, up.x > 0) : Feature_s();
        const auto isNear = [&foot](const GridPlace_s& level) { return std::abs(level.at - foot.point.y) < grout; };
        const bool isShown = foot.point.y > view.box.min.y - 1 && foot.point.y < view.box.max.y + 1;
        // With a single level at 0, a foot at -50 is near it and left out, one at -300 is told,
        // and one at -1600 is too far off. The storey is measured from the first level alone,
        // nearness from each of them.
        if (foot.object && isShown && std::abs(foot.point.y - levels.front().at) < storey && std::ranges::none_of(levels, isNear))
            feet.push_back(foot);
    }
    return feet;
}

}  // namespace drawings

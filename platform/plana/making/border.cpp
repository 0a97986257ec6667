/*
 * Sets how far the sides of plans and elevations reach, and tells which parts they no longer show.
 * openedAroundAll frees the sides of a new view that need no limit. Before a change of the model,
 * partsShownIn and noteCutParts record what the view shows and cuts; tellCutOff compares with that
 * afterwards and sorts the losses by sides and depth. The lines for the user gather in three lists
 * shared by all views, until the functions at the end take them.
 */
#include "plana/making/border.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "plana/cut_off.h"
#include "plana/making/features.h"
#include "plana/making/loose_pieces.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_grid.h"
#include "plana/making/plan_levels.h"
#include "plana/state.h"

namespace drawings {

namespace {

// A side this far out counts as having no limit. openedAroundAll writes this very value and
// cutAtBorder tests for it, so both have to use the same one.
constexpr double everywhere = 1e7;
// Lets one piece of code serve both directions of the paper; z is the depth.
constexpr std::array inPlane{&Vector_c::x, &Vector_c::y};

std::vector<std::string>& cutOff() {
    static std::vector<std::string> views;
    return views;
}

std::vector<std::string>& outOfReach() {
    static std::vector<std::string> views;
    return views;
}

std::vector<std::string>& leftOut() {
    static std::vector<std::string> views;
    return views;
}

bool isOfModel(const drView_s& view) {
    return !view.part_id && (view.view_type == GR_V_MODEL || view.view_type == GR_V_SECTION) && view.curve.empty();
}

// Parts shown in the view that reach past its sides by 1 or more: with a side at 1000, one that
// ends at 1000.5 is whole and one that ends at 1001 is cut. A part without an extent isn't
// counted.
std::set<int> cutAtBorder(const drView_s& view) {
    constexpr double seen = 1;
    const drBox_s& area = followsArea(view) ? view.restriction : view.box;
    const auto isWithin = [&area](const geometry::Extrema_c& own) {
        return std::ranges::all_of(
            inPlane, [&](const auto axis) { return own.min.*axis > area.min.*axis - seen && own.max.*axis < area.max.*axis + seen; });
    };
    const auto isOpen = [&area](const auto axis) { return area.min.*axis <= -everywhere && area.max.*axis >= everywhere; };
    // With no limit on any of the four sides nothing can be cut, so the parts aren't looked up.
    std::set<int> cut = std::ranges::all_of(inPlane, isOpen) ? std::set<int>() : partsShownIn(view);
    std::erase_if(cut, [&](int part) {
        geometry::Extrema_c own;
        return !extentIn(view, part, own) || isWithin(own);
    });
    return cut;
}

// No value means that nothing was ever noted, an empty set that no part was cut. tellCutOff needs
// the difference: without a note it can't say what is newly cut.
std::optional<std::set<int>> knownAsCut(const drView_s& view) {
    const model::store::Value_t noted = state().current->store.Meta(keyOf(Note_e::CutParts, view.id));
    const auto* text = std::get_if<std::string>(&noted);
    if (!text) return {};
    std::istringstream parts(*text);
    return std::set<int>(std::istream_iterator<int>(parts), {});
}

// Adds one line, such as "Plan: A, B", with each name once, and none when there are no parts. The
// parts must still be in the model, as their records are read unchecked.
void tell(std::vector<std::string>& views, const drView_s& view, const std::set<int>& parts) {
    std::set<std::string> names;
    for (const int part : parts) names.insert(model().Get<db_part_s>(part)->name);
    std::string line;
    for (const std::string& name : names) line += (line.empty() ? view.name + ": " : ", ") + name;
    if (!line.empty()) views.push_back(line);
}

void note(const drView_s& view, const std::set<int>& cut) {
    std::string parts;
    for (const int part : cut) parts += std::to_string(part) + ' ';
    state().current->store.SetMeta(keyOf(Note_e::CutParts, view.id), parts);
}

}  // namespace

drBox_s openedAroundAll(const drView_s& view, const std::vector<int>& shown) {
    const std::set<int> known(shown.begin(), shown.end());
    std::set<int> beside;
    // Looks into the strip beyond one side. If it is empty, the side opens only where the view
    // reaches the end of the grid; if it holds nothing but objects already shown, it opens in any
    // case. Others keep it closed, except above and below a whole building.
    const auto isOpen = [&](const drBox_s& side, bool holdsGrid, bool acrossLevels) {
        drView_s beyond = view;
        beyond.box = side;
        std::vector<int> there = shownIn(beyond, KIND_GENERAL);
        if (there.empty()) return holdsGrid;
        std::erase_if(there, [&known](int id) { return known.contains(id); });
        const bool isBuilding = holdsGrid && acrossLevels;  // its roof above the last level, its footings below the first
        if (there.empty() || isBuilding) return true;
        // Parts beyond the end of the grid are gathered to be told. As a set, it counts one that
        // lies beyond two sides once.
        std::ranges::copy_if(there, std::inserter(beside, beside.end()),
                             [holdsGrid](int id) { return holdsGrid && model().Get<db_part_s>(id); });
        return false;
    };
    drBox_s area = view.box;
    // The second direction starts from the area that the first may have opened, so its strips then
    // run the full width and take in the corners.
    for (const auto axis : inPlane) {
        const std::vector<GridPlace_s> lines = ownGridPlaces(view.system, axis, view.box);
        const bool holdsFirst = lines.empty() || area.min.*axis <= lines.front().at;  // else it is a part of the building
        const bool holdsLast = lines.empty() || area.max.*axis >= lines.back().at;
        const bool acrossLevels = !lines.empty() && lines.front().isLevel;
        drBox_s before = area, behind = area;
        before.min.*axis = -everywhere;
        before.max.*axis = area.min.*axis;
        behind.min.*axis = area.max.*axis;
        behind.max.*axis = everywhere;
        if (isOpen(before, holdsFirst, acrossLevels)) area.min.*axis = -everywhere;
        if (isOpen(behind, holdsLast, acrossLevels)) area.max.*axis = everywhere;
    }
    // One line for each view, with its name and how many parts stay outside.
    if (!beside.empty()) leftOut().push_back(view.name + ' ' + std::to_string(beside.size()));
    return area;
}

std::set<int> partsShownIn(const drView_s& view) {
    std::set<int> parts;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const int object = all().GetModelObject(id); model().Get<db_part_s>(object)) parts.insert(object);
    return parts;
}

void noteCutParts(const drView_s& view) {
    if (isOfModel(view)) note(view, cutAtBorder(view));
}

// Looks again where the parts lie, within the sides of the view but without limit of depth, and
// returns those found there. What is missing for another reason, such as the filter, isn't among
// them.
std::set<int> beyondDepth(const drView_s& view, const std::set<int>& parts) {
    if (!isOfModel(view)) return {};
    geometry::Extrema_c around;
    for (const int part : parts)
        if (geometry::Extrema_c own; model().Get<db_part_s>(part) && extentIn(view, part, own)) around.Add(own);
    if (around.IsEmpty()) return {};
    drView_s deeper = view;
    if (followsArea(view)) deeper.box = view.restriction;
    for (const auto axis : inPlane) {
        // The box becomes what the view and the extent of the parts have in common, with 1 to
        // spare around the parts.
        deeper.box.min.*axis = std::max(deeper.box.min.*axis, around.min.*axis - 1);
        deeper.box.max.*axis = std::min(deeper.box.max.*axis, around.max.*axis + 1);
    }
    deeper.box.min.z = -everywhere;
    deeper.box.max.z = everywhere;
    std::set<int> beyond;
    for (const int object : shownIn(deeper, KIND_GENERAL))
        if (parts.contains(object)) beyond.insert(object);
    return beyond;
}

// Has to follow the update of the view, with the parts shown before it. Parts lost beyond the
// sides and those newly cut go into one list, those lost by depth into the other.
void tellCutOff(const drView_s& view, const std::set<int>& shownBefore) {
    if (!isOfModel(view)) return;
    const std::set<int> now = partsShownIn(view), cut = cutAtBorder(view);
    std::set<int> lost, left;
    std::ranges::set_difference(shownBefore, now, std::inserter(lost, lost.end()));
    // Parts deleted from the model aren't cut off, and tell couldn't read their names.
    std::erase_if(lost, [](int part) { return !model().Get<db_part_s>(part); });
    if (!lost.empty()) {  // not what passes the filter no more
        drView_s whole = view;
        for (const auto axis : inPlane) {
            whole.box.min.*axis = -everywhere;
            whole.box.max.*axis = everywhere;
        }
        // The plan of a sloping roof stays where it is when that goes up. From an elevation parts can go a little too far to be seen in it.
        constexpr double behind = 1500;
        // How much deeper to look for parts that left by the sides: without limit off the grid,
        // 1500 both ways in an elevation, not at all in a plan on the grid.
        const double more = !liesOnGrid(view) ? everywhere : isElevation(view) ? behind : 0;
        whole.box.min.z -= more;
        whole.box.max.z += more;
        const std::vector<int> there = shownIn(whole, KIND_GENERAL);
        const std::set<int> wanted(there.begin(), there.end());
        // Copied before the lost ones are thinned out below: those found with open sides stay
        // lost, the others are tried for depth.
        left = lost;
        std::erase_if(left, [&wanted](int part) { return wanted.contains(part); });
        left = beyondDepth(view, left);
        std::erase_if(lost, [&wanted](int part) { return !wanted.contains(part); });
    }
    if (const auto known = knownAsCut(view))
        std::ranges::copy_if(cut, std::inserter(lost, lost.end()),
                             [&](int part) { return shownBefore.contains(part) && !known->contains(part); });
    // Replaces the note read just above, so it has to come after the comparison.
    note(view, cut);
    tell(cutOff(), view, lost);
    tell(outOfReach(), view, left);
}

// Taking empties the list, so each line is handed out once.
std::vector<std::string> TakePartsCutOff() { return std::exchange(cutOff(), {}); }
std::vector<std::string> TakePartsOutOfReach() { return std::exchange(outOfReach(), {}); }
std::vector<std::string> TakePartsLeftOut() { return std::exchange(leftOut(), {}); }

}  // namespace drawings

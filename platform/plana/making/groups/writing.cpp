// The lines of a chain are written when it is new, or when the plan has changed where it tells something.

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/groups/group_chains.h"
#include "plana/making/groups/places.h"
#include "plana/making/making.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

// The line must hold at least one point: std::ranges::max has no answer for an empty range.
double farthestOf(const ChainLine_s& line, const Vector_c& up) {
    return Dot(std::ranges::max(line.points, {}, [&up](const Feature_s& f) { return Dot(f.point, up); }).point, up);
}

}  // namespace

// Answers the sets, then the places, with a blank after both. The cases run from the cheapest to
// the dearest: leave the old sets alone, add points to sets that are kept, tell nothing, and at
// last lay out the lines and hand them to Write.
std::string GroupChains_c::Renew(Chain_s& chain) {
    const Axis_t axis = chain.axis;
    const std::string &sets = chain.sets, &last = chain.last;
    const std::string places = PlacesOf(chain);
    std::vector<int> old = numbersOf(sets);
    std::erase_if(old, [](int set) { return !state().current->store.Find(set); });
    const bool hadChains = chain.wasThere && sets != "0";  // else the grid told all, or an earlier rule
    // This is entered before any return, so a later chain with the same direction, side and places
    // counts as told again even if this one stays as it was.
    const bool isToldAgain = !told.emplace(axis == X, chain.isFar, places).second;
    const std::string standing = withoutLost(last, lost, axis);
    const bool isOutside = chain.HasInnerLines() || standsBeyond(old, view, chain.up, row * step);
    const bool isAsItWas = last == places && standing == last && isOutside;
    // With "4711,4712" noted and both sets deleted, old is empty: the note goes back unchanged and
    // nothing is drawn again.
    if (hadChains && (isAsItWas || old.empty())) return sets + ' ' + last + ' ';  // the latter: unwanted
    // One kept set among them is enough to spare the whole chain from Write. AddGrid hasn't run
    // yet, so points of a moved grid have to be added here.
    if (std::ranges::any_of(old, isSetKept)) {
        std::vector<Feature_s> present = chain.points;
        if (hasGridMoved(last)) addGridPoints(present, view, axis, last);
        addNewPlaces(old, inOrder(present, axis), standing, axis);
        return sets + ' ' + places + ' ';
    }
    // A chain that had sets of its own goes on and is written, even if another one tells the same
    // places.
    if (isToldAgain && !hadChains) return "0 " + places + ' ';
    AddGrid(chain);
    const ToldLines_s readable = withRoomForFigures(chain.lines, view, axis, old);
    chain.lines = readable.lines;
    isAllTold &= readable.isAll;
    const auto isTold = [&chain](int set, const ChainLine_s& line) { return tells(set, line.points, chain.axis); };
    const bool mayStay = isOutside && (hasGridMoved(last) || last == places);
    // There must be as many sets as lines, in the same order, and each set must tell the line of
    // its own rank.
    if (mayStay && std::ranges::equal(old, chain.lines, isTold)) return sets + ' ' + places + ' ';  // its lines took them along
    return Write(chain, places, old) + ' ' + places + ' ';
}

// Each line tells those of the grid, too. What stands on them has no need of it.
void GroupChains_c::AddGrid(Chain_s& chain) const {
    const Axis_t axis = chain.axis;
    const Vector_c& up = chain.up;
    // With this setting a line without points goes as well, for all_of holds for an empty range.
    std::erase_if(chain.lines, [&](const ChainLine_s& line) {
        const auto isOnGrid = [&chain](const Feature_s& f) { return isAtLine(chain.grid, f.point, chain.axis); };
        return d.object_dimensioning.GridLineDims && !line.isOfWall && std::ranges::all_of(line.points, isOnGrid);
    });
    for (ChainLine_s& line : chain.lines) {
        // Measured before the points of the grid join the line, as they may lie farther out.
        const double level = farthestOf(line, up);
        const std::vector<Feature_s> own = line.points;
        for (Feature_s f : line.isOfWall ? std::vector<Feature_s>() : chain.grid) {
            if (f.point.*axis < line.from || f.point.*axis > line.to) continue;
            if (axis == Y && isInToldFloor(f, view, own, up)) continue;
            // Brings the point to the level of the line: with a level of 3000 and a point at 12000
            // along up, it moves by -9000.
            if (line.inside) f.point = f.point + up * (level - Dot(f.point, up));
            line.grid.push_back(f);
        }
        line.points.insert(line.points.end(), line.grid.begin(), line.grid.end());
        line.points = inOrder(line.points, axis);
    }
}

// In place of the old sets. Answers the new ones: "4711,4712", or "0".
std::string GroupChains_c::Write(const Chain_s& chain, const std::string& places, const std::vector<int>& old) const {
    const Axis_t axis = chain.axis;
    const Vector_c& up = chain.up;
    const std::vector<ChainLine_s>& lines = chain.lines;
    const bool hasChanged = chain.wasThere && chain.last != places;
    // Read before the sets are deleted below, since signChanges needs the former figures.
    const std::vector<drDimension_s> former = dimensionsOf(old);
    for (const int set : old) all().DeleteObjectById(set);
    std::string made;
    // Up may point against an axis: with up at -y and a box from -2000 to 8000, the products are
    // 2000 and -8000, and the border is 2000.
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    double level = row * step;  // chains of plans make room for each other, as long as those of the grid come after them
    const auto outside = double(std::ranges::count(lines, false, &ChainLine_s::inside));
    // Six outer lines lie step / 7 apart, so the last one stays 5/7 of a step above the first and
    // within the row.
    const double next = isDetail ? step : step / std::max(4.0, outside + 1);
    std::optional<InnerRoom_c> room;
    if (std::ranges::any_of(lines, &ChainLine_s::inside)) room.emplace(view, wallsAmong(chain.parts));
    for (const ChainLine_s& line : lines) {
        drDimension_s like = pattern;
        if (line.isOfSteps || haveNoRoomAlone(placesAlong(line.points, axis), view.scale)) {
            like.combine = withSum;
            like.min_combine = line.isOfSteps ? 2 : fewestEqual;
        }
        // What lies between the farthest point and the border is added in paper units: a border at
        // 10000, a point at 9000 and a scale of 50 add 20. The room is there whenever a line is
        // inside.
        const int set = line.inside ? insideSet(view, line, up, step, like, *room)
                                    : tiedSet(view.world, line.points, up, level + (border - farthestOf(line, up)) / view.scale, like);
        // A line that gave no set takes up no level.
        if (!set) continue;
        if (!line.inside) level += next;
        if (room) room->Add(set, line.inside);
        if (line.inside && line.isOfWall) state().current->store.SetAttribute(set, besideWall, 1.0);
        // The answer of hasGridMoved serves as an offset: true cuts off the first character of the
        // noted places.
        if (hasChanged) signChanges(set, former, chain.last.substr(hasGridMoved(chain.last)), axis);
        made += (made.empty() ? "" : ",") + std::to_string(set);
    }
    return made.empty() ? "0" : made;
}

}  // namespace drawings

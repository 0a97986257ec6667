// What a view notes of its chains: their sets, and the places that they told when they were made.

#include "plana/making/groups/points.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/cut_off.h"
#include "plana/making/axis.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

// Keeps for each view one string in the store of the drawing, made of pairs of words parted by
// blanks: the ids of sets, and the places that they told. Places are whole numbers, each ended by
// a comma; a question mark in front says that the grid has moved, and notes of grid planes such as
// #7, may follow. Changes to single pairs go through changeGroups, which hands each to its caller
// and writes them back together.
std::string lineNote(int plane) { return '#' + std::to_string(plane) + ','; }

bool hasGridMoved(const std::string& places) { return places.starts_with('?'); }

bool isAmong(const std::string& places, const Feature_s& f, Axis_t axis) {
    // Commas on both sides let only whole numbers match, so that 200 isn't found in 1200; the
    // flag, used as an index of 0 or 1, skips the question mark.
    return (',' + places.substr(hasGridMoved(places))).find(',' + std::to_string(std::lround(f.point.*axis)) + ',') != std::string::npos;
}

// That the lines of other walls tell them, too, doesn't count: then the wall itself was told by its middle.
bool areAmong(const std::string& places, const std::vector<Feature_s>& faces, Axis_t axis) {
    if (!std::ranges::all_of(faces, [&](const Feature_s& face) { return isAmong(places, face, axis); })) return false;
    // The list must not be empty: all_of lets that pass, but minmax needs an element. Faces at
    // 1000 and 1200 don't count as told if 1100 is noted, too.
    const auto [low, high] = std::ranges::minmax(faces, {}, [axis](const Feature_s& face) { return face.point.*axis; });
    return faces.size() != 2 || !isAmong(places, {0, 0, (low.point + high.point) / 2}, axis);
}

std::vector<double> measuredIn(const std::string& places) {
    std::vector<double> all;
    std::istringstream in(places);
    char end = 0;
    for (double at = 0; in >> at >> end;)
        if (end == ',') all.push_back(at);
    return all;
}

std::vector<int> numbersOf(const std::string& list) {
    std::istringstream in(list);
    std::vector<int> numbers;
    for (std::string number; std::getline(in, number, ',');) numbers.push_back(std::atoi(number.c_str()));
    return numbers;
}

// Without those where a chain has lost its point since: what stands there now has taken the place of something else.
std::string withoutLost(const std::string& places, const std::vector<LostPoint_s>& lost, Axis_t axis) {
    std::string left = ',' + places;
    for (const LostPoint_s& point : lost) {
        const std::string place = ',' + std::to_string(std::lround(point.at)) + ',';
        // One comma stays behind, as it also begins the next place: without 1200, the list
        // ,1000,1200,3400, becomes ,1000,3400, and can be searched again.
        if (const size_t at = left.find(place); point.isInX == (axis == X) && at != std::string::npos) left.erase(at, place.size() - 1);
    }
    return left.substr(1);
}

std::string groupsKey(int viewId) { return keyOf(Note_e::Groups, viewId); }

std::vector<std::string> ViewsWithoutAllDimensions() {
    std::vector<std::string> names;
    for (const int id : state().current ? all().GetViews() : std::vector<int>()) {
        const auto* const leftOut = state().current->store.Find(id)->Attribute(leavesOutDimensions);
        if (leftOut && *leftOut == model::store::Value_t(int32_t(1))) names.push_back(state().current->ViewById(id)->name);
    }
    return names;
}

void forgetGroups(int viewId) { state().current->store.SetMeta(groupsKey(viewId), std::string()); }

// The caller may rewrite both words, but must leave neither empty nor put a blank into it, or the
// next reading would pair the words wrongly.
void changeGroups(int viewId, const std::function<void(std::string& sets, std::string& places)>& change) {
    const model::store::Value_t stored = state().current->store.Meta(groupsKey(viewId), std::string());
    std::istringstream before(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::string now;
    for (std::string sets, places; before >> sets >> places;) {
        change(sets, places);
        now += sets + ' ' + places + ' ';
    }
    if (!now.empty()) state().current->store.SetMeta(groupsKey(viewId), now);
}

void followGridInGroups(int viewId, const std::vector<int>& standing) {
    std::string lines;
    for (const int plane : standing) lines += lineNote(plane);
    changeGroups(viewId, [&lines](std::string&, std::string& places) {
        // The mark is set once, so a second move keeps the planes noted at the first: with plane
        // 7, the places 1200, become ?1200,#7,
        if (!hasGridMoved(places)) places = '?' + places + lines;
    });
}

void leaveToGrid(int set) {
    changeGroups(all().GetIdentifierOfWorld(all().GetViewOfObject(set)), [set](std::string& sets, std::string&) {
        // Only a pair with this set alone is changed; the 0 keeps its first word from being empty,
        // and the places stay noted.
        if (numbersOf(sets) == std::vector{set}) sets = "0";
    });
}

}  // namespace drawings

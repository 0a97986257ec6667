// Views from both ends of an object get names where these differ.

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/details.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/views/sections.h"
#include "plana/state.h"
#include "plana/view_bits.h"

namespace drawings {

namespace {

// What the view from an end shows there: plates and holes, counted from the main part.
std::vector<geometry::Extrema_c> thingsAtEnd(const drView_s& view) {
    std::vector<geometry::Extrema_c> things;
    const std::vector<int> parts = partsIn(view);
    geometry::Extrema_c main;
    if (parts.empty() || !extentIn(view.system, parts.front(), main)) return things;
    const auto add = [&](geometry::Extrema_c box) {
        // Drops what ends farther than nearEnd behind the front of the main part, as that belongs
        // to the object's length or its other end.
        if (box.max.z < main.max.z - nearEnd) return;
        // Counted from the corner of the main part, boxes from two views with different origins
        // can be compared.
        box.min -= main.min;
        box.max -= main.min;
        things.push_back(box);
    };
    for (const int part : parts)
        if (geometry::Extrema_c own; part != parts.front() && extentIn(view.system, part, own)) add(own);
    for (const Holes_s& holes : holesOf(parts, view.system))
        if (holes.facing > 0.7) add(holes.box);
    return things;
}

// Pairs the things of both ends one to one. Each thing of `a` uses up its partner in `b`, so two
// equal plates need two partners, and whatever is left over makes the ends differ. Depth is not
// compared: corners at x 10 and 11.5 match, 10 and 12 do not.
bool areEndsAlike(const drView_s& a, const drView_s& b) {
    std::vector<geometry::Extrema_c> left = thingsAtEnd(b);
    const auto isThere = [](const Vector_c& p, const Vector_c& other) {
        constexpr double same = 2;  // plates may lean a little
        return std::abs(p.x - other.x) < same && std::abs(p.y - other.y) < same;
    };
    for (const geometry::Extrema_c& thing : thingsAtEnd(a)) {
        const auto like = std::ranges::find_if(
            left, [&](const geometry::Extrema_c& other) { return isThere(thing.min, other.min) && isThere(thing.max, other.max); });
        if (like == left.end()) return false;
        left.erase(like);
    }
    return left.empty();
}

// Goes on from the first letter until no view of the drawing has the name, whatever the kind of
// that view.
std::string freeViewName() {  // a letter, as sections have
    std::set<std::string> taken;
    for (const int id : all().GetViews()) taken.insert(state().current->ViewById(id)->name);
    const std::string first = state().current->Properties().cut.label_text;
    int number = nextCut(GR_V_SECTION, 0);
    while (taken.contains(nameOfCut(first, number))) number = nextCut(GR_V_SECTION, number);
    return nameOfCut(first, number);
}

}  // namespace

void nameEndViews(const drDrawing_s& d) {
    constexpr const char* named = "__named ends";
    Store_c& store = state().current->store;
    std::vector<drView_s> ends;
    for (const int id : all().GetViews())
        if (const drView_s& view = *state().current->ViewById(id); view.part_id == d.object && isEndView(view) && !view.father_drawing)
            ends.push_back(view);
    const auto hasNoName = [](const drView_s& view) { return view.name.empty(); };
    const model::store::Value_t done = 1;  // the user may take them off again
    // The mark in the store is set only after names were given. Ends that are alike now are
    // therefore compared again at the next call, and get names once they differ.
    if (ends.size() != 2 || !std::ranges::all_of(ends, hasNoName) || store.Meta(named) == done || areEndsAlike(ends[0], ends[1])) return;
    for (drView_s& view : ends) {
        view.name = freeViewName();
        view.placement |= DR_VIEW_DIRECTION_MARKS;
        view.direction_mark_height = d.cut.DirMarkHeight;
        // Must be stored before the next turn: freeViewName reads the names from the drawing, and
        // the second view would otherwise get the same letter.
        store.Update(view);
        all().PostEvent(GR_E_REBUILD, 0, view.id, view.world, GR_O_DRAWING_VIEWS);
    }
    store.SetMeta(named, done);
}

}  // namespace drawings

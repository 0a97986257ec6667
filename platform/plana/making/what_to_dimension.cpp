/*
 * Works out all that the dimensions of a view tell while Gatherer_c is constructed; whatToTell
 * then keeps only the ToTell_s part of that object. The constructor first settles two extents,
 * main and whole, then gathers into the shared lists, and in between leaves out and joins what is
 * there. Since these steps work on the same members, their order is part of the result. The Add
 * methods are the gates to the lists: they turn away points at the ends of the main part and
 * groups that are there already.
 */
#include "plana/making/what_to_dimension.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/ring.h"
#include "plana/making/slanting_plates.h"
#include "plana/making/telling/gatherer.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

// The corners are numbered counter-clockwise from the lower left: 1 lower left, 2 lower right, 3
// upper right, 4 upper left. The depth is dropped.
Feature_s cornerOf(int object, const Extrema_c& box, bool right, bool top) {
    return {object, top ? (right ? 3 : 4) : (right ? 2 : 1), {right ? box.max.x : box.min.x, top ? box.max.y : box.min.y, 0}};
}

Gatherer_c::Gatherer_c(const drView_s& view, const drPartDimensioning_s& s) : view(view), map(view), settings(s) {
    parts = partsIn(view);
    // The main part is the first one. Without its extent there is nothing to measure from, and the
    // lists stay empty.
    if (parts.empty() || !extentIn(view.system, parts.front(), main)) return;
    if (const int plate = slantingPlateIn(view)) {
        GatherPlate(plate);
        return;
    }
    for (const int part : parts)
        if (Extrema_c own; extentIn(view.system, part, own)) whole.Add(own);
    // For concrete the outline of the cut itself is needed: the corners of all cut areas are put
    // together, and the chords are kept by part.
    if (isSection(view) && state().modelLibrary->IsConcrete(parts.front()))
        for (const int part : parts) {
            const CutArea_s area = sectionOf(part, view);
            std::ranges::copy(area.corners, std::back_inserter(section));
            for (const int word : area.chords) chords.emplace(part, word);
        }
    // An extent only grows by Add, so it is emptied before the corners go in. Otherwise it would
    // keep the size of the whole part, which may reach far beyond the cut.
    if (!section.empty()) main = Extrema_c();
    for (const Feature_s& corner : section) main.Add(corner.point);
    for (const auto axis : {X, Y})
        if (!section.empty()) {
            // In a section, what lies outside the box of the view isn't seen and must not push the
            // dimensions away.
            whole.min.*axis = std::max(whole.min.*axis, view.box.min.*axis);
            whole.max.*axis = std::min(whole.max.*axis, view.box.max.*axis);
        }
    // This needs the final main extent, as IsStarter compares the bars with it.
    AddNeighbours();
    things = bendTextsIn(view, parts.front());
    if (settings.main_part_shape) {
        GatherCuts();
        LeaveOutContained();
        JoinNotches();
        GatherTaper();
        GatherFigures();
        GatherJoints();
    }
    GatherHoles();
    if (settings.pos_sec != 2) {
        GatherRings();
        GatherSecondaries();
    }
    LeaveOutTreads();
    LeaveOutRepeated();
    JoinRows();
    if (settings.RebarDimensioningOn) {
        GatherBars();
        GatherStrands();
    }
    JoinNeighbours();
    if (settings.pos_sec != 2) LeaveMainBetweenHoles();
    GatherGrid();
    section.empty() ? GatherOverall() : GatherSection();
}

// Widens the whole extent by neighbouring parts, and by the view's own bars where they stick out
// of the main part. Bars are tested by their full extent, and cut to the box of the view only
// afterwards.
void Gatherer_c::AddNeighbours() {
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = state().current->store.Get<drPart_s>(id);
        const bool isBar = part && part->kind == GR_K_REBAR;
        Extrema_c own;
        if (!part || !(isBar ? !part->neighbour : part->neighbour && part->kind == GR_K_PART) || !extentIn(view.system, part->model, own) ||
            (isBar && !IsStarter(own)))
            continue;
        for (const auto axis : {X, Y}) {
            own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
            own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
        }
        whole.Add(own);
    }
}

// With a main part from 0 to 3000, bars that end at 3200 are starters, while those that end at
// 3150 are not. One end on one axis is enough.
bool Gatherer_c::IsStarter(const Extrema_c& bars) const {
    constexpr double least = 150;
    return std::ranges::any_of(
        std::array{X, Y}, [&](Axis_t axis) { return bars.min.*axis < main.min.*axis - least || bars.max.*axis > main.max.*axis + least; });
}

// Chains run to the ends of the main part anyway, so a point that falls on an end would only add a
// dimension of nothing. A chain that has no other points is dropped. On a round bar the limit is
// 0.5, except for holes.
void Gatherer_c::Add(Chain_s chain) {
    constexpr double fitted = 0.5;  // the foot of a plate that is cut to fit a tube
    const double near = !chain.ofHoles && isRoundBar(parts.front()) ? fitted : same;
    std::erase_if(chain.points, [&](const Feature_s& f) {
        const double at = f.point.*chain.axis;
        return std::abs(at - main.min.*chain.axis) < near || std::abs(at - main.max.*chain.axis) < near;
    });
    if (!chain.points.empty()) chains.push_back(chain);
}

namespace {

bool areAtOnePlace(const std::vector<Feature_s>& some, const std::vector<Feature_s>& others) {
    return std::ranges::equal(some, others,
                              [](const auto& a, const auto& b) { return std::hypot(a.point.x - b.point.x, a.point.y - b.point.y) < same; });
}

}  // namespace

// Points are compared in pairs, so two groups are the same only with equal number and order. The
// depth doesn't count.
void Gatherer_c::AddSkewed(const Skewed_s& group) {
    const auto isThere = [&](const Skewed_s& other) {
        return Dot(other.along, group.along) > square && areAtOnePlace(other.points, group.points);
    };
    if (std::ranges::none_of(skewed, isThere)) skewed.push_back(group);
}

// Only other angles are compared, so a row of holes through the same points doesn't keep the angle
// out.
void Gatherer_c::AddAngle(const Skewed_s& angle) {
    const auto isThere = [&](const Skewed_s& other) { return other.isAngle && areAtOnePlace(other.points, angle.points); };
    if (std::ranges::none_of(skewed, isThere)) skewed.push_back(angle);
}

// The two ends in x are sorted after the mapping, so the left edge comes first even where the view
// turns x round.
void Gatherer_c::Occupy(const Extrema_c& box) {
    const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max);
    things.push_back({std::min(a.x, b.x), a.y, std::max(a.x, b.x), b.y});
}

ToTell_s whatToTell(const drView_s& view, const drPartDimensioning_s& settings) { return Gatherer_c(view, settings); }

}  // namespace drawings

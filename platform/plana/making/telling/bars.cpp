// Reinforcement and strands.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <set>
#include <utility>
#include <vector>

#include "armora/bars.h"
#include "corpa/objects/bars.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/bar_rows.h"
#include "plana/making/cut_bars.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Extrema_c;

namespace drawings {

// Collects the lines of dimensions for reinforcement and strands in the view. BarsInView yields
// groups with their boxes, and the gatherers turn the ends of those boxes, or the strands' own
// points, into chains along X and Y. GatherBars either hands over to GatherEachGroup or sorts the
// ends into free ones and ones behind a face, which go to the cover. Chains given to Put wait in
// layers until the groups have been gone through, and only then reach Add.
std::vector<std::pair<int, Extrema_c>> Gatherer_c::BarsInView() {
    std::vector<std::pair<int, Extrema_c>> found;
    const BarRows_c rows(view);
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        drPart_s bars;
        Extrema_c own;
        if (!all().ReadRecord(id, bars) || bars.kind != GR_K_REBAR || bars.neighbour || !extentIn(view.system, bars.model, own)) continue;
        if (const Extrema_c cut = barsAtCut(bars.model, view); !cut.IsEmpty()) own = cut;
        for (Vector_c* const corner : {&own.min, &own.max})  // the chords of a bend reach a little beyond it
            for (double* const place : {&corner->x, &corner->y, &corner->z})
                if (const double whole = std::round(*place); std::abs(*place - whole) < 0.15) *place = whole;
        // Inner groups take up room as well, though they are not returned.
        Occupy(own);
        if (!rows.IsInner(bars.model)) found.emplace_back(bars.model, own);
    }
    return found;
}

// Where bars end near a face, only the cover is told: once, in the section if there is one. All other ends are measured, those of a
// layer in one line, which tells the length of their laps. A bar of which one end is measured tells the other one, too, unless the
// cover does.
void Gatherer_c::GatherBars() {
    const bool areMarked = !all().GetStoredText(settings.RebarDimensionMark.content[3]).empty();
    // Decided before BarsInView is called, since that also occupies room and GatherEachGroup calls
    // it itself.
    if (areMarked || !settings.CloseRebarDimMarkToFather) return GatherEachGroup(areMarked);
    const std::vector<std::pair<int, Extrema_c>> groups = BarsInView();
    // Index 0 is X and 1 is Y, from axis == Y, as in ends below.
    std::array<std::vector<Feature_s>, 2> covered;
    struct Ends_s {
        std::vector<Feature_s> free, behindFace;
    };
    std::vector<std::array<Ends_s, 2>> ends(groups.size());
    for (const Axis_t axis : {X, Y}) {
        const std::vector<Face_s> faces = FacesAcross(axis);
        for (size_t i = 0; i < groups.size(); ++i) {
            const auto& [bars, own] = groups[i];
            if (!StrandsOf(bars).empty() || RunAskew(bars)) continue;  // each strand is told by itself, a diagonal lies across a corner
            // The two corners differ only along this axis, the low one first; pop_back below
            // counts on that order.
            for (const Feature_s& end : {cornerOf(bars, own, false, false), cornerOf(bars, own, axis == X, axis == Y)}) {
                const auto isNearFace = [&, box = own](double depth) {
                    return std::ranges::any_of(faces, [&](const Face_s& face) {
                        return std::abs(end.point.*axis - face.at) < depth && face.IsBeside(box, axis == X ? Y : X);
                    });
                };
                constexpr double deepest = 100.5;
                // An end 150 from the nearest face beside it is free, one at 40 is left to the
                // cover, and one less than 1 away goes into neither list.
                if (!isNearFace(deepest))
                    ends[i][axis == Y].free.push_back(end);
                else if (!isNearFace(1))  // others begin on it, as what a lap goes on from
                    ends[i][axis == Y].behindFace.push_back(end);
            }
            std::ranges::copy(ends[i][axis == Y].behindFace, std::back_inserter(covered[axis == Y]));
        }
    }
    std::vector<Layers_s> layers;
    // A second pass, because IsOutermost needs the covered ends of all groups.
    for (size_t i = 0; i < groups.size(); ++i)
        for (const Axis_t axis : {X, Y}) {
            const auto& [bars, own] = groups[i];
            auto& [points, behindFace] = ends[i][axis == Y];
            constexpr double oneLayer = 60;  // its thickness is no measure to work by
            const bool isThin = own.max.*axis - own.min.*axis < oneLayer;
            // A layer 20 thick with both ends free keeps only the low one.
            if (points.size() > 1 && isThin) points.pop_back();
            if (points.empty() || !IsFirstToShow(axis)) continue;
            // The end behind a face joins the free one unless it is the lowest or highest covered
            // end. It is itself in covered, so that list is not empty here.
            if (!isThin && !behindFace.empty() && !IsOutermost(behindFace.front(), covered[axis == Y], axis))
                points.push_back(behindFace.front());
            Chain_s chain{.kind = Chain_s::OfOne, .axis = axis, .points = points, .below = true};
            chain.bars = bars;
            Put(chain, own, layers);
        }
    for (const Layers_s& some : layers) Add(some.chain);
    for (const Axis_t axis : {X, Y}) GatherCover(covered[axis == Y], axis);
}

// With covered ends at 30, 500 and 970, the one at 500 is 470 from both extremes and fails, while
// those at 30 and 970 pass. An empty list is not allowed, as minmax needs an element.
bool Gatherer_c::IsOutermost(const Feature_s& end, const std::vector<Feature_s>& covered, Axis_t axis) {
    const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
    const auto [first, last] = std::ranges::minmax(covered, {}, at);
    return std::min(at(end) - at(first), at(last) - at(end)) < 1;
}

bool Gatherer_c::RunAskew(int group) const {
    constexpr double slope = 0.05;
    const auto* record = model().Get<db_rebar_s>(group);
    const auto isAskew = [this](const reinforcement::Bar_s& bar) {
        const Vector_c along =
            geometry::TransformDirection(systemOf(view.system).toLocal, geometry::Normalised(bar.points.back() - bar.points.front()));
        return bar.points.size() == 2 && std::min(std::abs(along.x), std::abs(along.y)) > slope;
    };
    // One bar that is bent or runs along an axis is enough to deny it. In the view's system a bar
    // running 1000 by 40 has a smaller component of about 0.04, below the slope, and is not askew.
    return record && !model::objects::IsMesh(*record) && std::ranges::all_of(model::objects::MakeBars(*record).longitudinal, isAskew);
}

std::vector<Feature_s> Gatherer_c::StrandsOf(int bars) const {
    std::vector<Feature_s> strands = featuresOf(bars, view);
    std::erase_if(strands, [](const Feature_s& f) { return f.word < FIRST_BOLT || f.word >= FIRST_CUT_CORNER; });
    return strands;
}

void Gatherer_c::GatherStrands() {
    for (const auto& [bars, own] : BarsInView()) {
        const std::vector<Feature_s> strands = StrandsOf(bars);
        for (const Axis_t axis : {X, Y}) {
            const Vector_c direction = directionOf(view, axis);
            // Views that are no sections stay out of the contest, and a group without strands
            // skips the search.
            const bool isHere = !strands.empty() && isBestView(view, [&](const drView_s& other) {
                return isSection(other) && shows(other, direction) && LooksAlong(other) ? 0 : unseen;
            });
            if (!isHere) continue;
            Chain_s places{.kind = Chain_s::OfOne, .axis = axis, .below = true};
            std::set<long> told;
            // Strands in one row share a place along the axis and get one point: 49.8 and 50.2
            // both round to 50.
            for (const Feature_s& strand : strands)
                if (told.insert(std::lround(strand.point.*axis)).second) places.points.push_back(strand);
            Add(places);
        }
    }
}

void Gatherer_c::GatherEachGroup(bool areMarked) {
    std::vector<Layers_s> layers;
    for (const auto& [bars, own] : BarsInView()) {
        for (const Axis_t axis : {X, Y})
            if (IsFirstToShow(axis)) {
                Chain_s chain{.kind = Chain_s::OfOne,
                              .axis = axis,
                              .points = {cornerOf(bars, own, false, false), cornerOf(bars, own, axis == X, axis == Y)},
                              .below = true};
                const double below = own.min.*axis - main.min.*axis, above = main.max.*axis - own.max.*axis;
                constexpr double oneLayer = 60;  // its thickness is no measure to work by
                // The end nearer to its face of the main part stays: in one from 0 to 300, a layer
                // from 30 to 42 has 30 below and 258 above, so index 1 goes and 30 is told. At
                // equal distances the high end stays.
                if (own.max.*axis - own.min.*axis < oneLayer) chain.points.erase(chain.points.begin() + (below < above ? 1 : 0));
                chain.bars = bars;
                chain.inside = !settings.CloseRebarDimMarkToFather && chain.points.size() > 1;
                // Only single places of unmarked groups along Y are gathered into layers; the
                // others are added at once, each as its own chain.
                if (axis == Y && chain.points.size() == 1 && !areMarked)
                    Put(chain, own, layers);
                else
                    Add(chain);
            }
    }
    for (const Layers_s& some : layers) Add(some.chain);
}

}  // namespace drawings

// Bases that are set out alike share a view.

#include "plana/making/bases/bases.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/own_grid.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

// Gathers, in the given system, the extents of the bolts, of the parts they join except the
// column, and of the anchors, with 50 to spare around them. The box stays empty when none of these
// has an extent, and addBaseViews passes over such a base.
geometry::Extrema_c boxAround(const Base_s& base, const drCoordinateSystem_s& system) {
    constexpr double around = 50;
    geometry::Extrema_c box;
    for (const int bolts : base.bolts) {
        // A copy of the list, so adding the bolts themselves doesn't change their record.
        std::vector<int> objects = model().Get<db_bolt_s>(bolts)->parts;
        objects.push_back(bolts);
        for (const int object : objects)
            if (geometry::Extrema_c own; object != base.column && extentIn(system, object, own)) box.Add(own);
    }
    for (const Anchors_s& anchors : anchorsOf(base, system)) box.Add(anchors.box);
    if (!box.IsEmpty()) box.Grow(around);
    return box;
}

// Gives a foot only to a column that lies nearly flat in an anchor plan, and not when it is itself
// a plate. The first joined part that is neither the column nor concrete bears it, by its centre.
// With no result footOf goes on to the ends of the column.
std::optional<Feature_s> bearingOf(const Base_s& base, const drView_s& view) {
    constexpr double flat = 0.17;  // 10 degrees
    if (!state().current->Properties().views.IsAnchorPlanDrawing) return {};
    model::Model_i* library = state().modelLibrary;
    const auto liesFlat = [&] {
        // Heights count here, not the axes of the view, so the line is read in a system of its own
        // for as long as this runs.
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> line = library->GetReferenceLine(base.column);
        return line.size() > 1 && std::abs(geometry::Normalised(line.back() - line.front()).z) < flat;
    };
    if (!liesFlat() || library->IsPlate(base.column) || library->IsContourPlate(base.column)) return {};
    for (const int bolts : base.bolts)
        for (const int part : model().Get<db_bolt_s>(bolts)->parts)
            if (const auto at = part == base.column || library->IsConcrete(part) ? std::nullopt : featureAt(part, CENTRE, view))
                return Feature_s{part, CENTRE, *at};
    const std::vector<Feature_s> anchors = boltsOf(base, view);  // without a plate
    return anchors.empty() ? std::nullopt : std::optional(anchors.front());
}

// The point from which sortOf measures: the bearing if there is one, else the end of the column
// nearer to the first bolt, else the centre of a joined part. The object stays 0 when nothing is
// found, which callers have to test. The base must have at least one group of bolts.
Feature_s footOf(const Base_s& base, const drView_s& view) {
    if (const auto bearing = bearingOf(base, view)) return *bearing;
    Feature_s foot;
    double nearest = 1e300;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(base.column);
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(base.bolts.front());
    for (const int word : {WORK_START, WORK_END}) {
        const auto at = featureAt(base.column, word, view);
        if (!at || line.empty() || places.empty()) continue;
        const double distance = geometry::Distance(word == WORK_START ? line.front() : line.back(), places.front().at);
        // Of two ends equally far away the start stays, as it is tried first.
        if (distance >= nearest) continue;
        nearest = distance;
        foot = {base.column, word, *at};
    }
    for (const int part : model().Get<db_bolt_s>(base.bolts.front())->parts)  // a column of plates has no axis
        if (const auto at = featureAt(part, CENTRE, view); at && !foot.object && part != base.column) foot = {part, CENTRE, *at};
    return foot;
}

// Bases whose texts are equal share a view, so whatever should tell two of them apart has to go
// into this text. Without a foot the number of the column stands alone, which no other column
// shares.
std::string sortOf(const Base_s& base, const drView_s& view) {
    const Feature_s foot = footOf(base, view);
    if (!foot.object) return std::to_string(base.column);
    // Text that isn't a number gives 0, and the lower limit keeps the division below possible.
    const double tolerance = std::max(std::atof(option("QZ_ANCHOR_BOLT_PLAN_DRAWING_TOLERANCE").c_str()), 0.1);
    // With a tolerance of 1, both 12.5 and 12.4999 become 13, where plain rounding would make 13
    // and 12 of them.
    const auto rounded = [tolerance](double distance) {  // bolts often stand at half a millimetre: none may fall to either side
        return std::lround(distance / tolerance + 0.37);
    };
    std::vector<std::pair<long, long>> places;
    for (const Feature_s& f : boltsOf(base, view))
        places.emplace_back(rounded(f.point.x - foot.point.x), rounded(f.point.y - foot.point.y));
    // The order in which the bolts come must not make two sorts of one.
    std::ranges::sort(places);
    std::string sort;
    for (const auto& [x, y] : places) sort += std::to_string(x) + ',' + std::to_string(y) + ' ';
    const geometry::Extrema_c box = boxAround(base, view.system);
    for (const Axis_t along : {X, Y}) {  // lines of the grid that its view shows: the bolts are measured from them, else from its axis
        std::set<long> lines;
        for (const GridPlace_s& place : view.grid.value.grid_on ? ownGridPlaces(view.system, along, box) : std::vector<GridPlace_s>())
            if (place.at >= box.min.*along && place.at <= box.max.*along) lines.insert(rounded(place.at - foot.point.*along));
        // No line within the box reads the same as one line right through the foot.
        if (lines.empty()) lines.insert(0);
        // The stroke keeps the lines of both directions apart: "/ 0 / 100 " differs from "/ 0 100
        // / 0 ".
        sort += "/ ";
        for (const long line : lines) sort += std::to_string(line) + ' ';
    }
    for (const int bolts : base.bolts) sort += std::to_string(std::lround(model().Get<db_bolt_s>(bolts)->size * 10)) + ' ';
    for (const Anchors_s& anchors : anchorsOf(base, view.system)) sort += std::to_string(std::lround(anchors.length)) + ' ';
    return sort;
}

// Goes after the sort for views from the side, where heights show too. They count from the top of
// the concrete, else from the lowest one. Edges at 100 and 120 give "0 20 " without concrete, but
// "z100 0 20 " on concrete whose top is at 100: there the level itself tells bases apart.
std::string heightsIn(const Base_s& base) {
    const drCoordinateSystem_s global{{}, {1, 0, 0}, {0, 1, 0}};
    const auto rounded = [](double height) { return std::lround(height + 0.37); };  // half millimetres all alike
    std::set<long> heights;
    const auto add = [&](const geometry::Extrema_c& box) {
        for (const double at : {box.min.z, box.max.z}) heights.insert(rounded(at));
    };
    for (const Anchors_s& anchors : anchorsOf(base, global)) add(anchors.box);
    for (const int bolts : base.bolts)
        for (const int part : model().Get<db_bolt_s>(bolts)->parts)
            if (geometry::Extrema_c own; part != base.column && extentIn(global, part, own)) add(own);
    const auto [concrete, top] = concreteUnder(base);
    // The set is in rising order, so its first height is the lowest.
    const long from = concrete ? rounded(top) : heights.empty() ? 0 : *heights.begin();
    std::string text = concrete ? "z" + std::to_string(from) + ' ' : "";
    for (const long height : heights) text += std::to_string(height - from) + ' ';
    return text;
}

}  // namespace drawings

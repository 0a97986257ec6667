// Views square to the legs of bent parts, and to walls that turn corners askew.

#include "plana/making/views/sections.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_views.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/making/unfolded.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

// Key of the note that addViewOfLeg writes and renewViewsOfLegs reads back.
std::string legKey(int view) { return "leg in view " + std::to_string(view); }  // as it lay when the view was made

}  // namespace

// Finds straight stretches of the contour that lie in the plane of the view, run askew in it and
// carry holes square to them. Ends are returned in the view's system with z set to 0.
std::vector<SlantingLeg_s> slantingLegs(const drCoordinateSystem_s& axes, int part) {
    constexpr double least = 0.02, near = 60;  // the latter: from the line by which it was drawn
    std::vector<SlantingLeg_s> legs;
    if (!hasLegs(part) || state().modelLibrary->IsConcrete(part) || needsFlatPattern(part, axes)) return legs;
    const std::vector<db_corner_s>& corners = model().Get<db_part_s>(part)->contour;
    const geoTransformation_t system = systemOf(axes);
    const std::vector<Holes_s> holes = holesOf({part}, axes);
    // Runs from corner to corner; the last is not joined to the first.
    for (size_t i = 1; i < corners.size(); ++i) {
        const Vector_c a = geometry::TransformPoint(system.toLocal, corners[i - 1].p),
                       b = geometry::TransformPoint(system.toLocal, corners[i].p), along = geometry::Normalised(b - a);
        // The direction has length 1, so 0.02 is about one degree. Legs that leave the plane, or
        // run along x or y, are passed over; a leg at 45 degrees has 0.71 both ways and stays.
        if (std::abs(along.z) > least || std::min(std::abs(along.x), std::abs(along.y)) < least) continue;
        // The hole must lie between the ends and within 60 of the line. For a leg from (0, 0) to
        // (300, 300) and a hole at (160, 140), it lies 212 along a length of 424 and 14 beside it,
        // so it counts.
        const auto isInIt = [&](const Feature_s& hole) {
            const Vector_c way = Vector_c{hole.point.x, hole.point.y, 0} - Vector_c{a.x, a.y, 0};
            return Dot(way, along) > 0 && Dot(way, along) < geometry::Distance(a, b) && std::abs(geometry::Cross(along, way).z) < near;
        };
        // The axis of the holes must be square to the leg and lie in the plane of the view; one
        // hole of the group on the leg is enough.
        const auto isSquareToIt = [&](const Holes_s& group) {
            return std::abs(Dot(group.axis, along)) < least && std::abs(group.axis.z) < least && std::ranges::any_of(group.centres, isInIt);
        };
        if (std::ranges::any_of(holes, isSquareToIt)) legs.push_back({{a.x, a.y, 0}, {b.x, b.y, 0}});
    }
    return legs;
}

// Of a wall: its windows are seen square there, upright, and from outside the corner.
int addViewOfLeg(const drDrawing_s& d, int viewId, const AskewLeg_s& leg) {
    constexpr double beside = 30;
    const drView_s source = *state().current->ViewById(viewId);
    auto [section, mark] = newSection(d, source, "");
    const Vector_c out = -Normalised(leg.inwards);
    // Orders the ends so that the line runs from left to right for someone who stands outside and
    // looks in. With out at (0, -1, 0) it runs towards positive x.
    const bool isForwards = Dot(leg.to - leg.from, {-out.y, out.x, 0}) > 0;
    const Vector_c line[] = {isForwards ? leg.from : leg.to, isForwards ? leg.to : leg.from};
    mark.start = Vector_c{line[0].x, line[0].y, 0} + out * beside;
    mark.end = Vector_c{line[1].x, line[1].y, 0} + out * beside;
    section.box.min = mark.start;
    // The depth goes back over the 30 to the leg and on by the full length of inwards, which is
    // why that is not normalised here.
    section.box.max = mark.start - out * beside + leg.inwards;
    section.scale = source.scale;
    // 0 tells that no section was made, here and in the function below.
    if (!makeSection(section, mark)) return 0;
    // Takes a sixth off at each end once the section has been made from the full line: a mark of
    // 6000 keeps its middle 4000.
    const Vector_c shorter = (mark.end - mark.start) / 6;  // at its corners begin the dimensions of the outline
    mark.start += shorter;
    mark.end -= shorter;
    state().current->store.Update(mark);
    return section.id;
}

int addViewOfLeg(const drDrawing_s& d, int viewId, const SlantingLeg_s& leg, const std::string& label) {
    constexpr double beside = 30, behind = 60;
    const drView_s source = *state().current->ViewById(viewId);
    auto [section, mark] = newSection(d, source, label);
    const Vector_c way = geometry::Normalised(leg.to - leg.from);
    // Picks side and direction together. For a way of (0.8, 0.6) in a top view, out is (0.6, -0.8)
    // and the mark runs from leg.from to leg.to. In other views out is (-0.6, 0.8) and the mark
    // runs backwards.
    const bool isAgainst = (way.x > 0) == (source.view_type != GR_V_UP);  // from above, in a top view from the front: right stays right
    const Vector_c out = Vector_c{-way.y, way.x, 0} * (isAgainst ? 1 : -1);
    mark.start = (isAgainst ? leg.to : leg.from) + out * beside;
    mark.end = (isAgainst ? leg.from : leg.to) + out * beside;
    section.box.min = mark.start;
    // Reaches 60 behind the leg, as far from the line as slantingLegs accepts holes.
    section.box.max = mark.start - out * (beside + behind);
    section.scale = source.scale;
    if (!makeSection(section, mark)) return 0;
    std::ostringstream place;
    // renewViewsOfLegs reads these five values in the same order. The stream keeps six significant
    // digits, so 12345.67 becomes 12345.7, which the tolerance there absorbs.
    place << source.id << ' ' << leg.from.x << ' ' << leg.from.y << ' ' << leg.to.x << ' ' << leg.to.y;
    state().current->store.SetMeta(legKey(section.id), place.str());
    return section.id;
}

void addViewsOfLegs(const drDrawing_s& d, int viewId, std::vector<int>& made) {
    const drView_s source = *state().current->ViewById(viewId);
    for (const SlantingLeg_s& leg : slantingLegs(source.system, mainPartOf(source.part_id))) {
        // A box of a single point: if a section already passes through the middle of the leg, no
        // second one is made.
        geometry::Extrema_c middle;
        middle.Add((leg.from + leg.to) / 2);
        if (const int added = hasSectionThrough(viewId, middle) ? 0 : addViewOfLeg(d, viewId, leg, "")) made.push_back(added);
    }
}

// A section that was cut along a leg shows it no more when that lies elsewhere. The leg gets another one in its place.
std::vector<int> renewViewsOfLegs(const drDrawing_s& d) {
    constexpr double same = 1;
    std::set<int> sources;
    for (const int id : all().GetViews()) {
        const model::store::Value_t noted = state().current->store.Meta(legKey(id));
        const auto* text = std::get_if<std::string>(&noted);
        int sourceId = 0;
        SlantingLeg_s was;
        // Views without a note, or with one that does not hold all five numbers, were not made for
        // a slanting leg and are passed over.
        if (!text || !(std::istringstream(*text) >> sourceId >> was.from.x >> was.from.y >> was.to.x >> was.to.y)) continue;
        const drView_s* source = state().current->ViewById(sourceId);
        const auto isThere = [&was](const SlantingLeg_s& leg) {
            return geometry::Distance(leg.from, was.from) < same && geometry::Distance(leg.to, was.to) < same;
        };
        // A section stays if its source is gone, if it holds work of the user, or if a leg still
        // lies where the note says.
        if (!source || holdsWorkOfTheUser(*state().current->ViewById(id)) ||
            std::ranges::any_of(slantingLegs(source->system, mainPartOf(source->part_id)), isThere))
            continue;
        deleteCutView(id);
        // A set, so a source that lost several sections is gone through once, after all deletions.
        sources.insert(sourceId);
    }
    std::vector<int> made;
    for (const int id : sources) addViewsOfLegs(d, id, made);
    return made;
}

}  // namespace drawings

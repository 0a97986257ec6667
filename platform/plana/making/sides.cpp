/*
 * Turns the flat faces of a part's solid whose names begin with "s" into pairs of end points in a
 * view, and finds from these which sides lie along an axis, where askew ones meet and how a wall
 * divides into legs. facesOf gathers the corners by edge number, and allSidesOf makes features
 * whose words carry that number, so that the leg can be got back from a word by division. The two
 * ends of a side stay next to each other in the lists, the low one first, and the functions that
 * step through them by two or take them by index depend on it.
 */
#include "plana/making/sides.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <string>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/openings.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

constexpr int edges = 4;  // of the outline of a wall

// Edges are counted on from leg to leg, so that dividing by `edges` gives the leg: "s2_3" becomes
// 2 - 1 + 4 * 2 = 9, and 9 / 4 = 2 is the third leg, counted from 0. A name without a leg keeps
// its number, so "s2" is 2 but "s2_1" is 1.
int placeOfSide(const std::string& name) {  // "s2", and "s2_3" in the third leg of a wall that goes round corners
    const int edge = std::atoi(name.c_str() + 1);
    const size_t leg = name.find('_');
    return leg == std::string::npos ? edge : edge - 1 + edges * (std::atoi(name.c_str() + leg + 1) - 1);
}

// Their corners in the view, by the edge of the outline that they run along
std::map<int, std::vector<Vector_c>> facesOf(int part, const drView_s& view) {
    // An entry comes into being together with its first corner, so callers may use front() and
    // minmax on what they find. A part without a solid gives an empty map.
    std::map<int, std::vector<Vector_c>> faces;
    const solids::Solid_t solid = plainSolid(part);
    const geoTransformation_t system = systemOf(view.system);
    for (const solids::Loop_s& loop : solid ? solid->loops : std::vector<solids::Loop_s>())
        if (const solids::Face_s& face = solid->faces[loop.face]; face.name.starts_with('s') && !face.surface)
            for (const int vertex : loop.vertices)
                faces[placeOfSide(face.name)].push_back(geometry::TransformPoint(system.toLocal, solid->vertices[vertex]));
    return faces;
}

}  // namespace

std::vector<Feature_s> allSidesOf(int part, const drView_s& view) {
    std::vector<Feature_s> sides;
    for (const auto& [edge, corners] : facesOf(part, view)) {
        constexpr double thin = 0.05;
        // Within 0.05 in x the lower y decides, or an upright side that is off by a hair would
        // begin at its top: (100.02, 0) still comes before (100, 3000).
        const auto isLower = [](const Vector_c& a, const Vector_c& b) { return a.x < b.x - thin || (a.x < b.x + thin && a.y < b.y); };
        Vector_c low = corners.front(), high = low;
        for (const Vector_c& p : corners) {
            if (isLower(p, low)) low = p;
            if (isLower(high, p)) high = p;
        }
        const Vector_c along = geometry::Normalised(Vector_c{high.x - low.x, high.y - low.y, 0});
        // `along` has length one, so this is the distance from the line in the view. If all
        // corners keep within it, the face is seen edge on.
        const auto isOnLine = [&](const Vector_c& p) { return std::abs(geometry::Cross(along, {p.x - low.x, p.y - low.y, 0}).z) < thin; };
        // Two words for an edge, low end and high end: edge 9 gets 939 and 940. A pair that would
        // reach the words of bolts is dropped whole.
        const int word = FIRST_SIDE + 2 * edge;
        if (!isOfSide(word + 1) || !std::ranges::all_of(corners, isOnLine)) continue;
        sides.push_back({part, word, {low.x, low.y, 0}});
        sides.push_back({part, word + 1, {high.x, high.y, 0}});
    }
    return sides;
}

std::vector<Feature_s> sidesOf(int part, const drView_s& view) {
    constexpr double thin = 0.05;
    const std::vector<Feature_s> all = allSidesOf(part, view);
    std::vector<Feature_s> sides;
    for (size_t i = 0; i + 1 < all.size(); i += 2) {
        const Vector_c way = all[i + 1].point - all[i].point;
        if (std::min(std::abs(way.x), std::abs(way.y)) <= thin) sides.insert(sides.end(), {all[i], all[i + 1]});
    }
    return sides;
}

std::vector<Feature_s> kinksOf(int part, const drView_s& view) {
    constexpr double same = 0.5;
    constexpr size_t most = 24;  // ends of sides: more have walls that follow a curve
    const std::vector<Feature_s> all = allSidesOf(part, view);
    std::vector<Feature_s> ends;
    // Sides count as askew here from 0.5 in both directions, far more than the 0.05 of sidesOf, so
    // a side that is barely out of line gives no kink.
    for (size_t i = 0; i + 1 < all.size(); i += 2) {
        const Vector_c way = all[i + 1].point - all[i].point;
        if (std::min(std::abs(way.x), std::abs(way.y)) > same) ends.insert(ends.end(), {all[i], all[i + 1]});
    }
    geometry::Extrema_c box;
    if (ends.size() > most || !extentIn(view, part, box)) return {};
    // The reference line has to come in the coordinates of the view, as it is compared with the
    // ends of sides there.
    const geometry::SystemScope scope(systemOf(view.system));
    const auto away = [](const Vector_c& a, const Vector_c& b) { return std::hypot(a.x - b.x, a.y - b.y); };
    const Vector_c centre = (box.min + box.max) / 2;
    std::vector<Feature_s> kinks;
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    for (const Vector_c& drawn : line) {
        const auto isBetter = [&](const Feature_s& a, const Feature_s& b) {  // of two faces as far away the outer one
            const double nearer = away(b.point, drawn) - away(a.point, drawn);
            // Distances within 0.5 of each other count as equal, and then the corner farther from
            // the middle of the part wins. With 200 and 200.3 from the drawn point, it is the
            // outer one even if it is the second.
            return nearer > same || (nearer > -same && away(a.point, centre) > away(b.point, centre) + same);
        };
        const auto best = std::ranges::min_element(ends, isBetter);
        constexpr double thickest = 1000;
        if (best == ends.end() || away(best->point, drawn) > thickest) continue;
        // The addresses tell the first and last point of the line, so `drawn` must stay a
        // reference. A line that closes on itself has no ends: its first point is a corner like
        // the others.
        const bool isEnd = (&drawn == &line.front() || &drawn == &line.back()) && away(line.front(), line.back()) > same;
        if (isEnd && away(best->point, drawn) > same) continue;  // beside the middle of a wall that ends there
        const auto isThere = [&](const Feature_s& f) { return away(f.point, best->point) < same; };
        // Two askew sides that meet both bring their common corner, and a closed line may come to
        // it twice.
        if (std::ranges::none_of(kinks, isThere)) kinks.push_back(*best);
    }
    return kinks;
}

std::vector<Leg_s> legsOf(int part, const drView_s& view) {
    geometry::Extrema_c whole;
    if (!extentIn(view, part, whole)) return {};
    // What isn't a concrete polybeam is one leg with the whole extent and no sides, which differs
    // from the empty list for a part that the view doesn't show.
    if (!state().modelLibrary->IsPolybeam(part) || !state().modelLibrary->IsConcrete(part)) return {{whole, {}}};
    std::map<int, Leg_s> legs;
    for (const Feature_s& end : sidesOf(part, view)) {
        // Undoes the numbering of allSidesOf: 939 and 940 both give edge 9, and that gives leg 2.
        // Legs without a side along an axis get no entry.
        Leg_s& leg = legs[(end.word - FIRST_SIDE) / 2 / edges];
        leg.sides.push_back(end);
        // The ends of sides lie at z = 0, so the depth comes from the whole part for now.
        for (const double z : {whole.min.z, whole.max.z}) leg.box.Add(Vector_c{end.point.x, end.point.y, z});
    }
    for (const auto& [edge, corners] : isFromAbove(view) ? std::map<int, std::vector<Vector_c>>() : facesOf(part, view)) {
        const auto leg = legs.find(edge / edges);  // `edges` of each
        const auto depth = std::ranges::minmax(corners, {}, &Vector_c::z);
        if (leg == legs.end()) continue;
        // Set and not added: the box already has the depth of the whole part, and adding could
        // never make it smaller. Seen from above, the loop runs over an empty map and that depth
        // stays.
        leg->second.box.min.z = depth.min.z;
        leg->second.box.max.z = depth.max.z;
    }
    std::vector<Leg_s> list;
    for (const auto& [number, leg] : legs) list.push_back(leg);
    return list;
}

std::vector<geometry::Extrema_c> facingLegsOf(int part, const drView_s& view) {
    constexpr double even = 1;
    if (!state().modelLibrary->IsPolybeam(part) || !state().modelLibrary->IsConcrete(part)) return {};
    struct Faces_s {
        geometry::Extrema_c box;
        int count = 0;  // that the view sees square
    };
    std::map<int, Faces_s> legs;
    for (const auto& [edge, corners] : facesOf(part, view)) {
        Faces_s& leg = legs[edge / edges];
        geometry::Extrema_c face;
        for (const Vector_c& p : corners) face.Add(p);
        leg.box.Add(face);
        // A face whose corners differ by less than 1 in depth is square to the view. Two such
        // faces are asked for below, besides some overlap with the depth of the view; merely
        // touching it isn't enough.
        leg.count += face.max.z - face.min.z < even;
    }
    std::vector<geometry::Extrema_c> facing;
    for (const auto& [number, leg] : legs)
        if (leg.count > 1 && leg.box.max.z > view.box.min.z && leg.box.min.z < view.box.max.z) facing.push_back(leg.box);
    return facing;
}

std::vector<AskewLeg_s> askewLegsOf(int part, const drCoordinateSystem_s& fromAbove) {
    constexpr double least = 0.02, same = 1;
    drView_s view;
    view.system = fromAbove;
    geometry::Extrema_c whole;
    if (!state().modelLibrary->IsPolybeam(part) || !state().modelLibrary->IsConcrete(part) || !extentIn(view, part, whole)) return {};
    std::map<int, std::vector<Feature_s>> sides;
    for (const Feature_s& end : allSidesOf(part, view)) sides[(end.word - FIRST_SIDE) / 2 / edges].push_back(end);
    const std::vector<Cut_s> cuts = openingsOf(part, fromAbove);
    std::vector<AskewLeg_s> legs;
    for (const auto& [number, ends] : sides) {
        // Needs just two faces seen edge on: ends 0 and 1 are then the first face, 2 and 3 the
        // second.
        if (ends.size() != 4) continue;
        const Vector_c a = ends[0].point, along = geometry::Normalised(ends[1].point - a), across{-along.y, along.x, 0};
        // Has a sign: negative if the second face lies to the right of `along`. The later steps
        // count on that.
        const double thickness = Dot(ends[2].point - a, across);
        if (std::min(std::abs(along.x), std::abs(along.y)) < least) continue;
        const auto isInIt = [&](const Cut_s& cut) {
            const Vector_c way = (cut.box.min + cut.box.max) / 2 - a;
            // Dividing by the signed thickness makes depth run from 0 at the first face to 1 at
            // the second, whichever side that is on: -50 / -200 is 0.25.
            const double place = Dot(way, along), depth = Dot(way, across) / thickness;
            return cut.name.starts_with('c') && cut.edgeOn > 1 && place > 0 && place < geometry::Distance(a, ends[1].point) && depth > 0 &&
                   depth < 1;
        };
        if (std::ranges::none_of(cuts, isInIt)) continue;
        // From outside the corner nothing stands before it.
        const double longer = geometry::Distance(ends[2].point, ends[3].point) - geometry::Distance(a, ends[1].point);
        // The longer face is the outer one at a corner. If they differ by no more than 1, it is
        // the one farther from the middle of the part: a negative product says that the middle
        // lies before the first face, so the second is taken.
        const bool isOther = std::abs(longer) > same ? longer > 0 : Dot((whole.min + whole.max) / 2 - a, across) * thickness < 0;
        // across * thickness leads from the first face to the second, hence the other sign when
        // one starts from the second.
        AskewLeg_s leg{ends[isOther ? 2 : 0].point, ends[isOther ? 3 : 1].point, across * (isOther ? -thickness : thickness)};
        leg.from.z = leg.to.z = (whole.min.z + whole.max.z) / 2;
        legs.push_back(leg);
    }
    return legs;
}

}  // namespace drawings

// Where each part of a group stands, by all that the other sources know of it.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/axis.h"
#include "plana/making/end_offset.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

// The line by which a part was placed may lie beside it, or anywhere in it.
Feature_s onBody(const Feature_s& end, const drView_s& view, Axis_t axis) {
    const int word = end.word == WORK_END ? BODY_END : BODY_START;
    const double thinnest = state().modelLibrary->IsConcrete(end.object) ? 1 : 15;  // braces lie beside their gussets
    const auto at = featureAt(end.object, word, view);
    // With a body 10 away from the line, steel keeps its line while concrete moves to the body. A
    // part without such an end keeps its line, too.
    return at && std::abs((*at).*axis - end.point.*axis) > thinnest ? Feature_s{end.object, word, *at} : end;
}

}  // namespace

// Where parts stand along the axis, at their ends nearest to the line: those that lie along it have no place there.
std::vector<Feature_s> placesOf(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up,
                                const WantedPlaces_s& wanted) {
    std::vector<Feature_s> places, grid;
    addGridPoints(grid, view, axis);
    const bool hasLevels = wanted.levels && axis == Y;
    std::set<int> onSlopes;
    // Of a slope only the two ends are told here; what it carries goes into onSlopes, so that the
    // loop over the parts passes it by.
    for (const LadenSlope_s& slope : wanted.slopes&& axis == Y ? slopesIn(view, parts) : std::vector<LadenSlope_s>()) {
        onSlopes.insert(slope.carried.begin(), slope.carried.end());
        for (const int word : {WORK_START, WORK_END})
            if (const auto end = featureAt(slope.part, word, view)) places.push_back({slope.part, word, *end});
    }
    if (wanted.climbingRows && axis == Y) onSlopes.merge(innerOfClimbingRows(view, parts));
    // The tests run from special cases to the general one, and one that yields usable places ends
    // the part, so their order decides what is told. Centres, levels and free tops are added
    // besides and end nothing.
    for (const int part : parts) {
        if (onSlopes.contains(part) || (!wanted.partialParts && !isWhole(view, part))) continue;
        if (wanted.centres) addCentre(places, view, part, axis);
        if (hasLevels) addFaces(places, view, part, grid, up, wanted.formwork && isCastInPlace(part));
        if (hasLevels && wanted.freeTops) addFreeTop(places, view, part, up);
        const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
        // Without both ends of a line there is nothing to compare further down; at most the sides
        // of the cast body are told.
        if (!start || !end) {
            const auto sides = wanted.cutLegs ? sidesOfCast(view, part, axis, up) : std::vector<Feature_s>();
            places.insert(places.end(), sides.begin(), sides.end());
            continue;
        }
        const std::vector<Feature_s> legs = wanted.bentWalls && (wanted.cutLegs || isFromAbove(view))
                                                ? facesOfBentWall(view, part, axis, up, wanted.told)
                                                : std::vector<Feature_s>();
        if (!legs.empty()) {
            places.insert(places.end(), legs.begin(), legs.end());
            continue;
        }
        const bool mayBeRing = wanted.cutArcs && axis == X && isFromSide(view) && !state().modelLibrary->IsConcrete(part);
        if (const auto cut = mayBeRing ? cutOfArc(part, view.system) : std::nullopt) {
            places.push_back({part, ARC_CUT, *cut});
            continue;
        }
        // A beam from 0 to 6000 along the axis has no single place on it, so at most its free ends
        // or those of a stair are told.
        if (std::abs((*start).*axis - (*end).*axis) > 1) {
            if (wanted.freeEnds) std::ranges::copy(freeEndsOf(view, part, parts, wanted.formwork), std::back_inserter(places));
            if (wanted.stairs) std::ranges::copy(endsOfStair(view, part, parts, axis), std::back_inserter(places));
            continue;
        }
        if (const auto sides = wanted.cutLegs ? sidesOfCast(view, part, axis, up) : std::vector<Feature_s>(); !sides.empty()) {
            places.insert(places.end(), sides.begin(), sides.end());
            continue;
        }
        const auto formwork = wanted.formwork ? formworkOf(view, part, axis, up, wanted.precastWalls) : std::vector<Feature_s>();
        // Where formwork along X isn't readable, the part goes on to its faces, and then to its
        // line.
        if (!formwork.empty() && (axis == Y || areReadable(formwork, view, axis))) {  // its height has room
            places.insert(places.end(), formwork.begin(), formwork.end());
            continue;
        }
        const auto faces = wanted.faces ? facesOf(view, part, axis, up, wanted.levels) : std::vector<Feature_s>();
        // The size is asked first, as areAmong must not get an empty list.
        const bool areTold = faces.size() > 1 && areAmong(wanted.told, faces, axis);
        if (!faces.empty() && (areTold || areReadable(faces, view, axis))) {
            places.insert(places.end(), faces.begin(), faces.end());
            continue;
        }
        // The end is taken only if it lies more than 1 nearer to the line; where both are level,
        // the start stands for the part.
        const bool isEnd = Dot(*end - *start, up) > 1;
        Feature_s place{part, isEnd ? WORK_END : WORK_START, isEnd ? *end : *start};
        const int word = isEnd ? PIECE_END : PIECE_START;  // a stair comes from another storey
        // The piece may differ from the line by the offset of that end without moving the place:
        // with an offset of 20, a gap of 15 keeps the line and one of 25 goes to the piece.
        if (const auto shown = featureAt(part, word, view);
            shown && std::abs(Dot(*shown - place.point, up)) > 1 + std::abs(endOffset(part, !isEnd)))
            place = {part, word, *shown};
        else if (hasOffset(part))
            place = onBody(place, view, axis);
        // No line is drawn in the middle of a beam. Steel may be set out by it, where it lies at a level.
        const auto levels = hasLevels ? levelsOf(view, part, up) : std::nullopt;
        const bool isSetOut = !state().modelLibrary->IsConcrete(part) && isAtLine(grid, place.point, axis);
        // With an underside at 2700 and a top at 3000, a place at 2850 becomes the top, while one
        // at 2999.5 stays where it is.
        places.push_back(levels && levels->Enclose(place.point) && !isSetOut ? levels->top : place);
        if (levels && wanted.undersides && isCastInPlace(part)) places.push_back(levels->underside);
    }
    // These come after the loop, since both are handed the places found so far. Overhangs are
    // sought along either axis, though the ends of slopes are told only along Y.
    if (wanted.slopes) addOverhangs(places, grid, view, parts, axis);
    if (wanted.heads && axis == X) addLeaningHeads(places, grid, view, parts);
    return places;
}

}  // namespace drawings

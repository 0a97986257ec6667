// Dimensions of plans beyond those of the grid: where the parts of a group stand. The folder `groups` finds the places, and the lines for
// them.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/chain_distance.h"
#include "plana/making/detail_chains.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/groups/lines.h"
#include "plana/making/groups/places.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_chains.h"
#include "plana/making/plan_detail.h"
#include "plana/making/round_steel_in_plans.h"
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/settings.h"
#include "plana/making/turned_grids.h"
#include "plana/making/wall_chains.h"
#include "plana/resources.h"
#include "plana/state.h"
#include "plana/view_bits.h"

using geometry::Dot;

namespace drawings {

namespace {

std::vector<drObjectGroupRule_s> rulesOf(const drDrawing_s& d) {
    std::vector<drObjectGroupRule_s> rules = all().ParseObjectGroupRules(all().GetStoredText(d.object_dimensioning.rules));
    std::erase_if(rules, [](const auto& rule) { return !(rule.creation & 3); });
    return rules;
}

// In the places; chains of earlier releases have none. Leaning columns count as stairs do.
constexpr char withOpenings = 'f', withFaces = 's', withEnds = 'e', ofStairs = 't', withLevels = 'l', ofFormwork = 'w', ofSlopes = 'r',
               withOwnLines = 'o', ofDetail = 'd', ofBentWalls = 'b', withCorners = 'c', withSteps = 'p', onlyShown = 'v', byOwnGrid = 'g',
               withHeads = 'h', withPads = 'u', withCentres = 'm', byStoreys = 'q', ofFacingLegs = 'n', ofUndersides = 'k', ofCutLegs = 'a',
               ofJoints = 'j', ofPrecastWalls = 'y', ofWallsOnGrid = 'z';  // and the tops of walls in the open

}  // namespace

int groupChains(const drDrawing_s& d) {
    const int wanted = d.kind == KIND_GENERAL ? static_cast<int>(rulesOf(d).size()) : 0, most = d.object_dimensioning.MaxOutsideDimNr;
    return most > 0 ? std::min(wanted, most) : wanted;
}

bool hasGroupChains(const drDrawing_s& d, bool atLevelLines, bool atFarEnds) {
    return groupChains(d) && std::ranges::any_of(rulesOf(d), [&](const drObjectGroupRule_s& rule) {
               return rule.creation & (atLevelLines ? 2 : 1) && (atLevelLines ? rule.y : rule.x) == int(atFarEnds);
           });
}

void dimensionGroups(int viewId, const drDrawing_s& d) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D || found->placement & DR_VIEW_OBLIQUE || !found->curve.empty() || !state().modelLibrary)
        return;
    const drView_s view = *found;
    const drObjectDimensioning_s& settings = d.object_dimensioning;
    const model::store::Value_t stored = state().current->store.Meta(groupsKey(viewId), std::string());
    std::istringstream before(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::string now;
    drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    const int rows = groupChains(d);
    int row = 0;
    const auto onAnchors = isFromAbove(view) ? columnsOnAnchors(view) : std::map<int, Feature_s>();
    const std::vector<LostPoint_s> lost = lostPoints(viewId);
    const TurnedGrids_c turned(view);
    std::set<std::tuple<bool, bool, std::string>> told;  // across or up, on which side, where
    bool isAllTold = true;
    std::vector<drObjectGroupRule_s> rules = rulesOf(d);
    const bool isDetail = isDetailOfModel(view) && (before.str().empty() || before.str().find(ofDetail) != std::string::npos);
    if (isDetail && !rules.empty()) {
        rules.resize(1);
        rules.front().creation = 3;
    }
    for (const drObjectGroupRule_s& rule : rules) {
        ++row;
        int known = 0;
        const std::vector<int> ofGroup =
            partsOfGroup(view, callbacks().GetDrawingFilterText(rule.group, ".SObjGrp", "diaGADrawingObjectGroup", &known));
        pattern.tags[2].kind = rule.tag.empty() ? 0 : 1;
        pattern.tags[2].text = rule.tag;
        for (const Axis_t axis : {X, Y}) {
            if (!(rule.creation & (axis == X ? 1 : 2))) continue;
            const bool other = axis == X ? rule.x == 1 : rule.y == 1;
            const Vector_c up = axis == X ? Vector_c{0, other ? 1.0 : -1.0, 0} : Vector_c{other ? 1.0 : -1.0, 0, 0};
            std::string sets, last;
            const bool wasThere = bool(before >> sets >> last);
            const auto has = [&](char sort) { return !wasThere || last.find(sort) != std::string::npos; };
            const bool hasOwnLines = has(withOwnLines) && isFromAbove(view) && !isDetail;
            std::vector<int> parts = ofGroup;
            if (has(byOwnGrid)) std::erase_if(parts, [&turned](int part) { return turned.Hold(part); });
            std::vector<Feature_s> grid, points;
            addGridPoints(grid, view, axis);
            std::vector<ChainLine_s> lines;
            if (isDetail) {
                for (const std::vector<Feature_s>& chain : detailChains(view, axis, up, !grid.empty())) {
                    lines.emplace_back();
                    std::ranges::copy(chain, std::back_inserter(lines.back().points));
                    std::ranges::copy(chain, std::back_inserter(points));
                }
                std::erase_if(lines, [](const ChainLine_s& line) { return line.points.empty(); });
            } else {
                const WantedPlaces_s wanted{settings.DimPartialParts != 0,
                                            has(withFaces),
                                            wasThere ? last : "",
                                            has(withEnds),
                                            has(ofStairs),
                                            has(withLevels),
                                            has(ofFormwork),
                                            has(ofSlopes),
                                            has(ofBentWalls),
                                            has(withHeads),
                                            has(withCentres),
                                            has(ofUndersides),
                                            has(ofCutLegs),
                                            has(ofPrecastWalls),
                                            has(ofWallsOnGrid)};
                points = placesOf(view, parts, axis, up, wanted);
                if (wanted.stairs) std::ranges::copy(feetOfLeaning(view, onAnchors, parts, axis), std::back_inserter(points));
                if (wanted.levels && axis == Y) std::ranges::copy(feetOfColumns(view, parts, up), std::back_inserter(points));
                if (has(withOpenings))
                    std::ranges::copy(edgesOfSlabs(view, parts, axis, up, !hasOwnLines, has(ofFacingLegs)), std::back_inserter(points));
                if (has(withCorners)) {
                    std::vector<Feature_s> all = cornersOfFormwork(view, parts, axis, up, has(withPads));
                    all.insert(all.end(), points.begin(), points.end());
                    std::vector<Feature_s> withGrid = all;
                    withGrid.insert(withGrid.end(), grid.begin(), grid.end());
                    if (!isCrowded(withGrid, view, axis)) points = all;
                }
                if (has(onlyShown)) leaveOutUnseen(points, view);
                const std::vector<ChainLine_s> flights = has(withSteps) ? takeSteps(points, axis) : std::vector<ChainLine_s>();
                auto walls = hasOwnLines ? wallChains(view, parts, axis, up) : std::vector<WallChain_s>();
                if (!has(ofBentWalls))
                    std::erase_if(walls, [](const WallChain_s& w) { return state().modelLibrary->IsPolybeam(w.points.front().object); });
                if (has(ofWallsOnGrid))
                    for (WallChain_s& wall : walls) setOutFromGrid(wall.points, grid, axis);
                lines = hasOwnLines ? ownLinesOf(points, walls, view, settings, up, row > rows)
                                    : linesOf(points, view, settings, up, row > rows);
                if (view.view_type == GR_V_MODEL && isFromSide(view) && has(byStoreys))
                    lines = axis == X ? withStoreysApart(lines, view) : withHeightsApart(lines, view);
                auto formwork = has(ofUndersides) ? edgesOfDropPanels(view, parts, axis, up) : std::vector<Feature_s>();
                if (has(ofJoints)) std::ranges::copy(placesOfJoints(view, parts, axis, up), std::back_inserter(formwork));
                std::ranges::copy(linesOf(formwork, view, settings, up, row > rows), std::back_inserter(lines));
                std::ranges::copy(formwork, std::back_inserter(points));
                for (const WallChain_s& wall : walls) std::ranges::copy(wall.points, std::back_inserter(points));
                for (const ChainLine_s& flight : flights) {
                    lines.push_back(flight);
                    std::ranges::copy(flight.points, std::back_inserter(points));
                }
            }
            const bool isAnyInside = std::ranges::any_of(lines, [](const ChainLine_s& line) { return line.inside && !line.isOfWall; });
            std::string places;
            for (const Feature_s& f : inOrder(points, axis)) places += std::to_string(std::lround(f.point.*axis)) + ',';
            if (isAnyInside)  // their points on the grid don't follow it
                for (const Feature_s& f : grid) places += std::to_string(std::lround(f.point.*axis)) + ';';
            if (places.empty()) places = "-";
            for (const char sort :
                 {withOpenings, withFaces,    withEnds,     ofStairs,  withLevels, ofFormwork,     ofSlopes,     withOwnLines,
                  ofBentWalls,  withCorners,  withSteps,    onlyShown, byOwnGrid,  withHeads,      withPads,     withCentres,
                  byStoreys,    ofFacingLegs, ofUndersides, ofCutLegs, ofJoints,   ofPrecastWalls, ofWallsOnGrid})
                if (has(sort)) places += sort;
            if (isDetail) places += ofDetail;
            std::vector<int> old = numbersOf(sets);
            std::erase_if(old, [](int set) { return !state().current->store.Find(set); });
            const bool hadChains = wasThere && sets != "0";  // else the grid told all, or an earlier rule
            const bool isToldAgain = !told.emplace(axis == X, other, places).second;
            const std::string standing = withoutLost(last, lost, axis);
            const bool isOutside = isAnyInside || standsBeyond(old, view, up, row * step);
            const bool isAsItWas = last == places && standing == last && isOutside;
            if (hadChains && (isAsItWas || old.empty())) {  // the latter: unwanted
                now += sets + ' ' + last + ' ';
                continue;
            }
            if (std::ranges::any_of(old, isSetKept)) {
                std::vector<Feature_s> present = points;
                if (hasGridMoved(last)) addGridPoints(present, view, axis, last);
                addNewPlaces(old, inOrder(present, axis), standing, axis);
                now += sets + ' ' + places + ' ';
                continue;
            }
            if (isToldAgain && !hadChains) {
                now += "0 " + places + ' ';
                continue;
            }
            const auto isOnGrid = [&](const Feature_s& f) {
                return std::ranges::any_of(grid, [&](const Feature_s& g) { return std::abs(g.point.*axis - f.point.*axis) < 1; });
            };
            std::erase_if(lines, [&](const ChainLine_s& line) {  // those of the grid tell it
                return settings.GridLineDims && !line.isOfWall && std::ranges::all_of(line.points, isOnGrid);
            });
            const auto farthest = [&up](const ChainLine_s& line) {
                return Dot(std::ranges::max(line.points, {}, [&](auto& f) { return Dot(f.point, up); }).point, up);
            };
            for (ChainLine_s& line : lines) {
                const double level = farthest(line);
                const std::vector<Feature_s> own = line.points;
                for (Feature_s f : line.isOfWall ? std::vector<Feature_s>() : grid) {
                    if (f.point.*axis < line.from || f.point.*axis > line.to) continue;
                    if (axis == Y && isInToldFloor(f, view, own, up)) continue;
                    if (line.inside) f.point = f.point + up * (level - Dot(f.point, up));
                    line.grid.push_back(f);
                }
                line.points.insert(line.points.end(), line.grid.begin(), line.grid.end());
                line.points = inOrder(line.points, axis);
            }
            const ToldLines_s readable = withRoomForFigures(lines, view, axis, old);
            lines = readable.lines;
            isAllTold &= readable.isAll;
            if (isOutside && (hasGridMoved(last) || last == places) &&
                std::ranges::equal(old, lines, [&](int set, const ChainLine_s& line) { return tells(set, line.points, axis); })) {
                now += sets + ' ' + places + ' ';  // its lines took them along
                continue;
            }
            const bool hasChanged = wasThere && last != places;
            const std::vector<drDimension_s> former = dimensionsOf(old);
            for (const int set : old) all().DeleteObjectById(set);
            std::string made;
            const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
            double level = row * step;  // chains of plans make room for each other, as long as those of the grid come after them
            const auto outside = double(std::ranges::count(lines, false, &ChainLine_s::inside));
            const double next = isDetail ? step : step / std::max(4.0, outside + 1);
            std::optional<InnerRoom_c> room;
            if (std::ranges::any_of(lines, &ChainLine_s::inside)) room.emplace(view, wallsAmong(parts));
            for (const ChainLine_s& line : lines) {
                drDimension_s like = pattern;
                if (line.isOfSteps || haveNoRoomAlone(placesAlong(line.points, axis), view.scale)) {
                    like.combine = withSum;
                    like.min_combine = line.isOfSteps ? 2 : fewestEqual;
                }
                const int set = line.inside ? insideSet(view, line, up, step, like, *room)
                                            : tiedSet(view.world, line.points, up, level + (border - farthest(line)) / view.scale, like);
                if (set && !line.inside) level += next;
                if (set && room) room->Add(set, line.inside);
                if (set && line.inside && line.isOfWall) state().current->store.SetAttribute(set, besideWall, 1.0);
                if (set && hasChanged) signChanges(set, former, last.substr(hasGridMoved(last)), axis);
                if (set) made += (made.empty() ? "" : ",") + std::to_string(set);
            }
            now += (made.empty() ? "0" : made) + ' ' + places + ' ';
        }
    }
    state().current->store.SetMeta(groupsKey(viewId), now);
    if (before.str().empty()) state().current->store.SetAttribute(viewId, leavesOutDimensions, int32_t(!isAllTold));
    if (rows && !isDetail) {
        dimensionRoundWalls(view, d, before.str().empty());
        dimensionRoundSteel(view, d, before.str().empty());
        dimensionAskewWalls(view, patternOf(d.dimensions), step, before.str().empty());
    }
    if (!view.part_id) state().current->store.SetMeta(keyOf(Note_e::LostPoints, viewId), std::nullopt);
}

void dimensionGroupsAnew(int viewId, const drDrawing_s& d) {
    changeGroups(viewId, [](std::string& sets, std::string&) {
        for (const int set : numbersOf(sets))
            if (state().current->store.Find(set)) all().DeleteObjectById(set);
    });
    forgetGroups(viewId);
    dimensionGroups(viewId, d);
    keepChainsApart(viewId);
    noteDimensioned({viewId});
}

}  // namespace drawings

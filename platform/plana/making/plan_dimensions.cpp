// Dimensions of plans beyond those of the grid: where the parts of a group stand, and the bolts of a column's base.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "fundora/text_order.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/cut_off.h"
#include "plana/making/all_bases.h"
#include "plana/making/askew_walls.h"
#include "plana/making/chain_distance.h"
#include "plana/making/cut_views.h"
#include "plana/making/detail_chains.h"
#include "plana/making/end_offset.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/family.h"
#include "plana/making/hand_places.h"
#include "plana/making/levels.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/openings.h"
#include "plana/making/own_chains.h"
#include "plana/making/own_grid.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/making/plan_room.h"
#include "plana/making/round_steel_in_plans.h"
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/making/turned_grids.h"
#include "plana/making/wall_chains.h"
#include "plana/mark_words.h"
#include "plana/resources.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;
constexpr Axis_t X = &Vector_c::x, Y = &Vector_c::y;

std::vector<drObjectGroupRule_s> rulesOf(const drDrawing_s& d) {
    std::vector<drObjectGroupRule_s> rules = all().ParseObjectGroupRules(all().GetStoredText(d.object_dimensioning.rules));
    std::erase_if(rules, [](const auto& rule) { return !(rule.creation & 3); });
    return rules;
}

std::vector<Feature_s> inOrder(std::vector<Feature_s> points, Axis_t axis) {  // of points in one line the one that is tied to something
    constexpr double same = 0.5;
    std::ranges::stable_partition(points, [](const Feature_s& f) { return f.object != 0; });
    std::map<double, Feature_s> kept;
    for (const Feature_s& f : points) {
        const double at = f.point.*axis;
        if (const auto next = kept.lower_bound(at - same); next == kept.end() || next->first > at + same) kept.emplace(at, f);
    }
    std::vector<Feature_s> ordered;
    for (const auto& [at, f] : kept) ordered.push_back(f);
    return ordered;
}

bool isWhole(const drView_s& view, int part) {  // not cut off by the border of the view
    geometry::Extrema_c own;
    if (!extentIn(view, part, own)) return false;
    return std::ranges::all_of(
        std::array{X, Y}, [&](Axis_t axis) { return own.min.*axis > view.box.min.*axis - 1 && own.max.*axis < view.box.max.*axis + 1; });
}

std::string lineNote(int plane) { return '#' + std::to_string(plane) + ','; }

// `otherThan`: notes of lines that are not wanted
void addGridPoints(std::vector<Feature_s>& points, const drView_s& view, Axis_t axis, const std::string& otherThan = "") {
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (all().ReadRecord(id, line) && std::abs(line.points[0].*axis - line.points[1].*axis) < 1 &&
            otherThan.find(lineNote(line.model)) == std::string::npos)
            points.push_back({0, 0, line.points[0]});
    }
}

// A wall that ends at a joint beside a line of the grid is set out from that, like all else in the plan.
void setOutFromGrid(std::vector<Feature_s>& wall, const std::vector<Feature_s>& grid, Axis_t axis) {
    constexpr double joint = 30, same = 0.5;
    if (wall.empty()) return;
    const auto [first, last] = std::ranges::minmax_element(wall, {}, [axis](const Feature_s& f) { return f.point.*axis; });
    for (const auto end : {first, last})
        for (const Feature_s& line : grid) {
            Vector_c on = end->point;
            on.*axis = line.point.*axis;
            const double away = geometry::Distance(on, end->point);
            if (away < joint && away > same) *end = {0, 0, on};
        }
}

bool isFitting(int part) {  // it comes to its place with what it is welded to, or with what it connects
    model::Model_i* library = state().modelLibrary;
    const int main = library->GetMainPart(library->GetAssemblyOf(part));
    const bool isOfConnection = library->GetFather(part) != part && (library->IsPlate(part) || library->IsContourPlate(part));
    return (main && main != part) || isOfConnection;
}

// Of a window, welded to the post that stands in it: elevations tell its sill and its lintel. A frame of several posts is one piece.
bool isRailOnPost(int part) {
    constexpr double shortest = 1000, storey = 1500;
    model::Model_i* library = state().modelLibrary;
    const int assembly = library->GetAssemblyOf(part), post = library->GetMainPart(assembly);
    if (!post || post == part || !library->IsColumn(post)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isLong = [&](int id, bool isUpright, double least) {
        const std::vector<Vector_c> line = library->GetReferenceLine(id);
        const Vector_c way = line.size() == 2 ? line.back() - line.front() : Vector_c();
        const double run = std::hypot(way.x, way.y), rise = std::abs(way.z);
        return isUpright ? rise > least && run < 1 : run > least && rise < 1;
    };
    return isLong(part, false, shortest) && isLong(post, true, storey) &&
           std::ranges::none_of(objectsOf(KIND_ASSEMBLY, assembly),
                                [&](int id) { return id != post && model().Get<db_part_s>(id) && isLong(id, true, shortest); });
}

// Those of the group by which the building is set out. Fittings are measured where the group has nothing else.
std::vector<int> partsOfGroup(const drView_s& view, const std::string& rules) {
    std::vector<int> parts;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id);
            part && part->kind == GR_K_PART && !part->neighbour && !part->hidden && callbacks().PassesFilter(rules, part->model))
            parts.push_back(part->model);
    const bool isOfAnchors = state().current->Properties().views.IsAnchorPlanDrawing;
    const auto anchored = isOfAnchors ? columnsOnAnchors(view) : std::map<int, Feature_s>();  // each post of a welded frame
    const bool isElevation = !isFromAbove(view);
    const auto isFitted = [&](int part) { return !anchored.contains(part) && isFitting(part) && !(isElevation && isRailOnPost(part)); };
    if (!std::ranges::all_of(parts, isFitted)) std::erase_if(parts, isFitted);
    return parts;
}

bool isFooting(int id) { return isAnyFooting(familyOf(id)) && state().modelLibrary->IsConcrete(id); }

bool isCastInPlace(int id) {
    constexpr int castInPlace = 1;
    const auto* part = model().Get<db_part_s>(id);
    return part && part->castUnitType == castInPlace && state().modelLibrary->IsConcrete(id);
}

// Walls, footings, and what is cast in place, are set out by their formwork.
std::vector<Feature_s> facesOf(const drView_s& view, int id, Axis_t axis, const Vector_c& up, bool areAllFootings) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || !isFromAbove(view) || !state().modelLibrary->IsConcrete(id) || familyOf(*part) == Family_e::Column) return {};
    if (familyOf(*part) != Family_e::Wall && !isCastInPlace(id) && !(areAllFootings && isFooting(id))) return {};
    std::vector<Feature_s> faces;
    const std::vector<Feature_s> sides = sidesOf(id, view);
    for (size_t i = 0; i + 1 < sides.size(); i += 2)
        if (std::abs(sides[i].point.*axis - sides[i + 1].point.*axis) < 1)
            faces.push_back(sides[i + (Dot(sides[i + 1].point - sides[i].point, up) > 1)]);
    return faces;
}

bool areReadable(const std::vector<Feature_s>& places, const drView_s& view, Axis_t axis) {
    const double readable = view.scale;  // else the figures from a grid line in a wall would cover each other
    const std::vector<GridPlace_s> grid = ownGridPlaces(view.system, axis, view.box);
    return std::ranges::none_of(places, [&](const Feature_s& place) {
        return std::ranges::any_of(grid, [&](const GridPlace_s& line) {
            const double distance = std::abs(place.point.*axis - line.at);
            return distance > 0.5 && distance < readable - 0.5;
        });
    });
}

bool hasOffset(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part && (part->place.planeOffset != 0 || part->place.depthOffset != 0 || part->place.d1 != std::array<double, 3>());
}

bool standsOn(const geometry::Extrema_c& upper, const geometry::Extrema_c& lower) {  // as a wall on that of the storey below
    constexpr double joint = 50;
    return lower.max.z < upper.min.z + joint;
}

// Where a wall that lies along the axis ends, unless it ends at another one, whose faces tell it; and a strip footing, unless at another
// one.
std::vector<Feature_s> freeEndsOf(const drView_s& view, int id, const std::vector<int>& parts, Axis_t axis, bool formwork) {
    const auto isOf = [](Family_e family, int part) { return familyOf(part) == family && state().modelLibrary->IsConcrete(part); };
    std::vector<Feature_s> ends;
    const bool isOnGround = formwork && isOf(Family_e::StripFooting, id);
    if (!isFromAbove(view) || !(isOf(Family_e::Wall, id) || isOnGround)) return ends;
    const auto mayEndAt = [&](int other) {
        return isOnGround ? isFooting(other) : isOf(Family_e::Wall, other) || isOf(Family_e::Column, other);
    };
    geometry::Extrema_c own;
    extentIn(view, id, own);
    for (const bool isStart : {true, false}) {
        int word = isStart ? PIECE_START : PIECE_END;
        auto end = featureAt(id, word, view);
        if (!end && formwork && !hasOffset(id)) {  // a plan of the slab on it shows its top alone
            word = isStart ? WORK_START : WORK_END;
            end = featureAt(id, word, view);
        }
        const bool meetsOther = end && std::ranges::any_of(parts, [&](int other) {
                                    geometry::Extrema_c box;
                                    if (other == id || !mayEndAt(other) || !extentIn(view, other, box)) return false;
                                    if (!isOnGround && standsOn(own, box)) return false;
                                    box.Grow(1);
                                    return end->x > box.min.x && end->x < box.max.x && end->y > box.min.y && end->y < box.max.y;
                                });
        if (end && !meetsOther && areReadable({{id, word, *end}}, view, axis)) ends.push_back({id, word, *end});
    }
    return ends;
}

// Where a stair that climbs along the axis begins and ends on the storey. Braces and rafters come to their place with what they join.
std::vector<Feature_s> endsOfStair(const drView_s& view, int id, const std::vector<int>& parts, Axis_t axis) {
    constexpr double steep = 0.36, tooSteep = 2, nearColumn = 600, touching = 50;  // 20 to 63 degrees
    const Axis_t across = axis == X ? Y : X;
    const geometry::SystemScope scope(systemOf(view.system));
    const auto lineOf = [](int part) { return state().modelLibrary->GetReferenceLine(part); };
    const auto slopeOf = [](const std::vector<Vector_c>& line) {
        const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
        return std::abs(way.z) / std::max(std::hypot(way.x, way.y), 1.0);
    };
    const std::vector<Vector_c> line = lineOf(id);
    if (!isFromAbove(view) || line.size() != 2 || slopeOf(line) < steep || slopeOf(line) > tooSteep) return {};
    const auto isJoined = [&](const Vector_c& end) {
        return std::ranges::any_of(parts, [&](int other) {
            const std::vector<Vector_c> its = other == id ? std::vector<Vector_c>() : lineOf(other);
            if (its.size() < 2) return false;
            const auto isNear = [&](const Vector_c& p, double by) { return std::hypot(p.x - end.x, p.y - end.y) < by; };
            if (slopeOf(its) > tooSteep) return isNear(its.front(), nearColumn);
            if (slopeOf(its) > steep) return isNear(its.front(), touching) || isNear(its.back(), touching);
            const auto [low, high] = std::minmax(its.front().*axis, its.back().*axis);
            const bool isAlong =
                std::abs(its.front().*across - end.*across) < touching && std::abs(its.back().*across - end.*across) < touching;
            return isAlong && end.*axis > low - touching && end.*axis < high + touching;
        });
    };
    std::vector<Feature_s> ends;
    for (const bool isStart : {true, false}) {
        const Vector_c& end = isStart ? line.front() : line.back();
        const bool isHere = end.z > view.box.min.z - 1 && end.z < view.box.max.z + 1;
        if (isHere && !isJoined(end)) ends.push_back({id, isStart ? WORK_START : WORK_END, {end.x, end.y, 0}});
    }
    return areReadable(ends, view, axis) ? ends : std::vector<Feature_s>();
}

// Where columns stand that lean along the axis, or out of the view. Others have one place there.
std::vector<Feature_s> feetOfLeaning(const drView_s& view, const std::map<int, Feature_s>& onAnchors, const std::vector<int>& parts,
                                     Axis_t axis) {
    std::vector<Feature_s> feet;
    const geometry::SystemScope scope(systemOf(view.system));
    for (const auto& [column, foot] : onAnchors) {
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(column);
        const bool leans = line.size() > 1 && std::abs(line.front().*axis - line.back().*axis) > 1;
        if (foot.object && (leans || !isWhole(view, column)) && std::ranges::count(parts, column)) feet.push_back(foot);
    }
    return feet;
}

// The underside of its base plate
Feature_s footOf(int id, const drView_s& view, bool isOnRight) {
    Feature_s foot;
    const auto take = [&](int part) {
        geometry::Extrema_c box;
        if (!all().GetDrawingObjectOf(part, view.world) || !extentIn(view, part, box) || (foot.object && box.min.y > foot.point.y - 0.5))
            return;
        foot = {part, isOnRight ? 2 : 1, {isOnRight ? box.max.x : box.min.x, box.min.y, 0}};
    };
    take(id);
    const int assembly = state().modelLibrary->GetAssemblyOf(id);
    if (!assembly || state().modelLibrary->GetMainPart(assembly) != id) return foot;
    for (const int part : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly))
        if (state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part)) take(part);
    return foot;
}

// Elevations tell where columns stand that don't on a level of the grid. They stand beside it by their plate and its grout, too.
std::vector<Feature_s> feetOfColumns(const drView_s& view, const std::vector<int>& parts, const Vector_c& up) {
    constexpr double grout = 60, storey = 1500;
    std::vector<Feature_s> feet;
    const std::vector<GridPlace_s> levels = isFromAbove(view) ? std::vector<GridPlace_s>() : ownGridPlaces(view.system, Y, view.box);
    if (levels.empty() || !std::ranges::all_of(levels, &GridPlace_s::isLevel)) return feet;
    for (const int id : parts) {
        const auto* part = model().Get<db_part_s>(id);
        const bool isColumn = part && familyOf(*part) != Family_e::PadFooting && state().modelLibrary->IsColumn(id);
        const Feature_s foot = isColumn ? footOf(id, view, up.x > 0) : Feature_s();
        const auto isNear = [&foot](const GridPlace_s& level) { return std::abs(level.at - foot.point.y) < grout; };
        const bool isShown = foot.point.y > view.box.min.y - 1 && foot.point.y < view.box.max.y + 1;
        if (foot.object && isShown && std::abs(foot.point.y - levels.front().at) < storey && std::ranges::none_of(levels, isNear))
            feet.push_back(foot);
    }
    return feet;
}

// The line by which a part was placed may lie beside it, or anywhere in it.
Feature_s onBody(const Feature_s& end, const drView_s& view, Axis_t axis) {
    const int word = end.word == WORK_END ? BODY_END : BODY_START;
    const double thinnest = state().modelLibrary->IsConcrete(end.object) ? 1 : 15;  // braces lie beside their gussets
    const auto at = featureAt(end.object, word, view);
    return at && std::abs((*at).*axis - end.point.*axis) > thinnest ? Feature_s{end.object, word, *at} : end;
}

bool isFromSide(const drView_s& view) { return geometry::Normalised(view.system.yPoint - view.system.origin).z > 0.99; }

struct Levels_s {  // of a part in a view from the side, at its end nearest to the line
    Feature_s underside, top;

    bool Enclose(const Vector_c& p) const { return p.y > underside.point.y + 1 && p.y < top.point.y - 1; }
};

std::optional<Levels_s> levelsOf(const drView_s& view, int part, const Vector_c& up) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    geometry::Extrema_c box;
    if (!isFromSide(view) || !extentIn(view, part, box)) return {};
    const bool isRight = up.x > 0;
    const double x = isRight ? box.max.x : box.min.x;
    return Levels_s{{part, isRight ? lowerRight : lowerLeft, {x, box.min.y, 0}},
                    {part, isRight ? upperRight : upperLeft, {x, box.max.y, 0}}};
}

bool isLevelSlab(const drView_s& view, int part) {
    if (!state().modelLibrary->IsConcrete(part) || !state().modelLibrary->IsContourPlate(part)) return false;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
    return std::ranges::all_of(corners, [&](const db_corner_s& corner) { return std::abs(corner.p.y - corners[0].p.y) < 1; });
}

bool isAtLine(const std::vector<Feature_s>& grid, const Vector_c& p, Axis_t axis) {
    return std::ranges::any_of(grid, [&](const Feature_s& line) { return std::abs(line.point.*axis - p.*axis) < 1; });
}

// The top of floors, and their underside where a level of the grid lies in them; of footings and `formwork` both.
void addFaces(std::vector<Feature_s>& places, const drView_s& view, int part, const std::vector<Feature_s>& grid, const Vector_c& up,
              bool formwork) {
    const auto levels = isLevelSlab(view, part) || isFooting(part) ? levelsOf(view, part, up) : std::nullopt;
    if (!levels) return;
    places.push_back(levels->top);
    const auto isInIt = [&](const Feature_s& line) { return levels->Enclose(line.point); };
    if (isFooting(part) || formwork || std::ranges::any_of(grid, isInIt)) places.push_back(levels->underside);
}

// A plinth or parapet ends in the open: no floor, nor the next wall, tells how high.
bool endsInTheOpen(int wallPart) {
    constexpr double joint = 100;
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c above;
    if (!extentIn({{}, {1, 0, 0}, {0, 1, 0}}, wallPart, above)) return false;
    above.min.z = above.max.z + 1;
    above.max.z += joint;
    return std::ranges::none_of(state().modelLibrary->ObjectsInBox(above),
                                [&](int id) { return id != wallPart && state().modelLibrary->IsConcrete(id); });
}

void addFreeTop(std::vector<Feature_s>& places, const drView_s& view, int part, const Vector_c& up) {
    const auto* record = model().Get<db_part_s>(part);
    const bool isWall = record && familyOf(*record) == Family_e::Wall && state().modelLibrary->IsConcrete(part);
    if (const auto levels = isWall ? levelsOf(view, part, up) : std::nullopt; levels && endsInTheOpen(part)) places.push_back(levels->top);
}

// Of a wall that a section meets: how thick it is, or how high; of a strip footing how wide.
std::vector<Feature_s> formworkOf(const drView_s& view, int id, Axis_t axis, const Vector_c& up, bool areAllWalls) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    const auto* part = model().Get<db_part_s>(id);
    geometry::Extrema_c box;
    const bool isWanted = part && (familyOf(*part) == Family_e::Wall || (familyOf(*part) == Family_e::StripFooting && axis == X));
    const bool isPrecast =
        isWanted && areAllWalls && axis == X && familyOf(*part) == Family_e::Wall && state().modelLibrary->IsConcrete(id);
    if (!isWanted || !(isPrecast || isCastInPlace(id)) || !isFromSide(view) || !extentIn(view, id, box)) return {};
    if (axis == Y) {
        const auto levels = levelsOf(view, id, up);
        return {levels->underside, levels->top};
    }
    const bool isAbove = up.y > 0;
    const double y = isAbove ? box.max.y : box.min.y;
    return {{id, isAbove ? upperLeft : lowerLeft, {box.min.x, y, 0}}, {id, isAbove ? upperRight : lowerRight, {box.max.x, y, 0}}};
}

// A chain that tells both faces of a floor passes over the level that lies in it.
bool isInToldFloor(const Feature_s& level, const drView_s& view, const std::vector<Feature_s>& points, const Vector_c& up) {
    return std::ranges::any_of(points, [&](const Feature_s& f) {
        const auto levels = isLevelSlab(view, f.object) ? levelsOf(view, f.object, up) : std::nullopt;
        return levels && levels->underside.word == f.word && levels->Enclose(level.point);
    });
}

bool hasGridMoved(const std::string& places) { return places.starts_with('?'); }  // since they were written

bool isAmong(const std::string& places, const Feature_s& f, Axis_t axis) {
    return (',' + places.substr(hasGridMoved(places))).find(',' + std::to_string(std::lround(f.point.*axis)) + ',') != std::string::npos;
}

// That the lines of other walls tell them, too, doesn't count: then the wall itself was told by its middle.
bool areAmong(const std::string& places, const std::vector<Feature_s>& faces, Axis_t axis) {
    if (!std::ranges::all_of(faces, [&](const Feature_s& face) { return isAmong(places, face, axis); })) return false;
    const auto [low, high] = std::ranges::minmax(faces, {}, [axis](const Feature_s& face) { return face.point.*axis; });
    return faces.size() != 2 || !isAmong(places, {0, 0, (low.point + high.point) / 2}, axis);
}

struct Wanted_s {  // in a chain; those of earlier releases have not all of it
    bool partialParts = false;
    bool faces = false;
    std::string told;  // places: who has told both faces of a wall goes on with it at a smaller scale, too
    bool freeEnds = false, stairs = false;
    bool levels = false;    // of floors and of the tops of beams; and precast footings by their faces
    bool formwork = false;  // of walls and floors in sections; and where strip footings end
    bool slopes = false;    // by their ends, not by what lies on them; and what overhangs
    bool bentWalls = false;
    bool heads = false;         // of columns that lean outwards
    bool centres = false;       // of round walls
    bool undersides = false;    // of beams that are cast in place
    bool cutLegs = false;       // of walls that go round corners in sections; and channels by their faces
    bool precastWalls = false;  // in sections by their faces, too
    bool freeTops = false;      // of walls
};

// Rafters, chords and stringers, with the purlins or steps that the view shows from their end. These lie along the slope, and a level line
// has no room for the height of each.
struct Slope_s {
    int part = 0;
    std::set<int> carried;
};
std::vector<Slope_s> slopesIn(const drView_s& view, const std::vector<int>& parts) {
    constexpr size_t fewest = 3;
    constexpr double level = 1, steepest = 1.75, cleat = 150;
    struct Line_s {
        int part;
        Vector_c a, b;
        geometry::Extrema_c box;
    };
    std::vector<Line_s> seenFromEnd, leaning;
    for (const int id : isFromSide(view) ? parts : std::vector<int>()) {
        const auto start = featureAt(id, WORK_START, view), end = featureAt(id, WORK_END, view);
        geometry::Extrema_c box;
        if (!start || !end || !extentIn(view, id, box)) continue;
        const Vector_c way = *end - *start;
        const double run = std::abs(way.x), rise = std::abs(way.y);
        if (std::max(run, rise) < level) seenFromEnd.push_back({id, *start, *end, box});
        if (rise > level && rise < steepest * run) leaning.push_back({id, *start, *end, box});
    }
    std::vector<Slope_s> slopes;
    for (const Line_s& line : leaning) {
        Slope_s slope{line.part, {}};
        const Vector_c along = geometry::Normalised(line.b - line.a);
        const double length = geometry::Distance(line.a, line.b),
                     depth = (line.box.max.y - line.box.min.y - std::abs(line.b.y - line.a.y)) / std::abs(along.x);
        for (const Line_s& other : seenFromEnd) {
            const Vector_c to = (other.box.min + other.box.max) / 2 - line.a, size = other.box.max - other.box.min;
            const double place = Dot(to, along), away = std::abs(geometry::Cross(along, {to.x, to.y, 0}).z);
            if (place > -cleat && place < length + cleat && away < depth + std::max(size.x, size.y) / 2 + cleat)
                slope.carried.insert(other.part);
        }
        if (slope.carried.size() >= fewest) slopes.push_back(slope);
    }
    return slopes;
}

// The head of a leaning column is in another plan than its foot.
bool isInDepth(const drView_s& view, int part, int end) {
    if (!isFromAbove(view)) return true;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const double z = line.empty() ? view.box.min.z : (end == WORK_START ? line.front() : line.back()).z;
    return z > view.box.min.z - 1 && z < view.box.max.z + 1;
}

// How far steel stands out beyond all that is told, at both ends of the building. Where a beam ends on its column the grid tells it.
void addOverhangs(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s& view, const std::vector<int>& parts,
                  Axis_t axis) {
    constexpr double column = 400;
    if (grid.empty() || (axis == Y && isFromSide(view))) return;
    const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
    std::vector<Feature_s> told = grid, tips;
    told.insert(told.end(), places.begin(), places.end());
    const auto [first, last] = std::ranges::minmax(told, {}, at);
    for (const int part : parts)
        for (const int end : {WORK_START, WORK_END}) {
            const bool isStart = end == WORK_START;
            const int word = endOffset(part, isStart) == 0 ? end : isStart ? PIECE_START : PIECE_END;
            if (const auto tip = state().modelLibrary->IsConcrete(part) ? std::nullopt : featureAt(part, word, view);
                tip && ((*tip).*axis < at(first) - column || (*tip).*axis > at(last) + column) && isInDepth(view, part, end))
                tips.push_back({part, word, *tip});
        }
    if (tips.empty()) return;
    const auto [lowest, highest] = std::ranges::minmax(tips, {}, at);
    if (at(lowest) < at(first)) places.push_back(lowest);
    if (at(highest) > at(last)) places.push_back(highest);
}

// Columns that lean outwards are set out by their heads, also where something stands farther out.
void addLeaningHeads(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s& view,
                     const std::vector<int>& parts) {
    constexpr double outside = 100, steep = 1.75, same = 1;
    if (grid.empty() || !isFromSide(view)) return;
    const auto at = [](const Feature_s& f) { return f.point.x; };
    const auto [first, last] = std::ranges::minmax(grid, {}, at);
    std::vector<Feature_s> heads;
    for (const int part : parts) {
        const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
        if (!start || !end) continue;
        const double run = std::abs(end->x - start->x), rise = std::abs(end->y - start->y);
        if (run < same || rise < steep * run) continue;
        const bool isEndAbove = end->y > start->y;
        const Feature_s head{part, isEndAbove ? WORK_END : WORK_START, isEndAbove ? *end : *start};
        if (at(head) < at(first) - outside || at(head) > at(last) + outside) heads.push_back(head);
    }
    for (const Feature_s& head : heads)
        if (std::ranges::none_of(places, [&](const Feature_s& told) { return std::abs(at(told) - at(head)) < same; }))
            places.push_back(head);
}

// Each of its sides as a wall of its own; and where it ends, if it doesn't close.
std::vector<Feature_s> facesOfBentWall(const drView_s& view, int id, Axis_t axis, const Vector_c& up, const std::string& told) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) != Family_e::Wall || !(isFromAbove(view) || (isFromSide(view) && axis == X))) return {};
    std::vector<Feature_s> faces, ends;
    for (const Leg_s& leg : legsOf(id, view)) {
        if (!isFromAbove(view) && (leg.box.min.z > view.box.max.z || leg.box.max.z < view.box.min.z)) continue;
        std::vector<Feature_s> own;
        for (size_t i = 0; i + 1 < leg.sides.size(); i += 2) {
            const Feature_s &a = leg.sides[i], &b = leg.sides[i + 1];
            if (std::abs(a.point.*axis - b.point.*axis) < 1)
                own.push_back(Dot(b.point - a.point, up) > 1 ? b : a);
            else
                ends.insert(ends.end(), {a, b});
        }
        if (own.empty() || areAmong(told, own, axis) || areReadable(own, view, axis)) faces.insert(faces.end(), own.begin(), own.end());
    }
    const auto isInCorner = [&](const Feature_s& end) {
        return std::ranges::count_if(ends, [&](const Feature_s& f) { return std::abs(f.point.*axis - end.point.*axis) < 1; }) < 2;
    };
    std::erase_if(ends, isInCorner);
    if (areReadable(ends, view, axis)) faces.insert(faces.end(), ends.begin(), ends.end());
    return faces;
}

bool isFlightAcross(const drView_s& plan, int id, Axis_t axis) {  // of concrete stairs, drawn as they are seen from their side
    if (!isFromAbove(plan) || !state().modelLibrary->IsContourPlate(id) || !state().modelLibrary->IsConcrete(id)) return false;
    const geometry::SystemScope scope(systemOf(plan.system));
    return std::abs(normalOfOutline(state().modelLibrary->GetContour(id)).*axis) > 0.9999;
}

// A channel or beam of concrete all round a basin, or a flight of stairs: nobody finds the line along which it was drawn.
std::vector<Feature_s> sidesOfCast(const drView_s& view, int id, Axis_t axis, const Vector_c& up) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) == Family_e::Wall || !state().modelLibrary->IsConcrete(id) || (axis == Y && !isFromAbove(view))) return {};
    const bool isRing = state().modelLibrary->IsPolybeam(id) && state().modelLibrary->GetReferenceLine(id).size() > 3;
    if (!isRing && !isFlightAcross(view, id, axis)) return {};
    const bool isFar = Dot(up, {1, 1, 0}) > 0;
    std::vector<Feature_s> sides;
    for (const int word : axis == X ? std::array{isFar ? upperLeft : lowerLeft, isFar ? upperRight : lowerRight}
                                    : std::array{isFar ? lowerRight : lowerLeft, isFar ? upperRight : upperLeft})
        if (const auto at = featureAt(id, word, view)) sides.push_back({id, word, *at});
    return sides;
}

// A round wall is set out by its middle and its radius, and its doors along the axis that runs more or less as they do.
void addCentre(std::vector<Feature_s>& places, const drView_s& view, int id, Axis_t axis) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) != Family_e::Wall || !isFromAbove(view) || !state().modelLibrary->IsConcrete(id)) return;
    const auto centre = featureAt(id, ARC_CENTRE, view);
    const auto isShown = [&](Axis_t axis) { return (*centre).*axis > view.box.min.*axis && (*centre).*axis < view.box.max.*axis; };
    if (centre && isShown(X) && isShown(Y)) places.push_back({id, ARC_CENTRE, *centre});
    constexpr double askew = 0.71;
    for (const RoundDoor_s& door : centre ? doorsInRoundWall(view, id) : std::vector<RoundDoor_s>())
        if (std::abs(door.out.*axis) < askew) std::ranges::copy(door.jambs, std::back_inserter(places));
}

// Where parts stand along the axis, at their ends nearest to the line: those that lie along it have no place there.
std::vector<Feature_s> placesOf(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up,
                                const Wanted_s& wanted) {
    std::vector<Feature_s> places, grid;
    addGridPoints(grid, view, axis);
    const bool hasLevels = wanted.levels && axis == Y;
    std::set<int> onSlopes;
    for (const Slope_s& slope : wanted.slopes&& axis == Y ? slopesIn(view, parts) : std::vector<Slope_s>()) {
        onSlopes.insert(slope.carried.begin(), slope.carried.end());
        for (const int word : {WORK_START, WORK_END})
            if (const auto end = featureAt(slope.part, word, view)) places.push_back({slope.part, word, *end});
    }
    for (const int part : parts) {
        if (onSlopes.contains(part) || (!wanted.partialParts && !isWhole(view, part))) continue;
        if (wanted.centres) addCentre(places, view, part, axis);
        if (hasLevels) addFaces(places, view, part, grid, up, wanted.formwork && isCastInPlace(part));
        if (hasLevels && wanted.freeTops) addFreeTop(places, view, part, up);
        const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
        if (!start || !end) {
            const auto sides = wanted.cutLegs ? sidesOfCast(view, part, axis, up) : std::vector<Feature_s>();
            if (areReadable(sides, view, axis)) places.insert(places.end(), sides.begin(), sides.end());
            continue;
        }
        const std::vector<Feature_s> legs = wanted.bentWalls && (wanted.cutLegs || isFromAbove(view))
                                                ? facesOfBentWall(view, part, axis, up, wanted.told)
                                                : std::vector<Feature_s>();
        if (!legs.empty()) {
            places.insert(places.end(), legs.begin(), legs.end());
            continue;
        }
        if (std::abs((*start).*axis - (*end).*axis) > 1) {
            if (wanted.freeEnds) std::ranges::copy(freeEndsOf(view, part, parts, axis, wanted.formwork), std::back_inserter(places));
            if (wanted.stairs) std::ranges::copy(endsOfStair(view, part, parts, axis), std::back_inserter(places));
            continue;
        }
        if (const auto sides = wanted.cutLegs ? sidesOfCast(view, part, axis, up) : std::vector<Feature_s>(); !sides.empty()) {
            if (areReadable(sides, view, axis)) places.insert(places.end(), sides.begin(), sides.end());
            continue;
        }
        const auto formwork = wanted.formwork ? formworkOf(view, part, axis, up, wanted.precastWalls) : std::vector<Feature_s>();
        if (!formwork.empty() && areReadable(formwork, view, axis)) {
            places.insert(places.end(), formwork.begin(), formwork.end());
            continue;
        }
        const auto faces = wanted.faces ? facesOf(view, part, axis, up, wanted.levels) : std::vector<Feature_s>();
        const bool areTold = faces.size() > 1 && areAmong(wanted.told, faces, axis);
        if (!faces.empty() && (areTold || areReadable(faces, view, axis))) {
            places.insert(places.end(), faces.begin(), faces.end());
            continue;
        }
        const bool isEnd = Dot(*end - *start, up) > 1;
        Feature_s place{part, isEnd ? WORK_END : WORK_START, isEnd ? *end : *start};
        const int word = isEnd ? PIECE_END : PIECE_START;  // a stair comes from another storey
        if (const auto shown = featureAt(part, word, view);
            shown && std::abs(Dot(*shown - place.point, up)) > 1 + std::abs(endOffset(part, !isEnd)))
            place = {part, word, *shown};
        else if (hasOffset(part))
            place = onBody(place, view, axis);
        // No line is drawn in the middle of a beam. Steel may be set out by it, where it lies at a level.
        const auto levels = hasLevels ? levelsOf(view, part, up) : std::nullopt;
        const bool isSetOut = !state().modelLibrary->IsConcrete(part) && isAtLine(grid, place.point, axis);
        places.push_back(levels && levels->Enclose(place.point) && !isSetOut ? levels->top : place);
        if (levels && wanted.undersides && isCastInPlace(part)) places.push_back(levels->underside);
    }
    if (wanted.slopes) addOverhangs(places, grid, view, parts, axis);
    if (wanted.heads && axis == X) addLeaningHeads(places, grid, view, parts);
    return places;
}

bool isSlabSeenFlat(const drView_s& view, int part) {  // or a wall in an elevation
    geometry::Extrema_c box;
    if (!state().modelLibrary->IsConcrete(part) || !extentIn(view, part, box)) return false;
    const Vector_c size = box.max - box.min;
    return 2 * size.z < std::min(size.x, size.y);
}

// Openings are set out by their edges, and a floor by its border. `withLegs`: those of a wall that goes round corners, too
std::vector<Feature_s> edgesOfSlabs(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up, bool withJambs,
                                    bool withLegs) {
    constexpr double same = 0.5;
    std::vector<Feature_s> edges, border;
    const auto isNearer = [&](const Feature_s& a, const Feature_s& b) { return Dot(a.point, up) > Dot(b.point, up) + same; };
    const auto addEnds = [&](const std::vector<Feature_s>& corners, std::vector<Feature_s>& to) {
        for (const double side : {-1.0, 1.0}) {
            const Feature_s* end = nullptr;
            for (const Feature_s& corner : corners) {
                const double farther = end ? side * (corner.point.*axis - end->point.*axis) : 1;
                if (farther > same || (farther > -same && isNearer(corner, *end))) end = &corner;
            }
            if (end) to.push_back(*end);
        }
    };
    const auto addOpening = [&](const Cut_s& cut) {
        constexpr size_t most = 8;  // else it is round, or nobody reads it
        if (cut.isCurved || cut.corners.size() > most) return addEnds(cut.corners, edges);
        std::vector<Feature_s> corners = cut.corners;  // each place once: where it stands askew, its ends don't tell its size
        const auto place = [axis](const Feature_s& f) { return f.point.*axis; };
        std::ranges::sort(corners, {}, place);
        for (auto at = corners.begin(); at != corners.end();) {
            const auto next = std::find_if(at, corners.end(), [&](const Feature_s& f) { return place(f) - place(*at) > same; });
            edges.push_back(*std::max_element(at, next, [&](const Feature_s& a, const Feature_s& b) { return isNearer(b, a); }));
            at = next;
        }
    };
    for (const int part : parts) {
        if (withJambs) std::ranges::copy(jambsIn(view, part, axis, up), std::back_inserter(edges));
        const bool isFlat = isSlabSeenFlat(view, part);
        const auto legs = withLegs && !isFlat && isFromSide(view) ? facingLegsOf(part, view) : std::vector<geometry::Extrema_c>();
        if (!isFlat && legs.empty()) continue;
        std::vector<Feature_s> outline = isFromAbove(view) ? featuresOf(part, view) : std::vector<Feature_s>();
        std::erase_if(outline, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
        addEnds(outline, border);
        constexpr int sides = 3;  // of a notch
        for (const Cut_s& cut : openingsOf(part, view.system))
            if (cut.edgeOn >= sides && cut.name.starts_with('c') &&
                (isFlat || std::ranges::any_of(legs, [&cut](const geometry::Extrema_c& leg) { return leg.Overlaps(cut.box); })))
                addOpening(cut);
    }
    addEnds(border, edges);
    std::erase_if(edges, [&](const Feature_s& f) { return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis; });
    return edges;
}

bool liesOn(const geometry::Extrema_c& pad, const geometry::Extrema_c& floor) {  // a base for a machine, or a step
    constexpr double higher = 10, same = 1;
    const auto isWithin = [&](Axis_t axis) { return pad.min.*axis > floor.min.*axis - same && pad.max.*axis < floor.max.*axis + same; };
    const auto area = [](const geometry::Extrema_c& box) { return (box.max.x - box.min.x) * (box.max.y - box.min.y); };
    return isWithin(X) && isWithin(Y) && pad.max.z > floor.max.z + higher && pad.min.z < floor.max.z + higher &&
           2 * area(pad) < area(floor);
}

// Where a floor that lies in the open has its corners, and a wall its kinks. Where floors meet, beams and walls tell the joint.
std::vector<Feature_s> cornersOfFormwork(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up,
                                         bool withPads) {
    constexpr double joint = 300, same = 0.5;
    constexpr size_t most = 16;  // else it is round
    if (!isFromAbove(view)) return {};
    std::vector<std::pair<int, geometry::Extrema_c>> floors;
    for (const int part : parts)
        if (geometry::Extrema_c box; isSlabSeenFlat(view, part) && state().modelLibrary->IsContourPlate(part) && extentIn(view, part, box))
            floors.emplace_back(part, box);
    std::vector<Feature_s> corners;
    for (const auto& [floor, box] : floors) {
        std::vector<Feature_s> own = featuresOf(floor, view);
        std::erase_if(own, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
        if (own.size() > most) continue;
        std::ranges::copy_if(own, std::back_inserter(corners), [&, floor = floor](const Feature_s& f) {
            return std::ranges::none_of(floors, [&](const auto& other) {
                geometry::Extrema_c its = other.second;
                if (other.first == floor || (withPads && (liesOn(box, its) || liesOn(its, box)))) return false;
                its.Grow(joint);
                return f.point.x > its.min.x && f.point.x < its.max.x && f.point.y > its.min.y && f.point.y < its.max.y;
            });
        });
    }
    for (const int part : parts)
        if (state().modelLibrary->IsPolybeam(part) && state().modelLibrary->IsConcrete(part))
            std::ranges::copy(kinksOf(part, view), std::back_inserter(corners));
    std::erase_if(corners, [&](const Feature_s& f) {
        return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis || !areReadable({f}, view, axis);
    });
    std::vector<Feature_s> kept;  // each place once, by the corner that is nearest to the line
    std::ranges::stable_sort(corners, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    for (const Feature_s& f : corners)
        if (std::ranges::none_of(kept, [&](const Feature_s& other) { return std::abs(other.point.*axis - f.point.*axis) < same; }))
            kept.push_back(f);
    return kept;
}

std::vector<Feature_s> edgesOfDropPanels(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    std::vector<Feature_s> edges;
    for (const int part : isFromAbove(view) ? parts : std::vector<int>()) {
        if (!isDropPanel(part)) continue;
        std::vector<Feature_s> corners = featuresOf(part, view);
        std::erase_if(corners, [&](const Feature_s& f) {
            return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW || f.point.*axis < view.box.min.*axis ||
                   f.point.*axis > view.box.max.*axis;
        });
        if (!corners.empty() && areReadable(corners, view, axis)) std::ranges::copy(corners, std::back_inserter(edges));
    }
    std::ranges::stable_sort(edges, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    return inOrder(edges, axis);
}

// Joints between the pours of these parts, where they run across the line
std::vector<Feature_s> placesOfJoints(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    std::vector<Feature_s> places;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* joint = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        if (joint->kind != GR_K_POUR_BREAK || !extentIn(view, joint->model, box)) continue;
        const Vector_c size = box.max - box.min;
        const auto isDivided = [&](int part) {
            geometry::Extrema_c cast;
            return isCastInPlace(part) && extentIn(view, part, cast) && cast.Overlaps(box);
        };
        if (size.*axis < size.*(axis == X ? Y : X) && std::ranges::any_of(parts, isDivided))
            std::ranges::copy(featuresOf(joint->model, view), std::back_inserter(places));
    }
    std::erase_if(places, [&](const Feature_s& f) { return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis; });
    std::ranges::stable_sort(places, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    return inOrder(places, axis);
}

struct Line_s {
    std::vector<Feature_s> points;
    bool inside = false;               // beside what it measures, not beyond the view
    bool isOfWall = false;             // measured from one end of the wall to the other, not from the grid
    bool isOfSteps = false;            // the same of a flight of stairs
    double least = 0;                  // away from a wall, on paper
    double from = -1e300, to = 1e300;  // which lines of the grid it tells, too
    std::vector<Feature_s> grid{};     // these
};

// Treads of a stair that climbs along the axis. Its place is told by the first one, how they follow by a line of their own: 17x270=4590.
std::vector<Line_s> takeSteps(std::vector<Feature_s>& points, Axis_t axis) {
    constexpr double same = 2, lowest = 100, highest = 260, shortest = 150, longest = 500;  // rise and going
    constexpr size_t fewest = 3;
    struct Step_s {
        Feature_s place;
        std::string sort;
        Vector_c middle;  // in the model
    };
    std::vector<Step_s> steps;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Feature_s& f : points) {
        const auto* part = model().Get<db_part_s>(f.object);
        const std::vector<Vector_c> line = part ? state().modelLibrary->GetReferenceLine(f.object) : std::vector<Vector_c>();
        if (line.size() != 2 || std::abs(line[1].z - line[0].z) > same) continue;
        steps.push_back(
            {f, part->profile + ' ' + std::to_string(std::lround(geometry::Distance(line[0], line[1]))), (line[0] + line[1]) / 2});
    }
    std::ranges::stable_sort(steps, {}, [](const Step_s& step) { return std::pair(step.sort, std::lround(step.middle.z)); });
    std::vector<bool> areTaken(steps.size());
    const auto flightFrom = [&](size_t first, size_t second) {  // as far as each step follows the one before as the second does the first
        std::vector<size_t> flight{first, second};
        const Vector_c way = steps[second].middle - steps[first].middle;
        for (size_t i = second + 1; i < steps.size() && steps[i].sort == steps[first].sort; ++i) {
            const Vector_c next = steps[flight.back()].middle + way;
            if (steps[i].middle.z > next.z + same) break;
            if (!areTaken[i] && geometry::Distance(steps[i].middle, next) < same) flight.push_back(i);
        }
        return flight;
    };
    std::vector<Line_s> flights;
    for (size_t first = 0; first < steps.size(); ++first) {  // those of several stairs lie between each other
        std::vector<size_t> longestFlight;
        const auto isTooLow = [&](const Step_s& step) {
            return step.sort == steps[first].sort && step.middle.z <= steps[first].middle.z + lowest;
        };
        const auto next = std::partition_point(steps.begin() + long(first), steps.end(), isTooLow);
        for (auto i = size_t(next - steps.begin()); !areTaken[first] && i < steps.size() && steps[i].sort == steps[first].sort; ++i) {
            const Vector_c way = steps[i].middle - steps[first].middle;
            if (way.z >= highest) break;
            const double going = std::hypot(way.x, way.y);
            if (areTaken[i] || going <= shortest || going >= longest ||
                std::abs(steps[i].place.point.*axis - steps[first].place.point.*axis) <= shortest)
                continue;
            if (std::vector<size_t> flight = flightFrom(first, i); flight.size() > longestFlight.size()) longestFlight = std::move(flight);
        }
        if (longestFlight.size() < fewest) continue;
        Line_s flight{{}, false, true, true};
        for (const size_t i : longestFlight) {
            flight.points.push_back(steps[i].place);
            areTaken[i] = true;
        }
        flights.push_back(flight);
    }
    for (const Line_s& flight : flights)
        std::erase_if(points, [&](const Feature_s& f) {
            return f.object != flight.points.front().object && std::ranges::count(flight.points, f.object, &Feature_s::object);
        });
    return flights;
}

// What lies askew may reach out of the depth of a view, or of its border: chains end at what is drawn.
void leaveOutUnseen(std::vector<Feature_s>& points, const drView_s& view) {
    constexpr double beside = 300;  // ends of beams and columns are measured on their lines
    std::map<int, geometry::Extrema_c> shown;
    std::erase_if(points, [&](const Feature_s& f) {
        const auto [piece, isNew] = shown.try_emplace(f.object);
        geometry::Extrema_c whole;
        if (isNew && (!model().Get<db_part_s>(f.object) || !extentIn(view, f.object, whole) || isFromAbove(view) ||
                      !extentBetween(view, f.object, piece->second)))
            piece->second = view.box;
        return std::ranges::any_of(std::array{X, Y}, [&](Axis_t way) {
            const double low = std::max(piece->second.min.*way, view.box.min.*way),
                         high = std::min(piece->second.max.*way, view.box.max.*way);
            return f.point.*way < low - beside || f.point.*way > high + beside;
        });
    });
}

// `isFull`: there is no room for another line beyond the view.
std::vector<Line_s> linesOf(std::vector<Feature_s> points, const drView_s& view, const drObjectDimensioning_s& s, const Vector_c& up,
                            bool isFull) {
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    const auto away = [&](const Feature_s& f) { return (border - Dot(f.point, up)) / view.scale; };  // on paper
    std::ranges::stable_sort(points, {}, away);
    std::vector<Line_s> lines;
    for (const Feature_s& f : points) {
        const bool inside = isFull || (s.OutsideDimMaxLeaderLen > 0 && away(f) > s.OutsideDimMaxLeaderLen);
        const auto isNear = [&] {
            return s.InsideDimMaxLeaderLen <= 0 || away(f) - away(lines.back().points.front()) <= s.InsideDimMaxLeaderLen;
        };
        if (lines.empty() || lines.back().inside != inside || (inside && !isNear())) lines.push_back({{}, inside});
        lines.back().points.push_back(f);
    }
    return lines;
}

struct WallInElevation_s {
    int part = 0;
    geometry::Extrema_c box;
    std::vector<Feature_s> openings;

    double Shared(const WallInElevation_s& other, Axis_t axis) const {
        return std::min(box.max.*axis, other.box.max.*axis) - std::max(box.min.*axis, other.box.min.*axis);
    }
    double Height() const { return box.max.y - box.min.y; }
    bool IsAboveOrBelow(const WallInElevation_s& other) const {
        constexpr double inCorner = 500;  // walls may share one
        return Shared(other, X) > inCorner && Shared(other, Y) < std::min(Height(), other.Height()) / 2;
    }
    bool IsBesideButHigher(const WallInElevation_s& other) const {
        constexpr double inCorner = 500;
        return Shared(other, X) < inCorner && Shared(other, Y) > 1 && std::abs(box.min.y - other.box.min.y) > 1;
    }
};

std::vector<WallInElevation_s> takeOpenings(std::vector<Line_s>& lines, const drView_s& view) {  // the highest first
    std::map<int, WallInElevation_s> walls;
    for (Line_s& line : lines) {
        if (line.inside) continue;
        const auto isOfOpening = [](const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; };
        const auto openings = std::ranges::stable_partition(line.points, std::not_fn(isOfOpening));
        for (const Feature_s& f : openings) walls[f.object].openings.push_back(f);
        line.points.erase(openings.begin(), openings.end());
    }
    std::erase_if(lines, [](const Line_s& line) { return line.points.empty(); });
    std::vector<WallInElevation_s> fromAbove;
    for (auto& [id, wall] : walls) {
        wall.part = id;
        extentIn(view, id, wall.box);
        fromAbove.push_back(wall);
    }
    std::ranges::stable_sort(fromAbove, std::greater(), [](const WallInElevation_s& wall) { return wall.box.min.y; });
    return fromAbove;
}

// Of an elevation: windows of each storey in a line of their own, or nobody finds their width between all that stands before and behind
// them. Houses beside each other, whose floors lie at other heights, share these lines.
std::vector<Line_s> withStoreysApart(std::vector<Line_s> lines, const drView_s& view) {
    std::vector<std::vector<WallInElevation_s>> storeys;
    for (const WallInElevation_s& wall : takeOpenings(lines, view)) {
        const auto isAboveOrBelow = [&wall](const WallInElevation_s& other) { return wall.IsAboveOrBelow(other); };
        const auto storey = std::ranges::find_if(storeys, [&](const auto& others) { return std::ranges::none_of(others, isAboveOrBelow); });
        (storey == storeys.end() ? storeys.emplace_back() : *storey).push_back(wall);
    }
    std::set<std::vector<long>> told;  // doors right above each other are told once
    for (const std::vector<WallInElevation_s>& storey : storeys) {
        constexpr double beside = 300;  // the line of a wall lies at its end
        Line_s line;
        geometry::Extrema_c whole;
        for (const WallInElevation_s& wall : storey) {
            whole.Add(wall.box);
            std::ranges::copy(wall.openings, std::back_inserter(line.points));
        }
        std::vector<long> places{std::lround(whole.min.x), std::lround(whole.max.x)};
        for (const Feature_s& f : inOrder(line.points, X)) places.push_back(std::lround(f.point.x));
        if (!told.insert(places).second) continue;
        line.from = whole.min.x - beside;
        line.to = whole.max.x + beside;
        lines.push_back(line);
    }
    return lines;
}

// Where these houses stand at other heights, each tells its own from its floor, beside a window: in one line nobody could read them.
std::vector<Line_s> withHeightsApart(const std::vector<Line_s>& all, const drView_s& view) {
    std::vector<Line_s> lines = all;
    const std::vector<WallInElevation_s> walls = takeOpenings(lines, view);
    const bool isStepped = std::ranges::any_of(walls, [&](const WallInElevation_s& wall) {
        return std::ranges::any_of(walls, [&](const WallInElevation_s& other) { return wall.IsBesideButHigher(other); });
    });
    if (!isStepped) return all;
    for (const WallInElevation_s& wall : walls) {
        Line_s line{.points = wall.openings, .inside = true, .isOfWall = true};
        line.points.push_back({wall.part, LOWER_EDGE, {wall.openings.front().point.x, wall.box.min.y, 0}});
        lines.push_back(line);
    }
    return lines;
}

// Of a plan: for the mason the doors of each wall, and apart from walls and columns the footings below them.
std::vector<Line_s> ownLinesOf(std::vector<Feature_s> points, const std::vector<WallChain_s>& walls, const drView_s& view,
                               const drObjectDimensioning_s& s, const Vector_c& up, bool isFull) {
    Line_s outer{{}, false, true};
    std::vector<Line_s> lines, besideWalls;
    for (const WallChain_s& wall : walls) {
        if (wall.isOuter && !isFull)
            std::ranges::copy(wall.points, std::back_inserter(outer.points));
        else
            besideWalls.push_back({.points = wall.points, .inside = true, .isOfWall = true, .least = wall.least});
    }
    if (!outer.points.empty()) lines.push_back(outer);
    const auto footings = std::ranges::stable_partition(points, [](const Feature_s& f) { return !isFooting(f.object); });
    std::ranges::copy(linesOf({points.begin(), footings.begin()}, view, s, up, isFull), std::back_inserter(lines));
    std::ranges::copy(linesOf({footings.begin(), footings.end()}, view, s, up, isFull), std::back_inserter(lines));
    std::ranges::copy(besideWalls, std::back_inserter(lines));
    return lines;
}

std::vector<double> placesAlong(const std::vector<Feature_s>& points, Axis_t axis) {
    std::vector<double> places;
    for (const Feature_s& f : inOrder(points, axis)) places.push_back(f.point.*axis);
    return places;
}

bool isCrowded(const std::vector<Feature_s>& points, const drView_s& view, Axis_t axis) {  // nobody could read its figures
    constexpr size_t few = 4;                                                              // the outer figures stand beside the chain
    const std::vector<double> places = placesAlong(points, axis);
    const size_t figures = figuresBetween(places, view.scale);
    const double narrow = figures >= few ? 4 : 2;
    return places.size() > 2 && (places.back() - places.front()) / view.scale < narrow * double(figures);
}

struct Told_s {
    std::vector<Line_s> lines;
    bool isAll = true;
};

// The things of a crowded line in several lines behind each other. Where these would be crowded, too, only walls with their openings.
Told_s inSeveralLines(const Line_s& crowded, const drView_s& view, Axis_t axis) {
    constexpr size_t most = 3;
    const auto with = [axis](Line_s line, const std::vector<Feature_s>& more) {
        line.points.insert(line.points.end(), more.begin(), more.end());
        line.points = inOrder(line.points, axis);
        return line;
    };
    std::map<int, std::vector<Feature_s>> things;  // by object
    for (const Feature_s& f : crowded.points)
        if (f.object) things[f.object].push_back(f);
    std::vector<std::vector<Feature_s>> ordered;
    for (const auto& [object, points] : things) ordered.push_back(points);
    const auto hasOpenings = [](const std::vector<Feature_s>& thing) {
        return std::ranges::any_of(thing, [](const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; });
    };
    std::ranges::stable_partition(ordered, hasOpenings);
    Line_s grid = crowded;
    grid.points = crowded.grid;
    std::vector<Line_s> lines, ofWalls;
    for (const std::vector<Feature_s>& thing : ordered) {
        const auto hasRoom = [&](const Line_s& line) { return !isCrowded(with(line, thing).points, view, axis); };
        if (const auto line = std::ranges::find_if(lines, hasRoom); line != lines.end())
            *line = with(*line, thing);
        else if (lines.size() < most && hasRoom(grid))
            lines.push_back(with(grid, thing));
        else
            return {ofWalls, false};
        if (hasOpenings(thing)) ofWalls = lines;
    }
    return {lines};
}

bool tellsMostOf(const Line_s& line, int set, Axis_t axis) {
    const std::vector<Vector_c> told = pointsOfSet(set);
    const auto isTold = [&](const Feature_s& f) {
        return std::ranges::any_of(told, [&](const Vector_c& p) { return std::abs(p.*axis - f.point.*axis) < 0.5; });
    };
    return 2 * std::ranges::count_if(line.points, isTold) > std::ssize(line.points);
}

// What has no room in a new drawing is left out, and an overview doesn't look for more; `old`: sets that have told the same before.
Told_s withRoomForFigures(const std::vector<Line_s>& lines, const drView_s& view, Axis_t axis, const std::vector<int>& old) {
    Told_s told;
    const bool isCoarse = isOverview(view);
    for (const Line_s& line : lines) {
        const bool isReadable = line.isOfSteps || !isCrowded(line.points, view, axis);
        const Told_s own = isReadable ? Told_s{{line}} : isCoarse ? Told_s{{}, false} : inSeveralLines(line, view, axis);
        const bool wasThere = !own.isAll && std::ranges::any_of(old, [&](int set) { return tellsMostOf(line, set, axis); });
        std::ranges::copy(wasThere ? std::vector{line} : own.lines, std::back_inserter(told.lines));
        told.isAll &= own.isAll || wasThere || isCoarse;
    }
    return told;
}

constexpr const char* besideWall = "__beside its wall";  // of a set

std::vector<drDimension_s> dimensionsOf(const std::vector<int>& sets) {
    std::vector<drDimension_s> dimensions;
    for (const int set : sets)
        for (const int id : all().GetMembers(set))
            if (drDimension_s d; all().ReadRecord(id, d)) dimensions.push_back(d);
    return dimensions;
}

std::vector<int> wallsAmong(std::vector<int> parts) {  // with the strips under them, whose edges would strike figures through
    std::erase_if(parts, [](int id) {
        const Family_e family = familyOf(id);
        return (family != Family_e::Wall && family != Family_e::StripFooting) || !state().modelLibrary->IsConcrete(id);
    });
    return parts;
}

// Between the walls of a plan and the lines and figures of the dimensions that it has already
class InnerRoom_c {
public:
    InnerRoom_c(const drView_s& view, const std::vector<int>& walls) : map(view), room(view, walls), taken(takenIn(view.world)) {
        for (const int set : all().GetObjectIds(GR_O_DIM_SET, view.world)) AddLines(set);
    }
    void Add(int set, bool isInside) {  // a new one
        for (const int id : all().GetMembers(set)) std::ranges::copy(textsOf(id), std::back_inserter(taken));
        if (isInside) AddLines(set);
    }
    bool IsClear(int set) const { return !coversAny(set, taken); }
    bool IsFor(int set) const {  // no line would run through a figure
        const std::vector<drDimension_s> own = dimensionsOf({set});
        for (const drDimension_s& d : own) {
            const Vector_c up = d.direction, along{up.y, -up.x, 0};
            const auto onLine = [&](const Vector_c& p) {
                return along * reachOnPaper(map, p, along) + up * (reachOnPaper(map, d.reference, up) + d.distance);
            };
            if (room.MeetsText(onLine(d.points.front()), onLine(d.points.back()))) return false;
            constexpr double beside = 0.7;  // there an edge would run into the line
            const Vector_c below = (onLine(d.points.front()) + onLine(d.points.back())) / 2 - up * beside;
            for (const Rect_s& text : textsOf(d.id)) {
                const bool isOverLine =
                    std::abs(up.y) > 0.5 ? below.x > text.x0 && below.x < text.x1 : below.y > text.y0 && below.y < text.y1;
                const Rect_s own = text.Grown(-0.3);
                if (!room.IsFree(isOverLine ? own.With({below.x, below.y, below.x, below.y}) : own)) return false;
            }
        }
        return true;
    }

private:
    void AddLines(int set) {
        for (const int id : all().GetMembers(set)) {
            room.AddPicture(id);
            for (const Rect_s& text : textsOf(id)) room.Add(text);
        }
    }
    const ViewMap_c map;
    PlanRoom_c room;
    std::vector<Rect_s> taken;  // by all texts
};

int insideSet(const drView_s& view, const Line_s& line, const Vector_c& usual, double step, const drDimension_s& pattern,
              const InnerRoom_c& room) {
    const double beside = isFromSide(view) ? 0.45 : 0.7;  // windows stand near the edges of their wall
    const double first = line.isOfWall ? beside * step : step, last = line.isOfWall ? 2 * step : 4 * step;  // rooms are narrow
    const auto find = [&](const auto& isFree, const std::vector<Vector_c>& sides, double least, double further) {
        for (double distance = first; distance <= std::max(last, least + further); distance += further)
            for (const Vector_c& up : sides) {
                const double behind = least > 0 ? first + step / 4 : 0;  // as far as short figures stand out of the other wall's line
                if (distance < (up == usual ? least : behind)) continue;
                const int set = tiedSet(view.world, line.points, up, distance, pattern);
                if (!set || isFree(set)) return set;
                all().DeleteObjectById(set);
            }
        return 0;
    };
    const auto isClear = [&room](int set) { return room.IsClear(set); };
    int set = 0;
    if (line.isOfWall) set = find([&](int one) { return isClear(one) && room.IsFor(one); }, {usual, -usual}, line.least, step / 4);
    if (!set) set = find(isClear, {usual}, 0, step / 2);
    return set ? set : tiedSet(view.world, line.points, usual, line.isOfWall ? first : last, pattern);  // whatever lies there
}

bool tells(int set, const std::vector<Feature_s>& points, Axis_t axis) {
    std::vector<double> told;
    for (const Vector_c& p : pointsOfSet(set)) told.push_back(p.*axis);
    std::ranges::sort(told);
    return std::ranges::equal(told, points, [axis](double at, const Feature_s& f) { return std::abs(f.point.*axis - at) < 0.5; });
}

bool isBesideWall(int set) { return state().current->store.Find(set)->Attribute(besideWall) != nullptr; }

// The building may have got a bay on that side since, or lost one.
bool standsBeyond(const std::vector<int>& sets, const drView_s& view, const Vector_c& up, double distance) {
    constexpr double tooFar = 50;  // on paper
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    return std::ranges::all_of(sets, [&](int set) {
        const std::vector<drDimension_s> own = dimensionsOf({set});
        if (own.empty() || isSetKept(set) || hasHandPlace(set) || isBesideWall(set)) return true;
        const double beyond = own.front().distance + (Dot(own.front().reference, up) - border) / view.scale;
        return beyond > 0 && beyond < distance + tooFar;
    });
}

std::vector<double> measuredIn(const std::string& places) {  // without the lines of the grid
    std::vector<double> all;
    std::istringstream in(places);
    char end = 0;
    for (double at = 0; in >> at >> end;)
        if (end == ',') all.push_back(at);
    return all;
}

// The signs of changes stay with their figures. One that was not there before gets them where nothing of the plan stood in `places`.
void signChanges(int set, const std::vector<drDimension_s>& before, const std::string& places, Axis_t axis) {
    constexpr double near = 0.5;
    std::vector<double> measured = measuredIn(places);
    for (const drDimension_s& d : before)
        for (const Vector_c& p : d.points) measured.push_back(p.*axis);
    const auto ends = [axis](const drDimension_s& d) { return std::minmax({d.points.front().*axis, d.points.back().*axis}); };
    for (drDimension_s& d : dimensionsOf({set})) {
        const auto isSame = [&](const drDimension_s& other) {
            const auto [from, to] = ends(other);
            return std::abs(from - ends(d).first) < near && std::abs(to - ends(d).second) < near;
        };
        const auto same = std::ranges::find_if(before, isSame);
        const auto isSigned = [&](const Vector_c& p) {
            return std::ranges::any_of(same->clouds, [&](const Vector_c& sign) { return std::abs(sign.*axis - p.*axis) < near; });
        };
        const auto isNew = [&](size_t i) {
            const std::string place = ',' + std::to_string(std::lround(d.points[i].*axis)) + ',';
            return i < d.objects.size() && d.objects[i] && (',' + places).find(place) == std::string::npos;
        };
        const auto wasDivided = [&] {
            return std::ranges::any_of(before, [&](const drDimension_s& other) {
                const auto isBetween = [&](double at) { return at > ends(d).first + near && at < ends(d).second - near; };
                return isBetween(ends(other).first) || isBetween(ends(other).second);
            });
        };
        const bool isOfGrid = std::ranges::all_of(d.objects, [](int object) { return object == 0; });  // whose own lines tell it, too
        const auto wasTold = [&] {  // from here to there, though maybe to something that has gone, beside what still stands
            const auto [from, to] = ends(d);
            const auto isAt = [](double place) { return [place](double at) { return std::abs(at - place) < 1; }; };
            return std::ranges::any_of(measured, isAt(from)) && std::ranges::any_of(measured, isAt(to)) &&
                   std::ranges::none_of(measured, [&](double at) { return at > from + 1 && at < to - 1; });
        };
        for (size_t i = 0; i < d.points.size(); ++i)
            if (same == before.end() ? isNew(i) : isSigned(d.points[i])) d.clouds.push_back(d.points[i]);
        if (same == before.end() && d.clouds.empty() && (!isOfGrid || wasDivided()) && !wasTold()) d.clouds.push_back(d.points.back());
        if (!d.clouds.empty()) state().current->store.Update(d);
    }
}

std::vector<int> numbersOf(const std::string& list) {
    std::istringstream in(list);
    std::vector<int> numbers;
    for (std::string number; std::getline(in, number, ',');) numbers.push_back(std::atoi(number.c_str()));
    return numbers;
}

// In the places; chains of earlier releases have none. Leaning columns count as stairs do.
constexpr char withOpenings = 'f', withFaces = 's', withEnds = 'e', ofStairs = 't', withLevels = 'l', ofFormwork = 'w', ofSlopes = 'r',
               withOwnLines = 'o', ofDetail = 'd', ofBentWalls = 'b', withCorners = 'c', withSteps = 'p', onlyShown = 'v', byOwnGrid = 'g',
               withHeads = 'h', withPads = 'u', withCentres = 'm', byStoreys = 'q', ofFacingLegs = 'n', ofUndersides = 'k', ofCutLegs = 'a',
               ofJoints = 'j', ofPrecastWalls = 'y', ofWallsOnGrid = 'z';  // and the tops of walls in the open

// Without those where a chain has lost its point since: what stands there now has taken the place of something else.
std::string withoutLost(const std::string& places, const std::vector<LostPoint_s>& lost, Axis_t axis) {
    std::string left = ',' + places;
    for (const LostPoint_s& point : lost) {
        const std::string place = ',' + std::to_string(std::lround(point.at)) + ',';
        if (const size_t at = left.find(place); point.isInX == (axis == X) && at != std::string::npos) left.erase(at, place.size() - 1);
    }
    return left.substr(1);
}

// What the user has made of a chain stays. Only what stands where nothing stood before comes into it.
void addNewPlaces(const std::vector<int>& sets, const std::vector<Feature_s>& points, const std::string& before, Axis_t axis) {
    const auto isTold = [&](const Feature_s& f) {
        return std::ranges::any_of(sets, [&](int set) {
            return std::ranges::any_of(pointsOfSet(set), [&](const Vector_c& p) { return std::abs(p.*axis - f.point.*axis) < 0.5; });
        });
    };
    const int changed = *std::ranges::find_if(sets, isSetKept);
    for (const Feature_s& f : points)
        if (!isAmong(before, f, axis) && !isTold(f)) addPoint(changed, f);
}

// Each wall once; plans of earlier releases stay as they are. Doors that come later come into the line.
void dimensionAskewWalls(const drView_s& view, const drDimension_s& pattern, double step, bool isNew) {
    const std::string key = keyOf(Note_e::AskewWalls, view.id);
    const model::store::Value_t note = state().current->store.Meta(key);
    const auto* told = std::get_if<std::string>(&note);
    if (!isFromAbove(view) || (!isNew && !told)) return;
    struct Known_s {
        int set = 0;
        std::string jambs;  // "word,word,"
    };
    std::map<std::string, Known_s> known;
    std::istringstream in(told ? *told : "");
    Known_s one;
    for (std::string wall; in >> one.set >> wall >> one.jambs;) known[wall] = one;
    const std::vector<int> parts = partsIn(view);
    std::string now;
    for (const int part : parts)
        for (const AskewWall_s& wall : askewWallsWithDoors(view, part)) {
            auto [set, before] = known[wall.name];
            std::string jambs;
            std::vector<Feature_s> added;
            for (const Feature_s& f : wall.points) {
                if (f.word < FIRST_CUT_CORNER) continue;
                const std::string word = std::to_string(f.word) + ',';
                if ((',' + before).find(',' + word) == before.npos) added.push_back(f);
                jambs += word;
            }
            const bool isThere = set && state().current->store.Find(set);  // else the user has deleted it
            if (isThere && (isSetKept(set) || hasHandPlace(set))) {
                for (const Feature_s& f : added) addPoint(set, f);
            } else if (before.empty() || (isThere && jambs != before)) {
                if (isThere) all().DeleteObjectById(set);
                const InnerRoom_c room(view, wallsAmong(parts));
                set = insideSet(view, {.points = wall.points, .inside = true, .isOfWall = true}, wall.out, step, pattern, room);
                for (drDimension_s& d : isNew ? std::vector<drDimension_s>() : dimensionsOf({set})) {
                    const auto isOfIt = [&d](const Feature_s& f) { return d.bases[0].word == f.word || d.bases[1].word == f.word; };
                    if (std::ranges::none_of(added, isOfIt)) continue;
                    d.clouds.push_back(d.points.back());
                    state().current->store.Update(d);
                }
            }
            now += std::to_string(set) + ' ' + wall.name + ' ' + jambs + ' ';
        }
    state().current->store.SetMeta(key, now);
}

constexpr const char* leavesOutDimensions = "__leaves out dimensions";  // of a view, for want of room

std::string groupsKey(int viewId) { return keyOf(Note_e::Groups, viewId); }

}  // namespace

std::vector<std::string> ViewsWithoutAllDimensions() {
    std::vector<std::string> names;
    for (const int id : state().current ? all().GetViews() : std::vector<int>()) {
        const auto* const leftOut = state().current->store.Find(id)->Attribute(leavesOutDimensions);
        if (leftOut && *leftOut == model::store::Value_t(int32_t(1))) names.push_back(state().current->ViewById(id)->name);
    }
    return names;
}

void forgetGroups(int viewId) { state().current->store.SetMeta(groupsKey(viewId), std::string()); }

namespace {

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

}  // namespace

void followGridInGroups(int viewId, const std::vector<int>& standing) {
    std::string lines;
    for (const int plane : standing) lines += lineNote(plane);
    changeGroups(viewId, [&lines](std::string&, std::string& places) {
        if (!hasGridMoved(places)) places = '?' + places + lines;
    });
}

void leaveToGrid(int set) {
    changeGroups(all().GetIdentifierOfWorld(all().GetViewOfObject(set)), [set](std::string& sets, std::string&) {
        if (numbersOf(sets) == std::vector{set}) sets = "0";
    });
}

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
            std::vector<Line_s> lines;
            if (isDetail) {
                for (const std::vector<Feature_s>& chain : detailChains(view, axis, up, !grid.empty())) {
                    lines.emplace_back();
                    std::ranges::copy(chain, std::back_inserter(lines.back().points));
                    std::ranges::copy(chain, std::back_inserter(points));
                }
                std::erase_if(lines, [](const Line_s& line) { return line.points.empty(); });
            } else {
                const Wanted_s wanted{settings.DimPartialParts != 0,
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
                const std::vector<Line_s> flights = has(withSteps) ? takeSteps(points, axis) : std::vector<Line_s>();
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
                for (const Line_s& flight : flights) {
                    lines.push_back(flight);
                    std::ranges::copy(flight.points, std::back_inserter(points));
                }
            }
            const bool isAnyInside = std::ranges::any_of(lines, [](const Line_s& line) { return line.inside && !line.isOfWall; });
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
            std::erase_if(lines, [&](const Line_s& line) {  // those of the grid tell it
                return settings.GridLineDims && !line.isOfWall && std::ranges::all_of(line.points, isOnGrid);
            });
            const auto farthest = [&up](const Line_s& line) {
                return Dot(std::ranges::max(line.points, {}, [&](auto& f) { return Dot(f.point, up); }).point, up);
            };
            for (Line_s& line : lines) {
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
            const Told_s readable = withRoomForFigures(lines, view, axis, old);
            lines = readable.lines;
            isAllTold &= readable.isAll;
            if (isOutside && (hasGridMoved(last) || last == places) &&
                std::ranges::equal(old, lines, [&](int set, const Line_s& line) { return tells(set, line.points, axis); })) {
                now += sets + ' ' + places + ' ';  // its lines took them along
                continue;
            }
            const bool hasChanged = wasThere && last != places;
            const std::vector<drDimension_s> former = dimensionsOf(old);
            for (const int set : old) all().DeleteObjectById(set);
            std::string made;
            const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
            double level = row * step;  // chains of plans make room for each other, as long as those of the grid come after them
            const auto outside = double(std::ranges::count(lines, false, &Line_s::inside));
            const double next = isDetail ? step : step / std::max(4.0, outside + 1);
            std::optional<InnerRoom_c> room;
            if (std::ranges::any_of(lines, &Line_s::inside)) room.emplace(view, wallsAmong(parts));
            for (const Line_s& line : lines) {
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

// Anchor bolts
// --------------------------------------------------------------------------------------------------------------------------------------

namespace {

struct Base_s {
    int column = 0;
    std::vector<int> bolts;
    bool isUpper = false;  // of what lies on two; that of a level beam's end
    int Key() const { return isUpper ? -column : column; }
};

// Options name filters that tell what belongs to the plans. Without one the model tells it.
class NamedFilter_c {
public:
    explicit NamedFilter_c(const char* optionName) {
        int found = 0;
        if (const std::string name = option(optionName); !name.empty())
            rules = callbacks().GetDrawingFilterText(name, ".vf", "diaDrawingViewObjectGroup", &found);
        isOn = found && !rules.empty();
    }
    bool Takes(int object, bool otherwise) const { return isOn ? callbacks().PassesFilter(rules, object) != 0 : otherwise; }

private:
    std::string rules;
    bool isOn = false;
};

// A column may lean, and be welded of plates.
bool standsUp(int part) {
    if (state().modelLibrary->IsColumn(part)) return true;
    geometry::Extrema_c box;
    if (!extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, box)) return false;
    const Vector_c size = box.max - box.min;
    return size.z > std::hypot(size.x, size.y);
}

bool areAlong(const Vector_c& bolts, int column) {  // as those of a plate that is square to a leaning column
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(column);
    return line.size() == 2 && std::abs(Dot(geometry::Normalised(line[1] - line[0]), bolts)) > 0.999;
}

bool isAtUpperEnd(int part, const Vector_c& at) {
    constexpr double level = 1;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const bool isAtStart = geometry::Distance(line.front(), at) < geometry::Distance(line.back(), at);
    return isAtStart != (line.back().z > line.front().z - level);
}

struct Support_s {
    int concrete = 0;  // none
    double top = 0;    // below the base, in the model
};
Support_s concreteUnder(const Base_s&);

// Struts, rakers and stringers of stairs stand on the floor with their lower end, however flat they lie, and beams lie on their bearing
// plates. What is bolted to other steel there is a rafter on its column.
bool standsOnFoot(int part, int group, const Vector_c& at) {
    constexpr double leastSlope = 0.17;  // 10 degrees
    model::Model_i* library = state().modelLibrary;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = library->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const bool isAtStart = geometry::Distance(line.front(), at) < geometry::Distance(line.back(), at);
    const Vector_c &foot = isAtStart ? line.front() : line.back(), &next = isAtStart ? line[1] : line[line.size() - 2];
    const auto isOwn = [&](int held) { return library->IsConcrete(held) || library->GetAssemblyOf(held) == library->GetAssemblyOf(part); };
    if (!std::ranges::all_of(model().Get<db_bolt_s>(group)->parts, isOwn)) return false;
    const bool isSteelBar = !library->IsConcrete(part) && !library->IsPlate(part) && !library->IsContourPlate(part);
    return geometry::Normalised(next - foot).z > leastSlope || (isSteelBar && concreteUnder({part, {group}}).concrete);
}

bool standsOnSteel(int column, const db_bolt_s& bolts) {  // as a post on a beam: nobody casts its bolts in. Loose plates are no steelwork
    model::Model_i* library = state().modelLibrary;
    const int own = library->GetAssemblyOf(column);
    return std::ranges::any_of(bolts.parts, [&](int held) {
        const int assembly = library->GetAssemblyOf(held), main = library->GetMainPart(assembly);
        return assembly != own && main && !library->IsConcrete(main) && !library->IsPlate(main) && !library->IsContourPlate(main);
    });
}

// The main part of its assembly, unless that is a frame or a stair whose other posts have plates of their own
int columnOn(int plate, int group, const Vector_c& at) {
    constexpr double beside = 50;
    const drCoordinateSystem_s global{{}, {1, 0, 0}, {0, 1, 0}};
    model::Model_i* library = state().modelLibrary;
    const int assembly = library->GetAssemblyOf(plate), main = library->GetMainPart(assembly);
    geometry::Extrema_c place;
    if (!main || main == plate || !extentIn(global, plate, place)) return main;
    place.Grow(beside);
    const auto standsThere = [&](int part) {
        geometry::Extrema_c own;
        return extentIn(global, part, own) && own.Overlaps(place);
    };
    if (standsThere(main)) return main;
    for (const int part : objectsOf(KIND_ASSEMBLY, assembly))
        if (model().Get<db_part_s>(part) && !library->IsPlate(part) && !library->IsContourPlate(part) && standsThere(part) &&
            (standsUp(part) || standsOnFoot(part, group, at)))
            return part;
    return main;
}

std::vector<Base_s> basesAmong(const std::vector<int>& objects) {
    const NamedFilter_c columns("QZ_ANCHOR_BOLT_PLAN_COLUMN_FILTER"), anchors("QZ_ANCHOR_BOLT_PLAN_BOLT_FILTER");
    std::map<std::pair<int, bool>, Base_s> bases;  // by column
    for (const int id : objects) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        if (!bolts || !anchors.Takes(id, true)) continue;
        const std::vector<Vector_c> places = model::objects::BoltPoints(*bolts);
        if (places.empty()) continue;
        const Vector_c axis = geometry::TransformDirection(model::objects::BoltSystem(*bolts).toGlobal, {0, 0, 1});
        const bool areUpright = std::abs(axis.z) > 0.99;
        for (const int part : bolts->parts) {
            const int column = columnOn(part, id, places.front());
            if (!column || !(areUpright || areAlong(axis, column))) continue;
            const bool isColumn = (standsUp(column) && !standsOnSteel(column, *bolts)) || standsOnFoot(column, id, places.front());
            if (!columns.Takes(column, isColumn)) continue;
            const bool isUpper = !standsUp(column) && isAtUpperEnd(column, places.front());
            Base_s& base = bases[{column, isUpper}];
            base.column = column;
            base.isUpper = isUpper;
            if (!std::ranges::count(base.bolts, id)) base.bolts.push_back(id);
        }
    }
    std::vector<Base_s> list;
    for (const auto& [place, base] : bases) list.push_back(base);
    return list;
}

std::vector<Base_s> basesIn(const drView_s& view) {
    std::vector<int> objects;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) objects.push_back(all().GetModelObject(id));
    return basesAmong(objects);
}

std::vector<Feature_s> boltsOf(const Base_s& base, const drView_s& view) {
    std::vector<Feature_s> points;
    for (const int bolts : base.bolts) std::ranges::copy(featuresOf(bolts, view), std::back_inserter(points));
    return points;
}

struct Anchors_s {
    int count = 0;
    double size = 0, length = 0;
    std::string standard;     // told with inches only
    geometry::Extrema_c box;  // from end to end, as thin as their axes
};
std::vector<Anchors_s> anchorsOf(const Base_s& base, const drCoordinateSystem_s& system) {  // groups with holes alone have none
    std::vector<Anchors_s> sorts;
    const geometry::SystemScope scope(systemOf(system));
    for (const int id : base.bolts) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        if (bolts->structure & 1) continue;
        const std::string standard = model::objects::InchSizeOf(bolts->size).empty() ? "" : bolts->standard;
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(id)) {
            const auto isSame = [&](const Anchors_s& a) {
                return a.size == bolts->size && std::abs(a.length - bolt.length) < 0.5 && a.standard == standard;
            };
            auto sort = std::ranges::find_if(sorts, isSame);
            if (sort == sorts.end()) sort = sorts.insert(sort, {0, bolts->size, bolt.length, standard, {}});
            ++sort->count;
            const Vector_c axis = geometry::Normalised(bolt.axis);
            for (const double end : {bolt.front, -bolt.back}) sort->box.Add(bolt.at + axis * end);
        }
    }
    return sorts;
}

std::string textOf(const std::vector<Anchors_s>& sorts) {  // ", 4 M20x400", and in inches: , (4) 3/4"Ø x 1'-4" F1554-36
    std::string text;
    for (const Anchors_s& anchors : sorts) {
        const std::string inches = model::objects::InchSizeOf(anchors.size), count = std::to_string(anchors.count),
                          length = lengthText(std::round(anchors.length));
        text += inches.empty() ? ", " + count + ' ' + option("QZ_BOLT_MARK_DIAMETER_PREFIX", "M") + lengthText(anchors.size) + 'x' + length
                               : ", (" + count + ") " + inches + "Ø x " + length + ' ' + anchors.standard;
    }
    return text;
}

double undersideOf(const Base_s& base) {  // of its plates; endless: it has none
    double lowest = 1e300;
    for (const int bolts : base.bolts)
        for (const int part : model().Get<db_bolt_s>(bolts)->parts) {
            geometry::Extrema_c own;
            const bool isPlate = part != base.column && !state().modelLibrary->IsConcrete(part);
            if (isPlate && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, own)) lowest = std::min(lowest, own.min.z);
        }
    return lowest;
}

// The first face that is met on the way down, from outside; none: there is no concrete
std::optional<double> topBelow(int concrete, const Vector_c& from, double lowest) {
    constexpr double thin = 0.5;
    const Vector_c down{0, 0, -1};
    double inside = 0;
    std::vector<Vector_c> met;
    state().modelLibrary->IntersectLine(concrete, from, from + down * thin, met, &inside);
    const bool beginsInside = inside > thin / 2;
    met.clear();
    state().modelLibrary->IntersectLine(concrete, from, {from.x, from.y, lowest}, met);
    std::ranges::sort(met, std::greater(), &Vector_c::z);
    const size_t first = beginsInside ? 1 : 0;
    return met.size() > first ? std::optional(met[first].z) : std::nullopt;
}

// What it stands on: into which its anchors reach, with its top below the plate. A slab may be notched round it, or be cast over it later.
Support_s concreteUnder(const Base_s& base) {
    constexpr double level = 1, besideHole = 2;  // of an anchor, in its sizes
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c rods;
    for (const Anchors_s& anchors : anchorsOf(base, {{}, {1, 0, 0}, {0, 1, 0}})) rods.Add(anchors.box);
    if (rods.IsEmpty()) return {};
    const Vector_c middle = (rods.min + rods.max) / 2;
    std::vector<Vector_c> places{{middle.x, middle.y, rods.max.z}};
    for (const int id : base.bolts)
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(id)) {
            const Vector_c inwards{middle.x - bolt.at.x, middle.y - bolt.at.y, 0};
            const double reach = std::min(besideHole * model().Get<db_bolt_s>(id)->size, geometry::Length(inwards));
            const Vector_c place = bolt.at + geometry::Normalised(inwards) * reach;
            places.push_back({place.x, place.y, rods.max.z});
        }
    const double underside = undersideOf(base) + level;
    Support_s found;
    const auto isBetter = [&](double top) {
        const bool isUnder = top < underside, wasUnder = found.top < underside;
        return !found.concrete || (isUnder == wasUnder ? top > found.top : isUnder);
    };
    for (const int id : state().modelLibrary->ObjectsInBox(rods)) {
        if (!model().Get<db_part_s>(id) || !state().modelLibrary->IsConcrete(id)) continue;
        for (const Vector_c& place : places)
            if (const auto top = topBelow(id, place, rods.min.z); top && isBetter(*top)) found = {id, *top};
    }
    return found;
}

geometry::Extrema_c boxAround(const Base_s& base, const drCoordinateSystem_s& system) {  // with what stands near it
    constexpr double around = 50;
    geometry::Extrema_c box;
    for (const int bolts : base.bolts) {
        std::vector<int> objects = model().Get<db_bolt_s>(bolts)->parts;
        objects.push_back(bolts);
        for (const int object : objects)
            if (geometry::Extrema_c own; object != base.column && extentIn(system, object, own)) box.Add(own);
    }
    for (const Anchors_s& anchors : anchorsOf(base, system)) box.Add(anchors.box);
    if (!box.IsEmpty()) box.Grow(around);
    return box;
}

Feature_s footOf(const Base_s& base, const drView_s& view) {  // where its axis ends at the bolts; object 0: it isn't there
    Feature_s foot;
    double nearest = 1e300;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(base.column);
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(base.bolts.front());
    for (const int word : {WORK_START, WORK_END}) {
        const auto at = featureAt(base.column, word, view);
        if (!at || line.empty() || places.empty()) continue;
        const double distance = geometry::Distance(word == WORK_START ? line.front() : line.back(), places.front().at);
        if (distance >= nearest) continue;
        nearest = distance;
        foot = {base.column, word, *at};
    }
    for (const int part : model().Get<db_bolt_s>(base.bolts.front())->parts)  // a column of plates has no axis
        if (const auto at = featureAt(part, CENTRE, view); at && !foot.object && part != base.column) foot = {part, CENTRE, *at};
    return foot;
}

std::string sortOf(const Base_s& base, const drView_s& view) {  // equal for bases that can be set out alike
    const Feature_s foot = footOf(base, view);
    if (!foot.object) return std::to_string(base.column);
    const double tolerance = std::max(std::atof(option("QZ_ANCHOR_BOLT_PLAN_DRAWING_TOLERANCE").c_str()), 0.1);
    const auto rounded = [tolerance](double distance) {  // bolts often stand at half a millimetre: none may fall to either side
        return std::lround(distance / tolerance + 0.37);
    };
    std::vector<std::pair<long, long>> places;
    for (const Feature_s& f : boltsOf(base, view))
        places.emplace_back(rounded(f.point.x - foot.point.x), rounded(f.point.y - foot.point.y));
    std::ranges::sort(places);
    std::string sort;
    for (const auto& [x, y] : places) sort += std::to_string(x) + ',' + std::to_string(y) + ' ';
    const geometry::Extrema_c box = boxAround(base, view.system);
    for (const Axis_t along : {X, Y}) {  // lines of the grid that its view shows: the bolts are measured from them, else from its axis
        std::set<long> lines;
        for (const GridPlace_s& place : view.grid.value.grid_on ? ownGridPlaces(view.system, along, box) : std::vector<GridPlace_s>())
            if (place.at >= box.min.*along && place.at <= box.max.*along) lines.insert(rounded(place.at - foot.point.*along));
        if (lines.empty()) lines.insert(0);
        sort += "/ ";
        for (const long line : lines) sort += std::to_string(line) + ' ';
    }
    for (const int bolts : base.bolts) sort += std::to_string(std::lround(model().Get<db_bolt_s>(bolts)->size * 10)) + ' ';
    for (const Anchors_s& anchors : anchorsOf(base, view.system)) sort += std::to_string(std::lround(anchors.length)) + ' ';
    return sort;
}

std::string heightsIn(const Base_s& base) {  // equal for bases that look alike from the side: of its concrete, plates and anchors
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
    const long from = concrete ? rounded(top) : heights.empty() ? 0 : *heights.begin();
    std::string text = concrete ? "z" + std::to_string(from) + ' ' : "";
    for (const long height : heights) text += std::to_string(height - from) + ' ';
    return text;
}

}  // namespace

std::map<int, Feature_s> columnsOnAnchors(const drView_s& view) {
    std::map<int, Feature_s> columns;
    for (const Base_s& base : basesIn(view)) columns.emplace(base.column, footOf(base, view));
    return columns;
}

std::vector<int> ofAnchorPlan(const std::vector<int>& objects) {
    const NamedFilter_c plates("QZ_ANCHOR_BOLT_PLAN_BASEPLATE_FILTER"), others("QZ_ANCHOR_BOLT_PLAN_ADDITIONAL_PARTS_FILTER");
    std::set<int> kept;
    for (const Base_s& base : basesAmong(objects)) {
        kept.insert(base.column);
        for (const int bolts : base.bolts) {
            kept.insert(bolts);
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                if (part == base.column || plates.Takes(part, true)) kept.insert(part);
        }
    }
    std::vector<int> shown;
    std::ranges::copy_if(objects, std::back_inserter(shown), [&](int id) { return kept.contains(id) || others.Takes(id, false); });
    const std::set<int> there(objects.begin(), objects.end());  // only the anchors of a higher base may reach into the plan
    std::ranges::set_difference(kept, there, std::back_inserter(shown));
    return shown;
}

// On stepped or sloping ground bases stand anywhere between their level and where the next one begins.
std::string heightsOfBases(const drCoordinateSystem_s& plan, const drBox_s& box, const std::string& filter) {
    constexpr double everywhere = 1e7, underLevel = 500;  // what stands there belongs to that level
    drBox_s storey = box;
    storey.min.z = -everywhere;
    storey.max.z = everywhere;
    for (const GridPlace_s& level : gridPlaces(plan, &Vector_c::z)) {
        if (level.at < -1) storey.min.z = -underLevel;
        if (level.at > 1) storey.max.z = std::min(storey.max.z, level.at - underLevel);
    }
    geometry::Extrema_c tops;
    for (const Base_s& base : basesAmong(objectsInArea(plan, storey, filter)))
        for (const int bolts : base.bolts) {
            geometry::Extrema_c own;
            if (extentIn(plan, bolts, own) && own.max.z > storey.min.z && own.max.z < storey.max.z) tops.Add(Vector_c{0, 0, own.max.z});
        }
    return tops.IsEmpty() ? "" : std::to_string(std::lround(tops.min.z) - 1) + ' ' + std::to_string(std::lround(tops.max.z) + 1);
}

namespace {

constexpr const char* heightsShown = "__heights of bases";

std::string heightsFor(const drView_s& view) {  // "": it is no plan of anchors
    const bool isPlan = !view.part_id && view.view_type == GR_V_MODEL && view.curve.empty() && isFromAbove(view);
    if (!isPlan || !state().current->Properties().views.IsAnchorPlanDrawing) return {};
    return heightsOfBases(view.system, view.box, all().GetStoredText(view.filter));
}

}  // namespace

drBox_s withAllBases(const drView_s& plan) {
    drBox_s box = plan.box;
    std::istringstream heights(heightsFor(plan));
    if (double lowest, highest; heights >> lowest >> highest) {
        box.min.z = std::min(box.min.z, lowest);
        box.max.z = std::max(box.max.z, highest);
    }
    return box;
}

void noteBases(const drView_s& plan) {
    drView_s whole = plan;
    whole.box = plan.restriction;
    if (const std::string heights = heightsFor(whole); !heights.empty())
        state().current->store.SetAttribute(plan.id, heightsShown, heights);
}

void followBases(drView_s& plan) {
    drView_s whole = plan;
    whole.box = plan.restriction;
    const std::string heights = heightsFor(whole);
    const auto* noted = std::get_if<std::string>(state().current->store.Find(plan.id)->Attribute(heightsShown));
    if (heights.empty() || (noted && *noted == heights)) return;
    plan.restriction = withAllBases(whole);
    noteBases(plan);
}

std::vector<int> concreteUnderBases(const std::vector<int>& anchors) {
    std::vector<int> concrete;
    for (const Base_s& base : basesAmong(anchors))
        if (const int under = concreteUnder(base).concrete; under && !std::ranges::count(concrete, under)) concrete.push_back(under);
    return concrete;
}

int lowestPlateOn(const std::vector<int>& anchors, int column) {
    int lowest = 0;
    double level = 1e300;
    for (const Base_s& base : basesAmong(anchors))
        for (const int bolts : base.column == column ? base.bolts : std::vector<int>())
            for (const int part : model().Get<db_bolt_s>(bolts)->parts) {
                geometry::Extrema_c box;
                if (state().modelLibrary->IsConcrete(part) || !extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, box) || box.min.z >= level)
                    continue;
                level = box.min.z;
                lowest = part;
            }
    return lowest;
}

bool isFromAbove(const drView_s& view) {
    const Vector_c along = view.system.xPoint - view.system.origin, up = view.system.yPoint - view.system.origin;
    return std::abs(geometry::Normalised(geometry::Cross(along, up)).z) > 0.99;
}

namespace {

drView_s viewOf(const Base_s& base, const drView_s& plan, const drCoordinateSystem_s& system, double scale) {
    constexpr double above = 250;  // how much of the column shows from the side
    drView_s view = plan;
    view.id = view.state = view.world = 0;
    view.view_type = GR_V_BOLT;
    view.origin = {};
    view.system = view.display_system = system;
    view.scale = scale > 0 ? scale : 25;
    view.cut_on = 0;
    geometry::Extrema_c box = boxAround(base, system);
    if (isFromAbove(view)) {
        box.min.z = std::min(box.min.z, plan.box.min.z);  // the plan reaches down to the heads of the lowest anchors
        box.max.z = plan.box.max.z;
    } else {
        box.max.y += above;
    }
    view.box = view.display_box = box;
    return view;
}

struct BaseView_s {  // as a plan remembers it
    int view = 0, base = 0;
    bool isFromSide = false;
    std::string shows, name;  // the first one differs when the view is out of date
};

std::string basesKey(int planId) { return keyOf(Note_e::Bases, planId); }

std::vector<BaseView_s> knownBaseViews(int planId) {  // two lines for each
    const model::store::Value_t stored = state().current->store.Meta(basesKey(planId), std::string());
    std::istringstream lines(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::vector<BaseView_s> views;
    for (BaseView_s v; lines >> v.view >> v.base >> v.isFromSide && std::getline(lines, v.shows) && std::getline(lines, v.name);)
        views.push_back(v);
    return views;
}

const drView_s* asBaseView(int id) {  // null: the user has deleted it
    const drView_s* view = state().current->ViewById(id);
    return view && view->view_type == GR_V_BOLT ? view : nullptr;
}

// Who sets them out looks for the sign at the mark of their column: the large view that shows them may be new.
void signOtherAnchors(const drView_s& plan, const std::vector<Base_s>& bases) {
    const std::string key = keyOf(Note_e::Anchors, plan.id);
    const model::store::Value_t stored = state().current->store.Meta(key, std::string());
    std::istringstream lines(std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "");
    std::map<int, std::string> before, now;
    std::string text;
    for (int column = 0; lines >> column && std::getline(lines, text);) before[column] = text;
    for (const Base_s& base : bases) now[base.column] += textOf(anchorsOf(base, plan.system));
    const auto hasOthers = [&](int column) { return before.contains(column) && now.contains(column) && before[column] != now[column]; };
    for (const int id : all().GetObjectIds(GR_O_MARK, plan.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark) || !(hasOthers(mark.model) || std::ranges::any_of(mark.merged, hasOthers))) continue;
        mark.changed = true;
        state().current->store.Update(mark);
        all().PostEvent(GR_E_REBUILD, 0, id, plan.world, GR_O_MARK);
    }
    std::string noted;
    for (const auto& [column, anchors] : now) noted += std::to_string(column) + anchors + '\n';
    state().current->store.SetMeta(key, noted);
}

}  // namespace

std::optional<std::set<int>> baseViewsOf(int planId) {
    if (!std::holds_alternative<std::string>(state().current->store.Meta(basesKey(planId)))) return {};
    std::set<int> views;
    for (const BaseView_s& v : knownBaseViews(planId)) views.insert(v.view);
    return views;
}

std::vector<int> addBaseViews(int planId, const drDrawing_s& d) {
    const drView_s plan = *state().current->ViewById(planId);
    const std::vector<int> objects = objectsInArea(plan.system, plan.box, all().GetStoredText(plan.filter));
    std::map<std::pair<std::string, bool>, std::vector<Base_s>> sorts;  // true: as they are seen from the side
    const std::vector<Base_s> allBases = basesAmong(objects);
    signOtherAnchors(plan, allBases);
    for (const Base_s& base : allBases) {
        const std::string sort = sortOf(base, plan);
        sorts[{sort, false}].push_back(base);
        if (d.views.CreateDetailViews) sorts[{sort + heightsIn(base), true}].push_back(base);
    }
    const std::vector<BaseView_s> before = knownBaseViews(planId);
    std::set<int> kept;
    std::vector<int> changed;
    std::ostringstream now;
    const auto show = [&](const Base_s& base, const std::string& sort, const std::string& name, bool isFromSide) {
        drView_s view = viewOf(base, plan, isFromSide ? systemOfView(plan.system, GR_V_DOWN) : plan.system,
                               isFromSide ? d.views.DetailViewScale : d.views.EnlargedPartViewScale);
        view.name = name;
        std::string shows = sort;
        for (const Vector_c& p : {view.box.min, view.box.max})
            for (const double at : {p.x, p.y, p.z}) shows += ' ' + std::to_string(std::lround(at * 10 + 0.37));
        const auto old =
            std::ranges::find_if(before, [&](const BaseView_s& v) { return v.base == base.Key() && v.isFromSide == isFromSide; });
        const drView_s* there = old == before.end() ? nullptr : asBaseView(old->view);
        const double higher = there ? view.system.origin.z - there->system.origin.z : 0;
        const bool isLeftBehind = std::abs(higher) > 1;  // earlier releases moved the plan alone
        if (isLeftBehind) {
            moveWithDetails(*there, {0, 0, higher});
            there = asBaseView(old->view);
        }
        int id = old == before.end() ? 0 : old->view;
        const bool isOther = !id || old->shows != shows || isLeftBehind;
        if (there && (isOther || old->name != name)) {  // what the user has added stays
            drView_s own = *there;
            if (own.name == old->name) own.name = name;
            if (isOther) {
                own.box = view.box;
                own.display_box = view.display_box;
                keepMiddle(own, *there);
            }
            state().current->store.Update(own);
            all().PostEvent(GR_E_VIEW_LABELS, 0, id, own.world, GR_O_DRAWING_VIEWS);
            if (isOther) {
                followSettings(id);
                changed.push_back(id);
            }
        } else if (!there && isOther) {
            id = addView(view, shownIn(view, KIND_GENERAL));
            changed.push_back(id);
        }
        kept.insert(id);
        now << id << ' ' << base.Key() << ' ' << isFromSide << shows << '\n' << name << '\n';
    };
    for (const auto& [key, bases] : sorts) {
        const auto& [sort, isFromSide] = key;
        std::set<std::string, tools::NaturalOrder_s> marks;
        for (const Base_s& base : bases) marks.insert(all().GetPositionText(base.column, 1));
        std::string name = std::to_string(bases.size()) + " x";
        for (const std::string& mark : marks) name += ' ' + mark;
        name += textOf(anchorsOf(bases.front(), plan.system));
        if (!footOf(bases.front(), plan).object || boxAround(bases.front(), plan.system).IsEmpty()) continue;
        if (isFromSide) name += ", " + callbacks().GetLabelString("albl_from_the_side");
        show(bases.front(), ' ' + sort, name, isFromSide);
    }
    for (const BaseView_s& v : before)
        if (!kept.contains(v.view) && asBaseView(v.view)) all().DeleteObjectById(v.view);
    state().current->store.SetMeta(basesKey(planId), now.str());
    return changed;
}

namespace {

// At its left edge, or that of the view; in a pocket below the anchors
std::optional<Feature_s> topOfConcrete(const Base_s& base, const drView_s& view) {
    constexpr int upperLeft = 4;
    constexpr double same = 0.5;
    const auto [concrete, top] = concreteUnder(base);
    const auto corner = concrete ? featureAt(concrete, upperLeft, view) : std::nullopt;
    if (!corner) return {};
    const double height = geometry::TransformPoint(systemOf(view.system).toLocal, {0, 0, top}).y;
    if (std::abs(height - corner->y) < same) return Feature_s{concrete, upperLeft, {std::max(corner->x, view.box.min.x), corner->y, 0}};
    geometry::Extrema_c rods;
    for (const Anchors_s& anchors : anchorsOf(base, view.system)) rods.Add(anchors.box);
    return Feature_s{concrete, 0, {rods.min.x, height, 0}};
}

}  // namespace

void dimensionBase(int viewId, const drDrawing_s& d) {  // each way the bolts and the grid lines or the column's axis between them
    const drView_s view = *state().current->ViewById(viewId);
    const std::vector<Base_s> bases = basesIn(view);  // its own, and what stands close to it
    if (bases.empty()) return;
    const Base_s& base = std::ranges::min(bases, {}, [&view](const Base_s& b) {
        const drBox_s box = viewOf(b, view, view.system, view.scale).box;
        return geometry::Distance(box.min, view.box.min) + geometry::Distance(box.max, view.box.max);
    });
    const drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    const auto addWhereFree = [&](const std::vector<Feature_s>& points, const Vector_c& up, double steps, double beyond,
                                  const std::vector<Rect_s>& taken) {
        constexpr double most = 6, farther = 0.4;
        for (; steps <= most; steps += farther) {
            const int set = tiedSet(view.world, points, up, steps * step + beyond, pattern);
            if (!set || !coversAny(set, taken)) return;
            if (steps + farther <= most) all().DeleteObjectById(set);
        }
    };
    if (!isFromAbove(view)) {  // how high its plates lie, how deep the anchors reach
        std::vector<Feature_s> edges;
        for (const Anchors_s& anchors : anchorsOf(base, view.system))
            for (const double end : {anchors.box.min.y, anchors.box.max.y}) edges.push_back({0, 0, {anchors.box.max.x, end, 0}});
        for (const int bolts : base.bolts)
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                for (const int corner : {2, 3})
                    if (const auto at = featureAt(part, corner, view); at && part != base.column) edges.push_back({part, corner, *at});
        if (edges.empty()) return;
        edges = inOrder(edges, Y);
        double farthest = -1e300;
        for (const Feature_s& f : edges) farthest = std::max(farthest, f.point.x);
        const double beyond = (view.box.max.x - farthest) / view.scale;  // where no line of the grid runs through its figures
        const auto top = topOfConcrete(base, view);                      // by which the anchors are set
        const Feature_s face{0, 0, {farthest, top ? top->point.y : 0, 0}}, above = edges.back();
        if (top) {
            edges.push_back(face);
            edges = inOrder(edges, Y);
        }
        if (edges.size() > 1) tiedSet(view.world, edges, {1, 0, 0}, step + beyond, pattern);
        if (top)
            addWhereFree({face, above}, {1, 0, 0}, 2.6, beyond, takenIn(view.world));  // figures of thin plates stand beside their line
        constexpr Vector_c besideIt{-22, -10, 0};                                      // below the label of the storey
        if (top) markLevel(view, *top, besideIt);
        return;
    }
    for (const Axis_t axis : {X, Y}) {
        std::vector<Feature_s> bolts = boltsOf(base, view);
        const size_t count = bolts.size();
        addGridPoints(bolts, view, axis);
        if (bolts.size() == count)
            if (const Feature_s foot = footOf(base, view); foot.object) bolts.push_back(foot);
        const Vector_c up = axis == X ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        const double border = Dot(view.box.max, up);
        double farthest = -1e300;
        bolts = inOrder(bolts, axis);
        for (const Feature_s& f : bolts) farthest = std::max(farthest, Dot(f.point, up));
        constexpr double ofCloud = 1.6;  // which may come around a figure
        std::vector<Rect_s> taken;
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            for (const Rect_s& text : textsOf(id)) taken.push_back(text.Grown(ofCloud));
        addWhereFree(bolts, up, 1, (border - farthest) / view.scale, taken);
    }
}

}  // namespace drawings

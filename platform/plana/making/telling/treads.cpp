// Stairs: treads between their stringers, and flights that are cast in one piece.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

Gatherer_c::Stair_s Gatherer_c::StairOf(int part) const {
    Stair_s stair;
    const bool isUpright = directionOf(view, Y).z > 0.9999;
    if (!isUpright || !state().modelLibrary->IsConcrete(part) || !state().modelLibrary->IsContourPlate(part)) return stair;
    std::vector<Feature_s> corners = featuresOf(part, view);
    std::erase_if(corners, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
    constexpr size_t leastCorners = 8;  // of three steps
    if (corners.size() < leastCorners) return stair;
    const auto length = [&](size_t i) { return geometry::Distance(corners[i].point, corners[(i + 1) % corners.size()].point); };
    size_t longest = 0;
    for (size_t i = 1; i < corners.size(); ++i)
        if (length(i) > length(longest)) longest = i;
    Feature_s low = corners[longest], high = corners[(longest + 1) % corners.size()];
    if (low.point.y > high.point.y) std::swap(low, high);
    const Vector_c along = geometry::Normalised(high.point - low.point), across{-along.y, along.x, 0};
    constexpr double least = 0.2;
    if (std::min(std::abs(along.x), along.y) < least) return stair;
    stair.slope = {low, high};
    const auto away = [&](const Feature_s& f) { return std::abs(Dot(f.point - low.point, across)); };
    std::ranges::sort(corners, {}, away);
    size_t first = 2;  // after those of the slope itself
    while (first + 2 < corners.size() && away(corners[first + 2]) - away(corners[first]) > 1) ++first;
    if (first + 2 >= corners.size()) return stair;
    std::ranges::copy_if(corners, std::back_inserter(stair.inner),
                         [&](const Feature_s& f) { return std::abs(away(f) - away(corners[first])) < 1; });
    std::ranges::sort(stair.inner, {}, [](const Feature_s& f) { return f.point.x; });
    return stair;
}

// One that slants across the main part, as the tread of a stair: where it begins, and how high its ends lie.
void Gatherer_c::GatherTread(int part, const Extrema_c& own, Lines_c& lines) {
    enum Edge_e { MIDDLE = 2, LAST = 3 };
    Feature_s left = cornerOf(part, own, false, false);
    const Feature_s right = cornerOf(part, own, true, false);
    const bool isFin = IsFin(part);
    if (isFin)
        left = EndsOfPlate(part)->first;
    else if (const auto foot = IsSteep(part) ? featureAt(part, TURNED_CORNER, view) : std::nullopt)
        left = {part, TURNED_CORNER, *foot};
    lines.Put(part, {settings.PartPositionTo == MIDDLE ? Feature_s{part, CENTRE, (own.min + own.max) / 2}
                     : settings.PartPositionTo == LAST ? right
                                                       : left});
    if (settings.pos_sec == 1 && settings.sec_part_dim_dir == 1) return;
    Chain_s across{.kind = Chain_s::OfOne, .axis = Y, .points = {left, cornerOf(part, own, false, true)}, .below = true};
    across.beyond = true;
    if (!isFin) Add(across);
    treads[all().GetPositionText(part, 2)].push_back(left);
}

// Steps are rarely quite parallel to their stringer. Where they go evenly, the first and the last tell where all of them lie.
void Gatherer_c::LeaveOutTreads() {
    constexpr double even = 0.5;
    for (auto& [mark, row] : treads) {
        std::ranges::sort(row, {}, [](const Feature_s& f) { return f.point.x; });
        const Feature_s &first = row.front(), &last = row.back();
        const Vector_c way = last.point - first.point;
        const auto isOnLine = [&](const Feature_s& f) {
            return std::abs(first.point.y + (f.point.x - first.point.x) / way.x * way.y - f.point.y) < even;
        };
        if (row.size() < 3 || way.x < 1 || !std::ranges::all_of(row, isOnLine)) {
            TellLean(row);
            continue;
        }
        TellSteps(row);
        TellSlope(row);
        std::set<int> told{first.object, last.object}, others;
        if (std::abs(way.y) < even) told = {std::ranges::min(row, {}, &Feature_s::object).object};
        for (const Feature_s& f : row)
            if (!told.contains(f.object)) others.insert(f.object);
        std::erase_if(chains, [&](const Chain_s& chain) {
            return chain.kind == Chain_s::OfOne && chain.axis == Y && others.contains(chain.points.front().object);
        });
    }
}

// Equal steps have a line of their own, which tells the distance once: among posts and rails nobody would see that they are equal.
void Gatherer_c::TellSteps(const std::vector<Feature_s>& row) {
    constexpr double even = 0.5;
    const double step = (row.back().point.x - row.front().point.x) / double(row.size() - 1);
    for (size_t i = 1; i < row.size(); ++i)
        if (std::abs(row[i].point.x - row[i - 1].point.x - step) > even) return;
    const auto isStep = [&row](const Feature_s& f) { return std::ranges::count(row, f.object, &Feature_s::object) > 0; };
    const auto common = std::ranges::find_if(chains, [&](const Chain_s& chain) {
        return chain.kind == Chain_s::Gathered && chain.axis == X && std::ranges::any_of(chain.points, isStep);
    });
    if (common == chains.end() || std::ranges::all_of(common->points, isStep)) return;
    Chain_s own = *common;
    std::erase_if(own.points, std::not_fn(isStep));
    own.ofSteps = true;
    std::erase_if(common->points, isStep);
    chains.insert(common, own);
}

// Who welds treads into a lying stringer sets them by their slope, and checks how high and how deep a step is.
void Gatherer_c::TellSlope(const std::vector<Feature_s>& row) {
    const auto normal = normalOf(row.back().object, view.system);
    if (!normal) return;
    const Vector_c up = *normal * (normal->y < 0 ? -1.0 : 1.0), level{up.y, -up.x, 0};
    const auto edgeOf = [&](const Feature_s& tread, double side) {  // of its upper face
        Feature_s edge{tread.object, 0, {}};
        for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
            if (const auto at = featureAt(tread.object, word, view); at && (!edge.word || Dot(*at - edge.point, up + level * side) > 0))
                edge = {tread.object, word, *at};
        return edge;
    };
    const Feature_s from = edgeOf(row.back(), -1), to = edgeOf(row.back(), 1);
    if (!from.word) return;
    TellAngle(from, to);
    if (std::abs(geometry::TransformDirection(systemOf(view.system).toGlobal, up).z) < 0.9999) return;
    const std::vector<Feature_s> step{edgeOf(row.end()[-3], -1), edgeOf(row.end()[-2], -1)};
    AddSkewed({step, level, up});
    AddSkewed({step, up, level * (level.y < 0 ? -1.0 : 1.0)});
}

// Plates that are no steps, such as the shear tabs of joists that hang plumb on a sloping girder: one tells it for all that lean alike.
void Gatherer_c::TellLean(const std::vector<Feature_s>& row) {
    std::vector<Vector_c> told;
    for (const Feature_s& plate : row) {
        const auto normal = normalOf(plate.object, view.system);
        const auto isAlike = [&normal](const Vector_c& other) { return std::abs(Dot(other, *normal)) > square; };
        if (!normal || std::ranges::any_of(told, isAlike)) continue;
        told.push_back(*normal);
        if (const auto ends = EndsOfPlate(plate.object)) TellAngle(ends->first, ends->second);
    }
}

// Of its longer edge: the one that lies on the main part first
std::optional<std::pair<Feature_s, Feature_s>> Gatherer_c::EndsOfPlate(int plate) const {
    const int foot = TURNED_CORNER + (IsSteep(plate) ? 1 : 3), tip = TURNED_CORNER + 2;
    const auto from = featureAt(plate, foot, view), to = featureAt(plate, tip, view);
    if (!from || !to) return {};
    const std::pair ends{Feature_s{plate, foot, *from}, Feature_s{plate, tip, *to}};
    const double middle = (main.min.y + main.max.y) / 2, first = from->y - middle, second = to->y - middle;
    const bool isTurned = first * second > 0 && std::abs(first) > std::abs(second);
    return isTurned ? std::pair(ends.second, ends.first) : ends;
}

// It stands out from the web or a side of the main part. Its holes are told along it, from there.
bool Gatherer_c::IsFin(int plate) const {
    const auto ends = EndsOfPlate(plate);
    if (!ends || !IsSteep(plate) || !settings.screw_sec_internal || state().modelLibrary->GetBolts(plate).empty()) return false;
    constexpr double web = 20, gap = 5;
    const double middle = (main.min.y + main.max.y) / 2, foot = std::abs(ends->first.point.y - middle);
    return std::abs(ends->second.point.y - middle) > foot && (foot < web || std::abs(foot - (main.max.y - main.min.y) / 2) < gap);
}

bool Gatherer_c::IsSteep(int plate) const {
    const auto normal = normalOf(plate, view.system);
    return normal && std::abs(normal->x) > std::abs(normal->y);
}

}  // namespace drawings

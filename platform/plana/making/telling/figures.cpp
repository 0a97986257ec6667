// Radii and angles.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/ring.h"
#include "plana/making/round_walls.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

// Radii and angles are gathered part by part from what turnsOf finds in this view. Turns that
// merely follow a tube are struck out first; the rest go through the settings, and what is left
// lands in figures if isBestView prefers this view. Angles are told of the main part alone, radii
// also of the others. IsFittedToTube, IsSquare and FallBeside are tests on one turn and change
// nothing.
void Gatherer_c::GatherFigures() {
    const double largest = doubleOption("QZ_MAX_AUTOMATIC_RADIUS_DIMENSION", 0);
    std::set<std::pair<int, long>> falls;  // that upright sides of openings tell, each once
    for (const int part : parts) {
        std::vector<Turn_s> turns = turnsOf(part, view.system);
        const bool isCoped = part != parts.front() && isRoundBar(part) && !state().modelLibrary->IsPolybeam(part) && !isAlongArc(part);
        if (isCoped) std::erase_if(turns, [](const Turn_s& turn) { return !turn.IsAngle(); });  // by the tube on which it stands
        if (part != parts.front()) std::erase_if(turns, [this](const Turn_s& turn) { return IsFittedToTube(turn); });
        // Asked after both erasures, so that a face radius struck out above can't suppress the
        // line radii that remain.
        const bool hasFaces = std::ranges::any_of(turns, [part](const Turn_s& turn) { return radiusOf(part, turn) == RADIUS_OF_FACE; });
        for (const Turn_s& turn : turns) {
            if (turn.from != Turn_s::ANY && turn.from != (settings.main_part_bevel_angle == 1 ? Turn_s::LENGTH : Turn_s::SQUARE)) continue;
            // With the default 0 there is no limit; otherwise the distance from the centre to the
            // first point counts as the radius.
            if (!turn.IsAngle() && largest > 0 && geometry::Distance(turn.centre, turn.points[0]) > largest) continue;
            const RadiusOf_e of = radiusOf(part, turn);
            if (hasFaces && of == RADIUS_OF_LINE) continue;
            const bool isRadiusWanted = settings.main_part_radius_dims || of == RADIUS_OF_FACE;
            if (turn.IsAngle() ? settings.main_part_bevel != 2 || part != parts.front() : !isRadiusWanted) continue;
            const bool isPlate = state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part);
            if (turn.IsAngle() && isPlate && boolOption("QZ_BEVEL_DIMENSIONS_FOR_PROFILES_ONLY")) continue;
            if (turn.IsAngle() && state().modelLibrary->IsConcrete(part) && IsSquare(turn)) continue;  // formwork is, unless told
            const bool here = isBestView(view, [&](const drView_s& other) {
                const std::vector<Turn_s> seen = turnsOf(part, other.system);
                Extrema_c box;
                if (turn.isCompound && !LooksAlong(other)) return unseen;
                if (!std::ranges::count(seen, turn.word, &Turn_s::word) || !extentIn(other.system, part, box)) return unseen;
                return scoreIn(other, box, (box.max.x - box.min.x) * (box.max.y - box.min.y) / 10);
            });
            const bool isOfFloor = here && turn.IsAngle() && isPlate && state().modelLibrary->IsConcrete(part);
            // The fall is noted only for a turn that this view tells, so a turn left to another
            // view can't use it up. Without a fall the figure stays.
            if (const auto fall = isOfFloor ? FallBeside(turn) : std::nullopt; fall && !falls.emplace(part, *fall).second) continue;
            if (here) figures.push_back({part, turn});
        }
    }
}

// As the foot of a fin plate is cut: whoever has the tube needs no radius.
bool Gatherer_c::IsFittedToTube(const Turn_s& turn) const {
    constexpr double gap = 5;
    if (turn.IsAngle() || !IsSeenAlongMain() || !isRoundBar(parts.front())) return false;
    const Vector_c middle = (main.min + main.max) / 2;
    const bool isRoundIt = std::hypot(turn.centre.x - middle.x, turn.centre.y - middle.y) < 1;
    // On a tube 200 wide a turn round its middle with radius 103 is fitted, being 3 off; one of
    // 106 is kept.
    return isRoundIt && std::abs(geometry::Distance(turn.centre, turn.points[0]) - (main.max.x - main.min.x) / 2) < gap;
}

std::optional<long> Gatherer_c::FallBeside(const Turn_s& upright) const {
    std::array<Vector_c, 2> legs;
    for (size_t i = 0; i < 2; ++i)
        legs[i] = geometry::TransformDirection(systemOf(view.system).toGlobal, geometry::Normalised(upright.points[i] - upright.centre));
    constexpr double plumb = 1 - 1e-6;
    if (std::ranges::none_of(legs, [](const Vector_c& leg) { return std::abs(leg.z) > plumb; })) return {};
    // How far the angle is from a right one: at a fall of 2 percent the sides stand at 88.85 and
    // 91.15 degrees, and both give 115, so the caller tells them once. Without the clamp, rounding
    // could carry the product past 1, where asin gives no number.
    return std::lround(std::abs(std::asin(std::clamp(Dot(legs[0], legs[1]), -1., 1.))) * 18000 / std::numbers::pi);
}

bool Gatherer_c::IsSquare(const Turn_s& turn) {
    // Passes within about 0.06 degrees of a right angle: 89.95 does, 89.9 doesn't.
    return std::abs(Dot(geometry::Normalised(turn.points[0] - turn.centre), geometry::Normalised(turn.points[1] - turn.centre))) < 0.001;
}

}  // namespace drawings

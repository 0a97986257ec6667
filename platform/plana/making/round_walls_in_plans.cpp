#include "plana/making/round_walls_in_plans.h"

#include <array>
#include <cmath>
#include <set>
#include <string>

#include "corpa/model/model.h"
#include "plana/making/along_arc.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr std::array distances{14.0, 18.0, 22.0, 28.0};  // on paper: the figure stands beyond the wall

void tellRadius(const drView_s& view, int wall, const Turn_s& face, const drDimension_s& pattern) {
    constexpr int radius = 4;
    const std::vector<Rect_s> taken = takenIn(view.world);
    for (const double distance : distances) {
        drDimension_s d = pattern;
        d.main_type = radius;
        d.sub_type.Take(1);
        d.distance = distance;
        const int set = figureSet(view.world, wall, face, d);
        if (!set || distance == distances.back() || !coversAny(set, taken)) return;
        all().DeleteObjectById(set);
    }
}

}  // namespace

void dimensionRoundWalls(const drView_s& view, const drDrawing_s& d, bool isNew) {
    constexpr int wall = 7;  // tens of its kind
    const std::string key = keyOf(Note_e::RoundWalls, view.id);
    const model::store::Value_t told = state().current->store.Meta(key);
    if (!isFromAbove(view) || (!isNew && !std::holds_alternative<std::string>(told))) return;
    std::set<int> known = numbersIn(told);
    const drDimension_s pattern = patternOf(d.dimensions);
    using Place_t = std::array<long, 4>;
    const auto placeOf = [](const Turn_s& face) {
        const Vector_c &c = face.centre, &p = face.points[0];
        return Place_t{std::lround(c.x), std::lround(c.y), std::lround(p.x), std::lround(p.y)};
    };
    std::set<Place_t> places;  // walls above each other have one figure
    for (const int part : known)
        for (const Turn_s& face : model().Get<db_part_s>(part) ? turnsOf(part, view.system) : std::vector<Turn_s>())
            if (radiusOf(part, face) == RADIUS_OF_FACE) places.insert(placeOf(face));
    for (const int part : partsIn(view)) {
        const auto* record = model().Get<db_part_s>(part);
        const bool isWall = record && record->kind / 10 == wall && isAlongArc(part);
        if (!isWall || !state().modelLibrary->IsConcrete(part) || !known.insert(part).second) continue;
        for (const Turn_s& face : turnsOf(part, view.system))
            if (radiusOf(part, face) == RADIUS_OF_FACE && places.insert(placeOf(face)).second) tellRadius(view, part, face, pattern);
    }
    std::string now;
    for (const int part : known) now += std::to_string(part) + ' ';
    state().current->store.SetMeta(key, now);
}

}  // namespace drawings

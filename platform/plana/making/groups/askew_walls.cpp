// Walls that stand askew: their length and doors are told along these, and the angle at which they stand.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/askew_walls.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/round_walls.h"
#include "plana/making/shapes.h"
#include "plana/making/turned_grids.h"
#include "plana/state.h"

namespace drawings {

namespace {

// The note holds three fields for each wall and is read back with >>, so none may be empty: the
// dash fills the place of the jambs. The entry "0 all -" belongs to no wall and is only a mark.
constexpr const char *withoutDoors = "-", *alsoWithoutDoors = "all";  // the latter: plans of earlier releases tell no length of such walls

bool isDoor(const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; }

// Against the axis of the plan that lies nearer
void tellAngle(const drView_s& view, const AskewWall_s& wall, const drDimension_s& pattern, const InnerRoom_c& room) {
    const Feature_s &corner = wall.points.front(), &end = wall.points.back();
    const Vector_c way = end.point - corner.point;
    const bool isLevel = std::abs(way.x) > std::abs(way.y);
    const Vector_c axis = isLevel ? Vector_c{std::copysign(1, way.x), 0, 0} : Vector_c{0, std::copysign(1, way.y), 0};
    // The points are passed so that the angle runs counter-clockwise from the first to the second:
    // for a way of (3,1) the axis comes first, for (3,-1) the end of the wall.
    const bool isLeftTurn = geometry::Cross(axis, way).z > 0;
    // Distances on paper, in order of preference. A set that is not clear is deleted before the
    // next try, so if none fits the wall gets no angle.
    for (const double distance : {30.0, 40.0, 22.0, 50.0, 60.0}) {
        const Feature_s level{corner.object, 0, corner.point + axis * distance * view.scale};
        const int set = angleSet(view.world, {isLeftTurn ? level : end, isLeftTurn ? end : level, corner}, distance, pattern);
        if (!set || room.IsClear(set)) return;
        all().DeleteObjectById(set);
    }
}

}  // namespace

// Each wall once; plans of earlier releases stay as they are. Doors that come later come into the line.
void dimensionAskewWalls(const drView_s& view, const drDimensionSettings_s& settings, double step, bool isNew) {
    const std::string key = keyOf(Note_e::AskewWalls, view.id);
    const model::store::Value_t note = state().current->store.Meta(key);
    const auto* told = std::get_if<std::string>(&note);
    if (!isFromAbove(view) || (!isNew && !told)) return;
    constexpr int angle = 3;
    const drDimension_s pattern = patternOf(settings), anglePattern = patternOf(settings, angle);
    const TurnedGrids_c turned(view);
    // Empty jambs mean a wall that has no entry yet, which sets it apart from one told without
    // doors.
    struct Known_s {
        int set = 0;
        std::string jambs;  // "word,word,"
    };
    std::map<std::string, Known_s> known;
    std::istringstream in(told ? *told : "");
    Known_s one;
    for (std::string wall; in >> one.set >> wall >> one.jambs;) known[wall] = one;
    const std::vector<int> parts = partsIn(view);
    const bool areAllTold = isNew || known.contains(alsoWithoutDoors);
    std::string now = areAllTold ? std::string("0 ") + alsoWithoutDoors + ' ' + withoutDoors + ' ' : "";
    for (const int part : parts)
        for (const AskewWall_s& wall : askewWallsOf(view, part)) {
            const bool hasDoors = std::ranges::any_of(wall.points, isDoor);
            // A wall passed over here does not get into the new note either, and counts as new
            // once it qualifies.
            if (!hasDoors && (!areAllTold || wall.points.size() < 2 || turned.Hold(part))) continue;
            auto [set, before] = known[wall.name];
            std::string jambs;
            std::vector<Feature_s> added;
            for (const Feature_s& f : wall.points) {
                if (!isDoor(f)) continue;
                const std::string word = std::to_string(f.word) + ',';
                // The comma in front keeps 10001 from being found within 110001.
                if ((',' + before).find(',' + word) == before.npos) added.push_back(f);
                jambs += word;
            }
            if (!hasDoors) jambs = withoutDoors;
            const bool isThere = set && state().current->store.Find(set);  // else the user has deleted it
            // A set that is kept or placed by hand is not made anew: jambs that have come since
            // are only added to it.
            if (isThere && (isSetKept(set) || hasHandPlace(set))) {
                for (const Feature_s& f : added) addPoint(set, f);
            } else if (before.empty() || (isThere && jambs != before)) {
                // Deleted before the room is worked out, so that the old set cannot stand in the
                // way of its successor.
                if (isThere) all().DeleteObjectById(set);
                const InnerRoom_c room(view, wallsAmong(parts));
                set = insideSet(view, {.points = wall.points, .inside = true, .isOfWall = true}, hasDoors ? wall.out : -wall.out, step,
                                pattern, room);
                // Only a wall without an entry gets here with before empty, so an angle that is
                // deleted later does not come back with the next run.
                if (before.empty() && areAllTold && !turned.Hold(part))
                    tellAngle(view, wall, anglePattern, InnerRoom_c(view, wallsAmong(parts)));
                // In a new plan nothing is clouded. Later, each dimension that ends at an added
                // jamb is, also in a wall told for the first time.
                for (drDimension_s& d : isNew ? std::vector<drDimension_s>() : dimensionsOf({set})) {
                    const auto isOfIt = [&d](const Feature_s& f) { return d.bases[0].word == f.word || d.bases[1].word == f.word; };
                    if (std::ranges::none_of(added, isOfIt)) continue;
                    d.clouds.push_back(d.points.back());
                    state().current->store.Update(d);
                }
            }
            // Written even if the set is gone: as the jambs are then filled in, neither branch
            // above runs for it again, and what the user has deleted stays deleted.
            now += std::to_string(set) + ' ' + wall.name + ' ' + jambs + ' ';
        }
    state().current->store.SetMeta(key, now);
}

}  // namespace drawings

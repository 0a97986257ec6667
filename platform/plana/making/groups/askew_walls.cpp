// Doors in walls that stand askew are told along these.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "plana/commands/helpers.h"
#include "plana/making/askew_walls.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/shapes.h"
#include "plana/state.h"

namespace drawings {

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

}  // namespace drawings

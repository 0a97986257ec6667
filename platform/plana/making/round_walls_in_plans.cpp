/*
 * Dimensions round concrete walls and strip footings in plans: the radii of their faces and, for
 * walls, the openings at the height of the cut. Parts that were told once are noted in the store
 * under a key of the view, and later calls handle only those that have been added. Faces are
 * compared by centre and radius, so that parts on the same circle share one figure. The radius
 * figure is tried at several distances until it covers nothing, and steel rims get theirs in the
 * same way.
 */
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/family.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/openings.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Chains stand around the plan, and go on moving until they have room.
std::vector<Rect_s> roomOfChains(const drView_s& view) {
    // Four strips left, right, below and above the plan, so large that a figure reaching beyond
    // its box on paper always meets one of them.
    constexpr double far = 1e4;
    const drBox_s box = ViewMap_c(view).PaperBox();
    return {{-far, -far, box.min.x, far}, {box.max.x, -far, far, far}, {-far, -far, far, box.min.y}, {-far, box.max.y, far, far}};
}

}  // namespace

// Makes one radius figure and moves it until it is clear of what stands there. The last distance
// is accepted in any case, so a figure is not dropped for want of room.
void tellRadius(const drView_s& view, int wall, const Turn_s& face, bool isInner, const drDimension_s& pattern) {
    constexpr int radius = 4;
    constexpr double fromCentre = -1;
    std::vector<Rect_s> taken = takenIn(view.world);
    std::ranges::copy(roomOfChains(view), std::back_inserter(taken));
    std::vector distances{14.0, 18.0, 22.0, 28.0};  // on paper: the figure stands beyond the wall
    const auto isShown = [&](double Vector_c::*axis) {
        return face.centre.*axis > view.box.min.*axis && face.centre.*axis < view.box.max.*axis;
    };
    // The place at the centre can only be used if the plan shows the centre. It is the first
    // choice for an inner face and the last resort for an outer one, so it also decides which try
    // is final.
    if (isShown(&Vector_c::x) && isShown(&Vector_c::y)) distances.insert(isInner ? distances.begin() : distances.end(), fromCentre);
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

// Answers nothing for a part without a turn that counts as a face; otherwise the centre of the
// first such turn gives the directions for all openings.
std::vector<RoundDoor_s> doorsInRoundWall(const drView_s& view, int part) {
    std::vector<RoundDoor_s> doors;
    const std::vector<Turn_s> turns = turnsOf(part, view.system);
    const auto face = std::ranges::find_if(turns, [part](const Turn_s& turn) { return radiusOf(part, turn) == RADIUS_OF_FACE; });
    if (face == turns.end()) return doors;
    const double cutAt = topShownOf(view, part);
    for (const Cut_s& cut : openingsOf(part, view.system)) {
        // The cut must pass through the opening; one whose edge lies just at the height of the cut
        // still counts.
        if (!cut.name.starts_with('c') || cut.edgeOn < 2 || cut.box.min.z > cutAt || cut.box.max.z < cutAt) continue;
        const Vector_c middle = (cut.box.min + cut.box.max) / 2, way = middle - face->centre;
        // Out points level from the centre of the wall through the middle of the opening, along is
        // square to it: out (1, 0) gives along (0, -1).
        const Vector_c out = geometry::Normalised({way.x, way.y, 0}), along{out.y, -out.x, 0};
        const auto isOutside = [&](const Feature_s& f) { return geometry::Dot(f.point - middle, out) > 0; };
        const std::vector<Feature_s> jambs = jambsOf(cut, view, cutAt, along, out, isOutside);
        // A single jamb has nothing to be measured to.
        if (jambs.size() > 1) doors.push_back({jambs, out});
    }
    return doors;
}

void dimensionRoundWalls(const drView_s& view, const drDrawing_s& d, bool isNew) {
    const std::string key = keyOf(Note_e::RoundWalls, view.id);
    const model::store::Value_t told = state().current->store.Meta(key);
    if (!isFromAbove(view) || (!isNew && !std::holds_alternative<std::string>(told))) return;
    std::set<int> known = numbersIn(told);
    const drDimension_s pattern = patternOf(d.dimensions);
    using Circle_t = std::array<long, 3>;
    const auto circleOf = [](const Turn_s& face) {
        // Rounded to whole units, so that tiny differences in computing don't make two circles of
        // one.
        const Vector_c& c = face.centre;
        return Circle_t{std::lround(c.x), std::lround(c.y), std::lround(geometry::Distance(c, face.points[0]))};
    };
    std::set<Circle_t> circles;  // a ring of walls has one figure for each, and so have walls above each other
    // The circles of parts told earlier are worked out anew, as only part numbers are noted. A
    // wall added to an old ring then gets no second figure. Parts that are gone are passed over.
    for (const int part : known)
        for (const Turn_s& face : model().Get<db_part_s>(part) ? turnsOf(part, view.system) : std::vector<Turn_s>())
            if (radiusOf(part, face) == RADIUS_OF_FACE) circles.insert(circleOf(face));
    for (const int part : partsIn(view)) {
        const auto* record = model().Get<db_part_s>(part);
        const bool isWall = record && familyOf(*record) == Family_e::Wall;
        // The insertion must be the last test: before the others it would note parts that get no
        // figures here, and they would be skipped if they became round walls later.
        if (!record || !(isWall || familyOf(*record) == Family_e::StripFooting) || !isAlongArc(part) ||
            !state().modelLibrary->IsConcrete(part) || !known.insert(part).second)
            continue;
        std::vector<Turn_s> faces = turnsOf(part, view.system);
        std::erase_if(faces, [part](const Turn_s& turn) { return radiusOf(part, turn) != RADIUS_OF_FACE; });
        for (const Turn_s& face : faces) {
            // With faces at 5000 and 5300, the one at 5000 is inner, as another lies farther out;
            // the one at 5300 is not.
            const auto isOutside = [&](const Turn_s& other) { return circleOf(other)[2] > circleOf(face)[2]; };
            const bool isInner = std::ranges::any_of(faces, isOutside);  // its figure would stand on the wall
            if (circles.insert(circleOf(face)).second) tellRadius(view, part, face, isInner, pattern);
        }
        constexpr double beside = 8;
        // Openings are told for walls only, and for each newly noted wall even if its circles
        // already had their figures.
        for (const RoundDoor_s& door : isWall ? doorsInRoundWall(view, part) : std::vector<RoundDoor_s>())
            tiedSet(view.world, door.jambs, door.out, beside, pattern);
    }
    std::string now;
    for (const int part : known) now += std::to_string(part) + ' ';
    state().current->store.SetMeta(key, now);
}

}  // namespace drawings

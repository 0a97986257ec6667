/*
 * Keeps cuts that are copies of a floor plate equal to it when that floor changes.
 * CutsWithFloors_c pairs them by id while they still match, and Follow copies the new shape
 * afterwards. The noted floors go another way: the floor's former record is kept, and
 * CutWithNotedFloors recognises the cuts in the walls by it. Either way a copy is known by its
 * shape alone, so the old state has to be caught before it is lost.
 */
#include "corpa/objects/cuts_with_floors.h"

#include <algorithm>
#include <map>
#include <memory>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/store/as.h"
#include "voluma/pieces.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

bool isSameCorner(const db_corner_s& a, const db_corner_s& b) { return geometry::Distance(a.p, b.p) < PointTolerance; }

// Corners are compared in order from the first: the same outline begun at another corner is no
// copy. Profile and depth have to be exactly equal.
bool isCopyOf(const db_part_s& cut, const db_part_s& floor) {
    return cut.profile == floor.profile && cut.place.depth == floor.place.depth &&
           std::ranges::equal(cut.contour, floor.contour, isSameCorner);
}

// By the floor's id, its record before the first noted change: a floor that goes from 200 to 250
// and then to 300 stays here with 200, as its cuts still have that.
std::map<int, std::shared_ptr<const store::Record_s>> formerFloors;

void giveShapeOf(const db_part_s& floor, int cut) {
    edit<db_part_s>(cut, [contour = floor.contour, profile = floor.profile, place = floor.place](db_part_s& one) {
        one.contour = contour;
        one.profile = profile;
        one.place = place;
    });
}

int piecesOf(int part) { return int(solids::CountPieces(solids::GetQueryInterface()->sol_create(part))); }

// Overlap is tested before the floor's box grows, so merely lying near the wall isn't enough.
// Height counts for the overlap alone.
bool carries(geometry::Extrema_c floor, const geometry::Extrema_c& wall) {  // from end to end
    constexpr double standsOut = 500;
    const bool meets = floor.Overlaps(wall);
    floor.Grow(standsOut);
    return meets && floor.min.x < wall.min.x && floor.min.y < wall.min.y && floor.max.x > wall.max.x && floor.max.y > wall.max.y;
}

}  // namespace

CutsWithFloors_c::CutsWithFloors_c() {
    for (const int id : db().Ids(DB_ANTIMATERIAL)) {
        const db_part_s& cut = *read<db_part_s>(id);
        if (!isPlate(cut) || find(id)->father) continue;
        for (const int other : Model_i::Get()->ObjectsInBox(BoxOf(id))) {
            const db_part_s* const floor = typeOf(other) == DB_PART ? read<db_part_s>(other) : nullptr;
            if (!floor || !isPlate(*floor) || !isCopyOf(cut, *floor)) continue;
            cuts.emplace_back(id, other);
            break;
        }
    }
}

void CutsWithFloors_c::Follow() const {
    for (const auto& [id, other] : cuts) {
        const db_part_s *const cut = read<db_part_s>(id), *const floor = read<db_part_s>(other);
        if (!cut || !floor || isCopyOf(*cut, *floor)) continue;
        giveShapeOf(*floor, id);
    }
}

void NoteFloorThatCuts(const store::Change_s& change) {
    if (change.type != DB_PART || change.kind != store::Change_s::Updated || !db().Count(DB_ANTIMATERIAL)) return;
    if (const auto& part = *store::As<db_part_s>(*change.before->record); isPlate(part) && isConcretePart(part))
        formerFloors.try_emplace(change.id, change.before->record);
}

bool HasNotedFloorsThatCut() { return !formerFloors.empty(); }

void CutWithNotedFloors() {
    for (const auto& [id, record] : std::exchange(formerFloors, {})) {
        const db_part_s* const floor = read<db_part_s>(id);
        if (!floor || !isPlate(*floor)) continue;
        const db_part_s before = *store::As<db_part_s>(*record), now = *floor;
        const geometry::Extrema_c was = BoxAround(ShapeOf(before, {}, {})), is = BoxOf(id);
        // Walls are sought where the floor was, and their cuts compared with its former shape, as
        // they haven't followed it yet.
        for (const int wall : Model_i::Get()->ObjectsInBox(was)) {
            if (wall == id || typeOf(wall) != DB_PART || !isConcretePart(*read<db_part_s>(wall))) continue;
            if (const geometry::Extrema_c box = BoxOf(wall); !carries(was, box) || !carries(is, box)) continue;
            for (const int cut : CuttersOf(wall)) {
                const auto* const its = read<db_part_s>(cut);
                if (!its || !isPlate(*its) || find(cut)->father || !isCopyOf(*its, before)) continue;
                // Counted before the new shape and again after it, since a wall may have been in
                // several pieces already.
                const int pieces = piecesOf(wall);
                giveShapeOf(now, cut);
                if (piecesOf(wall) > pieces) NoteUndecidedCut(wall);  // as what is left below a floor that has come up
            }
        }
    }
}

void ForgetFloorsThatCut() { formerFloors.clear(); }

}  // namespace model::objects

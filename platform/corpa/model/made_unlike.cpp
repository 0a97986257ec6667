/*
 * Finds objects that two users drew in nearly the same place but not alike, and tells of them;
 * neither object is changed. While the work of others is read in, the Note functions gather ids
 * for the current model, and TellMadeUnlike then uses them all up at once. It first compares what
 * was made here with what others made, then looks around each brought part for another with the
 * same ends. Both ways end in areRivals, which wants equal types and either parts that overlap or
 * bars that begin alike.
 */
#include "corpa/model/made_unlike.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/records/types.h"
#include "fundora/text.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// Holds ids and no pointers, as an object may be gone between noting and telling; each id is
// looked up again before its use.
struct Made_s {
    std::set<int> here;
    std::map<int, std::string> there;  // with their writers
    std::set<int> brought;
};
Made_s& made() { return perModel<Made_s>(); }

// A good part of the smaller one stands in the other, along which it runs.
bool standInEachOther(const db_part_s& ours, const db_part_s& theirs) {
    const auto isConcrete = [](const db_part_s& part) { return Model_i::Get()->IsConcrete(part.id); };
    geoTransformation_t own, other;
    const bool isPlate = objects::isPlate(ours);
    // The frames are asked last, so own and other are both filled once this test is passed.
    if (ours.part != theirs.part || isPlate != objects::isPlate(theirs) || isConcrete(ours) != isConcrete(theirs) ||
        objects::isItem(ours) || objects::isItem(theirs) || !objects::FrameOf(ours.id, own) || !objects::FrameOf(theirs.id, other))
        return false;
    constexpr double parallel = 0.99, goodPart = 1.0 / 3;
    // Plates are compared by their z axis, other parts by their x axis. The sign of the product is
    // dropped, so a beam drawn from its other end still counts; 0.99 allows about 8 degrees
    // between the two.
    const auto wayOf = [isPlate](const geoTransformation_t& system) {
        return geometry::TransformDirection(system.toGlobal, isPlate ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0});
    };
    if (std::abs(geometry::Dot(wayOf(own), wayOf(other))) < parallel) return false;
    // Both hulls are measured in the system of ours. Along the global axes a diagonal beam would
    // get a box far larger than itself, and would seem to overlap its neighbours.
    std::array<geometry::Extrema_c, 2> boxes;
    for (const auto& [box, id] : {std::pair{&boxes[0], ours.id}, {&boxes[1], theirs.id}})
        for (const Vector_c& p : objects::HullOf(id)) box->Add(geometry::TransformPoint(own.toLocal, p));
    double common = 1, sizes[] = {1, 1};
    // Multiplies the shared length along each axis. Beams of 1000 and 600 with the same section of
    // 100 x 100 that share 300 of their length give 3,000,000 against a smaller box of 6,000,000:
    // one half, more than a third. Boxes apart along one axis give 0, and so does a box without
    // volume; neither passes the strict comparison.
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        common *= std::max(0.0, std::min(boxes[0].max.*axis, boxes[1].max.*axis) - std::max(boxes[0].min.*axis, boxes[1].min.*axis));
        for (size_t i = 0; i < 2; ++i) sizes[i] *= boxes[i].max.*axis - boxes[i].min.*axis;
    }
    return common > goodPart * std::min(sizes[0], sizes[1]);
}

// The same bars with other sizes or spacings: the first ones lie beside each other.
bool beginAlike(const db_rebar_s& ours, const db_rebar_s& theirs) {
    if (ours.part != theirs.part) return false;
    const objects::Bars_s own = objects::MakeBars(ours), other = objects::MakeBars(theirs);
    if (own.longitudinal.empty() || other.longitudinal.empty()) return false;
    const auto areNear = [](const Vector_c& a, const Vector_c& b) {
        constexpr double near = 40;  // whatever their covers
        return geometry::Distance(a, b) < near;
    };
    // The points may come in another order, as when the bar was drawn from its other end, but
    // their count must be equal.
    return std::ranges::is_permutation(own.longitudinal.front().points, other.longitudinal.front().points, areNear);
}

// Both ids must exist, as the rows are used unasked. Once the types are equal, the record of the
// other one can be read as the same kind; what is neither bars nor part is no rival.
bool areRivals(int ours, int theirs) {
    const store::Object_s &own = *db().Find(ours), &other = *db().Find(theirs);
    if (own.type != other.type) return false;
    if (const auto* const bars = recordOf<db_rebar_s>(&own)) return beginAlike(*bars, *recordOf<db_rebar_s>(&other));
    const auto* const part = recordOf<db_part_s>(&own);
    return part && standInEachOther(*part, *recordOf<db_part_s>(&other));
}

// The direction doesn't matter: start and end may be swapped. An end without a point record is
// near nothing.
bool haveSameEnds(const db_part_s& one, const db_part_s& other) {
    const auto areNear = [](int p, int q) {
        constexpr double near = 50;
        const auto *const own = db().Get<db_point_s>(p), *const its = db().Get<db_point_s>(q);
        return own && its && geometry::Distance(own->p, its->p) < near;
    };
    return (areNear(one.start, other.start) && areNear(one.end, other.end)) ||
           (areNear(one.start, other.end) && areNear(one.end, other.start));
}

// Looks at parts without a father and answers the first match in the box. An id that is gone or no
// such part gives 0.
int otherInPlaceOf(int id) {  // 0: none
    const auto partOf = [](int one) {
        const store::Object_s* const row = db().Find(one);
        return row && row->type == DB_PART && !row->father ? recordOf<db_part_s>(row) : nullptr;
    };
    const db_part_s* const part = partOf(id);
    for (const int other : part ? Model_i::Get()->ObjectsInBox(objects::BoxOf(id)) : Ids_t())
        if (const db_part_s* const its = other == id ? nullptr : partOf(other); its && haveSameEnds(*part, *its) && areRivals(id, other))
            return other;
    return 0;
}

// Points are named by where they are, as "1000.0 0.0 250.0", for two users have different ids for
// one place. Other ids get an empty name.
std::string nameIn(int id) {
    const auto* const point = db().Get<db_point_s>(id);
    return point ? tools::FormatText("%.1f %.1f %.1f", point->p.x, point->p.y, point->p.z) : std::string();
}

}  // namespace

// May be called once for each writer, as the notes add up. Rows with a father are left out, so the
// pieces of something larger aren't told on their own.
void NoteMadeByBoth(const Ids_t& madeHere, const std::set<int>& madeByOthers, const std::string& writer) {
    const auto isBuilt = [](int id) {
        const store::Object_s* const row = db().Find(id);
        return row && !row->father && (recordOf<db_part_s>(row) || recordOf<db_rebar_s>(row));
    };
    // An id that others have made too, now or in an earlier call, is not ours alone and would be
    // compared with itself.
    std::ranges::copy_if(madeHere, std::inserter(made().here, made().here.end()),
                         [&](int id) { return isBuilt(id) && !madeByOthers.contains(id) && !made().there.contains(id); });
    for (const int id : madeByOthers)
        if (isBuilt(id)) made().there[id] = writer;
}

void NoteBrought(const Ids_t& ids) { made().brought.insert(ids.begin(), ids.end()); }

namespace {

// Both rows must still exist. A different label alone is not told as a difference.
Conflict_s differenceOf(int one, int other, Conflict_s::What_e what) {
    const auto isTold = [](const std::string& field) { return field != "label"; };
    Conflict_s conflict = ReplacedConflict(db(), *db().Find(one), nameIn, *db().Find(other), nameIn, isTold);
    conflict.what = what;
    return conflict;
}

std::set<int> tellMadeByBoth(const Made_s& both) {  // answers those that were told
    std::vector<std::pair<int, std::string>> theirs;
    std::vector<geometry::Extrema_c> boxes;
    // The two lists grow together, for the index answers positions in boxes and these are used to
    // read theirs.
    for (const auto& [id, writer] : both.there)
        if (db().Find(id)) {
            theirs.emplace_back(id, writer);
            boxes.push_back(objects::BoxOf(id));
        }
    const geoBoxIndex_c index(std::move(boxes));
    std::set<int> told;
    // The first rival ends the search, so one of ours is told once at most, though one of theirs
    // may be told against several of ours.
    for (const int ours : both.here)
        for (const uint32_t i : db().Find(ours) ? index.Find(objects::BoxOf(ours)) : std::vector<uint32_t>()) {
            const auto& [other, writer] = theirs[i];
            if (!areRivals(ours, other)) continue;
            TellConflicts({differenceOf(ours, other, Conflict_s::Twice)}, writer);
            told.insert({ours, other});
            break;
        }
    return told;
}

}  // namespace

void TellMadeUnlike() {
    // Empties the notes before the telling, so a second call has nothing to tell.
    const Made_s both = std::exchange(made(), {});
    const std::set<int> told = both.here.empty() ? std::set<int>() : tellMadeByBoth(both);
    std::set<int> doubled;  // the later one of two
    for (const int id : both.brought) {
        const int other = told.contains(id) ? 0 : otherInPlaceOf(id);
        // The higher id counts as the later one. Without a partner the earlier one is 0 and the
        // pair is skipped. If 120 and 340 were both brought and find each other, the second visit
        // gives 340 again, and the failed insert keeps the pair from being told twice.
        const auto [earlier, later] = std::minmax({id, other});
        if (!earlier || !doubled.insert(later).second) continue;
        // When the later one is already in conflict, the two change places, so the new conflict is
        // made out for the earlier one.
        const bool isLaterTold = isInConflict(later);  // what both have changed on it
        TellConflicts({differenceOf(isLaterTold ? earlier : later, isLaterTold ? later : earlier, Conflict_s::Doubled)}, {});
    }
}

}  // namespace model

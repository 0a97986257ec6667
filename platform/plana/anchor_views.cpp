// Views of an object go with it when it is moved or turned as a whole.

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/anchoring/members.h"
#include "plana/digests/answers.h"
#include "plana/digests/digest.h"
#include "plana/making/cut_views.h"
#include "plana/making/making.h"
#include "plana/making/own_chains.h"
#include "plana/making/roles.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

// Compares where each viewed object lies now with the place noted in the drawing's meta data,
// carries its views from the old system to the new one if they differ, and renews the note. An
// object without a readable note is only noted, so its views can follow from the next run on.
void anchorViews(DrawingDb_c& db) {
    if (!state().modelLibrary) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const drDrawing_s d = db.Properties();
    // Read before noteMembers runs, so that the calls below can set these earlier members against
    // a fresh notedMembers(db).
    const std::vector<Member_s> members = notedMembers(db);
    const bool isOwn = model().Find(d.object) && passedOnBy(db.drawing) != d.object;
    if (d.object && isOwn) {
        passSingleParts(db, d);
        passToReplacements(db, d);
        noteMembers(db, d.kind, d.object);
    }
    if (!d.object) passPieces(db);
    const bool isPassed = d.object && !isOwn && passToSuccessor(db, d);
    // The drawing is made current just for this query and the former one put back. The query comes
    // before any view is carried; its result is used at the very end.
    DrawingDb_c* before = std::exchange(state().current, &db);
    const std::vector<int> untouched = isPassed ? viewsDimensionedByProgram() : std::vector<int>();
    state().current = before;
    // An entry arises only with its first view, so ids.front() below always exists.
    std::map<int, std::vector<int>> views;  // by object
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s* view = db.ViewById(id); view && view->part_id) views[view->part_id].push_back(id);
    for (const auto& [object, ids] : views) {
        const std::optional<drCoordinateSystem_s> now = ownSystem(object);
        const std::vector<Vector_c> line = now ? state().modelLibrary->GetReferenceLine(mainPartOf(object)) : std::vector<Vector_c>();
        // Without a system or a reference line there is nothing to compare; the old note stays for
        // a later run.
        if (line.empty()) continue;
        if (db.ViewById(ids.front())->placement & DR_VIEW_SINGLE_PART)
            if (const std::string mark = all().GetPositionText(object, 2); mark != metaText(db, markKey(object)))
                db.store.SetMeta(markKey(object), mark);
        const bool standsUpright = isReadUpright(object, *now, d);
        const drCoordinateSystem_s own = standsUpright ? uprighted(*now) : *now;
        NotedPlace_s place{*now, line.back(), {}, {}};
        const int part = mainPartOf(object);
        if (d.views.coord_sys == 0 && state().modelLibrary->IsContourPlate(part))
            for (const db_corner_s& corner : state().modelLibrary->GetContour(part)) place.corners.push_back(corner.p);
        const std::string key = placeKey(object), noted = metaText(db, key), text = textOf(place);
        const std::optional<NotedPlace_s> was = placeFrom(noted);
        // `was` is tested first, since an empty note would be the beginning of any text.
        if (was && (noted.starts_with(text) || text.starts_with(noted))) {  // older notes have no corners
            if (object == d.object && isOwn) followMembers(db, ids, systemOf(*now), members, notedMembers(db));
            continue;
        }
        const std::optional<double> longestLeg = turnOfLongestLeg(object, *now);
        place.turn = place.corners.empty() ? longestLeg : turnAgainst(own, mainSystem(object, drViews_s()));
        // Stored before the test for an earlier note, so that the first run leaves one behind.
        db.store.SetMeta(key, textOf(place));
        if (!was) continue;
        const auto isSame = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1e-7; };
        // Subtracting the origin leaves only the directions: a system shifted from origin 100 to
        // 150 with its x point going from 101 to 151 still counts as parallel.
        const bool isParallel = isSame(was->own.xPoint - was->own.origin, now->xPoint - now->origin) &&
                                isSame(was->own.yPoint - was->own.origin, now->yPoint - now->origin);
        if (isParallel && isSame(was->end, line.back()) && (longestLeg || !was->turn)) {  // only its start has moved: its views stay
            if (object == d.object && isOwn)
                followMembers(db, ids, systemOf(was->own), members, seenIn(systemOf(was->own), *now, notedMembers(db)));
            continue;
        }
        // Whether to set upright is decided by the present position and applied to both systems;
        // treating only one so would look like a turn.
        drCoordinateSystem_s before = standsUpright ? uprighted(was->own) : was->own, after = own;
        if (object == d.object && isOwn && !standsUpright && place.corners.empty() && isTurnedOver(members, notedMembers(db)))
            after.yPoint = after.origin * 2 - after.yPoint;
        // Needs both the noted and the present angle, as each system is turned by its own.
        if (longestLeg && was->turn) {
            before = turnedFromAbove(before, *was->turn);
            after = turnedFromAbove(after, *longestLeg);
        } else if (!place.corners.empty()) {
            tieToSides(*was, place, *db.ViewById(ids.front()), before, after);
        }
        carryViews(db, ids, before, after);
        if (object == d.object && isOwn && !place.turn) followMembers(db, ids, systemOf(*now), members, notedMembers(db));
    }
    // A loop of its own, because the one above leaves many objects early; objects gone from the
    // model are passed over.
    for (const auto& [object, ids] : views)
        if (model().Find(object)) squareViews(db, object, ids, d.views);
    // This is the pointer to the former current drawing again, not the coordinate system of the
    // same name inside the loop. It is put back at the end.
    before = std::exchange(state().current, &db);
    followEnds(db);
    if (isPassed) {  // older drawings don't tell whose cuts they were
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) tieToOwnCuts(*db.ViewById(id));
        noteDimensioned(untouched);
    }
    state().current = before;
}

}  // namespace drawings

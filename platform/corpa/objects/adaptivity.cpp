/*
 * Keeps what belongs to a part in step with it when the part changes. While the store changes,
 * NoteShape records how parts, their ends and openings were before; later MoveDetails takes along
 * cuts, holes and joints, and MoveCutsAndBars then handles faces, chamfers, treatments and
 * reinforcing bars by comparing these notes with the model as it is now. The notes are shared by
 * the whole file, and the earliest one of a part counts until it is used or ForgetShapes clears
 * it. What has been changed by itself is listed in `changed` and isn't moved a second time.
 */
#include "corpa/objects/adaptivity.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bar_laps.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/common_concrete.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/fitted_bars.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/joint_ends.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_holes.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/parted_rows.h"
#include "corpa/objects/pieces_at_faces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/sheet_laps.h"
#include "corpa/objects/sloping_faces.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/rebar.h"
#include "geometry/matrix_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

std::map<int, Shapes_t> former;                         // by part
std::map<int, Shapes_t> formerOpenings;                 // that have changed by themselves
std::map<int, std::vector<Piece_s>> formerPieces;       // of parts with cuts or joints
std::map<int, std::array<Vector_c, 2>> formerEnds;      // of parts with components
std::map<int, CutForm_s> formerCutForms;                // of parts that the user has cut
std::map<int, solids::PartFrame_s> formerDrilled;       // of bars with holes of the user's own
std::map<int, Piece_s> formerDrilledPlates;             // likewise
std::map<int, std::array<Vector_c, 2>> formerBranches;  // ends of tubes that are welded to others
std::set<int> draggedByGrid;                            // of these
std::map<int, std::array<Vector_c, 2>> movedEnds;       // of those whose details have followed
std::set<int> changed;                                  // bars, chamfers, cuts, details and their points
std::map<int, Shapes_t> concreteBefore;                 // of that which has changed
MovedLines_c movedLines;                                // of a grid, which has taken parts along
const std::set<int>* following = nullptr;               // only these do. Null: all that haven't changed
// Set while details and bars are being moved, so that NoteShape doesn't take these edits for
// changes that things have made by themselves.
bool isMoving = false;

const store::Store_c& model() { return store::Db(store::DB_MODEL); }

// The points are looked up in `changed` itself: HasChanged would also count every point outside
// the set in `following`.
bool hasCutChanged(int id) {  // also by its points, as one with the shape of a column
    const auto* cutter = model().Get<db_part_s>(id);
    return HasChanged(id) || (cutter && (changed.contains(cutter->start) || changed.contains(cutter->end)));
}

Ids_t addedTo(int id) { return model().Referrers(id, DB_ADDMATERIAL); }

// The other parts of its cast unit, and what was added to it.
Ids_t castWith(int id) {
    // Empty for a part that isn't of concrete. One without an assembly still gets what was added
    // to it.
    const auto* part = model().Get<db_part_s>(id);
    if (!part || !isConcretePart(*part)) return {};
    Ids_t others = part->assembly ? MembersOf(part->assembly) : Ids_t();
    std::erase_if(others, [&](int other) { return other == id || !isPart(typeOf(other)); });
    for (const int added : addedTo(id)) addOnce(others, added);
    return others;
}

bool isOfConcrete(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part && isConcretePart(*part);
}

// Keeps one state of a part, with its ends as they were, in each map that will need it. Entries
// that exist are not replaced, so after several changes the first state remains. Most notes are
// left out while a component runs, and those of holes and branches also while FollowShapes works.
void note(int id, const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (!RunningComponent() && !model().Referrers(id, DB_JOINT).empty()) formerEnds.try_emplace(id, std::array{start, end});
    const bool isSection = part.type == DB_PART && !isPlate(part) && !isItem(part);
    if (part.type == DB_PART && !isItem(part) && !RunningComponent() && !formerCutForms.contains(id) && HasOwnCuts(id)) {
        formerCutForms.emplace(id, FormOf(part, start, end));
        if (IsGridDragging()) draggedByGrid.insert(id);
    }
    // Only a straight bar of some length has one axis along which holes and branches can be taken.
    const bool isStraight = isSection && !isPolybeam(part) && part.radius == 0 && geometry::Distance(start, end) > PointTolerance;
    if (isStraight && !following && !RunningComponent() && !formerDrilled.contains(id) && HasOwnHoles(id))
        formerDrilled.emplace(id, LineOf(part, start, end));
    if (isStraight && !following && !RunningComponent() && !model().Referrers(id, DB_WELDING).empty() &&
        (isRoundProfile(part.profile) || IsTube(id)))
        formerBranches.try_emplace(id, std::array{start, end});
    const bool isPlateOfSteel = part.type == DB_PART && isPlate(part) && !isConcretePart(part);
    if (isPlateOfSteel && !following && !RunningComponent() && !formerDrilledPlates.contains(id) && HasOwnHoles(id))
        if (std::vector<Piece_s> pieces = PiecesOf(part, start, end); !pieces.empty())
            formerDrilledPlates.emplace(id, std::move(pieces[0]));
    const bool hasCutsOrJoints = !CuttersOf(id).empty() || !model().Referrers(id, DB_POUR_OBJECT).empty();
    if (!formerPieces.contains(id) && hasCutsOrJoints) formerPieces.emplace(id, PiecesOf(part, start, end));
    const auto hasBars = [](int one) { return !model().Referrers(one, DB_REBAR).empty(); };
    const auto has = [id](int type) { return !model().Referrers(id, type).empty(); };
    // Working out a shape is costly compared with these lookups, so it is done once for a part,
    // and only where it is of concrete or has bars, chamfers or treatments that could follow.
    if (former.contains(id)) return;
    if (!hasBars(id) && !has(DB_CHAMFER) && !has(DB_SURFACING) && !isOfConcrete(id) && std::ranges::none_of(castWith(id), hasBars)) return;
    if (Shapes_t shape = ShapeOf(part, start, end); !shape.empty()) former.emplace(id, std::move(shape));
}

Vector_c placeOf(int point) {
    const auto* stored = model().Get<db_point_s>(point);
    return stored ? stored->p : Vector_c();
}

Shapes_t shapeNow(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part ? ShapeOf(*part, placeOf(part->start), placeOf(part->end)) : Shapes_t();
}

// A line with a single point outside counts with all its points. Of a row of bars only the first
// and the last are looked at.
geometry::Extrema_c reachBeyond(const Ids_t& bars, const Shapes_t& ofPart) {  // none: they all lie in it
    geometry::Extrema_c beyond;
    for (const int bar : bars)
        if (const db_rebar_s& one = *model().Get<db_rebar_s>(bar); !one.polygons.empty())
            for (const std::vector<Vector_c>& line : {one.polygons[0].points, LastOfRow(one)})
                if (std::ranges::any_of(line, [&](const Vector_c& p) { return !IsInside(ofPart, p); }))
                    for (const Vector_c& p : line) beyond.Add(p);
    return beyond;
}

// An opening changes either by its own record or by one of its points. In the second case only the
// end at that point is taken from the old record; the other is read from the model.
void noteOpening(const store::Change_s& change) {
    if (isMoving || change.kind != store::Change_s::Updated) return;
    const auto keep = [](int id, const db_part_s& opening, const Vector_c& start, const Vector_c& end) {
        if (isOfConcrete(opening.part) && !formerOpenings.contains(id)) formerOpenings.emplace(id, ShapeOf(opening, start, end));
    };
    if (change.type == DB_ANTIMATERIAL) {
        const auto& before = dynamic_cast<const db_part_s&>(*change.before->record);
        keep(change.id, before, placeOf(before.start), placeOf(before.end));
    } else if (const auto* point = dynamic_cast<const db_point_s*>(change.before->record.get())) {
        for (const int id : model().Referrers(change.id, DB_ANTIMATERIAL))
            if (const auto* opening = model().Get<db_part_s>(id))
                keep(id, *opening, opening->start == change.id ? point->p : placeOf(opening->start),
                     opening->end == change.id ? point->p : placeOf(opening->end));
    }
}

}  // namespace

void NoteShape(const store::Change_s& change) {
    noteOpening(change);
    // Hides the pointer of the same name: here these are the types whose records count as changed
    // by themselves, whether they are added, edited or deleted.
    constexpr std::array following{DB_REBAR, DB_SURFACING, DB_CHAMFER, DB_ANTIMATERIAL, DB_WELD_CUT, DB_FITTING, DB_CUT};
    if (std::ranges::count(following, change.type) && !isMoving) changed.insert(change.id);
    if (change.kind != store::Change_s::Updated) return;
    const auto pointsOf = [](const store::Object_s& row) { return dynamic_cast<const db_joint_c_tag&>(*row.record).points; };
    // A joint counts only if its points differ, not for other edits. A point counts only if no
    // part ends at it, since otherwise it is the part that has moved and details should follow.
    const bool isOwnPlace = change.type == DB_JOINT ? pointsOf(*change.before) != pointsOf(*change.after)
                                                    : change.type == DB_POINT && model().Referrers(change.id, DB_PART).empty();
    if (isOwnPlace && !isMoving) changed.insert(change.id);
    if (const auto* part = dynamic_cast<const db_part_s*>(change.before->record.get()); part && change.type == DB_PART)
        note(change.id, *part, placeOf(part->start), placeOf(part->end));
    // One point may be the end of several parts, and each of them is noted with the old place at
    // that end.
    if (const auto* point = dynamic_cast<const db_point_s*>(change.before->record.get()))
        for (const int id : model().Referrers(change.id, DB_PART))
            if (const auto* part = model().Get<db_part_s>(id))
                note(id, *part, part->start == change.id ? point->p : placeOf(part->start),
                     part->end == change.id ? point->p : placeOf(part->end));
}

// Drops the notes of one part, so that its details and bars stay as they are in the next move.
// What `changed` lists remains.
void KeepBars(int part) {
    former.erase(part);
    formerPieces.erase(part);
    formerEnds.erase(part);
    formerCutForms.erase(part);
    formerDrilled.erase(part);
    formerBranches.erase(part);
    formerDrilledPlates.erase(part);
    KeepPiecesOf(part);
}

// Has to be called when a round is over. Otherwise old first states would be compared with the
// next change, and details listed in `changed` would go on being left behind.
void ForgetShapes() {
    former.clear();
    formerOpenings.clear();
    formerPieces.clear();
    formerEnds.clear();
    formerCutForms.clear();
    formerDrilled.clear();
    formerBranches.clear();
    formerDrilledPlates.clear();
    draggedByGrid.clear();
    movedEnds.clear();
    concreteBefore.clear();
    changed.clear();
    movedLines = {};
    ForgetFaces();
    ForgetTakenBack();
}

// Tells whether MoveCutsAndBars has anything to do; HasNotedEnds does the same for MoveDetails.
bool HasNotedShapes() { return !former.empty() || !formerOpenings.empty() || !formerPieces.empty(); }
bool HasNotedEnds() {
    return !formerEnds.empty() || !formerCutForms.empty() || !formerDrilled.empty() || !formerDrilledPlates.empty() ||
           !formerBranches.empty();
}

// True means that the detail is to be left where it is. While `following` is set that goes for all
// details outside it, whether they have changed or not.
bool HasChanged(int detail) { return changed.contains(detail) || (following && !following->contains(detail)); }

void NoteMovedLines(const BayShift_c& by, const Vector_c& direction) { movedLines.Note(by, direction); }

void NoteTakenAlong(int detail) { changed.insert(detail); }

// Each map is emptied as its loop begins. So every note is used once, and edits made in the loop
// can note parts again without disturbing the map that is being walked through.
void MoveDetails() {
    const auto isAt = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1; };
    isMoving = true;
    const std::set<int> ofGrid = std::exchange(draggedByGrid, {});
    for (const auto& [id, before] : std::exchange(formerCutForms, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        const CutForm_s now = FormOf(*part, placeOf(part->start), placeOf(part->end));
        const bool isTurned = !isPlate(*part) && isAt(now.ends[0].at, before.ends[1].at) &&
                              isAt(now.ends[1].at, before.ends[0].at);  // seen from the other end it is the same
        if (now == before || isTurned) continue;
        LeaveOpeningsAtBranches(id, before, now);
        // The cutters of concrete are measured before TakeCutsAlong moves them. Those that differ
        // afterwards become former openings, from which MoveCutsAndBars fits the bars around them.
        std::map<int, Shapes_t> openings;  // their bars follow them
        for (const int cutter : isOfConcrete(id) ? CuttersOf(id) : Ids_t()) openings.emplace(cutter, shapeNow(cutter));
        // Those it has placed are listed as changed, so that moveCuts doesn't move them again with
        // the faces.
        for (const int cutter : TakeCutsAlong(id, before, now, ofGrid.contains(id) ? EndMover_e::Grid : EndMover_e::User, hasCutChanged))
            changed.insert(cutter);
        for (auto& [cutter, shape] : openings)
            if (shape != shapeNow(cutter)) formerOpenings.emplace(cutter, std::move(shape));
    }
    for (const auto& [id, before] : std::exchange(formerDrilled, {})) TakeHolesAlong(id, before, HasChanged);
    for (const auto& [id, before] : std::exchange(formerBranches, {})) TakeOpeningsOfBranchAlong(id, before, hasCutChanged);
    for (const auto& [id, before] : std::exchange(formerDrilledPlates, {})) TakeHolesOfPlateAlong(id, before, HasChanged);
    for (const auto& [id, before] : std::exchange(formerEnds, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        const std::array now{placeOf(part->start), placeOf(part->end)};
        if (now == before || (isAt(now[0], before[1]) && isAt(now[1], before[0]))) continue;  // seen from the other end it is the same
        movedEnds.try_emplace(id, before);
        // Both ends have gone the same way, within 1. A beam from 0 to 6000 that goes sideways by
        // 500 takes all its details along; one whose end goes to 7000 takes only those at that
        // end.
        const bool isWhole = isAt(now[0] - before[0], now[1] - before[1]);  // the part has kept its length and its way
        for (const int detail : model().Referrers(id, DB_JOINT)) {
            const db_joint_c_tag joint = *model().Get<db_joint_c_tag>(detail);
            // The joint is placed by its own points if it has no secondaries. With several points
            // that works only when the whole part has moved, as there is then one way for all of
            // them.
            const bool isFirst = joint.secondaries.empty() && (joint.points.size() == 1 || (isWhole && !joint.points.empty()));
            const int point = joint.secondaries.size() == 1 && typeOf(joint.secondaries[0]) == DB_POINT ? joint.secondaries[0] : 0;
            // Left alone are joints of which this part isn't the main one, those made by a
            // component and those already placed by themselves.
            if (joint.main != id || !(point || isFirst) || model().Find(detail)->father || HasChanged(point ? point : detail)) continue;
            if (point && !model().Referrers(point, DB_PART).empty()) continue;  // the end itself
            const Vector_c own = point ? placeOf(point) : joint.points[0];
            const auto isBeside = [&](const Vector_c& p) {  // as the support of a truss under its chord
                constexpr double farthest = 2000;
                // The distance is measured along the old axis. For a chord from 0 to 6000, a
                // support 300 below its end at 6000 belongs to that end; one at 5990 doesn't.
                const double along = geometry::Dot(own - p, geometry::Normalised(before[1] - before[0]));
                return isAt(p, own) || (std::abs(along) < 1 && geometry::Distance(p, own) < farthest);
            };
            const auto end = std::ranges::find_if(before, isBeside);
            if ((end == before.end() && !isWhole) || productmodel::RefuseLocked(detail)) continue;
            // At a single end the detail goes as far as that end: if it went from 6000 to 7000, a
            // point beside it goes by 1000, too.
            const Vector_c by = isWhole ? now[0] - before[0] : now[size_t(end - before.begin())] - *end;
            if (point) PlacePoint(point, own + by);
            const bool isPicked = isFirst || (joint.points.size() == 1 && isAt(joint.points[0], own));  // its symbol stands there
            if (isPicked)
                edit<db_joint_c_tag>(detail, [&by](db_joint_c_tag& one) {
                    for (Vector_c& p : one.points) p = p + by;
                });
        }
    }
    isMoving = false;
}

// Null if the ends of the part haven't been noted as moved. The pointer holds until ForgetShapes.
const std::array<Vector_c, 2>* EndsBefore(int part) {
    const auto found = movedEnds.find(part);
    return found == movedEnds.end() ? nullptr : &found->second;
}

geometry::Extrema_c ConcreteBefore(int part) {
    const auto found = concreteBefore.find(part);
    return found == concreteBefore.end() ? geometry::Extrema_c() : BoxAround(found->second);
}

Shapes_t ShapesBefore(int part) {
    const auto found = concreteBefore.find(part);
    return found == concreteBefore.end() ? Shapes_t() : found->second;
}

// Replaces what was kept, unlike the notes taken when bars are fitted, which leave an existing
// shape alone.
void NoteShapeBefore(int part, const PartThen_s& then) { concreteBefore.insert_or_assign(part, ShapeOf(*then.part, then.start, then.end)); }

// Brings the kept shape up to the present one, so that later questions about the concrete before
// get the state the part has now. A part of which nothing is kept isn't added.
void NoteFollowed(int id) {
    const auto found = concreteBefore.find(id);
    const auto* const part = found == concreteBefore.end() ? nullptr : model().Get<db_part_s>(id);
    if (part) found->second = ShapeOf(*part, placeOf(part->start), placeOf(part->end));
}

// A part without a kept shape hasn't changed, so its present shape serves as the former one. For
// other materials the answer is no.
bool WasConcreteAt(int part, const Vector_c& place) {
    if (const auto found = concreteBefore.find(part); found != concreteBefore.end()) return IsInside(found->second, place);
    const auto* const unchanged = isOfConcrete(part) ? model().Get<db_part_s>(part) : nullptr;
    return unchanged && IsInside(ShapeOf(*unchanged, placeOf(unchanged->start), placeOf(unchanged->end)), place);
}

void NoteEndsBefore(int part, const std::array<Vector_c, 2>& ends) { movedEnds.try_emplace(part, ends); }

namespace {

// Expects the id of an existing cutter. While `following` is set, both points of a cutter must be
// in that set as well, or it counts as placed anew and stays.
bool isPlacedAnew(int cutter) {
    const auto* cut = model().Get<db_part_s>(cutter);
    return HasChanged(cutter) || HasChanged(cut->start) || HasChanged(cut->end);
}

void moveCuts() {
    for (const auto& [id, before] : std::exchange(formerPieces, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        Ids_t cutters = CuttersOf(id);
        std::erase_if(cutters,
                      [&](int cutter) { return model().Find(cutter)->father || isPlacedAnew(cutter); });  // a component makes its own anew
        // The pieces are worked out once and serve both steps: first the remaining cutters follow
        // the faces, then the joints are deepened.
        const std::vector<Piece_s> now = PiecesOf(*part, placeOf(part->start), placeOf(part->end));
        FollowFaces(cutters, before, now);
        DeepenJoints(id, before, now);
    }
}

// Both ends are carried from the former shape over to the present one. A chamfer made by a
// component, or changed by itself, is left out.
void moveChamfers(int id, const Change_s& change) {  // they stay on their edge
    for (const int chamfer : model().Referrers(id, DB_CHAMFER))
        if (!model().Find(chamfer)->father && !HasChanged(chamfer))
            edit<db_chamfer_s>(chamfer, [&](db_chamfer_s& one) {
                for (Vector_c* end : {&one.start, &one.end}) *end = FollowShape(*end, change.before, change.now, KEEPS_DISTANCE);
            });
}

void moveTreatments(int id, const Change_s& change) {  // those with an outline of their own; faces are found by name
    for (const int treatment : model().Referrers(id, DB_SURFACING)) {
        const int how = AdaptivityOf(*model().Find(treatment));
        if (how == STAYS || model().Find(treatment)->father || HasChanged(treatment)) continue;
        edit<db_surface_s>(treatment, [&](db_surface_s& one) {
            bool isMoved = false;
            for (db_corner_s& corner : one.contour) {
                const Vector_c to = FollowShape(corner.p, change.before, change.now, how);
                if (geometry::Distance(to, corner.p) < PointTolerance) continue;
                corner.p = to;
                isMoved = true;
            }
            // With no corner moved by at least 0.1 this answers false, and `edit` then doesn't
            // write the record.
            return isMoved;
        });
    }
}

// The parts that have changed, or beside which something has, and their bars.
class PartsWithBars_c {
public:
    // Has to run while the cuts are still in their old places, as it records openings and sloping
    // cuts as they were. Openings noted earlier are taken over first, and later entries for the
    // same cutter don't replace them.
    PartsWithBars_c() : openings(std::exchange(formerOpenings, {})) {  // before cuts follow
        for (const auto& [id, before] : openings)
            if (const auto* opening = model().Get<db_part_s>(id)) parts.insert(opening->part);
        // A copy made before neighbours are added: these only get their bars fitted, while the
        // openings of parts in `opened` are measured now.
        std::set<int> opened = parts;
        for (const auto& [id, before] : openings) {  // and starters beside them
            geometry::Extrema_c beside = BoxAround(before);
            beside.Grow(BesideEdge);
            for (const int near : Model_i::Get()->ObjectsInBox(beside))
                if (const auto* bars = model().Get<db_rebar_s>(near); bars && isOfConcrete(bars->part)) parts.insert(bars->part);
        }
        for (const auto& [id, before] : former) {
            if (shapeNow(id) != before) opened.insert(id);
            if (!model().Referrers(id, DB_REBAR).empty()) lineCuts.emplace(id, LineCutsOf(id));
        }
        for (const int id : opened) noteOpeningsOf(id);
    }

    // Comes after the cuts have moved. Only parts whose shape differs, but can still be compared
    // with the former one, are passed on; others keep their chamfers and treatments where they
    // are.
    void AddChanged() {  // with what lies on their edges and faces
        shapes = std::exchange(former, {});
        lines = std::exchange(movedLines, {});
        for (const auto& [id, before] : shapes) {
            const Change_s& change = changeOf(id);
            if (change.now == before || !AreAlike(before, change.now)) continue;
            // Copied before moveChamfers edits them, since slopesOf compares their former state
            // with the present one.
            for (const int chamfer : model().Referrers(id, DB_CHAMFER)) chamfers.emplace(chamfer, *model().Get<db_chamfer_s>(chamfer));
            moveChamfers(id, change);
            moveTreatments(id, change);
            addWithNeighbours(id, before);
        }
    }

    // The set holds each part once, so that its bars are fitted a single time even if several
    // changes have reached it.
    void FitBars() {
        for (const int id : parts) fitBarsOf(id);
    }

private:
    struct Place_s {  // of a part among others
        int id = 0;
        Ids_t unit;                  // what is cast with it
        geometry::Extrema_c nearby;  // what goes to another storey takes nothing along
    };

    // When this is called again after the cuts have moved, a cutter not yet known is entered as it
    // is now. Its shapes before and now are then the same, and it counts as an opening that hasn't
    // moved.
    void noteOpeningsOf(int id) {
        for (const int cutter : CuttersOf(id))
            if (!isPlacedAnew(cutter)) openings.emplace(cutter, shapeNow(cutter));
    }

    // Worked out at the first request and kept. A part without a noted shape gets its present one
    // on both sides, so it reads as unchanged. References stay valid while more parts are added to
    // the map.
    const Change_s& changeOf(int id) {
        const auto [change, isNew] = changes.try_emplace(id);
        if (isNew) {
            const auto before = shapes.find(id);
            change->second.now = shapeNow(id);
            change->second.before = before == shapes.end() ? change->second.now : before->second;
        }
        return change->second;
    }

    void addWithNeighbours(int id, const Shapes_t& before) {
        parts.insert(id);
        const auto& part = *model().Get<db_part_s>(id);
        // The second part of the same cast unit finds the unit entered already, and adds only what
        // was added to itself. Parts without an assembly, or not of concrete, don't enter one.
        const bool isUnitKnown = part.assembly && isConcretePart(part) && !units.insert(part.assembly).second;
        for (const int other : isUnitKnown ? addedTo(id) : castWith(id)) parts.insert(other);
        if (!isOfConcrete(id)) return;
        concreteBefore.try_emplace(id, before);
        // The box is the former one, so that bars and concrete beside which the part used to be
        // are found even if it has gone away.
        const geometry::Extrema_c& box = changedConcrete.emplace(id, BoxAround(before)).first->second;
        for (const int near : Model_i::Get()->ObjectsInBox(box))
            if (const auto* bars = model().Get<db_rebar_s>(near); isOfConcrete(bars ? bars->part : near))
                parts.insert(bars ? bars->part : near);
    }

    std::vector<Change_s> openingsOf(int id) {
        noteOpeningsOf(id);  // also where only a wall below the part has moved
        const Shapes_t& part = changeOf(id).before;
        std::vector<Change_s> found;
        // Only openings of a single piece, before and now, can be compared. Those that were turned
        // are left out, so bars don't follow them.
        for (const int cutter : CuttersOf(id))
            if (const auto opening = openings.find(cutter); opening != openings.end())
                if (Change_s hole{opening->second, shapeNow(cutter), OPENING, cutter}; hole.now.size() == 1 && hole.before.size() == 1) {
                    if (!part.empty()) LayAlongPart(hole, part[0]);
                    if (!IsTurned(hole.before[0], hole.now[0])) found.push_back(std::move(hole));
                }
        return found;
    }

    // Pairs each sloping face with its present state: cuts by their id, then chamfers, then
    // slanting edges of openings. A cut that is missing on one side gives no pair.
    std::vector<SlopeChange_s> slopesOf(int id, const Change_s& own, const std::vector<Change_s>& openings) {
        std::vector<SlopeChange_s> slopes;
        if (own.before == own.now) return slopes;
        const std::map<int, SlopingFace_s> cuts = LineCutsOf(id);
        for (const auto& [cut, before] : lineCuts[id])
            if (const auto now = cuts.find(cut); now != cuts.end()) slopes.push_back({before, now->second});
        for (const int chamfer : model().Referrers(id, DB_CHAMFER))
            if (const auto before = chamfers.find(chamfer); before != chamfers.end())
                std::ranges::move(ChamferChange(before->second, chamfer, own), std::back_inserter(slopes));
        for (const Change_s& opening : openings) std::ranges::move(SlantingEdges(opening, own.before[0]), std::back_inserter(slopes));
        return slopes;
    }

    // The model knows only present places. So changed parts are taken out of its answer and put
    // back by their former boxes: a wall that has moved away from here is found, one that has just
    // arrived isn't.
    std::vector<Change_s> concreteIn(const geometry::Extrema_c& where, const Place_s& part) {  // as it was
        Ids_t there = Model_i::Get()->ObjectsInBox(where);
        std::erase_if(there, [&](int other) { return changedConcrete.contains(other) || !isOfConcrete(other); });
        for (const auto& [other, box] : changedConcrete)
            if (box.Overlaps(where)) there.push_back(other);
        std::erase_if(there, [&](int other) { return other == part.id || std::ranges::count(part.unit, other); });
        std::vector<Change_s> found;
        // What is now beyond the surroundings of the part is dropped, so that bars aren't drawn
        // after it.
        for (const int other : there)
            if (const Change_s& change = changeOf(other);
                !change.now.empty() && AreAlike(change.before, change.now) && part.nearby.Overlaps(BoxAround(change.now)))
                found.push_back({.before = change.before, .now = change.now, .as = CAST_AROUND, .openings = openingsOf(other)});
        return found;
    }

    std::vector<Change_s> supportsOf(const Shapes_t& slab, const Place_s& part) {
        geometry::Extrema_c under = BoxAround(slab);
        const double underside = under.min.z;
        std::vector<Change_s> found = concreteIn(under, part);
        for (const Change_s& beam : found) {  // columns may carry that
            constexpr double deepest = 1000;
            const geometry::Extrema_c box = BoxAround(beam.before);
            // With the underside of a slab at 3000 and a beam down to 2500, the search goes on to
            // 2500 and finds the columns that end there. Something 1000 deep or more, such as a
            // wall, doesn't extend it.
            if (box.max.z - box.min.z < deepest) under.min.z = std::min(under.min.z, box.min.z);
        }
        // The larger box includes the first one, so the second search replaces the first result
        // instead of adding to it.
        return under.min.z < underside ? concreteIn(under, part) : found;
    }

    Around_s aroundOf(int id, const Change_s& own, const Ids_t& bars, const geometry::Extrema_c& beyond) {
        Around_s around{.lines = lines};
        // The rest of the cast unit matters only if a bar reaches out of the part, so otherwise it
        // isn't looked up.
        Place_s part{id, beyond.IsEmpty() ? Ids_t() : castWith(id), BoxAround(own.now)};
        part.nearby.Grow(1000);
        for (const int other : part.unit)
            if (const Change_s& change = changeOf(other); !change.now.empty() && AreAlike(change.before, change.now))
                around.castWithIt.push_back(change);
        if (!beyond.IsEmpty() && isOfConcrete(id)) {
            constexpr double thinner = 100;  // what is cast around them may be for a moment
            geometry::Extrema_c besideThem = beyond;
            besideThem.Grow(thinner);
            std::ranges::move(concreteIn(besideThem, part), std::back_inserter(around.castWithIt));
        }
        if (isOfConcrete(id) && !own.before[0].corners.empty()) around.supports = supportsOf(own.before, part);
        // The openings come before cages and slopes, which are both worked out from them.
        around.openings = openingsOf(id);
        around.cages = CagesAt(bars, around.openings);
        around.slopes = slopesOf(id, own, around.openings);
        return around;
    }

    void fitBarsOf(int id) {
        Ids_t bars = model().Referrers(id, DB_REBAR);
        std::erase_if(bars, [](int bar) { return model().Find(bar)->father || HasChanged(bar); });  // a component places its own
        if (bars.empty()) return;
        Change_s own = changeOf(id);
        if (own.now.empty() || !AreAlike(own.before, own.now)) return;
        // Works on a copy, as the kept change is still needed unaltered when this part is a
        // neighbour of others.
        LayAlongMostEdges(own);
        const geometry::Extrema_c beyond = reachBeyond(bars, own.before);
        const Around_s around = aroundOf(id, own, bars, beyond);
        const auto hasChanged = [](const Change_s& one) { return one.before != one.now; };
        const bool haveLapsMoved =
            hasChanged(own) || std::ranges::any_of(around.supports, hasChanged) || std::ranges::any_of(around.openings, hasChanged);
        // If neither the part nor its supports or openings differ, no laps are recorded.
        const Ids_t lapping = haveLapsMoved ? bars : Ids_t();
        // Laps are recorded here from the bars in their old places and restored by Keep after all
        // of them have been fitted, so these objects must be made before the loop below.
        const Laps_c laps(lapping, own.before, around.openings, around.supports, around.cages);
        const SheetLaps_c sheets(lapping);
        if (isOfConcrete(id))
            for (const int bar : beyond.IsEmpty() ? Ids_t() : bars) NoteConcreteAround(bar, own, around.castWithIt);
        // Also done before the first bar is fitted, with all bars of the part, including those
        // that won't be moved here.
        if (isOfConcrete(id)) NoteRows(id, model().Referrers(id, DB_REBAR));
        // Needs the namespace, since the method of the same name would hide the function.
        for (const int bar : bars) objects::FitBars(bar, own, around);
        laps.Keep();
        sheets.Keep(own.now);
    }

    std::map<int, Shapes_t> openings;  // as they were
    std::map<int, Shapes_t> shapes;    // and parts
    std::map<int, std::map<int, SlopingFace_s>> lineCuts;
    std::map<int, db_chamfer_s> chamfers;
    MovedLines_c lines;
    std::set<int> parts, units;
    std::map<int, Change_s> changes;
    std::map<int, geometry::Extrema_c> changedConcrete;  // as it was
};

}  // namespace

// The order matters: the constructor records the old openings, then the cuts move, then changed
// parts are collected with their neighbours, and bars come last because they depend on all of
// these.
void MoveCutsAndBars() {
    isMoving = true;
    PartsWithBars_c parts;
    moveCuts();
    parts.AddChanged();
    parts.FitBars();
    isMoving = false;
}

// Does the whole round for given former parts, with only `details` following. Notes are cleared
// before and after, so that nothing mixes with changes noted elsewhere, and `following` is reset
// because the set belongs to the caller.
void FollowShapes(const std::vector<PartThen_s>& before, const std::set<int>& details) {
    ForgetShapes();
    following = &details;
    for (const PartThen_s& one : before) note(one.part->id, *one.part, one.start, one.end);
    MoveDetails();
    MoveCutsAndBars();
    following = nullptr;
    ForgetShapes();
}

// Fits bars copied from one part to another as if the source had turned into the target. Both must
// have as many legs, or the copies stay as they were placed.
void FitCopiedBars(int source, int target, const geoMatrix4x3_t& by, const Ids_t& copies) {
    const auto *from = model().Get<db_part_s>(source), *to = model().Get<db_part_s>(target);
    if (!from || !to) return;
    Shapes_t before = ShapeOf(*from, placeOf(from->start), placeOf(from->end)), now = ShapeOf(*to, placeOf(to->start), placeOf(to->end));
    if (before.empty() || before.size() != now.size()) return;
    const bool haveLikeCorners = AreAlike(before, now);
    // The former shape is carried over by the same transformation as the copies, so that only real
    // differences between the two parts remain.
    for (Shape_s& leg : before) {
        leg.origin = geometry::TransformPoint(by, leg.origin);
        for (Vector_c* axis : {&leg.x, &leg.y, &leg.z}) *axis = geometry::TransformDirection(by, *axis);
    }
    // Where the corners can't be compared they are removed on both sides, and the bars are fitted
    // without them.
    if (!haveLikeCorners) {
        before[0].corners.clear();
        now[0].corners.clear();
    }
    // Ids that aren't bars, or bars that belong to another part, are skipped.
    for (const int copy : copies)
        if (const auto* bar = model().Get<db_rebar_s>(copy); bar && bar->part == target) FitBars(copy, {before, now});
}

}  // namespace model::objects

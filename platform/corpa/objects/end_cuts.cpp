/*
 * Carries a user's cuts along when an end, a branch or a whole pipe has been moved, or holds them
 * where they belong. FormOf describes a part by its ends and flat pieces, and the former and
 * present descriptions are compared to find the shifts. TakeCutsAlong then works in order: planes,
 * the tubes that belong to them, cutters that reach over an end, and last the flat ones, which it
 * leaves to FollowEdges. Cuts with a father are passed over, and locked planes stay. LeaveCutsTo
 * is separate: it erases planes that a connection's own cuts replace.
 */
#include "corpa/objects/end_cuts.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/callbacks.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/connectors.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double same = 1;

// A cut with a father belongs to a component, so only ids without one are kept.
Ids_t ownOf(Ids_t ids) {
    std::erase_if(ids, [](int id) { return find(id)->father != 0; });
    return ids;
}

bool isMovedTo(const Vector_c& by) { return Length(by) > 0.01; }

// The end that a plane shapes; none: it runs along the part.
std::optional<size_t> endAt(const db_cut_s& cut, const CutEnds_t& ends) {
    const Vector_c out = OutOf(cut);
    std::optional<size_t> nearest;
    double least = 0;
    for (const size_t i : {0, 1}) {
        const double distance = std::abs(Dot(out, cut.p[0] - ends[i].at));
        // Beyond about 84 degrees from an end's outward direction a plane can't shape that end. On
        // a straight part those directions are opposite, so one end at most passes; on a bent one
        // both may, and the nearer wins.
        if (Dot(out, ends[i].out) < 0.1 || (nearest && distance >= least)) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

enum Stay_e { GOES, STAYS_AS_MEANT, STAYS_IN_THE_WAY };

// Measured along the plane's normal from the former end. With a fitting 50 beyond: an end moved by
// 50 lies on it now, so it stays; by 80 it stays in the way, as that is within twice 50; by 120 or
// -30 it goes along. The check for an end put onto the plane comes first, or that end would push
// the plane on.
Stay_e staysAt(const db_cut_s& cut, const Vector_c& end, const Vector_c& by) {
    const Vector_c out = OutOf(cut);
    const double beyond = Dot(out, cut.p[0] - end), moved = Dot(out, by);
    if (std::abs(beyond - moved) < same) return STAYS_AS_MEANT;  // the end was put onto it
    if (beyond < same) return GOES;
    if (cut.type == DB_CUT) return STAYS_AS_MEANT;  // it cuts nothing there
    // A fitting beyond the end has lengthened the part, or was moved first: the end catches up with it.
    return moved > 0 && moved <= 2 * beyond ? STAYS_IN_THE_WAY : GOES;
}

// Corners are measured from the end, outwards positive. On a length of 1000 a cutter from -200 to
// 50 reaches over; from -200 to -20 it doesn't get to the end, and from -1200 to 50 it runs along
// the whole part. Without pieces the answer is false.
bool reachesOver(int cutter, const CutEnd_s& end, double length) {  // and not along the whole part
    const db_part_s& cut = *read<db_part_s>(cutter);
    double low = 0, high = 0;
    bool isAny = false;
    for (const Piece_s& piece : PiecesOf(cut, pointAt(cut.start), pointAt(cut.end)))
        for (const Vector_c& corner : piece.corners) {
            const double at = Dot(corner - end.at, end.out);
            low = isAny ? std::min(low, at) : at;
            high = isAny ? std::max(high, at) : at;
            isAny = true;
        }
    return isAny && low < -same && high > -same && low > same - length;
}

void shift(int id, const Vector_c& by) {
    const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
    Move(*record, Translation(by));
    db().Update(*record);
}

// A contour gives its outer corners, each pointing away from its neighbour. Otherwise both offsets
// count from start to end: 20 in d2[0] puts the second end further out, 20 in d1[0] puts the first
// one further in.
CutEnds_t endsOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    const std::vector<db_corner_s>& corners = part.contour;
    if (corners.size() > 1)
        return {CutEnd_s{corners[0].p, Normalised(corners[0].p - corners[1].p)},
                CutEnd_s{corners.back().p, Normalised(corners.back().p - corners.end()[-2].p)}};
    const Vector_c along = Normalised(end - start);
    return {CutEnd_s{start + along * part.place.d1[0], along * -1}, CutEnd_s{end + along * part.place.d2[0], along}};
}

}  // namespace

// Planes that shape the cutter and its definition points have to move with it, or it would change
// its form. The record is copied before the first update, as its point ids are needed after that.
void ShiftCutter(int id, const Vector_c& by) {
    if (!isMovedTo(by)) return;
    const db_part_s cut = *read<db_part_s>(id);
    for (const int plane : PlanesOf(id)) shift(plane, by);
    for (const int point : {cut.start, cut.end})
        if (find(point)) shift(point, by);
    shift(id, by);
}

namespace {

struct Branch_s {  // a pipe, by its axis
    Branch_s(const Vector_c& start, const Vector_c& end) : start(start), way(Normalised(end - start)) {}

    // What slides along the axis still lies on it, so only the sideways part counts: with an axis
    // along z, (0, 30, 100) gives (0, 30, 0).
    Vector_c Beside(const Vector_c& by) const { return by - way * Dot(by, way); }
    // The axis counts as endless, so the bar may be longer than the branch. cutterMovedBy is taken
    // off to ask where the cutter lay before that shift.
    bool IsOpenedBy(int cutter, const Vector_c& cutterMovedBy = {}) const {
        const db_part_s& cut = *read<db_part_s>(cutter);
        const auto isOnAxis = [&](int point) { return Length(Beside(pointAt(point) - cutterMovedBy - start)) < same; };
        return !isPlate(cut) && isOnAxis(cut.start) && isOnAxis(cut.end);
    }

    const Vector_c start, way;
};

Ids_t weldedTo(int part) {
    Ids_t others;
    for (const int id : db().Referrers(part, DB_WELDING)) {
        const db_weld_s& weld = *read<db_weld_s>(id);
        addOnce(others, weld.main == part ? weld.secondary : weld.main);
    }
    return others;
}

// The first corner gives the shift, and all the others must agree with it to within 1. A zero
// vector means none, also for curved pipes, which have no pieces.
Vector_c wayOfWhole(const std::vector<Piece_s>& before, const std::vector<Piece_s>& now) {  // none: it has another shape, or has turned
    if (before.size() != now.size() || before.empty()) return {};
    const Vector_c by = now[0].corners[0] - before[0].corners[0];
    for (size_t i = 0; i < before.size(); ++i) {
        const auto goesAlong = [&by](const Vector_c& a, const Vector_c& b) { return Length(b - a - by) < same; };
        if (!std::ranges::equal(before[i].corners, now[i].corners, goesAlong)) return {};
    }
    return by;
}

}  // namespace

// To be called when the branch already lies in its new place, since its stored points are compared
// with `before`. A branch that only slid along its axis has no sideways shift and leaves its
// openings alone.
void TakeOpeningsOfBranchAlong(int branch, const std::array<Vector_c, 2>& before, const std::function<bool(int)>& hasChanged) {
    const db_part_s* const part = read<db_part_s>(branch);
    if (!part) return;
    const Branch_s former(before[0], before[1]);
    const Vector_c by = former.Beside(pointAt(part->start) - before[0]);
    if (!isMovedTo(by) || Length(former.Beside(pointAt(part->end) - before[1]) - by) > same) return;  // it has turned
    for (const int pipe : weldedTo(branch))
        for (const int cutter : ownOf(CuttersOf(pipe)))
            if (former.IsOpenedBy(cutter) && !hasChanged(cutter) && !productmodel::RefuseLocked(cutter)) ShiftCutter(cutter, by);
}

// Expects the cutters to have gone along with the pipe already. One that lay on a branch's axis
// before, but no longer does, goes back: after 40 across the branch, by 40. If the branch came
// too, or the pipe slid along it, the cutter is still on the axis and stays.
void LeaveOpeningsAtBranches(int pipe, const CutForm_s& before, const CutForm_s& now) {
    const Vector_c by = wayOfWhole(before.pieces, now.pieces);
    if (!isMovedTo(by)) return;
    const double length = geometry::Distance(now.ends[0].at, now.ends[1].at);
    Ids_t openings = ownOf(CuttersOf(pipe));
    std::erase_if(openings, [&](int id) {  // others shape its ends
        // A plate's two ends are equal, which gives a length of 0, so none of its openings drop
        // out here.
        return length > 0 && std::ranges::any_of(now.ends, [&](const CutEnd_s& end) { return reachesOver(id, end, length); });
    });
    for (const int id : weldedTo(pipe)) {
        const db_part_s* const part = read<db_part_s>(id);
        if (!part || isPlate(*part)) continue;
        const Branch_s branch(pointAt(part->start), pointAt(part->end));
        for (const int cutter : openings)
            if (branch.IsOpenedBy(cutter, by) && !branch.IsOpenedBy(cutter)) ShiftCutter(cutter, branch.Beside(by) * -1);
    }
}

CutForm_s FormOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    const bool isPlain = part.radius == 0;
    return {isPlate(part) ? CutEnds_t() : endsOf(part, start, end), isPlain ? PiecesOf(part, start, end) : std::vector<Piece_s>()};
}

bool HasOwnCuts(int part) { return !ownOf(PlanesOf(part)).empty() || !ownOf(CuttersOf(part)).empty(); }

// The order of the points decides the side: (0,0,0), (1,0,0), (0,1,0) gives (0,0,1), and
// exchanging the last two turns it round.
Vector_c OutOf(const db_cut_s& cut) { return Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0])); }

bool LeaveCutsTo(int connection) {
    bool isLonger = false;
    for (const int id : Ids_t(db().Children(connection))) {
        const db_cut_s* const made = read<db_cut_s>(id);
        if (!made) continue;
        const db_cut_s own = *made;
        constexpr double usual = 60;  // between a beam that others have cut and ours
        const double most = find(own.part)->Attribute(ImportedAttribute) ? usual : same;
        for (const int other : ownOf(PlanesOf(own.part))) {
            const db_cut_s cut = *read<db_cut_s>(other);
            // Negative: the other plane had cut more off. At -20 on an imported part it is erased
            // and the part grows by 20, hence true. For other parts the limit is 1, so they never
            // make the answer true.
            const double beyond = Dot(OutOf(own), cut.p[0] - own.p[0]);
            constexpr double parallel = 0.9999;
            // Planes may differ by about 0.8 degrees; one that faces the opposite way fails as
            // well.
            if (Dot(OutOf(own), OutOf(cut)) < parallel || std::abs(beyond) > most) continue;
            if (!SaddlesAt(own.part, cut).empty() || productmodel::RefuseLocked(other)) continue;
            Erase(other);
            isLonger |= beyond < -same;
        }
    }
    return isLonger;
}

Ids_t SaddlesAt(int part, const db_cut_s& fitting) {
    Ids_t cutters = ownOf(CuttersOf(part));
    std::erase_if(cutters, [&](int id) {
        const db_part_s& cut = *read<db_part_s>(id);
        const auto isInPlane = [&](int point) { return std::abs(Dot(OutOf(fitting), pointAt(point) - fitting.p[0])) < same; };
        return isPlate(cut) || fitting.type != DB_FITTING || !isInPlane(cut.start) || !isInPlane(cut.end);
    });
    return cutters;
}

static void takePlanesOfPlateAlong(int part, const Piece_s& before, const Piece_s& now, const std::function<bool(int)>& hasChanged) {
    for (const int id : ownOf(PlanesOf(part))) {
        const Vector_c by = hasChanged(id) ? Vector_c() : WayOfPlane(*read<db_cut_s>(id), before, now);
        if (isMovedTo(by) && !productmodel::RefuseLocked(id)) shift(id, by);
    }
}

// Cutters and planes must still lie in their former places, except those that hasChanged names.
// The answer also holds tubes whose plane has stayed, so it isn't a list of what moved.
Ids_t TakeCutsAlong(int part, const CutForm_s& before, const CutForm_s& now, EndMover_e mover, const std::function<bool(int)>& hasChanged) {
    const bool isOfPlate = isPlate(*read<db_part_s>(part));
    const CutEnds_t& ends = before.ends;
    const std::array by{now.ends[0].at - ends[0].at, now.ends[1].at - ends[1].at};
    Ids_t settled;  // cutters
    bool isAnyInTheWay = false;
    if (isOfPlate && !before.pieces.empty() && !now.pieces.empty())
        takePlanesOfPlateAlong(part, before.pieces[0], now.pieces[0], hasChanged);
    for (const int id : isOfPlate ? Ids_t() : ownOf(PlanesOf(part))) {
        const db_cut_s cut = *read<db_cut_s>(id);
        const std::optional<size_t> end = endAt(cut, ends);
        if (!end || !isMovedTo(by[*end])) continue;
        const Ids_t saddles = SaddlesAt(part, cut);
        const Stay_e ofItself = mover == EndMover_e::Grid ? GOES : staysAt(cut, ends[*end].at, by[*end]);
        const Stay_e stay = hasChanged(id) ? STAYS_AS_MEANT : ofItself;
        isAnyInTheWay |= stay == STAYS_IN_THE_WAY;
        if (stay == GOES && !productmodel::RefuseLocked(id)) shift(id, by[*end]);
        for (const int saddle : saddles) {
            if (stay == GOES && !has(settled, saddle) && !hasChanged(saddle)) ShiftCutter(saddle, by[*end]);
            // Settled even where its plane stays, or the loop over the other cutters could take it
            // along. It also keeps a tube shared by two planes from moving twice.
            addOnce(settled, saddle);
        }
    }
    Ids_t others = ownOf(CuttersOf(part)), flat;
    std::erase_if(others, [&](int id) { return has(settled, id) || hasChanged(id); });
    const auto isFlat = [&](int id) { return !before.pieces.empty() && isPlate(*read<db_part_s>(id)); };
    std::ranges::copy_if(others, std::back_inserter(flat), isFlat);
    const double length = geometry::Distance(ends[0].at, ends[1].at);
    for (const int id : others) {
        if (isOfPlate || has(flat, id)) continue;
        for (const size_t end : {0, 1}) {
            // A notch is the part's own shape. A shorter end leaves the neighbour that has cut it.
            const double longer = Dot(by[end], ends[end].out);
            // A plate gets here only if the part has no pieces; otherwise it is among the flat
            // ones. An end moved by (300, 20, 0) with `out` (1, 0, 0) is 300 longer, and the
            // cutter takes the whole shift, the 20 included. A purely sideways move takes nothing
            // along here.
            const bool goes = longer > 0.01 || (longer < -0.01 && isPlate(*read<db_part_s>(id)));
            if (!goes || !reachesOver(id, ends[end], length)) continue;
            ShiftCutter(id, by[end]);
            settled.push_back(id);
            break;
        }
    }
    const bool isBentAnew = read<db_part_s>(part)->radius != 0 && isMovedTo(by[1] - by[0]);  // its cuts can't follow that
    // FollowEdges has to stand first: behind the || it would be skipped for a part bent anew.
    if (!FollowEdges(flat, before.pieces, now.pieces) || (isBentAnew && !ownOf(CuttersOf(part)).empty())) NoteUndecidedCut(part);
    if (isAnyInTheWay) callbacks().ShowPromptText("info", "end_still_cut", "");
    return settled;
}

}  // namespace model::objects

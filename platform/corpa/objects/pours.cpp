// Pours: in-situ parts of one material that touch are cast as one; pour breaks divide them.
#include <algorithm>
#include <map>
#include <set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/geometry.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/records/pour.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

// UpdatePours gathers its parts with this test alone, so concrete with any castUnitType other than
// 1 never gets into a pour.
bool isInSitu(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && part->type == DB_PART && isConcretePart(*part) && part->castUnitType == 1;
}

bool touch(int a, int b) {  // not only along an edge
    // The boxes are compared first, one of them grown by 1 so that parts which just meet still
    // overlap, and solids are created only for pairs that pass. A part without extents touches
    // nothing.
    geometry::Extrema_c one, other;
    if (!Model_i::Get()->GetExtrema(a, 3, one) || !Model_i::Get()->GetExtrema(b, 3, other)) return false;
    one.Grow(1);
    if (!one.Overlaps(other)) return false;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(a), next = solids::GetQueryInterface()->sol_create(b);
    const int relation = solids::TestSolids(solid, next);
    // Solids that merely touch must have faces against each other. Any other relation except
    // apart, such as one running into the other, counts at once.
    return relation == solids::SolidsTouch ? solids::FaceEachOther(solid, next) : relation != solids::SolidsApart;
}

int sideOf(const std::vector<Vector_c>& hull, const BreakPlane_s& plane) {  // 0: on both
    // The least and greatest signed distances from the plane decide, with a tolerance of 1: from
    // -0.5 to 300 gives 1, from -300 to 0.5 gives -1, from -300 to 300 gives 0. An empty hull
    // leaves `low` at 1e300 and so gives 1.
    double low = 1e300, high = -1e300;
    for (const Vector_c& p : hull) {
        low = std::min(low, Dot(p - plane.on, plane.normal));
        high = std::max(high, Dot(p - plane.on, plane.normal));
    }
    return low > -1 ? 1 : high < 1 ? -1 : 0;
}

// Does the face of a pour break reach into the box? To lie at its edge is not enough.
bool reachesInto(const geometry::Extrema_c& box, const geometry::Extrema_c& face) {
    // Length shared along each axis, negative where there is a gap. A flat face across the middle
    // of a box shares perhaps 0, 300 and 200 and reaches into it; one that only lies along an edge
    // shares 0, 0 and 200 and doesn't, since two axes must share more than 1.
    const double common[] = {std::min(box.max.x, face.max.x) - std::max(box.min.x, face.min.x),
                             std::min(box.max.y, face.max.y) - std::max(box.min.y, face.min.y),
                             std::min(box.max.z, face.max.z) - std::max(box.min.z, face.min.z)};
    return std::ranges::min(common) > -1 && std::ranges::count_if(common, [](double length) { return length > 1; }) > 1;
}

int sideOf(int part, const db_pour_s& piece, const BreakPlane_s& plane) {  // 0: on both
    const int side = sideOf(HullInPour(part, piece), plane);               // another break may have taken the rest
    if (side) return side;
    // Only a hull that crosses the plane gets this far. The vertices of the real solid then have
    // the last word; without a solid the part stays on both sides.
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    return solid ? sideOf(solid->vertices, plane) : 0;  // hulls are wider: its foot may be cut off
}

// One part that is really crossed is enough for a joint to count. UpdatePours passes a pour that
// has no breaks yet, so the hulls are asked for before any joint has divided it.
Ids_t jointsThrough(const db_pour_s& whole) {
    Ids_t joints;
    for (const int id : db().Ids(DB_POUR_BREAK)) {
        const db_pour_break_s& joint = *read<db_pour_break_s>(id);
        geometry::Extrema_c face;
        for (const Vector_c& p : joint.vertices) face.Add(p);
        const BreakPlane_s plane = PlaneOf(joint);
        if (std::ranges::any_of(whole.parts, [&](int part) {
                geometry::Extrema_c box;
                // Each test narrows the one before: the boxes, then the unbounded plane, then what
                // the joint itself goes through.
                return Model_i::Get()->GetExtrema(part, 3, box) && reachesInto(box, face) && !sideOf(part, whole, plane) &&
                       GoesThrough(joint, part, whole);
            }))
            joints.push_back(id);
    }
    return joints.size() < 2 ? joints : InOrderOfWork(joints, whole.parts);
}

// Starts with the whole and lets each joint divide every piece that it goes through, so two joints
// that cross can leave four. A half inherits the breaks and sides of the piece it comes from, and
// a part that lies on both sides goes into both halves.
std::vector<db_pour_s> partedByPlanes(const db_pour_s& whole, const Ids_t& joints) {
    std::vector<db_pour_s> pieces{whole};
    for (const int id : joints) {
        const db_pour_break_s& joint = *read<db_pour_break_s>(id);
        const BreakPlane_s plane = PlaneOf(joint);
        std::vector<db_pour_s> divided;
        for (const db_pour_s& piece : pieces) {
            db_pour_s sides[2] = {piece, piece};
            bool meets = false;
            for (const int part : piece.parts) {
                const int side = sideOf(part, piece, plane);
                meets |= side == 0 && GoesThrough(joint, part, piece);
                // sides[0] is the half on the positive side of the plane, sides[1] the negative
                // one. A part with side 0 is erased from neither.
                if (side) std::erase(sides[side > 0 ? 1 : 0].parts, part);
            }
            // A piece that the joint doesn't go through stays whole and doesn't list the joint,
            // even if its plane has parts on either side.
            if (!meets || sides[0].parts.empty() || sides[1].parts.empty()) {
                divided.push_back(piece);
                continue;
            }
            for (int i = 0; i < 2; ++i) {
                // breaks and sides run in parallel: sides[i] is the sign of the distances on this
                // pour's side of breaks[i]. isBetweenPlanes and goesOn rely on that.
                sides[i].breaks.push_back(id);
                sides[i].sides.push_back(i == 0 ? 1 : -1);
                divided.push_back(sides[i]);
            }
        }
        pieces = std::move(divided);
    }
    return pieces;
}

// Lists tell pours by their numbers, so each gets one until the user gives it another.
void numberPours() {
    std::vector<db_pour_s> unnamed;
    std::set<std::string> taken;
    for (const int id : db().Ids(DB_POUR_OBJECT)) {
        const db_pour_s& pour = *read<db_pour_s>(id);
        if (pour.number.empty())
            unnamed.push_back(pour);
        else
            taken.insert(pour.number);
    }
    // Sorted by phase and then by parts, so the numbers don't depend on the order in which the
    // pours were inserted.
    std::ranges::stable_sort(unnamed, {}, [](const db_pour_s& pour) { return std::pair(pour.pourPhase, pour.parts); });
    int number = 1;
    for (db_pour_s& pour : unnamed) {
        while (taken.contains(std::to_string(number))) ++number;
        // Numbers already in use are passed over: with 1 and 3 taken, two unnamed pours get 2 and
        // 4.
        pour.number = std::to_string(number++);
        db().Update(pour);
    }
}

// The same pours where the joints leave walls whole that stand in their planes.
std::vector<db_pour_s> partedByFaces(const db_pour_s& whole, const Ids_t& joints, const std::vector<db_pour_s>& byPlanes) {
    // Planes are good enough unless at least one joint meets several separate pieces of concrete
    // in its plane; only then is the concrete united and really cut.
    const auto isTooWide = [&](int id) { return MeetsSeveralPieces(*read<db_pour_break_s>(id), whole.parts); };
    if (std::ranges::none_of(joints, isTooWide)) return byPlanes;
    std::vector<solids::Solid_t> beside;
    const solids::Solid_t concrete = ConcreteOf(whole.parts, 0, beside);
    // If some concrete could not be united, cutting the rest would lose it, so there are no pieces
    // and the result by planes stands.
    const std::vector<CastPiece_s> pieces = beside.empty() ? PartByJoints(concrete, joints) : std::vector<CastPiece_s>();
    std::vector<db_pour_s> pours;
    for (const CastPiece_s& piece : pieces) {
        db_pour_s& pour = pours.emplace_back(whole);
        pour.breaks = piece.joints;
        // A side of 0 makes every product in isBetweenPlanes 0, so these joints exclude no point.
        // `within` tells the pieces apart instead.
        pour.sides.assign(piece.joints.size(), 0);
        if (!piece.joints.empty()) pour.within = PlaceInside(piece);
        // A single piece keeps all the parts, so there is nothing to sort out.
        if (pieces.size() < 2) break;
        // A part stays with each piece that its own solid isn't apart from, so one that a joint
        // cuts through belongs to several pours.
        std::erase_if(pour.parts, [&](int part) {
            const solids::Solid_t own = solids::GetQueryInterface()->sol_create(part);
            return std::ranges::none_of(
                piece.solids, [&](const solids::Solid_t& solid) { return solids::TestOverlap(own, solid) != solids::SolidsApart; });
        });
    }
    return pours.empty() ? byPlanes : pours;
}

// A distance of 40 with side -1 gives -40 and puts the point outside. A point in the plane itself
// gives 0 and counts as inside on both sides. Breaks that can't be read any more set no limit.
bool isBetweenPlanes(const db_pour_s& pour, const Vector_c& p) {
    for (size_t i = 0; i < pour.breaks.size() && i < pour.sides.size(); ++i)
        if (const db_pour_break_s* const joint = read<db_pour_break_s>(pour.breaks[i])) {
            const BreakPlane_s plane = PlaneOf(*joint);
            if (Dot(p - plane.on, plane.normal) * pour.sides[i] < 0) return false;
        }
    return true;
}

// Another joint may need faces in place of planes, or no longer.
bool isThereWithoutFaces(const db_pour_s& before, const db_pour_s& pour) {
    // Only for pairs of which exactly one is parted by faces. That one's inner place is then
    // tested against the planes of the other, as their sides can't be compared.
    if (IsPartedByFaces(before) == IsPartedByFaces(pour)) return false;
    return IsPartedByFaces(pour) ? isBetweenPlanes(before, pour.within) : isBetweenPlanes(pour, before.within);
}

}  // namespace

// `at` is in the current system, while planes and solids are global. A pour parted by planes is
// found by its sides, one parted by faces by its solid. If no pour holds the point, the
// face-parted one with the nearest corner is returned, or 0 if there is none.
int ObjectGeometry_i::GetPourAt(int id, Vector_c at) {
    const Vector_c p = geometry::ToGlobal(at);
    int nearest = 0;  // bars around a corner have their middle outside
    double least = 1e300;
    for (const int pour : find(id) ? db().Referrers(id, DB_POUR_OBJECT) : Ids_t()) {
        const db_pour_s& one = *read<db_pour_s>(pour);
        if (IsPartedByFaces(one)) {
            const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(pour);
            if (!solid) continue;
            if (HasInside({{solid}, {}}, p)) return pour;
            for (const Vector_c& corner : solid->vertices) {
                if (geometry::Distance(corner, p) >= least) continue;
                least = geometry::Distance(corner, p);
                nearest = pour;
            }
            continue;
        }
        if (isBetweenPlanes(one, p)) return pour;
    }
    return nearest;
}

// Works out all pours of the model anew and then matches them with the stored ones, so that only
// real differences insert or erase objects. The mesh, if given, replaces the shape of the break
// first, because the joints are read from the database afterwards.
void ObjectGeometry_i::UpdatePours(int pourBreak, const geometry::PolymeshData_s* mesh) {
    if (mesh && typeOf(pourBreak) == DB_POUR_BREAK)
        edit<db_pour_break_s>(pourBreak, [&](db_pour_break_s& one) {
            one.vertices = mesh->vertices;
            one.faces = mesh->faces;
        });
    std::vector<db_pour_s> wanted;
    std::set<int> left;
    for (const int id : db().Ids(DB_PART))
        if (isInSitu(id)) left.insert(id);
    // Each round takes one part and collects everything connected with it by touch, directly or
    // through others, in the same material and phase.
    while (!left.empty()) {
        const int last = *left.rbegin();
        const db_part_s first = *read<db_part_s>(last);
        db_pour_s pour;
        pour.parts = {last};
        pour.material = first.material;
        pour.pourPhase = first.pourPhase;
        left.erase(last);
        // The list grows while it is walked, so parts found here are searched from in turn. An
        // index is needed because push_back may move the elements.
        for (size_t i = 0; i < pour.parts.size(); ++i) {
            const int part = pour.parts[i];
            geometry::Extrema_c box;
            if (!Model_i::Get()->GetExtrema(part, 3, box)) continue;
            box.Grow(1);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                const db_part_s* other = left.contains(id) ? read<db_part_s>(id) : nullptr;
                // touch comes last since it may have to create solids.
                if (!other || other->material != first.material || other->pourPhase != first.pourPhase || !touch(part, id)) continue;
                pour.parts.push_back(id);
                left.erase(id);
            }
        }
        // In sorted order the same set of parts gives the same list, whichever part was found
        // first.
        std::ranges::sort(pour.parts);
        const Ids_t joints = jointsThrough(pour);
        std::vector<db_pour_s> pieces = partedByPlanes(pour, joints);
        if (pieces.size() > 1) pieces = partedByFaces(pour, joints, pieces);
        wanted.insert(wanted.end(), pieces.begin(), pieces.end());
    }
    // A pour that is still there keeps its identity; the number and kind that the user gave stay with it. So does one half of a pour that
    // a new break divides.
    Ids_t old = db().Ids(DB_POUR_OBJECT);
    // Every joint of the old pour must bound the new one on the same side, and the new one must
    // have more. Breaks {7} with sides {1} go on in {7, 9} with {1, -1}, but not in {7, 9} with
    // {-1, 1}.
    const auto goesOn = [](const db_pour_s& pour, const db_pour_s& before) {
        for (size_t i = 0; i < before.breaks.size(); ++i) {
            const auto joint = std::ranges::find(pour.breaks, before.breaks[i]);
            if (joint == pour.breaks.end() || pour.sides[size_t(joint - pour.breaks.begin())] != before.sides[i]) return false;
        }
        return pour.breaks.size() > before.breaks.size();
    };
    // Collected before any pour is taken out of `wanted`, so isAnotherOne compares with all of
    // them.
    std::vector<Vector_c> places;
    for (const db_pour_s& pour : wanted)
        if (IsPartedByFaces(pour)) places.push_back(pour.within);
    // Pours parted by faces all have sides of 0, so the nearest inner place decides: if the old
    // one is 30 from this pour's place and 5 from another's, it belongs to the other.
    const auto isAnotherOne = [&](const db_pour_s& before, const db_pour_s& pour) {  // between the same joints
        const double distance = geometry::Distance(before.within, pour.within);
        return IsPartedByFaces(before) &&
               std::ranges::any_of(places, [&](const Vector_c& other) { return geometry::Distance(before.within, other) < distance; });
    };
    enum { Same, Divided, WithoutFaces };
    const auto takesOver = [&](const db_pour_s& pour, int how) {
        const auto same = std::ranges::find_if(old, [&](int id) {
            const db_pour_s* now = read<db_pour_s>(id);
            if (std::ranges::none_of(now->parts, [&](int part) { return has(pour.parts, part); })) return false;
            if (how == WithoutFaces) return isThereWithoutFaces(*now, pour);
            return !isAnotherOne(*now, pour) && (how == Divided ? goesOn(pour, *now) : now->sides == pour.sides);
        });
        if (same == old.end()) return false;
        // Starting from the stored record keeps what isn't assigned below, such as the number.
        db_pour_s changed = *read<db_pour_s>(*same);
        changed.parts = pour.parts;
        changed.breaks = pour.breaks;
        changed.sides = pour.sides;
        changed.within = pour.within;
        changed.material = pour.material;
        changed.pourPhase = pour.pourPhase;
        db().Update(changed);
        // Each old pour can be taken over only once.
        old.erase(same);
        return true;
    };
    // Exact matches go first for all pours; otherwise a half could take the identity of a pour
    // that hasn't changed.
    std::erase_if(wanted, [&](const db_pour_s& pour) { return takesOver(pour, Same); });
    std::erase_if(wanted, [&](const db_pour_s& pour) { return takesOver(pour, WithoutFaces); });
    const bool isLogged = Model_i::Get()->GetModelTestInterface()->Get("chkOptEnablePourCreationLogging");
    bool hasNew = false;
    for (db_pour_s& pour : wanted) {
        // The first half to come takes over the old pour. The second no longer finds it and is
        // inserted as new.
        if (takesOver(pour, Divided)) continue;
        hasNew = true;
        const int id = Insert(pour);
        if (isLogged) logPrintf(1, "Pour %d of %zu parts between %zu pour breaks\n", id, pour.parts.size(), pour.breaks.size());
    }
    // What nobody took over has no concrete of its own any more.
    for (const int id : old) Erase(id);
    if (hasNew) numberPours();  // else a mere list would change a model of earlier days
}

}  // namespace model

bool cmContinuousMaterialInfo_c::IsValid() const { return !model::objects::db().Referrers(id, DB_POUR_OBJECT).empty(); }
// Takes the first pour that refers to this id, and gives null if there is none.
solids::Solid_t cmContinuousMaterialInfo_c::GetSolid(int accuracy) const {
    const Ids_t pours = model::objects::db().Referrers(id, DB_POUR_OBJECT);
    return pours.empty() ? nullptr : solids::GetQueryInterface()->sol_create(pours.front(), accuracy);
}

// Pours: in-situ parts of one material that touch are cast as one; pour breaks divide them.
#include <algorithm>
#include <array>
#include <cmath>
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

bool isInSitu(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && part->type == DB_PART && isConcretePart(*part) && part->castUnitType == 1;
}

bool touch(int a, int b) {  // not only along an edge
    geometry::Extrema_c one, other;
    if (!Model_i::Get()->GetExtrema(a, 3, one) || !Model_i::Get()->GetExtrema(b, 3, other)) return false;
    one.Grow(1);
    if (!one.Overlaps(other)) return false;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(a), next = solids::GetQueryInterface()->sol_create(b);
    const int relation = solids::TestSolids(solid, next);
    return relation == solids::SolidsTouch ? solids::FaceEachOther(solid, next) : relation != solids::SolidsApart;
}

int sideOf(const std::vector<Vector_c>& hull, const BreakPlane_s& plane) {  // 0: on both
    double low = 1e300, high = -1e300;
    for (const Vector_c& p : hull) {
        low = std::min(low, Dot(p - plane.on, plane.normal));
        high = std::max(high, Dot(p - plane.on, plane.normal));
    }
    return low > -1 ? 1 : high < 1 ? -1 : 0;
}

geometry::Extrema_c sectionOf(const std::vector<Vector_c>& hull, const BreakPlane_s& plane) {  // a ramp is low here, and high elsewhere
    geometry::Extrema_c section;
    for (const Vector_c& p : hull)
        for (const Vector_c& q : hull) {
            const double above = Dot(p - plane.on, plane.normal), below = Dot(q - plane.on, plane.normal);
            if (above > 0 && below < 0) section.Add(p + (q - p) * (above / (above - below)));
        }
    return section;
}

// Does the face of a pour break reach into the box? To lie at its edge is not enough.
bool reachesInto(const geometry::Extrema_c& box, const geometry::Extrema_c& face) {
    const double common[] = {std::min(box.max.x, face.max.x) - std::max(box.min.x, face.min.x),
                             std::min(box.max.y, face.max.y) - std::max(box.min.y, face.min.y),
                             std::min(box.max.z, face.max.z) - std::max(box.min.z, face.min.z)};
    return std::ranges::min(common) > -1 && std::ranges::count_if(common, [](double length) { return length > 1; }) > 1;
}

// A joint that ends a little way into its neighbour, as that of a wall whose foot stands in the floor, doesn't part that.
bool goesThrough(int part, const geometry::Extrema_c& section, const BreakPlane_s& plane, const geometry::Extrema_c& face) {
    constexpr double nearlyAll = 0.9;
    geometry::Extrema_c body;  // hulls are wider
    for (const Vector_c& p : WhereCut(solids::GetQueryInterface()->sol_create(part), plane)) body.Add(p);
    if (body.IsEmpty()) return true;
    return std::ranges::any_of(std::array{&Vector_c::x, &Vector_c::y, &Vector_c::z}, [&](double Vector_c::*axis) {
        const double low = std::max(section.min.*axis, body.min.*axis), high = std::min(section.max.*axis, body.max.*axis),
                     common = std::min(high, face.max.*axis) - std::max(low, face.min.*axis);
        return high - low > 1 && common > (high - low) * nearlyAll;
    });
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
    std::ranges::stable_sort(unnamed, {}, [](const db_pour_s& pour) { return std::pair(pour.pourPhase, pour.parts); });
    int number = 1;
    for (db_pour_s& pour : unnamed) {
        while (taken.contains(std::to_string(number))) ++number;
        pour.number = std::to_string(number++);
        db().Update(pour);
    }
}

bool isJointTooWide(int joint, const db_pour_s& pour) { return MeetsMoreThanItParts(*read<db_pour_break_s>(joint), pour.parts); }

// The same pours where the joints leave walls whole that stand in their planes.
std::vector<db_pour_s> partedByFaces(const db_pour_s& whole, const std::vector<db_pour_s>& byPlanes) {
    Ids_t joints;
    for (const db_pour_s& pour : byPlanes)
        for (const int joint : pour.breaks) addOnce(joints, joint);
    if (std::ranges::none_of(joints, [&](int joint) { return isJointTooWide(joint, whole); })) return byPlanes;
    for (const int id : db().Ids(DB_POUR_BREAK))  // the opposite wall may have its joint in the same plane
        if (std::ranges::any_of(joints,
                                [id](int joint) { return AreInOnePlane(*read<db_pour_break_s>(id), *read<db_pour_break_s>(joint)); }))
            addOnce(joints, id);
    std::vector<solids::Solid_t> beside;
    const solids::Solid_t concrete = ConcreteOf(whole.parts, 0, beside);
    const std::vector<CastPiece_s> pieces = beside.empty() ? PartByJoints(concrete, joints) : std::vector<CastPiece_s>();
    std::vector<db_pour_s> pours;
    for (const CastPiece_s& piece : pieces) {
        db_pour_s& pour = pours.emplace_back(whole);
        pour.breaks = piece.joints;
        pour.sides.assign(piece.joints.size(), 0);
        if (!piece.joints.empty()) pour.within = PlaceInside(piece);
        if (pieces.size() < 2) break;
        std::erase_if(pour.parts, [&](int part) {
            const solids::Solid_t own = solids::GetQueryInterface()->sol_create(part);
            return std::ranges::none_of(
                piece.solids, [&](const solids::Solid_t& solid) { return solids::TestOverlap(own, solid) != solids::SolidsApart; });
        });
    }
    return pours.empty() ? byPlanes : pours;
}

}  // namespace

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
        bool inside = true;
        for (size_t i = 0; i < one.breaks.size() && i < one.sides.size(); ++i)
            if (const db_pour_break_s* between = read<db_pour_break_s>(one.breaks[i])) {
                const BreakPlane_s plane = PlaneOf(*between);
                inside &= Dot(p - plane.on, plane.normal) * one.sides[i] >= 0;
            }
        if (inside) return pour;
    }
    return nearest;
}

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
    while (!left.empty()) {
        const int last = *left.rbegin();
        const db_part_s first = *read<db_part_s>(last);
        db_pour_s pour;
        pour.parts = {last};
        pour.material = first.material;
        pour.pourPhase = first.pourPhase;
        left.erase(last);
        for (size_t i = 0; i < pour.parts.size(); ++i) {
            const int part = pour.parts[i];
            geometry::Extrema_c box;
            if (!Model_i::Get()->GetExtrema(part, 3, box)) continue;
            box.Grow(1);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                const db_part_s* other = left.contains(id) ? read<db_part_s>(id) : nullptr;
                if (!other || other->material != first.material || other->pourPhase != first.pourPhase || !touch(part, id)) continue;
                pour.parts.push_back(id);
                left.erase(id);
            }
        }
        std::ranges::sort(pour.parts);
        std::vector<db_pour_s> pieces = {pour};
        for (const int id : db().Ids(DB_POUR_BREAK)) {
            const db_pour_break_s& one = *read<db_pour_break_s>(id);
            const BreakPlane_s plane = PlaneOf(one);
            geometry::Extrema_c reach;
            for (const Vector_c& p : one.vertices) reach.Add(p);
            std::vector<db_pour_s> divided;
            for (const db_pour_s& piece : pieces) {
                db_pour_s sides[2] = {piece, piece};
                bool meets = false;
                for (const int part : piece.parts) {
                    geometry::Extrema_c box;
                    const std::vector<Vector_c> hull = HullInPour(part, piece);  // another break may have taken the rest
                    const int side = sideOf(hull, plane);
                    const geometry::Extrema_c section = side ? geometry::Extrema_c() : sectionOf(hull, plane);
                    meets |= side == 0 && Model_i::Get()->GetExtrema(part, 3, box) && reachesInto(box, reach) &&
                             reachesInto(section, reach) && goesThrough(part, section, plane, reach);
                    if (side) std::erase(sides[side > 0 ? 1 : 0].parts, part);
                }
                if (!meets || sides[0].parts.empty() || sides[1].parts.empty()) {
                    divided.push_back(piece);
                    continue;
                }
                for (int i = 0; i < 2; ++i) {
                    sides[i].breaks.push_back(id);
                    sides[i].sides.push_back(i == 0 ? 1 : -1);
                    divided.push_back(sides[i]);
                }
            }
            pieces = std::move(divided);
        }
        if (pieces.size() > 1) pieces = partedByFaces(pour, pieces);
        wanted.insert(wanted.end(), pieces.begin(), pieces.end());
    }
    // A pour that is still there keeps its identity; the number and kind that the user gave stay with it. So does one half of a pour that
    // a new break divides.
    Ids_t old = db().Ids(DB_POUR_OBJECT);
    const auto goesOn = [](const std::vector<int>& list, const std::vector<int>& start) {
        return list.size() > start.size() && std::equal(start.begin(), start.end(), list.begin());
    };
    std::vector<Vector_c> places;
    for (const db_pour_s& pour : wanted)
        if (IsPartedByFaces(pour)) places.push_back(pour.within);
    const auto isAnotherOne = [&](const db_pour_s& before, const db_pour_s& pour) {  // between the same joints
        const double distance = geometry::Distance(before.within, pour.within);
        return IsPartedByFaces(before) &&
               std::ranges::any_of(places, [&](const Vector_c& other) { return geometry::Distance(before.within, other) < distance; });
    };
    const auto takesOver = [&](const db_pour_s& pour, bool divided) {
        const auto same = std::ranges::find_if(old, [&](int id) {
            const db_pour_s* now = read<db_pour_s>(id);
            if (isAnotherOne(*now, pour)) return false;
            return (divided ? goesOn(pour.sides, now->sides) && goesOn(pour.breaks, now->breaks) : now->sides == pour.sides) &&
                   std::ranges::any_of(now->parts, [&](int part) { return has(pour.parts, part); });
        });
        if (same == old.end()) return false;
        db_pour_s changed = *read<db_pour_s>(*same);
        changed.parts = pour.parts;
        changed.breaks = pour.breaks;
        changed.sides = pour.sides;
        changed.within = pour.within;
        changed.material = pour.material;
        changed.pourPhase = pour.pourPhase;
        db().Update(changed);
        old.erase(same);
        return true;
    };
    std::erase_if(wanted, [&](const db_pour_s& pour) { return takesOver(pour, false); });
    const bool isLogged = Model_i::Get()->GetModelTestInterface()->Get("chkOptEnablePourCreationLogging");
    bool hasNew = false;
    for (db_pour_s& pour : wanted) {
        if (takesOver(pour, true)) continue;
        hasNew = true;
        const int id = Insert(pour);
        if (isLogged) logPrintf(1, "Pour %d of %zu parts between %zu pour breaks\n", id, pour.parts.size(), pour.breaks.size());
    }
    for (const int id : old) Erase(id);
    if (hasNew) numberPours();  // else a mere list would change a model of earlier days
}

}  // namespace model

bool cmContinuousMaterialInfo_c::IsValid() const { return !model::objects::db().Referrers(id, DB_POUR_OBJECT).empty(); }
solids::Solid_t cmContinuousMaterialInfo_c::GetSolid(int accuracy) const {
    const Ids_t pours = model::objects::db().Referrers(id, DB_POUR_OBJECT);
    return pours.empty() ? nullptr : solids::GetQueryInterface()->sol_create(pours.front(), accuracy);
}

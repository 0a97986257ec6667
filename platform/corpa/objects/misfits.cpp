#include "corpa/objects/misfits.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "corpa/members/held.h"
#include "corpa/members/seats.h"
#include "corpa/model/model.h"
#include "corpa/model/thin_clashes.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/lying_there.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/holes_near.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

// With fine arcs. Parts that lie on each other on a slope are placed to the sixteenth of an inch: up to 1/64 they stand in each other.
constexpr double mostTouching = 0.5;  // on an average
double thicknessOfCommon(int a, int b) {
    constexpr int fineArcs = -1;
    const auto solidOf = [](int id) { return solids::GetQueryInterface()->sol_create(id, fineArcs); };
    const solids::Solid_t common = solids::Common(solidOf(a), solidOf(b));
    const solids::Mass_s mass = common ? solids::GetMass(common) : solids::Mass_s();
    return mass.area > 0 ? 2 * mass.volume / mass.area : 0;
}

bool overlap(int a, int b, double thinnest = mostTouching) {
    constexpr int usualSolids = 0;
    constexpr bool exact = true;
    const auto areNear = [a, b] {
        geometry::Extrema_c one, other;
        return Model_i::Get()->GetExtrema(a, 0, one) && Model_i::Get()->GetExtrema(b, 0, other) && one.Overlaps(other);
    };
    const auto clash = [&](bool how) { return FindCollision(a, b, how, usualSolids) >= COLLIDE; };
    const bool isBolt = typeOf(a) == DB_SCREW;
    if (!isBolt) {  // each connection drills long parts anew: most are told apart without that
        const solids::SolidMode withoutHoles(solids::GetSolidMode() & ~solids::ModeBoltHoles);
        if (!areNear() || thicknessOfCommon(a, b) <= thinnest) return false;
    }
    if (!areNear() || !clash(!exact)) return false;
    return isBolt ? clash(exact) : thicknessOfCommon(a, b) > thinnest;
}

constexpr int waysAround = 8;

// How thick the part is at as many places around a hole, within the stack and so far beyond it
std::array<double, waysAround> thicknessAround(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack, double out,
                                               double beyond = 0) {
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    const geoMatrix4x3_t group = BoltSystem(bolts).toGlobal;
    const Vector_c axis = geometry::TransformDirection(group, {0, 0, 1}), from = axis * (stack.bottom - beyond),
                   to = axis * (stack.top + beyond);
    std::array<double, waysAround> thickness{};
    for (int i = 0; i < waysAround; ++i) {
        const double angle = i * 2 * std::numbers::pi / waysAround;
        const Vector_c p = at + geometry::TransformDirection(group, {out * std::cos(angle), out * std::sin(angle), 0});
        std::vector<Vector_c> faces;
        solids::IntersectLine(solid, geometry::ToLocal(p + from), geometry::ToLocal(p + to), faces, &thickness[size_t(i)]);
    }
    return thickness;
}

// By which edges are judged. That of an anchor is much wider, as the concrete lets it stand, but it pulls no more there than another bolt.
double holeOf(const db_bolt_s& bolts) {
    constexpr double clearance = 3.2;
    const bool isAnchor = AreAnchors(bolts) && bolts.extraLength > 0;
    return isAnchor ? std::min(bolts.hole, bolts.size + clearance) : bolts.hole;
}

constexpr double leastToEnd = 1.2, leastToFlange = 1, rounding = 0.3;  // from the middle, in diameters of the hole; in millimetres

// Steel all around the hole, as far as an edge has to be away. Any edge of a plate may be the end where bolts tear out.
bool isNearEdge(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack) {
    constexpr double thinnest = 1;
    const db_part_s* const held = read<db_part_s>(part);
    const bool isFlat = held && (isPlate(*held) || GetProfileSize(held->profile).type == FlatProfile);
    const double least = isFlat ? leastToEnd * holeOf(bolts) - rounding : leastToFlange * holeOf(bolts);
    return std::ranges::min(thicknessAround(bolts, part, at, stack, least)) < thinnest;
}

// Bolts tear out at the end of a bar sooner than at its long edges, where the trade sets them nearer.
bool isNearEnd(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack) {
    constexpr double thinnest = 1, square = 0.1;
    PartAxes_s axes;
    const db_part_s* bar = read<db_part_s>(part);
    if (!bar || isPlate(*bar) || !PlacePart(*bar, axes)) return false;
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolts).toGlobal, {0, 0, 1});
    if (std::abs(geometry::Dot(axis, axes.frame.x)) > square) return false;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    return std::ranges::any_of(std::array{axes.frame.x, -axes.frame.x}, [&](const Vector_c& way) {
        const Vector_c p = at + way * (leastToEnd * holeOf(bolts) - rounding);
        std::vector<Vector_c> faces;
        double thickness = 0;
        solids::IntersectLine(solid, geometry::ToLocal(p + axis * stack.bottom), geometry::ToLocal(p + axis * stack.top), faces,
                              &thickness);
        return thickness < thinnest;
    });
}

// Whether the part lies well under all washers. `radius`: theirs, in diameters of the hole.
bool doWashersLie(int group, int part, double radius, const auto& liesWell) {
    constexpr double beyond = 5;
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    const std::vector<Vector_c> points = BoltPoints(bolts);
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i)
        if (!liesWell(thicknessAround(bolts, part, points[i], stacks[i], radius * bolts.hole, beyond))) return false;
    return !points.empty();
}

// On the sloping flange of a channel, heads and nuts get washers that are bevelled likewise. Near its web it is no such plane.
bool areOnSlope(int group, int part) {
    constexpr double washer = 0.95, uneven = 0.5, steepest = 0.2;
    const double mostRise = 2 * washer * read<db_bolt_s>(group)->hole * steepest;
    return doWashersLie(group, part, washer, [mostRise](const std::array<double, waysAround>& around) {
        const auto [thinnest, thickest] = std::ranges::minmax(around);
        if (thickest - thinnest < uneven || thickest - thinnest > mostRise) return false;
        for (size_t way = 0; way < waysAround / 2; ++way)
            if (std::abs(around[way] + around[way + waysAround / 2] - thinnest - thickest) > uneven) return false;
        return true;
    });
}

// A washer may reach over the foot of a root, which rises less than a hair there, though the flats of its solid rise more.
bool areAtFootOfRoot(int group, int part) {
    constexpr double washer = 0.86, least = 0.01, most = 0.35;
    bool isThere = false;
    const auto isFlat = [&isThere](const std::array<double, waysAround>& around) {
        const auto [thinnest, thickest] = std::ranges::minmax(around);
        isThere |= thickest - thinnest > least;
        return thickest - thinnest <= most;
    };
    return doWashersLie(group, part, washer, isFlat) && isThere;
}

// Of a beam that rises over another one: its flange leans, and gets bevelled washers, too. That of a level purlin on a tapered beam leans
// so little that bolts draw it down.
bool areThroughLeaningFlange(int group, int part) {
    constexpr double level = 0.001, steepest = 0.21, mostDrawnDown = 0.052;
    PartAxes_s axes;
    const db_part_s* bar = read<db_part_s>(part);
    if (!bar || isPlate(*bar) || !PlacePart(*bar, axes)) return false;
    const Vector_c axis = geometry::TransformDirection(BoltSystem(*read<db_bolt_s>(group)).toGlobal, {0, 0, 1});
    const double rise = std::abs(geometry::Dot(axes.frame.x, axis)),
                 turn = std::min(std::abs(geometry::Dot(axes.frame.y, axis)), std::abs(geometry::Dot(axes.frame.z, axis)));
    return (rise > level && rise < steepest) || (turn > level && turn < mostDrawnDown);
}

}  // namespace

bool AreNearEdges(int group) {
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    if (bolts.slots || bolts.hole <= 0) return false;
    const std::vector<Vector_c> points = BoltPoints(bolts);
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i)
        for (size_t k = 0; k < bolts.parts.size(); ++k) {
            const int part = bolts.parts[k];
            if (GoesThroughTwin(stacks, i, k)) continue;
            if (isNearEdge(bolts, part, points[i], stacks[i]) || isNearEnd(bolts, part, points[i], stacks[i])) return true;
        }
    return false;
}

bool LieFlatOnSlopes(int group) {
    constexpr int bevelled = 202;  // a washer of the catalog
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    if (std::ranges::any_of(SizesOf(bolts, 0).washerRow, [](const ::catalogs::Screw_s& washer) { return washer.type == bevelled; }))
        return false;
    return bolts.hole > 0 && std::ranges::any_of(bolts.parts, [group](int part) { return areOnSlope(group, part); });
}

namespace {

double freeWay(const Ids_t& parts, const Vector_c& from, const Vector_c& way, double farthest) {
    double nearest = farthest;
    std::vector<Vector_c> faces;
    for (const int part : parts) {
        solids::IntersectLine(solids::GetQueryInterface()->sol_create(part), geometry::ToLocal(from),
                              geometry::ToLocal(from + way * farthest), faces);
        for (const Vector_c& p : faces) nearest = std::min(nearest, geometry::Dot(geometry::ToGlobal(p) - from, way));
    }
    return nearest;
}

// A socket goes straight on, and its handle turns above it, or behind what stands around; a spanner comes from the side.
bool takesWrench(const Ids_t& parts, const db_bolt_s& bolts, const Vector_c& end, const Vector_c& outwards) {
    constexpr double socket = 0.95, lengths[] = {3.5, 15}, jaw = 0.7, spanner = 8, height = 0.4;  // in diameters
    constexpr int ofSocket = 8, ofHandle = 16, ofSpanner = 48;
    const geoMatrix4x3_t group = BoltSystem(bolts).toGlobal;
    const auto sideways = [&](int way, int of) {  // the same in a mirror image
        const double angle = (way / 2 * 2 + (way % 2 ? -0.4 : 0.4)) * 2 * std::numbers::pi / of;
        return geometry::TransformDirection(group, {std::cos(angle), std::sin(angle), 0});
    };
    const auto isFree = [&](const Vector_c& from, const Vector_c& way, double far) {
        return freeWay(parts, from, way, far * bolts.size) >= far * bolts.size;
    };
    const auto anyWay = [](int of, const auto& holds) {
        for (int way = 0; way < of; ++way)
            if (holds(way)) return true;
        return false;
    };
    for (const double length : lengths) {
        const auto isBlocked = [&](int way) {
            return !isFree(end + sideways(way, ofSocket) * (socket * bolts.size) + outwards, outwards, length);
        };
        const Vector_c handle = end + outwards * (length * bolts.size);
        if (anyWay(ofSocket, isBlocked)) break;
        if (anyWay(ofHandle, [&](int way) { return isFree(handle, sideways(way, ofHandle), spanner); })) return true;
    }
    return anyWay(ofSpanner, [&](int i) {
        const Vector_c way = sideways(i, ofSpanner), aside = geometry::Cross(outwards, way) * (jaw * bolts.size),
                       from = end + outwards * (height * bolts.size);
        return isFree(from + aside, way, spanner) && isFree(from - aside, way, spanner);
    });
}

bool areOutOfReach(int group, const Ids_t& parts) {
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    const std::vector<Vector_c> points = BoltPoints(bolts);
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    const Vector_c axis = geometry::TransformDirection(BoltSystem(bolts).toGlobal, {0, 0, 1});
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i)
        if (bolts.size > 0 && (!takesWrench(parts, bolts, points[i] + axis * stacks[i].top, axis) ||
                               !takesWrench(parts, bolts, points[i] + axis * stacks[i].bottom, -axis)))
            return true;
    return false;
}

constexpr int usualSolids = 0;
bool clash(int a, int b, double apart = 0, int solidOptions = usualSolids) {
    geometry::Extrema_c one, other;
    const bool haveBoxes = Model_i::Get()->GetExtrema(a, 0, one) && Model_i::Get()->GetExtrema(b, 0, other);
    one.Grow(apart);
    const bool areNear = haveBoxes && one.Overlaps(other);
    return areNear && FindCollision(a, b, true, solidOptions) >= COLLIDE;
}

// Bolts want room around them, or no wrench turns their nuts: as much as a clash check asks for.
bool areTooNear(int a, int b) {
    constexpr double wider = 2, longer = 1;
    const BoltExtras_s before = Model_i::Get()->GetBoltExtras();
    const auto ask = [](const BoltExtras_s& extras) {
        Model_i::Get()->SetBoltExtras(extras.diameter != 0, extras.diameter, extras.length != 0, extras.length);
    };
    ask({wider, longer});
    const bool areNear = clash(a, b, wider + longer, solids::ModeUsual | solids::ModeClashBolts);
    ask(before);
    return areNear;
}

// Those of another connection of the same part, for which there is no room left. Who is still to follow a change looks for itself then.
bool meetOthers(int group, const db_bolt_s& bolts, int component) {
    return std::ranges::any_of(bolts.parts, [&](int part) {
        return std::ranges::any_of(db().Referrers(part, DB_SCREW), [&](int other) {
            const store::Object_s* row = find(other);
            return row && row->father != component && !IsToRun(row->father) && areTooNear(group, other);
        });
    });
}

bool boltsMeet(int component, const Ids_t& members) {
    return std::ranges::any_of(db().Children(component), [&](int id) {
        const db_bolt_s* bolts = read<db_bolt_s>(id);
        return bolts && std::ranges::any_of(members, [&](int member) { return !has(bolts->parts, member) && clash(id, member); });
    });
}

Ids_t heldParts(const db_joint_c_tag& joint) {  // and the plates that hold them
    Ids_t parts = joint.secondaries;
    for (const int id : db().Children(joint.id))
        if (typeOf(id) == DB_PART) parts.push_back(id);
    return parts;
}

bool joins(const db_joint_c_tag& joint, int part) { return joint.main == part || has(joint.secondaries, part); }

// The other connections of its parts, which stand. Who is still to follow a change looks for itself then.
std::vector<const db_joint_c_tag*> neighboursOf(const db_joint_c_tag& joint) {
    Ids_t ids, parts = joint.secondaries;
    parts.push_back(joint.main);
    for (const int part : parts)
        for (const int id : Model_i::Get()->GetComponents(part)) addOnce(ids, id);
    std::vector<const db_joint_c_tag*> neighbours;
    for (const int id : ids)
        if (const auto* other = read<db_joint_c_tag>(id); other && id != joint.id && !IsToRun(id) && !HasFailed(id))
            neighbours.push_back(other);
    return neighbours;
}

bool standInEachOther(const db_joint_c_tag& one, const db_joint_c_tag& other) {
    const Ids_t held = heldParts(one), others = heldParts(other);
    return std::ranges::any_of(held, [&](int part) {
        return !joins(other, part) && std::ranges::any_of(others, [&](int near) { return !joins(one, near) && overlap(part, near); });
    });
}

// The base plates of two members, which no other connection joins
bool feetMeet(const db_joint_c_tag& one, const db_joint_c_tag& other) {
    const auto piecesOf = [](const db_joint_c_tag& foot) {
        Ids_t pieces = heldParts(foot);
        pieces.push_back(foot.main);
        return pieces;
    };
    const Ids_t own = piecesOf(one), others = piecesOf(other);
    return one.main != other.main && (boltsMeet(one.id, others) || boltsMeet(other.id, own) || std::ranges::any_of(own, [&](int part) {
                                          return std::ranges::any_of(others, [part](int near) { return overlap(part, near); });
                                      }));
}

}  // namespace

const char* MisfitWithNeighbours(int component) {
    for (const int id : db().Children(component))
        if (const db_bolt_s* bolts = read<db_bolt_s>(id); bolts && meetOthers(id, *bolts, component)) return "bolts_meet_others";
    const auto* own = read<db_joint_c_tag>(component);
    const std::vector<const db_joint_c_tag*> neighbours = own ? neighboursOf(*own) : std::vector<const db_joint_c_tag*>();
    // Between the flanges of a small column there may be no room for a beam with its plate and for the bolts of another one.
    for (const auto* other : neighbours)
        if (boltsMeet(component, heldParts(*other)) || boltsMeet(other->id, heldParts(*own))) return "bolts_meet_member";
    for (const int id : own ? BasePlatesBeside(*own) : Ids_t())
        if (!IsToRun(id) && feetMeet(*own, *read<db_joint_c_tag>(id))) return "base_plates_meet";
    if (StandsInLoosePart(component)) return "part_lies_there";
    const auto isInTheWay = [&](const db_joint_c_tag* other) { return standInEachOther(*own, *other); };
    return std::ranges::any_of(neighbours, isInTheWay) ? "parts_meet_others" : nullptr;
}

static geometry::Extrema_c boxOfMade(int component) {  // global
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c all, one;
    for (const int id : db().Children(component))
        if ((typeOf(id) == DB_PART || typeOf(id) == DB_SCREW) && Model_i::Get()->GetExtrema(id, 0, one)) all.Add(one);
    all.Grow(500);
    return all;
}

const char* MisfitOf(int component) {
    const auto* joint = read<db_joint_c_tag>(component);
    if (!joint) return nullptr;
    std::optional<solids::HolesNear_c> near;
    if (HasManyBolts(joint->main) || std::ranges::any_of(joint->secondaries, HasManyBolts))
        near.emplace(HasManyBolts, [box = boxOfMade(component)](const solids::HoleReach_s& hole) {
            geometry::Extrema_c own;
            own.Add(hole.from);
            own.Add(hole.to);
            own.Grow(hole.radius);
            return box.Overlaps(own);
        });
    Ids_t parts = joint->secondaries, bolts;
    parts.push_back(joint->main);
    for (const int id : db().Children(component)) {
        if (typeOf(id) == DB_PART) parts.push_back(id);
        if (typeOf(id) == DB_SCREW) bolts.push_back(id);
    }
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART || Model_i::Get()->IsConcrete(id); });
    const auto leanOnEachOther = [&](int a, int b) {  // with the edges of their flanges, which bolts draw together
        return std::ranges::any_of(bolts, [&](int group) {
            const Ids_t& held = read<db_bolt_s>(group)->parts;
            return has(held, a) && has(held, b) && (areThroughLeaningFlange(group, a) || areThroughLeaningFlange(group, b));
        });
    };
    constexpr double mostInEdge = 1.5;
    const auto standInEachOther = [&](int a, int b) {
        return overlap(a, b, leanOnEachOther(a, b) ? mostInEdge : mostTouching) && !AreNested(a, b);
    };
    for (size_t i = 0; i < parts.size(); ++i)
        if (std::any_of(parts.begin() + long(i) + 1, parts.end(), [&](int other) { return standInEachOther(parts[i], other); }))
            return "parts_overlap";
    const auto isRolled = [](int part) {
        return RadiusOf(*read<db_part_s>(part)) != 0;
    };  // heads lie on the flats of its solid, but not square
    const auto hasNoRoom = [&](int group) {
        return std::ranges::any_of(parts, [&](int part) {
            const auto liesUnderWashers = [&] {
                return has(read<db_bolt_s>(group)->parts, part) &&
                       (areOnSlope(group, part) || areAtFootOfRoot(group, part) || areThroughLeaningFlange(group, part));
            };
            return !isRolled(part) && overlap(group, part) && !liesUnderWashers();
        });
    };
    if (std::ranges::any_of(bolts, hasNoRoom)) return "bolts_have_no_room";
    if (std::ranges::any_of(bolts, AreNearEdges)) return "bolts_near_edge";
    return std::ranges::any_of(bolts, [&](int group) { return areOutOfReach(group, parts); }) ? "bolts_out_of_reach" : nullptr;
}

const char* FaultSincePlaced(int group) {
    return !PartsMissedBy(group).empty() ? "bolts_leave_part_out" : AreNearEdges(group) ? "bolts_near_edge" : nullptr;
}

bool HasLostSteel(int component) {
    return std::ranges::any_of(db().Children(component),
                               [](int id) { return typeOf(id) == DB_SCREW && (HoldOnePart(id) || FaultSincePlaced(id)); });
}

}  // namespace model::objects

/*
 * Finds loose parts that stand where a connection has made its own pieces, and settles which of
 * the two remains. TakeLyingThere puts a loose part in place of a piece, DropPiecesOfFile deletes
 * the loose double, and StandsInLoosePart only reports that the two overlap. All three start from
 * piecesOf and loosePartsAt and differ in how strictly they compare. The list that
 * DropPiecesOfFile works from is shared state, filled while a PiecesOfFile_c lives.
 */
#include "corpa/objects/lying_there.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

using geometry::Distance, geometry::Dot;

Ids_t piecesOf(int connection) {
    Ids_t pieces = ChildrenInOrder(connection);
    std::erase_if(pieces, [](int id) { return typeOf(id) != DB_PART; });
    return pieces;
}

// Searches the box of the piece, widened by reach on all sides. Parts that have a father, concrete
// parts and the members that the connection joins are left out, so a part that one piece has taken
// is not offered to the next.
Ids_t loosePartsAt(int piece, const db_joint_c_tag& joint, double reach = 0) {
    geometry::Extrema_c box = BoxOf(piece);
    box.Add(box.min - Vector_c(reach, reach, reach));
    box.Add(box.max + Vector_c(reach, reach, reach));
    Ids_t parts = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(parts, [&](int id) {
        const auto* part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
        return !part || find(id)->father || isConcretePart(*part) || id == joint.main || has(joint.secondaries, id);
    });
    return parts;
}

bool isHeld(int part) {  // by the user's own bolts, welds and connections
    return std::ranges::any_of(db().Referrers(part), [](int id) {
        const int type = typeOf(id);
        return type == DB_SCREW || type == DB_WELDING || IsComponentType(type);
    });
}

Shapes_t shapesOf(int id) {
    const db_part_s& part = *read<db_part_s>(id);
    return ShapeOf(part, pointAt(part.start), pointAt(part.end));
}

Ids_t& piecesOfFile() {
    static Ids_t pieces;
    return pieces;
}

// Strict, because the loose part is deleted on its word: material and all corners of the hull must
// agree, thickness included. The corners may come in another order.
bool areAlike(int piece, int loose) {
    constexpr double tolerance = 1.5;
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return Distance(p, q) <= tolerance; };
    const std::vector<Vector_c> a = HullOf(piece), b = HullOf(loose);
    return read<db_part_s>(piece)->material == read<db_part_s>(loose)->material && a.size() == b.size() &&
           std::ranges::is_permutation(a, b, isNear);
}

// But for the thickness of plates, where that is a value of its own. A beam that ends there is as high and wide as its end plate.
bool areOfOneSize(int piece, int loose) {
    constexpr double tolerance = 1.5, parallel = 0.999;
    const db_part_s &own = *read<db_part_s>(piece), &other = *read<db_part_s>(loose);
    const Vector_c ofOwn = AcrossPlate(shapesOf(piece));
    // Both the last digit of the kind and the direction across must agree, or else across stays
    // zero and the corners are compared in full.
    const bool arePlates = own.kind % 10 == other.kind % 10 && std::abs(Dot(ofOwn, AcrossPlate(shapesOf(loose)))) > parallel;
    const Vector_c across = arePlates ? ofOwn : Vector_c();
    const std::vector<Vector_c> a = HullOf(piece), b = HullOf(loose);
    return a.size() == b.size() && std::ranges::is_permutation(a, b, [&](const Vector_c& p, const Vector_c& q) {
               // Takes the share along the thickness out of both corners before it measures.
               // Plates of 10 and 15 with the same outline thus agree, and so do two that are
               // shifted against each other in that direction.
               return Distance(p - across * Dot(p, across), q - across * Dot(q, across)) <= tolerance;
           });
}

// As an end plate that was made for a thinner or thicker column: it stands in this one, or in the beam.
bool isPlateForOtherFace(int piece, int loose, const db_joint_c_tag& joint) {
    constexpr double parallel = 0.999, most = 0.5;  // of the smaller one
    const Shapes_t own = shapesOf(piece), other = shapesOf(loose);
    const Vector_c across = AcrossPlate(own);
    if (isHeld(loose) || std::abs(Dot(across, AcrossPlate(other))) < parallel) return false;
    const Shape_s& axes = own.front();
    // Both boxes are measured along the axes of the piece, so that a plate that stands at an angle
    // in the model is still compared by its own width and height.
    const geometry::Extrema_c a = BoxOf(own, axes), b = BoxOf(other, axes);
    for (const auto& [way, axis] : {std::pair(axes.x, &Vector_c::x), {axes.y, &Vector_c::y}, {axes.z, &Vector_c::z}}) {
        const double common = std::min(a.max.*axis, b.max.*axis) - std::max(a.min.*axis, b.min.*axis);
        const bool isAcross = std::abs(Dot(way, across)) > parallel;
        // In the plane of the plate they must share half of the smaller extent: of widths 200 and
        // 300, a common 90 is less than 100 and rules it out. Across the plate any distance will
        // do, since the face of another column lies elsewhere.
        if (!isAcross && common < most * std::min(a.max.*axis - a.min.*axis, b.max.*axis - b.min.*axis)) return false;
    }
    const auto standsIn = [loose](int member) { return Model_i::Get()->TestSolids(loose, member) > solids::SolidsTouch; };
    return standsIn(joint.main) || std::ranges::any_of(joint.secondaries, standsIn);
}

// The points that the part refers to get the same father as the part itself.
void setFatherWithPoints(int part, int father) {
    Ids_t all = store::ReferencesOf(*find(part)->record);
    std::erase_if(all, [](int id) { return typeOf(id) != DB_POINT; });
    all.push_back(part);
    for (const int id : all) SetFather(id, father);
}

void take(int loose, int piece, int connection) {
    // Copies, since the piece is erased and the loose part changed before their values are used
    // for the last time.
    const db_part_s own = *read<db_part_s>(piece), part = *read<db_part_s>(loose);
    for (const int type : {DB_FITTING, DB_CUT, DB_ANTIMATERIAL})  // the connection makes them, too
        for (const int id : Ids_t(db().Referrers(loose, type))) Erase(id);
    Erase(piece);
    setFatherWithPoints(loose, connection);
    // The loose part with the name, material, finish and, for a like kind, profile of the piece:
    // what the connection would have made there. Set against the part as it is, it shows which
    // values are the part's own.
    db_part_s made = part;
    made.name = own.name;
    made.material = own.material;
    made.finish = own.finish;
    if (own.kind % 10 == part.kind % 10) made.profile = own.profile;
    NoteOwnValues(made, part);
}

}  // namespace

bool TakeLyingThere(int connection) {
    const auto* const found = read<db_joint_c_tag>(connection);
    if (!found) return false;
    // A copy, because take changes the model while the loop still needs the members of the joint.
    const db_joint_c_tag joint = *found;
    Ids_t pieces = piecesOf(connection);
    bool isTaken = false;
    for (int& piece : pieces) {
        const Ids_t loose = loosePartsAt(piece, joint);
        const auto same = std::ranges::find_if(loose, [&](int id) { return !isHeld(id) && !IsLocked(id) && areOfOneSize(piece, id); });
        if (same == loose.end()) continue;
        take(*same, piece, connection);
        // The loose part moves into the slot of the piece that it replaces, so that KeepOrder gets
        // the old order: 11, 12, 13 becomes 11, 40, 13 when 40 takes the place of 12.
        piece = *same;
        isTaken = true;
    }
    if (isTaken) KeepOrder(pieces);
    return isTaken;
}

// Replaces the list and doesn't add to it, and the destructor empties it. So only one of these may
// live at a time.
PiecesOfFile_c::PiecesOfFile_c(const Ids_t& parts) { piecesOfFile() = parts; }
PiecesOfFile_c::~PiecesOfFile_c() { piecesOfFile().clear(); }

void DropPiecesOfFile(int connection) {
    // Without a list there is no joint either, and the loop below has nothing to go through.
    const auto* const joint = piecesOfFile().empty() ? nullptr : read<db_joint_c_tag>(connection);
    for (const int piece : joint ? piecesOf(connection) : Ids_t())
        for (const int loose : loosePartsAt(piece, *joint))
            if (has(piecesOfFile(), loose) && !isHeld(loose) && areAlike(piece, loose)) Model_i::Get()->DeleteObject(loose);
}

bool StandsInLoosePart(int connection) {
    constexpr double most = 0.5,  // of the smaller one
        reach = 60,               // to the face of another column
        largest = 10;             // so many times as large it is no plate, but a machine or a beam
    const auto* const joint = read<db_joint_c_tag>(connection);
    const auto solidOf = [](int id) { return solids::GetQueryInterface()->sol_create(id); };
    // No solid counts as volume 0. The strict comparisons below then fail, and such a part is not
    // reported.
    const auto volume = [](const solids::Solid_t& solid) { return solid ? solids::GetMass(solid).volume : 0; };
    return joint && std::ranges::any_of(piecesOf(connection), [&](int piece) {
               const auto isForOtherFace = [&](int loose) { return isPlateForOtherFace(piece, loose, *joint); };
               // The wider search comes first, since a plate made for another face need not touch
               // the piece at all. The search for common volume keeps to the box of the piece.
               if (std::ranges::any_of(loosePartsAt(piece, *joint, reach), isForOtherFace)) return true;
               return std::ranges::any_of(loosePartsAt(piece, *joint), [&](int loose) {
                   const solids::Solid_t own = solidOf(piece), other = solidOf(loose);
                   const double size = volume(own), ofOther = volume(other);
                   // With volumes of 1000 and 600, more than 300 in common is enough. One of 10000
                   // or more is passed over, however much of the piece stands in it.
                   return ofOther < largest * size && volume(solids::Common(own, other)) > most * std::min(size, ofOther);
               });
           });
}

}  // namespace model::objects

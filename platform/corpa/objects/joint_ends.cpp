/*
 * Keeps joints of concrete in touch with what is around them when a part or another joint changes.
 * JointEnds_c works in two stages: made before the change, it notes which line ends of unmoved
 * joints lie in a moving one; Follow, called after the change, slides these ends along their own
 * lines into the new plane. DeepenJoints compares the pieces of a part before and after, and
 * shifts the corners at a face by as much as that face has gone. Both write a joint back only if
 * its vertices differ.
 */
#include "corpa/objects/joint_ends.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/rules.h"
#include "corpa/records/pour.h"
#include "geometry/vector_math.h"

namespace model::objects {

using geometry::Dot, geometry::Normalised;

namespace {

constexpr size_t cornersOfJoint = 4;  // the ends of its line, then those below, from the last one

bool liesIn(const db_pour_break_s& joint, const Vector_c& p) {  // whatever its level
    const BreakPlane_s plane = PlaneOf(joint);
    const Vector_c line = joint.vertices[1] - joint.vertices[0];
    const double at = Dot(p - joint.vertices[0], Normalised(line));
    // The plane has no ends, so the place along the line is tested too, with 1 to spare at both
    // ends: on a line of 5000, from -1 to 5001.
    return std::abs(Dot(p - plane.on, plane.normal)) < 1 && at > -1 && at < geometry::Length(line) + 1;
}

struct Faces_s {  // of concrete, from a place in it or beside it
    double low, high;
};

// Each normal bounds the piece by two faces. Where `way` crosses these is a range, and what all
// the ranges have in common is the way through the piece: with `from` on top of a slab of 200 and
// `way` down, 0 to 200. None: no face is crossed, or the ranges have nothing in common.
std::optional<Faces_s> facesAlong(const Vector_c& way, const Vector_c& from, const Piece_s& piece) {
    Faces_s faces{-1e300, 1e300};
    for (const Vector_c& normal : piece.normals) {
        const double slope = Dot(way, normal);
        constexpr double parallel = 0.01;
        if (std::abs(slope) < parallel) continue;
        const auto at = [&](const Vector_c& p) { return Dot(p - from, normal) / slope; };
        const auto [low, high] = std::ranges::minmax(piece.corners, {}, at);
        faces = {std::max(faces.low, at(low)), std::min(faces.high, at(high))};
    }
    return faces.low > -1e300 && faces.low < faces.high ? std::optional(faces) : std::nullopt;
}

// Where an edge of the joint reaches to a face, or beyond it, it goes with that.
void deepenEdge(Vector_c& low, Vector_c& high, const Vector_c& depth, const Piece_s& before, const Piece_s& now) {
    const std::optional<Faces_s> was = facesAlong(depth, low, before), is = facesAlong(depth, low, now);
    const double length = Dot(high - low, depth);
    if (!was || !is || was->low > length - 1 || was->high < 1) return;  // it lies beside this part
    // `low` may move first, but `length` and the faces count from where it was.
    const Vector_c from = low;
    if (was->low > -1) low += depth * (is->low - was->low);
    // An edge of 200 through a slab that grows from 200 to 300 gets 300 long; one that ends inside
    // the slab, at 120 perhaps, stays.
    if (was->high < length + 1) high = from + depth * (length + is->high - was->high);
}

}  // namespace

void DeepenJoints(int part, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now) {
    // Pieces are matched by their index, so lists of different length can't be compared. Two empty
    // lists are equal: from here on there is at least one piece.
    if (before == now || before.size() != now.size()) return;
    std::set<int> joints;
    for (const int pour : db().Referrers(part, DB_POUR_OBJECT))
        for (const int joint : read<db_pour_s>(pour)->breaks) joints.insert(joint);
    for (const int id : joints) {
        const db_pour_break_s* const joint = read<db_pour_break_s>(id);
        if (!joint || joint->vertices.size() != cornersOfJoint) continue;
        db_pour_break_s changed = *joint;
        std::vector<Vector_c>& p = changed.vertices;
        const Vector_c depth = Normalised(p[3] - p[0]), middle = (p[0] + p[1] + p[2] + p[3]) / 4;
        // Of several pieces the joint goes with the one that is nearest to its middle along the
        // depth.
        const auto piece =
            std::ranges::min_element(before, {}, [&](const Piece_s& one) { return DistanceAlong(depth, middle, one).value_or(1e300); });
        const Piece_s& same = now[size_t(piece - before.begin())];
        deepenEdge(p[0], p[3], depth, *piece, same);
        deepenEdge(p[1], p[2], depth, *piece, same);
        if (p != joint->vertices) Update(changed);
    }
}

JointEnds_c::JointEnds_c(const Ids_t& moving) {
    for (const int other : moving) {
        const db_pour_break_s* const moved = read<db_pour_break_s>(other);
        if (!moved || moved->vertices.size() != cornersOfJoint) continue;
        for (const int id : db().Ids(DB_POUR_BREAK)) {
            const db_pour_break_s& joint = *read<db_pour_break_s>(id);
            if (has(moving, id) || joint.vertices.size() != cornersOfJoint) continue;
            // A joint between two moving ones gets an entry for each end.
            for (const size_t corner : {0, 1})
                if (liesIn(*moved, joint.vertices[corner])) ends.push_back({id, corner, other});
        }
    }
}

void JointEnds_c::Follow() const {
    for (const End_s& end : ends) {
        // Read anew for each entry: either joint may be gone by now, and one with two entries may
        // have had its other end moved already.
        const db_pour_break_s *const joint = read<db_pour_break_s>(end.joint), *const other = read<db_pour_break_s>(end.other);
        if (!joint || !other) continue;
        const BreakPlane_s plane = PlaneOf(*other);
        db_pour_break_s changed = *joint;
        const Vector_c along = Normalised(changed.vertices[1] - changed.vertices[0]);
        const double slope = Dot(along, plane.normal);
        constexpr double parallel = 0.01;
        if (std::abs(slope) < parallel) continue;
        // Corner 3 belongs to 0, and 2 to 1: both go, each by its own distance to the plane. If
        // this is square to the line and 300 further on, that is 300.
        for (const size_t corner : {end.corner, cornersOfJoint - 1 - end.corner}) {
            Vector_c& p = changed.vertices[corner];
            p += along * (Dot(plane.on - p, plane.normal) / slope);
        }
        // Measured along the former direction: where the ends have met or passed each other this
        // is zero or negative, and the joint isn't written.
        const bool isLeft = Dot(changed.vertices[1] - changed.vertices[0], along) > 1;
        if (isLeft && changed.vertices != joint->vertices) Update(changed);
    }
}

}  // namespace model::objects

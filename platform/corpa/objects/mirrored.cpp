#include "corpa/objects/mirrored.h"

#include <bit>

#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

constexpr int axes = ALONG_X | ALONG_Y | ALONG_Z, allSides = axes | SECTION_HEIGHT | SECTION_WIDTH;

bool isImage(int sides) { return std::popcount(unsigned(sides & axes)) % 2; }

using Corners_t = std::array<Vector_c, 4>;  // origin, and a point on each axis
Corners_t cornersOfMembers(const std::array<Vector_c, 3>& frame, int sides) {
    const geoTransformation_t system = SystemThrough(frame.data());
    const geoMatrix4x3_t place = geometry::After(MirrorWithin(system, sides), system.toGlobal);
    Corners_t corners{{{}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 1000}}};
    for (Vector_c& p : corners) p = geometry::TransformPoint(place, p);
    return corners;
}

}  // namespace

int MirroredSides(const store::Store_c& database, int component) {
    const store::Object_s* row = database.Find(component);
    const store::Value_t* value = row ? row->Attribute(mirroredAttribute) : nullptr;
    const auto* sides = value ? std::get_if<int32_t>(value) : nullptr;
    return sides ? *sides & allSides : 0;
}

geoMatrix4x3_t MirrorWithin(const geoTransformation_t& frame, int sides) {
    geoMatrix4x3_t across;
    for (int i = 0; i < 3; ++i)
        if (sides & (1 << i)) across.r[i][i] = -1;
    return geometry::After(frame.toGlobal, geometry::After(across, frame.toLocal));
}

void KeepMirrored(int id) {
    const db_joint_c_tag* stored = read<db_joint_c_tag>(id);
    if (!stored || !stored->definition) return;
    db_joint_c_tag joint = *stored;
    // The three points of its frame are images, but z, which follows from them, points the other way. From the inputs it will get another
    // frame: of all that may have changed sides in that, what leaves the members where they are now.
    const int now = MirroredSides(db(), id) ^ ALONG_Z;
    const Corners_t wanted = cornersOfMembers(joint.frame, now);
    int best = now;
    double least = 1e9;
    for (int sides = 0; sides <= allSides; ++sides) {
        if (isImage(sides) != isImage(now)) continue;
        db_joint_c_tag placed = joint;
        PlaceComponent(placed, sides);
        const Corners_t corners = cornersOfMembers(placed.frame, sides);
        double off = 0;
        for (size_t i = 0; i < corners.size(); ++i) off += geometry::Distance(corners[i], wanted[i]);
        if (off < least - 1) least = off, best = sides;
    }
    const auto point = [&](size_t i, int side) { return wanted[0] + (wanted[i] - wanted[0]) * (best & side ? -1 : 1); };
    joint.frame = {wanted[0], point(1, ALONG_X), point(2, ALONG_Y)};
    db().Update(joint);
    db().SetAttribute(id, mirroredAttribute, best ? std::optional(store::Value_t(best)) : std::nullopt);
}

}  // namespace model::objects

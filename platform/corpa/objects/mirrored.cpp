/*
 * Works out which sides of a custom component count as mirrored after it was moved, and stores
 * them as bits in an attribute. KeepSides picks the record type; keepSides then tries the possible
 * mirrorings, places the component from its inputs for each, and keeps the one that leaves its
 * members where they are. Components without a definition merely get a mark switched on or off.
 * The section has to be taken with SectionUnder before the movement, as KeepSides compares it with
 * the one found afterwards.
 */
#include "corpa/objects/mirrored.h"

#include <bit>

#include "corpa/objects/access.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

constexpr int axes = ALONG_X | ALONG_Y | ALONG_Z, allSides = axes | SECTION_HEIGHT | SECTION_WIDTH;

using Corners_t = std::array<Vector_c, 4>;  // origin, and a point on each axis
// The points lie 1000 out on the axes, so that a turned or flipped axis shows as a distance just
// as a shifted origin does.
Corners_t cornersOfMembers(const std::array<Vector_c, 3>& frame, int sides) {
    const geoTransformation_t system = SystemThrough(frame.data());
    const geoMatrix4x3_t place = geometry::After(MirrorWithin(system, sides), system.toGlobal);
    Corners_t corners{{{}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 1000}}};
    for (Vector_c& p : corners) p = geometry::TransformPoint(place, p);
    return corners;
}

// Left becomes right, as in the values of a part.
void mirrorPositionValues(int customPart) {
    // Values that are missing or no numbers stay as they are, and nothing is written where the
    // mirror changes nothing.
    const auto change = [&](const char* name, auto mirror) {
        const store::Value_t* stored = find(customPart)->Attribute(name);
        if (!stored) return;
        store::Value_t value = *stored;
        std::visit(
            [&](auto& number) {
                if constexpr (std::is_arithmetic_v<std::decay_t<decltype(number)>>) number = mirror(number);
            },
            value);
        if (value != *stored) db().SetAttribute(customPart, name, value);
    };
    const store::Value_t* plane = find(customPart)->Attribute("OnPlane");
    // Sides 1 and 2 change places. Without a side the offset changes its sign instead.
    const bool isAtSide = plane && *plane != store::Value_t(0);
    if (isAtSide)
        change("OnPlane", [](auto side) { return side == 0 ? side : 3 - side; });
    else
        change("OnPlaneValue", [](auto offset) { return -offset; });
    // One quarter becomes three and three become one, while none and two stay.
    change("Rotation", [](auto quarters) { return quarters == 0 ? quarters : 4 - quarters; });
    change("RotationValue", [](auto angle) { return -angle; });
}

template <class Component>
void keepSides(Component component, const Section_s& before, const geoMatrix4x3_t& by) {
    const int id = component.id;
    if (!component.definition && Mirrors(by)) {
        const bool isImage = find(id)->Attribute(mirrorImageAttribute) != nullptr;
        // A second mirroring takes the mark away again.
        db().SetAttribute(id, mirrorImageAttribute, isImage ? std::nullopt : std::optional(store::Value_t(1)));
    }
    if (!component.definition) return;
    // Has to come before the trials below, as PlaceByValues goes by these values.
    if (std::is_same_v<Component, db_macro_c_tag> && Mirrors(by)) mirrorPositionValues(id);
    // In a mirror the three points of its frame are images, but z, which follows from them, points the other way. From the inputs it will
    // get another frame: of all that may have changed sides in that, what leaves the members where they are now.
    int now = MirroredSides(db(), id) ^ (Mirrors(by) ? ALONG_Z : 0);
    const Section_s section = SectionUnder(id);
    // Without a main part the vectors are empty and the product is 0, so the bits of the section
    // stay.
    if (geometry::Dot(section.height, geometry::TransformDirection(by, before.height)) < 0) now ^= SECTION_HEIGHT;
    if (geometry::Dot(section.width, geometry::TransformDirection(by, before.width)) < 0) now ^= SECTION_WIDTH;
    const Corners_t wanted = cornersOfMembers(component.frame, now);
    int best = now;
    double least = 1e9;
    for (int along = 0; along <= axes; ++along) {
        const int sides = along | (now & ~axes);
        // Of the eight combinations this leaves the four with the same handedness. The third axis
        // can then be left to follow from the other two.
        if (IsMirrored(sides) != IsMirrored(now)) continue;
        Component placed = component;
        PlaceComponent(placed, sides);
        PlaceByValues(id, placed);
        const Corners_t corners = cornersOfMembers(placed.frame, sides);
        double off = 0;
        for (size_t i = 0; i < corners.size(); ++i) off += geometry::Distance(corners[i], wanted[i]);
        // A later one must be better by more than 1, so near ties go to the lower bits.
        if (off < least - 1) {
            least = off;
            best = sides;
        }
    }
    if (best == MirroredSides(db(), id)) return;  // it was only turned
    // The frame is stored unmirrored: axes that `best` flips are turned back here, and
    // cornersOfMembers would flip them again to reach `wanted`.
    const auto point = [&](size_t i, int side) { return wanted[0] + (wanted[i] - wanted[0]) * (best & side ? -1 : 1); };
    component.frame = {wanted[0], point(1, ALONG_X), point(2, ALONG_Y)};
    db().Update(component);
    // No attribute stands for 0, which is how MirroredSides reads a missing one.
    db().SetAttribute(id, mirroredAttribute, best ? std::optional(store::Value_t(best)) : std::nullopt);
}

}  // namespace

int MirroredSides(const store::Store_c& database, int component) {
    const store::Object_s* row = database.Find(component);
    const store::Value_t* value = row ? row->Attribute(mirroredAttribute) : nullptr;
    const auto* sides = value ? std::get_if<int32_t>(value) : nullptr;
    return sides ? *sides & allSides : 0;
}

// Two flipped axes make a half turn: X and Y give 2 bits and false, all three give 3 and true. The
// bits of the section do not count.
bool IsMirrored(int sides) { return std::popcount(unsigned(sides & axes)) % 2; }

// Goes into the frame, flips there and comes back out. Bits 1, 2 and 4 belong to rows 0, 1 and 2.
geoMatrix4x3_t MirrorWithin(const geoTransformation_t& frame, int sides) {
    geoMatrix4x3_t across;
    for (int i = 0; i < 3; ++i)
        if (sides & (1 << i)) across.r[i][i] = -1;
    return geometry::After(frame.toGlobal, geometry::After(across, frame.toLocal));
}

// Empty unless it is a connection with a definition whose main part can be placed.
Section_s SectionUnder(int component) {
    const db_joint_c_tag* joint = read<db_joint_c_tag>(component);
    const db_part_s* part = joint && joint->definition ? read<db_part_s>(joint->main) : nullptr;
    PartAxes_s main;
    return part && PlacePart(*part, main) ? Section_s{main.frame.y, main.frame.z} : Section_s();
}

void KeepSides(int component, const Section_s& before, const geoMatrix4x3_t& by) {
    if (const db_joint_c_tag* joint = read<db_joint_c_tag>(component)) return keepSides(*joint, before, by);
    if (const db_macro_c_tag* macro = read<db_macro_c_tag>(component)) keepSides(*macro, before, by);
}

}  // namespace model::objects

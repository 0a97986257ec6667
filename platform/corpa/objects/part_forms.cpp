/*
 * Decides which form a part has and which profiles suit it, turns folded plates the right way, and
 * handles the two parts of a twin profile as one record with settings. The settings are attributes
 * of the first part, and the second one is derived from the first at each write. ReadTwinProfile
 * takes half of each gap out of the offsets and WriteTwinProfile puts it back, so a record has to
 * go through both in turn, or the pair drifts apart.
 */
#include "corpa/objects/part_forms.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"

namespace model {

using namespace objects;

namespace {

// Attributes of the first part
constexpr const char *gapInPlane = "__TwinDx", *gapAcross = "__TwinDy", *arrangementName = "__TwinType";

// 1 and 2 change places, while 0 has no other side and stays.
int otherSide(int position) { return position ? 3 - position : 0; }

// Moves the first part off the middle in the direction of a gap, or in the plane where there is
// none, as both parts would else lie in one place. It takes half of each gap: with dx = 10 its
// offset grows by 5.
void placeFirst(db_place_s& place, const TwinSettings_s& settings) {
    if (place.plane == 0 && (settings.dx != 0 || settings.dy == 0)) place.plane = 1;
    if (place.depth == 0 && settings.dy != 0) place.depth = 1;
    place.planeOffset += settings.dx / 2;
    place.depthOffset += settings.dy / 2;
}

bool isMirroredAcross(const TwinSettings_s& settings) {  // the gap lies across the plane
    return settings.arrangement == TWIN_MIRRORED && settings.dx == 0 && settings.dy != 0;
}

// Derives the place of the second part from that of the first, which must have been through
// placeFirst. Rotation counts quarter turns, so a half turn makes 3 into 1.
db_place_s placeSecond(db_place_s place, const TwinSettings_s& settings, bool isAcross) {
    if (settings.arrangement == TWIN_TURNED || isAcross) place.rotation = (place.rotation + 2) % 4;
    if (settings.arrangement == TWIN_TURNED || settings.dy != 0) place.depth = otherSide(place.depth);
    if (settings.arrangement == TWIN_MIRRORED) {  // left and right change places with its ends
        std::swap(place.d1, place.d2);
        place.d1[0] *= -1;
        place.d2[0] *= -1;
        // In the middle otherSide changes nothing, so the offset changes its sign instead.
        if (isAcross && place.plane == 0) place.planeOffset *= -1;
    }
    // A pair mirrored in the plane keeps the value, because left and right are already exchanged
    // by the second part running the other way.
    if (settings.arrangement != TWIN_MIRRORED || isAcross) place.plane = otherSide(place.plane);
    return place;
}

// In earlier models such a pair was mirrored in the plane, and so it stays.
bool isMirroredTheOldWay(int first, const db_part_s& second) {
    // Such a pair is known by its stored settings, mirrored across the plane, with equal
    // rotations, where placeSecond would now put a half turn between them. This reads what is
    // stored, so it has to be asked before anything is written.
    Model_i& library = *Model_i::Get();
    TwinSettings_s stored;
    return library.GetAttribute(first, gapInPlane, stored.dx) && library.GetAttribute(first, gapAcross, stored.dy) &&
           library.GetAttribute(first, arrangementName, stored.arrangement) && isMirroredAcross(stored) &&
           second.place.rotation == read<db_part_s>(first)->place.rotation;
}

}  // namespace

// The last digit of the kind tells: 12 is a plate like 2, while a digit without a form of its own,
// such as 4, makes a section.
PartForm_e GetPartForm(const db_part_s& part) {
    const int units = part.kind % 10;
    return units == FORM_PLATE || units == FORM_FOLDED_PLATE || units == FORM_ITEM ? PartForm_e(units) : FORM_SECTION;
}

void TurnFoldedPlate(db_part_s& part) {
    Vector_c bend;  // the axis of the first one
    // Skips corners at which the contour goes straight on, as two parallel legs have no axis
    // between them.
    for (size_t i = 2; i < part.contour.size() && geometry::Length(bend) < 1e-3; ++i) {
        const Vector_c &a = part.contour[i - 2].p, &b = part.contour[i - 1].p, &c = part.contour[i].p;
        bend = geometry::Cross(geometry::Normalised(b - a), geometry::Normalised(c - b));
    }
    bend = geometry::Normalised(bend);
    // Places the part anew at each call, as `up` may have changed in between. A part that can't be
    // placed answers 1, which leads to no turn.
    const auto alongBend = [&](Vector_c solids::PartFrame_s::*axis) {
        PartAxes_s axes;
        return PlacePart(part, axes) ? std::abs(geometry::Dot(axes.frame.*axis, bend)) : 1;
    };
    using Frame_t = solids::PartFrame_s;
    constexpr double square = 1 - 1e-6;
    if (geometry::Length(bend) < 0.5) return;
    if (std::max(alongBend(&Frame_t::y), alongBend(&Frame_t::z)) < square) {  // the corners lie askew to the plane in which it was drawn
        // Of both directions along the bend it takes the one nearer to the former `up`, so that
        // the part doesn't flip over.
        part.up = geometry::Dot(bend, part.up) < 0 ? -bend : bend;
        part.place.rotationOffset = 0;
    }
    const ProfileSize_s& size = GetProfileSize(part.profile);
    // Height runs along y and width along z, and the larger of them has to follow the bend. With a
    // height of 10 and a width of 200 that is z: if it stands square to the bend, a quarter turn
    // brings it there.
    if (alongBend(size.height < size.width ? &Frame_t::z : &Frame_t::y) < 0.5) part.place.rotation = (part.place.rotation + 1) % 4;
}

bool CheckProfile(const std::string& profile, PartForm_e form) {
    if (profile.find_first_not_of(' ') == std::string::npos) return false;
    if (form == FORM_ITEM || !::catalogs::ProfileCatalogs_i::Get()->GetProfileManager()) return true;  // shapes have a catalog of their own
    const ProfileSize_s& size = GetProfileSize(profile);
    const bool hasOneSize = size.width == 0 || size.height == 0;
    // Type 0 means that the catalog doesn't know the profile. For any form, being known is enough.
    if (size.type == 0 || form == FORM_ANY) return size.type != 0;
    if (form == FORM_SECTION) return size.type != FlatProfile || !hasOneSize;  // nobody would see a bar PL10
    if (form == FORM_FOLDED_PLATE && hasOneSize) return false;
    // A plate is known by its thickness: a flat, or a plain number, which reads as a rectangle.
    return size.type == FlatProfile || size.type == 51 || size.type == 52 || hasOneSize ||
           std::isdigit(static_cast<unsigned char>(profile.front()));
}

bool IsFirstTwin(int id) { return read<db_part_s>(id) && find(id)->Attribute(arrangementName); }

bool ReadTwinProfile(int first, db_part_s& part, TwinSettings_s& settings) {
    Model_i& library = *Model_i::Get();
    if (!library.ReadObjectRecord(first, DB_PART, part) || !read<db_part_s>(part.twin) ||
        !library.GetAttribute(first, gapInPlane, settings.dx) || !library.GetAttribute(first, gapAcross, settings.dy) ||
        !library.GetAttribute(first, arrangementName, settings.arrangement))
        return false;
    // The reverse of what placeFirst adds: with dx = 10 a stored offset of 5 reads as 0. The side
    // that it chose stays.
    part.place.planeOffset -= settings.dx / 2;
    part.place.depthOffset -= settings.dy / 2;
    return true;
}

// Expects offsets without the gaps, as ReadTwinProfile gives them. Locks on both parts are asked
// about before the first update, so that a lock on one leaves the other unchanged too.
bool WriteTwinProfile(const db_part_s& part, const TwinSettings_s& settings) {
    Model_i& library = *Model_i::Get();
    db_part_s first = part, second;
    if (!library.ReadObjectRecord(part.twin, DB_PART, second) || productmodel::RefuseLocked(first.id) ||
        productmodel::RefuseLocked(second.id))
        return false;
    placeFirst(first.place, settings);
    second.place = placeSecond(first.place, settings, isMirroredAcross(settings) && !isMirroredTheOldWay(first.id, second));
    second.name = first.name;
    second.profile = first.profile;
    second.material = first.material;
    second.finish = first.finish;
    second.group = first.group;
    second.partNumber = first.partNumber;
    second.assemblyNumber = first.assemblyNumber;
    // Looks at how both run now and swaps the ends only if that doesn't suit the arrangement.
    // Writing the same settings again therefore doesn't turn the second part round.
    const bool runsBack = geometry::Dot(pointAt(first.end) - pointAt(first.start), pointAt(second.end) - pointAt(second.start)) < 0;
    if (runsBack != (settings.arrangement == TWIN_MIRRORED)) std::swap(second.start, second.end);

    const ChangeBracket bracket;
    if (!library.db_update_Interface(first) || !library.db_update_Interface(second)) return false;
    db().SetAttribute(first.id, gapInPlane, settings.dx);
    db().SetAttribute(first.id, gapAcross, settings.dy);
    db().SetAttribute(first.id, arrangementName, settings.arrangement);
    return true;
}

}  // namespace model

/*
 * Works out how concrete walls with their height in the profile, and the openings in them, follow
 * when the levels of a grid move. WallOfStorey finds the way of the foot and of the head, from the
 * levels or from the slab or beam that lies there, and StretchedWall turns both into a new profile
 * and a shift of the wall's line. footOf and withHeight are the base of this: one reads where a
 * wall begins, the other writes its profile with another height. The functions only read the model
 * and return what should change.
 */
#include "corpa/objects/storey_walls.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iomanip>
#include <sstream>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

constexpr double ThickestFloor = 1400, LeastStorey = 1500;

double heightOf(const db_part_s& part) {
    const ProfileSize_s& size = GetProfileSize(part.profile);
    return isPlate(part) ? size.Thickness() : size.height;
}

// 3000*300 is a wall, 600*300 a column or beam.
bool hasWallSection(const db_part_s& part) {
    const ProfileSize_s& size = GetProfileSize(part.profile);
    return size.height > 3 * size.width;
}

std::optional<double> footOf(const db_part_s& part, const Vector_c& up) {  // none: its height doesn't stand upright
    PlateFrame_s plate;
    if (isPlate(part)) {  // as thick as its storey is high, as the haunch in the corner of a shaft
        const double turn = PlacePlate(part, plate) ? Dot(plate.normal, up) : 0;
        if (std::abs(turn) < 1 - 1e-6 || heightOf(part) < ThickestFloor) return std::nullopt;
        // If the normal points down, the side at `to` is the lowest: with the origin at 3000,
        // `from` 0 and `to` 3000 the foot is at 0.
        return Dot(plate.origin, up) + (turn > 0 ? plate.from : -plate.to);
    }
    PartAxes_s axes;
    if (!PlacePart(part, axes) || std::abs(Dot(axes.frame.y, up)) < 1 - 1e-6) return std::nullopt;
    // The frame runs at half the height: a wall 3000 high with its axis at 1500 has its foot at 0.
    return Dot(axes.frame.start, up) - axes.height / 2;
}

const db_part_s* concreteMember(int id) {  // null: another object
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    return part && isConcretePart(*part) && !isItem(*part) ? part : nullptr;
}

std::string withHeight(const db_part_s& part, double height) {  // "3000*300", of a slab "3000"; empty: of another kind
    const std::string& profile = part.profile;
    const size_t star = isPlate(part) ? profile.size() : profile.find('*');
    char* end = nullptr;
    const double before = std::strtod(profile.c_str(), &end);
    // strtod must stop just at the star, or at the end for a slab, and no second star may follow;
    // so profiles with other text or more dimensions are refused.
    const bool isNumber = star != std::string::npos && profile.find('*', star + 1) == std::string::npos && end == &profile[star];
    if (!isNumber || std::abs(before - heightOf(part)) > PointTolerance || (isPlate(part) && before < ThickestFloor)) return "";
    std::ostringstream text;
    // Rounded to hundredths; ten digits keep heights such as 12345.67 whole and out of exponent
    // notation.
    text << std::setprecision(10) << std::round(height * 100) / 100 << profile.substr(star);
    return text.str();
}

// Above a door, between walls that go on down beside it. A beam of the floor runs from one wall across to another one.
bool isLintel(int id, const db_part_s& wall, double foot, double head) {
    PartAxes_s own;
    bool isOfWall = IsUprightWall(id, {0, 0, 1});
    const auto goesOnAt = [&](const Vector_c& end) {
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(Joint);
        box.min.z = foot;
        box.max.z = head;
        bool goesOn = false;
        // It doesn't stop at the first neighbour, since a later one may be the one that runs the
        // same way and sets `isOfWall`.
        for (const int other : Model_i::Get()->ObjectsInBox(box)) {
            if (other == id || !IsUprightWall(other, {0, 0, 1}) || BoxOf(other).min.z > foot - Joint || BoxOf(other).max.z < head - Joint)
                continue;
            PartAxes_s axes;
            goesOn = true;
            isOfWall |= PlacePart(*read<db_part_s>(other), axes) && std::abs(Dot(axes.frame.x, own.frame.x)) > 0.99;
        }
        return goesOn;
    };
    // The order matters: PlacePart fills `own`, which goesOnAt compares with, and both calls of
    // goesOnAt may still set `isOfWall`, which is therefore tested last.
    return !isPlate(wall) && PlacePart(wall, own) && goesOnAt(pointAt(wall.start)) && goesOnAt(pointAt(wall.end)) && isOfWall;
}

bool endsFreeUnderLevel(int wall, double head, const BayShift_c& levels) {
    constexpr double mostUnder = 500;
    // A head at 2800 under a level at 3000 goes on to the search for concrete on it; one that lies
    // on a level doesn't.
    if (levels.IsOnLine(head, Joint) || levels.LinesBetween(head, head + mostUnder).empty()) return false;
    geometry::Extrema_c above = BoxOf(wall);
    above.min.z = head - Joint;
    above.max.z = head + Joint;
    return std::ranges::none_of(Model_i::Get()->ObjectsInBox(above),
                                [&](int id) { return id != wall && concreteMember(id) && std::abs(BoxOf(id).min.z - head) < Joint; });
}

enum class End_e { Foot, Head };

// Of the slab on which the wall stands, or the slab or beam under which it ends.
std::optional<double> wayOfNext(int wall, End_e which, double at, const Vector_c& up, const Ways_t& ways) {
    geometry::Extrema_c end = BoxOf(wall);
    if (end.IsEmpty() || !(IsUprightWall(wall, up) || isPlate(*read<db_part_s>(wall)))) return std::nullopt;
    end.min.z = at - Joint;
    end.max.z = at + Joint;
    for (const int id : Model_i::Get()->ObjectsInBox(end)) {
        const auto way = id == wall || typeOf(id) != DB_PART ? ways.end() : ways.find(id);
        // Only a slab or beam that moves evenly has one way to hand on; one whose two ends go
        // differently is passed over.
        if (way == ways.end() || std::abs(way->second.low - way->second.high) > PointTolerance) continue;
        const db_part_s& part = *read<db_part_s>(id);
        // A wall stands on slabs only, but may end under a beam as well. Other upright walls don't
        // count, as they move by their own rule.
        const bool isNext = isConcretePart(part) && !isItem(part) && !IsUprightWall(id, up) && (which == End_e::Head || isPlate(part));
        const geometry::Extrema_c box = BoxOf(id);
        if (isNext && std::abs((which == End_e::Head ? box.min.z : box.max.z) - at) < Joint) return way->second.low;
    }
    return std::nullopt;
}

}  // namespace

bool HasGrown(const db_part_s& wall, const db_part_s& before) {
    if (wall.profile == before.profile || !isConcretePart(wall)) return false;
    // The usual case: the old profile with the new height gives the new one, so the thickness is
    // the same. Otherwise both must be readable wall sections of different height: from 3000*300
    // to 3200*250 has grown, to 3000*250 has not.
    if (withHeight(before, heightOf(wall)) == wall.profile) return true;
    const auto isWall = [](const db_part_s& part) { return !isPlate(part) && hasWallSection(part) && !withHeight(part, 0).empty(); };
    return isWall(wall) && isWall(before) && std::abs(heightOf(wall) - heightOf(before)) > PointTolerance;
}

std::string ProfileAsHighAs(const db_part_s& wall, const db_part_s& other) {
    // If only the height differs, the other's profile is taken as it is written. Otherwise
    // 3200*250 beside 3000*300 gives 3000*250.
    const bool isAsThick = withHeight(other, heightOf(wall)) == wall.profile;
    return isAsThick ? other.profile : withHeight(wall, heightOf(other));
}

bool IsUprightWall(int id, const Vector_c& up) {
    const db_part_s* const part = concreteMember(id);
    if (!part || isPlate(*part) || !footOf(*part, up)) return false;
    return hasWallSection(*part);
}

bool HangsUnderLevel(int wall, double foot, double head, const BayShift_c& levels) {
    const std::vector<BayShift_c::Way_s> below = levels.LinesBetween(-geometry::Extrema_c::big, foot),
                                         above = levels.LinesBetween(head, geometry::Extrema_c::big);
    // A low wall hangs if its foot is nearer to the next level above its head than to the one
    // below: between 0 and 3000 a foot at 2200 gives 800 < 2200. This relies on the lines coming
    // in rising order, and on both lists being tested for empty before front and back.
    const bool isLow = head - foot < LeastStorey && !levels.IsBetween(head) && !below.empty() && !above.empty() &&
                       above.front().at - foot < foot - below.back().at;
    return isLow || endsFreeUnderLevel(wall, head, levels);
}

std::optional<StoreyWall_s> WallOfStorey(int id, const BayShift_c& shift, const Vector_c& up, const Ways_t& ways) {
    const db_part_s* const part = concreteMember(id);
    const std::optional<double> foot = part ? footOf(*part, up) : std::nullopt;
    if (!foot) return std::nullopt;
    const double head = *foot + heightOf(*part);
    // The slab or beam is asked only for an end that lies between levels; on a level the shift
    // itself tells the way.
    const auto next = [&](End_e which, double at) { return shift.IsBetween(at) ? wayOfNext(id, which, at, up, ways) : std::nullopt; };
    const std::optional<double> floor = next(End_e::Foot, *foot), ceiling = next(End_e::Head, head);
    const std::vector<BayShift_c::Way_s> passed = shift.LinesBetween(*foot, head);
    // Its foot lies under a level without a slab, its head has a ceiling, and more than
    // LeastStorey of it rises above the first level it passes.
    const bool isInGround = shift.IsBetween(*foot) && !floor && ceiling && !passed.empty() && head - passed.front().at > LeastStorey;
    // With a slab under its foot it may still hang; without one it does, unless it is a lintel.
    const bool isHanging =
        !isInGround && shift.IsBetween(*foot) && (floor ? HangsUnderLevel(id, *foot, head, shift) : !isLintel(id, *part, *foot, head));
    const bool isOfShaft = passed.size() > 2;  // which rises above the roof
    if (isHanging || (shift.IsBetween(head) && !ceiling && !isOfShaft)) return std::nullopt;
    // The ways of the levels come first, and the slabs or beams found at the ends override them.
    BayShift_c::Ends_s by = shift.Of(*foot, head);
    if (isInGround) by.low = passed.front().by;  // beside a cellar
    if (floor) by.low = *floor;
    if (ceiling) by.high = *ceiling;
    // StretchedWall gives none if the height stays, but this wall still has to go up or down as a
    // whole, so it keeps its profile and gets the shift alone.
    if (isInGround && std::abs(by.high - by.low) < PointTolerance) return StoreyWall_s{part->profile, by.low};
    return StretchedWall(id, by, up);
}

std::optional<StoreyWall_s> StretchedWall(int id, const BayShift_c::Ends_s& by, const Vector_c& up) {
    const db_part_s* const part = concreteMember(id);
    const std::optional<double> foot = part ? footOf(*part, up) : std::nullopt;
    if (!foot || std::abs(by.high - by.low) < PointTolerance) return std::nullopt;
    constexpr double least = 50;
    // Only the difference counts: 3000 high, with the foot going 100 up and the head 400, becomes
    // 3300.
    const double height = heightOf(*part) + by.high - by.low;
    if (height < least) return std::nullopt;
    db_part_s grown = *part;
    grown.profile = withHeight(*part, height);
    if (grown.profile.empty()) return std::nullopt;
    // The line has to make up for the foot that the new height alone would give. If the axis stays
    // at 1500, a wall grown from 3000 to 3300 begins at -150, so for a foot that goes from 0 to
    // 100 the line rises by 250.
    return StoreyWall_s{grown.profile, *foot + by.low - footOf(grown, up).value_or(*foot)};
}

std::optional<double> WayOfSlab(int id, const BayShift_c& shift) {
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    if (!part || !isPlate(*part) || !isConcretePart(*part)) return std::nullopt;
    const double top = BoxOf(id).max.z;
    return shift.IsOnLine(top, Joint) ? std::optional(shift.At(top)) : std::nullopt;
}

bool IsOpeningOfWall(int id) {
    const db_part_s* const cut = typeOf(id) == DB_ANTIMATERIAL ? read<db_part_s>(id) : nullptr;
    const db_part_s* const cast = cut ? read<db_part_s>(cut->part) : nullptr;
    PlateFrame_s plate;
    // Such a wall is a plate with a level normal, so IsUprightWall, which refuses plates, can't
    // find it.
    const bool isDrawnUpright =
        cast && isPlate(*cast) && isConcretePart(*cast) && PlacePlate(*cast, plate) && std::abs(plate.normal.z) < 0.01;
    return isDrawnUpright || (cast && IsUprightWall(cut->part, {0, 0, 1}));
}

std::optional<double> WayOfOpening(const Reach_s& opening, const BayShift_c& shift) {
    constexpr double headroom = 1800, sill = 300, underCeiling = 500, storey = 3000;
    if (!IsOpeningOfWall(opening.id)) return std::nullopt;
    const geometry::Extrema_c wall = BoxOf(read<db_part_s>(opening.id)->part);
    const bool isOpenAbove = opening.high > wall.max.z - Joint || shift.IsOnLine(opening.high, PointTolerance);
    double floor = wall.min.z;
    // Looks for the floor on which the opening stands. In a wall from 0 to 6000 with a level at
    // 3000, an opening from 3100 to 5200 gets the floor 3000; one from 2000 to 4500 is crossed by
    // it and gets none.
    for (const BayShift_c::Way_s& level : shift.LinesBetween(floor, wall.max.z - headroom)) {
        if (level.at < floor + headroom) continue;  // of a building beside it
        if (level.at < opening.low + sill)
            floor = level.at;
        else if (level.at < opening.high - sill)
            return std::nullopt;
    }
    double ceiling = wall.max.z;
    for (const BayShift_c::Way_s& level : shift.LinesBetween(opening.high, wall.max.z)) ceiling = std::min(ceiling, level.at);
    const BayShift_c::Ends_s by = shift.Of(floor, ceiling);
    // Floor -3000, ceiling 0 and an opening from -1000 on: the storey lies mostly under zero and
    // the opening begins in its upper half.
    const bool isOfCellar = floor + ceiling < 0 && ceiling > -headroom && 2 * opening.low > std::max(floor, -storey) + ceiling;
    if (isOfCellar) return std::abs(by.low) < std::abs(by.high) ? by.low : by.high;  // the ground at its windows stays
    // A window from 2000 to 2700 in a storey from 0 to 3000 keeps its distance from the ceiling.
    // This comes before the test for `isOpenAbove`, so such a window goes with the ceiling even if
    // it reaches the top.
    if (opening.low > floor + headroom && opening.high > ceiling - underCeiling) return by.high;
    return isOpenAbove ? std::nullopt : std::optional(shift.Of(floor, wall.max.z).low);
}

}  // namespace model::objects

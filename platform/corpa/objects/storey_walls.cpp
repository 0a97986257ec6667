#include "corpa/objects/storey_walls.h"

#include <cmath>
#include <cstdlib>
#include <iomanip>
#include <sstream>

#include "corpa/objects/access.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"

using geometry::Dot;

namespace model::objects {

namespace {

std::optional<double> footOf(const db_part_s& part, const Vector_c& up) {  // none: its height doesn't stand upright
    PartAxes_s axes;
    if (!PlacePart(part, axes) || std::abs(Dot(axes.frame.y, up)) < 1 - 1e-6) return std::nullopt;
    return Dot(axes.frame.start, up) - axes.height / 2;
}

const db_part_s* concreteMember(int id) {  // null: another object
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    return part && isConcretePart(*part) && !isPlate(*part) && !isItem(*part) ? part : nullptr;
}

std::string withHeight(const std::string& profile, double height) {  // "3000*300"; empty: of another kind
    const size_t star = profile.find('*');
    char* end = nullptr;
    const double before = std::strtod(profile.c_str(), &end);
    const bool isRectangle = star != std::string::npos && profile.find('*', star + 1) == std::string::npos && end == &profile[star];
    if (!isRectangle || std::abs(before - GetProfileSize(profile).height) > PointTolerance) return "";
    std::ostringstream text;
    text << std::setprecision(10) << std::round(height * 100) / 100 << profile.substr(star);
    return text.str();
}

}  // namespace

bool HasGrown(const db_part_s& wall, const db_part_s& before) {
    return wall.profile != before.profile && isConcretePart(wall) &&
           withHeight(before.profile, GetProfileSize(wall.profile).height) == wall.profile;
}

bool IsUprightWall(int id, const Vector_c& up) {
    const db_part_s* const part = concreteMember(id);
    if (!part || !footOf(*part, up)) return false;
    const ProfileSize_s& size = GetProfileSize(part->profile);
    return size.height > 3 * size.width;
}

std::optional<StoreyWall_s> WallOfStorey(int id, const BayShift_c& shift, const Vector_c& up) {
    const db_part_s* const part = concreteMember(id);
    const std::optional<double> foot = part ? footOf(*part, up) : std::nullopt;
    if (!foot) return std::nullopt;
    const double height = GetProfileSize(part->profile).height;
    if (shift.IsBetween(*foot) || shift.IsBetween(*foot + height)) return std::nullopt;  // a parapet, or a beam
    const BayShift_c::Ends_s by = shift.Of(*foot, *foot + height);
    if (std::abs(by.high - by.low) < PointTolerance) return std::nullopt;
    db_part_s grown = *part;
    grown.profile = withHeight(part->profile, height + by.high - by.low);
    if (grown.profile.empty()) return std::nullopt;
    return StoreyWall_s{grown.profile, *foot + by.low - footOf(grown, up).value_or(*foot)};
}

}  // namespace model::objects

#include "plana/making/ring.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <string>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

struct Spoke_s {
    int part = 0;
    std::string mark;
    double along = 0, angle = 0;         // where it stands on the tube, in radians
    std::array<Vector_c, 3> turnedBack;  // its middle and two of its axes, as they would be at the angle 0
    bool IsLike(const Spoke_s& other) const {
        const auto isNear = [&](size_t i, double tolerance) { return geometry::Distance(turnedBack[i], other.turnedBack[i]) < tolerance; };
        return mark == other.mark && isNear(0, 0.5) && isNear(1, 1e-3) && isNear(2, 1e-3);
    }
};

std::optional<Spoke_s> spokeOf(int part, const geoTransformation_t& tube, const Vector_c& axis) {
    const auto own = ownSystem(part);
    geometry::Extrema_c box;
    if (!own || !extentIn(*own, part, box)) return {};
    const geoTransformation_t system = systemOf(*own);
    const auto direction = [&](const Vector_c& p) {
        return geometry::TransformDirection(tube.toLocal, geometry::TransformDirection(system.toGlobal, p));
    };
    const Vector_c middle =
        geometry::TransformPoint(tube.toLocal, geometry::TransformPoint(system.toGlobal, (box.min + box.max) / 2)) - axis;
    if (std::hypot(middle.y, middle.z) < 1) return {};
    Spoke_s spoke{part, all().GetPositionText(part, 2), middle.x, std::atan2(middle.z, middle.y), {}};
    const double c = std::cos(spoke.angle), s = std::sin(spoke.angle);
    const auto back = [&](const Vector_c& p) { return Vector_c{p.x, p.y * c + p.z * s, p.z * c - p.y * s}; };
    spoke.turnedBack = {back({0, middle.y, middle.z}), back(direction({1, 0, 0})), back(direction({0, 1, 0}))};
    return spoke.mark.empty() ? std::nullopt : std::optional(spoke);
}

}  // namespace

bool isRoundBar(int part) {
    model::store::Value_t type;
    const std::string* text = state().modelLibrary->GetReportValue(part, "PROFILE_TYPE", type) ? std::get_if<std::string>(&type) : nullptr;
    return text && (*text == "RU" || *text == "RO");
}

std::vector<std::vector<int>> ringsOf(const std::vector<int>& parts) {
    constexpr size_t fewest = 3;
    if (parts.size() <= fewest || !model().Get<db_part_s>(parts.front()) || !isRoundBar(parts.front())) return {};
    const auto own = ownSystem(parts.front());
    geometry::Extrema_c tube;
    if (!own || !extentIn(*own, parts.front(), tube)) return {};
    const Vector_c middle = (tube.min + tube.max) / 2;
    std::vector<std::vector<Spoke_s>> alike;
    for (size_t i = 1; i < parts.size(); ++i) {
        const auto spoke = model().Get<db_part_s>(parts[i]) ? spokeOf(parts[i], systemOf(*own), {0, middle.y, middle.z}) : std::nullopt;
        if (!spoke) continue;
        const auto known = std::ranges::find_if(alike, [&](const auto& ring) { return ring.front().IsLike(*spoke); });
        known == alike.end() ? alike.push_back({*spoke}) : known->push_back(*spoke);
    }
    std::vector<std::vector<int>> rings;
    for (std::vector<Spoke_s>& ring : alike) {
        const auto isAskew = [&](const Spoke_s& spoke) {
            const double quarters = (spoke.angle - ring.front().angle) / (std::numbers::pi / 2);
            return std::abs(quarters - std::round(quarters)) > 0.002;
        };
        if (ring.size() < fewest || std::ranges::none_of(ring, isAskew)) continue;
        std::ranges::sort(ring, {}, [](const Spoke_s& spoke) { return std::pair(std::lround(spoke.along), spoke.angle); });
        std::ranges::transform(ring, std::back_inserter(rings.emplace_back()), &Spoke_s::part);
    }
    return rings;
}

}  // namespace drawings

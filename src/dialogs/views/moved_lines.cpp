#include "dialogs/views/moved_lines.h"

#include <algorithm>
#include <iterator>
#include <ranges>

#include "corpa/model/model.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"

using geometry::Distance, geometry::Dot;

namespace movedgrid {

namespace {

double gapTo(const Moved_s& line, double low, double high) { return std::max({low - line.from, line.from - high, 0.0}); }

double lengthAlong(const std::vector<Vector_c>& corners) {
    double length = 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
}

}  // namespace

double Member_s::LongerThan(const Member_s& before) const {
    if (isBent && corners.size() == before.corners.size())
        if (const double more = lengthAlong(corners) - lengthAlong(before.corners); std::abs(more) > Least) return more;
    const size_t count = corners.size() < 3 ? 1 : corners.size();
    for (size_t i = 0; i < count && corners.size() > 1 && corners.size() == before.corners.size(); ++i) {
        const size_t next = (i + 1) % corners.size();
        const double more = Distance(corners[i], corners[next]) - Distance(before.corners[i], before.corners[next]);
        if (std::abs(more) > Least) return more;
    }
    return 0;
}

bool Member_s::IsDistorted(const Member_s& before) const {
    constexpr double longest = 500;  // of the sides of notches and teeth
    if (isBent || corners.size() < 6 || corners.size() != before.corners.size()) return false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const size_t next = (i + 1) % corners.size();
        const double was = Distance(before.corners[i], before.corners[next]);
        if (was < longest && std::abs(Distance(corners[i], corners[next]) - was) > Least) return true;
    }
    return false;
}

double Member_s::TallerThan(const Member_s& before) const {
    if (profile == before.profile) return 0;
    const model::ProfileSize_s now = model::GetProfileSize(profile), was = model::GetProfileSize(before.profile);
    return std::abs(now.height - was.height) > Least ? now.height - was.height : now.width - was.width;
}

double Member_s::MoreThan(const Member_s& before) const {
    const double longer = LongerThan(before);
    return std::abs(longer) > Least ? longer : TallerThan(before);
}

Members_t MembersNow() {
    Members_t members;
    auto* const model = model::Model_i::Get();
    Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::ranges::sort(parts);
    for (const db_part_s& part : productmodel::Structural().Each<db_part_s>()) {
        if (model->GetFather(part.id) != part.id || !std::ranges::binary_search(parts, part.id)) continue;
        Member_s& member = members[part.id];
        member = {part.name, {}, part.profile};
        if (part.contour.size() < 3)
            member.corners = model->GetAxisPoints(part.id);
        else
            for (const db_corner_s& corner : part.contour) member.corners.push_back(corner.p);
        member.isBent = model::objects::isPolybeam(part);
    }
    return members;
}

Lines_t LinesNow() {
    Lines_t lines;
    for (const db_plane_s& plane : productmodel::Structural().Each<db_plane_s>()) {
        Vector_c across = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
        if (across.x + across.y + across.z < 0) across = -across;
        lines[plane.id] = {plane.grid, plane.magnetic != 0, across, Dot(plane.p[0], across)};
    }
    return lines;
}

void Bays_s::AddSpan(const Moved_s& a, const Moved_s& b) {
    const auto& [low, high] = std::minmax(a, b, [](const Moved_s& one, const Moved_s& other) { return one.from < other.from; });
    if (high.from - low.from > 1) spans.insert({std::lround(low.from), std::lround(high.from), std::lround(low.to), std::lround(high.to)});
}

bool Bays_s::HaveMoved() const {
    return std::ranges::any_of(lines, [](const Moved_s& line) { return std::abs(line.Way()) > Least; });
}

const Moved_s* Bays_s::EndOfBay(double at) const {
    const auto next = std::ranges::upper_bound(lines, at, {}, &Moved_s::from);
    return next == lines.begin() || next == lines.end() ? nullptr : &*next;
}

bool Bays_s::IsFar(double low, double high) const {
    constexpr double farthest = 4000;
    return gapTo(lines.front(), low, high) > farthest && gapTo(lines.back(), low, high) > farthest &&
           (high < lines.front().from || low > lines.back().from);
}

bool Bays_s::HaveParted(const Moved_s& a, const Moved_s& b) const {
    constexpr double least = 50;
    const Moved_s* const end = EndOfBay((a.from + b.from) / 2);
    if (!end) return false;
    const Moved_s& line = *std::prev(end);
    const double wider = end->Way() - line.Way(), share = wider * (b.from - a.from) / (end->from - line.from), parted = b.Way() - a.Way();
    return std::min(std::abs(parted), std::abs(parted - share)) > std::max(std::abs(wider) / 3, least);
}

bool Bays_s::Keep(double low, double high, double way) const {
    const auto gap = [&](const Moved_s& line) { return gapTo(line, low, high); };
    const auto goesWith = [&](const Moved_s& line) { return std::abs(way - line.Way()) < 1; };
    const double nearest = std::ranges::min(lines | std::views::transform(gap));
    if (std::ranges::any_of(lines, [&](const Moved_s& line) { return gap(line) < nearest + 1 && goesWith(line); })) return true;
    const auto above = std::ranges::upper_bound(lines, (low + high) / 2, {}, &Moved_s::from);
    if (AreStoreys() && std::any_of(lines.begin(), above, goesWith)) return true;  // the next one below it may be of another house
    if (above == lines.begin() || above == lines.end()) return false;
    if (AreStoreys() && above->from - high < Hanging && goesWith(*above)) return true;
    constexpr double play = 5;
    return std::ranges::any_of(spans, [middle = (low + high) / 2, way](const std::array<long, 4>& span) {
        const auto [from, to, newFrom, newTo] = span;
        const double share = (middle - double(from)) / double(to - from);
        return share > 0 && share < 1 && std::abs(double(newFrom) + share * double(newTo - newFrom) - middle - way) < play;
    });
}

bool Bays_s::HoldAside(double low, double high) const {
    constexpr double beside = 500;
    const Moved_s* const end = EndOfBay((low + high) / 2);
    if (!end) return false;
    const std::array both{*std::prev(end), *end};
    const auto stays = [](const Moved_s& line) { return std::abs(line.Way()) < Least; };
    return std::ranges::any_of(both, stays) &&
           std::ranges::all_of(both, [&](const Moved_s& line) { return stays(line) || gapTo(line, low, high) > beside; });
}

std::vector<Bays_s> BaysBetween(const Lines_t& before, const Lines_t& now) {
    std::vector<Bays_s> all;
    const auto pullsNothing = [&](int grid) {  // what stands on one that stays as it was belongs there all the same
        return grid && std::ranges::none_of(now, [&](const auto& one) {
                   const auto was = before.find(one.first);
                   return one.second.grid == grid &&
                          (one.second.isMagnetic || was == before.end() || std::abs(was->second.at - one.second.at) > Least);
               });
    };
    std::map<int, bool> resting;
    for (const auto& [id, line] : now) {
        const auto was = before.find(id);
        if (!line.isMagnetic && !resting.contains(line.grid)) resting[line.grid] = pullsNothing(line.grid);
        const bool counts = line.isMagnetic || resting[line.grid];
        if (!counts || was == before.end() || Distance(was->second.across, line.across) > 1e-6) continue;
        const auto isSame = [&](const Bays_s& bays) { return bays.grid == line.grid && Distance(bays.across, line.across) < 1e-6; };
        auto bays = std::ranges::find_if(all, isSame);
        if (bays == all.end()) bays = all.insert(all.end(), {line.grid, line.across, {}});
        bays->lines.push_back({was->second.at, line.at});
    }
    for (Bays_s& bays : all) {
        std::ranges::sort(bays.lines, {}, &Moved_s::from);
        for (size_t i = 1; i < bays.lines.size(); ++i) bays.AddSpan(bays.lines[i - 1], bays.lines[i]);
    }
    return all;
}

}  // namespace movedgrid

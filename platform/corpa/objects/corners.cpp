/*
 * Finds where parts end at each other and which pairs of ends can share one mitre plane. TipsOf
 * turns a part into at most two tips, each with a direction and a section outline. CornerOf
 * relates two tips through the nearest points of their lines; GivesWay and MitresAmong ask it from
 * both sides before they decide. The tips carry part ids that are read again when round sections
 * are compared, so the parts must still exist then.
 */
#include "corpa/objects/corners.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>
#include <utility>

#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double same = 0.5;

bool areRoundAlike(const Tip_s& one, const Tip_s& other) {
    const std::string &first = read<db_part_s>(one.part)->profile, &second = read<db_part_s>(other.part)->profile;
    return isRoundProfile(first) && isRoundProfile(second) && std::abs(GetProfileSize(first).height - GetProfileSize(second).height) < same;
}

// Gives the lowest and highest position of the outline along way, measured from the given point.
// The outline must not be empty, which TipsOf ensures by dropping tips without corners.
std::pair<double, double> extentOf(const Tip_s& tip, const Vector_c& from, const Vector_c& way) {
    const auto along = [&](const Vector_c& corner) { return Dot(corner - from, way); };
    const auto [low, high] = std::ranges::minmax(tip.outline, {}, along);
    return {along(low), along(high)};
}

// Does the plane cut both to the same figure?
bool mirrors(const Mitre_s& mitre) {
    constexpr double leastSlope = 0.35;  // of the cut, to the part: at less than 40 degrees it gets too long
    const auto& [one, other] = mitre.tips;
    const Vector_c normal = mitre.TowardsPart(0);
    // This is the sine of half the angle between the two directions: 0.71 at a right angle. The
    // check also keeps the divisor below well away from zero for both tips.
    if (Dot(normal, one.inward) < leastSlope) return false;
    if (areRoundAlike(one, other)) return true;  // whichever way their facets are turned
    std::array<std::vector<Vector_c>, 2> figures;
    for (const size_t i : {0, 1})
        for (const Vector_c& corner : mitre.tips[i].outline) {
            const Vector_c& way = mitre.tips[i].inward;
            // Slides the corner along its own part until it lies in the mitre plane.
            figures[i].push_back(corner + way * (Dot(mitre.at - corner, normal) / Dot(way, normal)));
        }
    const auto liesIn = [](const std::vector<Vector_c>& figure) {
        return [&figure](const Vector_c& corner) {
            return std::ranges::any_of(figure, [&corner](const Vector_c& p) { return Distance(p, corner) < same; });
        };
    };
    // Both directions are needed, or a figure whose corners are only some of the other's would
    // pass.
    return std::ranges::all_of(figures[0], liesIn(figures[1])) && std::ranges::all_of(figures[1], liesIn(figures[0]));
}

}  // namespace

std::vector<Tip_s> TipsOf(int id) {
    const db_part_s* part = read<db_part_s>(id);
    solids::Body_s body;
    if (!part || isPlate(*part) || isItem(*part) || part->radius != 0 || !DescribeBody(id, body, solids::ModeRaw) || body.path.size() < 2)
        return {};
    const solids::SolidMode mode(solids::ModeRaw);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    if (!solid) return {};
    std::vector<Tip_s> tips;
    for (const bool isEnd : {false, true}) {
        const Vector_c &at = isEnd ? body.path.back().p : body.path.front().p, &next = isEnd ? body.path.end()[-2].p : body.path[1].p;
        Tip_s tip{id, isEnd, at, Normalised(next - at), Distance(at, next), {}};
        std::ranges::copy_if(solid->vertices, std::back_inserter(tip.outline),
                             [&](const Vector_c& corner) { return std::abs(Dot(corner - at, tip.inward)) < 0.01; });
        if (!tip.outline.empty()) tips.push_back(std::move(tip));
    }
    return tips;
}

std::optional<Corner_s> CornerOf(const Tip_s& tip, const Tip_s& other) {
    constexpr double leastAngle = 0.17;  // 10 degrees
    const double cosine = Dot(tip.inward, other.inward), sine = Length(Cross(tip.inward, other.inward));
    if (sine < leastAngle) return {};
    const Vector_c between = other.at - tip.at;
    // Solves for the points where the connecting line is square to both directions. A positive
    // value means that the tip has to move inwards to get there, hence the change of sign for the
    // corner's end.
    const double past = (Dot(between, tip.inward) - cosine * Dot(between, other.inward)) / (sine * sine),
                 otherPast =
                     cosine * past - Dot(between, other.inward);  // so far each goes on behind the place where their lines are nearest
    const Vector_c at = tip.at + tip.inward * past, otherAt = other.at + other.inward * otherPast;
    const auto isAtCorner = [&](const Tip_s& one, const Tip_s& across, double end, std::pair<double, double>& through) {
        const auto [low, high] = extentOf(across, at, Normalised(one.inward - across.inward * cosine));
        // A slanting part takes up more of the line: 100 wide, it covers 100 when square but 200
        // where the sine is 0.5.
        through = {low / sine, high / sine};
        const double thickness = through.second - through.first;
        // With the other part from -50 to 50, a tip may lie from just beyond -50.5 to just under
        // 250, so one that stops somewhat short still counts.
        return end > through.first - same && end < through.second + 2 * thickness;
    };
    std::pair<double, double> ofOther, ofTip;
    if (!isAtCorner(tip, other, -past, ofOther) || !isAtCorner(other, tip, -otherPast, ofTip)) return {};
    const auto [left, right] = extentOf(tip, at, Normalised(Cross(tip.inward, other.inward)));
    return Corner_s{(at + otherAt) * 0.5, -past, ofOther.second, ofOther.first, right - left};
}

// Not simply the reverse of the swapped call: with both short or both reaching, widths of 100 and
// 100.5 make neither give way, while 60 yields to 100.
bool GivesWay(const Tip_s& tip, const Tip_s& other) {
    const auto own = CornerOf(tip, other), its = CornerOf(other, tip);
    if (!own || !its) return false;
    return own->IsShort() != its->IsShort() ? own->IsShort() : own->width < its->width - 1;
}

Vector_c Mitre_s::TowardsPart(size_t which) const { return Normalised(tips[which].inward - tips[1 - which].inward); }

std::vector<Mitre_s> MitresAmong(const std::vector<Tip_s>& tips) {
    std::vector<geometry::Extrema_c> boxes;
    for (const Tip_s& tip : tips) {
        geometry::Extrema_c& box = boxes.emplace_back();
        for (const Vector_c& corner : tip.outline) box.Add(corner);
        // Growing by the box's own diagonal lets the index find tips that stop short of each
        // other.
        box.Grow(Distance(box.min, box.max));
    }
    const geoBoxIndex_c index(boxes);
    std::vector<std::pair<double, Mitre_s>> found;
    for (uint32_t i = 0; i < tips.size(); ++i)
        for (const uint32_t j : index.Find(boxes[i])) {
            // Each pair is taken once, from its lower index, and the two ends of one part are
            // never paired.
            if (j <= i || tips[i].part == tips[j].part) continue;
            const auto corner = CornerOf(tips[i], tips[j]), back = CornerOf(tips[j], tips[i]);
            // A mirror needs both tips equally far from the corner, within 1.
            if (!corner || !back || std::abs(corner->end - back->end) > 1) continue;
            Mitre_s mitre{{tips[i], tips[j]}, corner->at};
            // Over a post two rails are mitred: they climb alike.
            if (mirrors(mitre)) found.emplace_back(std::abs(std::abs(tips[i].inward.z) - std::abs(tips[j].inward.z)), std::move(mitre));
        }
    // Must come before the choice below, where the first pair wins. Two level rails score 0 and a
    // rail with an upright post 100, so the rails get each other. Rounding makes 0.001 and 0.004
    // equal, and such pairs keep the order in which they were found.
    std::ranges::stable_sort(found, {}, [](const auto& one) { return std::round(one.first * 100); });
    std::vector<Mitre_s> mitres;
    std::set<std::pair<int, bool>> taken;
    for (auto& [difference, mitre] : found) {
        const std::pair one(mitre.tips[0].part, mitre.tips[0].isEnd), other(mitre.tips[1].part, mitre.tips[1].isEnd);
        if (taken.contains(one) || taken.contains(other)) continue;
        taken.insert({one, other});
        mitres.push_back(std::move(mitre));
    }
    return mitres;
}

}  // namespace model::objects

// Frames of angles, as those round an opening in a roof, whose deck lies on them and on the joists: nobody has room for bolts there. Where
// an angle comes to another one, or under the flange of a beam, its end is notched and welded.

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "copes.h"
#include "geometry/vector_math.h"

using namespace geometry;

namespace {

struct End_s {
    int angle;
    Meeting_s meeting;
    Section_s section;
    Vector_c normal, up;
    Reach_s above, below;  // of the web at which it ends
};

bool isLevel(Workshop_c& shop, const std::vector<Vector_c>& line) {
    constexpr double level = 0.05;
    return line.size() == 2 && std::abs(Dot(Normalised(line[1] - line[0]), shop.Upwards())) < level;
}

End_s endOf(Workshop_c& shop, int angle) {
    const Meeting_s meeting = MeetingOf(shop, angle);
    Section_s section = shop.SectionAt(angle, meeting.at, meeting.back);
    if (std::abs(Dot(section.up, shop.Upwards())) < 0.7) {  // whichever leg lies
        section.up = Cross(meeting.back, section.up);
        std::swap(section.height, section.width);
    }
    const Vector_c up = SquareTo(meeting.back, section.up), normal = FaceNormal(shop, meeting, up), x = SquareTo(normal, up);
    const double half = section.height / 2;
    return {angle, meeting, section, normal, up, ReachOf(shop, meeting, normal, x, half, 0), ReachOf(shop, meeting, normal, -x, half, 0)};
}

// An angle that ends in the middle of the one that is welded to it there runs on to its outer side, unless something stands behind.
void closeCorner(Workshop_c& shop, const End_s& end) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const double half = end.section.width / 2;
    for (const auto& [tip, other] : {std::pair(axis[0], axis[1]), {axis[1], axis[0]}}) {
        const Vector_c outwards = Normalised(tip - other);
        const double beyond = Dot(tip - end.meeting.at, outwards);
        if (std::abs(beyond) > half - 1) continue;
        const auto isInTheWay = [&](int one) { return shop.system.Clash(main, one); };
        std::vector<int> others = shop.system.JoinedParts(main, joint.Get(joint.id), 0, true);
        std::erase_if(others, [&](int one) { return one == end.angle || isInTheWay(one); });
        shop.EndAt(main, tip + outwards * (half - beyond), -outwards);
        if (std::ranges::any_of(others, isInTheWay)) shop.TakeBackLast();
        return;
    }
}

}  // namespace

bool WeldAngles(Workshop_c& shop) {
    constexpr double askew = 0.34, leastOfLeg = 0.4;
    const component::qz_joint_t& joint = shop.order.joint;
    const component::qz_joint_parameters_t& given = shop.order.parameters;
    const int main = joint.Get(joint.main), count = std::min(joint.Get(joint.count), int(joint.MostSecondaries));
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    if (!shop.HasNewValues(BesideHandwork) || given.Get(given.tpl) != component::UnsetDouble || !isLevel(shop, axis) || shop.IsTube(main))
        return false;
    const Vector_c along = Normalised(axis[1] - axis[0]);
    const bool isFrame = IsAngle(shop, main);
    std::vector<End_s> ends;
    for (int i = 0; i < count; ++i) {
        const int angle = joint.Get(joint.secondaries[i]);
        if (!isLevel(shop, shop.system.CenterLine(angle)) || !IsAngle(shop, angle)) return false;
        try {
            ends.push_back(endOf(shop, angle));
        } catch (const Refused_s&) {  // it lies on the main part or under it
            return false;
        }
        const End_s& end = ends.back();
        const bool isUnderFlange = end.above.overhang || end.below.overhang;
        if (std::abs(Dot(end.meeting.back, along)) > askew || !(isFrame || isUnderFlange)) return false;
        if (end.above.flat + end.below.flat < leastOfLeg * end.section.height) return false;
    }
    for (const End_s& end : ends) {
        if (isFrame && shop.HasNewValues(ClosedCorners)) closeCorner(shop, end);
        shop.EndAt(end.angle, end.meeting.at, end.normal);
        const Vector_c x = SquareTo(end.normal, end.up);
        for (const auto& [reach, way] : {std::pair(end.above, 1.0), {end.below, -1.0}})
            if (reach.overhang)
                Cope(shop, end.angle, end.meeting, end.normal, end.section, end.up * way, end.meeting.at + x * (way * reach.flat),
                     *reach.overhang);
        isFrame ? shop.WeldAround(end.angle, true) : shop.WeldOnSite(end.angle);
    }
    return !ends.empty();
}

// Treads, and other flat bars that lie level between two beams, and rungs between flat bars or angles: the workshop welds them to both,
// unless somebody orders the thickness of a plate on their ends.

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

// Welds slender members straight to the main part, without plates or bolts: level flat ones, round
// rungs between flat bars or angles, and small flat clips. They are told by their shape, from
// sections and from lines through the solids. WeldTreads tests all members and finds their
// meetings before it ends, cuts and welds the first, so its false leaves them as they were.
// WeldClips does all in one pass. What still clashes afterwards is welded all the same, with a
// warning.
bool isTread(Workshop_c& shop, int id) {
    constexpr double level = 0.05, flat = 0.7, slender = 0.25;
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2) return false;
    const Vector_c along = Normalised(line[1] - line[0]);
    const Section_s section = shop.SectionOf(id);
    const bool isUpright = std::abs(Dot(section.up, shop.Upwards())) > flat;
    // The thickness is what stands upright, whichever way the section is turned, so a bar on its
    // edge is no tread. One of 40 by 240 passes, since a quarter of its width is 60; one of 40 by
    // 150 doesn't.
    const double thickness = isUpright ? section.height : section.width, width = isUpright ? section.width : section.height;
    return std::abs(Dot(along, shop.Upwards())) < level && thickness <= slender * width && thickness <= shop.Usual(40, 1.5);
}

bool isFlatBar(Workshop_c& shop, int id) {
    constexpr double slender = 0.25, rounding = 0.1;
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    const Section_s section = shop.SectionOf(id);
    const double thickness = std::min(section.height, section.width);
    if (line.size() != 2 || thickness > slender * std::max(section.height, section.width)) return false;
    const Vector_c middle = (line[0] + line[1]) / 2, side = Cross(Normalised(line[1] - line[0]), section.up),
                   through = (section.width < section.height ? side : section.up) * section.height;
    // By its proportions a channel of 200 by 50 would pass. But the line through its middle meets
    // a web of perhaps 6 and not 50. A hollow section is met four times.
    const std::vector<Vector_c> walls = shop.system.PiercingPoints(id, middle - through, middle + through);
    return walls.size() == 2 && std::abs(Distance(walls[0], walls[1]) - thickness) < rounding;  // not the web of a channel
}

// Of a ladder whose rails are flat bars or angles: nothing there has room for bolts.
bool isRung(Workshop_c& shop, int id) {
    constexpr double level = 0.05, longest = 700;
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    const int rail = shop.order.joint.Get(component::qz_joint_t::main);
    const double diameter = shop.DiameterOf(id);
    const bool isRound = diameter > 0 && diameter <= shop.Usual(40, 1.5) && shop.HasNewValues(RailsOfStairs);
    // The main part decides as well: the same bar at a beam is no rung.
    return isRound && Distance(line[0], line[1]) < longest && std::abs(Dot(Normalised(line[1] - line[0]), shop.Upwards())) < level &&
           (isFlatBar(shop, rail) || IsAngle(shop, rail));
}

// How deep its corners lie in a round tube; none: it is too wide for that.
std::optional<double> depthInRound(Workshop_c& shop, int tread, const Meeting_s& meeting, double diameter) {
    const Section_s section = shop.SectionOf(tread);
    // Level and square to the tread, half its greater size long: so both corners are probed, where
    // a round wall lies farthest back.
    const Vector_c aside = SquareTo(meeting.back, Cross(meeting.back, shop.Upwards())) * (std::max(section.height, section.width) / 2);
    double deepest = 0;
    for (const Vector_c& corner : {meeting.at + aside, meeting.at - aside}) {
        const auto met = FirstPiercing(shop, corner, meeting.back, diameter);
        if (!met) return {};
        // The wall falls back against meeting.back, hence the minus. At an upright tube of 100,
        // the corners of a tread 60 wide lie 50 - 40 = 10 deeper than its axis.
        deepest = std::max(deepest, -Dot(*met - meeting.at, meeting.back));
    }
    return deepest;
}

}  // namespace

bool WeldTreads(Workshop_c& shop, bool hasNoRoomForPlate) {
    const component::qz_joint_t& joint = shop.order.joint;
    const component::qz_joint_parameters_t& given = shop.order.parameters;
    const int count = std::min(joint.Get(joint.count), int(joint.MostSecondaries));
    const bool isPlateOrdered = given.Get(given.tpl) != component::UnsetDouble;
    // Goes on if no plate is ordered and none was found to lack room, or if one is ordered that
    // has no room. If just one of the two is true, it answers false.
    if (!shop.HasNewValues(WeldedTreads) || isPlateOrdered != hasNoRoomForPlate) return false;
    const int main = joint.Get(joint.main);
    const double diameter = shop.DiameterOf(main);
    std::vector<std::pair<int, Meeting_s>> treads;
    for (int i = 0; i < count; ++i) {
        const int tread = joint.Get(joint.secondaries[i]);
        if (!isTread(shop, tread) && !isRung(shop, tread)) return false;
        try {
            Meeting_s meeting = MeetingOf(shop, tread);
            if (diameter > 0) {
                const std::optional<double> depth = depthInRound(shop, tread, meeting, diameter);
                if (!depth) return false;
                // The end moves into the tube by that depth. If it stayed where the axis meets the
                // wall, the corners would be too short to reach the round.
                meeting.at -= meeting.back * *depth;
            }
            treads.emplace_back(tread, meeting);
        } catch (const Refused_s&) {  // it lies on the main part or under it
            return false;
        }
    }
    for (const auto& [tread, meeting] : treads) {
        // At a round tube the end is square to the tread at first, and CutByRound then shapes it,
        // so this order has to stay. At a flat wall the end takes the slope of that, for a tread
        // that runs askew too.
        shop.EndAt(tread, meeting.at, diameter > 0 ? meeting.back : FaceNormal(shop, meeting, SquareTo(meeting.back, shop.Upwards())));
        if (diameter > 0) shop.CutByRound(tread, main, diameter);
        shop.WeldAround(tread, true);
        if (shop.system.Clash(main, tread)) shop.system.Warn("parts_overlap");  // it reaches between the flanges
    }
    return !treads.empty();
}

bool WeldClips(Workshop_c& shop) {
    constexpr double longest = 600, widest = 110;
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main), count = std::min(joint.Get(joint.count), int(joint.MostSecondaries));
    // Clips are only ended along a flat face, so a round main part is turned away before anything
    // is changed.
    if (shop.DiameterOf(main) > 0) return false;
    for (int i = 0; i < count; ++i) {
        const int clip = joint.Get(joint.secondaries[i]);
        const std::vector<Vector_c> line = shop.system.CenterLine(clip);
        const Section_s section = shop.SectionOf(clip);
        const bool isSmall = line.size() == 2 && Distance(line[0], line[1]) < longest && std::max(section.height, section.width) < widest;
        if (!isSmall || !isFlatBar(shop, clip)) return false;
        // A refusal from here goes on to the caller, while WeldTreads answers it with false.
        const Meeting_s meeting = MeetingOf(shop, clip);
        // The face is sought by the clip's own up and not by the vertical, as a clip need not be
        // level.
        shop.EndAt(clip, meeting.at, FaceNormal(shop, meeting, SquareTo(meeting.back, section.up)));
        shop.WeldAround(clip, true);
        if (shop.system.Clash(main, clip)) shop.system.Warn("parts_overlap");
    }
    return count > 0;
}

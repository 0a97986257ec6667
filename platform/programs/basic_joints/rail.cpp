// Rail: a beam runs along a flange of the main part, its web or a leg flat against it. Bolts go through both. Tubes are welded.

#include <algorithm>
#include <ranges>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

struct Rail_s {
    int beam = 0;
    Section_s section;
    Vector_c way{}, outwards{};  // along the beam in the plane of the flange, and from that to it
    Vector_c face{};             // on the flange, where the two axes cross
    double flange = 0;           // its width
    double from = 0, to = 0;     // the part of it that the beam covers, along the beam
    double gap = 0;              // between both where the axes cross
    double rise = 0;             // of the beam over the flange, for each millimetre along that way
    double depth = 0;            // how far it reaches into the flange, or into an edge of that
};

std::optional<Rail_s> railOf(Workshop_c& shop, int beam, double mostSunk = mostSunkBolted, double mostGap = 5) {
    constexpr double flat = 0.999, mostBolted = 0.053, mostTold = 0.21;  // to a flange bolts draw it by 3 degrees
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> carrier = shop.system.CenterLine(main), line = shop.system.CenterLine(beam);
    if (carrier.size() != 2 || line.size() != 2) return {};
    const Vector_c along = Normalised(carrier[1] - carrier[0]), way = Normalised(line[1] - line[0]), off = line[0] - carrier[0];
    const bool mayBeAskew = shop.HasNewValues(WhereTheyStand) &&
                            std::abs(Dot(along, shop.Upwards())) > Workshop_c::nearlyUpright;  // what leans on a beam braces it
    const Section_s post = shop.Towards(Cross(along, way), main, shop.SectionOf(main)), own = shop.SectionOf(beam);
    const double lean = Dot(way, along), crossing = (Dot(off, along) * lean - Dot(off, way)) / (1 - lean * lean), half = post.width / 2;
    const Vector_c at = off + way * crossing, outwards = Dot(at, post.up) > 0 ? post.up : -post.up;
    const double askew = Dot(way, outwards), gap = Dot(at, outwards) - (post.height + own.width) / 2;
    const double steepest = IsOfRailing(shop, beam) && shop.HasNewValues(RailsOfStairs) ? 0.9 : 0.7;
    if (std::abs(lean) > steepest || std::abs(askew) > (mayBeAskew ? mostTold : 0.01) ||
        std::abs(Dot(Cross(way, own.up), outwards)) < flat * std::sqrt(1 - askew * askew))
        return {};
    if (gap < -mostSunk || gap > mostGap) return {};
    Rail_s rail{beam, own, SquareTo(outwards, way), outwards, line[0] + way * crossing - outwards * (own.width / 2), post.width};
    rail.from = std::max(-half, -crossing);
    rail.to = std::min(half, Distance(line[0], line[1]) - crossing);
    if (rail.to - rail.from < post.width / 4) return {};
    if (std::abs(askew) > mostBolted) throw Refused_s{"runs_askew"};
    rail.gap = gap;
    rail.rise = askew;
    rail.depth = -gap - std::min(rail.from * rail.rise, rail.to * rail.rise);
    return rail;
}

void makeRail(Workshop_c& shop, const Rail_s& rail) {
    const Section_s& section = rail.section;
    const double step = shop.Usual(5, 0.25);
    const auto rounded = [step](double size) { return Workshop_c::Nearest(size, step); };
    const double usual = shop.Usual(16, 0.625), gauge = rounded(rail.flange * 0.55);
    const bool isOnBothSides = std::min(-rail.from, rail.to) > gauge / 2 + shop.EdgeOf(usual);  // of the web of the main part
    const bool isBefore = -rail.from > rail.to;
    const double from = isOnBothSides || isBefore ? rail.from : std::max(rail.from, 0.0),
                 to = isOnBothSides || !isBefore ? rail.to : std::min(rail.to, 0.0), middle = isOnBothSides ? 0 : rounded((from + to) / 2);
    const Vector_c at = rail.face + rail.way * middle, aside = Cross(rail.way, section.up) * section.width;
    if (shop.IsEnclosed(rail.beam, at + rail.outwards * (section.width / 4), aside)) return shop.WeldAround(rail.beam, false);

    const auto wallsFrom = [&](const Vector_c& place, const Vector_c& direction, double reach) {
        std::vector<double> walls;
        for (const Vector_c& p : shop.system.PiercingPoints(rail.beam, place - direction * reach, place + direction * reach))
            walls.push_back(Dot(p - place, direction));
        std::ranges::sort(walls);
        return walls;
    };
    constexpr double touching = 1, overWall = 3;
    const std::vector<double> wall = wallsFrom(at, rail.outwards, 2 * section.width);
    const bool isNew = shop.HasNewValues(PastTubes), isAngle = isNew && IsAngle(shop, rail.beam),
               isOnToe = wall.size() < 2 || wall[0] - middle * rail.rise > touching;
    if (isOnToe && !isAngle) throw Refused_s{"touches_with_edges"};
    if (isOnToe || (isNew && shop.IsTube(shop.order.joint.Get(component::qz_joint_t::main)))) return shop.WeldAround(rail.beam, false);
    double low = -section.height / 2, high = section.height / 2;  // between its flanges
    for (const double flange : wallsFrom(at + rail.outwards * (wall[1] + overWall), section.up, section.height))
        if (flange < 0)
            low = std::max(low, flange);
        else
            high = std::min(high, flange);

    const double leastForTwo = shop.Usual(120, 5);  // rows, in the leg of an angle
    const bool isSmallLeg = isAngle && section.height < leastForTwo - 0.5;
    if (isSmallLeg) {
        const double row = std::copysign(shop.GaugeBeyondMiddle(section.height), low + high), room = std::min(high - row, row - low);
        low = row - room;
        high = row + room;
    }
    const Plate_s field{rail.beam,  at + section.up * ((low + high) / 2),    rail.outwards, rail.way, 0,
                        high - low, 2 * std::min(middle - from, to - middle)};
    BoltSpan_s span{gauge, rounded((high - low) * 0.55), isOnBothSides ? 2 : 1, 2, usual};
    if (isSmallLeg || span.width < 3 * span.size) span.columns = 1;
    const double edge = (high - low - (span.columns > 1 ? span.width : 0)) / 2;
    for (const double smaller : {shop.Usual(12, 0.5), shop.SmallestBolt()})
        if (shop.EdgeOf(span.size) > edge + 0.5) span.size = smaller;
    shop.MakeBolts(field, span, {shop.order.joint.Get(component::qz_joint_t::main), rail.beam}, shop.UsualBolts());
}

}  // namespace

std::optional<double> GapOfRail(Workshop_c& shop, int beam, double farthest) {
    const double inFlange = std::min(farthest, shop.SectionOf(beam).width / 2);  // else its axis lies in the other part
    const auto rail = railOf(shop, beam, inFlange, farthest);
    return rail ? std::optional(rail->gap) : std::nullopt;
}

bool MakeRails(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    std::vector<Rail_s> rails;
    for (int i = 0; i < std::min(joint.Get(joint.count), int(joint.MostSecondaries)); ++i)
        if (const auto rail = railOf(shop, joint.Get(joint.secondaries[i]))) rails.push_back(*rail);
    if (rails.empty()) return false;
    if (std::ssize(rails) != joint.Get(joint.count)) throw Refused_s();
    for (const Rail_s& rail : rails) makeRail(shop, rail);
    constexpr double touching = 0.5;
    if (const double depth = std::ranges::max(rails | std::views::transform(&Rail_s::depth)); depth > touching)
        shop.system.Warn("lies_too_deep", shop.ToldToClear(depth));
    return true;
}

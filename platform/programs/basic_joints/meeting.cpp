/*
 * Finds where the line of a secondary part strikes the main one, and which way the face looks
 * there, by choosing among the points at which lines pierce the solids. The axis is tried first
 * and the web beside it only after a refusal; the point and way back found then steer the probing
 * of the surface. A scoped helper uses the same search to lengthen members that stop short, and
 * undoes that when it is destroyed. A failed meeting is thrown as Refused_s, while a missing flat
 * falls back to a default.
 */
#include "meeting.h"

#include <algorithm>
#include <cstdio>
#include <numbers>
#include <utility>

#include "geometry/vector_math.h"

using namespace geometry;

// Places are measured from the end along back, which must have unit length: positive is within the
// member, negative beyond its end. The largest one in range wins, so of hits at 40, -10 and -200
// with a length of 100 it is that at 40.
std::optional<Vector_c> FirstPiercing(Workshop_c& shop, const Vector_c& end, const Vector_c& back, double length) {
    std::optional<Vector_c> first;
    for (const Vector_c& p :
         shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), end + back * length, end - back * Meeting_s::reach))
        if (const double at = Dot(p - end, back); at <= length && at >= -Meeting_s::reach && (!first || at > Dot(*first - end, back)))
            first = p;
    return first;
}

Meeting_s MeetingOf(Workshop_c& shop, int secondary, const Vector_c& besideAxis) {
    const std::vector<Vector_c> line = shop.system.CenterLine(secondary);
    if (line.size() < 2) throw Refused_s();
    std::optional<Meeting_s> nearest;
    for (const auto& [end, before] : {std::pair(line[0], line[1]), std::pair(line.back(), line[line.size() - 2])}) {
        const Vector_c back = Normalised(before - end);
        const Vector_c beside = end + besideAxis;
        // A line of two points is searched back only to its middle, so a hit in the other half is
        // left to the other end.
        const auto at = FirstPiercing(shop, beside, back, line.size() == 2 ? Distance(end, before) / 2 : Meeting_s::reach);
        // The shift is taken off again, so the point returned belongs to the axis and not to the
        // web. The gap has no sign, and on a tie the first end stays.
        if (at && (!nearest || Distance(*at, beside) < nearest->gap)) nearest = {*at - besideAxis, back, Distance(*at, beside)};
    }
    if (nearest) return *nearest;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const double near = shop.SectionOf(main).height;
    const std::vector<Vector_c> ends = shop.system.CenterLine(main);
    // Neither end found anything: a main line with a point closer to an end of the secondary than
    // its own section height tells a splice from a part that points past.
    const bool endsAtEnd =
        std::ranges::any_of(ends, [&](const Vector_c& p) { return std::min(Distance(p, line.front()), Distance(p, line.back())) < near; });
    throw Refused_s{endsAtEnd ? "part_meets_splice" : "part_points_past"};
}

Vector_c WebBesideAxis(Workshop_c& shop, int member) {
    constexpr double nearby = 1;
    const std::vector<Vector_c> line = shop.system.CenterLine(member);
    if (line.size() != 2) return {};
    const Vector_c middle = (line[0] + line[1]) / 2, side = Cross(Normalised(line[1] - line[0]), shop.SectionOf(member).up);
    const std::vector<Vector_c> walls = shop.system.PiercingPoints(member, middle, middle + side);
    // Two hits are the faces of a single wall: at 40 and 48 along side, the web lies 44 from the
    // axis. With any other number there is no single web to aim at.
    const Vector_c beside = walls.size() == 2 ? (walls[0] + walls[1]) / 2 - middle : Vector_c{};
    return Length(beside) > nearby ? beside : Vector_c{};
}

Meeting_s MeetingWithWeb(Workshop_c& shop, int member) {
    try {
        return MeetingOf(shop, member);
    } catch (const Refused_s&) {
        const Vector_c web = shop.HasNewValues(EqualAnywhere) ? WebBesideAxis(shop, member) : Vector_c{};
        // The refusal of the axis goes on with its own reason, since a zero shift would only
        // repeat the same search.
        if (Length(web) == 0) throw;
        return MeetingOf(shop, member, web);
    }
}

WholeMembers_c::WholeMembers_c(Workshop_c& shop) : shop(shop) {
    constexpr double farthest = 250;  // so near the end nobody looks at its section
    const component::qz_joint_t& joint = shop.order.joint;
    const std::vector<Vector_c> axis = shop.system.CenterLine(joint.Get(joint.main));
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        const int member = joint.Get(joint.secondaries[i]);
        const std::vector<Vector_c> line = shop.system.CenterLine(member);
        const auto isFar = [&](const Vector_c& end) {
            const Vector_c x = Normalised(axis.back() - axis.front()), off = end - axis.front();
            return Length(off - x * Dot(off, x)) > farthest;
        };
        // The sizes are tested first because isFar reads both ends of the main axis.
        if (line.size() != 2 || axis.size() != 2 || !std::ranges::all_of(line, isFar)) continue;
        try {
            const Meeting_s meeting = MeetingWithWeb(shop, member);
            // Both ends must lie on the same side of the meeting, else ending the member there
            // would cut off what passes through.
            const bool isBefore =
                std::ranges::all_of(line, [&](const Vector_c& end) { return Dot(end - meeting.at, meeting.back) > farthest; });
            if (!isBefore || AreBraces(shop)) continue;
            shop.EndAt(member, meeting.at, meeting.back);
            // The destructor deletes just what is listed here, so each EndAt needs its entry.
            fittings.push_back(shop.HandOverLast());
        } catch (const Refused_s&) {  // it doesn't point there: its connection tells that
        }
    }
}

WholeMembers_c::~WholeMembers_c() {
    for (const int id : fittings) shop.system.Delete(id);
}

namespace {

// The way along the main part's surface, from the axis of the secondary to that side: on the nearest flat, so not in the round root of a
// flange, where there is one.
std::optional<Vector_c> wayAlong(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& side, double depth) {
    constexpr double flat = 20, farthest = 30, beside = 1;
    const auto at = [&](double aside) { return FirstPiercing(shop, meeting.at + side * aside, meeting.back, depth); };
    for (double from = 0; from <= farthest; from += flat / 2)
        for (const double way : {1.0, -1.0}) {
            const auto a = from > 0 ? at(way * from) : std::optional(meeting.at), b = at(way * (from + flat / 2)),
                       c = at(way * (from + flat));
            // Three points 10 apart lie on a flat if the middle one is within 0.01 of the midpoint
            // of the others. Multiplying by way makes the result point towards side, also when it
            // was found on the opposite one.
            if (a && b && c && Distance(*b, (*a + *c) / 2) < 0.01) return (*c - *a) * way;
        }
    // No flat up to 50 away: the chord to a point 1 aside stands in for the tangent.
    const auto near = at(beside);
    return near ? std::optional(*near - meeting.at) : std::nullopt;
}

}  // namespace

Vector_c FaceNormal(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& up, double flattest) {
    if (const std::optional<Arc_s>& arc = shop.arc) {  // not that of a flat of its solid
        const Vector_c out = Normalised(arc->OutAt(meeting.at));
        if (std::abs(Dot(out, meeting.back)) > flattest) return Dot(out, meeting.back) > 0 ? out : -out;
    }
    const double depth = 25 / flattest;
    const auto a = wayAlong(shop, meeting, up, depth), b = wayAlong(shop, meeting, Cross(meeting.back, up), depth);
    // The order of the factors matters: with up square to back, this product points along back, as
    // the test below requires.
    const Vector_c normal = a && b ? Normalised(Cross(*a, *b)) : Vector_c{};
    return Dot(normal, meeting.back) > flattest ? normal : meeting.back;
}

// The normal must have unit length, and the direction must not be parallel to it, or nothing is
// left to normalise.
Vector_c SquareTo(const Vector_c& normal, const Vector_c& direction) { return Normalised(direction - normal * Dot(direction, normal)); }

std::string DegreesTo(const Vector_c& flat, const Vector_c& side, const Vector_c& axis) {
    // Either sense of the flat will do, so the turn stays within 90 degrees: 120 becomes -60.
    const Vector_c nearer = Dot(flat, side) < 0 ? -flat : flat;
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", std::atan2(Dot(Cross(side, nearer), axis), Dot(side, nearer)) * 180 / std::numbers::pi);
    return text;
}

std::optional<std::string> TurnedEdgeTo(Workshop_c& shop, const Vector_c& way) {
    constexpr double mostTurned = 0.94;  // cosine of 20 degrees
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    if (axis.size() != 2 || !shop.IsTube(main) || shop.DiameterOf(main) > 0) return {};
    const Vector_c along = Normalised(axis[1] - axis[0]), out = SquareTo(along, way), up = shop.SectionOf(main).up, side = Cross(along, up);
    const Vector_c& wall = std::abs(Dot(up, out)) > std::abs(Dot(side, out)) ? up : side;
    if (std::abs(Dot(wall, out)) > mostTurned) return {};
    constexpr double step = 15;  // what leans is turned by a little more or less for each of its sides
    // A wall 33 degrees off gives 30, and one 25 degrees off also 30; the sign follows the turn
    // about the main axis.
    return std::to_string(int(std::round(std::stod(DegreesTo(out, wall, along)) / step) * step));
}

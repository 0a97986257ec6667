// Tubes: nobody gets at nuts in them. A beam is bolted to a fin plate that is welded to the tube and lies on its web. What has no web to
// lie on, another tube above all, is cut along the wall and welded to it.

#include <algorithm>
#include <array>
#include <utility>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

constexpr double behindEnd = 300;    // there a member has its whole section
constexpr double depthOfWall = 300;  // where it is sought, from where the axis meets it

struct Web_s {
    double face = 0;              // from the axis to the side on which the plate lies
    double side = 1;              // on which side of the web that is
    double above = 0, below = 0;  // how far it is free there, from the axis
    double Middle(double thickness) const { return face + side * thickness / 2; }
};

// How far the way from `at` is free, in both directions.
std::pair<double, double> freeWay(Workshop_c& shop, int member, const Vector_c& at, const Vector_c& way, double most) {
    std::pair free{most, most};
    for (const Vector_c& p : shop.system.PiercingPoints(member, at, at + way * most)) {
        const double distance = Dot(p - at, way);
        double& side = distance > 0 ? free.first : free.second;
        side = std::min(side, std::abs(distance));
    }
    return free;
}

std::optional<Web_s> webOf(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up,
                           const Section_s& section) {
    constexpr double clearance = 2, thickest = 60;
    const double beside = shop.HasNewValues(InReachOfWrenches) ? 0.1 : 1;  // right at the web, where the round roots of the flanges begin
    const Vector_c aside = Cross(meeting.back, up), inside = meeting.at + meeting.back * behindEnd;
    std::vector<double> walls;
    for (const Vector_c& p : shop.system.PiercingPoints(member, inside, inside + aside)) walls.push_back(Dot(p - inside, aside));
    std::ranges::sort(walls);
    if (walls.size() != 2 || walls[1] - walls[0] > std::min(thickest, section.height / 4)) return {};
    Web_s web;
    constexpr double inMiddle = 0.01;
    web.side = std::abs(walls[1]) <= std::abs(walls[0]) + inMiddle ? 1 : -1;  // between the flanges of a channel
    const bool isEitherSide = std::abs(walls[0] + walls[1]) <= inMiddle && shop.HasNewValues(EqualAnywhere);
    if (isEitherSide && Dot(aside, normal) > inMiddle) web.side = -1;  // so that a skew beam and its mirror image have one plate
    web.face = web.side > 0 ? walls[1] : walls[0];
    std::tie(web.above, web.below) = freeWay(shop, member, inside + aside * (web.face + web.side * beside), up, section.height / 2);
    web.above -= clearance;
    web.below -= clearance;
    return web;
}

// How far the wall of the tube goes straight on, to that side of the axis.
double wallAlong(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& way, double most) {
    constexpr double step = 5, uneven = 0.5, depth = 50;
    double reached = 0;
    while (reached < most) {
        const double next = std::min(reached + step, most);
        const auto met = FirstPiercing(shop, meeting.at + way * next, meeting.back, depth);
        if (!met || std::abs(Dot(*met - meeting.at, normal)) > uneven) break;
        reached = next;
    }
    return reached;
}

struct FinField_s {         // along the height of the member
    double centre, height;  // of the plate, from the axis
    BoltSpan_s span;
};

// Rows keep their pitch where the wall is lower than the member: there they move, or are fewer.
bool keepPitch(Workshop_c& shop, BoltSpan_s& span, double above, double below) {
    const double edge = shop.Usual(35, 1.25), step = shop.Usual(5, 0.25);
    for (; span.fromTop->count > 1; --span.fromTop->count) {
        const std::vector<double> rows = shop.BoltRows(span);
        const double up = std::max(edge - rows.front() - below, 0.0), down = std::max(rows.back() + edge - above, 0.0),
                     moved = (std::ceil(up / step - 0.01) - std::ceil(down / step - 0.01)) * step;
        const bool isFree = rows.back() + moved + edge <= above + 0.1 && edge - rows.front() - moved <= below + 0.1;
        if (!isFree || (moved != 0 && shop.Given("first_row"))) continue;
        span.fromTop->first += moved;
        return true;
    }
    return false;
}

// Between what is free above and below the axis, on the web and on the wall
FinField_s fieldFor(Workshop_c& shop, const Section_s& section, double above, double below) {
    const double unit = shop.Usual(5, 0.25);
    BoltSpan_s span{std::round(section.height / 2 / unit) * unit, 0, 2, 1, shop.BoltSize(shop.Usual(20, 0.75))};
    shop.SetOutFromTop(span, section.height / 2, section.height);
    shop.KeepAbove(span, shop.Usual(35, 1.25) - below);
    if (span.fromTop && shop.HasNewValues(WithinWhatHolds) && !keepPitch(shop, span, above, below)) span.fromTop.reset();
    if (const std::vector<double> rows = span.fromTop ? shop.BoltRows(span) : std::vector<double>(); !rows.empty()) {
        const double edge = shop.Usual(35, 1.25), top = rows.back() + edge, bottom = rows.front() - edge, centre = (top + bottom) / 2;
        span.fromTop->first -= centre;
        const double slack = shop.HasNewValues(WithinWhatHolds) ? 0.1 : 0;
        if (top <= above + slack && -bottom <= below + slack) return {centre, top - bottom, span};
    }
    span.fromTop.reset();
    if (shop.Given("first_row") && shop.HasNewValues(ClearOfAll)) shop.system.Warn("first_row_has_no_room");

    const double wanted = 0.35 * section.height;
    const double half = std::max(wanted, std::min(shop.Usual(45, 1.75), (above + below) / 2));
    const double top = std::min(above, std::max(half, 2 * half - below)), bottom = -std::min(below, std::max(half, 2 * half - above));
    const double height = std::floor((top - bottom) / unit) * unit;

    // Two bolts at least, one above the other, of the largest usual size that has room.
    const double smallest = shop.HasNewValues(InReachOfWrenches) ? shop.SmallestBolt() : shop.Usual(12, 0.5);
    for (const double size : shop.BoltSizes({shop.Usual(20, 0.75), shop.Usual(16, 0.625), shop.Usual(12, 0.5), smallest})) {
        span.size = size;
        span.height = std::floor((height - 2 * shop.EdgeOf(size)) / unit) * unit;
        if (span.height >= 3 * size && section.height > 9 * size) break;
    }
    if (span.height < 2.4 * span.size) throw Refused_s{"too_little_wall"};
    span.rows = std::max(2, int(span.height / (4 * span.size)) + 1);
    return {(top + bottom) / 2, height, span};
}

// Past the outermost edge of the main part that the member would run into, along the member.
double beyondSection(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& up, const Section_s& section) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Section_s carrier = shop.SectionOf(main);
    const Vector_c along = Normalised(axis.back() - axis.front()), side = Cross(along, carrier.up), aside = Cross(meeting.back, up);
    const std::array corners{
        up * (section.height / 2) + aside * (section.width / 2), up * (section.height / 2) - aside * (section.width / 2),
        -up * (section.height / 2) + aside * (section.width / 2), -up * (section.height / 2) - aside * (section.width / 2)};
    double nearest = Meeting_s::reach;  // each pair of opposite faces ends the way on its own: the member is clear beyond any of them
    for (const auto& [out, size] : {std::pair(carrier.up, carrier.height), std::pair(side, carrier.width)}) {
        const double forward = Dot(meeting.back, out);
        if (std::abs(forward) < 0.1) continue;
        double farthest = 0;
        for (const Vector_c& corner : corners) {
            const double at = Dot(meeting.at + corner - axis.front(), out) * (forward > 0 ? 1 : -1);
            farthest = std::max(farthest, (size / 2 - at) / std::abs(forward));
        }
        nearest = std::min(nearest, farthest);
    }
    return nearest;
}

// On the web of a column, whose flanges stand before the bolts on both sides? No wrench gets in, nor does the beam past its plate.
bool isBetweenFlanges(Workshop_c& shop, const Vector_c& bolts, const Vector_c& aside) {
    return shop.IsEnclosed(shop.order.joint.Get(component::qz_joint_t::main), bolts, aside * Meeting_s::reach);
}

// The main part, where it is round. Its solid has flat faces, which lie up to a millimetre behind its surface.
struct Round_s {
    Vector_c start, along;
    double radius = 0;

    std::optional<double> Before(const Vector_c& p, const Vector_c& way) const {  // how far it is to the surface that looks that way
        const auto across = [&](const Vector_c& v) { return v - along * Dot(v, along); };
        const Vector_c off = across(p - start), step = across(way);
        const double square = Dot(step, step), middle = -Dot(off, step) / square,
                     half = (radius * radius - Dot(off, off)) / square + middle * middle;
        return half < 0 ? std::nullopt : std::optional(middle + std::sqrt(half));
    }
    double NearestTo(const Vector_c& p, const Vector_c& way, const Vector_c& aside) const {  // how far aside it stands out farthest
        const Vector_c out = Normalised(Cross(way, along));
        return Dot(start - p, out) / Dot(aside, out);
    }
};

void makeFinPlate(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up,
                  const Section_s& section, const Web_s& web) {
    const double thickness = shop.AsOrdered({.thickness = shop.Usual(10, 0.375), .width = 1, .height = 1}).thickness;
    const Vector_c aside = Cross(meeting.back, up), middle = aside * web.Middle(thickness);
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    Round_s round;
    if (shop.HasNewValues(EqualAnywhere)) round.radius = shop.DiameterOf(main) / 2;
    if (round.radius > 0) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(main);
        round.start = axis.front();
        round.along = Normalised(axis.back() - axis.front());
    }
    const auto toWall = [&](double high, std::initializer_list<double> out) {  // from the axis' end, along the member, clear of the wall
        double clear = -depthOfWall;
        for (const double beside : out)
            if (round.radius > 0)
                clear = std::max(clear, round.Before(meeting.at + up * high + aside * beside, meeting.back).value_or(clear));
            else if (const auto met = FirstPiercing(shop, meeting.at + up * high + aside * beside, meeting.back, depthOfWall))
                clear = std::max(clear, Dot(*met - meeting.at, meeting.back));
        return clear;
    };

    const double unit = shop.Usual(5, 0.25);
    const auto behindWeb =
        shop.HasNewValues(EqualAnywhere) ? FirstPiercing(shop, meeting.at + middle, meeting.back, depthOfWall) : std::nullopt;
    const Meeting_s there{behindWeb.value_or(meeting.at), meeting.back};
    const FinField_s field = fieldFor(shop, section, std::min(web.above, wallAlong(shop, there, normal, up, web.above)),
                                      std::min(web.below, wallAlong(shop, there, normal, -up, web.below)));
    const auto& [centre, height, span] = field;

    const double gap = shop.Usual(10, 0.375), edge = std::ceil(2 * span.size / unit) * unit;
    const auto ofMember = [&](double high) { return toWall(high, {-section.width / 2, 0, section.width / 2}); };
    constexpr double most = 1.5;  // between plate and wall, for the weld
    const bool isNew = shop.HasNewValues(ClearOfAll);
    const auto ofPlate = [&](double high) {
        if (round.radius > 0) {
            const double far = web.face + web.side * thickness,
                         nearest = std::clamp(round.NearestTo(meeting.at + up * high, meeting.back, aside), std::min(web.face, far),
                                              std::max(web.face, far));
            return toWall(high, {web.face, nearest, far});
        }
        const double ofFaces = toWall(high, {web.face, web.face + web.side * thickness});
        return isNew ? std::max(ofFaces, toWall(high, {web.Middle(thickness)})) : ofFaces;  // a round wall bulges between them
    };
    const double faces[] = {toWall(centre, {web.face}), toWall(centre, {web.face + web.side * thickness})};
    if (isNew && std::min(faces[0], faces[1]) <= -depthOfWall) throw Refused_s{"too_little_wall"};
    const Vector_c between = aside * (web.side * thickness) + meeting.back * (faces[1] - faces[0]);
    const bool isRound = round.radius > 0,
               isFlat = (isRound || std::abs(Dot(between, normal)) < 0.5) && std::abs(faces[0] - faces[1]) > most;
    const double slant = isNew && isFlat ? std::abs(faces[0] - faces[1]) : 0;  // its end is bevelled
    const double lapped = 2 * edge + (isNew ? shop.WidthOfColumns(span) : 0);
    const double low = centre - height / 2, high = centre + height / 2;
    double end =  // a steep stringer may reach below the wall
        std::max({ofMember(section.height / 2), ofMember(high), ofMember(low), ofMember(-section.height / 2)}) + gap;
    if (shop.HasNewValues(InReachOfWrenches) && isBetweenFlanges(shop, meeting.at + middle + meeting.back * (end + edge), aside))
        end = std::max(end, beyondSection(shop, meeting, up, section) + gap);
    shop.EndAt(member, meeting.at + meeting.back * end, meeting.back);
    if (shop.HasNewValues(ClearOfAll) && shop.system.Clash(member, main)) {  // an edge of it runs into a flange or the corner of a tube
        shop.TakeBackLast();
        end = std::max(end, beyondSection(shop, meeting, up, section) + gap);
        shop.EndAt(member, meeting.at + meeting.back * end, meeting.back);
    }
    const int plate = shop.MakeGusset(
        {meeting.at + middle,
         up,
         meeting.back,
         {{low, ofPlate(low) - slant, 0}, {high, ofPlate(high) - slant, 0}, {high, end + lapped, 0}, {low, end + lapped, 0}},
         thickness},
        "FIN PLATE");
    if (slant > 0) {
        const double bulge = isRound ? std::pow(Length(between), 3) / thickness / 8 / round.radius : 0;
        shop.CutAt(plate, meeting.at + up * centre + aside * web.face + meeting.back * (faces[0] + bulge),
                   isRound ? SquareTo(Normalised(between), meeting.back) : normal);
    }
    const Plate_s lap{
        member, meeting.at + aside * web.face + up * centre + meeting.back * (end + lapped / 2), aside * -web.side, up, 0, lapped, height};
    shop.MakeBolts(lap, span, {plate, member}, shop.UsualBolts());
}

// Away from the ends of both, which meet at a node
bool doCross(Workshop_c& shop, int one, int other) {
    const std::vector<Vector_c> a = shop.system.CenterLine(one), b = shop.system.CenterLine(other);
    const Section_s section = shop.SectionOf(one), passed = shop.SectionOf(other);
    const Vector_c x = Normalised(a.back() - a.front()), u = Normalised(b.back() - b.front()), between = b.front() - a.front();
    const double parallel = Dot(x, u), square = 1 - parallel * parallel;
    if (square < 0.01) return false;
    const double node = 2 * (std::max(section.height, section.width) + std::max(passed.height, passed.width)),
                 alongOne = (Dot(between, x) - Dot(between, u) * parallel) / square, alongOther = alongOne * parallel - Dot(between, u);
    const auto isInside = [node](double along, double length) { return along > node && along < length - node; };
    return isInside(alongOne, Distance(a.front(), a.back())) && isInside(alongOther, Distance(b.front(), b.back()));
}

// The members of a truss are drawn to its nodes, where there is no room for all: a post stays whole, and diagonals are cut along it. Of
// two that are equally steep the later one gives way.
void cutAlongOthers(Workshop_c& shop, int member, const Meeting_s& meeting, double size) {
    constexpr double equal = 0.01;
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main);
    const std::vector<Vector_c> chord = shop.system.CenterLine(main);
    const Vector_c along = Normalised(chord.back() - chord.front());
    for (const int other : shop.system.JoinedParts(main, joint.Get(joint.id))) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(other);
        if (other == member || axis.size() != 2 || !(shop.system.Value(other, "HEIGHT") > 0)) continue;
        const Vector_c x = Normalised(axis[1] - axis[0]), away = meeting.back - x * Dot(meeting.back, x);
        const double steeper = std::abs(Dot(meeting.back, along)) - std::abs(Dot(x, along));
        const bool givesWay = steeper > equal || (steeper > -equal && other < member);
        const Section_s section = shop.SectionOf(other);
        const Vector_c middle = (axis[0] + axis[1]) / 2, side = Cross(x, section.up);
        const Vector_c off = meeting.at - axis[0];
        const bool isHere = Length(off - x * Dot(off, x)) < section.height + section.width + size;  // not at the member's other end
        if (!givesWay || !isHere || Length(away) < 0.1 || !shop.IsEnclosed(other, middle, side * section.width)) continue;
        if (!shop.system.Clash(member, other)) continue;
        if (shop.HasNewValues(EqualAnywhere) && doCross(shop, member, other)) shop.system.Warn("members_cross");
        const Vector_c out = Normalised(away);
        const double half = (std::abs(Dot(section.up, out)) * section.height + std::abs(Dot(side, out)) * section.width) / 2;
        if (const double diameter = shop.DiameterOf(other); diameter > 0)
            shop.CutByRound(member, other, diameter);
        else
            shop.CutAt(member, axis[0] + out * half, out);
    }
}

// A chord that ends in its last node is made as long as what stands there is wide.
void reachOver(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& way, double needed) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    if (wallAlong(shop, meeting, normal, way, needed) >= needed) return;
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    for (const auto& [end, other] : {std::pair(axis.front(), axis.back()), {axis.back(), axis.front()}}) {
        const Vector_c outwards = Normalised(end - other);
        const double beyond = Dot(end - meeting.at, outwards);
        if (Dot(outwards, way) > 0.5 && beyond > -needed && beyond < needed)
            return shop.EndAt(main, meeting.at + outwards * (needed / Dot(outwards, way)), -outwards);
    }
}

bool liesFlat(Workshop_c& shop, const Vector_c& way) {  // as the bracing of a floor or a roof does, between two main parts
    constexpr double flattest = 0.87;                   // cosine of the slope
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    const Vector_c normal = Cross(Normalised(axis.back() - axis.front()), way);
    return std::abs(Dot(normal, shop.Upwards())) > flattest * Length(normal);
}

bool isTube(Workshop_c& shop, int part) {
    const std::vector<Vector_c> axis = shop.system.CenterLine(part);
    const Section_s section = shop.SectionOf(part);
    const Vector_c side = Cross(Normalised(axis.back() - axis.front()), section.up) * section.width;
    return shop.IsEnclosed(part, (axis.front() + axis.back()) / 2 + side / 4, side);
}

// Between two rafters. Welded in the workshop it would make one piece of the whole frame.
bool isTie(Workshop_c& shop, const Vector_c& way) {
    constexpr double level = 0.1;
    return std::abs(Dot(way, shop.Upwards())) < level && !isTube(shop, shop.order.joint.Get(component::qz_joint_t::main));
}

void weldOn(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up, const Section_s& section) {
    constexpr double needed = 0.35;  // of the section, on each side of its axis
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const Vector_c aside = Cross(meeting.back, up);
    const std::array ways{std::pair(up, section.height), std::pair(-up, section.height), std::pair(aside, section.width),
                          std::pair(-aside, section.width)};
    const bool isOfTruss = shop.Ordered("__truss") > 0;
    const double diameter = isOfTruss ? shop.DiameterOf(main) : 0;
    if (diameter > 0 && std::max(section.height, section.width) <= diameter + 0.1) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(main);
        const Vector_c x = Normalised(axis.back() - axis.front()), off = meeting.at - axis.front(), across = off - x * Dot(off, x);
        const double flat = 0.98 * diameter / 2, own = std::max(section.height, section.width) / 2;
        const Vector_c out = Normalised(across), deepest = axis.front() + out * std::sqrt(std::max(flat * flat - own * own, 0.0));
        shop.EndAt(member, deepest, out);  // there the saddle begins, and the length of the tube
        shop.CutByRound(member, main, diameter);
    } else {
        for (const auto& [way, size] : ways) {
            if (isOfTruss) reachOver(shop, meeting, normal, way, size / 2);
            if (wallAlong(shop, meeting, normal, way, needed * size) < needed * size) throw Refused_s{"too_little_wall"};
        }
        shop.EndAt(member, meeting.at, normal);
    }
    if (isOfTruss) cutAlongOthers(shop, member, meeting, section.height + section.width);
    const bool leans = Dot(meeting.back, normal) < 0.98, isBracing = shop.HasNewValues(BracingOnSite) && liesFlat(shop, meeting.back),
               comesLoose = isBracing || (shop.HasNewValues(RoofsByTheTrade) && isTie(shop, meeting.back));
    shop.WeldAround(member, isOfTruss || (leans && !comesLoose));  // a diagonal comes with its chord from the workshop
}

// The web of a channel may stand on a narrow flange beside which its axis passes.
Vector_c webBesideAxis(Workshop_c& shop, int member) {
    constexpr double nearby = 1;
    const std::vector<Vector_c> line = shop.system.CenterLine(member);
    if (line.size() != 2) return {};
    const Vector_c middle = (line[0] + line[1]) / 2, side = Cross(Normalised(line[1] - line[0]), shop.SectionOf(member).up);
    const std::vector<Vector_c> walls = shop.system.PiercingPoints(member, middle, middle + side);
    const Vector_c beside = walls.size() == 2 ? (walls[0] + walls[1]) / 2 - middle : Vector_c{};
    return Length(beside) > nearby ? beside : Vector_c{};
}

Meeting_s meetingWith(Workshop_c& shop, int member) {
    try {
        return MeetingOf(shop, member);
    } catch (const Refused_s&) {
        const Vector_c web = shop.HasNewValues(EqualAnywhere) ? webBesideAxis(shop, member) : Vector_c{};
        if (Length(web) == 0) throw;
        return MeetingOf(shop, member, web);
    }
}

void joinToTube(Workshop_c& shop, int member) {
    const Meeting_s meeting = meetingWith(shop, member);
    const Section_s section = shop.SectionAt(member, meeting.at, meeting.back);
    const Vector_c up = SquareTo(meeting.back, section.up), normal = FaceNormal(shop, meeting, up);
    const bool isRound = shop.HasNewValues(EqualAnywhere) && shop.DiameterOf(shop.order.joint.Get(component::qz_joint_t::main)) > 0;
    if (const auto web = webOf(shop, member, meeting, isRound ? meeting.back : normal, up, section))
        makeFinPlate(shop, member, meeting, normal, up, section, *web);
    else
        weldOn(shop, member, meeting, normal, up, section);
}

}  // namespace

void MakeTubeJoints(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    if (MakeSeats(shop) || (shop.HasNewValues(InReachOfWrenches) && MakeRails(shop))) return;
    if (shop.HasNewValues(AsShopsSetOut) && !shop.Ordered("__truss") && AreBraces(shop)) return MakeBraceGussets(shop);
    try {
        for (int i = 0; i < count; ++i) joinToTube(shop, joint.Get(joint.secondaries[i]));
    } catch (const Refused_s&) {
        ExplainByHeight(shop);
        throw;
    }
}

// Tubes: nobody gets at nuts in them. A beam is bolted to a fin plate that is welded to the tube and lies on its web. What has no web to
// lie on, another tube above all, is cut along the wall and welded to it.

#include <algorithm>
#include <array>
#include <span>
#include <sstream>
#include <utility>

#include "floors.h"
#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

constexpr double behindEnd = 300;     // there a member has its whole section
constexpr double flattestWeld = 0.2;  // sine of the angle between a member and the wall
constexpr double depthOfWall = 300;   // where it is sought, from where the axis meets it

struct Web_s {
    double face = 0;              // from the axis to the side on which the plate lies
    double side = 1;              // on which side of the web that is
    double above = 0, below = 0;  // how far it is free there, from the axis
    bool isInMiddle = false;      // the plate may lie on either side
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
    web.isInMiddle = std::abs(walls[0] + walls[1]) <= inMiddle && shop.HasNewValues(EqualAnywhere);
    if (web.isInMiddle && Dot(aside, normal) > inMiddle) web.side = -1;  // so that a skew beam and its mirror image have one plate
    web.face = web.side > 0 ? walls[1] : walls[0];
    std::tie(web.above, web.below) = freeWay(shop, member, inside + aside * (web.face + web.side * beside), up, section.height / 2);
    web.above -= clearance;
    web.below -= clearance;
    return web;
}

// How far the wall of the tube goes straight on, to that side of the axis. That of a rolled beam has flats, which turn from one to the
// next.
double wallAlong(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& way, double most, double depth = 50) {
    constexpr double step = 5, uneven = 0.5;
    const double betweenFlats = shop.arc ? 0.05 : 0;  // a slope
    double reached = 0;
    while (reached < most) {
        const double next = std::min(reached + step, most);
        const auto met = FirstPiercing(shop, meeting.at + way * next, meeting.back, depth);
        if (!met || std::abs(Dot(*met - meeting.at, normal)) > uneven + betweenFlats * next) break;
        reached = next;
    }
    return reached;
}

// A beam may meet the very corner of a flange: there its plate stands on one side of the web on the flange, and on the other one beside it.
void keepOnWall(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& aside, double thickness, Web_s& web) {
    constexpr double uneven = 0.05, depth = 50;
    constexpr int lines = 5, most = lines - 2, least = 1;  // through the plate; how often three of them end in one line
    const auto heldOn = [&](double side) {
        std::array<std::optional<Vector_c>, lines> met;
        for (int i = 0; i < lines; ++i) {
            const double out = std::abs(web.face) + thickness * i / (lines - 1);
            met[size_t(i)] = FirstPiercing(shop, meeting.at + aside * (side * out), meeting.back, depth);
        }
        double before = -Meeting_s::reach;  // what stands out farthest: there the plate ends
        for (const auto& p : met)
            if (p) before = std::max(before, Dot(*p - meeting.at, meeting.back));
        const auto isThere = [&](const std::optional<Vector_c>& p) {
            return p && Dot(*p - meeting.at, meeting.back) > before - 2 * thickness;
        };
        int held = 0;
        for (size_t i = 2; i < met.size(); ++i)
            held += isThere(met[i - 2]) && isThere(met[i - 1]) && isThere(met[i]) &&
                    Distance(*met[i - 1], (*met[i - 2] + *met[i]) / 2) < uneven;
        return held;
    };
    if (!web.isInMiddle || !shop.HasNewValues(PastTubes)) return;
    const int held = heldOn(web.side);
    if (held < most && heldOn(-web.side) == most) {
        web.side = -web.side;
        web.face = -web.face;
    } else if (held < least) {
        throw Refused_s{"meets_corner"};
    }
}

// The web of a beam that is drawn to the very end of a tube may have its plate beyond that on one side.
void keepBeforeEnd(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& aside, double thickness, Web_s& web) {
    const auto isOnWall = [&](double side) {
        const double face = std::abs(web.face);
        return FirstPiercing(shop, meeting.at + aside * (side * face), meeting.back, depthOfWall) &&
               FirstPiercing(shop, meeting.at + aside * (side * (face + thickness)), meeting.back, depthOfWall);
    };
    if (!web.isInMiddle || !shop.HasNewValues(ForksOfTube) || isOnWall(web.side) || !isOnWall(-web.side)) return;
    web.side = -web.side;
    web.face = -web.face;
}

struct FinField_s {         // along the height of the member
    double centre, height;  // of the plate, from the axis
    BoltSpan_s span;
};

// Rows keep their pitch where the wall is lower than the member: there they move, or are fewer.
bool keepPitch(Workshop_c& shop, BoltSpan_s& span, double above, double below) {
    const double edge = shop.EdgeOfTab(span.size), step = shop.Usual(5, 0.25);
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
    BoltSpan_s span{shop.Nearest(section.height / 2, unit), 0, 2, 1, shop.BoltSize(shop.Usual(20, 0.75))};
    shop.SetOutFromTop(span, section.height / 2, section.height);
    shop.KeepAbove(span, shop.EdgeOfTab(span.size) - below);
    if (span.fromTop && shop.HasNewValues(WithinWhatHolds) && !keepPitch(shop, span, above, below)) span.fromTop.reset();
    if (const std::vector<double> rows = span.fromTop ? shop.BoltRows(span) : std::vector<double>(); !rows.empty()) {
        const double edge = shop.EdgeOfTab(span.size), top = rows.back() + edge, bottom = rows.front() - edge, centre = (top + bottom) / 2;
        span.fromTop->first -= centre;
        const double slack = shop.HasNewValues(WithinWhatHolds) ? 0.1 : 0;
        if (top <= above + slack && -bottom <= below + slack) return {centre, top - bottom, span};
    }
    span.fromTop.reset();
    if (shop.Given("first_row") && shop.HasNewValues(ClearOfAll)) shop.system.Warn("first_row_has_no_room");

    const double wanted = 0.35 * section.height;
    const double half = std::max(wanted, std::min(shop.Usual(45, 1.75), (above + below) / 2));
    const double top = std::min(above, std::max(half, 2 * half - below)), bottom = -std::min(below, std::max(half, 2 * half - above));
    const double height = shop.AtMost(top - bottom, unit);

    // Two bolts at least, one above the other, of the largest usual size that has room.
    const double smallest = shop.HasNewValues(InReachOfWrenches) ? shop.SmallestBolt() : shop.Usual(12, 0.5);
    for (const double size : shop.BoltSizes({shop.Usual(20, 0.75), shop.Usual(16, 0.625), shop.Usual(12, 0.5), smallest})) {
        span.size = size;
        span.height = shop.AtMost(height - 2 * shop.EdgeOf(size), unit);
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
        const double turn = Dot(aside, out);
        return std::abs(turn) < 1e-6 ? 0 : Dot(start - p, out) / turn;
    }
    // How high the surface lies that a member meets, from the axis; 0 for the way along that.
    double Across(const Vector_c& way, const Vector_c& member) const { return Dot(way, Cross(along, SquareTo(along, member))); }
};

void makeFinPlate(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up,
                  const Section_s& section, Web_s web) {
    const double thickness = shop.AsOrdered({.thickness = shop.Usual(10, 0.375), .width = 1, .height = 1}).thickness;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const Vector_c aside = Cross(meeting.back, up);
    shop.IsTube(main) ? keepBeforeEnd(shop, meeting, aside, thickness, web) : keepOnWall(shop, meeting, aside, thickness, web);
    const Vector_c middle = aside * web.Middle(thickness);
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
    const bool isCurved = round.radius > 0 && std::abs(round.Across(up, meeting.back)) > 0.01;  // a girder, not a column
    const auto wallTo = [&](const Vector_c& way, double most) {
        if (!isCurved) return wallAlong(shop, there, normal, way, most);
        constexpr double mostOfRadius = 0.7;  // above and below that the surface turns away
        const double rise = round.Across(way, meeting.back), from = round.Across(meeting.at - round.start, meeting.back);
        return std::clamp((std::copysign(mostOfRadius * round.radius, rise) - from) / rise, 0.0, most);
    };
    const FinField_s field =
        fieldFor(shop, section, std::min(web.above, wallTo(up, web.above)), std::min(web.below, wallTo(-up, web.below)));
    const auto& [centre, height, span] = field;

    const double gap = shop.Usual(10, 0.375), toEdge = std::ceil(2 * span.size / unit) * unit;
    const auto ofMember = [&](double high) {
        constexpr double inside = 5, step = 20;  // the column may end a little below the member's top: then the far wall would be met
        const auto at = [&](double place) { return toWall(place, {-section.width / 2, 0, section.width / 2}); };
        const double there = at(high), inwards = std::copysign(inside, -high);
        if (!shop.HasNewValues(OnLeaningLegs)) return there;
        const double behind = at(high + inwards), lean = behind - at(high + 2 * inwards);  // more is the step from a thin flange to its web
        const double expected = behind + (std::abs(lean) < inside || !shop.HasNewValues(WhereTheyStand) ? lean : 0);
        return there < expected - step ? expected : there;
    };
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
    const double lapped = 2 * toEdge + (isNew ? shop.WidthOfColumns(span) : 0);
    const double low = centre - height / 2, high = centre + height / 2;
    double end =  // a steep stringer may reach below the wall
        std::max({ofMember(section.height / 2), ofMember(high), ofMember(low), ofMember(-section.height / 2)}) + gap;
    const double rise = isCurved ? 0.6 : 0;  // of the surface over each piece of the edge, which keeps before it by as much
    std::vector<Vector_c> edge{{low, ofPlate(low) - slant + rise, 0}};
    if (isCurved) {
        const double axis = -round.Across(meeting.at - round.start, meeting.back) / round.Across(up, meeting.back);
        end = std::max(end, ofMember(std::clamp(axis, -section.height / 2, section.height / 2)) + gap);
        const int pieces = int(std::ceil(height / std::sqrt(8 * round.radius * rise)));
        for (int i = 1; i < pieces; ++i) {
            const double at = low + height * i / pieces;
            edge.push_back({at, ofPlate(at) - slant + rise, 0});
        }
    }
    edge.push_back({high, ofPlate(high) - slant + rise, 0});
    if (shop.HasNewValues(InReachOfWrenches) && isBetweenFlanges(shop, meeting.at + middle + meeting.back * (end + toEdge), aside))
        end = std::max(end, beyondSection(shop, meeting, up, section) + gap);
    shop.EndAt(member, meeting.at + meeting.back * end, meeting.back);
    if (shop.HasNewValues(ClearOfAll) && shop.system.Clash(member, main)) {  // an edge of it runs into a flange or the corner of a tube
        shop.TakeBackLast();
        end = std::max(end, beyondSection(shop, meeting, up, section) + gap);
        shop.EndAt(member, meeting.at + meeting.back * end, meeting.back);
    }
    edge.push_back({high, end + lapped, 0});
    edge.push_back({low, end + lapped, 0});
    const int plate = shop.MakeGusset({meeting.at + middle, up, meeting.back, edge, thickness}, "FIN PLATE");
    if (slant > 0 && isCurved) {
        shop.CutByRound(plate, main, 2 * round.radius);
    } else if (slant > 0) {
        const double bulge = isRound ? std::pow(Length(between), 3) / thickness / 8 / round.radius : 0;
        shop.CutAt(plate, meeting.at + up * centre + aside * web.face + meeting.back * (faces[0] + bulge),
                   isRound ? SquareTo(Normalised(between), meeting.back) : normal);
    }
    const Plate_s lap{
        member, meeting.at + aside * web.face + up * centre + meeting.back * (end + lapped / 2), aside * -web.side, up, 0, lapped, height};
    shop.MakeBolts(lap, span, {plate, member}, shop.UsualBolts());
}

// How far a part reaches to that side of its axis
double halfTowards(Workshop_c& shop, int part, const Section_s& section, const Vector_c& along, const Vector_c& way) {
    if (const double diameter = shop.DiameterOf(part); diameter > 0) return diameter / 2;
    return (std::abs(Dot(section.up, way)) * section.height + std::abs(Dot(Cross(along, section.up), way)) * section.width) / 2;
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

constexpr double LastPost = 1, GoesOn = 2;  // a rail ends over the middle of a post

bool endTogether(const std::vector<Vector_c>& one, const std::vector<Vector_c>& other) {
    constexpr double near = 20;
    return std::min({Distance(one.front(), other.front()), Distance(one.front(), other.back()), Distance(one.back(), other.front()),
                     Distance(one.back(), other.back())}) < near;
}

// Of two rails that bend over a post each holds it on its own side of their mitre. None: they meet otherwise
std::optional<Mitre_s> mitreBetween(Workshop_c& shop, int rail, int next) {
    constexpr double straight = 0.02, within = 0.25;  // of the tube
    const std::vector<Vector_c> line = shop.system.CenterLine(rail), other = shop.system.CenterLine(next);
    if (!shop.HasNewValues(AsFarAsTheirMitre) || line.size() != 2 || other.size() != 2 || !endTogether(line, other)) return {};
    const auto nearer = [](const std::vector<Vector_c>& one, const std::vector<Vector_c>& to) {
        const auto away = [&to](const Vector_c& end) { return std::min(Distance(end, to[0]), Distance(end, to[1])); };
        return away(one[0]) < away(one[1]) ? 0u : 1u;
    };
    const size_t end = nearer(line, other), its = nearer(other, line);
    const Vector_c x = Normalised(line[1 - end] - line[end]), u = Normalised(other[1 - its] - other[its]), off = other[its] - line[end];
    const double parallel = Dot(x, u), square = 1 - parallel * parallel;
    if (square < straight * straight) return {};
    const Vector_c corner = line[end] + x * ((Dot(off, x) - Dot(off, u) * parallel) / square), inwards = Normalised(x - u);
    const Section_s section = shop.SectionOf(rail);
    const Vector_c beyond = corner - x * (within * section.height), across = Normalised(Cross(x, u)) * section.height;
    if (!shop.system.PiercingPoints(rail, beyond - across, beyond + across).empty()) return {};  // it goes on past the other one
    return Mitre_s{corner, inwards};
}

int railBeyondBend(Workshop_c& shop, int post) {  // 0: the one over the post doesn't bend there
    const component::qz_joint_t& joint = shop.order.joint;
    if (shop.Ordered("__over_post") != GoesOn) return 0;
    for (const int other : shop.system.JoinedParts(joint.Get(joint.main), joint.Get(joint.id), post, true))
        if (other != post && mitreBetween(shop, joint.Get(joint.main), other)) return other;
    return 0;
}

std::optional<Mitre_s> mitreOverPost(Workshop_c& shop, int post) {
    const int next = railBeyondBend(shop, post);
    return next ? mitreBetween(shop, shop.order.joint.Get(component::qz_joint_t::main), next) : std::nullopt;
}

// The members of a truss are drawn to its nodes, where there is no room for all: a post stays whole, and diagonals are cut along it. Of
// two that are equally steep the later one gives way, as it does on a column that is narrower than both.
// Answers the one at which it ends before it gets to the main part; 0: it reaches that.
int cutAlongOthers(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, double size, bool isOfTruss) {
    constexpr double equal = 0.01, leaning = 0.3, leastCut = 1;  // what is less would only take its angle from the saw
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main);
    const auto depthIn = [&, own = shop.SectionAt(member, meeting.at, meeting.back)](const Vector_c& wall, const Vector_c& out) {
        double deepest = 0;
        for (const Vector_c& corner : own.CornersOn(normal, meeting.back))
            deepest = std::max(deepest, Dot(wall - meeting.at - corner, out));
        return deepest;
    };
    const std::vector<Vector_c> chord = shop.system.CenterLine(main);
    const Vector_c along = Normalised(chord.back() - chord.front()), overWall = meeting.at + normal;
    const auto isCutOff = [&] {
        return isOfTruss && shop.HasNewValues(OnChequerPlates) && shop.DiameterOf(main) == 0 &&
               shop.system.PiercingPoints(member, overWall, overWall + along).empty();
    };
    const bool isUnderCorner = shop.Ordered("__over_post") == GoesOn && shop.HasNewValues(BesideHandwork);
    const double beyond = isUnderCorner ? size : 0;  // rails that were drawn too short reach their mitre all the same
    int endsAt = 0;
    for (const int other : shop.system.JoinedParts(main, joint.Get(joint.id), member, shop.HasNewValues(BesideHandwork))) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(other);
        if (other == member || axis.size() != 2) continue;
        const Vector_c x = Normalised(axis[1] - axis[0]), away = meeting.back - x * Dot(meeting.back, x);
        const double steeper = std::abs(Dot(meeting.back, along)) - std::abs(Dot(x, along));
        const bool isOverIt = isUnderCorner && endTogether(chord, axis);                  // the next rail, where that bends
        const bool isBrace = shop.HasNewValues(BeamsBeforeBraces) && steeper < -leaning;  // which is cut along this one in its turn
        const bool givesWay = isOverIt || (isOfTruss ? steeper > equal || (steeper > -equal && other < member) : !isBrace);
        if (!givesWay || Length(away) < 0.1 || !(shop.system.Value(other, "HEIGHT") > 0)) continue;  // of hundreds of balusters all others
        const Section_s section = shop.SectionOf(other);
        const Vector_c middle = (axis[0] + axis[1]) / 2, side = Cross(x, section.up);
        const Vector_c off = meeting.at - axis[0];
        const bool isHere = Length(off - x * Dot(off, x)) < section.height + section.width + size;  // not at the member's other end
        if (!isHere) continue;
        const bool isWeb =
            shop.IsEnclosed(other, middle, side * section.width) || (isOfTruss && shop.HasNewValues(AngleWebs) && IsAngle(shop, other));
        if (!isWeb || !shop.system.Clash(member, other)) continue;
        if (shop.HasNewValues(EqualAnywhere) && doCross(shop, member, other)) shop.system.Warn("members_cross");
        const Vector_c out = Normalised(away);
        const double half = (std::abs(Dot(section.up, out)) * section.height + std::abs(Dot(side, out)) * section.width) / 2;
        if (const double diameter = shop.DiameterOf(other); diameter > 0)
            shop.CutByRound(member, other, diameter, beyond, isOverIt ? mitreBetween(shop, other, main) : std::nullopt);
        else if (const Vector_c wall = axis[0] + out * half;
                 !shop.HasNewValues(WholeNodes) || shop.DiameterOf(main) > 0 || depthIn(wall, out) >= leastCut) {
            shop.CutAt(member, wall, out);
            const Vector_c through = side * section.width;
            const bool isPlate = !IsAngle(shop, other) && shop.system.PiercingPoints(other, middle - through, middle + through).size() == 2;
            if (!endsAt && isPlate && isCutOff()) {  // of a splice, which is no place to end at: they stand in each other, and are named
                shop.TakeBackLast();
                continue;
            }
        }
        if (!endsAt && isCutOff()) endsAt = other;
    }
    return endsAt;
}

// A chord that ends in its last node is made as long as what stands there is wide.
void reachOver(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& way, double needed, double depth) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    if (wallAlong(shop, meeting, normal, way, needed, depth) >= needed) return;
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    for (const auto& [end, other] : {std::pair(axis.front(), axis.back()), {axis.back(), axis.front()}}) {
        const Vector_c outwards = Normalised(end - other);
        const bool isNew = shop.HasNewValues(WholeNodes);
        const double beyond = Dot(end - meeting.at, outwards), lean = Dot(outwards, way), whole = needed / lean;
        if (lean > (isNew ? 0.3 : 0.5) && beyond > -needed && beyond < (isNew ? whole : needed))
            return shop.EndAt(main, meeting.at + outwards * whole, -outwards);
    }
}

// Of a level or sloping frame: both tubes were drawn to the same place, where the larger goes on over the smaller.
bool isCornerOfFrame(Workshop_c& shop, int member) {
    constexpr double steepest = 0.82, ofBrace = 0.4;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const bool isNew = shop.HasNewValues(OnChequerPlates);
    const double farthest = isNew ? shop.SectionOf(main).width / 2 : 10;  // the end post may have been there before
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(member);
    if (axis.size() != 2 || line.size() != 2) return false;
    const Vector_c x = Normalised(axis[1] - axis[0]), way = Normalised(line[1] - line[0]);
    const bool isPortable = shop.Ordered("__portable") > 0;
    if (!isPortable && !(isNew && shop.IsTube(member) && std::abs(Dot(x, way)) < ofBrace)) return false;
    const auto isSteep = [&](const Vector_c& one) { return std::abs(Dot(one, shop.Upwards())) > steepest; };
    const auto isNear = [&](const Vector_c& end) { return std::min(Distance(end, line[0]), Distance(end, line[1])) < farthest; };
    const bool isStile = isNew && isPortable;  // of a gate
    return (isStile || !isSteep(x)) && !isSteep(way) && (isNear(axis[0]) || isNear(axis[1]));
}

// The same of one that climbs: cut square in its last node it would end before the post below it, whose axis would miss the nearer wall.
void reachOverPost(Workshop_c& shop, int post) {
    constexpr double nearlyAlong = 0.01, steepest = 0.94;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(post);
    const bool isLast = shop.Ordered("__truss") > 0 || isCornerOfFrame(shop, post);
    if (!isLast || axis.size() != 2 || line.size() != 2 || !shop.HasNewValues(WholeFlanges)) return;
    const Section_s chord = shop.SectionOf(main), section = shop.SectionOf(post);
    const bool isNew = shop.HasNewValues(WholeNodes);
    const double least = isNew && shop.IsTube(main) ? -steepest : 0.01;
    for (const auto& [end, other] : {std::pair(axis[0], axis[1]), {axis[1], axis[0]}}) {
        const bool atStart = Distance(line[0], end) < Distance(line[1], end);
        const Vector_c outwards = Normalised(end - other), node = line[atStart ? 0 : 1], back = Normalised(line[atStart ? 1 : 0] - node);
        const double lean = Dot(back, outwards), beyond = Dot(end - node, outwards);
        if (lean <= least || lean >= steepest) continue;
        const Vector_c over = SquareTo(outwards, back);
        const double half = isNew ? halfTowards(shop, main, chord, outwards, over) : std::max(chord.height, chord.width) / 2,
                     own = isNew ? halfTowards(shop, post, section, back, SquareTo(back, outwards))
                                 : std::max(section.height, section.width) / 2,
                     needed = (own + half * lean) / std::sqrt(std::max(1 - lean * lean, nearlyAlong));
        if (Distance(node, end) >= half + needed || beyond >= needed) continue;
        const Vector_c last = end + outwards * (needed - beyond), aside = over * (2 * half);
        const bool isLonger = isNew && !shop.system.PiercingPoints(main, last - aside, last + aside).empty();
        if (!isLonger) shop.EndAt(main, last, -outwards);  // else for another member there
        return;
    }
}

// A rail that was drawn to the middle of its last post goes on to the outer wall of that.
void reachOverLastPost(Workshop_c& shop, int post) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(post);
    if (shop.Ordered("__over_post") != LastPost || axis.size() != 2 || line.size() != 2) return;
    const Section_s rail = shop.SectionOf(main), section = shop.SectionOf(post);
    const Vector_c up = Normalised(line[1] - line[0]);
    for (const auto& [end, other] : {std::pair(axis[0], axis[1]), {axis[1], axis[0]}}) {
        const Vector_c outwards = Normalised(end - other), out = SquareTo(up, outwards);
        const double level = Dot(outwards, out), rise = std::abs(Dot(outwards, up)), half = halfTowards(shop, post, section, up, out),
                     beyond = Dot(end - line[0], out), needed = (half - beyond + rail.height / 2 * rise) / level;
        if (std::abs(beyond) < half && needed > 0) return shop.EndAt(main, end + outwards * needed, -outwards);
    }
}

bool liesFlat(Workshop_c& shop, const Vector_c& way) {  // as the bracing of a floor or a roof does, between two main parts
    constexpr double flattest = 0.87;                   // cosine of the slope
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    const Vector_c normal = Cross(Normalised(axis.back() - axis.front()), way);
    return std::abs(Dot(normal, shop.Upwards())) > flattest * Length(normal);
}

// Between two rafters. Welded in the workshop it would make one piece of the whole frame.
bool isTie(Workshop_c& shop, const Vector_c& way) {
    constexpr double level = 0.1;
    return std::abs(Dot(way, shop.Upwards())) < level && !shop.IsTube(shop.order.joint.Get(component::qz_joint_t::main));
}

// A beam, though it doesn't meet the column squarely: as on an upright one it comes loose.
bool isLevelAtLeaningColumn(Workshop_c& shop, const Vector_c& way) {
    constexpr double level = 0.01, steep = 0.7;
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    return std::abs(Dot(way, shop.Upwards())) < level && std::abs(Dot(Normalised(axis.back() - axis.front()), shop.Upwards())) > steep;
}

bool comesLoose(Workshop_c& shop, const Vector_c& way) {
    return (shop.HasNewValues(BracingOnSite) && liesFlat(shop, way)) || (shop.HasNewValues(RoofsByTheTrade) && isTie(shop, way)) ||
           (shop.HasNewValues(OnLeaningSteel) && isLevelAtLeaningColumn(shop, way));
}

// A member whose axis ends at the head of a column stands half above it.
struct Head_s {
    Vector_c top, over;     // of that member, above the column's axis, and square to it
    double lacking = 0;     // of the column, for the whole member to meet its wall
    double sunk = 0;        // the column in the member, if that is to lie on it
    Vector_c highest, out;  // place on that wall, and how it looks
    bool isRising = false;  // from there
    bool isOfTube = false;
};

std::optional<Head_s> headUnder(Workshop_c& shop, int member, bool mayBeOpen = false) {
    constexpr double mostLean = 0.97, steepest = 0.82, level = 0.02, mostAbove = 0.25;  // cosines, and a share of the member
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(member);
    if (axis.size() != 2 || line.size() != 2 || (!mayBeOpen && !shop.IsTube(main))) return {};
    const bool isUp = Dot(axis[1] - axis[0], shop.Upwards()) > 0;
    const Vector_c &head = axis[isUp ? 1 : 0], up = Normalised(head - axis[isUp ? 0 : 1]);
    const bool atStart = Distance(line[0], head) < Distance(line[1], head);
    const Vector_c &end = line[atStart ? 0 : 1], back = Normalised(line[atStart ? 1 : 0] - end);
    const double slope = Dot(back, up);
    if (Dot(up, shop.Upwards()) < mostLean || std::abs(slope) > steepest) return {};
    const Vector_c out = SquareTo(up, back), over = SquareTo(back, up);
    const Section_s section = shop.SectionAt(member, end, back), column = shop.SectionOf(main);
    const double across = Dot(back, out), toAxis = Dot(head - end, out) / across, half = halfTowards(shop, member, section, back, over);
    const Vector_c node = end + back * toAxis;
    const double above = Dot(node - head, up), toWall = halfTowards(shop, main, column, up, out),
                 atWall = half / Dot(over, up) + toWall * slope / across;
    if (Length(node - head - up * above) > column.width / 2 || above > mostAbove * 2 * half || above + atWall < 1) return {};
    return Head_s{.top = node + over * half,
                  .over = over,
                  .lacking = above + atWall,
                  .sunk = half / Dot(over, up) + toWall * std::abs(slope) / across - above,
                  .highest = node + up * atWall + out * toWall,
                  .out = out,
                  .isRising = slope > -level,
                  .isOfTube = shop.IsTube(member)};
}

// The member is cut to the round surface of the main part. False: it is too wide for that, or passes beside it.
bool saddleOn(Workshop_c& shop, int member, const Meeting_s& meeting, const Section_s& section, bool isOfTruss) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const double diameter = shop.DiameterOf(main);
    if (diameter == 0) return false;
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Vector_c x = Normalised(axis.back() - axis.front()), out = SquareTo(x, meeting.back);
    const double size = std::max(section.height, section.width), beside = std::abs(Dot(meeting.at - axis.front(), Cross(x, out))),
                 flat = 0.98 * diameter / 2;
    const bool isWider = size > diameter + 0.1 || (beside > 1 && beside + size / 2 > flat);
    if (isWider && (!shop.HasNewValues(WholeNodes) || beside + size / 2 > 0.54 * diameter)) return false;
    const double farthest = isWider ? 0.475 * diameter : beside + size / 2;  // where its outer walls meet the round
    const Vector_c deepest = axis.front() + out * std::sqrt(std::max(flat * flat - farthest * farthest, 0.0));
    const std::optional<Mitre_s> mitre = mitreOverPost(shop, member);
    mitre ? shop.EndAt(member, mitre->at, meeting.back) : shop.EndAt(member, deepest, out);  // there the saddle begins, and its length
    const auto head = isOfTruss ? std::nullopt : headUnder(shop, member);
    const bool wasReached =
        isOfTruss || shop.HasNewValues(WholeNodes) || shop.Ordered("__over_post") > 0;  // the main part was drawn to the member's middle
    const double reached = wasReached ? (section.width + section.height) / Dot(out, meeting.back) : 0;
    shop.CutByRound(member, main, diameter, head ? head->lacking + diameter : reached, mitre);
    return true;
}

// The solid of a rolled beam has flats: how far the next one stands before this one, at the edges of what is welded there
double risesBefore(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, std::span<const std::pair<Vector_c, double>> ways) {
    constexpr double depth = 50, steepest = 0.05;
    double highest = 0;
    for (const auto& [way, size] : ways)
        if (const auto met = FirstPiercing(shop, meeting.at + way * (size / 2), meeting.back, depth))
            if (const double height = Dot(*met - meeting.at, normal); height < steepest * size) highest = std::max(highest, height);
    return highest;
}

// The tube lies on the head of a column. Its end or side may be there.
bool isUnderTube(Workshop_c& shop, const Meeting_s& meeting) { return Dot(meeting.back, shop.Upwards()) < -0.99; }

// The workshop welds the plate to the post, the site to the tube.
void makePlateUnderPost(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up,
                        const Section_s& section) {
    constexpr double needed = 0.3;  // of the section, on each side of its axis
    constexpr double leastOnHead = 10;
    const double beyond = IsOfRailing(shop, member) ? 0 : shop.Usual(10, 0.375);
    const bool isHead = isUnderTube(shop, meeting);
    for (const auto& [way, size] : {std::pair(up, section.height), {Cross(meeting.back, up), section.width}}) {
        const double one = wallAlong(shop, meeting, normal, way, needed * size),
                     other = wallAlong(shop, meeting, normal, -way, needed * size);
        if ((isHead ? std::max(one, other) : std::min(one, other)) < std::min(needed * size, isHead ? leastOnHead : size))
            throw Refused_s{"too_little_wall"};
    }
    const Plate_s plate = shop.AsOrdered({member, meeting.at, normal, SquareTo(normal, up), shop.Usual(10, 0.375),
                                          shop.RoundedUp(section.width) + 2 * beyond, shop.RoundedUp(section.height) + 2 * beyond});
    shop.WeldAround(shop.MakePlate(plate, "END PLATE"), false);
    OpenAround(shop, plate);
}

// A post stands half on the landing and half on the flight that rises from there.
void cutAlongFlight(Workshop_c& shop, int post) {
    const component::qz_joint_t& joint = shop.order.joint;
    for (const int other : shop.system.JoinedParts(joint.Get(joint.main), joint.Get(joint.id), post, true)) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(other);
        if (other == post || axis.size() != 2 || !shop.system.Clash(post, other)) continue;
        const Section_s section = shop.SectionOf(other);
        shop.CutAt(post, axis[0] + section.up * (section.height / 2), section.up);
    }
}

// A post that is sawn square ends where two rails bend over it, at the flatter one: that one is answered. 0: there is no bend
int endBelowBend(Workshop_c& shop, int post, const Meeting_s& meeting) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main), next = railBeyondBend(shop, post);
    const auto mitre = next && shop.HasNewValues(ForksOfTube) ? mitreBetween(shop, main, next) : std::nullopt;
    if (!mitre) return 0;
    const auto wayOf = [&shop](int rail) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(rail);
        return Normalised(axis.back() - axis.front());
    };
    const Vector_c along = wayOf(main);
    shop.EndAt(post, meeting.at + along * (Dot(mitre->at - meeting.at, mitre->inwards) / Dot(along, mitre->inwards)), meeting.back);
    return std::abs(Dot(wayOf(next), meeting.back)) < std::abs(Dot(along, meeting.back)) ? next : main;
}

void weldOn(Workshop_c& shop, int member, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up, const Section_s& section,
            bool inShop) {
    const Vector_c aside = Cross(meeting.back, up);
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Vector_c along = Normalised(axis.back() - axis.front());
    const auto needed = [&, carrier = shop.SectionOf(main)](const Vector_c& way, double size) {  // of flat wall on each side of the axis
        constexpr double usual = 0.35, betweenCorners = 0.22;                                    // where both tubes are equally wide
        const bool isAsWide = shop.HasNewValues(WholeNodes) && std::abs(Dot(way, along)) < 0.1 &&
                              halfTowards(shop, main, carrier, along, way) > size / 2 - 0.1;
        return (isAsWide ? betweenCorners : usual) * size;
    };
    const std::array ways{std::pair(up, section.height), std::pair(-up, section.height), std::pair(aside, section.width),
                          std::pair(-aside, section.width)};
    constexpr double onKnee = 2;  // of a stringer
    const bool isOfTruss = shop.Ordered("__truss") > 0, isOnKnee = shop.Ordered("__stringer") == onKnee;
    int holder = main;
    if (!saddleOn(shop, member, meeting, section, isOfTruss)) {
        for (const auto& [way, size] : ways) {
            const double depth = 50 + size * std::abs(Dot(way, normal) / Dot(meeting.back, normal));
            if (isOfTruss) reachOver(shop, meeting, normal, way, size / 2, depth);
            const bool isUnderNext = shop.Ordered("__over_post") == GoesOn || isOnKnee;  // which gives it the wall that this one lacks
            if (isUnderNext || wallAlong(shop, meeting, normal, way, needed(way, size), depth) >= needed(way, size)) continue;
            const auto endsBeside = [&](const Vector_c& end) { return std::abs(Dot(end - meeting.at, along)) < 2 * size; };
            if (isOfTruss && std::ranges::any_of(axis, endsBeside)) throw Refused_s{"part_meets_splice"};
            if (isOfTruss || !isUnderTube(shop, meeting)) throw Refused_s{"too_little_wall"};
            return makePlateUnderPost(shop, member, meeting, normal, up, section);
        }
        const double before = shop.arc ? risesBefore(shop, meeting, normal, ways) : 0;
        if (const int flatter = normal == meeting.back ? endBelowBend(shop, member, meeting) : 0)
            holder = flatter;
        else
            shop.EndAt(member, meeting.at + meeting.back * (before / Dot(meeting.back, normal)), normal);
    }
    if (isOnKnee) cutAlongFlight(shop, member);
    const bool givesWay = isOfTruss || shop.HasNewValues(TightCorners);
    const int endsAt = givesWay ? cutAlongOthers(shop, member, meeting, normal, section.height + section.width, isOfTruss) : 0;
    const bool leans = Dot(meeting.back, normal) < 0.98;
    // A diagonal comes with its chord from the workshop.
    shop.WeldAround(member, inShop || isOfTruss || (leans && !comesLoose(shop, meeting.back)) || IsOfRailing(shop, member),
                    endsAt ? endsAt : holder);
}

// Where two rails are mitred over the middle of a post, that looks for the wall beside their seam.
Vector_c besideSeam(Workshop_c& shop, int post) {
    const std::vector<Vector_c> rail = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main)),
                                line = shop.system.CenterLine(post);
    if (shop.Ordered("__over_post") != GoesOn || !shop.HasNewValues(WholeNodes) || rail.size() != 2 || line.size() != 2) return {};
    const bool atStart =
        std::min(Distance(rail[0], line[0]), Distance(rail[0], line[1])) < std::min(Distance(rail[1], line[0]), Distance(rail[1], line[1]));
    return Normalised(rail[atStart ? 1 : 0] - rail[atStart ? 0 : 1]) * (shop.SectionOf(post).width / 4);
}

Meeting_s meetingWith(Workshop_c& shop, int member) {
    if (const Vector_c seam = besideSeam(shop, member); Length(seam) > 0) return MeetingOf(shop, member, seam);
    return MeetingWithWeb(shop, member);
}

// Of other connections, which rise from the same head
std::vector<int> othersOfFork(Workshop_c& shop) {
    std::vector<int> others;
    if (!shop.HasNewValues(ForksOfTube)) return others;
    std::istringstream all(shop.system.AttributeText(shop.order.joint.Get(component::qz_joint_t::id), "__fork"));
    for (int id = 0; all >> id;) others.push_back(id);
    return others;
}

// The column is made as long as what ends at its head needs, and cut along its top.
void raiseHead(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main), count = joint.Get(joint.count);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const bool isUp = Dot(axis[1] - axis[0], shop.Upwards()) > 0;
    const Vector_c &head = axis[isUp ? 1 : 0], up = Normalised(head - axis[isUp ? 0 : 1]);
    const auto reaches = [&](const Head_s& to) {  // for another member there
        constexpr double below = 1, depth = 5;
        const auto met = FirstPiercing(shop, to.highest - up * below, to.out, depth);
        return met && Dot(*met - to.highest, to.out) > -depth;
    };
    std::vector<int> members = othersOfFork(shop);
    std::erase_if(members, [&](int other) { return !headUnder(shop, other); });
    const bool isShared = !members.empty();  // all connections there end it at the same place
    for (int i = 0; i < count; ++i) members.push_back(joint.Get(joint.secondaries[i]));
    std::optional<Head_s> highest;
    for (const int member : members)
        if (const auto head = headUnder(shop, member);
            head && (head->isOfTube || head->isRising) && (isShared || !reaches(*head)) && (!highest || head->lacking > highest->lacking))
            highest = head;
    if (!highest) return;
    members.size() == 1 ? shop.EndAt(main, highest->top, -highest->over) : shop.EndAt(main, head + up * highest->lacking, -up);
}

// Or carries it: an upright post of an open section, and a level tube.
bool standsOnTube(Workshop_c& shop, int member, const Meeting_s& meeting) {
    constexpr double upright = 0.999, level = 0.2;
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    const Vector_c along = Normalised(axis.back() - axis.front());
    return shop.HasNewValues(PlatesUnderPosts) && std::abs(Dot(meeting.back, shop.Upwards())) > upright &&
           std::abs(Dot(along, shop.Upwards())) < level && !shop.IsTube(member) &&
           shop.IsTube(shop.order.joint.Get(component::qz_joint_t::main)) &&
           shop.DiameterOf(shop.order.joint.Get(component::qz_joint_t::main)) == 0;
}

// Under a hand rail that rises, or on a stringer: such posts are no braces.
bool arePostsOfRail(Workshop_c& shop) {
    constexpr double upright = 0.999, steepest = 0.82;
    const component::qz_joint_t& joint = shop.order.joint;
    const std::vector<Vector_c> axis = shop.system.CenterLine(joint.Get(joint.main));
    if (std::abs(Dot(Normalised(axis.back() - axis.front()), shop.Upwards())) > steepest) return false;
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        const std::vector<Vector_c> post = shop.system.CenterLine(joint.Get(joint.secondaries[i]));
        const bool isUpright = post.size() == 2 && std::abs(Dot(Normalised(post[1] - post[0]), shop.Upwards())) > upright;
        if (!isUpright || !shop.IsTube(joint.Get(joint.secondaries[i]))) return false;
    }
    return shop.IsTube(joint.Get(joint.main));
}

bool areOfRailing(Workshop_c& shop) {  // also its knee rails, and diagonals
    const component::qz_joint_t& joint = shop.order.joint;
    for (int i = 0; i < joint.Get(joint.count); ++i)
        if (!IsOfRailing(shop, joint.Get(joint.secondaries[i]))) return false;
    return shop.HasNewValues(RailsOfStairs);
}

void joinToTube(Workshop_c& shop, int member, bool inShop = false) {
    reachOverPost(shop, member);
    reachOverLastPost(shop, member);
    const Meeting_s meeting = meetingWith(shop, member);
    const Section_s section = shop.SectionAt(member, meeting.at, meeting.back);
    const Vector_c up = SquareTo(meeting.back, section.up), normal = FaceNormal(shop, meeting, up);
    const bool isRound = shop.HasNewValues(EqualAnywhere) && shop.DiameterOf(shop.order.joint.Get(component::qz_joint_t::main)) > 0;
    if (standsOnTube(shop, member, meeting)) return makePlateUnderPost(shop, member, meeting, normal, up, section);
    const bool isWelded =
        IsOfRailing(shop, member) || (shop.Ordered("__truss") > 0 && !shop.IsTube(shop.order.joint.Get(shop.order.joint.main)));
    if (const auto web = isWelded ? std::nullopt : webOf(shop, member, meeting, isRound ? meeting.back : normal, up, section))
        makeFinPlate(shop, member, meeting, normal, up, section, *web);
    else
        weldOn(shop, member, meeting, FaceNormal(shop, meeting, up, flattestWeld), up, section, inShop);
}

void joinThroughFloor(Workshop_c& shop, int member) {
    joinToTube(shop, member);
    if (shop.HasNewValues(OneByOne)) OpenAround(shop, member);
}

// A column under a beam, or a post on one: its flange takes the bolts of a plate on that end.
bool standsAtFlange(Workshop_c& shop, int member) {
    constexpr double upright = 0.999, steepest = 0.5;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), post = shop.system.CenterLine(member);
    if (!shop.HasNewValues(PlatesOverColumns) || post.size() != 2 || shop.IsTube(member) || shop.IsTube(main)) return false;
    const Vector_c up = shop.Upwards(), along = Normalised(axis.back() - axis.front());
    const Section_s beam = shop.SectionOf(main);
    const bool isInMiddle = std::abs(Dot(post[0] - axis.front(), Normalised(Cross(along, up)))) < beam.width / 4;
    return isInMiddle && std::abs(Dot(Normalised(post[1] - post[0]), up)) > upright && std::abs(Dot(along, up)) < steepest &&
           std::abs(Dot(beam.up, up)) > steepest;
}

// A tube has no web for a tab. On a column or beam whose back can be reached it is bolted as well, by a plate on its end.
enum End_e { InPlate, InPlateWhereNotWelded, Welded };
End_e endOf(Workshop_c& shop, int member) {
    constexpr double level = 0.2, nearlySquare = 0.98;  // it may run askew, but no tie or diagonal
    const bool isWeb = shop.Ordered("__truss") > 0;
    if (!isWeb && standsAtFlange(shop, member)) return InPlate;
    if (isWeb || shop.IsTube(shop.order.joint.Get(component::qz_joint_t::main)) || !shop.IsTube(member)) return Welded;
    const Meeting_s meeting = MeetingOf(shop, member);
    const Vector_c up = SquareTo(meeting.back, shop.SectionOf(member).up);
    const Vector_c normal = FaceNormal(shop, meeting, up);
    if (std::abs(Dot(meeting.back, SquareTo(normal, up))) > level) return Welded;
    return Dot(meeting.back, normal) > nearlySquare ? InPlate : InPlateWhereNotWelded;
}

}  // namespace

bool IsOfRailing(Workshop_c& shop, int member) {
    constexpr double widest = 110, widestAngle = 60, highest = 1500, upright = 0.999;
    const std::array parts{member, shop.order.joint.Get(component::qz_joint_t::main)};
    const auto isSlender = [&](int part) {
        const Section_s section = shop.SectionOf(part);
        const double size = std::max(section.height, section.width);
        const bool isSmallAngle = part == member && size <= widestAngle && shop.HasNewValues(RailsOfStairs) && IsAngle(shop, part);
        return size < widest && (shop.IsTube(part) || isSmallAngle);
    };
    const auto isPost = [&](int part) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(part);
        const Vector_c way = axis.back() - axis.front();
        return Length(way) < highest && std::abs(Dot(Normalised(way), shop.Upwards())) > upright;
    };
    return shop.HasNewValues(WholeRailings) && std::ranges::all_of(parts, isSlender) && std::ranges::any_of(parts, isPost);
}

bool RiseFromHead(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    for (int i = 0; i < joint.Get(joint.count); ++i)
        if (const auto head = headUnder(shop, joint.Get(joint.secondaries[i])); !head || !head->isRising || !head->isOfTube) return false;
    return true;
}

double LackingOfHead(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    double lacking = 0, sunk = 0;
    for (int i = 0; i < joint.Get(joint.count); ++i)
        if (const auto head = headUnder(shop, joint.Get(joint.secondaries[i]), true); head && (head->isRising || !head->isOfTube)) {
            lacking = std::max(lacking, head->lacking);
            sunk = std::max(sunk, head->sunk);
        }
    constexpr double clearly = 0.75;
    return sunk > 0 && sunk < clearly * lacking ? -sunk : lacking;
}

// A knee rail in one length goes through holes of its posts.
bool WeldInHole(Workshop_c& shop) {
    constexpr double inOneLine = 5, most = 0.8;
    const component::qz_joint_t& joint = shop.order.joint;
    const int post = joint.Get(joint.main), rail = joint.Get(joint.secondaries[0]);
    if (joint.Get(joint.count) != 1 || !shop.IsTube(post)) return false;
    const std::vector<Vector_c> axis = shop.system.CenterLine(post), line = shop.system.CenterLine(rail);
    if (axis.size() != 2 || line.size() != 2) return false;
    const Section_s section = shop.SectionOf(post), ofRail = shop.SectionOf(rail);
    const double diameter = shop.DiameterOf(rail), widest = most * std::min(section.height, section.width);
    const double beyond = std::max(section.height, section.width);
    const Vector_c up = Normalised(axis[1] - axis[0]), x = Normalised(line[1] - line[0]);
    const auto isInside = [&](const std::vector<Vector_c>& one, const Vector_c& way, const Vector_c& place) {
        return Dot(place - one[0], way) > beyond && Dot(one[1] - place, way) > beyond;
    };
    const double parallel = Dot(up, x), square = 1 - parallel * parallel;
    if (square < 0.1) return false;
    const Vector_c between = axis[0] - line[0], at = line[0] + x * ((Dot(between, x) - Dot(between, up) * parallel) / square);
    const Vector_c off = at - axis[0];
    if (!isInside(line, x, at) || !isInside(axis, up, at) || Length(off - up * Dot(off, up)) > inOneLine) return false;
    constexpr double standing = 0.9, thickestBar = 40;  // of a grille
    const double size = std::max(ofRail.height, ofRail.width);
    // Under a chord that lies lower now it gets shorter.
    if (const bool isPost = std::abs(Dot(x, shop.Upwards())) > standing && size > thickestBar; isPost) return false;
    if (size > widest) throw Refused_s{"rail_fills_post"};
    if (diameter == 0) return false;
    if (shop.HasNewValues(RoomForRails))
        shop.CutRoundHole(post, rail, diameter + 2 * shop.Usual(1, 1.0 / 32));  // it is pushed through many posts
    else
        shop.CutByRound(post, rail, diameter);
    shop.WeldAround(rail, true);
    return true;
}

void WeldPosts(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        joinToTube(shop, joint.Get(joint.secondaries[i]), true);
        OpenAround(shop, joint.Get(joint.secondaries[i]));
    }
}

// What the workshop would weld to a beam or column, if a lorry carried both
static bool isBoltedAsTooLarge(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int member = joint.Get(joint.secondaries[0]);
    return joint.Get(joint.count) == 1 && shop.Ordered("__on_site") > 0 && !shop.Ordered("__truss") && shop.IsTube(member) &&
           !shop.IsTube(joint.Get(joint.main)) && !comesLoose(shop, MeetingOf(shop, member).back);
}

static void makeTubeJoints(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    if (MakeSeats(shop) || (shop.HasNewValues(InReachOfWrenches) && MakeRails(shop))) return;
    const bool mayBeSquare = shop.HasNewValues(ChevronsOfTube) && !(shop.IsTube(joint.Get(joint.main)) && shop.Ordered("__portable") > 0);
    if (shop.HasNewValues(AsShopsSetOut) && !shop.Ordered("__truss") && !shop.Ordered("__branch") && !RiseFromHead(shop) &&
        !arePostsOfRail(shop) && !areOfRailing(shop) && AreBraces(shop, mayBeSquare))
        return MakeBraceGussets(shop);
    try {
        if (!shop.Ordered("__truss")) raiseHead(shop);
        const auto joinAll = [&](bool mayHavePlates = false) {
            for (int i = 0; i < count; ++i)
                if (const int member = joint.Get(joint.secondaries[i]); mayHavePlates && endOf(shop, member) == InPlate)
                    MakeEndPlateBehindTab(shop, member);
                else
                    joinThroughFloor(shop, member);
        };
        End_e end = shop.HasNewValues(ByTheTables) ? InPlate : Welded;
        for (int i = 0; i < count && end != Welded; ++i) end = std::max(end, endOf(shop, joint.Get(joint.secondaries[i])));
        if (end == InPlate) return MakeEndPlates(shop);
        if (isBoltedAsTooLarge(shop)) {
            try {
                return MakeEndPlates(shop);
            } catch (const Refused_s&) {
                shop.TakeBack();
                raiseHead(shop);
            }
        }
        if (end == Welded && count > 1 && shop.HasNewValues(WhereTheyStand)) {
            try {
                return joinAll(true);  // a tube ends in a plate behind a beam with a tab, too
            } catch (const Refused_s&) {
                shop.TakeBack();
                if (!shop.Ordered("__truss")) raiseHead(shop);
            }
        }
        if (end == Welded) return joinAll();
        try {
            joinAll();
        } catch (const Refused_s&) {
            shop.TakeBack();
            MakeEndPlates(shop);
        }
    } catch (const Refused_s& refused) {
        ExplainByHeight(shop, refused);
        if (refused.reason == std::string_view("too_little_wall"))
            if (const auto turned = TurnedEdgeTo(shop, MeetingOf(shop, joint.Get(joint.secondaries[0])).back))
                throw Refused_s{"tube_is_turned", *turned};
        throw;
    }
}

// Channels that look outwards reach with their web past the end of the beam at a corner.
static bool isWebPastEnd(Workshop_c& shop, const Refused_s& refused) {
    const component::qz_joint_t& joint = shop.order.joint;
    return refused.reason == std::string_view("too_little_wall") && !shop.IsTube(joint.Get(joint.main)) &&
           !shop.IsTube(joint.Get(joint.secondaries[0])) && Length(WebBesideAxis(shop, joint.Get(joint.secondaries[0]))) > 0;
}

void MakeTubeJoints(Workshop_c& shop) {
    try {
        makeTubeJoints(shop);
    } catch (const Refused_s& refused) {
        const bool isAtSplice = refused.reason == std::string_view("part_meets_splice") && shop.HasNewValues(WhereTheyStand);
        if (!isAtSplice && !isWebPastEnd(shop, refused)) throw;
        shop.TakeBack();
        if (!RunOnAtCorner(shop)) throw;
        makeTubeJoints(shop);
    }
}

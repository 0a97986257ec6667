// End plate: each secondary ends in a plate that lies on the face of the main part and is bolted to it.

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "copes.h"
#include "floors.h"
#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

constexpr const char* flangeTooNarrow = "bolts_have_no_room";  // for the plate of a post

constexpr double thickestWeb = 60;
constexpr double mostBent = 1.5;  // over the width of a plate, which bolts draw to a rolled beam
constexpr double nut = 17;        // how near a bolt gets to what stands beside it

double nutOf(Workshop_c& shop, double bolt) {
    if (shop.HasNewValues(ByTheTradesGauges)) return 0.9 * (bolt > 0 ? bolt : shop.Usual(20, 0.75)) + 1.6;  // with the washer under it
    return bolt > 0 && shop.HasNewValues(ByEdgesAndNuts) ? std::min(0.9 * bolt, nut) : nut;
}

// A member that ends high or low on a web may meet the round root of its flange. The plate lies on the flat beside that.
Vector_c besideRoot(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& up) {
    constexpr double apart = 5, even = 0.05, depth = 50;
    const auto heightAt = [&](double out) {
        const auto met = FirstPiercing(shop, meeting.at + up * out, meeting.back, depth);
        return met ? std::optional(Dot(*met - meeting.at, normal)) : std::nullopt;
    };
    const auto flatFrom = [&](double out, double next) -> std::optional<double> {
        const auto here = heightAt(out), there = heightAt(next);
        return here && there && std::abs(*here - *there) < even ? here : std::nullopt;
    };
    if (flatFrom(0, apart) || flatFrom(0, -apart)) return meeting.at;
    for (double out = apart; out < DeepestRoot; out += apart)
        for (const double way : {1.0, -1.0})
            if (const auto height = flatFrom(way * out, way * (out + apart)); height && *height < 0 && -*height < DeepestRoot)
                return meeting.at + meeting.back * (*height / Dot(meeting.back, normal));
    return meeting.at;
}

// How far it is from the axis of the secondary to the nearer flange of a column on whose web it ends.
double roomToFlange(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& aside) {
    constexpr double beyondRoots = 40;
    const Vector_c before = meeting.at + normal * beyondRoots;
    double room = Meeting_s::reach;
    for (const Vector_c& wall : shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), before, before + aside))
        room = std::min(room, std::abs(Dot(wall - before, aside)));
    return room;
}

// The web of a beam with a camber stays flat, its flanges don't.
bool isBentFace(Workshop_c& shop, const Vector_c& at, const Vector_c& normal) {
    return shop.arc && std::abs(Dot(Normalised(shop.arc->OutAt(at)), normal)) > 0.5;
}

// How much of the width lies flat: beside a web the roots of the flanges stand in the way.
double flatWidth(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& aside, double width) {
    constexpr double depth = 50;
    const double uneven = isBentFace(shop, meeting.at, normal) ? mostBent : 0.1;
    const double room = shop.HasNewValues() ? roomToFlange(shop, meeting, normal, aside) : Meeting_s::reach,
                 besideRoot = shop.BesideRolledRoot(shop.order.joint.Get(component::qz_joint_t::main));
    const auto isFlat = [&](double half) {
        return half + besideRoot < room && std::ranges::none_of(std::array{half, -half}, [&](double way) {
                   const auto met = FirstPiercing(shop, meeting.at + aside * (way + std::copysign(besideRoot, way)), meeting.back, depth);
                   return met && Dot(*met - meeting.at, normal) > uneven;
               });
    };
    if (isFlat(width / 2)) return width;
    double low = 0, high = width / 2;
    while (high - low > 0.25) (isFlat((low + high) / 2) ? low : high) = (low + high) / 2;
    const double unit = shop.Usual(1, 1.0 / 16);
    if (low > width / 4) return std::floor(2 * low / unit) * unit;
    return room > width / 2 ? width : throw Refused_s{"too_little_room"};  // less would hold no bolts
}

// How near the corner of a beam's flange comes to the root or flange of the column beside it. `outwards`: from the axis to that edge
double roomAtCorner(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& outwards, double edge, const Plate_s& plate,
                    double farthest) {
    constexpr double depth = 600, step = 1;
    double room = depth;
    for (double at = plate.width / 2; at < edge + farthest; at += step)
        if (const auto met = FirstPiercing(shop, meeting.at + outwards * at, meeting.back, depth))
            room =
                std::min(room, std::hypot(std::max(at - edge, 0.0), std::max(plate.thickness - Dot(*met - meeting.at, meeting.back), 0.0)));
    return room;
}

// Between the flanges of a column a wide beam loses the edges of its own, where it would come too near to them or to their roots.
void trimFlanges(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& aside, const Section_s& section, const Plate_s& plate) {
    constexpr double depth = 600, thinnestFlange = 4;
    const double room = shop.Usual(10, 0.375), edge = section.width / 2, farthest = edge + room / 2,
                 behind = BehindEnd(meeting, plate.normal, section),
                 least = shop.HasNewValues(RootsThatTouch) ? std::max(plate.thickness - room / 2, 0.1) : 0.1;
    const bool isNew = shop.HasNewValues(CornersInTheAir);
    const double radius = isNew ? shop.CopeRadius() : 0;
    for (const Vector_c& way : {aside, -aside}) {
        double inside = 0;
        for (double at = farthest; at > plate.width / 2; at -= thinnestFlange)
            if (const auto met = FirstPiercing(shop, meeting.at + way * at, meeting.back, depth))
                inside = std::max(inside, Dot(*met - meeting.at, meeting.back));
        if (inside <= least || (isNew && roomAtCorner(shop, meeting, way, edge, plate, room / 2) >= room / 2)) continue;
        const double from = isNew ? std::min(plate.width / 2, edge - radius) : plate.width / 2,
                     length = std::max(inside + room, isNew ? plate.thickness + radius : 0);
        shop.CutOut({plate.member, meeting.at + way * from + meeting.back * length, -meeting.back, way, behind + length, edge - from + room,
                     section.height + 2 * room});
    }
}

// How far a rolled beam stands before the middle of the plate, whose solid has flats: its hollow side at the edges of the plate, its other
// one between two of these flats.
double bulgeBefore(Workshop_c& shop, const Plate_s& plate) {
    if (!isBentFace(shop, plate.centre, plate.normal)) return 0;
    const std::optional<Arc_s>& arc = shop.arc;
    constexpr double step = 10, longestFlat = 200;
    const Vector_c aside = Cross(plate.normal, plate.up);
    const double radius = Length(arc->OutAt(plate.centre));
    const bool isHollow = Dot(arc->OutAt(plate.centre), plate.normal) < 0;
    double highest = 0;
    for (double at = -longestFlat; at <= longestFlat; at += step) {
        const Vector_c p = plate.centre + aside * (isHollow ? std::clamp(at, -plate.width / 2, plate.width / 2) : at);
        const auto met = FirstPiercing(shop, p, plate.normal, 2 * mostBent);
        if (met) highest = std::max(highest, isHollow ? Dot(*met - p, plate.normal) : Length(arc->OutAt(*met)) - radius);
    }
    return highest;
}

// A cope that reaches into a flange takes all of it: no saw leaves a part of its thickness. `flat`: how far the plate goes to that side.
void takeWholeFlange(Workshop_c& shop, int secondary, const Section_s& section, double upright, double& flat) {
    const double thickness = FlangeAtWeb(shop, secondary, section.width), depth = section.height / 2 - flat * upright,
                 unit = shop.Usual(1, 1.0 / 16);
    if (depth <= 0 || depth >= thickness || !shop.HasNewValues(WholeFlanges)) return;
    flat = std::floor((section.height / 2 - thickness) / upright / unit) * unit;
}

double behindCope(Workshop_c& shop, int member) {  // there it has its whole section, and a short bracket in its middle
    constexpr double usual = 300;
    const std::vector<Vector_c> axis = shop.system.CenterLine(member);
    return shop.HasNewValues(BesideHandwork) ? std::min(usual, Distance(axis.front(), axis.back()) / 2) : usual;
}

double slopeOf(const Plate_s& plate, const Vector_c& back) { return std::abs(Dot(back, plate.up) / Dot(back, plate.normal)); }

bool meetFlange(Workshop_c& shop, const Plate_s& plate, const Vector_c& back, const BoltSpan_s& span) {
    const std::vector<double> rows = shop.BoltRows(span);
    const Vector_c beside =
        plate.centre + back * behindCope(shop, plate.member) + Cross(plate.normal, plate.up) * (span.columns > 1 ? span.width / 2 : 0);
    return std::ranges::any_of(shop.WallsOf(plate.member, back, beside, plate.up), [&](const Vector_c& p) {
        return std::ranges::any_of(rows, [&](double row) { return std::abs(Dot(p - beside, plate.up) - row) < nutOf(shop, span.size); });
    });
}

// An extended plate has its first row above the beam. The others lie as usual, unless the user has ordered their distances, too.
void takeRowOverBeam(Workshop_c& shop, const Plate_s& plate, double top, BoltSpan_s& span) {
    const component::qz_screw_parameters_t& given = shop.order.screws;
    const double over = -shop.Given("first_row").value_or(0), size = shop.BoltSize(span.size > 0 ? span.size : shop.Usual(20, 0.75));
    const bool hasRoom = over >= nutOf(shop, size) && top + over + shop.LeastEdgeOf(size) < plate.height / 2;
    if (hasRoom && given.Get(given.lbd[0]) == component::UnsetDouble && shop.HasNewValues(PlatesOverColumns)) span.overBeam = top + over;
}

// Beside a cope, and of a lower beam on the other side of a web, the bolts are not in the middle: a flange, with its root, may be near.
// That of a sloping beam comes nearer towards the ends of the bolts.
void keepOffFlanges(Workshop_c& shop, const Plate_s& plate, const Vector_c& back, BoltSpan_s& span) {
    constexpr double closest = 50, endOfBolt = 40;
    const bool startsOverBeam = shop.Given("first_row").value_or(0) < 0 && shop.HasNewValues(PlatesOverColumns);
    if (startsOverBeam && !span.overBeam && shop.HasOrderedRows() && !meetFlange(shop, plate, back, span)) return;
    const double nut = nutOf(shop, span.size);
    const Vector_c y = Cross(plate.normal, plate.up);
    const double column = span.columns > 1 ? span.width / 2 : 0;
    double above = plate.height / 2, below = plate.height / 2;
    for (const double aside : {column - nut, column + nut, -column - nut, -column + nut}) {
        const Vector_c beside = plate.centre + back * behindCope(shop, plate.member) + y * aside;
        for (const Vector_c& p : shop.WallsOf(plate.member, back, beside, plate.up)) {
            const double height = Dot(p - beside, plate.up);
            (height > 0 ? above : below) = std::min(height > 0 ? above : below, std::abs(height));
        }
    }
    const double taken = nut + endOfBolt * slopeOf(plate, back), step = shop.Usual(10, 0.5);
    if (span.fromTop) {
        Rows_s& rows = *span.fromTop;
        if (shop.HasNewValues(OffRolledRoots) && !shop.HasOrderedFirst(span)) {  // a deep cope begins where the first row would be
            const double inPlate = plate.height / 2 + taken - shop.EdgeOf(shop.BoltSize(span.size > 0 ? span.size : shop.Usual(20, 0.75)));
            above = std::min(above, inPlate);
            below = std::min(below, inPlate);
        }
        rows.first -= shop.AtLeast(std::max(rows.first - (above - taken), 0.0), step);
        shop.KeepAbove(span, taken - below);
        rows.count = std::min(rows.count, int((rows.first + below - taken) / rows.pitch) + 1);
        if (rows.count > 1) return;
        span.fromTop.reset();
    }
    const double most = shop.AtMost(2 * (std::min(above, below) - taken), step);
    if (most >= span.height) return;
    span.rows = most < closest ? 1 : 2;
    span.height = std::max(most, 0.0);
}

// Between the flanges of a small support a steep stringer may have room for one usual bolt only, but for two small ones.
void takeSecondBolt(Workshop_c& shop, const Plate_s& plate, const Vector_c& back, BoltSpan_s& span) {
    const component::qz_screw_parameters_t& given = shop.order.screws;
    const bool isOrdered = shop.HasOrderedRows() || given.Get(given.nb) != component::UnsetInteger ||
                           given.Get(given.nw) != component::UnsetInteger || given.Get(given.lwd[0]) != component::UnsetDouble;
    if ((span.fromTop ? span.fromTop->count : span.rows) > 1 || span.columns > 1 || isOrdered || !shop.HasNewValues(FitForTheSite)) return;
    const Vector_c behind = plate.centre + back * behindCope(shop, plate.member) + Cross(plate.normal, plate.up) * span.aside;
    const std::vector<Vector_c> flanges = shop.WallsOf(plate.member, back, behind, plate.up);
    for (const double size : shop.BoltSizes({shop.Usual(20, 0.75), shop.Usual(16, 0.625), shop.Usual(12, 0.5), shop.SmallestBolt()})) {
        const double half = shop.LeastPitch(size) / 2, nut = nutOf(shop, size) + 2 * size * slopeOf(plate, back);
        const auto isFree = [&](const Vector_c& p) { return std::abs(Dot(p - behind, plate.up)) > half + nut; };
        if (half + shop.EdgeOf(size) > plate.height / 2 || !std::ranges::all_of(flanges, isFree)) continue;
        span.fromTop.reset();
        span.rows = 2;
        span.height = 2 * half;
        span.size = size;
        return;
    }
    shop.system.Warn("one_bolt");
}

// The web of a channel stands where one of two columns of bolts would be. One column has room beside it. That of a skew channel leans over
// the plate.
bool hasRoomForOneColumn(Workshop_c& shop, int member, const Vector_c& back, const Vector_c& from, const Vector_c& y, double width) {
    constexpr double endOfNut = 35, least = 0.02;
    const Vector_c inside = from + back * behindCope(shop, member);
    const std::vector<Vector_c> walls = shop.WallsOf(member, back, inside, y);
    const double skew = Dot(back, y),
                 lean = std::abs(skew) > least && shop.HasNewValues(RoomForNuts) ? skew / std::sqrt(1 - skew * skew) : 0;
    const auto isFree = [&](double aside) {
        return std::ranges::none_of(walls, [&](const Vector_c& wall) {
            const double foot = Dot(wall - inside, y) - aside, head = foot + lean * endOfNut;
            return foot * head < 0 || std::min(std::abs(foot), std::abs(head)) < nut;
        });
    };
    return isFree(0) && !(isFree(width / 2) && isFree(-width / 2));
}

// Behind the flange of a column stands its web.
bool isWebBehind(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& y) {
    const Vector_c behind = meeting.at - normal * thickestWeb;
    return std::ranges::any_of(shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), behind, behind + y),
                               [&](const Vector_c& wall) { return std::abs(Dot(wall - behind, y)) < nut; });
}

// Shops that work in inches keep flat bars in steps of a half, and bolt narrow beams as all others, and so deep channels that are too thin
// for a column of bolts in their middle.
double barFor(Workshop_c& shop, double width, double height = 0) {
    const double step = Workshop_c::inch / 2, narrower = Workshop_c::inch / 16, narrowBeam = 3.75 * Workshop_c::inch,
                 forUsualBolts = 5.5 * Workshop_c::inch, deep = 7.75 * Workshop_c::inch, thinChannel = 1.75 * Workshop_c::inch;
    if (!shop.SetsOutFromTop() || width < 2 * step) return shop.RoundedUp(width);
    const bool takesUsual = width > narrowBeam || (height > deep && width < thinChannel && shop.HasNewValues(ThroughGrout));
    return std::max(std::ceil((width - narrower) / step) * step, takesUsual ? forUsualBolts : 0);
}

// Rows that the user has ordered may need a longer plate than the beam does. Where its top has been told, it gets longer below.
// Returns by how much its middle has come to lie higher.
double holdOrderedRows(Workshop_c& shop, bool isTopTold, Plate_s& plate, BoltSpan_s& span) {
    const std::vector<double> rows = shop.BoltRows(span);
    if (rows.empty() || !shop.HasNewValues(ByEdgesAndNuts)) return 0;
    const double size = span.size > 0 ? span.size : shop.Usual(20, 0.75), usual = plate.height / 2;
    const auto needed = [&](double row) { return row + shop.EdgeOf(size) > usual ? row + 2 * size : usual; };
    const double above = needed(rows.back()), below = needed(-rows.front());
    plate.height = 2 * std::max(above, below);
    plate = shop.AsOrdered(plate);
    const bool hasOwnHeight = shop.order.parameters.Get(component::qz_joint_parameters_t::hpl) != component::UnsetDouble;
    if (!isTopTold || hasOwnHeight || !shop.HasNewValues(TopsAsTold)) return 0;
    if (span.fromTop) plate.height = above + below;
    const double higher = (span.fromTop ? above : usual) - plate.height / 2;  // rows that lie evenly stay in the middle of the plate
    plate.centre += plate.up * higher;
    if (span.fromTop) span.fromTop->first -= higher;
    if (span.overBeam) *span.overBeam -= higher;
    return higher;
}

// Whether the plate lies on a flange of the main part, with its height or its width across it. Not on the wall of a tube.
struct Flange_s {
    double width = 0;
    bool isAcrossHeight = false, isAcrossWidth = false;
    double low = 0, high = 0;  // of the web behind it, from the middle of the plate
    double middle = 0;         // of the flange

    bool IsOneSided() const { return std::min(width / 2 + low, width / 2 - high) < width / 4; }
    bool IsOfChannel() const { return std::abs((low + high) / 2 - middle) > width / 4; }
};

Flange_s flangeBehind(Workshop_c& shop, const Vector_c& at, const Vector_c& normal, const Vector_c& up) {
    constexpr double behind = 40, square = 0.999;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    if (!shop.HasNewValues(WithinWhatHolds) || axis.size() != 2) return {};
    const Section_s carrier = shop.SectionOf(main);
    const Vector_c along = Normalised(axis[1] - axis[0]), side = Cross(normal, up);
    if (std::abs(Dot(normal, carrier.up)) < square) return {};
    Flange_s flange{carrier.width, std::abs(Dot(along, side)) > square, std::abs(Dot(along, up)) > square};
    const Vector_c& across = flange.isAcrossHeight ? up : side;
    std::vector<double> walls;
    for (const double beside : {0, 25, -25, 50, -50}) {  // the web may have a hole there, for a beam that ends at it
        const Vector_c inside = at - normal * behind + along * beside;
        walls.clear();
        for (const Vector_c& p : shop.system.PiercingPoints(main, inside, inside + across)) walls.push_back(Dot(p - inside, across));
        if (walls.size() == 2) break;
    }
    if (walls.size() != 2) return {};
    std::tie(flange.low, flange.high) = std::minmax(walls[0], walls[1]);
    if (shop.HasNewValues(BesideTheWeb)) flange.middle = Dot(axis[0] - at, across);
    return flange;
}

// Whether a washer lies flat behind the flange, so far from its middle: it does beside the root of the web. Those in inches are wide: the
// whole of them lies flat where there is room for it.
bool isFlatBehind(Workshop_c& shop, const Plate_s& plate, const Vector_c& across, double aside, double size, bool withWholeWasher = false) {
    constexpr double wholeWasher = 1.07;  // in diameters
    const double uneven = withWholeWasher ? 0.05 : shop.HasNewValues(SawnAndDrilled) ? 0.4 : 0.5;
    const double washer = withWholeWasher ? wholeWasher * size : nutOf(shop, size);
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const auto thicknessAt = [&](double out) {
        const Vector_c p = plate.centre + across * out;
        std::vector<double> depths;
        for (const Vector_c& met : shop.system.PiercingPoints(main, p, p - plate.normal)) depths.push_back(Dot(p - met, plate.normal));
        std::ranges::sort(depths);
        return depths.size() < 2 ? 0 : depths[1] - depths[0];
    };
    constexpr double behind = 40, small = 12;
    const auto isBesideRoot = shop.IsBesideRoot(main, plate.centre - plate.normal * behind, across * aside, shop.WasherOf(size));
    if (isBesideRoot && (size <= small || !*isBesideRoot)) return *isBesideRoot;
    const double middle = thicknessAt(aside);  // some flanges get thinner outwards
    return thicknessAt(aside - washer) - middle < std::max(middle - thicknessAt(aside + washer), 0.0) + uneven;
}

// A column that leans aside has its web elsewhere behind each row of bolts.
bool leansAside(Workshop_c& shop, const Plate_s& plate) {
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    const double along = axis.size() == 2 ? std::abs(Dot(Normalised(axis[1] - axis[0]), plate.up)) : 1;
    return along > 0.9 && along < 0.999999;
}

// Above and below a narrow channel or tube there is room for the usual bolts, at the gauge that the column has for all beams.
void takeGaugeOfFlange(Workshop_c& shop, const Flange_s& flange, BoltSpan_s& span) {
    constexpr double nearlyInMiddle = 10;
    const double usual = shop.BoltSize(shop.Usual(20, 0.75));
    if (std::abs(flange.low + flange.high) > nearlyInMiddle) return;
    if (!span.isOutside || span.size >= usual || !shop.SetsOutFromTop() || !shop.HasNewValues(ByTheTables)) return;
    span.size = usual;
    span.width = std::max(span.width, shop.FlangeGauge(flange.width));
}

bool isPostOfTube(Workshop_c& shop, const Plate_s& plate) {
    const double least = shop.HasNewValues(ChevronsOfTube) ? 0.95 : Workshop_c::nearlyUpright;  // also square to a steep ramp
    return shop.HasNewValues(WholeRailings) && std::abs(Dot(plate.normal, shop.Upwards())) > least && shop.IsTube(plate.member);
}

// Where a post stands a little beside the web its plate lies over that all the same: on both sides there is room for bolts.
void layOverWeb(Workshop_c& shop, const Section_s& post, Flange_s& flange, Plate_s& plate) {
    constexpr double nearlyInMiddle = 1;
    const double web = (flange.low + flange.high) / 2,
                 needed = shop.RoundedUp(2 * std::abs(web) + std::max(post.height, post.width));  // to hold the post, too
    const bool isBeside = (flange.isAcrossHeight || flange.isAcrossWidth) && flange.low < flange.high && std::abs(web) > nearlyInMiddle;
    if (!isBeside || flange.IsOneSided() || needed > flange.width || !isPostOfTube(shop, plate) || !shop.HasNewValues(OverTheWeb)) return;
    const auto sizeOf = [&flange](Plate_s& one) -> double& { return flange.isAcrossHeight ? one.height : one.width; };
    Plate_s wider = plate;
    sizeOf(wider) = std::max(sizeOf(wider), needed);
    wider = shop.AsOrdered(wider);
    if (sizeOf(wider) < needed) return;
    plate = wider;
    plate.centre += (flange.isAcrossHeight ? plate.up : Cross(plate.normal, plate.up)) * web;
    flange.low -= web;
    flange.high -= web;
    flange.middle -= web;
}

// The plate is as wide as the bolts need that stand beside the root.
void keepOffRoot(Workshop_c& shop, const Flange_s& flange, const Vector_c& back, Plate_s& plate, BoltSpan_s& span) {
    const component::qz_screw_parameters_t& rows = shop.order.screws;
    const component::qz_joint_parameters_t& sizes = shop.order.parameters;
    const bool isPost = flange.isAcrossHeight && (span.isOutside || shop.HasNewValues(SawnAndDrilled)) && !span.fromTop;
    const bool isOrdered = isPost ? rows.Get(rows.lbd[0]) != component::UnsetDouble || sizes.Get(sizes.hpl) != component::UnsetDouble
                                  : rows.Get(rows.lwd[0]) != component::UnsetDouble || shop.Given("bpl1");
    const bool hasTwo = isPost ? span.rows == 2 : flange.isAcrossWidth && span.columns == 2;
    if (!hasTwo || isOrdered || !shop.HasNewValues(ClearOfAll)) return;
    double &between = isPost ? span.height : span.width, &size = isPost ? plate.height : plate.width;
    const Vector_c across = isPost ? plate.up : Cross(plate.normal, plate.up);
    if (!isPost) takeGaugeOfFlange(shop, flange, span);
    const double step = shop.Usual(5, 0.25), usual = span.size > 0 ? span.size : shop.Usual(20, 0.75),
                 farthest = !isPost && shop.HasNewValues(InReachOfWrenches) && leansAside(shop, plate) ? span.height / 2 : 0;
    const auto isFlatAt = [&](double row, double aside, double bolt, bool withWholeWasher) {
        Plate_s there = plate;
        there.centre += plate.up * row;
        const auto isFlat = [&](const Vector_c& way) { return isFlatBehind(shop, there, way, aside, bolt, withWholeWasher); };
        return isFlat(across) && (row == 0 || isFlat(-across));
    };
    constexpr double headsTouch = 1.7;  // between the middles of two bolts, in diameters
    const bool areTooClose = between < headsTouch * usual;
    std::vector<double> bolts{usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)};
    if (!shop.system.WorksInInches() && shop.HasNewValues(HeadsBesideRoots)) bolts.insert(bolts.end(), {10, 8});
    const auto isOffMember = [&](double apart, double bolt) {  // whose own flanges may be near, too
        BoltSpan_s there = span;
        there.size = bolt;
        (isPost ? there.height : there.width) = apart;
        return span.isOutside || !shop.HasNewValues(WholeRailings) || !meetFlange(shop, plate, back, there);
    };
    const auto findRoom = [&](bool mayMeetMember, bool withWholeWasher) {
        for (const double bolt : shop.BoltSizes(bolts))
            for (double apart = areTooClose ? shop.LeastPitch(bolt) : between;
                 bolt <= usual && apart + 2 * shop.EdgeOf(bolt) <= flange.width + 0.1; apart += step) {
                if (!isFlatAt(farthest, apart / 2, bolt, withWholeWasher) || !isFlatAt(-farthest, apart / 2, bolt, withWholeWasher))
                    continue;
                if (!mayMeetMember && !isOffMember(apart, bolt)) continue;
                span.size = bolt;
                between = apart;
                const double needed = std::ceil((apart + 2 * shop.EdgeOf(bolt)) / step - 0.01) * step;
                if (needed > size) size = std::min(needed, flange.width);
                return true;
            }
        return false;
    };
    const bool hasWideWashers = isPost && span.isOutside && shop.system.WorksInInches() && shop.HasNewValues(RoomForNuts);
    if ((hasWideWashers && findRoom(false, true)) || findRoom(false, false) || findRoom(true, false)) return;
    if (isPostOfTube(shop, plate)) throw Refused_s{flangeTooNarrow};
    if (shop.IsSmallFlange(flange.width)) span.size = shop.SmallestInFlange();
}

// Holes keep their distance to the ends of a plate that is low, as between the flanges of a small beam.
void keepOffEnds(Workshop_c& shop, const Plate_s& plate, BoltSpan_s& span) {
    const bool isOrdered = shop.order.screws.Get(shop.order.screws.lbd[0]) != component::UnsetDouble;
    if (span.fromTop || span.rows < 2 || isOrdered || !shop.HasNewValues(ClearOfAll)) return;
    const double step = shop.Usual(5, 0.25), usual = span.size > 0 ? span.size : shop.Usual(20, 0.75);
    for (const double size : shop.BoltSizes({usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)})) {
        const double most = std::floor((plate.height - 2 * shop.EdgeOf(size)) / step + 0.01) * step;
        if (size > usual || most < std::min(span.height, 2.4 * size)) continue;
        span.size = size;
        span.height = std::min(span.height, most);
        return;
    }
}

// Bolts keep to it, on both sides of its web or in front of a channel's, however wide the member is that ends there.
void keepToFlange(Workshop_c& shop, const Flange_s& flange, const Plate_s& plate, BoltSpan_s& span) {
    if (!flange.isAcrossHeight && !flange.isAcrossWidth) return;
    double& between = flange.isAcrossHeight ? span.height : span.width;
    const double usual = span.size > 0 ? span.size : shop.Usual(20, 0.75), step = shop.Usual(5, 0.25), half = flange.width / 2,
                 lowEdge = flange.middle - half, highEdge = flange.middle + half;
    const bool isOneSided = flange.IsOneSided();
    if (!isOneSided && between / 2 + shop.EdgeOf(usual) <= half + 0.1) return;
    const bool isWebAcross =
        flange.isAcrossHeight && flange.IsOfChannel() && shop.HasNewValues(RoomForNuts);  // of the post: bolts stand on both sides of it
    if (isOneSided && !span.isOutside && !isWebAcross) return;                            // the member's own web would be in the way
    const double way = flange.low + flange.high < 0 ? 1 : -1;                             // from the web
    double edge = 0, row = 0;
    if (isOneSided) {
        const double from = way > 0 ? flange.high : lowEdge, to = way > 0 ? highEdge : flange.low;
        row = shop.Nearest((from + to) / 2, step);
        edge = std::min(row - from, to - row);
        if (shop.HasNewValues(WholeRailings))
            edge = std::min(edge, (flange.isAcrossHeight ? plate.height : plate.width) / 2 - std::abs(row));
        if (flange.isAcrossHeight)
            span.fromTop = {row, 1, 0};
        else
            span.aside = row;
        (flange.isAcrossHeight ? span.rows : span.columns) = 1;
        between = 0;
    } else {
        between = shop.FlangeGauge(flange.width);
        edge = half - between / 2;
        if (flange.isAcrossHeight) span.fromTop.reset();
    }
    span.size = usual;
    const Vector_c fromWeb = (flange.isAcrossHeight ? plate.up : Cross(plate.normal, plate.up)) * way;
    const auto hasRoom = [&] {
        const bool isBesideRoot =
            !isOneSided || !shop.HasNewValues(WholeRailings) || isFlatBehind(shop, plate, fromWeb, row * way, span.size);
        return isBesideRoot && shop.EdgeOf(span.size) <= edge + 0.5;
    };
    for (const double smaller : {shop.Usual(16, 0.625), shop.Usual(12, 0.5), shop.SmallestBolt()})
        if (!hasRoom()) span.size = std::min(span.size, smaller);
    if (isOneSided && !hasRoom() && isPostOfTube(shop, plate)) throw Refused_s{flangeTooNarrow};
}

// A column that has been moved aside has the web of the beam above it elsewhere than behind its middle. Its rows of bolts stand on both
// sides of that, or else beside it.
void keepOffWebBehind(Workshop_c& shop, const Flange_s& flange, const Plate_s& plate, BoltSpan_s& span) {
    constexpr double nearlyInMiddle = 1, leastPitch = 2.5;
    const double web = (flange.low + flange.high) / 2, way = web > 0 ? -1 : 1, step = shop.Usual(5, 0.25);
    const bool isAside = (flange.isAcrossHeight || flange.isAcrossWidth) && flange.low < flange.high && std::abs(web) > nearlyInMiddle,
               isOrdered = shop.HasOrderedRows() || shop.order.screws.Get(shop.order.screws.lwd[0]) != component::UnsetDouble;
    const bool areRowsFree = flange.isAcrossWidth && shop.HasNewValues(ByTheTables);  // only the columns move
    const bool isUsual = ((span.rows == 2 && !span.fromTop) || areRowsFree) && span.columns == 2 && span.aside == 0 && !span.isOutside;
    if (!isAside || !isUsual || isOrdered || !shop.HasNewValues(EqualAnywhere)) return;
    const Vector_c across = flange.isAcrossHeight ? plate.up : Cross(plate.normal, plate.up);
    Plate_s there = plate;
    there.centre += across * web;
    const double usual = span.size > 0 ? span.size : shop.Usual(20, 0.75);
    for (const double size : shop.BoltSizes({usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)})) {
        const double edge = std::floor((flange.width / 2 - shop.EdgeOf(size)) / step + 0.01) * step;  // of the flange, from its web
        const auto isFlat = [&](double out, double side) { return out <= edge && isFlatBehind(shop, there, across * side, out, size); };
        if (size > usual) continue;
        if (flange.isAcrossWidth) {  // the column's own web stands between them
            const double most = plate.width / 2 - shop.EdgeOf(size) + 0.1, far = span.width / 2 + std::abs(web);
            double near = span.width / 2;
            while (near <= most && !isFlat(near - std::abs(web), -way)) near += step;
            if (near > most || !isFlat(far, way)) continue;
            span.aside = -way * (near - span.width / 2) / 2;
            span.width = near + span.width / 2;
        } else {
            const double farthest = span.height / 2, far = std::min(farthest + std::abs(web), edge),
                         onBothSides = std::min(std::floor((farthest - std::abs(web)) / step + 0.01) * step, edge);
            double from = -onBothSides;
            if (onBothSides <= 0 || !isFlat(onBothSides, way)) {
                from = size;
                while (from < far && !isFlat(from, way)) from += step;
            }
            const double to = from < 0 ? onBothSides : far, pitch = to - from;
            if (pitch < leastPitch * size) continue;
            span.fromTop = {web + (way > 0 ? to : -from), 2, pitch};
        }
        span.size = size;
        return;
    }
}

// On the back of a channel no flange is in the way of the plate, but the nuts lie between the two behind it.
void keepOffFlangesBehind(Workshop_c& shop, const Plate_s& plate, BoltSpan_s& span) {
    if (span.rows != 2 || span.fromTop || span.isOutside || shop.HasOrderedRows() || !shop.HasNewValues(LevelUnderNuts)) return;
    const double step = shop.Usual(5, 0.25), usual = span.size > 0 ? span.size : shop.Usual(20, 0.75), half = span.height / 2;
    for (const double size : shop.BoltSizes({usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)})) {
        const auto nearest = [&](const Vector_c& way) {  // to where it would be
            double row = half;
            while (row > 0 && !isFlatBehind(shop, plate, -way, -row, size)) row -= step;
            return row;
        };
        const double above = nearest(plate.up), below = nearest(-plate.up);
        if (size > usual || above + below < shop.LeastPitch(size)) continue;
        if (above == half && below == half) return;
        span.fromTop = {above, 2, above + below};
        span.size = size;
        return;
    }
}

// At whose web a post ends, as beside a window
std::optional<Section_s> flatRailAt(Workshop_c& shop, const Meeting_s& meeting) {
    constexpr double upright = 0.999, level = 0.1;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    if (!shop.HasNewValues(OneByOne) || axis.size() != 2 || shop.IsTube(main)) return {};
    const Section_s rail = shop.SectionOf(main);
    const bool liesFlat =
        std::abs(Dot(rail.up, meeting.back)) < level && std::abs(Dot(Normalised(axis[1] - axis[0]), meeting.back)) < level;
    return liesFlat && std::abs(Dot(meeting.back, shop.Upwards())) > upright ? std::optional(rail) : std::nullopt;
}

// A post of an angular section that a beam crosses askew: bolts beside the web of that find room only on a plate that lies as it does.
bool isTurnedUnder(Workshop_c& shop, int post, const Vector_c& up, const Vector_c& alongBeam) {
    constexpr double least = 0.03;  // sine
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    if (!shop.HasNewValues(UnderSkewBeams) || shop.DiameterOf(post) > 0 || shop.IsTube(main) || Length(alongBeam) < 0.1) return false;
    const double turn = std::abs(Dot(up, Normalised(alongBeam)));
    return std::min(turn, std::sqrt(std::max(1 - turn * turn, 0.0))) > least;
}

// The plate of a post lies as the beam does, however the post is turned about its axis where nobody sees that: of a round one along it, of
// a square one across it.
Vector_c upOf(Workshop_c& shop, int secondary, const Meeting_s& meeting, const Section_s& section) {
    const Vector_c up = SquareTo(meeting.back, section.up);
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    if (!shop.HasNewValues(EqualAnywhere) || axis.size() != 2) return up;
    const Vector_c way = Normalised(axis[1] - axis[0]), along = way - meeting.back * Dot(way, meeting.back);
    constexpr double upright = 0.999;
    const bool isSquare = std::abs(section.height - section.width) < 0.1 && shop.HasNewValues(SquareAnywhere) && shop.IsTube(secondary),
               isPost = std::abs(Dot(meeting.back, shop.Upwards())) > upright &&
                        std::abs(Dot(way, meeting.back)) < (shop.HasNewValues(SmallHoles) ? 0.7 : 0.1);
    if (shop.IsTube(secondary) && flatRailAt(shop, meeting)) return Normalised(along);  // bolts stand beside it
    if (isPost && isTurnedUnder(shop, secondary, up, along)) {
        const Vector_c way = Normalised(along), across = Cross(meeting.back, way);
        const Vector_c& nearest = !isSquare && std::abs(Dot(up, way)) > std::abs(Dot(up, across)) ? way : across;
        return nearest * std::copysign(1, Dot(nearest, up));
    }
    if (shop.DiameterOf(secondary) == 0)
        return isSquare && isPost && std::abs(Dot(up, Normalised(along))) > upright ? Normalised(Cross(meeting.back, up)) : up;
    return Length(along) < 0.1 ? up : Normalised(along);
}

// How far the plate stands above the beam, where the user or a floor on the beam tells that.
std::optional<double> overTop(Workshop_c& shop, bool isAroundTube) {
    if (const std::optional<double> ordered = shop.Given("over_top")) return ordered;
    const bool hasFloor = shop.Ordered("__floor") > 0 && !isAroundTube && shop.HasNewValues(LevelUnderNuts);
    return hasFloor ? std::optional(0.0) : std::nullopt;
}

// The plate on the head of a column takes its place from the column.
void keepToSteel(Workshop_c& shop, const Vector_c& inside, const Vector_c& up, double& low, double& high) {
    const std::vector<Vector_c> ends = shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), inside, inside + up);
    if (ends.size() != 2) return;
    const auto [from, to] = std::minmax({Dot(ends[0] - inside, up), Dot(ends[1] - inside, up)});
    low = std::max(low, from);
    high = std::min(high, to);
}

// Where a column ends at the top of a channel or a tube there is no steel for bolts above that, and under a floor no room: they stand
// beside it, on its flange or web.
std::optional<BoltSpan_s> besideAtHead(Workshop_c& shop, const Vector_c& at, const Vector_c& normal, const Vector_c& up, double apart,
                                       double width, double most) {
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    if (axis.size() != 2 || most <= width || !shop.HasNewValues(LevelUnderNuts)) return {};
    auto [low, high] = std::minmax({Dot(axis[0] - at, up), Dot(axis[1] - at, up)});
    if (shop.HasNewValues(UnderTwoBeams)) keepToSteel(shop, at - normal, up, low, high);
    const double usual = shop.BoltSize(shop.Usual(20, 0.75)), weld = shop.Usual(5, 0.1875), step = shop.Usual(5, 0.25),
                 room = shop.Usual(60, 2.5);
    const bool isUnderFloor = overTop(shop, false) && shop.HasNewValues(BesideTheWeb);
    const double edge = shop.HasNewValues(TubesAtHeads) ? shop.EdgeOf(usual) : shop.LeastEdgeOf(usual);
    if (std::min(-low, high) >= apart / 2 + edge && !isUnderFloor) return {};
    std::optional<BoltSpan_s> oneRow;  // of a small tube
    for (const double size : shop.BoltSizes({usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)})) {
        const auto within = [&](double room) { return std::floor((room - 2 * shop.EdgeOf(size)) / step + 0.01) * step; };
        const BoltSpan_s span{.height = within(2 * std::min(-low, high)), .width = std::min(width + room, within(most)), .size = size};
        if (span.width / 2 < width / 2 + weld + nutOf(shop, size)) continue;
        if (span.height >= shop.LeastPitch(size)) return span;
        if (span.height > 0 && size < usual && shop.HasNewValues(TubesAtHeads))
            oneRow = {.height = 0, .width = span.width, .rows = 1, .size = size};
    }
    return oneRow;
}

// On the back of a channel no flange is in the way of a plate, but the nuts around a tube lie between the two behind it.
void keepToBack(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& x, double lean, Reach_s& above,
                Reach_s& below) {
    if (above.overhang || below.overhang || !shop.HasNewValues(RoomForNuts)) return;
    std::vector<double> depths;
    for (const Vector_c& p : shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), meeting.at, meeting.at - normal))
        depths.push_back(Dot(meeting.at - p, normal));
    if (depths.size() != 2 || std::ranges::max(depths) > thickestWeb) return;
    const Meeting_s behind{meeting.at - normal * std::ranges::max(depths), -normal};
    const double usual = shop.Usual(20, 0.75), beyondNut = shop.EdgeOf(usual) - nutOf(shop, usual);
    for (const auto& [side, way] : {std::pair(&above, x), {&below, -x}})
        if (const Reach_s inside = ReachOf(shop, behind, -normal, way, side->flat, lean); inside.overhang)
            side->flat = std::min(side->flat, inside.flat + beyondNut);
}

Plate_s plateFor(Workshop_c& shop, int secondary, int platesBefore, BoltSpan_s& span) {
    Meeting_s meeting = MeetingOf(shop, secondary);
    const Section_s section = shop.SectionAt(secondary, meeting.at, meeting.back);
    const Vector_c up = upOf(shop, secondary, meeting, section), normal = FaceNormal(shop, meeting, up);
    meeting.at = besideRoot(shop, meeting, normal, SquareTo(normal, section.up));
    const auto onFace = [&](const Vector_c& v) { return v - meeting.back * (Dot(v, normal) / Dot(meeting.back, normal)); };

    // A sloping or skew secondary is cut slantwise, and its end is larger than its section. That of a tapered one lies beside the axis.
    const Vector_c x = Normalised(onFace(up)), y = Cross(normal, x), wide = onFace(Cross(meeting.back, up) * section.width);
    const Vector_c own = SquareTo(meeting.back, section.up);
    const bool isTurned = isTurnedUnder(shop, secondary, own, up);
    const auto reach = [corners = section.CornersOn(normal, meeting.back, isTurned ? own : up)](const Vector_c& way) {
        double farthest = 0;
        for (const Vector_c& corner : corners) farthest = std::max(farthest, Dot(corner, way));
        return farthest;
    };
    const double top = reach(x), bottom = reach(-x), height = shop.RoundedUp(top + bottom),
                 ownWidth = barFor(shop, isTurned ? reach(y) + reach(-y) : std::abs(Dot(wide, y)), section.height);
    double width = flatWidth(shop, meeting, normal, y, ownWidth);
    const Vector_c inside = meeting.at + meeting.back * behindCope(shop, secondary) + y * (section.width / 4);
    const bool isTube = shop.IsEnclosed(secondary, inside, y * section.width),  // nobody gets at nuts in it
        isNarrow = !isTube && hasRoomForOneColumn(shop, secondary, meeting.back, meeting.at, y, ownWidth * 0.55) &&
                   isWebBehind(shop, meeting, normal, y);
    const bool isHollow = isTube && shop.system.PiercingPoints(secondary, inside, inside + y).size() >= 4;  // no flat bar
    constexpr double endOfBolt = 45;  // over which a tube leans that slopes or runs askew
    const auto roomTo = [&](const Vector_c& side) {
        const double lean = std::abs(Dot(meeting.back, side) / Dot(meeting.back, normal)) * endOfBolt;
        return shop.Usual(60, 2.5) + (lean > 2 && shop.HasNewValues(ByTheTables) ? 2 * shop.RoundedUp(lean) : 0);
    };
    const double aroundTube = isTube || isNarrow ? roomTo(x) : 0, asideOfTube = isTube || isNarrow ? roomTo(y) : 0;
    const bool isFlush = shop.Ordered("__flush_head") > 0 && shop.HasNewValues(UnderTwoBeams);  // with both sides of the column
    const double beyond = isFlush ? 0 : shop.Usual(20, 0.75), wanted = (height + (aroundTube > 0 ? 2 * aroundTube : beyond)) / 2;
    const bool isSquare = Dot(meeting.back, normal) > 0.9999,  // or a beam of three rows and more that runs askew
        isDeep = section.height > 12 * Workshop_c::inch && shop.HasNewValues(ByTheTables),
               isLevel = (isSquare || (isDeep && std::abs(Dot(meeting.back, x)) < 0.01)) && std::abs(Dot(wide, x)) < 0.1;
    const bool isFromTop = shop.SetsOutFromTop() && isLevel && !isTurned && aroundTube == 0 &&
                           !(isFlush && shop.HasNewValues(RoomForNuts));  // so the plate is, too, not by halves of its height
    const double usualAbove = isFromTop ? section.height / 2 + shop.Usual(10, 0.375) : wanted + (top - bottom) / 2,
                 usualBelow = 2 * wanted - usualAbove;
    std::optional<double> aboveBeam = overTop(shop, aroundTube > 0);
    double wantedAbove = aboveBeam ? std::max(top + *aboveBeam, height / 4) : usualAbove, wantedBelow = usualBelow;
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    if (const std::optional<Section_s> rail = flatRailAt(shop, meeting); rail && std::abs(Dot(rail->up, x)) > 0.999) {
        const double toMiddle = Dot(axis[0] - meeting.at, x);  // the plate ends with it: cladding lies there
        wantedAbove = std::min(wantedAbove, rail->height / 2 + toMiddle);
        wantedBelow = std::min(wantedBelow, rail->height / 2 - toMiddle);
    }
    Reach_s above{wantedAbove}, below{wantedBelow};
    const double rise = axis.size() > 1 ? std::abs(Dot(Normalised(axis[1] - axis[0]), x)) : 1;
    const auto keepBetweenFlanges = [&](double plateWidth) {
        if (rise >= 0.7) return;  // along a column there are none in the way
        const double lean = plateWidth / 2 * rise / std::sqrt(1 - rise * rise);
        above = ReachOf(shop, meeting, normal, x, wantedAbove, lean);
        below = ReachOf(shop, meeting, normal, -x, wantedBelow, lean);
        if (isHollow) keepToBack(shop, meeting, normal, x, lean, above, below);
        if (above.flat + below.flat < height / 4) above = below = {wanted};  // less would hold no bolts
    };
    keepBetweenFlanges(width);
    Flange_s flange = flangeBehind(shop, meeting.at, normal, x);
    const bool isOnWeb = !flange.isAcrossWidth && !flange.isAcrossHeight && rise > 0.999 && shop.HasNewValues(TubesAtHeads);
    const double mostBeside = flange.isAcrossWidth        ? flange.width
                              : isOnWeb && aroundTube > 0 ? flatWidth(shop, meeting, normal, y, ownWidth + 2 * asideOfTube)
                                                          : 0;
    const std::optional<BoltSpan_s> atHead =
        aroundTube > 0 ? besideAtHead(shop, meeting.at, normal, x, height + aroundTube, ownWidth, mostBeside) : std::nullopt;
    const double besideTube = atHead ? std::min(ownWidth + 2 * asideOfTube, mostBeside) : ownWidth + 2 * asideOfTube;
    const bool isFlangeTooNarrow = flange.isAcrossHeight && aroundTube > 0 && height + 2 * aroundTube > flange.width;
    if (isFlangeTooNarrow || atHead) above = below = {(height + shop.Usual(20, 0.75)) / 2};
    if (atHead && shop.HasNewValues(BesideTheWeb)) {
        aboveBeam = overTop(shop, false);
        if (aboveBeam) above = {top + *aboveBeam};
    }
    const Meeting_s middle{meeting.at + x * ((above.flat - below.flat) / 2), meeting.back};
    const bool hasBoltsBeside =  // a web is too low for bolts above and below the tube
        aroundTube > 0 && above.flat + below.flat < height + 2 * aroundTube - 1 &&
        flatWidth(shop, middle, normal, y, besideTube) == besideTube;
    if (hasBoltsBeside) {
        width = besideTube;
        if (!isFlangeTooNarrow) keepBetweenFlanges(width);
    }
    for (Reach_s* side : {&above, &below})
        if (side->overhang) takeWholeFlange(shop, secondary, section, Dot(x, up), side->flat);
    Plate_s plate = shop.AsOrdered({secondary, meeting.at + x * ((above.flat - below.flat) / 2), normal, x, shop.Usual(10, 0.375), width,
                                    above.flat + below.flat, platesBefore});
    if (aboveBeam) plate.centre = meeting.at + x * (above.flat - plate.height / 2);  // whatever height is ordered
    if (above.overhang) Cope(shop, secondary, meeting, normal, section, up, meeting.at + x * above.flat, *above.overhang);
    if (below.overhang) Cope(shop, secondary, meeting, normal, section, -up, meeting.at - x * below.flat, *below.overhang);
    const double sameWay = std::abs(Dot(y, Cross(meeting.back, up)));
    if (shop.HasNewValues() && !hasBoltsBeside && rise >= 0.7 && plate.width < ownWidth - 1 && sameWay > 0.999)
        trimFlanges(shop, meeting, y, section, plate);
    plate.centre += (meeting.back / Dot(meeting.back, normal) - normal) * plate.thickness;  // the axis meets the middle of its front
    const double step = shop.Usual(10, 0.5);
    span.height = shop.Nearest(std::min(height, plate.height) * 0.6, step);
    if (const double needed = shop.FitAcross(span, plate.width); needed > plate.width) {
        const bool isBar = shop.HasNewValues(ByTheTables) && shop.SetsOutFromTop();
        plate.width = flatWidth(shop, meeting, normal, y, isBar ? barFor(shop, needed) : shop.RoundedUp(needed));
        plate = shop.AsOrdered(plate);
    }
    plate.centre += normal * bulgeBefore(shop, plate);
    span.isOutside = aroundTube > 0;
    const double noise = shop.HasNewValues(ByTheTables) ? 0.1 : 0;
    if (aroundTube > 0 && plate.height + noise >= height + 2 * aroundTube) span.height = height + aroundTube;
    if (hasBoltsBeside && plate.width >= besideTube) span.width = ownWidth + asideOfTube;
    if (hasBoltsBeside && atHead) {
        span.height = std::min(span.height, atHead->height);
        span.width = atHead->width;
        span.rows = atHead->rows;
        span.size = atHead->size;
    }
    if (aroundTube == 0 && hasRoomForOneColumn(shop, secondary, meeting.back, plate.centre, y, span.width)) span.columns = 1;
    if (aroundTube == 0 && isLevel) {
        const double topOfBeam = Dot(meeting.at - plate.centre, x) + section.height / 2;
        takeRowOverBeam(shop, plate, topOfBeam, span);
        shop.SetOutFromTop(span, topOfBeam, section.height);
        if (span.overBeam && !span.fromTop)
            span.fromTop = {topOfBeam - (section.height - span.height) / 2, span.rows, span.height / std::max(span.rows - 1, 1)};
    }
    if (aroundTube == 0 && !isLevel) shop.SetOutEvenly(span, section.height);
    if (aroundTube == 0 && !isLevel && shop.Given("first_row") && shop.HasNewValues(WholeFlanges)) {
        const Vector_c axisInFront = meeting.at + meeting.back * (plate.thickness / Dot(meeting.back, normal));
        shop.SetOutFromTop(span, Dot(axisInFront - plate.centre, x) + top, top + bottom);
    }
    if (span.fromTop && !shop.Given("first_row") && std::abs(Dot(normal, shop.Upwards())) > Workshop_c::nearlyUpright &&
        shop.HasNewValues(WhereTheyStand)) {
        span.fromTop.reset();  // a post has no top: its rows stand on both sides of the beam's web
        if (flange.isAcrossHeight)
            span.height = shop.FlangeGauge(flange.width);
        else
            shop.SetOutEvenly(span, section.height);
    }
    std::optional<Rows_s> ordered = span.fromTop;
    if (span.columns == 1 && plate.width > 2 * shop.EdgeOf(shop.Usual(20, 0.75))) span.size = 0;  // in the middle there is room for these
    const bool isBetweenFlanges = aroundTube == 0 && shop.HasNewValues(ByTheTradesGauges);
    const bool areBeyondMember = aroundTube > 0 && span.height > height && shop.HasNewValues(ByTheTables);
    if (!areBeyondMember && (above.overhang || below.overhang || isBetweenFlanges || slopeOf(plate, meeting.back) > 0.05))
        keepOffFlanges(shop, plate, meeting.back, span);
    const bool isOverWeb = flange.isAcrossHeight && flange.low < 0 && flange.high > 0 && span.rows == 1 && !span.fromTop && aroundTube == 0;
    if (isOverWeb && shop.HasNewValues(HeadsBesideRoots) &&
        !shop.HasOrderedRows()) {  // of the beam: a small post takes two rows of small bolts
        span.rows = 2;
        span.size = shop.SmallestBolt();
        span.height = shop.FlangeGauge(flange.width);
        keepOffFlanges(shop, plate, meeting.back, span);
    }
    if (shop.HasOrderedRows() && aroundTube == 0) {
        const double higher = above.overhang || below.overhang ? 0 : holdOrderedRows(shop, aboveBeam.has_value(), plate, span);
        if (ordered) ordered->first -= higher;
        if (meetFlange(shop, plate, meeting.back, span)) shop.system.Warn("bolts_meet_flange");
    }
    layOverWeb(shop, section, flange, plate);
    const bool startsOnFlange = shop.HasNewValues(SawnAndDrilled);  // which may be narrower than the member
    if (!startsOnFlange) keepOffRoot(shop, flange, meeting.back, plate, span);
    keepToFlange(shop, flange, plate, span);
    if (startsOnFlange) keepOffRoot(shop, flange, meeting.back, plate, span);
    keepOffEnds(shop, plate, span);
    keepOffWebBehind(shop, flange, plate, span);
    if (rise < 0.7 && flange.width == 0 && !above.overhang && !below.overhang) keepOffFlangesBehind(shop, plate, span);
    takeSecondBolt(shop, plate, meeting.back, span);
    const bool isAsOrdered = ordered && span.fromTop && std::abs(span.fromTop->first - ordered->first) < 0.1;
    if (!isAsOrdered && shop.HasOrderedFirst(span) && shop.HasNewValues(ClearOfAll)) shop.system.Warn("first_row_has_no_room");
    return plate;
}

// Whether the plate lies on the wall of a tube, where nobody gets at the nuts.
bool isClosedBehind(Workshop_c& shop, const Plate_s& plate) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    std::vector<double> depths;
    for (const Vector_c& p : shop.system.PiercingPoints(main, plate.centre, plate.centre - plate.normal * Meeting_s::reach))
        if (const double depth = Dot(plate.centre - p, plate.normal); depth > -1) depths.push_back(depth);
    if (depths.size() < 4 || axis.size() < 2) return false;
    std::ranges::sort(depths);
    const Vector_c inside = plate.centre - plate.normal * ((depths[1] + depths[2]) / 2),
                   aside = Normalised(Cross(axis[1] - axis[0], plate.normal));
    bool isWallThere[2] = {};
    for (const Vector_c& p : shop.system.PiercingPoints(main, inside, inside + aside * Meeting_s::reach))
        isWallThere[Dot(p - inside, aside) > 0] = true;
    return isWallThere[0] && isWallThere[1];
}

bool lieOnOneWeb(const Plate_s& a, const Plate_s& b) {
    const Vector_c between = b.centre - a.centre;
    return Dot(a.normal, b.normal) < -0.9999 && std::abs(Dot(a.up, b.up)) > 0.9999 && std::abs(Dot(between, a.normal)) < thickestWeb &&
           std::abs(Dot(between, a.up)) < (a.height + b.height) / 2 &&
           std::abs(Dot(between, Cross(a.normal, a.up))) < (a.width + b.width) / 2;
}

struct End_s {
    Plate_s plate;
    BoltSpan_s span{};
    int id = 0;
    bool isBolted = false;
    std::optional<double> ownRow{};  // of bolts that hold this plate alone, from its middle
};

// Of two plates that share bolts the narrower one tells how far apart they may be.
void keepToNarrower(Workshop_c& shop, const Plate_s& other, BoltSpan_s& span) {
    const bool isOrdered = shop.order.screws.Get(shop.order.screws.lwd[0]) != component::UnsetDouble;
    const double edge = shop.EdgeOf(shop.BoltSize(span.size > 0 ? span.size : shop.Usual(20, 0.75)));
    if (isOrdered || span.columns != 2 || !shop.HasNewValues(SawnAndDrilled) || span.width / 2 + edge <= other.width / 2 + 0.1) return;
    BoltSpan_s narrower = span;
    if (shop.FitAcross(narrower, other.width) > other.width + 0.1) return;
    span.width = std::min(span.width, narrower.width);
    span.size = narrower.size;
}

struct Room_s {  // for the middles of bolts, by their height
    double low = 0, high = 0;
    double Length() const { return high - low; }
    double Middle() const { return (low + high) / 2; }
};

struct HeldRows_s {
    std::vector<size_t> ends;  // whose plates they hold
    double middle = 0, height = 0;
    int count = 1;
    double size = 0;
};

// The way of a beam that shares its bolts with one on the other side, which may leave the web at an angle
Vector_c wayBeyond(Workshop_c& shop, const Plate_s& plate) {
    const std::vector<Vector_c> axis = shop.system.CenterLine(plate.member);
    if (axis.size() != 2 || !shop.HasNewValues(SkewBehindWeb)) return plate.normal;
    const Vector_c way = Normalised(axis[1] - axis[0]);
    return Dot(way, plate.normal) < 0 ? -way : way;
}

// Of two beams at different levels on one web: each hangs on bolts that have room between its own flanges. Where both have room they share
// them; others keep off the other one's plate. Heights are above the middle of the first plate.
class TwoLevels_c {
public:
    TwoLevels_c(Workshop_c& shop, const std::vector<End_s>& ends) : shop(shop), ends(ends), up(ends[0].plate.up) {}

    bool ShareAllRows() const {  // as those at one level do
        const End_s& smaller = ends[1].plate.height < ends[0].plate.height ? ends[1] : ends[0];
        const End_s& other = &smaller == &ends[0] ? ends[1] : ends[0];
        BoltSpan_s span = smaller.span;
        Plate_s beyond = smaller.plate;
        beyond.member = other.plate.member;
        beyond.normal = other.plate.normal;
        keepOffFlanges(shop, beyond, wayBeyond(shop, beyond), span);
        const std::vector<double> rows = shop.BoltRows(span);
        constexpr double nearly = 5;
        const double middle = HeightOf(smaller), way = Dot(smaller.plate.up, up);
        return rows.size() > 1 && std::ranges::all_of(ends, [&](const End_s& end) {
                   const Room_s room = RoomOf(end, SizeOf(span));
                   return std::ranges::all_of(
                       rows, [&](double row) { return middle + way * row > room.low - nearly && middle + way * row < room.high + nearly; });
               });
    }

    std::vector<HeldRows_s> Rows() const {  // none: there is no room
        const double usual = std::min(SizeOf(ends[0].span), SizeOf(ends[1].span));
        for (const double size : shop.BoltSizes({usual, shop.Usual(16, 0.625), shop.Usual(12, 0.5)}))
            if (std::vector<HeldRows_s> rows = RowsOf(size); size <= usual && !rows.empty()) return rows;
        return {};
    }

    double SizeOf(const BoltSpan_s& span) const { return shop.BoltSize(span.size > 0 ? span.size : shop.Usual(20, 0.75)); }
    double HeightOf(const End_s& end) const { return Dot(end.plate.centre - ends[0].plate.centre, up); }

    Room_s RoomOf(const End_s& end, double size) const {
        const Plate_s& plate = end.plate;
        const double middle = HeightOf(end), half = plate.height / 2 - shop.EdgeOf(size), taken = nutOf(shop, size),
                     column = end.span.columns > 1 ? end.span.width / 2 : 0;
        Room_s room{middle - half, middle + half};
        for (const double aside : {column - taken, column + taken, -column - taken, -column + taken}) {
            const Vector_c beside = plate.centre + plate.normal * behindCope(shop, plate.member) + Cross(plate.normal, plate.up) * aside;
            for (const Vector_c& p : shop.system.PiercingPoints(plate.member, beside, beside + up)) {
                const double flange = middle + Dot(p - beside, up);
                if (flange > middle)
                    room.high = std::min(room.high, flange - taken);
                else
                    room.low = std::max(room.low, flange + taken);
            }
        }
        return room;
    }

private:
    Room_s OffTheOther(Room_s room, const End_s& other, double size) const {
        const double middle = HeightOf(other), half = other.plate.height / 2 + nutOf(shop, size);
        if (room.Middle() > middle)
            room.low = std::max(room.low, middle + half);
        else
            room.high = std::min(room.high, middle - half);
        return room;
    }

    std::vector<HeldRows_s> RowsOf(double size) const {
        constexpr double leastPitch = 2.5, besideEachOther = 5;
        const double step = shop.Usual(5, 0.25), least = std::ceil(leastPitch * size / step - 0.01) * step;
        const auto pitchIn = [&](const Room_s& room) {
            return std::min(std::floor(room.Length() / step + 0.01) * step, std::max(least, shop.Usual(140, 6)));
        };
        const Room_s rooms[] = {RoomOf(ends[0], size), RoomOf(ends[1], size)};
        const Room_s common{std::max(rooms[0].low, rooms[1].low), std::min(rooms[0].high, rooms[1].high)};
        const Vector_c aside = Cross(ends[0].plate.normal, up);
        const bool mayShare = std::abs(Dot(ends[1].plate.centre - ends[0].plate.centre, aside)) < besideEachOther;
        if (mayShare && pitchIn(common) >= least) return {{{0, 1}, common.Middle(), pitchIn(common), 2, size}};
        std::vector<HeldRows_s> rows;
        if (mayShare && common.Length() >= 0) rows.push_back({{0, 1}, common.Middle(), 0, 1, size});
        for (const size_t i : {0, 1}) {
            const Room_s own = OffTheOther(rooms[i], ends[1 - i], size);
            if (own.Length() < 0) return {};
            if (pitchIn(own) >= least) {
                rows.push_back({{i}, own.Middle(), pitchIn(own), 2, size});
                continue;
            }
            const double row = own.Middle() > common.Middle() ? own.high : own.low;  // as far from the shared one as it gets
            if (rows.empty() || rows[0].ends.size() < 2 || std::abs(row - rows[0].middle) < least) return {};
            rows.push_back({{i}, row, 0, 1, size});
        }
        if (std::ranges::all_of(rows, [](const HeldRows_s& one) { return one.ends.size() > 1 || one.count > 1; }) && rows.size() > 2)
            rows.erase(rows.begin());  // each has enough of its own
        return rows;
    }

    Workshop_c& shop;
    const std::vector<End_s>& ends;
    const Vector_c up;
};

std::vector<HeldRows_s> rowsAtTwoLevels(Workshop_c& shop, const std::vector<End_s>& ends) {  // none: they are as of beams at one level
    const bool isPair = ends.size() == 2 && lieOnOneWeb(ends[0].plate, ends[1].plate);
    const bool isOrdered = shop.HasOrderedRows() || shop.Given("first_row");
    if (!isPair || isOrdered || !shop.HasNewValues(SawnAndDrilled)) return {};
    const auto isSquare = [&](const End_s& end) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(end.plate.member);
        return !end.span.isOutside && axis.size() == 2 && std::abs(Dot(Normalised(axis[1] - axis[0]), end.plate.normal)) > 0.999;
    };
    const TwoLevels_c levels(shop, ends);
    return std::ranges::all_of(ends, isSquare) && !levels.ShareAllRows() ? levels.Rows() : std::vector<HeldRows_s>();
}

// A tube hangs on one row above it and one below. Where a beam ends behind the web these go through its plate, too, or keep off that. The
// beam has more rows of its own as usual, where the plate of the tube doesn't stand.
std::vector<HeldRows_s> rowsBesideTube(Workshop_c& shop, std::vector<End_s>& ends) {  // none: they are as of others
    const auto isSquare = [&](const End_s& end) { return std::abs(Dot(wayBeyond(shop, end.plate), end.plate.normal)) > 0.999; };
    const bool isPair = ends.size() == 2 && ends[0].span.isOutside != ends[1].span.isOutside && lieOnOneWeb(ends[0].plate, ends[1].plate),
               isOrdered = shop.HasOrderedRows() || shop.Given("first_row") ||
                           shop.order.parameters.Get(component::qz_joint_parameters_t::hpl) != component::UnsetDouble;
    if (!isPair || isOrdered || !std::ranges::all_of(ends, isSquare) || !shop.HasNewValues(WhereTheyStand)) return {};
    const size_t ofTube = ends[0].span.isOutside ? 0 : 1, ofBeam = 1 - ofTube;
    End_s &tube = ends[ofTube], &beam = ends[ofBeam];
    if (tube.span.rows != 2 || tube.span.fromTop || tube.span.height < tube.plate.height / 2) return {};  // they stand beside it
    const TwoLevels_c levels(shop, ends);
    const double size = std::min(levels.SizeOf(tube.span), levels.SizeOf(beam.span)), taken = nutOf(shop, size),
                 edge = shop.EdgeOfTab(size), step = shop.Usual(5, 0.25), middle = levels.HeightOf(tube),
                 half = beam.plate.height / 2 + taken;
    const Room_s room = levels.RoomOf(beam, size);
    const auto isShared = [&](double row) { return row >= room.low && row <= room.high; };
    const auto rowTo = [&](double way) {
        double row = middle + way * tube.span.height / 2;
        while (!isShared(row) && std::abs(row - levels.HeightOf(beam)) < half) row += way * step;
        return row;
    };
    const double below = rowTo(-1), above = rowTo(1), low = std::min(middle - tube.plate.height / 2, below - edge),
                 high = std::max(middle + tube.plate.height / 2, above + edge);
    std::vector<HeldRows_s> rows;
    const auto add = [&](const std::vector<size_t>& held, double row) {  // to those below it, where it goes on with them
        const bool goesOn = !rows.empty() && rows.back().ends == held &&
                            (rows.back().count == 1 || std::abs(row - rows.back().middle - rows.back().height / 2 -
                                                                rows.back().height / (rows.back().count - 1)) < 0.1);
        if (!goesOn) {
            rows.push_back({held, row, 0, 1, size});
            return;
        }
        const double first = rows.back().middle - rows.back().height / 2;
        rows.back() = {held, (first + row) / 2, row - first, rows.back().count + 1, size};
    };
    const auto ofPlate = [&](double row) { return isShared(row) ? std::vector{ofTube, ofBeam} : std::vector{ofTube}; };
    add(ofPlate(below), below);
    add(ofPlate(above), above);
    std::vector<double> own = shop.BoltRows(beam.span);
    for (double& row : own) row = levels.HeightOf(beam) + row * Dot(beam.plate.up, ends[0].plate.up);
    std::erase_if(own, [&](double row) { return row > low - taken && row < high + taken; });
    const int shared = isShared(below) + isShared(above);
    if (shared + std::ssize(own) < 2) {  // elsewhere, where there is most room
        const Room_s under{room.low, low - taken}, over{high + taken, room.high}, &larger = under.Length() > over.Length() ? under : over;
        const double pitch = std::min(shop.AtMost(larger.Length(), step), shop.Usual(70, 3));
        own.clear();
        if (pitch >= shop.LeastPitch(size))
            own = {larger.Middle() - pitch / 2, larger.Middle() + pitch / 2};
        else if (larger.Length() >= 0)
            own = {larger.Middle()};
    }
    if (shared + std::ssize(own) < 2) return {};
    std::ranges::sort(own);
    for (const double row : own) add({ofBeam}, row);
    const double higher = (low + high) / 2 - middle;
    tube.plate.centre += ends[0].plate.up * higher;
    tube.plate.height = high - low;
    for (HeldRows_s& one : rows) one.middle -= ofTube == 0 ? higher : 0;  // from where the first plate is now
    return rows;
}

void boltRows(Workshop_c& shop, const std::vector<End_s>& ends, const HeldRows_s& rows) {
    const End_s& end = ends[rows.ends[0]];
    Plate_s field = end.plate;
    field.centre += ends[0].plate.up * (rows.middle - Dot(end.plate.centre - ends[0].plate.centre, ends[0].plate.up));
    field.height = rows.height + 4 * rows.size;
    BoltSpan_s span = end.span;
    span.fromTop.reset();
    span.height = rows.height;
    span.rows = rows.count;
    span.size = rows.size;
    for (const size_t i : rows.ends) keepToNarrower(shop, ends[i].plate, span);
    std::vector<int> parts{shop.order.joint.Get(component::qz_joint_t::main)};
    for (const size_t i : rows.ends) parts.push_back(ends[i].id);
    shop.MakeBolts(field, span, parts, shop.UsualBolts());
}

// In a column's web two beams share their bolts. One of them hangs on two of its own below both plates while the other is put up.
void lengthenOne(Workshop_c& shop, std::vector<End_s>& ends) {
    const double beyond = shop.EdgeOfTab(shop.BoltSize(shop.Usual(20, 0.75)));  // the other plate, and to the edge
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main));
    const bool isPossible = ends.size() == 2 && axis.size() == 2 && lieOnOneWeb(ends[0].plate, ends[1].plate);
    if (!isPossible || !shop.SetsOutFromTop() || shop.AsOrdered({.thickness = 1, .width = 1, .height = 1}).height != 1) return;
    const bool isColumn = std::abs(Dot(Normalised(axis[1] - axis[0]), ends[0].plate.up)) > 0.999;
    if (!isColumn || Dot(ends[0].plate.up, ends[1].plate.up) < 0 ||
        std::ranges::any_of(ends, [](const End_s& end) { return !end.span.fromTop; }))
        return;
    const auto bottom = [&](const End_s& end) { return Dot(end.plate.centre, ends[0].plate.up) - end.plate.height / 2; };
    End_s& lower = bottom(ends[0]) <= bottom(ends[1]) ? ends[0] : ends[1];
    const double step = shop.Usual(10, 0.5), lowest = shop.BoltRows(lower.span).front(),
                 distance = std::ceil((lowest + lower.plate.height / 2 + beyond) / step - 0.01) * step,  // between the rows
        more = distance - lowest - lower.plate.height / 2 + beyond;
    lower.plate.centre -= lower.plate.up * (more / 2);
    lower.plate.height += more;
    lower.span.fromTop->first += more / 2;
    if (lower.span.overBeam) *lower.span.overBeam += more / 2;
    lower.ownRow = beyond - lower.plate.height / 2;
}

// Where the axis of a member passes the end of the main part by as little as that is cut off square to its slope
Meeting_s meetingAtCorner(Workshop_c& shop, int member) {
    constexpr double slanting = 0.3;
    try {
        return MeetingOf(shop, member);
    } catch (const Refused_s&) {
        const int main = shop.order.joint.Get(component::qz_joint_t::main);
        const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(member);
        const double half = shop.SectionOf(main).height / 2;
        for (const auto& [end, other] : {std::pair(line.front(), line.back()), {line.back(), line.front()}})
            for (const auto& [corner, inside] : {std::pair(axis[0], axis[1]), {axis[1], axis[0]}}) {
                const Vector_c outwards = Normalised(corner - inside), back = Normalised(other - end), off = end - corner;
                const double beyond = Dot(off, outwards), aside = Length(off - outwards * beyond);
                if (beyond > 0 && beyond < half * slanting && aside < half && std::abs(Dot(back, outwards)) < slanting)
                    return {end, back, beyond};
            }
        throw;
    }
}

// At a column's head there may be no steel for the upper row. Small rafters hang on one row anyway as soon as they are a little steeper.
bool takeOneRow(Workshop_c& shop, BoltSpan_s& span) {
    const double small = shop.Usual(90, 3.5);
    if (span.rows != 2 || span.columns != 2 || span.fromTop || span.height > small || shop.HasOrderedRows()) return false;
    span.rows = 1;
    span.height = 0;
    return true;
}

void widenGauge(Workshop_c& shop, End_s& end, double least) {
    const bool isOrdered = shop.order.screws.Get(shop.order.screws.lwd[0]) != component::UnsetDouble;
    if (isOrdered || end.span.columns != 2 || end.span.width >= least) return;
    end.span.width = least;
    const double needed = least + 2 * shop.EdgeOf(shop.BoltSize(end.span.size > 0 ? end.span.size : shop.Usual(20, 0.75)));
    end.plate.width = std::max(end.plate.width, barFor(shop, needed));
}

// The web of a beam that comes askew, as a hip does to its ridge, leans over the bolts on one side of it: over their heads, or over nuts
// that belong to a beam beyond the other one's web as well.
void keepOffSkewWeb(Workshop_c& shop, End_s& end, bool hasNuts) {
    constexpr double least = 0.2, parallel = 0.99, play = 1;
    const Plate_s& plate = end.plate;
    const std::vector<Vector_c> axis = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main)),
                                line = shop.system.CenterLine(plate.member);
    if (!shop.HasNewValues(UnderSkewBeams) || axis.size() != 2 || line.size() != 2 || end.span.isOutside || shop.IsTube(plate.member))
        return;
    const Vector_c aside = Cross(plate.normal, plate.up), back = Normalised(line[1] - line[0]);
    const double lean = std::abs(Dot(back, aside) / Dot(back, plate.normal));
    if (lean < least || std::abs(Dot(Normalised(axis[1] - axis[0]), aside)) < parallel) return;
    const double size = shop.BoltSize(end.span.size > 0 ? end.span.size : shop.Usual(20, 0.75)),
                 web = shop.system.Value(plate.member, "WEB_THICKNESS") / 2 * std::sqrt(1 + lean * lean),
                 atHead = (hasNuts ? 0.95 : 0.8) * size * lean + shop.HeadOf(size), atTip = hasNuts ? 1.4 * size * lean + size / 2 : 0;
    widenGauge(shop, end, shop.AtLeast(2 * (web + std::max(atHead, atTip) + play), shop.Usual(5, 0.25)));
}

// The bolts of two beams that meet on a column stand beside the plates of their splice, however small the column is. Those of the splice
// are above them only in deep beams.
void keepOffSplice(Workshop_c& shop, End_s& end) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const double plate = shop.Usual(20, 0.75), step = shop.Usual(5, 0.25),
                 size = shop.BoltSize(end.span.size > 0 ? end.span.size : shop.Usual(20, 0.75)),
                 ofBolts = shop.SectionOf(main).height < 13 * plate ? 1.5 * plate : 0, widest = 2 * shop.SectionOf(end.plate.member).height;
    const bool isAlongHeight = std::abs(Dot(Normalised(axis[1] - axis[0]), end.plate.up)) > 0.7;
    double &between = isAlongHeight ? end.span.height : end.span.width, &length = isAlongHeight ? end.plate.height : end.plate.width;
    const double least = shop.AtLeast(2 * (plate + ofBolts + size), step);
    if (between >= least || shop.HasOrderedRows()) return;
    between = least;
    while (between < widest && meetFlange(shop, end.plate, end.plate.normal, end.span)) between += step;
    length = std::max(length, between + 2 * shop.EdgeOfTab(size));
}

// A small post has no room for bolts on both sides of a web that crosses it askew.
void tellWhereOnWeb(Workshop_c& shop, const End_s& end) {
    constexpr double deep = 40;  // more than any flange
    const int main = shop.order.joint.Get(component::qz_joint_t::main), post = end.plate.member;
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Vector_c along = SquareTo(end.plate.normal, Normalised(axis.back() - axis.front())), up = shop.SectionOf(post).up;
    if (!isTurnedUnder(shop, post, up, along)) return;
    const Vector_c aside = Cross(end.plate.normal, end.plate.up);
    for (const double row : shop.BoltRows(end.span))
        for (const double column : {-end.span.width / 2, end.span.width / 2}) {
            const Vector_c at = end.plate.centre + end.plate.up * row + aside * (end.span.aside + (end.span.columns > 1 ? column : 0));
            std::vector<double> depths;
            for (const Vector_c& p : shop.system.PiercingPoints(main, at, at - end.plate.normal))
                depths.push_back(Dot(at - p, end.plate.normal));
            std::ranges::sort(depths);
            if (depths.size() < 2 || depths[1] - depths[0] < deep) continue;
            const Vector_c across = Cross(end.plate.normal, along);
            const Vector_c& nearest = std::abs(Dot(up, along)) > std::abs(Dot(up, across)) ? along : across;
            const std::vector<Vector_c> line = shop.system.CenterLine(post);
            return shop.system.Warn("post_stands_askew", DegreesTo(nearest, up, Normalised(line.back() - line.front())));
        }
}

enum Rows_e { AllRows, OneRow, BesideTab };
void makeEndPlates(Workshop_c& shop, const std::vector<int>& members, Rows_e rowsAtHead = AllRows) {
    const component::qz_joint_t& joint = shop.order.joint;
    const size_t count = members.size();
    std::vector<End_s> ends(count);
    for (size_t i = 0; i < count; ++i) ends[i].plate = plateFor(shop, members[i], int(i), ends[i].span);
    if (rowsAtHead == OneRow && !std::ranges::all_of(ends, [&](End_s& end) { return takeOneRow(shop, end.span); }))
        throw Refused_s{"bolts_miss_part"};
    if (shop.next) keepOffSplice(shop, ends[0]);
    if (rowsAtHead == BesideTab) widenGauge(shop, ends[0], shop.Usual(80, 3));
    for (End_s& end : ends) keepOffSkewWeb(shop, end, count > 1);
    std::vector<HeldRows_s> atTwoLevels = rowsAtTwoLevels(shop, ends);
    if (atTwoLevels.empty()) atTwoLevels = rowsBesideTube(shop, ends);
    if (atTwoLevels.empty()) lengthenOne(shop, ends);
    const Floors_s floors = count == 1 ? FloorsUnder(shop, ends[0].plate, ends[0].span) : Floors_s();
    ends[0].plate.centre += ends[0].plate.normal * floors.thickness;
    for (End_s& end : ends) end.id = shop.MakePlate(end.plate, "END PLATE");
    for (const HeldRows_s& rows : atTwoLevels) boltRows(shop, ends, rows);
    if (!atTwoLevels.empty()) return;

    // Plates on both sides of a web share the bolts of the smaller one.
    const auto heightOf = [](const End_s& end) { return end.plate.height; };
    if (!shop.HasNewValues(InTheirOrder)) std::ranges::stable_sort(ends, {}, heightOf);
    for (End_s& first : ends) {
        if (first.isBolted) continue;
        const auto sharesBolts = [&first](const End_s& other) { return !other.isBolted && lieOnOneWeb(first.plate, other.plate); };
        const auto least = std::ranges::min_element(ends, {}, [&](const End_s& one) { return sharesBolts(one) ? heightOf(one) : 1e9; });
        End_s& end = sharesBolts(*least) && heightOf(*least) < heightOf(first) ? *least : first;
        end.isBolted = true;
        std::vector<int> parts = {joint.Get(joint.main), end.id};
        for (End_s& other : ends)
            if (lieOnOneWeb(end.plate, other.plate) && !std::exchange(other.isBolted, true)) {
                parts.push_back(other.id);
                Plate_s beyond = end.plate;
                beyond.member = other.plate.member;
                beyond.normal = other.plate.normal;
                if (!end.span.isOutside && !other.span.isOutside) keepToNarrower(shop, other.plate, end.span);
                if (!end.span.isOutside) keepOffFlanges(shop, beyond, wayBeyond(shop, beyond), end.span);
            }
        parts.insert(parts.end(), floors.carrying.begin(), floors.carrying.end());
        if (shop.next) parts.push_back(shop.next);
        if (shop.MakeBolts(end.plate, end.span, parts, shop.UsualBolts()) && isClosedBehind(shop, end.plate))
            shop.system.Warn("bolts_in_closed_section");
    }
    if (count == 1) tellWhereOnWeb(shop, ends[0]);
    Open(shop, ends[0].plate, floors.opened);
    for (const End_s& end : ends) {
        if (!end.ownRow) continue;
        Plate_s below = end.plate;
        below.centre += below.up * *end.ownRow;
        BoltSpan_s row = end.span;
        row.isOwn = true;
        shop.MakeBolts(below, row, {joint.Get(joint.main), end.id}, shop.UsualBolts());
    }
}

}  // namespace

bool RunOnAtCorner(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main), member = joint.Get(joint.secondaries[0]);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    if (joint.Get(joint.count) != 1 || axis.size() != 2 || shop.arc || !shop.HasNewValues(FitForTheSite)) return false;
    const Meeting_s meeting = meetingAtCorner(shop, member);
    const double usualPlate = shop.Usual(90, 3.5), step = shop.Usual(5, 0.25), onHead = 0.9;
    for (const auto& [end, other] : {std::pair(axis[0], axis[1]), {axis[1], axis[0]}}) {
        const Vector_c outwards = Normalised(end - other);
        double half = std::max(shop.SectionOf(member).width, usualPlate) / 2 + shop.Usual(10, 0.375);
        if ((shop.IsTube(member) ? shop.HasNewValues(TubesAtHeads) : shop.HasNewValues(DeepPosts)) &&
            std::abs(Dot(meeting.back, shop.Upwards())) > onHead) {  // bolts stand around a tube, and all along the height of others
            BoltSpan_s unused;
            const Plate_s plate = plateFor(shop, member, 0, unused);
            const Vector_c aside = Cross(plate.normal, plate.up);
            half = std::max(half, (std::abs(Dot(plate.up, outwards)) * plate.height + std::abs(Dot(aside, outwards)) * plate.width) / 2);
        } else if (shop.IsTube(member) && shop.HasNewValues(WhereTheyStand)) {
            half += shop.Usual(50, 2.125);  // bolts stand beside it
        }
        const double needed = std::ceil(half / step) * step;
        const double beyond = Dot(end - meeting.at, outwards), level = 0.5;
        if (std::abs(beyond) > needed || std::abs(Dot(outwards, shop.Upwards())) > level || Dot(outwards, meeting.back) > level) continue;
        const auto isInTheWay = [&](int one) { return shop.system.Clash(main, one); };
        std::vector<int> others = shop.system.JoinedParts(main, joint.Get(joint.id), 0, shop.HasNewValues(BesideHandwork));
        std::erase_if(others, [&](int one) { return one == member || isInTheWay(one); });  // one that isn't connected stands in it already
        shop.EndAt(main, end + outwards * (needed - beyond), -outwards);
        return std::ranges::none_of(others, isInTheWay);
    }
    return false;
}

void MakeEndPlates(Workshop_c& shop) {
    if (shop.Ordered("__stringer") > 0) return WeldPosts(shop);
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    std::vector<int> members;
    for (int i = 0; i < count; ++i) members.push_back(joint.Get(joint.secondaries[i]));
    try {
        makeEndPlates(shop, members);
    } catch (const Refused_s& refused) {
        if (refused.reason == flangeTooNarrow) {
            shop.TakeBack();
            return WeldPosts(shop);
        }
        const bool isBesideEnd = std::string_view(refused.reason) == "part_meets_splice" && shop.HasNewValues(WhereTheyStand);
        if (std::string_view(refused.reason) != "bolts_miss_part" && !isBesideEnd) throw;
        shop.TakeBack();
        if (RunOnAtCorner(shop)) return makeEndPlates(shop, members);
        if (isBesideEnd) throw;
        if (!shop.HasNewValues(HoweverDrawn)) throw;
        shop.TakeBack();
        makeEndPlates(shop, members, OneRow);
    }
}

void MakeEndPlateBehindTab(Workshop_c& shop, int member) { makeEndPlates(shop, {member}, BesideTab); }

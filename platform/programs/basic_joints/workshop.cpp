/*
 * Turns an order for a joint between steel members into plates, welds, bolts, cuts and fittings in
 * the model, and works out the usual sizes where the order leaves them open. Sizing comes first:
 * sections are measured by piercing the solids, and bolt spans, gauges and rows follow from tables
 * or rounding; the making methods then enter a local plane, create objects and leave the plane
 * again. Each created id goes through Made, which refuses a failed one and remembers the others,
 * so that TakeBack can delete them when a step throws Refused_s. HasNewValues picks between older
 * and newer rules, so connections made under older rules keep their dimensions. The count of
 * plates made so far tells which stored thickness belongs to the next plate, so sizing and making
 * have to go in the same order.
 */
#include "workshop.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <sstream>

#include "geometry/vector_math.h"

using namespace component;

namespace {

constexpr std::array besideHoles{0.5, 0.4, 0.28};  // shares of a post through whose middle a knee rail passes

// Each place lies on its own piece, so their distance is the gap between the pieces, and 0 where
// they cross.
struct Places_s {  // of two pieces, where they come nearest to each other
    Vector_c one, other;
};

// Projects back and forth: from a point on the second piece to the first, and from there back
// again, thirty times. Clamping the share to 0..1 keeps each place within its piece, and the 1e-9
// avoids dividing by zero when a piece has no length.
Places_s nearestOf(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {
    constexpr int steps = 30;
    const auto on = [](const Vector_c& from, const Vector_c& to, const Vector_c& p) {
        const Vector_c way = to - from;
        return from + way * std::clamp(geometry::Dot(p - from, way) / std::max(geometry::Dot(way, way), 1e-9), 0.0, 1.0);
    };
    // Starting from the middle of the second piece gives parallel pieces a place within their
    // length rather than at an end.
    Places_s places{a, (c + d) / 2};
    for (int i = 0; i < steps; ++i) {
        places.one = on(a, b, places.other);
        places.other = on(c, d, places.one);
    }
    return places;
}

// Finds the circle through the first, middle and last point, and accepts it only if all points lie
// within 0.1 of its radius. Empty for fewer than five points, since three always fit some circle
// and would prove nothing.
std::optional<Arc_s> arcOf(const std::vector<Vector_c>& line) {
    using namespace geometry;
    constexpr double round = 0.1;
    if (line.size() < 5) return {};
    const Vector_c &start = line.front(), to = line[line.size() / 2] - start, chord = line.back() - start, normal = Cross(to, chord);
    const double area = Dot(normal, normal);
    // This is the squared length of the cross product, so nearly straight lines, whose centre
    // would run off to infinity, leave here before the division below.
    if (area < 1) return {};
    // The centre of the circle through three points, relative to the first. With to = (10, 10) and
    // chord = (20, 0) it comes out at (10, 0), with radius 10.
    const Vector_c centre = start + (Cross(normal, to) * Dot(chord, chord) + Cross(chord, normal) * Dot(to, to)) / (2 * area);
    const double radius = Distance(centre, start);
    const bool isArc = std::ranges::all_of(line, [&](const Vector_c& p) { return std::abs(Distance(p, centre) - radius) < round; });
    return isArc ? std::optional(Arc_s{centre, Normalised(normal)}) : std::nullopt;
}

constexpr int partType = 2, boltType = 10, filletWeld = 10, usualGroup = 99;

int orElse(int value, int otherwise) { return value == UnsetInteger ? otherwise : value; }
double orElse(double value, double otherwise) { return value == UnsetDouble ? otherwise : value; }

// Rounds to four decimals first, so that noise such as 9.52500001 doesn't get into profile names;
// to_chars then writes the shortest text, without trailing zeros and whatever the locale.
std::string measure(double value) {  // "10", "9.525"
    char text[32];
    return {text, std::to_chars(text, std::end(text), std::round(value * 1e4) / 1e4).ptr};
}

std::string inFeetAndInches(double inches) {  // 28'-11 1/2"
    constexpr long parts = 16;
    const long all = std::lround(inches * parts), feet = all / parts / 12, whole = all / parts % 12;
    long part = all % parts, of = parts;
    for (; part > 0 && part % 2 == 0; of /= 2) part /= 2;
    std::string text = feet > 0 ? std::to_string(feet) + '\'' : "";
    // Whole feet stand alone, as 24 inches give 2'. With feet and a fraction the zero inches are
    // written, as in 1'-0 1/2", while a length of zero still gives 0".
    if (feet > 0 && whole == 0 && part == 0) return text;
    if (feet > 0) text += '-';
    if (whole > 0 || part == 0 || feet > 0) text += std::to_string(whole);
    if (part > 0) text += (text.empty() ? "" : " ") + std::to_string(part) + '/' + std::to_string(of);
    return text + '"';
}

// Fills in what plates and cutters have in common. A profile that can't be set is refused here,
// before anything is created from the record.
ucmd_part_record_t plateRecord(const std::string& profile, const Order_s& order, const std::string& name, const std::string& material) {
    ucmd_part_record_t part;
    part.Set(part.type, partType);
    part.Set(part.name, name);
    part.Set(part.material, material);
    const int group = order.joint.Get(qz_joint_t::group);
    part.Set(part.group, std::to_string(group > 0 ? group : usualGroup));
    if (!part.Set(part.profile, profile)) throw Refused_s();
    const auto number = [&](const std::string& position, Text_t prefix, Int_t start) {  // "P\1001"
        // Without a backslash, find gives npos, and npos + 1 wraps round to 0, so the whole text
        // is read as the number: "7" gives an empty prefix and 7. Numbers below 1, or text that is
        // no number, become 1.
        const size_t end = position.find('\\');
        part.Set(prefix, end == std::string::npos ? "" : position.substr(0, end));
        part.Set(start, std::max(std::atoi(position.c_str() + (end + 1)), 1));
    };
    number(order.joint.Get(qz_joint_t::positions[0]), part.partPrefix, part.partStart);
    number(order.joint.Get(qz_joint_t::positions[3]), part.assemblyPrefix, part.assemblyStart);
    return part;
}

// Takes each value from the order, or the usual one where the order leaves it unset. The order of
// the lines matters, as some defaults read back what earlier lines have set.
ucmd_weld_record_t weldRecord(const qz_weld_parameters_t& given, double usualSize) {
    using Given_t = qz_weld_parameters_t;
    ucmd_weld_record_t weld;
    const auto& [above, below] = weld.seams;
    const auto take = [&](const auto& to, const auto& from, auto otherwise) { weld.Set(to, orElse(given.Get(from), otherwise)); };
    take(above.type, Given_t::type, filletWeld);
    take(above.size, Given_t::size, usualSize);
    take(above.angle, Given_t::angle, 0.0);
    take(above.finish, Given_t::finish, 0);
    take(above.length, Given_t::length, 0.0);
    take(above.pitch, Given_t::pitch, 0.0);
    take(above.rootFace, Given_t::rootFace, 0.0);
    take(above.rootOpening, Given_t::rootOpening, 0.0);
    take(above.throat, Given_t::throat, 0.0);
    take(above.increments, Given_t::increments, 0);
    take(below.type, Given_t::type2, 0);
    // Needs the type of this seam and the size of the other one to be set already: a second seam
    // that exists is as large as the first unless ordered otherwise, and one that doesn't exist
    // has size 0.
    take(below.size, Given_t::size2, weld.Get(below.type) == 0 ? 0 : weld.Get(above.size));
    take(below.angle, Given_t::angle2, 0.0);
    take(below.finish, Given_t::finish2, 0);
    take(below.length, Given_t::length2, 0.0);
    take(below.pitch, Given_t::pitch2, 0.0);
    take(below.rootFace, Given_t::rootFace2, 0.0);
    take(below.rootOpening, Given_t::rootOpening2, 0.0);
    take(below.throat, Given_t::throat2, 0.0);
    take(below.increments, Given_t::increments2, 0);
    take(weld.shape, Given_t::stitch, 0);
    take(weld.placement, Given_t::placement, 0);
    take(weld.preparation, Given_t::preparation, 0);
    take(weld.around, Given_t::around, 1);
    take(weld.shop, Given_t::shop, 1);
    // Follows the shop flag, so code that changes that flag later has to set this one too, as Weld
    // does.
    weld.Set(weld.connectAssemblies, weld.Get(weld.shop));
    weld.Set(weld.reference, given.Get(given.text));
    return weld;
}

// A seam that goes all around has no other side, so the second one is taken out, even if it was
// ordered.
void weldAllAround(ucmd_weld_record_t& weld) {
    weld.Set(weld.around, 1);
    weld.Set(weld.seams[1].type, 0);
    weld.Set(weld.seams[1].size, 0);
}

}  // namespace

// Takes away the part along the axis, which leaves the way from the axis straight out to the
// point; its length is the radius there. This relies on the axis having length 1, as arcOf gives
// it.
Vector_c Arc_s::OutAt(const Vector_c& p) const { return p - centre - axis * geometry::Dot(p - centre, axis); }

// Lets a main member and the one that continues it count as a single straight one. Both need an
// axis of exactly two points; otherwise next goes back to 0 and nothing changes.
void Workshop_c::ContinueMain() {
    const int main = order.joint.Get(qz_joint_t::main);
    next = HasNewValues(UnderTwoBeams) ? int(Ordered("__goes_on")) : 0;
    const std::vector<Vector_c> line = next ? system.CenterLine(main) : std::vector<Vector_c>(),
                                beyond = next ? system.CenterLine(next) : std::vector<Vector_c>();
    if (line.size() != 2 || beyond.size() != 2) {
        next = 0;
        return;
    }
    const auto toBeyond = [&](const Vector_c& end) {
        return std::min(geometry::Distance(end, beyond[0]), geometry::Distance(end, beyond[1]));
    };
    // Used as an index below: 1 if the second end of the main member is the one nearer to the
    // other member, else 0.
    const bool endsThere = toBeyond(line[1]) < toBeyond(line[0]);
    const Vector_c &joint = line[endsThere], &start = line[!endsThere];
    // The comparison gives 1 when the other member's first point is nearer to the joint, so it
    // picks the far end. The system thus gets both outer ends and the joint between them.
    system.SeeAsOne({main, next, start, beyond[geometry::Distance(joint, beyond[0]) < geometry::Distance(joint, beyond[1])], joint});
}

// Replaces a bent or curved main member, for all later questions, with a straight one that touches
// it where the first secondary comes nearest. Members with a two-point axis are left as they are,
// and so are joints without a secondary.
void Workshop_c::StraightenMain() {
    using namespace geometry;
    const int main = order.joint.Get(qz_joint_t::main);
    const std::vector<Vector_c> line = system.CenterLine(main), other = order.joint.Get(order.joint.count) > 0
                                                                            ? system.CenterLine(order.joint.Get(order.joint.secondaries[0]))
                                                                            : std::vector<Vector_c>();
    if (line.size() < 3 || other.size() < 2) return;
    const auto frame = system.CoordinateSystem(main);
    if (!frame) return;
    Vector_c at, x;
    double along = 0, length = 0, nearest = 1e9;
    for (size_t i = 1; i < line.size(); ++i) {
        for (size_t j = 1; j < other.size(); ++j) {
            const Places_s places = nearestOf(line[i - 1], line[i], other[j - 1], other[j]);
            // The small margin lets the first of several equally near places win, so a place on a
            // corner shared by two pieces doesn't flip to the next piece through rounding.
            if (Distance(places.one, places.other) >= nearest - 1e-6) continue;
            nearest = Distance(places.one, places.other);
            at = places.one;
            x = Normalised(line[i] - line[i - 1]);
            // Measured along the bent axis from its start, with length holding the sum of the
            // pieces before this one.
            along = length + Distance(line[i - 1], at);
        }
        length += Distance(line[i - 1], line[i]);
    }
    arc = arcOf(line);
    if (arc) {  // between two of its points it lies farther out
        const Vector_c out = arc->OutAt(at), way = Normalised(Cross(arc->axis, out));
        // The place was found on a chord, so it is pushed outwards until it is as far from the
        // axis as the line's first point, which lies on the arc.
        at += Normalised(out) * (Length(arc->OutAt(line[0])) - Length(out));
        // The tangent from the cross product may point either way; it is turned to run the same
        // way as the points of the line, because along is counted that way.
        x = Dot(way, x) < 0 ? -way : way;
    }
    const Vector_c first = Normalised((*frame)[1] - (*frame)[0]), up = Normalised((*frame)[2] - (*frame)[0]), side = Cross(first, up);
    // Picks whichever direction of the section isn't nearly parallel to the new axis, so something
    // is left after the part along the axis is taken away below.
    const Vector_c turned = std::abs(Dot(up, x)) < std::abs(Dot(side, x)) ? up : Cross(side, x);
    constexpr double aside = 100;  // its middle is asked for what section it has, so that lies near that place
    // The longer side is cut to the shorter one plus 100. With the place 1000 along a member of
    // 6000, the straight one runs 1000 back and 1100 on, so its middle is 50 from the place.
    const double most = std::min(along, length - along) + aside;
    system.SeeStraight(
        {main, at - x * std::min(along, most), at + x * std::min(length - along, most), Normalised(turned - x * Dot(turned, x))});
}

// Reads the order's level once and keeps it. A rule holds when that level is at least the rule's
// own value, so the numeric order of Usual_e matters: a higher level brings all lower rules with
// it.
bool Workshop_c::HasNewValues(Usual_e since) {
    if (!usualValues) usualValues = Ordered("__usual");
    return *usualValues >= int(since);
}

// Lengths are held in millimetres; they are divided by inch just for the text, or rounded to
// tenths in metric.
std::string Workshop_c::Told(double length) const {
    return worksInInches ? inFeetAndInches(length / inch) : measure(std::round(length * 10) / 10) + " mm";
}

// A first distance counts as ordered rows under any rules, a number alone only from ClearOfAll on.
bool Workshop_c::HasOrderedRows() {
    const qz_screw_parameters_t& given = order.screws;
    return given.Get(given.lbd[0]) != UnsetDouble || (HasNewValues(ClearOfAll) && given.Get(given.nb) != UnsetInteger);
}

// From ClearOfAll on, an ordered diameter is the sole candidate, so the width of the bolts is
// fitted to what will really be used. Before that the usual list was tried regardless.
std::vector<double> Workshop_c::BoltSizes(std::vector<double> usual) {
    const double ordered = order.screws.Get(order.screws.diameter);
    return ordered != UnsetDouble && HasNewValues(ClearOfAll) ? std::vector<double>{ordered} : usual;
}

// Evenly about 0, whole steps apart unless the order says else: its last distance holds for those that follow. More bolts than usual
// don't stand closer than they may.
std::vector<double> Workshop_c::PlacesOf(int count, Double_t distances, double span, int usualCount, double size) {
    const double step = Usual(1, 1.0 / 16);
    const bool isNew = HasNewValues(ClearOfAll), isCrowded = isNew && count > usualCount;
    // Applies only when more bolts are wanted than usual; with the usual number the span alone
    // decides. Without a known size the usual bolt stands in.
    const double least = isCrowded ? LeastPitch(BoltSize(size > 0 ? size : Usual(20, 0.75))) : 0;
    std::vector<double> places = {0};
    // A span of 140 for three bolts gives 70, hence places of 0, 70 and 140, and after centring
    // -70, 0 and 70. One bolt, or none, gives the single place 0, so a caller that wants no bolts
    // has to leave earlier.
    double distance = count > 1 ? std::max(Nearest(span / (count - 1), step), least) : 0;
    for (int i = 1; i < count; ++i) {
        const double ordered = orElse(order.screws.Get(distances[i - 1]), distance);
        // Carries an ordered distance on to the gaps after it. With 60 ordered for the first gap
        // only, newer rules give 60, 60, 60, while older ones go back to the computed distance
        // from the second gap on.
        if (isNew) distance = ordered;
        places.push_back(places.back() + ordered);
    }
    const double middle = places.back() / 2;
    for (double& place : places) place -= middle;
    return places;
}

// The section as modelled, before any turning. The negated comparisons also catch NaN, so later
// divisions by height or width are sound.
Section_s Workshop_c::DrawnSectionOf(int member) {
    const auto frame = system.CoordinateSystem(member);
    const double height = system.Value(member, "HEIGHT"), width = system.Value(member, "WIDTH");
    if (!frame || !(height > 0) || !(width > 0)) throw Refused_s();
    return {height, width, geometry::Normalised((*frame)[2] - (*frame)[0])};
}

// Swaps height and width when the side of the section points more nearly along the given way than
// its top does. This is done only for closed sections, as an open one has flanges and a web that
// can't trade places.
Section_s Workshop_c::Towards(const Vector_c& way, int member, Section_s section) {
    using namespace geometry;
    constexpr double noise = 0.01;
    const std::vector<Vector_c> axis = HasNewValues(HoweverDrawn) ? system.CenterLine(member) : std::vector<Vector_c>();
    if (axis.size() != 2) return section;
    const Vector_c side = Cross(Normalised(axis[1] - axis[0]), section.up);
    // The margin keeps a section at 45 degrees as drawn, rather than letting rounding decide.
    const bool looksThere = std::abs(Dot(side, way)) > std::abs(Dot(section.up, way)) + noise;
    if (!looksThere || !IsClosed(member, side * section.width)) return section;
    std::swap(section.height, section.width);
    section.up = side;
    return section;
}

// Makes the result independent of how the member was drawn or rotated: first the section is turned
// towards the vertical, then its up is flipped if it points down.
Section_s Workshop_c::AsItLies(int member, Section_s section, const Vector_c& inwards) {
    constexpr double level = 0.01;
    if (!HasNewValues(HoweverDrawn)) return section;
    section = Towards(Upwards(), member, section);
    const double rise = geometry::Dot(section.up, Upwards());
    // When up is level, the vertical can't settle its sign, so the cross product with inwards
    // does. Flipping up reverses that product, so afterwards it no longer points down.
    const bool liesOnOtherSide = std::abs(rise) <= level && geometry::Dot(geometry::Cross(inwards, section.up), Upwards()) < -level;
    if (rise < -level || liesOnOtherSide) section.up = -section.up;
    return section;
}

Section_s Workshop_c::SectionOf(int member) { return AsItLies(member, DrawnSectionOf(member)); }

// Measures a tapered member at its end and 100 further in, and keeps the difference per unit of
// length as growth. If either size is missing, or the axis is bent, the drawn section is used
// without measured growth.
Section_s Workshop_c::SectionAt(int member, const Vector_c& end, const Vector_c& inwards) {
    constexpr double inside = 100;
    Section_s section = DrawnSectionOf(member);
    const std::vector<Vector_c> line = system.CenterLine(member);
    if (line.size() != 2) return AsItLies(member, section, inwards);
    const auto sizeAt = [&](const Vector_c& at) {
        // Dividing by the length once gives the distance along the axis, and again the share;
        // clamping lets an end that lies slightly beyond the axis still be measured.
        const double length = geometry::Distance(line[0], line[1]), along = geometry::Dot(at - line[0], line[1] - line[0]) / length;
        return system.SizeAt(member, std::clamp(along / length, 0.0, 1.0));
    };
    const std::optional<component::SectionSize_s> here = sizeAt(end), behind = here ? sizeAt(end + inwards * inside) : std::nullopt;
    if (!here || !behind || !(here->height > 0) || !(here->width > 0)) return AsItLies(member, section, inwards);
    section.height = here->height;
    section.width = here->width;
    // Kept because AsItLies may swap height and width, and growth must belong to the one that is
    // the height afterwards. If up has turned by a right angle, the product is near 0, below the
    // 0.5.
    const Vector_c up = section.up;
    section = AsItLies(member, section, inwards);
    const bool isTurned = std::abs(geometry::Dot(section.up, up)) < 0.5;  // its width is its height now
    // A depth of 200 at the end and 210 at 100 further in gives 0.1. This is for the whole depth,
    // so each face leans by half of it.
    section.growth = (isTurned ? behind->width - here->width : behind->height - here->height) / inside;
    return section;
}

// Gives the section's corners where its long edges meet a slanting plane through the origin: the
// first two on the side of across, the others opposite. The plane must not be parallel to an edge,
// as the division needs their product.
std::array<Vector_c, 4> Section_s::CornersOn(const Vector_c& normal, const Vector_c& inwards, const Vector_c& across) const {
    std::array<Vector_c, 4> corners;
    const Vector_c side = geometry::Cross(inwards, across) * (width / 2);
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c way = i < 2 ? across : -across, corner = way * (height / 2) + (i % 2 ? side : -side),
                       edge = inwards + way * (growth / 2);  // on which the corner lies
        // Slides the corner along its edge until it lies in the plane. A corner at (0, 100), with
        // inwards (1, 0), no growth and normal (1, -1), moves by 100 to (100, 100).
        corners[i] = corner - edge * (geometry::Dot(corner, normal) / geometry::Dot(edge, normal));
    }
    return corners;
}

// The attribute holds groups of three: number of the plate, the thickness it was made with and the
// thickness to use instead. An entry applies only while the wanted thickness still matches the one
// it was made with: "0 10 12" turns 10 into 12 for plate 0, but leaves 15 alone. The text is read
// once and kept.
double Workshop_c::OwnThickness(int plate, double usual) {
    if (!ownThicknesses) ownThicknesses = system.AttributeText(order.joint.Get(qz_joint_t::id), "__thickness");
    std::istringstream all(*ownThicknesses);
    double made = 0, own = 0;
    for (int which = 0; all >> which >> made >> own;)
        if (which == plate && std::abs(made - usual) < 0.01) return own;
    return usual;
}

// Lets ordered sizes replace the usual ones. The plate's number is the count already made plus its
// own offset, so this has to run before that plate is laid. The range check also refuses NaN.
Plate_s Workshop_c::AsOrdered(Plate_s plate) {
    const qz_joint_parameters_t& given = order.parameters;
    plate.thickness = OwnThickness(plates + plate.before, orElse(given.Get(given.tpl), plate.thickness));
    plate.width = orElse(given.Get(given.bpl), plate.width);
    plate.height = orElse(given.Get(given.hpl), plate.height);
    for (const double size : {plate.thickness, plate.width, plate.height})
        if (!(size > 0 && size < 1e6)) throw Refused_s();
    return plate;
}

// The largest usual bolts that keep off the edges, and off the web and its welds between them.
double Workshop_c::FitAcross(BoltSpan_s& span, double width) {
    const double step = Usual(10, 0.5);
    // Starts from 55 percent of the width, rounded; a trade gauge below replaces it, and as the
    // wider gauge comes last it wins when both fit.
    double wanted = Nearest(width * 0.55, step);
    if (SetsOutFromTop())  // the gauges of the trade, so that beams of different widths fit one column
        for (const double gauge : {3.5 * inch, 5.5 * inch})
            if (gauge + 2 * EdgeOf(0.75 * inch) <= width) wanted = gauge;
    double edge = 0;
    for (const double size : BoltSizes({Usual(20, 0.75), Usual(16, 0.625), Usual(12, 0.5)})) {
        edge = EdgeOf(size);
        span.size = size;
        // Rounded down, so that the edge distances on both sides stay whole.
        span.width = std::min(wanted, std::floor((width - 2 * edge) / step) * step);
        if (span.width > 3 * size - 0.01) return width;
    }
    // None fits, so the last size tried, the smallest, is kept at three diameters, and the width
    // it needs is returned for the caller to compare. A bolt of 12 needs 36, rounded up to 40,
    // plus both edges.
    span.width = std::ceil((3 * span.size - 0.01) / step) * step;
    return span.width + 2 * edge;
}

// On a round root a head may lie by a hair.
std::optional<bool> Workshop_c::IsBesideRoot(int part, const Vector_c& atWeb, const Vector_c& fromWeb, double radius) {
    constexpr double hair = 0.06, inMiddle = 1;
    // An empty answer here and below means that this test can't tell, which is different from
    // false, where the head doesn't clear the root.
    if (worksInInches || !HasNewValues(HeadsBesideRoots)) return {};
    const double out = geometry::Length(fromWeb),
                 root = std::max(system.Value(part, "PROFILE.ROUNDING_RADIUS_1"), system.Value(part, "PROFILE.ROUNDING_RADIUS"));
    if (out < radius || root <= 0) return {};
    const std::vector<Vector_c> web = system.PiercingPoints(part, atWeb, atWeb + fromWeb);
    // Exactly two faces mean a single web without a hole at this place; the next check wants them
    // to lie evenly about the given point, within 1.
    if (web.size() != 2) return {};
    const double one = geometry::Dot(web[0] - atWeb, fromWeb) / out, other = geometry::Dot(web[1] - atWeb, fromWeb) / out;
    if (std::abs(one + other) > inMiddle) return {};
    // What is left from the bolt to the web's face, less the root, must exceed the head's radius.
    // The square root is how far a head may go onto the fillet before it has risen by a hair: for
    // a root of 12 it is the root of 1.44, or 1.2.
    return out - std::max(one, other) - root + std::sqrt(2 * root * hair) > radius;
}

// The extra distance to keep from a flange beyond its thickness and root radius. A height of 300
// with 240 clear, a flange of 10 and a radius of 15 leave 30 - 10 - 15 = 5. Sections without radii
// count as welded and get room for the seams instead; otherwise it is 0.
double Workshop_c::BesideRolledRoot(int member) {
    const auto value = [&](const char* name) { return system.Value(member, std::string("PROFILE.") + name); };
    const double clear = HasNewValues(OffRolledRoots) ? value("CLEAR_DEPTH") : 0;
    const bool isWelded = clear <= 0 && HasNewValues(OffGirdersSeams) && value("FLANGE_THICKNESS") > 0 &&
                          std::max(value("ROUNDING_RADIUS_1"), value("ROUNDING_RADIUS")) <= 0;
    if (isWelded) return std::max(Usual(10, 0.375), value("WEB_THICKNESS"));  // as long as the legs of its seams are at most
    return clear > 0 ? std::max((value("HEIGHT") - clear) / 2 - value("FLANGE_THICKNESS") - value("ROUNDING_RADIUS_1"), 0.0) : 0;
}

// The distance between two bolt lines in a flange. The rows run from wide to narrow, so the first
// match is the largest gauge that fits; they count only when working in inches, and narrower
// flanges go on to the rules below.
double Workshop_c::FlangeGauge(double width) {
    struct Row_s {
        double flange, gauge;  // in inches
    };
    const Row_s usual[] = {{HasNewValues(OffFlangeEdges) ? 7.9 : 7.5, 5.5}, {5.9, 3.5}, {4.9, 2.75}, {3.9, 2.25}};
    for (const auto& [flange, gauge] : usual)
        if (worksInInches && width >= flange * inch) return gauge * inch;
    // Rounding half the gauge and doubling it keeps both bolts at whole distances from the middle:
    // a width of 80 would give 22.8, then 23, then 46.
    if (IsSmallFlange(width)) return std::round(width * 0.285) * 2;
    const double step = Usual(5, 0.25);
    return Nearest(width * 0.55, step);
}

// How far the bolt line lies beyond the middle of an angle's leg. The table counts from the heel,
// so half the leg is taken off: a 4 inch leg with a gauge of 2.5 gives 0.5 inch.
double Workshop_c::GaugeBeyondMiddle(double leg) {
    struct Row_s {
        double leg, gauge;  // in inches, from the heel
    };
    static constexpr Row_s usual[] = {{8, 4.5}, {7, 4}, {6, 3.5}, {5, 3}, {4, 2.5}, {3.5, 2}, {3, 1.75}, {2.5, 1.375}, {2, 1.125}};
    for (const auto& [width, gauge] : usual)
        if (SetsOutFromTop() && std::abs(leg - width * inch) < 1) return (gauge - width / 2) * inch;
    constexpr double smallLeg = 47;
    return HasNewValues(TightCorners) && leg < smallLeg ? Usual(2, 0.0625) : Usual(5, 0.25);
}

// Rows at the trade's fixed pitch, the first 3 inches below the top and at least as much left at
// the bottom. A depth of 16 inches gives (16 - 6) / 3 = 3.33, cut to 3, plus 1: four rows. Empty
// when other rules apply or the member is too shallow.
std::optional<Rows_s> Workshop_c::RowsOfTheTrade(double depth) {
    constexpr double usual = 3 * inch, least = 7.75 * inch, half = inch / 2;
    if (!SetsOutFromTop() || depth < least) return {};
    const double pitch = HasNewValues(ByTheTables) ? std::max(usual, std::ceil(LeastPitch(BoltSize(0.75 * inch)) / half) * half) : usual;
    const bool isOfTwelve = depth > 11.85 * inch && depth < 12 * inch;  // some of these are a little lower than that
    // Without this, a depth just short of 12 inches would lose a row, as the division is cut down
    // to whole pitches.
    const double nominal = isOfTwelve && HasNewValues(UnderTwoBeams) ? 12 * inch : depth;
    const int rows = std::max(int((nominal - 2 * usual) / pitch) + 1, 2);
    return Rows_s{usual, rows, pitch};
}

// Takes the number and pitch of the trade, but leaves the rows centred on the plate, as fromTop
// isn't set.
void Workshop_c::SetOutEvenly(BoltSpan_s& span, double depth) {
    const auto rows = HasNewValues(ByTheTables) ? RowsOfTheTrade(depth) : std::nullopt;
    if (!rows) return;
    span.rows = rows->count;
    span.height = rows->pitch * (rows->count - 1);
}

bool Workshop_c::HasOrderedFirst(const BoltSpan_s& span) { return !span.overBeam && Given("first_row"); }

// Fixes the first row by its distance from the top. The order's distance wins over the trade's;
// with no trade rows, it keeps the span's own number and pitch. A span with a bolt over the beam
// ignores the order here.
void Workshop_c::SetOutFromTop(BoltSpan_s& span, double top, double depth) {
    const std::optional<double> ordered = span.overBeam ? std::nullopt : Given("first_row");
    if (const auto rows = RowsOfTheTrade(depth))
        span.fromTop = {top - ordered.value_or(rows->first), rows->count, rows->pitch};
    else if (ordered)
        span.fromTop = {top - *ordered, span.rows, span.height / std::max(span.rows - 1, 1)};
}

// Tightens the pitch so that an ordered first row doesn't push the last one below the lowest
// place. With the first at 200, the lowest at 12 and four rows, 188 / 3 is cut to 60. If that
// falls under 2.5 diameters, the pitch stays and later checks decide.
void Workshop_c::KeepAbove(BoltSpan_s& span, double lowest) {
    if (!span.fromTop || span.fromTop->count < 2 || SetsOutFromTop() || !Given("first_row") || !HasNewValues(ClearOfAll)) return;
    constexpr double least = 2.5;  // diameters
    const double step = Usual(5, 0.25), size = BoltSize(span.size > 0 ? span.size : Usual(20, 0.75)),
                 pitch = std::floor((span.fromTop->first - lowest) / (span.fromTop->count - 1) / step) * step;
    if (pitch >= least * size) span.fromTop->pitch = std::min(span.fromTop->pitch, pitch);
}

// Gives the heights of the rows from the bottom up, relative to the plate's centre. A span with
// its own pitch ignores the order.
std::vector<double> Workshop_c::BoltRows(const BoltSpan_s& span) {
    if (span.isOwn) return span.ownPitch > 0 ? std::vector{-span.ownPitch / 2, span.ownPitch / 2} : std::vector<double>{0};
    const qz_screw_parameters_t& given = order.screws;
    // The ordered number includes the row over the beam, so one is taken off here and that row is
    // added again at the end.
    const int ordered = given.Get(given.nb), others = span.overBeam && ordered > 0 ? ordered - 1 : ordered,
              rows = orElse(others, span.fromTop ? span.fromTop->count : span.rows);
    if (rows < 0 || rows > int(given.MostDistances)) throw Refused_s();
    if (span.overBeam && rows == 0) return {*span.overBeam};
    const double height = span.fromTop ? span.fromTop->pitch * (rows - 1) : span.height;
    std::vector<double> places = PlacesOf(rows, given.lbd, height, span.fromTop ? span.fromTop->count : span.rows, span.size);
    // Moves the centred rows so that the topmost, the last in the list, lands on the fixed first
    // row.
    const double shift = span.fromTop && rows > 0 ? span.fromTop->first - places.back() : 0;
    for (double& place : places) place += shift;
    if (span.overBeam) places.push_back(*span.overBeam);
    return places;
}

// Uses the same placing as MakeBolts, so the width agrees with the bolts that are made later. The
// clamp keeps at least one column, as front and back need a place.
double Workshop_c::WidthOfColumns(const BoltSpan_s& span) {
    const int columns = std::clamp(orElse(order.screws.Get(order.screws.nw), span.columns), 1, int(ucmd_part_record_t::MostCorners));
    const std::vector<double> places = PlacesOf(columns, order.screws.lwd, span.width, span.columns, span.size);
    return places.back() - places.front();
}

// Tells round members from square ones of equal height and width by measuring along the diagonal
// of the section. A round one reaches half its height there; a square one with sharp corners
// reaches 1.41 times that, far beyond the 5 percent allowed. Returns 0 for anything not round.
double Workshop_c::DiameterOf(int member) {
    constexpr double uneven = 0.05;
    const std::vector<Vector_c> axis = system.CenterLine(member);
    const Section_s section = SectionOf(member);
    if (axis.size() != 2 || std::abs(section.height - section.width) > 0.1) return 0;
    const Vector_c side = geometry::Cross(geometry::Normalised(axis[1] - axis[0]), section.up);
    double reached = 0;
    for (const double share : besideHoles) {
        const Vector_c at = axis[0] + (axis[1] - axis[0]) * share;
        for (const Vector_c& p : system.PiercingPoints(member, at, at + geometry::Normalised(section.up + side) * section.height))
            reached = std::max(reached, geometry::Distance(p, at));
        // A hole at one place can leave nothing to hit, so the next share is tried; the first that
        // gives a hit settles it.
        if (reached > 0) break;
    }
    return std::abs(2 * reached / section.height - 1) < uneven ? section.height : 0;
}

// Finds the faces that a line through the member meets. Fewer than four may mean that the line
// runs through a hole, so it is tried again 25 and 60 further along, and the attempt with the most
// faces wins. The way along must have length 1 for these offsets to hold.
std::vector<Vector_c> Workshop_c::WallsOf(int member, const Vector_c& along, const Vector_c& at, const Vector_c& way) {
    constexpr size_t ofTwoFlanges = 4;
    std::vector<Vector_c> walls = system.PiercingPoints(member, at, at + way);
    for (const double besideHole : {25, 60}) {
        if (walls.size() >= ofTwoFlanges) break;
        const Vector_c off = along * besideHole;
        std::vector<Vector_c> others = system.PiercingPoints(member, at + off, at + off + way);
        if (others.size() <= walls.size()) continue;
        // Moved back, so that the caller gets points on its own line and not on the one beside the
        // hole.
        for (Vector_c& p : others) p -= off;
        walls = std::move(others);
    }
    return walls;
}

// True if there are faces on both sides of the point; an open section has its web on one side at
// most.
bool Workshop_c::IsEnclosed(int member, const Vector_c& at, const Vector_c& aside) {
    bool isLeft = false, isRight = false;
    for (const Vector_c& p : system.PiercingPoints(member, at - aside, at + aside))
        (geometry::Dot(p - at, aside) > 0 ? isLeft : isRight) = true;
    return isLeft && isRight;
}

bool Workshop_c::IsTube(int member) {
    const std::vector<Vector_c> axis = system.CenterLine(member);
    const Section_s section = SectionOf(member);
    const Vector_c side = geometry::Cross(geometry::Normalised(axis.back() - axis.front()), section.up) * section.width;
    return IsClosed(member, side);
}

// Looks from a point a quarter of the width off the axis. In an open section with its web in the
// middle, that lies beside the web with nothing beyond it, while a tube has walls both ways. One
// of the three places is enough, since a hole may spoil another.
bool Workshop_c::IsClosed(int member, const Vector_c& side) {
    const std::vector<Vector_c> axis = system.CenterLine(member);
    const auto isEnclosedAt = [&](double share) {
        return IsEnclosed(member, axis.front() + (axis.back() - axis.front()) * share + side / 4, side);
    };
    return std::ranges::any_of(besideHoles, isEnclosedAt);
}

// Every object that should vanish when the joint fails has to pass through here. An id of 0 or
// less stands for a failed creation and stops the work.
int Workshop_c::Made(int id) {
    if (id <= 0) throw Refused_s();
    return made.emplace_back(id);
}

// In the local plane x runs along up, y along normal x up, and z along the normal, so z counts
// thickness. Each call needs a LeavePlane; after a throw, TakeBack does that.
void Workshop_c::EnterPlane(const Plate_s& plate) {
    if (!system.SetPlane(plate.centre, plate.centre + plate.up * 1000, plate.centre + geometry::Cross(plate.normal, plate.up) * 1000))
        throw Refused_s();
}

// The height isn't part of the profile; it becomes the length of the beam that LayPlate draws.
std::string Workshop_c::ProfileOf(const Plate_s& plate) const { return plateName + measure(plate.thickness) + "*" + measure(plate.width); }

ucmd_part_record_t Workshop_c::PlateRecord(const Plate_s& plate, const char* standardName) {
    const std::string name = order.parameters.Get(qz_joint_parameters_t::partName), material = order.joint.Get(qz_joint_t::material);
    return plateRecord(ProfileOf(plate), order, name.empty() ? standardName : name, material.empty() ? system.DefaultMaterial() : material);
}

// The width and height of 1 only fill the record, because the next line replaces the profile with
// the bare thickness and the corners give the outline.
int Workshop_c::MakeGusset(const Gusset_s& gusset, const char* standardName) {
    ucmd_part_record_t part = PlateRecord({.thickness = gusset.thickness, .width = 1, .height = 1}, standardName);
    part.Set(part.profile, plateName + measure(gusset.thickness));
    if (!system.SetPlane(gusset.origin, gusset.origin + gusset.x * 1000, gusset.origin + gusset.y * 1000)) throw Refused_s();
    const int id = Made(system.CreateContourPlate(part, gusset.corners));
    // Keeps the numbering for OwnThickness in step, as LayPlate does for its plates.
    ++plates;
    gusset.member ? Weld(gusset.member, id, true, false) : WeldToMain(id);
    LeavePlane();
    return id;
}

// Rounds the thickness down to whole steps and keeps it between least and usual: in metric a web
// of 5.6 gives 5, one of 2 gives 3 and one of 12 gives 6. The 0.01 keeps an exact multiple from
// dropping a step through rounding.
double Workshop_c::UsualWeld(int member, int tube) {  // no thicker than the web, or than the wall of the tube that holds a solid bar
    const double usual = Usual(6, 0.25), least = Usual(3, 0.125), step = Usual(1, 1.0 / 16);
    double web = HasNewValues() ? system.Value(member, "WEB_THICKNESS") : 0;
    if (web <= 0 && tube && HasNewValues(BarsOnThinWalls) && IsTube(tube)) web = system.Value(tube, "WEB_THICKNESS");
    return web > 0 ? std::clamp(std::floor(web / step + 0.01) * step, least, usual) : usual;
}

// The second member counts as a tube for the size only when the seam goes all around. An empty
// inShop leaves the choice of shop or site to the order.
void Workshop_c::Weld(int main, int part, std::optional<bool> inShop, bool allAround) {
    ucmd_weld_record_t weld = weldRecord(order.welds, UsualWeld(part, allAround ? main : 0));
    if (allAround) weldAllAround(weld);
    if (inShop) {
        weld.Set(weld.shop, *inShop);
        weld.Set(weld.connectAssemblies, *inShop);
    }
    Made(system.CreateWeld(weld, main, part));
}

// A seam ordered for the site is always made there, while one ordered for the shop counts only
// from WeldsWhereOrdered on. Otherwise it is a shop seam if the caller or a portable assembly
// wants that and nothing is marked for the site.
void Workshop_c::WeldAround(int tube, bool inShop, int to) {
    constexpr int onSite = 0;
    const int ordered = order.welds.Get(order.welds.shop);
    const bool isOrdered = ordered == onSite || (ordered != UnsetInteger && HasNewValues(WeldsWhereOrdered));
    const bool isUsual = !Ordered("__on_site") && (inShop || Ordered("__portable") > 0);
    Weld(to ? to : order.joint.Get(qz_joint_t::main), tube, isOrdered ? ordered != onSite : isUsual, true);
}

// Enters a plane across the member's end and returns three of its points in local coordinates. The
// caller has to leave the plane after using them. Their order gives a normal opposite to inwards;
// swapping two would reverse it.
std::array<Vector_c, 3> Workshop_c::EnterEnd(int member, const Vector_c& at, const Vector_c& inwards) {
    // The cross product needs a helper that isn't parallel to inwards, so steep members use x
    // instead of z.
    const Vector_c up = geometry::Normalised(geometry::Cross(inwards, std::abs(inwards.z) > 0.7 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1}));
    const Section_s section = SectionOf(member);
    const double size = std::max(section.height, section.width);  // views show the plane
    EnterPlane({.centre = at, .normal = inwards, .up = up});
    return {{{-size, size, 0}, {size, size, 0}, {-size, -size, 0}}};
}

void Workshop_c::EndAt(int member, const Vector_c& at, const Vector_c& inwards) {
    // EnterEnd runs before CreateFitting, as arguments are evaluated first, so the fitting is
    // created in the plane that its points refer to.
    Made(system.CreateFitting(member, EnterEnd(member, at, inwards)));
    LeavePlane();
}

void Workshop_c::TakeBackLast() { system.Delete(HandOverLast()); }

// Takes the id out of the list, so TakeBack no longer deletes it and the caller has to look after
// it. Something must have been made before.
int Workshop_c::HandOverLast() {
    const int last = made.back();
    made.pop_back();
    return last;
}

void Workshop_c::CutAt(int member, const Vector_c& at, const Vector_c& inwards) {
    Made(system.CreatePlaneCut(member, EnterEnd(member, at, inwards)));
    LeavePlane();
}

void Workshop_c::CutByRound(int member, int tube, double diameter, double beyond, const std::optional<Mitre_s>& mitre) {
    constexpr double clear = 1.02;  // solids of round bars and tubes have corners
    CutRoundHole(member, tube, diameter * clear, beyond, mitre);
}

// Makes a short-lived round bar along the tube's axis, longer by beyond at both ends, cuts the
// member with it and deletes it again.
void Workshop_c::CutRoundHole(int member, int tube, double diameter, double beyond, const std::optional<Mitre_s>& mitre) {
    const std::vector<Vector_c> axis = system.CenterLine(tube);
    ucmd_part_record_t cutter = plateRecord("D" + measure(diameter), order, "CUT", system.DefaultMaterial());
    // Switched on just around the creation, so that later parts are made as ordinary ones.
    system.SetOnlyCutting(true);
    const Vector_c more = geometry::Normalised(axis.back() - axis.front()) * beyond;
    const int id = system.CreateBeam(cutter, axis.front() - more, axis.back() + more);
    system.SetOnlyCutting(false);
    if (id > 0 && mitre) {
        system.CreatePlaneCut(id, EnterEnd(tube, mitre->at, mitre->inwards));
        LeavePlane();
    }
    const int cut = id > 0 ? system.CreatePartCut(member, id) : 0;
    if (id > 0) system.Delete(id);
    // Checked only after the cutter is deleted, so a cut that fails doesn't leave the cutter in
    // the model.
    Made(cut);
}

// Cuts a floor for a post, round for a round one and rectangular otherwise, with clearance on all
// sides: in metric, a post of 100 by 50 gets an opening of 110 by 60.
void Workshop_c::CutOpening(int floor, int post) {
    const double clear = Usual(5, 0.1875), through = Usual(50, 2), diameter = DiameterOf(post);
    if (diameter > 0) return CutByRound(floor, post, diameter + 2 * clear, through);
    const std::vector<Vector_c> axis = system.CenterLine(post);
    // The lower end of the axis, whichever way the post was drawn.
    const Vector_c up = Upwards(), &foot = geometry::Dot(axis.back() - axis.front(), up) > 0 ? axis.front() : axis.back();
    const Section_s section = SectionOf(post);
    const Vector_c x = section.up, y = geometry::Cross(up, x);
    const double length = section.height + 2 * clear, depth = section.width + 2 * clear;
    // Starts half the size back along both directions, so the opening is centred on the post; the
    // radius of 0 keeps its corners sharp.
    CutOut({floor, foot - x * (length / 2) - y * (depth / 2), x, y, length, depth, 2 * through}, 0);
}

// Shortens the member by the plate's thickness first, so that the plate, laid from 0 to that
// thickness along the normal, fills the gap exactly.
int Workshop_c::MakePlate(const Plate_s& plate, const char* standardName) {
    const double front = plate.thickness, top = plate.height / 2, side = plate.width / 2;
    EnterPlane(plate);
    Made(system.CreateFitting(plate.member, {{{-top, side, front}, {top, side, front}, {-top, -side, front}}}));
    LeavePlane();
    return LayPlate(plate, standardName);
}

int Workshop_c::LayPlate(const Plate_s& plate, const char* standardName) {
    ucmd_part_record_t part = PlateRecord(plate, standardName);
    ucmd_weld_record_t weld = weldRecord(order.welds, UsualWeld(plate.member));
    const double top = plate.height / 2;
    const bool isOnBothSides = weld.Get(weld.seams[1].type) != 0;  // nobody welds in a tube
    if (isOnBothSides && HasNewValues(ByTheTables) && IsTube(plate.member)) weldAllAround(weld);

    EnterPlane(plate);
    const double middle = plate.thickness / 2;
    // Drawn along the plate's height at half its thickness, which puts its back on the plane. The
    // weld needs this id, so it comes after.
    const int id = Made(system.CreateBeam(part, {-top, 0, middle}, {top, 0, middle}));
    ++plates;
    Made(system.CreateWeld(weld, plate.member, id));
    LeavePlane();
    return id;
}

// Corners that stay are rounded, as nothing may tear there.
double Workshop_c::CopeRadius() { return Given("cope_radius").value_or(HasNewValues() ? Usual(10, 0.375) : 0); }

void Workshop_c::CutOut(const Notch_s& notch) { CutOut(notch, CopeRadius()); }

// Cuts a rectangle with a temporary plate that is deleted before its result is checked, as in
// CutRoundHole. Rounding is left out when the radius wouldn't fit into the shorter side.
void Workshop_c::CutOut(const Notch_s& notch, double radius) {
    const Vector_c x = notch.outwards, y = notch.aside;
    const std::vector<Vector_c> outline = {{}, {notch.length, 0, 0}, {notch.length, notch.depth, 0}, {0, notch.depth, 0}};
    ucmd_part_record_t cutter = plateRecord(plateName + measure(notch.width), order, "CUT", system.DefaultMaterial());
    if (!system.SetPlane(notch.corner, notch.corner + x * 1000, notch.corner + y * 1000)) throw Refused_s();
    system.SetOnlyCutting(true);
    const int id = system.CreateContourPlate(cutter, outline);
    system.SetOnlyCutting(false);
    if (id > 0 && radius > 0 && radius < std::min(notch.length, notch.depth)) system.RoundCorner(id, 1, radius, outline);
    const int cut = id > 0 ? system.CreatePartCut(notch.member, id) : 0;
    if (id > 0) system.Delete(id);
    Made(cut);
    LeavePlane();
}

// The table holds for ordinary sizes under all rules; large and very small bolts join it only at
// their own levels. Before that they get a fixed addition, such as 30 + 2 = 32.
double Workshop_c::HoleFor(double bolt) {
    const bool isLarge = bolt > Usual(26, 0.95), isSmall = bolt < 9;
    const bool isByTable = isLarge ? HasNewValues(ByTheTables) : !isSmall || HasNewValues(SmallHoles);
    return isByTable ? UsualHole(bolt, worksInInches) : bolt + Usual(2, 1.0 / 16);
}

// Diameters rounded up to a step: in metric 20 gives 50 and 24 gives 60. The 0.01 keeps an exact
// multiple from going up a step. Newer rules also ask for 2.2 holes, rounding half the pitch so
// that places about the middle come out round.
double Workshop_c::LeastPitch(double bolt) {
    const double step = Usual(5, 0.25), diameters = worksInInches && HasNewValues(ByTheTables) ? 8.0 / 3 : 2.5;
    const double usual = std::ceil(diameters * bolt / step - 0.01) * step, ofHoles = 2.2;
    return HasNewValues(PitchOfHoles) ? std::max(usual, 2 * RoundedUp(ofHoles / 2 * HoleFor(bolt))) : usual;
}

// Never less than the usual 35, or 1.25 inches; under the tables a larger bolt raises it.
double Workshop_c::EdgeOfTab(double bolt) {
    const double usual = Usual(35, 1.25), step = Usual(5, 0.25);
    return HasNewValues(ByTheTables) ? std::max(usual, std::ceil(EdgeOf(bolt) / step - 0.01) * step) : usual;
}

// A column must go over anchors that stand where the concrete let them.
double Workshop_c::UsualClearance(const BoltKind_s& kind, double size) {
    // Returns what is added to the bolt, not the hole itself. A 3/4 inch anchor has a hole of 1
    // 5/16, so it adds 9/16; rods beyond the table add as much as its last row.
    if (!kind.isInConcrete) return HoleFor(size) - size;
    if (!HasNewValues(AsShopsSetOut)) return Usual(2, 1.0 / 16);
    if (!worksInInches) return 6;
    struct Row_s {
        double rod, hole;
    };
    static constexpr Row_s rows[] = {{0.75, 1.3125}, {0.875, 1.5625}, {1, 1.8125}, {1.25, 2.0625},
                                     {1.5, 2.3125},  {1.75, 2.75},    {2, 3.25},   {2.5, 3.75}};
    for (const auto& [rod, hole] : rows)
        if (size <= rod * inch + 0.1) return (hole - rod) * inch;
    return 1.25 * inch;
}

// Remembers by how much an upright column is too low to hold a bolt with its edge distance: a head
// at 3000 with a bolt at 2990 and an edge of 30 lacks 20. Leaning members are passed over, as
// raising the head wouldn't help them in the same way.
void Workshop_c::NoteHead(int column, const Vector_c& bolt, double size) {
    constexpr double upright = 0.97;
    const std::vector<Vector_c> axis = system.CenterLine(column);
    const Vector_c up = Upwards(), way = geometry::Normalised(axis.back() - axis.front());
    if (axis.size() != 2 || std::abs(geometry::Dot(way, up)) < upright) return;
    const double head = std::max(geometry::Dot(axis[0], up), geometry::Dot(axis[1], up)),
                 lacking = geometry::Dot(bolt, up) + EdgeOf(size) - head;
    // Zero means that nothing is noted yet, so the first shortfall is taken as it is and later
    // ones only if smaller.
    if (lacking > 0) columnLacks = columnLacks > 0 ? std::min(columnLacks, lacking) : lacking;
}

// Asks whether the part has steel behind the bolt. It probes beside the hole, 19 from the middle
// for a bolt of 20, because the middle itself may be drilled already.
bool Workshop_c::Reaches(int part, const Plate_s& plate, const Vector_c& at, double size) {
    constexpr double deepest = 60;
    const Vector_c up = plate.up * (0.75 * size + 4), aside = geometry::Cross(plate.normal, up);
    const auto isSteelAt = [&](const Vector_c& beside) {
        const Vector_c place = plate.centre + at + beside;
        return std::ranges::any_of(system.PiercingPoints(part, place, place + plate.normal * 100), [&](const Vector_c& p) {
            const double depth = geometry::Dot(place - p, plate.normal);
            // Counts against the normal, from just before the plane to 60 behind it, so a far
            // flange isn't taken for the near one.
            return depth > -1 && depth < deepest;
        });
    };
    // A beam on the other side of a web may have its holes there already: then there is steel around them.
    if (!HasNewValues(WithinWhatHolds)) return isSteelAt({}) || (isSteelAt(up) && isSteelAt(-up) && isSteelAt(aside) && isSteelAt(-aside));
    constexpr double beyondHole = 2.2;  // of a neighbour; beyond an edge there is nothing
    // Each of the four ways needs steel near the bolt or a little farther out. A neighbour's hole
    // thus doesn't count against it, while an edge does, as both probes miss there.
    return std::ranges::all_of(std::array{up, -up, aside, -aside},
                               [&](const Vector_c& way) { return isSteelAt(way) || isSteelAt(way * beyondHole); });
}

// Holes end before the far flange of a small member. Nothing: that is farther away than they reach anyway.
std::optional<double> Workshop_c::BeforeNextWalls(const std::vector<int>& parts, const Plate_s& plate, const Vector_c& at, double size) {
    constexpr double usualReach = 100;
    // Beside the bolt rather than at it, so that a hole already there doesn't hide the wall.
    const Vector_c beside = plate.centre + at + plate.up * (0.75 * size + 4);
    double held = 0, next = usualReach;
    for (const int part : parts) {
        std::vector<double> faces;
        for (const Vector_c& p : system.PiercingPoints(part, beside, beside + plate.normal))
            faces.push_back(geometry::Dot(p - beside, plate.normal));
        std::ranges::sort(faces);
        // Faces come in pairs, one wall each. Fewer than two walls means that no far flange is
        // there, and an odd number can't be paired, so the part is passed over.
        if (faces.size() < 4 || faces.size() % 2) continue;
        struct Wall_s {
            double from, to;  // away from the plane of the bolts
        };
        std::vector<Wall_s> walls;
        for (size_t i = 0; i < faces.size(); i += 2) {
            const auto [near, far] = std::minmax({std::abs(faces[i]), std::abs(faces[i + 1])});
            // A wall that the plane runs through starts at distance 0. Distances drop their sign,
            // so walls on both sides of the plane count alike.
            walls.push_back({faces[i] * faces[i + 1] < 0 ? 0 : near, far});
        }
        std::ranges::sort(walls, {}, &Wall_s::from);
        held = std::max(held, walls[0].to);
        next = std::min(next, walls[1].from);
    }
    // Halfway between the steel to be held and the next wall: 10 and 80 give 45. If the two
    // overlap, no length can separate them.
    return next < usualReach && held < next ? std::optional((held + next) / 2) : std::nullopt;
}

// Where a standard doesn't have the usual size: in the other measure, else the next larger one. Older connections keep their holes.
double Workshop_c::SizeIn(const std::string& standard, double wanted) {
    // Rounding to multiples of 4 turns 3/4 inch, or 19.05, into 20. Going the other way, 20 is
    // raised to the next eighth, 22.225 or 7/8 inch, and on up to 1.5 inches.
    const double usual = wanted > 0 ? wanted : Usual(20, 0.75), metric = std::round(usual / 4) * 4, eighth = inch / 8, largest = 1.5 * inch;
    for (const double size : {usual, metric})
        if (system.HasBolts(standard, size)) return size;
    if (!HasNewValues(RoofsByTheTrade)) return metric;
    for (double size = std::ceil(usual / eighth - 0.01) * eighth; size <= largest; size += eighth)
        if (system.HasBolts(standard, size)) return size;
    return usual;
}

// Returns how steeply the face under a head or nut leans against the plate's plane, as rise over
// run. It measures at the bolt and 5 to either side, in both directions of the plate, and keeps
// the steeper.
double Workshop_c::SlopeBehind(int part, const Plate_s& plate, const Vector_c& at, bool isUnderHead) {
    constexpr double apart = 5, uneven = 0.1;  // a round root is no slope
    const auto faceAt = [&](const Vector_c& beside) -> std::optional<double> {
        const Vector_c place = plate.centre + at + beside;
        std::vector<double> faces;
        for (const Vector_c& p : system.PiercingPoints(part, place, place + plate.normal))
            faces.push_back(geometry::Dot(p - place, plate.normal));
        std::ranges::sort(faces, {}, [](double face) { return std::abs(face); });
        // The nearest face touches the plane, so the second is the far side of the same wall. Its
        // sign tells whether it lies on the head's side or the nut's; the wrong side gives
        // nothing.
        return faces.size() < 2 || (faces[1] > 0) != isUnderHead ? std::nullopt : std::optional(faces[1]);
    };
    double slope = 0;
    for (const Vector_c& way : {plate.up, geometry::Cross(plate.normal, plate.up)}) {
        const auto middle = faceAt({}), before = faceAt(way * -apart), behind = faceAt(way * apart);
        // On a flat face the middle lies halfway between the other two. Depths of 10.4, 10.8 and
        // 11.2 pass and give 0.8 / 10 = 0.08; a curved one is left out.
        if (middle && before && behind && std::abs(*before + *behind - 2 * *middle) < uneven)
            slope = std::max(slope, std::abs(*behind - *before) / (2 * apart));
    }
    return slope;
}

// Heads and nuts lie on bevelled washers where a flange slopes by more than 1:20, as those of channels do.
BoltKind_s Workshop_c::OnSlopes(BoltKind_s kind, const std::vector<int>& parts, const Plate_s& plate,
                                const std::array<Vector_c, 2>& outermost, double size) {
    constexpr double steepest = 0.051, ofChannels = 0.11;
    constexpr int hole = 1, firstUnderNut = 0b100, secondUnderNut = 0b1000, underNut = firstUnderNut | secondUnderNut;
    // Older rules, anchors and bolts whose structure has the hole bit keep their kind unchanged.
    if (!HasNewValues(LevelUnderNuts) || kind.isInConcrete || (kind.structure & hole)) return kind;
    double atHead = 0, atNut = 0;
    for (const int part : parts) {
        // Probing is spared for parts whose profile has no steep flange, unless the kind names the
        // part as leaning.
        if (part != kind.leaning && system.Value(part, "PROFILE.FLANGE_SLOPE") <= steepest) continue;
        for (const Vector_c& at : outermost) {
            atHead = std::max(atHead, SlopeBehind(part, plate, at, true));
            atNut = std::max(atNut, SlopeBehind(part, plate, at, false));
        }
    }
    const double slope = std::max(atHead, atNut);
    const std::string bevelled = kind.standard + (worksInInches ? "-BEVEL" : slope < ofChannels ? "-U" : "-I");
    // Without bevelled bolts of this size the plain kind stays, so an existing standard is never
    // swapped for one that lacks the size.
    if (slope <= steepest || !system.HasBolts(bevelled, size)) return kind;
    const bool hasWasher = kind.structure & underNut;  // the second one is flat
    kind.standard = bevelled;
    kind.structure &= ~underNut;
    if (atHead > steepest) kind.structure |= washerUnderHead;
    // A sloping nut takes the first washer. If only the head slopes, a washer that was there
    // before moves to the second place, which keeps it flat.
    if (atNut > steepest || hasWasher) kind.structure |= atNut > steepest ? firstUnderNut : secondUnderNut;
    return kind;
}

// Places, checks and makes one group of bolts through the given parts. Returns false when the
// order wants none, throws when they can't be placed, and creates nothing before all checks have
// passed.
bool Workshop_c::MakeBolts(const Plate_s& plate, BoltSpan_s span, const std::vector<int>& parts, const BoltKind_s& usualKind) {
    const qz_screw_parameters_t& given = order.screws;
    const int columns = span.ownPitch > 0 ? span.columns : orElse(given.Get(given.nw), span.columns);
    if (given.Get(given.nb) == 0 || columns == 0) return false;
    std::vector<double> alongUp = BoltRows(span);
    // Multiplied in 64 bits, so that a huge ordered number can't overflow and slip past the limit
    // of the record.
    if (columns < 0 || int64_t(alongUp.size()) * columns > int64_t(ucmd_part_record_t::MostCorners)) throw Refused_s();
    std::vector<double> aside = PlacesOf(columns, given.lwd, span.width, span.columns, span.size);
    for (double& place : aside) place += span.aside;
    const bool isOffPlate = std::max(-alongUp.front(), alongUp.back()) > plate.height / 2 - EdgeOf(span.size);
    if (span.fromTop && isOffPlate && !Given("first_row")) {  // the user has ordered more rows, or greater distances
        // Without the fixed top, BoltRows sets the rows evenly about the plate's middle, where
        // more of them fit. An ordered first row is kept instead, and the checks below decide.
        span.fromTop.reset();
        alongUp = BoltRows(span);
    }
    BoltKind_s kind = usualKind;
    if (const std::string chosen = order.joint.Get(qz_joint_t::boltStandard); !chosen.empty()) kind.standard = chosen;
    // An ordered size is used as it is; the usual one is first matched to what the chosen standard
    // has, so the standard must be settled before.
    const double ordered = given.Get(given.diameter), size = ordered != UnsetDouble ? ordered : SizeIn(kind.standard, span.size);
    // Two opposite corner bolts stand for the group, and only the first part is asked. With a
    // single part this isn't checked.
    if (parts.size() > 1) {
        const Vector_c y = geometry::Cross(plate.normal, plate.up);
        for (const Vector_c& at : {plate.up * alongUp.front() + y * aside.front(), plate.up * alongUp.back() + y * aside.back()})
            if (!Reaches(parts.front(), plate, at, size)) {
                // Noted before the throw, so that the shortfall is still known after the refusal.
                NoteHead(parts.front(), plate.centre + at, size);
                throw Refused_s{"bolts_miss_part"};
            }
    }
    const Vector_c across = geometry::Cross(plate.normal, plate.up);
    kind.structure = orElse(given.Get(given.structure), kind.structure);
    kind = OnSlopes(kind, parts, plate,
                    {plate.up * alongUp.front() + across * aside.front(), plate.up * alongUp.back() + across * aside.back()}, size);
    ucmd_part_record_t bolts;
    bolts.Set(bolts.type, boltType);
    if (!bolts.Set(bolts.boltStandard, kind.standard)) throw Refused_s();
    bolts.Set(bolts.boltSize, size);
    // The hole's size is needed from here on, as newer rules measure the edge by it: a hole of 22
    // needs more than 16.5 from its middle to the plate's edge.
    const double hole = size + orElse(given.Get(given.tolerance), UsualClearance(kind, size)),
                 edge = HasNewValues(ClearOfAll) ? 0.75 * hole : size / 2;
    bolts.Set(bolts.holeSize, hole);
    // Grout comes on top of an ordered extra length too, as the bolt has to pass through it either
    // way.
    bolts.Set(bolts.extraLength, orElse(given.Get(given.extraLength), kind.extraLength) + kind.grout);
    bolts.Set(bolts.boltStructure, kind.structure);
    bolts.Set(bolts.boltAssemblyType, orElse(given.Get(given.assemblyType), 0));
    bolts.Set(bolts.threadIn, orElse(given.Get(given.threadIn), 1));
    if (HasNewValues(SawnAndDrilled) && !kind.isInConcrete) {
        const Vector_c first = plate.up * alongUp.front() + geometry::Cross(plate.normal, plate.up) * aside.front();
        // Sets the cut length only where a second wall was found; otherwise the record keeps its
        // own.
        if (const auto reach = BeforeNextWalls(parts, plate, first, size)) bolts.Set(bolts.cutLength, *reach);
    }
    constexpr double leastPitch = 1.7;  // in diameters: there heads touch
    // For bolts of 20 the least distance is 34. Places rise along each list, so comparing
    // neighbours is enough, and a negative ordered distance is refused as well.
    const auto isTooClose = [&](double a, double b) { return b - a < leastPitch * size; };
    if (HasNewValues(InReachOfWrenches) &&
        (std::ranges::adjacent_find(alongUp, isTooClose) != alongUp.end() || std::ranges::adjacent_find(aside, isTooClose) != aside.end()))
        throw Refused_s{"bolts_too_close"};
    int count = 0;
    for (const double x : alongUp)
        for (const double y : aside) {
            if (std::abs(x) + edge >= plate.height / 2 || std::abs(y) + edge >= plate.width / 2) throw Refused_s{"bolts_off_plate"};
            bolts.Set(bolts.corner[count++], {x, y, 0});
        }
    bolts.Set(bolts.cornerCount, count);

    // Entered only now, since all the checks above work with points in the plane that was set
    // before.
    EnterPlane(plate);
    Made(system.CreateBolts(bolts, parts, {0, 0, 0}, {plate.height / 2, 0, 0}));
    LeavePlane();
    return true;
}

// Turns the vertical of the model into the coordinates of the joint's plane and then into the
// system's view, so it can be compared with directions taken from members.
Vector_c Workshop_c::Upwards() const {
    return system.Seen(geometry::TransformDirection(plane.Get(Field_s<geoTransformation_t>{0}).toLocal, {0, 0, 1}));
}

// Deletes the newest first, so that welds, bolts and cuts go before the parts they belong to. The
// plane is left at the end, because a throw may have come between entering and leaving it.
void Workshop_c::TakeBack() {
    for (; !made.empty(); made.pop_back()) system.Delete(made.back());
    LeavePlane();
}

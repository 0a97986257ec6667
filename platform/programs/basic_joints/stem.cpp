// The webs of a light truss: angles that lie flat on the stem of a tee, on one side of it or on both. The workshop welds them to it. Where
// they were drawn to the node, they end before the flange, and before who stands there already. So do round bars and others at the legs of
// angles, which are cut along each other there.

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

// Fits webs onto a flat of the main part, the stem of a tee or the leg of an angle, which is found
// by lines sent through the solids. stemAt and legAt describe that flat as a Stem_s, webAt turns a
// member into an end, a way back and a width in its plane, and beside lists the neighbours to
// which it has to give way. WeldOnStem tests all webs before it cuts the first, while WeldAtLegs
// finishes one after the other. Both measure what is left on the flat and throw Refused_s where
// that is too little.
struct Stem_s {
    Vector_c middle{}, along{}, toFlange{}, aside{};  // of the section, near the web's end
    double thickness = 0, tip = 0;                    // the tip is that far from the middle
    double clear = 0;                                 // and this much towards the flange there is room on the stem
};

// Two probes make it a tee: a line beside the stem has to meet one flange alone, and a line across
// the stem two faces. Anything else gives none.
std::optional<Stem_s> stemAt(Workshop_c& shop, const Vector_c& place) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Section_s section = shop.SectionOf(main);
    const Vector_c along = Normalised(axis.back() - axis.front()), aside = Cross(along, section.up);
    // Kept off both ends, so that a node at the very end is still probed inside the main part: on
    // one of 3000 a place at 20 is taken as 300.
    const double length = Distance(axis.front(), axis.back()), at = std::clamp(Dot(place - axis.front(), along), length / 10, length * 0.9);
    Stem_s stem{axis.front() + along * at, along, section.up, aside, 0, section.height / 2, 0};
    const auto flangeAt = [&](double beside) {  // its inner face is nearest. None: there are two flanges, or it is another section
        std::vector<double> heights;
        const Vector_c from = stem.middle + aside * beside;
        for (const Vector_c& p : shop.WallsOf(main, along, from, section.up)) heights.push_back(Dot(p - from, section.up));
        std::ranges::sort(heights, {}, [](double high) { return std::abs(high); });
        // Both faces of a single flange lie on the same side of the middle, so their product is
        // positive: 90 and 100 give 90. An I-section is met four times and gives none.
        return heights.size() == 2 && heights[0] * heights[1] > 0 ? std::optional(heights[0]) : std::nullopt;
    };
    const auto flange = flangeAt(section.width / 4);
    if (!flange) return {};
    if (*flange < 0) stem.toFlange = -section.up;
    const Vector_c inStem = stem.middle - stem.toFlange * (section.height / 4);
    const std::vector<Vector_c> faces = shop.WallsOf(main, along, inStem, aside);
    if (faces.size() != 2) return {};
    stem.thickness = Distance(faces[0], faces[1]);
    constexpr double beside = 0.5;
    const double root = std::abs(flangeAt(stem.thickness / 2 + beside).value_or(*flange));
    // With the flange at 90, the round root met at 75 just beside the stem, and gaps of 10 and 2,
    // there is room up to the lesser of 80 and 73. By the flange alone a web could end on the
    // root.
    stem.clear = std::min(std::abs(*flange) - shop.Usual(10, 0.375), root - shop.Usual(2, 0.0625));
    return stem;
}

struct Web_s {
    int id = 0;
    Vector_c end{}, back{}, across{};  // across it, in the plane of the stem
    double width = 0, length = 0;
};

// Needs an axis of two points. It reads only the vectors of the stem, not its sizes, so it serves
// for legs as well.
Web_s webAt(Workshop_c& shop, int id, const Stem_s& stem) {
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    const auto away = [&](const Vector_c& p) { return std::abs(Dot(p - stem.middle, stem.toFlange)); };
    // The end at the node is the one whose height differs less from the middle, above or below.
    // How far it is along the main part doesn't count.
    const bool atStart = away(line.front()) < away(line.back());
    Web_s web{id, line[atStart ? 0 : 1], Normalised(atStart ? line[1] - line[0] : line[0] - line[1])};
    web.across = Normalised(Cross(web.back, stem.aside));
    const Section_s section = shop.SectionOf(id);
    // What the section measures across the web: one 60 high and 40 wide counts as 60 if its up
    // lies in the plane of the stem, and as 40 if that is square to it.
    web.width =
        std::abs(Dot(section.up, web.across)) * section.height + std::abs(Dot(Cross(web.back, section.up), web.across)) * section.width;
    web.length = Distance(line.front(), line.back());
    return web;
}

bool isFlatOn(Workshop_c& shop, const Stem_s& stem, const Web_s& web) {
    constexpr double most = 6;
    // Two widths in from the end, and moved onto the middle plane of the stem, so that distances
    // can be compared with half its thickness. On a stem of 8 a wall of the web less than 10 away
    // counts as lying on it.
    const Vector_c inside = web.end + web.back * (2 * web.width), onStem = inside - stem.aside * Dot(inside - stem.middle, stem.aside);
    const std::vector<Vector_c> met = shop.system.PiercingPoints(web.id, onStem, onStem + stem.aside);
    return std::ranges::any_of(met, [&](const Vector_c& p) { return Distance(p, onStem) < stem.thickness / 2 + most; });
}

}  // namespace

bool IsAngle(Workshop_c& shop, int id) {  // with one leg on each axis through its middle
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2) return false;
    const Vector_c middle = (line[0] + line[1]) / 2, up = shop.SectionOf(id).up, side = Cross(Normalised(line[1] - line[0]), up);
    // With legs of 50 by 5 each line meets one leg, say at -25 and -20, whose product is positive.
    // A flat bar is met on both sides of its middle, at -5 and 5, and a square tube four times.
    return std::ranges::all_of(std::array{up, side}, [&](const Vector_c& way) {
        const std::vector<Vector_c> faces = shop.system.PiercingPoints(id, middle, middle + way);
        return faces.size() == 2 && Dot(faces[0] - middle, way) * Dot(faces[1] - middle, way) > 0;
    });
}

namespace {

struct Beside_s {
    Web_s web;
    double isSteeper = 0;  // than that one: cosine by cosine
};

// Who stands there already, and stays whole: posts, and the first of two that are equally steep
std::vector<Beside_s> beside(Workshop_c& shop, const Stem_s& stem, const Web_s& web) {
    constexpr double equal = 0.01, parallel = 0.999;
    const component::qz_joint_t& joint = shop.order.joint;
    const int main = joint.Get(joint.main);
    std::vector<Beside_s> others;
    for (const int other : shop.system.JoinedParts(main, joint.Get(joint.id), web.id, shop.HasNewValues(BesideHandwork))) {
        const std::vector<Vector_c> axis = shop.system.CenterLine(other);
        if (other == web.id || other == main || axis.size() != 2 || !(shop.system.Value(other, "HEIGHT") > 0)) continue;
        const Web_s next = webAt(shop, other, stem);
        const bool isHere = Distance(next.end, web.end) < web.length / 2;  // not at its other end
        // A diagonal at 45 degrees has a cosine of 0.71 and a post 0, so the diagonal gets 0.71
        // here and gives way. Within 0.01 the lower id stays whole, or two equal ones would both
        // be cut.
        const double steeper = std::abs(Dot(web.back, stem.along)) - std::abs(Dot(next.back, stem.along));
        const bool givesWay = steeper > equal || (steeper > -equal && other < web.id);
        // Nearly parallel ones are left out: lackingBeside would divide by almost nothing, and no
        // direction square to the neighbour could be had from the two.
        if (isHere && givesWay && std::abs(Dot(next.back, web.back)) < parallel) others.push_back({next, steeper});
    }
    // The steepest comes first. endClear tests each clash on the web as the earlier ones have left
    // it, so a later neighbour may need no cut any more.
    std::ranges::stable_sort(others, std::greater(), &Beside_s::isSteeper);
    return others;
}

// How much shorter it has to be, to end clear of the other one
double lackingBeside(Workshop_c& shop, const Web_s& web, const Web_s& next) {
    // Square to the neighbour, on the side to which this web leads away. So the divisor below is
    // positive.
    const Vector_c out = Normalised(web.back - next.back * Dot(web.back, next.back));
    const double needed = next.width / 2 + shop.Usual(10, 0.375) + web.width / 2 * std::abs(Dot(web.across, out));
    // Turns a distance square to the neighbour into a length along the web. A post and a diagonal
    // at 45 degrees, both 50 wide and from one node, need 25 + 10 + 17.7 = 52.7 with a gap of 10,
    // which is 74.5 along the diagonal.
    return (needed - Dot(web.end - next.end, out)) / Dot(web.back, out);
}

// Answers by how much it has become shorter.
double endClear(Workshop_c& shop, const Stem_s& stem, const Web_s& web) {
    double cut = 0;
    // Lengths count from the drawn end, not from the last cut, so the longest is enough for all.
    // TakeBackLast undoes whatever came last: no other change may get between two calls.
    const auto shortenBy = [&](double by) {
        if (by <= cut) return;
        if (cut > 0) shop.TakeBackLast();
        shop.EndAt(web.id, web.end + web.back * by, web.back);
        cut = by;
    };
    const double highest = Dot(web.end - stem.middle, stem.toFlange) + web.width / 2 * std::abs(Dot(web.across, stem.toFlange));
    // The upper corner of the square end decides. At 45 degrees, 50 wide and drawn to the middle,
    // it is 17.7 high; with room up to 10 the web loses about 10.9. A negative length cuts
    // nothing. The web has to lead away from the flange, or the sign is wrong.
    shortenBy((highest - stem.clear) / -Dot(web.back, stem.toFlange));
    for (const Beside_s& other : beside(shop, stem, web))
        if (shop.system.Clash(web.id, other.web.id)) shortenBy(lackingBeside(shop, web, other.web));
    return cut;
}

}  // namespace

void ExplainByStem(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        const int id = joint.Get(joint.secondaries[i]);
        const std::vector<Vector_c> line = shop.system.CenterLine(id);
        const std::optional<Stem_s> stem = line.size() == 2 ? stemAt(shop, line[0]) : std::nullopt;
        if (!stem || !IsAngle(shop, id)) continue;
        const Web_s web = webAt(shop, id, *stem);
        const bool comesToStem = Dot(web.back, stem->toFlange) < 0;  // not to the flange
        // Heights count towards the flange, so the tip is at -tip. If that is -75, an end at -60
        // reaches over the stem and is refused, and one at -80 stops before it.
        if (comesToStem && Dot(web.end - stem->middle, stem->toFlange) > -stem->tip) throw Refused_s{"stands_across_stem"};
    }
}

bool WeldOnStem(Workshop_c& shop, bool mayBeAlone) {
    constexpr double flattest = 0.1;
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (!(mayBeAlone || shop.Ordered("__truss") > 0) || !shop.HasNewValues(WebsOnStems)) return false;
    std::vector<std::pair<Web_s, Stem_s>> webs;
    // This loop only looks, so that false leaves all members as they were.
    for (int i = 0; i < count; ++i) {
        const int id = joint.Get(joint.secondaries[i]);
        const std::vector<Vector_c> line = shop.system.CenterLine(id);
        if (line.size() != 2 || shop.IsTube(id)) return false;
        std::optional<Stem_s> stem = stemAt(shop, line[0]);
        // line[0] may be the far end. The stem found from there is enough to tell which end is at
        // the node, and is then probed again at that one.
        if (stem) stem = stemAt(shop, webAt(shop, id, *stem).end);
        if (!stem) return false;
        webs.emplace_back(webAt(shop, id, *stem), *stem);
        if (!isFlatOn(shop, *stem, webs.back().first)) return false;
    }
    for (const auto& [web, stem] : webs) {
        const double away = -Dot(web.back, stem.toFlange), high = Dot(web.end - stem.middle, stem.toFlange);
        const bool canReach = away > flattest;
        // What lies on the stem is the way from the drawn end to the tip, less the cut: with the
        // tip 75 below at 45 degrees, and 31 cut, 106 - 31 = 75. canReach has to be asked first,
        // as endClear and this division need a web that leads away from the flange.
        if (!canReach || (high + stem.tip) / away - endClear(shop, stem, web) < shop.Usual(25, 1)) throw Refused_s{"too_little_wall"};
        shop.WeldAround(web.id, true);
    }
    return !webs.empty();
}

namespace {

Stem_s legAt(Workshop_c& shop, int web) {  // along which that one lies
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(web);
    const Vector_c along = Normalised(axis.back() - axis.front()), aside = Normalised(Cross(along, line.back() - line.front())),
                   across = Cross(aside, along), off = (line.front() + line.back()) / 2 - axis.front();
    // The sizes stay 0: such a leg is fit for webAt and beside, which read only vectors, but not
    // for endClear. toFlange looks away from the middle of the web.
    return {axis.front(), along, Dot(off, across) > 0 ? -across : across, aside};
}

double lapBeside(Workshop_c& shop, const Stem_s& leg, const Web_s& web, double aside) {  // of its axis
    constexpr double step = 2.5, farthest = 300, mostGap = 2;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const double radius = shop.DiameterOf(web.id) / 2;
    double lap = 0;
    // Adds up the places at which a face of the web is near one of the main part, wherever they
    // are: six of them make 15.
    for (double in = step / 2; in < farthest; in += step) {
        const Vector_c at = web.end + web.back * in + web.across * aside;
        const auto facesOf = [&](int part) {
            std::vector<double> faces;
            for (const Vector_c& p : shop.system.PiercingPoints(part, at, at + leg.aside)) faces.push_back(Dot(p - at, leg.aside));
            return faces;
        };
        std::vector<double> own = facesOf(web.id);
        // A round bar touches at its crown, which a line beside its axis misses, so the radius
        // replaces the faces. Where the bar has been cut off nothing is met, and nothing counts.
        if (radius > 0 && !own.empty()) own = {-radius, radius};
        const std::vector<double> other = own.empty() ? own : facesOf(main);
        const auto touches = [&](double face) {
            return std::ranges::any_of(other, [&](double there) { return std::abs(there - face) < mostGap; });
        };
        if (std::ranges::any_of(own, touches)) lap += step;
    }
    return lap;
}

double lapOn(Workshop_c& shop, const Stem_s& leg, const Web_s& web) {
    const double lap = lapBeside(shop, leg, web, web.width / 10);  // where a round solid has an edge
    if (lap > 0 || !IsAngle(shop, web.id)) return lap;
    // Such a leg touches with its narrow edge only, which the line near the axis misses. At a
    // width of 50 these lines run 23.75 to either side, just within the section, and the longer
    // lap counts.
    const double toToe = web.width * 0.475;  // of the leg that stands out
    return std::max(lapBeside(shop, leg, web, toToe), lapBeside(shop, leg, web, -toToe));
}

}  // namespace

bool WeldAtLegs(Workshop_c& shop) {
    constexpr int atLegs = 2;
    const component::qz_joint_t& joint = shop.order.joint;
    if (shop.Ordered("__truss") != atLegs) return false;
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        const int id = joint.Get(joint.secondaries[i]);
        const Stem_s leg = legAt(shop, id);
        const Web_s web = webAt(shop, id, leg);
        for (const Beside_s& other : beside(shop, leg, web)) {
            const Vector_c& along = other.web.back;
            // The cut follows the side of the neighbour, half its width from its axis, and leaves
            // no gap there as endClear does.
            const Vector_c out = Normalised(web.back - along * Dot(web.back, along));
            if (shop.system.Clash(id, other.web.id)) shop.CutAt(id, other.web.end + out * (other.web.width / 2), out);
        }
        const double step = shop.Usual(5, 0.25), most = web.length / 4;
        // Tries 5, 10, 15 and so on until the main part is clear, up to a quarter of the length.
        // Each try replaces the one before. The cuts along neighbours were made earlier, so
        // TakeBackLast doesn't reach them.
        for (double cut = step; cut < most && shop.system.Clash(id, joint.Get(joint.main)); cut += step) {  // with its other leg
            if (cut > step) shop.TakeBackLast();
            shop.EndAt(id, web.end + web.back * cut, web.back);
        }
        // Measured after all cuts, for each of them may take away some of the lap.
        if (lapOn(shop, leg, web) < shop.Usual(15, 0.5)) throw Refused_s{"misses_leg"};
        shop.WeldAround(id, true);
    }
    return true;
}

// Seat: a beam lies on top of another one, or hangs under it. Bolts go through both flanges. Where a deep beam ends there, or the user
// wants it, a plate stiffens it. On tubes, and tubes, are welded.

#include <algorithm>
#include <ranges>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

constexpr double mostAskew = 0.82;       // cosine: what is turned farther lies on no roof
constexpr double mostSlanting = 0.94;    // cosine: what runs nearly along the other part
constexpr double mostSlantBolted = 0.7;  // what lies more slantwise on a flange finds no place there for its bolts
constexpr double level = 0.001;          // what rises less over the other part lies flat on it; sines
constexpr double mostBolted = 0.052;     // bolts go through flanges that rise by 3 degrees
constexpr double steepest = 0.21;        // and through a tapered plate between them up to that
constexpr double steepestPurlin = 0.35;  // what rises more crosses the other part without lying on it
constexpr double mostUnderTaper = 30;    // its thickness where it is thinnest

struct Seat_s {
    int beam = 0;
    Section_s section;
    Vector_c end{}, back{};  // of the beam, on its own axis
    Vector_c way{};          // the same, in the plane of the flange
    Vector_c up{};           // from the flange of the main part to the beam
    Vector_c face{};         // on that flange, where the two axes cross
    double flange = 0;       // its width
    double length = 0;       // of the beam
    double depth = 0;        // of the main part there
    double gap = 0;          // between the two
    double lift = 0;         // as much of it as comes from turning the beam about its axis
    double rise = 0;         // of the beam over the other part, for each millimetre along that way back
    double web = 0;          // of the main part, that way from the middle of its flange, where it stands at the edge of that
    bool isClosed = false;   // one of the two is a tube, in which nobody gets at nuts
};

struct Flange_s {  // of the main part, where the beam lies on it
    Vector_c at{}, outwards{};
};

// That of a tapered member isn't parallel to its axis.
Flange_s flangeAt(Workshop_c& shop, const Vector_c& place, const Vector_c& along, const Vector_c& outwards, double usual) {
    constexpr double apart = 100, uneven = 0.1;
    const Flange_s plain{place + outwards * usual, outwards};
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const bool isOnArc = shop.arc && shop.HasNewValues(SquareToArcs) && shop.SectionAt(main, place, along).growth == 0;
    if (isOnArc) return plain;  // not a flat of its solid
    const auto surface = [&](double farther) {
        const Vector_c inside = place + along * farther;
        std::optional<Vector_c> outermost;
        for (const Vector_c& p : shop.system.PiercingPoints(main, inside, inside + outwards))
            if (Dot(p - (outermost ? *outermost : inside), outwards) > 0) outermost = p;  // not of the flange beyond, near a slanting end
        return outermost;
    };
    const auto here = surface(0), before = surface(-apart), behind = surface(apart), next = behind ? behind : before;
    if (!here || !next) return plain;
    const bool isPlain = std::abs(Dot(*here - plain.at, outwards)) < uneven && std::abs(Dot(*next - *here, outwards)) < uneven;
    return isPlain ? plain : Flange_s{*here, SquareTo(Normalised(*next - *here), outwards)};
}

// A section that is turned about its axis stands above its line on one corner: that much farther from a roof to which it is parallel.
double liftOf(Workshop_c& shop, const Section_s& own, const Vector_c& back) {
    const double sine = std::min(std::abs(Dot(Cross(back, own.up), shop.Upwards())), 1.0), cosine = std::sqrt(1 - sine * sine);
    return std::max(0.0, (own.width * cosine - own.height * sine) * sine / 2);
}

// An angle lies on either of its legs, whichever is the upright one as it was drawn. Along a column it is a rail.
Section_s lyingOn(Workshop_c& shop, int beam, Section_s own, const Vector_c& back, const Vector_c& carrier, const Vector_c& over) {
    constexpr double flat = 0.999;
    const Vector_c side = Cross(back, own.up);
    const bool isOfColumn = std::abs(Dot(carrier, shop.Upwards())) > Workshop_c::nearlyUpright;
    if (isOfColumn || std::abs(Dot(side, over)) < flat || !shop.HasNewValues(OnEitherLeg) || !IsAngle(shop, beam)) return own;
    std::swap(own.height, own.width);
    own.up = Dot(side, over) > 0 ? side : -side;
    return own;
}

double webAtEdge(Workshop_c& shop, const Seat_s& seat) {  // of a channel on which the beam lies
    const Vector_c inMain = seat.face - seat.up * (seat.depth / 2);
    const std::vector<Vector_c> faces =
        shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), inMain, inMain + seat.way);
    const double web =
        faces.size() == 2 && !seat.isClosed && shop.HasNewValues(RoomForNuts) ? Dot((faces[0] + faces[1]) / 2 - inMain, seat.way) : 0;
    return std::abs(web) > seat.flange / 4 ? web : 0;
}

std::optional<Seat_s> seatOf(Workshop_c& shop, int beam, double mostSunk = mostSunkBolted, double mostGap = 5) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> carrier = shop.system.CenterLine(main), line = shop.system.CenterLine(beam);
    if (carrier.size() != 2 || line.size() != 2) return {};
    const Vector_c along = Normalised(carrier[1] - carrier[0]);
    Section_s below = shop.SectionOf(main);
    const Vector_c past = Normalised(Cross(along, line[1] - line[0]));  // the way from one axis to the other, where they don't meet
    if (std::abs(Dot(line[0] - carrier[0], past)) > below.width / 2 && shop.HasNewValues(PastTubes))
        below = shop.Towards(past, main, below);
    const auto off = [&](const Vector_c& p) { return p - carrier[0] - along * Dot(p - carrier[0], along); };
    const auto toAxis = [&](const Vector_c& p) { return std::abs(Dot(off(p), Cross(along, below.up))); };
    const bool atStart = toAxis(line[0]) < toAxis(line[1]);
    const Vector_c &end = line[atStart ? 0 : 1], back = Normalised(line[atStart ? 1 : 0] - end);
    Section_s own = shop.SectionAt(beam, end, back);
    Seat_s seat{beam, own, end, back};
    // Where the axes cross: a beam that rises over the other one is farther from it at its end.
    const Vector_c side = Cross(along, below.up), across = Dot(seat.back, side) < 0 ? -side : side;
    const Vector_c crossing = seat.end - seat.back * (Dot(off(seat.end), across) / Dot(seat.back, across));
    const Vector_c place = carrier[0] + along * Dot(seat.end - carrier[0], along);
    const Flange_s flange = flangeAt(shop, place, along, Dot(off(crossing), below.up) > 0 ? below.up : -below.up, below.height / 2);
    const double rise = Dot(seat.back, flange.outwards), run = std::sqrt(1 - rise * rise);
    const bool rises = shop.HasNewValues(TaperedPlates) && std::abs(rise) > level;
    if (std::abs(rise) > (rises ? steepestPurlin : 0.01)) return {};
    const Vector_c over = rises ? (flange.outwards - seat.back * rise) / run : flange.outwards;
    own = seat.section = lyingOn(shop, beam, shop.Towards(over, beam, own), back, along, over);
    const double flat = std::abs(Dot(own.up, over)), slack = flat > 0.999 ? 0 : own.width / 2 * std::sqrt(1 - flat * flat);
    const double gap = Dot((rises ? crossing : seat.end) - flange.at, flange.outwards) - own.height / 2 / (rises ? run : 1);
    const double slant = std::abs(Dot(seat.back, along));
    if (flat < mostAskew || slant > mostSlanting) return {};
    const double lift = liftOf(shop, own, back), overFlange = rises ? below.width / 2 * std::abs(rise) / run : 0,
                 taper = rises && std::abs(rise) > mostBolted ? mostUnderTaper : 0;
    if (gap < -mostSunk - slack - overFlange || gap > mostGap + slack + lift + overFlange + taper) return {};
    const bool isExplained = mostSunk > mostSunkBolted;   // why nothing could be made
    if (isExplained && gap < -own.height / 2) return {};  // its axis ends in the other part
    if (slant > mostSlantBolted) throw Refused_s{"lies_slantwise"};
    if (std::abs(rise) > steepest) {
        const double toEnds = std::min(Distance(crossing, line[0]), Distance(crossing, line[1]));
        if (toEnds < below.width || Dot(crossing - line[0], crossing - line[1]) > 0) return {};  // it ends at the other part
        throw Refused_s{"rises_too_steeply"};
    }
    if (flat <= 0.999) throw Refused_s{"lies_askew", DegreesTo(flange.outwards, own.up, Normalised(line[1] - line[0]))};
    seat.up = flange.outwards;
    seat.gap = gap;
    seat.lift = std::abs(rise) > mostBolted ? 0 : std::min(gap, lift);  // a tapered plate fills it
    seat.rise = rises ? rise / run : 0;
    seat.way = rises ? (seat.back - flange.outwards * rise) / run : seat.back;
    seat.face = crossing - seat.up * (own.height / 2 / (rises ? run : 1));
    if (shop.HasNewValues(OnMiddleOfFlange)) {  // of one that leans a little against the roof's slope
        const Vector_c across = Normalised(Cross(seat.up, seat.way)), upright = Dot(own.up, seat.up) > 0 ? own.up : -own.up;
        seat.face -= across * (Dot(upright, across) * own.height / 2);
    }
    seat.flange = below.width;
    seat.length = Distance(line[0], line[1]);
    seat.depth = shop.SectionAt(main, place, along).height;
    const Vector_c inMain = seat.face - seat.up * (seat.depth / 2) + across * (below.width / 4), aside = Cross(seat.back, seat.up),
                   inBeam = (line[0] + line[1]) / 2 + aside * (own.width / 4);
    seat.isClosed = shop.IsEnclosed(main, inMain, across * below.width) || shop.IsEnclosed(beam, inBeam, aside * own.width);
    seat.web = webAtEdge(shop, seat);
    return seat;
}

struct Row_s {
    double aside = 0;  // from the axis of the beam
    double room = 0;   // of the flange, on both sides of the bolts
};

// The web of a channel or a Z stands at one edge of the flange that lies on the other beam: one row of bolts has its place beside it, at
// the gauge of the trade.
std::optional<Row_s> besideWebAtEdge(Workshop_c& shop, const Seat_s& seat, const Vector_c& aside) {
    const int columns = shop.order.screws.Get(shop.order.screws.nw);
    if (!shop.HasNewValues(RoofsByTheTrade) || (columns != component::UnsetInteger && columns != 1)) return {};
    const std::vector<Vector_c> line = shop.system.CenterLine(seat.beam);
    const Vector_c middle = (line.front() + line.back()) / 2;
    const std::vector<Vector_c> faces = shop.system.PiercingPoints(seat.beam, middle, middle + aside);
    const double width = seat.section.width;
    if (faces.size() != 2) return {};
    const double web = Dot((faces[0] + faces[1]) / 2 - middle, aside);
    double flange = web > 0 ? -1 : 1, tip = width / 2;  // the side of the web on which it lies, and how far it reaches
    if (std::abs(web) < width / 4) {
        constexpr double inFlange = 0.5;
        const Vector_c low = middle - seat.up * (seat.section.height / 2 - inFlange);
        double from = 0, to = 0;
        for (const Vector_c& p : shop.system.PiercingPoints(seat.beam, low, low + aside)) {
            from = std::min(from, Dot(p - low, aside));
            to = std::max(to, Dot(p - low, aside));
        }
        if (!shop.HasNewValues(SawnAndDrilled) || std::abs(from + to) < width / 4) return {};
        flange = from + to > 0 ? 1 : -1;
        tip = std::max(-from, to);
    }
    const double back = std::min(Dot(faces[0] - middle, aside) * flange, Dot(faces[1] - middle, aside) * flange), whole = tip - back,
                 step = shop.Usual(5, 0.125), gauge = shop.Nearest(whole * (shop.system.WorksInInches() ? 0.59 : 0.55), step);
    return Row_s{(back + gauge) * flange, 2 * std::min(gauge, whole - gauge)};
}

// Purlins and rails are sawn and drilled, not welded.
bool isStiffened(Workshop_c& shop, const Seat_s& seat) {
    const double ordered = shop.order.parameters.Get(component::qz_joint_parameters_t::tpl), deepestPurlin = shop.Usual(300, 12);
    if (!shop.HasNewValues(SawnAndDrilled)) return true;
    return ordered == component::UnsetDouble ? seat.section.height > deepestPurlin + 1 : ordered > 0;
}

// Of the flange of a part, seen from the plane in which both lie on each other
double thicknessAt(Workshop_c& shop, int part, const Vector_c& p, const Vector_c& normal) {
    std::vector<double> depths;
    for (const Vector_c& met : shop.system.PiercingPoints(part, p, p + normal)) depths.push_back(std::abs(Dot(p - met, normal)));
    std::ranges::sort(depths);
    return depths.size() < 2 ? 0 : depths[1] - depths[0];
}

// Whether heads and nuts lie beside the roots of both webs, which are thicker than the flange. One that slopes all along is no root.
bool areClearOfRoots(Workshop_c& shop, const Seat_s& seat, const Plate_s& field, const BoltSpan_s& span) {
    constexpr double uneven = 0.5, steepest = 0.2, apart = 5;
    constexpr double head = 0.8, washer = 0.95;  // their radius, in diameters of the bolt
    const Vector_c aside = Cross(field.normal, field.up) * (span.columns > 1 ? span.width / 2 : 0),
                   along = field.up * (span.rows > 1 ? span.height / 2 : 0);
    const Vector_c at = field.centre + aside + along;
    const auto isFlat = [&](int part, const Vector_c& fromWeb, double radius) {
        const double distance = Length(fromWeb);
        if (distance < radius) return true;  // a single row in the middle: there is no web
        const auto thickness = [&](double out) { return thicknessAt(shop, part, at + fromWeb * (out / distance), seat.up); };
        const double here = thickness(0), slope = std::clamp((here - thickness(apart)) / apart, 0.0, steepest);
        return thickness(-radius) < here + slope * radius + uneven;
    };
    const Vector_c fromMiddle = field.up * (Dot(at - seat.face, field.up) - seat.web);
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const Vector_c inMain = seat.face + seat.way * seat.web - seat.up * (seat.depth / 2),
                   inBeam = seat.face + seat.up * (seat.section.height / 2);
    return isFlat(main, fromMiddle, washer * span.size) && isFlat(seat.beam, aside, head * span.size) &&
           shop.IsBesideRoot(main, inMain, fromMiddle, shop.WasherOf(span.size)).value_or(true) &&
           shop.IsBesideRoot(seat.beam, inBeam, aside, shop.HeadOf(span.size)).value_or(true);
}

// On the flange of a channel one row of bolts lies at the gauge of the trade, beside the root of the web. A beam that has one column of
// them gets two rows there, of smaller ones if need be: around one bolt it would turn.
void layBesideWebBelow(Workshop_c& shop, const Seat_s& seat, double from, double to, Plate_s& field, BoltSpan_s& span) {
    constexpr double leastPitch = 2.5;
    const double step = shop.Usual(5, 0.125), toWeb = std::copysign(1, seat.web), half = seat.flange / 2,
                 gauge = shop.Nearest(seat.flange * (shop.system.WorksInInches() ? 0.59 : 0.55), step);
    const auto place = [&](double low, double high, int rows) {
        const double middle = (low + high) / 2;
        span.rows = rows;
        span.height = std::abs(high - low);
        field.centre = seat.face + seat.way * middle;
        field.height = 2 * std::min(middle - from, to - middle);
    };
    const bool mayHaveTwo = span.columns == 1 && !shop.HasOrderedRows();
    for (const int rows : mayHaveTwo ? std::vector{2, 1} : std::vector{1})
        for (const double size : shop.BoltSizes({shop.Usual(16, 0.625), shop.Usual(12, 0.5)})) {
            const double edge = shop.EdgeOf(size), tip = toWeb > 0 ? shop.AtLeast(from + edge, step) : shop.AtMost(to - edge, step);
            double inner = toWeb > 0 ? shop.AtMost(to - edge, step) : shop.AtLeast(from + edge, step);
            span.size = size;
            const auto isClear = [&] {
                place(inner, inner, 1);
                return areClearOfRoots(shop, seat, field, span);
            };
            while ((inner - tip) * toWeb >= 0 && !isClear()) inner -= toWeb * step;
            const auto [low, high] = std::minmax(tip, inner);
            if ((inner - tip) * toWeb < 0 || (rows == 2 && high - low < leastPitch * size)) continue;
            const double row = std::clamp(toWeb * (half - gauge), low, high), pitch = rows == 2 ? shop.AtMost(high - low, step) : 0;
            return rows == 2 ? place(tip, tip + toWeb * pitch, 2) : place(row, row, 1);
        }
    place((from + to) / 2, (from + to) / 2, 1);
    shop.system.Warn("lies_on_too_little");
}

// Where a purlin with one row of bolts ends on a wide flange there may be room for two of them, clear of the root of the web.
void takeSecondBolt(Workshop_c& shop, const Seat_s& seat, double from, double to, Plate_s& field, BoltSpan_s& span) {
    constexpr double leastPitch = 2.5, uneven = 0.5;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const auto flangeAt = [&](double out) { return thicknessAt(shop, main, seat.face + seat.way * out, seat.up); };
    const double size = shop.BoltSize(span.size), step = shop.Usual(5, 0.25), washer = 0.95 * size + 2,
                 last = shop.AtMost(to - shop.EdgeOf(size), step), flat = flangeAt(last);
    double first = shop.AtLeast(std::max(1.5 * size, from + shop.EdgeOf(size)), step);
    while (first < last && flangeAt(first - washer) > flat + uneven) first += step;
    if (last - first < leastPitch * size) return;
    span.rows = 2;
    span.height = last - first;
    field.centre = seat.face + seat.way * ((first + last) / 2);
    field.height = last - first + 4 * size;
}

// Between a beam that rises over the main part and the flange of that. Bolts alone draw them together where it rises a little.
std::optional<int> taperedPlate(Workshop_c& shop, const Seat_s& seat, double from, double to) {
    constexpr double touching = 0.5;
    if (seat.rise == 0) return {};
    const auto [lowest, highest] = std::minmax({seat.gap + from * seat.rise, seat.gap + to * seat.rise});
    if (std::abs(seat.rise) <= mostBolted) {
        if (lowest < -touching) shop.system.Warn("reaches_into_edge", shop.ToldToClear(-lowest));
        return {};
    }
    if (lowest < -touching) throw Refused_s{"no_room_for_taper", shop.ToldToClear(std::ceil(-lowest))};
    const double thinnest = shop.Usual(1, 1.0 / 16), step = shop.Usual(5, 0.25), thickness = std::ceil(highest / step - 0.01) * step;
    (seat.rise > 0 ? from : to) += std::max(thinnest - lowest, 0.0) / seat.rise;  // it begins where it can be milled
    const double half = seat.section.width / 2;
    const Vector_c onFlange = seat.face - seat.up * seat.gap, aside = Cross(seat.up, seat.way);
    const int plate = shop.MakeGusset({onFlange + seat.up * (thickness / 2),
                                       seat.way,
                                       aside,
                                       {{from, -half, 0}, {to, -half, 0}, {to, half, 0}, {from, half, 0}},
                                       thickness,
                                       seat.isClosed ? seat.beam : 0},
                                      "TAPERED PLATE");
    shop.CutAt(plate, seat.face, -SquareTo(seat.back, seat.up));
    return plate;
}

// An angle that stands on the toe of a leg, or a channel on those of its flanges: there bolts would go through air.
bool standsOnEdge(Workshop_c& shop, const Seat_s& seat, const Plate_s& field, const BoltSpan_s& span) {
    const Vector_c at = field.centre + Cross(field.normal, field.up) * (span.columns > 1 ? span.width / 2 : span.aside);
    double lowest = seat.section.height;
    for (const Vector_c& p : shop.system.PiercingPoints(seat.beam, at, at + seat.up)) lowest = std::min(lowest, Dot(p - at, seat.up));
    return shop.HasNewValues(PastTubes) && lowest > seat.section.height / 4 && lowest < seat.section.height;
}

// `nested`: a purlin that laps over the beam in this one, and is held by the same bolts; 0: none
void makeSeat(Workshop_c& shop, const Seat_s& seat, int nested = 0) {
    const Section_s& section = seat.section;
    if (seat.isClosed) {
        const double end = std::max(Dot(seat.end - seat.face, seat.way), -seat.flange / 2);
        const std::optional<int> taper = taperedPlate(shop, seat, end, seat.flange / 2);
        shop.WeldAround(taper.value_or(seat.beam), false);
        return;
    }
    const bool byTable = shop.HasNewValues(ByTheTradesGauges);
    const double step = shop.Usual(5, 0.25);
    const auto gauge = [&](double flange) { return byTable ? shop.FlangeGauge(flange) : shop.Nearest(flange * 0.55, step); };
    const double end = Dot(seat.end - seat.face, seat.way), pastFlange = shop.HasNewValues(RoofsByTheTrade) ? 1 : shop.Usual(150, 6);
    double from = -seat.flange / 2, to = seat.flange / 2;  // the flange that lies under the beam, from where the axes cross
    const bool hangsOnBothSides =
        shop.HasNewValues(WithinWhatHolds) && Dot(seat.up, shop.Upwards()) < -0.5 && end < -seat.flange / 2;  // of the web
    if (end > -seat.flange / 2 - pastFlange && !hangsOnBothSides && isStiffened(shop, seat)) {
        const Vector_c over = SquareTo(seat.back, seat.up);
        Plate_s plate = shop.AsOrdered({seat.beam, seat.end, seat.back, over, shop.Usual(10, 0.375), section.width, section.height});
        plate.centre += over * ((plate.height - section.height) / 2);  // a higher one stands above the beam, not in the flange
        shop.MakePlate(plate, "END PLATE");
        from = std::max(from, end + plate.thickness);
    }
    from = std::max(from, end);
    double row = gauge(seat.flange) / 2;                             // on both sides of the web
    if (shop.HasNewValues(OnEitherLeg) && end + seat.length < to) {  // a short one ends on the flange at both ends
        to = end + seat.length;
        const double inside = shop.AtMost(std::min(-from, to) - shop.EdgeOf(shop.BoltSize(shop.Usual(16, 0.625))), step);
        if (inside > seat.flange / 8) row = std::min(row, inside);
    }
    constexpr double farAway = 1000;  // nobody makes it as much longer
    if (to - from < seat.flange / 4) throw Refused_s{from > to + farAway ? "parts_moved_apart" : "lies_on_too_little"};
    const bool isNew = shop.HasNewValues(SawnAndDrilled), passes = from <= -seat.flange / 2;
    const double farRow = row + shop.EdgeOf(shop.BoltSize(shop.Usual(16, 0.625)));
    const bool isOnBothSides = seat.web == 0 && (isNew && !passes ? from < -farRow : from < -seat.flange / 4);  // of the web
    const double besideWeb = isNew ? shop.Usual(10, 0.375) : 0;
    double middle = isOnBothSides ? 0 : shop.Nearest((std::max(from, besideWeb) + to) / 2, step);
    // One gauge for each flange: rafters are equal whether purlins end on them or pass.
    if (const double row = gauge(seat.flange) / 2; !isOnBothSides && shop.HasNewValues(OneGauge) && std::abs(row - middle) <= step)
        middle = row;
    Plate_s field{seat.beam, seat.face + seat.way * middle, seat.up, seat.way, 0, section.width, 2 * std::min(middle - from, to - middle)};
    BoltSpan_s span{2 * row, gauge(section.width), isOnBothSides ? 2 : 1, 2, shop.Usual(16, byTable ? 0.75 : 0.625)};
    double left = section.width - span.width;  // of the flange, on both sides of the bolts
    if (const auto row = besideWebAtEdge(shop, seat, Cross(field.normal, field.up))) {
        span.columns = 1;
        span.aside = row->aside;
        left = row->room;
        field.width = std::max(field.width, 2 * std::abs(row->aside) + row->room);
    }
    if (standsOnEdge(shop, seat, field, span)) {
        if (!IsAngle(shop, seat.beam)) throw Refused_s{"touches_with_edges"};
        return shop.WeldAround(seat.beam, false);
    }
    if (seat.web != 0) layBesideWebBelow(shop, seat, from, to, field, span);
    double edge = std::min(left, isOnBothSides ? seat.flange - span.height : section.width) / 2;
    if (isNew) edge = std::min(edge, isOnBothSides ? -from - span.height / 2 : field.height / 2);
    for (const double smaller : {shop.Usual(16, 0.625), shop.Usual(12, 0.5), shop.SmallestBolt(), shop.SmallestInFlange()})
        if (shop.HasNewValues(ByEdgesAndNuts) &&
            (shop.EdgeOf(span.size) > edge + 0.5 || (isNew && !areClearOfRoots(shop, seat, field, span))))
            span.size = smaller;
    if (isNew && !isOnBothSides && seat.web == 0 && span.columns == 1 && !shop.HasOrderedRows())
        takeSecondBolt(shop, seat, from, to, field, span);
    std::vector<int> parts{shop.order.joint.Get(component::qz_joint_t::main), seat.beam};
    if (nested) parts.push_back(nested);
    BoltKind_s kind = shop.UsualBolts();
    if (const std::optional<int> taper = taperedPlate(shop, seat, from, to)) {
        parts.insert(parts.begin() + 1, *taper);
        if (shop.HasNewValues(OnLeaningSteel)) kind.leaning = seat.beam;
    }
    if (seat.rise != 0) field.centre -= seat.up * seat.gap;
    if (parts.size() == (nested ? 3u : 2u) && Dot(seat.up, shop.Upwards()) < -0.5 &&
        shop.HasNewValues(HeadsOnTop)) {  // also where it hangs
        field.normal = -field.normal;
        span.aside = -span.aside;
        std::ranges::reverse(parts);
    }
    shop.MakeBolts(field, span, parts, kind);
}

// Two purlins that meet over a beam at an angle stand in each other at their inner edges: they are sawn off square before that.
void partFromEachOther(Workshop_c& shop, std::vector<Seat_s>& seats) {
    constexpr double inLine = -0.9999, sharpest = 0.5;  // cosines
    if (seats.size() != 2 || !shop.HasNewValues(TaperedPlates)) return;
    const double turn = Dot(seats[0].back, seats[1].back);
    if (turn < inLine || turn > sharpest || !shop.system.Clash(seats[0].beam, seats[1].beam)) return;
    const double half = std::max(seats[0].section.width, seats[1].section.width) / 2, step = shop.Usual(1, 1.0 / 16),
                 meeting = half * std::sqrt((1 + turn) / (1 - turn));
    for (Seat_s& seat : seats) {
        seat.end = seat.end + seat.back * shop.AtLeast(meeting, step);
        shop.EndAt(seat.beam, seat.end, seat.back);
    }
}

// Two purlins that go on beyond the beam from both sides, one in the other
bool areLapped(const std::vector<Seat_s>& seats) {
    constexpr double inLine = -0.9999, beside = 15;
    if (seats.size() != 2 || Dot(seats[0].back, seats[1].back) > inLine) return false;
    const Vector_c off = seats[1].end - seats[0].end;
    const auto goesBeyond = [](const Seat_s& seat) { return Dot(seat.end - seat.face, seat.way) < -seat.flange / 2; };
    return Length(off - seats[0].back * Dot(off, seats[0].back)) < beside && std::ranges::all_of(seats, goesBeyond);
}

// Near both ends of the lap, where there is room between them and the beam
void boltWebs(Workshop_c& shop, const Seat_s& lower, const Seat_s& upper) {
    const Vector_c along = lower.way, aside = Cross(lower.up, along);
    const double size = shop.Usual(12, 0.5), step = shop.Usual(5, 0.25), edge = shop.AtLeast(2 * shop.EdgeOf(size), step),
                 pitch = shop.AtMost(lower.section.height / 2, step);
    for (const Vector_c& end : {lower.end, upper.end}) {
        const double place = Dot(end - lower.face, along), inwards = -std::copysign(1, place);
        if (std::abs(place) < lower.flange / 2 + 2 * edge) continue;
        const Vector_c at = lower.face + along * (place + inwards * edge) + lower.up * (lower.section.height / 2);
        const std::vector<Vector_c> web = shop.system.PiercingPoints(lower.beam, at, at + aside);
        if (web.size() != 2) throw Refused_s();
        const Plate_s field{lower.beam, web[0] + (web[1] - web[0]) / 2, aside, lower.up, 0, 4 * edge, lower.section.height};
        const BoltSpan_s span{.height = pitch, .width = 0, .columns = 1, .size = size, .isOwn = true, .ownPitch = pitch};
        shop.MakeBolts(field, span, {lower.beam, upper.beam}, shop.UsualBolts());
    }
}

// As sheets lie in each other: the flanges of one on those of the other, and the webs side by side.
void makeLap(Workshop_c& shop, const std::vector<Seat_s>& seats) {
    const bool isFirstLower = seats[0].gap < seats[1].gap;
    const Seat_s &lower = seats[isFirstLower ? 0 : 1], &upper = seats[isFirstLower ? 1 : 0];
    const Vector_c inFlange = lower.face + Cross(lower.up, lower.way) * (lower.section.width / 4),
                   inOther = lower.face - Cross(lower.up, lower.way) * (lower.section.width / 4);
    const double thickness = std::max(thicknessAt(shop, lower.beam, inFlange, lower.up), thicknessAt(shop, lower.beam, inOther, lower.up));
    constexpr double play = 0.8;
    if (upper.gap - lower.gap < play * thickness) throw Refused_s{"laps_unnested", shop.Told(thickness)};
    makeSeat(shop, lower, upper.beam);
    boltWebs(shop, lower, upper);
}

// What does so may have lain on the other beam until one of the two got less deep.
bool crossesLevel(Workshop_c& shop, int beam) {
    constexpr double upright = 0.9;
    const std::vector<Vector_c> carrier = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main)),
                                line = shop.system.CenterLine(beam);
    if (carrier.size() != 2 || line.size() != 2) return false;
    return std::abs(Dot(Normalised(Cross(carrier[1] - carrier[0], line[1] - line[0])), shop.Upwards())) > upright;
}

}  // namespace

bool MakeSeats(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    std::vector<Seat_s> seats;
    for (int i = 0; i < std::min(joint.Get(joint.count), int(joint.MostSecondaries)); ++i)
        if (const auto seat = seatOf(shop, joint.Get(joint.secondaries[i]))) seats.push_back(*seat);
    if (seats.empty()) return false;
    if (std::ssize(seats) != joint.Get(joint.count)) throw Refused_s();
    partFromEachOther(shop, seats);
    if (areLapped(seats))
        makeLap(shop, seats);
    else
        for (const Seat_s& seat : seats) makeSeat(shop, seat);
    constexpr double seen = 1;
    const Seat_s& lifted = *std::ranges::max_element(seats, {}, &Seat_s::lift);
    if (lifted.lift > shop.Usual(seen, 1.0 / 16)) shop.system.Warn("lies_above", shop.ToldToTouch(lifted.gap));
    constexpr double touching = 0.5;
    const auto depthOf = [](const Seat_s& seat) { return seat.rise == 0 ? -seat.gap : 0; };
    if (const double depth = std::ranges::max(seats | std::views::transform(depthOf)); depth > touching)
        shop.system.Warn("lies_too_deep", shop.ToldToClear(depth));
    constexpr double mostUnderWeld = 2;  // bolts draw the parts together
    const auto gapOfWeld = [](const Seat_s& seat) {
        const double rise = std::abs(seat.rise);
        return seat.isClosed && seat.lift <= seen && rise <= mostBolted ? seat.gap - rise * seat.flange / 2 : 0;
    };
    if (const double gap = std::ranges::max(seats | std::views::transform(gapOfWeld)); gap > mostUnderWeld)
        shop.system.Warn("lies_too_far", shop.ToldToTouch(gap));
    return true;
}

void ExplainByHeight(Workshop_c& shop, const Refused_s& refused) {
    constexpr double farthest = 60, highest = 80, highestOfCrossing = 300;
    const component::qz_joint_t& joint = shop.order.joint;
    const bool passes = refused.reason == std::string_view("part_points_past");
    for (int i = 0; i < joint.Get(joint.count); ++i) {
        const int beam = joint.Get(joint.secondaries[i]);
        const auto seat = seatOf(shop, beam, farthest, passes && crossesLevel(shop, beam) ? highestOfCrossing : highest);
        const std::optional<double> gap = seat ? std::optional(seat->gap) : GapOfRail(shop, beam, farthest);
        if (gap) throw *gap < 0 ? Refused_s{"lies_too_deep", shop.ToldToClear(-*gap)} : Refused_s{"lies_too_far", shop.ToldToTouch(*gap)};
    }
}

void MakeWhatFits(Workshop_c& shop) {
    if (const double sunk = shop.Ordered("__sunk"); sunk != 0)  // it lay on the other one, which has gone elsewhere
        throw sunk > 0 ? Refused_s{"lies_too_deep", shop.ToldToClear(sunk)} : Refused_s{"lies_too_far", shop.ToldToTouch(-sunk)};
    if (MakeSeats(shop) || MakeRails(shop)) return;
    if (shop.Ordered("__truss") > 0) return MakeTubeJoints(shop);
    try {
        AreBraces(shop, true) ? MakeBraceGussets(shop) : MakeEndPlates(shop);
    } catch (const Refused_s& refused) {
        ExplainByHeight(shop, refused);
        shop.TakeBack();
        if (WeldOnStem(shop, true)) return;
        ExplainByStem(shop);
        throw;
    }
}

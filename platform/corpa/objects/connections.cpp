#include "corpa/objects/connections.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/freight.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/rule_trees.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

constexpr double Undefined = -2147483648.0;
constexpr double Gap = 100;                                  // a part's end may stay this far from the other part
constexpr double widestRail = 110, highestOfRailing = 1500;  // its posts

struct Settings_s {
    const autoJointRoot_t *connections = nullptr, *defaults = nullptr;
    std::string connectionSet, defaultGroup;
    AutoSettings_s framing;
    int on = 0;
};
Settings_s& settings() {
    static Settings_s now;
    return now;
}

const autoJointRoot_t* rootNamed(const autoJointRoot_t* first, const std::string& name) {
    for (const autoJointRoot_t* root = first; root && !name.empty(); root = root->next)
        if (root->name == name) return root;
    return first;
}

bool isOfConnection(int id) {  // an upright end plate is no column, and carries nobody else
    const store::Object_s* row = find(id);
    return row && row->father && typeOf(row->father) == DB_JOINT;
}

// A tube is the same however it was turned about its axis: the side that looks that way is its height.
void turnTube(int id, PartAxes_s& tube, const Vector_c& way) {
    constexpr double noise = 0.01;
    solids::PartFrame_s& frame = tube.frame;
    if (std::abs(Dot(frame.z, way)) < std::abs(Dot(frame.y, way)) + noise || !IsTube(id)) return;
    frame.y = std::exchange(frame.z, -frame.y);
    std::swap(tube.height, tube.width);
}

bool isBar(int id, PartAxes_s& axes) {
    const db_part_s* part = read<db_part_s>(id);
    const bool isOne = part && !isOfConnection(id) && part->type == DB_PART && !isPlate(*part) && !isItem(*part) && PlacePart(*part, axes);
    if (!isOne) return false;
    ReachToFittings(id, axes);
    turnTube(id, axes, {0, 0, 1});
    return true;
}

// A curved beam, or one with corners, is at each place like a straight one that lies along it there, and is as long.
class Bar_c {
public:
    explicit Bar_c(int id) : isOne(isBar(id, axes)) {
        const db_part_s* const part = isOne ? read<db_part_s>(id) : nullptr;
        if (!part || (part->radius == 0 && !isPolybeam(*part))) return;
        if (isPolybeam(*part)) {
            axes.a = part->contour.front().p;
            axes.b = part->contour.back().p;
        }
        const geometry::SystemScope global{geoTransformation_t()};
        line = MiddleLineOf(id);
    }

    explicit operator bool() const { return isOne; }
    const PartAxes_s& Chord() const { return axes; }
    std::vector<Vector_c> Line() const { return line.empty() ? std::vector{axes.frame.start, axes.frame.end} : line; }
    geometry::Extrema_c Box() const {  // of its axis
        geometry::Extrema_c box;
        for (const Vector_c& p : Line()) box.Add(p);
        return box;
    }
    PartAxes_s At(const Vector_c& place) const {
        std::optional<Vector_c> nearest;
        Vector_c x;
        double length = 0, along = 0;
        for (size_t i = 1; i < line.size(); ++i) {
            const double piece = Distance(line[i - 1], line[i]);
            if (piece < 1e-6) continue;
            const Vector_c way = (line[i] - line[i - 1]) / piece;
            const double there = std::clamp(Dot(place - line[i - 1], way), 0.0, piece);
            if (const Vector_c p = line[i - 1] + way * there; !nearest || Distance(p, place) < Distance(*nearest, place)) {
                nearest = p;
                x = way;
                along = length + there;
            }
            length += piece;
        }
        PartAxes_s there = axes;
        if (!nearest) return there;
        solids::PartFrame_s& frame = there.frame;
        const bool turnsAboutZ = std::abs(Dot(frame.z, x)) < std::abs(Dot(frame.y, x));
        if (turnsAboutZ) frame.y = Normalised(Cross(frame.z, x));
        frame.z = Normalised(Cross(x, frame.y));
        frame.y = Cross(frame.z, x);
        frame.x = x;
        frame.start = *nearest - x * along;
        frame.end = frame.start + x * length;
        return there;
    }

private:
    PartAxes_s axes;
    std::vector<Vector_c> line;  // of a bent one, through the middle of its section
    bool isOne;
};

bool isBarAt(int id, const Vector_c& place, PartAxes_s& axes) {
    const Bar_c bar(id);
    axes = bar.At(place);
    return bool(bar);
}

// As a bar is where it ends: a bent one lies there as its first or its last leg.
bool isBarEnding(int id, bool atEnd, PartAxes_s& axes) {
    if (!isBar(id, axes)) return false;
    const db_part_s& part = *read<db_part_s>(id);
    if (!isPolybeam(part)) return true;
    std::vector<Vector_c> line;
    {
        const geometry::SystemScope global{geoTransformation_t()};
        line = MiddleLineOf(id);
    }
    if (line.size() < 2) return true;
    const size_t leg = atEnd ? line.size() - 2 : 0;
    return isBarAt(id, (line[leg] + line[leg + 1]) / 2, axes);
}

// With the end that is nearer to that place
bool isBarEndingNear(int id, const Vector_c& place, PartAxes_s& axes) {
    PartAxes_s last;
    if (!isBarEnding(id, false, axes) || !isPolybeam(*read<db_part_s>(id))) return isBar(id, axes);
    if (isBarEnding(id, true, last) && Distance(last.frame.end, place) < Distance(axes.frame.start, place)) axes = last;
    return true;
}

bool isColumn(const PartAxes_s& axes) { return std::abs(axes.frame.x.z) > std::cos(0.5 * M_PI / 180); }

bool isBrace(const PartAxes_s& bar, const Vector_c& supportAxis) {  // it leans against its support
    const double along = std::abs(Dot(bar.frame.x, supportAxis));
    return along > std::sin(20 * M_PI / 180) && along < std::cos(20 * M_PI / 180);
}

bool isSlender(int id) {  // angles, flats and rods
    constexpr int types[] = {2, 5, 6};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

// Does a level member run beside both ends of a tube, over or under it? A rafter or the rail of a ramp has one at most.
bool isDiagonalOfBay(int id, const PartAxes_s& bar) {
    constexpr double level = 0.02, aside = 200, farthest = 700, parallel = 0.99;
    const double run = std::hypot(bar.frame.x.x, bar.frame.x.y);
    const Vector_c way{bar.frame.x.x / run, bar.frame.x.y / run, 0}, across{-way.y, way.x, 0};
    const auto hasStrut = [&](const Vector_c& end, const Vector_c& inwards) {
        geometry::Extrema_c around;
        around.Add(end);
        around.Add(end + inwards * farthest);
        around.Grow(aside);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
            PartAxes_s strut;
            if (other == id || !isBar(other, strut) || std::abs(strut.frame.x.z) > level) return false;
            const Vector_c off = strut.frame.start - end, inside = end + inwards * farthest;
            const double along = Dot(inside - strut.frame.start, strut.frame.x);
            return std::abs(Dot(strut.frame.x, way)) > parallel && std::abs(Dot(off, across)) < aside && along > 0 &&
                   along < Distance(strut.frame.start, strut.frame.end);
        });
    };
    return IsTube(id) && hasStrut(bar.frame.start, way) && hasStrut(bar.frame.end, -way);
}

// Those between two columns brace them however little they rise.
bool isFlatBrace(int id, const PartAxes_s& bar, const PartAxes_s& column) {
    constexpr double flattest = 8 * M_PI / 180;
    return isColumn(column) && std::abs(bar.frame.x.z) > std::sin(flattest) && !isColumn(bar) &&
           (isSlender(id) || isDiagonalOfBay(id, bar));
}

// A level beam that meets another one at a sharp angle braces nothing.
bool isSkewBeam(int id, const PartAxes_s& bar, const PartAxes_s& support) {
    constexpr double level = 0.05;
    return std::abs(bar.frame.x.z) < level && std::abs(support.frame.x.z) < level && !isSlender(id);
}

Ids_t heldWith(int part) {  // by its bolts and welds
    Ids_t held;
    for (const int type : {DB_SCREW, DB_WELDING})
        for (const int connector : db().Referrers(part, type))
            for (const int other : Model_i::Get()->GetConnection(connector).parts)
                if (other != part && (type == DB_WELDING || MayJoin(connector, part, other))) addOnce(held, other);
    return held;
}

// Of the pieces that hold a bar and its support at the bar's end, those that join them. A bar that leans against its support is a brace:
// its gusset does. A beam's end plate or cleat is about as high as the beam. What lies above it, below it or flat at its side holds others.
bool joins(const geometry::Extrema_c& piece, const PartAxes_s& bar, const Vector_c& end, bool isOfBrace) {
    constexpr double Reach = 10 * Gap;  // a floor that lies on both joins neither
    const Vector_c low = piece.min - end, high = piece.max - end, &x = bar.frame.x;
    if (std::max({-low.x, -low.y, -low.z, high.x, high.y, high.z}) >= Reach) return false;
    if (isOfBrace) return true;
    const double half = (std::abs(bar.frame.y.z) * bar.height + std::abs(bar.frame.z.z) * bar.width) / 2,
                 axis = Dot((low + high) * 0.5, x) * x.z;  // above the end, where the piece is
    return std::min(high.z, axis + half) - std::max(low.z, axis - half) >= half / 2;
}

// Since its parts have changed it can't be made: its last run has failed, or its bolts go into a tube, where nobody gets at their nuts.
bool isOutdated(int component) {
    constexpr int failed = 2;
    const auto* joint = read<db_joint_c_tag>(component);
    if (!joint || joint->joint_no <= 0 || joint->definition || joint->status == 0) return false;
    const auto entersMain = [&](int id) {
        const db_bolt_s* bolts = read<db_bolt_s>(id);
        return bolts && has(bolts->parts, joint->main);
    };
    return joint->status == failed || (IsTube(joint->main) && std::ranges::any_of(db().Children(component), entersMain));
}

bool isPlateHeldBy(int id, const Ids_t& others) {  // as a lug by a gusset
    const auto isPlate = [](int part) { return Model_i::Get()->IsPlate(part); };
    return isPlate(id) && std::ranges::any_of(heldWith(id), [&](int other) { return has(others, other) && isPlate(other); });
}

// By a component, or by hand: bolted or welded to each other, to the same piece, or to plates that hold each other.
bool areJoined(int a, const PartAxes_s& own, const Vector_c& end, int b) {
    const Ids_t ofA = Model_i::Get()->GetComponents(a), ofB = Model_i::Get()->GetComponents(b);
    bool isOld = false;
    for (const int id : ofA) {
        if (!has(ofB, id) || HasFailed(id)) continue;
        if (!isOutdated(id)) return true;
        isOld = true;
    }
    if (isOld) return false;
    const Ids_t heldByA = heldWith(a);
    if (has(heldByA, b)) return true;
    const Ids_t heldByB = heldByA.empty() ? Ids_t() : heldWith(b);
    PartAxes_s support;
    if (heldByB.empty() || !isBarAt(b, end, support)) return false;
    const bool leans = isBrace(own, support.frame.x) || isFlatBrace(a, own, support);
    return std::ranges::any_of(heldByA, [&](int id) {
        geometry::Extrema_c box;
        return (has(heldByB, id) || isPlateHeldBy(id, heldByB)) && Model_i::Get()->GetExtrema(id, 3, box) && joins(box, own, end, leans);
    });
}

double outside(const Vector_c& end, const PartAxes_s& other);

// By a component that carries the part there, whatever else has come to that place since then
bool isCarriedAt(int id, const PartAxes_s& own, bool atEnd) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(id), [&](int component) {
        const auto* joint = read<db_joint_c_tag>(component);
        PartAxes_s main;
        if (!joint || !has(joint->secondaries, id) || HasFailed(component) || isOutdated(component) ||
            !isBarAt(joint->main, atEnd ? own.frame.end : own.frame.start, main))
            return false;
        const double atStart = outside(own.frame.start, main), there = outside(own.frame.end, main);
        const bool isThisEnd = atEnd ? there < atStart : atStart < there;
        return isThisEnd && std::min(atStart, there) < 2 * Gap && !CrossingOf(own, main, main.width / 2 + Gap);
    });
}

// Does the end stand at the body of the other part, and at which face?
bool meets(const Vector_c& end, const Vector_c& outward, const PartAxes_s& other, int& face) {
    const Vector_c p = end - other.frame.start;
    const double along = Dot(p, other.frame.x), length = Distance(other.frame.start, other.frame.end);
    const double y = std::abs(Dot(p, other.frame.y)), z = std::abs(Dot(p, other.frame.z));
    if (along < -Gap || along > length + Gap || y > other.height / 2 + Gap || z > other.width / 2 + Gap) return false;
    face = std::abs(Dot(outward, other.frame.y)) > std::abs(Dot(outward, other.frame.z)) ? 2 : 1;  // along the height: onto a flange
    return true;
}

bool liesOnHead(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& column) {  // no side of the column holds it
    constexpr double sunk = 5;
    const double half = (std::abs(own.frame.y.z) * own.height + std::abs(own.frame.z.z) * own.width) / 2;
    const double head = std::max(column.frame.start.z, column.frame.end.z);
    return !isColumn(own) && end.z - half > head - sunk && end.z > head;  // the axis of a rod may end there
}

bool liesUnderFoot(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& post) {  // a beam that carries it, no brace
    constexpr double sunk = 5, level = 0.05;
    const double half = (std::abs(own.frame.y.z) * own.height + std::abs(own.frame.z.z) * own.width) / 2;
    const double foot = std::min(post.frame.start.z, post.frame.end.z);
    return std::abs(own.frame.x.z) < level && end.z + half < foot + sunk && end.z < foot;
}

double outside(const Vector_c& end, const PartAxes_s& other) {  // how far from the other part's body, along its own axes
    const Vector_c p = end - other.frame.start;
    const double along = Dot(p, other.frame.x), length = Distance(other.frame.start, other.frame.end);
    return std::max(
        {-along, along - length, std::abs(Dot(p, other.frame.y)) - other.height / 2, std::abs(Dot(p, other.frame.z)) - other.width / 2});
}

// Two beams that end over one post, to which somebody has welded or bolted both
bool areHeldByPost(int one, int other, const Vector_c& end) {
    const Ids_t held = heldWith(other);
    return std::ranges::any_of(heldWith(one), [&](int post) {
        PartAxes_s axes;
        return has(held, post) && isBarAt(post, end, axes) && isColumn(axes) && outside(end, axes) < Gap;
    });
}

// Of a tapered beam what it is like where another one lies on it or hangs under it: a plain one with that flange.
PartAxes_s likeThere(int id, const PartAxes_s& beam, const Vector_c& place) {
    const db_part_s* part = read<db_part_s>(id);
    constexpr int differsAtEnd = 3;
    if (!part || gdGeometryDataProvider_c(0, 0).GetData(part->profile).geometry.data.words[differsAtEnd] != 1) return beam;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c &x = beam.frame.x, y = Dot(place - beam.frame.start, beam.frame.y) < 0 ? -beam.frame.y : beam.frame.y;
    const auto surface = [&](double farther) {
        const Vector_c inside = beam.frame.start + x * (Dot(place - beam.frame.start, x) + farther);
        std::vector<Vector_c> met;
        Model_i::Get()->IntersectLine(id, inside, inside + y * beam.height * 2, met);
        return met.empty() ? std::nullopt : std::optional(*std::ranges::max_element(met, {}, [&](const Vector_c& p) { return Dot(p, y); }));
    };
    const auto here = surface(0), behind = surface(Gap), next = behind ? behind : surface(-Gap);
    if (!here || !next) return beam;
    PartAxes_s like = beam;
    like.frame.x = Normalised(behind ? *next - *here : *here - *next);
    like.frame.y = Normalised(y - like.frame.x * Dot(y, like.frame.x));
    like.frame.start = *here - like.frame.y * (like.height / 2) - like.frame.x * Dot(place - beam.frame.start, x);
    return like;
}

// A section that is turned about its axis stands above its line on one corner: that much farther from a roof to which it is parallel.
double liftOf(const PartAxes_s& own) {
    const double sine = std::min(std::abs(own.frame.z.z), 1.0), cosine = std::sqrt(1 - sine * sine);
    return std::max(0.0, (own.width * cosine - own.height * sine) * sine / 2);
}

constexpr double mostSunkBolted = 1.6;  // a sixteenth of an inch; as in the programs of basic joints

// Does the end of a beam lie on the other one, or hang right under it? Flat, or turned about its axis: then it is told so. It may also
// rise over the other one: then a tapered plate lies between them.
bool isSeated(int bar, PartAxes_s own, const Vector_c& end, int id, const PartAxes_s& carrier, double mostSunk = mostSunkBolted,
              double mostGap = 5, double steepest = 0.21) {
    constexpr double mostAskew = 0.82, rounding = 0.01, level = 0.001, mostUnderTaper = 30, leastCrossing = 0.7;
    const double away = std::abs(Dot(end - carrier.frame.start, carrier.frame.z));
    if (isColumn(own) || isColumn(carrier) || away > carrier.width / 2 + Gap + rounding) return false;
    const PartAxes_s other = likeThere(id, carrier, end);
    turnTube(bar, own, other.frame.y);  // on a steep roof
    const Vector_c& x = own.frame.x;
    const double rise = Dot(x, other.frame.y), run = std::sqrt(1 - rise * rise), crossing = Dot(x, other.frame.z);
    const bool rises = std::abs(rise) > level && std::abs(crossing) > leastCrossing;
    if (std::abs(rise) > steepest) return false;
    const double flat = std::abs(Dot(own.frame.y, rises ? (other.frame.y - x * rise) / run : other.frame.y));
    const double slack = flat > 0.999 ? 0 : own.width / 2 * std::sqrt(1 - flat * flat);
    if (flat < mostAskew || (slack > 0 && std::abs(rise) > 0.01)) return false;
    Vector_c p = end - other.frame.start;
    if (rises) {  // it is measured where the axes cross
        p = p - x * (Dot(p, other.frame.z) / crossing);
        const double overFlange = other.width / 2 * std::abs(rise) / run;
        mostSunk += overFlange;
        mostGap += overFlange + (std::abs(rise) > 0.01 ? mostUnderTaper : 0);
    }
    const double along = Dot(p, other.frame.x), gap = std::abs(Dot(p, other.frame.y)) - (own.height / run + other.height) / 2;
    return gap > -mostSunk - slack && gap < mostGap + slack + liftOf(own) && along > -Gap &&
           along < Distance(other.frame.start, other.frame.end) + Gap;
}

// The same of a beam that may taper: at its end it is as high as it is there.
bool isEndSeated(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& carrier) {
    const double toCarrier = Dot(carrier.frame.start - end, own.frame.y);
    const PartAxes_s there = likeThere(id, own, end + own.frame.y * std::copysign(own.height, toCarrier));
    return isSeated(id, there, there.frame.start + there.frame.x * Dot(end - there.frame.start, there.frame.x), other, carrier);
}

// Does the end of a rafter lie under a purlin, but beside it? Then that rests on the rafter, which ends at something else.
bool endsBesideWhatLiesOnIt(const Vector_c& end, const PartAxes_s& upper) {
    const Vector_c off = end - upper.frame.start;
    return Dot(off, upper.frame.y) * upper.frame.y.z < 0 && std::abs(Dot(off, upper.frame.z)) > upper.width / 2;
}

// Where two beams end at one point, does one go on as the other? At a ridge, or where they bend a little.
bool goesOnAs(const PartAxes_s& own, const Vector_c& outward, const PartAxes_s& other) {
    constexpr double steepest = 50 * M_PI / 180, farthest = 10;
    const bool isEnd = Dot(outward, own.frame.x) > 0;
    const Vector_c& end = isEnd ? own.b : own.a;
    const bool isStart = Distance(end, other.a) < Distance(end, other.b);
    const double ofLines = Distance(end, isStart ? other.a : other.b),  // one may be drawn by its axis, the other by its top
        ofMiddles = Distance(isEnd ? own.frame.end : own.frame.start, isStart ? other.frame.start : other.frame.end);
    if (isColumn(own) || isColumn(other) || std::min(ofLines, ofMiddles) > farthest) return false;
    const auto isRafter = [](const PartAxes_s& bar) { return std::abs(bar.frame.x.z) < std::sin(steepest); };
    const bool isRidge = std::abs(Dot(own.frame.z, other.frame.z)) > 0.999 && isRafter(own) && isRafter(other);
    return Dot(outward, isStart ? other.frame.x : -other.frame.x) > std::cos(isRidge ? 2 * steepest : steepest);
}

bool isOfBracing(int id) {  // angles, flats, rods and round tubes
    constexpr int types[] = {2, 5, 6, 7, 21, 51, 52};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

// Two angles, flats or channels that brace as one, with room for a gusset between them: drawn as twins or one by one.
bool areBackToBack(int one, const PartAxes_s& a, int other, const PartAxes_s& b) {
    constexpr double parallel = 0.99999, widestGap = 40;
    constexpr int types[] = {2, 4, 5};
    const db_part_s &first = *read<db_part_s>(one), &second = *read<db_part_s>(other);
    if (first.twin == other) return true;
    if (first.profile != second.profile || !std::ranges::count(types, GetProfileSize(first.profile).type)) return false;
    const Vector_c off = b.frame.start - a.frame.start, aside = off - a.frame.x * Dot(off, a.frame.x);
    return std::abs(Dot(a.frame.x, b.frame.x)) > parallel && geometry::Length(aside) < std::max(a.height, a.width) + widestGap;
}

// Columns of portals and masts lean a little. For the beam that ends there they are columns like others.
bool isLeaningColumn(int id, const PartAxes_s& column, const PartAxes_s& beam) {
    constexpr double mostLean = 12 * M_PI / 180, steepestBeam = 45 * M_PI / 180;
    return !isColumn(column) && std::abs(column.frame.x.z) > std::cos(mostLean) && std::abs(beam.frame.x.z) < std::sin(steepestBeam) &&
           !isOfBracing(id);
}

// The bracing of a roof or a floor leans against beams; that of a wall stands over them.
bool leansInPlan(const PartAxes_s& brace, const PartAxes_s& beam) {
    constexpr double steepest = 35 * M_PI / 180, least = 20 * M_PI / 180;
    const Vector_c &x = brace.frame.x, &u = beam.frame.x;
    const double across = std::abs(x.x * u.y - x.y * u.x) / std::max(std::hypot(x.x, x.y) * std::hypot(u.x, u.y), 1e-9);
    return !isColumn(beam) && std::abs(x.z) < std::sin(steepest) && across > std::sin(least) && isBrace(brace, u);
}

// Bracing that lies flat ends at the beams and chords that it braces, and carries none of them.
bool isWindBraceOf(int brace, const PartAxes_s& axes, const PartAxes_s& beam) {
    return isOfBracing(brace) && std::max(axes.height, axes.width) < std::max(beam.height, beam.width) && leansInPlan(axes, beam);
}

// A sloping rafter ends square to its line: the corner of a roof below that lies a little beyond the steel.
Vector_c besideSteel(const Vector_c& end, const PartAxes_s& rafter) {
    constexpr double slack = 5;
    const double along = Dot(end - rafter.frame.start, rafter.frame.x), length = Distance(rafter.frame.start, rafter.frame.end),
                 beyond = along - std::clamp(along, 0.0, length);
    return std::abs(beyond) < rafter.height * std::abs(rafter.frame.x.z) + slack ? end - rafter.frame.x * beyond : end;
}

// Two girders that are spliced to each other here carry what is lower as one that passes: so do the rafters at a ridge.
bool passesInTwo(int id, const PartAxes_s& girder, const PartAxes_s& own, const Vector_c& end, const Ids_t& around) {
    if (girder.height <= own.height || isColumn(girder)) return false;
    const Vector_c outward = Distance(end, girder.frame.end) < Distance(end, girder.frame.start) ? girder.frame.x : -girder.frame.x;
    return std::ranges::any_of(around, [&](int other) {
        PartAxes_s next;
        return other != id && isBar(other, next) && next.height > own.height && goesOnAs(girder, outward, next);
    });
}

// How much of a bar another one covers that stands at it, from their axes on
double halfCovered(const PartAxes_s& bar, const PartAxes_s& by) {
    const Vector_c& x = bar.frame.x;
    const double along = std::abs(Dot(by.frame.x, x)), across = std::sqrt(std::max(1 - along * along, 0.1));
    return (std::abs(Dot(by.frame.y, x)) * by.height + std::abs(Dot(by.frame.z, x)) * by.width) / 2 / across;
}

// Does a chord run past the end of that bar, which is welded to it with its whole section?
bool passesEnd(const PartAxes_s& chord, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5;
    const double along = Dot(end - chord.frame.start, chord.frame.x), half = halfCovered(chord, bar) - slack;
    const bool isAcross = std::abs(Dot(chord.frame.x, bar.frame.x)) < std::cos(20 * M_PI / 180);
    return isAcross && outside(end, chord) < slack && along > half && along < Distance(chord.frame.start, chord.frame.end) - half;
}

bool liesFlat(const PartAxes_s& bar, const PartAxes_s& chord) {
    constexpr double flattest = 30 * M_PI / 180;
    const Vector_c normal = Cross(chord.frame.x, bar.frame.x);
    return std::abs(normal.z) > std::cos(flattest) * geometry::Length(normal);
}

bool areGirder(int chord, const PartAxes_s&, int other, const PartAxes_s& next);

// Both are tubes. Does the other end of the bar stand at one more chord?
bool isBetweenChords(int id, const PartAxes_s& bar, int chord, const PartAxes_s& axes) {
    constexpr double near = 20, mostBetweenChords = 35 * M_PI / 180;
    if (isColumn(axes)) return false;
    const Vector_c& far = outside(bar.frame.start, axes) < outside(bar.frame.end, axes) ? bar.frame.end : bar.frame.start;
    geometry::Extrema_c around;
    around.Add(far);
    around.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s next;
        return other != chord && other != id && IsTube(other) && isBarAt(other, far, next) && outside(far, next) < near &&
               std::abs(Dot(next.frame.x, axes.frame.x)) > std::cos(mostBetweenChords) &&
               (!liesFlat(bar, axes) || areGirder(chord, axes, other, next));
    });
}

// What lies flat between two beams is a joist of their floor, or a tie of two trusses. Diagonals make the two a girder, if a lorry can
// carry it.
bool areGirder(int chord, const PartAxes_s& axes, int other, const PartAxes_s& next) {
    constexpr double near = 20, widest = 3000;
    const Vector_c &x = axes.frame.x, apart = next.frame.start - axes.frame.start;
    if (geometry::Length(apart - x * Dot(apart, x)) > widest) return false;
    geometry::Extrema_c around;
    around.Add(axes.frame.start);
    around.Add(axes.frame.end);
    around.Grow(near);
    bool isBraced = false;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s bar;
        if (id == chord || id == other || !IsTube(id) || !isBar(id, bar)) continue;
        const auto reach = [&](const Vector_c& one, const Vector_c& two) { return outside(one, axes) < near && outside(two, next) < near; };
        isBraced |= isBrace(bar, x) && (reach(bar.frame.start, bar.frame.end) || reach(bar.frame.end, bar.frame.start));
        const bool endsHere = std::min(outside(bar.frame.start, axes), outside(bar.frame.end, axes)) < near;
        if (endsHere && !liesFlat(bar, axes) && isBetweenChords(id, bar, chord, axes)) return false;  // the chord of a truss that stands
    }
    return isBraced;
}

// In a truss that climbs, diagonals may be flatter than the chords. Does this bar lead from the one that stands there to the other one?
bool leadsToOtherChord(int id, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5, steepest = 45 * M_PI / 180, parallel = 20 * M_PI / 180;
    const auto lengthOf = [](const PartAxes_s& one) { return Distance(one.frame.start, one.frame.end); };
    const Vector_c& far = Distance(end, bar.frame.start) < Distance(end, bar.frame.end) ? bar.frame.end : bar.frame.start;
    const auto climbingAt = [&](const Vector_c& place) {  // each with its way up
        geometry::Extrema_c around;
        around.Add(place);
        around.Grow(slack);
        std::vector<std::pair<int, Vector_c>> climbing;
        for (const int other : Model_i::Get()->ObjectsInBox(around)) {
            PartAxes_s axes;
            if (other == id || !isBarAt(other, place, axes) || outside(place, axes) > slack) continue;
            const double slope = std::abs(axes.frame.x.z);
            if (lengthOf(axes) < lengthOf(bar)) continue;  // a diagonal of the chord that this one is
            if (slope > std::abs(bar.frame.x.z) && slope < std::sin(steepest))
                climbing.emplace_back(other, axes.frame.x.z < 0 ? -axes.frame.x : axes.frame.x);
        }
        return climbing;
    };
    const auto here = climbingAt(end), there = here.empty() ? here : climbingAt(far);
    return std::ranges::any_of(there, [&](const auto& chord) {
        return std::ranges::any_of(
            here, [&](const auto& own) { return own.first != chord.first && Dot(own.second, chord.second) > std::cos(parallel); });
    });
}

// Across the plane of the two
bool isNarrower(const PartAxes_s& one, const PartAxes_s& other) {
    constexpr double wider = 1.18;  // than its flat wall holds
    const Vector_c normal = Normalised(Cross(one.frame.x, other.frame.x));
    const auto width = [&normal](const PartAxes_s& bar) {
        return std::abs(Dot(bar.frame.y, normal)) * bar.height + std::abs(Dot(bar.frame.z, normal)) * bar.width;
    };
    return width(one) * wider < width(other);
}

// Also where the chord of a truss ends in its last node: of all that end there it is the flattest. All are tubes.
bool holdsEnd(int id, const PartAxes_s& chord, int member, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5, level = 1e-3;
    if (passesEnd(chord, bar, end)) return true;
    const auto steepness = [](const PartAxes_s& one) { return std::abs(one.frame.x.z); };
    if (steepness(chord) >= steepness(bar) - level || outside(end, chord) > slack || !IsTube(member)) return false;
    const auto awayFrom = [](const Vector_c& place, const PartAxes_s& one) {
        return Distance(place, one.frame.start) < Distance(place, one.frame.end) ? one.frame.x : -one.frame.x;
    };
    if (Dot(awayFrom(end, chord), awayFrom(end, bar)) < -std::cos(20 * M_PI / 180)) return false;  // one goes on as the other
    if (leadsToOtherChord(id, chord, end)) return false;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(slack);
    bool isCorner = true;  // of these two alone
    const bool isOthers = std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s next;
        if (other == id || other == member || !isBarAt(other, end, next) || outside(end, next) >= slack) return false;
        isCorner = false;
        const bool isFlatter = steepness(next) < steepness(chord), passes = passesEnd(next, bar, end);
        return IsTube(other) ? passes || (isFlatter && !leadsToOtherChord(other, next, end)) : isFlatter && passes;  // also chords of beams
    });
    if (isCorner && isColumn(bar) && isNarrower(chord, bar)) return false;  // no wall takes it: the rail of a gate ends at its stile
    return !isOthers && isBetweenChords(member, bar, id, chord);
}

const Vector_c& endNear(const PartAxes_s& bar, const Vector_c& place) {
    return Distance(bar.frame.end, place) < Distance(bar.frame.start, place) ? bar.frame.end : bar.frame.start;
}

// The posts of a truss are no columns: what comes to their ends is the chord's.
bool endsAtChord(int post, const PartAxes_s& axes, const Vector_c& place, const Ids_t& around) {
    return std::ranges::any_of(around, [&](int id) {
        PartAxes_s chord;
        return id != post && IsTube(id) && isBarAt(id, place, chord) && !isColumn(chord) && outside(place, chord) < 5 &&
               holdsEnd(id, chord, post, axes, endNear(axes, place));
    });
}

// A post of tube between chords of another section, which more tubes hold apart: it is no column of theirs either.
bool isPostOfTruss(int post, const PartAxes_s& axes, int chord, const PartAxes_s& own) {
    constexpr double near = 20, highest = 3000, parallel = 0.999;
    if (isColumn(own) || Distance(axes.frame.start, axes.frame.end) > highest || !IsTube(post) || IsTube(chord)) return false;
    const bool isUpAtStart = outside(axes.frame.start, own) < outside(axes.frame.end, own);
    const Vector_c &here = isUpAtStart ? axes.frame.start : axes.frame.end, &far = isUpAtStart ? axes.frame.end : axes.frame.start;
    const double halfWidth = std::max(axes.height, axes.width) / 2;
    if (outside(here, own) > halfWidth) return false;
    const auto around = [](std::initializer_list<Vector_c> places, double margin) {
        geometry::Extrema_c box;
        for (const Vector_c& place : places) box.Add(place);
        box.Grow(margin);
        return Model_i::Get()->ObjectsInBox(box);
    };
    return std::ranges::any_of(around({far}, near), [&](int other) {
        PartAxes_s next;
        if (other == post || other == chord || !isBar(other, next) || outside(far, next) > halfWidth) return false;
        if (std::abs(Dot(next.frame.x, own.frame.x)) < parallel) return false;
        return std::ranges::any_of(around({own.frame.start, own.frame.end}, near), [&](int id) {
            PartAxes_s bar;
            if (id == post || !IsTube(id) || !isBar(id, bar)) return false;
            const auto holds = [&](const Vector_c& one, const Vector_c& two) {
                const double along = Dot(one - own.frame.start, own.frame.x), length = Distance(own.frame.start, own.frame.end);
                return outside(one, own) < near && outside(two, next) < near && along > Gap && along < length - Gap;
            };
            return holds(bar.frame.start, bar.frame.end) || holds(bar.frame.end, bar.frame.start);
        });
    });
}

int typeOfProfile(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part ? GetProfileSize(part->profile).type : 0;
}

// An angle, flat or channel that lies flat on the stem of a tee, as the webs of light trusses do
bool mayLieOnStem(int web, int chord) {
    constexpr int tee = 10, flatSided[] = {2, 4, 5, 9};
    return typeOfProfile(chord) == tee && std::ranges::count(flatSided, typeOfProfile(web));
}

bool isAngleOnFlange(int web, int chord) {
    constexpr int beam = 1, angle = 2;
    return typeOfProfile(web) == angle && typeOfProfile(chord) == beam;
}

bool liesOnStem(int web, const PartAxes_s& bar, int chord, const PartAxes_s& axes) {
    constexpr double inPlane = 0.01, mostGap = 5, uneven = 1;
    const Vector_c &aside = axes.frame.z, off = bar.frame.start - axes.frame.start;
    if (!mayLieOnStem(web, chord) || std::abs(Dot(bar.frame.x, aside)) > inPlane) return false;
    constexpr int webThickness = 2;
    const double stem = gdGeometryDataProvider_c(0, 0).GetData(read<db_part_s>(chord)->profile).geometry.data.values[webThickness][0];
    const double half = (std::abs(Dot(bar.frame.y, aside)) * bar.height + std::abs(Dot(bar.frame.z, aside)) * bar.width) / 2,
                 face = std::abs(Dot(off, aside)) - half, gap = face - stem / 2;
    if (gap < -mostSunkBolted || gap > mostGap) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c middle = (bar.frame.start + bar.frame.end) * 0.5, onStem = middle - aside * Dot(off, aside);
    std::vector<Vector_c> met;  // not the edge of a leg, which stands across
    Model_i::Get()->IntersectLine(web, onStem, middle + (middle - onStem) * 2, met);
    return std::ranges::any_of(met, [&](const Vector_c& p) { return Distance(p, onStem) < face + uneven; });
}

bool mayBeWeb(int id, int chord) { return IsTube(id) || mayLieOnStem(id, chord) || isAngleOnFlange(id, chord); }

// Between two chords, with the bars that lead from one to the other
struct Lattice_s {
    const Bar_c &one, &two;
    Ids_t webs{};
    int diagonals = 0;
    bool hasInnerPost = false;
};

bool isNearEndOf(const Vector_c& place, const PartAxes_s& chord) {
    constexpr double farthest = 1000;
    return std::min(Distance(place, chord.frame.start), Distance(place, chord.frame.end)) < farthest;
}

// Deep ones look like the wall of a storey, whose posts stand on others, or carry them, and whose braces fill one bay.
bool isDeepLattice(const Lattice_s& lattice) {
    constexpr int fewestDiagonals = 2;
    if (lattice.diagonals < fewestDiagonals || !(lattice.hasInnerPost || lattice.diagonals > fewestDiagonals)) return false;
    const auto goesOn = [&](const Vector_c& end, const Bar_c& chord) {
        const PartAxes_s there = chord.At(end);
        if (isNearEndOf(end, chord.Chord())) return false;
        geometry::Extrema_c around;
        around.Add(end);
        around.Grow(there.height + Gap);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
            PartAxes_s post;
            return !has(lattice.webs, id) && isBar(id, post) && isColumn(post);
        });
    };
    return std::ranges::none_of(lattice.webs, [&](int id) {
        PartAxes_s web;
        if (!isBar(id, web) || !isColumn(web)) return false;
        return std::ranges::any_of(std::array{web.frame.start, web.frame.end},
                                   [&](const Vector_c& end) { return goesOn(end, lattice.one) || goesOn(end, lattice.two); });
    });
}

// A tube that is welded between the flanges of two chords, as in a lattice girder of beams, or an angle on the stems of two tees. It takes
// more of them to make one: what braces a storey are one or two. One chord may be a tube if diagonals tell the girder from a railing, and
// angles are welded to flanges if there are posts among them, too.
bool isWebOfGirder(int id, const PartAxes_s& bar, int chord) {
    constexpr double near = 20, highest = 3000, mostBetweenChords = 35 * M_PI / 180, upright = 0.5, square = 0.05, slack = 1;
    constexpr size_t fewest = 3;
    const bool isOfTube = IsTube(id), isOfAngles = isAngleOnFlange(id, chord);
    const auto carries = [&](int one, const PartAxes_s& flange, const PartAxes_s& web) {
        if (!isOfTube && !isOfAngles) return !isColumn(flange) && liesOnStem(id, web, one, flange);
        const Vector_c across = Cross(flange.frame.x, web.frame.x);
        if (geometry::Length(across) < square) return false;
        const Vector_c normal = Normalised(across);
        const double width = std::abs(Dot(web.frame.y, normal)) * web.height + std::abs(Dot(web.frame.z, normal)) * web.width;
        const bool isUpright = std::abs(Dot(flange.frame.y, normal)) < square,
                   isTurned = IsTube(one) && std::abs(Dot(flange.frame.z, normal)) < square;
        return !isColumn(flange) && std::abs(normal.z) < upright && (isUpright || isTurned) &&
               width < (isUpright ? flange.width : flange.height) + slack;
    };
    const Bar_c own(mayBeWeb(id, chord) ? chord : 0);
    if (!own) return false;
    const auto isAt = [&](const Vector_c& place, const Bar_c& flange) { return outside(place, flange.At(place)) < near; };
    const bool isStartHere = outside(bar.frame.start, own.At(bar.frame.start)) < outside(bar.frame.end, own.At(bar.frame.end));
    const Vector_c &here = isStartHere ? bar.frame.start : bar.frame.end, &far = isStartHere ? bar.frame.end : bar.frame.start;
    const PartAxes_s axes = own.At(here);
    if (!carries(chord, axes, bar)) return false;
    geometry::Extrema_c there, alongChord = own.Box();
    there.Add(far);
    there.Grow(near);
    alongChord.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(there), [&](int otherChord) {
        const Bar_c other(otherChord == chord || otherChord == id ? 0 : otherChord);
        if (!other || !isAt(far, other)) return false;
        const PartAxes_s next = other.At(far);
        if (!carries(otherChord, next, bar)) return false;
        const int tubes = IsTube(chord) + IsTube(otherChord);
        if (tubes == 2 || std::abs(Dot(next.frame.x, axes.frame.x)) < std::cos(mostBetweenChords)) return false;
        Lattice_s lattice{own, other};
        for (const int one : Model_i::Get()->ObjectsInBox(alongChord)) {
            PartAxes_s web;
            if (!mayBeWeb(one, chord) || !isBar(one, web)) continue;
            const auto holds = [&](const Vector_c& a, const Vector_c& b) { return isAt(a, own) && isAt(b, other); };
            if (!holds(web.frame.start, web.frame.end) && !holds(web.frame.end, web.frame.start)) continue;
            if (has(lattice.webs, read<db_part_s>(one)->twin)) continue;
            lattice.webs.push_back(one);
            const bool leans = isBrace(web, axes.frame.x);
            lattice.diagonals += leans;
            lattice.hasInnerPost |= !leans && !isNearEndOf(web.frame.start, own.Chord()) && !isNearEndOf(web.frame.end, own.Chord());
        }
        const Vector_c off = far - axes.frame.start;
        const double depth = geometry::Length(off - axes.frame.x * Dot(off, axes.frame.x));
        return lattice.webs.size() >= fewest && ((isOfTube && tubes == 0) || lattice.diagonals > 0) &&
               (!isOfAngles || lattice.hasInnerPost) && (depth < highest || isDeepLattice(lattice));
    });
}

bool isPostOfGirder(int post, const PartAxes_s& axes, const Ids_t& around) {  // to whose ends diagonals come, too
    return std::ranges::any_of(around, [&](int chord) { return chord != post && !IsTube(chord) && isWebOfGirder(post, axes, chord); });
}

// What comes to the web of a beam where a post of tube stands on it, or hangs from it, is the beam's.
bool isHeldBesidePost(const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& axes, const Ids_t& around) {
    return IsTube(post) && std::ranges::any_of(around, [&](int id) {
               PartAxes_s beam;
               return id != post && !IsTube(id) && isBar(id, beam) && !isColumn(beam) && passesEnd(beam, own, end) &&
                      passesEnd(beam, axes, endNear(axes, end));
           });
}

bool isRail(int id, const PartAxes_s& bar) { return IsTube(id) && std::max(bar.height, bar.width) < widestRail; }

// A rail that is wider than the post at whose head it ends finds no wall there, and lies on it. Over the low posts of a railing, which it
// closes, that needs no greater width.
bool coversHead(int rail, const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& column) {
    constexpr double wider = 0.1, sunk = 5, nearlyAsWide = 1.08;
    const Vector_c aside = Cross(own.frame.x, column.frame.x);
    if (!IsTube(rail) || !IsTube(post) || !isColumn(column) || geometry::Length(aside) < 0.5) return false;
    const auto halfAlong = [](const PartAxes_s& bar, const Vector_c& way) {
        return (std::abs(Dot(bar.frame.y, way)) * bar.height + std::abs(Dot(bar.frame.z, way)) * bar.width) / 2;
    };
    const Vector_c across = Normalised(aside);
    const double above = std::max(column.frame.start.z, column.frame.end.z) - end.z, half = halfAlong(own, {0, 0, 1}),
                 ofRail = halfAlong(own, across), ofPost = halfAlong(column, across);
    const bool isOfRailing = isRail(rail, own) && isRail(post, column) && Distance(column.frame.start, column.frame.end) < highestOfRailing;
    return (isOfRailing ? ofRail * nearlyAsWide > ofPost : ofRail > ofPost + wider) && above > -half - sunk && above < half;
}

// Low posts hold it, or nothing that is modelled. No diagonals of a truss end at it, and no rafters, as under a purlin.
bool isHandRail(int id, const PartAxes_s& rail) {
    constexpr double touching = 5;
    const double half = std::max(rail.height, rail.width) / 2;
    geometry::Extrema_c around;
    around.Add(rail.frame.start);
    around.Add(rail.frame.end);
    around.Grow(half + touching);
    bool isOnPosts = false, isOnColumns = false;
    for (const int other : isRail(id, rail) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s bar;
        if (other == id || !isBar(other, bar)) continue;
        const double near = half + std::max(bar.height, bar.width) / 2 + touching;
        const bool isUpright = isColumn(bar), isLow = Distance(bar.frame.start, bar.frame.end) < highestOfRailing;
        const Vector_c inset = rail.frame.x * (isUpright ? 0 : std::min(2 * near, Distance(rail.frame.start, rail.frame.end) / 2));
        if (geometry::DistanceOfSegments(rail.frame.start + inset, rail.frame.end - inset, bar.frame.start, bar.frame.end) > near) continue;
        if (!isUpright) return false;
        (isLow ? isOnPosts : isOnColumns) = true;
    }
    return isRail(id, rail) && (isOnPosts || !isOnColumns);
}

bool isRailOfLadder(int id, const PartAxes_s& rail) {
    constexpr double widest = 700, touching = 5, level = 0.02;
    constexpr int fewestRungs = 3;
    geometry::Extrema_c around;
    around.Add(rail.frame.start);
    around.Add(rail.frame.end);
    around.Grow(rail.width);
    int rungs = 0;
    for (const int other : isColumn(rail) && isRail(id, rail) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s rung;
        if (other == id || !IsTube(other) || !isBar(other, rung) || std::abs(rung.frame.x.z) > level) continue;
        const bool isShort = Distance(rung.frame.start, rung.frame.end) < widest;
        rungs += isShort && std::min(outside(rung.frame.start, rail), outside(rung.frame.end, rail)) < touching;
    }
    return rungs >= fewestRungs;
}

// The chord of a truss, or an edge beam, along which a rail runs from end to end. -1: it goes on past its end. 0: there is none
int chordAlong(int rail, const PartAxes_s& own) {
    constexpr double farthest = 2000, past = 500, parallel = 0.99;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(farthest);
    std::tuple<bool, double, int> best{true, 0, 0};
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s chord;
        if (other == rail || !IsTube(other) || !isBar(other, chord) || std::abs(Dot(chord.frame.x, own.frame.x)) < parallel) continue;
        const Vector_c &x = chord.frame.x, off = own.frame.start - chord.frame.start;
        const auto [low, high] = std::minmax({Dot(off, x), Dot(own.frame.end - chord.frame.start, x)});
        const double length = Distance(chord.frame.start, chord.frame.end), beside = geometry::Length(off - x * Dot(off, x));
        if (high < past || low > length - past || beside > farthest || isHandRail(other, chord)) continue;
        const std::tuple one(low < -past || high > length + past, beside, other);
        if (!std::get<2>(best) || one < best) best = one;
    }
    return std::get<2>(best) && std::get<0>(best) ? -1 : std::get<2>(best);
}

// Does a rail end over the head of a slender post? No splice plates find room there.
bool isOverPost(const Vector_c& end, const PartAxes_s& rail) {
    constexpr double near = 10;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(std::max(rail.height, rail.width) / 2 + near);
    return !isColumn(rail) && std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s post;
        if (!isBar(id, post) || !isRail(id, post) || !isColumn(post)) return false;
        const Vector_c off = end - post.frame.start, beside = off - post.frame.x * Dot(off, post.frame.x);
        return geometry::Length(beside) < post.width / 2 && std::max(post.frame.start.z, post.frame.end.z) < end.z;
    });
}

// A mitre closes between tubes that are equally wide in the plane of their corner. Others would stand open in each other.
bool fitInMitre(const PartAxes_s& a, const PartAxes_s& b) {
    constexpr double same = 1;
    const Vector_c normal = Normalised(Cross(a.frame.x, b.frame.x));
    const auto width = [&normal](const PartAxes_s& bar) {
        const Vector_c across = Cross(normal, bar.frame.x);
        const bool isAnyWay = std::abs(bar.height - bar.width) < same;  // round or square, however it is turned
        return isAnyWay ? bar.height : std::abs(Dot(bar.frame.y, across)) * bar.height + std::abs(Dot(bar.frame.z, across)) * bar.width;
    };
    return std::abs(width(a) - width(b)) < same;
}

// Of two slender tubes, as those of a railing: nothing else is there, but perhaps a post below.
bool isCornerOfRailing(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& next, const Ids_t& around) {
    constexpr double farthest = 10, near = 20, sharpest = 100 * M_PI / 180;
    const auto away = [&end](const PartAxes_s& bar) {
        return Distance(bar.frame.start, end) < Distance(bar.frame.end, end) ? bar.frame.x : -bar.frame.x;
    };
    if (!isRail(id, own) || !isRail(other, next) || isColumn(own) || isColumn(next) || !fitInMitre(own, next)) return false;
    if (Distance(endNear(next, end), end) > farthest || -Dot(away(own), away(next)) < std::cos(sharpest)) return false;
    return std::ranges::none_of(around, [&](int third) {
        PartAxes_s bar;
        return third != id && third != other && isBarAt(third, end, bar) && outside(end, bar) < near &&
               !coversHead(id, own, end, third, bar);
    });
}

// Of what ends at one support, at the same place: do they come from both sides of it?
bool standOpposite(const Vector_c& at, const PartAxes_s& one, const Vector_c& end, const PartAxes_s& other, double supportSize) {
    const auto away = [&end](const PartAxes_s& bar) { return (bar.frame.start + bar.frame.end) * 0.5 - end; };
    return Distance(at, end) < supportSize + Gap && Dot(away(one), away(other)) < 0;
}

// Of beams that end over the same post, one is made longer to lie on the whole of it.
bool endsOverPost(const PartAxes_s& beam, const Vector_c& end, const Ids_t& around) {
    constexpr double near = 20;
    return std::ranges::any_of(around, [&](int id) {
        PartAxes_s post;
        if (!isBar(id, post) || !isColumn(post)) return false;
        const Vector_c& head = post.frame.start.z > post.frame.end.z ? post.frame.start : post.frame.end;
        const double gap = end.z - beam.height / 2 - head.z;
        return std::hypot(head.x - end.x, head.y - end.y) < near && std::abs(gap) < near;
    });
}

// Near the tip of a cantilever, or over a post, edge beams end at it from both sides, and their whole section finds room there: it goes on
// between them.
bool passesBetween(const PartAxes_s& beam, int edge, const PartAxes_s& axes, const Vector_c& place, const Ids_t& around) {
    constexpr double inLine = 0.999;
    const Vector_c& end = endNear(axes, place);
    if (isColumn(beam) || isColumn(axes) || IsTube(edge)) return false;
    const bool isOverPost = beam.height >= axes.height && outside(end, beam) < 5 && endsOverPost(beam, endNear(beam, place), around);
    if (!isOverPost && !passesEnd(beam, axes, end)) return false;
    return std::ranges::any_of(around, [&](int other) {
        PartAxes_s next;
        return other != edge && isBar(other, next) && std::abs(Dot(next.frame.x, axes.frame.x)) > inLine &&
               standOpposite(endNear(next, end), next, end, axes, beam.width);
    });
}

// A rafter of tube whose axis ends at the head of a column of tube: that is made longer for it, and reaches then for all others there.
bool risesFromHead(int id, const Meeting_s& meeting) {
    constexpr double level = 0.02;
    PartAxes_s rafter, column;
    if (!IsTube(id) || !IsTube(meeting.main) || !isBar(id, rafter) || !isBar(meeting.main, column) || !isColumn(column)) return false;
    const double head = std::max(column.frame.start.z, column.frame.end.z);
    const Vector_c away = (rafter.frame.start + rafter.frame.end) * 0.5 - meeting.at;
    return meeting.at.z + rafter.height / 2 > head && away.z > level * geometry::Length(away);
}

// The end diagonal of a truss leans out under the end of its chord, which is made longest for it: posts there need less.
bool leansBeyondChord(int id, const Meeting_s& meeting) {
    constexpr double least = 0.1, near = 20;
    PartAxes_s diagonal, chord;
    if (meeting.framing >= BEAM_SPLICE || !IsTube(id) || !IsTube(meeting.main)) return false;
    if (!isBar(id, diagonal) || !isBar(meeting.main, chord) || isColumn(chord)) return false;
    const Vector_c& end = endNear(chord, meeting.at);
    const Vector_c away = Normalised((diagonal.frame.start + diagonal.frame.end) * 0.5 - meeting.at);
    return Distance(end, meeting.at) < near && Dot(away, Normalised(end - (chord.frame.start + chord.frame.end) * 0.5)) > least;
}

// A purlin that hangs over a beam, as over a tapered one that is lower there, is told so.
constexpr double highestAbove = 80;

// And so deep in it, as where its rafter has got another profile
double deepestIn(const PartAxes_s& purlin) { return std::max(10.0, std::min(purlin.height / 2, 60.0)); }

bool hangsOver(int bar, const PartAxes_s& own, const Vector_c& end, int id, const PartAxes_s& carrier) {
    return isSeated(bar, own, end, id, carrier, deepestIn(own), highestAbove) &&
           Dot(end - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
}

// Does a hand rail run past that column, in front of it?
bool runsPast(const PartAxes_s& rail, const Vector_c& end, const PartAxes_s& column) {
    constexpr double clear = 5;
    const Vector_c across = Cross(rail.frame.x, column.frame.x);
    if (geometry::Length(across) < 0.5) return false;
    const Vector_c normal = Normalised(across);
    const auto half = [&](const PartAxes_s& bar) {
        return (std::abs(Dot(bar.frame.y, normal)) * bar.height + std::abs(Dot(bar.frame.z, normal)) * bar.width) / 2;
    };
    return std::abs(Dot(end - column.frame.start, normal)) > half(rail) + half(column) + clear;
}

// What rises from the foot of a steel column is held by that, not by the pier on which it stands.
bool isPierBelow(int pier, const PartAxes_s& axes, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward,
                 const Ids_t& around) {
    constexpr double flattest = 10 * M_PI / 180;
    const bool mayBe = outward.z < -std::sin(flattest) && !isColumn(own) && isColumn(axes) && Model_i::Get()->IsConcrete(pier);
    const double head = std::max(axes.frame.start.z, axes.frame.end.z);
    return mayBe && std::ranges::any_of(around, [&](int id) {
               PartAxes_s column;
               return id != pier && isBar(id, column) && isColumn(column) && !Model_i::Get()->IsConcrete(id) &&
                      outside(end, column) < Gap && std::min(column.frame.start.z, column.frame.end.z) > head - Gap;
           });
}

// Where the flight of a stair goes on as its landing, between channels
bool isKneeOfStringer(int one, const PartAxes_s& a, int other, const PartAxes_s& b) {
    constexpr int channel = 4;
    constexpr double level = 0.02, flattest = 20 * M_PI / 180, steepest = 50 * M_PI / 180;
    const auto [landing, flight] = std::minmax({std::abs(a.frame.x.z), std::abs(b.frame.x.z)});
    return typeOfProfile(one) == channel && typeOfProfile(other) == channel && landing < level && flight > std::sin(flattest) &&
           flight < std::sin(steepest);
}

constexpr double SteepestFlange = 37 * M_PI / 180, SteepestRail = 60 * M_PI / 180;  // of stairs

// Does the end of a post stand on a flange of that beam, or under it?
bool standsAt(const PartAxes_s& post, const Vector_c& end, const PartAxes_s& beam, double steepest = SteepestFlange) {
    if (!isColumn(post) || std::abs(beam.frame.y.z) < std::cos(steepest)) return false;
    return std::abs(Dot(end - beam.frame.start, beam.frame.z)) < (beam.width + std::min(post.width, post.height)) / 4;
}

// Does a beam pass between the ends of two columns, one on it and one below? They are bolted to that, not to each other.
bool isPartedByBeam(const PartAxes_s& column, const Vector_c& end, const PartAxes_s& next, const Ids_t& around) {
    constexpr double leastOfColumn = 0.8;  // narrower ones pass through a splice
    const Vector_c between = (end + endNear(next, end)) * 0.5;
    return std::ranges::any_of(around, [&](int id) {
        PartAxes_s beam;
        if (!isBarAt(id, between, beam) || isColumn(beam) || outside(between, beam) >= 0) return false;
        const bool isWide = beam.width >= leastOfColumn * std::min(column.height, column.width);
        return isWide && standsAt(column, end, beam) && passesEnd(beam, column, between);
    });
}

// The corner of a gate or a door leaf: its rail carries the stile there. What stands beyond that, with a gap, holds the hinges.
bool isBeyondOwnCorner(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& main, const Ids_t& around) {
    constexpr double touching = 5;
    return IsTube(id) && outside(end, main) > touching && std::ranges::any_of(around, [&](int stile) {
               PartAxes_s bar;
               if (stile == id || stile == other || !IsTube(stile) || !isBar(stile, bar) || outside(end, bar) > touching) return false;
               const Vector_c& corner = endNear(bar, end);
               return outside(corner, main) > std::max(bar.height, bar.width) / 2 + touching && holdsEnd(id, own, stile, bar, corner);
           });
}

struct Support_s {  // what the end of a bar rests on
    int id, framing;
    double size;  // of its section
    bool isMain;  // of two bars that end at each other, only one is
};

// Does it stand in the beam on which it lay, or a little above it, as that or itself has got another profile or place? It is told so, and
// not spliced to the next one there.
bool hasLeftCarrier(int id, const PartAxes_s& own, const Vector_c& end, const Ids_t& around) {
    constexpr double highest = 30;
    return !IsTube(id) && std::ranges::any_of(around, [&](int other) {
        PartAxes_s carrier;
        return other != id && isBarAt(other, end, carrier) && isSeated(id, own, end, other, carrier, deepestIn(own), highest) &&
               Dot(end - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
    });
}

// Of all bars at that end the one that carries it: a column before a beam that passes, that before a splice, that before a corner, and
// that before the end of a beam that bends into another section: a stair's stringer rests on the beam across, not on the one beyond.
std::optional<Support_s> supportOf(int id, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward) {
    geometry::Extrema_c around;
    const double farthest = Gap + std::max(Gap, own.height / 2);
    const Vector_c reach{farthest, farthest, farthest};
    around.Add(end - reach);
    around.Add(end + reach);
    std::optional<Support_s> best;
    std::tuple<bool, int, bool, double, double, int> bestRank;
    constexpr double square = 0.999;
    const bool isBracing = isOfBracing(id), isOfTube = IsTube(id);
    const Ids_t inReach = Model_i::Get()->ObjectsInBox(around);
    for (const int other : inReach) {
        PartAxes_s main;
        int face = 2;
        if (other == id || !isBarAt(other, end, main) || (isColumn(own) && !isColumn(main))) continue;
        if (isOfTube && holdsEnd(id, own, other, main, endNear(main, end))) continue;  // which it carries itself
        if (isBeyondOwnCorner(id, own, end, other, main, inReach)) continue;
        const bool isOfColumn = isColumn(main) || isLeaningColumn(other, main, own);
        if (isOfColumn && (endsAtChord(other, main, end, inReach) || isPostOfTruss(other, main, id, own) ||
                           (!isOfTube && isWebOfGirder(other, main, id))))
            continue;
        if (isOfColumn && (isOfTube || !IsTube(other)) && isPostOfGirder(other, main, inReach)) continue;
        if (isOfColumn && isHeldBesidePost(own, end, other, main, inReach)) continue;
        if (isOfColumn && isOfTube && !IsTube(other) && runsPast(own, end, main)) continue;
        if (isOfColumn && coversHead(id, own, end, other, main)) continue;
        if (isOfColumn && isPierBelow(other, main, own, end, outward, inReach)) continue;
        if (isOfTube && isColumn(own) && endsAtChord(id, own, end, inReach)) continue;  // which the column below carries
        const bool isInLine = std::abs(Dot(own.frame.x, main.frame.x)) > 0.999,
                   bends = !isInLine && (goesOnAs(own, outward, main) || isCornerOfRailing(id, own, end, other, main, inReach)) &&
                           !(isOfTube && IsTube(other) && holdsEnd(other, main, id, own, end));
        const bool isUnder = !bends && isEndSeated(id, own, end, other, main), touches = bends || isUnder;
        if (isUnder && isOfBracing(other) && isBrace(main, own.frame.x)) continue;  // a purlin above the corner of a braced bay
        if (isWindBraceOf(other, main, own)) continue;
        if (!touches && (!meets(end, outward, main, face) || (isOfColumn && (liesOnHead(own, end, main) || liesUnderFoot(own, end, main)))))
            continue;
        if (!touches && hangsOver(id, own, end, other, main)) face = 2;
        const double length = Distance(main.frame.start, main.frame.end), along = Dot(end - main.frame.start, main.frame.x);
        const double aside = Distance(end, main.frame.start + main.frame.x * std::clamp(along, 0.0, length));
        const bool isSplice = bends || isInLine;
        const double needed = isSplice || !IsTube(other) ? Gap : std::min(Gap, halfCovered(main, own) - 5);
        const bool isAtEnd = (bends || along < needed || along > length - needed) &&
                             !(isOfTube && IsTube(other) && holdsEnd(other, main, id, own, end)),
                   endsHere = isAtEnd &&
                              (isSplice || (!passesInTwo(other, main, own, end, inReach) && !passesBetween(main, id, own, end, inReach)));
        if (!isSplice && isAtEnd && passesBetween(own, other, main, end, inReach)) continue;
        const bool carriesIt = !isOfColumn && isAtEnd && passesEnd(own, main, endNear(main, end)) && !passesEnd(main, own, end);
        if (!isSplice && carriesIt) continue;                                                             // a little before its own end
        const bool liesOnIt = isUnder && Dot(end - main.frame.start, main.frame.y) * main.frame.y.z > 0;  // also near the carrier's end
        const double height = (main.frame.start.z + main.frame.end.z) / 2;
        Support_s support{other, 0, std::max(main.height, main.width), true};
        if (isSplice) {
            if (isInLine && (!endsHere || aside > Gap || Dot((main.frame.start + main.frame.end) * 0.5 - end, outward) < 0)) continue;
            if (isInLine && isColumn(own) && isPartedByBeam(own, end, main, inReach)) continue;
            if (isInLine && hasLeftCarrier(id, own, end, inReach)) continue;
            support.framing = isColumn(main) ? COLUMN_SPLICE : BEAM_SPLICE;
            support.isMain = isColumn(main) ? height < end.z : other < id;
        } else {
            support.framing = (isOfColumn ? BEAM_TO_COLUMN_WEB : BEAM_TO_BEAM_WEB) + (face == 2);
            const bool isBeams = !isOfColumn && endsHere && isLeaningColumn(id, own, main);  // which the column holds itself
            support.isMain = isOfColumn || !endsHere || liesOnIt || (!isBeams && std::pair(main.height, id) > std::pair(own.height, other));
        }
        const bool isLast = bends && own.height != main.height;
        const bool isOfRoof = isBracing && !isOfBracing(other) && leansInPlan(own, main);
        const bool standsApart =
            !touches && outside(isOfRoof ? besideSteel(end, main) : end, main) > own.height / 4;      // then what it ends on carries it
        const bool isOfNode = isOfTube && IsTube(other) && !isOfColumn && passesEnd(main, own, end);  // beside the column
        const bool isCarried = isUnder && endsBesideWhatLiesOnIt(end, main);
        const int kind = isOfNode ? -1 : isOfColumn ? 0 : isCarried ? 5 : !endsHere || liesOnIt ? 1 : isLast ? 4 : isSplice ? 2 : 3;
        const bool isAskew = isUnder && std::abs(Dot(main.frame.y, own.frame.y)) < square;  // as the diagonal below the chord of a truss
        std::tuple rank(standsApart, kind, isAskew, std::round(aside), height, other);
        if (isOfRoof) {  // a gusset at the web of the deepest, not at the column there
            const bool isBeyond = isAtEnd && Dot((main.frame.start + main.frame.end) * 0.5 - end, outward) > 0;
            rank = {standsApart, isBeyond ? 1 : -1, false, -main.height, height, other};
        }
        if (!best || rank < bestRank) {
            best = support;
            bestRank = rank;
        }
    }
    return best;
}

bool restsOn(const PartAxes_s& own, int id, int other, const Vector_c& near) {  // with the end that is nearer
    const bool atEnd = Distance(own.frame.end, near) < Distance(own.frame.start, near);
    const std::optional<Support_s> support =
        supportOf(id, own, atEnd ? own.frame.end : own.frame.start, atEnd ? own.frame.x : -own.frame.x);
    return support && support->id == other;
}

// Tubes hold posts of tube. Under another section there is a plate, on a round one a fin: if it is wide enough and runs on beyond that. On
// a column's head it may be narrower, and end over the middle.
bool mayHoldPost(int beam, const PartAxes_s& axes, int post, const PartAxes_s& own, const Vector_c& end) {
    constexpr double leastOfPost = 0.8;
    if (!IsTube(beam) || IsTube(post)) return true;
    const bool liesOnIt = end.z > (own.frame.start.z + own.frame.end.z) / 2;
    const double along = Dot(end - axes.frame.start, axes.frame.x), half = liesOnIt ? -1 : halfCovered(axes, own),
                 width = std::abs(axes.frame.y.z) > std::abs(axes.frame.z.z) ? axes.width : axes.height,
                 across = std::abs(Dot(own.frame.y, axes.frame.x)) > 0.7 ? own.width : own.height;
    return (liesOnIt || width >= leastOfPost * across) && along > half && along < Distance(axes.frame.start, axes.frame.end) - half;
}

// What an end stands on or under though no framing condition is for that: a beam on the head of a column, a post on or under a beam.
int unframedAt(int id, const PartAxes_s& own, const Vector_c& end, const std::function<bool(int)>& mayCarry) {
    constexpr double closeBy = 50;  // with a plate between them
    const double reach = closeBy + (isColumn(own) ? 0 : own.height / 2);
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(reach);
    int found = 0;
    std::tuple<int, bool, double> best;
    const bool isPostOfRailing = IsTube(id);
    const Ids_t inReach = Model_i::Get()->ObjectsInBox(around);
    for (const int other : inReach) {
        PartAxes_s main;
        const bool isOther = other != id && mayCarry(other) && isBarAt(other, end, main) && isColumn(own) != isColumn(main);
        if (!isOther || outside(end, main) >= reach || isBeyondOwnCorner(id, own, end, other, main, inReach)) continue;
        const double along = Dot(end - main.frame.start, main.frame.x), length = Distance(main.frame.start, main.frame.end);
        const bool endsHere = along < Gap || along > length - Gap;  // small beams beside a girder don't carry the post on it
        const int holds = !standsAt(own, end, main) ? isPostOfRailing && standsAt(own, end, main, SteepestRail) ? 2 : 1
                          : IsTube(other) && holdsEnd(other, main, id, own, end) ? 4
                                                                                 : 3;
        const bool hasHeadPlate = isColumn(main) && areJoined(other, main, endNear(main, end), id),
                   isJoined = hasHeadPlate || areJoined(id, own, end, other);
        if (isJoined && (holds > 2 || isColumn(main))) return 0;  // it needs no other
        const std::tuple rank(holds, !endsHere, main.height);
        if (rank <= best) continue;
        found = isJoined ? 0 : other;
        best = rank;
    }
    return found;
}

// A curved beam, or the further leg of a bent one, at whose side the part ends: nothing is known to hold it there.
int bentAt(int id, const PartAxes_s& own, const Vector_c& end, const std::function<bool(int)>& mayCarry) {
    constexpr double closeBy = 50;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(closeBy);
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s main;
        const db_part_s* part = read<db_part_s>(other);
        const bool isBent = part && (part->radius != 0 || isPolybeam(*part));
        if (!isBent || other == id || !mayCarry(other) || !isBar(other, main) || areJoined(id, own, end, other)) continue;
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> line = MiddleLineOf(other);
        for (size_t i = 1; i < line.size(); ++i)
            if (geometry::DistanceToSegment(end, line[i - 1], line[i]) < std::max(main.height, main.width) / 2 + closeBy) return other;
    }
    return 0;
}

// Does a rail run along a flange of that column, outside of it? It may stand a little in it, where the column has got another profile: then
// it is told so.
bool runsAlongside(const PartAxes_s& own, const Vector_c& at, int id, PartAxes_s column) {
    constexpr double mostGap = 5;
    turnTube(id, column, Cross(column.frame.x, own.frame.x));
    const Vector_c &out = column.frame.y, p = at - column.frame.start;
    const bool isOfColumn = isColumn(column) || isLeaningColumn(id, column, own);
    if (isColumn(own) || !isOfColumn || std::abs(Dot(own.frame.x, out)) > 0.01) return false;
    const double half = (std::abs(Dot(own.frame.y, out)) * own.height + std::abs(Dot(own.frame.z, out)) * own.width) / 2,
                 gap = std::abs(Dot(p, out)) - half - column.height / 2, along = Dot(p, column.frame.x),
                 mostSunk = std::max(mostSunkBolted, std::min(0.8 * half, 60.0));
    const bool isBeside = std::abs(Dot(p, column.frame.z)) < column.width / 2 && gap > -mostSunk && gap < mostGap;
    return isBeside && along > 0 && along < Distance(column.frame.start, column.frame.end);
}

int columnAlongside(int id, const PartAxes_s& own, const Vector_c& end) {
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(own.height / 2 + Gap);
    for (const int other : isColumn(own) ? Ids_t() : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s column;
        if (other != id && isBar(other, column) && runsAlongside(own, end, other, column)) return other;
    }
    return 0;
}

bool endsAsBraceAt(int id, const PartAxes_s& bar, const Vector_c& place) {
    constexpr double flattest = 15 * M_PI / 180;
    const double near = 2 * Gap + std::max(bar.height, bar.width);
    return isOfBracing(id) && std::abs(bar.frame.x.z) > std::sin(flattest) && Distance(endNear(bar, place), place) < near;
}

int hungUnder(int id, const PartAxes_s& own, const Vector_c& end) {
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(own.height / 2 + highestAbove);
    for (const int other : isColumn(own) || IsTube(id) ? Ids_t() : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s carrier;
        if (other != id && isBar(other, carrier) && hangsOver(id, own, end, other, carrier)) return other;
    }
    return 0;
}

// A beam that goes on as this one a step higher or lower, and touches it. Purlins that lap lie beside each other.
int goesOnAtStep(int id, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward) {
    constexpr double beside = 20, touching = 5, parallel = 0.999;
    const Vector_c up{0, 0, 1};
    const auto half = [&up](const PartAxes_s& bar) {
        return (std::abs(Dot(bar.frame.y, up)) * bar.height + std::abs(Dot(bar.frame.z, up)) * bar.width) / 2;
    };
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(half(own) + Gap);
    for (const int other : isColumn(own) ? Ids_t() : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s next;
        if (other == id || !isBar(other, next) || std::abs(Dot(next.frame.x, own.frame.x)) < parallel) continue;
        const Vector_c off = endNear(next, end) - end;
        const double step = std::abs(off.z - own.frame.x.z * Dot(off, own.frame.x));
        const bool isInLine = std::abs(Dot(off, Normalised(Cross(up, own.frame.x)))) < beside && std::abs(Dot(off, own.frame.x)) < Gap;
        const bool goesOn = Dot((next.frame.start + next.frame.end) * 0.5 - end, outward) > 0;
        if (isInLine && goesOn && step > Gap && step < half(own) + half(next) + touching && !areJoined(id, own, end, other)) return other;
    }
    return 0;
}

// An angle, flat, rod or round tube that leans against what holds it, at both ends: other bracing crosses it, but doesn't lie on it.
bool bracesAtBothEnds(int id, const PartAxes_s& own) {
    const auto leansAt = [&](const Vector_c& end, const Vector_c& outward) {
        const std::optional<Support_s> support = supportOf(id, own, end, outward);
        PartAxes_s carrier;
        return support && isBarAt(support->id, end, carrier) && isBrace(own, carrier.frame.x);
    };
    return isOfBracing(id) && leansAt(own.frame.start, -own.frame.x) && leansAt(own.frame.end, own.frame.x);
}

// The beams on which this one lies between its ends, the columns along which it runs, and where it crosses them.
std::vector<std::pair<int, Vector_c>> crossedUnder(int id, const PartAxes_s& own, bool isHeldAtEnds) {
    constexpr double near = 10;  // so high above: such a purlin is meant to lie there
    const double told = isHeldAtEnds || IsTube(id) ? near : highestAbove;
    std::vector<std::pair<int, Vector_c>> crossed;
    const double steepest = std::sin(20 * M_PI / 180);
    if (std::abs(own.frame.x.z) > steepest) return crossed;  // no purlin
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(own.height);
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s carrier;
        if (other == id || !isBar(other, carrier)) continue;
        constexpr double slanting = 20 * M_PI / 180;  // too much for bolts: then it is told so
        const std::optional<Vector_c> at = CrossingOf(own, carrier, 0),
                                      inside = CrossingOf(own, carrier, carrier.width / 2 + Gap, slanting);
        if (at && endsAsBraceAt(other, carrier, *at)) continue;  // whose gusset holds it there
        const bool isSeat = inside && isSeated(id, own, *inside, other, carrier, deepestIn(own), told, steepest) &&
                            Dot(*inside - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
        if (isSeat && bracesAtBothEnds(other, carrier)) continue;
        const bool endsThere = runsAlongside(own, own.frame.start, other, carrier) || runsAlongside(own, own.frame.end, other, carrier);
        if (isSeat || (at && !endsThere && runsAlongside(own, *at, other, carrier))) crossed.emplace_back(other, isSeat ? *inside : *at);
    }
    // At the node of a truss it lies on the chord, not on the diagonals below.
    const auto isFlat = [&](int carrier) {
        PartAxes_s axes;
        return isBar(carrier, axes) && std::abs(Dot(axes.frame.y, own.frame.y)) > 0.999;
    };
    std::vector<std::pair<int, Vector_c>> carriers;
    std::ranges::copy_if(crossed, std::back_inserter(carriers), [&](const auto& one) {
        const auto isBetter = [&](const auto& other) { return Distance(one.second, other.second) < Gap && isFlat(other.first); };
        return isFlat(one.first) || std::ranges::none_of(crossed, isBetter);
    });
    return carriers;
}

// The posts of a railing through which a knee rail passes, and where
std::vector<std::pair<int, Vector_c>> postsPassed(int id, const PartAxes_s& own) {
    constexpr double inOneLine = 5, most = 0.8;
    std::vector<std::pair<int, Vector_c>> posts;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    for (const int other : isRail(id, own) && !isColumn(own) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s post;
        if (other == id || !isBar(other, post) || !isRail(other, post) || !isColumn(post)) continue;
        const double size = std::max(post.height, post.width);
        const std::optional<Vector_c> at = CrossingOf(own, post, size), there = CrossingOf(post, own, size);
        if (!at || !there || Distance(*at, *there) > inOneLine || Distance(post.frame.start, post.frame.end) > highestOfRailing) continue;
        if (std::max(own.height, own.width) <= most * std::min(post.height, post.width)) posts.emplace_back(other, *at);
    }
    return posts;
}

// Values that rules ask for. Code: of the connection vocabulary; those of the defaults are translated first.
class Values_c {
public:
    explicit Values_c(const Meeting_s& meeting) : meeting(meeting) {
        known[0] = isBar(meeting.main, axes[0]);
        for (size_t i = 0; i < 2 && i < meeting.secondaries.size(); ++i)
            known[i + 1] = isBarEndingNear(meeting.secondaries[i], meeting.at, axes[i + 1]);
    }

    std::optional<std::string> Text(int code) const {
        switch (code) {
            case 3:
            case 6:
            case 9: return Of((code - 3) / 3, &db_part_s::name);
            case 5:
            case 8:
            case 11: return Of((code - 5) / 3, &db_part_s::profile);
            case 24:
            case 25:
            case 26: return Of(code - 24, &db_part_s::material);
            case 36:
            case 37: return Attribute(code - 35, "CONN_CODE_END");
            default: return {};
        }
    }
    std::optional<double> Number(int code) const {
        switch (code) {
            case 0:
            case 1:
            case 2: return Angle(code);
            case 4:
            case 7:
            case 10: return Profile((code - 4) / 3, 0);
            case 12: return double(meeting.secondaries.size());
            case 13:
            case 14: return Offset(code - 12);
            case 15:
            case 16:
            case 17: return Profile(code - 15, 2);
            case 18:
            case 19:
            case 20: return Profile(code - 18, 4);
            case 21:
            case 22:
            case 23: return Profile(code - 21, 5);
            case 27:
            case 28:
            case 29: return Profile(code - 27, 3);
            case 30:
            case 31:
            case 32: return Load(1, code - 30);
            case 33:
            case 34:
            case 35: return Load(2, code - 33);
            case 38:
            case 39:
            case 40: {
                const auto height = Profile(code - 38, 2), flange = Profile(code - 38, 5);
                return height && flange ? std::optional(*height - 2 * *flange) : std::nullopt;
            }
            case 41:
            case 43: return Strength((code - 39) / 2, "FY");
            case 42:
            case 44: return Strength((code - 40) / 2, "FU");
            default: return {};
        }
    }
    int EndOf(int n) const { return Distance(axes[n].a, meeting.at) <= Distance(axes[n].b, meeting.at) ? 1 : 2; }

private:
    const db_part_s* Part(int n) const { return known[n] ? read<db_part_s>(n ? meeting.secondaries[n - 1] : meeting.main) : nullptr; }
    std::optional<std::string> Of(int n, std::string db_part_s::*field) const {
        const db_part_s* part = Part(n);
        return part ? std::optional(part->*field) : std::nullopt;
    }
    std::optional<double> Profile(int n, int value) const {  // 0 the type, else the place in the catalog's data record, from 1
        const db_part_s* part = Part(n);
        ::catalogs::ProfileData_s data;
        ::catalogs::ProfileManager_i* catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        if (!part || !catalog || !catalog->GetProfileData(part->profile, data)) return {};
        return value ? data.v[value - 1] : data.type;
    }
    std::optional<double> Strength(int n, const char* property) const {
        const db_part_s* part = Part(n);
        double value = 0;
        return part && ::catalogs::MaterialCatalog_i::Get()->GetProperty(part->material, property, value) ? std::optional(value)
                                                                                                          : std::nullopt;
    }
    std::optional<double> Angle(int which) const {  // of the first secondary against the face that it meets: skew, slope, cant
        if (!known[0] || !known[1]) return {};
        const solids::PartFrame_s &main = axes[0].frame, &other = axes[1].frame;
        Vector_c up = main.y, side = main.x;  // in the face: a beam's web
        if (meeting.framing == BEAM_TO_BEAM_FLANGE) up = main.z;
        if (meeting.framing == BEAM_TO_COLUMN_WEB || meeting.framing == BEAM_TO_COLUMN_FLANGE) {
            up = main.x;
            side = meeting.framing == BEAM_TO_COLUMN_FLANGE ? main.z : main.y;
        }
        if (meeting.framing >= BEAM_SPLICE) side = main.z;
        const double across = geometry::Length(Cross(other.x, up));  // 0: along `up`, where nothing can cant
        const double sine = which == 0 ? Dot(other.x, side) : which == 1 ? Dot(other.x, up) : across < 1e-6 ? 0 : Dot(other.z, up) / across;
        const double degrees = std::abs(std::asin(std::clamp(sine, -1.0, 1.0))) * 180 / M_PI;
        const bool isFlatTube = which == 1 && meeting.isBraced && isColumn(axes[0]) && IsTube(meeting.secondaries[0]);
        return isFlatTube ? std::max(degrees, 20.0) : degrees;  // rules know a brace of tube by that, however little it rises
    }
    std::optional<double> Offset(int n) const {  // between the tops where they meet
        if (!known[0] || !known[n]) return {};
        const auto top = [this](const PartAxes_s& one) {
            return one.frame.start.z + one.frame.x.z * Dot(meeting.at - one.frame.start, one.frame.x) + one.height / 2;
        };
        return std::abs(top(axes[0]) - top(axes[n]));
    }
    std::optional<std::string> Attribute(int n, const std::string& name) const {
        std::string text;
        if (!known[n] || !Model_i::Get()->GetAttribute(meeting.secondaries[n - 1], name + std::to_string(EndOf(n)), text)) return {};
        return text;
    }
    std::optional<double> Load(int n, int which) const {  // that the connected end has to take: from the analysis, else what was typed
        static constexpr const char* names[] = {"shear", "axial", "moment"};
        const int id = known[n] ? meeting.secondaries[n - 1] : 0, end = EndOf(n);
        double value = 0;
        const bool isKnown =
            id && (Model_i::Get()->GetAttribute(id, (end == 1 ? "AD_start_" : "AD_end_") + std::string(names[which]), value) ||
                   Model_i::Get()->GetAttribute(id, names[which] + std::to_string(end), value));
        return isKnown ? std::optional(std::abs(value)) : std::nullopt;
    }
    const Meeting_s& meeting;
    PartAxes_s axes[3];
    bool known[3] = {};
};

// Codes of the defaults vocabulary in that of the connections; -1: one of its own.
int connectionCode(int code) {
    static constexpr int codes[] = {30, 31, 32, -1, 0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13,
                                    14, 15, 16, 17, 18, 19, 20, 21, 22, 23, -1, 41, 42, 43, 44, 24, 25, 26,
                                    27, 28, 29, -1, -1, -1, -1, -1, -1, 33, 34, 35, 36, 37, 38, 39, 40};
    return code >= 0 && code < int(std::size(codes)) ? codes[code] : -1;
}

bool holds(const autoJointRule_t& rule, int kind, const Meeting_s& meeting, const Values_c& values) {
    if (rule.property == 10000) return true;
    int code = rule.property;
    if (kind == 2) {
        if (code >= 39 && code <= 44) return (rule.text == "TRUE") == (meeting.framing == code - 38);
        code = connectionCode(code);
    }
    if (rule.text == "DEF") {
        if (rule.lower == Undefined && rule.upper == Undefined) return true;
        const auto value = values.Number(code);
        return value && (rule.lower == Undefined || *value >= rule.lower - 0.001) &&
               (rule.upper == Undefined || *value <= rule.upper + 0.001);
    }
    if (const auto text = values.Text(code)) {
        if (*text == rule.text) return true;
        ::catalogs::ProfileManager_i* catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        const bool isProfile = code == 5 || code == 8 || code == 11;
        return isProfile && catalog && catalog->ConvertProfileName(*text) == catalog->ConvertProfileName(rule.text);
    }
    const auto value = values.Number(code);
    return value && std::abs(*value - std::atof(rule.text.c_str())) < 0.001;
}

// The first leaf whose rules and those of all nodes above it hold.
const autoJointNode_t* match(const autoJointNode_t* first, const Meeting_s& meeting, const Values_c& values) {
    for (const autoJointNode_t* node = first; node; node = node->next) {
        bool all = true;
        for (const autoJointRule_t* rule = node->rules; rule && all; rule = rule->next) all = holds(*rule, node->kind, meeting, values);
        if (!all) continue;
        if (!node->children) return node;
        if (const autoJointNode_t* leaf = match(node->children, meeting, values)) return leaf;
    }
    return nullptr;
}

std::vector<std::string> filesOf(const autoJointParameter_t* first) {
    std::vector<std::string> files;
    for (; first; first = first->next)
        if (!first->file.empty()) files.push_back(first->file);
    return files;
}

// Two beams that lie on each other near an end are connected once: the upper one rests on the other, unless that ends under it.
void eraseSecondOfCorners(std::vector<Meeting_s>& meetings) {
    std::set<std::pair<int, int>> resting, meeting;  // the latter with another one, on what carries both
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == BEAM_TO_BEAM_FLANGE ? one.secondaries : Ids_t()) {
            resting.emplace(id, one.main);
            if (one.secondaries.size() > 1) meeting.emplace(id, one.main);
        }
    std::erase_if(meetings, [&](const Meeting_s& one) {
        if (one.framing == BEAM_TO_BEAM_FLANGE && meeting.contains({one.main, one.secondaries[0]})) return true;
        PartAxes_s own, carrier;
        const bool isCorner =
            one.framing == BEAM_TO_BEAM_FLANGE && one.secondaries.size() == 1 && resting.contains({one.main, one.secondaries[0]});
        if (!isCorner || !isBar(one.secondaries[0], own) || !isBar(one.main, carrier)) return false;
        const double height = carrier.frame.start.z + carrier.frame.x.z * Dot(one.at - carrier.frame.start, carrier.frame.x);
        const bool isLower = height > one.at.z;
        const PartAxes_s &lower = isLower ? own : carrier, &upper = isLower ? carrier : own;
        const bool goesOn = std::abs(Dot(endNear(lower, one.at) - upper.frame.start, upper.frame.z)) > upper.width / 2;
        return isLower == goesOn;
    });
}

// Do two beams go on as each other there, spliced by whatever holds them?
bool areSplicedAt(const Vector_c& at, double near, int one, int other) {
    constexpr double opposite = -0.5;
    PartAxes_s a, b;
    if (!isBar(one, a) || !isBar(other, b)) return false;
    if (Distance(endNear(a, at), at) > near || Distance(endNear(b, at), at) > near) return false;
    const auto away = [&at](const PartAxes_s& bar) { return Normalised((bar.frame.start + bar.frame.end) * 0.5 - at); };
    const Ids_t ofOther = Model_i::Get()->GetComponents(other);
    const bool isByThird = std::ranges::any_of(Model_i::Get()->GetComponents(one), [&](int id) {
        const auto* joint = read<db_joint_c_tag>(id);
        return joint && has(ofOther, id) && joint->main != one && joint->main != other;
    });
    return !isByThird && Dot(away(a), away(b)) < opposite && areJoined(one, a, at, other);
}

// Where four beams meet in one point, as the hips of a roof, two of them are spliced. There is no room for the others.
void markCrossedSplices(std::vector<Meeting_s>& meetings) {
    for (size_t i = 0; i < meetings.size(); ++i) {
        Meeting_s& splice = meetings[i];
        PartAxes_s beam;
        if (splice.framing != BEAM_SPLICE || !isBar(splice.main, beam)) continue;
        const double near = beam.height / 2;  // those that slope end that far beside each other
        const auto isOther = [&](int part) { return part != splice.main && !has(splice.secondaries, part); };
        const auto isThere = [&](const Meeting_s& one) {
            return one.framing == BEAM_SPLICE && !one.isCrossed && Distance(one.at, splice.at) < near && isOther(one.main) &&
                   std::ranges::all_of(one.secondaries, isOther);
        };
        geometry::Extrema_c around;
        around.Add(splice.at);
        around.Grow(near);
        Ids_t others = Model_i::Get()->ObjectsInBox(around);
        std::erase_if(others, [&](int id) { return typeOf(id) != DB_PART || !isOther(id); });
        const auto isSpliced = [&](int id) {
            return std::ranges::any_of(others, [&](int next) { return next > id && areSplicedAt(splice.at, near, id, next); });
        };
        splice.isCrossed =
            std::any_of(meetings.begin(), meetings.begin() + std::ptrdiff_t(i), isThere) || std::ranges::any_of(others, isSpliced);
    }
}

// Where three beams end in one point, one of them ends at the second one, and the third at the first: that comes last, whoever was drawn or
// moved before.
void putAfterItsMain(std::vector<Meeting_s>& meetings) {
    constexpr double near = 20;
    std::unordered_multimap<int, Vector_c> ends;
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == UNFRAMED ? Ids_t() : one.secondaries) ends.emplace(id, one.at);
    std::ranges::stable_partition(meetings, [&](const Meeting_s& one) {
        const auto [first, last] = ends.equal_range(one.main);
        const bool endsHere = std::any_of(first, last, [&](const auto& end) { return Distance(end.second, one.at) < near; });
        return !endsHere || one.framing >= BEAM_SPLICE || IsTube(one.main);
    });
}

}  // namespace

namespace objects {

bool IsBarEnding(int id, bool atEnd, PartAxes_s& axes) { return isBarEnding(id, atEnd, axes); }

double DistanceToBar(const Vector_c& place, int bar) {
    PartAxes_s axes;
    return isBarAt(bar, place, axes) ? outside(place, axes) : std::numeric_limits<double>::infinity();
}

Ids_t HeldWith(int part) { return heldWith(part); }

bool IsOfBracing(int part) { return isOfBracing(part); }

bool IsTube(int id) {
    constexpr int types[] = {7, 8, 21};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

bool BracesAtBothEnds(int part) {
    PartAxes_s own;
    return isBar(part, own) && bracesAtBothEnds(part, own);
}

bool LeansAgainst(int part, int support) {
    PartAxes_s own, carrier;
    return isBar(part, own) && isBar(support, carrier) && (isBrace(own, carrier.frame.x) || isFlatBrace(part, own, carrier));
}

bool HasFailed(int component) { return Model_i::Get()->GetJointStatus(component) == 2 && db().Children(component).empty(); }

std::optional<Vector_c> CrossingOf(const PartAxes_s& passing, const PartAxes_s& other, double fromEnds, double leastAngle) {
    const Vector_c &x = passing.frame.x, &u = other.frame.x, between = other.frame.start - passing.frame.start;
    const double parallel = Dot(x, u), square = 1 - parallel * parallel;
    if (square < std::pow(std::sin(leastAngle), 2)) return {};
    const double along = (Dot(between, x) - Dot(between, u) * parallel) / square;
    const bool isBetweenEnds = along > fromEnds && along < Distance(passing.frame.start, passing.frame.end) - fromEnds;
    return isBetweenEnds ? std::optional(passing.frame.start + x * along) : std::nullopt;
}

std::vector<Meeting_s> FindMeetings(const Ids_t& parts, const std::function<bool(int)>& maySupport) {
    const std::unordered_set<int> chosen(parts.begin(), parts.end());
    const auto mayCarry = [&](int part) { return chosen.contains(part) || (parts.size() == 1 && maySupport && maySupport(part)); };
    std::vector<Meeting_s> meetings;
    std::unordered_map<int, std::vector<size_t>> ofMain;
    for (size_t done = 0; const int id : parts) {
        if (CancellableChange_c::IsCancelled(++done, parts.size())) return {};
        PartAxes_s own;
        if (!isBar(id, own)) continue;
        int endsHeld = 0;
        for (const bool atEnd : {false, true}) {
            isBarEnding(id, atEnd, own);
            if (isCarriedAt(id, own, atEnd)) {
                ++endsHeld;
                continue;
            }
            const Vector_c end = atEnd ? own.frame.end : own.frame.start;
            if (const int column = columnAlongside(id, own, end)) {
                if (mayCarry(column) && !areJoined(id, own, end, column)) meetings.push_back({column, {id}, BEAM_TO_BEAM_FLANGE, end});
                continue;
            }
            // Where its support may not be used, or is joined already, the end looks for no other.
            const std::optional<Support_s> support = supportOf(id, own, end, atEnd ? own.frame.x : -own.frame.x);
            PartAxes_s carrier;
            if (const int other = support ? 0 : unframedAt(id, own, end, mayCarry)) {
                const double steepest = IsTube(id) ? SteepestRail : SteepestFlange;
                const bool isPost =
                    isBarAt(other, end, carrier) && standsAt(own, end, carrier, steepest) && mayHoldPost(other, carrier, id, own, end);
                meetings.push_back({other, {id}, isPost ? BEAM_TO_BEAM_FLANGE : UNFRAMED, end, false, isPost});
            } else if (const int bent = support ? 0 : bentAt(id, own, end, mayCarry)) {
                meetings.push_back({bent, {id}, UNFRAMED, end});
            } else if (const int below = support ? 0 : hungUnder(id, own, end);
                       below && mayCarry(below) && !areJoined(id, own, end, below)) {
                meetings.push_back({below, {id}, BEAM_TO_BEAM_FLANGE, end});
            } else if (const int next = support || below ? 0 : goesOnAtStep(id, own, end, atEnd ? own.frame.x : -own.frame.x);
                       next && mayCarry(next)) {
                meetings.push_back({next, {id}, UNFRAMED, end});
            }
            endsHeld += support && support->framing != BEAM_TO_BEAM_FLANGE;
            if (!support || !isBarAt(support->id, end, carrier) || areJoined(id, own, end, support->id)) continue;
            if (support->framing == BEAM_SPLICE && areHeldByPost(id, support->id, end)) continue;
            if (!mayCarry(support->id)) continue;
            if (const auto at = CrossingOf(own, carrier, 0); at && runsAlongside(own, *at, support->id, carrier))
                continue;  // a little farther on
            const bool isLoneHalf = support->framing >= BEAM_SPLICE && !chosen.contains(support->id);
            if (!support->isMain && !isLoneHalf && restsOn(carrier, support->id, id, end)) continue;
            const bool leans = isBrace(own, carrier.frame.x) || isFlatBrace(id, own, carrier);
            // Beams that meet it from both sides share one connection.
            std::vector<size_t>& known = ofMain[support->id];
            const auto same = std::ranges::find_if(known, [&](size_t i) {
                const Meeting_s& one = meetings[i];
                PartAxes_s first;
                if (one.framing != support->framing || one.secondaries.size() != 1 || !isBarEndingNear(one.secondaries[0], one.at, first))
                    return false;
                if (leans && areBackToBack(id, own, one.secondaries[0], first)) return Distance(one.at, end) < support->size + Gap;
                return one.isBraced == leans && one.framing < BEAM_SPLICE && standOpposite(one.at, first, end, own, support->size);
            });
            if (same != known.end()) {
                meetings[*same].secondaries.push_back(id);
            } else {
                known.push_back(meetings.size());
                meetings.push_back({support->id, {id}, support->framing, end, leans});
            }
        }
        PartAxes_s other;
        isBar(id, own);
        const auto endsOn = [&](int carrier) {
            return std::ranges::any_of(ofMain[carrier], [&](size_t i) { return has(meetings[i].secondaries, id); });
        };
        for (const auto& [carrier, at] : crossedUnder(id, own, endsHeld == 2))
            if (mayCarry(carrier) && !endsOn(carrier) && !areJoined(id, own, at, carrier))
                meetings.push_back({carrier, {id}, BEAM_TO_BEAM_FLANGE, at, false, isBar(carrier, other) && !isColumn(other)});
        for (const auto& [post, at] : postsPassed(id, own))
            if (mayCarry(post) && !areJoined(id, own, at, post)) meetings.push_back({post, {id}, BEAM_TO_COLUMN_WEB, at});
    }
    eraseSecondOfCorners(meetings);
    markCrossedSplices(meetings);
    std::set<std::pair<int, int>> framed;
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == UNFRAMED ? Ids_t() : one.secondaries) framed.emplace(id, one.main);
    std::erase_if(meetings, [&](const Meeting_s& one) {  // the other part ends at this one, which is what counts
        return (one.framing == UNFRAMED || one.yields) && framed.contains({one.main, one.secondaries[0]});
    });
    putAfterItsMain(meetings);
    const auto isFirst = [](const Meeting_s& one) {
        const bool isCorner = one.framing == BEAM_SPLICE && AreWeldedEndToEnd(one.main, one.secondaries[0]);  // a post below meets both
        return isCorner ||
               std::ranges::any_of(one.secondaries, [&](int id) { return risesFromHead(id, one) || leansBeyondChord(id, one); });
    };
    const auto others = std::ranges::stable_partition(meetings, isFirst);
    std::ranges::stable_partition(others,
                                  [](const Meeting_s& one) { return !one.isBraced; });  // gussets keep clear of what holds the others
    return meetings;
}

std::vector<std::string> DefaultFiles(const Meeting_s& meeting, int component, const std::string& rules) {
    const autoJointRoot_t* root = rootNamed(settings().defaults, rules.empty() ? settings().defaultGroup : rules);
    if (!root) return {};
    const Values_c values(meeting);
    for (const autoJointGroup_t& group : root->groups)
        for (const autoJointJoint_t& joint : group.joints) {
            if (joint.component != component) continue;
            if (const autoJointNode_t* leaf = match(joint.nodes, meeting, values)) return filesOf(leaf->parameters);
            return filesOf(joint.parameters);
        }
    return {};
}

std::vector<std::string> DefaultFiles(int main, const Ids_t& secondaries, int component, const std::string& rules) {
    PartAxes_s axes;
    const bool isDetail = std::ranges::none_of(secondaries, [&](int id) { return isBar(id, axes); });
    const std::optional<Meeting_s> meeting = isDetail ? Meeting_s{main, {}, 0, {}} : FindMeeting(main, secondaries);
    return meeting ? DefaultFiles(*meeting, component, rules) : std::vector<std::string>();
}

Ids_t OutdatedBetween(const Meeting_s& meeting) {
    Ids_t outdated = Model_i::Get()->GetComponents(meeting.main);
    std::erase_if(outdated, [&](int id) {
        const auto* joint = read<db_joint_c_tag>(id);
        const auto isJoined = [&](int part) { return has(joint->secondaries, part); };
        return !joint || joint->main != meeting.main || HasFailed(id) || !isOutdated(id) ||
               std::ranges::none_of(meeting.secondaries, isJoined);
    });
    return outdated;
}

std::optional<Meeting_s> FindMeeting(int main, const Ids_t& secondaries) {
    PartAxes_s own;
    for (const bool atEnd : {false, true}) {
        if (secondaries.empty() || !isBarEnding(secondaries[0], atEnd, own)) return {};
        const Vector_c &end = atEnd ? own.frame.end : own.frame.start, outward = atEnd ? own.frame.x : -own.frame.x;
        if (const std::optional<Support_s> support = supportOf(secondaries[0], own, end, outward); support && support->id == main)
            return Meeting_s{main, secondaries, support->framing, end};
    }
    return {};
}

bool IsOfTruss(int chord, int member) {
    PartAxes_s own, bar;
    if (!mayBeWeb(member, chord) || !isBar(chord, own) || !isBar(member, bar)) return false;
    return (IsTube(chord) && isBetweenChords(member, bar, chord, own)) || isWebOfGirder(member, bar, chord);
}

// In which piece each tube comes, while many joints are made. One for each way to load them.
using Pieces_t = std::unordered_map<int, int>;
static std::array<Pieces_t, 2>* knownPieces = nullptr;

PartedFrames_c::PartedFrames_c() : outer(std::exchange(knownPieces, &pieces)) {}
PartedFrames_c::~PartedFrames_c() { knownPieces = outer; }

static bool touch(const Bar_c& a, const Bar_c& b) {
    constexpr double touching = 10;
    const auto size = [](const Bar_c& bar) { return std::max(bar.Chord().height, bar.Chord().width); };
    const double near = (size(a) + size(b)) / 2 + touching;
    const std::vector<Vector_c> one = a.Line(), next = b.Line();
    for (size_t i = 1; i < one.size(); ++i)
        for (size_t k = 1; k < next.size(); ++k)
            if (geometry::DistanceOfSegments(one[i - 1], one[i], next[k - 1], next[k]) < near) return true;
    return false;
}

// Do they come in one piece? All that touches them is looked at, up to a number beyond which only what a lorry takes whole is one: a grille
// has hundreds of bars. Nothing: the whole is too large, and can't be parted.
static std::optional<bool> comeTogether(const Ids_t& tubes, bool mayBeLong) {
    constexpr double touching = 10, longest = 14'100;  // across the corners of a load
    constexpr int unparted = 0;
    Pieces_t ofCall, &pieces = knownPieces ? (*knownPieces)[mayBeLong] : ofCall;
    const auto areInOne = [&]() -> std::optional<bool> {
        if (std::ranges::any_of(tubes, [&](int id) { return pieces.at(id) == unparted; })) return {};
        return std::ranges::all_of(tubes, [&](int id) { return pieces.at(id) == pieces.at(tubes[0]); });
    };
    if (std::ranges::all_of(tubes, [&](int id) { return pieces.contains(id); })) return areInOne();
    Ids_t found = tubes;
    std::unordered_map<int, size_t> places;
    for (size_t i = 0; i < found.size(); ++i) places.emplace(found[i], i);
    std::vector<Freight_s> freight;
    Touching_t touches;
    geometry::Extrema_c whole;
    const auto isTooLarge = [&] { return found.size() > MostFreight && Distance(whole.min, whole.max) > longest; };
    for (size_t i = 0; i < found.size() && !isTooLarge(); ++i) {
        const Bar_c bar(found[i]);
        for (const Vector_c& p : bar.Line()) whole.Add(p);
        freight.push_back({bar.Line(), read<db_part_s>(found[i])->assemblyNumber.prefix});
        geometry::Extrema_c around = bar.Box();
        around.Grow(std::max(bar.Chord().height, bar.Chord().width) / 2 + touching);
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            const auto known = places.find(id);
            if (!IsTube(id) || (known != places.end() && known->second <= i)) continue;
            const Bar_c next(id);
            if (!next || !touch(bar, next)) continue;
            if (known == places.end()) found.push_back(id);
            touches.emplace_back(i, places.emplace(id, found.size() - 1).first->second);
        }
    }
    const std::vector<size_t> parted = isTooLarge() ? std::vector<size_t>() : PiecesForLorry(freight, touches, mayBeLong);
    for (size_t i = 0; i < found.size(); ++i) pieces.insert_or_assign(found[i], parted.empty() ? unparted : found[parted[i]]);
    return areInOne();
}

bool AreOfPortableFrame(int main, const Ids_t& secondaries, bool areEndToEnd) {
    constexpr double parallel = 0.01;
    PartAxes_s own, other;
    if (!IsTube(main) || secondaries.empty() || !std::ranges::all_of(secondaries, IsTube)) return false;
    if (!isBar(main, own) || !isBar(secondaries[0], other)) return false;
    if (isColumn(own) && isRail(secondaries[0], other) && chordAlong(secondaries[0], other) > 0) return true;  // it comes with its truss
    if (geometry::Length(Cross(own.frame.x, other.frame.x)) < parallel) return false;
    const auto isLink = [](int id) {  // to other steel, which is there already
        PartAxes_s bar;
        if (!isBar(id, bar)) return true;
        const auto endsAtOther = [&](const Vector_c& end, const Vector_c& outward) {
            const std::optional<Support_s> support = supportOf(id, bar, end, outward);
            return support && !IsTube(support->id);
        };
        return endsAtOther(bar.frame.start, -bar.frame.x) || endsAtOther(bar.frame.end, bar.frame.x);
    };
    if (std::ranges::any_of(secondaries, isLink)) return false;
    Ids_t tubes = secondaries;
    tubes.push_back(main);
    return comeTogether(tubes, !areEndToEnd).value_or(false);  // nobody welds the rungs of a ladder on site
}

EndToEnd_e AreWeldedEndToEnd(int one, int other) {
    constexpr double leastOfRail = 10 * M_PI / 180, least = M_PI / 180, level = 0.02;
    PartAxes_s a, b;
    if (!isBar(one, a) || !isBar(other, b)) return NOT_WELDED;
    const auto fromOther = [&b](const Vector_c& end) { return Distance(end, endNear(b, end)); };
    const Vector_c& at = fromOther(a.frame.start) < fromOther(a.frame.end) ? a.frame.start : a.frame.end;
    const auto falls = [&at](const PartAxes_s& bar) {
        return (&endNear(bar, at) == &bar.frame.start ? bar.frame.x.z : -bar.frame.x.z) < -level;
    };
    if (falls(a) && falls(b)) return NOT_WELDED;
    const double turn = std::acos(std::min(std::abs(Dot(a.frame.x, b.frame.x)), 1.0));
    if (!IsTube(one) || !IsTube(other)) return isKneeOfStringer(one, a, other, b) ? WELDED_IN_SHOP : NOT_WELDED;
    if (!isRail(one, a) || !isRail(other, b)) return turn > least && AreOfPortableFrame(one, {other}, true) ? WELDED_IN_SHOP : NOT_WELDED;
    if (isRailOfLadder(one, a) && isRailOfLadder(other, b)) return WELDED_IN_SHOP;
    if (turn <= leastOfRail) {
        if (!isOverPost(at, a) && !(isHandRail(one, a) && isHandRail(other, b))) return NOT_WELDED;
        const int along = chordAlong(one, a);
        if (along < 0 || along != chordAlong(other, b)) return WELDED_ON_SITE;  // where the trusses are joined
    }
    return comeTogether({one, other}, false).value_or(true) ? WELDED_IN_SHOP : WELDED_ON_SITE;
}

OverPost_e EndsOverPost(int rail, int post) {
    constexpr double near = 20, steepest = 0.8;
    PartAxes_s own, column;
    if (!IsTube(rail) || !IsTube(post) || !isBar(rail, own) || !isBar(post, column) || !isColumn(column)) return NOT_OVER_POST;
    const Vector_c& end = endNear(own, endNear(column, own.frame.start));
    const Vector_c off = end - column.frame.start, beside = off - column.frame.x * Dot(off, column.frame.x);
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(near);
    if (std::abs(own.frame.x.z) > steepest || geometry::Length(beside) > column.width / 2) return NOT_OVER_POST;
    const bool goesOn = std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s next;
        return id != rail && id != post && isBarAt(id, end, next) && !isColumn(next) && outside(end, next) < near;
    });
    return goesOn ? GOES_ON_OVER_POST : OVER_LAST_POST;
}

int ConnectionOpposite(const Meeting_s& meeting, int number) {
    PartAxes_s support, own, other;
    constexpr int shared[] = {BEAM_TO_BEAM_WEB, BEAM_TO_COLUMN_WEB, BEAM_TO_BEAM_FLANGE};
    if (!std::ranges::count(shared, meeting.framing) || meeting.secondaries.size() != 1) return 0;
    if (!isBarAt(meeting.main, meeting.at, support) || !isBarEndingNear(meeting.secondaries[0], meeting.at, own)) return 0;
    const auto braces = [&](int id, const PartAxes_s& bar) {
        return (isBrace(bar, support.frame.x) && !isSkewBeam(id, bar, support)) || isFlatBrace(id, bar, support);
    };
    if (meeting.isBraced && !isSkewBeam(meeting.secondaries[0], own, support)) return 0;
    for (const int id : Model_i::Get()->GetComponents(meeting.main)) {
        const auto* joint = read<db_joint_c_tag>(id);
        const bool isAlike = joint && joint->joint_no == number && joint->main == meeting.main && joint->secondaries.size() == 1;
        if (!isAlike || HasFailed(id)) continue;
        const std::optional<Meeting_s> there = FindMeeting(meeting.main, joint->secondaries);
        if (!there || !isBarEndingNear(joint->secondaries[0], there->at, other) || braces(joint->secondaries[0], other)) continue;
        if (there->framing == meeting.framing && standOpposite(there->at, other, meeting.at, own, std::max(support.height, support.width)))
            return id;
    }
    return 0;
}

int TakeOpposite(int connection) {
    const db_joint_c_tag joint = *read<db_joint_c_tag>(connection);
    const std::optional<Meeting_s> meeting = FindMeeting(joint.main, joint.secondaries);
    const int there = meeting ? ConnectionOpposite(*meeting, joint.joint_no) : 0;
    if (!there || there == connection) return 0;
    store::SavePoint_c whole(db().Journal());
    Erase(connection);  // its bolts would be in the way
    if (!TakesToo(there, joint.secondaries)) return 0;
    whole.Keep();
    return there;
}

EndValues_s EndValues(const Meeting_s& meeting) {
    const Values_c values(meeting);
    const auto number = [&](int code) { return values.Number(code).value_or(0); };
    return {values.EndOf(1), number(0), number(1), number(2), number(13), number(30), number(31), number(32)};
}

Choice_s Choose(const Meeting_s& meeting) {
    const AutoSettings_s& framing = settings().framing;
    Choice_s choice;
    const int type = framing.type[meeting.framing - 1];
    if (type == -2) return choice;
    if (type != -1) {
        choice.component = type;
    } else if (const autoJointRoot_t* root = rootNamed(settings().connections, settings().connectionSet)) {
        const Values_c values(meeting);
        for (const autoJointBranch_t& branch : root->branches) {
            if (branch.framing != meeting.framing) continue;
            const autoJointNode_t* leaf = match(branch.nodes, meeting, values);
            choice.component = leaf ? leaf->component : branch.nodes ? 0 : branch.component;
            choice.set = root->name;
            choice.node = leaf ? leaf->name : std::string();
        }
    }
    if (choice.component && framing.parameters[meeting.framing - 1]) choice.files = DefaultFiles(meeting, choice.component);
    return choice;
}

}  // namespace objects

void ObjectComponents_i::SetRuleTrees(const void* connections, const void* defaults) {
    settings().connections = static_cast<const autoJointRoot_t*>(connections);
    settings().defaults = static_cast<const autoJointRoot_t*>(defaults);
}
void ObjectComponents_i::SetCurrentRuleSets(const std::string& defaults, const std::string& connections) {
    settings().defaultGroup = defaults;
    settings().connectionSet = connections;
}
bool ObjectComponents_i::IsRuleSetUsed() { return settings().on && settings().connections; }
void ObjectComponents_i::SetAutoSettings(const AutoSettings_s& framing) { settings().framing = framing; }
int ObjectComponents_i::SwitchAutoConnection(int on) { return std::exchange(settings().on, on); }

}  // namespace model

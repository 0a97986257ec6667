#include "corpa/members/axes.h"

#include <algorithm>
#include <limits>
#include <unordered_set>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

bool isOfConnection(int id) {  // an upright end plate is no column, and carries nobody else
    const store::Object_s* row = find(id);
    return row && row->father && typeOf(row->father) == DB_JOINT;
}

// Filled by the constructor of PlatesAtEnds_c, emptied by its destructor and read by IsBar. As
// there is one set for everybody, two such objects must not overlap.
std::unordered_set<int> platesAtEnds;

bool isLeg(int id, const PartAxes_s& bar) {  // of a trestle
    // The axis may lean up to about 37 degrees from upright, as cos 37° is 0.8.
    constexpr double flattest = 0.8;
    return std::abs(bar.frame.x.z) > flattest && !IsOfBracing(id);
}

// A column or leg that has followed the beam on its head down is drawn higher than that: there it carries nothing, and ends at nothing.
void endBelowBeam(int id, PartAxes_s& column) {
    constexpr double usual = 100, above = 5;
    if (!IsColumn(column) && !isLeg(id, column)) return;
    const bool isUp = column.frame.x.z > 0;
    // Copied before the loop, so that each fitting is compared with the head as it was and not
    // with one already moved.
    const Vector_c head = isUp ? column.frame.end : column.frame.start;
    // Fittings below the middle belong to the foot and don't shorten the head.
    const double middle = (column.frame.start.z + column.frame.end.z) / 2;
    for (const int fitting : db().Referrers(id, DB_FITTING)) {
        const store::Object_s* row = find(fitting);
        const auto* joint = row && row->father ? read<db_joint_c_tag>(row->father) : nullptr;
        const db_part_s* beam = joint && joint->main != id ? read<db_part_s>(joint->main) : nullptr;
        const double top = read<db_cut_s>(fitting)->p[0].z;
        PartAxes_s axes;
        if (!beam || top < middle || top > head.z - usual || isPlate(*beam) || !PlacePart(*beam, axes) || IsColumn(axes)) continue;
        // A head that lies in the beam, or less than 5 outside it, does meet it and stays.
        // Otherwise the end slides along the axis to the height of the fitting: 200 lower means
        // 200 for an upright column, but 222 where the axis rises by 0.9.
        if (Outside(head, axes) < above) continue;
        (isUp ? column.frame.end : column.frame.start) = (isUp ? column.b : column.a) =
            head + column.frame.x * ((top - head.z) / column.frame.x.z);
    }
}

}  // namespace

// Turns the section of a tube by a quarter if that brings the direction of its height nearer to
// `way`. The tube itself stays where it is; just the names of its sides change.
void TurnTube(int id, PartAxes_s& tube, const Vector_c& way) {
    constexpr double noise = 0.01;
    solids::PartFrame_s& frame = tube.frame;
    // The margin keeps a tube at 45 degrees from being turned by rounding alone. Whether it is a
    // tube is asked last, since that needs the record.
    if (std::abs(Dot(frame.z, way)) < std::abs(Dot(frame.y, way)) + noise || !IsTube(id)) return;
    // One of the axes changes its sign, which keeps the frame right-handed. Height and width have
    // to be swapped with them.
    frame.y = std::exchange(frame.z, -frame.y);
    std::swap(tube.height, tube.width);
}

// `axes` has a meaning just when the result is true. The tests run from cheap ones to PlacePart,
// which fills it in.
bool IsBar(int id, PartAxes_s& axes) {
    const db_part_s* part = read<db_part_s>(id);
    const bool isOne = part && !isOfConnection(id) && !platesAtEnds.contains(id) && part->type == DB_PART && !isPlate(*part) &&
                       !isItem(*part) && PlacePart(*part, axes);
    if (!isOne) return false;
    // The ends are first brought to the fittings, and the head of a column is corrected after
    // that, as it is compared with the beam from there.
    ReachToFittings(id, axes);
    endBelowBeam(id, axes);
    TurnTube(id, axes, {0, 0, 1});
    return true;
}

PlatesAtEnds_c::PlatesAtEnds_c(const Ids_t& parts) {
    constexpr double near = 50, mostAskew = 0.7;
    // Collected apart and swapped in at the end, because IsBar reads the shared set during the
    // search.
    std::unordered_set<int> found;
    for (const int id : parts)
        for (const bool atEnd : {false, true}) {
            PartAxes_s own;
            // What is no bar at one end is none at the other.
            if (!IsBar(id, own)) break;
            geometry::Extrema_c around;
            // Both points lie on the axis, 50 before and 50 behind the end, so a bar parallel to
            // an axis of the model searches a box without width.
            for (const double side : {-near, near})
                around.Add((atEnd ? own.frame.end : own.frame.start) + own.frame.x * side);  // not aside
            for (const int other : Model_i::Get()->ObjectsInBox(around)) {
                const auto* const part = typeOf(other) == DB_PART && !find(other)->father ? read<db_part_s>(other) : nullptr;
                if (!part || TypeOfProfile(other) != FlatProfile || std::ranges::count(parts, other)) continue;
                const Vector_c across = AcrossPlate(ShapeOf(*part, pointAt(part->start), pointAt(part->end)));
                // The direction across the plate may be up to about 45 degrees off the axis of the
                // bar, so the plate closes its end and doesn't run along it.
                if (std::abs(Dot(across, own.frame.x)) > mostAskew) found.insert(other);
            }
        }
    platesAtEnds.swap(found);
}
PlatesAtEnds_c::~PlatesAtEnds_c() { platesAtEnds.clear(); }

// `axes` is filled while `isOne` is being initialised, so it has to be declared before it in the
// class.
Bar_c::Bar_c(int id) : isOne(IsBar(id, axes)) {
    const db_part_s* const part = isOne ? read<db_part_s>(id) : nullptr;
    if (!part || (part->radius == 0 && !isPolybeam(*part))) return;
    if (isPolybeam(*part)) {
        axes.a = part->contour.front().p;
        axes.b = part->contour.back().p;
    }
    // The middle line is taken in global coordinates whichever system is current, and the scope
    // puts that one back.
    const geometry::SystemScope global{geoTransformation_t()};
    line = MiddleLineOf(id);
}

geometry::Extrema_c Bar_c::Box() const {
    geometry::Extrema_c box;
    for (const Vector_c& p : Line()) box.Add(p);
    return box;
}

PartAxes_s Bar_c::At(const Vector_c& place) const {
    std::optional<Vector_c> nearest;
    Vector_c x;
    double length = 0, along = 0;
    for (size_t i = 1; i < line.size(); ++i) {
        const double piece = Distance(line[i - 1], line[i]);
        // Points that coincide give no direction, and dividing by their distance would spoil the
        // frame.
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
    // A straight bar has no middle line of its own, so its axes come back unchanged.
    if (!nearest) return there;
    solids::PartFrame_s& frame = there.frame;
    // The frame follows the bend about whichever axis is more nearly square to the new direction.
    // That axis is kept as far as possible and the other two are rebuilt around it.
    const bool turnsAboutZ = std::abs(Dot(frame.z, x)) < std::abs(Dot(frame.y, x));
    if (turnsAboutZ) frame.y = Normalised(Cross(frame.z, x));
    frame.z = Normalised(Cross(x, frame.y));
    frame.y = Cross(frame.z, x);
    frame.x = x;
    // The bar is laid out straight through the nearest point with its full length. With legs of
    // 3000 and 2000 and a place in the middle of the second, it starts 4000 before that point and
    // ends 1000 behind it.
    frame.start = *nearest - x * along;
    frame.end = frame.start + x * length;
    return there;
}

bool IsBarAt(int id, const Vector_c& place, PartAxes_s& axes) {
    const Bar_c bar(id);
    axes = bar.At(place);
    return bool(bar);
}

static PartAxes_s endingOf(const Bar_c& bar, bool atEnd) {
    const std::vector<Vector_c> line = bar ? bar.Line() : std::vector<Vector_c>();
    // Two points or fewer have no separate legs, and the chord describes both ends.
    if (line.size() <= 2) return bar.Chord();
    const size_t leg = atEnd ? line.size() - 2 : 0;
    // The middle of the leg is used because a corner is equally near to two legs.
    return bar.At((line[leg] + line[leg + 1]) / 2);
}

bool IsBarEnding(int id, bool atEnd, PartAxes_s& axes) {
    const Bar_c bar(id);
    axes = endingOf(bar, atEnd);
    return bool(bar);
}

bool IsBarEndingNear(int id, const Vector_c& place, PartAxes_s& axes) {
    const Bar_c bar(id);
    const PartAxes_s first = endingOf(bar, false), last = endingOf(bar, true);
    axes = Distance(last.frame.end, place) < Distance(first.frame.start, place) ? last : first;
    return bool(bar);
}

bool IsColumn(const PartAxes_s& axes) {
    // Small, low posts may lean 18 degrees, others half a degree: a post 100 wide and 1000 high
    // that leans 10 degrees is a column, one 200 wide is not.
    constexpr double widest = 110, highest = 1500, mostLean = 18 * M_PI / 180;  // of a railing that stands square to its ramp
    const bool isLow = std::max(axes.height, axes.width) < widest && Distance(axes.frame.start, axes.frame.end) < highest;
    return std::abs(axes.frame.x.z) > std::cos(isLow ? mostLean : 0.5 * M_PI / 180);
}

Vector_c DrawnEnd(int part, const PartAxes_s& axes, const Vector_c& place) {
    const auto* const drawn = read<db_part_s>(part);
    const Vector_c start = pointAt(drawn->start), end = pointAt(drawn->end),
                   &nearer = Distance(start, place) < Distance(end, place) ? start : end;
    // The drawn end is projected onto the axis, so the result lies on the line of the bar even if
    // the part was drawn beside it.
    return axes.frame.start + axes.frame.x * Dot(nearer - axes.frame.start, axes.frame.x);
}

// Negative inside the bar, otherwise the greatest excess in one direction of its frame. Halfway
// along a bar of height 200, a point 150 from the axis that way is 50 outside. Beyond an edge it
// is less than the true distance.
double Outside(const Vector_c& end, const PartAxes_s& other) {
    const Vector_c p = end - other.frame.start;
    const double along = Dot(p, other.frame.x), length = Distance(other.frame.start, other.frame.end);
    return std::max(
        {-along, along - length, std::abs(Dot(p, other.frame.y)) - other.height / 2, std::abs(Dot(p, other.frame.z)) - other.width / 2});
}

bool GoesOnAs(const PartAxes_s& own, const Vector_c& outward, const PartAxes_s& other) {
    constexpr double steepest = 50 * M_PI / 180, steepestRoof = 66 * M_PI / 180, farthest = 10;
    const bool isEnd = Dot(outward, own.frame.x) > 0;
    const Vector_c& end = isEnd ? own.b : own.a;
    const bool isStart = Distance(end, other.a) < Distance(end, other.b);
    const double ofLines = Distance(end, isStart ? other.a : other.b),  // one may be drawn by its axis, the other by its top
        ofMiddles = Distance(isEnd ? own.frame.end : own.frame.start, isStart ? other.frame.start : other.frame.end);
    if (IsColumn(own) || IsColumn(other) || std::min(ofLines, ofMiddles) > farthest) return false;
    // Points from the shared end into the other bar, so that it can be compared with `outward`.
    const Vector_c onwards = isStart ? other.frame.x : -other.frame.x;
    // Rafters that both fall from there may be those of a church. A brace is much smaller.
    const auto [lower, higher] = std::minmax(own.height, other.height);
    const bool fall = outward.z > 0 && onwards.z < 0 && lower > 0.6 * higher;
    const double ofRidge = fall ? steepestRoof : steepest;
    const auto isRafter = [ofRidge](const PartAxes_s& bar) { return std::abs(bar.frame.x.z) < std::sin(ofRidge); };
    const bool isRidge = std::abs(Dot(own.frame.z, other.frame.z)) > 0.999 && isRafter(own) && isRafter(other);
    // Two rafters may each slope up to the limit, hence twice the angle: 100 degrees at a ridge,
    // or 132 where both fall from it. Any other pair may turn by 50.
    return Dot(outward, onwards) > std::cos(isRidge ? 2 * ofRidge : steepest);
}

// Half of what the rectangular section takes up along `way`, a unit vector: a section 200 high has
// 100 in the direction of its height.
double HalfDepth(const PartAxes_s& bar, const Vector_c& way) {
    return (std::abs(Dot(bar.frame.y, way)) * bar.height + std::abs(Dot(bar.frame.z, way)) * bar.width) / 2;
}

double HalfCovered(const PartAxes_s& bar, const PartAxes_s& by) {
    const Vector_c& x = bar.frame.x;
    // The more slanting the crossing, the longer the covered piece. The lower limit of 0.1 stops
    // its growth at about 18 degrees, where it would otherwise go towards infinity for parallel
    // bars.
    const double along = std::abs(Dot(by.frame.x, x)), across = std::sqrt(std::max(1 - along * along, 0.1));
    return HalfDepth(by, x) / across;
}

bool PassesEnd(const PartAxes_s& chord, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5;
    const double along = Dot(end - chord.frame.start, chord.frame.x), half = HalfCovered(chord, bar) - slack;
    const bool isAcross = std::abs(Dot(chord.frame.x, bar.frame.x)) < std::cos(20 * M_PI / 180);
    // The end must touch the chord and lie far enough from both of its ends that the chord runs on
    // to either side of the bar.
    return isAcross && Outside(end, chord) < slack && along > half && along < Distance(chord.frame.start, chord.frame.end) - half;
}

// Refers into `bar`, so it mustn't be called with a temporary whose end is used later.
const Vector_c& EndNear(const PartAxes_s& bar, const Vector_c& place) {
    return Distance(bar.frame.end, place) < Distance(bar.frame.start, place) ? bar.frame.end : bar.frame.start;
}

int TypeOfProfile(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part ? GetProfileSize(part->profile).type : 0;
}

bool StandOpposite(const Vector_c& at, const PartAxes_s& one, const Vector_c& end, const PartAxes_s& other, double supportSize) {
    // From the shared place to the middle of each bar. Their product is negative when the two lie
    // on opposite sides.
    const auto away = [&end](const PartAxes_s& bar) { return (bar.frame.start + bar.frame.end) * 0.5 - end; };
    return Distance(at, end) < supportSize + EndGap && Dot(away(one), away(other)) < 0;
}

double DistanceToBar(const Vector_c& place, int bar) {
    PartAxes_s axes;
    // Infinity for what is no bar, so that it never wins a search for the nearest.
    return IsBarAt(bar, place, axes) ? Outside(place, axes) : std::numeric_limits<double>::infinity();
}

bool IsTube(int id) {
    constexpr int types[] = {7, 8, 21};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

bool IsRod(int id) { return TypeOfProfile(id) == RodProfile; }

// Gives the point of `passing` that is nearest to the line of `other`. The two need not touch, and
// how far `other` reaches isn't tested; callers have to do that.
std::optional<Vector_c> CrossingOf(const PartAxes_s& passing, const PartAxes_s& other, double fromEnds, double leastAngle) {
    const Vector_c &x = passing.frame.x, &u = other.frame.x, between = other.frame.start - passing.frame.start;
    const double parallel = Dot(x, u), square = 1 - parallel * parallel;
    // Nearly parallel bars have no definite crossing, and `square` would go towards 0 in the
    // division below. For that `leastAngle`, in radians, must be above 0.
    if (square < std::pow(std::sin(leastAngle), 2)) return {};
    const double along = (Dot(between, x) - Dot(between, u) * parallel) / square;
    const bool isBetweenEnds = along > fromEnds && along < Distance(passing.frame.start, passing.frame.end) - fromEnds;
    return isBetweenEnds ? std::optional(passing.frame.start + x * along) : std::nullopt;
}

}  // namespace model::objects

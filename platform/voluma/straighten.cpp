/*
 * Takes camber or twist out of a straight bar and carries its cuts over to the straight shape.
 * Straighten builds a Bow_c while the body still has its deformation, finds the stretch of the bar
 * that a cut lies on, and moves the cut by the matrix that ToStraight gives for this stretch.
 * Holes need a pass of their own beforehand, because the reach of a whole group must be known
 * before its first hole moves. The deformation is cleared last, so a second call changes nothing.
 */
#include "voluma/straighten.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "geometry/vector_math.h"
#include "voluma/queries.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;
using geometry::Normalised;

Bow_c::Bow_c(const Body_s& body) {
    // Leaving early keeps rise and twist at zero, so the object tests false and Straighten leaves
    // the body alone.
    if (body.path.size() != 2 || body.radius != 0) return;
    start = body.path[0].p;
    const Vector_c way = body.path[1].p - start;
    frame = FrameAlong(Normalised(way), body.up);
    length = geometry::Length(way) - std::max(body.shortening, 0.0);
    if (length < 1) return;
    up = body.curveUp ? frame.z : frame.y;
    rise = body.cambering;
    if (rise != 0) return;  // such a bar is not twisted as well
    twist[0] = body.warp1;
    twist[1] = body.warp2;
}

double Bow_c::PlaceOf(const Vector_c& p) const { return std::clamp(Dot(p - start, frame.x), 0.0, length); }

double Bow_c::RiseAt(double place) const {
    if (rise == 0) return 0;
    // An arc through both ends, measured from their chord. The quotient equals radius -
    // sqrt(radius² - x²) without subtracting two large, nearly equal numbers. With length 6000 and
    // rise 10 the radius is 450005, and at place 2000 the rise is about 8.9.
    const double half = length / 2, high = std::abs(rise), radius = (half * half + high * high) / (2 * high), x = place - half;
    return std::copysign(high - x * x / (radius + std::sqrt(std::max(0.0, radius * radius - x * x))), rise);
}

geoMatrix4x3_t Bow_c::ToStraight(double from, double to) const {
    // The piece stays rigid, so the twist at its middle counts, negated to undo it: with 0 to 90
    // degrees over 6000, a piece from 2000 to 4000 turns by -45.
    const double turn = -(twist[0] + (twist[1] - twist[0]) * (from + to) / 2 / std::max(length, 1.0)) * std::numbers::pi / 180;
    const double c = std::cos(turn), s = std::sin(turn);
    const auto turned = [&](const Vector_c& v) {  // about the bar's axis
        return frame.x * Dot(v, frame.x) + frame.y * (Dot(v, frame.y) * c - Dot(v, frame.z) * s) +
               frame.z * (Dot(v, frame.y) * s + Dot(v, frame.z) * c);
    };
    geoMatrix4x3_t matrix;
    if (turn != 0) {
        const Vector_c x = turned({1, 0, 0}), y = turned({0, 1, 0}), z = turned({0, 0, 1});
        matrix = {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, start - turned(start)};
    }
    // Copes and holes at the ends stay as they were ordered: less than that is the play of a bolt. Nor does anybody drill to tenths.
    constexpr double play = 2;
    // The lower end decides: with length 6000 and rise 10, a piece from 2000 to 3000 goes back by
    // 9, one from 0 to 3000 stays. Rounding comes before the test, so 1.5 already counts as 2.
    const double lift = std::round(std::copysign(std::min(std::abs(RiseAt(from)), std::abs(RiseAt(to))), rise));
    if (std::abs(lift) >= play) matrix.t += up * -lift;
    return matrix;
}

geoMatrix4x3_t Bow_c::ToStraight(const geometry::Extrema_c& box) const {
    const Vector_c middle = (box.min + box.max) / 2, half = (box.max - box.min) / 2;
    // Half the box's extent along the bar, whichever way the bar points.
    const double reach = std::abs(half.x * frame.x.x) + std::abs(half.y * frame.x.y) + std::abs(half.z * frame.x.z);
    return ToStraight(PlaceOf(middle - frame.x * reach), PlaceOf(middle + frame.x * reach));
}

namespace {

constexpr double longGroup = 500;  // of holes, along the bar: its ends don't go alike

using Reach_t = std::pair<double, double>;

double placeOfHole(const Cut_s& hole, const Bow_c& bow) { return (bow.PlaceOf(hole.p[0]) + bow.PlaceOf(hole.p[1])) / 2; }

Reach_t reachOfPlane(const Cut_s& cut, const Bow_c& bow, const Body_s& body) {
    const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0])), &start = body.path[0].p;
    const double slope = Dot(normal, bow.Along());
    // Also keeps the division below away from zero.
    if (std::abs(slope) < 0.1) return {0, bow.PlaceOf(body.path[1].p)};  // along the bar
    const double place = bow.PlaceOf(start + bow.Along() * (Dot(normal, cut.p[0] - start) / slope));
    return {place, place};
}

void move(Cut_s& cut, const geoMatrix4x3_t& by) {
    for (Vector_c& p : cut.p) p = geometry::TransformPoint(by, p);
    if (!cut.body) return;
    // Without a turn, shifting the offset is enough. Otherwise the offset must go into the solid
    // first, since the turn is about the bar's axis.
    if (by.r[0][0] == 1 && by.r[1][1] == 1 && by.r[2][2] == 1)
        cut.body.by += by.t;
    else
        cut.body = Transform(Transform(cut.body.solid, {.t = cut.body.by}), by);
}

}  // namespace

bool Straighten(Body_s& body) {
    const Bow_c bow(body);
    if (!bow) return false;
    std::map<int, Reach_t> groups;
    for (const Cut_s& cut : body.cuts)
        if (cut.kind == Cut_s::Hole) {
            const double place = placeOfHole(cut, bow);
            auto& [low, high] = groups.try_emplace(cut.source, place, place).first->second;
            low = std::min(low, place);
            high = std::max(high, place);
        }
    for (Cut_s& cut : body.cuts) switch (cut.kind) {
            case Cut_s::Hole: {
                const auto& [low, high] = groups.at(cut.source);
                const double place = placeOfHole(cut, bow);
                // A short group shares one matrix, which keeps its spacing; in a longer one each
                // hole follows its own place.
                move(cut, high - low > longGroup ? bow.ToStraight(place, place) : bow.ToStraight(low, high));
                break;
            }
            case Cut_s::Plane:
            case Cut_s::Fitting: {
                const auto [low, high] = reachOfPlane(cut, bow, body);
                move(cut, bow.ToStraight(low, high));
                break;
            }
            case Cut_s::Chamfer:  // from end to end of an edge that is bent
                for (Vector_c& p : cut.p) p = geometry::TransformPoint(bow.ToStraight(bow.PlaceOf(p), bow.PlaceOf(p)), p);
                break;
            case Cut_s::Subtract:
            case Cut_s::Add:
                if (cut.body) {
                    // A copy, as the offset belongs to this cut and not to the solid's own box.
                    geometry::Extrema_c box = cut.body.solid->box;
                    box.min += cut.body.by;
                    box.max += cut.body.by;
                    move(cut, bow.ToStraight(box));
                }
                break;
        }
    body.cambering = body.warp1 = body.warp2 = 0;
    return true;
}

}  // namespace solids

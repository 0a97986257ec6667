/*
 * Gives each point of a closed polygon a flag: straight, inside a curve or end of one. Circles
 * through three neighbouring points give the candidates, and the passes after that share `flags`
 * and `candidates`, so their order matters. Smooth points are marked first, arcs then grow by
 * chords that were cut short, ends are set, and last of all long or vague arcs are split by
 * turning inner points into ends. The polygon is the caller's own and may be changed, with its
 * last point kept equal to the first.
 */
#include "fabrication/nc/nc_curves.h"

#include <cmath>

#include "base/options/opt_options.h"
#include "fabrication/nc/nc_part.h"
#include "geometry/geo_relation.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

struct ncArcCandidate_t {  // a point whose neighbours lie with it on a circle
    Vector_c centre;
    double before = 0, after = 0;  // angles at the centre
    int previous = 0, index = 0, next = 0;
};

constexpr double largestStep = 43.9;  // degrees; longer chords are edges

class CurveFinder_c {
public:
    CurveFinder_c(std::vector<Vector_c>& polygon, const std::vector<ncEdgeBevel_t>& bevels)
        : points(polygon),
          bevels(bevels),
          n(int(polygon.size()) - 1),
          flags(polygon.size(), NC_STRAIGHT),
          tolerance(optOptions_c::Get().GetDouble("QZ_MAX_ANGLE_DIFFERENCE_IN_CURVED_SECTION")) {}

    std::vector<int> Find() {
        for (int i = 0; i < n; ++i) {
            const Vector_c &a = points[before(i)], &p = points[i], &b = points[after(i)];
            if (Vector_c centre; NcCircle(a, p, b, centre))
                candidates.push_back({centre, NcAngleAtCentre(a, p, centre), NcAngleAtCentre(p, b, centre), before(i), i, after(i)});
        }
        markSmoothPoints();
        extend();
        markEnds();
        splitHalfTurns();
        splitVagueArcs();
        flags[n] = flags[0];
        return std::move(flags);
    }

private:
    int before(int i) const { return (i + n - 1) % n; }
    int after(int i) const { return (i + 1) % n; }
    static bool near(const ncArcCandidate_t& a, const ncArcCandidate_t& b) {
        return std::abs(a.centre.x - b.centre.x) < 5 && std::abs(a.centre.y - b.centre.y) < 5;
    }

    void markSmoothPoints() {
        const int count = int(candidates.size());
        for (int k = 0; k < count; ++k) {
            const ncArcCandidate_t& one = candidates[k];
            // Equal chords span equal angles at the centre. Steps of 10 and 10 degrees pass, but
            // 45 and 45 are beyond `largestStep`, so a regular octagon keeps its corners.
            if (std::abs(one.before - one.after) >= tolerance || one.before >= largestStep) continue;
            Vector_c unused;
            int at = 0;
            // These are neighbours in `candidates`, not always in the polygon, since points on a
            // straight line give no candidate. A lone candidate would be its own neighbour, which
            // is why the count is asked below.
            const bool isInChain = near(one, candidates[(k + count - 1) % count]) || near(one, candidates[(k + 1) % count]);
            if ((count > 1 && isInChain) ||
                (tryExtend(one.previous, one, one.before, -1, unused, at) && tryExtend(one.next, one, one.after, 1, unused, at)))
                flags[one.index] = NC_INSIDE_CURVE;
        }
    }

    // A cut may shorten the last chord of an arc: its end then lies on the chord, a little inside the circle, and is moved out onto it.
    bool tryExtend(int from, const ncArcCandidate_t& arc, double angle, int step, Vector_c& end, int& at) const {
        const int j = (from + step + n) % n, k = (j + step + n) % n, h = (from - step + n) % n;
        at = j;
        const double radius = Distance(arc.centre, points[from]);
        if (flags[j] != NC_STRAIGHT || radius <= Distance(arc.centre, points[j])) return false;
        const Vector_c in = Normalised(points[from] - points[h]), out = Normalised(points[j] - points[from]);
        // In a chain of equal chords the direction turns at a corner by the angle that one chord
        // spans at the centre. So the turn can be compared with `angle` even though the cut chord
        // is shorter.
        const double turn = std::acos(std::clamp(Dot(in, out), -1.0, 1.0)) * 180 / M_PI;
        if (std::abs(turn - angle) >= tolerance) return false;
        const Vector_c way = points[k] - points[j], off = points[j] - arc.centre;
        // The end moves along the line from j to k, so the edge beyond the arc keeps its
        // direction. Its place t on that line solves a t² + 2 b t + c = 0, where c is below 0
        // because j lies inside the circle.
        const double a = Dot(way, way), b = Dot(off, way), c = Dot(off, off) - radius * radius, root = b * b - a * c;
        if (a < 1e-6 || root < 0) return false;
        // Its line may cross the circle twice.
        const double one = (-b - std::sqrt(root)) / a, other = (-b + std::sqrt(root)) / a,
                     nearest = std::abs(one) < std::abs(other) ? one : other;
        // A place beyond k would turn that edge round, and a move longer than a whole chord is no
        // shortened end.
        if (nearest > 1 + 1e-9 || std::abs(nearest) * std::sqrt(a) > Distance(points[from], points[h])) return false;
        end = points[j] + way * nearest;
        return true;
    }

    void extend() {
        for (const ncArcCandidate_t& one : candidates) {
            if (flags[one.index] != NC_INSIDE_CURVE) continue;
            for (const auto& [end, angle, step] : {std::tuple(one.previous, one.before, -1), {one.next, one.after, 1}}) {
                Vector_c moved;
                int at = 0;
                if (flags[end] != NC_STRAIGHT || bevels[end].HasAngle() || !tryExtend(end, one, angle, step, moved, at)) continue;
                points[at] = moved;
                // Point 0 may be the one that moved, and its copy at the end has to follow.
                points[n] = points[0];
                flags[end] = NC_INSIDE_CURVE;
            }
        }
    }

    void markEnds() {
        for (int i = 0; i < n; ++i)
            if (flags[i] == NC_INSIDE_CURVE)
                for (const int end : {before(i), after(i)})
                    if (flags[end] == NC_STRAIGHT) flags[end] = NC_CURVE_END;
        // A full circle has no straight neighbour to end at, so point 0 is taken.
        if (std::ranges::all_of(flags.begin(), flags.begin() + n, [](int flag) { return flag == NC_INSIDE_CURVE; }))
            flags[0] = NC_CURVE_END;
        for (int i = 0; i < n; ++i)
            if (flags[i] == NC_INSIDE_CURVE && (bevels[i].HasAngle() || bevels[before(i)].HasAngle())) flags[i] = NC_CURVE_END;
    }

    // An arc is told by its ends and radius, so it must not turn by more than 180 degrees.
    void splitHalfTurns() {
        int first = 0;
        while (first < n && flags[first] == NC_INSIDE_CURVE) ++first;
        if (first == n) return;
        const auto stepAt = [&](int i) {
            const auto one = std::ranges::find(candidates, i, &ncArcCandidate_t::index);
            return one == candidates.end() ? 0 : one->before;
        };
        double turned = 0;
        for (int count = 1; count <= n; ++count) {
            const int i = (first + count) % n;
            if (flags[before(i)] != NC_INSIDE_CURVE) turned = 0;
            if (flags[i] != NC_INSIDE_CURVE) continue;
            turned += stepAt(i);
            // The next step is taken to be as wide as the last. In a circle of 36 points that ends
            // at point 0, point 17 has 170 + 10 and stays inside, while point 18 has 180 + 10 and
            // becomes an end, given a tolerance below 10.
            if (turned + stepAt(i) > 180 + tolerance) flags[i] = NC_CURVE_END;
        }
    }

    // Where an arc turns by nearly 180 degrees, the last digit of its ends decides how far it bulges: 0.01 mm make a hole of 140 mm
    // 0.8 mm narrower. Then it is told in two pieces.
    void splitVagueArcs() {
        constexpr double most = 0.05;
        const auto written = [](const Vector_c& p) { return Vector_c{NcRound(p.x, 2), NcRound(p.y, 2), 0}; };
        for (int start = 0; start < n; ++start) {
            int length = 0;
            while (length < n && flags[(start + 1 + length) % n] == NC_INSIDE_CURVE) ++length;
            if (flags[start] != NC_CURVE_END || length < 2) continue;
            const int middle = (start + (length + 1) / 2) % n, end = (start + 1 + length) % n;
            const Vector_c &a = points[start], &b = points[end];
            Vector_c centre;
            if (!NcCircle(a, points[middle], b, centre)) continue;
            const double radius = NcRound(Distance(a, centre), 2), half = Distance(written(a), written(b)) / 2;
            // Radius and chord are used as rounded to two digits. Below 0 the radius is shorter
            // than half the chord, and no circle fits the ends.
            const double told = radius * radius - half * half;  // squared: how far the centre is from the chord
            if (told < -1e-6 || std::abs(std::sqrt(std::max(told, 0.0)) - Distance(centre, (a + b) / 2)) > most)
                flags[middle] = NC_CURVE_END;
        }
    }

    std::vector<Vector_c>& points;
    const std::vector<ncEdgeBevel_t>& bevels;
    const int n;
    std::vector<int> flags;
    std::vector<ncArcCandidate_t> candidates;
    const double tolerance;
};

}  // namespace

double NcAngleAtCentre(const Vector_c& a, const Vector_c& b, const Vector_c& centre) {
    if (Distance(a, b) < 0.01) return 0;
    return geo_angle_between_clamped(a - centre, b - centre) * 180 / M_PI;
}

// The centre is worked out relative to `a`. For (0, 0), (10, 0) and (10, 10) `twice` is 200, uu
// 100 and vv 200, which gives (5, 5). When points lie too close or nearly in line, `centre` stays
// as it was.
bool NcCircle(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& centre) {
    const Vector_c u = b - a, v = c - a;
    const double twice = 2 * Cross(u, v).z;
    if (Length(u) < 0.01 || Distance(b, c) < 0.01 || std::abs(twice) < 1e-6 * Length(u) * Length(v)) return false;
    const double uu = Dot(u, u), vv = Dot(v, v);
    centre = a + Vector_c{(v.y * uu - u.y * vv) / twice, (u.x * vv - v.x * uu) / twice, 0};
    return true;
}

std::vector<int> NcFindCurves(std::vector<Vector_c>& polygon, const std::vector<ncEdgeBevel_t>& bevels) {
    return CurveFinder_c(polygon, bevels).Find();
}

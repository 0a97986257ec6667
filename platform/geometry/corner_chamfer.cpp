#include "geometry/corner_chamfer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"

namespace geometry {

namespace {

constexpr double pi = std::numbers::pi;
constexpr double same = 1e-6;     // mm
constexpr int mostChords = 2500;  // of an arc: enough for a circle of a kilometre's radius within a millimetre

int chords(double turn, double radius, double tolerance, int circle) {
    const double step = tolerance < radius ? 2 * std::acos(1 - tolerance / radius) : pi;
    return int(std::clamp(std::ceil(turn / std::min(step, 2 * pi / circle) - 1e-6), 1.0, double(mostChords)));
}

struct Side_s {  // from a corner along one of its edges
    Vector_c direction;
    double length = 0, leg = 0;  // leg: how much of the edge the chamfer takes
};

class Chamferer_c {
public:
    Chamferer_c(std::span<const Corner_s> corners, bool closed, double tolerance, int circle)
        : corners(corners), count(int(corners.size())), closed(closed), tolerance(tolerance), circle(circle) {}

    std::vector<ChamferedPoint_s> Run() {
        in.resize(corners.size());
        out.resize(corners.size());
        factors.assign(corners.size(), 1);
        for (int i = 0; i < count; ++i) measure(i);
        for (int i = 0; i < count; ++i) fit(i);
        for (int i = 0; i < count; ++i) {
            corner(i);
            if (closed || i + 1 < count) edge(i, (i + 1) % count);
        }
        if (closed && points.size() > 1 && Distance(points.front().p, points.back().p) < same) points.pop_back();
        return std::move(points);
    }

private:
    bool hasNeighbours(int i) const { return count > 2 && (closed || (i > 0 && i + 1 < count)); }
    const Vector_c& at(int i) const { return corners[size_t((i + count) % count)].p; }
    bool isOnArc(int i) const {  // an arc point in line with its neighbours makes none
        if (!hasNeighbours(i) || corners[size_t((i + count) % count)].chamfer != CornerArcPoint) return false;
        const Vector_c normal = Cross(at(i) - at(i - 1), at(i + 1) - at(i - 1));
        return Dot(normal, normal) >= 1e-9;
    }

    void measure(int i) {
        const Corner_s& c = corners[size_t(i)];
        if (!hasNeighbours(i) || isOnArc(i - 1) || isOnArc(i + 1)) return;
        Side_s &a = in[size_t(i)], &b = out[size_t(i)];
        a.length = Distance(at(i - 1), c.p);
        b.length = Distance(at(i + 1), c.p);
        if (a.length < same || b.length < same || c.chamfer == CornerSharp || c.chamfer == CornerArcPoint || c.chamfer > CornerLineAndArc ||
            !(c.x > 0))
            return;
        a.direction = Normalised(at(i - 1) - c.p);
        b.direction = Normalised(at(i + 1) - c.p);
        const double half = halfAngle(i);
        if (half < 1e-5 || half > pi / 2 - 1e-5) return;
        a.leg = c.x;
        b.leg = c.y > 0 ? c.y : c.x;
        if (c.chamfer == CornerRounding) a.leg = b.leg = c.x / std::tan(half);
        if (c.chamfer == CornerHollow) b.leg = c.x;
        if (c.chamfer != CornerSquare) return;
        const auto [alongA, alongB] = notch(a, b, a.leg, b.leg);  // at a wide angle it goes deep
        const double factor = std::min(alongA, alongB) > 0 ? 1 / std::max({1.0, alongA / a.length, alongB / b.length}) : 1;
        a.leg *= factor;
        b.leg *= factor;
    }
    // Where the lines square to the edges meet, as steps along both edges.
    static std::pair<double, double> notch(const Side_s& a, const Side_s& b, double x, double y) {
        const double cosine = Dot(a.direction, b.direction), sine2 = 1 - cosine * cosine;
        return {(x - y * cosine) / sine2, (y - x * cosine) / sine2};
    }
    double halfAngle(int i) const { return std::acos(std::clamp(Dot(in[size_t(i)].direction, out[size_t(i)].direction), -1.0, 1.0)) / 2; }

    void fit(int i) {  // the legs of neighbours share their edge
        Side_s &a = in[size_t(i)], &b = out[size_t(i)];
        if (!(a.leg > 0)) return;
        const auto share = [](double leg, double other, double length) { return leg + other > length ? length / (leg + other) : 1; };
        const double before = i || closed ? wantedOut(i - 1) : 0, after = i + 1 < count || closed ? wantedIn(i + 1) : 0;
        const double factor = std::min(share(a.leg, before, a.length), share(b.leg, after, b.length));
        factors[size_t(i)] = factor;
    }
    double wantedOut(int i) const { return out[size_t((i + count) % count)].leg; }
    double wantedIn(int i) const { return in[size_t((i + count) % count)].leg; }

    void add(const Vector_c& p, int corner, bool curve) {
        if (!points.empty() && Distance(points.back().p, p) < same)
            points.back().curve = curve;
        else
            points.push_back({p, corner, curve});
    }

    // Chords around a centre from one point to another, the shorter way or the way over `over`.
    void arc(int corner, const Vector_c& centre, const Vector_c& from, const Vector_c& to, const Vector_c& axis, double turn,
             bool withEnd) {
        const Vector_c x = from - centre, y = Cross(axis, x);
        const int n = chords(turn, Length(x), tolerance, circle);
        for (int k = 0; k < n; ++k) add(k ? centre + x * std::cos(turn * k / n) + y * std::sin(turn * k / n) : from, corner, true);
        if (withEnd) add(to, corner, false);
    }

    void rounding(int i, const Vector_c& p, const Vector_c& a, const Vector_c& b, double leg) {  // tangent to the directions a and b
        const double half = std::acos(std::clamp(Dot(a, b), -1.0, 1.0)) / 2;
        const Vector_c centre = p + Normalised(a + b) * (leg / std::cos(half));
        arc(i, centre, p + a * leg, p + b * leg, Normalised(Cross(b, a)), pi - 2 * half, true);
    }

    void corner(int i) {
        const Corner_s& c = corners[size_t(i)];
        const Side_s &a = in[size_t(i)], &b = out[size_t(i)];
        if (!(a.leg > 0)) return add(c.p, i, false);
        const double x = a.leg * factors[size_t(i)], y = b.leg * factors[size_t(i)];
        const Vector_c first = c.p + a.direction * x, last = c.p + b.direction * y;
        switch (c.chamfer) {
            case CornerRounding: return rounding(i, c.p, a.direction, b.direction, x);
            case CornerHollow: return arc(i, c.p, first, last, Normalised(Cross(a.direction, b.direction)), 2 * halfAngle(i), true);
            case CornerLineAndArc: {
                const int next = (i + 1) % count;
                const double half = Distance(first, last) / 2, rest = b.length - y, taken = in[size_t(next)].leg * factors[size_t(next)];
                const Vector_c line = Normalised(first - last);
                add(first, i, false);
                return rounding(i, last, line, b.direction, std::max(std::min({half, rest / 2, rest - taken}), 0.0));
            }
            case CornerSquare: {
                const auto [alongA, alongB] = notch(a, b, x, y);
                add(first, i, false);
                if (std::min(alongA, alongB) > 0) add(c.p + a.direction * alongA + b.direction * alongB, i, false);  // else outside
                break;
            }
            case CornerSquareParallel:
                add(first, i, false);
                add(c.p + a.direction * x + b.direction * y, i, false);
                break;
            default: add(first, i, false);
        }
        add(last, i, false);
    }

    void edge(int i, int next) {  // an edge is an arc when one of its ends is an arc point
        const int through = isOnArc(i) ? i : isOnArc(next) ? next : -1;
        if (through < 0) return;
        const Vector_c a = at(through - 1), b = at(through), c = at(through + 1);
        const Vector_c u = b - a, v = c - a, normal = Cross(u, v);
        const Vector_c centre = a + (Cross(normal, u) * Dot(v, v) + Cross(v, normal) * Dot(u, u)) / (2 * Dot(normal, normal));
        const Vector_c axis = Normalised(normal), from = at(i), to = at(next);
        const Vector_c r = from - centre, s = to - centre;
        double turn = std::atan2(Dot(axis, Cross(r, s)), Dot(r, s));
        if (turn < 0) turn += 2 * pi;
        arc(i, centre, from, to, axis, turn, false);
    }

    std::span<const Corner_s> corners;
    int count;
    bool closed;
    double tolerance;
    int circle;
    std::vector<Side_s> in, out;
    std::vector<double> factors;
    std::vector<ChamferedPoint_s> points;
};

}  // namespace

std::vector<ChamferedPoint_s> ApplyChamfers(std::span<const Corner_s> corners, bool closed, double tolerance, int circle) {
    if (std::ranges::all_of(corners, [](const Corner_s& c) { return c.chamfer == CornerSharp; })) {  // nearly always
        std::vector<ChamferedPoint_s> points;
        points.reserve(corners.size());
        for (size_t i = 0; i < corners.size(); ++i) points.push_back({corners[i].p, int(i), false});
        return points;
    }
    return Chamferer_c(corners, closed, tolerance, circle).Run();
}

}  // namespace geometry

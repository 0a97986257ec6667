#include "voluma/sweep.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"
#include "voluma/chords.h"

namespace solids {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

namespace {

constexpr double pi = std::numbers::pi;

struct RingPoint_s {  // a corner of the section; the edge that begins here leads to the next one of its loop
    double y, z;
    int edge;     // number of the outline edge, for names
    int surface;  // curved edges of one curve share a number from 1; 0: flat
};
using Ring_t = std::vector<std::vector<RingPoint_s>>;

double cross(double ay, double az, double by, double bz) { return ay * bz - az * by; }

double area(const std::vector<RingPoint_s>& loop) {
    double twice = 0;
    for (size_t i = 0; i < loop.size(); ++i) {
        const RingPoint_s &a = loop[i], &b = loop[i + 1 < loop.size() ? i + 1 : 0];
        twice += cross(a.y, a.z, b.y, b.z);
    }
    return twice / 2;
}

bool crossesItself(const std::vector<RingPoint_s>& loop) {
    const size_t n = loop.size();
    const auto side = [](const RingPoint_s& a, const RingPoint_s& b, const RingPoint_s& p) {
        const double d = cross(b.y - a.y, b.z - a.z, p.y - a.y, p.z - a.z);
        return std::fabs(d) < 1e-6 * std::max(1.0, std::hypot(b.y - a.y, b.z - a.z)) ? 0 : d > 0 ? 1 : -1;
    };
    for (size_t i = 0; i + 2 < n; ++i) {
        const RingPoint_s &a = loop[i], &b = loop[i + 1];
        const double low = std::min(a.z, b.z), high = std::max(a.z, b.z);
        for (size_t j = i + 2; j < n; ++j) {
            if (!i && j + 1 == n) continue;
            const RingPoint_s &c = loop[j], &d = loop[j + 1 < n ? j + 1 : 0];
            if (std::max(c.z, d.z) < low || std::min(c.z, d.z) > high) continue;
            if (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) return true;
        }
    }
    return false;
}

// The outline with its chamfers as points, without doubled ones and straight ones (unless the other end of the part needs them).
Ring_t ringOf(const Outline_s& outline, const Accuracy_s& accuracy, bool keepStraight) {
    Ring_t ring;
    int surfaces = 0;
    for (size_t l = 0; l < outline.loops.size(); ++l) {
        const auto& given = outline.loops[l];
        std::vector<geometry::Corner_s> corners;
        corners.reserve(given.size());
        for (const OutlinePoint_s& p : given) corners.push_back({{0, p.y, p.z}, p.chamfer, p.chamferX, p.chamferY});
        std::vector<RingPoint_s> loop;
        for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, true, accuracy.chord, accuracy.circle)) {
            const bool curve = p.curve || (!given[size_t(p.corner)].chamfer && given[size_t(p.corner)].curve);
            loop.push_back({p.p.y, p.p.z, int(l) * 1000 + p.corner + 1, curve});
        }
        for (size_t i = 0; i < loop.size() && loop.size() > 2;) {
            const RingPoint_s &before = loop[(i + loop.size() - 1) % loop.size()], &p = loop[i], &after = loop[(i + 1) % loop.size()];
            const double iy = p.y - before.y, iz = p.z - before.z, oy = after.y - p.y, oz = after.z - p.z;
            const double in = std::hypot(iy, iz), out = std::hypot(oy, oz);
            const bool doubled = out < tolerance;
            const bool straight = !keepStraight && !doubled && std::fabs(cross(iy, iz, oy, oz)) < tolerance / 10 * std::max(in, out);
            if (doubled || straight) {
                loop.erase(loop.begin() + long(i));
                i = i ? i - 1 : 0;
            } else {
                ++i;
            }
        }
        if (loop.size() < 3) {
            if (!l) return {};
            continue;
        }
        if ((area(loop) > 0) != (l == 0)) {  // turned round, each edge keeps its number
            std::ranges::reverse(loop);
            const RingPoint_s first = loop[0];
            for (size_t i = 0; i + 1 < loop.size(); ++i) {
                loop[i].edge = loop[i + 1].edge;
                loop[i].surface = loop[i + 1].surface;
            }
            loop.back().edge = first.edge;
            loop.back().surface = first.surface;
        }
        // Neighbouring chords are one surface. Begin behind a flat edge, so that a curve over the seam is counted once.
        size_t start = 0;
        while (start < loop.size() && loop[start].surface) ++start;
        bool open = false;
        for (size_t k = 0; k < loop.size(); ++k) {
            int& surface = loop[(start + k) % loop.size()].surface;
            if (surface && !open) ++surfaces;
            open = surface != 0;
            if (open) surface = surfaces;
        }
        ring.push_back(std::move(loop));
    }
    return ring;
}

// Sections that change must have as many facets at the small end as at the large one.
Accuracy_s sameFacets(const Body_s& body, const Accuracy_s& accuracy) {
    double radius = 0;
    const auto look = [&](const Outline_s& outline) {
        for (const auto& loop : outline.loops)
            for (const OutlinePoint_s& p : loop) radius = std::max(radius, p.chamfer ? p.chamferX : 0);
    };
    look(body.start);
    look(body.end);
    for (const auto& [place, outline] : body.between) look(outline);
    const double step = accuracy.chord < radius ? 2 * std::acos(1 - accuracy.chord / radius) : pi;
    return {1e9, std::clamp(int(std::ceil(2 * pi / step)), accuracy.circle, 400)};
}

struct Station_s {  // a point of the path with the plane in which the section is cut there
    Vector_c p, plane;
    int curve = 0;  // the piece that begins here belongs to this curve of the path; 0: straight
};

std::vector<Station_s> curvedBeam(const Body_s& body, const Vector_c& a, const Vector_c& b, const Vector_c& side,
                                  const Accuracy_s& accuracy) {
    const double chord = Distance(a, b), radius = std::max(std::fabs(body.radius), chord / 2);
    const Vector_c x = (b - a) / chord, out = body.radius > 0 ? side : -side;  // the arc lies on the side of `out`
    const double half = std::asin(std::min(1.0, chord / 2 / radius));
    const Vector_c middle = (a + b) / 2;
    const double step = accuracy.chord < radius ? 4 * std::asin(std::sqrt(accuracy.chord / radius / 2)) : pi;
    const int count =
        std::clamp(body.segments > 0 ? body.segments : int(std::ceil(2 * half / std::min(step, 2 * pi / accuracy.circle))), 1, 1000);
    std::vector<Station_s> path;
    for (int i = 0; i <= count; ++i) {
        const double angle = -half + 2 * half * i / count;
        const Vector_c tangent = x * std::cos(angle) - out * std::sin(angle);
        // measured from the chord: the centre may be very far away
        const double rise = 2 * radius * std::sin((half + angle) / 2) * std::sin((half - angle) / 2);
        path.push_back({i == 0 ? a : i == count ? b : middle + out * rise + x * (radius * std::sin(angle)), tangent, 1});
    }
    return path;
}

// The way of an arc at its end, from there over a point to the next one
Vector_c wayOfArc(const Vector_c& end, const Vector_c& over, const Vector_c& next) {
    const auto inverted = [&](const Vector_c& p) { return (p - end) / Dot(p - end, p - end); };
    return Normalised(inverted(over) - inverted(next));
}

std::vector<Station_s> polyline(const std::vector<geometry::Corner_s>& corners, const Accuracy_s& accuracy) {
    std::vector<Station_s> path;
    int curves = 0;
    bool open = false;
    for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, false, accuracy.chord, accuracy.circle)) {
        if (!path.empty() && Distance(path.back().p, p.p) < tolerance) continue;
        if (p.curve && !open) ++curves;
        open = p.curve;
        path.push_back({p.p, {}, open ? curves : 0});
    }
    for (size_t i = 0; i < path.size(); ++i) {
        const Vector_c in = i ? Normalised(path[i].p - path[i - 1].p) : Vector_c(),
                       out = i + 1 < path.size() ? Normalised(path[i + 1].p - path[i].p) : Vector_c();
        path[i].plane = Normalised(in + out);
    }
    const size_t last = corners.size() - 1;
    const auto isArc = [&](size_t end, size_t over, size_t next) {
        return last > 1 && corners[over].chamfer == geometry::CornerArcPoint && Distance(corners[end].p, corners[next].p) > tolerance;
    };
    if (isArc(0, 1, 2)) path.front().plane = wayOfArc(corners[0].p, corners[1].p, corners[2].p);
    if (isArc(last, last - 1, last - 2)) path.back().plane = -wayOfArc(corners[last].p, corners[last - 1].p, corners[last - 2].p);
    if (path.size() > 3 && Distance(path.front().p, path.back().p) < tolerance) {  // a ring: its last corner is as the others
        const Vector_c out = Normalised(path[1].p - path[0].p), in = Normalised(path.back().p - path[path.size() - 2].p);
        if (Dot(in, out) > -0.9) path.front().plane = path.back().plane = Normalised(in + out);
    }
    // Where a rounding takes up the whole of an outer leg, the end is still square to that leg, not to the first chord.
    if (corners[1].chamfer == geometry::CornerRounding) path.front().plane = Normalised(corners[1].p - corners[0].p);
    if (corners[last - 1].chamfer == geometry::CornerRounding) path.back().plane = Normalised(corners[last].p - corners[last - 1].p);
    return path;
}

double lengthOf(const std::vector<Station_s>& path) {
    double length = 0;
    for (size_t s = 1; s < path.size(); ++s) length += Distance(path[s].p, path[s - 1].p);
    return length;
}

// How far the section must reach at an end so that a fitting's plane cuts all of it. Negative: not beyond the end.
double reachOf(const Ring_t& ring, const Frame_s& frame, const Vector_c& end, const Vector_c& way, const Vector_c& normal,
               double distance) {
    const double slope = Dot(normal, way);
    double reach = -1e30;
    for (const auto& loop : ring)
        for (const RingPoint_s& p : loop) {
            const Vector_c at = end + frame.y * p.y + frame.z * p.z;
            reach = std::max(reach, (distance - Dot(normal, at)) / slope);
        }
    return reach;
}

// Faces that go on in one plane from piece to piece, like the top of a beam bent in plan, are flat. False when there are none.
bool flattenSurfaces(Mesh_s& mesh, size_t perPiece) {
    bool any = false;
    std::vector<char> bent(size_t(LastSurface(mesh)) + 1, 0);
    std::vector<Vector_c> normals(bent.size());
    std::vector<int> facets(bent.size(), 0);
    for (size_t p = 2; p < mesh.polygons.size(); ++p) {
        const Polygon_s& polygon = mesh.polygons[p];
        const size_t surface = size_t(polygon.surface);
        if (facets[surface]++ && Distance(normals[surface], polygon.normal) > 1e-7) bent[surface] = 1;
        normals[surface] = polygon.normal;
        any |= p >= 2 + perPiece && Distance(mesh.polygons[p - perPiece].normal, polygon.normal) < 1e-7;
    }
    for (Polygon_s& polygon : mesh.polygons)
        if (facets[size_t(polygon.surface)] > 1 && !bent[size_t(polygon.surface)]) polygon.surface = 0;
    return any;
}

}  // namespace

Frame_s FrameAlong(const Vector_c& x, const Vector_c& up) {
    Vector_c z = up - x * Dot(up, x);
    if (Length(z) < 1e-6) {  // a part along `up`, such as a column
        const Vector_c other = std::fabs(x.y) < 0.9 ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        z = other - x * Dot(other, x);
    }
    z = Normalised(z);
    return {x, Cross(z, x), z};
}

Frame_s CarriedTo(const Vector_c& x, const Frame_s& f) {
    const Vector_c k = Cross(f.x, x);
    const double c = Dot(f.x, x);
    if (c < -0.9999) return f;
    const auto turned = [&](const Vector_c& v) { return v * c + Cross(k, v) + k * (Dot(k, v) / (1 + c)); };
    return {x, turned(f.y), turned(f.z)};
}

namespace {

Chords_s& chordsInUse() {
    static Chords_s chords;
    return chords;
}

bool isFine(const Accuracy_s& accuracy) { return accuracy.chord < 1; }

// Of a round hollow section as its catalog describes it: squares whose corners are rounded until nothing else is left.
Accuracy_s accuracyOfSection(const Outline_s& outline, const Accuracy_s& accuracy) {
    const auto isCircle = [](const std::vector<OutlinePoint_s>& loop) {
        const auto [low, high] = std::ranges::minmax(loop, {}, &OutlinePoint_s::y);
        return loop.size() == 4 && std::ranges::all_of(loop, [&](const OutlinePoint_s& p) {
                   return p.chamfer == geometry::CornerRounding && 2 * p.chamferX > high.y - low.y - tolerance;
               });
    };
    if (isFine(accuracy) || outline.loops.size() != 2 || !std::ranges::all_of(outline.loops, isCircle)) return accuracy;
    const Chords_s& chords = GetChords();
    const bool isSmall = 2 * outline.loops[0][0].chamferX <= chords.smallTubeSize;
    return {isSmall ? chords.smallTube : chords.tube, accuracy.circle};
}

}  // namespace

const Chords_s& GetChords() { return chordsInUse(); }
void SetChords(const Chords_s& chords) {
    const auto inRange = [](double chord) { return std::clamp(chord, 0.05, 100.0); };
    chordsInUse() = {inRange(chords.tube),
                     inRange(chords.smallTube),
                     chords.smallTubeSize,
                     inRange(chords.polybeam),
                     std::clamp(chords.polybeamAngle, 1.0, 90.0),
                     inRange(chords.curvedBeam)};
}

Accuracy_s AccuracyOf(int accuracy) { return accuracy == -1 || accuracy == -3 ? Accuracy_s{0.1, 32} : Accuracy_s{1, 8}; }

Mesh_s Prism(const std::vector<Vector_c>& corners, const std::vector<char>& curved, const Vector_c& way, const std::string& name) {
    Mesh_s mesh;
    const int n = int(corners.size());
    for (const Vector_c& p : corners) mesh.points.push_back(p);
    for (const Vector_c& p : corners) mesh.points.push_back(p + way);
    const auto add = [&](std::vector<int> loop, int surface) {
        Polygon_s polygon;
        polygon.loops.push_back(std::move(loop));
        polygon.surface = surface;
        polygon.name = name;
        SetPlane(mesh, polygon);
        mesh.polygons.push_back(std::move(polygon));
    };
    std::vector<int> bottom, top;
    for (int i = 0; i < n; ++i) {
        bottom.push_back(n - 1 - i);
        top.push_back(n + i);
    }
    add(bottom, 0);
    add(top, 0);
    int surface = 0;
    const bool round = std::ranges::all_of(curved, [](char c) { return c != 0; });
    for (int i = 0; i < n; ++i) {
        if (curved[size_t(i)] && (!i || !curved[size_t(i) - 1])) ++surface;
        const int next = (i + 1) % n;
        add({i, next, n + next, n + i}, curved[size_t(i)] ? (round ? 1 : surface) : 0);
    }
    return mesh;
}

std::vector<geometry::Corner_s> PathCorners(const Body_s& body, const Vector_c& origin) {
    std::vector<geometry::Corner_s> corners;
    for (const PathPoint_s& p : body.path)
        if (corners.empty() || Distance(corners.back().p, p.p - origin) > tolerance) {
            const int chamfer = p.chamfer == geometry::CornerHollow ? int(geometry::CornerRounding) : p.chamfer;
            corners.push_back({p.p - origin, chamfer, p.chamferX, p.chamferY});
        }
    return corners;
}

bool FitsLastEnd(const Body_s& body, const Cut_s& cut) {
    const std::vector<geometry::Corner_s> corners = PathCorners(body, cut.p[0]);
    if (corners.size() < 2) return false;
    const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
    const auto rank = [&](const Vector_c& inner, const Vector_c& end) {  // the smaller the better
        const Vector_c way = Normalised(end - inner);
        return std::pair(Dot(normal, way) < 1e-6, Length(inner + way * std::max(0.0, -Dot(inner, way))));
    };
    return rank(corners[corners.size() - 2].p, corners.back().p) < rank(corners[1].p, corners[0].p);
}

namespace {

// The section is laid along the path, and its corners are joined from station to station.
class Sweep_c {
public:
    Sweep_c(const Body_s& body, const Vector_c& origin, std::string& error, std::string& note)
        : body(body), origin(origin), error(error), note(note) {}

    Mesh_s Make() {
        if (!Begin() || !ReadSections()) return {};
        LayPath();
        for (const Cut_s& cut : body.cuts)
            if (cut.kind == Cut_s::Fitting) ReachFor(cut);
        if (!PlaceSections()) return {};
        AddFaces();
        if (isChanging || (path.size() > 2 && !isTwisted && !isLevel && flattenSurfaces(mesh, perSection))) Simplify(mesh);
        return std::move(mesh);
    }

private:
    using Loop_t = std::vector<RingPoint_s>;

    bool Fail(const char* why) {
        error = why;
        return false;
    }

    bool Begin() {
        corners = PathCorners(body, origin);
        if (corners.size() < 2) return Fail("the path has no length");
        direction = Normalised(corners[1].p - corners[0].p);
        if (!(Length(direction) > 0.5)) return Fail("the path is broken");
        frame = FrameAlong(direction, body.up);
        isLevel = body.curveUp && corners.size() > 2;
        return true;
    }

    bool ReadSections() {
        const Accuracy_s common = isChanging ? sameFacets(body, accuracy) : accuracyOfSection(body.start, accuracy);
        sections.emplace_back(0, ringOf(body.start, common, isChanging));
        if (isChanging) {
            for (const auto& [place, outline] : body.between) sections.emplace_back(place, ringOf(outline, common, true));
            sections.emplace_back(1, ringOf(body.end, common, true));
        }
        const auto size = [](const Loop_t& loop) { return loop.size(); };
        for (const auto& [place, ring] : sections) {
            if (ring.empty()) return Fail("the section has no area");
            if (!std::ranges::equal(ring, sections[0].second, {}, size, size))
                return Fail("the sections of the part have different corners");
            if (std::ranges::any_of(ring, crossesItself)) return Fail("the section crosses itself");
        }
        return true;
    }

    void LayPath() {
        const bool isStraight = corners.size() == 2;
        const Chords_s& chords = GetChords();
        const Accuracy_s ofCurve = isFine(accuracy) ? accuracy : Accuracy_s{chords.curvedBeam, accuracy.circle};
        Accuracy_s ofBends = isFine(accuracy) ? accuracy : Accuracy_s{chords.polybeam, int(std::ceil(360 / chords.polybeamAngle))};
        double length = 0;
        for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1].p, corners[i].p);
        ofBends.chord = std::max(ofBends.chord, length / 1e6);  // what reaches over kilometres needs no finer pieces
        const Vector_c start = corners[0].p;
        Vector_c& end = corners[1].p;
        if (isStraight && body.shortening > 0 && body.shortening < Distance(start, end) - tolerance) end -= direction * body.shortening;
        if (isStraight && body.radius != 0) {
            path = curvedBeam(body, start, end, body.curveUp ? frame.z : frame.y, ofCurve);
        } else if (isStraight && std::fabs(body.cambering) > tolerance) {
            Body_s arc;
            const double half = Distance(start, end) / 2, rise = std::fabs(body.cambering);
            arc.radius = std::copysign((half * half + rise * rise) / (2 * rise), body.cambering);
            arc.segments = body.segments;
            path = curvedBeam(arc, start, end, body.curveUp ? frame.z : frame.y, ofCurve);
        } else {
            path = polyline(corners, ofBends);
            if (isLevel) DivideSlopes();
        }
        if (sections.size() > 2 && path.size() == 2) {
            std::vector<double> places;
            for (const auto& [place, section] : sections) places.push_back(place);
            Divide(places, 0);
        }

        constexpr double mostTurn = 20 * 360;  // more would only wind its faces through each other
        const bool hasWarp = std::fabs(body.warp1) > 1e-6 || std::fabs(body.warp2) > 1e-6;
        const bool isWound = !(std::fabs(body.warp2 - body.warp1) <= mostTurn);
        isWarped = hasWarp && !isWound && isStraight && path.size() == 2;
        isTwisted = isWarped && std::fabs(body.warp2 - body.warp1) > 1e-6;
        if (isTwisted) {  // in pieces that turn by some degrees each
            const double turn = std::fabs(body.warp2 - body.warp1);
            const int pieces = std::clamp(int(std::ceil(turn / std::max(body.warpStep, 0.1))), 2, 200);
            std::vector<double> places;
            for (int i = 0; i <= pieces; ++i) places.push_back(double(i) / pieces);
            Divide(places, 1);
        }
        if (isWound)
            note = "a part is not warped by more than 20 turns";
        else if ((hasWarp && !isWarped) || (!isStraight && (body.radius != 0 || body.cambering != 0)))
            note = "a bent part is not warped, curved or cambered as well";
        base = path[0].p;
        whole = isStraight ? Distance(base, path.back().p) : lengthOf(path);
    }
    void Divide(const std::vector<double>& places, int curve) {  // the one piece of a straight path
        const Vector_c first = path[0].p, way = path[1].p - first;
        path.clear();
        for (const double place : places) path.push_back({first + way * place, direction, curve});
    }

    // Where a piece rises and turns, its faces are no planes: it goes up in steps so small that flat ones will do.
    void DivideSlopes() {
        constexpr double unseen = 5;
        double aside = 0;
        for (const Loop_t& loop : sections[0].second)
            for (const RingPoint_s& p : loop) aside = std::max(aside, std::hypot(p.y, p.z));
        std::vector<Station_s> divided{path[0]};
        for (size_t s = 1; s < path.size(); ++s) {
            const Station_s &from = path[s - 1], &to = path[s];
            const double length = Distance(from.p, to.p), rise = std::fabs(Dot(to.p - from.p, Normalised(body.up)));
            const double uneven = rise * aside * Length(Cross(from.plane, to.plane)) / length;
            const int pieces = std::clamp(int(std::ceil(uneven / unseen)), 1, 32);
            constexpr int behindArcs = 1 << 16;
            const int curve = pieces > 1 && !from.curve ? behindArcs + int(s) : from.curve;
            divided.back().curve = curve;
            for (int i = 1; i < pieces; ++i) {
                const double share = double(i) / pieces;
                divided.push_back({from.p + (to.p - from.p) * share, Normalised(from.plane * (1 - share) + to.plane * share), curve});
            }
            divided.push_back(to);
        }
        path = std::move(divided);
    }

    // The part is made long enough for the fitting to cut all of its section.
    void ReachFor(const Cut_s& fitting) {
        const Vector_c normal = Normalised(Cross(fitting.p[1] - fitting.p[0], fitting.p[2] - fitting.p[0]));
        const bool isAtEnd = FitsLastEnd(body, fitting);
        const Vector_c out = isAtEnd ? Normalised(path.back().p - path[path.size() - 2].p) : -Normalised(path[1].p - path[0].p);
        if (Dot(normal, out) < 1e-6) return;
        Vector_c& end = isAtEnd ? path.back().p : path[0].p;
        Frame_s there = frame;
        for (size_t s = 1; s < (isAtEnd ? path.size() : 2); ++s) there = FrameOfPiece(s, there);
        double reach = -1e30;
        for (const Ring_t* section : {&sections.front().second, &sections.back().second})
            reach = std::max(reach, reachOf(*section, there, end, out, normal, Dot(normal, fitting.p[0] - origin)));
        if (reach > 10 * std::max(whole, 1.0)) {
            note = "fitting " + std::to_string(fitting.source) + " misses the part";
        } else if (reach > 0) {
            end += out * (reach + 1);
            added += isAtEnd ? 0 : reach + 1;
        }
    }

    Frame_s FrameOfPiece(size_t end, const Frame_s& before) const {  // that ends at this station
        const Vector_c x = Normalised(path[end].p - path[end - 1].p);
        return isLevel ? FrameAlong(x, body.up) : CarriedTo(x, before);
    }

    // The corners of the section at each station, on the lines of the piece before it
    bool PlaceSections() {
        frame = FrameOfPiece(1, frame);
        double done = -added;
        for (size_t s = 0; s < path.size(); ++s) {
            if (s) done += Distance(path[s].p, path[s - 1].p);
            // A section that changes or turns goes on doing so beyond its ends
            const double way = corners.size() == 2 ? Dot(path[s].p - base, direction) : done;
            if (!(isLevel ? PlaceLevelSection(path[s], way / whole) : PlaceSection(path[s], way / whole)))
                return Fail("the path turns back");
            if (s + 1 < path.size()) frame = FrameOfPiece(s + 1, frame);
        }
        perSection = mesh.points.size() / path.size();
        for (size_t s = 1; s < path.size(); ++s)
            for (size_t i = 0; i < perSection; ++i) {
                const Vector_c &before = mesh.points[(s - 1) * perSection + i], &point = mesh.points[s * perSection + i];
                if (Dot(point - before, path[s].p - path[s - 1].p) <= 0)
                    return Fail("the section is too deep for the bends of the path: give it another rotation, or longer legs");
            }
        return true;
    }
    // On a slope the section is level in the plane of its station, too: half way between its piece and the one that this plane mirrors.
    bool PlaceLevelSection(const Station_s& station, double share) {
        const size_t first = mesh.points.size();
        const Frame_s own = frame;
        frame = FrameAlong(station.plane * (2 * Dot(station.plane, own.x)) - own.x, body.up);
        const bool isPlaced = PlaceSection(station, share);
        frame = own;
        if (!isPlaced || !PlaceSection(station, share)) return false;
        const size_t count = (mesh.points.size() - first) / 2;
        for (size_t i = first; i < first + count; ++i) mesh.points[i] = (mesh.points[i] + mesh.points[i + count]) / 2;
        mesh.points.resize(first + count);
        return true;
    }
    bool PlaceSection(const Station_s& station, double share) {
        const double across = Dot(station.plane, frame.x);
        if (across < 0.05) return false;
        size_t piece = 0;  // of the sections, and how far into it
        while (piece + 2 < sections.size() && sections[piece + 1].first <= share) ++piece;
        const auto& [from, before] = sections[piece];
        const auto& [to, after] = sections[std::min(piece + 1, sections.size() - 1)];
        const double part = isChanging ? (share - from) / (to - from) : 0;
        const double angle = isWarped ? (body.warp1 + (body.warp2 - body.warp1) * share) * pi / 180 : 0;
        const double c = std::cos(angle), n = std::sin(angle);
        for (size_t l = 0; l < before.size(); ++l)
            for (size_t i = 0; i < before[l].size(); ++i) {
                const RingPoint_s &a = before[l][i], &b = after[l][i];
                const double y = a.y + (b.y - a.y) * part, z = a.z + (b.z - a.z) * part;
                const Vector_c off = frame.y * (y * c - z * n) + frame.z * (y * n + z * c);
                mesh.points.push_back(station.p + off - frame.x * (Dot(station.plane, off) / across));
            }
        return true;
    }

    void AddFaces() {
        const Ring_t& ring = sections[0].second;
        mesh.polygons.reserve(2 + perSection * (path.size() - 1));
        if (!MeetsItself()) {
            AddCap(0, true, "a");
            AddCap(path.size() - 1, false, "b");
        }
        for (size_t s = 0; s + 1 < path.size(); ++s) {
            size_t first = s * perSection;
            for (const Loop_t& loop : ring) {
                for (size_t i = 0; i < loop.size(); ++i) AddSide(s, loop, i, int(first));
                first += loop.size();
            }
        }
    }
    // A ring has no ends: its last section becomes the first one.
    bool MeetsItself() {
        const size_t last = (path.size() - 1) * perSection;
        if (path.size() < 4 || isChanging) return false;
        for (size_t i = 0; i < perSection; ++i)
            if (Distance(mesh.points[i], mesh.points[last + i]) > tolerance) return false;
        mesh.points.resize(last);
        return true;
    }
    void AddCap(size_t station, bool isReversed, const char* name) {
        size_t first = station * perSection;
        Polygon_s polygon;
        polygon.name = name;
        for (const Loop_t& loop : sections[0].second) {
            auto& made = polygon.loops.emplace_back(loop.size());
            for (size_t i = 0; i < loop.size(); ++i) made[isReversed ? loop.size() - 1 - i : i] = int(first + i);
            first += loop.size();
        }
        SetPlane(mesh, polygon);
        mesh.polygons.push_back(std::move(polygon));
    }
    // Between two stations, from a corner of the loop to the next. The loop begins with the point `first`.
    void AddSide(size_t s, const Loop_t& loop, size_t corner, int first) {
        const size_t next = (corner + 1) % loop.size();
        const auto ahead = [this](int point) { return (point + int(perSection)) % int(mesh.points.size()); };
        const int a = first + int(corner), b = first + int(next), c = ahead(b), d = ahead(a);
        const RingPoint_s &from = loop[corner], &to = loop[next];
        const int curve = path[s].curve;
        Polygon_s polygon;
        polygon.loops = {{a, b, c, d}};
        polygon.name = "s" + std::to_string(from.edge);
        if (!curve && path.size() > 2) polygon.name += "_" + std::to_string(s + 1);
        SetPlane(mesh, polygon);
        const bool isFlat = std::fabs(Dot(polygon.normal, mesh.points[size_t(a)]) - polygon.distance) <= tolerance / 10;
        if (from.surface || curve || (isLevel && !isFlat)) {
            const std::pair key(from.surface ? from.surface : -from.edge, curve ? curve : -int(s) - 1);
            polygon.surface = surfaces.try_emplace(key, int(surfaces.size()) + 1).first->second;
        }
        if ((isChanging || isTwisted || isLevel) && !isFlat) {  // two triangles, with diagonals that take turns so that no volume is lost
            // Both faces of a thin wall must bulge the same way, or they go through each other.
            const bool isRising = (s % 2 == 1 && !isLevel) == (0.6 * (to.y - from.y) + 0.8 * (to.z - from.z) > 0);
            Polygon_s half = polygon;
            half.loops = {isRising ? std::vector<int>{a, c, d} : std::vector<int>{b, c, d}};
            polygon.loops = {isRising ? std::vector<int>{a, b, c} : std::vector<int>{a, b, d}};
            SetPlane(mesh, half);
            SetPlane(mesh, polygon);
            mesh.polygons.push_back(std::move(half));
        }
        mesh.polygons.push_back(std::move(polygon));
    }

    const Body_s& body;
    const Vector_c origin;
    std::string &error, &note;
    const Accuracy_s accuracy = AccuracyOf(body.accuracy);
    const bool isChanging = !body.end.loops.empty();  // the section, from the start to the end

    std::vector<geometry::Corner_s> corners;
    Vector_c direction;                               // of the first piece
    Frame_s frame;                                    // of the piece that is being worked on
    std::vector<std::pair<double, Ring_t>> sections;  // by their places, 0 at the start and 1 at the end; all have the same corners
    std::vector<Station_s> path;
    bool isWarped = false, isTwisted = false;  // turned about its axis; by more at one end than at the other
    bool isLevel = false;                      // across, wherever the path rises round corners
    Vector_c base;                             // the start before the fittings, and how long the way to the end was
    double whole = 0, added = 0;               // what the fittings have put before it

    Mesh_s mesh;
    size_t perSection = 0;                        // points of each station
    std::map<std::pair<int, int>, int> surfaces;  // (curve of the section or flat edge, curve of the path or straight piece)
};

}  // namespace

Mesh_s Sweep(const Body_s& body, const Vector_c& origin, std::string& error, std::string& note) {
    return Sweep_c(body, origin, error, note).Make();
}

}  // namespace solids

// Sections of meshes. Points within the tolerance lie in the plane; they count as above or below, as the side of the section wants it. So
// every loop closes, however the plane touches the body.

#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_map>
#include <utility>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/plane_areas.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;

namespace {

// The lines in which polygons meet a plane, chained over the edges that they share.
class Trace_c {
public:
    struct Crossing_s {  // of an edge of the body, by the face on which it leads down and the one on which it leads up
        Vector_c point;
        // Stays -1 when the polygon on which the section would go on is not among those added.
        int next = -1, polygon = -1;  // where the section goes on, and the polygon in between
        bool used = false, down = false, up = false;
        int another = -1;  // where bodies touch along an edge it has four faces and is crossed twice
    };
    std::vector<Crossing_s> crossings;

    Trace_c(const Mesh_s& mesh, const Vector_c& normal, double distance, int side, double within, const CutIndex_c* index = nullptr)
        : mesh(mesh), index(index), normal(normal), distance(distance), within(within), side(side) {}

    // Chains the crossings of one polygon: from each edge that leads down to one that leads up.
    // The neighbour runs along a shared edge the other way, so its chain goes on where this one
    // ends.
    void Add(int p) {
        const Polygon_s& polygon = mesh.polygons[size_t(p)];
        up.clear();
        down.clear();
        const Vector_c line = Cross(polygon.normal, normal);
        for (size_t l = 0; l < polygon.loops.size(); ++l) {
            const std::vector<int>& loop = polygon.loops[l];
            const auto next = [&loop](size_t i) { return loop[i + 1 < loop.size() ? i + 1 : 0]; };
            const geometry::Extrema_c* const stretches = index ? index->StretchesOf(p, l) : nullptr;
            double da = 0, db = heightOf(loop[0]);
            for (size_t i = 0; i < loop.size(); ++i) {
                // A stretch has the box of its points and of the one after them. If that box is
                // clear of the plane, all its edges lie on one side and can't cross. The index
                // jumps to the last edge of the stretch and the height is taken up at the start of
                // the next; past the end of the loop, next answers its first point.
                if (stretches && i % CutIndex_c::Stretch == 0 && isFarFrom(stretches[i / CutIndex_c::Stretch])) {
                    i += CutIndex_c::Stretch - 1;
                    db = heightOf(next(i));
                    continue;
                }
                const int a = loop[i], b = next(i);
                da = db;
                db = heightOf(b);
                // Edges that lie in the plane drop out here, too, since both ends count as being
                // on the same side.
                if (isAbove(da) == isAbove(db)) continue;
                const int number = cross(a, b, da, db);
                (isAbove(db) ? up : down).push_back({Dot(line, crossings[size_t(number)].point), number});
            }
        }
        // A closed loop comes up as often as it goes down, so without a way up there is no way
        // down either.
        if (up.empty()) return;
        // Along the line in which the polygon meets the plane, it leaves downwards and comes up in turn.
        if (up.size() > 1) {
            std::ranges::stable_sort(up, {}, &Place_s::along);
            std::ranges::stable_sort(down, {}, &Place_s::along);
        }
        // With ups at 0 and 5 and downs at 3 and 8 along the line, 3 goes on to 0 and 8 to 5. The
        // gap from 3 to 5 lies outside the polygon and gets no line.
        for (size_t i = 0; i < std::min(up.size(), down.size()); ++i) {
            crossings[size_t(down[i].crossing)].next = up[i].crossing;
            crossings[size_t(down[i].crossing)].polygon = p;
        }
    }

private:
    struct Place_s {
        double along;
        int crossing;
    };

    // Depends on the point alone, so all polygons at a vertex put it on the same side. If they
    // differed, an edge would be crossed for one of them only and the chain would break.
    double heightOf(int v) const {
        const double height = Dot(normal, mesh.points[size_t(v)]) - distance;
        return std::fabs(height) < within ? 0 : height;
    }
    // The reach is half the extent of the box along the normal. For z from 0 to 10, normal z and
    // distance 20, the middle is 15 away and the reach is 5, so the box is far.
    bool isFarFrom(const geometry::Extrema_c& box) const {
        const Vector_c middle = (box.min + box.max) / 2, half = (box.max - box.min) / 2;
        const double reach = std::fabs(normal.x) * half.x + std::fabs(normal.y) * half.y + std::fabs(normal.z) * half.z;
        return std::fabs(Dot(normal, middle) - distance) > reach + 2 * tolerance;
    }
    // For a cube whose top lies in the plane, with the normal pointing up, side 1 puts all points
    // below and gives no section. Side -1 puts the top above and gives its outline.
    bool isAbove(double height) const { return side > 0 ? height > 0 : height >= 0; }

    int cross(int a, int b, double da, double db) {
        const bool leadsUp = isAbove(db);
        const auto isTaken = [&](int c) { return leadsUp ? crossings[size_t(c)].up : crossings[size_t(c)].down; };
        // The number is the index that the new crossing is about to get, so exactly one has to be
        // pushed whenever the key is new.
        const auto [found, made] = numbers.try_emplace(EdgeKey(a, b), int(crossings.size()));
        int number = found->second;
        if (made) {
            const Vector_c &pa = mesh.points[size_t(a)], &pb = mesh.points[size_t(b)];
            // An end in the plane is taken as it is, not interpolated, so all edges that meet
            // there give the very same point, which Section then merges.
            crossings.push_back({da == 0 ? pa : db == 0 ? pb : PointBetween(pa, pb, da, db)});
        }
        // Each crossing takes one way up and one way down. When the wanted way is taken, the next
        // one in the list is tried, or made at the same point. Indexes are used throughout, since
        // pushing may move the vector.
        while (isTaken(number)) {
            if (crossings[size_t(number)].another < 0) {
                crossings[size_t(number)].another = int(crossings.size());
                crossings.push_back({crossings[size_t(number)].point});
            }
            number = crossings[size_t(number)].another;
        }
        (leadsUp ? crossings[size_t(number)].up : crossings[size_t(number)].down) = true;
        return number;
    }

    const Mesh_s& mesh;
    const CutIndex_c* index;
    Vector_c normal;
    double distance, within;
    int side;
    std::unordered_map<uint64_t, int> numbers;
    std::vector<Place_s> up, down;
};

}  // namespace

MeshSection_s Section(const Mesh_s& mesh, const Vector_c& normal, double distance, int side, double within, const geoBoxIndex_c* index) {
    Trace_c trace(mesh, normal, distance, side, within);
    // With an index only polygons that reach the plane are looked at. The band of two tolerances
    // on either side keeps those whose points merely count as lying in it.
    if (index)
        for (const uint32_t p : index->FindBetween({{{normal, distance - 2 * tolerance, distance + 2 * tolerance}}})) trace.Add(int(p));
    else
        for (int p = 0; p < int(mesh.polygons.size()); ++p) trace.Add(p);
    MeshSection_s section;
    std::vector<Trace_c::Crossing_s>& crossings = trace.crossings;
    for (size_t first = 0; first < crossings.size(); ++first) {
        MeshSection_s::Loop_s loop;
        for (int at = int(first); at >= 0 && !crossings[size_t(at)].used; at = crossings[size_t(at)].next) {
            crossings[size_t(at)].used = true;
            const Vector_c& p = crossings[size_t(at)].point;
            // Here the step from the point before has no length, so its polygon is replaced by the
            // one that leads on. Thus polygons[i] is always the one between point i and the next.
            if (!loop.points.empty() && geometry::Distance(loop.points.back(), p) < 1e-6) {
                loop.polygons.back() = crossings[size_t(at)].polygon;
                continue;
            }
            loop.points.push_back(p);
            loop.polygons.push_back(crossings[size_t(at)].polygon);
        }
        // The last step back to the start has no length either, so it goes together with its
        // polygon.
        if (loop.points.size() > 1 && geometry::Distance(loop.points.back(), loop.points.front()) < 1e-6) {
            loop.points.pop_back();
            loop.polygons.pop_back();
        }
        // What is left with one or two points encloses nothing, as where the plane only touches a
        // corner or an edge.
        if (loop.points.size() > 2) section.loops.push_back(std::move(loop));
    }
    return section;
}

namespace {

// A rectangle in a plane, and what a section that is known only there looks like inside.
class Window_c {
public:
    // Expects a normal of length 1. The first axis follows the longest side of the outline as seen
    // in the plane, which keeps the window tight around a slanting rectangle. With v as normal
    // times u, the corners run counter-clockwise about the normal.
    Window_c(const std::vector<Vector_c>& outline, const Vector_c& normal) : normal(normal) {
        double longest = 0;
        for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
            const Vector_c edge = outline[i] - outline[j], inPlane = edge - normal * Dot(edge, normal);
            if (const double length = geometry::Length(inPlane); length > longest) {
                longest = length;
                u = inPlane / length;
            }
        }
        v = Cross(normal, u);
        for (const Vector_c& p : outline) {
            lowU = std::min(lowU, Dot(u, p));
            highU = std::max(highU, Dot(u, p));
            lowV = std::min(lowV, Dot(v, p));
            highV = std::max(highV, Dot(v, p));
        }
        constexpr double margin = 0.7313;  // of a kind that nobody models with: nothing runs along the rim
        lowU -= margin;
        lowV -= margin;
        highU += margin;
        highV += margin;
    }

    std::vector<geoBoxIndex_c::Layer_s> Layers() const { return {{u, lowU, highU}, {v, lowV, highV}}; }
    // The ray that leads straight down from the first corner. Polygons that miss it can't change
    // the count of turns.
    std::vector<geoBoxIndex_c::Layer_s> BelowCorner() const { return {{u, lowU, lowU}, {v, -HUGE_VAL, lowV}}; }

    // How often the section goes round the first corner, from what lies below it.
    int TurnsAroundCorner(const std::vector<Trace_c::Crossing_s>& crossings) const {
        // Counts where the section passes that ray: to the right is a turn counter-clockwise, +1,
        // to the left -1. A step from 1 before the corner to 3 behind it, 2 below, counts +1.
        int turns = 0;
        for (const Trace_c::Crossing_s& from : crossings) {
            if (from.next < 0) continue;
            const Vector_c &p = from.point, &q = crossings[size_t(from.next)].point;
            const double a = Dot(u, p) - lowU, b = Dot(u, q) - lowU;
            // A point exactly on the ray counts as left of it, so a section with a vertex there is
            // counted once and not twice. It also keeps a - b from being 0.
            if ((a > 0) == (b > 0)) continue;
            if (Dot(v, p) + (Dot(v, q) - Dot(v, p)) * (a / (a - b)) < lowV) turns += b > 0 ? 1 : -1;
        }
        return turns;
    }

    // Lines that leave the window are led round its rim, with the inside on their left. False when one ends inside.
    bool Close(std::vector<Trace_c::Crossing_s>& crossings, int turns, double distance, Area_t& area) const {
        // First come the lines that enter from outside, each cut off at the rim and followed until
        // it leaves. Loops still unused after that must lie wholly inside. The join comes last, as
        // it needs all places on the rim.
        std::vector<Line_s> lines;
        const auto follow = [&](int at, std::vector<Vector_c>& points) {  // as long as it stays inside; answers the last one
            while (true) {
                Trace_c::Crossing_s& here = crossings[size_t(at)];
                here.used = true;
                points.push_back(here.point);
                if (here.next < 0 || crossings[size_t(here.next)].used || !contains(crossings[size_t(here.next)].point)) return at;
                at = here.next;
            }
        };
        for (const Trace_c::Crossing_s& from : crossings) {
            if (from.next < 0 || contains(from.point)) continue;
            const Vector_c &p = from.point, &q = crossings[size_t(from.next)].point;
            double first = 0, last = 1;
            clip(p, q, first, last);
            // Both ends are outside here, and the step passes the window by without touching its
            // inside.
            if (!contains(q) && first >= last) continue;
            Line_s& line = lines.emplace_back();
            line.points.push_back(p + (q - p) * first);
            line.from = placeOf(line.points[0]);
            if (contains(q)) {
                const Trace_c::Crossing_s& inner = crossings[size_t(follow(from.next, line.points))];
                // The chain either stops inside or runs into a piece that is already used. Neither
                // can be closed along the rim, so the caller has to take the whole section.
                if (inner.next < 0 || contains(crossings[size_t(inner.next)].point)) return false;
                const Vector_c& outer = crossings[size_t(inner.next)].point;
                // Clip only ever narrows the range that it is given, so the one from the way in
                // must not be carried over.
                first = 0;
                last = 1;
                clip(inner.point, outer, first, last);
                line.points.push_back(inner.point + (outer - inner.point) * last);
            } else {
                line.points.push_back(p + (q - p) * last);
            }
            line.to = placeOf(line.points.back());
        }
        for (size_t i = 0; i < crossings.size(); ++i) {
            if (crossings[i].used || !contains(crossings[i].point)) continue;
            const int last = follow(int(i), area.emplace_back());
            // A loop that did not come back to its own start is open.
            if (crossings[size_t(last)].next != int(i)) return false;
        }
        join(lines, turns, normal * distance, area);
        return true;
    }

private:
    struct Line_s {
        std::vector<Vector_c> points;
        double from = 0, to = 0;  // where it comes in and goes out: 0…4 along the rim, counter-clockwise from the first corner
        bool used = false;
    };

    bool contains(const Vector_c& p) const {
        const double a = Dot(u, p), b = Dot(v, p);
        return a > lowU && a < highU && b > lowV && b < highV;
    }

    void clip(const Vector_c& p, const Vector_c& q, double& first, double& last) const {  // shares of the way from p to q
        // Narrows the range by one axis at a time: going from -5 to 15 between limits 0 and 10
        // leaves 0.25 to 0.75. A step along the axis either changes nothing or empties the range,
        // and a range emptied once stays empty.
        const auto between = [&](double from, double to, double low, double high) {
            if (from == to) {
                if (from <= low || from >= high) {
                    first = 1;
                    last = 0;
                }
                return;
            }
            const double a = (low - from) / (to - from), b = (high - from) / (to - from);
            first = std::max(first, std::min(a, b));
            last = std::min(last, std::max(a, b));
        };
        between(Dot(u, p), Dot(u, q), lowU, highU);
        between(Dot(v, p), Dot(v, q), lowV, highV);
    }

    double placeOf(const Vector_c& p) const {
        const double a = (Dot(u, p) - lowU) / (highU - lowU), b = (Dot(v, p) - lowV) / (highV - lowV);
        // The nearest side is taken because clipped points lie on the rim only up to rounding. A
        // point halfway up the right side has a = 1 and b = 0.5 and gets 1.5. The top and left
        // sides run backwards, hence 1 - a and 1 - b.
        const double off[] = {std::fabs(b), std::fabs(1 - a), std::fabs(1 - b), std::fabs(a)}, along[] = {a, b, 1 - a, 1 - b};
        const auto side = std::ranges::min_element(off) - off;
        return double(side) + std::clamp(along[side], 0.0, 1.0);
    }

    // Whichever way in follows a way out: the inside is right but for whole turns around the window, and those can be counted.
    void join(std::vector<Line_s>& lines, int turns, const Vector_c& origin, Area_t& area) const {
        // The number of a corner is its place on the rim, which the walk below relies on. The
        // origin is the foot of the plane's normal, so adding u and v parts reaches each corner.
        const Vector_c corners[] = {origin + u * lowU + v * lowV, origin + u * highU + v * lowV, origin + u * highU + v * highV,
                                    origin + u * lowU + v * highV};
        std::ranges::sort(lines, {}, &Line_s::from);
        std::vector<size_t> leaving(lines.size()), next(lines.size());
        std::iota(leaving.begin(), leaving.end(), size_t(0));
        std::ranges::sort(leaving, {}, [&](size_t i) { return lines[i].to; });
        // With ways in at 0.5 and 2.5 and ways out at 1 and 3, the first way in lies before the
        // first way out, so the pairing moves on by one: 1 leads to 2.5, and 3 leads round to 0.5.
        const size_t ahead = !lines.empty() && lines[0].from < lines[leaving[0]].to;
        for (size_t i = 0; i < leaving.size(); ++i) next[leaving[i]] = (i + ahead) % lines.size();
        for (size_t first = 0; first < lines.size(); ++first) {
            if (lines[first].used) continue;
            std::vector<Vector_c>& loop = area.emplace_back();
            for (size_t at = first; !std::exchange(lines[at].used, true); at = next[at]) {
                loop.insert(loop.end(), lines[at].points.begin(), lines[at].points.end());
                // From 3.2 to 0.5 the walk passes the first corner: the end becomes 4.5, and
                // corner 4 is taken as corner 0. Each such pass makes up for one of the counted
                // turns.
                const double from = lines[at].to, to = lines[next[at]].from, end = to < from ? to + 4 : to;
                if (to < from) --turns;
                for (int corner = int(from) + 1; corner < end; ++corner) loop.push_back(corners[corner % 4]);
            }
        }
        // Turns that no line accounts for surround the whole window. If it lies completely inside
        // the section there are no lines and one turn, and the area is the window itself.
        for (; turns > 0; --turns) area.push_back({corners[0], corners[1], corners[2], corners[3]});
        for (; turns < 0; ++turns) area.push_back({corners[3], corners[2], corners[1], corners[0]});
    }

    Vector_c normal, u, v;
    double lowU = HUGE_VAL, lowV = HUGE_VAL, highU = -HUGE_VAL, highV = -HUGE_VAL;
};

std::vector<geometry::Extrema_c> boxesOf(const Mesh_s& mesh) {
    std::vector<geometry::Extrema_c> boxes(mesh.polygons.size());
    for (size_t p = 0; p < boxes.size(); ++p)
        for (const int v : mesh.polygons[p].loops[0]) boxes[p].Add(mesh.points[size_t(v)]);
    return boxes;
}

}  // namespace

CutIndex_c::CutIndex_c(const Mesh_s& mesh) : polygons(boxesOf(mesh)) {
    for (size_t p = 0; p < mesh.polygons.size(); ++p)
        for (size_t l = 0; l < mesh.polygons[p].loops.size(); ++l) {
            const std::vector<int>& loop = mesh.polygons[p].loops[l];
            // Short loops get no stretches and are walked edge by edge.
            if (loop.size() < 2 * Stretch) continue;
            std::vector<geometry::Extrema_c>& stretches = longLoops[{int(p), l}];
            stretches.resize((loop.size() + Stretch - 1) / Stretch);
            for (size_t i = 0; i < loop.size(); ++i) {
                stretches[i / Stretch].Add(mesh.points[size_t(loop[i])]);
                // The following point belongs to the box as well, because the edge to it starts in
                // this stretch. Otherwise a crossing on the edge between two stretches would be
                // skipped.
                stretches[i / Stretch].Add(mesh.points[size_t(loop[i + 1 < loop.size() ? i + 1 : 0])]);
            }
        }
}

const geometry::Extrema_c* CutIndex_c::StretchesOf(int polygon, size_t loop) const {
    if (longLoops.empty()) return nullptr;
    const auto found = longLoops.find({polygon, loop});
    return found == longLoops.end() ? nullptr : found->second.data();
}

Area_t SectionAround(const std::vector<Vector_c>& outline, const Mesh_s& mesh, const CutIndex_c& index, const Vector_c& normal,
                     double distance, int side, double within) {
    // Traces only polygons near the window and a second time those under its first corner, which
    // tell whether the window lies inside. The result holds within the window; beyond its rim it
    // may differ from the full section.
    const Window_c window(outline, normal);
    const auto trace = [&](std::vector<geoBoxIndex_c::Layer_s> layers) {
        layers.push_back({normal, distance - 2 * tolerance, distance + 2 * tolerance});
        Trace_c trace(mesh, normal, distance, side, within, &index);
        for (const uint32_t p : index.Polygons().FindBetween(layers)) trace.Add(int(p));
        return std::move(trace.crossings);
    };
    std::vector<Trace_c::Crossing_s> crossings = trace(window.Layers());
    Area_t area;
    // When a line ends inside the window, the half-filled area is left behind and the full section
    // is made instead, which needs no window.
    if (window.Close(crossings, window.TurnsAroundCorner(trace(window.BelowCorner())), distance, area)) return area;
    return AreaOf(Section(mesh, normal, distance, side, within, &index.Polygons()));
}

}  // namespace solids

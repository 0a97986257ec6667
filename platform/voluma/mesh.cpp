#include "voluma/mesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "geometry/vector_math.h"
#include "voluma/triangles.h"

namespace solids {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

namespace {

struct HalfEdge_s {
    int low, high;  // vertices in ascending order
    bool forward;   // from low to high
    int polygon, loop, place;
};

void collectHalfEdges(const Mesh_s& mesh, std::vector<HalfEdge_s>& edges) {
    size_t count = 0;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops) count += loop.size();
    edges.reserve(count);
    for (int p = 0; p < int(mesh.polygons.size()); ++p)
        for (int l = 0; l < int(mesh.polygons[size_t(p)].loops.size()); ++l) {
            const auto& loop = mesh.polygons[size_t(p)].loops[size_t(l)];
            for (int i = 0; i < int(loop.size()); ++i) {
                const int a = loop[size_t(i)], b = loop[size_t(i) + 1 < loop.size() ? size_t(i) + 1 : 0];
                edges.push_back({std::min(a, b), std::max(a, b), a < b, p, l, i});
            }
        }
    std::ranges::sort(edges, [](const HalfEdge_s& a, const HalfEdge_s& b) {
        return a.low != b.low ? a.low < b.low : a.high != b.high ? a.high < b.high : a.forward > b.forward;
    });
}

// Calls f with the range of half-edges between each pair of vertices: first those from low to high, then the others.
template <class Function>
void forEachEdge(std::vector<HalfEdge_s>& edges, Function f) {
    for (size_t i = 0; i < edges.size();) {
        size_t end = i + 1;
        while (end < edges.size() && edges[end].low == edges[i].low && edges[end].high == edges[i].high) ++end;
        f(i, end);
        i = end;
    }
}

Vector_c areaVector(const Mesh_s& mesh, const std::vector<int>& loop) {  // twice the area, along the normal
    Vector_c sum;
    const Vector_c& o = mesh.points[size_t(loop[0])];
    for (size_t i = 1; i + 1 < loop.size(); ++i) sum += Cross(mesh.points[size_t(loop[i])] - o, mesh.points[size_t(loop[i + 1])] - o);
    return sum;
}

struct Flat_s {  // a projection along the largest part of a normal that keeps the sense of rotation
    int u, v;
    explicit Flat_s(const Vector_c& n) {
        const double x = std::fabs(n.x), y = std::fabs(n.y), z = std::fabs(n.z);
        if (x >= y && x >= z) {
            u = 1;
            v = 2;
        } else if (y >= z) {
            u = 2;
            v = 0;
        } else {
            u = 0;
            v = 1;
        }
        if ((&n.x)[3 - u - v] < 0) std::swap(u, v);
    }
    std::pair<double, double> operator()(const Vector_c& p) const { return {(&p.x)[u], (&p.x)[v]}; }
};

bool isInside(const Mesh_s& mesh, const std::vector<int>& loop, const Flat_s& flat, std::pair<double, double> p) {
    bool inside = false;
    for (size_t i = 0, j = loop.size() - 1; i < loop.size(); j = i++) {
        const auto a = flat(mesh.points[size_t(loop[i])]), b = flat(mesh.points[size_t(loop[j])]);
        if ((a.second > p.second) != (b.second > p.second) &&
            p.first < (b.first - a.first) * (p.second - a.second) / (b.second - a.second) + a.first)
            inside = !inside;
    }
    return inside;
}

bool crossesItself(const Mesh_s& mesh, const Polygon_s& polygon) {
    if (polygon.loops.size() == 1 && polygon.loops[0].size() == 3) return false;
    struct Side_s {
        std::pair<double, double> a, b;  // a comes first
        int Of(const std::pair<double, double>& p) const {
            const double area = (b.first - a.first) * (p.second - a.second) - (b.second - a.second) * (p.first - a.first);
            return area > 1e-9 ? 1 : area < -1e-9 ? -1 : 0;
        }
    };
    const Flat_s flat(polygon.normal);
    std::vector<Side_s> sides;
    sides.reserve(polygon.loops[0].size());
    for (const auto& loop : polygon.loops)
        for (size_t i = 0, j = loop.size() - 1; i < loop.size(); j = i++) {
            const auto a = flat(mesh.points[size_t(loop[i])]), b = flat(mesh.points[size_t(loop[j])]);
            sides.push_back({std::min(a, b), std::max(a, b)});
        }
    std::ranges::sort(sides, {}, &Side_s::a);
    for (auto s = sides.begin(); s != sides.end(); ++s)
        for (auto t = std::next(s); t != sides.end() && t->a < s->b; ++t)
            if (s->Of(t->a) * s->Of(t->b) < 0 && t->Of(s->a) * t->Of(s->b) < 0) return true;
    return false;
}

// More than two faces at one edge: bodies that touch there. Turning clockwise around the edge, each face that leads from low to high opens
// a wedge of material, and the next one that leads back closes it. Answers for each of the first half its partner.
std::vector<size_t> pairUp(const Mesh_s& mesh, const std::vector<HalfEdge_s>& edges, size_t from, size_t middle, size_t end) {
    const Vector_c axis = Normalised(mesh.points[size_t(edges[from].high)] - mesh.points[size_t(edges[from].low)]);
    const Vector_c x = Cross(mesh.polygons[size_t(edges[from].polygon)].normal, axis), y = Cross(x, axis);
    std::vector<std::pair<double, size_t>> around;
    for (size_t i = from; i < end; ++i) {
        const Vector_c into = Cross(mesh.polygons[size_t(edges[i].polygon)].normal, edges[i].forward ? axis : -axis);
        double angle = std::atan2(Dot(into, y), Dot(into, x));
        if (angle < -1e-9) angle += 2 * std::numbers::pi;
        around.emplace_back(angle, i);
    }
    std::ranges::sort(around);
    size_t start = 0;  // where no wedge is open
    for (int open = 0, least = 0, k = 0; k < int(around.size()); ++k) {
        open += edges[around[size_t(k)].second].forward ? 1 : -1;
        if (open < least) {
            least = open;
            start = size_t(k) + 1;
        }
    }
    std::vector<size_t> partners(middle - from, middle), opened;
    size_t closed = 0;
    for (size_t k = 0; k < around.size(); ++k) {
        const size_t i = around[(start + k) % around.size()].second;
        if (edges[i].forward)
            opened.push_back(i);
        else if (closed < opened.size())
            partners[opened[closed++] - from] = i;
    }
    return partners;
}

int edgeType(const Polygon_s& a, const Polygon_s& b) {
    if (a.surface && a.surface == b.surface) return EdgeSmooth;
    const bool holeA = a.name.starts_with('h'), holeB = b.name.starts_with('h');
    if (holeA != holeB) return EdgeOfHole;
    // A curve ends at most half a facet's turn from the face that it runs into.
    return (a.surface || b.surface) && Dot(a.normal, b.normal) > 0.92 ? EdgeTangent : EdgeSharp;
}

// Where loops touch, the edge that encloses the same area as edges[at]. Turning clockwise from where we came, each edge that comes in
// opens an area and each that leads away closes one.
size_t nextAround(const Mesh_s& mesh, const std::vector<DirectedEdge_t>& edges, size_t at, const Vector_c& normal) {
    const int v = edges[at].second;
    const Vector_c back = mesh.points[size_t(edges[at].first)] - mesh.points[size_t(v)];
    std::vector<std::pair<double, size_t>> around;
    for (size_t e = 0; e < edges.size(); ++e) {
        if (e == at || (edges[e].first != v && edges[e].second != v)) continue;
        const Vector_c way = mesh.points[size_t(edges[e].first + edges[e].second - v)] - mesh.points[size_t(v)];
        const double angle = -std::atan2(Dot(normal, Cross(back, way)), Dot(back, way) - Dot(back, normal) * Dot(way, normal));
        around.emplace_back(angle < 1e-12 ? angle + 2 * std::numbers::pi : angle, e);
    }
    std::ranges::sort(around);
    int open = 1;
    for (const auto& [angle, e] : around)
        if ((open += edges[e].first == v ? -1 : 1) == 0) return e;
    return edges.size();
}

// Replaces points by others and drops what degenerates.
void renumber(Mesh_s& mesh, const std::vector<int>& to) {
    for (Polygon_s& polygon : mesh.polygons) {
        for (auto& loop : polygon.loops) {
            for (int& v : loop) v = to[size_t(v)];
            for (bool changed = true; changed && !loop.empty();) {  // doubled points, and spikes that this leaves
                changed = false;
                for (size_t i = 0; i < loop.size(); ++i) {
                    const size_t next = (i + 1) % loop.size(), second = (i + 2) % loop.size();
                    if (loop.size() < 3) {
                        loop.clear();
                    } else if (loop[i] == loop[next]) {
                        loop.erase(loop.begin() + long(next));
                    } else if (loop[i] == loop[second]) {
                        loop.erase(loop.begin() + long(std::max(next, second)));
                        loop.erase(loop.begin() + long(std::min(next, second)));
                    } else {
                        continue;
                    }
                    changed = true;
                    break;
                }
            }
        }
        const bool outline = !polygon.loops.empty() && !polygon.loops[0].empty();
        if (!outline)
            polygon.loops.clear();
        else
            std::erase_if(polygon.loops, [](const auto& loop) { return loop.empty(); });
    }
    std::erase_if(mesh.polygons, [](const Polygon_s& p) { return p.loops.empty(); });
}

void joinNearPoints(Mesh_s& mesh, double within) {  // the ends of edges that are too short
    std::vector<int> to(mesh.points.size());
    std::iota(to.begin(), to.end(), 0);
    const auto root = [&](int v) {
        while (to[size_t(v)] != v) v = to[size_t(v)];
        return v;
    };
    bool any = false;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (size_t i = 0, j = loop.size() - 1; i < loop.size(); j = i++) {
                const int a = root(loop[i]), b = root(loop[j]);
                any = any || loop[i] == loop[j];
                if (a != b && Distance(mesh.points[size_t(a)], mesh.points[size_t(b)]) < within) {
                    to[size_t(std::max(a, b))] = std::min(a, b);
                    any = true;
                }
            }
    if (!any) return;
    for (int v = 0; v < int(to.size()); ++v) to[size_t(v)] = root(v);
    renumber(mesh, to);
}

// Of neighbours. Two that are quite parallel are what is left of a step whose riser has shrunk to their common edge.
bool liesInPlaneOf(const Mesh_s& mesh, const Polygon_s& face, const Polygon_s& plane) {
    const double cosine = std::fabs(Dot(face.normal, plane.normal));
    return face.type == plane.type && cosine > 0.99 && FarthestFrom(mesh, plane, face) < (cosine > 1 - 1e-12 ? 2 : 1) * tolerance;
}

// The faces of a group as one, in the plane of the first. What faces the other way is the back of a film, and is taken out.
bool unite(const Mesh_s& mesh, const std::vector<int>& group, std::vector<Polygon_s>& result) {
    const Polygon_s& largest = mesh.polygons[size_t(group[0])];
    Polygon_s like = largest;
    like.loops.clear();
    std::vector<DirectedEdge_t> edges;
    int oldest = group[0];
    for (const int p : group) {
        const Polygon_s& polygon = mesh.polygons[size_t(p)];
        for (const auto& loop : polygon.loops) AddEdges(loop, edges);
        if (Dot(polygon.normal, largest.normal) < 0) continue;
        oldest = std::min(oldest, p);
        if (!polygon.surface) like.surface = 0;
    }
    like.name = mesh.polygons[size_t(oldest)].name;
    std::vector<std::vector<int>> loops;
    if (!ChainLoops(mesh, WithoutOpposites(std::move(edges)), like.normal, loops)) return false;
    std::vector<Polygon_s> made;
    GroupLoops(mesh, std::move(loops), like, made);
    if (std::ranges::any_of(made, [&](const Polygon_s& polygon) { return crossesItself(mesh, polygon); })) return false;
    std::ranges::move(made, std::back_inserter(result));
    return true;
}

// Each face, the largest first, takes in the neighbours that lie in its own plane. So a gentle curve does not become flat step by step.
// False when nothing was united.
bool uniteNeighbours(Mesh_s& mesh) {
    std::vector<HalfEdge_s> edges;
    collectHalfEdges(mesh, edges);
    std::vector<std::pair<int, int>> neighbours;
    forEachEdge(edges, [&](size_t from, size_t end) {
        for (size_t i = from; i < end && edges[i].forward; ++i)
            for (size_t k = end; k-- > i + 1 && !edges[k].forward;) {
                const int a = edges[i].polygon, b = edges[k].polygon;
                const Polygon_s &first = mesh.polygons[size_t(a)], &second = mesh.polygons[size_t(b)];
                if (a != b && (liesInPlaneOf(mesh, first, second) || liesInPlaneOf(mesh, second, first))) {
                    neighbours.emplace_back(a, b);
                    neighbours.emplace_back(b, a);
                }
            }
    });
    if (neighbours.empty()) return false;
    std::ranges::sort(neighbours);
    neighbours.erase(std::unique(neighbours.begin(), neighbours.end()), neighbours.end());
    std::vector<std::pair<double, int>> bySize;
    for (const auto& [p, other] : neighbours)
        if (bySize.empty() || bySize.back().second != p)
            bySize.emplace_back(-Length(areaVector(mesh, mesh.polygons[size_t(p)].loops[0])), p);
    std::ranges::sort(bySize);

    std::vector<char> taken(mesh.polygons.size(), 0);
    std::vector<std::vector<int>> groups(mesh.polygons.size());  // at the place of the oldest face
    for (const auto& [size, largest] : bySize) {
        if (std::exchange(taken[size_t(largest)], 1)) continue;
        std::vector<int> group{largest};
        for (size_t i = 0; i < group.size(); ++i)
            for (auto at = std::ranges::lower_bound(neighbours, std::pair(group[i], -1)); at != neighbours.end() && at->first == group[i];
                 ++at) {
                const size_t p = size_t(at->second);
                if (!taken[p] && liesInPlaneOf(mesh, mesh.polygons[p], mesh.polygons[size_t(largest)])) {
                    taken[p] = 1;
                    group.push_back(at->second);
                }
            }
        const int oldest = std::ranges::min(group);
        groups[size_t(oldest)] = std::move(group);
    }
    std::vector<Polygon_s> result;
    bool any = false;
    for (size_t p = 0; p < groups.size(); ++p) {
        if (!taken[p]) result.push_back(std::move(mesh.polygons[p]));
        if (groups[p].size() > 1 && unite(mesh, groups[p], result))
            any = true;
        else
            for (const int member : groups[p]) result.push_back(std::move(mesh.polygons[size_t(member)]));
    }
    mesh.polygons = std::move(result);
    return any;
}

void centrePlane(const Mesh_s& mesh, Polygon_s& polygon) {  // half way between its outermost corners
    double low = HUGE_VAL, high = -HUGE_VAL;
    for (const auto& loop : polygon.loops)
        for (const int v : loop) {
            const double height = Dot(polygon.normal, mesh.points[size_t(v)]);
            low = std::min(low, height);
            high = std::max(high, height);
        }
    polygon.distance = (low + high) / 2;
}

// Corners that were joined may have left the plane of their face. Another plane may hold them all; if not, the face becomes triangles, and
// the answer is true.
bool flattenFaces(Mesh_s& mesh) {
    const size_t count = mesh.polygons.size();
    for (size_t p = 0; p < count; ++p) {
        if (FarthestFrom(mesh, mesh.polygons[p], mesh.polygons[p]) < tolerance) continue;
        Polygon_s fitted = mesh.polygons[p];
        centrePlane(mesh, fitted);
        if (FarthestFrom(mesh, fitted, fitted) >= tolerance) {
            SetPlane(mesh, fitted);
            centrePlane(mesh, fitted);
        }
        if (FarthestFrom(mesh, fitted, fitted) < tolerance) {
            mesh.polygons[p] = std::move(fitted);
            continue;
        }
        bool first = true;
        for (const auto& [a, b, c] : Triangles(mesh, mesh.polygons[p])) {
            fitted.loops = {{a, b, c}};
            SetPlane(mesh, fitted);
            (std::exchange(first, false) ? mesh.polygons[p] : mesh.polygons.emplace_back()) = fitted;
        }
    }
    return mesh.polygons.size() > count;
}

void dropStraightPoints(Mesh_s& mesh, double within) {  // between two faces in the middle of an edge
    struct Use_s {
        int count = 0, before = -1, after = -1;
    };
    for (bool changed = true; changed;) {
        changed = false;
        std::vector<Use_s> uses(mesh.points.size());
        std::vector<char> straight(mesh.points.size(), 0), busy(mesh.points.size(), 0);
        for (const Polygon_s& polygon : mesh.polygons)
            for (const auto& loop : polygon.loops)
                for (size_t i = 0; i < loop.size(); ++i) {
                    const int before = loop[(i + loop.size() - 1) % loop.size()], after = loop[(i + 1) % loop.size()];
                    Use_s& use = uses[size_t(loop[i])];
                    const bool mirrored = use.count == 1 && use.before == after && use.after == before;
                    use.count = use.count == 0 ? 1 : mirrored ? 2 : 3;
                    if (use.count == 1) {
                        use.before = before;
                        use.after = after;
                    }
                }
        for (size_t v = 0; v < uses.size(); ++v) {
            if (uses[v].count != 2 || busy[size_t(uses[v].before)] || busy[size_t(uses[v].after)]) continue;
            const Vector_c &a = mesh.points[size_t(uses[v].before)], &b = mesh.points[size_t(uses[v].after)];
            const double length = Distance(a, b);
            if (length < tolerance || Length(Cross(mesh.points[v] - a, b - a)) / length > within / 2) continue;
            straight[v] = busy[v] = changed = true;
        }
        if (!changed) break;
        for (Polygon_s& polygon : mesh.polygons)
            for (auto& loop : polygon.loops) std::erase_if(loop, [&](int v) { return straight[size_t(v)]; });
        // a sliver between two edges of one line has vanished
        for (Polygon_s& polygon : mesh.polygons) std::erase_if(polygon.loops, [](const auto& loop) { return loop.size() < 3; });
        std::erase_if(mesh.polygons, [](const Polygon_s& p) { return p.loops.empty(); });
    }
}

}  // namespace

static void dropUnusedPoints(Mesh_s& mesh) {
    std::vector<int> to(mesh.points.size(), -1);
    std::vector<Vector_c> points;
    for (Polygon_s& polygon : mesh.polygons)
        for (auto& loop : polygon.loops)
            for (int& v : loop) {
                int& number = to[size_t(v)];
                if (number < 0) {
                    number = int(points.size());
                    points.push_back(mesh.points[size_t(v)]);
                }
                v = number;
            }
    mesh.points = std::move(points);
}

geometry::Extrema_c BoxOf(const Mesh_s& mesh) {
    geometry::Extrema_c box;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const int v : polygon.loops[0]) box.Add(mesh.points[size_t(v)]);
    return box;
}

void SetPlane(const Mesh_s& mesh, Polygon_s& polygon) {
    polygon.normal = Normalised(areaVector(mesh, polygon.loops[0]));
    double sum = 0;
    for (const int v : polygon.loops[0]) sum += Dot(polygon.normal, mesh.points[size_t(v)]);
    polygon.distance = sum / double(polygon.loops[0].size());
}

double FarthestFrom(const Mesh_s& mesh, const Polygon_s& plane, const Polygon_s& face) {
    double farthest = 0;
    for (const auto& loop : face.loops)
        for (const int v : loop) farthest = std::max(farthest, std::fabs(Dot(plane.normal, mesh.points[size_t(v)]) - plane.distance));
    return farthest;
}

int LastSurface(const Mesh_s& mesh) {
    int last = 0;
    for (const Polygon_s& polygon : mesh.polygons) last = std::max(last, polygon.surface);
    return last;
}

int Append(Mesh_s& mesh, const Mesh_s& other, int lastSurface) {
    const int offset = int(mesh.points.size());
    int last = lastSurface;
    mesh.points.insert(mesh.points.end(), other.points.begin(), other.points.end());
    for (Polygon_s polygon : other.polygons) {
        for (auto& loop : polygon.loops)
            for (int& v : loop) v += offset;
        if (polygon.surface) last = std::max(last, polygon.surface += lastSurface);
        mesh.polygons.push_back(std::move(polygon));
    }
    return last;
}

Mesh_s MeshOf(const Solid_c& solid, const Vector_c& origin) {
    Mesh_s mesh;
    mesh.points.reserve(solid.vertices.size());
    for (const Vector_c& p : solid.vertices) mesh.points.push_back(p - origin);
    mesh.polygons.reserve(solid.faces.size());
    for (const Face_s& face : solid.faces) {
        Polygon_s polygon;
        for (int l = 0; l < face.loopCount; ++l) polygon.loops.push_back(solid.loops[size_t(face.firstLoop + l)].vertices);
        polygon.normal = face.normal;
        polygon.distance = face.distance - Dot(face.normal, origin);
        polygon.type = face.type;
        polygon.surface = face.surface;
        polygon.name = face.name;
        mesh.polygons.push_back(std::move(polygon));
    }
    return mesh;
}

Solid_t SolidOf(Mesh_s&& mesh, const Vector_c& origin, int object, unsigned flags, std::string* error) {
    const auto fail = [&](const char* text) {
        if (error) *error = text;
        return Solid_t();
    };
    if (mesh.polygons.empty()) return fail("nothing is left of the body");
    double volume = 0;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops) volume += Dot(areaVector(mesh, loop), mesh.points[size_t(loop[0])]) / 6;
    if (!std::isfinite(volume) || volume <= 0) return fail("the body has no volume");

    auto solid = std::make_shared<Solid_c>();
    std::vector<int> numbers(mesh.points.size(), -1);  // points that no face uses stay behind
    solid->vertices.reserve(mesh.points.size());
    solid->faces.reserve(mesh.polygons.size());
    solid->loops.reserve(mesh.polygons.size());
    for (Polygon_s& polygon : mesh.polygons) {
        Face_s& face = solid->faces.emplace_back();
        face.solid = solid.get();
        face.index = int(solid->faces.size()) - 1;
        face.firstLoop = int(solid->loops.size());
        face.loopCount = int(polygon.loops.size());
        face.normal = polygon.normal;
        face.distance = polygon.distance + Dot(polygon.normal, origin);
        face.type = polygon.type;
        face.surface = polygon.surface;
        face.name = std::move(polygon.name);
        for (const auto& from : polygon.loops) {
            Loop_s& loop = solid->loops.emplace_back();
            loop.face = face.index;
            loop.vertices.reserve(from.size());
            for (const int v : from) {
                int& number = numbers[size_t(v)];
                if (number < 0) {
                    number = int(solid->vertices.size());
                    solid->vertices.push_back(mesh.points[size_t(v)] + origin);
                    solid->box.Add(solid->vertices.back());
                }
                loop.vertices.push_back(number);
            }
            loop.edges.resize(from.size(), -1);
        }
        polygon.name = face.name;  // edge types look at it
    }
    if (!(solid->box.min.x > -1e11 && solid->box.min.y > -1e11 && solid->box.min.z > -1e11 && solid->box.max.x < 1e11 &&
          solid->box.max.y < 1e11 && solid->box.max.z < 1e11))
        return fail("the body lies outside the model space");

    std::vector<HalfEdge_s> halves;
    collectHalfEdges(mesh, halves);
    solid->edges.reserve(halves.size() / 2);
    bool closed = true;
    forEachEdge(halves, [&](size_t from, size_t end) {
        const size_t middle = from + (end - from) / 2;  // as many there as back
        if ((end - from) % 2 || !halves[middle - 1].forward || halves[middle].forward) {
            closed = false;
            return;
        }
        const std::vector<size_t> partners = end - from > 2 ? pairUp(mesh, halves, from, middle, end) : std::vector<size_t>();
        for (size_t i = from; i < middle; ++i) {
            const size_t k = partners.empty() ? middle : partners[i - from];
            const HalfEdge_s &left = halves[i], &right = halves[k];
            Edge_s& edge = solid->edges.emplace_back();
            edge.solid = solid.get();
            edge.index = int(solid->edges.size()) - 1;
            edge.a = numbers[size_t(left.low)];
            edge.b = numbers[size_t(left.high)];
            edge.left = left.polygon;
            edge.right = right.polygon;
            edge.type = edgeType(mesh.polygons[size_t(left.polygon)], mesh.polygons[size_t(right.polygon)]);
            for (const HalfEdge_s* half : {&left, &right})
                solid->loops[size_t(solid->faces[size_t(half->polygon)].firstLoop + half->loop)].edges[size_t(half->place)] = edge.index;
        }
    });
    if (!closed) return fail("the faces do not close");
    solid->object = object;
    solid->flags = flags;
    return solid;
}

bool IsClosedMesh(const Mesh_s& mesh) {
    std::vector<HalfEdge_s> edges;
    collectHalfEdges(mesh, edges);
    bool closed = true;
    forEachEdge(edges, [&](size_t from, size_t end) {
        const size_t middle = from + (end - from) / 2;
        closed = closed && (end - from) % 2 == 0 && edges[middle - 1].forward && !edges[middle].forward;
    });
    return closed;
}

bool IsSoundMesh(const Mesh_s& mesh) {
    for (const Polygon_s& polygon : mesh.polygons) {
        double area = 0;
        for (const auto& loop : polygon.loops) area += Dot(areaVector(mesh, loop), polygon.normal);
        if (!(area > 0) || !(FarthestFrom(mesh, polygon, polygon) <= tolerance) || crossesItself(mesh, polygon)) return false;
    }
    std::vector<HalfEdge_s> edges;
    collectHalfEdges(mesh, edges);
    bool sound = true;
    forEachEdge(edges, [&](size_t from, size_t end) {
        const size_t middle = from + (end - from) / 2;
        sound = sound && (end - from) % 2 == 0 && edges[middle - 1].forward && !edges[middle].forward &&
                Distance(mesh.points[size_t(edges[from].low)], mesh.points[size_t(edges[from].high)]) >= tolerance / 2;
        for (size_t i = from; sound && i < middle; ++i)
            for (size_t k = middle; sound && k < end; ++k) {
                const Polygon_s &a = mesh.polygons[size_t(edges[i].polygon)], &b = mesh.polygons[size_t(edges[k].polygon)];
                const bool folded = Dot(a.normal, b.normal) < 0 && (liesInPlaneOf(mesh, a, b) || liesInPlaneOf(mesh, b, a));
                sound = &a != &b && !folded;
            }
    });
    return sound;
}

void Simplify(Mesh_s& mesh, double within) {
    joinNearPoints(mesh, within);
    for (int round = 0; round < 4; ++round) {  // new neighbours meet where a film has gone
        const bool united = uniteNeighbours(mesh);
        dropStraightPoints(mesh, within);
        if (!flattenFaces(mesh) && !united) break;
    }
    dropUnusedPoints(mesh);
}

void AddEdges(const std::vector<int>& loop, std::vector<DirectedEdge_t>& edges) {
    for (size_t i = 0; i < loop.size(); ++i) edges.emplace_back(loop[i], loop[i + 1 < loop.size() ? i + 1 : 0]);
}

std::vector<DirectedEdge_t> WithoutOpposites(std::vector<DirectedEdge_t> edges) {
    std::vector<DirectedEdge_t> back, left;
    for (const auto& [a, b] : edges) back.emplace_back(b, a);
    std::ranges::sort(edges);
    std::ranges::sort(back);
    std::ranges::set_difference(edges, back, std::back_inserter(left));
    return left;
}

bool ChainLoops(const Mesh_s& mesh, std::vector<DirectedEdge_t> edges, const Vector_c& normal, std::vector<std::vector<int>>& loops) {
    std::ranges::sort(edges);
    std::vector<char> used(edges.size(), 0);
    for (size_t first = 0; first < edges.size(); ++first) {
        if (used[first]) continue;
        std::vector<int> loop;
        size_t at = first;
        do {
            used[at] = 1;
            loop.push_back(edges[at].first);
            const int v = edges[at].second;
            auto next = std::ranges::lower_bound(edges, DirectedEdge_t{v, -1});
            size_t best = edges.size();
            if (next == edges.end() || next->first != v) return false;
            if (std::next(next) == edges.end() || std::next(next)->first != v) {
                best = size_t(next - edges.begin());
            } else {
                best = nextAround(mesh, edges, at, normal);
                if (best == edges.size()) return false;
            }
            at = best;
            if (used[at] && at != first) return false;
        } while (at != first);
        loops.push_back(std::move(loop));
    }
    return true;
}

void GroupLoops(const Mesh_s& mesh, std::vector<std::vector<int>> loops, const Polygon_s& like, std::vector<Polygon_s>& polygons) {
    std::vector<Polygon_s> made;
    std::vector<double> areas;
    std::vector<std::vector<int>> holes;
    for (auto& loop : loops) {
        const double area = loop.size() < 3 ? 0 : Dot(areaVector(mesh, loop), like.normal) / 2;
        if (std::fabs(area) < 1e-9) continue;
        if (area < 0) {
            holes.push_back(std::move(loop));
            continue;
        }
        Polygon_s polygon = like;
        polygon.loops.clear();
        polygon.loops.push_back(std::move(loop));
        made.push_back(std::move(polygon));
        areas.push_back(area);
    }
    const Flat_s flat(like.normal);
    for (auto& hole : holes) {
        int best = -1;
        for (size_t i = 0; i < made.size(); ++i) {
            if (best >= 0 && areas[i] >= areas[size_t(best)]) continue;
            // a point of the hole that the outline does not share
            const auto own =
                std::ranges::find_if(hole, [&](int v) { return std::ranges::find(made[i].loops[0], v) == made[i].loops[0].end(); });
            std::pair<double, double> p;
            if (own != hole.end()) {
                p = flat(mesh.points[size_t(*own)]);
            } else {
                p = flat((mesh.points[size_t(hole[0])] + mesh.points[size_t(hole[1])]) / 2);
            }
            if (isInside(mesh, made[i].loops[0], flat, p)) best = int(i);
        }
        if (best >= 0)
            made[size_t(best)].loops.push_back(std::move(hole));
        else
            polygons.push_back({{std::move(hole)}, -like.normal, -like.distance, like.type, like.surface, like.name});
    }
    std::ranges::move(made, std::back_inserter(polygons));
}

bool IsClosed(const Solid_c& solid) {
    if (solid.faces.size() < 4 || solid.box.IsEmpty()) return false;
    std::vector<int> uses(solid.edges.size(), 0);
    for (const Loop_s& loop : solid.loops)
        for (const int e : loop.edges) {
            if (e < 0 || e >= int(uses.size())) return false;
            ++uses[size_t(e)];
        }
    for (const Edge_s& edge : solid.edges)
        if (uses[size_t(edge.index)] != 2 || edge.left == edge.right ||
            !(Distance(solid.vertices[size_t(edge.a)], solid.vertices[size_t(edge.b)]) >= tolerance / 2))
            return false;
    double volume = 0;
    for (const Face_s& face : solid.faces) {
        Vector_c area;
        for (int l = 0; l < face.loopCount; ++l) {
            const auto& vertices = solid.loops[size_t(face.firstLoop + l)].vertices;
            for (const int v : vertices)
                if (!(std::fabs(Dot(face.normal, solid.vertices[size_t(v)]) - face.distance) <= 1.01 * tolerance)) return false;
            const Vector_c o = solid.vertices[size_t(vertices[0])];
            for (size_t i = 1; i + 1 < vertices.size(); ++i)
                area += Cross(solid.vertices[size_t(vertices[i])] - o, solid.vertices[size_t(vertices[i + 1])] - o);
        }
        if (!(Dot(area, face.normal) / 2 > 0)) return false;
        volume += Dot(area, solid.vertices[size_t(solid.loops[size_t(face.firstLoop)].vertices[0])] - solid.box.min) / 6;
    }
    return std::isfinite(volume) && volume > 0;
}

}  // namespace solids

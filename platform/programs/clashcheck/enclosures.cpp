/*
 * Joins loose survey faces into closed shells and tells whether another shape lies within one.
 * FindEnclosures takes the surface groups one at a time: corners that nearly coincide get a common
 * number, faces become triangles of such numbers, and triangles with a common edge are gathered
 * into one shell. A shell without open edges is taken as it is, one with two open ends may get
 * lids, and the others are dropped. Holds then counts the triangles that a ray from a corner
 * meets, which needs closed shells.
 */
#include "programs/clashcheck/enclosures.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <unordered_map>

#include "geometry/vector_math.h"
#include "voluma/queries.h"

namespace {

constexpr double sameCorner = 1;  // mm: surveys aren't drawn to the last digit

class Corners_c {  // gives those that lie together the same number
public:
    int Number(const Vector_c& p) {
        // The cells are 4 mm wide and the probes 2 mm apart, so they reach each cell that can have
        // a place within 1 mm of p. For x = 3.5 they are at 2.5 and 4.5, in cells 0 and 1; p's own
        // cell alone would miss a neighbour at 4.2.
        for (const double x : {p.x - sameCorner, p.x + sameCorner})
            for (const double y : {p.y - sameCorner, p.y + sameCorner})
                for (const double z : {p.z - sameCorner, p.z + sameCorner})
                    if (const auto found = cells.find(cellOf({x, y, z})); found != cells.end())
                        for (const int corner : found->second)
                            if (geometry::Distance(places[corner], p) <= sameCorner) return corner;
        places.push_back(p);
        cells[cellOf(p)].push_back(static_cast<int>(places.size()) - 1);
        return static_cast<int>(places.size()) - 1;
    }
    const Vector_c& operator[](int corner) const { return places[corner]; }

private:
    using Cell_t = std::array<int64_t, 3>;
    struct Hash_s {
        size_t operator()(const Cell_t& c) const { return static_cast<size_t>((c[0] * 73856093) ^ (c[1] * 19349663) ^ (c[2] * 83492791)); }
    };
    static Cell_t cellOf(const Vector_c& p) {
        const auto cell = [](double value) { return static_cast<int64_t>(std::floor(value / (4 * sameCorner))); };
        return {cell(p.x), cell(p.y), cell(p.z)};
    }
    std::vector<Vector_c> places;
    std::unordered_map<Cell_t, std::vector<int>, Hash_s> cells;
};

using Triangle_t = std::array<int, 3>;
using Edge_t = std::pair<int, int>;

struct Face_s {
    Triangle_t corners;
    size_t shape;
};

template <class Use>
void forEachEdge(const Triangle_t& t, const Use& use) {
    // The lower number goes first, so that two faces which run along an edge in opposite
    // directions give the same key.
    for (const auto& [a, b] : {Edge_t(t[0], t[1]), Edge_t(t[1], t[2]), Edge_t(t[2], t[0])}) use(Edge_t(std::minmax(a, b)));
}

bool isBody(const Shape_s& shape) {  // by itself: then it is tested as one
    constexpr size_t fewest = 4;
    return shape.mesh.faces.size() >= fewest && solids::FromMesh(shape.mesh);
}

std::vector<Face_s> facesOf(const Input_s& input, int32_t group, Corners_c& corners) {
    std::vector<Face_s> faces;
    for (size_t i = 0; i < input.shapes.size(); ++i) {
        const Shape_s& shape = input.shapes[i];
        if (!shape.isSurface || shape.group != group || !shape.fault.empty() || isBody(shape)) continue;
        for (const auto& loops : shape.mesh.faces) {
            const std::vector<int>& outline = loops[0];
            // Fans out from corner 0: an outline 0 1 2 3 gives 0 1 2 and 0 2 3. The diagonal 0 2
            // then has two faces and doesn't count as open.
            for (size_t k = 2; k < outline.size(); ++k) {
                const auto number = [&](size_t corner) { return corners.Number(shape.mesh.vertices[outline[corner]]); };
                const Triangle_t triangle{number(0), number(k - 1), number(k)};
                // Corners close together may have got one number; such a triangle would bring in
                // an edge from a corner to itself.
                if (triangle[0] != triangle[1] && triangle[1] != triangle[2] && triangle[2] != triangle[0]) faces.push_back({triangle, i});
            }
        }
    }
    return faces;
}

// Edges that only one face has, or three, as rings. Empty when they form no rings.
std::vector<std::vector<int>> ringsOf(const std::vector<Edge_t>& edges) {
    std::map<int, std::vector<int>> next;
    for (const auto& [a, b] : edges) {
        next[a].push_back(b);
        next[b].push_back(a);
    }
    // At a corner with one open edge, or with more than two, there is no telling how a ring goes
    // on.
    if (std::ranges::any_of(next, [](const auto& entry) { return entry.second.size() != 2; })) return {};
    std::vector<std::vector<int>> rings;
    while (!next.empty()) {
        std::vector<int>& ring = rings.emplace_back();
        for (int corner = next.begin()->first; next.contains(corner);) {
            ring.push_back(corner);
            // A copy, since the entry is erased before the ways are used. Erased corners are the
            // visited ones: in the square 0 1 2 3, corner 1 has the ways 0 and 2, and 0 is gone,
            // so 2 is next. At 3 both are gone and the ring is complete.
            const std::vector<int> ways = next[corner];
            next.erase(corner);
            corner = next.contains(ways[0]) ? ways[0] : ways[1];
        }
    }
    return rings;
}

// A closed line with a thickness has walls, but neither floor nor roof. It is closed by them, unless it is the outline of a building.
bool closeTube(const std::vector<Edge_t>& open, const Corners_c& corners, Enclosure_s& tube) {
    constexpr double building = 3000;
    const Vector_c size = tube.box.max - tube.box.min;
    const std::vector<std::vector<int>> rings = ringsOf(open);
    // One short side is enough: 200 x 9000 x 4000 mm is closed, 12000 x 9000 x 4000 isn't.
    if (rings.size() != 2 || std::min({size.x, size.y, size.z}) > building) return false;
    std::array<Vector_c, 2> normals;
    for (size_t i = 0; i < 2; ++i) {
        const Vector_c& first = corners[rings[i][0]];
        for (size_t k = 2; k < rings[i].size(); ++k) {
            // The lids go in before the checks below are done. On false the tube keeps them, so
            // the caller must drop it, as addEnclosures does.
            tube.triangles.push_back({first, corners[rings[i][k - 1]], corners[rings[i][k]]});
            normals[i] += geometry::Cross(corners[rings[i][k - 1]] - first, corners[rings[i][k]] - first);
        }
        normals[i] = geometry::Normalised(normals[i]);
        for (const int corner : rings[i])
            if (std::abs(geometry::Dot(corners[corner] - first, normals[i])) > sameCorner) return false;
    }
    // The rings may run either way round, hence the absolute value; the lids may be tilted against
    // each other by about 2.5 degrees.
    return std::abs(geometry::Dot(normals[0], normals[1])) > 0.999;
}

void addEnclosures(const Input_s& input, int32_t group, std::vector<Enclosure_s>& found) {
    Corners_c corners;
    const std::vector<Face_s> faces = facesOf(input, group, corners);
    std::vector<int> root(faces.size());  // faces with a common edge belong together
    std::iota(root.begin(), root.end(), 0);
    const auto rootOf = [&](int face) {
        while (root[face] != face) face = root[face] = root[root[face]];
        return face;
    };
    struct Use_s {
        int face, count;
    };
    std::map<Edge_t, Use_s> edges;
    for (int i = 0; i < static_cast<int>(faces.size()); ++i)
        forEachEdge(faces[i].corners, [&](const Edge_t& edge) {
            const auto [use, isNew] = edges.try_emplace(edge, Use_s{i, 0});
            ++use->second.count;
            root[rootOf(i)] = rootOf(use->second.face);
        });
    std::map<int, Enclosure_s> together;
    for (int i = 0; i < static_cast<int>(faces.size()); ++i) {
        const auto [entry, isNew] = together.try_emplace(rootOf(i));
        Enclosure_s& one = entry->second;
        if (isNew) one.shape = faces[i].shape;
        const auto& [a, b, c] = faces[i].corners;
        one.triangles.push_back({corners[a], corners[b], corners[c]});
        for (const Vector_c& p : one.triangles.back()) one.box.Add(p);
    }
    std::map<int, std::vector<Edge_t>> open;
    // An edge with two faces is closed, one with one or three is open. The roots no longer change
    // here, so these keys match those of together.
    for (const auto& [edge, use] : edges)
        if (use.count % 2) open[rootOf(use.face)].push_back(edge);
    for (auto& [face, one] : together) {
        const auto edgesLeft = open.find(face);
        if (edgesLeft != open.end() && !closeTube(edgesLeft->second, corners, one)) continue;
        found.push_back(std::move(one));
    }
}

// How often one meets a face on the way from there to far away. The direction is that of no edge.
int facesOnTheWay(const Vector_c& from, const std::vector<std::array<Vector_c, 3>>& triangles) {
    static const Vector_c way = geometry::Normalised({0.0137, 0.0291, 1});
    int count = 0;
    for (const auto& [a, b, c] : triangles) {
        const Vector_c p = a - from, q = b - from, r = c - from;
        const double u = geometry::Dot(way, geometry::Cross(q, r)), v = geometry::Dot(way, geometry::Cross(r, p)),
                     w = geometry::Dot(way, geometry::Cross(p, q)), sum = u + v + w;
        const bool isMet = (u >= 0 && v >= 0 && w >= 0) || (u <= 0 && v <= 0 && w <= 0);
        // The three values agree in sign when the line goes through the triangle. A sum of 0 means
        // that it runs along the plane or that the triangle is flat; there is no point to work out
        // then.
        if (!isMet || sum == 0) continue;
        const Vector_c at = (p * u + q * v + r * w) / sum;
        count += geometry::Dot(at, way) > 0;
    }
    return count;
}

}  // namespace

bool Enclosure_s::Holds(const Shape_s& shape) const {
    constexpr double onFace = 2;  // it may lie on one
    geometry::Extrema_c outside = box;
    outside.Grow(onFace);
    if (!outside.Contains(shape.box.min) || !outside.Contains(shape.box.max)) return false;
    const Vector_c middle = (shape.box.min + shape.box.max) / 2;
    return std::ranges::all_of(shape.mesh.vertices, [&](const Vector_c& corner) {
        // Each corner is moved 2 mm towards the middle of its box, so that one lying on a face is
        // tested from the inner side. An odd number of faces on the way means inside.
        return facesOnTheWay(corner + geometry::Normalised(middle - corner) * onFace, triangles) % 2 == 1;
    });
}

std::vector<Enclosure_s> FindEnclosures(const Input_s& input) {
    std::set<int32_t> groups;
    for (const Shape_s& shape : input.shapes)
        if (shape.isSurface) groups.insert(shape.group);
    std::vector<Enclosure_s> found;
    for (const int32_t group : groups) addEnclosures(input, group, found);
    return found;
}

// Which edges of a set of solids a view shows. Every edge is divided by the faces in front of it; a grid over the picture finds those
// faces.

#include <algorithm>
#include <cmath>
#include <functional>

#include "geometry/vector_math.h"
#include "voluma/hidden_lines.h"

namespace solids {

namespace {

constexpr double near = 0.01;  // mm in the picture: a line along the rim of a face lies behind its edge

struct Side_s {  // of a face, in the picture
    double ax, ay, bx, by;
};

struct Blind_s {  // a face that looks at the viewer
    int solid;
    size_t firstSide, endOfSides;  // of all loops
    double xmin, xmax, ymin, ymax, zmax;
    double z0, zx, zy;  // z = z0 + zx * x + zy * y
};

class Grid_c {  // over the picture; each cell knows the faces that meet it, the ones nearest to the viewer first
public:
    struct Entry_s {
        int blind;
        double zmax;  // of the face within the cell
    };
    explicit Grid_c(const std::vector<Blind_s>& blinds) : blinds(blinds) {
        if (blinds.empty()) return;
        for (const Blind_s& b : blinds) {
            xmin = std::min(xmin, b.xmin);
            xmax = std::max(xmax, b.xmax);
            ymin = std::min(ymin, b.ymin);
            ymax = std::max(ymax, b.ymax);
        }
        size = std::max(std::sqrt((xmax - xmin) * (ymax - ymin) / double(blinds.size())) * 4,
                        std::max(xmax - xmin, ymax - ymin) / 1000 + 1e-3);
        columns = int((xmax - xmin) / size) + 1;
        rows = int((ymax - ymin) / size) + 1;
        cells.resize(size_t(columns) * size_t(rows));
        for (size_t i = 0; i < blinds.size(); ++i) {
            const Blind_s& b = blinds[i];
            for (int r = row(b.ymin - near); r <= row(b.ymax + near); ++r)
                for (int c = column(b.xmin - near); c <= column(b.xmax + near); ++c) {
                    // the face's plane is highest at a corner of the cell
                    const double x = xmin + size * (c + (b.zx > 0)), y = ymin + size * (r + (b.zy > 0));
                    cells[size_t(r) * size_t(columns) + size_t(c)].push_back({int(i), std::min(b.zmax, b.z0 + b.zx * x + b.zy * y + near)});
                }
        }
        for (auto& cell : cells) std::ranges::sort(cell, std::greater(), &Entry_s::zmax);
    }

    // Divides a line at the borders of the cells: f(from, to, faces), with places 0…1 of the line.
    template <class Function>
    void Along(const Vector_c& a, const Vector_c& b, Function f) {
        if (cells.empty()) return;
        places = {0, 1};
        const auto borders = [&](double from, double to, double origin) {
            const double low = std::min(from, to), high = std::max(from, to);
            if (high - low < 1e-9) return;
            for (double at = origin + std::ceil((low - origin) / size) * size; at < high; at += size)
                places.push_back((at - from) / (to - from));
        };
        borders(a.x, b.x, xmin);
        borders(a.y, b.y, ymin);
        std::ranges::sort(places);
        for (size_t i = 0; i + 1 < places.size(); ++i) {
            const double t = (places[i] + places[i + 1]) / 2;
            if (places[i + 1] - places[i] > 1e-12)
                f(places[i], places[i + 1],
                  cells[size_t(row(a.y + (b.y - a.y) * t)) * size_t(columns) + size_t(column(a.x + (b.x - a.x) * t))]);
        }
    }

private:
    int column(double x) const { return std::clamp(int((x - xmin) / size), 0, columns - 1); }
    int row(double y) const { return std::clamp(int((y - ymin) / size), 0, rows - 1); }
    const std::vector<Blind_s>& blinds;
    std::vector<std::vector<Entry_s>> cells;
    std::vector<double> places;
    double xmin = 1e300, xmax = -1e300, ymin = 1e300, ymax = -1e300, size = 1;
    int columns = 0, rows = 0;
};

struct Blinds_s {
    std::vector<Blind_s> faces;
    std::vector<Side_s> sides;  // of all of them

    void ReserveFor(std::span<const PlacedSolid_s> solids) {  // about half of the faces look at the viewer
        size_t edges = 0, count = 0;
        for (const PlacedSolid_s& placed : solids) {
            const Solid_t& solid = placed.like.solid;
            edges += solid ? solid->edges.size() : 0;
            count += solid ? solid->faces.size() : 0;
        }
        faces.reserve(count / 2);
        sides.reserve(edges);
    }
    std::span<const Side_s> SidesOf(const Blind_s& face) const {
        return std::span(sides).subspan(face.firstSide, face.endOfSides - face.firstSide);
    }
};

bool covers(const Blind_s& blind, std::span<const Side_s> sides, double x, double y) {  // its rim included
    if (x < blind.xmin - near || x > blind.xmax + near || y < blind.ymin - near || y > blind.ymax + near) return false;
    bool inside = false;
    for (const auto& [ax, ay, bx, by] : sides) {
        const double dx = bx - ax, dy = by - ay, px = x - ax, py = y - ay, square = dx * dx + dy * dy, off = px * dy - py * dx;
        if (off * off < near * near * square) {  // on the line of this edge
            const double along = px * dx + py * dy;
            if (along > 0 && along < square) return true;
        }
        if ((ay > y) != (by > y) && x < dx * (y - ay) / dy + ax) inside = !inside;
    }
    return inside;
}

using Pieces_t = std::vector<std::pair<double, double>>;  // of a line, 0…1

// The pieces of a -> b behind a face.
void hide(const Blind_s& blind, std::span<const Side_s> sides, double depth, const Vector_c& a, const Vector_c& b,
          std::vector<double>& places, Pieces_t& hidden) {
    if (std::max(a.x, b.x) < blind.xmin - near || std::min(a.x, b.x) > blind.xmax + near || std::max(a.y, b.y) < blind.ymin - near ||
        std::min(a.y, b.y) > blind.ymax + near)
        return;
    const double da = blind.z0 + blind.zx * a.x + blind.zy * a.y - a.z - depth,
                 db = blind.z0 + blind.zx * b.x + blind.zy * b.y - b.z - depth;
    if (da <= 0 && db <= 0) return;
    places = {0, 1};
    if ((da > 0) != (db > 0)) places.push_back(da / (da - db));
    const double x = b.x - a.x, y = b.y - a.y;
    for (const Side_s& side : sides) {
        const double ux = side.bx - side.ax, uy = side.by - side.ay, cross = x * uy - y * ux;
        if (std::fabs(cross) < 1e-12) continue;
        const double wx = side.ax - a.x, wy = side.ay - a.y, t = (wx * uy - wy * ux) / cross, s = (wx * y - wy * x) / cross;
        if (t > 0 && t < 1 && s > -1e-9 && s < 1 + 1e-9) places.push_back(t);
    }
    std::ranges::sort(places);
    for (size_t i = 0; i + 1 < places.size(); ++i) {
        const double from = places[i], to = places[i + 1], t = (from + to) / 2;
        if (to - from < 1e-9 || da + (db - da) * t <= 0 || !covers(blind, sides, a.x + x * t, a.y + y * t)) continue;
        hidden.emplace_back(from, to);
    }
}

void unite(Pieces_t& pieces) {
    std::ranges::sort(pieces);
    Pieces_t whole;
    for (const auto& [from, to] : pieces)
        if (!whole.empty() && from <= whole.back().second + 1e-7)
            whole.back().second = std::max(whole.back().second, to);
        else
            whole.emplace_back(from, to);
    pieces = std::move(whole);
}

// Where the slope of a flange runs into the rounding of its tip: the only line that tells on which side of the web a channel has its
// flanges.
bool isToe(const Solid_c& solid, const Edge_s& edge, const geoTransformation_t& view) {
    const Face_s &left = solid.faces[size_t(edge.left)], &right = solid.faces[size_t(edge.right)];
    const Face_s &flat = left.surface ? right : left, &round = left.surface ? left : right;
    const double slope = std::abs(geometry::TransformDirection(view.toLocal, flat.normal).z);
    if (flat.surface || slope < 0.03 || slope > 0.15 || !flat.name.starts_with('s') || !round.name.starts_with('s')) return false;
    const auto& corners = solid.loops[size_t(round.firstLoop)].vertices;
    return std::ranges::all_of(corners,
                               [&](int v) { return geometry::Dot(flat.normal, solid.vertices[size_t(v)]) < flat.distance + 1e-3; });
}

bool within(const Pieces_t& united, double t) {
    const auto next = std::ranges::lower_bound(united, t, {}, &Pieces_t::value_type::first);
    return next != united.begin() && t < std::prev(next)->second;
}
bool isAll(const Pieces_t& united) { return united.size() == 1 && united[0].first < 1e-9 && united[0].second > 1 - 1e-9; }

struct Seen_s {  // a solid in the view
    std::vector<Vector_c> points;
    std::vector<char> front, edgewise;  // of each face: it looks at the viewer; it is flat and seen as a line
};

// Its faces that look at the viewer are added to the blinds.
Seen_s lookAt(const Like_s& like, int number, const geoTransformation_t& view, Blinds_s& blinds) {
    const Solid_c& solid = *like.solid;
    Seen_s seen;
    seen.points.reserve(solid.vertices.size());
    seen.front.reserve(solid.faces.size());
    seen.edgewise.reserve(solid.faces.size());
    for (const Vector_c& p : solid.vertices) seen.points.push_back(geometry::TransformPoint(view.toLocal, p + like.by));
    for (const Face_s& face : solid.faces) {
        const Vector_c n = geometry::TransformDirection(view.toLocal, face.normal);
        seen.front.push_back(n.z > 1e-6);
        seen.edgewise.push_back(!face.surface && std::abs(n.z) <= 1e-6);
        if (n.z < 1e-4) continue;  // seen edgewise it hides nothing
        const Vector_c& on = seen.points[size_t(solid.loops[size_t(face.firstLoop)].vertices[0])];
        Blind_s blind{number, blinds.sides.size(),        0,          1e300,     -1e300, 1e300, -1e300,
                      -1e300, geometry::Dot(n, on) / n.z, -n.x / n.z, -n.y / n.z};
        for (int l = 0; l < face.loopCount; ++l) {
            const std::vector<int>& corners = solid.loops[size_t(face.firstLoop + l)].vertices;
            const Vector_c* before = &seen.points[size_t(corners.back())];
            for (const int vertex : corners) {
                const Vector_c& p = seen.points[size_t(vertex)];
                blinds.sides.push_back({p.x, p.y, before->x, before->y});
                before = &p;
                blind.xmin = std::min(blind.xmin, p.x);
                blind.xmax = std::max(blind.xmax, p.x);
                blind.ymin = std::min(blind.ymin, p.y);
                blind.ymax = std::max(blind.ymax, p.y);
                blind.zmax = std::max(blind.zmax, p.z);
            }
        }
        blind.endOfSides = blinds.sides.size();
        blinds.faces.push_back(blind);
    }
    return seen;
}

// Finds the pieces of an edge that are hidden: by other solids, and by its own.
class HiddenPieces_c {
public:
    HiddenPieces_c(const Blinds_s& blinds, const HiddenLine_s& settings, const HidingRules_s& rules)
        : blinds(blinds), settings(settings), rules(rules), grid(blinds.faces) {}

    Pieces_t byOthers, byItself;

    void Divide(const Vector_c& a, const Vector_c& b, int solid, bool isBehind) {  // behind: its own solid stands before all of it
        byOthers.clear();
        byItself.clear();
        if (!settings.use) return;
        if (isBehind) byItself = {{0, 1}};
        if (!isBehind || settings.own)
            grid.Along(a, b, [&](double from, double to, const std::vector<Grid_c::Entry_s>& faces) {
                DividePiece(a + (b - a) * from, a + (b - a) * to, faces, solid, isBehind);
                for (const auto& [pieces, all] : {std::pair(&pieceByOthers, &byOthers), {&pieceByItself, &byItself}})
                    for (const auto& [t0, t1] : *pieces) all->emplace_back(from + (to - from) * t0, from + (to - from) * t1);
            });
        unite(byOthers);
        unite(byItself);
    }

private:
    void DividePiece(const Vector_c& p, const Vector_c& q, const std::vector<Grid_c::Entry_s>& faces, int solid, bool isBehind) {
        pieceByOthers.clear();
        pieceByItself.clear();
        size_t manyByOthers = 1, manyByItself = 1;  // from here on it is worth uniting them
        for (const auto& [number, zmax] : faces) {
            const Blind_s& blind = blinds.faces[size_t(number)];
            if (zmax - rules.depth < std::min(p.z, q.z)) return;  // all others lie farther back
            const bool isOwn = blind.solid == solid;
            if ((isOwn && isBehind) || (rules.hides && !rules.hides(size_t(blind.solid), size_t(solid)))) continue;
            const bool isByItself = isOwn && settings.own;
            Pieces_t& hidden = isByItself ? pieceByItself : pieceByOthers;
            size_t& many = isByItself ? manyByItself : manyByOthers;
            if (isAll(hidden)) continue;
            hide(blind, blinds.SidesOf(blind), rules.depth, p, q, places, hidden);
            if (hidden.size() < many) continue;
            unite(hidden);
            many = 2 * hidden.size();
            if (isAll(pieceByOthers)) return;
        }
    }

    const Blinds_s& blinds;
    const HiddenLine_s& settings;
    const HidingRules_s& rules;
    Grid_c grid;
    std::vector<double> places;
    Pieces_t pieceByOthers, pieceByItself;
};

// The stretches of an edge that look alike. Hidden ones only where the settings want them.
void addStretches(const PlacedSolid_s& placed, const Edge_s& edge, const HiddenPieces_c& divided, const HiddenLine_s& settings,
                  std::vector<HiddenEdge_s>& result) {
    std::vector<double> ends{0, 1};
    for (const Pieces_t* pieces : {&divided.byOthers, &divided.byItself})
        for (const auto& [from, to] : *pieces) {
            ends.push_back(from);
            ends.push_back(to);
        }
    std::ranges::sort(ends);
    const auto& [solid, by] = placed.like;
    const Vector_c from = solid->vertices[size_t(edge.a)] + by, way = solid->vertices[size_t(edge.b)] + by - from;
    const size_t first = result.size();
    for (size_t i = 0; i + 1 < ends.size(); ++i) {
        if (ends[i + 1] - ends[i] < 1e-9) continue;
        const double t = (ends[i] + ends[i + 1]) / 2;
        const bool isBehindOthers = within(divided.byOthers, t), isBehindOwn = !isBehindOthers && within(divided.byItself, t);
        const bool isVisible = !isBehindOthers && !isBehindOwn, isByItself = settings.own && isBehindOwn;
        if (!isVisible && !settings.hidden) continue;
        const Vector_c p = from + way * ends[i], q = from + way * ends[i + 1];
        HiddenEdge_s* last = result.size() > first ? &result.back() : nullptr;
        if (last && last->visible == isVisible && last->byItself == isByItself && geometry::Distance(last->b, p) < 1e-6)
            last->b = q;
        else
            result.push_back({placed.object, p, q, isVisible, isByItself, edge.type});
    }
}

}  // namespace

std::vector<HiddenEdge_s> HiddenLines(std::span<const Solid_t> all, const geoTransformation_t& view, const HiddenLine_s& settings,
                                      const std::function<bool()>& cancelled) {
    std::vector<HiddenEdge_s> lines;
    const auto take = [&lines](std::span<HiddenEdge_s> own) { lines.insert(lines.end(), own.begin(), own.end()); };
    std::vector<PlacedSolid_s> placed;
    for (const Solid_t& solid : all) placed.push_back({solid, solid ? solid->object : 0});
    return HiddenLinesBetween(placed, view, settings, {}, take, cancelled) ? lines : std::vector<HiddenEdge_s>();
}

bool HiddenLinesBetween(std::span<const PlacedSolid_s> all, const geoTransformation_t& view, const HiddenLine_s& settings,
                        const HidingRules_s& rules, const std::function<void(std::span<HiddenEdge_s>)>& take,
                        const std::function<bool()>& cancelled) {
    Blinds_s blinds;
    blinds.ReserveFor(all);
    std::vector<Seen_s> seen(all.size());
    for (size_t s = 0; s < all.size(); ++s)
        if (all[s].like) seen[s] = lookAt(all[s].like, int(s), view, blinds);

    std::vector<HiddenEdge_s> own;
    HiddenPieces_c divided(blinds, settings, rules);
    int asked = 0;
    for (size_t s = 0; s < all.size(); ++s) {
        if (!all[s].like) continue;
        const Solid_c& solid = *all[s].like.solid;
        const auto& [points, front, edgewise] = seen[s];
        own.clear();
        for (const Edge_s& edge : solid.edges) {
            if (cancelled && ++asked % edgesBetweenQuestions == 0 && cancelled()) return false;
            const bool left = front[size_t(edge.left)], right = front[size_t(edge.right)];
            const bool isLine = edgewise[size_t(edge.left)] || edgewise[size_t(edge.right)];
            if ((edge.type == EdgeSmooth || edge.type == EdgeTangent) && left == right && !isLine &&
                !(edge.type == EdgeTangent && isToe(solid, edge, view)))
                continue;  // no outline from here
            const Vector_c &a = points[size_t(edge.a)], &b = points[size_t(edge.b)];
            if (std::hypot(b.x - a.x, b.y - a.y) < near) continue;  // seen as a point
            divided.Divide(a, b, int(s), !left && !right);
            addStretches(all[s], edge, divided, settings, own);
        }
        take(own);
    }
    return true;
}

}  // namespace solids

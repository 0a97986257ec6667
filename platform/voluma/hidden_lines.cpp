// Which edges of a set of solids a view shows. Every edge is divided by the faces in front of it; a grid over the picture finds those
// faces.

#include <algorithm>
#include <cmath>
#include <functional>
#include <unordered_map>
#include <utility>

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
    // Indices into Blinds_s::sides, the second one past the last. Holes are among them, so that
    // counting crossings leaves them open.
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
        // About sixteen faces' share of the picture goes to one cell: 100 faces over 1000 x 1000
        // give cells of 400, three by three. The second bound keeps either direction to 1000 cells
        // at most and the size above zero for a picture without extent.
        size = std::max(std::sqrt((xmax - xmin) * (ymax - ymin) / double(blinds.size())) * 4,
                        std::max(xmax - xmin, ymax - ymin) / 1000 + 1e-3);
        columns = int((xmax - xmin) / size) + 1;
        rows = int((ymax - ymin) / size) + 1;
        cells.resize(size_t(columns) * size_t(rows));
        for (size_t i = 0; i < blinds.size(); ++i) {
            const Blind_s& b = blinds[i];
            // Widened by `near`, as the test for covering is: a line just outside a face must
            // still find it in its cell.
            for (int r = row(b.ymin - near); r <= row(b.ymax + near); ++r)
                for (int c = column(b.xmin - near); c <= column(b.xmax + near); ++c) {
                    // the face's plane is highest at a corner of the cell
                    const double x = xmin + size * (c + (b.zx > 0)), y = ymin + size * (r + (b.zy > 0));
                    cells[size_t(r) * size_t(columns) + size_t(c)].push_back({int(i), std::min(b.zmax, b.z0 + b.zx * x + b.zy * y + near)});
                }
        }
        // HiddenPieces_c::DividePiece stops at the first face that lies too far back, which is
        // right only in this order.
        for (auto& cell : cells) std::ranges::sort(cell, std::greater(), &Entry_s::zmax);
    }

    // Divides a line at the borders of the cells: f(from, to, faces), with places 0…1 of the line.
    template <class Function>
    void Along(const Vector_c& a, const Vector_c& b, Function f) {
        // Without faces `f` is not called at all, and the line counts as hidden by none.
        if (cells.empty()) return;
        places = {0, 1};
        const auto borders = [&](double from, double to, double origin) {
            const double low = std::min(from, to), high = std::max(from, to);
            if (high - low < 1e-9) return;
            for (double at = origin + std::ceil((low - origin) / size) * size; at < high; at += size)
                places.push_back((at - from) / (to - from));
        };
        // With origin 0 and cells of 400, a line from x = 100 to 900 is cut at 400 and 800, which
        // are the places 0.375 and 0.875.
        borders(a.x, b.x, xmin);
        borders(a.y, b.y, ymin);
        std::ranges::sort(places);
        for (size_t i = 0; i + 1 < places.size(); ++i) {
            // The middle picks the cell, because the ends lie on borders where rounding could
            // choose either neighbour.
            const double t = (places[i] + places[i + 1]) / 2;
            if (places[i + 1] - places[i] > 1e-12)
                f(places[i], places[i + 1],
                  cells[size_t(row(a.y + (b.y - a.y) * t)) * size_t(columns) + size_t(column(a.x + (b.x - a.x) * t))]);
        }
    }

private:
    // Clamped, because edges and the margin of `near` may reach beyond the box of the faces; such
    // places use the cell at the border.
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

    std::span<const Side_s> SidesOf(const Blind_s& face) const {
        return std::span(sides).subspan(face.firstSide, face.endOfSides - face.firstSide);
    }
    // `others` must be another object: its spans are read while `sides` grows.
    void Add(const Blinds_s& others, int solid, const Vector_c& by) {  // those of a solid, moved in the picture
        for (Blind_s face : others.faces) {
            const size_t first = sides.size();
            for (const Side_s& side : others.SidesOf(face))
                sides.push_back({side.ax + by.x, side.ay + by.y, side.bx + by.x, side.by + by.y});
            face.solid = solid;
            face.firstSide = first;
            face.endOfSides = sides.size();
            face.xmin += by.x;
            face.xmax += by.x;
            face.ymin += by.y;
            face.ymax += by.y;
            face.zmax += by.z;
            // The plane keeps its slope, so a shift in x and y changes z0 too. z = 5 + 2x, moved
            // by 3 in x and 1 in z, gets z0 = 5 + 1 - 6 = 0, and at x = 3 it gives 6, one above
            // the former 5.
            face.z0 += by.z - face.zx * by.x - face.zy * by.y;
            faces.push_back(face);
        }
    }
};

bool covers(const Blind_s& blind, std::span<const Side_s> sides, double x, double y) {  // its rim included
    if (x < blind.xmin - near || x > blind.xmax + near || y < blind.ymin - near || y > blind.ymax + near) return false;
    bool inside = false;
    for (const auto& [ax, ay, bx, by] : sides) {
        // `off` is the distance from the side's line times the side's length. Comparing squares
        // with `near` avoids both the root and a division by zero for a side without length.
        const double dx = bx - ax, dy = by - ay, px = x - ax, py = y - ay, square = dx * dx + dy * dy, off = px * dy - py * dx;
        if (off * off < near * near * square) {  // on the line of this edge
            const double along = px * dx + py * dy;
            if (along > 0 && along < square) return true;
        }
        // Counts the sides to the right of the point; an odd number means inside. The uneven
        // comparison counts a corner at the height of y once and leaves out level sides, so dy is
        // not zero here.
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
    // How far the plane of the face stands before each end of the line, beyond the allowed depth.
    // z grows towards the viewer, so a positive value means that the face can hide that end.
    const double da = blind.z0 + blind.zx * a.x + blind.zy * a.y - a.z - depth,
                 db = blind.z0 + blind.zx * b.x + blind.zy * b.y - b.z - depth;
    if (da <= 0 && db <= 0) return;
    places = {0, 1};
    // The line pierces the plane here: 3 before it at one end and -1 at the other give the place 3
    // / 4 = 0.75.
    if ((da > 0) != (db > 0)) places.push_back(da / (da - db));
    const double x = b.x - a.x, y = b.y - a.y;
    for (const Side_s& side : sides) {
        // Solves a + t * (b - a) = side start + s * u by cross products. Parallel sides have no
        // crossing; a line along one of them is judged by the rim test in covers().
        const double ux = side.bx - side.ax, uy = side.by - side.ay, cross = x * uy - y * ux;
        if (std::fabs(cross) < 1e-12) continue;
        const double wx = side.ax - a.x, wy = side.ay - a.y, t = (wx * uy - wy * ux) / cross, s = (wx * y - wy * x) / cross;
        // The slack in `s` keeps a line through a corner from slipping between its two sides. A
        // place found twice does no harm, as the empty piece between is skipped below.
        if (t > 0 && t < 1 && s > -1e-9 && s < 1 + 1e-9) places.push_back(t);
    }
    std::ranges::sort(places);
    // Between neighbouring places neither the order in depth nor inside and outside can change, so
    // the middle answers for the whole piece. The pieces are appended as found; the caller has to
    // unite them.
    for (size_t i = 0; i + 1 < places.size(); ++i) {
        const double from = places[i], to = places[i + 1], t = (from + to) / 2;
        if (to - from < 1e-9 || da + (db - da) * t <= 0 || !covers(blind, sides, a.x + x * t, a.y + y * t)) continue;
        hidden.emplace_back(from, to);
    }
}

// Sorts the pieces and joins those that overlap or nearly touch: 0–0.4, 0.3–0.6 and 0.8–1 become
// 0–0.6 and 0.8–1. within() relies on this order and on the gaps being real.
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
    // The flat face must be seen almost edgewise, between about 1.7 and 8.6 degrees off the line
    // of sight.
    const double slope = std::abs(geometry::TransformDirection(view.toLocal, flat.normal).z);
    if (flat.surface || slope < 0.03 || slope > 0.15 || !flat.name.starts_with('s') || !round.name.starts_with('s')) return false;
    const auto& corners = solid.loops[size_t(round.firstLoop)].vertices;
    // The rounding must fall away behind the plane of the flat face. One in an inner corner would
    // rise before it and is no tip.
    return std::ranges::all_of(corners,
                               [&](int v) { return geometry::Dot(flat.normal, solid.vertices[size_t(v)]) < flat.distance + 1e-3; });
}

// Looks at the last piece that starts before `t`; this suffices because united pieces are sorted
// and apart. With 0–0.6 and 0.8–1, 0.7 finds the first piece, which has ended, and the answer is
// no.
bool within(const Pieces_t& united, double t) {
    const auto next = std::ranges::lower_bound(united, t, {}, &Pieces_t::value_type::first);
    return next != united.begin() && t < std::prev(next)->second;
}
// Two halves that touch don't count as all until they are united.
bool isAll(const Pieces_t& united) { return united.size() == 1 && united[0].first < 1e-9 && united[0].second > 1 - 1e-9; }

struct Line_s {
    int edge;
    bool isBehind;  // its own solid stands before all of it
};
struct Sight_s {  // a solid in the view, where it was built: equal ones elsewhere look the same
    // By the vertex numbers of the solid, in the system of the view. A placed copy adds its own
    // shift to them later.
    std::vector<Vector_c> points;
    Blinds_s blinds;             // its faces that look at the viewer
    std::vector<Line_s> lines;   // edges that are no points, and no creases of something round
    std::vector<Line_s> before;  // those of them that it doesn't hide itself, once it is asked for
    bool isBeforeKnown = false;
};

// The top flange of a beam hides all that its other faces do.
void leaveOutCovered(Blinds_s& blinds) {
    const auto sizeOf = [](const Blind_s& face) { return (face.xmax - face.xmin) * (face.ymax - face.ymin); };
    const auto largest = std::ranges::max_element(blinds.faces, {}, sizeOf);
    if (largest == blinds.faces.end()) return;
    // A copy, because erasing moves the faces. The span of its sides stays valid, since `sides`
    // isn't touched.
    const Blind_s cover = *largest;
    const std::span<const Side_s> rim = blinds.SidesOf(cover);
    const auto isInside = [&](double x, double y) {  // of a convex outline
        // Signed distances from the lines of all sides. A point inside has them all of one sign,
        // whichever way the outline runs.
        double least = 0, most = 0;
        for (const auto& [ax, ay, bx, by] : rim) {
            const double away = ((bx - ax) * (y - ay) - (by - ay) * (x - ax)) / std::max(std::hypot(bx - ax, by - ay), 1e-9);
            least = std::min(least, away);
            most = std::max(most, away);
        }
        return least > -1e-6 || most < 1e-6;
    };
    // If a corner of the cover fails its own test, the outline is not convex or has a hole. Then
    // corners would prove nothing about the area between them, and no face is left out.
    if (!std::ranges::all_of(rim, [&](const Side_s& side) { return isInside(side.ax, side.ay); })) return;
    // Inside a convex outline and between two planes, the corners speak for the whole face. The
    // cover survives, as it is not before itself. Sides of erased faces stay in the list, so the
    // indices of the others still hold.
    std::erase_if(blinds.faces, [&](const Blind_s& face) {
        return std::ranges::all_of(blinds.SidesOf(face), [&](const Side_s& side) {
            const double z = face.z0 + face.zx * side.ax + face.zy * side.ay;
            return isInside(side.ax, side.ay) && cover.z0 + cover.zx * side.ax + cover.zy * side.ay > z + 1e-6;
        });
    });
}

// Seen edgewise, the triangles of a warped face look to either side by turns: what counts is how it runs as a whole.
std::vector<char> smoothWarped(const Solid_c& solid, const std::vector<double>& towards, std::vector<char> front) {
    // A triangle on a curved surface.
    const auto isOfWarped = [&](int face) {
        const Face_s& one = solid.faces[size_t(face)];
        return one.surface && one.loopCount == 1 && solid.loops[size_t(one.firstLoop)].vertices.size() == 3;
    };
    constexpr double slightly = 0.02;
    std::vector<double> sums(towards.size());
    bool isAny = false;
    for (const Edge_s& edge : solid.edges) {
        if (edge.type != EdgeSmooth || !isOfWarped(edge.left) || !isOfWarped(edge.right)) continue;
        // Each triangle collects the values of its neighbours across smooth edges; the given
        // values stay unchanged, so the order of the edges has no influence.
        sums[size_t(edge.left)] += towards[size_t(edge.right)];
        sums[size_t(edge.right)] += towards[size_t(edge.left)];
        isAny = true;
    }
    // With two neighbours this is a mean in which the triangle itself counts twice, compared with
    // `slightly`. Own -0.01 and neighbours 0.1 and 0.1 give 0.18 > 0.08: it counts as looking at
    // the viewer although it turns away a little. A sum of zero, as without neighbours, keeps the
    // face's own answer.
    for (size_t i = 0; isAny && i < sums.size(); ++i)
        if (sums[i] != 0) front[i] = 2 * towards[i] + sums[i] > 4 * slightly;
    return front;
}

// Does the work that doesn't depend on where a copy of the solid lies: projects its points,
// collects the faces that can hide something and chooses the edges worth drawing. The faces come
// first, since an edge is judged by the two beside it.
Sight_s lookAt(const Solid_c& solid, const geoTransformation_t& view) {
    Sight_s seen;
    std::vector<double> towards;        // the viewer, by face
    std::vector<char> front, edgewise;  // of each face: it looks at the viewer; it is flat and seen as a line
    seen.points.reserve(solid.vertices.size());
    for (const Vector_c& p : solid.vertices) seen.points.push_back(geometry::TransformPoint(view.toLocal, p));
    for (const Face_s& face : solid.faces) {
        const Vector_c n = geometry::TransformDirection(view.toLocal, face.normal);
        towards.push_back(n.z);
        front.push_back(n.z > 1e-6);
        edgewise.push_back(!face.surface && std::abs(n.z) <= 1e-6);
        // Also keeps the divisions by n.z below within bounds.
        if (n.z < 1e-4) continue;  // seen edgewise it hides nothing
        const Vector_c& on = seen.points[size_t(solid.loops[size_t(face.firstLoop)].vertices[0])];
        // Solving the plane n * p = n * on for z gives the three coefficients. n = (0.6, 0, 0.8)
        // through (0, 0, 10) gives z0 = 10 and zx = -0.75. The box starts inside out and grows
        // with the corners; the solid's number is set when Blinds_s::Add places the face.
        Blind_s blind{0,      seen.blinds.sides.size(),   0,          1e300,     -1e300, 1e300, -1e300,
                      -1e300, geometry::Dot(n, on) / n.z, -n.x / n.z, -n.y / n.z};
        for (int l = 0; l < face.loopCount; ++l) {
            const std::vector<int>& corners = solid.loops[size_t(face.firstLoop + l)].vertices;
            // Starting from the last corner closes the loop. Each side begins at its own corner,
            // so a walk over the sides meets all corners.
            const Vector_c* before = &seen.points[size_t(corners.back())];
            for (const int vertex : corners) {
                const Vector_c& p = seen.points[size_t(vertex)];
                seen.blinds.sides.push_back({p.x, p.y, before->x, before->y});
                before = &p;
                blind.xmin = std::min(blind.xmin, p.x);
                blind.xmax = std::max(blind.xmax, p.x);
                blind.ymin = std::min(blind.ymin, p.y);
                blind.ymax = std::max(blind.ymax, p.y);
                blind.zmax = std::max(blind.zmax, p.z);
            }
        }
        blind.endOfSides = seen.blinds.sides.size();
        seen.blinds.faces.push_back(blind);
    }
    leaveOutCovered(seen.blinds);
    const std::vector<char> asWhole = smoothWarped(solid, towards, front);
    for (size_t i = 0; i < solid.edges.size(); ++i) {
        const Edge_s& edge = solid.edges[i];
        const bool left = front[size_t(edge.left)], right = front[size_t(edge.right)];
        const bool isLine = edgewise[size_t(edge.left)] || edgewise[size_t(edge.right)];
        const bool isSeenAlike = asWhole[size_t(edge.left)] == asWhole[size_t(edge.right)];
        // A smooth or tangent edge is drawn where one face looks at the viewer and the other away,
        // where a flat face beside it is seen as a line, or, if tangent, as the toe of a flange.
        // Edges of other types pass regardless.
        if ((edge.type == EdgeSmooth || edge.type == EdgeTangent) && isSeenAlike && !isLine &&
            !(edge.type == EdgeTangent && isToe(solid, edge, view)))
            continue;  // no outline from here
        const Vector_c &a = seen.points[size_t(edge.a)], &b = seen.points[size_t(edge.b)];
        // With both faces turned away, the solid itself stands before the edge, which saves the
        // search among its own faces later.
        if (std::hypot(b.x - a.x, b.y - a.y) >= near) seen.lines.push_back({int(i), !left && !right});  // else seen as a point
    }
    return seen;
}

// Finds the pieces of an edge that are hidden: by other solids, and by its own.
class HiddenPieces_c {
public:
    // The grid is built here, so `blinds` must be complete by now. All three arguments are kept by
    // reference and have to outlive this object.
    HiddenPieces_c(const Blinds_s& blinds, const HiddenLine_s& settings, const HidingRules_s& rules)
        : blinds(blinds), settings(settings), rules(rules), grid(blinds.faces) {}

    // Results of the last Divide, united and as places 0…1 of the whole line; the next call
    // overwrites them.
    Pieces_t byOthers, byItself;

    // Behind: its own solid stands before all of it. Together: nobody asks what hides it.
    void Divide(const Vector_c& a, const Vector_c& b, int solid, bool isBehind, bool together) {
        byOthers.clear();
        byItself.clear();
        if (!settings.use) return;
        if (isBehind) byItself = {{0, 1}};
        // A line behind its own solid is already hidden as a whole. Other solids are searched for
        // it only if the settings tell the two kinds apart.
        if (!isBehind || settings.own)
            grid.Along(a, b, [&](double from, double to, const std::vector<Grid_c::Entry_s>& faces) {
                DividePiece(a + (b - a) * from, a + (b - a) * to, faces, solid, isBehind, together);
                // From places within the cell's piece to places of the line: in the piece
                // 0.25–0.75 a hidden 0.5–1 becomes 0.5–0.75.
                for (const auto& [pieces, all] : {std::pair(&pieceByOthers, &byOthers), {&pieceByItself, &byItself}})
                    for (const auto& [t0, t1] : *pieces) all->emplace_back(from + (to - from) * t0, from + (to - from) * t1);
            });
        unite(byOthers);
        unite(byItself);
    }

private:
    void DividePiece(const Vector_c& p, const Vector_c& q, const std::vector<Grid_c::Entry_s>& faces, int solid, bool isBehind,
                     bool together) {
        pieceByOthers.clear();
        pieceByItself.clear();
        // Uniting waits until the list has doubled since the last time, so that many small faces
        // don't cause a sort for each one. The first find is united at once.
        size_t manyByOthers = 1, manyByItself = 1;  // from here on it is worth uniting them
        for (const auto& [number, zmax] : faces) {
            const Blind_s& blind = blinds.faces[size_t(number)];
            if (zmax - rules.depth < std::min(p.z, q.z)) return;  // all others lie farther back
            const bool isOwn = blind.solid == solid;
            // `hides` is asked with the hiding solid first and the hidden one second; without such
            // a function any solid may hide any other. Own faces are skipped for a line that is
            // known to lie behind them.
            if ((isOwn && isBehind) || (rules.hides && !rules.hides(size_t(blind.solid), size_t(solid)))) continue;
            // Where nobody tells the kinds apart, own faces go into the list of the others, so
            // that together they can reach the early end below.
            const bool isByItself = isOwn && settings.own && !together;
            Pieces_t& hidden = isByItself ? pieceByItself : pieceByOthers;
            size_t& many = isByItself ? manyByItself : manyByOthers;
            if (isAll(hidden)) continue;
            hide(blind, blinds.SidesOf(blind), rules.depth, p, q, places, hidden);
            if (hidden.size() < many) continue;
            unite(hidden);
            many = 2 * hidden.size();
            // What others hide takes precedence in addStretches, so own faces could add nothing
            // more.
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

// Drops once the edges that a solid hides completely by itself, so that its copies needn't try
// them again. The answer is kept with the sight, hence settings and depth must stay the same as
// long as the sight lives.
const std::vector<Line_s>& linesBefore(Sight_s& sight, const Solid_c& solid, const HiddenLine_s& settings, double depth) {
    if (std::exchange(sight.isBeforeKnown, true)) return sight.before;
    // Needs a name: the divider keeps a reference to it.
    const HidingRules_s alone{{}, depth};
    HiddenPieces_c divided(sight.blinds, settings, alone);
    for (const Line_s& line : sight.lines) {
        if (line.isBehind) continue;
        const Edge_s& edge = solid.edges[size_t(line.edge)];
        // The faces in a sight all bear the number 0, so 0 makes them the edge's own. As nobody
        // asks who hides, the finds are in `byOthers`.
        divided.Divide(sight.points[size_t(edge.a)], sight.points[size_t(edge.b)], 0, line.isBehind, true);
        if (!isAll(divided.byOthers)) sight.before.push_back(line);
    }
    return sight.before;
}

// The stretches of an edge that look alike. Hidden ones only where the settings want them.
void addStretches(const PlacedSolid_s& placed, const Edge_s& edge, const HiddenPieces_c& divided, const HiddenLine_s& settings,
                  std::vector<double>& ends, std::vector<HiddenEdge_s>& result) {
    // All ends of both lists cut the edge; between two of them its look is constant, and the
    // middle decides.
    ends = {0, 1};
    for (const Pieces_t* pieces : {&divided.byOthers, &divided.byItself})
        for (const auto& [from, to] : *pieces) {
            ends.push_back(from);
            ends.push_back(to);
        }
    std::ranges::sort(ends);
    const auto& [solid, by] = placed.like;
    // The result is in the system of the solids, not of the view. Places 0…1 found in the picture
    // hold here too, because the view keeps proportions along a line.
    const Vector_c from = solid->vertices[size_t(edge.a)] + by, way = solid->vertices[size_t(edge.b)] + by - from;
    const size_t first = result.size();
    for (size_t i = 0; i + 1 < ends.size(); ++i) {
        if (ends[i + 1] - ends[i] < 1e-9) continue;
        const double t = (ends[i] + ends[i + 1]) / 2;
        // A stretch hidden both ways counts as hidden by others.
        const bool isBehindOthers = within(divided.byOthers, t), isBehindOwn = !isBehindOthers && within(divided.byItself, t);
        const bool isVisible = !isBehindOthers && !isBehindOwn, isByItself = settings.own && isBehindOwn;
        if (!isVisible && !(settings.hidden && placed.areHiddenWanted)) continue;
        const Vector_c p = from + way * ends[i], q = from + way * ends[i + 1];
        // Taken anew for each stretch, since adding to the vector may move it. `first` keeps
        // stretches of an earlier edge from being lengthened.
        HiddenEdge_s* last = result.size() > first ? &result.back() : nullptr;
        // Joins cuts that changed nothing, such as the end of an own piece behind another solid.
        // The distance matters: a hidden stretch that was left out may lie between two visible
        // ones.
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
    // A null solid keeps its entry and is passed over later.
    for (const Solid_t& solid : all) placed.push_back({solid, solid ? solid->object : 0});
    // A cancelled run gives an empty list, not the lines found so far.
    return HiddenLinesBetween(placed, view, settings, {}, take, cancelled) ? lines : std::vector<HiddenEdge_s>();
}

// Works in two passes, because any solid may hide edges of any other: first the faces of all
// solids are gathered, then the edges are divided solid by solid. Returns false when cancelled;
// what `take` has received by then is not called back.
bool HiddenLinesBetween(std::span<const PlacedSolid_s> all, const geoTransformation_t& view, const HiddenLine_s& settings,
                        const HidingRules_s& rules, const std::function<void(std::span<HiddenEdge_s>)>& take,
                        const std::function<bool()>& cancelled) {
    // Solids that share one shape at several places are looked at once. Pointers to the values
    // stay valid while the map grows, so `seen` may hold them.
    std::unordered_map<const Solid_c*, Sight_s> sights;
    std::vector<Sight_s*> seen;  // of each solid; null: there is none
    Blinds_s blinds;
    // A shift is turned like a direction; the origin of the view must not enter it.
    const auto wayTo = [&view](const Like_s& like) { return geometry::TransformDirection(view.toLocal, like.by); };
    for (size_t s = 0; s < all.size(); ++s) {
        const Like_s& like = all[s].like;
        Sight_s*& sight = seen.emplace_back(nullptr);
        // The null entry stays, so that `seen` and `all` keep the same numbering.
        if (!like) continue;
        const auto [known, isNew] = sights.try_emplace(like.solid.get());
        if (isNew) known->second = lookAt(*like.solid, view);
        sight = &known->second;
        blinds.Add(sight->blinds, int(s), wayTo(like));
    }

    std::vector<HiddenEdge_s> own;
    std::vector<double> ends;
    HiddenPieces_c divided(blinds, settings, rules);
    size_t asked = 0;
    const auto isCancelled = [&](size_t edges) {
        // Asks once per full batch and carries the rest over: if a batch were 100 edges, 250 would
        // ask twice and leave 50.
        for (asked += edges; asked >= edgesBetweenQuestions; asked -= edgesBetweenQuestions)
            if (cancelled && cancelled()) return true;
        return false;
    };
    for (size_t s = 0; s < all.size(); ++s) {
        if (!seen[s]) continue;
        const Solid_c& solid = *all[s].like.solid;
        const Vector_c by = wayTo(all[s].like);
        const bool areHiddenWanted = settings.hidden && all[s].areHiddenWanted;
        // The shortened list fits only if hidden edges are not wanted and the rules let the solid
        // hide itself; otherwise all its lines are needed.
        const bool hidesItself = settings.use && !areHiddenWanted && (!rules.hides || rules.hides(s, s));
        const std::vector<Line_s>& lines = hidesItself ? linesBefore(*seen[s], solid, settings, rules.depth) : seen[s]->lines;
        own.clear();
        for (const auto& [number, isBehind] : lines) {
            const Edge_s& edge = solid.edges[size_t(number)];
            if (isCancelled(1)) return false;
            if (isBehind && settings.use && !areHiddenWanted) continue;
            // Without hidden edges it makes no difference who hides a stretch, so own faces and
            // others are counted together.
            divided.Divide(seen[s]->points[size_t(edge.a)] + by, seen[s]->points[size_t(edge.b)] + by, int(s), isBehind, !areHiddenWanted);
            addStretches(all[s], edge, divided, settings, ends, own);
        }
        // Edges dropped beforehand count as well, so that solids with few lines to divide still
        // lead to a question now and then.
        if (isCancelled(solid.edges.size() - lines.size())) return false;
        // Called once per solid that is there, even with no lines. The buffer is used again for
        // the next one, so `take` must copy what it wants to keep.
        take(own);
    }
    return true;
}

}  // namespace solids

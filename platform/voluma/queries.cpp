/*
 * Finished solids are measured, cut, compared and combined here. Points that callers pass or get
 * back are mostly in the local system and are converted on entry and exit, while the solids
 * themselves are global; work on meshes first moves the bodies near the origin to keep digits.
 * Overlap is tested from cheap to dear: boxes, a dividing face, a ball that fits into both, and at
 * last a Boolean whose result is split into shells and measured. Distances ask for overlap first,
 * because the gap between two surfaces doesn't tell whether one body lies in the other.
 */
#include "voluma/queries.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>

#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "voluma/mesh.h"
#include "voluma/overlap.h"
#include "voluma/pieces.h"
#include "voluma/plane_areas.h"
#include "voluma/query_interface.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;
using geometry::Extrema_c;
using geometry::GapBetween;
using geometry::Length;
using geometry::Normalised;
using geometry::ToGlobal;
using geometry::ToLocal;

namespace {

const Vector_c& at(const Solid_c& solid, int vertex) { return solid.vertices[size_t(vertex)]; }

// The outer loop is enough, since holes lie within it.
Extrema_c boxOf(const Face_s& face) {
    Extrema_c box;
    for (const int v : face.solid->loops[size_t(face.firstLoop)].vertices) box.Add(at(*face.solid, v));
    return box;
}

// Position of a point of its plane to a face: 1 inside, 0 on its edge, -1 outside.
int positionIn(const Face_s& face, const Vector_c& p) {
    const Solid_c& solid = *face.solid;
    const Vector_c& n = face.normal;
    // The axis along which the normal is longest is dropped, so that the face never shrinks to a
    // line in the projection. For the normal (0.1, 0.2, 0.97) that is z, and u and v become x and
    // y.
    const int drop =
        std::fabs(n.x) > std::fabs(n.y) ? (std::fabs(n.x) > std::fabs(n.z) ? 0 : 2) : (std::fabs(n.y) > std::fabs(n.z) ? 1 : 2);
    const int u = (drop + 1) % 3, v = (drop + 2) % 3;
    const auto c = [](const Vector_c& q, int axis) { return (&q.x)[axis]; };
    const auto isBeyond = [&](const Vector_c& a, const Vector_c& b, int axis) {  // far from the edge, which is quickly told
        const auto [low, high] = std::minmax({c(a, axis), c(b, axis)});
        return c(p, axis) < low - 2 * tolerance || c(p, axis) > high + 2 * tolerance;
    };
    bool inside = false;
    for (int l = 0; l < face.loopCount; ++l) {
        const auto& loop = solid.loops[size_t(face.firstLoop + l)].vertices;
        for (size_t i = 0, j = loop.size() - 1; i < loop.size(); j = i++) {
            const Vector_c &a = at(solid, loop[i]), &b = at(solid, loop[j]);
            // Being near any edge, of a hole too, settles the answer as 0, whatever has been
            // counted so far. So the count below decides only for points that are clear of all
            // edges.
            if (!isBeyond(a, b, u) && !isBeyond(a, b, v) && geometry::DistanceToSegment(p, a, b) < tolerance) return 0;
            // Counts the edges that a ray towards larger u crosses; an odd number means inside,
            // and a hole adds its own crossing. Comparing with > on both ends counts a corner
            // between two edges once, and leaves out edges level with the ray, for which the
            // division would be by zero.
            if ((c(a, v) > c(p, v)) != (c(b, v) > c(p, v)) &&
                c(p, u) < (c(b, u) - c(a, u)) * (c(p, v) - c(a, v)) / (c(b, v) - c(a, v)) + c(a, u))
                inside = !inside;
        }
    }
    return inside ? 1 : -1;
}

Extrema_c boxOf(const Vector_c& a, const Vector_c& b) {
    Extrema_c box;
    box.Add(a);
    box.Add(b);
    return box;
}
Extrema_c boxOf(const Edge_s& edge) { return boxOf(at(*edge.solid, edge.a), at(*edge.solid, edge.b)); }

// Those of its faces or edges that may be nearer to a box than `reach`
template <class Piece>
class PiecesNear_c {
public:
    // Keeps pointers into `all`, which must therefore outlive this object and stay unchanged.
    PiecesNear_c(const std::vector<Piece>& all, const Extrema_c& other, double reach) : index(chosen(all, other, reach)) {}

    // The distance is a reference because callers pass the very variable that their `ask` lowers
    // while the search runs.
    void FindNearer(const Extrema_c& box, const double& distance, const std::function<void(const Piece&)>& ask) const {
        index.FindNearer(box, distance, [&](uint32_t i) { ask(*pieces[i]); });
    }

private:
    std::vector<Extrema_c> chosen(const std::vector<Piece>& all, const Extrema_c& other, double reach) {
        std::vector<Extrema_c> boxes;
        for (const Piece& piece : all) {
            Extrema_c box = boxOf(piece);
            box.Grow(tolerance);
            // Boxes and pieces are filled in step, so that a number from the index is also the
            // place in `pieces`.
            if (GapBetween(box, other) >= reach) continue;
            boxes.push_back(box);
            pieces.push_back(&piece);
        }
        return boxes;
    }

    // Has to stay declared before `index`: members are constructed in this order, and the
    // initialiser of `index` calls chosen(), which fills this list.
    std::vector<const Piece*> pieces;
    geoBoxIndex_c index;
};

// Between surfaces that don't go through each other the shortest way runs from edge to edge or
// from a corner to a face, so these pairs are tried. `best` starts as the caller's limit and only
// shrinks; when nothing is nearer, the limit itself comes back.
double surfaceDistance(const Solid_c& s, const Solid_c& t, double best, double enough = 0) {  // not exact above `best` and below `enough`
    const PiecesNear_c others(t.edges, s.box, best);
    for (const Edge_s& edge : s.edges) {
        // With the default of 0 this never stops early, since no distance is negative.
        if (best < enough) return best;
        Extrema_c box = boxOf(edge);
        box.Grow(tolerance);
        if (GapBetween(box, t.box) >= best) continue;
        others.FindNearer(box, best, [&](const Edge_s& other) {
            best = std::min(best, geometry::DistanceOfSegments(at(s, edge.a), at(s, edge.b), at(t, other.a), at(t, other.b)));
        });
    }
    const auto toFaces = [&](const Solid_c& from, const Solid_c& to) {
        const PiecesNear_c faces(to.faces, from.box, best);
        for (const Vector_c& p : from.vertices) {
            if (best < enough) return;
            const Extrema_c point{p, p};
            if (GapBetween(point, to.box) >= best) continue;
            faces.FindNearer(point, best, [&](const Face_s& face) {
                const double d = Dot(face.normal, p) - face.distance;
                // The foot of the perpendicular has to lie on the face or its edge; otherwise the
                // nearest point is on an edge, which the neighbouring pairs cover.
                if (std::fabs(d) < best && positionIn(face, p - face.normal * d) >= 0) best = std::fabs(d);
            });
        }
    };
    toFaces(s, t);
    toFaces(t, s);
    return best;
}

// Sums the pyramids from 0 over each face: a cube of edge 2 around 0 gives six times 4 * 1 / 3,
// which is 8. The mesh must be closed. A shell whose faces look inward, a cavity, comes out
// negative, and several callers here tell cavities by that.
double volumeOf(const Mesh_s& mesh) {
    double volume = 0;
    for (const Polygon_s& polygon : mesh.polygons) volume += AreaSize(AreaOf(mesh, polygon), polygon.normal) * polygon.distance / 3;
    return volume;
}

// Tries the normal of each face and takes the least extent of all points along it: a box of 10 by
// 20 by 3 gives 3. Without polygons the result stays at the largest double.
double widthOf(const Mesh_s& mesh) {
    constexpr double big = std::numeric_limits<double>::max();
    double width = big;
    for (const Polygon_s& polygon : mesh.polygons) {
        double low = big, high = -big;
        for (const Vector_c& p : mesh.points) {
            const double height = Dot(polygon.normal, p);
            low = std::min(low, height);
            high = std::max(high, height);
        }
        width = std::min(width, high - low);
    }
    return width;
}

Vector_c originOf(const Solid_t& s) { return (s->box.min + s->box.max) / 2; }

std::vector<Mesh_s> shellsOf(const Mesh_s& mesh) {  // faces that hang together
    // Each point leads to another one of its shell until a root leads to itself; root() shortens
    // the chains as it walks them. All corners of a polygon, those of its holes too, are joined to
    // its first corner, so polygons that share a point end up with one root.
    std::vector<int> to(mesh.points.size());
    std::iota(to.begin(), to.end(), 0);
    const auto root = [&](int v) {
        while (to[size_t(v)] != v) v = to[size_t(v)] = to[size_t(to[size_t(v)])];
        return v;
    };
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (const int v : loop) to[size_t(root(v))] = root(polygon.loops[0][0]);
    // One place for each point, filled only at the roots; the empty ones are erased at the end.
    std::vector<Mesh_s> shells(mesh.points.size());
    // One table serves all shells, because a point belongs to just one of them.
    std::vector<int> numbers(mesh.points.size(), -1);
    for (Polygon_s polygon : mesh.polygons) {
        Mesh_s& shell = shells[size_t(root(polygon.loops[0][0]))];
        for (auto& loop : polygon.loops)
            for (int& v : loop) {
                int& number = numbers[size_t(v)];
                if (number < 0) {
                    number = int(shell.points.size());
                    shell.points.push_back(mesh.points[size_t(v)]);
                }
                v = number;
            }
        shell.polygons.push_back(std::move(polygon));
    }
    std::erase_if(shells, [](const Mesh_s& shell) { return shell.polygons.empty(); });
    return shells;
}

// What two bodies have in common. The pieces of a bolt or a weld go through each other, so they are taken one by one, unless one of them is
// a cavity.
bool commonVolume(Mesh_s& a, const Mesh_s& b) {
    // A cavity means nothing without the body around it, so one negative shell is enough to keep
    // the whole mesh together.
    const auto piecesOf = [](const Mesh_s& mesh) {
        std::vector<Mesh_s> shells = shellsOf(mesh);
        if (std::ranges::any_of(shells, [](const Mesh_s& shell) { return volumeOf(shell) < 0; })) shells = {mesh};
        return shells;
    };
    const std::vector<Mesh_s> others = piecesOf(b);
    std::vector<Extrema_c> boxes;
    for (const Mesh_s& other : others) boxes.push_back(BoxOf(other));
    Mesh_s all;
    for (const Mesh_s& piece : piecesOf(a)) {
        const Extrema_c box = BoxOf(piece);
        for (size_t i = 0; i < others.size(); ++i) {
            if (!box.Overlaps(boxes[i])) continue;
            // A fresh copy for each partner, because Combine puts the result in place of its first
            // mesh.
            Mesh_s common = piece;
            if (!Combine(common, others[i], BooleanCommon)) return false;
            Append(all, common);
        }
    }
    // Only now is `a` replaced, so a Boolean that fails leaves it as it was.
    a = std::move(all);
    return true;
}

// Both meshes are moved by the origin of `s`, or they would no longer lie rightly to each other.
// The result takes over the object and flags of `s`. Null when the Boolean fails or its mesh makes
// no solid; the reason isn't passed on.
Solid_t combined(const Solid_t& s, const Solid_t& t, Boolean_e operation) {
    const Vector_c origin = originOf(s);
    Mesh_s mesh = MeshOf(*s, origin);
    if (!Combine(mesh, MeshOf(*t, origin), operation)) return nullptr;
    return SolidOf(std::move(mesh), origin, s->object, s->flags, nullptr);
}

struct Hit_s {  // of a line with a face
    double at;
    // The line runs against the face's outward normal there.
    bool entry;
};

// Is it in the material there? It is where it leaves that next. What it only touches on its way tells nothing.
bool leavesAfter(const Solid_c& s, const Vector_c& a, const Vector_c& way, double place) {
    std::vector<Hit_s> hits;
    for (const Face_s& face : s.faces) {
        const double slope = Dot(face.normal, way);
        if (std::fabs(slope) < 1e-9) continue;
        const double t = (face.distance - Dot(face.normal, a)) / slope;
        if (t > place + tolerance && positionIn(face, a + way * t) >= 0) hits.push_back({t, slope < 0});
    }
    std::ranges::sort(hits, {}, &Hit_s::at);
    // Hits are taken in groups that end at `tolerance` from their first one. A group with both an
    // entry and an exit is an edge that is only grazed, and the next group is asked: entry and
    // exit at 5, then an exit at 9, gives true.
    for (size_t i = 0, end = 0; i < hits.size(); i = end) {
        bool entry = false, exit = false;
        for (; end < hits.size() && hits[end].at - hits[i].at < tolerance; ++end) (hits[end].entry ? entry : exit) = true;
        if (entry != exit) return exit;
    }
    return false;
}

}  // namespace

bool GetSolidExtrema(const Solid_t& s, Extrema_c& box) {
    if (!s) return false;
    Extrema_c found;
    // Corner by corner, because the box in global axes would come out too large in a system that
    // is turned.
    for (const Vector_c& p : s->vertices) found.Add(ToLocal(p));
    box = found;
    return true;
}

// Each loop is split into a fan of triangles from its first corner, and each triangle makes a
// tetrahedron with the origin. All of these have signs, so holes, hollow corners and parts seen
// from behind cancel by themselves. The moment is volume times centre of gravity, so whoever wants
// the centre divides by the volume. A null solid gives an empty mass.
Mass_s GetMass(const Solid_t& s) {
    Mass_s mass;
    if (!s) return mass;
    const Vector_c origin = originOf(s);  // near the body, so that far-away ones are as precise
    Vector_c moment;
    for (const Face_s& face : s->faces)
        for (int l = 0; l < face.loopCount; ++l) {
            const auto& loop = s->loops[size_t(face.firstLoop + l)].vertices;
            const Vector_c a = at(*s, loop[0]) - origin;
            for (size_t i = 1; i + 1 < loop.size(); ++i) {
                const Vector_c b = at(*s, loop[i]) - origin, c = at(*s, loop[i + 1]) - origin;
                const double volume = Dot(a, Cross(b, c)) / 6;
                mass.volume += volume;
                // The centre of a tetrahedron with one corner at 0 is (a + b + c) / 4.
                moment += (a + b + c) * (volume / 4);
                mass.area += Dot(Cross(b - a, c - a), face.normal) / 2;
            }
        }
    // Moves the moment from the local origin back to the global one; the volume and the area don't
    // depend on it.
    mass.moment = moment + origin * mass.volume;
    return mass;
}

// Finds where the line meets faces, sorts these places, merges those that are nearly one and walks
// along them to add up the length in the material. The points come in order from `from` to `to`,
// in the local system. False means that there are no points, yet `inside` can still be the full
// length: that is a line that lies wholly in the material.
bool IntersectLine(const Solid_t& s, const Vector_c& from, const Vector_c& to, std::vector<Vector_c>& points, double* inside) {
    points.clear();
    if (inside) *inside = 0;
    const Vector_c first = ToGlobal(from), last = ToGlobal(to), way = Normalised(last - first);
    if (!s || !std::isfinite(Length(last - first)) || Length(last - first) < tolerance) return false;
    // Places count from the point of the line beside the body: counted from a far end, they would lose their digits.
    const Vector_c middle = originOf(s), nearer = Length(first - middle) < Length(last - middle) ? first : last;
    // The foot of the perpendicular from the middle of the body. For a line from x = 0 to 1000 and
    // a body around x = 700, `begin` is -700 and `finish` is 300.
    const Vector_c a = nearer + way * Dot(middle - nearer, way);
    const double begin = Dot(first - a, way), finish = Dot(last - a, way);
    std::vector<Hit_s> hits;
    Hit_s beyond{INFINITY, true};  // the first one behind the end
    bool doesTouchBeyond = false;  // an edge of the body, which it neither enters nor leaves there
    for (const Face_s& face : s->faces) {
        const double slope = Dot(face.normal, way);
        if (std::fabs(slope) < 1e-9) continue;  // its neighbours tell where the line meets it
        const double t = (face.distance - Dot(face.normal, a)) / slope;
        const bool isBeyond = t > finish + tolerance;
        // The costly positionIn comes last. Hits behind the end matter only for the length inside,
        // and only as long as none nearer is known.
        if (t < begin - tolerance || (isBeyond && (!inside || t > beyond.at + tolerance)) || positionIn(face, a + way * t) < 0) continue;
        const bool isEntry = slope < 0;
        if (!isBeyond) {
            hits.push_back({t, isEntry});
            continue;
        }
        // True once an entry and an exit have been found at the same nearest place; a hit that is
        // clearly nearer starts anew. At first beyond.at is infinite, so the first hit never
        // counts as such a touch.
        doesTouchBeyond = std::fabs(t - beyond.at) <= tolerance && (doesTouchBeyond || beyond.entry != isEntry);
        beyond = {std::min(t, beyond.at), isEntry};
    }
    // Without a hit on the way the line is wholly in or wholly out. An exit as the next hit behind
    // the end means in; where only an edge is touched there, the hits farther on have to tell.
    if (hits.empty() && inside && (doesTouchBeyond ? leavesAfter(*s, a, way, finish) : !beyond.entry))
        *inside = finish - begin;  // all of it is in the material
    std::ranges::sort(hits, {}, &Hit_s::at);
    // An exit without an entry: the line starts in the material, or bodies go through each other.
    Extrema_c around = s->box;
    around.Grow(tolerance);
    // From here an exit without an entry is measured. A start far from the body cannot lie in the
    // material, so then nothing is counted before the first hit.
    double left = around.Contains(first) || hits.empty() ? begin : hits[0].at, entered = 0;
    bool in = false;
    for (size_t i = 0; i < hits.size();) {  // hits at one place are one: an edge or corner belongs to several faces
        size_t end = i;
        bool entry = false, exit = false;
        for (; end < hits.size() && hits[end].at - hits[i].at < tolerance; ++end) (hits[end].entry ? entry : exit) = true;
        // Hits up to `tolerance` outside the ends were accepted above and are put onto the ends
        // here.
        const double place = std::clamp(hits[i].at, begin, finish);
        points.push_back(ToLocal(a + way * place));
        // Entry and exit at one place leave the state as it is, though the point is reported. Two
        // bodies through each other with entries at 0 and 5 and exits at 8 and 10 give 8 at the
        // first exit and 10 - 8 = 2 at the second, together 10.
        if (entry != exit) {
            if (entry && !in) entered = place;
            if (exit && inside) *inside += place - (in ? entered : left);
            if (exit) left = place;
            in = entry;
        }
        i = end;
    }
    // The line ends in the material, so the last stretch has no exit that would add it.
    if (in && inside && around.Contains(last)) *inside += finish - entered;
    return !points.empty();
}

Section_s IntersectPlane(const Solid_t& s, const Vector_c p[3]) {
    Section_s result;
    if (!s) return result;
    const Vector_c a = ToGlobal(p[0]), b = ToGlobal(p[1]), c = ToGlobal(p[2]), normal = Normalised(Cross(b - a, c - a));
    // Three points in one line span no plane; the result is empty then.
    if (Length(normal) < 0.5) return result;
    const Vector_c origin = originOf(s);
    Mesh_s mesh = MeshOf(*s, origin);
    const double distance = Dot(normal, a - origin);
    // In the plane of a face there is material on one side only: the larger section is that face.
    MeshSection_s section = Section(mesh, normal, distance, -1), other = Section(mesh, normal, distance, 1);
    if (AreaSize(AreaOf(other), normal) > AreaSize(AreaOf(section), normal) + 1e-6) section = std::move(other);

    Mesh_s flat;  // to sort the loops into outlines and holes
    std::vector<std::vector<int>> loops;
    std::vector<SectionLoop_s> made;
    for (const auto& loop : section.loops) {
        SectionLoop_s converted;
        for (size_t i = 0; i < loop.points.size(); ++i) {
            const size_t before = (i + loop.points.size() - 1) % loop.points.size(), after = (i + 1) % loop.points.size();
            const Vector_c in = loop.points[i] - loop.points[before], out = loop.points[after] - loop.points[i];
            // The cross product divided by the longer piece tells how far the shorter one strays
            // from its direction, here less than 0.001 mm. With pieces of 10 and 2 mm and a bend
            // of 0.0001 that is 0.0002, and the corner goes.
            const bool straight = Length(Cross(in, out)) < tolerance / 10 * std::max(Length(in), Length(out));
            // On faces that belong to a surface, the corner stays although it is straight. Where
            // one is dropped, the edge from the last kept corner simply runs on.
            if (straight && !s->faces[size_t(loop.polygons[i])].surface) continue;
            converted.points.push_back(ToLocal(loop.points[i] + origin));
            // Takes the polygon's number in the mesh as the number of the face, so MeshOf has to
            // keep the faces in the solid's order.
            converted.edges.push_back({&s->faces[size_t(loop.polygons[i])]});
        }
        if (converted.points.size() < 3) continue;
        std::vector<int> numbers;
        // The untrimmed loop goes in, with points of its own even where loops meet, so that its
        // first number is found in no other loop.
        for (const Vector_c& q : loop.points) {
            numbers.push_back(int(flat.points.size()));
            flat.points.push_back(q);
        }
        loops.push_back(std::move(numbers));
        made.push_back(std::move(converted));
    }
    Polygon_s like;
    like.normal = normal;
    std::vector<int> firsts;
    // Noted before the loops are moved away: below, the first number of a loop leads back to its
    // converted form, whatever order GroupLoops gives.
    for (const auto& loop : loops) firsts.push_back(loop[0]);
    std::vector<Polygon_s> polygons;
    GroupLoops(flat, std::move(loops), like, polygons);
    for (const Polygon_s& polygon : polygons) {
        // Such a polygon is a hole that has no outline around it.
        if (Dot(polygon.normal, normal) < 0) continue;
        result.polygons.emplace_back();
        for (const auto& loop : polygon.loops)
            result.polygons.back().loops.push_back(made[size_t(std::ranges::find(firsts, loop[0]) - firsts.begin())]);
    }
    // The edges point to faces of this solid, so the handle goes along with them.
    result.solid = s;
    return result;
}

const Face_s* FaceOfSectionEdge(const SectionEdge_s& edge) { return edge.face; }

// Gives the first two faces in the solid's order that the point lies on. Within a face the second
// is null, on an edge there are two, and at a corner any further ones are left out.
std::pair<const Face_s*, const Face_s*> FacesAt(const Solid_t& s, const Vector_c& local) {
    std::pair<const Face_s*, const Face_s*> found{nullptr, nullptr};
    if (!s) return found;
    const Vector_c p = ToGlobal(local);
    for (const Face_s& face : s->faces) {
        if (std::fabs(Dot(face.normal, p) - face.distance) > tolerance || positionIn(face, p) < 0) continue;
        (found.first ? found.second : found.first) = &face;
        if (found.second) break;
    }
    return found;
}

// Looks for edges of `s` that lie along faces of `t`, not the other way round, so swapping the two
// gives other results. Each find is the stretch of an edge within a face, in the local system.
std::vector<Touch_s> FindTouching(const Solid_t& s, const Solid_t& t, double reach) {
    std::vector<Touch_s> found;
    if (!s || !t || GapBetween(s->box, t->box) > reach) return found;
    const Vector_c origin = originOf(t);
    const Mesh_s mesh = MeshOf(*t, origin);
    std::vector<Extrema_c> boxes;
    for (const Edge_s& edge : s->edges) boxes.push_back(boxOf(at(*s, edge.a), at(*s, edge.b)));  // who drew them may name no solid
    const geoBoxIndex_c edges(std::move(boxes));
    for (const Face_s& face : t->faces) {
        Extrema_c box = boxOf(face);
        box.Grow(reach + tolerance);
        const Polygon_s& polygon = mesh.polygons[size_t(face.index)];
        Area_t area;  // as soon as an edge lies there
        for (const uint32_t i : edges.Find(box)) {
            const Edge_s& edge = s->edges[i];
            const Vector_c a = at(*s, edge.a), b = at(*s, edge.b);
            const double da = Dot(face.normal, a) - face.distance, db = Dot(face.normal, b) - face.distance;
            // With both ends within reach of the plane, the whole edge between them is.
            if (std::fabs(da) > reach || std::fabs(db) > reach) continue;
            if (area.empty()) area = AreaOf(mesh, polygon);
            const PlaneAreas_c plane(polygon.normal, polygon.distance, Length(t->box.max - t->box.min) + Length(b - a) + reach);
            // The line is pressed into the face's plane on the way, so the points found lie in
            // that plane and may be up to `reach` away from the edge itself.
            for (const auto& line : plane.Inside({a - origin, b - origin}, area))
                if (line.size() > 1 && geometry::Distance(line.front(), line.back()) > tolerance)
                    found.push_back({&edge, &face, ToLocal(line.front() + origin), ToLocal(line.back() + origin)});
        }
    }
    return found;
}

// Whether something holds for all of many points, asked for one face after the other: where it doesn't, the same point mostly tells.
class All_c {
public:
    // Holds a reference, so the points must outlive it. For an empty list the iterator is the end,
    // which is why the call operator asks for that before it looks at it.
    explicit All_c(const std::vector<Vector_c>& points) : points(points), counterexample(points.begin()) {}

    template <class Holds>
    bool operator()(const Holds& holds) {
        if (points.empty()) return true;
        // The point that failed last time goes first: if one corner lies in front of many faces,
        // each further face costs one question instead of a search.
        if (!holds(*counterexample)) return false;
        const auto found = std::ranges::find_if_not(points, holds);
        if (found == points.end()) return true;
        counterexample = found;
        return false;
    }

private:
    const std::vector<Vector_c>& points;
    std::vector<Vector_c>::const_iterator counterexample;
};

// Does all of the first lie on one side of one of its faces, and all of the other one beyond? That tells most neighbours apart.
static bool isDividedByFace(const Solid_c& s, const Solid_c& t) {
    // The own side is held to 0.001 mm, the other body may reach 0.01 mm behind the face. With a
    // face at x = 10, a neighbour that starts at 9.995 is divided from it, one that starts at 9.98
    // is not.
    All_c allOfFirst(s.vertices), allOfOther(t.vertices);
    return std::ranges::any_of(s.faces, [&](const Face_s& face) {
        const auto height = [&](const Vector_c& p) { return Dot(face.normal, p) - face.distance; };
        return allOfOther([&](const Vector_c& p) { return height(p) > -tolerance; }) &&
               allOfFirst([&](const Vector_c& p) { return height(p) < tolerance / 10; });
    });
}

// How often the surface lies around a point: 0 outside, 2 where pieces of a bolt go through each other. Nothing if that can't be told.
static std::optional<int> windingAt(const Solid_c& s, const Vector_c& p) {
    // A skew direction, so that the ray seldom runs along faces or through edges of bodies that
    // are parallel to the axes.
    static const Vector_c way = Normalised({0.4213, 0.6871, 0.5921});
    int winding = 0;
    for (const Face_s& face : s.faces) {
        const double slope = Dot(face.normal, way), height = face.distance - Dot(face.normal, p);
        if (std::fabs(slope) < 1e-9 || height / slope < 0) continue;
        const int position = positionIn(face, p + way * (height / slope));
        // Through an edge, the ray could count both neighbours or none.
        if (position == 0) return {};
        // Leaving counts 1 and entering -1: from inside one piece there is one exit more than
        // entries, from inside two pieces two more.
        if (position > 0) winding += slope > 0 ? 1 : -1;
    }
    return winding;
}

// No face or edge may come nearer to the middle than the radius, and the middle itself must be in
// the material. Corners need no test, as they are ends of edges. When windingAt can't tell, its
// empty result compares as less than 0, so the answer is false.
static bool holdsBall(const Solid_c& s, const Vector_c& middle, double radius) {
    const auto isNear = [&](const Face_s& face) {
        const double height = Dot(face.normal, middle) - face.distance;
        return std::fabs(height) < radius && positionIn(face, middle - face.normal * height) >= 0;
    };
    return s.box.Contains(middle) && std::ranges::none_of(s.faces, isNear) &&
           std::ranges::none_of(s.edges,
                                [&](const Edge_s& e) { return geometry::DistanceToSegment(middle, at(s, e.a), at(s, e.b)) < radius; }) &&
           windingAt(s, middle) > 0;
}

// Where an edge of the first goes through a face of the other one, there is room for a ball in both unless one only scratches the other.
static bool shareBall(const Solid_c& s, const Solid_c& t) {
    constexpr double radius = 0.3, leastSlope = 0.1;  // what is smaller may be no more than surfaces that meet
    // Each try walks through all faces and edges of a body, so after ten without success the
    // question is left to the Boolean.
    int tries = 10;
    std::vector<Extrema_c> boxes;
    for (const Face_s& face : t.faces) boxes.push_back(boxOf(face));
    const geoBoxIndex_c faces(std::move(boxes));
    for (const Edge_s& edge : s.edges) {
        const Vector_c &a = at(s, edge.a), &b = at(s, edge.b), along = Normalised(b - a);
        Extrema_c box = boxOf(a, b);
        if (!box.Overlaps(t.box)) continue;
        box.Grow(tolerance);
        // Points from the edge into the body, halfway between its two faces, 0.6 mm long. At a
        // right-angled edge that is 0.42 mm below each face, enough for the radius of 0.3.
        const Vector_c aside = Normalised(s.faces[size_t(edge.left)].normal + s.faces[size_t(edge.right)].normal) * (-2 * radius);
        for (const uint32_t i : faces.Find(box)) {
            const Face_s& face = t.faces[i];
            const double heightA = Dot(face.normal, a) - face.distance, heightB = Dot(face.normal, b) - face.distance;
            const double slope = Dot(face.normal, along);
            // The ends must lie on different sides of the plane. A flat slope would send the
            // middle far along the edge, since it is divided by below.
            if ((heightA > 0) == (heightB > 0) || std::fabs(slope) < leastSlope) continue;
            const Vector_c entry = PointBetween(a, b, heightA, heightB);
            if (positionIn(face, entry) <= 0) continue;
            // Slides along the edge until the middle is 0.6 mm behind the face. With `aside`
            // parallel to the face and a slope of -1 that is 0.6 mm along the edge. The distance
            // to the edge's own two faces doesn't change by that, since the edge lies in both.
            const Vector_c middle = entry + aside - along * ((Dot(face.normal, aside) + 2 * radius) / slope);
            if (holdsBall(s, middle, radius) && holdsBall(t, middle, radius)) return true;
            if (!--tries) return false;
        }
    }
    return false;
}

// Most bodies that overlap plainly go through each other. That needs no Boolean.
static bool goThroughEachOther(const Solid_c& s, const Solid_c& t) {
    // If each box sticks out of the other by more than 1 mm, neither body can be inside the other.
    // Then a ball in both is enough to answer SolidsOverlap; otherwise the Boolean has to tell
    // which relation it is.
    const auto reachesOut = [](const Extrema_c& box, Extrema_c other) {
        constexpr double least = 1;
        other.Grow(least);
        return !other.Contains(box.min) || !other.Contains(box.max);
    };
    return reachesOut(s.box, t.box) && reachesOut(t.box, s.box) && (shareBall(s, t) || shareBall(t, s));
}

static std::vector<Vector_c> cutByBox(std::vector<Vector_c> polygon, const Extrema_c& box) {
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
        for (const double sign : {1., -1.}) {
            // The sign turns the lower limits into upper ones, so that one test serves both: with
            // a minimum of 2, a point at 1 is -1 - (-2) = 1 beyond.
            const double limit = sign > 0 ? box.max.*axis : -(box.min.*axis);
            std::vector<Vector_c> rest;
            for (size_t i = 0; i < polygon.size(); ++i) {
                const Vector_c &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
                const double beyondA = sign * a.*axis - limit, beyondB = sign * b.*axis - limit;
                // Points on the limit are kept, so a face that only touches the box still counts.
                if (beyondA <= 0) rest.push_back(a);
                if ((beyondA > 0) != (beyondB > 0)) rest.push_back(PointBetween(a, b, beyondA, beyondB));
            }
            polygon = std::move(rest);
        }
    return polygon;
}

// Joins the faces on both sides of each edge, in the same way as shellsOf joins points. The last
// loop replaces each entry by its root, so that equal numbers mean one shell.
static std::vector<int> shellsOfFaces(const Solid_c& s) {  // the number of one face of each shell, by face
    std::vector<int> shells(s.faces.size());
    std::iota(shells.begin(), shells.end(), 0);
    const auto root = [&](int face) {
        while (shells[size_t(face)] != face) face = shells[size_t(face)] = shells[size_t(shells[size_t(face)])];
        return face;
    };
    for (const Edge_s& edge : s.edges) shells[size_t(root(edge.left))] = root(edge.right);
    for (int face = 0; face < std::ssize(shells); ++face) shells[size_t(face)] = root(face);
    return shells;
}

struct Content_s {  // of a box: the faces of a shell that reach into it, and points that what the shell has in it lies between
    int shell;
    std::vector<const Face_s*> faces;
    std::vector<Vector_c> points;
};
static std::vector<Content_s> contentsOf(const Extrema_c& box, const Solid_c& s) {
    std::vector<Content_s> contents;
    const std::vector<int> shells = shellsOfFaces(s);
    for (const Face_s& face : s.faces) {
        if (!boxOf(face).Overlaps(box)) continue;
        std::vector<Vector_c> outline;
        for (const int v : s.loops[size_t(face.firstLoop)].vertices) outline.push_back(at(s, v));
        const std::vector<Vector_c> inside = cutByBox(std::move(outline), box);
        if (inside.empty()) continue;
        const int shell = shells[size_t(face.index)];
        auto content = std::ranges::find(contents, shell, &Content_s::shell);
        if (content == contents.end()) content = contents.insert(content, {shell, {}, {}});
        content->faces.push_back(&face);
        content->points.insert(content->points.end(), inside.begin(), inside.end());
    }
    // The bits of i choose the corner: 5 is the upper x, the lower y and the upper z.
    for (int i = 0; i < 8; ++i) {
        const Vector_c corner{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z};
        // Where the winding can't be told, the empty result isn't equal to 0 and the corner counts
        // as material. That may hide a division but never invents one.
        if (windingAt(s, corner) == 0) continue;
        // The box lies in the material and no face reaches into it. An entry without faces can't
        // divide anything by itself.
        if (contents.empty()) contents.push_back({0, {}, {}});
        // The winding doesn't tell whose material it is, so each shell gets the corner.
        for (Content_s& content : contents) content.points.push_back(corner);
    }
    return contents;
}

// A beam between the flanges of a column: no face has all of both on its two sides, but of what they have where their boxes meet.
static bool areDividedWhereTheyMeet(const Solid_c& s, const Solid_c& t) {
    Extrema_c common;
    common.min = {std::max(s.box.min.x, t.box.min.x), std::max(s.box.min.y, t.box.min.y), std::max(s.box.min.z, t.box.min.z)};
    common.max = {std::min(s.box.max.x, t.box.max.x), std::min(s.box.max.y, t.box.max.y), std::min(s.box.max.z, t.box.max.z)};
    // Boxes may be up to 0.01 mm apart here, which turns the common one inside out: from 10.008 to
    // 10. Growing makes that 9.988 to 10.02.
    common.Grow(2 * tolerance);
    const auto divides = [](const Content_s& own, const Content_s& other) {
        All_c allOfOwn(own.points), allOfOther(other.points);
        return std::ranges::any_of(own.faces, [&](const Face_s* face) {
            const auto height = [&](const Vector_c& p) { return Dot(face->normal, p) - face->distance; };
            return allOfOther([&](const Vector_c& p) { return height(p) > -tolerance; }) &&
                   allOfOwn([&](const Vector_c& p) { return height(p) < tolerance / 10; });
        });
    };
    const std::vector<Content_s> others = contentsOf(common, t);
    // Each shell of one body must be divided from each shell of the other, though every pair may
    // have a face of its own for that. Nothing of a body in the common box means apart.
    return others.empty() || std::ranges::all_of(contentsOf(common, s), [&](const Content_s& one) {
               return std::ranges::all_of(others, [&](const Content_s& other) { return divides(one, other) || divides(other, one); });
           });
}

// The test for null has to come first, as the others look into the solids; after it they go from
// cheap to dear. A missing solid counts as apart.
static bool areDivided(const Solid_t& s, const Solid_t& t) {
    return !s || !t || GapBetween(s->box, t->box) > tolerance || isDividedByFace(*s, *t) || isDividedByFace(*t, *s) ||
           areDividedWhereTheyMeet(*s, *t);
}

static bool measureOverlap(const Solid_t& s, const Solid_t& t, Overlap_s& overlap) {
    const Vector_c origin = originOf(s);
    Mesh_s common = MeshOf(*s, origin);
    const Mesh_s other = MeshOf(*t, origin);
    // Measured before commonVolume puts the common part in place of the first mesh.
    const double volumeS = volumeOf(common), volumeT = volumeOf(other);
    if (!commonVolume(common, other)) return false;
    double volume = 0;
    for (const Mesh_s& shell : shellsOf(common)) {
        Overlap_s::Piece_s piece{{}, volumeOf(shell), widthOf(shell)};
        // Without the sign, so that a hollow in the common part stays in the list and is taken off
        // the sum.
        if (std::fabs(piece.volume) < 0.1 || piece.width < 2 * tolerance) continue;  // surfaces that meet, as exactly as they were built
        for (const Vector_c& p : shell.points) piece.box.Add(p + origin);
        volume += piece.volume;
        overlap.pieces.push_back(piece);
    }
    std::ranges::sort(overlap.pieces, std::greater(), &Overlap_s::Piece_s::volume);
    if (volume <= 0.1) {
        overlap.pieces.clear();
        return true;
    }
    // Compared with a slack of one millionth, as the common volume is computed. Two equal bodies
    // give FirstInside, because the first one is asked first.
    overlap.relation = volume > volumeS * (1 - 1e-6) ? FirstInside : volume > volumeT * (1 - 1e-6) ? SecondInside : SolidsOverlap;
    return true;
}

int TestOverlap(const Solid_t& s, const Solid_t& t) {
    Overlap_s overlap;
    return TestOverlap(s, t, overlap);
}

int TestOverlap(const Solid_t& s, const Solid_t& t, Overlap_s& overlap) {
    overlap = {};
    if (areDivided(s, t)) return SolidsApart;
    // This way out leaves `overlap` without pieces and its relation at SolidsApart, so callers
    // must go by the returned value.
    if (goThroughEachOther(*s, *t)) return SolidsOverlap;
    // Only surfaces that meet can fail: better a clash too many.
    return measureOverlap(s, t, overlap) ? overlap.relation : int(SolidsOverlap);
}

int TestSolids(const Solid_t& s, const Solid_t& t) {
    constexpr double touching = 2 * tolerance;
    if (!s || !t || GapBetween(s->box, t->box) > tolerance) return SolidsApart;
    if (const int relation = TestOverlap(s, t); relation != SolidsApart) return relation;
    // The same value serves as limit and as enough: it gives up on anything farther than 0.02 mm
    // and stops soon after the first place that is nearer.
    return surfaceDistance(*s, *t, touching, touching) < touching ? SolidsTouch : SolidsApart;
}

// Looks for a pair of faces turned against each other whose common area, seen along the first
// one's normal, is more than 100 mm2. Both solids must be there.
bool FaceEachOther(const Solid_t& s, const Solid_t& t) {
    constexpr double opposite = -0.9, leastArea = 100;  // one may end a little askew before the other
    const Vector_c origin = originOf(s);
    const Mesh_s mesh = MeshOf(*s, origin), other = MeshOf(*t, origin);
    const double reach = Length(s->box.max - s->box.min) + Length(t->box.max - t->box.min);
    for (const Face_s& face : s->faces) {
        const Polygon_s& polygon = mesh.polygons[size_t(face.index)];
        Extrema_c box = boxOf(face);
        box.Grow(1);
        for (const Face_s& next : t->faces) {
            if (Dot(face.normal, next.normal) > opposite || !box.Overlaps(boxOf(next))) continue;
            Area_t against = AreaOf(other, other.polygons[size_t(next.index)]);
            // The other face looks the opposite way, so its loops are reversed to run
            // counter-clockwise against this normal, and its corners are moved along the normal
            // into this plane.
            for (std::vector<Vector_c>& loop : against) {
                std::ranges::reverse(loop);
                for (Vector_c& p : loop) p -= polygon.normal * (Dot(polygon.normal, p) - polygon.distance);
            }
            const Area_t common =
                PlaneAreas_c(polygon.normal, polygon.distance, reach).Combine(AreaOf(mesh, polygon), against, PlaneAreas_c::Common);
            if (AreaSize(common, polygon.normal) > leastArea) return true;
        }
    }
    return false;
}

// Unlike TestOverlap it doesn't stop at a shared ball, so that the pieces are measured. Divided or
// missing solids give true with SolidsApart and no pieces.
bool FindOverlap(const Solid_t& s, const Solid_t& t, Overlap_s& overlap) {
    overlap = {};
    return areDivided(s, t) || measureOverlap(s, t, overlap);
}

// One box in the local system for each common piece. An empty list also comes back when the
// Boolean fails.
std::vector<Extrema_c> OverlapBoxes(const Solid_t& s, const Solid_t& t) {
    std::vector<Extrema_c> boxes;
    if (!s || !t || GapBetween(s->box, t->box) > tolerance) return boxes;
    const Vector_c origin = originOf(s);
    Mesh_s common = MeshOf(*s, origin);
    if (!commonVolume(common, MeshOf(*t, origin))) return boxes;
    for (const Mesh_s& shell : shellsOf(common)) {
        if (volumeOf(shell) < 0.1 || widthOf(shell) < 2 * tolerance) continue;  // a hollow within, or surfaces that only meet
        Extrema_c& box = boxes.emplace_back();
        for (const Vector_c& p : shell.points) box.Add(ToLocal(p + origin));
    }
    return boxes;
}

int CountPieces(const Solid_t& s) {
    if (!s) return 0;
    constexpr double least = 1;  // mm3: a cut beside a face leaves slivers that nobody finds
    // Cavities have a negative volume and so aren't counted.
    return int(std::ranges::count_if(shellsOf(MeshOf(*s, originOf(s))), [](const Mesh_s& shell) { return volumeOf(shell) > least; }));
}

std::vector<Solid_t> PiecesOf(const Solid_t& s) {
    if (!s) return {};
    const Vector_c origin = originOf(s);
    std::vector<Mesh_s> shells = shellsOf(MeshOf(*s, origin));
    if (shells.size() < 2 || std::ranges::any_of(shells, [](const Mesh_s& shell) { return volumeOf(shell) < 0; })) return {s};
    std::vector<Solid_t> pieces;
    // A shell that makes no solid by itself is left out without notice.
    for (Mesh_s& shell : shells)
        if (const Solid_t piece = SolidOf(std::move(shell), origin, s->object, s->flags, nullptr)) pieces.push_back(piece);
    return pieces;
}

Solid_t WithoutPieces(const Solid_t& s, const std::function<bool(const Vector_c&)>& isThere) {
    if (!s) return s;
    const Vector_c origin = originOf(s);
    std::vector<Mesh_s> shells = shellsOf(MeshOf(*s, origin));
    // One corner for which `isThere` says no keeps the whole shell.
    const size_t gone = std::erase_if(shells, [&](const Mesh_s& shell) {
        return std::ranges::all_of(shell.points, [&](const Vector_c& p) { return isThere(p + origin); });
    });
    if (!gone || shells.empty()) return s;
    Mesh_s rest;
    for (const Mesh_s& shell : shells) Append(rest, shell);
    return SolidOf(std::move(rest), origin, s->object, s->flags, nullptr);
}

// -1 when a solid is missing, 0 when they overlap or are less than 0.02 mm apart, the limit at
// which TestSolids says that they touch. The search starts with `reach` as its best, so no more
// than that comes back.
double DistanceWithin(double reach, const Solid_t& s, const Solid_t& t) {
    if (!s || !t) return -1;
    if (GapBetween(s->box, t->box) >= reach) return reach;
    if (TestOverlap(s, t) != SolidsApart) return 0;
    const double distance = surfaceDistance(*s, *t, reach);
    return distance < 2 * tolerance ? 0 : distance;
}

double Distance(const Solid_t& s, const Solid_t& t) { return DistanceWithin(std::numeric_limits<double>::max(), s, t); }

double SurfaceDistance(const Solid_t& s, const Solid_t& t) {
    return s && t ? surfaceDistance(*s, *t, std::numeric_limits<double>::max()) : -1;
}

double ShadowArea(std::span<const Solid_t> all, const Vector_c& direction) {
    const Vector_c way = Normalised(geometry::DirectionToGlobal(direction));
    Extrema_c box;
    for (const Solid_t& s : all)
        if (s) box.Add(s->box);
    if (box.IsEmpty() || Length(way) < 0.5) return 0;
    const Vector_c origin = (box.min + box.max) / 2;
    std::vector<Area_t> shadows;
    for (const Solid_t& s : all) {
        if (!s) continue;
        for (const Face_s& face : s->faces) {
            // A ray through a closed body leaves it wherever it has entered, so the faces that
            // look along the direction cover the whole shadow. Those seen edge-on would add no
            // area.
            if (Dot(face.normal, way) < 1e-6) continue;
            Area_t& area = shadows.emplace_back();
            for (int l = 0; l < face.loopCount; ++l) {
                area.emplace_back();
                for (const int v : s->loops[size_t(face.firstLoop + l)].vertices) area.back().push_back(at(*s, v) - origin);
            }
        }
    }
    // The union presses all faces into one plane through the middle and counts what lies behind
    // one another once: a cube of edge 2 seen along an edge gives 4.
    return AreaSize(PlaneAreas_c(way, 0, Length(box.max - box.min)).Union(shadows), way);
}

// In these three a missing solid counts as an empty one: united with it the other stays, and
// nothing is in common with it. With both present, null means that no result was found.
Solid_t Unite(const Solid_t& s, const Solid_t& t) { return !s || !t ? (s ? s : t) : combined(s, t, BooleanUnite); }
Solid_t Subtract(const Solid_t& s, const Solid_t& t) { return !s || !t ? s : combined(s, t, BooleanSubtract); }
Solid_t Common(const Solid_t& s, const Solid_t& t) { return !s || !t ? nullptr : combined(s, t, BooleanCommon); }

Solid_t Transform(const Solid_t& s, const geoMatrix4x3_t& matrix) {
    if (!s) return nullptr;
    const Vector_c origin = originOf(s), moved = geometry::TransformPoint(matrix, origin);
    Mesh_s mesh = MeshOf(*s, origin);
    // Only the turning and stretching part is applied to the points; the shift is in `moved`,
    // which becomes the new origin.
    for (Vector_c& p : mesh.points) p = geometry::TransformDirection(matrix, p);
    const Vector_c x{matrix.r[0][0], matrix.r[1][0], matrix.r[2][0]}, y{matrix.r[0][1], matrix.r[1][1], matrix.r[2][1]},
        z{matrix.r[0][2], matrix.r[1][2], matrix.r[2][2]};
    // The columns are the images of the axes. A negative determinant means a mirror, after which
    // loops run the wrong way round unless they are reversed.
    const bool mirrored = Dot(Cross(x, y), z) < 0;
    for (Polygon_s& polygon : mesh.polygons) {
        if (mirrored)
            for (auto& loop : polygon.loops) std::ranges::reverse(loop);
        // The plane is carried along: from the corners of a narrow face it could only be guessed.
        const Vector_c n = polygon.normal, onPlane = geometry::TransformDirection(matrix, n * polygon.distance);
        // Cross products of the columns carry normals rightly even when the axes are stretched
        // unequally, but a mirror flips their sign. Mirrored in x, y × z is (1, 0, 0), and the
        // factor -1 turns the normal (1, 0, 0) into (-1, 0, 0), as it should be.
        polygon.normal = Normalised(Cross(y, z) * n.x + Cross(z, x) * n.y + Cross(x, y) * n.z) * (mirrored ? -1 : 1);
        // Taken from a carried point of the plane: stretched by 2 along x, the face at x = 3 gets
        // the distance 6.
        polygon.distance = Dot(polygon.normal, onPlane);
    }
    return SolidOf(std::move(mesh), moved, s->object, s->flags, nullptr);
}

Solid_t FromMesh(const geometry::PolymeshData_s& data, std::string* error) {
    const auto fail = [&](const char* text) {
        if (error) *error = text;
        return Solid_t();
    };
    if (data.vertices.empty()) return fail("the mesh is empty");
    Extrema_c box;
    for (const Vector_c& p : data.vertices) {
        // Written as a negation so that NaN, which fails every comparison, is refused as well.
        if (!(std::fabs(p.x) < 1e11 && std::fabs(p.y) < 1e11 && std::fabs(p.z) < 1e11))
            return fail("the mesh lies outside the model space");
        box.Add(p);
    }
    const Vector_c origin = (box.min + box.max) / 2;
    Mesh_s mesh;
    for (const Vector_c& p : data.vertices) mesh.points.push_back(p - origin);
    for (const auto& face : data.faces) {
        Polygon_s polygon;
        for (const auto& loop : face) {
            if (loop.size() < 3) continue;
            // Must come before SetPlane, which reads the points by these numbers.
            for (const int v : loop)
                if (v < 0 || v >= int(mesh.points.size())) return fail("a face names a vertex that is not there");
            polygon.loops.push_back(loop);
        }
        if (polygon.loops.empty()) continue;
        SetPlane(mesh, polygon);
        mesh.polygons.push_back(std::move(polygon));
    }
    // Also joins corners that are listed once for each face, without which such a mesh would have
    // no shared edges.
    Simplify(mesh);          // divides bent faces, too
    if (volumeOf(mesh) < 0)  // inside out
        for (Polygon_s& polygon : mesh.polygons) {
            // Loops and plane have to be turned together, or the normals would contradict the
            // order of the corners.
            for (auto& loop : polygon.loops) std::ranges::reverse(loop);
            polygon.normal = -polygon.normal;
            polygon.distance = -polygon.distance;
        }
    return SolidOf(std::move(mesh), origin, 0, 0, error);
}

// Vertices are handed out as they are stored, in global coordinates, and the loops keep their
// numbers and order. Names, surfaces, object and flags don't go along, so a way back through
// FromMesh loses them.
geometry::PolymeshData_s ToMesh(const Solid_t& s) {
    geometry::PolymeshData_s data;
    if (!s) return data;
    data.vertices = s->vertices;
    for (const Face_s& face : s->faces) {
        data.faces.emplace_back();
        for (int l = 0; l < face.loopCount; ++l) data.faces.back().push_back(s->loops[size_t(face.firstLoop + l)].vertices);
    }
    return data;
}

}  // namespace solids

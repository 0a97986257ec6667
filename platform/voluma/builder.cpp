/*
 * Builds the solid of a body from its description. Build picks an origin near the body and hands
 * over to Builder_c, whose Run gathers the swept path, the ready shapes and the pieces, built by
 * Build in turn, into one mesh. The cuts then change that mesh step by step. Holes come last, as
 * their depth is measured on what is left by then. A cut that fails is noted in the flags and the
 * text, and the work goes on without it.
 */
#include "voluma/builder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"
#include "voluma/cutters.h"
#include "voluma/mesh.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

namespace {

constexpr double pi = std::numbers::pi;

// Asked the negative way so that NaN, which fails these comparisons, counts as broken just like
// infinity and coordinates from 1e11 up.
bool isBroken(const Vector_c& p) { return !(std::fabs(p.x) < 1e11 && std::fabs(p.y) < 1e11 && std::fabs(p.z) < 1e11); }

// What a hole takes away: a cylinder, a slot or a rectangle along its axis.
Mesh_s holeBody(const Cut_s& cut, const Vector_c& origin, const Accuracy_s& accuracy) {
    const Vector_c way = cut.p[1] - cut.p[0], axis = Normalised(way);
    if (!(cut.size > tolerance) || Length(way) < tolerance) return {};
    Vector_c x = cut.p[2] - cut.p[0];
    x = x - axis * Dot(x, axis);
    if (Length(x) < 1e-6) x = Cross(axis, std::fabs(axis.x) < 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0});
    x = Normalised(x);
    const Vector_c y = Cross(axis, x), centre = cut.p[0] - origin;
    // Size 20 with slotX 30 gives half widths of 25 and 10; rounded by 20 / 2 = 10, that is a slot
    // 50 long and 20 wide. Without slots the rounded square becomes a circle.
    const double halfX = (cut.size + cut.slotX) / 2, halfY = (cut.size + cut.slotY) / 2;
    std::vector<geometry::Corner_s> corners;
    for (const auto& [u, v] : {std::pair(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
        corners.push_back({centre + x * (u * halfX) + y * (v * halfY),
                           cut.round ? int(geometry::CornerRounding) : int(geometry::CornerSharp), cut.size / 2, 0});
    std::vector<Vector_c> points;
    std::vector<char> curved;
    for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, true, accuracy.chord, std::max(accuracy.circle, 8))) {
        points.push_back(p.p);
        curved.push_back(p.curve);
    }
    return Prism(points, curved, way, "h" + std::to_string(cut.source));
}

// What a chamfer takes from the edge that runs along p[0] -> p[1]. When p[2] lies on the edge, too, x is on the face to the left of the
// way, seen from outside.
Mesh_s withRunOut(Mesh_s prism, const Cut_s& cut, const Vector_c& way) {  // towards its first corner, which lies on the edge
    // Run-outs too long for the edge shrink together: 80 and 120 on a way of 100 get the share 99
    // / 200 = 0.495, so 39.6 and 59.4, and a stretch of 1 stays between them.
    const double both = cut.runOut[0] + cut.runOut[1], share = both > 0 ? std::min(1.0, 0.99 * Length(way) / both) : 0;
    const int corners = int(prism.points.size()) / 2;
    for (const int end : {0, 1}) {
        const double length = cut.runOut[end] * share;
        if (length < tolerance) continue;
        const int tip = int(prism.points.size());
        // The tip keeps the place of this end's first corner, so it must be copied before the ring
        // of corners moves inwards.
        prism.points.push_back(prism.points[size_t(end * corners)]);
        for (int i = 0; i < corners; ++i) prism.points[size_t(end * corners + i)] += Normalised(way) * (end ? -length : length);
        const Polygon_s cap = prism.polygons[size_t(end)];
        const std::vector<int>& around = cap.loops.front();
        for (size_t i = 0; i < around.size(); ++i) {
            Polygon_s face = cap;
            face.loops = {{around[i], around[(i + 1) % around.size()], tip}};
            SetPlane(prism, face);
            // The first triangle takes the cap's place and the others go to the back, so the cap
            // of the other end is still polygon 1 when its turn comes.
            i ? prism.polygons.push_back(face) : void(prism.polygons[size_t(end)] = face);
        }
    }
    return prism;
}

Mesh_s chamferBody(const Mesh_s& mesh, const Cut_s& cut, const Vector_c& origin, const Accuracy_s& accuracy) {
    const Vector_c a = cut.p[0] - origin, way = cut.p[1] - cut.p[0], axis = Normalised(way), middle = a + way / 2;
    if (!(cut.size > tolerance) || Length(way) < tolerance) return {};
    struct Side_s {
        Vector_c into, normal;  // of the face
        bool isLeft;            // of the way, seen from outside
    };
    std::vector<Side_s> sides;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                // An edge counts when it runs along the way, the middle of the way falls within
                // its length and it passes no more than 1 from there. Neighbouring faces run
                // through their common edge in opposite directions, which is what isLeft tells
                // apart.
                const Vector_c &p = mesh.points[size_t(loop[i])], edge = mesh.points[size_t(loop[(i + 1) % loop.size()])] - p,
                               along = Normalised(edge);
                const double at = Dot(middle - p, along);
                if (std::fabs(Dot(along, axis)) < 0.9999 || at < 0 || at > Length(edge) || Length(middle - p - along * at) > 1) continue;
                sides.push_back({Cross(polygon.normal, along), polygon.normal, Dot(along, axis) > 0});
            }
    if (sides.size() != 2) return {};
    const Vector_c towardFirst = cut.p[2] - cut.p[0];
    const double away[] = {std::fabs(Dot(towardFirst, sides[0].normal)), std::fabs(Dot(towardFirst, sides[1].normal))};
    // The face whose plane is nearer to p[2] becomes sides[0] and gets legX: distances of 30 and 0
    // swap, 0 and 30 stay. Within 0.01 of both planes p[2] decides nothing, and the left face goes
    // first.
    if (std::max(away[0], away[1]) < 0.01 ? sides[1].isLeft : away[0] > away[1]) std::swap(sides[0], sides[1]);
    const Vector_c &x = sides[0].into, &y = sides[1].into;
    // On an outer edge, going into one face leads below the plane of the other: on a cube, -x
    // against the normal +x gives -1. Flat edges give 0 and are refused, too.
    if (Dot(x, sides[1].normal) > -1e-6) return {};  // an inner edge
    const double legX = cut.size, legY = cut.slotY > 0 ? cut.slotY : cut.size;
    std::vector<Vector_c> points{a};
    std::vector<char> curved{0};
    if (cut.round) {  // the corner without the arc that stays
        // leg is how far from the edge the arc touches the faces: equal to size at a right angle,
        // 0.58 times size at 120 degrees. The helper corners lie at twice that, to leave the arc
        // room, and are dropped afterwards.
        const double half = std::acos(std::clamp(Dot(x, y), -1.0, 1.0)) / 2, leg = cut.size / std::tan(half);
        const std::vector<geometry::Corner_s> corner{{a + x * (2 * leg)}, {a, geometry::CornerRounding, cut.size, 0}, {a + y * (2 * leg)}};
        const auto arc = geometry::ApplyChamfers(corner, false, accuracy.chord, accuracy.circle);
        for (size_t i = 1; i + 1 < arc.size(); ++i) {
            points.push_back(arc[i].p);
            curved.push_back(arc[i].curve);
        }
    } else {
        points.push_back(a + x * legX);
        points.push_back(a + y * legY);
        curved.resize(3, 0);
    }
    // Only the points after `a` turn round, since withRunOut takes its tip from the first corner.
    // A curved flag belongs to the stretch after its point, so the last one, for the way back to
    // `a`, keeps its place.
    if (Dot(Cross(points[1] - a, points.back() - a), way) < 0) {  // counter-clockwise against the way
        std::reverse(points.begin() + 1, points.end());
        std::reverse(curved.begin() + 1, curved.end() - 1);
    }
    return withRunOut(Prism(points, curved, way, "c" + std::to_string(cut.source)), cut, way);
}

// Where the line meets the mesh
std::vector<double> placesAlong(const Mesh_s& mesh, const Vector_c& from, const Vector_c& way) {
    std::vector<double> places;
    for (const Polygon_s& polygon : mesh.polygons) {
        const double slope = Dot(polygon.normal, way);
        if (std::fabs(slope) < 1e-9) continue;
        // Solves normal * (from + way * place) = distance; holes() gives a way of length 1, so
        // there places are lengths.
        const double place = (polygon.distance - Dot(polygon.normal, from)) / slope;
        // Seen along the line, the polygon has the edges that a ray to the side crosses.
        const Vector_c aside = Normalised(std::fabs(way.x) < 0.7 ? Cross(way, {1, 0, 0}) : Cross(way, {0, 1, 0})), up = Cross(way, aside);
        bool isInside = false;
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const Vector_c a = mesh.points[size_t(loop[i])] - from, b = mesh.points[size_t(loop[(i + 1) % loop.size()])] - from;
                const double ay = Dot(a, up), by = Dot(b, up), ax = Dot(a, aside), bx = Dot(b, aside);
                // An end exactly on the ray counts as below, so an outline passing through at a
                // corner crosses once. From (2, -1) to (4, 1) the crossing lies at 2 + 2 * -1 / -2
                // = 3 and flips isInside.
                if ((ay > 0) != (by > 0) && ax + (bx - ax) * ay / (ay - by) > 0) isInside = !isInside;
            }
        if (isInside) places.push_back(place);
    }
    std::ranges::sort(places);
    return places;
}

class Builder_c {
public:
    Builder_c(const Body_s& body, const Vector_c& origin) : body(body), origin(origin), accuracy(AccuracyOf(body.accuracy)) {}

    Solid_t Run(std::string* error) {
        std::string reason;
        if (!body.path.empty()) mesh = Sweep(body, origin, reason, problem);
        int surfaces = LastSurface(mesh);
        for (const Solid_t& shape : body.shapes)
            if (shape) surfaces = Append(mesh, MeshOf(*shape, origin), surfaces);
        for (const Body_s& piece : body.pieces)
            if (const Solid_t shape = Build(piece)) surfaces = Append(mesh, MeshOf(*shape, origin), surfaces);
        if (mesh.polygons.empty()) {
            report(error, reason.empty() ? "the body has no shape" : reason);
            return nullptr;
        }

        // Added material, then planes, chamfers, cut parts and last the holes: each kind in the order of creation
        for (const auto kind : {Cut_s::Add, Cut_s::Fitting, Cut_s::Plane, Cut_s::Chamfer})
            for (const Cut_s& cut : body.cuts)
                if (cut.kind == kind && !mesh.polygons.empty() && !apply(cut)) leaveOut(cut.source);
        std::vector<Cutter_s> cutters;
        for (const Cut_s& cut : body.cuts)
            if (cut.kind == Cut_s::Subtract) cutters.push_back({otherBody(cut), cut.source});
        for (const int source : TakeAway(mesh, cutters)) leaveOut(source);
        holes();
        if (mesh.polygons.empty()) {
            report(error, NothingIsLeft);
            return nullptr;
        }
        const Solid_t solid = SolidOf(std::move(mesh), origin, body.object, flags, &reason);
        // A solid may come with text, too, when cuts were left out: success shows in the pointer,
        // not in an empty error.
        report(error, solid ? problem : reason);
        return solid;
    }

private:
    static void report(std::string* error, const std::string& text) {
        if (error) *error = text;
    }
    void leaveOut(int source) {
        flags |= SolidCutLeftOut;
        problem += (problem.empty() ? "" : "; ") + ("cut " + std::to_string(source)) + " failed and is left out";
    }

    // An empty body is a failure, since that is how holeBody and chamferBody say that a cut cannot
    // be shaped.
    bool combine(const Mesh_s& other, Boolean_e operation) { return !other.polygons.empty() && Combine(mesh, other, operation); }

    bool apply(const Cut_s& cut) {
        if (cut.kind == Cut_s::Plane || cut.kind == Cut_s::Fitting) {
            const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
            if (Length(normal) < 0.5) return false;
            const std::string name = "c" + std::to_string(cut.source);
            std::vector<std::string> end;  // the plane of a fitting may meet a bent part a second time
            if (cut.kind == Cut_s::Fitting && body.path.size() > 2) {
                // `end` is copied before the new name joins the list, so ClipByPlane gets the
                // earlier faces of this end without the one being made.
                std::vector<std::string>& names = endFaces[FitsLastEnd(body, cut)];
                end = names;
                names.push_back(name);
            }
            const Clip_e done = ClipByPlane(mesh, normal, Dot(normal, cut.p[0] - origin), name, end);
            // Losing everything is no failure of the cut: the emptied mesh makes Run skip the
            // later ones and report that nothing is left.
            if (done == ClipAll) mesh = {};
            return done != ClipFailed;
        }
        if (cut.kind == Cut_s::Chamfer) return combine(chamferBody(mesh, cut, origin, accuracy), BooleanSubtract);
        return combine(otherBody(cut), BooleanUnite);
    }

    Mesh_s otherBody(const Cut_s& cut) const {
        if (!cut.body) return {};
        Mesh_s other = MeshOf(*cut.body.solid, origin - cut.body.by);
        for (Polygon_s& polygon : other.polygons) polygon.name = "c" + std::to_string(cut.source);
        return other;
    }

    // All holes that keep apart from each other go in one operation; what overlaps waits for the next round.
    void holes() {
        struct Hole_s {
            Mesh_s mesh;
            geometry::Extrema_c box;
            int source;
        };
        std::vector<Hole_s> waiting;
        for (Cut_s cut : body.cuts)
            if (cut.kind == Cut_s::Hole) {
                const Vector_c from = cut.p[0], way = Normalised(cut.p[1] - from);
                double low = 0, high = geometry::Distance(from, cut.p[1]);
                // All holes are measured before the first is taken away, so no hole changes the
                // depth of another. `cut` is a copy whose ends may move.
                DrillThrough(placesAlong(mesh, from - origin, way), low, high);
                cut.p[0] = from + way * low;
                cut.p[1] = from + way * high;
                cut.p[2] += way * low;
                Hole_s hole{holeBody(cut, origin, accuracy), {}, cut.source};
                hole.box = BoxOf(hole.mesh);
                hole.box.Grow(0.1);
                if (hole.mesh.polygons.empty())
                    leaveOut(cut.source);
                else
                    waiting.push_back(std::move(hole));
            }
        while (!waiting.empty() && !mesh.polygons.empty()) {
            std::vector<Hole_s> now, later;
            // Where A meets B and B meets C, A and C go first and B in the next round. The first
            // hole waiting is always taken, so the rounds come to an end.
            for (Hole_s& hole : waiting) {
                const bool apart = std::ranges::none_of(now, [&](const Hole_s& other) { return other.box.Overlaps(hole.box); });
                (apart ? now : later).push_back(std::move(hole));
            }
            Mesh_s together;
            for (const Hole_s& hole : now) Append(together, hole.mesh);
            // Combine leaves the geometry alone when it fails, so the holes of this round can be
            // tried one by one, and just those that fail again are left out.
            if (!combine(together, BooleanSubtract))
                for (const Hole_s& hole : now)
                    if (!mesh.polygons.empty() && !combine(hole.mesh, BooleanSubtract)) leaveOut(hole.source);
            waiting = std::move(later);
        }
    }

    const Body_s& body;
    Vector_c origin;
    Accuracy_s accuracy;
    Mesh_s mesh;
    std::vector<std::string> endFaces[2] = {{"a"}, {"b"}};  // names of the faces at the start and at the end
    unsigned flags = 0;
    std::string problem;
};

}  // namespace

void DrillThrough(const std::vector<double>& places, double& low, double& high) {
    constexpr double thickest = 100, beyond = 1;
    const double from = low, to = high;
    for (size_t i = 0; i + 1 < places.size(); i += 2) {
        const double in = places[i], out = places[i + 1];
        // Sorted places pair up as ways into and out of the material. With low 5 and high 55,
        // walls at 0 to 10 and 50 to 60 give -1 and 61. Walls thicker than 100, or out of reach of
        // the first low and high, lengthen nothing.
        if (out - in > thickest || in > to - tolerance || out < from + tolerance) continue;
        low = std::min(low, in - beyond);
        high = std::max(high, out + beyond);
    }
}

Solid_t Build(const Body_s& body, std::string* error) {
    Vector_c origin;  // bodies are built near 0, so that far-away ones are as precise
    if (!body.path.empty())
        origin = body.path[0].p;
    else if (!body.shapes.empty() && body.shapes[0])
        origin = body.shapes[0]->box.min;
    else if (!body.pieces.empty())
        origin = body.pieces[0].path[0].p;
    const bool broken = isBroken(origin) || std::ranges::any_of(body.path, [](const PathPoint_s& p) { return isBroken(p.p); });
    if (broken) {
        if (error) *error = "the body lies outside the model space";
        return nullptr;
    }
    return Builder_c(body, origin).Run(error);
}

}  // namespace solids

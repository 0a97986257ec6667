/*
 * Turns the geometric items of an IFC file into meshes and line segments. Item looks an entity up,
 * picks a reader by its type and gets back a shape with bodies, lines and, where something could
 * not be shown, a fault. Sets, mapped items and booleans call Item again one level deeper, and all
 * calls below one outer item share a counter that ends runaway nesting. Most readers make bodies
 * through Builder_c, which joins corners by place and turns closed bodies the right way out.
 * Solids are made in their own axes first, and Move then places them.
 */
#include "intakor/ifc_bodies.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <unordered_map>

#include "geometry/corner_chamfer.h"
#include "geometry/matrix_math.h"
#include "geometry/polygons.h"

namespace Intakor {

using geometry::AreaVector, geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised, geometry::Distance;
using solids::Mesh_s, solids::Polygon_s;
using step::Entity_s, step::Value_s;

namespace {

constexpr double pi = std::numbers::pi;
// The depth alone would not bound the work: a few items per level, nested fifty deep, multiply
// beyond measure. So the items below one outer item are counted as well.
constexpr int deepest = 50, mostInItem = 100'000;  // items in items; a file may make them contain themselves

// The part of a closed curve from start to end
std::vector<Vector_c> between(const std::vector<Vector_c>& closed, const Vector_c& start, const Vector_c& end) {
    // Index of the point closest to p, the first one where several are equally close. The curve
    // must not be empty, since the walk below takes indices modulo its size.
    const auto nearest = [&closed](const Vector_c& p) {
        const auto distance = [&p](const Vector_c& q) { return Distance(p, q); };
        return static_cast<size_t>(std::ranges::min_element(closed, {}, distance) - closed.begin());
    };
    std::vector<Vector_c> way{start};
    const size_t from = nearest(start), to = nearest(end);
    // Walks forward and wraps at the end. The nearest points themselves are left out because the
    // exact start and end stand in for them. With 8 points, from 6 to 2, it adds 7, 0 and 1. With
    // start equal to end it goes once all the way round.
    for (size_t i = (from + 1) % closed.size(); i != to; i = (i + 1) % closed.size()) way.push_back(closed[i]);
    way.push_back(end);
    return way;
}

class Builder_c {  // a mesh from faces that tell their corners by place
public:
    // Gives points that round to the same thousandth one index, so that neighbouring faces share
    // their corners. 1.0002 and 1.0004 both become 1000 and are one corner, with the coordinates
    // of the one that came first. 1.0004 and 1.0006 become 1000 and 1001 and stay apart.
    int Corner(const Vector_c& p) {
        const auto key = std::array{std::llround(p.x * 1000), std::llround(p.y * 1000), std::llround(p.z * 1000)};
        const auto [found, isNew] = corners.try_emplace(key, static_cast<int>(mesh.points.size()));
        if (isNew) mesh.points.push_back(p);
        return found->second;
    }
    // Adds one flat face: the first loop is its outline, the others are holes.
    void Face(const std::vector<std::vector<Vector_c>>& loops, int surface = 0) {
        // Corners are counted before equal ones are joined. Once the count is below zero it stays
        // there, so later faces are ignored too and Take gives an empty mesh.
        for (const auto& loop : loops) left -= static_cast<int64_t>(loop.size());
        if (left < 0) return;
        Polygon_s polygon;
        for (const auto& loop : loops) {
            std::vector<int> indices;
            // Neighbours that fall on one corner are joined, also across the end of the loop, so a
            // file may repeat the first point as the last: 0 1 1 2 0 becomes 0 1 2.
            for (const Vector_c& p : loop)
                if (const int corner = Corner(p); indices.empty() || indices.back() != corner) indices.push_back(corner);
            while (indices.size() > 1 && indices.front() == indices.back()) indices.pop_back();
            // A hole that shrinks to fewer than three corners is just left out. Where the outline
            // does, the whole face goes, or a hole would take its place.
            if (indices.size() >= 3)
                polygon.loops.push_back(std::move(indices));
            else if (polygon.loops.empty())
                return;
        }
        // Only reached when the caller gave no loops, as an outline that came to nothing has
        // returned above.
        if (polygon.loops.empty()) return;
        solids::SetPlane(mesh, polygon);
        // Must come before the holes are turned, since they are compared with this normal.
        if (Length(polygon.normal) < 0.5) return;
        for (size_t i = 1; i < polygon.loops.size(); ++i) {  // holes run the other way round
            std::vector<Vector_c> points;
            for (const int p : polygon.loops[i]) points.push_back(mesh.points[p]);
            // An area vector on the side of the normal means that the hole runs in the same sense
            // as the outline.
            if (Dot(AreaVector(points), polygon.normal) > 0) std::ranges::reverse(polygon.loops[i]);
        }
        polygon.surface = surface;
        mesh.polygons.push_back(std::move(polygon));
    }
    Mesh_s Take() {  // an empty one where they are too many
        if (left < 0) return {};
        // Faces may all look inwards, from a file or from a sweep that ran backwards. The sign of
        // the volume tells this, but only for a closed mesh: for an open one it depends on where
        // the origin lies. The mesh is moved out afterwards, so a builder is good for one Take.
        if (solids::IsClosedMesh(mesh) && volume() < 0) turnOver(mesh);
        return std::move(mesh);
    }
    // Makes the faces look the other way. The planes follow from the order of the corners, so each
    // is set again after its loops are reversed.
    static void turnOver(Mesh_s& mesh) {
        for (Polygon_s& polygon : mesh.polygons) {
            for (auto& loop : polygon.loops) std::ranges::reverse(loop);
            solids::SetPlane(mesh, polygon);
        }
    }

private:
    // Six times the volume, as only the sign is wanted. Each loop is split into triangles from its
    // first corner, and each triangle spans a tetrahedron with the origin. Holes run the other way
    // and so subtract. For a tetrahedron with corners at the origin and at 1 on each axis, the
    // slanted face gives 1 and the other three give 0.
    double volume() const {
        double sum = 0;
        for (const Polygon_s& polygon : mesh.polygons)
            for (const auto& loop : polygon.loops)
                for (size_t i = 1; i + 1 < loop.size(); ++i)
                    sum += Dot(mesh.points[loop[0]], Cross(mesh.points[loop[i]], mesh.points[loop[i + 1]]));
        return sum;
    }
    struct Hash_s {
        // The products are unsigned, so negative keys and overflow wrap without harm. Different
        // keys with one hash cost only time, as the map still compares the keys themselves.
        size_t operator()(const std::array<long long, 3>& k) const {
            return (k[0] * 73856093ull) ^ (k[1] * 19349663ull) ^ (k[2] * 83492791ull);
        }
    };
    int64_t left = 4 * mostInObject;  // corners
    Mesh_s mesh;
    // From a place in thousandths to the index in mesh.points.
    std::unordered_map<std::array<long long, 3>, int, Hash_s> corners;
};

// Expects outlines that run anticlockwise seen from above and `along` pointing upwards; extrusion
// turns a downward one round before it calls this.
Mesh_s prism(const IfcArea_s& area, const Vector_c& along) {  // on the plane z = 0, `along` leaves it
    Builder_c builder;
    std::vector<std::vector<Vector_c>> bottom, top;
    for (const IfcLoop_s& loop : area.loops) {
        // Reversed, so that the bottom looks away from `along` while the top, in the order of the
        // section, looks along it.
        bottom.emplace_back(loop.points.rbegin(), loop.points.rend());
        for (Vector_c& p : top.emplace_back(loop.points)) p += along;
    }
    builder.Face(bottom);
    builder.Face(top);
    int surface = 0;
    for (const IfcLoop_s& loop : area.loops) {
        bool wasCurve = false;
        for (size_t i = 0; i < loop.points.size(); ++i) {
            const Vector_c &a = loop.points[i], &b = loop.points[(i + 1) % loop.points.size()];
            // Flat sides are surface 0, and each run of curved edges gets a number of its own.
            // Edges marked straight, curved, curved, straight, curved give 0, 1, 1, 0, 2. The
            // number goes on counting through the loops, so an arc in a hole does not share one
            // with the outline.
            if (loop.curve[i] && !wasCurve) ++surface;
            wasCurve = loop.curve[i];
            builder.Face({{a, b, b + along, a + along}}, wasCurve ? surface : 0);
        }
    }
    return builder.Take();
}

// Gives a section at both ends of a tapered body equally many points: its arcs have fewer chords where they are smaller.
// False: the ends are not of one kind.
bool matchLoops(IfcLoop_s& a, IfcLoop_s& b) {
    // Equal marks also mean equally many points, so nothing has to be divided.
    if (a.curve == b.curve) return true;
    // Each straight edge is a run by itself, while neighbouring curved edges form one. The marks
    // straight, curved, curved, straight give 0, 1, 3 and then the size 4, which closes the last
    // run.
    const auto startsOf = [](const IfcLoop_s& loop) {  // of its straight edges and its arcs
        std::vector<size_t> starts;
        for (size_t i = 0; i < loop.points.size(); ++i)
            if (!i || !loop.curve[i] || !loop.curve[i - 1]) starts.push_back(i);
        starts.push_back(loop.points.size());
        return starts;
    };
    const std::vector<size_t> inA = startsOf(a), inB = startsOf(b);
    if (inA.size() != inB.size()) return false;
    const auto divide = [&](IfcLoop_s& loop, const std::vector<size_t>& own, const std::vector<size_t>& other) {
        IfcLoop_s divided;
        for (size_t k = 0; k + 1 < own.size(); ++k) {
            const size_t edges = own[k + 1] - own[k], count = std::max(edges, other[k + 1] - other[k]);
            for (size_t i = 0; i < count; ++i) {
                const size_t at = own[k] + i * edges / count;
                // New points lie on the existing chords, so the section keeps its shape. For an
                // arc of 2 edges that needs 4, i = 0 to 3 gives edge 0 at 0, edge 0 at 0.5, edge 1
                // at 0 and edge 1 at 0.5. The end with more edges is copied unchanged, as its
                // share comes out as 0.
                const double share = double(i * edges % count) / double(count);
                const Vector_c &from = loop.points[at], &to = loop.points[(at + 1) % loop.points.size()];
                divided.Add(from + (to - from) * share, loop.curve[at]);
            }
        }
        loop = std::move(divided);
    };
    // Both calls use the starts found before either loop changed. Each run gets the larger of its
    // two counts, so the loops end with equally many points.
    divide(a, inA, inB);
    divide(b, inB, inA);
    return true;
}
// The comparison itself changes the loops. Different numbers of areas or loops are refused at
// once; a pair that fails later leaves the earlier ones already divided, which does not alter
// their shape.
bool matchEnds(std::vector<IfcArea_s>& a, std::vector<IfcArea_s>& b) {
    return std::ranges::equal(a, b,
                              [](IfcArea_s& one, IfcArea_s& other) { return std::ranges::equal(one.loops, other.loops, matchLoops); });
}

// The section's rings one behind the other; between two of them quadrilaterals, or triangles where those would be skew.
Mesh_s loft(const std::vector<std::vector<std::vector<Vector_c>>>& rings, const IfcArea_s* area, bool isRound) {
    // All rings must have the same loops with equally many points, since corners are joined by
    // index alone.
    Builder_c builder;
    const size_t count = rings.size();
    // A body that closes on itself has no ends. Otherwise the first ring is reversed to look
    // backwards, and the last one looks forwards as it is.
    if (!isRound) {
        std::vector<std::vector<Vector_c>> first = rings.front();
        for (auto& loop : first) std::ranges::reverse(loop);
        builder.Face(first);
        builder.Face(rings.back());
    }
    // With 4 rings an open body has 3 stretches; a round one has a fourth, from ring 3 back to
    // ring 0.
    for (size_t k = 0; k + 1 < count + isRound; ++k)
        for (size_t l = 0; l < rings[k].size(); ++l) {
            const auto &a = rings[k][l], &b = rings[(k + 1) % count][l];
            for (size_t i = 0; i < a.size(); ++i) {
                const size_t j = (i + 1) % a.size();
                // Curved edges all go to surface 1, and the straight edge i to 1 + i, so the sides
                // of a rectangle are 1 to 4. Without an area the whole wall is surface 1.
                const int surface = area && !area->loops[l].curve[i] ? static_cast<int>(1 + i) : 1;
                // Square to both diagonals of the quadrilateral. The edge measured along it tells
                // how far the diagonals pass each other by: 0 means that the four corners lie in
                // one plane, and less than 0.01 still counts as flat.
                const Vector_c across = Normalised(Cross(b[j] - a[i], b[i] - a[j]));
                if (std::abs(Dot(across, a[j] - a[i])) < 0.01) {
                    builder.Face({{a[i], a[j], b[j], b[i]}}, surface);
                } else {
                    builder.Face({{a[i], a[j], b[j]}}, surface);
                    builder.Face({{a[i], b[j], b[i]}}, surface);
                }
            }
        }
    return builder.Take();
}

}  // namespace

// Places a mesh. The planes belong to the old points, so they have to be set anew on either way
// out.
void Move(Mesh_s& mesh, const geoMatrix4x3_t& place) {
    for (Vector_c& p : mesh.points) p = geometry::TransformPoint(place, p);
    const auto column = [&](int i) { return Vector_c{place.r[0][i], place.r[1][i], place.r[2][i]}; };
    // A negative determinant means that the placement mirrors, as with x turned into -x, and faces
    // that looked outwards now look inwards. turnOver also sets the planes.
    if (Dot(Cross(column(0), column(1)), column(2)) < 0) return Builder_c::turnOver(mesh);
    for (Polygon_s& polygon : mesh.polygons) solids::SetPlane(mesh, polygon);
}

// Takes over all bodies and lines of the other shape, but keeps the first fault and the first item
// for the style.
void IfcShape_s::Add(IfcShape_s&& other) {
    std::ranges::move(other.bodies, std::back_inserter(bodies));
    std::ranges::move(other.lines, std::back_inserter(lines));
    if (fault.empty()) fault = std::move(other.fault);
    if (!styled) styled = other.styled;
}

IfcMapping_s IfcBodies_c::Mapping(const Entity_s& e) const {  // source (origin, representation), target
    IfcMapping_s mapping;
    // Without a source or a target the mapping goes back with its representation and place not
    // filled in.
    const auto source = file.Take(e[0].Reference());
    const auto target = curves.Operator(e[1].Reference(), &mapping.isScaled);
    if (!source || !target) return mapping;
    mapping.representation = (*source)[1].Reference();
    mapping.place = geometry::After(*target, curves.Axes((*source)[0].Reference()));  // so other programs place it
    return mapping;
}

// Reads one item with everything in it. Call it with depth 0 from outside; every call from within
// must pass depth + 1, or the count of items would start afresh at each level.
IfcShape_s IfcBodies_c::Item(int id, int depth) const {
    IfcShape_s shape;
    if (IsObjectTooLarge() || IsFileTooLarge()) {
        shape.fault = "it is drawn too often";
        return shape;
    }
    const auto entity = file.Take(id);
    if (!depth) leftInItem = mostInItem;
    // A missing entity is tested first and is not counted. The other fault covers both too deep a
    // nesting and too many items, which an item that contains itself runs into sooner or later.
    if (!entity || depth > deepest || --leftInItem < 0) {
        shape.fault = entity ? "an item contains itself" : "an item is missing";
        return shape;
    }
    const Entity_s& e = *entity;
    const std::string_view type = e.type.starts_with("IFC") ? e.type.substr(3) : e.type;
    // Set before the readers run because some replace it: a CSG solid and a boolean take over the
    // whole shape of their operand, with its styled item.
    shape.styled = id;
    // The prefix lets the tapered kinds in too; extrusion and revolution handle them through
    // farEnd.
    if (type.starts_with("EXTRUDEDAREASOLID")) {
        extrusion(e, shape);
    } else if (type.starts_with("REVOLVEDAREASOLID")) {
        revolution(e, shape);
    } else if (type.starts_with("SWEPTDISKSOLID")) {
        pipe(e, shape);
    } else if (type == "FACETEDBREP" || type == "FACETEDBREPWITHVOIDS" || type == "ADVANCEDBREP" || type == "ADVANCEDBREPWITHVOIDS") {
        shell(e[0].Reference(), shape);
    } else if (type == "SHELLBASEDSURFACEMODEL" || type == "FACEBASEDSURFACEMODEL") {
        for (const Value_s& one : e[0].List()) shell(one.Reference(), shape);
    } else if (type == "CLOSEDSHELL" || type == "OPENSHELL" || type == "CONNECTEDFACESET") {
        shell(id, shape);
    } else if (type == "TRIANGULATEDFACESET" || type == "POLYGONALFACESET" || type == "TRIANGULATEDIRREGULARNETWORK") {
        faceSet(e, shape);
    } else if (type == "BLOCK" || type == "RIGHTCIRCULARCYLINDER" || type == "BOUNDINGBOX") {
        block(e, shape);
    } else if (type == "BOOLEANRESULT" || type == "BOOLEANCLIPPINGRESULT") {
        boolean(e, shape, depth);
    } else if (type == "CSGSOLID") {
        shape = Item(e[0].Reference(), depth + 1);
    } else if (type == "MAPPEDITEM") {
        const IfcMapping_s mapping = Mapping(e);
        const auto items = file.Take(mapping.representation);
        if (!items) {
            shape.fault = "a mapped item is incomplete";
            return shape;
        }
        // With 0 here, Add takes the first styled item found inside the representation.
        shape.styled = 0;
        for (const Value_s& one : (*items)[3].List()) shape.Add(Item(one.Reference(), depth + 1));
        // Items inside have already been placed by their own mappings, so nested placements add up
        // from the inside outwards.
        for (Mesh_s& body : shape.bodies) Move(body, mapping.place);
        for (Vector_c& p : shape.lines) p = geometry::TransformPoint(mapping.place, p);
    } else if (type == "GEOMETRICSET" || type == "GEOMETRICCURVESET") {
        for (const Value_s& one : e[0].List()) shape.Add(Item(one.Reference(), depth + 1));
        shape.fault.clear();  // points and other things without a body are no fault
    } else if (const auto curve = curves.Curve(id)) {
        // Lines are stored as pairs of ends: the points p0, p1, p2 become p0, p1, p1, p2.
        for (size_t i = 1; i < curve->points.size(); ++i) {
            shape.lines.push_back(curve->points[i - 1]);
            shape.lines.push_back(curve->points[i]);
        }
    } else {
        shape.fault = "no reader for " + std::string(e.type);
    }
    // Mapped items, CSG solids and sets only pass on what inner calls have already counted, so
    // counting here would do it twice. A representation that is mapped often counts each time.
    // Lines count one for each pair of points.
    if (const bool isMade = type != "MAPPEDITEM" && type != "CSGSOLID" && !type.starts_with("GEOMETRIC"); isMade) {
        size_t faces = shape.lines.size() / 2;
        for (const Mesh_s& body : shape.bodies) faces += body.polygons.size();
        inObject += faces;
        inFile += faces;
    }
    return shape;
}

// The section at the far end of a swept body, EndSweptArea of a tapered one: with the points of `areas`, which may get more of them.
std::vector<IfcArea_s> IfcBodies_c::farEnd(const Entity_s& e, std::vector<IfcArea_s>& areas, IfcShape_s& shape) const {
    // A body that isn't tapered gets its own section back, so callers can treat both ends alike.
    if (!e.type.ends_with("TAPERED")) return areas;
    auto end = curves.Profile(e[4].Reference());
    // Both sections are changed to match. If they can't be, the return below copies `areas` as it
    // is by then, so the two ends still have equally many points.
    if (end && matchEnds(areas, *end)) return std::move(*end);
    shape.fault = "the ends of a tapered body have no like sections, it is shown with the first one";
    return areas;
}

void IfcBodies_c::extrusion(const Entity_s& e, IfcShape_s& shape) const {  // SweptArea, Position, ExtrudedDirection, Depth
    auto areas = curves.Profile(e[0].Reference());
    // The depth comes in file units and is converted here.
    Vector_c along = curves.Direction(e[2].Reference(), {0, 0, 1}) * (e[3].Real() * curves.units.length);
    // The section lies on z = 0, so a direction within that plane gives no volume, however long it
    // is.
    if (!areas || std::abs(along.z) < 1e-3) return void(shape.fault = "an extrusion has no profile or no depth");
    geoMatrix4x3_t place = curves.Axes(e[1].Reference());
    if (e.type.ends_with("TAPERED")) {
        const std::vector<IfcArea_s> ends = farEnd(e, *areas, shape);
        for (size_t i = 0; i < ends.size(); ++i) {
            std::vector<std::vector<std::vector<Vector_c>>> rings(2);
            // Read only after farEnd, which may have added points to the near section.
            for (const IfcLoop_s& loop : (*areas)[i].loops) rings[0].push_back(loop.points);
            for (const IfcLoop_s& loop : ends[i].loops)
                for (Vector_c& p : rings[1].emplace_back(loop.points)) p += along;
            Move(shape.bodies.emplace_back(loft(rings, &(*areas)[i], false)), place);
        }
        return;
    }
    // A downward sweep is made from its far end upwards. With `along` = (0, 0, -300) the origin
    // moves 300 down the body's own z axis and `along` becomes (0, 0, 300), which fills the same
    // space and keeps the bottom of the prism below its top.
    if (along.z < 0) {
        place.t = geometry::TransformPoint(place, along);
        along = -along;
    }
    for (const IfcArea_s& area : *areas) Move(shape.bodies.emplace_back(prism(area, along)), place);
}

void IfcBodies_c::revolution(const Entity_s& e, IfcShape_s& shape) const {  // SweptArea, Position, Axis, Angle
    auto areas = curves.Profile(e[0].Reference());
    const auto axis = file.Take(e[2].Reference());
    const double angle = std::clamp(e[3].Real() * curves.units.angle, -2 * pi, 2 * pi);
    if (!areas || !axis || std::abs(angle) < 1e-6) return void(shape.fault = "a revolution is incomplete");
    const Vector_c from = curves.Point((*axis)[0].Reference()).value_or(Vector_c()),
                   z = curves.Direction((*axis)[1].Reference(), {0, 0, 1});
    const bool isRound = std::abs(angle) > 2 * pi - 1e-6;
    // A step turns by at most 11.25 degrees. 100 degrees need 9 steps and so 10 rings; a full turn
    // has 32 steps and 32 rings, as the last stretch leads back to the first ring.
    const int steps = std::max(static_cast<int>(std::ceil(std::abs(angle) / (pi / 16))), isRound ? 3 : 1);
    const std::vector<IfcArea_s> ends = farEnd(e, *areas, shape);
    for (size_t n = 0; n < ends.size(); ++n) {
        const IfcArea_s& area = (*areas)[n];
        std::vector<std::vector<std::vector<Vector_c>>> rings;
        for (int k = 0; k < steps + !isRound; ++k) {
            // One share drives both the turn and the change from the first section to the last.
            const double share = double(k) / steps, t = angle * share, c = std::cos(t), s = std::sin(t);
            auto& ring = rings.emplace_back();
            for (size_t l = 0; l < area.loops.size(); ++l) {
                const std::vector<Vector_c>&first = area.loops[l].points, &last = ends[n].loops[l].points;
                auto& turned = ring.emplace_back();
                for (size_t i = 0; i < first.size(); ++i) {
                    const Vector_c d = first[i] + (last[i] - first[i]) * share - from;
                    // Rodrigues' formula for a turn about the axis z by t, which needs z to be of
                    // unit length. The part of d along z stays, the rest turns: after a quarter
                    // turn, a d square to z has become Cross(z, d).
                    turned.push_back(from + d * c + Cross(z, d) * s + z * (Dot(z, d) * (1 - c)));
                }
            }
        }
        Move(shape.bodies.emplace_back(loft(rings, &area, isRound)), curves.Axes(e[1].Reference()));
    }
}

void IfcBodies_c::pipe(const Entity_s& e, IfcShape_s& shape) const {  // Directrix, Radius, InnerRadius, StartParam, EndParam, FilletRadius
    bool isLonger = false;
    const auto path = curves.Part(e[0].Reference(), e[3], e[4], &isLonger);
    // Only a note, the pipe is made all the same.
    if (isLonger) shape.fault = "a pipe along a part of a curve is shown along all of it";
    const double radius = e[1].Real() * curves.units.length, inner = e[2].Real() * curves.units.length;
    if (!path || !(radius > 0)) return void(shape.fault = "a pipe has no axis or no radius");
    const double bend = e[5].Real() * curves.units.length;
    std::vector<geometry::Corner_s> bends;
    for (const Vector_c& one : path->points)
        bends.push_back({one, bend > 0 ? geometry::CornerRounding : geometry::CornerSharp, bend, bend});
    std::vector<Vector_c> p;
    // Points within 0.1 of the last one kept are dropped, since a stretch without length has no
    // direction to build a ring on.
    for (const auto& one : geometry::ApplyChamfers(bends, false, curves.tolerance, 16))
        if (p.empty() || Distance(p.back(), one.p) > 0.1) p.push_back(one.p);
    if (p.size() < 2) return void(shape.fault = "a pipe has no length");
    // Where the path ends at its beginning, the repeated point goes and loft joins the last ring
    // to the first.
    const bool isRound = p.size() > 3 && Distance(p.front(), p.back()) < 0.2;
    if (isRound) p.pop_back();

    constexpr int corners = 16;
    const size_t count = p.size();
    Vector_c d = Normalised(p[1] - p[0]);
    // The helper axis must not run nearly along the pipe, or the cross product would vanish; for
    // steep pipes it is x instead of z. x, y and d form a right-handed set.
    Vector_c x = Normalised(Cross(std::abs(d.z) < 0.9 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0}, d)), y = Cross(d, x);
    std::vector<std::vector<std::vector<Vector_c>>> rings;
    for (size_t k = 0; k < count; ++k) {  // each ring lies on the mitre, reached from the one before along the pipe
        const Vector_c before = k ? Normalised(p[k] - p[k - 1]) : isRound ? Normalised(p[0] - p.back()) : d;
        // An open end has no next stretch, so its mitre is square to the pipe.
        const Vector_c behind = k + 1 < count ? Normalised(p[k + 1] - p[k]) : isRound ? Normalised(p[0] - p[k]) : before;
        Vector_c mitre = before + behind;
        // The sum of both directions is the normal of the plane that halves the bend. Where the
        // path turns straight back the sum vanishes, and the cut is made square instead.
        mitre = Length(mitre) < 0.1 ? before : Normalised(mitre);
        auto& ring = rings.emplace_back();
        for (const double r : {radius, inner}) {
            // The first pass makes the outer wall. An inner radius that is zero, or not smaller
            // than the outer one, adds no second loop, and the pipe is solid.
            if (!(r > 0) || r > radius || (r == radius && !ring.empty())) continue;
            auto& loop = ring.emplace_back();
            for (int i = 0; i < corners; ++i) {
                const double t = 2 * pi * i / corners;
                // Corners carry on from the same corner of the ring before, which keeps the pipe
                // from twisting along its way. The loop just added is already in the ring, hence
                // size() - 1.
                const Vector_c side = k ? rings[k - 1][ring.size() - 1][i] - p[k - 1] : (x * std::cos(t) + y * std::sin(t)) * r;
                const Vector_c flat = side - before * Dot(side, before);
                // Slides the corner along the pipe until it meets the mitre plane. For a pipe
                // along x that bends towards y, `flat` = (0, 10, 0) slides back by 10 to (-10, 10,
                // 0), which is square to the mitre (0.707, 0.707, 0).
                loop.push_back(p[k] + flat - before * (Dot(flat, mitre) / Dot(before, mitre)));
            }
            // Makes the inner wall look into the bore. Only the first ring is turned, as the later
            // ones take their order from it.
            if (r == inner && !k) std::ranges::reverse(loop);
        }
    }
    shape.bodies.push_back(loft(rings, nullptr, isRound));
}

std::vector<Vector_c> IfcBodies_c::loop(int id) const {
    std::vector<Vector_c> points;
    const auto e = file.Take(id);
    if (e && e->type == "IFCPOLYLOOP") {
        for (const Value_s& one : (*e)[0].List())
            if (const auto p = curves.Point(one.Reference())) points.push_back(*p);
    } else if (e && e->type == "IFCEDGELOOP") {
        for (const Value_s& one : (*e)[0].List()) {
            const std::vector<Vector_c> way = edge(one.Reference());
            // One unreadable edge would leave a gap, so the whole loop is given up; shell skips
            // loops with fewer than three points.
            if (way.empty()) return {};
            points.insert(points.end(), way.begin(), way.end() - 1);  // the next edge begins with the last one
        }
    }
    return points;
}

std::vector<Vector_c> IfcBodies_c::edge(int id) const {  // IfcOrientedEdge: …, EdgeElement, Orientation
    const auto oriented = file.Take(id);
    const auto edge = oriented ? file.Take((*oriented)[2].Reference()) : std::nullopt;
    if (!edge) return {};
    const auto corner = [&](int i) -> std::optional<Vector_c> {
        const auto vertex = file.Take((*edge)[i].Reference());
        return vertex ? curves.Point((*vertex)[0].Reference()) : std::nullopt;
    };
    const auto start = corner(0), end = corner(1);
    if (!start || !end) return {};
    std::vector<Vector_c> way{*start, *end};
    const auto basis = edge->type == "IFCEDGECURVE" ? file.Take((*edge)[2].Reference()) : std::nullopt;
    // A line has no ends of its own, so the two vertices already describe the edge.
    if (basis && basis->type != "IFCLINE") {
        auto curve = curves.Curve((*edge)[2].Reference());
        if (!curve || curve->points.empty()) return {};
        way = std::move(curve->points);
        // Must come before the arc is cut out: it decides which of the two ways round leads from
        // start to end.
        if ((*edge)[3].Enum() == "F") std::ranges::reverse(way);
        if (basis->type == "IFCCIRCLE" || basis->type == "IFCELLIPSE") {
            // The closing point repeats the first one, and the walk in `between` wraps round by
            // itself.
            way.pop_back();
            way = between(way, *start, *end);
        }
    }
    // Comes last, since start and end above belong to the edge itself and not to its use in this
    // loop.
    if ((*oriented)[3].Enum() == "F") std::ranges::reverse(way);
    return way;
}

void IfcBodies_c::shell(int id, IfcShape_s& shape) const {
    const auto faces = file.Take(id);
    if (!faces) return void(shape.fault = "a shell is missing");
    Builder_c builder;
    for (const Value_s& one : (*faces)[0].List()) {
        const auto face = file.Take(one.Reference());
        // A missing face is skipped, whereas a curved one below gives up the whole shell.
        if (!face) continue;
        if (face->type == "IFCADVANCEDFACE")
            if (const auto surface = file.Take((*face)[1].Reference()); !surface || surface->type != "IFCPLANE")
                return void(shape.fault = "no reader for faces on curved surfaces");
        std::vector<std::vector<Vector_c>> loops;
        for (const Value_s& each : (*face)[0].List()) {
            const auto bound = file.Take(each.Reference());
            if (!bound) continue;
            std::vector<Vector_c> points = loop((*bound)[0].Reference());
            if (points.size() < 3) continue;
            if ((*bound)[1].Enum() == "F") std::ranges::reverse(points);
            // The outer one need not be marked as such: it is the largest.
            const bool isOuter = loops.empty() || Length(AreaVector(points)) > Length(AreaVector(loops[0]));
            // A larger loop goes to the front and the former first one becomes a hole. Loops with
            // areas 4, 100 and 9 end up as 100, 4, 9.
            loops.insert(isOuter ? loops.begin() : loops.end(), std::move(points));
        }
        if (!loops.empty()) builder.Face(loops);
    }
    Mesh_s mesh = builder.Take();
    // Also the case when the shell has more corners than the builder takes.
    if (mesh.polygons.empty()) return void(shape.fault = "a shell has no faces");
    shape.bodies.push_back(std::move(mesh));
}

void IfcBodies_c::faceSet(const Entity_s& e, IfcShape_s& shape) const {
    const std::vector<Vector_c> points = curves.PointList(e[0].Reference());
    const bool isPolygonal = e.type == "IFCPOLYGONALFACESET";
    // Faces may count through a list of their own, PnIndex. The first schema with triangles had those of the normals there.
    const auto through = e[isPolygonal ? 3 : 4].List();
    // Told apart by the first element: an index list holds plain integers.
    const bool hasOwnList = !through.empty() && through[0].GetKind() == Value_s::Integer;
    Builder_c builder;
    const auto corners = [&](const Value_s& indices) {
        std::vector<Vector_c> loop;
        for (const Value_s& index : indices.List()) {
            int64_t at = index.Int();
            // Indices count from 1, and 0 stands for one that leads nowhere and is dropped below.
            // With the list 5, 6, 9 the index 2 leads to 6, which is points[5].
            if (hasOwnList) at = at >= 1 && size_t(at) <= through.size() ? through[at - 1].Int() : 0;
            if (at >= 1 && size_t(at) <= points.size()) loop.push_back(points[at - 1]);
        }
        return loop;
    };
    if (isPolygonal) {  // Coordinates, Closed, Faces, PnIndex
        for (const Value_s& one : e[2].List()) {
            const auto face = file.Take(one.Reference());
            if (!face) continue;
            std::vector<std::vector<Vector_c>> loops{corners((*face)[0])};
            for (const Value_s& hole : (*face)[1].List()) loops.push_back(corners(hole));
            builder.Face(loops);
        }
    } else {  // Coordinates, Normals, Closed, CoordIndex, PnIndex, and of terrain Flags. The first schema with it had Normals third
        const auto triangles = e[3].List().empty() ? e[2].List() : e[3].List();
        const auto flags = e[5].List();  // below 0: a hole
        // Triangles beyond the end of the flags are kept.
        for (size_t i = 0; i < triangles.size(); ++i)
            if (i >= flags.size() || flags[i].Int() >= 0) builder.Face({corners(triangles[i])});
    }
    Mesh_s mesh = builder.Take();
    if (mesh.polygons.empty()) return void(shape.fault = "a face set has no faces");
    shape.bodies.push_back(std::move(mesh));
}

void IfcBodies_c::block(const Entity_s& e, IfcShape_s& shape) const {
    const auto size = [&](int i) { return e[i].Real() * curves.units.length; };
    IfcArea_s area;
    IfcLoop_s& loop = area.loops.emplace_back();
    double height = size(3);
    geoMatrix4x3_t place = curves.Axes(e[0].Reference());
    if (e.type == "IFCRIGHTCIRCULARCYLINDER") {  // Position, Height, Radius
        height = size(1);
        constexpr int corners = 32;
        for (int i = 0; i < corners; ++i) {
            loop.points.push_back(Vector_c{std::cos(2 * pi * i / corners), std::sin(2 * pi * i / corners), 0} * size(2));
            // Marked as curved, so that prism gives the whole wall one surface number.
            loop.curve.push_back(true);
        }
    } else {  // position or corner, three lengths
        // A bounding box has only a corner point and no axes, so it is shifted but not turned.
        if (e.type == "IFCBOUNDINGBOX") place = {.t = curves.Point(e[0].Reference()).value_or(Vector_c())};
        loop = {{{0, 0, 0}, {size(1), 0, 0}, {size(1), size(2), 0}, {0, size(2), 0}}, {false, false, false, false}};
    }
    // Written as "not greater", so that a NaN ends here as well.
    if (!(height > 0) || !(AreaVector(loop.points).z > 0)) return void(shape.fault = "a block has no volume");
    Move(shape.bodies.emplace_back(prism(area, {0, 0, height})), place);
}

void IfcBodies_c::boolean(const Entity_s& e, IfcShape_s& shape, int depth) const {  // Operator, FirstOperand, SecondOperand
    shape = Item(e[1].Reference(), depth + 1);
    const auto second = file.Take(e[2].Reference());
    // Without a second operand, the first is shown as it is.
    if (!second || shape.bodies.empty()) return;
    const std::string_view operation = e[0].Enum();
    if (second->type.ends_with("HALFSPACE") || second->type.ends_with("HALFSPACESOLID")) {
        // A half space has no mesh of its own and is not read by Item. A union with one leaves the
        // body as it is, and what is neither union nor difference counts as an intersection.
        if (operation != "UNION" && !halfSpace(*second, shape, operation == "DIFFERENCE")) shape.fault = "a body could not be clipped";
        return;
    }
    IfcShape_s tool = Item(e[2].Reference(), depth + 1);
    if (operation == "UNION") return shape.Add(std::move(tool));
    if (shape.fault.empty()) shape.fault = tool.fault;
    if (operation == "DIFFERENCE") {
        if (!Cut(shape, tool.bodies)) shape.fault = "a body could not be cut";
        return;
    }
    std::vector<Mesh_s> common;
    // Either side may have several bodies, so each is intersected with each: 2 and 3 give up to 6.
    // Combine changes its first argument, hence the copy, as `a` is needed again for the next b.
    for (const Mesh_s& a : shape.bodies)
        for (const Mesh_s& b : tool.bodies)
            if (Mesh_s c = a; solids::Combine(c, b, solids::BooleanCommon)) {
                if (!c.polygons.empty()) common.push_back(std::move(c));
            } else {
                shape.fault = "two bodies could not be intersected";
            }
    shape.bodies = std::move(common);
}

// BaseSurface, AgreementFlag: the material lies against the plane's normal when they agree. Bounded ones have Position, PolygonalBoundary.
bool IfcBodies_c::halfSpace(const Entity_s& e, IfcShape_s& shape, bool isTakenAway) const {
    const auto surface = file.Take(e[0].Reference());
    if (!surface || surface->type != "IFCPLANE") return false;
    const geoMatrix4x3_t axes = curves.Axes((*surface)[0].Reference());
    // The third column is the z axis of the plane's placement, its normal.
    Vector_c out{axes.r[0][2], axes.r[1][2], axes.r[2][2]};  // away from the half space
    if (e[1].Enum() == "F") out = -out;
    bool isDone = true;
    if (e.type == "IFCPOLYGONALBOUNDEDHALFSPACE") {
        auto boundary = curves.Curve(e[3].Reference());
        if (!boundary) return false;
        Drop(*boundary, 0.01);
        if (boundary->points.size() < 3) return false;
        // prism expects the outline to run anticlockwise.
        if (AreaVector(boundary->points).z < 0) std::ranges::reverse(boundary->points);
        geometry::Extrema_c box;
        for (const Mesh_s& body : shape.bodies) box.Add(solids::BoxOf(body));
        const geoMatrix4x3_t place = curves.Axes(e[2].Reference());
        // Far enough to pass all bodies from wherever the boundary is placed. With a box diagonal
        // of 1000 and its centre 300 away it is 1400, and the prism runs from -1400 to 1400 along
        // its own z axis.
        const double reach = Distance(box.min, box.max) + Distance(place.t, (box.min + box.max) / 2) + 100;
        IfcArea_s area{{*boundary}};
        Mesh_s tool = prism(area, {0, 0, 2 * reach});
        Move(tool, geometry::After(place, {.t = {0, 0, -reach}}));
        const auto clipped = solids::ClipByPlane(tool, out, Dot(out, axes.t), "");
        if (clipped == solids::ClipFailed) return false;
        // Nothing of the prism lies in the half space, so a difference takes nothing away and an
        // intersection leaves nothing.
        if (clipped == solids::ClipAll) {
            if (!isTakenAway) shape.bodies.clear();
            return true;
        }
        if (isTakenAway) return Cut(shape, {tool});
        for (Mesh_s& body : shape.bodies) isDone &= solids::Combine(body, tool, solids::BooleanCommon);
    } else {
        // Clipping removes the side the normal points to. For a difference that must be the half
        // space itself, so the normal is turned, and the distance is worked out again from the
        // turned one.
        const Vector_c away = isTakenAway ? -out : out;
        for (Mesh_s& body : shape.bodies) {
            const auto clipped = solids::ClipByPlane(body, away, Dot(away, axes.t), "");
            isDone &= clipped != solids::ClipFailed;
            if (clipped == solids::ClipAll) body = {};
        }
    }
    std::erase_if(shape.bodies, [](const Mesh_s& body) { return body.polygons.empty(); });
    return isDone;
}

// Takes every tool away from every body, one after the other. False means that at least one cut
// failed; the others are still made.
bool IfcBodies_c::Cut(IfcShape_s& shape, const std::vector<Mesh_s>& tools) {
    bool isDone = true;
    for (Mesh_s& body : shape.bodies)
        for (const Mesh_s& tool : tools)
            if (!body.polygons.empty() && solids::BoxOf(body).Overlaps(solids::BoxOf(tool)))
                isDone &= solids::Combine(body, tool, solids::BooleanSubtract);
    std::erase_if(shape.bodies, [](const Mesh_s& body) { return body.polygons.empty(); });
    return isDone;
}

}  // namespace Intakor

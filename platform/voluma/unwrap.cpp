/*
 * Turns a straight round tube into the plate it would be rolled from. isTube measures the section,
 * and a body that fails there is built as it is. Otherwise the tube is built round with its cuts,
 * and the faces of its outside are laid into a plane by their angle and their place along the
 * axis. After Simplify, each polygon left becomes the outline of a plate as thick as the wall, and
 * the plates are gathered in one solid.
 */
#include "voluma/unwrap.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Dot;

namespace {

struct Tube_s {
    double y = 0, z = 0, outer = 0, inner = 0;  // middle of the section, radii
};

// Both contours must be circles.
bool isTube(const Body_s& body, Tube_s& tube) {
    if (body.path.size() != 2 || body.start.loops.size() != 2 || !body.end.loops.empty() || body.radius != 0) return false;
    Body_s ring;
    ring.path = {{{0, 0, 0}}, {{1, 0, 0}}};
    ring.accuracy = -1;
    double radii[2];
    // Sweeping one contour along x turns it into points whose y and z can be measured. The outer
    // contour must come first, or the last test fails.
    for (int i : {0, 1}) {
        ring.start.loops = {body.start.loops[size_t(i)]};
        std::string error, note;
        const Mesh_s mesh = Sweep(ring, {}, error, note);
        // A square standing on its corner has its corners at half its width from the middle, so
        // the distance test alone would take it for a circle.
        if (mesh.points.size() < 16) return false;
        const geometry::Extrema_c box = BoxOf(mesh);
        const double y = (box.min.y + box.max.y) / 2, z = (box.min.z + box.max.z) / 2;
        radii[i] = (box.max.y - box.min.y) / 2;
        if (i && std::hypot(y - tube.y, z - tube.z) > tolerance) return false;
        tube.y = y;
        tube.z = z;
        for (const Vector_c& p : mesh.points)
            if (std::fabs(std::hypot(p.y - y, p.z - z) - radii[i]) > 0.05) return false;
    }
    tube.outer = radii[0];
    tube.inner = radii[1];
    return tube.inner < tube.outer;
}

}  // namespace

Solid_t BuildUnwrapped(Body_s body, std::string* error) {
    Tube_s tube;
    if (!isTube(body, tube)) return Build(body, error);
    body.accuracy = -1;
    const Solid_t round = Build(body, error);
    if (!round) return nullptr;

    // The frame of Build: z is `up` made square to the path
    const Vector_c start = body.path[0].p;
    const Frame_s frame = FrameAlong(geometry::Normalised(body.path[1].p - start), body.up);
    const Vector_c axis = start + frame.y * tube.y + frame.z * tube.z;
    const double middle = (tube.outer + tube.inner) / 2;
    Mesh_s flat;  // the outside, laid into the plane
    // 0 at the frame's z and growing towards its y; it jumps between 180 and -180 degrees opposite
    // z, at the seam.
    const auto angleOf = [&](const Vector_c& p) { return std::atan2(Dot(p - axis, frame.y), Dot(p - axis, frame.z)); };
    for (const Face_s& face : round->faces) {
        const auto& outline = round->loops[size_t(face.firstLoop)].vertices;
        Vector_c centre;
        for (const int v : outline) centre += round->vertices[size_t(v)] / double(outline.size());
        const Vector_c off = centre - axis, radial = off - frame.x * Dot(off, frame.x);
        // Takes curved faces that look away from the axis at about the outer radius. A flat
        // facet's middle lies nearer the axis than its corners: at 0.92 of the radius if it spans
        // 45 degrees, which 0.9 still admits.
        if (!face.surface || std::fabs(Dot(face.normal, frame.x)) > 1e-6 || Dot(face.normal, radial) < 0.9 * tube.outer) continue;
        Polygon_s polygon;
        polygon.normal = {0, 0, 1};
        const double around = angleOf(centre);
        for (int l = 0; l < face.loopCount; ++l) {
            polygon.loops.emplace_back();
            for (const int v : round->loops[size_t(face.firstLoop + l)].vertices) {
                const Vector_c& p = round->vertices[size_t(v)];
                double angle = angleOf(p);  // on the face's side of the seam
                // With the face's centre at 178 degrees, a corner at -179 becomes 181; otherwise
                // the face would stretch back across the whole plate.
                if (angle - around > std::numbers::pi) angle -= 2 * std::numbers::pi;
                if (around - angle > std::numbers::pi) angle += 2 * std::numbers::pi;
                // Outer 50 and inner 46 give a middle of 48, so a full turn is 301.6 wide.
                const Vector_c place{Dot(p - axis, frame.x), angle * middle, 0};
                const auto known =
                    std::ranges::find_if(flat.points, [&](const Vector_c& q) { return geometry::Distance(place, q) < tolerance; });
                polygon.loops.back().push_back(int(known - flat.points.begin()));
                if (known == flat.points.end()) flat.points.push_back(place);
            }
        }
        flat.polygons.push_back(std::move(polygon));
    }
    Simplify(flat);

    Mesh_s plate;
    unsigned flags = round->flags;
    const double half = (tube.outer - tube.inner) / 2;
    for (const Polygon_s& polygon : flat.polygons) {
        Body_s piece;
        for (const auto& loop : polygon.loops) {
            piece.start.loops.emplace_back();
            for (const int v : loop) piece.start.loops.back().push_back({flat.points[size_t(v)].x, flat.points[size_t(v)].y});
        }
        // The path runs through the wall: its length is outer less inner, with the axis halfway.
        piece.path = {{axis - frame.z * half}, {axis + frame.z * half}};
        piece.up = frame.y;  // the outline's first coordinate then runs along y x z: the tube's axis
        std::string problem;
        if (const Solid_t solid = Build(piece, &problem)) {
            Append(plate, MeshOf(*solid, axis));
            continue;
        }
        // A piece that fails does not end the work: the others are still joined, and the flag and
        // the text tell of the gap.
        flags |= SolidCutLeftOut;
        if (error) *error += (error->empty() ? "" : "; ") + ("a piece of the unwrapped tube is left out: " + problem);
    }
    return SolidOf(std::move(plate), axis, body.object, flags, error);
}

}  // namespace solids

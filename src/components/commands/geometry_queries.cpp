#include "components/commands/geometry_queries.h"
#include "components/commands/call_trace.h"

#include <cstdio>
#include <filesystem>

#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/bolts.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "intakor/dxf.h"
#include "voluma/holes_near.h"
#include "voluma/query_interface.h"

using namespace component;

namespace {

solids::Query_i& query() { return *solids::GetQueryInterface(); }

int putLine(const std::vector<Vector_c>& line, int& count, std::span<Vector_c> points) {
    count = ucmdCopyOut(line, points);
    return !line.empty();
}

bool getExtrema(int id, int mode, double& minX, double& maxX, double& minY, double& maxY, double& minZ, double& maxZ) {
    geometry::Extrema_c box;
    if (!models().GetExtrema(id, mode, box)) return false;
    minX = box.min.x;
    minY = box.min.y;
    minZ = box.min.z;
    maxX = box.max.x;
    maxY = box.max.y;
    maxZ = box.max.z;
    return true;
}

}  // namespace

int ucmdGetPartCenterLine(int id, int cuts, int& count, std::span<Vector_c> points) {
    const bool isPolybeam = models().IsPolybeam(id);  // which may have arcs
    std::vector<Vector_c> line = isPolybeam ? model::objects::MiddleLineOf(id) : models().GetCenterLine(id, cuts != 0);
    if (const size_t room = points.size(), last = line.size() - 1; room > 1 && line.size() > room) {  // a fine arc: from end to end
        for (size_t i = 0; i < room; ++i) line[i] = line[i * last / (room - 1)];
        line.resize(room);
    }
    return putLine(line, count, points);
}

int ucmdGetPartReferenceLine(int id, int cuts, int& count, std::span<Vector_c> points) {
    return putLine(models().GetReferenceLine(id, cuts != 0), count, points);
}

int ucmd_polybeam_coord_system(int id, int leg, int option, std::span<Vector_c> system) {
    return system.size() == 3 && models().GetSegmentSystem(id, leg, option, system.data());
}

int ucmd_get_curved_beam_values(int id, double& radius, int& plane, int& segments) {
    return models().GetCurve(id, radius, plane, segments);
}

int ucmd_beam_radius_to_current_plane(int id, double& radius, int& plane) {
    const std::optional<db_part_s> part = ucmdRead<db_part_s>(id);
    if (!part) return 0;
    // It bends about the z axis of its section, in plane 1 about the y axis; seen from behind it bends the other way.
    Vector_c p[3];
    if (!models().GetCoordinateSystem(id, p)) return 0;
    const Vector_c x = geometry::Normalised(p[1] - p[0]), y = geometry::Normalised(p[2] - p[0]);
    const Vector_c bulge = (part->curvePlane ? geometry::Cross(x, y) : y) * (part->radius < 0 ? -1 : 1);
    const Vector_c left = geometry::Cross({0, 0, 1}, x);
    const double inPlane = geometry::Dot(bulge, left), across = bulge.z;
    plane = part->radius != 0 && std::abs(across) > std::abs(inPlane);
    radius = std::copysign(part->radius, plane ? across : inPlane);
    return 1;
}

void ucmd_durchstosz(int id, const Vector_c& a, const Vector_c& b, int& count, double& inside, std::span<Vector_c> points) {
    count = 0;
    inside = 0;
    geometry::Extrema_c box;
    const auto hasSize = [&] {  // holes don't change it
        const solids::SolidMode mode(solids::GetSolidMode() & ~(model::objects::HasManyBolts(id) ? solids::ModeBoltHoles : 0u));
        return models().GetSolidExtrema(id, box);
    };
    if (!ucmdIsValid(a) || !ucmdIsValid(b) || !hasSize()) return;
    const Vector_c way = geometry::Normalised(b - a), middle = a + way * geometry::Dot((box.min + box.max) / 2 - a, way);
    const Vector_c reach = way * geometry::Distance(box.min, box.max);
    const Vector_c from = middle - reach, to = middle + reach;
    const solids::HolesNear_c near(model::objects::HasManyBolts,
                                   [&, a = geometry::ToGlobal(from), b = geometry::ToGlobal(to)](const auto& hole) {
                                       return geometry::DistanceOfSegments(a, b, hole.from, hole.to) <= hole.radius;
                                   });
    std::vector<Vector_c> found;
    models().IntersectLine(id, from, to, found, &inside);
    count = ucmdCopyOut(found, points);
}

int ucmd_get_face_edge_points(int id, const Vector_c& p, const Vector_c& q, int face, int loop, qz_points_t& out) {
    using Plane_t = std::array<Vector_c, 3>;
    const Plane_t plane =
        geometry::Distance(p, q) <= 0.1 ? Plane_t{{{}, {1000, 0, 0}, {1000, 1000, 0}}} : Plane_t{p, q, q + Vector_c{0, 0, 1000}};
    const solids::Section_s section = ucmdIsValid(p) && ucmdIsValid(q) ? models().IntersectPlane(id, plane.data()) : solids::Section_s();
    if (section.polygons.empty()) {
        std::puts("Warning: cannot get part intersection in ucmd_get_face_edge_points");
        return 0;
    }
    for (int faces = 0, loops = 0; faces < std::ssize(section.polygons); ++faces)
        for (const solids::SectionLoop_s& one : section.polygons[faces].loops) {
            if (loops++ != loop || (face != faces && face != UnsetInteger) || one.points.empty()) continue;
            std::vector<Vector_c> points = one.points;
            std::rotate(points.begin(), points.end() - 1, points.end());
            return out.count = ucmdCopyOut(points, std::span<Vector_c>(out.items));
        }
    return 0;
}

int ucmdGetSolidEdges(int id, int accuracy, std::span<qz_solid_edge_t> out, int& count, int skip) {
    const solids::Solid_t solid = query().sol_create(id, accuracy);
    if (!solid || skip >= std::ssize(solid->edges)) return 0;
    const auto edges = std::span(solid->edges).subspan(std::max(skip, 0));
    count = int(std::min(edges.size(), out.size()));
    for (int i = 0; i < count; ++i) {
        const solids::EdgeGeometry_s edge = query().sol_edge(&edges[i]);
        qz_solid_edge_t& to = out[i];
        to.Set(to.a, edge.a);
        to.Set(to.b, edge.b);
        to.Set(to.type, edge.type);
        to.Set(to.leftNormal, edge.leftNormal);
        to.Set(to.rightNormal, edge.rightNormal);
    }
    return edges.size() > out.size() ? -1 : 1;
}

int ucmdGetSolidLoopPointsWithAccuracy(int id, int accuracy, int face, int loop, qz_points_t& out) {
    const solids::Solid_t solid = query().sol_create(id, accuracy);
    if (!solid || face < 0 || face >= std::ssize(solid->faces) || loop < 0 || loop >= solid->faces[face].loopCount) return 0;
    out.count = 0;
    for (const int vertex : solid->loops[solid->faces[face].firstLoop + loop].vertices) out.Add(geometry::ToLocal(solid->vertices[vertex]));
    return out.count > 0;
}

int ucmdGetSolidLoopPoints(int id, int face, int loop, qz_points_t& out) {
    return ucmdGetSolidLoopPointsWithAccuracy(id, 0, face, loop, out);
}

int ucmd_exp_cut_faces(int, int) { return 1; }  // exports find the faces that cuts have made by themselves

int ucmdGetPartPolygon(int id, int option1, int option2, int option3, int option4, std::span<Vector_c> points, int& count, int first) {
    const std::vector<Vector_c> polygon = models().GetPolygon(id, option1, option2, option3, option4);
    const auto rest = std::span(polygon).subspan(first < 0 ? polygon.size() : std::min<size_t>(first, polygon.size()));
    count = ucmdCopyOut(rest, points);
    return polygon.empty() ? 0 : rest.size() > points.size() ? -1 : 1;
}

int ucmd_get_part_polygon_points(int id, int chamfered, int& count, std::span<Vector_c> points) {
    std::vector<Vector_c> corners;
    for (const db_corner_s& corner : models().GetContour(id, chamfered != 0)) corners.push_back(corner.p);
    if (corners.empty()) return 0;
    count = ucmdCopyOut(corners, points);
    return corners.size() > points.size() ? -1 : 1;
}

int ucmd_get_dwg_polygon_points(int id, qz_points_t& out) {
    std::string name;
    if (!models().GetAttribute(id, "filename", name)) return 0;
    const auto file = Intakor::DxfFile_c::Read((std::filesystem::path(db_get_jobname().folder) / name).string());
    if (!file) return 0;
    out.count = 0;
    for (const Intakor::DxfEntity_s& entity : file->GetEntities())
        if (entity.type == "LINE") {
            out.Add(entity.Point(10));
            out.Add(entity.Point(11));
        }
    return out.count = std::min(out.count, 999);
}

static int selectPartPolygon(int id, int type, qz_points_t& out) {
    if (type == 9999) return ucmd_get_dwg_polygon_points(id, out);
    out.count = 0;
    if (const std::optional<db_bolt_s> bolt = ucmdRead<db_bolt_s>(id)) {
        for (const Vector_c& p : bolt->positions) out.Add({p.x, p.y, 0});
        return 0;
    }
    const std::vector<Vector_c> both = models().GetPolygon(id);
    const size_t n = both.size() / 2;
    if (both.empty() || n + 2 > out.items.size()) return 0;
    for (size_t i = 0; i < n; ++i) out.Add(type == 0 ? (both[i] + both[n + i]) / 2 : both[type == 2 ? n + i : i]);
    const auto [least, greatest] = std::ranges::minmax(both, {}, &Vector_c::x);
    out.items[n].x = least.x;
    out.items[n + 1].x = greatest.x;
    return out.count;
}

int ucmd_xc_select_part_polygon(int id, int type, qz_points_t& out) {
    const auto print = [&] {
        std::printf("part_id : %d\npolytype: %d\nPolygon:\n", id, type);
        for (int i = 0; i < std::min(int(out.count), int(out.items.size())); ++i) ucmdPrintPoint("", out.items[i]);
    };
    return ucmdTraced("xc_select_part_polygon", print, [&] { return selectPartPolygon(id, type, out); });
}

int ucmd_extrema(int id, double& minX, double& maxX, double& minY, double& maxY, double& minZ, double& maxZ, int& failed) {
    return failed = !getExtrema(id, 0, minX, maxX, minY, maxY, minZ, maxZ);
}

int ucmd_approx_extrema(int id, double& minX, double& maxX, double& minY, double& maxY, double& minZ, double& maxZ, int& zero) {
    zero = 0;
    return getExtrema(id, 1, minX, maxX, minY, maxY, minZ, maxZ);
}

int ucmd_xc_get_part_extrema(int id, Vector_c& min, Vector_c& max) {
    const auto print = [&] {
        std::printf("part_id: %d\n", id);
        ucmdPrintPoint("min_point: ", min);
        ucmdPrintPoint("max_point: ", max);
    };
    return ucmdTraced("xc_get_part_extrema", print, [&] { return getExtrema(id, 0, min.x, max.x, min.y, max.y, min.z, max.z); });
}

RPC_COMMAND(ucmdGetPartCenterLine);
RPC_COMMAND(ucmdGetPartReferenceLine);
RPC_COMMAND(ucmd_polybeam_coord_system);
RPC_COMMAND(ucmd_get_curved_beam_values);
RPC_COMMAND(ucmd_beam_radius_to_current_plane);
RPC_COMMAND(ucmd_durchstosz);
RPC_COMMAND(ucmd_get_face_edge_points);
RPC_COMMAND(ucmdGetSolidEdges);
RPC_COMMAND(ucmdGetSolidLoopPointsWithAccuracy);
RPC_COMMAND(ucmdGetSolidLoopPoints);
RPC_COMMAND(ucmd_exp_cut_faces);
RPC_COMMAND(ucmdGetPartPolygon);
RPC_COMMAND(ucmd_get_part_polygon_points);
RPC_COMMAND(ucmd_xc_select_part_polygon);
RPC_COMMAND(ucmd_extrema);
RPC_COMMAND(ucmd_approx_extrema);
RPC_COMMAND(ucmd_xc_get_part_extrema);

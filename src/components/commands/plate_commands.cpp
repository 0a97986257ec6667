#include "components/commands/plate_commands.h"

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "components/commands/library_access.h"
#include "components/commands/part_record.h"
#include "components/rpc/command.h"
#include "geometry/current_system.h"
#include "geometry/geo_polygon.h"
#include "geometry/vector_math.h"

using namespace component;
using geometry::Distance;

namespace {

constexpr double mostHeight = 3;  // of a corner above or below the plane
bool isOrientationEnabled = false;

// Empty, and the user is told: fewer than three are left.
std::vector<Vector_c> withoutDuplicates(std::span<Vector_c> points) {
    const auto squared = [](const Vector_c& v) { return geometry::Dot(v, v); };
    size_t kept = 0;
    Vector_c previous;
    for (const Vector_c point : points) {
        if (!kept || squared(point - previous) > 0.1) points[kept++] = point;
        previous = point;
    }
    if (kept > 1 && squared(points[kept - 1] - points[0]) < 0.1) --kept;
    if (kept < 3) {
        msgShowNumbered(msgTooFewCorners, msgPromptAndBell);
        return std::vector<Vector_c>();
    }
    return {points.begin(), points.begin() + kept};
}

void dropStraightCorners(std::vector<Vector_c>& corners) {  // never the first or the last one
    const double limit = optOptions_c::Get().GetDouble("QZ_CONTOUR_PLATE_POINT_ON_SAME_LINE_LIMIT");
    const double closeLimit = optOptions_c::Get().GetDouble("QZ_CONTOUR_PLATE_POINT_ON_SAME_LINE_LIMIT_FOR_CLOSE_POINTS");
    for (size_t i = 1; i + 1 < corners.size();) {
        const Vector_c &a = corners[i - 1], &b = corners[i], &c = corners[i + 1];
        const double offLine = geometry::Length(geometry::Cross(b - a, geometry::Normalised(c - a)));
        if (Distance(a, c) > 1 && offLine < (Distance(a, b) < 10 || Distance(b, c) < 10 ? closeLimit : limit))
            corners.erase(corners.begin() + i);
        else
            ++i;
    }
}

int ucmd_insert_plate(db_part_s& plate, const std::vector<Vector_c>& corners, model::PlateKind_e kind) {
    plate.contour.clear();  // chamfers come afterwards
    ucmd_translate_part_name(plate);
    const int id = corners.size() < 3 ? 0 : models().CreatePlate(plate, corners, kind);
    return id ? id : ucmdRefusePart(plate);
}

// The plate may have turned its corners round or dropped some: they are found by their places. From 1.
int findCorner(int id, int number, std::span<const Vector_c> points) {
    if (models().GetPartCode(id) % 10 == 4 || number > std::ssize(points)) return number;
    const Vector_c global = geometry::ToGlobal(points[number - 1]);
    const geometry::SystemScope own(geometry::Current());
    models().MakeCurrent(id);
    const Vector_c point = geometry::ToLocal(global);
    const std::vector<db_corner_s> contour = models().GetContour(id, false);
    for (int i = int(contour.size()); i > 0; --i)
        if (std::abs(contour[i - 1].p.x - point.x) < 0.01 && std::abs(contour[i - 1].p.y - point.y) < 0.01) return i;
    return number;
}

}  // namespace

int ucmd_create_contour_plate(const ucmd_part_record_t& record, int count, std::span<Vector_c> points) {
    std::optional<db_part_s> plate = ucmd_part_record_to_db(record);
    if (!plate || count < 3 || !ucmdHolds(points, count) || !ucmdAreValid(points.first(count))) return 0;
    geo_polygon_make_counter_clockwise(count, points.data());
    std::vector<Vector_c> corners = withoutDuplicates(points.first(count));
    for (Vector_c& corner : corners)
        if (std::abs(corner.z) > mostHeight) {
            msgShowNumbered(msgPointMovedIntoPlane, msgPrompt);
            corner.z = 0;
        }
    dropStraightCorners(corners);
    return ucmd_insert_plate(*plate, corners, model::PLATE_CONTOUR);
}

int ucmd_create_folded_plate(const ucmd_part_record_t& record, int count, std::span<Vector_c> points) {
    std::optional<db_part_s> plate = ucmd_part_record_to_db(record);
    if (!plate || !ucmdHolds(points, count) || !ucmdAreValid(points.first(count))) return 0;
    const std::vector<Vector_c> corners = withoutDuplicates(points.first(count));
    if (std::ranges::any_of(corners, [](const Vector_c& corner) { return std::abs(corner.z) > mostHeight; })) return 0;
    return ucmd_insert_plate(*plate, corners, model::PLATE_FOLDED);
}

int ucmdCreateSurfacing(int part, const ucmd_part_record_t& record, int count, std::span<const Vector_c> points) {
    std::optional<db_surface_s> surface = ucmdSurfaceRecordToDb(record);
    if (!surface || count < 3 || !ucmdHolds(points, count)) return 0;
    return models().CreateSurface(*surface, part, {points.begin(), points.begin() + count});
}

int ucmdChamferPolygonVertex(int id, int number, int type, double x, double y, double dz1, double dz2, int count,
                             std::span<const Vector_c> points) {
    if (type < 1 || type > 7 || count >= 100 || number < 1 || number > 100 || !ucmdIsValid({x, y, dz1}) || !ucmdIsValid(dz2)) return 0;
    const int index = findCorner(id, number, points) - 1;
    const std::vector<db_corner_s> contour = models().GetContour(id, false);
    if (index >= std::ssize(contour)) return 0;
    const auto given = [](double value, double otherwise) { return std::abs(value - UnsetDouble) < 0.001 ? otherwise : value; };
    db_corner_s corner = contour[index];
    corner.chamfer = type;
    corner.x = given(x, 0);
    corner.y = given(y, 0);
    corner.dz1 = given(dz1, corner.dz1);
    corner.dz2 = given(dz2, corner.dz2);
    return models().SetCornerChamfer(id, index, corner);
}

int ucmd_chamfer_polygon_vertex(int id, int number, int type, double x, double y, int count, std::span<const Vector_c> points) {
    return ucmdChamferPolygonVertex(id, number, type, x, y, UnsetDouble, UnsetDouble, count, points);
}

int ucmdGetPolygonPlateCornerChamferData(int id, int index, int& type, double& x, double& y) {
    type = 0;
    x = y = 0;
    const std::vector<db_corner_s> contour = models().GetContour(id, false);
    if (index < 0 || index >= 100 || index >= std::ssize(contour)) return 0;
    type = contour[index].chamfer;
    x = contour[index].x;
    y = contour[index].y;
    return 1;
}

int ucmdEnablePolygonOrientation() {
    isOrientationEnabled = true;
    return 1;
}

int ucmdDisablePolygonOrientation() {
    isOrientationEnabled = false;
    return 1;
}

int ucmdIsPolygonOrientationEnabled() { return isOrientationEnabled; }

RPC_COMMAND(ucmd_create_contour_plate);
RPC_COMMAND(ucmd_create_folded_plate);
RPC_COMMAND(ucmdCreateSurfacing);
RPC_COMMAND(ucmdChamferPolygonVertex);
RPC_COMMAND(ucmd_chamfer_polygon_vertex);
RPC_COMMAND(ucmdGetPolygonPlateCornerChamferData);
RPC_COMMAND(ucmdEnablePolygonOrientation);
RPC_COMMAND(ucmdDisablePolygonOrientation);
RPC_COMMAND(ucmdIsPolygonOrientationEnabled);

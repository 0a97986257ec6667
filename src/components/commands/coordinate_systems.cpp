#include "components/commands/coordinate_systems.h"
#include "components/commands/call_trace.h"

#include <cstdio>

#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "geometry/geo_plain_points.h"
#include "geometry/geo_transformation.h"

using namespace component;

namespace {

bool isUpdateNotified = true;

bool isSystem(const geoTransformation_t& system) {  // each direction undoes the other; so it does not where a number is missing
    if (!ucmdIsValid(system.toGlobal.t)) return false;
    for (const Vector_c& p : {Vector_c{}, {1000, 0, 0}, {0, 1000, 0}, {0, 0, 1000}}) {
        const Vector_c global = geometry::TransformPoint(system.toGlobal, p);
        if (!ucmdIsValid(global) || !(geometry::Distance(geometry::TransformPoint(system.toLocal, global), p) < 0.01)) return false;
    }
    return true;
}

bool setPlane(const Vector_c& origin, const Vector_c& x, const Vector_c& y, std::span<Vector_c> points) {
    return ucmdAreValid(std::array{origin, x, y}) &&
           geo_set_transformation_by_three_points(origin, x, y, int(points.size()), points.data());
}

qz_coordsys_t unitSystem(std::span<const Vector_c, 3> p) {
    const Vector_c x = geometry::Normalised(p[1] - p[0]), z = geometry::Normalised(geometry::Cross(x, p[2] - p[0]));
    qz_coordsys_t system;
    size_t i = 0;
    for (const Vector_c& axis : {Vector_c(), x, geometry::Cross(z, x), z}) system.Set(system.points[i++], p[0] + axis);
    return system;
}

int putSystems(db_component_fields_s& component, std::span<qz_coordsys_t> out) {  // how many
    std::vector<qz_coordsys_t> systems(1);
    Ids_t parts = component.secondaries;
    parts.insert(parts.begin(), component.main);
    for (const int id : parts) {
        Vector_c p[3];
        if (models().dbGetObjectType(id) != DB_PART || !models().GetCoordinateSystem(id, p)) return 0;
        systems.push_back(unitSystem(p));
    }
    model::objects::PlaceComponent(component);
    geo_transform_points_to_local(3, component.frame.data());
    systems[0] = unitSystem(component.frame);
    return ucmdCopyOut(systems, out);
}

}  // namespace

int ucmd_xc_current_plane(geoTransformation_t& out) {
    return ucmdTraced(
        "xc_current_plane", [] {},
        [&] {
            geo_get_current_transformation(out);
            return 1;
        });
}

int ucmd_xc_goto_plane(const geoTransformation_t& system) {
    if (!isSystem(system)) return 0;
    geo_change_transformation(system);
    return 1;
}

int ucmd_change_to_plane(const geoTransformation_t& system, qz_points_t& points) {
    if (!isSystem(system)) return 0;
    geo_change_transformation(system, int(points.Items().size()), points.items.data());
    return 1;
}

int ucmd_xc_set_plane_d(const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    const auto print = [&] {
        ucmdPrintPoint("p1: ", origin);
        ucmdPrintPoint("p2: ", x);
        ucmdPrintPoint("p3: ", y);
    };
    return ucmdTraced("xc_set_plane_d", print, [&] { return setPlane(origin, x, y, {}); });
}

int ucmd_xc_change_plane(const Vector_c& origin, const Vector_c& x, const Vector_c& y, qz_points_t& points) {
    return setPlane(origin, x, y, points.Items());
}

int ucmd_ebene(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int& failed) { return failed = !setPlane(origin, x, y, {}); }

void ucmd_set_plane_to_global() { geo_reset_transformation_to_global(); }

int ucmd_transform_points_to_global(qz_points_t& points) {
    geo_transform_points_to_global(int(points.Items().size()), points.items.data());
    return 1;
}

int ucmd_transform_points_to_local(qz_points_t& points) {
    geo_transform_points_to_local(int(points.Items().size()), points.items.data());
    return 1;
}

int ucmd_line_plane_intersect(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& p, const Vector_c& q,
                              const Vector_c& r) {
    Vector_c point;
    double along = 0;
    if (!ucmdAreValid(std::array{a, b, p, q, r}) || !geo_line_plane_intersection(point, a, b, p, q, r, along)) return 0;
    out = point;
    return 1;
}

int ucmd_set_search_tree_transformation(std::span<const double> rows) {
    std::array<double, 12> columns;
    if (rows.size() != columns.size() || !std::ranges::all_of(rows, [](double value) { return ucmdIsValid(value); })) return 0;
    for (size_t i = 0; i < columns.size(); ++i) columns[i] = rows[i % 3 * 4 + i / 3];
    return srch_set_search_tree_transformation(columns);
}

int ucmd_coordsys(int id, double& x0, double& y0, double& z0, double& x1, double& y1, double& z1, double& x2, double& y2, double& z2) {
    Vector_c p[3];
    if (!models().GetCoordinateSystem(id, p)) return 0;
    x0 = p[0].x;
    y0 = p[0].y;
    z0 = p[0].z;
    x1 = p[1].x;
    y1 = p[1].y;
    z1 = p[1].z;
    x2 = p[2].x;
    y2 = p[2].y;
    z2 = p[2].z;
    return 1;
}

int ucmd_get_joint_coord_system(int main, int secondary, int, Vector_c, Vector_c, const qz_coordsys_t&, std::span<qz_coordsys_t> systems,
                                int& count) {
    db_component_fields_s connection;
    connection.main = main;
    connection.secondaries = {secondary};
    return (count = putSystems(connection, systems)) > 0;
}

int ucmd_get_detail_coord_system(int main, Vector_c at, int, Vector_c, Vector_c, const qz_coordsys_t&, std::span<qz_coordsys_t> systems,
                                 int& done) {
    db_component_fields_s detail;
    detail.main = main;
    detail.points = {geometry::ToGlobal(at)};
    return done = ucmdIsValid(at) && putSystems(detail, systems) > 0;
}

int ucmd_get_current_system() { return models().GetCurrentPhase(); }
int ucmd_set_current_system(int phase) {
    if (!(phase >= 0)) return 0;
    models().SetCurrentPhase(phase);
    return 1;
}
int ucmd_get_solid_type(int& type) { return type = int(models().GetSolidMode()); }

int ucmd_set_solid_type(int type) {
    models().SetSolidMode(unsigned(type));
    return 1;
}

int ucmdGetInnerContoursExcluded(int& on) {
    on = models().AreInnerContoursExcluded();
    return 1;
}

int ucmdSetInnerContoursExcluded(int on) { return models().SetInnerContoursExcluded(on != 0); }
int ucmd_get_imaginary_switch() { return models().GetImaginarySwitch(); }
int ucmd_set_imaginary_switch(int on) { return models().SetImaginarySwitch(on); }

int ucmd_set_current_temporary_keeped_object_status(int status) {
    models().SetKeepStatus(status);
    return 1;
}

int ucmd_switch_database(int number) {
    if (number == 1 || number == 3) return models().SetCurrentDatabase(number);
    std::printf("\aucmd_switch_database: Error: Illegal database number %d\n", number);
    return 0;
}

int ucmd_send_message_part_modified(int part, int value) { return isUpdateNotified && models().db_touch_object_Interface(part, value); }
int ucmd_get_update_part_callback_status() { return isUpdateNotified; }
int ucmd_set_update_part_callback_status(int on) { return std::exchange(isUpdateNotified, on != 0); }

RPC_COMMAND(ucmd_xc_current_plane);
RPC_COMMAND(ucmd_xc_goto_plane);
RPC_COMMAND(ucmd_change_to_plane);
RPC_COMMAND(ucmd_xc_set_plane_d);
RPC_COMMAND(ucmd_xc_change_plane);
RPC_COMMAND(ucmd_ebene);
RPC_COMMAND(ucmd_set_plane_to_global);
RPC_COMMAND(ucmd_transform_points_to_global);
RPC_COMMAND(ucmd_transform_points_to_local);
RPC_COMMAND(ucmd_line_plane_intersect);
RPC_COMMAND(ucmd_set_search_tree_transformation);
RPC_COMMAND(ucmd_coordsys);
RPC_COMMAND(ucmd_get_joint_coord_system);
RPC_COMMAND(ucmd_get_detail_coord_system);
RPC_COMMAND(ucmd_get_current_system);
RPC_COMMAND(ucmd_set_current_system);
RPC_COMMAND(ucmd_get_solid_type);
RPC_COMMAND(ucmd_set_solid_type);
RPC_COMMAND(ucmdGetInnerContoursExcluded);
RPC_COMMAND(ucmdSetInnerContoursExcluded);
RPC_COMMAND(ucmd_get_imaginary_switch);
RPC_COMMAND(ucmd_set_imaginary_switch);
RPC_COMMAND(ucmd_set_current_temporary_keeped_object_status);
RPC_COMMAND(ucmd_switch_database);
RPC_COMMAND(ucmd_send_message_part_modified);
RPC_COMMAND(ucmd_get_update_part_callback_status);
RPC_COMMAND(ucmd_set_update_part_callback_status);

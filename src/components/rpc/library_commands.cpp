// The commands that the model library answers as they come, and those that old applications still send but that mean nothing any more.

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/rpc/command.h"

namespace {

int partPlaneIntersect(std::span<Vector_c> outline, int& count, int part, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    return models().i3d_part_plane_intersect(outline.data(), count, part, a, b, c);
}

int checkEdgeDistances(int bolt, double minimum, double& edge, double& end, int& part) {
    return models().mnc_check_screw_edge_distances(bolt, minimum, edge, end, part);
}

int doNothing() { return 0; }

}  // namespace

RPC_COMMAND_AS(db_last_object_id, [](int type) { return models().db_last_object_id(type); });
RPC_COMMAND_AS(db_previous_object_id, [](int type, int id) { return models().db_previous_object_id(type, id); });
RPC_COMMAND_AS(db_last_joint_object_id, [](int joint, int type) { return models().db_last_joint_object_id(joint, type); });
RPC_COMMAND_AS(db_previous_joint_object_id,
               [](int joint, int type, int id) { return models().db_previous_joint_object_id(joint, type, id); });
RPC_COMMAND_AS(i3d_part_plane_intersect, partPlaneIntersect);
RPC_COMMAND_AS(jts_find_diagon, [](int& a, int& b, int& c) { return models().jts_find_diagon(a, b, c); });
RPC_COMMAND_AS(mnc_check_screw_edge_distances, checkEdgeDistances);
RPC_COMMAND_AS(mnc_bell, msgBell);

RPC_COMMAND_AS(ucmd_message, doNothing);
RPC_COMMAND_AS(ucmd_xc_create_bar, doNothing);
RPC_COMMAND_AS(ucmd_xc_get_active_reinf, doNothing);
RPC_COMMAND_AS(ucmd_xc_modify_bar, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_bar, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_bar_corner_polygon, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_bar_polygon, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_part_reinfs, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_project, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_reinf, doNothing);
RPC_COMMAND_AS(ucmd_xc_select_reinf_bars, doNothing);
RPC_COMMAND_AS(ucmd_xc_set_active_reinf, doNothing);
RPC_COMMAND_AS(ucmd_xc_set_bar_color, doNothing);
RPC_COMMAND_AS(ucmd_xc_set_bar_settings, doNothing);
RPC_COMMAND_AS(ucmd_xc_start_new_reinf, doNothing);
RPC_COMMAND_AS(ucmd_xc_update_net_id, doNothing);

#pragma once

// Commands that ask for the shape of a part. An answer of -1: there is more than the array holds.

#include <span>

#include "component_client/command_records.h"

// Lines. cuts: only as far as fittings and cuts leave material.
int ucmdGetPartCenterLine(int id, int cuts, int& count, std::span<Vector_c> points);
int ucmdGetPartReferenceLine(int id, int cuts, int& count, std::span<Vector_c> points);
int ucmd_polybeam_coord_system(int id, int leg, int option, std::span<Vector_c> system);  // three points; legs from 0
int ucmd_get_curved_beam_values(int id, double& radius, int& plane, int& segments);       // 0: straight
int ucmd_beam_radius_to_current_plane(int id, double& radius, int& plane);

// Where the endless line through a and b enters and leaves the part, in its direction; `inside`: its length in the material.
void ucmd_durchstosz(int id, const Vector_c& a, const Vector_c& b, int& count, double& inside, std::span<Vector_c> points);
// One loop of the section in the upright plane through p and q, or in the current plane when they are one point; its number of points.
// The loops of all faces of the section are counted through, from 0. Face UnsetInteger: any.
int ucmd_get_face_edge_points(int id, const Vector_c& p, const Vector_c& q, int face, int loop, component::qz_points_t& out);

int ucmdGetSolidEdges(int id, int accuracy, std::span<component::qz_solid_edge_t> out, int& count, int skip);   // in global coordinates
int ucmdGetSolidLoopPointsWithAccuracy(int id, int accuracy, int face, int loop, component::qz_points_t& out);  // both from 0
int ucmdGetSolidLoopPoints(int id, int face, int loop, component::qz_points_t& out);
int ucmd_exp_cut_faces(int id, int kind);

// The corners of one end or face, then those of the opposite one; from corner `first` on.
int ucmdGetPartPolygon(int id, int option1, int option2, int option3, int option4, std::span<Vector_c> points, int& count, int first);
int ucmd_get_part_polygon_points(int id, int chamfered, int& count, std::span<Vector_c> points);  // the contour of a plate or a polybeam
// The ends of the lines in the text DXF file that the object's attribute "filename" names; their number.
int ucmd_get_dwg_polygon_points(int id, component::qz_points_t& out);
// Type 0 the middle between the two polygons of ucmdGetPartPolygon, 2 the second, others the first; their number. The x of two more
// points tells the least and the greatest x. Of a bolt group its positions, and 0. Type 9999: ucmd_get_dwg_polygon_points.
int ucmd_xc_select_part_polygon(int id, int type, component::qz_points_t& out);

// Boxes. The approximate one takes no notice of cuts.
int ucmd_extrema(int id, double& minX, double& maxX, double& minY, double& maxY, double& minZ, double& maxZ,
                 int& failed);  // answers `failed`
int ucmd_approx_extrema(int id, double& minX, double& maxX, double& minY, double& maxY, double& minZ, double& maxZ, int& zero);
int ucmd_xc_get_part_extrema(int id, Vector_c& min, Vector_c& max);

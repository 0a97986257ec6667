#pragma once

// Commands that make plates and surface treatments from up to 100 corners, and chamfer these. The corners of plates lie in the current
// plane; their array comes back turned counter-clockwise and without repetitions.

#include <span>

#include "component_client/records.h"

// The new object. A contour plate loses corners that lie on a line, and takes those that are off the plane into it.
int ucmd_create_contour_plate(const component::ucmd_part_record_t& record, int count, std::span<Vector_c> points);
int ucmd_create_folded_plate(const component::ucmd_part_record_t& record, int count, std::span<Vector_c> points);
int ucmdCreateSurfacing(int part, const component::ucmd_part_record_t& record, int count, std::span<const Vector_c> points);

// The corner that lies at point `number` (from 1) of the array. Types as in db_corner_s; an unset dz stays as it is.
int ucmdChamferPolygonVertex(int id, int number, int type, double x, double y, double dz1, double dz2, int count,
                             std::span<const Vector_c> points);
int ucmd_chamfer_polygon_vertex(int id, int number, int type, double x, double y, int count, std::span<const Vector_c> points);
int ucmdGetPolygonPlateCornerChamferData(int id, int index, int& type, double& x, double& y);  // index from 0; zeros when refused

// A switch that applications keep here. The model takes contours that turn either way.
int ucmdEnablePolygonOrientation();
int ucmdDisablePolygonOrientation();
int ucmdIsPolygonOrientationEnabled();

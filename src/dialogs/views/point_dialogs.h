#pragma once

// What construction points, lines and circles need besides the picks: distances, angles, a number.

#include <array>

#include "geometry/plain.h"

struct dia_point_input_dialog_t {  // bound to the fields of three dialogs
    char dia_pi_distances[84];
    int dia_pi_npoints;  // in the dialog of angles "angle_radio": 1 they are angles, 0 lengths along the arc
    char dia_pi_angles[84];
};
enum diaPointInput_e { diaPointDistances = 1, diaPointAngles = 2, diaPointNumber = 3 };
bool dia_get_point_input_values(int input, dia_point_input_dialog_t& values);

// 1
int diaShowPointDistDialog();
int diaShowPointAngleDialog();
int diaShowPointNumberDialog();

int diaShowPointRasterDialog();
bool dia_set_point_origin_from_point(const Vector_c& point, const char* dialog);          // "POINT_RASTER" or "GRID"; false for others
void diaSetPointFields(const std::array<const char*, 3>& fields, const Vector_c& point);  // of the current dialog

bool dia_display_point_information(int point);  // false: there is no such point

#pragma once

// The dialog of chamfers along the edges of parts. Those of corners: corner_chamfer.h.

#include "base/attributes/attribute_resources.h"

struct dia_chamfer_t {
    char aInFile[81] = "standard", aOutFile[81] = "standard";
    int chamfer_type_enable = 1, chamfer_type = 1;  // 1 line, 2 rounding
    int chamfer_name_enable = 1;
    char chamfer_name[81] = "";
    int x_enable = 1, y_enable = 1;
    double x = 30, y = 30;
    int end_one_type_enable = 1, end_one_type = 1, end_two_type_enable = 1, end_two_type = 1;  // 0 full, 1 straight, 2 bevelled
    int end_one_distance_enable = 1, end_two_distance_enable = 1;
    double end_one_distance = 0, end_two_distance = 0;  // of a bevelled end
};
dia_chamfer_t& dia_chamfer_get_standard_attr();  // as applied, for new chamfers
dia_chamfer_t& dia_chamfer_get_dialog_attr();
gr_resource_t diaEdgeChamferLayout();

int dia_chamfer_open_and_get();      // with the values of the first selected chamfer, if there is one. 1 shown
void diaRefreshChamferEndEnables();  // only bevelled ends have a distance

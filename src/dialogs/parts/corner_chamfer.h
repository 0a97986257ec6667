#pragma once

// The chamfer for corners of plates, polybeams and surface treatments, and its dialog. Corners count from 1.

struct dia_chamfer_attr_t {  // bound to the fields of "dia_chamfer_dialog". Each size is typed as a number or a formula
    int chamfer_type;        // as db_corner_s::chamfer
    double x, y;
    char proCHAMFER_X[256], proCHAMFER_Y[256];
    double dz1, dz2;
    char proCHAMFER_DZ1[256], proCHAMFER_DZ2[256];
};
dia_chamfer_attr_t& dia_chamfer_get_attr();  // as it was applied, or taken from a corner

int dia_open_chamfer_dialog_for_command();
bool dia_show_chamfer_dialog(const dia_chamfer_attr_t&);
bool dia_set_chamfer_dialog_from_corner(int object, int corner);

bool dia_chamfer_corner(int object, int corner);

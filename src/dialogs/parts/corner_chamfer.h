#pragma once

// The chamfer that the user has set for corners of plates and polybeams.

struct dia_chamfer_attr_t {  // bound to the fields of "dia_chamfer_dialog"
    int chamfer_type;        // as db_corner_s::chamfer
    double x, y, dz1, dz2;
};
dia_chamfer_attr_t& dia_chamfer_get_attr();

bool dia_chamfer_corner(int object, int corner);  // corners count from 1

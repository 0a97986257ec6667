#pragma once

// Coordinates, distances and angles that the user types and locks while a command picks points.

#include <cstdint>

#include "geometry/plain.h"

struct dia_snap_numeric_values_t {  // bound to the fields of numeric_snap_dialog
    int32_t lock_autosnap = 0, lock_ortho = 0, lock_semi_ortho = 0, lock_relative = 0;
    int32_t lock_x = 0, lock_y = 0, lock_z = 0, lock_r = 0, lock_xy_angle = 0, lock_xz_angle = 0;
    double x = 0, y = 0, z = 0, r = 0, xy_angle = 0, xz_angle = 0;
    Vector_c origin{};  // from which x, y and z are measured while lock_relative is on
};

enum diaNumericSnap_e {  // parts of the record
    diaSnapX = 0x1,
    diaSnapY = 0x2,
    diaSnapZ = 0x4,
    diaSnapXyAngle = 0x8,
    diaSnapXzAngle = 0x10,
    diaSnapLength = 0x20,
    diaSnapLocks = 0xfc0,
    diaSnapOrtho = 0x1000,
    diaSnapRelative = 0x2000,
    diaSnapAutomatic = 0x4000,
    diaSnapAll = 0x7fff
};

// mode: 1 modelling, 2 drawing.
int diaNumericSnapGetValues(dia_snap_numeric_values_t* values);
int diaNumericSnapSetValues(int parts, const dia_snap_numeric_values_t* values);
int diaNumericSnapResetValues(int parts, int mode);                              // to the defaults of the mode
int diaNumericSnapRefresh(int parts);                                            // of what shows them. 1
int dia_ortho_snap_cb();                                                         // right angles as the menu is ticked
bool diaNumericSnapPointDetermined(const dia_snap_numeric_values_t&, int mode);  // the locks leave one point only

// The dialog. The first two begin with the defaults of the mode.
int diaNumericSnapSetMode(int mode);  // shown or hidden as the user left it. 0
int diaNumericSnapShow(int mode);
int diaNumericSnapHide();
int diaNumericSnapDialogClosed();
int diaNumericSnapSetFieldStates(int enable, int mode);                           // -1: the other way round. 0: it isn't displayed
const char* diaNumericSnapNextField(const char* field, int direction, int mode);  // where Tab leads; null for other fields
int diaNumericSnapCommand(const char* command);                                   // from the keyboard; 0: none of them

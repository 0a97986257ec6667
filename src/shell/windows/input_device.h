#pragma once

// A 3-D mouse or game controller moves the active view. DirectInput.cfg, below the user's settings, says which axis and button does what:
//
//     AXIS_ROTATE_Z 0 1.0 1.0          an axis (0 Rz, 1 Rx, 2 X, 3 Y, 4 Z, 5 Ry), its scale and the factor of its dead zone
//     BUTTON_ZOOM_IN 3                 a button, 0 to 127
//     ACTION "SaveModel" 4             an action of the menus
//     MACRO "columns.cs" 5             a macro of the modelling macros, or a path
//
// Without a device or without that file nothing happens.

bool applDirectInputInit();  // true: applDirectInputPoll has to run from the idle table
void applDirectInputPoll();
void applDirectInputRelease();
bool applDirectInputReadConfig();  // again, after the file was edited; false without a file

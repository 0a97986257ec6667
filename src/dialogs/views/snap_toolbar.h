#pragma once

bool diaClearSnapOverride();              // the buttons that restrict the next pick to one kind of point
int diaSetCommandSnapOverride(int mask);  // the same by a command, as bits of HitType_e; answers what was set before
bool IsSnapSymbolDisplayOn();             // the place where a pick would snap is marked
int diaGetSnapSettingsBits();             // all its switches, packed
int diaSetSnapSettingsBits(int packed);   // 1
int diaShowPickTypesDialog();             // 0
int diaGetSnapPlane();                    // where picks in space lie; 1: in the view's plane, 4: in the work plane

struct diaSnapSettings_t {  // the buttons and choices of the toolbar
    int reference_tb = 1, geometry_tb = 1, end_tb = 1, center_tb = 1, mid_tb = 1, intersection_tb = 1, perpendicular_tb = 1, near_tb = 0;
    int extension_tb = 0, line_tb = 0, free_tb = 1, points_tb = 1;
    int depth_position_om = 0, type_plane = 1;
    unsigned override = 0, commandOverride = 0;  // bits of HitType_e: for the next pick by the user, and by a command
};
diaSnapSettings_t diaGetSnapSettings();

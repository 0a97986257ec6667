#pragma once

// The switches that say to which points a pick may snap, and how it is placed in depth. Both editors share them.

enum diaSnapDepth_e { diaSnapOnPlane = 1, diaSnapAutoDepth = 2, diaSnapInSpace = 3, diaSnapViewDepth = 5 };
enum diaSnapPlane_e { diaSnapViewPlane = 1, diaSnapWorkPlane = 4 };

struct diaSnapSettings_t {  // the buttons and choices of the toolbar
    int reference_tb = 1, geometry_tb = 0, end_tb = 1, center_tb = 1, mid_tb = 0, intersection_tb = 1, perpendicular_tb = 1, near_tb = 0;
    int extension_tb = 0, line_tb = 0, free_tb = 0, points_tb = 1;
    int depth_position_om = diaSnapAutoDepth, type_plane = diaSnapViewPlane;
    unsigned override = 0, commandOverride = 0;  // bits of HitType_e: for the next pick by the user, and by a command
};
diaSnapSettings_t diaGetSnapSettings();
int diaSetSnapSettings(const diaSnapSettings_t&, bool isShown);  // shown: also in the toolbar. 1
int diaGetSnapPlane();                                           // where picks in space lie
int diaGetSnapSettingsBits();                                    // all its switches, packed
int diaSetSnapSettingsBits(int packed);                          // 1
int diaUpdateSnapToolbar(int editor);                            // 2: that of drawings. 0

bool diaClearSnapOverride();              // the buttons that restrict the next pick to one kind of point
int diaSetCommandSnapOverride(int mask);  // the same by a command; answers what was set before
bool IsSnapSymbolDisplayOn();             // the place where a pick would snap is marked

#pragma once

// The switches that say to which points a pick may snap, and how it is placed in depth. Both editors share them.

#include "view/snapping/snap_kinds.h"

diaSnapSettings_t diaGetSnapSettings();
int diaSetSnapSettings(const diaSnapSettings_t&, bool isShown);  // shown: also in the toolbar. 1
int diaGetSnapPlane();                                           // where picks in space lie
int diaGetSnapSettingsBits();                                    // all its switches, packed
int diaSetSnapSettingsBits(int packed);                          // 1
int diaUpdateSnapToolbar(int editor);                            // 2: that of drawings. 0

bool diaClearSnapOverride();               // the buttons that restrict the next pick to one kind of point
int diaSetCommandSnapOverride(int mask);   // the same by a command; answers what was set before
void diaSetCommandSnapAddition(int mask);  // a command snaps to these, too, until it says 0
bool IsSnapSymbolDisplayOn();              // the place where a pick would snap is marked

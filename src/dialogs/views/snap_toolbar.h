#pragma once

bool diaClearSnapOverride();              // the buttons that restrict the next pick to one kind of point
int diaSetCommandSnapOverride(int mask);  // the same by a command, as bits of HitType_e; answers what was set before
bool IsSnapSymbolDisplayOn();             // the place where a pick would snap is marked
int diaGetSnapSettingsBits();             // all its switches, packed
int diaSetSnapSettingsBits(int packed);   // 1
int diaShowPickTypesDialog();             // 0
int diaGetSnapPlane();                    // where picks in space lie; 1: in the view's plane, 4: in the work plane

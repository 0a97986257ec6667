#pragma once

// For hosts without a screen: what a user does, as lines of text. Words are separated by blanks; "…" keeps them together.
//
//   run CALLBACK PARAMETER PICKS…   a named callback, with what was picked: obj#12;15  pos#0:0:0;6000:0:0  poso#…  posc#…  world#1
//   keyin TEXT                      a typed position for the waiting command, such as 6000,0
//   push DIALOG BUTTON   set DIALOG FIELD VALUE   value DIALOG FIELD   action NAME   pick WORKAREA X Y Z   answer PIECE BUTTON   …
//                                   all operations of fenestra/drive.h, by their verbs
//   pick WORKAREA X Y Z 1 KEYS      selects while no command waits; keys: 4 Shift adds, 8 Ctrl toggles
//   drag WORKAREA X1 Y1 X2 Y2       selects by a window
//   doubleclick WORKAREA X Y        opens the properties of what is there
//   objects ID…                     selects these and no others
//   plan                            opens a flat view of the work plane to pick in, and tells the name of its work area
//   show FRAME                      what a user would read there
//   model                           what the open model contains: its grids and a list of materials
//   parts                           where each part lies
//   say TEXT                        prints it
//   log on                          from now on with what the session log gets; "log off"
//   wait MILLISECONDS               for work that goes on by itself
//   exit CODE
//
// Empty lines and those that begin with '#' are passed over. "~/" at the start of a word is the home folder.
// The answer to a question stands before the line that raises it; a line whose question finds none counts as not done.

#include "base/process/vg_export.h"

VG_EXPORT int vgRunScriptLine(const char* line, void (*print)(const char* text));  // 0 when it could not be done; prints why
VG_EXPORT int vgMainLoop();  // until the program is asked to end, then closes what is open; the exit code

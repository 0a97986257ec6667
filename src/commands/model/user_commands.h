#pragma once

#include <vector>

// Commands in which plug-ins, components and macros let the user pick.

int acmd_interrupt();                           // ends everything that waits for the user
int acmd_reset_tools_after_context();           // each time a command begins
void acmd_notify_repeat_last_command();         // ends the input of a handle before a command is started again
std::vector<int> acmd_get_pick_object_types();  // that the running component or macro takes; as in io_pick_objects

// How many of the points found under the pointer the user has skipped, and where that began.
int acmd_get_snap_skip_count();
double acmd_get_snap_skip_origin_x();
double acmd_get_snap_skip_origin_y();
int acmd_reset_snap_skip_count();

// Actions that the host program does, by name: "Vorsk.Depotra.Launch". Null: it does none.
using acmdExternalAction_t = void (*)(const char* action);
void acmdRunExternalAction(const char* action);
bool acmdHasExternalActions();  // the host program has told who runs them

#pragma once

// A 3-D mouse or game controller moves the active view. Without a device or without its configuration file nothing happens.

bool applDirectInputInit();  // true: applDirectInputPoll has to run from the idle table
void applDirectInputPoll();
void applDirectInputRelease();
bool applDirectInputReadConfig();  // again, after the file was edited; false without a file

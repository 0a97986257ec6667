#pragma once

// What the running command wants of 3-D views.

#include <string>

#include "commands/acmd_event.h"

struct acmd_input_state_t;

int glSetState(const acmd_input_state_t* state);  // what the running command waits for; null: nothing any more
int glResetInteraction();                         // ends it, with the spin of the camera and what the picker shows
bool glIsStateActive();                           // a pick is waited for
bool glCursorEventsInclude54();                   // it may be an area
const std::string& glGetCursorName();
const std::string& glGetStateText();

int glSetCommandFlags(const char* command);  // how views behave while it runs
bool glShowDimensionsWhileCreating();
bool glIsCopyWithDialog();

// Kept for the picking code
int glSetInteractionSwitch(bool picksObjects);
bool glGetInteractionSwitch();
int glSetInteractionValue(int);
int glGetInteractionValue();
int glSetInteractionParameter(int);
int glGetInteractionParameter();

int glIsMouseOverGlView();  // the pointer is over a 3-D view, which draws cursors itself
bool glGridPlanesVisibleWithUserPlanes();

// The last pick in a 3-D view, as the 2-D views would report it.
int glSetPickDescription(int view, int window, int event, int points, double x1, double y1, double x2, double y2);  // the points
void glClearPickDescription();
int glGetPickDescription(acmd_event_t& event);

#pragma once

// Planes by which the objects of a sketched component are placed, for all of it or for each part.

bool edobToggleConnectionPositioningPlanes();
bool edobTogglePartPositioningPlanes();
bool edobConnectionPositionLinesShown();
bool edobPartPositionLinesShown();

#pragma once

// Lines in a sketch by which its profile is placed: their crossing lies on the axis of the part. The editor shows them on request.

bool edobToggleConnectionPositioningPlanes();  // across; both answer true
bool edobTogglePartPositioningPlanes();        // upright
bool edobConnectionPositionLinesShown();
bool edobPartPositionLinesShown();
void edobRedrawPositioningPlanes();
void edobHidePositioningPlanes();

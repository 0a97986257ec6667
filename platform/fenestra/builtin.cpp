#include "fenestra/builtin.h"

int DaInputZoomCB() { return 0; }
int DaInputCB() { return 0; }
int DaPanDrawerCB() { return 0; }
int DaMagnifierDrawerCB() { return 0; }
int DaBegPick() { return 0; }
int DaEndPick() { return 0; }
int DaSetContinuous() { return 0; }
int DaSetContinuousFlag() { return 0; }
int DaPanInit() { return 0; }
int DaZoomInit() { return 0; }
int DaCenter() { return 0; }
int DaCheckFrameType() { return 0; }
int DaHandleZoomAction() { return 0; }
int DaZoomIn() { return 0; }
int DaZoomOut() { return 0; }
int DaCreateZoom() { return 0; }
int DaMagnifierStartCB() { return 0; }
int DaMagnifierEndCB() { return 0; }
int dah_actionhelp() { return 0; }

#pragma once

#include "fenestra/workareas.h"  // daw_mdi_cascade, daw_mdi_tile

// Callbacks of the kit's own that the system's table binds, so that description files can name them. All answer 0.

int DaInputZoomCB();
int DaInputCB();
int DaPanDrawerCB();
int DaMagnifierDrawerCB();
int DaBegPick();
int DaEndPick();
int DaSetContinuous();
int DaSetContinuousFlag();
int DaPanInit();
int DaZoomInit();
int DaCenter();
int DaCheckFrameType();
int DaHandleZoomAction();
int DaZoomIn();
int DaZoomOut();
int DaCreateZoom();
int DaMagnifierStartCB();
int DaMagnifierEndCB();
int DaToolCategoryCB();
int DaToolFilterCB();
int DaToolFunctionListCB();
int DaToolFunctionActivateCB();
int DaToolAcceleratorCB();
int DaToolAddCB();
int DaToolRemoveCB();
int DaToolTreeCB();
int DaToolTreeActivateCB();
int DaToolTreeEditCB(const char* dialog, const char* tree, int row);
int DaToolAddSeparatorCB();
int DaToolUpCB();
int DaToolDownCB();
int DaToolNewCB();
int DaToolDeleteCB();
int DaToolResetCB();
int DaToolWriteCB();
int DaToolReadCB();
int DaToolVisibleCB(const char* dialog, const char* tree, int row);
int DaToolTipsCB();
int DaToolLargeIconsCB();
int DaToolCloseCB();
int dam_edittoolbars();
int dah_actionhelp();

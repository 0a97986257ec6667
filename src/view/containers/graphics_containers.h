#pragma once

// The container of a 3-D view: the box of its work area and its clip planes. Metres. Answers are 0 when done.

#include "view/kit/dzx_types.h"

int dzx_containercreate(int glWorld);  // the container; 0: none
int dzx_containerdelete(int container);
int dzx_containersetbox(int container, DxPoint_s min, DxPoint_s max);
int dzx_containerattach(int container, int scene, int sceneContext);
int dzx_containerdetach(int container, int scene, int sceneContext);

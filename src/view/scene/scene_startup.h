#pragma once

// The 3-D world with everything that is shown in it, and the rendering kit behind it. 1 when done.

int glInitializeKit();  // once for the process
bool glIsKitUp();
int glCreateWorld(int worldId);  // with the first window; it becomes the current one
void glSetCursorLineWidth(int pixels);
int glShutdownWorld();
int glShutdownView();  // with the kit, at exit

bool glUseDxRendering();
int GetPixelTolerance();  // 4 to 100

void glSetSceneLights(int glWorld, int scene, int sceneContext, float ambient);  // two from above, in place of all others

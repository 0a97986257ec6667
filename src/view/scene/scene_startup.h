#pragma once

// The 3-D world with everything that is shown in it, and the rendering kit behind it. 1 when done.

int glShutdownWorld();
int glShutdownView();  // with the kit, at exit

#pragma once

class KitDrawer_ci {  // draws what the drawing library describes into the worlds of the 2-D kit
public:
    bool RemoveViewsOfCurrentWorld();
};
KitDrawer_ci& KitDrawerInstance();

#pragma once

#include <cstdint>

#include "geometry/plain.h"

class glMouseManager_c {  // passes the mouse of 3-D views on to the programming interface
public:
    virtual ~glMouseManager_c() = default;
    virtual bool TolerateAtCursor(Vector_c& point, uint32_t& kind, bool force) = 0;  // whether a listener took the point, perhaps moved
};
glMouseManager_c* glGetMouseManager();
bool glGetToleratedMousePosition(int button, Vector_c& point);  // 0 where it went down, 1 up

#pragma once

// The wheel over a 3-D view zooms, or in perspective moves the eye towards what the pointer is on. Steps are positive forwards.

#include <array>
#include <cstdint>

struct GlWindowRow;

int glMouseWheelCB(int glWorld, int glWindow, int glView, int steps);  // called by the kit

bool glWheelMoveCamera(const GlWindowRow&, int steps);  // whether it is in perspective
bool glWheelTiltCamera(const GlWindowRow&, int steps);  // while flying

class glWheelSpeed_c {  // 0.4 to 1.5: the faster the wheel turns, the longer the steps
public:
    explicit glWheelSpeed_c(int64_t now) : times{now - 1000, now - 1000, now - 1000} {}
    double Factor(int64_t now);  // for an event at that millisecond

private:
    std::array<int64_t, 3> times;  // the last one first
};

#pragma once

// Cameras and their projections. For the kit's own sources only.

#include "lumora/windows.h"

namespace lumora {

struct Camera_s {
    DxPoint_s position{0, 0, 100}, direction{0, 0, -1}, up{0, 1, 0};
    int projection = 2;
    double fieldOfView = 60, scale = 0.01, lodScale = 1;
    int fogMode = 0;
    double fogParameter = 0, fogStart = 0, fogEnd = 1;
    DxPoint_s sphereCentre;
    double sphereRadius = 10;
    int viewport[4] = {0, 0, 0, 0};   // none: the whole view
    int scene = 0, sceneContext = 0;  // of further cameras
    IDxWindowInterfaceCamera::Callback_t* callback = nullptr;
};

class Projector_c {  // between points of the model and pixels of a rectangle
public:
    Projector_c(const Camera_s&, int left, int top, int width, int height);

    DxPoint_s ToScreen(DxPoint_s) const;  // x and y in pixels, z the depth in metres along the view direction
    void ToWorld(double x, double y, DxPoint_s* on, DxPoint_s* direction) const;
    void Step(DxPoint_s at, DxPoint_s* right, DxPoint_s* up) const;  // of one pixel, at the depth of a point
    void Matrix(DxPoint_s origin, double near, double far,
                float out[16]) const;  // from points relative to the origin to clip space, by columns

    DxPoint_s position, right, up, direction;  // unit vectors
    bool isPerspective;
    int left, top, width, height;

private:
    double pixel;  // metres of a pixel: everywhere, or in perspective at depth 1
};

}  // namespace lumora

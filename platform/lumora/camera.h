#pragma once

// Cameras and their projections. For the kit's own sources only.

#include "lumora/geometry.h"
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
    double Pixel(double depth) const { return isPerspective ? pixel * std::max(depth, 0.0) : pixel; }  // in metres
    DxPoint_s Turned(DxPoint_s v) const { return {geometry::Dot(v, right), geometry::Dot(v, up), geometry::Dot(v, direction)}; }
    Volume_s VolumeOf(const DxRectangle_s&) const;    // what is seen in it
    Volume_s Widened(Volume_s, double pixels) const;  // at every depth
    // From the camera's system to the clip space of a picture in which the rectangle lies, by columns.
    void Matrix(int pictureWidth, int pictureHeight, double near, double far, float out[16]) const;

    DxPoint_s position, right, up, direction;  // unit vectors
    bool isPerspective;
    int left, top, width, height;

private:
    DxPlane_s moved(DxPlane_s, double pixels) const;  // outwards
    double pixel;                                     // metres of a pixel: everywhere, or in perspective at depth 1
};

}  // namespace lumora

#pragma once

// What one camera sees in a rectangle of the picture. Only the objects there are looked at, and those that are too thin or too small
// to be seen are drawn as sticks or dots: the cost follows the pixels, not the model. For the kit's own sources only.

#include "lumora/canvas.h"

namespace lumora {

struct Sight_s {
    Camera_s camera;
    Projector_c projector;
    const Scene_c* scene;
    SceneContext_c* shown;
    std::pair<double, double> depths;  // near and far
};

inline constexpr int widestStroke = 6;  // pixels that a line or dot may reach beyond its object

void Paint(Canvas_c&, const Sight_s&, const DxRectangle_s&, DxColour_s ground);

}  // namespace lumora

#pragma once

// The graphics processor as the painter uses it: coloured triangles and lines in the camera's system go in, pixels come out. It keeps no
// geometry. OpenGL 3.3 on a context without a surface, so no display is needed; without a graphics card it is software.
// For the kit's own sources only.

#include <vector>

#include "lumora/kit.h"

namespace lumora {

struct Paint_s {  // a vertex: right, up and ahead of the camera
    float x, y, z;
    DxColour_s colour;
    float u = 0, v = 0;
};

struct Fog_s {
    double start = 0, end = 1, strength = 0;  // depths, and how much of the colour is seen at the end
    DxColour_s colour;
};

class Canvas_c {
public:
    static Canvas_c* Open(int width, int height, bool smooth);  // null when this machine makes no such picture

    void Limit(const DxRectangle_s&);  // nothing outside is touched from now on
    void Background(const Renderer_c::Settings_s&, const DxRectangle_s& stretchedOver);

    enum Pass_e {
        Solid,        // lines win over the faces that they lie on
        Highlighted,  // wins where depths are equal
        Transparent,  // hides nothing
        Plain,        // neither cut nor foggy
        Front,        // the same, and hidden by nothing
    };
    void Look(const Projector_c&, double near, double far, const std::vector<DxPlane_s>& clipPlanes, const Fog_s&);  // clears the depths
    void Begin(Pass_e);
    void Triangles(const std::vector<Paint_s>&, const std::vector<uint32_t>& corners, Texture_s* = nullptr);
    void Lines(const std::vector<Paint_s>&, int width);

    bool Read(const DxRectangle_s&, unsigned char* rgb);  // into the same place of a picture of the canvas's size

private:
    struct Frame_s {
        int width = 0, height = 0;
        unsigned buffer = 0, colour = 0, depth = 0;
    };
    Canvas_c();
    bool use() const;
    bool bind(Frame_s&, int samples) const;
    int uniform(const char* name) const;

    void *display = nullptr, *context = nullptr;
    unsigned program = 0, ground = 0;
    Frame_s plain, multisampled;
    int width = 0, height = 0, planeCount = 0;
    bool isSmooth = false;
    Fog_s fog;
};

}  // namespace lumora

#pragma once

// What a hit of the rendering kit stands for, and how the window shows it.

#include <optional>

#include "view/mouse3d/pick_hits.h"

struct DxHit_s;
struct GlWindowRow;

struct glSceneHit_t {
    glPickHit_t record;  // its place is still to be filled in
    bool isGridLine = false;
    bool isBar = false;
    bool isTwoSided = true;
    float faceOpacity = 1, edgeOpacity = 1;
};
std::optional<glSceneHit_t> glFindSceneObjectRow(const GlWindowRow&, const DxHit_s&);  // none: nothing that the scene tables know

int glTransparencyClass(float opacity);  // glTransparency_e

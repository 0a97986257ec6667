#pragma once

// How the handles of plug-ins are drawn: bitmaps that keep their size on the screen, at points of the model. Global millimetres.

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "geometry/plain.h"

class glHandleGraphics_c {  // the layers and textures of one group of handles; the kit's context must outlast it
public:
    explicit glHandleGraphics_c(int kit) : kit(kit) {}
    ~glHandleGraphics_c();
    glHandleGraphics_c(const glHandleGraphics_c&) = delete;
    glHandleGraphics_c& operator=(const glHandleGraphics_c&) = delete;

    const int kit;
    int resources = 0, objectLayer = 0, style = 0, symbolLayer = 0, defaultSymbol = 0;
    std::vector<int> textures;
};

std::unique_ptr<glHandleGraphics_c> glCreateHandleGraphics(int kit);  // null: the kit refuses
// Red, green, blue and alpha of each pixel, from the top row on. 0 without pixels.
int glCreateHandleSymbol(glHandleGraphics_c&, int width, int height, std::span<const unsigned char> pixels);
inline int glGetDefaultHandleSymbol(const glHandleGraphics_c& graphics) { return graphics.defaultSymbol; }  // a hollow square

bool glAttachHandleGraphics(const glHandleGraphics_c&, int scene);
bool glDetachHandleGraphics(const glHandleGraphics_c&, int scene);
bool glSetHandleGraphicsPresentation(const glHandleGraphics_c&, int scene, int sceneContext);

int glCreateHandleInstance(const glHandleGraphics_c&, const Vector_c&, int symbol);  // 0: failed
bool glDeleteHandleInstance(const glHandleGraphics_c&, int instance);
bool glMoveHandleInstance(const glHandleGraphics_c&, int instance, const Vector_c&);
std::optional<Vector_c> glGetHandleInstancePosition(const glHandleGraphics_c&, int instance);

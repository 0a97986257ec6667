/*
 * Builds and places the kit objects that draw handles: a symbol is a textured rectangle, and an
 * instance puts a symbol at a point. A group owns one resource manager, one object layer with a
 * style, one symbol layer and its textures, and they must exist before symbols can be made. The
 * layers are then attached to a scene and given their style there. The kit's calls return non-zero
 * on error, which becomes 0, false, null or an empty optional here.
 */
#include "view/mouse3d/handle_graphics.h"

#include <algorithm>
#include <cmath>

#include "view/kit/dzx_context.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/kit_calls.h"

namespace {

constexpr int defaultSize = 16;

std::vector<unsigned char> defaultBitmap() {
    constexpr unsigned char rings[][4] = {{128, 128, 128, 255}, {0, 0, 0, 255}, {128, 128, 128, 255}, {255, 255, 255, 0}};
    std::vector<unsigned char> pixels;
    for (int y = 0; y < defaultSize; ++y)
        for (int x = 0; x < defaultSize; ++x) {
            // The distance from the nearest edge picks the ring, and 3 caps it: pixel (1, 5) gives
            // 1, black; (8, 8) gives 3, transparent.
            const auto& colour = rings[std::min({x, y, defaultSize - 1 - x, defaultSize - 1 - y, 3})];
            pixels.insert(pixels.end(), std::begin(colour), std::end(colour));
        }
    return pixels;
}

}  // namespace

glHandleGraphics_c::~glHandleGraphics_c() {
    // This also runs for a group that was only half made, where numbers that are still 0 are
    // skipped. The textures go before the manager that holds them.
    for (const int layer : {objectLayer, symbolLayer})
        if (layer) dzx_deletelayer(kit, layer);
    for (const int texture : textures) dzx_resourcedelete(kit, resources, texture);
    if (resources) dzx_deleteresourcemanager(kit, resources);
}

std::unique_ptr<glHandleGraphics_c> glCreateHandleGraphics(int kit) {
    auto made = std::make_unique<glHandleGraphics_c>(kit);
    // The chain stops at the first error, and returning null destroys what was made so far.
    if (dzx_createresourcemanager(kit, 1, &made->resources) || dzx_createobjlibrarylayer(kit, &made->objectLayer) ||
        dzx_layerobjlibcreatestyle(kit, made->objectLayer, &made->style) || dzx_createsymbollibrarylayer(kit, &made->symbolLayer) ||
        dzx_symbollibrarysetscale(kit, made->symbolLayer, 0.01))
        return nullptr;
    // Comes last because it needs the resource manager and the symbol layer.
    made->defaultSymbol = glCreateHandleSymbol(*made, defaultSize, defaultSize, defaultBitmap());
    return made->defaultSymbol ? std::move(made) : nullptr;
}

int glCreateHandleSymbol(glHandleGraphics_c& graphics, int width, int height, std::span<const unsigned char> pixels) {
    constexpr int withAlpha = 3, clamped = 2;
    const int kit = graphics.kit, layer = graphics.symbolLayer;
    // Counts whole pixels of four bytes: 3 by 2 needs at least 24 bytes. More than that is
    // accepted.
    if (width < 1 || height < 1 || pixels.size() / 4 < size_t(width) * size_t(height)) return 0;
    const double x = width / 2.0, y = height / 2.0;
    // Two triangles around the origin, so the middle of the bitmap lies on the handle's point: a
    // width of 16 runs from -8 to 8. As v falls while y rises, the first row of pixels comes at
    // the top.
    const double corners[] = {-x, -y, 0, 1, x, -y, 1, 1, x, y, 1, 0, -x, -y, 0, 1, x, y, 1, 0, -x, y, 0, 0};  // x, y, u, v
    int texture = 0, material = 0, symbol = 0;
    if (dzx_resourcecreatetexture(kit, graphics.resources, withAlpha, width, height, pixels.data(), &texture)) return 0;
    // Noted before the steps that may fail, so that the destructor deletes the texture even if no
    // symbol comes of it.
    graphics.textures.push_back(texture);
    const bool hasFailed =
        dzx_resourcesetmode(kit, graphics.resources, texture, clamped) || dzx_symbollibrarycreatematerial(kit, layer, &material) ||
        dzx_symbolmaterialsetcolour(kit, layer, material, {1, 1, 1, 1}) || dzx_symbolmaterialsettexture(kit, layer, material, texture) ||
        dzx_symbollibrarycreatesymbol(kit, layer, &symbol) || dzx_symbolsetmaterial(kit, layer, symbol, material) ||
        dzx_symboladdtexturedtriangles(kit, layer, symbol, 2, corners);
    return hasFailed ? 0 : symbol;
}

bool glAttachHandleGraphics(const glHandleGraphics_c& graphics, int scene) {
    return !dzg_sceneattachlayer(graphics.kit, scene, graphics.objectLayer) &&
           !dzg_sceneattachlayer(graphics.kit, scene, graphics.symbolLayer);
}

bool glDetachHandleGraphics(const glHandleGraphics_c& graphics, int scene) {
    // Both layers are tried even when the first fails, unlike in attaching, so one error doesn't
    // leave the other layer in the scene.
    const int error = dzg_scenedetachlayer(graphics.kit, scene, graphics.objectLayer);
    return !dzg_scenedetachlayer(graphics.kit, scene, graphics.symbolLayer) && !error;
}

bool glSetHandleGraphicsPresentation(const glHandleGraphics_c& graphics, int scene, int sceneContext) {
    return !dzx_scenecontextsetlayerstyle(graphics.kit, scene, sceneContext, graphics.objectLayer, graphics.style);
}

int glCreateHandleInstance(const glHandleGraphics_c& graphics, const Vector_c& point, int symbol) {
    int instance = 0;
    if (dzx_symbollibrarycreateinstance(graphics.kit, graphics.symbolLayer, symbol, &instance)) return 0;
    if (glMoveHandleInstance(graphics, instance, point)) return instance;
    // An instance that couldn't be placed is taken away again, so a number that is returned has a
    // position.
    glDeleteHandleInstance(graphics, instance);
    return 0;
}

bool glDeleteHandleInstance(const glHandleGraphics_c& graphics, int instance) {
    return !dzx_symbollibrarydeleteinstance(graphics.kit, graphics.symbolLayer, instance);
}

bool glMoveHandleInstance(const glHandleGraphics_c& graphics, int instance, const Vector_c& point) {
    // One sum tests all three: NaN or an infinity in any coordinate makes it not finite, and
    // opposite infinities add up to NaN.
    return std::isfinite(point.x + point.y + point.z) &&
           !dzx_symbolinstancesetposition(graphics.kit, graphics.symbolLayer, instance, glToKit(point));
}

std::optional<Vector_c> glGetHandleInstancePosition(const glHandleGraphics_c& graphics, int instance) {
    Vector_c metres;
    if (dzx_symbolinstancegetposition(graphics.kit, graphics.symbolLayer, instance, &metres)) return {};
    return glFromKit(metres);
}

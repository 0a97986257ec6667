/*
 * Starts and ends the drawing kit and the current world in it, along with the axes shown in the
 * corner of the views. glCreateWorld fills a row with the ids that the kit gives out and, once the
 * axes exist, hands it to glSetCurrentWorld. glShutdownWorld uses the same ids to delete what was
 * made, with the context last. The kit's calls answer 0 for success, while the functions here that
 * start and shut down answer 1.
 */
#include "view/scene/scene_startup.h"

#include <strings.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <utility>

#include "base/kit/callback.h"
#include "base/options/opt_options.h"
#include "geometry/vector_math.h"
#include "view/drawers/put_off.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/kit/dzx_windows.h"
#include "view/mouse3d/mouse_events.h"
#include "view/scene/scene_tables.h"
#include "view/windows/view_windows.h"
#include "view/world/view_worlds.h"

namespace {

// Kept apart from the world, since the kit can be up without one.
bool isKitUp = false;

// ---- The axes in the corner of every view

constexpr dzxColour_s red{0.8f, 0, 0}, green{0, 0.8f, 0}, blue{0, 0, 0.8f}, grey{0.8f, 0.8f, 0.8f};
// The arrows are 3 long, so from this origin they reach 2 in x and y and 1.75 in z, which keeps
// the group around 0.
constexpr Vector_c axesOrigin{-1, -1, -1.25}, alongX{1, 0, 0}, alongY{0, 1, 0}, alongZ{0, 0, 1};

// Adds a closed piece of a cone around an axis. Those around x and y are cut in half by the floor.
void addCone(std::vector<float>& triangles, const Vector_c& axis, double from, double to, double fromRadius, double toRadius) {
    constexpr int steps = 16;
    const bool isUpright = axis.z > 0;
    // Around x and y, across lies in the floor and up is z, so angles from 0 to pi sweep the upper
    // half.
    const Vector_c across = isUpright ? alongX : geometry::Cross(alongZ, axis), up = geometry::Cross(axis, across);
    const auto rim = [&](int step, double at, double radius) {
        const double angle = (isUpright ? 2 : 1) * std::numbers::pi * step / steps;
        return axis * at + (across * std::cos(angle) + up * std::sin(angle)) * radius;
    };
    const auto add = [&](std::initializer_list<Vector_c> corners) {
        for (const Vector_c& p : corners) triangles.insert(triangles.end(), {float(p.x), float(p.y), float(p.z)});
    };
    // Around z, 16 steps close the circle. Around x and y a 17th leads from the last rim point
    // back to the first and makes the flat underside.
    for (int i = 0; i <= steps - isUpright; ++i) {
        const int next = (i + 1) % (steps + 1);
        const Vector_c a = rim(i, from, fromRadius), b = rim(next, from, fromRadius), c = rim(next, to, toRadius), d = rim(i, to, toRadius);
        add({a, b, c});
        // At a pointed end c and d coincide, and this triangle would have no area.
        if (toRadius > 0) add({a, c, d});
        // The base. The 17th step adds nothing to it, as its corners lie on one line. A blunt far
        // end gets no cap; that of a shaft meets the wider base of its tip.
        if (i < steps) add({axis * from, b, a});
    }
}

void createAxisArrows(GlWorldRow& world) {
    const int kit = world.GlWorld;
    dzx_createobjlibrarylayer(kit, &world.AxisArrowLayer);
    const int layer = world.AxisArrowLayer;
    dzx_layerobjlibcreatestyle(kit, layer, &world.AxisPresentation);
    // Makes one object with a material of its own and places it once. It uses the layer and style
    // created above, so they must exist first.
    const auto show = [&](const std::vector<float>& triangles, dzxColour_s colour) {
        int object = 0, material = 0, instance = 0;
        dzx_layerobjlibobjectcreate(kit, layer, &object);
        dzx_layerobjlibcreatematerial(kit, layer, &material);
        dzx_layerobjlibmaterialsetcolor(kit, layer, world.AxisPresentation, material, 0, colour);
        for (const auto setSwitch :
             {dzx_layerobjlibmaterialsetswitcha, dzx_layerobjlibmaterialsetswitchb, dzx_layerobjlibmaterialsetswitchc})
            setSwitch(kit, layer, world.AxisPresentation, material, 0, true);
        dzx_layerobjlibobjectsetmaterial(kit, layer, object, material);
        // Nine floats make a triangle: the tip around x has 17 on its sides and 16 in its base, so
        // 297 floats.
        dzx_layerobjlibobjectsettriangles(kit, layer, object, static_cast<int>(triangles.size() / 9), triangles.data());
        dzx_layerobjlibinstancecreate(kit, layer, object, &instance);
        dzx_layerobjlibinstancesetposition(kit, layer, instance, axesOrigin);
    };
    std::vector<float> shafts;
    // Each tip is an object in its axis colour, while the three shafts gather in one list for a
    // single grey object.
    for (const auto& [axis, colour] : {std::pair(alongX, red), std::pair(alongZ, blue), std::pair(alongY, green)}) {
        std::vector<float> tip;
        addCone(tip, axis, 2, 3, 0.5, 0);
        show(tip, colour);
        addCone(shafts, axis, 0, 2, 0.25, 0.25);
    }
    show(shafts, grey);
}

void createAxisLetters(GlWorldRow& world) {
    const int kit = world.GlWorld;
    dzx_createsymbollibrarylayer(kit, &world.AxisLetterLayer);
    const int layer = world.AxisLetterLayer;
    dzx_symbollibrarysetscale(kit, layer, 2);
    // Four numbers make a line, x and y of both ends, so the 8 numbers of the first letter are 2
    // strokes.
    const auto show = [&](const std::vector<double>& lines, dzxColour_s colour, const Vector_c& axis) {
        int symbol = 0, material = 0, instance = 0;
        dzx_symbollibrarycreatesymbol(kit, layer, &symbol);
        dzx_symbollibrarycreatematerial(kit, layer, &material);
        dzx_symbolmaterialsetcolour(kit, layer, material, colour);
        dzx_symbolmaterialsetswitchc(kit, layer, material, true);
        dzx_symbolmaterialsetswitchd(kit, layer, material, true);
        dzx_symbolsetmaterial(kit, layer, symbol, material);
        dzx_symboladdlines(kit, layer, symbol, static_cast<int>(lines.size() / 4), lines.data());
        dzx_symbollibrarycreateinstance(kit, layer, symbol, &instance);
        // Two along the axis is where the tip of the arrow begins, so each letter sits by its own
        // arrowhead.
        dzx_symbolinstancesetposition(kit, layer, instance, axesOrigin + axis * 2);
    };
    show({5, 5, 15, 15, 5, 15, 15, 5}, red, alongX);
    show({6, 15, 10, 11, 14, 15, 10, 11, 10, 11, 10, 5}, green, alongY);
    show({5, 15, 15, 15, 15, 15, 5, 5, 5, 5, 15, 5}, blue, alongZ);
}

void createAxes(GlWorldRow& world) {
    const int kit = world.GlWorld;
    createAxisArrows(world);
    createAxisLetters(world);
    // The context needs the id of its scene, and the lights need both, which fixes this order.
    dzx_createscene(kit, 1, &world.AxisScene);
    dzx_createscenecontext(kit, world.AxisScene, &world.AxisSceneContext);
    glSetSceneLights(kit, world.AxisScene, world.AxisSceneContext, 0.2f);
    dzg_sceneattachlayer(kit, world.AxisScene, world.AxisLetterLayer);
    dzg_sceneattachlayer(kit, world.AxisScene, world.AxisArrowLayer);
    // The arrow materials got their colours for this style, so the context has to draw the layer
    // with it.
    dzx_scenecontextsetlayerstyle(kit, world.AxisScene, world.AxisSceneContext, world.AxisArrowLayer, world.AxisPresentation);
}

int deleteAxes(const GlWorldRow& world) {  // the kit's errors, as for all that follow
    const int kit = world.GlWorld;
    // An id of 0 was not made and is skipped. An error doesn't stop the rest, and the style goes
    // before its layer and the context before its scene, because those calls name the owner as
    // well.
    int errors = 0;
    if (world.AxisPresentation) errors |= dzx_layerobjlibdeletestyle(kit, world.AxisArrowLayer, world.AxisPresentation);
    if (world.AxisArrowLayer) errors |= dzx_deletelayer(kit, world.AxisArrowLayer);
    if (world.AxisLetterLayer) errors |= dzx_deletelayer(kit, world.AxisLetterLayer);
    if (world.AxisSceneContext) errors |= dzx_deletescenecontext(kit, world.AxisScene, world.AxisSceneContext);
    if (world.AxisScene) errors |= dzx_deletescene(kit, world.AxisScene);
    return errors;
}

}  // namespace

void glSetSceneLights(int glWorld, int scene, int sceneContext, float ambient) {
    // Both directions have length 1 and a positive z but opposite signs in x and y; one light is
    // slightly redder, the other slightly bluer.
    constexpr std::pair<Vector_c, dzxColour_s> lights[] = {{{0.516644, 0.432937, 0.738677}, {0.56f, 0.497778f, 0.497778f}},
                                                           {{-0.585944, -0.32611, 0.741836}, {0.497778f, 0.497778f, 0.56f}}};
    // Clearing first lets a repeated call replace the lights instead of adding two more.
    dzx_scenecontextremovealllights(glWorld, scene, sceneContext);
    dzx_scenecontextsetambient(glWorld, scene, sceneContext, {ambient, ambient, ambient});
    for (const auto& [direction, colour] : lights) {
        int light = 0;
        dzx_scenecontextaddlight(glWorld, scene, sceneContext, &light);
        dzx_scenecontextsetlightkind(glWorld, scene, sceneContext, light, 2);
        dzx_scenecontextsetlightdirection(glWorld, scene, sceneContext, light, direction);
        dzx_scenecontextsetlightcolour(glWorld, scene, sceneContext, light, colour);
    }
}

// Once the kit is up, further calls skip dzx_init and answer 1; after a failure the next call
// tries again.
int glInitializeKit() { return isKitUp = isKitUp || dzx_init(0) == DZ_ERROR_OK; }
bool glIsKitUp() { return isKitUp; }

int glCreateWorld(int worldId) {
    // Until it is handed over below, the row belongs to this function and is freed on a failed
    // return.
    auto made = std::make_unique<GlWorldRow>();
    GlWorldRow& world = *made;
    world.WorldId = worldId;
    if (dzx_createcontext(&world.GlWorld)) return 0;
    const int kit = world.GlWorld;
    if (dzx_createdevice(kit, glUseDxRendering() ? 4 : 1, &world.GlRenderer) || dzx_createinteractor(kit, 1, &world.GlInteractor) ||
        dzx_createresourcemanager(kit, 1, &world.GlResourceManager)) {
        dzx_deletecontext(kit);
        return 0;
    }
    dzx_interactorsetcursorwidth(kit, world.GlInteractor, optOptions_c::Get().GetInt("QZ_RENDERED_CURSOR_LINE_WIDTH"));
    dzx_interactorsetresizecallback(kit, world.GlInteractor, glOnWindowResized);
    dzx_setsightlistener(kit, drDrawPutOffInSight);
    createAxes(world);
    // The move passes on the pointer and leaves the row where it is, so world still refers to the
    // same object below.
    glSetCurrentWorld(std::move(made));
    // The variable only has to exist: even an empty value leaves the callbacks out.
    if (!std::getenv("QZT_DISABLE_LUMORA_CALLBACKS")) glRegisterViewMouseCallbacks(kit, world.GlInteractor);
    glSetInteractionState(GL_STATE_IDLE);
    return 1;
}

void glSetCursorLineWidth(int pixels) {
    // Without a world nothing happens, and the width isn't kept: glCreateWorld takes its own from
    // the options.
    if (const GlWorldRow* world = glGetCurrentWorld()) dzx_interactorsetcursorwidth(world->GlWorld, world->GlInteractor, pixels);
}

int glShutdownWorld() {
    GlWorldRow* world = glGetCurrentWorld();
    // Having nothing to shut down counts as success, so a repeated call answers 1.
    if (!world) return 1;
    // Copied, because the row is given up before the context is deleted by this id.
    const int kit = world->GlWorld;
    int errors = deleteAxes(*world);
    // The remaining steps run even after an error. This function answers true for success, unlike
    // the kit, hence the negation.
    errors |= !glDeleteLayersOfWorld(0);
    for (const int view : glListWindowViewNums()) glDeleteGlWindow(view);
    glDeleteTextures();
    // Picking is dropped while the interactor, the renderer and the context still exist.
    world->Picking.reset();
    errors |= dzx_deleteinteractor(kit, world->GlInteractor);
    errors |= dzx_deleterenderingdevice(kit, world->GlRenderer);
    errors |= dzx_deleteresourcemanager(kit, world->GlResourceManager);
    glSetCurrentWorld(nullptr);
    errors |= dzx_deletecontext(kit);
    return !errors;
}

int glShutdownView() {
    const int isDone = glShutdownWorld();
    // The flag is cleared whatever dzx_exit answers, so glInitializeKit can start the kit anew. If
    // the kit was up, the result is that of dzx_exit; otherwise it is that of the world.
    return std::exchange(isKitUp, false) ? dzx_exit() == DZ_ERROR_OK : isDone;
}

static int glCloseLumoraCB() {  // its windows take their views along, as if the user had closed them
    // The views go first, while the world they belong to still exists.
    for (const int view : glListWindowViewNums()) wrld_delete_modelling_world(view);
    glShutdownView();
    return 0;
}

DA_CALLBACK(glCloseLumoraCB);

// Case doesn't matter, but the word does: TRUE switches it on, 1 or yes does not.
bool glUseDxRendering() { return strcasecmp(optOptions_c::Get().GetString("QZ_USE_DX_RENDERING").c_str(), "true") == 0; }

int GetPixelTolerance() {
    // Read at the first call and then kept, so a later change of the option has no effect. A
    // setting of 2 becomes 4, and 250 becomes 100.
    static const int tolerance = std::clamp(optOptions_c::Get().GetInt("QZ_PIXEL_TOLERANCE"), 4, 100);
    return tolerance;
}

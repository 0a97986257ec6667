/*
 * Passes the settings of a pick to a renderer's picker and camera interfaces, and keeps here,
 * outside the renderers, a list of clip planes for each registered renderer. The planes gather in
 * the cache and reach the kit when dzx_drawscenewithplanes hands them over with the scene. The
 * cache must be created before renderers are registered, since registering without one does
 * nothing, and a renderer needs its list before planes can be added or a scene drawn.
 */
#include "view/kit/dzx_picker.h"

#include <algorithm>
#include <map>
#include <optional>

#include "view/kit/dzx_access.h"

namespace {

using Camera_t = IDxRenderingInterfaceCamera;
using Planes_t = std::vector<DxPlane_s>;

// Empty until dzx_createplanecache and again after dzx_dropplanecache, which throws away the lists
// of all renderers at once.
std::optional<std::map<std::array<int, 3>, Planes_t>> cache;  // by context, device and renderer

// Null both without a cache and for a renderer that was not registered; noPlanes tells the two
// apart. The pointer goes into the map, so it holds until that renderer is unregistered or the
// cache dropped.
Planes_t* planesOf(int context, int device, int renderer) {
    if (!cache) return nullptr;
    const auto found = cache->find({context, device, renderer});
    return found == cache->end() ? nullptr : &found->second;
}

int noPlanes() { return cache ? DZ_ERROR_RENDERER : DZ_ERROR_FAILED; }

// Goes from the outside in, so that the code names the first thing that is lacking: context, then
// device, then renderer. 0 means all three are there.
int checkRenderer(int context, int device, int renderer) {
    if (!dzx_getcontext(context)) return DZ_ERROR_NO_CONTEXT;
    if (!dzx_getdevice(context, device)) return DZ_ERROR_RENDERING_DEVICE;
    return dzx_checkobject(dzx_getrenderer(context, device, renderer), DZ_ERROR_RENDERER);
}

// asked picks the interface, picker or camera, and operation must be a method of it. A renderer
// that exists without that interface ends in DZ_ERROR_RENDERER, as does one that does not exist.
template <class Asked, class Operation, class... Arguments>
int call(int context, int device, int renderer, const Asked& asked, Operation operation, Arguments... arguments) {
    if (const int missing = checkRenderer(context, device, renderer)) return missing;
    return dzx::Call(dzx::Ask(dzx_getrenderer(context, device, renderer), asked), DZ_ERROR_RENDERER, operation, arguments...);
}

}  // namespace

void dzx_dropplanecache() { cache.reset(); }

void dzx_registerplanes(int context, int device, int renderer) {
    // A second registration keeps the planes already there, so a renderer number that is used
    // again starts with an empty list only after dzx_unregisterplanes.
    if (cache) cache->try_emplace({context, device, renderer});
}

void dzx_unregisterplanes(int context, int device, int renderer) {
    if (cache) cache->erase({context, device, renderer});
}

int dzx_createplanecache() {
    // Calling it again keeps the lists; emplace on a filled cache would drop them.
    if (!cache) cache.emplace();
    return DZ_ERROR_OK;
}

int dzx_pickersetuserdata(int context, int device, int renderer, void* data) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetUserData, data);
}

// Sets the box callback, despite the name; the quad functions likewise set and get the line
// callback.
int dzx_pickersetpointcallback(int context, int device, int renderer, dzxPicker_t::Box_t* callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetBoxCallback, callback);
}

int dzx_pickersetsegmentcallback(int context, int device, int renderer, dzxPicker_t::Segment_t* callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetSegmentCallback, callback);
}

int dzx_pickergetsegmentcallback(int context, int device, int renderer, dzxPicker_t::Segment_t** callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::GetSegmentCallback, callback);
}

int dzx_pickersetquadcallback(int context, int device, int renderer, dzxPicker_t::Line_t* callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetLineCallback, callback);
}

int dzx_pickergetquadcallback(int context, int device, int renderer, dzxPicker_t::Line_t** callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::GetLineCallback, callback);
}

int dzx_pickersettrianglecallback(int context, int device, int renderer, dzxPicker_t::Triangle_t* callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetTriangleCallback, callback);
}

int dzx_pickersetobjectcallback(int context, int device, int renderer, dzxPicker_t::Object_t* callback) {
    return call(context, device, renderer, dzx::rendererPicker, &dzxPicker_t::SetObjectCallback, callback);
}

int dzx_renderersetcameraview(int context, int device, int renderer, DxPoint_s position, DxPoint_s direction, DxPoint_s up, double near,
                              double far) {
    return call(context, device, renderer, dzx::rendererCamera, &Camera_t::SetView, position, direction, up, near, far);
}

int dzx_renderersetcameraprojection(int context, int device, int renderer, int projection) {
    return call(context, device, renderer, dzx::rendererCamera, &Camera_t::SetProjection, projection);
}

int dzx_renderersetcameralodscale(int context, int device, int renderer, double scale) {
    return call(context, device, renderer, dzx::rendererCamera, &Camera_t::SetLodScale, scale);
}

int dzx_addclipplane(int context, int device, int renderer, const DxPlane_s& plane) {
    Planes_t* planes = planesOf(context, device, renderer);
    if (!planes) return noPlanes();
    // No limit here: a 33rd plane is taken, and the draw then refuses. Planes also stay after a
    // draw, so clear them before giving those of the next pick.
    planes->push_back(plane);
    return DZ_ERROR_OK;
}

int dzx_clearclipplanes(int context, int device, int renderer) {
    Planes_t* planes = planesOf(context, device, renderer);
    if (!planes) return noPlanes();
    planes->clear();
    return DZ_ERROR_OK;
}

int dzx_getclipplane(int context, int device, int renderer, int index, DxPlane_s* plane) {
    const Planes_t* planes = planesOf(context, device, renderer);
    if (!planes) return noPlanes();
    if (index < 0 || index >= int(planes->size())) return DZ_ERROR_FAILED;
    *plane = (*planes)[index];
    return DZ_ERROR_OK;
}

int dzx_countclipplanes(int context, int device, int renderer, int* count) {
    const Planes_t* planes = planesOf(context, device, renderer);
    if (!planes) return noPlanes();
    *count = int(planes->size());
    return DZ_ERROR_OK;
}

int dzx_drawscenewithplanes(int context, int device, int renderer, int scene, int sceneContext) {
    if (const int missing = checkRenderer(context, device, renderer)) return missing;
    if (!dzx_getscene(context, scene)) return DZ_ERROR_NO_SCENE;
    if (!dzx_getscenecontext(context, scene, sceneContext)) return DZ_ERROR_SCENE_CONTEXT;
    const Planes_t* planes = planesOf(context, device, renderer);
    if (!planes) return DZ_ERROR_RENDERER;
    std::array<DxPlane_s, 32> list;
    // Must come before the copy, which would run past the array: 32 planes fill it, 33 are
    // refused.
    if (planes->size() > list.size()) return DZ_ERROR_FAILED;
    // The kit is given this copy, so a callback that changes the list during the draw does not
    // move the planes under it.
    std::ranges::copy(*planes, list.begin());
    return dzx::Result(dzx_getcontext(context)->DrawScene(scene, sceneContext, device, renderer, int(planes->size()), list.data()));
}

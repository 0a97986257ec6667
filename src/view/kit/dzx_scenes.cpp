/*
 * Sets how a scene context shows its layers and lights, finds the box around what is visible of a
 * layer, and lists the layers of a scene. Most functions go through call to the presentation
 * interface of the scene context, which is asked by layer and index for style, state set and
 * visibility. The functions for a whole layer use index 0. Those for its style and state set first
 * turn away symbol layers, while those that take an index make no such check and report failures
 * as DZ_ERROR_NO_SCENE.
 */
#include "view/kit/dzx_scenes.h"

#include "geometry/vector_math.h"
#include "view/kit/dzx_access.h"

namespace {

using Presentation_t = IDxSceneInterfacePresentation;

Presentation_t* find(int context, int scene, int sceneContext) {
    return dzx::Ask(dzx_getscenecontext(context, scene, sceneContext), dzx::presentation);
}

// Without a presentation the answer is DZ_ERROR_FAILED, whichever of context, scene and scene
// context is lacking.
template <class Operation, class... Arguments>
int call(int context, int scene, int sceneContext, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, scene, sceneContext), DZ_ERROR_FAILED, operation, arguments...);
}

int orNoScene(int result) { return dzx::Result(result, DZ_ERROR_NO_SCENE); }

// Gives DZ_ERROR_OK when the layer may have a style and state set. A symbol layer is refused with
// a message and a breakpoint call, for which line is only a number to report.
int checkStyledLayer(int context, int layer, int line, const char* text = "Symbol layer doesnt have scenecontext based attributes") {
    IDxLayer* found = dzx_getlayer(context, layer);
    if (!found) return DZ_ERROR_NO_LAYER;
    if (found->Kind() != dzx::symbolLibrary.kind) return DZ_ERROR_OK;
    dx3dRuntime().printf("%s", text);
    dx3dRuntime().breakpoint("dzx_scenes", line);
    return DZ_ERROR_FAILED;
}

// With no room and a null list it only counts; the caller then brings a list of that size and asks
// again.
int getLayers(int context, int scene, int* layers, int room, int* count) {
    return dzx::Call(dzx_getcontext(context), DZ_ERROR_NO_CONTEXT, &IDxContext::GetLayers, scene, layers, room, count);
}

}  // namespace

int dzx_scenecontextaddlight(int context, int scene, int sceneContext, int* light) {
    return call(context, scene, sceneContext, &Presentation_t::AddLight, light);
}

int dzx_scenecontextremovealllights(int context, int scene, int sceneContext) {
    std::array<int, 256> lights;
    int count = 0;
    // The lights are listed before the first one goes, so removing does not disturb the walk.
    if (call(context, scene, sceneContext, &Presentation_t::GetLights, lights.data(), int(lights.size()), &count) != DZ_ERROR_OK)
        return DZ_ERROR_FAILED;
    // Bounded by the array as well, whatever count says. The result of a removal is not looked at,
    // so one that fails does not stop the rest.
    for (int i = 0; i < std::min(count, int(lights.size())); ++i)
        call(context, scene, sceneContext, &Presentation_t::RemoveLight, lights[i]);
    return DZ_ERROR_OK;
}

int dzx_scenecontextsetambient(int context, int scene, int sceneContext, dzxColour_s colour) {
    return call(context, scene, sceneContext, &Presentation_t::SetAmbient, dzx::ToOpaqueBytes(colour));
}

int dzx_scenecontextsetlightkind(int context, int scene, int sceneContext, int light, int kind) {
    return call(context, scene, sceneContext, &Presentation_t::SetLightKind, light, kind);
}

int dzx_scenecontextsetlightcolour(int context, int scene, int sceneContext, int light, dzxColour_s colour) {
    return call(context, scene, sceneContext, &Presentation_t::SetLightColour, light, dzx::ToOpaqueBytes(colour));
}

int dzx_scenecontextsetlightposition(int context, int scene, int sceneContext, int light, DxPoint_s point) {
    // The floats are a temporary that lives until this call returns; a pointer to them stored
    // beforehand would dangle. The same goes for the direction.
    return call(context, scene, sceneContext, &Presentation_t::SetLightPosition, light, dzx::ToFloats(point).data());
}

int dzx_scenecontextsetlightdirection(int context, int scene, int sceneContext, int light, DxPoint_s point) {
    return call(context, scene, sceneContext, &Presentation_t::SetLightDirection, light, dzx::ToFloats(point).data());
}

int dzx_scenecontextsetclipplanes(int context, int scene, int sceneContext, DxSpan<const DxPlane_s> planes) {
    return call(context, scene, sceneContext, &Presentation_t::SetClipPlanes, planes);
}

int dzx_scenecontextsetlayerstyle(int context, int scene, int sceneContext, int layer, int style) {
    if (const int refusal = checkStyledLayer(context, layer, 496, "Symbol layer doesn't have scene context based attributes"))
        return refusal;
    return call(context, scene, sceneContext, &Presentation_t::SetStyle, layer, 0, style);
}

int dzx_scenecontextgetlayerstyle(int context, int scene, int sceneContext, int layer, int* style) {
    *style = 0;
    if (const int refusal = checkStyledLayer(context, layer, 557)) return refusal;
    return call(context, scene, sceneContext, &Presentation_t::GetStyle, layer, 0, style);
}

int dzx_scenecontextsetlayerstateset(int context, int scene, int sceneContext, int layer, int stateSet) {
    if (const int refusal = checkStyledLayer(context, layer, 618)) return refusal;
    return call(context, scene, sceneContext, &Presentation_t::SetStateSet, layer, 0, stateSet);
}

int dzx_scenecontextgetlayerstateset(int context, int scene, int sceneContext, int layer, int* stateSet) {
    *stateSet = 0;
    if (const int refusal = checkStyledLayer(context, layer, 679)) return refusal;
    return call(context, scene, sceneContext, &Presentation_t::GetStateSet, layer, 0, stateSet);
}

int dzx_scenecontextsetlayervisibility(int context, int scene, int sceneContext, int layer, bool visible) {
    return dzx_scenecontextsetlayerindexvisibility(context, scene, sceneContext, layer, 0, visible);
}

int dzx_scenecontextsetlayerindexstyle(int context, int scene, int sceneContext, int layer, int index, int style) {
    return orNoScene(call(context, scene, sceneContext, &Presentation_t::SetStyle, layer, index, style));
}

int dzx_scenecontextgetlayerindexstyle(int context, int scene, int sceneContext, int layer, int index, int* style) {
    *style = 0;
    return orNoScene(call(context, scene, sceneContext, &Presentation_t::GetStyle, layer, index, style));
}

int dzx_scenecontextsetlayerindexstateset(int context, int scene, int sceneContext, int layer, int index, int stateSet) {
    return orNoScene(call(context, scene, sceneContext, &Presentation_t::SetStateSet, layer, index, stateSet));
}

int dzx_scenecontextgetlayerindexstateset(int context, int scene, int sceneContext, int layer, int index, int* stateSet) {
    *stateSet = 0;
    return orNoScene(call(context, scene, sceneContext, &Presentation_t::GetStateSet, layer, index, stateSet));
}

int dzx_scenecontextsetlayerindexvisibility(int context, int scene, int sceneContext, int layer, int index, bool visible) {
    return orNoScene(call(context, scene, sceneContext, &Presentation_t::SetVisibility, layer, index, visible));
}

// Joins the boxes of the layer's visible indexes. low and high are zero on failure; success needs
// at least one visible index with a box.
int dzx_scenecontextgetlayerbox(int context, int scene, int sceneContext, int layer, DxPoint_s* low, DxPoint_s* high) {
    *low = *high = {};
    Presentation_t* presentation = find(context, scene, sceneContext);
    IDxLayer* found = dzx_getlayer(context, layer);
    int count = 0;
    if (!presentation || !found || presentation->GetIndexCount(layer, &count) != 0) return DZ_ERROR_FAILED;
    geometry::Extrema_c all;
    for (int i = 0; i < count; ++i) {
        int index = 0;
        bool visible = false;
        if (presentation->GetIndex(layer, i, &index) != 0) return DZ_ERROR_FAILED;
        // An index whose visibility cannot be read counts as hidden. Hidden ones are passed over
        // before the octree is asked for, so one without an octree does not matter there.
        if (presentation->GetVisibility(layer, index, &visible) != 0 || !visible) continue;
        auto* octree = dzx::Ask(dzx_getindex(context, index), dzx::indexOctree);
        // One visible index without an octree fails the whole box, while one whose octree gives no
        // box is only left out.
        if (!octree) return DZ_ERROR_SCENE_CONTEXT;
        DxPoint_s from, to;
        if (octree->GetBox(&from, &to) != 0) continue;
        // Symbols count by their middle, so their size does not widen the box: one from 0, 0, 0 to
        // 2, 4, 6 adds only 1, 2, 3.
        if (found->Kind() == dzx::symbolLibrary.kind) from = to = (from + to) / 2;
        all.Add(from);
        all.Add(to);
    }
    if (all.IsEmpty()) return DZ_ERROR_FAILED;
    *low = all.min;
    *high = all.max;
    return DZ_ERROR_OK;
}

int dzx_scenegetlayercount(int context, int scene, int* count) {
    *count = 0;
    return getLayers(context, scene, nullptr, 0, count);
}

// i counts from 0, so 3 layers allow 0 to 2 and an empty scene allows none. layer is written only
// on success. Each call fetches the whole list again.
int dzx_scenegetlayer(int context, int scene, int i, int* layer) {
    int count = 0;
    if (const int failure = dzx_scenegetlayercount(context, scene, &count)) return failure;
    if (i < 0 || i >= count) return DZ_ERROR_FAILED;
    std::vector<int> layers(count);
    getLayers(context, scene, layers.data(), count, &count);
    *layer = layers[i];
    return DZ_ERROR_OK;
}

/*
 * Creates the layers that 3-D views draw from and ties them to windows, indexes and presentations.
 * glEnsureLayer finds or makes a layer and attaches it at once, except for the types that
 * waitsForIndex picks out; these reach a window when glCreateLayerIndex makes an index for its
 * view. After attaching, both call glApplyViewRepresentation, which chooses presentations by the
 * flags in the view's record. The kit's calls answer 0 for success, hence the negations.
 */
#include "view/windows/view_layers.h"

#include <algorithm>
#include <bit>

#include "corpa/records/types.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/materials.h"
#include "view/scene/scene_tables.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"

namespace {

// The two lists decide which half of the view's flags a type follows. A type in neither keeps the
// presentation it has.
constexpr int partTypes[] = {SEL_PART, SEL_WELD, SEL_REBAR, SEL_LOAD, SEL_PLANE, SEL_SURFACE, SEL_POUR, SEL_POUR_PART},
              componentTypes[] = {SEL_REFERENCE, SEL_PART_INSIDE, SEL_WELD_INSIDE, SEL_REBAR_INSIDE, SEL_PLANE_INSIDE, SEL_SURFACE_INSIDE};

struct Representation_s {  // the first one whose bit a view has counts
    unsigned partBit, componentBit;
    int presentation;
};
// Order matters: a view with both 0x800 and 0x1000 gets 4. The numbers are handed to
// glGetLayerPresentationByIndex, and 0 is left free for no choice.
constexpr Representation_s representations[] = {
    {0x800, 0x10000, 4}, {0x1000, 0x20000, 3}, {0x100000, 0x200000, 2}, {0x2000, 0x40000, 1}, {0x4000, 0x80000, 5}};

int presentationOf(unsigned flags, unsigned Representation_s::*bit) {
    const auto found = std::ranges::find_if(representations, [&](const Representation_s& r) { return flags & r.*bit; });
    return found == std::end(representations) ? 0 : found->presentation;
}

// For these types the style is set on the layer as a whole, not on its indexes.
bool hasOnePresentation(const GlLayerRow& layer) {
    return glIsLibraryLayerType(layer.GlLayerType) || glIsRebarLayerType(layer.GlLayerType);
}
bool waitsForIndex(const GlLayerRow& layer) { return glIsObjectLayerType(layer.GlLayerType) || layer.GlLayerType == GL_LAYER_REBARS; }

// The handles are written into the row as the steps succeed. After a failure the row may already
// own a kit layer, which the caller has to delete.
bool createKitLayer(GlLayerRow& layer) {
    const int kit = glGetCurrentGlWorld(), type = layer.GlLayerType;
    if (glIsObjectLayerType(type))
        return !dzx_createmodelobjectlayer(kit, &layer.GlLayer) && !dzx_layercreatestateset(kit, layer.GlLayer, &layer.GlStateblock);
    if (glIsRebarLayerType(type))
        return !dzx_createrebarlayer(kit, &layer.GlLayer) && !dzx_layerrebarcreatestateset(kit, layer.GlLayer, &layer.GlStateblock);
    if (glIsLibraryLayerType(type)) return !dzx_createobjlibrarylayer(kit, &layer.GlLayer);
    return !dzx_createsymbollibrarylayer(kit, &layer.GlLayer) &&
           !dzx_symbollibrarysetscale(kit, layer.GlLayer, glIsContainerLayerType(type) ? 0.04 : 0.01);
}

void showIndex(const GlWindowRow& window, const GlLayerIndexRow& index, bool isVisible) {
    dzx_scenecontextsetlayerindexvisibility(glGetCurrentGlWorld(), window.GlScene, window.GlSceneContext, index.GlLayer,
                                            index.GlLayerIndexId, isVisible);
}

}  // namespace

int glLayerTypeSlot(int type) {
    // The position of the single bit: 1 gives 0, 8 gives 3 and 512 gives 9. Anything else also
    // gives 0, so the answer alone doesn't prove the type valid.
    return type > 0 && type <= 512 && std::has_single_bit(unsigned(type)) ? std::countr_zero(unsigned(type)) : 0;
}

// Bit n of the mask asks for type 1 << n in slot n; mask 5 fills slots 0 and 2. Slots not asked
// for are left untouched, and the first failure ends the work with the earlier slots filled.
int glEnsureLayers(std::array<GlLayerRow*, 10>& layers, int view, int mask) {
    for (int slot = 0; slot < 10; ++slot)
        if (mask >> slot & 1 && !(layers[slot] = glEnsureLayer(1 << slot, view))) return 0;
    return 1;
}

GlLayerRow* glEnsureLayer(int layerType, int view) {
    if (GlLayerRow* found = glSelectLayerRow(layerType, view); found || !glGetCurrentWorld()) return found;
    GlLayerRow made;
    made.GlLayerType = layerType;
    // View 0 marks a layer that all views share; below it is attached to each window instead of to
    // one.
    made.ViewNum = glIsSharedLayerType(layerType) ? 0 : view;
    if (!createKitLayer(made) || !glCreateLayerPresentations(made)) {
        if (made.GlLayer) dzx_deletelayer(glGetCurrentGlWorld(), made.GlLayer);
        return nullptr;
    }
    GlLayerRow* layer = glInsertLayerRow(std::move(made));
    // Attaching is left to glCreateLayerIndex, which also has to settle what the other windows
    // show.
    if (waitsForIndex(*layer)) return layer;
    for (const auto& [number, window] : glGetCurrentWorld()->windows)
        if (!layer->ViewNum || number == view) {
            glAttachLayerToWindow(window, *layer);
            glApplyViewRepresentation(number);
        }
    return layer;
}

int glAttachLayerToWindow(const GlWindowRow& window, const GlLayerRow& layer) {
    const int kit = glGetCurrentGlWorld();
    // An index for this view means that an earlier call has attached the layer, so the scene isn't
    // given it twice when the view gets a second index.
    const bool isAttached = std::ranges::any_of(layer.indexes, [&](const auto& entry) { return entry.second.ViewNum == window.ViewNum; });
    if (!isAttached && dzg_sceneattachlayer(kit, window.GlScene, layer.GlLayer)) return 0;
    if (glIsRebarLayerType(layer.GlLayerType))
        dzx_scenecontextsetlayerstateset(kit, window.GlScene, window.GlSceneContext, layer.GlLayer, layer.GlStateblock);
    return !hasOnePresentation(layer) ||
           !dzx_scenecontextsetlayerstyle(kit, window.GlScene, window.GlSceneContext, layer.GlLayer, layer.GlPres[0]);
}

void glAttachExistingLayers(const GlWindowRow& window) {
    for (const GlLayerRow* layer : glListLayersOfView(window.ViewNum))
        if (!waitsForIndex(*layer)) glAttachLayerToWindow(window, *layer);
}

int glDetachLayerFromWindow(const GlWindowRow& window, const GlLayerRow& layer) {
    return !dzg_scenedetachlayer(glGetCurrentGlWorld(), window.GlScene, layer.GlLayer);
}

// The layer is attached first, as visibility and style are set for a layer within a scene. Rebar
// layers get a row with index 0 and no index in the kit.
GlLayerIndexRow* glCreateLayerIndex(GlLayerRow& layer, int view, int objectType) {
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window || !glAttachLayerToWindow(*window, layer)) return nullptr;
    const int kit = glGetCurrentGlWorld(), scene = window->GlScene, context = window->GlSceneContext;
    GlLayerIndexRow index{0, layer.GlLayer, window->GlWindow, view, objectType, layer.GlStateblock, window->GlPresentationType, {}};
    if (!glIsRebarLayerType(layer.GlLayerType)) {
        if (dzx_layercreateindex(kit, layer.GlLayer, &index.GlLayerIndexId)) return nullptr;
        for (const auto& [key, other] : layer.indexes) {  // the scenes of all of them hold the whole layer
            const GlWindowRow* otherWindow = other.ViewNum == view ? nullptr : glSelectWindowRow(other.ViewNum);
            if (otherWindow) {
                // Each side is hidden from the other: the new index in the other view's window,
                // and that view's index in this one. Without this both windows would show the
                // objects of both views.
                showIndex(*otherWindow, index, false);
                showIndex(*window, other, false);
            }
        }
        showIndex(*window, index, true);
        dzx_scenecontextsetlayerindexstyle(kit, scene, context, layer.GlLayer, index.GlLayerIndexId,
                                           glGetLayerPresentationByIndex(layer, window->GlPresentationType + 1, objectType & GL_SHADOWS));
        dzx_scenecontextsetlayerindexstateset(kit, scene, context, layer.GlLayer, index.GlLayerIndexId, layer.GlStateblock);
    }
    GlLayerIndexRow* row = glInsertLayerIndexRow(layer, index);
    // Only after the row has been inserted, because the indexes are found through the rows of the
    // layer.
    glApplyViewRepresentation(view);
    return row;
}

int glApplyViewRepresentation(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    applView_t record;
    if (!window || !applGetViewRecord(record, view)) return 0;
    const int kit = glGetCurrentGlWorld(), scene = window->GlScene, context = window->GlSceneContext;
    const int ofParts = presentationOf(record.flags_c, &Representation_s::partBit);
    const int ofComponents = presentationOf(record.flags_c, &Representation_s::componentBit);
    int errors = 0;
    for (const GlLayerRow* layer : glListLayersOfView(view)) {
        if (ofParts && hasOnePresentation(*layer))
            dzx_scenecontextsetlayerstyle(kit, scene, context, layer->GlLayer, glGetLayerPresentationByIndex(*layer, ofParts));
        for (const auto& [key, index] : layer->indexes) {
            // The shadow bit is taken off to find the type in the lists; further down the
            // difference from the full type tells that the presentation for shadows is wanted.
            const int type = index.ObjectType & ~GL_SHADOWS;
            const int presentation = std::ranges::count(partTypes, type)        ? ofParts
                                     : std::ranges::count(componentTypes, type) ? ofComponents
                                                                                : 0;
            // A shared layer also carries indexes of other views, which follow their own records.
            // Those with id 0 have nothing in the kit to style.
            if (presentation && index.ViewNum == view && index.GlLayerIndexId)
                errors |= dzx_scenecontextsetlayerindexstyle(kit, scene, context, layer->GlLayer, index.GlLayerIndexId,
                                                             glGetLayerPresentationByIndex(*layer, presentation, index.ObjectType != type));
        }
    }
    return !errors;
}

#pragma once

// Layers in the windows of 3-D views. Answers are 1 when done, 0 when not.

#include <array>

struct GlLayerRow;
struct GlLayerIndexRow;
struct GlWindowRow;

int glLayerTypeSlot(int layerType);                                    // 0 to 9
int glEnsureLayers(std::array<GlLayerRow*, 10>&, int view, int mask);  // the slots of the mask; missing layers are made
GlLayerRow* glEnsureLayer(int layerType, int view);                    // null: the kit refuses
inline GlLayerRow* glEnsureViewLibraryLayer(int view) { return glEnsureLayer(32, view); }

int glAttachLayerToWindow(const GlWindowRow&, const GlLayerRow&);
void glAttachExistingLayers(const GlWindowRow&);  // to a new window
int glDetachLayerFromWindow(const GlWindowRow&, const GlLayerRow&);
GlLayerIndexRow* glCreateLayerIndex(GlLayerRow&, int view, int objectType);  // visible in that view alone; null: it has no window

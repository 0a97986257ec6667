#pragma once

// A scene context is one presentation of a scene: its lights and clip planes, and style, state set and visibility of its layers.

#include "view/kit/dzx_types.h"

int dzx_scenecontextaddlight(int context, int scene, int sceneContext, int* light);
int dzx_scenecontextremovealllights(int context, int scene, int sceneContext);
int dzx_scenecontextsetambient(int context, int scene, int sceneContext, dzxColour_s);            // alpha does not count
int dzx_scenecontextsetlightkind(int context, int scene, int sceneContext, int light, int kind);  // 1 point light, 2 directional
int dzx_scenecontextsetlightcolour(int context, int scene, int sceneContext, int light, dzxColour_s);
int dzx_scenecontextsetlightposition(int context, int scene, int sceneContext, int light, DxPoint_s);
int dzx_scenecontextsetlightdirection(int context, int scene, int sceneContext, int light, DxPoint_s);

int dzx_scenecontextsetclipplanes(int context, int scene, int sceneContext, DxSpan<const DxPlane_s>);  // more than 6: the old ones stay

// Of a whole layer. Symbol libraries have neither styles nor state sets: asking is a reported mistake.
int dzx_scenecontextsetlayerstyle(int context, int scene, int sceneContext, int layer, int style);
int dzx_scenecontextgetlayerstyle(int context, int scene, int sceneContext, int layer, int* style);
int dzx_scenecontextsetlayerstateset(int context, int scene, int sceneContext, int layer, int stateSet);
int dzx_scenecontextgetlayerstateset(int context, int scene, int sceneContext, int layer, int* stateSet);
int dzx_scenecontextsetlayervisibility(int context, int scene, int sceneContext, int layer, bool visible);

// Of one layer index; without a value of its own it has the layer's. Every failure is DZ_ERROR_NO_SCENE.
int dzx_scenecontextsetlayerindexstyle(int context, int scene, int sceneContext, int layer, int index, int style);
int dzx_scenecontextgetlayerindexstyle(int context, int scene, int sceneContext, int layer, int index, int* style);
int dzx_scenecontextsetlayerindexstateset(int context, int scene, int sceneContext, int layer, int index, int stateSet);
int dzx_scenecontextgetlayerindexstateset(int context, int scene, int sceneContext, int layer, int index, int* stateSet);
int dzx_scenecontextsetlayerindexvisibility(int context, int scene, int sceneContext, int layer, int index, bool visible);

// Around the visible indexes of a layer; of symbols only the middle counts. 1 and zeros when nothing is visible.
int dzx_scenecontextgetlayerbox(int context, int scene, int sceneContext, int layer, DxPoint_s* low, DxPoint_s* high);

int dzx_scenegetlayercount(int context, int scene, int* count);
int dzx_scenegetlayer(int context, int scene, int i, int* layer);

#pragma once

// Layers of reinforcing bars, and what is read of layers of bolts. Styles, materials and states as for model objects, with one colour.
// DZ_ERROR_NO_LAYER for other layers.

#include "view/kit/dzx_types.h"

struct dzxBend_s {
    DxPoint_s point;
    double radius = 0;
};

// Refuses a diameter below 0.00001, and a centre line in which two points that follow each other are the same.
int dzx_layerrebarobjectcreate(int context, int layer, int barId, DxPoint_s start, DxPoint_s end, double diameter, DxSpan<const dzxBend_s>,
                               int* object);
int dzx_layerrebarobjectdelete(int context, int layer, int object);
int dzx_layerrebarobjectsetmaterial(int context, int layer, int object, int material);
int dzx_layerrebarobjectgetmaterial(int context, int layer, int object, int* material);

int dzx_layerrebarcreatestyle(int context, int layer, int* style, dzxPlace_t = dzxPlace_t::current());
int dzx_layerrebardeletestyle(int context, int layer, int style);
int dzx_layerrebarcreatestateset(int context, int layer, int* stateSet);
int dzx_layerrebarobjectsetstate(int context, int layer, int stateSet, int object, int state);
int dzx_layerrebargetobjectstate(int context, int layer, int stateSet, int object, int* state);

int dzx_layerrebarcreatematerial(int context, int layer, int* material, dzxPlace_t = dzxPlace_t::current());
int dzx_layerrebarmaterialsetcolor(int context, int layer, int style, int material, int state, dzxColour_s);
int dzx_layerrebarmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s*);

int dzx_layerboltgetobjectstate(int context, int layer, int stateSet, int object, int* state);
int dzx_layerboltobjectgetmaterial(int context, int layer, int object, int* material);
int dzx_layerboltmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s*);

/*
 * Declares the calls that build symbols, place them as instances and give them materials, all
 * within one layer. A symbol has to exist before an instance of it can be created, and a material
 * before it can be set on a symbol. Handles of symbols, instances and materials are plain ints
 * that go with their context and layer, so the compiler does not notice when two are mixed up.
 * Created handles and read values come back through pointers, while the return value is a result
 * code.
 */
#pragma once

// Symbol libraries: pictures measured in pixels (y up) at points of the model, whatever the zoom. DZ_ERROR_NO_LAYER for other layers.

#include "view/kit/dzx_types.h"

int dzx_symbollibrarysetscale(int context, int layer, double scale);

int dzx_symbollibrarycreatesymbol(int context, int layer, int* symbol);
int dzx_symbollibrarydeletesymbol(int context, int layer, int symbol);  // with its instances
int dzx_symbolsetmaterial(int context, int layer, int symbol, int material);
int dzx_symbolgetmaterial(int context, int layer, int symbol, int* material);
int dzx_symbolsetlargestpixel(int context, int layer, int symbol, double metres);  // from farther away it shrinks with the model
int dzx_symboladdtriangles(int context, int layer, int symbol, int count, const double* xy6);
int dzx_symboladdtexturedtriangles(int context, int layer, int symbol, int count, const double* xyuv12);
int dzx_symboladdlines(int context, int layer, int symbol, int count, const double* xy4);

int dzx_symbollibrarycreateinstance(int context, int layer, int symbol, int* instance);
int dzx_symbollibrarydeleteinstance(int context, int layer, int instance);
// Gives 0 when the layer is not found, as the symbol is cleared first.
int dzx_symbolinstancegetsymbol(int context, int layer, int instance, int* symbol);
int dzx_symbolinstancesetsymbol(int context, int layer, int instance, int symbol);
int dzx_symbolinstancesetposition(int context, int layer, int instance, DxPoint_s);
int dzx_symbolinstancegetposition(int context, int layer, int instance, DxPoint_s*);

// The default place is evaluated where the call is written, so a wrapper that leaves it out
// reports its own line.
int dzx_symbollibrarycreatematerial(int context, int layer, int* material, dzxPlace_t = dzxPlace_t::current());
int dzx_symbolmaterialsetcolour(int context, int layer, int material, dzxColour_s);
int dzx_symbolmaterialgetcolour(int context, int layer, int material, dzxColour_s*);
int dzx_symbolmaterialsetmode(int context, int layer, int material, int mode);  // line width 1, 2, 4 or 8; 0 is refused, others are 1
int dzx_symbolmaterialsettexture(int context, int layer, int material, int texture);
int dzx_symbolmaterialsetswitcha(int context, int layer, int material, bool on);
int dzx_symbolmaterialsetswitchb(int context, int layer, int material, bool on);
int dzx_symbolmaterialsetswitchc(int context, int layer, int material, bool on);
int dzx_symbolmaterialsetswitchd(int context, int layer, int material, bool on);

/*
 * Declares the calls that build shared geometry, place it and colour it, plus those for textures.
 * An object is made first and filled with triangles or lines, and instances then refer to it by
 * number. Colours, modes and switches are addressed by style, material and state together, so a
 * style and a material are needed before they can be set.
 */
#pragma once

// Object libraries (geometry given once and shown by many instances; DZ_ERROR_NO_LAYER for other layers), and textures.

#include "view/kit/dzx_types.h"

// The number is valid within its layer only, so keep the context and layer with it.
int dzx_layerobjlibobjectcreate(int context, int layer, int* object);
// Instance numbers that referred to the object must be forgotten along with it.
int dzx_layerobjlibobjectdelete(int context, int layer, int object);  // with its instances
int dzx_layerobjlibobjectsetmaterial(int context, int layer, int object, int material);
int dzx_layerobjlibobjectgetmaterial(int context, int layer, int object, int* material);
// These append. A count below 1 is refused.
int dzx_layerobjlibobjectsettriangles(int context, int layer, int object, int count, const float* xyz9);
int dzx_layerobjlibobjectsettexturedtriangles(int context, int layer, int object, int count, const float* xyzuv15);
int dzx_layerobjlibobjectsetlines(int context, int layer, int object, int count, const float* xyz6);

// Position, rotation and scale can be set but not read back through these calls; a caller that
// needs them later has to keep them.
int dzx_layerobjlibinstancecreate(int context, int layer, int object, int* instance);
int dzx_layerobjlibinstancedelete(int context, int layer, int instance);
int dzx_layerobjlibinstancegetobject(int context, int layer, int instance, int* object);
int dzx_layerobjlibinstancesetobject(int context, int layer, int instance, int object);
int dzx_layerobjlibinstancesetposition(int context, int layer, int instance, DxPoint_s);
int dzx_layerobjlibinstancesetrotation(int context, int layer, int instance, DxPoint_s axis, double degrees);
int dzx_layerobjlibinstancesetscale(int context, int layer, int instance, DxPoint_s factors);
// States are only read here; no call in this group makes a state set or changes a state.
int dzx_layerobjlibgetinstancestate(int context, int layer, int stateSet, int instance, int* state);

// The default argument is evaluated where the call is written, so the place is that of the caller.
// A wrapper should take and pass on a place of its own, or all styles seem to come from the
// wrapper.
int dzx_layerobjlibcreatestyle(int context, int layer, int* style, dzxPlace_t = dzxPlace_t::current());
int dzx_layerobjlibdeletestyle(int context, int layer, int style);
int dzx_layerobjlibcreatematerial(int context, int layer, int* material, dzxPlace_t = dzxPlace_t::current());
int dzx_layerobjlibmaterialsetcolor(int context, int layer, int style, int material, int state, dzxColour_s);
int dzx_layerobjlibmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s*);
int dzx_layerobjlibmaterialsetmode(int context, int layer, int style, int material, int state, int mode);  // line width 1, 2, 4 or 8
int dzx_layerobjlibmaterialsetvalue(int context, int layer, int style, int material, int state, int texture);
int dzx_layerobjlibmaterialsetswitcha(int context, int layer, int style, int material, int state, bool on);
int dzx_layerobjlibmaterialsetswitchb(int context, int layer, int style, int material, int state, bool on);
int dzx_layerobjlibmaterialsetswitchc(int context, int layer, int style, int material, int state, bool on);
int dzx_layerobjlibmaterialsetswitchd(int context, int layer, int style, int material, int state, bool on);
int dzx_layerobjlibmaterialsetswitche(int context, int layer, int style, int material, int state, bool on);

// DZ_ERROR_RESOURCE when the texture cannot be had. Formats: 1 grey, 2 RGB, 3 RGBA bytes; the first row is the top.
int dzx_resourceget(int context, int manager, const char* file, int* texture);
// The format is not the number of bytes in a pixel: 2 means three bytes and 3 means four.
int dzx_resourcecreatetexture(int context, int manager, int format, int width, int height, const void* pixels, int* texture);
int dzx_resourcedelete(int context, int manager, int texture);
int dzx_resourcesetmode(int context, int manager, int texture, int mode);  // 1 repeat, 2 clamp

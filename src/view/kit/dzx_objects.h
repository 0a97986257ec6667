#pragma once

// Layers of model objects. An object is created, given a material, filled (a mesh at once, or primitives and then compiled) and attached
// to a layer index. Its look is chosen by style, material and display state (lumora/layers.h). DZ_ERROR_NO_LAYER for other layers.

#include "lumora/layers.h"
#include "view/kit/dzx_types.h"

int dzx_layercreateindex(int context, int layer, int* index);
int dzx_layerdeleteindex(int context, int layer, int index);
int dzx_layerindexattachobject(int context, int layer, int index, int object);
int dzx_layerindexdetachobject(int context, int layer, int index, int object);

int dzx_layercreateobject(int context, int layer, int* object);
int dzx_layerdeleteobject(int context, int layer, int object);
int dzx_layerobjectsetmaterial(int context, int layer, int object, int material);
int dzx_layerobjectgetmaterial(int context, int layer, int object, int* material);

int dzx_layeraddtriangle(int context, int layer, int object, const DxPoint_s points[3], const DxPoint_s normals[3]);
// Shape a: an edge, always drawn. b: an edge drawn where its faces meet at an angle, and as outline. c: a line. Never refused.
int dzx_layeraddshapea(int context, int layer, int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1, DxPoint_s normal2);
int dzx_layeraddshapeb(int context, int layer, int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1, DxPoint_s normal2);
int dzx_layeraddshapec(int context, int layer, int object, DxPoint_s a, DxPoint_s b);
// The sticks that are drawn instead of the object where it is too thin to be seen.
int dzx_layeraddtubes(int context, int layer, int object, DxSpan<const dzxSegment_s>, double radius);
int dzx_layercompileobject(int context, int layer, int object);
int dzx_layercreatecompiledobject(int context, int layer, int object, const DxMesh_s&);
int dzx_layernameshape(int context, int layer, int object, const DxShape_s&);      // for others that look the same
int dzx_layertakeovershape(int context, int layer, int object, const DxShape_s&);  // DZ_ERROR_FAILED: nobody has it

int dzx_layercreatestyle(int context, int layer, int* style, dzxPlace_t = dzxPlace_t::current());
int dzx_layerdeletestyle(int context, int layer, int style);
int dzx_layercreatestateset(int context, int layer, int* stateSet);
int dzx_layersetobjectstate(int context, int layer, int stateSet, int object, int state);
int dzx_layergetobjectstate(int context, int layer, int stateSet, int object, int* state);

// Colour A is that of faces, B that of edges and lines. The mode is the line width 1, 2, 4 or 8; 0 is refused, others are 1.
int dzx_layercreatematerial(int context, int layer, int* material, dzxPlace_t = dzxPlace_t::current());
int dzx_layermaterialsetcoloura(int context, int layer, int style, int material, int state, dzxColour_s);
int dzx_layermaterialsetcolourb(int context, int layer, int style, int material, int state, dzxColour_s);
int dzx_layermaterialgetcoloura(int context, int layer, int style, int material, int state, dzxColour_s*);
int dzx_layermaterialgetcolourb(int context, int layer, int style, int material, int state, dzxColour_s*);
int dzx_layermaterialsetmode(int context, int layer, int style, int material, int state, int mode);
int dzx_layermaterialsetswitcha(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchb(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchc(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchd(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitche(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchf(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchg(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialsetswitchh(int context, int layer, int style, int material, int state, bool on);
int dzx_layermaterialgetflag(int context, int layer, int style, int material, int state, int* flag);  // switch H: two-sided faces

#pragma once

// A pick: give a renderer of a picking device the callbacks, the camera of the view and the planes around the pick volume, then "draw" the
// scene through it. The hits (lumora/renderers.h) come inside that call. Other renderers answer DZ_ERROR_RENDERER.

#include "lumora/renderers.h"
#include "view/kit/dzx_types.h"

using dzxPicker_t = IDxRenderingInterfacePicker;

int dzx_pickersetuserdata(int context, int device, int renderer, void* data);
int dzx_pickersetpointcallback(int context, int device, int renderer, dzxPicker_t::Box_t*);  // null: not wanted, as for the others
int dzx_pickersetsegmentcallback(int context, int device, int renderer, dzxPicker_t::Segment_t*);
int dzx_pickergetsegmentcallback(int context, int device, int renderer, dzxPicker_t::Segment_t**);
int dzx_pickersetquadcallback(int context, int device, int renderer, dzxPicker_t::Line_t*);
int dzx_pickergetquadcallback(int context, int device, int renderer, dzxPicker_t::Line_t**);
int dzx_pickersettrianglecallback(int context, int device, int renderer, dzxPicker_t::Triangle_t*);
int dzx_pickersetobjectcallback(int context, int device, int renderer, dzxPicker_t::Object_t*);

int dzx_renderersetcameraview(int context, int device, int renderer, DxPoint_s position, DxPoint_s direction, DxPoint_s up, double near,
                              double far);
int dzx_renderersetcameraprojection(int context, int device, int renderer, int projection);  // 1 perspective, 2 orthogonal
int dzx_renderersetcameralodscale(int context, int device, int renderer, double scale);

// The inside of a plane is where a x + b y + c z + d >= 0.
int dzx_addclipplane(int context, int device, int renderer, const DxPlane_s&);
int dzx_clearclipplanes(int context, int device, int renderer);
int dzx_getclipplane(int context, int device, int renderer, int index, DxPlane_s*);
int dzx_countclipplanes(int context, int device, int renderer, int* count);

int dzx_drawscenewithplanes(int context, int device, int renderer, int scene, int sceneContext);  // refuses more than 32 planes

// The lists of planes: for the start and stop of the kit, and for the life of renderers.
int dzx_createplanecache();
void dzx_dropplanecache();
void dzx_registerplanes(int context, int device, int renderer);
void dzx_unregisterplanes(int context, int device, int renderer);

#pragma once

// Starting the 3-D rendering kit, and the life of its contexts and of everything in them.

#include "view/kit/dzx_types.h"

struct IDxContext;
struct IDxDevice;
struct IDxIndex;
struct IDxInteractor;
struct IDxLayer;
struct IDxRenderer;
struct IDxScene;
struct IDxSceneContext;
struct IDxView;
struct IDxWindow;

// Starts are counted; the first loads the kit, the last dzx_exit (or the end of the process) takes it down. Always 0: without a kit
// all other calls fail softly. Mode: 0 plain, 1 memory check, 2 that only while left Shift and Ctrl are held, 3 real timers.
int dzx_init(int mode);
int dzx_exit();  // 1 when not started

int dzx_createcontext(int* context, dzxPlace_t = dzxPlace_t::current());
int dzx_deletecontext(int context);

// Null when there is none.
IDxContext* dzx_getcontext(int context);
IDxLayer* dzx_getlayer(int context, int layer);
IDxIndex* dzx_getindex(int context, int index);
IDxScene* dzx_getscene(int context, int scene);
IDxSceneContext* dzx_getscenecontext(int context, int scene, int sceneContext);
IDxInteractor* dzx_getinteractor(int context, int interactor);
IDxDevice* dzx_getdevice(int context, int device);
IDxRenderer* dzx_getrenderer(int context, int device, int renderer);
IDxView* dzx_getview(int context, int view);
IDxWindow* dzx_getwindow(int context, int window);
int dzx_checkobject(const void* object, int code);  // the code when the object is null

// Clear the handle before the call: not all of these write it when they fail. Where no kinds are told, the only one is 1.
int dzx_createobjlibrarylayer(int context, int* layer, dzxPlace_t = dzxPlace_t::current());
int dzx_createsymbollibrarylayer(int context, int* layer, dzxPlace_t = dzxPlace_t::current());
int dzx_createmodelobjectlayer(int context, int* layer, dzxPlace_t = dzxPlace_t::current());
int dzx_createrebarlayer(int context, int* layer, dzxPlace_t = dzxPlace_t::current());
int dzx_createinteractor(int context, int kind, int* interactor, dzxPlace_t = dzxPlace_t::current());
int dzx_createdevice(int context, int kind, int* device, dzxPlace_t = dzxPlace_t::current());  // 2 picking; 1, 3 and 4 screen
int dzx_createrenderer(int context, int device, int* renderer, dzxPlace_t = dzxPlace_t::current());
int dzx_createscene(int context, int kind, int* scene, dzxPlace_t = dzxPlace_t::current());
int dzx_createscenecontext(int context, int scene, int* sceneContext, dzxPlace_t = dzxPlace_t::current());  // with two lights
int dzx_createresourcemanager(int context, int kind, int* manager, dzxPlace_t = dzxPlace_t::current());
int dzx_createview(int context, int kind, int* view, dzxPlace_t = dzxPlace_t::current());  // 1 and 2 screen, 3 bitmap
int dzx_createwindow(int context, int kind, int* window, dzxPlace_t = dzxPlace_t::current());

int dzx_deletelayer(int context, int layer);
int dzx_deleteinteractor(int context, int interactor);
int dzx_deleterenderingdevice(int context, int device);
int dzx_deleterenderer(int context, int device, int renderer);
int dzx_deletescene(int context, int scene);
int dzx_deletescenecontext(int context, int scene, int sceneContext);
int dzx_deleteresourcemanager(int context, int manager);
int dzx_deleteview(int context, int view);  // with its host
int dzx_deletewindow(int context, int window);

int dzg_sceneattachlayer(int context, int scene, int layer);
int dzg_scenedetachlayer(int context, int scene, int layer);
int dzx_layergetkind(int context, int layer, int* kind);  // 1 object library, 2 symbol library, 3 model objects, 4 reinforcement, 6 bolts

const char* dzx_dump(int context);  // layers, scenes and windows as text; valid until the next call

#pragma once

// The 3-D rendering kit: keeps scenes in memory, answers picks in them and draws them into pictures. It is a library of its own,
// liblumora-200.so beside the program, found by name at run time: only these headers are shared.
//
//   root - context - layer      geometry, materials, styles (one for each way of drawing), state sets (normal, selected, ...)
//                    scene      a list of layers; its scene contexts hold lights, clip planes, and style, state set, visibility of layers
//                    device     with renderers: screen or picking
//                    view       where a picture goes
//                    window     binds view, scene, scene context, interactor and renderer; owns cameras
//                    interactor, resource manager

#include "lumora/interactor.h"
#include "lumora/layers.h"
#include "lumora/renderers.h"
#include "lumora/scenes.h"
#include "lumora/services.h"
#include "lumora/types.h"
#include "lumora/views.h"
#include "lumora/windows.h"

struct IDxResourceManager : IDxObject {  // textures; its interface of kind 2 is IDxResourceManagerExternalManagement
protected:
    ~IDxResourceManager() = default;
};

struct IDxResourceManagerExternalManagement : IDxInterface {     // kind 2
    virtual int GetTexture(const char* file, int* texture) = 0;  // the same file gives the same texture
    virtual int CreateTexture(int format, int width, int height, const void* pixels,
                              int* texture) = 0;  // 1 grey, 2 RGB, 3 RGBA; first row = top
    virtual int DeleteTexture(int) = 0;
    virtual int SetTextureMode(int texture, int mode) = 0;  // 1 repeat, 2 clamp
};

struct IDxContext {  // Get... answers null for an unknown handle. Deleting detaches first
    virtual int CreateLayer(int kind, int* layer, const char* file, int line) = 0;  // kinds: layers.h
    virtual IDxLayer* GetLayer(int) = 0;
    virtual int DeleteLayer(int) = 0;
    virtual IDxIndex* GetIndex(int) = 0;  // a layer index; -layer is the one that holds all of a layer without indexes of its own

    virtual int CreateScene(int kind /*1*/, int* scene, const char* file, int line) = 0;
    virtual IDxScene* GetScene(int) = 0;
    virtual int DeleteScene(int) = 0;
    virtual int CreateSceneContext(int scene, int* sceneContext, const char* file, int line) = 0;
    virtual IDxSceneContext* GetSceneContext(int scene, int sceneContext) = 0;
    virtual int DeleteSceneContext(int scene, int sceneContext) = 0;
    virtual int AttachLayer(int scene, int layer) = 0;
    virtual int DetachLayer(int scene, int layer) = 0;
    virtual int GetLayers(int scene, int* layers, int room, int* count) = 0;  // count: all there are, also beyond the room

    virtual int CreateDevice(int kind, int* device, const char* file, int line) = 0;  // 3 picking; 1, 2 and 4 screen
    virtual IDxDevice* GetDevice(int) = 0;
    virtual int DeleteDevice(int) = 0;
    virtual int CreateRenderer(int device, int* renderer, const char* file, int line) = 0;
    virtual IDxRenderer* GetRenderer(int device, int renderer) = 0;
    virtual int DeleteRenderer(int device, int renderer) = 0;

    virtual int CreateView(int kind, int* view, const char* file, int line) = 0;  // 1 and 2 screen, 3 bitmap
    virtual IDxView* GetView(int) = 0;
    virtual int DeleteView(int) = 0;
    virtual int CreateWindow(int* window, const char* file, int line) = 0;
    virtual IDxWindow* GetWindow(int) = 0;
    virtual int DeleteWindow(int) = 0;
    virtual int CreateInteractor(int kind /*1*/, int* interactor, const char* file, int line) = 0;
    virtual IDxInteractor* GetInteractor(int) = 0;
    virtual int DeleteInteractor(int) = 0;
    virtual int CreateResourceManager(int kind /*1*/, int* manager, const char* file, int line) = 0;
    virtual IDxResourceManager* GetResourceManager(int) = 0;
    virtual int DeleteResourceManager(int) = 0;

    // Draws through a renderer. With one of a picking device this is a pick in the volume of the planes: see IDxRenderingInterfacePicker.
    virtual int DrawScene(int scene, int sceneContext, int device, int renderer, int planeCount, const DxPlane_s planes[32]) = 0;

    // Called before each picture and each pick, and by Look: objects that are still missing may come now. Null: nobody listens.
    using SightListener_t = void(int context, int scene, int sceneContext, const IDxSight&);
    virtual void SetSightListener(SightListener_t*) = 0;
    virtual int Look(int window) = 0;  // as before a picture of the window

protected:
    ~IDxContext() = default;
};

struct IDxRoot {
    virtual bool CreateContext(int* context, const char* file, int line) = 0;
    virtual IDxContext* GetContext(int) = 0;
    virtual int DeleteContext(int) = 0;

protected:
    ~IDxRoot() = default;
};

struct IDxPresenter {  // the way to a screen
    virtual ~IDxPresenter() = default;
    virtual void OnDirty(int context, int view, const DxRectangle_s&) = 0;  // the view shows something else than last rendered
};

// Exports of liblumora-200.so, to be found by name.
extern "C" {
using initializeLumora_t = IDxRoot*(IDxCRT*, IDxTabraDb*);     // initializeLumora: null when a service is missing
using shutdownLumora_t = void(IDxRoot*);                       // shutdownLumora: deletes everything and reports what was still alive
using getLumoraVersion_t = const char*();                      // getLumoraVersion: "lumora-200 ABI Version 2"
using attachLumoraPresenter_t = int(IDxRoot*, IDxPresenter*);  // attachLumoraPresenter: null detaches
using renderLumoraView_t = int(IDxRoot*, int context, int view, int width, int height,
                               unsigned char* rgb);  // renderLumoraView: rows from the top
using dumpLumora_t = const char*(IDxRoot*,
                                 int context);  // dumpLumora: layers, scenes and windows as text, for tests; valid until the next call
}

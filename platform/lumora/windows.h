#pragma once

// Windows bind a view to what it shows and own the cameras.

#include "lumora/types.h"

struct IDxWindow : IDxObject {  // 0 unbinds, and is what an unbound place answers
    virtual int SetView(int) = 0;
    virtual int GetView(int*) = 0;
    virtual int SetScene(int) = 0;
    virtual int GetScene(int*) = 0;
    virtual int SetSceneContext(int) = 0;
    virtual int GetSceneContext(int*) = 0;
    virtual int SetInteractor(int) = 0;
    virtual int GetInteractor(int*) = 0;
    virtual int SetDevice(int device, int renderer) = 0;
    virtual int GetDevice(int* device, int* renderer) = 0;

protected:
    ~IDxWindow() = default;
};

struct IDxWindowInterfaceEventHandler : IDxInterface {  // kind 1
    // Events: 1 timer tick; 2 pointer, a: 1 entered, 2 left, 3 moved; 3 closed, b: 1. The registration comes back unchanged.
    using Handler_t = int(int context, int window, int registration, int event, int a, int b);
    virtual int AddHandler(int registration, Handler_t*) = 0;
};

struct IDxWindowInterfaceCamera : IDxInterface {  // kind 3. The camera comes first; 0 is the main one
    using Callback_t = int(int context, int window);

    virtual int NewCamera(int* camera) = 0;
    // Pixels. Negative: from the left and the bottom edge, so -80, -80, 80, 80 is a square of 80 pixels in the lower left corner.
    virtual int SetViewport(int camera, int x1, int y1, int x2, int y2) = 0;
    virtual int GetViewport(int camera, int* x1, int* y1, int* x2, int* y2) = 0;
    virtual int SetScene(int camera, int scene, int sceneContext) = 0;
    virtual int GetScene(int camera, int* scene, int* sceneContext) = 0;
    virtual int SetPosition(int camera, DxPoint_s) = 0;
    virtual int GetPosition(int camera, DxPoint_s*) = 0;
    virtual int SetDirection(int camera, DxPoint_s) = 0;  // kept in unit length, as up
    virtual int GetDirection(int camera, DxPoint_s*) = 0;
    virtual int SetUp(int camera, DxPoint_s) = 0;  // made perpendicular when used; (0, 0, 0) stands for z
    virtual int GetUp(int camera, DxPoint_s*) = 0;
    virtual int SetProjection(int camera, int projection) = 0;  // 1 perspective, 2 orthogonal
    virtual int GetProjection(int camera, int* projection) = 0;
    virtual int SetFieldOfView(int camera, double degrees) = 0;  // over the larger side
    virtual int GetFieldOfView(int camera, double* degrees) = 0;
    virtual int SetScale(int camera, double metresForPixel) = 0;  // orthogonal
    virtual int GetScale(int camera, double* metresForPixel) = 0;
    virtual int SetLodScale(int camera, double) = 0;  // what is thinner than 2 pixels / this is drawn as a line or dot
    virtual int GetLodScale(int camera, double*) = 0;
    virtual int GetDepthRange(int camera, double* near, double* far) = 0;  // of what the camera shows now
    virtual int GetPixelSize(int camera, int* width, int* height) = 0;
    virtual int ScreenToWorld(int camera, double x, double y, DxPoint_s* on, DxPoint_s* direction) = 0;
    virtual int WorldToScreen(int camera, DxPoint_s, double* x, double* y, double* depth) = 0;  // depth: metres in front of the camera
    virtual int SetCallback(int camera, Callback_t*) = 0;  // after each change that has an effect. May be replaced from inside itself
    virtual int GetCallback(int camera, Callback_t**) = 0;
    virtual int SetFogMode(int camera, int mode) = 0;  // 0 off, 1 over the whole depth, 2 from start to end
    virtual int GetFogMode(int camera, int* mode) = 0;
    virtual int SetFogParameter(int camera, double) = 0;  // kept
    virtual int GetFogParameter(int camera, double*) = 0;
    virtual int SetFogStart(int camera, double) = 0;  // 0 near side, 1 far side of the bounding sphere
    virtual int GetFogStart(int camera, double*) = 0;
    virtual int SetFogEnd(int camera, double) = 0;
    virtual int GetFogEnd(int camera, double*) = 0;
    virtual int SetSphereCentre(int camera, DxPoint_s) = 0;
    virtual int GetSphereCentre(int camera, DxPoint_s*) = 0;
    virtual int SetSphereRadius(int camera, double) = 0;
    virtual int GetSphereRadius(int camera, double*) = 0;
};

#pragma once

// Renderers of a device, and picking.

#include "lumora/types.h"

struct IDxDevice : IDxObject {
    virtual int Kind() = 0;  // 3: its renderers pick

protected:
    ~IDxDevice() = default;
};

struct IDxRenderer : IDxObject {
protected:
    ~IDxRenderer() = default;
};

struct IDxRenderingInterfaceOpenGLSettings : IDxInterface {                           // kind 8
    virtual int SetBackground(int width, int height, const unsigned char* rgba) = 0;  // a grid of colours, blended; first row = top
    virtual int SetSmoothLines(bool) = 0;
    virtual int SetHardware(bool) = 0;  // kept, as the next
    virtual int SetPartialRefresh(bool) = 0;
    virtual int SetSwitch(char which, bool on) = 0;  // A: a frame around the view; B, C: kept
};

struct IDxRenderingInterfaceFrame : IDxInterface {     // kind 7
    virtual int GetSize(int* width, int* height) = 0;  // of what it drew last
};

struct IDxRenderingInterfaceCamera : IDxInterface {  // kind 2: for renderers without a window
    virtual int SetView(DxPoint_s position, DxPoint_s direction, DxPoint_s up, double near, double far) = 0;
    virtual int SetProjection(int projection) = 0;
    virtual int SetLodScale(double) = 0;
};

struct DxHit_s {
    int context, scene, layer;
    int index;   // layer index, or -layer
    int object;  // in its layer; the instance for libraries
    int flag;    // object callback: 1 when it lies wholly inside the volume
};

// A pick: DrawScene with a renderer of a picking device. The planes bound a convex volume, each with its inside where
// a x + b y + c z + d >= 0. Hits come for the visible objects that touch it on the side of the clip planes, in no order. A callback may
// delete what is picked: it goes after the pick. An answer of non-zero from the box callback skips the object.
struct IDxRenderingInterfacePicker : IDxInterface {  // kind 5. Null: not wanted
    using Box_t = int(const DxHit_s&, void* user, const double origin[3], int flag,
                      const double size[3]);  // before the object's primitives
    using Segment_t = int(const DxHit_s&, void* user, const double a[3], const double b[3], int vertexFlag);  // edge or line, whole
    using Line_t = int(const DxHit_s&, void* user, const double clipped[2][3], const double whole[2][3]);  // the same, and the part inside
    using Triangle_t = int(const DxHit_s&, void* user, const double points[3][3], const int edgeVisible[3]);
    using Object_t = int(const DxHit_s&, void* user);  // once for each touched object

    virtual int SetUserData(void*) = 0;
    virtual int SetBoxCallback(Box_t*) = 0;
    virtual int SetSegmentCallback(Segment_t*) = 0;
    virtual int SetLineCallback(Line_t*) = 0;
    virtual int SetTriangleCallback(Triangle_t*) = 0;
    virtual int SetObjectCallback(Object_t*) = 0;
    virtual int GetSegmentCallback(Segment_t**) = 0;
    virtual int GetLineCallback(Line_t**) = 0;
};

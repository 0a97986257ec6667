#pragma once

// Cameras, interactors and pickers of the rendering kit in the system's terms: millimetres, and true when done.

#include <optional>
#include <span>

#include "geometry/vector_math.h"

struct DxHit_s;
struct DxPlane_s;
struct GlWindowRow;

inline Vector_c glToKit(const Vector_c& millimetres) { return millimetres / 1000; }
inline Vector_c glFromKit(const Vector_c& metres) { return metres * 1000; }

// ---- The main camera of a window

enum glProjection_e { GL_PERSPECTIVE = 1, GL_ORTHOGONAL = 2 };

struct glCamera_t {
    Vector_c eye, direction, up;  // up: perpendicular to the direction, as it is seen
    int projection = GL_ORTHOGONAL;
    double scale = 0;        // millimetres for a pixel, when orthogonal
    double fieldOfView = 0;  // degrees over the larger side, in perspective

    Vector_c Side() const { return geometry::Cross(direction, up); }  // to the right
};
std::optional<glCamera_t> glGetCamera(const GlWindowRow&);

bool glCameraSetEye(const GlWindowRow&, const Vector_c&);
bool glCameraSetDirection(const GlWindowRow&, const Vector_c&);
bool glCameraSetUp(const GlWindowRow&, const Vector_c&);
bool glCameraSetScale(const GlWindowRow&, double);
bool glCameraSetProjection(const GlWindowRow&, int projection);
bool glCameraSetFieldOfView(const GlWindowRow&, double degrees);  // held between 10 and 170

bool glWindowPointToModelLine(const GlWindowRow&, double x, double y, Vector_c& on, Vector_c& direction);  // pixels from the top left
bool glModelPointToWindow(const GlWindowRow&, Vector_c& point);  // becomes x, y and the kit's depth

class glCameraChange_c {  // several changes of a camera that count as one: its callback runs once, at the end
public:
    explicit glCameraChange_c(const GlWindowRow&, bool isTold = true);
    ~glCameraChange_c();
    glCameraChange_c(const glCameraChange_c&) = delete;

private:
    int window;
    bool isTold;
    int (*callback)(int, int) = nullptr;
};

// ---- The interactor of a window

struct glPointer_t {
    int GlWindow = 0;  // under the pointer: with a shared interactor not always the one that was asked
    int x = 0, y = 0, width = 0, height = 0;
};
std::optional<glPointer_t> glInteractorGetState(const GlWindowRow&);  // none: the pointer is over no window
bool glInteractorGetPointerPoint(const GlWindowRow&, Vector_c& on, Vector_c& direction);
bool glCameraGetRotationCentre(const GlWindowRow&, Vector_c&);
bool glCameraSetRotationCentre(const GlWindowRow&, const Vector_c&);
bool glInteractorSetDistance1(const GlWindowRow&, double);                   // of a pixel, when panning in perspective
bool glInteractorSetDistance2(const GlWindowRow&, double);                   // the speed of scrolling
bool glSetCursorLines(const GlWindowRow&, std::span<const Vector_c> pairs);  // in metres, as glAppendSegment makes them; replaces all

// ---- Picking

class glPickListener_i {  // what lies in the pick volume. An answer of non-zero from OnBox skips the object
public:
    virtual ~glPickListener_i() = default;
    virtual int OnBox(const DxHit_s&, const Vector_c& /*origin*/, const Vector_c& /*size*/) { return 0; }
    virtual int OnSegment(const DxHit_s&, const Vector_c&, const Vector_c&, int /*vertexFlag*/) { return 0; }
    virtual int OnLine(const DxHit_s&, const Vector_c (&/*inside*/)[2], const Vector_c (&/*whole*/)[2]) { return 0; }
    virtual int OnTriangle(const DxHit_s&, const Vector_c (&)[3]) { return 0; }
    virtual int OnObject(const DxHit_s&) { return 0; }
};

class glKitPicker_c {  // a picking device with its renderer. It must not outlive its world
public:
    enum Wanted_e { Boxes = 1, Segments = 2, Triangles = 4, Objects = 8, Lines = 16 };

    explicit glKitPicker_c(int glWorld);
    ~glKitPicker_c();
    glKitPicker_c(const glKitPicker_c&) = delete;

    // The volume is where a x + b y + c z + d >= 0 for all planes.
    bool Run(const GlWindowRow&, std::span<const DxPlane_s> volume, int wanted, glPickListener_i&) const;

private:
    int kit, device = 0, renderer = 0;
};

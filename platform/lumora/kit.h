/*
 * Ties the system together by ownership and by handles. The root owns contexts, and a context owns
 * layers, scenes, devices, views, windows, interactors and managers in tables; scenes and devices
 * have inner tables of their own. A window binds the others by number and looks them up when
 * needed, so a deleted object is simply not found. Events come in at a view and pass through its
 * window to the interactor, which changes the window's camera. Changes mark pictures old through
 * Touch, Tell announces that there is something to show, and the render functions at the end draw
 * it.
 */
#pragma once

// What the kit keeps: contexts and everything in them. For the kit's own sources only.

#include <string>

#include "lumora/camera.h"
#include "lumora/root.h"
#include "lumora/scene_items.h"

// Declared outside the namespace on purpose: inside, it would name a different type,
// lumora::ras_image_s.
struct ras_image_s;

namespace lumora {

// The types below hold references to one another, so these names are needed before their
// definitions.
struct Root_c;
struct Context_s;
struct Window_c;

struct Created_s {  // by whom; for the report at the end
    std::string file;
    int line = 0;
};

// The entry owns its object: erasing it from the table destroys the object.
template <class T>
struct Kept_s {
    std::unique_ptr<T> object;
    Created_s by;
};

template <class T>
class Handles_c {  // ascending from 1, never used again
public:
    T* Add(int* handle, std::unique_ptr<T> object, const char* file, int line) {
        *handle = ++last;
        // The file name is copied, so the caller's string need not outlive the call; a null name
        // is kept as an empty one.
        return (kept[last] = {std::move(object), {file ? file : "", line}}).object.get();
    }
    // What the following Add will hand out, for objects that need their own handle when
    // constructed. It holds only until that Add.
    int Next() const { return last + 1; }
    // Null for 0, for negative numbers and for removed objects, so a field in which 0 means none
    // can be passed without a test.
    T* Get(int handle) const {
        const auto found = kept.find(handle);
        return found == kept.end() ? nullptr : found->second.object.get();
    }
    // Destroys the object at once, and pointers obtained from Get dangle from then on. False when
    // the handle is unknown.
    bool Remove(int handle) { return kept.erase(handle) > 0; }
    // Walks in ascending order of handles, over pairs of handle and Kept_s. Removing the entry an
    // iterator stands on makes that iterator invalid.
    auto begin() const { return kept.begin(); }
    auto end() const { return kept.end(); }

private:
    int last = 0;
    std::map<int, Kept_s<T>> kept;
};

struct Light_s {
    int kind = 2;
    DxColour_s colour{255, 255, 255, 255};
    DxPoint_s position, direction{0, 0, 1};
};

// How one scene is shown in one particular way. A scene can have several of these, each with its
// own settings, lights and clip planes, while the layers belong to the scene.
struct SceneContext_c final : IDxSceneContext, IDxSceneInterfacePresentation {
    explicit SceneContext_c(Context_s& c) : context(c) {}
    IDxInterface* GetInterface(int kind) override { return kind == 1 ? static_cast<IDxSceneInterfacePresentation*>(this) : nullptr; }
    int Version() override { return 1; }
    int SetStyle(int layer, int index, int style) override;
    int GetStyle(int layer, int index, int* style) override;
    int SetStateSet(int layer, int index, int stateSet) override;
    int GetStateSet(int layer, int index, int* stateSet) override;
    int SetVisibility(int layer, int index, bool visible) override;
    int GetVisibility(int layer, int index, bool* visible) override;
    int GetIndexCount(int layer, int* count) override;
    int GetIndex(int layer, int i, int* index) override;
    int AddLight(int* light) override;
    int RemoveLight(int) override;
    int GetLights(int* lights, int room, int* count) override;
    int SetAmbient(DxColour_s) override;
    int SetLightKind(int light, int kind) override;
    int SetLightColour(int light, DxColour_s) override;
    int SetLightPosition(int light, const float position[3]) override;
    int SetLightDirection(int light, const float direction[3]) override;
    int SetClipPlanes(DxSpan<const DxPlane_s>) override;

    // The first visible layer index of an object, or 0 when it is not shown here.
    int VisibleIndex(Layer_c&, int object);

    // An empty optional means that nothing is set here, which is not the same as style 0 or
    // visible false.
    struct Setting_s {
        std::optional<int> style, stateSet;
        std::optional<bool> visible;
    };
    Context_s& context;
    // Key {3, 0} is layer 3 as a whole and {3, 7} its index 7. In the order of the map a layer's
    // own entry comes before those of its positive indexes.
    std::map<std::pair<int, int>, Setting_s> settings;  // by layer and index; index 0: the layer
    std::map<int, Light_s> lights;
    int lastLight = 0;
    DxColour_s ambient{51, 51, 51, 255};
    std::vector<DxPlane_s> clipPlanes;

private:
    void touch();
    // The member pointer picks the field of Setting_s, so that style, state set and visibility can
    // share one body, here and in find.
    template <class T>
    int change(int layer, int index, std::optional<T> Setting_s::*, T);
    template <class T>
    std::optional<T> find(int layer, int index, std::optional<T> Setting_s::*) const;
    Light_s* light(int);
};

struct Scene_c final : IDxScene {
    IDxInterface* GetInterface(int) override { return nullptr; }
    // Handles of layers that the context owns. Destroying the scene leaves them alone.
    std::vector<int> layers;
    // Owned, so they go with the scene. Numbering starts at 1 in each scene, so a scene context is
    // known only by both handles together.
    Handles_c<SceneContext_c> contexts;
};

// The four parts are members, not separate objects: a pointer to one of them is good only as long
// as the renderer lives.
struct Renderer_c final : IDxRenderer {
    struct Settings_s final : IDxRenderingInterfaceOpenGLSettings {
        int Version() override { return 8; }
        int SetBackground(int width, int height, const unsigned char* rgba) override;
        // Calls Touch because the lines look different afterwards; the two setters that follow
        // just store their value.
        int SetSmoothLines(bool on) override {
            smooth = on;
            Touch();
            return 0;
        }
        int SetHardware(bool on) override {
            hardware = on;
            return 0;
        }
        int SetPartialRefresh(bool on) override {
            partialRefresh = on;
            return 0;
        }
        int SetSwitch(char which, bool on) override;
        void Touch();
        // Not filled in by construction, so it is null until someone assigns it. The context is
        // not owned.
        Context_s* context = nullptr;
        int width = 1, height = 1;
        // Four bytes for each pixel, to agree with width and height: the 1 by 1 default is one
        // opaque black pixel.
        std::vector<unsigned char> rgba{0, 0, 0, 255};
        bool smooth = false, hardware = false, partialRefresh = false;
        bool switches[3] = {false, false, false};
    } settings;
    struct Frame_s final : IDxRenderingInterfaceFrame {
        int Version() override { return 7; }
        int GetSize(int* w, int* h) override {
            *w = width;
            *h = height;
            return 0;
        }
        int width = 0, height = 0;
    } frame;
    struct Camera_s final : IDxRenderingInterfaceCamera {
        int Version() override { return 2; }
        int SetView(DxPoint_s position, DxPoint_s direction, DxPoint_s up, double near, double far) override;
        int SetProjection(int projection) override {
            if (projection != 1 && projection != 2) return 1;
            camera.projection = projection;
            return 0;
        }
        int SetLodScale(double scale) override {
            camera.lodScale = scale;
            return 0;
        }
        // The namespace has to be spelled out, since plain Camera_s means the enclosing struct
        // here.
        lumora::Camera_s camera;
        double near = 0, far = 0;
    } camera;
    // Keeps bare pointers to the callbacks and the user data and copies nothing behind them, so
    // the host has to keep the data alive while picking may use it.
    struct Picker_s final : IDxRenderingInterfacePicker {
        int Version() override { return 5; }
        int SetUserData(void* data) override {
            user = data;
            return 0;
        }
        int SetBoxCallback(Box_t* f) override {
            box = f;
            return 0;
        }
        int SetSegmentCallback(Segment_t* f) override {
            segment = f;
            return 0;
        }
        int SetLineCallback(Line_t* f) override {
            line = f;
            return 0;
        }
        int SetTriangleCallback(Triangle_t* f) override {
            triangle = f;
            return 0;
        }
        int SetObjectCallback(Object_t* f) override {
            object = f;
            return 0;
        }
        int GetSegmentCallback(Segment_t** f) override {
            *f = segment;
            return 0;
        }
        int GetLineCallback(Line_t** f) override {
            *f = line;
            return 0;
        }
        void* user = nullptr;
        Box_t* box = nullptr;
        Segment_t* segment = nullptr;
        Line_t* line = nullptr;
        Triangle_t* triangle = nullptr;
        Object_t* object = nullptr;
    } picker;
    bool picks = false;
    IDxInterface* GetInterface(int kind) override;
};

struct Device_c final : IDxDevice {
    explicit Device_c(int k) : kind(k) {}
    IDxInterface* GetInterface(int) override { return nullptr; }
    int Kind() override { return kind; }
    const int kind;
    // Handles count from 1 in each device. Renderer 1 of device 1 and renderer 1 of device 2 are
    // different objects, which is why calls take both numbers.
    Handles_c<Renderer_c> renderers;
};

// The parts bitmap, init and events refer back to the view and are constructed before the size,
// the screen and the kept picture. Their constructors may therefore store the reference but not
// read those fields. The references also tie a view to its address.
struct View_c final : IDxView {
    View_c(Context_s& c, int h, int k) : context(c), handle(h), kind(k) {}
    int Kind() override { return kind; }
    IDxInterface* GetInterface(int) override;

    struct Bitmap_s final : IDxViewInterfaceBitmapWin32 {
        explicit Bitmap_s(View_c& v) : view(v) {}
        int Version() override { return 6; }
        int SetSize(int width, int height) override;
        // The bitmap has no size of its own; it reports that of the view.
        int GetSize(int* width, int* height) override {
            *width = view.width;
            *height = view.height;
            return 0;
        }
        // Answers whether the depth is acceptable and stores nothing.
        int SetDepth(int bits) override { return bits == 24 || bits == 16 ? 0 : 1; }
        int GetPixel(int x, int y, unsigned char* red, unsigned char* green, unsigned char* blue) override;
        int GetPixels(DxSpan<unsigned char>) override;
        int Output(int target) override;
        int Render() override;
        int SetOutput(Output_t* f) override {
            output = f;
            return 0;
        }
        int SetTile(int left, int top, int wholeWidth, int wholeHeight) override;
        View_c& view;
        std::vector<unsigned char> rgb;
        // One callback for the bitmaps of all views: setting it through one view replaces it for
        // the others too.
        static Output_t* output;
    } bitmap{*this};
    struct Init_s final : IDxViewInterfaceExternalInit {
        explicit Init_s(View_c& v) : view(v) {}
        int Version() override { return 2; }
        int SetScreen(IDxViewInterfaceScreen*) override;
        View_c& view;
    } init{*this};
    struct Events_s final : IDxViewEventHandler {
        explicit Events_s(View_c& v) : view(v) {}
        int Version() override { return 3; }
        int OnCreated() override { return 0; }
        int OnPaint(const DxRectangle_s&, bool, bool, int, const DxRectangle_s*) override;
        int OnPaintNow(const DxRectangle_s&) override { return 0; }
        int OnSize(int width, int height) override;
        int OnMove() override { return 0; }
        int OnClose() override;
        int OnDestroyed() override;
        int OnTimer() override;
        int OnMouseMove(int x, int y, int state) override;
        int OnButtonDown(int button) override;
        int OnButtonUp(int button) override;
        int OnDoubleClick(int button) override;
        int OnWheel(int delta) override;
        int OnKeyUp(int key) override;
        int OnKeyDown(int key) override;
        int OnKillFocus() override;
        View_c& view;
        // Kept between events so that movements smaller than a step can add up to one.
        int wheel = 0;  // what is left of a step
    } events{*this};

    void Touch();                             // all of the picture is old
    void Touch(const Box_t&, double pixels);  // where the main camera sees the box, and so far around it
    void Tell();                              // host and presenter, once: there is something new to show

    Context_s& context;
    const int handle, kind;
    int width = 1, height = 1;
    DxRectangle_s whole;  // of which a bitmap is a tile, in the pixels of the bitmap; else empty
    // Stays null in a view that has been given no screen, so test it before use, as showCursor
    // does.
    IDxViewInterfaceScreen* screen = nullptr;
    bool invalidated = false;                      // the host knows that it has to paint
    bool shown = false;                            // a presenter has the latest picture
    std::vector<unsigned char> kept;               // that picture, without guide lines and rubber band
    int keptWidth = 0;                             // 0: nothing of it holds any more
    std::vector<std::pair<Box_t, double>> damage;  // where it does not
};

struct Window_c final : IDxWindow {
    // Camera 0 exists from the start. Dragging and ticking use it without a null test, so nothing
    // may erase it.
    Window_c(Context_s& c, int h) : context(c), handle(h) { cameras.emplace(0, Camera_s{}); }
    IDxInterface* GetInterface(int kind) override;
    int SetView(int) override;
    int GetView(int* v) override {
        *v = view;
        return 0;
    }
    int SetScene(int) override;
    int GetScene(int* s) override {
        *s = scene;
        return 0;
    }
    int SetSceneContext(int) override;
    int GetSceneContext(int* s) override {
        *s = sceneContext;
        return 0;
    }
    int SetInteractor(int) override;
    int GetInteractor(int* i) override {
        *i = interactor;
        return 0;
    }
    int SetDevice(int device, int renderer) override;
    int GetDevice(int* d, int* r) override {
        *d = device;
        *r = renderer;
        return 0;
    }

    struct Handlers_s final : IDxWindowInterfaceEventHandler {
        explicit Handlers_s(Window_c& w) : window(w) {}
        int Version() override { return 1; }
        int AddHandler(int registration, Handler_t*) override;
        void Send(int event, int a, int b);
        Window_c& window;
        std::vector<std::pair<int, Handler_t*>> registered;
    } handlers{*this};

    // The first number in these calls is a camera of this window, 0 being the main one. The
    // interface is a member of the window and lives exactly as long.
    class CameraInterface_c final : public IDxWindowInterfaceCamera {
    public:
        explicit CameraInterface_c(Window_c& w) : window(w) {}
        int Version() override { return 3; }
        int NewCamera(int* camera) override;
        int SetViewport(int, int, int, int, int) override;
        int GetViewport(int, int*, int*, int*, int*) override;
        int SetScene(int, int, int) override;
        int GetScene(int, int*, int*) override;
        int SetPosition(int, DxPoint_s) override;
        int GetPosition(int, DxPoint_s*) override;
        int SetDirection(int, DxPoint_s) override;
        int GetDirection(int, DxPoint_s*) override;
        int SetUp(int, DxPoint_s) override;
        int GetUp(int, DxPoint_s*) override;
        int SetProjection(int, int) override;
        int GetProjection(int, int*) override;
        int SetFieldOfView(int, double) override;
        int GetFieldOfView(int, double*) override;
        int SetScale(int, double) override;
        int GetScale(int, double*) override;
        int SetLodScale(int, double) override;
        int GetLodScale(int, double*) override;
        int GetDepthRange(int, double*, double*) override;
        int GetPixelSize(int, int*, int*) override;
        int ScreenToWorld(int, double, double, DxPoint_s*, DxPoint_s*) override;
        int WorldToScreen(int, DxPoint_s, double*, double*, double*) override;
        int SetCallback(int, Callback_t*) override;
        int GetCallback(int, Callback_t**) override;
        int SetFogMode(int, int) override;
        int GetFogMode(int, int*) override;
        int SetFogParameter(int, double) override;
        int GetFogParameter(int, double*) override;
        int SetFogStart(int, double) override;
        int GetFogStart(int, double*) override;
        int SetFogEnd(int, double) override;
        int GetFogEnd(int, double*) override;
        int SetSphereCentre(int, DxPoint_s) override;
        int GetSphereCentre(int, DxPoint_s*) override;
        int SetSphereRadius(int, double) override;
        int GetSphereRadius(int, double*) override;

    private:
        // The member pointer names the field of Camera_s, so one body can serve the many plain
        // getters, and likewise for set. There the caller judges the value and passes the verdict
        // as valid, because the permitted range differs from field to field.
        template <class T>
        int get(int camera, T Camera_s::*, T*);
        template <class T>
        int set(int camera, T Camera_s::*, T, bool valid);
        int setDirection(int camera, DxPoint_s Camera_s::*, DxPoint_s, bool mayBeNull);
        Window_c& window;
    } cameraInterface{*this};

    bool Shows(int layer, bool byMainCamera) const;
    void Touch();  // its view
    Camera_s* Camera(int handle);
    // Returns a snapshot. After a change of the camera or of the view's size, ask for a new one,
    // as drag does between its two turns.
    Projector_c ProjectorOf(int camera);  // for the size of the bound view
    // Call it after writing through the pointer from Camera; the write alone neither repaints nor
    // calls back.
    void CameraChanged(int camera);       // repaints and calls back
    std::pair<double, double> DepthRange(const Camera_s&, int cameraScene, int cameraSceneContext);

    Context_s& context;
    const int handle;
    // Handles, 0 for nothing bound. The scene context is counted within the scene and the renderer
    // within the device, so neither number means anything without its partner.
    int view = 0, scene = 0, sceneContext = 0, interactor = 0, device = 0, renderer = 0;
    // Map nodes do not move, so a pointer to one camera stays good while others are added.
    std::map<int, Camera_s> cameras;  // 0: the main one
    int lastCamera = 0;
};

struct Interactor_c final : IDxInteractor, IDxInteractorParameterInterface {
    Interactor_c(Context_s& c, int h) : context(c), handle(h) {}
    // The destructor of IDxInteractor is protected and not virtual, so a host cannot delete
    // through that type. The table in the context deletes the concrete type, which brings this
    // destructor to run.
    ~Interactor_c();
    IDxInterface* GetInterface(int k) override { return k == 2 ? static_cast<IDxInteractorParameterInterface*>(this) : nullptr; }
    int Kind() override { return 1; }
    int Version() override { return 2; }
    int AddHandler(IDxEventHandler*) override;
    int RemoveHandler(IDxEventHandler*) override;
    int GetPointer(int* window, int* x, int* y, int* width, int* height) override;
    int GetPointerRay(int* window, DxPoint_s* on, DxPoint_s* direction) override;
    int SetMode(int) override;
    int SetCentre(DxPoint_s) override;
    int GetCentre(DxPoint_s* c) override {
        *c = centre;
        return 0;
    }
    // Taken as given and used from the next drag or tick on. A negative value reverses panning and
    // scrolling in perspective.
    int SetDistanceA(double d) override {
        distanceA = d;
        return 0;
    }
    int SetDistanceB(double d) override {
        distanceB = d;
        return 0;
    }
    // A negative step flies backwards.
    int SetStep(double s) override {
        step = s;
        return 0;
    }
    int GetStep(double* s) override {
        *s = step;
        return 0;
    }
    int SetNavigation(int) override;
    int GetNavigation(int* n) override {
        *n = navigation;
        return 0;
    }
    // Null switches the callback off; RubberBand and MouseMove test for it, for this one and the
    // change callback.
    int SetRectangleCallback(Rectangle_t* f) override {
        rectangleCallback = f;
        return 0;
    }
    int SetChangeCallback(Change_t* f) override {
        changeCallback = f;
        return 0;
    }
    int SetGuideLines(int count, const DxPoint_s* points) override;
    int SetCursorWidth(int pixels) override;

    // Events of a view whose window has this interactor
    void MouseMove(Window_c&, int x, int y, int state);  // 1 entered, 2 moved, 3 left
    // Carries no position: the press point is where the last MouseMove left the pointer, so motion
    // has to be reported before the press.
    void Button(Window_c&, int button, bool down);
    void DoubleClick(Window_c&, int button);
    void Wheel(Window_c&, int steps);
    void Resize(Window_c&, int width, int height);
    void Key(Window_c&, int key, bool down);
    void Tick(Window_c&);
    // Forgets the held buttons without telling the handlers. Further motion no longer drags, and a
    // rubber band is no longer reported.
    void EndDrag() { buttons = 0; }

    // Bit 0 stands for button 0: held buttons 5 (0 and 2) give a band, 4 (2 alone) does not.
    bool HasRubberBand() const { return navigation == 9 && (buttons & 1); }
    DxRectangle_s RubberBand(int view);  // from the fixed corner to the pointer

    Context_s& context;
    const int handle;
    int mode = 1, navigation = 1, cursorWidth = 1;
    DxPoint_s centre;
    // While distanceA is 0, panning and scrolling in perspective do not move the camera, and with
    // step 0 flying stands still. The host has to set them first.
    double distanceA = 0, distanceB = 0.1, step = 0;
    // Points 2i and 2i + 1 are the ends of line i, so the size is even.
    std::vector<DxPoint_s> guideLines;
    // Set on entering and back to 0 on leaving. The window may be deleted in between, so look it
    // up and test for null before use.
    int window = 0;  // under the pointer

private:
    template <class Call>
    void tell(Call&&);
    void drag(Window_c&, int x, int y);
    void showCursor(Window_c&);
    void showPointer();  // guide lines or rubber band have changed
    // Not owned: they are told of the end by OnDetach and not deleted. Calls go out in the order
    // of adding.
    std::vector<IDxEventHandler*> handlers;
    Rectangle_t* rectangleCallback = nullptr;
    Change_t* changeCallback = nullptr;
    // Pixels in the window under the pointer. The press point is renewed by a press and by
    // SetMode.
    int x = 0, y = 0, pressX = 0, pressY = 0;
    unsigned buttons = 0;  // held, a bit each
};

// Build it in place in the context's map. A copy would share raster and gpu with the first, and
// the destructor would run for both.
struct Texture_s {
    ras_image_s* raster = nullptr;
    std::string file;
    int mode = 1;
    unsigned gpu = 0;
    ~Texture_s();
};

// Holds nothing but the context, so managers of one context share their textures, and destroying a
// manager does not in itself free any.
struct ResourceManager_c final : IDxResourceManager, IDxResourceManagerExternalManagement {
    explicit ResourceManager_c(Context_s& c) : context(c) {}
    IDxInterface* GetInterface(int k) override { return k == 2 ? static_cast<IDxResourceManagerExternalManagement*>(this) : nullptr; }
    int Version() override { return 2; }
    int GetTexture(const char* file, int* texture) override;
    int CreateTexture(int format, int width, int height, const void* pixels, int* texture) override;
    int DeleteTexture(int) override;
    int SetTextureMode(int texture, int mode) override;
    Context_s& context;
};

struct Index_c final : IDxIndex, IDxIndexInterfaceOctree {
    Index_c(Layer_c& l, int h) : layer(l), handle(h) {}
    IDxInterface* GetInterface(int k) override { return k == 1 ? static_cast<IDxIndexInterfaceOctree*>(this) : nullptr; }
    int Version() override { return 1; }
    int GetBox(DxPoint_s* low, DxPoint_s* high) override;
    // The layer has to outlive the index, since a reference cannot tell that it is gone.
    Layer_c& layer;
    const int handle;
};

struct Context_s final : IDxContext {
    Context_s(Root_c& r, int h) : root(r), handle(h) {}
    int CreateLayer(int kind, int*, const char*, int) override;
    IDxLayer* GetLayer(int h) override { return layers.Get(h); }
    int DeleteLayer(int) override;
    IDxIndex* GetIndex(int) override;
    int CreateScene(int kind, int*, const char*, int) override;
    IDxScene* GetScene(int h) override { return scenes.Get(h); }
    int DeleteScene(int) override;
    int CreateSceneContext(int scene, int*, const char*, int) override;
    IDxSceneContext* GetSceneContext(int scene, int h) override { return SceneContext(scene, h); }
    int DeleteSceneContext(int scene, int) override;
    int AttachLayer(int scene, int layer) override;
    int DetachLayer(int scene, int layer) override;
    int GetLayers(int scene, int* layers, int room, int* count) override;
    int CreateDevice(int kind, int*, const char*, int) override;
    IDxDevice* GetDevice(int h) override { return devices.Get(h); }
    int DeleteDevice(int) override;
    int CreateRenderer(int device, int*, const char*, int) override;
    IDxRenderer* GetRenderer(int device, int h) override { return Renderer(device, h); }
    int DeleteRenderer(int device, int) override;
    int CreateView(int kind, int*, const char*, int) override;
    IDxView* GetView(int h) override { return views.Get(h); }
    int DeleteView(int) override;
    int CreateWindow(int*, const char*, int) override;
    IDxWindow* GetWindow(int h) override { return windows.Get(h); }
    int DeleteWindow(int) override;
    int CreateInteractor(int kind, int*, const char*, int) override;
    IDxInteractor* GetInteractor(int h) override { return interactors.Get(h); }
    int DeleteInteractor(int) override;
    int CreateResourceManager(int kind, int*, const char*, int) override;
    IDxResourceManager* GetResourceManager(int h) override { return managers.Get(h); }
    int DeleteResourceManager(int) override;
    int DrawScene(int scene, int sceneContext, int device, int renderer, int planeCount, const DxPlane_s planes[32]) override;
    void SetSightListener(SightListener_t* f) override { sightListener = f; }
    int Look(int window) override;
    void Announce(int scene, int sceneContext, const Volume_s&, const Pixels_s&) const;  // to the listener; without pixels a pick

    // Like GetSceneContext and GetRenderer, but with the concrete types, whose fields the kit
    // itself needs.
    SceneContext_c* SceneContext(int scene, int h) const;
    Renderer_c* Renderer(int device, int h) const;
    // The binding is stored in Window_c::view alone; a view has no field that leads back.
    Window_c* WindowOf(int view) const;                                   // that the view is bound to
    Pixels_s PixelsOf(int scene, int sceneContext);                       // of a window that shows them
    // Takes a test instead of a handle, because one scene, scene context or renderer may be bound
    // in several windows.
    void Touch(const std::function<bool(const Window_c&)>& isConcerned);  // their pictures are old
    std::string Dump();

    Root_c& root;
    const int handle;
    Handles_c<Layer_c> layers;
    Handles_c<Scene_c> scenes;
    Handles_c<Device_c> devices;
    Handles_c<View_c> views;
    Handles_c<Window_c> windows;
    // Members are destroyed in reverse order, so interactors go before windows and views. Handlers
    // called by OnDetach at that time can still look those up.
    Handles_c<Interactor_c> interactors;
    Handles_c<ResourceManager_c> managers;
    std::map<int, Texture_s> textures;  // of all managers, so that layers can name them
    // Declared after layers for the same reason: an index refers to its layer and has to be
    // destroyed first.
    std::map<int, std::unique_ptr<Index_c>> indexes;
    // Indexes and textures are not kept in Handles_c, so they need counters of their own.
    int lastIndex = 0, lastTexture = 0;
    SightListener_t* sightListener = nullptr;
};

struct Root_c final : IDxRoot {
    bool CreateContext(int*, const char*, int) override;
    IDxContext* GetContext(int h) override { return contexts.Get(h); }
    int DeleteContext(int) override;
    void ReportAlive();
    IDxCRT* runtime = nullptr;
    IDxPresenter* presenter = nullptr;
    // Each context refers back to the root, which therefore has to stay at its address while one
    // of them lives.
    Handles_c<Context_s> contexts;
    std::string dump;
};

// These draw what the window shows into rows of RGB from the top; false when no picture can be made on this machine.
bool RenderBitmap(Window_c&, View_c&, unsigned char* rgb);
bool RenderView(Window_c&, View_c&, int width, int height, unsigned char* rgb);  // only what has changed since the last time
// Expects the number in Texture_s::gpu, not the handle of the texture.
void ForgetTexture(unsigned gpu);

}  // namespace lumora

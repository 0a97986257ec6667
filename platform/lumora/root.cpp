/*
 * Keeps everything that callers create, by handle: contexts in the root, and in each context the
 * layers, scenes, devices, views, windows, interactors and textures. Windows and interactors refer
 * to the rest by handle, with 0 for none, so the delete methods also clear the handles that would
 * point to what is gone. Changes that alter a picture pass through Touch, and Announce tells a
 * listener what is about to be seen. The exported functions at the end create and destroy the
 * root, render a view and dump a context as text.
 */
#include "lumora/root.h"

#include <cstdio>

#include "lumora/kit.h"
#include "lumora/tiles.h"
#include "pixela/raster.h"

namespace lumora {

// Layers

int Context_s::CreateLayer(int kind, int* layer, const char* file, int line) {
    // The layer learns its handle before it is stored, so nothing else may be added to layers
    // between Next and Add.
    auto made = MakeLayer(*this, layers.Next(), kind);
    if (!made) return 1;
    layers.Add(layer, std::move(made), file, line);
    return 0;
}

int Context_s::DeleteLayer(int layer) {
    Layer_c* found = layers.Get(layer);
    if (!found) return 1;
    // Changed is called while the scenes still list the layer, as in DetachLayer.
    found->Changed();
    for (const auto& [handle, scene] : scenes) std::erase(scene.object->layers, layer);
    // An index refers to its layer, so those of this layer must go before the layer does. They are
    // compared by address, which finds them whatever key they are stored under.
    std::erase_if(indexes, [found](const auto& i) { return &i.second->layer == found; });
    layers.Remove(layer);
    return 0;
}

// A negative handle names the index that belongs to a layer, so -5 is that of layer 5. Other
// handles are just looked up.
IDxIndex* Context_s::GetIndex(int index) {
    if (index < 0) {  // made when first asked for
        Layer_c* layer = layers.Get(-index);
        // Layers of kind 4 and 7 have no index of their own.
        if (!layer || layer->kind == 4 || layer->kind == 7) return nullptr;
        if (!indexes.contains(index)) indexes[index] = std::make_unique<Index_c>(*layer, index);
    }
    const auto found = indexes.find(index);
    return found == indexes.end() ? nullptr : found->second.get();
}

// Scenes

int Context_s::CreateScene(int kind, int* scene, const char* file, int line) {
    if (kind != 1) return 1;
    scenes.Add(scene, std::make_unique<Scene_c>(), file, line);
    return 0;
}

int Context_s::DeleteScene(int scene) {
    // Windows hold the scene by handle. A scene context belongs to its scene, so both handles are
    // cleared together.
    for (const auto& [handle, window] : windows)
        if (window.object->scene == scene) {
            window.object->scene = window.object->sceneContext = 0;
            window.object->Touch();
        }
    return scenes.Remove(scene) ? 0 : 1;
}

int Context_s::CreateSceneContext(int scene, int* sceneContext, const char* file, int line) {
    Scene_c* found = scenes.Get(scene);
    if (!found) return 1;
    // Scene contexts are stored inside their scene: it takes both handles to find one, and
    // deleting the scene deletes them too.
    found->contexts.Add(sceneContext, std::make_unique<SceneContext_c>(*this), file, line);
    return 0;
}

int Context_s::DeleteSceneContext(int scene, int sceneContext) {
    Scene_c* found = scenes.Get(scene);
    if (!found || !found->contexts.Remove(sceneContext)) return 1;
    // Reached after a successful removal, so a wrong handle leaves the windows as they were.
    for (const auto& [handle, window] : windows)
        if (window.object->scene == scene && window.object->sceneContext == sceneContext) window.object->SetSceneContext(0);
    return 0;
}

// Gives null when either handle is unknown, so callers need just one test for both.
SceneContext_c* Context_s::SceneContext(int scene, int sceneContext) const {
    const Scene_c* found = scenes.Get(scene);
    return found ? found->contexts.Get(sceneContext) : nullptr;
}

int Context_s::AttachLayer(int scene, int layer) {
    Scene_c* found = scenes.Get(scene);
    // A scene lists a layer at most once; attaching it again fails.
    if (!found || !layers.Get(layer) || std::ranges::count(found->layers, layer)) return 1;
    found->layers.push_back(layer);
    // Called after the layer is listed, whereas DetachLayer calls it before the layer is taken
    // off: both times the scene still counts it among its own.
    layers.Get(layer)->Changed();
    return 0;
}

int Context_s::DetachLayer(int scene, int layer) {
    Scene_c* found = scenes.Get(scene);
    if (!found || !std::ranges::count(found->layers, layer)) return 1;
    layers.Get(layer)->Changed();
    std::erase(found->layers, layer);
    return 0;
}

int Context_s::GetLayers(int scene, int* out, int room, int* count) {
    const Scene_c* found = scenes.Get(scene);
    if (!found) return 1;
    *count = int(found->layers.size());
    // Copies no more than there is room for, while count tells the full number. With three layers
    // and room for 2, two handles are written and count is 3; room 0 just asks for the number.
    std::copy_n(found->layers.begin(), std::clamp(room, 0, *count), out);
    return 0;
}

// Devices

int Context_s::CreateDevice(int kind, int* device, const char* file, int line) {
    if (kind < 1 || kind > 4) return 1;
    devices.Add(device, std::make_unique<Device_c>(kind), file, line);
    return 0;
}

int Context_s::DeleteDevice(int device) {
    // The renderers go with their device, so a window loses both handles.
    for (const auto& [handle, window] : windows)
        if (window.object->device == device) window.object->device = window.object->renderer = 0;
    return devices.Remove(device) ? 0 : 1;
}

int Context_s::CreateRenderer(int device, int* renderer, const char* file, int line) {
    Device_c* found = devices.Get(device);
    if (!found) return 1;
    Renderer_c* made = found->renderers.Add(renderer, std::make_unique<Renderer_c>(), file, line);
    // Decided once, from the kind of the device: GetInterface and DrawScene both go by it.
    made->picks = found->kind == 3;
    // The settings need the context to find the windows that must be drawn again.
    made->settings.context = this;
    return 0;
}

int Context_s::DeleteRenderer(int device, int renderer) {
    Device_c* found = devices.Get(device);
    if (!found || !found->renderers.Remove(renderer)) return 1;
    // Renderers are stored inside their device, so the device handle has to match as well.
    for (const auto& [handle, window] : windows)
        if (window.object->device == device && window.object->renderer == renderer) window.object->device = window.object->renderer = 0;
    return 0;
}

Renderer_c* Context_s::Renderer(int device, int renderer) const {
    const Device_c* found = devices.Get(device);
    return found ? found->renderers.Get(renderer) : nullptr;
}

// The interfaces are members of the renderer and live no longer than it does. A picking renderer
// answers to kinds 2 and 5, another to 2, 7 and 8; anything else gives null.
IDxInterface* Renderer_c::GetInterface(int kind) {
    if (kind == 2) return &camera;
    if (picks) return kind == 5 ? &picker : nullptr;
    if (kind == 7) return &frame;
    return kind == 8 ? &settings : nullptr;
}

void Renderer_c::Settings_s::Touch() {
    // The settings do not know their renderer. Windows are matched by comparing the address of
    // their renderer's settings with this one.
    context->Touch([this](const Window_c& w) {
        const Renderer_c* renderer = context->Renderer(w.device, w.renderer);
        return renderer && &renderer->settings == this;
    });
}

int Renderer_c::Settings_s::SetBackground(int w, int h, const unsigned char* colours) {
    // Each side may be 1 to 64. A refused call leaves the former background in place.
    if (std::min(w, h) < 1 || std::max(w, h) > 64 || !colours) return 1;
    width = w;
    height = h;
    // The colours are copied at four bytes each, so the caller may free them: a grid of 2 by 2
    // takes 16 bytes.
    rgba.assign(colours, colours + size_t(w) * h * 4);
    Touch();
    return 0;
}

int Renderer_c::Settings_s::SetSwitch(char which, bool on) {
    if (which < 'A' || which > 'C') return 1;
    // A is element 0, which the picture reads for its frame; B and C are elements 1 and 2.
    switches[which - 'A'] = on;
    Touch();
    return 0;
}

int Renderer_c::Camera_s::SetView(DxPoint_s position, DxPoint_s direction, DxPoint_s up, double n, double f) {
    // All is tested before anything is stored, so a refused view changes nothing. A direction of
    // length zero points nowhere.
    if (!IsUsable(position) || !IsUsable(direction) || !IsUsable(up) || geometry::Length(direction) == 0) return 10;
    camera.position = position;
    camera.direction = direction;
    camera.up = up;
    near = n;
    far = f;
    return 0;
}

// Views, windows, interactors

int Context_s::CreateView(int kind, int* view, const char* file, int line) {
    if (kind < 1 || kind > 3) return 1;
    views.Add(view, std::make_unique<View_c>(*this, views.Next(), kind), file, line);
    return 0;
}

int Context_s::DeleteView(int view) {
    // The window stays and merely has no view until it is given another.
    for (const auto& [handle, window] : windows)
        if (window.object->view == view) window.object->view = 0;
    return views.Remove(view) ? 0 : 1;
}

int Context_s::CreateWindow(int* window, const char* file, int line) {
    windows.Add(window, std::make_unique<Window_c>(*this, windows.Next()), file, line);
    return 0;
}

int Context_s::DeleteWindow(int window) {
    // Interactors point back to their window by handle and must let go of it first.
    for (const auto& [handle, interactor] : interactors)
        if (interactor.object->window == window) interactor.object->window = 0;
    return windows.Remove(window) ? 0 : 1;
}

// Searches all windows and gives the first that has this view, or null when it is in none.
Window_c* Context_s::WindowOf(int view) const {
    for (const auto& [handle, window] : windows)
        if (window.object->view == view) return window.object.get();
    return nullptr;
}

int Context_s::CreateInteractor(int kind, int* interactor, const char* file, int line) {
    if (kind != 1) return 1;
    interactors.Add(interactor, std::make_unique<Interactor_c>(*this, interactors.Next()), file, line);
    return 0;
}

int Context_s::DeleteInteractor(int interactor) {
    // The link is held on both sides; here the window's half is cleared, in DeleteWindow the
    // interactor's.
    for (const auto& [handle, window] : windows)
        if (window.object->interactor == interactor) window.object->interactor = 0;
    return interactors.Remove(interactor) ? 0 : 1;
}

// Textures

static bool everyWindow(const Window_c&) { return true; }

Texture_s::~Texture_s() {
    // The texture owns its raster and, once uploaded, its counterpart on the graphics side; both
    // end here.
    ras_destroy(raster);
    if (gpu) ForgetTexture(gpu);
}

int Context_s::CreateResourceManager(int kind, int* manager, const char* file, int line) {
    if (kind != 1) return 1;
    managers.Add(manager, std::make_unique<ResourceManager_c>(*this), file, line);
    return 0;
}

int Context_s::DeleteResourceManager(int manager) { return managers.Remove(manager) ? 0 : 1; }

int ResourceManager_c::GetTexture(const char* file, int* texture) {
    // A file is loaded once, and later calls get the same handle. Names are compared as written,
    // so two spellings of one path make two textures.
    for (const auto& [handle, known] : context.textures)
        if (known.file == file) {
            *texture = handle;
            return 0;
        }
    // MakeTiles gets the first try at the name; what it does not make is opened as an image.
    ras_image_s* raster = MakeTiles(file);
    if (!raster) raster = ras_open(file, 0);
    if (!raster) return 1;
    // The handle is drawn just after loading has succeeded, so a failure uses up no number.
    Texture_s& made = context.textures[*texture = ++context.lastTexture];
    made.raster = raster;
    made.file = file;
    return 0;
}

int ResourceManager_c::CreateTexture(int format, int width, int height, const void* pixels, int* texture) {
    // Format 1 is one grey byte for a pixel, 2 is three bytes and 3 is four. A wrong format or
    // missing pixels end in the same null as a failed ras_create.
    ras_image_s* raster = format >= 1 && format <= 3 && pixels ? ras_create(width, height, format == 3 ? 32 : 24, 0) : nullptr;
    if (!raster) return 1;
    const auto* from = static_cast<const unsigned char*>(pixels);
    unsigned char* to = ras_pixels(raster);
    // Each grey byte is written three times, as the raster has 24 bits: 100 becomes 100, 100, 100.
    if (format == 1)  // grey
        for (int i = 0; i < width * height; ++i, to += 3) to[0] = to[1] = to[2] = from[i];
    else
        std::copy_n(from, size_t(width) * height * (format == 3 ? 4 : 3), to);
    context.textures[*texture = ++context.lastTexture].raster = raster;
    return 0;
}

int ResourceManager_c::DeleteTexture(int texture) {
    const auto found = context.textures.find(texture);
    if (found == context.textures.end()) return 1;
    // It is not recorded which windows use a texture, so all of them are drawn again.
    if (found->second.gpu) context.Touch(everyWindow);  // else no picture shows it
    context.textures.erase(found);
    return 0;
}

int ResourceManager_c::SetTextureMode(int texture, int mode) {
    const auto found = context.textures.find(texture);
    // Modes 1 and 2 are accepted; with another the texture keeps the one it has.
    if (found == context.textures.end() || mode < 1 || mode > 2) return 1;
    found->second.mode = mode;
    if (found->second.gpu) context.Touch(everyWindow);
    return 0;
}

// Everything

Pixels_s Context_s::PixelsOf(int scene, int sceneContext) {
    // Takes the first camera that shows this scene in this scene context, so a pick judges sizes
    // as on the screen. Camera 0 goes by the window's own handles, the others by theirs. If no
    // camera shows it, the result is empty.
    for (const auto& [handle, window] : windows)
        for (const auto& [camera, content] : window.object->cameras)
            if (camera ? content.scene == scene && content.sceneContext == sceneContext
                       : window.object->scene == scene && window.object->sceneContext == sceneContext)
                return window.object->ProjectorOf(camera);
    return {};
}

// Tells the listener what the main camera of a window sees, without drawing anything.
int Context_s::Look(int handleOfWindow) {
    Window_c* window = windows.Get(handleOfWindow);
    if (!window) return 1;
    const Projector_c projector = window->ProjectorOf(0);
    const DxRectangle_s all{projector.left, projector.top, projector.left + projector.width, projector.top + projector.height};
    Announce(window->scene, window->sceneContext, projector.VolumeOf(all), projector);
    return 0;
}

// The sight passed on holds references to the arguments and is itself a temporary, so the listener
// may use it just during the call.
void Context_s::Announce(int scene, int sceneContext, const Volume_s& volume, const Pixels_s& pixels) const {
    struct Sight_s final : IDxSight {
        Sight_s(const Volume_s& v, const Pixels_s& p) : volume(v), pixels(p) {}
        bool Touches(DxPoint_s low, DxPoint_s high) const override { return volume.Touches({low, high}); }
        double Pixel(DxPoint_s at) const override {
            // The size of a pixel depends on the depth, measured from the eye along the view
            // direction. Without a projector, as in a pick, the answer is 0.
            return pixels ? pixels->Pixel(geometry::Dot(at - pixels->position, pixels->direction)) : 0;
        }
        const Volume_s& volume;
        const Pixels_s& pixels;
    };
    if (sightListener) sightListener(handle, scene, sceneContext, Sight_s(volume, pixels));
}

void Context_s::Touch(const std::function<bool(const Window_c&)>& isConcerned) {
    for (const auto& [number, window] : windows)
        if (isConcerned(*window.object)) window.object->Touch();
}

std::string Context_s::Dump() {
    std::string text;
    const auto number = [](double v) {
        char digits[32];
        // The test turns minus zero into zero, so that "-0" does not appear. Five significant
        // digits are kept: 1234.567 becomes 1234.6.
        std::snprintf(digits, sizeof digits, "%.5g", v == 0 ? 0 : v);
        return std::string(digits);
    };
    const auto point = [&](DxPoint_s p) { return number(p.x) + "," + number(p.y) + "," + number(p.z); };
    // What a layer gives for an object can depend on the pixel size; a fixed metre for a pixel
    // makes the text independent of the windows.
    Camera_s metreForPixel;
    metreForPixel.scale = 1;
    const Projector_c fromAbove(metreForPixel, 0, 0, 1, 1);
    for (const auto& [layerHandle, layer] : layers) {
        text += "layer " + std::to_string(layerHandle) + " kind " + std::to_string(layer.object->kind) + "\n";
        std::vector<int> all = layer.object->All();
        // Sorted, so that the text does not hang on the order in which the layer lists its
        // objects.
        std::ranges::sort(all);
        for (const int object : all) {
            const Item_s item = layer.object->Get(object, fromAbove);
            text += "  object " + std::to_string(object) + " material " + std::to_string(item.material);
            // An object without geometry at this scale is listed with its material and indexes
            // alone.
            if (item.geometry)
                text += " triangles " + std::to_string(item.geometry.shape->triangles.size() / 3) + " lines " +
                        std::to_string(item.geometry.shape->lines.size()) + " from " + point(item.box.min) + " to " + point(item.box.max);
            for (const int index : layer.object->IndexesOf(object)) text += " in " + std::to_string(index);
            text += "\n";
        }
    }
    for (const auto& [sceneHandle, scene] : scenes) {
        text += "scene " + std::to_string(sceneHandle) + " layers";
        for (const int layer : scene.object->layers) text += " " + std::to_string(layer);
        text += "\n";
    }
    for (const auto& [windowHandle, window] : windows) {
        const Window_c& w = *window.object;
        text += "window " + std::to_string(windowHandle) + " view " + std::to_string(w.view) + " scene " + std::to_string(w.scene) + "\n";
        for (const auto& [camera, c] : w.cameras)
            text += "  camera " + std::to_string(camera) + (c.projection == 1 ? " perspective" : " orthogonal") + " at " +
                    point(c.position) + " towards " + point(c.direction) + " up " + point(c.up) + "\n";
    }
    return text;
}

bool Root_c::CreateContext(int* context, const char* file, int line) {
    contexts.Add(context, std::make_unique<Context_s>(*this, contexts.Next()), file, line);
    return true;
}

int Root_c::DeleteContext(int context) { return contexts.Remove(context) ? 0 : 1; }

void Root_c::ReportAlive() {
    // Works for any of the handle stores, as their entries all carry the file and line given at
    // creation.
    const auto report = [this](const char* what, const auto& all) {
        for (const auto& [handle, kept] : all)
            runtime->printf("Not deleted: %s %d, created at %s(%d)\n", what, handle, kept.by.file.c_str(), kept.by.line);
    };
    for (const auto& [handle, context] : contexts) {
        const Context_s& c = *context.object;
        report("layer", c.layers);
        report("scene", c.scenes);
        for (const auto& [sceneHandle, scene] : c.scenes) report("scene context", scene.object->contexts);
        report("device", c.devices);
        for (const auto& [device, content] : c.devices) report("renderer", content.object->renderers);
        report("view", c.views);
        report("window", c.windows);
        report("interactor", c.interactors);
        report("resource manager", c.managers);
    }
    // The contexts come last, after the contents of each.
    report("context", contexts);
}

}  // namespace lumora

using lumora::Root_c;

#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT const char* getLumoraVersion() { return "lumora-200 ABI Version 2"; }

// The caller holds the root until it passes it to shutdownLumora. Null is the answer when either
// argument is missing.
EXPORT IDxRoot* initializeLumora(IDxCRT* runtime, IDxTabraDb* tables) {
    if (!runtime || !tables) return nullptr;
    auto* root = new Root_c;
    root->runtime = runtime;
    return root;
}

EXPORT void shutdownLumora(IDxRoot* root) {
    if (!root) return;
    auto* all = static_cast<Root_c*>(root);
    // The report has to come before the deletion, or nothing would be left to list.
    all->ReportAlive();
    std::vector<int> contexts;
    // The handles are gathered first, because DeleteContext removes entries from the very store
    // that the loop walks through.
    for (const auto& [handle, context] : all->contexts) contexts.push_back(handle);
    for (const int context : contexts) all->DeleteContext(context);
    delete all;
}

EXPORT int attachLumoraPresenter(IDxRoot* root, IDxPresenter* presenter) {
    if (!root) return 1;
    static_cast<Root_c*>(root)->presenter = presenter;
    return 0;
}

EXPORT int renderLumoraView(IDxRoot* root, int context, int view, int width, int height, unsigned char* rgb) {
    // Each step yields null when the one before did, so the single test below catches a wrong
    // root, context or view, and also a view that is in no window.
    lumora::Context_s* found = root ? static_cast<Root_c*>(root)->contexts.Get(context) : nullptr;
    lumora::View_c* shown = found ? found->views.Get(view) : nullptr;
    lumora::Window_c* window = shown ? found->WindowOf(view) : nullptr;
    // The buffer must hold width * height * 3 bytes. The limit on the sides keeps width * height
    // within an int: 16384 * 16384 is 268435456.
    if (!window || !rgb || std::min(width, height) < 1 || std::max(width, height) > 16384) return 1;
    return lumora::RenderView(*window, *shown, width, height, rgb) ? 0 : 1;
}

EXPORT const char* dumpLumora(IDxRoot* root, int context) {
    lumora::Context_s* found = root ? static_cast<Root_c*>(root)->contexts.Get(context) : nullptr;
    if (!found) return "";
    // The text is kept in the root, so the pointer returned is good until the next dump or the
    // shutdown; the caller must not free it.
    static_cast<Root_c*>(root)->dump = found->Dump();
    return static_cast<Root_c*>(root)->dump.c_str();
}

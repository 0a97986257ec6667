/*
 * Starts and stops the rendering kit by a count, and creates, finds and deletes the objects inside
 * its contexts by number. A call goes from the kit's root to the context and from there to the
 * object; a gap anywhere on that path gives a null pointer or an error code. Small templates carry
 * this pattern, and the public functions add the error code that suits the kind of object. Some
 * also keep tables elsewhere in step, such as planes of picking renderers, hosts of views and
 * handlers of interactors. dzx_init must come first, since without a root there are no contexts.
 */
#include "view/kit/dzx_context.h"

#include <cstdlib>

#include "os/input.h"
#include "view/kit/dx3d_loader.h"
#include "view/kit/dx3d_memory.h"
#include "view/kit/dzx_access.h"
#include "view/kit/dzx_bitmaps.h"
#include "view/kit/dzx_hosts.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_picker.h"
#include "view/kit/dzx_pictures.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_windows.h"

using dzx::Result;

namespace {

constexpr int leftShift = 160, leftControl = 162;
// Callers of dzx_createdevice know this kind as 2; the kit's own number is what Kind() answers, so
// comparisons with it need this one.
constexpr int pickingDevice = 3;  // as the kit counts

// Starts not yet matched by a dzx_exit. The kit is taken down on the step from 1 to 0.
int starts = 0;

// Registered once for each start, so it may run several times as the process ends. After two
// starts and one dzx_exit it runs twice: the first run takes the kit down, the second finds 0 and
// does nothing more. Hosts are abandoned before dzx_exit gets to drop them, and only while a start
// is still open.
void stopAtExit() {
    if (starts > 0) dzx_abandonhosts();
    dzx_exit();
}

// The handle types come from the member pointer as well as from the arguments, so both must match.
// A missing context gives null, just as a missing object does.
template <class Object, class... Handles>
Object* lookUp(int context, Object* (IDxContext::*get)(Handles...), Handles... handles) {
    IDxContext* found = dzx_getcontext(context);
    return found ? (found->*get)(handles...) : nullptr;
}

// A missing context is reported as such; the code in refused is handed to the translation of the
// kit's answer, which lets each caller choose what a refusal is called.
template <class Operation, class... Arguments>
int inContext(int context, int refused, Operation operation, Arguments... arguments) {
    IDxContext* found = dzx_getcontext(context);
    return found ? Result((found->*operation)(arguments...), refused) : DZ_ERROR_NO_CONTEXT;
}

// The kit's creating methods take the file and line of the caller last, after their own arguments.
// The place must come from the public function's default argument; taking it here would name this
// file for every object.
template <class Operation, class... Arguments>
int create(int context, int refused, dzxPlace_t place, Operation operation, Arguments... arguments) {
    return inContext(context, refused, operation, arguments..., place.file_name(), int(place.line()));
}

int deleteExisting(int context, const void* object, int missing, int (IDxContext::*operation)(int), int handle) {
    // With no context the object is null too, so the context is tested first: that case falls
    // through to inContext and becomes DZ_ERROR_NO_CONTEXT, not the code for a missing object.
    return dzx_getcontext(context) && !object ? missing : inContext(context, DZ_ERROR_FAILED, operation, handle);
}

// The scene is tested before the layer, and each has its own code. A missing context has no scene
// either, so it comes back as DZ_ERROR_NO_SCENE.
int changeLayers(int context, int scene, int layer, int (IDxContext::*operation)(int, int)) {
    if (!dzx_getscene(context, scene)) return DZ_ERROR_NO_SCENE;
    return dzx_getlayer(context, layer) ? inContext(context, DZ_ERROR_FAILED, operation, scene, layer) : DZ_ERROR_NO_LAYER;
}

void setDefaultLights(int context, int scene, int sceneContext) {
    dzx_scenecontextsetambient(context, scene, sceneContext, {0.2f, 0.2f, 0.2f});
    // Creates a light, gives it kind and colour, and returns its number. As it runs as an argument
    // of the calls below, the light exists before its direction or position is set.
    const auto addLight = [&](int kind, dzxColour_s colour) {
        int light = 0;
        dzx_scenecontextaddlight(context, scene, sceneContext, &light);
        dzx_scenecontextsetlightkind(context, scene, sceneContext, light, kind);
        dzx_scenecontextsetlightcolour(context, scene, sceneContext, light, colour);
        return light;
    };
    dzx_scenecontextsetlightdirection(context, scene, sceneContext, addLight(2, {0.2f, 0.2f, 0.4f}), {-0.7, -0.7, -0.7});
    dzx_scenecontextsetlightposition(context, scene, sceneContext, addLight(1, {0.8f, 0.8f, 0.6f}), {5, 2, 2});
}

}  // namespace

int dzx_init(int mode) {
    // Only the first start loads anything, so the mode of later starts has no effect while the kit
    // is running.
    if (starts++ == 0) {
        IMemoryHandler* memory = dx3dChosenMemoryHandler();
        // The handler is reset before it is handed to the kit, which must not yet hold memory from
        // it.
        if (memory) memory->reset();
        // For mode 2 the keys are read at this moment only; pressing them later does not switch
        // the check on.
        const bool checksMemory = mode == 1 || (mode == 2 && os::GetKeyState(leftShift) && os::GetKeyState(leftControl));
        dx3dStartRendering(checksMemory, mode == 3, memory);
        dzx_createplanecache();
        dzx_attachpicturelistener();
    }
    std::atexit(stopAtExit);
    return DZ_ERROR_OK;
}

int dzx_exit() {
    if (starts == 0) return DZ_ERROR_FAILED;
    if (--starts > 0) return DZ_ERROR_OK;
    // What depends on the kit is dropped while the kit is still running. Stopping comes after
    // that, and the heaps go last, because the kit was started with this memory handler and may
    // use its memory until it has stopped.
    dzx_dropwindowevents();
    dzx_drophosts();
    dzx_dropbitmaps();
    dzx_dropinteractorhandlers();
    dzx_dropplanecache();
    dx3dStopRendering();
    if (IMemoryHandler* memory = dx3dChosenMemoryHandler()) memory->destroyHeaps();
    return DZ_ERROR_OK;
}

int dzx_createcontext(int* context, dzxPlace_t place) {
    if (!dx3dRoot()) return DZ_ERROR_FAILED;
    *context = 0;
    // A non-zero answer means success here, so it is tested directly and does not pass through
    // Result. Without a root the function has already returned, leaving the handle untouched.
    return dx3dRoot()->CreateContext(context, place.file_name(), int(place.line())) ? DZ_ERROR_OK : DZ_ERROR_FAILED;
}

// Finding the context also proves that there is a root to call.
int dzx_deletecontext(int context) { return dzx_getcontext(context) ? Result(dx3dRoot()->DeleteContext(context)) : DZ_ERROR_NO_CONTEXT; }

// Lookups

IDxContext* dzx_getcontext(int context) {
    // The root is null when no kit is running; this test is what lets the other lookups fail
    // softly.
    IDxRoot* root = dx3dRoot();
    return root ? root->GetContext(context) : nullptr;
}

IDxLayer* dzx_getlayer(int context, int layer) { return lookUp(context, &IDxContext::GetLayer, layer); }
IDxIndex* dzx_getindex(int context, int index) { return lookUp(context, &IDxContext::GetIndex, index); }
IDxScene* dzx_getscene(int context, int scene) { return lookUp(context, &IDxContext::GetScene, scene); }

IDxSceneContext* dzx_getscenecontext(int context, int scene, int sceneContext) {
    return lookUp(context, &IDxContext::GetSceneContext, scene, sceneContext);
}

IDxInteractor* dzx_getinteractor(int context, int interactor) { return lookUp(context, &IDxContext::GetInteractor, interactor); }
IDxDevice* dzx_getdevice(int context, int device) { return lookUp(context, &IDxContext::GetDevice, device); }
IDxRenderer* dzx_getrenderer(int context, int device, int renderer) { return lookUp(context, &IDxContext::GetRenderer, device, renderer); }
IDxView* dzx_getview(int context, int view) { return lookUp(context, &IDxContext::GetView, view); }
IDxWindow* dzx_getwindow(int context, int window) { return lookUp(context, &IDxContext::GetWindow, window); }

int dzx_checkobject(const void* object, int code) { return object ? DZ_ERROR_OK : code; }

// Creation. The kit itself refuses the kinds that do not exist.

int dzx_createobjlibrarylayer(int context, int* layer, dzxPlace_t place) {
    return create(context, DZ_ERROR_NO_LAYER, place, &IDxContext::CreateLayer, dzx::objectLibrary.kind, layer);
}

int dzx_createsymbollibrarylayer(int context, int* layer, dzxPlace_t place) {
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateLayer, dzx::symbolLibrary.kind, layer);
}

int dzx_createmodelobjectlayer(int context, int* layer, dzxPlace_t place) {
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateLayer, dzx::modelObjects.kind, layer);
}

int dzx_createrebarlayer(int context, int* layer, dzxPlace_t place) {
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateLayer, dzx::rebars.kind, layer);
}

int dzx_createinteractor(int context, int kind, int* interactor, dzxPlace_t place) {
    return create(context, DZ_ERROR_INTERACTOR, place, &IDxContext::CreateInteractor, kind, interactor);
}

int dzx_createdevice(int context, int kind, int* device, dzxPlace_t place) {
    // Indexed by the caller's kind less 1: kinds 1 and 4 stay as they are, 2 becomes the kit's 3
    // and 3 becomes its 2. The range test below must stay ahead of the indexing.
    constexpr int kitKinds[] = {1, pickingDevice, 2, 4};
    if (!dzx_getcontext(context)) return DZ_ERROR_NO_CONTEXT;
    if (kind < 1 || kind > 4) {
        *device = 0;
        return DZ_ERROR_FAILED;
    }
    return create(context, DZ_ERROR_RENDERING_DEVICE, place, &IDxContext::CreateDevice, kitKinds[kind - 1], device);
}

int dzx_createrenderer(int context, int device, int* renderer, dzxPlace_t place) {
    *renderer = 0;
    const int result = create(context, DZ_ERROR_RENDERING_DEVICE, place, &IDxContext::CreateRenderer, device, renderer);
    // Picking renderers are entered in the plane cache, and only after the renderer exists, as its
    // number is part of the entry. dzx_deleterenderer takes the entry out again.
    if (result == DZ_ERROR_OK && dzx_getdevice(context, device)->Kind() == pickingDevice) dzx_registerplanes(context, device, *renderer);
    return result;
}

int dzx_createscene(int context, int kind, int* scene, dzxPlace_t place) {
    *scene = 0;
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateScene, kind, scene);
}

int dzx_createscenecontext(int context, int scene, int* sceneContext, dzxPlace_t place) {
    const int result = create(context, DZ_ERROR_NO_SCENE, place, &IDxContext::CreateSceneContext, scene, sceneContext);
    // The lights need the number of the new scene context, so they follow a successful creation.
    // Their own failures do not change the result.
    if (result == DZ_ERROR_OK) setDefaultLights(context, scene, *sceneContext);
    return result;
}

int dzx_createresourcemanager(int context, int kind, int* manager, dzxPlace_t place) {
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateResourceManager, kind, manager);
}

int dzx_createview(int context, int kind, int* view, dzxPlace_t place) {
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateView, kind, view);
}

int dzx_createwindow(int context, int kind, int* window, dzxPlace_t place) {
    // Other kinds create nothing but still answer DZ_ERROR_OK, so a caller must look at the
    // handle: 0 means that there is no window.
    if (kind != 1) {
        *window = 0;
        return DZ_ERROR_OK;
    }
    return create(context, DZ_ERROR_FAILED, place, &IDxContext::CreateWindow, window);
}

// Deletion

int dzx_deletelayer(int context, int layer) { return inContext(context, DZ_ERROR_FAILED, &IDxContext::DeleteLayer, layer); }

int dzx_deleteinteractor(int context, int interactor) {
    // The handler goes first, so it does not outlive its interactor; this happens even if the
    // deletion is then refused.
    dzx_dropinteractorhandler(context, interactor);
    return deleteExisting(context, dzx_getinteractor(context, interactor), DZ_ERROR_INTERACTOR, &IDxContext::DeleteInteractor, interactor);
}

int dzx_deleterenderingdevice(int context, int device) {
    return inContext(context, DZ_ERROR_RENDERING_DEVICE, &IDxContext::DeleteDevice, device);
}

int dzx_deleterenderer(int context, int device, int renderer) {
    dzx_unregisterplanes(context, device, renderer);
    return inContext(context, DZ_ERROR_RENDERER, &IDxContext::DeleteRenderer, device, renderer);
}

int dzx_deletescene(int context, int scene) { return inContext(context, DZ_ERROR_FAILED, &IDxContext::DeleteScene, scene); }

int dzx_deletescenecontext(int context, int scene, int sceneContext) {
    return inContext(context, DZ_ERROR_SCENE_CONTEXT, &IDxContext::DeleteSceneContext, scene, sceneContext);
}

int dzx_deleteresourcemanager(int context, int manager) {
    return inContext(context, DZ_ERROR_FAILED, &IDxContext::DeleteResourceManager, manager);
}

int dzx_deleteview(int context, int view) {
    // The host is dropped while the view still exists, and before the check whether there is such
    // a view.
    dzx_drophost(context, view);
    return deleteExisting(context, dzx_getview(context, view), DZ_ERROR_NO_VIEW, &IDxContext::DeleteView, view);
}

int dzx_deletewindow(int context, int window) {
    return deleteExisting(context, dzx_getwindow(context, window), DZ_ERROR_NO_WINDOW, &IDxContext::DeleteWindow, window);
}

// Layers of scenes

int dzg_sceneattachlayer(int context, int scene, int layer) { return changeLayers(context, scene, layer, &IDxContext::AttachLayer); }
int dzg_scenedetachlayer(int context, int scene, int layer) { return changeLayers(context, scene, layer, &IDxContext::DetachLayer); }

int dzx_layergetkind(int context, int layer, int* kind) {
    IDxLayer* found = dzx_getlayer(context, layer);
    if (!found) return DZ_ERROR_NO_LAYER;
    if (found->Kind() == 0) {
        *kind = 0;
        return DZ_ERROR_FAILED;
    }
    // The kit counts layer kinds one higher: its 2 is object library, 1 for the caller, and its 7
    // is bolts, 6 for the caller. With a kind of 1 or above 8 the output keeps its former value,
    // so callers should set it first.
    if (found->Kind() >= 2 && found->Kind() <= 8) *kind = found->Kind() - 1;
    return DZ_ERROR_OK;
}

const char* dzx_dump(int context) {
    // The export is looked up by name at each call, and the cast must match its real signature. A
    // kit without it gives an empty text, not null.
    auto* dump = reinterpret_cast<dumpLumora_t*>(dx3dFindExport("dumpLumora"));
    return dump ? dump(dx3dRoot(), context) : "";
}

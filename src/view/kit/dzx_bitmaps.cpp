/*
 * Renders scenes into bitmaps that belong to no visible screen window. A bitmap is a view paired
 * with a window of its own, and a table finds that window from the context and view. Camera,
 * renderer and scene are set on the window, while size, depth, tile, rendering and output go to
 * the view's bitmap interface. A bitmap must be created here before most calls accept its view,
 * and needs a renderer and a scene context to be drawn.
 */
#include "view/kit/dzx_bitmaps.h"

#include <map>

#include "os/picture.h"
#include "pixela/raster.h"
#include "view/kit/dzx_access.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_renderers.h"
#include "view/kit/dzx_windows.h"

namespace {

using Bitmap_t = IDxViewInterfaceBitmapWin32;

struct Bitmap_s {
    int window = 0, device = 0, renderer = 0;
};

int toClipboard(int, int width, int height, const unsigned char* rgb) {
    // Three bytes per pixel without padding between rows. The cast comes first so that the product
    // is not computed as int: 40000 by 20000 pixels take 2400000000 bytes, more than a 32-bit int
    // holds.
    os::SetClipboardPicture(width, height, {rgb, rgb + size_t(width) * height * 3});
    return 0;
}

std::map<std::pair<int, int>, Bitmap_s> bitmaps;  // by context and view
// One receiver for all bitmaps of all contexts.
dzxBitmapOutput_t* output = toClipboard;

Bitmap_s* find(int context, int view) {
    const auto found = bitmaps.find({context, view});
    return found == bitmaps.end() ? nullptr : &found->second;
}

template <class Operation, class... Arguments>
int call(int context, int view, Operation operation, Arguments... arguments) {
    // The view must be in the table as well as offer the interface; either lack gives
    // DZ_ERROR_NO_VIEW, and a refusal by the kit gives DZ_ERROR_FAILED.
    Bitmap_t* bitmap = find(context, view) ? dzx::Ask(dzx_getview(context, view), dzx::viewBitmap) : nullptr;
    return dzx::Call(bitmap, DZ_ERROR_NO_VIEW, operation, arguments...);
}

template <class T>
int setCamera(int context, int view, int (*set)(int, int, int, T), T value) {
    // The view has no camera of its own here, so the value goes to the paired window. T is deduced
    // from both the setter and the value, so a mismatch does not compile.
    const Bitmap_s* bitmap = find(context, view);
    return bitmap ? set(context, bitmap->window, 0, value) : DZ_ERROR_FAILED;
}

int checkRenderer(int context, int view, int device, int renderer) {
    // A nonzero answer stops the caller. Passing this test also means that find() is not null,
    // which the callers rely on when they dereference it.
    if (!find(context, view)) return DZ_ERROR_FAILED;
    if (!dzx_getview(context, view)) return DZ_ERROR_NO_VIEW;
    return dzx_checkobject(dzx_getrenderer(context, device, renderer), DZ_ERROR_RENDERER);
}

}  // namespace

int dzx_bitmapcreate(int context, int* view, dzxPlace_t place) {
    int window = *view = 0;
    if (dzx_createview(context, 3, view, place) != DZ_ERROR_OK) return DZ_ERROR_NO_CONTEXT;
    if (dzx_createwindow(context, 1, &window, place) != DZ_ERROR_OK) {
        // Undoes the first half, so that a failure leaves neither a view behind nor its number
        // with the caller.
        dzx_deleteview(context, std::exchange(*view, 0));
        return DZ_ERROR_NO_WINDOW;
    }
    dzx_camerasetlodscale(context, window, 0, 10);
    dzx_windowsetview(context, window, *view);
    // Entered last, when both halves exist; device and renderer stay 0 until
    // dzx_bitmapsetrenderer.
    bitmaps[{context, *view}] = {window};
    return DZ_ERROR_OK;
}

int dzx_bitmapdelete(int context, int view) {
    // The record is taken out before the context is checked, so it does not linger when the
    // context is already gone.
    const auto bitmap = bitmaps.extract({context, view});
    if (!bitmap || !dzx_getcontext(context)) return DZ_ERROR_FAILED;
    dzx_deletewindow(context, bitmap.mapped().window);
    return dzx_deleteview(context, view);
}

int dzx_bitmapsetsize(int context, int view, int width, int height) { return call(context, view, &Bitmap_t::SetSize, width, height); }

int dzx_bitmapsetdepth(int context, int view, int kind) {
    // Kind 1 asks for 24, kind 2 for 16, and any other for 0.
    return call(context, view, &Bitmap_t::SetDepth, kind == 1 ? 24 : kind == 2 ? 16 : 0);
}

int dzx_bitmapsetrenderer(int context, int view, int device, int renderer) {
    if (const int missing = checkRenderer(context, view, device, renderer)) return missing;
    dzx_renderersetswitchb(context, device, renderer, false);
    Bitmap_s& bitmap = *find(context, view);
    // Remembered because dzx_bitmapdetachrenderer detaches this pair.
    bitmap.device = device;
    bitmap.renderer = renderer;
    return dzx_windowsetrenderingdevice(context, bitmap.window, device, renderer);
}

int dzx_bitmapdetachrenderer(int context, int view, int device, int renderer) {
    if (const int missing = checkRenderer(context, view, device, renderer)) return missing;
    if (!dzx::Ask(dzx_getrenderer(context, device, renderer), dzx::rendererFrame)) return DZ_ERROR_FAILED;
    const Bitmap_s& bitmap = *find(context, view);
    // The device and renderer passed in are only checked; what is detached is the pair remembered
    // by dzx_bitmapsetrenderer.
    dzx_windowdetachrenderingdevice(context, bitmap.window, bitmap.device, bitmap.renderer);
    return DZ_ERROR_OK;
}

int dzx_bitmapcopycamera(int context, int view, int source) {
    if (!find(context, view)) return DZ_ERROR_FAILED;
    if (!dzx::Ask(dzx_getwindow(context, source), dzx::windowCamera)) return DZ_ERROR_NO_WINDOW;
    // Reads one property from the source window and sets it on the bitmap's. T ties each getter to
    // a setter of the same type. A property that cannot be read is skipped and keeps its old
    // value, and the function still reports success.
    const auto copy = [&]<class T>(int (*get)(int, int, int, T*), int (*set)(int, int, int, T)) {
        if (T value{}; get(context, source, 0, &value) == DZ_ERROR_OK) setCamera(context, view, set, value);
    };
    copy(dzx_cameragetposition, dzx_camerasetposition);
    copy(dzx_cameragetdirection, dzx_camerasetdirection);
    copy(dzx_cameragetup, dzx_camerasetup);
    copy(dzx_cameragetprojection, dzx_camerasetprojection);
    copy(dzx_cameragetscale, dzx_camerasetscale);
    copy(dzx_cameragetfieldofview, dzx_camerasetfieldofview);
    copy(dzx_cameragetfogmode, dzx_camerasetfogmode);
    copy(dzx_cameragetfogstart, dzx_camerasetfogstart);
    copy(dzx_cameragetfogend, dzx_camerasetfogend);
    copy(dzx_cameragetfogparameter, dzx_camerasetfogparameter);
    copy(dzx_cameragetspherecentre, dzx_camerasetspherecentre);
    copy(dzx_cameragetsphereradius, dzx_camerasetsphereradius);
    return DZ_ERROR_OK;
}

int dzx_bitmapsetposition(int context, int view, DxPoint_s position) { return setCamera(context, view, dzx_camerasetposition, position); }
int dzx_bitmapsetdirection(int context, int view, DxPoint_s way) { return setCamera(context, view, dzx_camerasetdirection, way); }
int dzx_bitmapsetup(int context, int view, DxPoint_s up) { return setCamera(context, view, dzx_camerasetup, up); }
int dzx_bitmapsetscale(int context, int view, double scale) { return setCamera(context, view, dzx_camerasetscale, scale); }

int dzx_bitmapsettile(int context, int view, int left, int top, int wholeWidth, int wholeHeight) {
    return call(context, view, &Bitmap_t::SetTile, left, top, wholeWidth, wholeHeight);
}

int dzx_bitmaprender(int context, int view, int scene, int sceneContext) {
    if (!find(context, view)) return DZ_ERROR_FAILED;
    const int window = find(context, view)->window;
    // Checked before anything is attached, so a wrong scene or scene context leaves the window as
    // it was.
    if (!dzx_getscenecontext(context, scene, sceneContext)) return DZ_ERROR_FAILED;
    dzx_windowsetscene(context, window, scene);
    dzx_windowsetscenecontext(context, window, sceneContext);
    const int result = call(context, view, &Bitmap_t::Render);
    // Detached whether or not rendering worked, and the result of rendering is what the caller
    // gets. The scene itself stays set on the window.
    dzx_windowdetachscenecontext(context, window, sceneContext);
    return result;
}

int dzx_viewtoraster(int context, int view, ras_image_s** raster) {
    *raster = nullptr;
    // Asks the view directly and not through the table, so a view with this interface will do even
    // if it was not made by dzx_bitmapcreate.
    Bitmap_t* bitmap = dzx::Ask(dzx_getview(context, view), dzx::viewBitmap);
    int width = 0, height = 0;
    if (!bitmap || bitmap->GetSize(&width, &height) != 0) return DZ_ERROR_FAILED;
    ras_image_s* made = ras_create(width, height, 24, 16);
    // The span covers three bytes per pixel: 100 by 50 gives 15000. On success nothing here keeps
    // the raster, so freeing it falls to the caller.
    if (!made || bitmap->GetPixels({ras_pixels(made), size_t(width) * height * 3}) != 0) {
        ras_destroy(made);
        return DZ_ERROR_FAILED;
    }
    *raster = made;
    return DZ_ERROR_OK;
}

void dzx_bitmapsetoutput(dzxBitmapOutput_t* receiver) { output = receiver ? receiver : toClipboard; }

int dzx_bitmapoutput(int context, int view) { return dzx_bitmapoutputto(context, view, 0); }

int dzx_bitmapoutputto(int context, int view, int target) {
    // Handed over before each output, so a receiver changed by dzx_bitmapsetoutput also applies to
    // bitmaps made earlier. Its result is dropped; an unknown view is reported by the next call.
    call(context, view, &Bitmap_t::SetOutput, output);
    return call(context, view, &Bitmap_t::Output, target);
}

// Forgets the pairs but deletes neither windows nor views. Calls that look up the table refuse the
// old view numbers from then on.
void dzx_dropbitmaps() { bitmaps.clear(); }

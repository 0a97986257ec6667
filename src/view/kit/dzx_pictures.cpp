/*
 * Fetches pictures of views from the renderer through exports found by name, and passes its word
 * that a view has changed on to one listener.
 */
#include "view/kit/dzx_pictures.h"

#include "lumora/root.h"
#include "view/kit/dx3d_loader.h"
#include "view/kit/dzx_context.h"

namespace {

struct Presenter_s final : IDxPresenter {
    void OnDirty(int context, int view, const DxRectangle_s&) override {
        if (listener) listener(context, view);
    }
    // Empty means nobody listens. Only the presenter's address is handed out, so the listener can
    // be set or replaced before or after attaching.
    std::function<void(int context, int view)> listener;
} presenter;

}  // namespace

int dzx_viewgetpicture(int context, int view, int width, int height, unsigned char* rgb) {
    if (!dzx_getcontext(context)) return DZ_ERROR_NO_CONTEXT;
    if (!dzx_getview(context, view)) return DZ_ERROR_NO_VIEW;
    auto* render = reinterpret_cast<renderLumoraView_t*>(dx3dFindExport("renderLumoraView"));
    // A missing export and a nonzero answer from it both become DZ_ERROR_FAILED.
    return render && render(dx3dRoot(), context, view, width, height, rgb) == 0 ? DZ_ERROR_OK : DZ_ERROR_FAILED;
}

void dzx_setpicturelistener(std::function<void(int context, int view)> listener) { presenter.listener = std::move(listener); }

void dzx_attachpicturelistener() {
    if (auto* attach = reinterpret_cast<attachLumoraPresenter_t*>(dx3dFindExport("attachLumoraPresenter"))) attach(dx3dRoot(), &presenter);
}

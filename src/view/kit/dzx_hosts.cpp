/*
 * Keeps the list of kit views shown in dialog kit windows and owns the handler that ties a view to
 * its window. A view is first attached to a new handler and then registered; registering clears
 * out the host of the same window and that of the same view, so neither can be in the list twice.
 * Lookups go from window names to context and view, and dropping an entry destroys its handler.
 */
#include "view/kit/dzx_hosts.h"

#include <algorithm>
#include <vector>

#include "view/kit/view_control_handler.h"

namespace {

struct Hosted_s {
    std::string frame, subFrame;
    int context, view;
    std::unique_ptr<CDxViewControlHandlerFenestra> host;
};

std::vector<Hosted_s> hosted;  // a few

// Two passes, because the window and the view may be held by different entries: with view 1 in
// window P and view 2 in window Q, putting view 1 into Q removes both.
void makeRoom(const std::string& frame, const std::string& subFrame, int context, int view) {
    std::erase_if(hosted, [&](const Hosted_s& h) { return h.frame == frame && h.subFrame == subFrame; });
    dzx_drophost(context, view);
}

int host(int context, int view, const char* frame, const char* subFrame) {
    auto handler = std::make_unique<CDxViewControlHandlerFenestra>();
    // On failure the new handler dies here and registration is not reached, so the earlier host of
    // this window is not replaced.
    if (dzx_attachviewhandler(handler.get(), context, view, frame, subFrame) != DZ_ERROR_OK) return DZ_ERROR_FAILED;
    return dzx_hostregister(frame, subFrame ? subFrame : frame, context, view, std::move(handler));
}

}  // namespace

int dzx_hostviewinframe(int context, int view, const char* workArea) { return host(context, view, workArea, nullptr); }

int dzx_hostviewinsubframe(int context, int view, const char* frame, const char* subFrame) { return host(context, view, frame, subFrame); }

int dzx_hostregister(const char* frame, const char* subFrame, int context, int view, std::unique_ptr<CDxViewControlHandlerFenestra> host) {
    if (!frame || !subFrame || !host) return -1;
    makeRoom(frame, subFrame, context, view);
    host->TakeEvents();  // the one that it replaces has let go of them
    hosted.push_back({frame, subFrame, context, view, std::move(host)});
    return 0;
}

int dzx_hostfindview(const char* frame, const char* subFrame, int* context, int* view) {
    // A null frame matches nothing. With a null sub-frame the entry registered earliest wins, as
    // new ones go to the end.
    const auto found =
        std::ranges::find_if(hosted, [&](const Hosted_s& h) { return frame && h.frame == frame && (!subFrame || h.subFrame == subFrame); });
    if (found == hosted.end()) {
        *context = *view = 0;
        return -1;
    }
    *context = found->context;
    *view = found->view;
    return 0;
}

int dzx_hostfindviewfailed(const char* frame, const char* subFrame, int* context, int* view) {
    return dzx_hostfindview(frame, subFrame, context, view) != 0;
}

void dzx_drophost(int context, int view) {
    std::erase_if(hosted, [&](const Hosted_s& h) { return h.context == context && h.view == view; });
}

void dzx_drophosts() { hosted.clear(); }

void dzx_abandonhosts() {
    // The entries stay in the list, so the handlers still get destroyed later and must have
    // forgotten their windows by then.
    for (const Hosted_s& h : hosted) h.host->ForgetFrame();
}

/*
 * Passes settings to the OpenGL settings interface of a renderer, one kit call for each function.
 * Only the background needs work here: its colours are turned into bytes first.
 */
#include "view/kit/dzx_renderers.h"

#include "view/kit/dzx_access.h"

namespace {

using Settings_t = IDxRenderingInterfaceOpenGLSettings;

// The context is checked by itself to get its own code; no such check is made for the device. A
// renderer without the settings interface gives DZ_ERROR_RENDERER.
template <class Operation, class... Arguments>
int call(int context, int device, int renderer, Operation operation, Arguments... arguments) {
    if (!dzx_getcontext(context)) return DZ_ERROR_NO_CONTEXT;
    Settings_t* settings = dzx::Ask(dzx_getrenderer(context, device, renderer), dzx::rendererSettings);
    return dzx::Call(settings, DZ_ERROR_RENDERER, operation, arguments...);
}

}  // namespace

int dzx_renderersetbackground(int context, int device, int renderer, int width, int height, const dzxColour_s* colours) {
    const bool fits = width >= 1 && width <= 64 && height >= 1 && height <= 64;  // else the kit refuses it
    std::vector<unsigned char> rgba;
    // A size that does not fit gives an empty span, so colours is not read for it, and the size
    // still goes on to be refused. A grid of 3 by 2 reads 6 colours and makes 24 bytes.
    for (const dzxColour_s& colour : DxSpan<const dzxColour_s>(colours, fits ? width * height : 0)) {
        const DxColour_s c = dzx::ToOpaqueBytes(colour);
        rgba.insert(rgba.end(), {c.red, c.green, c.blue, c.alpha});
    }
    return call(context, device, renderer, &Settings_t::SetBackground, width, height, rgba.data());
}

int dzx_renderersetsmoothlines(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetSmoothLines, on);
}

int dzx_renderersethardware(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetHardware, on);
}

int dzx_renderersetpartialrefresh(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetPartialRefresh, on);
}

// The three switches share one method and differ only in the letter they send.
int dzx_renderersetswitcha(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetSwitch, 'A', on);
}

int dzx_renderersetswitchb(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetSwitch, 'B', on);
}

int dzx_renderersetswitchc(int context, int device, int renderer, bool on) {
    return call(context, device, renderer, &Settings_t::SetSwitch, 'C', on);
}

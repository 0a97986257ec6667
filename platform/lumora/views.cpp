/*
 * Turns changes and host events into redraws and input for the window bound to a view. A change
 * goes through Touch, which marks the whole picture or one box as out of date, and then through
 * Tell, which informs the presenter and the host. Events from the host look up the window by the
 * view's handle, and from it the interactor and the handlers. A bitmap has pixels only from a
 * successful Render until the next Render or change of size.
 */
#include "lumora/views.h"

#include "lumora/kit.h"

namespace lumora {

IDxViewInterfaceBitmapWin32::Output_t* View_c::Bitmap_s::output = nullptr;

IDxInterface* View_c::GetInterface(int asked) {
    if (kind == 3) return asked == 6 ? &bitmap : nullptr;
    if (asked == 1) return screen;
    if (asked == 2) return &init;
    return asked == 3 ? &events : nullptr;
}

// A keptWidth of 0 means that the whole picture is due, so single boxes no longer matter.
void View_c::Touch() {
    keptWidth = 0;
    damage.clear();
    Tell();
}

void View_c::Touch(const Box_t& box, double pixels) {
    constexpr size_t mostBoxes = 10000;
    // A box adds nothing while the whole picture is due. At 10,000 boxes the list gives way to one
    // full redraw, which bounds its length.
    if (!keptWidth || damage.size() == mostBoxes) return Touch();
    damage.emplace_back(box, pixels);
    Tell();
}

void View_c::Tell() {
    // The exchange comes first, so shown is cleared even when there is no presenter.
    if (IDxPresenter* presenter = context.root.presenter; std::exchange(shown, false) && presenter)
        presenter->OnDirty(context.handle, handle, {0, 0, width, height});
    // The flag stays set until OnPaint or SetScreen clears it: many changes between two paints
    // make one InvalidateAll.
    if (screen && !std::exchange(invalidated, true)) screen->InvalidateAll("SceneChanged");
}

// Bitmaps

int View_c::Bitmap_s::SetSize(int width, int height) {
    if (std::min(width, height) < 1 || std::max(width, height) > 16384) return 1;
    view.width = width;
    view.height = height;
    // GetPixel would index the old pixels by the new width. Until the next Render the readers
    // answer 1.
    rgb.clear();
    view.Touch();
    return 0;
}

int View_c::Bitmap_s::SetTile(int left, int top, int wholeWidth, int wholeHeight) {
    if (std::min({left, top, wholeWidth, wholeHeight}) < 0) return 1;
    // The whole picture in pixels of this bitmap: left 100, top 50 and a whole of 800 x 600 give
    // (-100, -50) to (700, 550).
    view.whole = wholeWidth && wholeHeight ? DxRectangle_s{-left, -top, wholeWidth - left, wholeHeight - top} : DxRectangle_s{};
    return 0;
}

int View_c::Bitmap_s::GetPixel(int x, int y, unsigned char* red, unsigned char* green, unsigned char* blue) {
    if (x < 0 || y < 0 || x >= view.width || y >= view.height || rgb.empty()) return 1;
    // With a width of 4, pixel (1, 2) starts at byte (2 * 4 + 1) * 3 = 27.
    const unsigned char* p = &rgb[(size_t(y) * view.width + x) * 3];
    *red = p[0];
    *green = p[1];
    *blue = p[2];
    return 0;
}

int View_c::Bitmap_s::GetPixels(DxSpan<unsigned char> out) {
    if (rgb.empty() || out.size() < rgb.size()) return 1;
    std::ranges::copy(rgb, out.begin());
    return 0;
}

int View_c::Bitmap_s::Output(int target) { return output && !rgb.empty() ? output(target, view.width, view.height, rgb.data()) : 1; }

int View_c::Bitmap_s::Render() {
    Window_c* window = view.context.WindowOf(view.handle);
    rgb.clear();  // the last picture must not pass for this one
    if (!window) return 1;
    std::vector<unsigned char> picture(size_t(view.width) * view.height * 3);
    if (!RenderBitmap(*window, view, picture.data())) return 1;
    rgb = std::move(picture);
    return 0;
}

// Screens

int View_c::Init_s::SetScreen(IDxViewInterfaceScreen* screen) {
    view.screen = screen;
    view.invalidated = false;
    return screen ? screen->Create(true) | screen->Show() : 0;
}

int View_c::Events_s::OnPaint(const DxRectangle_s&, bool, bool, int, const DxRectangle_s*) {
    view.invalidated = false;  // the next change is told again
    return 0;
}

int View_c::Events_s::OnSize(int width, int height) {
    if (width < 1 || height < 1) return 1;
    // Stored before the interactor is told, because the window's projectors read the size from the
    // view.
    view.width = width;
    view.height = height;
    view.Touch();
    if (Window_c* window = view.context.WindowOf(view.handle))
        if (Interactor_c* interactor = view.context.interactors.Get(window->interactor)) interactor->Resize(*window, width, height);
    return 0;
}

int View_c::Events_s::OnClose() {
    if (Window_c* window = view.context.WindowOf(view.handle)) window->handlers.Send(3, 0, 1);
    return 0;
}

int View_c::Events_s::OnDestroyed() {
    // Tell must not call a host that is gone.
    view.screen = nullptr;
    return 0;
}

int View_c::Events_s::OnTimer() {
    Context_s& context = view.context;
    // Context and handle are copied and the window is looked up again after Tick, which may have
    // changed what is bound.
    const int handle = view.handle;
    if (Window_c* window = context.WindowOf(handle))
        if (Interactor_c* interactor = context.interactors.Get(window->interactor)) interactor->Tick(*window);
    if (Window_c* window = context.WindowOf(handle)) window->handlers.Send(1, 0, 0);
    return 0;
}

int View_c::Events_s::OnMouseMove(int x, int y, int state) {
    Context_s& context = view.context;
    const int handle = view.handle;
    if (Window_c* window = context.WindowOf(handle))
        if (Interactor_c* interactor = context.interactors.Get(window->interactor)) interactor->MouseMove(*window, x, y, state);
    // The numbers differ between the two interfaces: the host's 3 (left) is sent as 2, and its 2
    // (moved) as 3.
    if (Window_c* window = context.WindowOf(handle)) window->handlers.Send(2, state == 1 ? 1 : state == 3 ? 2 : 3, 0);
    return 0;
}

namespace {

template <class Call>
int interact(View_c& view, Call&& call) {
    Window_c* window = view.context.WindowOf(view.handle);
    Interactor_c* interactor = window ? view.context.interactors.Get(window->interactor) : nullptr;
    if (!interactor) return 1;
    call(*interactor, *window);
    return 0;
}

}  // namespace

int View_c::Events_s::OnButtonDown(int button) {
    return interact(view, [&](Interactor_c& i, Window_c& w) { i.Button(w, button, true); });
}
int View_c::Events_s::OnButtonUp(int button) {
    return interact(view, [&](Interactor_c& i, Window_c& w) { i.Button(w, button, false); });
}
int View_c::Events_s::OnDoubleClick(int button) {
    return interact(view, [&](Interactor_c& i, Window_c& w) { i.DoubleClick(w, button); });
}
int View_c::Events_s::OnWheel(int delta) {
    wheel += delta;
    // Fine wheels send parts of a step, and the rest is kept. Three deltas of 50 make 150: one
    // step, and 30 stays. Division rounds towards 0, so -150 gives -1 and -30.
    const int steps = wheel / 120;
    wheel -= steps * 120;
    return steps == 0 ? 0 : interact(view, [&](Interactor_c& i, Window_c& w) { i.Wheel(w, steps); });
}
int View_c::Events_s::OnKeyUp(int key) {
    return interact(view, [&](Interactor_c& i, Window_c& w) { i.Key(w, key, false); });
}
int View_c::Events_s::OnKeyDown(int key) {
    return interact(view, [&](Interactor_c& i, Window_c& w) { i.Key(w, key, true); });
}
int View_c::Events_s::OnKillFocus() {
    return interact(view, [](Interactor_c& i, Window_c&) { i.EndDrag(); });
}

}  // namespace lumora

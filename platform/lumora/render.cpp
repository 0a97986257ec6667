/*
 * Draws a window's cameras into a buffer of three bytes a pixel. A Picture_c is made for one call:
 * Announce tells the sight listener what is about to be seen, Damaged turns changed boxes into
 * screen rectangles, and Draw paints those on a canvas and reads them back. RenderView draws into
 * the picture kept by the view, copies it out and adds frame and pointer to the copy. RenderBitmap
 * draws everything straight into the caller's buffer and leaves the kept picture and the damage
 * alone.
 */
#include <cmath>
#include <numeric>

#include "lumora/painter.h"

// A window's picture. A view keeps its last one: when only some objects have changed, only the rectangles around them are drawn again.
// Guide lines and the rubber band are not part of what is kept, so moving the pointer draws nothing of the model.

namespace lumora {

namespace {

constexpr size_t mostRectangles = 8;  // more are drawn as one

bool isEmpty(const DxRectangle_s& r) { return r.left >= r.right || r.top >= r.bottom; }

// Rectangles that do not meet give a reversed one, which isEmpty recognises: columns 0 to 10 and
// 20 to 30 give left 20, right 10.
DxRectangle_s common(const DxRectangle_s& a, const DxRectangle_s& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

DxRectangle_s around(const DxRectangle_s& a, const DxRectangle_s& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

DxRectangle_s rectangleOf(const Projector_c& p) { return {p.left, p.top, p.left + p.width, p.top + p.height}; }

// Averages red, green and blue and skips every fourth byte, the alpha. There must be at least one
// colour, as the sum is divided by their count.
DxColour_s meanOf(const std::vector<unsigned char>& rgba) {
    int sum[3] = {};
    for (size_t i = 0; i < rgba.size(); ++i)
        if (i % 4 < 3) sum[i % 4] += rgba[i];
    const int count = int(rgba.size() / 4);
    return {uint8_t(sum[0] / count), uint8_t(sum[1] / count), uint8_t(sum[2] / count), 255};
}

class Picture_c {
public:
    // Window and view are held by reference and must outlive the picture. The renderer may be
    // null; settings() then supplies defaults.
    Picture_c(Window_c& w, View_c& v, int columns, int rows)
        : window(w), view(v), renderer(w.context.Renderer(w.device, w.renderer)), width(columns), height(rows) {}

    DxRectangle_s All() const { return {0, 0, width, height}; }

    void Announce() const {
        const Projector_c projector = projectorOf(0);
        window.context.Announce(window.scene, window.sceneContext, projector.VolumeOf(All()), projector);
    }

    bool Draw(const std::vector<DxRectangle_s>& rectangles, unsigned char* rgb) {
        // Nothing changed: the buffer is still right, and no canvas is opened.
        if (rectangles.empty()) return true;
        Canvas_c* canvas = Canvas_c::Open(width, height, settings().smooth);
        if (!canvas) return false;
        if (renderer) {
            renderer->frame.width = width;
            renderer->frame.height = height;
        }
        std::vector<Sight_s> sights;
        // Camera 0 shows the window's own scene and scene context, the others carry theirs. A
        // camera whose scene context no longer exists is left out.
        for (const auto& [handle, camera] : window.cameras) {
            const int scene = handle ? camera.scene : window.scene, sceneContext = handle ? camera.sceneContext : window.sceneContext;
            if (SceneContext_c* shown = window.context.SceneContext(scene, sceneContext))
                sights.push_back(
                    {camera, projectorOf(handle), window.context.scenes.Get(scene), shown, window.DepthRange(camera, scene, sceneContext)});
        }
        for (const DxRectangle_s& rectangle : rectangles) {
            canvas->Limit(rectangle);
            // The background is laid out over the whole picture even when one rectangle is
            // redrawn; otherwise its blend would not meet the kept pixels around it.
            canvas->Background(settings(), whole());
            for (const Sight_s& sight : sights)
                if (const DxRectangle_s part = common(rectangle, rectangleOf(sight.projector)); !isEmpty(part))
                    Paint(*canvas, sight, part, meanOf(settings().rgba));
            if (!canvas->Read(rectangle, rgb)) return false;
        }
        return true;
    }

    std::vector<DxRectangle_s> Damaged() const {
        const Projector_c projector = projectorOf(0);
        std::vector<DxRectangle_s> rectangles;
        for (const auto& [box, reach] : view.damage) {
            Box_t seen;
            for (int corner = 0; corner < 8; ++corner) seen.Add(projector.ToScreen(CornerOf(box, corner)));
            // A corner at or behind the eye has no useful place on the screen. If the box lies
            // partly in front, everything is redrawn; if wholly behind, nothing is.
            if (projector.isPerspective && seen.min.z <= 0) {
                if (seen.max.z > 0) return {All()};  // it reaches past the eye
                continue;
            }
            seen.Grow(reach + widestStroke);
            // Clamping comes before the conversion to int, which could not hold a far-off
            // coordinate. Right and bottom are exclusive, hence the + 1: 10.2 to 12.7 gives 10 to
            // 13, so pixels 10, 11 and 12.
            const auto column = [this](double x) { return int(std::clamp<double>(x, 0, width)); };
            const auto row = [this](double y) { return int(std::clamp<double>(y, 0, height)); };
            const DxRectangle_s r{column(seen.min.x), row(seen.min.y), column(seen.max.x + 1), row(seen.max.y + 1)};
            if (isEmpty(r)) continue;
            const auto met = std::ranges::find_if(rectangles, [&](const DxRectangle_s& other) { return !isEmpty(common(r, other)); });
            // A rectangle that meets an earlier one is merged into it; the result may overlap a
            // third, which is then just drawn twice. A ninth separate one folds all nine into one.
            if (met != rectangles.end())
                *met = around(*met, r);
            else if (rectangles.size() < mostRectangles)
                rectangles.push_back(r);
            else
                rectangles = {std::accumulate(rectangles.begin(), rectangles.end(), r, around)};
        }
        return rectangles;
    }

    void DrawFrame(unsigned char* rgb) const {  // of a view that is selected
        constexpr int thickness = 3;
        constexpr unsigned char orange[] = {255, 160, 0};
        // Switch A decides. In a picture 100 wide, columns 0 to 2 and 97 to 99 are coloured.
        for (int y = 0; settings().switches[0] && y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (std::min({x, y, width - 1 - x, height - 1 - y}) < thickness)
                    std::ranges::copy(orange, rgb + (size_t(y) * width + x) * 3);
    }

    void DrawPointer(unsigned char* rgb) const {
        Interactor_c* interactor = window.context.interactors.Get(window.interactor);
        if (!interactor || interactor->window != window.handle) return;
        const Projector_c projector = projectorOf(0);
        const Volume_s seen = projector.VolumeOf(All());
        // Guide lines come as pairs of points, and an odd last point is ignored. They are clipped
        // in space before they are projected.
        for (size_t i = 1; i < interactor->guideLines.size(); i += 2)
            if (DxPoint_s a = interactor->guideLines[i - 1], b = interactor->guideLines[i]; seen.Clip(a, b))
                stroke(projector.ToScreen(a), projector.ToScreen(b), interactor->cursorWidth, rgb);
        if (!interactor->HasRubberBand()) return;
        const DxRectangle_s band = interactor->RubberBand(view.handle);
        // The band is in pixels of the view; its pixel centres are scaled to the picture. With a
        // view 400 wide and a picture 800 wide, column 10 lands at 21.
        const auto at = [this](int x, int y) { return DxPoint_s{x + 0.5, y + 0.5, 0} * enlarged(); };
        const DxPoint_s corners[]{at(band.left, band.top), at(band.right, band.top), at(band.right, band.bottom),
                                  at(band.left, band.bottom)};
        for (int i = 0; i < 4; ++i) stroke(corners[i], corners[(i + 1) % 4], 1, rgb);
    }

private:
    const Renderer_c::Settings_s& settings() const {
        static const Renderer_c::Settings_s none;
        return renderer ? renderer->settings : none;
    }

    DxRectangle_s whole() const { return isEmpty(view.whole) ? All() : view.whole; }

    double enlarged() const { return double(width) / view.width; }  // a picture of another size than the view shows the same

    Projector_c projectorOf(int handle) const {
        Camera_s camera = *window.Camera(handle);
        // The scale is metres for a pixel: twice the pixels need half of it to show the same
        // extent.
        camera.scale /= enlarged();
        if (const DxRectangle_s r = whole(); !camera.viewport[2]) return {camera, r.left, r.top, r.right - r.left, r.bottom - r.top};
        const Projector_c p = window.ProjectorOf(handle);
        const auto larger = [this](int pixels) { return int(pixels * enlarged()); };
        // Heights are measured from the lower edge, since the factor comes from the widths alone.
        // For a view of 400 by 300 and a picture of 800 by 500, top 200 becomes 500 - 100 * 2 =
        // 300.
        return {camera, larger(p.left), height - larger(view.height - p.top), larger(p.width), larger(p.height)};
    }

    void stroke(DxPoint_s a, DxPoint_s b, int thickness, unsigned char* rgb) const {  // in pixels, white or black
        const Volume_s frame{{{1, 0, 0, 0}, {-1, 0, 0, double(width)}, {0, 1, 0, 0}, {0, -1, 0, double(height)}}};
        // Clipping to the picture also bounds the number of steps below, however far away the ends
        // were.
        if (!IsUsable(a) || !IsUsable(b) || !frame.Clip(a, b)) return;
        const DxColour_s ground = meanOf(settings().rgba);
        const unsigned char ink = ground.red + ground.green + ground.blue < 384 ? 255 : 0;
        // Steps follow the longer axis, so neighbouring dots are less than a pixel apart and leave
        // no gap. The + 1 avoids a division by zero when both ends coincide.
        const int steps = int(std::max(std::abs(b.x - a.x), std::abs(b.y - a.y))) + 1;
        for (int i = 0; i <= steps; ++i) {
            const DxPoint_s p = a + (b - a) * (double(i) / steps);
            const int left = int(p.x) - thickness / 2, top = int(p.y) - thickness / 2;
            // Dots at the border are cropped, as writing past it would hit the next row or leave
            // the buffer.
            const DxRectangle_s dot = common({left, top, left + thickness, top + thickness}, All());
            for (int y = dot.top; y < dot.bottom; ++y)
                std::fill_n(rgb + (size_t(y) * width + dot.left) * 3, (dot.right - dot.left) * 3, ink);
        }
    }

    Window_c& window;
    View_c& view;
    Renderer_c* const renderer;
    const int width, height;
};

}  // namespace

bool RenderBitmap(Window_c& window, View_c& view, unsigned char* rgb) {
    Picture_c picture(window, view, view.width, view.height);
    picture.Announce();
    return picture.Draw({picture.All()}, rgb);
}

bool RenderView(Window_c& window, View_c& view, int width, int height, unsigned char* rgb) {
    Picture_c picture(window, view, width, height);
    picture.Announce();
    const size_t bytes = size_t(width) * height * 3;
    // Equal width and equal byte count imply equal height, so the height needs no field of its
    // own.
    const bool isKept = view.keptWidth == width && view.kept.size() == bytes;
    const std::vector<DxRectangle_s> old = isKept ? picture.Damaged() : std::vector{picture.All()};
    view.damage.clear();
    view.kept.resize(bytes);
    // After a failure the kept pixels may be half drawn and the damage is already forgotten; width
    // 0 makes the next call draw everything.
    view.keptWidth = picture.Draw(old, view.kept.data()) ? width : 0;
    if (!view.keptWidth) return false;
    std::ranges::copy(view.kept, rgb);
    view.shown = true;
    view.invalidated = false;
    picture.DrawFrame(rgb);
    picture.DrawPointer(rgb);
    return true;
}

}  // namespace lumora

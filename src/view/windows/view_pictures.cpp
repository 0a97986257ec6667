/*
 * Draws the scene of a 3-D window again outside the screen and gives it out as a raster, a PNG
 * file or an output of the kit. A Bitmap_c borrows the scene of the window for as long as it
 * lives; its users aim it with a camera first and then render, since Aim is also where a failed
 * construction shows. Large pictures are put together from tiles, and with sampling from several
 * shifted renderings. Rasters are owned by glRaster_t, so an early return frees them.
 */
#include "view/windows/view_pictures.h"

#include <algorithm>
#include <cstring>

#include "base/kit/fenestra_interface.h"
#include "fundora/cancel.h"
#include "lineara/presenter.h"
#include "view/containers/grid_lines.h"
#include "view/kit/dzx_bitmaps.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_hosts.h"
#include "view/kit/dzx_pictures.h"
#include "view/kit/dzx_renderers.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"

namespace {

constexpr int png = 25, tileSize = 1024, longestSide = 65535, mostSamples = 16;

// Division rounded up, for lengths that are not negative: 1025 pixels in steps of 1024 need 2
// steps.
int stepsOver(int length, int step) { return (length + step - 1) / step; }

class Bitmap_c {  // the scene of a window once more, off the screen, with the grid labels placed for it
public:
    Bitmap_c(const GlWindowRow& window, const LargeBitmapJob& looks, int width, int height) : window(window) {
        // The chain ends at the first call that answers an error. isReady is then false and Aim
        // refuses, while the destructor still removes what was made so far.
        isReady = !dzx_createrenderer(kit, device, &renderer) &&
                  !dzx_renderersetbackground(kit, device, renderer, 2, 2, looks.background.data()) &&
                  !dzx_renderersetsmoothlines(kit, device, renderer, looks.smoothLines) && !dzx_bitmapcreate(kit, &view) &&
                  !dzx_bitmapsetdepth(kit, view, 1) && !dzx_bitmapsetrenderer(kit, view, device, renderer) &&
                  !dzx_bitmapcopycamera(kit, view, window.GlWindow);
        glGridUpdateLabels(kit, window.GlWindow, width, height);
    }
    ~Bitmap_c() {
        // Undoes the placing of the labels for the size of the picture, done in the constructor on
        // the grids of the window itself.
        glGridUpdateLabels(kit, window.GlWindow, 0, 0);
        if (view) {
            // The bitmap lets go of the renderer before either of them is deleted.
            dzx_bitmapdetachrenderer(kit, view, device, renderer);
            dzx_bitmapdelete(kit, view);
        }
        if (renderer) dzx_deleterenderer(kit, device, renderer);
    }
    Bitmap_c(const Bitmap_c&) = delete;

    bool Aim(const glCamera_t& camera) const {
        return isReady && !dzx_bitmapsetposition(kit, view, glToKit(camera.eye)) && !dzx_bitmapsetdirection(kit, view, camera.direction) &&
               !dzx_bitmapsetup(kit, view, camera.up) && !dzx_bitmapsetscale(kit, view, camera.scale / 1000);
    }
    bool Render(int width, int height) const {
        return !dzx_bitmapsetsize(kit, view, width, height) && !dzx_bitmaprender(kit, view, window.GlScene, window.GlSceneContext);
    }
    glRaster_t Tile(int left, int top, int wholeWidth, int wholeHeight) const {
        ras_image_s* tile = nullptr;
        // left and top are pixels in the whole picture. Tiles at the right and lower edges are
        // cut: a whole width of 2500 gives 1024, 1024 and 452. The result is null when a step
        // fails.
        if (!dzx_bitmapsettile(kit, view, left, top, wholeWidth, wholeHeight) &&
            Render(std::min(tileSize, wholeWidth - left), std::min(tileSize, wholeHeight - top)))
            dzx_viewtoraster(kit, view, &tile);
        return glRaster_t(tile);
    }
    bool Deliver(int output) const { return !dzx_bitmapoutputto(kit, view, output); }

private:
    const GlWindowRow& window;
    const int kit = glGetCurrentGlWorld(), device = glGetCurrentWorld()->GlRenderer;
    // 0 means not made yet; the destructor goes by it.
    int renderer = 0, view = 0;
    bool isReady;
};

glCamera_t shifted(glCamera_t camera, double right, double down, int pixelsOverField) {  // by pixels
    const Vector_c side = camera.Side();
    if (camera.projection == GL_ORTHOGONAL) {
        // Without perspective the eye itself moves, and the scale is the length that one pixel
        // covers.
        camera.eye += (side * right - camera.up * down) * camera.scale;
        return camera;
    }
    const double pixel = camera.fieldOfView / pixelsOverField;
    // With perspective the eye stays and the view turns by the angle of a pixel. The up vector is
    // turned first, because the turn to the right goes about the new one.
    camera.up = glRotateVectorAboutAxis(camera.up, side, -down * pixel);
    camera.direction = glRotateVectorAboutAxis(glRotateVectorAboutAxis(camera.direction, side, -down * pixel), camera.up, -right * pixel);
    return camera;
}

void weave(ras_image_s* picture, int left, int top, int step, ras_image_s* tile) {  // its pixels become every so many of the picture's
    // The coarse size was rounded up, so a tile can reach over the edge. A picture 5 wide with
    // step 2 has tiles 3 wide; from left 1 only stepsOver(4, 2) = 2 columns fit, and the third is
    // dropped.
    const int columns = std::min(ras_getwidth(tile), stepsOver(ras_getwidth(picture) - left, step));
    const int rows = std::min(ras_getheight(tile), stepsOver(ras_getheight(picture) - top, step));
    for (size_t y = 0; y < size_t(rows); ++y) {
        // The size_t of y keeps the offset out of int, which 65535 rows of 3 * 65535 bytes would
        // overflow. Rows are found by the stride, as they may be longer than their pixels.
        unsigned char* to = ras_pixels(picture) + (top + y * step) * ras_stride(picture) + 3 * left;
        const unsigned char* from = ras_pixels(tile) + y * ras_stride(tile);
        for (int x = 0; x < columns; ++x) std::memcpy(to + 3 * x * step, from + 3 * x, 3);
    }
}

LargeBitmapJob jobOf(bool smoothLines, bool onWhite) {
    LargeBitmapJob job;
    job.smoothLines = smoothLines;
    // The job starts with four white corners, so only the other case has to set them.
    if (!onWhite) job.background = glGetBackgroundColours();
    return job;
}

}  // namespace

// With sampling the picture is woven from smaller ones, each moved by a part of its pixel.
glRaster_t glRenderLargeBitmap(const LargeBitmapJob& job, const GlWindowRow& window) {
    // 297 mm at 600 dots are 7015.7 pixels, cut to 7015 below. The sizes stay doubles until isSide
    // has checked them, since a huge value must not be converted to int.
    const double exactWidth = job.paperWidth / 25.4 * job.resolution, exactHeight = job.resolution * job.paperHeight / 25.4;
    const auto isSide = [](double pixels) { return pixels >= 1 && pixels <= longestSide; };
    auto camera = glGetCamera(window);
    const int samples = job.sampling;
    if (!camera || job.resolution < 1 || !isSide(exactWidth) || !isSide(exactHeight) || samples < 1 || samples > mostSamples)
        return nullptr;
    const int width = int(exactWidth), height = int(exactHeight), coarseWidth = stepsOver(width, samples),
              coarseHeight = stepsOver(height, samples);
    glRaster_t picture(ras_create(width, height, 24, 16));
    if (!picture) return nullptr;
    // The longer side of the window keeps its extent. A window 1000 wide at scale s shows 1000 s,
    // so 7015 pixels need s * 1000 / 7015; with sampling 4 each coarse pixel covers four times
    // that.
    camera->scale *= samples * (window.Width > window.Height ? double(window.Width) / width : double(window.Height) / height);

    const Bitmap_c bitmap(window, job, width, height);
    // 7015 by 4960 with sampling 4 is 1754 by 1240 coarse pixels, hence 2 * 2 tiles and 4 * 16 =
    // 64 renderings.
    const int columns = stepsOver(coarseWidth, tileSize), tiles = columns * stepsOver(coarseHeight, tileSize),
              renders = tiles * samples * samples;
    for (int done = 0; done < renders; ++done) {
        // The tiles of one shift come before the next shift. With 4 tiles in 2 columns, done = 6
        // is tile 2 (left 0, top 1024) of shift 1 (right 1, down 0).
        const int left = done % tiles % columns * tileSize, top = done % tiles / columns * tileSize;
        const int right = done / tiles % samples, down = done / tiles / samples;
        // The shifts lie evenly about the middle of a coarse pixel: -0.375, -0.125, 0.125 and
        // 0.375 for 4 samples, and 0 for a single one.
        const auto part = [&](int sample) { return (sample + 0.5) / samples - 0.5; };
        if (!bitmap.Aim(shifted(*camera, part(right), part(down), std::max(coarseWidth, coarseHeight)))) return nullptr;
        const glRaster_t tile = bitmap.Tile(left, top, coarseWidth, coarseHeight);
        if (!tile || (job.progress && job.progress((done + 1.0) / renders))) return nullptr;
        // The tile at left 1024 with shift 1 of 4 starts at column 4097 and fills every fourth one
        // from there.
        weave(picture.get(), left * samples + right, top * samples + down, samples, tile.get());
    }
    return picture;
}

int glWriteLargeBitmap(int view, int resolution, double paperWidth, double paperHeight, bool smoothLines, int sampling, bool onWhite,
                       const std::string& file) {
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window) return 0;
    LargeBitmapJob job = jobOf(smoothLines, onWhite);
    job.paperWidth = paperWidth;
    job.paperHeight = paperHeight;
    job.resolution = resolution;
    job.sampling = sampling;
    job.progress = [](double done) {
        cncl_set_progress_pos(1, int(done * 100));
        return cncl_cancel_pressed();
    };
    // The dialog has to be up before the rendering, whose progress calls feed it and ask for the
    // cancel button. It is taken down whether or not a picture came out.
    cncl_display_cancel_dialog(500);
    const glRaster_t picture = glRenderLargeBitmap(job, *window);
    cncl_delete_cancel_dialog();
    return picture && ras_write(picture.get(), file.c_str(), png) == 0;
}

int glRenderWindowBitmap(int view, int width, int height, bool smoothLines, bool onWhite, int output) {
    const GlWindowRow* window = glSelectWindowRow(view);
    auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera || std::min(width, height) < 1 || std::max(width, height) > longestSide) return 0;
    // The scale follows the width asked for, not the rounded one: 1000 becomes 1024 pixels, and
    // the 24 more show a little more of the scene.
    if (window->Width) camera->scale *= double(window->Width) / width;
    const Bitmap_c bitmap(*window, jobOf(smoothLines, onWhite), width, height);
    return bitmap.Aim(*camera) && bitmap.Render(stepsOver(width, 32) * 32, stepsOver(height, 32) * 32) && bitmap.Deliver(output);
}

int glWriteWindowPicture(const char* workarea, const std::string& file) {
    int width = 0, height = 0, kit = 0, view = 0;
    if (!workarea || kit_daw_getworkareasize(workarea, &width, &height) != FNK_ERROR_OK) return 0;
    glRaster_t picture;
    // A work area with a flat window is drawn by lineara; otherwise it must host a view of the
    // kit, whose pixels are copied into a raster of the same size. If it is neither, the picture
    // stays null and no file is written.
    if (dxkwindow_s* flat = kit_daw_getworkareapointer(workarea)) {
        picture.reset(lineara::Picture(flat));
    } else if (!dzx_hostfindview(workarea, workarea, &kit, &view)) {
        picture.reset(ras_create(width, height, 24, 0));
        if (picture && dzx_viewgetpicture(kit, view, width, height, ras_pixels(picture.get()))) return 0;
    }
    return picture && ras_write(picture.get(), file.c_str(), png) == 0;
}

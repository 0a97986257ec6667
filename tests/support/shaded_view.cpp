/*
 * Opens a rendered view over the whole model, points its camera, and captures it as pixels that
 * can be compared with another capture. The view number from openShadedView is what lookAt and
 * ViewPicture take.
 */
#include "support/shaded_view.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "base/model_library.h"
#include "dialogs/views/view_settings.h"
#include "geometry/vector_math.h"
#include "support/folders.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"
#include "view/windows/view_pictures.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"

int openShadedView(const std::function<void(dia_view1_dialog_t&)>& change) {
    const diaViewSettingsScope_c restored;
    // Starts from cleared settings, so what an earlier test chose has no influence.
    dia_view1_dialog_t& settings = diaSharedViewSettings() = {};
    settings.v1_perspective = 1;
    settings.v1_depth_up = settings.v1_depth_down = 1e6;
    settings.sd_object_display_type = 2;  // rendered
    settings.sd_grids = settings.sd_points = 0;
    geometry::Extrema_c area;
    wrld_get_model_extents(area);
    settings.work_area_min = area.min;
    settings.work_area_max = area.max;
    // Runs last before opening, so that a test can override the defaults and the work area above.
    if (change) change(settings);
    const int view = wrld_open_view_from_dialog();
    models().CommitChanges();
    return view;
}

void lookAt(int view, const Vector_c& centre, const Vector_c& direction, double millimetresPerPixel) {
    const GlWindowRow* window = glSelectWindowRow(view);
    // A failed assertion leaves this function only; the calling test goes on.
    ASSERT_TRUE(window);
    const Vector_c along = geometry::Normalised(direction);
    // Looking nearly straight up or down, z would be parallel to the view direction and can't
    // serve as up, so y takes its place.
    glCameraSetDirection(*window, along);
    glCameraSetUp(*window, std::abs(along.z) > 0.99 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1});
    // The direction has length 1 here, which makes 50'000 the real distance from the centre.
    glCameraSetEye(*window, centre - along * 50'000);
    glCameraSetScale(*window, millimetresPerPixel);
}

ViewPicture::ViewPicture(int view) {
    const TemporaryFolder folder;
    std::string file = folder / "view.png";
    // Counts across the process, so several pictures in one test get different names, such as
    // Beam1.png and Beam2.png. Kept files lie outside the temporary folder and outlive it.
    static int count = 0;
    if (const char* kept = std::getenv("KEEP_PICTURES"))
        file = std::string(kept) + '/' + testing::UnitTest::GetInstance()->current_test_info()->name() + std::to_string(++count) + ".png";
    EXPECT_TRUE(glWriteWindowPicture(std::string(applGetViewFirstWindowName(view)).c_str(), file));
    const glRaster_t raster(ras_open(file.c_str(), 0));
    if (!raster) return;
    width = ras_getwidth(raster.get());
    height = ras_getheight(raster.get());
    pixels.resize(size_t(width) * height);
    ras_getdata(raster.get(), 0, 0, width, height, pixels.data()->data());
}

// Compares pixels by index up to the shorter picture, so positions are meaningful for pictures of
// equal width.
ViewPicture::Difference_s ViewPicture::From(const ViewPicture& other) const {
    geometry::Extrema_c box;
    int count = 0;
    for (size_t i = 0; i < std::min(pixels.size(), other.pixels.size()); ++i)
        if (pixels[i] != other.pixels[i]) {
            ++count;
            box.Add(Vector_c(i % width, i / width, 0));
        }
    // Both border pixels belong to the box: differences in columns 10 to 12 give a width of 3.
    // Without differences there is no box to measure.
    return count ? Difference_s{count, int(box.max.x - box.min.x) + 1, int(box.max.y - box.min.y) + 1} : Difference_s();
}

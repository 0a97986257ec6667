/*
 * Renders a steel frame through the view code and checks the pixels that come out. The fixture
 * builds the frame once per test by playing part of an example script. The tests then turn, zoom
 * or clip view 2 and read the result back, as a PNG file, as a raster in memory or through an
 * output callback. Checks count pixels that aren't white instead of comparing with stored
 * pictures. The last test also closes the windows and the model and looks at what the graphics kit
 * still holds.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "dialogs/parts/part_values.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/kit/dzx_bitmaps.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_scenes.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_pictures.h"

// The frame of the demonstration in rendered views: turned, zoomed, clipped and written as pictures.

namespace {

void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

class Seeing : public testing::Test {
protected:
    static constexpr int view = 2;

    // The dialog values are copied before the script can change them. The first loop stops with
    // "action SelectAll" still in the line, so the do loop plays that line before it reads on. The
    // line that starts with "say Numbered" ends the playing and isn't played itself.
    Seeing() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
        play("objects");
    }
    // Values go back by index, so the list of dialogs must keep its order and length during a
    // test. The dialogs outlive the fixture, and without this the next test would start with the
    // script's values.
    ~Seeing() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    // The argument is width and height in millimetres, then dots per inch. Each call overwrites
    // the same file, but the raster returned is already loaded.
    glRaster_t Paper(const std::string& paper) {
        play("picture " + system / "paper.png" + " \"View_02 window_1\" " + paper);
        return glRaster_t(ras_open((system / "paper.png").c_str(), 0));
    }
    // The mask drops the top byte, so only the colour decides; anything but pure white counts as
    // ink.
    static bool IsInked(const glRaster_t& picture, int x, int y) { return (ras_getpixel(picture.get(), x, y) & 0xffffff) != 0xffffff; }
    static int Ink(const glRaster_t& picture) {
        int count = 0;
        for (int y = 0; y < ras_getheight(picture.get()); ++y)
            for (int x = 0; x < ras_getwidth(picture.get()); ++x) count += IsInked(picture, x, y);
        return count;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(Seeing, InPlanTheColumnsStandAsFarApartAsTheScaleSays) {
    play("view3d 0 90");
    ASSERT_TRUE(glDeleteObjectFromWorlds(-2, 0, 0, view)) << "the marker of the origin, which stands in the first column";
    const GlWindowRow& window = *glSelectWindowRow(view);
    const DxPlane_s belowGirders{0, 0, -1, 3};
    ASSERT_EQ(dzx_scenecontextsetclipplanes(glGetCurrentGlWorld(), window.GlScene, window.GlSceneContext, {&belowGirders, 1}), 0);
    ASSERT_TRUE(glZoomToBox(view, {{0, -500, 0}, {7200, 500, 0}}));
    // The factor is the wanted scale over the present one, so the scale ends at 20 whatever the
    // box zoom chose. At 20 mm a pixel, columns 7200 mm apart lie 360 pixels apart.
    ASSERT_TRUE(glZoomView(20 / glGetCamera(window)->scale, view, 16));

    LargeBitmapJob asWindow;
    // 254 dots per inch are 10 pixels per millimetre, so a tenth of the window's size gives one
    // picture pixel per window pixel. The extra 0.01 mm keeps rounding from losing the last one.
    asWindow.resolution = 254;
    asWindow.paperWidth = window.Width / 10.0 + 0.01;
    asWindow.paperHeight = window.Height / 10.0 + 0.01;
    const glRaster_t picture = glRenderLargeBitmap(asWindow, window);
    ASSERT_TRUE(picture);
    std::vector<double> middles;  // of what a row meets, 60 mm beside grid line A
    for (int x = 0, y = window.Height / 2 - 3, first = 0, last = -99; x < window.Width; ++x) {
        if (!IsInked(picture, x, y)) continue;
        // A gap of more than 20 pixels starts a new column; smaller gaps lie within one profile.
        // Starting last at -99 makes ink at x = 0 open the first group too.
        if (x - last > 20) {
            first = x;
            middles.emplace_back();
        }
        middles.back() = (first + (last = x)) / 2.0;
    }
    ASSERT_EQ(middles.size(), 2u);
    EXPECT_NEAR(middles[1] - middles[0], 360, 1);
}

TEST_F(Seeing, ASnapshotShowsTheFrameAndAStoppedPictureIsNone) {
    play("view3d");
    // Static, because the callback captures nothing and can still reach them.
    static size_t bytes, inked;
    dzx_bitmapsetoutput([](int, int width, int height, const unsigned char* rgb) {
        bytes = size_t(3) * width * height;
        // Counts colour bytes below 255, not pixels, hence the comparison with bytes further down.
        inked = bytes - std::count(rgb, rgb + bytes, 255);
        return 0;
    });
    EXPECT_TRUE(glRenderWindowBitmap(view, 1000, 700, false, true));
    dzx_bitmapsetoutput(nullptr);
    // The size asked for is rounded up, 1000 to 1024 and 700 to 704.
    EXPECT_EQ(bytes, 3u * 1024 * 704);
    EXPECT_TRUE(inked > bytes / 100 && inked < bytes / 4) << inked;

    LargeBitmapJob stopped;
    stopped.progress = [](double) { return true; };
    EXPECT_FALSE(glRenderLargeBitmap(stopped, *glSelectWindowRow(view)));
}

TEST_F(Seeing, TheFrameIsTurnedAndPrintedWithoutSeamsAndLeavesNothingBehind) {
    play("view3d -30 20 perspective");
    const int before = Ink(Paper("297 210 60"));
    ASSERT_TRUE(glRotateView(view, 40, 0) && glZoomView(0.5, view, 16));
    const int turned = Ink(Paper("297 210 60"));
    EXPECT_GT(before, 500);
    EXPECT_NE(turned, before);

    const glRaster_t a4 = Paper("297 210 600");
    ASSERT_TRUE(a4);
    // 297 / 25.4 * 600 is 7015.7 and 210 / 25.4 * 600 is 4960.6; the fractions are dropped.
    EXPECT_EQ(ras_getwidth(a4.get()), 7015);
    EXPECT_EQ(ras_getheight(a4.get()), 4960);
    // Offset 0 compares the last column of one tile with the first of the next, at x = 1024, 2048
    // and so on to 6144. Other offsets compare neighbours just beside the border, as a measure of
    // how much the drawing itself changes there. A seam would add changes at offset 0 only.
    const auto changes = [&](int offset) {  // between two columns of pixels, at each border of the tiles
        int count = 0;
        for (int x = 1024 + offset; x < 7015; x += 1024)
            for (int y = 0; y < 4960; ++y) count += IsInked(a4, x - 1, y) != IsInked(a4, x, y);
        return count;
    };
    EXPECT_GT(changes(-2) + changes(-1) + changes(1) + changes(2), 0) << "the frame crosses borders";
    EXPECT_LE(changes(0), changes(-2) + changes(-1) + changes(1) + changes(2));

    play("picture " + system / "flat.png" + " \"View_01 window_1\"");
    EXPECT_FALSE(vgRunScriptLine(("picture " + system / "no/folder.png").c_str(), nullptr));

    // Kept now, since the dump and the context are still asked for by this number after the
    // windows are gone.
    const int kit = glGetCurrentGlWorld();
    for (const int open : applGetOpenViewIds()) fenestra::drive::CloseFrame(applGetViewFirstWindowName(open));
    play("wait");
    const std::string left = dzx_dump(kit);
    EXPECT_EQ(left.find("window"), left.npos) << left;
    // First and last position agree only if the word occurs at most once.
    EXPECT_EQ(left.find("scene "), left.rfind("scene ")) << "only that of the axes\n" << left;
    // A view is open again, so closing the model has to clear away a live one.
    play("view3d");
    system.CloseModel();
    EXPECT_EQ(dzx_getcontext(kit), nullptr);
}

/*
 * Drives the rendering kit through its functions on numbered handles and checks pixels, return
 * codes and the text that callbacks collect. The fixture builds a layer with one triangle, puts it
 * into a scene and joins scene, view, device, renderer and interactor in a window, whose view is
 * hosted in a displayed work area. Pointer input goes to the work area by name and reaches the
 * interactor or the window's event callback, and the picture is read back from the view.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "fenestra/objects.h"
#include "fenestra/workareas.h"
#include "os/picture.h"
#include "pixela/raster.h"
#include "support/system.h"
#include "view/kit/dx3d_loader.h"
#include "view/kit/dx3d_runtime.h"
#include "view/kit/dzx_bitmaps.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_hosts.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_picker.h"
#include "view/kit/dzx_pictures.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_renderers.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/kit/dzx_windows.h"

namespace {

using Input_t = fenestra::drive::PointerInput_s;

// The callbacks that write to this string capture nothing, so it has to be global. It outlives a
// test and is therefore cleared for each one.
std::string trace;

// A red triangle, seen from above in a work area of 200 x 100 pixels: a metre is 10 pixels, (0, 0) lies in the middle.
class RenderingKit : public testing::Test {
protected:
    // Later steps need what earlier ones made: the triangle is added before its object is
    // compiled, and the work area is on display before the view is hosted in it.
    RenderingKit() {
        dzx_init(0);
        trace.clear();
        dx3dRuntime().setOutputCallback([](int, const char* text) { trace += text; });
        EXPECT_EQ(dzx_createcontext(&c), 0);
        dzx_createmodelobjectlayer(c, &layer);
        dzx_layercreateindex(c, layer, &index);
        dzx_layercreatestyle(c, layer, &style);
        dzx_layercreatematerial(c, layer, &material);
        dzx_layermaterialsetcoloura(c, layer, style, material, 0, {1, 0, 0});
        dzx_layercreateobject(c, layer, &object);
        dzx_layerobjectsetmaterial(c, layer, object, material);
        const DxPoint_s corners[] = {{1, 1, 0}, {5, 1, 0}, {1, 4, 0}}, normals[] = {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}};
        dzx_layeraddtriangle(c, layer, object, corners, normals);
        dzx_layercompileobject(c, layer, object);
        dzx_layerindexattachobject(c, layer, index, object);

        dzx_createscene(c, 1, &scene);
        dzg_sceneattachlayer(c, scene, layer);
        dzx_createscenecontext(c, scene, &shown);
        // Without lights and with full white ambient light the triangle has its plain material
        // colour, so tests can compare with exactly 0xff0000.
        dzx_scenecontextremovealllights(c, scene, shown);
        dzx_scenecontextsetambient(c, scene, shown, {1, 1, 1});
        dzx_createdevice(c, 1, &device);
        dzx_createrenderer(c, device, &renderer);
        dzx_createinteractor(c, 1, &interactor);
        dzx_createview(c, 1, &view);
        dao_createobject(1, "workarea", "Kit 10", 4, {{"WORLDKEYWORD", "EXTERNAL"}, {"WIDTH", 200}, {"HEIGHT", 100}});
        daw_displayworkarea("Kit 10", nullptr);
        EXPECT_EQ(dzx_hostviewinframe(c, view, "Kit 10"), 0);
        dzx_createwindow(c, 1, &window);
        dzx_windowsetview(c, window, view);
        dzx_windowsetscene(c, window, scene);
        dzx_windowsetscenecontext(c, window, shown);
        dzx_windowsetinteractor(c, window, interactor);
        dzx_windowsetrenderingdevice(c, window, device, renderer);
        // A pixel covers 0.1 metres, so the triangle spans x from 110 to 150 and, as rows count
        // downwards, y from 40 up to 10.
        dzx_camerasetscale(c, window, 0, 0.1);
    }
    // Undoes the set-up backwards: the view leaves its work area before that is deleted, and the
    // context goes before the kit shuts down.
    ~RenderingKit() override {
        dzx_deleteview(c, view);
        daw_deleteworkarea("Kit 10");
        dzx_deletecontext(c);
        dzx_exit();
        dx3dRuntime().setOutputCallback(nullptr);
    }

    int pixel(int x, int y) {  // as 0xRRGGBB
        std::vector<unsigned char> rgb(200 * 100 * 3);
        EXPECT_EQ(dzx_viewgetpicture(c, view, 200, 100, rgb.data()), 0);
        // Rows of 200 pixels with three bytes each: (115, 35) starts at byte (35 * 200 + 115) * 3
        // = 21345.
        const unsigned char* p = &rgb[(y * 200 + x) * 3];
        return p[0] << 16 | p[1] << 8 | p[2];
    }
    static void point(Input_t::Kind_e kind, int x, int y, int button = 0) { fenestra::drive::Pointer("Kit 10", {kind, x, y, button}); }

    System system;
    int c = 0, layer = 0, index = 0, style = 0, material = 0, object = 0, scene = 0, shown = 0;
    int device = 0, renderer = 0, interactor = 0, view = 0, window = 0;
};

}  // namespace

TEST_F(RenderingKit, AWorkAreaGivesItsPictureAndTakesTheMouse) {
    int foundContext = 0, foundView = 0;
    EXPECT_EQ(dzx_hostfindview("Kit 1", nullptr, &foundContext, &foundView), -1) << "the beginning of a name is another name";
    ASSERT_EQ(dzx_hostfindview("Kit 10", nullptr, &foundContext, &foundView), 0);
    EXPECT_EQ(std::pair(foundContext, foundView), std::pair(c, view));
    // This pixel is the point (1.5, 1.5) in metres, just inside the triangle.
    EXPECT_EQ(pixel(115, 35), 0xff0000);

    dzx_setpicturelistener([](int, int) { trace += "new "; });
    dzx_interactorsetbutton1callback(c, interactor, [](int, int, int, int b) {
        trace += "down" + std::to_string(b) + " ";
        return 0;
    });
    dzx_interactorsetbutton2callback(c, interactor, [](int, int, int, int b) {
        trace += "up" + std::to_string(b) + " ";
        return 0;
    });
    dzx_interactorsetmode(c, interactor, 2);
    // A move without a button leaves nothing in the trace, while the one with the button down
    // yields the single new picture.
    point(Input_t::Move, 100, 20);
    point(Input_t::Press, 100, 20, 2);
    point(Input_t::Move, 60, 30);
    point(Input_t::Release, 50, 40, 2);
    dzx_setpicturelistener({});
    EXPECT_EQ(trace, "down2 new up2 ");
    EXPECT_EQ(pixel(115, 35), 0);
    // From (100, 20) to (50, 40) is 50 to the left and 20 down, which takes the red pixel from
    // (115, 35) to (65, 55).
    EXPECT_EQ(pixel(65, 55), 0xff0000) << "panned up to where the button was let go";

    // A rubber band towards the upper left, which goes without a trace.
    dzx_interactorsetmode(c, interactor, 1);
    dzx_interactorsetnavigation(c, interactor, 10);
    dzx_interactorsetrectanglecallback(c, interactor, [](int, int, int, int*, int*, int*, int*) { return 0; });
    point(Input_t::Move, 180, 80);
    point(Input_t::Press, 180, 80, 1);
    point(Input_t::Move, 140, 20);
    // Two pixels on the upright edges of the band are white and the one between them stays black,
    // so the band is drawn as an outline.
    EXPECT_EQ((std::vector{pixel(180, 50), pixel(140, 50), pixel(160, 50)}), (std::vector{0xffffff, 0xffffff, 0}));
    point(Input_t::Release, 140, 20, 1);
    EXPECT_EQ(pixel(180, 50), 0);
    EXPECT_EQ(dzx_viewgetpicture(c, view, 0, 100, nullptr), DZ_ERROR_FAILED);
}

TEST_F(RenderingKit, AViewMayBeDeletedByItsOwnEventAndAnotherTakeItsPlace) {
    // Static, since the callback captures nothing and yet needs the handle.
    static int doomed;
    doomed = view;
    dzx_windowseteventcallback(c, window, [](int context, int w, const dzxWindowEvent_s& event) {
        if (event.kind != 2) return 0;
        trace += std::to_string(event.codeA);
        // Deletes the view and the window that are delivering this very event. The Move that
        // follows must then find no callback, or the trace would be longer than one entry.
        return dzx_deleteview(context, doomed) + dzx_deletewindow(context, w);
    });
    point(Input_t::Leave, 0, 0);
    point(Input_t::Move, 5, 5);
    EXPECT_EQ(trace, "4");

    int width = 0, height = 0;
    // The new handles go into the fixture's members, so its destructor deletes this view and not
    // the former one.
    dzx_createview(c, 1, &view);
    ASSERT_EQ(dzx_hostviewinframe(c, view, "Kit 10"), 0);
    dzx_createwindow(c, 1, &window);
    dzx_windowsetview(c, window, view);
    dzx_cameragetpixelsize(c, window, 0, &width, &height);
    EXPECT_EQ(std::pair(width, height), std::pair(200, 100));
}

TEST_F(RenderingKit, ABitmapShowsWhatTheWindowDoes) {
    int bitmap = 0;
    ras_image_s* raster = nullptr;
    ASSERT_EQ(dzx_bitmapcreate(c, &bitmap), 0);
    EXPECT_EQ(dzx_bitmapsetsize(c, bitmap, 0, 5), DZ_ERROR_FAILED);
    dzx_bitmapsetsize(c, bitmap, 64, 64);
    EXPECT_EQ(dzx_viewtoraster(c, bitmap, &raster), DZ_ERROR_FAILED) << "nothing is drawn yet";
    const dzxColour_s ground{-3, 0.5, 1.2f, 0.1f};
    dzx_renderersetbackground(c, device, renderer, 1, 1, &ground);
    ASSERT_EQ(dzx_bitmapsetrenderer(c, bitmap, device, renderer) + dzx_bitmapcopycamera(c, bitmap, window), 0);
    ASSERT_EQ(dzx_bitmaprender(c, bitmap, scene, shown) + dzx_viewtoraster(c, bitmap, &raster) + dzx_bitmapoutput(c, bitmap), 0);
    int width = 0, height = 0;
    std::vector<uint8_t> copied;
    ASSERT_TRUE(os::GetClipboardPicture(width, height, copied));
    EXPECT_TRUE(std::equal(copied.begin(), copied.end(), ras_pixels(raster)));
    // The raster is handed over to the caller, who has to destroy it.
    ras_destroy(raster);
    // The channels are limited to 0 to 1 before they become bytes: -3 gives 0, 0.5 gives 128 and
    // 1.2 gives 255. Pixel (47, 17) lies 15 right of and 15 above the middle (32, 32), which is
    // the point (1.5, 1.5) in the triangle.
    EXPECT_EQ((std::vector<int>{copied[0], copied[1], copied[2], copied[(17 * 64 + 47) * 3]}), (std::vector{0, 128, 255, 255}));
    EXPECT_EQ(dzx_bitmapdelete(c, bitmap), 0);
    EXPECT_EQ(dzx_bitmapsetscale(c, bitmap, 1), DZ_ERROR_FAILED);
}

TEST_F(RenderingKit, PicksBetweenThePlanesOfARenderer) {
    int picking = 0, picker = 0, hit = 0;
    dzx_createdevice(c, 2, &picking);
    dzx_createrenderer(c, picking, &picker);
    dzx_pickersetuserdata(c, picking, picker, &hit);
    dzx_pickersetobjectcallback(c, picking, picker, [](const DxHit_s& h, void* user) {
        *static_cast<int*>(user) = h.object;
        return 0;
    });
    for (const auto& [from, expected] : {std::pair{4.0, object}, {6.0, 0}}) {
        hit = 0;
        dzx_clearclipplanes(c, picking, picker);
        // The plane keeps what has x of at least the given value. The triangle reaches to x = 5,
        // so 4 leaves a corner to hit and 6 leaves nothing.
        dzx_addclipplane(c, picking, picker, {1, 0, 0, -from});
        EXPECT_EQ(dzx_drawscenewithplanes(c, picking, picker, scene, shown), 0);
        EXPECT_EQ(hit, expected);
    }
    // One plane is left from the last round of the loop, and these 32 are added to it.
    for (int i = 0; i < 32; ++i) dzx_addclipplane(c, picking, picker, {});
    EXPECT_EQ(dzx_drawscenewithplanes(c, picking, picker, scene, shown), DZ_ERROR_FAILED) << "33 planes";
    EXPECT_EQ(dzx_addclipplane(c, device, renderer, {}), DZ_ERROR_RENDERER);
}

TEST_F(RenderingKit, TellsWhatIsWrong) {
    int symbols = 0, bars = 0, number = 0;
    dzx_createsymbollibrarylayer(c, &symbols);
    dzx_createrebarlayer(c, &bars);
    const dzxBend_s atStart[] = {{{0, 0, 0}, 0.1}};
    // The list is evaluated from top to bottom, so the calls run in this order and the two
    // messages below come in the order of their rows.
    const std::pair<int, int> answers[] = {{dzx_createscene(c + 99, 1, &number), DZ_ERROR_NO_CONTEXT},
                                           {dzx_createdevice(c, 5, &number), DZ_ERROR_FAILED},
                                           {dzx_camerasetdirection(c, window, 0, {}), DZ_ERROR_INVALID_VALUE},
                                           {dzx_camerasetposition(c, window, 0, {NAN, 0, 0}), DZ_ERROR_INVALID_VALUE},
                                           {dzx_camerasetprojection(c, window, 0, 3), DZ_ERROR_FAILED},
                                           {dzx_camerasetscale(c, window + 99, 0, 1), DZ_ERROR_NO_WINDOW},
                                           {dzx_camerasetlodscale(c, window, 0, 0), DZ_ERROR_FAILED},
                                           {dzx_windowdetachinteractor(c, window, interactor + 1), DZ_ERROR_INTERACTOR},
                                           {dzx_windowdetachscenecontext(c, window, shown + 1), DZ_ERROR_SCENE_CONTEXT},
                                           {dzx_symbollibrarycreatesymbol(c, layer, &number), DZ_ERROR_NO_LAYER},
                                           {dzx_layermaterialsetmode(c, layer, style, material, 0, 0), DZ_ERROR_FAILED},
                                           {dzx_layermaterialsetmode(c, layer, style, material, 0, 6), DZ_ERROR_OK},
                                           {dzx_scenecontextsetlayerstyle(c, scene, shown, symbols, 1), DZ_ERROR_FAILED},
                                           {dzx_layerrebarobjectcreate(c, bars, 1, {}, {1, 0, 0}, 0.01, atStart, &number), DZ_ERROR_FAILED},
                                           {dzx_interactorsetnavigation(c, interactor, 12), DZ_ERROR_FAILED}};
    for (const auto& answer : answers) EXPECT_EQ(answer.first, answer.second) << "row " << &answer - answers;
    EXPECT_EQ(trace,
              "Symbol layer doesn't have scene context based attributes**Error dzx_scenes(496): Breakpoint\n"
              "**Error dx3d_library_bramixrebar(98): Breakpoint\n");

    double scale = 0;
    dzx_cameragetlodscale(c, window, 0, &scale);
    EXPECT_EQ(scale, 0.00001) << "the limit is set all the same";
    // Modes 1 to 11 are taken and read back; 12 was refused above.
    for (int navigation = 1; navigation <= 11; ++navigation) {
        dzx_interactorsetnavigation(c, interactor, navigation);
        dzx_interactorgetnavigation(c, interactor, &number);
        EXPECT_EQ(number, navigation);
    }
    DxPoint_s low, high;
    EXPECT_EQ(dzx_scenecontextgetlayerbox(c, scene, shown, layer, &low, &high), 0);
    EXPECT_EQ(high, (DxPoint_s{5, 4, 0}));
    // The object hangs on this one index, so hiding it leaves the layer without a box.
    dzx_scenecontextsetlayerindexvisibility(c, scene, shown, layer, index, false);
    EXPECT_EQ(dzx_scenecontextgetlayerbox(c, scene, shown, layer, &low, &high), DZ_ERROR_FAILED);

    // Starts out set, so that the check for null shows that a failed load clears the caller's
    // pointer.
    IDxRoot* root = dx3dRoot();
    EXPECT_EQ(dx3dLoadRenderer(&root, nullptr, nullptr, "lumora-199.dll"), 1);
    EXPECT_EQ(root, nullptr);
    EXPECT_NE(fenestra::drive::Dump("lumora").find("Failed to load lumora-199.dll"), std::string::npos);
}

/*
 * Makes, serves and deletes the 3-D windows, each a set of kit objects whose numbers are kept in a
 * GlWindowRow of the current world. glCreateGlWindow gathers them in a local row and puts it into
 * the table only when the necessary parts exist; glDeleteGlWindow takes the row out again, and
 * both leave the freeing to release. Kit events arrive with the kit's window number, are matched
 * to a row, and drive the spin or the closing. The other functions look the row up by view number
 * and push sizes, fog, boxes and colours into the kit.
 */
#include "view/windows/view_windows.h"

#include <algorithm>
#include <locale>
#include <sstream>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "view/containers/graphics_containers.h"
#include "view/containers/grid_lines.h"
#include "view/drawers/put_off.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_hosts.h"
#include "view/kit/dzx_renderers.h"
#include "view/kit/dzx_windows.h"
#include "view/libio/highlight.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/dm_handles.h"
#include "view/mouse3d/mouse_events.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_startup.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_layers.h"
#include "view/world/view_extents.h"

namespace {

// Set from the check box by glUseSoftwareAcceleration and asked when a renderer is made.
bool isSoftwareChecked = false;

// There is one spin for the whole program, so starting one in another view ends the one before.
struct Spin_s {
    int view = 0;  // 0: none spins
    bool isEndless = false;
    int ticks = 0;
} spin;

struct Settings_s {  // those that are read once
    // Must stay the first member: the others are initialised in the order of declaration and read
    // through it.
    optOptions_c& options = optOptions_c::Get();
    double lodScale = options.GetDouble("QZ_LOD_RADIUS_SCALE");
    double fogStart = std::clamp(options.GetDouble("QZ_RENDERED_FOG_START_VALUE"), 0.0, 1.0);
    double fogEnd = std::clamp(options.GetDouble("QZ_RENDERED_FOG_END_VALUE"), 0.0, 1.0);
    std::string font = options.GetString("QZ_DEFAULT_FONT");
    int gridFontSize = options.GetInt("QZ_DEFAULT_FONT_SIZE_GRID");
    bool refreshesPartly = !options.GetBool("QZ_DISABLE_PARTIAL_REFRESH"), smoothLines = options.GetBool("QZ_USE_SMOOTH_LINES");
};

const Settings_s& settings() {
    // Read at the first call and kept, so a later change of these options shows only after a new
    // start of the program. The colours are not among them and are read anew each time.
    static const Settings_s read;
    return read;
}

dzxColour_s colourOption(const char* name, dzxColour_s colour) {  // "red green blue"
    std::istringstream text(optOptions_c::Get().GetString(name));
    // The decimal sign is a point here, whatever the language of the user's system.
    text.imbue(std::locale::classic());
    // A component that can't be read keeps its default, and so do those after it, as the stream
    // has failed by then: "0.5 0.2" sets red and green and leaves blue.
    for (float* component : {&colour.red, &colour.green, &colour.blue})
        if (float value; text >> value) *component = value;
    return colour;
}

// ---- Events of the kit's windows

void spinOn() {
    // 5 degrees at every fifth tick make 72 steps, so a turn takes 5 * 360 / 5 = 360 ticks. That
    // number must be a multiple of ticksForStep, or the return below would skip the end of the
    // turn.
    constexpr int ticksForStep = 5, degreesForStep = 5, ticksForTurn = ticksForStep * 360 / degreesForStep;
    if (++spin.ticks % ticksForStep) return;
    glRotateViewAboutZ(spin.view, degreesForStep);
    // An endless spin begins its count again, which also keeps the ticks from growing without
    // limit; the other kind is cleared after one turn.
    if (spin.ticks == ticksForTurn) spin = spin.isEndless ? Spin_s{spin.view, true} : Spin_s{};
}

int glWindowEventCB(int, int glWindow, const dzxWindowEvent_s& event) {
    constexpr int tick = 1, closed = 3;
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    // Ticks of other windows are not counted; they would make the spin faster.
    if (window && event.kind == tick && window->ViewNum == spin.view) spinOn();
    // The deletion comes last because the row may be gone after it.
    if (window && event.kind == closed) applDeleteWindow(1, window->ViewNum);
    return 0;
}

int startSpin(const Vector_c& centre, int view, bool isEndless) {
    GlWindowRow* window = glSelectWindowRow(view);
    if (!window) return 0;
    // The centre is stored in the row of the window, while the spin holds only the view. The ticks
    // start at 0 again; without a window a running spin goes on untouched.
    window->Centre = centre;
    spin = {view, isEndless};
    return 1;
}

// ---- What a window is made of. Answers are the kit's errors

int glCreateRenderingdeviceContext(const GlWorldRow& world, GlWindowRow& window) {
    const int kit = world.GlWorld, device = world.GlRenderer;
    // The answer depends on the creation and on the last call; errors of the settings in between
    // don't stop the window.
    if (const int error = dzx_createrenderer(kit, device, &window.GlDeviceContext)) return error;
    dzx_renderersethardware(kit, device, window.GlDeviceContext, glIsHardwareAccelerationAllowed());
    dzx_renderersetswitchc(kit, device, window.GlDeviceContext, true);
    dzx_renderersetbackground(kit, device, window.GlDeviceContext, 2, 2, glGetBackgroundColours().data());
    dzx_renderersetsmoothlines(kit, device, window.GlDeviceContext, settings().smoothLines);
    return dzx_renderersetpartialrefresh(kit, device, window.GlDeviceContext, settings().refreshesPartly);
}

int glCreateWindowScene(int kit, GlWindowRow& window) {
    // The context belongs to the scene, which must therefore come first. If the second call fails,
    // the scene is already in the row and release deletes it.
    if (dzx_createscene(kit, 1, &window.GlScene) || dzx_createscenecontext(kit, window.GlScene, &window.GlSceneContext)) return 1;
    glSetSceneLights(kit, window.GlScene, window.GlSceneContext, 0.4f);
    return 0;
}

int createWorkArea(int kit, const GlWindowRow& window, const char* name, const int (&placement)[4], const char* title) {
    kit_dau_setdlgminmaxbutton(1);
    // An old work area of this name goes first, so the new one gets its own size and place.
    if (const int old = kit_dao_findobject(1, "workarea", name, 0); old > 0) kit_dao_deleteobject(old);
    // The placement is x, y, width and height, in this order.
    const int created = dao_createobject(1, "workarea", name, 4,
                                         {{"HEIGHT", placement[3]},
                                          {"WIDTH", placement[2]},
                                          {"X", placement[0]},
                                          {"Y", placement[1]},
                                          {"WORLDKEYWORD", "EXTERNAL"},
                                          {"PARENT", applIsMdiMode() ? "FNK_MDI_PARENT" : ""}});
    qzAssert(created != -1, "CreatedObjectId != -1");
    qzAssert(kit_dao_findobject(1, "workarea", name, 0), "CreatedWorkareaId != 0");
    kit_daw_displayworkarea(name, nullptr);
    kit_daf_setframetitle(name, title);
    // The view is hosted once the work area is displayed. The error of this call is the answer,
    // and on it the caller takes the whole window down again.
    const int error = dzx_hostviewinframe(kit, window.GlView, name);
    kit_dau_setdlgminmaxbutton(0);
    dau_attachpopupmenu(name, "mdl_popup");
    return error;
}

int createKitWindow(const GlWorldRow& world, GlWindowRow& row) {
    const int kit = world.GlWorld;
    if (const int error = dzx_createwindow(kit, 1, &row.GlWindow)) return error;
    const int window = row.GlWindow;
    dzx_camerasetlodscale(kit, window, 0, settings().lodScale);
    // Equal limits switch the fog off. As both are clamped to 0 to 1, options of 1.5 and 2 also
    // become equal. Mode 2 is the one for which glSetOrbitFromWorkArea sets the sphere.
    dzx_camerasetfogmode(kit, window, 0, settings().fogStart == settings().fogEnd ? 0 : 2);
    dzx_camerasetfogstart(kit, window, 0, settings().fogStart);
    dzx_camerasetfogend(kit, window, 0, settings().fogEnd);
    // Read for each new window, unlike the values of settings().
    glCameraSetFieldOfView(row, optOptions_c::Get().GetDouble("QZ_RENDERED_FIELD_OF_VIEW"));
    dzx_camerasetcallback(kit, window, 0, glOnViewCameraChanged);
    // Joins the parts made before, so the renderer, scene and view must already be in the row. The
    // first error ends the chain, and the answer is then just 1, not the kit's own number.
    return dzx_windowseteventcallback(kit, window, glWindowEventCB) || dzx_windowsetview(kit, window, row.GlView) ||
           dzx_windowsetscene(kit, window, row.GlScene) || dzx_windowsetscenecontext(kit, window, row.GlSceneContext) ||
           dzx_windowsetinteractor(kit, window, row.GlInteractor) ||
           dzx_windowsetrenderingdevice(kit, window, world.GlRenderer, row.GlDeviceContext);
}

void createAxisCamera(const GlWorldRow& world, GlWindowRow& row) {  // it turns with the main camera
    const int kit = world.GlWorld, window = row.GlWindow;
    // A window without this camera is still usable, so a failure is not passed on.
    if (dzx_windowcreatecamera(kit, window, &row.AxisCamera)) return;
    dzx_camerasetviewport(kit, window, row.AxisCamera, -80, -80, 80, 80);
    dzx_camerasetfogstart(kit, window, row.AxisCamera, 0.4);
    dzx_camerasetfogend(kit, window, row.AxisCamera, 0.6);
    // The scene of the axes belongs to the world and is shared by its windows, which is why
    // release leaves it alone.
    dzx_camerasetscene(kit, window, row.AxisCamera, world.AxisScene, world.AxisSceneContext);
    dzx_camerasetscale(kit, window, row.AxisCamera, 0.06940618212722771);
}

void colourGrid(int grid, const GlWindowRow& window, dzxColour_s colour) {
    const int scene = window.GlScene, context = window.GlSceneContext;
    glGridSetFont(grid, scene, context, settings().font.empty() ? "MS Sans Serif" : settings().font, settings().gridFontSize, colour,
                  {0, 0, 0, 0});
    for (const int state : {0, 1, 2}) glGridSetLineColour(grid, scene, context, state, state == 2 ? 2 : 1, colour);
}

void colourGrids(const GlWindowRow& window) {
    // The options are read here at each call, so the same function serves new windows and a later
    // change of colours. A grid that could not be made is 0 and is passed over.
    if (window.Grid) colourGrid(window.Grid, window, colourOption("QZ_GRID_COLOR", {0, 0.12890625f, 0.33984375f}));
    if (window.WorkPlaneGrid) colourGrid(window.WorkPlaneGrid, window, colourOption("QZ_GRID_COLOR_FOR_WORK_PLANE", {0.6f, 0.1f, 0.1f}));
}

int createGrid(int kit, const GlWindowRow& window) {
    const int grid = glGridCreate(kit, 0);
    if (grid) glGridAttach(grid, window.GlScene, window.GlSceneContext);
    return grid;
}

// A 0 in the row means that the part was never made, so this works for a window that failed
// halfway as well as for a whole one. Box and grids are detached while scene and context still
// exist; the kit window goes before the renderer, context and scene it uses, and the context
// before its scene.
void release(const GlWorldRow& world, GlWindowRow window) {  // whatever it has got so far
    const int kit = world.GlWorld, scene = window.GlScene, context = window.GlSceneContext;
    if (window.WorkAreaBox) {
        dzx_containerdetach(window.WorkAreaBox, scene, context);
        dzx_containerdelete(window.WorkAreaBox);
    }
    for (const int grid : {window.Grid, window.WorkPlaneGrid})
        if (grid) {
            glGridDetach(grid, scene, context);
            glGridDelete(grid);
        }
    if (window.GlView) dzx_deleteview(kit, window.GlView);
    if (window.GlWindow) dzx_deletewindow(kit, window.GlWindow);
    if (window.GlDeviceContext) dzx_deleterenderer(kit, world.GlRenderer, window.GlDeviceContext);
    if (context) dzx_deletescenecontext(kit, scene, context);
    if (scene) dzx_deletescene(kit, scene);
}

}  // namespace

// ---- Life

int glCreateGlWindow(const char* workarea, int view, int viewRow, const int (&placement)[4], const char* title) {
    // The kit is started before a world is asked for, and the first window makes the world. Behind
    // this line there is one, so it can be used without a check.
    if (!workarea || placement[2] < 1 || placement[3] < 1 || !glInitializeKit() || (!glGetCurrentWorld() && !glCreateWorld(0))) return 0;
    if (glSelectWindowRow(view)) {
        logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: Window: %d\n", view);
        return 0;
    }
    const GlWorldRow& world = *glGetCurrentWorld();
    const int kit = world.GlWorld;
    // Until the row is in the table, the lookups in the event callbacks can't find this window, so
    // they don't touch a half-made one.
    GlWindowRow made;
    made.ViewNum = view;
    made.ViewRow = viewRow;
    made.GlInteractor = world.GlInteractor;
    // The order matters: createKitWindow joins the renderer, scene and view made before it, and
    // createWorkArea hosts the view. At the first error the parts made so far are released.
    if (glCreateRenderingdeviceContext(world, made) || glCreateWindowScene(kit, made) || dzx_createview(kit, 2, &made.GlView) ||
        createKitWindow(world, made) || createWorkArea(kit, made, workarea, placement, title)) {
        release(world, made);
        return 0;
    }

    // From here on the window counts as made. What follows can fail without undoing it; a missing
    // box or grid simply stays 0.
    GlWindowRow& window = *glInsertWindowRow(made);
    // The size is asked of the work area, as it may differ from the one in the placement.
    kit_daw_getworkareasize(workarea, &window.Width, &window.Height);
    window.WorkAreaBox = dzx_containercreate(kit);
    if (window.WorkAreaBox) dzx_containerattach(window.WorkAreaBox, window.GlScene, window.GlSceneContext);
    createAxisCamera(world, window);
    window.Grid = createGrid(kit, window);
    window.WorkPlaneGrid = createGrid(kit, window);
    colourGrids(window);
    glAttachExistingLayers(window);
    glAttachHandleGroup(window);

    // These find the window by its number and so need the row in the table.
    glSetViewCentreFromWorkArea(view);
    glRecenterView(window, false);
    glSetOrbitFromWorkArea(view);
    glSetWorkAreaBox(view);
    return 1;
}

int glDeleteGlWindow(int view) {
    GlWorldRow* world = glGetCurrentWorld();
    if (!glSelectWindowRow(view)) return 0;
    // Otherwise a later window with the same number would begin to spin by itself.
    if (spin.view == view) spin = {};
    // What is kept elsewhere for this view is removed while its row can still be looked up.
    glForgetMouseView(view);
    glForgetFraming(view);
    drStartPuttingOff(view, false);
    glDeleteGridLinesOfWindow(view);
    glDeleteLayersOfWorld(view);
    glDeleteLayerIndexesOfWindow(view);
    // The keys are pairs that begin with the view number; the entries of other views stay.
    std::erase_if(world->zooms, [=](const auto& entry) { return entry.first.first == view; });
    glDetachHandleGroup(*glSelectWindowRow(view));
    // The row leaves the table before the kit objects are deleted, so an event that the kit sends
    // meanwhile finds no window.
    release(*world, std::move(world->windows.extract(view).mapped()));
    return 1;
}

int glCloseViewContent(int view, int keepLayers) {
    if (!glGetCurrentWorld() || view < 1) return 0;
    io_redraw_highlighted();
    glDeleteGridLinesOfWindow(view);
    // The grid lines are gone in either case; keepLayers spares only the layers and their indexes.
    // The indexes are not touched if deleting the layers fails.
    return keepLayers || (glDeleteLayersOfWorld(view) && glDeleteLayerIndexesOfWindow(view));
}

// ---- Showing

int glInvalidateWindow(int view) {
    // Answers 1 without a window too: there is nothing to draw then.
    if (const GlWindowRow* window = glSelectWindowRow(view)) dzx_windowredraw(glGetCurrentGlWorld(), window->GlWindow);
    return 1;
}

int glSetWindowRenderingSwitch(int view, int on) {
    // View 0 passes the switch on to each listed window.
    if (!view)
        for (const int each : glListWindowViewNums()) glSetWindowRenderingSwitch(each, on);
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window) return 0;
    // Only 1 switches it on; other values switch it off.
    dzx_renderersetswitcha(glGetCurrentGlWorld(), glGetCurrentWorld()->GlRenderer, window->GlDeviceContext, on == 1);
    return glInvalidateWindow(view);
}

int glHasWindowForDrawingView(const char* workarea) { return glSelectWindowRow(applGetViewNumberFromName(workarea)) != nullptr; }

int glGetWindowSize(int view, int& width, int& height) {
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window) return 0;
    width = window->Width;
    height = window->Height;
    return 1;
}

int glOnWindowResized(int, int glWindow, int, int width, int height, int) {  // the narrower side shows what it did
    GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera || width < 1 || height < 1) return 0;  // as when it is minimised: it comes back as it was
    // The old sizes are needed for the scale, so they are taken out as the new ones go in.
    const int oldWidth = std::exchange(window->Width, width), oldHeight = std::exchange(window->Height, height);
    // From 800 by 600 to 1000 by 500 the height is the narrower side: the scale grows by 600 / 500
    // = 1.2, and 500 pixels show what 600 did.
    const double scale = camera->scale * (width < height ? double(oldWidth) / width : double(oldHeight) / height);
    // A view that still shows its whole work area is fitted anew instead of keeping its scale.
    if (glIsStillFramed(window->ViewNum))
        wrld_zoom_view_to_workarea(window->ViewNum);
    else if (scale > 1e-7)
        glCameraSetScale(*window, scale);
    // Follows the camera, since the grid and the notice depend on what is now shown.
    glUpdateGridAndAxes(window->ViewNum);
    glSyncViewAndNotify(window->ViewNum);
    return 1;
}

int glSetWorkAreaBox(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    Vector_c min, max;
    if (!window || !applGetViewCamera(view, min, max)) return 0;
    // The container made with the window is only given new corners, so this may be called whenever
    // the work area changes.
    if (window->WorkAreaBox) dzx_containersetbox(window->WorkAreaBox, glToKit(min), glToKit(max));
    return 1;
}

int glSetOrbitFromWorkArea(int view) {  // the sphere in which the fog lies
    const GlWindowRow* window = glSelectWindowRow(view);
    const int kit = glGetCurrentGlWorld();
    Vector_c min, max;
    int fogMode = 0;
    if (!window || !applGetViewCamera(view, min, max) || dzx_cameragetfogmode(kit, window->GlWindow, 0, &fogMode)) return 0;
    // In other modes there is no sphere to set, and that counts as done. The radius is half the
    // diagonal divided by 1000, but at least 10: a diagonal of 40000 gives 20, and one of 5000
    // gives 10 instead of 2.5.
    return fogMode != 2 || (!dzx_camerasetspherecentre(kit, window->GlWindow, 0, glToKit(min + max) / 2) &&
                            !dzx_camerasetsphereradius(kit, window->GlWindow, 0, std::max(geometry::Distance(min, max) / 2000, 10.0)));
}

// Besides storing the centre this starts a spin, which ends by itself after one turn.
int glSetWorldPoint(const Vector_c& centre, int view) { return startSpin(centre, view, false); }
int glStartContinuousSpin(const Vector_c& centre, int view) { return startSpin(centre, view, true); }

int glStopSpin() {
    // The spin is cleared before the view is synchronised, so nothing called from there still sees
    // it running. If none was on, only the answer 1 remains.
    if (const int view = std::exchange(spin, {}).view) glSyncViewAndNotify(view);  // it stays as far as it has come
    return 1;
}

// ---- Settings

std::array<dzxColour_s, 4> glGetBackgroundColours() {
    return {colourOption("QZ_BACKGROUND_COLOR1", {0.98828125f, 0.98828125f, 0.99609375f}),
            colourOption("QZ_BACKGROUND_COLOR2", {0.99609375f, 0.99609375f, 0.99609375f}),
            colourOption("QZ_BACKGROUND_COLOR3", {0, 0.37109375f, 0.99609375f}),
            colourOption("QZ_BACKGROUND_COLOR4", {0.21484375f, 0.4609375f, 0.875f})};
}

void glFollowColourOptions() {
    const GlWorldRow* const world = glGetCurrentWorld();
    if (!world) return;
    // Renderers and grids hold copies of the colours, so the open windows must be given the new
    // ones one by one.
    for (const int view : glListWindowViewNums())
        if (const GlWindowRow* const window = glSelectWindowRow(view)) {
            dzx_renderersetbackground(world->GlWorld, world->GlRenderer, window->GlDeviceContext, 2, 2, glGetBackgroundColours().data());
            colourGrids(*window);
            glUpdateGridAndAxes(view);
        }
}

bool glIsHardwareAccelerationAllowed() {
    // Any one of the three is enough for software: the check box, a remote session or the option.
    return !isSoftwareChecked && !tools::IsRemoteSession() && !optOptions_c::Get().GetBool("QZ_USE_SOFTWARE_RENDERING");
}

static int glUseSoftwareAcceleration() {
    // Starts at 0, so the box counts as unchecked if the kit gives no value.
    int isChecked = 0;
    kit_dam_getcheckvalue("gl_use_software_acceleration", &isChecked);
    isSoftwareChecked = isChecked;
    return 0;
}

DA_CALLBACK(glUseSoftwareAcceleration);

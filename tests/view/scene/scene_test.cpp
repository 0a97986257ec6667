/*
 * Draws objects into model views and reads back what the graphics kit holds, along with tests of
 * cameras, paper pictures, face display, snapping and the order of object rows. The Scene fixture
 * makes a new model with one open view for each test. Draw compiles a square, or takes over one
 * that is compiled already, and enters it in the index of one view; Find then runs a picker over
 * that view and sums what it meets. Compiled objects are shared between views while the index
 * entries are not, so a test has to draw into a view before it can find anything there.
 */
#include <gtest/gtest.h>

#include "commands/acmd_command_stack.h"
#include "lumora/renderers.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/materials.h"
#include "view/scene/perpendicular_snap.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/current_face.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_pictures.h"
#include "view/windows/view_windows.h"
#include "view/world/view_worlds.h"

namespace {

constexpr int plate = 900001, partType = 4;

class Scene : public testing::Test {
protected:
    Scene() {
        system.NewModel();
        first = Open("0 90");
    }

    // The free number is read before the script line runs, because the line returns no number; the
    // new view is expected to take it.
    static int Open(const std::string& angles) {
        const int view = applGetFreeModelViewNumber();
        EXPECT_TRUE(vgRunScriptLine(("view3d " + angles).c_str(), nullptr));
        return view;
    }

    // As a drawer does it: a level square at the origin. Whether it had to be built.
    static bool Draw(int view, unsigned flags = 1, double size = 2000) {
        const auto object = glNewObject(plate, 0, 0, partType, flags, view, GL_LAYER_OBJECTS);
        // False means that no compiled form can serve this request, so the mesh, material and row
        // have to be made here. Otherwise the index entry below is enough.
        const bool isMissing = !glTakeOverCompiledParts(*object);
        if (isMissing) {
            const glLoop_t square{{0, 0, 0}, {size, 0, 0}, {size, size, 0}, {0, size, 0}};
            EXPECT_TRUE(glAddMeshToObject(*object, {}, {&square, 1}));
            glSetPartMaterial(*object, {}, glGetLayerTypeMaterial(glSelectLayerOfType(*object, 1), 1, {9, 0, 0}, 1, 2, 2));
            EXPECT_TRUE(glAddObjectRow(*object));
        }
        // Needed in both cases: a view shows the object once it is in that view's index, whoever
        // compiled it.
        EXPECT_TRUE(glAddObjectToLayerIndex(*object, view));
        return isMissing;
    }

    struct Found_s : glPickListener_i {  // what the kit really holds of the plate in a view
        int OnTriangle(const DxHit_s& hit, const Vector_c (&p)[3]) override {
            // Half the length of the cross product is the area of one triangle, so a whole square
            // of side 2000 adds up to 4e6 however it is cut.
            if (IsPlate(hit)) area += geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) / 2;
            // Zero lets the picker go on to the next triangle; the sum needs them all.
            return 0;
        }
        int OnSegment(const DxHit_s& hit, const Vector_c& a, const Vector_c& b, int) override {
            if (IsPlate(hit)) lines.push_back(geometry::Distance(a, b));
            return 0;
        }
        // A hit names its layer and object by their numbers in the kit, which are looked up in the
        // scene tables to get back to the plate. A layer without a row counts as a miss.
        static bool IsPlate(const DxHit_s& hit) {
            GlLayerRow* layer = glSelectLayerRowByGlLayer(hit.layer);
            const ObjectRow* row = layer ? glSelectObjectRowByGlId(*layer, hit.object) : nullptr;
            return row && row->Id == plate && row->SubSubId == 0;
        }
        double area = 0;
        std::vector<double> lines;
    };
    static Found_s Find(int view) {
        Found_s found;
        // The square lies at z = 0, where this plane gives 1 * 0 + 100, so it is on the side that
        // the picker keeps.
        const DxPlane_s above{0, 0, 1, 100};
        EXPECT_TRUE(glKitPicker_c(glGetCurrentGlWorld())
                        .Run(*glSelectWindowRow(view), {&above, 1}, glKitPicker_c::Triangles | glKitPicker_c::Segments, found));
        return found;
    }

    // Takes the point by value, since the conversion overwrites it with window coordinates.
    static Vector_c PixelOf(int view, Vector_c point) {
        glModelPointToWindow(*glSelectWindowRow(view), point);
        return point;
    }
    // Returns a copy, so a camera kept by a test doesn't change when the view is turned or zoomed
    // later.
    static glCamera_t Camera(int view) { return *glGetCamera(*glSelectWindowRow(view)); }

    System system;
    int first;
};

}  // namespace

TEST_F(Scene, ViewsShareWhatIsCompiledAndEachShowsItsOwnChoice) {
    const int second = Open("-30 20");
    EXPECT_TRUE(Draw(first));
    // The square is compiled by now, but the second view has no index entry for it.
    EXPECT_EQ(Find(second).area, 0);
    EXPECT_FALSE(Draw(second)) << "it is there already";
    EXPECT_NEAR(Find(second).area, 4e6, 1);

    EXPECT_TRUE(Draw(second, 2, 1000)) << "a finer form is asked for";
    EXPECT_NEAR(Find(first).area, 1e6, 1) << "the other view gets it too, and loses the old one";
    // The finer form also serves a request for the coarser one, so nothing is built until the
    // object is invalidated.
    EXPECT_FALSE(Draw(first, 1));
    glInvalidateObject(plate);
    EXPECT_TRUE(Draw(first));

    // Detaching takes the plate out of one view and leaves the compiled object to the other, as
    // the checks on the second view show.
    glDetachObject(plate, 0, partType, first);
    EXPECT_EQ(Find(first).area, 0);
    EXPECT_FALSE(glIsObjectShown(plate, 0, 0, partType, first));
    wrld_delete_modelling_world(first);
    // The window row goes when the events are handled, so they are dispatched before the check.
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_EQ(glSelectWindowRow(first), nullptr);
    EXPECT_TRUE(glHasVisiblePart(plate, partType, second));
    EXPECT_EQ(glDeleteObjectFromWorlds(plate, 0, 0, second), 1);
    EXPECT_EQ(Find(second).area, 0);

    EXPECT_TRUE(fenestra::drive::CloseFrame(applGetViewFirstWindowName(second)));
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_EQ(glSelectWindowRow(second), nullptr);
    EXPECT_FALSE(applIsViewOpen(second));
}

TEST_F(Scene, BrokenLinesHaveTheirPatterns) {
    const struct {
        int style;
        double length;
        size_t dashes;
        // Style 2 splits 5000 into 40 periods of 125, half of each drawn: 62.5. At that period
        // 50000 would take 400 dashes, but 100 are expected, so the period grows to 500 and the
        // dash to 250. A line of 9 in style 4 is too short for a pattern and stays whole.
        double longest;
    } cases[] = {{1, 5000, 1, 5000}, {2, 5000, 40, 62.5}, {2, 50000, 100, 250}, {4, 1000, 4, 200}, {4, 9, 1, 9}, {5, 1000, 6, 1000 / 24.0}};
    for (const auto& [style, length, dashes, longest] : cases) {
        const auto object = glNewObject(plate, 0, 0, partType, 1, first, GL_LAYER_VIEW_OBJECTS);
        ASSERT_TRUE(glAddLineToObject(*object, {0, 0, 2}, {}, {length, 0, 0}, style));
        // An end that is no number is refused and leaves the object usable: the dashes counted
        // below come from the good line alone.
        EXPECT_FALSE(glAddLineToObject(*object, {0, 0, 2}, {}, {std::nan(""), 0, 0}, style));
        ASSERT_TRUE(glAddObjectRow(*object) && glAddObjectToLayerIndex(*object, first));
        const std::vector<double> lines = Find(first).lines;
        ASSERT_EQ(lines.size(), dashes) << style;
        EXPECT_NEAR(std::ranges::max(lines), longest, 0.01) << style;
        // Also clears the plate away, so the next case counts its own dashes.
        EXPECT_EQ(glDeleteObjectFromWorlds(plate, 0, 0, first), style == 1 ? 1 : 2) << "with the solid copy";
    }
}

TEST_F(Scene, ColoursOutlastChangesOfOpacity) {
    Draw(first);
    GlLayerRow* layer = glSelectLayerRow(GL_LAYER_OBJECTS, 0);
    // With flags 2 these are the arguments that Draw uses, so the same material has to come back
    // as the row already has. Other flags have to give a different one.
    const auto material = [&](int flags) { return glGetLayerTypeMaterial(layer, 1, {9, 0, 0}, 1, 2, flags); };
    EXPECT_EQ(material(2), glGetObjectRowMaterial(*layer, *glSelectObjectRow(*layer, plate, 0, 0)));
    EXPECT_NE(material(2), material(6));

    ASSERT_TRUE(glSetObjectColour(plate, 2, {9, 7, 1}));
    for (const int opacity : {3, 9, 0}) {
        ASSERT_TRUE(glSetObjectOpacity(plate, 0, 2, opacity));
        EXPECT_TRUE(glForEachPartColour(plate, 0, 0, [&](auto&, auto&, glColour_t colour) {
            // The opacity travels as the fourth part of the colour, while 9, 7, 1 must survive
            // each change, even at opacity 0, where the plate is no longer visible.
            return colour == glColour_t{9, 7, 1, opacity};
        }));
        EXPECT_EQ(glHasVisiblePart(plate, partType, first), opacity > 0);
    }
}

TEST_F(Scene, TheRecordFollowsTheCameraAndZoomsCanBeTakenBack) {
    const int view = Open("-30 20");
    const Vector_c centre = glSelectWindowRow(view)->Centre, before = PixelOf(view, centre);
    ASSERT_TRUE(glRotateView(view, 15, 0) && glRotateView(view, 0, -10));
    applView_t record;
    ASSERT_TRUE(applGetViewRecord(record, view));
    // Both turns are subtracted from the angles that the view was opened with: -30 - 15 = -45 and
    // 20 - (-10) = 30.
    EXPECT_NEAR(record.rotate_z, -45, 1e-6);
    EXPECT_NEAR(record.rotate_x, 30, 1e-6);
    const glCamera_t turned = Camera(view);
    // Rebuilds the camera from the record alone. If the record had missed a turn, the direction
    // would jump back here.
    ASSERT_TRUE(glApplyViewRecordToWindow(view) && glResetWindowCamera(view));
    EXPECT_LT(geometry::Distance(Camera(view).direction, turned.direction), 1e-6) << "the record leads to the same camera";
    // The view turns about its centre, so that point stays at the pixel it had before the turns.
    EXPECT_NEAR(PixelOf(view, centre).x, before.x, 0.01);
    EXPECT_NEAR(PixelOf(view, centre).y, before.y, 0.01);

    const std::string window = applGetViewFirstWindowName(view);
    fenestra::drive::Pointer(window, {.x = 100, .y = 60});
    Vector_c pointedAt, direction;
    // Taken before the zoom, while pixel (100, 60) still shows this point; the zoom has to keep it
    // under the pointer.
    ASSERT_TRUE(glWindowPointToModelLine(*glSelectWindowRow(view), 100, 60, pointedAt, direction));
    ASSERT_TRUE(glZoomView(0.5, view, 0));
    EXPECT_NEAR(PixelOf(view, pointedAt).x, 100, 1);
    EXPECT_NEAR(PixelOf(view, pointedAt).y, 60, 1);
    // The zoom left half the scale. The first step back restores the full scale, and the second
    // takes back the first, which leads to half again.
    for (const double factor : {1.0, 0.5}) {
        ASSERT_TRUE(glZoomPrevious());
        EXPECT_NEAR(Camera(view).scale, turned.scale * factor, 1e-9);
    }
    EXPECT_FALSE(glZoomView(std::nan(""), view, 0));
    // Takes the pointer out of the window, so that its position doesn't outlast the test.
    fenestra::drive::Pointer(window, {fenestra::drive::PointerInput_s::Leave});
}

TEST_F(Scene, PaperPicturesAreTheSameWhateverTheSamplingAndRefuseNonsense) {
    Draw(first);
    // Red is in the lowest byte and green in the next. Fog mixes other colours in, so red has to
    // lead green by more than 30 instead of matching a fixed value.
    const auto isRed = [](unsigned pixel) { return (pixel & 0xff) > (pixel >> 8 & 0xff) + 30; };  // through the fog
    const auto redPixels = [&](LargeBitmapJob job) {
        const glRaster_t picture = glRenderLargeBitmap(job, *glSelectWindowRow(first));
        int count = 0;
        for (int y = 0; picture && y < ras_getheight(picture.get()); ++y)
            for (int x = 0; x < ras_getwidth(picture.get()); ++x) count += isRed(ras_getpixel(picture.get(), x, y));
        // -1 tells a picture that was not made from one without red pixels, which gives 0.
        return picture ? count : -1;
    };
    ASSERT_TRUE(glZoomToBox(first, {{0, 0, 0}, {2000, 2000, 0}}));
    LargeBitmapJob job;
    // 254 mm are 10 inches, which at 150 dots per inch makes 1500 pixels each way; the square
    // covers half of that, 750.
    job.paperWidth = job.paperHeight = 254;
    job.resolution = 150;  // the square fills the middle, where four tiles meet
    for (const int sampling : {1, 3}) {
        job.sampling = sampling;
        // The edge of the square is 4 * 750 = 3000 pixels long, so the tolerance of 2000 is less
        // than one row of pixels around it, and a seam between tiles or a shift in size would
        // show.
        EXPECT_NEAR(redPixels(job), 750 * 750, 2000) << sampling;
    }

    // Returning true from the progress call stops the job, and no picture comes back.
    job.progress = [](double) { return true; };
    EXPECT_EQ(redPixels(job), -1) << "cancelled";
    for (const double width : {0.0, -297.0, 1e9, std::nan("")})
        EXPECT_FALSE(glWriteLargeBitmap(first, 600, width, 210, false, 1, true, system / "never.png")) << width;
    EXPECT_FALSE(glCreateGlWindow("View_09 window_1", 9, 0, {0, 0, 0, 0}, ""));
}

TEST_F(Scene, TheFaceUnderThePointerIsShownUntilItIsTaken) {
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0", "pos#6000:0:0"});
    // A shown face is an object row of its own, filed under the negative of its number.
    const auto isShown = [&](int face) { return glIsObjectShown(-face, 0, 0, 92, first); };
    glAutoShowStart("PickFace");
    glPlaneMoveCB(*glSelectWindowRow(first), {3000, 10, 0});
    // Counted while the face is shown. Taking it removes its row again, hence one less below.
    const size_t rows = glSelectLayerRow(GL_LAYER_OBJECTS, 0)->objects.Size();
    int face = 0;
    glTakePickedPlane(face);
    ASSERT_NE(face, 0);
    EXPECT_EQ(glSelectLayerRow(GL_LAYER_OBJECTS, 0)->objects.Size(), rows - 1);
    // Another point on the same beam, which runs from x = 0 to 6000: the face that was taken can
    // be shown again. At y = 3000 the pointer is off the beam, and the face goes.
    glPlaneMoveCB(*glSelectWindowRow(first), {2000, 10, 0});
    EXPECT_TRUE(isShown(face));
    glPlaneMoveCB(*glSelectWindowRow(first), {2000, 3000, 0});
    EXPECT_FALSE(isShown(face));
    glAutoShowEnd();
}

TEST_F(Scene, APathGoesOnAtARightAngle) {
    // The picks below belong to a running command, so one is started first.
    ASSERT_TRUE(vgRunScriptLine("action CreateBeam", nullptr));
    const auto snap = [&](double x, double y, const Vector_c* segment = nullptr) {
        // No snap leads to z = -1, so a point that still has it was left untouched.
        Vector_c point{-1, -1, -1};
        glSnapPerpendicularToPicks(point, {{x, y, 9000}, {x, y, 8000}}, 50, first, segment);
        return point;
    };
    acmd_stack_add_pick({0, 0, 500}, 0);
    EXPECT_EQ(snap(0, 0).z, -1) << "one pick is no path";
    acmd_stack_add_pick({3000, 4000, 500}, 0);
    // The path runs along (0.6, 0.8), so the right angle at its last pick runs along (0.8, -0.6),
    // and 1000 along it is (3800, 3400). The pointer is off by (18, 24), which is 30 and within
    // the 50 allowed; (36, 48) is 60 and too far.
    EXPECT_LT(geometry::Distance(snap(3800 + 18, 3400 + 24), {3800, 3400, 500}), 1e-6);
    EXPECT_EQ(snap(3800 + 36, 3400 + 48).z, -1) << "too far from it";
    const Vector_c wall[] = {{3820, 0, 500}, {3820, 9000, 500}};
    // With a segment the snap goes to where the perpendicular meets it: x = 3820 is 820 / 0.8 =
    // 1025 along, so y = 4000 - 0.6 * 1025 = 3385.
    EXPECT_LT(geometry::Distance(snap(3800, 3400, wall), {3820, 3385, 500}), 1e-6);
    // The command and its last pick outlive the fixture, so both are ended here.
    vgRunScriptLine("action Interrupt", nullptr);
    acmd_forget_last_pick_point();
}

TEST(SceneTables, RowsStayInOrderWhateverIsDrawnAnewBetweenThem) {
    GlLayerRow layer;
    // The fourth value, 100 + subId, is the number by which the row is deleted below.
    const auto insert = [&](int subId) { return glInsertObjectRow(layer, {7, subId, 1, 100 + subId, 0, 0}); };
    for (const int subId : {10, 20, 5, 12, 14, 30, 11, 1}) EXPECT_TRUE(insert(subId)) << subId;
    EXPECT_FALSE(insert(12)) << "it is there";
    // Takes out rows from the middle, the front and the end in turn; each has to find its old
    // place again when it is inserted.
    for (const int subId : {11, 12, 1, 30}) {
        glDeleteObjectRow(layer, 100 + subId);
        EXPECT_TRUE(insert(subId)) << subId;
    }
    std::vector<int> order;
    for (const ObjectRow& row : glListObjectRows(layer, 7)) order.push_back(row.SubId);
    EXPECT_EQ(order, (std::vector{1, 5, 10, 11, 12, 14, 20, 30}));
}

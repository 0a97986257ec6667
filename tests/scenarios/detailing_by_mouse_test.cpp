/*
 * Drives a shaded model view with simulated mouse input and checks what was selected, moved or
 * drawn. The fixture builds a small frame, opens and aims a view and binds a mouse to it. Tests
 * give world points, which the mouse turns into pixels for the current camera, so the camera has
 * to be aimed before a point is clicked. Results are read back from the selection rows, from the
 * stored records or by comparing pictures of the view. Menu switches and snap settings are shared
 * beyond a single test, so the fixture sets the ones it relies on.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "dialogs/options/menu_switches.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/kit/dzx_access.h"
#include "view/mouse3d/dm_handles.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/selection/operation_lists.h"
#include "view/selection/select_switches.h"
#include "view/snapping/object_lines.h"
#include "view/snapping/snap_toolbar.h"

// A detailer works on a frame in an oblique shaded view.

namespace drive = fenestra::drive;

namespace {

constexpr Vector_c head1{0, 0, 3600}, head2{6000, 0, 3600}, foot2{6000, 0, 0}, tieStart{0, 3000, 3600}, tieEnd{6000, 3000, 3600};
constexpr Vector_c onTie{2000, 3000, 3550}, onGirder{1500, 0, 3550}, onColumn{0, 0, 2000}, nowhere{3000, 0, 1000};

// Two columns stand at x = 0 and x = 6000 and a girder joins their heads at y = 0. The tie runs
// parallel to it at y = 3000 and touches nothing, so moving it changes no other member.
class Detailing : public testing::Test {
protected:
    // The model has to exist before the view is opened on it, and the mouse comes last because it
    // needs the number of that view.
    Detailing() {
        system.NewModel();
        column = Beam({0, 0, 0}, head1, "HEA300");
        Beam(foot2, head2, "HEA300");
        Beam(head1, head2, "IPE400");
        tie = Beam(tieStart, tieEnd, "IPE200");
        diaSetSnapSettings({}, true);  // as a user finds them
        diaSetMenuCheckValue("enable_drag", 1);
        view = openShadedView();
        Look({3000, 1500, 2000}, 16);
        mouse.emplace(view);
    }
    // The mouse goes first, while its view is still there. Interrupt then ends a command that a
    // test has left running, so that the next test doesn't click into it.
    ~Detailing() override {
        mouse.reset();
        drive::RunAction("Interrupt");
        diaSetMenuCheckValue("enable_drag", 0);
        acmd_forget_last_pick_point();
    }

    // Each beam is committed by itself, so it isn't still pending when a later drag or command
    // makes its own change.
    static int Beam(const Vector_c& a, const Vector_c& b, const char* profile) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    // Takes the highest number, which relies on numbers rising as objects are made. At least one
    // object of the type must exist, as the maximum of an empty range is undefined.
    static int Newest(int type) { return std::ranges::max(model::store::Db().Ids(type)); }
    // The order of the points counts. A wrong number of points ends this helper before the loop
    // could index past the shorter list, but the calling test goes on.
    static void ExpectPoints(int id, const std::vector<Vector_c>& wanted) {
        const std::vector<Vector_c> points = io_get_point_list(id);
        ASSERT_EQ(points.size(), wanted.size());
        for (size_t i = 0; i < points.size(); ++i)
            EXPECT_LT(geometry::Distance(points[i], wanted[i]), 0.001) << points[i].x << ", " << points[i].y << ", " << points[i].z;
    }

    // The direction goes towards larger x and y and downwards, so what has a smaller y lies nearer
    // to the viewer. A larger pixel value shows the frame from further off.
    void Look(const Vector_c& at, double pixel) const { lookAt(view, at, {0.45, 1, -0.6}, pixel); }
    // Aims 2 pixels to the right and 1 down from the projected point. Exact coordinates in the
    // results therefore come from snapping and not from the position of the mouse.
    ViewMouse::Pixel_s Beside(const Vector_c& point) const { return mouse->At(point).By(2, 1); }
    void Click(const Vector_c& point, int button = ViewMouse::Left) { mouse->Click(Beside(point), button); }
    void Drag(const Vector_c& from, const Vector_c& to) { mouse->Drag(Beside(from), Beside(to)); }

    // Declared first and so destroyed last, after everything that works on the model. The mouse is
    // optional because its view isn't known until the constructor body runs.
    System system;
    int view, column, tie;
    std::optional<ViewMouse> mouse;
};

}  // namespace

TEST_F(Detailing, HandlesInsideBodiesAreClickedAndDraggedToExactPoints) {
    Click(onTie);
    // With the tie already selected, a click at its end takes the handle there. The middle value
    // of the row becomes 2 for the second point, where a whole part has 0.
    Click(tieEnd);
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{tie, 2, 4}}));
    Drag(tieEnd, foot2);
    ExpectPoints(tie, {tieStart, foot2});
    drive::RunAction("Undo");

    // Drops the handle, so that the next click takes the whole tie again.
    Click(nowhere);
    Click(onTie);
    // The grip at x = 1000 is 1000 from the start and 5000 from the end, so the start lands on
    // foot2. The end follows 6000 further along x, at 12000.
    Drag({1000, 3000, 3600}, foot2);  // all of it, by its nearer end
    ExpectPoints(tie, {foot2, {12000, 0, 0}});
}

TEST_F(Detailing, ADragTakesWhatAClickWouldSelect) {
    const int lug = Beam({2000, 3000, 3500}, {2000, 3000, 3000}, "PL10*100");
    db_weld_s weld;
    weld.connectAssemblies = 1;
    // The weld joins the assemblies, so the tie and the lug are taken together once assemblies are
    // what a click selects.
    ASSERT_TRUE(models().CreateWeld(weld, tie, lug) && models().CommitChanges());
    sel_get_select_switches().select_assemblies = 1;
    sel_apply_switches_to_picker();
    const int assembly = models().GetAssemblyOf(tie);
    // With the switch on, the drag has to select by itself. With it off, a click comes first. Both
    // ways must end with the same selection and the same places.
    for (const int selectsByItself : {1, 0}) {
        diaSetMenuCheckValue("smart_select", selectsByItself);
        if (!selectsByItself) Click(onTie);
        Drag(tieStart, foot2);
        EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{assembly, 0, 97}}));
        ExpectPoints(tie, {foot2, {12000, 0, 0}});
        // The tie's start went from {0, 3000, 3600} to {6000, 0, 0}, a shift of {6000, -3000,
        // -3600}. The same shift takes the lug's top from {2000, 3000, 3500} to {8000, 0, -100}.
        ExpectPoints(lug, {{8000, 0, -100}, {8000, 0, -600}});
        drive::RunAction("Undo");
    }
    // The fixture's destructor doesn't touch the select switches, so the test puts this one back
    // itself.
    sel_get_select_switches().select_assemblies = 0;
    sel_apply_switches_to_picker();
}

TEST_F(Detailing, ADragLeavesNoDimensionBehind) {
    Click(onTie);
    for (const int keys : {0, int(ViewMouse::Control)}) {
        // The pointer rests at the same empty place for both pictures, so a highlight under it
        // can't make them differ.
        mouse->Move(mouse->At(nowhere));
        const ViewPicture before(view);
        mouse->keys = keys;
        Drag(tieStart, foot2);
        mouse->keys = 0;
        drive::RunAction("Undo");
        mouse->Move(mouse->At(nowhere));
        EXPECT_TRUE(before == ViewPicture(view)) << keys;
    }
}

TEST_F(Detailing, ACornerOfABarIsDragged) {
    db_rebar_s bar;
    bar.part = column;
    bar.size = "12";
    bar.grade = "B500B";
    bar.polygons = {{{{1000, 0, 1000}, {3000, 0, 1000}, {3000, 0, 2000}}}};
    ASSERT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Insert(bar));
    models().CommitChanges();
    Click({2000, 0, 1000});
    Click({3000, 0, 2000});
    // Handles count from 1, so the third corner is 3 here and points[2] in the record below.
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{bar.id, 3, 87}}));
    Drag({3000, 0, 2000}, head2);
    EXPECT_LT(geometry::Distance(model::store::Db().Get<db_rebar_s>(bar.id)->polygons[0].points[2], head2), 0.001);
}

TEST_F(Detailing, APlateIsPickedAndACornerMoved) {
    ASSERT_TRUE(drive::RunAction("CreateContourPlate"));
    // The fifth click returns to the first corner and closes the outline, which is why the plate
    // ends up with four points.
    for (const Vector_c& corner : {head1, head2, tieEnd, tieStart, head1}) Click(corner);
    drive::RunAction("Interrupt");
    const int plate = Newest(DB_PART);
    Click({3000, 1500, 3600});
    Click(tieEnd);
    // The target is the middle of the tie, x = 3000 between 0 and 6000, and is met exactly only
    // while middles are snapped to.
    drive::SetToolOption("main_frame", "mid_tb", "1");
    Drag(tieEnd, {3000, 3000, 3600});
    ExpectPoints(plate, {head1, head2, {3000, 3000, 3600}, tieStart});
}

TEST_F(Detailing, APositionIsPickedOnlyWhereTheViewShowsOne) {
    lookAt(view, {3000, 0, 1800}, {0, 1, 0}, 16);  // along the plane of the view
    ASSERT_TRUE(drive::RunAction("PickWorkArea"));
    // Looking along the plane, a pixel gives no position in it by itself. The first click
    // therefore counts for nothing, while the one at a column head finds a point to snap to.
    Click(nowhere);
    EXPECT_EQ(acmd_stack_pick_count(), 0);
    Click(head1);
    EXPECT_EQ(acmd_stack_pick_count(), 1);
}

TEST_F(Detailing, AListOfPointsEndsAlsoWhereTheViewShowsNoPosition) {
    lookAt(view, {3000, 0, 1800}, {0, 1, 0}, 16);  // along the plane of the view
    drive::SetToolOption("main_frame", "free_tb", "1");
    ASSERT_TRUE(drive::RunAction("CreatePolygonWeld"));
    Click(onColumn);
    Click(onGirder);
    Click(head1);
    Click(head2);
    // The first two clicks name the parts and the next two the line of the weld. The middle button
    // ends the list, though no position can be found under it.
    Click(nowhere, ViewMouse::Middle);
    ASSERT_EQ(model::store::Db().Ids(DB_WELDING).size(), 1u);
    const auto* weld = model::store::Db().Get<db_weld_s>(Newest(DB_WELDING));
    EXPECT_EQ(weld->polygon, (std::vector{head1, head2}));
}

TEST_F(Detailing, BoltsStandForTheirGroupUnlessSingleOnesAreAskedFor) {
    ASSERT_TRUE(drive::RunAction("CreateBolts"));
    Click(onGirder);
    Click(onColumn);
    Click(nowhere, ViewMouse::Middle);
    Click(head1);
    Click(head2);
    drive::RunAction("Interrupt");
    const int bolts = Newest(DB_SCREW);
    const auto places = [=] { return models().GetBoltPositions(bolts); };
    // Single bolts count from 1, so the number of places is also the number of the last bolt.
    const int last = int(places().size());
    const Vector_c at = places().back().at + Vector_c{0, 0, 8};
    Look(at, 2);

    Click(at);
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{bolts, 0, 65}}));
    Click({0, 0, 4000});
    mouse->Drag(mouse->At(at).By(-200, -100), mouse->At(at).By(100, 150));
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{bolts, 0, 65}})) << "in a rectangle";

    Look({3000, 1500, 2000}, 16);
    Click(head2);
    Drag(head2, tieEnd);
    // The first and last bolt lie on opposite sides of the axis, so their offsets cancel in the
    // sum, which points along it from x = y = 0. The axis now runs to {6000, 3000}, and 3000 /
    // 6000 = 0.5.
    const Vector_c row = places()[0].at + places().back().at;
    EXPECT_NEAR(row.y / row.x, 0.5, 1e-6) << "its second handle turns the group";

    sel_get_select_switches().sel_single_screws = 1;
    sel_apply_switches_to_picker();
    Look(places().back().at, 2);
    Click(places().back().at + Vector_c{0, 0, 8});
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{bolts, last, 81}}));
}

TEST_F(Detailing, HandlesOfAPickedPartDontCoverItsNeighbour) {  // from afar they reach over it
    const int first = Beam({0, 9000, 1500}, {500, 9000, 1500}, "PL10*200"), second = Beam({300, 9010, 1500}, {800, 9010, 1500}, "PL10*200");
    Look({3000, 1500, 2000}, 30);
    ASSERT_TRUE(drive::RunAction("CreateBolts"));
    // The plates overlap between x = 300 and 500. The clicks at 100 and 680 each meet one plate
    // only, on the face 5 in front of its axis.
    Click({100, 8995, 1450});
    Click({680, 9005, 1450});
    Click(nowhere, ViewMouse::Middle);
    Click(head1);
    Click(head2);
    drive::RunAction("Interrupt");
    const Ids_t parts = models().GetConnection(Newest(DB_SCREW)).parts;
    EXPECT_TRUE(std::ranges::is_permutation(parts, Ids_t{first, second})) << parts.size();
}

TEST_F(Detailing, WhatACommandWouldTakeLightsUp) {
    ASSERT_TRUE(drive::RunAction("CreateWeld"));
    mouse->Move(Beside(nowhere));
    const ViewPicture plain(view);
    mouse->Move(Beside(onColumn));
    // A mark at the pointer would change only a few pixels. A changed area this high means that
    // the column itself lights up.
    EXPECT_GT(ViewPicture(view).From(plain).height, 150);
    Click(onColumn);
    Click(onGirder);
    EXPECT_EQ(models().GetConnection(Newest(DB_WELDING)).parts.at(0), column);
}

TEST_F(Detailing, AClickOnNothingFramesTheViewAndLeavesItShaded) {
    const ViewPicture plain(view);
    Click(nowhere);
    const ViewPicture selected(view);
    const auto [x, y] = mouse->At(onColumn);
    // The pixel at the left edge shows the frame of the selected view. The 17 pixels across the
    // column must stay as they were, which they wouldn't if the shading were lost.
    EXPECT_NE(selected.At(1, 100), plain.At(1, 100));
    for (int i = -8; i <= 8; ++i) EXPECT_EQ(selected.At(x + i, y), plain.At(x + i, y));
}

TEST_F(Detailing, TheRightButtonSelectsAndADoubleClickOpensTheProperties) {
    constexpr int right = 3;
    Click(onTie, right);
    EXPECT_EQ(sel_get_selected_rows(), (drSelection_t{{tie, 0, 4}}));
    EXPECT_TRUE(drive::ChoosePopup("RedrawView"));

    Click(onTie);
    dzx::Ask(dzx_getview(glGetCurrentGlWorld(), glSelectWindowRow(view)->GlView), dzx::viewEvents)->OnDoubleClick(0);
    EXPECT_EQ(drive::Text("part_attrib", "profile"), "IPE200");
    drive::CloseFrame("part_attrib");

    drive::RunAction("CreateBeam");
    Click(nowhere, right);
    // The choice holds for one pick. The click at x = 1000 gives the middle of the tie at x =
    // 3000, and the next one gives the end of the column and not its middle.
    ASSERT_TRUE(drive::ChoosePopup("or_mid_tb"));
    Click({1000, 3000, 3600});
    Click(foot2);
    ExpectPoints(Newest(DB_PART), {{3000, 3000, 3600}, foot2});
}

TEST_F(Detailing, TabStepsThroughThePointsAndAnExtensionYieldsToOne) {
    drive::SetToolOption("main_frame", "extension_tb", "1");
    drive::RunAction("CreateBeam");
    mouse->Move(Beside(tieEnd));
    // Steps from the tie's end, beside which the pointer rests, to its start. The button is then
    // pressed without moving, as the beam has to begin at the point stepped to.
    drive::RunAction("NextPosition");
    mouse->Press();
    mouse->Release();
    for (const double z : {900, 600, 300, -100}) mouse->Move(mouse->At({6000, 0, z}));  // down the column and past its foot
    mouse->Click(mouse->At(foot2).By(0, 3));
    ExpectPoints(Newest(DB_PART), {tieStart, foot2});
}

TEST_F(Detailing, APlugInShowsAHandleAndDragsItToASnapPoint) {
    // HitTest answers with its own handle wherever the pointer is, so each press belongs to it.
    // The snap points are borrowed from the results and not owned, and OnDragEnd needs
    // SetPickResults to have brought at least one.
    struct Dragger : glDMHandleListener_c {
        explicit Dragger(int handle) : handle(handle) {}
        glPickRequest_t GetPickRequest() const override { return {.SnapPoints = 1}; }
        void SetPickResults(const glPickResults_t& results) override { snaps = results.snapPoints; }
        int HitTest(const glPickerData&, int) override { return handle; }
        void OnRollover(const glPickerData&, int) override {}
        void OnSelect(int, const glPickerData&, int) override {}
        void OnDragStart(int, int, const glPickerData&) override {}
        void OnDrag(int, int, const glPickerData&) override {}
        void OnDragEnd(int, int, const glPickerData&) override { glSetDMHandleLocation(handle, snaps->points.at(0).point); }
        bool OnKeyPressed(int) override { return false; }
        const int handle;
        const glSnapPoints_t* snaps = nullptr;
    };
    const ViewPicture plain(view);
    std::vector<uint32_t> pixels(32 * 16, 0x0000FFFF);
    // Rows run from the bottom up: the first 8 are red and appear below the middle, the other 8
    // are blue and appear above it.
    std::fill_n(pixels.begin(), 32 * 8, 0xFF0000FF);
    const int bitmap = glCreateDMHandleBitmap(32, 16, pixels), handle = glCreateDMHandle(0, nowhere, bitmap);
    const ViewPicture shown(view);
    const auto [x, y] = mouse->At(nowhere);
    EXPECT_NEAR(shown.From(plain).width, 32, 1);
    EXPECT_EQ(shown.At(x, y - 4), (ViewPicture::Pixel_t{0, 0, 255}));
    EXPECT_EQ(shown.At(x, y + 4), (ViewPicture::Pixel_t{255, 0, 0}));
    EXPECT_EQ(glCreateDMHandle(view, {}, bitmap + 1), 0);
    // 32 by 17 would need 544 pixels and only 512 are given, so no bitmap is made and 0 comes
    // back.
    EXPECT_EQ(glCreateDMHandleBitmap(32, 17, pixels), 0);

    glRegisterHandleListener(std::make_unique<Dragger>(handle));
    Drag(nowhere, foot2);
    glGetMouseManager()->UnregisterAllHandleListeners();
    Vector_c at;
    ASSERT_TRUE(glGetDMHandleLocation(handle, at));
    EXPECT_LT(geometry::Distance(at, foot2), 0.001);

    // The first picture was taken before the mouse had entered the view, so it has to leave again
    // before pictures are compared.
    mouse->Leave();
    EXPECT_TRUE(glDeleteDMHandle(handle));
    EXPECT_FALSE(glGetDMHandleLocation(handle, at));
    glCreateDMHandle(view, nowhere, GL_DEFAULT_HANDLE_BITMAP);
    const ViewPicture hollow(view);
    EXPECT_NEAR(hollow.From(plain).width, 16, 1);
    EXPECT_EQ(hollow.At(x, y), plain.At(x, y));
}

TEST_F(Detailing, ACornerInSightWinsOverBarsInTheWallBehindIt) {
    Beam({0, -3000, 4000}, {3000, -3000, 4000}, "2000*200");
    // The declarations run in order, so Newest still finds the front wall before the second one is
    // made.
    const int front = Newest(DB_PART), behind = Beam({2000, 1000, 1500}, {8000, 1000, 1500}, "3000*200");
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(front, 3, box));
    const Vector_c corner{box.max.x, box.min.y, box.max.z}, start = corner - Vector_c{0, 0, 1000},
                                                            looking = geometry::Normalised({0.45, 1, -0.6});
    // Follows the line of sight from the corner to the plane y = 1000. The direction has length
    // 1.25 before it is normalised, so looking.y is 0.8, and a corner at y = -3100 would need 4100
    // / 0.8 = 5125 along it.
    const Vector_c hidden = corner + looking * ((1000 - corner.y) / looking.y);
    db_rebar_s bars;
    bars.part = behind;
    bars.size = "12";
    bars.grade = "B500B";
    // The two bars cross exactly behind the corner on the screen, so both compete with it for each
    // click.
    bars.polygons = {{{hidden - Vector_c{0, 0, 800}, hidden + Vector_c{0, 0, 800}}},
                     {{hidden - Vector_c{800, 0, 0}, hidden + Vector_c{800, 0, 0}}}};
    ASSERT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Insert(bars));
    models().CommitChanges();
    drive::SetToolOption("main_frame", "geometry_tb", "1");
    for (const double pixel : {8, 16, 30}) {
        Look(corner, pixel);
        // The end is clicked up to 3 pixels away from the corner at three distances, and the beam
        // must still end on the corner exactly.
        for (const auto& [right, down] : {std::pair(0, 0), {2, 0}, {0, -3}, {3, 1}}) {
            drive::RunAction("CreateBeam");
            system.Pick(start.x, start.y, start.z);
            mouse->Click(mouse->At(corner).By(right, down));
            ExpectPoints(Newest(DB_PART), {start, corner});
            drive::RunAction("Undo");
        }
    }
}

/*
 * Sends simulated mouse events to a shaded view and checks what they do to the selection, the
 * highlights, the camera, a waiting command and registered listeners. The fixture puts two level
 * beams above each other and a slanting one to their right, all in the plane y = 0, and looks at
 * them along y, so that x runs to the right and z upwards. Tests name model points and let the
 * current camera turn them into pixels, which hold only until the camera moves. Later tests draw
 * objects of their own or register listeners to see what picking offers them.
 */
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/part.h"
#include "dialogs/options/menu_switches.h"
#include "lumora/renderers.h"
#include "shell/startup/appl_script.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/kit/dzx_objects.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/highlight_states.h"
#include "view/mouse3d/mesh_contours.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/materials.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"

using geometry::Cross, geometry::Distance, geometry::Dot;
namespace drive = fenestra::drive;

namespace {

using Ids = std::set<int>;

class Mouse : public testing::Test {
protected:
    Mouse() {
        system.NewModel();
        lower = Beam({0, 0, 0}, {4000, 0, 0});
        upper = Beam({0, 0, 2000}, {4000, 0, 2000});
        brace = Beam({5000, 0, 0}, {7000, 0, 2000});
        // The order matters: the mouse is tied to the view's number, and the camera is set through
        // the view's window.
        view = openShadedView();
        mouse.emplace(view);
        LookFromSouth(GL_ORTHOGONAL);
    }
    // Some tests leave a command waiting or dragging switched on; both are undone here, while the
    // system still exists, because members are destroyed after this body.
    ~Mouse() override {
        mouse.reset();
        drive::RunAction("Interrupt");
        diaSetMenuCheckValue("enable_drag", 0);
    }

    static int Beam(const Vector_c& a, const Vector_c& b, const char* profile = "200*200") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    static Vector_c MiddleOf(int id) {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(id, 3, box));
        return (box.min + box.max) / 2;
    }
    static Ids Selected() {
        std::vector<int> ids = selt_get_selected_ids();
        std::erase_if(ids, [](int id) { return id <= 10; });  // a click on nothing selects the view
        return {ids.begin(), ids.end()};
    }

    // Looks at the middle of the model, x 3500 and z 1000. The last camera argument is model units
    // per pixel, so the window spans 14000 units across. It returns nothing because ASSERT_TRUE
    // needs a void function, and a failure leaves only this helper, not the test.
    void LookFromSouth(int projection) {
        glCameraSetProjection(Window(), projection);
        ASSERT_TRUE(glSetViewCamera(view, {3500, -12000, 1000}, {0, 1, 0}, {0, 0, 1}, 60, 14000.0 / Window().Width));
    }
    const GlWindowRow& Window() const { return *glSelectWindowRow(view); }
    glCamera_t Camera() const { return *glGetCamera(Window()); }
    ViewMouse::Pixel_s On(int id) const { return mouse->At(MiddleOf(id)); }
    ViewMouse::Pixel_s At(double x, double z) const { return mouse->At({x, 0, z}); }

    // Returns the state of the first drawn row of the object for which the query succeeds, which
    // it shows by returning 0. -1 means that no layer of the view has such a row.
    int StateOf(int id) const {
        for (const GlLayerRow* layer : glListLayersOfView(view))
            for (const ObjectRow& row : glListObjectRows(*layer, id))
                if (int state; !dzx_layergetobjectstate(glGetCurrentGlWorld(), layer->GlLayer, layer->GlStateblock, row.GlId, &state))
                    return state;
        return -1;
    }

    System system;
    int lower, upper, brace, view;
    std::optional<ViewMouse> mouse;
};

}  // namespace

TEST_F(Mouse, RaysMeetTheFacesThatASearchOfAllTrianglesFinds) {
    // The seed is fixed, so each run meets the same beams and rays.
    std::mt19937 random(1);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    const auto somewhere = [&] { return Vector_c{between(0, 7000), between(-2000, 2000), between(-1000, 3000)}; };
    for (int i = 0; i < 40; ++i) Beam(somewhere(), somewhere(), i % 2 ? "HEA300" : "D200");

    // Gathers the triangles of objects of type 4 in model coordinates. Hits whose layer or object
    // has no row are passed over, and returning 0 lets the run go on to the next triangle.
    struct All_s : glPickListener_i {
        int OnTriangle(const DxHit_s& hit, const Vector_c (&p)[3]) override {
            GlLayerRow* layer = glSelectLayerRowByGlLayer(hit.layer);
            if (const ObjectRow* row = layer ? glSelectObjectRowByGlId(*layer, hit.object) : nullptr; row && row->ObjectType == 4)
                triangles.push_back({p[0], p[1], p[2]});
            return 0;
        }
        std::vector<std::array<Vector_c, 3>> triangles;
    } all;
    // z + 1000000 is positive all over the model, so this single plane shuts nothing out.
    const DxPlane_s everything{0, 0, 1, 1e6};
    ASSERT_TRUE(glGetKitPicker().Run(Window(), {&everything, 1}, glKitPicker_c::Triangles, all));

    int met = 0;
    for (int i = 0; i < 400; ++i) {
        glCameraSetProjection(Window(), i % 2 ? GL_PERSPECTIVE : GL_ORTHOGONAL);
        const Vector_c eye{between(-9000, 16000), between(-15000, -6000), between(-6000, 9000)};
        glSetViewCamera(view, eye, geometry::Normalised(Vector_c{3500, 0, 1000} - eye), {0, 0, 1}, 50, 12);
        mouse->Move(mouse->At(somewhere()));
        const glRay_t ray = *glGetPointerRay(Window());
        // 1e9 stands for a miss on both sides, so a ray that meets nothing compares as equal.
        double expected = 1e9, found = 1e9;
        for (const auto& [a, b, c] : all.triangles) {  // the ray passes all three edges on the same side
            const auto side = [&](const Vector_c& p, const Vector_c& q) {
                return Dot(Cross(p - ray.origin, q - ray.origin), ray.direction) > 0;
            };
            // The normal gives the depth as normal.(a - origin) / normal.direction. A triangle
            // parallel to the ray would divide by zero and is left out, and the smallest depth is
            // the face in front.
            const Vector_c normal = Cross(b - a, c - a);
            if (side(a, b) == side(b, c) && side(b, c) == side(c, a) && Dot(normal, ray.direction) != 0)
                expected = std::min(expected, Dot(normal, a - ray.origin) / Dot(normal, ray.direction));
        }
        for (const glPickHit_t& hit : glGetPickHits())
            if (hit.kind == GL_HIT_FACE && hit.type == 4) found = std::min(found, hit.depth);
        ASSERT_NEAR(found, expected, 0.001) << "ray " << i;
        met += found < 1e9;
    }
    // Rays that miss prove little, so more than a quarter of the 400 have to meet a face.
    EXPECT_GT(met, 100);
}

TEST_F(Mouse, ClicksSelectByTheKeysAndTheHighlightFollowsThePointer) {
    mouse->Move(On(upper));
    // 101 is the state of what lies under the pointer, 100 that of what is selected.
    EXPECT_EQ(StateOf(upper), 101);
    mouse->Click(On(lower));
    EXPECT_EQ(Selected(), Ids{lower});
    EXPECT_EQ(StateOf(upper), 0);
    // Shift adds the brace to the lower beam; Control on the lower beam, already selected, takes
    // it out again and leaves the brace.
    mouse->keys = ViewMouse::Shift;
    mouse->Click(On(brace));
    mouse->keys = ViewMouse::Control;
    mouse->Click(On(lower));
    EXPECT_EQ(Selected(), Ids{brace});
    mouse->Leave();
    EXPECT_EQ(StateOf(lower), 0);
    EXPECT_EQ(StateOf(brace), 100);
}

TEST_F(Mouse, RectanglesEncloseToTheRightAndCrossToTheLeft) {
    for (const int projection : {GL_ORTHOGONAL, GL_PERSPECTIVE}) {
        LookFromSouth(projection);
        // Both level beams end at x 4000 and lie inside. The brace runs from 5000 to 7000 and
        // sticks out at 5500, so it is not enclosed.
        mouse->Drag(At(-400, 2500), At(5500, -500));
        EXPECT_EQ(Selected(), (Ids{lower, upper})) << projection;
        // Dragged to the left, touching is enough: the brace is cut between x 5000 and 5500. The
        // upper beam at z 2000 stays above the rectangle, which ends at 1000.
        mouse->Drag(At(5500, -500), At(-400, 1000));
        EXPECT_EQ(Selected(), (Ids{lower, brace})) << projection;
        // The beam ends right at x 4000, so only the last 8 pixels make the rectangle enclose it.
        mouse->Drag(At(-400, 2500), At(4000, 1000).By(8, 0));
        EXPECT_EQ(Selected(), Ids{upper}) << "the rectangle reaches as far as the pointer did, " << projection;
        // Both corners lie at the same height across the lower beam, which a rectangle with any
        // height would have crossed.
        mouse->Drag(At(4500, 0).By(0, 5), At(-400, 0).By(0, 5));
        EXPECT_EQ(Selected(), Ids{}) << "it has no height";
    }
}

TEST_F(Mouse, AGridLineIsHitByItself) {
    // The number is asked for before the view is opened, because the script line does not hand it
    // back.
    const int plan = applGetFreeModelViewNumber();
    ASSERT_TRUE(vgRunScriptLine("view3d 0 90", nullptr));
    ViewMouse there(plan);
    // The pointer stands 2 pixels beside the line x = 0, yet the hit has to give a point on the
    // line itself.
    there.Move(there.At({0, 3000, 0}).By(2, 0));
    const auto hits = glGetPickHits();
    const auto hit = std::ranges::find(hits, 54, &glPickHit_t::type);
    ASSERT_NE(hit, hits.end());
    EXPECT_NEAR(hit->point.x, 0, 0.01);
    EXPECT_NE(glSelectGridLineRow(hit->id, hit->sub, plan), nullptr);
}

TEST_F(Mouse, TheMiddleButtonPansAndTurnsWhileACommandWaits) {
    ASSERT_TRUE(drive::RunAction("CreateBeam"));
    const auto before = On(upper);
    mouse->Move(before);
    mouse->Press(ViewMouse::Middle);
    // 2 pixels of movement do not start a pan, 4 do.
    mouse->Move(before.By(2, 0));
    EXPECT_EQ(glGetInteractionState(), GL_STATE_PICKING) << "a trembling hand";
    mouse->Move(before.By(4, 0));
    // The pan counts from where it began, 4 pixels along, and not from the press: 54 - 4 = 50
    // across and 30 down.
    mouse->Move(before.By(54, 30));
    mouse->Release(ViewMouse::Middle);
    EXPECT_NEAR(On(upper).x, before.x + 50, 1);
    EXPECT_NEAR(On(upper).y, before.y + 30, 1);

    // With Control the same button turns the view about the window's centre point, which therefore
    // has to stay at its pixel.
    const auto centre = mouse->At(Window().Centre);
    mouse->keys = ViewMouse::Control;
    mouse->Drag(before, before.By(60, 40), ViewMouse::Middle);
    mouse->keys = 0;
    EXPECT_LT(Camera().direction.z, -0.2);
    EXPECT_NEAR(mouse->At(Window().Centre).x, centre.x, 1);
    geoTransformation_t display;
    applGetViewDisplayTransformation(view, display);
    // The view's own z axis points back at the eye, so its negative must agree with the camera's
    // direction.
    EXPECT_LT(Distance(geometry::TransformDirection(display.toGlobal, {0, 0, -1}), Camera().direction), 1e-6)
        << "the view's record follows";

    // The same drag is repeated with turning switched off, and the direction must come out exactly
    // unchanged.
    diaSetMenuCheckValue("disable_view_rotation", 1);
    const Vector_c direction = Camera().direction;
    mouse->keys = ViewMouse::Control;
    mouse->Drag(before, before.By(60, 40), ViewMouse::Middle);
    mouse->keys = 0;
    diaSetMenuCheckValue("disable_view_rotation", 0);
    EXPECT_EQ(Camera().direction, direction);

    mouse->Leave();
    mouse->Click(On(upper));
    // One pick in all: none of the drags with the middle button has given the command a point, and
    // it still waits for more.
    EXPECT_EQ(acmd_stack_pick_count(), 1);
    EXPECT_EQ(glGetInteractionState(), GL_STATE_PICKING);
}

TEST_F(Mouse, TheWheelZoomsTowardsThePointer) {
    for (const int projection : {GL_ORTHOGONAL, GL_PERSPECTIVE}) {
        LookFromSouth(projection);
        const auto before = On(brace);
        // The distance in pixels between two beams measures the scale. It has to grow by more than
        // 5 percent while the beam under the pointer stays within 2 pixels.
        const int apart = before.x - On(upper).x;
        mouse->Move(before);
        mouse->Wheel(2);
        EXPECT_GT(On(brace).x - On(upper).x, apart * 1.05) << projection;
        EXPECT_NEAR(On(brace).x, before.x, 2);
        EXPECT_NEAR(On(brace).y, before.y, 2);
    }
}

TEST_F(Mouse, APlaneSeenFromTheSideGivesNoPoint) {
    ASSERT_TRUE(drive::RunAction("CreateBeam"));
    // This spot is empty, halfway between the level beams, so no object can supply a point either.
    mouse->Click(At(2000, 1000));
    EXPECT_EQ(acmd_stack_pick_count(), 0);
    ASSERT_TRUE(drive::Pick(applGetViewFirstWindowName(view), 1234.5, 67, 890));
    Vector_c picked;
    ASSERT_TRUE(acmd_stack_get_pick(0, picked)) << "a script means its point";
    EXPECT_EQ(picked, (Vector_c{1234.5, 67, 890}));
}

TEST_F(Mouse, WhatIsSelectedIsDragged) {
    diaSetMenuCheckValue("enable_drag", 1);
    // Seen from above with y upwards and 20 units to a pixel, so 100 pixels up the window move the
    // beam by 2000 in y.
    glSetViewCamera(view, {3500, 0, 20000}, {0, 0, -1}, {0, 1, 0}, 60, 20);
    const Vector_c before = MiddleOf(brace);
    // The beam is selected first, since the drag takes hold of what is selected.
    mouse->Click(On(brace));
    mouse->Drag(On(brace), On(brace).By(0, -100));
    EXPECT_NEAR(MiddleOf(brace).y - before.y, 2000, 200);
    EXPECT_FALSE(glIsDragActive());
}

TEST_F(Mouse, ObjectsAndViewsMayGoWhileAButtonIsHeld) {
    mouse->Move(On(upper));
    mouse->Press();
    // The object pressed on is gone before the release, which must not select it after all.
    ASSERT_TRUE(models().DeleteObject(upper));
    models().CommitChanges();
    mouse->Release();
    EXPECT_FALSE(Selected().contains(upper));

    // Taken before the rectangle is begun, to be compared with the view while the band is shown.
    const ViewPicture plain(view);
    mouse->Move(At(-400, 2500));
    mouse->Press();
    mouse->Move(At(5500, -500));
    ASSERT_TRUE(glIsAreaSelectionActive());
    // The rectangle is 5900 of the window's 14000 units wide, about 0.42 of it, and so wider than
    // a third.
    EXPECT_GT(ViewPicture(view).From(plain).width, Window().Width / 3) << "the rubber band";
    drive::CloseFrame(applGetViewFirstWindowName(view));
    vgRunScriptLine("wait", nullptr);
    mouse->Release();
    // The release comes after its view was closed; nothing may stay pressed, active or under the
    // mouse, and the rectangle selects nothing.
    EXPECT_FALSE(glIsAreaSelectionActive() || glIsButton1Down() || glGetViewUnderMouse());
    EXPECT_FALSE(Selected().contains(lower));
}

TEST_F(Mouse, RestoringKeepsWhatWasSelectedMeanwhile) {
    constexpr int restore = -1;
    // 100 and 101 together show as 102, in either order. Restoring takes off the 101 alone: a 100
    // asked for after it is kept, a 0 asked for meanwhile stays 0, and a repeated 101 does not
    // become the state to go back to.
    const struct {
        std::vector<int> requests;
        int shown;
    } cases[] = {{{101, restore}, 0},        {{100, 101}, 102},           {{100, 101, restore}, 100},    {{101, 100}, 102},
                 {{101, 100, restore}, 100}, {{100, 101, 0, restore}, 0}, {{100, 0, 100, restore}, 100}, {{101, 101, restore}, 0}};
    for (const auto& [requests, shown] : cases) {
        for (const int state : requests) state == restore ? glRestoreHighlights() : glHighlightObject(state, lower, 0, view, 4);
        EXPECT_EQ(StateOf(lower), shown) << testing::PrintToString(requests);
        // Clears the saved highlights and the mark, so that the next case starts from nothing.
        glRestoreHighlights();
        glUnmarkObject(lower, 0, view, 4);
    }
}

TEST_F(Mouse, SegmentsAreClippedToTheSidesOfTheWindow) {
    for (const int projection : {GL_ORTHOGONAL, GL_PERSPECTIVE}) {
        LookFromSouth(projection);
        // The first segment runs far past both sides and is shortened in place to the pixels 0 and
        // Width. The second lies wholly above the window, so the call returns false.
        Vector_c start{-1e5, 0, 1000}, end{1e5, 0, 1000}, above{0, 0, 1e5}, higher{0, 0, 2e5};
        ASSERT_TRUE(glClipSegmentToViewById(view, start, end));
        EXPECT_NEAR(mouse->At(start).x, 0, 1);
        EXPECT_NEAR(mouse->At(end).x, Window().Width, 1);
        EXPECT_FALSE(glClipSegmentToViewById(view, above, higher));
    }
}

TEST_F(Mouse, AViewIsZoomedToARectangleOrInPerspectiveToItsWorkArea) {
    EXPECT_FALSE(glZoomViewToRectangle(Window(), 5, 5, 5, 5));
    // Ten times as wide as it is high, so the width sets the scale: the left side comes to pixel 0
    // and z 100, half its height, to the middle of the window.
    ASSERT_TRUE(glZoomViewToRectangle(Window(), 5000, 0, 7000, 200));
    EXPECT_NEAR(At(5000, 100).x, 0, 1);
    EXPECT_NEAR(At(7000, 100).y, Window().Height / 2, 1);
    LookFromSouth(GL_PERSPECTIVE);
    // The same empty rectangle that was turned down above is accepted in perspective, where both
    // corners of the work area must end up inside the window.
    ASSERT_TRUE(glZoomViewToRectangle(Window(), 5, 5, 5, 5));
    Vector_c low, high;
    applGetViewCamera(view, low, high);
    for (const auto [x, y] : {mouse->At(low), mouse->At(high)}) EXPECT_TRUE(x >= 0 && x < Window().Width && y >= 0 && y < Window().Height);
}

// ---- What other drawers show

namespace {

constexpr int drawn = 900001;

// Builds one part of an object: the mesh, then the line from corner 0 to corner 2, then the
// material. The rows that make the object known to the view are added last. Calls with the same id
// and another part add to the same object.
void drawSquare(int view, int id, glPart_t part, int type, const Vector_c& corner) {  // 1000 wide, facing south, with its diagonal
    const auto object = glNewObject(id, part.SubId, part.SubSubId, type, 4, view, GL_LAYER_OBJECTS);
    const glMeshContour_t square{{corner, corner + Vector_c{1000, 0, 0}, corner + Vector_c{1000, 0, 1000}, corner + Vector_c{0, 0, 1000}}};
    const glCompiledPart_t made = *glEnsurePart(*object, part);
    ASSERT_TRUE(glMeshTessellate(*made.layer, made.GlId, {&square, 1}, {0, -1, 0}));
    glAddLineToObject(*object, part, square.points[0], square.points[2], GL_STYLE_SOLID);
    glSetPartMaterial(*object, part, glGetLayerTypeMaterial(made.layer, 4, {9, 0, 0}, 1, 2, 2));
    ASSERT_TRUE(glAddObjectRow(*object) && glAddObjectToLayerIndex(*object, view));
}

}  // namespace

TEST_F(Mouse, ReferenceObjectsOfferTheirVisibleLines) {
    drawSquare(view, drawn, {1, 1}, 88, {1000, 0, 500});
    drawSquare(view, drawn, {2, 1}, 88, {1000, 800, 550});
    // The pointer is right on the diagonal of the first square. The second square's diagonal
    // passes 50 higher, but there it lies 800 behind the first square's face.
    mouse->Move(At(1500, 1000));
    const auto edges = glGetToleratedEdges(drawn);
    ASSERT_EQ(edges.size(), 2u);
    EXPECT_EQ(edges[0].sub, 1);
    ASSERT_EQ(edges[0].segments.size(), 1u);
    // The diagonal of a square of 1000 is 1000 * sqrt(2) = 1414.2 long.
    EXPECT_NEAR(Distance(edges[0].segments[0][0], edges[0].segments[0][1]), 1414.2, 0.1);
    EXPECT_TRUE(edges[1].segments.empty()) << "hidden";
    mouse->Move(On(brace));
    EXPECT_TRUE(glGetToleratedEdges(drawn).empty());
}

TEST_F(Mouse, ARectangleEnclosesBoltsOnlyAsAWholeGroup) {
    drawSquare(view, drawn, {1, 1}, 65, {0, 0, 500});
    drawSquare(view, drawn, {2, 1}, 65, {2000, 0, 500});
    // Drags the rectangle once to the end, then draws it again and asks for the objects while the
    // button is still held. The list has to be filled before the release, which ends the
    // rectangle.
    const auto taken = [&](double from, double to, std::vector<int> types) {
        mouse->Drag(At(from, 1700), At(to, 300));
        mouse->Move(At(from, 1700));
        mouse->Press();
        mouse->Move(At(to, 300));  // the same again, and still held
        glRepeatSnapToleration(false, false);
        drSelection_t list;
        AddObjectToSelectList(list, types);
        mouse->Release();
        return list;
    };
    // Up to x 1500 only the first of the two squares is enclosed, which gives nothing for type 65
    // alone but its part 1 once 81 is allowed as well. Up to 3200 both are in.
    EXPECT_EQ(taken(-200, 1500, {65}), drSelection_t());
    EXPECT_EQ(taken(-200, 1500, {65, 81}), (drSelection_t{{drawn, 1, 65}}));
    EXPECT_EQ(taken(-200, 3200, {65}).size(), 2u);
    // Dragged to the left, crossing one square is enough, and the group comes back as a whole with
    // 0 in place of a part number.
    EXPECT_EQ(taken(1500, 500, {65}), (drSelection_t{{drawn, 0, 65}}));
}

// ---- Listeners

namespace {

std::string trace;

// Writes its priority to the trace whenever it is called and, if told to, consumes the event. The
// nearest face it asks for is kept from the pick results, or reset when there is none, and later
// handed out as the tolerated point.
struct Watcher_s : glTolerationListener_c {
    Watcher_s(int priority, bool consumes) : priority(priority), consumes(consumes) {}
    int GetPriority() const override { return priority; }
    glPickRequest_t GetPickRequest() const override { return {.NearestFace = 1}; }
    void SetPickResults(const glPickResults_t& results) override { face = results.nearestFace ? *results.nearestFace : glPickerRow_t(); }
    void OnMouseMove(int, const glPickerData&) override {
        trace += std::to_string(priority);
        if (consumes) glGetMouseManager()->ConsumeEvent();
    }
    void ToleratePickedPoint(int, const glPickerData&, const Vector_c&, uint32_t) override { OnMouseMove(0, {}); }
    void GetToleratedPoint(Vector_c& point, uint32_t& kind) override {
        point = face.point;
        kind = GR_HIT_FREE;
    }

    int priority;
    bool consumes;
    glPickerRow_t face;
};

// Answers with handle 7 near the left side and with 0, no handle, elsewhere. The number of objects
// under the pointer is kept from the latest pick results, so the end of a drag can tell what it
// came down on.
struct Handles_s : glDMHandleListener_c {  // one in the left 50 pixels
    glPickRequest_t GetPickRequest() const override { return {.AllObjects = 1}; }
    void SetPickResults(const glPickResults_t& results) override { under = results.objects->size(); }
    int HitTest(const glPickerData& event, int) override { return event.x < 50 ? 7 : 0; }
    void OnRollover(const glPickerData&, int) override {}
    void OnSelect(int handle, const glPickerData&, int) override { trace += "select" + std::to_string(handle); }
    void OnDragStart(int, int, const glPickerData& event) override { trace += " from" + std::to_string(event.x); }
    void OnDrag(int, int, const glPickerData&) override {}
    void OnDragEnd(int, int, const glPickerData&) override {
        trace += " onto" + std::to_string(under);
        // The listener was handed over as a unique_ptr, so none of its members is used after it
        // has taken itself off the list.
        glGetMouseManager()->UnregisterHandleListener(this);
    }
    bool OnKeyPressed(int) override { return false; }

    size_t under = 0;
};

}  // namespace

TEST_F(Mouse, ListenersComeByPriorityUntilOneTakesTheEvent) {
    glMouseManager_c& manager = *glGetMouseManager();
    // Registered in the order 3, 2, 1 but called from the lowest number up; 2 consumes the event,
    // so 3 never appears in the trace.
    for (const auto& [priority, consumes] : {std::pair{3, false}, {2, true}, {1, false}})
        ASSERT_TRUE(glRegisterTolerationListener(std::make_unique<Watcher_s>(priority, consumes)));
    trace.clear();
    mouse->Move(On(upper));
    mouse->Move(On(upper));
    EXPECT_EQ(trace, "12") << "the same event comes once";
    Vector_c point;
    uint32_t kind = 0;
    EXPECT_TRUE(manager.TolerateAtCursor(point, kind, true));
    // The beam is 200 thick, which puts the face towards the eye 100 south of its middle.
    EXPECT_LT(Distance(point, MiddleOf(upper) - Vector_c{0, 100, 0}), 30) << "on the near face";
    // A consumed click does not reach the selection; once the listeners are gone, the next one
    // does.
    mouse->Click(On(upper));
    EXPECT_FALSE(Selected().contains(upper));
    manager.UnregisterAllTolerationListeners();
    mouse->Click(On(lower));
    EXPECT_EQ(Selected(), Ids{lower});
}

TEST_F(Mouse, HandlesAreClickedAndDragged) {
    ASSERT_TRUE(glRegisterHandleListener(std::make_unique<Handles_s>()));
    trace.clear();
    mouse->Click({20, 20});
    // The start is reported at the pressed pixel, x 30, and the end with the single object found
    // at the brace. The listener then leaves, and the state is idle again.
    mouse->Drag({30, 20}, On(brace));
    EXPECT_EQ(trace, "select7 from30 onto1");
    EXPECT_EQ(glGetInteractionState(), GL_STATE_IDLE);
}

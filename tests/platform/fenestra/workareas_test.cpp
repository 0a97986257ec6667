/*
 * Sends mouse and key input to work areas and checks who receives it: the running command, the
 * selector functions set on the globals object, or the handler of an external frame. The receivers
 * write to the shared trace, so a gesture is compared as a sequence such as "15 16b ". The first
 * test also records pointer input as operations and runs them again, expecting the same sequence.
 * The second follows an external frame from creation through painting and input to deletion.
 */
#include "fenestra/workareas.h"

#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/services.h"
#include "kit.h"

using namespace fenestra;

namespace {

int queries = 0;  // 1: something can be moved
int noteSelector(fnk_event_t* event) {
    trace += std::to_string(event->type) + (event->count > 1 ? "b " : " ");
    // A nonzero answer is given just to the move query, and only while queries is set; a resize
    // query gets 0 like the other events.
    return event->type != FNK_EVENT_QUERYMOVE && event->type != FNK_EVENT_QUERYRESIZE ? 0 : event->type == FNK_EVENT_QUERYMOVE && queries;
}

int noteDrag(fnk_event_t* event) {
    // The c keeps these entries apart from those of noteSelector.
    trace += "c" + std::to_string(event->type) + ' ';
    return 0;
}

// Returns void because the ASSERT macros leave with a plain return; a failure here ends Show but
// not the test that called it.
void Show(const char* name) {
    const int place[] = {0, 0, 200, 100};
    const double area[] = {0, 0, 100, 100};
    ASSERT_NE(daw_createworkarea(name, "FNK_MDI_PARENT", place, "test_plane", "Plane"), 0);
    ASSERT_EQ(daw_displayworkarea(name, area), 0);
}

}  // namespace

TEST_F(Kit, GesturesGoToTheCommandOrTheSelector) {
    Show("Test plane");
    double area[4];
    daw_getworkareacoordinates("Test plane", area);
    // The window is 200 by 100 and the area 100 by 100, so the height fits and the width doubles
    // around its middle: 50 - 100 = -50 and 50 + 100 = 150.
    EXPECT_EQ(std::vector(area, area + 4), (std::vector<double>{-50, 0, 150, 100})) << "widened to the window's ratio";

    dao_setattributes(dao_findobject(1, "globals", nullptr, 0),
                      {{"SELECTORFILTER", da_bind<noteSelector>}, {"SELECTORCURSOR", da_bind<noteDrag>}});
    drive::Click("Test plane", 10, 10);
    drive::Click("Test plane", 10, 10, 1, 4);
    drive::Click("Test plane", 10, 10, 1, 8);
    drive::DoubleClick("Test plane", 10, 10);
    // The double click arrives as a single click first, 12, and then as 21.
    EXPECT_EQ(TakeTrace(), "12 13 14 12 21 ");
    drive::Drag("Test plane", 10, 10, 60, 60);
    EXPECT_EQ(TakeTrace(), "15 16b ") << "nothing to move there: a rectangle";
    queries = 1;
    drive::Drag("Test plane", 10, 10, 60, 60);
    // Both drags begin with 15. With queries at 0 one closing event follows; at 1 the cursor
    // function is told three times before the selector gets 30b.
    EXPECT_EQ(TakeTrace(), "15 28 c28 c29 c30 30b ");
    queries = 0;

    struct Recorder_s : Observer_i {
        std::vector<drive::Operation_s> operations;
        void OnOperation(const drive::Operation_s& operation) override { operations.push_back(operation); }
    } recorder;
    Attach(&recorder);
    // Takes screen pixels, where Drag above takes world coordinates: with the area starting at -50
    // and one unit to a pixel, screen x 60 is world x 10, and 110 is 60.
    const auto press = [](int x1, int y1, int x2, int y2, int keys) {  // the mouse, on the screen
        drive::Pointer("Test plane", {drive::PointerInput_s::Press, x1, y1, 1, keys});
        drive::Pointer("Test plane", {drive::PointerInput_s::Release, x2, y2, 1, keys});
    };
    press(60, 90, 60, 90, 8);
    press(60, 90, 110, 40, 0);
    Detach(&recorder);
    const std::string byMouse = TakeTrace();
    EXPECT_EQ(byMouse, "14 15 16b ");
    for (const drive::Operation_s& operation : recorder.operations) EXPECT_EQ(drive::Run(operation, nullptr), drive::Run_e::Done);
    EXPECT_EQ(TakeTrace(), byMouse) << "as a macro repeats it";

    // State a leads back to itself, so the command goes on taking points. The drag callback has no
    // parameter of its own and gets box from the state, while the click has one.
    Describe(R"(input test_zoom { on FNK_EVENT_DRAG1 CALLBACK takePoint; on FNK_EVENT_CLICK1 CALLBACK takePoint CALLBACKPARAMETER click }
command test_area { state a INPUT test_zoom INPUTPARAMETER box NEXT a })");
    das_startcommand("test_area", nullptr);
    drive::Drag("Test plane", 10, 20, 60, 60);
    drive::Click("Test plane", 5, 6);
    EXPECT_EQ(TakeTrace(), "point(10,20,box) point(5,6,click) ");
    // NOINPUT sends the click to the selector although the command is still running; the null
    // value below takes the attribute away again.
    dao_setattributes(dao_findobject(1, "world", "test_plane", 0), {{"NOINPUT", "TRUE"}});
    drive::Click("Test plane", 5, 6);
    EXPECT_EQ(TakeTrace(), "12 ") << "a world that only selects";
    dao_setattributes(dao_findobject(1, "world", "test_plane", 0), {{"NOINPUT", nullptr}});

    EXPECT_TRUE(drive::CloseFrame("Test plane"));
    EXPECT_EQ(daw_getworkareastate("Test plane"), 1);
    EXPECT_FALSE(drive::Click("Test plane", 0, 0));
    Show("Test plane");  // the name is free again
}

TEST_F(Kit, ExternalFramesPaintAndTranslateInput) {
    struct View_s : IDawEventHandler {
        void OnCreate() override { trace += "create "; }
        void OnDestroy() override { trace += "destroy "; }
        void OnPaint() override { trace += "paint "; }
        void OnSize(int w, int h) override { trace += std::to_string(w) + 'x' + std::to_string(h) + ' '; }
        void OnMouseMove(int flags, int x, int y) override {
            trace += "move(" + std::to_string(flags) + ',' + std::to_string(x) + ',' + std::to_string(y) + ") ";
        }
        void OnButtonDown(int button, int flags, int, int) override {
            trace += "down(" + std::to_string(button) + ',' + std::to_string(flags) + ") ";
        }
        void OnKeyDown(int key) override { trace += "key(" + std::to_string(key) + ") "; }
    } view;
    dao_createobject(1, "workarea", "Test 3-D", 4, {{"WORLDKEYWORD", "EXTERNAL"}, {"WIDTH", 640}, {"HEIGHT", 480}});
    ASSERT_EQ(daw_displayworkarea("Test 3-D", nullptr), 0);
    CDawExternalFrame* frame = dau_getextframeinterface(dau_getworkareaframeptr("Test 3-D"), 3);
    ASSERT_NE(frame, nullptr);
    // Set before CreateWindow, so that OnCreate already reaches the view.
    frame->SetEventHandler(&view);
    EXPECT_TRUE(frame->CreateWindow("view", 0, nullptr));
    frame->Show();
    das_processevents(0);
    const int one[] = {0, 0, 10, 10}, two[] = {600, 400, 700, 500};
    frame->Invalidate(one);
    frame->Invalidate(two);
    int count = 0, bounds[4], second[4];
    // Two separate rectangles give 3; after Update has painted them, the same call gives 1.
    EXPECT_EQ(frame->GetUpdateRegion(&count, bounds), 3);
    frame->GetUpdateRect(1, second);
    EXPECT_EQ(std::vector(second, second + 4), (std::vector{600, 400, 640, 480})) << "cut to the window";
    frame->Update();
    EXPECT_EQ(frame->GetUpdateRegion(&count, bounds), 1);
    EXPECT_EQ(TakeTrace(), "create 640x480 paint paint ");

    drive::Pointer("Test 3-D", {.kind = drive::PointerInput_s::Move, .x = 3, .y = 4});
    drive::Pointer("Test 3-D", {.kind = drive::PointerInput_s::Press, .x = 3, .y = 4, .button = 2, .keys = 8});
    drive::Pointer("Test 3-D", {.kind = drive::PointerInput_s::Move, .x = 5, .y = 4});
    drive::Key(16, true);
    // 24 is the 8 passed as keys plus 16, and that 16 stays in the next move because button 2 is
    // still down. Key 16 reaches the view translated to 88.
    EXPECT_EQ(TakeTrace(), "move(64,3,4) down(2,24) move(16,5,4) key(88) ");
    drive::Key(16, false);

    static double picked = 0;
    das_setpickcallback([](const char*, const double point[3], int, int) {
        picked = point[2];
        return 0;
    });
    EXPECT_TRUE(drive::Pick("Test 3-D", 1, 2, 3.5));
    EXPECT_EQ(picked, 3.5);
    das_setpickcallback(nullptr);
    // The view is a local object, so the work area is deleted, and OnDestroy delivered, before the
    // view goes out of scope.
    EXPECT_EQ(daw_deleteworkarea("Test 3-D"), 0);
    EXPECT_EQ(TakeTrace(), "destroy ");
    frame->Invalidate(nullptr);  // a view may still hold its frame
    das_processevents(0);
    EXPECT_EQ(TakeTrace(), "");
}

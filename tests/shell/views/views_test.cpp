/*
 * Checks that a view's number, its stored row and its window stay in step while views are opened,
 * closed, undone, saved and loaded. Each test creates its own System, clears it of views and opens
 * new ones through openView. It then reads the outcome from the rows, the frame functions or the
 * text that shown builds. Changes are generally followed by settle before windows are read,
 * because pending events have to be dispatched first. The last test covers the user's setup file
 * instead, both reading and writing it.
 */
#include <gtest/gtest.h>

#include <tuple>

#include "base/model_library.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/workareas.h"
#include "plana/drawings.h"
#include "shell/views/model_views.h"
#include "shell/views/user_setup.h"
#include "support/system.h"
#include "tables/memora.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/world/view_worlds.h"

namespace {

void settle() { drawings::Drawings_i::Get()->DispatchEvents(); }

// The switch is 1 just for this deletion and then goes back to the value it had. Later closings in
// a test therefore follow the usual rule, by which a named view keeps its row and a draft loses
// it.
void openModelWithoutViews(System& system) {
    system.NewModel();
    const int before = applSetDeleteViewRowsOnClose(1);
    applDeleteAllViews();
    applSetDeleteViewRowsOnClose(before);
    settle();
}

// The number must be free, or the first expectation fails. The name is stored before the window
// opens, so the window's title can show it. The result is the id of the row, not the view number:
// it still finds the row after closing, when the number has changed.
int openView(int view, const std::string& name) {  // with a window, as commands do it; its row
    EXPECT_EQ(applCreateModelView(view), view);
    settle();
    applView_t row;
    EXPECT_TRUE(applGetViewRecord(row, view));
    row.name = name;
    EXPECT_TRUE(models().UpdateView(row) && wrld_open_view_window(view, 1));
    settle();
    return row.id;
}

std::string shown() {  // "1 Plan, 3": open views with their names, as their windows tell
    std::string text;
    for (const int view : applGetOpenViewIds()) {
        const std::string window = applGetViewFirstWindowName(view);
        // An open view whose first window is not in state 3 is listed as "no window", so a missing
        // window shows up in the comparison instead of being skipped.
        const std::string title = daw_getworkareastate(window.c_str()) == 3 ? daf_getframetitle(window.c_str()) : "no window";
        text += (text.empty() ? "" : ", ") + title;
    }
    return text;
}

}  // namespace

TEST(Views, FollowTheirRows) {
    System system;
    openModelWithoutViews(system);
    const int plan = openView(1, "Plan"), draft = openView(2, "(draft)");
    EXPECT_EQ(applCreateModelView(0), 3) << "the first free number";
    // A refused number comes back as a negative value and opens nothing, as the list of three
    // views below confirms.
    EXPECT_EQ(applCreateModelView(2), -2) << "this one is in use";
    settle();
    EXPECT_EQ(applGetOpenViewIds(), (std::vector{1, 2, 3}));
    // View 3 has a number but never got a window through wrld_open_view_window, so this call is
    // expected to remove it and leave the other two.
    applSyncViewWindows();
    EXPECT_EQ(shown(), "View 1 - Plan, View 2 - (draft)") << "a view without a window cannot stay";

    daf_setframelocation("View_01 window_1", 40, 50);
    daf_setframesize("View_01 window_1", 600, 400);
    // Ends the undo step here. The undo below then takes back the two deletions together, but not
    // the creation of the views.
    models().CommitChanges();
    EXPECT_EQ(gr_delete_view(1), 1);
    EXPECT_EQ(gr_delete_view(2), 1);
    settle();
    EXPECT_EQ(shown(), "");
    applView_t row;
    ASSERT_TRUE(models().ReadView(plan, row)) << "a view with a name is kept";
    // A closed view stays stored under the negative of its row id, invisible, with the place of
    // its window as "x y width height". Here that is 40 50 from the location and 600 400 from the
    // size set above.
    EXPECT_EQ(std::tuple(row.view_number, row.visibility, row.geometry), std::tuple(-plan, 0, "40 50 600 400"));
    EXPECT_FALSE(models().ReadView(draft, row));
    models().CommitChanges();

    // With 0 the step is undone and both views return; with 1 it is done again and they are gone
    // once more.
    EXPECT_EQ(dbv_undo(0), 0);
    settle();
    EXPECT_EQ(shown(), "View 1 - Plan, View 2 - (draft)") << "with their windows";
    EXPECT_EQ(dbv_undo(1), 0);
    settle();
    EXPECT_EQ(shown(), "");
}

TEST(Views, GiveTheirNumberBackAtOnce) {
    System system;
    openModelWithoutViews(system);
    openView(1, "(draft)");
    openView(2, "Plan");
    wrld_delete_modelling_world(1);
    // There is no settle between the deletion and this question, so the number has to be free
    // before any events are dispatched.
    EXPECT_EQ(applGetFreeModelViewNumber(), 1);
}

TEST(Views, HaveUpToEightWindows) {
    System system;
    openModelWithoutViews(system);
    openView(2, "Plan");
    const double area[4] = {0, 0, 1000, 1000};
    int placement[4] = {0, 0, 300, 200};
    const auto add = [&](int window) { return applAddViewWindow(2, window, area, placement, "View_02"); };
    // A braced list is evaluated from left to right. Window 5 is free the first time and taken the
    // second, which gives 0, and 9 is above the limit of eight. A request for 0 picks the lowest
    // free number: openView already made window 1, so 2 and 3 follow.
    EXPECT_EQ((std::vector{add(5), add(5), add(9), add(0), add(0)}), (std::vector{5, 0, 0, 2, 3}));
    // Fills the gaps 4, 6, 7 and 8 and stops at the first refusal, which is 0.
    while (add(0)) {
    }
    EXPECT_EQ(applGetViewWindowNumbers(2), (std::vector{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_STREQ(daf_getframetitle("View_02 window_8"), "View 2 - Plan");
    EXPECT_EQ(applGetViewIndexName(15, 1), drawings::Drawings_i::Get()->GetDrawingWindowName()) << "all drawings share a window";

    applDeleteAllViews();
    settle();
    EXPECT_NE(daw_getworkareastate("View_02 window_8"), 3);
}

TEST(Views, ComeBackWithTheModel) {
    System system;
    openModelWithoutViews(system);
    openView(1, "Roof");
    openView(2, "(draft)");
    openView(3, "Plan");
    openView(4, "Closed");
    daf_setframelocation("View_03 window_1", 70, 80);
    daf_setframesize("View_03 window_1", 500, 300);
    EXPECT_EQ(gr_delete_view(4), 1);
    EXPECT_EQ(gr_delete_view(2), 1);
    settle();
    ASSERT_TRUE(system.SaveModel());
    // The views are deleted after saving, so the ones found after opening must come from the saved
    // model and not from what was still open.
    applDeleteAllViews();
    settle();
    system.CloseModel();

    ASSERT_TRUE(system.OpenModel());
    settle();
    // Open views are numbered anew without gaps: Plan was view 3 and is now view 2, because the
    // draft in between is gone. Its window is therefore looked up below as View_02, with the place
    // that was set for View_03.
    EXPECT_EQ(shown(), "View 1 - Roof, View 2 - Plan");
    int x = 0, y = 0, width = 0, height = 0;
    daf_getframelocation("View_02 window_1", &x, &y);
    daf_getframesize("View_02 window_1", &width, &height);
    EXPECT_EQ(std::tuple(x, y, width, height), std::tuple(70, 80, 500, 300));
    EXPECT_EQ(models().GetViewIds().size(), 3u) << "with the closed one, without the draft";
    applDeleteAllViews();
    settle();
}

TEST(Views, AMaximisedWindowKeepsThePlaceThatWasSavedBefore) {
    System system;
    openModelWithoutViews(system);
    openView(1, "Plan");
    daf_setframelocation("View_01 window_1", 70, 80);
    daf_setframesize("View_01 window_1", 500, 300);
    ASSERT_TRUE(system.SaveModel());
    // The second save happens while the window is maximised. It must leave the stored geometry at
    // the 70 80 500 300 of the first save.
    daw_mdi_setmaximized(1);
    EXPECT_TRUE(daf_ismaximized("View_01 window_1"));
    EXPECT_TRUE(system.SaveModel());
    daw_mdi_setmaximized(0);
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, 1));
    EXPECT_EQ(row.geometry, "70 80 500 300");
}

TEST(Views, AreReadAsTheyStandAlsoWhileTheirDisplayIsHeldBack) {
    System system;
    openModelWithoutViews(system);
    openView(1, "Plan");
    // Changes just the upper depth, passing the lower one back as it was read, and then reads the
    // range again. The result is what a caller sees straight after the change.
    const auto depthAfterChangeTo = [](double depth) {
        double up = 0, down = 0;
        applGetViewRange(1, up, down);
        applSetViewRange(1, depth, down);
        applGetViewRange(1, up, down);
        return up;
    };
    const int before = models().SetViewUpdateSwitch(0);
    EXPECT_EQ(depthAfterChangeTo(111), 111);
    models().SetViewUpdateSwitch(before);
}

TEST(UserSetup, TakesWhatItCanRead) {
    System system;
    openModelWithoutViews(system);
    const std::string file = system / "hall/qz_user.tester";
    // Lines that can't be read are passed over one by one without ending the reading. 0x1F is
    // taken as hexadecimal, 31, and the last line counts although no newline ends it. "ORTH on"
    // leaves the 1 of the line before it in force.
    writeFile(file, "VIEW 0x1F\nVIEW none\nVIEW\n\nPHAS 99\nPHAS\nORTH 1\nORTH on\nNEW_ 5\nVIEW 12");
    std::vector<int> views;
    EXPECT_EQ(applReadViewSetup(&views), 0);
    EXPECT_EQ(views, (std::vector{31, 12}));
    EXPECT_EQ(models().GetCurrentPhase(), 1) << "there is no phase 99";
    int isOrthogonal = 0;
    dam_getcheckvalue("ortho_pick", &isOrthogonal);
    EXPECT_EQ(isOrthogonal, 1);

    dam_setcheckvalue("ortho_pick", 0);
    applWriteViewSetup();
    EXPECT_TRUE(readFile(file).starts_with("PHAS 1\n")) << "no view is open";
    EXPECT_NE(readFile(file).find("\nORTH 0\n"), std::string::npos);

    dam_setcheckvalue("ortho_pick", 1);
    drawings::Drawings_i& editor = *drawings::Drawings_i::Get();
    const int mode = editor.GetEditorMode();
    // The switch is 1 when the drawing editor is entered and is set to 0 inside it. Writing from
    // there must still give the model's 1.
    editor.SetEditorMode(drawings::EDITOR_DRAWING);
    editor.EnterEditor();
    dam_setcheckvalue("ortho_pick", 0);
    applWriteViewSetup();
    editor.LeaveEditor();
    editor.SetEditorMode(mode);
    EXPECT_NE(readFile(file).find("\nORTH 1\n"), std::string::npos) << "as it stood in the model: drawings have switches of their own";
}

/*
 * Feeds mouse events straight into the selector's two entry points and records what it passes on.
 * send builds an event and hands it to the cursor or the filter, and followDrag, installed as the
 * drag handler, writes the calls it gets to trace.
 */
#include "commands/acmd_selector.h"

#include <gtest/gtest.h>

#include <string>

#include "commands/model/pick_helpers.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "support/system.h"

namespace {

std::string trace;

bool followDrag(acmdDrag_e phase, acmdDragKind_e kind, const Vector_c* start, const Vector_c* current, int, const ToleratedPoint_t*) {
    // Phase and kind become two digits, and the points follow only if both are given: "11(1,1 to
    // 5,5)" is phase 1 of kind 1.
    trace += tools::FormatText("%d%d", phase, kind);
    if (start && current) trace += tools::FormatText("(%g,%g to %g,%g)", start->x, start->y, current->x, current->y);
    trace += ' ';
    return true;
}

// As the dialog kit reports them: first to the cursor, then to the filter. The drag runs from 1,1 to 5,5.
int send(int type, int button, bool toCursor) {
    double x[] = {1, 5}, y[] = {1, 5};
    // A start event carries only the first point, the others both. The arrays must last until the
    // call returns, as the event only points to them.
    const int count = type == FNK_EVENT_STARTMOVE || type == FNK_EVENT_STARTRESIZE ? 1 : 2;
    const fnk_event_t event{type, "View_10 window_1", "View_10", 0, count, 0, button, 0, x, y};
    return toCursor ? acmd_selector_cursor(&event, "") : acmd_selector_filter(&event, "");
}

}  // namespace

TEST(MouseSelector, DragsObjectsOfDrawingsStepByStep) {
    System system;
    acmd_set_drawing_drag_handler(followDrag);
    drawings::Drawings_i::Get()->SetEditorMode(drawings::EDITOR_DRAWING);
    // Five events go in, but the handler hears of three: start, step and end. Taking trace with
    // std::exchange leaves it empty for the next drag.
    const auto drag = [](int start, int step, int end, int button) {
        send(start, button, false);
        send(start, button, true);
        send(step, button, true);
        send(end, button, true);
        send(end, button, false);
        return std::exchange(trace, "");
    };
    EXPECT_EQ(drag(FNK_EVENT_STARTMOVE, FNK_EVENT_INMOVE, FNK_EVENT_MOVE, 1), "00(1,1 to 1,1) 10(1,1 to 5,5) 20 ");
    EXPECT_EQ(drag(FNK_EVENT_STARTRESIZE, FNK_EVENT_INRESIZE, FNK_EVENT_RESIZE, 1), "01(1,1 to 1,1) 11(1,1 to 5,5) 21 ");
    EXPECT_EQ(drag(FNK_EVENT_STARTMOVE, FNK_EVENT_INMOVE, FNK_EVENT_MOVE, 2), "") << "the middle button pans";
    // A cancel comes through as phase 3 without points.
    send(FNK_EVENT_CANCEL, 1, true);
    EXPECT_EQ(std::exchange(trace, ""), "30 ");
    drawings::Drawings_i::Get()->SetEditorMode(drawings::EDITOR_MODEL);
    EXPECT_EQ(drag(FNK_EVENT_STARTMOVE, FNK_EVENT_INMOVE, FNK_EVENT_MOVE, 1), "");
    // Takes followDrag out again, so that later tests do not write to this trace.
    acmd_set_drawing_drag_handler(nullptr);
}

TEST(MouseSelector, LeavesToTheKitWhatItDoesNotKnow) {
    System system;
    EXPECT_EQ(acmd_selector_filter(nullptr, ""), 1);
    // The result 1 leaves the event to the kit, as for null above; an unknown type is logged as
    // well.
    EXPECT_EQ(send(24, 1, false), 1);
    EXPECT_NE(system.TakeLog().find("Warning: Unhandled event 24 'UNKNOWN' (selector_filter)\n"), std::string::npos);
}

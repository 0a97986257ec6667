/*
 * Goes through the commands registered as objects of type "command" and puts the same clicks to
 * each, whatever it expects. The first test ends a command by INTERRUPT and then starts a contour
 * plate to see that nothing carries over; the second presses Esc after each possible number of
 * picks. Events are dispatched and view 1 is reopened after each run, as later clicks need it.
 */
#include <span>

#include "commands/model/model_view.h"
#include "fenestra/objects.h"

// Whatever the user picks for whatever command, Esc ends it, the next command begins afresh, and the model stays sound.

namespace drive = fenestra::drive;

class EveryCommand : public ModelView {};

TEST_F(EveryCommand, TakesAnyPicksAndEnds) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    Do("ail_create_column", "", "0,0 6000,0");
    int count = 0;
    // The search continues from the object found last and yields 0 at the end.
    for (int command = dao_findobject(1, "command", nullptr, 0); command;
         command = dao_findobject(1, "command", nullptr, command), ++count) {
        std::string name;
        dao_getobjectname(command, &name);
        das_startcommand(name.c_str(), "");
        for (const auto& [x, y, button] : {std::tuple(1000, 0, 1), {3000, 0, 2}, {1000, 2000, 1}, {2000, 3000, 1}, {1000, 0, 1}, {5, 5, 2}})
            drive::Click(view, x, y, button);
        drive::Drag(view, 100, 100, 5000, 5000);
        drive::Key(' ', true);
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(acmd_get_context_depth(), 0) << name;

        drawings::Drawings_i::Get()->DispatchEvents();
        if (!applIsViewOpen(1)) OpenView();  // some close the view that was made for them
        das_startcommand("ail_create_contour_plate", "");
        Pick("0,0 5000,0 5000,5000");
        const acmd_stack_frame_t* next = acmd_stack_get_top();
        // Three corners do not close the contour, so the command must still be waiting with
        // exactly these three; a leftover pick would change the number.
        EXPECT_TRUE(next && next->context->Last() && next->context->Last()->entries.size() == 3) << "behind " << name;
        das_sendmessage("INTERRUPT");
    }
    // An empty or cut-short list of commands would otherwise pass unnoticed.
    EXPECT_GT(count, 150);
    EXPECT_TRUE(system.SaveModel());
}

TEST_F(EveryCommand, EndsAtEscBehindEachOfItsPicks) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    constexpr std::pair<int, int> picks[] = {{1000, 0}, {1000, 2000}, {3000, 0}, {2000, 3000}, {4000, 2000}, {5000, 500}};
    for (int command = 0; (command = dao_findobject(1, "command", nullptr, command));) {
        std::string name;
        dao_getobjectname(command, &name);
        for (size_t count = 0; count <= std::size(picks); ++count) {
            das_startcommand(name.c_str(), "");
            for (const auto& [x, y] : std::span(picks).first(count)) drive::Click(view, x, y);
            const bool isWaiting = acmd_get_context_depth() > 0;
            // Taken after the picks and before Esc: what the picks made may stay, but Esc itself
            // must neither add nor remove parts or points.
            const Ids_t parts = all(DB_PART), points = all(DB_POINT);
            drive::Key(27, true);
            ASSERT_EQ(acmd_get_context_depth(), 0) << name << " behind pick " << count;
            EXPECT_TRUE(all(DB_PART) == parts && all(DB_POINT) == points) << name << " made something of " << count << " picks";
            drawings::Drawings_i::Get()->DispatchEvents();
            if (!applIsViewOpen(1)) OpenView();
            // A command that has already ended by itself would not receive further picks, so
            // longer series are skipped.
            if (!isWaiting) break;
        }
    }
    EXPECT_TRUE(system.SaveModel());
}

/*
 * Drives the cancel dialog through callbacks that record what they are told. The dialog functions
 * share process-wide state: nested displays are counted, texts and positions are kept until a
 * dialog is shown, and a press lasts until the outermost display is deleted. Shares and pieces map
 * the percentages of single steps onto one bar. Each test therefore deletes its displays and
 * unregisters its callbacks before its local variables go.
 */
#include "fundora/cancel.h"

#include <gtest/gtest.h>

#include <thread>

#include "fundora/long_work.h"
#include "fundora/timer.h"

namespace {

// The callback keeps a reference to the caller's vector, so the caller must register empty
// callbacks before that vector dies. The last callback returns 0, so no press comes from the
// dialog.
void showBar(std::vector<int>& told) {
    cnclRegisterProgressDialogCallbacks([](auto...) { return 1; }, [] { return 1; }, [](auto...) { return 1; },
                                        [&told](int, int percent) {
                                            told.push_back(percent);
                                            return 1;
                                        },
                                        [] { return 0; });
    cncl_display_cancel_dialog(0);
}

}  // namespace

TEST(Cancel, TheDialogAppearsOnlyForLongWork) {
    std::string shown;
    bool pressed = false, isTaken = false;
    cnclRegisterTranslationCB([](const std::string& key) { return "<" + key + ">"; });
    cnclRegisterProgressDialogCallbacks(
        [&](const char* message, const char* title, const char* option, const char*, int) {
            if (isTaken) return 0;
            shown += std::string("+") + message + title + option;
            return 1;
        },
        [&] {
            shown += "-";
            return 1;
        },
        [&](int line, const char* text) {
            shown += std::to_string(line) + text;
            return 1;
        },
        [&](int bar, int percent) {
            shown += "[" + std::to_string(bar) + ":" + std::to_string(percent) + "]";
            return 1;
        },
        [&] { return pressed ? 1 : 0; });

    // The delay of 10 seconds never runs out before the delete, so no callback is called.
    cncl_display_cancel_dialog(10'000, "short");
    cncl_set_progress_pos(1, 50);
    EXPECT_FALSE(cncl_cancel_pressed());
    cncl_delete_cancel_dialog();
    EXPECT_EQ(shown, "");

    cncl_display_cancel_dialog(30, "long", "t", "Stop");
    cncl_display_cancel_dialog(0, "inner");  // only counts
    // Nothing is shown yet, but the position is kept, cut from 120 to 100.
    cncl_set_progress_pos(1, 120);
    EXPECT_EQ(shown, "");
    tools::sleep(60);
    cncl_set_progress_text(1, "step");
    // The delay of 30 has passed, so this call opens the dialog. It first replays the kept state,
    // which already includes the new text, and then passes the text on itself. That is why the
    // step appears twice, around [1:100].
    EXPECT_EQ(shown, "+<long><t><Stop>1<step>[1:100]1<step>");

    // The wait for another process lies over it.
    const int other = cncl_display_cancel_dialog_n(0, "rpc", "", "Stop");
    pressed = true;
    tools::sleep(60);
    EXPECT_TRUE(cncl_cancel_pressed_n(other));
    EXPECT_FALSE(cncl_cancel_pressed()) << "the other one was pressed";
    // Released before the delete, or the outer dialog that comes back could take the press for its
    // own.
    pressed = false;
    shown.clear();
    cncl_delete_cancel_dialog_n(other);
    EXPECT_TRUE(shown.starts_with("-+<long>")) << shown;

    cnclPressForTest();
    EXPECT_TRUE(cncl_cancel_pressed());
    // Two displays are open, "long" and "inner". The first delete only lowers the count, and the
    // press stays.
    cncl_delete_cancel_dialog();
    EXPECT_TRUE(cncl_cancel_pressed()) << "until the outer one is deleted, too";
    cncl_delete_cancel_dialog();
    EXPECT_FALSE(cncl_is_displayed());
    EXPECT_FALSE(cncl_cancel_pressed());

    cncl_display_cancel_dialog(0, "whole", "", "cancel_button_hidden");
    pressed = true;
    tools::sleep(60);
    EXPECT_FALSE(cncl_cancel_pressed()) << "without a button it goes on to its end, whatever the user tries";
    cncl_delete_cancel_dialog();

    isTaken = true;
    shown.clear();
    cncl_display_cancel_dialog(0, "second");
    cncl_set_progress_text(1, "step");
    EXPECT_EQ(shown, "") << "another dialog of the kit stands there; its texts are not ours";
    isTaken = false;
    // The dialog was refused before, so this call tries again. Now it is accepted, and the kept
    // text and position are replayed before the position is passed on once more.
    cncl_set_progress_pos(1, 10);
    cncl_delete_cancel_dialog();
    EXPECT_EQ(shown, "+<second>1<step>[1:10][1:10]-");
    cnclRegisterProgressDialogCallbacks({}, {}, {}, {}, {});
    cnclRegisterTranslationCB({});
}

TEST(Cancel, OneBarForSeveralPiecesOnlyGoesOn) {
    std::vector<int> told;
    showBar(told);
    {
        const cnclShare_c idle(50);  // nobody has planned the bar
        cncl_set_progress_pos(1, 5);
    }
    {
        const cnclPieces_c pieces;
        // A piece gets a third of what is left. 30 and 90 percent of the first 33.3 give 10 and
        // 30. The fall to 0 starts a new piece at 30, a third of 70 long, so 90 percent gives 30 +
        // 21 = 51. The 0 itself would repeat 30 and is not told.
        for (const int percent : {30, 90, 0, 90}) cncl_set_progress_pos(1, percent);  // two of a third of the rest
        // 90 percent of the remaining 49 is 44.1, so this share runs from 51 to 95.1.
        const cnclShare_c rest(90);
        {
            // Half of 44.1 runs from 51 to 73.05. Its middle is told as 62 and its end as 73; the
            // outer share then goes on from there.
            const cnclShare_c half(50);
            for (const int percent : {0, 50}) cncl_set_progress_pos(1, percent);
        }
        for (const int percent : {0, 100}) cncl_set_progress_pos(1, percent);
    }
    EXPECT_EQ(told, (std::vector{5, 10, 30, 51, 62, 73, 95}));
    cncl_delete_cancel_dialog();
    cnclRegisterProgressDialogCallbacks({}, {}, {}, {}, {});
}

TEST(Cancel, TheBarGoesBackWithTheWork) {
    std::vector<int> told;
    showBar(told);
    {
        const cnclPieces_c pieces;
        for (const int percent : {30, 90, 0, 90}) cncl_set_progress_pos(1, percent);
        cnclPressForTest();
        // This would be 52, but after a press the bar no longer goes forward, so nothing is told.
        cncl_set_progress_pos(1, 95);  // who has not heard of it yet
        const cnclTakingBack_c back;
        {
            // The way back leads from 51 to 0. The middle of its first half is a quarter of the
            // way, 38.25, told as 38. The end of the share itself tells 25, without a further
            // call.
            const cnclShare_c half(50);
            cncl_set_progress_pos(1, 50);
        }
        cncl_set_progress_pos(1, 100);
    }
    EXPECT_EQ(told, (std::vector{10, 30, 51, 38, 25, 0}));
    cncl_delete_cancel_dialog();
    cnclRegisterProgressDialogCallbacks({}, {}, {}, {}, {});
}

TEST(Cancel, AWorkerTellsNobody) {
    int told = 0;
    // The last callback always reports a press, so the false inside the thread shows that a worker
    // does not get to ask it.
    cnclRegisterProgressDialogCallbacks([](auto...) { return 1; }, [] { return 1; }, [](auto...) { return 1; },
                                        [&](int, int) { return ++told; }, [] { return 1; });
    cncl_display_cancel_dialog(0);
    std::thread([] {
        cncl_set_progress_pos(1, 50);
        EXPECT_FALSE(cncl_cancel_pressed());
    }).join();
    EXPECT_EQ(told, 0);
    cncl_set_progress_pos(1, 50);
    EXPECT_EQ(told, 1);
    cncl_delete_cancel_dialog();
    cnclRegisterProgressDialogCallbacks({}, {}, {}, {}, {});
}

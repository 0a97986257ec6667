/*
 * Checks which answers the question and message dialogs give back, and when a question isn't asked
 * at all. Questions go to an attached observer, which notes the buttons offered and presses one of
 * them, or are answered beforehand through the system. Message dialogs stay open and are operated
 * by the names of their buttons. The error dialogs report through a callback, whose last value is
 * kept in a variable shared by the tests.
 */
#include "dialogs/questions/questions.h"

#include <gtest/gtest.h>

#include <utility>

#include "dialogs/questions/ask_value.h"
#include "dialogs/questions/error_dialogs.h"
#include "dialogs/questions/question.h"
#include "dialogs/questions/question_dialog.h"
#include "fenestra/observer.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// Answers questions for as long as it lives: attached in the constructor, detached in the
// destructor. A test sets presses and ticks before it asks and reads seen afterwards.
struct User_c : fenestra::Observer_i {
    User_c() { fenestra::Attach(this); }
    ~User_c() override { fenestra::Detach(this); }
    std::optional<int> OnQuestion(const fenestra::Question_s& question) override {
        // The tick has to be read before it is overwritten below. A question without a box gives
        // "[ ]" too.
        seen = question.checked && *question.checked ? "[x]" : "[ ]";
        for (const std::string& button : question.buttons) seen += ' ' + button;
        // Written through the question's pointer, so the one who asks receives the new state.
        if (question.checked) *question.checked = ticks;
        return presses;
    }

    // Buttons count from 1 among those shown; 0 closes the question without pressing one.
    int presses = 0;
    bool ticks = false;
    std::string seen;
};

int reported = 0;
int report(int* button) { return reported = *button; }

}  // namespace

TEST(Questions, AreRememberedUntilShiftBringsThemBack) {
    System system;
    User_c user;
    // Without the tick an answer isn't kept, so step 2 asks again. Its ticked No then answers step
    // 3 silently, although the user would press Yes. Shift in step 4 brings the question back with
    // the box ticked, and the new Yes answers step 5. Step 6 takes the tick off, so step 7 asks
    // with an empty box.
    const struct {
        bool shift;
        int presses;
        bool ticks;
        const char* seen;
        bool isYes;
    } steps[] = {{false, 1, false, "[ ] Yes No", true}, {false, 2, true, "[ ] Yes No", false}, {false, 1, false, "", false},
                 {true, 1, true, "[x] Yes No", true},   {false, 2, false, "", true},           {true, 2, false, "[x] Yes No", false},
                 {false, 1, false, "[ ] Yes No", true}};
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        user.presses = step.presses;
        user.ticks = step.ticks;
        // Stays empty if no question appears, which is how the silent steps are recognized.
        user.seen.clear();
        // 16 is the Shift key. Its state is set in each step, so a pressed key doesn't last into
        // the next one.
        drive::Key(16, step.shift);
        EXPECT_EQ(diaAskYesNoRemembered("Copy", "So many.\nReally?"), step.isYes);
        EXPECT_EQ(user.seen, step.seen);
    }
}

TEST(Questions, AnswerWithTheCodesOfTheirButtons) {
    System system;
    User_c user;
    // Each row is a button set, the button pressed and the code. The code depends on the set: the
    // first button gives 1 in set 1 and 2 in set 2. Closing gives 0 in set 2, but 4 in set 3, the
    // same as its third button.
    for (const auto& [set, presses, code] :
         {std::tuple(1, 1, 1), {2, 1, 2}, {2, 2, 3}, {2, 0, 0}, {3, 3, 4}, {3, 0, 4}, {4, 1, 0}, {5, 1, 0}}) {
        user.presses = presses;
        EXPECT_EQ(diaAskWithButtonSet(nullptr, "albl_Warning", set, nullptr, "warning"), code) << set << ' ' << presses;
    }

    diaCommonQuestionDialog_ci standard("Catalog");
    EXPECT_TRUE(standard.SetButtons(diaButtonYes, diaButtonNo, diaButtonNone));
    // A refused call must leave the earlier buttons alone; the question below still offers Yes and
    // No.
    EXPECT_FALSE(standard.SetButtons(diaButtonOk, 7, diaButtonCancel));
    user.presses = 2;
    EXPECT_EQ(standard.Ask(), diaButtonNo);
    EXPECT_EQ(user.seen, "[ ] Yes No");

    diaQuestion_c own;
    own.SetButton1("albl_Delete", 70);
    own.SetButton3("albl_Cancel", -5);
    EXPECT_EQ(own.Ask(), -5) << "the second of those that are shown";
    user.presses = 0;
    EXPECT_EQ(own.Ask(), -5) << "closed by Escape, it changes nothing";
    diaDisableDialogs();
    // While dialogs are disabled the result is 0, which belongs to neither button. They must be
    // enabled again, or later tests would get no questions.
    EXPECT_EQ(own.Ask(), 0);
    diaEnableDialogs();
}

TEST(Questions, ATypedValueGoesToWhoeverAskedLast) {
    System system;
    // Static, because the lambda captures nothing and can still reach it.
    static std::string answers;
    const auto take = [](const char* text) {
        answers += std::string(text) + ';';
        return 0;
    };
    // Both dialogs are open at once. OK in the older one delivers nothing, so "first" is missing
    // from the answers.
    diaAskValueInitial(take, "Name", "Which?", false, "first");
    diaAskValue(take, "Notes", "What?", true);
    system.Press("dia_ask_value", "ask_ok");
    drive::Type("dia_ask_value_multiline", "ValueML", "a\nb");
    system.Press("dia_ask_value_multiline", "ask_ok");
    EXPECT_EQ(answers, "a\nb;");

    EXPECT_EQ(diaShowWarningMessage("old_model", "Old", "Saved long ago", "win_message"), 1);
    EXPECT_EQ(drive::Text("old_model", "message_text"), "Saved long ago");
    system.Press("old_model", "warning_ok");
}

TEST(ErrorDialogs, ShowTheMessageOfACodeAndReportTheButton) {
    System system;
    const char* const dialog = "co_warning_message";
    // The detail, where there is one, has to appear in the message. The three buttons report 10,
    // 11 and 12.
    const struct {
        int code;
        const char *detail, *message, *button;
        int answer;
    } cases[] = {{4041, nullptr, "The analysis failed at the step “Check steel” (error 3).", "WarningOK", 10},
                 {-2218, nullptr, "is 50", "WarningOK", 10},
                 {-2201, "S235JR", "material S235JR", "WarningOK", 10},
                 {4053, "B1", " \n B1", "WarningCancel", 11},
                 {4054, nullptr, "names the loads.", "Button3", 12}};
    for (const auto& [code, detail, message, button, answer] : cases) {
        diaShowErrorDialog(code, report, detail);
        EXPECT_TRUE(drive::Text(dialog, "comessage_text").ends_with(message)) << drive::Dump(dialog);
        system.Press(dialog, button);
        // Sets the report back to 0, so that a case without any report can't pass with the answer
        // of the one before.
        EXPECT_EQ(std::exchange(reported, 0), answer) << code;
    }
    EXPECT_FALSE(drive::PressButton(dialog, "WarningCancel")) << "hidden without a text";
    system.Press(dialog, "WarningOK");
    // The earlier dialog was closed just above, so the empty dump means that this code opens none.
    diaShowErrorDialog(4055, nullptr, nullptr);
    EXPECT_EQ(drive::Dump(dialog), "");

    // This code asks a question instead of showing the message dialog, but reports with the same
    // numbers. Closing it counts as 11, like the second button.
    for (const auto& [presses, answer] : {std::pair(1, 10), {2, 11}, {0, 11}}) {
        system.Answer("Delete the load group?", presses);
        diaShowErrorDialog(-2005, report, nullptr);
        EXPECT_EQ(reported, answer) << "closing the question must not delete";
    }
}

TEST(ErrorDialogs, TellTheFirstReasonWhyAModelWasNotRead) {
    System system;
    // Two bits are set, and the message of only one is expected. The second pair leads to a
    // question instead, whose answer has to be prepared before the call.
    diaShowDatabaseReadError(0x4000 | 0x8);
    EXPECT_NE(drive::Dump("Message dialog").find("Some objects"), std::string::npos) << drive::Dump("Message dialog");
    system.Press("Message dialog", "warning_ok");
    system.Answer("identifiers", 1);
    diaShowDatabaseReadError(0x100 | 0x400);
}

/*
 * Checks when a slow server makes the program ask the user whether to go on, and which server
 * messages are shown or logged. SetProgress takes the attempt number and returns true once the
 * user has cancelled; Message takes a line with parts divided by bars.
 */
#include "shell/windows/server_feedback.h"

#include <gtest/gtest.h>

#include "support/system.h"

TEST(ServerFeedback, AsksEachTenthAttemptAndWhenThereIsNoIdentifier) {
    System system;
    ComDbProcessControl_c control;
    EXPECT_FALSE(control.SetProgress(5) || control.IsCancelled());
    system.Answer("after 0 attempts", 1);
    EXPECT_FALSE(control.SetProgress(10));
    system.Answer("after 0 attempts", 2);
    EXPECT_TRUE(control.SetProgress(20) && control.IsCancelled());
    // Attempt 0 starts afresh and clears the earlier cancellation.
    EXPECT_FALSE(control.SetProgress(0) || control.IsCancelled());
    system.Answer("no identifiers", 2);
    EXPECT_TRUE(control.SetProgress(-1));
}

TEST(ServerFeedback, ShowsWarningsAndLogsInformation) {
    System system;
    const char* const dialog = "server_not_responding_NoOK";
    const struct {
        int attempt;
        const char *line, *shown;
        bool isLogged = false;
    } cases[] = {
        {1, "WARNING||Server busy", "Server busy. Attempts before the next question: 9"},
        {10, "WARNING|a|b|Überlastet", "Überlastet. Attempts before the next question: 0"},
        {0, "WARNING|x|no attempt yet", "question: 10"},
        {1, "WARNING|x|", ""},
        {1, "WARN|x|y", ""},
        {1, "WARNING", ""},
        {1, "INFORMATIONAL|a|Connected", "", true},
    };
    for (const auto& [attempt, line, shown, isLogged] : cases) {
        ComDbProcessControl_c control;
        // Attempt 10 asks its question within SetProgress, so the answer must be ready before.
        if (attempt == 10) system.Answer("attempts", 1);
        control.SetProgress(attempt);
        system.TakeLog();
        control.Message(line);
        const std::string text = fenestra::drive::Dump(dialog);
        EXPECT_TRUE(*shown ? text.find(shown) != std::string::npos : text.empty()) << line << "\n" << text;
        EXPECT_EQ(system.TakeLog().find("Connected\n") != std::string::npos, isLogged) << line;
        control.SetProgress(1);
        control.CloseNotResponding();
        EXPECT_EQ(fenestra::drive::Dump(dialog), "");
    }
}

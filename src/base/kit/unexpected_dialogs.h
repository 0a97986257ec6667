#pragma once

// Questions in test runs, where nobody is there to answer. QZT_IGNORE_DIALOGS names a file of messages that are answered unseen, one a
// line: a number, a blank, and how the message begins. 0 shows the dialog all the same. The option QZT_ASSERT_DIALOGS_IN_NUNIT makes
// every question a failure of the test.

bool kit_is_dialog_answered(const char* message);       // asked before each question: it is not shown, and its answer is 1
int kit_read_ignored_dialogs(const char* path);         // adds what the file lists, and answers how many
int kit_ignored_dialog_result(const char* message);     // the number of its line, else 0
int kit_assert_unexpected_dialog(const char* message);  // 1 when the option is on

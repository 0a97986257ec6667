#pragma once

// The feedback program: users who agreed to take part let the program write down their steps, into UserFeedbackLog.txt in the log folder.
// Nothing is written for others, and nothing leaves the computer by itself: sending prepares a mail that the user may read and send.

bool uxpStartupStep();              // begins to collect for users who take part
void uxpExitStep();                 // keeps what was collected
int uxpShowUserExperienceDialog();  // 0

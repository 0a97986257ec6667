#pragma once

bool uxpStartupStep();  // begins to collect for users who take part in the feedback program
void uxpExitStep();     // keeps what was collected
int uxpShowUserExperienceDialog();

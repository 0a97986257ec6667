#pragma once

// While a plan is open the main frame has its menu, and the user decides on its differences until he closes it.

void diaPlanEnterPlanMode();
void diaPlanLeavePlanMode();
int diaPlanShowInfoDialog();                  // 1
int diaPlanShowCloseDialog(const char* tag);  // first asks about differences that are left, unless the tag is "DO NOT COUNT"; 1

#pragma once

// How high loads are drawn in views: between a smallest and a largest height, which go with a smallest and a largest magnitude. The user
// sets them as options, for each kind of load.

bool loadmApplyLoadDisplayLimits();  // when the options dialog is applied: gives them to the views, and draws the loads anew. True
int loadmSetLoadLimitUnitLabels();   // when it is built. 1

#pragma once

int acmdAnalysisUpdateActionStates(
    int reason);  // which analysis commands can be used. 0 no model is open, 1 one is, 2 something changed. 1

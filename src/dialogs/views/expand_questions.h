#pragma once

// Objects were placed where the current view doesn't show them. True: it shall be enlarged.

bool diaAskExpandWorkArea();
bool diaAskExpandViewDepth();
bool diaAskExpandWorkAreaAndViewDepth();

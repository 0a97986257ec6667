#pragma once

// Objects were placed where the current view doesn't show them. True: it shall be enlarged.

bool diaAskExpandWorkArea();
bool diaAskExpandViewDepth();
bool diaAskExpandWorkAreaAndViewDepth();
bool diaIsAskingToExpand();  // while the question waits: the objects are there, whatever the answer

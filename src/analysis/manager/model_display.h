#pragma once

void analysisRedrawDisplayedModels();        // in the model views
int analysisShowListNode(const char* line);  // the node behind "NodeId: " in place of the last one; null only hides that

#pragma once

// The active analysis model drawn into the model views: members with their numbers, nodes, supports and releases.

#include "geometry/plain.h"

void analysisDrawModel();
int analysisRefreshDisplay();          // takes all graphics of analysis away. 1
void analysisRedrawDisplayedModels();  // in the model views, after a change of what it is made from
void analysisDrawAxisLine(const Vector_c& at, const Vector_c& direction);
int analysisShowListNode(const char* line);  // the node behind "NodeId: " in place of the last one; null only hides that. 1
bool analysisIsHighlightShown();             // of members or nodes
void analysisSetHighlightShown(bool);

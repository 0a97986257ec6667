#pragma once

void analysisRedrawDisplayedModels();        // in the model views
int analysisShowListNode(const char* line);  // the node behind "NodeId: " in place of the last one; null only hides that
void analysisShowResults(bool on);           // in what is drawn from now on

// What objects can be coloured by
int anaGetObjectAnalysisValue(int id);  // 0 none
bool anaGetObjectUtilityRatio(int id, double& ratio);

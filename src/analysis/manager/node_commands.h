#pragma once

// Nodes and links of the current analysis model. Answers are 0 when nothing was changed.

#include "geometry/plain.h"

int analysisCreateNode(const Vector_c& point);
int analysisCreateNodeLink(const Vector_c& start, const Vector_c& end);
int analysisMergeNodesToNode(const Vector_c& point);  // the selected ones, into the one there
void analysisSetConnectivityPart(int part);           // of the connectivity dialog

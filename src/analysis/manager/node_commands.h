#pragma once

// Nodes and links of the current analysis model. Answers are 0 when nothing was changed. Points lie in the work plane's system.

#include "corpa/records/object.h"
#include "geometry/plain.h"

Ids_t analysisSelectedNodes();  // in the order of selection
int analysisCreateNode(const Vector_c& point);
int analysisCreateNodeLink(const Vector_c& start, const Vector_c& end);
int analysisMergeNodesToNode(const Vector_c& point);  // moves the selected ones there, with the ends of bars and the corners of areas
void analysisSetConnectivityPart(int part);           // opens the connectivity dialog for it

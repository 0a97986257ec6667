#pragma once

// Commands on welds of the model. Without a list they work on the selection.

#include "corpa/records/object.h"
#include "geometry/plain.h"

void cmdConvertToPolygonWeld(const Ids_t& welds);
int cmdShowWeldCrossSectionView();  // the view in which the user draws one; 0: told why there is none
bool cmdDefineWeldCustomCrossSection(const std::vector<Vector_c>& points);
void cmdRemoveWeldCustomCrossSection();

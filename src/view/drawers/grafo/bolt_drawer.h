#pragma once

// Bolt groups in 2-D views: a sign for each bolt, the edges of bolts and holes, or both. See part_drawer.h for where they go.

#include "corpa/objects/geometry.h"
#include "view/drawers/grafo/part_drawer.h"

int drDrawBoltObject(const db_object_s&);   // only the common part of the record is used. 1
drPoints_t drDrawBolt(const db_object_s&);  // where it was drawn, as the view displays it

int drPrepareBoltLibraryDrawing(int bolts);    // tells the model library what to draw exactly; 0: the view shows neither bolts nor holes
int drBoltHoleTest(int bolts);                 // 1: it has slotted holes
model::BoltDisplay_s drBoltDisplaySettings();  // a view that shows neither shows both when one group is drawn

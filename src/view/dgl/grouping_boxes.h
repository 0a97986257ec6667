#pragma once

// The box around all members of an assembly (97), a task (70) or a node of a hierarchy (57), in the current 3-D view.

#include <span>

#include "view/dgl/extrema_boxes.h"

bool dglShowGroupingBox97(int id, dglBoxMode_e);  // false: none of its members has a place
bool dglShowGroupingBox70(int id, dglBoxMode_e);
bool dglShowGroupingBox57(int id, dglBoxMode_e);
bool dglEraseGroupingBox97(int id);  // a marked one takes its place

// Selected assemblies and tasks have theirs in all 3-D views.
void dglDrawBoxesOfSelected(int view);                        // which was drawn anew
void dglRedrawBoxesOfSelected(std::span<const int> changed);  // of those that hold one of these objects, in ascending order

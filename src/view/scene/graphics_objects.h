#pragma once

int glDeleteAllObjects();                    // model objects and grid labels, from all views; how many
int glDeleteFlaggedObjectsOfView(int view);  // what was shown to be picked
void glSetSolidEdgesMode(bool onlyEdges);

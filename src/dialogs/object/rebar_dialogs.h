#pragma once

bool diaDisplayRebarDialog(int type);  // 0 a bar, 1 a group, 3 strands, 4 a curved group, 5 a circular group, 6 a mesh
bool diaShowRebarSpliceDialog();
int diaGetRebarMeshKind();  // that the mesh dialog stands at: 0 none, 1 rectangle, 2 polygon, 3 bent

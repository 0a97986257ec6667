#pragma once

// Reinforcement and its parts, groups and meshes. Answers are 0 when nothing was changed.

#include "corpa/records/object.h"

int AttachRebar(int part, int bars);
int AttachSelectedRebars(int part);
int DetachRebar(int bars);
int DetachSelectedRebars();
int GroupRebars(const Ids_t& bars, int like);  // into one group; none: the selected ones
int UngroupRebarGroup(int group);
int GetMeshType();               // of the mesh dialog: 1 rectangle, 2 polygon, 3 bent; 0 unknown
int SetTopInFormFace(int face);  // of a cast part, which is then on top when it is cast

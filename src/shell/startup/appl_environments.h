#pragma once

// What a user can log in to: environments, one folder each below environments/ of the data folder (files env_<name>.ini), and roles beside
// the environment's file (role_<name>.ini). Shown names leave out prefix and ending, and have blanks for '_'.

#include "base/process/vg_export.h"
#include "base/tools/tool_strlist.h"

// Lists for the host, which frees them with vgFreeStringTable. They grow: what they hold stays, and counts in the answer for environments.
VG_EXPORT int vgGetAvailableEnvironments(tool_strlist_t* names, tool_strlist_t* paths, int* commonFound);  // names, commonFound may be null
VG_EXPORT int vgGetAvailableRoles(const char* environmentFile, tool_strlist_t* names, tool_strlist_t* paths);  // the lists may be null
VG_EXPORT int vgFreeStringTable(tool_strlist_t* list);                                                         // 0 for null

void applCollectEnvironmentFiles(const char* folder, tool_strlist_t* names, tool_strlist_t* paths);
bool applEnvironmentHasRoles(const char* environmentFile);

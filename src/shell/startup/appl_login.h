#pragma once

// Login: all settings, the user interface, the model of the command line, start-up macros and tools.

#include "base/process/vg_export.h"

// Full paths of an environment and a role, see appl_environments.h; without a role the environment's own is taken. A model folder wins
// over the one of the command line; null or "" for none. 1. No step stops the others; a second call goes through all of it again.
VG_EXPORT int vgDoLogin(const char* environmentFile, const char* roleFile, const char* modelFolder);

bool applAutoLogin();  // by QZ_DEFAULT_ENVIRONMENT and QZ_DEFAULT_ROLE, when another program has started this one; true when it did

#pragma once

// Resource libraries: folders of dialogs, menus and pictures that stand beside the program and are named like libraries ("x.dll" is the
// folder x). The last one set is current, until it is reset. And where the host program lies.

#include <string>

#include "base/process/vg_export.h"

using applResourceModule_t = void*;  // stands for a library; never null
using applAddResourceDllCallback_t = void (*)(const char* name, applResourceModule_t module);

int grSetResourceDLL(const char* name);  // 1; also for a library that can't be found: then the kit's own resources are current
int grResetResourceDLL();                // the one before is current again; 0 when there is none to reset
applResourceModule_t grResourceModule();
std::string grResourceFolder();                         // of the current library; empty for one that was not found
int grAddResourceDirectory(const std::string& folder);  // of pictures and macros; 1, 0 when the kit refuses it
VG_EXPORT applAddResourceDllCallback_t vgSetAddResourceDllCallback(applAddResourceDllCallback_t);  // hears of each library that is set

const std::string& applGetApplicationFileName();  // the host program
const std::string& applGetApplicationFolder();
void applSetApplicationFileName(const std::string& path);  // before the start, for a host that stands for another program: tests

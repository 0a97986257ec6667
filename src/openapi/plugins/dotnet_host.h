#pragma once

// For a .NET program that has loaded the system: it can answer the calls that the system makes into .NET code, and wait for the user.

#include "base/process/vg_export.h"

using dotHostCall_t = int (*)(const char* className, const char* method,
                              const char* parameter);  // 0 done, above 0 failed, below 0 no such method

VG_EXPORT void vgSetDotNetHost(dotHostCall_t);    // null: nobody answers
VG_EXPORT int vgProcessEvents(int milliseconds);  // the user works on meanwhile; 0

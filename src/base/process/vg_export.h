#pragma once

// What the host, the .NET side and other libraries call by name.
#define VG_EXPORT extern "C" __attribute__((visibility("default")))

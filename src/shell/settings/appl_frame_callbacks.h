#pragma once

// Before a user closes a frame, the dialog kit asks here.

#include "base/process/vg_export.h"

using applFrameCallback_t = int (*)(const char* frame);  // 0 keeps the frame

VG_EXPORT int frame_deleted_cb(const char* frame);                 // 1 keeps the frame
int applAddFrameCallback(const char* frame, applFrameCallback_t);  // null: every frame; the newest is asked first. 1, 0 without a function
int applRemoveFrameCallback(const char* frame, applFrameCallback_t);  // 0 when there is none. Also from inside the callback

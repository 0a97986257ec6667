#pragma once

#include <string>

// From now on the kernel lets this process start no program and change no file outside the folder, whatever a dialog is told.
// Call it before there are other threads. False where the kernel can't do that (it needs Landlock, Linux 5.19).
bool fenceIn(const std::string& folder);

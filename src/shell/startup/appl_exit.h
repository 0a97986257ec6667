#pragma once

// The end of the program. A request goes to the host, which ends the process; what has to be closed is closed then.

#include "base/process/vg_export.h"

using applExitCompleteCallback_t = int (*)(int code);

void vgApplicationExit(int code);  // returns: the program ends after the running callback
VG_EXPORT applExitCompleteCallback_t
    vgSetVGApplicationExitCompleteCallback(applExitCompleteCallback_t);  // in place of das_exit; answers it

void applExitFunction();  // on the exit list of the process; does its work once

#pragma once

// The two entries through which the host starts the system. Login (appl_login.h) follows as a call of its own.

#include <cstdint>
#include <string_view>

#include "base/process/vg_export.h"

// The arguments without the program's name. 0 when the left-over file of the analysis library was removed; hosts don't need the answer.
VG_EXPORT int application_init(int argc, char** argv);
VG_EXPORT void vgInitWithoutPanora(int argc, char** argv);  // what needs no dialog kit; once a process, later calls do nothing

// Standard output is the session log, standard error the error log.
void applFlushLogs();
int64_t applGetLogSize(std::string_view kind);  // "log" or "err": bytes; 0 for others and for a stream that is no file of ours

/*
 * Keeps the log that is open during a run and counts the faults of parts; both are state of the
 * whole file, so one log serves all callers.
 */
#include "fabrication/nc/nc_log.h"

#include <cstdarg>
#include <utility>

#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

ToolFilePtr logFile;
// silent counts nested NcUnlogged_c objects; telling resumes when the last one is gone.
int faults = 0, silent = 0;

}  // namespace

NcLogFile_c::NcLogFile_c(const std::string& folder) { logFile = tool_open(tool_create_full_filename(folder, "dstv_nc.log"), "a"); }
NcLogFile_c::~NcLogFile_c() { logFile.reset(); }

NcUnlogged_c::NcUnlogged_c() { ++silent; }
NcUnlogged_c::~NcUnlogged_c() { --silent; }

void NcLog(const char* format, ...) {
    if (!logFile || silent) return;
    char text[2048];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    tool_fwrite(text, logFile.get());
}

void NcLogFault(const std::string& what) {
    if (silent) return;
    // Counted even while no log is open.
    ++faults;
    NcLog(", ERROR: %s", what.c_str());
}
int NcTakeFaults() { return std::exchange(faults, 0); }

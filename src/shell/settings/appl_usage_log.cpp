/*
 * Appends one comma-separated line for an event to the file that an option names. Without a path
 * or an event, or when the file can't be opened, it returns silently, so callers go on as usual.
 */
#include "shell/settings/appl_usage_log.h"

#include "base/options/opt_options.h"
#include "fundora/date.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "os/environment.h"

void applWriteUsageLine(const char* event) {
    const std::string path = optOptions_c::Get().GetString("QZ_USAGE_DATA_FILE");
    if (path.empty() || !event) return;
    const ToolFilePtr file = tool_open(path, "a");
    if (!file) return;
    tool_fprintf(file.get(), "%s,%s,%s,%s,%s,%s,%s\n", tools::get_current_date_string(false).c_str(),
                 tools::get_current_time_string(false).c_str(), os::GetEnv("USERNAME").c_str(), unx_get_version_label_text().c_str(),
                 unx_get_revision_date_text().c_str(), unx_get_build_number_text().c_str(), event);
}

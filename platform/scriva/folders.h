#pragma once

// Where macro files lie, for the dialog.

#include <string>
#include <string_view>

namespace scriva {

inline const std::string macroDialog = "Macros";

std::string GetFolder(bool local);               // empty when there is none
std::string FindMacro(const std::string& name);  // the path: the local folder goes first; also for a path itself. Empty when missing
bool StartRecording(bool local, std::string_view name);

}  // namespace scriva

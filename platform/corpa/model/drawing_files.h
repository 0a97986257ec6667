#pragma once

#include <optional>
#include <string>
#include <unordered_set>

namespace model {

// The files with the content of drawings that are still needed, in small letters: by the open model, by its undo steps, and by the saved,
// the autosaved and the backup file, from which the work goes on after a crash or a closing without saving. None when one of these can't be
// read now.
std::optional<std::unordered_set<std::string>> NeededDrawingFiles();

}  // namespace model

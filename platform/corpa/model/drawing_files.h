#pragma once

#include <string>
#include <vector>

namespace model {

// Leaves those of the files with the content of drawings that nobody needs: neither the open model nor its undo steps, nor the saved, the
// autosaved and the backup files, from which the work goes on after a crash or a closing without saving. None when one of these can't be
// read now.
void DropNeededDrawingFiles(std::vector<std::string>& files);

}  // namespace model

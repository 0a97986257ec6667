#pragma once

// Each save of a drawing writes a new file, and deleted drawings leave theirs. What no state of the model needs any more is removed here.

#include <string>
#include <vector>

void CleanUpDrawingFilesAfterSave();                 // only files older than the safety period
void cmdRemoveUnnecessaryDrawingFiles(bool silent);  // all; silent: asks and tells nothing
bool RemoveUnnecessaryDrawingFiles();                // false: not allowed, or one could not be removed

void cmdTellMissingDrawingFiles();  // names the drawings whose files didn't come along with the model

std::vector<std::string> CollectUnnecessaryDrawingFiles();  // names in the folder "drawings"
bool RemoveDrawingFile(const std::string& name, bool isPeriodApplied);

#pragma once

void CleanUpDrawingFilesAfterSave();                // removes files of drawings that are gone
int cmdRemoveUnnecessaryDrawingFiles(bool silent);  // without questions
